/*
 * Opens protected files of the three older formats and converts them, so that decryption is judged
 * by the content that comes out. Pictures of a presentation are checked apart, as they have a
 * decryption of their own.
 */
import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { CompoundFile } from '../compound/CompoundFile.ts';
import { docToPackage } from '../doc/index.ts';
import { EncryptedFileError } from '../package/SourcePackage.ts';
import { pptToPackage } from '../ppt/index.ts';
import { xlsToPackage } from '../xls/index.ts';
import { decryptFile } from './index.ts';
import { password, picture, protectedBook, protectedShow, protectedText } from './testing/protectedFiles.ts';

test.each([
  ['text', protectedText(), docToPackage, 'word/document.xml', 'Secret text'],
  ['workbook', protectedBook(), xlsToPackage, 'xl/worksheets/sheet1.xml', '42.5'],
  ['presentation', protectedShow(), pptToPackage, 'ppt/slides/slide1.xml', 'plain'],
])('a %s of the older formats opens with its password alone', (_kind, file, toPackage, part, expected) => {
  // Converts the file to a package and returns the text of the one part in which the expected
  // words must stand.
  const read = (bytes: Uint8Array): string =>
    new TextDecoder().decode(ZipArchive.open(toPackage(bytes, () => {}))!.getFile(part)!);
  // Shows first that the converter refuses the file as it is; what it reads later is thus owed to
  // decryption.
  expect(() => read(file)).toThrow(EncryptedFileError);
  expect(decryptFile(file, 'money').result).toBe('wrongPassword');
  const opened = decryptFile(file, password);
  expect(opened.result === 'open' && read(opened.bytes)).toContain(expected);
});

test('the pictures of a protected presentation are there', () => {
  const opened = decryptFile(protectedShow(), password);
  expect(opened.result === 'open' && new CompoundFile(opened.bytes).read('Pictures')).toEqual(picture);
});
