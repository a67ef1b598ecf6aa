import { KweBrowser } from '../../common/base/browser.ts';
import { tab_Center, tab_Left, tab_Right } from '../../common/base/codes/textFormatting.ts';
import { g_inputContext } from '../../common/base/globals.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import { GlobalSkin } from '../../common/base/skin.ts';
import { g_dKoef_pix_to_mm } from '../../common/base/units.ts';
import { viewerPage } from '../../common/base/viewerPage.ts';
import { onSurfacesLost } from '../../common/fonts/surfaces.ts';
import type { PageBand } from '../../common/graphics/CGraphicsBase.ts';
import { CControl } from '../../common/view/controls.ts';
import { EdgeScroller, type ScrollableView } from '../../common/view/pointer/EdgeScroller.ts';
import { wheelFactor } from '../../common/view/pointer/mouse.ts';
import type { EditorRulers, RulerSettings } from '../../common/view/rulers/EditorRulers.ts';
import { ScrollObject, type ScrollRecord } from '../../common/view/scroll/ScrollObject.ts';
import { CMobileDelegateEditor, type TouchEditorView } from '../../common/view/touch/CMobileDelegateEditor.ts';
import { CMobileTouchManager } from '../../common/view/touch/CMobileTouchManager.ts';
import type { ContextMenuInfo, PagePoint, TouchApi, ViewBox, ViewPoint } from '../../common/view/touch/types.ts';
import { visibleBoxOf } from '../../common/view/visibleBox.ts';
import type { CDocument } from '../document/CDocument.ts';
import { Caret } from './Caret.ts';
import { CDrawingDocument } from './CDrawingDocument.ts';
import { FingerTools } from './FingerTools.ts';
import { PageMap, type PageSize } from './PageMap.ts';
import { PagePictures, paperColor } from './PagePictures.ts';
import { pagePointer } from './pagePointer.ts';
import { paintOverlay } from './paintOverlay.ts';
import { ReadableLayer } from './ReadableLayer.ts';
import { ReadingView } from './ReadingView.ts';
import { TableOutline } from './TableOutline.ts';
import { TouchPen } from './TouchPen.ts';

/** The element of the view; the text input lies in it. */
export const viewId = 'id_main';

/** Where a far place comes to in the window, from its upper edge. */
const shareAbove = 0.15;
const barWidth = 14;
/** Nobody scrolls or types for so many milliseconds. */
const quietTime = 500;
/** What must be seen around a place that is scrolled to. */
const room = 20;
/** Lower views show a part of a page that else fits their height, in pixels. */
const leastFitHeight = 200;
const [leastZoom, mostZoom] = [10, 500];
/** The same for the letters of a text that flows in the view. */
const [smallestText, largestText] = [60, 300];

/** What the view asks of the editor's API object. */
export interface ViewApi extends TouchApi {
  zoom(percent: number): void;
  onFontsArrived(): void;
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

/** An arrow of a scroll bar goes on by some lines of text, a notch of the wheel over it as far as over the pages. */
const scrollSteps = { vscrollStep: 40, hscrollStep: 40, wheelScrollLines: 3 };
const fill = 'position:absolute;left:0;top:0;width:100%;height:100%';

const groups = [pagePointer] as const;

export interface CEditorPage extends MethodsIn<typeof groups> {}
/** The view of a text document: its pages below each other, with what is selected, the caret and the scroll bars. */
export class CEditorPage implements TouchEditorView, ScrollableView {
  readonly m_oApi: ViewApi;
  readonly m_oDrawingDocument: CDrawingDocument;
  m_oLogicDocument: CDocument | null = null;
  readonly m_oEditor: CControl & { HtmlElement: HTMLCanvasElement };
  readonly m_oOverlay: HTMLCanvasElement;
  readonly m_oScrollVerApi: ScrollObject;
  readonly m_oScrollHorApi: ScrollObject;
  readonly caret: Caret;
  readonly map = new PageMap();
  /** The document whose pages are in the map. */
  private mappedDocument: CDocument | null = null;
  readonly MobileTouchManager: CMobileTouchManager;
  readonly fingers: FingerTools;
  readonly tableOutline: TableOutline;
  readonly touchPen = new TouchPen(this);
  readonly reading = new ReadingView(this);
  /** Null while nobody wants to see them. */
  rulers: EditorRulers | null = null;
  /** The text of the pages, for those who don't see them. */
  private readableLayer: ReadableLayer | null = null;
  /** The kind of tab stops that a click on the ruler sets. */
  m_nTabsType: number = tab_Left;
  /** Scrolls while something is dragged beyond the edge. */
  readonly dragScroller = new EdgeScroller(this);
  m_nZoomValue = 100;
  /** The zoom follows the width of the view. */
  isFitToWidth = false;
  /** Pages that are fitted are seen whole. */
  isFitToHeight = false;
  /** Somebody wants them as broad as the view, however large the letters become. */
  isWidthAsked = false;
  NoneRepaintPages = false;
  m_bIsFullRepaint = false;
  IsUpdateOverlayOnlyEndReturn = false;
  viewWidth = 0;
  viewHeight = 0;
  /** A panel lies over the lower end of the view: pages scroll so far up that their end is seen above it. */
  private coveredHeight = 0;
  readonly element: HTMLElement;
  private readonly bars: { vertical: HTMLElement; horizontal: HTMLElement };
  readonly pictures = new PagePictures((index, graphics) => this.m_oLogicDocument?.DrawPage(index, graphics));
  private isPaintPending = false;
  private hasPainted = false;
  private aheadTimer: ReturnType<typeof setTimeout> | undefined;
  private isOverlayPending = false;
  private isSizeKnown = false;
  /** Dots for a pixel, for which the canvases were made. */
  private ratio = KweBrowser.retinaPixelRatio;
  private skin: typeof GlobalSkin.ScrollBar | null = null;

  constructor(api: ViewApi, parentId: string) {
    this.m_oApi = api;
    const parent = document.getElementById(parentId);
    if (!parent) throw new Error(`The page has no element for the document: ${parentId}`);
    const style = `position:relative;width:100%;height:100%;overflow:hidden;touch-action:none`;
    this.element = make('div', viewId, `${style};user-select:none;-webkit-user-select:none`, parent);
    const canvas = make('canvas', 'id_viewer', fill, this.element);
    this.m_oOverlay = make('canvas', 'id_viewer_overlay', fill, this.element);
    // Browsers hand a tap to a button that is near, unless what the finger lies on answers clicks itself.
    this.m_oOverlay.addEventListener('click', () => undefined);
    // They also take a flick for one that still scrolls, and the next tap, on whichever button, for what ends it.
    this.m_oOverlay.addEventListener('touchmove', (event) => event.preventDefault(), { passive: false });
    this.m_oEditor = Object.assign(new CControl(), { Name: canvas.id, HtmlElement: canvas });
    onSurfacesLost(() => this.paintAnew());
    this.caret = new Caret(this.element);
    // Fingers scroll the pages themselves: there, the bars would only cover text.
    const bar = `position:absolute;z-index:2${api.isMobileVersion ? ';opacity:0;pointer-events:none' : ''}`;
    this.bars = {
      vertical: make('div', 'id_vertical_scroll', `${bar};right:0;top:0;width:${barWidth}px;bottom:0`, this.element),
      horizontal: make('div', 'id_horizontal_scroll', `${bar};left:0;bottom:0;height:${barWidth}px`, this.element),
    };
    this.m_oScrollVerApi = new ScrollObject(this.bars.vertical, { ...scrollSteps, isVerticalScroll: true });
    this.m_oScrollHorApi = new ScrollObject(this.bars.horizontal, {
      ...scrollSteps,
      isVerticalScroll: false,
      isHorizontalScroll: true,
    });
    this.m_oScrollVerApi.bind('scrollvertical', (_record: ScrollRecord) => this.OnScroll());
    this.m_oScrollHorApi.bind('scrollhorizontal', (_record: ScrollRecord) => this.OnScroll());
    this.m_oDrawingDocument = new CDrawingDocument(this);
    this.MobileTouchManager = new CMobileTouchManager(api, new CMobileDelegateEditor(this, api));
    this.MobileTouchManager.isDesktopMode = !api.isMobileVersion;
    this.fingers = new FingerTools(this, this.element);
    this.tableOutline = new TableOutline(this, this.element);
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
    if (ratio !== this.ratio) this.pictures.invalidate(0);
    this.ratio = ratio;
    const { HtmlElement: canvas } = this.m_oEditor;
    canvas.width = Math.round(clientWidth * ratio);
    canvas.height = Math.round(clientHeight * ratio);
    this.m_oOverlay.width = this.m_oOverlay.height = 1;
    this.shown = '';
    const { left, top } = this.element.getBoundingClientRect();
    Object.assign(this.m_oEditor.AbsolutePosition, {
      L: left * g_dKoef_pix_to_mm,
      T: top * g_dKoef_pix_to_mm,
      R: (left + clientWidth) * g_dKoef_pix_to_mm,
      B: (top + clientHeight) * g_dKoef_pix_to_mm,
    });
    const isLower = clientHeight < this.viewHeight;
    const isFitAnew = !this.isSizeKnown || clientWidth !== this.viewWidth || this.isFitToHeight;
    const isTyping = g_inputContext !== null && document.activeElement === g_inputContext.HtmlArea;
    const isCaretSeen = isTyping && this.m_oDrawingDocument.isTargetWithin(top, top + this.viewHeight);
    const middle = this.isSizeKnown ? this.toPage(left + this.viewWidth / 2, top + this.viewHeight / 2) : null;
    this.viewWidth = clientWidth;
    this.viewHeight = clientHeight;
    this.coveredHeight = Math.max(0, top + clientHeight - this.visibleBox().bottom);
    this.isSizeKnown = true;
    this.applySkin();
    if (this.reading.isOn) this.reading.follow();
    // A keyboard or a panel takes height alone: people go on with the zoom that they have.
    else if (this.isFitToWidth && isFitAnew) this.fitToWidth(middle);
    else this.onLayoutChanged();
    // The keyboard came up: people see what they type. Who has scrolled away from there to read goes on reading.
    if (isLower && isCaretSeen) this.m_oDrawingDocument.scrollToTarget();
  }

  /** The bars change their colours with the interface's theme. */
  private applySkin(): void {
    if (this.skin === GlobalSkin.ScrollBar) return;
    this.skin = GlobalSkin.ScrollBar;
    for (const bar of [this.m_oScrollVerApi, this.m_oScrollHorApi]) bar.Repos(this.skin);
  }

  /**
   * Pages take all of the width on a phone; on larger screens they are no larger than on paper, unless somebody asks for
   * it. A place of the document comes to the middle of the view: by default what is there stays there.
   */
  fitToWidth(place?: PagePoint | null): void {
    if (this.reading.isOn) {
      this.setZoom(100);
      return;
    }
    this.isFitToWidth = true;
    const zoom = this.fittingZoom(this.pageSizes());
    if (zoom === null) return;
    this.setZoom(zoom, undefined, place);
    // Broader pages elsewhere leave room to scroll: the usual ones are seen whole.
    this.m_oScrollHorApi.scrollToX(Math.max(0, (this.map.width - this.viewWidth) / 2));
  }

  private fittingZoom(pages: readonly PageSize[]): number | null {
    // The few that are broader than most stand out: they must not make all others small.
    const widths = pages.map(({ Width }) => Width);
    const width = widths.sort((one, other) => one - other)[Math.floor((widths.length - 1) / 2)] ?? 0;
    if (width === 0 || !this.isSizeKnown) return null;
    const beside = this.isNarrow ? 0 : barWidth + 2 * room;
    const height = Math.max(...pages.map(({ Height }) => Height));
    const share = (this.viewWidth - beside) / width;
    // Above a keyboard of a phone that lies on its side, people read a part of the page rather than nothing.
    const upright = this.isFitToHeight ? (Math.max(leastFitHeight, this.viewHeight) - 1.5 * room) / height : share;
    const isFree = this.isNarrow || this.m_oApi.isMobileVersion || this.isFitToHeight || this.isWidthAsked;
    const fitted = 100 * Math.min(share, upright) * g_dKoef_pix_to_mm;
    return isFree ? fitted : Math.min(100, fitted);
  }

  /** Whether the first pages of a document reach over the lower end of the view when it opens. */
  fillsView(pages: readonly PageSize[]): boolean {
    const map = new PageMap();
    map.update(pages, this.fittingZoom(pages) ?? 100, this.viewWidth, this.isNarrow);
    const last = map.pages.at(-1);
    return last !== undefined && last.top + last.height > this.viewHeight;
  }

  private get isNarrow(): boolean {
    return this.viewWidth < 600;
  }

  /**
   * Sets the zoom in per cent. A place of the document comes to stand under a point of the window: by default what is
   * there stays there, in the middle of the view.
   */
  setZoom(percent: number, point?: ViewPoint, place?: PagePoint | null): void {
    const zoom = Math.min(mostZoom, Math.max(leastZoom, percent));
    if (this.reading.isOn) {
      this.m_nZoomValue = Math.min(largestText, Math.max(smallestText, zoom));
      this.tellZoom();
      this.reading.followZoom();
      return;
    }
    const { left, top, width, height } = this.element.getBoundingClientRect();
    const { X, Y } = point ?? { X: left + width / 2, Y: top + height / 2 };
    const kept = place ?? this.toPage(X, Y);
    const isAtStart = !point && this.scrollTop === 0;
    this.m_nZoomValue = zoom;
    this.pictures.invalidate(0);
    this.settle(() => this.onLayoutChanged());
    const now = this.toWindow(kept.X, kept.Y, kept.Page);
    if (!isAtStart) this.scrollBy(now.X - X, now.Y - Y);
    this.tellZoom();
  }

  /** While pages take their new sizes, what is scrolled to isn't what will be seen. */
  isSettling = false;
  settle(change: () => void): void {
    const { isSettling } = this;
    this.isSettling = true;
    change();
    this.isSettling = isSettling;
  }

  tellZoom(): void {
    this.m_oApi.sendEvent('kwe_onZoomChange', Math.round(this.m_nZoomValue), this.isFitToWidth ? 2 : 0);
  }

  /** Zooms by hand. On a phone, a page that is as small as it gets fits the width. */
  zoomAt(percent: number, point?: ViewPoint, place?: PagePoint | null): void {
    const { MobileTouchManager: manager } = this;
    this.isFitToWidth = this.m_oApi.isMobileVersion === true && percent <= manager.ZoomValueMin;
    if (this.isFitToWidth) this.fitToWidth();
    else this.setZoom(percent, point, place);
  }

  /** What lies under the pointer stays there. */
  zoomByWheel(event: WheelEvent): void {
    this.zoomAt(this.m_nZoomValue * wheelFactor(event), { X: event.clientX, Y: event.clientY });
  }

  /**
   * Pages that the layout has still to come to keep their places: nobody is taken away from what they read. So do those that
   * are shown of a text that is still on its way.
   */
  private pageSizes(): readonly PageSize[] {
    const { m_oLogicDocument: document, mappedDocument, map } = this;
    if (!document) return map.pages;
    const { Pages: pages } = document;
    const isGrowing = document === mappedDocument && document.isPageWaiting(pages.length);
    return isGrowing ? [...pages, ...map.pages.slice(pages.length)] : pages;
  }

  /** The number of pages or their sizes may be others. */
  onLayoutChanged(): void {
    if (!this.isSizeKnown || this.reading.isPaused) return;
    const before = this.map.pages.length;
    const isOther = this.mappedDocument !== this.m_oLogicDocument;
    const { width: widthBefore } = this.map;
    const { isOn: isJoined } = this.reading;
    this.map.update(this.pageSizes(), isJoined ? 100 : this.m_nZoomValue, this.viewWidth, this.isNarrow, isJoined);
    this.mappedDocument = this.m_oLogicDocument;
    const { width, height, pages } = this.map;
    const contentH = height + this.coveredHeight;
    const size = { screenW: this.viewWidth, screenH: this.viewHeight, contentW: width, contentH };
    const hasHorizontal = width > this.viewWidth;
    this.bars.horizontal.style.display = hasHorizontal ? 'block' : 'none';
    this.bars.horizontal.style.width = `${this.viewWidth - barWidth}px`;
    this.bars.vertical.style.bottom = hasHorizontal ? `${barWidth}px` : '0';
    this.m_oScrollVerApi.Repos(size);
    this.m_oScrollHorApi.Repos(size);
    // Pages stay where they are seen when a broader one appears below them.
    if (before > 0 && width !== widthBefore)
      this.m_oScrollHorApi.scrollToX(Math.max(0, this.scrollLeft + (width - widthBefore) / 2));
    // Nobody may have listened yet when the document before had as many.
    if (pages.length !== before || isOther) this.m_oApi.sendEvent('kwe_onCountPages', pages.length);
    this.OnScroll();
  }

  /** The pages are other ones: none of the old ones keeps a place for them. */
  showNewPages(): void {
    this.mappedDocument = null;
    this.pictures.invalidate(0);
    this.onLayoutChanged();
  }

  scrollBy(x: number, y: number): boolean {
    const { scrollLeft, scrollTop } = this;
    if (x) this.m_oScrollHorApi.scrollToX(Math.max(0, scrollLeft + x));
    if (y) this.m_oScrollVerApi.scrollToY(Math.max(0, scrollTop + y));
    return this.scrollLeft !== scrollLeft || this.scrollTop !== scrollTop;
  }

  // Painting

  /** Pages have changed: those that are seen are painted anew. */
  onPageChanged(first: number, last?: number, band?: PageBand): void {
    this.pictures.invalidate(first, last, band);
    this.m_oApi.sendEvent('kwe_onPagesChanged', first, last);
    this.OnScroll();
  }

  /** Nothing that was painted is there any more. */
  private paintAnew(): void {
    this.pictures.clear();
    this.skin = null;
    this.OnResize();
    // The small pages beside the view come back, too.
    this.onPageChanged(0);
  }

  /** Dark pages are easier on the eyes at night. What is printed stays as it is. */
  get isDarkPages(): boolean {
    return this.pictures.isDark;
  }
  set isDarkPages(isDark: boolean) {
    if (isDark === this.pictures.isDark) return;
    this.pictures.isDark = isDark;
    this.caret.isDark = isDark;
    this.pictures.invalidate(0);
    this.OnScroll();
  }

  /** Called when fonts have come that text was shown without. */
  private_RefreshAll(): void {
    this.m_oApi.onFontsArrived();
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

  /** Until the layout comes to a page, its old picture stands for it. Without a document, there is nothing else to paint. */
  private isPageWaiting(index: number): boolean {
    return this.m_oLogicDocument?.isPageWaiting(index) !== false;
  }

  /** Paints a page that nobody sees, as large as the first one will be: the usual letters are ready then. */
  rehearse(): void {
    const [page] = this.map.pages;
    if (page) this.pictures.rehearse(page, KweBrowser.retinaPixelRatio);
    const { HtmlElement: canvas } = this.m_oEditor;
    // The browser makes room for a canvas when something is first drawn on it.
    canvas.getContext('2d')?.clearRect(0, 0, 1, 1);
    // Until there is a page, it would be handed over empty with each picture of the interface.
    canvas.style.visibility = 'hidden';
  }

  /** Paints the pages of a document that is still on its way. Their pictures stay until it is there. */
  showStart(document: CDocument): void {
    this.m_oLogicDocument = document;
    try {
      this.fitToWidth();
      const { map } = this;
      for (const index of map.visible(this.scrollTop, this.viewHeight))
        this.pictures.paint(index, map.pages[index]!, KweBrowser.retinaPixelRatio);
      this.paint();
    } finally {
      clearTimeout(this.aheadTimer);
      this.m_oLogicDocument = null;
    }
  }

  private paint(): void {
    const { map } = this;
    const canvas = this.m_oEditor.HtmlElement;
    // An empty canvas takes as long to show as one with a page.
    if (!this.hasPainted && !this.m_oLogicDocument) return;
    const context = canvas.getContext('2d');
    if (!context || !this.isSizeKnown || this.reading.isPaused) return;
    // The window has come to another screen, and is as large as before.
    if (this.ratio !== KweBrowser.retinaPixelRatio) this.OnResize();
    this.hasPainted = true;
    canvas.style.visibility = '';
    const visible = map.visible(this.scrollTop, this.viewHeight);
    this.pictures.keep(visible);
    this.paintVisible(visible);
    this.showPictures(context, visible);
    paintOverlay(this);
    this.tellPageInView();
    this.placeCaret();
    this.m_oDrawingDocument.Collaborative_TargetsUpdate(true);
    this.tableOutline.follow();
    this.rulers?.follow();
    this.m_oLogicDocument?.Viewer_OnChangePosition();
    this.readableLayer?.followSoon();
    this.fingers.follow([canvas, this.m_oOverlay]);
    this.paintAhead(visible);
    this.pictures.parts?.follow(visible);
  }

  /** One page for each frame: scrolling stays smooth over pages that take long. */
  private paintVisible(visible: readonly number[]): void {
    // While the pages move by themselves, old pictures do, and new ones are coarse.
    const { NoneRepaintPages: isCoarse } = this;
    let isPainted = false;
    for (const index of visible) {
      const known = this.pictures.get(index);
      if (this.isPageWaiting(index) || (isCoarse ? known : known?.isFresh)) continue;
      if (isPainted) {
        this.OnScroll();
        return;
      }
      this.pictures.paint(index, this.map.pages[index]!, KweBrowser.retinaPixelRatio, isCoarse);
      isPainted = true;
      // Its effects take longer than one painting may.
      if (!isCoarse && !this.pictures.get(index)?.isFresh) this.OnScroll();
    }
  }

  /** What the canvas shows: where the same would be drawn again, it costs browsers less to leave it as it is. */
  private shown = '';
  /** Puts the pictures of the pages on the canvas. */
  private showPictures(context: CanvasRenderingContext2D, visible: readonly number[]): void {
    const { pictures } = this;
    const ratio = KweBrowser.retinaPixelRatio;
    const { isOn: isJoined } = this.reading;
    const ground = isJoined ? paperColor(pictures.isDark) : GlobalSkin.BackgroundColor;
    const places = visible.map((index) => {
      const { left, top, width, height } = this.map.pages[index]!;
      return { index, x: left - this.scrollLeft, y: top - this.scrollTop, width, height, picture: pictures.get(index) };
    });
    const parts = pictures.parts?.has(visible) ? pictures.parts : null;
    const look = [
      [ratio, ground, isJoined, pictures.isDark, GlobalSkin.PageOutline],
      ...places.map(({ x, y, width, height, picture }) => [x, y, width, height, picture?.number]),
    ].join(';');
    if (look === this.shown && !parts) return;
    this.shown = parts ? '' : look;
    context.setTransform(ratio, 0, 0, ratio, 0, 0);
    context.fillStyle = ground;
    context.fillRect(0, 0, this.viewWidth, this.viewHeight);
    for (const { index, x, y, width, height, picture } of places) {
      if (picture) {
        context.drawImage(picture.canvas, x, y, width, height);
        parts?.draw(context, index, x, y);
      } else {
        context.fillStyle = paperColor(pictures.isDark);
        context.fillRect(x, y, width, height);
      }
      if (isJoined) continue;
      context.strokeStyle = GlobalSkin.PageOutline;
      context.lineWidth = 1;
      context.strokeRect(x - 0.5, y - 0.5, width + 1, height + 1);
    }
  }

  private inView = { page: 0, scrollTop: 0 };
  /** "kwe_onPageInView" (its index): people have scrolled to another page. */
  private tellPageInView(): void {
    const { inView: before, scrollTop } = this;
    const page = this.map.indexAt(scrollTop + this.viewHeight / 2);
    this.inView = { page, scrollTop };
    // Pages also come and change their sizes where nobody scrolls.
    if (page === before.page || scrollTop === before.scrollTop || this.reading.isOn) return;
    this.m_oApi.sendEvent('kwe_onPageInView', page);
  }

  /** Once all is quiet, the pages beside those that are seen are painted, too: who scrolls finds them ready. */
  private paintAhead(visible: readonly number[]): void {
    clearTimeout(this.aheadTimer);
    if (!this.m_oLogicDocument) return;
    const next = [visible.at(-1)! + 1, visible[0]! - 1].find(
      (index) => this.map.pages[index] && !this.isPageWaiting(index) && !this.pictures.get(index)?.isFresh,
    );
    if (next === undefined || this.NoneRepaintPages) return;
    this.aheadTimer = setTimeout(() => {
      if (this.isPaintPending || this.NoneRepaintPages || !this.map.pages[next] || this.isPageWaiting(next)) return;
      // A PDF comes before what nobody sees yet.
      if (!viewerPage()?.isInHurry?.()) this.pictures.paint(next, this.map.pages[next], KweBrowser.retinaPixelRatio);
      this.paintAhead(visible);
    }, quietTime);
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
  cornerOf(index: number): { left: number; top: number } | null {
    const page = this.map.pages[index];
    return page ? { left: page.left - this.scrollLeft, top: page.top - this.scrollTop } : null;
  }

  placeCaret(): void {
    // Fingers that turn pages nobody may change leave no caret behind.
    const isReader = this.m_oApi.isMobileVersion === true && this.m_oApi.isViewMode;
    const { place } = this.caret;
    this.caret.follow(isReader ? null : place && this.cornerOf(place.page), this.map.scale);
  }

  /** The hidden text input follows the caret: keyboards show their windows there, and correct the text before it. */
  moveInput(): void {
    const { place, matrix } = this.caret;
    const corner = place && this.cornerOf(place.page);
    if (!corner) return;
    const { scale } = this.map;
    this.moveInputTo(
      corner.left + (matrix ? matrix.TransformPointX(place.X, place.Y) : place.X) * scale,
      corner.top + (matrix ? matrix.TransformPointY(place.X, place.Y) : place.Y) * scale,
    );
  }

  /** Without a cursor, the text input stands at a place of a page: menus that keys ask for open there. */
  moveInputToPlace(x: number, y: number, page: number): void {
    const point = this.toWindow(x, y, page);
    const { X, Y } = this.toView(point.X, point.Y);
    this.moveInputTo(X, Y);
  }

  /** Brings the text input as near to a point of the view as it can stand. */
  moveInputTo(x: number, y: number): void {
    if (!g_inputContext || g_inputContext.isCompositionProcess()) return;
    // Browsers scroll the page to a field that lies outside of it.
    const inside = (value: number, size: number): number => Math.min(Math.max(1, value), Math.max(1, size));
    g_inputContext.moveAccurate(
      inside(x, this.viewWidth - g_inputContext.HtmlAreaWidth),
      inside(y, this.viewHeight - 3 * g_inputContext.HtmlAreaOffset),
    );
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

  /** A point of the window as one of the view. */
  toView(x: number, y: number): ViewPoint {
    const { left, top } = this.element.getBoundingClientRect();
    return { X: x - left, Y: y - top };
  }

  /** The part of the window in which nothing covers the pages: neither a keyboard nor a panel. */
  visibleBox(): ViewBox {
    return visibleBoxOf(this.element);
  }

  /**
   * Scrolls as little as it takes to see a place. One that is farther away than the window is high comes into its upper
   * part: who follows a link to a heading wants to read what stands below it.
   */
  showPlace(x: number, y: number, height: number, page: number): void {
    if (!this.map.pages[page]) return;
    const box = this.visibleBox();
    const { X: left, Y: top } = this.toWindow(x, y, page);
    const bottom = top + height * this.map.scale;
    const outside = (from: number, to: number, start: number, end: number): number =>
      from < start ? from - start : to > end ? Math.min(to - end, from - start) : 0;
    const side = left < box.left || left > box.right - barWidth ? room : 0;
    const down = outside(top, bottom, box.top + room, box.bottom - room);
    const visible = box.bottom - box.top;
    this.scrollBy(
      outside(left, left, box.left + side, box.right - barWidth - side),
      Math.abs(down) > visible ? top - box.top - visible * shareAbove : down,
    );
  }

  /** Scrolls as little as it takes to see two corners of the page with room around them, or else the upper one. */
  showCorners(page: number, ...corners: readonly [upper: ViewPoint, lower: ViewPoint]): void {
    const [xs, ys] = [corners.map(({ X }) => X), corners.map(({ Y }) => Y)];
    const [top, around] = [Math.min(...ys), room / this.map.scale];
    for (const x of [Math.max(...xs) + around, Math.min(...xs) - around])
      this.showPlace(x, top, Math.max(...ys) - top, page);
  }

  /** Scrolls as little as it takes to see the selected drawing, or the cursor. */
  showSelection(): void {
    const info: ContextMenuInfo = {};
    this.MobileTouchManager.delegate.GetContextMenuInfo(info);
    const { objectBounds: drawing } = info;
    if (drawing) this.showPlace(drawing.X, drawing.Y, drawing.B - drawing.Y, drawing.Page);
    else this.m_oDrawingDocument.scrollToTarget();
  }

  showLens(point: ViewPoint | null): void {
    this.fingers.showLens(point);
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
    if (page) this.m_oScrollVerApi.scrollToY(index === 0 ? 0 : page.top - room / 2);
  }

  /** Lets screen readers read the pages. */
  setReadable(isReadable: boolean): void {
    if (isReadable === (this.readableLayer !== null)) return;
    this.readableLayer?.remove();
    this.readableLayer = isReadable ? new ReadableLayer(this, this.element) : null;
    this.OnScroll();
  }

  // Rulers

  /** Shows the rulers, or without settings takes them away. */
  async showRulers(settings: RulerSettings | null): Promise<void> {
    this.rulerSettings = settings;
    const module = settings && !this.rulers ? await import('../../common/view/rulers/EditorRulers.ts') : null;
    const { rulerSettings: wanted } = this;
    if (!wanted) {
      this.rulers?.remove();
      this.rulers = null;
    } else if (this.rulers) this.rulers.setUnits(wanted.units);
    else if (module) this.rulers = new module.EditorRulers(this, this.element, wanted);
    this.m_oLogicDocument?.UpdateRulers();
    this.OnScroll();
  }
  private rulerSettings: RulerSettings | null = null;

  onButtonTabsClick(): void {
    const { m_nTabsType: type } = this;
    this.m_nTabsType = type === tab_Left ? tab_Center : type === tab_Center ? tab_Right : tab_Left;
    this.rulers?.onButtonTabsDraw();
  }

  setCursor(type: string): void {
    this.m_oOverlay.style.cursor = type;
  }
}
addMethods(CEditorPage, groups);
