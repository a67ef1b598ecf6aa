import { g_aCultureInfos } from '../numbers/cultureTable.ts';

/**
 * The quotes of languages as their locale data has them: opening and closing, outside and within others. Corner brackets
 * are keys of their own to those who write them.
 */
const quotesByLanguage: readonly (readonly [quotes: string, languages: string])[] = [
  ['”“’‘', 'ar syr ur'],
  ['„“‚‘', 'bg bs-Cyrl cs de dsb et hr hsb is lb lt mk sk sl'],
  ['„“«»', 'ka'],
  ['„”‚’', 'ff'],
  ['„”‘’', 'bs pl ro'],
  ['„”’’', 'sr'],
  ['„”»«', 'hu'],
  ['””’’', 'fi he se sv'],
  ['«»‘’', 'br ca el eu fr hy it kk nb nn oc pt-PT ru rw sah uk be ky'],
  ['«»‹›', 'am az-Cyrl de-CH de-LI fa fr-CH it-CH rm'],
  ['»«›‹', 'ug'],
];
const otherQuotes = '“”‘’';

const table = new Map(
  quotesByLanguage.flatMap(([quotes, languages]) => languages.split(' ').map((one) => [one, quotes])),
);

const croatian = 1050;
const slovenian = 1060;
/** These have their own blanks in French, or none. */
const otherFrench = /^fr-(CA|CH)$/;

const tagOf = (language: number): string => g_aCultureInfos[language]?.Name ?? '';

type Quotes = readonly [open: string, close: string, openInner: string, closeInner: string];

/** The quotes of a language, as in "de-CH". */
export function quotesOf(language: string): Quotes {
  for (let tag = language; tag; tag = tag.slice(0, Math.max(0, tag.lastIndexOf('-')))) {
    const quotes = table.get(tag);
    if (quotes) return [...quotes] as unknown as Quotes;
  }
  return [...otherQuotes] as unknown as Quotes;
}

/** The same by the number that the language has in files. */
export const getQuotes = (language: number): Quotes => quotesOf(tagOf(language));

/**
 * The marks around a quote of a web page: browsers show them, though no text of the page has them. Pages that write their
 * own get no others.
 */
export function marksAround(
  text: string,
  isInner: boolean,
  [open, close, openInner, closeInner]: Quotes,
): readonly [before: string, behind: string] {
  if (/^\s*["'\u00ab\u00bb\u2018-\u201f\u2039\u203a]/.test(text)) return ['', ''];
  return isInner ? [openInner, closeInner] : [open, close];
}

/** Text in these languages keeps its apostrophes straight. */
export const hasStraightApostrophe = (language: number): boolean => language === croatian || language === slovenian;

export function hasFrenchSpaces(language: number): boolean {
  const tag = tagOf(language);
  return /^fr\b/.test(tag) && !otherFrench.test(tag);
}

/** Letters in these languages go on in small letters behind "Sehr geehrte Frau Meyer,". */
export const isSmallBehindSalutation = (language: number): boolean => /^(cs|de|pl|sk)\b/.test(tagOf(language));

/** Elsewhere many texts begin with a word of one letter: "à faire", "a definir", "в работе". */
export const hasNoShortWords = (language: number): boolean => /^(de|en)\b/.test(tagOf(language));
