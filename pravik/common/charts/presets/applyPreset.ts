/*
 * Adds to chart spaces the method that applies a row of the gallery. It fetches the kept parts
 * from the cache, stores copies of style and colours, restyles the chart, and last paints the area
 * around it.
 */
import { g_clr_bg1 } from '../../base/codes/schemeColors.ts';
import { CSchemeColor } from '../../format/colors/colorKinds.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import { CSolidFill } from '../../format/fills/fillKinds.ts';
import { CSpPr } from '../../format/shape/CSpPr.ts';
import { CChartSpace } from '../model/CChartSpace.ts';
import { g_oChartStyleCache } from './CChartStyleCache.ts';
import type { PresetRow } from './presetTables.ts';
import { keepKind, labelTrendline } from './seriesLooks.ts';

declare module '../model/CChartSpace.ts' {
  interface CChartSpace {
    /** Gives the chart the style, the colours and the rest of a row of the gallery. */
    applyChartStyleByIds(row: PresetRow): void;
  }
}

/**
 * Only the plain background colour counts: with any modifier, such as a tint, the fill is the
 * chart's own.
 */
function isOfPage(fill: CUniFill | null): boolean {
  const color = fill?.fill instanceof CSolidFill ? fill.fill.color : null;
  return color?.color instanceof CSchemeColor && color.color.id === g_clr_bg1 && !color.Mods?.Mods.length;
}

Object.defineProperty(CChartSpace.prototype, 'applyChartStyleByIds', {
  writable: true,
  value(this: CChartSpace, row: PresetRow) {
    const [style, colors] = g_oChartStyleCache.getStyleObject(row) ?? [];
    // A row without style or colours leaves the chart untouched.
    if (!style || !colors) return;
    // The cache goes on sharing its objects, so the chart must own copies.
    this.setChartStyle(style.createDuplicate());
    this.setChartColors(colors.createDuplicate());
    for (const { trendlines } of this.getAllSeries()) for (const line of trendlines) labelTrendline(this, line);
    keepKind(this, () => this.chart?.applyChartStyle(style, colors, g_oChartStyleCache.dataOf(row), true));
    const area = style.chartArea && this.chart?.getSpPrFormStyleEntry(style.chartArea, colors.generateColors(1), 0);
    if (!area) return;
    // Charts as light as the page are so by themselves, and on slides let through what lies behind them.
    const isOwn = !isOfPage(area.Fill);
    // Fill and line need a holder, which a chart space may lack.
    if (!this.spPr) this.setSpPr(new CSpPr());
    this.spPr!.setFill(isOwn ? area.Fill : null);
    this.spPr!.setLn(isOwn ? area.ln : null);
  },
});
