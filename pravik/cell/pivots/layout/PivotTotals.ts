import type { Worksheet } from '../../sheet/Worksheet.ts';
import { type CT_pivotTableDefinition, type DataFunction, dataPlace } from '../CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from '../cache/CT_PivotCacheDefinition.ts';
import { measureOf } from '../cache/cacheRecords.ts';
import {
  addNumber,
  addOther,
  addSummed,
  CellStatistics,
  type Summed,
  statisticSize,
  summed,
} from '../cache/statistics.ts';
import { columnsBehind, FieldFormulas } from '../fields/calculatedFields.ts';
import { type ItemFormula, itemFormulasOf, itemFunction } from '../fields/calculatedItems.ts';
import { CT_Error } from '../itemRecords.ts';

/** Values of the outer fields of an axis, and those of the next one that come with them. */
export class AxisNode {
  /** By their places among the items of the next field; most nodes have none. */
  private children: Map<number, AxisNode> | null = null;
  constructor(
    readonly id: number,
    readonly parent: AxisNode | null,
    /** The place among the items of the field. */
    readonly place: number,
    readonly depth: number,
  ) {}

  child(place: number): AxisNode | undefined {
    return this.children?.get(place);
  }
  setChild(child: AxisNode): void {
    this.children ??= new Map();
    this.children.set(child.place, child);
  }
  /** The places of the children, in the order of their items. */
  get places(): Int32Array {
    return Int32Array.from(this.children?.keys() ?? []).sort();
  }
  keepChildren(isKept: (child: AxisNode) => boolean): void {
    for (const [place, child] of this.children ?? []) if (!isKept(child)) this.children?.delete(place);
  }
}

/** The places of the items that a combination is made of, from the outermost on. */
function pathOf(leaf: AxisNode): number[] {
  const path: number[] = [];
  for (let node = leaf; node.parent; node = node.parent) path.unshift(node.place);
  return path;
}

/** Cells that differ in their item of one field alone, by the place of this. */
interface Siblings {
  readonly own: readonly number[];
  readonly other: AxisNode;
  readonly cells: Map<number, number>;
}

/** The fields of an axis with the combinations of their items that there are. */
class Axis {
  readonly root = new AxisNode(0, null, -1, 0);
  readonly nodes: AxisNode[] = [this.root];
  private readonly places: readonly Int32Array[];

  constructor(
    readonly fields: readonly number[],
    private readonly itemPlaces: (field: number) => Int32Array,
  ) {
    this.places = fields.map((field) => this.itemPlaces(field));
  }

  child(parent: AxisNode, place: number): AxisNode {
    let node = parent.child(place);
    if (!node) {
      node = new AxisNode(this.nodes.length, parent, place, parent.depth + 1);
      this.nodes.push(node);
      parent.setChild(node);
    }
    return node;
  }

  /** The node whose outer items are at these places. */
  nodeAt(path: readonly number[]): AxisNode {
    return path.reduce<AxisNode>((node, place) => this.child(node, place), this.root);
  }

  /** Keeps the combinations of these nodes alone. */
  keepOnly(leaves: Iterable<AxisNode>): void {
    const kept = new Set<AxisNode>();
    for (const leaf of leaves)
      for (let node: AxisNode | null = leaf; node && !kept.has(node); node = node.parent) kept.add(node);
    for (const node of kept) node.keepChildren((child) => kept.has(child));
  }

  /** The innermost node of a record; null where the report has no place for it. */
  leafOf(record: number): AxisNode | null {
    let node = this.root;
    for (const places of this.places) {
      const place = places[record]!;
      if (place < 0) return null;
      node = this.child(node, place);
    }
    return node;
  }
}

/** All sums of a report: one walk over the records, and one over what it found. */
export class PivotTotals {
  readonly rows: Axis;
  readonly cols: Axis;
  /** By the numbers of their columns and rows, where the statistics of cells begin. */
  private readonly cells: Map<number, number>[] = [];
  private readonly statistics: CellStatistics;
  /** The errors that values had, by their numbers from 1 on. */
  readonly errors: string[] = [''];
  /** The fields that are summed up: those of the values, and those from which some of these are worked out. */
  private readonly measured: readonly number[];
  private readonly formulas: FieldFormulas | null;

  constructor(
    private readonly cache: CT_PivotCacheDefinition,
    private readonly table: CT_pivotTableDefinition,
    passes: ((record: number) => boolean) | null = null,
    /** Where formulas of fields are worked out. */
    ws: Worksheet | null = null,
  ) {
    const values = table.dataFields.map(({ fld }) => fld);
    const calculated = values.filter((field) => cache.fields[field]?.isCalculated);
    this.measured = [...values, ...new Set(calculated.flatMap((field) => columnsBehind(cache, field) ?? []))];
    this.statistics = new CellStatistics(this.measured.length);
    this.formulas = ws && new FieldFormulas(cache, ws);
    const known = new Map<number, Int32Array>();
    const itemPlaces = (field: number): Int32Array => {
      const places = known.get(field) ?? this.itemPlaces(field);
      known.set(field, places);
      return places;
    };
    const own = (fields: readonly number[]): number[] => fields.filter((field) => field !== dataPlace);
    this.rows = new Axis(own(table.rowFields), itemPlaces);
    this.cols = new Axis(own(table.colFields), itemPlaces);
    const formulas = (ws && itemFormulasOf(cache, table)) || [];
    // Formulas read hidden items, too.
    const read = formulas.map(({ field }) => field).filter((field) => this.axisOf(field));
    this.addRecords(this.tests(itemPlaces, read), passes);
    for (const formula of formulas) this.addFormulaItem(formula, ws!);
    if (read.length > 0) this.dropHidden(read);
    this.addTotals();
  }

  /** For each record the place of its value among the items of a field. */
  private itemPlaces(field: number): Int32Array {
    const { items } = this.table.fields[field] ?? { items: [] };
    const values = this.cache.placesOf(field);
    const table = new Int32Array(this.cache.fields[field]?.items.length ?? 0).fill(-1);
    for (const [place, { x }] of items.entries()) if (x !== null && x < table.length) table[x] = place;
    return values.map((value) => (value < 0 ? -1 : (table[value] ?? -1)));
  }

  /** What hides records: items of any field, also of one that the report doesn't show. */
  private tests(
    itemPlaces: (field: number) => Int32Array,
    read: readonly number[],
  ): { places: Int32Array; shown: readonly boolean[] }[] {
    const { fields, pageFields } = this.table;
    return fields.flatMap(({ items }, field) => {
      const page = pageFields.find(({ fld }) => fld === field);
      const chosen = page?.item ?? null;
      if (read.includes(field) || (chosen === null && !items.some(({ h }) => h))) return [];
      const shown = items.map(({ h }, place) => (chosen === null ? !h : place === chosen));
      return { places: itemPlaces(field), shown };
    });
  }

  private errorOf(name: string): number {
    const known = this.errors.indexOf(name);
    return known > 0 ? known : this.errors.push(name) - 1;
  }

  private addRecords(tests: ReturnType<PivotTotals['tests']>, passes: ((record: number) => boolean) | null): void {
    const { cache, rows, cols, statistics } = this;
    const fields = this.measured.map((fld) => {
      const shared = cache.fields[fld]?.shared ?? [];
      return { column: cache.columnOf(fld), shared, numbers: Float64Array.from(shared, measureOf) };
    });
    for (let record = 0; record < cache.count; record++) {
      if (!tests.every(({ places, shown }) => places[record]! < 0 || shown[places[record]!])) continue;
      if (passes && !passes(record)) continue;
      const row = rows.leafOf(record);
      const col = row && cols.leafOf(record);
      if (!row || !col) continue;
      const start = this.cellAt(row, col) ?? this.addCell(row, col);
      const cell = statistics.all;
      for (let place = 0; place < fields.length; place++) {
        const { column, shared, numbers } = fields[place]!;
        if (!column) continue;
        const at = start + place * statisticSize;
        const item = column.items?.[record] ?? -1;
        const number = item >= 0 ? numbers[item]! : (column.numbers?.[record] ?? Number.NaN);
        if (!Number.isNaN(number)) {
          addNumber(cell, at, number);
          continue;
        }
        const value = column.valueAt(record, shared);
        if (value instanceof CT_Error) addOther(cell, at, this.errorOf(value.name));
        else if (value !== null) {
          const other = measureOf(value);
          if (Number.isNaN(other)) addOther(cell, at, 0);
          else addNumber(cell, at, other);
        }
      }
    }
  }

  private cellAt(row: AxisNode, col: AxisNode): number | undefined {
    return this.cells[col.id]?.get(row.id);
  }
  private addCell(row: AxisNode, col: AxisNode, cell: number = this.statistics.add()): number {
    while (this.cells.length <= col.id) this.cells.push(new Map());
    this.cells[col.id]!.set(row.id, cell);
    return cell;
  }

  private axisOf(field: number): Axis | undefined {
    return [this.rows, this.cols].find(({ fields }) => fields.includes(field));
  }

  /** Runs over the innermost cells. */
  private leaves(): { cell: number; row: AxisNode; col: AxisNode }[] {
    return this.cells.flatMap((column, col) =>
      Array.from(column, ([row, cell]) => ({ cell, row: this.rows.nodes[row]!, col: this.cols.nodes[col]! })),
    );
  }

  /** Works an item out wherever there is one that it is made from. */
  private addFormulaItem(formula: ItemFormula, ws: Worksheet): void {
    const { rows, table } = this;
    const axis = this.axisOf(formula.field);
    const placesOf = (field: number, items: readonly number[]): number[] =>
      items.map((item) => table.fields[field]?.items.findIndex(({ x }) => x === item) ?? -1);
    const [place = -1] = placesOf(formula.field, [formula.item]);
    if (!axis || place < 0) return;
    const beside = formula.beside.map(({ field, items }) => ({ field, places: placesOf(field, items) }));
    const sources = placesOf(formula.field, formula.sources);
    const level = axis.fields.indexOf(formula.field);
    const groups = new Map<string, Siblings>();
    for (const { cell, row, col } of this.leaves()) {
      const placeOf = (field: number): number | undefined =>
        pathOf(this.axisOf(field) === rows ? row : col)[this.axisOf(field)?.fields.indexOf(field) ?? -1];
      if (!beside.every(({ field, places }) => places.includes(placeOf(field) ?? -1))) continue;
      const [leaf, other] = axis === rows ? [row, col] : [col, row];
      const own = pathOf(leaf).with(level, place);
      const key = `${own.join()} ${other.id}`;
      const group = groups.get(key) ?? { own, other, cells: new Map<number, number>() };
      groups.set(key, group);
      group.cells.set(pathOf(leaf)[level]!, cell);
    }
    const calculate = itemFunction(formula, ws);
    for (const { own, other, cells: known } of groups.values()) {
      const found = sources.map((source) => known.get(source));
      if (sources.length > 0 && !found.some(Boolean)) continue;
      const leaf = axis.nodeAt(own);
      const [row, col] = axis === rows ? [leaf, other] : [other, leaf];
      this.addCell(row, col, this.worked(found, calculate));
    }
  }

  private worked(
    cells: readonly (number | undefined)[],
    calculate: (values: readonly number[]) => number | string,
  ): number {
    const { measured, table, statistics } = this;
    const result = statistics.add();
    for (const at of measured.keys()) {
      const way = table.dataFields[at]?.subtotal ?? 'sum';
      const values = cells.map((cell) =>
        cell === undefined ? { value: 0, error: 0 } : summed(statistics.all, cell + at * statisticSize, way),
      );
      const error = values.find((one) => one.error !== 0)?.error ?? 0;
      const value = error ? (this.errors[error] ?? '#DIV/0!') : calculate(values.map((one) => one.value ?? 0));
      if (typeof value === 'string') addOther(statistics.all, result + at * statisticSize, this.errorOf(value));
      else addSummed(statistics.all, result + at * statisticSize, value, way);
    }
    return result;
  }

  /** Hidden items were read, and are not part of the report. */
  private dropHidden(fields: readonly number[]): void {
    const { cells, cols, rows, table } = this;
    const isShown = (axis: Axis, leaf: AxisNode): boolean =>
      pathOf(leaf).every((place, level) => {
        const field = axis.fields[level]!;
        return !fields.includes(field) || !table.fields[field]?.items[place]?.h;
      });
    for (const { row, col } of this.leaves())
      if (!isShown(rows, row) || !isShown(cols, col)) cells[col.id]!.delete(row.id);
    const left = this.leaves();
    rows.keepOnly(left.map(({ row }) => row));
    cols.keepOnly(left.map(({ col }) => col));
  }

  private addTotals(): void {
    for (const { cell, row: leafRow, col: leafCol } of this.leaves())
      for (let row: AxisNode | null = leafRow; row; row = row.parent)
        for (let col: AxisNode | null = leafCol; col; col = col.parent)
          if (row !== leafRow || col !== leafCol)
            this.statistics.join(this.cellAt(row, col) ?? this.addCell(row, col), cell);
  }

  /** The sum in a cell; null where no record is. */
  at(row: AxisNode, col: AxisNode, data: number, way?: DataFunction | null): Summed | null {
    const cell = this.cellAt(row, col);
    const field = this.table.dataFields[data];
    if (cell === undefined || !field) return null;
    if (!this.cache.fields[field.fld]?.isCalculated)
      return summed(this.statistics.all, cell + data * statisticSize, way ?? field.subtotal);
    return this.formulas && this.calculated(cell, field.fld, this.formulas);
  }

  private calculated(cell: number, field: number, formulas: FieldFormulas): Summed {
    const found = formulas.valueOf(field, (column) => {
      const { value, error } = summed(
        this.statistics.all,
        cell + this.measured.lastIndexOf(column) * statisticSize,
        'sum',
      );
      return error > 0 ? this.errors[error]! : (value ?? 0);
    });
    return typeof found === 'string' ? { value: null, error: this.errorOf(found) } : { value: found, error: 0 };
  }
}
