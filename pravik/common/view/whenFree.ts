import { viewerPage } from '../base/viewerPage.ts';
import { whenIdle } from './frames.ts';

/** Milliseconds until what waits for somebody in a hurry tries again. */
export const hurryMs = 100;

/**
 * Runs something that nobody has asked for: when the page has nothing else to do, and nobody has just asked for a PDF. The
 * making of one has pauses, in which the page only seems to be idle.
 */
export function whenFree(run: () => void, latest?: number): void {
  whenIdle(() => {
    if (viewerPage()?.isInHurry?.()) setTimeout(() => whenFree(run, latest), hurryMs);
    else run();
  }, latest);
}

/** Milliseconds of such work at a time. Browsers leave 50 to it, then see to the person, and what is not used of them is lost. */
const sliceTime = 40;

/** Takes steps that nobody has asked for, some at a time. */
export function stepWhenFree(steps: Iterator<unknown>): void {
  whenFree(() => {
    const end = performance.now() + sliceTime;
    while (performance.now() < end) if (steps.next().done) return;
    stepWhenFree(steps);
  });
}
