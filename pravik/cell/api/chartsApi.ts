import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { createChart } from '../../common/charts/presets/createChart.ts';
import { CSpPr } from '../../common/format/shape/CSpPr.ts';
import { CXfrm } from '../../common/format/shape/CXfrm.ts';
import { regionAround, seriesOfRange } from '../charts/seriesOfRange.ts';
import { mmPerPixel } from '../view/SheetMetrics.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** The size of a new chart, in millimetres, and how far it stands from its cells. */
const size = { width: 127, height: 76, gap: 5 };

/** Charts of cells. */
export const chartsApi = methodsOf<kwe_spreadsheet_api>()({
  /** Puts a chart of the selected cells beside them; of a single cell, all that is filled around it counts. */
  kwe_insertChart(type: number): void {
    const { view } = this;
    const { sheet, selectedRange, metrics, objectRender } = view;
    if (!sheet || !metrics || !this.canEdit()) return;
    const cells = selectedRange.isOneCell() ? regionAround(sheet, selectedRange) : selectedRange;
    const series = seriesOfRange(sheet, cells, type);
    if (!series.some(({ Val }) => Val.NumCache.some((cell) => cell !== null))) {
      view.allows(c_oKweError.ID.NoChartData);
      return;
    }
    objectRender.texts.addToSheet(() => {
      const chart = createChart(type, series, true);
      if (!chart) return [];
      const { x, y, w } = metrics.boxOf(cells);
      const left = (x + w) * mmPerPixel + size.gap;
      chart.setSpPr(chart.spPr ?? new CSpPr());
      chart.spPr!.setXfrm(new CXfrm());
      chart.setBDeleted(false);
      chart.setTransformParams(left, y * mmPerPixel, size.width, size.height, 0, false, false);
      return [chart];
    });
  },
});
