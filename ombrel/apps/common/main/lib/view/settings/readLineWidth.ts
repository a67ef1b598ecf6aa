import { withLatinDigits } from '#pravik/common/numbers/latinDigits.ts';
import { strings } from '../../util/strings.ts';

const widest = 1584;

/** A width that somebody typed, in points; null where it is none. */
export function readLineWidth(text: string, unit: string): number | null {
  const [, digits, rest = ''] = /^\s*(\d*[.,٫]?\d+)\s*(.*?)\s*$/.exec(withLatinDigits(text)) ?? [];
  if (digits === undefined || (rest && rest !== unit)) return null;
  const width = strings.parseFloat(digits);
  return width <= widest ? width : null;
}
