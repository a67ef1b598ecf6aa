/*
 * Checks bookmarks, comments, permission ranges and moves as marks among the items of a paragraph.
 * Documents come from short texts or from strings of WordprocessingML, get changed, often within
 * an action, and are then asked what their managers still know. Undo is part of many cases, so the
 * global history has to belong to the document at hand, and several cases set one of their own for
 * that. A few cases need no document: they feed a manager directly or send an object through
 * binary memory and back.
 */
import { beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { documentOf, edit, shown, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, run } from '../../../tests/openedDocument.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import { ProtectionEdit } from '../../common/base/codes/binary/documentBinary.ts';
import { setEditor, setHistory } from '../../common/base/globals.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import type { EditorApi } from '../../common/base/services.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import { commentsApi, dataOf as dataOfRecord, recordOfComment, ShownComments } from '../api/review/commentsApi.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CBookmarksManager } from './CBookmarksManager.ts';
import { CComment } from './CComment.ts';
import { CCommentData } from './CCommentData.ts';
import { CComments } from './CComments.ts';
import { CParagraphBookmark } from './CParagraphBookmark.ts';
import { ParaComment } from './ParaComment.ts';
import { ParagraphPermStart } from './permissionMarks.ts';

beforeAll(useFontPack);
// The history is global and cases replace it, so it is set up before each one; the fonts are
// loaded once for all.
beforeEach(useHistory);

describe('bookmarks', () => {
  // Builds a manager over a host that hands it the given marks. The manager asks for them through
  // UpdateBookmarks, and the host brackets them with the same begin and end calls as the document
  // does.
  const collect = (...marks: CParagraphBookmark[]): CBookmarksManager => {
    const manager = new CBookmarksManager({
      UpdateBookmarks(self) {
        self.BeginCollectingProcess();
        for (const mark of marks) self.ProcessBookmarkChar(mark);
        self.EndCollectingProcess();
      },
    });
    manager.Update();
    return manager;
  };
  const start = (id: string, name = id): CParagraphBookmark => new CParagraphBookmark(true, id, name);
  // An end mark is tied to its start by the id alone; the name belongs to the start.
  const end = (id: string): CParagraphBookmark => new CParagraphBookmark(false, id);

  it('are pairs; marks without a partner are out of use', () => {
    // Only the first start and the first end with id 1 make a pair. The second start repeats an id
    // that is already open, the end with id 2 has no start, and the start with id 3 has no end, so
    // the count is 1 and the name is 'a'.
    const marks = [start('1', 'a'), start('1', 'b'), end('1'), end('2'), start('3', 'c')];
    const manager = collect(...marks);
    expect([manager.GetCount(), manager.GetName(0)]).toEqual([1, 'a']);
    expect(marks.map((mark) => mark.IsUse())).toEqual([true, false, true, false, false]);
  });

  it('never get an id or a name twice', () => {
    // The new id is one above the highest, 9, and not above the last one read, 8. Among the names
    // only _Toc42 carries a number, so _Toc43 follows; '_Toc' and '_Refx' do not disturb the
    // count.
    const manager = collect(start('7', '_Toc42'), end('7'), start('9', '_Toc'), end('9'), start('8', '_Refx'));
    expect([manager.GetNewBookmarkId(), manager.GetNewBookmarkNameTOC()]).toEqual(['10', '_Toc43']);
    // Nor one that another document has.
    const names = [manager, manager, collect()].map((one) => one.GetNewBookmarkNameRef());
    // Two names come from one manager that has gained no bookmark in between, and one from an
    // empty manager. All three differ, so the bookmarks present cannot be the only thing a name is
    // made from.
    expect(new Set(names).size).toBe(3);
    expect(names.join()).toMatch(/^_Ref\d+,_Ref\d+,_Ref\d+$/);
  });

  // Leading white space goes, the next ten characters stay, spaces turn into underscores and one
  // underscore is put in front: 'Chapter one' is cut to 'Chapter on' and becomes '_Chapter_on'.
  it.each([
    ['  Chapter one', '_Chapter_on'],
    ['\t12345678901', '_1234567890'],
    ['a b', '_a_b'],
    ['   ', ''],
  ])('of the heading %j are named %j', (text, name) => {
    const document = doc([100, 100], p(text));
    expect(document.BookmarksManager.GetNameForHeadingBookmark(document.Content[0] as Paragraph)).toBe(name);
  });

  // The bookmark opens before the text of the first paragraph and closes behind that of the
  // second, so it spans a paragraph break.
  const marked = (): CDocument =>
    doc(
      [100, 100],
      p('one two', (paragraph) => paragraph.AddToContent(0, start('1', 'here'))),
      p('three four', (paragraph) => paragraph.AddToContent(1, end('1'))),
    );

  it('are selected, and found by a place in them', () => {
    const document = marked();
    document.RecalculateAllAtOnce(true);
    // Names are matched without regard to case: 'HERE' finds 'here'. An unknown name answers
    // false.
    expect(document.BookmarksManager.SelectBookmark('HERE')).toBe(true);
    expect(document.GetSelectedText(false)).toBe('one two\r\nthree four');
    expect(document.BookmarksManager.SelectBookmark('there')).toBe(false);
    document.RemoveSelection();
    document.MoveCursorToStartPos();
    expect(document.BookmarksManager.GetBookmarkByDocPos(document.GetContentPosition())).toBe('here');
  });

  it('leave when their paragraph does', () => {
    const document = marked();
    // Only the start mark leaves with the first paragraph. The end stays behind in the second
    // without a partner, which no longer counts as a bookmark.
    const count = edit(
      () => document.RemoveFromContent(0, 1),
      () => document.BookmarksManager.GetCount(),
    );
    expect(count).toBe(0);
  });
});

describe('marks in an item of a paragraph', () => {
  const link = (items: string): string => `<w:hyperlink w:anchor="x">${items}</w:hyperlink>`;
  const control = (items: string): string =>
    `<w:sdt><w:sdtPr><w:id w:val="5"/></w:sdtPr><w:sdtContent>${items}</w:sdtContent></w:sdt>`;
  // The bookmark encloses the comment range, and both enclose the one letter 'b'. Whatever takes
  // the whole holder away takes all four marks.
  const marked = `<w:bookmarkStart w:id="3" w:name="q"/><w:commentRangeStart w:id="1"/>${run('b')}<w:commentRangeEnd w:id="1"/><w:bookmarkEnd w:id="3"/>`;
  const comments = `<w:comment w:id="1" w:author="Ann"><w:p>${run('here')}</w:p></w:comment>`;
  // The holder is the only item asked for here that is not a run, so it is found by that and not
  // by a fixed index.
  const removeItem = (paragraph: Paragraph): void =>
    paragraph.RemoveFromContent(
      paragraph.Content.findIndex((item) => !item.IsRun()),
      1,
    );
  const removeText = (paragraph: Paragraph): void => {
    // Distances count through the text of the paragraph, into its items too: 'a' lies between 0
    // and 1, the 'b' in the holder between 1 and 2.
    paragraph.selectRange(paragraph.placeAtDistance(1), paragraph.placeAtDistance(2));
    paragraph.Remove(1);
  };

  // The last column is the number of bookmarks and of comments after the removal. With only the
  // text of a control deleted, the bookmark stays and the comment goes.
  it.each([
    ['link goes with it', link, removeItem, [0, 0]],
    ['comment in a control goes with its text', control, removeText, [1, 0]],
  ])('%s', (_name, holder, remove, left) => {
    const document = openDocument(`<w:p>${run('a')}${holder(marked)}</w:p>`, '', undefined, { comments });
    setHistory(new CHistory(document));
    const count = (): number[] => [document.BookmarksManager.GetCount(), document.GetAllComments().length];
    const seen = [count()];
    // This has to run as an action: dropCommentMark ignores marks that go outside one, and
    // comments without text are removed when the action ends.
    document.runAction(0, () => remove(document.Content[0] as Paragraph));
    seen.push(count());
    document.Document_Undo();
    expect([...seen, count()]).toEqual([[1, 1], left, [1, 1]]);
  });

  it.each([
    ['link', link],
    ['control', control],
  ])('a %s has comments, open ranges and moves as other text does', (_name, holder) => {
    const range = `<w:permStart w:id="7" w:edGrp="everyone"/>${marked}<w:permEnd w:id="7"/>`;
    const move = `<w:moveFromRangeStart w:id="8" w:name="m"/>${run('c')}<w:moveFromRangeEnd w:id="8"/>`;
    const document = openDocument(`<w:p>${run('a')}${holder(range + move)}</w:p>`, '', undefined, { comments });
    setHistory(new CHistory(document));
    const paragraph = document.Content[0] as Paragraph;
    // The text reads 'abc' and the marks stand around 'b'. Distance 1 still belongs to the end of
    // 'a', so it is outside; 2 is behind 'b' but before the end marks, so it is inside; 3 is
    // outside again.
    const found = [1, 2, 3].map((distance) => {
      const position = paragraph.placeAtDistance(distance);
      // GetCurrentComments looks at the cursor, so that has to be moved first; permittedAt is
      // given its place.
      paragraph.Set_ParaContentPos(position);
      return [Object.keys(document.GetCurrentComments()).length, document.permittedAt({ paragraph, position }).length];
    });
    const manager = document.GetTrackRevisionsManager();
    manager.CheckElement(paragraph);
    manager.CompleteTrackChanges();
    expect([found, manager.GetElementChanges(paragraph.Id).length]).toEqual([
      [
        [0, 0],
        [1, 1],
        [0, 0],
      ],
      2,
    ]);
    document.SelectAll();
    const copy = document.GetSelectedContent();
    // A copied comment has to become a comment of its own. If the copy shared the record of the
    // first one, the count would stay at 1.
    document.runAction(0, () => copy.Insert({ Paragraph: paragraph, ContentPos: paragraph.Get_EndPos(false) }));
    expect(document.GetAllComments()).toHaveLength(2);
  });
});

// The same deletion runs twice. In an open document the start mark goes with its text; under
// read-only protection it stays, as the range would otherwise be lost as a place to edit.
it.each([
  ['deleted in an open document', ProtectionEdit.none, 0],
  ['deleted where only it may be edited', ProtectionEdit.readOnly, 1],
])('an open range whose text is %s', (_name, protection, left) => {
  const range = `<w:permStart w:id="7" w:edGrp="everyone"/>${run('b')}<w:permEnd w:id="7"/>`;
  const document = openDocument(`<w:p>${run('a')}${range}${run('c')}</w:p>`);
  setHistory(new CHistory(document));
  document.getRestriction = () => protection;
  const paragraph = document.Content[0] as Paragraph;
  // The selection covers 'a', 'b' and 'c', and so reaches over both marks of the range.
  paragraph.selectRange(paragraph.placeAtDistance(0), paragraph.placeAtDistance(3));
  paragraph.Remove(1);
  expect(paragraph.Content.filter((item) => item instanceof ParagraphPermStart)).toHaveLength(left);
});

it.each([[{ id: '5' }], [{ id: '5', colFirst: 1, ed: 'ann@example.org', edGrp: 2 }]])(
  'permission marks travel as %j',
  (fields) => {
    const memory = new CMemory();
    ParagraphPermStart.fromObject(fields).Write_ToBinary2(memory);
    // Only the part of the memory up to the write position holds data.
    const stream = new FT_Stream2(memory.GetData().slice(0, memory.GetCurPosition()));
    // The writer puts a long in front that Read_FromBinary2 does not take itself. Without this
    // step all later fields would be read from the wrong place.
    stream.GetLong();
    const read = new ParagraphPermStart();
    read.Read_FromBinary2(stream);
    expect({ ...fields, ...read, id: read.getRangeId() }).toMatchObject(fields);
  },
);

describe('comments', () => {
  const dataOf = (text: string): CCommentData => Object.assign(new CCommentData(), { m_sText: text });
  const order = (document: CDocument): string[] => document.Comments.m_arrComments.map((one) => one.GetData().m_sText);

  // The caret sign shows the cursor. With nothing selected, AddComment selects the word for a
  // moment and then restores the cursor by its distance in the text, because the new marks shift
  // the positions of items.
  it.each(['one^ two', 'one two^', '^one two'])('leave the cursor in %s where it was', (text) => {
    const document = documentOf(text);
    document.AddComment(dataOf('why'));
    expect(shown(document)).toBe(text);
  });

  it('quote what is selected in a list, without its number', () => {
    const document = documentOf('[two]');
    document.SetList({ Type: 'number' });
    // AddComment asks for the selected text with Numbering off, so the number in front of the item
    // is not quoted.
    expect(document.AddComment(dataOf('why')).GetQuoteText()).toBe('two');
  });

  it('stand on the selection, in the order of the text, and go with undo', () => {
    // Brackets stand for the selection and a slash for a new paragraph.
    const document = documentOf('one [two] three/four');
    const after = edit(
      () => document.AddComment(dataOf('second')),
      () => order(document),
    );
    expect(after).toEqual(['second']);
    const comment = document.Comments.m_arrComments[0]!;
    expect(comment.GetData().m_sQuoteText).toBe('two');
    // The second argument forces a comment on the whole document: it gets no quote and no marks
    // although text is selected, and it is listed after those that stand in the text.
    document.AddComment(dataOf('all'), true);
    document.RemoveSelection();
    document.MoveCursorToStartPos();
    // With the cursor at the start and nothing selected, this one lands on the word 'one'. It is
    // added last but listed first.
    document.AddComment(dataOf('first'));
    expect(order(document)).toEqual(['first', 'second', 'all']);
    // It stands on a word that nobody has selected.
    expect((document.Content[0] as Paragraph).IsSelectionUse()).toBe(false);
    expect([comment.SelectCommentText(), document.GetSelectedText(false)]).toEqual([true, 'two']);
    edit(
      () => document.RemoveComment(comment.Id),
      () => order(document),
    );
    // A comment that has been removed reports -1 as its position.
    expect([order(document), comment.GetPosition()]).toEqual([['first', 'all'], -1]);
  });

  it('are had back in the order in which files have them', () => {
    const document = documentOf('one [two] three');
    for (const text of ['first', 'second']) document.AddComment(dataOf(text));
    const known = (): string[] => Object.keys(document.Comments.GetAllComments());
    const before = known();
    // Holds just what the call below needs of the interface object.
    const api = { commentedDocument: document, shownComments: new ShownComments(), sendEvent: () => undefined };
    commentsApi.kwe_RemoveAllComments.call(api as never, false, false);
    expect(known()).toEqual([]);
    document.Document_Undo();
    // The ids are compared as lists, so having both comments back in another order would fail.
    expect([before.length, known()]).toEqual([2, before]);
  });

  it('follow text that has moved', () => {
    const document = documentOf('one/two/three');
    const comment = (index: number): void => {
      const paragraph = document.Content[index] as Paragraph;
      paragraph.MoveCursorToStartPos();
      // AddComment works on the current paragraph of the document, so moving the cursor within the
      // paragraph is not enough.
      paragraph.Document_SetThisElementCurrent(false);
      document.AddComment(dataOf(paragraph.GetText()));
    };
    comment(0);
    comment(1);
    const [first] = document.Content;
    document.RemoveFromContent(0, 1);
    // The same paragraph object returns, with its marks in it, now between 'two' and 'three'.
    document.AddToContent(1, first!);
    // Adding a comment settles the positions of all of them, which brings the moved one to its new
    // place in the list.
    comment(2);
    expect(order(document).map((text) => text.trim())).toEqual(['two', 'one', 'three']);
  });

  it('begin before they end, also on the mark of a paragraph alone', () => {
    // The first paragraph has text and the second is empty; the loop does not reach 'two'.
    const document = documentOf('one//two');
    for (const index of [0, 1]) {
      const paragraph = document.Content[index] as Paragraph;
      const mark = paragraph.Get_PosByElement(paragraph.GetParaEndRun()!)!;
      // Sets the offset within the last run to 0, just before the paragraph mark. The selection up
      // to the very end then holds that mark and nothing else.
      mark.Update(0, 1);
      paragraph.selectRange(mark, paragraph.Get_EndPos(true));
      paragraph.AddComment({ Id: `comment${index}` });
      const marks = paragraph.Content.filter((item): item is ParaComment => item instanceof ParaComment);
      expect(marks.map((mark) => mark.IsCommentStart())).toEqual([true, false]);
    }
  });

  it('are found by where their text was drawn', () => {
    const comments = new CComments();
    const ids = ['a', 'b'].map((text) => {
      const comment = new CComment(comments, dataOf(text));
      comments.Add(comment);
      return comment.Id;
    });
    // Opens page 0 for drawing. Page 1 gets no such call, and what is added to it below is not
    // found.
    comments.Reset_Drawing(0);
    comments.Add_DrawingRect(10, 10, 5, 5, 0, [ids[0]!]);
    comments.Add_DrawingRect(12, 10, 5, 5, 0, ids);
    comments.Add_DrawingRect(0, 0, 50, 50, 1, ids);
    const texts = (found: CComment[]): string => found.map((one) => one.GetData().m_sText).join('');
    // Point (15, 12) lies in both rectangles and the first one answers; (17, 15) is the far corner
    // of the second, so edges count for points. For an area they do not: one that ends at x = 10
    // only touches the first rectangle, one that ends at 11 overlaps it.
    expect([
      texts(comments.GetByXY(0, 15, 12)),
      texts(comments.GetByXY(0, 17, 15)),
      texts(comments.GetByXY(1, 5, 5)),
      texts(comments.GetByRect(0, 0, 0, 10, 20)),
      texts(comments.GetByRect(0, 0, 0, 11, 20)),
    ]).toEqual(['a', 'ab', '', '', 'a']);
  });

  it('keep to what is left of their text, and go with the last of it', () => {
    const document = documentOf('one/[two/three]/four');
    setHistory(new CHistory(document));
    let comment!: CComment;
    document.runAction(0, () => void (comment = document.AddComment(dataOf('all'))));
    const text = (): string | null => {
      // Clears the stored quote, so that GetQuoteText gives the text between the marks as it is
      // now.
      comment.GetData().SetQuoteText(undefined);
      return document.Comments.Get_ById(comment.Id) && comment.GetQuoteText();
    };
    // Index 1 is 'two' at first. Once that has gone 'three' has moved up to it, and with 'three'
    // the last commented text goes.
    const remove = (): void => document.runAction(0, () => document.RemoveFromContent(1, 1));
    const seen = [text()];
    for (let step = 0; step < 2; step++) {
      remove();
      seen.push(text());
    }
    for (let step = 0; step < 2; step++) document.Document_Undo();
    expect([...seen, text()]).toEqual(['two\nthree', 'three', null, 'two\nthree']);
  });

  it('tell the interface what undo and redo bring and take', () => {
    const heard: string[] = [];
    setEditor({
      sendEvent() {},
      sync_AddComment: (_id: string, data: CCommentData) => void heard.push(`+${data.m_sText}`),
      sync_RemoveComment: () => void heard.push('-'),
    } as unknown as EditorApi);
    const document = documentOf('one [two]');
    setHistory(new CHistory(document));
    let id = '';
    document.runAction(0, () => (id = document.AddComment(dataOf('a')).Id));
    // An edit reaches the interface through sync_AddComment as well, which is why '+b' is heard
    // and no separate kind of event.
    document.runAction(0, () => document.EditComment(id, dataOf('b')));
    document.Document_Undo();
    document.Document_Undo();
    document.Document_Redo();
    // The editor is global. It is taken away before the check, so that a failing one does not
    // leave it to later cases.
    setEditor(null);
    // Adding, editing, undoing the edit, undoing the addition, and redoing the addition, in this
    // order.
    expect(heard).toEqual(['+a', '+b', '+a', '-', '+a']);
  });

  it('come back from the interface with all that it does not know', () => {
    // The initials do not follow from the name, so finding 'AL!' again shows that they were
    // carried over and not worked out anew.
    const before = Object.assign(dataOf('first'), { m_nDurableId: 7, m_sUserName: 'Ann Lee', m_sInitials: 'AL!' });
    const replies = ['x', 'y'].map((text, index) => Object.assign(dataOf(text), { m_nDurableId: 8 + index }));
    for (const one of [before, ...replies]) Object.assign(one, { m_sTime: '60000', m_sQVTime: '60000' });
    before.m_aReplies = replies;
    const record = recordOfComment(new CComment(null, before));
    const [x, y] = record.kwe_getReplies();
    // The second answer is changed, by somebody else.
    y!.kwe_putText('z');
    y!.kwe_putUserName('Bob');
    // The earlier data is passed along because ids and initials are taken from it. The second
    // answer keeps its id 9, but its new author gives it the initials 'B'.
    const { m_aReplies: after, m_sInitials, m_nDurableId } = dataOfRecord(record, before);
    expect([x!.kwe_getText(), m_sInitials, m_nDurableId]).toEqual(['x', 'AL!', 7]);
    expect(after.map((one) => [one.m_sText, one.m_nDurableId, one.m_sInitials])).toEqual([
      ['x', 8, ''],
      ['z', 9, 'B'],
    ]);
  });

  it('are plain objects to scripts', () => {
    const data = new CCommentData();
    data.ReadFromSimpleObject({ Text: 'a', Solved: true, UserId: 'ann', Replies: [{ Text: 'b' }] });
    const again = new CCommentData();
    again.ReadFromSimpleObject(data.ConvertToSimpleObject());
    // Reading over filled data does not reset it: the false Solved leaves the comment solved.
    again.ReadFromSimpleObject({ Text: '', Solved: false });
    expect([again.GetText(), again.IsSolved(), again.m_sUserId, again.m_aReplies[0]!.GetText()]).toEqual([
      'a',
      true,
      '',
      'b',
    ]);
  });

  it('stay the current ones where people go to them, and leave at a tracked change elsewhere', () => {
    const [start, end] = ['Start', 'End'].map((edge) => `<w:commentRange${edge} w:id="1"/>`);
    const added = `<w:ins w:id="5" w:author="B">${run('new ')}</w:ins>`;
    const comments = `<w:comment w:id="1" w:author="A"><w:p>${run('why')}</w:p></w:comment>`;
    const document = openDocument(`<w:p>${added}${start}${run('word')}${end}</w:p>`, '', undefined, { comments });
    setHistory(new CHistory(document));
    const { Comments, TrackRevisionsManager: changes } = document;
    const [id] = Object.keys(Comments.GetAllComments());
    changes.CheckElement(document.Content[0]!);
    changes.CompleteTrackChanges();
    // Puts the cursor at the start of the comment, right behind the inserted text. The change
    // there is selected, yet the comment stays current because it begins at the cursor.
    document.SelectComment(id!, true);
    document.UpdateSelectedReviewChanges();
    expect([changes.GetSelectedChanges().length, Comments.Get_CurrentId()]).toEqual([1, id]);
    // One step left is inside the insertion and away from the comment, so the change stays
    // selected and the comment is let go.
    document.MoveCursorLeft();
    document.UpdateSelectedReviewChanges();
    expect([changes.GetSelectedChanges().length, Comments.Get_CurrentId()]).toEqual([1, null]);
  });

  it('reach co-authors with all that is in them', () => {
    const document = documentOf('[one]');
    const comment = document.AddComment(dataOf('a'));
    comment.GetData().Add_Reply(dataOf('b'));
    const memory = new CMemory();
    comment.Write_ToBinary2(memory);
    const stream = new FT_Stream2(memory.GetData().slice(0, memory.GetCurPosition()));
    stream.GetLong();
    // Starts without a manager or data, so all that is compared below, the answer and the ids of
    // both marks included, has come through the stream.
    const read = new CComment();
    read.Read_FromBinary2(stream);
    expect([read.Id, read.GetData(), read.RangeStart, read.RangeEnd]).toEqual([
      comment.Id,
      comment.GetData(),
      comment.RangeStart,
      comment.RangeEnd,
    ]);
  });
});
