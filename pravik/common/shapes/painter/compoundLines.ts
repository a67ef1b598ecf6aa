import { c_oKweLineCompound } from '../../base/codes/drawing.ts';
import { bezier4, close, lineTo, moveTo, type PathCommand } from '../geometry/commands.ts';
import type { Point } from '../geometry/curves.ts';

// A compound line consists of two or three beside each other. Each is drawn as a line of its own, along the path moved
// sideways: no renderer has a pen for all of them.

/** One line of several: its middle and its width, as shares of the whole width. The middle counts from that of the path, outwards. */
interface Strand {
  readonly middle: number;
  readonly width: number;
}

/** From the outer edge of the line to its inner one, the line and the gap in turn. */
const strandsOf = (...widths: readonly number[]): readonly Strand[] => {
  let edge = 0.5;
  return widths.flatMap((width, index) => {
    edge -= width;
    return index % 2 ? [] : [{ middle: edge + width / 2, width }];
  });
};
const strands: Readonly<Record<number, readonly Strand[] | undefined>> = {
  [c_oKweLineCompound.dbl]: strandsOf(1 / 3, 1 / 3, 1 / 3),
  [c_oKweLineCompound.thickThin]: strandsOf(0.6, 0.2, 0.2),
  [c_oKweLineCompound.thinThick]: strandsOf(0.2, 0.2, 0.6),
  [c_oKweLineCompound.tri]: strandsOf(1 / 6, 1 / 6, 1 / 3, 1 / 6, 1 / 6),
};

export const strandsOfLine = (kind: number | undefined): readonly Strand[] | undefined =>
  kind === undefined ? undefined : strands[kind];

interface Polyline {
  points: Point[];
  isClosed: boolean;
}

/** Pieces of a curve: short enough for lines of any width that people draw. */
const steps = 24;
const nearest = 1e-6;
/** The end of a closed path may miss its start by this much. */
const near = 1e-3;

/** A path as straight pieces. */
function polylinesOf(commands: readonly PathCommand[]): Polyline[] {
  const found: Polyline[] = [];
  let from: Point = { x: 0, y: 0 };
  const add = (x: number, y: number): void => {
    let line = found.at(-1);
    // Behind a closed part the path goes on from its start.
    if (!line || line.isClosed) found.push((line = { points: [from], isClosed: false }));
    if (Math.hypot(from.x - x, from.y - y) > nearest) line.points.push({ x, y });
    from = { x, y };
  };
  for (const command of commands) {
    if (command.id === moveTo) {
      from = { x: command.X, y: command.Y };
      found.push({ points: [from], isClosed: false });
    } else if (command.id === lineTo) add(command.X, command.Y);
    else if (command.id === close) {
      const line = found.at(-1);
      if (line) [line.isClosed, from] = [true, line.points[0]!];
    } else if (command.id === bezier4) {
      const { x, y } = from;
      for (let step = 1; step <= steps; step++) {
        const t = step / steps;
        const s = 1 - t;
        const at = (p0: number, p1: number, p2: number, p3: number): number =>
          s * s * s * p0 + 3 * s * s * t * p1 + 3 * s * t * t * p2 + t * t * t * p3;
        add(at(x, command.X0, command.X1, command.X2), at(y, command.Y0, command.Y1, command.Y2));
      }
    }
  }
  return found;
}

/** The path moved to its left, which is outside where it runs clockwise. */
function moved({ points, isClosed }: Polyline, distance: number): Point[] {
  const count = points.length;
  const normal = (index: number): Point => {
    const [from, to] = [points[(index + count) % count]!, points[(index + 1 + count) % count]!];
    const length = Math.hypot(to.x - from.x, to.y - from.y) || 1;
    return { x: (to.y - from.y) / length, y: (from.x - to.x) / length };
  };
  return points.map(({ x, y }, index) => {
    const before = normal(isClosed || index > 0 ? index - 1 : 0);
    const after = normal(isClosed || index < count - 1 ? index : count - 2);
    // A corner moves along the line that halves its angle; a sharp one no farther than a few widths.
    const share = distance / Math.max(0.05, 1 + before.x * after.x + before.y * after.y);
    return { x: x + (before.x + after.x) * share, y: y + (before.y + after.y) * share };
  });
}

/** Twice the area inside: negative where the path runs against the clock. */
const turnOf = (points: readonly Point[]): number =>
  points.reduce((sum, { x, y }, index) => {
    const next = points[(index + 1) % points.length]!;
    return sum + x * next.y - next.x * y;
  }, 0);

/** The paths at a distance outwards from a path: to the left of one that is open. */
export function pathsBeside(commands: readonly PathCommand[], distance: number): Polyline[] {
  return polylinesOf(commands).flatMap(({ points, isClosed }) => {
    const [first, last] = [points[0]!, points.at(-1)!];
    if (isClosed && points.length > 2 && Math.hypot(first.x - last.x, first.y - last.y) <= near) points.pop();
    if (points.length < 2) return [];
    const isBackward = isClosed && turnOf(points) < 0;
    return [{ isClosed, points: moved({ points, isClosed }, isBackward ? -distance : distance) }];
  });
}
