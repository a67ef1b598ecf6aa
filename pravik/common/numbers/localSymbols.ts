// How people of some languages write format codes: their own letters for the parts of a date, and their own word for
// "General". Files always hold the common form.

interface LocalSymbols {
  general: string;
  day: string;
  month: string;
  year: string;
  hour: string;
  minute: string;
  second: string;
}

const common: LocalSymbols = {
  general: 'General',
  day: 'd',
  month: 'm',
  year: 'y',
  hour: 'h',
  minute: 'm',
  second: 's',
};

const byLanguage: Readonly<Record<string, Partial<LocalSymbols>>> = {
  cs: { general: 'Všeobecný', year: 'r' },
  da: { general: 'Standard', year: 'å', hour: 't' },
  de: { general: 'Standard', day: 'T', month: 'M', year: 'J' },
  el: { general: 'Γενικός τύπος', day: 'η', month: 'μ', year: 'ε', hour: 'ω', minute: 'λ', second: 'δ' },
  es: { general: 'Estándar', year: 'a' },
  fi: { general: 'Yleinen', day: 'p', month: 'k', year: 'v', hour: 't' },
  fr: { general: 'Standard', day: 'j', year: 'a' },
  hu: { general: 'Normál', day: 'n', month: 'h', year: 'é', hour: 'ó', minute: 'p', second: 'm' },
  it: { general: 'Standard', day: 'g', year: 'a' },
  nb: { general: 'Standard', year: 'å', hour: 't' },
  nl: { general: 'Standaard', year: 'j', hour: 'u' },
  pl: { general: 'Standardowy', year: 'r', hour: 'g' },
  pt: { general: 'Geral', year: 'a' },
  ru: { general: 'Основной', day: 'Д', month: 'М', year: 'Г', hour: 'ч', minute: 'м', second: 'с' },
  sv: { general: 'Standard', day: 'D', month: 'M', year: 'Å', hour: 't' },
  tr: { general: 'Genel', day: 'g', month: 'a', year: 'y', hour: 's', minute: 'd', second: 'n' },
};

/** The words for colours in codes, by those that files have. */
const colors: Readonly<Record<string, string>> = {
  Black: 'noir schwarz negro nero черный чёрный',
  Blue: 'bleu blau azul blu синий',
  Green: 'vert grün verde зеленый зелёный',
  Red: 'rouge rot rojo rosso красный',
  White: 'blanc weiß blanco bianco белый',
  Yellow: 'jaune gelb amarillo giallo желтый жёлтый',
};
const colorWords = new Map<string, string>(
  Object.entries(colors).flatMap(([color, words]) =>
    words.split(' ').map((word) => [`[${word}]`, `[${color}]`] as const),
  ),
);

/** A part of a code as files have it: other programs refuse colours that they don't know. */
export const toCommonColor = (part: string): string => colorWords.get(part.toLowerCase()) ?? part;

/** The symbols of the current culture. */
export let LocaleFormatSymbol: LocalSymbols = common;

export function ParseLocalFormatSymbol(Name: string): void {
  LocaleFormatSymbol = { ...common, ...byLanguage[Name.split('-')[0]!] };
}

export { common as commonFormatSymbols };
