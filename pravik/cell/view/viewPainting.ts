import { KweBrowser } from '../../common/base/browser.ts';
import { columnName } from '../../common/base/columnNames.ts';
import { g_fontManager, g_R1C1Mode } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CGraphics } from '../../common/graphics/canvas/CGraphics.ts';
import { EffectTime } from '../../common/shapes/effects/effectBudget.ts';
import type { Range } from '../base/Range.ts';
import { accent } from './GridMark.ts';
import { drawSheet } from './painting/drawSheet.ts';
import { type Box, inMillimetres, mmPerPixel } from './SheetMetrics.ts';
import type { WorkbookView } from './WorkbookView.ts';

const headerColor = '#f5f5f5';
const headerSelected = '#d6e3f8';
const lineColor = '#c8c8c8';
/** Headers with smaller letters say nothing, in pixels. */
const smallestLetters = 6;
/** Of their size. */
const letterWidth = 0.72;
/** Cells meet where a pixel begins. What calculations lose or add must not put lines onto the one before, in pixels. */
const onPixel = 0.01;

/** Paints the cells with their headers, and over them what is selected. */
export const viewPainting = methodsOf<WorkbookView>()({
  requestPaint(): void {
    this.isStale = true;
    this.requestOverlay();
  },
  /** Paints again what lies over the cells: while something is dragged, nothing else changes. */
  requestOverlay(): void {
    if (this.isPending) return;
    this.isPending = true;
    requestAnimationFrame(() => {
      try {
        // Browsers tell of another size only after this: what is painted until then would be in vain.
        if (!this.isAsLarge()) this.resize();
      } finally {
        // Otherwise a failure would be the last that anybody sees of the cells.
        this.isPending = false;
      }
      if (this.isStale) this.paint();
      else this.paintSelection(KweBrowser.retinaPixelRatio);
    });
  },

  paint(): void {
    this.isStale = false;
    const { metrics, zoom } = this;
    const context = this.canvas.getContext('2d');
    if (!metrics || !context || this.canvas.width === 0) return;
    this.drawings = this.drawingsOf(metrics.sheet);
    const ratio = KweBrowser.retinaPixelRatio;
    const scale = zoom * ratio;
    context.setTransform(1, 0, 0, 1, 0, 0);
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, this.canvas.width, this.canvas.height);
    const isGridShown = !metrics.sheet.isChart && metrics.sheet.getSheetView().kwe_getShowGridLines();
    for (const pane of this.panes()) {
      const graphics = new CGraphics();
      const { width, height } = this.canvas;
      graphics.init(context, width, height, (width / scale) * mmPerPixel, (height / scale) * mmPerPixel);
      graphics.m_oFontManager = g_fontManager;
      graphics.effectTime = new EffectTime();
      // The corner of the sheet is the origin, for cells and for drawings.
      const origin = graphics.m_oCoordTransform;
      origin.tx = this.sideways(pane.left - pane.x * zoom) * ratio + onPixel;
      origin.ty = (pane.top - pane.y * zoom) * ratio + onPixel;
      graphics.transform(1, 0, 0, 1, 0, 0);
      // A clip of the graphics' own: texts clip too, and give back what was there before.
      const shown = inMillimetres(metrics.drawn({ x: pane.x, y: pane.y, w: pane.width / zoom, h: pane.height / zoom }));
      graphics.SaveGrState();
      graphics.AddClipRect(shown.x, shown.y, shown.w, shown.h);
      drawSheet(graphics, metrics, pane.cells, { isGridShown });
      if (this.drawings?.hasFonts) this.drawings.draw(graphics, metrics, inMillimetres(metrics.boxOf(pane.cells)));
      graphics.RestoreGrState();
      if (graphics.effectTime.isLate) this.requestPaint();
    }
    this.paintHeaders(context, ratio);
    this.paintSelection(ratio);
  },

  /** Cells of the sheet alone, without marks of whoever works on it. */
  drawCells(canvas: HTMLCanvasElement, cells: Range, { x, y, w }: Box, scale: number): void {
    const { metrics } = this;
    const context = canvas.getContext('2d');
    if (!metrics || !context) return;
    const { width, height } = canvas;
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, width, height);
    const graphics = new CGraphics();
    graphics.init(context, width, height, (width / scale) * mmPerPixel, (height / scale) * mmPerPixel);
    graphics.m_oFontManager = g_fontManager;
    const origin = graphics.m_oCoordTransform;
    // From right to left, columns lie before the corner of the sheet.
    origin.tx = (metrics.isRightToLeft ? x + w : -x) * scale + onPixel;
    origin.ty = -y * scale + onPixel;
    graphics.transform(1, 0, 0, 1, 0, 0);
    drawSheet(graphics, metrics, cells, { isGridShown: metrics.sheet.getSheetView().kwe_getShowGridLines() });
    const drawings = this.drawingsOf(metrics.sheet);
    if (drawings.hasFonts) drawings.draw(graphics, metrics, inMillimetres(metrics.boxOf(cells)));
  },

  paintHeaders(context: CanvasRenderingContext2D, ratio: number): void {
    const { metrics, zoom, headerWidth, headerTop, grid } = this;
    if (!metrics || !this.hasHeaders) return;
    const { clientWidth: width, clientHeight: height } = grid;
    const { ranges } = metrics.sheet.selectionRange;
    const [before, above] = [this.outline.roomFor(true), this.outline.roomFor(false)];
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    context.textAlign = 'center';
    context.textBaseline = 'middle';
    // A tall row has no larger number than its neighbors.
    const lettersIn = (h: number): number => Math.max(smallestLetters, Math.min(12, h - 3));
    const largest = lettersIn((metrics.rows.usual || metrics.rows.sizeOf(0)) * zoom);
    const cell = (start: number, y: number, w: number, h: number, text: string, isSelected: boolean): void => {
      const x = this.sideways(start, w);
      context.save();
      context.beginPath();
      context.rect(x, y, w, h);
      context.clip();
      context.fillStyle = isSelected ? headerSelected : headerColor;
      context.fillRect(x, y, w, h);
      context.strokeStyle = lineColor;
      context.strokeRect(x - 0.5, y - 0.5, w, h);
      context.fillStyle = '#444444';
      // A narrow column has small letters, or none: as small for all names of a length.
      const size = Math.min(largest, lettersIn(h), (w - 1) / (letterWidth * text.length));
      context.font = `${size}px Arial, sans-serif`;
      if (size >= smallestLetters) context.fillText(text, x + w / 2, y + h / 2 + 1);
      context.restore();
    };
    for (const { cells, left, top, x, y } of this.panes()) {
      for (let column = cells.c1; column <= cells.c2; column++) {
        const size = metrics.columns.sizeOf(column) * zoom;
        const start = left + (metrics.columns.startOf(column) - x) * zoom;
        const isSelected = ranges.some(({ c1, c2 }) => column >= c1 && column <= c2);
        if (size > 0)
          cell(start, above, size, headerTop - above, g_R1C1Mode ? String(column + 1) : columnName(column), isSelected);
      }
      for (let row = cells.r1; row <= cells.r2; row++) {
        const size = metrics.rows.sizeOf(row) * zoom;
        const start = top + (metrics.rows.startOf(row) - y) * zoom;
        const isSelected = ranges.some(({ r1, r2 }) => row >= r1 && row <= r2);
        if (size > 0) cell(before, start, headerWidth - before, size, String(row + 1), isSelected);
      }
    }
    cell(before, above, headerWidth - before, headerTop - above, '', false);
    context.fillStyle = lineColor;
    context.fillRect(this.sideways(headerWidth - 1, 1), 0, 1, height);
    context.fillRect(0, headerTop - 1, width, 1);
    const { row, col } = this.frozen;
    context.fillStyle = '#808080';
    const split = headerWidth + metrics.columns.startOf(col) * zoom - 1;
    if (col > 0) context.fillRect(this.sideways(split, 1), 0, 1, height);
    if (row > 0) context.fillRect(0, headerTop + metrics.rows.startOf(row) * zoom - 1, width, 1);
  },

  /** Paints what belongs to cells into every pane, which shows as much of it as of the cells. */
  paintInPanes(context: CanvasRenderingContext2D, paint: (boxOf: (range: Range) => Box) => void): void {
    for (const pane of this.panes()) {
      context.save();
      context.beginPath();
      context.rect(this.sideways(pane.left, pane.width), pane.top, pane.width, pane.height);
      context.clip();
      paint((range) => this.boxInPane(range, pane));
      context.restore();
    }
  },

  paintSelection(ratio: number): void {
    const context = this.overlay.getContext('2d');
    const { metrics } = this;
    if (!context || !metrics) return;
    context.setTransform(1, 0, 0, 1, 0, 0);
    context.clearRect(0, 0, this.overlay.width, this.overlay.height);
    const active = this.activeCell;
    // What is selected is told by one frame: that of drawings, or that of cells.
    const areCellsMarked = !this.objectRender.isActive && !metrics.sheet.isChart;
    const { ranges } = metrics.sheet.selectionRange;
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    const paintRanges = (boxOf: (range: Range) => Box): void => {
      const inPane = (range: Range): [number, number, number, number] => {
        const { x, y, w, h } = boxOf(range);
        return [x, y, w, h];
      };
      for (const range of ranges) {
        const [x, y, w, h] = inPane(range);
        if (!range.isEqual(active)) {
          context.fillStyle = 'rgba(42,111,219,0.12)';
          context.fillRect(x, y, w, h);
          context.clearRect(...inPane(active));
        }
        context.strokeStyle = accent;
        context.lineWidth = 2;
        context.strokeRect(x - 0.5, y - 0.5, w, h);
      }
    };
    if (areCellsMarked) this.paintInPanes(context, paintRanges);
    for (const mark of this.marks) {
      context.save();
      mark.paint?.(context);
      context.restore();
    }
    this.handles.place(this.isTouch && !this.editor.place && areCellsMarked);
    this.listener.onPaint();
    const { sizeGuide: guide, grid } = this;
    if (!guide) return;
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    context.fillStyle = accent;
    if (guide.isColumn) context.fillRect(guide.at, 0, 1, grid.clientHeight);
    else context.fillRect(0, guide.at, grid.clientWidth, 1);
  },
});
