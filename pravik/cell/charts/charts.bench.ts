/*
 * Measures writing one cell and refreshing the charts of its sheet, with no chart, one, and 200
 * that show the same thousand cells. The sheets are built while the benchmarks are collected,
 * outside the measured calls, and calculation is started before that.
 */
import { bench, describe } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { c_oKweChartTypeSettings as Kind } from '../../common/base/codes/chartTypes.ts';
import { newChart } from '../../common/charts/presets/newChart.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { DrawingBase } from '../drawings/DrawingBase.ts';
import { setDrawings } from '../drawings/sheetDrawings.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { SheetMetrics } from '../view/SheetMetrics.ts';
import { refreshCharts } from './refreshCharts.ts';
import { seriesOfRange } from './seriesOfRange.ts';

startCalculation();
/**
 * Milliseconds for which each benchmark is repeated.
 */
const options = { time: 200 };

/** A sheet with a thousand numbers in its first column, and charts of them. */
function sheet(count: number): Worksheet {
  const { ws } = makeWorkbook();
  for (let row = 0; row < 1000; row++) ws._getCell(row, 0, (cell) => cell.setValue(String(row)));
  // Read once and handed to each chart, so more charts don't mean more cells.
  const series = seriesOfRange(ws, ws.getRange2('A1:A1000')!.bbox, Kind.lineNormal);
  const metrics = new SheetMetrics(ws);
  const drawings = Array.from({ length: count }, () => {
    const drawing = new DrawingBase(ws);
    drawing.graphicObject = newChart(Kind.lineNormal, { x: 10, y: 10, width: 100, height: 60 }, series);
    drawing.takeFrame(metrics);
    return drawing;
  });
  setDrawings(ws, drawings);
  // Takes the first refresh of the new charts out of the measured rounds.
  refreshCharts(ws);
  return ws;
}

/**
 * Counts on across all benchmarks, so a cell never gets the value it already holds.
 */
let next = 0;
const change = (ws: Worksheet, cell: string): void => {
  ws.getRange2(cell)!._foreach((one) => one.setValue(String(++next)));
  refreshCharts(ws);
};

describe.each([0, 1, 200])('%i charts on the sheet', (count) => {
  const ws = sheet(count);
  bench('a cell that no chart reads', () => change(ws, 'C1'), options);
  // C1 lies outside A1:A1000, while A1 is its first cell; without charts nothing would read A1.
  if (count === 1) bench('a cell that it reads', () => change(ws, 'A1'), options);
});
