import { methodsOf } from '../../common/base/methods.ts';
import type { Range } from '../base/Range.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { getCompiledStyle } from '../tables/SheetMergedStyles.ts';
import { TablePart } from '../tables/TablePart.ts';
import type { Cell } from './Cell.ts';
import type { Worksheet } from './Worksheet.ts';

export const worksheetTables = methodsOf<Worksheet>()({
  /** A new table, which belongs to nobody yet. */
  createTablePart(): TablePart {
    return new TablePart(this.handlers);
  },

  getTableByName(name: string | null | undefined): TablePart | null {
    const wanted = name?.toLowerCase();
    return (wanted && this.TableParts.find(({ DisplayName }) => DisplayName?.toLowerCase() === wanted)) || null;
  },

  getTableIndexColumnByName(tableName: string, columnName: string): { index: number; name: string } | null {
    return this.getTableByName(tableName)?.getTableIndexColumnByName(columnName) ?? null;
  },

  getTableNameColumnByIndex(tableName: string, columnIndex: number): { columnName: string } | null {
    return this.getTableByName(tableName)?.getTableNameColumnByIndex(columnIndex) ?? null;
  },

  getTableRangeColumnByName(tableName: string, columnName: string): Range | null {
    return this.getTableByName(tableName)?.getTableRangeColumnByName(columnName) ?? null;
  },

  /** The cells with the columns' names say just that, and no table is wider than its columns. */
  checkCorrectTables(): void {
    const graph = this.workbook.dependencyFormulas;
    for (const table of this.TableParts) {
      const { Ref, TableColumns } = table;
      if (!Ref || !table.isHeaderRow()) continue;
      graph.lockRecal();
      for (const [place, { Name }] of TableColumns.entries()) {
        this._getCell(Ref.r1, Ref.c1 + place, (cell) => {
          if (cell.getValueData().value?.text === Name || cell.multiText) return;
          cell.recordValueChange(() => {
            cell.setFormulaInternal(null);
            cell.setPlainText(Name ?? '');
          });
        });
      }
      graph.unlockRecal(true);
      if (TableColumns.length < Ref.getWidth()) Ref.c2 = Ref.c1 + TableColumns.length - 1;
    }
  },

  /**
   * The format in which a cell shows: its own, or that of its row or column, with what tables and rules add. Null for the
   * usual one. A caller that has the cell gives it.
   */
  getCompiledStyle(row: number, col: number, cell?: Cell | null): CellXfs | null {
    const own = cell ? cell.xfs : this.getCellFormat(row, col);
    if (this.TableParts.length === 0 && !this.sheetMergedStyles.hasConditional) return own;
    return getCompiledStyle(this.sheetMergedStyles, this.hiddenManager, row, col, own);
  },

  /** The same from chosen layers: tables, the cell's own format, rules. */
  getCompiledStyleCustom(
    row: number,
    col: number,
    needTable: boolean,
    needCell: boolean,
    needConditional: boolean,
    opt_cell?: Cell | null,
  ): CellXfs | null {
    const components = this.sheetMergedStyles.getStyle(this.hiddenManager, row, col);
    const layers = {
      table: needTable ? components.table : [],
      conditional: needConditional ? components.conditional : [],
    };
    let own: CellXfs | null = null;
    let isFound = !needCell;
    const take = (cell: Cell | null): void => {
      isFound = cell !== null;
      own = cell?.xfs ?? null;
    };
    if (needCell && opt_cell) take(opt_cell);
    else if (needCell) this._getCellNoEmpty(row, col, take);
    return isFound ? getCompiledStyle(this.sheetMergedStyles, this.hiddenManager, row, col, own, layers) : null;
  },
});
