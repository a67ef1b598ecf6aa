import { g_oIdCounter } from '../globals.ts';
import { documentSeries } from './CIdCounter.ts';

/** The steps of reading a document: what they make has the same ids wherever it is opened, whatever happens between them. */
export function* loadedSteps<T, R>(steps: Iterator<T, R>): Generator<T, R> {
  for (;;) {
    const step = g_oIdCounter.within(documentSeries, () => steps.next());
    if (step.done) return step.value;
    yield step.value;
  }
}
