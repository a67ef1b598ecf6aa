/*
 * Checks how positions are gathered into stretches and how deleted text is brought back. The
 * second test edits a small document, hands the recorded changes to the recovery as if another
 * member had made them, and compares the text before, after and once undone. Paragraphs are read
 * back as one string joined by slashes, so that marks, authors and places are checked together.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import type { CDocument } from '../../word/document/CDocument.ts';
import type { Paragraph } from '../../word/paragraph/Paragraph.ts';
import type { ParaRun } from '../../word/run/ParaRun.ts';
import { reviewtype_Remove } from '../base/codes/textFormatting.ts';
import { History } from '../base/globals.ts';
import { ReviewInfo } from '../formatting/ReviewInfo.ts';
import type { CHistory } from './CHistory.ts';
import type { SharedChange } from './coediting/CoHistory.ts';
import { CollapsePositions, DeletedTextRecovery } from './DeletedTextRecovery.ts';
import '../../word/index.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

// A position joins the last stretch only when it touches either end. In `turned`, the second 4
// lies inside 3 to 5, touches neither end and so opens a stretch of its own.
test('positions become stretches, whichever way they run', () => {
  const stretches = CollapsePositions({ up: [3, 4, 5, 9], down: [5, 4, 3], turned: [3, 4, 5, 4], none: [] });
  const ends = Object.values(stretches).map((row) => row.map(({ nStart, nEnd }) => [nStart, nEnd]));
  expect(ends).toEqual([
    [
      [3, 5],
      [9, 9],
    ],
    [[3, 5]],
    [
      [3, 5],
      [4, 4],
    ],
    [],
  ]);
});

/** The text with what is struck out in brackets, and who did it. */
const shown = (document: CDocument): string =>
  document
    .GetAllParagraphs({ All: true })
    .map(({ Content }) =>
      Content.map((item) => {
        const run = item as ParaRun;
        const text = run.Content.map((element) =>
          element.IsText() ? String.fromCodePoint(element.GetCodePoint()) : element.IsSpace() ? ' ' : '',
        ).join('');
        // A run without text gives nothing even when it is marked, so no empty brackets turn up in
        // the result.
        return text && run.GetReviewType() === reviewtype_Remove ? `[${run.GetReviewInfo()?.UserName}: ${text}]` : text;
      }).join(''),
    )
    .join('/');

test('what others have deleted comes back struck out, what they had typed before does not, and all goes in one step', () => {
  const document = doc([100, 100], p('one two three'), p('four'), p('five'));
  document.RecalculateAllAtOnce(true);
  const at = (paragraph: number, position: number): void => {
    const target = document.Content[paragraph] as Paragraph;
    document.RemoveSelection();
    target.Document_SetThisElementCurrent(false);
    target.MoveCursorToStartPos(false);
    for (let step = 0; step < position; step++) document.MoveCursorRight();
  };
  const remove = (paragraph: number, position: number, count: number): void => {
    at(paragraph, position);
    for (let step = 0; step < count; step++) document.MoveCursorRight(true);
    document.removeAtCursor(1, false);
  };
  remove(0, 4, 4);
  at(0, 4);
  document.EnterText('typed ');
  // Takes "typ" out of "typed ", which leaves "ed ". These letters came in by an earlier change in
  // the same list, so they must not return.
  remove(0, 4, 3);
  remove(1, 0, 4);
  at(0, 0);
  document.EnterText('now ');
  const before = shown(document);
  expect(before).toBe('now one ed three//five');

  // The list keeps the order in which changes were made, because each removal is carried over
  // those behind it. It is built before the recovery runs, so it holds none of the recovery's own
  // changes.
  const changes = (History as CHistory).Points.flatMap(({ Items }) =>
    Items.flatMap(({ Data }): SharedChange[] => (Data ? [{ change: Data, isOwn: false, member: 'b' }] : [])),
  );
  const recovery = (version: boolean): DeletedTextRecovery =>
    new DeletedTextRecovery(
      { runAction: (...action) => document.runAction(...action), makeReviewInfo: () => new ReviewInfo() },
      () => changes,
      () => (version ? { userId: 'a', userName: 'Ann', dateOfRevision: '2026-01-02' } : null),
      (member) => (member === 'b' ? { userId: 'b', userName: 'Ben' } : null),
    );
  // Without a version record the answer is false before any action is run.
  expect(recovery(false).ShowDelText()).toBe(false);
  expect(recovery(true).ShowDelText()).toBe(true);
  // Ben is named, not Ann: the member's author overrides the one of the version.
  expect(shown(document)).toBe('now one [Ben: two ]ed three/[Ben: four]/five');
  document.Document_Undo();
  expect(shown(document)).toBe(before);
});
