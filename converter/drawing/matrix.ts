import { CMatrix, global_MatrixTransformer } from '#pravik/common/graphics/CMatrix.ts';

export function matrixOf(sx: number, shy: number, shx: number, sy: number, tx: number, ty: number): CMatrix {
  const matrix = new CMatrix();
  matrix.SetValues(sx, shy, shx, sy, tx, ty);
  return matrix;
}

/** A new matrix that maps by the first and then by the second. */
export function product(first: CMatrix, second: CMatrix): CMatrix {
  const matrix = first.CreateDublicate();
  global_MatrixTransformer.MultiplyAppend(matrix, second);
  return matrix;
}
