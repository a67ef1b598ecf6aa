import { KweBrowser } from '../../common/base/browser.ts';
import { GlobalSkin } from '../../common/base/skin.ts';
import { g_dKoef_pix_to_mm } from '../../common/base/units.ts';
import type { PointerInput } from '../../common/view/pointer/events.ts';
import {
  check_MouseDownEvent,
  check_MouseMoveEvent,
  check_MouseUpEvent,
  checkMouseWhell,
  global_mouseEvent,
  Window_OnMouseMove,
  Window_OnMouseUp,
} from '../../common/view/pointer/mouse.ts';
import { ScrollObject, type ScrollRecord } from '../../common/view/scroll/ScrollObject.ts';
import { CMobileDelegateEditor, type TouchEditorView } from '../../common/view/touch/CMobileDelegateEditor.ts';
import { CMobileTouchManager } from '../../common/view/touch/CMobileTouchManager.ts';
import type { PagePoint, TouchApi, ViewPoint } from '../../common/view/touch/types.ts';
import type { CDocument } from '../document/CDocument.ts';
import { Caret } from './Caret.ts';
import { CDrawingDocument } from './CDrawingDocument.ts';
import { PageMap, type ScreenPage } from './PageMap.ts';
import { PagePictures } from './PagePictures.ts';
import { paintController } from './paintController.ts';

/** The element of the view; the text input lies in it. */
export const viewId = 'id_main';

const barWidth = 14;
const selectionColor = 'rgba(51,102,204,0.25)';
/** What must be seen around a place that is scrolled to. */
const room = 20;
const [leastZoom, mostZoom] = [10, 500];

/** What the view asks of the editor's API object. */
export interface ViewApi extends TouchApi {
  zoom(percent: number): void;
}

function make<Name extends keyof HTMLElementTagNameMap>(
  name: Name,
  id: string,
  style: string,
  parent: HTMLElement,
): HTMLElementTagNameMap[Name] {
  const element = document.createElement(name);
  element.id = id;
  element.style.cssText = style;
  parent.append(element);
  return element;
}

const fill = 'position:absolute;left:0;top:0;width:100%;height:100%';

/** The view of a text document: its pages below each other, with what is selected, the caret and the scroll bars. */
export class CEditorPage implements TouchEditorView {
  readonly m_oApi: ViewApi;
  readonly m_oDrawingDocument: CDrawingDocument;
  m_oLogicDocument: CDocument | null = null;
  readonly m_oEditor: {
    AbsolutePosition: { L: number; T: number; R: number; B: number };
    HtmlElement: HTMLCanvasElement;
  };
  readonly m_oOverlay: HTMLCanvasElement;
  readonly m_oScrollVerApi: ScrollObject;
  readonly m_oScrollHorApi: ScrollObject;
  readonly caret: Caret;
  readonly map = new PageMap();
  readonly MobileTouchManager: CMobileTouchManager;
  m_nZoomValue = 100;
  /** The zoom follows the width of the view. */
  isFitToWidth = false;
  /** Pages that are fitted are seen whole. */
  isFitToHeight = false;
  NoneRepaintPages = false;
  m_bIsFullRepaint = false;
  IsUpdateOverlayOnlyEndReturn = false;
  viewWidth = 0;
  viewHeight = 0;
  private readonly element: HTMLElement;
  private readonly bars: { vertical: HTMLElement; horizontal: HTMLElement };
  private readonly pictures = new PagePictures((index, graphics) => this.m_oLogicDocument?.DrawPage(index, graphics));
  private isPaintPending = false;
  private isOverlayPending = false;
  private isSizeKnown = false;
  private skin: typeof GlobalSkin.ScrollBar | null = null;

  constructor(api: ViewApi, parentId: string) {
    this.m_oApi = api;
    const parent = document.getElementById(parentId);
    if (!parent) throw new Error(`The page has no element for the document: ${parentId}`);
    const style = `position:relative;width:100%;height:100%;overflow:hidden;touch-action:none`;
    this.element = make('div', viewId, `${style};user-select:none;-webkit-user-select:none`, parent);
    const canvas = make('canvas', 'id_viewer', fill, this.element);
    this.m_oOverlay = make('canvas', 'id_viewer_overlay', fill, this.element);
    this.m_oEditor = { AbsolutePosition: { L: 0, T: 0, R: 0, B: 0 }, HtmlElement: canvas };
    this.caret = new Caret(this.element);
    // Fingers scroll the pages themselves: there, the bars would only cover text.
    const bar = `position:absolute;z-index:2${api.isMobileVersion ? ';opacity:0;pointer-events:none' : ''}`;
    this.bars = {
      vertical: make('div', 'id_vertical_scroll', `${bar};right:0;top:0;width:${barWidth}px;bottom:0`, this.element),
      horizontal: make('div', 'id_horizontal_scroll', `${bar};left:0;bottom:0;height:${barWidth}px`, this.element),
    };
    this.m_oScrollVerApi = new ScrollObject(this.bars.vertical, { isVerticalScroll: true });
    this.m_oScrollHorApi = new ScrollObject(this.bars.horizontal, {
      isVerticalScroll: false,
      isHorizontalScroll: true,
    });
    this.m_oScrollVerApi.bind('scrollvertical', (_record: ScrollRecord) => this.OnScroll());
    this.m_oScrollHorApi.bind('scrollhorizontal', (_record: ScrollRecord) => this.OnScroll());
    this.m_oDrawingDocument = new CDrawingDocument(this);
    this.MobileTouchManager = new CMobileTouchManager(api, new CMobileDelegateEditor(this, api));
    this.MobileTouchManager.isDesktopMode = !api.isMobileVersion;
    this.listen();
    new ResizeObserver(() => this.OnResize()).observe(this.element);
  }

  get m_dDocumentPageWidth(): number {
    return this.map.widest;
  }
  get scrollTop(): number {
    return Math.round(this.m_oScrollVerApi.scrollVCurrentY);
  }
  get scrollLeft(): number {
    return Math.round(this.m_oScrollHorApi.scrollHCurrentX);
  }

  // Size and zoom

  OnResize(): void {
    const { clientWidth, clientHeight } = this.element;
    if (clientWidth === 0 || clientHeight === 0) return;
    const ratio = KweBrowser.retinaPixelRatio;
    for (const canvas of [this.m_oEditor.HtmlElement, this.m_oOverlay]) {
      canvas.width = Math.round(clientWidth * ratio);
      canvas.height = Math.round(clientHeight * ratio);
    }
    const { left, top } = this.element.getBoundingClientRect();
    Object.assign(this.m_oEditor.AbsolutePosition, {
      L: left * g_dKoef_pix_to_mm,
      T: top * g_dKoef_pix_to_mm,
      R: (left + clientWidth) * g_dKoef_pix_to_mm,
      B: (top + clientHeight) * g_dKoef_pix_to_mm,
    });
    this.viewWidth = clientWidth;
    this.viewHeight = clientHeight;
    this.isSizeKnown = true;
    this.applySkin();
    if (this.isFitToWidth) this.fitToWidth();
    else this.onLayoutChanged();
  }

  /** The bars change their colours with the interface's theme. */
  private applySkin(): void {
    if (this.skin === GlobalSkin.ScrollBar) return;
    this.skin = GlobalSkin.ScrollBar;
    for (const bar of [this.m_oScrollVerApi, this.m_oScrollHorApi]) bar.Repos(this.skin);
  }

  /** Pages take all of the width on a phone; on larger screens the zoom stays within what reads well. */
  fitToWidth(): void {
    this.isFitToWidth = true;
    const width = Math.max(0, ...this.pageSizes().map(({ Width }) => Width));
    if (width === 0 || !this.isSizeKnown) return;
    const beside = this.isNarrow ? 0 : barWidth + 2 * room;
    const height = Math.max(...this.pageSizes().map(({ Height }) => Height));
    const share = (this.viewWidth - beside) / width;
    const upright = this.isFitToHeight ? (this.viewHeight - 1.5 * room) / height : share;
    this.setZoom(100 * Math.min(share, upright) * g_dKoef_pix_to_mm);
  }

  private get isNarrow(): boolean {
    return this.viewWidth < 600;
  }

  /** Sets the zoom in per cent; the place in the middle of the view stays there. */
  setZoom(percent: number): void {
    const zoom = Math.min(mostZoom, Math.max(leastZoom, percent));
    const middle = this.viewHeight / 2;
    const page = this.map.indexAt(this.scrollTop + middle);
    const offset = this.map.pages[page] ? (this.scrollTop + middle - this.map.pages[page].top) / this.map.scale : 0;
    this.m_nZoomValue = zoom;
    this.pictures.invalidate(0);
    this.onLayoutChanged();
    const now = this.map.pages[page];
    if (now && this.scrollTop > 0)
      this.m_oScrollVerApi.scrollToY(Math.max(0, now.top + offset * this.map.scale - middle));
    this.m_oApi.sendEvent('kwe_onZoomChange', Math.round(zoom), this.isFitToWidth ? 2 : 0);
  }

  private pageSizes(): readonly { Width: number; Height: number }[] {
    return this.m_oLogicDocument?.Pages ?? [];
  }

  /** The number of pages or their sizes may be others. */
  onLayoutChanged(): void {
    if (!this.isSizeKnown) return;
    const before = this.map.pages.length;
    const { width: widthBefore } = this.map;
    this.map.update(this.pageSizes(), this.m_nZoomValue, this.viewWidth, this.isNarrow);
    const { width, height, pages } = this.map;
    const size = { screenW: this.viewWidth, screenH: this.viewHeight, contentW: width, contentH: height };
    const hasHorizontal = width > this.viewWidth;
    this.bars.horizontal.style.display = hasHorizontal ? 'block' : 'none';
    this.bars.horizontal.style.width = `${this.viewWidth - barWidth}px`;
    this.bars.vertical.style.bottom = hasHorizontal ? `${barWidth}px` : '0';
    this.m_oScrollVerApi.Repos(size);
    this.m_oScrollHorApi.Repos(size);
    // Pages stay where they are seen when a broader one appears below them.
    if (before > 0 && width !== widthBefore)
      this.m_oScrollHorApi.scrollToX(Math.max(0, this.scrollLeft + (width - widthBefore) / 2));
    if (pages.length !== before) this.m_oApi.sendEvent('kwe_onCountPages', pages.length);
    this.OnScroll();
  }

  // Painting

  /** Pages have changed: those that are seen are painted anew. */
  onPageChanged(first: number, last?: number): void {
    this.pictures.invalidate(first, last);
    this.m_oApi.sendEvent('kwe_onPagesChanged', first, last);
    this.OnScroll();
  }

  onCurrentPage(page: number): void {
    this.m_oApi.sendEvent('kwe_onCurrentPage', page);
  }

  OnScroll(): void {
    if (this.isPaintPending) return;
    this.isPaintPending = true;
    requestAnimationFrame(() => {
      this.isPaintPending = false;
      this.paint();
    });
  }

  private paint(): void {
    const { map, scrollTop, scrollLeft } = this;
    const canvas = this.m_oEditor.HtmlElement;
    const context = canvas.getContext('2d');
    if (!context || !this.isSizeKnown) return;
    const ratio = KweBrowser.retinaPixelRatio;
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    context.fillStyle = GlobalSkin.BackgroundColor;
    context.fillRect(0, 0, this.viewWidth, this.viewHeight);
    let isPainted = false;
    for (const index of map.visible(scrollTop, this.viewHeight)) {
      const page = map.pages[index]!;
      const x = page.left - scrollLeft;
      const y = page.top - scrollTop;
      // One page for each frame: scrolling stays smooth over pages that take long.
      if (!this.pictures.get(index)?.isFresh && !this.NoneRepaintPages) {
        if (isPainted) this.OnScroll();
        else {
          this.pictures.paint(index, page, ratio);
          isPainted = true;
        }
      }
      const picture = this.pictures.get(index);
      if (picture) context.drawImage(picture.canvas, x, y, page.width, page.height);
      else {
        context.fillStyle = '#ffffff';
        context.fillRect(x, y, page.width, page.height);
      }
      context.strokeStyle = GlobalSkin.PageOutline;
      context.lineWidth = 1;
      context.strokeRect(x - 0.5, y - 0.5, page.width + 1, page.height + 1);
    }
    this.paintOverlay();
    this.placeCaret();
  }

  private paintOverlay(): void {
    const context = this.m_oOverlay.getContext('2d');
    if (!context) return;
    const { map, m_oDrawingDocument: drawing } = this;
    const ratio = KweBrowser.retinaPixelRatio;
    context.setTransform(1, 0, 0, 1, 0, 0);
    context.clearRect(0, 0, this.m_oOverlay.width, this.m_oOverlay.height);
    for (const index of map.visible(this.scrollTop, this.viewHeight)) {
      const parts = drawing.getSelectedParts(index);
      const { left, top } = this.cornerOf(index)!;
      const scale = map.scale * ratio;
      context.setTransform(scale, 0, 0, scale, left * ratio, top * ratio);
      if (parts.length) {
        context.save();
        const { SelectionMatrix: matrix } = drawing;
        if (matrix) context.transform(matrix.sx, matrix.shy, matrix.shx, matrix.sy, matrix.tx, matrix.ty);
        // One path, so that parts which touch are no darker where they meet.
        context.beginPath();
        for (const { x, y, w, h } of parts) context.rect(x, y, w, h);
        context.fillStyle = selectionColor;
        context.fill();
        context.restore();
      }
      const controller = this.m_oLogicDocument?.getGraphicController(index);
      if (controller) paintController(context, controller, map.pages[index]!, ratio);
      if (drawing.tableLine?.page === index) this.paintTableLine(context, map.pages[index]!, scale);
    }
  }

  /** A dashed line across the page, as wide as a dot. */
  private paintTableLine(context: CanvasRenderingContext2D, page: ScreenPage, scale: number): void {
    const { isColumn, position } = this.m_oDrawingDocument.tableLine!;
    context.beginPath();
    context.moveTo(isColumn ? position : 0, isColumn ? 0 : position);
    context.lineTo(isColumn ? position : page.Width, isColumn ? page.Height : position);
    context.lineWidth = 1 / scale;
    context.setLineDash([4 / scale, 3 / scale]);
    context.strokeStyle = '#404040';
    context.stroke();
    context.setLineDash([]);
  }

  StartUpdateOverlay(): void {
    this.isOverlayPending = false;
    this.IsUpdateOverlayOnlyEndReturn = true;
  }
  EndUpdateOverlay(): void {
    this.IsUpdateOverlayOnlyEndReturn = false;
    if (this.isOverlayPending) this.OnUpdateOverlay();
  }
  OnUpdateOverlay(): void {
    this.isOverlayPending = this.IsUpdateOverlayOnlyEndReturn;
    if (!this.isOverlayPending) this.OnScroll();
  }

  /** Where a page begins in the view. */
  private cornerOf(index: number): { left: number; top: number } | null {
    const page = this.map.pages[index];
    return page ? { left: page.left - this.scrollLeft, top: page.top - this.scrollTop } : null;
  }

  placeCaret(): void {
    this.caret.follow(this.caret.place && this.cornerOf(this.caret.place.page), this.map.scale);
  }

  // Places

  toPage(x: number, y: number): PagePoint {
    const { left, top } = this.element.getBoundingClientRect();
    const Page = this.map.indexAt(y - top + this.scrollTop);
    const corner = this.cornerOf(Page) ?? { left: 0, top: 0 };
    return { X: (x - left - corner.left) / this.map.scale, Y: (y - top - corner.top) / this.map.scale, Page };
  }

  toWindow(x: number, y: number, page: number): ViewPoint {
    const { left, top } = this.element.getBoundingClientRect();
    const corner = this.cornerOf(page) ?? { left: 0, top: 0 };
    return { X: left + corner.left + x * this.map.scale, Y: top + corner.top + y * this.map.scale };
  }

  /** Scrolls as little as it takes to see a place. */
  showPlace(x: number, y: number, height: number, page: number): void {
    const corner = this.cornerOf(page);
    if (!corner) return;
    const { scale } = this.map;
    const top = corner.top + y * scale;
    const bottom = top + height * scale;
    if (top < room) this.m_oScrollVerApi.scrollByY(top - room);
    else if (bottom > this.viewHeight - room) this.m_oScrollVerApi.scrollByY(bottom - this.viewHeight + room);
    const left = corner.left + x * scale;
    if (left < 0) this.m_oScrollHorApi.scrollByX(left - room);
    else if (left > this.viewWidth - barWidth) this.m_oScrollHorApi.scrollByX(left - this.viewWidth + barWidth + room);
  }

  /** Brings a place to the upper edge of the view, or to the lower one. */
  ScrollToAbsolutePosition(_x: number, y: number, page: number, isBottom = false): void {
    const record = this.map.pages[page];
    if (!record) return;
    const place = record.top + y * this.map.scale;
    this.m_oScrollVerApi.scrollToY(isBottom ? place - this.viewHeight + room : place - room);
  }

  GoToPage(index: number): void {
    const page = this.map.pages[index];
    if (page) this.m_oScrollVerApi.scrollToY(page.top - room / 2);
  }

  // Pointer and wheel

  setCursor(type: string): void {
    this.m_oOverlay.style.cursor = type;
  }

  private listen(): void {
    const { m_oOverlay: overlay } = this;
    const isTouch = (event: PointerEvent): boolean => event.pointerType === 'touch';
    const touch = (run: 'mainOnTouchStart' | 'mainOnTouchMove' | 'mainOnTouchEnd') => (event: PointerEvent) => {
      if (isTouch(event)) this.MobileTouchManager[run](event);
    };
    overlay.addEventListener('pointerdown', (event) => {
      overlay.setPointerCapture(event.pointerId);
      if (!isTouch(event)) this.onMouseDown(event);
    });
    overlay.addEventListener('pointerdown', touch('mainOnTouchStart'));
    overlay.addEventListener('pointermove', touch('mainOnTouchMove'));
    overlay.addEventListener('pointerup', touch('mainOnTouchEnd'));
    overlay.addEventListener('pointercancel', touch('mainOnTouchEnd'));
    overlay.addEventListener('pointermove', (event) => !isTouch(event) && this.onMouseMove(event));
    overlay.addEventListener('pointerup', (event) => !isTouch(event) && this.onMouseUp(event));
    // A press on a canvas would take the focus from the text input.
    overlay.addEventListener('mousedown', (event) => event.preventDefault());
    overlay.addEventListener('contextmenu', (event) => event.preventDefault());
    this.element.addEventListener('wheel', (event) => this.onMouseWhell(event), { passive: false });
    window.addEventListener('pointermove', (event) => Window_OnMouseMove(event));
    window.addEventListener('pointerup', (event) => Window_OnMouseUp(event));
  }

  private pointer(): PagePoint {
    return this.toPage(global_mouseEvent.X, global_mouseEvent.Y);
  }

  onMouseDown(event: PointerInput): void {
    this.m_oApi.kwe_enableKeyEvents(true);
    check_MouseDownEvent(event, true);
    global_mouseEvent.LockMouse();
    const { X, Y, Page } = this.pointer();
    this.StartUpdateOverlay();
    this.m_oLogicDocument?.OnMouseDown(global_mouseEvent, X, Y, Page);
    this.EndUpdateOverlay();
  }

  onMouseMove(event: PointerInput): void {
    check_MouseMoveEvent(event);
    const { X, Y, Page } = this.pointer();
    this.StartUpdateOverlay();
    this.m_oLogicDocument?.OnMouseMove(global_mouseEvent, X, Y, Page);
    this.EndUpdateOverlay();
    if (global_mouseEvent.IsLocked) this.scrollBesideView();
  }

  onMouseUp(event: PointerInput): void {
    check_MouseUpEvent(event);
    const { X, Y, Page } = this.pointer();
    this.StartUpdateOverlay();
    this.m_oLogicDocument?.OnMouseUp(global_mouseEvent, X, Y, Page);
    this.EndUpdateOverlay();
  }

  /** A selection that is dragged out of the view scrolls it. */
  private scrollBesideView(): void {
    const { top, bottom } = this.element.getBoundingClientRect();
    const { Y } = global_mouseEvent;
    if (Y < top) this.m_oScrollVerApi.scrollByY(Y - top);
    else if (Y > bottom) this.m_oScrollVerApi.scrollByY(Y - bottom);
  }

  private onMouseWhell(event: WheelEvent): void {
    event.preventDefault();
    if (event.ctrlKey || event.metaKey) {
      this.isFitToWidth = false;
      this.setZoom(this.m_nZoomValue * (event.deltaY < 0 ? 1.1 : 1 / 1.1));
      return;
    }
    const { x, y } = checkMouseWhell(event as never, { isSupportBidirectional: true, isAllowHorizontal: true });
    if (x) this.m_oScrollHorApi.scrollByX(x);
    if (y) this.m_oScrollVerApi.scrollByY(y);
  }
}
