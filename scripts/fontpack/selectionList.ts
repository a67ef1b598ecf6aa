// Makes the font-selection list of the pack: what each face says of itself, and which characters each family has.
import { readFileSync } from 'node:fs';
import { type FontFace, FT_CreateLibrary, FT_Done_Library, FT_Open_Face, loadFontEngine } from '#fontengine/index.ts';
import { encodeCoverage } from '#pravik/common/fonts/selection/coverage.ts';
import { type FontRecord, writeRecords } from '../../viewer/fonts/font-records.ts';

export interface PackFace {
  /** The file in the pack, and where its bytes are now. */
  file: string;
  path: string;
  /** The office font that the family stands in for. */
  office?: string | undefined;
  /** The classification to give it in place of its own, in hexadecimal. */
  panose?: string | undefined;
  /** The characters that other faces have, too, are not listed. */
  isLast?: boolean | undefined;
}

/** The em of the list's measures, whatever that of the font is: so they can be compared. */
const em = 2048;

/** How often letters stand in running text, in thousandths: the older meaning of a font's average width. */
const letterWeights = [
  64, 14, 27, 35, 100, 20, 14, 42, 63, 3, 6, 35, 20, 56, 56, 17, 4, 49, 56, 71, 31, 10, 18, 3, 18, 2,
];
const spaceWeight = 166;

/** The bits of code pages, and a letter that only a font for it has. */
const codePageLetters: readonly (readonly [number, string])[] = [
  [0, 'é'],
  [1, 'ř'],
  [2, 'ж'],
  [3, 'α'],
  [4, 'ğ'],
  [5, 'א'],
  [6, 'ب'],
  [7, 'ģ'],
  [8, 'ằ'],
  [16, 'ก'],
  [17, 'あ'],
  [18, '们'],
  [19, '가'],
  [20, '們'],
  [21, '가'],
];

/** The code pages that a face serves. What fonts claim themselves is often too much. */
function codePages(face: FontFace): number {
  return codePageLetters.reduce(
    (pages, [bit, letter]) => (face.getGlyph(letter.codePointAt(0)!) ? pages | (1 << bit) : pages & ~(1 << bit)),
    face.info.os2_ulCodePageRange1,
  );
}

function averageWidth(face: FontFace): number {
  const widthOf = (code: number): number => {
    const glyph = face.getGlyph(code);
    return glyph ? face.getAdvance(glyph) : 0;
  };
  if (!face.getGlyph(0x61)) return face.info.os2_xAvgCharWidth;
  const letters = letterWeights.reduce((sum, weight, letter) => sum + weight * widthOf(0x61 + letter), 0);
  return (letters + spaceWeight * widthOf(0x20)) / 1000;
}

function recordRest(face: FontFace, { file, panose: given }: PackFace): Uint8Array {
  const { info } = face;
  const panose = given ? Uint8Array.from(given.match(/../g)!, (byte) => Number.parseInt(byte, 16)) : info.os2_panose;
  const path = new TextEncoder().encode(file);
  const rest = new Uint8Array(4 + path.length + 76);
  const view = new DataView(rest.buffer);
  let at = 0;
  const long = (value: number): void => {
    view.setUint32(at, value >>> 0, true);
    at += 4;
  };
  const short = (value: number): void => {
    view.setUint16(at, value & 0xffff, true);
    at += 2;
  };
  const bytes = (list: ArrayLike<number>): void => {
    rest.set(list, at);
    at += list.length;
  };
  const measure = (value: number): void => short(Math.round((value * em) / info.units_per_EM));
  long(path.length);
  bytes(path);
  for (const value of [0, info.isItalic, info.isBold, info.isFixedWidth, panose.length]) long(Number(value));
  bytes(panose);
  long(info.os2_ulUnicodeRange1);
  long(info.os2_ulUnicodeRange2);
  long(info.os2_ulUnicodeRange3);
  long(info.os2_ulUnicodeRange4);
  long(codePages(face));
  long(info.os2_ulCodePageRange2);
  short(info.os2_usWeightClass);
  short(info.os2_usWidthClass);
  short(info.os2_sFamilyClass);
  short(1);
  measure(averageWidth(face));
  measure(info.hhea_Ascender);
  measure(info.hhea_Descender);
  measure(info.hhea_lineGap);
  measure(info.os2_sxHeight);
  measure(info.os2_sCapHeight);
  short(info.os2_fsType);
  return rest;
}

/** The bytes of the list for these faces. */
export async function makeSelectionList(faces: readonly PackFace[]): Promise<Uint8Array> {
  await loadFontEngine();
  const library = FT_CreateLibrary();
  const records: FontRecord[] = [];
  const characters = new Map<string, Uint32Array>();
  for (const pack of faces) {
    const { file, path, office } = pack;
    const data = new Uint8Array(readFileSync(path));
    const face = library && FT_Open_Face(library, { data, size: data.length }, 0);
    if (!face) throw new Error(`${file} is no font`);
    const name = face.info.family_name;
    records.push({ name, names: office ? [office] : [], rest: recordRest(face, pack) });
    if (!characters.has(name)) {
      const own = face.getCharacters();
      const known = new Set(pack.isLast ? [...characters.values()].flatMap((codes) => [...codes]) : []);
      characters.set(
        name,
        own.filter((code) => !known.has(code)),
      );
    }
    face.close();
  }
  if (library) FT_Done_Library(library);
  return writeRecords(records, encodeCoverage(characters));
}
