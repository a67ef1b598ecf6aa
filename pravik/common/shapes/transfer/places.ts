import { boxOfTurned } from '../../format/shape/rotation.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';

/** What comes to lie exactly on something else would not be seen: it steps aside by so much, in millimetres. */
const step = 5;
const near = 0.5;

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** How far drawings have to move so that none hides what lies there already. */
export function stepAside(places: readonly Point[], taken: readonly Point[]): number {
  const isHidden = (shift: number): boolean =>
    places.some(({ x, y }) =>
      taken.some((other) => Math.abs(other.x - x - shift) < near && Math.abs(other.y - y - shift) < near),
    );
  let shift = 0;
  while (isHidden(shift)) shift += step;
  return shift;
}

/** Lets each place that is asked for step aside from those before. */
export function placesAside(): (place: Point) => Point {
  const taken: Point[] = [];
  return ({ x, y }) => {
    const shift = stepAside([{ x, y }], taken);
    const place = { x: x + shift, y: y + shift };
    taken.push(place);
    return place;
  };
}

/** A drawing with its place, in millimetres. */
export interface PlacedDrawing {
  readonly Drawing: Pick<CGraphicObjectBase, 'spPr'>;
  readonly X: number;
  readonly Y: number;
  readonly ExtX: number;
  readonly ExtY: number;
}

/** What surrounds drawings, as they are turned. */
export function boxAround(drawings: readonly PlacedDrawing[]): ReturnType<typeof boxOfTurned> {
  const boxes = drawings.map(({ Drawing, X, Y, ExtX, ExtY }) =>
    boxOfTurned(X, Y, ExtX, ExtY, Drawing.spPr?.xfrm?.rot ?? 0),
  );
  return {
    left: Math.min(...boxes.map(({ left }) => left)),
    top: Math.min(...boxes.map(({ top }) => top)),
    right: Math.max(...boxes.map(({ right }) => right)),
    bottom: Math.max(...boxes.map(({ bottom }) => bottom)),
  };
}
