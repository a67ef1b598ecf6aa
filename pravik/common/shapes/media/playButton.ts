import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';

/** Of the shorter side of the picture, and in millimetres. */
const share = 0.35;
const largestRadius = 9;
/** Of the radius: where the control points of a quarter circle lie. */
const quarter = 0.5523;
const disc = [0, 0, 0, 140] as const;
const sign = [255, 255, 255, 235] as const;

const radiusOf = ({ extX, extY }: CGraphicObjectBase): number => Math.min(largestRadius, Math.min(extX, extY) * share);

/** Draws the sign that a film or a sound waits behind the picture: in its middle, upright whatever its flips. */
export function drawPlayButton(graphics: CGraphicsBase, drawing: CGraphicObjectBase): void {
  const { extX, extY, transform } = drawing;
  const radius = radiusOf(drawing);
  const [x, y] = [transform.TransformPointX(extX / 2, extY / 2), transform.TransformPointY(extX / 2, extY / 2)];
  const [reach, side] = [radius * quarter, radius * 0.5];
  graphics.SaveGrState();
  graphics.SetIntegerGrid(false);
  graphics.transform(1, 0, 0, 1, 0, 0);
  graphics.b_color1(...disc);
  graphics._s();
  graphics._m(x + radius, y);
  graphics._c(x + radius, y + reach, x + reach, y + radius, x, y + radius);
  graphics._c(x - reach, y + radius, x - radius, y + reach, x - radius, y);
  graphics._c(x - radius, y - reach, x - reach, y - radius, x, y - radius);
  graphics._c(x + reach, y - radius, x + radius, y - reach, x + radius, y);
  graphics._z();
  graphics.df();
  graphics.b_color1(...sign);
  graphics._s();
  graphics._m(x - side * 0.7, y - side);
  graphics._l(x + side * 1.1, y);
  graphics._l(x - side * 0.7, y + side);
  graphics._z();
  graphics.df();
  graphics._e();
  graphics.RestoreGrState();
}

/** Whether a point of the page lies on the sign. */
export function isOnPlayButton(drawing: CGraphicObjectBase, x: number, y: number): boolean {
  const { extX, extY, transform } = drawing;
  const [middleX, middleY] = [extX / 2, extY / 2];
  const [left, top] = [transform.TransformPointX(middleX, middleY), transform.TransformPointY(middleX, middleY)];
  return Math.hypot(x - left, y - top) <= radiusOf(drawing);
}
