import { named } from '#pravik/common/base/named.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { PartLinks, TargetPackage } from '../../package/TargetPackage.ts';
import {
  addPivotCache,
  addPivotTable,
  noValue as blank,
  pivotItem as item,
  sharedItems,
  type PivotValue as Value,
} from '../../xlsx/newPivots.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import { type CellPlace, placeOf } from './conditions.ts';
import { columnName, referenceToA1, sheetName } from './formulas.ts';
import { linesOf } from './lines.ts';
import { baseOf, groupFields } from './pivotGroups.ts';

/** Tables of more cells than these stay the cells that they are. */
const mostCells = 500_000;

function valueIn(cell: OdfElement | undefined): Value {
  const type = cell?.get('office:value-type');
  if (!cell || !type) return blank;
  if (type === 'date') {
    const date = cell.get('office:date-value') ?? '';
    return { kind: 'd', text: date.length > 10 ? date.slice(0, 19) : `${date}T00:00:00` };
  }
  if (type === 'boolean') return { kind: 'b', text: cell.get('office:boolean-value') === 'true' ? '1' : '0' };
  const number = cell.get('office:value');
  if (number !== undefined) return { kind: 'n', text: number };
  const text =
    cell.get('office:string-value') ??
    cell
      .all('text:p')
      .map((line) => line.text)
      .join('\n');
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

const keyOf = ({ kind, text }: Value): string => `${kind}${text}`;

/** A column of the source, with the values that its cells choose from. Numbers that nobody lists stand in the records. */
class SourceField {
  readonly shared = new Map<string, number>();

  constructor(
    readonly name: string,
    private readonly values: readonly Value[],
    isListed: boolean,
  ) {
    const isPlain = !isListed && values.every(({ kind }) => kind === 'n' || kind === 'm');
    if (!isPlain)
      for (const value of values) this.shared.set(keyOf(value), this.shared.get(keyOf(value)) ?? this.shared.size);
  }

  /** The places of all values in their list, in the order in which people see them. */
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

  placeOf(text: string): number | undefined {
    return this.shared.get(`s${text}`) ?? this.shared.get(`n${text}`);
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

interface Made {
  readonly definition: XmlElement;
  readonly records: XmlElement;
  readonly table: (cacheId: number) => XmlElement;
}

function make(pilot: OdfElement, source: OdfElement, reference: string, target: string): Made | undefined {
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
  const plain = { refreshOnLoad: 1, ...version, recordCount: rows.length };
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
  const pivotFields = Array.from({ length: count }, (_, index) => {
    const node = nodes.find((one) => isShown(one) && indexOf(one) === index);
    const dataField = data.some((one) => indexOf(one) === index) ? 1 : undefined;
    const look = { dataField, compact: 0, outline: 0, showAll: 0 };
    if (!node) return xml('pivotField', look);
    const names = groups?.itemsOf(index);
    const placeOf = (name: string): number | undefined => (names ? names.indexOf(name) : fields[index]?.placeOf(name));
    const hidden = new Set(
      Array.from(node.descendants('table:data-pilot-member'), (member) =>
        member.get('table:display') === 'false' ? placeOf(member.get('table:name') ?? '') : undefined,
      ),
    );
    const order = names ? [...names.keys()] : fields[index]!.order;
    const items = order.map((x) => xml('item', { h: hidden.has(x) ? 1 : undefined, x }));
    const axis = axes[node.get('table:orientation') ?? ''];
    return xml('pivotField', { axis, ...look }, list('items', [...items, xml('item', { t: 'default' })]));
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
    const shown = node.get('loext:display-name') ?? node.get('tableooo:display-name');
    return xml('dataField', {
      name: shown ?? `${labels[kind] ?? 'Sum'} - ${name}`,
      fld: indexOf(node),
      subtotal: functions[kind],
    });
  });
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
            compact: 0,
            compactData: 0,
          },
          ...{ outline: 0, gridDropZones: 1, updatedVersion: 5, minRefreshableVersion: 3, createdVersion: 5 },
          rowGrandTotals: /^(both|column|true)$/.test(pilot.get('table:grand-total') ?? 'both') ? undefined : 0,
          colGrandTotals: /^(both|row|true)$/.test(pilot.get('table:grand-total') ?? 'both') ? undefined : 0,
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
          pages.map((node) => xml('pageField', { fld: indexOf(node), hier: -1 })),
        ),
        list('dataFields', dataFields),
        xml('pivotTableStyleInfo', { name: 'PivotStyleLight16', showRowHeaders: 1, showColHeaders: 1 }),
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
    const made = range && source && sheet ? make(pilot, source, reference, target) : undefined;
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
