/*
 * Turns delimited text into the binary of a workbook without writing its cells as XML first. The
 * rows are read twice: once to settle the kinds of the columns, then to write each cell as a
 * record while looks, texts and column widths are gathered on the side. At the end a workbook with
 * one empty sheet is built from the looks and widths and converted together with the records and
 * texts. Records refer to looks and texts by their place, so a place must never change once it is
 * given out.
 */
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { signOfLife } from '#pravik/common/base/signOfLife.ts';
import type { CultureInfo } from '#pravik/common/numbers/cultureTable.ts';
import type { ParsedText } from '#pravik/common/numbers/FormatParser.ts';
import { getFormatByStandardId } from '#pravik/common/numbers/standardFormats.ts';
import {
  type ColumnKind,
  columnKinds,
  cultureOfText,
  importedLogical,
  importedText,
  importedValue,
  plainValue,
} from '#pravik/common/textImport/importedValue.ts';
import type { kwe_CTextOptions } from '#pravik/common/textImport/kwe_CTextOptions.ts';
import { readRows } from '#pravik/common/textImport/readRows.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { TargetPackage } from '../package/TargetPackage.ts';
import { CellRecords } from '../xlsx/cells/CellRecords.ts';
import { xlsxToBinary } from '../xlsx/index.ts';
import { spreadsheetNamespace } from '../xml/namespaces.ts';
import { xml } from '../xml/XmlElement.ts';
import { columnLimit, columnsFor, lengthOf, rowLimit, textLimit } from './sheetLimits.ts';
import { cleanText } from './TextParts.ts';

/** A line of text in twentieths of a point, and the highest row. */
const lineHeight = 15 * 20;
/**
 * 27 lines take 8100 of these units; 28 would take 8400 and are held to 8180.
 */
const heightLimit = 409 * 20;
/** The first rows tell how wide the columns must be, in letters. */
const measuredRows = 500;

/** Texts of several lines are shown with all of them. */
const lines = 'lines';

/** The numbers of formats that show a day, and one with its time, as people write them where it is read. */
const dates = [14, 22];

/** The look of cells: one for each format of a number, and one for texts of several lines. */
class Formats {
  /**
   * A place is the index of a look among the cellXfs. The looks of these two entries are written
   * out by hand there, and the others follow in the order of the map, so both must stay in step.
   */
  private readonly places = new Map([
    ['General', 0],
    [lines, 1],
  ]);

  constructor(private readonly culture: CultureInfo) {}

  placeOf(format: string): number {
    // A new format gets the number of those already known, so the first one after the fixed two
    // gets 2. Setting a known one again changes neither its place nor the order.
    const place = this.places.get(format) ?? this.places.size;
    this.places.set(format, place);
    return place;
  }

  /**
   * Must run after the last cell is written, or a format that is met later would have no look.
   */
  toXml() {
    const own = 164;
    const formats = [...this.places.keys()].slice(2).map((formatCode, index) => {
      // A format that is the culture's own short date keeps its built-in number; the rest count
      // from 164 by their index. If the first of two formats is such a date, the second gets 165.
      const date = dates.find((id) => getFormatByStandardId(id, this.culture) === formatCode);
      return { formatCode, numFmtId: date ?? own + index };
    });
    const others = formats.filter(({ numFmtId }) => numFmtId >= own);
    const look = { fontId: 0, fillId: 0, borderId: 0 };
    return xml(
      'styleSheet',
      {},
      others.length === 0
        ? undefined
        : xml(
            'numFmts',
            { count: others.length },
            others.map((format) => xml('numFmt', format)),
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
        formats.map(({ numFmtId }) => xml('xf', { numFmtId, ...look, xfId: 0, applyNumberFormat: 1 })),
      ),
      xml('cellStyles', { count: 1 }, xml('cellStyle', { name: 'Normal', xfId: 0, builtinId: 0 })),
    );
  }
}

/** The texts of the cells: in a long file most come again and again. */
class Strings {
  private readonly places = new Map<string, number>();
  readonly texts: string[] = [];

  placeOf(given: string): number {
    // Looking up the text as it came spares repeated ones the cleaning. Only cleaned texts are
    // stored, so one with Windows line ends is cleaned each time, yet shares its place with its
    // twin that has plain ones.
    const seen = this.places.get(given);
    if (seen !== undefined) return seen;
    const text = cleanText(given).replaceAll('\r\n', '\n');
    const known = text === given ? undefined : this.places.get(text);
    if (known !== undefined) return known;
    this.places.set(text, this.texts.length);
    // The push returns the new length, which is one more than the place of the text.
    return this.texts.push(text) - 1;
  }
}

type FoundNumber = Pick<ParsedText, 'value' | 'format'>;

/** Reads the fields of a file. In most columns, values come again: so many of each are read once. */
class FieldReader {
  /**
   * One map for each column, since the kind of the column has a say in how a field is read.
   */
  private readonly known: Map<string, FoundNumber | null>[] = [];

  constructor(
    private readonly culture: CultureInfo,
    private readonly kinds: ReadonlyMap<number, ColumnKind>,
  ) {}

  read(column: number, field: string): FoundNumber | null {
    const kind = this.kinds.get(column);
    // The quick reading comes first, and its results aren't remembered; only fields that it can't
    // settle go on to the map.
    const plain = plainValue(field, this.culture, kind);
    if (plain !== null) return { value: plain, format: kind?.format ?? 'General' };
    this.known[column] ??= new Map();
    const known = this.known[column];
    let value = known.get(field);
    // Here undefined means not met yet, while null is a remembered answer: the field is no number.
    if (value === undefined) {
      value = importedValue(field, this.culture, kind);
      // A full map takes no more, so a column of ever new values costs time but not memory without
      // end.
      if (known.size < mostRemembered) known.set(field, value);
    }
    return value;
  }
}
const mostRemembered = 2000;

/** A text of rows and columns as the binary of a workbook. */
export function csvToBinary(text: string, options: kwe_CTextOptions, log: (line: string) => void): Uint8Array {
  const strings = new Strings();
  const lengths: number[] = [];
  const culture = cultureOfText(options);
  const formats = new Formats(culture);
  const reader = new FieldReader(culture, columnKinds(readRows(text, options), culture));
  const memory = new CMemory(true);
  memory.Init(text.length * 2 + 1024);
  const records = new CellRecords(memory);
  records.writeMark(false);
  let count = 0;
  for (const fields of readRows(text, options)) {
    signOfLife();
    // Checked before a row is written, so a file that just fills the sheet gives no message.
    if (count === rowLimit) {
      log('Only the first 1,048,576 rows are shown: a sheet has no more.');
      break;
    }
    if (fields.length > columnLimit) log('Only the first 16,384 columns are shown: a sheet has no more.');
    const width = Math.min(fields.length, columnLimit);
    const lineCount = fields.reduce((most, field) => Math.max(most, field.includes('\n') ? linesIn(field) : 1), 1);
    // A row of empty fields gets no record but is still counted, so that the rows below keep their
    // numbers.
    if (fields.some((field) => field !== ''))
      records.writeRow(count, lineCount > 1 ? Math.min(lineCount * lineHeight, heightLimit) : 0);
    for (let column = 0; column < width; column++) {
      const field = fields[column]!;
      if (field === '') continue;
      // A column that is empty in all the measured rows leaves a gap in the list.
      if (count < measuredRows) lengths[column] = Math.max(lengths[column] ?? 0, lengthOf(field));
      const number = reader.read(column, field);
      // A number brings its own format. A text gets the wrapping look only if it has a line break
      // itself, not because a neighbour in the row has one.
      const look = formats.placeOf(number?.format ?? (lineCount > 1 && field.includes('\n') ? lines : 'General'));
      // Numbers go before logical values, and what is neither becomes a text.
      const logical = number ? null : importedLogical(field);
      if (number) records.writeNumber(column, look, number.value);
      else if (logical !== null) records.writeLogical(column, look, logical);
      else {
        if (field.length > textLimit) log('Texts of more than 32,767 letters are cut off.');
        records.writeShared(column, look, strings.placeOf(importedText(field).slice(0, textLimit)));
      }
    }
    count++;
  }
  records.writeMark(true);
  const ready = { records: memory.GetData(), texts: strings.texts };
  // The workbook can be made only now that all looks and widths are known; the last argument
  // supplies the cells that its sheet lacks.
  return xlsxToBinary(emptyWorkbook(formats, lengths), { has: () => false, write: () => undefined }, log, ready);
}

const linesIn = (field: string): number => field.split('\n').length;

/** What the rows stand in. */
function emptyWorkbook(formats: Formats, lengths: readonly number[]): Uint8Array {
  const target = new TargetPackage(
    '/xl',
    () => undefined,
    () => undefined,
  );
  const main = Types.workbook.filename;
  target.linksOf('/').relate(Types.workbook.relationType, main);
  const links = target.linksOf(main);
  const name = target.reserve(Types.worksheet.filename);
  const sheet = `<worksheet xmlns="${spreadsheetNamespace}">${columnsFor(lengths)}<sheetData/></worksheet>`;
  target.add(name, new TextEncoder().encode(sheet), Types.worksheet.contentType);
  // The workbook names its sheet by the id of this link, so the link must exist before the root
  // element is built.
  const id = links.relate(Types.worksheet.relationType, name);
  links.add(Types.workbookStyles, () => formats.toXml());
  const root = xml('workbook', {}, xml('sheets', {}, xml('sheet', { name: 'Sheet1', sheetId: 1, 'r:id': id })));
  target.addXml(main, Types.workbook.contentType, root);
  return target.save();
}
