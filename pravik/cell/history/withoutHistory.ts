import type { Steps } from '../../common/base/steps.ts';
import { sheetHistory } from './SpreadsheetHistory.ts';

/** The same steps, of which none is recorded. What others do between them is. */
export function* withoutHistory<Result>(steps: Steps<Result>): Steps<Result> {
  for (;;) {
    const history = sheetHistory();
    history.TurnOff();
    let step: IteratorResult<void, Result>;
    try {
      step = steps.next();
    } finally {
      history.TurnOn();
    }
    if (step.done) return step.value;
    yield;
  }
}
