// The units that people type after a number, and how they turn into each other.
import { mmPerPoint } from '#pravik/common/base/units.ts';
import { withLatinDigits } from '#pravik/common/numbers/latinDigits.ts';
import { Metric } from '../../util/Metric.ts';

const millimetres: Readonly<Record<string, readonly [factor: number, decimals: number | undefined]>> = {
  cm: [10, 6],
  см: [10, 6],
  pt: [mmPerPoint, 3],
  пт: [mmPerPoint, 3],
  '"': [25.4, 3],
  pc: [25.4 / 6, 6],
  mm: [1, undefined],
  мм: [1, undefined],
};
const seconds: Readonly<Record<string, number>> = { s: 1, сек: 1, ms: 0.001, мс: 0.001 };

const unitAtEnd = /(px|em|%|en|ex|pt|"|cm|mm|pc|s|ms|см|мм|пт|сек|мс)$/i;

/** Phones curl the sign of inches, and people without it at hand write the word. */
const inches = /[″“”]$|(?<!\p{L})in(?:ch(?:es)?)?$/iu;

/** The known unit that ends a text, in lower case. Keyboards of phones add blanks and full stops. */
export function unitOf(text: string): string | undefined {
  const typed = withLatinDigits(text).replace(/[\s.]+$/, '');
  return unitAtEnd.exec(typed.replace(inches, '"'))?.[1]?.toLowerCase();
}

export const round = (value: number, decimals: number): number => Number(value.toFixed(decimals));

function lengthUnit(unit: string): (typeof millimetres)[string] | undefined {
  // The display units may have translated names.
  const name = unit === Metric.txtCm ? 'cm' : unit === Metric.txtPt ? 'pt' : unit;
  return Object.hasOwn(millimetres, name) ? millimetres[name] : undefined;
}

const timeUnit = (unit: string): number | undefined => seconds[unit.toLowerCase()];

/** Pixels, percents and the like have no lengths: they stay as they are. */
export function convertUnit(value: number, fromUnit: string, toUnit: string): number {
  const [fromTime, toTime] = [timeUnit(fromUnit), timeUnit(toUnit)];
  if (fromTime && toTime) return round((value * fromTime) / toTime, 6);
  const [from, to] = [lengthUnit(fromUnit), lengthUnit(toUnit)];
  if (!from || !to) return value;
  const [factor, decimals] = to;
  const result = (value * from[0]) / factor;
  return decimals === undefined ? result : round(result, decimals);
}
