import { currencyIn } from '../../common/textImport/guessSeparators.ts';
import type { FieldScripts } from '../library/types.ts';
import { dateFormats, readDate, timeFormats, writeDate } from './dates.ts';
import { type Argument, readCalls, type ScriptCall } from './scriptCalls.ts';

// The standard functions by which fields are formatted, checked and worked out.

/** How numbers are separated, by the number of the style: what stands between thousands, and before the decimals. */
const separators = [
  [',', '.'],
  ['', '.'],
  ['.', ','],
  ['', ','],
  ["'", '.'],
] as const;
const parentheses = 2;

const toNumber = (value: Argument, missing = 0): number => (Number.isFinite(Number(value)) ? Number(value) : missing);
const toText = (value: Argument): string => (value === undefined ? '' : String(value));

const separatorsOf = (style: Argument): readonly [string, string] => separators[toNumber(style)] ?? separators[0];

/** A whole number with signs between its thousands. */
const grouped = /^[-+]?[1-9]\d{0,2}([.,])(?:\d{2,3}\1)*\d{3}$/;

/** Reads what people type as a number; null where it is none. */
export function readNumber(text: string, style: Argument = 1): number | null {
  const digits = text.replace(/[\s'\u2019]/g, '').replace('\u2212', '-');
  const signs = digits.replace(/[^.,]/g, '');
  // The last sign is the decimal one, unless it is that of thousands.
  const isWhole = grouped.test(digits) && signs !== separatorsOf(style)[1];
  const end = isWhole ? -1 : Math.max(digits.lastIndexOf('.'), digits.lastIndexOf(','));
  const whole = end < 0 ? digits : digits.slice(0, end);
  const plain =
    (grouped.test(whole) ? whole.replace(/[.,]/g, '') : whole) + (end < 0 ? '' : `.${digits.slice(end + 1)}`);
  return /^[-+]?(?:\d+\.?\d*|\.\d+)$/.test(plain) ? Number(plain) : null;
}

/** A minus before a number, or before its currency: "-Fr. 5", but not "pre-tax 5". */
const minus = /(?:[-\u2212]|(?<!\p{L})[-\u2212]\s*(?:\p{Sc}|\p{L}{1,3}\.?))\s*$/u;
const inBrackets = /^\s*\([^()]*\)\s*$/;

/** The number in what a field says, which may stand beside a currency or a unit, as in "Fr. 100"; 0 where there is none. */
export function numberIn(text: string): number {
  const plain = readNumber(text);
  if (plain !== null) return plain;
  const start = text.search(/\d|(?<!\p{L})[.,]\d/u);
  const digits = start < 0 ? '' : text.slice(start).replace(/\D+$/, '');
  // No price has three decimals.
  const isWhole = currencyIn(text) !== '' && grouped.test(digits);
  const value = readNumber(isWhole ? digits.replace(/\D/g, '') : digits) ?? 0;
  return value && (minus.test(text.slice(0, start)) || inBrackets.test(text)) ? -value : value;
}

function writeNumber(value: number, decimals: Argument, style: Argument): string {
  const [group, decimal] = separatorsOf(style);
  const places = Math.min(Math.max(0, toNumber(decimals)), 20);
  // As people round: in the computer's own digits, 0.285 is less than that.
  const moved = Number(`${Number(Math.abs(value).toPrecision(15))}e${places}`);
  const rounded = Number.isSafeInteger(Math.round(moved)) ? Number(`${Math.round(moved)}e-${places}`) : Math.abs(value);
  const [whole = '', part] = rounded.toFixed(places).split('.');
  const grouped = whole.replace(/\B(?=(?:\d{3})+$)/g, group);
  return part ? grouped + decimal + part : grouped;
}

/** Digits in groups, as in "(###) ###-####". */
function fillMask(text: string, mask: string): string | null {
  const digits = text.replace(/\D/g, '');
  if (digits.length !== mask.replace(/[^#]/g, '').length) return null;
  let at = 0;
  return mask.replace(/#/g, () => digits[at++]!);
}

/** Postal codes, a phone number and a social security number, by the number of the kind. */
const masks = [['#####'], ['#####-####'], ['(###) ###-####', '###-####'], ['###-##-####']];

const special = (text: string, kind: Argument): string | null => {
  for (const mask of masks[toNumber(kind)] ?? []) {
    const filled = fillMask(text, mask);
    if (filled !== null) return filled;
  }
  return null;
};

const formatOf = (format: Argument, known: readonly string[]): string =>
  typeof format === 'string' ? format : (known[toNumber(format)] ?? known[0]!);

const time = (text: string, format: Argument, known: readonly string[]): string | null => {
  const wanted = formatOf(format, known);
  const date = readDate(text, wanted);
  return date && writeDate(date, wanted);
};

type TextFunction = (text: string, ...values: readonly Argument[]) => string | null;

/** Each makes of a value what people see; null where the value doesn't fit. */
const formats: Readonly<Record<string, TextFunction | undefined>> = {
  AFNumber_Format(text, decimals, style, negative, _currencyStyle, currency, isBefore) {
    const value = readNumber(text);
    if (value === null) return null;
    const digits = writeNumber(value, decimals, style);
    const sign = toText(currency);
    const shown = isBefore === true ? sign + digits : digits + sign;
    if (value >= 0 || Number(digits.replace(/\D/g, '')) === 0) return shown;
    return toNumber(negative) >= parentheses ? `(${shown})` : `-${shown}`;
  },
  AFPercent_Format(text, decimals, style) {
    const value = readNumber(text);
    return value === null ? null : `${value < 0 ? '-' : ''}${writeNumber(value * 100, decimals, style)}%`;
  },
  AFDate_Format: (text, format) => time(text, format, dateFormats),
  AFDate_FormatEx: (text, format) => time(text, format, dateFormats),
  AFTime_Format: (text, format) => time(text, format, timeFormats),
  AFTime_FormatEx: (text, format) => time(text, format, timeFormats),
  AFSpecial_Format: (text, kind) => special(text, kind),
};

/** Each makes of what was typed the value that the field keeps; null where it doesn't fit. */
const entries: Readonly<Record<string, TextFunction | undefined>> = {
  AFNumber_Keystroke(text, _decimals, style) {
    const value = readNumber(text, style);
    return value === null ? null : String(value);
  },
  AFPercent_Keystroke(text, _decimals, style) {
    const isPercent = text.includes('%');
    const value = readNumber(text.replace('%', ''), style);
    if (value === null) return null;
    return String(isPercent ? Number((value / 100).toPrecision(15)) : value);
  },
  AFDate_Keystroke: formats['AFDate_Format'],
  AFDate_KeystrokeEx: formats['AFDate_FormatEx'],
  AFTime_Keystroke: formats['AFTime_Format'],
  AFTime_KeystrokeEx: formats['AFTime_FormatEx'],
  AFSpecial_Keystroke: formats['AFSpecial_Format'],
};

const run = (
  functions: Readonly<Record<string, TextFunction | undefined>>,
  calls: readonly ScriptCall[],
  text: string,
): string | null =>
  calls.reduce<string | null>((value, { name, values }) => {
    const apply = Object.hasOwn(functions, name) ? functions[name] : undefined;
    return value === null || !apply ? value : apply(value, ...values);
  }, text);

/** What people see of a value. One that doesn't fit is shown as it is, and so is an empty one. */
export const showValue = (calls: readonly ScriptCall[], value: string): string =>
  value === '' ? '' : (run(formats, calls, value) ?? value);

const usesComma = (calls: readonly ScriptCall[]): boolean =>
  calls.some(
    ({ name, values: [, style] }) => /^AF(?:Number|Percent)_Keystroke$/.test(name) && separatorsOf(style)[1] === ',',
  );

/** What people would have typed for a value. */
export const typedValue = (calls: readonly ScriptCall[], value: string): string =>
  usesComma(calls) && /^-?\d*\.\d+$/.test(value) ? value.replace('.', ',') : value;

/** The value of a field in a file: some programs keep numbers as they were typed, where "1,250" is little more than one. */
export const valueInFile = (calls: readonly ScriptCall[], value: string): string =>
  usesComma(calls) && /^[-+]?\d*,\d+$/.test(value) ? value.replace(',', '.') : value;

/** What people see of a value that a file has. */
export function shownInFile({ keystroke, format }: FieldScripts, value: string): string {
  const callsOf = (script = ''): readonly ScriptCall[] => readCalls(script) ?? [];
  return showValue(callsOf(format), valueInFile(callsOf(keystroke), value));
}

/** The value that a field takes from what was typed; null where that isn't of its kind. */
export const enterValue = (calls: readonly ScriptCall[], text: string): string | null =>
  text === '' ? '' : run(entries, calls, text);

/** Why a value is not allowed: the least and the greatest one that is; null where it is. */
export function checkRange(
  calls: readonly ScriptCall[],
  text: string,
): { least: number | null; greatest: number | null } | null {
  const value = readNumber(text);
  if (value === null) return null;
  for (const { name, values } of calls) {
    if (name !== 'AFRange_Validate') continue;
    const [hasLeast, least, hasGreatest, greatest] = values;
    const limits = {
      least: hasLeast === true && least !== undefined ? toNumber(least) : null,
      greatest: hasGreatest === true && greatest !== undefined ? toNumber(greatest) : null,
    };
    if ((limits.least !== null && value < limits.least) || (limits.greatest !== null && value > limits.greatest))
      return limits;
  }
  return null;
}

const sums: Readonly<Record<string, ((values: readonly number[]) => number) | undefined>> = {
  SUM: (values) => values.reduce((sum, value) => sum + value, 0),
  PRD: (values) => values.reduce((product, value) => product * value, 1),
  AVG: (values) => values.reduce((sum, value) => sum + value, 0) / Math.max(1, values.length),
  MIN: (values) => Math.min(...values),
  MAX: (values) => Math.max(...values),
};

/** The names of the fields that a call works a field out of. */
export function summandsOf({ name, values: [, fields] }: ScriptCall): string[] {
  if (name !== 'AFSimple_Calculate') return [];
  return Array.isArray(fields) ? fields.map(toText) : toText(fields).split(/\s*,\s*/);
}

/** A result without the tail that the computer's own digits leave: 0.1 + 0.2 - 0.3 is nothing. Neither is a division by that. */
export const resultText = (value: number): string =>
  Number.isFinite(value) ? String(Number(Number(value.toPrecision(15)).toFixed(10))) : '';

/** Works a field out of others, whose values are given by their names; undefined where nothing says how. */
export function sumOf(call: ScriptCall, valuesOf: (name: string) => readonly string[]): string | undefined {
  const sum = sums[toText(call.values[0])];
  const numbers = summandsOf(call).flatMap((name) => valuesOf(name).map(numberIn));
  return sum && numbers.length ? resultText(sum(numbers)) : undefined;
}
