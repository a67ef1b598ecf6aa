import { KweBrowser } from '../../common/base/browser.ts';
import type { CDrawingDocument, DrawnFigure } from './CDrawingDocument.ts';
import type { CEditorPage } from './CEditorPage.ts';
import type { ScreenPage } from './PageMap.ts';
import { paperColor } from './PagePictures.ts';
import { paintController } from './paintController.ts';
import { paintHeaderFrame } from './paintHeaderFrame.ts';
import { paintTextBeyond } from './paintTextBeyond.ts';

export const selectionColor = 'rgba(51,102,204,0.25)';
const darkSelectionColor = 'rgba(90,150,255,0.4)';

/** A dashed line or frame; the eraser's is filled. */
function paintFigure(context: CanvasRenderingContext2D, figure: DrawnFigure, dot: number): void {
  const { x0, y0, x1, y1, isLine, isErasing } = figure;
  context.beginPath();
  if (isLine) {
    context.moveTo(x0, y0);
    context.lineTo(x1, y1);
  } else context.rect(x0, y0, x1 - x0, y1 - y0);
  context.lineWidth = 1.5 * dot;
  context.strokeStyle = isErasing ? '#c0392b' : '#2a6fdb';
  context.fillStyle = 'rgba(192,57,43,0.15)';
  if (isErasing) context.fill();
  context.setLineDash([5 * dot, 3 * dot]);
  context.stroke();
  context.setLineDash([]);
}

const drawing = [
  'fill',
  'stroke',
  'fillRect',
  'strokeRect',
  'fillText',
  'strokeText',
  'drawImage',
  'putImageData',
] as const;
/** Whether something was drawn since the canvas was cleared. */
const isDrawnOn = new WeakMap<CanvasRenderingContext2D, boolean>();

function watchDrawing(context: CanvasRenderingContext2D): void {
  for (const name of drawing) {
    const draw = context[name] as (...given: unknown[]) => void;
    const drawAndNote = (...given: unknown[]): void => {
      isDrawnOn.set(context, true);
      draw.apply(context, given);
    };
    Object.assign(context, { [name]: drawAndNote });
  }
}

function clear(context: CanvasRenderingContext2D): void {
  const { width, height } = context.canvas;
  context.setTransform(1, 0, 0, 1, 0, 0);
  if (!isDrawnOn.has(context)) watchDrawing(context);
  else if (isDrawnOn.get(context)) context.clearRect(0, 0, width, height);
  isDrawnOn.set(context, false);
}

/**
 * Paints what lies over the pages. Mostly that is nothing: the canvas has no dots until there is something, and is left
 * alone while it stays empty. Browsers take as long to show an empty one as one with a page.
 */
export function paintOverlay(view: CEditorPage): void {
  const { m_oOverlay: overlay } = view;
  const context = overlay.getContext('2d');
  if (!context) return;
  clear(context);
  paintAll(view, context);
  const { width, height } = view.m_oEditor.HtmlElement;
  if (!isDrawnOn.get(context) || (overlay.width === width && overlay.height === height)) return;
  Object.assign(overlay, { width, height });
  paintAll(view, context);
}

/** What is selected, dragged and drawn, and the frames of headers and controls. */
function paintAll(view: CEditorPage, context: CanvasRenderingContext2D): void {
  const { map, m_oDrawingDocument: drawing } = view;
  const ratio = KweBrowser.retinaPixelRatio;
  const visible = map.visible(view.scrollTop, view.viewHeight);
  drawing.followFrames(visible);
  for (const index of visible) {
    const parts = drawing.getSelectedParts(index);
    const { left, top } = view.cornerOf(index)!;
    const scale = map.scale * ratio;
    context.setTransform(scale, 0, 0, scale, left * ratio, top * ratio);
    const paper = paperColor(view.pictures.isDark);
    if (view.m_oLogicDocument)
      paintHeaderFrame(context, view.m_oLogicDocument, map.pages[index]!, index, { left, top }, ratio, paper);
    if (parts.length) {
      // One path, so that parts which touch are no darker where they meet.
      context.beginPath();
      for (const { x, y, w, h, matrix = drawing.SelectionMatrix } of parts) {
        context.save();
        if (matrix) context.transform(matrix.sx, matrix.shy, matrix.shx, matrix.sy, matrix.tx, matrix.ty);
        context.rect(x, y, w, h);
        context.restore();
      }
      context.fillStyle = view.pictures.isDark ? darkSelectionColor : selectionColor;
      context.fill();
    }
    drawing.contentControls.draw(context, index);
    if (drawing.tableLine?.page === index) paintTableLine(context, drawing.tableLine, map.pages[index]!, scale);
    if (drawing.figure?.page === index) paintFigure(context, drawing.figure, 1 / map.scale);
  }
  paintDrawings(view, context, ratio);
}

/** What is selected of drawings, and dragged: that may come from a page which is out of sight by now. */
function paintDrawings(view: CEditorPage, context: CanvasRenderingContext2D, ratio: number): void {
  const { map, m_oLogicDocument: document } = view;
  if (!document) return;
  for (const index of new Set([...map.visible(view.scrollTop, view.viewHeight), document.CurPage])) {
    const controller = document.getGraphicController(index);
    const corner = view.cornerOf(index);
    if (!corner) continue;
    const paper = paperColor(view.pictures.isDark);
    paintTextBeyond(context, document, map.pages[index]!, index, corner, ratio, paper);
    if (controller) paintController(context, controller, map.pages[index]!, index, corner, ratio);
  }
}

/** A dashed line across the page, as wide as a dot. */
function paintTableLine(
  context: CanvasRenderingContext2D,
  { isColumn, position }: NonNullable<CDrawingDocument['tableLine']>,
  page: ScreenPage,
  scale: number,
): void {
  context.beginPath();
  context.moveTo(isColumn ? position : 0, isColumn ? 0 : position);
  context.lineTo(isColumn ? position : page.Width, isColumn ? page.Height : position);
  context.lineWidth = 1 / scale;
  context.setLineDash([4 / scale, 3 / scale]);
  context.strokeStyle = '#404040';
  context.stroke();
  context.setLineDash([]);
}
