import { beforeAll, beforeEach, expect, test } from 'vitest';
import { documentOf, paragraphs, runsOf, useHistory } from '../../../../tests/editing.ts';
import { useFontPack } from '../../../../tests/fontPack.ts';
import type { CDocument } from '../CDocument.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/** Drops what is selected at a place of a paragraph. */
function drop(document: CDocument, index: number, offset: number, isCopied = false): void {
  const Paragraph = paragraphs(document)[index]!;
  document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(offset) }, isCopied);
}
const read = (document: CDocument): string =>
  paragraphs(document)
    .map((paragraph) => `${runsOf(paragraph)}${['', '-', '+'][paragraph.GetReviewType()]}`)
    .join('/');
const whole = (document: CDocument): string => read(document).replaceAll('|', '');

test.each<[source: string, index: number, offset: number, isCopied: boolean, result: string]>([
  ['a[bc]def', 0, 5, false, 'adebcf'],
  ['a[bc]def', 0, 0, false, 'bcadef'],
  ['a[bc]def', 0, 5, true, 'abcdebcf'],
  ['a[bc]def', 0, 2, false, 'abcdef'],
  ['a[b/c]d/ef', 2, 1, false, 'ad/eb/cf'],
])('text of %s is dragged to %i, %i', (source, index, offset, isCopied, result) => {
  const document = documentOf(source);
  const before = whole(document);
  drop(document, index, offset, isCopied);
  expect(whole(document)).toBe(result);
  expect(document.GetSelectedText(false, { ParaSeparator: '/' })).toBe(/\[(.*)\]/.exec(source)![1]);
  if (result !== before) document.Document_Undo();
  expect(whole(document)).toBe(before);
});

test.each<[source: string, index: number, offset: number, marked: string, accepted: string, rejected: string]>([
  ['a[bc]def', 0, 5, 'a-bcde+bcf', 'adebcf', 'abcdef'],
  ['ab/c[de]f', 0, 1, 'a+deb/c-def', 'adeb/cf', 'ab/cdef'],
])('while changes are tracked, dragged text has moved: %s', (source, index, offset, marked, accepted, rejected) => {
  for (const isAccepted of [true, false]) {
    const document = documentOf(source);
    document.TrackRevisions = true;
    drop(document, index, offset);
    expect(whole(document)).toBe(marked);
    const { TrackRevisionsManager: manager } = document;
    manager.CompleteTrackChanges();
    manager.ClearCurrentChange();
    const changes = [manager.GetNextChange(), manager.GetNextChange()];
    expect(changes.map((change) => change?.IsComplexChange())).toEqual([true, true]);
    if (isAccepted) document.AcceptRevisionChange(changes[0]!);
    else document.RejectRevisionChange(changes[0]!);
    expect(whole(document)).toBe(isAccepted ? accepted : rejected);
    manager.CompleteTrackChanges();
    expect(manager.Have_Changes()).toBe(false);
  }
});

test('text that is dragged on comes from where it was at first', () => {
  const document = documentOf('a[bc]def/gh');
  document.TrackRevisions = true;
  drop(document, 0, 5);
  drop(document, 1, 1);
  expect(whole(document)).toBe('a-bcdef/g+bch');
  document.TrackRevisionsManager.CompleteTrackChanges();
  document.RejectRevisionChange(document.TrackRevisionsManager.GetPrevChange());
  expect(whole(document)).toBe('abcdef/gh');
});

test('from a note the way leads back to moved text, which is settled there', () => {
  const document = documentOf('a[bc]def');
  document.TrackRevisions = true;
  drop(document, 0, 5);
  document.TrackRevisions = false;
  document.AddFootnote();
  const { TrackRevisionsManager: manager } = document;
  manager.CompleteTrackChanges();
  manager.ClearCurrentChange();
  document.RejectRevisionChange(document.goToRevisionChange(1));
  expect(document.GetFootnotesList()).toHaveLength(1);
  expect(document.GetSelectedText(false)).toBe('bc');
  manager.CompleteTrackChanges();
  expect(manager.Have_Changes()).toBe(false);
});
