import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oSerWorkbookTypes as W } from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { isSameKept, type KeptItem, type KeptItems } from '../../common/base/records/keptItems.ts';
import { numbersIn } from '../belongings/drawnNumbers.ts';
import { joinComments } from '../comments/CellComment.ts';
import { withChangedBreaks } from '../pages/CRowColBreaks.ts';
import { areRulesTaken, isOfRules, rulesAfter } from './cellRules.ts';
import { mergeLists } from './mergeLists.ts';
import { isOfSlicers, slicersAfter } from './slicerChanges.ts';

// A list of what is kept, as it differs from the one before: drawings, rules, comments and all else that is known in bytes
// alone. Of a record that has changed somewhere, the part that has changed travels.

/** The place of an entry that stays; or an entry, which may begin and end like one of those before. */
type KeptPatchEntry = number | KeptItem | { like: number; start: number; end: number; bytes: Uint8Array };
export type KeptPatch = readonly KeptPatchEntry[];

function difference(like: number, before: Uint8Array, after: Uint8Array): KeptPatchEntry {
  const most = Math.min(before.length, after.length);
  let start = 0;
  while (start < most && before[start] === after[start]) start++;
  let end = 0;
  while (end < most - start && before[before.length - 1 - end] === after[after.length - 1 - end]) end++;
  return { like, start, end, bytes: after.slice(start, after.length - end) };
}

/** Records that say when they were made are not the same for all: they travel whole. */
export function patchOfKept(from: KeptItems, to: KeptItems, isWhole = false): KeptPatch {
  const places = new Map(from.map((one, place) => [one.bytes, place]));
  const left = new Set(from.keys());
  for (const { bytes } of to) {
    const place = places.get(bytes);
    if (place !== undefined) left.delete(place);
  }
  return to.map((one): KeptPatchEntry => {
    const known = places.get(one.bytes);
    if (known !== undefined && from[known]!.item === one.item) return known;
    for (const place of isWhole ? [] : left)
      if (from[place]!.item === one.item) {
        left.delete(place);
        return difference(place, from[place]!.bytes, one.bytes);
      }
    return { item: one.item, bytes: one.bytes };
  });
}

export function patchKept(kept: KeptItems, patch: KeptPatch): KeptItems {
  return patch.flatMap((entry) => {
    if (typeof entry === 'number') return kept[entry] ?? [];
    if (!('like' in entry)) return { item: entry.item, bytes: entry.bytes };
    const known = kept[entry.like];
    const { start, end, bytes: own } = entry;
    // Somebody may send what never came from a list.
    if (!known || !(start >= 0 && end >= 0 && start + end <= known.bytes.length)) return [];
    const tail = known.bytes.length - end;
    const bytes = new Uint8Array(start + own.length + end);
    bytes.set(known.bytes.subarray(0, start));
    bytes.set(own, start);
    bytes.set(known.bytes.subarray(tail), start + own.length);
    return { item: known.item, bytes };
  });
}

// Merging

/** Lists whose entries are changed by different people at the same time. */
type Lists = ReadonlySet<number>;
const bookLists: Lists = new Set([W.PivotCaches, W.SlicerCaches, W.TimelineCaches]);
const sheetLists: Lists = new Set([
  T.Comments,
  T.ProtectedRanges,
  T.UserProtectedRanges,
  T.SparklineGroups,
  T.CellWatches,
  T.Controls,
  T.PivotTables,
]);
/** Of these, a sheet has several. */
const several: Lists = new Set([...sheetLists, T.Drawings]);
const ofFirst: Lists = new Set([...several].filter((item) => item !== T.Comments));
/** What is compared more closely: what is said of cells, and where pages end. */
const isCompared = (one: KeptItem): boolean =>
  isOfRules(one) || isOfSlicers(one) || one.item === T.RowBreaks || one.item === T.ColBreaks;

const split = (kept: KeptItems, lists = sheetLists): KeptItems =>
  kept.flatMap((one) => {
    if (!lists.has(one.item)) return one;
    const { bytes } = one;
    const stream = new FT_Stream2(bytes);
    const parts: KeptItem[] = [];
    let start = 0;
    items.read(stream, bytes.length, (_entry, size) => {
      const end = stream.cur + size;
      parts.push({ item: one.item, bytes: bytes.subarray(start, end) });
      start = end;
    });
    // A list can be there without an entry.
    return parts.length && start === bytes.length ? parts : one;
  });

function join(parts: KeptItems, lists = sheetLists): KeptItems {
  const joined: KeptItem[] = [];
  for (const one of parts) {
    const at = lists.has(one.item) ? joined.findIndex(({ item }) => item === one.item) : -1;
    const known = joined[at];
    if (!known) {
      joined.push(one);
      continue;
    }
    const bytes = new Uint8Array(known.bytes.length + one.bytes.length);
    bytes.set(known.bytes);
    bytes.set(one.bytes, known.bytes.length);
    joined[at] = { item: one.item, bytes };
  }
  return joined;
}

/** The same with those comments alone that the other one lacks: each finds its cell without the rest. */
export function withOwnComments(kept: KeptItems, other: KeptItems): KeptItems {
  const there = new Set(split(other).map(keyOf));
  return join(split(kept).filter((one) => one.item !== T.Comments || !there.has(keyOf(one))));
}

const keys = new WeakMap<Uint8Array, string>();
/** Lists of many drawings are compared again and again: each entry is read once. */
function keyOf({ item, bytes }: KeptItem): string {
  let key = keys.get(bytes);
  if (key === undefined) {
    let hash = 0;
    for (const byte of bytes) hash = Math.imul(hash ^ byte, 16_777_619);
    key = `${bytes.length} ${hash}`;
    keys.set(bytes, key);
  }
  return `${item} ${key}`;
}

const none: ReadonlySet<number> = new Set();
const numbers = new WeakMap<Uint8Array, ReadonlySet<number>>();
/** Drawings are known by the numbers that they have in the file, groups also by those of what is in them. */
function numbersOf(one: KeptItem): ReadonlySet<number> {
  const known = one.item === T.Drawings ? numbers.get(one.bytes) : none;
  if (known) return known;
  const found = numbersIn([one]);
  numbers.set(one.bytes, found);
  return found;
}

type Pair = readonly [before: string, after: string];

/** The entries that were changed, with what has become of them: several that are grouped become one, and the other way round. */
function changedIn(from: KeptItems, to: KeptItems): Pair[] {
  const [old, left] = [new Set(from.map(keyOf)), new Set(to.map(keyOf))];
  const isNumbered = (one: KeptItem): boolean => numbersOf(one).size > 0;
  const gone = new Map<number, string[]>();
  for (const one of from)
    if (!left.has(keyOf(one)))
      for (const number of numbersOf(one)) gone.set(number, [...(gone.get(number) ?? []), keyOf(one)]);
  const changed = to.flatMap((one): Pair[] => {
    if (old.has(keyOf(one))) return [];
    const former = new Set([...numbersOf(one)].flatMap((number) => gone.get(number) ?? []));
    return [...former].map((key) => [key, keyOf(one)]);
  });
  // All else is told apart by its place.
  const isPlaced = (one: KeptItem): boolean => !isNumbered(one);
  const [before, after] = [from.filter(isPlaced), to.filter(isPlaced)];
  const next = after.map(keyOf);
  const places = new Map(next.map((key, at) => [key, at]));
  let place = 0;
  for (const one of before) {
    const [key, successor] = [keyOf(one), next[place]];
    if (left.has(key)) place = places.get(key)! + 1;
    else if (successor !== undefined && !old.has(successor) && after[place]!.item === one.item) {
      changed.push([key, successor]);
      place++;
    }
  }
  return changed;
}

/**
 * Entries of a list that somebody has changed after others had changed or removed them, as drawings: the first change holds.
 * Comments hold what all have said.
 */
function takenIn(from: KeptItems, to: KeptItems, now: KeptItems, lists: Lists = ofFirst): Set<string> {
  const there = new Set(now.map(keyOf));
  const ofLists = (kept: KeptItems): KeptItems => kept.filter(({ item }) => lists.has(item));
  return new Set(changedIn(ofLists(from), ofLists(to)).flatMap(([old, next]) => (there.has(old) ? [] : [next])));
}

const named: readonly number[] = [T.ProtectedRanges, T.UserProtectedRanges, T.Controls];
/** Entries that nothing else names, and that a change finds and leaves otherwise: by a name that everybody has for them. */
export function entriesChanged(from: KeptItems, to: KeptItems): string[] {
  if (from === to) return [];
  const entriesOf = (kept: KeptItems): string[] => split(kept.filter(({ item }) => named.includes(item))).map(keyOf);
  const after = new Set(entriesOf(to));
  return entriesOf(from).filter((key) => !after.has(key));
}

export const isTaken = (from: KeptItems, to: KeptItems, now: KeptItems): boolean =>
  from !== to &&
  !isSameKept(from, now) &&
  (takenIn(split(from), split(to), split(now)).size > 0 || areRulesTaken(from, to, now));

/** Whether others have removed all that is taken from somebody so, rather than changed it. */
export function isRemoved(from: KeptItems, to: KeptItems, now: KeptItems): boolean {
  const entriesOf = (kept: KeptItems): KeptItems => split(kept).filter(({ item }) => ofFirst.has(item));
  const [before, there] = [entriesOf(from), entriesOf(now)];
  const left = new Set(there.map(keyOf));
  const gone = changedIn(before, entriesOf(to)).flatMap(([old]) => (left.has(old) ? [] : old));
  const changed = new Set(changedIn(before, there).map(([old]) => old));
  return gone.length > 0 && !gone.some((key) => changed.has(key));
}

/** What somebody has made of the entries, done to what they are now; all else is replaced as a whole. */
function mergeEntries(
  before: KeptItems,
  wanted: KeptItems,
  now: KeptItems,
  taken: ReadonlySet<string>,
  lists: Lists,
): readonly KeptItem[] {
  const ofLists = (kept: KeptItems): KeptItems => kept.filter(({ item }) => lists.has(item));
  const changed = changedIn(ofLists(before), ofLists(wanted));
  // What was to come into a group, or out of one, stays if that has to give way.
  const left = new Set(changed.flatMap(([old, next]) => (taken.has(next) ? old : [])));
  const after = [...wanted.filter((one) => !taken.has(keyOf(one))), ...before.filter((one) => left.has(keyOf(one)))];
  const known = new Set(before.map(keyOf));
  const own = new Set(after.filter((one) => !lists.has(one.item) && !known.has(keyOf(one))).map(({ item }) => item));
  const byKey = new Map(after.map((one) => [keyOf(one), one]));
  const counts = new Map<string, number>();
  for (const key of changed.flat()) counts.set(key, (counts.get(key) ?? 0) + 1);
  const successors = new Map(changed.filter((pair) => pair.every((key) => counts.get(key) === 1)));
  // What was changed stays where it is: drawings lie over each other in their order.
  const others = now.flatMap((one) => (own.has(one.item) ? [] : (byKey.get(successors.get(keyOf(one)) ?? '') ?? one)));
  return mergeLists(before, after, others, keyOf);
}

/** What a sheet keeps after somebody has changed it while others did so, too. */
export function keptAfter(from: KeptItems, to: KeptItems, now: KeptItems): KeptItems {
  if (isSameKept(from, now)) {
    // What the change has left stays the very same: a drawing that was read anew isn't the former one again.
    const there = new Map(from.map(({ bytes }, place) => [bytes, now[place]!]));
    return from === now ? to : to.map((one) => there.get(one.bytes) ?? one);
  }
  const splitRest = (kept: KeptItems): KeptItems => split(kept.filter((one) => !isCompared(one)));
  const [before, after] = [splitRest(from), splitRest(to)];
  const taken = takenIn(before, after, split(now));
  const compared = slicersAfter(from, to, withChangedBreaks(rulesAfter(from, to, now), from, to));
  return join(mergeEntries(before, after, split(compared), taken, several)).map((one) =>
    one.item === T.Comments ? { item: one.item, bytes: joinComments(one.bytes) } : one,
  );
}

/** The same for a workbook. */
export function keptOfBookAfter(from: KeptItems, to: KeptItems, now: KeptItems): KeptItems {
  if (isSameKept(from, now)) return to;
  const [before, after, there] = [from, to, now].map((kept) => split(kept, bookLists)) as [
    KeptItems,
    KeptItems,
    KeptItems,
  ];
  const taken = takenIn(before, after, there, bookLists);
  return join(mergeEntries(before, after, there, taken, bookLists), bookLists);
}
