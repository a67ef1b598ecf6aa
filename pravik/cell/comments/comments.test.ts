import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { makeWorkbook } from '../testing.ts';
import { openXlsx, savedPart } from '../testingFiles.ts';
import { addComment, changeComment, commentAt, commentsOf, removeComment, shownComment } from './CellComment.ts';

it('adds comments and answers, which stay with the file', () => {
  const { ws, workbook, history } = makeWorkbook({ A1: 'x' });
  history.Create_NewPoint();
  addComment(ws, 0, 0, 'Ann', 'Is this right?');
  history.Create_NewPoint();
  addComment(ws, 0, 0, 'Bob', 'Yes');
  const shown = () => shownComment(ws, commentAt(ws, 0, 0)!);
  expect(shown()).toMatchObject({
    isSolved: false,
    said: [
      { author: 'Ann', text: 'Is this right?' },
      { author: 'Bob', text: 'Yes' },
    ],
  });
  changeComment(ws, 0, 0, (thread) => {
    thread.done = true;
  });
  expect(shown().isSolved).toBe(true);
  expect(savedPart(workbook, 'xl/threadedComments/threadedComment1.xml')).toMatch(/done="1".*Is this right\?.*Yes/s);
  expect(savedPart(workbook, 'xl/persons/person.xml')).toContain('displayName="Bob"');
  expect(savedPart(workbook, 'xl/comments1.xml')).toContain('Is this right?');
  removeComment(ws, 0, 0);
  expect(commentsOf(ws)).toEqual([]);
  for (let step = 0; step < 2; step++) history.Undo();
  expect(commentsOf(ws)).toEqual([]);
});

it('lets people answer the notes of older files, under the name of who wrote them', () => {
  const note =
    '<comments><authors><author>Cyd</author></authors><commentList><comment ref="B2" authorId="0"><text><t>old</t></text></comment></commentList></comments>';
  const workbook = openXlsx({
    sheet: '<sheetData/>',
    sheetLinks: [['c', 'comments', '../comments1.xml']],
    parts: { 'xl/comments1.xml': note },
  });
  const ws = workbook.getWorksheet(0)!;
  addComment(ws, 1, 1, 'Ann', 'new');
  expect(shownComment(ws, commentAt(ws, 1, 1)!).said.map(({ author, text }) => `${author}: ${text}`)).toEqual([
    'Cyd: old',
    'Ann: new',
  ]);
});
