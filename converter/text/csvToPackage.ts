import { columnName } from '#pravik/common/base/columnNames.ts';
import type { CultureInfo } from '#pravik/common/numbers/cultureTable.ts';
import {
  type ColumnKind,
  columnKinds,
  cultureOfText,
  importedLogical,
  importedText,
  importedValue,
} from '#pravik/common/textImport/importedValue.ts';
import type { kwe_CTextOptions } from '#pravik/common/textImport/kwe_CTextOptions.ts';
import { readRows } from '#pravik/common/textImport/readRows.ts';
import { encodeXml } from '#pravik/common/xml/entities.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { TargetPackage } from '../package/TargetPackage.ts';
import { spreadsheetNamespace } from '../xml/namespaces.ts';
import { xml } from '../xml/XmlElement.ts';
import { columnLimit, columnsFor, rowLimit, textLimit } from './sheetLimits.ts';
import { cleanText, TextParts } from './TextParts.ts';

/** A line of text in points, and the highest row. */
const lineHeight = 15;
const heightLimit = 409;
/** The first rows tell how wide the columns must be, in letters. */
const measuredRows = 500;

/** Texts of several lines are shown with all of them. */
const lines = 'lines';

/** The look of cells: one for each format of a number, and one for texts of several lines. */
class Formats {
  private readonly places = new Map([
    ['General', 0],
    [lines, 1],
  ]);

  placeOf(format: string): number {
    const place = this.places.get(format) ?? this.places.size;
    this.places.set(format, place);
    return place;
  }

  toXml() {
    const own = 164;
    const formats = [...this.places.keys()].slice(2);
    const look = { fontId: 0, fillId: 0, borderId: 0 };
    return xml(
      'styleSheet',
      {},
      formats.length === 0
        ? undefined
        : xml(
            'numFmts',
            { count: formats.length },
            formats.map((formatCode, index) => xml('numFmt', { numFmtId: own + index, formatCode })),
          ),
      xml('fonts', { count: 1 }, xml('font', {}, xml('sz', { val: 11 }), xml('name', { val: 'Calibri' }))),
      xml(
        'fills',
        { count: 2 },
        ['none', 'gray125'].map((patternType) => xml('fill', {}, xml('patternFill', { patternType }))),
      ),
      xml('borders', { count: 1 }, xml('border', {})),
      xml('cellStyleXfs', { count: 1 }, xml('xf', { numFmtId: 0, ...look })),
      xml(
        'cellXfs',
        { count: this.places.size },
        xml('xf', { numFmtId: 0, ...look, xfId: 0 }),
        xml('xf', { numFmtId: 0, ...look, xfId: 0, applyAlignment: 1 }, xml('alignment', { wrapText: 1 })),
        formats.map((_, index) => xml('xf', { numFmtId: own + index, ...look, xfId: 0, applyNumberFormat: 1 })),
      ),
      xml('cellStyles', { count: 1 }, xml('cellStyle', { name: 'Normal', xfId: 0, builtinId: 0 })),
    );
  }
}

/** The texts of the cells: in a long file most come again and again. */
class Strings {
  private readonly places = new Map<string, number>();
  private readonly part = new TextParts();

  constructor() {
    this.part.write(`<?xml version="1.0" encoding="UTF-8" standalone="yes"?><sst xmlns="${spreadsheetNamespace}">`);
  }

  placeOf(given: string): number {
    const seen = this.places.get(given);
    if (seen !== undefined) return seen;
    const text = cleanText(given);
    const known = text === given ? undefined : this.places.get(text);
    if (known !== undefined) return known;
    const place = this.places.size;
    this.places.set(text, place);
    const isPlain = text === text.trim();
    this.part.write(`<si><t${isPlain ? '' : ' xml:space="preserve"'}>${encodeXml(text)}</t></si>`);
    return place;
  }

  toBytes(): Uint8Array {
    this.part.write('</sst>');
    return this.part.toBytes();
  }
}

/** Reads the fields of a file. In most columns, values come again: so many of each are read once. */
class FieldReader {
  private readonly known: Map<string, ReturnType<typeof importedValue>>[] = [];

  constructor(
    private readonly culture: CultureInfo,
    private readonly kinds: ReadonlyMap<number, ColumnKind>,
  ) {}

  read(column: number, field: string): ReturnType<typeof importedValue> {
    this.known[column] ??= new Map();
    const known = this.known[column];
    let value = known.get(field);
    if (value === undefined) {
      value = importedValue(field, this.culture, this.kinds.get(column));
      if (known.size < mostRemembered) known.set(field, value);
    }
    return value;
  }
}
const mostRemembered = 2000;

/** A text of rows and columns as a workbook. */
export function csvToPackage(text: string, options: kwe_CTextOptions, log: (line: string) => void): Uint8Array {
  const target = new TargetPackage('/xl', () => undefined, log);
  const main = Types.workbook.filename;
  target.linksOf('/').relate(Types.workbook.relationType, main);
  const links = target.linksOf(main);
  const formats = new Formats();
  const strings = new Strings();
  const lengths: number[] = [];
  const reader = new FieldReader(cultureOfText(options), columnKinds(readRows(text, options)));
  const rows = new TextParts();
  let count = 0;
  for (const fields of readRows(text, options)) {
    if (count === rowLimit) {
      log('Only the first 1,048,576 rows are shown: a sheet has no more.');
      break;
    }
    if (fields.length > columnLimit) log('Only the first 16,384 columns are shown: a sheet has no more.');
    let cells = '';
    let isGap = false;
    let lineCount = 1;
    for (const [column, field] of fields.slice(0, columnLimit).entries()) {
      if (field === '') {
        isGap = true;
        continue;
      }
      const place = isGap ? ` r="${columnName(column)}${count + 1}"` : '';
      isGap = false;
      if (count < measuredRows) lengths[column] = Math.max(lengths[column] ?? 0, field.length);
      const number = reader.read(column, field);
      const ownLines = field.includes('\n') ? field.split('\n').length : 1;
      lineCount = Math.max(lineCount, ownLines);
      const look = formats.placeOf(number?.format ?? (ownLines > 1 ? lines : 'General'));
      const start = `<c${place}${look ? ` s="${look}"` : ''}`;
      if (number) {
        cells += `${start}><v>${number.value}</v></c>`;
        continue;
      }
      const logical = importedLogical(field);
      if (logical !== null) {
        cells += `${start} t="b"><v>${Number(logical)}</v></c>`;
        continue;
      }
      if (field.length > textLimit) log('Texts of more than 32,767 letters are cut off.');
      cells += `${start} t="s"><v>${strings.placeOf(importedText(field).slice(0, textLimit))}</v></c>`;
    }
    count++;
    const height = lineCount > 1 ? ` ht="${Math.min(lineCount * lineHeight, heightLimit)}"` : '';
    rows.write(cells ? `<row r="${count}"${height}>${cells}</row>` : '');
  }

  const sheet = new TextParts();
  sheet.write(`<?xml version="1.0" encoding="UTF-8" standalone="yes"?><worksheet xmlns="${spreadsheetNamespace}">`);
  sheet.write(columnsFor(lengths));
  sheet.write('<sheetData>');
  sheet.append(rows);
  sheet.write('</sheetData></worksheet>');
  const name = target.reserve(Types.worksheet.filename);
  target.add(name, sheet.toBytes(), Types.worksheet.contentType);
  const id = links.relate(Types.worksheet.relationType, name);
  links.add(Types.workbookStyles, () => formats.toXml());
  links.add(Types.sharedStringTable, () => strings.toBytes());
  const root = xml('workbook', {}, xml('sheets', {}, xml('sheet', { name: 'Sheet1', sheetId: 1, 'r:id': id })));
  target.addXml(main, Types.workbook.contentType, root);
  return target.save();
}
