import { expect, test } from 'vitest';
import '../../../common/index.ts';
import { c_oKweBorderStyles } from '../../../common/base/codes/cellFormatting.ts';
import { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { RendererType } from '../../../common/graphics/constants.ts';
import { Border, BorderProp } from '../../styles/Border.ts';
import { mmPerPixel } from '../SheetMetrics.ts';
import { drawBorders } from './drawBorders.ts';

const sideOf = (style: number): BorderProp => {
  const side = new BorderProp();
  side.setStyle(style);
  return side;
};

test('a double border is two lines with room between them, and a thin one ends before it', () => {
  const lines: string[] = [];
  const inPixels = (...lengths: number[]): string =>
    lengths.map((length) => Math.round((length / mmPerPixel) * 10) / 10).join(' ');
  let color = 0;
  const graphics = Object.assign(new CGraphicsBase(RendererType.Drawer, true), {
    p_color: (red: number) => {
      color = red;
    },
    drawVerLine: (_align: number, x: number, y: number, b: number, width: number) =>
      color === 0 && lines.push(`| ${inPixels(x, y, b, width)}`),
    drawHorLine: (_align: number, y: number, x: number, r: number, width: number) =>
      color === 0 && lines.push(`- ${inPixels(y, x, r, width)}`),
  });
  const { Double, Thin } = c_oKweBorderStyles;
  const border = Object.assign(new Border(), { t: sideOf(Thin), b: sideOf(Double), l: sideOf(Double) });
  const [x, y, w, h] = [100, 200, 60, 20].map((length) => length * mmPerPixel) as [number, number, number, number];
  drawBorders(graphics, false, { x, y, w, h }, border);
  expect(lines).toEqual([
    '| 101 200 219 1',
    '| 99 200 221 1',
    '- 200 101 160 1',
    '- 219 101 160 1',
    '- 221 98.5 160 1',
  ]);
});
