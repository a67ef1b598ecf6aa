import { c_oSerProp_rPrType } from '../../common/base/codes/binary/documentProperties.ts';
import { FileStream } from '../../common/base/memory/FT_Stream2.ts';
import { keptBytes } from '../../common/base/records/keptItems.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CMatrix, global_MatrixTransformer } from '../../common/graphics/CMatrix.ts';

// Letters can be drawn wider or narrower than their font has them, as high as ever.

const [least, most] = [0.01, 6];

/** How wide letters are drawn, 1 as their font has them. */
export function letterScaleOf(textPr: CTextPr): number {
  const bytes = keptBytes(textPr, c_oSerProp_rPrType.WidthPercent);
  const scale = bytes ? new FileStream(bytes).GetLong() / 100 : 1;
  return scale >= least && scale <= most ? scale : 1;
}

/** Draws something whose left edge stands at a place as wide as that. */
export function drawScaled(graphics: CGraphicsBase, scale: number, x: number, draw: () => void): void {
  const wide = new CMatrix();
  wide.SetValues(scale, 0, 0, 1, x - scale * x, 0);
  drawThrough(graphics, wide, draw);
}

/** Draws something otherwise than everything around it. */
export function drawThrough(graphics: CGraphicsBase, own: CMatrix, draw: () => void): void {
  const before = graphics.m_oTransform.CreateDublicate();
  const transform = own.CreateDublicate();
  global_MatrixTransformer.MultiplyAppend(transform, before);
  // A base transform has its share in the one that is there.
  const isBased = graphics.grStateIsUseBaseTransform();
  if (isBased) graphics.grStateSaveBaseTransform();
  graphics.transform3(transform);
  draw();
  graphics.transform3(before);
  if (isBased) graphics.grStateRestoreBaseTransform();
}
