/*
 * Checks tracked changes in text documents from two sides. Markup that is read from a file has to
 * be written again as it was and has to be rejectable, and edits made while TrackRevisions is on
 * have to end, once settled, as the same edits without tracking or as the untouched document.
 * Bodies are WordprocessingML strings put together by small helpers, packed with makeDocx, opened,
 * changed and compared as text after bodyOf or contentOf has removed what may differ. Because the
 * comparison is textual, the order of elements and attributes in the helpers matters. The current
 * editor is global, so tests that set one set it back to null before they compare.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { History, setEditor } from '#pravik/common/base/globals.ts';
import type { EditorApi } from '#pravik/common/base/services.ts';
import { CTableLook } from '#pravik/common/formatting/table/CTableLook.ts';
import { ParaTextPr } from '#pravik/common/formatting/text/ParaTextPr.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import type { Paragraph } from '#pravik/word/paragraph/Paragraph.ts';
import type { CTable } from '#pravik/word/table/CTable.ts';
import { useFontPack } from './fontPack.ts';
import { filesOf, open, save, textOf } from './savedDocument.ts';

// What somebody has tracked is tracked in the saved file, too.

beforeAll(useFontPack);

/** The text of the body, without the last section and without ids that stand for nothing. */
const bodyOf = (document: CDocument): string =>
  textOf(filesOf(document), 'word/document.xml')
    .replace(/^.*<w:body>|<w:sectPr>(?:(?!<w:sectPr>).)*<\/w:body>.*$/gs, '')
    .replace(/(<w:(?:ins|del|moveFrom|moveTo|cell\w+|\w+Change)) w:id="\d+"/g, '$1');

/**
 * The date is fixed so that it can be compared, and there is no w:id, because bodyOf strips the
 * ids of changes from what was saved.
 */
const by = (name: string): string => `w:author="${name}" w:date="2024-05-01T10:00:00Z"`;
/**
 * An empty look leaves out w:rPr altogether instead of writing an empty one. Removed text has to
 * sit in w:delText, which is what the third argument is for.
 */
const r = (text: string, look = '', name = 't'): string =>
  `<w:r>${look && `<w:rPr>${look}</w:rPr>`}<w:${name}>${text}</w:${name}></w:r>`;
/**
 * Unlike in r, the look is the whole w:tcPr element and not only what stands in it.
 */
const cell = (text: string, look = ''): string => `<w:tc>${look}<w:p>${r(text)}</w:p></w:tc>`;
/**
 * The grid has one column, so cases with two cells in a row repeat w:gridCol by a replace. A
 * change goes behind w:tblLook as the last child of w:tblPr, and the look is spelled out with all
 * its flags so that the text matches the saved one.
 */
const table = (rows: string, change = ''): string =>
  `<w:tbl><w:tblPr><w:tblLook w:val="0000" w:firstRow="0" w:lastRow="0" w:firstColumn="0" w:lastColumn="0" w:noHBand="0" w:noVBand="0"/>${change}</w:tblPr><w:tblGrid><w:gridCol w:w="1000"/></w:tblGrid>${rows}</w:tbl>`;

/** The body, whatever runs its text has been cut into. */
const contentOf = (document: CDocument): string =>
  bodyOf(document).replace(/<\/w:t><\/w:r><w:r><w:t(?: xml:space="preserve")?>/g, '');

/**
 * Text may be runs or a whole cell: the element takes its level from where it is put and from what
 * it holds.
 */
const control = (settings: string, text: string): string =>
  `<w:sdt><w:sdtPr>${settings}<w15:appearance w15:val="boundingBox"/></w:sdtPr><w:sdtContent>${text}</w:sdtContent></w:sdt>`;
/**
 * One string serves both as the earlier position inside w:tblPrChange and as the position expected
 * after rejecting, so the two cannot drift apart.
 */
const floating =
  '<w:tblpPr w:horzAnchor="page" w:tblpX="500" w:vertAnchor="text" w:tblpY="20" w:leftFromText="100" w:topFromText="0" w:rightFromText="100" w:bottomFromText="0"/>';
/**
 * Stands behind bodies that would otherwise end with a table, a control or the paragraph that
 * closes a section.
 */
const end = `<w:p>${r('z')}</w:p>`;
/**
 * Only the width varies. A change from 4000 to 2000 therefore shows in w:pgSz alone, and rejecting
 * it has to bring 4000 back. bodyOf cuts off just the last w:sectPr of the body, so sections that
 * end in a paragraph stay in the comparison.
 */
const section = (width: number, change = ''): string =>
  `<w:sectPr><w:type w:val="nextPage"/><w:pgSz w:w="${width}" w:h="3000" w:orient="portrait"/><w:pgMar w:left="100" w:top="100" w:right="100" w:bottom="100" w:header="50" w:footer="50" w:gutter="0"/><w:cols w:equalWidth="1" w:num="1" w:space="720"/>${change}</w:sectPr>`;
/**
 * One control holds both rows, and a second one inside it holds the cell of the second row.
 * Nothing here is tracked, so rejecting has to leave all of it alone.
 */
const inControls = table(
  `<w:sdt><w:sdtPr><w:id w:val="5"/><w:dataBinding w:xpath="/a" w:storeItemID="{1}"/></w:sdtPr><w:sdtContent><w:tr>${cell('x')}</w:tr><w:tr><w:sdt><w:sdtPr><w:id w:val="6"/></w:sdtPr><w:sdtContent>${cell('y')}</w:sdtContent></w:sdt></w:tr></w:sdtContent></w:sdt>`,
);

// Each case gives the body that has to survive opening and saving, and what is left of it after
// everything is rejected. In the first, A added x and y and B removed x again: rejecting A's
// insertion takes both, and only z remains. In the second, the mark between x and y was added, so
// without it the two paragraphs become one with the text xy.
test.each<[name: string, body: string, rejected: string]>([
  [
    'added text that somebody else removed',
    `<w:p><w:ins ${by('A')}><w:del ${by('B')}>${r('x', '', 'delText')}</w:del>${r('y')}</w:ins>${r('z')}</w:p>`,
    `<w:p>${r('z')}</w:p>`,
  ],
  [
    'a mark that was added and removed',
    `<w:p><w:pPr><w:rPr><w:ins ${by('A')}/><w:del ${by('B')}/></w:rPr></w:pPr>${r('x')}</w:p><w:p>${r('y')}</w:p>`,
    `<w:p>${r('xy')}</w:p>`,
  ],
  [
    'formatting of text, of a mark and of a paragraph',
    `<w:p><w:pPr><w:jc w:val="center"/><w:rPr><w:b/><w:rPrChange ${by('A')}><w:rPr><w:i/></w:rPr></w:rPrChange></w:rPr><w:pPrChange ${by('A')}><w:pPr><w:keepNext/></w:pPr></w:pPrChange></w:pPr>${r('x', `<w:b/><w:rPrChange ${by('B')}><w:rPr><w:i/></w:rPr></w:rPrChange>`)}</w:p>`,
    `<w:p><w:pPr><w:keepNext/><w:rPr><w:i/></w:rPr></w:pPr>${r('x', '<w:i/>')}</w:p>`,
  ],
  [
    'text that was moved with its paragraph',
    `<w:p><w:moveFromRangeStart w:id="0" w:name="m" ${by('A')}/><w:moveFrom ${by('A')}>${r('x')}</w:moveFrom></w:p><w:moveFromRangeEnd w:id="0"/><w:p>${r('y')}<w:moveToRangeStart w:id="2" w:name="m" ${by('A')}/><w:moveTo ${by('A')}>${r('x')}</w:moveTo><w:moveToRangeEnd w:id="2"/></w:p>`,
    `<w:p>${r('x')}</w:p><w:p>${r('y')}</w:p>`,
  ],
  [
    'rows, and the formatting of a table, a row and a cell',
    table(
      `<w:tr><w:trPr><w:ins ${by('A')}/></w:trPr>${cell('x')}</w:tr><w:tr><w:trPr><w:tblHeader/><w:del ${by('A')}/><w:trPrChange ${by('A')}><w:trPr><w:cantSplit/></w:trPr></w:trPrChange></w:trPr>${cell('y', `<w:tcPr><w:noWrap/><w:tcPrChange ${by('A')}><w:tcPr><w:vAlign w:val="center"/></w:tcPr></w:tcPrChange></w:tcPr>`)}</w:tr>`,
      `<w:tblPrChange ${by('A')}><w:tblPr><w:tblCaption w:val="c"/></w:tblPr></w:tblPrChange>`,
    ) + end,
    table(
      `<w:tr><w:trPr><w:cantSplit/></w:trPr>${cell('y', '<w:tcPr><w:vAlign w:val="center"/></w:tcPr>')}</w:tr>`,
      '<w:tblCaption w:val="c"/>',
    ) + end,
  ],
  [
    'the style of a table, where it stood, and cells that were merged',
    table(
      `<w:tr>${cell('x', `<w:tcPr><w:cellMerge ${by('A')} w:vMerge="rest"/></w:tcPr>`)}</w:tr><w:tr>${cell('y', `<w:tcPr><w:cellMerge ${by('A')} w:vMerge="cont" w:vMergeOrig="rest"/></w:tcPr>`)}</w:tr>`,
      `<w:tblPrChange ${by('A')}><w:tblPr><w:tblStyle w:val="Old"/>${floating}</w:tblPr></w:tblPrChange>`,
    ) + end,
    table(`<w:tr>${cell('x')}</w:tr><w:tr>${cell('y', '<w:tcPr><w:vMerge w:val="restart"/></w:tcPr>')}</w:tr>`).replace(
      '<w:tblPr>',
      `<w:tblPr><w:tblStyle w:val="Old"/>${floating}`,
    ) + end,
  ],
  [
    'a link and a copy of a control that were added, before a control that was there',
    `<w:p><w:pPr><w:rPr><w:ins ${by('A')}/></w:rPr></w:pPr><w:hyperlink w:anchor="a"><w:ins ${by('A')}>${r('x')}</w:ins></w:hyperlink>${control('', `<w:ins ${by('A')}>${r('y')}</w:ins>`)}</w:p><w:p>${control('<w:id w:val="5"/>', r('y'))}</w:p>`,
    `<w:p>${control('<w:id w:val="5"/>', r('y'))}</w:p>`,
  ],
  ['a table in controls around rows and cells', inControls + end, inControls + end],
  [
    'single cells, and what a row has of its own',
    table(
      `<w:tr><w:tblPrEx><w:tblLayout w:type="fixed"/><w:tblPrExChange ${by('A')}><w:tblPrEx><w:jc w:val="center"/></w:tblPrEx></w:tblPrExChange></w:tblPrEx>${cell('x', `<w:tcPr><w:cellIns ${by('A')}/></w:tcPr>`)}${cell('y', `<w:tcPr><w:cellDel ${by('A')}/><w:tcPrChange ${by('A')}><w:tcPr><w:cellDel ${by('A')}/></w:tcPr></w:tcPrChange></w:tcPr>`)}</w:tr>`,
    ).replace('<w:gridCol w:w="1000"/>', '<w:gridCol w:w="1000"/>'.repeat(2)) + end,
    table(`<w:tr><w:tblPrEx><w:jc w:val="center"/></w:tblPrEx>${cell('y')}</w:tr>`).replace(
      '<w:gridCol w:w="1000"/>',
      '<w:gridCol w:w="1000"/>'.repeat(2),
    ) + end,
  ],
  [
    'what number a paragraph had',
    `<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="0"/><w:numberingChange ${by('A')} w:original="1)"/></w:numPr></w:pPr>${r('x')}</w:p>`,
    `<w:p><w:pPr><w:numPr><w:ilvl w:val="0"/><w:numId w:val="0"/></w:numPr></w:pPr>${r('x')}</w:p>`,
  ],
  [
    'a control in which a section ends',
    `<w:sdt><w:sdtPr><w:id w:val="5"/></w:sdtPr><w:sdtContent><w:p>${r('x')}</w:p><w:p><w:pPr>${section(2000)}</w:pPr></w:p></w:sdtContent></w:sdt>${end}`,
    `<w:sdt><w:sdtPr><w:id w:val="5"/></w:sdtPr><w:sdtContent><w:p>${r('x')}</w:p><w:p><w:pPr>${section(2000)}</w:pPr></w:p></w:sdtContent></w:sdt>${end}`,
  ],
  [
    'a section',
    `<w:p><w:pPr>${section(2000, `<w:sectPrChange ${by('A')}>${section(4000)}</w:sectPrChange>`)}</w:pPr></w:p>${end}`,
    `<w:p><w:pPr>${section(4000)}</w:pPr></w:p>${end}`,
  ],
])('%s: it comes back, and can be rejected', (_name, body, rejected) => {
  // Puts the id on each change that the cases leave out. All get 9, so nothing may depend on ids
  // being different. The space at the end of the pattern keeps range marks such as
  // w:moveFromRangeStart out: these have ids of their own, which bodyOf keeps and the test
  // compares.
  const withIds = body.replace(/(<w:(?:ins|del|moveFrom|moveTo|cell\w+|\w+Change)) /g, '$1 w:id="9" ');
  // The earlier formatting in one of the cases refers to this table style.
  const parts = { styles: '<w:style w:type="table" w:styleId="Old"><w:name w:val="Old"/></w:style>' };
  const document = open(makeDocx({ body: withIds, parts }));
  // Compared with bodyOf, so the cuts between runs have to survive as well. After rejecting,
  // contentOf is used instead, since x and y may then still be two runs where the expected text
  // has one.
  expect(bodyOf(document)).toBe(body);
  document.RejectRevisionChanges(undefined, true);
  expect(contentOf(document)).toBe(rejected);
});

/**
 * The index counts the blocks of the body, tables included, and the cast is not checked. The
 * caller has to know that a paragraph stands there.
 */
const paragraph = (document: CDocument, index: number): Paragraph => document.Content[index] as Paragraph;

// The document starts with five paragraphs at 0 to 4, the table at 5 and the last paragraph at 6.
// The edits build on each other: splitting the second paragraph moves all that follows by one, and
// the later indexes count on that.
test('every kind of edit is there after save and open, and can be taken back as a whole', () => {
  const words = ['first', 'second', 'third', 'fourth', 'fifth'];
  const start = `${words.map((word) => `<w:p>${r(`${word} line`)}</w:p>`).join('')}${table(
    ['a', 'b', 'c'].map((text) => `<w:tr>${cell(text)}</w:tr>`).join(''),
  )}<w:p>${r('end')}</w:p>`;
  const document = open(makeDocx({ body: start }));
  // Taken from the opened document and not from start, so both sides of the last comparison have
  // gone through the same writer.
  const before = contentOf(document);
  document.TrackRevisions = true;
  // Sets the current block of the document as well as the place inside the paragraph, because the
  // edits are called on the document and begin at its current block.
  const at = (index: number, offset: number): void => {
    document.RemoveSelection();
    document.CurPos.ContentPos = index;
    paragraph(document, index).Set_ParaContentPos(paragraph(document, index).placeAtDistance(offset));
  };
  // Opens a new history point first, so that each edit has one of its own to record into.
  const edit = (action: () => void): void => {
    History.Create_NewPoint(0);
    action();
  };
  // Two letters in, "first line" becomes "fixyzrst line".
  edit(() => {
    at(0, 2);
    document.EnterText('xyz');
  });
  // Splits "second line" behind "sec". From here on "third line" is block 3 and the table is block
  // 6.
  edit(() => {
    at(1, 3);
    document.AddNewParagraph();
  });
  // "third line" has ten letters, so the cursor stands at its end and removing forwards takes the
  // paragraph mark. While this is tracked, "fourth line" stays a block of its own, and the indexes
  // below do not move back.
  edit(() => {
    at(3, 10);
    document.Remove(1);
  });
  // Makes the word "fifth" bold. The range within the paragraph is not enough: the document has to
  // be told that it has a selection, and that it starts and ends in block 5.
  edit(() => {
    const line = paragraph(document, 5);
    line.selectRange(line.Get_StartPos(), line.placeAtDistance(5));
    document.CurPos.ContentPos = 5;
    document.Selection.Use = true;
    document.Selection.StartPos = document.Selection.EndPos = 5;
    document.FormatText({ Bold: true });
    document.RemoveSelection();
  });
  edit(() => paragraph(document, 4).SetParagraphAlign(2));
  // Adds a row at the first one and then removes the row of the cursor, which by then is in the
  // last one, with c. The selection is dropped in between so that the removal goes by the cursor.
  edit(() => {
    const rows = document.Content[6] as CTable;
    rows.MoveCursorToStartPos(false);
    rows.AddTableRow(false);
    rows.RemoveSelection();
    rows.MoveCursorToEndPos(false);
    rows.RemoveTableRow();
  });
  // The change has to be recorded before the look is replaced, because it keeps the properties
  // that rejecting brings back.
  edit(() => {
    const rows = document.Content[6] as CTable;
    rows.private_AddPrChange();
    rows.Set_TableLook(new CTableLook());
  });
  const saved = open(save(document));
  // The reopened document has to carry the same marks, not only the same text. The line after it
  // checks that tracking itself is still switched on.
  expect(bodyOf(saved)).toBe(bodyOf(document));
  expect(saved.IsTrackRevisions()).toBe(true);
  saved.TrackRevisions = false;
  saved.RejectRevisionChanges(undefined, true);
  expect(contentOf(saved)).toBe(before);
});

/** Selects the text from a place in one paragraph to a place in another, or puts the cursor there. */
function select(document: CDocument, [first, from]: [number, number], [last, to] = [first, from]): void {
  // Paragraphs in tables and controls count too, in the order of the text. Behind "one" and a
  // table with one cell, "two" is therefore number 2.
  const all = document.GetAllParagraphs({ All: true });
  // Really moves the cursor there and then reads it back as a position in the whole document,
  // since a selection may run across blocks, cells and controls.
  const place = (index: number, distance: number) => {
    all[index]!.Set_ParaContentPos(all[index]!.placeAtDistance(distance), false, -1, -1, false);
    all[index]!.Document_SetThisElementCurrent(false);
    return document.GetContentPosition(false);
  };
  const start = place(first, from);
  // With one place only, the cursor is already where the call above has left it, and no selection
  // is made.
  if (first !== last || from !== to) document.SetSelectionByContentPositions(start, place(last, to));
}

const math = (text: string): string => `<m:r><m:t>${text}</m:t></m:r>`;
const fraction = `<m:oMath><m:f><m:num>${math('a')}</m:num><m:den>${math('b')}</m:den></m:f></m:oMath>`;
const checkBox = control('<w:id w:val="5"/><w14:checkbox><w14:checked w14:val="1"/></w14:checkbox>', r('\u2612'));
const two = `<w:p>${r('one')}</w:p><w:p>${r('two')}</w:p>`;
/**
 * Its paragraphs are numbers 0 and 1 for select, so text behind the control starts at 2.
 */
const paragraphsInControl = `<w:sdt><w:sdtPr><w:id w:val="5"/></w:sdtPr><w:sdtContent>${two}</w:sdtContent></w:sdt>`;

// Each edit runs on three fresh documents: once without tracking as the model, once to be accepted
// and once to be rejected. It may therefore use only the document it is given. Distances run on
// across runs: 0 to 6 in the first case covers "one" and "two" although they differ in look.
test.each<[name: string, body: string, edit: (document: CDocument) => void]>([
  [
    'text of two looks is typed over',
    `<w:p>${r('one')}${r('two', '<w:b/>')}</w:p>`,
    (document) => {
      select(document, [0, 0], [0, 6]);
      document.EnterText('xy');
    },
  ],
  [
    'a table goes with the text around it',
    `<w:p>${r('one')}</w:p>${table(`<w:tr>${cell('x')}</w:tr>`)}<w:p>${r('two')}</w:p>`,
    (document) => {
      // Starts behind the first letter of "one" and ends behind the first of "two". Paragraph 1 in
      // between is the one in the cell, so the table lies wholly inside the selection.
      select(document, [0, 1], [2, 1]);
      document.Remove(1);
    },
  ],
  [
    'text goes from within a control to behind it',
    `${paragraphsInControl}<w:p>${r('three')}</w:p>`,
    (document) => {
      // From behind the t of "two", the last paragraph in the control, to behind the "th" of
      // "three", so the selection crosses the end of the control.
      select(document, [1, 1], [2, 2]);
      document.Remove(1);
    },
  ],
  [
    'a control goes with the text around it',
    `<w:p>${r('one')}${control('<w:id w:val="5"/>', r('two'))}${r('three')}</w:p>`,
    (document) => {
      select(document, [0, 1], [0, 8]);
      document.Remove(1);
    },
  ],
  [
    'a comment goes with its text',
    `<w:p>${r('one')}<w:commentRangeStart w:id="1"/>${r('two')}<w:commentRangeEnd w:id="1"/><w:r><w:commentReference w:id="1"/></w:r>${r('three')}</w:p>`,
    (document) => {
      select(document, [0, 1], [0, 8]);
      document.Remove(1);
    },
  ],
  [
    'a bookmark is where its text was dragged',
    `<w:p>${r('one')}<w:bookmarkStart w:id="1" w:name="b"/>${r('two')}<w:bookmarkEnd w:id="1"/></w:p><w:p>${r('three')}</w:p>`,
    (document) => {
      // Distance 5 is the end of "three". The selection starts within "one", so the start of the
      // bookmark is dragged along with its text.
      const [, target] = document.GetAllParagraphs({ All: true });
      select(document, [0, 2], [0, 6]);
      document.dropSelectedText({ Paragraph: target!, ContentPos: target!.placeAtDistance(5) }, false);
    },
  ],
  [
    'a check box is typed over',
    `<w:p>${r('one')}${checkBox}${r('three')}</w:p>`,
    (document) => {
      select(document, [0, 2], [0, 5]);
      document.EnterText('xy');
    },
  ],
  [
    'an equation is typed over',
    `<w:p>${r('one')}${fraction}${r('two')}</w:p>`,
    (document) => {
      document.GetAllParaMaths()[0]!.SelectThisElement();
      document.EnterText('xy');
    },
  ],
  [
    'an equation gets rows',
    `<w:p>${r('one')}${fraction}${r('two')}</w:p>`,
    (document) => {
      // "one" takes three steps, so the fourth leads into the equation. No end is given, hence
      // only a cursor.
      select(document, [0, 4]);
      document.AddNewParagraph();
    },
  ],
])('%s: accepted it is as without tracking, rejected as before', (_name, text, edit) => {
  const parts = { comments: `<w:comment w:id="1" w:author="A"><w:p>${r('why')}</w:p></w:comment>` };
  // Every run needs a document of its own, as the edit changes it. The comment in parts is there
  // for the case that refers to comment 1.
  const make = (): CDocument => open(makeDocx({ body: text + end, parts }));
  const plain = make();
  edit(plain);
  for (const isAccepted of [true, false]) {
    const document = make();
    // Only what the edits ask of an editor is there, hence the cast. It is set after the document
    // exists, because it has to point to it, and is taken away again before the changes are
    // settled.
    setEditor({ WordControl: { m_oLogicDocument: document }, sendEvent: () => undefined } as unknown as EditorApi);
    document.TrackRevisions = true;
    edit(document);
    document.TrackRevisions = false;
    setEditor(null);
    // Lets the manager finish collecting the changes before all of them are settled.
    document.TrackRevisionsManager.CompleteTrackChanges();
    if (isAccepted) document.AcceptAllRevisionChanges(true);
    else document.RejectAllRevisionChanges(true);
    // Accepted, the result has to match the untracked edit; rejected, a document nobody has
    // touched. Ids of bookmarks are left out, because only their names and places matter here.
    const [result, wanted] = [document, isAccepted ? plain : make()].map((one) =>
      contentOf(one).replace(/(<w:bookmark\w+) w:id="\d+"/g, '$1'),
    );
    expect(result).toBe(wanted);
  }
});

test.each([true, false])(
  'the changed formatting of a row is no change any more once it is settled (%s)',
  (isAccepted) => {
    // The earlier properties are empty, so the row became a heading row by this change, the only
    // one in the document.
    const change = `<w:trPr><w:tblHeader/><w:trPrChange ${by('A')}><w:trPr/></w:trPrChange></w:trPr>`;
    const document = open(makeDocx({ body: table(`<w:tr>${change}${cell('x')}</w:tr>`) + end }));
    const { TrackRevisionsManager: manager } = document;
    manager.CompleteTrackChanges();
    if (isAccepted) document.AcceptRevisionChange(manager.GetNextChange());
    else document.RejectRevisionChange(manager.GetNextChange());
    // The manager has to look through the document once more, so that the answer below is about
    // the row as it is now.
    manager.CompleteTrackChanges();
    expect(manager.Have_Changes()).toBe(false);
  },
);

test('a box in a cell is empty again when its tick is rejected, also with signs of a symbol font', () => {
  const state = (name: string, sign: string): string => `<w14:${name} w14:val="${sign}" w14:font="Wingdings"/>`;
  const box = `<w14:checkbox>${state('checkedState', 'F0FE')}${state('uncheckedState', 'F0A8')}</w14:checkbox>`;
  const sign = '<w:r><w:sym w:font="Wingdings" w:char="F0A8"/></w:r>';
  // The control stands around the cell and not inside it. The sign is that of the unchecked state,
  // and no w14:checked is given, so the box starts empty.
  const inCell = control(box, `<w:tc><w:p>${sign}</w:p></w:tc>`);
  const document = open(makeDocx({ body: table(`<w:tr>${inCell}</w:tr>`) + end }));
  const [first] = document.GetAllContentControls();
  document.TrackRevisions = true;
  document.edit(0, () => first!.ToggleCheckBox());
  // Without this, a toggle that did nothing would also pass the last check.
  expect(first!.IsCheckBoxChecked()).toBe(true);
  document.RejectAllRevisionChanges(true);
  expect(first!.IsCheckBoxChecked()).toBe(false);
});

test('letters that are deleted one after the other are one change, and later ones are another', () => {
  vi.useFakeTimers();
  try {
    const document = open(makeDocx({ body: `<w:p>${r('one two')}</w:p>` }));
    document.TrackRevisions = true;
    document.MoveCursorToEndPos();
    // The clock moves on before each letter, so the pause also lies between the last letter of one
    // call and the first of the next.
    const deletions = (count: number, pause: number): number | undefined => {
      for (let letter = 0; letter < count; letter++) {
        vi.advanceTimersByTime(pause);
        document.Remove(-1);
      }
      return bodyOf(document).match(/<w:del /g)?.length;
    };
    // The calls run in order on the same text. Taking o, w and t from "one two" 1.5 seconds apart
    // gives one w:del; the space, removed 90 seconds later, gives a second.
    expect([deletions(3, 1500), deletions(1, 90_000)]).toEqual([1, 2]);
  } finally {
    vi.useRealTimers();
  }
});

test('new words are one change, whatever look they are typed in', () => {
  const document = open(makeDocx({ body: `<w:p>${r('old')}</w:p>` }));
  document.TrackRevisions = true;
  document.MoveCursorToEndPos();
  document.AddToParagraph(new ParaTextPr({ Bold: true }));
  document.EnterText(' new');
  document.AddToParagraph(new ParaTextPr({ Italic: true }));
  document.EnterText(' words');
  const body = bodyOf(document);
  // The two looks need two runs and so two w:ins. Neither has a w:rPrChange, because the look of
  // text that is itself new has no earlier state to go back to.
  expect([body.includes('rPrChange'), body.match(/<w:ins /g)?.length, body.includes('<w:b/>')]).toEqual([
    false,
    2,
    true,
  ]);
});

test('what two people have added side by side is two changes', () => {
  // Both changes have the same id, so only the author tells them apart.
  const added = (name: string, text: string): string => `<w:ins w:id="1" ${by(name)}>${r(text)}</w:ins>`;
  const document = open(makeDocx({ body: `<w:p>${added('A', 'x')}${added('B', 'y')}</w:p>` }));
  const { TrackRevisionsManager: manager } = document;
  document.listRevisions();
  manager.CompleteTrackChanges();
  const changes = manager.GetElementChanges(paragraph(document, 0).Id);
  expect(changes.map((change) => [change.get_UserName(), change.GetValue()])).toEqual([
    ['A', ['x']],
    ['B', ['y']],
  ]);
});

test('a paragraph that somebody splits keeps who has formatted it', () => {
  const look = `<w:b/><w:rPrChange ${by('A')}><w:rPr/></w:rPrChange>`;
  const change = `<w:jc w:val="center"/><w:rPr>${look}</w:rPr><w:pPrChange ${by('A')}><w:pPr/></w:pPrChange>`;
  const document = open(makeDocx({ body: `<w:p><w:pPr>${change}</w:pPr>${r('word', look)}</w:p>${end}` }));
  document.TrackRevisions = true;
  paragraph(document, 0).Set_ParaContentPos(paragraph(document, 0).placeAtDistance(2));
  document.AddNewParagraph();
  const authors = [...bodyOf(document).matchAll(/<w:(\w+Change) w:author="(\w*)"/g)].map(
    ([, name, who]) => name! + who,
  );
  // In the order of the saved text: the first half has the change of its paragraph and of "wo",
  // but none on its mark, which is new. The second half keeps the old mark and has that change,
  // then the one of the paragraph, then the one of "rd". An empty name in place of A would mean
  // that the splitting user had taken the formatting over.
  expect(authors).toEqual(['pPrChangeA', 'rPrChangeA', 'rPrChangeA', 'pPrChangeA', 'rPrChangeA']);
});

test.each([
  ['behind', -1],
  ['between', 2],
])('sections are as before once a document that was pasted %s their text is rejected', (_where, index) => {
  // With settings, a section has one column and a first page of its own; without them it has two
  // columns. The two sections thus differ in more than their type, and a mix-up shows.
  const ended = (type: string, settings = ''): string =>
    `<w:sectPr>${settings}<w:type w:val="${type}"/><w:pgSz w:w="9000" w:h="3000"/><w:cols w:num="${settings ? 1 : 2}"/>${settings && '<w:titlePg/>'}</w:sectPr>`;
  const first = ended('nextPage', '<w:headerReference w:type="first" r:id="header1"/>');
  const body = `<w:p><w:pPr>${first}</w:pPr>${r('one')}</w:p><w:p>${r('two')}</w:p><w:p>${r('three')}</w:p>${ended('continuous')}`;
  const document = open(makeDocx({ body, parts: { header1: `<w:p>${r('head')}</w:p>` } }));
  const sections = (): string[] => textOf(filesOf(document), 'word/document.xml').match(/<w:sectPr>.*?<\/w:sectPr>/g)!;
  const before = sections();
  document.TrackRevisions = true;
  document.SelectAll();
  const content = document.GetSelectedContent();
  const paragraph = document.Content.at(index) as Paragraph;
  // For -1 this is the end of the last paragraph, for 2 the start of "three", right behind "two".
  const ContentPos = index < 0 ? paragraph.Get_EndPos(false) : paragraph.Get_StartPos();
  document.edit(0, () => content.Insert({ Paragraph: paragraph, ContentPos }));
  document.TrackRevisions = false;
  // The copy has to bring a section with it, or the comparison below would prove nothing.
  expect(sections().length).toBeGreaterThan(2);
  document.RejectAllRevisionChanges(true);
  expect(sections()).toEqual(before);
});

// In the file a cell holds a single mark, so a removed column shows only w:cellDel, whereas a row
// can have w:ins and w:del side by side. This also decides how the test gets back to the start:
// the row goes when its insertion is rejected, the column when its removal is accepted.
test.each([
  ['Row', '<w:trPr><w:ins w:author="A"/><w:del w:author=""/></w:trPr>'],
  ['Column', '<w:cellDel w:author=""/>'],
] as const)('a tracked %s goes at once where its author removes it, and is marked where others do', (kind, mark) => {
  const body = table(`<w:tr>${cell('x')}</w:tr>`) + end;
  // Columns that fit their text get new widths.
  const read = (document: CDocument): string => contentOf(document).replace(/ w:(w|date)="[^"]*"/g, '');
  const before = read(open(makeDocx({ body })));
  for (const author of ['', 'A']) {
    const document = open(makeDocx({ body }));
    // Replaces the global editor by one that reports this name, which is how the same document
    // gets edits by two people.
    const asUser = (name: string): void =>
      setEditor({
        WordControl: { m_oLogicDocument: document },
        DocInfo: { get_UserName: () => name },
        sendEvent: () => undefined,
      } as unknown as EditorApi);
    document.TrackRevisions = true;
    asUser(author);
    document.EditTable(`AddTable${kind}`);
    asUser('');
    document.EditTable(`RemoveTable${kind}`);
    setEditor(null);
    expect(read(document).includes(mark)).toBe(author === 'A');
    // Removed by the user who added it, the new cell is gone at once and one is left. Added by A,
    // it stays beside the first until the removal is settled.
    expect((document.Content[0] as CTable).allCells()).toHaveLength(author ? 2 : 1);
    if (kind === 'Row') document.RejectAllRevisionChanges(true);
    else document.AcceptAllRevisionChanges(true);
    expect(read(document)).toBe(before);
  }
});
