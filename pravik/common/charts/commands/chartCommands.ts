/*
 * Adds to the chart space the commands that show, hide and reorder its parts: titles, legend, data
 * table, trend lines and series. They change the model through its setters, which record each
 * change. A command that makes a new part first attaches it to the chart and then has
 * checkElementChartStyle give it the looks of the chart's style. Where there is no chart or plot
 * area, the commands do nothing.
 */
import { c_oKweChartLegendShowSettings as legendPlaces } from '../../base/codes/charts.ts';
import { historyitem_type_ValAx } from '../../base/codes/objectTypes.ts';
import { addMethods, type MethodsIn, methodsOf } from '../../base/methods.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import type { CAxisBase } from '../model/axes.ts';
import type { CBaseChartObject } from '../model/CBaseChartObject.ts';
import { CChartSpace } from '../model/CChartSpace.ts';
import { AX_POS_L, AX_POS_R, TRENDLINE_TYPE_LINEAR, TRENDLINE_TYPE_MOVING_AVG } from '../model/constants.ts';
import { CTrendLine } from '../model/formats.ts';
import type { CSeriesBase } from '../model/series.ts';
import { CDTable, CLayout, CLegend, CTitle } from '../model/texts.ts';
import { g_oChartStyleCache } from '../presets/CChartStyleCache.ts';
import { labelTrendline } from '../presets/seriesLooks.ts';
import { SeriesPart } from '../selection/ChartPart.ts';
import { chartSetters } from './chartSetters.ts';
import { readLegendPlace } from './chartSettings.ts';

/** What people and scripts show in a chart and hide, each change a recorded one. */

/** Where the title of a chart of the newer kinds stands. */
export const c_oKweChartTitleShowSettings = { none: 0, overlay: 1, noOverlay: 2 } as const;

/**
 * The number of points in a moving average when nobody has chosen one.
 */
const averagePeriod = 2;

const chartCommands = methodsOf<CChartSpace>()({
  /** Something in the chart looks as its style says. */
  checkElementChartStyle(part: CBaseChartObject): void {
    const { chartStyle, chartColors } = this;
    // Without both a style and its colours the part keeps the looks it has.
    if (!chartStyle || !chartColors) return;
    const data = g_oChartStyleCache.getAdditionalData(this.getChartType(), chartStyle.id);
    part.applyChartStyle(chartStyle, chartColors, data, true);
  },

  showChartTitle(bDisplay: boolean, bOverlay = false): void {
    const { chart } = this;
    if (!chart) return;
    // The flag goes along with the title: a chart whose title is gone could otherwise show an
    // automatic one.
    chart.setAutoTitleDeleted(!bDisplay);
    if (!bDisplay) {
      chart.setTitle(null);
      return;
    }
    const title = new CTitle();
    chart.setTitle(title);
    this.checkElementChartStyle(title);
    // Comes after the style, so that the caller's choice has the last word.
    title.setOverlay(bOverlay);
  },

  showAxisTitlesByTypes(
    bShowPrimaryCatAx: boolean,
    bShowSecondaryCatAx: boolean,
    bShowPrimaryValAx: boolean,
    bShowSecondaryValAx: boolean,
    bShowSerAx: boolean,
  ): void {
    const axes = this.chart?.plotArea?.getAxisByTypes();
    const show = (all: readonly CAxisBase[] = [], isPrimary: boolean, isSecondary: boolean): void => {
      for (const [index, axis] of all.entries()) {
        // The first axis of a kind is the primary one, and those after it count as secondary.
        const isShown = index === 0 ? isPrimary : isSecondary;
        if (!isShown) axis.setTitle(null);
        else if (!axis.title) {
          axis.setTitle(new CTitle());
          this.checkElementChartStyle(axis.title!);
        }
      }
    };
    show(axes?.catAx, bShowPrimaryCatAx, bShowSecondaryCatAx);
    // Axes of dates obey the same two switches as those of categories, but are counted apart, so
    // the first of each kind is primary.
    show(axes?.dateAx, bShowPrimaryCatAx, bShowSecondaryCatAx);
    show(axes?.valAx, bShowPrimaryValAx, bShowSecondaryValAx);
    show(axes?.serAx, bShowSerAx, bShowSerAx);
  },

  /** The values as a table under the plot, with the colours of the series beside their names. */
  showDataTable(bShow: boolean, bWithKeys = true): void {
    const area = this.chart?.plotArea;
    if (!area) return;
    if (!bShow) {
      area.setDTable(null);
      return;
    }
    // A table that is there keeps its borders and looks, and just its keys are set again.
    let table = area.dTable;
    if (!table) {
      table = new CDTable();
      table.setShowHorzBorder(true);
      table.setShowVertBorder(true);
      table.setShowOutline(true);
      area.setDTable(table);
      this.checkElementChartStyle(table);
    }
    table.setShowKeys(bWithKeys);
  },

  /** The series that is selected in the chart, itself or by one of its points. */
  getSelectedSeries(): CSeriesBase | null {
    let part = this.parts.selected;
    // Climbs from the selected part to the series around it: a selected point leads to its series,
    // while a title ends at nothing and gives null.
    while (part && !(part instanceof SeriesPart)) part = part.above;
    return part?.owner ?? null;
  },

  /** Gives series one trend line each in place of those that they have, or none. */
  showTrendlines(
    bShow: boolean,
    nTrendlineType?: number | null,
    nForecastForward?: number | null,
    nForecastBackward?: number | null,
    useSeriesSelection = false,
  ): void {
    const selected = useSeriesSelection ? this.getSelectedSeries() : null;
    // If the selection is wanted but no series is selected, all series are changed.
    for (const series of selected ? [selected] : this.getAllSeries()) {
      series.removeAllTrendlines();
      // The old trend lines are gone by now, also from a series that can't get a new one.
      if (!bShow || !series.supportsErrorBars()) continue;
      const line = new CTrendLine();
      line.setDispEq(false);
      line.setDispRSqr(false);
      line.setTrendlineType(isRealNumber(nTrendlineType) ? nTrendlineType : TRENDLINE_TYPE_LINEAR);
      // A moving average has a period and no forecast, so the forecast arguments are ignored for
      // it.
      if (nTrendlineType === TRENDLINE_TYPE_MOVING_AVG) line.setPeriod(averagePeriod);
      else {
        if (isRealNumber(nForecastForward)) line.setForward(nForecastForward);
        if (isRealNumber(nForecastBackward)) line.setBackward(nForecastBackward);
      }
      series.addTrendline(line);
      this.checkElementChartStyle(line);
    }
  },

  /** Whether the trend lines show their equations: null for none, undefined where they differ. */
  getDisplayTrendlinesEquation(): boolean | null | undefined {
    const lines = this.getAllSeries().map((series) => series.getLastTrendline());
    const [first, ...others] = lines.filter((line) => line !== null);
    if (!first || !lines.at(-1)) return null;
    return others.some((line) => line.isLabelled !== first.isLabelled) ? undefined : first.isLabelled;
  },
  setDisplayTrendlinesEquation(bValue: boolean): void {
    // Nothing is recorded when all lines agree with the value already; undefined for mixed lines
    // never equals it.
    if (this.getDisplayTrendlinesEquation() === bValue) return;
    for (const series of this.getAllSeries()) {
      const line = series.getLastTrendline();
      line?.setShowLabel(bValue);
      if (line) labelTrendline(this, line);
    }
  },

  /** Title and legend of a chart of the newer kinds. */
  applyChartExSettings(oProps: { getTitle(): number; getLegendPos(): number | null | undefined }): void {
    const { chart } = this;
    if (!chart) return;
    const place = oProps.getTitle();
    if (place === c_oKweChartTitleShowSettings.none) chart.setTitle(null);
    else if (place === c_oKweChartTitleShowSettings.overlay || place === c_oKweChartTitleShowSettings.noOverlay) {
      // A title that exists keeps its text, and only its overlay changes below.
      if (!chart.title) this.showChartTitle(true);
      chart.title!.setOverlay(place === c_oKweChartTitleShowSettings.overlay);
    }
    const chosen = oProps.getLegendPos();
    // Without a number for the legend, it stays as it is.
    if (!isRealNumber(chosen)) return;
    if (chosen === legendPlaces.none) {
      chart.setLegend(null);
      return;
    }
    const [position, isOverlay] = readLegendPlace(chosen);
    let isChanged = !chart.legend;
    if (!chart.legend) chart.setLegend(new CLegend());
    const legend = chart.legend!;
    // The place called layout means that the legend stands where its own layout puts it, so its
    // position isn't touched.
    if (position !== legendPlaces.layout && legend.legendPos !== position) {
      legend.setLegendPos(position);
      isChanged = true;
    }
    if (legend.overlay !== isOverlay) {
      legend.setOverlay(isOverlay);
      isChanged = true;
    }
    // A legend that moved loses the layout it was given by hand, which would hold it in the old
    // place. If neither position nor overlay changed, the layout stays.
    if (isChanged) legend.setLayout(new CLayout());
    this.checkElementChartStyle(legend);
  },

  /** Puts the series of each kind where their places among all say. */
  sortSeries(): void {
    for (const chart of this.chart?.plotArea?.charts ?? []) {
      // Sorts a copy, as the series are moved in the real list meanwhile; a missing order counts
      // as 0.
      const sorted = chart.series.toSorted((first, second) => (first.order ?? 0) - (second.order ?? 0));
      for (const [at, series] of sorted.entries()) {
        // Leaves series that are in place alone, so no needless change is recorded. With the
        // orders 2, 0, 1 the second series goes to the front, giving 0, 2, 1, then the last goes
        // to position 1, giving 0, 1, 2.
        if (chart.series[at] === series) continue;
        chart.removeSeries(chart.series.indexOf(series));
        chart.addSer(series, at);
      }
    }
  },
  /** Lets a series change places with the next one. */
  moveSeriesDown(oSeries: CSeriesBase): void {
    const all = this.getAllSeries().sort((first, second) => (first.order ?? 0) - (second.order ?? 0));
    const next = all[all.indexOf(oSeries) + 1];
    // The test with includes is needed: for an unknown series indexOf gives -1, and next would be
    // the first of all.
    if (all.includes(oSeries) && next) {
      const { order } = oSeries;
      oSeries.setOrder(next.order);
      next.setOrder(order);
    }
    this.sortSeries();
  },

  /** The axis that stands in for a deleted one of values. */
  getReplaceAxis(oAxis: CAxisBase): CAxisBase | null {
    if (!oAxis.bDelete || oAxis.getObjectType() !== historyitem_type_ValAx) return null;
    // A horizontal axis can be replaced by a horizontal one, any other by one at the left or
    // right.
    const stands = (axis: CAxisBase): boolean =>
      oAxis.isHorizontal() ? axis.isHorizontal() : axis.axPos === AX_POS_R || axis.axPos === AX_POS_L;
    // The crossed axes must be of the same type too, unless the deleted axis crosses none.
    const isCrossedAlike = ({ crossAx }: CAxisBase): boolean =>
      !oAxis.crossAx || crossAx?.getObjectType() === oAxis.crossAx.getObjectType();
    const axes = this.chart?.plotArea?.axId ?? [];
    return axes.find((axis) => !axis.bDelete && stands(axis) && isCrossedAlike(axis)) ?? null;
  },
});

const groups = [chartCommands, chartSetters] as const;
/**
 * This declaration gives the type the methods that addMethods puts on the class at run time. Both
 * use the same groups, so a group that is added there reaches both.
 */
declare module '../model/CChartSpace.ts' {
  interface CChartSpace extends MethodsIn<typeof groups> {}
}
addMethods(CChartSpace, groups);
