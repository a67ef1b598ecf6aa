import { SheetViewKind } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { newGuid } from '../../common/base/ids/newGuid.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { type OutlineGroup, outlineGroups } from '../sheet/lines/outline.ts';
import { CT_NamedSheetView } from '../tables/NamedSheetView.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** How a sheet is shown. */
export const viewApi = methodsOf<kwe_spreadsheet_api>()({
  /** Lets the first rows and columns stand still while the others scroll; 0 for none. */
  kwe_freezePanes(row: number, col: number): void {
    const { view } = this;
    const before = view.sheet?.getFrozen();
    this.changeSheet((sheet) => sheet.freezePanes(row, col));
    if (before?.col !== col) view.scrollX = 0;
    if (before?.row !== row) view.scrollY = 0;
    view.reveal(view.activeCell);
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

  /** Shows the sheet in another way: with its pages, or from right to left. */
  kwe_setSheetView({ hasPages, isRightToLeft }: { hasPages?: boolean; isRightToLeft?: boolean }): void {
    this.changeSheet((sheet) => {
      if (hasPages !== undefined)
        sheet.setSheetViewType(hasPages ? SheetViewKind.pageBreakPreview : SheetViewKind.normal);
      if (isRightToLeft !== undefined) sheet.setRightToLeft(isRightToLeft);
    });
  },
  // Named views: each has filters of its own

  kwe_getNamedSheetViews(): { name: string; isActive: boolean }[] {
    const { sheet } = this.view;
    const active = sheet?.getActiveNamedSheetViewId();
    return (sheet?.aNamedSheetViews ?? []).map(({ name, Id }) => ({ name, isActive: Id === active }));
  },
  /** Shows the sheet with the filters of a view; null for those that everybody sees. */
  kwe_setActiveNamedSheetView(name: string | null): void {
    const { sheet } = this.view;
    if (!sheet) return;
    sheet.setActiveNamedSheetView(name === null ? null : sheet.getIdNamedSheetViewByName(name));
    this.view.refresh();
  },
  /** Makes a view that begins with the filters of now, and shows it. */
  kwe_addNamedSheetView(): void {
    let name: string | null = null;
    this.changeSheet((sheet) => {
      const active = sheet.getNamedSheetViewById(sheet.getActiveNamedSheetViewId());
      const copy = active && Object.assign(new CT_NamedSheetView(), active, { Id: newGuid() });
      if (copy) copy.name = sheet.generateNamedSheetViewName();
      ({ name } = sheet.addNamedSheetView(copy, copy !== null));
    });
    if (name !== null) this.kwe_setActiveNamedSheetView(name);
  },
  kwe_renameNamedSheetView(name: string, newName: string): void {
    this.changeSheet((sheet) => {
      const view = sheet.getNamedSheetViewByName(name);
      const renamed = Object.assign(new CT_NamedSheetView(), view, { name: newName });
      sheet.changeNamedSheetViews(sheet.aNamedSheetViews.map((one) => (one === view ? renamed : one)));
    });
  },
  kwe_deleteNamedSheetView(name: string): void {
    this.changeSheet((sheet) => {
      const view = sheet.getNamedSheetViewByName(name);
      if (view) sheet.deleteNamedSheetViews([view]);
    });
  },

  /** Whether the workbook has a bar beside its sheets, and one below them. They scroll all the same. */
  kwe_getScrollBars(): { isVertical: boolean; isHorizontal: boolean } {
    const { showVerticalScroll, showHorizontalScroll } = this.workbook ?? {};
    return { isVertical: showVerticalScroll !== false, isHorizontal: showHorizontalScroll !== false };
  },
  kwe_setShowVerticalScroll(isShown: boolean): void {
    this.changeSheet(({ workbook }) => workbook.setShowVerticalScroll(isShown, true));
  },
  kwe_setShowHorizontalScroll(isShown: boolean): void {
    this.changeSheet(({ workbook }) => workbook.setShowHorizontalScroll(isShown, true));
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
