import { soughtAccents } from '../base/greekAccents.ts';

const [plainI, capitalI, dottedCapital, dotless] = [0x69, 0x49, 0x130, 0x131];

/** Turkish and Azerbaijani tell an i with a dot from one without: the low bits of their numbers. */
const languages = [0x1f, 0x2c];
/** The language of a text whose letters no other has, whatever it is marked as. */
export const languageByDots = (text: string, marked?: number | null): number | null | undefined =>
  /[İı]/.test(text) ? languages[0] : marked;

const hasDotless = (language: number | null | undefined): boolean =>
  Boolean(language) && languages.includes(language! & 0x3ff);

/** The other case of a letter as a language writes it, given that of all others. */
export function withOwnDot(code: number, changed: number, language: number | null | undefined): number {
  if (code === changed || !hasDotless(language)) return changed;
  if (code === plainI) return dottedCapital;
  return code === capitalI ? dotless : changed;
}

export const capitalsOf = (text: string, language?: number | null): string =>
  hasDotless(language) ? text.toLocaleUpperCase('tr') : text.toUpperCase();
/** Elsewhere, the capital with a dot would become a letter and a dot of its own, which nobody finds again. */
export const smallLettersOf = (text: string, language?: number | null): string =>
  hasDotless(language) ? text.toLocaleLowerCase('tr') : text.replaceAll('İ', 'i').toLowerCase();

/**
 * Lets a search that ignores capitals find words of these languages, whoever writes them: it changes the letters of the text
 * and of what is sought, which stay as many as they are. A dotless i is sought for itself; a capital without a dot may stand
 * for either.
 */
function soughtDots(sought: string): (text: string) => string {
  if (sought.includes('ı')) return (text) => text.replaceAll('I', 'ı').replaceAll('İ', 'i');
  if (sought.includes('I')) return (text) => text.replace(/[İı]/g, 'I');
  return (text) => text.replaceAll('İ', 'i');
}

/** What a search that ignores capitals makes of the letters of a text and of what is sought. */
export function soughtLetters(sought: string): (text: string) => string {
  const [dots, accents] = [soughtDots(sought), soughtAccents(sought)];
  return (text) => dots(accents(text));
}
