import { getBezierCurvePointAt, type Point } from '../../common/shapes/geometry/curves.ts';
import type { Geometry } from '../../common/shapes/geometry/Geometry.ts';
import type { PathTracer } from '../../common/shapes/geometry/painter.ts';

export interface Span {
  from: number;
  to: number;
}

const tolerance = 0.001;

/** The corners of a path, with a few points on each curve. */
class OutlineTracer implements PathTracer {
  readonly paths: Point[][] = [];

  private get path(): Point[] {
    if (!this.paths.length) this.paths.push([]);
    return this.paths.at(-1)!;
  }

  _m(x: number, y: number): void {
    this.paths.push([{ x, y }]);
  }
  _l(x: number, y: number): void {
    this.path.push({ x, y });
  }
  _c(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    const { path } = this;
    const start = path.at(-1) ?? { x: x1, y: y1 };
    const curve = [start, { x: x1, y: y1 }, { x: x2, y: y2 }, { x: x3, y: y3 }] as const;
    const pieces = 12;
    for (let i = 1; i <= pieces; i++) {
      const { x, y } = getBezierCurvePointAt(i / pieces, ...curve);
      path.push({ x, y });
    }
  }
  _c2(x1: number, y1: number, x2: number, y2: number): void {
    const { x, y } = this.path.at(-1) ?? { x: x1, y: y1 };
    this._c(x + ((x1 - x) * 2) / 3, y + ((y1 - y) * 2) / 3, x2 + ((x1 - x2) * 2) / 3, y2 + ((y1 - y2) * 2) / 3, x2, y2);
  }
  _z(): void {}
}

export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export function boxOf(points: readonly Point[]): Box {
  const box = { left: Infinity, top: Infinity, right: -Infinity, bottom: -Infinity };
  for (const { x, y } of points) {
    box.left = Math.min(box.left, x);
    box.top = Math.min(box.top, y);
    box.right = Math.max(box.right, x);
    box.bottom = Math.max(box.bottom, y);
  }
  return box;
}

const turn = (a: Point, b: Point, c: Point): number => (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);

function convexHull(points: readonly Point[]): Point[] {
  const sorted = points.toSorted((first, second) => first.x - second.x || first.y - second.y);
  const half = (way: readonly Point[]): Point[] => {
    const hull: Point[] = [];
    for (const point of way) {
      while (hull.length > 1 && turn(hull.at(-2)!, hull.at(-1)!, point) <= 0) hull.pop();
      hull.push(point);
    }
    return hull.slice(0, -1);
  };
  return [...half(sorted), ...half(sorted.toReversed())];
}

/**
 * The outline of a shape as one polygon: the path around all others, or else what a rubber band around them would show.
 * Small parts may stick out a little: the strokes inside a cloud do.
 */
export function outlineOf(geometry: Pick<Geometry, 'check_bounds'>): Point[] {
  const tracer = new OutlineTracer();
  geometry.check_bounds(tracer);
  const points = tracer.paths.flat();
  const all = boxOf(points);
  const slack = 0.02 * Math.max(all.right - all.left, all.bottom - all.top);
  const around = tracer.paths.find((path) => {
    const { left, top, right, bottom } = boxOf(path);
    return Math.max(left - all.left, top - all.top, all.right - right, all.bottom - bottom) <= slack;
  });
  return around ?? convexHull(points);
}

/** The place of an edge at a height. */
function crossing({ x, y }: Point, to: Point, level: number): number {
  return y === to.y ? x : x + ((to.x - x) * (level - y)) / (to.y - y);
}

/** Where a polygon lies between two heights: the parts of its width that it touches there, in order and apart. */
export function spansOf(points: readonly Point[], top: number, bottom: number): Span[] {
  const edges: [upper: Point, lower: Point][] = [];
  const spans: Span[] = [];
  const levels = new Set<number>();
  points.forEach((point, i) => {
    const next = points[(i + 1) % points.length]!;
    const edge: [Point, Point] = point.y <= next.y ? [point, next] : [next, point];
    const [upper, lower] = edge;
    if (lower.y <= top || upper.y >= bottom) return;
    edges.push(edge);
    const [from, to] = [Math.max(upper.y, top), Math.min(lower.y, bottom)];
    levels.add(from).add(to);
    const isFlat = upper.y === lower.y;
    const ends = isFlat ? [upper.x, lower.x] : [crossing(upper, lower, from), crossing(upper, lower, to)];
    spans.push({ from: Math.min(...ends), to: Math.max(...ends) });
  });
  // Between two neighbouring heights no edge begins or ends: there the polygon is a row of pieces, each from one edge
  // to the next.
  const heights = [...levels].sort((first, second) => first - second);
  for (let i = 1; i < heights.length; i++) {
    const [from, to] = [heights[i - 1]!, heights[i]!];
    const sides = edges
      .filter(([upper, lower]) => upper.y <= from && lower.y >= to)
      .map(([upper, lower]) => [crossing(upper, lower, from), crossing(upper, lower, to)] as const)
      .sort((first, second) => first[0] + first[1] - second[0] - second[1]);
    for (let side = 1; side < sides.length; side += 2)
      spans.push({ from: Math.min(...sides[side - 1]!), to: Math.max(...sides[side]!) });
  }
  const apart: Span[] = [];
  for (const span of spans.sort((first, second) => first.from - second.from)) {
    const last = apart.at(-1);
    if (last && span.from <= last.to + tolerance) last.to = Math.max(last.to, span.to);
    else apart.push(span);
  }
  return apart;
}
