/*
 * Builds small embedded objects in memory, some as compound files and some as bare zip archives,
 * and checks which name and bytes come out of them and what replacing their content leaves. The
 * byte helpers feed the table of cases, which one parameterised test runs through. The later tests
 * make their own objects and read the results back, the last through CompoundFile.
 */
import { expect, test } from 'vitest';
import { ZipArchive } from '#pravik/common/base/zip/ZipArchive.ts';
import { CompoundFile } from './CompoundFile.ts';
import { embeddedFile, replaceEmbeddedFile } from './embeddedFile.ts';
import { type CompoundFolder, writeCompoundFile } from './writeCompoundFile.ts';

const text = (letters: string): number[] => [...new TextEncoder().encode(letters), 0];
/**
 * Four bytes, the lowest first; the upper two stay zero, so lengths must be below 65536. 300 gives
 * 44, 1, 0, 0.
 */
const size = (length: number): number[] => [length & 255, length >> 8, 0, 0];
/**
 * The count in front is of UTF-16 units, not of bytes, and no zero ends the letters: 'я.txt' has a
 * count of 5 and then 10 bytes.
 */
const wide = (letters: string): number[] => [
  ...size(letters.length),
  ...Array.from(letters).flatMap((letter) => [letter.charCodeAt(0) & 255, letter.charCodeAt(0) >> 8]),
];

/** A file as it is packed with its names. */
function packed(name: string, content: string, wideName = ''): Uint8Array {
  const path = text('C:\\old\\place');
  // The content loses the zero that text() adds, so 'hello' counts 5 bytes, while the path keeps
  // its own and counts 13.
  const bytes = text(content).slice(0, -1);
  const others = wideName ? [...wide('C:\\old'), ...wide(wideName), ...wide('C:\\old')] : [];
  const inner = [
    2,
    0,
    ...text(name),
    ...path,
    0,
    0,
    3,
    0,
    ...size(path.length),
    ...path,
    ...size(bytes.length),
    ...bytes,
  ];
  // The leading size covers only the inner part; the wide names stand behind it, uncounted.
  return new Uint8Array([...size(inner.length), ...inner, ...others]);
}

function zip(name: string): Uint8Array {
  const archive = new ZipArchive();
  archive.addFile(name, new Uint8Array(3));
  return archive.save();
}

/**
 * The size counts the closing zero too: 6 for 'Sheet'.
 */
const about = new Uint8Array([...new Array<number>(28).fill(0), ...size(6), ...text('Sheet')]);
const pdf = new Uint8Array(text('%PDF-1.7'));

const cases: readonly (readonly [string, CompoundFolder | Uint8Array, string | null, string])[] = [
  ['a packed file has its own name', { '\x01Ole10Native': packed('a.txt', 'hello') }, null, 'a.txt'],
  ['in letters of any script', { '\x01Ole10Native': packed('?.txt', 'hello', 'я.txt') }, null, 'я.txt'],
  ['and leads into no folder', { '\x01Ole10Native': packed('..\\..\\a.txt', 'hello') }, null, 'a.txt'],
  ['a package is called after its program', { Package: zip('xl/a.xml'), '\x01CompObj': about }, null, 'Sheet.xlsx'],
  ['other contents tell their kind', { CONTENTS: pdf }, '/word/embeddings/oleObject1.bin', 'Object.pdf'],
  ['an old file is the object itself', { Workbook: pdf }, null, 'Object.xls'],
  ['a bare file has the name of its part', zip('word/a.xml'), '/ppt/embeddings/My_Text.docx', 'My Text.docx'],
];

test.each(cases)('embedded files: %s', (_what, object, part, name) => {
  const bytes = object instanceof Uint8Array ? object : writeCompoundFile(object);
  expect(embeddedFile(bytes, part).name).toBe(name);
});

test('an embedded file comes out as it went in, and a damaged one as it is', () => {
  const whole = writeCompoundFile({ '\x01Ole10Native': packed('a.txt', 'hello') });
  expect(new TextDecoder().decode(embeddedFile(whole, null).bytes)).toBe('hello');
  // 600 bytes keep the whole header of 512, so the signature is still found and the damage shows
  // only behind it.
  const damaged = whole.subarray(0, 600);
  expect(embeddedFile(damaged, null)).toEqual({ name: 'Object.bin', bytes: damaged });
});

test('an edited workbook takes the place of the old one, whose picture goes; the object keeps its class', () => {
  const classId = '20080200000000c0000000000000460f'.slice(0, 32);
  const [old, edited] = [zip('xl/workbook.xml'), new Uint8Array([1, 2, 3])];
  const object = writeCompoundFile({ Package: old, '\x02OlePres000': old, '\x03ObjInfo': old }, classId);
  const file = new CompoundFile(replaceEmbeddedFile(object, edited)!);
  expect(file.root.classId).toBe(classId);
  // Sorted, because the order of children follows the directory's tree; '\x03' comes before 'P'.
  expect(file.root.children.map(({ name }) => name).sort()).toEqual(['\x03ObjInfo', 'Package']);
  expect(file.read('Package')).toEqual(edited);
  // A bare archive has no container to keep, so the very same edited array comes back.
  expect(replaceEmbeddedFile(old, edited)).toBe(edited);
  expect(replaceEmbeddedFile(writeCompoundFile({ Workbook: old }), edited)).toBeNull();
});
