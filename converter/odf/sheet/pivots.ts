import { valuesField } from '#pravik/cell/pivots/CT_pivotTableDefinition.ts';
import { PivotNeighbour } from '#pravik/common/base/codes/binary/spreadsheetPivots.ts';
import { named } from '#pravik/common/base/named.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { PartLinks, TargetPackage } from '../../package/TargetPackage.ts';
import {
  addPivotCache,
  addPivotTable,
  noValue as blank,
  pivotItem as item,
  noDay,
  type PivotValue,
  sharedItems,
} from '../../xlsx/newPivots.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { type CellPlace, placeOf } from './conditions.ts';
import { durationOf } from './dates.ts';
import { columnName, referenceToA1, sheetName } from './formulas.ts';
import { linesOf } from './lines.ts';
import { baseOf, groupFields } from './pivotGroups.ts';

/** Tables of more cells than these stay the cells that they are. */
const mostCells = 500_000;

/** A value, and what its cell shows: pivot tables name their items so. */
interface Value extends PivotValue {
  readonly shown?: string;
  /** A time without a day, read as a number: `withTimes` decides whether it can be a date. */
  readonly isTime?: boolean;
}

function valueIn(cell: OdfElement | undefined): Value {
  const lines = cell?.all('text:p').map((line) => line.text) ?? [];
  const shown = lines.join('\n');
  if (cell?.get('calcext:value-type') === 'error') return { kind: 'e', text: shown };
  return { ...contentOf(cell, shown), shown };
}

function contentOf(cell: OdfElement | undefined, shown: string): Value {
  const type = cell?.get('office:value-type');
  if (!cell || !type) return blank;
  if (type === 'date') {
    const date = cell.get('office:date-value') ?? '';
    return { kind: 'd', text: date.length > 10 ? date.slice(0, 19) : `${date}T00:00:00` };
  }
  if (type === 'time')
    return { kind: 'n', text: String(durationOf(cell.get('office:time-value') ?? '') ?? 0), isTime: true };
  if (type === 'boolean') return { kind: 'b', text: cell.get('office:boolean-value') === 'true' ? '1' : '0' };
  const number = cell.get('office:value');
  if (number !== undefined) return { kind: 'n', text: number };
  const text = cell.get('office:string-value') ?? shown;
  return text ? { kind: 's', text } : blank;
}

/** The values between two corners, row by row. */
function valuesOf(table: OdfElement, from: CellPlace, to: CellPlace): Value[][] {
  const rows: Value[][] = [];
  let row = 1;
  for (const { node } of linesOf(table, 'row')) {
    const next = row + node.count('table:number-rows-repeated', 1, 1_048_576);
    if (next > from.row && row <= to.row) {
      const values: Value[] = [];
      let column = 1;
      for (const cell of node.children) {
        const end = column + cell.count('table:number-columns-repeated', 1, 16_384);
        const value = valueIn(cell);
        for (let at = Math.max(column, from.column); at < Math.min(end, to.column + 1); at++) values.push(value);
        column = end;
      }
      while (values.length <= to.column - from.column) values.push(blank);
      for (let at = Math.max(row, from.row); at < Math.min(next, to.row + 1); at++) rows.push(values);
    }
    row = next;
  }
  return rows;
}

/** Some three hundred years. */
const mostSeconds = 1e10;
const secondsOf = ({ text }: Value): number => Math.round(Number(text) * 86_400_000) / 1000;
/** Times are written as dates, which have no parts of a second: where a race is won by these, they stay numbers. */
function withTimes(values: readonly Value[]): readonly Value[] {
  const times = values.filter(({ isTime }) => isTime).map(secondsOf);
  if (!times.every((seconds) => seconds >= 0 && seconds < mostSeconds && Number.isInteger(seconds))) return values;
  const first = Date.parse(`${noDay}T00:00:00Z`);
  const dateOf = (value: Value): string => new Date(first + secondsOf(value) * 1000).toISOString().slice(0, 19);
  return values.map((value) => (value.isTime ? { ...value, kind: 'd', text: dateOf(value) } : value));
}

const keyOf = ({ kind, text }: Value): string => `${kind}${text}`;

/** A column of the source, with the values that its cells choose from. Numbers that nobody lists stand in the records. */
class SourceField {
  readonly shared = new Map<string, number>();
  private readonly values: readonly Value[];

  constructor(
    readonly name: string,
    values: readonly Value[],
    isListed: boolean,
  ) {
    this.values = withTimes(values);
    const isPlain = !isListed && this.values.every(({ kind }) => kind === 'n' || kind === 'm');
    if (!isPlain)
      for (const value of this.values) this.shared.set(keyOf(value), this.shared.get(keyOf(value)) ?? this.shared.size);
  }

  /** The places of all values in their list, in the order of the alphabet. */
  get order(): number[] {
    const known = new Map(this.values.map((value) => [keyOf(value), value]));
    const ranked = [...this.shared].map(([key, place]) => ({ place, value: known.get(key)! }));
    ranked.sort(({ value: first }, { value: second }) => {
      if (first.kind === 'n' && second.kind === 'n') return Number(first.text) - Number(second.text);
      if (first.kind !== second.kind) return 'ndsbm'.indexOf(first.kind) - 'ndsbm'.indexOf(second.kind);
      return first.text.localeCompare(second.text);
    });
    return ranked.map(({ place }) => place);
  }

  private byLook: ReadonlyMap<string, ReadonlySet<number>> | undefined;
  /** The places of the values by what their cells show. */
  private get looks(): ReadonlyMap<string, ReadonlySet<number>> {
    if (this.byLook) return this.byLook;
    const looks = new Map<string, Set<number>>();
    for (const value of this.values) {
      const look = value.shown ?? value.text;
      const place = this.shared.get(keyOf(value));
      if (!looks.has(look)) looks.set(look, new Set());
      if (place !== undefined) looks.get(look)!.add(place);
    }
    this.byLook = looks;
    return looks;
  }
  get names(): readonly string[] {
    return [...this.looks.keys()];
  }

  /** The values of an item: some differ in what their format leaves out alone, as times of a day do. */
  placesOf(text: string): number[] {
    const own = ['s', 'n', 'e', 'm'].flatMap((kind) => this.shared.get(kind + text) ?? []);
    return [...new Set([...own, ...(this.looks.get(text) ?? [])])];
  }

  record(row: number): XmlElement {
    const value = this.values[row] ?? blank;
    const place = this.shared.get(keyOf(value));
    return place === undefined ? item(value) : xml('x', { v: place });
  }

  element(): XmlElement {
    const known = new Map(this.values.map((value) => [keyOf(value), value]));
    const listed = [...this.shared.keys()].map((key) => known.get(key)!);
    return xml('cacheField', { name: this.name, numFmtId: 0 }, sharedItems(this.values, listed));
  }
}

const axes: Readonly<Record<string, string>> = named({ row: 'axisRow', column: 'axisCol', page: 'axisPage' });
const functions: Readonly<Record<string, string>> = named({
  ...{ countnums: 'countNums', stdev: 'stdDev', stdevp: 'stdDevp', average: 'average', count: 'count' },
  ...{ max: 'max', min: 'min', product: 'product', var: 'var', varp: 'varp' },
});
const labels: Readonly<Record<string, string>> = named({ average: 'Average', count: 'Count', max: 'Max', min: 'Min' });
/** The kinds of items that subtotals are, each with the attribute that asks for it. */
const subtotals: Readonly<Record<string, string>> = named({
  ...{ auto: 'default', sum: 'sum', count: 'countA', countnums: 'count', average: 'avg', max: 'max', min: 'min' },
  ...{ product: 'product', stdev: 'stdDev', stdevp: 'stdDevP', var: 'var', varp: 'varP' },
});
const comparisons: Readonly<Record<string, string>> = named({
  ...{ 'member-difference': 'difference', 'member-percentage': 'percent', 'running-total': 'runTotal' },
  ...{ 'member-percentage-difference': 'percentDiff', 'row-percentage': 'percentOfRow', index: 'index' },
  ...{ 'column-percentage': 'percentOfCol', 'total-percentage': 'percentOfTotal' },
});

const shownName = (node: OdfElement): string | undefined =>
  node.get('loext:display-name') ?? node.get('tableooo:display-name');

/** Newer programs ask in an extension whether each row has the label of its group. */
const repeatedLabels = (): XmlElement =>
  xml('ext', { uri: '{2946ED86-A175-432a-8AC1-64E0C546D7DE}' }, xml('x14:pivotField', { fillDownLabels: 1 }));

/** The texts that a report shows. */
function textsIn(table: OdfElement | undefined, from: CellPlace, to: CellPlace): readonly string[] {
  const cells = table ? valuesOf(table, from, to).flat() : [];
  return cells.flatMap(({ kind, text }) => (kind === 's' ? text : []));
}

/** How a field of the report looks. */
function lookOf(
  level: OdfElement | undefined,
  kinds: readonly string[],
  members: readonly string[],
  texts: readonly string[],
): Record<string, string | number | undefined> {
  const info = level?.child('table:data-pilot-layout-info');
  const form = info?.get('table:layout-mode') ?? 'tabular-layout';
  const isBlank = info?.get('table:add-empty-lines') === 'true';
  const isOfBest = level?.child('table:data-pilot-display-info')?.get('table:enabled') === 'true';
  const names = new Set(members);
  /** What stands behind the name of an item. */
  const wordsOfTotal = (text: string): string[] => {
    const ends = Array.from(text.matchAll(/ /g), ({ index }) => index);
    const end = names.has(text) ? undefined : ends.find((at) => names.has(text.slice(0, at)));
    return end ? [text.slice(end)] : [];
  };
  // Totals have the words that the file shows for them, in whatever language.
  const [words] = kinds[0] === 'default' ? texts.flatMap(wordsOfTotal) : [];
  return {
    outline: form === 'tabular-layout' ? 0 : undefined,
    subtotalTop: form === 'outline-subtotals-top' ? undefined : 0,
    subtotalCaption: words && `?${words}`,
    showAll: level?.get('table:show-empty') === 'true' ? undefined : 0,
    insertBlankRow: isBlank ? 1 : undefined,
    measureFilter: isOfBest ? 1 : undefined,
    defaultSubtotal: kinds.includes('default') ? undefined : 0,
    ...Object.fromEntries(kinds.flatMap((kind) => (kind === 'default' ? [] : [[`${kind}Subtotal`, 1]]))),
  };
}

interface Made {
  readonly definition: XmlElement;
  readonly records: XmlElement;
  readonly table: (cacheId: number) => XmlElement;
}

function make(
  pilot: OdfElement,
  source: OdfElement,
  reference: string,
  report: OdfElement | undefined,
  target: string,
): Made | undefined {
  // Who would work it out again without its filter would get other sums.
  if (pilot.child('table:source-cell-range')?.child('table:filter')) return undefined;
  const [start, end] = reference.split(':');
  const [from, to] = [placeOf(start), placeOf(end)];
  const [first, last] = target.split(':').map(placeOf);
  if (!from || !to || !first || !last) return undefined;
  if ((to.row - from.row) * (to.column - from.column + 1) > mostCells) return undefined;
  const nodes = pilot.all('table:data-pilot-field');
  const isOf = (node: OdfElement, ...kinds: string[]): boolean => kinds.includes(node.get('table:orientation') ?? '');
  const [heads = [], ...rows] = valuesOf(source, from, to);
  const listed = new Set(
    nodes.filter((node) => isOf(node, 'row', 'column', 'page') || node.child('table:data-pilot-groups')).map(baseOf),
  );
  const fields = heads.map(
    ({ text }, at) =>
      new SourceField(
        text,
        rows.map((row) => row[at] ?? blank),
        listed.has(text),
      ),
  );
  const list = (name: string, elements: readonly XmlElement[]): XmlElement | undefined =>
    elements.length > 0 ? xml(name, { count: elements.length }, elements) : undefined;
  const withRows = xml(
    'cacheSource',
    { type: 'worksheet' },
    xml('worksheetSource', { ref: reference, sheet: sheetName(source.get('table:name') ?? '') }),
  );
  const version = { createdVersion: 5, refreshedVersion: 5, minRefreshableVersion: 3 };
  const own = fields.map((field) => field.element());
  const plain = { ...version, recordCount: rows.length };
  const definition = xml('pivotCacheDefinition', plain, withRows, list('cacheFields', own));
  const lines = rows.map((_, row) => fields.map((field) => field.record(row)));
  const records = xml(
    'pivotCacheRecords',
    { count: rows.length },
    lines.map((line) => xml('r', {}, line)),
  );
  const names = fields.map(({ name }) => name);
  const isGrouped = nodes.some((node) => node.child('table:data-pilot-groups'));
  const groups = isGrouped ? groupFields(definition, records, nodes, names) : undefined;
  if (isGrouped && !groups) return undefined;
  const indexOf = (node: OdfElement): number =>
    node.get('table:is-data-layout-field') === 'true'
      ? -2
      : (groups?.places.get(node) ?? names.indexOf(node.get('table:source-field-name') ?? ''));
  const data = nodes.filter((node) => isOf(node, 'data') && indexOf(node) >= 0);
  const placed = (kind: string): OdfElement[] =>
    nodes.filter((node) => isOf(node, kind) && (indexOf(node) >= 0 || (indexOf(node) === -2 && data.length > 1)));
  if (data.length === 0 || nodes.some((node) => !isOf(node, 'hidden') && indexOf(node) === -1)) return undefined;
  const isShown = (node: OdfElement): boolean => isOf(node, 'row', 'column', 'page');
  // A field cannot show its own values and parts of them.
  const shown = nodes.filter(isShown).map(indexOf);
  if (new Set(shown).size < shown.length) return undefined;
  const count = groups?.definition.child('cacheFields')?.children.length ?? fields.length;
  const texts = textsIn(report, first, last);
  /** The place of the values that something goes by. */
  const placeOfValues = (node: OdfElement | undefined): number =>
    data.findIndex((one) =>
      [one.get('table:source-field-name'), shownName(one)].includes(node?.get('table:data-field')),
    );
  /** The items of each field that is shown, in their order. */
  const orders = new Map<number, readonly number[]>();
  const itemPlaces = (index: number, name: string): number[] => {
    const place = groups?.itemsOf(index)?.indexOf(name);
    return place === undefined ? (fields[index]?.placesOf(name) ?? []) : place < 0 ? [] : [place];
  };
  const pivotFields = Array.from({ length: count }, (_, index) => {
    const node = nodes.find((one) => isShown(one) && indexOf(one) === index);
    const dataField = data.some((one) => indexOf(one) === index) ? 1 : undefined;
    if (!node) return xml('pivotField', { dataField, compact: 0, outline: 0, showAll: 0 });
    const level = node.child('table:data-pilot-level');
    const members = Array.from(node.descendants('table:data-pilot-member'));
    const placesOf = (those: readonly OdfElement[]): Set<number> =>
      new Set(those.flatMap((member) => itemPlaces(index, member.get('table:name') ?? '')));
    const hidden = placesOf(members.filter((member) => member.get('table:display') === 'false'));
    const sort = level?.child('table:data-pilot-sort-info');
    const sorting = sort?.get('table:sort-mode') ?? 'name';
    const isFalling = sort?.get('table:order') === 'descending';
    const usual = groups?.itemsOf(index)?.map((_name, place) => place) ?? fields[index]!.order;
    const byHand = sorting === 'manual' ? placesOf(members) : [];
    const order = [...new Set([...byHand, ...(sorting === 'name' && isFalling ? usual.toReversed() : usual)])];
    orders.set(index, order);
    const value = placeOfValues(sort);
    const isByValue = sorting === 'data' && value >= 0;
    const scope = { dataOnly: 0, outline: 0, fieldPosition: 0 };
    const reference = xml('reference', { field: valuesField, count: 1, selected: 0 }, xml('x', { v: value }));
    const kinds = (level?.child('table:data-pilot-subtotals')?.children ?? []).flatMap(
      (one) => subtotals[one.get('table:function') ?? ''] ?? [],
    );
    const items = order.map((x) => xml('item', { h: hidden.has(x) ? 1 : undefined, x }));
    const isRepeated = level?.get('calcext:repeat-item-labels') === 'true';
    return xml(
      'pivotField',
      {
        ...{ axis: axes[node.get('table:orientation') ?? ''], dataField, compact: 0 },
        ...lookOf(level, kinds, groups?.itemsOf(index) ?? fields[index]!.names, texts),
        multipleItemSelectionAllowed: isOf(node, 'page') && hidden.size > 0 ? 1 : undefined,
        sortType: isByValue || sorting === 'name' ? (isFalling ? 'descending' : 'ascending') : undefined,
      },
      list('items', [...items, ...kinds.map((t) => xml('item', { t }))]),
      isByValue
        ? xml('autoSortScope', {}, xml('pivotArea', scope, xml('references', { count: 1 }, reference)))
        : undefined,
      isRepeated ? xml('extLst', {}, repeatedLabels()) : undefined,
    );
  });
  const pages = placed('page');
  const hasButton = pilot.get('table:show-filter-button') !== 'false';
  const above = pages.length + (hasButton ? 1 : 0);
  const top = first.row + (above > 0 ? above + 1 : 0);
  const columns = placed('column');
  const location = {
    ref: `${columnName(first.column)}${top}:${columnName(last.column)}${last.row}`,
    firstHeaderRow: 1,
    firstDataRow: columns.length + 1,
    firstDataCol: placed('row').length,
    rowPageCount: pages.length || undefined,
    colPageCount: pages.length > 0 ? 1 : undefined,
  };
  const dataFields = data.map((node) => {
    const kind = node.get('table:function') ?? 'sum';
    const name = node.get('table:source-field-name') ?? '';
    const compared = node.child('table:data-pilot-field-reference');
    const showDataAs = comparisons[compared?.get('table:type') ?? ''];
    const baseField = nodes.find(
      (one) => isShown(one) && one.get('table:source-field-name') === compared?.get('table:field-name'),
    );
    const base = baseField && indexOf(baseField);
    const member = compared?.get('table:member-type');
    const [place] = base === undefined ? [] : itemPlaces(base, compared?.get('table:member-name') ?? '');
    const named = place === undefined ? undefined : orders.get(base!)?.indexOf(place);
    return xml('dataField', {
      name: shownName(node) ?? `${labels[kind] ?? 'Sum'} - ${name}`,
      fld: indexOf(node),
      subtotal: functions[kind],
      showDataAs,
      baseField: showDataAs && base,
      baseItem: showDataAs && ({ previous: PivotNeighbour.before, next: PivotNeighbour.after }[member ?? ''] ?? named),
    });
  });
  /** Some fields show the items with the highest or lowest values alone. */
  const rules = nodes.filter(isShown).flatMap((node) => {
    const best = node.child('table:data-pilot-level')?.child('table:data-pilot-display-info');
    if (best?.get('table:enabled') !== 'true') return [];
    const count = best.count('table:member-count', 1, 1_048_576);
    const isLowest = best.get('table:display-member-mode') === 'from-bottom';
    const top10 = xml('top10', { top: isLowest ? 0 : undefined, val: count, filterVal: count });
    const area = xml('autoFilter', { ref: 'A1' }, xml('filterColumn', { colId: 0 }, top10));
    const iMeasureFld = Math.max(0, placeOfValues(best));
    return [{ fld: indexOf(node), type: 'count', iMeasureFld, area }];
  });
  const filters = rules.map(({ area, ...rule }, at) => xml('filter', { ...rule, evalOrder: -1, id: at + 1 }, area));
  const [hasRight, hasBelow] = ['column', 'row'].map((side) =>
    ['both', 'true', side].includes(pilot.get('table:grand-total') ?? 'both'),
  );
  const grandCell = hasBelow ? { ...last, column: first.column } : { ...last, row: top + 1 };
  const [grandTotalCaption] = hasBelow || hasRight ? textsIn(report, grandCell, grandCell) : [];
  return {
    definition: groups?.definition ?? definition,
    records,
    table: (cacheId) =>
      xml(
        'pivotTableDefinition',
        {
          ...{
            name: pilot.get('table:name') ?? 'PivotTable',
            cacheId,
            dataCaption: 'Data',
            grandTotalCaption,
            customListSort: 0,
            compact: 0,
            compactData: 0,
          },
          ...{ outline: 0, gridDropZones: 1, updatedVersion: 5, minRefreshableVersion: 3, createdVersion: 5 },
          rowGrandTotals: hasRight ? undefined : 0,
          colGrandTotals: hasBelow ? undefined : 0,
        },
        xml('location', location),
        list('pivotFields', pivotFields),
        list(
          'rowFields',
          placed('row').map((node) => xml('field', { x: indexOf(node) })),
        ),
        list(
          'colFields',
          columns.map((node) => xml('field', { x: indexOf(node) })),
        ),
        list(
          'pageFields',
          pages.map((node) => {
            const fld = indexOf(node);
            const isAll = node.get('loext:ignore-selected-page') === 'true';
            const page = isAll ? undefined : node.get('table:selected-page');
            const [chosen] = page === undefined ? [] : itemPlaces(fld, page);
            return xml('pageField', {
              fld,
              item: chosen === undefined ? undefined : orders.get(fld)?.indexOf(chosen),
              hier: -1,
            });
          }),
        ),
        list('dataFields', dataFields),
        xml('pivotTableStyleInfo', { name: 'PivotStyleLight16', showRowHeaders: 1, showColHeaders: 1 }),
        list('filters', filters),
      ),
  };
}

/**
 * The tables that sum up others. Their cells are written with those of their sheets.
 * @param sheets the links of the sheets by their names
 */
export function pivotCaches(
  body: OdfElement,
  file: TargetPackage,
  workbook: PartLinks,
  sheets: ReadonlyMap<string, PartLinks>,
): XmlElement | undefined {
  const tables = new Map(body.all('table:table').map((table) => [table.get('table:name') ?? '', table]));
  const split = (address: string | undefined): readonly [sheet: string, cells: string] => {
    const [, sheet = '', cells = ''] = /^(.*)!([^!]*)$/s.exec(referenceToA1(address ?? '')) ?? [];
    return [sheet.replace(/^'|'$/g, '').replaceAll("''", "'"), cells.replaceAll('$', '')];
  };
  const caches = (body.child('table:data-pilot-tables')?.children ?? []).flatMap((pilot) => {
    const range = pilot.child('table:source-cell-range');
    const [sourceName, reference] = split(range?.get('table:cell-range-address'));
    const [targetName, target] = split(pilot.get('table:target-range-address'));
    const [source, sheet] = [tables.get(sourceName), sheets.get(targetName)];
    const made = range && source && sheet ? make(pilot, source, reference, tables.get(targetName), target) : undefined;
    if (!made || !sheet) return [];
    const cache = addPivotCache(file, () => made);
    const cacheId = workbook.relations.length + 1;
    addPivotTable(file, sheet, cache, made.table(cacheId));
    return [
      xml('pivotCache', { cacheId, 'r:id': workbook.relate(Types.pivotTableCacheDefinition.relationType, cache) }),
    ];
  });
  return caches.length > 0 ? xml('pivotCaches', {}, caches) : undefined;
}
