import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { columnName, columnNumber } from '../../odf/sheet/formulas.ts';
import { TargetPackage } from '../../package/TargetPackage.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';

const place = /^(?:'((?:[^']|'')+)'|([^'!(),:[\]]+))!\$?([A-Z]{1,3})\$?(\d{1,7})(?::\$?([A-Z]{1,3})\$?(\d{1,7}))?$/;
/** Beyond these a careless formula would make a table of nothing. */
const mostPlaces = 100_000;

interface Cell {
  readonly text: string;
  readonly isNumber: boolean;
}

/** Rows of cells, each by its column. */
type Table = Map<number, Map<number, Cell>>;

/** Puts what a chart keeps of its cells to where these stand. */
function collect(element: XmlElement, sheets: Map<string, Table>): void {
  const formula = element.child('c:f')?.text;
  const cache = element.child('c:numCache') ?? element.child('c:strCache');
  const [, quoted, plain, first = '', row = '', last = first, end = row] = place.exec(formula ?? '') ?? [];
  const name = quoted?.replaceAll("''", "'") ?? plain;
  if (!cache || name === undefined) {
    for (const child of element.children) collect(child, sheets);
    return;
  }
  const [c1, r1, width] = [columnNumber(first), Number(row), columnNumber(last) - columnNumber(first) + 1];
  const size = width * (Number(end) - r1 + 1);
  const table: Table = sheets.get(name) ?? new Map();
  sheets.set(name, table);
  for (const point of cache.all('c:pt')) {
    const index = Number(point.get('idx'));
    if (!(index >= 0 && index < Math.min(size, mostPlaces))) continue;
    const at = r1 + Math.floor(index / width);
    const cells = table.get(at) ?? new Map<number, Cell>();
    table.set(at, cells);
    cells.set(c1 + (index % width), {
      text: point.child('c:v')?.text ?? '',
      isNumber: cache.name === 'c:numCache',
    });
  }
}

const inOrder = <Value>(map: ReadonlyMap<number, Value>): [number, Value][] => [...map].sort(([a], [b]) => a - b);

const cellElement = (at: string, { text, isNumber }: Cell): XmlElement => {
  if (isNumber) return xml('c', { r: at }, xml('v', {}, text));
  return xml('c', { r: at, t: 'inlineStr' }, xml('is', {}, xml('t', { 'xml:space': 'preserve' }, text)));
};

/** The workbook that belongs to a chart in a text or on a slide, from what the chart knows of it; null where that is nothing. */
export function dataWorkbook(chart: XmlElement): Uint8Array | null {
  const sheets = new Map<string, Table>();
  collect(chart, sheets);
  if (sheets.size === 0) return null;
  const file = new TargetPackage(
    '/xl',
    () => undefined,
    () => undefined,
  );
  const { workbook } = Types;
  file.linksOf('/').relate(workbook.relationType, workbook.filename);
  const links = file.linksOf(workbook.filename);
  const elements = Array.from(sheets, ([name, table], index) => {
    const rows = inOrder(table).map(([row, cells]) =>
      xml(
        'row',
        { r: row },
        inOrder(cells).map(([column, cell]) => cellElement(columnName(column) + row, cell)),
      ),
    );
    const id = links.add(Types.worksheet, () => xml('worksheet', {}, xml('sheetData', {}, rows)));
    return xml('sheet', { name, sheetId: index + 1, 'r:id': id });
  });
  file.addXml(workbook.filename, workbook.contentType, xml('workbook', {}, xml('sheets', {}, elements)));
  return file.save();
}
