/*
 * Turns the text of a path's d attribute into a Path, one command at a time. The reading position,
 * the current point, the start of the figure and the last control point carry over from one
 * command to the next. Relative values are made absolute before anything is drawn, so the drawing
 * branches and arcTo see only absolute ones. A fault ends the reading, and the part built so far
 * is returned.
 */
import { matrixOf } from '../../drawing/matrix.ts';
import { Path } from '../../drawing/Path.ts';

/** How many numbers each command takes. */
const argumentCounts: Readonly<Record<string, number>> = { m: 2, l: 2, h: 1, v: 1, c: 6, s: 4, q: 4, t: 2, a: 7, z: 0 };

/**
 * Sticky, so it matches at lastIndex or not at all. Numbers may touch: 10-5 reads as 10 and -5,
 * and 1.5.5 as 1.5 and .5.
 */
const numberPattern = /[-+]?(?:\d+\.?\d*|\.\d+)(?:[eE][-+]?\d+)?/y;
const separators = /[\s,]*/y;

/** An arc from one point to another on an ellipse that is turned, as curves. */
function arcTo(path: Path, from: readonly [number, number], values: readonly number[]): void {
  const [rxGiven, ryGiven, degrees, isLarge, isForward, x, y] = values as [
    number,
    number,
    number,
    number,
    number,
    number,
    number,
  ];
  const [x0, y0] = from;
  let [rx, ry] = [Math.abs(rxGiven), Math.abs(ryGiven)];
  if (rx === 0 || ry === 0 || (x0 === x && y0 === y)) {
    path.lineTo(x, y);
    return;
  }
  const turn = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
  // The chord's half in the ellipse's own directions.
  const [dx, dy] = [(x0 - x) / 2, (y0 - y) / 2];
  const [hx, hy] = [cos * dx + sin * dy, -sin * dx + cos * dy];
  const needed = Math.sqrt((hx / rx) ** 2 + (hy / ry) ** 2);
  // Radii too small to reach both ends grow together: a chord of 10 with radii of 2 needs 2.5,
  // which makes them 5.
  if (needed > 1) [rx, ry] = [rx * needed, ry * needed];
  const square = (rx * hy) ** 2 + (ry * hx) ** 2;
  // Two ellipses of this size can pass through both points, and the flags choose the centre's side
  // of the chord. Rounding can push the value just below zero, hence the max.
  const away = Math.sqrt(Math.max(0, ((rx * ry) ** 2 - square) / square)) * (isLarge === isForward ? -1 : 1);
  const [cx, cy] = [(away * rx * hy) / ry, (-away * ry * hx) / rx];
  const start = Math.atan2((hy - cy) / ry, (hx - cx) / rx);
  let sweep = Math.atan2((-hy - cy) / ry, (-hx - cx) / rx) - start;
  // The difference of two angles leaves the direction open, so a full turn is added or taken off
  // where the sign does not fit the flag.
  if (isForward && sweep < 0) sweep += 2 * Math.PI;
  if (!isForward && sweep > 0) sweep -= 2 * Math.PI;
  const place = matrixOf(cos, sin, -sin, cos, cos * cx - sin * cy + (x0 + x) / 2, sin * cx + cos * cy + (y0 + y) / 2);
  const arc = new Path().arc(0, 0, rx, ry, start, sweep, false).mapped(place);
  // Drops the arc's own starting step with its x and y, so that append goes on with the current
  // figure instead of opening a new one.
  arc.steps.shift();
  arc.points.splice(0, 2);
  path.append(arc);
}

/** Reads the data of a path. What comes before a fault is drawn. */
export function readPathData(data: string): Path {
  const path = new Path();
  let at = 0;
  const skip = (): void => {
    separators.lastIndex = at;
    separators.test(data);
    at = separators.lastIndex;
  };
  const number = (isFlag: boolean): number => {
    skip();
    // Flags may stand without a gap: 0110 gives 0, 1 and then the number 10.
    if (isFlag && (data[at] === '0' || data[at] === '1')) return Number(data[at++]);
    numberPattern.lastIndex = at;
    const found = numberPattern.exec(data);
    if (!found) return Number.NaN;
    at = numberPattern.lastIndex;
    return Number(found[0]);
  };

  let [x, y] = [0, 0];
  let [startX, startY] = [0, 0];
  /** The control point that a smooth curve mirrors, and the kind of curve that it belongs to. */
  let [controlX, controlY, controlOf] = [0, 0, ''];
  let command = '';
  while (true) {
    skip();
    if (at >= data.length) return path;
    const letter = data[at]!;
    // Anything but a command letter repeats the last command with new numbers. After z, which
    // takes none, that would loop without moving on, so reading ends.
    if (letter.toLowerCase() in argumentCounts) {
      command = letter;
      at++;
    } else if (command === '' || command.toLowerCase() === 'z') return path;
    const kind = command.toLowerCase();
    const isRelative = command === kind;
    if (kind === 'z') {
      path.close();
      [x, y, controlOf] = [startX, startY, ''];
      continue;
    }
    const values: number[] = [];
    for (let i = 0; i < argumentCounts[kind]!; i++) values.push(number(kind === 'a' && (i === 3 || i === 4)));
    if (values.some(Number.isNaN)) return path;
    if (isRelative) {
      if (kind === 'h') values[0]! += x;
      else if (kind === 'v') values[0]! += y;
      else
        for (let i = kind === 'a' ? 5 : 0; i < values.length; i += 2)
          [values[i], values[i + 1]] = [values[i]! + x, values[i + 1]! + y];
    }
    // A figure that goes on after it was closed starts where that one did.
    if (kind !== 'm' && path.steps.at(-1) === 3) path.moveTo(x, y);
    const [a, b, c, d, e, f] = values as [number, number, number, number, number, number];
    // The last control point seen from the other side of the current point: (8, 6) about (10, 10)
    // gives (12, 14).
    const [mirrorX, mirrorY] = [2 * x - controlX, 2 * y - controlY];
    let control: [number, number] | undefined;
    if (kind === 'm') {
      path.moveTo(a, b);
      [startX, startY] = [a, b];
      command = isRelative ? 'l' : 'L';
    } else if (kind === 'l') path.lineTo(a, b);
    else if (kind === 'h') path.lineTo(a, y);
    else if (kind === 'v') path.lineTo(x, a);
    else if (kind === 'c') {
      path.curveTo(a, b, c, d, e, f);
      control = [c, d];
    } else if (kind === 's') {
      path.curveTo(controlOf === 'c' ? mirrorX : x, controlOf === 'c' ? mirrorY : y, a, b, c, d);
      control = [a, b];
    } else if (kind === 'q') {
      path.quadTo(a, b, c, d);
      control = [a, b];
    } else if (kind === 't') {
      control = controlOf === 'q' ? [mirrorX, mirrorY] : [x, y];
      path.quadTo(...control, a, b);
    } else arcTo(path, [x, y], values);
    if (kind === 'h') x = a;
    else if (kind === 'v') y = a;
    else [x, y] = values.slice(-2) as [number, number];
    // A smooth curve mirrors only after one of its own family; after anything else its control
    // point is the current point.
    controlOf = kind === 'c' || kind === 's' ? 'c' : kind === 'q' || kind === 't' ? 'q' : '';
    if (control) [controlX, controlY] = control;
  }
}
