/*
 * Checks the comment threads of cells, both as they are shown and as they are written to a file. A
 * workbook is made in memory or opened from a few XML parts, and comments are then added, changed
 * or removed by row and column, counted from 0. The results are read back through shownComment and
 * from the saved parts, where the words and the people who say them lie apart.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { kwe_CCommentData } from '../../common/api/kwe_CCommentData.ts';
import { changeThread } from '../api/commentsApi.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { addComment, changeComment, commentAt, commentsOf, removeComment, shownComment } from './CellComment.ts';

it('adds comments and answers, which stay with the file', () => {
  const { ws, workbook, history } = makeWorkbook({ A1: 'x' });
  history.Create_NewPoint();
  addComment(ws, 0, 0, 'Ann', 'Is this right?');
  // Bob's answer, the mark as solved and the removal below share this second point, as no other is
  // opened. So two undos lead back to before Ann's comment, and one redo brings back her question
  // without the answer.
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
  // The s flag lets the dot pass line breaks. The mark has to stand ahead of the question, and the
  // answer after it.
  expect(savedPart(workbook, 'xl/threadedComments/threadedComment1.xml')).toMatch(/done="1".*Is this right\?.*Yes/s);
  expect(savedPart(workbook, 'xl/persons/person.xml')).toContain('displayName="Bob"');
  expect(savedPart(workbook, 'xl/comments1.xml')).toContain('Is this right?');
  removeComment(ws, 0, 0);
  expect(commentsOf(ws)).toEqual([]);
  // Who says nothing any more leaves no name, and has it again with the words.
  const people = (): string => savedPart(workbook, 'xl/persons/person.xml');
  expect(people()).not.toMatch(/Ann|Bob/);
  for (let step = 0; step < 2; step++) history.Undo();
  expect(commentsOf(ws)).toEqual([]);
  history.Redo();
  // The lookahead at the start searches the whole part, so Bob's name must be missing wherever it
  // might stand.
  expect(people()).toMatch(/^(?!.*Bob).*Ann/s);
});

it('keeps of the people of a file those whom comments name', () => {
  const names = ['Ann', 'Bob', 'Cyd', 'Dan'];
  const people = names.map(
    (name, id) => `<tc:person displayName="${name}" id="{${id}}" userId="${name}" providerId="None"/>`,
  );
  // Cyd, with id 2, has written nothing and is named only by this mention.
  const mention = '<tc:mention mentionpersonId="{2}" mentionId="{8}" startIndex="0" length="4"/>';
  const workbook = openXlsx({
    sheet: '<sheetData/>',
    sheetLinks: [['t', 'http://schemas.microsoft.com/office/2017/10/relationships/threadedComment', '../threads.xml']],
    workbookLinks: [['p', 'http://schemas.microsoft.com/office/2017/10/relationships/person', 'persons/p.xml']],
    parts: {
      'xl/threads.xml': `<tc:ThreadedComments><tc:threadedComment ref="A1" personId="{0}" id="{7}"><tc:text>@Cyd</tc:text><tc:mentions>${mention}</tc:mentions></tc:threadedComment><tc:threadedComment ref="B1" personId="{1}" id="{6}"><tc:text>x</tc:text></tc:threadedComment></tc:ThreadedComments>`,
      'xl/persons/p.xml': `<tc:personList>${people.join('')}</tc:personList>`,
    },
  });
  // Row 0, column 1 is B1, Bob's only comment. No comment names Dan from the start, so both go,
  // while Ann stays as a writer and Cyd as one who is mentioned.
  removeComment(workbook.getWorksheet(0)!, 0, 1);
  const saved = savedPart(workbook, 'xl/persons/person.xml');
  expect(names.filter((name) => saved.includes(name))).toEqual(['Ann', 'Cyd']);
  // Without its first 4 characters, "<tc:", the mention is found whatever prefix the saved file
  // uses.
  expect(savedPart(workbook, 'xl/threadedComments/threadedComment1.xml')).toContain(mention.slice(4));
});

it('tells two people of one name apart', () => {
  const { ws, workbook } = makeWorkbook({ A1: 'x' });
  // The first round asks and the other two answer. The account tells people apart, so ann-1 has
  // two comments but one entry among the people.
  for (const account of ['ann-1', 'ann-2', 'ann-1']) addComment(ws, 0, 0, 'Ann', 'Yes', account);
  expect(shownComment(ws, commentAt(ws, 0, 0)!).said.map(({ userId }) => userId)).toEqual(['ann-1', 'ann-2', 'ann-1']);
  expect(savedPart(workbook, 'xl/persons/person.xml').match(/userId="[^"]+"/g)).toEqual([
    'userId="ann-1"',
    'userId="ann-2"',
  ]);
});

it('gives the comments of a copied sheet ids of their own in files', () => {
  const { ws, workbook } = makeWorkbook({ A1: 'x' });
  addComment(ws, 0, 0, 'Ann', 'Is this right?');
  addComment(ws, 0, 0, 'Bob', 'Yes');
  workbook.copyWorksheet(0, 1)!.setName('Named by somebody');
  workbook.copyWorksheet(0, 1);
  const parts = [1, 2, 3].map((number) => savedPart(workbook, `xl/threadedComments/threadedComment${number}.xml`));
  // The space before id keeps parentId and personId out. Three sheets with a question and an
  // answer each give 6 ids, and a Set of the same size means that none repeats.
  const ids = parts.flatMap((part) => [...part.matchAll(/ id="([^"]+)"/g)].map(([, id]) => id));
  expect([ids.length, new Set(ids).size]).toEqual([6, 6]);
  // The first id in a part is that of the question. An answer that kept the parent of the sheet it
  // was copied from would belong to no question here.
  for (const part of parts) expect(part).toContain(`parentId="${/ id="([^"]+)"/.exec(part)![1]}"`);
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
  // B2 has a plain note and no thread, so the note has to become the first entry of the new one.
  addComment(ws, 1, 1, 'Ann', 'new');
  expect(shownComment(ws, commentAt(ws, 1, 1)!).said.map(({ author, text }) => `${author}: ${text}`)).toEqual([
    'Cyd: old',
    'Ann: new',
  ]);
});

it('knows the answers again that the interface gives back, however their file writes moments', () => {
  const { ws } = makeWorkbook({ A1: 'x' });
  addComment(ws, 0, 0, 'Ann', 'Is this right?');
  addComment(ws, 0, 0, 'Bob', 'Yes');
  changeComment(ws, 0, 0, (thread) => {
    thread.replies[0]!.dT = '2026-01-02T03:04:05Z';
  });
  const idOfAnswer = () => commentAt(ws, 0, 0)!.thread!.replies[0]!.id;
  const before = idOfAnswer();
  const answer = new kwe_CCommentData();
  answer.kwe_putText('No');
  answer.kwe_putUserName('Bob');
  // Months count from 0 here, so this is the same moment as the one set above, now in
  // milliseconds. The text differs and no id is given, which leaves the name and the moment to
  // find the answer by.
  answer.kwe_putQuorvaneTime(String(Date.UTC(2026, 0, 2, 3, 4, 5)));
  const record = new kwe_CCommentData();
  record.kwe_putText('Is this right?');
  record.kwe_addReply(answer);
  changeComment(ws, 0, 0, (thread) => changeThread(ws, thread, record));
  // The question is entry 0 of what is said, so entry 1 is the answer: new words under the old id.
  expect([shownComment(ws, commentAt(ws, 0, 0)!).said[1]!.text, idOfAnswer()]).toEqual(['No', before]);
});
