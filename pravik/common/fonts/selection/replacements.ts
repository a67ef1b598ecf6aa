import { codePoint as dingbat } from 'dingbat-to-unicode';
import type { SignSize } from '../types.ts';

// Fonts whose characters stand at places of other ones. Without such a font its text is shown in an ordinary one, with
// each code replaced by the character that it showed.

/** What a code of such a font shows, by the code's low byte. */
export type GlyphReplacement = ReadonlyMap<number, number>;

export interface FontReplacement {
  /** The font that shows the characters. */
  family: string;
  map: GlyphReplacement;
  /** How large characters are in the original, where the font that shows them has them in another size. */
  sizes?: ReadonlyMap<number, SignSize>;
}

/** Angle brackets of mathematics, not the wide ones of Chinese text. */
const mathBrackets: Readonly<Record<number, number>> = { 12296: 0x27e8, 12297: 0x27e9 };

const sizesOf = (signs: Readonly<Record<string, readonly [number, number]>>): ReadonlyMap<number, SignSize> =>
  new Map(Object.entries(signs).map(([sign, [width, ink]]) => [sign.codePointAt(0)!, { width, ink }]));

/** The signs that lists have most: the room that each takes, and how wide it is drawn. */
const wingdingsSizes = sizesOf({
  '●': [0.763, 0.579],
  '■': [0.763, 0.579],
  '🞏': [0.763, 0.579],
  '❑': [0.763, 0.65],
  '◆': [0.847, 0.745],
  '❖': [0.915, 0.723],
  '▪': [0.462, 0.293],
  '⮚': [0.797, 0.627],
  '✓': [0.828, 0.678],
  '🗶': [0.828, 0.678],
  '🡪': [1, 0.812],
  '☺': [0.89, 0.78],
});
const symbolSizes = sizesOf({ '•': [0.46, 0.36] });
const webdingsSizes = sizesOf({ '⬤': [1, 0.85] });

/** Characters that every device shows as text, in place of ones that some show as coloured pictures. */
const plainSigns: readonly (readonly [number, number])[] = [
  [0x6c, 0x25cf],
  [0x6e, 0x25a0],
];

const lowBytes = Array.from({ length: 0x100 - 0x20 }, (_, index) => index + 0x20);

const symbolMap = (typeface: string): GlyphReplacement =>
  new Map(
    lowBytes.flatMap((code) => {
      const shown = dingbat(typeface, code)?.codePoint;
      return shown === undefined ? [] : [[code, mathBrackets[shown] ?? shown] as const];
    }),
  );

/** Runs of codes that show consecutive characters: first code, last code, first character. */
function runs(...list: readonly (readonly [number, number, number])[]): GlyphReplacement {
  const map = new Map<number, number>([[0x20, 0x20]]);
  for (const [first, last, shown] of list)
    for (let code = first; code <= last; code++) map.set(code, shown + code - first);
  return map;
}

/** The dingbats of PostScript printers. */
const zapfMap = (): GlyphReplacement =>
  runs(
    [0x21, 0x24, 0x2701],
    [0x25, 0x25, 0x260e],
    [0x26, 0x29, 0x2706],
    [0x2a, 0x2a, 0x261b],
    [0x2b, 0x2b, 0x261e],
    [0x2c, 0x47, 0x270c],
    [0x48, 0x48, 0x2605],
    [0x49, 0x6b, 0x2729],
    [0x6c, 0x6c, 0x25cf],
    [0x6d, 0x6d, 0x274d],
    [0x6e, 0x6e, 0x25a0],
    [0x6f, 0x72, 0x274f],
    [0x73, 0x73, 0x25b2],
    [0x74, 0x74, 0x25bc],
    [0x75, 0x75, 0x25c6],
    [0x76, 0x76, 0x2756],
    [0x77, 0x77, 0x25d7],
    [0x78, 0x7e, 0x2758],
    [0xa1, 0xa7, 0x2761],
    [0xa8, 0xa8, 0x2663],
    [0xa9, 0xa9, 0x2666],
    [0xaa, 0xaa, 0x2665],
    [0xab, 0xab, 0x2660],
    [0xac, 0xb5, 0x2460],
    [0xb6, 0xd4, 0x2776],
    [0xd5, 0xd5, 0x2192],
    [0xd6, 0xd7, 0x2194],
    [0xd8, 0xef, 0x2798],
    [0xf1, 0xfe, 0x27b1],
  );

/** The equation signs of old formula editors. */
const mathExtraMap = (): GlyphReplacement =>
  new Map([
    [0x4b, 0x2026],
    [0x4c, 0x22ef],
    [0x4d, 0x22ee],
    [0x4e, 0x22f0],
    [0x4f, 0x22f1],
    [0x68, 0x210f],
    [0x6c, 0x2113],
    [0x6d, 0x2213],
    [0x6f, 0x2218],
  ]);

// The code of the Vietnamese fonts whose names begin with ".Vn", and the letters that it shows.
const vietnameseCodes = [...'µ¸¶·¹¨»¾¼½Æ©ÇÊÈÉË®ÌÐÎÏÑªÒÕÓÔÖ×ÝØÜÞßãáâä«åèæçé¬êíëìîïóñòô\u00adõøö÷ùúýûüþ¡¢£¤¥¦§'];
const vietnameseLetters = [...'àáảãạăằắẳẵặâầấẩẫậđèéẻẽẹêềếểễệìíỉĩịòóỏõọôồốổỗộơờớởỡợùúủũụưừứửữựỳýỷỹỵĂÂÊÔƠƯĐ'];

function vietnameseMap(isCapital: boolean): GlyphReplacement {
  const shown = (letter: string): number => (isCapital ? letter.toUpperCase() : letter).codePointAt(0)!;
  const map = new Map(vietnameseCodes.map((code, index) => [code.charCodeAt(0), shown(vietnameseLetters[index]!)]));
  if (isCapital) for (let code = 0x61; code <= 0x7a; code++) map.set(code, code - 0x20);
  return map;
}

const symbols = 'Noto Sans Symbols 2';

/** The replacements by the font's name in lower case. */
const makers: Readonly<Record<string, () => FontReplacement>> = {
  symbol: () => ({ family: 'Times New Roman', map: symbolMap('Symbol'), sizes: symbolSizes }),
  wingdings: () => ({
    family: symbols,
    map: new Map([...symbolMap('Wingdings'), ...plainSigns]),
    sizes: wingdingsSizes,
  }),
  'wingdings 2': () => ({ family: symbols, map: symbolMap('Wingdings 2') }),
  'wingdings 3': () => ({ family: symbols, map: symbolMap('Wingdings 3') }),
  webdings: () => ({ family: symbols, map: symbolMap('Webdings'), sizes: webdingsSizes }),
  'mt extra': () => ({ family: 'Cambria Math', map: mathExtraMap() }),
  zapfdingbats: () => ({ family: symbols, map: zapfMap() }),
};
const sameAs: Readonly<Record<string, string>> = {
  'standard symbols l': 'symbol',
  'standard symbols ps': 'symbol',
  'itc zapf dingbats': 'zapfdingbats',
  'zapf dingbats': 'zapfdingbats',
  'monotype sorts': 'zapfdingbats',
};

/** The capital-letter fonts of the Vietnamese family end in H. */
const vietnameseName = /^\.vn([a-z ]*?)(h?)$/i;

const vietnameseFamily = (design: string): string => {
  if (/arial|helvet|avant|univer/i.test(design)) return /narrow/i.test(design) ? 'Arial Narrow' : 'Arial';
  return /cour/i.test(design) ? 'Courier New' : 'Times New Roman';
};

const made = new Map<string, FontReplacement>();

const makerFor = (key: string): (() => FontReplacement) | undefined => makers[sameAs[key] ?? key];

/** Whether a font shows signs in the place of letters. */
export const isSymbolFont = (name = ''): boolean => makerFor(name.trim().toLowerCase()) !== undefined;

/** The same for fonts that nobody here knows, as far as their names tell. */
export const isIconFont = (name = ''): boolean => isSymbolFont(name) || /icon|symbol|awesome|glyph|dingbat/i.test(name);

/** What stands in for a font with codes of its own; nothing for ordinary fonts. */
export function findReplacement(name: string): FontReplacement | undefined {
  const key = name.trim().toLowerCase();
  const make = makerFor(key);
  if (make) {
    const replacement = made.get(key) ?? make();
    made.set(key, replacement);
    return replacement;
  }
  const vietnamese = vietnameseName.exec(key);
  if (!vietnamese) return undefined;
  const [, design, capital] = vietnamese;
  return { family: vietnameseFamily(design!), map: vietnameseMap(capital === 'h') };
}

/** The character to show for a code. Symbol fonts have their codes at U+F000 too. */
export function replaceCode(code: number, map: GlyphReplacement): number {
  const low = isSignCode(code) ? code & 0xff : code;
  return map.get(low) ?? (low < 0x80 ? low : code);
}

/** Symbol fonts have their signs at codes that no script has. */
export const isSignCode = (code: number): boolean => code >= 0xf000 && code <= 0xf0ff;

/** What has no meaning but in its font: signs of symbol fonts, and of those with other icons. */
export const isPrivateCode = (code: number): boolean => code >= 0xe000 && code <= 0xf8ff;

/** A sign of a symbol font by the character that says the same in any other; other characters as they are. */
export function usualSign(code: number, font = ''): number {
  const map = isSignCode(code) ? findReplacement(font)?.map : undefined;
  return map ? replaceCode(code, map) : code;
}

/** Text in such a font, with letters that say the same in any other. */
export function withUsualLetters(text: string, font = ''): string {
  const map = findReplacement(font)?.map;
  return map ? String.fromCodePoint(...Array.from(text, (one) => replaceCode(one.codePointAt(0)!, map))) : text;
}
