import type { Steps } from '../base/steps.ts';
import { pause } from '../view/frames.ts';

/** Milliseconds for which a document is written before the page goes on. */
const turnTime = 20;

type Step = IteratorResult<void, Uint8Array>;

/** Writes a document while the page answers; null where it is another one meanwhile. Each turn can run within something. */
export async function writeInTurns(
  steps: Steps<Uint8Array>,
  isAsBefore: () => boolean,
  within: (turn: () => Step) => Step = (turn) => turn(),
): Promise<Uint8Array | null> {
  const takeTurn = (): Step => {
    const end = performance.now() + turnTime;
    let step = steps.next();
    while (!step.done && performance.now() < end) step = steps.next();
    return step;
  };
  for (;;) {
    const step = within(takeTurn);
    if (step.done) return step.value;
    await pause();
    if (!isAsBefore()) return null;
  }
}
