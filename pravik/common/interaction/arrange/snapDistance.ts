import type { CGraphicObjectBase } from '../../shapes/objects/CGraphicObjectBase.ts';

/** The nearest place to stop at. */
export interface SnapResult {
  /** From the place that was asked about to the one to stop at. */
  readonly dist: number;
  readonly pos: number;
  /** It is a guide, not the edge or the middle of a drawing. */
  readonly guide?: boolean;
}

/** The nearest of some places, if it is nearer than what was found before. Of two that are as near, the first counts. */
export function GetMinSnapDistance(
  places: readonly number[],
  position: number,
  best: number | null = null,
): SnapResult | null {
  let least = best;
  let found: SnapResult | null = null;
  for (const pos of places) {
    const dist = pos - position;
    if (least !== null && !(Math.abs(dist) < Math.abs(least))) continue;
    least = dist;
    found = { dist, pos };
  }
  return found;
}

/** The nearest place along one axis at which drawings begin, end or have their middle, or at which a guide stands. */
export function GetMinSnapDistancePosObject(
  position: number,
  drawings: readonly CGraphicObjectBase[],
  skipped: CGraphicObjectBase | null,
  isAcross: boolean,
  guides: readonly number[] = [],
): SnapResult | null {
  const best = drawings.reduce<SnapResult | null>((before, drawing) => {
    if (drawing === skipped) return before;
    const places = isAcross ? drawing.snapArrayX : drawing.snapArrayY;
    return GetMinSnapDistance(places, position, before?.dist ?? null) ?? before;
  }, null);
  const guide = GetMinSnapDistance(guides, position, best?.dist ?? null);
  return guide ? { ...guide, guide: true } : best;
}
