import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { CKeptFrame } from '../../common/shapes/binary/CKeptFrame.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../../common/shapes/objects/CGroupShape.ts';

// Connectors and animations know the drawings of a slide by their numbers in the file.

/** All drawings that have numbers: what a frame shows that nobody edits has its own. */
function* numbered(drawings: readonly CGraphicObjectBase[]): Generator<CGraphicObjectBase> {
  for (const drawing of drawings) {
    yield drawing;
    if (drawing instanceof CGroupShape && !(drawing instanceof CKeptFrame)) yield* numbered(drawing.spTree);
  }
}

export function numbersOf(drawings: readonly CGraphicObjectBase[]): Set<number> {
  const numbers = new Set<number>();
  for (const drawing of numbered(drawings)) {
    const number = drawing.getFormatId();
    if (number) numbers.add(number);
  }
  return numbers;
}

/** Gives each drawing without a number of its own a new one, and gives the last number that there is then. */
export function numberDrawings(drawings: readonly CGraphicObjectBase[], lastBefore: number): number {
  let last = Math.max(lastBefore, ...numbersOf(drawings));
  const taken = new Set<number>();
  for (const drawing of numbered(drawings)) {
    const number = drawing.getFormatId();
    if (number && !taken.has(number)) taken.add(number);
    else ExecuteNoHistory(() => drawing.getCNvProps()?.setId(++last), null, []);
  }
  return last;
}
