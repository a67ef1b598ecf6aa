/*
 * Builds the parts that a new chart starts with: a view with depth, a column chart, number formats
 * taken from cells, and axes with their defaults. Each axis passes through begin, which gives it
 * an id from a shared counter and the common settings. Axes made in pairs then go through crossed,
 * so that both know each other. Nothing is put into a plot area here: the caller gets the objects
 * and places them.
 */
import { c_oKweTickLabelsPos, c_oKweTickMark } from '../../base/codes/charts.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { type CAxisBase, CCatAx, CDateAx, CScaling, CSerAx, CValAx } from './axes.ts';
import { Ax_Counter } from './CPlotArea.ts';
import {
  AX_POS_B,
  AX_POS_L,
  BAR_DIR_COL,
  BAR_GROUPING_PERCENT_STACKED,
  BAR_GROUPING_STACKED,
  BAR_SHAPE_BOX,
  CROSS_BETWEEN_BETWEEN,
  CROSSES_AUTO_ZERO,
  LBL_ALG_CTR,
  ORIENTATION_MIN_MAX,
} from './constants.ts';
import { formatOf } from './data.ts';
import { CView3d } from './formats.ts';
import type { SourceSeries } from './series.ts';
import { CNumFmt } from './texts.ts';
import { CBarChart } from './typedCharts.ts';

// The parts of new charts.

const general = 'General';

/**
 * An argument that is missing or null leaves its field unset. The flag is tested for its type and
 * not for truth, so false is set just as true is.
 */
export function CreateView3d(
  rotX?: number | null,
  rotY?: number | null,
  rAngAx?: boolean | null,
  depthPercent?: number | null,
): CView3d {
  const view = new CView3d();
  if (isRealNumber(rotX)) view.setRotX(rotX);
  if (isRealNumber(rotY)) view.setRotY(rotY);
  if (typeof rAngAx === 'boolean') view.setRAngAx(rAngAx);
  if (isRealNumber(depthPercent)) view.setDepthPercent(depthPercent);
  return view;
}

/** The format of the first of the numbers that the chart shows. */
export const GetNumFormatFromSeries = (series: readonly SourceSeries[]): string =>
  formatOf(series[0]?.Val.NumCache ?? []) || general;

/** A format that comes from the data. */
export function sourceFormat(code: string): CNumFmt {
  const format = new CNumFmt();
  format.setFormatCode(code);
  format.setSourceLinked(true);
  return format;
}

/** An axis shows its categories as the first of their cells does. */
export function FillCatAxNumFormat(axis: CAxisBase | null | undefined, series: readonly SourceSeries[]): void {
  // Only the first series counts, and in it the first cell that is not blank: for null, then a
  // cell with 0.00, the code is 0.00. If that cell has no format, later ones are not asked and the
  // axis stays as it is.
  const code = formatOf(series[0]?.Cat?.NumCache ?? []);
  if (axis && code) axis.setNumFmt(sourceFormat(code));
}

export function CreateTypedBarChart(grouping: number, is3D = false): CBarChart {
  const chart = new CBarChart();
  if (is3D) chart.set3D(true);
  chart.setBarDir(BAR_DIR_COL);
  chart.setGrouping(grouping);
  chart.setVaryColors(false);
  chart.setGapWidth(150);
  // Stacked bars need a full overlap to stand in one column; without it the pieces of a stack
  // would be shifted sideways. Other groupings leave the overlap unset.
  if (grouping === BAR_GROUPING_STACKED || grouping === BAR_GROUPING_PERCENT_STACKED) chart.setOverlap(100);
  if (is3D) chart.setShape(BAR_SHAPE_BOX);
  return chart;
}

// Axes

/** Gives an axis what all new ones have. */
function begin<Axis extends CAxisBase>(axis: Axis, position: number): Axis {
  // Counted up before use, so the next axis made gets another id.
  axis.setAxId(++Ax_Counter.GLOBAL_AX_ID_COUNTER);
  const scaling = new CScaling();
  scaling.setOrientation(ORIENTATION_MIN_MAX);
  axis.setScaling(scaling);
  axis.setDelete(false);
  axis.setAxPos(position);
  axis.setMajorTickMark(c_oKweTickMark.TICK_MARK_OUT);
  axis.setMinorTickMark(c_oKweTickMark.TICK_MARK_NONE);
  axis.setTickLblPos(c_oKweTickLabelsPos.TICK_LABEL_POSITION_NEXT_TO);
  axis.setCrosses(CROSSES_AUTO_ZERO);
  return axis;
}

/** The axis of numbers has lines across the plot. */
function verticalAxis(code: string): CValAx {
  const axis = begin(new CValAx(), AX_POS_L);
  axis.setMajorGridlines(new CSpPr());
  axis.setNumFmt(sourceFormat(code));
  axis.setCrossBetween(CROSS_BETWEEN_BETWEEN);
  return axis;
}

/** Two axes that cross each other. */
export interface AxisPair<Horizontal extends CAxisBase> {
  readonly catAx: Horizontal;
  readonly valAx: CValAx;
}
function crossed<Horizontal extends CAxisBase>(catAx: Horizontal, valAx: CValAx): AxisPair<Horizontal> {
  catAx.setCrossAx(valAx);
  valAx.setCrossAx(catAx);
  return { catAx, valAx };
}

export function CreateDefaultAxes(code: string): AxisPair<CCatAx> {
  const axis = begin(new CCatAx(), AX_POS_B);
  axis.setAuto(true);
  axis.setLblAlgn(LBL_ALG_CTR);
  axis.setLblOffset(100);
  axis.setNoMultiLvlLbl(false);
  return crossed(axis, verticalAxis(code));
}

/** The same for days, months or years. */
export function CreateDateAxes(code: string): AxisPair<CDateAx> {
  const axis = begin(new CDateAx(), AX_POS_B);
  axis.setAuto(true);
  axis.setLblOffset(100);
  return crossed(axis, verticalAxis(code));
}

/**
 * Both axes are of numbers. Only the left one gets gridlines, a number format and a crossing mode;
 * the bottom one has just what begin gives.
 */
export const CreateScatterAxis = (): AxisPair<CValAx> => crossed(begin(new CValAx(), AX_POS_B), verticalAxis(general));

/** The axis along which the series stand one behind the other. */
export function CreateSeriesAxis(crossed: CAxisBase): CSerAx {
  // The link goes one way: the given axis is not changed and keeps the partner it has. Inside this
  // function the parameter hides the helper of the same name.
  const axis = begin(new CSerAx(), AX_POS_B);
  axis.setCrossAx(crossed);
  return axis;
}
