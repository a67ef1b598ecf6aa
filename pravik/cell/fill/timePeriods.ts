import { g_oDefaultCultureInfo } from '../../common/numbers/culture.ts';
import type { Range } from '../base/Range.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

// Names of days and months go on in their order when cells are filled, and begin anew at its end.

/** Names in small letters. With the flag, the last one comes first. */
export function _addAInputTimePeriod(aTimePeriodName: readonly string[], bNeedSwapFirstLastElem = false): string[] {
  const names = aTimePeriodName.map((name) => name.toLowerCase());
  if (names[names.length - 1] === '') names.pop();
  if (bNeedSwapFirstLastElem && names.length > 0) names.unshift(names.pop()!);
  return names;
}

/** The names that there are in the person's culture: days and months, whole and short. */
export function getTimePeriods(): string[][] {
  const { DayNames, AbbreviatedDayNames, MonthNames, AbbreviatedMonthNames } = g_oDefaultCultureInfo;
  return [
    _addAInputTimePeriod(DayNames),
    _addAInputTimePeriod(AbbreviatedDayNames),
    _addAInputTimePeriod(MonthNames),
    _addAInputTimePeriod(AbbreviatedMonthNames),
  ];
}

/**
 * Compares texts as the calendar has them, and those that it lacks behind them; null where most texts are no names of months or
 * of days.
 */
export function calendarOrder(texts: readonly string[]): ((one: string, other: string) => number) | null {
  if (texts.length < 2) return null;
  const names = getTimePeriods().find(
    (list) =>
      texts.length < 2 * list.length &&
      texts.filter((text) => list.includes(text.toLowerCase())).length * 2 > texts.length,
  );
  if (!names) return null;
  const places = new Map(names.map((name, place) => [name, place]));
  const placeOf = (text: string): number => places.get(text.toLowerCase()) ?? names.length;
  return (one, other) => placeOf(one) - placeOf(other);
}

const isUpper = (text: string): boolean => text === text.toUpperCase();
const isLower = (text: string): boolean => text === text.toLowerCase();
const capital = (name: string): string => name.slice(0, 1).toUpperCase() + name.slice(1);

/** The names in the letters of one of them. */
export function _updateATimePeriod(aTimePeriods: readonly string[], sValue: string): string[] {
  const start = sValue.slice(0, 2);
  if (isUpper(start)) return aTimePeriods.map((name) => name.toUpperCase());
  return !isLower(start) && isUpper(start.slice(0, 1)) ? aTimePeriods.map(capital) : [...aTimePeriods];
}

export function _getIndexATimePeriods(aTimePeriods: readonly string[], sValue: string): number {
  if (isLower(sValue) || isUpper(sValue)) return aTimePeriods.indexOf(sValue);
  const rest = sValue.slice(1);
  if (isLower(sValue.slice(0, 1))) return aTimePeriods.indexOf(sValue.toLowerCase());
  if (isUpper(sValue.slice(0, 2))) return aTimePeriods.indexOf(sValue.toUpperCase());
  return aTimePeriods.indexOf(isLower(rest) ? sValue : sValue.slice(0, 1) + rest.toLowerCase());
}

/** How often a run of names has begun anew. */
export function _getRepeatTimePeriod(
  nRepeat: number,
  nPreviousVal: number | null,
  nIndex: number,
  nMaxTimePeriod: number,
): number {
  if (!nPreviousVal) return nRepeat;
  if (nIndex === 0 && nPreviousVal === nMaxTimePeriod - 1) return nRepeat + 1;
  const current = nRepeat > 0 ? nIndex + nMaxTimePeriod * nRepeat : nIndex;
  if (current === nPreviousVal + 1) return nIndex === 0 ? nRepeat + 1 : nRepeat;
  if (nIndex === 0) return nRepeat + 1;
  return nIndex === 1 && nPreviousVal >= nMaxTimePeriod - 1 ? nRepeat + 1 : nRepeat;
}

export const _findIndexAInputTimePeriod = (lists: readonly (readonly string[])[], sValue: string): number =>
  lists.findIndex((names) => names.includes(sValue.toLowerCase()));

/** Of several lists with a name ("May" is both whole and short), that of its neighbours. */
export function _getAInputTimePeriod(
  aInputTimePeriodList: readonly (readonly string[])[],
  nIndex: number,
  nPrevIndex: number | null,
  sValue: string,
  sNextValue: string | null,
): readonly string[] {
  const value = sValue.toLowerCase();
  const own = aInputTimePeriodList[nIndex]!;
  if (nPrevIndex) {
    const previous = aInputTimePeriodList[nPrevIndex];
    return nPrevIndex !== nIndex && previous?.includes(value) ? previous : own;
  }
  if (!sNextValue) return own;
  const next = aInputTimePeriodList[_findIndexAInputTimePeriod(aInputTimePeriodList, sNextValue)];
  return next && next !== own && next.includes(value) ? next : own;
}

/** The text of the cell behind another one, within the source. */
export function _getNextValue(wsFrom: Worksheet, oCell: Cell, bVertical: boolean, from: Range): string | null {
  const [row, col] = bVertical ? [oCell.nRow + 1, oCell.nCol] : [oCell.nRow, oCell.nCol + 1];
  return from.contains(col, row) ? wsFrom.getCell3(row, col).getValueWithoutFormat() : null;
}
