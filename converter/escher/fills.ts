import { patternNames } from '#pravik/common/base/codes/drawing.ts';
import { global_hatch_data, HATCH_TX_SIZE } from '#pravik/common/shapes/painter/hatchData.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Option } from './codes.ts';
import { colorOf, type DrawingHost } from './colors.ts';
import { gradientFill, type Stop, share } from './gradient.ts';
import { LittleReader } from './LittleReader.ts';
import type { ShapeOptions } from './ShapeOptions.ts';

const white = 0xffffff;
const FillKind = { solid: 0, pattern: 1, texture: 2, picture: 3, shade: 4, fromCenter: 5, fromShape: 6, background: 9 };
const patternBits = HATCH_TX_SIZE * HATCH_TX_SIZE;

/** The pattern whose pixels are most like those of a small picture of two colours. */
function nearestPattern(bitmap: Uint8Array): string {
  const reader = new LittleReader(bitmap, 10);
  const start = reader.u32();
  const isDark = Array.from({ length: patternBits }, (_, at) => {
    // The rows of a bitmap run upwards, each in four bytes.
    const byte = bitmap[start + (HATCH_TX_SIZE - 1 - Math.floor(at / HATCH_TX_SIZE)) * 4] ?? 0;
    return ((byte >> (7 - (at % HATCH_TX_SIZE))) & 1) === 0;
  });
  let best = 0;
  let most = -1;
  for (let index = 0; index < patternNames.length; index++) {
    let alike = 0;
    for (let at = 0; at < patternBits; at++) {
      if ((global_hatch_data[index * patternBits + at] === 0) === isDark[at]) alike++;
    }
    if (alike > most) [best, most] = [index, alike];
  }
  return patternNames[best]!;
}

function gradient(options: ShapeOptions, host: DrawingHost, kind: number): XmlElement {
  const color = (value: number, opacity = options.fixed(Option.fillOpacity)): XmlElement =>
    colorOf(value, options, host, opacity);
  const stops = options
    .list(Option.fillColors)
    ?.items.map((reader) => [reader.u32(), reader.i32() / 65_536] as const)
    .map(([value, place]): Stop => [Math.min(Math.max(place, 0), 1), color(value)]);
  const two: Stop[] = [
    [0, color(options.number(Option.fillColor) ?? white)],
    [1, colorOf(options.number(Option.fillBackColor) ?? white, options, host, options.fixed(Option.fillBackOpacity))],
  ];
  const edge = (id: number): number => options.fixed(id) ?? 0;
  const run =
    kind === FillKind.fromCenter || kind === FillKind.fromShape
      ? ({
          path: kind === FillKind.fromShape ? 'shape' : 'rect',
          sides: [
            edge(Option.fillToLeft),
            edge(Option.fillToTop),
            1 - edge(Option.fillToRight),
            1 - edge(Option.fillToBottom),
          ],
        } as const)
      : edge(Option.fillAngle);
  const focus = (options.signed(Option.fillFocus) ?? 0) / 100;
  return gradientFill(stops && stops.length > 1 ? stops : two, focus, run, options.flag(Option.fillTurns) === true);
}

/** What fills a shape; nothing where the page behind it is to be seen as it is. */
export function fillOf(options: ShapeOptions, host: DrawingHost, isFilled = true): XmlElement | undefined {
  if (!(options.flag(Option.isFilled) ?? isFilled)) return xml('a:noFill');
  const kind = options.number(Option.fillKind) ?? FillKind.solid;
  if (kind === FillKind.background) return undefined;
  const color = options.number(Option.fillColor) ?? white;
  const opacity = options.fixed(Option.fillOpacity);
  const solid = (): XmlElement => xml('a:solidFill', {}, colorOf(color, options, host, opacity));
  if (kind >= FillKind.shade) return gradient(options, host, kind);
  if (kind === FillKind.solid) return solid();
  const bytes = host.pictures.get(options.number(Option.fillPicture) ?? 0);
  if (!bytes) return solid();
  if (kind === FillKind.pattern) {
    return xml(
      'a:pattFill',
      { prst: nearestPattern(bytes) },
      xml('a:fgClr', {}, colorOf(color, options, host)),
      xml('a:bgClr', {}, colorOf(options.number(Option.fillBackColor) ?? white, options, host)),
    );
  }
  const picture = host.addPicture(bytes);
  if (!picture) return solid();
  const faint = opacity !== undefined && opacity < 1 ? xml('a:alphaModFix', { amt: share(opacity) }) : undefined;
  return xml(
    'a:blipFill',
    { rotWithShape: options.flag(Option.fillTurns) ? 1 : 0 },
    xml('a:blip', { [picture[0]]: picture[1] }, faint),
    xml('a:srcRect'),
    kind === FillKind.texture
      ? xml('a:tile', { tx: 0, ty: 0, sx: 100_000, sy: 100_000, flip: 'none', algn: 'tl' })
      : xml('a:stretch', {}, xml('a:fillRect')),
  );
}
