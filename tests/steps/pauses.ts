import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { History } from '#pravik/common/base/globals.ts';
import type { CHistory } from '#pravik/common/history/CHistory.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import { stopClock } from './clock.ts';
import { hurried, nextTurn } from './hurry.ts';
import { binaryOf, givenTexts, startEditor } from './textEditor.ts';
import { forgetCopy, steps, type Step as TextStep, anyStep as textStep } from './textSteps.ts';
import { bodies, differenceOf, differenceOfBytes, finishLayout, isSameLine, linesOf, styles } from './texts.ts';

// Somebody writes in a long text that is still being laid out. In the end it is the text, and has the lines, that it would
// have had if each step had waited for the layout.

/** The last number tells how many slices of the layout come before the next step. */
type Step = readonly [...TextStep, pauses: number];

/** What people see depends on what is laid out already, and comments have random numbers. */
const others = ['drag', 'shape', 'field', 'comment'];

export function anyStep(random: (count: number) => number): Step {
  const step = textStep(random);
  return others.includes(step[0]) ? anyStep(random) : [...step, random(3) ? random(4) : 0];
}

const words = 'one two three words that fill a line and go on in the next ';
const paragraphs = Array.from(
  { length: 40 },
  (_, at) => `<w:p><w:r><w:t>${at} ${words.repeat(at % 4)}</w:t></w:r></w:p>`,
);
const small =
  '<w:sectPr><w:pgSz w:w="6000" w:h="3600"/><w:pgMar w:top="500" w:right="500" w:bottom="500" w:left="500" w:header="200" w:footer="200" w:gutter="0"/></w:sectPr>';
const starts = givenTexts.length
  ? givenTexts
  : bodies.map(
      (body) => () => makeDocx({ body: paragraphs.join('') + body + paragraphs.join('') + small, parts: { styles } }),
    );

export async function run(given: readonly Step[]): Promise<string | undefined> {
  const editor = await startEditor();
  const file = starts[given.length % starts.length]!();
  const open = (): CDocument => {
    stopClock();
    forgetCopy();
    return editor.openText(file);
  };
  const settled = open();
  for (const [name, a, b, c] of given) {
    steps[name]!(editor, a, b, c);
    finishLayout(settled);
  }
  const expected = binaryOf(settled);
  return hurried(async () => {
    const document = open();
    const before = binaryOf(document);
    document.RecalculateFromStart();
    for (const [name, a, b, c, pauses] of given) {
      // It is that of the page with the cursor, which an endnote gets last.
      if (name === 'header') finishLayout(document);
      steps[name]!(editor, a, b, c);
      for (let turn = 0; turn < pauses; turn++) await nextTurn();
    }
    finishLayout(document);
    const laid = linesOf(document);
    document.RecalculateAllAtOnce(true);
    const layout = differenceOf(laid, linesOf(document), isSameLine);
    if (layout) return `layout: ${layout}`;
    const other = differenceOfBytes(expected, binaryOf(document));
    if (other) return `text: ${other}`;
    const history = History as CHistory;
    for (let turn = 0; history.Can_Undo(); turn++) {
      document.Document_Undo();
      if (turn % 3 === 0) await nextTurn();
    }
    const undone = differenceOfBytes(before, binaryOf(document));
    if (undone) return `undo: ${undone}`;
    const back = linesOf(document);
    document.RecalculateAllAtOnce(true);
    const left = differenceOf(back, linesOf(document), isSameLine);
    return left && `layout after undo: ${left}`;
  });
}
