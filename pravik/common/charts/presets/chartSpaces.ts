/*
 * Builds the frame of a new chart in two steps, with the caller's work between them.
 * createChartSpace makes the space and an empty plot; charts, series and axes are then added to
 * that plot, and finishChartSpace gives the legend, the print settings and the first preset. Depth
 * is decided in the first step, where the view and the walls are set. addWalls fills only what is
 * absent, so it can also be used on a chart that has some walls of its own.
 */
import { c_oKweChartLegendShowSettings } from '../../base/codes/charts.ts';
import { historyitem_type_ChartSpace } from '../../base/codes/objectTypes.ts';
import { bDate1904 } from '../../base/globals.ts';
import { makeObject } from '../../base/ids/objectClasses.ts';
import { CChart } from '../model/CChart.ts';
import { CChartSpace } from '../model/CChartSpace.ts';
import { CPlotArea } from '../model/CPlotArea.ts';
import { DISP_BLANKS_AS_GAP } from '../model/constants.ts';
import { CreateView3d } from '../model/createCharts.ts';
import { CChartWall } from '../model/formats.ts';
import { CHeaderFooterChart, CPageMarginsChart, CPageSetup, CPrintSettings } from '../model/spaceRecords.ts';
import { CLayout, CLegend } from '../model/texts.ts';
import { g_oChartStyles } from './presetTables.ts';
import './applyPreset.ts';

function defaultPrintSettings(): CPrintSettings {
  const settings = new CPrintSettings();
  settings.setHeaderFooter(new CHeaderFooterChart());
  const margins = new CPageMarginsChart();
  // The setters are taken off the object as plain functions, so `call` has to hand them the
  // margins as `this`.
  for (const set of [margins.setL, margins.setR]) set.call(margins, 0.7);
  for (const set of [margins.setT, margins.setB]) set.call(margins, 0.75);
  for (const set of [margins.setHeader, margins.setFooter]) set.call(margins, 0.3);
  settings.setPageMargins(margins);
  settings.setPageSetup(new CPageSetup());
  return settings;
}

function defaultWall(): CChartWall {
  const wall = new CChartWall();
  wall.setThickness(0);
  return wall;
}

/** The floor and the walls of a chart with depth, where it has none. */
export function addWalls(chart: CChart): void {
  if (!chart.floor) chart.setFloor(defaultWall());
  if (!chart.sideWall) chart.setSideWall(defaultWall());
  if (!chart.backWall) chart.setBackWall(defaultWall());
}

/** A chart with an empty plot. */
export function createChartSpace(is3D: boolean): CChartSpace {
  const space = makeObject(historyitem_type_ChartSpace, CChartSpace);
  space.setDate1904(bDate1904);
  space.setLang('en-US');
  space.setRoundedCorners(false);
  space.setStyle(2);
  const chart = new CChart();
  space.setChart(chart);
  chart.setAutoTitleDeleted(false);
  if (is3D) {
    chart.setView3D(CreateView3d(30, 0, true, 100));
    addWalls(chart);
  }
  const area = new CPlotArea();
  chart.setPlotArea(area);
  area.setLayout(new CLayout());
  return space;
}

/** Gives a chart with series a legend, and the first look of its kind. */
export function finishChartSpace(space: CChartSpace, type: number): void {
  // The space must have its chart already, as createChartSpace leaves it.
  const chart = space.chart!;
  const legend = new CLegend();
  chart.setLegend(legend);
  legend.setLegendPos(c_oKweChartLegendShowSettings.right);
  legend.setLayout(new CLayout());
  legend.setOverlay(false);
  chart.setPlotVisOnly(true);
  chart.setDispBlanksAs(DISP_BLANKS_AS_GAP);
  chart.setShowDLblsOverMax(false);
  space.setPrintSettings(defaultPrintSettings());
  // A kind without a row in the table gives an empty list, so `preset` is undefined and the space
  // keeps the style number it was made with.
  const [preset] = g_oChartStyles[type] ?? [];
  if (preset) space.applyChartStyleByIds(preset);
}
