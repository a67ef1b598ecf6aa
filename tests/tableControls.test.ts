/*
 * Builds small two-column tables as docx XML, with content controls around cells, rows or both,
 * and checks them through the opened document. The helpers nest: `cell` goes into `row`, either
 * may go into `around`, and `openTable` makes a document of the rows. `shown` reads the controls
 * from the model, while `savedNames` reads them from the written XML, so a test can tell whether
 * both agree.
 */
import { beforeAll, expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { History } from '#pravik/common/base/globals.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';
import type { CTable } from '#pravik/word/table/CTable.ts';
import { useFontPack } from './fontPack.ts';
import { filesOf, open, textOf } from './savedDocument.ts';

// Controls that stand around cells and rows of a table.

beforeAll(useFontPack);

const cell = (text: string): string => `<w:tc><w:tcPr/><w:p><w:r><w:t>${text}</w:t></w:r></w:p></w:tc>`;
/**
 * `more` goes among the properties, beside the alias, which is where a lock or the mark of a
 * prompt belongs.
 */
const around = (name: string, content: string, more = ''): string =>
  `<w:sdt><w:sdtPr><w:alias w:val="${name}"/>${more}</w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
const row = (...cells: string[]): string => `<w:tr>${cells.join('')}</w:tr>`;

const openTable = (...rows: string[]): CDocument => {
  const grid = '<w:tblGrid><w:gridCol w:w="2000"/><w:gridCol w:w="2000"/></w:tblGrid>';
  // The table comes first in the body, which `tableOf` relies on.
  const document = open(makeDocx({ body: `<w:tbl><w:tblPr/>${grid}${rows.join('')}</w:tbl><w:p/>` }));
  Object.assign(History, { Api: null });
  return document;
};
const tableOf = (document: CDocument): CTable => document.Content[0] as CTable;
const shown = (document: CDocument): string[] =>
  document.GetAllContentControls().map((control) => `${control.GetAlias()}: ${control.GetInnerText()}`);
/**
 * Names come in the order of their opening tags, so an outer control stands before those inside
 * it.
 */
const savedNames = (document: CDocument): string[] =>
  [...textOf(filesOf(document), 'word/document.xml').matchAll(/<w:alias w:val="(\w+)"/g)].map(([, name]) => name!);

/**
 * `one` stands around a single cell inside the second row of `rows`, so that cell has two
 * controls.
 */
const rows = around('rows', row(cell('a'), cell('b')) + row(around('one', cell('c')), cell('d')));
const both = row(around('both', cell('e') + cell('f')));

test('each answers for the cells that it stands around', () => {
  const document = openTable(rows, both);
  expect(shown(document)).toEqual(['rows: a\nb\nc\nd', 'one: c', 'both: e\nf']);
  // The cell with `c`: second row, first cell. The controls at the cursor are expected from the
  // inside out.
  const { Content } = tableOf(document).Content[1]!.Content[0]!;
  Content.SetThisElementCurrent(true);
  expect(document.getControlsAtCursor().map((control) => control.GetAlias())).toEqual(['one', 'rows']);
});

test('one that is taken away leaves its cells, comes back with undo, and is saved so', () => {
  const document = openTable(rows, both);
  // The middle one, `one`, is left out: it has to outlive the control around it.
  const [first, , last] = document.GetAllContentControls();
  expect([document.removeControl(first!), document.removeControl(last!)]).toEqual([true, true]);
  expect([shown(document), savedNames(document)]).toEqual([['one: c'], ['one']]);
  // One undo brings back `both` alone, since the two removals are separate steps and it was
  // removed last.
  document.Document_Undo();
  expect(savedNames(document)).toEqual(['one', 'both']);
});

test('rows that come between belong to it, and a copy of the table has controls of its own', () => {
  const document = openTable(rows, both);
  const table = tableOf(document);
  document.runAction(0, () => {
    // The new row gets index 1, between the two that `rows` stands around. Its two empty cells add
    // two empty texts, which is why three line breaks follow `b` below.
    table.private_AddRow(1, 2);
    document.AddToContent(1, table.Copy(document));
  });
  expect(shown(document)[0]).toBe('rows: a\nb\n\n\nc\nd');
  // Takes `rows` from the first table. That the name is still saved once shows that the copy has a
  // control of its own.
  document.removeControl(document.GetAllContentControls()[0]!);
  expect(savedNames(document)).toEqual(['one', 'both', 'rows', 'one', 'both']);
});

test('a lock keeps the cells as they are', () => {
  const document = openTable(around('shut', row(cell('a'), cell('b')), '<w:lock w:val="sdtContentLocked"/>'));
  const [control] = document.GetAllContentControls();
  control!.MoveCursorToContentControl(true);
  expect([document.EnterText('X'), document.removeControl(control!)]).toEqual([false, false]);
  expect(shown(document)).toEqual(['shut: a\nb']);
});

test('cells that a control stands around together keep their texts, though the file calls them a prompt', () => {
  const document = openTable(around('row', row(cell('a'), cell('b')), '<w:showingPlcHdr/>'));
  const [control] = document.GetAllContentControls();
  // Puts the cursor behind `b`. The first removal takes the typed `x` and the second takes `b`, so
  // an empty text follows `a`. Treated as a prompt, the texts would have given way to the `x`.
  control!.MoveCursorToContentControl(false);
  document.EnterText('x');
  document.removeAtCursor(-1, false);
  document.removeAtCursor(-1, false);
  expect(shown(document)).toEqual(['row: a\n']);
});

test('what is typed takes the place of a prompt, which comes back when nothing is left', () => {
  const document = openTable(row(around('asked', cell('here'), '<w:showingPlcHdr/>'), cell('b')));
  const [control] = document.GetAllContentControls();
  control!.MoveCursorToContentControl(false);
  // There is nothing to remove while the prompt shows, so the call answers false.
  expect(document.removeAtCursor(-1, false)).toBe(false);
  document.EnterText('x');
  expect([shown(document), control!.IsPlaceHolder()]).toEqual([['asked: x'], false]);
  document.removeAtCursor(-1, false);
  // The standard prompt comes back, not the `here` that stood in the file.
  expect([shown(document), control!.IsPlaceHolder()]).toEqual([['asked: Your text here'], true]);
});
