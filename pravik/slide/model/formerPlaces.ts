import type { CSrcRect } from '../../common/format/fills/CSrcRect.ts';
import type { CXfrm } from '../../common/format/shape/CXfrm.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import { SmartArt } from '../../common/smartart/SmartArt.ts';
import { scaleTable } from '../transfer/fitToSize.ts';
import type { Slide } from './Slide.ts';
import type { SlideLayout } from './SlideLayout.ts';

/** How a placeholder stood on its slide while that had another layout. */
interface FormerPlace {
  readonly type: number | null;
  readonly idx: string | null;
  /** Null where the layout said it. */
  readonly frame: CXfrm | null;
  /** Its own record of that, which may say something else since. */
  readonly own: CXfrm | null;
  readonly width: number;
  readonly part: CSrcRect | null;
  /** The place of the layout that it stood in. */
  readonly home: CGraphicObjectBase | null;
}
type Places = ReadonlyMap<CGraphicObjectBase, FormerPlace>;

/** Who tries layouts and comes back to the first one finds all where he had put it. Files don't tell of that. */
export type FormerPlaces = WeakMap<SlideLayout, Places>;

function placeNow(holder: CGraphicObjectBase, home: CGraphicObjectBase | null): FormerPlace {
  const xfrm = holder.spPr?.xfrm;
  return {
    type: holder.getPlaceholderType(),
    idx: holder.getPlaceholderIndex(),
    frame: xfrm?.isNotNull() ? xfrm.createDuplicate() : null,
    own: xfrm ?? null,
    width: holder.getFrame().extX,
    part: holder.getBlipFill()?.srcRect?.createDuplicate() ?? null,
    home,
  };
}

/** What a slide finds again that comes back to a layout. */
interface Return {
  readonly back: Places;
  /** Places in which nothing stood: somebody had removed their placeholders. */
  readonly vacant: ReadonlySet<CGraphicObjectBase>;
  /** How those stood that went because nothing was in them, by the places where new ones stand in for them. */
  readonly gone: Places;
}
export const noReturn: Return = { back: new Map(), vacant: new Set(), gone: new Map() };

/** Takes note of how placeholders stand, and tells how they stood when the slide had its next layout before. */
export function changePlaces(
  slide: Slide,
  layout: SlideLayout,
  homes: ReadonlyMap<CGraphicObjectBase, CGraphicObjectBase>,
): Return {
  const { Layout, cSld, formerPlaces } = slide;
  const holders = cSld.spTree.filter((drawing) => drawing.isPlaceholder());
  const now = (): Places =>
    new Map(holders.map((holder) => [holder, placeNow(holder, homes.get(holder) ?? null)] as const));
  if (Layout) formerPlaces.set(Layout, ExecuteNoHistory(now, null, []));
  const known = formerPlaces.get(layout);
  if (!known) return noReturn;
  const { spTree } = layout.cSld;
  const occupied = new Set(Array.from(known.values(), ({ home }) => home));
  return {
    back: new Map(
      [...known].filter(([holder, { home }]) => holders.includes(holder) && (!home || spTree.includes(home))),
    ),
    vacant: new Set(spTree.filter((place) => !occupied.has(place))),
    gone: new Map(
      [...known].flatMap(([holder, former]) =>
        former.home && !holders.includes(holder) ? [[former.home, former] as const] : [],
      ),
    ),
  };
}

/** Puts a placeholder back to where it stood. */
export function putBack(holder: CGraphicObjectBase, { type, idx, frame, own, width, part }: FormerPlace): void {
  const { ph } = holder.getUniNvProps()!.nvPr!;
  if (ph!.type !== type) ph!.setType(type);
  if (ph!.idx !== idx) ph!.setIdx(idx);
  if (holder instanceof CGraphicFrame) scaleTable(holder, width / holder.getFrame().extX, 1);
  if (holder instanceof CImageShape && part) holder.setSrcRect(part.createDuplicate());
  const { spPr } = holder;
  // Others may be moving it at this moment: that is seen where its frame is the same one.
  const isOwn = frame && own?.parent === spPr && own.isLike(frame);
  const former = isOwn ? own : (frame?.createDuplicate() ?? null);
  if (spPr && spPr.xfrm !== former) spPr.setXfrm(former);
  if (holder instanceof SmartArt) holder.layOutLater();
}
