import { heap, native, resultAt } from './engine.ts';

/** The numbers of `FaceInfo` in the order in which the module lists them. */
const fields = [
  'num_faces',
  'num_glyphs',
  'face_flags',
  'style_flags',
  'units_per_EM',
  'ascender',
  'descender',
  'height',
  'max_advance_width',
  'underline_position',
  'underline_thickness',
  'xMin',
  'yMin',
  'xMax',
  'yMax',
  'charmaps',
  'has_hhea',
  'hhea_Ascender',
  'hhea_Descender',
  'hhea_lineGap',
  'italicAngle',
  'has_os2',
  'os2_version',
  'os2_xAvgCharWidth',
  'os2_usWeightClass',
  'os2_usWidthClass',
  'os2_fsType',
  'os2_ySubscriptXSize',
  'os2_ySubscriptYSize',
  'os2_ySubscriptXOffset',
  'os2_ySubscriptYOffset',
  'os2_ySuperscriptXSize',
  'os2_ySuperscriptYSize',
  'os2_ySuperscriptXOffset',
  'os2_ySuperscriptYOffset',
  'os2_yStrikeoutSize',
  'os2_yStrikeoutPosition',
  'os2_sFamilyClass',
  'os2_ulUnicodeRange1',
  'os2_ulUnicodeRange2',
  'os2_ulUnicodeRange3',
  'os2_ulUnicodeRange4',
  'os2_fsSelection',
  'os2_usFirstCharIndex',
  'os2_usLastCharIndex',
  'os2_sTypoAscender',
  'os2_sTypoDescender',
  'os2_sTypoLineGap',
  'os2_usWinAscent',
  'os2_usWinDescent',
  'os2_ulCodePageRange1',
  'os2_ulCodePageRange2',
  'os2_sxHeight',
  'os2_sCapHeight',
] as const;

type Field = (typeof fields)[number];

/**
 * What a face says about itself, in units of the font: the values of FreeType's face record, of the tables `hhea` and
 * `OS/2` under their names there, and the italic angle in 1/65536 degree. A table that is missing gives zeros.
 */
export interface FaceInfo extends Record<Field, number> {
  family_name: string;
  style_name: string;
  postscript_name: string;
  os2_panose: number[];
  isBold: boolean;
  isItalic: boolean;
  isFixedWidth: boolean;
  /** The face has a Unicode character map. */
  isUnicode: boolean;
  /** The face has a character map of symbols, whose codes lie from U+F000 to U+F0FF. */
  isSymbol: boolean;
}

/** One record of the name table. `nameId` 1 is the family, 2 the style, 4 the full name, 6 the PostScript name. */
export interface FaceName {
  platformId: number;
  encodingId: number;
  languageId: number;
  nameId: number;
  text: string;
}

const utf8 = new TextDecoder('utf-8');
const utf16 = new TextDecoder('utf-16be');
const roman = new TextDecoder('macintosh');

function readText(place: number): string {
  if (!place) return '';
  return utf8.decode(heap.bytes.slice(place, heap.bytes.indexOf(0, place)));
}

export function readFaceInfo(face: number): FaceInfo {
  const info = { os2_panose: [] as number[] } as unknown as FaceInfo;
  const at = resultAt;
  if (face) native.face_info(face);
  const valueAt = (index: number) => (face ? heap.ints[at + index]! : 0);
  fields.forEach((field, index) => {
    info[field] = field.startsWith('os2_ul') ? valueAt(index) >>> 0 : valueAt(index);
  });
  for (let index = 0; index < 10; index++) info.os2_panose.push(valueAt(fields.length + index));
  info.isItalic = (info.style_flags & 1) !== 0;
  info.isBold = (info.style_flags & 2) !== 0;
  info.isFixedWidth = (info.face_flags & 4) !== 0;
  info.isUnicode = (info.charmaps & 1) !== 0;
  info.isSymbol = (info.charmaps & 2) !== 0;
  const text = (which: number) => (face ? readText(native.face_text(face, which)) : '');
  info.family_name = text(0);
  info.style_name = text(1);
  info.postscript_name = text(2);
  return info;
}

export function readFaceNames(face: number): FaceName[] {
  const names: FaceName[] = [];
  const count = face && native.face_name_count(face);
  for (let index = 0; index < count; index++) {
    if (native.face_name(face, index) !== 0) continue;
    const [platformId, encodingId, languageId, nameId, place, length] = heap.ints.subarray(resultAt, resultAt + 6);
    const bytes = heap.bytes.slice(place, place! + length!);
    const text = (platformId === 1 ? roman : utf16).decode(bytes);
    names.push({ platformId: platformId!, encodingId: encodingId!, languageId: languageId!, nameId: nameId!, text });
  }
  return names;
}
