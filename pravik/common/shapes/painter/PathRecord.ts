import { bezier4, close, lineTo, moveTo, type PathCommand } from '../geometry/commands.ts';
import { type CurvePoint, getClosestIntersectionWithPath, type Point, splitBezier4 } from '../geometry/curves.ts';

/** Replays lines and curves. */
interface LineTracer {
  _m(x: number, y: number): void;
  _l(x: number, y: number): void;
  _c(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void;
  _z(): void;
}

/**
 * What the painter remembers of a path: to build it anew when other paths came between, and for the marks at its ends,
 * where they point and where the line must stop so that it does not show behind their tips.
 */
export class PathRecord {
  commands: PathCommand[] = [];
  /** The path lifts off or closes: it has no two ends. */
  isOpen = true;

  clear(): void {
    this.commands = [];
    this.isOpen = true;
  }

  move(X: number, Y: number): void {
    if (this.commands.length > 0) this.isOpen = false;
    this.commands.push({ id: moveTo, X, Y });
  }

  line(X: number, Y: number): void {
    this.commands.push({ id: lineTo, X, Y });
  }

  curve(X0: number, Y0: number, X1: number, Y1: number, X2: number, Y2: number): void {
    this.commands.push({ id: bezier4, X0, Y0, X1, Y1, X2, Y2 });
  }

  close(): void {
    this.isOpen = false;
    this.commands.push({ id: close });
  }

  replay(tracer: LineTracer): void {
    for (const command of this.commands) {
      if (command.id === moveTo) tracer._m(command.X, command.Y);
      else if (command.id === lineTo) tracer._l(command.X, command.Y);
      else if (command.id === close) tracer._z();
      else if (command.id === bezier4) {
        tracer._c(command.X0, command.Y0, command.X1, command.Y1, command.X2, command.Y2);
      }
    }
  }

  private pointAt(index: number): Point | null {
    const command = this.commands[index];
    if (!command) return null;
    if (command.id === bezier4) return { x: command.X2, y: command.Y2 };
    return command.id === moveTo || command.id === lineTo ? { x: command.X, y: command.Y } : null;
  }

  /** The start of the path, or its end. */
  end(isTail: boolean): Point | null {
    return this.pointAt(isTail ? this.commands.length - 1 : 0);
  }

  /** A point of the path at a distance from one of its ends; the next corner where the path is shorter. */
  back(isTail: boolean, distance: number): Point | null {
    const end = this.end(isTail);
    if (!end) return null;
    const met = getClosestIntersectionWithPath(end, distance, this.commands, isTail);
    if (met) return met;
    const other = this.end(!isTail);
    return other && (other.x !== end.x || other.y !== end.y) ? other : null;
  }

  /** Takes a length off an end, as far as its first or last piece reaches. */
  private cut(isTail: boolean, length: number): void {
    const index = isTail ? this.commands.length - 1 : 1;
    const end = this.end(isTail);
    const from = this.pointAt(index - 1);
    const piece = this.commands[index];
    if (!end || !from || !piece || length <= 0) return;
    const start: PathCommand = { id: moveTo, X: from.x, Y: from.y };
    const met: CurvePoint | null = getClosestIntersectionWithPath(end, length, [start, piece], isTail);
    if (!met) return;
    let shortened = piece;
    if (piece.id === bezier4) {
      const curve = splitBezier4(
        [from, { x: piece.X0, y: piece.Y0 }, { x: piece.X1, y: piece.Y1 }, { x: piece.X2, y: piece.Y2 }],
        [Math.min(Math.max(met.t, 0.001), 0.999)],
      )[isTail ? 0 : 1]!;
      const [, c1, c2, to] = curve;
      shortened = { id: bezier4, X0: c1.x, Y0: c1.y, X1: c2.x, Y1: c2.y, X2: to.x, Y2: to.y };
    } else if (isTail) {
      shortened = { id: lineTo, X: met.x, Y: met.y };
    }
    this.commands[index] = shortened;
    if (!isTail) this.commands[0] = { id: moveTo, X: met.x, Y: met.y };
  }

  /** The path with its ends cut, replayed. */
  replayCut(tracer: LineTracer, head: number, tail: number): void {
    const whole = this.commands;
    this.commands = [...whole];
    this.cut(false, head);
    this.cut(true, tail);
    this.replay(tracer);
    this.commands = whole;
  }
}
