/*
 * Defines the history changes of a table row: cells put in or taken out, single formatting fields,
 * the whole formatting record and the tracked state. Cell changes work on the row's live Content
 * and then repair what depends on it. Formatting changes write into row.Pr or hand the value to a
 * method of the row. Only changes of the cells and of the grid columns before or after a row call
 * for a new table grid here. A change of the whole record can absorb later field changes of the
 * same row through Merge.
 */
import * as items from '../../common/base/codes/historyItems.ts';
import { bool, double, long, nested } from '../../common/base/records/kinds.ts';
import { foldFieldChange } from '../../common/formatting/foldFieldChange.ts';
import { ReviewInfo } from '../../common/formatting/ReviewInfo.ts';
import { type TrackedFormatting, TrackedFormattingChange } from '../../common/formatting/TrackedFormattingChange.ts';
import { type CTableMeasurement, tableMeasurement } from '../../common/formatting/table/CTableMeasurement.ts';
import { tableRowHeight } from '../../common/formatting/table/CTableRowHeight.ts';
import { CTableRowPr } from '../../common/formatting/table/CTableRowPr.ts';
import { type CChangesBase, type ChangeColor, registerChange } from '../../common/history/changes/CChangesBase.ts';
import { type CChangesBaseProperty, propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { CChangesContentBase } from '../../common/history/changes/CChangesContentBase.ts';
import type { CTableRow } from './CTableRow.ts';
import type { CTableCell } from './cell/CTableCell.ts';
import { bodyChange, partedChange } from './partedChange.ts';
import { newCellInfo } from './tableRecords.ts';

/** Cells that were added to a row, or removed from it. */
abstract class RowCellsChange extends CChangesContentBase<CTableRow, CTableCell> {
  /**
   * Set only for the length of Load. While it is set, private_OnChange leaves CellsInfo alone and
   * reindexes from cell 0 instead of from the changed position.
   */
  private isLoading = false;

  /**
   * Hands out the row's own array, not a copy, so an edit made through it is an edit of the row.
   */
  protected private_GetChangedArray(): CTableCell[] {
    return this.Class.Content;
  }

  override Load(color?: ChangeColor): void {
    this.isLoading = true;
    super.Load(color);
    this.isLoading = false;
  }

  /**
   * Cells are indexed anew before the current cell is checked and the grid updated. A removed cell
   * keeps its Row here and is marked by Index −1.
   */
  protected override private_OnChange(cell: CTableCell, position: number, isAdded: boolean): void {
    const row = this.Class;
    if (isAdded) cell.Row = row;
    else cell.Index = -1;
    // CellsInfo runs parallel to Content, one entry a cell. Adding at 1 becomes splice(1, 0,
    // info), removing there splice(1, 1).
    if (!this.isLoading) row.CellsInfo.splice(position, isAdded ? 0 : 1, ...(isAdded ? [newCellInfo()] : []));
    row.Internal_ReIndexing(this.isLoading ? 0 : position);
    row.recompileCells();
    row.private_CheckCurCell();
    row.private_UpdateTableGrid();
    // A cell may come back with a change that nobody has decided about.
    row.updateTrackRevisions();
  }
}

export class CChangesTableRowAddCell extends RowCellsChange {
  /**
   * Position and cells may be left out, because createChange builds a change from its class alone
   * and its contents are read from bytes afterwards.
   */
  constructor(row: CTableRow, position?: number, cells?: CTableCell[]) {
    super(row, position, cells, true);
  }
}
export class CChangesTableRowRemoveCell extends RowCellsChange {
  constructor(row: CTableRow, position?: number, cells?: CTableCell[]) {
    super(row, position, cells, false);
  }
}
registerChange(items.historyitem_TableRow_AddCell, CChangesTableRowAddCell);
registerChange(items.historyitem_TableRow_RemoveCell, CChangesTableRowRemoveCell);

// Formatting

export interface RowBefore {
  GridBefore: number | undefined;
  WBefore: CTableMeasurement | undefined;
}
export interface RowAfter {
  GridAfter: number | undefined;
  WAfter: CTableMeasurement | undefined;
}

export const CChangesTableRowBefore = partedChange<CTableRow, RowBefore>(
  items.historyitem_TableRow_Before,
  { GridBefore: long, WBefore: tableMeasurement },
  (row, { GridBefore, WBefore }) => {
    // Object.assign copies undefined too, so going back to a row with no columns before it clears
    // both fields.
    Object.assign(row.Pr, { GridBefore, WBefore });
    row.Recalc_CompiledPr();
    // Columns before the row shift its cells along the grid, so compiling the formatting anew is
    // not enough.
    row.private_UpdateTableGrid();
  },
);
export const CChangesTableRowAfter = partedChange<CTableRow, RowAfter>(
  items.historyitem_TableRow_After,
  { GridAfter: long, WAfter: tableMeasurement },
  (row, { GridAfter, WAfter }) => {
    Object.assign(row.Pr, { GridAfter, WAfter });
    row.Recalc_CompiledPr();
    row.private_UpdateTableGrid();
  },
);

export const CChangesTableRowCellSpacing = propertyChange(
  items.historyitem_TableRow_CellSpacing,
  double,
  (row: CTableRow, value) => {
    // Null is stored as it is, unlike in the height below, where it becomes undefined.
    row.Pr.TableCellSpacing = value;
    row.Recalc_CompiledPr();
  },
);
export const CChangesTableRowHeight = propertyChange(
  items.historyitem_TableRow_Height,
  tableRowHeight,
  (row: CTableRow, height) => {
    row.Pr.Height = height ?? undefined;
    row.Recalc_CompiledPr();
  },
);
export const CChangesTableRowTableHeader = propertyChange(
  items.historyitem_TableRow_TableHeader,
  bool,
  (row: CTableRow, isHeader) => row.takeHeader(isHeader ?? undefined),
);

/**
 * A missing record becomes an empty one, so takePr gets an object in either case.
 */
const PrChange = propertyChange(
  items.historyitem_TableRow_Pr,
  nested<CTableRowPr>(() => CTableRowPr),
  (row: CTableRow, pr) => row.takePr(pr ?? new CTableRowPr()),
);

/** All formatting of a row; takes up later changes of its fields. */
export class CChangesTableRowPr extends PrChange {
  /**
   * Answers true when the later change has been folded into New. After a whole record, a height of
   * 12 and then 2 columns before the row leave one change that holds both.
   */
  override Merge(later: CChangesBase): boolean {
    const change = later as unknown as CChangesBaseProperty<CTableRow, RowBefore | RowAfter>;
    const isPair = later.Type === items.historyitem_TableRow_Before || later.Type === items.historyitem_TableRow_After;
    // These changes carry two fields at once, while the map below gives one field name a code, so
    // they are folded here. The test of Class keeps out changes of another row.
    if (isPair && (later.Class as object) === this.Class) {
      this.New ??= new CTableRowPr();
      Object.assign(this.New, change.New);
      return true;
    }
    return foldFieldChange<CTableRowPr>(this, later, this.Type, fields, () => new CTableRowPr());
  }
}
registerChange(items.historyitem_TableRow_Pr, CChangesTableRowPr);

/**
 * Declared after the class that uses it, which works because Merge reads it only when called,
 * after the module has been evaluated.
 */
const fields = {
  [items.historyitem_TableRow_CellSpacing]: 'TableCellSpacing',
  [items.historyitem_TableRow_Height]: 'Height',
  [items.historyitem_TableRow_TableHeader]: 'TableHeader',
} as const;

/** Starts or drops the tracked change of a row's formatting. */
export class CChangesTableRowPrChange extends TrackedFormattingChange<CTableRow, CTableRowPr> {
  protected create(): CTableRowPr {
    return new CTableRowPr();
  }

  protected set({ PrChange: before, ReviewInfo: info }: TrackedFormatting<CTableRowPr>): void {
    this.Class.Pr.SetPrChange(before, info);
    this.Class.updateTrackRevisions();
  }
}
registerChange(items.historyitem_TableRow_PrChange, CChangesTableRowPrChange);

export interface RowReview {
  ReviewType: number;
  ReviewInfo: ReviewInfo;
}

export const CChangesTableRowReviewType = bodyChange<CTableRow, RowReview>(
  items.historyitem_TableRow_ReviewType,
  {
    // The order of writing, type before info, must match that of reading below.
    write(writer, { ReviewType, ReviewInfo: info }) {
      writer.WriteLong(ReviewType);
      info.Write_ToBinary(writer);
    },
    read: (reader) => ({ ReviewType: reader.GetLong(), ReviewInfo: ReviewInfo.fromBinary(reader) }),
  },
  (row, { ReviewType, ReviewInfo: info }) => {
    row.ReviewType = ReviewType;
    // Copied, so that a later edit of the row's info does not alter what the history holds.
    row.ReviewInfo = info.Copy();
    row.updateTrackRevisions();
  },
);
