/*
 * Calls setters on a small bar chart and compares both their answer and the XML that the chart
 * then writes. The table takes a fresh chart for each row and makes its change inside `edit`, so
 * that rows don't influence each other. A second test goes through the order of series and the
 * three answers about equations of trend lines, step by step on one chart.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import '../../../word/index.ts';
import { edit, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import { CreateSolidFillRGB } from '../../format/fills/createFill.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { AX_POS_L, TRENDLINE_TYPE_MOVING_AVG } from '../model/constants.ts';
import { newChart } from '../presets/newChart.ts';
import { textsOf } from '../testing/chartFiles.ts';
import './chartCommands.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const make = (type: number = Kind.barNormal): CChartSpace => newChart(type, { x: 0, y: 0, width: 150, height: 90 })!;
const red = CreateSolidFillRGB(255, 0, 0);

// A row holds its name, the call, the expected answer, and a pattern for the XML afterwards. In
// the first, 'a' is no number, so the middle point keeps 4.4 while its neighbours become 1 and 3.
// The series have four points, so index 3 is the last that can be painted and 4 is refused.
test.each<[string, (space: CChartSpace) => unknown, unknown, RegExp]>([
  ['values', (space) => space.SetValuesToDataPoints([1, 'a', 3], 1), true, /<c:v>1<.*<c:v>4.4<.*<c:v>3</s],
  ['values of no series', (space) => space.SetValuesToDataPoints([1], 9), false, /<c:v>4.3</],
  ['a name', (space) => space.SetSeriaName('Sales', 0), true, /<c:v>Sales</],
  ['a category', (space) => space.SetCatName('May', 2), true, /<c:v>May</],
  ['cells, which only sheets have', (space) => space.SetSeriaValues('=A1:A2', 0), false, /B\$2/],
  ['a fill of a point', (space) => space.SetDataPointFill(red, 0, 3), true, /<c:dPt><c:idx val="3"\/>.*FF0000/s],
  ['a point that isn’t there', (space) => space.SetDataPointFill(red, 0, 4), false, /<c:ser>/],
  ['a symbol that isn’t there', (space) => space.SetMarkerFill(red, 0, 0), false, /<c:ser>/],
  ['a format', (space) => space.SetAxieNumFormat('0%', AX_POS_L), true, /formatCode="0%" sourceLinked="0"/],
  ['a table', (space) => space.showDataTable(true), undefined, /<c:dTable>.*<c:showKeys val="1"/s],
  [
    'trend lines',
    (space) => space.showTrendlines(true, TRENDLINE_TYPE_MOVING_AVG, 3, 1),
    undefined,
    /(<c:trendline>.*"movingAvg"\/><c:period val="2"\/><c:dispRSqr.*){3}/s,
  ],
  [
    'titles of axes',
    (space) => space.showAxisTitlesByTypes(true, false, false, false, false),
    undefined,
    /<c:catAx>.*<c:title>.*<\/c:catAx><c:valAx>(?!.*<c:title>)/s,
  ],
])('a script sets %s', (_name, set, answer, written) => {
  const space = make();
  edit(
    () => expect(set(space)).toBe(answer),
    () => textsOf(space)[0],
  );
  expect(textsOf(space)[0]).toMatch(written);
});

test('series change places; equations are shown, hidden, or mixed', () => {
  const space = make();
  const [first, second] = space.getAllSeries();
  space.moveSeriesDown(first!);
  // The last series has nowhere further to go, so the order stays 1, 0, 2.
  space.moveSeriesDown(space.getAllSeries()[2]!);
  expect(space.chart!.plotArea!.charts[0]!.series.map(({ idx }) => idx)).toEqual([1, 0, 2]);
  expect(space.getDisplayTrendlinesEquation()).toBeNull();
  space.showTrendlines(true);
  // Only one of the trend lines gets its label here, and the answer for a mixture is undefined;
  // null means that there are no trend lines.
  second!.getLastTrendline()!.setShowLabel(true);
  expect(space.getDisplayTrendlinesEquation()).toBeUndefined();
  space.setDisplayTrendlinesEquation(true);
  expect(space.getDisplayTrendlinesEquation()).toBe(true);
});
