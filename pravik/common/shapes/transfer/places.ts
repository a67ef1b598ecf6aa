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
  readonly X: number;
  readonly Y: number;
  readonly ExtX: number;
  readonly ExtY: number;
}

/** What surrounds drawings. */
export const boxAround = (drawings: readonly PlacedDrawing[]) => ({
  left: Math.min(...drawings.map(({ X }) => X)),
  top: Math.min(...drawings.map(({ Y }) => Y)),
  right: Math.max(...drawings.map(({ X, ExtX }) => X + ExtX)),
  bottom: Math.max(...drawings.map(({ Y, ExtY }) => Y + ExtY)),
});
