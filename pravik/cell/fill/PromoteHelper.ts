import { c_oKweFillType } from '../../common/base/codes/cellFilling.ts';
import { bDate1904 } from '../../common/base/globals.ts';
import { oNumFormatCache } from '../../common/numbers/formatCache.ts';
import { splitSerialDate } from '../../common/numbers/serialDates.ts';
import type { Range } from '../base/Range.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { addMonths, addWeekdays } from './dateSteps.ts';
import { fitLine, valueAt } from './fitLine.ts';

/** The value at step x is `a1 * x + a0`; `nX` is the next step. */
export interface PromotedSequence {
  a0: number;
  a1: number;
  nX: number;
}
interface Point {
  x: number;
  y: number;
}

const hour = 1 / 24;
/** What stands before or behind the number of a quarter: after the fourth comes the first again. */
const quarter = /^(?:(?:Q|Qtr|Quarter|Quartal)\.? ?|(?:th|\.)? (?:Quarter|Quartal))$/i;
/** A date with the last day that a month can have: 31 January of the first year. */
const lastDay = (): number => (bDate1904 ? 30 : 31);
/** Before March 1900 serial numbers count a day that there was not. */
const firstRight = (): number => (bDate1904 ? 0 : 60);

/** A cell that goes on when its line is filled. */
export class cDataRow {
  nStartVal: number | null = null;
  bDateTime = false;
  bTime = false;
  bMixedDateFormat = false;
  oSequence: PromotedSequence | null = null;
  nCurValue: number | null = null;

  constructor(
    readonly nCol: number,
    readonly nVal: number,
    readonly bDelimiter: boolean,
    readonly sPrefix: string | null,
    readonly nPadding: number,
    readonly bDate: boolean,
    readonly oAdditional: { readonly xfs?: CellXfs | null } | null,
    readonly aTimePeriods: readonly string[] | null,
  ) {}

  /** Cells of one kind can go on together. */
  get kind(): string {
    return JSON.stringify([this.bDelimiter, this.sPrefix, this.bDate, this.aTimePeriods]);
  }
  compare(other: cDataRow): boolean {
    return this.kind === other.kind;
  }
}

/** How many months lie between dates of a format that shows no days: "Jan-24" goes on with "Feb-24". 0 for all others. */
function shownMonths(code = ''): number {
  const letters = code.toLowerCase().replace(/"[^"]*"|\[[^\]]*\]|\\./g, '');
  return /[dhs]/.test(letters) ? 0 : letters.includes('m') ? 1 : /[ey]/.test(letters) ? 12 : 0;
}

const partsOf = (serial: number): { day: number; month: number; year: number } => {
  const { d: day, month, year } = splitSerialDate(serial < firstRight() ? serial + 1 : serial);
  return { day, month, year };
};

/** A number that is neither a date nor one in a text. */
const isPlain = ({ sPrefix, bDate, aTimePeriods }: cDataRow): boolean => sPrefix === null && !bDate && !aTimePeriods;

/** Finds out how the cells of a range go on, line by line. */
export class PromoteHelper {
  readonly oDataRow = new Map<number, Map<number, cDataRow>>();
  oCurRow: Map<number, cDataRow> | null = null;
  nCurColIndex: number | null = null;
  readonly nRowLength: number;
  readonly nColLength: number;
  bFillHandleRightClick = false;
  nFillMenuChosenProp: c_oKweFillType | null = null;
  bDiffDirectionDateTime: boolean | null = null;
  bOneSelectedCell = false;
  /** Sequences that go by the calendar: the first date, and how many months or weekdays each step has. */
  private readonly calendar = new Map<
    PromotedSequence,
    { first: number; months: number; days: number; dayOf?: number }
  >();

  constructor(
    readonly bVerical: boolean,
    readonly bReverse: boolean,
    readonly bbox: Range,
  ) {
    const [width, height] = [bbox.getWidth(), bbox.getHeight()];
    this.nRowLength = bVerical ? width : height;
    this.nColLength = bVerical ? height : width;
  }

  add(
    nRow: number,
    nCol: number,
    nVal: number,
    bDelimiter: boolean,
    sPrefix: string | null,
    padding: number,
    bDate: boolean,
    oAdditional: { readonly xfs?: CellXfs | null } | null,
    aTimePeriods: readonly string[] | null,
  ): void {
    const [line, place] = this.bVerical ? [nCol, nRow] : [nRow, nCol];
    const position = this.bReverse ? this.nColLength - place - 1 : place;
    const data = new cDataRow(position, nVal, bDelimiter, sPrefix, padding, bDate, oAdditional, aTimePeriods);
    data.nStartVal = nVal;
    const code = bDate ? oAdditional?.xfs?.num?.getFormat() : null;
    if (code) {
      const format = oNumFormatCache.get(code);
      data.bDateTime = format.isTimeFormat() && format.isDateFormat();
      data.bTime = format.isTimeFormat() && !format.isDateFormat();
    }
    const row = this.oDataRow.get(line) ?? new Map<number, cDataRow>();
    this.oDataRow.set(line, row.set(position, data));
  }

  /** The line through points; from one point on, each value is one more. */
  _promoteSequence(aDigits: readonly Point[]): PromotedSequence {
    const count = aDigits.length;
    const last = aDigits[count - 1]!;
    if (count === 1) return { a0: last.y, a1: 1, nX: 1 };
    return { ...fitLine(aDigits), nX: last.x + 1 };
  }

  /** Two dates on the same day of other months or years go on by these. */
  initFillMenuChosenProp(aDigits: readonly Point[], nFirstValue: number): void {
    const [first, second] = [partsOf(nFirstValue), partsOf(aDigits[1]!.y)];
    if (first.day !== second.day) return;
    if (first.month !== second.month) this.nFillMenuChosenProp = c_oKweFillType.fillMonths;
    else if (first.year !== second.year) this.nFillMenuChosenProp = c_oKweFillType.fillYears;
  }

  isDiffDaysForCalcMode(aDigits: readonly Point[], nFirstValue: number): boolean {
    return partsOf(nFirstValue).day !== partsOf(aDigits[1]!.y).day;
  }

  initDiffDirectionDateTime([first, second]: readonly Point[]): void {
    const dates = [Math.trunc(first!.y), Math.trunc(second!.y)] as const;
    const isTimeRising = second!.y - dates[1] > first!.y - dates[0];
    this.bDiffDirectionDateTime = isTimeRising !== dates[1] > dates[0];
  }

  /**
   * Neighbours of one kind get one sequence, and so do cells that stand alone among others: "1, x, 3, x" goes on with 5. The
   * number of a single cell is copied, which merged ones are, too. `isSwapped` turns round what is copied and what goes on;
   * in a series, all does.
   */
  finishAdd(isSwapped: boolean, isSeries = false, mergedLines: ReadonlySet<number> = new Set()): void {
    for (const [line, row] of this.oDataRow) {
      const isSingle = this.nColLength === 1 || mergedLines.has(line);
      const groups: cDataRow[][] = [];
      for (let position = 0; position < this.nColLength; position++) {
        const data = row.get(position);
        if (!data) continue;
        const last = row.get(position - 1);
        if (last?.compare(data)) groups.at(-1)!.push(data);
        else groups.push([data]);
      }
      const lonely = new Map<string, cDataRow[]>();
      for (const group of groups) {
        if (group.length > 1) continue;
        const { kind } = group[0]!;
        const known = lonely.get(kind);
        if (known) known.push(...group.splice(0));
        else lonely.set(kind, group);
      }
      for (const group of groups)
        if (group.length > 0) {
          const isCopied = isPlain(group[0]!) && isSingle;
          if (isSeries || this.nFillMenuChosenProp !== null || isCopied === isSwapped) this.giveSequence(group);
        }
    }
  }

  private giveSequence(group: readonly cDataRow[]): void {
    const [first] = group as readonly [cDataRow, ...cDataRow[]];
    const points = group.map(({ nVal: y }, x) => ({ x, y }));
    const sequence = this._promoteSequence(points);
    if (group.length === 1) {
      if (first.bTime) sequence.a1 = hour;
      if (this.bReverse) sequence.a1 = -sequence.a1;
    }
    if (first.bDate && !first.aTimePeriods) this.followCalendar(sequence, points, first);
    for (const data of group) data.oSequence = sequence;
  }

  private followCalendar(sequence: PromotedSequence, points: readonly Point[], data: cDataRow): void {
    const { nVal: first, bTime, oAdditional } = data;
    const { fillMonths, fillYears, fillWeekdays } = c_oKweFillType;
    const before = this.nFillMenuChosenProp;
    if (before === null && points.length > 1 && !bTime) {
      this.initFillMenuChosenProp(points, first);
      if (this.nFillMenuChosenProp !== null && !isEven(points)) this.nFillMenuChosenProp = null;
    }
    const chosen = this.nFillMenuChosenProp;
    const sign = this.bReverse && points.length === 1 ? -1 : 1;
    const months = points.length > 1 ? monthsBetween(points[0]!.y, points[1]!.y) : 0;
    if (chosen === fillMonths) this.calendar.set(sequence, { first, months: months || sign, days: 0 });
    else if (chosen === fillYears)
      this.calendar.set(sequence, { first, months: (Math.trunc(months / 12) || sign) * 12, days: 0 });
    else if (chosen === fillWeekdays)
      this.calendar.set(sequence, { first, months: 0, days: Math.round(sequence.a1) || sign });
    else if (chosen === null && !bTime && points.length === 1) {
      const months = shownMonths(oAdditional?.xfs?.num?.getFormat()) * sign;
      if (months) this.calendar.set(sequence, { first, months, days: 0 });
    }
    // The last days of months go on with those, however long the months are.
    else if (chosen === null && !bTime && points.length > 1 && isEven(points, lastDay()))
      this.calendar.set(sequence, { first, months, days: 0, dayOf: lastDay() });
    if (before === null) this.nFillMenuChosenProp = chosen;
  }

  /** The next date of a record that goes by months, years or weekdays. */
  calculateDate({ oSequence }: cDataRow): number {
    const { nX } = oSequence!;
    const step = this.calendar.get(oSequence!);
    if (!step) return valueAt(oSequence!, nX);
    return step.days ? addWeekdays(step.first, step.days * nX) : addMonths(step.first, step.months * nX, step.dayOf);
  }

  setLine(line: number): void {
    this.oCurRow = this.oDataRow.get(line) ?? null;
    this.nCurColIndex = 0;
  }

  /** How the cell in the current place of the line goes on; null where there is nothing to go on with. */
  getNext(): cDataRow | null {
    if (!this.oCurRow) return null;
    const data = this.oCurRow.get(this.nCurColIndex ?? 0) ?? null;
    if (data) this.goOn(data);
    this.nCurColIndex = ((this.nCurColIndex ?? 0) + 1) % this.nColLength;
    return data;
  }

  private goOn(data: cDataRow): void {
    data.nCurValue = null;
    const { oSequence: sequence, bDate, bDateTime, bTime } = data;
    if (!sequence) return;
    const { a1, nX } = sequence;
    const value = valueAt(sequence, nX);
    if (data.sPrefix !== null) {
      const isQuarter = quarter.test(data.sPrefix) && data.nVal >= 1 && data.nVal <= 4;
      data.nCurValue = isQuarter ? ((((value - 1) % 4) + 4) % 4) + 1 : Math.abs(value);
    } else if (bDate && !data.aTimePeriods) {
      const date = this.calendar.has(sequence) ? this.calculateDate(data) : value;
      if (date >= 0 || (bDateTime && !Number.isInteger(a1) && a1 > -1)) data.nCurValue = date;
      else if (bTime) {
        sequence.nX = this.bOneSelectedCell ? 1 : 0;
        data.nCurValue = valueAt(sequence, sequence.nX);
      }
    } else data.nCurValue = value;
    sequence.nX++;
  }
}

const monthsBetween = (first: number, second: number): number => {
  const [one, other] = [partsOf(first), partsOf(second)];
  return (other.year - one.year) * 12 + other.month - one.month;
};

/** Whether dates lie as many months apart, each on the day of the first or of another date. */
function isEven(points: readonly Point[], dayOf = points[0]!.y): boolean {
  const step = monthsBetween(points[0]!.y, points[1]!.y);
  return step !== 0 && points.every(({ y }, index) => y === addMonths(points[0]!.y, step * index, dayOf));
}
