import { CShapeDrawer } from '../../../common/shapes/painter/CShapeDrawer.ts';
import { brushOf } from '../../styles/cellFills.ts';
import type { Fill } from '../../styles/Fill.ts';
import { type Box, mmPerPixel } from '../SheetMetrics.ts';
import type { JoinedFills } from './JoinedFills.ts';

/** Draws what is behind a cell: a color, a pattern of two, or colors that run into each other. */
export function drawFill(fills: JoinedFills, { x, y, w, h }: Box, fill: Fill | null | undefined): void {
  if (!fill?.notEmpty() || w <= 0 || h <= 0) return;
  // The fill covers the lines of the grid around it.
  const [left, top, right, bottom] = [x - mmPerPixel / 2, y - mmPerPixel / 2, x + w, y + h];
  if (fill.patternFill?.isSolid()) {
    const color = fill.bg();
    if (!color) return;
    fills.add((color.getR() << 16) | (color.getG() << 8) | color.getB(), { left, top, right, bottom });
    return;
  }
  const graphics = fills.finish();
  const trace = (path: Pick<CShapeDrawer, '_m' | '_l' | '_z'>): void => {
    path._m(left, top);
    path._l(right, top);
    path._l(right, bottom);
    path._l(left, bottom);
    path._z();
  };
  const cell = {
    check_bounds: trace,
    draw(path: CShapeDrawer): void {
      path._s();
      trace(path);
      path.drawFillStroke(true, 'norm', false);
      path._e();
    },
  };
  // Between the ends of a gradient lie lengths, not pixels.
  const isOnPixels = fill.gradientFill !== null && graphics.GetIntegerGrid();
  if (isOnPixels) graphics.SetIntegerGrid(false);
  const painter = new CShapeDrawer();
  painter.fromShape2({ brush: brushOf(fill) }, graphics, cell);
  painter.draw(cell);
  if (isOnPixels) graphics.SetIntegerGrid(true);
}
