import {
  c_oSer_ConditionalFormattingRule as Rule,
  c_oSer_DataValidation as Validation,
} from '../../common/base/codes/binary/spreadsheetRules.ts';
import {
  c_oSerProtectedRangeTypes as Protected,
  c_oSerWorksheetsTypes as T,
  c_oSerUserProtectedRange as UserProtected,
} from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { isSameBytes } from '../../common/base/memory/isSameBytes.ts';
import { type Framing, items, properties } from '../../common/base/memory/itemFraming.ts';
import type { KeptItem, KeptItems } from '../../common/base/records/keptItems.ts';
import { areaOf, Range } from '../base/Range.ts';
import { changeItems, readText, writeLong, writeText } from './itemBytes.ts';
import { changeEach, isRules, rangesOf, withRanges } from './ruleRecords.ts';

// What comes to a sheet with cells joins what is said there already.

const joined = (first: Uint8Array, second: Uint8Array): Uint8Array => {
  const all = new Uint8Array(first.length + second.length);
  all.set(first);
  all.set(second, first.length);
  return all;
};

const prioritiesOf = (kept: KeptItems): number[] => {
  const found: number[] = [];
  changeEach(kept, (rule, priority) => {
    found.push(priority);
    return rule;
  });
  return found;
};

/** No two rules of a sheet count the same. Those that come are for other cells: they count behind the rest. */
function withOwnPriorities(added: KeptItems, kept: KeptItems): KeptItems {
  const known = prioritiesOf(kept);
  const own = [...new Set(prioritiesOf(added))].sort((first, second) => first - second);
  if (!own.some((priority) => known.includes(priority))) return added;
  const last = Math.max(...known);
  return changeEach(added, (rule, priority) =>
    changeItems(rule, items, (item, value) =>
      item === Rule.Priority ? writeLong(last + 1 + own.indexOf(priority)) : value,
    ),
  );
}

/** What a rule would be for the first cell of a sheet: the same for all cells that are under one rule. */
const ofFirstCell = ({ bytes }: KeptItem): string =>
  String(withRanges(bytes, rangesOf(bytes), [new Range(0, 0, 0, 0)]));

/** Cells that were moved away from others of their rule come back under it. Gives the records that are left to add. */
function returnToRules(kept: KeptItem[], added: KeptItems): KeptItems {
  if (!added.some(isRules)) return added;
  const places = new Map<string, number>();
  for (const [place, one] of kept.entries()) if (isRules(one)) places.set(ofFirstCell(one), place);
  return added.filter((one) => {
    const place = isRules(one) ? places.get(ofFirstCell(one)) : undefined;
    if (place === undefined) return true;
    const { item, bytes } = kept[place]!;
    const own = rangesOf(bytes);
    kept[place] = { item, bytes: withRanges(bytes, own, [...own, ...rangesOf(one.bytes)]) };
    return false;
  });
}

/** Cells that had a rule and got a copy of the same stay under the one that there was: a scale counts all of its cells. */
export function joinCopiedRules(kept: KeptItems, before: KeptItems): KeptItems {
  // What is as it was concerns no changed cells.
  const changedIn = (list: KeptItems, other: KeptItems): KeptItems => {
    const known = new Set(other);
    return list.filter((one) => isRules(one) && !known.has(one));
  };
  const changed = changedIn(kept, before);
  if (changed.length === 0) return kept;
  const unranked = (one: KeptItem): string => {
    const [rule] = changeEach([one], (value) =>
      changeItems(value, items, (item, part) => (item === Rule.Priority ? null : part)).slice(),
    );
    return rule ? ofFirstCell(rule) : '';
  };
  const rules = changed.map((one) => ({ one, text: unranked(one), ranges: rangesOf(one.bytes) }));
  const joined = new Map<KeptItem, KeptItem | null>();
  for (const former of changedIn(before, kept)) {
    const cells = rangesOf(former.bytes);
    const text = unranked(former);
    const isWithin = (ranges: readonly Range[]): boolean =>
      cells.reduce((left, cell) => left.flatMap((one) => cell.difference(one)), [...ranges]).length === 0;
    const [first, ...others] = rules.filter(
      (rule) => rule.text === text && !joined.has(rule.one) && isWithin(rule.ranges),
    );
    if (!first || others.length === 0) continue;
    const all = [first, ...others].flatMap(({ ranges }) => ranges);
    const ranges = areaOf(all) === areaOf(cells) ? cells : all;
    joined.set(first.one, { ...first.one, bytes: withRanges(first.one.bytes, first.ranges, ranges) });
    for (const { one } of others) joined.set(one, null);
  }
  return kept.flatMap((one) => (joined.has(one) ? (joined.get(one) ?? []) : one));
}

/** Cells that people may change, by the names under which they may. */
const namedCells: Readonly<Record<number, { readonly framing: Framing; readonly cells: number } | undefined>> = {
  [T.ProtectedRanges]: { framing: properties, cells: Protected.SqRef },
  [T.UserProtectedRanges]: { framing: items, cells: UserProtected.Sqref },
};

/** Adds entries to a list: one that is there already is for more cells then. */
function joinNamed(list: Uint8Array, added: Uint8Array, { framing, cells }: { framing: Framing; cells: number }) {
  const split = (entry: Uint8Array): { rest: Uint8Array; text: string } => {
    let text = '';
    const rest = changeItems(entry, framing, (part, value) => {
      if (part !== cells) return value;
      text = readText(value);
      return null;
    });
    return { rest, text };
  };
  let known = list;
  const others = changeItems(added, items, (_item, entry) => {
    const { rest, text } = split(entry);
    let isKnown = false;
    known = changeItems(known, items, (_own, one) => {
      if (isKnown || !isSameBytes(split(one).rest, rest)) return one;
      isKnown = true;
      return changeItems(one, framing, (part, value) =>
        part === cells ? writeText(`${readText(value)} ${text}`) : value,
      );
    });
    return isKnown ? null : entry;
  });
  return joined(known, others);
}

function joinValidations(list: Uint8Array, added: Uint8Array): Uint8Array {
  let own = new Uint8Array();
  changeItems(added, items, (part, value) => {
    if (part === Validation.DataValidations) own = value.slice();
    return value;
  });
  return changeItems(list, items, (part, value) => (part === Validation.DataValidations ? joined(value, own) : value));
}

/** Adds records to those that a sheet has. Most are one list of entries. Of cells that were moved, rules stay what they were. */
export function joinKept(kept: KeptItems, added: KeptItems, isMoved = false): KeptItems {
  const all = [...kept];
  const others = isMoved ? returnToRules(all, added) : added;
  for (const { item, bytes } of withOwnPriorities(others, all)) {
    const isForItself = item === T.ConditionalFormatting || item === T.Drawings;
    const place = isForItself ? -1 : all.findIndex((one) => one.item === item);
    const known = all[place]?.bytes;
    const named = namedCells[item];
    let list = bytes;
    if (known && named) list = joinNamed(known, bytes, named);
    else if (known) list = item === T.DataValidations ? joinValidations(known, bytes) : joined(known, bytes);
    if (known) all[place] = { item, bytes: list };
    else all.push({ item, bytes: list });
  }
  return all;
}
