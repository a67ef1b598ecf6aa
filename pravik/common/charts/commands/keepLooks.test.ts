/*
 * Checks that series and single points keep their looks when the data of a chart are written anew
 * with others added, removed, renamed or moved. A chart gets settings for some points,
 * `writeChartData` brings in changed sources, and `shown` sums up the result as short lines of
 * text. Days as categories and series reordered by hand have tests of their own.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import '../../../word/index.ts';
import { edit, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { CDPt } from '../model/formats.ts';
import type { SourceSeries } from '../model/series.ts';
import { CDLbl, CDLbls } from '../model/texts.ts';
import { createChart } from '../presets/createChart.ts';
import { sampleSeries } from '../testing/chartSamples.ts';
import { writeChartData } from './chartData.ts';
import { seriesInOrder } from './setChartSeries.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const points = ['Jan', 'Feb', 'Mar', 'Apr'];
const sources = (series: readonly string[], months = points) =>
  sampleSeries(Kind.barNormal, { points: months, series });

/** Kind, name, and what single points have for themselves. */
const shown = (space: CChartSpace): string[] =>
  seriesInOrder(space).map((one) => {
    // A list without entries gives an empty text, so a series with nothing of its own ends in ": ,
    // ".
    const numbers = (parts: readonly { idx: number | null }[] = []): string => parts.map(({ idx }) => idx).join(' ');
    return `${one.constructor.name} ${one.getSeriesName()}: ${numbers(one.dPt)}, ${numbers(one.dLbls?.dLbl)}`;
  });

/**
 * Starts from Sales and Costs as bars and Margin as a line. Sales has settings for the points 1
 * and 2, Feb and Mar, and a label at 3, Apr; the expected lines show where these end up.
 */
const written = (series: readonly string[], months?: readonly string[]): string[] => {
  const space = createChart(Kind.comboBarLineSecondary, sources(['Sales', 'Costs', 'Margin']), true)!;
  const [first] = space.getAllSeries();
  for (const idx of [1, 2]) first!.addDPt(Object.assign(new CDPt(), { idx }));
  const labels = new CDLbls();
  labels.addDLbl(Object.assign(new CDLbl(), { idx: 3 }));
  first!.setDLbls(labels);
  const edited = { workbook: new Uint8Array(1), series: sources(series, months as string[]), beside: new Map() };
  return edit(
    () => writeChartData(space, edited),
    () => shown(space),
  );
};

// Without Feb, its settings go, Mar moves from 1 to 2 minus one, and the label of Apr from 3 to 2:
// "1, 2". With New after Jan, all three move on by one: "2 3, 4". If the number of points stays
// the same, nothing moves, whatever they are called. Income has no known name and takes the place
// of Sales, as it stands before Margin.
test.each<[what: string, series: string[], months: string[], expected: string[]]>([
  ['a series is gone', ['Sales', 'Margin'], points, ['CBarSeries Sales: 1 2, 3', 'CLineSeries Margin: , ']],
  ['and another has a new name', ['Income', 'Margin'], points, ['CBarSeries Income: 1 2, 3', 'CLineSeries Margin: , ']],
  [
    'there is one more between them',
    ['Sales', 'Gifts', 'Costs', 'Margin'],
    points,
    ['CBarSeries Sales: 1 2, 3', 'CBarSeries Gifts: , ', 'CBarSeries Costs: , ', 'CLineSeries Margin: , '],
  ],
  [
    'their cells have changed places',
    ['Margin', 'Sales', 'Costs'],
    points,
    ['CLineSeries Margin: , ', 'CBarSeries Sales: 1 2, 3', 'CBarSeries Costs: , '],
  ],
  ['a point is gone', ['Sales'], ['Jan', 'Mar', 'Apr'], ['CBarSeries Sales: 1, 2']],
  ['there is one more point', ['Sales'], ['Jan', 'New', 'Feb', 'Mar', 'Apr'], ['CBarSeries Sales: 2 3, 4']],
  ['points are called otherwise', ['Sales'], ['Feb', 'Mar', 'Apr', 'May'], ['CBarSeries Sales: 1 2, 3']],
])('series and points keep their looks where %s', (_what, series, months, expected) => {
  expect(written(series, months)).toEqual(expected);
});

test('points that are days keep their looks, too', () => {
  const days = (numbers: readonly number[]): SourceSeries[] => {
    const NumCache = numbers.map((val) => ({ val, numFormatStr: 'd/m/yyyy' }));
    const Cat = { Formula: 'Sheet1!$A$2:$A$9', NumCache, formatCode: 'd/m/yyyy' };
    // The sample only supplies the right number of points; its categories are replaced by numbers
    // with a date format.
    return sources(['Sales'], numbers.map(String)).map((one) => ({ ...one, Cat }));
  };
  const space = createChart(Kind.barNormal, days([45_292, 45_293, 45_294]), true)!;
  space.getAllSeries()[0]!.addDPt(Object.assign(new CDPt(), { idx: 2 }));
  // The middle day goes, so the settings at 2 must move to 1. That works only if days are compared
  // as the formatted text that the chart shows.
  writeChartData(space, { workbook: new Uint8Array(1), series: days([45_292, 45_294]), beside: new Map() });
  expect(shown(space)).toEqual(['CBarSeries Sales: 1, ']);
});

test('series that people have moved in the chart stay there, with their looks, when it gets more points', () => {
  const space = createChart(Kind.comboBarLineSecondary, sources(['Sales', 'Costs', 'Margin']), true)!;
  // Sales gets order 1, Costs 2 and Margin 0, which puts Margin first in the chart while the cells
  // keep their own order.
  for (const [at, one] of seriesInOrder(space).entries()) one.setOrder([1, 2, 0][at]!);
  // The sources still come as Sales, Costs, Margin; only the extra point is new, and it must not
  // bring the order of the cells back into the chart.
  const more = sources(['Sales', 'Costs', 'Margin'], [...points, 'May']);
  writeChartData(space, { workbook: new Uint8Array(1), series: more, beside: new Map() });
  expect(shown(space)).toEqual(['CLineSeries Margin: , ', 'CBarSeries Sales: , ', 'CBarSeries Costs: , ']);
});
