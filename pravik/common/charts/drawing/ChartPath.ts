import type { Path2 } from '../../shapes/geometry/Path2.ts';

const units = 1e9;

/** Writes a path in millimetres of the chart. */
export class ChartPath {
  private readonly path: Path2;

  constructor(path: Path2) {
    this.path = path;
  }

  move(x: number, y: number): void {
    this.path.moveTo(x * units, y * units);
  }

  line(x: number, y: number): void {
    this.path.lnTo(x * units, y * units);
  }

  curve(x1: number, y1: number, x2: number, y2: number, x: number, y: number): void {
    this.path.cubicBezTo(x1 * units, y1 * units, x2 * units, y2 * units, x * units, y * units);
  }

  close(): void {
    this.path.close();
  }

  polygon(points: readonly (readonly [x: number, y: number])[]): void {
    for (const [index, [x, y]] of points.entries()) {
      if (index === 0) this.move(x, y);
      else this.line(x, y);
    }
    this.close();
  }

  rectangle(x: number, y: number, w: number, h: number): void {
    this.polygon([
      [x, y],
      [x + w, y],
      [x + w, y + h],
      [x, y + h],
    ]);
  }

  /** A rectangle whose corners are quarters of a circle. */
  rounded(x: number, y: number, w: number, h: number, r: number): void {
    const quarter = Math.PI / 2;
    this.move(x, y + r);
    this.arc(x + r, y + r, r, r, 2 * quarter, quarter);
    this.line(x + w - r, y);
    this.arc(x + w - r, y + r, r, r, 3 * quarter, quarter);
    this.line(x + w, y + h - r);
    this.arc(x + w - r, y + h - r, r, r, 0, quarter);
    this.line(x + r, y + h);
    this.arc(x + r, y + h - r, r, r, quarter, quarter);
    this.close();
  }

  /**
   * A part of an ellipse, on from a point that has been reached. Angles are radians, clockwise from the right. Pieces of
   * a quarter turn at most differ from the ellipse by less than anybody sees.
   */
  arc(cx: number, cy: number, rx: number, ry: number, start: number, sweep: number): void {
    const count = Math.max(1, Math.ceil(Math.abs(sweep) / (Math.PI / 2) - 1e-9));
    const step = sweep / count;
    const reach = (4 / 3) * Math.tan(step / 4);
    for (let piece = 0; piece < count; piece++) {
      const [from, to] = [start + piece * step, start + (piece + 1) * step];
      const [c0, s0, c1, s1] = [Math.cos(from), Math.sin(from), Math.cos(to), Math.sin(to)];
      this.curve(
        cx + rx * (c0 - reach * s0),
        cy + ry * (s0 + reach * c0),
        cx + rx * (c1 + reach * s1),
        cy + ry * (s1 - reach * c1),
        cx + rx * c1,
        cy + ry * s1,
      );
    }
  }

  ellipse(cx: number, cy: number, rx: number, ry = rx): void {
    this.move(cx + rx, cy);
    this.arc(cx, cy, rx, ry, 0, 2 * Math.PI);
    this.close();
  }
}
