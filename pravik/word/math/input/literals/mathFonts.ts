// The styled letters and digits of Unicode, by the commands that ask for them.
import { lazy } from '../../../../common/base/lazy.ts';

interface Alphabet {
  readonly capitals: number;
  readonly small: number;
  readonly digits?: number;
  /** Letters that Unicode had before it got the alphabets. */
  readonly elsewhere?: Readonly<Record<string, string>>;
}

const script = { B: 'ℬ', E: 'ℰ', F: 'ℱ', H: 'ℋ', I: 'ℐ', L: 'ℒ', M: 'ℳ', R: 'ℛ', e: 'ℯ', g: 'ℊ', o: 'ℴ' };
const fraktur = { C: 'ℭ', H: 'ℌ', I: 'ℑ', R: 'ℜ', Z: 'ℨ' };
const doubleStruck = { C: 'ℂ', H: 'ℍ', N: 'ℕ', P: 'ℙ', Q: 'ℚ', R: 'ℝ', Z: 'ℤ' };

/** Each with the commands that name it. */
const alphabets: readonly (Alphabet & { readonly commands: string })[] = [
  { commands: '\\mathbf', capitals: 0x1d400, small: 0x1d41a, digits: 0x1d7ce },
  { commands: '\\mathit \\it', capitals: 0x1d434, small: 0x1d44e, elsewhere: { h: 'ℎ' } },
  { commands: '\\mathbfit', capitals: 0x1d468, small: 0x1d482 },
  { commands: '\\mathcal \\script \\scr', capitals: 0x1d49c, small: 0x1d4b6, elsewhere: script },
  { commands: '\\mathbfcal', capitals: 0x1d4d0, small: 0x1d4ea },
  { commands: '\\mathfrak \\fraktur \\frak', capitals: 0x1d504, small: 0x1d51e, elsewhere: fraktur },
  { commands: '\\mathbffrak', capitals: 0x1d56c, small: 0x1d586 },
  { commands: '\\mathbb \\double', capitals: 0x1d538, small: 0x1d552, digits: 0x1d7d8, elsewhere: doubleStruck },
  { commands: '\\mathsf \\sf', capitals: 0x1d5a0, small: 0x1d5ba, digits: 0x1d7e2 },
  { commands: '\\mathsfbf', capitals: 0x1d5d4, small: 0x1d5ee, digits: 0x1d7ec },
  { commands: '\\mathsfit', capitals: 0x1d608, small: 0x1d622 },
  { commands: '\\mathsfbfit', capitals: 0x1d63c, small: 0x1d656 },
  { commands: '\\mathtt', capitals: 0x1d670, small: 0x1d68a, digits: 0x1d7f6 },
];

/** The index of the upright letters, which are the plain ones. */
const upright = alphabets.length;

export const fontIndexes: ReadonlyMap<string, number> = new Map(
  alphabets.flatMap(({ commands }, index) => commands.split(' ').map((command) => [command, index] as const)),
);

export const fontIndexOf = (command: string): number => fontIndexes.get(command) ?? upright;

/** The letters and digits that have variants, in the order of the replacement list. */
export const styledSymbols = 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789';

function variant({ capitals, small, digits, elsewhere }: Alphabet, symbol: string): string | undefined {
  const code = symbol.charCodeAt(0);
  if (code <= 0x39) return digits === undefined ? undefined : String.fromCodePoint(digits + code - 0x30);
  return elsewhere?.[symbol] ?? String.fromCodePoint(code < 0x61 ? capitals + code - 0x41 : small + code - 0x61);
}

/** For each letter and digit its variants, by the font's index. */
export const getMathFontChars = lazy(
  (): Readonly<Record<string, readonly (string | undefined)[]>> =>
    Object.assign(
      Object.create(null),
      Object.fromEntries([...styledSymbols].map((symbol) => [symbol, alphabets.map((font) => variant(font, symbol))])),
    ),
);
