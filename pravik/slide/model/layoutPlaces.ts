import { phType_ctrTitle, phType_obj, phType_title } from '../../common/base/codes/placeholders.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { isSameFrame } from './fillPlace.ts';
import { isPlaceFor } from './placeholderButtons.ts';
import { isFilledByUser } from './placeholderPrompts.ts';
import { textPlaceholders } from './SlideBase.ts';
import type { SlideLayout } from './SlideLayout.ts';

// The numbers of placeholders say nothing across two layouts: 2 is the text on the right in one, and that on the left in
// another. So the places themselves are compared, and what stands in one goes along.

type Drawings = readonly CGraphicObjectBase[];
type Pairs = Map<CGraphicObjectBase, CGraphicObjectBase>;
type Suits = (place: CGraphicObjectBase, holder: CGraphicObjectBase) => boolean;

const kindOf = (one: CGraphicObjectBase): number => one.getPlaceholderType() ?? phType_obj;
const titles: readonly (number | null)[] = [phType_title, phType_ctrTitle];

const isSameKind: Suits = (place, holder) => kindOf(place) === kindOf(holder);
/** Whether a place of a layout is for the same as a placeholder, or for what that holds. */
const isAlike: Suits = (place, holder) =>
  isSameKind(place, holder) ||
  (holder instanceof CShape
    ? [titles, textPlaceholders].some((kinds) =>
        [place, holder].every((one) => kinds.includes(one.getPlaceholderType())),
      )
    : isPlaceFor(place, holder));

const placesOf = ({ cSld }: SlideLayout): Drawings => cSld.spTree.filter((drawing) => drawing.isPlaceholder());

/** Row by row, each from the left. */
function inOrder(drawings: Drawings): Drawings {
  const rows: { bottom: number; row: CGraphicObjectBase[] }[] = [];
  for (const drawing of drawings.toSorted((one, other) => one.getFrame().y - other.getFrame().y)) {
    const { y, extY } = drawing.getFrame();
    const last = rows.at(-1);
    if (last && y + extY / 2 < last.bottom) last.row.push(drawing);
    else rows.push({ bottom: y + extY, row: [drawing] });
  }
  return rows.flatMap(({ row }) => row.sort((one, other) => one.getFrame().x - other.getFrame().x));
}

/** Those that are not much smaller than others of their kind, as headings are. */
function largeOnes(places: Drawings): Drawings {
  const areaOf = (place: CGraphicObjectBase): number => place.getFrame().extX * place.getFrame().extY;
  return places.filter((place) =>
    places.every((other) => !isSameKind(other, place) || areaOf(place) * 2 > areaOf(other)),
  );
}

/** Which place of a layout stands for which of another: those of one kind in their order on the slide. */
function pairPlaces(from: SlideLayout | null, to: SlideLayout): Pairs {
  const [all, targets] = [from ? placesOf(from) : [], placesOf(to)].map(inOrder) as [Drawings, Drawings];
  if (from === to) return new Map(all.map((place) => [place, place]));
  const pairs: Pairs = new Map();
  const free = new Set(targets);
  for (const suits of [isSameKind, isAlike])
    for (const [some, others] of [
      [largeOnes(all), largeOnes(targets)],
      [all, targets],
    ] as const)
      for (const place of some) {
        const target = pairs.has(place) ? undefined : others.find((one) => free.has(one) && suits(one, place));
        if (!target) continue;
        pairs.set(place, target);
        free.delete(target);
      }
  return pairs;
}

/** The places that placeholders have in the layout of their slide. What came from another layout may have none. */
export function homesOf(
  holders: Drawings,
  layout: SlideLayout | null,
): ReadonlyMap<CGraphicObjectBase, CGraphicObjectBase> {
  const homes: Pairs = new Map();
  const free = new Set(layout ? placesOf(layout) : []);
  const isNumbered: Suits = (place, holder) =>
    (place.getPlaceholderIndex() ?? null) === (holder.getPlaceholderIndex() ?? null);
  const stands: Suits = (place, holder) =>
    place === holder.getHierarchy()[0] &&
    (!holder.spPr?.xfrm?.isNotNull() || isSameFrame(holder.getFrame(), place.getFrame()));
  for (const suits of [(place, holder) => isSameKind(place, holder) && isNumbered(place, holder), stands] as Suits[])
    for (const holder of holders) {
      const place = homes.has(holder) ? undefined : [...free].find((one) => suits(one, holder));
      if (!place) continue;
      homes.set(holder, place);
      free.delete(place);
    }
  return homes;
}

/** A placeholder that nobody has put anything into. */
export const isUnused = (holder: CGraphicObjectBase): boolean =>
  holder instanceof CShape && isFilledByUser(holder) && holder.getDocContent()?.IsEmpty() === true;

/** From where one begins to where the other does: a text as broad as two columns is as far from the middle of each. */
function distanceOf(one: CGraphicObjectBase, other: CGraphicObjectBase): number {
  const [a, b] = [one.getFrame(), other.getFrame()];
  return Math.hypot(a.x - b.x, a.y - b.y);
}

/**
 * Which placeholder of a slide takes which place of another layout: none is taken twice, and those with something in them
 * come first. What has lost its place takes the next one that is left.
 */
export function distribute(
  holders: Drawings,
  homes: ReadonlyMap<CGraphicObjectBase, CGraphicObjectBase>,
  from: SlideLayout | null,
  to: SlideLayout,
  reserved: ReadonlySet<CGraphicObjectBase>,
): ReadonlyMap<CGraphicObjectBase, CGraphicObjectBase> {
  const taken: Pairs = new Map();
  const free = new Set(placesOf(to).filter((place) => !reserved.has(place)));
  const pairs = pairPlaces(from, to);
  const take = (holder: CGraphicObjectBase, place: CGraphicObjectBase): void => {
    if (taken.has(holder) || !free.delete(place)) return;
    taken.set(holder, place);
  };
  const distributeTo = (some: Drawings): void => {
    for (const holder of some) {
      const place = pairs.get(homes.get(holder)!);
      if (place && isAlike(place, holder)) take(holder, place);
    }
    for (const suits of [isSameKind, isAlike]) {
      const left = some.filter((holder) => !taken.has(holder));
      const ways = left.flatMap((holder) =>
        [...free].flatMap((place) =>
          suits(place, holder) ? { holder, place, distance: distanceOf(holder, place) } : [],
        ),
      );
      for (const { holder, place } of ways.sort((one, other) => one.distance - other.distance)) take(holder, place);
    }
  };
  distributeTo(holders.filter((holder) => !isUnused(holder)));
  // A text may have taken the only place for a picture, and could have another one.
  for (const holder of holders) {
    if (taken.has(holder) || holder instanceof CShape) continue;
    for (const [text, place] of taken) {
      const other = text instanceof CShape && isAlike(place, holder) && [...free].find((one) => isAlike(one, text));
      if (!other) continue;
      taken.set(text, other).set(holder, place);
      free.delete(other);
      break;
    }
  }
  distributeTo(holders.filter(isUnused));
  return taken;
}
