/*
 * Tests how charts change from one kind to another, as a whole through changeChartType or one
 * series at a time through placeSeries. Each test makes a chart or reads one from text, changes
 * it, and looks at the model or at the text written from it. Several go through a row of kinds
 * with the same chart, so a setting lost at one step is missed at the later ones too. The order of
 * the kinds in such a row is therefore part of the test.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import '../../../word/index.ts';
import { edit, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { c_oKweChartDataLabelsPos, c_oKweTickLabelsPos } from '../../base/codes/charts.ts';
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import { CreateSolidFillRGB } from '../../format/fills/createFill.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import { formattingOf } from '../drawing/ChartText.ts';
import type { CValAx } from '../model/axes.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { CROSS_BETWEEN_MID_CAT, CROSSES_AUTO_ZERO, CROSSES_MAX } from '../model/constants.ts';
import { CErrBars } from '../model/formats.ts';
import { CreateTextBodyFromString } from '../model/textBodies.ts';
import { CheckObjectTextPr } from '../model/textFormatting.ts';
import { CDLbl, CDLbls, CLayout } from '../model/texts.ts';
import type { CBarChart, CPieChart } from '../model/typedCharts.ts';
import { chartOf, textsOf } from '../testing/chartFiles.ts';
import { chartText } from '../testing/chartTexts.ts';
import { canCreateChart, changeChartType } from './createChart.ts';
import { newChart } from './newChart.ts';
import { placeSeries } from './placeSeries.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * Columns made this way have three series, numbered 0 to 2, which strings such as '01' and '012'
 * in the expected groups rely on.
 */
const make = (type: number): CChartSpace => newChart(type, { x: 0, y: 0, width: 150, height: 90 })!;
/** Each chart with the numbers of its series, and whether it stands between the second axes. */
const groups = (space: CChartSpace): unknown =>
  space.chart!.plotArea!.charts.map((chart) => [
    chart.constructor.name,
    chart.series.map(({ idx }) => idx).join(''),
    chart.isSecondaryAxis(),
  ]);

/**
 * A chart made as the first kind reports itself as the second, so the test below must not expect
 * the number it asked for.
 */
const sameKinds: Readonly<Record<number, number>> = { [Kind.scatterMarker]: Kind.scatter };
// The kinds come from the table itself, so one that canCreateChart begins to accept is tested
// without a change here.
test.each(Object.entries(Kind).filter(([, type]) => canCreateChart(type)))('a new chart is a %s', (_name, type) => {
  const space = make(type);
  space.recalculate();
  expect(space.getChartType()).toBe(sameKinds[type] ?? type);
  // Some programs open no file in which these have two axes alone.
  const needsThree = /<c:(line3D|surface3D|surface)Chart>(.*?)<\/c:\1Chart>/.exec(textsOf(space)[0]!)?.[2];
  // The second group of the pattern is what stands inside the chart element. For other kinds it is
  // undefined and nothing is checked. The three are the axes of categories, of values and of
  // series.
  if (needsThree) expect(needsThree.match(/<c:axId /g)).toHaveLength(3);
  // Areas and surfaces reach from edge to edge.
  const [text] = textsOf(space);
  // Areas with bars are the exception, because the bars placed among them need room at both ends
  // of the axis.
  if (/<c:(area|surface3D|surface)Chart>/.test(text!) && type !== Kind.comboAreaBar)
    expect(text).toContain('<c:crossBetween val="midCat"/>');
});

test('a series becomes a line between axes of its own, and comes back', () => {
  const space = make(Kind.barNormal);
  // Asked for anew at each step, so the test doesn't depend on a moved series staying the same
  // object.
  const last = (): ReturnType<CChartSpace['getAllSeries']>[number] => space.getAllSeries()[2]!;
  const steps = [
    [Kind.lineNormal, true],
    [Kind.lineNormal, false],
    [Kind.barNormal, false],
  ] as const;
  const seen = steps.map(([type, isSecondary]) => {
    edit(
      () => expect(placeSeries(space, last(), type, isSecondary)).toBe(true),
      () => groups(space),
    );
    return groups(space);
  });
  // In the second step the line comes over to the first axes, and in the third it joins the bars
  // again. A line chart left without series must not remain in the plot.
  expect(seen).toEqual([
    [
      ['CBarChart', '01', false],
      ['CLineChart', '2', true],
    ],
    [
      ['CBarChart', '01', false],
      ['CLineChart', '2', false],
    ],
    [['CBarChart', '012', false]],
  ]);
  // The pair of axes made for the line is gone along with its last use.
  expect(space.chart!.plotArea!.axId).toHaveLength(2);
  expect(placeSeries(make(Kind.pie), last(), Kind.lineNormal, false)).toBe(false);
});

test('a line between the first axes stands before those between the second ones', () => {
  // Three series are split at Math.ceil(3 / 2) = 2, so 0 and 1 begin as bars and 2 as a line
  // between the second axes.
  const space = make(Kind.comboBarLineSecondary);
  edit(
    () => expect(placeSeries(space, space.getAllSeries()[1]!, Kind.lineNormal, false)).toBe(true),
    () => groups(space),
  );
  // Series 1 gets a line chart of its own instead of joining series 2, since the two stand between
  // different axes. The new chart goes before the secondary one, not to the end.
  expect(groups(space)).toEqual([
    ['CBarChart', '0', false],
    ['CLineChart', '1', false],
    ['CLineChart', '2', true],
  ]);
});

test('all bars between the same axes stand upon each other when one of them is told to', () => {
  const space = make(Kind.barNormal);
  const labels = new CDLbls();
  labels.setShowVal(true);
  labels.setDLblPos(c_oKweChartDataLabelsPos.outEnd);
  // The label belongs to series 0, while series 2 is the one told to stack. Its position has to
  // change although its own series wasn't touched.
  space.getAllSeries()[0]!.setDLbls(labels);
  // With series 1 out of the way as a line, the bars are 0 and 2, and the line has to come through
  // the stacking unharmed.
  placeSeries(space, space.getAllSeries()[1]!, Kind.lineNormal, false);
  edit(
    () => expect(placeSeries(space, space.getAllSeries()[2]!, Kind.barStacked, false)).toBe(true),
    () => textsOf(space)[0],
  );
  expect(groups(space)).toEqual([
    ['CBarChart', '02', false],
    ['CLineChart', '1', false],
  ]);
  const [text] = textsOf(space);
  expect(text).toMatch(/<c:barChart>.*<c:grouping val="stacked"\/>.*<c:overlap val="100"\/>/);
  // Stacked bars have no room for them there, and some programs open no such file.
  expect(text).not.toContain('outEnd');
});

test('points stand along the categories of bars; bars beside points have axes of their own', () => {
  const space = make(Kind.barNormal);
  expect(placeSeries(space, space.getAllSeries()[2]!, Kind.scatterLineMarker, false)).toBe(true);
  const bars = ['CBarChart', '01', false];
  expect(groups(space)).toEqual([bars, ['CScatterChart', '2', false]]);
  // The kind is still one of points, but now the second axes are asked for, which adds a pair to
  // the two axes of the bars.
  expect(placeSeries(space, space.getAllSeries()[2]!, Kind.scatter, true)).toBe(true);
  expect(groups(space)).toEqual([bars, ['CScatterChart', '2', true]]);
  expect(space.chart!.plotArea!.axId).toHaveLength(4);
  changeChartType(space, Kind.scatterLine);
  // The first axes are asked for, but after the change above they belong to the points and both
  // measure values. Bars need categories, so they end up between second axes, as the `true` below
  // shows.
  expect(placeSeries(space, space.getAllSeries()[0]!, Kind.barNormal, false)).toBe(true);
  expect(groups(space)).toEqual([
    ['CScatterChart', '12', false],
    ['CBarChart', '0', true],
  ]);
});

test('a label that was moved goes back to its point with another kind of chart', () => {
  const space = make(Kind.pie);
  const labels = new CDLbls();
  const label = new CDLbl();
  label.setIdx(1);
  label.setShowCatName(true);
  // An empty layout is enough here, as `moved` only asks whether there is one.
  label.setLayout(new CLayout());
  labels.addDLbl(label);
  space.getAllSeries()[0]!.setDLbls(labels);
  const moved = (): unknown =>
    space.getAllSeries()[0]!.dLbls!.dLbl.map((one) => [one.showCatName, one.layout !== null]);
  expect(moved()).toEqual([[true, true]]);
  changeChartType(space, Kind.barNormal);
  // What the label shows is kept; only its place is dropped, which was meant for a slice.
  expect(moved()).toEqual([[true, false]]);
});

test('what people gave a series survives the kinds that can have it', () => {
  const space = make(Kind.barNormal);
  const [first] = space.getAllSeries();
  // The colour 1, 2, 3 is written as 010203, which is easy to find in the text.
  first!.spPr!.setFill(CreateSolidFillRGB(1, 2, 3));
  const bars = new CErrBars();
  bars.setVal(1.5);
  first!.addErrBars(bars);
  // The kinds follow each other on one chart, so the fill and the error bars are handed on four
  // times, through points and a combination as well.
  for (const type of [Kind.lineNormal, Kind.scatterLine, Kind.comboBarLine, Kind.barStacked]) {
    changeChartType(space, type);
    expect(textsOf(space)[0]).toMatch(/010203.*<c:errBars>.*1.5/s);
  }
});

test('another kind keeps the axes, the legend and the ground as people have them', () => {
  const space = make(Kind.barNormal);
  const { plotArea, legend } = space.chart!;
  const own = new CSpPr();
  own.setFill(CreateSolidFillRGB(9, 8, 7));
  plotArea!.setSpPr(own);
  plotArea!.getVerticalAxis()!.scaling!.setMax(7);
  // Held on to so that `seen` can tell whether a change kept the series or made new ones.
  const series = space.getAllSeries()[0]!;
  const seen = (): unknown => [
    space.getChartType(),
    space.chart!.plotArea!.getVerticalAxis()!.scaling!.max,
    space.chart!.legend === legend,
    textsOf(space)[0]!.includes('090807'),
    space.getAllSeries()[0] === series,
  ];
  // The second value is the limit expected on the value axis, the third whether the first series
  // is still the same object. From bars to bars the chart is changed in place and keeps it; lines
  // are assembled anew, and from then on it stays false. The limit of 7 lasts until the values
  // become shares, for which it means nothing.
  const steps = [
    [Kind.barStacked, 7, true],
    [Kind.barStacked3d, 7, true],
    [Kind.barNormal, 7, true],
    [Kind.lineNormal, 7, false],
    [Kind.lineStackedMarker, 7, false],
    [Kind.areaStackedPer, null, false],
  ] as const;
  for (const [type, max, isSame] of steps) {
    edit(() => changeChartType(space, type), seen);
    expect(seen()).toEqual([type, max, true, true, isSame]);
  }
  // The third kind of bars above had to take the depth away again that the second one brought.
  expect(space.chart!.view3D).toBeNull();
});

// The rotation is in 60,000ths of a degree, so -5,400,000 is a quarter turn. Bars that lie down
// have their value axis at the bottom, where the title must be straight, hence undefined. With
// second axes in the plot, the new axis keeps its own crossing and does not take over the old one
// at the maximum.
test.each([
  ['bars that lie down', Kind.hBarNormal, undefined, CROSSES_MAX],
  ['lines', Kind.lineNormal, -5_400_000, CROSSES_MAX],
  ['columns with a line along an axis of its own', Kind.comboBarLineSecondary, -5_400_000, CROSSES_AUTO_ZERO],
])('the axes of %s show what those of columns did, with titles that can be read', (_name, type, rot, crosses) => {
  const turned = '<c:title><c:tx><c:rich><a:bodyPr rot="-5400000"/><a:p/></c:rich></c:tx></c:title>';
  const scaling = '<c:logBase val="10"/><c:max val="1000"/>';
  // Two series, because a combination can't be made of fewer.
  const series = [{ values: [50] }, { values: [70] }];
  const text = chartText({ kind: 'barChart', settings: '<c:barDir val="col"/>', series, scaling });
  // The first group ends after the gridlines, so the title is put right behind them. The last
  // `autoZero` from there on becomes `max`, which gives the axis a crossing that differs from the
  // usual one.
  const space = chartOf(text.replace(/(<c:valAx>.*<c:majorGridlines\/>)(.*)autoZero/s, `$1${turned}$2max`));
  changeChartType(space, type);
  const { crosses: side, scaling: shown, title } = space.chart!.plotArea!.getAxisByTypes().valAx[0]!;
  expect([shown!.logBase, shown!.max, title!.tx!.rich!.bodyPr!.rot, side]).toEqual([10, 1000, rot, crosses]);
});

test.each([
  ['columns', Kind.barStackedPer],
  ['lines', Kind.lineStackedPer],
])('shares that %s show have no limits, units and scale of numbers', (_name, type) => {
  // Goes in at the end of the value axis, taking the place of its closing tag and bringing that
  // tag along.
  const units = '<c:majorUnit val="200"/><c:dispUnits><c:builtInUnit val="thousands"/></c:dispUnits></c:valAx>';
  const scaling = '<c:logBase val="10"/><c:max val="1000"/>';
  const text = chartText({ kind: 'barChart', settings: '<c:barDir val="col"/>', series: [{ values: [50] }], scaling });
  const space = chartOf(text.replace('</c:valAx>', units));
  changeChartType(space, type);
  const { scaling: shown, majorUnit, dispUnits } = space.chart!.plotArea!.getAxisByTypes().valAx[0] as CValAx;
  // For lines, takeSettings first merges everything from the old axis and then clears what depends
  // on the measure, because plain numbers have turned into shares. A maximum of 1000 would make no
  // sense where 1 is the whole.
  expect([shown!.logBase, shown!.max, majorUnit, dispUnits]).toEqual([null, null, null, null]);
});

test('an axis without lines across the chart gets none with another kind', () => {
  const space = make(Kind.barNormal);
  // Found by its type and not as the vertical axis, since the values run along the bottom once
  // bars lie down.
  const gridlines = (): unknown => space.chart!.plotArea!.getAxisByTypes().valAx[0]!.majorGridlines;
  space.chart!.plotArea!.getVerticalAxis()!.setMajorGridlines(null);
  for (const type of [Kind.lineNormal, Kind.hBarNormal, Kind.areaNormal]) {
    changeChartType(space, type);
    expect(gridlines()).toBeNull();
  }
});

test('bars that lie down keep the gaps between them, and slices the angle at which they begin', () => {
  const own = (space: CChartSpace): unknown => {
    // The chart is only one of the two at a time. Bars have no `firstSliceAng`, so `??` goes on to
    // their gap and overlap.
    const { firstSliceAng, gapWidth, overlap } = space.chart!.plotArea!.charts[0] as CBarChart & CPieChart;
    return firstSliceAng ?? [gapWidth, overlap];
  };
  const [columns, pie] = [make(Kind.barNormal), make(Kind.pie)];
  (columns.chart!.plotArea!.charts[0] as CBarChart).setGapWidth(40);
  (columns.chart!.plotArea!.charts[0] as CBarChart).setOverlap(20);
  (pie.chart!.plotArea!.charts[0] as CPieChart).setFirstSliceAng(90);
  // Stacking changes the overlap from 20 to 100, because takeSpacing hands it on only between
  // charts that are both stacked or both not. The gap of 40 goes along either way, and had to
  // survive the bars lying down before.
  const steps = [
    [columns, Kind.hBarNormal, [40, 20]],
    [columns, Kind.barStacked, [40, 100]],
    [pie, Kind.doughnut, 90],
  ] as const;
  for (const [space, type, expected] of steps) {
    changeChartType(space, type);
    expect(own(space)).toEqual(expected);
  }
});

test('a pie has its depth in files, too, and can lose it again', () => {
  const kindsIn = (space: CChartSpace): unknown => textsOf(space)[0]!.match(/<c:(view3D|pie\w*)>/g);
  // Written as text and read back, so the depth has to be in the file and not just in the model.
  const space = chartOf(textsOf(make(Kind.pie3d))[0]!);
  expect(kindsIn(space)).toEqual(['<c:view3D>', '<c:pie3DChart>']);
  changeChartType(space, Kind.pie);
  expect([space.getChartType(), kindsIn(space)]).toEqual([Kind.pie, ['<c:pieChart>']]);
});

test('the labels of axes keep their size, whichever way they lie', () => {
  const space = make(Kind.barNormal);
  const { catAx, valAx } = space.chart!.plotArea!.getAxisByTypes();
  for (const axis of [catAx[0]!, valAx[0]!]) CheckObjectTextPr(axis, Object.assign(new CTextPr(), { FontSize: 18 }));
  // Points have two value axes and no categories. The size given to the category axis must pass to
  // the horizontal value axis there, and back to a category axis with the lines.
  for (const type of [Kind.hBarNormal, Kind.scatter, Kind.lineNormal]) {
    changeChartType(space, type);
    const axes = Object.values(space.chart!.plotArea!.getAxisByTypes()).flat();
    expect(axes.map(({ txPr }) => formattingOf(txPr)?.FontSize)).toEqual([18, 18]);
  }
});

test('areas begin at the axis, bars between them do not; shares are written as such', () => {
  const axisOf = (space: CChartSpace): unknown[] => {
    const axis = space.chart!.plotArea!.getAxisByTypes().valAx[0] as CValAx;
    return [axis.crossBetween === CROSS_BETWEEN_MID_CAT, axis.numFmt!.formatCode];
  };
  const seen = [Kind.areaNormal, Kind.comboAreaBar, Kind.areaStackedPer].map((type) => {
    const changed = make(Kind.barNormal);
    changeChartType(changed, type);
    // A changed chart must match one newly made of that kind, so nothing of the bars may linger in
    // where the axes cross or in the number format.
    expect(axisOf(changed)).toEqual(axisOf(make(type)));
    const result = axisOf(changed);
    changeChartType(changed, Kind.barNormal);
    // The way back counts as well: bars must not inherit the crossing of the areas, nor the `0%`
    // of the shares.
    expect(axisOf(changed)).toEqual([false, 'General']);
    return result;
  });
  expect(seen).toEqual([
    [true, 'General'],
    [false, 'General'],
    [true, '0%'],
  ]);
});

test('what stands is no more seen from right above, where a map was before, and its height can be read', () => {
  const space = make(Kind.contourNormal);
  const { TICK_LABEL_POSITION_NEXT_TO: beside, TICK_LABEL_POSITION_NONE: none } = c_oKweTickLabelsPos;
  const seen = (): unknown => [space.chart!.view3D!.rotX, space.chart!.plotArea!.getAxisByTypes().valAx[0]!.tickLblPos];
  // A map is looked at straight from above, at 90 degrees, and its value axis has no labels.
  expect(seen()).toEqual([90, none]);
  // Bars must not take over the 90 degrees. replacePlot drops the view of a map before it sets the
  // depth, so the angle starts afresh.
  expect(edit(() => changeChartType(space, Kind.barNormal3d), seen)).toEqual([15, beside]);
});

test('points get their lines and markers back', () => {
  const space = make(Kind.scatter);
  // Points without lines stand between kinds that have them, so the lines have to go and then come
  // back.
  for (const type of [Kind.scatterLine, Kind.scatterSmoothMarker, Kind.scatter, Kind.scatterLineMarker]) {
    changeChartType(space, type);
    expect(space.getChartType()).toBe(type);
  }
});

test('bars show the values that slices showed as shares, in the size of their chart', () => {
  const space = make(Kind.pie);
  const labels = new CDLbls();
  labels.setShowPercent(true);
  labels.setTxPr(CreateTextBodyFromString('', null, labels));
  CheckObjectTextPr(labels, Object.assign(new CTextPr(), { FontSize: 40 }));
  space.getAllSeries()[0]!.setDLbls(labels);
  changeChartType(space, Kind.barNormal);
  const { dLbls } = space.getAllSeries()[0]!;
  // Shares of a whole belong to slices, so the label turns to the value instead of vanishing.
  expect([dLbls!.showVal, dLbls!.showPercent]).toEqual([true, false]);
  // The 40 given to the labels of the slices isn't carried over to the bars.
  expect(formattingOf(dLbls!.txPr)?.FontSize).toBe(9);
});

test('a chart of the newer kinds becomes one of the others', () => {
  // Writes one level of points, numbered from 0, with a count that matches them.
  const level = (values: readonly (string | number)[]): string =>
    `<cx:lvl ptCount="${values.length}">${values.map((value, at) => `<cx:pt idx="${at}">${value}</cx:pt>`).join('')}</cx:lvl>`;
  const titled = (text: string): string =>
    `<cx:title><cx:tx><cx:txData><cx:v>${text}</cx:v></cx:txData></cx:tx></cx:title>`;
  // A funnel with two points, whose names and numbers come from cells. Its title, its series name
  // and the title of its first axis are plain text without a formula.
  const space = chartOf(
    `<cx:chartSpace><cx:chartData><cx:data id="0"><cx:strDim type="cat"><cx:f>Sheet1!$A$2:$A$3</cx:f>${level(['a', 'b'])}</cx:strDim><cx:numDim type="val"><cx:f>Sheet1!$B$2:$B$3</cx:f>${level([3, 4])}</cx:numDim></cx:data></cx:chartData><cx:chart>${titled('Visits')}<cx:plotArea><cx:plotAreaRegion><cx:series layoutId="funnel"><cx:tx><cx:txData><cx:v>2023</cx:v></cx:txData></cx:tx><cx:dataId val="0"/></cx:series></cx:plotAreaRegion><cx:axis id="0"><cx:catScaling/>${titled('Page')}</cx:axis></cx:plotArea></cx:chart></cx:chartSpace>`,
  );
  edit(
    () => expect(changeChartType(space, Kind.barNormal)).toBe(true),
    () => [space.isChartEx(), space.getChartType()],
  );
  const [series] = space.getAllSeries();
  // Both the cached values and the formula have to arrive. The numbers come back as strings, since
  // that is how the points hold them.
  expect([
    series!.getCategories()!.getValues(),
    series!.getValLit()!.getValues(),
    series!.getNumbers()!.getFormula(),
  ]).toEqual([['a', 'b'], ['3', '4'], 'Sheet1!$B$2:$B$3']);
  // The pattern also checks the order: the chart title, the series name, then the category axis
  // with its title. The axis title arrives there because the first axis of the old chart is
  // matched with the one for names.
  expect(textsOf(space)[0]).toMatch(/<a:t>Visits<.*<c:tx><c:v>2023<.*<c:catAx>.*<a:t>Page</s);
});
