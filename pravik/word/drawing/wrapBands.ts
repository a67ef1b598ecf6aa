import { WRAPPING_TYPE_SQUARE } from '../../common/base/codes/binary/documentDrawings.ts';
import type { WrapObstacle } from '../paragraph/layout/CParagraphRecalculateStateWrap.ts';

/** A part of a line that text leaves free, down to the bottom of the object that asks for it. */
export interface WrapBand extends WrapObstacle {
  typeLeft: number;
  typeRight: number;
  /** The object is a floating table or a paragraph in a frame. */
  bFlowObject: boolean;
}

const quarterInch = 6.35;

/** The room that text needs beside an object: it does not squeeze into less. */
const leastRoom = (type: number): number => (type === WRAPPING_TYPE_SQUARE ? quarterInch : quarterInch / 2);

/** Adds a band. Where too little room stays on a side, the band takes that as well. */
export function addBand(
  into: WrapBand[],
  left: number,
  right: number,
  bottom: number,
  type: number,
  bFlowObject: boolean,
  x0: number,
  x1: number,
  leftField: number,
  rightField: number,
): void {
  const room = leastRoom(type);
  into.push({
    X0: left < leftField + room ? x0 : left,
    X1: right > rightField - room ? x1 : right,
    Y1: bottom,
    typeLeft: type,
    typeRight: type,
    bFlowObject,
  });
}

/**
 * Puts the bands of a line in order. Bands that overlap, or leave too little room between them, become one, which holds
 * as long as all of them do. Bands beside the line are left out.
 */
export function joinWrapBands(bands: readonly WrapBand[], x0: number, x1: number): WrapBand[] {
  const joined: WrapBand[] = [];
  const onLine = bands.filter(({ X0, X1 }) => X1 > X0 && X1 > x0 && X0 < x1);
  for (const band of onLine.sort((first, second) => first.X0 - second.X0)) {
    const last = joined.at(-1);
    if (!last || band.X0 - last.X1 >= Math.max(leastRoom(last.typeRight), leastRoom(band.typeLeft))) {
      joined.push({ ...band });
      continue;
    }
    if (band.X1 > last.X1) {
      last.X1 = band.X1;
      last.typeRight = band.typeRight;
    }
    last.Y1 = Math.min(last.Y1, band.Y1);
    last.bFlowObject &&= band.bFlowObject;
  }
  return joined;
}
