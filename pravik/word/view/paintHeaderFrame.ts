import type { CDocument } from '../document/CDocument.ts';
import { docpostype_HdrFtr } from '../document/elementTypes.ts';
import type { ScreenPage } from './PageMap.ts';

/** While a header or footer is edited, the text of the pages steps back: a dashed line parts the two. */
export function paintHeaderFrame(
  context: CanvasRenderingContext2D,
  document: CDocument,
  { Width, Height }: ScreenPage,
  index: number,
  dot: number,
  paper: string,
): void {
  if (document.GetDocPosType() !== docpostype_HdrFtr || document.isPageWaiting(index)) return;
  const { Y, YLimit } = document.GetPageContentFrame(index);
  context.save();
  context.globalAlpha = 0.6;
  context.fillStyle = paper;
  context.fillRect(0, Y, Width, Math.min(YLimit, Height) - Y);
  context.restore();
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
