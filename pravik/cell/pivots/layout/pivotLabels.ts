/*
 * Turns a text typed over a cell of a report into a change of its pivot table. The cell is first
 * read as a label: where the text names another item of the same field, that item moves there and
 * nothing is renamed. Otherwise the cell is matched to the one caption it shows, and a setter
 * bound to a copy of the table writes the text, before the copy is checked as a change. Null means
 * that the cell takes no text.
 */
import type { Worksheet } from '../../sheet/Worksheet.ts';
import type { CT_pivotTableDefinition } from '../CT_pivotTableDefinition.ts';
import { dataPlace } from '../CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from '../cache/CT_PivotCacheDefinition.ts';
import { c_oKweItemType } from '../cache/itemTypes.ts';
import { PivotChange } from '../changePivots.ts';
import { cacheOf, pivotAt } from '../pivotsOf.ts';
import { isFixed, type Refreshing } from '../refreshPivots.ts';
import { freeValueName, movePivotItems } from './arrangePivot.ts';
import { labelAt } from './labelAt.ts';
import { labelColumns } from './layoutPivot.ts';
import { ReportWords, reportTexts } from './reportCells.ts';

/** What a cell of a report names: a function that gives that another caption. Null for values and empty cells. */
function captionAt(
  table: CT_pivotTableDefinition,
  cache: CT_PivotCacheDefinition,
  row: number,
  col: number,
): ((text: string) => void) | null {
  const { range, location, rowFields, colFields, rowItems, options, dataFields } = table;
  if (!range) return null;
  const { firstHeaderRow, firstDataRow, firstDataCol } = location;
  // Looked up before the range test, which would drop a page cell above the report or on its left.
  const page = table.pageCells.find((one) => one.row === row && one.col === col);
  const nameField = (field: number) => (text: string) => {
    if (field === dataPlace) options.dataCaption = text;
    else table.fields[field]!.name = text;
  };
  if (page) return nameField(page.field.fld);
  const [down, across] = [row - range.r1, col - range.c1];
  if (down < 0 || across < 0) return null;
  const nameData = (place: number) => (text: string) => {
    // The value's own present name is left out, so it doesn't count as taken by another.
    const others = dataFields.flatMap(({ name }, at) => (at === place ? [] : name));
    if (dataFields[place]) dataFields[place]!.name = freeValueName(text, cache, others);
  };
  const labelCols = labelColumns(table);
  const label = labelAt(table, row, col, labelCols);
  if (label?.field === dataPlace) return nameData(label.place);
  if (label)
    return (text) => {
      // This caption wins over the cached value whenever the item is shown.
      table.fields[label.field]!.items[label.place]!.n = text;
    };
  const isCompact = (field: number | undefined): boolean =>
    field === undefined || field === dataPlace || table.fields[field]!.compact;
  // Subtotals and grand totals get here, since labelAt knows only lines of data. With the values
  // among the row fields a total may carry a value's name, so the shared caption doesn't fit.
  if (down >= firstDataRow) {
    const isGrand = across < firstDataCol && rowItems[down - firstDataRow]?.t === c_oKweItemType.Grand;
    if (!isGrand || rowFields.includes(dataPlace)) return null;
    return (text) => {
      options.grandTotalCaption = text;
    };
  }
  if (across < firstDataCol) {
    if (down === firstDataRow - 1 && rowFields.length > 0) {
      if (isCompact(rowFields[0]))
        return (text) => {
          options.rowHeaderCaption = text;
        };
      // Fields that share a column show only the first one's name: with labelCols [0, 1, 1],
      // column 1 gives index 1.
      return nameField(rowFields[labelCols.indexOf(across)]!);
    }
    return down === 0 && dataFields.length === 1 ? nameData(0) : null;
  }
  // With a second header row the cell shows a fixed word, not the value's name.
  if (colFields.length === 0) return firstHeaderRow > 1 ? null : nameData(0);
  if (down >= firstHeaderRow || (across > firstDataCol && isCompact(colFields[0]))) return null;
  if (isCompact(colFields[0]))
    return (text) => {
      options.colHeaderCaption = text;
    };
  // Names of column fields stand side by side, one per column, so columns past the last field have
  // none.
  const field = colFields[across - firstDataCol];
  return field === undefined ? null : nameField(field);
}

const noStep = { caches: [], skipped: 0 };

/**
 * What becomes of a pivot table when somebody types over a label or a header: that gets the text as its caption. The label of
 * another item brings that item there.
 */
export function typeOverLabel(ws: Worksheet, row: number, col: number, text: string): Refreshing | null {
  const pivot = pivotAt(ws, row, col);
  const cache = pivot && cacheOf(ws.workbook, pivot);
  if (!cache || !text.trim() || text.startsWith('=') || isFixed(pivot.table, cache)) return null;
  const label = labelAt(pivot.table, row, col);
  if (label && label.field !== dataPlace) {
    const words = new ReportWords(cache, pivot.table, reportTexts(), ws.workbook);
    const wanted = text.trim().toLowerCase();
    // A day may be typed as it shows, or as anywhere else.
    const isNamed = (place: number): boolean =>
      [label.field, undefined].some(
        (field) => words.text(words.itemCaption(label.field, place), field).toLowerCase() === wanted,
      );
    const { items } = pivot.table.fields[label.field]!;
    // Items with a type of their own, such as subtotals, are passed over.
    const place = items.findIndex(({ t }, at) => t === null && isNamed(at));
    // The label's own text typed again succeeds without changes, unlike the null of a refusal.
    if (place === label.place) return { ...noStep, changes: [], error: 0 };
    if (place >= 0) return movePivotItems(ws, pivot, { field: label.field, places: [place] }, label.place, false);
  }
  const table = pivot.copy();
  // The setter writes into the table given here, so it must be the copy.
  const rename = captionAt(table, cache, row, col);
  if (!rename) return null;
  rename(text);
  const change = new PivotChange(ws, pivot, table, cache);
  return { ...noStep, changes: [change], error: change.check() };
}
