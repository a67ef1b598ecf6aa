import { c_oKweTickLabelsPos, c_oKweTickMark, c_oKweValAxUnits } from '../../base/codes/charts.ts';
import {
  historyitem_type_BubbleChart,
  historyitem_type_DateAx,
  historyitem_type_RadarChart,
  historyitem_type_ScatterChart,
  historyitem_type_ValAx,
} from '../../base/codes/objectTypes.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import { oNumFormatCache } from '../../numbers/formatCache.ts';
import type { CAxisBase, CCatAx, CDateAx, CValAx } from '../model/axes.ts';
import { CROSS_BETWEEN_MID_CAT, CROSSES_MAX, CROSSES_MIN } from '../model/constants.ts';
import type { CCat } from '../model/data.ts';
import type { CAxis, CAxisUnitsLabel } from '../model/extendedSeries.ts';

import type { CSeriesBase } from '../model/series.ts';
import type { CDLbl } from '../model/texts.ts';
import { DateSteps } from './dateSteps.ts';
import { overlayRange } from './overlayReach.ts';
import type { PlottedChart } from './PlottedChart.ts';
import {
  _getArrayDataValues,
  _getLogArray,
  _getNextStep,
  _getTrueMinMax,
  _roundValue,
  leastSpacing,
  mostTicks,
  niceStep,
  type Range,
  type ScaleRule,
} from './valueScaling.ts';

const pixelsPerMM = 96 / 25.4;
const mostSteps = 10;
const percent = 100;
/** Marks that are closer together, in millimetres, would run into one. */
const closestMarks = 0.8;
const general = 'General';

/** What an axis with units of its own counts in. */
const unitSizes: Readonly<Record<number, number>> = {
  [c_oKweValAxUnits.HUNDREDS]: 1e2,
  [c_oKweValAxUnits.THOUSANDS]: 1e3,
  [c_oKweValAxUnits.TEN_THOUSANDS]: 1e4,
  [c_oKweValAxUnits.HUNDRED_THOUSANDS]: 1e5,
  [c_oKweValAxUnits.MILLIONS]: 1e6,
  [c_oKweValAxUnits.TEN_MILLIONS]: 1e7,
  [c_oKweValAxUnits.HUNDRED_MILLIONS]: 1e8,
  [c_oKweValAxUnits.BILLIONS]: 1e9,
  [c_oKweValAxUnits.TRILLIONS]: 1e12,
};

/** What the numbers along an axis are counted in, and what says so beside it. */
export function unitsOf(axis: CAxisBase): {
  readonly unit: number;
  readonly size: number;
  readonly label: CDLbl | CAxisUnitsLabel | null;
} {
  const { units } = axis as CAxis;
  const { builtInUnit, custUnit, dispUnitsLbl } = (axis as CValAx).dispUnits ?? {};
  const unit = builtInUnit ?? units?.unit ?? c_oKweValAxUnits.none;
  return { unit, size: custUnit || unitSizes[unit] || 1, label: dispUnitsLbl ?? units?.unitsLabel ?? null };
}

const mostAhead = 1000;
const withPoints = [historyitem_type_ScatterChart, historyitem_type_BubbleChart];
const areOfPoints = (charts: readonly PlottedChart[]): boolean =>
  charts.length > 0 && charts.every(({ chart }) => withPoints.includes(chart.getObjectType()));

/** A place along an axis that is marked, and what is written there. */
export interface AxisMark {
  readonly value: number;
  readonly text: string;
}

/** Neighbouring categories that belong together, and what they are called. */
export interface CategoryGroup {
  readonly first: number;
  readonly last: number;
  readonly text: string;
}

/** The groups of categories; or the values of a series, which the table under a plot shows with its name. */
export interface CategoryLevel {
  readonly groups: readonly CategoryGroup[];
  readonly name: string | null;
  readonly series?: CSeriesBase;
}

/** The names of the categories, then those of their groups, from the innermost on. */
function levelsOf(source: CCat | null, count: number): string[][] {
  const levels = source?.getLevels();
  if (!levels) return source ? [source.getValues(count)] : [];
  return (levels.multiLvlStrCache?.lvl ?? []).map((level) =>
    Array.from({ length: count }, (_, index) => level.getPtByIndex(index)?.val ?? ''),
  );
}

/**
 * The groups of categories, level by level from the innermost on. A name holds for its category and for those behind it, up to
 * the next name, or to the next one of a level further out.
 */
function groupsOf(levels: readonly (readonly string[])[]): CategoryGroup[][] {
  const borders = new Set([0]);
  const found = levels.toReversed().map((names) => {
    for (const [index, name] of names.entries()) if (name) borders.add(index);
    const starts = [...borders].sort((one, other) => one - other);
    return starts.map((first, at) => ({
      first,
      last: (starts[at + 1] ?? names.length) - 1,
      text: names[first] ?? '',
    }));
  });
  return found.reverse();
}

/** One axis with its scale. The values of a category axis are the places of its categories, from 0 on. */
export class ChartAxis {
  readonly axis: CAxisBase;
  readonly charts: readonly PlottedChart[];
  readonly isValues: boolean;
  readonly isHorizontal: boolean;
  readonly isRadar: boolean;
  /** How many categories there are. */
  count = 0;
  /** Categories have room around their place; without it the first one and the last one lie on the edges. */
  isBetween = true;
  range: Range = { min: 0, max: 1 };
  logBase: number | null = null;
  marks: AxisMark[] = [];
  /** The marks whose labels have room. */
  named: readonly number[] = [];
  /** The categories are numbers, such as dates, as their format writes them. */
  isOfNumbers = false;
  private minorValues: number[] = [];
  /** What stands under the names of the categories, level by level. */
  levels: CategoryLevel[] = [];
  /** Where the least and the greatest value lie, in millimetres. */
  from = 0;
  to = 0;
  private dates: DateSteps | null = null;

  constructor(
    axis: CAxisBase,
    charts: readonly PlottedChart[],
    isHorizontal = axis.isHorizontal(),
    // Points have values along both axes, also where a file calls one of them an axis of categories.
    isValues = axis.getObjectType() === historyitem_type_ValAx || areOfPoints(charts),
  ) {
    this.axis = axis;
    this.charts = charts;
    this.isHorizontal = isHorizontal;
    this.isValues = isValues;
    this.isRadar = charts.some(({ chart }) => chart.getObjectType() === historyitem_type_RadarChart);
  }

  /** Puts the axis between two places, and finds what is marked along it when it is seen in a length. */
  lay(low: number, high: number, seen = Math.abs(high - low)): void {
    [this.from, this.to] = this.axis.isReversed() ? [high, low] : [low, high];
    if (this.isValues) this.scaleValues(seen);
    else this.listCategories();
  }

  // Values

  protected userLimit(name: 'min' | 'max'): number | null {
    const limit = this.axis.scaling?.[name];
    return isRealNumber(limit) ? _roundValue(limit) * (this.isPercent ? percent : 1) : null;
  }

  protected get isPercent(): boolean {
    return this.charts.length > 0 && this.charts.every(({ subType }) => subType === 'stackedPer');
  }

  protected dataRange(): Range | null {
    const ranges = this.charts.flatMap((plotted) => {
      const hasPlaces = withPoints.includes(plotted.chart.getObjectType());
      if (!hasPlaces || !this.isHorizontal)
        return [plotted.extremes() ?? [], overlayRange(plotted, hasPlaces) ?? []].flat();
      const all = plotted.series.flatMap((one) => plotted.firstCoordinates(one)).filter(isRealNumber);
      if (!all.length) return [];
      const places = { min: all.reduce((a, b) => Math.min(a, b)), max: all.reduce((a, b) => Math.max(a, b)) };
      return [places, overlayRange(plotted, true, true) ?? []].flat();
    });
    if (!ranges.length) return null;
    return { min: Math.min(...ranges.map(({ min }) => min)), max: Math.max(...ranges.map(({ max }) => max)) };
  }

  private scaleValues(length: number): void {
    const { scaling } = this.axis;
    const [userMin, userMax] = [this.userLimit('min'), this.userLimit('max')];
    const data = this.dataRange() ?? { min: 0, max: 1 };
    this.logBase = isRealNumber(scaling?.logBase) ? Math.max(2, scaling.logBase) : null;
    const values = this.logBase
      ? _getLogArray(data.min, data.max, this.logBase, userMin, userMax)
      : this.evenValues(data, userMin, userMax, length);
    const min = this.logBase ? values[0]! : (userMin ?? values[0]!);
    const end = this.logBase ? values.at(-1)! : (userMax ?? values.at(-1)!);
    const max = end > min ? end : min + 1;
    this.range = { min, max };
    const slack = (max - min) * 1e-9;
    const format = this.numberFormat();
    this.marks = values
      .filter((value) => value >= min - slack && value <= max + slack)
      .map((value) => ({ value: _roundValue(value), text: format(_roundValue(value)) }));
    this.minorValues = this.findMinorMarks(values);
  }

  protected get majorUnit(): number | null {
    return (this.axis as CValAx).majorUnit;
  }

  private evenValues(data: Range, userMin: number | null, userMax: number | null, length: number): number[] {
    const { isPercent, isRadar } = this;
    const rule: ScaleRule = { isPercent, isRadar, is3D: this.axis.getPlotArea()?.is3dChart() ?? false };
    const found = _getTrueMinMax(data.min, data.max, isPercent, areOfPoints(this.charts), userMax);
    const range = { min: userMin ?? found.min, max: userMax ?? found.max };
    if (!(range.max > range.min)) range.max = range.min + 1;
    const span = range.max - range.min;
    const given = (this.majorUnit ?? 0) * (isPercent ? percent : 1);
    // Steps that were right for smaller numbers would end before the greatest one.
    const hasOwnStep = given > 0 && span / given < mostTicks - 1;
    let step = hasOwnStep ? given : niceStep(span / mostSteps);
    // A greatest number of one's own ends the axis, be it no full step: people count up, from 0 most often.
    const isCut = userMin === null && userMax !== null && userMax > range.min;
    const firstOf = (size: number): number | null =>
      isCut ? Math.floor(_roundValue(range.min / size)) * size : userMin;
    // Numbers at the edge of what can be counted have no steps between them.
    const valuesOf = (size: number): number[] =>
      _getArrayDataValues(size, range, firstOf(size), userMax, rule) ?? [range.min, range.max];
    let values = valuesOf(step);
    if (hasOwnStep) return values;
    // The lines of the grid keep a distance from each other, and labels that lie side by side need more.
    const widest = this.isHorizontal
      ? 4 * Math.max(...values.map((value) => String(_roundValue(value)).length)) + 12
      : 0;
    // Larger steps than the greatest number leave as many lines as there are.
    const greatest = Math.max(Math.abs(range.min), Math.abs(range.max));
    while (values.length > 2 && step <= greatest) {
      const spacing = Math.round((length * pixelsPerMM) / (values.length - 1));
      if (spacing > Math.max(leastSpacing(values.length), widest)) break;
      step = _getNextStep(step);
      values = valuesOf(step);
    }
    return values;
  }

  private get hasMinorMarks(): boolean {
    const { minorGridlines, minorTickMark } = this.axis;
    return Boolean(minorGridlines) || (minorTickMark !== null && minorTickMark !== c_oKweTickMark.TICK_MARK_NONE);
  }

  private findMinorMarks(values: readonly number[]): number[] {
    const [first, second] = values;
    if (first === undefined || second === undefined || !this.hasMinorMarks) return [];
    const { min, max } = this.range;
    if (this.logBase)
      return values.flatMap((value) =>
        Array.from({ length: Math.floor(this.logBase!) - 2 }, (_, index) => value * (index + 2)).filter(
          (at) => at < max,
        ),
      );
    const { minorUnit } = this.axis as CValAx;
    const major = second - first;
    const step = isRealNumber(minorUnit) && minorUnit > 0 && minorUnit < major ? minorUnit : major / 5;
    const count = Math.min(600, Math.floor((max - min) / step + 1e-9));
    return Array.from({ length: count + 1 }, (_, index) => min + index * step);
  }

  private numberFormat(): (value: number) => string {
    const { axis, isPercent } = this;
    const { numFmt } = axis;
    // The cells tell how numbers are written, not shares of a whole.
    const isOwn = numFmt !== null && !numFmt.sourceLinked && (numFmt.formatCode || general) !== general;
    const format = oNumFormatCache.get(isPercent && !isOwn ? '0%' : axis.getFormatCode());
    const { size } = unitsOf(axis);
    return (value) => format.formatToChart(_roundValue((isPercent ? value / percent : value) / size));
  }

  // Categories

  /** The charts whose points stand at categories: others only share the axis with them. */
  private get categoryCharts(): readonly PlottedChart[] {
    const own = this.charts.filter(({ chart }) => !withPoints.includes(chart.getObjectType()));
    return own.length ? own : this.charts;
  }

  protected listCategories(): void {
    const points = Math.max(1, ...this.categoryCharts.map(({ ptCount }) => ptCount));
    const crossing = this.axis.crossAx as CValAx | null;
    const hasTable = this.isHorizontal && Boolean(this.axis.getPlotArea()?.dTable);
    // The columns of a table lie under the plot, all of them.
    this.isBetween = (hasTable || crossing?.crossBetween !== CROSS_BETWEEN_MID_CAT) && !this.isRadar;
    const source = this.categorySource();
    const numbers = source?.getNumbers() ?? null;
    this.isOfNumbers = numbers !== null;
    // Around a net, days stand as evenly as other names.
    const isDates = this.axis.getObjectType() === historyitem_type_DateAx && numbers !== null && !this.isRadar;
    // Forecasts run on over empty places, which all charts of the plot have.
    const lines = (this.axis.getPlotArea()?.getAllSeries() ?? []).flatMap(({ trendlines }) => trendlines);
    const farthest = (side: 'forward' | 'backward'): number =>
      Math.min(mostAhead, Math.ceil(lines.reduce((most, line) => Math.max(most, line[side] ?? 0), 0)));
    const ahead = farthest('forward');
    this.dates = isDates ? new DateSteps(this.axis, numbers, { behind: farthest('backward'), ahead }) : null;
    const start = this.dates?.from ?? 0;
    if (this.dates) {
      const format = oNumFormatCache.get(this.categoryFormat(numbers!.formatCode));
      this.count = this.dates.to - start + 1;
      this.marks = this.dates.marks().map(({ value, date }) => ({ value, text: format.formatToChart(date) }));
    } else {
      this.count = points + ahead;
      const { numFmt } = this.axis;
      const own = numbers && numFmt && !numFmt.sourceLinked ? oNumFormatCache.get(numFmt.formatCode || general) : null;
      const [names = [], ...outer] = this.levelsOf(source, points);
      this.levels = groupsOf(outer).map((groups) => ({ name: null, groups }));
      if (this.isHorizontal && this.axis.getPlotArea()?.dTable) this.levels.push(...this.tableRows());
      this.marks = Array.from({ length: points }, (_, value) => {
        const number = own ? numbers!.getPtByIndex(value)?.val : null;
        const name = isRealNumber(number) ? own!.formatToChart(number) : names[value];
        return { value, text: name ?? (names.length ? '' : String(value + 1)) };
      });
    }
    this.range = this.isBetween
      ? { min: start - 0.5, max: start + this.count - 0.5 }
      : { min: start, max: start + Math.max(1, this.count - 1) };
  }

  /** People can have the names of all levels in one line. */
  private levelsOf(source: CCat | null, count: number): string[][] {
    const levels = levelsOf(source, count);
    if (levels.length < 2 || !(this.axis as CCatAx).noMultiLvlLbl) return levels;
    const [names, ...outer] = levels;
    const groups = groupsOf(outer).reverse();
    const above = (index: number): string[] =>
      groups.map((level) => level.find(({ last }) => last >= index)?.text ?? '');
    return [names!.map((name, index) => [...above(index), name].filter(Boolean).join(' '))];
  }

  /** The categories of the first series that names any. */
  private categorySource(): CCat | null {
    const all = this.categoryCharts
      .flatMap(({ series }) => series)
      .sort((one, other) => (one.idx ?? 0) - (other.idx ?? 0));
    const sources = all.map((series) => series.getCategories()).filter((source) => source !== null);
    return sources.find((source) => source.getLit()?.pts.length) ?? null;
  }

  private tableRows(): CategoryLevel[] {
    const count = Math.max(0, ...this.charts.map(({ ptCount }) => ptCount));
    const all =
      this.axis.getPlotArea()?.charts.flatMap(({ series }) => series.filter(({ isHidden }) => !isHidden)) ?? [];
    const textsOf = (series: CSeriesBase): string[] => {
      const lit = series.getValLit();
      const format = series.getValSourceNumFormat() || general;
      return Array.from({ length: count }, (_, index) => {
        const { val = null, formatCode } = lit?.getPtByIndex(index) ?? {};
        return val === null ? '' : oNumFormatCache.get(formatCode || format).formatToChart(val);
      });
    };
    return all
      .sort((one, other) => (one.order ?? 0) - (other.order ?? 0))
      .map((one) => ({
        name: one.getSeriesName(),
        series: one,
        groups: textsOf(one).map((text, at) => ({ first: at, last: at, text })),
      }));
  }

  private categoryFormat(source: string | null): string {
    const { numFmt } = this.axis;
    return (numFmt && !numFmt.sourceLinked ? numFmt.formatCode : source) || general;
  }

  /** The place of a point along the axis. */
  category(index: number): number {
    return this.dates ? this.dates.place(index) : index;
  }

  /** An axis of days may begin later than the points, or end before them. */
  hasPlaceFor(index: number): boolean {
    const at = this.category(index);
    return at >= this.range.min && at <= this.range.max;
  }

  /** Points in the order of their places: a file may name days in any other. */
  inOrder(count: number): number[] {
    const all = Array.from({ length: count }, (_, index) => index);
    return this.dates ? all.sort((one, other) => this.category(one) - this.category(other)) : all;
  }

  /** The room that one category has, in millimetres. */
  get slot(): number {
    return Math.abs(this.to - this.from) / (this.range.max - this.range.min);
  }

  /** The names are the head of the table below the plot. */
  get isOverTable(): boolean {
    return this.levels.some(({ name }) => name !== null);
  }

  /** The labels stand beside the plot, wherever the line of the axis crosses it. */
  get isLabelledLow(): boolean {
    return this.isOverTable || this.axis.tickLblPos === c_oKweTickLabelsPos.TICK_LABEL_POSITION_LOW;
  }

  get isDaily(): boolean {
    return this.dates?.isDaily === true;
  }
  /** Every how many categories have a label where the file says so. */
  get ownSkip(): number | null {
    return (this.axis as CCatAx).tickLblSkip || null;
  }
  /** The lines between categories, and the marks there. */
  get borders(): number[] {
    if (this.isValues) return this.marks.map(({ value }) => value);
    if (this.dates) return this.bordersOfDates();
    const skip = (this.axis as CCatAx).tickMarkSkip || Math.max(1, Math.ceil(closestMarks / this.slot));
    const count = this.isBetween ? this.count + 1 : this.count;
    const first = this.isBetween ? -0.5 : 0;
    return Array.from({ length: Math.ceil(count / skip) }, (_, index) => first + index * skip);
  }

  /** Days are marked where they are named, or as people want it: not each has room for a line. */
  private bordersOfDates(): number[] {
    const { from, marks, named, range, to } = this;
    const skip = Math.max(1, Math.ceil((closestMarks * marks.length) / Math.abs(to - from)));
    const isAsNamed = named.length > 0 && !(this.axis as CDateAx).majorUnit;
    const shown = isAsNamed ? named : marks.flatMap(({ value }, index) => (index % skip ? [] : value));
    const [last = 0, before = last - 1] = [shown.at(-1), shown.at(-2)];
    const half = this.isBetween ? 0.5 : 0;
    return [...shown, 2 * last - before].map((value) => value - half).filter((value) => value <= range.max);
  }

  get minorMarks(): number[] {
    if (this.isValues || !this.hasMinorMarks) return this.minorValues;
    const { borders } = this;
    return borders.slice(1).map((border, at) => (border + borders[at]!) / 2);
  }

  // Places

  place(value: number): number {
    const { min, max } = this.range;
    const { from, to, logBase } = this;
    if (!logBase) return from + ((value - min) / (max - min)) * (to - from);
    const share = value > 0 ? Math.log(value / min) / Math.log(max / min) : 0;
    return from + share * (to - from);
  }

  /** The value at a place. */
  valueAt(place: number): number {
    const { min, max } = this.range;
    const share = (place - this.from) / (this.to - this.from);
    return this.logBase ? min * (max / min) ** share : min + share * (max - min);
  }

  /** The place, held between the ends of the axis. */
  placeWithin(value: number): number {
    return this.place(Math.min(this.range.max, Math.max(this.range.min, value)));
  }

  /** From where bars grow: where the other axis crosses this one. */
  get base(): number {
    return this.placeWithin(this.crossing(this.axis.crossAx));
  }

  /** The axis that this one stands at; one that stands at none, or is the only one, is put to its side of the plot. */
  get crossAx(): CAxisBase | null {
    const { crossAx } = this.axis;
    return crossAx === this.axis ? null : crossAx;
  }

  /** The edge of a category, given as its number or as its day, or its middle where nothing is between them. */
  private before(category: number): number {
    return (this.dates?.stepOf(category) ?? category - 1) - (this.isBetween ? 0.5 : 0);
  }

  /** The value at which another axis crosses this one. */
  crossing(other: CAxisBase | null): number {
    const { min, max } = this.range;
    if (!other) return min;
    if (isRealNumber(other.crossesAt)) {
      const at = this.isValues ? other.crossesAt * (this.isPercent ? percent : 1) : this.before(other.crossesAt);
      return Math.min(max, Math.max(min, at));
    }
    if (other.crosses === CROSSES_MAX) return max;
    if (other.crosses === CROSSES_MIN || !this.isValues) return min;
    return Math.min(max, Math.max(min, 0));
  }

  get isLabelled(): boolean {
    return !this.axis.bDelete && this.axis.tickLblPos !== c_oKweTickLabelsPos.TICK_LABEL_POSITION_NONE;
  }
}
