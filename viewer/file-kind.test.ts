/*
 * Checks how files are told apart by their bytes rather than by their names. The samples are built
 * in memory and hold little more than what decides the case: a text is encoded, a package is
 * zipped with a single part, and a binary head is written as numbers. Rows of a table give the
 * title first and the expected result last.
 */
import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { isLongBlank, isOfOldProgram, isOwnersNote, kindOfFile } from './file-kind.ts';

// The name still decides between kinds of plain text: the same letters give csv under .xls and txt
// under .doc. An empty file doesn't count as plain text and matches no known head, so that its
// name stands.
test.each([
  ['a table of texts that is called a workbook', 'Name\tSum\r\nTea\t3\r\n', 'Sales.xls', 'csv'],
  ['a web page that is called a workbook', '<html><table><tr><td>Tea</td></tr></table></html>', 'Sales.xls', 'xlspage'],
  [
    'a web page with its pictures that is called a document',
    'Date: now\r\nMIME-Version: 1.0\r\nContent-Type: multipart/related;\r\n boundary="a"\r\n\r\n--a',
    'Letter.doc',
    'docpage',
  ],
  ['a workbook in another language', '<?xml version="1.0"?><Workbook><Table/></Workbook>', 'Sales.xls', 'xml'],
  [
    'a workbook of plain XML',
    '<?xml version="1.0"?>\n<Workbook xmlns="urn:schemas-microsoft-com:office:spreadsheet"></Workbook>',
    'Sales.xls',
    'xmlbook',
  ],
  ['a web page that came in place of slides', '<!doctype html><title>Log in</title>', 'Talk.pptx', 'html'],
  ['a web page that is read as it is', '<!doctype html><title>Log in</title>', 'Page.txt', 'txt'],
  ['an open document of plain XML that does not say its kind', '<office:document><office:body/>', 'Letter.odt', 'odt'],
  ['a text that is called rich', 'Dear Ann,\nhello', 'Letter.rtf', 'txt'],
  ['a text that is called a document', 'Dear Ann,\nhello', 'Letter.doc', 'txt'],
  ['a rich text that was written as plain text, with a mark of its letters', '\ufeff{\\rtf1 a}', 'Letter.doc', 'rtf'],
  ['a document that has lost its beginning', 'Letter\0\x01\x02\x03', 'Letter.doc', 'doc'],
  ['an empty file', '', 'Letter.doc', 'doc'],
  ['a picture that is called a document', 'GIF89a\0\x01', 'Letter.doc', 'gif'],
])('%s is told by what it holds', (_what, content, name, kind) =>
  expect(kindOfFile(new TextEncoder().encode(content), name)).toBe(kind),
);

// The first archive has no mimetype entry at its start, so that the answer must come from the
// manifest, where "text-template" counts as text and gives odt.
test.each([
  [
    'an open document that was packed anew',
    'META-INF/manifest.xml',
    '<manifest:file-entry manifest:full-path="/" manifest:media-type="application/vnd.oasis.opendocument.text-template"/>',
    'Letter.ott',
    'odt',
  ],
  ['a workbook in the binary edition', 'xl/workbook.bin', '', 'Sales.xlsx', 'xlsb'],
  ['a workbook whose folders are parted as in Windows', 'xl\\workbook.xml', '', 'Sales', 'xlsx'],
  ['an archive of documents', 'Letter.docx', '', 'Letters.docx', 'zip'],
])('%s is told by its parts', (_what, part, content, name, kind) => {
  const archive = new ZipArchive();
  archive.addFile(part, new TextEncoder().encode(content));
  expect(kindOfFile(archive.save(), name)).toBe(kind);
});

test('the note of who has a document open is none', () => {
  const note = new Uint8Array(162);
  note.set([3, 65, 110, 110]);
  // The length 3 comes again at 54, now in two bytes, low one first.
  note.set([3, 0, 65, 0, 110, 0, 110, 0], 54);
  expect(isOwnersNote(note)).toBe(true);
  // Length and repeated byte fit here too, but byte 55 is 65 where a zero must follow.
  expect(isOwnersNote(new Uint8Array(162).fill(65))).toBe(false);
});

// The control bytes matter: without them the first two would pass as plain text. The third has a
// known old head, 0x31 0xbe, but no control bytes.
test.each([
  ['a document of another program of that time', [0xff, 0x57, 0x50, 0x43, 0, 1], true],
  ['a document of an edition before the compound files', [0xdb, 0xa5, 0x2d, 0], true],
  ['a text with a fraction', [0x31, 0xbe, 0x20, 0x6c, 0x62], false],
])('%s is told by its head', (_what, bytes, isOld) => expect(isOfOldProgram(Uint8Array.from(bytes))).toBe(isOld));

test('a document of the trial edition is told by the language of its parts', () => {
  const isOld = (place: string): boolean => {
    const archive = new ZipArchive();
    const types = `<Types xmlns="http://schemas.${place}/content-types"/>`;
    archive.addFile('[Content_Types].xml', new TextEncoder().encode(types));
    return isOfOldProgram(archive.save());
  };
  expect(isOld('microsoft.com/package/2005/06')).toBe(true);
  expect(isOld('openxmlformats.org/package/2006')).toBe(false);
});

test('a large file of blanks is known as such', () => {
  const blanks = new Uint8Array(100_000).fill(0x20);
  // Nine blanks stay below the limit of 65,536 bytes.
  expect([isLongBlank(blanks), isLongBlank(blanks.subarray(0, 9))]).toEqual([true, false]);
  // The last byte is changed, so that a look at the beginning alone would miss it.
  blanks[99_999] = 0x41;
  expect(isLongBlank(blanks)).toBe(false);
});
