import { chartChanges } from '../../base/codes/chartChanges.ts';
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import {
  historyitem_type_AreaChart,
  historyitem_type_BarChart,
  historyitem_type_CatAx,
  historyitem_type_DateAx,
  historyitem_type_LineChart,
  historyitem_type_PieChart,
  historyitem_type_PlotArea,
  historyitem_type_SerAx,
  historyitem_type_SurfaceChart,
  historyitem_type_ValAx,
} from '../../base/codes/objectTypes.ts';
import type { IdMap } from '../../format/base/CBaseObject.ts';
import { ownedObject } from '../../format/base/recordedFields.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import type { CAxisBase } from './axes.ts';
import type { CChart } from './CChart.ts';
import { chartObject, parts, registerParts } from './chartObject.ts';
import { AX_POS_B, AX_POS_L, AX_POS_R, AX_POS_T, BAR_DIR_BAR, CROSSES_AUTO_ZERO, CROSSES_MAX } from './constants.ts';
import type { CPlotAreaRegion } from './extendedSeries.ts';
import type { CSeriesBase } from './series.ts';
import type { CDTable, CLayout } from './texts.ts';
import type { CBarChart, CChartBase } from './typedCharts.ts';

/** Gives every new axis a number that no other has. */
export const Ax_Counter = { GLOBAL_AX_ID_COUNTER: 1000 };

/** The axes of a plot area by their kinds. */
export interface AxesByTypes {
  readonly valAx: CAxisBase[];
  readonly catAx: CAxisBase[];
  readonly dateAx: CAxisBase[];
  readonly serAx: CAxisBase[];
}

/** The axis that tells what the points stand for: of two with values, the first one. */
const namesAmong = (axes: readonly [CAxisBase, CAxisBase]): CAxisBase =>
  axes.find((axis) => axis.getObjectType() !== historyitem_type_ValAx) ?? axes[0];

/** Where an axis goes that stands and should lie, or the other way round. */
const turnedSides: ReadonlyMap<number | null, number> = new Map([
  [AX_POS_L, AX_POS_B],
  [AX_POS_R, AX_POS_T],
  [AX_POS_B, AX_POS_L],
  [AX_POS_T, AX_POS_R],
]);

const newSize = 5;

const kindsWithDepth = [
  historyitem_type_BarChart,
  historyitem_type_LineChart,
  historyitem_type_PieChart,
  historyitem_type_AreaChart,
  historyitem_type_SurfaceChart,
];

/** What is plotted: charts over each other, and the axes that they share. */
export class CPlotArea extends chartObject(
  historyitem_type_PlotArea,
  chartChanges.plotArea,
  {
    charts: parts<CChartBase>(),
    axId: parts<CAxisBase>(),
    layout: ownedObject<CLayout>(),
    dTable: ownedObject<CDTable>(),
    spPr: ownedObject<CSpPr>(),
    /** The series of an extended chart. */
    plotAreaRegion: ownedObject<CPlotAreaRegion>(),
    valAx: ownedObject<CAxisBase>(),
    catAx: ownedObject<CAxisBase>(),
    serAx: ownedObject<CAxisBase>(),
    dateAx: ownedObject<CAxisBase>(),
  },
  'onChartUpdateType',
) {
  // Where the area lies in the chart, found when that is laid out.
  posX = 0;
  posY = 0;
  x = 0;
  y = 0;
  rot = 0;
  extX = newSize;
  extY = newSize;
  localTransform = new CMatrix();
  transform = new CMatrix();
  invertTransform = new CMatrix();

  /** The chart that tells what kind the whole is. */
  get chart(): CChartBase | null {
    return this.charts[0] ?? null;
  }

  addChart(chart: CChartBase, position?: number): void {
    this.addPart('charts', chart, position);
    this.onChangeDataRefs();
  }

  /** Takes a chart out, with the axes that no other one uses. */
  removeChartByPos(position: number): void {
    const chart = this.removePart('charts', position) as CChartBase | null;
    if (!chart) return;
    this.onChangeDataRefs();
    for (const axis of chart.axId) if (!this.charts.some(({ axId }) => axId.includes(axis))) this.removeAxis(axis);
  }

  /** Takes a series out, seen or hidden, with its chart when that has no other. */
  removeSeries(series: CSeriesBase): void {
    const chart = series.parent as CChartBase;
    const at = chart.series.indexOf(series);
    if (at >= 0) chart.removeSeries(at);
    else chart.removeFilteredSeries(chart.filteredSeries.indexOf(series));
    if (chart.series.length || chart.filteredSeries.length || this.charts.length < 2) return;
    const [firstAxis] = this.axId;
    const hadFirstAxes = this.charts.some((one) => !one.isSecondaryAxis());
    this.removeChartByPos(this.charts.indexOf(chart));
    if (hadFirstAxes && firstAxis && !this.axId.includes(firstAxis)) this.straightenAxes();
  }

  /** The second pair of axes stands where the first one did, once that has gone. */
  private straightenAxes(): void {
    for (const axis of this.axId) {
      axis.setDelete(false);
      const isValue = axis.getObjectType() === historyitem_type_ValAx;
      if (isValue) axis.setAxPos(axis.isHorizontal() ? AX_POS_B : AX_POS_L);
      if (isValue || axis.crosses === CROSSES_MAX) axis.setCrosses(CROSSES_AUTO_ZERO);
      if (isValue && !axis.isHorizontal()) axis.setMajorGridlines(new CSpPr());
    }
  }

  addAxis(axis: CAxisBase, position?: number): void {
    this.addPart('axId', axis, position);
  }

  removeAxis(axis: CAxisBase): void {
    const at = this.axId.indexOf(axis);
    if (at >= 0) this.removePart('axId', at);
  }

  /** All series, in the order of their numbers. */
  getAllSeries(): CSeriesBase[] {
    const all = this.charts.flatMap(({ series }) => series);
    return all.concat(this.plotAreaRegion?.series ?? []).sort((first, second) => (first.idx ?? 0) - (second.idx ?? 0));
  }

  getAxisByTypes(): AxesByTypes {
    const of = (...types: readonly number[]): CAxisBase[] =>
      this.axId.filter((axis) => types.includes(axis.getObjectType()));
    return {
      valAx: of(historyitem_type_ValAx),
      catAx: of(historyitem_type_CatAx, historyitem_type_DateAx),
      dateAx: [],
      serAx: of(historyitem_type_SerAx),
    };
  }

  /** Whether the charts are drawn with depth. */
  is3dChart(): boolean {
    const [first] = this.charts;
    const isDeepKind = first ? kindsWithDepth.includes(first.getObjectType()) : false;
    return isDeepKind && (this.parent as CChart | null)?.getView3d() != null;
  }

  /** The kind of the whole as the interface knows it. */
  getChartType(): number {
    const [first, second, ...others] = this.charts;
    if (!first) return Kind.unknown;
    if (!second) return first.getChartType();
    const isPrimary = first.isSecondaryAxis() !== true;
    const isTogether = second.isSecondaryAxis() !== true;
    const kinds = [first.getChartType(), second.getChartType()];
    if (others.length || !isPrimary) return Kind.comboCustom;
    if (kinds[0] === Kind.barNormal && kinds[1] === Kind.lineNormal)
      return isTogether ? Kind.comboBarLine : Kind.comboBarLineSecondary;
    return kinds[0] === Kind.areaStacked && kinds[1] === Kind.barNormal && isTogether
      ? Kind.comboAreaBar
      : Kind.comboCustom;
  }

  /** Where labels can stand in all charts. */
  getPossibleDLblsPosition(): number[] {
    const [first = [], ...others] = this.charts.map((chart) => chart.getPossibleDLblsPosition());
    return first.filter((position) => others.every((one) => one.includes(position)));
  }

  /** The series whose categories and formats an axis shows. */
  getSeriesWithSmallestIndexForAxis(axis: CAxisBase): CSeriesBase | null {
    const all = this.charts
      .filter(({ axId }) => axId.includes(axis))
      .flatMap(({ series }) => series.filter(({ isHidden }) => !isHidden));
    const named = all.filter(({ cat }) => cat !== null);
    if (!named.length) return all[0] ?? null;
    return named.reduce((best, one) => ((one.idx ?? 0) < (best.idx ?? 0) ? one : best));
  }

  /** The first of the axes that stand upright, or lie. */
  private firstAxis(isHorizontal: boolean): CAxisBase | null {
    const isDepth = (axis: CAxisBase): boolean => axis.getObjectType() === historyitem_type_SerAx;
    return this.axId.find((axis) => !isDepth(axis) && axis.isHorizontal() === isHorizontal) ?? null;
  }
  getVerticalAxis(): CAxisBase | null {
    return this.firstAxis(false);
  }
  getHorizontalAxis(): CAxisBase | null {
    return this.firstAxis(true);
  }

  /** Gives the axes of an extended chart their places, and each the one that it crosses. */
  initializeChartAxes(): void {
    const { axId } = this;
    for (const [index, axis] of axId.entries())
      (axis as { initializeAxPos?(index: number): void }).initializeAxPos?.(axId.length > 1 ? index : 1);
    const [first, second, third] = axId;
    if (!first || axId.length > 3) return;
    first.setCrossAx(second ?? first);
    second?.setCrossAx(first);
    third?.setCrossAx(first);
  }

  /**
   * An axis that crosses none, as some files have it, crosses the other axis of its chart. Of the two, one lies and one stands,
   * as bars run: many programs write the same side for both.
   */
  correctAxes(): void {
    for (const chart of this.charts) {
      const { axId } = chart;
      const [first, second] = axId;
      if (!first || !second) continue;
      const names = namesAmong([first, second]);
      const isBar = chart.getObjectType() === historyitem_type_BarChart;
      const isStanding = isBar && (chart as CBarChart).barDir === BAR_DIR_BAR;
      const isSame = first.isHorizontal() === second.isHorizontal();
      if (isSame || (isBar && names.isHorizontal() === isStanding))
        for (const axis of [first, second])
          if (axis.isHorizontal() === (axis === names ? isStanding : !isStanding))
            axis.setAxPos(turnedSides.get(axis.axPos) ?? AX_POS_B);
      if (!first.crossAx) first.setCrossAx(second);
      if (!second.crossAx) second.setCrossAx(first);
      if (axId[2] && !axId[2].crossAx) axId[2].setCrossAx(first);
    }
  }

  /** The charts and axes of a copy refer to each other as here, and the axes have numbers of their own. */
  override fillObject(copy: this, idMap?: IdMap): void {
    super.fillObject(copy, idMap);
    const copyOf = (axis: CAxisBase | null): CAxisBase | undefined => copy.axId[this.axId.indexOf(axis as CAxisBase)];
    for (const [index, axis] of this.axId.entries()) {
      copy.axId[index]!.setAxId(++Ax_Counter.GLOBAL_AX_ID_COUNTER);
      copy.axId[index]!.setCrossAx(copyOf(axis.crossAx) ?? null);
    }
    for (const [index, chart] of this.charts.entries())
      for (const axis of chart.axId) {
        const copied = copyOf(axis);
        if (copied) copy.charts[index]!.addAxId(copied);
      }
  }
}
registerParts(CPlotArea);
