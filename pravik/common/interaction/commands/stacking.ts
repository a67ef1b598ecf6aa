import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';

/** Past one other drawing, or past all. */
export const c_oKweLayer = { BringToFront: 0, SendToBack: 1, BringForward: 2, SendBackward: 3 } as const;

/** The drawings in another order, from below. The chosen ones keep theirs. */
export function reordered(
  drawings: readonly CGraphicObjectBase[],
  chosen: readonly CGraphicObjectBase[],
  layer: number,
): CGraphicObjectBase[] {
  const isChosen = (drawing: CGraphicObjectBase | undefined): boolean =>
    drawing !== undefined && chosen.includes(drawing);
  const moved = drawings.filter(isChosen);
  const rest = drawings.filter((drawing) => !isChosen(drawing));
  if (layer === c_oKweLayer.BringToFront) return [...rest, ...moved];
  if (layer === c_oKweLayer.SendToBack) return [...moved, ...rest];
  const result = [...drawings];
  const step = layer === c_oKweLayer.BringForward ? 1 : -1;
  const places = [...result.keys()];
  for (const at of step > 0 ? places.reverse() : places) {
    // Of several that lie next to each other, only the outermost one passes its neighbour.
    const next = drawings[at + step];
    if (!isChosen(drawings[at]) || !next || isChosen(next)) continue;
    [result[at], result[at + step]] = [result[at + step]!, result[at]!];
  }
  return result;
}

/** Brings some of the members of a list into another order, step by step. The others keep their places. */
export function putInOrder(
  list: readonly CGraphicObjectBase[],
  ordered: readonly CGraphicObjectBase[],
  move: (from: number, to: number) => void,
): void {
  const places = list.flatMap((drawing, index) => (ordered.includes(drawing) ? [index] : []));
  const wanted = ordered.map((drawing, index) => [drawing, places[index]!] as const);
  const stepsFor = (steps: typeof wanted): [from: number, to: number][] => {
    const now = [...list];
    return steps.flatMap(([drawing, to]) => {
      const from = now.indexOf(drawing);
      if (from === to) return [];
      now.splice(to, 0, ...now.splice(from, 1));
      return [[from, to]];
    });
  };
  // What isn't moved stays as others have it: from above or from below, the way with fewer steps.
  const [up, down] = [stepsFor(wanted), stepsFor(wanted.toReversed())];
  for (const [from, to] of down.length < up.length ? down : up) move(from, to);
}
