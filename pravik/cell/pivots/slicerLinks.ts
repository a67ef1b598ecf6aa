/*
 * Keeps slicers and timelines in step with pivot tables by rewriting their binary records in
 * place. After tables have moved or gone, relinkSlicers corrects the sheet numbers in the links of
 * each cache, collects the names of caches that have lost their last table, and then removes
 * whatever shows or names those caches. Separately, followItems brings the item lists of slicers
 * in line with the fields of one table. Throughout, a callback returns the same array to keep a
 * record, another one to replace it and null to drop it, and identity of arrays tells whether the
 * workbook or sheet has to change at all.
 */
import {
  SlicerCacheAttribute as Cache,
  SlicerCacheChild as CacheChild,
  SlicerCachePivotTable as Link,
  SlicerAttribute as Slicer,
  SlicerItemAttribute as SlicerItem,
  c_oSer_TimelineState as State,
  SlicerTabularAttribute as Tabular,
  c_oSer_TimelineCache as Timeline,
  c_oSer_TimelineCachePivotTable as TimelineLink,
  c_oSer_Timeline as TimelineView,
} from '../../common/base/codes/spreadsheetPivots.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/spreadsheetSheet.ts';
import { c_oSerWorkbookTypes as BookItem } from '../../common/base/codes/spreadsheetWorkbook.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { type KeptItem, type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '../../common/format/base/ppty.ts';
import { changeBelongings, changeKept } from '../belongings/followers.ts';
import { changeItems, readLong, readText, writeLong } from '../belongings/itemBytes.ts';
import { slicersNamedBy } from '../belongings/slicerNames.ts';
import { changeNames } from '../names/definedNames.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { CT_PivotCacheDefinition } from './CT_PivotCacheDefinition.ts';
import type { CT_pivotTableDefinition } from './CT_pivotTableDefinition.ts';
import { cacheOf, pivotsOf } from './pivotsOf.ts';

// Slicers name pivot tables and the items of their fields. They stay records, which are held to what pivot tables say: a file in
// which they disagree counts as damaged.

type Kind = 'text' | 'long' | 'byte';
/**
 * A record cut in two, so that what stands behind its attributes can be replaced while the
 * attribute bytes go back as they were. Both parts are views of the record's own memory and must
 * not be written to.
 */
interface Attributes {
  /**
   * Texts are strings, longs and bytes are numbers, so a flag is compared with 1 and not with
   * true.
   */
  readonly values: ReadonlyMap<number, string | number>;
  /** The attributes, and what follows them. */
  readonly start: Uint8Array;
  readonly rest: Uint8Array;
}

/** Reads the attributes with which a record begins, of which the longer ones are given by number. */
function readAttributes(record: Uint8Array, kinds: Readonly<Record<number, Kind>>): Attributes {
  const values = new Map<number, string | number>();
  const stream = new FT_Stream2(record);
  // A record that doesn't begin with attributes is all rest, and joining the two parts gives it
  // back unchanged.
  if (stream.GetUChar() !== g_nodeAttributeStart) return { values, start: new Uint8Array(), rest: record };
  while (stream.cur < record.length) {
    const attribute = stream.GetUChar();
    if (attribute === g_nodeAttributeEnd) break;
    // An attribute missing from the table is taken as one byte. A longer one has to be listed even
    // if nobody asks for its value, or its remaining bytes would be read as attribute numbers.
    const kind = kinds[attribute] ?? 'byte';
    // The length stands before the text, and the inner call reads it first.
    if (kind === 'text') values.set(attribute, stream.GetString2LE(stream.GetLong()));
    else values.set(attribute, kind === 'long' ? stream.GetLong() : stream.GetUChar());
  }
  return { values, start: record.subarray(0, stream.cur), rest: record.subarray(stream.cur) };
}

const texts = (...names: readonly number[]): Record<number, Kind> =>
  Object.fromEntries(names.map((name) => [name, 'text' as const]));
const cacheKinds = texts(Cache.Name, Cache.SourceName, Cache.Uid);
const linkKinds: Record<number, Kind> = { [Link.TabId]: 'long', [Link.Name]: 'text' };
const tabularKinds: Record<number, Kind> = { [Tabular.PivotCacheId]: 'long' };
/**
 * The flags S and Nd need no entry, since a single byte is the default.
 */
const itemKinds: Record<number, Kind> = { [SlicerItem.X]: 'long' };
const slicerKinds: Record<number, Kind> = {
  ...texts(Slicer.Name, Slicer.Uid, Slicer.Cache, Slicer.Caption, Slicer.Style),
  ...Object.fromEntries(
    [Slicer.StartItem, Slicer.ColumnCount, Slicer.Level, Slicer.RowHeight].map((one) => [one, 'long']),
  ),
};

/**
 * With 3 bytes of start and 5 of rest, the result has 8 bytes and rest begins at offset 3.
 */
const joined = (start: Uint8Array, rest: Uint8Array): Uint8Array => {
  const all = new Uint8Array(start.length + rest.length);
  all.set(start);
  all.set(rest, start.length);
  return all;
};
/** Changes the records behind the attributes. */
function changeRest(
  { start, rest }: Attributes,
  change: (rest: Uint8Array) => Uint8Array,
  whole: Uint8Array,
): Uint8Array {
  const next = change(rest);
  // Handing back the very same record when nothing changed lets the callers further up see by
  // identity that there is nothing to store.
  return next === rest ? whole : joined(start, next);
}

/** Changes each slicer cache; null takes it away. */
function changeCaches(
  workbook: Workbook,
  change: (attributes: Attributes, whole: Uint8Array) => Uint8Array | null,
): void {
  const kept = keptOf(workbook);
  const next = kept.flatMap((one) => {
    if (one.item !== BookItem.SlicerCaches) return one;
    const bytes = changeItems(one.bytes, items, (item, cache) => {
      if (item !== BookItem.SlicerCache) return cache;
      // The change is decided at the attribute record, one level below the cache. The flag carries
      // a null from there up, so that the whole cache goes and not just that record.
      let isLeft = true;
      const changed = changeItems(cache, items, (type, record) => {
        const own = type === 0 ? change(readAttributes(record, cacheKinds), record) : record;
        isLeft &&= own !== null;
        return own;
      });
      return isLeft ? changed : null;
    });
    // A list that has lost its last cache is dropped as an item too, rather than kept with no
    // bytes.
    return bytes === one.bytes ? one : bytes.length > 0 ? { item: one.item, bytes } : [];
  });
  // The length has to be compared as well: if the last of two items is dropped, the one left is
  // still the same at its place, and the first test alone would find no change.
  if (next.some((one, place) => one !== kept[place]) || next.length !== kept.length) changeKept(workbook, next);
}

function withoutTimelines(list: KeptItem, caches: ReadonlySet<string>, gone: Set<string>): KeptItem | null {
  const bytes = changeItems(list.bytes, items, (_item, timeline) => {
    const texts = new Map<number, string>();
    // Nothing changes in this walk; it only picks out the two texts, since a timeline holds them
    // as separate parts in no order relied on here.
    changeItems(timeline, items, (part, value) => {
      if (part === TimelineView.Name || part === TimelineView.Cache) texts.set(part, readText(value));
      return value;
    });
    if (!caches.has(texts.get(TimelineView.Cache) ?? '')) return timeline;
    // The name is noted for the caller, which finds the drawings of the timeline by it.
    gone.add(texts.get(TimelineView.Name) ?? '');
    return null;
  });
  if (bytes === list.bytes) return list;
  return bytes.length > 0 ? { item: list.item, bytes } : null;
}

/** Takes the slicers and timelines of some caches away, with the drawings that show them and the names of the caches. */
function removeSlicers(workbook: Workbook, caches: ReadonlySet<string>): void {
  if (caches.size === 0) return;
  for (const ws of workbook.aWorksheets) {
    const gone = new Set<string>();
    const left: KeptItems = keptOf(ws).flatMap((one) => {
      if (one.item === SheetItem.TimelinesList) return withoutTimelines(one, caches, gone) ?? [];
      if (one.item !== SheetItem.Slicers) return one;
      // Counts the slicers that stay across all nested lists of the item. At zero the item goes as
      // a whole, even if emptied inner lists still had bytes.
      let count = 0;
      const bytes = changeItems(one.bytes, items, (item, list) =>
        item !== SheetItem.Slicer
          ? list
          : changeItems(list, items, (_type, records) =>
              changeItems(records, items, (_own, record) => {
                const { values } = readAttributes(record, slicerKinds);
                if (!caches.has(String(values.get(Slicer.Cache)))) {
                  count++;
                  return record;
                }
                gone.add(String(values.get(Slicer.Name)));
                return null;
              }),
            ),
      );
      return count > 0 ? { item: one.item, bytes } : [];
    });
    // Nothing was taken from this sheet, so its kept items stay the same array.
    if (gone.size === 0) continue;
    // Drawings can only be judged after the walk above, when gone holds the names from all slicer
    // and timeline lists of the sheet.
    const isGone = (one: KeptItems[number]): boolean =>
      one.item === SheetItem.Drawings && slicersNamedBy(one).some((name) => gone.has(name));
    changeBelongings(ws, () => {
      ws.kept = left.filter((one) => !isGone(one));
    });
  }
  const { defNames } = workbook.dependencyFormulas;
  // A cache's name also stands among the defined names of the workbook, so these are matched
  // against the same set.
  const names = defNames.filter(({ Name }) => !caches.has(Name));
  if (names.length < defNames.length) changeNames(workbook, names);
}

/** New sheets get the number that the file will have for them, once something names it. */
function numberOf(ws: Worksheet): number {
  // Zero means that the sheet has no number yet. With sheets numbered 1, 3 and 0, the last gets 4,
  // and the number is stored so that later calls and other new sheets take it into account.
  ws.fileId ||= Math.max(0, ...ws.workbook.aWorksheets.map(({ fileId }) => fileId)) + 1;
  return ws.fileId;
}

/**
 * Writes the attributes in the layout that readAttributes reads with linkKinds, so both have to
 * change together.
 */
const writeLink = (id: number, name: string): Uint8Array => {
  const memory = new CMemory();
  memory.WriteByte(g_nodeAttributeStart);
  memory.WriteByte(Link.TabId);
  memory.WriteLong(id);
  memory.WriteByte(Link.Name);
  memory.WriteString2(name);
  memory.WriteByte(g_nodeAttributeEnd);
  return memory.GetDataUint8();
};

/** Where the pivot tables are now that slicers of a cache name: the number of the sheet, or null for one that is no more. */
function linkFinder(workbook: Workbook, cacheId: number): (id: number, name: string) => number | null {
  const { aWorksheets } = workbook;
  const isOn = (ws: Worksheet, name: string): boolean => pivotsOf(ws).some(({ table }) => table.name === name);
  // Used when the sheet number of a link no longer fits. Another sheet may have a table of the
  // same name, so the table must also use the cache that the slicer names; -1 matches none.
  const isSameCache = (ws: Worksheet, name: string): boolean =>
    pivotsOf(ws).some((pivot) => {
      const cache = pivot.table.name === name ? cacheOf(workbook, pivot) : null;
      return cache !== null && cacheId >= 0 && slicerIdOf(cache) === cacheId;
    });
  // Sheets already given to a link of this cache, so that two links with one name don't end on the
  // same sheet. If links name sheets 1 and 2 and the second table is now on sheet 5, the first
  // call marks sheet 1 and the second passes it over and finds 5. Each cache therefore needs a
  // finder of its own.
  const found = new Set<Worksheet>();
  return (id, name) => {
    // A link that still holds wins over the search by cache.
    const known = aWorksheets.find((ws) => ws.fileId === id && isOn(ws, name));
    const now = known ?? aWorksheets.find((ws) => !found.has(ws) && isSameCache(ws, name));
    if (!now) return null;
    found.add(now);
    return numberOf(now);
  };
}

/** Lets slicers follow pivot tables that are on another sheet now. Those whose last pivot table is no more go. */
function linkSlicers(workbook: Workbook, gone: Set<string>): void {
  changeCaches(workbook, (cache, whole) => {
    let [links, left, cacheId] = [0, 0, -1];
    // A walk of its own before the links are changed: the finder needs the cache number, wherever
    // the tabular record stands among the others.
    changeItems(cache.rest, items, (item, data) => {
      if (item === CacheChild.Tabular)
        cacheId = Number(readAttributes(data, tabularKinds).values.get(Tabular.PivotCacheId) ?? -1);
      return data;
    });
    const find = linkFinder(workbook, cacheId);
    const next = changeRest(
      cache,
      (rest) =>
        changeItems(rest, items, (item, link) => {
          if (item !== CacheChild.PivotTable) return link;
          links++;
          const { values } = readAttributes(link, linkKinds);
          const [id, name] = [Number(values.get(Link.TabId)), String(values.get(Link.Name))];
          const now = find(id, name);
          if (now !== null) left++;
          // A table still on sheet 2 keeps its link, one found on sheet 5 gets a link to 5, and
          // one found nowhere loses it.
          return now === id ? link : now === null ? null : writeLink(now, name);
        }),
      whole,
    );
    // A cache that had no links to begin with stays; only one whose links have all failed goes.
    if (links === 0 || left > 0) return next;
    gone.add(String(cache.values.get(Cache.Name)));
    return null;
  });
}

/** The same for timelines, whose records are lists. */
function linkTimelines(workbook: Workbook, gone: Set<string>): void {
  // Gives a copy of the part asked for, or an empty array where there is none, which callers test
  // by its length. The framing must fit the level: caches are lists of items, links are lists of
  // properties.
  const partOf = (list: Uint8Array, wanted: number, framing = items): Uint8Array => {
    let found = new Uint8Array();
    changeItems(list, framing, (item, value) => {
      if (item === wanted) found = value.slice();
      return value;
    });
    return found;
  };
  const kept = keptOf(workbook);
  const next = kept.flatMap((one) => {
    if (one.item !== BookItem.TimelineCaches) return one;
    const bytes = changeItems(one.bytes, items, (item, cache) => {
      if (item !== BookItem.TimelineCache) return cache;
      let left = 0;
      // The number lies two levels down, in the state of the cache. Without it, -1 leaves only
      // links whose sheet number still fits.
      const cacheId = partOf(partOf(cache, Timeline.State), State.PivotCacheId);
      const find = linkFinder(workbook, cacheId.length > 0 ? readLong(cacheId) : -1);
      const changed = changeItems(cache, items, (part, list) =>
        part !== Timeline.PivotTables
          ? list
          : changeItems(list, items, (_entry, link) => {
              const id = readLong(partOf(link, TimelineLink.TabId, properties));
              const now = find(id, readText(partOf(link, TimelineLink.Name, properties)));
              if (now === null) return null;
              left++;
              // Only the sheet number is replaced, and all other properties of the link stay.
              return changeItems(link, properties, (own, value) =>
                own === TimelineLink.TabId && now !== id ? writeLong(now) : value,
              );
            }),
      );
      // As with slicers, a cache without any links is kept, while one that has lost them all goes.
      if (left > 0 || partOf(cache, Timeline.PivotTables).length === 0) return changed;
      gone.add(readText(partOf(cache, Timeline.Name)));
      return null;
    });
    return bytes === one.bytes ? one : bytes.length > 0 ? { item: one.item, bytes } : [];
  });
  if (next.length !== kept.length || next.some((one, place) => one !== kept[place])) changeKept(workbook, next);
}

/** Lets slicers and timelines follow their pivot tables to other sheets. With the last of these, they go. */
export function relinkSlicers(workbook: Workbook): void {
  const gone = new Set<string>();
  linkSlicers(workbook, gone);
  linkTimelines(workbook, gone);
  // Has to come last, since both passes before it fill the set of cache names.
  removeSlicers(workbook, gone);
}

/** The number by which slicers name a pivot cache. */
export const slicerIdOf = ({ definition }: CT_PivotCacheDefinition): number => {
  // It stands in the last element, behind the values of all fields.
  const end = new TextDecoder().decode(definition.subarray(-extensionLength));
  // Minus one stands for a cache that has no such number; linkFinder and followItems both check
  // for it.
  return Number(/\bpivotCacheId="(\d+)"/.exec(end)?.[1] ?? -1);
};
/**
 * Counted in bytes from the end. A shorter definition is decoded whole, and a character cut in two
 * at the start is replaced by the decoder without an error.
 */
const extensionLength = 4000;

/** Lets the slicers of a pivot table show the items that its fields have now, and which of them are chosen. */
export function followItems(ws: Worksheet, table: CT_pivotTableDefinition, cache: CT_PivotCacheDefinition): void {
  const id = slicerIdOf(cache);
  // No slicer can name a cache without a number, and no link can point to a sheet that hasn't got
  // one yet.
  if (id < 0 || ws.fileId === 0) return;
  changeCaches(ws.workbook, (own, whole) => {
    const name = String(own.values.get(Cache.SourceName)).toLowerCase();
    const place = cache.fields.findIndex((field) => field.name.toLowerCase() === name);
    // Maps the index of each item to whether it is chosen, which is the reverse of hidden: x 0
    // shown and x 1 hidden give 0 to true and 1 to false. Entries without an index are left out.
    // If no field has the source name, place is -1 and the map stays empty, so the cache is left
    // alone below.
    const shown = new Map(table.fields[place]?.items.flatMap(({ x, h }) => (x === null ? [] : [[x, !h] as const])));
    let isLinked = false;
    // The link has to be found before anything is rewritten, so this walk only looks for one that
    // names this very sheet and table.
    changeItems(own.rest, items, (item, link) => {
      const { values } = readAttributes(link, item === CacheChild.PivotTable ? linkKinds : {});
      isLinked ||=
        item === CacheChild.PivotTable && values.get(Link.TabId) === ws.fileId && values.get(Link.Name) === table.name;
      return link;
    });
    if (!isLinked || shown.size === 0) return whole;
    return changeRest(
      own,
      (rest) =>
        changeItems(rest, items, (item, data) => {
          const tabular = item === CacheChild.Tabular ? readAttributes(data, tabularKinds) : null;
          // Also turns away records of other kinds, for which tabular is null.
          if (tabular?.values.get(Tabular.PivotCacheId) !== id) return data;
          return changeRest(tabular, (list) => itemsOf(list, shown), data);
        }),
      whole,
    );
  });
}

/** The items of a slicer, of which those that it has keep their order. */
function itemsOf(list: Uint8Array, shown: ReadonlyMap<number, boolean>): Uint8Array {
  // A Map keeps the order of insertion, so its keys later give the order that the slicer has now.
  const known = new Map<number, { isChosen: boolean; isEmpty: boolean }>();
  changeItems(list, items, (_type, record) => {
    const { values } = readAttributes(record, itemKinds);
    known.set(Number(values.get(SlicerItem.X)), {
      isChosen: values.get(SlicerItem.S) === 1,
      isEmpty: values.get(SlicerItem.Nd) === 1,
    });
    return record;
  });
  // Equal sizes and equal marks for each known index mean that no item is new or gone, and the
  // same array goes back so that nothing is stored.
  const isSame = known.size === shown.size && [...known].every(([x, { isChosen }]) => shown.get(x) === isChosen);
  if (isSame) return list;
  const memory = new CMemory();
  // Known items come first in their old order, then new ones: with 2, 0, 1 known and 0, 2, 3
  // shown, the result is 2, 0, 3.
  const order = [...[...known.keys()].filter((x) => shown.has(x)), ...[...shown.keys()].filter((x) => !known.has(x))];
  for (const x of order) {
    const mark = items.open(memory, 0);
    memory.WriteByte(g_nodeAttributeStart);
    memory.WriteByte(SlicerItem.X);
    memory.WriteLong(x);
    // The mark is written only for chosen items, as reading takes a missing one for not chosen.
    if (shown.get(x)) {
      memory.WriteByte(SlicerItem.S);
      memory.WriteByte(1);
    }
    // The fields don't tell this mark, so it is carried over from the old record; new items start
    // without it.
    if (known.get(x)?.isEmpty) {
      memory.WriteByte(SlicerItem.Nd);
      memory.WriteByte(1);
    }
    memory.WriteByte(g_nodeAttributeEnd);
    closeItem(memory, mark);
  }
  return memory.GetDataUint8();
}
