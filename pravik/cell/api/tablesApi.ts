import { ETotalsRowFunction } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { Range } from '../base/Range.ts';
import { GrownRows } from '../belongings/cellChange.ts';
import { findPlace } from '../sheet/links/linkPlace.ts';
import { partsShown } from '../tables/filterRows.ts';
import { fillInsertedRows, findColumnFormulas, followGrowth, growTable, removeFromLists } from '../tables/growTable.ts';
import { removeColumns, shiftFiltered } from '../tables/hiddenLines.ts';
import type { TablePart } from '../tables/TablePart.ts';
import {
  addTable,
  canNameTable,
  canResizeTable,
  changeTable,
  checkTableChange,
  checkTableSize,
  removeTable,
  resizeTable,
  setTotal,
  settingsOf,
  type TableSettings,
} from '../tables/tableCommands.ts';
import { tracksOf } from '../tables/tableTracks.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';
import type { CellShift } from './sheetsApi.ts';
import type { SortArea } from './sortingApi.ts';

const { FormulaOfSeveral, PartOfTable, PastInMergeAreaError, No } = c_oKweError.ID;

/** Tables: making, changing and dissolving them. */
export const tablesApi = methodsOf<kwe_spreadsheet_api>()({
  /** The table with the active cell. */
  activeTable(): TablePart | null {
    const { sheet } = this.view;
    if (!sheet) return null;
    const { row, col } = sheet.selectionRange.activeCell;
    return sheet.TableParts.find(({ Ref }) => Ref?.contains(col, row)) ?? null;
  },
  /** The same for who changes it: what is still on its way into cells is in them. */
  tableToChange(): TablePart | null {
    this.waitingChanges.run();
    return this.activeTable();
  },
  /** Changes the table with the active cell. */
  changeActiveTable(change: (table: TablePart) => void): void {
    const table = this.tableToChange();
    if (!table) return;
    this.changeSheet((sheet) => {
      // The table is the same for everybody.
      sheet.setActiveNamedSheetView(null);
      change(table);
    });
  },

  /** The same where cells of it come or go. */
  changeTableCells(shift: CellShift, isInsert: boolean, change: (table: TablePart) => void): void {
    this.changeCounted(this.view.sheet!, [shift], isInsert, () => {
      this.changeActiveTable(change);
      return [shift];
    });
  },

  /** Totals are longer than what they sum up: their columns get room for them. */
  fitTotals(): void {
    const table = this.activeTable();
    if (!table?.Ref || !table.isTotalsRow()) return;
    const { c1, r2, c2 } = table.Ref;
    this.view.fitColumns(new Range(c1, r2, c2, r2));
  },

  /** Makes an area a table, in one of the styles. */
  kwe_addTable({ range }: SortArea, hasHeader: boolean, style: string | null = null): void {
    this.waitingChanges.run();
    const { sheet } = this.view;
    if (!sheet) return;
    const isTaken = sheet.TableParts.some(({ Ref }) => Ref?.isIntersect(range));
    const hasArrays = sheet.getArrayFormulas(true).some(({ ref }) => ref.isIntersect(range));
    const isMerged = sheet.mergeManager.getAny(range) !== null;
    const [c1, r1, c2] = [range.c1, range.r1, range.c2];
    const top = sheet.getRange3(r1, c1, r1, c2).bbox;
    const reason = isTaken ? PartOfTable : hasArrays ? FormulaOfSeveral : isMerged ? PastInMergeAreaError : No;
    if (!this.view.allows(reason) || (!hasHeader && !this.view.allows(sheet.checkShiftByHand(top, false, true))))
      return;
    this.changeSheet(() => {
      const table = addTable(sheet, range, hasHeader, style ?? sheet.workbook.TableStyles.getUsual(false));
      findColumnFormulas(sheet, table);
      this.view.select(table.Ref!.clone());
    });
  },
  kwe_getTable(): TableSettings | null {
    const table = this.activeTable();
    return table && settingsOf(table);
  },
  kwe_canNameTable(name: string): boolean {
    const table = this.activeTable();
    return table !== null && canNameTable(this.view.sheet!, table, name);
  },
  kwe_changeTable(settings: Partial<TableSettings>): void {
    const table = this.tableToChange();
    if (table && this.view.allows(checkTableChange(this.view.sheet!, table, settings)))
      this.changeActiveTable((now) => {
        changeTable(this.view.sheet!, now, settings);
        if (settings.hasTotals) this.fitTotals();
      });
  },
  /** Makes the table plain cells. */
  kwe_removeTable(): void {
    this.changeActiveTable((table) => removeTable(this.view.sheet!, table));
  },
  /** Cells of the sheet that a text names. */
  ownRange(text: string): Range | null {
    const { sheet } = this.view;
    const place = sheet && findPlace(sheet, text);
    return place?.sheet === sheet ? (place?.range ?? null) : null;
  },
  /** The cells that a text names, where the table can reach over them. */
  tableSize(text: string): Range | null {
    const [table, range] = [this.activeTable(), this.ownRange(text)];
    return table && range && canResizeTable(this.view.sheet!, table, range) ? range : null;
  },
  kwe_resizeTable(text: string): void {
    const [known, range] = [this.tableToChange(), this.tableSize(text)];
    const { sheet } = this.view;
    if (!known?.Ref || !range || !sheet) return;
    // Totals of fewer cells would tell what is in these.
    if (!range.containsRange(known.Ref) && !this.view.allows(sheet.checkSources([known.Ref]))) return;
    if (!this.view.allows(checkTableSize(sheet, known, range))) return;
    this.changeActiveTable((table) => growTable(sheet, { table, range }));
  },
  /** Puts rows or columns into the table, as many as are selected: before these, or behind them. */
  kwe_insertTableTracks(isRows: boolean, isBehind: boolean): void {
    const [table, { sheet, selectedRange }] = [this.tableToChange(), this.view];
    if (!table?.Ref || !sheet) return;
    const added = tracksOf(table, selectedRange, isRows, isBehind);
    if (!this.view.allows(sheet.checkShiftByHand(added, !isRows, true))) return;
    const rows = table.getRangeWithoutHeaderFooter()!;
    const list = new Range(table.Ref.c1, table.Ref.r1, table.Ref.c2, rows.r2);
    const insert = (now: TablePart): void => {
      if (isRows) findColumnFormulas(sheet, now);
      if (isRows) shiftFiltered(sheet, [added], true);
      else sheet.getRange3(added.r1, added.c1, added.r2, added.c2).addCellsShiftRight();
      // At its edges, the table doesn't grow by itself.
      const next = sheet.getTableByName(now.DisplayName);
      if (next?.Ref && !next.Ref.containsRange(added)) resizeTable(sheet, next, next.Ref.union(added));
      if (!isRows) return;
      fillInsertedRows(sheet, added);
      if (added.r1 > rows.r2) followGrowth(sheet, new GrownRows(sheet, list, rows.r1, added.r2));
    };
    this.changeTableCells({ cells: added, isHorizontal: !isRows }, true, insert);
  },
  /** The tabulator behind the last cell of a table begins a row, unless something below stands in the way. */
  goOnInTable(): boolean {
    const [table, { sheet, activeCell }] = [this.activeTable(), this.view];
    const rows = table?.getRangeWithoutHeaderFooter();
    const isLast = rows?.r2 === activeCell.r2 && rows.c2 === activeCell.c2;
    if (!sheet || !rows || !isLast || !this.canEdit() || sheet.getSheetProtection()) return false;
    if (!this.view.allows(sheet.checkShiftByHand(tracksOf(table!, activeCell, true, true), false, true))) return false;
    this.kwe_insertTableTracks(true, true);
    const col = this.view.metrics!.columns.seenFrom(rows.c1);
    const next = new Range(col, rows.r2 + 1, col, rows.r2 + 1);
    this.view.select(next);
    this.view.reveal(next);
    return true;
  },
  /** Takes the selected rows or columns out of the table, or the whole table with all its cells. */
  kwe_deleteTableTracks(what: 'rows' | 'columns' | 'table'): void {
    const [table, { sheet, selectedRange }] = [this.tableToChange(), this.view];
    if (!table?.Ref || !sheet) return;
    const removed = what === 'table' ? table.Ref : tracksOf(table, selectedRange, what === 'rows', false);
    if (!this.view.allows(sheet.checkShiftByHand(removed, what === 'columns', false))) return;
    this.changeTableCells({ cells: removed, isHorizontal: what === 'columns' }, false, (now) => {
      if (what === 'rows') findColumnFormulas(sheet, now);
      const parts = what === 'rows' ? partsShown(sheet, removed) : [removed];
      if (what === 'columns') removeColumns(sheet, parts);
      else if (what === 'rows') removeFromLists(sheet, parts);
      else shiftFiltered(sheet, parts, false);
    });
  },
  /** Whether the active cell is one of a table's totals. */
  kwe_isTotalCell(): boolean {
    const { sheet, activeCell } = this.view;
    return sheet !== null && sheet.getTableOfTotal(activeCell.r1, activeCell.c1) !== null;
  },
  /** Sums the column of the active cell up in another way, in a row for totals. */
  kwe_setTableTotal(kind: keyof typeof ETotalsRowFunction): void {
    const known = this.tableToChange();
    const isAdded = kind !== 'totalrowfunctionNone';
    if (!known || !this.view.allows(checkTableChange(this.view.sheet!, known, { hasTotals: isAdded }))) return;
    this.changeActiveTable((table) => {
      const { sheet, activeCell } = this.view;
      if (!table.isTotalsRow() && kind === 'totalrowfunctionNone') return;
      if (!table.isTotalsRow()) changeTable(sheet!, table, { hasTotals: true });
      const place = activeCell.c1 - table.Ref!.c1;
      setTotal(sheet!, sheet!.getTableByName(table.DisplayName)!, place, ETotalsRowFunction[kind]);
      this.fitTotals();
    });
  },
  /** The names of the styles that a table can have, or a pivot table, and the colors of three of its rows. */
  kwe_getTableStyles(isPivot = false): { name: string; colors: (string | null)[] }[] {
    const { TableStyles } = this.workbook!;
    return TableStyles.getNames(isPivot).map((name) => {
      const style = TableStyles.getStyle(name);
      const colorOf = (element: { dxf: { fill: { bg(): { rgb: number } | null } | null } } | null | undefined) => {
        const color = element?.dxf.fill?.bg();
        return color ? `#${color.rgb.toString(16).padStart(6, '0')}` : null;
      };
      const base = colorOf(style?.wholeTable);
      return { name, colors: [colorOf(style?.headerRow) ?? base, colorOf(style?.firstRowStripe) ?? base, base] };
    });
  },
});
