import { g_fontApplication } from '#pravik/common/base/globals.ts';
import type { CFontSelect } from '#pravik/common/fonts/selection/CFontSelect.ts';
import { CharacterTable } from './CharacterTable.ts';
import { unicodeBlocks } from './unicodeBlocks.ts';

/** A block of Unicode. Its name is a number, by which `oRangeNames` has it in the language of the interface. */
export class CRange {
  constructor(
    readonly Start: number,
    readonly End: number,
    readonly Name: number,
  ) {}
}

/** What people call the blocks, by their numbers. */
export const oRangeNames: string[] = [''];

export const c_oUnicodeRanges: readonly CRange[] = unicodeBlocks
  .trim()
  .split('\n')
  .map((line) => {
    const [start = '', end = '', ...words] = line.split(' ');
    return new CRange(Number.parseInt(start, 16), Number.parseInt(end, 16), oRangeNames.push(words.join(' ')) - 1);
  });

/** The range of a sorted list that holds a code point. */
export function getRangeBySymbol(ranges: readonly CRange[], code: number): CRange | null {
  let low = 0;
  let high = ranges.length - 1;
  while (low <= high) {
    const middle = (low + high) >> 1;
    const range = ranges[middle]!;
    if (range.Start > code) high = middle - 1;
    else if (range.End < code) low = middle + 1;
    else return range;
  }
  return null;
}

/** What a font holds that says nothing of itself. */
const usualCharacters = [0x20, 0x7e, 0xa0, 0xff];
const tables = new WeakMap<CFontSelect, CharacterTable>();

/** Fonts hold codes that nobody sees: those of machines. */
const visible = [
  [0x20, 0x7e],
  [0xa0, 0x10_ffff],
] as const;

function visibleOf(characters: ArrayLike<number>): number[] {
  const kept: number[] = [];
  for (let at = 0; at < characters.length; at += 2)
    for (const [least, most] of visible) {
      const [first, last] = [Math.max(characters[at]!, least), Math.min(characters[at + 1]!, most)];
      if (first <= last) kept.push(first, last);
    }
  return kept;
}

/** The characters that a font really has. */
export function charactersOf(font: CFontSelect): CharacterTable {
  let table = tables.get(font);
  if (!table) {
    const characters = visibleOf(g_fontApplication?.g_fontSelections?.GetCharacters(font) ?? []);
    table = new CharacterTable(characters.length ? characters : usualCharacters);
    tables.set(font, table);
  }
  return table;
}

/** The ranges of which a font has something. */
export function getSupportedRangesByFont(font: CFontSelect): CRange[] {
  const characters = charactersOf(font);
  return c_oUnicodeRanges.filter(({ Start, End }) => characters.firstWithin(Start, End) >= 0);
}

const familiesWith = (isMeant: (characters: CharacterTable) => boolean): string[] => {
  const faces = g_fontApplication?.g_fontSelections?.List ?? [];
  return [...new Set(faces.filter((face) => isMeant(charactersOf(face))).map(({ m_wsFontName }) => m_wsFontName))];
};

/** The families that have something of a range. */
export const getSupportedFontsByRange = (range: CRange | null): string[] =>
  range ? familiesWith((characters) => characters.firstWithin(range.Start, range.End) >= 0) : [];

/** The families that have a character. */
export const getSupportedFonts = (code: number): string[] =>
  familiesWith((characters) => characters.getLinearIndexByCode(code) >= 0);

// Whoever runs scripts in the editor's page finds fonts by what they can write.
Object.assign(window, { getSupportedFonts, getSupportedFontsByRange, getSupportedRangesByFont });
