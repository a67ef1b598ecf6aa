/*
 * Stands between touch handling and the editor of text documents: it answers questions about the
 * selection, drawings, zoom and scroll position, and passes gestures on as commands. It keeps no
 * state beyond the view and the API, and looks up the document, the renderer and the scroll bars
 * when they are needed. Places on a page and points in the window are converted by the drawing
 * document. The menu position builds on that: GetContextMenuInfo finds the places, which are then
 * converted and framed by a box. Presses share the one global_mouseEvent with the rest of the
 * pointer code.
 */
import { KweBrowser } from '../../base/browser.ts';
import { g_dKoef_pix_to_mm } from '../../base/units.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import type { EdgeScroller } from '../pointer/EdgeScroller.ts';
import {
  g_mouse_event_type_down,
  g_mouse_event_type_move,
  g_mouse_event_type_up,
  type PointerInput,
} from '../pointer/events.ts';
import { type CMouseEventHandler, global_mouseEvent } from '../pointer/mouse.ts';
import {
  type ContextMenuInfo,
  type DocumentRendererView,
  MobileTouchContextMenuType,
  type NearestPosition,
  type PagePoint,
  type ScrollReport,
  type SelectionRects,
  type TouchDelegate,
  type TouchScrollBar,
  type TouchView,
  type ViewBox,
  type ViewPoint,
} from './types.ts';

/** Selections narrower than this, in millimetres, are none. */
const narrow = 0.0001;
/** Room beside the page that a fitting zoom leaves, in millimetres. */
const pageMargin = 10;
/**
 * The least fit in per cent outside the mobile version. A view narrower than the margin would
 * otherwise give zero or a negative zoom.
 */
const smallestFit = 5;

/** The drawings of a page, as far as fingers take hold of them. */
export interface TouchDrawings {
  /** What surrounds the selected drawings; null without any. */
  getSelectedObjectsBounds(): {
    minX: number;
    minY: number;
    maxX: number;
    maxY: number;
    pageIndex: number;
  } | null;
  /** Whether a drawing can be taken at a place; with the flag, only one that is selected. */
  isPointInDrawingObjects3(x: number, y: number, page: number, isSelected: boolean): boolean;
  addDrawingAt(x: number, y: number, page: number): boolean;
  leaveHandlesAt(x: number, y: number, page: number): boolean;
  cancelDrag(): boolean;
}

/** What a document tells of its selection, and what it takes from the pointer. */
export interface TouchDocument {
  readonly CurPage: number;
  getGraphicController(page: number): TouchDrawings | null;
  /** Whether a point of a page lies in the selected text. */
  isTextSelectedAt(x: number, y: number, page: number): boolean;
  /** Begins to select at a point, as a press beside everything else would. */
  startSelectionAt(x: number, y: number, page: number): void;
  IsSelectionUse(): boolean;
  IsNumberingSelection(): boolean;
  GetSelectionBounds(): SelectionRects | null | undefined;
  Get_TargetPos(): { X: number; Y: number; PageNum: number; Height?: number } | null | undefined;
  Get_NearestPos(page: number, x: number, y: number): NearestPosition | null | undefined;
  MoveCursorToNearestPos(position: never): void;
  Document_UpdateSelectionState(): void;
  /** Whether the icon of the comment that is shown lies there: it can be dragged. */
  isOnOpenComment?(x: number, y: number, page: number): boolean;
  /** What is selected is only the prompt of an empty field: it waits for text, as a cursor does. */
  isAtPrompt?(): boolean;
  /** Whether something at a place answers a tap, selected or not. */
  takesTap?(x: number, y: number, page: number): boolean;
  /** The link under a point of a page. */
  findLink?(x: number, y: number, page: number): object | null;
  /** Takes hold of a line between columns at a place; false without one. */
  grabColumnLine?(x: number, y: number, page: number): boolean;
  /** What the pointer drags in the text. */
  readonly pointerMode?: { cancel(): void } | null;
  /** The last press, and whether something that takes no text has answered it. */
  readonly press?: { readonly isAnswered: boolean };
  OnMouseDown(event: CMouseEventHandler, x: number, y: number, page: number): void;
  OnMouseMove(event: CMouseEventHandler, x: number, y: number, page: number): void;
  OnMouseUp(event: CMouseEventHandler, x: number, y: number, page: number): void;
}

export interface TouchDrawingDocument {
  NeedScrollToTargetFlag?: boolean;
  readonly m_oDocumentRenderer?: DocumentRendererView | null;
  /** The transforms with which the cursor and the selection are drawn; null for none. */
  readonly TextMatrix: CMatrix | null;
  readonly SelectionMatrix: CMatrix | null;
  ConvertCoordsFromCursor2(x: number, y: number): PagePoint;
  ConvertCoordsToCursorWR(x: number, y: number, page: number): ViewPoint;
}

export interface TouchEditorView extends TouchView {
  readonly m_oDrawingDocument: TouchDrawingDocument;
  readonly m_oLogicDocument: TouchDocument | null;
  readonly m_oEditor: {
    readonly AbsolutePosition: { readonly L: number; readonly R: number };
    readonly HtmlElement: HTMLElement | null;
  };
  /** In per cent. */
  readonly m_nZoomValue: number;
  /** Of the widest page, in millimetres. */
  readonly m_dDocumentPageWidth: number;
  readonly m_oScrollVerApi: TouchScrollBar | null;
  readonly m_oScrollHorApi: TouchScrollBar | null;
  readonly dragScroller: EdgeScroller;
  zoomAt(percent: number, point?: ViewPoint, place?: PagePoint | null): void;
  /** The part of the window in which nothing covers the view. */
  visibleBox(): ViewBox;
  showLens(point: ViewPoint | null): void;
  onMouseDown(event: PointerInput): void;
  onMouseMove(event: PointerInput): void;
  onMouseUp(event: PointerInput): void;
}

/** Lets the touch manager work in the editor of text documents. */
export class CMobileDelegateEditor implements TouchDelegate {
  readonly HtmlPage: TouchEditorView;
  readonly Api: { readonly isMobileVersion?: boolean };

  constructor(view: TouchEditorView, api: CMobileDelegateEditor['Api']) {
    this.HtmlPage = view;
    this.Api = api;
  }

  get DrawingDocument(): TouchDrawingDocument {
    return this.HtmlPage.m_oDrawingDocument;
  }

  /**
   * May be null. The questions passed on to it below then get null or false for an answer, and the
   * commands do nothing.
   */
  get LogicDocument(): TouchDocument | null {
    return this.HtmlPage.m_oLogicDocument;
  }

  private get renderer(): DocumentRendererView | null {
    return this.DrawingDocument.m_oDocumentRenderer ?? null;
  }

  IsNativeViewer(): boolean {
    return this.renderer !== null;
  }

  ConvertCoordsFromCursor(x: number, y: number): PagePoint {
    return this.DrawingDocument.ConvertCoordsFromCursor2(x, y);
  }

  ConvertCoordsToCursor(x: number, y: number, page: number): ViewPoint {
    return this.DrawingDocument.ConvertCoordsToCursorWR(x, y, page);
  }

  GetSelectionTransform(): CMatrix | null {
    return this.DrawingDocument.SelectionMatrix;
  }

  /**
   * Gives rectangles for selected text alone. Selected drawings and the prompt of an empty field
   * yield null, even while the document reports a selection.
   */
  GetSelectionRectsBounds(): SelectionRects | null {
    const { LogicDocument: document } = this;
    const isText = document?.IsSelectionUse() && !this.drawingBounds && !document.isAtPrompt?.();
    return isText ? (document?.GetSelectionBounds() ?? null) : null;
  }

  /**
   * The flag narrows the search among drawings but not the comment icon, which counts either way.
   * Without drawings and without isOnOpenComment the result would be undefined, hence the false at
   * the end.
   */
  GetObjectTrack(x: number, y: number, page: number, isSelected: boolean): boolean {
    const { LogicDocument: document } = this;
    const drawings = document?.getGraphicController(page);
    return (
      (drawings?.isPointInDrawingObjects3(x, y, page, isSelected) || document?.isOnOpenComment?.(x, y, page)) ?? false
    );
  }

  LeaveHandles(x: number, y: number, page: number): boolean {
    return this.LogicDocument?.getGraphicController(page)?.leaveHandlesAt(x, y, page) ?? false;
  }

  AddObject(x: number, y: number, page: number): boolean {
    return this.LogicDocument?.getGraphicController(page)?.addDrawingAt(x, y, page) ?? false;
  }

  GetZoom(): number {
    return this.HtmlPage.m_nZoomValue;
  }

  SetZoom(percent: number, point?: ViewPoint, place?: PagePoint | null): void {
    this.HtmlPage.zoomAt(percent, point, place);
  }

  /**
   * Asks the current page and no other, and fetches the bounds anew at each reading, so a caller
   * that needs them twice should keep the result.
   */
  private get drawingBounds(): ReturnType<TouchDrawings['getSelectedObjectsBounds']> {
    const { LogicDocument: document } = this;
    return document?.getGraphicController(document.CurPage)?.getSelectedObjectsBounds() ?? null;
  }

  /**
   * The icon of the comment that is shown counts as selected too, since GetObjectTrack answers for
   * it.
   */
  IsInSelection(x: number, y: number, page: number): boolean {
    return this.GetObjectTrack(x, y, page, true) || (this.LogicDocument?.isTextSelectedAt(x, y, page) ?? false);
  }

  TakesTap(x: number, y: number, page: number): boolean {
    return this.LogicDocument?.takesTap?.(x, y, page) ?? false;
  }

  IsLink(x: number, y: number, page: number): boolean {
    return Boolean(this.LogicDocument?.findLink?.(x, y, page));
  }

  IsTapAnswered(): boolean {
    return this.LogicDocument?.press?.isAnswered ?? false;
  }

  Logic_StartSelection(x: number, y: number, page: number): void {
    this.LogicDocument?.startSelectionAt(x, y, page);
  }

  FollowDrag(move: () => void): void {
    this.HtmlPage.dragScroller.follow(global_mouseEvent, move);
  }

  StopDrag(): void {
    this.HtmlPage.dragScroller.stop();
  }

  CancelDrag(): void {
    const { LogicDocument: document } = this;
    document?.getGraphicController(document.CurPage)?.cancelDrag();
  }

  GrabColumn(x: number, y: number, page: number): boolean {
    return this.LogicDocument?.grabColumnLine?.(x, y, page) ?? false;
  }

  ReleaseColumn(): void {
    this.LogicDocument?.pointerMode?.cancel();
  }

  ShowLens(point: ViewPoint | null): void {
    this.HtmlPage.showLens(point);
  }

  /**
   * The zoom in whole per cent at which a page fills the width. A renderer has its own factor,
   * which is turned into per cent. Without a renderer and with a page width of zero, the fit
   * starts from 100.
   */
  GetZoomFit(): number {
    const { renderer, HtmlPage: view } = this;
    let fit = 100;
    if (renderer) fit = renderer.calculateZoomToWidth() * 100;
    else if (view.m_dDocumentPageWidth > 0) {
      const { AbsolutePosition: position, HtmlElement: element } = view.m_oEditor;
      if (this.Api.isMobileVersion) {
        // The canvas is measured in device pixels, so the ratio is divided out before the change
        // to millimetres: 800 pixels at a ratio of 2 count as 400. No margin is taken off here,
        // and a missing element counts as a width of 0.
        const width = (element as HTMLCanvasElement | null)?.width ?? 0;
        fit = (100 * (width / KweBrowser.retinaPixelRatio) * g_dKoef_pix_to_mm) / view.m_dDocumentPageWidth;
      } else {
        // From 0 to 178, less the margin of 10, leaves 168; for a page 210 wide that is a fit of
        // 80 per cent.
        const width = position.R - position.L - pageMargin;
        fit = Math.max(smallestFit, (100 * width) / view.m_dDocumentPageWidth);
      }
    }
    // The result stays below the exact fit, so that the page doesn't outgrow its room: 80 becomes
    // 79, and 83.7 becomes 83.
    return Math.trunc(fit - 0.5);
  }

  /**
   * The order of the questions decides: drawings win over whatever the text reports, and a prompt
   * is sorted out as Target before the width of the selection is looked at.
   */
  GetContextMenuType(): MobileTouchContextMenuType {
    const { LogicDocument: document } = this;
    if (!document) return MobileTouchContextMenuType.None;
    if (this.drawingBounds) return MobileTouchContextMenuType.Object;
    if (!document.IsSelectionUse() || document.isAtPrompt?.()) return MobileTouchContextMenuType.Target;
    const { Start: start, End: end } = document.GetSelectionBounds() ?? {};
    // A selection can be in use and still cover nothing. With both widths 0 and both X at 20 it is
    // none; with X at 20 and 35 it is one. Selected numbering counts without any width.
    const isWide =
      start && end && (Math.abs(start.W) > narrow || Math.abs(end.W) > narrow || Math.abs(start.X - end.X) > narrow);
    const isText = isWide || document.IsNumberingSelection();
    return isText ? MobileTouchContextMenuType.Select : MobileTouchContextMenuType.None;
  }

  /**
   * Fills the object of the caller, which may hold an earlier answer, so the three fields are
   * deleted first. At most one is set again: drawings come before the cursor, and the cursor
   * before selected text.
   */
  GetContextMenuInfo(info: ContextMenuInfo): void {
    delete info.targetPos;
    delete info.selectText;
    delete info.objectBounds;
    const { LogicDocument: document, DrawingDocument: drawing } = this;
    if (!document) return;
    // Text can be drawn through a matrix, and its places have to go through the same one to match
    // what is seen. Without a matrix they stay as they are, as the bounds of drawings do below.
    const through = (matrix: CMatrix | null, X: number, Y: number): ViewPoint =>
      matrix ? { X: matrix.TransformPointX(X, Y), Y: matrix.TransformPointY(X, Y) } : { X, Y };
    const bounds = this.drawingBounds;
    if (bounds) {
      const { minX, minY, maxX, maxY, pageIndex } = bounds;
      info.objectBounds = { X: minX, Y: minY, R: maxX, B: maxY, Page: pageIndex };
      return;
    }
    if (!document.IsSelectionUse()) {
      const cursor = document.Get_TargetPos();
      if (cursor) {
        const { X, Y, PageNum: Page, Height = 0 } = cursor;
        info.targetPos = { ...through(drawing.TextMatrix, X, Y), Page, Height };
      }
      return;
    }
    const { Start: start, End: end } = document.GetSelectionBounds() ?? {};
    if (start && end) {
      // The selection runs from the upper left corner of its first rectangle to the lower right
      // one of its last. An end with X 30, W 5, Y 40 and H 4 gives 35 and 44 before the transform.
      // A rectangle's own transform is preferred to the common one.
      const first = through(start.Transform ?? drawing.SelectionMatrix, start.X, start.Y);
      const last = through(end.Transform ?? drawing.SelectionMatrix, end.X + end.W, end.Y + end.H);
      info.selectText = { X1: first.X, Y1: first.Y, Page1: start.Page, X2: last.X, Y2: last.Y, Page2: end.Page };
    }
  }

  /** Above the middle of what the menu is for: the cursor, or what is selected. */
  GetContextMenuPosition(): ViewPoint & { Mode: MobileTouchContextMenuType; Box: ViewBox } {
    const info: ContextMenuInfo = {};
    this.GetContextMenuInfo(info);
    const { targetPos, selectText, objectBounds } = info;
    const places: PagePoint[] = [];
    // The cursor gives its top and its foot, so that the box has the height of the cursor and
    // isn't a mere point.
    if (targetPos) places.push(targetPos, { ...targetPos, Y: targetPos.Y + (targetPos.Height ?? 0) });
    if (selectText) {
      places.push({ X: selectText.X1, Y: selectText.Y1, Page: selectText.Page1 });
      places.push({ X: selectText.X2, Y: selectText.Y2, Page: selectText.Page2 });
    }
    if (objectBounds) {
      places.push({ X: objectBounds.X, Y: objectBounds.Y, Page: objectBounds.Page });
      places.push({ X: objectBounds.R, Y: objectBounds.B, Page: objectBounds.Page });
    }
    const points = places.map(({ X, Y, Page }) => this.ConvertCoordsToCursor(X, Y, Page));
    // Without any place the pointer's position serves. The box needs at least one point, since
    // Math.min of nothing is Infinity.
    if (points.length === 0) points.push({ X: global_mouseEvent.X, Y: global_mouseEvent.Y });
    const xs = points.map(({ X }) => X);
    const ys = points.map(({ Y }) => Y);
    // The smallest and largest are sought because a transform can turn the first corner past the
    // last. Points at 100, 200 and 180, 260 put the menu at 140, 200.
    const Box = { left: Math.min(...xs), top: Math.min(...ys), right: Math.max(...xs), bottom: Math.max(...ys) };
    return { X: (Box.left + Box.right) / 2, Y: Box.top, Mode: this.GetContextMenuType(), Box };
  }

  Logic_GetNearestPos(x: number, y: number, page: number): NearestPosition | null {
    return this.LogicDocument?.Get_NearestPos(page, x, y) ?? null;
  }

  Logic_MoveCursorToNearestPos(position: NearestPosition): void {
    this.LogicDocument?.MoveCursorToNearestPos(position as never);
  }

  /**
   * The type is set before the call, since the document is handed the shared event itself. The
   * other fields keep what was last written into them, and the place comes separately, as page
   * coordinates. Move and up work the same way.
   */
  Logic_OnMouseDown(x: number, y: number, page: number): void {
    global_mouseEvent.Type = g_mouse_event_type_down;
    this.LogicDocument?.OnMouseDown(global_mouseEvent, x, y, page);
  }

  Logic_OnMouseMove(x: number, y: number, page: number): void {
    global_mouseEvent.Type = g_mouse_event_type_move;
    this.LogicDocument?.OnMouseMove(global_mouseEvent, x, y, page);
  }

  Logic_OnMouseUp(x: number, y: number, page: number): void {
    global_mouseEvent.Type = g_mouse_event_type_up;
    this.LogicDocument?.OnMouseUp(global_mouseEvent, x, y, page);
  }

  Drawing_OnMouseDown(event: PointerInput): void {
    this.HtmlPage.onMouseDown(event);
  }

  Drawing_OnMouseMove(event: PointerInput): void {
    this.HtmlPage.onMouseMove(event);
  }

  Drawing_OnMouseUp(event: PointerInput): void {
    this.HtmlPage.onMouseUp(event);
  }

  private get bars(): { vertical: TouchScrollBar | null; horizontal: TouchScrollBar | null } {
    // Both bars come from the same source, which is the renderer if there is one. Either can be
    // null, and GetScroll then reports 0 for its position and its limit.
    const { m_oScrollVerApi: vertical, m_oScrollHorApi: horizontal } = this.renderer ?? this.HtmlPage;
    return { vertical, horizontal };
  }

  GetScroll(): { x: number; y: number; maxX: number; maxY: number } {
    const { vertical, horizontal } = this.bars;
    return {
      x: horizontal?.scrollHCurrentX ?? 0,
      y: vertical?.scrollVCurrentY ?? 0,
      maxX: horizontal?.maxScrollX ?? 0,
      maxY: vertical?.maxScrollY ?? 0,
    };
  }

  /**
   * Reports run against the direction of the bars, so a y of -120 scrolls to 120. 'v' and 'h' move
   * one bar, 'n' moves both, and another value moves neither.
   */
  ScrollTo({ x, y, directionLocked, isAnimating }: ScrollReport): void {
    // Set before the bars move, so that whatever their scrolling sets off finds it already. The
    // last report of a movement clears it ahead of OnScroll.
    this.HtmlPage.NoneRepaintPages = isAnimating;
    const { vertical, horizontal } = this.bars;
    if (directionLocked === 'v' || directionLocked === 'n') vertical?.scrollToY(-y);
    if (directionLocked === 'h' || directionLocked === 'n') horizontal?.scrollToX(-x);
    // What was left out on the way is painted now, though the last report moves nothing.
    if (!isAnimating) this.HtmlPage.OnScroll();
  }
}
