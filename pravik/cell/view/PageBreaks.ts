/*
 * Shows in the page break preview how a sheet falls into pages, and lets people drag the lines
 * between them. The layout is made once for each metrics object and kept for later paints. Each
 * paint outside a drag also lays HTML strips over the lines, which take the pointer. A drag merely
 * moves a line in `dragged`; the sheet changes when the pointer is let go, in one edit that moves
 * the break and, where needed, makes the print scale smaller.
 */
import { SheetViewKind } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import type { Range } from '../base/Range.ts';
import { changeBelongings } from '../belongings/followers.ts';
import { withPrintSettings } from '../binary/printItems.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { accent, type GridMark } from './GridMark.ts';
import { make } from './make.ts';
import { PrintedSheet } from './printing/printSheets.ts';
import type { SheetMetrics } from './SheetMetrics.ts';
import type { WorkbookView } from './WorkbookView.ts';

/** A line between two pages. */
interface PageEnd {
  readonly isRows: boolean;
  /** The first row (or column) of the next page. */
  readonly index: number;
  /** A page that begins there. */
  readonly page: Range;
  readonly isByHand: boolean;
}

const outside = 'rgba(96,96,96,0.28)';
const numberColor = 'rgba(96,96,96,0.3)';
const dashes = [8, 5];
/** How thick the strips are by which a mouse takes a line, and how large the grips for fingers. */
const mouseReach = 8;
/**
 * The knob of 16 pixels is in the middle of this square: 14 + 16 + 14 = 44.
 */
const fingerReach = 44;
const leastPercent = 10;

const startOf = ({ r1, c1 }: Range, isRows: boolean): number => (isRows ? r1 : c1);
const endOf = ({ r2, c2 }: Range, isRows: boolean): number => (isRows ? r2 : c2);

/** The lines between the pages of a sheet. */
function endsOf(printed: PrintedSheet): PageEnd[] {
  const { sheet, pages } = printed;
  const ends = new Map<string, PageEnd>();
  for (const isRows of [true, false]) {
    // A line needs a page that ends right before another begins: pages of the rows 0–49 and 50–99
    // give one at 50, but none at 0. Where a gap lies between print areas there is none either.
    const lasts = new Set(pages.map((page) => endOf(page, isRows)));
    for (const page of pages) {
      const index = startOf(page, isRows);
      const key = `${isRows} ${index}`;
      // Pages side by side begin at the same row; the first of them stands for the line.
      if (!lasts.has(index - 1) || ends.has(key)) continue;
      const area = sheet.getPrintAreaRangeByRowCol(page.r1, page.c1);
      const isByHand = printed.takesBreaks(isRows) && sheet.isBreak(index, area, !isRows);
      ends.set(key, { isRows, index, page, isByHand });
    }
  }
  return [...ends.values()];
}

interface ShownPages {
  readonly printed: PrintedSheet;
  readonly ends: readonly PageEnd[];
}

/** Null for a sheet with more pages than anybody prints, who hears of it then. */
function layOut(sheet: Worksheet): ShownPages | null {
  try {
    const printed = new PrintedSheet(sheet);
    return { printed, ends: endsOf(printed) };
  } catch (error) {
    console.warn(error);
    return null;
  }
}

/** Lets a page begin at another row (or column), as part of an edit. What has no room on its page then is made smaller. */
export function movePageEnd(printed: PrintedSheet, { isRows, index, page }: PageEnd, to: number): void {
  const { sheet, pages, isFitted } = printed;
  const starts = pages.map((one) => startOf(one, isRows));
  // The last page start before the line, leaving out the line itself. With starts at 0 and 50,
  // moving 50 to 70 gives 0, so the rows 0 to 69 have to fit on one page. Moving a line back makes
  // the page before it shorter, which needs no smaller scale.
  const before = Math.max(...starts.filter((start) => start < Math.max(to, index) && start !== index));
  // Past the first start or the last end there is no page to divide, so the break gets null
  // instead of a new place.
  const isWithin = to > Math.min(...starts) && to <= Math.max(...pages.map((one) => endOf(one, isRows)));
  const percent =
    isWithin && to > index ? Math.min(printed.percent, printed.percentFor(isRows, before, to - 1)) : printed.percent;
  sheet.changeRowColBreaks(index, isWithin ? to : null, sheet.getPrintAreaRangeByRowCol(page.r1, page.c1), !isRows);
  // Where breaks aren't taken along this axis, the scale is written even if it is the same:
  // fitting is switched off, and the percentage that it had come to is kept as a fixed one.
  if (printed.takesBreaks(isRows) && percent === printed.percent) return;
  if (isFitted) sheet.setFitToPage(false);
  changeBelongings(sheet, () => {
    sheet.kept = withPrintSettings(keptOf(sheet), { scale: Math.max(leastPercent, percent) });
  });
}

/** The pages of the sheet over its cells, while people look at these. The lines between them can be dragged. */
export class PageBreaks implements GridMark {
  /** Of the cells as they are now: the view measures them anew after each change. */
  private readonly known = new WeakMap<SheetMetrics, ShownPages | null>();
  private readonly strips: HTMLElement[] = [];
  private readonly ends = new WeakMap<HTMLElement, PageEnd>();
  private dragged: { readonly end: PageEnd; at: number } | null = null;

  constructor(private readonly view: WorkbookView) {}

  private get shown(): ShownPages | null {
    const { metrics } = this.view;
    if (!metrics || metrics.sheet.isChart) return null;
    if (metrics.sheet.getSheetView().view !== SheetViewKind.pageBreakPreview) return null;
    // Null is kept, too: a sheet whose layout failed isn't tried again at each paint. Undefined
    // means that it wasn't tried yet.
    let shown = this.known.get(metrics);
    if (shown === undefined) {
      shown = layOut(metrics.sheet);
      this.known.set(metrics, shown);
    }
    return shown;
  }

  paint(context: CanvasRenderingContext2D): void {
    const { shown, view } = this;
    // This comes before the return, so that the strips are hidden when the preview is left.
    this.placeStrips(shown?.ends ?? []);
    if (!shown) return;
    const { printed, ends } = shown;
    const { x, y, w, h } = view.cellArea;
    context.beginPath();
    context.rect(x, y, w, h);
    context.clip();
    const boxes = printed.pages.flatMap((page, index) => {
      const [across, down] = [view.placeOnAxis(false, page.c1, page.c2), view.placeOnAxis(true, page.r1, page.r2)];
      if (!across || !down) return [];
      return { index, x: across.from, y: down.from, w: across.to - across.from, h: down.to - down.from };
    });
    context.fillStyle = outside;
    context.beginPath();
    context.rect(x, y, w, h);
    for (const box of boxes) context.rect(box.x, box.y, box.w, box.h);
    // A place within a page lies in two rectangles, the area and the page, and stays clear by the
    // even-odd rule; what lies in the area alone is shaded.
    context.fill('evenodd');
    context.textAlign = 'center';
    context.textBaseline = 'middle';
    context.fillStyle = numberColor;
    for (const box of boxes) {
      // A page 150 wide and 200 high gets min(48, 100, 30) = 30 pixels.
      const size = Math.min(48, box.h / 2, box.w / 5);
      context.font = `${size}px Arial, sans-serif`;
      if (size > 6)
        context.fillText(`${translateManager.getValue('Page')} ${box.index + 1}`, box.x + box.w / 2, box.y + box.h / 2);
    }
    context.strokeStyle = accent;
    context.lineWidth = 2;
    // The outer edges: lines between pages are drawn over.
    const line = ({ isRows, index }: Pick<PageEnd, 'isRows' | 'index'>, isDashed: boolean): void => {
      const at = view.edgeOnAxis(isRows, index);
      if (at === null) return;
      context.setLineDash(isDashed ? dashes : []);
      context.beginPath();
      context.moveTo(isRows ? x : at, isRows ? at : y);
      context.lineTo(isRows ? x + w : at, isRows ? at : y + h);
      context.stroke();
    };
    // The dragged line is left out at its old place and drawn solid at the new one, like a break
    // set by hand.
    for (const end of ends) if (end !== this.dragged?.end) line(end, !end.isByHand);
    if (this.dragged) line({ isRows: this.dragged.end.isRows, index: this.dragged.at }, false);
  }

  // Dragging

  private placeStrips(ends: readonly PageEnd[]): void {
    const { view, strips } = this;
    // The strip under the pointer has to stay there until it is let go.
    if (this.dragged) return;
    const { x, y, w, h } = view.cellArea;
    let used = 0;
    for (const end of view.canEdit ? ends : []) {
      const at = view.edgeOnAxis(end.isRows, end.index);
      if (at === null) continue;
      const strip = strips[used] ?? this.makeStrip();
      used++;
      // Strips are used again for other lines, so the listeners look up the line here when a press
      // begins.
      this.ends.set(strip, end);
      const thick = view.isTouch ? fingerReach : mouseReach;
      const [left, width] = end.isRows
        ? view.isTouch
          ? [x + w / 2 - thick / 2, thick]
          : [x, w]
        : [at - thick / 2, thick];
      const [top, height] = end.isRows
        ? [at - thick / 2, thick]
        : view.isTouch
          ? [y + h / 2 - thick / 2, thick]
          : [y, h];
      Object.assign(strip.style, { display: 'block', left: `${left}px`, top: `${top}px` });
      Object.assign(strip.style, { width: `${width}px`, height: `${height}px` });
      strip.style.cursor = end.isRows ? 'row-resize' : 'col-resize';
      (strip.firstElementChild as HTMLElement).style.display = view.isTouch ? 'block' : 'none';
    }
    for (const strip of strips.slice(used)) strip.style.display = 'none';
  }

  private makeStrip(): HTMLElement {
    const { view } = this;
    const strip = make('div', 'position:absolute;touch-action:none', view.grid);
    const knob = `position:absolute;left:14px;top:14px;width:16px;height:16px;border-radius:8px;background:${accent}`;
    make('div', knob, strip);
    this.strips.push(strip);
    strip.addEventListener('pointerdown', (event) => {
      const end = this.ends.get(strip);
      // No drag begins while the cell editor refuses to close.
      if (!end || event.button !== 0 || !view.editor.close(true)) return;
      event.stopPropagation();
      strip.setPointerCapture(event.pointerId);
      this.dragged = { end, at: end.index };
    });
    strip.addEventListener('pointermove', (event) => {
      event.stopPropagation();
      // Moves of another pointer, or without a drag, change nothing.
      if (!this.dragged || !strip.hasPointerCapture(event.pointerId)) return;
      this.dragged.at = this.nearestEdge(event, this.dragged.end.isRows) ?? this.dragged.at;
      view.requestPaint();
    });
    strip.addEventListener('pointerup', () => this.release(true));
    strip.addEventListener('pointercancel', () => this.release(false));
    return strip;
  }

  private nearestEdge(event: PointerEvent, isRows: boolean): number | null {
    const { view } = this;
    const cell = view.hitAt(event, true)?.cell;
    if (!cell) return null;
    const { left, top } = view.grid.getBoundingClientRect();
    const at = isRows ? event.clientY - top : event.clientX - left;
    // The edges before and behind the cell are compared. If those of row 49 are at 300 and 320, a
    // pointer at 312 gives 50. An edge without a place counts as infinitely far.
    const [first, last] = [startOf(cell, isRows), endOf(cell, isRows) + 1];
    const distance = (index: number): number => {
      const edge = view.edgeOnAxis(isRows, index);
      return edge === null ? Number.POSITIVE_INFINITY : Math.abs(edge - at);
    };
    return distance(first) <= distance(last) ? first : last;
  }

  private release(isDone: boolean): void {
    const { dragged, shown, view } = this;
    // Cleared before the edit, as strips aren't placed anew while a drag is on.
    this.dragged = null;
    // A line let go where it began makes no edit, so a mere click doesn't turn an automatic break
    // into one set by hand.
    if (isDone && dragged && shown && dragged.at !== dragged.end.index)
      view.edit(() => movePageEnd(shown.printed, dragged.end, dragged.at));
    view.requestPaint();
  }
}
