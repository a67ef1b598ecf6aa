import { c_oSer_ConditionalFormattingRule as Rule } from '../../common/base/codes/binary/spreadsheetRules.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import type { Range } from '../base/Range.ts';
import { getSqRefString } from '../base/rangeCache.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { changeItems, writeLong } from '../belongings/itemBytes.ts';
import { changeEach, isRules, rangesOf, withRanges } from '../belongings/ruleRecords.ts';
import { bytesOfRule, recordOfRule } from '../binary/ruleItems.ts';
import { isInReport, withRuleNoted, withRulesRenumbered } from '../pivots/following/notedRules.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { CConditionalFormattingRule } from './CConditionalFormattingRule.ts';

// Rules stay in their records as files have them: what changes of one leaves the rest of it alone.

const changePart = (rule: Uint8Array, part: number, bytes: Uint8Array): Uint8Array =>
  changeItems(rule, items, (item, value) => (item === part ? bytes : value));

/** Where several rules hold, some programs take the one that a file names first, whatever the priorities say. */
function inOrder(kept: KeptItems): KeptItems {
  const rules = kept.filter(isRules).map((record) => {
    let first = Number.POSITIVE_INFINITY;
    changeEach([record], (rule, priority) => {
      first = Math.min(first, priority);
      return rule;
    });
    return { record, first };
  });
  rules.sort((one, other) => one.first - other.first);
  let place = 0;
  return kept.map((one) => (isRules(one) ? rules[place++]!.record : one));
}

const replace = (ws: Worksheet, kept: KeptItems): void =>
  changeBelongings(ws, () => {
    ws.kept = inOrder(kept);
  });

/** Adds a rule, which comes before all others. */
export function addRule(ws: Worksheet, ranges: readonly Range[], rule: CConditionalFormattingRule): void {
  rule.ranges = ranges.map((range) => range.clone());
  rule.priority = 1;
  const others = changeEach(keptOf(ws), (own, priority) => changePart(own, Rule.Priority, writeLong(priority + 1)));
  const kept = [
    ...others,
    { item: SheetItem.ConditionalFormatting, bytes: recordOfRule(rule, isInReport(keptOf(ws), ranges)) },
  ];
  replace(
    ws,
    withRuleNoted(
      withRulesRenumbered(kept, (priority) => priority + 1),
      rule.priority,
      ranges,
    ),
  );
}

/** Puts a rule into the place of another one: it counts as that did, for the same cells. */
export function changeRule(
  ws: Worksheet,
  { priority, stopIfTrue }: CConditionalFormattingRule,
  next: CConditionalFormattingRule,
): void {
  const bytes = bytesOfRule(Object.assign(next, { priority, stopIfTrue }));
  replace(
    ws,
    changeEach(keptOf(ws), (rule, own) => (own === priority ? bytes : rule)),
  );
}

/** Rules are known by their priorities, of which each sheet has one only once. */
export function removeRule(ws: Worksheet, priority: number): void {
  const kept = changeEach(keptOf(ws), (rule, own) => (own === priority ? null : rule));
  replace(
    ws,
    withRulesRenumbered(kept, (own) => (own === priority ? null : own)),
  );
}

/** Lets two rules change places in the order in which they count. */
export function swapRules(ws: Worksheet, first: number, second: number): void {
  const places = new Map([
    [first, second],
    [second, first],
  ]);
  const kept = changeEach(keptOf(ws), (rule, own) => {
    const next = places.get(own);
    return next === undefined ? rule : changePart(rule, Rule.Priority, writeLong(next));
  });
  replace(
    ws,
    withRulesRenumbered(kept, (own) => places.get(own) ?? own),
  );
}

/** Whether rules behind this one count where it holds. */
export function setStop(ws: Worksheet, priority: number, isStopping: boolean): void {
  const memory = new CMemory(true);
  memory.Init(16);
  items.byte(memory, Rule.StopIfTrue, 1);
  const flag = memory.GetDataUint8().slice();
  replace(
    ws,
    changeEach(keptOf(ws), (rule, own) => {
      if (own !== priority) return rule;
      const without = changeItems(rule, items, (item, value) => (item === Rule.StopIfTrue ? null : value));
      return isStopping ? Uint8Array.from([...without, ...flag]) : without;
    }),
  );
}

/** Lets a rule hold for other cells. Those that it shares its record with stay. */
export function setRuleRanges(ws: Worksheet, priority: number, ranges: readonly Range[]): void {
  const kept = keptOf(ws);
  const own = changeEach(kept.filter(isRules), (rule, known) => (known === priority ? rule : null))[0];
  const from = own && rangesOf(own.bytes);
  if (!own || !from?.length || ranges.length === 0 || getSqRefString(from) === getSqRefString(ranges)) return;
  const others = changeEach(kept, (rule, known) => (known === priority ? null : rule));
  replace(ws, [...others, { item: own.item, bytes: withRanges(own.bytes, from, ranges) }]);
}

/** The same where somebody says so, and not a report that has become larger. */
export function chooseRuleRanges(ws: Worksheet, priority: number, ranges: readonly Range[]): void {
  setRuleRanges(ws, priority, ranges);
  replace(ws, withRuleNoted(keptOf(ws), priority, ranges));
}

/** Takes the rules of some cells away; other cells of the same rules keep them. */
export function clearRules(ws: Worksheet, cells: readonly Range[]): void {
  const changed = new Map<number, readonly Range[]>();
  const kept = keptOf(ws).flatMap((record) => {
    if (!isRules(record)) return record;
    const before = rangesOf(record.bytes);
    const left = cells.reduce((rest, range) => rest.flatMap((part) => range.difference(part)), before);
    if (getSqRefString(before) !== getSqRefString(left))
      changeEach([record], (rule, priority) => {
        changed.set(priority, left);
        return rule;
      });
    if (before.length === 0 || left.length === 0) return [];
    return { item: record.item, bytes: withRanges(record.bytes, before, left) };
  });
  replace(
    ws,
    [...changed].reduce<KeptItems>((all, [priority, left]) => withRuleNoted(all, priority, left), kept),
  );
}
