/*
 * Builds small archives in memory, cuts or leaves off their ends, and checks what salvageArchive
 * still gets out of them. Each broken file must first be refused by ZipArchive.open, so that the
 * entries found come from their own heads. The last test covers the inputs for which the answer is
 * null.
 */
import { deflateSync } from 'fflate';
import { expect, test } from 'vitest';
import { crc32 } from './crc32.ts';
import { namesOfHeads, salvageArchive } from './salvageArchive.ts';
import { ZipArchive } from './ZipArchive.ts';

const bytesOf = (text: string): Uint8Array => new TextEncoder().encode(text);
const long = Array.from({ length: 4000 }, (_, line) => `line ${line * 7919}`).join(' ');

function archiveOf(files: Readonly<Record<string, Uint8Array>>): Uint8Array {
  const archive = new ZipArchive();
  for (const [name, bytes] of Object.entries(files)) archive.addFile(name, bytes);
  return archive.save();
}

/** An entry as programs write it that do not know its length yet: that stands behind it, with a mark before it or not. */
function streamed(name: string, text: string, hasMark: boolean): Uint8Array {
  const [nameBytes, packed, content] = [bytesOf(name), deflateSync(bytesOf(text)), bytesOf(text)];
  const head = new DataView(new ArrayBuffer(30));
  head.setUint32(0, 0x04034b50, true);
  // Bit 3 says that sum and lengths follow the bytes. Those fields stay 0 in the head, so
  // salvageArchive has to find the end through findMarks.
  head.setUint16(6, 8, true);
  head.setUint16(8, 8, true);
  head.setUint16(26, nameBytes.length, true);
  const tail = new DataView(new ArrayBuffer(16));
  tail.setUint32(0, 0x08074b50, true);
  tail.setUint32(4, crc32(content), true);
  tail.setUint32(8, packed.length, true);
  tail.setUint32(12, content.length, true);
  // Starting at 4 drops the mark and leaves 12 bytes: sum, packed length, length. They are then
  // found only by counting back 12 from the next head, so an entry without a mark can't come last
  // here.
  const end = new Uint8Array(tail.buffer, hasMark ? 0 : 4);
  return new Uint8Array([...new Uint8Array(head.buffer), ...nameBytes, ...packed, ...end]);
}

const inner = archiveOf({ 'a.txt': bytesOf('inner'), 'c.txt': bytesOf('inner') });
const plain = archiveOf({ 'a.txt': bytesOf('first'), 'b.xlsx': inner, 'd.txt': bytesOf(long) });

test.each<[what: string, file: Uint8Array, texts: Readonly<Record<string, string>>, damaged: readonly string[]]>([
  ['the list at the end', plain.slice(0, -30), { 'a.txt': 'first', 'd.txt': long }, []],
  ['half of the last file', plain.slice(0, -6000), { 'a.txt': 'first', 'd.txt': long.slice(0, 3000) }, ['d.txt']],
  ['half of an archive within it', plain.slice(0, 150), { 'a.txt': 'first' }, ['b.xlsx']],
  [
    'the list behind files that tell their lengths late',
    new Uint8Array([
      ...streamed('a.txt', 'one', true),
      ...streamed('b.txt', 'two', false),
      ...streamed('c.txt', 'x', true),
    ]),
    { 'a.txt': 'one', 'b.txt': 'two', 'c.txt': 'x' },
    [],
  ],
])('an archive that lacks %s gives what is left', (_what, file, texts, damaged) => {
  expect(ZipArchive.open(file)).toBeNull();
  const found = salvageArchive(file)!;
  expect(found.damaged).toEqual(damaged);
  // Only the beginning is compared, as a damaged entry may give more than the 3000 characters
  // expected.
  for (const [name, text] of Object.entries(texts))
    expect(new TextDecoder().decode(found.archive.getFile(name)!).slice(0, text.length)).toBe(text);
  // The archive within also holds a c.txt, which must not turn up as an entry of the outer one.
  expect(found.archive.has('c.txt')).toBe('c.txt' in texts);
  expect(namesOfHeads(file)).toContain('a.txt');
});

test('a sound archive, and what is none, are left alone', () => {
  // The text is longer than a head and begins with PK, so it is the full signature of four bytes
  // that rules it out.
  expect([plain, bytesOf('PK but no archive at all, only a text'), new Uint8Array()].map(salvageArchive)).toEqual([
    null,
    null,
    null,
  ]);
});
