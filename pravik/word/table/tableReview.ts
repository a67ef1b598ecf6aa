import {
  c_oKweRevisionsChangeType as kinds,
  reviewtype_Add,
  reviewtype_Common,
  reviewtype_Remove,
} from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import { ReviewInfo } from '../properties/ReviewInfo.ts';
import type { CTable } from './CTable.ts';
import type { CTableRow } from './CTableRow.ts';

/** Tracked changes of rows, of the formatting and of the grid, and those in the cells. */
export const tableReview = methodsOf<CTable>()({
  AcceptRevisionChanges(type?: number, isAll = false): void {
    this.settleRevisions(true, type, isAll);
  },

  RejectRevisionChanges(type?: number, isAll = false): void {
    this.settleRevisions(false, type, isAll);
  },

  settleRevisions(isAccepted: boolean, type: number | undefined, isAll: boolean): void {
    const isWhole = isAll || this.ApplyToAll;
    if (!isWhole && !this.IsCellSelection()) {
      const text = this.CurCell?.Content;
      if (isAccepted) text?.AcceptRevisionChanges(type);
      else text?.RejectRevisionChanges(type);
      return;
    }
    const cells = isWhole ? this.allCells() : this.targetCells();
    const rows = new Set(cells.map((cell) => cell.Row!));
    const gone = new Set([...rows].filter((row) => this.settleRow(row, isAccepted, type, isWhole)));
    for (const { Row, Content } of cells) {
      if (gone.has(Row!)) continue;
      if (isAccepted) Content.AcceptRevisionChanges(type, true);
      else Content.RejectRevisionChanges(type, true);
    }
    if (gone.size === this.Content.length) {
      (this.Parent as CDocumentContentBase | null)?.RemoveFromContent(this.Index, 1);
      return;
    }
    for (const row of [...gone].reverse()) this.private_RemoveRow(row.Index);
    if (gone.size) this.CorrectTableRows(false);
    if (type !== undefined && type !== kinds.TablePr) return;
    if (isAccepted) this.AcceptPrChange();
    else this.RejectPrChange();
  },

  /** Whether the row goes. One that was added before somebody removed it is an open addition again, unless all is settled. */
  settleRow(row: CTableRow, isAccepted: boolean, type: number | undefined, isAll: boolean): boolean {
    const review = row.GetReviewType();
    const kind = review === reviewtype_Add ? kinds.RowsAdd : kinds.RowsRem;
    if (review === reviewtype_Common || (type !== undefined && type !== kind)) return false;
    if (isAccepted !== (review === reviewtype_Add)) return true;
    const added = isAccepted || review !== reviewtype_Remove ? null : row.GetReviewInfo().GetPrevAdded();
    if (added && isAll && type === undefined) return true;
    if (added) row.SetReviewTypeWithInfo(reviewtype_Add, added.Copy());
    else row.SetReviewTypeWithInfo(reviewtype_Common, new ReviewInfo());
    return false;
  },
});
