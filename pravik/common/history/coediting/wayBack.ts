/** A step of somebody who has the document open. */
export interface MadeStep {
  /** What was done at first, and has been taken back and brought back since. */
  readonly first: object;
}

/**
 * What leads back to the moment when just those steps stood that stand once `step` is taken back, the last one first: the
 * document was what it has to be now. Null where there was no such moment.
 */
export function wayBack<Step extends MadeStep>(
  /** All that have changed something, of all people. */
  made: readonly Step[],
  step: Step,
  /** For what has led back so, the first step since that moment. */
  startOf: (step: Step) => Step | null | undefined,
): Step[] | null {
  const different = new Set([step.first]);
  let at = made.length;
  while (different.size) {
    const one = made[--at];
    if (!one) return null;
    if (!different.delete(one.first)) different.add(one.first);
  }
  const way: Step[] = [];
  for (const one of made.slice(at)) {
    const start = way.lastIndexOf(startOf(one)!);
    if (start >= 0) way.length = start;
    else way.push(one);
  }
  return way.reverse();
}
