import { c_oKweVAnchor } from '../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { keepNamesIn } from '../fields/formulas/keepCellNames.ts';
import type { DocumentPosition, DocumentPositionStep } from '../sections/CompareDocumentPositions.ts';
import type { CTable } from './CTable.ts';
import type { CellPos } from './tableRecords.ts';

/** A table and the page of it that is meant. */
export interface TableOnPage {
  Table: CTable;
  Page: number;
}

/** Between the parts of a floating table, in millimetres. */
const gapOfParts = 4;

/** Two drawings, and in `Result` which of them comes first: 1 for the first one, −1 for the second. */
export interface ComparedDrawings {
  readonly Drawing1: ParaDrawing;
  readonly Drawing2: ParaDrawing;
  Result: number;
}

/** Leads to an item of a list by a step of a position; an edge above 0 means the first one, below 0 the last. */
function follow(step: DocumentPositionStep | undefined, edge: number, count: number): { index: number; edge: number } {
  let index = edge > 0 ? 0 : edge < 0 ? count - 1 : (step?.Position ?? 0);
  let next = edge;
  if (edge === 0 && step?.Deleted) {
    next = index < count ? 1 : -1;
    if (next < 0) index--;
  }
  if (index >= count) return { index: count - 1, edge: -1 };
  return index < 0 ? { index: 0, edge: 1 } : { index, edge: next };
}

/** Places in the document lead through a table by a step for its row and one for the cell. */
export const tablePositions = methodsOf<CTable>()({
  GetContentPosition(isSelection = false, isStart = true, into: DocumentPositionStep[] = []): DocumentPositionStep[] {
    const { Selection, CurCell: cell } = this;
    const place = isSelection
      ? (isStart ? Selection.StartPos : Selection.EndPos).Pos
      : { Row: cell?.GetRowIndex() ?? 0, Cell: cell?.Index ?? 0 };
    const row = this.Content[place.Row];
    const own = { Class: this, Position: place.Row, Type: Selection.Type, Type2: Selection.Type2 };
    into.push(own);
    if (row) into.push({ Class: row, Position: place.Cell });
    row?.Content[place.Cell]?.Content.GetContentPosition(isSelection, isStart, into);
    return into;
  },

  SetContentPosition(position: DocumentPosition | null, depth: number, flag: number): void {
    const step = position?.[depth];
    if (!this.Content.length || (flag === 0 && step?.Class !== this)) return;
    const atRow = follow(step, flag, this.Content.length);
    const row = this.Content[atRow.index]!;
    if (!row.Content.length) return;
    const atCell = follow(position?.[depth + 1], atRow.edge, row.Content.length);
    const cell = row.Content[atCell.index]!;
    this.CurCell = cell;
    cell.Content.SetContentPosition(atCell.edge === 0 ? position : null, depth + 2, atCell.edge);
  },

  /** Selects between two places; without one, from or to the edge that comes first in the direction. */
  selectBetweenPositions(
    start: DocumentPosition | null,
    end: DocumentPosition | null,
    depth: number,
    direction = 1,
  ): void {
    if (!this.Content.length) return;
    const last = this.Content.length - 1;
    const first = { Row: 0, Cell: 0 };
    const behind = { Row: last, Cell: (this.Content[last]?.Content.length ?? 1) - 1 };
    const placeOf = (position: DocumentPosition | null, isStart: boolean): CellPos => {
      if (!position) return isStart === direction > 0 ? first : behind;
      const atRow = follow(position[depth], 0, this.Content.length);
      const atCell = follow(position[depth + 1], atRow.edge, this.Content[atRow.index]!.Content.length);
      return { Row: atRow.index, Cell: atCell.index };
    };
    const [from, to] = [placeOf(start, true), placeOf(end, false)];
    // What goes on beyond the table has whole rows of it.
    if (!end) from.Cell = direction > 0 ? 0 : this.Content[from.Row]!.Content.length - 1;
    const cell = this.Content[from.Row]?.Content[from.Cell];
    if (start && end && cell && from.Row === to.Row && from.Cell === to.Cell) {
      this.CurCell = cell;
      cell.Content.SetSelectionByContentPositions(start, end);
      this.adoptTextSelection();
    } else this.selectCells(from, to);
  },

  // Pages

  /** Whether a row is the first one on a page that the table begins anew. */
  IsTableFirstRowOnNewPage(row: number): boolean {
    const page = this.Pages.findIndex(({ FirstRow, LastRow }) => FirstRow === row && row <= LastRow);
    if (page !== 0) return page > 0;
    const { Parent } = this;
    if (this.Get_DocumentPrev() && !Parent?.IsElementStartOnNewPage?.(this.Index)) return false;
    if (Parent?.IsTableCellContent() && !Parent.IsTableFirstRowOnNewPage?.()) return false;
    return !(Parent?.IsBlockLevelSdtContent?.() && !Parent.IsBlockLevelSdtFirstOnNewPage?.());
  },

  GetAllTablesOnPage(page: number, into: TableOnPage[] = []): TableOnPage[] {
    const pages = this.Pages.flatMap((_, index) => (this.GetAbsolutePage(index) === page ? [index] : []));
    for (const Page of pages) into.push({ Table: this, Page });
    const [first, last] = [this.Pages[pages[0] ?? -1], this.Pages[pages.at(-1) ?? -1]];
    if (!first || !last) return into;
    for (const row of this.Content.slice(first.FirstRow, last.LastRow + 1))
      for (const cell of row.Content) if (!cell.IsMergedCell()) cell.Content.GetAllTablesOnPage(page, into);
    return into;
  },

  CompareDrawingsLogicPositions(compared: ComparedDrawings): void {
    for (const cell of this.allCells()) {
      if (compared.Result !== 0) return;
      cell.Content.CompareDrawingsLogicPositions(compared);
    }
  },

  /** Takes the rows from the cursor on into a table of their own, for the caller to place; null in the first row. */
  Split(): CTable | null {
    const from = this.CurCell?.GetRowIndex() ?? 0;
    if (from === 0) return null;
    const next = this.createLike();
    const { StartPage = 0, Y: tops = [] } = this.RowsInfo[from] ?? {};
    const height = Math.max(0, (tops[StartPage] ?? 0) - (this.Pages[0]?.Y ?? 0));
    keepNamesIn(this, () => {
      for (let index = 0; this.Content[from]; index++) {
        const row = this.Content[from]!;
        next.private_AddRow(index, 0, false, row);
        this.private_RemoveRow(from, true);
      }
      this.ReIndexing(0);
      next.ReIndexing(0);
    });
    // A merged cell that went through the cut goes on as two.
    this.private_CorrectVerticalMerge();
    next.private_CorrectVerticalMerge();
    next.SetPr(this.Pr.Copy());
    next.Set_TableStyle2(this.TableStyle);
    next.Set_TableLook(this.TableLook.Copy());
    if (!this.Inline) this.putBelow(next, height);
    this.MoveCursorToStartPos(false);
    next.MoveCursorToStartPos(false);
    return next;
  },

  /** Takes in the rows of the table below, each with its widths. A table that is set up otherwise keeps its own. */
  Join(next: CTable): boolean {
    const pr = next.Pr.Copy();
    pr.TableW = this.Pr.TableW;
    const own = ['BidiVisual', 'TableCaption', 'TableDescription'] as const;
    const isAlike = this.Pr.Is_Equal(pr) && own.every((name) => this.Pr[name] === pr[name]);
    if (!this.Inline || !next.Inline || this.TableStyle !== next.TableStyle || !isAlike) return false;
    this.ensureGrid();
    next.ensureGrid();
    const widths = [this, next].flatMap((table) => table.private_GetRowsInfo());
    const moveRows = (): void => {
      for (let row = next.Content[0]; row; row = next.Content[0]) {
        next.private_RemoveRow(0, true);
        this.private_AddRow(this.Content.length, 0, true, row);
      }
    };
    keepNamesIn(next, moveRows);
    this.private_CreateNewGrid(widths);
    return true;
  },

  /** The parts of a floating table stay where they stood, with some room between them. */
  putBelow(next: CTable, height: number): void {
    if (this.PositionV.Align) this.Set_PositionV(c_oKweVAnchor.Page, false, this.Pages[0]?.Y ?? 0);
    const { PositionH, PositionV, Distance } = this;
    next.Set_PositionH(PositionH.RelativeFrom, PositionH.Align, PositionH.Value);
    next.Set_PositionV(PositionV.RelativeFrom, false, PositionV.Value + height + gapOfParts);
    next.Set_Distance(Distance.L, Distance.T, Distance.R, Distance.B);
  },
});
