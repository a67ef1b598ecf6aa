import { historyitem_Worksheet_RenameTableColumns } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import type { Range } from '../base/Range.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { getStringFromMultiText } from '../strings/CMultiTextElem.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { renameColumns } from '../tables/columnReferences.ts';
import { getCompiledStyle } from '../tables/SheetMergedStyles.ts';
import { TablePart } from '../tables/TablePart.ts';
import type { Cell } from './cells/Cell.ts';
import type { Worksheet } from './Worksheet.ts';

export const worksheetTables = methodsOf<Worksheet>()({
  /** The table that has a cell in its row of totals. */
  getTableOfTotal(row: number, col: number): TablePart | null {
    return (
      this.TableParts.find((table) => table.isTotalsRow() && table.Ref?.r2 === row && table.Ref.containsCol(col)) ??
      null
    );
  },

  /** The table whose columns a formula can name alone: the one around its cell, or right beside it, which the entry may join. */
  getTableOfFormula(row: number, col: number): TablePart | null {
    const covers = (range: Range | null, right: number, below: number): boolean =>
      range !== null && row >= range.r1 && col >= range.c1 && row <= range.r2 + below && col <= range.c2 + right;
    const around = this.TableParts.find(({ Ref }) => covers(Ref, 0, 0));
    return around ?? this.TableParts.find(({ Ref }) => covers(Ref, 1, 0) || covers(Ref, 0, 1)) ?? null;
  },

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

  /** What the cells say that name a table's columns, and whether each is a text, as it must be. */
  headersOf(table: TablePart): { text: string; isText: boolean }[] {
    const { Ref, TableColumns } = table;
    if (this.hasFormulaAsHeader(table)) this.workbook.dependencyFormulas.finishCalculation();
    return TableColumns.map((_, place) => {
      const header = { text: '', isText: false };
      this._getCellNoEmpty(Ref!.r1, Ref!.c1 + place, (cell) => {
        if (!cell) return;
        header.isText = !cell.isFormula() && cell.getType() === CellValueType.String && !cell.isNullText();
        // Of a formula that fails, nothing would be left in what it shows.
        const isLost = cell.isFormula() && cell.getType() === CellValueType.Error;
        const shown = isLost ? `=${cell.getFormula()}` : cell.getValue();
        header.text = header.isText ? (cell.text ?? getStringFromMultiText(cell.multiText)) : shown;
      });
      return header;
    });
  },

  /** Whether somebody has put a formula where a table needs a text. */
  hasFormulaAsHeader({ Ref }: TablePart): boolean {
    const header = Ref && this.getRange3(Ref.r1, Ref.c1, Ref.r1, Ref.c2);
    return header?._foreachNoEmpty((cell) => cell.isFormula() || undefined) === true;
  },
  hasFormulasAsHeaders(): boolean {
    return this.TableParts.some((table) => table.isHeaderRow() && this.hasFormulaAsHeader(table));
  },

  /** Puts the columns' names into the cells that say something else. */
  showColumnNames(table: TablePart): void {
    const { r1, c1 } = table.Ref!;
    for (const [place, { text, isText }] of this.headersOf(table).entries()) {
      const name = table.TableColumns[place]!.Name ?? '';
      if (isText && text === name) continue;
      this._getCell(r1, c1 + place, (cell) => {
        cell.recordValueChange(() => {
          cell.setFormulaInternal(null);
          cell.setPlainText(name);
        });
      });
    }
  },

  /**
   * What a file says of its tables fits: the cells with the columns' names say just that, and no table is wider than its
   * columns. Nothing is calculated for it, as the file has the values of its formulas.
   */
  checkCorrectTables(): void {
    const graph = this.workbook.dependencyFormulas;
    graph.lockRecal();
    for (const table of this.TableParts) {
      const { Ref, TableColumns } = table;
      if (!Ref || !table.isHeaderRow()) continue;
      this.showColumnNames(table);
      // One without any columns is damaged: it stays as it came.
      if (TableColumns.length > 0 && TableColumns.length < Ref.getWidth()) Ref.c2 = Ref.c1 + TableColumns.length - 1;
    }
    graph.unlockRecal();
  },

  /** Tables have no merged cells: files with such are damaged. */
  meetsTable(range: Range): boolean {
    return this.TableParts.some(({ Ref }) => Ref?.isIntersect(range));
  },

  /** Columns of tables are called what somebody put into their headers; formulas that name them follow. */
  followHeaders(): void {
    for (const table of this.TableParts) {
      if (!table.Ref || !table.isHeaderRow()) continue;
      const from = table.TableColumns.map(({ Name }) => Name ?? '');
      const to = table.namesByHeaders(this.headersOf(table).map(({ text }) => text));
      if (to.some((name, place) => name !== from[place])) {
        this.changeColumnNames(table, to);
        this.workbook.sortDependency();
      }
      this.showColumnNames(table);
    }
  },

  changeColumnNames({ DisplayName, TableColumns }: TablePart, names: readonly string[]): void {
    const from = TableColumns.map(({ Name }) => Name ?? '');
    sheetHistory().RecordAsOne(historyitem_Worksheet_RenameTableColumns, () => {
      this.addHistory(historyitem_Worksheet_RenameTableColumns, [DisplayName, from], [DisplayName, names]);
      this.renameTableColumns(DisplayName, names);
    });
  },

  renameTableColumns(tableName: string | null, names: readonly string[]): void {
    const table = this.getTableByName(tableName);
    if (!table || !tableName) return;
    const changed = new Map<string, string>();
    for (const [place, column] of table.TableColumns.entries()) {
      const name = names[place];
      if (name === undefined || name === column.Name) continue;
      if (column._lowerCaseName) changed.set(column._lowerCaseName, name);
      column.setTableColumnName(name);
    }
    for (const ws of this.workbook.aWorksheets)
      for (const { TableColumns } of ws.TableParts)
        for (const column of TableColumns)
          for (const field of ['CalculatedColumnFormula', 'TotalsRowFormula'] as const)
            if (column[field]) column[field] = renameColumns(column[field], tableName, changed);
    this.workbook.dependencyFormulas.renameColumns(tableName, changed);
  },

  /**
   * The format in which a cell shows: its own, or that of its row or column, with what tables and rules add. Null for the
   * usual one. A caller that has the cell gives it.
   */
  getCompiledStyle(row: number, col: number, cell?: Cell | null): CellXfs | null {
    const own = cell ? cell.xfs : this.getCellFormat(row, col);
    if (!this.sheetMergedStyles.hasAny) return own;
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
