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
import { areaOf, cornerOf, Range, without, withRange } from '../base/Range.ts';
import { g_oRangeCache, getSqRefString } from '../base/rangeCache.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { changeItems, changeText, readText, writeLong, writeText } from './itemBytes.ts';
import { changeEach, isRules, middle, rangesOf, withRanges } from './ruleRecords.ts';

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

/** What rules would be for the first cell of a sheet, whatever others count before them. */
function unranked(one: KeptItem): string {
  const [rule] = changeEach([one], (value) =>
    changeItems(value, items, (item, part) => (item === Rule.Priority ? null : part)).slice(),
  );
  return rule ? ofFirstCell(rule) : '';
}

/** Scales, bars and ranks compare all of their cells: two lists that look alike keep their own. */
const compareCells = (one: KeptItem): boolean =>
  changeEach([one], (rule) => {
    let hasFormula = false;
    changeItems(rule, items, (item, value) => {
      hasFormula ||= item === Rule.FormulaCF;
      return value;
    });
    return hasFormula ? null : rule;
  }).length > 0;

/** Cells that were moved away from others of their rule come back under it. Gives the records that are left to add. */
function returnToRules(kept: KeptItem[], added: KeptItems): KeptItems {
  if (!added.some(isRules)) return added;
  const places = new Map<string, number>();
  // Meanwhile, the rule may have counted behind others.
  for (const [place, one] of kept.entries())
    if (isRules(one)) for (const text of [ofFirstCell(one), unranked(one)]) places.set(text, place);
  return added.filter((one) => {
    if (!isRules(one)) return true;
    const place = places.get(ofFirstCell(one)) ?? (compareCells(one) ? undefined : places.get(unranked(one)));
    if (place === undefined) return true;
    const { item, bytes } = kept[place]!;
    const own = rangesOf(bytes);
    kept[place] = { item, bytes: withRanges(bytes, own, rangesOf(one.bytes).reduce(withRange, own)) };
    return false;
  });
}

/** What cells allow, and what that would be for one cell far from all edges: the same for all that are under one validation. */
interface Validated {
  readonly place: number;
  readonly bytes: Uint8Array;
  readonly ranges: readonly Range[];
  readonly text: string;
}

/** A validation for other cells. Its formulas speak of the first row and column. */
function validationFor(bytes: Uint8Array, from: readonly Range[], to: readonly Range[]): Uint8Array {
  const [before, after] = [cornerOf(from), cornerOf(to)];
  const follow = changeText((formula) =>
    shiftReferences(formula, after.row - before.row, after.col - before.col, true),
  );
  return changeItems(bytes, properties, (part, value) => {
    if (part === Validation.SqRef) return writeText(getSqRefString(to));
    return part === Validation.Formula1 || part === Validation.Formula2 ? follow(value) : value;
  });
}

/** Changes each validation of a sheet's record. Nothing is left of one that becomes null. */
const changeValidations = (
  record: Uint8Array,
  change: (one: Uint8Array, place: number) => Uint8Array | null,
): Uint8Array =>
  changeItems(record, items, (part, list) => {
    let place = 0;
    return part === Validation.DataValidations ? changeItems(list, items, (_entry, one) => change(one, place++)) : list;
  });

/** The validations of a record that another one doesn't have like that. Some files have one for each cell. */
function changedValidations(record: Uint8Array, other: Uint8Array = new Uint8Array()): Validated[] {
  const known = new Set<string>();
  changeValidations(other, (bytes) => {
    known.add(String(bytes));
    return bytes;
  });
  const found: Validated[] = [];
  changeValidations(record, (bytes, place) => {
    if (known.has(String(bytes))) return bytes;
    let ranges: Range[] = [];
    changeItems(bytes, properties, (part, value) => {
      if (part === Validation.SqRef) ranges = g_oRangeCache.getRangesFromSqRef(readText(value));
      return value;
    });
    if (ranges.length) found.push({ place, bytes, ranges, text: String(validationFor(bytes, ranges, [middle])) });
    return bytes;
  });
  return found;
}

/** What is left of ranges, of which most may stand among the others as they are. */
function beside(ranges: readonly Range[], others: readonly Range[]): readonly Range[] {
  const names = new Set(others.map((one) => one.getName()));
  const changed = ranges.filter((one) => !names.has(one.getName()));
  return without(changed, others);
}

/** Cells that got a copy of their own validation stay under the one that there was: it goes on in rows that come between them. */
function joinCopiedValidations(kept: KeptItems, before: KeptItems): KeptItems {
  const [now, former] = [kept, before].map((list) => list.find(({ item }) => item === T.DataValidations));
  if (!now || !former || now === former) return kept;
  const own = changedValidations(now.bytes, former.bytes);
  const joined = new Map<number, Uint8Array | null>();
  for (const { text, ranges: cells } of changedValidations(former.bytes, now.bytes)) {
    const [first, ...others] = own.filter(
      (one) => one.text === text && !joined.has(one.place) && beside(one.ranges, cells).length === 0,
    );
    if (!first || others.length === 0) continue;
    const left = [first, ...others].flatMap(({ ranges }) => ranges);
    joined.set(first.place, validationFor(first.bytes, first.ranges, without(cells, beside(cells, left))));
    for (const { place } of others) joined.set(place, null);
  }
  if (joined.size === 0) return kept;
  const bytes = changeValidations(now.bytes, (one, place) => (joined.has(place) ? joined.get(place)! : one));
  return kept.map((one) => (one === now ? { item: one.item, bytes } : one));
}

/** The rules of a list that another one doesn't have like that. */
function changedIn(list: KeptItems, other: KeptItems): KeptItems {
  const known = new Set(other);
  return list.filter((one) => isRules(one) && !known.has(one));
}

/** Rules that came in place of the same ones count where these did: others that hold for more cells would hide them. */
function rankAsBefore(kept: KeptItems, before: KeptItems): KeptItems {
  const used = new Set(prioritiesOf(kept));
  const isFree = (priority: number): boolean => !used.has(priority);
  const gone = changedIn(before, kept).filter((one) => prioritiesOf([one]).every(isFree));
  if (gone.length === 0) return kept;
  const former = new Map(gone.map((one) => [unranked(one), prioritiesOf([one])]));
  const changed = new Set(changedIn(kept, before));
  return kept.flatMap((one) => {
    const text = changed.has(one) ? unranked(one) : '';
    const priorities = former.get(text);
    if (!priorities) return one;
    former.delete(text);
    let place = 0;
    return changeEach([one], (rule) => {
      const priority = priorities[place++]!;
      return changeItems(rule, items, (item, value) => (item === Rule.Priority ? writeLong(priority) : value)).slice();
    });
  });
}

/** Cells that had a rule and got a copy of the same stay under the one that there was: a scale counts all of its cells. */
export function joinCopiedRules(all: KeptItems, before: KeptItems): KeptItems {
  const kept = joinCopiedValidations(all, before);
  // What is as it was concerns no changed cells.
  const changed = changedIn(kept, before);
  if (changed.length === 0) return kept;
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
  const left = kept.flatMap((one) => (joined.has(one) ? (joined.get(one) ?? []) : one));
  return rankAsBefore(left, before);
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

/** Adds validations to those of a sheet. Cells that were moved away from others of theirs come back under it. */
function joinValidations(kept: Uint8Array, added: Uint8Array, isMoved: boolean): Uint8Array {
  let list = kept;
  const back = new Set<number>();
  if (isMoved) {
    const known = new Map(changedValidations(kept).map((one) => [one.text, one]));
    const grown = new Map<number, Uint8Array>();
    for (const { place, ranges, text } of changedValidations(added)) {
      const own = known.get(text);
      if (!own) continue;
      const all = ranges.reduce(withRange, [...own.ranges]);
      const bytes = validationFor(own.bytes, own.ranges, all);
      known.set(text, { ...own, bytes, ranges: all });
      grown.set(own.place, bytes);
      back.add(place);
    }
    list = changeValidations(kept, (one, place) => grown.get(place) ?? one);
  }
  let own = new Uint8Array();
  changeItems(
    changeValidations(added, (one, place) => (back.has(place) ? null : one)),
    items,
    (part, value) => {
      if (part === Validation.DataValidations) own = value.slice();
      return value;
    },
  );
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
    else if (known) list = item === T.DataValidations ? joinValidations(known, bytes, isMoved) : joined(known, bytes);
    if (known) all[place] = { item, bytes: list };
    else all.push({ item, bytes: list });
  }
  return all;
}
