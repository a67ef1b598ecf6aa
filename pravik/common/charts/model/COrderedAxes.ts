import { historyitem_type_SerAx } from '../../base/codes/objectTypes.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import type { CAxisBase } from './axes.ts';
import type { CPlotArea } from './CPlotArea.ts';
import { AX_POS_L, AX_POS_R } from './constants.ts';

/** The axes that the charts of a plot area use, by the way in which they run. */
export class COrderedAxes {
  readonly verticalAxes: CAxisBase[] = [];
  readonly horizontalAxes: CAxisBase[] = [];
  readonly depthAxes: CAxisBase[] = [];

  constructor({ charts }: CPlotArea) {
    for (const axis of new Set(charts.flatMap(({ axId }) => axId))) {
      const { axPos } = axis;
      if (axis.getObjectType() === historyitem_type_SerAx) this.depthAxes.push(axis);
      else if (axPos === AX_POS_L || axPos === AX_POS_R) this.verticalAxes.push(axis);
      else this.horizontalAxes.push(axis);
    }
  }
}

interface Point {
  readonly val?: number | null;
}

/** The ends of points that are in order. */
export function getMinMaxFromArrPoints(points: readonly (Point | null)[]): { min: number | null; max: number | null } {
  const [first, last] = [points[0]?.val, points.at(-1)?.val];
  if (!isRealNumber(first) || !isRealNumber(last)) return { min: null, max: null };
  return { min: Math.min(first, last), max: Math.max(first, last) };
}

/** How far points are apart: the smaller of the first and the last distance. */
export function getStepBetweenPoints(points: readonly (Point | null)[]): number | null {
  if (points.length < 2) return null;
  const distances = [points.slice(0, 2), points.slice(-2)].flatMap(([one, other]) =>
    isRealNumber(one?.val) && isRealNumber(other?.val) ? [Math.abs(other.val - one.val)] : [],
  );
  return distances.length ? Math.min(...distances) : null;
}
