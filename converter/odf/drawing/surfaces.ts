import { named } from '#pravik/common/base/named.ts';
import type { TargetLinks } from '../../binary/state.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { borderLine, emu, hexColor, inEmu, points, share } from '../base/measures.ts';
import type { OdfElement } from '../base/OdfElement.ts';
import type { OdfPackage } from '../base/OdfPackage.ts';
import type { Properties, StyleSheet } from '../base/StyleSheet.ts';

/** What drawings are written with: the styles that count where they stand, and the relationships of the new part. */
export interface DrawingPlace {
  pack: OdfPackage;
  styles: StyleSheet;
  links: TargetLinks;
  /** The relationship that leads to a slide by its name. */
  slideLink?: (name: string) => string | undefined;
  /** An element that plays the sound of a listener or a slide; nothing where the file does not hold it. */
  soundElement?: (name: 'a:snd' | 'p:snd', sound: OdfElement | undefined) => XmlElement | undefined;
}

/** The colour of shapes of which no style says anything. */
export const usualFill = '99CCFF';

/** A colour that lets through the more, the smaller its share is. */
export function colorElement(color: string, opacity = 1): XmlElement {
  const alpha = opacity < 1 ? xml('a:alpha', { val: Math.round(Math.max(opacity, 0) * 100_000) }) : undefined;
  return xml('a:srgbClr', { val: color }, alpha);
}

export const solidFill = (color: string, opacity?: number): XmlElement =>
  xml('a:solidFill', {}, colorElement(color, opacity));

function gradient(node: OdfElement, opacity: number): XmlElement {
  const stops = node.all('loext:gradient-stop').flatMap((stop) => {
    const color = hexColor(stop.get('loext:color-value'));
    return color ? [{ at: Number(stop.get('svg:offset')) || 0, color }] : [];
  });
  if (stops.length < 2) {
    stops.length = 0;
    stops.push({ at: 0, color: hexColor(node.get('draw:start-color')) ?? '000000' });
    stops.push({ at: 1, color: hexColor(node.get('draw:end-color')) ?? 'FFFFFF' });
  }
  const style = node.get('draw:style') ?? 'linear';
  const border = share(node.get('draw:border')) ?? 0;
  let places = stops.map(({ at, color }) => ({ at: border + at * (1 - border), color }));
  if (style === 'axial') {
    places = [
      ...stops.map(({ at, color }) => ({ at: at / 2, color })),
      ...stops.map(({ at, color }) => ({ at: 1 - at / 2, color })).reverse(),
    ];
  }
  const isLinear = style === 'linear' || style === 'axial';
  // Round gradients begin in the middle there, and outside here.
  if (!isLinear) places = places.map(({ at, color }) => ({ at: 1 - at, color })).reverse();
  const list = places.map(({ at, color }) =>
    xml('a:gs', { pos: Math.round(at * 100_000) }, colorElement(color, opacity)),
  );
  const written = node.get('draw:angle') ?? '0';
  const angle = Number.parseFloat(written) / (/[a-z]/.test(written) ? 1 : 10) || 0;
  const x = Math.round((share(node.get('draw:cx')) ?? 0.5) * 100_000);
  const y = Math.round((share(node.get('draw:cy')) ?? 0.5) * 100_000);
  return xml(
    'a:gradFill',
    { rotWithShape: 1 },
    xml('a:gsLst', {}, list),
    isLinear
      ? xml('a:lin', { ang: Math.round(((((90 - angle) % 360) + 360) % 360) * 60_000), scaled: 0 })
      : xml(
          'a:path',
          { path: /rect|square/.test(style) ? 'rect' : 'circle' },
          xml('a:fillToRect', { l: x, t: y, r: 100_000 - x, b: 100_000 - y }),
        ),
  );
}

/** One colour that lets through more at one end than at the other. */
function fadeElement(node: OdfElement, color: string): XmlElement {
  const stop = (name: string, pos: number): XmlElement =>
    xml('a:gs', { pos }, colorElement(color, share(node.get(`draw:${name}`)) ?? 1));
  const isRound = !/^(linear|axial)$/.test(node.get('draw:style') ?? 'linear');
  const [first, last] = isRound ? ['end', 'start'] : ['start', 'end'];
  const written = node.get('draw:angle') ?? '0';
  const angle = Number.parseFloat(written) / (/[a-z]/.test(written) ? 1 : 10) || 0;
  return xml(
    'a:gradFill',
    { rotWithShape: 1 },
    xml('a:gsLst', {}, stop(first!, 0), stop(last!, 100_000)),
    isRound
      ? xml('a:path', { path: 'circle' }, xml('a:fillToRect', { l: 50_000, t: 50_000, r: 50_000, b: 50_000 }))
      : xml('a:lin', { ang: Math.round(((((90 - angle) % 360) + 360) % 360) * 60_000), scaled: 0 }),
  );
}

interface PictureBehind {
  readonly name: string;
  /** "repeat", "stretch", or "no-repeat" for a picture in its own size. */
  readonly repeat: string;
  /** Like "center" or "top left". */
  readonly position: string;
  readonly opacity: number;
}

/** The picture that a surface has in place of a colour. */
export function pictureBehind({ pack, styles }: DrawingPlace, properties: Properties): PictureBehind | undefined {
  const kind = properties.get('draw:fill');
  const isNamed = kind === 'bitmap';
  const image = isNamed
    ? styles.find('draw:fill-image', properties.get('draw:fill-image-name'))
    : kind === undefined
      ? properties.child('style:background-image')
      : undefined;
  // An element that names no picture says that there is none.
  if (!image?.get('xlink:href') && !image?.child('office:binary-data')) return undefined;
  const name = pack.picture(image);
  if (!name) return undefined;
  const get = (attribute: string): string | undefined =>
    isNamed ? properties.get(attribute) : (image.get(attribute) ?? undefined);
  return {
    name,
    repeat: get('style:repeat') ?? 'repeat',
    position: get(isNamed ? 'draw:fill-image-ref-point' : 'style:position') ?? 'center',
    opacity: share(get('draw:opacity')) ?? 1,
  };
}

/** The inside of a shape, a page or a cell; nothing where the styles say nothing. */
export function fillElement(place: DrawingPlace, properties: Properties): XmlElement | undefined {
  const { styles, links } = place;
  const kind = properties.get('draw:fill');
  const opacity = share(properties.get('draw:opacity')) ?? 1;
  const color = hexColor(properties.get('draw:fill-color'));
  const picture = pictureBehind(place, properties);
  if (picture) {
    const [attribute, id] = links.picture(picture.name);
    const through = Math.round(picture.opacity * 100_000);
    return xml(
      'a:blipFill',
      { rotWithShape: 1 },
      xml('a:blip', { [attribute]: id }, through < 100_000 ? xml('a:alphaModFix', { amt: through }) : undefined),
      picture.repeat === 'repeat'
        ? xml('a:tile', { tx: 0, ty: 0, sx: 100_000, sy: 100_000, flip: 'none', algn: 'tl' })
        : xml('a:stretch', {}, xml('a:fillRect')),
    );
  }
  if (kind === 'gradient') {
    const found = styles.find('draw:gradient', properties.get('draw:fill-gradient-name'));
    if (found) return gradient(found, opacity);
  } else if (kind === 'hatch') {
    const hatch = styles.find('draw:hatch', properties.get('draw:fill-hatch-name'));
    const front = colorElement(hexColor(hatch?.get('draw:color')) ?? '000000');
    const back = colorElement(properties.get('draw:fill-hatch-solid') === 'true' ? (color ?? 'FFFFFF') : 'FFFFFF');
    const turn = Number.parseFloat(hatch?.get('draw:rotation') ?? '0') || 0;
    const angle = /[a-z]/.test(hatch?.get('draw:rotation') ?? '') ? turn : turn / 10;
    const single = ['ltHorz', 'ltUpDiag', 'ltVert', 'ltDnDiag'][Math.round((((angle % 180) + 180) % 180) / 45) % 4]!;
    const prst =
      (hatch?.get('draw:style') ?? 'single') === 'single' ? single : angle % 90 === 0 ? 'smGrid' : 'diagCross';
    return xml('a:pattFill', { prst }, xml('a:fgClr', {}, front), xml('a:bgClr', {}, back));
  }
  const fade = styles.find('draw:opacity', properties.get('draw:opacity-name'));
  if (fade && color && kind === 'solid') return fadeElement(fade, color);
  if (kind === undefined) return undefined;
  return kind !== 'none' && color ? solidFill(color, opacity) : xml('a:noFill');
}

function markerElement(name: string, marker: string | undefined): XmlElement | undefined {
  if (!marker) return undefined;
  const type = /circle|dot|oval/i.test(marker)
    ? 'oval'
    : /diamond|square/i.test(marker)
      ? 'diamond'
      : /line|open/i.test(marker)
        ? 'arrow'
        : 'triangle';
  return xml(name, { type, w: 'med', len: 'med' });
}

const caps: Readonly<Record<string, string>> = named({ round: 'rnd', square: 'sq' });

/** The width of a line in points. Dashes are as long as it is thick: those of a hairline would run into one. */
const seenWidth = (width: number, isDashed: boolean): number => Math.max(width, isDashed ? 0.75 : 0.25);

/** The outline of a shape. */
export function lineElement(styles: StyleSheet, properties: Properties, isDrawnByDefault: boolean): XmlElement {
  const kind = properties.get('draw:stroke') ?? (isDrawnByDefault ? 'solid' : 'none');
  if (kind === 'none') return xml('a:ln', {}, xml('a:noFill'));
  const width = points(properties.get('svg:stroke-width')) ?? 0;
  const color = hexColor(properties.get('svg:stroke-color')) ?? '000000';
  const dash = kind === 'dash' ? styles.find('draw:stroke-dash', properties.get('draw:stroke-dash')) : undefined;
  const isLong =
    points(dash?.get('draw:dots1-length')) !== undefined || (share(dash?.get('draw:dots1-length')) ?? 0) > 1;
  const pattern = dash?.get('draw:dots2') ? 'dashDot' : isLong ? 'dash' : 'sysDot';
  const join = properties.get('draw:stroke-linejoin');
  return xml(
    'a:ln',
    {
      w: Math.min(inEmu(seenWidth(width, Boolean(dash))), 20_116_800),
      cap: caps[properties.get('svg:stroke-linecap') ?? ''],
    },
    solidFill(color, share(properties.get('svg:stroke-opacity'))),
    dash ? xml('a:prstDash', { val: pattern }) : undefined,
    join === 'miter' ? xml('a:miter', { lim: 800_000 }) : join === 'bevel' ? xml('a:bevel') : xml('a:round'),
    markerElement('a:headEnd', properties.get('draw:marker-start')),
    markerElement('a:tailEnd', properties.get('draw:marker-end')),
  );
}

const turnsPerDegree = 60_000;

/** A shadow that lies beside what throws it, by two lengths in points. */
export function shadowOf(x: number, y: number, color: string, opacity = 1, blur = 0): XmlElement {
  const angle = (((Math.atan2(y, x) * 180) / Math.PI + 360) % 360) * turnsPerDegree;
  const look = {
    blurRad: inEmu(blur),
    dist: inEmu(Math.hypot(x, y)),
    dir: Math.round(angle),
    algn: 'tl',
    rotWithShape: 0,
  };
  return xml('a:outerShdw', look, colorElement(color, opacity));
}

function shadow(properties: Properties): XmlElement | undefined {
  const written = properties.get('style:shadow') ?? 'none';
  const words = written.trim().split(/\s+/);
  const isShown = properties.get('draw:shadow') === 'visible' || (written !== 'none' && words.length > 1);
  if (!isShown) return undefined;
  const [first, second] = words.flatMap((word) => points(word) ?? []);
  const x = points(properties.get('draw:shadow-offset-x')) ?? first ?? 4;
  const y = points(properties.get('draw:shadow-offset-y')) ?? second ?? first ?? 4;
  const color = hexColor(properties.get('draw:shadow-color')) ?? words.flatMap((word) => hexColor(word) ?? [])[0];
  const opacity = share(properties.get('draw:shadow-opacity')) ?? 1;
  return shadowOf(x, y, color ?? '808080', opacity, points(properties.get('loext:shadow-blur')));
}

/** What shines around a shape, or around a frame of a text, its shadow, and its edges that fade. */
export function effectsElement(properties: Properties): XmlElement | undefined {
  const glow = emu(properties.get('loext:glow-radius'));
  const soft = emu(properties.get('loext:softedge-radius'));
  // What the style says of the light is how much of it is let through.
  const clear = share(properties.get('loext:glow-transparency')) ?? 0;
  const effects = [
    glow
      ? xml('a:glow', { rad: glow }, colorElement(hexColor(properties.get('loext:glow-color')) ?? 'FFFFFF', 1 - clear))
      : undefined,
    shadow(properties),
    soft ? xml('a:softEdge', { rad: soft }) : undefined,
  ].filter((effect) => effect !== undefined);
  return effects.length > 0 ? xml('a:effectLst', {}, effects) : undefined;
}

const borderDashes: Readonly<Record<string, string>> = named({
  dashed: 'dash',
  dotted: 'sysDot',
  'fine-dashed': 'sysDash',
  'dash-dot': 'dashDot',
  'dash-dot-dot': 'lgDashDotDot',
});

/** The border of a frame in a text document, as far as an outline can show it. */
export function frameLine(properties: Properties): XmlElement {
  const line = borderLine(properties.side('fo:border', 'top')) ?? borderLine(properties.side('fo:border', 'left'));
  if (!line || line.width === 0) return xml('a:ln', {}, xml('a:noFill'));
  const dash = borderDashes[line.style];
  return xml(
    'a:ln',
    { w: inEmu(seenWidth(line.width, Boolean(dash))), cmpd: line.style === 'double' ? 'dbl' : undefined },
    solidFill(line.color),
    dash ? xml('a:prstDash', { val: dash }) : undefined,
  );
}

/** The columns that the text of a shape has, as attributes; none for one. */
export function columnsOf(properties: Properties): { readonly numCol?: number; readonly spcCol?: number } {
  const columns = properties.child('style:columns');
  const numCol = columns?.count('fo:column-count', 1, 16) ?? 1;
  if (numCol < 2) return {};
  const [first, second] = columns!.all('style:column');
  // The room between two columns can be that of either of them.
  const room = (emu(first?.get('fo:end-indent')) ?? 0) + (emu(second?.get('fo:start-indent')) ?? 0);
  return { numCol, spcCol: emu(columns!.get('fo:column-gap')) ?? room };
}
