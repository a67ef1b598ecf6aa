import type { CMatrix } from '#pravik/common/graphics/CMatrix.ts';

/** The steps of a path: how many numbers each takes. */
export const PathStep = { Move: 0, Line: 1, Curve: 2, Close: 3 } as const;

/** The control distance by which four curves make a circle. */
const circle = 0.5522847498;

/** An outline of lines and curves. */
export class Path {
  readonly steps: number[] = [];
  readonly points: number[] = [];

  get isEmpty(): boolean {
    return this.steps.length === 0;
  }

  clear(): void {
    // Asked of each path at its start and at its end.
    if (this.isEmpty) return;
    this.steps.length = 0;
    this.points.length = 0;
  }

  /** Whether the path is one rectangle along the axes: its first and its third point are then opposite corners. */
  get isRectangle(): boolean {
    const { steps, points: p } = this;
    if (steps.length !== 5 || steps[1] !== PathStep.Line || steps[2] !== PathStep.Line || steps[3] !== PathStep.Line)
      return false;
    const isClosed = steps[4] === PathStep.Close || (steps[4] === PathStep.Line && p[8] === p[0] && p[9] === p[1]);
    if (!isClosed) return false;
    return (
      (p[1] === p[3] && p[2] === p[4] && p[5] === p[7] && p[6] === p[0]) ||
      (p[0] === p[2] && p[3] === p[5] && p[4] === p[6] && p[7] === p[1])
    );
  }

  moveTo(x: number, y: number): this {
    this.steps.push(PathStep.Move);
    this.points.push(x, y);
    return this;
  }

  /** A line; a path that has no point yet starts here. */
  lineTo(x: number, y: number): this {
    this.steps.push(this.isEmpty ? PathStep.Move : PathStep.Line);
    this.points.push(x, y);
    return this;
  }

  curveTo(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): this {
    if (this.isEmpty) this.moveTo(x1, y1);
    this.steps.push(PathStep.Curve);
    this.points.push(x1, y1, x2, y2, x3, y3);
    return this;
  }

  quadTo(x1: number, y1: number, x2: number, y2: number): this {
    if (this.isEmpty) this.moveTo(x1, y1);
    const { points } = this;
    const x0 = points[points.length - 2]!;
    const y0 = points[points.length - 1]!;
    const near = 2 / 3;
    return this.curveTo(
      x0 + near * (x1 - x0),
      y0 + near * (y1 - y0),
      x2 + near * (x1 - x2),
      y2 + near * (y1 - y2),
      x2,
      y2,
    );
  }

  close(): this {
    if (!this.isEmpty) this.steps.push(PathStep.Close);
    return this;
  }

  rectangle(x: number, y: number, w: number, h: number): this {
    return this.moveTo(x, y)
      .lineTo(x + w, y)
      .lineTo(x + w, y + h)
      .lineTo(x, y + h)
      .close();
  }

  /** A part of an ellipse, by its angles in radians, as curves of a quarter at most. */
  arc(cx: number, cy: number, rx: number, ry: number, start: number, sweep: number, isJoined: boolean): this {
    const count = Math.max(1, Math.ceil(Math.abs(sweep) / (Math.PI / 2) - 1e-9));
    const part = sweep / count;
    const control = (4 / 3) * Math.tan(part / 4);
    let [cos, sin] = [Math.cos(start), Math.sin(start)];
    if (isJoined) this.lineTo(cx + rx * cos, cy + ry * sin);
    else this.moveTo(cx + rx * cos, cy + ry * sin);
    for (let i = 1; i <= count; i++) {
      const [nextCos, nextSin] = [Math.cos(start + i * part), Math.sin(start + i * part)];
      this.curveTo(
        cx + rx * (cos - control * sin),
        cy + ry * (sin + control * cos),
        cx + rx * (nextCos + control * nextSin),
        cy + ry * (nextSin - control * nextCos),
        cx + rx * nextCos,
        cy + ry * nextSin,
      );
      [cos, sin] = [nextCos, nextSin];
    }
    return this;
  }

  ellipse(cx: number, cy: number, rx: number, ry: number): this {
    return this.arc(cx, cy, rx, ry, 0, 2 * Math.PI, false).close();
  }

  roundedRectangle(x: number, y: number, w: number, h: number, rx: number, ry: number): this {
    const [a, b] = [Math.min(rx, w / 2), Math.min(ry, h / 2)];
    if (!(a > 0 && b > 0)) return this.rectangle(x, y, w, h);
    const [ka, kb] = [a * (1 - circle), b * (1 - circle)];
    const [r, d] = [x + w, y + h];
    return this.moveTo(x + a, y)
      .lineTo(r - a, y)
      .curveTo(r - ka, y, r, y + kb, r, y + b)
      .lineTo(r, d - b)
      .curveTo(r, d - kb, r - ka, d, r - a, d)
      .lineTo(x + a, d)
      .curveTo(x + ka, d, x, d - kb, x, d - b)
      .lineTo(x, y + b)
      .curveTo(x, y + kb, x + ka, y, x + a, y)
      .close();
  }

  append(other: Path): this {
    for (const step of other.steps) this.steps.push(step);
    for (const point of other.points) this.points.push(point);
    return this;
  }

  /** The path with every point mapped. */
  mapped(matrix: CMatrix): Path {
    const path = new Path();
    for (const step of this.steps) path.steps.push(step);
    for (let i = 0; i < this.points.length; i += 2) {
      const [x, y] = [this.points[i]!, this.points[i + 1]!];
      path.points.push(matrix.TransformPointX(x, y), matrix.TransformPointY(x, y));
    }
    return path;
  }

  /** The smallest rectangle around all points: left, top, right, bottom. */
  bounds(): [number, number, number, number] {
    const { points } = this;
    let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
    for (let i = 0; i < points.length; i += 2) {
      left = Math.min(left, points[i]!);
      right = Math.max(right, points[i]!);
      top = Math.min(top, points[i + 1]!);
      bottom = Math.max(bottom, points[i + 1]!);
    }
    return [left, top, right, bottom];
  }
}
