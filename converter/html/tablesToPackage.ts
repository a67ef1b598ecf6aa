/*
 * Turns a web page into a workbook with one sheet. PageRows makes cells of the page's tree, rowsOf
 * groups them by row, and a first pass over their texts settles the culture and the kinds of the
 * columns. Only then does writeCell turn cells into XML, and on the way it fills the widths,
 * joined ranges, hyperlinks and looks. Those are therefore written out after the rows are done.
 */
import { columnName } from '#pravik/common/base/columnNames.ts';
import { guessSeparators } from '#pravik/common/textImport/guessSeparators.ts';
import { columnKinds, cultureOfText, importedLogical, importedValue } from '#pravik/common/textImport/importedValue.ts';
import { kwe_CTextOptions } from '#pravik/common/textImport/kwe_CTextOptions.ts';
import { encodeXml } from '#pravik/common/xml/entities.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { sheetName } from '../odf/sheet/formulas.ts';
import { TargetPackage } from '../package/TargetPackage.ts';
import { readColor, readLength, type Style } from '../pictures/svg/svgStyle.ts';
import { columnLimit, columnsFor, lengthOf, rowLimit, textLimit } from '../text/sheetLimits.ts';
import { cleanText, TextParts } from '../text/TextParts.ts';
import { NewStyles } from '../xlsx/newStyles.ts';
import { spreadsheetNamespace } from '../xml/namespaces.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { type PageCell, PageRows } from './PageRows.ts';
import { readHtml } from './readHtml.ts';
import { readPage } from './webArchive.ts';

/** Formats that pages call by a name. */
const namedFormats: Readonly<Record<string, string | undefined>> = {
  ...{ general: 'General', fixed: '0.00', standard: '#,##0.00', percent: '0.00%', scientific: '0.00E+00' },
  ...{
    'general date': 'General Date',
    'short date': 'Short Date',
    'medium date': 'd-mmm-yy',
    'short time': 'h:mm',
    'long time': 'h:mm:ss AM/PM',
  },
};

/** A format as pages write it: most signs have a "\" before them, and some are numbers. */
function formatOf(style: Style): string {
  // The outer quotes go first, then the backslashes: "0\.00" becomes 0.00. Four hex digits are
  // tried before a single sign, so \0022 gives one quotation mark.
  const plain = (style['mso-number-format'] ?? '')
    .replace(/^(["'])(.*)\1$/s, '$2')
    .replace(/\\([\da-f]{4})|\\(.)/gi, (_all, code?: string, sign = '') =>
      code ? String.fromCharCode(Number.parseInt(code, 16)) : sign,
    );
  // Names match in any case, and other formats pass as they are. A style without a format gives an
  // empty string, on which writeCell falls back to another.
  return namedFormats[plain.toLowerCase()] ?? plain;
}

/**
 * These must cover all style properties that add reads. If one were missing, two looks differing
 * only in it would share a key, and the second would get the place of the first.
 */
const shownProperties = 'color back font-weight font-style font-size font-family text-decoration text-align'.split(' ');

class CellLooks extends NewStyles {
  constructor() {
    super();
    // The plain look takes place 0, which spreadsheets use for cells that name no style. The call
    // must follow super(), since the field known exists only from then on.
    this.placeOf({}, 'General', false, false);
  }

  private readonly known = new Map<string, number>();
  /** Long tables have few looks. */
  placeOf(...look: [style: Style, format: string, hasLines: boolean, hasBreaks: boolean]): number {
    const [style, ...others] = look;
    const key = [...shownProperties.map((name) => style[name]), ...others].join('|');
    // Place 0 is a valid answer: with || instead of ?? the plain look would be built again each
    // time.
    const place = this.known.get(key) ?? this.add(...look);
    this.known.set(key, place);
    return place;
  }

  private add(style: Style, format: string, hasLines: boolean, hasBreaks: boolean): number {
    const rgbOf = (text?: string): string | undefined => {
      const color = text === undefined ? undefined : readColor(text);
      // Opaque alpha, then six digits: blue is 255, or ff, and padding makes it FF0000FF.
      return color && `FF${color.color.toString(16).padStart(6, '0').toUpperCase()}`;
    };
    const [color, back] = [rgbOf(style['color']), rgbOf(style['back'])];
    const weight = style['font-weight'] ?? '';
    // Below, pixels become points, rounded to tenths: 16 gives 120 / 10 = 12. A missing or zero
    // size gives 11.
    const pixels = readLength(style['font-size']);
    const [family = ''] = (style['font-family'] ?? '').split(',');
    const font = xml(
      'font',
      {},
      weight.startsWith('bold') || Number(weight) >= 600 ? xml('b') : undefined,
      /italic|oblique/.test(style['font-style'] ?? '') ? xml('i') : undefined,
      style['text-decoration']?.includes('line-through') ? xml('strike') : undefined,
      color ? xml('color', { rgb: color }) : undefined,
      xml('sz', { val: pixels ? Math.round(pixels * 7.5) / 10 : 11 }),
      style['text-decoration']?.includes('underline') ? xml('u') : undefined,
      xml('name', { val: family.trim().replace(/^["']|["']$/g, '') || 'Calibri' }),
    );
    const fill = back && xml('patternFill', { patternType: 'solid' }, xml('fgColor', { rgb: back }));
    // The file format wants the sides in this order.
    const sides = hasLines ? ['left', 'right', 'top', 'bottom'].map((side) => xml(side, { style: 'thin' })) : [];
    const horizontal = /^(left|center|right|justify)$/.exec(style['text-align'] ?? '')?.[1];
    const look: XmlElement = xml(
      'xf',
      {
        numFmtId: this.formatOf(format),
        fontId: this.fonts.add(font),
        fillId: fill ? this.fills.add(xml('fill', {}, fill)) : 0,
        borderId: this.borders.add(xml('border', {}, sides)),
        xfId: 0,
        ...{ applyNumberFormat: 1, applyFont: 1, applyFill: 1, applyBorder: 1, applyAlignment: 1 },
      },
      horizontal || hasBreaks ? xml('alignment', { horizontal, wrapText: hasBreaks ? 1 : undefined }) : undefined,
    );
    return this.looks.add(look);
  }
}

const nameOf = (row: number, column: number): string => `${columnName(column)}${row + 1}`;

/**
 * The result can have holes where a row has no cells. The map and forEach calls further down pass
 * over them, so no empty row is written.
 */
function rowsOf(all: readonly PageCell[], log: (line: string) => void): PageCell[][] {
  const rows: PageCell[][] = [];
  for (const cell of all) {
    if (cell.row >= rowLimit) log('Only the first 1,048,576 rows are shown: a sheet has no more.');
    else if (cell.column >= columnLimit) log('Only the first 16,384 columns are shown: a sheet has no more.');
    else (rows[cell.row] ??= []).push(cell);
  }
  return rows;
}

/** The tables of a web page as the one sheet of a workbook. */
export function tablesToPackage(bytes: Uint8Array, log: (line: string) => void): Uint8Array {
  const target = new TargetPackage('/xl', () => undefined, log);
  const main = Types.workbook.filename;
  target.linksOf('/').relate(Types.workbook.relationType, main);
  const links = target.linksOf(main);
  // The name is reserved before the part has content, because writeCell already needs the sheet's
  // links for its hyperlinks.
  const name = target.reserve(Types.worksheet.filename);
  const sheetLinks = target.linksOf(name);

  const { text: page } = readPage(bytes);
  const rows = rowsOf(new PageRows(readHtml(page)).cells, log);
  const texts = rows.map((cells) => {
    const fields: string[] = [];
    for (const { column, text } of cells) fields[column] = text;
    // Fills gaps between columns with empty strings: cells in columns 0 and 2 give three fields,
    // the middle one empty.
    return Array.from(fields, (field = '') => field);
  });
  // Each text is handed over as a row with a single field. If no separators can be guessed, the
  // options get none.
  const culture = cultureOfText(new kwe_CTextOptions(guessSeparators(texts.flat().map((text) => [text])) ?? {}));
  const kinds = columnKinds(texts.filter(Boolean), culture);
  const looks = new CellLooks();
  const lengths: number[] = [];
  const joined: string[] = [];
  const hyperlinks: string[] = [];
  const sheet = new TextParts();

  const writeCell = ({ row, column, style, text, number, hasLines, ...cell }: PageCell): string => {
    const place = nameOf(row, column);
    if (cell.rows > 1 || cell.columns > 1) {
      // Rows and columns count from 0 here, and spans are cut at the edge of the sheet. A cell at
      // 0, 0 over two columns ends at column 0 + 2 - 1 = 1, which gives A1:B1.
      const end = nameOf(Math.min(row + cell.rows, rowLimit) - 1, Math.min(column + cell.columns, columnLimit) - 1);
      joined.push(`<mergeCell ref="${place}:${end}"/>`);
    } else lengths[column] = Math.max(lengths[column] ?? 0, lengthOf(text));
    // Other addresses, such as relative ones, get no hyperlink; the cell keeps its text.
    if (cell.link && /^(https?|mailto):/i.test(cell.link))
      hyperlinks.push(`<hyperlink ref="${place}" r:id="${sheetLinks.link(cell.link)}"/>`);
    // The format "@" means text: neither the words nor a number given by the page may then become
    // a value.
    const said = formatOf(style);
    const found = said === '@' ? null : importedValue(text, culture, kinds.get(column));
    // A number that the page gives goes before the one read from the words, and 0 counts as a
    // value.
    const value = said === '@' ? null : (number ?? found?.value ?? null);
    const logical = value === null && said !== '@' ? importedLogical(text) : null;
    const format = said || (value !== null && found?.format) || 'General';
    const s = looks.placeOf(style, format, hasLines, text.includes('\n'));
    const start = `<c r="${place}" s="${s}"`;
    if (value !== null) return `${start}><v>${value}</v></c>`;
    if (logical !== null) return `${start} t="b"><v>${Number(logical)}</v></c>`;
    // An empty cell is still written, so that its look shows.
    if (!text) return `${start}/>`;
    if (text.length > textLimit) log('Texts of more than 32,767 letters are cut off.');
    // Cutting comes before encoding, so the limit counts letters as they are shown and no entity
    // is cut in two.
    const shown = encodeXml(cleanText(text.slice(0, textLimit)));
    return `${start} t="inlineStr"><is><t xml:space="preserve">${shown}</t></is></c>`;
  };
  // The rows get a buffer of their own: column widths must stand before them in the sheet but are
  // known only when all cells are written.
  const content = new TextParts();
  rows.forEach((cells, row) => {
    // Cells of a row must stand in ascending order of columns.
    const inOrder = cells.toSorted((one, other) => one.column - other.column);
    content.write(`<row r="${row + 1}">${inOrder.map(writeCell).join('')}</row>`);
  });

  sheet.write(
    `<?xml version="1.0" encoding="UTF-8" standalone="yes"?><worksheet xmlns="${spreadsheetNamespace}" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships">`,
  );
  sheet.write(columnsFor(lengths));
  sheet.write('<sheetData>');
  sheet.append(content);
  sheet.write('</sheetData>');
  // The format wants joined cells before hyperlinks, and both after the rows.
  if (joined.length) sheet.write(`<mergeCells count="${joined.length}">${joined.join('')}</mergeCells>`);
  if (hyperlinks.length) sheet.write(`<hyperlinks>${hyperlinks.join('')}</hyperlinks>`);
  sheet.write('</worksheet>');
  target.add(name, sheet.toBytes(), Types.worksheet.contentType);
  const id = links.relate(Types.worksheet.relationType, name);
  links.add(Types.workbookStyles, () => looks.toXml());
  // Sought in the raw text of the page, not in its tree. A missing or blank name gives Sheet1.
  const title = /<x:Name>([^<]+)<\/x:Name>/i.exec(page)?.[1]?.trim() || 'Sheet1';
  const root = xml('workbook', {}, xml('sheets', {}, xml('sheet', { name: sheetName(title), sheetId: 1, 'r:id': id })));
  target.addXml(main, Types.workbook.contentType, root);
  return target.save();
}
