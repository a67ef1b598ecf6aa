/*
 * Turns text typed over a label of a pivot table into a new caption. The cell is placed relative
 * to the table's range, then matched with a filter cell, a row label, a header or a column label,
 * and the match comes back as a function that writes the text into the table. That function works
 * on a copy, which becomes a change only if its check finds nothing against it. Null says that the
 * cell or the text is not one for renaming.
 */
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { CT_pivotTableDefinition } from './CT_pivotTableDefinition.ts';
import { dataPlace } from './CT_pivotTableDefinition.ts';
import { PivotChange } from './changePivots.ts';
import { c_oKweItemType } from './itemTypes.ts';
import { layoutPivot } from './layoutPivot.ts';
import { cacheOf, pivotAt } from './pivotsOf.ts';
import { isFixed } from './refreshPivots.ts';

/** What a cell of a report names: a function that gives that another caption. Null for values and empty cells. */
function captionAt(
  table: CT_pivotTableDefinition,
  labelCols: readonly number[],
  row: number,
  col: number,
): ((text: string) => void) | null {
  const { range, location, rowFields, colFields, rowItems, colItems, options, dataFields } = table;
  if (!range) return null;
  const { firstHeaderRow, firstDataRow, firstDataCol } = location;
  const page = table.pageCells.find((one) => one.row === row && one.col === col);
  const nameField = (field: number) => (text: string) => {
    if (field === dataPlace) options.dataCaption = text;
    else table.fields[field]!.name = text;
  };
  if (page) return nameField(page.field.fld);
  const [down, across] = [row - range.r1, col - range.c1];
  if (down < 0 || across < 0) return null;
  const nameData = (place: number) => (text: string) => {
    if (dataFields[place]) dataFields[place]!.name = text;
  };
  const nameItem = (field: number, place: number) => (text: string) => {
    if (field === dataPlace) nameData(place)(text);
    else if (table.fields[field]?.items[place]) table.fields[field]!.items[place]!.n = text;
  };
  const isCompact = (field: number | undefined): boolean =>
    field === undefined || field === dataPlace || table.fields[field]!.compact;
  if (down >= firstDataRow) {
    if (across >= firstDataCol) return null;
    const item = rowItems[down - firstDataRow]!;
    if (item.t === c_oKweItemType.Grand && !rowFields.includes(dataPlace))
      return (text) => {
        options.grandTotalCaption = text;
      };
    if (item.t !== c_oKweItemType.Data) return null;
    // An item tells in r how many labels it shares with the row above and lists the rest in x.
    // With r = 1 and x = [4], place 0 belongs to rowFields[1], whose label stands in column
    // labelCols[1].
    const at = item.x.findIndex((_, place) => labelCols[item.r + place] === across);
    return at < 0 || rowFields.length === 0 ? null : nameItem(rowFields[item.r + at]!, item.x[at]!);
  }
  if (across < firstDataCol) {
    // In compact form one header cell serves the row fields together, so the text goes to the
    // report's own caption and not to a field.
    if (down === firstDataRow - 1 && rowFields.length > 0) {
      if (isCompact(rowFields[0]))
        return (text) => {
          options.rowHeaderCaption = text;
        };
      return nameField(rowFields[labelCols.indexOf(across)]!);
    }
    return down === 0 && dataFields.length === 1 ? nameData(0) : null;
  }
  if (colFields.length === 0) return nameData(0);
  if (down < firstHeaderRow || (firstHeaderRow === 0 && down < 0)) {
    if (across !== firstDataCol && isCompact(colFields[0])) return null;
    if (isCompact(colFields[0]))
      return (text) => {
        options.colHeaderCaption = text;
      };
    const field = colFields[across - firstDataCol];
    return field === undefined ? null : nameField(field);
  }
  const item = colItems[across - firstDataCol];
  if (!item || item.t !== c_oKweItemType.Data) return null;
  // With firstHeaderRow 1 and an item whose r is 1, the cell at down = 2 gives at = 0, so x[0] of
  // colFields[1]. A cell one row further up gives -1, finds undefined and names nothing.
  const at = down - firstHeaderRow - item.r;
  return item.x[at] === undefined ? null : nameItem(colFields[item.r + at]!, item.x[at]!);
}

/** What becomes of a pivot table when somebody types over a label or a header: that gets the text as its caption. */
export function renamePivotLabel(ws: Worksheet, row: number, col: number, text: string): PivotChange | null {
  const pivot = pivotAt(ws, row, col);
  const cache = pivot && cacheOf(ws.workbook, pivot);
  // Blank text and formulas give no caption.
  if (!cache || !text.trim() || text.startsWith('=') || isFixed(pivot.table, cache)) return null;
  const table = pivot.copy();
  const rename = captionAt(table, layoutPivot(cache, table).labelCols, row, col);
  if (!rename) return null;
  rename(text);
  const change = new PivotChange(ws, pivot, table, cache);
  return change.check() === 0 ? change : null;
}
