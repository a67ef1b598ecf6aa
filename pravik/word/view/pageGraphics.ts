import { g_fontManager } from '../../common/base/globals.ts';
import { CGraphics } from '../../common/graphics/canvas/CGraphics.ts';
import type { ScreenPage } from './PageMap.ts';

/** Draws on what lies over the pages as on a page itself, whose corner is there. */
export function pageGraphics(
  context: CanvasRenderingContext2D,
  page: ScreenPage,
  corner: { left: number; top: number },
  ratio: number,
): CGraphics {
  const graphics = new CGraphics();
  graphics.init(context, page.width * ratio, page.height * ratio, page.Width, page.Height);
  graphics.m_oFontManager = g_fontManager;
  graphics.m_oCoordTransform.tx = corner.left * ratio;
  graphics.m_oCoordTransform.ty = corner.top * ratio;
  return graphics;
}
