import type { XmlNode } from '../../../common/customxml/XmlTree.ts';
import {
  type AxisItem,
  type CT_pivotTableDefinition,
  type DataFunction,
  dataPlace,
  type PivotField,
  subtotalKinds,
  valuesField,
} from '../CT_pivotTableDefinition.ts';
import { c_oKweItemType } from '../cache/itemTypes.ts';
import { childOf, childrenOf } from '../records.ts';
import type { AxisNode, PivotTotals } from './PivotTotals.ts';

const { Data, Default, Grand, Blank } = c_oKweItemType;

/** A row or column of the report with what it sums up. */
export interface LaidItem extends AxisItem {
  readonly node: AxisNode;
  /** The place of the field whose label stands last, among those of the axis. */
  readonly level: number;
  /** A label alone: its sums stand elsewhere, or nowhere. */
  readonly isLabel: boolean;
  /** How a subtotal sums up, where that isn't the way of the values. */
  readonly way: DataFunction | null;
}

const ways: Readonly<Record<number, DataFunction>> = {
  [c_oKweItemType.Sum]: 'sum',
  [c_oKweItemType.CountA]: 'count',
  [c_oKweItemType.Avg]: 'average',
  [c_oKweItemType.Max]: 'max',
  [c_oKweItemType.Min]: 'min',
  [c_oKweItemType.Product]: 'product',
  [c_oKweItemType.Count]: 'countNums',
  [c_oKweItemType.StdDev]: 'stdDev',
  [c_oKweItemType.StdDevP]: 'stdDevp',
  [c_oKweItemType.Var]: 'var',
  [c_oKweItemType.VarP]: 'varp',
};

const subtotalsOf = (field: PivotField): c_oKweItemType[] => {
  const own = Object.entries(subtotalKinds).flatMap(([name, type]) =>
    field[name as keyof typeof subtotalKinds] ? type : [],
  );
  return own.length > 0 ? own : field.defaultSubtotal ? [Default] : [];
};

/** The data field by whose sums the items of a field stand in order, and the items of other fields that these are for. */
function sortedBy({ node, sortType }: PivotField): { data: number; beside: ReadonlyMap<number, number> } | null {
  const area = sortType === 'manual' ? null : childOf(childOf(node, 'autoSortScope'), 'pivotArea');
  if (!area) return null;
  const numberOf = (one: XmlNode | null, name: string): number => Number(one?.getAttribute(name) ?? 0) || 0;
  const beside = new Map(
    childrenOf(childOf(area, 'references'), 'reference').map((one) => [
      numberOf(one, 'field'),
      numberOf(childOf(one, 'x'), 'v'),
    ]),
  );
  return { data: beside.get(valuesField) ?? 0, beside };
}

/** What is shown along one side of the report, in its order. */
export class AxisLayout {
  readonly items: LaidItem[] = [];
  private readonly fields: readonly number[];
  private readonly dataCount: number;
  private readonly inner: number;

  constructor(
    private readonly table: CT_pivotTableDefinition,
    private readonly totals: PivotTotals,
    private readonly isRows: boolean,
  ) {
    this.fields = isRows ? table.rowFields : table.colFields;
    this.dataCount = this.fields.includes(dataPlace) ? table.dataFields.length : 1;
    this.inner = this.fields.findLastIndex((field) => field !== dataPlace);
    const { root } = totals[isRows ? 'rows' : 'cols'];
    if (this.fields.length === 0) {
      this.add({ t: Data, r: 0, i: 0, x: [], node: root, level: -1 });
      return;
    }
    this.walk(0, root, 0, 0, []);
    const hasGrand = isRows ? table.options.colGrandTotals : table.options.rowGrandTotals;
    if (hasGrand && this.inner >= 0 && this.items.length > 0)
      for (let i = 0; i < this.dataCount; i++) this.add({ t: Grand, r: 0, i, x: [0], node: root, level: 0 });
  }

  private add(item: AxisItem & { node: AxisNode; level: number; isLabel?: boolean; way?: DataFunction | null }): void {
    this.items.push({ isLabel: false, way: ways[item.t] ?? null, ...item });
  }

  /** The items of a field below a node, in the order in which they are shown. */
  shownPlaces(field: PivotField, parent: AxisNode): number[] {
    const axis = this.totals[this.isRows ? 'rows' : 'cols'];
    const { items } = field;
    const isShown = (place: number): boolean => items[place]!.x !== null && !items[place]!.h;
    if (field.showAll)
      for (const [place, { m }] of items.entries()) if (!m && isShown(place)) axis.child(parent, place);
    const places = Array.from(parent.places).filter(isShown);
    const order = sortedBy(field);
    if (!order) return places;
    const { data, beside } = order;
    const across = this.totals[this.isRows ? 'cols' : 'rows'];
    let other = across.root;
    for (const one of across.fields) {
      const item = beside.get(one);
      if (item === undefined) break;
      // Without what it asks for, the order is that of the labels.
      const next = other.child(item);
      if (!next) return places;
      other = next;
    }
    const sumOf = (place: number): number => {
      const node = parent.child(place)!;
      const sum = this.isRows ? this.totals.at(node, other, data) : this.totals.at(other, node, data);
      return sum?.value ?? Number.NEGATIVE_INFINITY;
    };
    const sums = new Map(places.map((place) => [place, sumOf(place)]));
    const sign = field.sortType === 'descending' ? -1 : 1;
    return places.toSorted((one, next) => {
      const [first, second] = [sums.get(one)!, sums.get(next)!];
      return first === second ? one - next : first < second ? -sign : sign;
    });
  }

  /** Adds all that stands below a node. `x` waits for the row that its labels stand in: those of the fields from `r` on. */
  private walk(level: number, node: AxisNode, data: number, r: number, x: readonly number[]): void {
    const { fields, table } = this;
    if (level === fields.length) {
      this.add({ t: Data, r, i: data, x, node, level: level - 1 });
      return;
    }
    const place = fields[level]!;
    if (place === dataPlace) {
      for (let i = 0; i < table.dataFields.length; i++)
        if (i === 0) this.walk(level + 1, node, i, r, [...x, i]);
        else this.walk(level + 1, node, i, level, [i]);
      return;
    }
    const field = table.fields[place];
    if (!field) return;
    const kinds = level < this.inner ? subtotalsOf(field) : [];
    const isDataBelow = this.dataCount > 1 && fields.indexOf(dataPlace) > level;
    const isOutline = this.isRows && field.outline && level < fields.length - 1;
    const isOnTop = isOutline && field.subtotalTop && kinds.length === 1 && !isDataBelow;
    for (const [at, own] of this.shownPlaces(field, node).entries()) {
      const child = node.child(own)!;
      const [start, labels] = at === 0 ? [r, [...x, own]] : [level, [own]];
      if (field.items[own]!.sd === false && level < this.inner) {
        this.add({ t: Data, r: start, i: data, x: labels, node: child, level });
        if (isDataBelow)
          for (let i = 1; i < this.dataCount; i++) this.add({ t: Data, r: level, i, x: [own], node: child, level });
        continue;
      }
      if (isOutline) {
        const way = isOnTop ? (ways[kinds[0]!] ?? null) : null;
        this.add({ t: Data, r: start, i: data, x: labels, node: child, level, isLabel: !isOnTop, way });
        this.walk(level + 1, child, data, level + 1, []);
      } else this.walk(level + 1, child, data, start, labels);
      if (!isOnTop)
        for (const t of kinds)
          for (let i = 0; i < (isDataBelow ? this.dataCount : 1); i++)
            this.add({ t, r: level, i: isDataBelow ? i : data, x: [own], node: child, level });
      if (this.isRows && field.insertBlankRow && level < this.inner)
        this.add({ t: Blank, r: level, i: 0, x: [own], node: child, level, isLabel: true });
    }
  }
}
