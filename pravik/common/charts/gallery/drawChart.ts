import { KweBrowser } from '../../base/browser.ts';
import { g_fontManager } from '../../base/globals.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { CGraphics } from '../../graphics/canvas/CGraphics.ts';
import type { CChartSpace } from '../model/CChartSpace.ts';

// Charts that stand in no document, as pictures.

/** In millimetres. A chart is laid out as large as it would be read, and shown smaller. */
const fChartSize = { width: 88, height: 66 } as const;
const CHART_PREVIEW_WIDTH_PIX = 72;
const CHART_PREVIEW_HEIGHT_PIX = 54;

export const previewFrame = { x: 0, y: 0, ...fChartSize } as const;
/** Without words, a chart is plainer when it is drawn larger. */
export const plainFrame = { x: 0, y: 0, width: 40, height: 30 } as const;

let _canvas_charts: HTMLCanvasElement | null = null;

function _getGraphics({ extX, extY }: CChartSpace): { canvas: HTMLCanvasElement; graphics: CGraphics } | null {
  if (typeof document === 'undefined') return null;
  _canvas_charts ??= document.createElement('canvas');
  const canvas = _canvas_charts;
  canvas.width = KweBrowser.convertToRetinaValue(CHART_PREVIEW_WIDTH_PIX, true);
  canvas.height = KweBrowser.convertToRetinaValue(CHART_PREVIEW_HEIGHT_PIX, true);
  const context = canvas.getContext('2d');
  if (!context) return null;
  const graphics = new CGraphics();
  graphics.init(context, canvas.width, canvas.height, extX, extY);
  graphics.m_oFontManager = g_fontManager;
  return { canvas, graphics };
}

/** Lets a chart have the colours and the fonts of a document in which it doesn't stand. */
export function lendTheme(chart: CChartSpace, getTheme: () => CTheme | null): void {
  const getParentObjects = () => ({ theme: getTheme(), slide: null, layout: null, master: null });
  chart.setParent({ getParentObjects } as never);
}

/** The address of the picture of a chart, which is four wide and three high; null where there is nothing to draw on. */
export function drawChart(chart: CChartSpace): string | null {
  const place = _getGraphics(chart);
  if (!place) return null;
  chart.draw(place.graphics);
  return place.canvas.toDataURL('image/png');
}
