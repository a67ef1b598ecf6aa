/*
 * Places up to four border lines around one page and hands each to drawBorder. The section's
 * settings first decide whether this page has a frame at all, then which rectangle the distances
 * count from: the whole page or the content frame of that page. The four edges are worked out once
 * and shared by the lines, since each line needs the edges of its neighbours to know where to end.
 */
import {
  section_borders_DisplayFirstPage,
  section_borders_DisplayNotFirstPage,
  section_borders_OffsetFromPage,
} from '../../common/base/codes/documentProperties.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { c_oKweLineDrawingRule } from '../../common/graphics/constants.ts';
import { drawBorder } from '../paragraph/drawing/drawBorder.ts';
import type { CDocumentBorder } from '../properties/CDocumentBorder.ts';
import type { ThemeOwner } from '../properties/themeColors.ts';
import type { SectPr } from '../sections/SectPr.ts';

/** Draws the frame around a page: so far from the text or from the edges of the page as its lines say. */
export function drawPageBorders(
  graphics: CGraphicsBase,
  sectPr: SectPr,
  owner: ThemeOwner,
  page: number,
  isFirst: boolean,
): void {
  const { Top, Left, Right, Bottom, Display, OffsetFrom } = sectPr.Borders;
  // Any other Display value lets the frame through on all pages.
  if (Display === (isFirst ? section_borders_DisplayNotFirstPage : section_borders_DisplayFirstPage)) return;
  const isFromPage = OffsetFrom === section_borders_OffsetFromPage;
  const [width, height] = [sectPr.GetPageWidth(), sectPr.GetPageHeight()];
  const frame = isFromPage ? { Left: 0, Top: 0, Right: width, Bottom: height } : sectPr.GetContentFrame(page);
  const inward = isFromPage ? 1 : -1;
  // Space counts into the page from its edges, but outwards from the text. With a Space of 2, a
  // left line stands at 2 from the page edge, or at 28 beside text that begins at 30. A side
  // without a border adds nothing, so its edge stays on the rectangle and still bounds the lines
  // that run towards it.
  const distance = (border: CDocumentBorder): number => (border.IsNone() ? 0 : inward * border.Space);
  const left = frame.Left + distance(Left);
  const right = frame.Right - distance(Right);
  const top = frame.Top + distance(Top);
  const bottom = frame.Bottom - distance(Bottom);
  /** Lines reach to the outer edges of those that they meet. */
  const draw = (border: CDocumentBorder, isVertical: boolean, isFar: boolean): void => {
    if (border.IsNone()) return;
    const { r, g, b } = border.Get_Color(owner);
    graphics.p_color(r, g, b, 255);
    const [before, behind] = isVertical ? [Top, Bottom] : [Left, Right];
    const [from, to] = isVertical ? [top, bottom] : [left, right];
    drawBorder(graphics, border, {
      isVertical,
      isFar,
      rule: c_oKweLineDrawingRule.Center,
      at: isVertical ? (isFar ? right : left) : isFar ? bottom : top,
      from: from - before.GetWidth() / 2,
      to: to + behind.GetWidth() / 2,
      closed: [!before.IsNone(), !behind.IsNone()],
    });
  };
  draw(Top, false, false);
  draw(Bottom, false, true);
  draw(Left, true, false);
  draw(Right, true, true);
}
