/*
 * Gives scripts the methods that read and change the geometry of annotations. What a script hands
 * over is checked here first, and then passed to the wrapper or to the annotation behind it, so
 * bad input ends in an error before anything is changed. Coordinates are in points.
 */
import { list } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor } from '../../common/builder/wrapper.ts';
import { ApiBaseAnnotation, ApiCircleAnnotation, ApiPolygonAnnotation } from './frame.ts';

/**
 * Number.isFinite doesn't convert, so '5', NaN and Infinity are refused like a wrong count.
 */
function readNumbers(given: readonly unknown[]): number[] {
  if (given.length !== 4 || !given.every((value) => Number.isFinite(value)))
    throw new Error('The rect parameter must be an array of four numbers');
  return given as number[];
}

/**
 * Null or undefined is read as an empty object, so it ends in the same message as a point without
 * numbers.
 */
function private_CheckPoint(point: unknown): { x: number; y: number } {
  const { x, y } = (point ?? {}) as { x?: unknown; y?: unknown };
  if (!Number.isFinite(x) || !Number.isFinite(y)) throw new Error('A point must be an object with numbers x and y');
  return { x: x as number, y: y as number };
}

const annotation = methodFor<ApiBaseAnnotation>();
addWrapperMethods('ApiBaseAnnotation', ApiBaseAnnotation, 'baseAnnot', {
  /** Left, top, right and bottom in points. */
  GetRect: annotation([], ({ Annot }) => [...Annot.GetRect()]),
});

const circle = methodFor<ApiCircleAnnotation>();
addWrapperMethods('ApiCircleAnnotation', ApiCircleAnnotation, 'circleAnnot', {
  SetRect: circle([list([])], (self, rect) => {
    self.private_UpdateRect(readNumbers(rect));
    return true;
  }),
});

const polygon = methodFor<ApiPolygonAnnotation>();
addWrapperMethods('ApiPolygonAnnotation', ApiPolygonAnnotation, 'polygonAnnot', {
  /** The corners, each with x and y in points. */
  SetVertices: polygon([list([])], ({ Annot }, path) => {
    if (!path.length) throw new Error('The path parameter must be a non empty array');
    // All points are checked before the polygon is touched. It takes a flat list: (10, 10) and
    // (50, 10) become [10, 10, 50, 10].
    Annot.SetVertices(path.map(private_CheckPoint).flatMap(({ x, y }) => [x, y]));
    return true;
  }),
});
