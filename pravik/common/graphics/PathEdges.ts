/** Where between its ends a cubic curve turns back on one axis. */
function turnsOf(p0: number, p1: number, p2: number, p3: number): number[] {
  const a = p3 - 3 * p2 + 3 * p1 - p0;
  const b = 2 * (p2 - 2 * p1 + p0);
  const c = p1 - p0;
  const root = Math.sqrt(b * b - 4 * a * c);
  // This form of the solution holds for curves that are almost parabolas, too.
  const half = -(b + (b < 0 ? -root : root)) / 2;
  return [half / a, c / half].filter((t) => t > 0 && t < 1);
}

/** Follows a path and tells its outermost points: the control points of a curve can lie far outside. */
export class PathEdges {
  private x = 0;
  private y = 0;

  constructor(private readonly check: (x: number, y: number) => void) {}

  point(x: number, y: number): void {
    this.x = x;
    this.y = y;
    this.check(x, y);
  }

  curve(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    const { x, y } = this;
    for (const t of [...turnsOf(x, x1, x2, x3), ...turnsOf(y, y1, y2, y3)]) {
      const s = 1 - t;
      const [a, b, c, d] = [s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t];
      this.check(a * x + b * x1 + c * x2 + d * x3, a * y + b * y1 + c * y2 + d * y3);
    }
    this.point(x3, y3);
  }

  /** A curve with one control point. */
  bow(x1: number, y1: number, x2: number, y2: number): void {
    const towards = (from: number, control: number): number => from + (2 / 3) * (control - from);
    this.curve(towards(this.x, x1), towards(this.y, y1), towards(x2, x1), towards(y2, y1), x2, y2);
  }
}
