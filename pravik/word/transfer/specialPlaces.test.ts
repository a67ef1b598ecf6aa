/*
 * Content is pasted here where it cannot simply run into the text: over table cells, into a box, a
 * list or an equation. The helper put opens a source and a target from markup, collects the blocks
 * of the one, inserts them at a text of the other and returns the target. A case then reads back
 * its cells, paragraphs or equations, in some cases after the tracked changes were accepted or
 * rejected.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p, section } from '../../../tests/openedDocument.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { BlockElement } from '../document/documentServices.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CSelectedContent } from './CSelectedContent.ts';
import { CSelectedElement } from './CSelectedElement.ts';
import { asEquation } from './specialPlaces.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * The grid gets its columns from the first row, so a longer row further down would have cells
 * without a column.
 */
const table = (...rows: string[][]): string =>
  `<w:tbl><w:tblPr/><w:tblGrid>${rows[0]!.map(() => '<w:gridCol w:w="900"/>').join('')}</w:tblGrid>${rows
    .map((row) => `<w:tr>${row.map((text) => `<w:tc><w:tcPr/>${p(text)}</w:tc>`).join('')}</w:tr>`)
    .join('')}</w:tbl>`;
const control = (properties: string, content: string): string =>
  `<w:sdt><w:sdtPr>${properties}</w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
const run = (text: string): string => `<w:r><w:t>${text}</w:t></w:r>`;

/** Puts all of one document at the start of the paragraph of another one that has a text. */
function put(
  source: string,
  target: string,
  text: string,
  selected: [Row: number, Cell: number][] = [],
  isTracked = false,
): CDocument {
  // The empty paragraph keeps a table in the target from being its last block. The source gets one
  // as well, which is cut off again when its blocks are read.
  const document = openDocument(target + p(''));
  document.SetLocalTrackRevisions(isTracked);
  const content = new CSelectedContent();
  const blocks = openDocument(source + p('')).Content.slice(0, -1) as BlockElement[];
  // Blocks before the last count as selected to their end, and tables do in any place. A last
  // paragraph does not, so its text runs on into the target: “two” put before “place” gives
  // “twoplace”.
  for (const [index, block] of blocks.entries())
    content.Add(new CSelectedElement(block, block.IsTable() || index < blocks.length - 1));
  content.EndCollect(document);
  const paragraph = document.GetAllParagraphs({ All: true }).find((one) => one.GetText().includes(text))!;
  let place = paragraph.Get_StartPos();
  paragraph.CheckRunContent((one) => {
    if (one.Content.length === 0) return false;
    // A place in the first run that holds something lies within the control or equation around
    // that run; the start of the paragraph could lie before it.
    place = paragraph.Get_PosByElement(one)!;
    place.Add(0);
    return true;
  });
  const near = { Paragraph: paragraph, ContentPos: place };
  expect(content.fitInto(near)).toBe(true);
  content.SelectedCells = selected.map(([Row, Cell]) => ({ Row, Cell }));
  content.Insert(near);
  return document;
}
const textOf = (document: CDocument): string =>
  document.GetText({ ParaSeparator: '/', TableCellSeparator: '|', TableRowSeparator: ';' });

// At “d” the source needs two rows and two columns from row 1, cell 1 on, so a target of 2×2 grows
// to 3×3 and the cells that nothing reaches stay empty. With the right cells of both rows
// selected, the single “1” is repeated in each of them.
test.each<[name: string, source: string, at: string, selected: [Row: number, Cell: number][], expected: string[]]>([
  ['grow as far as it needs', table(['1', '2'], ['3', '4']), 'd', [], ['a|b|', 'c|1|2', '|3|4']],
  [
    'are all full where more were selected',
    table(['1']),
    'b',
    [
      [0, 1],
      [1, 1],
    ],
    ['a|1', 'c|1'],
  ],
])('a table goes over the cells from the cursor on, which %s', (_name, source, at, selected, expected) => {
  const cellsOf = (document: CDocument): string[] => {
    const { Content: rows } = document.Content[0] as BlockElement & {
      Content: { Content: { Content: { GetText(): string } }[] }[];
    };
    return rows.map(({ Content }) => Content.map((cell) => cell.Content.GetText().trim()).join('|'));
  };
  const target = [
    ['a', 'b'],
    ['c', 'd'],
  ];
  expect(cellsOf(put(source, table(...target), at, selected))).toEqual(expected);
  // The same suggestion is made in two documents, as accepting it uses it up. Accepted, it has to
  // equal the paste without tracking; rejected, it has to give the old 2×2 table, without the
  // added row and column.
  const suggested = [1, 2].map(() => put(source, table(...target), at, selected, true));
  suggested[0]!.AcceptAllRevisionChanges();
  suggested[1]!.RejectAllRevisionChanges();
  expect(suggested.map(cellsOf)).toEqual([expected, ['a|b', 'c|d']]);
});

const boxOf = (content: string): string =>
  `<w:r><w:pict><v:rect style="width:90pt;height:20pt"><v:textbox><w:txbxContent>${content}</w:txbxContent></v:textbox></v:rect></w:pict></w:r>`;
const box = (text: string): string => boxOf(p(text));
const cellOf = (content: string): string =>
  `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="900"/></w:tblGrid><w:tr><w:tc><w:tcPr/>${content}</w:tc></w:tr></w:tbl>`;
const captioned = `<w:p>${box('caption')}${run('one')}</w:p>${cellOf(`<w:p>${box('inner')}${run('cell')}</w:p>`)}${p('two')}`;

// Words of a box follow the line that had it, in a cell too, and the last paragraph runs on into
// “place”. In the third case the line held only the box, so “caption” replaces it and is itself
// the last block: “captionplace”.
test.each([
  [captioned, p('place'), ['one', 'caption', 'cell', 'inner', 'twoplace']],
  [captioned, cellOf(p('place')) + p(''), ['one', 'caption', 'cell', 'inner', 'twoplace', '']],
  [`<w:p>${box('caption')}</w:p>`, p('place'), ['captionplace']],
])(
  'text that goes into a box keeps what its own boxes say, behind the lines that had them',
  (source, inside, lines) => {
    const document = put(source, `<w:p>${boxOf(inside)}</w:p>`, 'place');
    const [drawing, ...others] = document.GetAllDrawingObjects();
    // The target's box is the only drawing left, so none of the pasted boxes was nested in it.
    expect(others).toEqual([]);
    const texts = drawing!.GetAllParagraphs({ All: true }).map((one) => one.GetText({ ParaSeparator: '' }).trim());
    expect(texts).toEqual(lines);
  },
);

// put opens bodies only, so the document with its footnote is opened here. The note's text stands
// in brackets where its mark was: “a” and “note” before “box” read “a [note]box”.
test('text that goes into a box keeps what its notes say, not the notes', () => {
  const document = openDocument(
    `<w:p>${run('a')}<w:r><w:footnoteReference w:id="1"/></w:r></w:p><w:p>${box('box')}</w:p>`,
    '',
    section(),
    { footnotes: `<w:footnote w:id="1">${p('note')}</w:footnote>` },
  );
  const content = new CSelectedContent();
  content.Add(new CSelectedElement(document.Content[0]!.Copy(document) as BlockElement, false));
  content.EndCollect(document);
  const paragraph = document.GetAllDrawingObjects()[0]!.GetAllParagraphs({ All: true })[0]!;
  content.Insert({ Paragraph: paragraph, ContentPos: paragraph.placeAtDistance(0) });
  expect(paragraph.GetText({ ParaSeparator: '' })).toBe('a [note]box');
});

// Two paragraphs come out with nothing between them, neither a break nor a space.
test('a list takes the text alone, in one line', () => {
  const list = control('<w:dropDownList><w:listItem w:value="x"/></w:dropDownList>', run('pick'));
  expect(textOf(put(p('one') + p('two'), `<w:p>${list}</w:p>`, 'pick'))).toContain('onetwo');
});

test('an empty equation takes text of several paragraphs, and nothing is left of its placeholder', () => {
  const empty = control('<w:showingPlcHdr/><w:equation/>', '<m:oMath><m:r><m:t>Type here</m:t></m:r></m:oMath>');
  const document = put(p('one') + p('two'), `<w:p>${empty}</w:p>`, 'Type');
  // Only the first item of the equation is read, and its signs have to be exactly these. Any
  // letter of “Type here” that stayed in that run would show.
  const [run] = document.GetAllParaMaths()[0]!.Root.Content as ParaRun[];
  expect(String.fromCodePoint(...run!.Content.map((sign) => sign.GetCodePoint()))).toBe('one two');
});

test('an equation that goes into two others is another one in each', () => {
  const source = openDocument('<w:p><m:oMath><m:r><m:t>x</m:t></m:r></m:oMath></w:p>');
  const content = new CSelectedContent();
  content.Add(new CSelectedElement(source.Content[0] as BlockElement, false));
  content.EndCollect(source);
  // Each call has to copy the equations in the content. If both results held the same items, a
  // change in one pasted equation would reach the other.
  const [one, other] = [asEquation(content).Root.Content, asEquation(content).Root.Content];
  expect(one.filter((item) => other.includes(item))).toEqual([]);
});

// Paragraphs of plain text can become an equation, so “1+” goes in before x as it is. A table
// cannot, and its cells are taken as text with spaces: “1 + x”.
test('text goes into an equation, and the text of anything else where it is pasted', () => {
  const equation = '<w:p><m:oMath><m:r><m:t>x</m:t></m:r></m:oMath></w:p>';
  const mathOf = (document: CDocument): string => document.GetAllParaMaths()[0]!.Root.GetTextOfElement().GetText();
  expect(mathOf(put(p('1+'), equation, 'x'))).toBe('1+x');
  expect(mathOf(put(table(['1', '+']), equation, 'x'))).toBe('1 + x');
});

test.each([
  ['into', 'x'],
  ['before', 'one'],
])('an equation that was pasted %s another one leaves nothing once that is rejected', (_name, at) => {
  const part = (name: string): string => `<m:${name}><m:r><m:t>${name}</m:t></m:r></m:${name}>`;
  const fraction = `<w:p><m:oMath><m:f>${part('num')}${part('den')}</m:f></m:oMath></w:p>`;
  const target = `<w:p>${at === 'one' ? run('one') : ''}<m:oMath><m:r><m:t>x</m:t></m:r></m:oMath></w:p>`;
  const document = put(fraction, target, at, [], true);
  // Runs are all that the target's equation has of its own, so an item that is no run must come
  // from the pasted fraction.
  const hasFraction = (): boolean =>
    document.GetAllParaMaths().some(({ Root }) => Root.Content.some((item) => !item.IsRun()));
  expect(hasFraction()).toBe(true);
  document.RejectAllRevisionChanges(true, false);
  // The count of 1 is the target's equation. An emptied one left beside it by the rejected paste
  // would make it 2.
  expect([hasFraction(), document.GetAllParaMaths().length]).toEqual([false, 1]);
});
