/*
 * Checks the way from the bytes of an xls workbook to the parts of the package made from it. Many
 * tests put records together with the helpers of makeXls, send them through part and compare
 * pieces of XML; others feed in a bare sheet, a compound file or a cut one. Two call a smaller
 * function directly. Rows and columns in the records count from 0, while the XML has names of
 * cells, so row 2 and column 1 become B3. Drawings are nested from piece, group and shape, which
 * several tests share.
 */
import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { writeCompoundFile } from '../compound/writeCompoundFile.ts';
import { DamagedFileError, EncryptedFileError } from '../package/SourcePackage.ts';
import { Cursor } from './Cursor.ts';
import { readEmbedded } from './embeddedPlace.ts';
import { xlsToPackage } from './index.ts';
import { unpackRk } from './SheetReader.ts';
import { double, letters, long, makeXls, record, short } from './testing/makeXls.ts';

/**
 * Converts the file and gives one part of the package as text. Log lines are dropped here, so
 * tests that look at them call xlsToPackage themselves. Just the test of macro sheets turns
 * keepsMacros off.
 */
const part = (file: Uint8Array, name: string, keepsMacros = true): string =>
  new TextDecoder().decode(ZipArchive.open(xlsToPackage(file, () => {}, keepsMacros))!.getFile(name)!);

// The lowest two bits tell how to read the rest: 2 marks a whole number, 1 a division by 100, and
// neither means the upper bits of a double. So (12,345 << 2) | 3 is 12,345 / 100 = 123.45, and
// 0x3ff00000, the upper half of the double 1, gives 1. The case of -5 needs a shift that keeps the
// sign.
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
  // Formulas stand in postfix order, both operands before the operator, so A1, B1 and 0x03 become
  // A1+B1.
  const sum = [...reference(0, 0), ...reference(0, 1), 0x03];
  // The record 0xbd holds a run of packed numbers: row 0, first column 1, a format and a number
  // for each cell, and last column 2, which gives B1 = 7 and C1 = 8. In 0x205 the 7 is the code of
  // an error, and the 1 behind it says that it is no truth value. Widths are 256ths of a letter,
  // so 2560 is 10.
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
    ...record(0x7d, ...short(3, 255, 2560, 0, 1)),
  ];
  const sheet = part(makeXls(cells), 'xl/worksheets/sheet1.xml');
  expect(/<sheetData>(.*)<\/sheetData>/.exec(sheet)![1]).toBe(
    '<row r="1"><c r="A1"><v>1.5</v></c><c r="B1"><v>7</v></c><c r="C1"><v>8</v></c></row>' +
      '<row r="2"><c r="A2" t="s"><v>0</v></c><c r="B2" t="e"><v>#DIV/0!</v></c></row>' +
      '<row r="3"><c r="A3"><f>A1+B1</f><v>8.5</v></c></row>',
  );
  expect(sheet).toContain('<mergeCell ref="A5:B6"/>');
  // Columns 3 to 255 become 4 to 16384: a run up to the last column of the old sheet is stretched
  // to the last one of the larger sheet, so what was hidden to the edge stays so.
  expect(sheet).toContain('<col min="4" max="16384" width="10" hidden="1"');
});

test('cells of an array have no value where the program has worked none out', () => {
  const member = [0x01, ...short(0, 0)];
  const cell = (column: number): number[] =>
    record(0x06, ...short(0, column, 0), ...double(0), ...short(0), ...long(0), ...short(member.length), ...member);
  // Rows take two bytes each and columns one, so this is A1:B1, and its formula is 0x1e with the
  // whole number 7. Both stored results are 0, and no record says that a program worked them out,
  // so neither cell gets a value.
  const array = record(0x221, ...short(0, 0), 0, 1, ...short(0), ...long(0), ...short(3), 0x1e, ...short(7));
  expect(part(makeXls([...cell(0), ...array, ...cell(1)]), 'xl/worksheets/sheet1.xml')).toContain(
    '<c r="A1"><f t="array" ref="A1:B1">7</f></c><c r="B1"/>',
  );
});

test('formulas under an older number stay formulas, and what is no number says so', () => {
  const cells = [
    ...record(0x406, ...short(0, 0, 0), ...double(7), ...short(0), ...long(0), ...short(3), 0x1e, ...short(7)),
    ...record(0x203, ...short(1, 0, 0), ...double(Number.NaN)),
  ];
  const sheet = part(makeXls(cells), 'xl/worksheets/sheet1.xml');
  expect(sheet).toContain('<c r="A1"><f>7</f><v>7</v></c>');
  expect(sheet).toContain('<c r="A2" t="e"><v>#NUM!</v></c>');
});

test('rows say how high they are where somebody chose or fitted that', () => {
  // Heights are twentieths of a point: 255 is 12.75 and 400 is 20. The option 0x40 says that
  // somebody set the height. Without it, 255 is left out altogether, while 400 is written, but
  // without customHeight.
  const row = (index: number, height: number, options: number): number[] =>
    record(0x208, ...short(index, 0, 1, height, 0, 0, options, 0));
  const sheet = part(makeXls([...row(0, 255, 0), ...row(1, 255, 0x40), ...row(2, 400, 0)]), 'xl/worksheets/sheet1.xml');
  expect(sheet).toContain('<row r="1"/><row r="2" ht="12.75" customHeight="1"/><row r="3" ht="20"/>');
});

// The stored result is 0 in each case, and the question is whether it was worked out. The record
// 0x1c1 in the globals speaks for it in the second and third case. The fourth has the same record
// as the third and differs by the maker in the header alone, and yet it loses its zero.
test.each([
  ['a program that works nothing out', [], '<f>1</f></c>'],
  ['one that does', record(0x1c1, ...short(0x1c1, 0), ...long(1)), '<f>1</f><v>0</v></c>'],
  ['one of 2000', record(0x1c1, ...short(0x1c1, 0), ...long(0x18d54)), '<f>1</f><v>0</v></c>'],
  ['one that only says so', record(0x1c1, ...short(0x1c1, 0), ...long(0x18d54)), '<f>1</f></c>', 0x07cc0dbb],
])('a formula that is zero, from %s', (_name, globals, expected, maker = 0) => {
  const cell = record(0x06, ...short(0, 0, 0), ...double(0), ...short(0), ...long(0), ...short(3), 0x1e, ...short(1));
  const file = makeXls(cell, globals);
  // Bytes 8 to 11 come behind the four bytes of the first record's header, its version and its
  // kind. makeXls leaves them zero, so a maker of 0 changes nothing.
  new DataView(file.buffer, file.byteOffset).setUint32(8, maker, true);
  expect(part(file, 'xl/worksheets/sheet1.xml')).toContain(expected);
});

test('a sheet of macros stays one; commands, which have numbers of their own, are shown by what they gave last', () => {
  // Token 0x22 calls a function by its count of arguments, here none, and its number. 54 is HALT;
  // 0x8004 has the highest bit set, which marks a command, so no formula is written for it, just
  // the stored 7.
  const calls = [54, 0x8004].map((number) => [0x22, 0, ...short(number)]);
  const cells = calls.flatMap((call, row) =>
    record(0x06, ...short(row, 0, 0), ...double(7), ...short(0), ...long(0), ...short(call.length), ...call),
  );
  // The change below counts from the start of record 0x85: four bytes of header, four for the
  // start and one for who sees it, so the kind is byte 9, and 1 makes a sheet of macros.
  const file = makeXls(cells);
  // The kind of the sheet stands behind where it begins and who sees it.
  file[file.findIndex((byte, at) => byte === 0x85 && file[at + 1] === 0) + 9] = 1;
  const sheet = part(file, 'xl/macrosheets/sheet1.xml');
  expect(sheet).toMatch(/<xm:macrosheet .*<c r="A1"><f>HALT\(\)<\/f><v>7<\/v><\/c>.*<c r="A2"><v>7<\/v><\/c>/);
  // Its cells stay in a file that may have no macros.
  expect(part(file, 'xl/worksheets/sheet1.xml', false)).toMatch(/<worksheet .*<c r="A2"><v>7<\/v><\/c>/);
});

test('formats have the colours of the theme, which stands behind them', () => {
  // 1 << 26 puts pattern 1, the solid one, into the top six bits, and the last number packs two
  // colours of seven bits each, 64 in front and 65 behind.
  const format = record(0xe0, ...short(0, 0, 1), ...Array(8).fill(0), ...long(1 << 26), ...short(64 | (65 << 7)));
  // The first accent, and a gradient from that to white.
  const accent = [...short(3, 0), ...long(4), ...Array(8).fill(0)];
  const stop = (place: number, kind: number, color: number): number[] => [
    ...[...short(kind), ...long(color), ...double(place), ...double(0)],
  ];
  // Before the stops come the kind 0 for a straight gradient, the angle 90, four edges of 0 and
  // the count of stops. Kind 3 with 4 takes colour 4 of the theme; kind 2 with -1 gives four bytes
  // of 255, which is white.
  const gradient = [...long(0), ...[90, 0, 0, 0, 0].flatMap(double), ...long(2), ...stop(0, 3, 4), ...stop(1, 2, -1)];
  const extension = (kind: number, data: readonly number[]): number[] =>
    record(0x87d, ...Array(14).fill(0), ...short(0, 0, 1, kind, data.length + 4), ...data);
  const theme = record(0x896, ...Array(12).fill(0), ...long(164_011));
  // The theme comes last, so a reader that settled a colour while it read the format would not
  // know the theme yet.
  const fill = (kind: number, data: readonly number[]): string =>
    part(makeXls([], [...format, ...extension(kind, data), ...theme]), 'xl/styles.xml');
  expect(fill(4, accent)).toContain('<fgColor rgb="FF4472C4"/>');
  expect(fill(6, gradient)).toContain(
    '<gradientFill degree="90"><stop position="0"><color rgb="FF4472C4"/></stop><stop position="1"><color rgb="FFFFFFFF"/>',
  );
});

// The family may stand in the low four bits or in the high ones: 0x20 is 2 << 4, so both cases
// mean 2.
test.each([[0x02], [0x20]])('fonts are of the same family where it is %i', (family) => {
  const font = record(0x31, ...short(200, 0, 0x7fff, 400, 0), 0, family, 0, 0, 5, ...letters('Arial'));
  expect(part(makeXls([], font), 'xl/styles.xml')).toContain('<name val="Arial"/><family val="2"/>');
});

test('protected files are told apart from damaged ones, and what is cut off gives what is left', () => {
  expect(() => xlsToPackage(makeXls([], record(0x2f, 0, 0)), () => {})).toThrow(EncryptedFileError);
  expect(() => xlsToPackage(new Uint8Array(100), () => {})).toThrow(DamagedFileError);
  const whole = makeXls(record(0x203, ...short(0, 0, 0), ...double(1)));
  // The globals take 55 of the 97 bytes, so each cut, at 60, 67 and so on up to 95, falls into the
  // sheet. A result is fine and so is a DamagedFileError; another error, such as one from reading
  // past the end, fails the test.
  for (let length = 60; length < whole.length; length += 7)
    try {
      xlsToPackage(whole.subarray(0, length), () => {});
    } catch (error) {
      expect(error).toBeInstanceOf(DamagedFileError);
    }
});

test('texts that were overwritten by zeros are said to be lost, and the others stay', () => {
  const log: string[] = [];
  // makeXls adds 200 empty texts of three zero bytes each behind Tea. The cell needs the first
  // text, which has to survive, and one log line stands for all the lost ones.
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
  // All ones mean that the rule leaves something as it is: the height at 64, the colour at 80, and
  // with the words at 88, 92 and 96 further traits. The word at 100 stays zero, so the weight of
  // 700 at 72 counts and makes the letters bold.
  const fields = new DataView(font.buffer);
  for (const at of [64, 80]) fields.setUint32(at, 0xffff_ffff, true);
  for (const at of [88, 92, 96]) fields.setUint32(at, 0xffff_ffff, true);
  fields.setUint16(72, 700, true);
  const look = [...long(0x2403_ffff), ...short(0), ...font, ...long(13 << 23)];
  const number = [0x1e, ...short(5)];
  // A list typed by hand keeps a zero character between its choices where the formula has a comma,
  // so this becomes "a,b".
  const entries = [0x17, 3, ...letters('a\0b')];
  const criterion = [6, 2, ...long(0), 3, 0, 0, 0];
  // Some records hang together by order or by number. The text in 0x1b6 and 0x3c belongs to the
  // object 0x5d before it, and the note 0x1c finds that object by the number 7 in both. 0x87e
  // announces three texts and one date, which follow as four records 0x87f. The rule 0x1b1 takes
  // its area from 0x1b0. The 3 in 0x80 is one more than the deepest outline level, 2.
  const cells = [
    ...record(0x225, ...short(2, 300)),
    ...record(0x80, ...short(0, 0, 3, 0)),
    ...record(0x12, ...short(1)),
    ...record(0x867, ...Array(12).fill(0), ...short(2), 1, ...long(-1), ...long(0x4004)),
    ...record(0x89c, ...Array(28).fill(0), ...short(2, 0, 0, 3, 0), ...text('One')),
    ...record(0x13, ...short(0xcbeb)),
    ...record(0x9d, ...short(1)),
    ...record(0x9e, ...short(1, 4), ...criterion, ...Array(10).fill(0), ...letters('Tea')),
    ...record(
      0x87e,
      ...Array(12).fill(0),
      ...short(0),
      ...long(0),
      ...[0, 0, 3, 1].flatMap(long),
      ...Array(24).fill(0),
    ),
    ...['Ale', 'Tea', 'Rum'].flatMap((one) => record(0x87f, ...Array(12).fill(0), ...criterion, ...letters(one))),
    ...record(0x87f, ...Array(12).fill(0), ...short(2024, 5), ...long(0), ...Array(12).fill(0), ...long(1)),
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
  // The record 0x12 stands in this file twice: among the globals it locks the structure of the
  // workbook, among the cells it protects the sheet.
  const file = makeXls(cells, [...record(0x12, ...short(1)), ...record(0x18, ...name)]);
  const sheet = part(file, 'xl/worksheets/sheet1.xml');
  expect(part(file, 'xl/workbook.xml')).toContain('<workbookProtection lockStructure="1"/>');
  expect(sheet).toContain('defaultRowHeight="15" zeroHeight="1" outlineLevelRow="2"');
  // The bits of 0x4004 say what is allowed, the attributes what is locked, so each value is turned
  // around. Bit 2 is set, hence formatCells is 0; bit 10 is not, hence selectLockedCells is 1. Bit
  // 14 allows the choice of unlocked cells, which is usual and not written.
  expect(sheet).toContain('<sheetProtection sheet="1" formatCells="0" selectLockedCells="1" password="CBEB"/>');
  expect(sheet).toContain('<headerFooter differentFirst="1"><firstHeader>One</firstHeader></headerFooter>');
  expect(sheet).toMatch(
    /<autoFilter ref="A1:B5"><filterColumn colId="0"><filters><filter val="Ale"\/><filter val="Tea"\/><filter val="Rum"\/><dateGroupItem year="2024" month="5" dateTimeGrouping="month"\/><\/filters><\/filterColumn><filterColumn colId="1"><customFilters><customFilter val="Tea"\/>/,
  );
  expect(sheet).toMatch(
    /sqref="B1:B5"><cfRule type="cellIs" dxfId="0" stopIfTrue="1" operator="greaterThan" priority="1"><formula>5</,
  );
  expect(sheet).toMatch(
    /<dataValidation type="list" .*promptTitle="Kind" prompt="a or b" .*<formula1>&quot;a,b&quot;</,
  );
  expect(part(file, 'xl/styles.xml')).toMatch(/<dxf><font><b\/><\/font><fill><patternFill><bgColor rgb="FFFFFF00"\/>/);
  expect(part(file, 'xl/comments1.xml')).toMatch(/<author>Ann<.*ref="B3".*Why\?!/s);
  expect(sheet).toMatch(/<legacyDrawing r:id="[^"]+"\/><\/worksheet>/);
});

/**
 * Writes one part of a drawing: the version in the low four bits, the instance in the twelve
 * above, then type, length and data. Version 3 with instance 1 starts with 3 | (1 << 4) = 19.
 */
const piece = (type: number, data: readonly number[], instance = 0, version = 0): number[] => [
  ...short(version | (instance << 4), type),
  ...long(data.length),
  ...data,
];
const group = (type: number, ...children: number[][]): number[] => piece(type, children.flat(), 0, 15);
/**
 * The type goes in as the instance, which tells the form, and into the id as well. So a group and
 * the shape in it have different ids, 1024 and 1225 for type 201.
 */
const shape = (type: number, flags: number, ...more: number[][]): number[] =>
  group(0xf004, piece(0xf00a, [...long(1024 + type), ...long(flags)], type, 2), ...more);

/** A drawing of one shape in the cells from B2 to C4, or of a group with one in its right upper quarter. */
function drawingOf(type: number, isGroup = false): number[] {
  // Each corner is a column with an offset and a row with an offset: from column 1, row 1 to
  // column 3, row 4. The end is the upper left corner of D5, so C4 is the last cell covered.
  const anchor = piece(0xf010, short(0, 1, 0, 1, 0, 3, 0, 4, 0));
  const space = (...edges: number[]): number[] => piece(0xf009, edges.flatMap(long), 0, 1);
  // These two are empty marks: the first says that an object record 0x5d belongs to the shape, the
  // second that a text 0x1b6 does. The contents follow behind the drawing, not inside it.
  const [data, text] = [piece(0xf011, []), piece(0xf00d, [])];
  // Option 0xbf gathers switches, values in the lower half and a mask in the upper one: bit 3 is
  // on, and bit 19 says that it counts. It asks for the automatic margins.
  const ownMargins = piece(0xf00b, [...short(0xbf), ...long(0x8_0008)], 1, 3);
  // Inside a group, places are in the group's own space, here 0 to 1000 both ways, so left 500,
  // top 0, right 1000 and bottom 500 is the right upper quarter.
  const place = piece(0xf00f, [500, 0, 1000, 500].flatMap(long));
  const box = isGroup
    ? group(0xf003, shape(0, 0x201, space(0, 0, 1000, 1000), anchor, data), shape(type, 0xa02, place, data, text))
    : shape(type, 0xa00, ownMargins, anchor, data, text);
  return record(0xec, ...group(0xf002, group(0xf003, shape(0, 5, space(0, 0, 0, 0)), box)));
}

test('a box over the cells comes with its text', () => {
  // The 4 in 0x1b6 centres the text. The first font run starts at letter 2, the b, so no run
  // covers the a before it, which has to be written all the same.
  const cells = [
    ...drawingOf(202),
    ...record(0x5d, ...short(0x15, 0x12, 6, 1), ...Array(14).fill(0)),
    ...record(0x1b6, ...short(4), ...Array(8).fill(0), ...short(5, 16, 0, 0)),
    ...record(0x3c, ...letters('a\nb c')),
    // Some programs tell only where another font begins.
    ...record(0x3c, ...short(2, 0, 0, 0, 5, 0, 0, 0)),
  ];
  const art = part(makeXls(cells), 'xl/drawings/drawing1.xml');
  expect(art).toMatch(/<xdr:col>1<.*<xdr:row>1<.*<xdr:cNvSpPr txBox="1"\/>.*prst="rect"/s);
  expect(art).toContain('<a:bodyPr lIns="27432" tIns="22860" rIns="27432" bIns="0"');
  expect(art).toMatch(/fLocksText="0".*<xdr:clientData fLocksWithSheet="0" fPrintsWithSheet="0"\/>/s);
  expect(Array.from(art.matchAll(/<a:pPr algn="ctr"\/>.*?<a:t>([^<]*)/g), ([, text]) => text)).toEqual(['a', 'b c']);
});

test('a long drawing goes on behind the objects and texts between its shapes', () => {
  const anchor = piece(0xf010, short(0, 1, 0, 1, 0, 3, 0, 4, 0));
  const box = shape(202, 0xa00, anchor, piece(0xf011, []), piece(0xf00d, []));
  const all = group(0xf002, group(0xf003, shape(0, 5), box, box, box));
  // The lengths at the front of the drawing cover all three boxes, though its first record stops
  // after one. Counted from the end, the cuts fall right behind the first and the second box.
  const cuts = [all.length - 2 * box.length, all.length - box.length];
  const object = (id: number): number[] => record(0x5d, ...short(0x15, 0x12, 6, id), ...Array(14).fill(0));
  const text = (words: string): number[] => [
    ...record(0x1b6, ...Array(10).fill(0), ...short(words.length, 16, 0, 0)),
    ...[...record(0x3c, ...letters(words)), ...record(0x3c, ...Array(16).fill(0))],
  ];
  // The record 0x3c has two meanings here. The two behind 0x1b6 hold the letters and the fonts of
  // a text; the next one goes on with the drawing. After the chart it does so, too, once the
  // chart's own end is read. Objects are matched to shapes in order, so a piece taken for
  // something else would lose a shape or move a text.
  const cells = [
    ...[
      ...record(0xec, ...all.slice(0, cuts[0])),
      ...object(1),
      ...text('One'),
      ...record(0x3c, ...all.slice(...cuts)),
    ],
    // The second one is a chart without series, which ends with a record of its own.
    ...[...object(2), ...record(0x809, ...short(0x600, 0x20, 0, 0)), ...record(0x0a)],
    ...[...record(0x3c, ...all.slice(cuts[1])), ...object(3), ...text('Three')],
  ];
  expect(part(makeXls(cells), 'xl/drawings/drawing1.xml').match(/<xdr:sp |<a:t>\w+/g)).toEqual([
    ...['<xdr:sp ', '<a:t>One', '<xdr:sp ', '<xdr:sp ', '<a:t>Three'],
  ]);
});

test('letters that are a shape of their own stay in a sheet', () => {
  const words = [...'Art\0'].flatMap((letter) => short(letter.charCodeAt(0)));
  // The bit 0x8000 in the number of the option says that its value is a length, here 8, and that
  // the data follow: four letters with the closing zero, two bytes each. The text of such a shape
  // lies in its options, so no record 0x1b6 comes behind the object.
  const options = piece(0xf00b, [...short(0x80c0), ...long(words.length), ...words], 1, 3);
  const anchor = piece(0xf010, short(0, 1, 0, 1, 0, 3, 0, 4, 0));
  const art = shape(136, 0xa00, options, anchor, piece(0xf011, []));
  const cells = [
    ...record(0xec, ...group(0xf002, group(0xf003, shape(0, 5), art))),
    ...record(0x5d, ...short(0x15, 0x12, 0x1e, 1), ...Array(14).fill(0)),
  ];
  expect(part(makeXls(cells), 'xl/drawings/drawing1.xml')).toMatch(/prst="textPlain".*<a:t>Art</);
});

test('an object tells its program and where its data lies', () => {
  const name = letters('Some.Object');
  const formula = [...short(5), ...long(0), 2, ...long(0), 3, name.length - 1, 0, ...name];
  const picture = [...short(formula.length), ...formula, ...long(0x2b_040a)];
  const body = [...short(0x15, 2, 8), ...short(8, 2, 3), ...short(9, picture.length), ...picture, ...long(0)];
  const read = (bytes: readonly number[]): unknown =>
    readEmbedded(new Cursor(Uint8Array.from(bytes), { isOld: false, decoder: new TextDecoder() }));
  expect(read(body)).toEqual({ program: 'Some.Object', folder: 'MBD002B040A' });
  // Thirty bytes end right before the length of the program's name: 16 for the heads and the first
  // parts, 2 for the size and 12 of the formula. A cut object gives undefined and does not throw.
  expect(read(body.slice(0, 30))).toBeUndefined();
});

/** A workbook whose only sheet is a chart. */
function chartPage(chart: readonly number[]): Uint8Array {
  const start = record(0x809, ...short(0x600, 0x20, 0, 0), ...long(0), ...long(0));
  // makeXls writes a begin and an end of its own, so the chart loses its first record, 20 bytes,
  // and its last, 4 bytes. A chart given here has to start and end with records of just these
  // sizes.
  const page = makeXls(chart.slice(start.length, -4));
  const head = page.findIndex((byte, at) => byte === 0x85 && page[at + 1] === 0 && page[at + 3] === 0);
  // Byte 9 of the record 0x85 is the kind of the sheet, and 2 is a chart. The begin from makeXls
  // does not say so, thus this byte alone makes the page one.
  page[head + 9] = 2;
  return page;
}

test('a chart of another document has its numbers in a small sheet', () => {
  const text = (words: string): number[] => [...short(0), words.length, ...letters(words)];
  const cell = (row: number, column: number, words: string): number[] =>
    record(4, ...short(row, column), 0, 0, 0, words.length, ...letters(words));
  // The records 3 and 4 are the cells of the small sheet: May and June in row 0, and in row 1 Tea
  // before 7 and 9. The series has a name but no source for its values, so the numbers and months
  // can come from these cells alone.
  const chart = [
    ...record(0x809, ...short(0x600, 0x20, 0, 0), ...long(0), ...long(0)),
    ...[cell(0, 1, 'May'), cell(0, 2, 'June'), cell(1, 0, 'Tea')].flat(),
    ...[...record(3, ...short(1, 1), 0, 0, 0, ...double(7)), ...record(3, ...short(1, 2), 0, 0, 0, ...double(9))],
    ...[...record(0x1003, ...short(1, 1, 2, 2, 1, 0)), ...record(0x1033)],
    ...[...record(0x1051, 0, 1, ...short(0, 0, 0)), ...record(0x100d, ...text('Tea')), ...record(0x1034)],
    ...[...record(0x1017, ...short(0, 50, 0)), ...record(0x0a)],
  ];
  expect(part(chartPage(chart), 'xl/charts/chart1.xml')).toMatch(
    /<c:v>Tea<.*<c:cat>.*<c:v>May<.*<c:v>June<.*<c:val>.*<c:v>7<.*<c:v>9</s,
  );
});

test('a chart keeps its depth, its scales, and what is said of its series beside their values', () => {
  // 0x1033 and 0x1034 work as brackets: what stands between them belongs to the record right
  // before. They have to be balanced, or later records land at the wrong level.
  const within = (...records: number[][]): number[] => [...record(0x1033), ...records.flat(), ...record(0x1034)];
  const text = (words: string): number[] => record(0x100d, ...short(0), words.length, ...letters(words));
  const source = (part: number): number[] => record(0x1051, part, 1, ...short(0, 0, 0));
  const series = (...more: number[][]): number[] => [
    ...record(0x1003, ...short(1, 1, 2, 2, 1, 0)),
    ...within(source(0), text('Line'), source(1), ...more),
  ];
  const title = (which: number, words: string): number[] => [
    ...record(0x1025, ...Array(30).fill(0), ...short(90)),
    ...within(text(words), record(0x1027, ...short(which, 0, 0))),
  ];
  const axis = (which: number, ...more: number[][]): number[] => [
    ...record(0x101d, ...short(which), ...Array(16).fill(0)),
    ...within(...more),
  ];
  // From 1 to 1000 in powers of ten.
  const powers = record(0x101f, ...[0, 3, 1, 1, 0].flatMap(double), ...short(0x38));
  const scales = (...more: number[][]): number[] => [...record(0x1041, ...Array(18).fill(0)), ...within(...more)];
  const plotted = (...more: number[][]): number[] => [...record(0x1014, ...Array(20).fill(0)), ...within(...more)];
  const page = (...more: number[][]): Uint8Array =>
    chartPage([
      ...record(0x809, ...short(0x600, 0x20, 0, 0), ...long(0), ...long(0)),
      ...record(0x14, ...short(4), ...letters('Page')),
      ...[...record(0x1002, ...Array(16).fill(0)), ...within(...more), ...record(0x0a)],
    ]);
  const chart = (...more: number[][]): string => part(page(...more), 'xl/charts/chart1.xml');
  // Kind 0 with order 1 is a polynomial of the first degree, a straight line. NaN says that no
  // crossing is set; then come the equation, which is shown, and 2 steps forward and 0 back.
  const trend = record(0x104b, 0, 1, ...double(Number.NaN), 1, 0, ...double(2), ...double(0));
  const errors = (side: number): number[] => record(0x105b, side, 2, 1, 0, ...double(5), ...short(0));
  // Trend lines and error bars are stored as series themselves, and this record ties them to the
  // first series, counted from 1.
  const parent = record(0x104a, ...short(1));
  const bars = chart(
    ...[series(), series(parent, trend), series(parent, errors(3)), series(parent, errors(4))],
    scales(axis(1, powers), title(2, 'Left'), plotted(record(0x1017, ...short(-40, 80, 0)))),
    scales(axis(1), title(2, 'Right'), plotted(record(0x1018, ...short(0)))),
  );
  expect(bars).toMatch(/<c:gapWidth val="80"\/><c:overlap val="40"\/>/);
  expect(bars).toMatch(/<c:trendline><c:name>Line<.*val="linear".*<c:forward val="2"\/>.*<c:dispEq val="1"\/>/);
  expect(bars).toMatch(/<c:errBarType val="both"\/><c:errValType val="fixedVal"\/>.*<c:val val="5"\/>/);
  // Such a scale holds exponents, 0 and 3, so its ends come out as 10^0 = 1 and 10^3 = 1000. The
  // title turned by 90 degrees gets -90 * 60,000 = -5,400,000.
  expect(bars).toMatch(/<c:logBase val="10"\/>.*<c:max val="1000"\/><c:min val="1"\/>.*rot="-5400000".*<a:t>Left</);
  // Neither group has a record for axis 0, so the axis of categories is written as deleted instead
  // of left out: an axis of values has to name one that it crosses.
  expect(bars).toMatch(/<c:catAx><c:axId val="1"\/>.*?<c:delete val="1"\/>.*<a:t>Right</);
  const pie = page(series(), scales(plotted(record(0x1019, ...short(0, 0, 0)))));
  expect(part(pie, 'xl/chartsheets/sheet1.xml')).toContain('<oddHeader>Page</oddHeader>');
  // A box in the right half of the chart, from a fourth of its height on.
  const place = piece(0xf010, [...short(0), ...[2000, 1000, 4000, 2000].flatMap(long)]);
  const box = shape(202, 0xa00, place, piece(0xf011, []), piece(0xf00d, []));
  const drawn = [
    ...record(0xec, ...group(0xf002, group(0xf003, shape(0, 5), box))),
    ...record(0x5d, ...short(0x15, 0x12, 6, 1), ...Array(14).fill(0)),
  ];
  // Shapes in a chart are placed in 4000ths of it: 2000 / 4000 = 0.5 for the left edge, 1000 /
  // 4000 = 0.25 for the top and 4000 / 4000 = 1 for the right edge.
  expect(part(page(series(), scales(plotted(record(0x1018, ...short(0)))), drawn), 'drawings/drawing1.xml')).toMatch(
    /<cdr:x>0.5<.*<cdr:y>0.25<.*<cdr:x>1<.*<cdr:sp /,
  );
  const deep = record(0x103a, ...short(20, 15, 30, 100, 100, 150, 5));
  expect(chart(series(), scales(axis(0), axis(1), axis(2), plotted(record(0x1018, ...short(0)), deep)))).toMatch(
    /<c:rotX val="15"\/><c:rotY val="20"\/>.*<c:perspective val="30"\/>.*<c:line3DChart>.*<c:gapDepth val="150"\/>.*<c:serAx>/,
  );
  // Its series may have gone.
  expect(chart(scales(axis(1), title(2, 'Left'), plotted(record(0x1018, ...short(0)))))).toMatch(
    /<c:lineChart>(?!.*<c:ser>).*<a:t>Left</,
  );
});

test('a chart comes with its series, their ranges and their last values, and its titles', () => {
  const text = (words: string): number[] => [...short(0), words.length, ...letters(words)];
  const within = (...records: number[][]): number[] => [...record(0x1033), ...records.flat(), ...record(0x1034)];
  const cells = (column: number): number[] => [0x25, ...short(0, 1, column, column)];
  // The second byte tells where this part comes from: 2 with a reference to cells, 1 where the
  // chart itself holds the text.
  const source = (part: number, tokens: readonly number[] = []): number[] =>
    record(0x1051, part, tokens.length ? 2 : 1, ...short(0, 0, tokens.length), ...tokens);
  // Part 0 is the name, part 1 the values in column B, part 2 the categories in column A. In
  // 0x1006 the 0xffff means the whole series and not one point, so the red and the shown values
  // hold for all of it.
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
        within(record(0x100a, 0xff, 0, 0, 0, ...long(0), ...short(1, 0, 0, 0)), record(0x100c, ...short(1))),
      ],
    ),
  ];
  // The bits of 0x1d say what is left to the program. Of the lowest five, bit 1 for the upper end
  // is the one not set, so 20 is a chosen maximum, while the 0 for the lower end is just a filler.
  const range = [...double(0), ...double(20), ...double(0), ...double(0), ...double(0), ...short(0x1d)];
  const axes = [
    ...record(0x1041, ...Array(18).fill(0)),
    ...within(
      ...[
        record(0x101d, ...short(0), ...Array(16).fill(0)),
        within(record(0x1020, ...short(1, 1, 1, 4))),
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
  // 0x1065 tells which part the cells behind it hold, 1 being the values. So the records 0x203 in
  // here are the last values of the series, 7 and 9, while the same record outside the chart is a
  // cell of the sheet.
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
  expect(art).toMatch(
    /<c:v>Tea<.*val="FF0000".*<c:cat><c:numRef><c:f>\$A\$1:\$A\$2<.*<c:f>\$B\$1:\$B\$2<.*<c:v>7<.*<c:v>9</s,
  );
  expect(art).toMatch(/<c:showVal val="1"\/>.*<c:catAx>.*<c:orientation val="maxMin"\/>.*<c:valAx>/s);
  expect(art).toMatch(/<c:max val="20"\/><\/c:scaling>.*<c:majorGridlines\/>.*<c:legendPos val="r"\/>/s);
  // The cells behind the chart are read on.
  expect(part(file, 'xl/worksheets/sheet1.xml')).toContain('<c r="B1"><v>7</v></c>');

  const page = chartPage(chart);
  expect(part(page, 'xl/workbook.xml')).toContain('<sheet name="S" sheetId="1"');
  expect(part(page, 'xl/chartsheets/sheet1.xml')).toMatch(/<drawing r:id="[^"]+"\/><\/chartsheet>/);
  expect(part(page, 'xl/charts/chart1.xml')).toBe(art);
});

test('conditions of later programs are scales, bars and icons', () => {
  const head = (kind: number): number[] => [...short(kind, 0), ...Array(8).fill(0)];
  // The kind is also the column of the area and the priority, so the three rules do not overlap,
  // and the icons, kind 6, come out with priority 6. 0x879 gives the area, and 0x87a behind it the
  // rule with its own data at the end.
  const rule = (kind: number, ...own: number[][]): number[] => [
    ...record(
      0x879,
      ...head(0x879),
      ...short(1, 2),
      ...short(0, 5, kind, kind),
      ...short(1),
      ...short(0, 5, kind, kind),
    ),
    ...record(
      0x87a,
      ...[...head(0x87a), kind, 0, ...short(0, 0), ...long(0), ...short(0, 0), 0, ...short(kind, kind - 1)],
      ...[16, ...Array(16).fill(0), ...own.flat()],
    ),
  ];
  const red = [...long(2), 255, 0, 0, 255, ...double(0)];
  const [least, most] = [
    [2, ...short(0)],
    [3, ...short(0)],
  ] as const;
  const third = (share: number): number[] => [4, ...short(0), ...double(share), 1, ...long(0)];
  const cells = [
    ...rule(
      3,
      [0, 0, 0, 2, 2, 3, ...least, ...double(0), ...most, ...double(1)],
      [...double(0), ...red, ...double(1), ...red],
    ),
    ...rule(4, [0, 0, 0, 0, 10, 90, ...red, ...least, ...most]),
    ...rule(6, [0, 0, 0, 3, 4, 4, ...third(0), ...third(33), ...third(67)]),
  ];
  const sheet = part(makeXls(cells), 'xl/worksheets/sheet1.xml');
  expect(sheet).toContain(
    '<colorScale><cfvo type="min"/><cfvo type="max"/><color rgb="FFFF0000"/><color rgb="FFFF0000"/>',
  );
  expect(sheet).toContain('<dataBar minLength="10" maxLength="90" showValue="0"><cfvo type="min"/><cfvo type="max"/>');
  expect(sheet).toMatch(
    /priority="6"><iconSet iconSet="3TrafficLights2" reverse="1"><cfvo type="percent" val="0"\/>.*val="67"/,
  );
});

test('formulas know the other workbook from which they read, and what it held', () => {
  const text = (words: string): number[] => [...short(words.length), ...letters(words)];
  // Token 0x5a takes the number of a reference, then a row and a column. That number leads through
  // 0x17 to book 0 and its sheet 0, Data; formulas count the books from 1, hence [1].
  const read = record(
    0x06,
    ...short(0, 0, 0),
    ...double(99),
    ...short(0),
    ...long(0),
    ...short(7),
    0x5a,
    ...short(0, 0, 0),
  );
  // The order matters: 0x1ae opens the book, 0x59 picks its sheet 0, and 0x5a fills row 0 of that
  // sheet, with the last column before the first. In it, 1 marks a number and 2 a text.
  const bookAt = (address: string): number[] => [
    ...record(0x1ae, ...short(1), ...text(address), ...text('Data')),
    ...record(0x59, ...short(1, 0)),
    ...record(0x5a, 1, 0, ...short(0), 1, ...double(99), 2, ...text('tea')),
    ...record(0x17, ...short(1, 0, 0, 0)),
  ];
  const file = makeXls(read, bookAt('\x01My Book.xls'));
  expect(part(file, 'xl/worksheets/sheet1.xml')).toContain('<f>[1]Data!$A$1</f><v>99</v>');
  expect(part(file, 'xl/workbook.xml')).toMatch(/<\/sheets><externalReferences><externalReference r:id="[^"]+"\/>/);
  expect(part(file, 'xl/externalLinks/externalLink1.xml')).toContain(
    '<sheetName val="Data"/></sheetNames><sheetDataSet><sheetData sheetId="0"><row r="1"><cell r="A1"><v>99</v></cell><cell r="B1" t="str"><v>tea</v>',
  );
  const links = 'xl/externalLinks/_rels/externalLink1.xml.rels';
  expect(part(file, links)).toContain('/externalLinkPath" Target="My%20Book.xls"');
  // The 1 in front marks a path with codes in it, and the 6 stands for the start folder. It has to
  // turn into another kind of relation and must not stay in the name.
  const withMacros = makeXls(read, bookAt('\x01\x06PERSONAL.XLS'));
  expect(part(withMacros, links)).toContain('/xlStartup" Target="PERSONAL.XLS"');
});

test('what people choose from is a control, in a group, too', () => {
  const entries = [0x25, ...short(0, 5, 0, 0)];
  const cell = [0x24, ...short(10, 0)];
  const formula = (tokens: readonly number[]): number[] => [...short(tokens.length), ...long(0), ...tokens];
  const list = [...formula(entries), ...short(6, 2, 0, 0, 0, 8, 100), 0, 0, 0];
  const about = (kind: number, id: number): number[] => [...short(0x15, 0x12, kind, id, 0x11), ...Array(12).fill(0)];
  // The part 0x13 claims 0x1fee = 8174 bytes, though just 34 follow, so a reader cannot step over
  // it by that size. The selected entry 2 and the 8 lines to drop down stand behind the formula of
  // the list.
  const choice = [
    ...short(0x0e, 6 + cell.length),
    ...formula(cell),
    ...short(0x13, 0x1fee, 6 + entries.length),
    ...list,
  ];
  const cells = [
    ...drawingOf(201, true),
    ...record(0x5d, ...about(0, 1), ...long(0)),
    ...record(0x5d, ...about(20, 2), ...choice),
  ];
  const file = makeXls(cells);
  expect(part(file, 'xl/ctrlProps/ctrlProp1.xml')).toMatch(
    /objectType="Drop" fmlaLink="\$A\$11" fmlaRange="\$A\$1:\$A\$6" sel="2" dropStyle="combo" dropLines="8"/,
  );
  // The group spans columns 1 to 3 and rows 1 to 4. Its right half starts at column 2; half of
  // three equal rows is one and a half, so the control ends inside row 2.
  expect(part(file, 'xl/worksheets/sheet1.xml')).toMatch(
    /<from><xdr:col>2<.*<xdr:row>1<.*<\/from><to><xdr:col>3<.*<xdr:row>2<.*<\/to>/,
  );
});

test('a link leads to a file with letters of any script, up the folders', () => {
  const name = 'Отчёт.xls';
  const wide = Array.from(name).flatMap((letter) => short(letter.charCodeAt(0)));
  const file = [3, 3, ...Array(14).fill(0)];
  // The narrow name is nine question marks and a zero, so the true letters can come from the wide
  // name alone. The 1 in front counts the folders to go up and gives the "../".
  const narrow = [...short(1), ...long(10), ...Array(9).fill(63), 0, ...Array(24).fill(0)];
  const link = [...short(0, 0, 0, 0), ...Array(16).fill(0), ...long(2), ...long(1), ...file, ...narrow];
  const book = makeXls(record(0x1b8, ...link, ...long(wide.length + 6), ...long(wide.length), ...short(3), ...wide));
  expect(part(book, 'xl/worksheets/_rels/sheet1.xml.rels')).toContain(`Target="../${name}"`);
});

// Old sheets end at the column IV, larger ones at XFD. Tax2010 and Dep01 would thus be read as
// cells there and need another name, while IV5 has been a cell all along and must stay one.
test.each([
  ['Tax2010', '_Tax2010'],
  ['Dep01', '_Dep01'],
  ['Sheet1!B2', 'Sheet1!B2'],
  ['IV5', 'IV5'],
])('a link to %s leads to %s: names get a line beside the cells of larger sheets', (place, location) => {
  const wide = Array.from(`${place}\0`).flatMap((letter) => short(letter.charCodeAt(0)));
  const link = [...short(0, 0, 0, 0), ...Array(16).fill(0), ...long(2), ...long(8), ...long(place.length + 1), ...wide];
  expect(part(makeXls(record(0x1b8, ...link)), 'xl/worksheets/sheet1.xml')).toContain(`location="${location}"`);
});

test('a bare sheet without a workbook around it opens, too, with letters of its encoding', () => {
  const label = (row: number, ...bytes: readonly number[]): number[] =>
    record(0x204, ...short(row, 0, 0, bytes.length), ...bytes);
  const bare = [
    ...[...record(0x809, ...short(0, 0x10, 0, 0)), ...record(0x203, ...short(0, 1, 0), ...double(1.5))],
    ...[...label(0, ...new TextEncoder().encode('Чай')), ...record(0x0a)],
  ];
  // Its cells stand in files that say that they are newer, too.
  const oldest = (kind: number): number[] => [
    ...[...record(kind, ...short(2, 0x10)), ...record(2, ...short(0, 0), 0, 0, 0, ...short(7))],
    ...record(4, ...short(1, 0), 0, 0, 0, 3, 84, 101, 97),
    ...[...record(6, ...short(1, 1), 0, 0, 0, ...short(0, 0, 0, 0xffff), 0, 0), ...record(7, 2, 79, 75)],
    ...record(0x0a),
  ];
  expect(part(Uint8Array.from(bare), 'xl/worksheets/sheet1.xml')).toContain('<c r="B1"><v>1.5</v></c>');
  expect(part(Uint8Array.from(bare), 'xl/sharedStrings.xml')).toContain('Чай');
  for (const file of [9, 0x409].map((kind) => Uint8Array.from(oldest(kind)))) {
    expect(part(file, 'xl/worksheets/sheet1.xml')).toContain('<c r="A1"><v>7</v></c>');
    expect(part(file, 'xl/sharedStrings.xml')).toContain('Tea');
  }
  // A result whose last two bytes are 0xffff is no number. Here it is a text, which stands in the
  // record 7 behind the formula: 79 and 75 are OK.
  const withResult = Uint8Array.from(oldest(9));
  expect(part(withResult, 'xl/worksheets/sheet1.xml')).toContain('<c r="B2" t="str"><v>OK</v></c>');
});

test('sheets of an older workbook that call themselves newer are older all the same', () => {
  const begin = (version: number, kind: number): number[] => record(0x809, ...short(version, kind, 0, 0));
  const head = (start: number): number[] => [
    ...[...begin(0x500, 5), ...record(0x85, ...long(start), 0, 0, 1, 83), ...record(0x0a)],
  ];
  // The begin says 0x600, but the text has the older form, three letters with no flag before them.
  // Read as newer, the 84 would be taken for the flag and the letters would run past the record.
  const sheet = [...begin(0x600, 0x10), ...record(0x204, ...short(0, 0, 0, 3), 84, 101, 97), ...record(0x0a)];
  const file = Uint8Array.from([...head(head(0).length), ...sheet]);
  expect(part(file, 'xl/sharedStrings.xml')).toContain('<t>Tea</t>');
});

test('texts of an older workbook whose letters were counted instead of their bytes are whole', () => {
  const letters = [0x8a, 0xbf, 0x8e, 0x9a];
  const begin = (kind: number): number[] => record(0x809, ...short(0x500, kind, 0, 0));
  const head = (start: number): number[] => [
    ...[...begin(5), ...record(0x42, ...short(10_000)), ...record(0x85, ...long(start), 0, 0, 2, ...letters)],
    ...record(0x0a),
  ];
  // The first length is 2 though 4 bytes follow, so letters were counted, and the bytes are read
  // in pairs. In 0xd6 five bytes stand for 3 letters, and the second font begins at letter 2,
  // which makes the a a piece of its own. The last text has 2 bytes for 2, and page 10000 gives
  // äé.
  const labels = [
    ...record(0x204, ...short(0, 0, 0, 2), ...letters),
    ...record(0xd6, ...short(1, 0, 0, 3), ...letters, 0x61, 2, 0, 8, 2, 0),
    ...record(0x204, ...short(2, 0, 0, 2), 0x8a, 0x8e),
  ];
  const file = Uint8Array.from([...head(head(0).length), ...begin(0x10), ...labels, ...record(0x0a)]);
  const texts = part(file, 'xl/sharedStrings.xml').match(/(?<=<t[^>]*>)[^<]+/g);
  expect(texts).toEqual(['漢字', '漢字', 'a', 'äé']);
  expect(part(file, 'xl/workbook.xml')).toContain('<sheet name="漢字"');
});

test('an empty record between others ends nothing', () => {
  const number = (row: number): number[] => record(0x203, ...short(row, 0, 0), ...double(7));
  const log: string[] = [];
  // A header without letters, and a list of what is allowed that says nothing.
  const bare = [...record(0x14, ...short(0)), ...record(0x867, ...Array(12).fill(0), ...short(2), 1, ...long(0))];
  // An empty record of kind 0 is four zero bytes, which could pass for the filling at the end of a
  // file. The number in the next row shows that reading goes on.
  const file = makeXls([...number(0), ...record(0), ...bare, ...number(1)]);
  expect(part(file, 'xl/worksheets/sheet1.xml')).toContain('<c r="A2"><v>7</v></c>');
  xlsToPackage(file, (line) => log.push(line));
  expect(log).toEqual([]);
});

test('a name of one sheet stands behind it in formulas', () => {
  const name = record(0x18, ...short(0), 0, 4, ...short(3, 0, 1, 0, 0), ...letters('rate'), 0x1e, ...short(5));
  // 0x401 stands for the workbook itself, and 0xfffe, which is -2, for a reference without a
  // sheet. So the formula learns no sheet from here; S comes from the name, which belongs to sheet
  // 1.
  const book = [...record(0x1ae, ...short(1, 0x401)), ...record(0x17, ...short(1, 0, 0xfffe, 0xfffe)), ...name];
  const formula = [0x39, ...short(0, 1, 0)];
  const cell = record(0x06, ...short(0, 0, 0), ...double(5), ...short(0), ...long(0), ...short(7), ...formula);
  expect(part(makeXls(cell, book), 'xl/worksheets/sheet1.xml')).toContain('<f>S!rate</f>');
});

test('pictures and charts of older files lie over their cells', () => {
  const begin = (kind: number): number[] => record(0x809, ...short(0x500, kind, 0, 0));
  const object = (kind: number, id: number): number[] =>
    record(0x5d, ...long(1), ...short(kind, id, 0, 1, 512, 2, 0, 3, 0, 5, 0, 0), ...Array(34).fill(0));
  const pixel = [...long(12), ...short(1, 1, 1, 24), 0, 0, 255, 0];
  const within = (...records: number[][]): number[] => [...record(0x1033), ...records.flat(), ...record(0x1034)];
  // There are no globals; the sheet begins at once. Order ties things together: the picture 0x7f
  // belongs to the object of kind 8 before it, the chart to the object of kind 5. Of the two ends,
  // one closes the chart and one the sheet.
  const file = Uint8Array.from([
    ...[...begin(0x10), ...object(8, 1), ...record(0x7f, ...short(9, 1), ...long(pixel.length), ...pixel)],
    ...[...object(5, 2), ...begin(0x20), ...record(0x1003, ...short(1, 1, 2, 2))],
    ...within(record(0x1051, 0, 1, ...short(0, 0, 0)), record(0x100d, 0, 0, 3, 84, 101, 97)),
    ...[...record(0x1017, ...short(0, 50, 0)), ...record(0x0a), ...record(0x0a)],
  ]);
  const art = part(file, 'xl/drawings/drawing1.xml');
  expect(art).toMatch(/<xdr:from><xdr:col>1<.*<xdr:row>2<.*<a:blip r:embed="rId1"\/>.*<c:chart r:id="rId2"\/>/);
  expect(part(file, 'xl/charts/chart1.xml')).toMatch(/<c:barChart>.*<c:v>Tea</);
});

test('arcs, polygons and drawn pictures of older files come along, in those without names of shapes, too', () => {
  const looks = [...[10, 10, 1, 0], ...[8, 0, 1, 0]];
  const object = (kind: number, head: number[], ...rest: number[]): number[] =>
    record(0x5d, ...long(1), ...short(kind, 1, 0, 1, 0, 2, 0, 3, 0, 5, 0), ...head, ...looks, ...rest);
  const drawing = [1, 0, 9, 0, 0, 3, ...Array(12).fill(0)];
  // In the oldest sheets an object has no room for a name, so head is four bytes there and eight
  // in the others. The looks come right behind it, and a wrong size would shift fill and line. The
  // points in 0xa9 belong to the polygon before them, in a square of 16384 to a side.
  const sheet = (begin: number[], head: number[]): Uint8Array =>
    Uint8Array.from([
      ...[...begin, ...object(4, head, 1, 0)],
      ...object(9, head, ...short(0x100), ...Array(10).fill(0), ...short(3), ...Array(8).fill(0)),
      ...record(0xa9, ...short(0, 0, 0x4000, 0x2000, 0, 0x4000)),
      ...[...object(8, head), ...record(0x7f, ...short(2, 1), ...long(26), ...short(8, 100, 100, 0), ...drawing)],
      ...record(0x0a),
    ]);
  for (const file of [
    sheet(record(0x809, ...short(0x500, 0x10, 0, 0)), short(0, 0, 0, 0)),
    sheet(record(0x409, ...short(0, 0x10, 0)), short(0, 0)),
  ]) {
    expect(part(file, 'xl/drawings/drawing1.xml')).toMatch(
      /<a:xfrm flipH="1">.*<a:arcTo .*<a:srgbClr val="FF0000"\/>.*<a:pt x="16384" y="8192"\/>.*<a:close\/>.*<a:blip r:embed="rId1"\/>/,
    );
  }
});

test('text boxes of older files come along, and what formulas read from other workbooks', () => {
  const begin = record(0x809, ...short(0x500, 0x10, 0, 0));
  const name = (text: string): number[] => [text.length, ...letters(text).slice(1)];
  const corners = short(0, 1, 512, 2, 0, 3, 0, 5, 0);
  // Of the sizes, 5 counts the letters and 24 the bytes of the runs, three of eight bytes each.
  // The run at 4 begins behind the line break, so Tea and ! come out as texts of their own.
  const box = [
    ...[...long(1), ...short(6, 1), ...corners, ...short(2, 0, 3, 0)],
    ...[0, 10, 1, 0, ...[8, 1, 1, 0], ...short(0)],
    ...[...short(5, 0, 24, 0, 0, 4, 0), ...Array(8).fill(0)],
    ...[...name('Box'), 0xff, 0xff, ...letters('Tea\n!').slice(1), 0],
    ...[0, 4, 5].flatMap((start) => [...short(start, 0), ...long(0)]),
  ];
  const tokens = [0x5a, ...short(1, 0, 0, 0, 0, 0, 0, 0xc001), 2];
  // In this older form 0x17 has the path itself, with the book in brackets and the sheet behind
  // it, whereas newer files keep the book in 0x1ae.
  const file = Uint8Array.from([
    ...begin,
    ...record(0x17, ...name('\x01\x04Sums\x03[Old.xls]May')),
    ...record(0x59, ...short(1)),
    ...record(0x5a, 2, 2, ...short(1), 2, ...name('Ann')),
    ...record(0x06, ...short(0, 0, 0), ...double(7), ...short(0), ...long(0), ...short(tokens.length), ...tokens),
    ...record(0x5d, ...box),
    ...record(0x0a),
  ]);
  expect(part(file, 'xl/drawings/drawing1.xml')).toMatch(
    /<a:srgbClr val="FF0000"\/>.*<a:prstDash val="dash"\/>.*<a:bodyPr [^>]*>.*algn="ctr".*<a:t>Tea<.*<a:t>!</,
  );
  expect(part(file, 'xl/worksheets/sheet1.xml')).toContain('<f>[1]May!');
  expect(part(file, 'xl/externalLinks/externalLink1.xml')).toMatch(
    /<sheetName val="May"\/>.*<cell r="C2" t="str"><v>Ann</,
  );
});

const png = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 0, 0, 0, 13, 0x49, 0x48, 0x44, 0x52];
/**
 * The picture ends within its first chunk, just enough to be known as a PNG; the tests look at the
 * references to it alone. 36 and 17 bytes of header come before the data.
 */
const stored = piece(0xf007, [...Array(36).fill(0), ...piece(0xf01e, [...Array(17).fill(0), ...png], 0x6e0)], 6, 2);

test('a control of another program stays one, with its data and its cell', () => {
  const look = piece(0xf00b, [...short(0x4104), ...long(1)], 1, 3);
  const shown = shape(201, 0xa00, look, piece(0xf010, short(0, 1, 0, 1, 0, 3, 0, 4, 0)), piece(0xf011, []));
  const name = letters('Forms.CheckBox.1');
  const program = [...short(5), ...long(0), 2, ...long(0), 3, name.length - 1, 0, ...name];
  const cell = [...short(5), ...long(0), 0x44, ...short(1, 0)];
  const place = [...long(4), ...long(18), ...long(0), ...short(cell.length), ...cell, ...short(0)];
  const formula = [...short(program.length), ...program, ...place];
  const about = [...short(0x15, 0x12, 8, 1), ...Array(14).fill(0), ...short(8, 2, 0x31)];
  const cells = [
    ...record(0xec, ...group(0xf002, group(0xf003, shape(0, 5), shown))),
    ...record(0x5d, ...about, ...short(9, formula.length), ...formula, ...long(0)),
  ];
  const book = makeXls(cells, record(0xeb, ...group(0xf000, group(0xf001, stored))));
  // Bytes that count up show what goes where. The place in the formula is 4 with a length of 18.
  // Bytes 4 to 19 are the class, with its first three groups turned around, 07060504, and the
  // written data begin with these bytes, too.
  const data = Uint8Array.from({ length: 22 }, (_, index) => index);
  const file = writeCompoundFile({ Workbook: book, Ctls: data });
  expect(part(file, 'xl/worksheets/sheet1.xml')).toMatch(/<control [^>]*><controlPr [^>]*linkedCell="\$A\$2"/);
  expect(part(file, 'xl/activeX/activeX1.xml')).toContain('"{07060504-0908-0B0A-0C0D-0E0F10111213}"');
  expect(ZipArchive.open(xlsToPackage(file, () => undefined))!.getFile('xl/activeX/activeX1.bin')).toEqual(
    data.slice(4),
  );
});

test('pictures of headers keep their sections and their sizes', () => {
  const name = [...'CH\0'].flatMap((letter) => short(letter.charCodeAt(0)));
  // The table of both options comes first and the data behind it: the entry of the name holds its
  // length, 6 bytes. The name tells the section, C for the centre and H for the header.
  const options = piece(0xf00b, [...short(0x4104), ...long(1), ...short(0x8380), ...long(name.length), ...name], 2, 3);
  const logo = shape(75, 0xa00, options, piece(0xf010, [...long(96), ...long(48)]), piece(0xf011, []));
  // The same record carries both halves: with 1, among the cells, the shape; with 2, among the
  // globals, the pictures to which it points.
  const pictures = (flags: number, data: readonly number[]): number[] =>
    record(0x866, ...short(0x866), ...Array(10).fill(0), flags, 0, ...data);
  const header = record(0x14, ...short(2), ...letters('&G'));
  const sheet = [...header, ...pictures(1, group(0xf002, group(0xf003, shape(0, 5), logo)))];
  const file = makeXls(sheet, pictures(2, group(0xf000, group(0xf001, stored))));
  expect(part(file, 'xl/worksheets/sheet1.xml')).toMatch(/<oddHeader>&amp;G<.*<legacyDrawingHF r:id="rId1"\/>/);
  expect(part(file, 'xl/drawings/vmlDrawing1.vml')).toMatch(/id="CH"[^>]*width:72pt;height:36pt.*o:relid="rId1"/);
});

test('formulas keep their blanks, texts how they are read, notes their boxes; the views of others are no matter', () => {
  const blank = (kind: number, count = 1): number[] => [0x19, 0x40, kind, count];
  const cell = (column: number): number[] => [0x44, ...short(0, column | 0xc000)];
  // A blank comes before the token it belongs to: kind 0 is a space, 1 a line break, 4 a space
  // before the closing bracket. As the operator follows both cells, the break lands before the +
  // and the single space before B1.
  const tokens = [...cell(0), ...blank(0), ...cell(1), ...blank(1), 3, ...blank(4, 2), 0x15];
  const formula = [...short(0, 1, 0), ...double(8), ...short(0), ...long(0), ...short(tokens.length), ...tokens];
  const reading = [...short(1, 14, 0, 6, 1, 2, 2, 0x304b, 0x306a, 0, 0, 1), ...short(0)];
  // The flag 5 is 1 for wide letters and 4 for a reading behind them, whose length is given before
  // the letters of the text.
  const kanji = [...short(1), 5, ...long(reading.length), ...short(0x4eee), ...reading];
  const red = piece(0xf00b, [...short(385), ...long(0xff)], 1, 3);
  const anchor = piece(0xf010, short(0, 2, 0, 1, 0, 4, 0, 6, 0));
  const box = shape(202, 0xa00, red, anchor, piece(0xf011, []), piece(0xf00d, []));
  const cells = [
    ...record(0x06, ...formula),
    ...record(0x14, ...short(4), ...letters('Mine')),
    ...[record(0x1aa), record(0x14, ...short(6), ...letters('Theirs')), record(0x1ab)].flat(),
    ...record(0xec, ...group(0xf002, group(0xf003, shape(0, 5), box))),
    ...record(0x5d, ...short(0x15, 0x12, 0x19, 7), ...Array(14).fill(0)),
    ...record(0x1c, ...short(0, 0, 0, 7, 0), 0),
  ];
  const file = makeXls(cells, record(0xfc, ...long(1), ...long(1), ...kanji));
  const sheet = part(file, 'xl/worksheets/sheet1.xml');
  expect(sheet).toContain('<f>(A1&#10;+ B1  )</f>');
  expect(sheet).toContain('<oddHeader>Mine</oddHeader>');
  expect(part(file, 'xl/sharedStrings.xml')).toContain(
    '<si><t>仮</t><rPh sb="0" eb="1"><t>かな</t></rPh><phoneticPr fontId="0" type="Hiragana"',
  );
  expect(part(file, 'xl/drawings/vmlDrawing1.vml')).toMatch(/fillcolor="#ff0000".*<x:Anchor>2, 0, 1, 0, 4, 0, 6, 0</);
});

test('shared formulas, lists of cells, panes and titles of printed pages come along', () => {
  const formula = (row: number, column: number, tokens: readonly number[]): number[] =>
    record(0x06, ...short(row, column, 0), ...double(1), ...short(0), ...long(0), ...short(tokens.length), ...tokens);
  const groupOf = (row: number, column: number): number[] => [1, ...short(row, column)];
  // The cell on the left, doubled.
  const shared = [0x4c, ...short(0, 0xc0ff), 0x1e, ...short(2), 0x05];
  const product = [0x65, ...short(0, 1, 0, 0), 0x65, ...short(0, 1, 1, 1), 0x05];
  // A cell of a group has just a pointer to the group's first cell; the formula follows that cell,
  // in 0x4bc if shared and in 0x221 for an array. The shared one holds distances: 0xc0ff is one
  // column to the left, so C1 gets B1 and C2 gets B2. D2 belongs to the array and gets no formula
  // of its own.
  const cells = [
    ...record(0x23e, ...short(0x1e, 0, 0)),
    ...formula(0, 2, groupOf(0, 2)),
    ...record(0x4bc, ...short(0, 1), 2, 2, 0, 2, ...short(shared.length), ...shared),
    ...formula(0, 3, groupOf(0, 3)),
    ...record(0x221, ...short(0, 1), 3, 3, ...short(0), ...long(0), ...short(product.length), ...product),
    ...formula(1, 2, groupOf(0, 2)),
    ...formula(1, 3, groupOf(0, 3)),
    ...record(0x41, ...short(1, 2, 2, 1, 0)),
    ...record(0x1d, 0, ...short(5, 3, 0, 1, 5, 6), 3, 4),
    // Another window shows the sheet otherwise.
    ...record(0x23e, ...short(0, 9, 9)),
    ...record(0x1d, 0, ...short(9, 9, 0, 1, 9, 9), 9, 9),
  ];
  // Rows 0 to 0xffff are all the rows of an old sheet, so this becomes whole columns, $A:$B;
  // columns 0 to 255 likewise give whole rows.
  const columns = [0x3b, ...short(0, 0, 0xffff, 0, 1)];
  const rows = [0x3b, ...short(0, 0, 1, 0, 255)];
  const titles = [0x29, ...short(columns.length + rows.length + 1), ...columns, ...rows, 0x10];
  const name = [...short(0x20), 0, 1, ...short(titles.length, 0, 1, 0, 0), 0, 7, ...titles];
  const own = [...record(0x1ae, ...short(1, 0x401)), ...record(0x17, ...short(1, 0, 0, 0))];
  const file = makeXls(cells, [...own, ...record(0x18, ...name)]);
  const sheet = part(file, 'xl/worksheets/sheet1.xml');
  expect(sheet.match(/<c r="[^"]*"><f[^/]*<\/f>/g)).toEqual([
    '<c r="C1"><f>B1*2</f>',
    '<c r="D1"><f t="array" ref="D1:D2">$A$1:$A$2*$B$1:$B$2</f>',
    '<c r="C2"><f>B2*2</f>',
  ]);
  expect(sheet).toContain(
    '<pane xSplit="1" ySplit="2" topLeftCell="B3" activePane="bottomRight" state="frozen"/>' +
      '<selection pane="bottomRight" activeCell="D6" sqref="D6:E7"/>',
  );
  expect(part(file, 'xl/workbook.xml')).toContain(
    '<definedName name="_xlnm.Print_Titles" localSheetId="0">S!$A:$B,S!$1:$2</definedName>',
  );
});

test('names are ones that every program reads, and each stands there once', () => {
  const name = (text: string, value: number): number[] =>
    record(0x18, ...short(0), 0, text.length, ...short(3, 0, 0, 0, 0), ...letters(text), 0x1e, ...short(value));
  const names = [...name('Rate', 5), ...name('rate', 6), ...name('Titles_3 1', 7), ...name('a.b?', 8)];
  // Formulas count the names from 1 as they stand in the file, so 5 is Tax2010, although the
  // second name, equal to the first but for its case, is not written.
  const formula = record(0x06, ...short(0, 0, 0), ...double(9), ...short(0), ...long(0), ...short(5), 0x23, ...long(5));
  const file = makeXls(formula, [...names, ...name('Tax2010', 9)]);
  expect(part(file, 'xl/worksheets/sheet1.xml')).toContain('<f>_Tax2010</f>');
  expect(part(file, 'xl/workbook.xml').match(/<definedName .*?(?=<\/definedName>)/g)).toEqual([
    '<definedName name="Rate">5',
    '<definedName name="Titles_3_1">7',
    '<definedName name="a.b?">8',
    // Its sheets end before the column TAX.
    '<definedName name="_Tax2010">9',
  ]);
});

test('pivot tables come with their fields, items and records', () => {
  const text = (words: string): number[] => [...short(words.length), ...letters(words)];
  const item = (kind: number, place: number): number[] => record(0xb2, ...short(kind, 0, place, 0xffff));
  const line = (kind: number, place: number): number[] => short(0, kind, 1, 0, place);
  // Places in 0xb0 are those of the sheet, those in the XML count from the corner of the table:
  // the data begin in column 4 and the table in column 3, so firstDataCol is 1. The items come in
  // the order in which they are shown, 1 before 0, and the total last.
  const table = [
    ...record(
      0xb0,
      ...short(0, 4, 3, 4),
      ...short(1, 2, 4, 0, 0, 2, 0xffff, 2, 1, 0, 0, 1, 3, 1, 3, 1, 2, 4),
      ...letters('P1'),
      ...letters('Data'),
    ),
    ...record(0xb1, ...short(1, 1, 1, 3, 0xffff)),
    ...[item(0, 1), item(0, 0), item(1, 0xffff)].flat(),
    ...record(0x100, ...long(0x601), ...short(0xffff, 0xffff, 0)),
    ...record(0xb1, ...short(8, 0, 1, 0, 0xffff)),
    ...record(0xb4, ...short(0)),
    ...record(0xc5, ...short(1, 0, 0, 0, 0, 0), ...text('Sum of Price')),
    ...record(0xb5, ...line(0, 0), ...line(0, 1), ...line(13, 0)),
    ...record(0xb5, ...short(0, 0, 0, 0)),
  ];
  const field = (name: string, flags: number, count: number): number[] =>
    record(0xc7, ...short(flags, 0, 0, 0, 0, 0, count), ...text(name));
  // Teas and milks choose from a list, prices do not.
  const cache = [
    ...record(0xc6, ...long(3), ...short(1, 1, 0, 2, 2, 0, 1), ...text('Ann')),
    ...field('Kind', 1, 2),
    ...[record(0xcd, ...text('Tea')), record(0xcd, ...text('Milk'))].flat(),
    ...field('Price', 0, 0),
    ...[0, 1, 0].flatMap((kind, index) => [...record(0xc8, kind), ...record(0xcc, ...short(index + 2))]),
    ...record(0x0a),
  ];
  const cellsOn = (sheet: string): number[] => [
    ...record(0xd5, ...short(1)),
    ...record(0xe3, ...short(1)),
    ...record(0x51, ...short(0, 3), 0, 1, ...text(`\x02${sheet}`)),
  ];
  const source = cellsOn('S');
  const fileWith = (from: readonly number[], records = cache): Uint8Array =>
    writeCompoundFile({ Workbook: makeXls(table, from), _SX_DB_CUR: { '0001': Uint8Array.from(records) } });
  const file = fileWith(source);
  expect(part(file, 'xl/workbook.xml')).toMatch(/<pivotCaches><pivotCache cacheId="1" r:id="rId\d+"\/><\/pivotCaches>/);
  const definition = part(file, 'xl/pivotCache/pivotCacheDefinition1.xml');
  expect(definition).toContain('<worksheetSource ref="A1:B4" sheet="S"/>');
  expect(definition).toContain('<sharedItems count="2"><s v="Tea"/><s v="Milk"/></sharedItems>');
  // Kind has a list, so a record gives a place in it; Price has none, so the value itself stands
  // there.
  expect(part(file, 'xl/pivotCache/pivotCacheRecords1.xml')).toContain(
    '<r><x v="0"/><n v="2"/></r><r><x v="1"/><n v="3"/></r><r><x v="0"/><n v="4"/></r>',
  );
  // Of a time, the cell has more to say: 1:23.45.
  const time = record(0xce, ...short(1900, 1), 0, 0, 1, 23);
  const withTime = [...cache.slice(0, -record(0x0a).length), ...record(0xc8, 0), ...time];
  const timed = (from: readonly number[]): string =>
    part(fileWith(from, withTime), 'xl/pivotCache/pivotCacheDefinition1.xml');
  // With the cells at hand, saveData says that no records are kept, so the time is read from its
  // cell again. The record has whole seconds and would lose the hundredths.
  expect(timed(source)).toContain('saveData="0"');
  const pivot = part(file, 'xl/pivotTables/pivotTable1.xml');
  expect(pivot).toContain('<location ref="D1:E5" firstHeaderRow="1" firstDataRow="2" firstDataCol="1"/>');
  expect(pivot).toMatch(
    /axis="axisRow"[^>]* sortType="ascending"><items count="3"><item x="1"\/><item x="0"\/><item t="default"\/>/,
  );
  expect(pivot).toContain('<rowItems count="3"><i><x/></i><i><x v="1"/></i><i t="grand"><x/></i></rowItems>');
  expect(pivot).toContain('<dataField name="Sum of Price" fld="1" baseField="0" baseItem="0"/>');
  // Records of a data base are there all the same.
  const query = [
    record(0xdc, ...short(1, 0, 1, 0, 0, 1)),
    ...['SELECT 1', 'DSN=x'].map((one) => record(0xcd, ...text(one))),
  ];
  const base = [...record(0xd5, ...short(1)), ...record(0xe3, ...short(2)), ...query.flat()];
  const ofBase = fileWith(base);
  expect(part(ofBase, 'xl/pivotCache/pivotCacheDefinition1.xml')).toContain(
    '<cacheSource type="external" connectionId="1"/>',
  );
  expect(part(ofBase, 'xl/connections.xml')).toContain(
    'type="1" refreshedVersion="3"><dbPr connection="DSN=x" command="SELECT 1"/>',
  );
  expect(part(ofBase, 'xl/pivotCache/pivotCacheRecords1.xml')).toContain('<r><x v="0"/><n v="2"/></r>');
  // Without the cells, nothing else has the times.
  for (const from of [base, cellsOn('Gone')]) expect(timed(from)).not.toContain('saveData');
});

test('the cell for the values of a data table may have its row in four bytes', () => {
  // The 5 takes four bytes, so this record is two bytes longer than one with a short row. Read as
  // two bytes, it would give row 5 and column 0, A6 instead of B6.
  const cells = [
    ...record(0x06, ...short(1, 1, 0), ...double(7), ...short(0), ...long(0), ...short(5), 2, ...short(1, 1)),
    ...record(0x236, ...short(1, 2), 1, 1, ...short(3), ...long(5), ...short(1), ...long(0)),
  ];
  expect(part(makeXls(cells), 'xl/worksheets/sheet1.xml')).toContain('ref="B2:B3" dt2D="0" dtr="0" r1="B6"/>');
});

test.each([
  ['the United States', [1, 1], 4, 1],
  ['Sweden, in English', [1, 46], 4, 9],
  ['nowhere', [], 4, 9],
  ['the United States, set up for A4', [1, 1], 0, 9],
])('sheets without a paper of their own get the usual one of their country: %s', (_name, country, options, paper) => {
  // The option 4 says that the settings were never chosen, so the paper 0 does not count and the
  // country decides. Without it, the chosen paper 9 stays, even in the United States.
  const setup = record(0xa1, ...short(options ? 0 : 9, 100, 1, 1, 1, options));
  const file = makeXls(setup, country.length ? record(0x8c, ...short(...country)) : []);
  expect(part(file, 'xl/worksheets/sheet1.xml')).toContain(`<pageSetup paperSize="${paper}"`);
});

test('what a sheet has besides its cells comes along', () => {
  const text = (words: string): number[] => [...short(words.length), ...letters(words)];
  // The parameter record hides the helper of that name in here, so this gives the data alone, and
  // callers wrap them in a record of the same number.
  const feature = (record: number, kind: number, area: readonly number[], ...data: number[]): number[] => [
    ...[...short(record), ...Array(10).fill(0), ...short(kind), 0, ...long(0), ...short(1), ...long(data.length)],
    ...[...short(0), ...short(...area), ...data],
  ];
  const list = [
    ...[0, 3, 1, 0, 2, 64].flatMap(long),
    ...[...short(0, 0), ...long(2), ...Array(32).fill(0), ...text('Teas'), ...short(0)],
  ];
  const bitmap = [...long(12), ...short(1, 1, 1, 24), 0, 0, 255, 0];
  // 0x11 stands among the cells, yet iterate is a setting of the workbook. The table is given no
  // name for its column; Tea comes from A1, the head of its area.
  const cells = [
    ...record(0xfd, ...short(0, 0, 0), ...long(0)),
    ...record(0x203, ...short(1, 0, 0), ...double(5)),
    ...record(0x06, ...short(1, 1, 0), ...double(7), ...short(0), ...long(0), ...short(5), 2, ...short(1, 1)),
    ...record(0x236, ...short(1, 2), 1, 1, ...short(4, 5, 0, 0, 0)),
    ...record(0x11, ...short(1)),
    ...record(0xa1, ...short(9, 100, 1, 1, 1, 2 | 8 | 0x400, 600, 600), ...double(0.25), ...double(0.3), ...short(3)),
    ...record(0x868, ...feature(0x868, 3, [0, 1, 0, 0], ...long(4))),
    ...record(0x868, ...feature(0x868, 2, [0, 1, 0, 0], ...long(0), ...long(0xcbeb), ...text('Prices'))),
    ...record(0xae, ...short(1, 0, 0, 0)),
    ...record(0xaf, ...short(1), 1, 0, 4, 0, 0, ...letters('Best'), ...short(1, 0), ...text('9'), ...short(0)),
    ...record(0xe9, ...short(9, 1), ...long(bitmap.length), ...bitmap),
    ...record(0x872, ...feature(0x872, 5, [0, 1, 0, 0], ...list)),
  ];
  const file = makeXls(cells, record(0x5b, ...short(1, 0), ...text('Ann')));
  const sheet = part(file, 'xl/worksheets/sheet1.xml');
  for (const expected of [
    '<c r="B2"><f t="dataTable" ref="B2:B3" dt2D="0" dtr="1" r1="A6"/><v>7</v></c>',
    '<protectedRange password="CBEB" sqref="A1:A2" name="Prices"/>',
    '<scenario name="Best" locked="1" count="1"><inputCells r="A2" val="9"/></scenario>',
    '<ignoredError sqref="A1:A2" numberStoredAsText="1"/>',
    'header="0.25" footer="0.3"',
    'blackAndWhite="1" errors="blank" copies="3"',
  ])
    expect(sheet).toContain(expected);
  expect(sheet).toMatch(/<picture r:id="rId\d+"\/><tableParts count="1">/);
  expect(part(file, 'xl/tables/table1.xml')).toContain(
    '<autoFilter ref="A1:A2"/><tableColumns count="1"><tableColumn id="1" name="Tea"/>',
  );
  const workbook = part(file, 'xl/workbook.xml');
  expect(workbook).toContain('<fileSharing readOnlyRecommended="1" userName="Ann"/>');
  expect(workbook).toContain('<calcPr iterate="1"/>');
});
