import '../index.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { readSource } from '../external/update/readSource.ts';
import { Workbook } from '../workbook/Workbook.ts';
import { refreshChart } from './refreshCharts.ts';

// The data of a chart are named by formulas.
startCalculation();

/**
 * Lets charts in a text or on slides show what the workbook holds that they are linked to, given as an editor binary. False
 * where that is no workbook; null where they show the same already.
 */
export function showLinkedData(charts: readonly CChartSpace[], binary: Uint8Array): boolean | null {
  const ws = readSource(new Workbook(), binary)?.getWorksheet(0);
  if (!ws) return false;
  return charts.filter((chart) => refreshChart(chart, ws, true)).length > 0 || null;
}
