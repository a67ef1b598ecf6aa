import type { Worksheet } from '../../sheet/Worksheet.ts';
import { type AxisItem, type CT_pivotTableDefinition, dataPlace } from '../CT_pivotTableDefinition.ts';
import { c_oKweItemType } from '../cache/itemTypes.ts';
import type { GroupedBy } from '../fields/fieldGroup.ts';
import { cacheOf, pivotAt } from '../pivotsOf.ts';
import { isFoldedValue } from './labelAt.ts';
import { labelColumns } from './layoutPivot.ts';

type Label = string | number;
/** Whether a field's label is the wanted one; undefined where nobody asks for the field. */
type Test = (field: string, label: Label) => boolean | undefined;

const { Data, Grand, Blank } = c_oKweItemType;
const partsOfYear: readonly GroupedBy[] = ['days', 'months', 'quarters'];

/** The labels of each line of a report, from the outermost; lines that sum up have those of the line before. */
export function labelPaths<T extends Label>(
  items: readonly AxisItem[],
  labelAt: (line: number, level: number) => T,
): readonly (readonly T[])[] {
  let labels: readonly T[] = [];
  return items.map(({ t, r, x }, line) => {
    // The label of a subtotal has more words than that of its items.
    if (t === Data) labels = [...labels.slice(0, r), ...x.map((_, at) => labelAt(line, r + at))];
    return labels;
  });
}

/** The lines of a report that show just the wanted fields of their axis, with how many these are. */
function matching(
  items: readonly AxisItem[],
  axis: readonly number[],
  data: number,
  labelAt: (line: number, level: number) => Label,
  test: (field: number, label: Label) => boolean | undefined,
): { line: number; fields: number }[] {
  const paths = labelPaths(items, labelAt);
  return items.flatMap(({ t, r, i, x }, line) => {
    const labels = paths[line]!;
    if (t === Blank || (axis.includes(dataPlace) && i !== data)) return [];
    const shown = t === Grand ? 0 : r + x.length;
    let fields = 0;
    for (const [level, field] of axis.entries()) {
      if (field === dataPlace) continue;
      const answer = test(field, labels[level] ?? '');
      if (level < shown ? answer !== true : answer !== undefined) return [];
      if (level < shown) fields++;
    }
    return { line, fields };
  });
}

function dataOf({ dataFields }: CT_pivotTableDefinition, nameOf: (field: number) => string, wanted: string): number {
  const name = wanted.trim().toLowerCase();
  const own = dataFields.findIndex((field) => field.name?.trim().toLowerCase() === name);
  return own < 0 ? dataFields.findIndex(({ fld }) => nameOf(fld).toLowerCase() === name) : own;
}

/** Where a pivot table shows a value for some items; null where it doesn't. It needs nothing but the report. */
export function findPivotCell(
  ws: Worksheet,
  row: number,
  col: number,
  name: string,
  test: Test,
): { readonly row: number; readonly col: number; readonly fields: number } | null {
  const pivot = pivotAt(ws, row, col);
  const table = pivot?.table;
  const range = table?.range;
  if (!pivot || !table || !range) return null;
  const cache = cacheOf(ws.workbook, pivot);
  const nameOf = (field: number): string => table.fields[field]?.name || (cache?.fields[field]?.name ?? '');
  const data = dataOf(table, nameOf, name);
  if (data < 0) return null;
  const { firstHeaderRow, firstDataRow, firstDataCol } = table.location;
  const [top, left] = [range.r1 + firstDataRow, range.c1 + firstDataCol];
  const read = (r: number, c: number): Label =>
    ws.getCell3(r, c).ofFirstCell((cell) => cell.getNumberValue() ?? cell.getValue());
  /** Formulas name parts of a year by their numbers, too: 3 is March. */
  const numberIn = (field: number, label: Label): number => {
    const group = cache?.fields[field]?.group;
    if (!group || !partsOfYear.includes(group.by) || group.spans.interval !== 1) return 0;
    const renamed = table.fields[field]?.items.find(({ n }) => n === label);
    return renamed?.x ?? group.items.indexOf(label);
  };
  const own = (field: number, label: Label): boolean | undefined => {
    const answer = test(nameOf(field), label);
    const number = answer === false ? numberIn(field, label) : 0;
    return number > 0 ? test(nameOf(field), number) : answer;
  };
  const labelCols = labelColumns(table);
  /** The label of a line without the name of a value that may stand behind it. */
  const readItem = (axis: readonly number[], item: AxisItem, r: number, c: number): Label => {
    const label = read(r, c);
    const own = isFoldedValue(table, axis, item) ? table.dataFields[item.i]?.name : null;
    const text = own && typeof label === 'string' && label.endsWith(` ${own}`) ? label.slice(0, -own.length - 1) : null;
    return text === null ? label : text.trim() !== '' && Number.isFinite(Number(text)) ? Number(text) : text;
  };
  const rows = matching(
    table.rowItems,
    table.rowFields,
    data,
    (line, level) => readItem(table.rowFields, table.rowItems[line]!, top + line, range.c1 + labelCols[level]!),
    own,
  );
  const cols = matching(
    table.colItems,
    table.colFields,
    data,
    (line, level) => readItem(table.colFields, table.colItems[line]!, range.r1 + firstHeaderRow + level, left + line),
    own,
  );
  const pages = table.pageCells.map((page) => own(page.field.fld, read(page.row, page.col + 1)));
  if (pages.includes(false)) return null;
  const chosen = pages.filter((answer) => answer === true).length;
  const cells = rows.flatMap((one) =>
    cols.map((other) => ({ row: top + one.line, col: left + other.line, fields: one.fields + other.fields + chosen })),
  );
  // Some labels have their sums in another row.
  return cells.find((cell) => read(cell.row, cell.col) !== '') ?? cells[0] ?? null;
}
