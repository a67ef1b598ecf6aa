import { arcEnd } from './arcs.ts';
import { arcTo, bezier3, bezier4, close, lineTo, moveTo, type PathCommand } from './commands.ts';
import { isCollinear, type Point } from './curves.ts';

// What works on the computed commands of a path, whoever holds them.

/** Where a command leaves the current point; nothing for a close. */
export function commandEnd(command: PathCommand): Point | null {
  switch (command.id) {
    case moveTo:
    case lineTo:
      return { x: command.X, y: command.Y };
    case bezier3:
      return { x: command.X1, y: command.Y1 };
    case bezier4:
      return { x: command.X2, y: command.Y2 };
    case arcTo:
      return arcEnd(command.stX, command.stY, command.wR, command.hR, command.stAng, command.swAng);
    default:
      return null;
  }
}

/** The end of a path's last drawing command. */
export function getPathEndPoint(commands: readonly PathCommand[]): Point | null {
  for (let i = commands.length - 1; i >= 0; i--) {
    const end = commandEnd(commands[i]!);
    if (end) return end;
  }
  return null;
}

const operandsOf = (command: PathCommand): number[] => {
  if (command.id === arcTo) return [command.wR, command.hR, command.stAng, command.swAng];
  return Object.entries(command).flatMap(([name, value]) => (name === 'id' ? [] : [value]));
};

const isRepeat = (command: PathCommand, before: PathCommand): boolean => {
  if (command.id === close || command.id !== before.id) return false;
  const values = operandsOf(before);
  return operandsOf(command).every((value, index) => value === values[index]);
};

/** The computed commands without those that repeat the one before them. */
export function getNonDuplicateCommands(path: { ArrPathCommand: readonly PathCommand[] }): PathCommand[] {
  const kept: PathCommand[] = [];
  path.ArrPathCommand.forEach((command, index) => {
    const before = path.ArrPathCommand[index - 1];
    if (before && isRepeat(command, before)) return;
    // Of two moves in a row the later one says where the path goes on.
    if (command.id === moveTo && before?.id === moveTo) kept.pop();
    kept.push(command);
  });
  return kept;
}

/** A uniform rational spline is given by its control points in Bezier form, every `degree` of them joining two pieces. */
export function NURBSnormalizedToBezier(
  points: readonly Point[],
  degree: number,
): { startPoint: Point; controlPoints: Point[]; endPoint: Point }[] {
  const pieces: { startPoint: Point; controlPoints: Point[]; endPoint: Point }[] = [];
  let startPoint = points[0];
  let controlPoints: Point[] = [];
  for (let i = 1; startPoint && i < points.length; i++) {
    const point = points[i]!;
    if (i % degree === 0) {
      pieces.push({ startPoint, controlPoints, endPoint: point });
      startPoint = point;
      controlPoints = [];
    } else {
      controlPoints.push(point);
    }
  }
  return pieces;
}

/**
 * The arc from a point through a second to a third on an ellipse whose major axis is turned by an angle and `ratio` times
 * as long as the minor one: as arc commands for a circle, with the map that brings the circle back to the ellipse.
 */
export function ellipseThrough(
  from: Point,
  to: Point,
  control: Point,
  axisAngle: number,
  ratio: number,
): ((t: number) => Point) | null {
  const cos = Math.cos(axisAngle);
  const sin = Math.sin(axisAngle);
  const scale = ratio > 0 ? ratio : 1;
  const toCircle = ({ x, y }: Point): Point => ({ x: (x * cos + y * sin) / scale, y: y * cos - x * sin });
  const toEllipse = ({ x, y }: Point): Point => ({ x: x * scale * cos - y * sin, y: x * scale * sin + y * cos });
  const [a, b, c] = [toCircle(from), toCircle(control), toCircle(to)];
  if (isCollinear(a.x, a.y, b.x, b.y, c.x, c.y)) return null;
  const d = 2 * (a.x * (b.y - c.y) + b.x * (c.y - a.y) + c.x * (a.y - b.y));
  const [qa, qb, qc] = [a, b, c].map(({ x, y }) => x * x + y * y) as [number, number, number];
  const centre = {
    x: (qa * (b.y - c.y) + qb * (c.y - a.y) + qc * (a.y - b.y)) / d,
    y: (qa * (c.x - b.x) + qb * (a.x - c.x) + qc * (b.x - a.x)) / d,
  };
  const radius = Math.hypot(a.x - centre.x, a.y - centre.y);
  const angleOf = ({ x, y }: Point): number => Math.atan2(y - centre.y, x - centre.x);
  const turn = (angle: number): number => angle - 2 * Math.PI * Math.floor(angle / (2 * Math.PI));
  const start = angleOf(a);
  const ahead = turn(angleOf(c) - start);
  const sweep = turn(angleOf(b) - start) < ahead ? ahead : ahead - 2 * Math.PI;
  return (t) =>
    toEllipse({
      x: centre.x + radius * Math.cos(start + t * sweep),
      y: centre.y + radius * Math.sin(start + t * sweep),
    });
}

/** A smooth curve through a function's points from 0 to 1, as cubic commands. */
export function curveThrough(point: (t: number) => Point, pieces = 8): PathCommand[] {
  const h = 1e-4;
  const slope = (t: number): Point => {
    const before = point(Math.max(0, t - h));
    const behind = point(Math.min(1, t + h));
    const span = Math.min(1, t + h) - Math.max(0, t - h);
    return { x: (behind.x - before.x) / span, y: (behind.y - before.y) / span };
  };
  return Array.from({ length: pieces }, (_, i) => {
    const [from, to] = [i / pieces, (i + 1) / pieces];
    const [p0, p3, s0, s3] = [point(from), point(to), slope(from), slope(to)];
    const third = 1 / (3 * pieces);
    return {
      id: bezier4,
      X0: p0.x + s0.x * third,
      Y0: p0.y + s0.y * third,
      X1: p3.x - s3.x * third,
      Y1: p3.y - s3.y * third,
      X2: p3.x,
      Y2: p3.y,
    };
  });
}
