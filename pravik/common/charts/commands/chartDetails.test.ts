/*
 * Checks that what people set in the details and settings of a chart reaches its model, and that
 * the rest of the model stays as it was. Each test builds a chart from a short piece of markup or
 * a preset, changes it through `ChartDetails` or `changeChart`, and reads the result from the
 * model, from the written text, or through fresh details. `ChartDetails` copies the state of the
 * chart when it is made, and `applyTo` compares that copy with the chart as it then stands, so one
 * details object can be changed and applied several times. Where `edit` is used, its second
 * function reads what its first has changed.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import '../../../word/index.ts';
import { edit, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import {
  c_oKweChartDataLabelsPos,
  c_oKweChartLegendShowSettings,
  c_oKweGridLinesSettings,
} from '../../base/codes/charts.ts';
import { c_oKweChartTypeSettings } from '../../base/codes/chartTypes.ts';
import { formattingOf } from '../drawing/ChartText.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import type { SourceSeries } from '../model/series.ts';
import type { CBarChart } from '../model/typedCharts.ts';
import { newChart } from '../presets/newChart.ts';
import { chartOf, textsOf } from '../testing/chartFiles.ts';
import { chartText } from '../testing/chartTexts.ts';
import { ChartDetails } from './chartDetails.ts';
import { changeChart, readChart } from './chartSettings.ts';
import { setChartSeries } from './setChartSeries.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const { ctr, none, outEnd, t } = c_oKweChartDataLabelsPos;
const chart = (kind: string, settings = ''): CChartSpace =>
  chartOf(chartText({ kind, settings, series: [{ name: 'North', values: [12, 36], categories: ['Jan', 'Feb'] }] }));
/**
 * The bars must stand beside each other here: stacked ones have no place outside their ends, which
 * the first row below relies on.
 */
const columns = '<c:barDir val="col"/><c:grouping val="clustered"/>';

// The last two entries of a row are the place that is asked for and the one that the model then
// holds. Null means that this kind of chart doesn't offer the place, so none is written.
test.each([
  ['columns', 'barChart', columns, outEnd, outEnd],
  ['columns, which have nothing above them', 'barChart', columns, t, null],
  ['lines', 'lineChart', '<c:grouping val="standard"/>', t, t],
  ['areas, which have no places', 'areaChart', '<c:grouping val="standard"/>', ctr, null],
])('labels stand only where files may say it: %s', (_name, kind, settings, position, expected) => {
  const space = chart(kind, settings);
  const details = new ChartDetails(space);
  expect(details.labels.position).toBe(none);
  // Both are needed: the place decides whether there are labels at all, `showVal` what they say.
  Object.assign(details.labels, { position, showVal: true });
  const labels = (): unknown => {
    const own = space.getAllSeries()[0]!.dLbls;
    return own && [own.dLblPos, own.showVal, own.showCatName];
  };
  // The labels appear even where their place is refused: for areas this reads null, true, false.
  expect(edit(() => details.applyTo(space), labels)).toEqual([expected, true, false]);
  // `showVal` is still true in these details. The place `none` alone is enough to take the labels
  // away.
  details.labels.position = none;
  details.applyTo(space);
  expect(new ChartDetails(space).labels.position).toBe(none);
});

test('a label that differs shows what the others show from then on', () => {
  // The label of the second point has settings of its own and says nothing of values, so it would
  // lack them if only the settings of the series were changed.
  const own = '<c:dLbls><c:dLbl><c:idx val="1"/><c:showSerName val="1"/></c:dLbl><c:showSerName val="1"/></c:dLbls>';
  // Labels can be switched on by the quick setting or in the details, and both ways must reach the
  // single label.
  const changes: ((space: CChartSpace) => void)[] = [
    (space) => changeChart(space, { hasLabels: true }),
    (space) => {
      const details = new ChartDetails(space);
      details.labels.showVal = true;
      details.applyTo(space);
    },
  ];
  for (const change of changes) {
    // Each way gets a new chart, or the second would find the work of the first already done.
    const space = chartOf(chartText({ kind: 'barChart', settings: columns, series: [{ values: [12, 36], own }] }));
    const shown = (): unknown => space.getAllSeries()[0]!.dLbls!.findDLblByIdx(1)!.showVal;
    expect(edit(() => change(space), shown)).toBe(true);
  }
});

test('what nobody can choose goes once a label says something else, and stays where it is only moved', () => {
  const own = '<c:dLbls><c:showLegendKey val="1"/><c:showVal val="1"/><c:showBubbleSize val="1"/></c:dLbls>';
  const space = chartOf(chartText({ kind: 'barChart', settings: columns, series: [{ values: [12, 36], own }] }));
  const details = new ChartDetails(space);
  // Both calls share one details object and one chart, so the second differs from the chart only
  // in `showCatName`; the place is already `ctr` by then.
  const change = (labels: object): unknown => {
    Object.assign(details.labels, labels);
    details.applyTo(space);
    const { showLegendKey, showBubbleSize } = space.getAllSeries()[0]!.dLbls!;
    return [showLegendKey, showBubbleSize];
  };
  // The order counts. The move comes first and keeps both flags; the category names come second
  // and clear them.
  expect([change({ position: ctr }), change({ showCatName: true })]).toEqual([
    [true, true],
    [false, false],
  ]);
});

test('labels that look otherwise come to no series that has none', () => {
  const own = '<c:dLbls><c:showVal val="1"/></c:dLbls>';
  // Here only the second point has a label, while the series as a whole shows none.
  const last = '<c:dLbls><c:dLbl><c:idx val="1"/><c:showVal val="1"/></c:dLbl><c:showVal val="0"/></c:dLbls>';
  const series = [{ values: [1, 2], own }, { values: [3, 4] }, { values: [5, 6], own: last }];
  const space = chartOf(chartText({ kind: 'barChart', settings: columns, series }));
  const details = new ChartDetails(space);
  Object.assign(details.labels, { position: outEnd, showSerName: true });
  details.applyTo(space);
  // The first series takes the name. The second still has no labels, hence undefined, and the
  // third keeps its general settings switched off.
  expect(space.getAllSeries().map(({ dLbls }) => dLbls?.showSerName)).toEqual([true, undefined, false]);
});

test('labels that are moved stay in two lines, and those that were taken away stay away', () => {
  const own =
    '<c:dLbls><c:dLbl><c:idx val="0"/><c:delete val="1"/></c:dLbl><c:showCatName val="1"/><c:showPercent val="1"/></c:dLbls>';
  const space = chartOf(chartText({ kind: 'pieChart', axes: [], series: [{ values: [12, 36], own }] }));
  const details = new ChartDetails(space);
  details.labels.position = outEnd;
  details.applyTo(space);
  const { dLblPos, separator, dLbl } = space.getAllSeries()[0]!.dLbls!;
  // A null separator means that none was written for the move. The one entry for a single label is
  // still the deleted one of the first slice.
  expect([dLblPos, separator, dLbl.map(({ bDelete }) => bDelete)]).toEqual([outEnd, null, [true]]);
});

test('an axis takes limits, a title and a format; a format that is called off changes nothing', () => {
  const space = chart('barChart', columns);
  const details = new ChartDetails(space);
  const values = details.axes.find(({ hasNumbers }) => hasNumbers)!;
  // From here the formats can be restored: copies of them are kept until the edit ends or is
  // cancelled.
  details.startEditData();
  values.getNumFmt().putFormatCode('0%');
  details.cancelEditData();
  const read = (): unknown =>
    new ChartDetails(space).axes.map(({ title, max, numFmt }) => [title, max, numFmt.getFormatCode()]);
  // The cancelled 0% must not arrive, so both axes still read General.
  expect(edit(() => details.applyTo(space), read)).toEqual([
    ['', null, 'General'],
    ['', null, 'General'],
  ]);
  details.startEditData();
  // The format has to be fetched again, because cancelling put the kept copy in place of the
  // object that was changed before.
  values.getNumFmt().putFormatCode('0.00');
  values.getNumFmt().putSourceLinked(false);
  details.endEditData();
  // Limits and title lie outside the edit of the formats: they are set directly on the axis, and
  // cancelling wouldn't bring them back.
  Object.assign(values, { max: 50, title: 'Amount' });
  expect(edit(() => details.applyTo(space), read)).toEqual([
    ['', null, 'General'],
    ['Amount', 50, '0.00'],
  ]);
});

test('a title with another text looks as before, also where only the letters say how', () => {
  // The size of 24 points stands at the paragraph, the bold only at the letters. The markup stops
  // right after the letters' properties, so that the check below can put the new text directly
  // behind it.
  const title = '<a:bodyPr rot="0"/><a:p><a:pPr><a:defRPr sz="2400"/></a:pPr><a:r><a:rPr b="1"/>';
  const text = chartText({ kind: 'barChart', settings: columns, title: 'Old', series: [{ values: [1, 2] }] });
  // This relies on the exact markup that `chartText` writes for a title. Without a match the text
  // stays unchanged, and the check below fails.
  const space = chartOf(text.replace('<a:bodyPr/><a:p><a:r><a:rPr/>', title));
  changeChart(space, { title: 'New' });
  expect(textsOf(space).join('')).toContain(`${title}<a:t>New</a:t>`);
});

test('what a chart shows for the first time looks as its style says', () => {
  const space = newChart(c_oKweChartTypeSettings.lineNormal, { x: 0, y: 0, width: 100, height: 60 })!;
  changeChart(space, { title: 'Sales', hasLabels: true });
  const details = new ChartDetails(space);
  const categories = details.axes.find(({ hasNumbers }) => !hasNumbers)!;
  Object.assign(categories, { title: 'Month', gridlines: c_oKweGridLinesSettings.majorMinor });
  details.applyTo(space);
  const { chart, chartStyle: style } = space;
  const axis = chart!.plotArea!.getAxisByTypes().catAx[0]!;
  // Each part is paired with the entry of the style that it must take its letters from.
  const parts = [
    [chart!.title, style!.title],
    [axis.title, style!.axisTitle],
    [chart!.plotArea!.charts[0]!.series[0]!.dLbls, style!.dataLabel],
  ] as const;
  for (const [part, entry] of parts) expect(formattingOf(part!.txPr)!.FontSize).toBe(entry!.defRPr!.FontSize);
  // Other programs read only what the text itself says.
  for (const [title, entry] of [
    [chart!.title, style!.title],
    [axis.title, style!.axisTitle],
  ] as const)
    expect(formattingOf(title!.tx!.rich)!.FontSize).toBe(entry!.defRPr!.FontSize);
  expect([axis.majorGridlines!.ln!.w, axis.minorGridlines!.ln!.w]).toEqual([
    style!.gridlineMajor!.spPr!.ln!.w,
    style!.gridlineMinor!.spPr!.ln!.w,
  ]);
  const readLines = (): unknown => [axis.majorGridlines === null, axis.minorGridlines === null];
  // Going from both kinds of lines to the minor ones must remove the major lines and leave the
  // others.
  categories.gridlines = c_oKweGridLinesSettings.minor;
  expect(edit(() => details.applyTo(space), readLines)).toEqual([true, false]);
  // Letters that are larger in all of the chart are so there as well.
  changeChart(space, { title: '', hasLabels: false });
  // Title and labels are gone at this moment, so they are made anew afterwards and can't simply
  // have grown along with the rest.
  space.parts.changeFontSize(true);
  const { FontSize } = formattingOf(space.txPr)!;
  changeChart(space, { title: 'Sales', hasLabels: true });
  expect(formattingOf(chart!.plotArea!.charts[0]!.series[0]!.dLbls!.txPr)!.FontSize).toBe(FontSize);
  // Labels take the size of the whole chart, but a title stays larger than that.
  expect(formattingOf(chart!.title!.txPr)!.FontSize).toBeGreaterThan(FontSize!);
});

test('labels that the chart itself has are known, and can be taken away', () => {
  // These labels belong to the group of bars, not to one of its series.
  const behind = '<c:dLbls><c:showVal val="1"/></c:dLbls>';
  const space = chartOf(chartText({ kind: 'barChart', settings: columns, series: [{ values: [12, 36] }], behind }));
  expect(readChart(space).hasLabels).toBe(true);
  edit(
    () => changeChart(space, { hasLabels: false }),
    () => textsOf(space)[0],
  );
  expect([readChart(space).hasLabels, textsOf(space)[0]!.includes('dLbls')]).toEqual([false, false]);
});

test('charts of the newer kinds show their title and their labels to people, who can change them', () => {
  const data =
    '<cx:data id="0"><cx:numDim type="val"><cx:lvl ptCount="1"><cx:pt idx="0">5</cx:pt></cx:lvl></cx:numDim></cx:data>';
  // `dataId` ties the series to the data with the id 0 above.
  const series =
    '<cx:series layoutId="funnel"><cx:dataLabels><cx:visibility value="1"/></cx:dataLabels><cx:dataId val="0"/></cx:series>';
  const space = chartOf(
    `<cx:chartSpace><cx:chartData>${data}</cx:chartData><cx:chart><cx:title><cx:tx><cx:txData><cx:v>Ages</cx:v></cx:txData></cx:tx></cx:title><cx:plotArea><cx:plotAreaRegion>${series}</cx:plotAreaRegion></cx:plotArea></cx:chart></cx:chartSpace>`,
  );
  expect(readChart(space)).toMatchObject({ title: 'Ages', hasLabels: true });
  const details = new ChartDetails(space);
  Object.assign(details.labels, { showCatName: true, showVal: false });
  details.applyTo(space);
  // All three flags are written out, also those that are off.
  expect(textsOf(space)[0]).toContain('<cx:visibility seriesName="0" categoryName="1" value="0"/>');
  changeChart(space, { hasLabels: true });
  expect(readChart(space).hasLabels).toBe(true);
  changeChart(space, { hasLabels: false });
  expect(textsOf(space)[0]).not.toContain('dataLabels');
});

test('another style leaves the titles of axes, and the bars of a combination as they stand', () => {
  const space = newChart(c_oKweChartTypeSettings.barStacked, { x: 0, y: 0, width: 100, height: 60 })!;
  const details = new ChartDetails(space);
  details.axes[1]!.title = 'Euro';
  // This splits the chart: the first series becomes a line, and the other bars stay in a group of
  // their own.
  details.series[0]!.kind = c_oKweChartTypeSettings.lineNormal;
  details.applyTo(space);
  changeChart(space, { style: 1 });
  const { charts } = space.chart!.plotArea!;
  // An overlap of 100 puts the bars of a stack exactly on each other, so a change of style must
  // not reset it. The group of lines has no such value, hence undefined.
  expect([new ChartDetails(space).axes[1]!.title, charts.map((one) => (one as CBarChart).overlap)]).toEqual([
    'Euro',
    [100, undefined],
  ]);
});

test('a legend can lie over the plot', () => {
  const space = newChart(c_oKweChartTypeSettings.lineNormal, { x: 0, y: 0, width: 100, height: 60 })!;
  const { leftOverlay, left } = c_oKweChartLegendShowSettings;
  changeChart(space, { legend: leftOverlay });
  // One setting becomes two values in the model, the side and whether it overlaps, and reading
  // joins them again.
  expect(space.chart!.legend).toMatchObject({ legendPos: left, overlay: true });
  expect(readChart(space).legend).toBe(leftOverlay);
});

test('a stock chart that has lost prices becomes one of lines', () => {
  const { stock, lineNormal } = c_oKweChartTypeSettings;
  const space = newChart(stock, { x: 0, y: 0, width: 100, height: 60 })!;
  // Two series of one cell each, `Sheet1!$B$2` and `Sheet1!$C$2`. A stock chart needs at least
  // three: high, low and close.
  const prices = ['B', 'C'].map((column) => ({ Val: { Formula: `Sheet1!$${column}$2`, NumCache: [{ val: 1 }] } }));
  setChartSeries(space, prices as unknown as SourceSeries[]);
  expect([space.getChartType(), space.getAllSeries().length]).toEqual([lineNormal, 2]);
});
