import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { columnName, columnNumber } from '../../odf/sheet/formulas.ts';
import { TargetPackage } from '../../package/TargetPackage.ts';
import { NewStyles } from '../../xlsx/newStyles.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';

const place = /^(?:'((?:[^']|'')+)'|([^'!(),:[\]]+))!\$?([A-Z]{1,3})\$?(\d{1,7})(?::\$?([A-Z]{1,3})\$?(\d{1,7}))?$/;
/** Beyond these a careless formula would make a table of nothing. */
const mostPlaces = 100_000;

interface Cell {
  readonly text: string;
  readonly isNumber: boolean;
  readonly format: string;
}

/** Rows of cells, each by its column. */
type Table = Map<number, Map<number, Cell>>;

/** What stood in some cells last, by their places in the range that the formula names. */
export interface KeptCells {
  readonly formula: string;
  readonly values: readonly (readonly [index: number, text: string])[];
  readonly areNumbers: boolean;
  /** That of the numbers: without it, days and shares would be plain numbers as soon as somebody edits them. */
  readonly format?: string | null;
}

/** The looks of cells: one for each format of a number. */
class Looks extends NewStyles {
  constructor() {
    super();
    this.fonts.add(xml('font', {}, xml('sz', { val: 11 }), xml('name', { val: 'Calibri' })));
    this.borders.add(xml('border', {}));
    this.placeOf('General');
  }

  placeOf(format: string): number {
    const numFmtId = this.formatOf(format);
    return this.looks.add(xml('xf', { numFmtId, fontId: 0, fillId: 0, borderId: 0, xfId: 0, applyNumberFormat: 1 }));
  }
}

/** Puts values to where the formula says that they stand. */
function put({ formula, values, areNumbers, format }: KeptCells, sheets: Map<string, Table>): void {
  const [, quoted, plain, first = '', row = '', last = first, end = row] = place.exec(formula) ?? [];
  const name = quoted?.replaceAll("''", "'") ?? plain;
  if (name === undefined) return;
  const [c1, r1, width] = [columnNumber(first), Number(row), columnNumber(last) - columnNumber(first) + 1];
  const size = width * (Number(end) - r1 + 1);
  const table: Table = sheets.get(name) ?? new Map();
  sheets.set(name, table);
  for (const [index, text] of values) {
    if (!(index >= 0 && index < Math.min(size, mostPlaces))) continue;
    const at = r1 + Math.floor(index / width);
    const cells = table.get(at) ?? new Map<number, Cell>();
    table.set(at, cells);
    cells.set(c1 + (index % width), { text, isNumber: areNumbers, format: format || 'General' });
  }
}

/** What a chart keeps of its cells. */
function keptCells(element: XmlElement): KeptCells[] {
  const formula = element.child('c:f')?.text;
  const cache = element.child('c:numCache') ?? element.child('c:strCache');
  if (!cache || !formula) return element.children.flatMap(keptCells);
  const values = cache.all('c:pt').map((point) => [Number(point.get('idx')), point.child('c:v')?.text ?? ''] as const);
  return [{ formula, values, areNumbers: cache.name === 'c:numCache', format: cache.child('c:formatCode')?.text }];
}

const inOrder = <Value>(map: ReadonlyMap<number, Value>): [number, Value][] => [...map].sort(([a], [b]) => a - b);

const cellElement = (at: string, { text, isNumber, format }: Cell, looks: Looks): XmlElement => {
  if (isNumber) return xml('c', { r: at, s: looks.placeOf(format) || undefined }, xml('v', {}, text));
  return xml('c', { r: at, t: 'inlineStr' }, xml('is', {}, xml('t', { 'xml:space': 'preserve' }, text)));
};

/** Columns have room for what stands in them: those of names are often too narrow for it. */
const [usualWidth, mostWidth] = [9, 40];
function columnsOf(table: Table): XmlElement[] {
  const widths = new Map<number, number>();
  for (const cells of table.values())
    for (const [column, { text }] of cells) widths.set(column, Math.max(widths.get(column) ?? 0, text.length + 2));
  const wide = inOrder(widths).filter(([, width]) => width > usualWidth);
  const columns = wide.map(([at, width]) =>
    xml('col', { min: at, max: at, width: Math.min(width, mostWidth), customWidth: 1 }),
  );
  return columns.length > 0 ? [xml('cols', {}, columns)] : [];
}

/** The workbook that belongs to a chart in a text or on a slide, from what the chart knows of it; null where that is nothing. */
export const dataWorkbook = (chart: XmlElement): Uint8Array | null => workbookOf(keptCells(chart));

/** A workbook with some cells. */
export function workbookOf(cells: readonly KeptCells[]): Uint8Array | null {
  const sheets = new Map<string, Table>();
  for (const one of cells) put(one, sheets);
  if (sheets.size === 0) return null;
  const file = new TargetPackage(
    '/xl',
    () => undefined,
    () => undefined,
  );
  const { workbook } = Types;
  file.linksOf('/').relate(workbook.relationType, workbook.filename);
  const links = file.linksOf(workbook.filename);
  const looks = new Looks();
  const elements = Array.from(sheets, ([name, table], index) => {
    const rows = inOrder(table).map(([row, cells]) =>
      xml(
        'row',
        { r: row },
        inOrder(cells).map(([column, cell]) => cellElement(columnName(column) + row, cell, looks)),
      ),
    );
    const id = links.add(Types.worksheet, () =>
      xml('worksheet', {}, [...columnsOf(table), xml('sheetData', {}, rows)]),
    );
    return xml('sheet', { name, sheetId: index + 1, 'r:id': id });
  });
  links.add(Types.workbookStyles, () => looks.toXml());
  file.addXml(workbook.filename, workbook.contentType, xml('workbook', {}, xml('sheets', {}, elements)));
  return file.save();
}
