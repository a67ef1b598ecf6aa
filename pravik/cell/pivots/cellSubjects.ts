import { type AxisItem, type CT_pivotTableDefinition, dataPlace } from './CT_pivotTableDefinition.ts';
import { c_oKweItemType } from './cache/itemTypes.ts';

// What the cells of a report are about, as formats name it.

/** A row or a column of a report. */
export interface LineSubject {
  readonly type: c_oKweItemType;
  /** The places of the items, from the outermost field on, with the values among them where they stand on that axis. */
  readonly items: ReadonlyMap<number, number>;
  /** How many fields of the axis it has labels for. */
  readonly depth: number;
}

/** Counts cells from the other end: for the last one of an area. */
export const st_PIVOT_AREA_OFFSET_END = 255;

export type CellPart = 'value' | 'label' | 'button' | 'header';
export interface CellSubject {
  readonly part: CellPart;
  /** What a label or a button is for; `dataPlace` for the values. */
  readonly field: number | null;
  readonly row: LineSubject | null;
  readonly col: LineSubject | null;
  readonly data: number;
  /** Where in the area of its label the cell is. */
  readonly offset: readonly [col: number, row: number];
}

export interface ReportLines {
  readonly rows: readonly AxisItem[];
  readonly cols: readonly AxisItem[];
  readonly firstHeaderRow: number;
  readonly firstDataRow: number;
  readonly firstDataCol: number;
  /** The column with the labels of each field of the rows. */
  readonly labelCols: readonly number[];
}

const { Grand } = c_oKweItemType;
const end = st_PIVOT_AREA_OFFSET_END;

function subjectsOf(lines: readonly AxisItem[], axis: readonly number[]): LineSubject[] {
  const hasValues = axis.includes(dataPlace);
  let path: number[] = [];
  return lines.map(({ t, r, i, x }) => {
    path = [...path.slice(0, r), ...x];
    const shown = t === Grand ? [] : path;
    const items = new Map(shown.map((place, level) => [axis[level]!, place]));
    if (hasValues) items.set(dataPlace, i);
    return { type: t, items, depth: shown.length };
  });
}

/** Tells what each cell of a report is about. */
export class CellSubjects {
  readonly rows: readonly LineSubject[];
  readonly cols: readonly LineSubject[];
  private readonly isDataOnRows: boolean;

  constructor(
    private readonly table: Pick<CT_pivotTableDefinition, 'rowFields' | 'colFields' | 'fields'>,
    private readonly lines: ReportLines,
  ) {
    this.rows = subjectsOf(lines.rows, table.rowFields);
    this.cols = subjectsOf(lines.cols, table.colFields);
    this.isDataOnRows = table.rowFields.includes(dataPlace);
  }

  /** The cell at a place from the first one of the report on. */
  at(down: number, across: number): CellSubject {
    const { firstHeaderRow, firstDataRow, firstDataCol, labelCols, rows, cols } = this.lines;
    const { rowFields, colFields } = this.table;
    const [rowAt, colAt] = [down - firstDataRow, across - firstDataCol];
    const [row, col] = [this.rows[rowAt] ?? null, this.cols[colAt] ?? null];
    const item = this.isDataOnRows ? rows[rowAt] : cols[colAt];
    const cell = { row, col, data: item?.i ?? 0, offset: [end, end] as const, field: null };
    if (row && col) return { ...cell, part: 'value' };
    if (row) {
      const own = rows[rowAt]!;
      if (row.type === Grand || own.x.length === 0) return { ...cell, part: 'label' };
      const depth = own.r + own.x.length;
      const found = labelCols.findLastIndex((one, at) => one === across && at < depth);
      const level = found < 0 ? depth - 1 : found;
      return this.labelOf(rows, rowFields, rowAt, level, (offset) => ({ ...cell, offset: [end, offset] }));
    }
    if (col && down >= firstHeaderRow) {
      if (col.type === Grand || cols[colAt]!.x.length === 0) return { ...cell, part: 'label', field: dataPlace };
      const level = Math.min(down - firstHeaderRow, col.depth - 1);
      return this.labelOf(cols, colFields, colAt, level, (offset) => ({ ...cell, offset: [offset, end] }));
    }
    // Names of fields stand above their labels.
    const level = down === firstDataRow - 1 ? labelCols.indexOf(across) : -1;
    if (!col && level >= 0) return { ...cell, part: 'button', field: rowFields[level] ?? null };
    const field = col && down < firstHeaderRow ? colFields[colAt] : undefined;
    return field === undefined ? { ...cell, part: 'header' } : { ...cell, part: 'button', field };
  }

  /** The label that a cell belongs to: its own, or that of an earlier line, below or beside which nothing stands. */
  private labelOf(
    lines: readonly AxisItem[],
    axis: readonly number[],
    at: number,
    level: number,
    place: (offset: number) => Omit<CellSubject, 'part'>,
  ): CellSubject {
    let first = at;
    while (first > 0 && lines[first]!.r > level) first--;
    const isLast = (lines[at + 1]?.r ?? 0) <= level;
    return { ...place(isLast ? end : at - first), part: 'label', field: axis[level] ?? null };
  }
}
