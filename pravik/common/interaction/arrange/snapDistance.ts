/** A place along one axis to stop at: the edge or the middle of a drawing, or a guide. */
export interface Line {
  readonly pos: number;
  readonly guide?: boolean;
}

export interface SnapResult extends Line {
  /** From the place that was asked about to the one to stop at. */
  readonly dist: number;
}

/** The nearest of some lines, which stand in their order. Of equally near ones the first counts, and drawings before guides. */
export function GetMinSnapDistance(lines: readonly Line[], position: number): SnapResult | null {
  let [low, high] = [0, lines.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (lines[middle]!.pos < position) low = middle + 1;
    else high = middle;
  }
  let found: SnapResult | null = null;
  const take = (line: Line): boolean => {
    const dist = line.pos - position;
    const way = Math.abs(dist) - Math.abs(found?.dist ?? Infinity);
    if (way > 0) return false;
    if (way < 0 || (found?.guide && !line.guide)) found = { ...line, dist };
    return true;
  };
  for (let at = low - 1; at >= 0 && take(lines[at]!); at--);
  for (let at = low; at < lines.length && take(lines[at]!); at++);
  return found;
}
