import { cultureRows, nameLists } from './cultures.ts';

/** How a language and country write numbers, money and dates. */
export interface CultureInfo {
  LCID: number;
  Name: string;
  NumberDecimalSeparator: string;
  NumberGroupSeparator: string;
  /** Sizes of digit groups from the right; the last one repeats. */
  NumberGroupSizes: number[];
  CurrencySymbol: string;
  /** 0 to 15: where symbol, sign and blank stand in negative amounts. */
  CurrencyNegativePattern: number;
  /** The parts of a short date in order: "0" d, "1" dd, "2" m, "3" mm, "4" yy, "5" yyyy. */
  ShortDatePattern: string;
  DateSeparator: string;
  TimeSeparator: string;
  AMDesignator: string;
  PMDesignator: string;
  DayNames: string[];
  AbbreviatedDayNames: string[];
  MonthNames: string[];
  AbbreviatedMonthNames: string[];
  MonthGenitiveNames: string[];
  AbbreviatedMonthGenitiveNames: string[];
  /** The format code of a full date with the day of the week. */
  LongDatePattern: string;
}

function readCulture(row: string): CultureInfo {
  const fields = row.split('|');
  let next = 0;
  const text = () => fields[next++]!;
  const names = () => nameLists[Number(text())]!.split('|');
  return {
    LCID: Number(text()),
    Name: text(),
    NumberDecimalSeparator: text(),
    NumberGroupSeparator: text(),
    NumberGroupSizes: Array.from(text(), Number),
    CurrencySymbol: text(),
    CurrencyNegativePattern: Number(text()),
    ShortDatePattern: text(),
    DateSeparator: text(),
    TimeSeparator: text(),
    AMDesignator: text(),
    PMDesignator: text(),
    DayNames: names(),
    AbbreviatedDayNames: names(),
    MonthNames: names(),
    AbbreviatedMonthNames: names(),
    MonthGenitiveNames: names(),
    AbbreviatedMonthGenitiveNames: names(),
    LongDatePattern: text(),
  };
}

/** The culture records by LCID. */
export const g_aCultureInfos: Readonly<Record<number, CultureInfo>> = {};
/** Language names by LCID, and back. */
const names: Record<number, string> = {};
const numbers: Record<string, number> = {};
export const g_oLcidIdToNameMap: Readonly<Record<number, string>> = names;
export const g_oLcidNameToIdMap: Readonly<Record<string, number>> = numbers;
/** The name of a language without what browsers refuse: "es-ES_tradnl" tells an order besides the country. */
export const browserTag = (name: string): string => name.split('_', 1)[0]!;

for (const row of cultureRows) {
  const [lcid, name] = row.split('|', 2) as [string, string];
  // Most of the three hundred records are never asked for: each is read when it is.
  Object.defineProperty(g_aCultureInfos, lcid, {
    configurable: true,
    enumerable: true,
    get() {
      const value = readCulture(row);
      Object.defineProperty(g_aCultureInfos, lcid, { value, enumerable: true });
      return value;
    },
  });
  const id = Number(lcid);
  names[id] = name;
  numbers[name] ??= id;
}

/** The culture of the country where most people speak a language. */
export const mainCulture = (lcid: number): CultureInfo | undefined => g_aCultureInfos[(lcid & 0x3ff) | 0x400];

/** The culture of a locale named in a format code; its language stands in for a variant that the table lacks. */
export function findCulture(lcid: number | null): CultureInfo | undefined {
  if (lcid === null) return undefined;
  return g_aCultureInfos[lcid] ?? mainCulture(lcid);
}
