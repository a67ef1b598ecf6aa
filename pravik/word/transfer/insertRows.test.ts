/*
 * Checks where table rows end up when they are copied, cut or dragged onto other rows of a Word
 * table. The tests build a small document, from cell texts or from WordprocessingML, select cells
 * in a table and make that table the document's current element. The selection is then taken as
 * content, or dropped directly, and put at a paragraph inside a target cell. Results are read back
 * as one string per row, or as counts of rows and controls. Where a row is cut, its content has to
 * be copied first, as the cut removes it. Fonts are set up once, the history anew before each
 * test.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { edit, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { openDocument, p as paragraph, run } from '../../../tests/openedDocument.ts';
import { type CellText, table, textsOf, wide } from '../../../tests/tables.ts';
import { doc, p } from '../../../tests/wordDocument.ts';
import {
  historydescription_Document_Cut,
  historydescription_Document_Paste,
} from '../../common/base/codes/historyDescriptions.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CTable } from '../table/CTable.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

const plain = [
  ['a', 'b', 'c'],
  ['d', 'e', 'f'],
  ['g', 'h', 'i'],
];
/**
 * A '^' continues the cell above it, so 'd' is one high cell over rows 1 to 3, and rows 2 and 3
 * have only two cells with words of their own.
 */
const merged = [
  ['a', 'b', 'c'],
  ['d', 'e', 'f'],
  ['^', 'h', 'i'],
  ['^', 'k', 'l'],
];

/**
 * Rounded, since summing fractional column widths can leave tiny differences between two equal
 * tables.
 */
const widthOf = ({ TableGrid }: CTable): number => Math.round(TableGrid.reduce((sum, width) => sum + width, 0));

// `at` is the cell with the cursor, `rows` the first and last copied row, both included. A null
// source copies from the target table itself. In the expected strings '|' parts cells, '*2' is a
// span of two columns and '^' a continued cell. A high cell decides the place: row 3 of `merged`
// has no words in its first column, so it fits inside 'd', while row 0 brings 'a' and goes above
// the row where 'd' begins. Narrower rows start at the cursor's column, or further left if they
// would not fit: two cells at the last of three columns give '|1|2'.
test.each<
  [
    what: string,
    target: CellText[][],
    at: [row: number, cell: number],
    source: CellText[][] | null,
    rows: [first: number, last: number],
    expected: string[],
  ]
>([
  ['from the last column on', plain, [1, 2], null, [2, 2], ['a|b|c', 'g|h|i', 'd|e|f', 'g|h|i']],
  ['two', plain, [0, 1], null, [1, 2], ['d|e|f', 'g|h|i', 'a|b|c', 'd|e|f', 'g|h|i']],
  ['over empty ones', [...plain, ['', '', '']], [3, 1], null, [0, 0], ['a|b|c', 'd|e|f', 'g|h|i', 'a|b|c']],
  ['a title', [[wide('t', 3)], ...plain], [2, 1], null, [0, 0], ['t*3', 'a|b|c', 't*3', 'd|e|f', 'g|h|i']],
  ['within a high cell', merged, [2, 1], null, [3, 3], ['a|b|c', 'd|e|f', '^|k|l', '^|h|i', '^|k|l']],
  ['with words for a high cell', merged, [3, 1], null, [0, 0], ['a|b|c', 'a|b|c', 'd|e|f', '^|h|i', '^|k|l']],
  ['with a high cell', merged, [0, 1], null, [1, 3], ['d|e|f', '^|h|i', '^|k|l', 'a|b|c', 'd|e|f', '^|h|i', '^|k|l']],
  [
    'with fewer cells',
    plain,
    [1, 1],
    [
      ['1', '2'],
      ['3', '4'],
    ],
    [0, 1],
    ['a|b|c', '|1|2', '|3|4', 'd|e|f', 'g|h|i'],
  ],
  ['with fewer cells from the last column', plain, [1, 2], [['1', '2']], [0, 0], ['a|b|c', '|1|2', 'd|e|f', 'g|h|i']],
  ['with fewer cells for a high one', merged, [2, 1], [['1']], [0, 0], ['a|b|c', '|1|', 'd|e|f', '^|h|i', '^|k|l']],
  [
    'but those of fewer cells over empty ones',
    [...plain, ['j', '', '']],
    [3, 1],
    [['1', '2']],
    [0, 0],
    ['a|b|c', 'd|e|f', 'g|h|i', 'j|1|2'],
  ],
  [
    'with more cells',
    plain,
    [1, 1],
    [['1', '2', '3', '4']],
    [0, 0],
    ['a*2|b*2|c*2', '1|2*2|3*2|4', 'd*2|e*2|f*2', 'g*2|h*2|i*2'],
  ],
  [
    'with titles',
    plain,
    [1, 1],
    [
      [wide('1', 2), '0'],
      ['2', '3', '4'],
    ],
    [0, 1],
    ['a|b|c', '1*2|0', '2|3|4', 'd|e|f', 'g|h|i'],
  ],
])('rows come in above another one: %s', (_what, target, [row, cell], source, [first, last], expected) => {
  // One width of 20 for each cell of the longest row. A title has fewer cells than the rows below
  // it, so the first row alone would give too few columns.
  const widths = (rows: readonly (readonly CellText[])[]): number[] =>
    Array.from({ length: Math.max(...rows.map(({ length }) => length)) }, () => 20);
  const document = doc(
    [100, 200],
    table(widths(target), target),
    p('between'),
    table(source ? widths(source) : [20], source ?? [['']]),
    p('after'),
  );
  document.RecalculateAllAtOnce(true);
  const made = document.Content[0] as CTable;
  const from = source ? (document.Content[2] as CTable) : made;
  // Taken before the rows come in, to compare with afterwards.
  const width = widthOf(made);
  const put = (): void => {
    // The arguments are first cell, first row, last cell, last row. The last cell is counted in
    // the last selected row, because a title row has one cell where others have three.
    from.SelectRange(0, first, from.Content[last]!.Content.length - 1, last);
    // The rows are selected in the table but copied through the document, which needs to know that
    // this table is the current element.
    from.Document_SetThisElementCurrent(false);
    const copied = document.GetSelectedContent();
    document.RemoveSelection();
    const Paragraph = made.Content[row]!.Content[cell]!.Content.GetFirstParagraph()!;
    copied.Insert({ Paragraph, ContentPos: Paragraph.Get_StartPos() });
  };
  expect(edit(put, () => textsOf(made))).toEqual(expected);
  // New columns may split the grid but not widen the table. Four columns of 20 that come into
  // three of 20 shrink by 60 / 80 to 15 each. Lines at 15, 30 and 45 join those at 20 and 40,
  // which makes six columns: 'a' from 0 to 20 covers two, '1' from 0 to 15 covers one, '2' from 15
  // to 30 covers two.
  expect(widthOf(made)).toBe(width);
});

test.each([false, true])('a row is dragged above another one, as a suggestion: %s', (isTracked) => {
  const open = (): CDocument => {
    const document = doc([100, 200], table([20, 20, 20], plain), p('after'));
    document.RecalculateAllAtOnce(true);
    const made = document.Content[0] as CTable;
    // Set after the table is built, so that its original rows are not suggestions themselves.
    document.SetGlobalTrackRevisions(isTracked);
    made.SelectRange(0, 2, 2, 2);
    made.Document_SetThisElementCurrent(false);
    const Paragraph = made.Content[0]!.Content[1]!.Content.GetFirstParagraph()!;
    document.dropSelectedText({ Paragraph, ContentPos: Paragraph.Get_StartPos() }, false);
    return document;
  };
  // Accepting and rejecting both change the document, so each needs one of its own with the same
  // drag.
  const [accepted, rejected] = [open(), open()];
  accepted.AcceptRevisionChanges(undefined, true);
  rejected.RejectRevisionChanges(undefined, true);
  const read = ({ Content: [made] }: CDocument): string[] => textsOf(made as CTable);
  expect(read(accepted)).toEqual(['g|h|i', 'a|b|c', 'd|e|f']);
  // Without suggestions there is nothing to reject and the row stays on top. With them, rejecting
  // brings back the old order.
  expect(read(rejected)).toEqual(isTracked ? ['a|b|c', 'd|e|f', 'g|h|i'] : ['g|h|i', 'a|b|c', 'd|e|f']);
});

test.each([
  ['a heading', plain, 0, ['a|b|c', 'a|b|c', 'd|e|f', 'g|h|i']],
  ['the last one', plain, 2, ['a|b|c', 'd|e|f', 'g|h|i', 'g|h|i']],
  ['one within a high cell', merged, 2, ['a|b|c', 'd|e|f', '^|h|i', '^|h|i', '^|k|l']],
  ['the last one of a high cell', merged, 3, ['a|b|c', 'd|e|f', '^|h|i', '^|k|l', '^|k|l']],
  ['one in which a high cell begins', merged, 1, ['a|b|c', 'd|e|f', 'd|e|f', '^|h|i', '^|k|l']],
])('a row that is cut comes back to its place, and once more: %s', (_what, rows, row, expected) => {
  const document = doc([100, 200], table([20, 20, 20], rows), p('after'));
  document.RecalculateAllAtOnce(true);
  const made = document.Content[0] as CTable;
  made.Content[0]!.SetHeader(true);
  // The keys are those of the filtered list, so they tell how many heading rows there are: one
  // heading adds a single 0 behind the texts.
  const read = (): unknown[] => [...textsOf(made), ...made.Content.filter(({ Pr }) => Pr.TableHeader).keys()];
  const before = read();
  made.SelectRange(0, row, 2, row);
  made.Document_SetThisElementCurrent(false);
  // Copied while the row is still there, and marked as cut by hand because the removal is a
  // separate step below.
  const copied = Object.assign(document.GetSelectedContent(), { IsCut: true, Select: false });
  document.edit(historydescription_Document_Cut, () => document.removeTaken());
  // The place is read from the cursor at each paste: first where the cut left it, then where the
  // first paste left it.
  const paste = (): void => {
    const Paragraph = document.GetCurrentParagraph(true)!;
    const place = { Paragraph, ContentPos: Paragraph.Get_ParaContentPos() };
    document.edit(historydescription_Document_Paste, () => copied.again().Insert(place));
  };
  paste();
  expect(read()).toEqual(before);
  paste();
  // Only texts are compared after the second paste, which adds one more row.
  expect(textsOf(made)).toEqual(expected);
});

test.each([
  ['one cell', false, 2],
  ['all of a table', true, 3],
])('a protected table gets new rows only where people may change all of it: %s', (_what, isWhole, expected) => {
  // This range is open to everyone in a document that is otherwise read-only. It lies either
  // around the words of the second cell or around the whole table.
  const [start, end] = ['<w:permStart w:id="7" w:edGrp="everyone"/>', '<w:permEnd w:id="7"/>'];
  const cell = (text: string): string => `<w:tc><w:tcPr/>${text}</w:tc>`;
  const open = `<w:p>${isWhole ? '' : start}<w:r><w:t>open</w:t></w:r>${isWhole ? '' : end}</w:p>`;
  const rows = `<w:tr>${cell(paragraph('a'))}</w:tr><w:tr>${cell(open)}</w:tr>`;
  const made = `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="1500"/></w:tblGrid>${rows}</w:tbl>`;
  // Both forms have a paragraph before the table, so the table is at index 1 either way.
  const body = isWhole ? `<w:p>${start}</w:p>${made}<w:p>${end}</w:p>` : `${paragraph('')}${made}${paragraph('')}`;
  const settings = '<w:documentProtection w:edit="readOnly" w:enforcement="1"/>';
  const document = openDocument(body, '', undefined, { settings });
  const target = document.Content[1] as CTable;
  target.SelectRange(0, 0, 0, 0);
  target.Document_SetThisElementCurrent(false);
  const copied = document.GetSelectedContent();
  // The cursor is in the open text in both cases. What differs is whether the rest of the table
  // may change: 2 means that no row was added, 3 that one was.
  const Paragraph = target.Content[1]!.Content[0]!.Content.GetFirstParagraph()!;
  copied.Insert({ Paragraph, ContentPos: Paragraph.Get_StartPos() });
  expect(target.Content.length).toBe(expected);
});

test.each([
  ['to its place', 2, 2],
  ['to the top', 2, 1],
  ['to the end', 1, 3],
])('a row of a section of repeated rows comes back into it: %s', (_what, from, to) => {
  const row = (text: string): string => `<w:tr><w:tc><w:tcPr/>${paragraph(text)}</w:tc></w:tr>`;
  const control = (kind: string, held: string): string =>
    `<w:sdt><w:sdtPr><w15:${kind}/></w:sdtPr><w:sdtContent>${held}</w:sdtContent></w:sdt>`;
  const items = ['a', 'b', 'c'].map((text) => control('repeatingSectionItem', row(text))).join('');
  const rows = `${row('head')}${control('repeatingSection', items)}${row('total')}`;
  const document = openDocument(
    `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="1500"/></w:tblGrid>${rows}</w:tbl>${paragraph('')}`,
  );
  const made = document.Content[0] as CTable;
  made.SelectRange(0, from, 0, from);
  made.Document_SetThisElementCurrent(false);
  const copied = Object.assign(document.GetSelectedContent(), { IsCut: true });
  document.edit(historydescription_Document_Cut, () => document.removeTaken());
  // `to` counts rows after the cut, when four are left: head, two items, total. So 3 is the total
  // row, and the cut row comes in behind the last item. Its neighbours there share no control; the
  // section is found because the cut row was in it and other rows still are.
  const Paragraph = made.Content[to]!.Content[0]!.Content.GetFirstParagraph()!;
  copied.Insert({ Paragraph, ContentPos: Paragraph.Get_StartPos() });
  // Head and total stay outside. The items have two controls each, the section and their own.
  expect(made.Content.map(({ controls }) => controls.length)).toEqual([0, 2, 2, 2, 0]);
  // One section shared by all three rows, and three items. A section copied along with the row
  // would make it 5.
  expect(new Set(made.Content.flatMap(({ controls }) => controls)).size).toBe(4);
});

test.each([
  ['text', '', '', 2],
  ['a control that can be deleted', '<w:text/>', '', 2],
  ['a control that stays', '<w:lock w:val="sdtLocked"/>', '', 3],
  ['a locked control', '<w:lock w:val="sdtContentLocked"/>', '', 3],
  ['a field of a form', '<w:text/>', '<w:documentProtection w:edit="forms" w:enforcement="1"/>', 3],
])('a row is cut as a whole only where all of it may go: %s', (_what, control, settings, expected) => {
  const text = run('b');
  // An empty `control` leaves `held` empty, and the row then gets the plain run instead.
  const held = control && `<w:sdt><w:sdtPr>${control}</w:sdtPr><w:sdtContent>${text}</w:sdtContent></w:sdt>`;
  const rows = [paragraph('a'), `<w:p>${held || text}</w:p>`, paragraph('c')].map(
    (line) => `<w:tr><w:tc>${line}</w:tc></w:tr>`,
  );
  const made = `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="1500"/></w:tblGrid>${rows.join('')}</w:tbl>`;
  const document = openDocument(made + paragraph(''), '', undefined, { settings });
  const target = document.Content[0] as CTable;
  target.SelectRange(0, 1, 0, 1);
  target.Document_SetThisElementCurrent(false);
  document.edit(historydescription_Document_Cut, () => document.removeTaken());
  // 2 means that the row itself went, 3 that it stayed in the table.
  expect(target.Content.length).toBe(expected);
});

const cell = (text: string): string => `<w:tc><w:tcPr/><w:p>${text}</w:p></w:tc>`;
/**
 * The same control either inside the paragraph, around the run, or outside, around the whole cell.
 */
const [inLine, aroundCell] = [
  (hold: (held: string) => string) => cell(hold(run('e'))),
  (hold: (held: string) => string) => hold(cell(run('e'))),
];
// Where the text beside the cursor may go, 'a' and 'b' replace 'd' and 'e'. Where it may not, they
// fill a new row above, with its third cell empty. A control that only resists deletion blocks
// this inside the paragraph, but not around the cell, where it can stay while the text changes.
test.each([
  ['can be deleted', '', inLine, ['a|b|c', 'a|b|f']],
  ['can not be deleted', 'sdtLocked', inLine, ['a|b|c', 'a|b|', 'd|e|f']],
  ['keeps its text', 'contentLocked', inLine, ['a|b|c', 'a|b|', 'd|e|f']],
  ['stays around its cell', 'sdtLocked', aroundCell, ['a|b|c', 'a|b|f']],
  ['keeps the text of its cell', 'contentLocked', aroundCell, ['a|b|c', 'a|b|', 'd|e|f']],
])(
  'copied cells take no text from beside the cursor that is locked: a control there %s',
  (_what, lock, put, expected) => {
    const hold = (held: string): string =>
      `<w:sdt><w:sdtPr>${lock && `<w:lock w:val="${lock}"/>`}</w:sdtPr><w:sdtContent>${held}</w:sdtContent></w:sdt>`;
    const row = (...cells: string[]): string => `<w:tr>${cells.join('')}</w:tr>`;
    const rows =
      row(...['a', 'b', 'c'].map((text) => cell(run(text)))) + row(cell(run('d')), put(hold), cell(run('f')));
    const grid = '<w:gridCol w:w="900"/>'.repeat(3);
    const document = openDocument(`<w:tbl><w:tblPr/><w:tblGrid>${grid}</w:tblGrid>${rows}</w:tbl>${paragraph('')}`);
    const made = document.Content[0] as CTable;
    // Two of the three cells, so this is not a whole row.
    made.SelectRange(0, 0, 1, 0);
    made.Document_SetThisElementCurrent(false);
    const copied = document.GetSelectedContent();
    const Paragraph = made.Content[1]!.Content[0]!.Content.GetFirstParagraph()!;
    copied.Insert({ Paragraph, ContentPos: Paragraph.Get_StartPos() });
    expect(textsOf(made)).toEqual(expected);
  },
);

test.each([
  ['a text', '', 2, ['a|b', 'a|b', 'c|d']],
  ['a prompt', '<w:showingPlcHdr/>', 2, ['a|b', 'a|b', 'c|d']],
  ['a text, which takes the words of a single cell', '', 1, ['a', 'ac']],
])('a row comes above another one from within the control of a cell: %s', (_what, prompt, width, expected) => {
  const held = (text: string): string =>
    cell(`<w:sdt><w:sdtPr>${prompt}<w:text/></w:sdtPr><w:sdtContent>${run(text)}</w:sdtContent></w:sdt>`);
  // With a width of 1 only the first text of a row is used, which makes a table of one column.
  const row = (...texts: string[]): string => `<w:tr>${texts.slice(0, width).map(held).join('')}</w:tr>`;
  const grid = '<w:gridCol w:w="900"/>'.repeat(width);
  const rows = row('a', 'b') + row('c', 'd');
  const document = openDocument(`<w:tbl><w:tblPr/><w:tblGrid>${grid}</w:tblGrid>${rows}</w:tbl>${paragraph('')}`);
  const made = document.Content[0] as CTable;
  made.SelectRange(0, 0, width - 1, 0);
  made.Document_SetThisElementCurrent(false);
  const copied = document.GetSelectedContent();
  document.RemoveSelection();
  const [control] = made.Content[1]!.Content[0]!.Content.GetAllContentControls();
  // The cursor goes inside the control, at its start: in the last case 'a' lands before 'c' and
  // gives 'ac'.
  control!.MoveCursorToContentControl(true);
  const Paragraph = document.GetCurrentParagraph(true)!;
  // The cursor's own position is used, as the start of the paragraph would be in front of the
  // control.
  copied.Insert({ Paragraph, ContentPos: Paragraph.Get_ParaContentPos() });
  expect(textsOf(made)).toEqual(expected);
});
