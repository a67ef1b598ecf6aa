/*
 * Checks tablesToPackage from end to end: a page goes in as a string, the resulting package is
 * opened as a zip, and the XML of single parts is compared as text. cellsOf shortens the first
 * sheet to cell names and values.
 */
import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { tablesToPackage } from './tablesToPackage.ts';

const partOf = (page: string, part: string): string => {
  // Lines that the conversion logs are dropped, so these tests don't notice cut rows or texts.
  const pack = ZipArchive.open(tablesToPackage(new TextEncoder().encode(page), () => undefined))!;
  return new TextDecoder().decode(pack.getFile(`xl/${part}.xml`)!);
};
const sheetOf = (page: string): string => partOf(page, 'worksheets/sheet1');

/** The cells of the sheet: a number, or a text in quotes. */
const cellsOf = (page: string): string =>
  Array.from(
    sheetOf(page).matchAll(/<c r="(\w+)"[^>]*?(?:\/>|>(?:<v>(.*?)<\/v>|.*?<t [^>]*>(.*?)<\/t>).*?<\/c>)/gs),
    ([, name, number, text]) => (number !== undefined ? `${name} ${number}` : text ? `${name} "${text}"` : name),
  ).join(', ');

test.each([
  ['<table><tr><th>Name<th>Sum<tr><td>Tea<td>1.234,50</table>', 'A1 "Name", B1 "Sum", A2 "Tea", B2 1234.5'],
  [
    '<table><tr><td>007<td style=\'mso-number-format:"\\@"\'>12<td x:num="3.25">3,3</table>',
    'A1 "007", B1 "12", C1 3.25',
  ],
  ['<h1>Sales</h1><table><tr><td rowspan=2>a<td>b<tr><td>c</table>end', 'A1 "Sales", A2 "a", B2 "b", B3 "c", A4 "end"'],
  [
    '<html><head><meta charset=utf-8><xml><x:Name>Sheet</x:Name></xml></head><table><colgroup><col><col><tr><td>a</table>',
    'A1 "a"',
  ],
  ['<table><tr><td><table><tr><td>1<td>2</table><tr><td>x<br>y</table>', 'A1 1, B1 2, A2 "x\ny"'],
])('a web page that is called a workbook has its tables as cells: %s', (page, expected) => {
  expect(cellsOf(page)).toBe(expected);
});

test('cells of a web page keep what they are joined of, where they lead and how they look', () => {
  const sheet = sheetOf(
    '<table border=1><tr bgcolor=#ffff00><td colspan=2><a href="https://a/"><b>Tea</b></a></table>',
  );
  expect(sheet).toContain('<mergeCell ref="A1:B1"/>');
  expect(sheet).toMatch(/<hyperlink ref="A1" r:id="\w+"\/>/);
  // Place 0 belongs to the plain look from the constructor of CellLooks, so the first look of a
  // page gets 1.
  expect(sheet).toMatch(/<c r="A1" s="1"/);
});

test('dates of a web page that go by a name look as each reader has them', () => {
  const page = `<table><tr><td style='mso-number-format:"Short Date"' x:num="45001">3/16/2023</table>`;
  expect(partOf(page, 'styles')).toMatch(/<cellXfs.*<xf numFmtId="14"/);
});
