/*
 * Draws twelve charts of different kinds in a grid on one surface, three to a row. The entries of
 * the list are plain descriptions: chartText writes one out as text, chartOf makes a drawable
 * space from that, and the loop gives the space a theme, a size and a place before drawing it.
 * Lengths stay in millimetres and turn into pixels only where the surface is opened. Fonts are
 * awaited before anything else, since the charts carry text.
 */
import '#pravik/word/index.ts';
import { g_fontManager } from '#pravik/common/base/globals.ts';
import { chartOf } from '#pravik/common/charts/testing/chartFiles.ts';
import { type ChartText, chartText } from '#pravik/common/charts/testing/chartTexts.ts';
import { GenerateDefaultTheme } from '#pravik/common/format/theme/defaultTheme.ts';
import type { CGraphicsBase } from '#pravik/common/graphics/CGraphicsBase.ts';
import { CMatrix } from '#pravik/common/graphics/CMatrix.ts';
import { CGraphics } from '#pravik/common/graphics/canvas/CGraphics.ts';
import { useFonts } from './fonts.ts';

/**
 * Millimetres in one pixel at 96 pixels to the inch; dividing millimetres by it gives pixels.
 */
const mm = 25.4 / 96;
const [width, height] = [90, 60];
const gap = 4;
const perRow = 3;

const categories = ['January', 'February', 'March', 'April', 'May'];
const north = { name: 'North', values: [4, 7, 3, 9, 6], categories };
const south = { name: 'South', values: [2, 3, 5, 4, 8], categories };
/**
 * Two values lie below zero, so the first chart has columns on both sides of its category axis.
 */
const losses = { name: 'South', values: [2, 3, -5, -4, 8], categories };
const both = { legend: 'r', series: [north, south] };
const columns = (grouping: string): string => `<c:barDir val="col"/><c:grouping val="${grouping}"/>`;
/**
 * Horizontal bars swap the usual sides: categories run up the left and values along the bottom.
 */
const lying: ChartText['axes'] = [
  ['catAx', 'l'],
  ['valAx', 'b'],
];
/**
 * Labels show the category and its share but not the value: February is 7 of 29, about 24%.
 */
const labels =
  '<c:dLbls><c:dLblPos val="outEnd"/><c:showVal val="0"/><c:showCatName val="1"/><c:showPercent val="1"/></c:dLbls>';
/**
 * With 1 the axes stay at right angles and the depth is drawn obliquely; with 0 the chart is seen
 * in perspective.
 */
const deep = (isOblique: number): string =>
  `<c:view3D><c:rotX val="15"/><c:rotY val="20"/><c:rAngAx val="${isOblique}"/></c:view3D>`;
/**
 * Hides the line between the points, so that only the fitted curve of second order shows, with its
 * equation and R².
 */
const trend =
  '<c:spPr><a:ln><a:noFill/></a:ln></c:spPr><c:trendline><c:trendlineType val="poly"/><c:order val="2"/><c:dispRSqr val="1"/><c:dispEq val="1"/></c:trendline>';

/**
 * Where an entry spreads `both` and also names a legend, the later one wins, so the line chart has
 * its legend at "b" rather than "r".
 */
const charts: ChartText[] = [
  { kind: 'barChart', settings: columns('clustered'), title: 'Columns', legend: 'r', series: [north, losses] },
  {
    kind: 'barChart',
    settings: '<c:barDir val="bar"/><c:grouping val="percentStacked"/>',
    title: 'Shares',
    axes: lying,
    ...both,
  },
  { kind: 'lineChart', settings: '<c:grouping val="standard"/>', behind: '<c:marker val="1"/>', ...both, legend: 'b' },
  { kind: 'areaChart', settings: '<c:grouping val="stacked"/>', ...both, legend: 't' },
  {
    kind: 'pieChart',
    settings: '<c:varyColors val="1"/>',
    title: 'Pie',
    series: [{ ...north, own: labels }],
    axes: [],
  },
  { kind: 'doughnutChart', settings: '<c:varyColors val="1"/>', ...both, axes: [] },
  {
    kind: 'scatterChart',
    settings: '<c:scatterStyle val="lineMarker"/>',
    title: 'Trend',
    series: [{ values: [1.2, 3.9, 9.5, 15.8, 26], across: [1, 2, 3, 4, 5], own: trend }],
    axes: [
      ['valAx', 'b'],
      ['valAx', 'l'],
    ],
  },
  { kind: 'radarChart', settings: '<c:radarStyle val="marker"/>', ...both },
  { kind: 'bar3DChart', settings: columns('clustered'), view: deep(1), ...both },
  {
    kind: 'bar3DChart',
    settings: columns('standard'),
    behind: '<c:shape val="cylinder"/>',
    view: deep(0),
    ...both,
  },
  {
    kind: 'pie3DChart',
    settings: '<c:varyColors val="1"/>',
    view: '<c:view3D><c:rotX val="30"/></c:view3D>',
    series: [north],
    axes: [],
  },
  { kind: 'area3DChart', settings: '<c:grouping val="standard"/>', view: deep(0), ...both },
];

/** The usual kinds of charts, laid out from what files say of them. */
export async function chartsBoard(open: (widthPix: number, heightPix: number) => CGraphicsBase): Promise<void> {
  await useFonts(['Calibri'], 'Charts: 0-9, A-Z, a-z ²');
  const rows = Math.ceil(charts.length / perRow);
  // Four rows of three need 286 by 260 mm, gaps on the outer edges included, which makes 1081 by
  // 983 pixels.
  const graphics = open(
    Math.round((perRow * (width + gap) + gap) / mm),
    Math.round((rows * (height + gap) + gap) / mm),
  );
  if (graphics instanceof CGraphics) graphics.m_oFontManager = g_fontManager;
  const theme = GenerateDefaultTheme();
  for (const [index, chart] of charts.entries()) {
    const space = chartOf(chartText(chart));
    space.parent = { getParentObjects: () => ({ theme, slide: null, layout: null, master: null }) };
    const transform = new CMatrix();
    // Index 4 falls in column 1 of row 1, which puts its corner at 98 mm across and 68 mm down.
    transform.tx = gap + (index % perRow) * (width + gap);
    transform.ty = gap + Math.floor(index / perRow) * (height + gap);
    Object.assign(space, { extX: width, extY: height, transform });
    space.draw(graphics);
  }
}
