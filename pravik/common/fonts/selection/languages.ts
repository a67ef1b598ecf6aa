export const LanguagesFontSelectTypes = {
  Unknown: 0,
  Greek: 1,
  Cyrillic: 2,
  Vietnamese: 3,
  Hebrew: 4,
  Arabic: 5,
  Thai: 6,
  Korean: 7,
  Japanese: 8,
  ChineseTraditional: 9,
  ChineseSimplified: 10,
} as const;

/** A language or script whose texts need a font that serves it. */
export interface LanguageEntry {
  Type: number;
  /** The code pages that say that a font serves it, in two words. */
  CodePage1Mask: number;
  CodePage2Mask: number;
  /** All of the code pages are needed, not just one. */
  FullSupportPages: boolean;
  DefaultFont: string;
  checkChar(unit: number): boolean;
}

const { Greek, Cyrillic, Vietnamese, Hebrew, Arabic, Thai, Korean, Japanese, ChineseTraditional, ChineseSimplified } =
  LanguagesFontSelectTypes;

const between =
  (...ranges: readonly (readonly [number, number])[]) =>
  (unit: number): boolean =>
    ranges.some(([first, last]) => unit >= first && unit <= last);

const ideographs = [
  [0x2e80, 0x2fdf],
  [0x3000, 0x303f],
  [0x3190, 0x319f],
  [0x3200, 0x33ff],
  [0x3400, 0x4dbf],
  [0x4e00, 0x9fff],
  [0xf900, 0xfaff],
  [0xfe30, 0xfe4f],
  [0xff00, 0xffef],
] as const;

function entry(
  Type: number,
  codePageBits: readonly number[],
  DefaultFont: string,
  checkChar: (unit: number) => boolean,
): LanguageEntry {
  const CodePage1Mask = codePageBits.reduce((mask, bit) => (mask | (1 << bit)) >>> 0, 0);
  return { Type, CodePage1Mask, CodePage2Mask: 0, FullSupportPages: false, DefaultFont, checkChar };
}

/**
 * In rising order of preference: of the languages that a text may be in, the last counts. Ideographs alone are Chinese;
 * with kana they are Japanese, with Hangul Korean, with Bopomofo the Chinese of Taiwan.
 */
export const languages: readonly LanguageEntry[] = [
  entry(Greek, [3], 'Arimo', between([0x370, 0x3ff], [0x1f00, 0x1fff])),
  entry(Cyrillic, [2], 'Arimo', between([0x400, 0x52f])),
  entry(
    Vietnamese,
    [8],
    'Arimo',
    between(
      [0x102, 0x103],
      [0x110, 0x111],
      [0x128, 0x129],
      [0x168, 0x169],
      [0x1a0, 0x1a1],
      [0x1af, 0x1b0],
      [0x1ea0, 0x1ef9],
    ),
  ),
  entry(Hebrew, [5], 'Arimo', between([0x590, 0x5ff], [0xfb1d, 0xfb4f])),
  entry(Arabic, [6], 'Noto Naskh Arabic', between([0x600, 0x6ff], [0x750, 0x77f], [0xfb50, 0xfdff], [0xfe70, 0xfeff])),
  entry(Thai, [16], 'Noto Sans Thai', between([0xe00, 0xe7f])),
  entry(
    Korean,
    [19, 21],
    'Droid Sans Fallback',
    between([0x1100, 0x11ff], [0x3130, 0x318f], [0xac00, 0xd7af], ...ideographs),
  ),
  entry(Japanese, [17], 'Droid Sans Fallback', between([0x3040, 0x30ff], [0x31f0, 0x31ff], ...ideographs)),
  entry(ChineseTraditional, [20], 'Droid Sans Fallback', between([0x3100, 0x312f], [0x31a0, 0x31bf], ...ideographs)),
  entry(ChineseSimplified, [18], 'Droid Sans Fallback', between(...ideographs)),
];
