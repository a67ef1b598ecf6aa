import { markStage } from '../../common/api/openingStages.ts';
import { g_inputContext } from '../../common/base/globals.ts';
import { g_dKoef_mm_to_pix } from '../../common/base/units.ts';
import type { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import type { CColumnsMarkup } from '../../common/graphics/CColumnsMarkup.ts';
import type { PageBand } from '../../common/graphics/CGraphicsBase.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { CTableMarkup } from '../../common/graphics/CTableMarkup.ts';
import type { CTableOutline } from '../../common/graphics/CTableOutline.ts';
import type { ForeignCarets } from '../../common/view/carets/ForeignCarets.ts';
import type { ControlGeometry, FramedControl, FrameHit } from '../../common/view/overlay/CContentControlTrack.ts';
import { ContentControls, type FrameMode } from '../../common/view/overlay/ContentControls.ts';
import type { RulerFrame, RulerMarks } from '../../common/view/rulers/RulerPair.ts';
import type { TouchDrawingDocument } from '../../common/view/touch/CMobileDelegateEditor.ts';
import type { PagePoint, ViewPoint } from '../../common/view/touch/types.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { CaretRecord } from '../paragraph/caret/paragraphCaret.ts';
import type { CTable } from '../table/CTable.ts';
import type { CEditorPage } from './CEditorPage.ts';

/** A rectangle of the selection, in millimetres on its page. */
interface SelectedPart {
  page: number;
  x: number;
  y: number;
  w: number;
  h: number;
  /** From where it lies to the page, if that is not the same for all of the selection. */
  matrix: CMatrix | null | undefined;
}

/** A line or a frame that is being drawn on a page, from corner to corner. */
export interface DrawnFigure {
  readonly page: number;
  readonly x0: number;
  readonly y0: number;
  readonly x1: number;
  readonly y1: number;
  readonly isLine: boolean;
  readonly isErasing: boolean;
}

/** What the document sees of its view: it tells here what changed, and asks where things are on the screen. */
export class CDrawingDocument implements TouchDrawingDocument {
  readonly m_oWordControl: CEditorPage;
  /** The pages that have been laid out so far. */
  m_lCountCalculatePages = 0;
  m_lPagesCount = 0;
  m_lCurrentPage = -1;
  TextMatrix: CMatrix | null = null;
  SelectionMatrix: CMatrix | null = null;
  m_bIsSelection = false;
  UpdateTargetFromPaint = false;
  UpdateTargetCheck = false;
  NeedScrollToTargetFlag = false;
  /** The line that shows where a border of a table, or something on a ruler, is being dragged to. */
  tableLine: { page: number; isColumn: boolean; position: number } | null = null;
  figure: DrawnFigure | null = null;
  /** Lines are hit by what a canvas says. */
  readonly CanvasHitContext = document.createElement('canvas').getContext('2d')!;
  private selected: SelectedPart[] = [];
  private framedPages = '';
  private lockedCursor: string | null = null;

  /** The frames around content controls. */
  readonly contentControls: ContentControls;

  constructor(view: CEditorPage) {
    this.m_oWordControl = view;
    this.contentControls = new ContentControls(this);
  }

  get koef(): number {
    return this.m_oWordControl.map.scale;
  }
  get IsMobileVersion(): boolean {
    return this.m_oWordControl.m_oApi.isMobileVersion === true;
  }
  get isForFingers(): boolean {
    return this.m_oWordControl.m_oApi.isMobileVersion === true || this.m_oWordControl.fingers.isFinger;
  }
  modeOf(control: FramedControl): FrameMode {
    const { m_oLogicDocument: document } = this;
    const none = { IsNoButtons: true, IsFillFormsMode: false, isLocked: false };
    return document?.modeOfFrame(control as ContentControl) ?? none;
  }
  repaint(): void {
    this.m_oWordControl.OnUpdateOverlay();
  }
  /** Puts frames around the controls with the cursor; the innermost comes last. */
  frameControls(controls: readonly ContentControl[], geometryOf: (control: ContentControl) => ControlGeometry): void {
    const { contentControls: frames } = this;
    if (controls.length === 0 && frames.ContentControlObjects.length === 0) return;
    frames.startCollectTracks();
    for (const control of controls) frames.addTrackIn(control, geometryOf(control));
    frames.endCollectTracks();
  }
  hoverControl(control: ContentControl | null, geometry: ControlGeometry | null): void {
    this.contentControls.addTrackHover(control, geometry);
  }
  /** The part of a frame under a point of a page. */
  findFrame(x: number, y: number, page: number): FrameHit | null {
    return this.contentControls.find(x, y, page);
  }
  /** Other pages are seen: of a long control, only those have a frame. */
  followFrames(pages: readonly number[]): void {
    const key = pages.join();
    if (key === this.framedPages) return;
    this.framedPages = key;
    if (this.contentControls.ContentControlObjects.some(({ rects }) => rects))
      this.m_oLogicDocument?.showControlFrames();
  }
  sendEvent(name: string): void {
    this.m_oWordControl.m_oApi.sendEvent(name);
  }

  get m_oLogicDocument(): CEditorPage['m_oLogicDocument'] {
    return this.m_oWordControl.m_oLogicDocument;
  }

  // Layout and painting

  OnStartRecalculate(pages: number): void {
    this.m_lCountCalculatePages = pages;
  }

  /** A page has been laid out; with a band, all else on it is as it was. */
  OnRecalculatePage(index: number, band?: PageBand): void {
    this.m_lCountCalculatePages = Math.max(this.m_lCountCalculatePages, index + 1);
    // Where comments stand is noted as their page is painted: it is painted whole.
    const isPart = band && !this.m_oLogicDocument?.Comments.Pages[index]?.length;
    this.m_oWordControl.onPageChanged(index, index, isPart ? band : undefined);
  }

  OnEndRecalculate(isFull: boolean): void {
    const { m_oWordControl: view, m_oLogicDocument: document } = this;
    if (isFull) {
      this.m_lCountCalculatePages = document?.Pages.length ?? 0;
      markStage('lastPage');
    }
    this.m_lPagesCount = this.m_lCountCalculatePages;
    view.onLayoutChanged();
    document?.UpdateTracks();
  }

  OnRepaintPage(index: number): void {
    this.m_oWordControl.onPageChanged(index, index);
  }
  /** The same for a slide whose drawings are up to date. */
  OnRecalculateSlide(index: number): void {
    this.OnRepaintPage(index);
  }
  ClearCachePages(): void {
    this.m_oWordControl.onPageChanged(0);
  }
  FirePaint(): void {
    this.m_oWordControl.OnScroll();
  }
  SetCurrentPage(page: number): void {
    if (page === this.m_lCurrentPage || page < 0) return;
    this.m_lCurrentPage = page;
    this.m_oWordControl.onCurrentPage(page);
  }

  // The caret

  UpdateTarget({ X, Y, Height, PageNum, Transform }: CaretRecord, color?: CDocumentColor | null): void {
    const { m_oWordControl: view } = this;
    view.caret.place = { X, Y, Height, page: PageNum };
    if (color) view.caret.setColor(color);
    this.UpdateTargetTransform(Transform);
    view.caret.restart();
    view.moveInput();
    this.SetCurrentPage(PageNum);
  }
  UpdateTargetTransform(matrix?: CMatrix | null): void {
    this.TextMatrix = matrix ?? null;
    this.m_oWordControl.caret.matrix = this.TextMatrix;
    this.m_oWordControl.placeCaret();
  }
  MultiplyTargetTransform(matrix: CMatrix): void {
    const next = this.TextMatrix?.CreateDublicate() ?? null;
    if (next) next.Multiply(matrix);
    this.UpdateTargetTransform(next ?? matrix);
  }
  TargetStart(_isForced = false): void {
    this.m_oWordControl.caret.restart();
  }
  TargetShow(): void {
    this.m_oWordControl.caret.isShown = true;
    this.m_oWordControl.placeCaret();
  }
  TargetEnd(): void {
    this.m_oWordControl.caret.isShown = false;
    this.m_oWordControl.placeCaret();
    // Before a selection, keyboards find no word to go on with.
    queueMicrotask(() => g_inputContext?.checkText());
  }
  private get target(): { x: number; y: number; height: number; page: number } | null {
    const { place, matrix } = this.m_oWordControl.caret;
    if (!place) return null;
    const x = matrix ? matrix.TransformPointX(place.X, place.Y) : place.X;
    const y = matrix ? matrix.TransformPointY(place.X, place.Y) : place.Y;
    return { x, y, height: place.Height, page: place.page };
  }
  scrollToTarget(): void {
    const { target } = this;
    if (target) this.m_oWordControl.showPlace(target.x, target.y, target.height, target.page);
  }
  /** Whether the cursor stands between two heights of the window. */
  isTargetWithin(top: number, bottom: number): boolean {
    const { target } = this;
    if (!target) return false;
    const { Y: y } = this.m_oWordControl.toWindow(target.x, target.y, target.page);
    return y >= top && y < bottom;
  }

  // The carets of others, while several people have the document open

  carets: ForeignCarets | null = null;

  Collaborative_UpdateTarget(...target: Parameters<ForeignCarets['Collaborative_UpdateTarget']>): void {
    this.carets?.Collaborative_UpdateTarget(...target);
    this.m_oWordControl.OnScroll();
  }
  Collaborative_TargetsUpdate(isChangePosition?: boolean): void {
    this.carets?.Collaborative_TargetsUpdate(isChangePosition);
  }
  Collaborative_RemoveTarget(id: string): void {
    this.carets?.Collaborative_RemoveTarget(id);
  }

  // The selection

  SelectEnabled(isEnabled: boolean): void {
    this.m_bIsSelection = isEnabled;
    if (!isEnabled) this.SelectClear();
  }
  SelectClear(): void {
    this.selected = [];
  }
  AddPageSelection(page: number, x: number, y: number, w: number, h: number, matrix?: CMatrix | null): void {
    this.selected.push({ page, x, y, w, h, matrix });
  }
  SelectShow(): void {
    this.m_oWordControl.OnUpdateOverlay();
  }
  UpdateSelectionTransform(matrix?: CMatrix | null): void {
    this.SelectionMatrix = matrix ?? null;
  }
  /** What is selected on a page: asked for when the page is painted, for selections may run over hundreds of pages. */
  getSelectedParts(page: number): readonly SelectedPart[] {
    return this.partsOf(() => this.m_oLogicDocument?.DrawSelectionOnPage(page)).filter((part) => part.page === page);
  }
  partsOf(tellParts: () => void): readonly SelectedPart[] {
    this.selected = [];
    if (this.m_bIsSelection) tellParts();
    return this.selected;
  }

  // Places

  /** A point of the window as a place on the nearest page. */
  ConvertCoordsFromCursor2(x: number, y: number): PagePoint {
    return this.m_oWordControl.toPage(x, y);
  }
  /** A place on a page as a point of the window. */
  ConvertCoordsToCursorWR(x: number, y: number, page: number, transform?: CMatrix | null): ViewPoint {
    if (!transform) return this.m_oWordControl.toWindow(x, y, page);
    return this.m_oWordControl.toWindow(transform.TransformPointX(x, y), transform.TransformPointY(x, y), page);
  }
  ConvertCoordsToAnotherPage(x: number, y: number, from: number, to: number): ViewPoint {
    const { pages, scale } = this.m_oWordControl.map;
    const [source, target] = [pages[from], pages[to]];
    if (!source || !target) return { X: x, Y: y };
    return { X: x + (source.left - target.left) / scale, Y: y + (source.top - target.top) / scale };
  }
  GetMMPerDot(dots: number): number {
    return dots / this.m_oWordControl.map.scale;
  }
  GetVisibleMMHeight(): number {
    return this.m_oWordControl.viewHeight / this.m_oWordControl.map.scale;
  }
  /** The places at the upper and at the lower edge of the view. */
  GetVisibleRegion(): [{ Page: number; Y: number }, { Page: number; Y: number }] | null {
    const { map, scrollTop, viewHeight } = this.m_oWordControl;
    if (map.pages.length === 0) return null;
    const at = (y: number): { Page: number; Y: number } => {
      const Page = map.indexAt(y);
      const { top, Height } = map.pages[Page]!;
      return { Page, Y: Math.min(Height, Math.max(0, (y - top) / map.scale)) };
    };
    return [at(scrollTop), at(scrollTop + viewHeight)];
  }

  /** What is seen of a page, in its millimetres; null for one that is out of view. */
  getSeenPart(index: number): { x: number; y: number; w: number; h: number } | null {
    const { map, scrollLeft, scrollTop, viewWidth, viewHeight } = this.m_oWordControl;
    const page = map.pages[index];
    if (!page) return null;
    const within = (place: number, length: number): number => Math.min(length, Math.max(0, place / map.scale));
    const x = within(scrollLeft - page.left, page.Width);
    const y = within(scrollTop - page.top, page.Height);
    const w = within(scrollLeft + viewWidth - page.left, page.Width) - x;
    const h = within(scrollTop + viewHeight - page.top, page.Height) - y;
    return w > 0 && h > 0 ? { x, y, w, h } : null;
  }

  // The pointer

  SetCursorType(type: string, _data?: object): void {
    this.m_oWordControl.setCursor(this.lockedCursor ?? type);
  }
  LockCursorType(type: string): void {
    this.lockedCursor = type;
    this.m_oWordControl.setCursor(type);
  }
  UnlockCursorType(): void {
    this.lockedCursor = null;
  }

  // Tables

  get TableOutlineDr(): CEditorPage['tableOutline'] {
    return this.m_oWordControl.tableOutline;
  }
  StartTrackTable(outline: CTableOutline<CTable>, transform: CMatrix | null = null): void {
    this.TableOutlineDr.track(outline, transform);
  }
  EndTrackTable(): void {
    this.TableOutlineDr.track(null);
  }

  /** Shows what the pen or the eraser is drawing. */
  showFigure(figure: DrawnFigure | null): void {
    if (figure === this.figure) return;
    this.figure = figure;
    this.m_oWordControl.OnUpdateOverlay();
  }

  // Rulers

  /** Somebody sees them, and is not dragging there: then they know better. */
  get hasRulers(): boolean {
    return this.m_oWordControl.rulers?.isBusy === false;
  }
  startRulers(page: number, width: number, height: number): void {
    this.m_oWordControl.rulers?.start(page, width, height);
  }
  Set_RulerState_Paragraph(frame: RulerFrame, isCanMoveMargins = false): void {
    this.m_oWordControl.rulers?.showFrame(frame, isCanMoveMargins);
  }
  Set_RulerState_HdrFtr(isHeader: boolean, top: number, bottom: number): void {
    this.m_oWordControl.rulers?.showHeader(isHeader, top, bottom);
  }
  Set_RulerState_Columns(markup: CColumnsMarkup): void {
    this.m_oWordControl.rulers?.showColumns(markup);
  }
  Set_RulerState_Table(markup: CTableMarkup): void {
    this.showRulerLine(null);
    if (this.hasRulers) this.m_oWordControl.rulers?.showTable(markup);
  }
  setRulerMarks(marks: RulerMarks | null): void {
    this.m_oWordControl.rulers?.showMarks(marks);
  }
  UpdateTableRuler(isColumn: boolean, _index: number, position: number, page: number): void {
    this.showRulerLine({ isColumn, position }, page);
  }
  /** Shows on the page where something is being dragged to. */
  showRulerLine(
    line: { isColumn: boolean; position: number } | null,
    page = this.m_oWordControl.rulers?.page ?? 0,
  ): void {
    if (!line && !this.tableLine) return;
    this.tableLine = line && { ...line, page };
    this.m_oWordControl.OnUpdateOverlay();
  }

  /** The zoom as a factor. */
  get zoom(): number {
    return this.m_oWordControl.map.scale / g_dKoef_mm_to_pix;
  }
}
