/*
 * Builds the lists behind the chart pickers: the groups with their captions, the charts in them,
 * and the sparklines. A table pairs each chart's key in the engine's enumeration with an icon
 * class and the key of a text; the getters turn its rows into records with the engine's value and
 * the translated tip. Records and groups are joined by id alone, so both sides build it with the
 * same helper. Each call makes new lists, so changing one leaves the next untouched.
 */
import { c_oKweChartTypeSettings, c_oKweSparklineType } from '#pravik/common/base/codes/chartTypes.ts';
import { Common } from '../core/namespaces.ts';
import { texts } from './Locale.ts';

/**
 * Merges the type of `chartData` into the shared namespace, without which the assignment at the
 * end of the module would not compile.
 */
declare module '../core/namespaces.ts' {
  interface CommonDefine {
    chartData: typeof chartData;
  }
}

/**
 * Each property is looked up when it is read, so lists built after a change of language are
 * translated, while those built earlier keep their old texts. In most keys "Bar" stands for
 * upright columns and "HBar" for horizontal bars, but `textBar` itself is the caption of the
 * horizontal group. Some texts serve twice: `textPie`, for one, is both a group's caption and the
 * tip of its plain chart.
 */
const t = texts('Common.define.chartData', {
  textCharts: 'Charts',
  textColumn: 'Column',
  textLine: 'Line',
  textPie: 'Pie',
  textBar: 'Bar',
  textArea: 'Area',
  textStock: 'Stock',
  textPoint: 'XY (Scatter)',
  textRadar: 'Radar',
  textCombo: 'Combo',
  textColumnSpark: 'Column',
  textLineSpark: 'Line',
  textWinLossSpark: 'Win/Loss',
  textBarNormal: 'Clustered column',
  textBarStacked: 'Stacked column',
  textBarStackedPer: '100% stacked column',
  textBarNormal3d: '3-D clustered column',
  textBarStacked3d: '3-D stacked column',
  textBarStackedPer3d: '3-D 100% stacked column',
  textBarNormal3dPerspective: '3-D column',
  textLineStacked: 'Stacked line',
  textLineStackedPer: '100% stacked line',
  textLineMarker: 'Line with markers',
  textLineStackedMarker: 'Stacked line with markers',
  textLineStackedPerMarker: '100% stacked line with markers',
  textLine3d: '3-D line',
  textPie3d: '3-D pie',
  textDoughnut: 'Doughnut',
  textHBarNormal: 'Clustered bar',
  textHBarStacked: 'Stacked bar',
  textHBarStackedPer: '100% stacked bar',
  textHBarNormal3d: '3-D clustered bar',
  textHBarStacked3d: '3-D stacked bar',
  textHBarStackedPer3d: '3-D 100% stacked bar',
  textAreaStacked: 'Stacked area',
  textAreaStackedPer: '100% stacked area',
  textScatter: 'Scatter',
  textScatterSmoothMarker: 'Scatter with smooth lines and markers',
  textScatterSmooth: 'Scatter with smooth lines',
  textScatterLineMarker: 'Scatter with straight lines and markers',
  textScatterLine: 'Scatter with straight lines',
  textBubble: 'Bubble',
  textSurface: 'Surface',
  textSurfaceNormal: '3-D surface',
  textSurfaceWireframe: '3-D surface, lines only',
  textContour: 'Contour',
  textContourWireframe: 'Contour, lines only',
  textRadarMarker: 'Radar with markers',
  textRadarFilled: 'Filled radar',
  textComboBarLine: 'Clustered column - line',
  textComboBarLineSecondary: 'Clustered column - line on secondary axis',
  textComboAreaBar: 'Stacked area - clustered column',
  textComboCustom: 'Custom combination',
});

export interface ChartGroup {
  id: string;
  caption: string;
  /** The group's charts stand in one line with those of its neighbour. */
  inline?: boolean;
  /**
   * A heading above the groups; only the first group gets one, and only on request.
   */
  headername?: string;
}

/**
 * Charts and sparklines share this shape, but their `type` values come from two different
 * enumerations, so a value has to be read together with where the record came from.
 */
export interface ChartRecord {
  group: string;
  type: number;
  allowSelected: boolean;
  iconCls: string;
  tip: string;
}

/**
 * The compiler checks the first and last column against the enumeration and the texts, so a
 * mistyped key there fails the build; a wrong icon class goes unnoticed.
 */
type ChartRow = [type: keyof typeof c_oKweChartTypeSettings, iconCls: string, tip: keyof typeof t];

/** The charts of each group; the group's id ends in the key. */
const charts: Record<string, readonly ChartRow[]> = {
  bar: [
    ['barNormal', 'column-normal', 'textBarNormal'],
    ['barStacked', 'column-stack', 'textBarStacked'],
    ['barStackedPer', 'column-pstack', 'textBarStackedPer'],
    ['barNormal3d', 'column-3d-normal', 'textBarNormal3d'],
    ['barStacked3d', 'column-3d-stack', 'textBarStacked3d'],
    ['barStackedPer3d', 'column-3d-pstack', 'textBarStackedPer3d'],
    ['barNormal3dPerspective', 'column-3d-normal-per', 'textBarNormal3dPerspective'],
  ],
  line: [
    ['lineNormal', 'line-normal', 'textLine'],
    ['lineStacked', 'line-stack', 'textLineStacked'],
    ['lineStackedPer', 'line-pstack', 'textLineStackedPer'],
    ['lineNormalMarker', 'line-normal-marker', 'textLineMarker'],
    ['lineStackedMarker', 'line-stack-marker', 'textLineStackedMarker'],
    ['lineStackedPerMarker', 'line-pstack-marker', 'textLineStackedPerMarker'],
    ['line3d', 'line-3d', 'textLine3d'],
  ],
  pie: [
    ['pie', 'pie-normal', 'textPie'],
    ['doughnut', 'pie-doughnut', 'textDoughnut'],
    ['pie3d', 'pie-3d-normal', 'textPie3d'],
  ],
  hbar: [
    ['hBarNormal', 'bar-normal', 'textHBarNormal'],
    ['hBarStacked', 'bar-stack', 'textHBarStacked'],
    ['hBarStackedPer', 'bar-pstack', 'textHBarStackedPer'],
    ['hBarNormal3d', 'bar-3d-normal', 'textHBarNormal3d'],
    ['hBarStacked3d', 'bar-3d-stack', 'textHBarStacked3d'],
    ['hBarStackedPer3d', 'bar-3d-pstack', 'textHBarStackedPer3d'],
  ],
  area: [
    ['areaNormal', 'area-normal', 'textArea'],
    ['areaStacked', 'area-stack', 'textAreaStacked'],
    ['areaStackedPer', 'area-pstack', 'textAreaStackedPer'],
  ],
  stock: [['stock', 'stock-normal', 'textStock']],
  scatter: [
    ['scatter', 'point-normal', 'textScatter'],
    ['scatterSmoothMarker', 'point-smooth-marker', 'textScatterSmoothMarker'],
    ['scatterSmooth', 'point-smooth', 'textScatterSmooth'],
    ['scatterLineMarker', 'point-line-marker', 'textScatterLineMarker'],
    ['scatterLine', 'point-line', 'textScatterLine'],
    ['bubble', 'point-bubble', 'textBubble'],
  ],
  surface: [
    ['surfaceNormal', 'surface-normal', 'textSurfaceNormal'],
    ['surfaceWireframe', 'surface-wireframe', 'textSurfaceWireframe'],
    ['contourNormal', 'contour-normal', 'textContour'],
    ['contourWireframe', 'contour-wireframe', 'textContourWireframe'],
  ],
  radar: [
    ['radar', 'radar', 'textRadar'],
    ['radarMarker', 'radar-marker', 'textRadarMarker'],
    ['radarFilled', 'radar-filled', 'textRadarFilled'],
  ],
  combo: [
    ['comboBarLine', 'combo-column-line', 'textComboBarLine'],
    ['comboBarLineSecondary', 'combo-column-line-secondary', 'textComboBarLineSecondary'],
    ['comboAreaBar', 'combo-area-column', 'textComboAreaBar'],
    ['comboCustom', 'combo-custom', 'textComboCustom'],
  ],
};

/**
 * Turns "bar" into "menu-chart-group-bar", for groups and records alike; building an id in any
 * other way would part charts from their group.
 */
const groupId = (name: string): string => `menu-chart-group-${name}`;

/** What the chart pickers offer. */
export const chartData = {
  // The order here is the order of the groups. A new group needs an entry here and rows under the
  // same name in `charts`; as that table is keyed by plain strings, the compiler does not report a
  // missing half. Without `headername` the spread of `false` adds no property at all.
  getChartGroupData: (headername = false): ChartGroup[] => [
    { id: groupId('bar'), caption: t.textColumn, ...(headername && { headername: t.textCharts }) },
    { id: groupId('line'), caption: t.textLine },
    { id: groupId('pie'), caption: t.textPie },
    { id: groupId('hbar'), caption: t.textBar },
    { id: groupId('area'), caption: t.textArea, inline: true },
    { id: groupId('stock'), caption: t.textStock, inline: true },
    { id: groupId('scatter'), caption: t.textPoint },
    { id: groupId('surface'), caption: t.textSurface },
    { id: groupId('radar'), caption: t.textRadar },
    { id: groupId('combo'), caption: t.textCombo },
  ],

  // Flattens the table into one list, in the order in which groups and rows are written. The row
  // for `barStacked` becomes a record with the group "menu-chart-group-bar", the engine's value
  // for that type, the icon class "column-stack" and, in English, the tip "Stacked column".
  getChartData: (): ChartRecord[] =>
    Object.entries(charts).flatMap(([group, rows]) =>
      rows.map(([type, iconCls, tip]) => ({
        group: groupId(group),
        type: c_oKweChartTypeSettings[type],
        allowSelected: true,
        iconCls,
        tip: t[tip],
      })),
    ),

  // Three groups of one record each, whose ids do not occur in `getChartGroupData`. The win/loss
  // sparkline goes by `Stacked` in the engine's enumeration. `as const` keeps the literal types of
  // the rows; widened to strings, they could no longer be checked as keys of the enumeration and
  // the texts.
  getSparkData: (): ChartRecord[] =>
    (
      [
        ['sparkcolumn', 'Column', 'spark-column', 'textColumnSpark'],
        ['sparkline', 'Line', 'spark-line', 'textLineSpark'],
        ['sparkwin', 'Stacked', 'spark-win', 'textWinLossSpark'],
      ] as const
    ).map(([group, type, iconCls, tip]) => ({
      group: groupId(group),
      type: c_oKweSparklineType[type],
      allowSelected: true,
      iconCls,
      tip: t[tip],
    })),
};

Common.define.chartData = chartData;
