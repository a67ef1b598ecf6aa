import { afterAll, beforeAll, expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { c_oKweChartTypeSettings as Kind } from '../../common/base/codes/chartTypes.ts';
import { changeChart, readChart } from '../../common/charts/commands/chartSettings.ts';
import { setChartSeries } from '../../common/charts/commands/setChartSeries.ts';
import { canCreateChart, createChart } from '../../common/charts/presets/createChart.ts';
import type { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { setFormulaEngine } from '../sheet/formulaServices.ts';
import { makeWorkbook } from '../testing.ts';
import { type BlockName, blocksOf, seriesOfBlocks, withBlock } from './chartBlocks.ts';
import { refreshChart } from './refreshCharts.ts';
import { regionAround, seriesOfRange } from './seriesOfRange.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

/** The formulas of each series: name, categories, values. */
const sources = (cells: Readonly<Record<string, string>>, type: number = Kind.barNormal): string[] => {
  const { ws } = makeWorkbook(cells);
  const region = regionAround(ws, ws.getRange2(Object.keys(cells)[0]!)!.bbox);
  return seriesOfRange(ws, region, type).map(({ TxCache, Cat, Val }) =>
    [TxCache, Cat, Val].map((source) => source?.Formula.replace(/^.*!/, '').replaceAll('$', '') ?? '–').join(' '),
  );
};

test.each<[string, Readonly<Record<string, string>>, string[], number?]>([
  [
    'names above and beside',
    { B1: 'x', C1: 'y', A2: 'a', B2: '1', C2: '2', A3: 'b', B3: '3', C3: '4', A4: 'c', B4: '5' },
    ['B1 A2:A4 B2:B4', 'C1 A2:A4 C2:C4'],
  ],
  ['fewer series than points', { A1: '1', B1: '2', C1: '3', A2: '4', B2: '5', C2: '6' }, ['– – A1:C1', '– – A2:C2']],
  ['years are numbers, dates are names', { A1: '2020', A2: '2021', B1: '5', B2: '6' }, ['– – A1:A2', '– – B1:B2']],
  [
    'the first numbers of a scatter chart tell places',
    { A1: 'x', B1: 'y', A2: '1', B2: '2', A3: '3', B3: '4', A4: '5', B4: '6' },
    ['B1 A2:A4 B2:B4'],
    Kind.scatter,
  ],
])('series of cells: %s', (_name, cells, expected, type) => expect(sources(cells, type)).toEqual(expected));

test('a chart follows its cells, and stays what people made of it when its kind changes', () => {
  const { ws } = makeWorkbook({ A1: 'Jan', A2: 'Feb', B1: '1', B2: '=B1*2' });
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, ws.getRange2('A1:B2')!.bbox, Kind.barNormal), true)!;
  const shown = (): string => {
    const [series] = chart.getAllSeries();
    return `${series!.getCategories()!.getValues().join(' ')}: ${series!.getValLit()!.getValues().join(' ')}`;
  };
  expect(shown()).toBe('Jan Feb: 1 2');
  expect(refreshChart(chart, ws)).toBe(false);
  ws.getRange2('B1')!._foreach((cell) => cell.setValue('4'));
  expect([refreshChart(chart, ws), shown()]).toEqual([true, 'Jan Feb: 4 8']);
  changeChart(chart, { title: 'Sales', legend: 0, hasLabels: true });
  for (const type of Object.values(Kind).filter(canCreateChart)) {
    changeChart(chart, { type });
    expect([type, shown()]).toEqual([type, 'Jan Feb: 4 8']);
    expect(readChart(chart)).toMatchObject({ title: 'Sales', legend: 0 });
  }
});

test('a chart shows the cells to which its frames are dragged, and its names go along', () => {
  const { ws } = makeWorkbook({
    B1: 'x',
    C1: 'y',
    A2: 'a',
    B2: '1',
    C2: '2',
    A3: 'b',
    B3: '3',
    C3: '4',
    A4: 'c',
    D4: '5',
  });
  const range = (text: string): Range => ws.getRange2(text)!.bbox;
  const chart = createChart(Kind.barNormal, seriesOfRange(ws, range('A1:C3'), Kind.barNormal), true)!;
  const after = (name: BlockName, to: string): string => {
    setChartSeries(chart, seriesOfBlocks(withBlock(blocksOf(chart, ws)!, name, range(to))));
    const { values, names, categories } = blocksOf(chart, ws)!;
    return [values, names, categories].map((block) => block!.getName()).join(' ');
  };
  expect([
    after('values', 'B2:D4'),
    after('names', 'C1:D1'),
    after('categories', 'A3:A4'),
    chart.getAllSeries().length,
  ]).toEqual(['B2:D4 B1:D1 A2:A4', 'C2:D4 C1:D1 A2:A4', 'C3:D4 C1:D1 A3:A4', 2]);
});
