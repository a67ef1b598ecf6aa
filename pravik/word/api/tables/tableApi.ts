import { c_oKweTableSelectionType as kinds } from '../../../common/base/codes/textFormatting.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { TableTool } from '../../document/pointer/drawTable.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** Other programs take no file with more cells in a row. */
const mostColumns = 63;

/** Commands on the table at the cursor. */
export const tableApi = methodsOf<kwe_docs_api>()({
  put_Table(columns: number, rows: number): void {
    this.logicDocument?.AddTable(columns, rows);
  },
  /** Whether the cursor is in a table. */
  kwe_isInTable(): boolean {
    return Boolean(this.logicDocument?.onTarget('getCurrentTable'));
  },

  selectRow(): void {
    this.selectInTable(kinds.Row);
  },
  selectColumn(): void {
    this.selectInTable(kinds.Column);
  },
  selectCell(): void {
    this.selectInTable(kinds.Cell);
  },
  selectTable(): void {
    this.selectInTable(kinds.Table);
  },
  selectInTable(kind: number): void {
    const document = this.logicDocument;
    document?.onTarget('SelectTable', kind);
    document?.UpdateSelection();
    document?.UpdateInterface();
  },

  addRowAbove(): void {
    this.logicDocument?.EditTable('AddTableRow', true);
  },
  addRowBelow(): void {
    this.logicDocument?.EditTable('AddTableRow', false);
  },
  addColumnLeft(): void {
    this.addColumnBeside(true);
  },
  addColumnRight(): void {
    this.addColumnBeside(false);
  },
  /** In a table whose columns run from right to left, the one before stands on the right. */
  addColumnBeside(isLeft: boolean): void {
    const isMirrored = this.logicDocument?.onTarget('getCurrentTable')?.isMirrored() ?? false;
    this.logicDocument?.EditTable('AddTableColumn', isLeft !== isMirrored);
  },
  remRow(): void {
    this.logicDocument?.EditTable('RemoveTableRow');
  },
  remColumn(): void {
    this.logicDocument?.EditTable('RemoveTableColumn');
  },
  remTable(): void {
    this.logicDocument?.EditTable('RemoveTable');
  },
  CheckBeforeMergeCells(): boolean {
    return this.logicDocument?.onTarget('CanMergeTableCells') ?? false;
  },
  MergeCells(): void {
    this.logicDocument?.EditTable('MergeTableCells');
  },
  /** The selected rows, or all of them, become equally high; the same for the widths of columns. */
  distributeRows(): void {
    this.logicDocument?.EditTable('DistributeTableCells', false);
  },
  distributeColumns(): void {
    this.logicDocument?.EditTable('DistributeTableCells', true);
  },
  kwe_canSplitTable(): boolean {
    return this.logicDocument?.onTarget('CanSplitTable') ?? false;
  },
  /** Cuts the table in two above the row with the cursor. */
  SplitTable(): void {
    this.logicDocument?.EditTable('SplitTable');
  },

  // The pen and the eraser: "kwe_onTableDrawModeChanged" ('pen', 'eraser' or null)

  kwe_setTableDrawMode(tool: TableTool | null): void {
    this.logicDocument?.DrawTableMode.take(tool);
  },
  sync_TableDrawModeCallback(isOn: boolean): void {
    if (!isOn && this.logicDocument?.DrawTableMode.tool === 'pen') this.kwe_setTableDrawMode(null);
  },
  sync_TableEraseModeCallback(isOn: boolean): void {
    if (!isOn && this.logicDocument?.DrawTableMode.tool === 'eraser') this.kwe_setTableDrawMode(null);
  },
  isDrawTableMode(): boolean {
    return Boolean(this.logicDocument?.DrawTableMode.tool);
  },

  /** Into how many columns the cell at the cursor can be split. */
  kwe_getMostSplitColumns(): number {
    const row = this.logicDocument?.onTarget('getCurrentTable')?.CurCell?.Row;
    return Math.max(1, mostColumns + 1 - (row?.Content.length ?? 1));
  },
  SplitCell(columns: number, rows: number): void {
    this.logicDocument?.EditTable('SplitTableCells', columns, rows);
  },
});
