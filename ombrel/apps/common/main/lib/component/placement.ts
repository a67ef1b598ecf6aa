// Where a list stands beside its owner. An alignment code names a corner of the list, a hyphen and a corner of the owner:
// "tl-bl" drops a list down below its owner, "tl-tr" opens it to the right.

export type Corner = 'tl' | 'tr' | 'bl' | 'br';
export type MenuAlign = `${Corner}-${Corner}`;

export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

const mirrored: Partial<Record<MenuAlign, MenuAlign>> = {
  'tl-tr': 'tr-tl',
  'tl-bl': 'tr-br',
  'tr-br': 'tl-bl',
  'bl-tl': 'br-tr',
};

/** The code for an interface that runs from right to left. */
export const mirrorAlign = (align: MenuAlign): MenuAlign => mirrored[align] ?? align;

const isRight = (corner: string): boolean => corner[1] === 'r';
const isBottom = (corner: string): boolean => corner[0] === 'b';

/** The position along one axis; on the other side of the owner when only that one has room, and always inside the area. */
function along(
  size: number,
  [from, to]: readonly [number, number],
  isFarEdge: boolean,
  isFarAnchor: boolean,
  shift: number,
  [least, most]: readonly [number, number],
): number {
  const wanted = (isFarAnchor ? to : from) - (isFarEdge ? size : 0) + shift;
  const isBeside = isFarEdge !== isFarAnchor;
  const other = (isFarAnchor ? from : to) - (isFarEdge ? 0 : size) - shift;
  const fits = (start: number): boolean => start >= least && start + size <= most;
  const start = isBeside && !fits(wanted) && fits(other) ? other : wanted;
  return Math.max(least, Math.min(start, most - size));
}

/**
 * Places a list of the given full size. A list that fits neither below nor above its owner takes the side with more room
 * and scrolls: `maxHeight` is the room there.
 */
export function placeList(
  size: Pick<Box, 'width' | 'height'>,
  owner: Box,
  align: MenuAlign,
  offset: readonly [number, number],
  area: Box,
): { left: number; top: number; maxHeight: number } {
  const [own, anchor] = align.split('-') as [Corner, Corner];
  const left = along(size.width, [owner.left, owner.left + owner.width], isRight(own), isRight(anchor), offset[0], [
    area.left,
    area.left + area.width,
  ]);
  const isBeside = isBottom(own) !== isBottom(anchor);
  const above = owner.top - area.top - Math.abs(offset[1]);
  const below = area.top + area.height - owner.top - owner.height - Math.abs(offset[1]);
  const wanted = isBottom(own) ? above : below;
  const room = size.height <= wanted ? wanted : Math.max(above, below);
  const maxHeight = isBeside ? room : area.height;
  const height = Math.min(size.height, maxHeight);
  const top = along(height, [owner.top, owner.top + owner.height], isBottom(own), isBottom(anchor), offset[1], [
    area.top,
    area.top + area.height,
  ]);
  return { left, top, maxHeight };
}

/** Where a window of some height shows all of a text: below it, or else above. Long texts leave room for neither. */
export function topClearOf(
  [from, to]: readonly [number, number],
  height: number,
  gap: number,
  [least, most]: readonly [number, number],
): number | undefined {
  if (to + gap + height <= most) return to + gap;
  const above = from - gap - height;
  return above >= least ? above : undefined;
}
