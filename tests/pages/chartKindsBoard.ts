/*
 * Draws a grid of charts on one surface, a row for each kind in `g_oChartStyles`. Fonts are loaded
 * first, then the surface is opened through the caller's `open` at a size worked out from the
 * grid, and each cell gets a new chart that is styled, placed and drawn.
 */
import '#pravik/word/index.ts';
import { g_fontManager } from '#pravik/common/base/globals.ts';
import { newChart } from '#pravik/common/charts/presets/newChart.ts';
import { g_oChartStyles } from '#pravik/common/charts/presets/presetTables.ts';
import { chartSamples, sampleSeries } from '#pravik/common/charts/testing/chartSamples.ts';
import { GenerateDefaultTheme } from '#pravik/common/format/theme/defaultTheme.ts';
import type { CGraphicsBase } from '#pravik/common/graphics/CGraphicsBase.ts';
import { CMatrix } from '#pravik/common/graphics/CMatrix.ts';
import { CGraphics } from '#pravik/common/graphics/canvas/CGraphics.ts';
import { ExecuteNoHistory } from '#pravik/common/history/ExecuteNoHistory.ts';
import { useFonts } from './fonts.ts';

/**
 * Millimetres in a pixel at 96 to the inch. Sizes here are in millimetres and are divided by this:
 * three charts across take 3 × 131 + 4 = 397 mm, or 1500 pixels.
 */
const mm = 25.4 / 96;
const [width, height] = [127, 76];
const gap = 4;

type Open = (widthPix: number, heightPix: number) => CGraphicsBase;

/**
 * A row for each kind of chart: in all styles of the gallery, or with few and many points and names. For looking at, when
 * something of the layout of charts has changed.
 */
export async function chartKindsBoard(open: Open, isOfStyles: boolean): Promise<void> {
  const samples = Object.values(chartSamples);
  await useFonts(['Calibri'], `0-9, A-Z, a-z … ${samples.flatMap(({ points }) => points).join('')}`);
  const kinds = Object.entries(g_oChartStyles);
  const perRow = isOfStyles ? Math.max(...kinds.map(([, rows]) => rows.length)) : samples.length;
  const graphics = open(
    Math.round((perRow * (width + gap) + gap) / mm),
    Math.round((kinds.length * (height + gap) + gap) / mm),
  );
  if (graphics instanceof CGraphics) graphics.m_oFontManager = g_fontManager;
  const theme = GenerateDefaultTheme();
  const draw = (type: number, row: number, column: number): void => {
    const space = newChart(type, { x: 0, y: 0, width, height }, sampleSeries(type, samples[isOfStyles ? 0 : column]!));
    // Where no chart is made, the cell stays empty.
    if (!space) return;
    space.parent = { getParentObjects: () => ({ theme, slide: null, layout: null, master: null }) };
    const styles = g_oChartStyles[type]!;
    // Without the gallery, styles shift by one from cell to cell: with 4 styles, row 3 and column
    // 2 give 5 % 4, style 1.
    const style = isOfStyles ? column : (row + column) % styles.length;
    space.applyChartStyleByIds(styles[style]!);
    const transform = new CMatrix();
    transform.tx = gap + column * (width + gap);
    transform.ty = gap + row * (height + gap);
    Object.assign(space, { extX: width, extY: height, transform });
    space.draw(graphics);
  };
  // Keys of an object are strings, hence `Number(type)`. Drawing runs without history, so building
  // the charts records no steps to undo.
  for (const [row, [type]] of kinds.entries())
    for (let column = 0; column < perRow; column++) ExecuteNoHistory(() => draw(Number(type), row, column), null, []);
}
