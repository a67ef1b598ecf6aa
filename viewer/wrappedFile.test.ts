/*
 * Wraps one made package in the ways that transfers alter files and checks that unwrapFile gives
 * back its exact bytes. Two further tests hold the opposite rule: input that only looks altered
 * must come back as the very same array.
 */
import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { unwrapFile } from './wrappedFile.ts';

/** A package whose bytes are as many kinds as those of real ones. */
function makeFile(): Uint8Array<ArrayBuffer> {
  const archive = new ZipArchive();
  // Byte 13 is left out, so no line feed in this entry follows a carriage return. Line feeds do
  // occur: at 80, 80 * 80 * 31 is a multiple of 256 and 80 >> 3 adds 10.
  archive.addPlain(
    'word/document.xml',
    Uint8Array.from({ length: 9999 }, (_, at) => (at * at * 31 + (at >> 3)) & 255).filter((byte) => byte !== 13),
  );
  return archive.save();
}
const file = makeFile();
const before = (text: string) => Uint8Array.from([...Buffer.from(text, 'latin1'), ...file]);

test.each([
  ['as letters', Uint8Array.from(Buffer.from(Buffer.from(file).toString('base64').replace(/.{76}/g, '$&\r\n')))],
  ['as an address', Uint8Array.from(Buffer.from(`data:a/b;base64,${Buffer.from(file).toString('base64')}`))],
  ['as letters of another encoding', Uint8Array.from(Buffer.from(Buffer.from(file).toString('latin1'), 'utf8'))],
  [
    'with other ends of lines',
    Uint8Array.from(Buffer.from(Buffer.from(file).toString('latin1').replace(/\n/g, '\r\n'), 'latin1')),
  ],
  ['behind a warning', before('<br />\n<b>Warning</b>: a date is missing\r\n')],
  ['behind the mark of an encoding', before('\xef\xbb\xbf')],
  ['as it was', file.slice()],
])('a file that came %s is the same', (_what, came) => expect(Buffer.from(unwrapFile(came)).equals(file)).toBe(true));

test('a text that holds a file stays a text', () => {
  const text = before('{\\rtf1 \\bin9999 ');
  expect(unwrapFile(text)).toBe(text);
});

// Twenty line feeds, each after a carriage return, exceed the eight that withoutReturns asks for;
// hasDirectory is what keeps them.
test('a package that keeps texts unpacked stays as it is', () => {
  const archive = new ZipArchive();
  archive.addPlain('word/document.xml', Buffer.from('<w:p/>\r\n'.repeat(20)));
  const whole = archive.save();
  expect(unwrapFile(whole) === whole).toBe(true);
});
