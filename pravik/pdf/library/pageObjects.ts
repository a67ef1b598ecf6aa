/*
 * Places what stands on a page: a matrix carries an object's own box out through the forms around
 * it, and the resulting box is tested against areas. Boxes are left, top, right, bottom with y
 * growing upwards.
 */
import type { PdfFile } from './PdfFile.ts';
import type { Pointer } from './pdfium.ts';
import type { PdfRect } from './types.ts';

// What stands on a page, and where.

export const objectKinds = { text: 1, path: 2, image: 3, shading: 4, form: 5 } as const;
/** Pictures that are made anew have no more: some phones could not pack them. */
export const mostPixels = 16_000_000;

/**
 * Boxes that only share an edge do not overlap.
 */
export const overlap = (one: PdfRect, other: PdfRect): boolean =>
  one[0] < other[2] && other[0] < one[2] && one[3] < other[1] && other[3] < one[1];

export type Matrix = readonly [number, number, number, number, number, number];
export const unchanged: Matrix = [1, 0, 0, 1, 0, 0];
/**
 * The inner matrix acts first, so order matters: a move by 10 inside a doubling gives a move by
 * 20, the other way round 10.
 */
export const combine = (inner: Matrix, outer: Matrix): Matrix => [
  inner[0] * outer[0] + inner[1] * outer[2],
  inner[0] * outer[1] + inner[1] * outer[3],
  inner[2] * outer[0] + inner[3] * outer[2],
  inner[2] * outer[1] + inner[3] * outer[3],
  inner[4] * outer[0] + inner[5] * outer[2] + outer[4],
  inner[4] * outer[1] + inner[5] * outer[3] + outer[5],
];

/** Left, top, right, bottom of an object, with the top above the bottom. */
export function boundsOf({ pdfium }: PdfFile, object: Pointer, matrix: Matrix): PdfRect {
  return pdfium.using((memory) => {
    const place = memory.take(16);
    pdfium.api.FPDFPageObj_GetBounds(object, place, place + 4, place + 8, place + 12);
    const [left = 0, bottom = 0, right = 0, top = 0] = pdfium.heap.HEAPF32.subarray(place / 4, place / 4 + 4);
    // A turn can make any corner the outermost, so all four are carried over: with [0, 1, -1, 0,
    // 0, 0], a box 4 wide and 2 high at the origin becomes [-2, 4, 0, 0].
    const corners = [
      [left, bottom],
      [left, top],
      [right, bottom],
      [right, top],
    ].map(([x, y]) => [matrix[0] * x! + matrix[2] * y! + matrix[4], matrix[1] * x! + matrix[3] * y! + matrix[5]]);
    const xs = corners.map(([x]) => x!);
    const ys = corners.map(([, y]) => y!);
    return [Math.min(...xs), Math.max(...ys), Math.max(...xs), Math.min(...ys)];
  });
}

export function matrixOf({ pdfium }: PdfFile, object: Pointer): Matrix {
  return pdfium.using((memory) => {
    const place = memory.take(24);
    if (!pdfium.api.FPDFPageObj_GetMatrix(object, place)) return unchanged;
    // Copied, as a subarray is only a view of the heap.
    return [...pdfium.heap.HEAPF32.subarray(place / 4, place / 4 + 6)] as unknown as Matrix;
  });
}
