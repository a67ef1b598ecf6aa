import { columnIndex, columnName } from '../../base/columnNames.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { ZipArchive } from '../../base/zip/ZipArchive.ts';
import { CT_XmlNode } from '../../xml/CT_XmlNode.ts';
import { decodeXml, encodeXml } from '../../xml/entities.ts';
import { OpenXmlPackage, type OpenXmlPart } from '../../xml/package/OpenXmlPackage.ts';
import { StaxParser } from '../../xml/StaxParser.ts';
import { shiftFormula } from './shiftFormula.ts';

// The workbook that a chart brings along is a file within the document. A few cells of it are set in the text of their sheet,
// so that all else in it stays as it came, and no spreadsheet engine is needed.

/** New values of cells, by their places in the range that the formula names. */
export interface NewCells {
  readonly formula: string;
  readonly values: ReadonlyMap<number, string | number>;
  /** How many places the chart knows. */
  readonly count: number;
}

const area = /(?:'((?:[^']|'')+)'|([^'!(),:]+))!\$?([A-Z]{1,3})\$?(\d{1,7})(?::\$?([A-Z]{1,3})\$?(\d{1,7}))?/;
const areas = new RegExp(`^\\(?${area.source}(?:,${area.source})*\\)?$`);
/** Beyond these a careless formula would take all memory. */
const mostPlaces = 100_000;
const textOfSheet = /<((?:\w+:)?)sheetData\b[^>]*?(?:\/>|>[\s\S]*?<\/\1sheetData\s*>)/;

/** Rows and columns are counted from 1 on here. */
const columnNumber = (letters: string): number => columnIndex(letters) + 1;
const columnOf = (reference: string): number => columnNumber(reference.replace(/\d+$/, ''));

interface Place {
  readonly sheet: string;
  readonly row: number;
  readonly column: number;
}

/** The cells of a formula in their order; null for one that names other things than cells. */
function placesOf(formula: string): Place[] | null {
  if (!areas.test(formula)) return null;
  const places: Place[] = [];
  for (const [, quoted, plain, first = '', row = '', last = first, end = row] of formula.matchAll(
    new RegExp(area, 'g'),
  )) {
    const sheet = quoted?.replaceAll("''", "'") ?? plain ?? '';
    const [from, to] = [columnNumber(first), columnNumber(last)];
    if ((to - from + 1) * (Number(end) - Number(row) + 1) + places.length > mostPlaces) return null;
    for (let at = Number(row); at <= Number(end); at++)
      for (let column = from; column <= to; column++) places.push({ sheet, row: at, column });
  }
  return places;
}

const membersOf = (node: CT_XmlNode, name: string): CT_XmlNode[] =>
  [node.members[name] ?? []].flat().filter((one) => one instanceof CT_XmlNode);

/** Elements at their places: those that name none follow the one before. */
function placed(nodes: readonly CT_XmlNode[], placeIn: (reference: string) => number): Map<number, CT_XmlNode> {
  let last = 0;
  return new Map(
    nodes.map((node) => {
      last = node.attributes['r'] ? placeIn(node.attributes['r']) : last + 1;
      return [last, node];
    }),
  );
}

/** Puts an element to its place among the others. */
function nodeAt(all: Map<number, CT_XmlNode>, place: number, reference: string): CT_XmlNode {
  const known = all.get(place);
  if (known) return known;
  const node = new CT_XmlNode();
  node.attributes['r'] = reference;
  all.set(place, node);
  return node;
}
const inOrder = (all: ReadonlyMap<number, CT_XmlNode>): CT_XmlNode[] =>
  [...all].sort(([a], [b]) => a - b).map(([, node]) => node);

const withText = (text: string): CT_XmlNode => {
  const node = new CT_XmlNode();
  node.text = text;
  return node;
};

/** Gives a cell a value in place of what it had. Its looks stay. */
function setCell({ attributes, members }: CT_XmlNode, prefix: string, value: string | number): void {
  const { [`${prefix}extLst`]: rest } = members;
  for (const name of Object.keys(members)) delete members[name];
  delete attributes['t'];
  if (typeof value === 'number') members[`${prefix}v`] = withText(String(value));
  else {
    attributes['t'] = 'inlineStr';
    const text = withText(value);
    text.attributes['xml:space'] = 'preserve';
    const string = new CT_XmlNode();
    string.members[`${prefix}t`] = text;
    members[`${prefix}is`] = string;
  }
  if (rest) members[`${prefix}extLst`] = rest;
}

/** The cell that held the formula of others, too. */
interface SharedFormula {
  readonly row: number;
  readonly column: number;
  readonly text: string;
}

/** Cells that went by the formula of another get their own. */
function partFormulas(
  rows: readonly CT_XmlNode[],
  cellName: string,
  formulaName: string,
  shared: ReadonlyMap<string, SharedFormula>,
): void {
  for (const [row, line] of placed(rows, Number))
    for (const [column, cell] of placed(membersOf(line, cellName), columnOf)) {
      const [formula] = membersOf(cell, formulaName);
      const known = shared.get(formula?.attributes['si'] ?? '');
      if (!formula || !known) continue;
      formula.text = shiftFormula(known.text, row - known.row, column - known.column);
      for (const name of ['t', 'si', 'ref']) delete formula.attributes[name];
    }
}

type Cell = readonly [place: Place, value: string | number];

/** The text of a sheet with new values; null where some can't be set. */
function changeSheet(xml: string, cells: readonly Cell[]): { xml: string; hadFormulas: boolean } | null {
  const [whole, prefix = ''] = textOfSheet.exec(xml) ?? [];
  if (whole === undefined) return null;
  const reader = new StaxParser(whole);
  reader.Read();
  const sheet = new CT_XmlNode();
  sheet.fromXml(reader);
  const [rowName, cellName, formulaName] = [`${prefix}row`, `${prefix}c`, `${prefix}f`];
  const rows = placed(membersOf(sheet, rowName), Number);
  let hadFormulas = false;
  const shared = new Map<string, SharedFormula>();
  const changed = new Map<CT_XmlNode, Map<number, CT_XmlNode>>();
  for (const [{ row, column }, value] of cells) {
    const line = nodeAt(rows, row, String(row));
    const known = changed.get(line) ?? placed(membersOf(line, cellName), columnOf);
    changed.set(line, known);
    const cell = nodeAt(known, column, columnName(column - 1) + row);
    const [formula] = membersOf(cell, formulaName);
    const { ref, si } = formula?.attributes ?? {};
    if (formula && ref && si) shared.set(si, { row, column, text: formula.text ?? '' });
    hadFormulas ||= formula !== undefined;
    setCell(cell, prefix, value);
  }
  for (const [line, known] of changed) {
    const { [`${prefix}extLst`]: rest } = line.members;
    delete line.members[`${prefix}extLst`];
    line.members[cellName] = inOrder(known);
    if (rest) line.members[`${prefix}extLst`] = rest;
    // Says how far the cells reach, to read them faster; it need not be there.
    delete line.attributes['spans'];
  }
  sheet.members[rowName] = inOrder(rows);
  if (shared.size) partFormulas([...rows.values()], cellName, formulaName, shared);
  const writer = new CMemory();
  sheet.toXml(writer, `${prefix}sheetData`);
  const text = new TextDecoder().decode(writer.GetDataUint8());
  return { xml: xml.replace(whole, () => text), hadFormulas };
}

/** The names of a table's columns are those of its header cells. False where one would stand there twice. */
function nameColumns(table: OpenXmlPart, cells: readonly Cell[]): boolean {
  const xml = table.getDocumentContent();
  const [, first = '', row = ''] = /<(?:\w+:)?table\b[^>]*?\sref="([A-Z]+)(\d+)/.exec(xml) ?? [];
  if (!first || /<(?:\w+:)?table\b[^>]*?\sheaderRowCount="0"/.test(xml)) return true;
  const names = Array.from(xml.matchAll(/<(?:\w+:)?tableColumn\b[^>]*?\sname="([^"]*)"/g), ([, name = '']) => name);
  const from = columnNumber(first);
  let isChanged = false;
  for (const [{ row: at, column }, value] of cells) {
    if (at !== Number(row) || names[column - from] === undefined) continue;
    names[column - from] = encodeXml(String(value)).replaceAll('"', '&quot;');
    isChanged = true;
  }
  if (!isChanged) return true;
  if (names.includes('') || new Set(names.map((name) => decodeXml(name).toLowerCase())).size < names.length)
    return false;
  let next = 0;
  const named = xml.replace(
    /(<(?:\w+:)?tableColumn\b[^>]*?\sname=")[^"]*/g,
    (_all, start: string) => start + names[next++],
  );
  table.setData(new TextEncoder().encode(named));
  return true;
}

/** Forgets in which order the formulas are reckoned: the list must not name cells that have none any more. */
function forgetOrder(file: ZipArchive, book: OpenXmlPart): void {
  const order = book.getRels().rels.find(({ relationshipType }) => relationshipType.endsWith('/calcChain'));
  if (!order) return;
  const links = book.path.replace(/[^/]*$/, '_rels/$&.rels');
  for (const [name, entry] of [
    [links, /<(?:\w+:)?Relationship\b[^>]*\/calcChain"[^>]*>/],
    ['[Content_Types].xml', /<(?:\w+:)?Override\b[^>]*calcChain[^>]*>/],
  ] as const) {
    const bytes = file.getFile(name);
    if (bytes) file.addFile(name, new TextEncoder().encode(new TextDecoder().decode(bytes).replace(entry, '')));
  }
  file.removeFile(order.targetFullName.slice(1));
}

/** A name that stands for cells; the sheet or the file before it says only where it is known. */
const nameIn = (formula: string): string => formula.replace(/^.*!/, '').toLowerCase();

/** What the names of a workbook stand for. */
function namesOf(book: OpenXmlPart): Map<string, string> {
  const names = new Map<string, string>();
  for (const [, attributes = '', text = ''] of book
    .getDocumentContent()
    .matchAll(/<(?:\w+:)?definedName\s([^>]*)>([^<]*)</g)) {
    const [, name = ''] = /(?:^|\s)name="([^"]*)"/.exec(attributes) ?? [];
    names.set(decodeXml(name).toLowerCase(), decodeXml(text));
  }
  return names;
}

/** The places whose rows and columns are not hidden. */
function shownOf(places: readonly Place[], sheetOf: (name: string) => OpenXmlPart | null): Place[] {
  const hidden = new Map<string, (place: Place) => boolean>();
  const isHidden = (place: Place): boolean => {
    const known = hidden.get(place.sheet) ?? hiddenIn(sheetOf(place.sheet)?.getDocumentContent() ?? '');
    hidden.set(place.sheet, known);
    return known(place);
  };
  return places.filter((place) => !isHidden(place));
}

function hiddenIn(xml: string): (place: Place) => boolean {
  const tagsOf = (name: string): string[] =>
    Array.from(xml.matchAll(new RegExp(`<(?:\\w+:)?${name}\\s[^>]*\\shidden="(?:1|true)"[^>]*>`, 'g')), ([tag]) => tag);
  const numberIn = (tag: string, name: string): number => Number(new RegExp(`\\s${name}="(\\d+)"`).exec(tag)?.[1]);
  const rows = new Set(tagsOf('row').map((tag) => numberIn(tag, 'r')));
  const columns = tagsOf('col').map((tag) => [numberIn(tag, 'min'), numberIn(tag, 'max')] as const);
  return ({ row, column }) => rows.has(row) || columns.some(([from, to]) => column >= from && column <= to);
}

/** The workbook with new values in some cells; null where it can't take them. */
export function setWorkbookCells(workbook: Uint8Array, changes: readonly NewCells[]): Uint8Array | null {
  try {
    const file = ZipArchive.open(workbook);
    if (!file) return null;
    const content = new OpenXmlPackage(file);
    const root = content.getRootPart();
    const link = root.getRels().rels.find(({ relationshipType }) => relationshipType.endsWith('/officeDocument'));
    const book = link && content.getPart(link.targetFullName);
    if (!book) return null;
    const sheets = new Map<string, string>();
    for (const [tag] of book.getDocumentContent().matchAll(/<(?:\w+:)?sheet\s[^>]*>/g)) {
      const [, name = ''] = /\sname="([^"]*)"/.exec(tag) ?? [];
      const [, id = ''] = /\s\w+:id="([^"]*)"/.exec(tag) ?? [];
      sheets.set(decodeXml(name).toLowerCase(), id);
    }
    const sheetOf = (name: string): OpenXmlPart | null => book.getPartById(sheets.get(name.toLowerCase()) ?? '');
    const names = namesOf(book);
    const bySheet = new Map<string, Cell[]>();
    for (const { formula, values, count } of changes) {
      const all = placesOf(names.get(nameIn(formula)) ?? formula);
      // Charts may leave hidden cells out.
      const places = all && all.length !== count ? shownOf(all, sheetOf) : all;
      if (places?.length !== count) return null;
      for (const [index, value] of values) {
        const place = places[index];
        if (!place) return null;
        const name = place.sheet.toLowerCase();
        const cells = bySheet.get(name) ?? [];
        bySheet.set(name, cells);
        cells.push([place, value]);
      }
    }
    let hadFormulas = false;
    for (const [name, cells] of bySheet) {
      const sheet = sheetOf(name);
      const changed = sheet && changeSheet(sheet.getDocumentContent(), cells);
      if (!changed) return null;
      for (const { relationshipType, targetFullName } of sheet.getRels().rels) {
        const table = relationshipType.endsWith('/table') && content.getPart(targetFullName);
        if (table && !nameColumns(table, cells)) return null;
      }
      sheet.setData(new TextEncoder().encode(changed.xml));
      hadFormulas ||= changed.hadFormulas;
    }
    if (hadFormulas) forgetOrder(file, book);
    return file.save();
  } catch {
    // A damaged workbook stays as it is.
    return null;
  }
}
