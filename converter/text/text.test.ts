import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { csvFileToPackage } from './index.ts';
import { txtToPackage } from './txtToPackage.ts';

const part = (bytes: Uint8Array, name: string): string =>
  new TextDecoder().decode(ZipArchive.open(bytes)!.getFile(name)!);

test('columns of a text become cells: numbers with their formats, codes and formulas as text', () => {
  const text = 'a<,,"x\u0001y"\n1.5,50%,007\n="012",=1+1,xy\n\n"a\r\nb",TRUE,_x0041_';
  const bytes = csvFileToPackage(new TextEncoder().encode(text), () => {}, { culture: 1033, delimiters: ',' });
  const sheet = part(bytes, 'xl/worksheets/sheet1.xml');
  expect(/<sheetData>(.*)<\/sheetData>/.exec(sheet)?.[1]).toBe(
    '<row r="1"><c r="A1" t="s"><v>0</v></c><c r="C1" t="s"><v>1</v></c></row>' +
      '<row r="2"><c r="A2"><v>1.5</v></c><c r="B2" s="2"><v>0.5</v></c><c r="C2" t="s"><v>2</v></c></row>' +
      '<row r="3"><c r="A3" t="s"><v>3</v></c><c r="B3" t="s"><v>4</v></c><c r="C3" t="s"><v>1</v></c></row>' +
      '<row r="5" ht="30"><c r="A5" s="1" t="s"><v>5</v></c><c r="B5" t="b"><v>1</v></c>' +
      '<c r="C5" t="s"><v>6</v></c></row>',
  );
  const texts = Array.from(part(bytes, 'xl/sharedStrings.xml').matchAll(/<t[^>]*>(.*?)<\/t>/gs), ([, text]) => text);
  expect(texts).toEqual(['a&lt;', 'xy', '007', '012', '=1+1', 'a\nb', '_x005f_x0041_']);
  expect(part(bytes, 'xl/styles.xml')).toContain('formatCode="0%"');
});

test('rates are shown with all of their decimals', () => {
  const bytes = csvFileToPackage(new TextEncoder().encode('EUR,1.0925\nUSD,1.0850'), () => {}, { delimiters: ',' });
  expect(part(bytes, 'xl/styles.xml')).toContain('formatCode="0.0000"');
  expect(part(bytes, 'xl/worksheets/sheet1.xml')).toContain('<c r="B2" s="2"><v>1.085</v></c>');
});

test('days follow whoever reads the workbook, in which 1/2 may be another day than 2/1', () => {
  const options = { culture: 1031, delimiters: ';' };
  const bytes = csvFileToPackage(new TextEncoder().encode('31.12.2026;31.12.2026 12:30'), () => {}, options);
  const styles = part(bytes, 'xl/styles.xml');
  expect(Array.from(styles.matchAll(/numFmtId="(.*?)"/g), ([, id]) => Number(id))).toEqual([0, 0, 0, 14, 22]);
});

test('columns are as wide as the longest lines in them, in letters of their script', () => {
  const bytes = csvFileToPackage(new TextEncoder().encode('株式会社ミナミ,"ten letter\nb"'), () => {}, {
    delimiters: ',',
  });
  const sheet = part(bytes, 'xl/worksheets/sheet1.xml');
  expect(Array.from(sheet.matchAll(/ width="(.*?)"/g), ([, width]) => Number(width))).toEqual([15.7, 11.7]);
});

test('lines of a text become paragraphs, with their tabs and pages', () => {
  const body = part(
    txtToPackage('a & b\r\n\tc\fd\n\n', () => {}),
    'word/document.xml',
  );
  const plain = body
    .replace(/<w:tab\/>/g, '→')
    .replace(/<w:br [^>]*>/g, '↓')
    .replace(/<\/w:p>/g, '¶')
    .replace(/<[^>]*>/g, '');
  expect(plain).toBe('a &amp; b¶→c↓d¶¶');
});

test('a line runs as its first letter does, one without letters as the line above it', () => {
  const body = part(
    txtToPackage('a\n\u05d0 b\n12\nc', () => {}),
    'word/document.xml',
  );
  expect(body.match(/<w:p>.*?<\/w:p>/g)!.map((line) => line.includes('<w:bidi/>'))).toEqual([false, true, true, false]);
});
