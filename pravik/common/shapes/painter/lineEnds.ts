import { LineEndSize, LineEndType } from '../../base/codes/drawing.ts';
import type { CMatrix } from '../../graphics/CMatrix.ts';
import type { CShapeDrawer } from './CShapeDrawer.ts';

/** How many line widths a mark takes. */
const sizeFactors: Record<number, number> = {
  [LineEndSize.Small]: 2,
  [LineEndSize.Mid]: 3,
  [LineEndSize.Large]: 5,
};
/** Marks of thinner lines are as large as those of a line of 2 points. */
const thinnest = (2 * 25.4) / 72;

export const markSize = (size: number | undefined, lineWidth: number): number =>
  sizeFactors[size ?? LineEndSize.Mid]! * Math.max(lineWidth, thinnest);

/** How far the line must stop before its end, so that it does not show beside the tip of the mark. */
export function markCut(type: number | undefined, length: number, lineWidth: number): number {
  if (type === LineEndType.Triangle) return length / 2;
  if (type === LineEndType.Stealth || type === LineEndType.Diamond) return length / 2;
  if (type === LineEndType.Arrow) return lineWidth;
  return 0;
}

/**
 * Draws the mark of a path's end at (xEnd, yEnd), at which the path arrives from (xPrev, yPrev). The mark is w wide and
 * len long, in millimetres, and every point goes through `trans`.
 */
export function DrawLineEnd(
  xEnd: number,
  yEnd: number,
  xPrev: number,
  yPrev: number,
  type: number,
  w: number,
  len: number,
  painter: CShapeDrawer,
  trans: CMatrix,
): void {
  const distance = Math.hypot(xPrev - xEnd, yPrev - yEnd);
  if (distance === 0) return;
  const ex = (xPrev - xEnd) / distance;
  const ey = (yPrev - yEnd) / distance;
  const vx = ey;
  const vy = -ex;

  /** The point `along` behind the end and `across` beside the path. */
  const at = (along: number, across: number): [x: number, y: number] => {
    const x = xEnd + along * ex + across * vx;
    const y = yEnd + along * ey + across * vy;
    return [trans.TransformPointX(x, y), trans.TransformPointY(x, y)];
  };

  const stokeOrFillPath = (isFilled: boolean): void => {
    if (isFilled) painter.drawStrokeFillStyle();
    else painter.ds();
  };

  const figure = (
    points: readonly (readonly [along: number, across: number])[],
    isClosed: boolean,
    draw: () => void,
  ): void => {
    painter._s();
    points.forEach(([along, across], index) => {
      if (index === 0) painter._m(...at(along, across));
      else painter._l(...at(along, across));
    });
    if (isClosed) painter._z();
    draw();
    painter._e();
  };

  const drawArrow = (shift: number, isFilled: boolean, isOpen: boolean, width: number, length: number): void => {
    const base = shift + length;
    figure(
      [
        [base, width / 2],
        [shift, 0],
        [base, -width / 2],
      ],
      !isOpen,
      () => stokeOrFillPath(isFilled),
    );
  };

  const drawStealth = (): void => {
    figure(
      [
        [len, w / 2],
        [0, 0],
        [len, -w / 2],
        [len * 0.6, 0],
      ],
      true,
      () => stokeOrFillPath(true),
    );
  };

  const drawCircle = (shift: number, width: number, length: number, isFilled: boolean): void => {
    const half = (0.75 * length) / 2;
    const far = half + shift;
    const near = shift - half;
    const control = (3 * 0.75 * width) / 4;
    painter._s();
    painter._m(...at(far, 0));
    painter._c(...at(far, control), ...at(near, control), ...at(near, 0));
    painter._c(...at(near, -control), ...at(far, -control), ...at(far, 0));
    stokeOrFillPath(isFilled);
    painter._e();
  };

  const drawRhomb = (shift: number): void => {
    figure(
      [
        [shift, 0],
        [shift + len, w / 2],
        [shift + 2 * len, 0],
        [shift + len, -w / 2],
      ],
      true,
      () => stokeOrFillPath(false),
    );
  };

  const drawFork = (): void => {
    figure(
      [
        [0, w / 2],
        [0.75 * w, 0],
        [0, -w / 2],
      ],
      false,
      () => painter.ds(),
    );
  };

  const drawVerticalLine = (shift: number): void => {
    figure(
      [
        [shift, w / 2],
        [shift, -w / 2],
      ],
      false,
      () => painter.ds(),
    );
  };

  switch (type) {
    case LineEndType.Triangle:
      drawArrow(0, true, false, w, len);
      break;
    case LineEndType.Arrow:
      drawArrow(0, false, true, w, len);
      break;
    case LineEndType.Stealth:
      drawStealth();
      break;
    case LineEndType.Oval:
      // The oval's own factors make it three quarters as long and some four fifths as wide as asked.
      drawCircle(0, w / 0.84, len / 0.75, true);
      break;
    case LineEndType.Diamond:
      len /= 2;
      drawRhomb(-len);
      break;
    case LineEndType.ROpenArrow:
      drawFork();
      break;
    case LineEndType.Butt:
      drawVerticalLine(0);
      break;
  }
}
