import { methodsOf } from '../../common/base/methods.ts';
import type { NearPosition } from '../paragraph/caret/nearPosition.ts';
import type { SelectionRect } from '../paragraph/caret/paragraphSelection.ts';
import type { CDocument } from './CDocument.ts';

/** A place of the text, and where it is to be seen. */
export interface ViewPosition {
  readonly AnchorPos: NearPosition;
  /** From the upper edge of the window, in its pixels. */
  readonly Distance: number;
  /** How far the pages were scrolled: whoever scrolls on wants to see something else. */
  readonly scrollTop: number;
}

/** Fonts and rules for dividing words may come when people read already: the text before their eyes stays there. */
export const viewPosition = methodsOf<CDocument>()({
  storeViewPosition(): void {
    const view = this.DrawingDocument?.m_oWordControl;
    if (!view?.scrollTop || this.ViewPosition || this.FullRecalc.Continue) return;
    const { left, right, top } = view.visibleBox();
    const { X, Y, Page } = view.toPage((left + right) / 2, top);
    if (!this.Pages[Page]) return;
    const AnchorPos = this.mainText('Get_NearestPos', Page, X, Y);
    const place = AnchorPos && this.placeOnPages(AnchorPos);
    if (!place) return;
    this.ViewPosition = { AnchorPos, Distance: view.toWindow(0, place.Y, place.page).Y, scrollTop: view.scrollTop };
  },

  /** Scrolls to the stored place once the layout has passed it. */
  CheckViewPosition(): void {
    const { ViewPosition: stored, FullRecalc: full } = this;
    const view = this.DrawingDocument?.m_oWordControl;
    if (!stored || !view) return;
    const { Paragraph: paragraph } = stored.AnchorPos;
    const [top] = paragraph.IsUseInDocument() ? paragraph.GetDocumentPositionFromObject() : [];
    if (top && full.Continue && full.StartIndex <= top.Position && view.scrollTop === stored.scrollTop) return;
    this.ViewPosition = null;
    const place = top && view.scrollTop === stored.scrollTop ? this.placeOnPages(stored.AnchorPos) : null;
    if (place) view.scrollBy(0, view.toWindow(0, place.Y, place.page).Y - stored.Distance);
  },

  /** Runs something that shows another place. Then people see again what they saw before. */
  keepingView(run: () => void): void {
    const view = this.DrawingDocument?.m_oWordControl;
    this.storeViewPosition();
    const { ViewPosition: seen } = this;
    const top = view?.scrollTop ?? 0;
    this.ViewPosition = null;
    run();
    if (view && view.scrollTop !== top) view.scrollBy(0, top - view.scrollTop);
    this.ViewPosition = seen;
    this.CheckViewPosition();
  },

  /** Whether a part of the selected text is on the screen. */
  _isSelectionVisible(): boolean {
    const view = this.DrawingDocument?.m_oWordControl;
    const bounds = view && this.IsSelectionUse() && !this.IsSelectionEmpty() ? this.GetSelectionBounds() : null;
    if (!view || !bounds) return false;
    const { top, bottom } = view.visibleBox();
    const matrix = this.getTargetTransform();
    const heightOf = ({ X, Y, H, Page }: SelectionRect, share: number): number => {
      const y = Y + H * share;
      return view.toWindow(0, matrix ? matrix.TransformPointY(X, y) : y, Page).Y;
    };
    return heightOf(bounds.End, 1) > top && heightOf(bounds.Start, 0) < bottom;
  },

  /** The line with a place. */
  placeOnPages({ Paragraph: paragraph, ContentPos }: NearPosition): { Y: number; page: number } | null {
    const { Line, Page } = paragraph.Get_ParaPosByContentPos(ContentPos);
    const line = paragraph.Lines[Line];
    const record = paragraph.Pages[Page];
    return line && record ? { Y: record.Y + line.Y, page: paragraph.GetAbsolutePage(Page) } : null;
  },
});
