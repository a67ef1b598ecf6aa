import {
  section_borders_DisplayFirstPage,
  section_borders_DisplayNotFirstPage,
  section_borders_OffsetFromPage,
} from '../../common/base/codes/documentProperties.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { c_oKweLineDrawingRule } from '../../common/graphics/constants.ts';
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
  if (Display === (isFirst ? section_borders_DisplayNotFirstPage : section_borders_DisplayFirstPage)) return;
  const isFromPage = OffsetFrom === section_borders_OffsetFromPage;
  const [width, height] = [sectPr.GetPageWidth(), sectPr.GetPageHeight()];
  const frame = isFromPage ? { Left: 0, Top: 0, Right: width, Bottom: height } : sectPr.GetContentFrame(page);
  const inward = isFromPage ? 1 : -1;
  const distance = (border: CDocumentBorder): number => (border.IsNone() ? 0 : inward * border.Space);
  const left = frame.Left + distance(Left);
  const right = frame.Right - distance(Right);
  const top = frame.Top + distance(Top);
  const bottom = frame.Bottom - distance(Bottom);
  const pen = (border: CDocumentBorder): boolean => {
    if (border.IsNone()) return false;
    const { r, g, b } = border.Get_Color(owner);
    graphics.p_color(r, g, b, 255);
    return true;
  };
  const { Center } = c_oKweLineDrawingRule;
  if (pen(Top)) graphics.drawHorLine(Center, top, left, right, Top.GetWidth());
  if (pen(Bottom)) graphics.drawHorLine(Center, bottom, left, right, Bottom.GetWidth());
  if (pen(Left)) graphics.drawVerLine(Center, left, top, bottom, Left.GetWidth());
  if (pen(Right)) graphics.drawVerLine(Center, right, top, bottom, Right.GetWidth());
}
