import {
  BAR_SHAPE_CONE,
  BAR_SHAPE_CONETOMAX,
  BAR_SHAPE_CYLINDER,
  BAR_SHAPE_PYRAMID,
  BAR_SHAPE_PYRAMIDTOMAX,
} from '../model/constants.ts';
import type { Look } from './ChartPicture.ts';
import type { ChartView, Place } from './ChartView.ts';
import type { DrawingTools, Point } from './drawing.ts';

const round = [BAR_SHAPE_CYLINDER, BAR_SHAPE_CONE, BAR_SHAPE_CONETOMAX];
export const pointed = [BAR_SHAPE_CONE, BAR_SHAPE_CONETOMAX, BAR_SHAPE_PYRAMID, BAR_SHAPE_PYRAMIDTOMAX];
const sidesOfRound = 24;
const full = 100_000;
/** How much of the light reaches the sides, and what looks up. */
const sideLight = 0.65;
const topLight = 0.85;

/** What a bar with depth takes: along it, across it, and away from the one who looks. */
export interface Solid {
  readonly isStanding: boolean;
  readonly from: number;
  readonly to: number;
  readonly across: readonly [from: number, to: number];
  readonly away: readonly [from: number, to: number];
  readonly shape: number | null;
  /** How wide a pointed bar is at its two ends, where 1 is a whole bar. */
  readonly widths?: readonly [number, number];
}

const corners: readonly Point[] = [
  [-1, -1],
  [1, -1],
  [1, 1],
  [-1, 1],
];
const circle = Array.from({ length: sidesOfRound }, (_, index): Point => {
  const angle = ((index - 0.5) / sidesOfRound) * 2 * Math.PI + Math.PI / 2;
  return [Math.cos(angle), Math.sin(angle)];
});

function areaOf(points: readonly Point[]): number {
  return points.reduce((area, [x, y], index) => {
    const [nextX, nextY] = points[(index + 1) % points.length]!;
    return area + x * nextY - nextX * y;
  }, 0);
}

/** Draws the faces of a bar that are seen. Its form has no hollows, so that none of them hides another. */
export function drawSolid({ picture, looks }: DrawingTools, view: ChartView, solid: Solid, look: Look): void {
  const { across, away, from, isStanding, shape, to } = solid;
  const isRound = round.includes(shape ?? -1);
  const outline = isRound ? circle : corners;
  const widths = solid.widths ?? (pointed.includes(shape ?? -1) ? [1, 0] : [1, 1]);
  const [middle, half] = [(across[0] + across[1]) / 2, Math.abs(across[1] - across[0]) / 2];
  const [middleZ, halfZ] = [(away[0] + away[1]) / 2, Math.abs(away[1] - away[0]) / 2];
  const ring = (end: number, width: number): Point[] =>
    outline.map(([u, v]) => {
      const [side, z] = [middle + u * half * width, middleZ + v * halfZ * width];
      const place: Place = isStanding ? [side, end, z] : [end, side, z];
      return view.project(place);
    });
  const [low, high] = [ring(from, widths[0]), ring(to, widths[1])];
  const sign = isStanding === to > from ? 1 : -1;
  const paint = (points: readonly Point[], light: number): void => {
    if (areaOf(points) * sign >= 0) return;
    const lit = light < 1 ? looks.shade(look, Math.round(light * full)) : look;
    picture.path({ ...lit, pen: isRound ? null : (look.pen ?? null) }, (path) => path.polygon(points));
  };
  for (const [index, first] of low.entries()) {
    const next = (index + 1) % low.length;
    const [u, v] = outline[index]!;
    const [nextU, nextV] = outline[next]!;
    const [sideways, towards] = [(u + nextU) / 2, -(v + nextV) / 2];
    const darkest = isStanding || sideways < 0 ? sideLight : topLight;
    // The sides of a round bar reach under the next ones, so that nothing shines through between them.
    const end = isRound && next > 0 ? (next + 1) % low.length : next;
    paint(
      [first, low[next]!, low[end]!, high[end]!, high[next]!, high[index]!],
      darkest + (1 - darkest) * Math.max(0, towards),
    );
  }
  const capLight = isStanding ? topLight : sideLight;
  paint(high, capLight);
  paint(low.toReversed(), capLight);
}
