/*
 * Checks which lines and rectangles drawBorders, JoinedLines and JoinedFills hand to the graphics,
 * without painting anything. Both tests replace drawing calls of a CGraphicsBase with recorders
 * that turn millimetres back into pixels and push a short string: | for an upright line, - for a
 * level one, # for a rectangle. The cells go in first, finish hands over what is still held, and
 * only then are the strings compared, so their order counts too.
 */
import { expect, test } from 'vitest';
import '../../../common/index.ts';
import { c_oKweBorderStyles } from '../../../common/base/codes/cellFormatting.ts';
import { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { RendererType } from '../../../common/graphics/constants.ts';
import { Border, BorderProp } from '../../styles/Border.ts';
import { RgbColor } from '../../styles/colors.ts';
import { mmPerPixel } from '../SheetMetrics.ts';
import { drawBorders } from './drawBorders.ts';
import { JoinedFills } from './JoinedFills.ts';
import { JoinedLines } from './JoinedLines.ts';

const sideOf = (style: number): BorderProp => {
  const side = new BorderProp();
  side.setStyle(style);
  return side;
};

test('a double border is two lines with room between them, and a thin one ends before it', () => {
  const lines: string[] = [];
  // Rounding to a tenth hides the hundredth of a pixel that drawBorders adds to the place of a
  // line, but keeps the half pixels at corners.
  const inPixels = (...lengths: number[]): string =>
    lengths.map((length) => Math.round((length / mmPerPixel) * 10) / 10).join(' ');
  let color = 0;
  const graphics = Object.assign(new CGraphicsBase(RendererType.Drawer, true), {
    p_color: (red: number) => {
      color = red;
    },
    // Only strokes with red at 0 are recorded, which leaves out the white ones that drawBorders
    // lays under a double side.
    drawVerLine: (_align: number, x: number, y: number, b: number, width: number) =>
      color === 0 && lines.push(`| ${inPixels(x, y, b, width)}`),
    drawHorLine: (_align: number, y: number, x: number, r: number, width: number) =>
      color === 0 && lines.push(`- ${inPixels(y, x, r, width)}`),
  });
  const { Double, Thin } = c_oKweBorderStyles;
  // The double left side at 100 gives lines at 101 and 99. The inner one stops at 219, short of
  // the bottom edge at 220, and the outer one runs on to 221. The thin top starts at 101, so the
  // room between the two stays open.
  const border = Object.assign(new Border(), { t: sideOf(Thin), b: sideOf(Double), l: sideOf(Double) });
  const [x, y, w, h] = [100, 200, 60, 20].map((length) => length * mmPerPixel) as [number, number, number, number];
  const joined = new JoinedLines(graphics);
  drawBorders(joined, false, { x, y, w, h }, border);
  joined.finish();
  expect(lines).toEqual([
    '| 101 200 219 1',
    '| 99 200 221 1',
    '- 200 101 160 1',
    '- 219 101 160 1',
    '- 221 98.5 160 1',
  ]);
});

test('lines and fills that go on from cell to cell are drawn as one, and those of another colour over them', () => {
  const drawn: string[] = [];
  const inPixels = (...lengths: number[]): string =>
    lengths.map((length) => Math.round((length / mmPerPixel) * 10) / 10).join(' ');
  let [color, ground] = [0, 0];
  const graphics = Object.assign(new CGraphicsBase(RendererType.Drawer, true), {
    p_color: (red: number) => {
      color = red;
    },
    b_color1: (red: number) => {
      ground = red;
    },
    drawVerLine: (_align: number, x: number, y: number, b: number) => drawn.push(`${color} | ${inPixels(x, y, b)}`),
    drawHorLine: (_align: number, y: number, x: number, r: number) => drawn.push(`${color} - ${inPixels(y, x, r)}`),
    TableRect: (x: number, y: number, w: number, h: number) => drawn.push(`${ground} # ${inPixels(x, y, w, h)}`),
  });
  const [fills, lines] = [new JoinedFills(graphics), new JoinedLines(graphics)];
  const side = sideOf(c_oKweBorderStyles.Thin);
  // Neighbours both draw the edge they share, yet the expected lists hold it once.
  const border = Object.assign(new Border(), { l: side, t: side, r: side, b: side });
  const red = Object.assign(sideOf(c_oKweBorderStyles.Thin), { c: new RgbColor(0xff0000) });
  const [w, h] = [60 * mmPerPixel, 20 * mmPerPixel];
  for (let row = 0; row < 3; row++)
    for (let column = 0; column < 4; column++) {
      const [x, y] = [column * w, row * h];
      // The last cell has a bottom side only, so the line at 240 ends at 40. Its red line meets no
      // other side and gets no extra half pixel at its ends.
      const isLast = row === 2 && column === 3;
      fills.add(isLast ? 0xff0000 : 0, { left: x, top: y, right: x + w, bottom: y + h });
      drawBorders(lines, false, { x, y, w, h }, isLast ? Object.assign(new Border(), { b: red }) : border);
    }
  fills.finish();
  lines.finish();
  // Two rows of 240 by 20 become one rectangle of 240 by 40; the third is only 180 wide in that
  // colour and stays apart.
  expect(drawn.filter((one) => one.includes('#'))).toEqual(['0 # 0 0 240 40', '0 # 0 40 180 20', '255 # 180 40 60 20']);
  expect(drawn.filter((one) => one.includes('|'))).toEqual([
    '0 | 0 0 60',
    '0 | 60 0 60',
    '0 | 120 0 60',
    '0 | 180 0 60',
    '0 | 240 0 40',
  ]);
  expect(drawn.filter((one) => one.includes('-'))).toEqual([
    '0 - 0 -0.5 240.5',
    '0 - 20 -0.5 240.5',
    '0 - 40 -0.5 240.5',
    '0 - 60 -0.5 180.5',
    '255 - 60 180 240',
  ]);
});
