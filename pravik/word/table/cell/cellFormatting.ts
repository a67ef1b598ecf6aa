/*
 * Reads and changes the formatting of a table cell. Getters use the compiled formatting, which
 * joins the table's styles for the cell's position with the cell's own Pr and is cached until
 * marked stale or until the table's CompiledVersion moves on. Setters work on Pr alone: they keep
 * the earlier formatting for tracked changes, add a history change with the old and new value,
 * write the field and call Recalc_CompiledPr. That order matters, because the first two steps need
 * Pr as it was. Margins and borders that the cell lacks are looked up further in the row's
 * exceptions and in the table.
 */
import { c_oSerProp_cellPrType } from '../../../common/base/codes/binary/documentProperties.ts';
import { border_Single } from '../../../common/base/codes/borders.ts';
import {
  linerule_AtLeast,
  linerule_Auto,
  tblwidth_Mm,
  textdirection_BTLR,
  textdirection_LRTB,
  textdirection_TBLRV,
  textdirection_TBRL,
  textdirection_TBRLV,
  vertalignjc_Top,
  vmerge_Continue,
  vmerge_Restart,
} from '../../../common/base/codes/textFormatting.ts';
import { History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { isKeptOn } from '../../../common/base/records/keptItems.ts';
import { CDocumentBorder } from '../../../common/formatting/CDocumentBorder.ts';
import { CDocumentShd, type PlainShd } from '../../../common/formatting/CDocumentShd.ts';
import {
  g_oDocumentDefaultParaPr,
  g_oDocumentDefaultTableCellPr,
  g_oDocumentDefaultTextPr,
} from '../../../common/formatting/defaults.ts';
import { CTableCellPr } from '../../../common/formatting/table/CTableCellPr.ts';
import type { CTableMargins } from '../../../common/formatting/table/CTableMargins.ts';
import { CTableMeasurement } from '../../../common/formatting/table/CTableMeasurement.ts';
import { isReading, keepPrBeforeChange } from '../trackedPr.ts';
import type { CTableCell } from './CTableCell.ts';
import * as changes from './cellChanges.ts';
import type { CellFormatting } from './compileCell.ts';

/**
 * Counts clockwise from the top: 0 top, 1 right, 2 bottom, 3 left. The number is an index into
 * sideNames and borderChanges.
 */
export type Side = 0 | 1 | 2 | 3;
export type FourMargins = Record<'Top' | 'Bottom' | 'Left' | 'Right', CTableMeasurement>;

/** The names of the sides by their numbers. */
const sideNames = ['Top', 'Right', 'Bottom', 'Left'] as const;
/**
 * Must keep the order of sideNames. Side 3, for example, writes Left and records
 * CChangesTableCellBorderLeft; if the two differed, undoing would restore another side than the
 * one changed.
 */
const borderChanges = [
  changes.CChangesTableCellBorderTop,
  changes.CChangesTableCellBorderRight,
  changes.CChangesTableCellBorderBottom,
  changes.CChangesTableCellBorderLeft,
] as const;

/**
 * Shared by all cells and returned without a copy, as is noMargin, so callers must not change what
 * they get.
 */
const noBorder = new CDocumentBorder();
const noMargin = new CTableMeasurement(tblwidth_Mm, 0);
/** Rows with vertical text are not lower than this. */
const leastVerticalHeight = 20;

/** The formatting of a cell: its own, and what it comes to with its table and the table's style. */
export const cellFormatting = methodsOf<CTableCell>()({
  // With isCopy false the cached object itself is returned, or the shared default while a file is
  // being read. Such a result is for reading only; writing to it would alter later answers.
  Get_CompiledPr(isCopy = true): CTableCellPr {
    const { CompiledPr } = this;
    const version = this.Row?.Table?.CompiledVersion ?? 0;
    // A result compiled at table version 3 is discarded once the table stands at 4, even if nobody
    // marked this cell. Without a table the version counts as 0.
    if (CompiledPr.NeedRecalc || CompiledPr.Version !== version) {
      CompiledPr.Version = version;
      // While reading, the defaults stand in and NeedRecalc stays true, so the first call
      // afterwards compiles properly.
      if (isReading()) {
        CompiledPr.Pr = g_oDocumentDefaultTableCellPr;
        CompiledPr.ParaPr = g_oDocumentDefaultParaPr;
        CompiledPr.TextPr = g_oDocumentDefaultTextPr;
        CompiledPr.NeedRecalc = true;
      } else {
        // The previous looks are kept to find out whether the texts are affected at all.
        const { ParaPr: oldParaPr, TextPr: oldTextPr } = CompiledPr;
        const { CellPr, ParaPr, TextPr } = this.Internal_Compile_Pr();
        CompiledPr.Pr = CellPr;
        CompiledPr.ParaPr = ParaPr;
        CompiledPr.TextPr = TextPr;
        CompiledPr.NeedRecalc = false;
        // Paragraphs are reset only if the paragraph or text part differs; a new shading alone
        // leaves them valid. On the first compile there is nothing to compare with.
        // GetContentWidths relies on this step to drop widths measured with the old look.
        if (oldTextPr && !(TextPr.Is_Equal(oldTextPr) && ParaPr.Is_Equal(oldParaPr))) this.dropTextLooks();
      }
    }
    return isCopy ? CompiledPr.Pr!.Copy() : CompiledPr.Pr!;
  },

  Internal_Compile_Pr(): CellFormatting {
    const { Row } = this;
    const table = this.GetTable();
    // Without a row or table there is no style to apply, so the cell's own settings are laid over
    // the defaults.
    if (!Row || !table) {
      const CellPr = g_oDocumentDefaultTableCellPr.Copy();
      CellPr.Merge(this.Pr);
      return { CellPr, ParaPr: g_oDocumentDefaultParaPr, TextPr: g_oDocumentDefaultTextPr };
    }
    // The styles depend on the position: row and cell index, both counts, and whether this row and
    // its neighbours are headers. Adding a row can therefore change the look of cells that were
    // not edited.
    const {
      CellPr: shared,
      ParaPr,
      TextPr,
    } = table.getCellStyles().Get({
      row: Row.Index,
      rowCount: table.Content.length,
      cell: this.Index,
      cellCount: Row.Content.length,
      isHeader: Row.Pr.TableHeader === true,
      isHeaderAbove: Row.Prev?.Pr.TableHeader === true,
      isHeaderBelow: Row.Next?.Pr.TableHeader === true,
    });
    // Merge writes into its target, so the copy keeps this cell's settings out of the object
    // received from getCellStyles.
    const CellPr = shared.Copy();
    CellPr.Merge(this.Pr);
    CellPr.Shd ??= new CDocumentShd();
    return { CellPr, ParaPr, TextPr };
  },

  /** What the table gives to the texts has changed. */
  dropTextLooks(): void {
    this.forgetWidths();
    for (const paragraph of this.Content.GetAllParagraphs({ All: true })) {
      paragraph.Recalc_CompiledPr();
      paragraph.Recalc_RunsCompiledPr();
    }
  },

  // Only marks and forgets; the compiling waits for the next Get_CompiledPr. The table's borders
  // are marked too, since neighbouring cells share them.
  Recalc_CompiledPr(): void {
    this.CompiledPr.NeedRecalc = true;
    this.forgetWidths();
    this.GetTable()?.RecalcInfo.RecalcBorders();
  },

  private_UpdateTableGrid(): void {
    this.GetTable()?.private_UpdateTableGrid();
  },

  // Has to run before Pr is changed, as it keeps the formatting from before the change. Rows for
  // which isOwnAddition holds keep no such record.
  private_AddPrChange(): void {
    if (!this.Row?.isOwnAddition())
      keepPrBeforeChange<CTableCellPr, CTableCell>(this, changes.CChangesTableCellPrChange);
  },

  RemovePrChange(): void {
    // Both values are taken before the removal, so that the history change can bring them back.
    const { PrChange, ReviewInfo } = this.Pr;
    if (!this.Pr.HavePrChange()) return;
    const none = { PrChange: undefined, ReviewInfo: undefined };
    History.Add(new changes.CChangesTableCellPrChange(this, { PrChange, ReviewInfo }, none));
    this.Pr.RemovePrChange();
    this.updateTrackRevisions();
  },

  AcceptPrChange(): void {
    // The formatting in force is already the new one, so accepting only drops the record of the
    // old.
    this.RemovePrChange();
  },

  RejectPrChange(): void {
    const { PrChange } = this.Pr;
    if (!PrChange) return;
    // The replaced Pr goes into the history and still holds this PrChange. Setters edit Pr in
    // place, so the cell continues with a copy.
    this.Set_Pr(PrChange.Copy());
  },

  updateTrackRevisions(): void {
    this.GetTable()?.updateTrackRevisions();
  },

  // Takes pr over without a copy, and later setters write into it, so it must not belong to
  // another cell. Unlike the single-field setters, it does not call private_AddPrChange; callers
  // that want tracking do that first, as Copy_Pr does.
  Set_Pr(pr: CTableCellPr): void {
    History.Add(new changes.CChangesTableCellPr(this, this.Pr, pr));
    this.Pr = pr;
    this.Recalc_CompiledPr();
    this.private_UpdateTableGrid();
    this.updateTrackRevisions();
  },

  /** Takes the formatting of another cell; the cell can stay merged as it is. */
  Copy_Pr(other: CTableCellPr, isKeepingMerges = false): void {
    const pr = other.Copy();
    // A cell spanning 2 columns that takes the formatting of one spanning 3 still spans 2 when
    // merges are kept.
    if (isKeepingMerges) {
      pr.GridSpan = this.Pr.GridSpan;
      pr.VMerge = this.Pr.VMerge;
      pr.HMerge = this.Pr.HMerge;
    }
    this.private_AddPrChange();
    // The other cell's tracked change must not come along. This follows private_AddPrChange, which
    // may only just have put the record on this.Pr.
    pr.SetPrChange(this.Pr.PrChange, this.Pr.ReviewInfo);
    this.Set_Pr(pr);
  },

  // The grid

  GetGridSpan(): number {
    return this.Get_CompiledPr(false).GridSpan ?? 1;
  },
  Get_GridSpan(): number {
    return this.GetGridSpan();
  },
  // Compares with the cell's own value, not the compiled one, so setting what the style already
  // gives is still recorded. Undefined removes the own value. The table grid is not updated here,
  // in contrast to Set_Pr.
  SetGridSpan(span: number | undefined): void {
    if (this.Pr.GridSpan === span) return;
    this.private_AddPrChange();
    History.Add(new changes.CChangesTableCellGridSpan(this, this.Pr.GridSpan, span));
    this.Pr.GridSpan = span;
    this.Recalc_CompiledPr();
  },
  Set_GridSpan(span: number | undefined): void {
    this.SetGridSpan(span);
  },
  // A cell without a setting counts as the start of a merge, so it is never taken for a
  // continuation.
  GetVMerge(): number {
    return this.Get_CompiledPr(false).VMerge ?? vmerge_Restart;
  },
  SetVMerge(merge: number | undefined): void {
    if (this.Pr.VMerge === merge) return;
    this.private_AddPrChange();
    History.Add(new changes.CChangesTableCellVMerge(this, this.Pr.VMerge, merge));
    this.Pr.VMerge = merge;
    this.Recalc_CompiledPr();
  },
  /** Whether the cell goes on the one above it. */
  IsMergedCell(): boolean {
    return this.GetVMerge() === vmerge_Continue;
  },
  GetHMerge(): number {
    return this.Get_CompiledPr(false).HMerge ?? vmerge_Restart;
  },
  SetHMerge(merge: number | undefined): void {
    if (this.Pr.HMerge === merge) return;
    this.private_AddPrChange();
    History.Add(new changes.CChangesTableCellHMerge(this, this.Pr.HMerge, merge));
    this.Pr.HMerge = merge;
    this.Recalc_CompiledPr();
  },
  GetW(): CTableMeasurement {
    return this.Get_CompiledPr(false).TableCellW ?? new CTableMeasurement();
  },
  Get_W(): CTableMeasurement {
    return this.GetW();
  },
  // Widths are not compared, so each call adds a history change. The object is stored as given.
  SetW(width: CTableMeasurement | undefined): void {
    this.private_AddPrChange();
    History.Add(new changes.CChangesTableCellW(this, this.Pr.TableCellW, width));
    this.Pr.TableCellW = width;
    this.Recalc_CompiledPr();
  },
  Set_W(width: CTableMeasurement | undefined): void {
    this.SetW(width);
  },

  // Margins

  /** The margin of one side as the cell has it, whatever the others in its row need. */
  ownMargin(side: 'Top' | 'Bottom' | 'Left' | 'Right'): CTableMeasurement {
    // The first source that has the side wins: the compiled cell, the row's exception, the table,
    // then zero. A measurement of 0 is still an object and ends the search. If the cell has no
    // Left, the exception has 3 and the table 2, the result is 3.
    return (
      this.Get_CompiledPr(false).TableCellMar?.[side] ??
      this.Row?.Pr.TableException?.TableCellMar[side] ??
      this.GetTable()?.Get_TableCellMar()[side] ??
      noMargin
    );
  },

  /** The texts of a row begin at one height: its largest top margin holds for all of its cells. */
  GetMargins(isOwnTop = false): FourMargins {
    // With an own top of 1 and a row top of 4, Top is 4 mm for the cell; with isOwnTop, in a
    // presentation or without a row it stays 1.
    const isOwn = isOwnTop || !this.Row || this.GetTable()?.bPresentation === true;
    return {
      Top: isOwn ? this.ownMargin('Top') : new CTableMeasurement(tblwidth_Mm, this.private_GetRowTopMargin()),
      Bottom: this.ownMargin('Bottom'),
      Left: this.ownMargin('Left'),
      Right: this.ownMargin('Right'),
    };
  },

  private_GetRowTopMargin(): number {
    return this.Row?.GetTopMargin() ?? 0;
  },

  Set_Margins(margins: CTableMargins | null | undefined): void {
    const { TableCellMar: old } = this.Pr;
    // Returns only if both are undefined or both are null. A step from null to undefined is
    // recorded, as the change class keeps the two apart, and two margin objects are not compared.
    if ((old ?? undefined) === undefined && old === margins) return;
    this.private_AddPrChange();
    History.Add(new changes.CChangesTableCellMargins(this, old, margins));
    this.Pr.TableCellMar = margins;
    this.Recalc_CompiledPr();
  },

  // Text

  Get_VAlign(): number {
    return this.Get_CompiledPr(false).VAlign ?? vertalignjc_Top;
  },
  Set_VAlign(align: number | undefined): void {
    if (this.Pr.VAlign === align) return;
    this.private_AddPrChange();
    History.Add(new changes.CChangesTableCellVAlign(this, this.Pr.VAlign, align));
    this.Pr.VAlign = align;
    this.Recalc_CompiledPr();
  },
  Get_NoWrap(): boolean {
    return this.Get_CompiledPr(false).NoWrap === true;
  },
  GetNoWrap(): boolean {
    return this.Get_NoWrap();
  },
  SetNoWrap(isNoWrap: boolean | undefined): void {
    if (this.Pr.NoWrap === isNoWrap) return;
    this.private_AddPrChange();
    History.Add(new changes.CChangesTableCellNoWrap(this, this.Pr.NoWrap, isNoWrap));
    this.Pr.NoWrap = isNoWrap;
    this.Recalc_CompiledPr();
  },
  Get_TextDirection(): number {
    return this.Get_CompiledPr(false).TextDirection ?? textdirection_LRTB;
  },
  Set_TextDirection(direction: number | undefined): void {
    if (this.Pr.TextDirection === direction) return;
    this.private_AddPrChange();
    History.Add(new changes.CChangesTableCellTextDirection(this, this.Pr.TextDirection, direction));
    this.Pr.TextDirection = direction;
    this.Recalc_CompiledPr();
  },
  /** The mark at the end of the cell makes no row higher: without text, the cell takes no room. */
  isWithoutMark(): boolean {
    return isKeptOn(this.Get_CompiledPr(false), c_oSerProp_cellPrType.HideMark);
  },
  /** Each paragraph is made as wide as the cell, on one line. */
  fitsText(): boolean {
    return isKeptOn(this.Get_CompiledPr(false), c_oSerProp_cellPrType.FitText);
  },
  // Holds in exactly the cases where private_GetTextDirectionTransform gives a matrix. The drawing
  // code counts on that, so a new direction has to be added to both.
  IsVerticalText(): boolean {
    const direction = this.Get_TextDirection();
    return direction === textdirection_BTLR || direction === textdirection_TBRL || this.hasUprightLetters();
  },
  /** Vertical lines in which the letters of East Asia stand upright. */
  hasUprightLetters(): boolean {
    const direction = this.Get_TextDirection();
    return direction === textdirection_TBRLV || direction === textdirection_TBLRV;
  },

  /** Vertical text needs a row that is high enough, and some distance from the borders. */
  Set_TextDirectionFromApi(direction: number | undefined): void {
    // Read before the setter runs, because the comparison below needs the direction that was in
    // force, including one from the style.
    const old = this.Get_TextDirection();
    this.Set_TextDirection(direction);
    if (direction === old) return;
    const isVertical = direction === textdirection_BTLR || direction === textdirection_TBRL;
    // An automatic height becomes at least 20, a height of 12 becomes 20 under its own rule, and
    // 35 stays. Going back to horizontal text does not lower the row again.
    if (isVertical && this.Row) {
      const { HRule, Value } = this.Row.Get_Height();
      if (HRule === linerule_Auto) this.Row.Set_Height(leastVerticalHeight, linerule_AtLeast);
      else if (Value < leastVerticalHeight) this.Row.Set_Height(leastVerticalHeight, HRule);
    }
    this.Content.Set_ParaPropsForVerticalTextInCell(isVertical);
  },

  // Shading

  Get_Shd(): CDocumentShd | undefined {
    return this.Get_CompiledPr(false).Shd;
  },
  Set_Shd(shading: PlainShd | null | undefined): void {
    const old = this.Pr.Shd;
    // Without an old or a new shading there is nothing to record; an equal shading also returns
    // early below.
    if (!shading && !old) return;
    let next: CDocumentShd | undefined;
    if (shading) {
      next = new CDocumentShd();
      next.Set_FromObject(shading);
      if (old?.Compare(next)) return;
    }
    this.private_AddPrChange();
    History.Add(new changes.CChangesTableCellShd(this, old, next));
    this.Pr.Shd = next;
    this.Recalc_CompiledPr();
  },

  // Borders

  /** The border of a side before it meets that of the neighbour. */
  Get_Border(side: Side): CDocumentBorder {
    // A side set on the cell or by the table's style decides at once; what follows is for sides
    // left open.
    const own = this.Get_CompiledPr(false).TableCellBorders[sideNames[side]];
    if (own) return own;
    const { Row } = this;
    const table = this.GetTable();
    if (!Row || !table) return noBorder;
    const borders = table.Get_TableBorders();
    const exceptions = Row.Pr.TableException?.TableBorders;
    // With spacing between cells, even the outermost cells take the inside border, since the outer
    // one belongs to the table's frame.
    const isSpaced = Row.Get_CellSpacing() !== null;
    const isAtEdge =
      side === 0
        ? Row.Index === 0
        : side === 1
          ? this.Index === Row.Content.length - 1
          : side === 2
            ? Row.Index === table.Content.length - 1
            : this.Index === 0;
    const inside = side === 0 || side === 2 ? 'InsideH' : 'InsideV';
    // In row 0 without spacing, the top side uses Top; in row 1, or with spacing, it uses InsideH.
    // The row's exception for that name comes before the table's border.
    const name = isSpaced || !isAtEdge ? inside : sideNames[side];
    return exceptions?.[name] ?? borders[name] ?? noBorder;
  },
  GetBorder(side: Side): CDocumentBorder {
    return this.Get_Border(side);
  },
  Get_Borders(): Record<'Top' | 'Right' | 'Bottom' | 'Left', CDocumentBorder> {
    return { Top: this.Get_Border(0), Right: this.Get_Border(1), Bottom: this.Get_Border(2), Left: this.Get_Border(3) };
  },
  Set_Border(border: Partial<CDocumentBorder> | null | undefined, side: Side): void {
    const old = this.Pr.TableCellBorders[sideNames[side]];
    // Removing a border that is not there records nothing. Setting one is recorded even if it
    // equals the old.
    if (!border && !old) return;
    let next: CDocumentBorder | undefined;
    if (border) {
      next = new CDocumentBorder();
      next.Set_FromObject(border);
    }
    this.private_AddPrChange();
    History.Add(new borderChanges[side](this, old, next));
    this.Pr.TableCellBorders[sideNames[side]] = next;
    this.Recalc_CompiledPr();
  },
  SetBorder(border: Partial<CDocumentBorder> | null | undefined, side: Side): void {
    this.Set_Border(border, side);
  },

  /** This cell and those that go on below it. */
  cellsOfMerge(): CTableCell[] {
    const table = this.GetTable();
    if (!table || !this.Row) return [this];
    const count = table.GetVMergeCount(this.Index, this.Row.Index);
    // The count includes this cell. With a count of 3 from row 2, rows 3 and 4 are searched, by
    // grid column because cell indexes shift where rows have other spans.
    const below = Array.from({ length: count - 1 }, (_, index) =>
      table.GetCellByStartGridCol(this.Row!.Index + index + 1, this.Metrics.StartGridCol),
    );
    return [this, ...below.filter((cell) => cell !== null)];
  },

  CheckEmptyBorder(side: Side): void {
    const cells = this.cellsOfMerge();
    // The top belongs to the first cell of the merge and the bottom to the last, while left and
    // right run along all of them.
    const concerned = side === 0 ? [this] : side === 2 ? cells.slice(-1) : cells;
    // An empty border is set explicitly, because undefined would let the border of the style or
    // table show again. Cells without a visible border are skipped and add no history.
    for (const cell of concerned) if (!cell.Get_Border(side).IsNone()) cell.Set_Border(new CDocumentBorder(), side);
  },

  CheckNonEmptyBorder(side: Side): void {
    // A visible border on this cell ends the work, whatever the cells below have.
    if (!this.Get_Border(side).IsNone()) return;
    for (const cell of side === 0 || side === 2 ? [this] : this.cellsOfMerge()) {
      if (!cell.Get_Border(side).IsNone()) continue;
      // Only Value is given; the rest keeps the initial values of CDocumentBorder.
      cell.Set_Border(Object.assign(new CDocumentBorder(), { Value: border_Single }), side);
    }
  },

  /** Leaves the columns that the cell spans, which the grid needs; width and vertical merge go on demand. */
  Clear_DirectFormatting(isClearingMerges = true): void {
    const { GridSpan, VMerge, TableCellW } = this.Pr;
    // Goes through Copy_Pr, so the clearing is tracked and can be undone. HMerge is dropped in
    // both cases.
    this.Copy_Pr(Object.assign(new CTableCellPr(), isClearingMerges ? { GridSpan } : { GridSpan, VMerge, TableCellW }));
  },
});
