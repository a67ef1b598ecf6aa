import { c_oSer_NamedSheetView as V } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { type ItemField, ItemList, long, part, text, within } from '../../word/binary/ItemList.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import { CT_ColumnFilter, CT_NamedSheetView, CT_NsvFilter } from '../tables/NamedSheetView.ts';
import { eachOf } from './each.ts';
import { readDxf, writeDxf } from './StyleTable.ts';
import { filterColumnItems, range } from './tableItems.ts';

// The views of a sheet that have filters of their own.

const columnItems = new ItemList<CT_ColumnFilter>(items, [
  {
    items: [V.ColId],
    read({ stream }, { filter }) {
      filter.ColId = stream.GetLong();
    },
    write: ({ memory }, framing, { filter }) => framing.long(memory, V.ColId, filter.ColId ?? 0),
  },
  text(V.Id, 'id'),
  {
    items: [V.Dxf],
    read(input, into, _item, length) {
      into.dxf = readDxf(input, length);
    },
    write(out, framing, { dxf }) {
      if (dxf) within(out, framing, V.Dxf, () => writeDxf(out, dxf));
    },
  },
  part(V.ColumnFilter, ({ filter }) => filter, filterColumnItems),
]);
const filterItems = new ItemList<CT_NsvFilter>(items, [
  text(V.FilterId, 'filterId'),
  range(V.Ref, 'ref'),
  long(V.TableId, 'tableId'),
  eachOf<CT_NsvFilter, CT_ColumnFilter>(
    V.Column,
    ({ columnsFilter }) => columnsFilter,
    columnItems,
    () => new CT_ColumnFilter(),
  ),
]);
const viewItems = new ItemList<CT_NamedSheetView>(items, [
  text(V.Name, 'name'),
  text(V.Id, 'Id'),
  eachOf<CT_NamedSheetView, CT_NsvFilter>(
    V.Filter,
    ({ nsvFilters }) => nsvFilters,
    filterItems,
    () => new CT_NsvFilter(),
  ),
]);
const listItems = new ItemList<Worksheet>(
  items,
  [
    eachOf<Worksheet, CT_NamedSheetView>(
      V.View,
      ({ aNamedSheetViews }) => aNamedSheetViews as CT_NamedSheetView[],
      viewItems,
      () => new CT_NamedSheetView(),
    ),
  ],
  { elsewhere: 'all' },
);

/** Filters by color name their looks by places in the workbook's list; views bring them along. */
function eachColorFilter(ws: Worksheet, change: (column: CT_ColumnFilter) => void): void {
  for (const { nsvFilters } of ws.aNamedSheetViews)
    for (const { columnsFilter } of nsvFilters)
      for (const column of columnsFilter) if (column.filter.ColorFilter) change(column);
}

export const namedViews = (item: number): ItemField<Worksheet> => ({
  items: [item],
  read(input, ws, _item, length) {
    items.read(input.stream, length, (kind, size) => {
      if (kind === V.Views) listItems.read(input, size, ws);
    });
    const { workbook } = ws;
    eachColorFilter(ws, ({ dxf, filter }) => {
      if (dxf) filter.ColorFilter!.DxfId = workbook.placeOfDxf(g_StyleCache.addXf(dxf));
    });
  },
  write(out, framing, ws) {
    if (ws.aNamedSheetViews.length === 0) return;
    eachColorFilter(ws, (column) => {
      column.dxf = ws.workbook.aDxfs[column.filter.ColorFilter!.DxfId ?? -1] ?? null;
    });
    within(out, framing, item, () => within(out, items, V.Views, () => listItems.write(out, ws)));
  },
});
