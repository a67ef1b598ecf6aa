/*
 * Opens small WordprocessingML documents, puts the cursor into one paragraph, edits there and
 * checks what the layout made of it. Several tests compare page records by identity: a change that
 * fits into its paragraph leaves the records in place, while one that moves its neighbours
 * replaces them until an element stands where it stood, and from the next page on the old records
 * return. Each test sets a history for its own document before it edits, since the layout decides
 * by the recorded changes how much to do.
 */
import { beforeAll, expect, it } from 'vitest';
import { useFontPack } from '../../../../tests/fontPack.ts';
import { openDocument, p, run, section, table, ten } from '../../../../tests/openedDocument.ts';
import { c_oKweEndnotePos } from '../../../common/base/codes/binary/documentProperties.ts';
import { setHistory } from '../../../common/base/globals.ts';
import { CHistory } from '../../../common/history/CHistory.ts';

beforeAll(useFontPack);

/** Pages of sixteen lines, each of which begins anew. */
const page = p('first', `<w:pageBreakBefore/>${ten}`) + p('a').repeat(9);
const box =
  '<w:r><w:pict><v:rect style="position:absolute;margin-left:0;margin-top:0;width:50pt;height:15pt"><w10:wrap type="square"/></v:rect></w:pict></w:r>';
/**
 * The reference asks for endnote 1, so a document with this paragraph has to be opened with an
 * endnote of that id.
 */
const noted = `<w:p><w:pPr>${ten}</w:pPr>${run('a')}<w:r><w:endnoteReference w:id="1"/></w:r></w:p>`;
/**
 * Rows can't split, so on a page of sixteen lines two rows of six fit and a third moves on: twenty
 * rows take about ten pages.
 */
const row = `<w:tr><w:trPr><w:cantSplit/></w:trPr><w:tc><w:tcPr/>${p('a').repeat(6)}</w:tc></w:tr>`;
const rows = `<w:tbl><w:tblPr><w:tblW w:w="5000" w:type="dxa"/><w:tblLayout w:type="fixed"/></w:tblPr><w:tblGrid><w:gridCol w:w="5000"/></w:tblGrid>${row.repeat(20)}</w:tbl>`;

it.each([
  ['text', page.repeat(9)],
  ['text beside what floats', page.replace('<w:r>', `${box}<w:r>`).repeat(9)],
  ['text with endnotes', page.repeat(4) + noted + page.repeat(4)],
  ['a table', rows + p('end')],
])('a new paragraph lays out %s as far as something moves', (_name, body) => {
  const document = openDocument(body, '', section(), { endnotes: `<w:endnote w:id="1">${p('note')}</w:endnote>` });
  setHistory(new CHistory(document));
  expect(document.Pages.length).toBeGreaterThan(7);
  // A copy, because the layout puts new records into the same array.
  const before = [...document.Pages];
  document.GetAllParagraphs({ All: true })[2]!.Document_SetThisElementCurrent(false);
  document.AddNewParagraph();
  // The layout goes on in steps after the edit; the pages can be compared only once none is left.
  while (document.FullRecalc.Continue) document.step();
  const isKept = document.Pages.map((one, index) => one === before[index]);
  // Page 0 holds the new paragraph. Page 1 gets a new record too, because the layout must begin it
  // to find that its first element stands where it stood. Old records are put back from page 2 on.
  expect(isKept).toEqual(before.map((_, index) => index > 1));
});

it('a letter beside the sign of a footnote leaves the pages as they are', () => {
  const note = '<w:r><w:footnoteReference w:id="1"/></w:r>';
  // The reference is in the second paragraph on purpose: one that begins its page might move its
  // note, and wouldn't be laid out alone.
  const body = p('first') + p('second').replace('</w:p>', `${note}</w:p>`) + p('third');
  const document = openDocument(body, '', section(), { footnotes: `<w:footnote w:id="1">${p('note')}</w:footnote>` });
  setHistory(new CHistory(document));
  const before = [...document.Pages];
  const top = document.Footnotes.Pages[0]!.Columns[0]!.Y;
  document.GetAllParagraphs({ All: true })[1]!.Document_SetThisElementCurrent(false);
  document.EnterText('x');
  expect(document.Pages.map((one, index) => one === before[index])).toEqual(before.map(() => true));
  const [column] = document.Footnotes.Pages[0]!.Columns;
  // The line with the reference is laid out again, yet its note must neither be added a second
  // time nor move.
  expect([column!.Elements.length, column!.Y]).toEqual([1, top]);
});

it('text typed into an endnote is laid out, though that before it stays as it was', () => {
  const noted = p('first').replace('</w:p>', '<w:r><w:endnoteReference w:id="1"/></w:r></w:p>');
  const endnotes = `<w:endnote w:id="1">${p('note')}</w:endnote>`;
  const document = openDocument(noted + p('a').repeat(3), '', section(), { endnotes });
  setHistory(new CHistory(document));
  const [paragraph] = document.GetEndnotesList(null, null)[0]!.GetAllParagraphs();
  paragraph!.Document_SetThisElementCurrent(false);
  // 440 characters don't fit into one line, so a single line would mean that the note kept its old
  // layout.
  document.EnterText('some words '.repeat(40));
  expect(paragraph!.Lines.length).toBeGreaterThan(1);
});

it('endnotes stay behind their section when a section without any changes before it', () => {
  // Section properties within a paragraph make it the last one of its section.
  const end = (text: string): string => text.replace('</w:pPr>', `${section()}</w:pPr>`);
  const endnotes = [1, 2].map((id) => `<w:endnote w:id="${id}">${p('note')}</w:endnote>`).join('');
  const last = page + noted.replace('w:id="1"', 'w:id="2"');
  const document = openDocument(end(noted) + end(p('none')) + last, '', section(), { endnotes });
  setHistory(new CHistory(document));
  document.Endnotes.SetEndnotePrPos(c_oKweEndnotePos.SectEnd);
  document.RecalculateAllAtOnce(true);
  const hasNotes = (): boolean[] => document.Pages.map((_, index) => !document.Endnotes.IsEmptyPage(index));
  // One page for each section: the first and the third have a note, the second has none.
  expect(hasNotes()).toEqual([true, false, true]);
  document.GetAllParagraphs({ All: true })[1]!.Document_SetThisElementCurrent(false);
  // The text needs more than one line, so the paragraph grows and the layout has to go on into the
  // section behind it.
  document.EnterText('some words '.repeat(20));
  while (document.FullRecalc.Continue) document.step();
  expect(hasNotes()).toEqual([true, false, true]);
});

it.each([
  ['leaves a page as it is whose floats stand elsewhere', box, '', true],
  ['moves the text beside a float of its own cell', '', box, false],
])('a letter in a cell %s', (_name, outside, inside, isKept) => {
  const cell = p('first').replace('</w:p>', `${inside}</w:p>`) + p('second');
  const document = openDocument(p('a').replace('</w:p>', `${outside}</w:p>`) + table(cell) + p('end'));
  setHistory(new CHistory(document));
  const [before] = document.Pages;
  // Without the texts of shapes, the paragraphs are "a", "first" and "second": the letter goes
  // into "second", behind any float of the cell.
  document.GetAllParagraphs({ All: true, Shapes: false })[2]!.Document_SetThisElementCurrent(false);
  document.EnterText('x');
  expect(document.Pages[0] === before).toBe(isKept);
});

it('letters go into the text of a drawing that stands in a cell', () => {
  const inner = `<w:r><w:pict><v:rect style="width:100pt;height:30pt"><v:textbox><w:txbxContent>${p('b')}</w:txbxContent></v:textbox></v:rect></w:pict></w:r>`;
  const cell = `<w:tc><w:tcPr/>${p('a').replace('</w:p>', `${inner}</w:p>`)}</w:tc>`;
  const grid = '<w:tblPr/><w:tblGrid><w:gridCol w:w="5000"/></w:tblGrid>';
  const document = openDocument(`<w:tbl>${grid}<w:tr>${cell}</w:tr></w:tbl>${p('end')}`, '', section(), {});
  setHistory(new CHistory(document));
  // Searched by its text, so that the test doesn't depend on where the paragraphs of drawings come
  // in the list.
  const paragraph = document.GetAllParagraphs({ All: true }).find((one) => one.GetText().startsWith('b'))!;
  paragraph.MoveCursorToStartPos(false);
  paragraph.Document_SetThisElementCurrent(false);
  document.EnterText('x');
  document.EnterText('y');
  // The second letter lands between "x" and "b" only if the cursor is still in the drawing after
  // the first one.
  expect(paragraph.GetText({ ParaSeparator: '' })).toBe('xyb');
});

it('what stood behind a page break comes back when the break goes', () => {
  const document = openDocument(p('a').replace('</w:p>', '<w:r><w:br w:type="page"/></w:r></w:p>') + p('b'));
  setHistory(new CHistory(document));
  expect(document.Pages).toHaveLength(2);
  const [paragraph] = document.GetAllParagraphs({ All: true });
  paragraph!.MoveCursorToEndPos(false);
  // Without the break the paragraph is as high as before, but "b" has to come up from the next
  // page, so laying out the paragraph alone wouldn't do.
  document.edit(0, () => paragraph!.Remove(-1));
  expect(document.Pages).toHaveLength(1);
});

it('a cell makes room for what is typed behind the table in it', () => {
  const document = openDocument(table(table(p('a')) + p('')) + p('end'));
  setHistory(new CHistory(document));
  // The null shifts the list by one: the two skipped places are the null and "a", then come the
  // empty paragraph and "end".
  const [, , below, end] = [null, ...document.GetAllParagraphs({ All: true })];
  const before = end!.Pages[0]!.Y;
  below!.Document_SetThisElementCurrent(false);
  document.EnterText('x');
  // An empty last paragraph behind a table takes no room in its cell; with a letter it does, and
  // the row pushes "end" down.
  expect(end!.Pages[0]!.Y).toBeGreaterThan(before);
});

it('a field of several paragraphs is one still after a change in the first of them', () => {
  const sign = (kind: string): string => `<w:r><w:fldChar w:fldCharType="${kind}"/></w:r>`;
  const begin = `${sign('begin')}<w:r><w:instrText>TOC</w:instrText></w:r>${sign('separate')}`;
  const last = p('last').replace('</w:p>', `${sign('end')}</w:p>`);
  // The field begins in the first paragraph and ends in the fifth, so a layout that stopped
  // between them would leave it without its end.
  const body = p('first').replace('<w:r>', `${begin}<w:r>`) + p('a').repeat(3) + last;
  const document = openDocument(body + p('b').repeat(3));
  setHistory(new CHistory(document));
  document.GetAllParagraphs({ All: true })[0]!.Document_SetThisElementCurrent(false);
  document.EnterText('x');
  expect(document.getAllFields()).toHaveLength(1);
});
