import { CellValueType } from '../../../common/numbers/constants.ts';
import { g_oDefaultCultureInfo } from '../../../common/numbers/culture.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import { splitSerialDate } from '../../../common/numbers/serialDates.ts';
import { findMonth } from '../../../common/numbers/typedDates.ts';
import type { Range } from '../../base/Range.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';

// "Total 2025" has all that it is about as soon as the next year begins, and "Q1" needs no April.

/** When something was. Months count from 0. */
export interface Period {
  readonly year: number | null;
  readonly month: number;
}

const monthIn = (word: string): number => findMonth(word, g_oDefaultCultureInfo);

function periodOf(cell: Cell): Period | null {
  const number = cell.getNumberValue();
  if (cell.getType() === CellValueType.Number && number !== null) {
    if (!oNumFormatCache.get(cell.getNumFormatStr()).isDateFormat()) return null;
    const { year, month } = splitSerialDate(number);
    return { year, month };
  }
  const month = monthIn(cell.getValue());
  return month < 0 ? null : { year: null, month };
}

/** The period of a row, by its first day or month. */
export function periodIn(ws: Worksheet, { c1, r1, c2 }: Range): Period | null {
  let period: Period | null = null;
  ws.getRange3(r1, c1, r1, c2)._foreachNoEmpty((cell) => {
    period = periodOf(cell);
    return period !== null || undefined;
  });
  return period;
}

/** What a cell calls another one: a text, or a year. */
export function labelAt(ws: Worksheet, row: number, col: number): string {
  if (row < 0 || col < 0) return '';
  return ws.getCell3(row, col).ofFirstCell((cell) => {
    const text = cell.getValue();
    return cell.getType() === CellValueType.String || /^\d{4}$/.test(text) ? text : '';
  });
}

/** Whether what stands before or above a cell names another year, quarter or month. */
export const isOfOtherPeriod = (ws: Worksheet, row: number, col: number, period: Period): boolean =>
  isOtherPeriod(labelAt(ws, row, col - 1) || labelAt(ws, row - 1, col), period);

export function isOtherPeriod(label: string, { year, month }: Period): boolean {
  const [named] = /(?<!\d)(?:19|20)\d\d(?!\d)/.exec(label) ?? [];
  const [, quarter] = /(?<!\p{L})Q([1-4])(?!\d)/iu.exec(label) ?? [];
  const months = (label.match(/\p{L}{3,}/gu) ?? []).map(monthIn).filter((found) => found >= 0);
  const isOtherYear = named !== undefined && year !== null && Number(named) !== year;
  const isOtherQuarter = quarter !== undefined && Number(quarter) !== Math.floor(month / 3) + 1;
  return isOtherYear || isOtherQuarter || (months.length === 1 && months[0] !== month);
}
