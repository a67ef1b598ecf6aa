/*
 * Turns the line and shadow options of a shape into DrawingML elements. Numeric options serve as
 * indexes into the tables of names below, so the order of those tables is part of the format.
 * Missing options get defaults here, and colours are left to colorOf, which receives the host and
 * the opacity.
 */
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Option } from './codes.ts';
import { colorOf, type DrawingHost } from './colors.ts';
import type { ShapeOptions } from './ShapeOptions.ts';

const usualWidth = 9525;
const styles = ['sng', 'dbl', 'thickThin', 'thinThick', 'tri'];
const dashes = 'solid sysDash sysDot sysDashDot sysDashDotDot dot dash lgDash dashDot lgDashDot lgDashDotDot'.split(
  ' ',
);
const heads = ['none', 'triangle', 'stealth', 'diamond', 'oval', 'arrow'];
const sizes = ['sm', 'med', 'lg'];
const caps = ['rnd', 'sq', 'flat'];

function headOf(
  name: string,
  options: ShapeOptions,
  kind: number,
  width: number,
  length: number,
): XmlElement | undefined {
  // Kind 0, a missing kind and a number past the table all mean no head. An unknown size becomes
  // medium.
  const type = heads[options.number(kind) ?? 0];
  if (!type || type === 'none') return undefined;
  const size = (id: number): string => sizes[options.number(id) ?? 1] ?? 'med';
  return xml(name, { type, w: size(width), len: size(length) });
}

/** The line around a shape. */
export function lineOf(options: ShapeOptions, host: DrawingHost, name = 'a:ln', hasLine = true): XmlElement {
  // The shape's own flag wins; hasLine decides only when the options are silent, as for pictures,
  // which then get no line.
  if (!(options.flag(Option.hasLine) ?? hasLine)) return xml(name, {}, xml('a:noFill'));
  const dash = dashes[options.number(Option.lineDash) ?? 0];
  const join = options.number(Option.lineJoin);
  const color = colorOf(options.number(Option.lineColor) ?? 0, options, host, options.fixed(Option.lineOpacity));
  // The schema fixes the order of the children: fill, dash, join, head, tail.
  return xml(
    name,
    {
      w: Math.min(options.number(Option.lineWidth) ?? usualWidth, 20_116_800),
      cap: caps[options.number(Option.lineCap) ?? 2],
      cmpd: styles[options.number(Option.lineStyle) ?? 0],
    },
    xml('a:solidFill', {}, color),
    dash && dash !== 'solid' ? xml('a:prstDash', { val: dash }) : undefined,
    join === 0 ? xml('a:bevel') : join === 1 ? xml('a:miter', { lim: 800_000 }) : xml('a:round'),
    headOf('a:headEnd', options, Option.lineStart, Option.lineStartWidth, Option.lineStartLength),
    headOf('a:tailEnd', options, Option.lineEnd, Option.lineEndWidth, Option.lineEndLength),
  );
}

/** The shadow that a shape throws. */
export function shadowOf(options: ShapeOptions, host: DrawingHost): XmlElement | undefined {
  // A shadow needs the flag set; silence means none.
  if (!options.flag(Option.hasShadow)) return undefined;
  const x = options.signed(Option.shadowX) ?? 25_400;
  const y = options.signed(Option.shadowY) ?? 25_400;
  // With y pointing down, the angle runs clockwise from the right. The default offsets give 45
  // degrees and a distance of 35,921; an offset straight up gives 270 rather than -90.
  const angle = ((Math.atan2(y, x) * 180) / Math.PI + 360) % 360;
  const color = colorOf(
    options.number(Option.shadowColor) ?? 0x808080,
    options,
    host,
    options.fixed(Option.shadowOpacity),
  );
  return xml(
    'a:effectLst',
    {},
    xml(
      'a:outerShdw',
      { dist: Math.round(Math.hypot(x, y)), dir: Math.round(angle * 60_000), algn: 'ctr', rotWithShape: 0 },
      color,
    ),
  );
}
