import { KweFonts } from '../base/namespaces.ts';
import { type CultureInfo, findCulture, g_aCultureInfos, g_oLcidNameToIdMap } from './cultureTable.ts';
import { ParseLocalFormatSymbol } from './localSymbols.ts';

const shortDateParts = ['d', 'dd', 'm', 'mm', 'yy', 'yyyy'];

/** The culture by which values are shown and typed text is read, where a caller names none. It stays the same object
 * when the culture changes, so whoever holds it sees the change. */
export const g_oDefaultCultureInfo: CultureInfo = structuredClone(g_aCultureInfos[1033]!);
export let g_oLCID = g_oDefaultCultureInfo.LCID;
/** The short date code of the current culture. */
export let interfaceShortDateFormat = getShortDateFormat();

/** Makes another culture current, with separators and money of the user's own if given; true when anything changed. */
export function setCurrentCultureInfo(
  LCID: number,
  decimalSeparator?: string | null,
  groupSeparator?: string | null,
  currency?: string | null,
): boolean {
  const record = g_aCultureInfos[LCID];
  if (!record) return false;
  let isChanged = false;
  if (LCID !== g_oLCID) {
    g_oLCID = LCID;
    Object.assign(g_oDefaultCultureInfo, structuredClone(record));
    interfaceShortDateFormat = getShortDateFormat();
    isChanged = true;
  }
  ParseLocalFormatSymbol(g_oDefaultCultureInfo.Name);
  const money = currency ?? record.CurrencySymbol;
  if (money !== g_oDefaultCultureInfo.CurrencySymbol) {
    g_oDefaultCultureInfo.CurrencySymbol = money;
    isChanged = true;
  }
  // One sign can't mean both. Many cultures have a blank between groups, which no decimal separator can be.
  const { NumberDecimalSeparator: usualDecimal, NumberGroupSeparator: usualGroup } = record;
  const otherDecimal = usualDecimal === ',' ? '.' : ',';
  const decimal = decimalSeparator || (groupSeparator === usualDecimal ? otherDecimal : usualDecimal);
  if (decimal !== g_oDefaultCultureInfo.NumberDecimalSeparator) {
    g_oDefaultCultureInfo.NumberDecimalSeparator = decimal;
    isChanged = true;
  }
  // As in cultures that have it: numbers stay on one line, and other blanks in their codes are no separators.
  const ownGroup = groupSeparator === ' ' ? '\u00a0' : groupSeparator;
  const group = ownGroup || (decimalSeparator === usualGroup ? usualDecimal : usualGroup);
  if (group !== g_oDefaultCultureInfo.NumberGroupSeparator) {
    g_oDefaultCultureInfo.NumberGroupSeparator = group;
    isChanged = true;
  }
  return isChanged;
}

/** The culture of a language; the current one, with the person's own separators, where that is its language or nobody knows it. */
export const cultureOf = (LCID: number | null | undefined): CultureInfo =>
  (LCID !== g_oLCID && findCulture(LCID ?? null)) || g_oDefaultCultureInfo;

/** Tells the current culture, with its separators and its money, from all others. */
export function currentCulture(): string {
  const { NumberDecimalSeparator, NumberGroupSeparator, CurrencySymbol } = g_oDefaultCultureInfo;
  return [g_oLCID, NumberDecimalSeparator, NumberGroupSeparator, CurrencySymbol].join();
}

/** The money of the current country, where that of its culture is another one. */
export function ownCurrency(): string | null {
  const { CurrencySymbol } = g_oDefaultCultureInfo;
  return CurrencySymbol === g_aCultureInfos[g_oLCID]?.CurrencySymbol ? null : CurrencySymbol;
}

/** The parts of a short date in order, as letters. */
const dateOrder = (culture: CultureInfo): string =>
  getShortDateFormat(culture)
    .replace(/([dmy])\1+/g, '$1')
    .replaceAll('/', '');

/**
 * The culture for a country that the table lacks: one of the same language that has the parts of days in the same order, best that
 * of the country where most speak it. In Lagos, 3/7 is no day in March.
 */
function nearestCulture({ language, region }: Intl.Locale): number | null {
  const main = g_oLcidNameToIdMap[`${language}-${new Intl.Locale(language).maximize().region}`];
  const order = new Intl.DateTimeFormat(`${language}-${region}`)
    .formatToParts()
    .flatMap(({ type }) => (/^(?:day|month|year)$/.test(type) ? type[0]! : []))
    .join('');
  const others = Object.entries(g_oLcidNameToIdMap).flatMap(([name, id]) =>
    name.startsWith(`${language}-`) ? id : [],
  );
  const known = main === undefined ? others : [main, ...others];
  return known.find((id) => dateOrder(g_aCultureInfos[id]!) === order) ?? known[0] ?? null;
}

/** The number of a culture, given as that or as a language tag; a language alone means the country where most speak it. */
export function cultureOfTag(region: string | number): number | null {
  const code = Number(region);
  if (g_aCultureInfos[code]) return code;
  // Norwegian as such is what most Norwegians write.
  const [tag = ''] = String(region).replaceAll('_', '-').replace(/^no\b/i, 'nb').split(/[.@]/);
  // The first locale that a page asks for takes as long as a page to lay out.
  const known = /^[a-z]+-[A-Z]{2}$/.test(tag) && g_oLcidNameToIdMap[tag];
  if (known) return known;
  try {
    const locale = new Intl.Locale(tag).maximize();
    // Languages with two scripts have that in their name: ha-Latn-NG.
    const names = [`${locale.language}-${locale.region}`, locale.baseName];
    return names.map((name) => g_oLcidNameToIdMap[name]).find((id) => id !== undefined) ?? nearestCulture(locale);
  } catch {
    return null;
  }
}

/** The money of countries that the table lacks, by its sign. */
const otherMoney: Readonly<Record<string, string>> = {
  $: 'AG AI BB BM BS CC CK CX DM FJ GD GY IO KI KN KY LC LR MS NA NF NR NU PN SB SR TC TL VC VG',
  '€': 'AX XK',
  '₪': 'PS',
  CF: 'KM',
  D: 'GM',
  Db: 'ST',
  E: 'SZ',
  Fdj: 'DJ',
  FCFA: 'CG GA GQ TD',
  FCFP: 'NC PF WF',
  FG: 'GN',
  'F CFA': 'BF BJ GW NE TG',
  K: 'ZM',
  Kz: 'AO',
  Le: 'SL',
  MK: 'MW',
  MTn: 'MZ',
  Rs: 'MU',
  SDG: 'SD',
  SR: 'SC',
  SSP: 'SS',
  TSh: 'TZ',
  UM: 'MR',
  USh: 'UG',
};

/** Whoever writes as people of another country do still pays with the money of his own, which its other languages tell. */
export function currencyOfTag(region: string | number): string | null {
  const country = /^[a-z]{2,3}(?:[-_][a-z]{4})?[-_]([a-z]{2})\b/i.exec(String(region))?.[1]?.toUpperCase();
  const culture = cultureOfTag(region);
  if (!country || culture === null || g_aCultureInfos[culture]!.Name.includes(`-${country}`)) return null;
  const symbols = Object.entries(g_oLcidNameToIdMap).flatMap(([name, id]) =>
    name.endsWith(`-${country}`) ? g_aCultureInfos[id]!.CurrencySymbol : [],
  );
  const other = Object.keys(otherMoney).find((sign) => otherMoney[sign]!.includes(country));
  return symbols.find((symbol) => /^[\p{Script=Latin}\p{Sc}.]+$/u.test(symbol)) ?? symbols[0] ?? other ?? null;
}

interface CharacterFonts {
  FontPickerByCharacter?: { getFontsByString(text: string): unknown };
}

/** Has the fonts for the characters of a text loaded, where fonts are in use at all. */
export function registerCharacters(text: string): void {
  (KweFonts as CharacterFonts).FontPickerByCharacter?.getFontsByString(text);
}

/** Has the fonts loaded for what values of a culture may show. */
export function checkCultureInfoFontPicker(LCID: number): void {
  const culture = g_aCultureInfos[LCID] ?? g_oDefaultCultureInfo;
  registerCharacters(culture.CurrencySymbol);
  registerCharacters(culture.NumberDecimalSeparator);
  registerCharacters(culture.NumberGroupSeparator);
  registerCharacters(culture.AMDesignator);
  registerCharacters(culture.PMDesignator);
  registerCharacters(culture.DateSeparator);
  registerCharacters(culture.TimeSeparator);
  for (const name of [
    ...culture.DayNames,
    ...culture.AbbreviatedDayNames,
    ...culture.MonthNames,
    ...culture.AbbreviatedMonthNames,
    ...culture.MonthGenitiveNames,
    ...culture.AbbreviatedMonthGenitiveNames,
  ]) {
    registerCharacters(name);
  }
}

export function getShortDateFormat(culture: CultureInfo = g_oDefaultCultureInfo): string {
  return Array.from(culture.ShortDatePattern, (code) => shortDateParts[Number(code)])
    .filter((part) => part)
    .join('/');
}

/** The short date with as many letters as given for day, month and year; 0 leaves the part out. */
export function getShortDateFormat2(
  day: number,
  month: number,
  year: number,
  culture: CultureInfo = g_oDefaultCultureInfo,
): string {
  return Array.from(culture.ShortDatePattern, (code) => {
    const letter = shortDateParts[Number(code)]?.[0];
    if (!letter) return '';
    return letter.repeat(Math.max({ d: day, m: month, y: year }[letter] ?? 0, 0));
  })
    .filter((part) => part)
    .join('/');
}

export function getShortDateMonthFormat(
  withDay: boolean,
  withYear: boolean,
  culture: CultureInfo = g_oDefaultCultureInfo,
): string {
  const separator = g_oDefaultCultureInfo.DateSeparator === '/' ? '-' : '/';
  const day = culture.ShortDatePattern.includes('1') ? 'dd' : 'd';
  return `${withDay ? day + separator : ''}mmm${withYear ? `${separator}yy` : ''}`;
}
