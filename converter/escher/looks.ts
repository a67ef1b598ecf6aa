import { lightOf } from '../drawingml/light.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { Option } from './codes.ts';
import { colorOf, type DrawingHost } from './colors.ts';
import type { DrawnShape } from './DrawnShape.ts';
import { fillOf } from './fills.ts';
import { geometryOf } from './geometry.ts';
import { lineOf, shadowOf } from './lines.ts';
import type { ShapeOptions } from './ShapeOptions.ts';
import { artFormOf, ShapeType } from './shapeTypes.ts';

/** A place in the units of the open standard. */
export interface Frame {
  x: number;
  y: number;
  cx: number;
  cy: number;
}

/** The old trapezoid stands on its short side. */
const flipsV = (shape: DrawnShape): boolean => shape.flipV !== (shape.type === ShapeType.trapezoid);

/** The place that the shape takes before it is turned. */
export function uprightFrame(shape: DrawnShape, frame: Frame): Frame {
  if (!shape.isPlacedAcross) return frame;
  const { x, y, cx, cy } = frame;
  return { x: Math.round(x + (cx - cy) / 2), y: Math.round(y + (cy - cx) / 2), cx: cy, cy: cx };
}

/** Place, turn and flips of a shape; for a group with the space of its shapes. */
export function transformOf(shape: DrawnShape, frame: Frame, inner?: Frame, name = 'a:xfrm'): XmlElement {
  const { x, y, cx, cy } = uprightFrame(shape, frame);
  // These files flip what they have turned, newer ones turn what they have flipped: that goes the other way round.
  const turn = shape.flipH === shape.flipV ? shape.rotation : -shape.rotation;
  return xml(
    name,
    {
      rot: turn ? Math.round((((turn % 360) + 360) % 360) * 60_000) : undefined,
      flipH: shape.flipH ? 1 : undefined,
      flipV: flipsV(shape) ? 1 : undefined,
    },
    xml('a:off', { x, y }),
    xml('a:ext', { cx, cy }),
    inner && xml('a:chOff', { x: inner.x, y: inner.y }),
    inner && xml('a:chExt', { cx: inner.cx, cy: inner.cy }),
  );
}

/** The letters of a shape that is nothing but letters. */
export const isArt = (shape: DrawnShape): boolean =>
  shape.type >= ShapeType.firstArt && shape.type <= ShapeType.lastArt && !!shape.options.own.text(Option.artText);

/** The content of a shape's properties: place, form, fill, line, shadow. */
export function shapeProperties(shape: DrawnShape, frame: Frame, host: DrawingHost): XmlElement[] {
  const { cx, cy } = uprightFrame(shape, frame);
  const transform = transformOf(shape, frame);
  if (isArt(shape)) return [transform, xml('a:prstGeom', { prst: 'rect' }, xml('a:avLst')), xml('a:noFill')];
  const { options } = shape;
  const isLine =
    shape.type === ShapeType.line ||
    (shape.type >= ShapeType.straightConnector && shape.type <= ShapeType.lastConnector);
  const isPicture = options.number(Option.picture) !== undefined;
  const parts = [
    transform,
    geometryOf(shape, cx, cy),
    isLine ? undefined : fillOf(options, host, !isPicture),
    lineOf(options, host, 'a:ln', !isPicture),
    shadowOf(options, host),
  ];
  return parts.filter((part) => part !== undefined);
}

const anchors: readonly (readonly [side: string, isCentered: boolean])[] = [
  ['t', false],
  ['ctr', false],
  ['b', false],
  ['t', true],
  ['ctr', true],
  ['b', true],
  ['t', false],
  ['b', false],
  ['t', true],
  ['b', true],
];
const flows = [undefined, 'eaVert', 'vert270', 'vert', undefined, 'wordArtVert'];

/** How a shape holds its text. Options that say nothing leave it to what the shape inherits. */
export function bodyProperties(shape: DrawnShape, options: ShapeOptions, name = 'a:bodyPr'): XmlElement {
  const anchor = anchors[options.number(Option.anchorText) ?? -1];
  const wrap = options.number(Option.wrapText);
  const turn = options.number(Option.textRotation) ?? 0;
  // Letters of a flipped shape stand on their heads, in both worlds: only what this one flips further counts.
  const isTurned = (turn === 2) !== (shape.type === ShapeType.trapezoid);
  const art = isArt(shape) ? artFormOf(shape.type) : undefined;
  return xml(
    name,
    {
      rot: isTurned && !art ? 10_800_000 : undefined,
      vert: turn === 1 ? 'vert' : turn === 3 ? 'vert270' : flows[options.number(Option.textFlow) ?? 0],
      wrap: art || wrap === 2 ? 'none' : wrap === undefined ? undefined : 'square',
      lIns: options.signed(Option.textLeft),
      tIns: options.signed(Option.textTop),
      rIns: options.signed(Option.textRight),
      bIns: options.signed(Option.textBottom),
      anchor: anchor?.[0],
      anchorCtr: anchor ? Number(anchor[1]) : undefined,
    },
    art ? xml('a:prstTxWarp', { prst: art }, xml('a:avLst')) : undefined,
    options.flag(Option.fitShapeToText) && !art ? xml('a:spAutoFit') : undefined,
  );
}

const artAligns = ['just', 'ctr', 'l', 'r', 'just', 'just'];

/** The paragraphs of letters that are a shape of their own, with the look of the shape. */
export function artParagraphs(shape: DrawnShape, host: DrawingHost): XmlElement[] {
  const { options } = shape;
  const font = options.text(Option.artFont);
  // Few programs paint letters with pictures: they get the colour that lies under the picture.
  const plainFill = (): XmlElement | undefined => {
    const fill = fillOf(options, host);
    if (fill?.name !== 'a:blipFill') return fill;
    return xml('a:solidFill', {}, colorOf(options.number(Option.fillColor) ?? 0, options, host));
  };
  const properties = (): XmlElement =>
    xml(
      'a:rPr',
      {
        sz: Math.round(Math.min(Math.max(options.fixed(Option.artSize) ?? 36, 1), 4000) * 100),
        b: options.flag(Option.artBold) ? 1 : undefined,
        i: options.flag(Option.artItalic) ? 1 : undefined,
      },
      lineOf(options, host),
      plainFill(),
      shadowOf(options, host),
      font ? ['a:latin', 'a:ea', 'a:cs'].map((kind) => xml(kind, { typeface: font })) : [],
    );
  const algn = artAligns[options.number(Option.artAlign) ?? 1] ?? 'ctr';
  const lines = (options.own.text(Option.artText) ?? '').split(/\r\n?|\n/);
  return lines.map((line) =>
    xml('a:p', {}, xml('a:pPr', { algn }), xml('a:r', {}, properties(), xml('a:t', {}, line))),
  );
}

/** The filling of a picture frame; nothing when the file lacks the picture. */
export function pictureFill(shape: DrawnShape, host: DrawingHost, name: string): XmlElement | undefined {
  const { options } = shape;
  const bytes = host.pictures.get(options.number(Option.picture) ?? 0);
  const picture = bytes && host.addPicture(bytes);
  if (!picture) return undefined;
  const crop = (id: number): number | undefined => Math.round((options.fixed(id) ?? 0) * 100_000) || undefined;
  const clear = options.number(Option.transparentColor);
  return xml(
    name,
    {},
    xml(
      'a:blip',
      { [picture[0]]: picture[1] },
      options.flag(Option.isBlackWhite) ? xml('a:biLevel', { thresh: 50_000 }) : undefined,
      clear === undefined
        ? undefined
        : xml(
            'a:clrChange',
            {},
            xml('a:clrFrom', {}, colorOf(clear, options, host)),
            xml('a:clrTo', {}, colorOf(clear, options, host, 0)),
          ),
      options.flag(Option.isGray) ? xml('a:grayscl') : undefined,
      lightOf(options.fixed(Option.contrast) ?? 1, (options.signed(Option.brightness) ?? 0) / 32_768),
    ),
    xml('a:srcRect', {
      l: crop(Option.cropLeft),
      t: crop(Option.cropTop),
      r: crop(Option.cropRight),
      b: crop(Option.cropBottom),
    }),
    xml('a:stretch', {}, xml('a:fillRect')),
  );
}
