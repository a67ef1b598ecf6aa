import { columnName } from '../../../common/base/columnNames.ts';
import { CellValueType } from '../../../common/numbers/constants.ts';
import { Range } from '../../base/Range.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';

// Whoever puts more numbers between a list and its total wants them to count.

/** The sum and the like of cells in one line. */
const total =
  /^((?:SUM|AVERAGE|MIN|MAX|COUNT|PRODUCT|MEDIAN|SUBTOTAL)\((?:\d+,)?\$?([A-Z]+)\$?(\d+):)(\$?)([A-Z]+)(\$?)(\d+)\)$/;

/** A total whose cells end right before empty ones that stand right before the total itself. */
interface TotalGrowth {
  readonly row: number;
  readonly col: number;
  readonly formula: string;
  readonly added: Range;
}

const isAny = (ws: Worksheet, { r1, c1, r2, c2 }: Range, check: (cell: Cell) => boolean): boolean =>
  ws.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell) => check(cell) || undefined) === true;

function totalsAfter(ws: Worksheet, { r1, c1, r2, c2 }: Range): TotalGrowth[] {
  const found: TotalGrowth[] = [];
  const look = (cell: Cell, row: number, col: number): void => {
    const parts = cell.isFormula() ? total.exec(cell.getFormula()) : null;
    if (!parts) return;
    const [, start, firstColumn, firstRow, columnSign, lastColumn, rowSign, lastRow] = parts;
    const isBelow = row > r2;
    const own = isBelow ? columnName(col) : String(row + 1);
    const isBefore = isBelow
      ? firstColumn === own && lastColumn === own && Number(lastRow) === r1
      : firstRow === own && lastRow === own && c1 > 0 && lastColumn === columnName(c1 - 1);
    const added = isBelow ? new Range(col, r1, col, r2) : new Range(c1, row, c2, row);
    if (!isBefore || isAny(ws, added, (one) => !one.isNullText() || one.isFormula())) return;
    const end = isBelow ? [own, String(r2 + 1)] : [columnName(c2), own];
    found.push({ row, col, formula: `${start}${columnSign}${end[0]}${rowSign}${end[1]})`, added });
  };
  ws.getRange3(r2 + 1, c1, r2 + 1, c2)._foreachNoEmpty(look);
  ws.getRange3(r1, c2 + 1, r2, c2 + 1)._foreachNoEmpty(look);
  return found;
}

/** Puts something into cells. The totals right behind them count the numbers that come into empty ones. */
export function changeBeforeTotals(ws: Worksheet, places: readonly Range[], change: () => void): void {
  // On a protected sheet, an entry changes nothing beside itself.
  const totals = ws.getSheetProtection() ? [] : places.flatMap((place) => totalsAfter(ws, place));
  change();
  const grown = totals.filter(({ added }) => isAny(ws, added, (cell) => cell.getType() === CellValueType.Number));
  for (const { row, col, formula } of grown) ws._getCell(row, col, (cell) => cell.setFormula(formula));
  if (grown.length) ws.workbook.sortDependency();
}
