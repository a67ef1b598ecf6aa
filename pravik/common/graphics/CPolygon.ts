/** A rectangle of a page. */
export interface PageRect {
  X: number;
  Y: number;
  W: number;
  H: number;
  Page: number;
}

export interface OutlinePath {
  Page: number;
  Points: { X: number; Y: number }[];
}

const precision = 1e4;
/**
 * Rounding to four decimals makes edges that differ by floating-point noise equal. Otherwise 0.1 +
 * 0.2 and 0.3 would become two grid lines with a sliver between them.
 */
const round = (value: number): number => Math.round(value * precision) / precision;
/**
 * The comparator is needed because the default sort compares as text and puts 10 before 2.
 */
const ordered = (values: Iterable<number>): number[] => [...new Set(values)].sort((one, other) => one - other);

/** The outline around rectangles of one page that touch or overlap: text on several lines, as a rule. */
export class CPolygon {
  private rects: readonly PageRect[] = [];

  fill(rects: readonly PageRect[]): void {
    this.rects = rects;
  }

  /** Closed paths around all that the rectangles cover, clockwise. The shift leaves room around them. */
  GetPaths(shift = 0): OutlinePath[] {
    // The first rectangle's page is used for all paths; the pages of the others are not compared
    // with it.
    const page = this.rects[0]?.Page;
    if (page === undefined) return [];
    const boxes = this.rects.map(({ X, Y, W, H }) => ({
      left: round(X - shift),
      right: round(X + W + shift),
      top: round(Y - shift),
      bottom: round(Y + H + shift),
    }));
    // The edges cut the page into cells; what lies between a covered cell and a free one is outline.
    const xs = ordered(boxes.flatMap(({ left, right }) => [left, right]));
    const ys = ordered(boxes.flatMap(({ top, bottom }) => [top, bottom]));
    const covered = new Set<number>();
    // The extra columns and row leave a free border, so neighbours at −1 or past the end get keys
    // of their own. With two x values a row takes four keys: (2, 0) is 7 and (−1, 1) is 8.
    const key = (column: number, row: number): number => (row + 1) * (xs.length + 2) + column + 1;
    for (const { left, right, top, bottom } of boxes)
      for (let row = ys.indexOf(top); ys[row]! < bottom; row++)
        for (let column = xs.indexOf(left); xs[column]! < right; column++) covered.add(key(column, row));

    const edges = new Map<number, number[]>();
    const edge = (column: number, row: number, toColumn: number, toRow: number): void => {
      const from = key(column, row);
      // A corner where two covered cells touch diagonally starts two edges, hence a list.
      edges.set(from, [...(edges.get(from) ?? []), key(toColumn, toRow)]);
    };
    for (let row = 0; row < ys.length; row++)
      for (let column = 0; column < xs.length; column++) {
        // Each edge runs with its covered cell on the right, so outer outlines turn clockwise and
        // the edge of a hole turns the other way.
        if (!covered.has(key(column, row))) continue;
        if (!covered.has(key(column, row - 1))) edge(column, row, column + 1, row);
        if (!covered.has(key(column + 1, row))) edge(column + 1, row, column + 1, row + 1);
        if (!covered.has(key(column, row + 1))) edge(column + 1, row + 1, column, row + 1);
        if (!covered.has(key(column - 1, row))) edge(column, row + 1, column, row);
      }

    // Reverses `key`: with two x values, 5 gives column 5 % 4 − 1 = 0 and row 1 − 1 = 0.
    const point = (corner: number): { X: number; Y: number } => ({
      X: xs[(corner % (xs.length + 2)) - 1]!,
      Y: ys[Math.floor(corner / (xs.length + 2)) - 1]!,
    });
    const paths: OutlinePath[] = [];
    for (const start of edges.keys()) {
      const corners: { X: number; Y: number }[] = [];
      // Each edge is removed as it is followed, so the walk ends where no edge is left. Starts
      // already used up yield no corners and no path.
      for (let corner = start; edges.get(corner)?.length; corner = edges.get(corner)!.shift()!)
        corners.push(point(corner));
      // Drops points in the middle of a straight run, such as 7,0 between 4,0 and 10,0. Both
      // neighbours wrap around, as the path is closed.
      const isCorner = (at: { X: number; Y: number }, index: number): boolean => {
        const before = corners.at(index - 1)!;
        const after = corners[(index + 1) % corners.length]!;
        return !((before.X === at.X && at.X === after.X) || (before.Y === at.Y && at.Y === after.Y));
      };
      if (corners.length) paths.push({ Page: page, Points: corners.filter(isCorner) });
    }
    return paths;
  }
}
