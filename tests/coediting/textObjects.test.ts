/*
 * Lets two or three members edit their own copies of one document apart, merges their changes, and
 * checks that the copies agree and that undo takes back what it should. In most tests the members
 * join with the same text, each selects a place and runs commands there, and a Session then passes
 * the changes on. Settling brings the members up to date with one another, and taking one member's
 * changes before that puts them ahead of the others'. Work done between two settlings therefore
 * counts as done at the same moment. Results are compared as text, in which "/" parts the
 * paragraphs, those in table cells included, as counts of objects, or as the whole saved binary
 * where the text would not show a difference.
 */
import { expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { namespaces } from '#converter/xml/namespaces.ts';
import type { CMathMatrix } from '#pravik/word/math/elements/matrices.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { CTable } from '#pravik/word/table/CTable.ts';
import type { Member } from './coEditingMember.ts';
import { Session } from './coEditingSession.ts';
import { engineOf } from './sharedSlides.ts';
import { body, join, p, start } from './sharedTexts.ts';

test('a shape that somebody takes away and brings back while another groups it is in the group alone', async () => {
  // The shape hangs in a run before the word, so a selection from the start of the line takes it
  // in. With lefts of 0 and 50 and a width of 30 the two shapes cover 0 to 30 and 50 to 80 and do
  // not overlap.
  const shape = (at: number): string =>
    `<w:p><w:r><w:pict><v:rect style="position:absolute;margin-left:${at}pt;width:30pt;height:20pt"><w10:wrap type="square"/></v:rect></w:pict></w:r><w:r><w:t>text</w:t></w:r></w:p>`;
  const body = shape(0) + shape(50) + p('text');
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  for (const { document } of [a, b]) document.RecalculateAllAtOnce(true);
  b.select(0, 0, 3);
  b.document.EnterText('new');
  // Taken before the undo, so the removal is already on its way while the step that brings the
  // shape back is still with b. The grouping by a then has to cope with both of them.
  session.take(b);
  b.document.Document_Undo();
  a.document.SelectDrawings(a.document.GetAllDrawingObjects());
  a.document.getGraphicController(0)!.createGroup();
  session.settle([a, b]);
  const counts = [a, b].map(({ document }) => document.GetAllDrawingObjects().map((one) => one.getLeaves().length));
  // Each inner list has one number per drawing, namely its leaves. One group of two gives [2]; a
  // shape that came back beside the group, or a second time, would add another number.
  expect(counts).toEqual([[2], [2]]);
});

test('a line that two make a table is a line again once both have taken that back, though one had put his table into another', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  // The cursor goes to the very first paragraph each time. On a second call that paragraph is
  // already in the table made by the first, so the new table ends up inside the old one.
  const convert = ({ document, select }: Member): void => {
    select(0, 0, 0);
    document.ConvertTextToTable(document.GetConvertTextToTableProps()!);
  };
  convert(a);
  b.select(3, 0, 0);
  b.commands.type('X');
  convert(b);
  convert(b);
  session.take(a);
  session.settle([a, b]);
  // One undo by a and two by b take back the three conversions. The X stays because b typed it
  // before his conversions, so it is the next step in his history and is not reached.
  for (const member of [a, b, b]) {
    member.commands.undo();
    session.settle([a, b]);
  }
  expect([a.document.GetAllTables().length, a.text, a.binary === b.binary]).toEqual([
    0,
    start.replace('/tw', '/Xtw'),
    true,
  ]);
});

// The number says whose undo is taken first. The result must not depend on it, so both orders are
// tried.
test.each([0, 1])(
  'a look that two have changed is as at first when both take that back at once, also where %s is faster',
  async (faster) => {
    const members = [await join('a', body), await join('b', body)] as const;
    const session = new Session();
    const looks = (): unknown[] => members.map(({ document }) => document.GetAllParagraphs({ All: true })[0]!.Pr.Jc);
    const before = looks();
    for (const [at, { select, commands }] of members.entries()) {
      select(0, 0, 0);
      // The first member asks for 0 and the second for 2, so they want different looks. As the
      // text is settled after each turn, the second changes a line that already has the look of
      // the first.
      commands.align(at * 2);
      session.settle(members);
    }
    // Both undo before either hears of the other. If the second simply put back what he had found,
    // the line would keep the look that the first had given it, and not the one from before both.
    for (const { commands } of members) commands.undo();
    session.take(members[faster]!);
    session.settle(members);
    expect(looks()).toEqual(before);
  },
);

/** Two people in a text with a table, in which one has written. */
async function joinWithTable(): Promise<{ a: Member; b: Member; session: Session }> {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  // The table has two rows of two cells and stands below the second line. Its cells are therefore
  // paragraphs 2 to 5, and "old " goes into the first of them.
  a.select(1, 0, 0);
  a.commands.table();
  a.select(2, 0, 0);
  a.commands.type('old ');
  session.settle([a, b]);
  return { a, b, session };
}

test('who deletes a table deletes all its words, though another parts it at that moment, and brings them all back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(1, 0, 0);
  a.commands.table();
  // Paragraph 4 is the first cell of the second row, so splitting the table here moves the row
  // with "kept" into a table of its own. The other member removes the table from a cell of the
  // first row, knowing nothing of the split.
  a.select(4, 0, 0);
  a.commands.type('kept');
  session.settle([a, b]);
  const before = a.text;
  a.document.EditTable('SplitTable');
  b.select(2, 0, 0);
  b.document.EditTable('RemoveTable');
  session.take(a);
  session.settle([a, b]);
  expect(b.text).not.toContain('kept');
  a.commands.undo();
  session.settle([a, b]);
  b.commands.undo();
  session.settle([a, b]);
  // Without the slashes the words and their order are compared, but not how many paragraphs there
  // are. The two copies must still be the same in full, as the next check demands.
  expect(a.text.replaceAll('/', '')).toBe(before.replaceAll('/', ''));
  expect(b.text).toBe(a.text);
});

test('who deletes a table brings it back with all its words, though another makes it one with that above at that moment', async () => {
  const table = (text: string): string =>
    `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/></w:tblGrid><w:tr><w:tc>${p(text)}</w:tc></w:tr></w:tbl>`;
  // Paragraph 1 is the empty line between the tables. Removing it makes the two tables neighbours,
  // which is how a joins the lower one to the upper while b removes the lower one.
  const text = table('upper') + p('') + table('lower') + p('end');
  const [a, b] = [await join('a', text), await join('b', text)];
  const session = new Session();
  const before = b.text;
  a.select(1, 0, 0);
  a.commands.remove(1);
  b.select(2, 0, 0);
  b.document.EditTable('RemoveTable');
  session.take(b);
  session.settle([a, b]);
  b.commands.undo();
  session.settle([a, b]);
  // The text expected is the one from the start, with the empty line between the two tables in it,
  // although only b has undone anything.
  expect([a.text, b.text]).toEqual([before, before]);
});

test('what an empty control asks for goes with it, though another brings its line back at that moment', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  const before = a.text;
  a.select(2, 20, 0);
  // These are three steps for a: the letter, the control and the new line. They are taken back one
  // by one below, and the control goes in the same round in which b brings back the line he had
  // removed.
  a.commands.type('X');
  a.document.addControl('text');
  a.commands.enter();
  // The selection runs from the end of the second line over all of "ten eleven", so the removal by
  // b takes away the third line while a has a control there.
  b.select(1, 20, 16);
  b.commands.remove(1);
  session.settle([a, b]);
  a.commands.undo();
  session.settle([a, b]);
  a.commands.undo();
  b.commands.undo();
  session.settle([a, b]);
  a.commands.undo();
  session.settle([a, b]);
  expect([a.text, b.text]).toEqual([before, before]);
});

test('the words are known that nobody else has yet, and only those', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 1, 0);
  a.commands.type('known');
  session.settle([a, b]);
  // This goes on right behind "known", which has been settled already. The unsent part must
  // therefore be cut out of the middle of a line: "new" counts and "known" does not.
  a.commands.type('new');
  a.select(1, 0, 0);
  a.commands.type('words');
  // Words written in two places are joined by a space, in this case one from the first line and
  // one from the second.
  expect(a.shared.getUnsentWords()).toBe('new words');
  session.settle([a, b]);
  expect(a.shared.getUnsentWords()).toBe('');
});

const cell = (text: string): string => `<w:tc><w:tcPr/>${p(text)}</w:tc>`;
const rows = [cell('jk') + cell('lm'), cell('no') + cell('pq')].map((row) => `<w:tr>${row}</w:tr>`).join('');
const grid = '<w:tblGrid><w:gridCol w:w="2000"/><w:gridCol w:w="2000"/></w:tblGrid>';
/**
 * Counted over the whole text the paragraphs are abc, jk, lm, no, pq, rst uvw and xyz, so 1 to 4
 * are the cells, row by row, and 3 begins the second row.
 */
const textWithTable = `${p('abc')}<w:tbl>${grid}${rows}</w:tbl>${p('rst uvw')}${p('xyz')}`;

test('no table without rows is left where somebody takes away those that another parts from the others', async () => {
  const [a, b] = [await join('a', textWithTable), await join('b', textWithTable)];
  const session = new Session();
  // The selection starts in the first cell of the second row and goes on into the next cell, so
  // cutting takes the row itself. At the same moment b puts a section break at just this row,
  // which parts it from the first one.
  a.select(3, 0, 4);
  a.commands.cut();
  b.select(3, 0, 0);
  b.commands.section();
  session.settle([a, b]);
  // Each member has a list with the number of rows of each table. One table with one row is right;
  // a part that had lost its rows would show up as a 0.
  expect([a, b].map(({ document }) => document.GetAllTables().map(({ Content }) => Content.length))).toEqual([
    [1],
    [1],
  ]);
  b.commands.type('X');
  session.settle([a, b]);
  expect([a.text, b.text].map((one) => one.match(/X/g)?.length)).toEqual([1, 1]);
  // b takes back his X and then the section, and a his cut, with a settling after each. Only after
  // all three is the text whole again.
  for (const { commands } of [b, b, a]) {
    commands.undo();
    session.settle([a, b]);
  }
  expect([a.text, b.text]).toEqual(['abc/jk/lm/no/pq/rst uvw/xyz', 'abc/jk/lm/no/pq/rst uvw/xyz']);
});

test('a cell stays empty that somebody has emptied while another parts its text', async () => {
  const [a, b] = [await join('a', textWithTable), await join('b', textWithTable)];
  b.select(3, 0, 0);
  b.commands.enter();
  b.select(5, 4, 3);
  b.commands.type('XYZ');
  // The pattern is a set of letters, so neither an n nor an o may be left anywhere. It works
  // because no other word in this text has one of them.
  expect(b.text).not.toMatch(/[no]/);
  a.select(3, 1, 0);
  a.commands.section();
  new Session().settle([a, b]);
  // A global match gives null and not an empty list when nothing is found, hence the null here.
  expect([a.text === b.text, a.text.match(/[no]/g)]).toEqual([true, null]);
});

test('everybody saves copies of linked boxes alike', async () => {
  const linked = (id: string, next: string): string =>
    `<w:p><w:r><w:pict><v:rect id="${id}" style="width:99pt;height:21pt"><v:textbox style="mso-next-textbox:#${next}"><w:txbxContent>${p('in')}</w:txbxContent></v:textbox></v:rect></w:pict></w:r></w:p>`;
  // The first box names the second as the one its text flows on into. A copy needs names of its
  // own for this pair, and the members have to agree on them or their files would differ.
  const boxes = linked('one', 'two') + linked('two', '');
  const [a, b] = [await join('a', boxes + body), await join('b', boxes + body)];
  const session = new Session();
  const { document } = a;
  document.SelectAll();
  const copied = document.GetSelectedContent();
  // The capital letter lets the variable serve as the key of the same name in the position that
  // Insert and the drop calls take.
  const Paragraph = document.GetLastParagraph()!;
  document.edit(0, () => void copied.Insert({ Paragraph, ContentPos: Paragraph.Get_EndPos(false) }));
  // The first round runs no command and just settles the insertion; the next two take it back and
  // do it again. The commands are called without their object, so they must not rely on "this".
  for (const command of [null, a.commands.undo, a.commands.redo]) {
    command?.();
    session.settle([a, b]);
    expect(a.binary === b.binary).toBe(true);
  }
});

test('a line with a comment comes back as a whole when a link in it has gone before', async () => {
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const { text } = a;
  const session = new Session();
  b.select(2, 10, 7);
  b.commands.comment();
  // The range is the end of "ten eleven" and the whole of "twelve": one for the line end and six
  // letters. b types over it right after commenting on it, while a puts a link into the last line
  // that b has just replaced.
  b.select(2, 10, 7);
  b.commands.type('X');
  a.select(3, 6, 0);
  a.commands.link();
  b.select(1, 5, 18);
  b.commands.type('Y');
  // The Y is gone again before anything is settled. The next undo by b, in the loop below,
  // therefore takes back the X and returns the line with the comment.
  b.commands.undo();
  // The link goes first and is settled before b undoes. What b brings back must then be the line
  // as it was, without depending on the link that has meanwhile come and gone.
  for (const { commands } of [a, b]) {
    session.settle(members);
    commands.undo();
  }
  session.settle(members);
  expect([a.text, b.text]).toEqual([text, text]);
});

test('a comment that somebody answers stays where it is, whoever takes it away at that moment or later', async () => {
  // Gives the words of each comment with the number of its replies, so "why? 1" is a comment that
  // has been answered once.
  const said = ({ document }: Member): string[] =>
    Object.values(document.Comments.GetAllComments()).map(({ Data }) => `${Data.m_sText} ${Data.m_aReplies.length}`);
  for (const isFirst of [true, false]) {
    const [a, b] = [await join('a', body), await join('b', body)];
    const session = new Session();
    a.select(0, 4, 3);
    a.commands.comment();
    session.settle([a, b]);
    const { text } = a;
    const { document } = b;
    const [comment] = Object.values(document.Comments.GetAllComments());
    // The reply is added to a copy, and EditComment then puts that copy in place. Pushing straight
    // onto the data in the document would change it outside the edit.
    const answered = comment!.Data.Copy();
    answered.m_aReplies.push(answered.Copy());
    document.edit(0, () => document.EditComment(comment!.Id, answered));
    a.document.edit(0, () => a.document.RemoveComment(comment!.Id));
    // One round lets the removal come first and the other the answer. In both the answered comment
    // has to win over its removal.
    session.take(isFirst ? a : b);
    session.settle([a, b]);
    expect([said(a), said(b), a.text, b.text]).toEqual([['why? 1'], ['why? 1'], text, text]);
    // Whose comment it was takes back the step that had made it.
    a.commands.undo();
    session.settle([a, b]);
    // The undo by a must not take the answered comment from b, and the text stays as it was.
    expect([said(b), b.text]).toEqual([['why? 1'], text]);
  }
});

test('a clause that somebody moves has the same bookmark for everybody', async () => {
  const marked = `<w:bookmarkStart w:id="5" w:name="rent"/><w:r><w:t>six</w:t></w:r><w:bookmarkEnd w:id="5"/>`;
  const file = `${p('one')}<w:p>${marked}</w:p>${p('two')}`;
  const [a, b] = [await join('a', file), await join('b', file)];
  // Three letters and the end of the line, so the clause moves as a whole paragraph with both ends
  // of its bookmark.
  a.select(1, 0, 4);
  const first = a.document.Content[0] as Paragraph;
  // With false as the last argument the text is moved and not copied, as "six" stands in the
  // result once. The call has to return true, or nothing was dropped and the comparison below
  // would say little.
  expect(a.document.dropSelectedText({ Paragraph: first, ContentPos: first.Get_StartPos() }, false)).toBe(true);
  new Session().settle([a, b]);
  expect(b.text).toBe('six/one/two');
  // The text does not show bookmarks, so the saved files are compared as well.
  expect(b.binary).toBe(a.binary);
});

test('a picture that two drag elsewhere at the same moment is there once, where the first one put it', async () => {
  const square =
    '<w:r><w:pict><v:rect style="position:absolute;width:30pt;height:20pt"><w10:wrap type="square"/></v:rect></w:pict></w:r>';
  const texts = ['one', 'two', 'three', 'four'].map((word) => p(`${word} `.repeat(60)));
  // A string as the pattern replaces the first match alone, so the picture is put into the first
  // paragraph and the others have none.
  const file = texts.join('').replace('<w:r>', `${square}<w:r>`);
  const [a, b] = [await join('a', file), await join('b', file)];
  const session = new Session();
  // Each paragraph repeats one word of its own, so its first word is enough to tell in which one
  // the picture hangs.
  const places = (): string[][] =>
    [a, b].map(({ document }) =>
      document.GetAllDrawingObjects().map((holder) => holder.Get_ParentParagraph()!.GetText().split(' ')[0]!),
    );
  const move = ({ document }: Member, index: number): void => {
    const { Left: left, Top: top } = (document.Content[index] as Paragraph).Get_PageBounds(0);
    // The point lies one unit below the top of the paragraph, so that it falls inside it and not
    // on the border to the one before.
    const place = { x: left, y: top + 1, left, top: top + 1, page: 0 };
    document.changeDrawings(0, () => {
      document.moveDrawingInText(document.GetAllDrawingObjects()[0]!.GraphicObj!, place);
    });
  };
  move(a, 2);
  move(b, 3);
  // The changes of a come first in this order, so the picture belongs in "three" for both, and the
  // move by b to "four" gives way.
  session.settle([a, b]);
  expect([places(), a.binary === b.binary]).toEqual([[['three'], ['three']], true]);
  a.document.Document_Undo();
  session.settle([a, b]);
  // When a undoes, the picture returns to where it was before both moves. The one by b, which had
  // given way, must not come to life again and put it into "four".
  expect([places(), a.binary === b.binary]).toEqual([[['one'], ['one']], true]);
});

test.each(['', 'A1'])('what an empty control asks is the same for everybody: %s', async (name) => {
  const control = `<w:sdt><w:sdtPr><w:placeholder><w:docPart w:val="${name}"/></w:placeholder><w:text/></w:sdtPr><w:sdtContent>${p('filled')}</w:sdtContent></w:sdt>`;
  const part = `<w:docPart><w:docPartPr><w:name w:val="A1"/></w:docPartPr><w:docPartBody>${p('Your name')}</w:docPartBody></w:docPart>`;
  const glossary = `<w:glossaryDocument xmlns:w="${namespaces.w}"><w:docParts>${part}</w:docParts></w:glossaryDocument>`;
  // The prompt of the control is kept in a part of its own, the glossary, and the control refers
  // to it by name. The link gives its path relative to the folder of the main document, while the
  // file list has it from the root.
  const file = makeDocx({
    body: control + p('end'),
    files: { 'word/glossary/document.xml': new TextEncoder().encode(glossary) },
    links: { blocks: ['glossaryDocument', 'glossary/document.xml'] },
  });
  // The file has more in it than a body, so the members are made directly from it, each with the
  // engine that belongs to his name.
  const [a, b] = [new (await engineOf('a')).Member('a', file), new (await engineOf('b')).Member('b', file)];
  const session = new Session();
  const prompts = (): string[] =>
    [a, b].map(({ document }) => document.GetAllContentControls()[0]!.GetPlaceholderText());
  const [before] = prompts();
  a.document.edit(0, () => a.document.GetAllContentControls()[0]!.SetPlaceholderText('Your street'));
  session.settle([a, b]);
  expect([prompts(), a.binary === b.binary]).toEqual([['Your street', 'Your street'], true]);
  a.document.Document_Undo();
  session.settle([a, b]);
  // Both prompts are compared with the one that the first member had at the start, so they also
  // have to be equal to each other.
  expect(prompts()).toEqual([before, before]);
});

test('an equation that somebody inserts is the same for everybody, whoever tracks his changes', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  // Tracking is set for b alone. What comes in from a is not a change by b, so his copy must not
  // mark it as such and has to be saved just as that of a.
  b.document.SetLocalTrackRevisions(true);
  a.select(0, 3, 0);
  a.document.AddParaMath(0);
  new Session().settle([a, b]);
  expect(b.binary).toBe(a.binary);
});

test('a column that somebody takes out of a matrix goes for everybody, and comes back', async () => {
  const row = (...cells: string[]): string =>
    `<m:mr>${cells.map((cell) => `<m:e><m:r><m:t>${cell}</m:t></m:r></m:e>`).join('')}</m:mr>`;
  const columns = '<m:mPr><m:mcs><m:mc><m:mcPr><m:count m:val="2"/></m:mcPr></m:mc></m:mcs></m:mPr>';
  const start = `<w:p><m:oMath><m:m>${columns}${row('a', 'b')}${row('c', 'd')}</m:m></m:oMath></w:p>`;
  const members = [await join('a', start), await join('b', start)] as const;
  const [{ document, commands, select }] = members;
  const session = new Session();
  // Settles before it reads, so each call also passes on what was done since the last one.
  const shown = (): (string | null)[] => {
    session.settle(members);
    return members.map((one) => one.document.GetAllParaMaths()[0]!.GetSelectedText(true));
  };
  select(0, 1, 0);
  // The equation has empty runs around the matrix as well, so the first item that is no run is
  // taken.
  const matrix = document.GetAllParaMaths()[0]!.Root.Content.find((item) => !item.IsRun()) as CMathMatrix;
  document.edit(0, () => matrix.Remove_Column(0));
  // In this notation "&" parts the cells and "@" the rows. Without the first column, a&b@c&d
  // becomes b@d.
  expect(shown()).toEqual(['■(b@d)', '■(b@d)']);
  commands.undo();
  expect(shown()).toEqual(['■(a&b@c&d)', '■(a&b@c&d)']);
});

test('an equation keeps its letters when another joins the lines around it at that moment', async () => {
  const row = `<w:tr>${`<w:tc>${p('cell')}</w:tc>`.repeat(2)}</w:tr>`;
  const table = `<w:tbl><w:tblGrid><w:gridCol/><w:gridCol/></w:tblGrid>${row}${row}</w:tbl>`;
  const start = p('one two') + table + p('rst uvw') + p('xyz');
  const [a, b] = [await join('a', start), await join('b', start)];
  a.select(7, 7, 8);
  a.commands.table();
  a.select(3, 11, 8);
  a.commands.type('new');
  a.select(4, 7, 5);
  a.document.AddParaMath(0);
  // From behind "rst" the selection takes the four characters " uvw" and the end of the line.
  // Removing it joins the rest to "xyz" while a is at work on the lines above.
  b.select(5, 3, 5);
  b.commands.remove(1);
  new Session().settle([a, b]);
  expect(b.binary).toBe(a.binary);
});

test.each(['RemoveTable', 'RemoveTableRow', 'RemoveTableColumn'] as const)(
  'what somebody has written in a table stays when another takes it away before he has seen that: %s',
  async (removal) => {
    const { a, b, session } = await joinWithTable();
    // Paragraph 2 is the first cell, which belongs to the table, the row and the column that are
    // removed. All three removals thus hit the words that a is writing.
    b.select(2, 0, 0);
    b.document.EditTable(removal);
    a.select(2, 0, 0);
    a.commands.type('kept');
    // With a first, his words are known when the removal comes in, and the removal is what gives
    // way.
    session.take(a);
    session.settle([a, b]);
    expect([a.text === b.text, a.text.includes('kept')]).toEqual([true, true]);
    expect(b.told).toContain('kwe_onOverruled');
    // b is offered his removal once more. Now that he has seen what a wrote, it goes through, and
    // "kept" is gone for both.
    b.offer!();
    session.settle([a, b]);
    expect([a.text === b.text, a.text.includes('kept')]).toEqual([true, false]);
  },
);

test('who wants his removal of a row all the same hears that another has written on there since', async () => {
  const { a, b, session } = await joinWithTable();
  b.select(2, 0, 0);
  b.commands.removeRow();
  a.select(2, 0, 0);
  a.commands.type('ke');
  session.take(a);
  session.settle([a, b]);
  // These letters follow the offer that b got when only "ke" had been written. They are what makes
  // the offer out of date.
  a.commands.type('pt');
  session.settle([a, b]);
  expect(b.told).not.toContain('kwe_onNothingLeft');
  b.offer!();
  session.settle([a, b]);
  // The offer covers what b knew when his removal gave way, not what came later. So the row stays
  // with all of "kept", and b is told that there is nothing left to do.
  expect([a.text === b.text, a.text.includes('kept')]).toEqual([true, true]);
  expect(b.told).toContain('kwe_onNothingLeft');
});

test('a table that comes back for the words in it stands where it was, though there are more lines above it now', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(1, 20, 0);
  a.commands.table();
  session.settle([a, b]);
  a.commands.undo();
  // The new line is put above the place where the table was, so this place is no longer the same
  // number of lines from the top. The table has to come back below "nine" all the same.
  a.select(0, 3, 0);
  a.commands.enter();
  b.select(2, 0, 0);
  b.commands.type('new');
  session.take(a);
  session.settle([a, b]);
  // "new" and three empty cells make up the table again, although a had taken it back and b had
  // done no more than write in it.
  expect(a.text).toBe('one/ two three four five/six seven eight nine/new////ten eleven/twelve');
});

test('a table that one parts in a cell goes on below, though another replaces the same lines there', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(1, 20, 0);
  a.commands.table();
  session.settle([a, b]);
  b.select(4, 0, 2);
  b.commands.type('X');
  a.select(4, 0, 0);
  a.commands.type('one');
  a.commands.enter();
  // First the work of a is settled without b, and then b hears of it. From here both select the
  // same range in the same cell and type over it.
  session.settle([a]);
  session.tell(b);
  for (const { select, commands, name } of [a, b]) {
    select(4, 9, 4);
    commands.type(name.repeat(2));
  }
  b.select(4, 0, 0);
  b.commands.section();
  session.settle([a, b]);
  // The range is removed once, though both replaced it, and both words stand side by side. It
  // reached into the line below the table, which is why "ten" has lost its first letter.
  const text = 'one two three four five/six seven eight nine////bbaa//en eleven/twelve';
  expect([a.text, b.text]).toEqual([text, text]);
});

test('who takes back what he wrote in a table while another brings that back finds the words that were there before', async () => {
  const start =
    p('one') + `<w:tbl><w:tblGrid><w:gridCol/></w:tblGrid><w:tr><w:tc>${p('cell')}</w:tc></w:tr></w:tbl>` + p('two');
  const [a, b] = [await join('a', start), await join('b', start)];
  const session = new Session();
  // "cell" becomes "XYl". The undo by a must later give back "cel" in a table that is away for him
  // and just being brought back by b.
  a.select(1, 0, 3);
  a.commands.type('XY');
  session.settle([a, b]);
  // Starts at the last letter of "one" and goes on through the table into "two", so the table goes
  // with all that is in it.
  b.select(0, 2, 8);
  b.commands.remove(1);
  session.settle([a, b]);
  for (const { commands } of [a, b]) commands.undo();
  // The return of the table is taken first, and the undo by a then has to find its letters in
  // there. Otherwise "XYl" would be left in place of "cell".
  session.take(b);
  session.settle([a, b]);
  expect([a.text, b.text]).toEqual(Array(2).fill('one/cell/two'));
});

test('what one writes at the end of a line stays out of the table that another puts behind that', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  // After the X the last line is "tXwelve" with seven letters, so offset 7 is its end, and YZ is
  // written behind the last letter.
  for (const [offset, text] of [
    [1, 'X'],
    [7, 'YZ'],
  ] as const) {
    b.select(3, offset, 0);
    b.commands.type(text);
  }
  // Cuts " eleven" and the end of the line, which leaves "tentwelve". The next selection covers
  // "welve", and enter replaces it, so "tent" ends the line above the new table.
  a.select(2, 3, 8);
  a.commands.cut();
  a.select(2, 4, 5);
  a.commands.enter();
  a.commands.table();
  new Session().settle([a, b]);
  // The X stood behind the "t" that stays, and YZ behind the "welve" that goes. Both belong to the
  // line "tent", in this order, and none of it may slip into a cell or below the table.
  expect(a.text.replaceAll('|', '')).toBe('one two three four five/six seven eight nine/tentXYZ/////');
});

test('words below a table that one takes away stay out of it, though another parts it at that moment', async () => {
  const row = `<w:tr><w:tc>${p('cell')}</w:tc></w:tr>`;
  const table = `<w:tbl><w:tblGrid><w:gridCol/></w:tblGrid>${row}${row}</w:tbl>`;
  const text = p('above') + table + p('below it') + p('end');
  const [a, b] = [await join('a', text), await join('b', text)];
  a.select(0, 5, 0);
  a.commands.note();
  // Sends the note ahead, so the link and the split follow in changes of their own.
  a.shared.Send_Changes(true);
  a.select(0, 2, 0);
  a.commands.link();
  a.select(2, 0, 0);
  a.document.EditTable('SplitTable');
  // Starts at the end of "above" and reaches into the table, which a is splitting at its second
  // row meanwhile.
  b.select(0, 5, 4);
  b.commands.enter();
  b.select(1, 20, 4);
  b.commands.type('X');
  new Session().settle([a, b]);
  // Gathers the paragraphs of the tables that are still there and leaves out numbering. An empty
  // result is right whether no table is left or just empty cells, since the point is that no words
  // from below have got in.
  const words = a.document.Content.flatMap((block) => (block.IsTable() ? block.GetAllParagraphs({ All: true }) : []));
  expect(words.map((one) => one.GetText({ Numbering: false }).trim()).join('')).toBe('');
});

test.each([
  ['cuts', ({ commands }: Member) => commands.cut(), ''],
  ['types over', ({ commands }: Member) => commands.type('X'), 'X'],
])('who %s a text with a table leaves the words there that another has just written', async (_how, remove, typed) => {
  const { a, b, session } = await joinWithTable();
  b.select(3, 0, 0);
  b.commands.type('mine');
  // Begins behind "one two " and takes in all the rest, the table with the words of both members
  // too. b has written "mine" himself, so that is his to remove.
  b.select(0, 8, 60);
  remove(b);
  a.select(2, 2, 0);
  a.commands.type('new');
  session.take(a);
  session.settle([a, b]);
  // The table is back for the sake of "new" alone: the letters of "old " around it are gone, and
  // so is "mine". The last slash is the line behind the table.
  expect([a.text, b.text]).toEqual(Array(2).fill(`one two ${typed}/new////`));
  b.commands.undo();
  session.settle([a, b]);
  // After the undo "new" stands within "old " at offset 2 again, where a had typed it, which gives
  // "olnewd ".
  const text = 'one two three four five/six seven eight nine/olnewd /mine///ten eleven/twelve';
  expect([a.text, b.text]).toEqual([text, text]);
});

test.each<[what: string, add: (member: Member) => unknown]>([
  ['a drawn text box', ({ document }) => document.getGraphicController(0)!.addUsualShape('textRect')],
  [
    'a parted cell of a row that stays on one page',
    ({ document, commands, select }) => {
      commands.table();
      select(0, 0, 0);
      // Takes the first table in the document, which is the one just made, as the text had none.
      const table = document.Content.find((one) => one.IsTable()) as CTable;
      document.edit(0, () => table.Content[0]!.SetCantSplit(true));
      document.EditTable('SplitTableCells', 1, 2);
    },
  ],
])('others save %s as who has made it does', async (_what, add) => {
  const [a, b] = [await join('a', body), await join('b', body)];
  a.select(0, 0, 0);
  add(a);
  new Session().settle([a, b]);
  expect(b.binary === a.binary).toBe(true);
});

test('two who begin to write in the same empty shape at once both find their words there', async () => {
  const shape = '<w:r><w:pict><v:rect style="width:60pt;height:30pt"/></w:pict></w:r>';
  const file = p('one').replace('<w:r>', `${shape}<w:r>`);
  const members = [await join('a', file), await join('b', file)] as const;
  const session = new Session();
  const before = members[0].binary;
  // The shape in the file has no text of its own. Typing into it has to make one first, and here
  // both do so at once, so the two must end up as one with both lines in it.
  for (const { document, commands, name } of members) {
    document.GetAllDrawingObjects()[0]!.SelectAsDrawing();
    commands.type(name.repeat(3));
  }
  session.settle(members);
  const texts = members.map(({ document }) =>
    document.getParagraphsOfAllTexts({ All: true }).map((paragraph) => paragraph.GetText().trim()),
  );
  expect(texts).toEqual(Array(2).fill(['aaa', 'bbb', 'one']));
  // Each member undoes twice, in turn and with a settling after each. At the end even the text
  // area must be gone, as the file has to be the same as before to the last byte.
  for (const { commands } of [...members, ...members]) {
    commands.undo();
    session.settle(members);
  }
  expect(members.map(({ binary }) => binary === before)).toEqual([true, true]);
});

test('who has selected several notes goes on with others when one of these is taken back', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  for (const place of [1, 0]) {
    a.select(place, 3, 0);
    a.commands.note();
  }
  session.settle([a, b]);
  // The selection covers both notes when one of them goes with the next undo. What comes in from b
  // after that has to be merged though part of the selection is gone.
  a.document.Footnotes.SelectAll();
  b.select(2, 0, 0);
  b.commands.type('X');
  session.settle([a, b]);
  a.commands.undo();
  b.commands.type('Y');
  session.settle([a, b]);
  expect(a.text).toBe(b.text);
  expect(a.text).toMatch(/XYten/);
});

/**
 * Ends in the name of the last property, and the value is added for each shape. The lefts of 0, 50
 * and 100 leave a gap of 20 between shapes that are 30 wide.
 */
const place = 'position:absolute;width:30pt;height:20pt;margin-left';
const shapes = [0, 50, 100]
  .map((left) => `<w:p><w:r><w:pict><v:rect style="${place}:${left}pt"/></w:pict></w:r></w:p>`)
  .join('');
// Each case is what the second member does after grouping and before anything is settled. The
// number says how many single drawings this adds to the result.
test.each<[string, (members: Member[], session: Session) => Promise<void> | void, added?: number]>([
  ['one of them with a third', () => {}],
  [
    'one groups his group with a new shape',
    ([, { document }]) => {
      document.getGraphicController(0)!.addUsualShape('rect');
      document.SelectDrawings(document.GetAllDrawingObjects());
      document.getGraphicController(0)!.createGroup();
    },
    1,
  ],
  [
    'one turns the group and takes it apart again',
    ([, { document }]) => {
      const controller = document.getGraphicController(0)!;
      controller.flipDrawings(true);
      controller.unGroup();
    },
  ],
  [
    'one opens the page anew',
    async (members, session) => {
      // Leaving gives back a function that takes the member who comes in his place. The array is
      // changed as well, so that the settling and the checks below use the new one.
      const goOn = session.leave(members[1]!);
      members[1] = await join('d', shapes);
      goOn(members[1]);
    },
  ],
])('drawings that two group at the same moment are there once: %s', async (_, goOn, added = 0) => {
  const members = [await join('a', shapes), await join('b', shapes)];
  for (const [index, { document }] of members.entries()) {
    // The first member leaves out the first shape and groups the other two, while the second takes
    // all three. The groups thus share two shapes and differ in one.
    document.SelectDrawings(document.GetAllDrawingObjects().slice(1 - index));
    document.getGraphicController(0)!.createGroup();
  }
  const session = new Session();
  await goOn(members, session);
  session.settle(members);
  const sizes = members.map(({ document }) => document.GetAllDrawingObjects().map((one) => one.getLeaves().length));
  // The group of the first member stands with its two shapes, and the third shape is single again.
  // A shape that the second had added stays, too, but also single, so that case gives 1, 1 and 2.
  const expected = [...Array<number>(added).fill(1), 1, 2];
  expect(sizes.map((each) => each.sort())).toEqual([expected, expected]);
  expect(members[0]!.binary === members[1]!.binary).toBe(true);
});

test('drawings stay in the group of another, though who has grouped them, too, takes that apart at that moment', async () => {
  const members = [await join('a', shapes), await join('b', shapes)] as const;
  for (const { document } of members) {
    document.SelectDrawings(document.GetAllDrawingObjects());
    document.getGraphicController(0)!.createGroup();
  }
  // It goes to the line that is there.
  for (const down of [12, -20, -20]) members[1].document.getGraphicController(0)!.moveSelectedObjects(0, down);
  // b takes apart a group that will give way to that of a in any case. His ungrouping is meant for
  // his own group and must not reach the other one, though it has the same three shapes.
  members[1].document.getGraphicController(0)!.unGroup();
  new Session().settle(members);
  for (const { document } of members)
    expect(document.GetAllDrawingObjects().map((one) => one.getLeaves().length)).toEqual([3]);
});

test('a group that has given way to that of another stays away, whatever is taken back that was done at that moment', async () => {
  const members = [await join('a', shapes), await join('b', shapes)] as const;
  const [a, b] = members;
  const session = new Session();
  for (const { document } of members) {
    document.SelectDrawings(document.GetAllDrawingObjects());
    document.getGraphicController(0)!.createGroup();
  }
  // b writes first, on top of his own group, and that is when the two groups meet. The undo below
  // takes back this typing, and his group must not return with it.
  for (const { commands, select } of [b, a]) {
    select(0, 0, 0);
    commands.type('X');
    session.settle(members);
  }
  b.commands.undo();
  session.settle(members);
  expect(members.map(({ document }) => document.GetAllDrawingObjects().length)).toEqual([1, 1]);
});

test('an equation that somebody has taken out again stays away, and he writes on there, though another joins the line to the one before', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  b.select(1, 1, 0);
  b.document.edit(0, () => void b.document.AddParaMath(0));
  b.select(1, 3, 3);
  b.commands.remove(1);
  // Starts at the end of the first line, which has 23 characters, and takes the line end with "si"
  // from the next. Together with what b has removed, nothing is left of "six", and the lines are
  // joined.
  a.select(0, 23, 3);
  a.commands.type('X');
  session.take(a);
  // b hears of the joined line before he goes on typing. His cursor was where the equation had
  // been, and its place is now behind the X, which gives "fiveXY".
  session.tell(b);
  b.commands.type('Y');
  session.settle([a, b]);
  expect([a, b].map(({ document }) => document.GetAllContentControls().length)).toEqual([0, 0]);
  const text = 'one two three four fiveXY seven eight nine/ten eleven/twelve';
  expect([a.text, b.text].map((one) => one.replaceAll('|', ''))).toEqual([text, text]);
});

test('what somebody writes behind his comment stays together while one moves the line and another replaces it', async () => {
  const members = [await join('a', body), await join('b', body), await join('c', body)] as const;
  const [a, b, c] = members;
  const session = new Session();
  a.select(2, 10, 0);
  a.commands.comment();
  a.commands.type('X');
  // Takes the end of the third line and the "t" of "twelve", and drops them behind the "t" of
  // "ten". This moves the line end past which a is writing.
  c.select(2, 10, 2);
  const Paragraph = c.document.Content[2] as Paragraph;
  c.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(1) }, false);
  session.take(c);
  a.select(2, 12, 0);
  a.commands.type('Y');
  // Reaches from the end of the second line over the third to the first letter of "twelve". The
  // changes of c have already been taken, so the line end and the "t" that he moved outlast this.
  b.select(1, 20, 13);
  b.commands.type('Z');
  session.take(b);
  session.settle(members);
  const text = 'one two three four five/six seven eight nineZ/tXYwelve';
  expect(members.map((one) => one.text.replaceAll('|', ''))).toEqual([text, text, text]);
});

test('rows and columns that two change at the same moment: every row covers the grid, and undo brings the table back', async () => {
  const rowOf = (letters: string): string =>
    `<w:tr>${Array.from(letters, (letter) => `<w:tc>${p(letter)}</w:tc>`).join('')}</w:tr>`;
  const column = '<w:gridCol w:w="2000"/>';
  const table = `<w:tbl><w:tblGrid>${column.repeat(3)}</w:tblGrid>${['abc', 'def', 'ghi'].map(rowOf).join('')}</w:tbl>`;
  const [a, b] = [await join('a', p('x') + table + p('y')), await join('b', p('x') + table + p('y'))];
  const before = a.binary;
  const session = new Session();
  const pairs = [
    ['AddTableRow', 'AddTableColumn'],
    ['AddTableColumn', 'AddTableRow'],
    ['AddTableColumn', 'AddTableColumn'],
    ['RemoveTableColumn', 'AddTableRow'],
    ['RemoveTableColumn', 'AddTableColumn'],
  ] as const;
  for (const pair of pairs) {
    for (const [index, member] of [a, b].entries()) {
      // With x as paragraph 0 and nine cells after it, 5 is the "e" in the middle. Each change
      // thus has rows and columns on both sides of it.
      member.select(5, 0, 0);
      member.document.EditTable(pair[index]!);
    }
    session.settle([a, b]);
    const [made] = a.document.GetAllTables();
    // Adds up the spans and not the cells, since a cell may cover several columns. If all rows
    // cover the grid, the set has one number, the length of the grid; the pair is compared along
    // with it so that a failure names the case.
    const columns = made!.Content.map(({ Content }) => Content.reduce((sum, cell) => sum + cell.GetGridSpan(), 0));
    expect([pair, new Set(columns)]).toEqual([pair, new Set([made!.TableGrid.length])]);
    expect(a.binary === b.binary).toBe(true);
    for (const member of [a, b]) {
      member.commands.undo();
      session.settle([a, b]);
    }
    // The next pair starts from this table, so each has to leave it exactly as it was.
    expect([pair, a.binary === before]).toEqual([pair, true]);
  }
});

const twoRows = (() => {
  const rowOf = (texts: readonly string[]): string =>
    `<w:tr>${texts.map((text) => `<w:tc>${p(text)}</w:tc>`).join('')}</w:tr>`;
  const grid = `<w:tblGrid>${'<w:gridCol w:w="2000"/>'.repeat(2)}</w:tblGrid>`;
  return `${p('x')}<w:tbl>${grid}${rowOf(['jk', 'lm'])}${rowOf(['no', 'pq'])}</w:tbl>${p('y')}`;
})();

test('a row that somebody fills while another removes a column keeps its words, and the other rows get as many cells', async () => {
  const [a, b] = [await join('a', twoRows), await join('b', twoRows)];
  const session = new Session();
  a.select(2, 0, 0);
  a.document.EditTable('RemoveTableColumn');
  b.select(1, 0, 0);
  b.document.EditTable('AddTableRow');
  for (const [at, text] of ['X', 'Y'].entries()) {
    // The new row is below the first, so its cells are paragraphs 3 and 4. Writing in both of them
    // also fills the column that a removes.
    b.select(3 + at, 0, 0);
    b.commands.type(text);
  }
  session.take(a);
  session.settle([a, b]);
  const rowsOf = ({ document }: Member): string[][] =>
    document.GetAllTables()[0]!.Content.map(({ Content }) => Content.map((cell) => cell.Content.GetText().trim()));
  // The column has to stay for the Y, so the other rows need a cell there, too. Theirs are empty,
  // as "lm" and "pq" went with the removal.
  const rows = [
    ['jk', ''],
    ['X', 'Y'],
    ['no', ''],
  ];
  expect([a, b].map(rowsOf)).toEqual([rows, rows]);
});

test('what somebody has typed in a table stays when his removal of another row gives way', async () => {
  const [a, b] = [await join('a', twoRows), await join('b', twoRows)];
  const session = new Session();
  a.select(2, 2, 5);
  a.document.SetLocalTrackRevisions(true);
  b.select(1, 3, 1);
  const Paragraph = b.document.GetAllParagraphs({ All: true })[2]!;
  b.document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(4) }, false);
  b.select(5, 13, 0);
  b.commands.type('X');
  a.commands.enter();
  for (const [member, offset] of [
    [a, 1],
    [b, 13],
  ] as const) {
    member.select(2, offset, 0);
    member.document.EditTable('RemoveTableRow');
  }
  session.take(a);
  session.settle([a, b]);
  // Looks for no more than "pqX": whatever becomes of the two row removals, what b has typed
  // behind "pq" may not be lost for either member.
  expect([a, b].map(({ text }) => text.includes('pqX'))).toEqual([true, true]);
});

test.each([
  [0, 1],
  [1, 0],
])('text in a new row stays in its column while another adds one: %i merges first', async (first, second) => {
  const rowOf = (letters: string): string =>
    `<w:tr>${Array.from(letters, (letter) => `<w:tc>${p(letter)}</w:tc>`).join('')}</w:tr>`;
  const grid = `<w:tblGrid>${'<w:gridCol w:w="2000"/>'.repeat(3)}</w:tblGrid>`;
  const body = `<w:tbl>${grid}${['abc', 'def'].map(rowOf).join('')}</w:tbl>${p('y')}`;
  const members = [await join('a', body), await join('b', body)] as const;
  const [a, b] = members;
  const session = new Session();
  a.select(0, 0, 0);
  a.document.EditTable('AddTableRow');
  for (const [index, letter] of ['X', 'Y', 'Z'].entries()) {
    a.select(3 + index, 0, 0);
    a.commands.type(letter);
  }
  b.select(0, 0, 0);
  b.document.EditTable('AddTableColumn');
  // Both changes are taken before anybody hears of them, in the order of the case, so the column
  // is merged into the new row or the row into the wider table.
  for (const index of [first, second]) session.take(members[index]!);
  session.settle([...members]);
  const rows = members.map(({ document }) =>
    document.GetAllTables()[0]!.Content.map(({ Content }) => Content.map((cell) => cell.Content.GetText().trim())),
  );
  // The new column comes behind the first one in all rows. The row that b did not know gets an
  // empty cell there as well, or Y and Z would stand one column too far left.
  const expected = [
    ['a', '', 'b', 'c'],
    ['X', '', 'Y', 'Z'],
    ['d', '', 'e', 'f'],
  ];
  expect(rows).toEqual([expected, expected]);
});

test('a table has as many cells in each row, though another splits one while a row goes to a new table', async () => {
  const [a, b] = [await join('a', body), await join('b', body)];
  const session = new Session();
  a.select(0, 0, 0);
  a.commands.table();
  session.settle([a, b]);
  // Two columns and one row: the cell becomes two, so the first row has three cells. Meanwhile b
  // moves the second row into a new table and adds another row to it.
  a.document.EditTable('SplitTableCells', 2, 1);
  b.select(3, 0, 0);
  b.document.EditTable('SplitTable');
  b.select(4, 0, 0);
  b.document.EditTable('AddTableRow', true);
  session.take(b);
  session.settle([a, b]);
  const rowsOf = ({ document }: Member): number[][][] =>
    document
      .GetAllTables({ All: true })
      .map((table) => table.Content.map(({ Content }) => Content.map((cell) => cell.GetGridSpan())));
  // The split belongs to the first row alone. The rows in the new table keep two cells of span 1,
  // though the grid they came from has been made finer.
  const rows = [
    [[1, 1, 1]],
    [
      [1, 1],
      [1, 1],
    ],
  ];
  expect([rowsOf(a), rowsOf(b)]).toEqual([rows, rows]);
  expect(a.told).not.toContain('kwe_onOverruled');
});

/**
 * A place gives paragraph, offset and length for the selection. With null the member goes on where
 * his cursor is.
 */
type Step = readonly [Member, Place: readonly [number, number, number] | null, work: (member: Member) => unknown];

/** Everybody works without hearing of the others, and then takes all of it back in turn. */
function doAndTakeBack(session: Session, members: readonly Member[], steps: readonly Step[]): void {
  for (const [member, place, work] of steps) {
    if (place) member.select(...place);
    work(member);
  }
  session.settle(members);
  // The members undo in turn, and after every second undo all is settled, so two undos by
  // different members meet each time. The limit of 50 ends the loop if somebody could undo for
  // ever; a member with nothing left is still called when it is his turn.
  for (let count = 0; members.some(({ shared }) => shared.Can_Undo()) && count < 50; count++) {
    members[count % members.length]!.commands.undo();
    if (count % 2) session.settle(members);
  }
  session.settle(members);
}

test('a line that somebody has written in stays when he takes that back while another brings the line back', async () => {
  const text = p('abc def ghi jkl') + p('mno pqr stu') + p('vwx') + p('yzA BCD');
  const members = [await join('a', text), await join('b', text), await join('c', text)] as const;
  const [a, b, c] = members;
  const session = new Session();
  const write =
    (words: string): Step[2] =>
    ({ commands }) =>
      commands.type(words);
  const resize: Step[2] = ({ commands }) => commands.look({ FontSize: 8 });
  // The places are looked up in the copy of the member in question, which has his own changes so
  // far but not those of the others. The step that takes the changes of b in between puts his
  // first words ahead of all the rest.
  const steps: readonly Step[] = [
    [c, [3, 5, 0], resize],
    [a, null, ({ commands }) => commands.remove(-1)],
    [b, [0, 8, 0], write('12')],
    [a, [4, 4, 0], resize],
    [a, null, ({ commands }) => commands.comment()],
    [c, [6, 3, 0], write('34')],
    [b, null, (member) => session.take(member)],
    [a, [1, 1, 7], ({ commands }) => commands.enter()],
    [c, [5, 8, 0], write('5678')],
    [c, [7, 10, 2], ({ commands }) => commands.remove(1)],
    [c, null, write('XYZ')],
    [
      a,
      [3, 13, 3],
      ({ document }) => {
        const Paragraph = document.GetAllParagraphs({ All: true })[2]!;
        document.dropSelectedText({ Paragraph, ContentPos: Paragraph.placeAtDistance(2) }, false);
      },
    ],
    [a, [4, 3, 6], ({ commands }) => commands.remove(1)],
    [
      c,
      null,
      ({ document }) =>
        document.AddDateTime({
          get_Lang: () => null,
          get_Update: () => true,
          get_Format: () => 'yyyy',
          get_String: () => '2000',
        }),
    ],
  ];
  doAndTakeBack(session, members, steps);
  expect(members.map((member) => member.text.replaceAll('|', ''))).toEqual(
    Array(3).fill('abc def ghi jkl/mno pqr stu/vwx/yzA BCD'),
  );
});

test('a line that only keeps a table from standing last goes with that, though undo has made it', async () => {
  const text = p('abc def ghi jkl') + p('mno pqr stu') + p('vwx') + p('yzA BCD');
  const members = [await join('a', text), await join('b', text), await join('c', text)] as const;
  const [a, b, c] = members;
  const before = a.text;
  const session = new Session();
  const type = ({ commands }: Member): unknown => commands.type('XYZ');
  const enter = ({ commands }: Member): unknown => commands.enter();
  // Writing, new lines, removals, a note and a table by c are mixed, so that the lines around the
  // table are made and taken back by different people in the end.
  const steps: readonly Step[] = [
    [b, [2, 1, 0], type],
    [c, null, type],
    [c, [3, 10, 0], type],
    [a, [6, 3, 4], type],
    [c, [1, 3, 0], ({ commands }) => commands.table()],
    [a, [7, 3, 0], enter],
    [c, null, type],
    [b, [3, 5, 1], ({ commands }) => commands.remove(1)],
    [a, [2, 4, 7], enter],
    [b, [6, 5, 0], type],
    [b, [5, 3, 0], ({ commands }) => commands.look({ FontSize: 12 })],
    [c, [5, 3, 0], enter],
    [c, null, type],
    [b, [1, 0, 5], type],
    [b, [4, 11, 2], ({ commands }) => commands.note()],
  ];
  doAndTakeBack(session, members, steps);
  // How a text is parted into runs says nothing.
  expect(members.map((member) => member.text.replaceAll('|', ''))).toEqual(Array(3).fill(before));
});

/** A column with three numbers and their sum, which somebody else has open, too. Older forms have the formula in their settings. */
async function joinWithSum(isOfForm = false) {
  const sign = (kind: string, data = ''): string => `<w:r><w:fldChar w:fldCharType="${kind}">${data}</w:fldChar></w:r>`;
  // In a form the formula stands in the default value of the field, and the code of the field is
  // just FORMTEXT. In the other case the code is the formula itself.
  const input = '<w:textInput><w:type w:val="calculated"/><w:default w:val="=SUM(A1:A3)"/></w:textInput>';
  const begin = sign('begin', isOfForm ? `<w:ffData><w:enabled/>${input}</w:ffData>` : '');
  const code = isOfForm ? 'FORMTEXT' : '=SUM(A1:A3)';
  const sum = `<w:p>${begin}<w:r><w:instrText>${code}</w:instrText></w:r>${sign('separate')}<w:r><w:t>6</w:t></w:r>${sign('end')}</w:p>`;
  const rows = [p('1'), p('2'), p('3'), sum].map((text) => `<w:tr><w:tc>${text}</w:tc></w:tr>`).join('');
  const start = `<w:tbl><w:tblGrid><w:gridCol/></w:tblGrid>${rows}</w:tbl>${p('end')}`;
  const members = [await join('a', start), await join('b', start)] as const;
  const session = new Session();
  // Settles, recalculates and then reads the formulas of each member. The one in the settings of a
  // form comes first, and where there is none the code of the field is used.
  const codes = (): string[][] => {
    session.settle([...members]);
    return members.map(({ document }) => {
      document.RecalculateAllAtOnce(true);
      return document.getAllFields().map((field) => field.calculationOfForm() ?? field.codeInBraces());
    });
  };
  // The table comes first and has one column, so the number of a row is also that of its
  // paragraph. The flag puts the new row above the selected one.
  const editRow = (who: 0 | 1, row: number, isRemoval = false): void => {
    const { document, select } = members[who];
    select(row, 0, 0);
    if (isRemoval) document.EditTable('RemoveTableRow');
    else document.EditTable('AddTableRow', true);
  };
  return { members, codes, editRow, session };
}

// The formula starts as A1:A3. Two rows above the first push both ends down by two, to A3:A5. If
// the second one goes above the third row, it lies within the range, so the start moves by one and
// the end by two: A2:A5.
test.each([
  [0, 0, '=SUM(A3:A5)', false],
  [0, 0, '=SUM(A3:A5)', true],
  [0, 2, '=SUM(A2:A5)', false],
])(
  'formulas name the same cells when two people put rows above them at the same time: %i, %i',
  async (one, other, code, isOfForm) => {
    const { members, codes, editRow } = await joinWithSum(isOfForm);
    editRow(0, one);
    editRow(1, other);
    expect(codes()).toEqual([[code], [code]]);
    members[0].commands.undo();
    codes();
    members[0].commands.redo();
    // The new cells are empty, so the sum is still 6 after undo and redo.
    expect([codes(), members[1].text.endsWith('/6/end')]).toEqual([[[code], [code]], true]);
  },
);

test('formulas name the same cells when somebody takes back among others’ rows what he has done', async () => {
  const { members, codes, editRow } = await joinWithSum();
  editRow(0, 2, true);
  editRow(1, 0);
  // Without its third row the range is A1:A2, and the row that b adds on top makes it A2:A3. The
  // undo by a brings the third row back into it, A2:A4, and that by b takes away the row on top.
  expect(codes()).toEqual([['=SUM(A2:A3)'], ['=SUM(A2:A3)']]);
  members[0].commands.undo();
  expect(codes()).toEqual([['=SUM(A2:A4)'], ['=SUM(A2:A4)']]);
  members[1].commands.undo();
  expect(codes()).toEqual([['=SUM(A1:A3)'], ['=SUM(A1:A3)']]);
});

test.each([0, 1] as const)(
  'a new formula names the same cells though another has put a row above them at that moment: %i is first',
  async (first) => {
    const { members, codes, editRow, session } = await joinWithSum();
    editRow(0, 0);
    members[1].select(3, 0, 0);
    // The new formula goes into the line of the old one and is written for the rows as b sees
    // them. With the row of a on top, A2:A3 has to become A3:A4, whichever of the two is taken
    // first.
    members[1].document.AddFieldWithInstruction('=SUM(A2:A3)');
    session.take(members[first]);
    const all = ['=SUM(A2:A4)', '=SUM(A3:A4)'];
    expect(codes().map((one) => one.toSorted())).toEqual([all, all]);
  },
);

test('a formula that comes back with its row names the same cells, below the rows that others have added', async () => {
  const { members, codes, editRow } = await joinWithSum();
  editRow(0, 3, true);
  expect(codes()).toEqual([[], []]);
  // The formula is not in the table while this row is added, so there is nothing to adjust at this
  // point. When it comes back it must catch up: A1:A3 becomes A2:A4.
  editRow(1, 0);
  expect(codes()).toEqual([[], []]);
  members[0].commands.undo();
  expect(codes()).toEqual([['=SUM(A2:A4)'], ['=SUM(A2:A4)']]);
});

test('two formulas that two people write into the same line, with rows of their own, both keep their cells', async () => {
  const { members, codes, editRow } = await joinWithSum();
  for (const who of [0, 1] as const) {
    members[who].select(0, 0, 0);
    // The first member writes =A2 and the second =A3, both into the first row. Then the first puts
    // a row above this row and the second one above the next.
    members[who].document.AddFieldWithInstruction(`=A${who + 2}`);
    editRow(who, who);
  }
  // The old second row has both new rows above it and is now the fourth, and the old third row the
  // fifth. The sum starts one lower and ends two lower. Sorting makes the order of the fields
  // irrelevant.
  const all = ['=A4', '=A5', '=SUM(A2:A5)'];
  expect(codes().map((one) => one.toSorted())).toEqual([all, all]);
});

test.each([
  ['a form', true],
  ['a table', false],
])(
  'the total of %s is right though two people fill it in at the same time, and one takes that back',
  async (_, isForm) => {
    const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
    const total = `<w:p>${sign('begin')}<w:r><w:instrText>=SUM(ABOVE)</w:instrText></w:r>${sign('separate')}<w:r><w:t>3</w:t></w:r>${sign('end')}</w:p>`;
    const control = `<w:p><w:sdt><w:sdtPr><w:text/></w:sdtPr><w:sdtContent><w:r><w:t>1</w:t></w:r></w:sdtContent></w:sdt></w:p>`;
    const rows = [control, control, control, total].map((text) => `<w:tr><w:tc>${text}</w:tc></w:tr>`).join('');
    const start = `<w:tbl><w:tblGrid><w:gridCol/></w:tblGrid>${rows}</w:tbl>${p('end')}`;
    const [a, b] = [await join('a', start), await join('b', start)];
    const session = new Session();
    const fillIn = ({ document }: Member, index: number, text: string): void => {
      document.GetAllContentControls()[index]!.SelectContentControl();
      document.EnterText(text);
    };
    const texts = (): string[] => {
      session.settle([a, b]);
      return [a.text, b.text];
    };
    for (const { document } of [a, b]) document.setFilling(isForm);
    fillIn(a, 0, '10');
    expect(texts()).toEqual(Array(2).fill('10/1/1/12/end'));
    fillIn(a, 1, '20');
    // On his own a gets 10+20+1=31 and b 10+1+30=41. Neither is right for the merged table, so the
    // total has to be worked out anew, to 60.
    fillIn(b, 2, '30');
    expect(texts()).toEqual(Array(2).fill('10/20/30/60/end'));
    a.commands.undo();
    // The undo restores the 1 in the second field and leaves the 30 of b alone, so the total is
    // 10+1+30=41.
    expect(texts()).toEqual(Array(2).fill('10/1/30/41/end'));
  },
);

test.each(['first', 'last'])(
  'references are right though another adds a clause at the same time, heard of %s, and takes it back',
  async (turn) => {
    const start = p('one') + p('two') + p('see') + p('end');
    const [a, b] = [await join('a', start), await join('b', start)];
    const session = new Session();
    const texts = (): string[] => {
      // The order of the list decides whose changes are heard of first.
      session.settle(turn === 'first' ? [a, b] : [b, a]);
      for (const { document } of [a, b]) document.RecalculateAllAtOnce();
      return [a.text, b.text];
    };
    a.select(0, 0, 5);
    a.commands.list('number');
    texts();
    b.select(2, 3, 0);
    // Refers to the paragraph "two", and the number shown is its place in the list. It has to
    // follow that line wherever new clauses push it.
    b.document.AddRefToParagraph(b.document.GetAllParagraphs({ All: true })[1]!, 2, false, false);
    const addClause = (person: Member): void => {
      person.select(0, 3, 0);
      person.commands.enter();
    };
    addClause(a);
    expect(texts()).toEqual(Array(2).fill('one//two/see|3/end'));
    addClause(a);
    addClause(b);
    // Three empty clauses now stand between "one" and "two": one from before and one from each
    // member. "two" is the fifth, and after the undo the fourth.
    expect(texts()).toEqual(Array(2).fill('one////two/see|5/end'));
    a.commands.undo();
    expect(texts()).toEqual(Array(2).fill('one///two/see|4/end'));
  },
);

test('a reference to a note is right though two add notes above it at the same time, and one takes his back', async () => {
  const start = p('one') + p('two') + p('see');
  const [a, b] = [await join('a', start), await join('b', start)];
  const session = new Session();
  const addNote = ({ document }: Member): void => {
    // A new note leaves the cursor in the notes, so that has to be ended before the next one is
    // put at the start of the main text.
    document.EndFootnotesEditing();
    document.MoveCursorToStartOfDocument();
    document.AddFootnote();
  };
  b.select(1, 3, 0);
  const note = b.document.AddFootnote()!;
  b.document.EndFootnotesEditing();
  b.select(2, 3, 0);
  b.document.AddNoteRefToParagraph(note.GetFirstParagraph()!, 8);
  session.settle([a, b]);
  expect([a.text, b.text]).toEqual(Array(2).fill('one/two/see|1'));
  addNote(a);
  addNote(b);
  session.settle([a, b]);
  // Both new notes stand before the one in "two", which becomes the third. When a takes his back
  // it is the second.
  expect([a.text, b.text]).toEqual(Array(2).fill('one/two/see|3'));
  a.commands.undo();
  session.settle([a, b]);
  expect([a.text, b.text]).toEqual(Array(2).fill('one/two/see|2'));
});

test('a reference is right though one adds a clause while another goes on in the line of that which it names', async () => {
  const start = p('one') + p('two') + p('see') + p('end');
  const [a, b] = [await join('a', start), await join('b', start)];
  const session = new Session();
  a.select(0, 0, 5);
  a.commands.list('number');
  session.settle([a, b]);
  b.select(2, 3, 0);
  b.document.AddRefToParagraph(b.document.GetAllParagraphs({ All: true })[1]!, 2, false, false);
  session.settle([a, b]);
  a.select(0, 3, 0);
  a.commands.enter();
  b.select(1, 3, 0);
  // Both new lines are made in front of "two", so the line is parted before its first letter. The
  // reference must go along with the word and not stay with the empty line above.
  b.document.MoveCursorToStartOfLine();
  b.commands.enter();
  b.commands.enter();
  session.settle([a, b]);
  // One empty clause comes from a and two from b, so "two" is the fifth.
  expect([a.text, b.text]).toEqual(Array(2).fill('one////two/see|5/end'));
});

test('rows that one moves stand in their new place for all, with what another writes beside them meanwhile', async () => {
  const row = (text: string): string => `<w:tr>${[text, '1'].map((one) => `<w:tc>${p(one)}</w:tc>`).join('')}</w:tr>`;
  const text = `<w:tbl><w:tblGrid><w:gridCol w:w="2000"/><w:gridCol w:w="2000"/></w:tblGrid>${['a', 'b', 'c'].map(row).join('')}</w:tbl>${p('')}`;
  const [a, b] = [await join('a', text), await join('b', text)];
  const session = new Session();
  const { document } = a;
  const table = document.Content[0] as CTable;
  // Row 2 is the third one, and the range covers both of its cells, so the row is taken as a
  // whole.
  table.SelectRange(0, 2, 1, 2);
  table.Document_SetThisElementCurrent(false);
  // The content is fetched while the row is still there, as the cut comes next, and it is marked
  // as cut so that inserting it counts as a move.
  const copied = Object.assign(document.GetSelectedContent(), { IsCut: true });
  a.commands.cut();
  a.select(1, 0, 0);
  const Paragraph = document.GetCurrentParagraph(true)!;
  document.edit(0, () => copied.Insert({ Paragraph, ContentPos: Paragraph.Get_StartPos() }));
  b.select(2, 1, 0);
  b.commands.type('X');
  session.take(a);
  session.settle([a, b]);
  // The row with c stands above the first, and the X is still behind the b, though its row has
  // moved down by one for b.
  expect([a.text, a.binary === b.binary]).toEqual(['c/1/a/1/bX/1/', true]);
  // Two rounds, one for each letter of the string: the insertion and then the cut are taken back.
  for (const _ of 'ab') a.commands.undo();
  session.settle([a, b]);
  expect([a.text, a.binary === b.binary]).toEqual(['a/1/bX/1/c/1/', true]);
});
