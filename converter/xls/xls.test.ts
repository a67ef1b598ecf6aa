import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { DamagedFileError, EncryptedFileError } from '../package/SourcePackage.ts';
import { xlsToPackage } from './index.ts';
import { unpackRk } from './SheetReader.ts';
import { double, long, makeXls, record, short } from './testing/makeXls.ts';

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
