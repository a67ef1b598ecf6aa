import { translateManager } from '../../../common/base/translateManager.ts';
import type { XmlNode } from '../../../common/customxml/XmlTree.ts';
import type { PivotRecord } from '../../binary/pivotItems.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import {
  type CT_pivotTableDefinition,
  type DataFunction,
  dataPlace,
  type PivotField,
  type ShownAs,
  valuesField,
} from '../CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from '../cache/CT_PivotCacheDefinition.ts';
import { CacheDate, dayInCells } from '../cache/cacheValues.ts';
import { c_oKweItemType } from '../cache/itemTypes.ts';
import type { NewCache } from '../cache/refreshCache.ts';
import { checkAll, PivotChange } from '../changePivots.ts';
import { columnsBehind } from '../fields/calculatedFields.ts';
import type { PivotItem } from '../fields/fieldItems.ts';
import { groupItems, ungroupItems } from '../fields/groupByHand.ts';
import { type Grouping, groupField, kindOfField, listFields } from '../fields/groupField.ts';
import { type RuleRequest, setRule } from '../fields/pivotFilters.ts';
import { cacheOf, numberFormat } from '../pivotsOf.ts';
import { childOf, makeNode, placeChild, placeExtension } from '../records.ts';
import { allPivots, type FixedBy, type Refreshing, whyFixed } from '../refreshPivots.ts';
import { adaptTable, followValues, reorderItems } from './adaptTable.ts';
import { foldableAt } from './labelAt.ts';
import { isRepeated, ReportWords, reportTexts } from './reportCells.ts';

// What people settle of a pivot table, in the terms of the panel that shows it.

export interface PivotValue {
  readonly field: number;
  readonly name: string;
  readonly way: DataFunction;
  readonly shownAs: ShownAs;
  /** The field along which values are compared, and the place of the item that they are compared with. */
  readonly baseField?: number;
  readonly baseItem?: number;
  /** The code of its number format; null where it has none of its own. */
  readonly format?: string | null;
}

export type PivotForm = 'compact' | 'outline' | 'tabular';

/** Items of a field by their places, or of the values. */
export interface ChosenItems {
  readonly field: number;
  readonly places: readonly number[];
}

export interface PivotSettings {
  readonly name: string;
  /** Why it can't be worked out here; null where it can. */
  readonly fixedBy: FixedBy | null;
  /** Formulas of items, which aren't worked out here, with the names of these. */
  readonly formulas: readonly string[];
  readonly fields: readonly {
    readonly name: string;
    readonly kind: 'dates' | 'times' | 'numbers' | 'texts';
    /** Worked out from the sums of others: it has no items, and is summed up in one way. */
    readonly isCalculated: boolean;
  }[];
  /** Fields by their places. -2 stands for the values, where there are several. */
  readonly filters: readonly number[];
  readonly columns: readonly number[];
  readonly rows: readonly number[];
  readonly values: readonly PivotValue[];
  readonly form: PivotForm;
  readonly hasRowTotals: boolean;
  readonly hasColumnTotals: boolean;
  readonly hasSubtotals: boolean;
  readonly hasBands: boolean;
  /** An empty line stands behind each group. */
  readonly hasBlankLines: boolean;
  /** Labels stand in each line, not in the first one alone. */
  readonly hasRepeatedLabels: boolean;
  readonly style: string | null;
}

const shownFields = ({ fields, rowFields, colFields }: CT_pivotTableDefinition): PivotField[] =>
  [...rowFields, ...colFields].flatMap((place) => fields[place] ?? []);

const formulasIn = ({ calculatedItems, fields }: CT_PivotCacheDefinition): string[] =>
  calculatedItems.map(({ formula, pivotArea }) => {
    const [{ field, items } = { field: -1, items: [] }] = pivotArea?.references ?? [];
    const item = fields[field]?.shared[items[0] ?? -1];
    return `${typeof item === 'string' ? `${item} ` : ''}= ${formula}`;
  });

export function settingsOfPivot(ws: Worksheet, pivot: PivotRecord): PivotSettings {
  const cache = cacheOf(ws.workbook, pivot);
  const { table } = pivot;
  const info = childOf(table.root, 'pivotTableStyleInfo');
  const shown = shownFields(table);
  const form = shown.some(({ compact, outline }) => compact && outline)
    ? 'compact'
    : shown.some(({ outline }) => outline)
      ? 'outline'
      : 'tabular';
  return {
    name: table.name,
    fixedBy: cache ? whyFixed(table, cache) : 'damage',
    formulas: cache ? formulasIn(cache) : [],
    fields: (cache?.fields ?? []).map(({ name, isCalculated }, place) => ({
      isCalculated,
      name: table.fields[place]?.name || name,
      kind: kindOfField(cache!, place),
    })),
    filters: table.pageFields.map(({ fld }) => fld),
    columns: table.colFields,
    rows: table.rowFields,
    values: table.dataFields.map(({ fld, name, subtotal, showDataAs, baseField, baseItem, numFmtId }) => ({
      format: numFmtId === null ? null : numberFormat(ws.workbook, numFmtId).getFormat(),
      baseField,
      baseItem,
      field: fld,
      name: name ?? '',
      way: subtotal,
      shownAs: showDataAs,
    })),
    form: shown.length > 0 ? form : 'compact',
    hasRowTotals: table.options.rowGrandTotals,
    hasColumnTotals: table.options.colGrandTotals,
    hasSubtotals: shown.length === 0 || shown.some(({ defaultSubtotal }) => defaultSubtotal),
    hasBlankLines: shown.some(({ insertBlankRow }) => insertBlankRow),
    hasRepeatedLabels: shown.some(isRepeated),
    hasBands: info?.getAttribute('showRowStripes') === '1',
    style: info?.getAttribute('name') ?? null,
  };
}

const wayNames: Readonly<Record<DataFunction, string>> = {
  sum: 'Sum of',
  count: 'Count of',
  average: 'Average of',
  max: 'Max of',
  min: 'Min of',
  product: 'Product of',
  countNums: 'Count of',
  stdDev: 'StdDev of',
  stdDevp: 'StdDevp of',
  var: 'Var of',
  varp: 'Varp of',
};
/** The name of a value as long as nobody gives it another one. */
export const nameOfValue = (way: DataFunction, field: string): string =>
  `${translateManager.getValue(wayNames[way])} ${field}`;

/** Whether a value has that name, with a number behind it where others have it, too. */
function isNameOfValue(name: string, way: DataFunction, field: string): boolean {
  const usual = nameOfValue(way, field);
  return name.startsWith(usual) && /^(\d*| )$/.test(name.slice(usual.length));
}

/** A name for a value: no column of the source has it, nor another value. One that differs by a blank looks the same. */
export function freeValueName(
  wanted: string,
  { fields }: CT_PivotCacheDefinition,
  others: readonly (string | null)[],
): string {
  const isIn = (names: readonly (string | null)[], name: string): boolean =>
    names.some((one) => one?.toLowerCase() === name.toLowerCase());
  const columns = fields.map(({ name }) => name);
  let name = isIn(columns, wanted) ? `${wanted} ` : wanted;
  for (let number = 2; isIn(columns, name) || isIn(others, name); number++) name = wanted + number;
  return name;
}

function setValues(
  table: CT_pivotTableDefinition,
  cache: CT_PivotCacheDefinition,
  values: readonly PivotValue[],
  numberOf: NumberOf | null,
): void {
  const old = table.dataFields;
  const before = [...old];
  table.dataFields = [];
  const names: string[] = [];
  for (const { field, name, way: chosen, shownAs, baseField, baseItem, format } of values) {
    // Formulas read sums, and there is nothing else to sum up.
    const way = cache.fields[field]?.isCalculated ? 'sum' : chosen;
    const at = before.findIndex((one) => one.fld === field && one.name === name);
    const known = before[at < 0 ? before.findIndex((one) => one.fld === field) : at];
    if (known) {
      before.splice(before.indexOf(known), 1);
      table.dataFields.push(known);
    }
    const own = known ?? table.addDataField();
    const title = table.fields[field]?.name || (cache.fields[field]?.name ?? '');
    // A name that nobody has chosen follows the way to sum up.
    const isUsual = !name.trim() || (own.name === name && isNameOfValue(name, own.subtotal, title));
    const wanted = isUsual ? nameOfValue(way, title) : name;
    const unique = freeValueName(wanted, cache, names);
    names.push(unique);
    if (!known) Object.assign(own, { baseField: 0, baseItem: 0 });
    Object.assign(own, { fld: field, name: unique, subtotal: way, showDataAs: shownAs });
    if (format !== undefined && numberOf) own.numFmtId = format === null ? null : numberOf(format);
    if (baseField !== undefined && baseField >= 0) own.baseField = baseField;
    if (baseItem !== undefined) own.baseItem = baseItem;
  }
  for (const [place, field] of table.fields.entries())
    field.dataField = table.dataFields.some(({ fld }) => fld === place);
  followValues(table, old);
}

function setAxes(
  table: CT_pivotTableDefinition,
  { rows, columns, filters }: Pick<PivotSettings, 'rows' | 'columns' | 'filters'>,
): void {
  const isOne = table.dataFields.length < 2;
  const withoutData = (list: readonly number[]): number[] => list.filter((field) => field !== dataPlace);
  table.rowFields = isOne ? withoutData(rows) : [...rows];
  table.colFields = isOne ? withoutData(columns) : [...columns];
  if (!isOne && ![...rows, ...columns].includes(dataPlace)) table.colFields.push(dataPlace);
  table.options.dataOnRows = table.rowFields.includes(dataPlace);
  const chosen = new Map(table.pageFields.map(({ fld, item }) => [fld, item]));
  table.pageFields = filters.map(
    (fld) => table.pageFields.find((one) => one.fld === fld) ?? Object.assign(table.makePageField(), { fld }),
  );
  Object.assign(table.location, {
    rowPageCount: filters.length,
    colPageCount: filters.length > 0 ? 1 : 0,
  });
  table.options.pageWrap = 0;
  for (const [place, field] of table.fields.entries()) {
    const axis = rows.includes(place)
      ? 'axisRow'
      : columns.includes(place)
        ? 'axisCol'
        : filters.includes(place)
          ? 'axisPage'
          : null;
    // What a field hides is no more when it leaves the report.
    if (field.axis !== null && axis === null) for (const item of field.items) item.h = false;
    const own = chosen.get(place) ?? null;
    if (own !== null && axis !== null && axis !== 'axisPage')
      for (const [at, item] of field.items.entries()) item.h = item.t === null && at !== own;
    if (axis !== field.axis) field.multipleItemSelectionAllowed = axis === 'axisPage' && field.items.some(({ h }) => h);
    field.axis = axis;
  }
}

function setForm(table: CT_pivotTableDefinition, form: PivotForm): void {
  const [compact, outline] = [form === 'compact', form !== 'tabular'];
  Object.assign(table.options, { compact, outline, compactData: compact, outlineData: outline });
  for (const field of table.fields) Object.assign(field, { compact, outline });
}

const fieldChildren = ['items', 'autoSortScope', 'extLst'];
const repeatedLabels = '{2946ED86-A175-432a-8AC1-64E0C546D7DE}';
/** Newer programs ask in an extension whether labels are repeated. */
const repeatLabels = ({ node }: PivotField, isOn: boolean): void =>
  placeExtension(node, repeatedLabels, isOn ? makeNode('x14:pivotField', { fillDownLabels: 1 }) : null, fieldChildren);

function setStyle(table: CT_pivotTableDefinition, { style, hasBands }: Partial<PivotSettings>): void {
  const usual = {
    name: 'PivotStyleLight16',
    showRowHeaders: 1,
    showColHeaders: 1,
    showRowStripes: 0,
    showColStripes: 0,
  };
  const info =
    childOf(table.root, 'pivotTableStyleInfo') ?? makeNode('pivotTableStyleInfo', { ...usual, showLastColumn: 1 });
  if (style !== undefined) info.putAttribute('name', style);
  if (hasBands !== undefined) info.putAttribute('showRowStripes', hasBands ? '1' : '0');
  placeChild(table.root, 'pivotTableStyleInfo', info, table.order);
}

/** The number by which a file knows a number format. */
type NumberOf = (code: string) => number;

/** Settles what is given, and leaves all else: number formats, too, where nobody tells their numbers. */
export function arrange(
  table: CT_pivotTableDefinition,
  cache: CT_PivotCacheDefinition,
  settings: Partial<PivotSettings>,
  numberOf: NumberOf | null = null,
): void {
  const { rows, columns, filters, values, form, hasRowTotals, hasColumnTotals, hasSubtotals } = settings;
  // What can't be worked out stays out of the report.
  const known = values?.filter(({ field }) => columnsBehind(cache, field) !== null);
  if (known) setValues(table, cache, known, numberOf);
  const withItems = (list: readonly number[]): number[] => list.filter((field) => !cache.fields[field]?.isCalculated);
  if (rows || columns || filters || values)
    setAxes(table, {
      rows: withItems(rows ?? table.rowFields),
      columns: withItems(columns ?? table.colFields),
      filters: withItems(filters ?? table.pageFields.map(({ fld }) => fld)),
    });
  if (form) setForm(table, form);
  if (hasRowTotals !== undefined) table.options.rowGrandTotals = hasRowTotals;
  if (hasColumnTotals !== undefined) table.options.colGrandTotals = hasColumnTotals;
  if (hasSubtotals !== undefined) for (const field of table.fields) field.defaultSubtotal = hasSubtotals;
  const { hasBlankLines, hasRepeatedLabels } = settings;
  if (hasBlankLines !== undefined) for (const field of table.fields) field.insertBlankRow = hasBlankLines;
  if (hasRepeatedLabels !== undefined) for (const field of table.fields) repeatLabels(field, hasRepeatedLabels);
  if (settings.style !== undefined || settings.hasBands !== undefined) setStyle(table, settings);
}

interface PivotStep {
  /** Changes the copy of the table. */
  change?(table: CT_pivotTableDefinition, cache: CT_PivotCacheDefinition): unknown;
  /** Makes another cache, where the change needs one. */
  renew?(cache: CT_PivotCacheDefinition, table: CT_pivotTableDefinition): NewCache;
  /** Changes what depends on the new cache. */
  finish?(table: CT_pivotTableDefinition, next: NewCache): unknown;
}
const listShown = (cache: CT_PivotCacheDefinition, table: CT_pivotTableDefinition): NewCache =>
  listFields(cache, [...table.rowFields, ...table.colFields, ...table.pageFields.map(({ fld }) => fld)]);

/** All that follows from a change of one pivot table: others share its cache. */
export function changePivot(ws: Worksheet, pivot: PivotRecord, step: PivotStep): Refreshing {
  const { workbook } = ws;
  const old = cacheOf(workbook, pivot)!;
  const table = pivot.copy();
  step.change?.(table, old);
  const next = (step.renew ?? listShown)(old, table);
  const isOther = next.cache !== old;
  const changes = allPivots(workbook).flatMap((one) => {
    if (one.pivot !== pivot && (!isOther || one.pivot.cacheId !== old.id)) return [];
    const own = one.pivot === pivot ? table : one.pivot.copy();
    adaptTable(own, old, next);
    if (one.pivot === pivot && step.finish) {
      step.finish(own, next);
      const fields = next.cache.fields.map((_, place) => place);
      adaptTable(own, next.cache, { cache: next.cache, fields });
    }
    return new PivotChange(one.ws, one.pivot, own, next.cache);
  });
  return { changes, caches: isOther ? [next.cache] : [], error: checkAll(changes), skipped: 0 };
}

/** Fields that have just come to a cache, as groups of another one, stand before that. */
function showNewGroups(table: CT_pivotTableDefinition, { cache, fields }: NewCache, field: number): void {
  const added = cache.fields.flatMap((_, place) => (fields.includes(place) ? [] : place)).reverse();
  const base = fields[field]!;
  for (const name of ['rowFields', 'colFields'] as const)
    table[name] = table[name].flatMap((place) => (place === base ? [...added, place] : place));
  const { axis, compact, outline } = table.fields[base]!;
  if (axis !== 'axisPage') for (const place of added) Object.assign(table.fields[place]!, { axis, compact, outline });
}

/** Groups a field's values, or shows them for themselves. Groups of further kinds are fields, which stand before it. */
export const groupPivotField = (ws: Worksheet, pivot: PivotRecord, field: number, grouping: Grouping): Refreshing =>
  changePivot(ws, pivot, {
    renew: (cache) => groupField(cache, field, grouping),
    finish: (table, next) => showNewGroups(table, next, field),
  });

/** Puts items of a field together, or takes such groups apart again. */
export const groupPivotItems = (
  ws: Worksheet,
  pivot: PivotRecord,
  { field, places }: ChosenItems,
  isTogether: boolean,
): Refreshing =>
  changePivot(ws, pivot, {
    renew: (cache, table) => (isTogether ? groupItems : ungroupItems)(cache, table, field, places),
    finish: (table, next) => isTogether && showNewGroups(table, next, field),
  });

/** The items of a field in the order in which they are shown, which may be that of their sums. */
function itemsAsShown(table: CT_pivotTableDefinition, field: number): PivotItem[] {
  const { rowFields, colFields, rowItems, colItems, fields } = table;
  const { items, node } = fields[field]!;
  if (!childOf(node, 'autoSortScope')) return items;
  const isRow = rowFields.includes(field);
  const level = (isRow ? rowFields : colFields).indexOf(field);
  const shown = (isRow ? rowItems : colItems).flatMap(({ t, r, x }) =>
    t === c_oKweItemType.Data ? (items[x[level - r] ?? -1] ?? []) : [],
  );
  return [...new Set([...shown, ...items])];
}

/** Puts items of a field, or values, before another one or behind it. */
export function movePivotItems(
  ws: Worksheet,
  pivot: PivotRecord,
  { field, places }: ChosenItems,
  target: number,
  isBehind: boolean,
): Refreshing {
  const move = <Entry extends object>(known: readonly Entry[], shown: readonly Entry[]): Entry[] => {
    const moved = shown.filter((one) => places.includes(known.indexOf(one)));
    const left = shown.filter((one) => !moved.includes(one));
    return left.toSpliced(left.indexOf(known[target]!) + (isBehind ? 1 : 0), 0, ...moved);
  };
  return changePivot(ws, pivot, {
    change(table) {
      if (places.includes(target)) return;
      if (field === dataPlace) {
        const values = table.dataFields;
        table.dataFields = move(values, values);
        followValues(table, values);
        return;
      }
      const own = table.fields[field]!;
      const order = move(own.items, itemsAsShown(table, field));
      own.sortType = 'manual';
      placeChild(own.node, 'autoSortScope', null, fieldChildren);
      // Subtotals stand behind all items.
      reorderItems(
        table,
        field,
        order.toSorted((one, other) => Number(one.t !== null) - Number(other.t !== null)),
      );
    },
  });
}

/** Shows some of a field's items alone. One that stands above the report shows which. */
export function showItems(
  table: CT_pivotTableDefinition,
  field: number,
  isShown: (item: PivotItem, place: number) => boolean,
): void {
  const own = table.fields[field]!;
  for (const [place, item] of own.items.entries()) if (item.t === null) item.h = !isShown(item, place);
  const page = table.pageFields.find(({ fld }) => fld === field);
  if (!page) return;
  const left = own.items.flatMap(({ t, h }, place) => (t === null && !h ? place : []));
  const isOne = left.length === 1 && own.items.length > 2;
  page.item = isOne ? left[0]! : null;
  if (isOne) for (const item of own.items) item.h = false;
  own.multipleItemSelectionAllowed = own.items.some(({ h }) => h);
}
export const filterPivotField = (
  ws: Worksheet,
  pivot: PivotRecord,
  field: number,
  shown: ReadonlySet<number>,
): Refreshing =>
  changePivot(ws, pivot, {
    // One item at least is shown.
    change: (table) => shown.size > 0 && showItems(table, field, (_item, place) => shown.has(place)),
  });

/** Shows the items of a field for which a rule holds. */
export const limitPivotField = (
  ws: Worksheet,
  pivot: PivotRecord,
  field: number,
  rule: RuleRequest | null,
): Refreshing => changePivot(ws, pivot, { change: (table) => setRule(table, field, rule) });

/** What sorting at a cell of a report is about: the innermost field of its row, by its labels or by the sums there. */
export function sortedAt(
  { table }: PivotRecord,
  row: number,
  col: number,
): { field: number; data: number | null } | null {
  const { range, location, rowItems, colItems, rowFields } = table;
  if (!range?.contains(col, row)) return null;
  const item = rowItems[row - range.r1 - location.firstDataRow];
  const level = item ? item.r + item.x.length - 1 : rowFields.length - 1;
  const field = rowFields.slice(0, level + 1).findLast((one) => one !== dataPlace);
  const data = colItems[col - range.c1 - location.firstDataCol];
  return field === undefined ? null : { field, data: data ? ((data.i || item?.i) ?? 0) : null };
}

/** Hides what is below an item, or shows it again. */
export const foldPivotItem = (ws: Worksheet, pivot: PivotRecord, row: number, col: number): Refreshing =>
  changePivot(ws, pivot, {
    change(table) {
      const found = foldableAt(pivot, row, col);
      if (found) table.fields[found.field]!.items[found.place]!.sd = found.isFolded;
    },
  });

export type PivotOrder = 'ascending' | 'descending';
/** Puts the items of a field in the order of their labels, or with `data` in that of a value's sums. */
export const sortPivotField = (
  ws: Worksheet,
  pivot: PivotRecord,
  field: number,
  order: PivotOrder,
  data: number | null,
): Refreshing =>
  changePivot(ws, pivot, {
    change(table) {
      const own = table.fields[field]!;
      own.sortType = order;
      placeChild(own.node, 'autoSortScope', data === null ? null : sortScope(data), fieldChildren);
    },
  });

/** Names the sums of a value as files do. */
const sortScope = (data: number): XmlNode =>
  makeNode('autoSortScope', {}, [
    makeNode('pivotArea', { dataOnly: 0, outline: 0, fieldPosition: 0 }, [
      makeNode('references', { count: 1 }, [
        makeNode('reference', { field: valuesField, count: 1, selected: 0 }, [makeNode('x', { v: data })]),
      ]),
    ]),
  ]);

export interface PivotItemChoice {
  readonly place: number;
  readonly caption: string;
  /** As cells count it; null for what is no day. */
  readonly day: number | null;
  readonly isShown: boolean;
}
/** The items of a field that it can be filtered by. */
export function itemsOfField(ws: Worksheet, pivot: PivotRecord, field: number): PivotItemChoice[] {
  const { table } = pivot;
  const cache = cacheOf(ws.workbook, pivot);
  if (!cache) return [];
  const words = new ReportWords(cache, table, reportTexts(), ws.workbook);
  const chosen = table.pageFields.find(({ fld }) => fld === field)?.item ?? null;
  const isUsed = new Set([...cache.placesOf(field), ...(cache.fields[field]?.formulaItems ?? [])]);
  return (table.fields[field]?.items ?? []).flatMap(({ t, x, h }, place) => {
    // Without records, nobody knows which ones are in use.
    if (t !== null || x === null || (cache.records !== null && !isUsed.has(x))) return [];
    const value = words.itemCaption(field, place);
    const day = value instanceof CacheDate ? dayInCells(value.serial) : null;
    return { place, caption: words.text(value, field), day, isShown: chosen === null ? !h : chosen === place };
  });
}
