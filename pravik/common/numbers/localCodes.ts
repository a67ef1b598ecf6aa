import { g_oDefaultCultureInfo } from './culture.ts';
import type { CultureInfo } from './cultureTable.ts';
import { g_oFormatParser } from './FormatParser.ts';
import { oNumFormatCache } from './formatCache.ts';
import { commonFormatSymbols, LocaleFormatSymbol, symbolsOfDate, toCommonBracket } from './localSymbols.ts';

// People type format codes with the letters and signs that they see in them here. Words need no quotes, and the common form, which
// files and tutorials have, is understood where it can't be meant otherwise.

const parts = ['day', 'month', 'year', 'hour', 'minute', 'second'] as const;
const kept = String.raw`"[^"]*"?|\\.|_.|\*.|\[[^\]]*\]?|AM\/PM|A\/P`;
const spaces = /^[\u00a0\u202f]$/;
const elapsed = /^\[(\p{L})\1*\]$/iu;
/** Places for numbers or texts. Dates have some as well: parts of a second, and whole hours such as "hh:00". */
const hasPlaces = /[#@]|(?<![.,:0])0/;
const { general: anyNumber } = commonFormatSymbols;
/** Of scripts that part their words: the units of others stand right behind what they belong to. */
const letter = String.raw`[\p{Lu}\p{Ll}]`;
/** Units, among others: "kWh/m²", "l/100", "Mio." and what is behind the sign in "€/100 g". */
const wordsInNumber = new RegExp(
  String.raw`${kept}|${anyNumber}(?!${letter})|E[+-]|(?:\/?\p{L}+|(?<=\p{Sc})\/\d+)(?:[²³.]|\/[\p{L}\d]*)*|.`,
  'gisu',
);
const quoted = (token: string): string =>
  token !== anyNumber && /^(?:\/\d|\/?\p{L}(?![+-]))/u.test(token) ? `"${token}"` : token;
const wordsInDate = new RegExp(String.raw`${kept}|(?:(?!AM\/PM|A\/P)${letter})+|.`, 'gisu');
const partsOfEras = /^(?:g*e*|a+|b+)$/i;
/** Whether letters between the parts of a date are a word, such as "Uhr" and the "de" of "d de mmmm", and no parts themselves. */
function isWordInDate(token: string, letters: ReadonlyMap<string, string>): boolean {
  if (!/^\p{L}{2,}$/u.test(token) || partsOfEras.test(token)) return false;
  const runs = token.toLowerCase().match(/(.)\1*/gu)!;
  const known = runs.filter((run) => letters.has(run[0]!));
  // The T of "ddThh" parts a day from its hour.
  return known.length < runs.length && known.every((run) => run.length === 1);
}

/**
 * A number as files and English tutorials write it, which leaves no doubt where decimals have a comma: "#,##0" and "0.00", but not
 * "0.000". What thousands part has three places behind it, and no decimals begin with places that may stay empty before others.
 * Between thousands, files have no blanks.
 */
const hasCommonSigns = /#,##0(?![#0?])|,.*\.[#0?]|^(?!.*(?:,|[#0?]\s)[#0?]).*\.(?![#0?]{3}(?![#0?]))[#0?]/;

/** A hyphen between the digits makes it the number of a thing, as in "000.000.000-00", and so do points around one or two: "00.00.00". */
const isOfThing = /[#0?]-[#0?]|\.[#0?]{1,2}\./;

/** It only keeps the line together, where the same blank may show thousands alone. */
const blankBeforeUnit = /(?<=[#0?])[\u00a0\u202f](?=[\p{L}\p{Sc}%])/gu;
const signsIn = (tokens: readonly string[]): string => tokens.filter((token) => token.length === 1).join('');

/** A format code as people of the current culture write it: "ДД.ММ.ГГГГ" for "dd.mm.yyyy". */
export const toLocalCode = (code: string): string => oNumFormatCache.get(code).toString(0, true);

function readSection(typed: readonly string[], letters: ReadonlyMap<string, string>): string {
  const { NumberDecimalSeparator: decimal, NumberGroupSeparator } = g_oDefaultCultureInfo;
  // The h of "0.0 kWh" is no hour: people forget the quotes.
  const isNumber = typed.includes(anyNumber) || hasPlaces.test(signsIn(typed));
  const tokens = isNumber
    ? typed.join('').replace(blankBeforeUnit, ' ').match(wordsInNumber)!.map(quoted)
    : (typed.join('').match(wordsInDate) ?? []).flatMap((token) =>
        isWordInDate(token, letters) ? `"${token}"` : /^\p{L}+$/u.test(token) ? Array.from(token) : token,
      );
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
  const signs = signsIn(tokens);
  if (decimal === '.' && NumberGroupSeparator === ',') return tokens.join('');
  if (isOfThing.test(signs))
    return tokens
      .map((token) =>
        token === decimal ? '.' : token === NumberGroupSeparator || /[./]/.test(token) ? `"${token}"` : token,
      )
      .join('');
  if (decimal !== '.' && hasCommonSigns.test(signs)) return tokens.join('');
  // People write points between thousands where blanks are usual, too.
  const group = decimal === ',' && /#\.##0(?![#0?])/.test(signs) ? '.' : NumberGroupSeparator;
  const hasBlanks = spaces.test(group) && !/^[^#0?]*00/.test(signs);
  const isGroup = (token: string, index: number): boolean => {
    if (token !== ' ' || !hasBlanks) return token === group;
    const next = tokens.slice(index + 1, index + 5).join('');
    return /[#0?]/.test(tokens[index - 1] ?? '') && /^[#0?]{3}(?![#0?])/.test(next);
  };
  const hasFraction = tokens.includes('/');
  return tokens
    .map((token, index) => (token === decimal ? '.' : !hasFraction && isGroup(token, index) ? ',' : token))
    .join('');
}

/** The limit of a condition such as "[>=0,5]", as files have it. */
function readCondition(part: string): string {
  const [, operator, limit] = /^\[([<>=]+)(.*)\]$/.exec(part) ?? [];
  const number = limit ? g_oFormatParser.parse(limit) : null;
  return number && !number.bDateTime ? `[${operator}${number.value}]` : part;
}

const allKept = new RegExp(kept, 'gisu');
const symbolsOf = (code: string): typeof LocaleFormatSymbol =>
  symbolsOfDate(
    new Set(
      code
        .replace(allKept, '')
        .toLowerCase()
        .match(/(?![hs])\p{L}/gu),
    ),
  );
/** Whether a code is that of a date as people of another country write it. */
export const isForeignDate = (code: string): boolean => symbolsOf(code) !== LocaleFormatSymbol;

/** Reads a format code that a person typed; the common form is understood too, where it isn't something else. */
export function fromLocalCode(text: string): string {
  const symbols = symbolsOf(text);
  const letters = new Map(parts.map((part) => [symbols[part].toLowerCase(), commonFormatSymbols[part]]));
  for (const part of parts) {
    const letter = commonFormatSymbols[part];
    if (!letters.has(letter)) letters.set(letter, letter);
  }
  const { general } = LocaleFormatSymbol;
  const tokens = text.match(new RegExp(String.raw`${kept}|(?:${general}|General)(?!${letter})|.`, 'gisu')) ?? [];
  const sections: string[][] = [[]];
  for (const token of tokens) {
    if (token === ';') sections.push([]);
    else if (token.toLowerCase() === general.toLowerCase()) sections.at(-1)!.push(commonFormatSymbols.general);
    else if (token.startsWith('[')) sections.at(-1)!.push(toCommonBracket(readCondition(token)));
    // Other programs refuse a text without its end.
    else sections.at(-1)!.push(/^"[^"]*$/.test(token) ? `${token}"` : token);
  }
  return sections.map((section) => readSection(section, letters)).join(';');
}

/** A common code as fields of texts have it. Other programs read it with the signs of the text's own numbers. */
export function toFieldPicture(code: string, { NumberDecimalSeparator, NumberGroupSeparator }: CultureInfo): string {
  if (NumberDecimalSeparator !== ',') return code;
  const group = spaces.test(NumberGroupSeparator) ? ' ' : '.';
  return code.replace(/'[^']*'|[.,]/g, (part) => (part === '.' ? ',' : part === ',' ? group : part));
}
