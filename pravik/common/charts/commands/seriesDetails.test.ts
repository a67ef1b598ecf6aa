/*
 * Takes charts through the edits of a dialog and checks what comes of them in the chart, in its
 * written XML, or in a copy read back from that XML. Most edits go through one helper, which reads
 * the details, lets a test alter them and applies them as one step. The test of added cells calls
 * the command for chart sources directly instead. Fonts are set up once for all tests and the
 * history before each one.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import '../../../word/index.ts';
import { edit, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { ERR_VAL_TYPE_PERCENTAGE, st_errdirX, st_errdirY, TRENDLINE_TYPE_POLY } from '../model/constants.ts';
import { CErrBars } from '../model/formats.ts';
import type { SourceSeries } from '../model/series.ts';
import { CDLbl, CDLbls } from '../model/texts.ts';
import { changeChartType } from '../presets/createChart.ts';
import { newChart } from '../presets/newChart.ts';
import { g_oChartStyles } from '../presets/presetTables.ts';
import { chartOf, textsOf } from '../testing/chartFiles.ts';
import { chartText } from '../testing/chartTexts.ts';
import { ChartDetails } from './chartDetails.ts';
import { setChartSeries } from './setChartSeries.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * The tests below count on three series here, "Series 1" to "Series 3", with `idx` from 0.
 */
const columns = (): CChartSpace => newChart(Kind.barNormal, { x: 0, y: 0, width: 150, height: 90 })!;
const names = (space: CChartSpace): string[] => space.getAllSeries().map((one) => one.getSeriesName());
/** The chart as it comes back from a file. */
const saved = (space: CChartSpace): CChartSpace => chartOf(textsOf(space)[0]!);

/**
 * Reads the details afresh, so each call starts from what the chart holds now. The callback alters
 * them in place, and nothing reaches the chart before `applyTo`.
 */
function change(space: CChartSpace, set: (details: ChartDetails) => void): void {
  const details = new ChartDetails(space);
  set(details);
  edit(
    () => details.applyTo(space),
    () => textsOf(space)[0],
  );
}

test('a hidden series is not drawn, stays in the file, and comes back to its place', () => {
  const space = columns();
  change(space, ({ series }) => {
    series[1]!.isShown = false;
  });
  // The second series keeps its `idx` of 1 while hidden, by which it can be found again.
  expect(textsOf(space)[0]).toMatch(/<c:ext [^>]*><c15:filteredBarSeries><c15:ser><c:idx val="1"\/>/);
  const back = saved(space);
  expect(names(back)).toEqual(['Series 1', 'Series 3']);
  // A hidden series has to go along to the new kind, as the name of the element around it depends
  // on the kind of chart.
  changeChartType(back, Kind.lineNormal);
  expect(textsOf(back)[0]).toContain('<c15:filteredLineSeries><c15:ser><c:idx val="1"/>');
  change(back, ({ series }) => {
    expect(series.map(({ name, isShown }) => [name, isShown])[1]).toEqual(['Series 2', false]);
    series[1]!.isShown = true;
  });
  expect(names(back)).toEqual(['Series 1', 'Series 2', 'Series 3']);
  expect(textsOf(back)[0]).not.toContain('c15:');
  // Series are hidden one by one while more than one is left: the count goes from 3 to 2 to 1,
  // then the third is refused.
  change(back, ({ series }) => {
    for (const one of series) one.isShown = false;
  });
  expect(names(back)).toEqual(['Series 3']);
});

test('a series gets its own kind, a trend line and error bars, and the axis other units', () => {
  const space = columns();
  change(space, ({ series, axes, table }) => {
    Object.assign(series[2]!, {
      kind: Kind.lineNormalMarker,
      isSecondary: true,
      trendline: TRENDLINE_TYPE_POLY,
      degree: 3,
    });
    // An amount for all points goes with each type but the custom one, which has reaches of its
    // own.
    Object.assign(series[0]!, { errorBars: ERR_VAL_TYPE_PERCENTAGE, errorAmount: 10 });
    Object.assign(axes[1]!, { isLogarithmic: true, isReversed: true, units: 1 });
    table.isShown = true;
  });
  // Read from a saved copy, so whatever wasn't written to the XML would be missing here.
  const { series, axes, table } = new ChartDetails(saved(space));
  expect(series[2]).toMatchObject({
    kind: Kind.lineNormalMarker,
    isSecondary: true,
    trendline: TRENDLINE_TYPE_POLY,
    degree: 3,
  });
  expect(series[0]).toMatchObject({ kind: Kind.barNormal, errorBars: ERR_VAL_TYPE_PERCENTAGE, errorAmount: 10 });
  expect(axes[1]).toMatchObject({ isLogarithmic: true, isReversed: true, units: 1 });
  // Only `isShown` was set: the keys come with the table.
  expect(table).toEqual({ isShown: true, hasKeys: true });
});

test('of error bars along both axes, those of the values are set', () => {
  const space = newChart(Kind.scatter, { x: 0, y: 0, width: 150, height: 90 })!;
  const [series] = space.getAllSeries();
  // Bars along X come first on purpose: taking simply the first ones would end in 20 and 5 instead
  // of 5 and 20.
  for (const direction of [st_errdirX, st_errdirY]) {
    const bars = new CErrBars();
    bars.setErrDir(direction);
    bars.setErrValType(ERR_VAL_TYPE_PERCENTAGE);
    bars.setVal(5);
    series!.addErrBars(bars);
  }
  change(space, (details) => {
    details.series[0]!.errorAmount = 20;
  });
  expect(series!.errBars.map(({ val }) => val)).toEqual([5, 20]);
});

test('the equation of a trend line is written in the colour of the other texts, whatever the style', () => {
  const space = newChart(Kind.scatter, { x: 0, y: 0, width: 150, height: 90 })!;
  change(space, ({ series }) => {
    Object.assign(series[0]!, { trendline: TRENDLINE_TYPE_POLY, degree: 2, hasEquation: true });
  });
  // Gives the first solid fill in the text properties of an element, or an empty string without
  // one.
  const colourIn = (text: string, part: string): string =>
    new RegExp(`<c:${part}>.*?<c:txPr>.*?(<a:solidFill>.*?</a:solidFill>).*?</c:${part}>`).exec(text)?.[1] ?? '';
  // Null leaves the chart as it was made. The styles then follow each other on the same chart, so
  // each has to replace the colours of the one before.
  for (const row of [null, ...g_oChartStyles[Kind.scatter]!]) {
    if (row) space.applyChartStyleByIds(row);
    const [text] = textsOf(space);
    expect(colourIn(text!, 'trendlineLbl')).toBe(colourIn(text!, 'valAx'));
  }
});

// The pattern is what a new series must still have to be of the same kind: lines without markers,
// or points without a line.
test.each([
  ['lineNormal', /<c:symbol val="none"/],
  ['scatter', /<a:ln><a:noFill/],
] as const)('more cells are another series of %s, without what was drawn over the last one', (name, kept) => {
  const space = newChart(Kind[name], { x: 0, y: 0, width: 150, height: 90 })!;
  change(space, ({ series }) => {
    Object.assign(series.at(-1)!, { trendline: TRENDLINE_TYPE_POLY, degree: 2, errorBars: ERR_VAL_TYPE_PERCENTAGE });
  });
  // A label of a single point, which must not be taken over by a series with other points.
  const labels = new CDLbls();
  labels.addDLbl(Object.assign(new CDLbl(), { idx: 1 }));
  space.getAllSeries().at(-1)!.setDLbls(labels);
  const count = space.getAllSeries().length;
  // One source more than there are series, each a single cell: $B$2, $C$2 and so on. The letters
  // suffice for four sources, so for charts of up to three series.
  const sources = Array.from({ length: count + 1 }, (_, at) => ({
    Val: { Formula: `Sheet1!$${'BCDE'[at]}$2`, NumCache: [{ val: 1 }] },
  }));
  edit(
    () => setChartSeries(space, sources as unknown as SourceSeries[]),
    () => textsOf(space)[0],
  );
  // The former last series and the one modelled on it, in this order.
  const [last, added] = textsOf(space)[0]!
    .match(/<c:ser>.*?<\/c:ser>/gs)!
    .slice(-2);
  for (const ofLast of [/trendline.*errBars/, /<c:dLbl>/])
    expect([last, added].map((text) => ofLast.test(text!))).toEqual([true, false]);
  expect(added).toMatch(kept);
  // The first accent colour of the last series must not be in the new one, whose colour comes from
  // its own number.
  expect(added).not.toContain(/accent\d/.exec(last!)![0]);
});

test('slices have neither axes nor trend lines, and share their place with no other kind', () => {
  const { series, canHaveTable } = new ChartDetails(
    chartOf(chartText({ kind: 'pieChart', axes: [], series: [{ values: [1] }] })),
  );
  expect([series[0]!.kind, series[0]!.hasStatistics, canHaveTable]).toEqual([null, false, false]);
});
