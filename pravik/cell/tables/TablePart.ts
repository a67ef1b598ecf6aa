import { ETotalsRowFunction } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import type { kwe_CHandlersList } from '../../common/base/kwe_CHandlersList.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { CellBase } from '../base/CellBase.ts';
import { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import type { AutoFilter } from './AutoFilter.ts';
import { columnInBrackets } from './columnReferences.ts';
import type { SortState } from './SortState.ts';

const longestName = 255;

/** The names of columns: no two are alike, whatever the size of their letters. */
class ColumnNames {
  private readonly taken: Set<string>;
  /** The last number that was put behind a name: whole rows become thousands of columns. */
  private readonly numbers = new Map<string, number>();

  constructor(names: Iterable<string>) {
    this.taken = new Set(Array.from(names, (name) => name.toLowerCase()));
  }

  /** A name like the wanted one that no other column has. It joins the others. */
  add(wanted: string): string {
    const base = wanted || translateManager.getValue('Column %1').replace(/\s*%1\s*/, '');
    let name = wanted.slice(0, longestName);
    let number = this.numbers.get(wanted) ?? (wanted ? 1 : 0);
    while (!name || this.taken.has(name.toLowerCase()))
      name = base.slice(0, longestName - String(++number).length) + number;
    this.numbers.set(wanted, number);
    this.taken.add(name.toLowerCase());
    return name;
  }
}

/** Which parts of its style a table shows. */
export class TableStyleInfo {
  Name: string | null = null;
  ShowColumnStripes: boolean | null = null;
  ShowRowStripes: boolean | null = null;
  ShowFirstColumn: boolean | null = null;
  ShowLastColumn: boolean | null = null;

  clone(): TableStyleInfo {
    return Object.assign(new TableStyleInfo(), this);
  }
}

/** The numbers by which SUBTOTAL knows the functions of a totals row; hidden rows don't count. */
const subtotalCodes: Readonly<Record<number, number | undefined>> = {
  [ETotalsRowFunction.totalrowfunctionAverage]: 101,
  [ETotalsRowFunction.totalrowfunctionCountNums]: 102,
  [ETotalsRowFunction.totalrowfunctionCount]: 103,
  [ETotalsRowFunction.totalrowfunctionMax]: 104,
  [ETotalsRowFunction.totalrowfunctionMin]: 105,
  [ETotalsRowFunction.totalrowfunctionStdDev]: 107,
  [ETotalsRowFunction.totalrowfunctionSum]: 109,
  [ETotalsRowFunction.totalrowfunctionVar]: 110,
};

export class TableColumn {
  Name: string | null = null;
  _lowerCaseName: string | null = null;
  TotalsRowLabel: string | null = null;
  TotalsRowFunction: number | null = null;
  TotalsRowFormula: string | null = null;
  CalculatedColumnFormula: string | null = null;
  dxfId: number | null = null;
  dxf: CellXfs | null = null;
  queryTableFieldId: number | null = null;
  uniqueName: string | null = null;
  id: number | null = null;

  getTableColumnName(): string | null {
    return this.Name;
  }

  setTableColumnName(name: string): void {
    this.Name = name;
    this._lowerCaseName = name.toLowerCase();
  }

  clone(): TableColumn {
    return Object.assign(new TableColumn(), this);
  }

  withFormulas(change: (text: string) => string, changeOwn = change): TableColumn {
    const { CalculatedColumnFormula: own, TotalsRowFormula: total } = this;
    const [nextOwn, nextTotal] = [own && changeOwn(own), total && change(total)];
    if (nextOwn === own && nextTotal === total) return this;
    return Object.assign(this.clone(), { CalculatedColumnFormula: nextOwn, TotalsRowFormula: nextTotal });
  }

  /** The column's cells; null where the table has no such column. */
  getRange(table: TablePart, includeHeader = false, includeTotal = false): Range | null {
    const { Ref, TableColumns } = table;
    const place = TableColumns.findIndex(({ Name }) => Name === this.Name);
    if (!Ref || place < 0) return null;
    const r1 = table.isHeaderRow() && !includeHeader ? Ref.r1 + 1 : Ref.r1;
    const r2 = table.isTotalsRow() && !includeTotal ? Ref.r2 - 1 : Ref.r2;
    return new Range(Ref.c1 + place, r1, Ref.c1 + place, r2);
  }

  /** Chooses the usual total: a sum, or how many values there are where some are no amounts, such as texts and dates. */
  generateTotalsRowFunction(ws: Worksheet, table: TablePart): void {
    if (this.TotalsRowFunction !== null || this.TotalsRowLabel !== null) return;
    ws.workbook.dependencyFormulas.finishCalculation();
    const range = this.getRange(table);
    const hasOthers =
      range &&
      ws.getRange3(range.r1, range.c1, range.r2, range.c2)._foreachNoEmpty((cell) => {
        const isDay = oNumFormatCache.get(cell.getNumFormatStr()).isDateFormat();
        return !cell.isNullText() && (cell.getType() !== CellValueType.Number || isDay) ? true : undefined;
      });
    this.TotalsRowFunction = hasOthers
      ? ETotalsRowFunction.totalrowfunctionCount
      : ETotalsRowFunction.totalrowfunctionSum;
  }

  /** Whether a formula is what the chosen total makes, however it names the column. */
  isTotalFormula(formula: string): boolean {
    const { TotalsRowFunction: totalsFunction } = this;
    if (totalsFunction === ETotalsRowFunction.totalrowfunctionCustom) return formula === this.TotalsRowFormula;
    const code = totalsFunction === null ? undefined : subtotalCodes[totalsFunction];
    // Some programs write a name between two pairs of brackets where one is enough, or the other way round.
    const plain = (text: string): string =>
      text
        .replaceAll(' ', '')
        .replace(/([[\]])\1+/g, '$1')
        .toLowerCase();
    const own = plain(formula);
    const name = plain(`[${columnInBrackets(this.Name ?? '')}]`);
    return code !== undefined && own.startsWith(`subtotal(${code},`) && own.endsWith(`${name})`);
  }

  /** The text of the formula in the totals row; null where there is none. */
  getTotalRowFormula({ DisplayName }: TablePart, separator = ','): string | null {
    const { TotalsRowFunction: totalsFunction } = this;
    if (totalsFunction === ETotalsRowFunction.totalrowfunctionCustom) return this.TotalsRowFormula;
    const code = totalsFunction === null ? undefined : subtotalCodes[totalsFunction];
    return code === undefined
      ? null
      : `SUBTOTAL(${code}${separator}${DisplayName}[${columnInBrackets(this.Name ?? '')}])`;
  }
}

/** A table on a sheet: a range whose columns have names. */
export class TablePart {
  Ref: Range | null = null;
  HeaderRowCount: number | null = null;
  TotalsRowCount: number | null = null;
  DisplayName: string | null = null;
  AutoFilter: AutoFilter | null = null;
  SortState: SortState | null = null;
  TableColumns: TableColumn[] = [];
  TableStyleInfo: TableStyleInfo | null = null;
  tableType: number | null = null;
  altText: string | null = null;
  altTextSummary: string | null = null;
  kept?: KeptItems | undefined;
  handlers: kwe_CHandlersList | null;

  constructor(handlers: kwe_CHandlersList | null = null) {
    this.handlers = handlers;
  }

  clone(): TablePart {
    return Object.assign(new TablePart(this.handlers), this, {
      Ref: this.Ref?.clone() ?? null,
      AutoFilter: this.AutoFilter?.clone() ?? null,
      SortState: this.SortState?.clone() ?? null,
      TableColumns: this.TableColumns.map((column) => column.clone()),
      TableStyleInfo: this.TableStyleInfo?.clone() ?? null,
    });
  }

  /** The same table, or a copy where that changes a formula of a column: that of its total, or the one of all its rows. */
  withFormulas(change: (text: string) => string, changeOwn = change): TablePart {
    const changed = this.TableColumns.map((column) => column.withFormulas(change, changeOwn));
    if (changed.every((column, place) => column === this.TableColumns[place])) return this;
    return Object.assign(this.clone(), { TableColumns: changed });
  }

  isHeaderRow(): boolean {
    return this.HeaderRowCount === null || this.HeaderRowCount > 0;
  }

  isTotalsRow(): boolean {
    return this.TotalsRowCount !== null && this.TotalsRowCount > 0;
  }

  /** The rows between header and totals. */
  getRangeWithoutHeaderFooter(): Range | null {
    const { Ref } = this;
    if (!Ref) return null;
    return new Range(Ref.c1, Ref.r1 + (this.isHeaderRow() ? 1 : 0), Ref.c2, Ref.r2 - (this.isTotalsRow() ? 1 : 0));
  }

  /** The filter reaches over the table's rows, but for the totals. The table as it was before may have the same one. */
  placeFilter(): void {
    const rows = this.getRangeWithoutHeaderFooter();
    if (!this.AutoFilter || !this.Ref || !rows) return;
    const Ref = new Range(this.Ref.c1, this.Ref.r1, this.Ref.c2, rows.r2);
    this.AutoFilter = Object.assign(this.AutoFilter.clone(), { Ref });
  }

  /** Moves a corner of the table. */
  changeRef(col: number | null, row: number | null, bIsFirst = false, bIsNotChangeAutoFilter = false): void {
    const offset = new CellBase(row ?? 0, col ?? 0);
    const Ref = this.Ref?.clone() ?? null;
    if (bIsFirst) Ref?.setOffsetFirst(offset);
    else Ref?.setOffsetLast(offset);
    this.Ref = Ref;
    this.handlers?.trigger('changeRefTablePart', this);
    if (!bIsNotChangeAutoFilter) this.AutoFilter?.changeRef(col, row, bIsFirst);
    this.SortState?.changeRef(col, row, bIsFirst);
  }

  /** Follows columns of the sheet that were removed. The caller moves the table's range. */
  deleteTableColumns({ c1, c2 }: Range): void {
    const { Ref } = this;
    if (!Ref) return;
    const isBefore = c1 < Ref.c1 && Ref.c1 <= c2 && c2 < Ref.c2;
    const isBehind = Ref.c1 < c1 && c1 <= Ref.c2 && Ref.c2 < c2;
    const isWithin = Ref.c1 <= c1 && c2 <= Ref.c2;
    if (!isBefore && !isBehind && !isWithin) return;
    const first = Math.max(c1, Ref.c1) - Ref.c1;
    const removed = this.TableColumns.splice(first, Math.min(c2, Ref.c2) - Ref.c1 - first + 1);
    const names = Object.fromEntries(removed.map(({ Name }) => [Name ?? '', 1]));
    this.handlers?.trigger('deleteColumnTablePart', this.DisplayName, names);
    if (this.SortState?.changeColumns(new Range(c1, 0, c2, 0), true)) this.SortState = null;
  }

  /** Follows columns of the sheet that were inserted. */
  addTableColumns(activeRange: Range): void {
    const { Ref } = this;
    if (!Ref) return;
    const rest = this.TableColumns;
    const columns: TableColumn[] = [];
    for (let col = Ref.c1, place = 0; place < rest.length; col++)
      columns.push(activeRange.containsCol(col) ? new TableColumn() : rest[place++]!);
    this.TableColumns = columns;
    this.completeColumns();
    this.SortState?.changeColumns(activeRange);
  }

  addTableLastColumn(): void {
    this.TableColumns.push(new TableColumn());
    this.completeColumns();
  }

  /** Gives new columns a name and a number of their own. */
  private completeColumns(): void {
    const names = new ColumnNames(this.TableColumns.flatMap(({ Name }) => Name ?? []));
    let lastId = Math.max(0, ...this.TableColumns.map(({ id }) => id ?? 0));
    for (const column of this.TableColumns) {
      column.id ??= ++lastId;
      if (column.Name === null) column.setTableColumnName(names.add(''));
    }
  }

  /**
   * The names that the columns have by what somebody put into their headers: short enough, and no two alike. Columns whose
   * header says what it said before keep theirs.
   */
  namesByHeaders(headers: readonly string[]): string[] {
    const names = this.TableColumns.map(({ Name }) => Name ?? '');
    const isKept = names.map((name, place) => name !== '' && name === headers[place]);
    const taken = new ColumnNames(names.filter((_, place) => isKept[place]));
    return names.map((name, place) => (isKept[place] ? name : taken.add(headers[place] ?? '')));
  }

  /** The column with this name, whatever the size of its letters. */
  getTableIndexColumnByName(name: string): { index: number; name: string } | null {
    const wanted = name.toLowerCase();
    const index = this.TableColumns.findIndex(({ _lowerCaseName }) => _lowerCaseName === wanted);
    return index < 0 ? null : { index, name: this.TableColumns[index]!.Name! };
  }

  getTableNameColumnByIndex(index: number): { columnName: string } | null {
    const name = this.TableColumns[index]?.Name;
    return name ? { columnName: name } : null;
  }

  getTableRangeColumnByName(name: string): Range | null {
    const found = this.getTableIndexColumnByName(name);
    return found && this.TableColumns[found.index]!.getRange(this);
  }

  /** Takes what people have typed into the totals row over from the sheet: labels, and formulas of their own. */
  syncTotalLabels(ws: Worksheet): void {
    const { Ref } = this;
    if (!Ref || !this.isTotalsRow()) return;
    for (const [place, column] of this.TableColumns.entries())
      ws._getCellNoEmpty(Ref.r2, Ref.c1 + place, (cell) => {
        if (cell?.isFormula()) {
          column.TotalsRowLabel = null;
          const formula = cell.getFormula();
          if (column.isTotalFormula(formula)) return;
          column.TotalsRowFunction = ETotalsRowFunction.totalrowfunctionCustom;
          column.TotalsRowFormula = formula;
          return;
        }
        column.TotalsRowLabel = cell?.getValue() || null;
        column.TotalsRowFunction = null;
      });
  }

  /** How another range meets the table: not at all, whole, in part of its rows, or otherwise. */
  _getContainsRange(
    range: Range,
    tablePartRange: Range,
    checkPartialIntersection = false,
  ): boolean | { all: true } | { partialIntersection: true } {
    const common = range.intersectionSimple(tablePartRange);
    if (!common) return false;
    if (common.isEqual(tablePartRange)) return { all: true };
    const isPartial = common.r1 !== tablePartRange.r1 || common.r2 !== tablePartRange.r2;
    return checkPartialIntersection && isPartial ? { partialIntersection: true } : true;
  }
}
