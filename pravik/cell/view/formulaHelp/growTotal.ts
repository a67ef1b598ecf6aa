import { columnName } from '../../../common/base/columnNames.ts';
import { CellValueType } from '../../../common/numbers/constants.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';

// Whoever puts one more number between a list and its total wants it to count.

/** The sum and the like of cells in one line: all but their last cell, and this. */
const total =
  /^((?:SUM|AVERAGE|MIN|MAX|COUNT|PRODUCT|MEDIAN|SUBTOTAL)\((?:\d+,)?\$?([A-Z]+)\$?(\d+):)(\$?)([A-Z]+)(\$?)(\d+)\)$/;

/** A total whose cells end right before an empty one that stands right before the total itself. */
interface TotalGrowth {
  readonly row: number;
  readonly col: number;
  readonly formula: string;
}

export function totalAfter(ws: Worksheet, row: number, col: number): TotalGrowth | null {
  const isEmpty = ws.getCell3(row, col).ofFirstCell((cell) => cell.isNullText() && !cell.isFormula());
  // On a protected sheet, an entry changes nothing beside itself.
  if (!isEmpty || ws.getSheetProtection()) return null;
  const own = [columnName(col), String(row + 1)] as const;
  for (const [rows, cols] of [
    [1, 0],
    [0, 1],
  ] as const) {
    const formula = ws
      .getCell3(row + rows, col + cols)
      .ofFirstCell((cell) => (cell.isFormula() ? cell.getFormula() : ''));
    const found = total.exec(formula);
    if (!found) continue;
    const [, start, firstColumn, firstRow, columnSign, lastColumn, rowSign, lastRow] = found;
    const isBefore = rows
      ? firstColumn === own[0] && lastColumn === own[0] && Number(lastRow) === row
      : firstRow === own[1] && lastRow === own[1] && lastColumn === columnName(Math.max(0, col - 1)) && col > 0;
    if (isBefore)
      return { row: row + rows, col: col + cols, formula: `${start}${columnSign}${own[0]}${rowSign}${own[1]})` };
  }
  return null;
}

/** Lets the total count what was typed, where that is a number. */
export function growTotal(ws: Worksheet, { row, col, formula }: TotalGrowth, typedRow: number, typedCol: number): void {
  const isNumber = ws.getCell3(typedRow, typedCol).ofFirstCell((cell) => cell.getType() === CellValueType.Number);
  if (!isNumber) return;
  ws._getCell(row, col, (cell) => cell.setFormula(formula));
  ws.workbook.sortDependency();
}
