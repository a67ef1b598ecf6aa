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
  ja: { general: 'G/標準' },
  ko: { general: 'G/표준' },
  nb: { general: 'Standard', year: 'å', hour: 't' },
  nl: { general: 'Standaard', year: 'j', hour: 'u' },
  pl: { general: 'Standardowy', year: 'r', hour: 'g' },
  pt: { general: 'Geral', year: 'a' },
  ru: { general: 'Основной', day: 'Д', month: 'М', year: 'Г', hour: 'ч', minute: 'м', second: 'с' },
  sv: { general: 'Standard', day: 'D', month: 'M', year: 'Å', hour: 't' },
  tr: { general: 'Genel', day: 'g', month: 'a', year: 'y', hour: 's', minute: 'd', second: 'n' },
  zh: { general: 'G/通用格式' },
};

/** The words for colours in codes, by those that files have. */
const colors: Readonly<Record<string, string>> = {
  Black: 'noir schwarz negro nero preto черный чёрный 黒 黑色',
  Blue: 'bleu blau azul blu синий 青 蓝色',
  Cyan: 'zyan cian ciano голубой 水 青色',
  Green: 'vert grün verde зеленый зелёный 緑 绿色',
  Magenta: 'фиолетовый 紫 洋红色',
  Red: 'rouge rot rojo rosso vermelho красный 赤 红色',
  White: 'blanc weiß blanco bianco branco белый 白 白色',
  Yellow: 'jaune gelb amarillo giallo amarelo желтый жёлтый 黄 黄色',
};
const colorWords = new Map<string, string>(
  Object.entries(colors).flatMap(([color, words]) =>
    [color, ...words.split(' ')].map((word) => [`[${word.toLowerCase()}]`, `[${color}]`] as const),
  ),
);
/** The colours of the palette, which have numbers. */
const numberedColor = /^\[(?:color|colore|couleur|cor|farbe|цвет|色|颜色)\s*(\d{1,2})\]$/i;
const otherBracket = /^\[(?:\$.*|[<>=].*|DBNum\d)\]$/i;
const elapsed = /^\[(\p{L})\1*\]$/iu;
const isElapsed = (part: string): boolean => {
  const { hour, minute, second } = LocaleFormatSymbol;
  return elapsed.test(part) && `hms${hour}${minute}${second}`.toLowerCase().includes(part[1]!.toLowerCase());
};

/**
 * What stands in brackets, as files have it. Other programs refuse files with words there that they don't know: these are a
 * text, such as the unit of "0 [kg]".
 */
export function toCommonBracket(part: string): string {
  const color = colorWords.get(part.toLowerCase());
  if (color) return color;
  if (numberedColor.test(part)) return part.replace(numberedColor, '[Color$1]');
  return otherBracket.test(part) || isElapsed(part) ? part : `"${part.replaceAll('"', '')}"`;
}

/** The symbols of the current culture. */
export let LocaleFormatSymbol: LocalSymbols = common;

export function ParseLocalFormatSymbol(Name: string): void {
  LocaleFormatSymbol = { ...common, ...byLanguage[Name.split('-')[0]!] };
}

/**
 * The symbols of the language that a date is written in, by its letters: those of the current one unless only another has them all.
 * Formulas in workbooks come from other countries.
 */
export function symbolsOfDate(letters: ReadonlySet<string>): LocalSymbols {
  const isWrittenWith = ({ day, month, year }: LocalSymbols): boolean => {
    const parts = letters.size === 2 ? [month, year] : [day, month, year];
    return parts.length === letters.size && parts.every((part) => letters.has(part.toLowerCase()));
  };
  // In files, "d/m aaa" is a day of the week, and so is "jjjj mmmm" for the French.
  const hasWeekday = letters.has('d') ? letters.has('a') : letters.size === 2 && letters.has(LocaleFormatSymbol.day);
  const isClear = letters.size > 1 && !hasWeekday && !isWrittenWith(LocaleFormatSymbol) && !isWrittenWith(common);
  const others = isClear ? Object.values(byLanguage).map((symbols) => ({ ...common, ...symbols })) : [];
  return others.find(isWrittenWith) ?? LocaleFormatSymbol;
}

export { common as commonFormatSymbols };
