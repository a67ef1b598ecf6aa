const arabic = 'ar-sa';

/** Writes a date for people of a language, given with its region or without. Where the browser refuses it, as in English. */
function inLanguage(lang: string | undefined, write: (language: string) => string): string {
  const language = (lang || 'en').replace('_', '-').toLowerCase();
  try {
    return write(language === arabic ? `${language}-u-nu-latn-ca-gregory` : language);
  } catch {
    return write('en');
  }
}

/** A moment as people read it: date and time, both short. */
export const dateToLocaleTimeString = (date: Date, lang?: string): string =>
  inLanguage(lang, (language) => date.toLocaleString(language, { dateStyle: 'short', timeStyle: 'short' }));

/** The whole date in numbers, and unless it is hidden the time; the empty text where there is none. */
export function dateToString(value: Date | string | null | undefined, lang?: string, hideTime = false): string {
  if (!value) return '';
  const date = new Date(value);
  return inLanguage(lang, (language) => {
    const day = date.toLocaleDateString(language, { year: 'numeric', month: '2-digit', day: '2-digit' });
    return hideTime ? day : `${day} ${date.toLocaleTimeString(language, { timeStyle: 'short' })}`;
  });
}
