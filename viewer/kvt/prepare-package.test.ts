/*
 * Tests the reading, repairing, restoring and scanning of office packages on small archives built
 * in memory. fflate packs and unpacks them, so the results are checked by a ZIP implementation
 * other than the one under test. Several tests patch bytes of such an archive at offsets taken
 * from readEntries or counted from its end.
 */
import { gzipSync, strToU8, unzipSync, type Zippable, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { readEntries } from './package-entries.ts';
import { preparePackage, repairPackage, restorePackage, scanDocument } from './prepare-package.ts';
import { fixTcvnText, SHY, SHY_ALIAS, vnStyles } from './tcvn-text.ts';

const types = '<Types><Default Extension="emz" ContentType="image/x-emz"/></Types>';
const pack = (files: Record<string, string | Uint8Array>): Uint8Array => {
  // The content types come first, so a test's own files start at entry 1.
  const entries = Object.entries({ '[Content_Types].xml': types, ...files });
  const zippable: Zippable = Object.fromEntries(
    entries.map(([name, data]) => [name, typeof data === 'string' ? strToU8(data) : data]),
  );
  return zipSync(zippable);
};
const unpack = (bytes: Uint8Array): Record<string, string> =>
  Object.fromEntries(Object.entries(unzipSync(bytes)).map(([name, data]) => [name, new TextDecoder().decode(data)]));

/** Puts a data descriptor behind the second entry's data, as programs do that write without looking back. */
function withDescriptor(bytes: Uint8Array): Uint8Array {
  const entries = readEntries(bytes)!;
  // The third entry's header marks the gap; everything from there on moves by 16 bytes.
  const at = entries[2]!.local;
  const result = new Uint8Array(bytes.length + 16);
  result.set(bytes.subarray(0, at));
  // Four bytes of signature and twelve of text fill the gap exactly; the flag writes one byte for
  // each character.
  result.set(strToU8('PK\x07\x08descriptor..', true), at);
  result.set(bytes.subarray(at), at + 16);
  const view = new DataView(result.buffer);
  // The directory has moved as well, so its old position needs the 16 too; the offset field lies
  // 42 bytes into each record. The first two entries stand before the gap and keep their offsets.
  for (const { central, local } of entries.slice(2)) view.setUint32(central + 16 + 42, local + 16, true);
  // Without an archive comment, the directory's offset stands 6 bytes before the end.
  view.setUint32(result.length - 6, view.getUint32(result.length - 6, true) + 16, true);
  return result;
}

test('compressed pictures are unpacked under free names, and everything that names them follows', () => {
  const bytes = withDescriptor(
    pack({
      'word/untouched.xml': '<w:p/>',
      'word/_rels/document.xml.rels':
        '<Relationships><Relationship Id="a" Target="media/one.emz"/><Relationship Id="b" Target="/word/media/Two%20x.WMZ"/>' +
        '<Relationship Id="c" TargetMode="External" Target="media/one.emz"/></Relationships>',
      'word/media/one.emz': gzipSync(strToU8('emf one')),
      'word/media/one.emf': 'taken',
      'word/media/Two x.WMZ': gzipSync(strToU8('wmf two')),
      'word/media/bad.emz': gzipSync(strToU8('cut off')).subarray(0, 22),
    }),
  );
  const fixed = preparePackage(bytes);
  const files = unpack(fixed);
  // one.emf is already taken, so the unpacked picture gets a number.
  expect(files['word/media/one-1.emf']).toBe('emf one');
  expect(files['word/media/Two x.wmf']).toBe('wmf two');
  // The truncated picture cannot be unpacked and keeps its name.
  expect(Object.keys(files)).toContain('word/media/bad.emz');
  // The external target stays, although it reads like the first one, and the escaped space stays
  // escaped.
  expect(files['word/_rels/document.xml.rels']).toBe(
    '<Relationships><Relationship Id="a" Target="media/one-1.emf"/><Relationship Id="b" Target="/word/media/Two%20x.wmf"/>' +
      '<Relationship Id="c" TargetMode="External" Target="media/one.emz"/></Relationships>',
  );
  expect(files['[Content_Types].xml']).toContain('<Default Extension="emf" ContentType="image/x-emf"/>');
  // What nobody changed travels with all that belongs to it.
  expect(files['word/untouched.xml']).toBe('<w:p/>');
  // Latin-1 turns each byte into one character, so text can be found amid packed data.
  expect(new TextDecoder('latin1').decode(fixed)).toContain('descriptor..');
});

test('what cannot be read or needs nothing comes back as it is', async () => {
  const fine = pack({ 'word/document.xml': '<w:p><w:r><w:t>fine</w:t></w:r></w:p>' });
  // Checks for the very same array, not for an equal copy.
  expect(preparePackage(fine)).toBe(fine);
  const encrypted = pack({ 'word/media/one.emz': gzipSync(strToU8('emf')) });
  const { central } = readEntries(encrypted)![1]!;
  // Sets the encryption bit in the directory's flags.
  encrypted[central + 8]! |= 1;
  for (const bytes of [encrypted, encrypted.subarray(0, 200), new Uint8Array(), strToU8('no package at all')]) {
    expect(preparePackage(bytes)).toBe(bytes);
    expect(scanDocument(bytes)).toEqual({ fonts: [], vietnamese: false });
  }
  // An entry that promises more than it can hold.
  const bomb = pack({ 'word/document.xml': `<w:p><w:r><w:t>${SHY}</w:t></w:r></w:p>` });
  // Byte 24 holds the unpacked size. 0xf0000000 is about 4 GB and below the Zip64 mark 0xffffffff,
  // so it is the budget that has to refuse it.
  new DataView(bomb.buffer).setUint32(readEntries(bomb)![1]!.central + 24, 0xf0000000, true);
  expect(preparePackage(bomb)).toBe(bomb);
});

/**
 * Quote takes its legacy font from Vn, Code replaces it with Arial, and VnRun names one only in
 * hAnsi.
 */
const styles = vnStyles(
  '<w:styles><w:docDefaults><w:rFonts w:ascii="Arial"/></w:docDefaults>' +
    '<w:style w:type="paragraph" w:styleId="Vn"><w:rPr><w:rFonts w:ascii=".VnTime"/></w:rPr></w:style>' +
    '<w:style w:type="paragraph" w:styleId="Quote"><w:basedOn w:val="Vn"/></w:style>' +
    '<w:style w:type="paragraph" w:styleId="Code"><w:basedOn w:val="Vn"/><w:rFonts w:ascii="Arial"/></w:style>' +
    '<w:style w:type="character" w:styleId="VnRun"><w:rPr><w:rFonts w:hAnsi=".VnTimeH"/></w:rPr></w:style></w:styles>',
);
const p = (style: string, ...runs: string[]): string =>
  `<w:p w:id="1"><w:pPr>${style && `<w:pStyle w:val="${style}"/>`}</w:pPr>${runs.join('')}</w:p>`;
/**
 * Every run holds one soft hyphen, which shows whether it was rewritten.
 */
const r = (properties: string): string => `<w:r><w:rPr>${properties}</w:rPr><w:t>t${SHY}</w:t></w:r>`;

test('an archive with two lists of what it holds is read by neither', () => {
  const bytes = pack({ 'word/document.xml': '<w:p/>' });
  // The usual end of 22 bytes moves back to make room for a Zip64 end of 56 bytes and a locator of
  // 20.
  const [start, end] = [bytes.length - 22, bytes.length + 56 + 20];
  const result = new Uint8Array(end);
  const view = new DataView(result.buffer);
  result.set(bytes.subarray(0, start));
  view.setUint32(start, 0x06064b50, true);
  view.setUint32(start + 56, 0x07064b50, true);
  // Points the locator at the Zip64 end. Its count and offset are still 0 and so contradict the
  // usual end.
  view.setBigUint64(start + 64, BigInt(start), true);
  result.set(bytes.subarray(start), end - 22);
  expect(readEntries(result)).toBeUndefined();
  // The same list, told twice.
  view.setUint32(start + 32, view.getUint16(end - 12, true), true);
  // Count and offset now agree. Both fields have 64 bits, but the upper halves are already 0.
  view.setUint32(start + 48, view.getUint32(end - 6, true), true);
  expect(readEntries(result)).toHaveLength(2);
});

// The last row checks that the outer paragraph's style holds again after the paragraphs nested in
// its text box.
test.each([
  ['its own legacy font', p('', r('<w:rFonts w:ascii=".VnTime"/>')), true],
  ['its own other font in a legacy paragraph', p('Vn', r('<w:rFonts w:ascii="Arial"/>')), false],
  ['only theme fonts in a legacy paragraph', p('Vn', r('<w:rFonts w:asciiTheme="minorHAnsi"/>')), true],
  ['a legacy character style', p('', r('<w:rStyle w:val="VnRun"/>')), true],
  ['nothing of its own', p('', r('')), false],
  ['a paragraph style that stands on a legacy one', p('Quote', r('')), true],
  ['a paragraph style that leaves the fonts below it', p('Code', r('')), false],
  ['an empty paragraph before it', `<w:p/>${p('Vn', r(''))}`, true],
  ['a text box before it', p('Vn', `<w:r><w:pict>${p('', '<w:r/>')}${p('', '')}</w:pict></w:r>`, r('')), true],
])('a run with %s', (_name, text, isRewritten) => {
  const fixed = fixTcvnText(text, 'word/document.xml', styles);
  // Text that needs no change gives undefined rather than the same string.
  expect(fixed).toBe(isRewritten ? text.replace(SHY, SHY_ALIAS) : undefined);
});

test('text of legacy fonts is rewritten on the way in and back on the way out', () => {
  // The Arial run has a real soft hyphen and already contains the alias. Neither may change, so
  // the way back must go by the font and not replace every alias.
  const slide =
    `<a:r><a:rPr><a:latin typeface=".VnTime"/></a:rPr><a:t>t${SHY}</a:t></a:r>` +
    `<a:r><a:rPr><a:latin typeface="Arial"/></a:rPr><a:t>soft${SHY}hyphen ${SHY_ALIAS}</a:t></a:r>`;
  const { bytes, hasAliases } = repairPackage(pack({ 'ppt/slides/slide1.xml': slide }));
  expect(hasAliases).toBe(true);
  expect(unpack(bytes)['ppt/slides/slide1.xml']).toBe(slide.replace(SHY, SHY_ALIAS));
  expect(unpack(restorePackage(bytes))['ppt/slides/slide1.xml']).toBe(slide);
});

test('a scan finds the fonts in use and Vietnamese text', async () => {
  const scan = scanDocument(
    pack({
      'word/document.xml':
        '<w:rFonts w:ascii="Arial" w:hAnsi=" Liberation &amp; Co "/><w:rFonts w:ascii="Arial"/><w:t>người</w:t>',
      'word/theme/theme1.xml': `<a:latin typeface="+mn-lt"/><a:ea typeface="${'x'.repeat(80)}"/><a:font script="Thai" typeface="Unused"/>`,
      'xl/styles.xml': '<name val="Carlito"/>',
    }),
  );
  // Names come once each, trimmed and with entities decoded. The theme reference +mn-lt, the name
  // of 80 characters and the font listed for a script are left out.
  expect(scan).toEqual({ fonts: ['Arial', 'Liberation & Co', 'Carlito'], vietnamese: true });
});
