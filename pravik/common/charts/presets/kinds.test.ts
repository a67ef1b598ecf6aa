import { beforeAll, beforeEach, expect, test } from 'vitest';
import '../../../word/index.ts';
import { edit, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import { CreateSolidFillRGB } from '../../format/fills/createFill.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import { CErrBars } from '../model/formats.ts';
import { CDLbl, CDLbls, CLayout } from '../model/texts.ts';
import { textsOf } from '../testing/chartFiles.ts';
import { canCreateChart, changeChartType } from './createChart.ts';
import { newChart } from './newChart.ts';
import { placeSeries } from './placeSeries.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const make = (type: number): CChartSpace => newChart(type, { x: 0, y: 0, width: 150, height: 90 })!;
/** Each chart with the numbers of its series, and whether it stands between the second axes. */
const groups = (space: CChartSpace): unknown =>
  space.chart!.plotArea!.charts.map((chart) => [
    chart.constructor.name,
    chart.series.map(({ idx }) => idx).join(''),
    chart.isSecondaryAxis(),
  ]);

const sameKinds: Readonly<Record<number, number>> = { [Kind.scatterMarker]: Kind.scatter };
test.each(Object.entries(Kind).filter(([, type]) => canCreateChart(type)))('a new chart is a %s', (_name, type) => {
  const space = make(type);
  space.recalculate();
  expect(space.getChartType()).toBe(sameKinds[type] ?? type);
  // Some programs open no file in which these have two axes alone.
  const needsThree = /<c:(line3D|surface3D|surface)Chart>(.*?)<\/c:\1Chart>/.exec(textsOf(space)[0]!)?.[2];
  if (needsThree) expect(needsThree.match(/<c:axId /g)).toHaveLength(3);
});

test('a series becomes a line between axes of its own, and comes back', () => {
  const space = make(Kind.barNormal);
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
  expect(space.chart!.plotArea!.axId).toHaveLength(2);
  expect(placeSeries(make(Kind.pie), last(), Kind.lineNormal, false)).toBe(false);
});

test('points stand along the categories of bars; bars beside points have axes of their own', () => {
  const space = make(Kind.barNormal);
  expect(placeSeries(space, space.getAllSeries()[2]!, Kind.scatterLineMarker, false)).toBe(true);
  const bars = ['CBarChart', '01', false];
  expect(groups(space)).toEqual([bars, ['CScatterChart', '2', false]]);
  expect(placeSeries(space, space.getAllSeries()[2]!, Kind.scatter, true)).toBe(true);
  expect(groups(space)).toEqual([bars, ['CScatterChart', '2', true]]);
  expect(space.chart!.plotArea!.axId).toHaveLength(4);
  changeChartType(space, Kind.scatterLine);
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
  label.setLayout(new CLayout());
  labels.addDLbl(label);
  space.getAllSeries()[0]!.setDLbls(labels);
  const moved = (): unknown =>
    space.getAllSeries()[0]!.dLbls!.dLbl.map((one) => [one.showCatName, one.layout !== null]);
  expect(moved()).toEqual([[true, true]]);
  changeChartType(space, Kind.barNormal);
  expect(moved()).toEqual([[true, false]]);
});

test('what people gave a series survives the kinds that can have it', () => {
  const space = make(Kind.barNormal);
  const [first] = space.getAllSeries();
  first!.spPr!.setFill(CreateSolidFillRGB(1, 2, 3));
  const bars = new CErrBars();
  bars.setVal(1.5);
  first!.addErrBars(bars);
  for (const type of [Kind.lineNormal, Kind.scatterLine, Kind.comboBarLine, Kind.barStacked]) {
    changeChartType(space, type);
    expect(textsOf(space)[0]).toMatch(/010203.*<c:errBars>.*1.5/s);
  }
});
