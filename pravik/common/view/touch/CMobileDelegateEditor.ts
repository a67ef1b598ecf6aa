import { KweBrowser } from '../../base/browser.ts';
import { g_dKoef_pix_to_mm } from '../../base/units.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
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
  type ViewPoint,
} from './types.ts';

/** Selections narrower than this, in millimetres, are none. */
const narrow = 0.0001;
/** Room beside the page that a fitting zoom leaves, in millimetres. */
const pageMargin = 10;
const smallestFit = 5;

/** What a document tells of its selection, and what it takes from the pointer. */
export interface TouchDocument {
  readonly DrawingObjects: {
    getSelectedObjectsBounds?(
      isText?: boolean,
    ): { minX: number; minY: number; maxX: number; maxY: number; pageIndex: number } | null | undefined;
    isPointInDrawingObjects3?(x: number, y: number, page: number, isSelected: boolean, isText: boolean): boolean;
  } | null;
  IsSelectionUse(): boolean;
  IsNumberingSelection(): boolean;
  GetSelectionBounds(): SelectionRects | null | undefined;
  Get_TargetPos(): { X: number; Y: number; PageNum: number } | null | undefined;
  Get_NearestPos(page: number, x: number, y: number): NearestPosition | null | undefined;
  MoveCursorToNearestPos(position: never): void;
  Document_UpdateSelectionState(): void;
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
  onMouseDown(event: PointerInput): void;
  onMouseMove(event: PointerInput): void;
  onMouseUp(event: PointerInput): void;
}

/** Lets the touch manager work in the editor of text documents. */
export class CMobileDelegateEditor implements TouchDelegate {
  readonly HtmlPage: TouchEditorView;
  readonly Api: { readonly isMobileVersion?: boolean; zoom(percent: number): void };

  constructor(view: TouchEditorView, api: CMobileDelegateEditor['Api']) {
    this.HtmlPage = view;
    this.Api = api;
  }

  get DrawingDocument(): TouchDrawingDocument {
    return this.HtmlPage.m_oDrawingDocument;
  }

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

  GetSelectionRectsBounds(): SelectionRects | null {
    return this.LogicDocument?.GetSelectionBounds() ?? null;
  }

  GetObjectTrack(x: number, y: number, page: number, isSelected: boolean): boolean {
    return this.LogicDocument?.DrawingObjects?.isPointInDrawingObjects3?.(x, y, page, isSelected, false) ?? false;
  }

  GetZoom(): number {
    return this.HtmlPage.m_nZoomValue;
  }

  SetZoom(percent: number): void {
    this.Api.zoom(percent);
  }

  GetZoomFit(): number {
    const { renderer, HtmlPage: view } = this;
    let fit = 100;
    if (renderer) fit = renderer.calculateZoomToWidth() * 100;
    else if (view.m_dDocumentPageWidth > 0) {
      const { AbsolutePosition: position, HtmlElement: element } = view.m_oEditor;
      if (this.Api.isMobileVersion) {
        const width = (element as HTMLCanvasElement | null)?.width ?? 0;
        fit = (100 * (width / KweBrowser.retinaPixelRatio) * g_dKoef_pix_to_mm) / view.m_dDocumentPageWidth;
      } else {
        const width = position.R - position.L - pageMargin;
        fit = Math.max(smallestFit, (100 * width) / view.m_dDocumentPageWidth);
      }
    }
    return Math.trunc(fit - 0.5);
  }

  GetContextMenuType(): MobileTouchContextMenuType {
    const { LogicDocument: document } = this;
    if (!document) return MobileTouchContextMenuType.None;
    if (!document.IsSelectionUse()) return MobileTouchContextMenuType.Target;
    const { Start: start, End: end } = document.GetSelectionBounds() ?? {};
    const isWide = start && end && (start.W > narrow || end.W > narrow || Math.abs(start.X - end.X) > narrow);
    if (isWide || document.IsNumberingSelection()) return MobileTouchContextMenuType.Select;
    return document.DrawingObjects?.getSelectedObjectsBounds?.()
      ? MobileTouchContextMenuType.Object
      : MobileTouchContextMenuType.None;
  }

  GetContextMenuInfo(info: ContextMenuInfo): void {
    delete info.targetPos;
    delete info.selectText;
    delete info.objectBounds;
    const { LogicDocument: document, DrawingDocument: drawing } = this;
    if (!document) return;
    const through = (matrix: CMatrix | null, X: number, Y: number): ViewPoint =>
      matrix ? { X: matrix.TransformPointX(X, Y), Y: matrix.TransformPointY(X, Y) } : { X, Y };
    if (!document.IsSelectionUse()) {
      const cursor = document.Get_TargetPos();
      if (cursor) info.targetPos = { ...through(drawing.TextMatrix, cursor.X, cursor.Y), Page: cursor.PageNum };
      return;
    }
    const { Start: start, End: end } = document.GetSelectionBounds() ?? {};
    if (start && end) {
      const first = through(drawing.SelectionMatrix, start.X, start.Y);
      const last = through(drawing.SelectionMatrix, end.X + end.W, end.Y + end.H);
      info.selectText = { X1: first.X, Y1: first.Y, Page1: start.Page, X2: last.X, Y2: last.Y, Page2: end.Page };
      return;
    }
    const bounds = document.DrawingObjects?.getSelectedObjectsBounds?.();
    if (!bounds) return;
    const { minX, minY, maxX, maxY, pageIndex } = bounds;
    info.objectBounds = { X: minX, Y: minY, R: maxX, B: maxY, Page: pageIndex };
  }

  /** Above the cursor, or above the middle of what is selected. */
  GetContextMenuPosition(): ViewPoint & { Mode: MobileTouchContextMenuType } {
    const info: ContextMenuInfo = {};
    this.GetContextMenuInfo(info);
    const { targetPos, selectText, objectBounds } = info;
    const places: PagePoint[] = [];
    if (targetPos) places.push(targetPos);
    if (selectText) {
      places.push({ X: selectText.X1, Y: selectText.Y1, Page: selectText.Page1 });
      places.push({ X: selectText.X2, Y: selectText.Y2, Page: selectText.Page2 });
    }
    if (objectBounds) {
      places.push({ X: objectBounds.X, Y: objectBounds.Y, Page: objectBounds.Page });
      places.push({ X: objectBounds.R, Y: objectBounds.Y, Page: objectBounds.Page });
    }
    const points = places.map(({ X, Y, Page }) => this.ConvertCoordsToCursor(X, Y, Page));
    const Mode = this.GetContextMenuType();
    if (points.length === 0) return { X: global_mouseEvent.X, Y: global_mouseEvent.Y, Mode };
    return {
      X: points.reduce((sum, { X }) => sum + X, 0) / points.length,
      Y: Math.min(...points.map(({ Y }) => Y)),
      Mode,
    };
  }

  Logic_GetNearestPos(x: number, y: number, page: number): NearestPosition | null {
    return this.LogicDocument?.Get_NearestPos(page, x, y) ?? null;
  }

  Logic_MoveCursorToNearestPos(position: NearestPosition): void {
    this.LogicDocument?.MoveCursorToNearestPos(position as never);
  }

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

  ScrollTo({ x, y, directionLocked, isAnimating }: ScrollReport): void {
    this.HtmlPage.NoneRepaintPages = isAnimating;
    const { vertical, horizontal } = this.bars;
    if (directionLocked === 'v' || directionLocked === 'n') vertical?.scrollToY(-y);
    if (directionLocked === 'h' || directionLocked === 'n') horizontal?.scrollToX(-x);
  }
}
