import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CMatrix } from '../../graphics/CMatrix.ts';
import { CShapeDrawer } from './CShapeDrawer.ts';

/** Paints a whole page or slide with a fill whose colours are computed. */
export function fillPage(graphics: CGraphicsBase, brush: CUniFill, width: number, height: number): void {
  graphics.SaveGrState();
  graphics.SetIntegerGrid(false);
  graphics.transform3(new CMatrix());
  const painter = new CShapeDrawer();
  painter.fromShape2({ brush, pen: null, extX: width, extY: height }, graphics, null);
  painter.draw(null);
  graphics.RestoreGrState();
}
