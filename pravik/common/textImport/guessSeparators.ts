import { g_oDefaultCultureInfo } from '../numbers/culture.ts';

export interface NumberSeparators {
  readonly decimal: string;
  readonly group: string;
}

/** Programs write large numbers as 1.234E+03. */
const amount = /^[+-]?\d+(?:([., '’\u00a0\u202f])\d{3}(?:\1\d{3})*)?([.,])\d+(?:E[+-]\d+)?$/i;
/**
 * Three digits behind one sign are a thousand and some, or one and a fraction, though no thousands begin with a zero; others
 * are a day and its month, or a month and its year.
 */
const unclear =
  /^[+-]?[1-9]\d{0,2}[.,]\d{3}$|^(?:0?[1-9]|[12]\d|3[01])\.(?:0?[1-9]|1[0-2])$|^(?:0?[1-9]|1[0-2])\.(?:19|20)\d\d$/;

/** Customs write codes of goods so. Where each has a price with a comma, they are no amounts; one of both tells nothing. */
export const amountOrCode = /^\d{4}\.\d\d$/;

/** Several signs alike stand between thousands. With points, four parts may be the address of a computer. */
const millions = /^[+-]?[1-9]\d{0,2}([.,])\d{3}\1\d{3}(?:,\d{3})*$/;
export const otherSign = (sign: string): string => (sign === ',' ? '.' : ',');

/** Banks write a currency with its letters. Others of them are words as well. */
export const currencyCodes = 'EUR|USD|GBP|CHF|JPY|CAD|AUD|SEK|NOK|DKK|PLN|CZK|HUF';

/** Blanks, signs of money and of percentages, and how accounts mark what is owed. */
const besideNumber = new RegExp(
  String.raw`^(?:[\s\p{Sc}(\u2212\u2013]|${currencyCodes})+|(?:[\s\p{Sc}%)\u2212\u2013-]|${currencyCodes})+$`,
  'gu',
);

/** Longer fields are notes. */
const longestAmount = 40;

/**
 * How a text writes its numbers, where it leaves no doubt. Whoever reads it may write them otherwise. Where commas end the
 * columns, they are no part of numbers: points are before their decimals.
 */
export function guessSeparators(rows: Iterable<readonly string[]>, delimiters = ''): NumberSeparators | null {
  const decimals = new Set<string>();
  /** Numbers with thousands, by their signs: most of them are right, and not the first one. */
  const counts = new Map<string, number>();
  let hasPoints = false;
  let codes = 0;
  let commas = 0;
  for (const row of rows)
    for (const field of row) {
      if (field.length > longestAmount) continue;
      if (amountOrCode.test(field)) {
        codes++;
        continue;
      }
      const text = field.replace(g_oDefaultCultureInfo.CurrencySymbol, '').replace(besideNumber, '');
      const isUnclear = unclear.test(text);
      hasPoints ||= isUnclear && text.includes('.');
      const [, group, decimal] = (!isUnclear && amount.exec(text)) || [];
      if (!decimal || group === decimal) {
        const sign = millions.exec(text)?.[1];
        if (sign && (sign === ',' || !delimiters.includes(','))) decimals.add(otherSign(sign));
      } else if (group) counts.set(decimal + group, (counts.get(decimal + group) ?? 0) + 1);
      else {
        decimals.add(decimal);
        if (decimal === ',') commas++;
      }
    }
  const [most] = [...counts].sort(([, one], [, other]) => other - one);
  if (most) return { decimal: most[0][0]!, group: most[0][1]! };
  const areAmounts = codes > commas || (codes === 1 && commas === 1);
  if (areAmounts || (decimals.size === 0 && hasPoints && delimiters.includes(','))) decimals.add('.');
  const [decimal] = decimals;
  return decimal && decimals.size === 1 ? { decimal, group: otherSign(decimal) } : null;
}

const currency = new RegExp(String.raw`\p{Sc}|${currencyCodes}`, 'u');
/** The currency that a text names; empty where it names none. */
export const currencyIn = (field: string): string => currency.exec(field)?.[0] ?? '';

/** The signs in a number with thousands that leave no doubt; null for any other text. */
export function separatorsIn(number: string): NumberSeparators | null {
  const [, group, decimal] = amount.exec(number) ?? [];
  if (decimal && group && group !== decimal) return { decimal, group };
  const sign = millions.exec(number)?.[1];
  return sign ? { decimal: otherSign(sign), group: sign } : null;
}

const grouped = String.raw`\d{1,3}([.,'’ \u00a0\u202f])\d{3}(?:\1\d{3})*(?:(?!\1)[.,]\d+)?`;
/** "Rp1.250.000,00", "Rp. 75.000,-", "1,5 juta" and "12,50 kr" are no lists either. "Q1,120" and "1,2a" are. */
const oneNumber = new RegExp(
  String.raw`^[-+(]*\s*(?:\p{Sc}|\p{L}{1,3}(?:\.|\s)|\p{Lu}\p{Ll})?\s*[-+]?(?:${grouped}|\d+(?:[.,]\d+)?)(?:,[-\u2013]+)?\s*(?:[%\p{Sc}]|(?:(?<=\s)\p{L}+|\p{L}{2,})\.?)?\s*[-)]?$`,
  'u',
);

/** Whether a sign stands in the numbers of some lines alone, where it ends no column. */
export function isOfNumbers(lines: readonly string[], sign: string): boolean {
  const isNumber = (line: string): boolean => oneNumber.test(line.trim());
  return lines.some(isNumber) && lines.every((line) => !line.includes(sign) || isNumber(line));
}
