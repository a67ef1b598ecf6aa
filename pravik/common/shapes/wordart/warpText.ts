import type { Point } from '../geometry/curves.ts';
import { partition_bezier3, partition_bezier4 } from '../geometry/curves.ts';
import type { Geometry } from '../geometry/Geometry.ts';
import type { CPathMemory, Path2 } from '../geometry/Path2.ts';
import { CheckPointByPaths, transformPointPolygon } from '../geometry/warp.ts';
import { type Box, inkOf } from './inkOf.ts';
import type { ObjectToDraw } from './ObjectToDraw.ts';
import { type PolygonWrapper, polygonOf } from './PolygonWrapper.ts';
import type { CLineStructure } from './textStructures.ts';

type Bend = (x: number, y: number) => Point;

const unitsPerMillimetre = 1e9;
/** The guides of a warp are cut into this many edges: letters on an arch show every corner of it. */
const edgesOfGuide = 1500;

/** Draws a path anew with all its points moved. It is cut finely first: a straight edge has to follow the curve too. */
function bendPath(path: Path2, memory: CPathMemory, bend: Bend, epsilon: number): Path2 {
  const result = memory.AllocPath();
  let last: Point = { x: 0, y: 0 };
  let start = last;
  const curve = (cut: readonly Point[]): void => {
    for (let i = 0; i < cut.length; i += 4) {
      const [a, b, c] = [cut[i + 1]!, cut[i + 2]!, cut[i + 3]!].map(({ x, y }) => bend(x, y)) as [Point, Point, Point];
      const [x1, y1, x2, y2, x3, y3] = [a.x, a.y, b.x, b.y, c.x, c.y].map((value) => value * unitsPerMillimetre);
      result.cubicBezTo(x1!, y1!, x2!, y2!, x3!, y3!);
    }
    last = cut.at(-1)!;
  };
  const line = (x: number, y: number): void => {
    const [dx, dy] = [(x - last.x) / 3, (y - last.y) / 3];
    if (dx === 0 && dy === 0) return;
    curve(partition_bezier4(last.x, last.y, last.x + dx, last.y + dy, x - dx, y - dy, x, y, epsilon));
  };
  path.check_bounds({
    _m(x, y) {
      last = { x, y };
      start = last;
      const to = bend(x, y);
      result.moveTo(to.x * unitsPerMillimetre, to.y * unitsPerMillimetre);
    },
    _l: line,
    _c: (x1, y1, x2, y2, x3, y3) => curve(partition_bezier4(last.x, last.y, x1, y1, x2, y2, x3, y3, epsilon)),
    _c2(x1, y1, x2, y2) {
      const cut = partition_bezier3(last.x, last.y, x1, y1, x2, y2, epsilon);
      for (let i = 0; i < cut.length; i += 3) line(cut[i + 2]!.x, cut[i + 2]!.y);
    },
    _z() {
      line(start.x, start.y);
      result.close();
    },
  });
  return result;
}

/** Twice the area between a guide and its chord: above 0 when the guide runs clockwise, as over the top of a circle. */
function turnOf({ oPolygon: points }: PolygonWrapper): number {
  return points.reduce((sum, { x, y }, index) => {
    const next = points[(index + 1) % points.length]!;
    return sum + x * next.y - next.x * y;
  }, 0);
}

/** So much, in radians, a guide may turn along half the height of letters: beyond, they are torn apart. */
const mostTurn = 0.3;

/** The part of a guide that has room for letters of a height: the ends of a flat arch are too narrow. */
function roomyPart(guide: PolygonWrapper, height: number): readonly [start: number, end: number] {
  const { dLen } = guide;
  const step = height / 4;
  if (step < dLen / edgesOfGuide) return [0, dLen];
  const directionAt = (at: number): number => {
    const { oP1, oP2 } = guide.getPointOnPolygon(at / dLen, true);
    return Math.atan2(oP2!.y - oP1!.y, oP2!.x - oP1!.x);
  };
  const isNarrow = (at: number): boolean =>
    Math.abs(Math.sin((directionAt(at + 2 * step) - directionAt(at)) / 2)) > mostTurn / 2;
  let [start, end] = [0, dLen];
  while (start < end && isNarrow(start)) start += step;
  while (start < end && isNarrow(end - 2 * step)) end -= step;
  // A guide that is narrow everywhere, as a small circle, is used as it is.
  return end - start > dLen / 2 ? [start, end] : [0, dLen];
}

/**
 * Text that runs along one guide keeps its size, unless it is longer than the guide. It stays outside of the curve: it
 * stands on an arch, hangs below a bowl, and has a straight guide through its middle.
 */
function alongGuide(guide: PolygonWrapper, ink: Box, alignment: number): Bend {
  const longest = Math.min(1, guide.dLen / ink.w);
  const [from, to] = roomyPart(guide, longest * ink.h);
  const scale = Math.min(longest, (to - from) / ink.w);
  const start = from + alignment * (to - from - scale * ink.w);
  const height = scale * ink.h;
  const turn = turnOf(guide);
  const isStraight = Math.abs(turn) < 1e-3 * guide.dLen ** 2;
  const shift = isStraight ? -height / 2 : 0;
  const bounds = { min_y: 0, max_y: height };
  return (x, y) =>
    transformPointPolygon(
      start + scale * (x - ink.x),
      scale * (y - ink.y) + shift,
      guide,
      isStraight || turn < 0,
      guide.dLen,
      height,
      1,
      bounds,
    );
}

/**
 * Bends recorded text to a warp that was computed for the room of the text. Warps have one guide for each group of lines,
 * along which it runs, or two, between which it is stretched; the lines are shared out among the groups.
 */
export function bendText(
  lines: readonly (readonly CLineStructure[])[],
  warp: Geometry,
  memory: CPathMemory,
  alignment: number,
): void {
  const inked = lines.filter((line) => inkOf(line.flatMap((part) => part.getText())) !== null);
  const guides = warp.pathLst.map((path) => {
    const { dLen } = polygonOf(path, 1);
    return polygonOf(path, Math.max(dLen, 1) / edgesOfGuide);
  });
  const guidesOfGroup = guides.length % 2 === 1 ? 1 : 2;
  const groups = Math.min(guides.length / guidesOfGroup, inked.length);
  for (let group = 0; group < groups; group++) {
    const from = Math.floor((group * inked.length) / groups);
    const to = Math.floor(((group + 1) * inked.length) / groups);
    const parts = inked.slice(from, to).flat();
    const ink = inkOf(parts.flatMap((part) => part.getText()));
    const first = guides[group * guidesOfGroup]!;
    const second = guides[group * guidesOfGroup + 1];
    if (!ink) continue;
    const bend: Bend =
      guidesOfGroup === 1 || !second
        ? alongGuide(first, ink, alignment)
        : (x, y) => CheckPointByPaths(x, y, ink.w, ink.h, ink.x, ink.y, first, second);
    const epsilon = Math.max(Math.min(ink.w / 100, ink.h / 12), 1e-3);
    const pieces: ObjectToDraw[] = [];
    for (const part of parts) part.GetAllWarped(pieces);
    for (const { geometry } of pieces)
      geometry.pathLst = geometry.pathLst.map((path) => bendPath(path, memory, bend, epsilon));
  }
}
