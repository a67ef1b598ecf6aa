/*
 * Times reading a cache, laying out a report and a slicer choice, each with 100,000 and 200,000
 * records. One made-up cache per size and one table shared by all runs feed them. Comparing the
 * two sizes shows whether the time grows in step with the records.
 */
import { bench } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { itemsWithData } from '../slicers/recordsPassing.ts';
import { CT_pivotTableDefinition } from './CT_pivotTableDefinition.ts';
import { CT_PivotCacheDefinition } from './cache/CT_PivotCacheDefinition.ts';
import { layoutPivot } from './layout/layoutPivot.ts';

const bytes = (text: string): Uint8Array => new TextEncoder().encode(text);
const places = (count: number): number[] => Array.from({ length: count }, (_, at) => at);
const counts = [50, 40, 12];

function makeCache(records: number): CT_PivotCacheDefinition {
  const listed = counts.map(
    (count) =>
      `<cacheField name="f${count}"><sharedItems>${places(count)
        .map((at) => `<s v="i${at}"/>`)
        .join('')}</sharedItems></cacheField>`,
  );
  const definition = `<pivotCacheDefinition><cacheFields>${listed.join('')}${'<cacheField name="n"><sharedItems/></cacheField>'.repeat(3)}</cacheFields></pivotCacheDefinition>`;
  // 7 and 50 have no common divisor, nor have 11 and 40, so the places run through all 50 and all
  // 40 items. Together with the 12 of the third field the pattern repeats after 600 records, the
  // least common multiple of the three counts.
  const rows = places(records).map(
    (at) =>
      `<r><x v="${(at * 7) % 50}"/><x v="${(at * 11) % 40}"/><x v="${at % 12}"/><n v="${at / 4}"/><n v="${at % 97}"/><n v="1.5"/></r>`,
  );
  return new CT_PivotCacheDefinition(
    0,
    bytes(definition),
    bytes(`<pivotCacheRecords>${rows.join('')}</pivotCacheRecords>`),
  );
}
const fields = counts.map(
  (count, at) =>
    `<pivotField axis="axis${at < 2 ? 'Row' : 'Col'}" showAll="0"><items>${places(count)
      .map((x) => `<item x="${x}"/>`)
      .join('')}</items></pivotField>`,
);
const table = new CT_pivotTableDefinition(
  `<pivotTableDefinition><location ref="A3:B4"/><pivotFields>${fields.join('')}${'<pivotField dataField="1" showAll="0"/>'.repeat(3)}</pivotFields><rowFields><field x="0"/><field x="1"/></rowFields><colFields><field x="2"/><field x="-2"/></colFields><dataFields><dataField name="a" fld="3"/><dataField name="b" fld="4" subtotal="average"/><dataField name="c" fld="5"/></dataFields></pivotTableDefinition>`,
);

for (const records of [100_000, 200_000]) {
  const cache = makeCache(records);
  bench(`reading ${records} records`, () => {
    // A new object each time, so that it keeps nothing from the run before.
    void new CT_PivotCacheDefinition(0, cache.definition, cache.records).count;
  });
  bench(`a report of ${records} records`, () => {
    layoutPivot(cache, table);
  });
  bench(`a tap on a slicer of ${records} records`, () => {
    // Hides 46 of the 50 items; the loop at the end shows them again, because the other runs use
    // the same table.
    for (const [x, item] of table.fields[0]!.items.entries()) item.h = x > 3;
    layoutPivot(cache, table);
    itemsWithData(cache, table, [0, 1, 2]);
    for (const item of table.fields[0]!.items) item.h = false;
  });
}
