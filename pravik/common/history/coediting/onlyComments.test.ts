/*
 * Makes one real change in a small document, collects what the history has recorded of it and asks
 * whether someone who may only comment could have made it. A change counts as allowed only if
 * areOfComments accepts it and the text is the same as before.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { doc, p } from '../../../../tests/wordDocument.ts';
import { CCommentData } from '../../../word/annotations/CCommentData.ts';
import type { CDocument } from '../../../word/document/CDocument.ts';
import { History } from '../../base/globals.ts';
import type { CHistory } from '../CHistory.ts';
import { areOfComments } from './onlyComments.ts';
import '../../../word/index.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

test.each<[change: string, isAllowed: boolean, run: (document: CDocument) => void]>([
  [
    'a comment in the middle of a word',
    true,
    (document) => document.runAction(0, () => void document.AddComment(new CCommentData())),
  ],
  ['bold letters', false, (document) => void document.FormatText({ Bold: true })],
  ['a new paragraph', false, (document) => void document.AddNewParagraph()],
])('who may only comment changes no more: %s', (_name, isAllowed, run) => {
  const document = doc([100, 100], p('one two'));
  document.RecalculateAllAtOnce(true);
  // The cursor leaves the start of the paragraph first, so that the change falls inside a word and
  // the comment's marks have to part a run.
  document.Content[0]!.MoveCursorToStartPos(false);
  document.MoveCursorRight();
  document.MoveCursorRight(true);
  const before = document.getWholeText();
  run(document);
  const changes = (History as CHistory).Points.flatMap(({ Items }) => Items.flatMap(({ Data }) => Data ?? []));
  // areOfComments accepts an empty list, so an action that recorded nothing would otherwise pass
  // for a comment.
  expect(changes.length).toBeGreaterThan(0);
  expect(areOfComments(changes) && document.getWholeText() === before).toBe(isAllowed);
});
