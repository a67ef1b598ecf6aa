import { greekCapitals } from '../base/greekAccents.ts';
import { capitalsOf, languageByDots, smallLettersOf } from './dottedLetters.ts';

/** How the letters of a text are to be written. */
export const c_oKweChangeTextCaseType = {
  SentenceCase: 0,
  LowerCase: 1,
  UpperCase: 2,
  CapitalizeWords: 3,
  ToggleCase: 4,
} as const;
export type c_oKweChangeTextCaseType = (typeof c_oKweChangeTextCaseType)[keyof typeof c_oKweChangeTextCaseType];

/** Letters with the marks that belong to them. An apostrophe within a word ends none. */
const words = /[\p{L}\p{M}\p{N}]+(?:['’][\p{L}\p{M}]+)*/gu;
const capital = (word: string, language?: number | null): string => {
  const [first = ''] = word;
  return capitalsOf(first, language) + word.slice(first.length);
};

/** Signs whose other case is no single sign stay as they are. */
const toggled = (sign: string, language?: number | null): string => {
  const [lower, upper] = [smallLettersOf(sign, language), capitalsOf(sign, language)];
  const other = sign === lower ? upper : lower;
  return other.length === sign.length ? other : sign;
};

/** Writes letters in another case. A sentence begins the text, a line, and what stands behind ".", "!" or "?" and a blank. */
export function changeTextCase(text: string, type: c_oKweChangeTextCaseType, language?: number | null): string {
  switch (type) {
    case c_oKweChangeTextCaseType.LowerCase:
      return smallLettersOf(text, language);
    case c_oKweChangeTextCaseType.UpperCase:
      return capitalsOf(greekCapitals(text), language);
    case c_oKweChangeTextCaseType.ToggleCase:
      return Array.from(text, (sign) => toggled(sign, language)).join('');
    case c_oKweChangeTextCaseType.CapitalizeWords:
      return smallLettersOf(text, language).replace(words, (word) => capital(word, language));
    case c_oKweChangeTextCaseType.SentenceCase:
      return smallLettersOf(text, language).replace(
        /(^|[.!?]\s+|\n)([^\p{L}\p{N}]*)(\p{L})/gu,
        (_all, before, signs, letter) => `${before}${signs}${capitalsOf(letter, language)}`,
      );
  }
}

export const isOfCapitals = (text: string): boolean => /\p{Lu}.*\p{Lu}/su.test(text) && !/\p{Ll}/u.test(text);
const beginsWithCapital = (text: string): boolean => /^[^\p{L}\p{N}]*\p{Lu}/u.test(text);

/**
 * Gives a text that replaces another one the capitals of the place where that was found, if it was sought without them:
 * with "people" for "users", "Users" becomes "People". Who only writes a word in another case means that case. A name that
 * takes the place of a shortened one, such as "USA", keeps its own capitals.
 */
export function withCapitalsOf(
  found: string,
  sought: string,
  text: string,
  isShortened: () => boolean,
  marked?: number | null,
): string {
  if (text.toLowerCase() === sought.toLowerCase()) return text;
  const language = languageByDots(found, marked);
  const isNameKept = (): boolean => !/\s/.test(found) && /\p{Lu}/u.test(text) && isShortened();
  // What stands behind a "^" is no letter.
  if (isOfCapitals(found) && !isOfCapitals(sought) && !isNameKept())
    return greekCapitals(text).replace(/\^.|\p{Ll}/gsu, (sign) =>
      sign.startsWith('^') ? sign : capitalsOf(sign, language),
    );
  if (!beginsWithCapital(found) || beginsWithCapital(sought)) return text;
  // A word with capitals further on, like "pH", begins as it is written.
  return text.replace(
    /^([^\p{L}\p{N}^]*)(\p{Ll})(?!\p{L}*\p{Lu})/u,
    (_all, signs, letter) => signs + capitalsOf(letter, language),
  );
}
