import {
  c_oSerPageBorders,
  section_borders_DisplayFirstPage,
  section_borders_DisplayNotFirstPage,
  section_borders_OffsetFromPage,
} from '../../../common/base/codes/binary/documentProperties.ts';
import { isKeptOn } from '../../../common/base/records/keptItems.ts';
import { artOf } from '../../../common/formatting/borderStrokes.ts';
import type { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import type { ThemeOwner } from '../../../common/formatting/themeColors.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { c_oKweLineDrawingRule } from '../../../common/graphics/constants.ts';
import { drawBorder, isSingleLine, seenWidth } from '../../paragraph/drawing/drawBorder.ts';
import type { SectPr } from '../../sections/SectPr.ts';

const hasShadow = (border: CDocumentBorder): boolean => isKeptOn(border, c_oSerPageBorders.Shadow);

/** Draws the frame around a page: so far from the text or from the edges of the page as its lines say. */
export function drawPageBorders(
  graphics: CGraphicsBase,
  sectPr: SectPr,
  owner: ThemeOwner,
  page: number,
  isFirst: boolean,
): void {
  const { Top, Left, Right, Bottom, Display, OffsetFrom } = sectPr.Borders;
  if (Display === (isFirst ? section_borders_DisplayNotFirstPage : section_borders_DisplayFirstPage)) return;
  const isFromPage = OffsetFrom === section_borders_OffsetFromPage;
  const [width, height] = [sectPr.GetPageWidth(), sectPr.GetPageHeight()];
  const frame = isFromPage ? { Left: 0, Top: 0, Right: width, Bottom: height } : sectPr.GetContentFrame(page);
  const inward = isFromPage ? 1 : -1;
  // Pictures are wide: the distance is that to their edge.
  const distance = (border: CDocumentBorder): number =>
    border.IsNone() ? 0 : inward * (border.Space + (artOf(border.Kind) ? border.GetWidth() / 2 : 0));
  const left = frame.Left + distance(Left);
  const right = frame.Right - distance(Right);
  const top = frame.Top + distance(Top);
  const bottom = frame.Bottom - distance(Bottom);
  /** Lines begin and end where those do that they meet: on a screen, an end is the last pixel. */
  const reach = (border: CDocumentBorder): number => seenWidth(graphics, border) / 2;
  const reachEnd = (border: CDocumentBorder): number => Math.max(0, reach(border) - graphics.leastLine());
  const draw = (border: CDocumentBorder, isVertical: boolean, isFar: boolean): void => {
    if (border.IsNone()) return;
    const [before, behind] = isVertical ? [Top, Bottom] : [Left, Right];
    const [from, to] = isVertical ? [top, bottom] : [left, right];
    // Single lines end at the very pixels of those that they meet: the corners belong to the horizontal ones.
    const isSingle = isSingleLine(border);
    const ends = isSingle ? { from, to } : { from: from - reach(before), to: to + reachEnd(behind) };
    drawBorder(graphics, border, owner, {
      isVertical,
      isFar,
      rule: c_oKweLineDrawingRule.Center,
      at: isVertical ? (isFar ? right : left) : isFar ? bottom : top,
      ...ends,
      ...(isSingle && !isVertical && { reach: [before.GetWidth() / 2, behind.GetWidth() / 2] as const }),
      closed: [!before.IsNone(), !behind.IsNone()],
    });
  };
  // A shadow falls to the right and below, as wide as its line.
  const shadowOf = (border: CDocumentBorder): number => (!border.IsNone() && hasShadow(border) ? border.GetWidth() : 0);
  const [beside, below] = [shadowOf(Right), shadowOf(Bottom)];
  graphics.b_color1(0, 0, 0, 255);
  const [outerRight, outerBottom] = [right + Right.GetWidth() / 2, bottom + Bottom.GetWidth() / 2];
  // On a screen it begins under the line, so that no gap is seen between them.
  const under = graphics.leastLine();
  if (beside) graphics.TableRect(outerRight - under, top + beside, beside + under, outerBottom + below - top - beside);
  if (below) graphics.TableRect(left + below, outerBottom - under, outerRight + beside - left - below, below + under);
  draw(Top, false, false);
  draw(Bottom, false, true);
  draw(Left, true, false);
  draw(Right, true, true);
}
