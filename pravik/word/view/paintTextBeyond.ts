import { drawingOfText } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { ScreenPage } from './PageMap.ts';
import { pageGraphics } from './pageGraphics.ts';

/** What lies below shows through this much less than the text. */
const paperAlpha = 0.9;

/** Whoever writes on beyond the edge of a slide sees it, on paper of its own over what lies there. */
export function paintTextBeyond(
  context: CanvasRenderingContext2D,
  { bPresentation, targetContent }: CDocument,
  page: ScreenPage,
  index: number,
  corner: { left: number; top: number },
  ratio: number,
  paper: string,
): void {
  const holder = bPresentation && targetContent ? drawingOfText(targetContent) : null;
  const drawing = holder?.group?.getMainGroup() ?? holder;
  if (!drawing || drawing.pageIndex !== index) return;
  const { l, t, r, b } = drawing.bounds;
  if (l >= 0 && t >= 0 && r <= page.Width && b <= page.Height) return;
  const scale = (page.width * ratio) / page.Width;
  const [left, top] = [corner.left * ratio, corner.top * ratio];
  // A new renderer puts the canvas back to its first state.
  const graphics = pageGraphics(context, page, corner, ratio);
  context.save();
  context.setTransform(1, 0, 0, 1, 0, 0);
  context.beginPath();
  context.rect(0, 0, context.canvas.width, context.canvas.height);
  context.rect(left, top, page.width * ratio, page.height * ratio);
  context.clip('evenodd');
  context.globalAlpha = paperAlpha;
  context.fillStyle = paper;
  context.fillRect(left + l * scale, top + t * scale, (r - l) * scale, (b - t) * scale);
  context.globalAlpha = 1;
  graphics.forgetStyles();
  graphics.transform(1, 0, 0, 1, 0, 0);
  drawing.draw(graphics);
  context.restore();
}
