import { CSrcRect } from '../../common/format/fills/CSrcRect.ts';
import { isPicturePlace } from '../../common/interaction/commands/applySettings.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CImageShape } from '../../common/shapes/objects/CImageShape.ts';
import type { DrawingFrame } from '../../common/shapes/objects/objectFrame.ts';
import { SmartArt } from '../../common/smartart/SmartArt.ts';
import { cropBy, scaleTable } from '../transfer/fitToSize.ts';

/**
 * Puts a drawing where a placeholder is. Pictures keep their shape, and cover all of a place that is meant for them alone;
 * tables are as high as their rows. With `mayGrow` off, what is smaller than the place stays so.
 */
export function fillPlace(drawing: CGraphicObjectBase, place: CGraphicObjectBase, mayGrow = true): void {
  const { x, y, extX, extY } = place.getFrame();
  const xfrm = drawing.spPr?.xfrm;
  if (!xfrm?.isNotNull()) return;
  const isTable = drawing instanceof CGraphicFrame;
  const [across, down] = [extX / xfrm.extX!, extY / xfrm.extY!];
  const isPicture = drawing instanceof CImageShape;
  let [width, height] = [extX, isTable ? xfrm.extY! : extY];
  if (isPicture && isPicturePlace(place)) cropBy(drawing, across / down);
  else if (isPicture) {
    const scale = Math.min(across, down, mayGrow ? Number.POSITIVE_INFINITY : 1);
    [width, height] = [xfrm.extX! * scale, xfrm.extY! * scale];
  } else if (isTable && !mayGrow) width = Math.min(width, xfrm.extX!);
  xfrm.setOffX(x + (extX - width) / 2);
  xfrm.setOffY(isTable ? y : y + (extY - height) / 2);
  xfrm.setExtX(width);
  xfrm.setExtY(height);
  // A diagram is laid out for the room that it gets.
  if (drawing instanceof SmartArt) drawing.layOutLater();
}

/** In millimetres, and in percent of a picture: what differs by less is the same. */
const near = 0.5;
const isNear = (one: number, other: number): boolean => Math.abs(one - other) < near;

/** Whether a drawing stands in a place as things do that were put there: as broad as that, or as high. */
export const standsIn = (own: DrawingFrame, place: DrawingFrame): boolean =>
  (isNear(own.x, place.x) && isNear(own.extX, place.extX)) || (isNear(own.y, place.y) && isNear(own.extY, place.extY));

export const isSameFrame = (one: DrawingFrame, other: DrawingFrame): boolean =>
  (['x', 'y', 'extX', 'extY'] as const).every((side) => isNear(one[side], other[side]));

/** What a place for pictures has cut off is seen again. What somebody has cut off himself stays away. */
function uncover(picture: CImageShape): void {
  const { extX, extY } = picture.getFrame();
  const covering = picture.fittedPart(extX, extY, true);
  const own = picture.getBlipFill()?.srcRect;
  if (!covering || !own) return;
  const { l = 0, t = 0, r = 100, b = 100 } = covering;
  const sides = [own.l ?? 0, own.t ?? 0, own.r ?? 100, own.b ?? 100];
  if (![l, t, r, b].every((side, index) => isNear(side, sides[index]!))) return;
  picture.setSrcRect(new CSrcRect(0, 0, 100, 100));
  picture.spPr!.xfrm!.setExtX((extX * 100) / (r - l));
  picture.spPr!.xfrm!.setExtY((extY * 100) / (b - t));
}

/**
 * Takes a picture, a table or the like from its former place, if it had one, to a new one. Pictures and tables keep a size
 * of their own.
 */
export function moveToPlace(
  drawing: CGraphicObjectBase,
  former: CGraphicObjectBase | null,
  place: CGraphicObjectBase,
): void {
  const isSized = drawing instanceof CImageShape || drawing instanceof CGraphicFrame;
  const isFilling = !isSized || (former !== null && standsIn(drawing.getFrame(), former.getFrame()));
  if (drawing instanceof CImageShape && former && isPicturePlace(former)) uncover(drawing);
  if (drawing instanceof CGraphicFrame) {
    const { extX } = drawing.getFrame();
    const across = place.getFrame().extX / extX;
    const scale = isFilling ? across : Math.min(1, across);
    scaleTable(drawing, scale, 1);
    // The frame may never have been told how broad its table is.
    drawing.spPr!.xfrm!.setExtX(extX * scale);
  }
  fillPlace(drawing, place, isFilling);
}
