const arabic = 'ar-sa';

/** A moment as people of a language read it: date and time, both short. Where the browser refuses the language, as in English. */
export function dateToLocaleTimeString(date: Date, lang = 'en'): string {
  const language = (lang || 'en').replace('_', '-').toLowerCase();
  const options = { dateStyle: 'short', timeStyle: 'short' } as const;
  try {
    return date.toLocaleString(language === arabic ? `${language}-u-nu-latn-ca-gregory` : language, options);
  } catch {
    return date.toLocaleString('en', options);
  }
}
