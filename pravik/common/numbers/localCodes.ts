import { g_oDefaultCultureInfo } from './culture.ts';
import { oNumFormatCache } from './formatCache.ts';
import { commonFormatSymbols, LocaleFormatSymbol } from './localSymbols.ts';

const parts = ['day', 'month', 'year', 'hour', 'minute', 'second'] as const;
const kept = String.raw`"[^"]*"?|\\.|_.|\*.|\[[^\]]*\]?|AM\/PM|A\/P`;
const spaces = /^[\u00a0\u202f]$/;
const elapsed = /^\[(\p{L})\1*\]$/iu;

/** A format code as people of the current culture write it: "ДД.ММ.ГГГГ" for "dd.mm.yyyy". */
export const toLocalCode = (code: string): string => oNumFormatCache.get(code).toString(0, true);

function readSection(tokens: readonly string[], letters: ReadonlyMap<string, string>): string {
  const { NumberDecimalSeparator: decimal, NumberGroupSeparator: group } = g_oDefaultCultureInfo;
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
  // A point behind a comma is how files write it, and nobody who writes numbers with a comma.
  const isCommon = decimal === '.' || (tokens.includes(',') && tokens.lastIndexOf('.') > tokens.indexOf(','));
  if (isCommon) return tokens.join('');
  const isGroup = (token: string, index: number): boolean =>
    token === group ||
    (token === ' ' && spaces.test(group) && /^[#0?]{3}(?![#0?])/.test(tokens.slice(index + 1, index + 5).join('')));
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
  const tokens = text.match(new RegExp(`${kept}|${general}|General|.`, 'gisu')) ?? [];
  const sections: string[][] = [[]];
  for (const token of tokens) {
    if (token === ';') sections.push([]);
    else if (token.toLowerCase() === general.toLowerCase()) sections.at(-1)!.push(commonFormatSymbols.general);
    else sections.at(-1)!.push(token);
  }
  return sections.map((section) => readSection(section, letters)).join(';');
}
