/*
 * Compares and merges the slicers and timelines that a sheet keeps, one by one, although each kind
 * stands in a single record of bytes. Both exported functions pass over a kind whose record is the
 * same before and after. For the others they read the views, match them by name and compare what
 * each would be written as.
 */
import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { isSameKept, type KeptItem, type KeptItems } from '../../common/base/records/keptItems.ts';
import { withItem } from '../belongings/keptLists.ts';
import { readSlicers, readTimelines, writeSlicers, writeTimelines } from '../binary/slicerItems.ts';
import type { FilterView } from '../slicers/slicersOf.ts';
import { mergeRecords } from './mergeLists.ts';

// All slicers of a sheet stand in one record, and people change them one by one.

interface Kind<View> {
  readonly item: number;
  read(bytes: Uint8Array): View[];
  write(views: readonly View[]): Uint8Array;
}
const slicers: Kind<FilterView> = {
  item: T.Slicers,
  read: readSlicers,
  write: writeSlicers as Kind<FilterView>['write'],
};
const timelines: Kind<FilterView> = {
  item: T.TimelinesList,
  read: readTimelines,
  write: writeTimelines as Kind<FilterView>['write'],
};
const kinds = [slicers, timelines];
export const isOfSlicers = ({ item }: KeptItem): boolean => kinds.some((kind) => kind.item === item);

const partOf = (kept: KeptItems, item: number): KeptItems => kept.filter((one) => one.item === item);
const viewsIn = (kept: KeptItems, { item, read }: Kind<FilterView>): FilterView[] =>
  partOf(kept, item).flatMap(({ bytes }) => read(bytes));
/**
 * Case doesn't count in the match: "Region" and "region" are one slicer.
 */
const nameOf = ({ name }: FilterView): string => name.toLowerCase();

/** The slicers of a sheet after somebody has changed some of them while others did so, too. */
export const slicersAfter = (from: KeptItems, to: KeptItems, now: KeptItems): KeptItems =>
  kinds.reduce<KeptItems>((merged, kind) => {
    const { item, write } = kind;
    // The merging starts from now, so a kind that this change left alone keeps what others did to
    // it.
    if (isSameKept(partOf(from, item), partOf(to, item))) return merged;
    // Arrays of bytes would be compared by identity, so their numbers are joined into a text.
    const isSame = (one: FilterView, other: FilterView): boolean => write([one]).join() === write([other]).join();
    const [before, after, there] = [from, to, now].map((kept) => viewsIn(kept, kind)) as [
      FilterView[],
      FilterView[],
      FilterView[],
    ];
    return withItem(merged, item, write(mergeRecords(before, after, there, nameOf, isSame)));
  }, now);

/** The names of slicers that are others than before. What some of them filter by together comes and goes with them. */
export const slicersChanged = (from: KeptItems, to: KeptItems): string[] =>
  kinds.flatMap((kind) => {
    if (isSameKept(partOf(from, kind.item), partOf(to, kind.item))) return [];
    const [before, after] = [from, to].map(
      (kept) => new Map(viewsIn(kept, kind).map((view) => [nameOf(view), { view, bytes: kind.write([view]).join() }])),
    ) as [Map<string, { view: FilterView; bytes: string }>, Map<string, { view: FilterView; bytes: string }>];
    // Names from both sides are needed to find the removed ones as well as the added ones.
    return [...new Set([...before.keys(), ...after.keys()])].flatMap((name) => {
      const [old, next] = [before.get(name), after.get(name)];
      if (old && next) return old.bytes === next.bytes ? [] : [`slicer ${name}`];
      // One that is there on one side only gives two entries: "region" with the cache "c1" gives
      // "slicer region" and "slicers by c1".
      return [`slicer ${name}`, `slicers by ${(old ?? next)!.view.cache}`];
    });
  });
