import { c_oKweValAxUnits } from '../../base/codes/charts.ts';
import { c_oKweError } from '../../base/codes/editorNotices.ts';
import {
  historyitem_type_Axis,
  historyitem_type_BubbleChart,
  historyitem_type_RadarChart,
  historyitem_type_ValAx,
} from '../../base/codes/objectTypes.ts';
import type { DrawingDetails } from '../../format/interface/drawingProperties.ts';
import { oNumFormatCache } from '../../numbers/index.ts';
import type { kwe_CFormatCellsInfo } from '../../numbers/kwe_CFormatCellsInfo.ts';
import { type CAxisBase, CDispUnits, CScaling, CValAx } from '../model/axes.ts';
import { CChartSpace } from '../model/CChartSpace.ts';
import { ORIENTATION_MAX_MIN, ORIENTATION_MIN_MAX } from '../model/constants.ts';
import { CDLbl, CNumFmt } from '../model/texts.ts';
import { scatterKinds } from '../presets/placeSeries.ts';
import { setTitle, textOfTitle } from './chartSettings.ts';
import './chartCommands.ts';
import { applyLabels, type LabelDetails, readLabels } from './labelSettings.ts';
import { applySeries, hasCellsInHand, readSeries, type SeriesDetails, type SeriesTexts } from './seriesDetails.ts';

// What the dialog of a chart has beyond its panel: the labels at the points, and the axes.

/** How an axis shows its numbers. */
export class AxisNumberFormat {
  constructor(
    private code: string,
    private isLinked: boolean,
  ) {}

  getFormatCode(): string {
    return this.code;
  }
  putFormatCode(code: string): void {
    this.code = code;
  }
  /** Whether they look as in the cells that they come from. */
  getSourceLinked(): boolean {
    return this.isLinked;
  }
  putSourceLinked(isLinked: boolean): void {
    this.isLinked = isLinked;
  }
  getFormatCellsInfo(): kwe_CFormatCellsInfo {
    return oNumFormatCache.get(this.code).getTypeInfo();
  }
  copy(): AxisNumberFormat {
    return new AxisNumberFormat(this.code, this.isLinked);
  }
}

const usualBase = 10;
const noUnits = c_oKweValAxUnits.none;
function unitsOf(axis: CAxisBase): number {
  const { builtInUnit, custUnit } = (axis instanceof CValAx && axis.dispUnits) || {};
  return custUnit ? c_oKweValAxUnits.CUSTOM : (builtInUnit ?? noUnits);
}

/** An axis. Its limits and steps are null where it finds them itself. */
export class AxisDetails {
  readonly isHorizontal: boolean;
  /** It shows numbers rather than categories. */
  readonly hasNumbers: boolean;
  isShown: boolean;
  /** The lines across the plot: one of `c_oKweGridLinesSettings`. */
  gridlines: number;
  title: string;
  min: number | null;
  max: number | null;
  majorUnit: number | null;
  /** Each step is ten times the one before it. */
  isLogarithmic: boolean;
  /** Files can say of it that it runs backwards. */
  readonly canReverse: boolean;
  isReversed: boolean;
  /** What its numbers are counted in: one of `c_oKweValAxUnits`. */
  units: number;
  numFmt: AxisNumberFormat;

  constructor(axis: CAxisBase) {
    this.isHorizontal = axis.isHorizontal();
    this.hasNumbers = axis.getObjectType() === historyitem_type_ValAx;
    this.isShown = !axis.bDelete;
    this.gridlines = axis.getGridlinesSetting();
    this.title = textOfTitle(axis.title);
    this.min = axis.scaling?.min ?? null;
    this.max = axis.scaling?.max ?? null;
    this.majorUnit = axis instanceof CValAx ? axis.majorUnit : null;
    this.isLogarithmic = (axis.scaling?.logBase ?? null) !== null;
    this.canReverse = axis.getObjectType() !== historyitem_type_Axis;
    this.isReversed = axis.isReversed();
    this.units = unitsOf(axis);
    this.numFmt = new AxisNumberFormat(axis.getFormatCode(), axis.numFmt?.sourceLinked ?? true);
  }

  getNumFmt(): AxisNumberFormat {
    return this.numFmt;
  }
}

function applyAxis(space: CChartSpace, axis: CAxisBase, wanted: AxisDetails): void {
  const now = new AxisDetails(axis);
  const { isShown, gridlines, title, min, max, majorUnit, numFmt, isLogarithmic, isReversed, units } = wanted;
  if (isShown !== now.isShown) axis.setDelete(!isShown);
  if (gridlines !== now.gridlines) axis.setGridlinesSetting(gridlines);
  if (title !== now.title) setTitle(space, axis, title);
  if (!axis.scaling) axis.setScaling(new CScaling());
  const scaling = axis.scaling!;
  if (min !== now.min) scaling.setMin(min);
  if (max !== now.max) scaling.setMax(max);
  if (isLogarithmic !== now.isLogarithmic) scaling.setLogBase(isLogarithmic ? usualBase : null);
  if (isReversed !== now.isReversed) scaling.setOrientation(isReversed ? ORIENTATION_MAX_MIN : ORIENTATION_MIN_MAX);
  if (axis instanceof CValAx && units !== now.units) {
    const counted = new CDispUnits();
    counted.setBuiltInUnit(units);
    counted.setDispUnitsLbl(new CDLbl());
    axis.setDispUnits(units === noUnits ? null : counted);
  }
  if (axis instanceof CValAx && majorUnit !== now.majorUnit) axis.setMajorUnit(majorUnit);
  const isLinked = numFmt.getSourceLinked();
  if (isLinked === now.numFmt.getSourceLinked() && numFmt.getFormatCode() === now.numFmt.getFormatCode()) return;
  const format = new CNumFmt();
  format.setFormatCode(numFmt.getFormatCode());
  format.setSourceLinked(isLinked);
  axis.setNumFmt(format);
}

/** The values as a table under the plot. */
export interface TableDetails {
  isShown: boolean;
  /** Whether the colours of the series stand beside their names. */
  hasKeys: boolean;
}
function readTable(space: CChartSpace): TableDetails {
  const table = space.chart?.plotArea?.dTable;
  return { isShown: Boolean(table), hasKeys: table?.showKeys !== false };
}
/** All of that of one chart. What was changed in it is applied to the chart. */
export class ChartDetails implements DrawingDetails {
  labels: LabelDetails;
  readonly axes: AxisDetails[];
  /** Where labels can stand in this kind of chart. */
  readonly labelPositions: readonly number[];
  /** Slices are parts of a whole. */
  readonly hasShares: boolean;
  readonly series: SeriesDetails[];
  /** Whether there can be other series: those in texts and on slides come from the data that the chart brings along. */
  readonly canAddSeries: boolean;
  readonly table: TableDetails;
  /** Whether the values can stand in a table: they do where there are categories beside each other. */
  readonly canHaveTable: boolean;
  private readonly hasBubbles: boolean;
  private formatsBefore: readonly AxisNumberFormat[] | null = null;

  constructor(private readonly space: CChartSpace) {
    const plotArea = space.chart?.plotArea;
    this.labels = readLabels(space);
    this.axes = (plotArea?.axId ?? []).map((axis) => new AxisDetails(axis));
    this.labelPositions = plotArea?.charts[0]?.getPossibleDLblsPosition() ?? [];
    this.hasShares = plotArea?.axId.length === 0;
    this.series = readSeries(space);
    this.canAddSeries = hasCellsInHand(space);
    this.table = readTable(space);
    const isRadar = plotArea?.charts.some((chart) => chart.getObjectType() === historyitem_type_RadarChart);
    this.hasBubbles = plotArea?.charts[0]?.getObjectType() === historyitem_type_BubbleChart;
    this.canHaveTable = !isRadar && !space.isChartEx() && (plotArea?.getAxisByTypes().catAx.length ?? 0) > 0;
  }

  /** Why a series can't take a text for one of its parts: one of the error numbers, or `No`. */
  checkText(name: keyof SeriesTexts, text: string): number {
    const [model] = this.space.getAllSeries();
    const check = {
      name: 'kwe_IsValidName',
      values: 'kwe_IsValidValues',
      categories: 'kwe_IsValidXValues',
      errors: 'kwe_IsValidValues',
    } as const;
    return model?.[check[name]](text) ?? c_oKweError.ID.DataRangeError;
  }
  /** What a series is called that takes a text for its name. */
  nameOf(text: string): string {
    return this.space.getAllSeries()[0]?.readName(text) ?? '';
  }

  /** Says what stands along the axis for a series. Points have places of their own; all others share theirs. */
  setCategories(series: SeriesDetails, categories: string): void {
    const arePoints = ({ kind }: SeriesDetails): boolean =>
      kind === null ? this.hasBubbles : scatterKinds.includes(kind);
    for (const one of arePoints(series) ? [series] : this.series.filter((other) => !arePoints(other)))
      if (one.texts) one.texts = { ...one.texts, categories };
  }

  /** Another series, at the end. It comes into the chart when it has been told what to show. */
  addSeries(): SeriesDetails {
    const model = this.series.at(-1)!;
    const series: SeriesDetails = {
      ...model,
      idx: Math.min(0, ...this.series.map(({ idx }) => idx)) - 1,
      name: '',
      texts: { name: '', values: '', categories: model.texts?.categories ?? '', errors: '' },
      isShown: true,
      trendline: null,
      errorBars: null,
    };
    this.series.push(series);
    return series;
  }

  // An edit of what the axes show, within that of the chart: it is kept, or all is as before.

  startEditData(): void {
    this.formatsBefore = this.axes.map(({ numFmt }) => numFmt.copy());
  }
  endEditData(): void {
    this.formatsBefore = null;
  }
  cancelEditData(): void {
    for (const [index, format] of (this.formatsBefore ?? []).entries()) this.axes[index]!.numFmt = format;
    this.formatsBefore = null;
  }

  applyTo(drawing: object): void {
    if (!(drawing instanceof CChartSpace)) return;
    const now = readLabels(drawing);
    const names = Object.keys(now) as (keyof LabelDetails)[];
    if (names.some((name) => now[name] !== this.labels[name])) applyLabels(drawing, this.labels);
    const table = readTable(drawing);
    if (table.isShown !== this.table.isShown || table.hasKeys !== this.table.hasKeys)
      drawing.showDataTable(this.table.isShown, this.table.hasKeys);
    const axes = drawing.chart?.plotArea?.axId.slice() ?? [];
    for (const [index, axis] of axes.entries()) if (this.axes[index]) applyAxis(drawing, axis, this.axes[index]);
    applySeries(drawing, this.series);
  }
}
