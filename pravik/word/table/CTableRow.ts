/*
 * Holds one row of a table: its cells, its direct formatting, its tracked-change state and the
 * layout results stored for it. Setters return early when nothing would change, write a history
 * entry and then touch the fields, after which the compiled formatting is marked stale and the
 * table is told to update its grid, borders or content where needed. Readers of formatting go
 * through Get_CompiledPr, which merges table style and direct formatting and caches the result.
 * Layout data can be saved, reset and loaded apart from the formatting, and the binary methods
 * carry the row to co-authors with its cells named by id.
 */
import { c_oSerProp_rowPrType } from '../../common/base/codes/binary/documentProperties.ts';
import * as items from '../../common/base/codes/historyItems.ts';
import { historyitem_type_TableRow } from '../../common/base/codes/objectTypes.ts';
import {
  linerule_AtLeast,
  linerule_Auto,
  reviewtype_Add,
  reviewtype_Common,
  reviewtype_Remove,
  tblwidth_Auto,
} from '../../common/base/codes/textFormatting.ts';
import { findFrom } from '../../common/base/findFrom.ts';
import { editor, g_oIdCounter, g_oTableId, History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { isKeptOn, type KeptItems } from '../../common/base/records/keptItems.ts';
import { CorrectMMToTwips } from '../../common/base/units.ts';
import { g_oDocumentDefaultTableRowPr } from '../../common/formatting/defaults.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import { CTableMeasurement } from '../../common/formatting/table/CTableMeasurement.ts';
import type { CTablePr } from '../../common/formatting/table/CTablePr.ts';
import { CTableRowHeight } from '../../common/formatting/table/CTableRowHeight.ts';
import { CTableRowPr } from '../../common/formatting/table/CTableRowPr.ts';
import {
  type ControlAround,
  controlsBetween,
  noControls,
  type Surrounded,
  surround,
  withoutOwn,
} from '../controls/ControlAround.ts';
import type { LogicDocument } from '../document/documentServices.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { type CopyOptions, leavesRemoved } from '../run/copyOptions.ts';
import type { CTable } from './CTable.ts';
import { CTableCell } from './cell/CTableCell.ts';
import type { CellLayout } from './cell/cellPlaces.ts';
import { rowBand } from './cell/compileCell.ts';
import * as changes from './rowChanges.ts';
import type { RowNeeds } from './tableColumns.ts';
import { type CellInfo, newCellInfo } from './tableRecords.ts';
import { isReading, keepPrBeforeChange } from './trackedPr.ts';

/**
 * How far two heights may differ and still count as equal. With the same rule, 12.0004 over a
 * stored 12 differs by 0.0004, so Set_Height leaves the row and the history alone.
 */
const near = 0.001;

/** A width as callers give it: false keeps the stored one. */
type GivenWidth = Pick<CTableMeasurement, 'W' | 'Type'> | CTableMeasurement | false | undefined;

/** What changes of a row need a new layout. */
const layoutChanges: readonly number[] = [
  items.historyitem_TableRow_Before,
  items.historyitem_TableRow_After,
  items.historyitem_TableRow_CellSpacing,
  items.historyitem_TableRow_Height,
  items.historyitem_TableRow_AddCell,
  items.historyitem_TableRow_RemoveCell,
  items.historyitem_TableRow_TableHeader,
  items.historyitem_TableRow_Pr,
];

/** New rows are tracked insertions, but for the copies of header rows that a layout makes. */
function isTrackingNewRows(table: CTable | null): boolean {
  // A row may be made with no table, or with one that gives no document; the document open in the
  // editor then decides. Each step is optional because the editor may not be set up yet.
  const open = editor?.WordControl?.m_oLogicDocument as Partial<LogicDocument> | null | undefined;
  const document = table?.GetLogicDocument() ?? open;
  // IsTrackRevisions must return exactly true, so a document without that method counts as not
  // tracking.
  return !editor?.isPresentationEditor && document?.IsTrackRevisions?.() === true && !document.RecalcTableHeader;
}

/** A row of a table. */
export class CTableRow implements Surrounded {
  Id: string = g_oIdCounter.Get_NewId();
  /** Missing only until a co-author's row has found its table. */
  Table: CTable;
  /**
   * Both neighbours are only read here, by recompileHeading; whoever places the row in a table
   * sets them.
   */
  Next: CTableRow | null = null;
  Prev: CTableRow | null = null;
  Content: CTableCell[] = [];
  /**
   * Runs parallel to Content: entry i describes cell i. Add_Cell and RemoveCell therefore splice
   * both arrays at the same index, or the infos after that point would belong to the wrong cells.
   */
  CellsInfo: CellInfo[] = [];
  Metrics = { X_min: 0, X_max: 0 };
  SpacingInfo = { Top: false, Bottom: false };
  /**
   * Cache of the merged formatting. It is rebuilt when NeedRecalc is set or when Version differs
   * from the table's CompiledVersion, so the table can outdate all of its rows by changing one
   * number.
   */
  CompiledPr: { Pr: CTableRowPr | null; NeedRecalc: boolean; Version: number } = {
    Pr: null,
    NeedRecalc: true,
    Version: 0,
  };
  /**
   * Direct formatting only. To learn what applies to the row, style included, use Get_CompiledPr.
   */
  Pr = new CTableRowPr();
  /** What its cells need of the columns; null until they are measured. */
  Needs: RowNeeds | null = null;
  /** The height that the row has been laid out with. */
  Height = 0;
  PagesCount = 1;
  Index = 0;
  ReviewType: number = reviewtype_Common;
  ReviewInfo = new ReviewInfo();
  controls: readonly ControlAround[] = noControls;
  /** What the file says of the row that nothing here knows. */
  kept: KeptItems | undefined = undefined;

  /**
   * Makes the row without a history entry. The table is stored before the cells are built, since
   * each cell receives this row as its parent. A cell with no entry in widths gets undefined as
   * its width.
   */
  constructor(table: CTable | null, cellCount = 0, widths?: readonly number[]) {
    this.Table = table!;
    for (let index = 0; index < cellCount; index++) this.Content.push(new CTableCell(this, widths?.[index]));
    this.Internal_ReIndexing();
    if (isTrackingNewRows(table)) {
      this.ReviewType = reviewtype_Add;
      this.ReviewInfo.Update();
    }
    g_oTableId.Add(this, this.Id);
  }

  Get_Id(): string {
    return this.Id;
  }
  GetId(): string {
    return this.Id;
  }
  GetTable(): CTable | null {
    return this.Table;
  }
  GetIndex(): number {
    return this.Index;
  }
  SetIndex(index: number): void {
    this.Index = index;
  }
  GetLogicDocument(): LogicDocument | null {
    return this.Table?.GetLogicDocument() ?? null;
  }

  // Cells

  Get_CellsCount(): number {
    return this.Content.length;
  }
  GetCellsCount(): number {
    return this.Content.length;
  }
  Get_Cell(index: number): CTableCell | null {
    return this.Content[index] ?? null;
  }
  GetCell(index: number): CTableCell | null {
    return this.Content[index] ?? null;
  }
  /**
   * Undefined when the index has no entry, for example after PrepareRecalculateObject has emptied
   * the list; Get_Cell gives null in the like case.
   */
  Get_CellInfo(index: number): CellInfo | undefined {
    return this.CellsInfo[index];
  }
  GetCellInfo(index: number): CellInfo | undefined {
    return this.CellsInfo[index];
  }
  Set_CellInfo(
    index: number,
    StartGridCol: number,
    X_grid_start: number,
    X_grid_end: number,
    X_cell_start: number,
    X_cell_end: number,
    X_content_start: number,
    X_content_end: number,
  ): void {
    this.CellsInfo[index] = {
      StartGridCol,
      X_grid_start,
      X_grid_end,
      X_cell_start,
      X_cell_end,
      X_content_start,
      X_content_end,
    };
  }
  /**
   * Takes a shallow copy, so putting new values into the cell's Metrics later does not alter the
   * stored info. The index must be that of an existing cell.
   */
  Update_CellInfo(index: number): void {
    this.CellsInfo[index] = { ...this.Content[index]!.Metrics };
  }

  /**
   * Renumbers and links the cells from start onwards; those before it must already be right. The
   * cell just before start gets its Next renewed through cell.Prev.
   */
  Internal_ReIndexing(start = 0): void {
    const { Content } = this;
    for (let index = Math.max(0, start); index < Content.length; index++) {
      const cell = Content[index]!;
      cell.Index = index;
      cell.Prev = Content[index - 1] ?? null;
      cell.Next = Content[index + 1] ?? null;
      if (cell.Prev) cell.Prev.Next = cell;
    }
    // Needed when the last cell goes: removing index 2 of three cells calls this with start 2 and
    // length 2, so the loop does not run and cell 1 would still point to the removed one.
    const last = Content.at(-1);
    if (last) last.Next = null;
  }

  /** Bands, and first and last columns, depend on where a cell stands. */
  recompileCells(): void {
    for (const cell of this.Content) cell.Recalc_CompiledPr();
  }

  /** Inserts a cell; without one, an empty one that the given row owns. */
  Add_Cell(index: number, owner: CTableRow = this, given?: CTableCell | null, isReIndexing = true): CTableCell {
    // The owner matters only when a new cell is made; a given cell is inserted as it is.
    const cell = given ?? new CTableCell(owner);
    // A new cell joins the controls found between its two neighbours. This must come before the
    // splice, while index - 1 and index still name the cells on either side of the gap.
    if (!given) surround(cell, controlsBetween(this.Content[index - 1], this.Content[index]));
    History.Add(new changes.CChangesTableRowAddCell(this, index, [cell]));
    this.Content.splice(index, 0, cell);
    this.CellsInfo.splice(index, 0, newCellInfo());
    // Without reindexing only the new cell and its direct neighbours are linked. The cells after
    // it keep their old Index and no cell is recompiled, so a caller that passes false has to call
    // Internal_ReIndexing and recompileCells when its insertions are done.
    if (isReIndexing) {
      this.Internal_ReIndexing(index);
      this.recompileCells();
    } else {
      cell.Index = index;
      cell.Prev = this.Content[index - 1] ?? null;
      cell.Next = this.Content[index + 1] ?? null;
      if (cell.Prev) cell.Prev.Next = cell;
      if (cell.Next) cell.Next.Prev = cell;
    }
    this.private_CheckCurCell();
    this.private_UpdateTableGrid();
    this.OnContentChange();
    return cell;
  }

  /**
   * An index without a cell is ignored. The content gets its PreDelete while the cell still stands
   * in the row; the cell then leaves both arrays and is marked with Index -1.
   */
  RemoveCell(index: number): void {
    const cell = this.Content[index];
    if (!cell) return;
    cell.Content.PreDelete();
    History.Add(new changes.CChangesTableRowRemoveCell(this, index, [cell]));
    this.Content.splice(index, 1);
    this.CellsInfo.splice(index, 1);
    cell.Index = -1;
    this.Internal_ReIndexing(index);
    this.recompileCells();
    this.private_CheckCurCell();
    this.private_UpdateTableGrid();
    this.OnContentChange();
  }
  Remove_Cell(index: number): void {
    this.RemoveCell(index);
  }

  /** Copies go without it: a tracked change has removed it. */
  isLeftOut(options?: CopyOptions): boolean {
    return leavesRemoved(options) && this.ReviewType === reviewtype_Remove;
  }

  /**
   * Builds the copy for the given table, from all cells or from the chosen ones, which are
   * numbered anew from 0. It does not ask isLeftOut; that is for the caller to do.
   */
  Copy(table: CTable, options?: CopyOptions, cells: readonly CTableCell[] = this.Content): CTableRow {
    const copy = new CTableRow(table);
    copy.kept = withoutOwn(this.kept);
    surround(copy, this.controls);
    copy.Set_Pr(this.Pr.Copy());
    // The constructor may already have marked the copy as a tracked addition. With CopyReviewPr a
    // source state other than common replaces that mark; otherwise the mark stays.
    if (options?.CopyReviewPr && this.ReviewType !== reviewtype_Common)
      copy.SetReviewTypeWithInfo(this.ReviewType, this.ReviewInfo.Copy());
    for (const [index, cell] of cells.entries()) {
      const cellCopy = cell.Copy(copy, options);
      // Cells are placed directly rather than through Add_Cell, each with its own history entry,
      // so that linking and the grid update happen once after the loop and not per cell.
      copy.Content[index] = cellCopy;
      cellCopy.Recalc_CompiledPr();
      History.Add(new changes.CChangesTableRowAddCell(copy, index, [cellCopy]));
    }
    copy.Internal_ReIndexing();
    copy.private_UpdateTableGrid();
    return copy;
  }

  FindParagraph(
    condition: (paragraph: Paragraph) => boolean,
    isBackward = false,
    start?: number | null,
  ): Paragraph | null {
    // The direction is used twice: for the order in which cells are visited and for the search
    // inside each one.
    return findFrom(this.Content, start, isBackward, ({ Content }) => Content.FindParagraph(condition, isBackward));
  }

  PreDelete(): void {
    for (const cell of this.Content) cell.Content.PreDelete();
  }

  private_CheckCurCell(): void {
    this.Table?.private_CheckCurCell();
  }
  private_UpdateTableGrid(): void {
    this.Table?.private_UpdateTableGrid();
  }
  OnContentChange(): void {
    this.Table?.OnContentChange();
  }
  updateTrackRevisions(): void {
    this.Table?.updateTrackRevisions();
  }

  // Formatting

  Get_CompiledPr(isCopy = true): CTableRowPr {
    // Pass false only to read: the result is then the cached object itself, and writing to it
    // would change what later callers see.
    const { CompiledPr } = this;
    const version = this.Table?.CompiledVersion ?? 0;
    if (CompiledPr.NeedRecalc || CompiledPr.Version !== version) {
      CompiledPr.Version = version;
      if (isReading()) {
        CompiledPr.Pr = g_oDocumentDefaultTableRowPr;
        // While reading, the shared defaults stand in for the merged formatting. The flag stays
        // set so that the first call after reading compiles properly even though the version is
        // already recorded.
        CompiledPr.NeedRecalc = true;
      } else {
        CompiledPr.Pr = this.Internal_Compile_Pr();
        CompiledPr.NeedRecalc = false;
      }
    }
    return isCopy ? CompiledPr.Pr!.Copy() : CompiledPr.Pr!;
  }

  /** The style's bands first, then its last and its first row, then what the row says itself. */
  Internal_Compile_Pr(): CTableRowPr {
    // Later merges win over earlier ones. In a table with a single row, where the look has both a
    // first and a last row, the row takes both styles and the first row's values prevail. The
    // table must be present here.
    const { Table, Index } = this;
    const style = Table.Get_CompiledPr(false);
    const look = Table.Get_TableLook();
    const pr = style.TableRowPr.Copy();
    const { TableCellSpacing, TableStyleRowBandSize = 1 } = style.TablePr;
    // The row's exception to the table formatting comes before the table's own spacing. Both stand
    // below the bands and below a spacing set on the row itself, which are merged later.
    const spacing = this.Pr.TableException?.TableCellSpacing ?? TableCellSpacing;
    if (spacing !== undefined) pr.TableCellSpacing = spacing;
    if (look.IsBandHor()) pr.Merge(style[rowBand(Index, look, TableStyleRowBandSize)].TableRowPr);
    if (look.IsLastRow() && Index === Table.Content.length - 1) pr.Merge(style.TableLastRow.TableRowPr);
    // Any row marked as a heading gets the first row's look, not only row 0. The mark is read from
    // the direct formatting, because the compiled one is still being built.
    if (look.IsFirstRow() && (Index === 0 || this.Pr.TableHeader)) pr.Merge(style.TableFirstRow.TableRowPr);
    pr.Merge(this.Pr);
    return pr;
  }

  /**
   * Has to follow every change of Pr. Besides the cached formatting it drops the measured column
   * needs and asks the table for new borders; the merging itself waits for the next
   * Get_CompiledPr.
   */
  Recalc_CompiledPr(): void {
    this.CompiledPr.NeedRecalc = true;
    this.Needs = null;
    this.Table?.RecalcInfo.RecalcBorders();
  }

  /** The look of a row that this person has added is part of the addition. */
  isOwnAddition(): boolean {
    return this.ReviewType === reviewtype_Add && this.ReviewInfo.IsCurrentUser();
  }

  /**
   * Must be called before Pr is altered, since it keeps the formatting from before the change. For
   * a row that the current user has added, no such record is made.
   */
  private_AddPrChange(): void {
    if (!this.isOwnAddition()) keepPrBeforeChange<CTableRowPr, CTableRow>(this, changes.CChangesTableRowPrChange);
  }

  /**
   * The formatting stays as it is; only the record of the earlier one goes, with a history entry
   * that can bring it back.
   */
  AcceptPrChange(): void {
    const { PrChange, ReviewInfo: info } = this.Pr;
    if (!PrChange) return;
    const none = { PrChange: undefined, ReviewInfo: undefined };
    History.Add(new changes.CChangesTableRowPrChange(this, { PrChange, ReviewInfo: info }, none));
    this.Pr.RemovePrChange();
    this.updateTrackRevisions();
  }
  /**
   * Puts a copy of the kept formatting in place of the whole present one. Going through Set_Pr
   * gives it a history entry and recompiles what depends on it.
   */
  RejectPrChange(): void {
    if (this.Pr.PrChange) this.Set_Pr(this.Pr.PrChange.Copy());
  }

  /**
   * Takes over the given object without copying it. Use Copy_Pr for formatting that belongs to
   * something else.
   */
  Set_Pr(pr: CTableRowPr): void {
    History.Add(new changes.CChangesTableRowPr(this, this.Pr, pr));
    this.takePr(pr);
  }
  SetPr(pr: CTableRowPr): void {
    this.Set_Pr(pr);
  }

  Copy_Pr(other: CTableRowPr): void {
    this.Set_Pr(other.Copy());
  }

  /**
   * Applies formatting without a history entry. The old heading flag is read before Pr is
   * replaced, because only a change of it calls for recompiling the cells of this row and its
   * neighbours.
   */
  takePr(pr: CTableRowPr): void {
    const isHeader = this.Pr.TableHeader;
    this.Pr = pr;
    this.Recalc_CompiledPr();
    if (pr.TableHeader !== isHeader) this.recompileHeading();
    this.private_UpdateTableGrid();
  }

  /** Changes what has no setter of its own. */
  private changePr(change: Partial<Pick<CTableRowPr, 'TableException' | 'Jc' | 'CantSplit'>>): void {
    this.private_AddPrChange();
    // The copy is made after private_AddPrChange, so it includes whatever that call has left in
    // Pr. Changing a copy keeps the old object intact for the history entry.
    this.Set_Pr(Object.assign(this.Pr.Copy(true), change));
  }

  /** What holds for the row in the place of the table's own formatting. */
  setTableException(exception: CTablePr | undefined): void {
    // Clearing an exception that is not there does nothing, which keeps empty entries out of the
    // history.
    if (exception || this.Pr.TableException) this.changePr({ TableException: exception?.Copy() });
  }

  /** The table stands where it says itself. */
  forgetAlignment(): void {
    if (this.Pr.Jc !== undefined) this.changePr({ Jc: undefined });
  }

  /** Whether the row stays on one page. */
  SetCantSplit(isWhole: boolean): void {
    // Compares with the compiled value: if the style already keeps the row whole, asking for that
    // again stores nothing. If the style says true and false is wanted, false is written as direct
    // formatting.
    if ((this.Get_CompiledPr(false).CantSplit === true) !== isWhole) this.changePr({ CantSplit: isWhole });
  }

  /**
   * Clears the exception, the spacing and the height, then the cells. The heading flag, the
   * columns before and after, the alignment and CantSplit stay.
   */
  Clear_DirectFormatting(isClearingMerges?: boolean): void {
    this.setTableException(undefined);
    this.Set_CellSpacing(undefined);
    this.Set_Height(undefined, undefined);
    for (const cell of this.Content) cell.Clear_DirectFormatting(isClearingMerges);
  }

  // The empty columns beside the cells

  get columnsBefore(): number {
    return this.Get_CompiledPr(false).GridBefore ?? 0;
  }
  get columnsAfter(): number {
    return this.Get_CompiledPr(false).GridAfter ?? 0;
  }

  /**
   * Leaves undefined values as they are, whereas GetBefore fills them with 0 columns and a fresh
   * measurement.
   */
  Get_Before(): changes.RowBefore {
    const { GridBefore, WBefore } = this.Get_CompiledPr(false);
    return { GridBefore, WBefore };
  }
  GetBefore(): { Grid: number; W: CTableMeasurement } {
    const { GridBefore = 0, WBefore } = this.Get_CompiledPr(false);
    return { Grid: GridBefore, W: WBefore ?? new CTableMeasurement() };
  }
  GetAfter(): { Grid: number; W: CTableMeasurement } {
    const { GridAfter = 0, WAfter } = this.Get_CompiledPr(false);
    return { Grid: GridAfter, W: WAfter ?? new CTableMeasurement() };
  }

  /**
   * Widths are compared by identity, so an equal measurement in another object still counts as a
   * change.
   */
  Set_Before(GridBefore: number | undefined, width: GivenWidth): void {
    const old = { GridBefore: this.Pr.GridBefore, WBefore: this.Pr.WBefore };
    if (old.GridBefore === GridBefore && old.WBefore === width) return;
    const next = { GridBefore, WBefore: this.takeWidth(old.WBefore, width) };
    this.private_AddPrChange();
    History.Add(new changes.CChangesTableRowBefore(this, old, next));
    this.afterSetting(next);
  }

  Set_After(GridAfter: number | undefined, width: GivenWidth): void {
    const old = { GridAfter: this.Pr.GridAfter, WAfter: this.Pr.WAfter };
    if (old.GridAfter === GridAfter && old.WAfter === width) return;
    const next = { GridAfter, WAfter: this.takeWidth(old.WAfter, width) };
    this.private_AddPrChange();
    History.Add(new changes.CChangesTableRowAfter(this, old, next));
    this.afterSetting(next);
  }

  private takeWidth(old: CTableMeasurement | undefined, given: GivenWidth): CTableMeasurement | undefined {
    // False and undefined differ: false keeps the stored width, undefined removes it. A given
    // width is copied into a new measurement, so the row does not share the caller's object.
    if (given === false) return old;
    if (!given) return undefined;
    const width = new CTableMeasurement(tblwidth_Auto, 0);
    width.Set_FromObject(given);
    return width;
  }

  /**
   * Second half of Set_Before and Set_After, run once the history entry exists. Columns beside the
   * cells shift the cells on the grid, hence the grid update.
   */
  private afterSetting(values: Partial<CTableRowPr>): void {
    Object.assign(this.Pr, values);
    this.Recalc_CompiledPr();
    this.private_UpdateTableGrid();
  }

  // Spacing, height, heading

  /** Null without spacing. */
  Get_CellSpacing(): number | null {
    return this.Get_CompiledPr(false).TableCellSpacing ?? null;
  }
  GetCellSpacing(): number | null {
    return this.Get_CellSpacing();
  }
  Set_CellSpacing(spacing: number | null | undefined): void {
    if (this.Pr.TableCellSpacing === spacing) return;
    this.private_AddPrChange();
    History.Add(new changes.CChangesTableRowCellSpacing(this, this.Pr.TableCellSpacing, spacing));
    this.Pr.TableCellSpacing = spacing;
    this.Recalc_CompiledPr();
  }

  Get_Height(): CTableRowHeight {
    return this.Get_CompiledPr(false).Height ?? new CTableRowHeight();
  }
  GetHeight(): CTableRowHeight {
    return this.Get_Height();
  }
  /**
   * An undefined value removes the direct height, whatever the rule. The tolerance applies only
   * under an unchanged rule: going from at least 10 to exactly 10 is a change.
   */
  Set_Height(value: number | undefined, rule: number = linerule_Auto): void {
    const old = this.Pr.Height;
    if (!old && value === undefined) return;
    if (old && value !== undefined && old.HRule === rule && Math.abs(old.Value - value) < near) return;
    const next = value === undefined ? undefined : new CTableRowHeight(value, rule);
    this.private_AddPrChange();
    History.Add(new changes.CChangesTableRowHeight(this, old, next));
    this.Pr.Height = next;
    this.Recalc_CompiledPr();
  }
  SetHeight(value: number | undefined, rule?: number): void {
    this.Set_Height(value, rule);
  }
  /** As people do it: an exact height stays one, and any other is the least. */
  changeHeight(height: number): void {
    // Reads the compiled rule, so one that comes from the style is respected too. An automatic
    // rule with a height of 10 becomes at least 10, while an exact one stays exact. Outside
    // presentations the height is first corrected to twips.
    const { HRule } = this.Get_Height();
    this.Set_Height(
      this.Table.bPresentation ? height : CorrectMMToTwips(height),
      HRule === linerule_Auto ? linerule_AtLeast : HRule,
    );
  }

  /** The mark at its end is hidden, and so is all of its text: it takes no room. */
  isHidden(): boolean {
    // The flag is checked first, so that paragraphs are gathered only for rows that carry it. A
    // row marked hidden with no paragraphs at all counts as hidden.
    if (!isKeptOn(this.Get_CompiledPr(false), c_oSerProp_rowPrType.Hidden)) return false;
    const paragraphs = this.Content.flatMap(({ Content }) => Content.GetAllParagraphs({ All: true }));
    return paragraphs.every((paragraph) => paragraph.isMarkHidden() && !paragraph.hasVisibleText());
  }

  IsHeader(): boolean {
    return this.Get_CompiledPr(false).TableHeader === true;
  }
  SetHeader(isHeader: boolean | undefined): void {
    if (this.Pr.TableHeader === isHeader) return;
    this.private_AddPrChange();
    History.Add(new changes.CChangesTableRowTableHeader(this, this.Pr.TableHeader, isHeader));
    this.takeHeader(isHeader);
  }
  /**
   * Sets the flag without a history entry; SetHeader writes that first.
   */
  takeHeader(isHeader: boolean | undefined): void {
    this.Pr.TableHeader = isHeader;
    this.Recalc_CompiledPr();
    this.recompileHeading();
  }
  /** Headings have a look of their own, and so have their edges to the rows beside them. */
  private recompileHeading(): void {
    for (const row of [this.Prev, this, this.Next]) row?.recompileCells();
  }

  /** The largest top margin of the cells that begin here: their texts begin at one height. */
  GetTopMargin(): number {
    return this.Content.reduce(
      (most, cell) => (cell.IsMergedCell() ? most : Math.max(most, cell.ownMargin('Top').W)),
      0,
    );
  }

  GetBottomMargin(): number {
    return this.Content.reduce((most, cell) => {
      const margin = cell.ownMargin('Bottom').W;
      // A cell that spans further rows does not end here, so its bottom margin must not enlarge
      // this row. The plain comparison comes first and spares the merge lookups for margins that
      // could not win.
      if (margin <= most || cell.IsMergedCell() || this.Table.GetVMergeCount(cell.Index, this.Index) > 1) return most;
      return margin;
    }, 0);
  }

  // Tracked changes

  GetReviewType(): number {
    return this.ReviewType;
  }
  GetReviewInfo(): ReviewInfo {
    return this.ReviewInfo;
  }

  /** A row that was inserted under tracking and is deleted then keeps who inserted it. */
  SetReviewType(type: number, isCheckingDelete = false): void {
    // Works on a copy of the info, so the present one is still intact when SetReviewTypeWithInfo
    // records the old state.
    if (type === this.ReviewType) return;
    const info = this.ReviewInfo.Copy();
    // The earlier state is saved before Update renews the info. Without isCheckingDelete the
    // earlier insertion is not saved.
    if (this.ReviewType === reviewtype_Add && type === reviewtype_Remove && isCheckingDelete)
      info.SavePrev(reviewtype_Add);
    info.Update();
    this.SetReviewTypeWithInfo(type, info);
  }

  /**
   * The history gets copies while the row keeps the given object, so callers hand over an info
   * that nobody else goes on changing.
   */
  SetReviewTypeWithInfo(type: number, info: ReviewInfo): void {
    const old = { ReviewType: this.ReviewType, ReviewInfo: this.ReviewInfo.Copy() };
    History.Add(new changes.CChangesTableRowReviewType(this, old, { ReviewType: type, ReviewInfo: info.Copy() }));
    this.ReviewType = type;
    this.ReviewInfo = info;
    this.updateTrackRevisions();
  }

  // Layout

  Refresh_RecalcData(change: { readonly Type: number }): void {
    // A row that has not found its table has nothing to refresh. Otherwise borders are always
    // renewed, but a change outside layoutChanges, such as one of the review type, does not start
    // a new layout from here.
    if (!this.GetTable()) return;
    this.Table.RecalcInfo.RecalcBorders();
    if (layoutChanges.includes(change.Type)) this.Refresh_RecalcData2(0, 0);
  }

  Refresh_RecalcData2(_cell: number, page: number): void {
    this.Table.Refresh_RecalcData2(page);
  }

  /**
   * Assigns new objects instead of emptying the old ones: SaveRecalculateObject hands out the same
   * references, and clearing them in place would wipe the saved layout too.
   */
  PrepareRecalculateObject(): void {
    this.CellsInfo = [];
    this.Metrics = { X_min: 0, X_max: 0 };
    this.SpacingInfo = { Top: false, Bottom: false };
    this.Height = 0;
    this.PagesCount = 1;
    for (const cell of this.Content) cell.PrepareRecalculateObject();
  }
  SaveRecalculateObject(): RowLayout {
    const { CellsInfo, Metrics, SpacingInfo, Height, PagesCount } = this;
    const Content = this.Content.map((cell) => cell.SaveRecalculateObject());
    return { CellsInfo, Metrics, SpacingInfo, Height, PagesCount, Content };
  }
  /**
   * Content is split off first because it holds cell layouts; assigning it with the rest would
   * overwrite the row's real cells. Saved entries without a cell at their index are skipped.
   */
  LoadRecalculateObject({ Content, ...own }: RowLayout): void {
    Object.assign(this, own);
    for (const [index, saved] of Content.entries()) this.Content[index]?.LoadRecalculateObject(saved);
  }

  // Co-editing

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_TableRow);
    writer.WriteString2(this.Id);
    this.Pr.Write_ToBinary(writer);
    writer.WriteLong(this.Content.length);
    for (const cell of this.Content) writer.WriteString2(cell.Id);
    writer.WriteLong(this.ReviewType);
    this.ReviewInfo.Write_ToBinary(writer);
  }

  /** A cell that is not here any more is left out. */
  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
    this.Pr = new CTableRowPr();
    this.Pr.Read_FromBinary(reader);
    this.Recalc_CompiledPr();
    this.Content = [];
    // Stops at the end of the data even if the count promises more. An unknown id still uses up
    // one count, so the review fields after the list are read from the right place.
    for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
      const cell = g_oTableId.Get_ById<CTableCell>(reader.GetString2());
      if (!cell) continue;
      cell.Row = this;
      this.Content.push(cell);
    }
    this.ReviewType = reader.GetLong();
    this.ReviewInfo = ReviewInfo.fromBinary(reader);
    // Closes the gaps that unknown cells leave: if the second of three ids is unknown, the other
    // two get the indexes 0 and 1.
    this.Internal_ReIndexing();
  }
}

/** The layout of a row, kept while another takes its place. */
export interface RowLayout extends Pick<CTableRow, 'CellsInfo' | 'Metrics' | 'SpacingInfo' | 'Height' | 'PagesCount'> {
  Content: CellLayout[];
}
// Makes an empty row without a table for Read_FromBinary2 to fill. The constructor may mark it as
// an addition when the open document tracks changes; reading then replaces that state with the
// sent one.
registerObjectClass(historyitem_type_TableRow, () => new CTableRow(null));
