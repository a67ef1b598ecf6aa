import { named } from '#pravik/common/base/named.ts';
import { findCulture, g_oLcidNameToIdMap } from '#pravik/common/numbers/cultureTable.ts';
import { languageOf } from '../base/language.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { StyleSheet } from '../base/StyleSheet.ts';

/** A slash would become what the reader has in dates: "1/7/2026" must not turn into "1.7.2026", which is another day. */
const plain = /^[-+ ():.,$€£%]*$/;
/** Among digits, a comma divides by a thousand, a percent sign multiplies by a hundred, and more signs have a meaning. */
const plainAmongDigits = /^[-+ ()$€£]*$/;

const literal = (text: string, signs = plain): string =>
  signs.test(text) ? text : `"${text.replaceAll('"', '"\\""')}"`;

function textPart(text: string, style: string): string {
  if (/^number:(date|time)-style$/.test(style)) return literal(text);
  const parts = style === 'number:percentage-style' ? text.split('%') : [text];
  return parts.map((part) => literal(part, plainAmongDigits)).join('%');
}

const colors: Readonly<Record<string, string>> = named({
  '#000000': '[Black]',
  '#ff0000': '[Red]',
  '#00ff00': '[Green]',
  '#0000ff': '[Blue]',
  '#ffff00': '[Yellow]',
  '#ff00ff': '[Magenta]',
  '#00ffff': '[Cyan]',
  '#ffffff': '[White]',
});

const lcidOf = (node: OdfElement): number | undefined =>
  g_oLcidNameToIdMap[[node.get('number:language'), node.get('number:country')].filter(Boolean).join('-')];

/** The number of a language and a country in codes; nothing for one that has none. */
const localeOf = (node: OdfElement): string | undefined => lcidOf(node)?.toString(16).toUpperCase();

/** Formats that leave the sign of the currency out mean that of their country, or of the country of the document. */
function usualCurrency(style: OdfElement, styles: StyleSheet): string | undefined {
  const language = ['table-cell', 'paragraph'].flatMap(
    (family) => languageOf(styles.properties(family, undefined, 'text')) ?? [],
  )[0];
  return findCulture(lcidOf(style) ?? g_oLcidNameToIdMap[language ?? ''] ?? null)?.CurrencySymbol;
}

const mostDigits = 30;

/** Letters between the digits of a number, by the count of digits behind them. */
function withTexts(node: OdfElement, whole: string): string {
  const texts = node.all('number:embedded-text').flatMap((one) => {
    const place = one.count('number:position', 0, mostDigits, 0);
    return place > 0 && one.text ? [{ place, text: one.text }] : [];
  });
  if (texts.length === 0) return whole;
  const length = Math.max(whole.length, ...texts.map(({ place }) => place + 1));
  const digits = Array.from(whole.padStart(length, '#'));
  for (const { place, text } of texts)
    digits[digits.length - place - 1] += literal(text).replace(/^[-+ ()/:.,$€£%]$/, '\\$&');
  return digits.join('');
}

function numberPart(node: OdfElement): string {
  const places = node.count('number:decimal-places', 0, 20, -1);
  // An empty text in place of zeros leaves them out. No code can have another one there.
  const inPlace = node.get('number:decimal-replacement');
  const leasts = ['number:min-decimal-places', 'loext:min-decimal-places'].map((name) => node.count(name, 0, 20, -1));
  const least = inPlace ? places : (leasts.find((count) => count >= 0) ?? (inPlace === '' ? 0 : places));
  const digits = node.count('number:min-integer-digits', 0, mostDigits, 1);
  const isGrouped = node.get('number:grouping') === 'true';
  if (places < 0 && digits === 1 && !isGrouped && !node.child('number:embedded-text')) return 'General';
  let whole = digits === 0 ? '#' : '0'.repeat(digits);
  if (isGrouped) {
    const padded = whole.replace('#', '').padStart(4, '#');
    whole = padded.replace(/(.)(?=(.{3})+$)/g, '$1,');
  } else whole = withTexts(node, whole);
  const factor = Math.log10(Number(node.get('number:display-factor') ?? 1)) / 3;
  const fraction =
    places > 0 ? `.${'0'.repeat(Math.min(least, places))}${'#'.repeat(Math.max(places - least, 0))}` : '';
  return whole + fraction + ','.repeat(Math.min(Math.max(Math.round(factor) || 0, 0), 4));
}

function scientificPart(node: OdfElement): string {
  const number = numberPart(node).replace('General', '0');
  // Powers of a thousand have up to three digits before the point.
  const interval = node.count('number:exponent-interval', 1, 10, 1);
  const digits = number.search(/[^0#]|$/);
  const whole = number.slice(0, digits).padStart(interval, '#') + number.slice(digits);
  const hasSign = node.get('loext:forced-exponent-sign') !== 'false';
  return `${whole}E${hasSign ? '+' : '-'}${'0'.repeat(node.count('number:min-exponent-digits', 1, 5, 2))}`;
}

function currencyPart(node: OdfElement, style: OdfElement, styles: StyleSheet): string {
  const locale = localeOf(node);
  const sign = node.text || findCulture(lcidOf(node) ?? null)?.CurrencySymbol || usualCurrency(style, styles) || '¤';
  return locale ? `[$${sign}-${locale}]` : literal(sign);
}

function part(node: OdfElement, style: string): string {
  const isLong = node.get('number:style') === 'long';
  switch (node.name) {
    case 'number:text':
      return textPart(node.text, style);
    case 'number:fill-character':
      return node.text ? `*${node.text[0]}` : '';
    case 'number:text-content':
      return '@';
    case 'number:number':
      return numberPart(node);
    case 'number:scientific-number':
      return scientificPart(node);
    case 'number:fraction': {
      const digits = (name: string): string => '?'.repeat(node.count(name, 1, 5));
      const whole = node.get('number:min-integer-digits') === undefined ? '' : '# ';
      const bottom = node.get('number:denominator-value') ?? digits('number:min-denominator-digits');
      return `${whole}${digits('number:min-numerator-digits')}/${bottom}`;
    }
    case 'number:boolean':
      return 'General';
    case 'number:day':
      return isLong ? 'dd' : 'd';
    case 'number:month':
      return node.get('number:textual') === 'true' ? (isLong ? 'mmmm' : 'mmm') : isLong ? 'mm' : 'm';
    case 'number:year':
      return isLong ? 'yyyy' : 'yy';
    case 'number:day-of-week':
      return isLong ? 'dddd' : 'ddd';
    case 'number:hours':
      return isLong ? 'hh' : 'h';
    case 'number:minutes':
      return isLong ? 'mm' : 'm';
    case 'number:seconds': {
      const places = node.count('number:decimal-places', 0, 9);
      return (isLong ? 'ss' : 's') + (places > 0 ? `.${'0'.repeat(places)}` : '');
    }
    case 'number:am-pm':
      return 'AM/PM';
  }
  return '';
}

const timeUnits = ['number:hours', 'number:minutes', 'number:seconds'];

function section(style: OdfElement, styles: StyleSheet): string {
  const color = colors[style.child('style:text-properties')?.get('fo:color')?.toLowerCase() ?? ''] ?? '';
  // Times that go on behind a day count all their hours.
  const isEndless = style.get('number:truncate-on-overflow') === 'false';
  const counted = isEndless ? timeUnits.flatMap((name) => style.child(name) ?? [])[0] : undefined;
  const codes = style.children.map((node) => {
    const code = node.name === 'number:currency-symbol' ? currencyPart(node, style, styles) : part(node, style.name);
    return node === counted ? code.replace(/^\w+/, '[$&]') : code;
  });
  const locale = /^number:(date|time)-style$/.test(style.name) ? localeOf(style) : undefined;
  return (locale ? `[$-${locale}]` : '') + color + codes.join('');
}

/** The code of a number format; nothing for one that shows numbers as they are. */
export function formatCode(styles: StyleSheet, name: string | undefined): string | undefined {
  const style = styles.find('number', name);
  if (!style) return undefined;
  const own = section(style, styles);
  const parts = style.all('style:map').flatMap((map) => {
    const found = styles.find('number', map.get('style:apply-style-name'));
    const condition = (map.get('style:condition') ?? '').replace(/\s+/g, '').replace('value()', '').replace('!=', '<>');
    return found ? [{ condition, text: section(found, styles) }] : [];
  });
  if (parts.length === 0) return own === 'General' ? undefined : own;
  const conditions = parts.map(({ condition }) => condition).join(',');
  // A format that says how texts look, too, is for all numbers up to the largest one.
  const isUsual = ['>=0', '>0,<0', '>0,<0,=0'].includes(conditions) || /^<=1\.79\d*E\+308$/i.test(conditions);
  return [...parts.map(({ condition, text }) => (isUsual ? text : `[${condition}]${text}`)), own].slice(0, 4).join(';');
}
