// DrawingML arcs as cubic curves. An arc starts at the current point, which lies on the ellipse at a polar angle, and
// sweeps by an angle; a positive sweep turns clockwise on the page. One algorithm feeds three kinds of targets: a
// renderer, a canvas that builds a path for hit tests, and a test of a point against each piece.

import type { HitCanvas } from './hit.ts';
import { HitInBezier4 } from './hit.ts';

/** What a whole ellipse's control points are to its radius. */
const kappa = 0.552;
const fullTurn = 2 * Math.PI;

/** What takes the pieces. `curve` answers true to stop. */
interface ArcTarget {
  move(x: number, y: number): void;
  /** Called at the start of each run of pieces. */
  begin(x: number, y: number): void;
  curve(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): boolean;
}

/** The ellipse parameter whose point lies on the ray at a polar angle. */
export function AngToEllPrm(angle: number, rx: number, ry: number): number {
  const parameter = Math.atan2(Math.sin(angle) / ry, Math.cos(angle) / rx);
  // The parameter stays in the angle's own turn and quadrant.
  return parameter + fullTurn * Math.round((angle - parameter) / fullTurn);
}

function wholeEllipse(target: ArcTarget, cx: number, cy: number, rx: number, ry: number): boolean {
  const kx = kappa * rx;
  const ky = kappa * ry;
  target.move(cx - rx, cy);
  return (
    target.curve(cx - rx, cy + ky, cx - kx, cy + ry, cx, cy + ry) ||
    target.curve(cx + kx, cy + ry, cx + rx, cy + ky, cx + rx, cy) ||
    target.curve(cx + rx, cy - ky, cx + kx, cy - ry, cx, cy - ry) ||
    target.curve(cx - kx, cy - ry, cx - rx, cy - ky, cx - rx, cy)
  );
}

/** One piece between two ellipse parameters, by the approximation of L. Maisonobe. */
function piece(target: ArcTarget, cx: number, cy: number, rx: number, ry: number, t1: number, t2: number): boolean {
  const tangent = Math.tan((t2 - t1) / 2);
  const alpha = (Math.sin(t2 - t1) * (Math.sqrt(4 + 3 * tangent * tangent) - 1)) / 3;
  const cos1 = Math.cos(t1);
  const sin1 = Math.sin(t1);
  const cos2 = Math.cos(t2);
  const sin2 = Math.sin(t2);
  const x1 = cx + rx * cos1;
  const y1 = cy + ry * sin1;
  const x2 = cx + rx * cos2;
  const y2 = cy + ry * sin2;
  return target.curve(
    x1 - alpha * rx * sin1,
    y1 + alpha * ry * cos1,
    x2 + alpha * rx * sin2,
    y2 - alpha * ry * cos2,
    x2,
    y2,
  );
}

/** A run that does not cross angle 0, cut at the quadrants. */
function run(
  target: ArcTarget,
  cx: number,
  cy: number,
  rx: number,
  ry: number,
  from: number,
  to: number,
  decreases: boolean,
): boolean {
  const quadrant = (angle: number): number => Math.min(4, Math.max(1, Math.floor((2 * angle) / Math.PI) + 1));
  const first = quadrant(from);
  const last = quadrant(to);
  const start = AngToEllPrm(from, rx, ry);
  target.begin(cx + rx * Math.cos(start), cy + ry * Math.sin(start));
  const step = decreases ? -1 : 1;
  for (let k = first; decreases ? k >= last : k <= last; k += step) {
    const entry = decreases ? k : k - 1;
    const exit = decreases ? k - 1 : k;
    const t1 = AngToEllPrm(k === first ? from : (entry * Math.PI) / 2, rx, ry);
    const t2 = AngToEllPrm(k === last ? to : (exit * Math.PI) / 2, rx, ry);
    if (piece(target, cx, cy, rx, ry, t1, t2)) return true;
  }
  return false;
}

function arc(
  target: ArcTarget,
  startX: number,
  startY: number,
  wR: number,
  hR: number,
  stAng: number,
  swAng: number,
): boolean {
  if (!(wR > 0 && hR > 0)) return false;
  const distance = 1 / Math.hypot(Math.cos(stAng) / wR, Math.sin(stAng) / hR);
  const cx = startX - distance * Math.cos(stAng);
  const cy = startY - distance * Math.sin(stAng);
  if (Math.abs(swAng) >= fullTurn) return wholeEllipse(target, cx, cy, wR, hR);

  const decreases = swAng < 0;
  const inTurn = (angle: number): number => angle - fullTurn * Math.floor(angle / fullTurn);
  const from = inTurn(fullTurn + stAng);
  const to = inTurn(fullTurn + stAng + swAng);
  const ellipse = [cx, cy, wR, hR] as const;
  if (decreases ? from >= to : from <= to) return run(target, ...ellipse, from, to, decreases);
  // The arc crosses angle 0: one run up to it, one from it on.
  const [before, after] = decreases ? [0, fullTurn] : [fullTurn, 0];
  return run(target, ...ellipse, from, before, decreases) || run(target, ...ellipse, after, to, decreases);
}

/** What draws curves as a renderer does. */
export interface CurveDrawer {
  _m(x: number, y: number): void;
  _c(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void;
}

type ArcValues = [startX: number, startY: number, wR: number, hR: number, stAng: number, swAng: number];

const nothing = (): void => {};

/** Draws an arc from the current point on a renderer, a shape drawer or a bounds checker. Angles are radians. */
export function ArcToCurvers(drawer: CurveDrawer, ...values: ArcValues): void {
  const curve: ArcTarget['curve'] = (x1, y1, x2, y2, x3, y3) => {
    drawer._c(x1, y1, x2, y2, x3, y3);
    return false;
  };
  arc({ move: (x, y) => drawer._m(x, y), begin: nothing, curve }, ...values);
}

/** Whether a point touches an arc. */
export function HitToArc(canvas: HitCanvas, pointX: number, pointY: number, ...values: ArcValues): boolean {
  let [x, y] = values;
  const move = (nextX: number, nextY: number): void => {
    x = nextX;
    y = nextY;
  };
  const curve: ArcTarget['curve'] = (x1, y1, x2, y2, x3, y3) => {
    const isHit = HitInBezier4(canvas, pointX, pointY, x, y, x1, y1, x2, y2, x3, y3);
    move(x3, y3);
    return isHit;
  };
  return arc({ move, begin: move, curve }, ...values);
}

/** Where an arc ends. */
export function arcEnd(...[startX, startY, wR, hR, stAng, swAng]: ArcValues): { x: number; y: number } {
  if (!(wR > 0 && hR > 0)) return { x: startX, y: startY };
  const reach = (angle: number): number => 1 / Math.hypot(Math.cos(angle) / wR, Math.sin(angle) / hR);
  const end = stAng + swAng;
  const from = reach(stAng);
  const to = reach(end);
  return {
    x: startX - from * Math.cos(stAng) + to * Math.cos(end),
    y: startY - from * Math.sin(stAng) + to * Math.sin(end),
  };
}
