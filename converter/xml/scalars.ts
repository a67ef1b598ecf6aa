import { g_dKoef_mm_to_pt } from '#pravik/common/base/units.ts';

// How the values of attributes travel in binaries. Each kind turns text into a number or a string of a fixed width and
// back; what does not parse is left out.

export type ScalarWidth = 'byte' | 'long' | 'double' | 'text';

export interface Scalar<Value extends number | string = number | string> {
  readonly width: ScalarWidth;
  encode(text: string): Value | undefined;
  decode(value: Value): string | undefined;
  /** What an element without the attribute means, where it means something. */
  readonly absent?: Value;
}

export const text: Scalar<string> = { width: 'text', encode: (value) => value, decode: (value) => value };

/** Some scripts write the word with a capital letter. */
const off = /^(?:0|false|off|f)$/i;
const isOn = (value: string): boolean => value !== '0' && !off.test(value);

/** Whether an attribute is there and says yes. */
export const isSet = (value: string | undefined): boolean => value !== undefined && isOn(value);

/** A flag; an element that stands there without a word is set. */
export const onOff: Scalar<number> = {
  width: 'byte',
  encode: (value) => (isOn(value) ? 1 : 0),
  decode: (value) => (value ? '1' : '0'),
  absent: 1,
};

const whole = (value: string): number | undefined => {
  const number = Number.parseFloat(value);
  return Number.isFinite(number) ? Math.round(number) : undefined;
};

export const long: Scalar<number> = { width: 'long', encode: whole, decode: String };
/** A count of things that each take memory: files can name more of them than any memory holds. */
export const countUpTo = (most: number): Scalar<number> => ({
  ...long,
  encode(value) {
    const count = whole(value);
    return count === undefined ? undefined : Math.min(Math.max(count, 0), most);
  },
});
/** A whole number without a sign; files of some programs have one nevertheless. */
export const unsigned: Scalar<number> = { width: 'long', encode: whole, decode: (value) => String(value >>> 0) };
export const byte: Scalar<number> = { width: 'byte', encode: whole, decode: String };
export const double: Scalar<number> = {
  width: 'double',
  encode: (value) => (Number.isFinite(Number.parseFloat(value)) ? Number.parseFloat(value) : undefined),
  decode: String,
};

/** 32 bits as hexadecimal digits. */
export const hexLong: Scalar<number> = {
  width: 'long',
  encode: (value) => (/^[\da-f]{1,8}$/i.test(value) ? Number.parseInt(value, 16) | 0 : undefined),
  decode: (value) => (value >>> 0).toString(16).toUpperCase().padStart(8, '0'),
};

const pointsPerUnit: Readonly<Record<string, number>> = {
  mm: g_dKoef_mm_to_pt,
  cm: 10 * g_dKoef_mm_to_pt,
  in: 72,
  pt: 1,
  pc: 12,
  pi: 12,
};

/** A length that files give in a unit of their own, or as a number with its unit behind it. */
const measure = (perPoint: number): Scalar<number> => ({
  width: 'long',
  encode(value) {
    const [, number, unit] = /^\s*([-+]?[\d.]+(?:e[-+]?\d+)?)\s*([a-z]{2})?\s*$/i.exec(value) ?? [];
    if (number === undefined) return undefined;
    const points = unit && pointsPerUnit[unit.toLowerCase()];
    const result = Number(number) * (points ? points * perPoint : 1);
    return Number.isFinite(result) ? Math.round(result) : undefined;
  },
  decode: String,
});

export const twips = measure(20);
export const halfPoints = measure(2);
export const points = measure(1);
export const pointHundredths = measure(100);

/**
 * A word of a list, as its number in a byte. Of several words for one number, the first is written. Some programs write
 * them with other capitals.
 */
export function choice(words: Readonly<Record<string, number>>): Scalar<number> {
  const byNumber = new Map<number, string>();
  for (const word in words) if (!byNumber.has(words[word]!)) byNumber.set(words[word]!, word);
  const inSmall = (value: string): string | undefined => {
    const small = value.toLowerCase();
    return Object.keys(words).find((word) => word.toLowerCase() === small);
  };
  return {
    width: 'byte',
    encode(value) {
      const word = Object.hasOwn(words, value) ? value : inSmall(value);
      return word === undefined ? undefined : words[word];
    },
    decode: (value) => byNumber.get(value),
  };
}
