import { methodsOf } from '../../common/base/methods.ts';
import { type OutlineGroup, outlineGroups } from '../sheet/outline.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** How a sheet is shown. */
export const viewApi = methodsOf<kwe_spreadsheet_api>()({
  /** Lets the first rows and columns stand still while the others scroll; 0 for none. */
  kwe_freezePanes(row: number, col: number): void {
    this.changeSheet((sheet) => sheet.freezePanes(row, col));
    this.view.scroller.scrollTo(0, 0);
    this.view.reveal(this.view.activeCell);
  },
  /** The same at the active cell. */
  kwe_freezeAtCell(): void {
    const { r1, c1 } = this.view.activeCell;
    this.kwe_freezePanes(r1, c1);
  },
  kwe_isFrozen(): boolean {
    const { row, col } = this.view.sheet?.getFrozen() ?? { row: 0, col: 0 };
    return row > 0 || col > 0;
  },

  /** Groups the selected rows or columns one step deeper, or takes them one step out. */
  kwe_groupTracks(isRows: boolean, isRemoving: boolean): void {
    if (this.view.sheet) this.view.groupTracks(isRows, isRemoving);
  },
  /** Hides or shows the innermost groups to which the active cell belongs, or which its row or column sums up. */
  kwe_foldGroups(isFolding: boolean): void {
    const { sheet, activeCell } = this.view;
    if (!sheet || !this.canEdit()) return;
    for (const isRows of [true, false]) {
      const index = isRows ? activeCell.r1 : activeCell.c1;
      const isNear = ({ first, last, summary }: OutlineGroup): boolean =>
        summary === index || (index >= first && index <= last);
      const group = outlineGroups(sheet, isRows).findLast(isNear);
      if (group) this.view.foldGroup(isRows, group, isFolding);
    }
  },

  kwe_setGridlines(isShown: boolean): void {
    this.changeSheet((sheet) => sheet.setDisplayGridlines(isShown));
  },
  kwe_setHeadings(isShown: boolean): void {
    this.changeSheet((sheet) => sheet.setDisplayHeadings(isShown));
  },
  kwe_setZeros(isShown: boolean): void {
    this.changeSheet((sheet) => sheet.setShowZeros(isShown));
  },
  /** Shows formulas in place of their results. */
  kwe_setShowFormulas(isShown: boolean): void {
    this.changeSheet((sheet) => sheet.setShowFormulas(isShown));
  },
});
