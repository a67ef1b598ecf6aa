/*
 * Runs `ZipArchive` against archives that fflate packs, so that reading is tested on another
 * writer's bytes. Intact archives go through opening, changing, saving and opening again. The
 * others are cut short or have single directory fields overwritten in place, which shows whether
 * opening already refuses them or only the unpacking of an entry does.
 */
import { zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { ZipArchive } from './ZipArchive.ts';

const text = (value: string): Uint8Array => new TextEncoder().encode(value);
const read = (archive: ZipArchive, name: string): string => new TextDecoder().decode(archive.getFile(name)!);

const attempt = (run: () => unknown): unknown => {
  try {
    return run();
  } catch (error) {
    return error;
  }
};

const made = zipSync({
  'a.xml': text('alpha '.repeat(1000)),
  'dir/ü.bin': [text('stored'), { level: 0 }],
  'empty.xml': new Uint8Array(),
});

test('an archive is opened, changed and written back with everything it held', () => {
  // The 50 zero bytes behind the archive make the search for its end record go backwards past
  // them.
  const before = new Uint8Array(made.length + 50);
  before.set(made);
  const archive = ZipArchive.open(before)!;
  archive.addFile('new.xml', text('new'));
  archive.addFile('photo.jpg', text('jpeg'));
  // Names match without regard to case, so this replaces the content of `a.xml`, which keeps its
  // own spelling and its first place.
  archive.addFile('A.XML', text('changed'));
  archive.removeFile('empty.xml');
  const again = ZipArchive.open(archive.save())!;
  expect(again.files).toEqual(['a.xml', 'dir/ü.bin', 'new.xml', 'photo.jpg']);
  expect(again.files.map((name) => read(again, name))).toEqual(['changed', 'stored', 'new', 'jpeg']);
  expect(again.getFile('missing')).toBeNull();
});

test('what is added plain is read as it is, and packed for who keeps the archive', () => {
  const archive = new ZipArchive();
  archive.addPlain('a.xml', text('alpha '.repeat(1000)));
  archive.addPlain('a.jpg', text('beta '.repeat(100)));
  const plain = archive.save();
  archive.packPlain();
  const packed = archive.save();
  // Stored, the contents alone take 6000 + 500 bytes. Packing shrinks only the XML: the name of
  // `a.jpg` counts as packed already, so its 500 bytes stay.
  expect([plain.length > 6500, packed.length < 1000]).toEqual([true, true]);
  for (const bytes of [plain, packed]) expect(read(ZipArchive.open(bytes)!, 'a.xml')).toBe('alpha '.repeat(1000));
});

test('bytes that are no whole archive do not open', () => {
  expect(ZipArchive.open(new Uint8Array(100))).toBeNull();
  for (let length = 0; length < made.length; length += 7) expect(ZipArchive.open(made.subarray(0, length))).toBeNull();
});

test('an archive that is made to swell is refused', () => {
  const names = ['one.xml', 'two.xml', 'six.xml'];
  const bytes = zipSync(Object.fromEntries(names.map((name) => [name, text('alpha '.repeat(1000))])));
  const view = new DataView(bytes.buffer);
  const directory = view.getUint32(bytes.length - 6, true);
  // The end record is the last 22 bytes and holds the directory's position at 16. Each directory
  // entry here has 46 fixed bytes and a name of 7.
  const entries = names.map((_, index) => directory + index * (46 + 7));
  // Bytes that several entries claim.
  const shared = bytes.slice();
  new DataView(shared.buffer).setUint32(entries[2]! + 42, view.getUint32(entries[1]! + 42, true), true);
  expect(ZipArchive.open(shared)).toBeNull();
  // Entries that are too large only together.
  for (const at of entries) view.setUint32(at + 24, 0.45 * 2 ** 30, true);
  const archive = ZipArchive.open(bytes)!;
  expect(names.map((name) => /too large/.test(String(attempt(() => archive.getFile(name)))))).toEqual([
    false,
    false,
    true,
  ]);
});

test('an entry that lies about its size is refused', () => {
  // The true size is 6000, so being off by one in either direction must be noticed as well.
  for (const size of [10, 5999, 6001, 4_000_000_000]) {
    const bytes = made.slice();
    const view = new DataView(bytes.buffer);
    const directory = view.getUint32(bytes.length - 6, true);
    view.setUint32(directory + 24, size, true);
    expect(() => ZipArchive.open(bytes)!.getFile('a.xml'), String(size)).toThrow('damaged');
  }
});

test('of a damaged entry, what stands before the damage is left', () => {
  const lines = Array.from({ length: 3000 }, (_, line) => `${line * line} is the square of ${line}\n`).join('');
  const bytes = zipSync({ 'a.xml': text(lines) });
  // A block of a kind that there is not.
  bytes.fill(0xff, bytes.length >> 1, (bytes.length >> 1) + 400);
  const archive = ZipArchive.open(bytes)!;
  expect(() => archive.getFile('a.xml')).toThrow();
  const rest = new TextDecoder().decode(archive.getRest('a.xml')!);
  // The damage begins halfway through the packed bytes, which is not exactly halfway through the
  // text, so only the first quarter is compared.
  expect(rest.slice(0, lines.length >> 2)).toBe(lines.slice(0, lines.length >> 2));
});
