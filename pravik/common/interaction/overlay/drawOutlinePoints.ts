/*
 * Paints the outline of a shape whose points are being edited: first the lines of its contours as
 * one path, then the handles of the selected point, then a square on each point. Every position is
 * brought to the screen by the painter before it is drawn, so squares and lines keep their size at
 * any zoom. The drawing context belongs to the painter, so its settings are changed only between
 * save and restore.
 */
import type { CMatrix } from '../../graphics/CMatrix.ts';
import { curveOf, sectionsOf } from '../../shapes/create/contours.ts';
import type { Point } from '../../shapes/geometry/curves.ts';
import { global_mouseEvent } from '../../view/pointer/mouse.ts';
import type { EditedOutline } from '../tracks/geometryEdit.ts';
import type { CAutoshapeTrack } from './CAutoshapeTrack.ts';

const lineColor = '#FF0000';
const pointColor = '#000000';
const handleColor = '#4D7399';
/** From side to side, in pixels. */
const [pointSize, fingerPointSize] = [7, 11];

/** The lines of a shape with their points; the selected one has its handles. */
export function drawOutlinePoints(
  painter: CAutoshapeTrack,
  matrix: CMatrix,
  outline: EditedOutline,
  selected: number | null,
): void {
  const { m_oContext: context, ratio } = painter;
  // The sizes are multiplied by the painter's ratio: at a ratio of 2 a square is 14 wide for a
  // mouse and 22 for a finger.
  const size = (global_mouseEvent.isFinger ? fingerPointSize : pointSize) * ratio;
  const place = ({ x, y }: Point): readonly [number, number] => painter.toScreen(matrix, x, y);
  const square = (point: Point, color: string): void => {
    const [x, y] = place(point);
    context.fillStyle = color;
    context.fillRect(x - size / 2, y - size / 2, size, size);
    context.strokeRect(x - size / 2, y - size / 2, size, size);
  };
  context.save();
  // Places from `toScreen` are final, so a transform left on the context would shift or scale them
  // a second time.
  context.setTransform(1, 0, 0, 1, 0, 0);
  context.globalAlpha = 1;
  context.lineWidth = Math.round(ratio);
  context.strokeStyle = lineColor;
  context.beginPath();
  for (const contour of outline.contours) {
    // A contour needs at least one point, as `place` takes x and y out of it and would throw on
    // undefined.
    context.moveTo(...place(contour.points[0]!));
    for (const [from, to] of sectionsOf(contour)) {
      // The first of the four points is left out, since a Bézier curve starts where the path
      // already stands.
      const [, first, second, end] = curveOf(from, to);
      context.bezierCurveTo(...place(first), ...place(second), ...place(end));
    }
  }
  context.stroke();
  // Without a selected point, or with an index past the end of the list, `current` is undefined
  // and no handles are drawn.
  const current = selected === null ? undefined : outline.gmEditList[selected];
  const handles = current ? [outline.handleOf(current, 'before'), outline.handleOf(current, 'after')] : [];
  context.strokeStyle = handleColor;
  for (const handle of handles) {
    if (!handle) continue;
    context.beginPath();
    context.moveTo(...place(current!));
    context.lineTo(...place(handle));
    context.stroke();
    square(handle, '#FFFFFF');
  }
  // The squares of the points come last, so they cover the ends of the outline and of the handle
  // lines.
  context.strokeStyle = '#FFFFFF';
  for (const point of outline.gmEditList) square(point, point === current ? handleColor : pointColor);
  context.restore();
}
