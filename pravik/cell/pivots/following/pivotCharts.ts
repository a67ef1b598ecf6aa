/*
 * Ties charts to pivot tables in both directions: it resolves and builds the names by which charts
 * refer to them, and turns the cells of a report into chart series. For series, the lines of both
 * axes are first reduced to those that carry plain values; each column left becomes a series, and
 * the rows left become its points. Texts and values are read from the sheet, so the report must
 * already be written there.
 */
import type { SourceCell, SourceCells } from '../../../common/charts/model/data.ts';
import type { SourceSeries } from '../../../common/charts/model/series.ts';
import { Range } from '../../base/Range.ts';
import type { PivotRecord } from '../../binary/pivotItems.ts';
import { cellFor, formulaOf } from '../../charts/chartCells.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import type { Workbook } from '../../workbook/Workbook.ts';
import type { AxisItem, CT_pivotTableDefinition } from '../CT_pivotTableDefinition.ts';
import { c_oKweItemType } from '../cache/itemTypes.ts';
import { labelColumns } from '../layout/layoutPivot.ts';
import { pivotsOf } from '../pivotsOf.ts';

const { Data } = c_oKweItemType;

export interface ChartedPivot {
  readonly ws: Worksheet;
  readonly pivot: PivotRecord;
}

/** The pivot table that a chart names: the file, the sheet and the table. */
export function findPivotTable(workbook: Workbook, name: string): ChartedPivot | null {
  // The quote before the bracket goes with the file name: '[Book]It''s'!P becomes It''s'!P. The
  // last exclamation mark then splits off the table name, and the sheet is looked up as It's.
  const text = name.replace(/^'?\[[^\]]*\]/, '');
  const end = text.lastIndexOf('!');
  const ws = workbook.getWorksheetByName(text.slice(0, end).replace(/^'|'$/g, '').replaceAll("''", "'"));
  const pivot = ws && pivotsOf(ws).find(({ table }) => table.name === text.slice(end + 1));
  return ws && pivot ? { ws, pivot } : null;
}

/** How a new chart calls its pivot table. */
export const nameOfPivot = ({ ws, pivot }: ChartedPivot, title: string): string =>
  `[${title}]${ws.getName()}!${pivot.table.name}`;

/** How a chart calls a pivot table whose sheet has another name now, or that has gone to another sheet. */
export function renamedPivot(old: string, { ws, pivot }: ChartedPivot): string {
  const [file = ''] = /\[[^\]]*\]/.exec(old) ?? [];
  return `${file}${ws.getName()}!${pivot.table.name}`;
}

/** The lines with values alone, without totals, each with the labels of all its fields. One that is folded stands for all below. */
function linesOf(
  items: readonly AxisItem[],
  axis: readonly number[],
  { fields }: CT_pivotTableDefinition,
  labelOf: (line: number, level: number) => string,
) {
  let labels: string[] = [];
  return items.flatMap(({ t, r, x }, line) => {
    // The innermost field that the line names is at level r + x.length - 1; its last item is
    // folded if sd is false.
    const isFolded = fields[axis[r + x.length - 1] ?? -1]?.items[x.at(-1) ?? -1]?.sd === false;
    const isInner = r + x.length >= axis.length || isFolded;
    if (t !== Data) return [];
    // The first r labels carry over from the line before. After North, Pens, a line with r = 1 and
    // the one label Ink gives North, Ink. Outer lines must pass here too, though they yield no
    // point, as later lines build on their labels.
    labels = [...labels.slice(0, r), ...x.map((_, at) => labelOf(line, r + at))];
    return isInner ? { line, text: labels.filter(Boolean).join(' ') } : [];
  });
}

/** What a chart of a pivot table shows: its values without totals. */
export function seriesOfPivot(ws: Worksheet, { table }: PivotRecord): SourceSeries[] {
  const { range, location, rowItems, colItems, rowFields, colFields } = table;
  if (!range || table.dataFields.length === 0) return [];
  const { firstHeaderRow, firstDataRow, firstDataCol } = location;
  const [top, left] = [range.r1 + firstDataRow, range.c1 + firstDataCol];
  const textAt = (row: number, col: number): string => ws.getCell3(row, col).ofFirstCell((cell) => cell.getValue());
  const labelCols = labelColumns(table);
  const rowLabel = (line: number, level: number): string => textAt(top + line, range.c1 + (labelCols[level] ?? 0));
  const rows = linesOf(rowItems, rowFields, table, rowLabel);
  const header = (line: number, level: number): string => textAt(range.r1 + firstHeaderRow + level, left + line);
  // Without column fields there is a single series, named by the cell right above the first value.
  const cols =
    colFields.length > 0 ? linesOf(colItems, colFields, table, header) : [{ line: 0, text: textAt(top - 1, left) }];
  // Rows come first here, but Range takes the column first.
  const formula = (r1: number, c1: number, r2: number, c2: number): string =>
    formulaOf({ ws, range: new Range(c1, r1, c2, r2) });
  const textCells = (Formula: string, texts: readonly string[]): SourceCells => ({
    Formula,
    NumCache: texts.map((val): SourceCell => ({ val })),
  });
  const names =
    firstDataCol > 0
      ? textCells(
          formula(top, range.c1, range.r2, left - 1),
          rows.map(({ text }) => text),
        )
      : null;
  return cols.map(({ line, text }) => {
    const col = left + line;
    // The same kept rows serve each series, so its points match the names in order and number.
    const cells = rows.map((row) => cellFor(ws, top + row.line, col, true));
    return {
      Val: { Formula: formula(top, col, range.r2, col), NumCache: cells, formatCode: cells[0]?.numFormatStr ?? null },
      Cat: names,
      TxCache: textCells(formula(top - 1, col, top - 1, col), [text]),
    };
  });
}
