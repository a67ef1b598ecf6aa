/** Brings a square matrix into the form of a triangle, with what is done to it done to another one, too. */
function eliminate(rows: number[][], count: (steps: number) => void, others: number[][] = []): number {
  const { length } = rows;
  let product = 1;
  for (let col = 0; col < length; col++) {
    let best = col;
    // The largest value of the column becomes the pivot, so no factor below exceeds 1 in size and
    // rounding errors grow less.
    for (let row = col + 1; row < length; row++)
      if (Math.abs(rows[row]![col]!) > Math.abs(rows[best]![col]!)) best = row;
    const pivot = rows[best]![col]!;
    // Nothing but zeros is left in this column, so the matrix has no inverse and its determinant
    // is 0.
    if (pivot === 0) return 0;
    if (best !== col) {
      // An empty second matrix, as for the determinant, has no rows to swap. Each swap turns the
      // sign: [[0, 1], [1, 0]] needs one and gives -1.
      for (const matrix of [rows, others])
        if (matrix.length) [matrix[col], matrix[best]] = [matrix[best]!, matrix[col]!];
      product = -product;
    }
    product *= pivot;
    for (let row = col + 1; row < length; row++) {
      const factor = rows[row]![col]! / pivot;
      if (!factor) continue;
      count(length);
      for (let at = col; at < length; at++) rows[row]![at]! -= factor * rows[col]![at]!;
      for (const [at, value] of (others[col] ?? []).entries()) others[row]![at]! -= factor * value;
    }
  }
  return product;
}

/**
 * The given rows are overwritten on the way.
 */
export const determinant = (rows: number[][], count: (steps: number) => void): number => eliminate(rows, count);

/** Null for a matrix that has none. */
export function invert(rows: number[][], count: (steps: number) => void): number[][] | null {
  const { length } = rows;
  const result = rows.map((_, row) => rows.map((__, col) => (row === col ? 1 : 0)));
  if (eliminate(rows, count, result) === 0) return null;
  // From the bottom up, since each row needs the finished result rows below it. Dividing by the
  // diagonal comes last.
  for (let row = length - 1; row >= 0; row--) {
    for (let below = row + 1; below < length; below++) {
      const factor = rows[row]![below]!;
      count(length);
      for (const [at, value] of result[below]!.entries()) result[row]![at]! -= factor * value;
    }
    for (let at = 0; at < length; at++) result[row]![at]! /= rows[row]![row]!;
  }
  return result;
}
