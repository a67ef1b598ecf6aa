/*
 * Checks that marked stretches hold to their words while text is edited, and that they are drawn
 * under their own letters only. Both tests lay out a small document, give it a history and attach
 * an annotator by hand, then mark text by the same method that a plug-in's answer reaches. The
 * first reads the marked words back after each edit, the second adds up what is drawn.
 */
import { afterEach, beforeAll, expect, test } from 'vitest';
import { edit } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { setEditor, setHistory } from '../../common/base/globals.ts';
import { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import '../index.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CustomTextAnnotator } from './CustomTextAnnotator.ts';

beforeAll(useFontPack);
afterEach(() => setEditor(null));

test('marks stay on their words while paragraphs are split, joined and put back', () => {
  const document = doc([100, 100], p('one two three six'), p('four five'));
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  const annotator = new CustomTextAnnotator(document);
  document.textAnnotator = annotator;
  const paragraphAt = (index: number) => document.Content[index] as Paragraph;
  const mark = (index: number, rangeId: string, start: number, length: number): void =>
    annotator.highlightTextResponse(`by ${rangeId}`, paragraphAt(index).GetId(), [{ rangeId, start, length }]);
  // Each stretch has a handler of its own, as a second answer from the same handler would clear
  // the first. In the first text "two" is 4 to 7, "three" 8 to 13 and "six" 14 to 17.
  mark(0, 'a', 4, 3);
  mark(0, 'b', 8, 5);
  mark(0, 'c', 14, 3);
  mark(1, 'd', 5, 4);
  const marked = (): string[][] =>
    document.Content.map((paragraph) => {
      const { text, ranges } = annotator.getEventObject(paragraph as Paragraph);
      return [...ranges.values()].flatMap((own) =>
        [...own.values()].flatMap(({ start, end }) => (end === undefined ? [] : [text.slice(start, end)])),
      );
    });
  expect(marked()).toEqual([['two', 'three', 'six'], ['five']]);

  // Each step is also taken back and made again.
  const split = (): void => {
    // Nine steps put the cursor behind the "t" of "three", so the split cuts stretch b. With its
    // ends in two paragraphs it is expected in neither of them.
    document.MoveCursorToStartOfDocument();
    for (let step = 0; step < 9; step++) document.MoveCursorRight(false, false);
    document.AddNewParagraph();
  };
  expect(edit(split, marked)).toEqual([['two'], ['six'], ['five']]);
  const join = (): void => {
    // Removing backwards from the start of the third paragraph joins it to the second, which then
    // holds the stretches of both.
    document.CurPos.ContentPos = 2;
    paragraphAt(2).MoveCursorToStartPos(false);
    document.Remove(-1, true);
  };
  expect(edit(join, marked)).toEqual([['two'], ['six', 'five']]);
});

test('a mark is drawn under its letters alone, also where another look begins within them', () => {
  const document = doc([200, 100], p('aa bb cc'));
  document.RecalculateAllAtOnce(true);
  setHistory(new CHistory(document));
  const annotator = new CustomTextAnnotator(document);
  document.textAnnotator = annotator;
  const [paragraph] = document.Content as [Paragraph];
  // The run is cut between the two letters of "bb", at 4, so the stretch from 3 to 5 starts in one
  // run and ends in the next.
  (paragraph.Content[0] as ParaRun).Split2(4, paragraph);
  document.RecalculateAllAtOnce(true);
  annotator.highlightTextResponse('by', paragraph.GetId(), [{ rangeId: 'b', start: 3, length: 2 }]);
  const widths: number[] = [];
  const graphics = new CGraphicsBase();
  graphics.drawCustomRange = (...range) => widths.push(range[4] as number);
  paragraph.Draw(0, graphics);
  const letters = paragraph.Content.flatMap((item) => (item as ParaRun).Content);
  const width = letters.slice(3, 5).reduce((sum, letter) => sum + letter.GetWidthVisible(), 0);
  // A single width is expected: the stretch is drawn in one piece although it lies in two runs.
  expect(widths).toEqual([expect.closeTo(width, 3)]);
});
