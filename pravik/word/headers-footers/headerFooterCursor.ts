import { c_oKweMouseMoveDataTypes, c_oKweMouseMoveLockedObjectType } from '../../common/base/codes/editorNotices.ts';
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { PointerEvent } from '../document/elementCursor.ts';
import type { CHeaderFooterController } from './CHeaderFooterController.ts';

/** How far a selection that leaves the page of its header or footer reaches beyond that page. */
const beyondPage = 10;
const markerOffset = 2;

/** Who listens to what stands under the pointer. */
interface PointerHost {
  sync_MouseMoveCallback?(data: object): void;
}

/** The cursor and the pointer in headers and footers. */
export const headerFooterCursor = methodsOf<CHeaderFooterController>()({
  GoTo_NextHdrFtr(): boolean {
    return this.goTo(1);
  },
  GoTo_PrevHdrFtr(): boolean {
    return this.goTo(-1);
  },

  /** From a header to the footer of its page, and from there to the next page that shows either; or back. */
  goTo(direction: 1 | -1): boolean {
    const { CurHdrFtr } = this;
    // The layout may have another page of it in hand.
    const start = this.Get_CurPage();
    if (!CurHdrFtr || start === -1) return false;
    const order = direction > 0 ? (['Header', 'Footer'] as const) : (['Footer', 'Header'] as const);
    const isFirstOfPage = CurHdrFtr.IsHeader() === direction > 0;
    let page = start;
    let target = isFirstOfPage ? (this.Pages[start]?.[order[1]] ?? null) : null;
    while (!target) {
      const record = this.Pages[(page += direction)];
      if (!record) return false;
      target = record[order[0]] ?? record[order[1]];
    }
    target.Set_CurrentElement(false, page);
    target.Set_Page(page);
    target.Content.MoveCursorToStartPos(false);
    return true;
  },

  Selection_SetStart(x: number, y: number, page: number, event?: PointerEvent | null): void {
    this.CurPage = page;
    this.CurHdrFtr?.Selection_SetStart(x, y, page, event);
    this.WaitMouseDown = false;
  },

  /** Goes on with a selection, which stays on the page where it began. */
  Selection_SetEnd(x: number, y: number, page: number, event?: PointerEvent | null): void {
    const { CurHdrFtr, CurPage } = this;
    if (this.WaitMouseDown || !CurHdrFtr) return;
    let end = y;
    let own = page;
    if (!CurHdrFtr.Content.isInDrawing()) {
      if (page > CurPage) end = this.LogicDocument.Get_PageLimits(CurPage).YLimit + beyondPage;
      else if (page < CurPage) end = -beyondPage;
      own = CurPage;
    }
    CurHdrFtr.Selection_SetEnd(x, end, own, event);
    if (!this.ChangeCurPageOnEnd) CurHdrFtr.Set_Page(CurPage);
  },

  /** Tells who edits the headers and footers just now. The pointer itself is that of any text. */
  UpdateCursorType(page: number): void {
    const view = this.LogicDocument.DrawingDocument;
    if (!this.Lock.Is_Locked() || !view) return;
    const { X, Y, YLimit } = this.LogicDocument.GetPageContentFrame(page);
    const { Header, Footer } = c_oKweMouseMoveLockedObjectType;
    const marks = [
      { y: Y, offset: markerOffset, LockedObjectType: Header },
      { y: YLimit, offset: -markerOffset, LockedObjectType: Footer },
    ];
    for (const { y, offset, LockedObjectType } of marks) {
      const point = view.ConvertCoordsToCursorWR(X, y, page);
      (editor as PointerHost | null)?.sync_MouseMoveCallback?.({
        X_abs: point.X,
        Y_abs: point.Y + offset,
        Type: c_oKweMouseMoveDataTypes.LockedObject,
        UserId: this.Lock.Get_UserId(),
        HaveChanges: this.Lock.Have_Changes(),
        LockedObjectType,
      });
    }
  },
});
