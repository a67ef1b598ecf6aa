import { shareOf } from '../drawingml/olderPictures.ts';
import { gradientFill, type Stop } from '../escher/gradient.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

// What older programs say of colours and fills.

const colorNames: Readonly<Record<string, string>> = {
  black: '000000',
  silver: 'C0C0C0',
  gray: '808080',
  white: 'FFFFFF',
  maroon: '800000',
  red: 'FF0000',
  purple: '800080',
  fuchsia: 'FF00FF',
  green: '008000',
  lime: '00FF00',
  olive: '808000',
  yellow: 'FFFF00',
  navy: '000080',
  blue: '0000FF',
  teal: '008080',
  aqua: '00FFFF',
  window: 'FFFFFF',
  windowtext: '000000',
};

/** A colour made of that of the fill: so many 255ths of it, the rest is black or white. */
function shadeOf(text: string | undefined, fill: string): string | undefined {
  const [, kind, amount] = /^fill (darken|lighten)\((\d+)\)/.exec(text?.trim() ?? '') ?? [];
  if (!kind) return undefined;
  const share = Math.min(Number(amount) / 255, 1);
  const rest = kind === 'lighten' ? 255 * (1 - share) : 0;
  return fill.replace(/../g, (digits) =>
    Math.round(Number.parseInt(digits, 16) * share + rest)
      .toString(16)
      .padStart(2, '0')
      .toUpperCase(),
  );
}

export const isOff = (text: string | undefined): boolean => text === 'f' || text === 'false' || text === '0';

/** The hexadecimal digits of a colour. A number in brackets behind it names it in a palette, and is passed over. */
export function colorOf(text: string | undefined, otherwise: string): string {
  const [word = ''] = (text ?? '').trim().split(/\s/);
  const digits = /^#([\da-f]{3}|[\da-f]{6})$/i.exec(word)?.[1];
  if (digits) return digits.length === 6 ? digits.toUpperCase() : digits.replace(/./g, '$&$&').toUpperCase();
  return colorNames[word.toLowerCase()] ?? otherwise;
}

/** A share as a number or in 65,536ths, in thousandths of a percent. */
export function opacityOf(text: string | undefined): number {
  const share = Number.parseFloat(text ?? '1') / (text?.endsWith('f') ? 65_536 : text?.endsWith('%') ? 100 : 1);
  return Math.round(Math.min(Math.max(Number.isFinite(share) ? share : 1, 0), 1) * 100_000);
}

export const solidFill = (color: string, opacity = 100_000): XmlElement =>
  xml(
    'a:solidFill',
    {},
    xml('a:srgbClr', { val: color }, opacity < 100_000 ? xml('a:alpha', { val: opacity }) : undefined),
  );

/** A fill as a shape has it: one colour, colours that run into each other, or a picture. */
export function fillOf(fill: XmlElement | undefined, fillColor: string | undefined): XmlElement {
  const first = colorOf(fill?.get('color') ?? fillColor, 'FFFFFF');
  const opacity = opacityOf(fill?.get('opacity'));
  const kind = fill?.get('type') ?? 'solid';
  const picture = fill?.get('r:id') ?? fill?.get('r:pict');
  if (fill && kind.startsWith('gradient')) return gradient(fill, kind, first, opacity);
  if (!picture || kind === 'solid') return solidFill(first, opacity);
  return xml(
    'a:blipFill',
    { rotWithShape: 1 },
    xml('a:blip', { 'r:embed': picture }, opacity < 100_000 ? xml('a:alphaModFix', { amt: opacity }) : undefined),
    kind === 'frame'
      ? xml('a:stretch', {}, xml('a:fillRect'))
      : xml('a:tile', { sx: 100_000, sy: 100_000, algn: 'tl' }),
  );
}

function gradient(fill: XmlElement, kind: string, first: string, opacity: number): XmlElement {
  const color = (digits: string, shown = opacity): XmlElement | undefined => solidFill(digits, shown).children[0];
  const last = shadeOf(fill.get('color2'), first) ?? colorOf(fill.get('color2'), 'FFFFFF');
  const between = (fill.get('colors') ?? '').split(';').flatMap((stop): Stop[] => {
    const [place, name] = stop.trim().split(/\s+/);
    return name ? [[Math.min(Math.max(shareOf(place), 0), 1), color(colorOf(name, first))]] : [];
  });
  const two: Stop[] = [
    [0, color(first)],
    [1, color(last, opacityOf(fill.get('o:opacity2')))],
  ];
  const stops = between.length > 1 ? between : two;
  const focus = shareOf(fill.get('focus'));
  const turns = !isOff(fill.get('rotate') ?? 'f');
  if (kind !== 'gradientRadial') return gradientFill(stops, focus, shareOf(fill.get('angle')), turns);
  const [x = 0, y = 0] = (fill.get('focusposition') ?? '').split(',').map(shareOf);
  const [width = 0, height = 0] = (fill.get('focussize') ?? '').split(',').map(shareOf);
  return gradientFill(stops, focus, { path: 'rect', sides: [x, y, 1 - x - width, 1 - y - height] }, turns);
}
