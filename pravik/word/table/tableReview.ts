import { c_oSerRevision } from '../../common/base/codes/binary/documentBinary.ts';
import { c_oSerProp_cellPrType } from '../../common/base/codes/binary/documentProperties.ts';
import {
  c_oKweRevisionsChangeType as kinds,
  reviewtype_Add,
  reviewtype_Common,
  reviewtype_Remove,
} from '../../common/base/codes/textFormatting.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { type KeptItem, keepItem } from '../../common/base/records/keptItems.ts';
import { isOfCurrentUser, isSamePerson, ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import type { CTableCellPr } from '../../common/formatting/table/CTableCellPr.ts';
import { CTableOwnPr } from '../../common/formatting/table/CTableOwnPr.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import { keepNamesIn } from '../fields/formulas/keepCellNames.ts';
import { authorOf } from '../review/CParagraphRevisionsChangesChecker.ts';
import { CRevisionsChange } from '../review/CRevisionsChange.ts';
import type { RevisionSearch, RevisionsManager } from '../review/reviewServices.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CTable } from './CTable.ts';
import type { CTableRow } from './CTableRow.ts';
import type { CTableCell } from './cell/CTableCell.ts';
import type { GridEntry } from './tableGrid.ts';
import { settleTakenTexts } from './takenTexts.ts';

const { CellIns, CellDel, CellMerge } = c_oSerProp_cellPrType;
const isCellChange = (item: number): boolean => item === CellIns || item === CellDel || item === CellMerge;
const cellChangesOf = (pr: CTableCellPr | undefined): KeptItem[] =>
  pr?.kept?.filter(({ item }) => isCellChange(item)) ?? [];

const isRemoved = ({ Pr }: CTableCell): boolean => cellChangesOf(Pr).some(({ item }) => item === CellDel);

/** How a cell belonged to those above it before a tracked change, or does since. */
function readMerge(bytes: Uint8Array, isAfter: boolean): number | undefined {
  const stream = new FT_Stream2(bytes);
  let merge: number | undefined;
  items.read(stream, bytes.length, (item) => {
    if (item === (isAfter ? c_oSerRevision.VMerge : c_oSerRevision.VMergeOrigin)) merge = stream.GetUChar();
  });
  return merge;
}

/** Who has changed a cell. */
function readAuthor(bytes: Uint8Array): { UserId: string; UserName: string } {
  const stream = new FT_Stream2(bytes);
  const person = { UserId: '', UserName: '' };
  items.read(stream, bytes.length, (item, length) => {
    if (item === c_oSerRevision.Author) person.UserName = stream.GetString2LE(length);
    else if (item === c_oSerRevision.UserId) person.UserId = stream.GetString2LE(length);
  });
  return person;
}

/** Who changes a cell now, as files tell of it. */
function recordOfChange(): Uint8Array {
  const { UserName, UserId, DateTime } = ReviewInfo.now();
  const memory = new CMemory();
  items.long(memory, c_oSerRevision.Id, 0);
  items.text(memory, c_oSerRevision.Author, UserName);
  items.text(memory, c_oSerRevision.Date, `${new Date(Number(DateTime)).toISOString().slice(0, 19)}Z`);
  if (UserId) items.text(memory, c_oSerRevision.UserId, UserId);
  return memory.GetDataUint8();
}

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
      const { Content: text, Row: row } = this.CurCell ?? {};
      const isOfRemoved = type === undefined || type === kinds.TextRem || type === kinds.ParaRem;
      // Who wants to keep some text of a removed row keeps the row.
      if (!isAccepted && isOfRemoved && row?.GetReviewType() === reviewtype_Remove) {
        const remover = row.GetReviewInfo();
        this.settleRow(row, false, kinds.RowsRem, false);
        this.takeBackTexts(row, remover);
      }
      if (isAccepted) text?.AcceptRevisionChanges(type);
      else text?.RejectRevisionChanges(type);
      return;
    }
    keepNamesIn(this, () => this.settleRows(isAccepted, type, isWhole));
  },

  /** Settles what is selected, or all: rows and cells may go. */
  settleRows(isAccepted: boolean, type: number | undefined, isWhole: boolean): void {
    const cells = isWhole ? this.allCells() : this.targetCells();
    const rows = new Set(cells.map((cell) => cell.Row!));
    const isRowsBack = !isAccepted && type === kinds.RowsRem;
    const back = [...rows]
      .filter((row) => isRowsBack && row.GetReviewType() === reviewtype_Remove)
      .map((row) => [row, row.GetReviewInfo()] as const);
    const gone = new Set([...rows].filter((row) => this.settleRow(row, isAccepted, type, isWhole)));
    for (const { Row, Content } of cells) {
      if (gone.has(Row!)) continue;
      if (isAccepted) Content.AcceptRevisionChanges(type, true);
      else Content.RejectRevisionChanges(type, true);
    }
    for (const [row, remover] of back) this.takeBackTexts(row, remover);
    if (gone.size === this.Content.length) {
      (this.Parent as CDocumentContentBase | null)?.dropSettled(this.Index);
      return;
    }
    for (const row of [...gone].reverse()) {
      this.keepTextsOut(row, isAccepted, type);
      this.private_RemoveRow(row.Index);
    }
    if (gone.size) this.CorrectTableRows(false);
    if (type !== undefined && type !== kinds.TablePr) return;
    this.settleCells(
      cells.filter(({ Row }) => !gone.has(Row!)),
      isAccepted,
    );
    this.CorrectVMerge();
    for (const row of this.Content) {
      const { TableException: exception } = row.Pr;
      if (exception?.PrChange) row.setTableException(isAccepted ? exception : exception.PrChange);
    }
    if (isAccepted) this.AcceptPrChange();
    else this.RejectPrChange();
    settleTakenTexts(this, isAccepted);
    // The list of changes has an entry for it, whatever part of the table was changed.
    this.updateTrackRevisions();
  },

  /** A merged cell of which only the upper part goes with its row keeps the text that nobody has removed. */
  keepTextsOut(row: CTableRow, isAccepted: boolean, type: number | undefined): void {
    for (const [cell, below] of this.cellsOutOfRow(row)) {
      if (!isAccepted) cell.Content.RejectRevisionChanges(type, true);
      else if (type === undefined) cell.Content.AcceptRevisionChanges(type, true);
      else for (const kind of [kinds.TextRem, kinds.ParaRem]) cell.Content.AcceptRevisionChanges(kind, true);
      this.takeContent(below, cell);
    }
  },

  /** A row comes back with the texts that went with it. What other people have removed in it stays so. */
  takeBackTexts(row: CTableRow, remover: ReviewInfo): void {
    for (const { Content } of row.Content.map((cell) => this.shownCell(cell))) {
      const removed: ParaRun[] = [];
      for (const paragraph of Content.GetAllParagraphs({ All: true }))
        paragraph.CheckRunContent((run) => {
          if (run.GetReviewType() === reviewtype_Remove) removed.push(run);
          return false;
        });
      const own = removed.filter((run) => isSamePerson(run.GetReviewInfo()!, remover));
      if (own.length < removed.length) for (const run of own) run.settleRevision(false, kinds.TextRem);
      else for (const kind of [kinds.TextRem, kinds.ParaRem]) Content.RejectRevisionChanges(kind, true);
    }
  },

  // The list of changes

  /** Neighbouring rows of one change make one entry. */
  CheckRevisionsChanges(manager: RevisionsManager): void {
    let last: CRevisionsChange | null = null;
    for (const row of this.Content) {
      const review = row.GetReviewType();
      const info = row.GetReviewInfo();
      const kind = review === reviewtype_Add ? kinds.RowsAdd : kinds.RowsRem;
      const isGoingOn = last?.GetType() === kind && isSamePerson(last, info);
      if (review === reviewtype_Common) last = null;
      else if (isGoingOn) last!.put_EndPos(row.Index);
      else last = this.addChange(manager, kind, info, row.Index, row.Index);
    }
    const info = this.findFormattingChange();
    if (info) this.addChange(manager, kinds.TablePr, info, 0, this.Content.length - 1);
  },

  /** Who has changed the formatting of the table, of a row or of a cell. */
  findFormattingChange(): ReviewInfo | undefined {
    const records = [this.Pr, ...this.Content.flatMap(({ Pr, Content }) => [Pr, ...Content.map((cell) => cell.Pr)])];
    const changed = records.find((pr) => pr.PrChange);
    if (changed) return changed.ReviewInfo ?? new ReviewInfo();
    const isOther =
      this.TableGridChange !== undefined ||
      this.Content.some(({ Pr }) => Pr.TableException?.PrChange) ||
      this.allCells().some(({ Pr }) => Pr.kept?.some(({ item }) => isCellChange(item)));
    return isOther ? new ReviewInfo() : undefined;
  },

  addChange(manager: RevisionsManager, kind: number, info: ReviewInfo, first: number, last: number): CRevisionsChange {
    const change = new CRevisionsChange();
    change.SetType(kind);
    change.SetElement(this);
    change.put_StartPos(first);
    change.put_EndPos(last);
    Object.assign(change, authorOf(info));
    manager.AddChange(this.Id, change);
    return change;
  },

  CollectSelectedReviewChanges(manager: RevisionsManager): void {
    const cells = this.targetCells();
    const rows = cells.map((cell) => cell.Row!.Index);
    const [top, bottom] = [Math.min(...rows), Math.max(...rows)];
    const info = this.RowsInfo[top];
    const page = info?.StartPage ?? 0;
    const absolute = this.GetAbsolutePage(page);
    const x = this.LogicDocument?.Get_PageLimits?.(absolute).XLimit ?? 0;
    for (const change of manager.GetElementChanges(this.Id)) {
      const [start, end] = [change.GetStartPos(), change.GetEndPos()];
      if (typeof start !== 'number' || typeof end !== 'number' || start > bottom || end < top) continue;
      change.SetInternalPos(x, info?.Y[page] ?? 0, absolute);
      manager.AddSelectedChange(change);
    }
    for (const cell of cells) cell.Content.CollectSelectedReviewChanges(manager);
  },

  /** The table comes before what its cells hold. */
  GetRevisionsChangeElement(search: RevisionSearch): void {
    const isForward = search.GetDirection() > 0;
    const askTable = (): void => {
      if (search.IsCurrentFound()) search.SetFoundedElement(this);
      else if (search.GetCurrentElement() === this) search.SetCurrentFound();
    };
    if (isForward) askTable();
    const cells = this.allCells();
    for (const cell of isForward ? cells : cells.reverse())
      if (!search.IsFound()) cell.Content.GetRevisionsChangeElement(search);
    if (!isForward && !search.IsFound()) askTable();
  },

  /** The formatting before a tracked change holds what the table itself was then. */
  keepOwnPr(): void {
    const { PrChange } = this.Pr;
    if (PrChange) PrChange.Own ??= this.getOwnPr();
  },

  getOwnPr(): CTableOwnPr {
    const { TableStyle, TableLook, Inline, PositionH, PositionV, Distance } = this;
    const own = new CTableOwnPr();
    own.Set_FromObject({
      Style: TableStyle ?? undefined,
      Look: TableLook,
      ...(Inline ? {} : { PositionH, PositionV, Distance }),
    });
    return own;
  },

  setOwnPr({ Style, Look, PositionH: h, PositionV: v, Distance }: CTableOwnPr): void {
    this.Set_TableStyle(Style);
    if (Look) this.Set_TableLook(Look.Copy());
    this.Set_Inline(!h || !v);
    if (h) this.Set_PositionH(h.RelativeFrom, h.Align, h.Value);
    if (v) this.Set_PositionV(v.RelativeFrom, v.Align, v.Value);
    if (Distance) this.Set_Distance(Distance.L, Distance.T, Distance.R, Distance.B);
  },

  /** Whether this person has added a cell while changes were tracked, and nobody has decided about it. */
  isOwnAddedCell({ Pr }: CTableCell): boolean {
    return Pr.kept?.some(({ item, bytes }) => item === CellIns && isOfCurrentUser(readAuthor(bytes))) === true;
  },
  /** Marks a new cell as added where changes are tracked; what its model was marked with is none of its own. */
  markAddedCell(cell: CTableCell): void {
    const isTracked = this.LogicDocument?.IsTrackRevisions() === true;
    if (isTracked || cell.Pr.kept?.some(({ item }) => isCellChange(item)))
      this.markCell(cell, isTracked ? CellIns : undefined);
  },
  /** Where changes are tracked, cells stay until somebody decides about them, but for one's own that nobody has accepted yet. */
  markRemovedCells(cells: readonly CTableCell[]): boolean {
    const isTracked = this.LogicDocument?.IsTrackRevisions() === true;
    if (!isTracked || cells.every((cell) => this.isOwnAddedCell(cell))) return false;
    for (const cell of cells) this.markCell(cell, CellDel);
    this.removeTexts(cells);
    return true;
  },
  removeTexts(cells: readonly CTableCell[]): void {
    for (const { Content } of cells) {
      Content.SetApplyToAll(true);
      Content.Remove(1);
      Content.SetApplyToAll(false);
    }
  },
  markCell(cell: CTableCell, change?: number): void {
    const pr = cell.Pr.Copy(true);
    pr.kept = pr.kept?.filter(({ item }) => !isCellChange(item));
    if (change !== undefined) keepItem(pr, change, recordOfChange());
    cell.Set_Pr(pr);
  },

  /** Files can add, remove and merge single cells, too. No row is left without any. */
  settleCells(cells: readonly CTableCell[], isAccepted: boolean): void {
    const changed = cells.filter(({ Pr }) => cellChangesOf(Pr).length || cellChangesOf(Pr.PrChange).length);
    if (!changed.length) return;
    this.ensureGrid();
    const info = this.private_GetRowsInfo();
    if (isAccepted) this.narrowOver(new Set(changed.filter(isRemoved)), info);
    let isNarrower = false;
    for (const cell of changed.reverse()) {
      const { Index, Row: row } = cell;
      if (!this.settleCell(cell, isAccepted)) continue;
      info[row!.Index]!.splice(Index + (row!.columnsBefore > 0 ? 1 : 0), 1);
      isNarrower = true;
    }
    // What was there before the change has its columns still.
    if (isNarrower && isAccepted) this.private_CreateNewGrid(info);
  },
  /**
   * With a column, titles that lie over it and others get narrower. Files don't tell whether a column was removed or some cells:
   * it was if half of the rows have lost one.
   */
  narrowOver(removed: ReadonlySet<CTableCell>, info: readonly (readonly GridEntry[])[]): void {
    if (2 * new Set(Array.from(removed, ({ Row }) => Row)).size < this.Content.length) return;
    const columnsOf = (cell: CTableCell): number[] =>
      Array.from({ length: cell.GetGridSpan() }, (_, index) => this.startColumnOf(cell) + index);
    const gone = new Set([...removed].flatMap(columnsOf));
    const left = this.allCells().filter((cell) => !removed.has(cell));
    const isOver = (column: number): boolean => gone.has(column);
    for (const columns of left.map(columnsOf).filter((own) => own.every(isOver)))
      for (const column of columns) gone.delete(column);
    for (const cell of left)
      for (const column of columnsOf(cell).filter(isOver))
        info[cell.Row!.Index]![cell.Index + (cell.Row!.columnsBefore > 0 ? 1 : 0)]!.W -= this.TableGridCalc[column]!;
  },
  /** Whether the cell goes. */
  settleCell(cell: CTableCell, isAccepted: boolean): boolean {
    const changes = cellChangesOf(cell.Pr);
    const isGone = changes.some(({ item }) => item !== CellMerge && isAccepted === (item === CellDel));
    if (isGone && cell.Row!.Content.length > 1) {
      cell.Row!.RemoveCell(cell.Index);
      return true;
    }
    const pr = cell.Pr.Copy(true);
    // Some programs repeat the change in the formatting before it, which may come back.
    for (const one of [pr, pr.PrChange]) if (one) one.kept = one.kept?.filter(({ item }) => !isCellChange(item));
    const merge = changes.find(({ item }) => item === CellMerge);
    if (merge) pr.VMerge = readMerge(merge.bytes, isAccepted);
    cell.Set_Pr(pr);
    return false;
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
