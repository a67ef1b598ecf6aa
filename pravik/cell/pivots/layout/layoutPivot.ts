import { PivotNeighbour } from '../../../common/base/codes/binary/spreadsheetPivots.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import {
  type AxisItem,
  type CT_pivotTableDefinition,
  type DataFunction,
  dataPlace,
} from '../CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from '../cache/CT_PivotCacheDefinition.ts';
import type { CacheValue } from '../cache/cacheValues.ts';
import { noQuotient, type Summed } from '../cache/statistics.ts';
import { labelTest, sumTest } from '../fields/pivotFilters.ts';
import { CT_Error } from '../itemRecords.ts';
import { AxisLayout, type LaidItem } from './axisItems.ts';
import { type AxisNode, PivotTotals } from './PivotTotals.ts';

/** A report: what stands in its rows and columns, and how many of them are for labels. */
export interface PivotLayout {
  readonly rows: readonly LaidItem[];
  readonly cols: readonly LaidItem[];
  readonly firstHeaderRow: number;
  readonly firstDataRow: number;
  readonly firstDataCol: number;
  readonly height: number;
  readonly width: number;
  /** For each field of the rows, the column with its labels. */
  readonly labelCols: readonly number[];
  valueAt(row: LaidItem, col: LaidItem): CacheValue;
}

export const plainItems = (items: readonly LaidItem[]): AxisItem[] => items.map(({ t, r, i, x }) => ({ t, r, i, x }));

const { before, after } = PivotNeighbour;

/** The values of all items that one is compared with, in the order of the report. Each of them asks, and there may be many. */
class ComparedValues {
  /** Where the items of a field stand. */
  readonly order: ReadonlyMap<number, number>;
  private readonly values: readonly CacheValue[];
  private sums: readonly CacheValue[] | null = null;
  private steps: ReadonlyMap<CacheValue, number> | null = null;

  constructor(
    readonly places: readonly number[],
    valueAt: (place: number) => CacheValue,
  ) {
    this.order = new Map(places.map((place, at) => [place, at]));
    this.values = places.map(valueAt);
  }

  /** Each with those before it added up. An error goes on. */
  get running(): readonly CacheValue[] {
    let sum: CacheValue = 0;
    this.sums ??= this.values.map((value) => {
      if (!(sum instanceof CT_Error)) sum = value instanceof CT_Error ? value : Number(sum) + Number(value);
      return sum;
    });
    return this.sums;
  }
  /** The ranks of numbers from the lowest on. Equal values share a place, and the next one follows it. */
  get ranks(): ReadonlyMap<CacheValue, number> {
    const numbers = (): number[] => this.values.filter((value) => typeof value === 'number');
    this.steps ??= new Map(Array.from(Float64Array.from(new Set(numbers())).sort(), (value, at) => [value, at + 1]));
    return this.steps;
  }
}

class Values {
  constructor(
    private readonly table: CT_pivotTableDefinition,
    private readonly totals: PivotTotals,
    private readonly rows: AxisLayout,
    private readonly cols: AxisLayout,
  ) {}
  private readonly lines = new Map<string, ComparedValues>();

  private resultOf({ value, error }: Summed): CacheValue {
    if (error === noQuotient) return new CT_Error('#DIV/0!');
    // Products of long lists outgrow all numbers.
    if (value !== null && !Number.isFinite(value)) return new CT_Error('#NUM!');
    return error > 0 ? new CT_Error(this.totals.errors[error] ?? '#VALUE!') : value;
  }

  at(row: LaidItem, col: LaidItem): CacheValue {
    if (row.isLabel || col.isLabel) return null;
    const data = this.table.rowFields.includes(dataPlace) ? row.i : col.i;
    const way = row.way ?? col.way;
    const sum = (one: AxisNode, other: AxisNode): CacheValue => {
      const found = this.totals.at(one, other, data, way);
      return found && this.resultOf(found);
    };
    const own = sum(row.node, col.node);
    const field = this.table.dataFields[data];
    if (!field || field.showDataAs === 'normal' || own instanceof CT_Error) return own;
    const [allRows, allCols] = [this.totals.rows.root, this.totals.cols.root];
    const share = (value: CacheValue, of: CacheValue): CacheValue => {
      if (of instanceof CT_Error) return of;
      return Number(of) === 0 ? new CT_Error('#DIV/0!') : Number(value) / Number(of);
    };
    /** Where a group has no values, there is nothing to share. */
    const shareOfGroup = (of: CacheValue): CacheValue => (of === null ? null : share(own, of));
    switch (field.showDataAs) {
      case 'percentOfRow':
        return share(own, sum(row.node, allCols));
      case 'percentOfCol':
        return share(own, sum(allRows, col.node));
      case 'percentOfTotal':
        return share(own, sum(allRows, allCols));
      case 'percentOfParentRow':
        return shareOfGroup(sum(row.node.parent ?? row.node, col.node));
      case 'percentOfParentCol':
        return shareOfGroup(sum(row.node, col.node.parent ?? col.node));
      case 'index': {
        const sides = Number(sum(row.node, allCols)) * Number(sum(allRows, col.node));
        return own === null ? null : share(Number(own) * Number(sum(allRows, allCols)), sides);
      }
      default:
        return this.compared(row.node, col.node, data, way, own, sum, share);
    }
  }

  /** A value beside that of another item of a field. */
  private compared(
    row: AxisNode,
    col: AxisNode,
    data: number,
    way: DataFunction | null,
    own: CacheValue,
    sum: (row: AxisNode, col: AxisNode) => CacheValue,
    share: (value: CacheValue, of: CacheValue) => CacheValue,
  ): CacheValue {
    const { showDataAs, baseField, baseItem } = this.table.dataFields[data]!;
    const isByRow = this.totals.rows.fields.includes(baseField);
    const axis = isByRow ? this.totals.rows : this.totals.cols;
    const depth = axis.fields.indexOf(baseField);
    const node = isByRow ? row : col;
    if (depth < 0) return new CT_Error('#N/A');
    if (node.depth <= depth) return null;
    const path: number[] = [];
    let parent = node;
    for (; parent.depth > depth; parent = parent.parent!) path.unshift(parent.place);
    const valueAt = (place: number | undefined): CacheValue => {
      let found: AxisNode | undefined = place === undefined ? undefined : parent.child(place);
      for (const step of path.slice(1)) found = found?.child(step);
      return found ? (isByRow ? sum(found, col) : sum(row, found)) : null;
    };
    if (showDataAs === 'percentOfParent') {
      const base = parent.child(path[0]!)!;
      const whole = isByRow ? sum(base, col) : sum(row, base);
      return whole === null ? null : share(own, whole);
    }
    const key = [data, way, parent.id, (isByRow ? col : row).id, ...path.slice(1)].join();
    let line = this.lines.get(key);
    if (!line) {
      const places = (isByRow ? this.rows : this.cols).shownPlaces(this.table.fields[baseField]!, parent);
      line = new ComparedValues(places, valueAt);
      this.lines.set(key, line);
    }
    const at = line.order.get(path[0]!) ?? -1;
    switch (showDataAs) {
      case 'runTotal':
        return line.running[at] ?? 0;
      case 'percentOfRunningTotal': {
        const reached = line.running[at] ?? 0;
        return reached instanceof CT_Error ? reached : share(reached, line.running.at(-1) ?? 0);
      }
      case 'rankAscending':
        return own === null ? null : (line.ranks.get(own) ?? null);
      case 'rankDescending':
        return own === null ? null : line.ranks.size + 1 - (line.ranks.get(own) ?? 0);
    }
    const step = { [before]: at - 1, [after]: at + 1 }[baseItem];
    const other = step === undefined ? baseItem : line.places[step];
    if (other === undefined) return showDataAs === 'percent' ? 1 : null;
    if (other === path[0] && showDataAs !== 'percent') return null;
    const value = valueAt(other);
    if (value instanceof CT_Error) return value;
    if (showDataAs === 'difference') return Number(own) - Number(value);
    if (value === null) return null;
    return share(showDataAs === 'percent' ? own : Number(own) - Number(value), value);
  }
}

/** The column for the labels of each field of the rows: compact ones share it with the field behind them. */
export function labelColumns({ rowFields, fields, options }: CT_pivotTableDefinition): number[] {
  let col = 0;
  return rowFields.map((_field, level) => {
    const previous = rowFields[level - 1];
    if (previous !== undefined) {
      const field = fields[previous];
      const isShared = field ? field.compact && field.outline : options.compactData && options.compact;
      if (!isShared) col++;
    }
    return col;
  });
}

/**
 * The row in which labels of columns begin. Where values stand alone in the columns, some files have a row above their names,
 * and some don't; those with the older layout of heads have one above a single value, too.
 */
function headerRowOf({ rowFields, colFields, colItems, location, options }: CT_pivotTableDefinition): number {
  const { firstHeaderRow, firstDataRow } = location;
  const isOlder = options.gridDropZones;
  if (colFields.length === 0) {
    const wasOne = firstDataRow === 1 && colItems.every(({ x }) => x.length === 0);
    return isOlder && rowFields.length > 0 && !wasOne ? 2 : 1;
  }
  if (colFields.some((field) => field !== dataPlace)) return 1;
  const wasAlone = firstDataRow - firstHeaderRow === 1 && colItems.length > 1;
  return wasAlone ? firstHeaderRow : Number(isOlder);
}

/** The place that a table has before it has any fields. */
const emptyLayout: PivotLayout = {
  rows: [],
  cols: [],
  firstHeaderRow: 0,
  firstDataRow: 0,
  firstDataCol: 0,
  height: 18,
  width: 3,
  labelCols: [],
  valueAt: () => null,
};

/** Lays a report out. Neither the cache nor the definition changes. */
export function layoutPivot(
  cache: CT_PivotCacheDefinition,
  table: CT_pivotTableDefinition,
  ws: Worksheet | null = null,
): PivotLayout {
  if (table.rowFields.length + table.colFields.length + table.dataFields.length === 0) return emptyLayout;
  const passesLabels = labelTest(cache, table);
  const all = new PivotTotals(cache, table, passesLabels, ws);
  // Which sums are the highest is known once there are sums.
  const passesSums = sumTest(table, all);
  const passes = (record: number): boolean => passesSums!(record) && (passesLabels?.(record) ?? true);
  const totals = passesSums ? new PivotTotals(cache, table, passes, ws) : all;
  const [rows, cols] = [new AxisLayout(table, totals, true), new AxisLayout(table, totals, false)];
  const values = new Values(table, totals, rows, cols);
  const { colFields, rowFields, dataFields } = table;
  const labelCols = labelColumns(table);
  const hasCols = colFields.some((field) => field !== dataPlace);
  const firstHeaderRow = headerRowOf(table);
  const firstDataRow = firstHeaderRow + colFields.length;
  const firstDataCol = rowFields.length > 0 ? Math.max(0, ...labelCols) + 1 : hasCols ? 1 : 0;
  const hasData = dataFields.length > 0 || hasCols;
  return {
    rows: rows.items,
    cols: cols.items,
    firstHeaderRow,
    firstDataRow,
    firstDataCol,
    height: firstDataRow + rows.items.length,
    width: Math.max(1, firstDataCol + (hasData ? cols.items.length : 0)),
    labelCols,
    valueAt: (row, col) => values.at(row, col),
  };
}
