import { g_oDefaultCultureInfo } from './culture.ts';
import type { CultureInfo } from './cultureTable.ts';
import { oNumFormatCache } from './formatCache.ts';
import { commonFormatSymbols, LocaleFormatSymbol, toCommonColor } from './localSymbols.ts';

const parts = ['day', 'month', 'year', 'hour', 'minute', 'second'] as const;
const kept = String.raw`"[^"]*"?|\\.|_.|\*.|\[[^\]]*\]?|AM\/PM|A\/P`;
const spaces = /^[\u00a0\u202f]$/;
const elapsed = /^\[(\p{L})\1*\]$/iu;
/** Places for numbers or texts. Dates have some as well: parts of a second, and whole hours such as "hh:00". */
const hasPlaces = /[#@]|(?<![.,:0])0/;
const { general: anyNumber } = commonFormatSymbols;
/** Units, among others: "kWh/m²", "l/100", "Mio." and what is behind the sign in "€/100 g". */
const wordsInNumber = new RegExp(
  String.raw`${kept}|${anyNumber}(?!\p{L})|E[+-]|(?:\/?\p{L}+|(?<=\p{Sc})\/\d+)(?:[²³.]|\/[\p{L}\d]*)*|.`,
  'gisu',
);
const quoted = (token: string): string =>
  token !== anyNumber && /^(?:\/\d|\/?\p{L}(?![+-]))/u.test(token) ? `"${token}"` : token;
/** It only keeps the line together, where the same blank may show thousands alone. */
const blankBeforeUnit = /(?<=[#0?])[\u00a0\u202f](?=[\p{L}\p{Sc}%])/gu;
const signsIn = (tokens: readonly string[]): string => tokens.filter((token) => token.length === 1).join('');

/** A format code as people of the current culture write it: "ДД.ММ.ГГГГ" for "dd.mm.yyyy". */
export const toLocalCode = (code: string): string => oNumFormatCache.get(code).toString(0, true);

function readSection(typed: readonly string[], letters: ReadonlyMap<string, string>): string {
  const { NumberDecimalSeparator: decimal, NumberGroupSeparator: group } = g_oDefaultCultureInfo;
  // The h of "0.0 kWh" is no hour: people forget the quotes.
  const isNumber = typed.includes(anyNumber) || hasPlaces.test(signsIn(typed));
  const tokens = isNumber ? typed.join('').replace(blankBeforeUnit, ' ').match(wordsInNumber)!.map(quoted) : typed;
  const isDate = tokens.some((token) => letters.has(token.toLowerCase()) || elapsed.test(token));
  if (isDate)
    return tokens
      .map((token, index) => {
        if (elapsed.test(token))
          return token.replace(/\p{L}/gu, (letter) => letters.get(letter.toLowerCase()) ?? letter);
        if (token === decimal && tokens[index + 1] === '0') return '.';
        return letters.get(token.toLowerCase()) ?? token;
      })
      .join('');
  // Decimals with a point behind a comma are how files write it, and nobody who writes numbers with a comma.
  const isCommon = (decimal === '.' && group === ',') || /,.*\.[#0?]/.test(signsIn(tokens));
  if (isCommon) return tokens.join('');
  const isGroup = (token: string, index: number): boolean => {
    // Feet and minutes have the apostrophe of Swiss thousands.
    if (token === group && group !== "'") return true;
    const next = tokens.slice(index + 1, index + 5).join('');
    if (!/[#0?]/.test(tokens[index - 1] ?? '') || !/^[#0?]{3}(?![#0?])/.test(next)) return false;
    // No decimals are written as in "#.##0": people do so where blanks are usual, too.
    return token === group || (token === ' ' ? spaces.test(group) : token === '.' && next.startsWith('##0'));
  };
  const hasFraction = tokens.includes('/');
  return tokens
    .map((token, index) => (token === decimal ? '.' : !hasFraction && isGroup(token, index) ? ',' : token))
    .join('');
}

/** Reads a format code that a person typed; the common form is understood too, where it isn't something else. */
export function fromLocalCode(text: string): string {
  const letters = new Map(parts.map((part) => [LocaleFormatSymbol[part].toLowerCase(), commonFormatSymbols[part]]));
  for (const part of parts) {
    const letter = commonFormatSymbols[part];
    if (!letters.has(letter)) letters.set(letter, letter);
  }
  const { general } = LocaleFormatSymbol;
  const tokens = text.match(new RegExp(String.raw`${kept}|(?:${general}|General)(?!\p{L})|.`, 'gisu')) ?? [];
  const sections: string[][] = [[]];
  for (const token of tokens) {
    if (token === ';') sections.push([]);
    else if (token.toLowerCase() === general.toLowerCase()) sections.at(-1)!.push(commonFormatSymbols.general);
    else sections.at(-1)!.push(toCommonColor(token));
  }
  return sections.map((section) => readSection(section, letters)).join(';');
}

/** A common code as fields of texts have it. Other programs read it with the signs of the text's own numbers. */
export function toFieldPicture(code: string, { NumberDecimalSeparator, NumberGroupSeparator }: CultureInfo): string {
  if (NumberDecimalSeparator !== ',') return code;
  const group = spaces.test(NumberGroupSeparator) ? ' ' : '.';
  return code.replace(/'[^']*'|[.,]/g, (part) => (part === '.' ? ',' : part === ',' ? group : part));
}
