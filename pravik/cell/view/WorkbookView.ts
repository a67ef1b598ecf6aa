import { KweBrowser } from '../../common/base/browser.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { EDataValidationErrorStyle } from '../../common/base/codes/spreadsheetRules.ts';
import { g_fontManager, g_R1C1Mode } from '../../common/base/globals.ts';
import type { CFont } from '../../common/fonts/selection/FontPickerByCharacter.ts';
import { CGraphics } from '../../common/graphics/canvas/CGraphics.ts';
import { EffectTime } from '../../common/shapes/effects/effectBudget.ts';
import { visibleBoxOf } from '../../common/view/visibleBox.ts';
import { CellBase } from '../base/CellBase.ts';
import { columnName } from '../base/columnNames.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { quoted } from '../calculation/rewriteFormula.ts';
import { ChartFrames } from '../charts/ChartFrames.ts';
import { refreshCharts } from '../charts/refreshCharts.ts';
import { ControlPointer } from '../controls/ControlPointer.ts';
import { DrawingObjects } from '../drawings/DrawingObjects.ts';
import { ShownDrawings } from '../drawings/ShownDrawings.ts';
import type { HistorySelection } from '../history/SpreadsheetHistory.ts';
import { checkDefName, editDefinesNames } from '../names/definedNames.ts';
import { kwe_CDefName } from '../names/kwe_CDefName.ts';
import { typeOverLabel } from '../pivots/pivotLabels.ts';
import type { Refreshing } from '../pivots/refreshPivots.ts';
import { canOpenCell, isCellOpen } from '../protection/protectedRanges.ts';
import type { Hyperlink } from '../sheet/Hyperlink.ts';
import { findPlace } from '../sheet/linkPlace.ts';
import { foldGroup, type OutlineGroup, showLevels } from '../sheet/outline.ts';
import { SelectionRange } from '../sheet/SelectionRange.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { type SlicerActions, SlicerPointer } from '../slicers/SlicerPointer.ts';
import { partsShown } from '../tables/filterRows.ts';
import { growTable, growthAt } from '../tables/growTable.ts';
import { refusingValidation } from '../validation/checkEntry.ts';
import type { CDataValidation } from '../validation/DataValidation.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { AxisMap } from './AxisMap.ts';
import { CellEditor } from './CellEditor.ts';
import { CommentMarks } from './CommentMarks.ts';
import { nextEdge } from './dataEdges.ts';
import { drawSheet } from './drawSheet.ts';
import { EntryHelp } from './EntryHelp.ts';
import { FillButton } from './FillButton.ts';
import { FillHandle, type FillStep } from './FillHandle.ts';
import { FilterButtons } from './FilterButtons.ts';
import { FoldButtons } from './FoldButtons.ts';
import { accent, type GridMark } from './GridMark.ts';
import { type CutCells, MovedFrame } from './MovedFrame.ts';
import { make } from './make.ts';
import { OutlineMark } from './OutlineMark.ts';
import { PageBreaks } from './PageBreaks.ts';
import { SelectionHandles } from './SelectionHandles.ts';
import { type Box, inMillimetres, mmPerPixel, SheetMetrics } from './SheetMetrics.ts';
import { SheetPointer } from './SheetPointer.ts';
import { SheetTabs } from './SheetTabs.ts';
import { onSheetKey } from './sheetKeys.ts';
import { fitChangedRows, widenForNumbers } from './trackSizes.ts';

const headerHeight = 20;
const headerColor = '#f5f5f5';
const headerSelected = '#d6e3f8';
const lineColor = '#c8c8c8';
/** Room behind the last cells, to go on typing. */
const spareRows = 60;
const spareColumns = 12;
/** What ends where a row or column begins has nothing of it. */
const sliver = 0.01;
/** Browsers know no higher elements. */
const highest = 15_000_000;

/** What the view tells its editor. */
/** What typing into cells does beside filling them. */
export interface CellCorrections {
  /** Addresses become links. */
  links: boolean;
  /** Tables take in what is typed right below or beside them. */
  newRows: boolean;
}

export interface WorkbookListener extends SlicerActions {
  readonly corrections: { readonly switches: CellCorrections };
  onSelection(): void;
  /** The cells have been painted: they may stand elsewhere. */
  onPaint(): void;
  onZoom(percent: number): void;
  canEdit(): boolean;
  /** Loads pictures; `onArrival` runs as they come. */
  showPictures(names: readonly string[], onArrival: () => void): void;
  /** Loads fonts; `onArrival` runs when all have come or can't. */
  showFonts(fonts: CFont[], onArrival: () => void): void;
  /** Runs an edit as one step to undo. */
  edit(action: () => void): void;
  /** Runs an action once the fonts are there that a text needs. */
  withFontsFor(text: string, action: () => void): void;
  /** Something can't be done: why, as a member of `c_oKweError.ID`. */
  onRefusal(error: number): void;
  /** Goes where the link of a cell leads. */
  followLink(cell: Range): void;
  /** Somebody begins to type into a cell that takes a password. */
  onProtectedCell(): void;
  /** An entry is not what the cell allows. It can be kept all the same where there is a callback. */
  onInvalidEntry(validation: CDataValidation, proceed: (() => void) | null): void;
  /** The button of a cell with a list was pressed. */
  onListMenu(x: number, y: number): void;
  onMenu(x: number, y: number): void;
  onTabMenu(index: number, x: number, y: number): void;
  onTabRename(index: number): void;
  /** The button of a filter was pressed. */
  onFilter(row: number, col: number): void;
  /** Goes on with the cells of a range. */
  fillCells(range: Range, step: FillStep, isSwapped: boolean): void;
  /** Fills down as far as the column beside goes. */
  fillAlong(range: Range): void;
  /** The button beside filled cells was pressed. */
  onFillMenu(x: number, y: number): void;
  /** Moves cells to a place of the sheet that is shown, or copies them, once nothing stands against it. */
  moveCells(source: CutCells, to: Range, isCopy: boolean): void;
  /** Changes pivot tables, once nothing stands against it. */
  changePivots(step: Refreshing): void;
  addSheet(): void;
  /** Somebody looks for a function. */
  onInsertFunction(): void;
}

/** What a pointer is on: cells, the letters of the columns, the numbers of the rows, or the corner between them. */
export interface Hit {
  readonly area: 'cells' | 'columns' | 'rows' | 'all';
  readonly range: Range;
  /** The row or column whose end is so near that it can be dragged. */
  readonly edge: number | null;
}

type Point = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** How near an edge a mouse and a finger take hold of it, in pixels. */
/** More cells than that nobody fills by typing. */
const mostTyped = 100_000;
const mouseGrip = 4;
const fingerGrip = 12;
const frameGrip = 3;

function edgeAt(axis: AxisMap, position: number, index: number, grip: number): number | null {
  if (axis.startOf(index + 1) - position <= grip) return index;
  return index > 0 && position - axis.startOf(index) <= grip ? index - 1 : null;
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

/** Shows one sheet of a workbook. The browser scrolls an empty element over the canvas, so that fingers feel at home. */
export class WorkbookView {
  readonly editor: CellEditor;
  private readonly canvas: HTMLCanvasElement;
  private readonly overlay: HTMLCanvasElement;
  readonly scroller: HTMLElement;
  private readonly room: HTMLElement;
  readonly grid: HTMLElement;
  private readonly tabs: SheetTabs;
  private readonly pointer: SheetPointer;
  private readonly handles: SelectionHandles;
  readonly movedFrame = new MovedFrame(this);
  readonly fillHandle = new FillHandle(this);
  readonly fillButton = new FillButton(this);
  readonly outline = new OutlineMark(this);
  readonly entryHelp: EntryHelp;
  private readonly comments: CommentMarks;
  private readonly marks: GridMark[] = [
    new PageBreaks(this),
    this.outline,
    new FilterButtons(this),
    new FoldButtons(this),
    this.movedFrame,
    this.fillHandle,
    this.fillButton,
  ];
  /** Where fingers take hold of rows and columns: there they don't scroll. */
  private readonly strips: readonly HTMLElement[];
  metrics: SheetMetrics | null = null;
  private drawings: ShownDrawings | null = null;
  private readonly knownDrawings = new WeakMap<Worksheet, ShownDrawings>();
  /** The drawings over the cells, as people select and change them. */
  readonly objectRender: DrawingObjects;
  /** The cells of the selected chart. */
  readonly chartFrames: ChartFrames;
  readonly controls = new ControlPointer(this);
  readonly slicers: SlicerPointer;
  private readonly places = new WeakMap<Worksheet, readonly [left: number, top: number]>();
  zoom = 1;
  private isPending = false;
  /** The cells and the drawings look different now. */
  private isStale = true;
  /** The line that shows the size which is being dragged, in pixels of the grid. */
  private sizeGuide: { isColumn: boolean; at: number } | null = null;
  /** The furthest cell that somebody went to. */
  private furthest = { row: 0, col: 0 };
  /** The column in which a line of entries began that Tab parts. */
  private lineStart: number | null = null;
  workbook: Workbook | null = null;

  constructor(
    parent: HTMLElement,
    private readonly listener: WorkbookListener,
  ) {
    const root = make('div', 'position:absolute;inset:0;display:flex;flex-direction:column;background:#fff', parent);
    this.editor = new CellEditor(root, this);
    // Clipped, it can't be scrolled either, as browsers else do to show what is typed.
    const clipped = 'overflow:hidden;overflow:clip';
    this.grid = make('div', `position:relative;flex:1;min-height:0;${clipped}`, root);
    this.canvas = make('canvas', 'position:absolute;left:0;top:0;width:100%;height:100%', this.grid);
    this.overlay = make('canvas', 'position:absolute;left:0;top:0;width:100%;height:100%', this.grid);
    this.scroller = make(
      'div',
      'position:absolute;inset:0;overflow:auto;outline:none;touch-action:pan-x pan-y',
      this.grid,
    );
    this.scroller.tabIndex = 0;
    this.room = make('div', 'width:1px;height:1px', this.scroller);
    this.strips = [0, 1].map(() => make('div', 'position:absolute;left:0;top:0;touch-action:none', this.grid));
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
      choose: (index) => {
        this.showSheet(index);
        this.focus();
      },
      openMenu: (index, x, y) => listener.onTabMenu(index, x, y),
      rename: (index) => listener.onTabRename(index),
      add: () => {
        listener.addSheet();
        this.focus();
      },
    });
    this.scroller.addEventListener('scroll', () => {
      this.editor.follow();
      this.requestPaint();
    });
    this.pointer = new SheetPointer(this);
    this.scroller.addEventListener('keydown', (event) => onSheetKey(this, event));
    this.scroller.addEventListener('focus', () => this.editor.wait());
    new ResizeObserver(() => this.resize()).observe(this.grid);
  }

  get sheet(): Worksheet | null {
    return this.metrics?.sheet ?? null;
  }
  /** A sheet that is one chart has no cells to edit. */
  get canEdit(): boolean {
    return this.listener.canEdit() && !this.sheet?.isChart;
  }
  edit(action: () => void): void {
    if (this.sheet?.isChart) return;
    this.listener.edit(() => {
      action();
      for (const sheet of this.workbook?.aWorksheets ?? []) {
        sheet.followHeaders();
        if (sheet.getActiveNamedSheetViewId()) sheet.followNamedSheetView();
      }
    });
    this.movedFrame.showCut(null);
    this.refresh();
  }

  /** Whether the active cell can be changed. People hear why not, or are asked for a password. */
  mayType(): boolean {
    const { sheet } = this;
    if (sheet?.isIntersectionOtherUserProtectedRanges(this.activeCell))
      return this.allows(c_oKweError.ID.UserProtectedRange);
    if (!sheet?.getSheetProtection()) return true;
    const { r1, c1 } = this.activeCell;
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

  /** Puts a typed text into a cell. Answers whether it can go there. */
  type({ r1, c1 }: Range, text: string, isForced = false): boolean {
    const { sheet } = this;
    if (!sheet) return true;
    // The first cell of an array formula has the formula of them all.
    const array = sheet.getArrayFormulas().find(({ ref }) => ref.r1 === r1 && ref.c1 === c1);
    const isFormulaOfAll = array !== undefined && text.length > 1 && text.startsWith('=');
    const relabelling = typeOverLabel(sheet, r1, c1, text);
    if (relabelling) {
      if (!this.allows(relabelling.error)) return false;
      this.listener.changePivots(relabelling);
      return true;
    }
    if (!isFormulaOfAll && !this.allows(sheet.checkContents([new Range(c1, r1, c1, r1)]))) return false;
    const formula = sheet.getRange3(r1, c1, r1, c1).ofFirstCell((cell) => cell.readFormula(text));
    if (typeof formula === 'number' && !this.allows(formula)) return false;
    const refusing = isForced ? null : refusingValidation(sheet, r1, c1, text);
    const isKept = refusing?.errorStyle === EDataValidationErrorStyle.Information;
    if (refusing && !isKept) {
      this.listener.onInvalidEntry(refusing, () => {
        this.editor.close(false);
        this.type(new Range(c1, r1, c1, r1), text, true);
      });
      return false;
    }
    const { links, newRows } = this.listener.corrections.switches;
    const growth = text && newRows ? growthAt(sheet, r1, c1) : null;
    this.listener.withFontsFor(text, () => {
      this.edit(() => {
        sheet._getCell(r1, c1, (cell) => {
          if (isFormulaOfAll && typeof formula === 'string') cell.changeArrayFormula(array, formula);
          else cell.setValue(text, links);
          if (text.includes('\n')) cell.setWrap(true);
        });
        this.fitCells(new Range(c1, r1, c1, r1));
      });
      // A step of its own: who doesn't want the table larger takes back that alone.
      if (growth) this.edit(() => growTable(sheet, growth));
    });
    if (refusing) this.listener.onInvalidEntry(refusing, null);
    return true;
  }

  get hasSeveralCells(): boolean {
    const { sheet, metrics, selectedRange } = this;
    if (!sheet || !metrics) return false;
    const { r1, c1 } = this.activeCell;
    return !sheet.selectionRange.isSingleRange() || !selectedRange.isEqual(metrics.wholeCell(r1, c1));
  }

  /** Puts a text that was typed into one cell into all selected ones that people see. Formulas count from their own cells. */
  typeIntoAll(cell: Range, text: string): boolean {
    const { sheet } = this;
    if (!sheet) return true;
    const parts = sheet.selectionRange.ranges.flatMap((range) => partsShown(sheet, range));
    const count = parts.reduce((sum, part) => sum + part.getWidth() * part.getHeight(), 0);
    const { r1, c1 } = cell;
    // One that can't be as it is gets the same answer as alone.
    const isWrong = sheet.getCell3(r1, c1).ofFirstCell((one) => typeof one.readFormula(text) === 'number');
    if (count > mostTyped || isWrong || refusingValidation(sheet, r1, c1, text)) return this.type(cell, text);
    if (!this.allows(sheet.checkContents(parts))) return false;
    this.listener.withFontsFor(text, () =>
      this.edit(() => {
        for (const part of parts) {
          sheet.getRange3(part.r1, part.c1, part.r2, part.c2)._foreach((one, row, col) => {
            const merged = sheet.mergeManager.getByCell(row, col)?.bbox;
            if (merged && (merged.r1 !== row || merged.c1 !== col)) return;
            one.setValue(text.startsWith('=') ? shiftReferences(text, row - r1, col - c1) : text);
            if (text.includes('\n')) one.setWrap(true);
          });
          this.fitCells(part);
        }
      }),
    );
    return true;
  }

  /** Lets columns follow what they hold after a change, as a part of it. */
  fitColumns(cells: Range, isForAll = false): void {
    if (this.metrics && widenForNumbers(this.metrics, cells, isForAll))
      this.metrics = new SheetMetrics(this.metrics.sheet);
  }
  /** The same for rows and columns. */
  fitCells(cells: Range): void {
    this.fitColumns(cells);
    if (this.metrics) fitChangedRows(this.metrics, cells.r1, cells.r2);
  }

  open(workbook: Workbook): void {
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
    this.movedFrame.showCut(null);
    const { workbook } = this;
    const known = selection instanceof SelectionRange ? selection : null;
    const sheet = known?.worksheet;
    const isThere = sheet && workbook?.aWorksheets.includes(sheet) && !sheet.getHidden();
    if (known && workbook && isThere) {
      sheet.selectionRange = known.clone();
      workbook.setActive(sheet.getIndex());
    }
    this.sheetsChanged();
    this.objectRender.texts.afterHistory(selection);
    if (isThere && !this.objectRender.isActive) this.reveal(this.activeCell);
  }

  showNextSheet(step: 1 | -1): void {
    const sheets = this.workbook?.aWorksheets ?? [];
    let index = (this.sheet?.getIndex() ?? 0) + step;
    while (sheets[index]?.getHidden()) index += step;
    this.showSheet(index);
  }

  showSheet(index: number): void {
    const { workbook } = this;
    if (!workbook?.getWorksheet(index)) return;
    // A formula may name cells of another sheet.
    if (!this.editor.canRefer() && !this.editor.close(true)) return;
    if (this.sheet) this.places.set(this.sheet, [this.scroller.scrollLeft, this.scroller.scrollTop]);
    this.keepPlace();
    workbook.setActive(index);
    // An undone step may have led here.
    refreshCharts(workbook.getActiveWs()!);
    this.metrics = new SheetMetrics(workbook.getActiveWs()!);
    this.furthest = { row: 0, col: 0 };
    this.drawings = this.drawingsOf(this.metrics.sheet);
    this.tabs.select(index);
    const scale = this.metrics.sheet.getSheetView().zoomScale;
    this.resizeRoom();
    if (scale && !this.isNarrow) this.setZoom(scale);
    const place = this.places.get(this.metrics.sheet);
    if (place) this.scroller.scrollTo(...place);
    else this.goToKeptPlace();
    this.onSelection();
    this.editor.onSheet();
  }

  /** Files say where somebody has left a sheet. */
  private goToKeptPlace(): void {
    const { sheet, columns, rows } = this.metrics!;
    const { row, col } = sheet.getSheetView().topLeftCell ?? { row: 0, col: 0 };
    const frozen = sheet.getFrozen();
    this.furthest = { row, col };
    this.resizeRoom();
    this.scrollX = Math.max(0, columns.startOf(col) - columns.startOf(frozen.col)) * this.zoom;
    this.scroller.scrollTop = Math.max(0, rows.startOf(row) - rows.startOf(frozen.row)) * this.zoom;
  }
  keepPlace(): void {
    const [main] = this.panes();
    if (this.sheet && main && this.canEdit)
      this.sheet.setTopLeftCell(this.sheet.generateTopLeftCellFromRange(main.cells));
  }

  /** Somebody holds something with the pointer. */
  get isHolding(): boolean {
    return this.pointer.isHolding || this.objectRender.pointer.isHolding;
  }

  /** Runs changes of others. They answer where cells are now: people go on seeing the same ones at the same place. */
  takeChanges(run: () => (sheet: Worksheet, range: Range) => Range | null): void {
    const { sheet, metrics, scroller } = this;
    const first = this.panes().at(-1)?.cells;
    const start = first && metrics ? metrics.rows.startOf(first.r1) : 0;
    const placeOf = run();
    this.movedFrame.showCut(null);
    this.sheetsChanged();
    if (!first || !sheet || this.sheet !== sheet) return;
    const now = placeOf(sheet, new Range(0, first.r1, gc_nMaxCol0, first.r1));
    const step = now ? this.metrics!.rows.startOf(now.r1) - start : 0;
    if (step) scroller.scrollTop += step * this.zoom;
  }

  private drawingsOf(sheet: Worksheet): ShownDrawings {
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

  /** The cells have changed: their sizes too, maybe. */
  refresh(): void {
    if (this.metrics) {
      refreshCharts(this.metrics.sheet);
      this.chartFrames.guest?.follow();
      this.metrics = new SheetMetrics(this.metrics.sheet);
      this.drawings = this.drawingsOf(this.metrics.sheet);
    }
    this.resizeRoom();
    this.showSelection();
  }

  // Size and zoom

  private get isNarrow(): boolean {
    return this.grid.clientWidth < 600;
  }
  get zoomPercent(): number {
    return Math.round(this.zoom * 100);
  }
  setZoom(percent: number): void {
    this.zoomBy(percent / 100 / this.zoom);
  }
  /** Zooms; what is at a point of the page stays there. */
  zoomBy(factor: number, point?: Point): void {
    const { scroller, zoom: before } = this;
    const { scrollTop } = scroller;
    const { scrollX } = this;
    this.zoom = Math.min(5, Math.max(0.1, before * factor));
    this.resizeRoom();
    if (point) {
      const { left, top } = this.grid.getBoundingClientRect();
      const [x, y] = [this.sideways(point.clientX - left) - this.headerWidth, point.clientY - top - this.headerTop];
      const change = this.zoom / before;
      this.scrollX = (scrollX + x) * change - x;
      scroller.scrollTop = (scrollTop + y) * change - y;
    }
    this.editor.follow();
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
    this.editor.onResize();
    this.requestPaint();
  }

  /** The columns with the numbers of the rows. */
  get headerWidth(): number {
    const last = this.metrics ? Math.min(gc_nMaxRow0, this.lastRow) : 100;
    const numbers = this.hasHeaders ? 14 + 8 * Math.max(2, String(last + 1).length) : 0;
    return this.outline.roomFor(true) + numbers;
  }
  get headerTop(): number {
    return this.outline.roomFor(false) + (this.hasHeaders ? headerHeight : 0);
  }
  private get hasHeaders(): boolean {
    return !this.sheet?.isChart && (this.sheet?.getSheetView().kwe_getShowRowColHeaders() ?? true);
  }
  private get lastRow(): number {
    return Math.min(gc_nMaxRow0, Math.max(this.sheet?.nRowsCount ?? 0, this.furthest.row) + spareRows);
  }

  private get lastColumn(): number {
    return Math.min(gc_nMaxCol0, Math.max(this.sheet?.nColsCount ?? 0, this.furthest.col) + spareColumns);
  }

  private resizeRoom(): void {
    const { metrics, zoom } = this;
    if (!metrics) return;
    const width = metrics.columns.startOf(this.lastColumn + 1) * zoom + this.headerWidth;
    const height = metrics.rows.startOf(this.lastRow + 1) * zoom + this.headerTop;
    this.room.style.width = `${Math.max(width, this.grid.clientWidth)}px`;
    this.room.style.height = `${Math.min(highest, Math.max(height, this.grid.clientHeight))}px`;
    const [above, before] = this.strips;
    const isFinger = matchMedia('(pointer: coarse)').matches;
    for (const strip of this.strips) strip.style.display = isFinger ? '' : 'none';
    Object.assign(above!.style, { width: '100%', height: `${this.headerTop}px` });
    Object.assign(before!.style, { width: `${this.headerWidth}px`, height: '100%' });
    const { isRightToLeft } = metrics;
    Object.assign(before!.style, isRightToLeft ? { left: 'auto', right: '0' } : { left: '0', right: 'auto' });
    this.scroller.style.direction = isRightToLeft ? 'rtl' : 'ltr';
  }

  // Places

  /** Where something is in the view that is so far from the side where the sheet begins. It works both ways. */
  sideways(x: number, width = 0): number {
    return this.metrics?.isRightToLeft ? this.grid.clientWidth - x - width : x;
  }
  private get scrollX(): number {
    return Math.abs(this.scroller.scrollLeft);
  }
  private set scrollX(distance: number) {
    this.scroller.scrollLeft = this.metrics?.isRightToLeft ? -distance : distance;
  }

  /** The part of the view that shows cells. */
  get cellArea(): Box {
    const { headerWidth, headerTop, grid } = this;
    const w = Math.max(0, grid.clientWidth - headerWidth);
    return { x: this.sideways(headerWidth, w), y: headerTop, w, h: Math.max(0, grid.clientHeight - headerTop) };
  }
  /** The sides of some cells: that of the first column, and that of the last one. */
  sidesOf({ x, w }: Box): [start: number, end: number] {
    return this.metrics?.isRightToLeft ? [x + w, x] : [x, x + w];
  }
  /** Whether a place of the view is over cells, or so near them. */
  isOverCells(x: number, y: number, reach = 0): boolean {
    const area = this.cellArea;
    return x >= area.x - reach && x <= area.x + area.w + reach && y >= area.y - reach;
  }

  private get frozen(): { row: number; col: number } {
    return this.sheet?.getFrozen() ?? { row: 0, col: 0 };
  }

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
        columns.indexAt(x + (right - left) / zoom - sliver),
        rows.indexAt(y + (bottom - top) / zoom - sliver),
      );
      return { cells, left, top, width: right - left, height: bottom - top, x, y };
    };
    return [pane(false, false), pane(false, true), pane(true, false), pane(true, true)].filter((one) => one !== null);
  }

  isInView(range: Range): boolean {
    return this.panes().some(({ cells }) => cells.containsRange(range));
  }

  /** Where some cells stand in the view, as far as a pane shows them. */
  boxInView(range: Range): Box | null {
    if (!this.metrics) return null;
    const pane = this.panes().findLast(({ cells }) => cells.contains(range.c1, range.r1)) ?? this.panes()[0];
    if (!pane) return null;
    return this.boxInPane(range, pane);
  }
  private boxInPane(range: Range, pane: Pane): Box {
    const { x, y, w, h } = this.metrics!.placeOf(range);
    const { zoom } = this;
    const left = this.sideways(pane.left + (x - pane.x) * zoom, w * zoom);
    return { x: left, y: pane.top + (y - pane.y) * zoom, w: w * zoom, h: h * zoom };
  }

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
  }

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
  }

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
  }

  /** Groups the selected rows or columns, or takes them out of their group. */
  groupTracks(isRows: boolean, isRemoving: boolean): void {
    const { r1, c1, r2, c2 } = this.selectedRange;
    if (!this.canEdit) return;
    this.edit(() => {
      if (isRows) this.sheet!.setGroupRow(isRemoving, r1, r2);
      else this.sheet!.setGroupCol(isRemoving, c1, c2);
    });
  }
  foldGroup(isRows: boolean, group: OutlineGroup, isFolding: boolean): void {
    if (this.canEdit) this.edit(() => foldGroup(this.sheet!, isRows, group, isFolding));
  }
  showLevels(isRows: boolean, level: number): void {
    if (this.canEdit) this.edit(() => showLevels(this.sheet!, isRows, level));
  }

  /** What a point of the page is on. `isNearest` takes the nearest cells for what is outside of them. */
  hitAt(point: Point & { pointerType?: string }, isNearest = false): Hit | null {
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
    if (isOnRows && isOnColumns) return { area: 'all', range: this.wholeOf(new Range(0, 0, 0, 0), 'all'), edge: null };
    const pane = this.panes().findLast(
      (one) =>
        (isOnRows || (x >= one.left && x < one.left + one.width)) &&
        (isOnColumns || (y >= one.top && y < one.top + one.height)),
    );
    if (!pane) return null;
    const [atX, atY] = [pane.x + (x - pane.left) / zoom, pane.y + (y - pane.top) / zoom];
    const { rows, columns } = metrics;
    const area = isOnColumns ? 'columns' : isOnRows ? 'rows' : 'cells';
    if (area === 'cells') return { area, range: metrics.cellAt(atX, atY), edge: null };
    const [column, row] = [columns.indexAt(atX), rows.indexAt(atY)];
    const grip = (point.pointerType === 'touch' ? fingerGrip : mouseGrip) / zoom;
    const edge = isOnColumns ? edgeAt(columns, atX, column, grip) : edgeAt(rows, atY, row, grip);
    return { area, range: this.wholeOf(new Range(column, row, column, row), area), edge };
  }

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
  }

  /** The part of the page that shows cells. */
  get cellsBox(): { left: number; top: number; right: number; bottom: number } {
    const { left, top } = this.grid.getBoundingClientRect();
    const { clientWidth, clientHeight } = this.scroller;
    const width = clientWidth - this.headerWidth;
    const start = left + this.sideways(this.headerWidth, width);
    return { left: start, top: top + this.headerTop, right: start + width, bottom: top + clientHeight };
  }

  /** Scrolls by so many pixels; answers whether anything moved. */
  scrollCells(x: number, y: number): boolean {
    const { scrollLeft, scrollTop } = this.scroller;
    this.scroller.scrollBy(x, y);
    return this.scroller.scrollLeft !== scrollLeft || this.scroller.scrollTop !== scrollTop;
  }

  get rowsInView(): number {
    const [main] = this.panes();
    return main ? Math.max(1, main.cells.getHeight() - 2) : 1;
  }

  showCursor(hit: Hit | null, event: PointerEvent): void {
    const link = hit?.area === 'cells' ? this.linkAt(hit.range) : null;
    const ofDrawing = this.objectRender.pointer.cursorAt(event) ?? this.chartFrames.frames.cursorAt(event);
    if (ofDrawing) {
      this.scroller.style.cursor = ofDrawing;
      return;
    }
    this.comments.point(hit?.area === 'cells' ? hit.range : null);
    this.scroller.title = link ? link.Tooltip || link.Hyperlink || link.Location || '' : '';
    this.scroller.style.cursor = link && this.followsLinks(event) ? 'pointer' : this.cursorAt(hit, event);
  }

  linkAt({ r1, c1 }: Range): Hyperlink | null {
    return this.sheet?.hyperlinkManager.getByCell(r1, c1)?.data ?? null;
  }
  /** Where cells are edited, a click selects them unless a key is held. */
  followsLinks({ ctrlKey, metaKey }: MouseEvent): boolean {
    return !this.canEdit || ctrlKey || metaKey;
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
    this.listener.onFilter(row, col);
  }

  changePivots(step: Refreshing): void {
    if (this.canEdit) this.listener.changePivots(step);
  }

  /** Whether a point of the page is on the frame of the selected cells, by which these are moved. */
  isOnFrame({ clientX, clientY }: Point): boolean {
    const { sheet } = this;
    if (!sheet?.selectionRange.isSingleRange() || !this.canEdit) return false;
    const box = this.boxInView(this.selectedRange);
    if (!box) return false;
    const { left, top } = this.grid.getBoundingClientRect();
    const [x, y] = [clientX - left - box.x, clientY - top - box.y];
    const isNear = (at: number, size: number): boolean => Math.min(Math.abs(at), Math.abs(at - size)) <= frameGrip;
    const isBeside = (at: number, size: number): boolean => at >= -frameGrip && at <= size + frameGrip;
    return (isNear(x, box.w) && isBeside(y, box.h)) || (isNear(y, box.h) && isBeside(x, box.w));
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
    const place = findPlace(sheet, text);
    if (place) {
      if (place.sheet !== sheet) this.showSheet(place.sheet.getIndex());
      this.select(place.range);
      this.reveal(place.range);
    } else if (this.canEdit && checkDefName(workbook, text, null).status) {
      const Ref = `${quoted(sheet.getName())}!${this.selectedRange.getAbsName()}`;
      this.edit(() => void editDefinesNames(workbook, null, new kwe_CDefName(text, Ref)));
    } else this.listener.onRefusal(c_oKweError.ID.InvalidName);
  }

  /** Moves the selected cells to another place, or copies them there. */
  moveSelection(to: Range, isCopy: boolean): void {
    if (this.sheet) this.listener.moveCells({ sheet: this.sheet, range: this.selectedRange.clone() }, to, isCopy);
  }

  // Selection

  get activeCell(): Range {
    const { row, col } = this.sheet!.selectionRange.activeCell;
    return this.metrics!.wholeCell(row, col);
  }

  /** The range with the active cell. */
  get selectedRange(): Range {
    const { ranges, activeCellId } = this.sheet!.selectionRange;
    return ranges[activeCellId] ?? ranges[0]!;
  }

  /** Selects a range beside those that are selected. */
  addSelection(range: Range): void {
    const selection = this.sheet?.selectionRange;
    if (!selection) return;
    selection.addRange();
    selection.getLast().assign2(range);
    selection.activeCell = new CellBase(range.r1, range.c1);
    this.onSelection();
  }

  /** Selects a range, or what lies between the active cell and it. */
  select(range: Range, isExtending = false): void {
    const { sheet } = this;
    if (!sheet) return;
    const { selectionRange } = sheet;
    if (isExtending) {
      const { row, col } = selectionRange.activeCell;
      const own = this.selectedRange;
      own.assign2(this.metrics!.wholeCell(row, col));
      own.union2(range);
      for (const { bbox } of sheet.mergeManager.get(own).all) own.union2(bbox);
    } else selectionRange.assign2(range);
    this.onSelection();
  }

  /** Other drawings are selected, or none: the interface asks what of them it can change. */
  onDrawings(): void {
    this.requestPaint();
    this.listener.onSelection();
  }

  private onSelection(): void {
    this.objectRender.leave();
    this.lineStart = null;
    this.fillButton.show(false);
    this.showSelection();
  }

  private showSelection(): void {
    this.editor.showValue();
    this.requestPaint();
    this.listener.onSelection();
  }

  /** Moves the active cell, over hidden rows and columns. */
  move(rows: number, columns: number, isExtending = false): void {
    const { sheet, metrics } = this;
    if (!sheet || !metrics) return;
    const from = isExtending ? this.movingEnd(this.selectedRange) : this.activeCell;
    const step = (start: number, end: number, by: number, last: number, sizeOf: (index: number) => number): number => {
      if (by === 0) return start;
      let next = Math.min(last, Math.max(0, (by > 0 ? end : start) + by));
      while (next > 0 && next < last && sizeOf(next) === 0) next += Math.sign(by);
      return Math.min(last, Math.max(0, next));
    };
    const row = step(from.r1, from.r2, rows, gc_nMaxRow0, (index) => metrics.rows.sizeOf(index));
    const column = step(from.c1, from.c2, columns, gc_nMaxCol0, (index) => metrics.columns.sizeOf(index));
    const next = metrics.wholeCell(row, column);
    this.select(next, isExtending);
    this.reveal(next);
  }

  /** Goes to where content ends or begins. */
  jump(rows: number, columns: number, isExtending = false): void {
    const { sheet, metrics } = this;
    if (!sheet || !metrics) return;
    const { r1, c1 } = isExtending ? this.movingEnd(this.selectedRange) : this.activeCell;
    const edge = nextEdge(sheet, r1, c1, rows, columns);
    const next = metrics.wholeCell(Math.min(edge.r1, this.lastRow), Math.min(edge.c1, this.lastColumn));
    this.select(next, isExtending);
    this.reveal(next);
  }

  /** Goes on after an entry: around several selected cells, else to the next cell. After tabs, Enter begins a new line. */
  step(rows: number, columns: number): void {
    const { sheet, metrics } = this;
    if (!sheet || !metrics) return;
    const active = this.activeCell;
    const range = this.selectedRange;
    const start = this.lineStart ?? active.c1;
    if (!range.isEqual(active)) this.stepWithin(range, rows, columns);
    else if (rows === 0) {
      this.move(0, columns);
      this.lineStart = start;
    } else if (this.lineStart === null) this.move(rows, 0);
    else {
      this.select(metrics.wholeCell(active.r1, start));
      this.move(rows, 0);
    }
  }

  private stepWithin({ c1, r1, c2, r2 }: Range, rows: number, columns: number): void {
    const { metrics } = this;
    const { selectionRange } = this.sheet!;
    let { row, col } = selectionRange.activeCell;
    const isShown = (): boolean => {
      const whole = metrics!.wholeCell(row, col);
      const isFirst = whole.r1 === row && whole.c1 === col;
      return isFirst && metrics!.rows.sizeOf(row) > 0 && metrics!.columns.sizeOf(col) > 0;
    };
    do {
      row += rows;
      col += columns;
      if (col > c2 || col < c1) {
        col = col > c2 ? c1 : c2;
        row += columns;
      } else if (row > r2 || row < r1) {
        row = row > r2 ? r1 : r2;
        col += rows;
      }
      if (row > r2) row = r1;
      if (row < r1) row = r2;
      if (col > c2) col = c1;
      if (col < c1) col = c2;
    } while (!isShown() && !selectionRange.activeCell.isEqual(new CellBase(row, col)));
    selectionRange.activeCell = new CellBase(row, col);
    this.onSelection();
    this.reveal(this.activeCell);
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
    if (range.r1 > this.lastRow - 5 || range.c1 > this.lastColumn - 2) {
      this.furthest = { row: Math.max(range.r1, this.furthest.row), col: Math.max(range.c1, this.furthest.col) };
      this.resizeRoom();
    }
    const box = metrics.placeOf(range);
    const startX = metrics.columns.startOf(col);
    const startY = metrics.rows.startOf(row);
    const width = this.grid.clientWidth - this.headerWidth - startX * zoom - 16;
    // On a phone, a sheet or the keyboard may cover the lower rows.
    const covered = this.grid.getBoundingClientRect().bottom - visibleBoxOf(this.grid).bottom;
    const height = this.grid.clientHeight - covered - this.headerTop - startY * zoom - 16;
    const along = (from: number, size: number, scroll: number, room: number): number => {
      if (from < scroll) return from;
      return from + size > scroll + room ? Math.max(0, Math.min(from, from + size - room)) : scroll;
    };
    if (range.c1 >= col) {
      this.scrollX = along((box.x - startX) * zoom, box.w * zoom, this.scrollX, width);
    }
    if (range.r1 >= row) {
      scroller.scrollTop = along((box.y - startY) * zoom, box.h * zoom, scroller.scrollTop, height);
    }
  }

  // Painting

  requestPaint(): void {
    this.isStale = true;
    this.requestOverlay();
  }
  /** Paints again what lies over the cells: while something is dragged, nothing else changes. */
  requestOverlay(): void {
    if (this.isPending) return;
    this.isPending = true;
    requestAnimationFrame(() => {
      this.isPending = false;
      if (this.isStale) this.paint();
      else this.paintSelection(KweBrowser.retinaPixelRatio);
    });
  }

  private paint(): void {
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
      origin.tx = this.sideways(pane.left - pane.x * zoom) * ratio;
      origin.ty = (pane.top - pane.y * zoom) * ratio;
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
  }

  private paintHeaders(context: CanvasRenderingContext2D, ratio: number): void {
    const { metrics, zoom, headerWidth, headerTop, grid } = this;
    if (!metrics || !this.hasHeaders) return;
    const { clientWidth: width, clientHeight: height } = grid;
    const { ranges } = metrics.sheet.selectionRange;
    const [before, above] = [this.outline.roomFor(true), this.outline.roomFor(false)];
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    context.textAlign = 'center';
    context.textBaseline = 'middle';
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
      context.font = `${Math.max(6, Math.min(12, h - 3))}px Arial, sans-serif`;
      context.fillText(text, x + w / 2, y + h / 2 + 1);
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
  }

  private paintSelection(ratio: number): void {
    const context = this.overlay.getContext('2d');
    const { metrics } = this;
    if (!context || !metrics) return;
    context.setTransform(1, 0, 0, 1, 0, 0);
    context.clearRect(0, 0, this.overlay.width, this.overlay.height);
    if (metrics.sheet.isChart) return;
    const active = this.activeCell;
    // What is selected is told by one frame: that of drawings, or that of cells.
    const { ranges } = metrics.sheet.selectionRange;
    for (const pane of this.objectRender.isActive ? [] : this.panes()) {
      context.save();
      context.setTransform(ratio, 0, 0, ratio, 0, 0);
      context.beginPath();
      context.rect(this.sideways(pane.left, pane.width), pane.top, pane.width, pane.height);
      context.clip();
      const inPane = (range: Range): [number, number, number, number] => {
        const { x, y, w, h } = this.boxInPane(range, pane);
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
      context.restore();
    }
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    for (const mark of this.marks) {
      context.save();
      mark.paint?.(context);
      context.restore();
    }
    this.handles.place(this.isTouch && !this.editor.place && !this.objectRender.isActive);
    this.listener.onPaint();
    const { sizeGuide: guide, grid } = this;
    if (!guide) return;
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    context.fillStyle = accent;
    if (guide.isColumn) context.fillRect(guide.at, 0, 1, grid.clientHeight);
    else context.fillRect(0, guide.at, grid.clientWidth, 1);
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
    if (this.objectRender.isActive) this.objectRender.pointer.takeKeys();
    else if (!this.editor.focus()) this.scroller.focus({ preventScroll: true });
  }
}
