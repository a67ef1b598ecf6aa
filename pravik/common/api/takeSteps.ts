import { pause } from '../view/frames.ts';

/** Milliseconds. Most documents are read or recorded in less, and at once. */
const sliceTime = 100;
/** The same for the first part of what others work on meanwhile: they begin with it. */
const firstPart = 25;

/**
 * Takes steps in slices, between which the page goes on. Leaves the rest once `goesOn` says no, and answers false. After
 * each slice, `handOver` can give what there is by then to others, who work on it meanwhile.
 */
export async function takeSteps(
  steps: Iterable<unknown>,
  goesOn: () => boolean = () => true,
  handOver?: () => Promise<void>,
): Promise<boolean> {
  let start = performance.now();
  let isLong = false;
  for (const _ of steps) {
    if (performance.now() - start < (handOver && !isLong ? firstPart : sliceTime)) continue;
    isLong = true;
    await handOver?.();
    await pause();
    if (!goesOn()) return false;
    start = performance.now();
  }
  if (!isLong) return true;
  // What follows does not add to the last slice.
  await pause();
  return goesOn();
}
