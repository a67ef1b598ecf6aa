/*
 * Turns shapes that were already read into drawing elements. drawShape chooses the way: a group
 * goes to drawGroup, which calls drawShape again for its children, a picture goes to drawPicture,
 * and the rest become a shape with its own letters or the text that the document gives. One
 * ShapeWorld is handed down through the whole tree, so all shapes draw their numbers from the same
 * source. Undefined as a result means that there is nothing to draw.
 */
import { Option } from '../escher/codes.ts';
import type { DrawingHost } from '../escher/colors.ts';
import type { DrawnShape } from '../escher/DrawnShape.ts';
import { lineOf } from '../escher/lines.ts';
import { bodyProperties, type Frame, isArt, pictureFill, shapeProperties, transformOf } from '../escher/looks.ts';
import { ShapeType } from '../escher/shapeTypes.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** What shapes ask of the document around them. */
export interface ShapeWorld {
  readonly host: DrawingHost;
  /**
   * drawPicture takes this function out of its object before calling it, so it must work without
   * `this`.
   */
  nextId(): number;
  /** What a shape says of its text; nothing for one without a text. */
  textOf(shape: DrawnShape): XmlElement | undefined;
}

const emuPerHalfPoint = 6350;
/** The width of a usual letter as a share of its height. */
const letterWidth = 0.6;

/** Letters that are a shape of their own, such as those that stand behind a page. */
function artText({ options }: DrawnShape, { cx, cy }: Frame): XmlElement {
  const text = options.own.text(Option.artText) ?? '';
  const font = options.text(Option.artFont);
  const color = options.number(Option.fillColor) ?? 0;
  // The height allows one size and the width another, and the smaller wins. Five letters count as
  // 3 heights, so a width of 3810000 allows 1270000; with a height of 1905000, of which 0.8 is
  // 1524000, the width decides, and 1270000 / 6350 gives 200 half points.
  const byWidth = cx / Math.max(text.length * letterWidth, 1);
  const size = Math.max(Math.round(Math.min(cy * 0.8, byWidth) / emuPerHalfPoint), 2);
  // What shines through is paper.
  const opacity = Math.min(Math.max(options.fixed(Option.fillOpacity) ?? 1, 0), 1);
  // The lowest byte of the color is red. Each part is mixed with white by the opacity, as the run
  // gets a plain color: black at one half gives 255 - 255 * 0.5, rounded to 128, thus 808080.
  const hex = [color & 255, (color >> 8) & 255, (color >> 16) & 255].map((part) =>
    Math.round(255 - (255 - part) * opacity)
      .toString(16)
      .padStart(2, '0'),
  );
  const properties = xml(
    'w:rPr',
    {},
    font ? xml('w:rFonts', { 'w:ascii': font, 'w:hAnsi': font, 'w:cs': font }) : undefined,
    options.flag(Option.artBold) ? xml('w:b') : undefined,
    xml('w:color', { 'w:val': hex.join('').toUpperCase() }),
    xml('w:sz', { 'w:val': size }),
  );
  const run = xml('w:r', {}, properties, xml('w:t', { 'xml:space': 'preserve' }, text));
  const paragraph = xml('w:p', {}, xml('w:pPr', {}, xml('w:jc', { 'w:val': 'center' })), run);
  return xml('wps:txbx', {}, xml('w:txbxContent', {}, paragraph));
}

function drawPicture(shape: DrawnShape, frame: Frame, { host, nextId }: ShapeWorld): XmlElement | undefined {
  // This comes before the number is taken, so a picture without a fill uses none up.
  const fill = pictureFill(shape, host, 'pic:blipFill');
  if (!fill) return undefined;
  const id = nextId();
  return xml(
    'pic:pic',
    {},
    xml('pic:nvPicPr', {}, xml('pic:cNvPr', { id, name: `Picture ${id}` }), xml('pic:cNvPicPr')),
    fill,
    xml(
      'pic:spPr',
      {},
      transformOf(shape, frame),
      xml('a:prstGeom', { prst: 'rect' }, xml('a:avLst')),
      shape.options.flag(Option.hasLine) ? lineOf(shape.options, host) : undefined,
    ),
  );
}

function drawGroup(shape: DrawnShape, frame: Frame, world: ShapeWorld, isInner: boolean): XmlElement | undefined {
  const children = shape.children.flatMap((child) => {
    const { place } = child;
    // A child without a place has no frame to be drawn in and is left out.
    if (!place) return [];
    const { left, top, right, bottom } = place;
    return drawShape(child, { x: left, y: top, cx: right - left, cy: bottom - top }, world, true) ?? [];
  });
  if (children.length === 0) return undefined;
  const { space } = shape;
  // Children are placed in the group's own space, which transformOf maps to the frame. Without
  // such a space the frame stands for both, and nothing is scaled.
  const inner = space && { x: space.left, y: space.top, cx: space.right - space.left, cy: space.bottom - space.top };
  const id = world.nextId();
  return xml(
    isInner ? 'wpg:grpSp' : 'wpg:wgp',
    {},
    isInner ? xml('wpg:cNvPr', { id, name: `Group ${id}` }) : undefined,
    xml('wpg:cNvGrpSpPr'),
    xml('wpg:grpSpPr', {}, transformOf(shape, frame, inner ?? frame)),
    children,
  );
}

/** A shape of the document as a drawing of the open standard. */
export function drawShape(shape: DrawnShape, frame: Frame, world: ShapeWorld, isInner = false): XmlElement | undefined {
  if (shape.isGroup) return drawGroup(shape, frame, world, isInner);
  const { options, type } = shape;
  if (type === ShapeType.picture || options.number(Option.picture)) return drawPicture(shape, frame, world);
  const id = world.nextId();
  return xml(
    'wps:wsp',
    {},
    isInner ? xml('wps:cNvPr', { id, name: `Shape ${id}` }) : undefined,
    xml('wps:cNvSpPr', { txBox: type === ShapeType.textBox ? 1 : undefined }),
    xml('wps:spPr', {}, shapeProperties(shape, frame, world.host)),
    isArt(shape) ? artText(shape, frame) : world.textOf(shape),
    bodyProperties(shape, options, 'wps:bodyPr'),
  );
}
