import { methodsOf } from '../../common/base/methods.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import type { AxisMap } from './AxisMap.ts';
import type { Box } from './SheetMetrics.ts';
import type { WorkbookView } from './WorkbookView.ts';

/** What ends where a row or column begins has nothing of it. */
const sliver = 0.01;

/** What a pointer is on: cells, the letters of the columns, the numbers of the rows, or the corner between them. */
export interface Hit {
  readonly area: 'cells' | 'columns' | 'rows' | 'all';
  readonly range: Range;
  /** The cell at the very place, be it one of several that are joined. */
  readonly cell: Range;
  /** The row or column whose end is so near that it can be dragged. */
  readonly edge: number | null;
}

export type Point = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** How near an edge a mouse and a finger take hold of it, in pixels. */
const mouseGrip = 4;
const fingerGrip = 12;
const frameGrip = 3;

/** Of the view, what stands still may take so much. */
const frozenShare = 0.7;

/** The row or column whose end is seen so near a place of a pane, which begins with `from` behind so many frozen ones. */
function edgeAt(
  axis: AxisMap,
  position: number,
  index: number,
  reach: number,
  { from, frozen }: { from: number; frozen: number },
): number | null {
  // The middle is for selecting.
  const grip = Math.min(reach, axis.sizeOf(index) / 3);
  const [start, end] = [axis.startOf(index), axis.startOf(index + 1)];
  // Where the pane has scrolled, the last frozen one ends at its side: what ends there below it is out of sight.
  const isBelow = (place: number): boolean => from > axis.startOf(frozen) && place < from + 1;
  if (end - position <= grip && !isBelow(end)) return index;
  const before = (isBelow(start) ? frozen : index) - 1;
  return before >= 0 && position - Math.max(start, from) <= grip ? before : null;
}

/** A part of the sheet on the screen: the frozen rows and columns stand still, the others scroll. */
export interface Pane {
  readonly cells: Range;
  /** In view pixels. */
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
  /** The place of the sheet that is at the pane's corner, in pixels of the metrics. */
  readonly x: number;
  readonly y: number;
}

/** Where cells and their edges stand in the view, and what is at a point of it. */
export const viewPlaces = methodsOf<WorkbookView>()({
  /** Where something is in the view that is so far from the side where the sheet begins. It works both ways. */
  sideways(x: number, width = 0): number {
    return this.metrics?.isRightToLeft ? this.grid.clientWidth - x - width : x;
  },
  get scrollX(): number {
    return Math.abs(this.scroller.scrollLeft);
  },
  set scrollX(distance: number) {
    this.scroller.scrollLeft = this.metrics?.isRightToLeft ? -distance : distance;
  },
  get scrollY(): number {
    return this.rowScroll.distance;
  },
  set scrollY(distance: number) {
    this.rowScroll.moveTo(distance);
  },

  /** The part of the view that shows cells. */
  get cellArea(): Box {
    const { headerWidth, headerTop, grid } = this;
    const w = Math.max(0, grid.clientWidth - headerWidth);
    return { x: this.sideways(headerWidth, w), y: headerTop, w, h: Math.max(0, grid.clientHeight - headerTop) };
  },
  /** The sides of some cells: that of the first column, and that of the last one. */
  sidesOf({ x, w }: Box): [start: number, end: number] {
    return this.metrics?.isRightToLeft ? [x + w, x] : [x, x + w];
  },
  /** Whether a place of the view is over cells, or so near them. */
  isOverCells(x: number, y: number, reach = 0): boolean {
    const area = this.cellArea;
    return x >= area.x - reach && x <= area.x + area.w + reach && y >= area.y - reach;
  },

  /** How many rows and columns stand still: on a small screen only so many that the others can still be seen. */
  get frozen(): { row: number; col: number } {
    const { metrics, grid, zoom } = this;
    if (!metrics) return { row: 0, col: 0 };
    const { row, col } = metrics.sheet.getFrozen();
    const fitting = (axis: AxisMap, count: number, size: number): number => {
      const most = (size * frozenShare) / zoom;
      return size <= 0 || axis.startOf(count) <= most ? count : axis.indexAt(most);
    };
    return {
      row: row && fitting(metrics.rows, row, grid.clientHeight - this.headerTop),
      col: col && fitting(metrics.columns, col, grid.clientWidth - this.headerWidth),
    };
  },

  panes(): Pane[] {
    const { metrics, zoom, headerWidth, headerTop } = this;
    if (!metrics) return [];
    const { row, col } = this.frozen;
    const { rows, columns } = metrics;
    const width = this.grid.clientWidth;
    const height = this.grid.clientHeight;
    const splitX = headerWidth + columns.startOf(col) * zoom;
    const splitY = headerTop + rows.startOf(row) * zoom;
    const scrollX = this.scrollX / zoom;
    const scrollY = this.scrollY / zoom;
    const pane = (isLeft: boolean, isTop: boolean): Pane | null => {
      const left = isLeft ? headerWidth : splitX;
      const top = isTop ? headerTop : splitY;
      const right = isLeft ? Math.min(splitX, width) : width;
      const bottom = isTop ? Math.min(splitY, height) : height;
      if (right <= left || bottom <= top) return null;
      const x = isLeft ? 0 : columns.startOf(col) + scrollX;
      const y = isTop ? 0 : rows.startOf(row) + scrollY;
      const cells = new Range(
        columns.indexAt(x),
        rows.indexAt(y),
        columns.indexAt(x + (right - left) / zoom - sliver),
        rows.indexAt(y + (bottom - top) / zoom - sliver),
      );
      return { cells, left, top, width: right - left, height: bottom - top, x, y };
    };
    return [pane(false, false), pane(false, true), pane(true, false), pane(true, true)].filter((one) => one !== null);
  },

  isInView(range: Range): boolean {
    return this.panes().some(({ cells }) => cells.containsRange(range));
  },

  /** Where some cells stand in the view, as far as a pane shows them. */
  boxInView(range: Range): Box | null {
    if (!this.metrics) return null;
    const pane = this.panes().findLast(({ cells }) => cells.contains(range.c1, range.r1)) ?? this.panes()[0];
    if (!pane) return null;
    return this.boxInPane(range, pane);
  },
  boxInPane(range: Range, pane: Pane): Box {
    const { x, y, w, h } = this.metrics!.placeOf(range);
    const { zoom } = this;
    const left = this.sideways(pane.left + (x - pane.x) * zoom, w * zoom);
    return { x: left, y: pane.top + (y - pane.y) * zoom, w: w * zoom, h: h * zoom };
  },

  /** The pane at a place of the view: frozen cells cover what is scrolled below them. */
  paneAt(x: number, y: number): Pane | null {
    const isIn = ({ left, top, width, height }: Pane): boolean => {
      const start = this.sideways(left, width);
      return x >= start && x < start + width && y >= top && y < top + height;
    };
    return this.panes().findLast(isIn) ?? null;
  },

  /** Where the selection begins or ends in the view; null where it is hidden, or scrolled out of sight or below frozen cells. */
  cornerOfSelection(isEnd: boolean): { x: number; y: number } | null {
    const { selectedRange } = this;
    const { w = 0, h = 0 } = this.boxInView(selectedRange) ?? {};
    if (w <= 0 || h <= 0) return null;
    const [col, row] = isEnd ? [selectedRange.c2, selectedRange.r2] : [selectedRange.c1, selectedRange.r1];
    const cell = new Range(col, row, col, row);
    const box = this.isInView(cell) ? this.boxInView(cell) : null;
    if (!box) return null;
    const [start, end] = this.sidesOf(box);
    return isEnd ? { x: end, y: box.y + box.h } : { x: start, y: box.y };
  },

  /** From where to where some rows (or columns) reach in the view, as far as it shows them. */
  placeOnAxis(isRows: boolean, first: number, last: number): { from: number; to: number } | null {
    const { metrics, zoom } = this;
    if (!metrics) return null;
    const axis = isRows ? metrics.rows : metrics.columns;
    const shown = this.panes().map((pane) => {
      const [start, size, at] = isRows ? [pane.top, pane.height, pane.y] : [pane.left, pane.width, pane.x];
      const place = (index: number): number =>
        Math.min(start + size, Math.max(start, start + (axis.startOf(index) - at) * zoom));
      return { from: place(first), to: place(last + 1) };
    });
    const parts = shown.filter(({ from, to }) => to > from);
    if (parts.length === 0) return null;
    const [from, to] = [Math.min(...parts.map((part) => part.from)), Math.max(...parts.map((part) => part.to))];
    const start = isRows ? from : this.sideways(from, to - from);
    return { from: start, to: start + to - from };
  },

  /** As much of some cells as the view shows; null where that is nothing. */
  seenBox({ c1, r1, c2, r2 }: Range): Box | null {
    const [across, down] = [this.placeOnAxis(false, c1, c2), this.placeOnAxis(true, r1, r2)];
    return across && down && { x: across.from, y: down.from, w: across.to - across.from, h: down.to - down.from };
  },

  /** Where a row (or column) begins in the view; null where that is out of sight. */
  edgeOnAxis(isRows: boolean, index: number): number | null {
    const { metrics, zoom } = this;
    if (!metrics) return null;
    const start = (isRows ? metrics.rows : metrics.columns).startOf(index);
    for (const pane of this.panes()) {
      const [from, size, at] = isRows ? [pane.top, pane.height, pane.y] : [pane.left, pane.width, pane.x];
      const place = from + (start - at) * zoom;
      if (place >= from && place <= from + size) return isRows ? place : this.sideways(place);
    }
    return null;
  },

  /** What a point of the page is on. `isNearest` takes the nearest cells for what is outside of them, or the nearest rows or columns. */
  hitAt(point: Point & { pointerType?: string }, isNearest = false, nearest: Hit['area'] = 'cells'): Hit | null {
    const { metrics, zoom, headerWidth, headerTop } = this;
    if (!metrics) return null;
    const { left, top } = this.grid.getBoundingClientRect();
    const { clientWidth: width, clientHeight: height } = this.scroller;
    let [x, y] = [this.sideways(point.clientX - left), point.clientY - top];
    if (isNearest) {
      x = Math.min(Math.max(x, headerWidth), width - 1);
      y = Math.min(Math.max(y, headerTop), height - 1);
    } else if (x < 0 || y < 0 || x >= width || y >= height) return null;
    const [isOnRows, isOnColumns] = [x < headerWidth, y < headerTop];
    if (isOnRows && isOnColumns) {
      const first = new Range(0, 0, 0, 0);
      return { area: 'all', range: this.wholeOf(first, 'all'), cell: first, edge: null };
    }
    const pane = this.panes().findLast(
      (one) =>
        (isOnRows || (x >= one.left && x < one.left + one.width)) &&
        (isOnColumns || (y >= one.top && y < one.top + one.height)),
    );
    if (!pane) return null;
    const [atX, atY] = [pane.x + (x - pane.left) / zoom, pane.y + (y - pane.top) / zoom];
    const { rows, columns } = metrics;
    const area = isOnColumns ? 'columns' : isOnRows ? 'rows' : 'cells';
    const [column, row] = [columns.indexAt(atX), rows.indexAt(atY)];
    const cell = new Range(column, row, column, row);
    if (area === 'cells') {
      const range = nearest === 'cells' ? metrics.wholeCell(row, column) : cell;
      return { area, range: this.wholeOf(range, nearest), cell, edge: null };
    }
    const grip = (point.pointerType === 'touch' ? fingerGrip : mouseGrip) / zoom;
    const { col, row: frozenRows } = this.frozen;
    const edge = isOnColumns
      ? edgeAt(columns, atX, column, grip, { from: pane.x, frozen: col })
      : edgeAt(rows, atY, row, grip, { from: pane.y, frozen: frozenRows });
    return { area, range: this.wholeOf(cell, area), cell, edge };
  },

  /** The whole rows or columns of some cells, as an area of the view selects them. */
  wholeOf({ c1, r1, c2, r2 }: Range, area: Hit['area']): Range {
    if (area === 'cells') return new Range(c1, r1, c2, r2);
    const [hasAllRows, hasAllColumns] = [area !== 'rows', area !== 'columns'];
    return new Range(
      hasAllColumns ? 0 : c1,
      hasAllRows ? 0 : r1,
      hasAllColumns ? gc_nMaxCol0 : c2,
      hasAllRows ? gc_nMaxRow0 : r2,
    );
  },

  /** The part of the page that shows cells. */
  get cellsBox(): { left: number; top: number; right: number; bottom: number } {
    const { left, top } = this.grid.getBoundingClientRect();
    const { clientWidth, clientHeight } = this.scroller;
    const width = clientWidth - this.headerWidth;
    const start = left + this.sideways(this.headerWidth, width);
    return { left: start, top: top + this.headerTop, right: start + width, bottom: top + clientHeight };
  },

  /** Whether a point of the page is on the frame of the selected cells, by which these are moved. */
  isOnFrame({ clientX, clientY }: Point): boolean {
    const { sheet } = this;
    if (!sheet?.selectionRange.isSingleRange() || !this.canEdit) return false;
    const { left, top } = this.grid.getBoundingClientRect();
    const pane = this.paneAt(clientX - left, clientY - top);
    if (!pane) return false;
    const box = this.boxInPane(this.selectedRange, pane);
    const [x, y] = [clientX - left - box.x, clientY - top - box.y];
    const isNear = (at: number, size: number): boolean => Math.min(Math.abs(at), Math.abs(at - size)) <= frameGrip;
    const isBeside = (at: number, size: number): boolean => at >= -frameGrip && at <= size + frameGrip;
    return (isNear(x, box.w) && isBeside(y, box.h)) || (isNear(y, box.h) && isBeside(x, box.w));
  },
});
