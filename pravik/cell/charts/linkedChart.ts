import '../index.ts';
import type { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import { readSource } from '../external/update/readSource.ts';
import { Workbook } from '../workbook/Workbook.ts';
import { refreshChart } from './refreshCharts.ts';

/**
 * Lets a chart in a text or on a slide show what the workbook holds that it is linked to, given as an editor binary. False
 * where that is no workbook; null where the chart shows the same already.
 */
export function showLinkedData(space: CChartSpace, binary: Uint8Array): boolean | null {
  const ws = readSource(new Workbook(), binary)?.getWorksheet(0);
  if (!ws) return false;
  return refreshChart(space, ws, true) || null;
}
