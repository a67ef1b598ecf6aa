import { type XmlElement, xml } from '../xml/XmlElement.ts';

/** A colour of a gradient and its place between 0 and 1. */
export type Stop = readonly [place: number, color: XmlElement | undefined];

/** Where a gradient ends that runs from the sides inwards: shares of the width and height from the sides. */
export interface GradientCenter {
  readonly path: 'rect' | 'shape';
  readonly sides: readonly [left: number, top: number, right: number, bottom: number];
}

export const share = (value: number): number => Math.round(value * 100_000);

/**
 * A gradient as older programs describe it. Its focus, between -1 and 1, says where it turns back.
 * @param run its angle against the clock, or where it ends
 * @param turns whether it turns with the shape
 */
export function gradientFill(
  stops: readonly Stop[],
  focus: number,
  run: number | GradientCenter,
  turns: boolean,
): XmlElement {
  // The last colour stands at the focus, the first at the ends. Either number below zero makes them change places.
  const at = Math.min(Math.abs(focus), 1);
  const isChanged = focus < 0 !== (typeof run === 'number' && run < 0);
  const place = (of: number): number => (isChanged ? 1 - of : of);
  const before = stops.map(([of, color]): Stop => [place(of) * at, color]);
  const behind = stops.map(([of, color]): Stop => [1 - place(of) * (1 - at), color]);
  const all = (at === 0 ? behind : at === 1 ? before : [...before, ...behind]).sort(([a], [b]) => a - b);
  const list = all.map(([of, color]) => xml('a:gs', { pos: share(of) }, color));
  const fill = xml('a:gradFill', { rotWithShape: turns ? 1 : 0 }, xml('a:gsLst', {}, list));
  if (typeof run === 'number') {
    const angle = (((90 - run) % 360) + 360) % 360;
    fill.add(xml('a:lin', { ang: Math.round(angle * 60_000), scaled: 1 }));
    return fill;
  }
  const [l, t, r, b] = run.sides.map(share);
  fill.add(xml('a:path', { path: run.path }, xml('a:fillToRect', { l, t, r, b })));
  return fill;
}
