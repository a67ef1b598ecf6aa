import { c_oKweNumFormatType as types } from '../../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import type { Cell } from './Cell.ts';
import { formulaEngine } from './formulaServices.ts';

// A new result looks like what it was made from. Where that is whole, and the result isn't, the cents would be gone unseen: a
// loan of 20,000 € is paid back by 211.15 € a month. Where the sources hide their own decimals, somebody wants whole amounts.

const amounts: readonly number[] = [types.Number, types.Currency, types.Accounting, types.Percent];
const shownPlaces = 2;
const partsOfOne = 10 ** shownPlaces;

/** Whether a cell shows a number without the decimals that it has. */
function hidesDecimals(cell: Cell, value: number | null): boolean {
  const info = oNumFormatCache.get(cell.getNumFormatStr()).getTypeInfo();
  if (value === null || info.kwe_getDecimalPlaces() > 0 || !amounts.includes(info.kwe_getType())) return false;
  const scale = info.kwe_getType() === types.Percent ? 100 : 1;
  return Math.round(value * scale * partsOfOne) % partsOfOne !== 0;
}

/** Shows the decimals of a formula that was just typed into a cell without a format. */
export function showNewDecimals(cell: Cell): void {
  const { ws, nRow, nCol } = cell;
  // It may not have been worked out yet.
  const value = formulaEngine.evaluate?.(cell.getFormula(), ws, nRow, nCol);
  if (typeof value !== 'number' || !hidesDecimals(cell, value)) return;
  const sources = formulaEngine.readingsOf?.(cell.getFormula(), ws, nRow, nCol) ?? [];
  const isChosen = sources.some(({ ws: sheet, range: { r1, c1, r2, c2 } }) =>
    sheet.getRange3(r1, c1, r2, c2)._foreachNoEmpty((one) => hidesDecimals(one, one.getNumberValue()) || undefined),
  );
  const code = isChosen ? null : cell.getShiftedNumFormat(shownPlaces, 0);
  if (code !== null) cell.setNumFormat(code);
}
