/*
 * Holds the tables from which a preset is put together. The stores map small numbers to Base64
 * texts of single chart parts: styles, colours, labels, axes, 3D views and legends. A row is a
 * tuple of such numbers, and the last table gives the rows for each kind of chart. Rows are built
 * when the module loads, but a part is made and written only when its text is first read. The
 * numbers in rows and the keys of the stores must therefore stay in step.
 */
import { Base64 } from '../../base/codecs/Base64.ts';
import { c_oKweChartDataLabelsPos, c_oKweChartLegendShowSettings } from '../../base/codes/charts.ts';
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import {
  g_clr_accent1,
  g_clr_accent2,
  g_clr_accent3,
  g_clr_accent4,
  g_clr_accent5,
  g_clr_accent6,
} from '../../base/codes/schemeColors.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { CColorModifiers } from '../../format/colors/CColorModifiers.ts';
import { CreateSchemeUnicolorWithMods } from '../../format/colors/CUniColor.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { BinaryChartWriter } from '../binary/BinaryChartWriter.ts';
import type { Elements } from '../binary/elements.ts';
import { CChartColors } from '../model/CChartColors.ts';
import { CreateDefaultAxes, CreateView3d } from '../model/createCharts.ts';
import { CDLbls, CLegend } from '../model/texts.ts';
import { presetStyles } from './presetStyles.ts';

// What the gallery offers for each kind of chart. Parts are kept as the texts of their binaries, which are made when they
// are first asked for.

export type PresetStore = Readonly<Record<number, string>>;

/**
 * Gives an object with one getter for each number. The element names the form in which the writer
 * puts down what the makers return, so it has to suit all of them.
 */
function storeOf(element: keyof Elements, parts: Readonly<Record<number, () => object>>): PresetStore {
  const store: Record<number, string> = {};
  for (const [id, make] of Object.entries(parts)) {
    let text: string | undefined;
    const get = (): string => {
      // The text is kept after the first read, so later reads neither make nor write the part
      // again. If making it throws, nothing is kept and the next read tries anew.
      text ??= ExecuteNoHistory(
        () => {
          const memory = new CMemory();
          new BinaryChartWriter(memory).writeElement(element, make());
          return Base64.encode(memory.GetDataUint8());
        },
        null,
        [],
      );
      return text;
    };
    // The properties are enumerable, so the numbers can be listed without making anything, but
    // going through the values would make every part. With no setter, assigning to one throws in a
    // module.
    Object.defineProperty(store, id, { enumerable: true, get });
  }
  return store;
}

const accents = [g_clr_accent1, g_clr_accent2, g_clr_accent3, g_clr_accent4, g_clr_accent5, g_clr_accent6];
/**
 * Percentages of luminance: what to multiply by and, where given, what to add.
 */
const variations: readonly (readonly [lumMod: number, lumOff?: number])[] = [
  [60],
  [80, 20],
  [80],
  [60, 40],
  [50],
  [70, 30],
];

function colorsOf(id: number, method: string, slots: readonly number[]): CChartColors {
  const colors = new CChartColors();
  colors.setId(id);
  colors.setMeth(method);
  for (const slot of slots) colors.addItem(CreateSchemeUnicolorWithMods(slot));
  // Any other method keeps just the colours of its slots, without variations.
  if (method !== 'cycle') return colors;
  // The empty modifier comes first and stands for the colours unchanged. With six accents, a cycle
  // thus holds 13 items: six colours, this one and six variations.
  colors.addItem(new CColorModifiers());
  for (const [lumMod, lumOff] of variations) {
    const variation = new CColorModifiers();
    variation.addMod('lumMod', lumMod * 1000);
    // The entry [80, 20] gives a lumMod of 80000 and a lumOff of 20000, while [60] gives a lumMod
    // alone.
    if (lumOff) variation.addMod('lumOff', lumOff * 1000);
    colors.addItem(variation);
  }
  return colors;
}

function legendAt(position: number): CLegend {
  const legend = new CLegend();
  legend.setLegendPos(position);
  return legend;
}

function percentLabels(): CDLbls {
  const labels = new CDLbls();
  labels.setShowPercent(true);
  // On slices of all colours, none of letters can be read everywhere.
  labels.setDLblPos(c_oKweChartDataLabelsPos.outEnd);
  labels.correctValues();
  return labels;
}

export const g_oStylesBinaries = storeOf('ChartStyle', presetStyles);
const colorful = 10;
const [firstAccent, secondAccent] = [14, 15];
export const g_oColorsBinaries = storeOf('ChartColors', {
  [colorful]: () => colorsOf(colorful, 'cycle', accents),
  [firstAccent]: () => colorsOf(firstAccent, 'withinLinear', [g_clr_accent1]),
  [secondAccent]: () => colorsOf(secondAccent, 'withinLinear', [g_clr_accent2]),
});
const percents = 1;
export const g_oDataLabelsBinaries = storeOf('DLbls', { [percents]: percentLabels });
const plainAxis = 1;
/**
 * Each call makes a pair of axes, of which this store keeps one and the next store the other.
 */
export const g_oCatBinaries = storeOf('CatAx', { [plainAxis]: () => CreateDefaultAxes('General').catAx });
export const g_oValBinaries = storeOf('ValAx', { [plainAxis]: () => CreateDefaultAxes('General').valAx });

/**
 * The box is for bars with depth, the room for bars in perspective, lines with depth and surfaces,
 * and the view from above for contours.
 */
const views = { box: 1, pie: 2, room: 3, above: 4 };
export const g_oView3dBinaries = storeOf('View3D', {
  [views.box]: () => CreateView3d(15, 20, true, 100),
  [views.pie]: () => CreateView3d(30, 0, false, 100),
  [views.room]: () => CreateView3d(15, 20, false, 100),
  [views.above]: () => {
    const view = CreateView3d(90, 0, false, 100);
    view.setPerspective(0);
    return view;
  },
});
const [under, beside] = [1, 2];
export const g_oLegendBinaries = storeOf('Legend', {
  [under]: () => legendAt(c_oKweChartLegendShowSettings.bottom),
  [beside]: () => legendAt(c_oKweChartLegendShowSettings.right),
});

/** The gap between the bars, how far they overlap, and the gap behind them. */
const bars = { apart: 1, stacked: 2, deep: 3 };
/**
 * Gap and overlap are percentages of a bar's width. An overlap of -27 leaves a space between the
 * bars of one category, and 100 puts them in the same place, as stacks need.
 */
export const g_oBarParams: Readonly<Record<number, readonly [gapWidth: number, overlap: number, gapDepth: number]>> = {
  [bars.apart]: [219, -27, 150],
  [bars.stacked]: [150, 100, 150],
  [bars.deep]: [150, 0, 150],
};

/** The style, the colours, the labels, both axes, the view, the legend and the bars, each by its number. */
export type PresetRow = readonly [number, number, number, number, number, number, number, number];

/**
 * Integer keys are listed in ascending order, whatever their order in the source, so 201 comes
 * first. A style with a lower number would take its place as the one shown in single colours.
 */
const styleIds = Object.keys(presetStyles).map(Number);
export const g_oChartStylesIdMap: Readonly<Record<number, number>> = Object.fromEntries(styleIds.map((id) => [id, id]));

/** Each style in all colours, then the first one in shades of a single colour. */
const rows = (view: number, barParams = 0, { labels = 0, axes = plainAxis, legend = under } = {}): PresetRow[] => {
  // The number for the axes goes in twice, once for each axis store.
  const row = (style: number, colors: number): PresetRow => [
    style,
    colors,
    labels,
    axes,
    axes,
    view,
    legend,
    barParams,
  ];
  // Four styles give six rows. For plain bars they run from [201, 10, 0, 1, 1, 0, 1, 1] to [201,
  // 15, 0, 1, 1, 0, 1, 1].
  const [first] = styleIds;
  return [...styleIds.map((id) => row(id, colorful)), row(first!, firstAccent), row(first!, secondAccent)];
};

/**
 * No store has an entry 0, so a 0 in a row names no part. The same holds for labels, axes and
 * bars.
 */
const flat = 0;
const withoutAxes = { axes: 0 };
/**
 * A kind that is not listed has no rows, and looking it up gives undefined. The row for a pie with
 * depth begins as [201, 10, 1, 0, 0, 2, 2, 0]: percent labels, no axes, the pie view and the
 * legend on the right.
 */
export const g_oChartStyles: Readonly<Record<number, readonly PresetRow[]>> = {
  ...Object.fromEntries([Kind.barNormal, Kind.hBarNormal].map((kind) => [kind, rows(flat, bars.apart)])),
  ...Object.fromEntries(
    [Kind.barStacked, Kind.barStackedPer, Kind.hBarStacked, Kind.hBarStackedPer].map((kind) => [
      kind,
      rows(flat, bars.stacked),
    ]),
  ),
  ...Object.fromEntries(
    [
      Kind.barNormal3d,
      Kind.barStacked3d,
      Kind.barStackedPer3d,
      Kind.hBarNormal3d,
      Kind.hBarStacked3d,
      Kind.hBarStackedPer3d,
    ].map((kind) => [kind, rows(views.box, bars.deep)]),
  ),
  [Kind.barNormal3dPerspective]: rows(views.room, bars.deep),
  ...Object.fromEntries(
    [
      Kind.lineNormal,
      Kind.lineStacked,
      Kind.lineStackedPer,
      Kind.lineNormalMarker,
      Kind.lineStackedMarker,
      Kind.lineStackedPerMarker,
      Kind.areaNormal,
      Kind.areaStacked,
      Kind.areaStackedPer,
      Kind.stock,
      Kind.scatter,
      Kind.scatterLine,
      Kind.scatterLineMarker,
      Kind.scatterMarker,
      Kind.scatterSmooth,
      Kind.scatterSmoothMarker,
      Kind.bubble,
      Kind.radar,
      Kind.radarMarker,
      Kind.radarFilled,
      Kind.comboBarLine,
      Kind.comboBarLineSecondary,
      Kind.comboAreaBar,
      Kind.comboCustom,
    ].map((kind) => [kind, rows(flat)]),
  ),
  [Kind.line3d]: rows(views.room),
  [Kind.pie]: rows(flat, 0, withoutAxes),
  [Kind.doughnut]: rows(flat, 0, withoutAxes),
  [Kind.pie3d]: rows(views.pie, 0, { ...withoutAxes, labels: percents, legend: beside }),
  [Kind.surfaceNormal]: rows(views.room),
  [Kind.surfaceWireframe]: rows(views.room),
  [Kind.contourNormal]: rows(views.above),
  [Kind.contourWireframe]: rows(views.above),
};
