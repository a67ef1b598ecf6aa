import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oSerWorkbookTypes as W } from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { isSameKept, type KeptItem, type KeptItems } from '../../common/base/records/keptItems.ts';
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

const keyOf = ({ item, bytes }: KeptItem): string => {
  let hash = 0;
  for (const byte of bytes) hash = Math.imul(hash ^ byte, 16_777_619);
  return `${item} ${bytes.length} ${hash}`;
};

/** The entries that were changed, with what has become of them. */
function changedIn(from: KeptItems, to: KeptItems): Map<string, string> {
  const [before, after] = [from.map(keyOf), to.map(keyOf)];
  const [old, left] = [new Set(before), new Set(after)];
  const changed = new Map<string, string>();
  let place = 0;
  for (const [at, key] of before.entries()) {
    const next = after[place];
    if (left.has(key)) place = after.indexOf(key) + 1;
    else if (next !== undefined && !old.has(next) && to[place]!.item === from[at]!.item) {
      changed.set(key, next);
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
  return new Set([...changedIn(ofLists(from), ofLists(to))].flatMap(([old, next]) => (there.has(old) ? [] : [next])));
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
  const gone = [...changedIn(before, entriesOf(to)).keys()].filter((key) => !left.has(key));
  const changed = changedIn(before, there);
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
  const after = wanted.filter((one) => !taken.has(keyOf(one)));
  const known = new Set(before.map(keyOf));
  const own = new Set(after.filter((one) => !lists.has(one.item) && !known.has(keyOf(one))).map(({ item }) => item));
  const others = now.filter(({ item }) => !own.has(item));
  return mergeLists(before, after, others, keyOf);
}

/** What a sheet keeps after somebody has changed it while others did so, too. */
export function keptAfter(from: KeptItems, to: KeptItems, now: KeptItems): KeptItems {
  if (isSameKept(from, now)) return to;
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
