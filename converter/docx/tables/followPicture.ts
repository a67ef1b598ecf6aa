import { XmlElement, xml } from '../../xml/XmlElement.ts';
import { vmlToDrawings } from '../vml.ts';

// Texts have ink and 3-D models beside a picture for programs that know neither. People move and resize that picture; what
// it stands for goes with it.

const sides = [
  ['cx', 'wp:positionH'],
  ['cy', 'wp:positionV'],
] as const;
type Side = (typeof sides)[number][0];

/** What such a drawing says for itself, whatever becomes of its picture. */
const own = new Set(['wp:effectExtent', 'wp:cNvGraphicFramePr', 'a:graphic']);
const turns = ['rot', 'flipH', 'flipV'] as const;

const lengthOf = (size: XmlElement | undefined, side: Side): number => Number(size?.get(side) ?? 0);

/** The place of the picture as the file had it, maybe in the language of older programs. */
function placeBefore(alternatives: XmlElement): XmlElement | undefined {
  const shown = alternatives.peek('mc:Fallback')?.children[0];
  return shown?.name === 'w:pict' ? vmlToDrawings(shown)[0] : shown?.children[0];
}

/** The frame within the drawing: its corner counts from that of the place. */
function follow(frame: XmlElement, scale: Readonly<Record<Side, number>>, now: XmlElement | undefined): void {
  frame.remove(...turns);
  for (const turn of turns) {
    const value = now?.get(turn);
    if (value !== undefined) frame.set(turn, value);
  }
  const size = frame.peek('a:ext');
  for (const [side] of sides) size?.set(side, Math.round(lengthOf(size, side) * scale[side]));
}

/**
 * Gives alternate contents the place that their picture has now, and the picture as it is. Nothing where they hold more than
 * one drawing, or have come from another document and left there what they show.
 */
export function followPicture(alternatives: XmlElement, now: XmlElement, picture: XmlElement): XmlElement | undefined {
  const choice = alternatives.peek('mc:Choice');
  const before = choice?.children.length === 1 ? choice.peek('w:drawing')?.children[0] : undefined;
  const drawn = before?.peek('a:graphic', 'a:graphicData')?.children[0];
  if (!choice || !before || !(drawn?.get('r:id') ?? drawn?.get('r:embed'))) return undefined;
  const [size, was] = [now.peek('wp:extent'), placeBefore(alternatives)?.peek('wp:extent')];
  const scaleOf = (side: Side): number => (lengthOf(was, side) ? lengthOf(size, side) / lengthOf(was, side) : 1);
  const scale = { cx: scaleOf('cx'), cy: scaleOf('cy') };
  const isModel = drawn.name === 'am3d:model3d';
  // Nobody can stretch a model.
  if (isModel) scale.cx = scale.cy = Math.min(scale.cx, scale.cy);
  const frame = (isModel ? drawn.peek('am3d:spPr') : drawn)?.children.find(({ name }) => name.endsWith(':xfrm'));
  if (frame) follow(frame, scale, now.peek('a:graphic', 'a:graphicData', 'pic:pic', 'pic:spPr', 'a:xfrm'));
  const view = isModel ? drawn.peek('am3d:objViewport') : undefined;
  const seen = Number(view?.get('viewportSz') ?? 0);
  if (seen) view!.set('viewportSz', Math.round(seen * scale.cx));

  const place = new XmlElement(now.name);
  place.attributes.push(...now.attributes);
  const extent = new XmlElement('wp:extent');
  for (const [side] of sides) extent.set(side, Math.round(lengthOf(before.peek('wp:extent'), side) * scale[side]));
  place.children = now.children.map((child) => {
    if (child.name === extent.name) return extent;
    if (own.has(child.name)) return before.peek(child.name) ?? child;
    const side = sides.find(([, name]) => name === child.name)?.[0];
    const offset = side && child.peek('wp:posOffset');
    if (!offset) return child;
    // The picture has room for the width of the pen on all sides.
    const room = Math.round((lengthOf(size, side) - lengthOf(extent, side)) / 2);
    const moved = xml(offset.name, {}, String(Number(offset.text) + room));
    return xml(child.name, { relativeFrom: child.get('relativeFrom') }, moved);
  });
  choice.children = [xml('w:drawing', {}, place)];
  alternatives.children = [choice, xml('mc:Fallback', {}, picture)];
  return alternatives;
}
