import { c_oKweDateUnitType, c_oKweSeriesInType, c_oKweSeriesType } from '../../common/base/codes/cellFilling.ts';
import { finish, type Steps } from '../../common/base/steps.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { cellsAStep } from '../sheet/worksheetMove.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { isFilteredOut, nextShownRow, shownRowsTo } from '../tables/filterRows.ts';
import { withinData } from '../view/dataEdges.ts';
import { addMonths, addWeekdays } from './dateSteps.ts';
import { fitLine, valueAt, withoutNoise } from './fitLine.ts';
import type { kwe_CSeriesSettings } from './kwe_CSeriesSettings.ts';
import { _mergeCells } from './rangeFill.ts';

/** A line that goes on: its numbers by their places, and the cells to fill. */
interface FilledLine {
  readonly filled: Range;
  readonly to: Range;
  /** The cells that get a value: a trend fits the present ones anew. */
  readonly changed: Range;
  readonly points: readonly { x: number; y: number }[];
  readonly xfs: CellXfs | null;
}

/**
 * The part of a line that goes on: from its first cell, where that is filled, else the last run of filled cells. Null for an
 * empty line. Rows that a filter hides are no part of it.
 */
export function _getFilledRange(ws: Worksheet, { c1, r1, c2, r2 }: Range, bVertical: boolean): Range | null {
  const places: number[] = [];
  ws.getRange3(r1, c1, r2, c2)._foreachNoEmpty((cell, row, col) => {
    if (!cell.isNullTextString() && !isFilteredOut(ws, row)) places.push(bVertical ? row : col);
  });
  const last = places.at(-1);
  if (last === undefined) return null;
  let first = places[0]!;
  const from = (place: number): number => (bVertical ? nextShownRow(ws, place) : place);
  if (first !== from(bVertical ? r1 : c1)) {
    let index = places.length - 1;
    while (index > 0 && from(places[index - 1]! + 1) === places[index]) index--;
    first = places[index]!;
  }
  return bVertical ? new Range(c1, first, c2, last) : new Range(first, r1, last, r2);
}

/** Fills the lines of a range with a series. */
export class CSerial {
  private readonly bVertical: boolean;
  /** The source, down to where the sheet's data end. */
  private readonly room: Range;

  constructor(
    private readonly settings: kwe_CSeriesSettings,
    private readonly ws: Worksheet,
    private readonly oFromRange: Range,
    /** The range that the series reaches with its own cells, which stay as they are then. */
    private readonly oActiveFillHandle: Range | null = null,
  ) {
    this.bVertical = settings.seriesIn === c_oKweSeriesInType.columns;
    this.room = withinData(ws, oFromRange);
  }

  /** The lines that begin with a number and have room to go on. */
  getFilledCells(): FilledLine[] {
    const { bVertical, ws, oFromRange: from, settings } = this;
    const lines: FilledLine[] = [];
    const used = ws.getRange3(from.r1, from.c1, from.r2, from.c2);
    const own = new Set<number>();
    used._foreachNoEmpty((_cell, row, col) => own.add(bVertical ? col : row));
    for (const line of [...own].sort((a, b) => a - b)) {
      const range = bVertical ? new Range(line, from.r1, line, from.r2) : new Range(from.c1, line, from.c2, line);
      const filled = _getFilledRange(ws, range, bVertical);
      if (!filled) continue;
      const points: { x: number; y: number }[] = [];
      let xfs: CellXfs | null = null;
      let [x, before] = [0, bVertical ? filled.r1 : filled.c1];
      ws.getRange3(filled.r1, filled.c1, filled.r2, filled.c2)._foreachNoEmpty((cell, row, col) => {
        if (isFilteredOut(ws, row)) return;
        const place = bVertical ? row : col;
        x += this.stepsTo(before, place);
        before = place;
        if (x === 0) xfs = cell.xfs;
        if (cell.getType() === CellValueType.Number && cell.number !== null) points.push({ x, y: cell.number });
      });
      if (points[0]?.x !== 0) continue;
      const to = this.initToRange(filled, points);
      const changed = to && settings.trend && !this.oActiveFillHandle ? filled.union(to) : to;
      if (to && changed) lines.push({ filled, to, changed, points, xfs });
      else if (!settings.trend) break;
    }
    return lines;
  }

  /** How many cells of a line there are between two places, without those that a filter hides. */
  private stepsTo(from: number, to: number): number {
    return this.bVertical ? shownRowsTo(this.ws, from, to) : to - from;
  }

  /**
   * Where a line goes on: to the end of the range, or as far as its last value asks for where the range has no room. A whole
   * column or row has no end of its own: without a last value, the line ends where the sheet's data do.
   */
  private initToRange(filled: Range, points: FilledLine['points']): Range | null {
    const { bVertical, ws, oFromRange: from, oActiveFillHandle: handle, settings } = this;
    const [first, last] = bVertical ? [filled.r1, filled.r2] : [filled.c1, filled.c2];
    if (handle) {
      const { c1, r1, c2, r2 } = filled;
      const isBackwards = bVertical ? handle.r1 < from.r1 : handle.c1 < from.c1;
      const [start, stop] = isBackwards
        ? bVertical
          ? [handle.r1, from.r1 - 1]
          : [handle.c1, from.c1 - 1]
        : [last + 1, bVertical ? handle.r2 : handle.c2];
      return bVertical ? new Range(c1, start, c2, stop) : new Range(start, r1, stop, r2);
    }
    const hasNoRoom = bVertical ? from.r1 === from.r2 : from.c1 === from.c2;
    const isOpen = bVertical ? from.r2 === gc_nMaxRow0 : from.c2 === gc_nMaxCol0;
    const size = last - first + 1;
    const isToValue = settings.stopValue !== null && (hasNoRoom || (isOpen && !settings.trend));
    const { r2, c2 } = this.room;
    const index = isToValue ? last - first + this.countSteps(last, points) : (bVertical ? r2 : c2) - first;
    // A trend fits the present values anew, even without room behind them.
    if (index < size) return settings.trend && size > 1 ? filled : null;
    return ws.getRange3(filled.r1, filled.c1, filled.r2, filled.c2).canPromote(false, bVertical, index)?.to ?? null;
  }

  /** How many cells behind the present ones it takes to come to the last value. */
  private countSteps(from: number, points: FilledLine['points']): number {
    const end = this.bVertical ? gc_nMaxRow0 : gc_nMaxCol0;
    const next = this.valuesFrom(points.at(-1)!.y, points[0]!.y);
    let last = from;
    while (last < end && next() !== null) last = this.bVertical ? nextShownRow(this.ws, last + 1) : last + 1;
    return Math.min(last, end) - from;
  }

  /** The values behind a number, until the series is at its end. */
  private valuesFrom(start: number, first: number): () => number | null {
    const { type, stepValue, stopValue, dateUnit } = this.settings;
    const isGrowth = type === c_oKweSeriesType.growth;
    let step = 0;
    let previous = start;
    const nextAt = (index: number): number => {
      if (isGrowth) return withoutNoise(previous * stepValue);
      if (type !== c_oKweSeriesType.date || dateUnit === c_oKweDateUnitType.day)
        return valueAt({ a0: start, a1: stepValue }, index);
      const count = Math.trunc(stepValue * index);
      if (dateUnit === c_oKweDateUnitType.weekday) return addWeekdays(start, count);
      return addMonths(start, dateUnit === c_oKweDateUnitType.year ? count * 12 : count, first);
    };
    return () => {
      const value = nextAt(++step);
      const isDate = type === c_oKweSeriesType.date;
      if (!Number.isFinite(value) || (isDate && value < 0)) return null;
      if (stopValue !== null) {
        // Values that change their sign are at the end when they are too large, whatever their sign.
        const [reached, end] = isGrowth && stepValue < 0 ? [Math.abs(value), Math.abs(stopValue)] : [value, stopValue];
        const from = isGrowth && stepValue < 0 ? Math.abs(previous) : previous;
        const isStill = reached === from && (!isDate || stepValue === 0);
        if (isStill || (reached >= from ? reached > end : reached < end)) return null;
      }
      previous = value;
      return value;
    };
  }

  exec(lines = this.getFilledCells()): void {
    const graph = this.ws.workbook.dependencyFormulas;
    graph.lockRecal();
    finish(this.fill(lines, this.ws));
    graph.unlockRecal();
    graph.calcTree();
  }

  /** Puts the values into the sheet, or into a draft for it. */
  *fill(lines: readonly FilledLine[], into: Worksheet): Steps {
    const { ws, settings, bVertical } = this;
    for (const { filled, to, changed, points, xfs } of lines) {
      const start = bVertical ? filled.r1 : filled.c1;
      const [begin, end] = bVertical ? [changed.r1, changed.r2] : [changed.c1, changed.c2];
      const next = settings.trend ? null : this.valuesFrom(points.at(-1)!.y, points[0]!.y);
      const isGrowth = settings.type === c_oKweSeriesType.growth;
      const fit = fitLine(isGrowth ? points.map(({ x, y }) => ({ x, y: Math.log(y) })) : points);
      const trendAt = (x: number): number => (isGrowth ? withoutNoise(Math.exp(fit.a0 + fit.a1 * x)) : valueAt(fit, x));
      let x = this.stepsTo(start, begin);
      for (let place = begin; place <= end; place++) {
        if (bVertical && isFilteredOut(ws, place)) continue;
        const value = next ? next() : trendAt(x++);
        if (value === null || !Number.isFinite(value)) break;
        const [row, col] = bVertical ? [place, filled.c1] : [filled.r1, place];
        into._getCell(row, col, (cell) => {
          cell.setStyle(xfs);
          cell.putValue(value);
        });
        if (place % cellsAStep === 0) yield;
      }
      if (!to.isEqual(filled))
        _mergeCells(
          ws.getRange3(filled.r1, filled.c1, filled.r2, filled.c2),
          into.getRange3(to.r1, to.c1, to.r2, to.c2),
        );
    }
  }
}
