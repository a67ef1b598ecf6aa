import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import { translateManager } from '../../base/translateManager.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { CXfrm } from '../../format/shape/CXfrm.ts';
import { UniNvPr } from '../../format/shape/nonVisual.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';
import type { SourceCells } from '../model/data.ts';
import type { SourceSeries } from '../model/series.ts';
import { createChart } from './createChart.ts';

/** The size of a new chart, in millimetres. */
export const newChartSize = { width: 152.4, height: 88.9 } as const;

const numbers = [
  [4.3, 2.5, 3.5, 4.5],
  [2.4, 4.4, 1.8, 2.8],
  [2, 2, 3, 5],
];
/** Prices of some days: the first, the highest, the lowest and the last of each. */
const prices = [
  [44, 25, 38, 50],
  [55, 57, 57, 58],
  [11, 12, 13, 11],
  [25, 38, 50, 35],
];
const priceNames = ['Open', 'High', 'Low', 'Close'];
const isScatter = (type: number): boolean => type >= Kind.scatter && type <= Kind.bubble;
const isRound = (type: number): boolean => [Kind.pie, Kind.pie3d, Kind.doughnut].some((kind) => kind === type);

/** Numbers to begin with, where no cells are at hand: they stand in a workbook that the chart brings along. */
function firstSeries(type: number): SourceSeries[] {
  const cells = (column: string, values: readonly (string | number)[]): SourceCells => ({
    Formula: `Sheet1!$${column}$2:$${column}$${values.length + 1}`,
    NumCache: values.map((val) => ({ val, numFormatStr: 'General' })),
  });
  const named = (word: string, count: number): string[] =>
    Array.from({ length: count }, (_, index) => `${translateManager.getValue(word)} ${index + 1}`);
  const [first] = numbers;
  const categories = isScatter(type)
    ? {
        ...cells(
          'A',
          first!.map((_, index) => index + 1),
        ),
        arePlaces: true,
      }
    : cells('A', named('Category', first!.length));
  const isStock = type === Kind.stock;
  const names = isStock ? priceNames.map((name) => translateManager.getValue(name)) : named('Series', numbers.length);
  const shown = isStock ? prices : isRound(type) || isScatter(type) ? numbers.slice(0, 1) : numbers;
  return shown.map((values, index) => {
    const column = 'BCDE'[index]!;
    return {
      Val: cells(column, values),
      Cat: categories,
      TxCache: { Formula: `Sheet1!$${column}$1`, NumCache: [{ val: names[index]! }] },
      Sizes: type === Kind.bubble ? cells('C', numbers[1]!) : null,
    };
  });
}

/** A chart at a place, in millimetres; null for a kind that can't be made. Without series it has some to begin with. */
export function newChart(
  type: number,
  frame: { readonly x: number; readonly y: number; readonly width: number; readonly height: number },
  series: readonly SourceSeries[] = firstSeries(type),
): CChartSpace | null {
  const chart = createChart(type, series, true);
  if (!chart) return null;
  chart.setSpPr(chart.spPr ?? new CSpPr());
  chart.spPr!.setXfrm(new CXfrm());
  chart.setBDeleted(false);
  chart.setNvGraphicFramePr(new UniNvPr());
  chart.setTransformParams(frame.x, frame.y, frame.width, frame.height, 0, false, false);
  return chart;
}
