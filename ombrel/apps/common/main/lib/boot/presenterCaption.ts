/**
 * Maps a language code to the caption of the presenter's window. Keys are lower-case codes without
 * a region, and a code with no entry, such as "tr", gets the English caption.
 */
const captions: Readonly<Record<string, string>> = {
  en: 'Presenter view',
  bg: 'Изглед на презентатора',
  cs: 'Zobrazení přednášejícího',
  de: 'Referentenansicht',
  es: 'Vista del presentador',
  fr: 'Mode présentateur',
  it: 'Visualizzazione del presenter',
  pl: 'Widok Prezentera',
  pt: 'Vista de apresentador',
  ru: 'Режим докладчика',
  sk: 'Režim prezentácie',
  zh: '演示者视图',
};

/** What the presenter's window is called in a language. */
export const presenterCaption = (lang: string): string => captions[lang] ?? captions['en']!;
