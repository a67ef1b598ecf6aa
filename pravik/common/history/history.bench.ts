import { bench, describe } from 'vitest';
import { type Box, openDocument } from './testing/boxes.ts';

// A long session: the user must notice none of it.

const count = 100_000;

/** Records the changes in points of ten, as commands do. */
function record(): { root: Box; history: ReturnType<typeof openDocument>['history'] } {
  const { root, history } = openDocument();
  for (let i = 0; i < count; i++) {
    if (i % 10 === 0) history.Create_NewPoint(0);
    if (i % 2) root.setSize(i);
    else root.setText('some text');
  }
  return { root, history };
}

describe(`${count.toLocaleString('en')} changes`, () => {
  bench('recorded', () => void record());

  const { history } = record();
  bench('undone and redone', () => {
    history.Undo({ All: true });
    while (history.Redo());
  });
});
