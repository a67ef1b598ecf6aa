import { CChartSpace } from '../model/CChartSpace.ts';
import { g_oChartStyleCache } from './CChartStyleCache.ts';
import type { PresetRow } from './presetTables.ts';

declare module '../model/CChartSpace.ts' {
  interface CChartSpace {
    /** Gives the chart the style, the colours and the rest of a row of the gallery. */
    applyChartStyleByIds(row: PresetRow): void;
  }
}

Object.defineProperty(CChartSpace.prototype, 'applyChartStyleByIds', {
  writable: true,
  value(this: CChartSpace, row: PresetRow) {
    const [style, colors] = g_oChartStyleCache.getStyleObject(row) ?? [];
    if (!style || !colors) return;
    this.setChartStyle(style.createDuplicate());
    this.setChartColors(colors.createDuplicate());
    this.chart?.applyChartStyle(style, colors, g_oChartStyleCache.dataOf(row), true);
  },
});
