import { methodsOf } from '../../common/base/methods.ts';
import { keepTornMarks } from '../annotations/tornMarks.ts';
import type { CBlockLevelSdt } from '../controls/CBlockLevelSdt.ts';
import { keepNamesIn } from '../fields/formulas/keepCellNames.ts';
import type { CTable } from '../table/CTable.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import type { CDocumentContentBase } from './CDocumentContentBase.ts';

/** Commands on the table with the cursor. They answer false where there is none. */
export const contentTables = methodsOf<CDocumentContentBase>()({
  /** The innermost table around the cursor or the selection. */
  getCurrentTable(): CTable | null {
    const element = this.getSingleElement();
    if (element?.IsBlockLevelSdt()) return (element as CBlockLevelSdt).Content.getCurrentTable();
    if (!element?.IsTable()) return null;
    const table = element as CTable;
    return table.IsInnerTable() ? table.CurCell!.Content.getCurrentTable() : table;
  },

  tableCommand(command: (table: CTable) => boolean): boolean {
    if (this.isInDrawing()) return false;
    const table = this.getCurrentTable();
    if (!table) return false;
    const result = command(table);
    // What is selected in the table now, is selected in everything around it.
    if ((table.Parent as CDocumentContentBase).Content[table.Index] === table)
      table.Document_SetThisElementCurrent(false);
    return result;
  },

  /** Other cells come to stand where some were: formulas go on with those that they named. */
  moveCells(command: (table: CTable) => boolean): boolean {
    return this.tableCommand((table) => keepNamesIn(table, () => command(table)));
  },

  /** What is marked beyond cells that go stays so. */
  removeInTable(command: (table: CTable) => boolean): boolean {
    return this.moveCells((table) => {
      let isDone = false;
      const remove = (): void => {
        isDone = command(table);
      };
      keepTornMarks([table], remove, () => this.GetCurrentParagraph(true));
      return isDone;
    });
  },

  AddTableRow(isBefore = false, count = 1): boolean {
    return this.moveCells((table) => table.AddTableRow(isBefore, count));
  },
  AddTableColumn(isBefore = false, count = 1): boolean {
    return this.moveCells((table) => table.AddTableColumn(isBefore, count));
  },
  SelectTable(kind: number): boolean {
    return this.tableCommand((table) => {
      table.SelectTable(kind);
      return true;
    });
  },
  MergeTableCells(): boolean {
    return this.removeInTable((table) => table.MergeTableCells());
  },
  SplitTableCells(columns: number, rows: number): boolean {
    return this.moveCells((table) => table.SplitTableCells(columns, rows));
  },
  CanSplitTable(): boolean {
    return (this.getCurrentTable()?.CurCell?.GetRowIndex() ?? 0) > 0;
  },
  /** The rows from the cursor on become a table of their own, with a paragraph before it. */
  SplitTable(): boolean {
    const table = this.getCurrentTable();
    const content = table?.Parent as CDocumentContentBase | null | undefined;
    const next = table?.Split();
    if (!table || !content || !next) return false;
    const between = content.createParagraph();
    content.Internal_Content_Add(table.Index + 1, between, false);
    content.Internal_Content_Add(table.Index + 2, next);
    between.MoveCursorToStartPos(false);
    between.Document_SetThisElementCurrent(false);
    return true;
  },
  CanMergeTableCells(): boolean {
    if (this.isInDrawing()) return false;
    return this.getCurrentTable()?.CanMergeTableCells() ?? false;
  },
  DistributeTableCells(isHorizontal: boolean): boolean {
    return this.tableCommand((table) => table.DistributeTableCells(isHorizontal));
  },

  /** Takes cells out, unless a control keeps one. Where nothing would be left of the table, it goes as a whole. */
  removeCells(cellsOf: (table: CTable) => readonly CTableCell[], remove: (table: CTable) => boolean): boolean {
    const command = (table: CTable): boolean => remove(table) || table.removeFromParent();
    return this.removeInTable((table) => !table.areKept(cellsOf(table)) && command(table));
  },
  RemoveTableRow(): boolean {
    return this.removeCells(
      (table) => table.targetRows().flatMap(({ Content }) => Content),
      (table) => table.RemoveTableRow(),
    );
  },
  RemoveTableColumn(): boolean {
    return this.removeCells(
      (table) => table.cellsInColumns(),
      (table) => table.RemoveTableColumn(),
    );
  },
  RemoveTableCells(): boolean {
    return this.removeCells(
      (table) => table.targetParts(),
      (table) => table.RemoveTableCells(),
    );
  },
  RemoveTable(): boolean {
    return this.removeCells(
      (table) => table.allCells(),
      () => false,
    );
  },
});
