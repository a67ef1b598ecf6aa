import { c_oKweNumFormatType as types } from '../../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import type { Cell } from './Cell.ts';
import { formulaEngine } from './formulaServices.ts';

// A new result looks like what it was made from. Where that is whole, and the result isn't, the cents would be gone unseen: a
// loan of 20,000 € is paid back by 211.15 € a month. Where the sources hide their own decimals, somebody wants whole amounts.

const amounts: readonly number[] = [types.Number, types.Currency, types.Accounting, types.Percent, types.Custom];
const shownPlaces = 2;
/** So much of a number may go unseen where somebody wants whole amounts. */
const smallPart = 0.005;

const thousands = /[0#?](,+)(?![0#?,])/;
/** Whether commas behind the digits show thousands or millions alone. */
export const isShortened = (code: string): boolean => thousands.test(code);

interface Rounding {
  readonly isHiding: boolean;
  /** Which part of the number goes unseen. */
  readonly loss: number;
}
const exact: Rounding = { isHiding: false, loss: 0 };

/** What a cell hides of a number by showing too few decimals. */
function roundingOf(cell: Cell, value: number | null): Rounding {
  const code = cell.getNumFormatStr();
  const info = oNumFormatCache.get(code).getTypeInfo();
  // Formats with conditions look at the number themselves.
  if (!value || !amounts.includes(info.kwe_getType()) || /\[[<>=]/.test(code)) return exact;
  const places = info.kwe_getDecimalPlaces();
  const commas = thousands.exec(code)?.[1]?.length ?? 0;
  const number = (value * (code.includes('%') ? 100 : 1)) / 1000 ** commas;
  const round = (digits: number): number => Math.round(number * 10 ** digits) / 10 ** digits;
  const shown = round(places);
  const loss = Math.abs((shown - number) / number);
  // Decimals that somebody has chosen are enough, unless nothing is left of the number. So are thousands, and whole numbers
  // whose format somebody has made himself, as long as hardly anything is gone.
  const isOwn = commas > 0 || info.kwe_getType() === types.Custom;
  const isEnough = places > 0 ? shown !== 0 : isOwn && loss < smallPart;
  return { isHiding: !isEnough && round(places + shownPlaces) !== shown, loss };
}

/** So many sources tell whether somebody has hidden decimals. */
const enoughCells = 200;

/** Shows the decimals of a formula that was just typed into a cell without a format. */
export function showNewDecimals(cell: Cell): void {
  const { ws, nRow, nCol } = cell;
  // It may not have been worked out yet.
  const value = formulaEngine.evaluate?.(cell.getFormula(), ws, nRow, nCol);
  if (typeof value !== 'number') return;
  const { isHiding, loss } = roundingOf(cell, value);
  if (!isHiding) return;
  const sources = formulaEngine.readingsOf?.(cell.getFormula(), ws, nRow, nCol) ?? [];
  let left = enoughCells;
  const isChosen = sources.some(({ ws: sheet, range: { r1, c1, r2, c2 } }) =>
    sheet.getRange3(r1, c1, r2, c2)._foreachNoEmpty((one) => {
      if (left-- <= 0) return false;
      const source = roundingOf(one, one.getNumberValue());
      return (source.isHiding && (loss < smallPart || source.loss >= loss)) || undefined;
    }),
  );
  const code = isChosen ? null : cell.getShiftedNumFormat(shownPlaces, 0);
  if (code !== null) cell.setNumFormat(code);
}
