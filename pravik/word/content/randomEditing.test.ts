import { beforeAll, beforeEach, expect, test } from 'vitest';
import { documentOf, paragraphs, runsOf, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { History } from '../../common/base/globals.ts';
import type { CHistory } from '../../common/history/CHistory.ts';
import type { CDocument } from '../document/CDocument.ts';
import { ParaTextPr } from '../properties/ParaTextPr.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/** Everything that an undo must bring back. */
const stateOf = (document: CDocument): string =>
  paragraphs(document)
    .map((paragraph) => `${runsOf(paragraph)}¶${paragraph.GetReviewType()}${paragraph.Pr.Jc ?? ''}`)
    .join('/');

test.each([1, 2, 3, 4, 5, 6])('whatever is done in whatever order can be undone and redone: %s', (first) => {
  let seed = first;
  const random = (count: number): number => {
    seed = (seed * 48271) % 2147483647;
    return seed % count;
  };
  const document = documentOf('one two three^/four five/\u05d0\u05d1 six/seven eight nine ten/eleven');
  const move =
    (name: 'MoveCursorUp' | 'MoveCursorDown' | 'MoveCursorToStartOfLine' | 'MoveCursorToEndOfLine') => () => {
      document.onTarget(name, random(2) === 0);
    };
  const commands: (() => void)[] = [
    () => document.MoveCursorToXY(random(100), random(60), false, true, 0),
    () => document.onTarget('MoveCursorLeft', random(2) === 0, random(2) === 0),
    () => document.onTarget('MoveCursorRight', random(2) === 0, random(2) === 0),
    move('MoveCursorUp'),
    move('MoveCursorDown'),
    move('MoveCursorToStartOfLine'),
    move('MoveCursorToEndOfLine'),
    () => document.EnterText('new text'),
    () => document.AddNewParagraph(),
    () => document.removeAtCursor(random(2) ? 1 : -1, random(2) === 0),
    () => document.edit(0, () => document.onTarget('AddToParagraph', new ParaTextPr({ Bold: random(2) === 0 }))),
    () => document.edit(0, () => document.onTarget('SetParagraphAlign', random(4))),
    () => document.edit(0, () => document.onTarget('AcceptRevisionChanges')),
    () => document.edit(0, () => document.onTarget('RejectRevisionChanges')),
    () => {
      document.TrackRevisions = random(2) === 0;
    },
    () => {
      const copied = document.GetSelectedContent();
      document.RemoveSelection();
      const paragraph = document.GetCurrentParagraph(true)!;
      const place = { Paragraph: paragraph, ContentPos: paragraph.Get_ParaContentPos() };
      if (copied.CanInsert(place)) document.edit(0, () => copied.Insert(place));
    },
  ];
  const before = stateOf(document);
  for (let count = 150; count > 0; count--) commands[random(commands.length)]!();
  const after = stateOf(document);
  const history = History as CHistory;
  while (history.Can_Undo()) document.Document_Undo();
  expect(stateOf(document)).toBe(before);
  while (history.Can_Redo()) document.Document_Redo();
  expect(stateOf(document)).toBe(after);
});
