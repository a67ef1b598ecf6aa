import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Cursor } from './Cursor.ts';
import type { ColorAttributes, Colors } from './colors.ts';

// Conditions that came with later programs: scales of colours, bars, icons and places in an order.

const Kind = { scale: 3, bar: 4, order: 5, icons: 6 } as const;
const limits: Readonly<Record<number, string>> = {
  1: 'num',
  2: 'min',
  3: 'max',
  4: 'percent',
  5: 'percentile',
  7: 'formula',
};
const iconSets = [
  ...['3Arrows', '3ArrowsGray', '3Flags', '3TrafficLights1', '3TrafficLights2', '3Signs', '3Symbols', '3Symbols2'],
  ...['4Arrows', '4ArrowsGray', '4RedToBlack', '4Rating', '4TrafficLights', '5Arrows', '5ArrowsGray', '5Rating'],
  '5Quarters',
];
/** Conditions that need no formula, by the numbers of their templates. */
const templates: Readonly<Record<number, ColorAttributes>> = {
  7: { type: 'uniqueValues' },
  27: { type: 'duplicateValues' },
  25: { type: 'aboveAverage' },
  26: { type: 'aboveAverage', aboveAverage: 0 },
  29: { type: 'aboveAverage', equalAverage: 1 },
  30: { type: 'aboveAverage', aboveAverage: 0, equalAverage: 1 },
};

export const isOwnRule = (kind: number, template: number): boolean => kind >= Kind.scale || template in templates;

const times = <T>(count: number, read: () => T): T[] => Array.from({ length: count }, read);

/** What a rule says of itself beside its formulas. */
export function readOwnRule(
  body: Cursor,
  kind: number,
  template: number,
  colors: Colors,
  formula: (length: number) => string | undefined,
):
  | { readonly about: Readonly<Record<string, string | number | undefined>>; readonly content?: XmlElement }
  | undefined {
  const limit = (more: Record<string, number | undefined> = {}): XmlElement => {
    const type = limits[body.byte()] ?? 'num';
    const length = body.short();
    const text = length > 0 ? formula(length) : undefined;
    const isEnd = type === 'min' || type === 'max';
    const val = length === 0 && !isEnd ? body.double() : text;
    return xml('cfvo', { type, val: isEnd ? undefined : val, ...more });
  };
  const color = (): XmlElement => xml('color', colors.readOfRule(body) ?? { auto: 1 });
  const own = templates[template];
  if (own) return { about: own };
  if (kind === Kind.order) {
    body.skip(3);
    const flags = body.byte();
    const rank = body.short();
    return { about: { type: 'top10', percent: flags & 2 ? 1 : undefined, bottom: flags & 1 ? undefined : 1, rank } };
  }
  body.skip(3);
  if (kind === Kind.scale) {
    const [limitCount, colorCount] = [body.byte(), body.byte()];
    body.skip(1);
    const found = times(limitCount, () => {
      const one = limit();
      body.skip(8);
      return one;
    });
    const shades = times(colorCount, () => {
      body.skip(8);
      return color();
    });
    return { about: { type: 'colorScale' }, content: xml('colorScale', {}, found, shades) };
  }
  if (kind === Kind.bar) {
    const [flags, minLength, maxLength] = [body.byte(), body.byte(), body.byte()];
    const shade = color();
    const bar = { minLength, maxLength, showValue: flags & 2 ? undefined : 0 };
    return { about: { type: 'dataBar' }, content: xml('dataBar', bar, limit(), limit(), shade) };
  }
  if (kind === Kind.icons) {
    const [count, set, flags] = [body.byte(), body.byte(), body.byte()];
    const found = times(count, () => {
      const one = limit();
      if (body.byte() === 0) one.set('gte', 0);
      body.skip(4);
      return one;
    });
    const look = { iconSet: iconSets[set], showValue: flags & 1 ? 0 : undefined, reverse: flags & 4 ? 1 : undefined };
    return { about: { type: 'iconSet' }, content: xml('iconSet', look, found) };
  }
  return undefined;
}
