import { KweBrowser } from '../../common/base/browser.ts';
import { g_fontManager } from '../../common/base/globals.ts';
import { CGraphics } from '../../common/graphics/canvas/CGraphics.ts';
import { columnName } from '../base/columnNames.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { CellEditor } from './CellEditor.ts';
import { drawSheet, inMillimetres, mmPerPixel } from './drawSheet.ts';
import { make } from './make.ts';
import { SheetDrawings } from './SheetDrawings.ts';
import { SheetMetrics } from './SheetMetrics.ts';
import { SheetTabs } from './SheetTabs.ts';

const headerHeight = 20;
const headerColor = '#f5f5f5';
const headerSelected = '#d6e3f8';
const lineColor = '#c8c8c8';
const accent = '#2a6fdb';
/** Room behind the last cells, to go on typing. */
const spareRows = 60;
const spareColumns = 12;
/** Browsers know no higher elements. */
const highest = 15_000_000;

/** What the view tells its editor. */
export interface WorkbookListener {
  onSelection(): void;
  onZoom(percent: number): void;
  canEdit(): boolean;
  /** Loads pictures; `onArrival` runs as they come. */
  showPictures(names: readonly string[], onArrival: () => void): void;
  /** Runs an edit as one step to undo. */
  edit(action: () => void): void;
}

/** A part of the sheet on the screen: the frozen rows and columns stand still, the others scroll. */
interface Pane {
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

/** Shows one sheet of a workbook. The browser scrolls an empty element over the canvas, so that fingers feel at home. */
export class WorkbookView {
  readonly editor: CellEditor;
  private readonly canvas: HTMLCanvasElement;
  private readonly overlay: HTMLCanvasElement;
  private readonly scroller: HTMLElement;
  private readonly room: HTMLElement;
  private readonly grid: HTMLElement;
  private readonly tabs: SheetTabs;
  private metrics: SheetMetrics | null = null;
  private drawings: SheetDrawings | null = null;
  private readonly knownDrawings = new WeakMap<Worksheet, SheetDrawings>();
  private zoom = 1;
  private isPending = false;
  private dragStart: Range | null = null;
  workbook: Workbook | null = null;

  constructor(
    parent: HTMLElement,
    private readonly listener: WorkbookListener,
  ) {
    const root = make('div', 'position:absolute;inset:0;display:flex;flex-direction:column;background:#fff', parent);
    this.editor = new CellEditor(root, this);
    this.grid = make('div', 'position:relative;flex:1;min-height:0;overflow:hidden', root);
    this.canvas = make('canvas', 'position:absolute;left:0;top:0;width:100%;height:100%', this.grid);
    this.overlay = make('canvas', 'position:absolute;left:0;top:0;width:100%;height:100%', this.grid);
    this.scroller = make('div', 'position:absolute;inset:0;overflow:auto;outline:none', this.grid);
    this.scroller.tabIndex = 0;
    this.room = make('div', 'width:1px;height:1px', this.scroller);
    this.editor.attach(this.grid);
    this.tabs = new SheetTabs(root, (index) => this.showSheet(index));
    this.scroller.addEventListener('scroll', () => {
      this.editor.place();
      this.requestPaint();
    });
    this.listen();
    new ResizeObserver(() => this.resize()).observe(this.grid);
  }

  get sheet(): Worksheet | null {
    return this.metrics?.sheet ?? null;
  }
  get canEdit(): boolean {
    return this.listener.canEdit();
  }
  edit(action: () => void): void {
    this.listener.edit(action);
    this.refresh();
  }

  open(workbook: Workbook): void {
    this.workbook = workbook;
    this.tabs.fill(workbook);
    this.showSheet(workbook.getActive());
  }

  showSheet(index: number): void {
    const { workbook } = this;
    if (!workbook?.getWorksheet(index)) return;
    this.editor.close(true);
    workbook.setActive(index);
    this.metrics = new SheetMetrics(workbook.getActiveWs()!);
    this.drawings = this.drawingsOf(this.metrics.sheet);
    this.tabs.select(index);
    const scale = this.metrics.sheet.getSheetView().zoomScale;
    this.resizeRoom();
    this.scroller.scrollTo(0, 0);
    if (scale && !this.isNarrow) this.setZoom(scale);
    this.onSelection();
  }

  private drawingsOf(sheet: Worksheet): SheetDrawings {
    let drawings = this.knownDrawings.get(sheet);
    if (drawings) return drawings;
    drawings = new SheetDrawings(sheet);
    this.knownDrawings.set(sheet, drawings);
    this.listener.showPictures(Object.keys(drawings.pictures), () => this.requestPaint());
    return drawings;
  }

  /** The cells have changed: their sizes too, maybe. */
  refresh(): void {
    if (this.metrics) this.metrics = new SheetMetrics(this.metrics.sheet);
    this.resizeRoom();
    this.requestPaint();
    this.editor.showValue();
  }

  // Size and zoom

  private get isNarrow(): boolean {
    return this.grid.clientWidth < 600;
  }
  get zoomPercent(): number {
    return Math.round(this.zoom * 100);
  }
  setZoom(percent: number): void {
    this.zoom = Math.min(5, Math.max(0.1, percent / 100));
    this.resizeRoom();
    this.requestPaint();
    this.listener.onZoom(this.zoomPercent);
  }

  resize(): void {
    const { clientWidth, clientHeight } = this.grid;
    const ratio = KweBrowser.retinaPixelRatio;
    for (const canvas of [this.canvas, this.overlay]) {
      canvas.width = Math.round(clientWidth * ratio);
      canvas.height = Math.round(clientHeight * ratio);
    }
    this.resizeRoom();
    this.requestPaint();
  }

  /** The columns with the numbers of the rows. */
  private get headerWidth(): number {
    const last = this.metrics ? Math.min(gc_nMaxRow0, this.lastRow) : 100;
    return this.hasHeaders ? 14 + 8 * Math.max(2, String(last + 1).length) : 0;
  }
  private get headerTop(): number {
    return this.hasHeaders ? headerHeight : 0;
  }
  private get hasHeaders(): boolean {
    return this.sheet?.getSheetView().kwe_getShowRowColHeaders() ?? true;
  }
  private get lastRow(): number {
    return Math.min(gc_nMaxRow0, (this.sheet?.nRowsCount ?? 0) + spareRows);
  }

  private resizeRoom(): void {
    const { metrics, zoom } = this;
    if (!metrics) return;
    const lastColumn = Math.min(gc_nMaxCol0, metrics.sheet.nColsCount + spareColumns);
    const width = metrics.columns.startOf(lastColumn + 1) * zoom + this.headerWidth;
    const height = metrics.rows.startOf(this.lastRow + 1) * zoom + this.headerTop;
    this.room.style.width = `${Math.max(width, this.grid.clientWidth)}px`;
    this.room.style.height = `${Math.min(highest, Math.max(height, this.grid.clientHeight))}px`;
  }

  // Places

  private get frozen(): { row: number; col: number } {
    const cell = this.sheet?.getSheetView().pane?.topLeftFrozenCell;
    return { row: cell?.getRow0() ?? 0, col: cell?.getCol0() ?? 0 };
  }

  private panes(): Pane[] {
    const { metrics, zoom, headerWidth, headerTop } = this;
    if (!metrics) return [];
    const { row, col } = this.frozen;
    const { rows, columns } = metrics;
    const width = this.grid.clientWidth;
    const height = this.grid.clientHeight;
    const splitX = headerWidth + columns.startOf(col) * zoom;
    const splitY = headerTop + rows.startOf(row) * zoom;
    const scrollX = this.scroller.scrollLeft / zoom;
    const scrollY = this.scroller.scrollTop / zoom;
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
        columns.indexAt(x + (right - left) / zoom),
        rows.indexAt(y + (bottom - top) / zoom),
      );
      return { cells, left, top, width: right - left, height: bottom - top, x, y };
    };
    return [pane(false, false), pane(false, true), pane(true, false), pane(true, true)].filter((one) => one !== null);
  }

  /** Where some cells stand in the view, as far as a pane shows them. */
  boxInView(range: Range): { x: number; y: number; w: number; h: number } | null {
    const { metrics, zoom } = this;
    if (!metrics) return null;
    const pane = this.panes().findLast(({ cells }) => cells.contains(range.c1, range.r1)) ?? this.panes()[0];
    if (!pane) return null;
    const { x, y, w, h } = metrics.boxOf(range);
    return { x: pane.left + (x - pane.x) * zoom, y: pane.top + (y - pane.y) * zoom, w: w * zoom, h: h * zoom };
  }

  private cellAt(event: MouseEvent): Range | null {
    const { left, top } = this.grid.getBoundingClientRect();
    const [x, y] = [event.clientX - left, event.clientY - top];
    const pane = this.panes().findLast(
      (one) => x >= one.left && y >= one.top && x < one.left + one.width && y < one.top + one.height,
    );
    if (!pane || !this.metrics) return null;
    return this.metrics.cellAt(pane.x + (x - pane.left) / this.zoom, pane.y + (y - pane.top) / this.zoom);
  }

  // Selection

  get activeCell(): Range {
    const { row, col } = this.sheet!.selectionRange.activeCell;
    return this.metrics!.wholeCell(row, col);
  }

  select(range: Range, isExtending = false): void {
    const { sheet } = this;
    if (!sheet) return;
    const { selectionRange } = sheet;
    if (isExtending) {
      const { row, col } = selectionRange.activeCell;
      const [own] = selectionRange.ranges;
      own!.assign2(this.metrics!.wholeCell(row, col));
      own!.union2(range);
      for (const { bbox } of sheet.mergeManager.get(own!).all) own!.union2(bbox);
    } else selectionRange.assign2(range);
    this.onSelection();
  }

  private onSelection(): void {
    this.editor.showValue();
    this.requestPaint();
    this.listener.onSelection();
  }

  /** Moves the active cell, over hidden rows and columns. */
  move(rows: number, columns: number, isExtending = false): void {
    const { sheet, metrics } = this;
    if (!sheet || !metrics) return;
    const [range] = sheet.selectionRange.ranges;
    const from = isExtending ? this.movingEnd(range!) : this.activeCell;
    const step = (start: number, end: number, by: number, last: number, sizeOf: (index: number) => number): number => {
      if (by === 0) return start;
      let next = (by > 0 ? end : start) + by;
      while (next > 0 && next < last && sizeOf(next) === 0) next += Math.sign(by);
      return Math.min(last, Math.max(0, next));
    };
    const row = step(from.r1, from.r2, rows, gc_nMaxRow0, (index) => metrics.rows.sizeOf(index));
    const column = step(from.c1, from.c2, columns, gc_nMaxCol0, (index) => metrics.columns.sizeOf(index));
    const next = metrics.wholeCell(row, column);
    this.select(next, isExtending);
    this.reveal(next);
  }

  /** The corner of the selection that is opposite of the active cell. */
  private movingEnd(range: Range): Range {
    const { row, col } = this.sheet!.selectionRange.activeCell;
    const r = row === range.r1 ? range.r2 : range.r1;
    const c = col === range.c1 ? range.c2 : range.c1;
    return new Range(c, r, c, r);
  }

  /** Scrolls as little as it takes to see a cell. */
  reveal(range: Range): void {
    const { metrics, zoom, scroller } = this;
    if (!metrics) return;
    const { row, col } = this.frozen;
    const box = metrics.boxOf(range);
    const startX = metrics.columns.startOf(col);
    const startY = metrics.rows.startOf(row);
    const width = this.grid.clientWidth - this.headerWidth - startX * zoom - 16;
    const height = this.grid.clientHeight - this.headerTop - startY * zoom - 16;
    const along = (from: number, size: number, scroll: number, room: number): number => {
      if (from < scroll) return from;
      return from + size > scroll + room ? Math.max(0, Math.min(from, from + size - room)) : scroll;
    };
    if (range.c1 >= col) {
      scroller.scrollLeft = along((box.x - startX) * zoom, box.w * zoom, scroller.scrollLeft, width);
    }
    if (range.r1 >= row) {
      scroller.scrollTop = along((box.y - startY) * zoom, box.h * zoom, scroller.scrollTop, height);
    }
  }

  // Painting

  requestPaint(): void {
    if (this.isPending) return;
    this.isPending = true;
    requestAnimationFrame(() => {
      this.isPending = false;
      this.paint();
    });
  }

  private paint(): void {
    const { metrics, zoom } = this;
    const context = this.canvas.getContext('2d');
    if (!metrics || !context || this.canvas.width === 0) return;
    const ratio = KweBrowser.retinaPixelRatio;
    const scale = zoom * ratio;
    context.setTransform(1, 0, 0, 1, 0, 0);
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, this.canvas.width, this.canvas.height);
    const isGridShown = metrics.sheet.getSheetView().kwe_getShowGridLines();
    for (const pane of this.panes()) {
      const graphics = new CGraphics();
      const { width, height } = this.canvas;
      graphics.init(context, width, height, (width / scale) * mmPerPixel, (height / scale) * mmPerPixel);
      graphics.m_oFontManager = g_fontManager;
      context.save();
      context.setTransform(1, 0, 0, 1, 0, 0);
      context.beginPath();
      context.rect(pane.left * ratio, pane.top * ratio, pane.width * ratio, pane.height * ratio);
      context.clip();
      graphics.forgetStyles();
      // The corner of the sheet is the origin, for cells and for drawings.
      const origin = graphics.m_oCoordTransform;
      origin.tx = (pane.left - pane.x * zoom) * ratio;
      origin.ty = (pane.top - pane.y * zoom) * ratio;
      graphics.transform(1, 0, 0, 1, 0, 0);
      drawSheet(graphics, metrics, pane.cells, { isGridShown });
      this.drawings?.draw(graphics, metrics, inMillimetres(metrics.boxOf(pane.cells)));
      context.restore();
    }
    this.paintHeaders(context, ratio);
    this.paintSelection(ratio);
  }

  private paintHeaders(context: CanvasRenderingContext2D, ratio: number): void {
    const { metrics, zoom, headerWidth, headerTop, grid } = this;
    if (!metrics || !this.hasHeaders) return;
    const { clientWidth: width, clientHeight: height } = grid;
    const { ranges } = metrics.sheet.selectionRange;
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    context.font = '12px Arial, sans-serif';
    context.textAlign = 'center';
    context.textBaseline = 'middle';
    const cell = (x: number, y: number, w: number, h: number, text: string, isSelected: boolean): void => {
      context.save();
      context.beginPath();
      context.rect(x, y, w, h);
      context.clip();
      context.fillStyle = isSelected ? headerSelected : headerColor;
      context.fillRect(x, y, w, h);
      context.strokeStyle = lineColor;
      context.strokeRect(x - 0.5, y - 0.5, w, h);
      context.fillStyle = '#444444';
      context.fillText(text, x + w / 2, y + h / 2 + 1);
      context.restore();
    };
    for (const { cells, left, top, x, y } of this.panes()) {
      for (let column = cells.c1; column <= cells.c2; column++) {
        const size = metrics.columns.sizeOf(column) * zoom;
        const start = left + (metrics.columns.startOf(column) - x) * zoom;
        const isSelected = ranges.some(({ c1, c2 }) => column >= c1 && column <= c2);
        if (size > 0) cell(start, 0, size, headerTop, columnName(column), isSelected);
      }
      for (let row = cells.r1; row <= cells.r2; row++) {
        const size = metrics.rows.sizeOf(row) * zoom;
        const start = top + (metrics.rows.startOf(row) - y) * zoom;
        const isSelected = ranges.some(({ r1, r2 }) => row >= r1 && row <= r2);
        if (size > 0) cell(0, start, headerWidth, size, String(row + 1), isSelected);
      }
    }
    cell(0, 0, headerWidth, headerTop, '', false);
    context.fillStyle = lineColor;
    context.fillRect(headerWidth - 1, 0, 1, height);
    context.fillRect(0, headerTop - 1, width, 1);
    const { row, col } = this.frozen;
    context.fillStyle = '#808080';
    if (col > 0) context.fillRect(headerWidth + metrics.columns.startOf(col) * zoom - 1, 0, 1, height);
    if (row > 0) context.fillRect(0, headerTop + metrics.rows.startOf(row) * zoom - 1, width, 1);
  }

  private paintSelection(ratio: number): void {
    const context = this.overlay.getContext('2d');
    const { metrics, zoom } = this;
    if (!context || !metrics) return;
    context.setTransform(1, 0, 0, 1, 0, 0);
    context.clearRect(0, 0, this.overlay.width, this.overlay.height);
    const active = this.activeCell;
    for (const pane of this.panes()) {
      context.save();
      context.setTransform(ratio, 0, 0, ratio, 0, 0);
      context.beginPath();
      context.rect(pane.left, pane.top, pane.width, pane.height);
      context.clip();
      const inPane = (range: Range): [number, number, number, number] => {
        const { x, y, w, h } = metrics.boxOf(range);
        return [pane.left + (x - pane.x) * zoom, pane.top + (y - pane.y) * zoom, w * zoom, h * zoom];
      };
      for (const range of metrics.sheet.selectionRange.ranges) {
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
      context.restore();
    }
  }

  // Pointer and keys

  private listen(): void {
    const { scroller } = this;
    scroller.addEventListener('pointerdown', (event) => {
      if (event.pointerType === 'touch' || event.button !== 0) return;
      const cell = this.cellAt(event);
      if (!cell) return;
      this.editor.close(true);
      this.select(cell, event.shiftKey);
      this.dragStart = cell;
      scroller.setPointerCapture(event.pointerId);
    });
    scroller.addEventListener('pointermove', (event) => {
      const cell = this.dragStart && this.cellAt(event);
      if (cell) this.select(cell, true);
    });
    scroller.addEventListener('pointerup', () => {
      this.dragStart = null;
    });
    // A finger that scrolls makes no click.
    scroller.addEventListener('click', (event) => {
      if ((event as PointerEvent).pointerType !== 'touch') return;
      const cell = this.cellAt(event);
      if (!cell) return;
      const isAgain = this.activeCell.isEqual(cell) && this.sheet!.selectionRange.isSingleRange();
      this.editor.close(true);
      this.select(cell);
      if (isAgain) this.editor.open();
    });
    scroller.addEventListener('dblclick', () => this.editor.open());
    scroller.addEventListener('wheel', (event) => this.onWheel(event), { passive: false });
    scroller.addEventListener('keydown', (event) => this.editor.onGridKey(event));
  }

  private onWheel(event: WheelEvent): void {
    if (!event.ctrlKey && !event.metaKey) return;
    event.preventDefault();
    this.setZoom(this.zoomPercent * (event.deltaY < 0 ? 1.1 : 1 / 1.1));
  }

  focus(): void {
    this.scroller.focus({ preventScroll: true });
  }
}
