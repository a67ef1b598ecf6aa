import { bezier4, lineTo, moveTo, type PathCommand } from './commands.ts';

export interface Point {
  x: number;
  y: number;
}

/** A point of a curve with its parameter there. */
export interface CurvePoint extends Point {
  t: number;
}

export const getLineLength = (first: Point, second: Point): number =>
  Math.hypot(second.x - first.x, second.y - first.y);

export function getBezierCurvePointAt(t: number, p0: Point, p1: Point, p2: Point, p3: Point): CurvePoint {
  const s = 1 - t;
  const [a, b, c, d] = [s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t];
  return { x: a * p0.x + b * p1.x + c * p2.x + d * p3.x, y: a * p0.y + b * p1.y + c * p2.y + d * p3.y, t };
}

/** Where a circle meets a segment, in the segment's order. */
export function getCircleIntersectionsWithLine(centre: Point, radius: number, p0: Point, p1: Point): CurvePoint[] {
  const dx = p1.x - p0.x;
  const dy = p1.y - p0.y;
  const fx = p0.x - centre.x;
  const fy = p0.y - centre.y;
  const a = dx * dx + dy * dy;
  const b = 2 * (fx * dx + fy * dy);
  const discriminant = b * b - 4 * a * (fx * fx + fy * fy - radius * radius);
  if (a === 0 || discriminant < 0) return [];
  const root = Math.sqrt(discriminant);
  const parameters = root === 0 ? [-b / (2 * a)] : [(-b - root) / (2 * a), (-b + root) / (2 * a)];
  return parameters.filter((t) => t >= 0 && t <= 1).map((t) => ({ x: p0.x + t * dx, y: p0.y + t * dy, t }));
}

/** Where a circle meets a cubic curve, in the order found; a meeting point may be found twice. */
export function getCircleIntersectionsWithBezierCurve(
  centre: Point,
  radius: number,
  p0: Point,
  p1: Point,
  p2: Point,
  p3: Point,
): CurvePoint[] {
  const step = 0.01;
  const precision = 1e-6;
  const at = (t: number): CurvePoint => getBezierCurvePointAt(t, p0, p1, p2, p3);
  const offset = (t: number): number => getLineLength(at(t), centre) - radius;
  const found: CurvePoint[] = [];
  for (let t = 0; t <= 1; t += step) {
    const low = offset(t);
    const high = offset(t + step);
    if (Math.abs(low) < precision) found.push(at(t));
    if (Math.abs(high) < precision) found.push(at(t + step));
    if (low * high >= 0) continue;
    let refined = t + step / 2;
    for (let round = 0; round < 100; round++) {
      const distance = offset(refined);
      if (Math.abs(distance) < precision) {
        found.push(at(refined));
        break;
      }
      const derivative = (offset(refined + 0.0001) - distance) / 0.0001;
      if (Math.abs(derivative) < precision) break;
      refined -= distance / derivative;
      if (refined < 0 || refined > 1) break;
    }
  }
  return found;
}

/** The point where a circle meets a path nearest to the path's start, or to its end. */
export function getClosestIntersectionWithPath(
  centre: Point,
  radius: number,
  commands: readonly PathCommand[],
  fromEnd = false,
): CurvePoint | null {
  const lists: CurvePoint[][] = [];
  let previous: Point = { x: 0, y: 0 };
  for (const command of commands) {
    if (command.id === moveTo) {
      previous = { x: command.X, y: command.Y };
    } else if (command.id === lineTo) {
      const end = { x: command.X, y: command.Y };
      lists.push(getCircleIntersectionsWithLine(centre, radius, previous, end));
      previous = end;
    } else if (command.id === bezier4) {
      const end = { x: command.X2, y: command.Y2 };
      const controls = [
        { x: command.X0, y: command.Y0 },
        { x: command.X1, y: command.Y1 },
      ] as const;
      lists.push(getCircleIntersectionsWithBezierCurve(centre, radius, previous, ...controls, end));
      previous = end;
    }
  }
  const met = lists.filter((list) => list.length > 0);
  const list = fromEnd ? met.at(-1) : met[0];
  if (!list) return null;
  return list.reduce((best, point) => ((fromEnd ? point.t > best.t : point.t < best.t) ? point : best));
}

/** A quadratic curve cut into pieces whose legs are shorter than epsilon: a flat list, three points each. */
export function partition_bezier3(
  x0: number,
  y0: number,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  epsilon: number,
): Point[] {
  const points: Point[] = [];
  const cut = (ax: number, ay: number, bx: number, by: number, cx: number, cy: number, depth: number): void => {
    if (depth === 0 || (Math.hypot(bx - ax, by - ay) < epsilon && Math.hypot(cx - bx, cy - by) < epsilon)) {
      points.push({ x: ax, y: ay }, { x: bx, y: by }, { x: cx, y: cy });
      return;
    }
    const [abx, aby, bcx, bcy] = [(ax + bx) / 2, (ay + by) / 2, (bx + cx) / 2, (by + cy) / 2];
    const [mx, my] = [(abx + bcx) / 2, (aby + bcy) / 2];
    cut(ax, ay, abx, aby, mx, my, depth - 1);
    cut(mx, my, bcx, bcy, cx, cy, depth - 1);
  };
  cut(x0, y0, x1, y1, x2, y2, deepestCut);
  return points;
}

/** No curve needs more halvings: it keeps an epsilon of 0, or points that are no numbers, from cutting for ever. */
const deepestCut = 16;

/** The same for a cubic curve, four points each. */
export function partition_bezier4(
  x0: number,
  y0: number,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  x3: number,
  y3: number,
  epsilon: number,
): Point[] {
  const points: Point[] = [];
  const cut = (p0: Point, p1: Point, p2: Point, p3: Point, depth: number): void => {
    const longest = Math.max(getLineLength(p0, p1), getLineLength(p1, p2), getLineLength(p2, p3));
    if (depth === 0 || longest < epsilon) {
      points.push(p0, p1, p2, p3);
      return;
    }
    const [first, second] = halveBezier4(p0, p1, p2, p3, 0.5);
    cut(...first, depth - 1);
    cut(...second, depth - 1);
  };
  cut({ x: x0, y: y0 }, { x: x1, y: y1 }, { x: x2, y: y2 }, { x: x3, y: y3 }, deepestCut);
  return points;
}

export type Bezier4 = [Point, Point, Point, Point];

const between = (first: Point, second: Point, t: number): Point => ({
  x: first.x + (second.x - first.x) * t,
  y: first.y + (second.y - first.y) * t,
});

/** The two parts of a cubic curve before and behind a parameter, by de Casteljau's construction. */
function halveBezier4(p0: Point, p1: Point, p2: Point, p3: Point, t: number): [Bezier4, Bezier4] {
  const p01 = between(p0, p1, t);
  const p12 = between(p1, p2, t);
  const p23 = between(p2, p3, t);
  const p012 = between(p01, p12, t);
  const p123 = between(p12, p23, t);
  const middle = between(p012, p123, t);
  return [
    [p0, p01, p012, middle],
    [middle, p123, p23, p3],
  ];
}

/** A cubic curve cut at the given parameters, which rise. */
export function splitBezier4(curve: Bezier4, parameters: readonly number[]): Bezier4[] {
  const parts: Bezier4[] = [];
  let rest = curve;
  let cutAt = 0;
  for (const t of parameters) {
    const [before, behind] = halveBezier4(...rest, (t - cutAt) / (1 - cutAt));
    parts.push(before);
    rest = behind;
    cutAt = t;
  }
  return [...parts, rest];
}

export function splitBezier4OnParts(
  x0: number,
  y0: number,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  x3: number,
  y3: number,
  count?: number,
): Bezier4[] {
  const cuts =
    typeof count === 'number' && count >= 2 ? Array.from({ length: count - 1 }, (_, i) => (i + 1) / count) : [];
  const curve: Bezier4 = [
    { x: x0, y: y0 },
    { x: x1, y: y1 },
    { x: x2, y: y2 },
    { x: x3, y: y3 },
  ];
  return splitBezier4(curve, cuts);
}

const getEllipsePoint = (cx: number, cy: number, a: number, b: number, angle: number): Point => ({
  x: cx + a * Math.cos(angle),
  y: cy + b * Math.sin(angle),
});

/** Where an ellipse, walked from an angle, leaves a circle around the point that it starts from. */
export function ellipseCircleIntersection(
  cx: number,
  cy: number,
  a: number,
  b: number,
  startAngle: number,
  radius: number,
): { p: Point; alpha: number } {
  const start = getEllipsePoint(cx, cy, a, b, startAngle);
  let inside = startAngle;
  let outside = startAngle + Math.PI / 4;
  let p = start;
  let alpha = (inside + outside) / 2;
  while (Math.abs(inside - outside) > 0.001) {
    alpha = (inside + outside) / 2;
    const point = getEllipsePoint(cx, cy, a, b, alpha);
    if (getLineLength(start, point) < radius) {
      inside = alpha;
      p = point;
    } else {
      outside = alpha;
    }
  }
  return { p, alpha };
}

/** The two points where circles meet; none where they do not. */
export function circlesIntersection(x1: number, y1: number, r1: number, x2: number, y2: number, r2: number): Point[] {
  const distance = Math.hypot(x1 - x2, y1 - y2);
  if (distance === 0 || distance > r1 + r2 || distance < Math.abs(r1 - r2)) return [];
  const difference = r1 * r1 - r2 * r2;
  const squared = distance * distance;
  const a = difference / (2 * squared);
  const c = Math.sqrt(
    Math.max(0, (2 * (r1 * r1 + r2 * r2)) / squared - (difference * difference) / (squared * squared) - 1),
  );
  const footX = (x1 + x2) / 2 + a * (x2 - x1);
  const footY = (y1 + y2) / 2 + a * (y2 - y1);
  const gapX = (c * (y2 - y1)) / 2;
  const gapY = (c * (x1 - x2)) / 2;
  return [
    { x: footX + gapX, y: footY + gapY },
    { x: footX - gapX, y: footY - gapY },
  ];
}

/** The signed sweep in degrees from one angle to another on the way that passes a third. */
export function computeSweep(startAngle: number, endAngle: number, controlAngle: number): number {
  const [start, end, control] = [startAngle, endAngle, controlAngle].map((angle) => (angle + 360) % 360) as [
    number,
    number,
    number,
  ];
  if (start === end) return 0;
  if (start < end) return control > start && control < end ? end - start : end - start - 360;
  return control > end && control < start ? end - start : 360 - (start - end);
}

const COL_EPS_K = 1e-9;

/** Whether three points lie on one line, within a tolerance that grows with the figure. */
export function isCollinear(ax: number, ay: number, bx: number, by: number, cx: number, cy: number): boolean {
  if ((ax === bx && ay === by) || (bx === cx && by === cy) || (ax === cx && ay === cy)) return true;
  const size = Math.max(Math.abs(bx - ax), Math.abs(by - ay), Math.abs(cx - ax), Math.abs(cy - ay)) || 1;
  return Math.abs((bx - ax) * (cy - ay) - (by - ay) * (cx - ax)) <= COL_EPS_K * size * size;
}

/** A segment that is crossed by horizontal lines. */
export class GraphEdge {
  point1: Point;
  point2: Point;

  constructor(point1: Point, point2: Point) {
    [this.point1, this.point2] = point1.y <= point2.y ? [point1, point2] : [point2, point1];
  }

  getIntersectionPointX(y: number): number[] {
    const { point1, point2 } = this;
    if (y < point1.y || y > point2.y) return [];
    if (point1.y === point2.y) return [Math.min(point1.x, point2.x), Math.max(point1.x, point2.x)];
    if (point1.x === point2.x) return [point1.x];
    return [point1.x + ((y - point1.y) / (point2.y - point1.y)) * (point2.x - point1.x)];
  }
}
