/*
 * Checks how slide comments pass between the form files have and the form slides have, then how
 * changes to them act in the undo history. The first test loads stored comments, changes some and
 * stores them again, comparing short strings of names, parents and texts. Storing writes new names
 * into the comments and new people into the shared list of authors, so its steps build on one
 * another. The second test works through a presentation and walks its history back and forth.
 */
import { beforeAll, expect, test } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { box, openSlide, p } from '../../../tests/openedSlide.ts';
import { CCommentData } from '../../word/annotations/CCommentData.ts';
import { authorsOf, CommentAuthor, loadComments, SlideComment, StoredComment, storeComments } from './slideComments.ts';

beforeAll(useFontPack);

function author(id: number, name: string, last: number): CommentAuthor {
  return Object.assign(new CommentAuthor(), { Id: id, Name: name, LastId: last });
}
function stored(author: number, number: number, text: string, more: Partial<StoredComment> = {}): StoredComment {
  const one = Object.assign(new StoredComment(), { WriteAuthorId: author, WriteCommentId: number, ...more });
  one.WriteTime = '2026-01-02T03:04:05.000';
  one.Data.SetText(text);
  return one;
}
const saying = (name: string, text: string): CCommentData => {
  const data = new CCommentData();
  data.m_sUserName = name;
  data.SetText(text);
  return data;
};
const read = (all: readonly StoredComment[]): string[] =>
  all.map((one) => {
    const { WriteAuthorId, WriteCommentId, WriteParentAuthorId, WriteParentCommentId, Data } = one;
    // An author number of 0 reads as no parent here, which suits this test because its authors
    // count from 1.
    const parent = WriteParentAuthorId ? `<${WriteParentAuthorId}.${WriteParentCommentId}` : '';
    return `${WriteAuthorId}.${WriteCommentId}${parent} ${Data.GetText()}${one.AdditionalData}`;
  });

test('comments keep their names in the file; who changes a text becomes its author, and answers follow', () => {
  const authors = [author(1, 'Ann', 3), author(2, 'Ben', 5)];
  const files = [
    stored(1, 3, 'Why?', { x: 10, y: 20 }),
    stored(2, 5, 'So', { WriteParentAuthorId: 1, WriteParentCommentId: 3 }),
    stored(1, 2, 'Alone'),
  ];
  const comments = loadComments(files, authors);
  expect(comments.map(({ Data }) => Data.m_aReplies.length)).toEqual([1, 0]);
  expect(read(storeComments(comments, authors))).toEqual(['1.3 Why?', '2.5<1.3 So', '1.2 Alone']);

  // The copy keeps the guids, so the answer by Ben is still known as 2.5 and still finds what it
  // answered, although that text gets another name.
  const data = comments[0]!.Data.Copy();
  data.m_sUserName = 'Cem';
  data.m_bSolved = true;
  data.Add_Reply(saying('Ann', 'Oh'));
  const changed = [comments[0]!.withData(data), new SlideComment(saying('Ben', 'New'), 1, 2)];
  // Cem gets id 3, one above the highest, and starts at 1. Ann goes on from 3 to 4 and Ben from 5
  // to 6, while his old answer keeps 2.5 and now points to 3.1.
  const expected = ['3.1 Why?done', '2.5<3.1 So', '1.4<3.1 Oh', '2.6 New'];
  const written = storeComments(changed, authors);
  expect(read(written)).toEqual(expected);
  // The first storing put the new names into the data, so a second one finds them there and counts
  // no further.
  expect(read(storeComments(changed, authors))).toEqual(expected);
  // Cem is new, and leaves no name without a comment.
  const names = (comments: readonly StoredComment[]): string =>
    authorsOf(comments, authors)
      .map((one) => one.Name)
      .join();
  expect([names(written), names([])]).toEqual(['Ann,Ben,Cem', 'Ann,Ben']);
});

test('each change of comments is one step to undo, and goes along with its slide', () => {
  const presentation = openSlide(box(p('text')));
  const texts = (): string[] =>
    presentation.placedComments().map(({ comment: { Data, x } }) => `${Data.GetText()} ${x}`);
  const comment = presentation.addSlideComment(saying('Ann', 'One'))!;
  presentation.addSlideComment(saying('Ann', 'Two'));
  presentation.changeComment(comment.Id, comment.movedTo(30, 40));
  expect(texts()).toEqual(['One 30', 'Two 0']);
  presentation.addSlide();
  presentation.deleteSlide(0);
  expect(texts()).toEqual([]);
  // Going back, the steps are the deleted slide, the added slide, the move, then Two and One. The
  // first two states look alike because adding an empty slide changes no comment.
  for (const expected of [['One 30', 'Two 0'], ['One 30', 'Two 0'], ['One 0', 'Two 0'], ['One 0'], []]) {
    presentation.Document_Undo();
    expect(texts()).toEqual(expected);
  }
  // Three steps forward bring back One, Two and the move, but not the two changes of slides.
  for (let step = 0; step < 3; step++) presentation.Document_Redo();
  presentation.removeComments(new Set([comment.Id]));
  expect(texts()).toEqual(['Two 0']);
});
