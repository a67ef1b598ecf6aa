import { type XmlNode, XmlTree } from '../../common/customxml/XmlTree.ts';
import { Range } from '../base/Range.ts';
import { g_oRangeCache } from '../base/rangeCache.ts';
import { c_oKweItemType, FromXml_ST_ItemType, ToXml_ST_ItemType } from './cache/itemTypes.ts';
import { type PivotItem, readItems, writeItems } from './fields/fieldItems.ts';
import {
  childOf,
  childrenOf,
  extensionOf,
  flag,
  makeNode,
  makeRecord,
  oneOf,
  placeEntries,
  placeExtension,
  placeList,
  type RecordOf,
  readRecord,
  text,
  whole,
  wholeOrNone,
  writeRecord,
} from './records.ts';

// A pivot table as a file has it. Whoever changes one reads it anew and changes that: nothing else has the copy.

const tableAttributes = {
  name: text,
  dataCaption: text,
  grandTotalCaption: text,
  rowHeaderCaption: text,
  colHeaderCaption: text,
  errorCaption: text,
  missingCaption: text,
  showError: flag(false),
  showMissing: flag(true),
  showHeaders: flag(true),
  rowGrandTotals: flag(true),
  colGrandTotals: flag(true),
  dataOnRows: flag(false),
  dataPosition: wholeOrNone,
  compact: flag(true),
  outline: flag(false),
  compactData: flag(true),
  outlineData: flag(false),
  subtotalHiddenItems: flag(false),
  mergeItem: flag(false),
  /** Names of days and months have the order of the calendar. */
  customListSort: flag(true),
  pageOverThenDown: flag(false),
  pageWrap: whole(0),
  /** Heads stand as in older programs, where fields were dragged into the cells. */
  gridDropZones: flag(false),
};

const locationAttributes = {
  ref: text,
  firstHeaderRow: whole(0),
  firstDataRow: whole(0),
  firstDataCol: whole(0),
  rowPageCount: whole(0),
  colPageCount: whole(0),
};

/** The ways to sum up, each with the attribute of a field that asks for subtotals of its kind. */
export const subtotalKinds = {
  sumSubtotal: c_oKweItemType.Sum,
  countASubtotal: c_oKweItemType.CountA,
  avgSubtotal: c_oKweItemType.Avg,
  maxSubtotal: c_oKweItemType.Max,
  minSubtotal: c_oKweItemType.Min,
  productSubtotal: c_oKweItemType.Product,
  countSubtotal: c_oKweItemType.Count,
  stdDevSubtotal: c_oKweItemType.StdDev,
  stdDevPSubtotal: c_oKweItemType.StdDevP,
  varSubtotal: c_oKweItemType.Var,
  varPSubtotal: c_oKweItemType.VarP,
} as const;

const fieldAttributes = {
  name: text,
  axis: text,
  dataField: flag(false),
  compact: flag(true),
  outline: flag(true),
  subtotalTop: flag(true),
  subtotalCaption: text,
  showAll: flag(true),
  insertBlankRow: flag(false),
  numFmtId: wholeOrNone,
  sortType: oneOf<'manual' | 'ascending' | 'descending'>('manual'),
  includeNewItemsInFilter: flag(false),
  multipleItemSelectionAllowed: flag(false),
  defaultSubtotal: flag(true),
  sumSubtotal: flag(false),
  countASubtotal: flag(false),
  avgSubtotal: flag(false),
  maxSubtotal: flag(false),
  minSubtotal: flag(false),
  productSubtotal: flag(false),
  countSubtotal: flag(false),
  stdDevSubtotal: flag(false),
  stdDevPSubtotal: flag(false),
  varSubtotal: flag(false),
  varPSubtotal: flag(false),
};

/** Files must say it, also of the first field. */
const needed = whole(-1);
const pageAttributes = { fld: needed, item: wholeOrNone, name: text, cap: text, hier: wholeOrNone };
export type PageField = RecordOf<typeof pageAttributes>;

export type DataFunction =
  'sum' | 'count' | 'average' | 'max' | 'min' | 'product' | 'countNums' | 'stdDev' | 'stdDevp' | 'var' | 'varp';
export type ShownAs =
  | 'normal'
  | 'difference'
  | 'percent'
  | 'percentDiff'
  | 'runTotal'
  | 'percentOfRow'
  | 'percentOfCol'
  | 'percentOfTotal'
  | 'index'
  | NewerShownAs;
/** Ways of showing values that files name in an extension. */
const newerWays = [
  'percentOfParent',
  'percentOfParentRow',
  'percentOfParentCol',
  'percentOfRunningTotal',
  'rankAscending',
  'rankDescending',
] as const;
type NewerShownAs = (typeof newerWays)[number];
const isNewer = (way: ShownAs): boolean => newerWays.some((one) => one === way);
const shownAs = oneOf<ShownAs>('normal');
const dataAttributes = {
  name: text,
  fld: needed,
  subtotal: oneOf<DataFunction>('sum'),
  showDataAs: { ...shownAs, write: (way: ShownAs) => (isNewer(way) ? null : shownAs.write(way)) },
  baseField: whole(-1),
  baseItem: whole(1048832),
  numFmtId: wholeOrNone,
};
export type DataField = RecordOf<typeof dataAttributes>;

const newerDataField = '{E15A36E0-9728-4e99-A89B-3F7291B0FE68}';
const newerWayOf = (node: XmlNode): string | null =>
  extensionOf(node, newerDataField)?.getAttribute('pivotShowAs') ?? null;
/** Whether a value is shown in a way that nobody knows here. */
export const isShownStrangely = ({ node }: DataField): boolean => {
  const way = newerWayOf(node);
  return way !== null && !newerWays.some((one) => one === way);
};

function readDataField(node: XmlNode): DataField {
  const field = readRecord(dataAttributes, node);
  const way = newerWays.find((one) => one === newerWayOf(node));
  return way ? { ...field, showDataAs: way } : field;
}
function writeDataField(field: DataField): XmlNode {
  const node = writeRecord(dataAttributes, field);
  const way = isNewer(field.showDataAs) ? field.showDataAs : null;
  if (way !== newerWayOf(node) && !isShownStrangely(field))
    placeExtension(node, newerDataField, way && makeNode('x14:dataField', { pivotShowAs: way }), ['extLst']);
  return node;
}

export interface PivotField extends RecordOf<typeof fieldAttributes> {
  items: PivotItem[];
}

/** What stands in a row (or a column) of the report: places among the items of its fields, from the field `r` on. */
export interface AxisItem {
  readonly t: c_oKweItemType;
  readonly r: number;
  /** Which of the data fields. */
  readonly i: number;
  readonly x: readonly number[];
}

/** The place of the data fields among those of an axis. */
export const dataPlace = -2;
/** How references name the values, which are no field. */
export const valuesField = 4294967294;

const order = [
  'location',
  'pivotFields',
  'rowFields',
  'rowItems',
  'colFields',
  'colItems',
  'pageFields',
  'dataFields',
  'formats',
  'conditionalFormats',
  'chartFormats',
  'pivotHierarchies',
  'pivotTableStyleInfo',
  'filters',
  'rowHierarchiesUsage',
  'colHierarchiesUsage',
  'extLst',
];

const numberOf = (node: XmlNode, name: string): number => Number(node.getAttribute(name)) || 0;

const axisEntry = /<(i|x)(?=[\s/>])([^>]*)>/g;
const valueIn = (attributes: string, name: string): string | undefined =>
  attributes.includes(name) ? new RegExp(`\\s${name}\\s*=\\s*["']([^"']*)`).exec(attributes)?.[1] : undefined;

/**
 * What stands along an axis. Long reports have hundreds of thousands of entries, which nothing else of a file is about: they
 * make no elements, and are read when somebody asks.
 */
class AxisItems {
  constructor(
    private readonly text: string,
    private known: readonly AxisItem[] | null = null,
  ) {}

  get list(): readonly AxisItem[] {
    this.known ??= this.read();
    return this.known;
  }

  private read(): AxisItem[] {
    const items: (AxisItem & { readonly x: number[] })[] = [];
    for (const [, name, attributes = ''] of this.text.matchAll(axisEntry)) {
      const number = (own: string): number => Number(valueIn(attributes, own)) || 0;
      if (name === 'x') items.at(-1)?.x.push(number('v'));
      else {
        const t = FromXml_ST_ItemType(valueIn(attributes, 't') ?? 'data');
        items.push({ t: Math.max(0, t) as c_oKweItemType, r: number('r'), i: number('i'), x: [] });
      }
    }
    return items;
  }

  toString(): string {
    const attribute = (name: string, value: string | number): string => (value ? ` ${name}="${value}"` : '');
    const entries = this.list.map(({ t, r, i, x }) => {
      const kind = t === c_oKweItemType.Data ? '' : ToXml_ST_ItemType(t);
      const places = x.map((v) => `<x${attribute('v', v)}/>`).join('');
      const start = `<i${attribute('t', kind)}${attribute('r', r)}${attribute('i', i)}`;
      return places ? `${start}>${places}</i>` : `${start}/>`;
    });
    return entries.join('');
  }
}

export class CT_pivotTableDefinition {
  private readonly tree: XmlTree;
  private readonly axes = { rowItems: new AxisItems(''), colItems: new AxisItems('') };
  /** The order in which the parts of a table stand. */
  readonly order: readonly string[] = order;
  readonly root: XmlNode;
  readonly options: RecordOf<typeof tableAttributes>;
  readonly location: RecordOf<typeof locationAttributes>;
  fields: PivotField[];
  rowFields: number[];
  colFields: number[];
  pageFields: PageField[];
  dataFields: DataField[];

  constructor(source: string) {
    const itemsOfFields: PivotItem[][] = [];
    const rest = source.replace(
      /(<(rowItems|colItems|items)(?:\s[^>]*)?(?<!\/)>)(.*?)(?=<\/\2>)/gs,
      (_, start: string, name: keyof typeof this.axes | 'items', items: string) => {
        if (name === 'items') return start + (itemsOfFields.push(readItems(items)) - 1);
        this.axes[name] = new AxisItems(items);
        return start;
      },
    );
    this.tree = XmlTree.parse(rest) ?? XmlTree.parse('<pivotTableDefinition/>')!;
    const { root } = this.tree;
    this.root = root;
    this.options = readRecord(tableAttributes, root);
    this.location = readRecord(locationAttributes, childOf(root, 'location') ?? makeNode('location'));
    this.fields = childrenOf(childOf(root, 'pivotFields'), 'pivotField').map((node) => ({
      ...readRecord(fieldAttributes, node),
      items: itemsOfFields[Number(childOf(node, 'items')?.getText() || Number.NaN)] ?? [],
    }));
    const placesIn = (name: string): number[] =>
      childrenOf(childOf(root, name), 'field').map((one) => numberOf(one, 'x'));
    this.rowFields = placesIn('rowFields');
    this.colFields = placesIn('colFields');
    // Older files count a row of heads where there are none of columns.
    if (this.colFields.length === 0) this.location.firstHeaderRow = this.location.firstDataRow;
    const listOf = (name: string, entry: string): XmlNode[] => childrenOf(childOf(root, name), entry);
    this.pageFields = listOf('pageFields', 'pageField').map((node) => readRecord(pageAttributes, node));
    this.dataFields = listOf('dataFields', 'dataField').map(readDataField);
  }

  get rowItems(): readonly AxisItem[] {
    return this.axes.rowItems.list;
  }
  set rowItems(items: readonly AxisItem[]) {
    this.axes.rowItems = new AxisItems('', items);
  }
  get colItems(): readonly AxisItem[] {
    return this.axes.colItems.list;
  }
  set colItems(items: readonly AxisItem[]) {
    this.axes.colItems = new AxisItems('', items);
  }

  get name(): string {
    return this.options.name ?? '';
  }

  /** The cells of the report but for the fields above it. */
  get range(): Range | null {
    return this.location.ref === null ? null : g_oRangeCache.getKweRange(this.location.ref);
  }

  /** Where the fields above the report stand: the cells with their names; what is chosen stands beside each. */
  get pageCells(): { row: number; col: number; field: PageField }[] {
    const { range, pageFields, options, location } = this;
    if (!range || pageFields.length === 0) return [];
    const wrap = options.pageWrap || pageFields.length;
    const rows = location.rowPageCount || (options.pageOverThenDown ? Math.ceil(pageFields.length / wrap) : wrap);
    const top = range.r1 - 1 - rows;
    return pageFields.flatMap((field, place) => {
      const [line, step] = [Math.floor(place / wrap), place % wrap];
      const [down, across] = options.pageOverThenDown ? [line, step] : [step, line];
      const row = top + down;
      return row < 0 ? [] : { row, col: range.c1 + across * 3, field };
    });
  }

  /** The cells that the report fills: the fields above it, and the report. */
  getReportRanges(): Range[] {
    const { range } = this;
    const pages = this.pageCells.map(({ row, col }) => new Range(col, row, col + 1, row));
    return range ? [...pages, range] : [];
  }

  addDataField(): DataField {
    const field = makeRecord(dataAttributes, 'dataField');
    this.dataFields.push(field);
    return field;
  }
  makeField(): PivotField {
    return { ...makeRecord(fieldAttributes, 'pivotField'), showAll: false, items: [] };
  }
  makePageField(): PageField {
    return { ...makeRecord(pageAttributes, 'pageField'), hier: -1 };
  }

  /** The table as a file has it, with all that was changed. */
  toXml(): string {
    const { root } = this;
    writeRecord(tableAttributes, this.options);
    const location = writeRecord(locationAttributes, this.location);
    // These must be there, whatever they say.
    for (const name of ['firstHeaderRow', 'firstDataRow', 'firstDataCol'] as const)
      location.putAttribute(name, String(this.location[name]));
    if (!childOf(root, 'location')) root.children.unshift(location);
    const fields = this.fields.map((field) => {
      const node = writeRecord(fieldAttributes, field);
      placeEntries(node, 'items', field.items.length, writeItems(field.items), ['items', 'autoSortScope', 'extLst']);
      return node;
    });
    const axis = (name: string, places: readonly number[]): void =>
      placeList(
        root,
        name,
        places.map((x) => makeNode('field', { x })),
        order,
      );
    const items = (name: keyof typeof this.axes): void =>
      placeEntries(root, name, this.axes[name].list.length, String(this.axes[name]), order);
    placeList(root, 'pivotFields', fields, order);
    axis('rowFields', this.rowFields);
    items('rowItems');
    axis('colFields', this.colFields);
    items('colItems');
    placeList(
      root,
      'pageFields',
      this.pageFields.map((field) => writeRecord(pageAttributes, field)),
      order,
    );
    placeList(root, 'dataFields', this.dataFields.map(writeDataField), order);
    return this.tree.toString();
  }
}
