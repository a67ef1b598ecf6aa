import { IsHiddenObj } from '../../common/format/shape/nonVisual.ts';
import { type CMatrix, global_MatrixTransformer } from '../../common/graphics/CMatrix.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';
import { toFrame } from '../../common/shapes/objects/objectBounds.ts';
import type { CPresentation } from '../model/CPresentation.ts';
import type { Slide } from '../model/Slide.ts';

// Links lead to an address, or to another slide: these name an action, and what it takes.

export const jumpAction = 'ppaction://hlinkshowjump?jump=';
/** Where buttons lead by their signs. */
export const buttonJumps: Readonly<Record<string, string | undefined>> = {
  actionButtonBackPrevious: 'previousslide',
  actionButtonForwardNext: 'nextslide',
  actionButtonBeginning: 'firstslide',
  actionButtonHome: 'firstslide',
  actionButtonEnd: 'lastslide',
};
export const slideAction = 'ppaction://hlinksldjumpslide';
const anyAction = /^ppaction:/i;

/** Where a link leads within the presentation: a jump by its name, or the place that a slide had in the file. */
export type Destination = { readonly jump: string } | { readonly linkPlace: number } | { readonly address: string };

export function destinationOf(target: string): Destination | null {
  if (target.startsWith(jumpAction)) return { jump: target.slice(jumpAction.length) };
  const linkPlace = Number.parseInt(target.slice(slideAction.length), 10);
  if (target.startsWith(slideAction) && !Number.isNaN(linkPlace)) return { linkPlace };
  return target && !anyAction.test(target) ? { address: target } : null;
}

/** The slide that a link leads to from a given one; null for none. */
export function slideOfLink({ Slides }: CPresentation, destination: Destination, from: number): number | null {
  if ('linkPlace' in destination) {
    const place = Slides.findIndex(({ linkPlace }) => linkPlace === destination.linkPlace);
    return place < 0 ? null : place;
  }
  if (!('jump' in destination)) return null;
  const last = Slides.length - 1;
  const jumps: Readonly<Record<string, number | undefined>> = {
    firstslide: 0,
    lastslide: last,
    nextslide: Math.min(from + 1, last),
    previousslide: Math.max(from - 1, 0),
  };
  return jumps[destination.jump] ?? null;
}

/** What the text of a drawing links to at a point of the slide. */
function textTargetAt(drawing: CGraphicObjectBase, x: number, y: number): string | null {
  const text = drawing.getDocContent();
  const matrix = text?.GetParent()?.Get_ParentTextTransform?.();
  const inverse = matrix && global_MatrixTransformer.Invert(matrix);
  if (!text || !inverse) return null;
  const point = toFrame(inverse, x, y);
  const { index, page } = text.findElementAt(...point, 0);
  return text.Content[index]?.findHyperlinkAt?.(...point, page)?.Value || null;
}

export function isInFrame({ invertTransform, extX, extY }: CGraphicObjectBase, x: number, y: number): boolean {
  if (!invertTransform) return false;
  const [left, top] = toFrame(invertTransform, x, y);
  return left >= 0 && left <= extX && top >= 0 && top <= extY;
}

/** The drawings that are not where they were made, and what has brought them where they are. */
export type MovedDrawings = ReadonlyMap<object, CMatrix>;

/** A point of the slide as it lay to a drawing before that moved. */
export function pointBefore(
  moved: MovedDrawings | null,
  drawing: CGraphicObjectBase,
  x: number,
  y: number,
): [x: number, y: number] {
  const way = moved?.get(drawing);
  const back = way && global_MatrixTransformer.Invert(way);
  return back ? toFrame(back, x, y) : [x, y];
}

/** A drawing is linked in all of its frame: many links are shapes that nobody sees. */
function targetAmong(
  drawings: readonly CGraphicObjectBase[],
  pointX: number,
  pointY: number,
  moved: MovedDrawings | null = null,
): string | null {
  for (const drawing of drawings.toReversed()) {
    const [x, y] = pointBefore(moved, drawing, pointX, pointY);
    if (IsHiddenObj(drawing) || !isInFrame(drawing, x, y)) continue;
    const inner = drawing instanceof CGroupShape ? targetAmong(drawing.spTree, x, y) : textTargetAt(drawing, x, y);
    const { id, action } = drawing.getCNvProps()?.hlinkClick ?? {};
    const target = inner ?? (id || action);
    if (target) return target;
  }
  return null;
}

/** What a point of a slide links to. The drawings of its layout and its master can be linked, too. */
export function targetAt(
  { cSld, Layout, showMasterSp }: Slide,
  x: number,
  y: number,
  hidden: ReadonlySet<object> | null = null,
  moved: MovedDrawings | null = null,
): string | null {
  const own = targetAmong(
    cSld.spTree.filter((drawing) => !hidden?.has(drawing)),
    x,
    y,
    moved,
  );
  if (own || showMasterSp === false || !Layout) return own;
  const master = Layout.showMasterSp === false ? null : Layout.Master;
  const below = [...(master?.cSld.spTree ?? []), ...Layout.cSld.spTree];
  return targetAmong(
    below.filter((drawing) => !drawing.isPlaceholder()),
    x,
    y,
  );
}
