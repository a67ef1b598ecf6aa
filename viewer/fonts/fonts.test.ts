/*
 * Tests how the user's fonts are read, sorted and put into the font list, and how font names in
 * EMF and WMF pictures are replaced. Fonts and pictures are built in memory with just the fields
 * that the tests need. What font() builds goes through readFontFacts into prepareLocalFonts or
 * recordFor; pictures go through the rename functions, which are to return undefined when there is
 * nothing to replace.
 */
import { expect, test } from 'vitest';
import { renameEmfFonts } from './emf-fonts.ts';
import { readFontFacts } from './font-facts.ts';
import { readRecords, recordFor, withPath, writeRecords } from './font-records.ts';
import { prepareLocalFonts, slotOfStyle, withheldFonts } from './local-fonts.ts';
import { renameWmfFonts } from './wmf-fonts.ts';

interface FontOptions {
  bold?: boolean;
  fsType?: number;
  /** The last character that the font has, from the space on. */
  last?: number;
}

/** A font file with the tables that tell what it is. */
function font({ bold = false, fsType = 0, last = 0x1eff }: FontOptions = {}): Uint8Array {
  // Tag, size in bytes and writer of each table. There is no post table, so the font never counts
  // as fixed.
  const tables: [string, number, (view: DataView) => void][] = [
    [
      'OS/2',
      96,
      (view) => {
        view.setUint16(0, 4);
        view.setInt16(2, -5);
        view.setUint16(4, bold ? 700 : 400);
        view.setUint16(8, fsType);
        view.setUint8(32, 2);
        // Bit 29 is set, so the font claims Vietnamese whatever its last character is; recordFor
        // has to correct that.
        view.setUint32(42, 0xe0000001);
        view.setUint16(62, bold ? 0x20 : 0x40);
        view.setUint32(78, 1);
        view.setInt16(88, 1409);
      },
    ],
    [
      'cmap',
      40,
      (view) => {
        // One map for platform 3, encoding 10, at byte 12 in format 12. Its single group runs from
        // the space to last: 0x1eff takes in all Vietnamese letters, 0x17f stops before Ơ, Ư and
        // the block from U+1EA0.
        view.setUint16(2, 1);
        view.setUint16(4, 3);
        view.setUint16(6, 10);
        view.setUint32(8, 12);
        view.setUint16(12, 12);
        view.setUint32(24, 1);
        view.setUint32(28, 32);
        view.setUint32(32, last);
        view.setUint32(36, 1);
      },
    ],
    ['head', 54, () => {}],
    ['hhea', 36, (view) => view.setInt16(6, -434)],
  ];
  const directory = 12 + 16 * tables.length;
  const bytes = new Uint8Array(directory + tables.reduce((sum, [, size]) => sum + size, 0));
  const view = new DataView(bytes.buffer);
  view.setUint32(0, 0x00010000);
  view.setUint16(4, tables.length);
  let at = directory;
  tables.forEach(([tag, size, write], index) => {
    bytes.set(new TextEncoder().encode(tag), 12 + 16 * index);
    view.setUint32(12 + 16 * index + 8, at);
    view.setUint32(12 + 16 * index + 12, size);
    // Each writer sees its own table alone, so its offsets are those of the table, not of the
    // file.
    write(new DataView(bytes.buffer, at, size));
    at += size;
  });
  return bytes;
}

// SemiBold contains bold, yet gets no slot, because other weights are ruled out first.
test.each([
  ['Bold Oblique', 'BoldItalic'],
  ['bold', 'Bold'],
  ['Italic', 'Italic'],
  ['', 'Regular'],
  ['SemiBold', undefined],
  ['Light Italic', undefined],
])('the style %o goes to the slot %o', (style, slot) => {
  expect(slotOfStyle(style)).toBe(slot);
});

test('user fonts are sorted into families; what is left out is told', () => {
  const first = font();
  const collection = new TextEncoder().encode('ttcf00000000');
  const fonts = [
    { family: ' Own ', data: first },
    { family: 'OWN', style: 'Regular', data: font() },
    { family: 'own', data: font({ bold: true, fsType: 2 }) },
    { family: 'Old', data: font({ last: 0x17f }) },
    { family: 'Old', style: 'Black', data: font() },
    { family: 'Set', data: collection },
    { family: '', data: font() },
    { family: 'Text', data: new TextEncoder().encode('not a font, but long enough to hold one') },
  ];
  // The second Regular font of Own is dropped without a word, as the slot is taken. The bold one
  // has fsType 2, which keeps the whole family out of a PDF.
  const { families, embeddable, skipped } = prepareLocalFonts(fonts, { vietnamese: true });
  expect(families.map(({ name, styles }) => [name, [...styles.keys()]])).toEqual([['Own', ['Regular', 'Bold']]]);
  expect(families[0]!.styles.get('Regular')).toBe(first);
  expect(embeddable).toEqual([false]);
  // The lack of Vietnamese letters is told last, since families are checked only after all files
  // are sorted.
  expect(skipped).toEqual([
    'Old Black: other weight',
    'Set: font collection (.ttc) is not supported',
    '?: not a font file',
    'Text: not a font file',
    'Old: lacks Vietnamese letters, the pack font stays',
  ]);
  const all = prepareLocalFonts(fonts, {});
  expect(all.families).toHaveLength(2);
  // Of those that pages use, the PDF has the text of these in others.
  expect(withheldFonts(all, new Set([first]))).toEqual(['Own']);
  expect(withheldFonts(all, new Set([undefined, ...all.families[1]!.styles.values()]))).toEqual([]);
});

test('a font list is written as it was read, and a new record says what its file says', () => {
  // An empty path, then 80 bytes of 0xee: whatever recordFor leaves alone still shows 0xee
  // afterwards.
  const template = withPath(new Uint8Array(4 + 80).fill(0xee).fill(0, 0, 4), 'pack/arial.ttf');
  const list = writeRecords([{ name: 'Arial', names: ['Ärial'], rest: template }], new Uint8Array([1, 2, 3]));
  const { records, tail } = readRecords(list);
  expect(records).toEqual([{ name: 'Arial', names: ['Ärial'], rest: template }]);
  expect(writeRecords(records, tail)).toEqual(list);
  // A record needs at least 12 bytes for its three numbers, so 3, 11 and -1 are too small; the
  // list's own length runs past its end.
  for (const length of [3, 11, -1, list.length]) {
    const broken = list.slice();
    new DataView(broken.buffer).setInt32(4, length, true);
    expect(() => readRecords(broken)).toThrow('bad record length in g_fonts_selection_bin');
  }

  const rest = recordFor(template, 'own.ttf', readFontFacts(font({ bold: true, fsType: 8, last: 0x17f }))!);
  const view = new DataView(rest.buffer, 4 + 'own.ttf'.length);
  expect(view.byteLength).toBe(80);
  // Positions 0 and 16 are left alone by recordFor. At 30, 0xe0000001 loses bit 29 and becomes
  // 0xc0000001.
  const words = [0, 4, 8, 12, 16, 30, 46].map((at) => view.getUint32(at, true));
  // The bit for Vietnamese is gone: the font lacks most of its letters.
  expect(words).toEqual([0xeeeeeeee, 0, 1, 0, 0xeeeeeeee, 0xc0000001, 1]);
  // The expected -0x1112 is 0xeeee read as a signed number, the template's filling.
  const halves = [54, 60, 62, 66, 72, 74, 76].map((at) => view.getInt16(at, true));
  expect(halves).toEqual([700, -0x1112, -5, -434, 1409, 8, -0x1112]);
  const other = recordFor(template, 'own.ttf', { ...readFontFacts(font())!, os2: undefined });
  expect(new DataView(other.buffer, 11).getUint32(30, true)).toBe(0xeeeeeeee);
});

const utf16 = (text: string): number[] => [...text].flatMap((letter) => [letter.charCodeAt(0), 0]);

function emfRecord(type: number, data: number[]): Uint8Array {
  const bytes = new Uint8Array(8 + 4 * Math.ceil(data.length / 4));
  const view = new DataView(bytes.buffer);
  view.setUint32(0, type, true);
  view.setUint32(4, bytes.length, true);
  bytes.set(data, 8);
  return bytes;
}

const int32 = (...values: number[]): number[] => [...new Uint8Array(new Int32Array(values).buffer)];

function emf(...records: Uint8Array[]): Uint8Array {
  // 8 + 32 + 12 + 36 bytes make a header of 88, where the first record begins. The size at 48 is
  // filled in once all records are joined.
  const header = emfRecord(1, [...new Array(32).fill(0), ...int32(0x464d4520, 0x10000, 0), ...new Array(36).fill(0)]);
  const bytes = new Uint8Array(Buffer.concat([header, ...records]));
  new DataView(bytes.buffer).setUint32(48, bytes.length, true);
  return bytes;
}

const fontRecord = (face: string): Uint8Array =>
  emfRecord(82, [...new Array(32).fill(1), ...utf16(face.padEnd(32, '\0'))]);
const faceOf = (bytes: Uint8Array, at: number): string =>
  new TextDecoder('utf-16le').decode(bytes.subarray(at, at + 64)).replace(/\0.*$/s, '');

test('font records of an EMF picture name the substitutes', () => {
  const names: Record<string, string> = { Euclid: 'Times', Long: 'x'.repeat(32), Odd: 'Schrift ä', Same: 'Same' };
  const rename = (face: string): string | undefined => names[face];
  const picture = emf(fontRecord('Euclid'), fontRecord('Long'), emfRecord(14, []), fontRecord('Euclid'));
  const before = picture.slice();
  const renamed = renameEmfFonts(picture, rename)!;
  // A font record takes 104 bytes and the one of type 14 takes 8, hence 192 and 304. Type 14 ends
  // the picture, so the Euclid after it keeps its name. Long stays, since 32 letters leave no room
  // for a closing zero.
  expect([88, 192, 304].map((at) => faceOf(renamed, at + 40))).toEqual(['Times', 'Long', 'Euclid']);
  expect(picture).toEqual(before);
  // No substitute, one too long, one with a letter outside ASCII, and one equal to the old name:
  // each leaves the picture as it is.
  for (const face of ['Arial', 'Long', 'Odd', 'Same']) {
    expect(renameEmfFonts(emf(fontRecord(face)), rename), face).toBeUndefined();
  }
  expect(renameEmfFonts(new Uint8Array(200), rename)).toBeUndefined();
});

test('a longer name makes a font object of the extended records longer, and all that holds it', () => {
  // The sizes are 12 bytes of record header, 24 of font fields and 4 for the two letters; the last
  // field, 2, counts the letters.
  const object = [0x08, 0x40, 0x00, 0x06, ...int32(36 + 4, 24 + 4), ...int32(1, 0, 0, 0, 0, 2), ...utf16('MT')];
  const next = [0x02, 0x40, 0x00, 0x00, ...int32(12, 0)];
  const comment = emfRecord(70, [...int32(4 + object.length + next.length, 0x2b464d45), ...object, ...next]);
  const renamed = renameEmfFonts(emf(comment, emfRecord(14, [])), () => 'Latin Modern')!;
  const view = new DataView(renamed.buffer);
  // 12 letters in place of 2 add 20 bytes, and the file, the comment and the object all have to
  // grow by them.
  const grown = 2 * ('Latin Modern'.length - 2);
  expect(view.getUint32(48, true)).toBe(renamed.length);
  expect(view.getUint32(88 + 4, true)).toBe(comment.length + grown);
  expect(new TextDecoder('utf-16le').decode(renamed.subarray(88 + 16 + 36, 88 + 16 + 36 + 24))).toBe('Latin Modern');
  expect(view.getUint16(88 + 16 + 36 + 24, true)).toBe(0x4002);
  expect(view.getUint32(renamed.length - 8, true)).toBe(14);
});

test('font records of a WMF picture name the substitutes', () => {
  const face = [...new TextEncoder().encode('MT Extra'), 0, 0];
  // WMF sizes count 16-bit words: 6 + 18 + 10 bytes make 17. The second zero after the face keeps
  // the length even.
  const record = [...int32((6 + 18 + face.length) / 2), 0xfb, 0x02, ...new Array(18).fill(1), ...face];
  const header = [1, 0, 9, 0, 0, 3, ...int32((18 + record.length + 6) / 2), 1, 0, ...int32(record.length / 2), 0, 0];
  const picture = new Uint8Array([...header, ...record, 3, 0, 0, 0, 0, 0]);
  const renamed = renameWmfFonts(picture, (name) => (name === 'MT Extra' ? 'Latin Modern Math' : undefined))!;
  const view = new DataView(renamed.buffer);
  expect(view.getUint32(6, true)).toBe(renamed.length / 2);
  expect(new TextDecoder().decode(renamed.subarray(18 + 24, -6))).toBe('Latin Modern Math\0');
  expect(renameWmfFonts(picture, () => undefined)).toBeUndefined();
});
