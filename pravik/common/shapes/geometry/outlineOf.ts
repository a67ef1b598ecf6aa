import type { Geometry } from './Geometry.ts';

const short = (value: number): number => Math.round(value * 100) / 100;

/** The outline of a geometry in a frame, as the path data of an SVG. */
export function outlineOf(geometry: Geometry, width: number, height: number): string {
  let data = '';
  const add =
    (command: string) =>
    (...points: number[]): void => {
      data += command + points.map(short).join(' ');
    };
  geometry.Recalculate(width, height);
  const tracer = { _m: add('M'), _l: add('L'), _c2: add('Q'), _c: add('C'), _z: add('Z') };
  // Some paths are there to be filled alone.
  for (const path of geometry.pathLst) if (path.stroke) path.check_bounds(tracer);
  return data;
}
