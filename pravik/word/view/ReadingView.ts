import { g_dKoef_pix_to_mm } from '../../common/base/units.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { ViewPosition } from '../document/viewPosition.ts';
import type { CEditorPage } from './CEditorPage.ts';

/** While people change the size of the text, it is laid out as often as this. */
const pauseTime = 120;

interface Zoom {
  readonly value: number;
  readonly isFitToWidth: boolean;
  readonly isFitToHeight: boolean;
}

function placeSeen(document: CDocument): ViewPosition | null {
  document.ViewPosition = null;
  document.storeViewPosition();
  return document.ViewPosition;
}

/** Shows the document as one text in the width of the view. Zooming changes the size of the letters. */
export class ReadingView {
  /** How the pages were seen before. */
  private before: Zoom | null = null;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private laidWidth = 0;
  /** The view keeps its picture while the pages are laid out for a print. */
  isPaused = false;

  constructor(private readonly view: CEditorPage) {}

  get isOn(): boolean {
    return this.isPaused || this.view.m_oLogicDocument?.isReadMode() === true;
  }

  turn(isOn: boolean): void {
    const { view } = this;
    const document = view.m_oLogicDocument;
    if (!document || this.isPaused || isOn === this.isOn) return;
    if (isOn) {
      const { m_nZoomValue: value, isFitToWidth, isFitToHeight } = view;
      this.before = { value, isFitToWidth, isFitToHeight };
      view.m_nZoomValue = 100;
      this.flow(document);
    } else {
      clearTimeout(this.timer);
      const { value = 100, isFitToWidth = true, isFitToHeight = false } = this.before ?? {};
      this.before = null;
      this.keepPlace(document, placeSeen(document), () => {
        Object.assign(view, { m_nZoomValue: value, isFitToWidth, isFitToHeight });
        document.SetDocumentPrintMode();
      });
    }
    view.tellZoom();
  }

  /** The view may have another width. */
  follow(): void {
    const document = this.view.m_oLogicDocument;
    if (this.isPaused) return;
    if (document && this.view.viewWidth !== this.laidWidth) this.flow(document);
    else this.view.onLayoutChanged();
  }

  /** The letters get another size once the fingers or the wheel rest. */
  followZoom(): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => {
      const document = this.view.m_oLogicDocument;
      if (document && this.isOn && !this.isPaused) this.flow(document);
    }, pauseTime);
  }

  /** Brings the pages back behind what people see; the answer ends that. */
  pause(): () => void {
    const document = this.view.m_oLogicDocument;
    if (!document || this.isPaused || !this.isOn) return () => {};
    const place = placeSeen(document);
    this.isPaused = true;
    document.SetDocumentPrintMode();
    return () => {
      this.isPaused = false;
      if (document === this.view.m_oLogicDocument) this.flow(document, place);
    };
  }

  private flow(document: CDocument, place = placeSeen(document)): void {
    const { viewWidth, viewHeight, m_nZoomValue: zoom } = this.view;
    this.laidWidth = viewWidth;
    this.keepPlace(document, place, () =>
      document.SetDocumentReadMode(viewWidth * g_dKoef_pix_to_mm, viewHeight * g_dKoef_pix_to_mm, zoom / 100),
    );
  }

  /** What people read stays before their eyes: the text is laid out up to there at once. */
  private keepPlace(document: CDocument, place: ViewPosition | null, change: () => void): void {
    const { view } = this;
    change();
    document.ViewPosition = null;
    if (place) this.layOutAround(document, place);
    view.showNewPages();
    const now = place && document.placeOnPages(place.AnchorPos);
    if (now) view.scrollBy(0, view.toWindow(0, now.Y, now.page).Y - place.Distance);
  }

  /** The pages up to a place, and as many behind it as fill the view. */
  private layOutAround(document: CDocument, { AnchorPos }: ViewPosition): void {
    const [top] = AnchorPos.Paragraph.GetDocumentPositionFromObject();
    const { FullRecalc: full } = document;
    if (!top) return;
    while (full.Continue && full.StartIndex <= top.Position) document.step();
    const page = document.placeOnPages(AnchorPos)?.page ?? 0;
    const heightBehind = (): number =>
      document.Pages.slice(page + 1, full.PageIndex).reduce((sum, { Height }) => sum + Height, 0);
    while (full.Continue && heightBehind() < this.view.viewHeight * g_dKoef_pix_to_mm * 2) document.step();
  }
}
