import type { CT_pivotTableDefinition } from '../pivots/CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from '../pivots/cache/CT_PivotCacheDefinition.ts';
import { labelTest } from '../pivots/fields/pivotFilters.ts';

/** Which items of a field a pivot table shows, by their places in the cache; null for all. */
export function shownItems(
  { fields, pageFields }: CT_pivotTableDefinition,
  field: number,
  count: number,
): Uint8Array | null {
  const items = fields[field]?.items ?? [];
  const chosen = pageFields.find(({ fld }) => fld === field)?.item ?? null;
  if (chosen === null && !items.some(({ h }) => h)) return null;
  const shown = new Uint8Array(count).fill(1);
  for (const [place, { x, h }] of items.entries())
    if (x !== null && x >= 0 && x < count) shown[x] = Number(chosen === null ? !h : place === chosen);
  return shown;
}

/**
 * Marks the items of some fields that have data, by their places in the cache. One walk does it for all: a record that passes
 * every filter of the pivot table marks its item in each field, and one that fails a single filter marks it in the field of that.
 */
export function itemsWithData(
  cache: CT_PivotCacheDefinition,
  table: CT_pivotTableDefinition,
  fields: readonly number[],
): ReadonlyMap<number, Uint8Array> {
  const countOf = (field: number): number => cache.fields[field]?.items.length ?? 0;
  const wanted = fields.map((field) => ({
    field,
    places: cache.placesOf(field),
    marks: new Uint8Array(countOf(field)),
  }));
  // Those that formulas work out stand in no record.
  for (const { field, marks } of wanted) for (const item of cache.fields[field]?.formulaItems ?? []) marks[item] = 1;
  const tests = table.fields.flatMap((_, field) => {
    const shown = shownItems(table, field, countOf(field));
    return shown ? { field, places: cache.placesOf(field), shown } : [];
  });
  const passesLabels = labelTest(cache, table);
  for (let record = 0; record < cache.count; record++) {
    let failing = -1;
    let failures = passesLabels && !passesLabels(record) ? 2 : 0;
    for (let at = 0; at < tests.length && failures < 2; at++) {
      const { field, places, shown } = tests[at]!;
      const place = places[record]!;
      if (place < 0 || shown[place]) continue;
      failing = field;
      failures++;
    }
    if (failures > 1) continue;
    for (const { field, places, marks } of wanted)
      if ((failures === 0 || field === failing) && places[record]! >= 0) marks[places[record]!] = 1;
  }
  return new Map(wanted.map(({ field, marks }) => [field, marks]));
}
