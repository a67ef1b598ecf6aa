import type { CDocument } from '../document/CDocument.ts';
import { docpostype_HdrFtr } from '../document/elementTypes.ts';
import type { ScreenPage } from './PageMap.ts';
import { pageGraphics } from './pageGraphics.ts';

/** While a header or footer is edited, the text of the pages steps back: a dashed line parts the two. */
export function paintHeaderFrame(
  context: CanvasRenderingContext2D,
  document: CDocument,
  page: ScreenPage,
  index: number,
  corner: { left: number; top: number },
  ratio: number,
  paper: string,
): void {
  const { Width, Height } = page;
  if (document.GetDocPosType() !== docpostype_HdrFtr || document.isPageWaiting(index)) return;
  const { Y, YLimit } = document.GetPageContentFrame(index);
  context.save();
  context.globalAlpha = 0.6;
  context.fillStyle = paper;
  context.fillRect(0, Y, Width, Math.min(YLimit, Height) - Y);
  context.restore();
  // What belongs to the header doesn't step back where it reaches into the text.
  const drawings = document.DrawingObjects?.getDrawingsOnPage?.(index, true) ?? [];
  if (drawings.some(({ bounds }) => bounds.b > Y && bounds.t < YLimit)) {
    const place = context.getTransform();
    // A new renderer puts the canvas back to its first state.
    const graphics = pageGraphics(context, page, corner, ratio);
    context.save();
    context.setTransform(place);
    context.beginPath();
    context.rect(0, Y, Width, YLimit - Y);
    context.clip();
    graphics.forgetStyles();
    graphics.transform(1, 0, 0, 1, 0, 0);
    document.HdrFtr.Draw(index, graphics);
    context.restore();
    context.setTransform(place);
  }
  const dot = Width / page.width;
  context.beginPath();
  for (const y of [Y, YLimit]) {
    context.moveTo(0, y);
    context.lineTo(Width, y);
  }
  context.lineWidth = dot;
  context.strokeStyle = '#2a6fdb';
  context.setLineDash([6 * dot, 4 * dot]);
  context.stroke();
  context.setLineDash([]);
}
