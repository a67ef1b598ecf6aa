import { KweBrowser } from '../../common/base/browser.ts';
import { c_oKweDefinedNameReason } from '../../common/base/codes/definedNames.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import { onSurfacesLost } from '../../common/fonts/surfaces.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { quoted } from '../calculation/rewriteFormula.ts';
import { ChartFrames } from '../charts/ChartFrames.ts';
import { refreshCharts } from '../charts/refreshCharts.ts';
import { ControlPointer } from '../controls/ControlPointer.ts';
import { DrawingObjects } from '../drawings/DrawingObjects.ts';
import { refreshLinkedTexts } from '../drawings/linkedTexts.ts';
import { ShownDrawings } from '../drawings/ShownDrawings.ts';
import type { HistorySelection } from '../history/SpreadsheetHistory.ts';
import { checkDefName, editDefinesNames } from '../names/definedNames.ts';
import { kwe_CDefName } from '../names/kwe_CDefName.ts';
import type { Refreshing } from '../pivots/refreshPivots.ts';
import { canOpenCell, isCellOpen } from '../protection/protectedRanges.ts';
import { foldGroup, type OutlineGroup, showLevels } from '../sheet/lines/outline.ts';
import type { Hyperlink } from '../sheet/links/Hyperlink.ts';
import { linkOfCell } from '../sheet/links/linkOfCell.ts';
import { findPlace } from '../sheet/links/linkPlace.ts';
import { SelectionRange } from '../sheet/ranges/SelectionRange.ts';
import { cellOfName } from '../sheet/SheetViewSettings.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { SlicerPointer } from '../slicers/SlicerPointer.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { CellBar } from './CellBar.ts';
import { CellEditor } from './CellEditor.ts';
import { CommentMarks } from './CommentMarks.ts';
import { EntryHelp } from './EntryHelp.ts';
import { EntryNotices } from './EntryNotices.ts';
import { FillButton } from './FillButton.ts';
import { FillHandle, type FillStep } from './FillHandle.ts';
import { FilterButtons } from './FilterButtons.ts';
import { FoldButtons } from './FoldButtons.ts';
import type { GridMark } from './GridMark.ts';
import { GrownMark } from './GrownMark.ts';
import { MovedFrame } from './MovedFrame.ts';
import { make } from './make.ts';
import { OutlineMark } from './OutlineMark.ts';
import { PageBreaks } from './PageBreaks.ts';
import { RowScroll } from './RowScroll.ts';
import { ScrollRoom } from './ScrollRoom.ts';
import { SelectionHandles } from './SelectionHandles.ts';
import { SheetMetrics } from './SheetMetrics.ts';
import { SheetPointer } from './SheetPointer.ts';
import { SheetTabs } from './SheetTabs.ts';
import { SheetZoom } from './SheetZoom.ts';
import { scrollStep } from './scrollStep.ts';
import { onSheetKey } from './sheetKeys.ts';
import { fitChangedRows, widenForNumbers } from './trackSizes.ts';
import { viewEntries } from './viewEntries.ts';
import { viewPainting } from './viewPainting.ts';
import { type Hit, type Point, viewPlaces } from './viewPlaces.ts';
import { viewSelection } from './viewSelection.ts';
import type { WorkbookListener } from './WorkbookListener.ts';

const headerHeight = 20;
/** Formulas may wait for a name that the workbook gets. */
const givable: readonly number[] = [c_oKweDefinedNameReason.OK, c_oKweDefinedNameReason.NameReserved];

const groups = [viewPlaces, viewSelection, viewEntries, viewPainting] as const;
export interface WorkbookView extends MethodsIn<typeof groups> {}

/** Shows one sheet of a workbook. The browser scrolls an empty element over the canvas, so that fingers feel at home. */
export class WorkbookView {
  readonly cellBar: CellBar;
  readonly editor: CellEditor;
  readonly canvas: HTMLCanvasElement;
  readonly overlay: HTMLCanvasElement;
  readonly scroller: HTMLElement;
  readonly room: ScrollRoom;
  readonly rowScroll: RowScroll;
  readonly grid: HTMLElement;
  private readonly tabs: SheetTabs;
  private readonly pointer: SheetPointer;
  readonly handles: SelectionHandles;
  readonly movedFrame = new MovedFrame(this);
  readonly fillHandle = new FillHandle(this);
  readonly fillButton = new FillButton(this);
  readonly grownMark = new GrownMark(this);
  readonly entryNotices = new EntryNotices(this);
  readonly outline = new OutlineMark(this);
  readonly entryHelp: EntryHelp;
  private readonly comments: CommentMarks;
  readonly filterButtons = new FilterButtons(this);
  readonly marks: GridMark[] = [
    new PageBreaks(this),
    this.outline,
    this.filterButtons,
    new FoldButtons(this),
    this.movedFrame,
    this.fillHandle,
    this.fillButton,
    this.grownMark,
  ];
  metrics: SheetMetrics | null = null;
  drawings: ShownDrawings | null = null;
  private readonly knownDrawings = new WeakMap<Worksheet, ShownDrawings>();
  /** The drawings over the cells, as people select and change them. */
  readonly objectRender: DrawingObjects;
  /** The cells of the selected chart. */
  readonly chartFrames: ChartFrames;
  readonly controls = new ControlPointer(this);
  readonly slicers: SlicerPointer;
  private readonly places = new WeakMap<Worksheet, readonly [left: number, top: number]>();
  zoom = 1;
  readonly sheetZoom = new SheetZoom(this);
  isPending = false;
  /** The cells and the drawings look different now. */
  isStale = true;
  /** The line that shows the size which is being dragged, in pixels of the grid. */
  sizeGuide: { isColumn: boolean; at: number } | null = null;
  /** The column in which a line of entries began that Tab parts. */
  lineStart: number | null = null;
  /** The column or the row in which the keys came into a merged cell: behind it they go on there. */
  wayThrough: { readonly isColumn: boolean; readonly at: number } | null = null;
  /** The active cell was hidden already when somebody went there. */
  isHiddenMeant = false;
  workbook: Workbook | null = null;

  constructor(
    parent: HTMLElement,
    readonly listener: WorkbookListener,
  ) {
    const root = make('div', 'position:absolute;inset:0;display:flex;flex-direction:column;background:#fff', parent);
    this.cellBar = new CellBar(root, this);
    this.editor = new CellEditor(root, this);
    // Clipped, it can't be scrolled either, as browsers else do to show what is typed.
    const clipped = 'overflow:hidden;overflow:clip';
    this.grid = make('div', `position:relative;flex:1;min-height:0;outline:none;${clipped}`, root);
    // Who taps a header or beside a handle goes on with the keys, too.
    this.grid.tabIndex = -1;
    this.grid.addEventListener('focus', () => this.focus());
    this.canvas = make('canvas', 'position:absolute;left:0;top:0;width:100%;height:100%', this.grid);
    this.overlay = make('canvas', 'position:absolute;left:0;top:0;width:100%;height:100%', this.grid);
    this.scroller = make(
      'div',
      'position:absolute;inset:0;overflow:auto;outline:none;touch-action:pan-x pan-y',
      this.grid,
    );
    this.scroller.tabIndex = 0;
    this.scroller.setAttribute('aria-label', translateManager.getValue('Sheet'));
    this.scroller.setAttribute('role', 'region');
    this.room = new ScrollRoom(this);
    this.handles = new SelectionHandles(this);
    this.entryHelp = new EntryHelp(this);
    this.comments = new CommentMarks(this);
    this.marks.push(this.entryHelp, this.comments);
    this.editor.attach(this.grid);
    this.marks.push(this.editor.frames);
    this.objectRender = new DrawingObjects(this);
    this.slicers = new SlicerPointer(this, listener);
    this.chartFrames = new ChartFrames(this);
    this.marks.push(this.chartFrames, this.objectRender, this.controls);
    this.tabs = new SheetTabs(root, {
      choose: (index, isEnd) => {
        const sheet = isEnd ? this.workbook?.getWorksheet(index) : null;
        if (!sheet || !this.editor.referUpTo(sheet)) this.showSheet(index);
        this.focus();
      },
      openMenu: (index, x, y) => listener.onTabMenu(index, x, y),
      rename: (index) => listener.onTabRename(index),
      add: () => {
        listener.addSheet();
        this.focus();
      },
    });
    this.rowScroll = new RowScroll(this.scroller, this.room.element);
    this.scroller.addEventListener('scroll', () => {
      this.editor.follow();
      this.requestPaint();
    });
    this.pointer = new SheetPointer(this);
    this.scroller.addEventListener('keydown', (event) => onSheetKey(this, event));
    this.scroller.addEventListener('focus', () => this.editor.wait());
    new ResizeObserver(() => this.isAsLarge() || this.resize()).observe(this.grid);
    onSurfacesLost(() => this.requestPaint());
  }

  get sheet(): Worksheet | null {
    return this.metrics?.sheet ?? null;
  }
  /** A sheet that is one chart has no cells to edit. */
  get canEdit(): boolean {
    return this.listener.canEdit() && !this.sheet?.isChart;
  }
  /** The same for who is about to edit them: he may hear why he can't. */
  mayEdit(): boolean {
    return this.listener.mayChange() && this.canEdit;
  }
  /** Runs a command of cells. It finds what is still being typed in its place, or doesn't run: that can't go there. */
  edit(action: () => void): boolean {
    return !this.sheet?.isChart && this.editor.close(true) && this.change(action);
  }
  /** Changes something, whatever is being typed. */
  change(action: () => void): boolean {
    const isStep = this.listener.edit(() => {
      const views = new Map(this.workbook?.aWorksheets.map((sheet) => [sheet, sheet.getActiveNamedSheetViewId()]));
      action();
      for (const sheet of this.workbook?.aWorksheets ?? []) {
        sheet.followHeaders();
        // What everybody has is changed outside of views: the person comes back to the own one, and filters there.
        if (sheet.getActiveNamedSheetViewId()) sheet.followNamedSheetView();
        else if (views.get(sheet)) sheet.setActiveNamedSheetView(views.get(sheet)!);
      }
    });
    this.refresh();
    return isStep;
  }

  /** Whether a cell can be changed. People hear why not, or are asked for a password. */
  mayType(cell = this.activeCell): boolean {
    const { sheet } = this;
    if (sheet?.isIntersectionOtherUserProtectedRanges(cell)) return this.allows(c_oKweError.ID.UserProtectedRange);
    if (!sheet?.getSheetProtection()) return true;
    const { r1, c1 } = cell;
    if (isCellOpen(sheet, r1, c1)) return true;
    if (canOpenCell(sheet, r1, c1)) this.listener.onProtectedCell();
    else this.allows(c_oKweError.ID.ProtectedSheet);
    return false;
  }

  /** Whether something can be done, by the answer of the sheet. People hear why not. */
  allows(error: number): boolean {
    if (error === c_oKweError.ID.No) return true;
    this.listener.onRefusal(error);
    return false;
  }

  /** Lets columns follow what they hold after a change, as a part of it. */
  fitColumns(cells: Range, isForAll = false, sheet = this.sheet): void {
    if (!this.metrics || !sheet) return;
    const isShown = sheet === this.metrics.sheet;
    const isChanged = widenForNumbers(isShown ? this.metrics : new SheetMetrics(sheet), cells, isForAll);
    if (isShown && isChanged) this.metrics = new SheetMetrics(sheet);
  }
  /** The same for rows. */
  fitRows({ r1, r2 }: Range): void {
    if (this.metrics) fitChangedRows(this.metrics, r1, r2);
  }
  /** Whole columns bring their widths: rows fit what is in them only by these. */
  fitCells(cells: Range, areWidthsNew = cells.getHeight() > gc_nMaxRow0): void {
    if (areWidthsNew && this.metrics) this.metrics = new SheetMetrics(this.metrics.sheet);
    this.fitColumns(cells);
    this.fitRows(cells);
  }

  /** Until there is a workbook, browsers would hand over empty cells with each picture of the interface. */
  showCells(areShown: boolean): void {
    for (const canvas of [this.canvas, this.overlay]) canvas.style.visibility = areShown ? '' : 'hidden';
  }

  open(workbook: Workbook): void {
    this.showCells(true);
    this.editor.close(false);
    this.workbook = workbook;
    this.tabs.fill(workbook, this.listener.canEdit());
    this.showSheet(workbook.getActive());
  }

  /** Sheets were added, taken away, moved or renamed. */
  sheetsChanged(): void {
    const { workbook } = this;
    if (!workbook) return;
    this.tabs.fill(workbook, this.listener.canEdit());
    if (workbook.getActiveWs() !== this.sheet) this.showSheet(workbook.getActive());
    else {
      this.tabs.select(workbook.getActive());
      this.refresh();
    }
  }

  /** Shows what a step of the history has changed, with the selection of that time. */
  afterHistory(selection: HistorySelection | null): void {
    const { workbook } = this;
    const known = selection instanceof SelectionRange ? selection : null;
    const sheet = known?.worksheet;
    const isThere = sheet && workbook?.aWorksheets.includes(sheet) && !sheet.getHidden();
    if (known && workbook && isThere) {
      sheet.selectionRange = known.clone();
      workbook.setActive(sheet.getIndex());
    }
    this.isHiddenMeant = false;
    this.sheetsChanged();
    this.grownMark.end();
    const isOfDrawings = this.objectRender.texts.afterHistory(selection);
    if (isThere && !isOfDrawings && !this.objectRender.isActive) this.reveal(this.activeCell);
  }

  showNextSheet(step: 1 | -1): void {
    const sheets = this.workbook?.aWorksheets ?? [];
    let index = (this.sheet?.getIndex() ?? 0) + step;
    while (sheets[index]?.getHidden()) index += step;
    this.showSheet(index);
  }

  /** Marks the sheets from the shown one to another, whose cells a formula names together. */
  markSheetsTo(end: Worksheet | null): void {
    if (this.sheet) this.tabs.select(this.sheet.getIndex(), end?.getIndex());
  }

  /** Shows another sheet. `isHiddenMeant`: its active cell stays so, though it may be hidden. */
  showSheet(index: number, isHiddenMeant = false): void {
    const { workbook } = this;
    if (!workbook?.getWorksheet(index)) return;
    // A formula may name cells of another sheet.
    if (!this.editor.canRefer() && !this.editor.close(true)) return;
    if (this.sheet) this.places.set(this.sheet, [this.scroller.scrollLeft, this.scrollY]);
    this.keepPlace();
    this.sheetZoom.leaveSheet();
    workbook.setActive(index);
    // An undone step may have led here.
    this.refreshDrawings(workbook.getActiveWs()!);
    this.metrics = new SheetMetrics(workbook.getActiveWs()!);
    this.metrics.sheet.selectionRange.takeJoined();
    this.isHiddenMeant = isHiddenMeant;
    this.leaveHidden();
    this.room.furthest = { row: 0, col: 0 };
    this.drawings = this.drawingsOf(this.metrics.sheet);
    this.tabs.select(index);
    this.room.resize();
    this.sheetZoom.takeSheet(this.metrics.sheet);
    const place = this.places.get(this.metrics.sheet);
    if (place) [this.scroller.scrollLeft, this.scrollY] = place;
    else this.goToKeptPlace();
    this.room.showScrollBars();
    this.onSelection();
    this.editor.onSheet();
  }

  /** Files say where somebody has left a sheet. */
  private goToKeptPlace(): void {
    const { sheet, columns, rows } = this.metrics!;
    const { pane, topLeftCell } = sheet.getSheetView();
    const { row, col } = cellOfName(pane?.topLeftCell ?? '') ?? topLeftCell ?? { row: 0, col: 0 };
    const { frozen } = this;
    // On a small screen fewer cells stand still than the file says: the others are seen first.
    const held = sheet.getFrozen();
    this.room.furthest = { row, col };
    this.room.resize();
    this.scrollX = col > held.col ? (columns.startOf(col) - columns.startOf(frozen.col)) * this.zoom : 0;
    this.scrollY = row > held.row ? (rows.startOf(row) - rows.startOf(frozen.row)) * this.zoom : 0;
  }
  keepPlace(): void {
    const [main] = this.panes();
    if (!this.sheet || !main || !this.canEdit) return;
    // Whoever sees where cells begin sees what is hidden there, too, once it comes back.
    const { c1, r1, c2, r2 } = main.cells;
    const cells = new Range(this.scrollX && c1, this.scrollY && r1, c2, r2);
    const { pane, topLeftCell: first } = this.sheet.getSheetView();
    const held = this.sheet.getFrozen();
    const seen = this.sheet.generateTopLeftCellFromRange(cells);
    // What stands still begins where it did when somebody froze it, and so do the first parts of a window that was merely split.
    const split = pane?.isInit() ? null : pane;
    const row = (held.row || split?.ySplit ? first : seen)?.row ?? 0;
    const col = (held.col || split?.xSplit ? first : seen)?.col ?? 0;
    this.sheet.setTopLeftCell(row || col ? new CellBase(row, col) : null);
    // On a large screen, what stands still there would be seen twice.
    if (pane) pane.topLeftCell = new CellBase(Math.max(held.row, cells.r1), Math.max(held.col, cells.c1)).getName();
  }

  /** Somebody holds something with the pointer. */
  get isHolding(): boolean {
    return this.pointer.isHolding || this.objectRender.pointer.isHolding;
  }

  /** Runs changes of others. They answer where cells are now: people go on seeing the same ones at the same place. */
  takeChanges(run: () => (sheet: Worksheet, range: Range) => Range | null): void {
    const { sheet } = this;
    const first = this.panes()[0]?.cells;
    const placeOf = run();
    this.sheetsChanged();
    const isShown = first !== undefined && sheet !== null && this.sheet === sheet;
    const now = isShown && placeOf(sheet, new Range(0, first.r1, gc_nMaxCol0, first.r1));
    const { rows } = this.metrics!;
    const step = now ? rows.startOf(now.r1) - rows.startOf(first.r1) : 0;
    if (step) this.scrollY += step * this.zoom;
    this.editor.follow();
  }

  drawingsOf(sheet: Worksheet): ShownDrawings {
    const known = this.knownDrawings.get(sheet);
    if (known?.isOf(sheet)) return known;
    const drawings = new ShownDrawings(sheet);
    // What was seen so far doesn't go while fonts are asked for.
    drawings.hasFonts = known?.hasFonts ?? false;
    this.knownDrawings.set(sheet, drawings);
    this.listener.showPictures(drawings.pictures, () => this.requestPaint());
    this.listener.showFonts(drawings.fonts, () => {
      drawings.hasFonts = true;
      this.requestPaint();
    });
    return drawings;
  }

  /** Lets drawings show what their cells hold now. */
  private refreshDrawings(sheet: Worksheet): void {
    refreshCharts(sheet);
    refreshLinkedTexts(sheet);
    this.objectRender.texts.followLinkedText();
  }

  /** The cells have changed: their sizes too, maybe. */
  refresh(): void {
    if (this.metrics) {
      const { columns, rows, sheet } = this.metrics;
      const { scrollX, scrollY, zoom, cellArea, frozen } = this;
      this.refreshDrawings(sheet);
      this.chartFrames.guest?.follow();
      this.metrics = new SheetMetrics(sheet);
      this.drawings = this.drawingsOf(sheet);
      this.room.resize();
      const shown = (scroll: number, room: number) => ({ scroll: scroll / zoom, room: room / zoom });
      const across = { ...shown(scrollX, cellArea.w), frozen: frozen.col, used: sheet.nColsCount };
      const down = { ...shown(scrollY, cellArea.h), frozen: frozen.row, used: sheet.nRowsCount };
      const stepX = scrollStep(columns, this.metrics.columns, across);
      const stepY = scrollStep(rows, this.metrics.rows, down);
      if (stepX) this.scrollX = scrollX + stepX * zoom;
      if (stepY) this.scrollY = scrollY + stepY * zoom;
      this.leaveHidden();
    }
    this.showSelection();
  }

  // Size

  /** A formula may name cells of other sheets. */
  placeTabs(): void {
    this.tabs.place(this.editor.formula !== null);
  }

  /** For which size of the grid, and how many dots for a pixel, the canvases were made. */
  private madeFor = { width: 0, height: 0, ratio: 0 };
  /** Whether the canvases are as large as the grid is now. */
  isAsLarge(): boolean {
    const { width, height, ratio } = this.madeFor;
    const { clientWidth, clientHeight } = this.grid;
    return width === clientWidth && height === clientHeight && ratio === KweBrowser.retinaPixelRatio;
  }
  resize(): void {
    this.placeTabs();
    this.room.showScrollBars();
    const { clientWidth, clientHeight } = this.grid;
    const ratio = KweBrowser.retinaPixelRatio;
    this.madeFor = { width: clientWidth, height: clientHeight, ratio };
    for (const canvas of [this.canvas, this.overlay]) {
      canvas.width = Math.round(clientWidth * ratio);
      canvas.height = Math.round(clientHeight * ratio);
    }
    this.room.keepHeight();
    this.room.resize();
    this.editor.onResize();
    this.objectRender.texts.revealCaret();
    this.requestPaint();
  }

  /** The columns with the numbers of the rows. */
  get headerWidth(): number {
    const last = this.metrics ? Math.min(gc_nMaxRow0, this.room.lastRow) : 100;
    const numbers = this.hasHeaders ? 14 + 8 * Math.max(2, String(last + 1).length) : 0;
    return this.outline.roomFor(true) + numbers;
  }
  get headerTop(): number {
    return this.outline.roomFor(false) + (this.hasHeaders ? headerHeight : 0);
  }
  get hasHeaders(): boolean {
    return !this.sheet?.isChart && (this.sheet?.getSheetView().kwe_getShowRowColHeaders() ?? true);
  }

  /** Groups the selected rows or columns, or takes them out of their group. */
  groupTracks(isRows: boolean, isRemoving: boolean): void {
    const { sheet, canEdit } = this;
    const { r1, c1, r2, c2 } = this.selectedRange;
    if (!canEdit || !sheet) return;
    // Of all rows or columns, those up to the last one with something.
    const [lastRow, lastCol] = [Math.max(sheet.getRowsCount() - 1, r1), Math.max(sheet.getColsCount() - 1, c1)];
    this.edit(() => {
      if (isRows) sheet.setGroupRow(isRemoving, r1, r2 === gc_nMaxRow0 ? lastRow : r2);
      else sheet.setGroupCol(isRemoving, c1, c2 === gc_nMaxCol0 ? lastCol : c2);
    });
  }
  foldGroup(isRows: boolean, group: OutlineGroup, isFolding: boolean): void {
    if (this.canEdit) this.edit(() => foldGroup(this.sheet!, isRows, group, isFolding));
  }
  showLevels(isRows: boolean, level: number): void {
    if (this.canEdit) this.edit(() => showLevels(this.sheet!, isRows, level));
  }

  /** Scrolls by so many pixels for something that is dragged; answers whether anything moved. */
  scrollCells(x: number, y: number): boolean {
    const { scrollLeft, scrollTop } = this.scroller;
    const [main] = this.panes();
    if (main && this.canEdit) this.room.goOnFrom(main.cells.r2, main.cells.c2);
    this.scroller.scrollBy(x, y);
    return this.scroller.scrollLeft !== scrollLeft || this.scroller.scrollTop !== scrollTop;
  }

  get rowsInView(): number {
    const [main] = this.panes();
    return main ? Math.max(1, main.cells.getHeight() - 2) : 1;
  }

  showCursor(hit: Hit | null, event: PointerEvent): void {
    const link = hit?.area === 'cells' ? this.linkAt(hit.range) : null;
    const drawing = this.objectRender.pointer.hoverAt(event);
    const ofDrawing = drawing?.cursor ?? this.chartFrames.frames.cursorAt(event);
    if (ofDrawing) {
      this.comments.point(null);
      this.scroller.title = drawing?.tip ?? '';
      this.scroller.style.cursor = ofDrawing;
      return;
    }
    this.comments.point(hit?.area === 'cells' ? hit.range : null);
    this.scroller.title = link ? this.tipOf(link) : '';
    this.scroller.style.cursor = link && this.followsLinks(event) ? 'pointer' : this.cursorAt(hit, event);
  }

  private tipOf({ Tooltip: tip, Hyperlink: address, Location: place }: Hyperlink): string {
    const opening = this.listener.canComment() ? translateManager.getValue('Ctrl + click to open the link') : '';
    return [tip || address || place, opening].filter(Boolean).join('\n');
  }
  linkAt({ r1, c1 }: Range): Hyperlink | null {
    return this.sheet && linkOfCell(this.sheet, r1, c1);
  }
  /** Where cells are edited or commented on, a click selects them unless a key is held. */
  followsLinks({ ctrlKey, metaKey }: MouseEvent): boolean {
    return !this.listener.canComment() || ctrlKey || metaKey;
  }
  /** Follows the link of the cell that was clicked, if it has one. */
  followLink(cell: Range): void {
    if (this.linkAt(cell)) this.listener.followLink(cell);
  }

  private cursorAt(hit: Hit | null, point: Point): string {
    const onFrame = this.editor.frames.cursorAt(point);
    if (onFrame) return onFrame;
    if (this.isOnFillHandle(point)) return 'crosshair';
    if (hit?.area === 'cells') return this.isOnFrame(point) ? 'move' : 'cell';
    if (!hit || hit.edge === null || !this.canEdit) return 'default';
    return hit.area === 'columns' ? 'col-resize' : 'row-resize';
  }

  showSizeGuide(isColumn: boolean, at: number | null): void {
    const { left, top } = this.grid.getBoundingClientRect();
    this.sizeGuide = at === null ? null : { isColumn, at: at - (isColumn ? left : top) };
    this.requestPaint();
  }

  openMenu(x: number, y: number): void {
    this.listener.onMenu(x, y);
  }

  openList(x: number, y: number): void {
    const { left, top } = this.grid.getBoundingClientRect();
    this.listener.onListMenu(left + x, top + y);
  }
  openFunctions(): void {
    if (this.canEdit && this.mayType()) this.listener.onInsertFunction();
  }
  openFillMenu(x: number, y: number): void {
    const { left, top } = this.grid.getBoundingClientRect();
    this.listener.onFillMenu(left + x, top + y);
  }

  fill(range: Range, step: FillStep, isSwapped: boolean): void {
    this.listener.fillCells(range, step, isSwapped);
  }

  /** The pointer that was used last was a finger. */
  get isTouch(): boolean {
    return this.pointer.isTouch;
  }

  openFilter(row: number, col: number): void {
    const { left, top } = this.grid.getBoundingClientRect();
    const box = this.boxInView(new Range(col, row, col, row));
    this.listener.onFilter(row, col, box && { x: left + box.x, y: top + box.y + box.h });
  }

  changePivots(step: Refreshing): void {
    if (this.canEdit) this.listener.changePivots(step);
  }

  fillAlong(): void {
    this.listener.fillAlong(this.selectedRange.clone());
  }

  isOnFillHandle({ clientX, clientY }: Point): boolean {
    const { left, top } = this.grid.getBoundingClientRect();
    return this.fillHandle.isAt(clientX - left, clientY - top);
  }

  /** Goes to the cells that a text names; what names nothing yet becomes the name of the selected ones. */
  goToOrName(text: string): void {
    const { sheet, workbook } = this;
    if (!sheet || !workbook) return;
    // Several blocks of one sheet are selected together.
    const whole = findPlace(sheet, text);
    const places = whole ? [whole] : text.split(/[,;]/).map((part) => findPlace(sheet, part));
    const [first, ...others] = places;
    if (first && others.every((other) => other?.sheet === first.sheet)) {
      if (first.sheet !== sheet) this.showSheet(first.sheet.getIndex());
      const cells = this.metrics!.wholeCells(first.range);
      this.select(cells);
      for (const other of others) this.addSelection(this.metrics!.wholeCells(other!.range));
      this.reveal(cells);
    } else if (this.canEdit && givable.includes(checkDefName(workbook, text, null).reason)) {
      const Ref = `${quoted(sheet.getName())}!${this.namedRange.getAbsName()}`;
      this.edit(() => void editDefinesNames(workbook, null, new kwe_CDefName(text, Ref)));
    } else this.listener.onRefusal(c_oKweError.ID.InvalidName);
  }

  /** Moves the selected cells to another place, or copies them there. */
  moveSelection(to: Range, isCopy: boolean): void {
    if (this.sheet) this.listener.moveCells({ sheet: this.sheet, range: this.selectedRange.clone() }, to, isCopy);
  }

  addMark(mark: GridMark): void {
    this.marks.push(mark);
  }

  /** Presses what small thing is at a point of the page. */
  pressMark({ clientX, clientY }: Point, reach: number): boolean {
    const { left, top } = this.grid.getBoundingClientRect();
    return this.marks.some((mark) => mark.press?.(clientX - left, clientY - top, reach) ?? false);
  }

  focus(): void {
    const { isActive, pointer } = this.objectRender;
    if (isActive) pointer.takeKeys();
    // The sheet passes on what is pressed for a drawing without a text.
    const isFree = isActive ? document.activeElement === document.body : !this.editor.focus();
    if (isFree) this.scroller.focus({ preventScroll: true });
  }
}
addMethods(WorkbookView, groups);
