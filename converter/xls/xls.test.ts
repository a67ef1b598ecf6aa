import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { DamagedFileError, EncryptedFileError } from '../package/SourcePackage.ts';
import { Cursor } from './Cursor.ts';
import { readEmbedded } from './embeddedPlace.ts';
import { xlsToPackage } from './index.ts';
import { unpackRk } from './SheetReader.ts';
import { double, letters, long, makeXls, record, short } from './testing/makeXls.ts';

const part = (file: Uint8Array, name: string): string =>
  new TextDecoder().decode(ZipArchive.open(xlsToPackage(file, () => {}))!.getFile(name)!);

test.each([
  [0x3ff0_0000, 1],
  [(12_345 << 2) | 2, 12_345],
  [(12_345 << 2) | 3, 123.45],
  [(-5 << 2) | 2, -5],
])('the packed number %i is %d', (packed, expected) => {
  expect(unpackRk(packed)).toBe(expected);
});

test('cells of each kind come with their values and formulas', () => {
  const reference = (row: number, column: number): number[] => [0x44, ...short(row, column | 0xc000)];
  const sum = [...reference(0, 0), ...reference(0, 1), 0x03];
  const cells = [
    ...record(0x203, ...short(0, 0, 0), ...double(1.5)),
    ...record(
      0xbd,
      ...short(0, 1),
      ...short(0),
      ...long((7 << 2) | 2),
      ...short(0),
      ...long((8 << 2) | 2),
      ...short(2),
    ),
    ...record(0xfd, ...short(1, 0, 0), ...long(0)),
    ...record(0x205, ...short(1, 1, 0), 7, 1),
    ...record(0x06, ...short(2, 0, 0), ...double(8.5), ...short(0), ...long(0), ...short(sum.length), ...sum),
    ...record(0xe5, ...short(1, 4, 5, 0, 1)),
  ];
  const sheet = part(makeXls(cells), 'xl/worksheets/sheet1.xml');
  expect(/<sheetData>(.*)<\/sheetData>/.exec(sheet)![1]).toBe(
    '<row r="1"><c r="A1"><v>1.5</v></c><c r="B1"><v>7</v></c><c r="C1"><v>8</v></c></row>' +
      '<row r="2"><c r="A2" t="s"><v>0</v></c><c r="B2" t="e"><v>#DIV/0!</v></c></row>' +
      '<row r="3"><c r="A3"><f>A1+B1</f><v>8.5</v></c></row>',
  );
  expect(sheet).toContain('<mergeCell ref="A5:B6"/>');
});

test('protected files are told apart from damaged ones, and what is cut off gives what is left', () => {
  expect(() => xlsToPackage(makeXls([], record(0x2f, 0, 0)), () => {})).toThrow(EncryptedFileError);
  expect(() => xlsToPackage(new Uint8Array(100), () => {})).toThrow(DamagedFileError);
  const whole = makeXls(record(0x203, ...short(0, 0, 0), ...double(1)));
  for (let length = 60; length < whole.length; length += 7)
    try {
      xlsToPackage(whole.subarray(0, length), () => {});
    } catch (error) {
      expect(error).toBeInstanceOf(DamagedFileError);
    }
});

test('texts that were overwritten by zeros are said to be lost, and the others stay', () => {
  const log: string[] = [];
  const file = makeXls(record(0xfd, ...short(0, 0, 0), ...long(0)), [], 200);
  const texts = ZipArchive.open(xlsToPackage(file, (line) => log.push(line)))!.getFile('xl/sharedStrings.xml')!;
  expect(new TextDecoder().decode(texts)).toContain('Tea');
  expect(log).toEqual(['a part of the workbook is damaged and left out']);
});

test('what belongs to cells comes along: notes, rules, filters and protection', () => {
  const area = short(0, 4, 1, 1);
  const text = (words: string): number[] => [...short(words.length), ...letters(words)];
  // Cells above 5 are bold on yellow.
  const font = new Uint8Array(118).fill(0);
  const fields = new DataView(font.buffer);
  for (const at of [64, 80]) fields.setUint32(at, 0xffff_ffff, true);
  for (const at of [88, 92, 96]) fields.setUint32(at, 0xffff_ffff, true);
  fields.setUint16(72, 700, true);
  const look = [...long(0x2403_ffff), ...short(0), ...font, ...long(13 << 23)];
  const number = [0x1e, ...short(5)];
  const entries = [0x17, 3, ...letters('a\0b')];
  const criterion = [6, 2, ...long(0), 3, 0, 0, 0];
  const cells = [
    ...record(0x12, ...short(1)),
    ...record(0x867, ...Array(12).fill(0), ...short(2), 1, ...long(-1), ...long(0x4004)),
    ...record(0x89c, ...Array(28).fill(0), ...short(2, 0, 0, 3, 0), ...text('One')),
    ...record(0x13, ...short(0xcbeb)),
    ...record(0x9d, ...short(1)),
    ...record(0x9e, ...short(1, 4), ...criterion, ...Array(10).fill(0), ...letters('Tea')),
    ...record(0x1b0, ...short(1, 0), ...area, ...short(1), ...area),
    ...record(0x1b1, 1, 5, ...short(number.length, 0), ...look, ...number),
    ...record(
      0x1be,
      ...[
        ...long(3 | (1 << 7) | (1 << 18) | (1 << 19)),
        ...text('Kind'),
        ...text('\0'),
        ...text('a or b'),
        ...text('\0'),
      ],
      ...[...short(entries.length, 0), ...entries, ...short(0, 0), ...short(1), ...area],
    ),
    ...record(0x5d, ...short(0x15, 0x12, 0x19, 7), ...Array(14).fill(0)),
    ...record(0x1b6, ...Array(10).fill(0), ...short(5, 16, 0, 0)),
    ...record(0x3c, ...letters('Why?!')),
    ...record(0x3c, ...Array(16).fill(0)),
    ...record(0x1c, ...short(2, 1, 0, 7), ...text('Ann'), 0),
  ];
  const filtered = [0x25, ...short(0, 4, 0xc000, 0xc001)];
  const name = [...short(0x21), 0, 1, ...short(filtered.length, 0, 1, 0, 0), 0, 13, ...filtered];
  const file = makeXls(cells, [...record(0x12, ...short(1)), ...record(0x18, ...name)]);
  const sheet = part(file, 'xl/worksheets/sheet1.xml');
  expect(part(file, 'xl/workbook.xml')).toContain('<workbookProtection lockStructure="1"/>');
  expect(sheet).toContain('<sheetProtection sheet="1" formatCells="0" selectLockedCells="1" password="CBEB"/>');
  expect(sheet).toContain('<headerFooter differentFirst="1"><firstHeader>One</firstHeader></headerFooter>');
  expect(sheet).toMatch(/<autoFilter ref="A1:B5"><filterColumn colId="1"><customFilters><customFilter val="Tea"\/>/);
  expect(sheet).toMatch(
    /sqref="B1:B5"><cfRule type="cellIs" dxfId="0" priority="1" operator="greaterThan"><formula>5</,
  );
  expect(sheet).toMatch(
    /<dataValidation type="list" .*promptTitle="Kind" prompt="a or b" .*<formula1>&quot;a,b&quot;</,
  );
  expect(part(file, 'xl/styles.xml')).toMatch(/<dxf><font><b\/><\/font><fill><patternFill><bgColor rgb="FFFFFF00"\/>/);
  expect(part(file, 'xl/comments1.xml')).toMatch(/<author>Ann<.*ref="B3".*Why\?!/s);
  expect(sheet).toMatch(/<legacyDrawing r:id="[^"]+"\/><\/worksheet>/);
});

/** A drawing of one shape in the cells from B2 to D4. */
function drawingOf(type: number): number[] {
  const piece = (type: number, data: readonly number[], instance = 0, version = 0): number[] => [
    ...short(version | (instance << 4), type),
    ...long(data.length),
    ...data,
  ];
  const group = (type: number, ...children: number[][]): number[] => piece(type, children.flat(), 0, 15);
  const shape = (type: number, flags: number, ...more: number[][]): number[] =>
    group(0xf004, piece(0xf00a, [...long(1024 + type), ...long(flags)], type, 2), ...more);
  const anchor = piece(0xf010, short(0, 1, 0, 1, 0, 3, 0, 4, 0));
  const box = shape(type, 0xa00, anchor, piece(0xf011, []), piece(0xf00d, []));
  const top = shape(0, 5, piece(0xf009, Array(16).fill(0), 0, 1));
  return record(0xec, ...group(0xf002, group(0xf003, top, box)));
}

test('a box over the cells comes with its text', () => {
  const cells = [
    ...drawingOf(202),
    ...record(0x5d, ...short(0x15, 0x12, 6, 1), ...Array(14).fill(0)),
    ...record(0x1b6, ...short(4), ...Array(8).fill(0), ...short(5, 16, 0, 0)),
    ...record(0x3c, ...letters('a\nb c')),
    ...record(0x3c, ...short(0, 0, 0, 0, 5, 0, 0, 0)),
  ];
  const art = part(makeXls(cells), 'xl/drawings/drawing1.xml');
  expect(art).toMatch(/<xdr:col>1<.*<xdr:row>1<.*<xdr:cNvSpPr txBox="1"\/>.*prst="rect"/s);
  expect(Array.from(art.matchAll(/<a:pPr algn="ctr"\/>.*?<a:t>([^<]*)/g), ([, text]) => text)).toEqual(['a', 'b c']);
});

test('an object tells its program and where its data lies', () => {
  const name = letters('Some.Object');
  const formula = [...short(5), ...long(0), 2, ...long(0), 3, name.length - 1, 0, ...name];
  const picture = [...short(formula.length), ...formula, ...long(0x2b_040a)];
  const body = [...short(0x15, 2, 8), ...short(8, 2, 3), ...short(9, picture.length), ...picture, ...long(0)];
  const read = (bytes: readonly number[]): unknown =>
    readEmbedded(new Cursor(Uint8Array.from(bytes), { isOld: false, decoder: new TextDecoder() }));
  expect(read(body)).toEqual({ program: 'Some.Object', folder: 'MBD002B040A' });
  expect(read(body.slice(0, 30))).toBeUndefined();
});

test('a chart comes with its series, their ranges and their last values, and its titles', () => {
  const text = (words: string): number[] => [...short(0), words.length, ...letters(words)];
  const within = (...records: number[][]): number[] => [...record(0x1033), ...records.flat(), ...record(0x1034)];
  const cells = (column: number): number[] => [0x25, ...short(0, 1, column, column)];
  const source = (part: number, tokens: readonly number[] = []): number[] =>
    record(0x1051, part, tokens.length ? 2 : 1, ...short(0, 0, tokens.length), ...tokens);
  const series = [
    ...record(0x1003, ...short(1, 1, 2, 2, 1, 0)),
    ...within(
      ...[
        source(0),
        record(0x100d, ...text('Tea')),
        source(1, cells(1)),
        source(2, cells(0)),
        record(0x1045, ...short(0)),
      ],
      ...[
        record(0x1006, ...short(0xffff, 0, 0, 0)),
        within(record(0x100a, 0xff, 0, 0, 0, ...long(0), ...short(1, 0, 0, 0))),
      ],
    ),
  ];
  const range = [...double(0), ...double(20), ...double(0), ...double(0), ...double(0), ...short(0x1d)];
  const axes = [
    ...record(0x1041, ...Array(18).fill(0)),
    ...within(
      ...[
        record(0x101d, ...short(1), ...Array(16).fill(0)),
        within(record(0x101f, ...range), record(0x1021, ...short(1))),
      ],
      ...[
        record(0x1014, ...Array(20).fill(0)),
        within(record(0x1017, ...short(0, 50, 3)), record(0x1015, ...Array(16).fill(0), 3, 1, 0, 0)),
      ],
    ),
  ];
  const title = [
    ...record(0x1025, ...Array(32).fill(0)),
    ...within(record(0x100d, ...text('Sales')), record(0x1027, ...short(1, 0, 0))),
  ];
  const chart = [
    ...record(0x809, ...short(0x600, 0x20, 0, 0), ...long(0), ...long(0)),
    ...[...record(0x1002, ...Array(16).fill(0)), ...within(series, axes, title)],
    ...[
      ...record(0x1065, ...short(1)),
      ...record(0x203, ...short(0, 0, 0), ...double(7)),
      ...record(0x203, ...short(1, 0, 0), ...double(9)),
    ],
    ...record(0x0a),
  ];
  const box = record(0x5d, ...short(0x15, 0x12, 5, 1), ...Array(14).fill(0));
  const file = makeXls([...drawingOf(201), ...box, ...chart, ...record(0x203, ...short(0, 1, 0), ...double(7))]);
  expect(part(file, 'xl/drawings/drawing1.xml')).toMatch(/<xdr:graphicFrame .*<c:chart /s);
  const art = part(file, 'xl/charts/chart1.xml');
  expect(art).toMatch(/<a:t>Sales<.*<c:barDir val="bar"\/><c:grouping val="stacked"\/>/s);
  expect(art).toMatch(/<c:v>Tea<.*val="FF0000".*<c:f>\$A\$1:\$A\$2<.*<c:f>\$B\$1:\$B\$2<.*<c:v>7<.*<c:v>9</s);
  expect(art).toMatch(/<c:max val="20"\/><\/c:scaling>.*<c:majorGridlines\/>.*<c:legendPos val="r"\/>/s);
  // The cells behind the chart are read on.
  expect(part(file, 'xl/worksheets/sheet1.xml')).toContain('<c r="B1"><v>7</v></c>');

  const start = record(0x809, ...short(0x600, 0x20, 0, 0), ...long(0), ...long(0));
  const page = makeXls(chart.slice(start.length, -4));
  const head = page.findIndex((byte, at) => byte === 0x85 && page[at + 1] === 0 && page[at + 3] === 0);
  page[head + 9] = 2;
  expect(part(page, 'xl/workbook.xml')).toContain('<sheet name="S" sheetId="1"');
  expect(part(page, 'xl/chartsheets/sheet1.xml')).toMatch(/<drawing r:id="[^"]+"\/><\/chartsheet>/);
  expect(part(page, 'xl/charts/chart1.xml')).toBe(art);
});
