import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { isFinger } from './fingers.ts';
import { make } from './make.ts';
import { mmPerPixel } from './SheetMetrics.ts';
import type { WorkbookView } from './WorkbookView.ts';

/** Room behind the last cells, to go on typing. */
const spareRows = 60;
const spareColumns = 12;
/** Where fingers have come to the end of the sheet, so much of the view is free to write in. */
const freeAtEnd = 0.5;
/** In pixels: what ends the sheet does not lie on the edge of the view. */
const marginAtEnd = 10;

/** How far people can scroll: an empty element is as large as the cells that they can reach. */
export class ScrollRoom {
  readonly element: HTMLElement;
  /** Where fingers take hold of rows and columns: there they don't scroll. */
  private readonly strips: readonly HTMLElement[];
  /** The furthest cell that somebody went to. */
  furthest = { row: 0, col: 0 };
  /** The greatest height that the view has had at its width. */
  private tallest = { width: 0, height: 0 };

  constructor(private readonly view: WorkbookView) {
    this.element = make('div', 'width:1px;height:1px', view.scroller);
    this.strips = [0, 1].map(() => make('div', 'position:absolute;left:0;top:0;touch-action:none', view.grid));
  }

  /** A keyboard on the screen comes and goes: the rows stay where they are. */
  private get heightWithoutKeyboard(): number {
    const { clientWidth, clientHeight } = this.view.grid;
    const { width, height } = this.tallest;
    return isFinger() && width === clientWidth ? Math.max(clientHeight, height) : clientHeight;
  }
  /** The view has another size. */
  keepHeight(): void {
    this.tallest = { width: this.view.grid.clientWidth, height: this.heightWithoutKeyboard };
  }

  get lastRow(): number {
    const { canEdit, metrics, sheet, zoom } = this.view;
    const used = Math.max(sheet?.nRowsCount ?? 0, this.furthest.row);
    // Who only reads needs no rows to write in, and fingers would lose the content among many.
    if (!canEdit) return Math.min(gc_nMaxRow0, used);
    const rows = metrics?.rows;
    const height = this.heightWithoutKeyboard / zoom;
    const end = rows?.startOf(used) ?? 0;
    const isLong = isFinger() && end > height;
    return Math.min(gc_nMaxRow0, isLong ? rows!.indexAt(end + height * freeAtEnd) : used + spareRows);
  }

  get lastColumn(): number {
    return Math.min(gc_nMaxCol0, Math.max(this.view.sheet?.nColsCount ?? 0, this.furthest.col) + spareColumns);
  }

  /** Whoever comes to the end of what can be scrolled to finds more rows and columns there. */
  goOnFrom(row: number, col: number): void {
    if (row <= this.lastRow - 5 && col <= this.lastColumn - 2) return;
    this.furthest = { row: Math.max(row, this.furthest.row), col: Math.max(col, this.furthest.col) };
    this.resize();
  }

  resize(): void {
    const { drawings, grid, headerTop, headerWidth, metrics, rowScroll, scroller, zoom } = this.view;
    if (!metrics) return;
    const { x, y } = drawings?.farCorner(metrics) ?? { x: 0, y: 0 };
    const end = (cells: number, drawings: number): number =>
      Math.max(cells, drawings / mmPerPixel + marginAtEnd) * zoom;
    const width = end(metrics.columns.startOf(this.lastColumn + 1), x) + headerWidth;
    const height = end(metrics.rows.startOf(this.lastRow + 1), y) + headerTop;
    this.element.style.width = `${Math.max(width, grid.clientWidth)}px`;
    rowScroll.setHeight(Math.max(height, this.heightWithoutKeyboard));
    const [above, before] = this.strips;
    for (const strip of this.strips) strip.style.display = isFinger() ? '' : 'none';
    Object.assign(above!.style, { width: '100%', height: `${headerTop}px` });
    Object.assign(before!.style, { width: `${headerWidth}px`, height: '100%' });
    const { isRightToLeft } = metrics;
    Object.assign(before!.style, isRightToLeft ? { left: 'auto', right: '0' } : { left: '0', right: 'auto' });
    scroller.style.direction = isRightToLeft ? 'rtl' : 'ltr';
  }

  /** A bar that the workbook does without lies behind the edge of the grid: fingers and wheels scroll all the same. */
  showScrollBars(): void {
    const { scroller, workbook } = this.view;
    const { style, offsetWidth, offsetHeight, clientLeft, clientWidth, clientHeight } = scroller;
    const hasVertical = workbook?.showVerticalScroll !== false;
    // From right to left it stands on the left.
    style.left = hasVertical ? '0' : `${-clientLeft}px`;
    style.right = hasVertical ? '0' : `${clientLeft + clientWidth - offsetWidth}px`;
    style.bottom = workbook?.showHorizontalScroll === false ? `${clientHeight - offsetHeight}px` : '0';
  }
}
