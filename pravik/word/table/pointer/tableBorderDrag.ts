import {
  historydescription_Document_SetTableMarkup_Hor,
  historydescription_Document_SetTableMarkup_Ver,
} from '../../../common/base/codes/historyDescriptions.ts';
import { changestype_Table_Properties } from '../../../common/base/codes/lockChecks.ts';
import { align_Left, tblwidth_Mm } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { runCommand } from '../../document/runCommand.ts';
import type { CTable } from '../CTable.ts';
import type { GridEntry } from '../tableGrid.ts';
import { type BorderDrag, table_Selection_Border, table_Selection_Common } from '../tableSelection.ts';

/** What a drag leaves of a column. */
const leastColumn = 4.2;
/** Rows whose edges lie so near to each other have one line there. */
const sameLine = 0.1;

/** Lines that the pointer drags: they make columns wider and rows higher. */
export const tableBorderDrag = methodsOf<CTable>()({
  /** The line under a point of a page that can be dragged. */
  findBorder(x: number, y: number, absolutePage: number): BorderDrag | null {
    for (const PageNum of this.Pages.keys()) {
      if (this.GetAbsolutePage(PageNum) !== absolutePage || this.IsEmptyPage(PageNum)) continue;
      const { Border, Pos, Row } = this.private_CheckHitInBorder(x, y, PageNum);
      if (Border < 0) continue;
      const bCol = Border % 2 === 1;
      const isBehind = bCol ? (Border === 1) !== this.isMirrored() : Border === 2;
      const Index = (bCol ? Pos.Cell : Row) + (isBehind ? 1 : 0);
      // Above the first row there is nothing that could get higher.
      if (!bCol && Index === 0) continue;
      const drag = { PageNum, Pos, bCol, Index, Min: null, Max: null };
      return { ...drag, ...(bCol ? this.limitsOfColumn(drag) : { Min: this.RowsInfo[Index - 1]?.Y[PageNum] ?? null }) };
    }
    return null;
  },

  placeOfBorder({ PageNum, Pos, bCol, Index }: BorderDrag): number {
    if (!bCol) return this.TableRowsBottom[Index - 1]?.[PageNum] ?? 0;
    const { X_grid_start, X_grid_end } = this.Content[Pos.Row]!.Content[Math.max(0, Index - 1)]!.Metrics;
    const isAtRight = Index > 0 !== this.isMirrored();
    return this.Pages[PageNum]!.X + (isAtRight ? X_grid_end : X_grid_start);
  },

  /** Whether a line between columns stands at a side of the cell with the cursor. */
  isBesideCursor(drag: BorderDrag): boolean {
    if (!drag.bCol || !this.CurCell) return false;
    const line = this.placeOfBorder(drag) - this.Pages[drag.PageNum]!.X;
    const { X_grid_start, X_grid_end } = this.CurCell.Metrics;
    return [X_grid_start, X_grid_end].some((edge) => Math.abs(edge - line) < sameLine);
  },

  limitsOfColumn(drag: BorderDrag): { Min: number | null; Max: number | null } {
    const place = this.placeOfBorder(drag);
    const { before, after } = this.besideLine(place - this.Pages[drag.PageNum]!.X);
    const room = (widths: readonly { W: number }[]): number | null =>
      widths.length ? Math.max(0, Math.min(...widths.map(({ W }) => W)) - leastColumn) : null;
    const [left, right] = this.isMirrored() ? [room(after), room(before)] : [room(before), room(after)];
    return { Min: left === null ? null : place - left, Max: right === null ? null : place + right };
  },

  /** The widths of all rows, and those of them that end and begin at a line, counted from the left. */
  besideLine(line: number): { info: GridEntry[][]; before: GridEntry[]; after: GridEntry[] } {
    const info = this.private_GetRowsInfo();
    const fromStart = this.isMirrored() ? this.gridWidth() - line : line;
    const isThere = (edge: number): boolean => Math.abs(edge - fromStart) < sameLine;
    const before: GridEntry[] = [];
    const after: GridEntry[] = [];
    for (const entries of info) {
      let edge = 0;
      for (const entry of entries) {
        if (isThere(edge)) after.push(entry);
        edge += entry.W;
        if (isThere(edge)) before.push(entry);
      }
    }
    return { info, before, after };
  },

  grabBorder(x: number, y: number, absolutePage: number): boolean {
    const drag = this.findBorder(x, y, absolutePage);
    if (drag) {
      drag.Grip = (drag.bCol ? x : y) - this.placeOfBorder(drag);
      Object.assign(this.Selection, { Type2: table_Selection_Border, Data2: drag });
    }
    return drag !== null;
  },

  dragBorder(x: number, y: number, absolutePage: number): void {
    const { Data2: drag } = this.Selection;
    if (drag && (drag.bCol || this.GetAbsolutePage(drag.PageNum) === absolutePage))
      this.private_UpdateTableRulerOnBorderMove((drag.bCol ? x : y) - (drag.Grip ?? 0));
  },

  /** Lets go of the line, which stays where it was. */
  releaseBorder(): void {
    const page = this.Selection.Data2?.PageNum ?? 0;
    Object.assign(this.Selection, { Type2: table_Selection_Common, Data2: null });
    this.Document_UpdateRulersState(page);
  },

  /** The line stays where it was let go. False if it was not moved: that was a click. */
  dropBorder(x: number, y: number, absolutePage: number): boolean {
    const { Data2: drag } = this.Selection;
    if (!drag) return false;
    const isOnPage = drag.bCol || this.GetAbsolutePage(drag.PageNum) === absolutePage;
    const shift = isOnPage
      ? this.private_UpdateTableRulerOnBorderMove((drag.bCol ? x : y) - (drag.Grip ?? 0)) - this.placeOfBorder(drag)
      : 0;
    this.releaseBorder();
    const document = this.LogicDocument;
    if (Math.abs(shift) < sameLine) return false;
    if (document?.Document_Is_SelectionLocked?.(changestype_Table_Properties, null, true)) return true;
    const description = drag.bCol
      ? historydescription_Document_SetTableMarkup_Hor
      : historydescription_Document_SetTableMarkup_Ver;
    runCommand(document, description, () => {
      if (drag.bCol) this.shiftColumnLine(this.placeOfBorder(drag) - this.Pages[drag.PageNum]!.X, shift);
      else this.shiftRowLine(drag.Index - 1, shift);
      document?.Recalculate?.();
    });
    return true;
  },

  /** Inside the table the columns beside the line share their widths anew; its own edges make it wider. */
  shiftColumnLine(line: number, shift: number): void {
    // A tracked change knows where the table stood before.
    this.private_AddPrChange();
    const { info, before, after } = this.besideLine(line);
    const total = this.gridWidth();
    const isMirrored = this.isMirrored();
    const forward = isMirrored ? -shift : shift;
    for (const entry of before) entry.W += forward;
    for (const entry of after) entry.W -= forward;
    const [isStart, isEnd] = [before.length === 0, after.length === 0];
    const { PositionH, Inline } = this;
    if (Inline && isStart) this.shiftStart(forward);
    else if (!Inline && !PositionH.Align && (isMirrored ? isEnd : isStart))
      this.Set_PositionH(PositionH.RelativeFrom, false, PositionH.Value + shift);
    const growth = isStart ? -forward : isEnd ? forward : 0;
    if (growth && this.hasOwnWidth()) this.Set_TableW(tblwidth_Mm, total + growth);
    this.setWidths(info);
  },

  /** Moves the edge at which the text of a line begins. */
  shiftStart(shift: number): void {
    const { TableInd = 0 } = this.Get_CompiledPr(false).TablePr;
    if ((this.getAlignment() ?? align_Left) === align_Left) this.Set_TableInd(TableInd + shift);
  },

  shiftRowLine(index: number, shift: number): void {
    const row = this.Content[index]!;
    row.changeHeight(Math.max(this.GetMinRowHeight(index), row.Height + shift));
  },
});
