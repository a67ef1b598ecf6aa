/*
 * Tests work of several members in one workbook, where each has an engine of his own and a Session
 * passes changes between them. Edits go through member.edit and stay with the member until the
 * session takes them; take fixes whose changes come first, tell gives a member what the session
 * has, and settle exchanges until nothing is outstanding. The tests then compare cells, the text
 * listing and the binary, and look in told for what a member heard about steps that gave way. Rows
 * and columns in calls count from 0, names such as A3 from 1.
 */
import { expect, test, vi } from 'vitest';
import { Range } from '#pravik/cell/base/Range.ts';
import { changeBelongings } from '#pravik/cell/belongings/followers.ts';
import { writeDxf } from '#pravik/cell/binary/StyleTable.ts';
import { isRemoved, keptAfter } from '#pravik/cell/coediting/keptChanges.ts';
import { bytesOfDxf, dxfOf } from '#pravik/cell/coediting/travelValues.ts';
import { addComment, commentsOf } from '#pravik/cell/comments/CellComment.ts';
import { cacheOf, pivotsOf } from '#pravik/cell/pivots/pivotsOf.ts';
import { addRule, clearRules } from '#pravik/cell/rules/editRules.ts';
import { ruleOfRequest } from '#pravik/cell/rules/ruleRequest.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { slicersOf } from '#pravik/cell/slicers/slicersOf.ts';
import { setSparklineGroups, sparklineGroupsOf } from '#pravik/cell/sparklines/sheetSparklines.ts';
import { sparklineGroup } from '#pravik/cell/sparklines/sparklineGroup.ts';
import { CMultiTextElem } from '#pravik/cell/strings/CMultiTextElem.ts';
import { CellXfs } from '#pravik/cell/styles/CellXfs.ts';
import { Font } from '#pravik/cell/styles/Font.ts';
import { Num } from '#pravik/cell/styles/Num.ts';
import { AutoFilter } from '#pravik/cell/tables/AutoFilter.ts';
import { setFilter } from '#pravik/cell/tables/filterRows.ts';
import type { TablePart } from '#pravik/cell/tables/TablePart.ts';
import { addTable, changeTable, resizeTable } from '#pravik/cell/tables/tableCommands.ts';
import { CDataValidation, setValidation, validationsOf } from '#pravik/cell/validation/DataValidation.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { c_oKweSortOptions } from '#pravik/common/base/codes/sorting.ts';
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { type KeptItem, keptOf } from '#pravik/common/base/records/keptItems.ts';
import type { CChartSpace } from '#pravik/common/charts/model/CChartSpace.ts';
import type { SessionRights } from '#pravik/common/history/coediting/sessionMessages.ts';
import { DocSaveParams } from '#pravik/word/binary/DocSaveParams.ts';
import { randomOf, Session, workTogether } from './coEditingSession.ts';
import { enginesOf } from './ownEngines.ts';
import { makeBinary, type SheetMember } from './sheetEditingMember.ts';

// The first engine takes a while to make.
vi.setConfig({ testTimeout: 120_000 });
// Files say when they were saved.
vi.useFakeTimers({ toFake: ['Date'], now: 0 });

const cells: Record<string, string> = { D1: '=SUM(A1:A6)', D2: '=Other!A1&A3', D3: '=A2*2', E4: 'text' };
// Columns A to C get the same number in each row: 3, 6, 4, 7, 5, 8, 11 and 9 for rows 1 to 8. They
// are distinct and not in order, so a sort moves rows and shows which row went where.
for (let row = 1; row <= 8; row++) for (const col of 'ABC') cells[col + row] = String(((row * 7) % 5) + row);
const start = makeBinary(cells, ['First', 'Other']);

const engineOf = enginesOf<typeof import('./sheetEditingMember.ts')>('sheetEditingMember.ts');
/**
 * The class comes from the engine of that name and not from an import, which is why the import
 * above brings its type alone.
 */
const join = async (name: string, binary = start): Promise<SheetMember> =>
  new (await engineOf(name)).SheetMember(name, binary);

test.each([1, 2, 3])('three who work in one workbook end with the same: %s', async (first) => {
  // The run depends on the seed alone, so a failing one can be repeated with the same number.
  const random = randomOf(first);
  const members = [await join('a'), await join('b'), await join('c')];
  const session = new Session();
  workTogether(session, members, random, 150, (member) => member.doAny(random));
  // Somebody who joins after everything has happened gets the whole record at once and must arrive
  // at the same workbook as those who lived through it.
  const late = await join('d');
  session.tell(late);
  const [one] = members;
  for (const other of [...members, late]) {
    // The listing is compared first, as it shows where two members differ. The binary is compared
    // as true or false, which keeps its content out of the message.
    expect(other.text, other.name).toBe(one!.text);
    expect(other.binary === one!.binary, other.name).toBe(true);
  }
});

/** What a cell of the first sheet has: a formula, or a value. */
const read = ({ workbook }: SheetMember, name: string): string =>
  workbook.aWorksheets[0]!.getRange2(name)!.getValueForEdit();
const type = (member: SheetMember, name: string, text: string): void =>
  member.edit((ws) => ws.getRange2(name)!.setValue(text));

/**
 * Takes away the second sheet, Other.
 */
const removeSheet = (member: SheetMember): void => member.edit(({ workbook }) => workbook.removeWorksheet(1));
/**
 * Takes away row 3, whose index is 2.
 */
const removeOneRow = (member: SheetMember): void => member.edit((ws) => ws.removeRows(2, 2));
/**
 * Pastes a block: what place names is replaced as a whole by the draft, while cells says which
 * part of it has the text. The rest of the block is pasted empty, which matters where two members
 * reach for one of its cells.
 */
const pasteInto =
  (place: string, cells = place) =>
  (ws: Worksheet): void => {
    const { bbox } = ws.getRange2(place)!;
    const draft = ws.beginDraft(bbox);
    draft.getRange2(cells)!.setValue('pasted');
    ws.takeDraft(draft, bbox, true);
  };
const change =
  (name: string) =>
  (member: SheetMember): void =>
    member.edit(member.others[name]!);

// Member a comes first, so his row stays at 3 and that of b moves to 4 with what b typed. The old
// row 3 follows as row 5.
test('two who insert a row at one place each write into their own', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  for (const member of [a, b]) {
    member.edit((ws) => ws.insertRowsBefore(2, 1));
    type(member, 'A3', member.name);
  }
  session.take(a);
  session.settle([a, b]);
  const column = (): string[] => ['A3', 'A4', 'A5'].map((name) => read(b, name));
  expect(column()).toEqual(['a', 'b', cells.A3]);
  // The two steps are the text and the row. Once both are undone, b's row moves up to 3 and the
  // old rows follow it.
  for (let step = 0; step < 2; step++) a.history.Undo();
  session.settle([a, b]);
  expect(column()).toEqual(['b', cells.A3, cells.A4]);
});

// Where the second member changes something that the first has removed, the change falls away and
// he hears of it. Where both remove the same thing, both have what they wanted and nobody is told.
test.each<[what: string, first: (member: SheetMember) => void, second: (member: SheetMember) => void, isTold: boolean]>(
  [
    ['the sheet of its settings', removeSheet, (b) => b.edit((ws) => ws.setDisplayGridlines(false), 1), true],
    ['the row of a format', removeOneRow, (b) => b.edit((ws) => ws.getRange2('B3')!.setBold(true)), true],
    ['the row of a value', removeOneRow, (b) => type(b, 'B3', 'new'), true],
    ['one of the rows of a pasted block', removeOneRow, (b) => b.edit(pasteInto('B2:B4')), true],
    ['the row of a pasted cell', removeOneRow, (b) => b.edit(pasteInto('B3')), true],
    ['the cell of a comment', removeOneRow, (b) => b.comment(2, 1, 'Why?'), true],
    ['the sheet of a new chart', removeSheet, (b) => b.edit(b.rareEdits(() => 0)['chart']!, 1), true],
    ['the name that stands for something else now', change('no name'), change('a name for more'), true],
    ['the sheet that is removed twice', removeSheet, removeSheet, false],
    ['the row that is removed twice', removeOneRow, removeOneRow, false],
    ['the name that is removed twice', change('no name'), change('no name'), false],
  ],
)('who changes what somebody has removed hears of it: %s', async (_what, first, second, isTold) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // Some cases need a name in the workbook, so one is defined and shared before the two part.
  change('a name')(a);
  session.settle([a, b]);
  first(a);
  second(b);
  session.take(a);
  session.settle([a, b]);
  expect([a.binary === b.binary, a.told, b.told]).toEqual([true, [], isTold ? ['removed by a'] : []]);
});

test('what somebody loses with cells that another removes comes back with these, and he can take it back', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const before = a.binary;
  removeOneRow(a);
  removeSheet(a);
  // With the new row on top, the row that a removes is row 4 for b. What b types and pastes there
  // is lost when a's removal comes first.
  b.edit((ws) => ws.insertRowsBefore(0, 1));
  type(b, 'B4', 'new');
  type(b, 'C4', 'replaced');
  b.edit(pasteInto('E3:F5'));
  b.edit(b.rareEdits(() => 0)['chart']!, 1);
  type(b, 'A4', 'taken back');
  // Takes back the text in A4, so that cell must come back with its old value and not with 'taken
  // back'.
  b.history.Undo();
  session.take(a);
  session.settle([a, b]);
  // One row was added above and one removed, so B4 holds its old value again, and there is one
  // sheet.
  expect([read(a, 'B4'), a.workbook.aWorksheets.length]).toEqual([cells.B4, 1]);
  for (let step = 0; step < 2; step++) {
    a.history.Undo();
    // The first undo brings the sheet back and the second the row. Now a writes over C4 before he
    // has heard anything further, and his newer text must win over the 'replaced' that returns
    // with the row.
    if (step) type(a, 'C4', 'newer');
    session.settle([a, b]);
  }
  expect(['A4', 'B4', 'C4', 'B5'].map((name) => read(b, name))).toEqual([cells.A3, 'new', 'newer', cells.B4]);
  // The part of the pasted block that lay in the removed row is back, so it is whole again from E3
  // to F5.
  expect(['E2', 'E3', 'E4', 'F4', 'F5'].map((name) => read(b, name))).toEqual(['', ...Array(4).fill('pasted')]);
  expect(a.workbook.aWorksheets[1]!.Drawings.length).toBe(1);
  expect(a.binary === b.binary).toBe(true);
  for (const member of [b, a]) {
    // Once each has taken back everything, the binary must be the very one from the beginning.
    while (member.history.Can_Undo()) member.history.Undo();
    session.settle([a, b]);
  }
  expect([a.binary === before, b.binary === before]).toEqual([true, true]);
});

test('who removes a sheet to which another adds a chart at that moment has to give way', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(a.rareEdits(() => 0)['chart']!, 1);
  removeSheet(b);
  // Here a's chart comes first, so b's removal of the sheet is what gives way: the sheet stays
  // with its one chart, and b hears of a.
  session.settle([a, b]);
  expect([a, b].map(({ workbook }) => workbook.aWorksheets[1]?.Drawings.length)).toEqual([1, 1]);
  expect(b.told).toEqual(['a']);
});

// The formula in F5 goes down two rows, to F7. A4 becomes A6, C8 becomes C10, and both sheets have
// their new names. Sorting the first two rows downwards swaps 3 and 6, so what b typed in C1 ends
// up in C2 and names A2.
test('formulas mean the same cells, whatever others move and rename at the same time', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  type(b, 'F5', '=A4&Other!B2&First!C8');
  type(b, 'F8', 'beside');
  type(b, 'C1', '=A1*3');
  a.edit((ws) => ws.insertRowsBefore(2, 2));
  a.edit((ws) => ws.setName('New'));
  a.edit((ws) => ws._doSort(ws.getRange3(0, 0, 1, 2), c_oKweSortOptions.Descending, 0));
  a.edit((ws) => ws.setName('Old'), 1);
  session.take(a);
  session.settle([a, b]);
  for (const member of [a, b])
    expect(['F7', 'F10', 'C2'].map((name) => read(member, name))).toEqual(['=A6&Old!B2&New!C10', 'beside', '=A2*3']);
  // One takes back what he has sorted, and the other what he has typed there.
  type(b, 'C1', '=A1*4');
  type(b, 'C1', '');
  a.edit((ws) => ws._doSort(ws.getRange3(0, 0, 1, 2), c_oKweSortOptions.Ascending, 0));
  session.settle([a, b]);
  a.history.Undo();
  b.history.Undo();
  session.settle([a, b]);
  for (const member of [a, b]) expect(['C1', 'C2'].map((name) => read(member, name))).toEqual(['=A1*4', '=A2*3']);
});

test.each([false, true])(
  'who has had to give way can put his own there, also once the other is gone: %s',
  async (isGone) => {
    const [a, b] = [await join('a'), await join('b')];
    const session = new Session();
    // Both write into A1 and A2 in two steps each. The session hears a first, so b has to give
    // way, and is told so once and not for each cell.
    for (const member of [a, b])
      for (const place of ['A1', 'A2']) member.edit((ws) => ws.getRange2(place)!.setValue(member.name));
    session.settle([a, b]);
    expect([read(b, 'A1'), b.told]).toEqual(['a', ['a']]);
    // Undoes the second of a's steps, so A2 is free again while A1 still has a's text. What b then
    // puts back must reach both cells.
    if (isGone) a.history.Undo();
    session.settle([a, b]);
    b.useOwn!();
    session.settle([a, b]);
    for (const member of [a, b]) expect(['A1', 'A2'].map((place) => read(member, place))).toEqual(['b', 'b']);
  },
);

/**
 * The last column of a sheet has the index 16,383 and the last row 1,048,575, so these ranges
 * reach across the whole sheet.
 */
const wholeRow = (ws: Worksheet, row: number) => ws.getRange3(row, 0, row, 16_383);
const wholeColumn = (ws: Worksheet, col: number) => ws.getRange3(0, col, 1_048_575, col);
const sortBy = (ws: Worksheet, col: number): unknown =>
  ws._doSort(ws.getRange3(0, 0, 7, 2), c_oKweSortOptions.Ascending, col);

// The flag says whether b's sort gives way. It can be carried over to rows that were added or
// removed, but not to rows in another order or to joined cells.
test.each<[string, (ws: Worksheet) => unknown, boolean]>([
  ['removes a row', (ws) => wholeRow(ws, 4).deleteCellsShiftUp(), false],
  ['inserts one', (ws) => ws.insertRowsBefore(4, 1), false],
  ['sorts them otherwise', (ws) => sortBy(ws, 2), true],
  ['merges some', (ws) => ws.getRange2('A2:B2')!.merge(), true],
])('who sorts rows while another %s has them in order, or hears of it', async (_what, change, isTaken) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(change);
  b.edit((ws) => sortBy(ws, 0));
  session.take(a);
  session.settle([a, b]);
  expect([a.binary === b.binary, b.told]).toEqual([true, isTaken ? ['a'] : []]);
  // An empty cell reads as 0 and is dropped, so the inserted row does not count as out of order.
  const column = Array.from({ length: 8 }, (_, row) => Number(read(b, `A${row + 1}`))).filter((value) => value > 0);
  if (!isTaken) expect(column).toEqual(column.toSorted((one, other) => one - other));
});

// After the sort, or with some cells of the row elsewhere, the row that b meant is no longer one
// row. His removal falls away as a whole, and the listing stays as a left it.
test.each<[string, (ws: Worksheet) => unknown]>([
  ['sorts', (ws) => sortBy(ws, 0)],
  ['moves in part', (ws) => ws.getRange2('A2:B3')!.addCellsShiftBottom()],
])('who removes a row that another %s takes nothing else away, and hears of it', async (_what, change) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(change);
  const first = a.text;
  b.edit((ws) => ws.removeRows(4, 4));
  session.take(a);
  session.settle([a, b]);
  expect([a.text, b.text, b.told]).toEqual([first, first, ['a']]);
});

test('who sorts rows and removes one while another removes one, too, takes no third one away', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // Joins each row to one text and sorts these, so that rows are compared as a set and their order
  // does not matter. A row that was torn apart would show as a different text.
  const rowsOf = (one: SheetMember): string[] =>
    Array.from({ length: 8 }, (_, row) => ['A', 'B', 'C'].map((col) => read(one, col + (row + 1))).join()).sort();
  a.edit((ws) => ws.removeRows(2, 2));
  const left = rowsOf(a);
  b.edit((ws) => ws._doSort(ws.getRange3(0, 0, 7, 2), c_oKweSortOptions.Descending, 0));
  b.edit((ws) => ws.removeRows(4, 4));
  session.take(a);
  session.settle([a, b]);
  // The removal by a stands and both steps of b give way, so exactly the seven filled rows that a
  // had left are there.
  expect([rowsOf(a), rowsOf(b), b.told]).toEqual([left, left, ['a']]);
});

// For b, the two cells of row 2 move two places to the right, so the old A2 is in C2 and his text
// in B2. The column that a inserts at B must change neither.
test('what is typed while another inserts a column stays in the new cell that it was typed into', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => ws.insertColsBefore(1, 1));
  b.edit((ws) => ws.getRange2('A2:B2')!.addCellsShiftRight());
  type(b, 'B2', 'new');
  session.take(a);
  session.settle([a, b]);
  expect([a.text === b.text, read(b, 'B2'), read(b, 'C2')]).toEqual([true, 'new', cells.A2]);
});

test('who moves cells among which another inserts a row hears that they stay where they were', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => ws.insertRowsBefore(4, 1));
  const first = a.text;
  // Range takes the first column and row, then the last: this moves A3:B6 to G10:H13. The row
  // inserted by a lies in the middle of the block, so the move gives way.
  b.edit((ws) => ws._moveRange(new Range(0, 2, 1, 5), new Range(6, 9, 7, 12), false, ws));
  session.take(a);
  session.settle([a, b]);
  expect([a.text, b.text, b.told]).toEqual([first, first, ['a']]);
});

test.each([false, true])(
  'rows that somebody sorts stay whole when another takes back the removal of a single cell: %s',
  async (isSeen) => {
    const [a, b] = [await join('a'), await join('b')];
    const session = new Session();
    const rows = ({ workbook }: SheetMember): string[] =>
      Array.from({ length: 8 }, (_, row) =>
        [0, 1, 2].map((col) => workbook.aWorksheets[0]!.getCell3(row, col).getValue()).join(' '),
      );
    a.edit((ws) => {
      // Fills eight rows so that the first digit names the row: 9, 91, 92 down to 2, 21, 22. A
      // line with differing first digits has been torn apart. The order is descending, so an
      // ascending sort moves the rows.
      for (let cell = 0; cell < 24; cell++)
        ws.getCell3(Math.floor(cell / 3), cell % 3).setValue(`${9 - Math.floor(cell / 3)}${cell % 3 || ''}`);
    });
    session.settle([a, b]);
    const sorted = rows(a).sort();
    // Removes one cell, and those below it in column B move up. From here the lines do not match
    // until b takes that back.
    b.edit((ws) => ws.getRange2('B4')!.deleteCellsShiftUp());
    if (isSeen) session.settle([a, b]);
    a.edit((ws) => sortBy(ws, 0));
    session.take(b);
    session.settle([a, b]);
    b.history.Undo();
    session.settle([a, b]);
    // What was sorted without knowing of the removal has given way.
    expect([rows(b).sort(), a.told]).toEqual([sorted, isSeen ? [] : ['b']]);
    expect([rows(a), a.binary === b.binary]).toEqual([rows(b), true]);
  },
);

/**
 * Names who acts, 0 for a and 1 for b, and what he does, which is an edit of the first sheet or an
 * undo of his last step.
 */
type SharedEdit = readonly [who: 0 | 1, change: ((ws: Worksheet) => unknown) | 'undo'];
const cutCell = (row: number, col: number) => (ws: Worksheet) => ws.getRange3(row, col, row, col).deleteCellsShiftUp();
const removeRow = (row: number) => (ws: Worksheet) => ws.removeRows(row, row);
const insertRow = (row: number) => (ws: Worksheet) => ws.insertRowsBefore(row, 1);
/**
 * Column F lies beside the three columns whose lines are checked, so this text cannot tear a line.
 */
const writeAt = (row: number) => (ws: Worksheet) => ws.getCell3(row, 5).setValue('5');

test.each<[string, readonly SharedEdit[]]>([
  [
    'a row that another inserts',
    [
      [1, cutCell(0, 2)],
      [0, insertRow(6)],
      [1, 'undo'],
    ],
  ],
  [
    'one that another removes',
    [
      [1, cutCell(4, 1)],
      [0, removeRow(4)],
      [1, 'undo'],
    ],
  ],
  [
    'two removals',
    [
      [1, cutCell(1, 1)],
      [1, cutCell(0, 2)],
      [0, insertRow(3)],
      [1, 'undo'],
      [1, 'undo'],
    ],
  ],
  [
    'a row in between',
    [
      [1, cutCell(3, 0)],
      [1, removeRow(6)],
      [0, removeRow(2)],
      [1, 'undo'],
      [1, 'undo'],
    ],
  ],
  [
    'what another writes',
    [
      [1, cutCell(3, 2)],
      [1, insertRow(4)],
      [0, writeAt(3)],
      [1, 'undo'],
      [1, 'undo'],
    ],
  ],
])('lines are whole when single cells are put back, though there was %s', async (_what, steps) => {
  // Each case runs twice: once with everybody informed after each step, and once with b's steps
  // taken at once while those of a wait until the end.
  for (const isSeen of [false, true]) {
    const members = [await join('a'), await join('b')] as const;
    const session = new Session();
    members[0].edit((ws) => {
      // Each value is the letter of its column and the index of its row, so a0, b0 and c0 make a
      // line.
      for (let cell = 0; cell < 24; cell++)
        ws.getCell3(Math.floor(cell / 3), cell % 3).setValue(`${'abc'[cell % 3]}${Math.floor(cell / 3)}`);
    });
    session.settle(members);
    const before = members[0].text;
    for (const [who, change] of steps) {
      if (change === 'undo') members[who].history.Undo();
      else members[who].edit(change);
      if (isSeen) session.settle(members);
      else session.take(members[1]);
    }
    session.settle(members);
    const lines = Array.from({ length: 9 }, (_, row) =>
      [0, 1, 2].map((col) => members[0].workbook.aWorksheets[0]!.getCell3(row, col).getValue().slice(1)),
    );
    // Without the letter, the cells of a whole line are equal. More than one distinct value, an
    // empty one included, means that a cell was put back into the wrong line.
    expect(lines.filter((line) => new Set(line).size > 1)).toEqual([]);
    expect(members[0].binary === members[1].binary).toBe(true);
    // One who was too late has had to give way, and has nothing left to take back.
    if (members[0].told.length) continue;
    // The steps of b are undone already, so once a takes back his single edit the listing must be
    // that of the beginning.
    members[0].history.Undo();
    session.settle(members);
    expect(members.map(({ text }) => text)).toEqual([before, before]);
  }
});

/**
 * The steps of one member, run in order. They take the member and not the sheet, so an undo or a
 * redo can stand among them.
 */
type Edits = readonly ((member: SheetMember) => unknown)[];
/**
 * Moves a block, or copies it with isCopy, to a place on the sheet with the given index. The sizes
 * of both blocks should agree, as the boxes are passed on as they are.
 */
const moveTo =
  (from: string, to: string, sheet = 0, isCopy = false): Edits[number] =>
  (member) =>
    member.edit((ws) =>
      ws._moveRange(ws.getRange2(from)!.bbox, ws.getRange2(to)!.bbox, isCopy, ws.workbook.aWorksheets[sheet]!),
    );
/**
 * The text names its writer, as in a's or b's, so the listing shows whose text has stayed.
 */
const write =
  (place: string): Edits[number] =>
  (member) =>
    type(member, place, `${member.name}'s`);
const edit =
  (change: (ws: Worksheet) => unknown): Edits[number] =>
  (member) =>
    member.edit(change);
const undo: Edits[number] = ({ history }) => history.Undo();

// Each entry has what the other does, the steps of a, those of b, and the text that must be there
// afterwards. In the case with two written cells, a's move carries G3 to G4, where b has written
// as well, so his two texts meet in one cell and the one from G4 stays.
test.each<[string, Edits, Edits, string]>([
  ['moves something else there', [moveTo('E4', 'F2')], [moveTo('A1', 'F2')], 'text'],
  ['writes there', [moveTo('E4', 'F2')], [write('F2')], 'text'],
  ['removes the column', [moveTo('E4', 'F2')], [edit((ws) => ws.removeCols(5, 5))], 'text'],
  ['brings back what he had written there', [write('F2')], [write('F2'), undo, ({ history }) => history.Redo()], "a's"],
  [
    'removes the column and then the row',
    [write('F2')],
    [edit((ws) => ws.removeCols(5, 5)), edit((ws) => ws.removeRows(1, 1))],
    "a's",
  ],
  [
    'writes there, too, though the column had been gone for a moment',
    [write('F2'), edit((ws) => ws.removeCols(5, 5)), undo],
    [write('F2')],
    "a's",
  ],
  [
    'writes in two cells, one of which has come to the place of the other',
    [moveTo('G2:H3', 'G3:H4')],
    [write('G4'), (member) => type(member, 'G3', 'second')],
    "b's",
  ],
  [
    'links two cells, one of which has come to the place of the other',
    [moveTo('G2:H3', 'G3:H4')],
    [(member) => member.link('G4', 'mailto:b'), (member) => member.link('G3', 'mailto:c')],
    'mailto:b',
  ],
  [
    'links the same cell, though its column had been gone for a moment',
    [(member) => member.link('G4', 'mailto:a'), edit((ws) => ws.removeCols(6, 6)), undo],
    [(member) => member.link('G4', 'mailto:b')],
    'mailto:a',
  ],
  [
    'moves a block to where his link has come',
    [moveTo('G7', 'I5')],
    [(member) => member.link('G7', 'mailto:b'), moveTo('K1:K2', 'I5:I6')],
    'mailto:b',
  ],
])('what somebody has put somewhere is there, and another hears of it who %s', async (_what, first, second, text) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  for (const change of first) change(a);
  for (const change of second) change(b);
  session.take(a);
  session.settle([a, b]);
  // Counts the lines of the listing that end with the text, wherever the cell is now. One means
  // that it was neither lost nor doubled.
  const count = (member: SheetMember): number =>
    member.text.split('\n').filter((line) => line.endsWith(` ${text}`)).length;
  expect([count(a), count(b), b.told]).toEqual([1, 1, ['a']]);
});

/**
 * Each value is the name of its own cell, so the listing shows where a cell came from. Some
 * places, such as C1 and B3, are empty.
 */
const small = makeBinary({ A1: 'a1', B1: 'b1', A2: 'a2', B2: 'b2', C2: 'c2', A3: 'a3', C3: 'c3', A4: 'a4', B5: 'b5' }, [
  'First',
  'Other',
]);
/**
 * Sorts rows 1 to 6 of columns A to D by one column; rows beyond the filled ones take part as
 * empty.
 */
const sort = (col: number, isUp: boolean): Edits[number] =>
  edit((ws) =>
    ws._doSort(ws.getRange3(0, 0, 5, 3), isUp ? c_oKweSortOptions.Ascending : c_oKweSortOptions.Descending, col),
  );
const addRows = (row: number, count: number): Edits[number] => edit((ws) => ws.insertRowsBefore(row, count));
const addCols = (col: number, count: number): Edits[number] => edit((ws) => ws.insertColsBefore(col, count));

test.each<[string, Edits, Edits]>([
  [
    'a block that covers others, while rows are added and sorted',
    [moveTo('B7:B8', 'A3:A4')],
    [edit((ws) => ws.getRange2('E7')!.addCellsShiftBottom()), undo, addRows(2, 1), sort(1, true)],
  ],
  [
    'new columns, while new rows are sorted twice',
    [addCols(0, 2), addCols(1, 1)],
    [addRows(2, 2), sort(2, true), sort(0, false), write('A7')],
  ],
])('once all have taken everything back, all is as before: %s', async (_what, first, second) => {
  const [a, b] = [await join('a', small), await join('b', small)];
  const session = new Session();
  const before = a.binary;
  for (const change of first) change(a);
  for (const change of second) change(b);
  session.settle([a, b]);
  // Takes back one step of each member per round, with an exchange in between, so the undos of
  // both interleave until neither has any left.
  while ([a, b].some(({ history }) => history.Can_Undo())) {
    for (const { history } of [a, b]) if (history.Can_Undo()) history.Undo();
    session.settle([a, b]);
  }
  // The listing is also compared with that of a new member who opens the same file and has done
  // nothing.
  expect([a.text, a.binary === before, b.binary === before]).toEqual([(await join('c', small)).text, true, true]);
});

const shiftCellsAt = (place: string, isRight: boolean): Edits[number] =>
  edit((ws) => (isRight ? ws.getRange2(place)!.addCellsShiftRight() : ws.getRange2(place)!.addCellsShiftBottom()));

// Each entry names a text that must be there once, what somebody does, and the steps. A step is an
// edit by member 0 or 1, or the name of a session call for him, so a case fixes exactly who knew
// what at which time. In the third case, b learns of the new row and types into it while its undo
// is on the way; the text b1, which he saw one row further down, must not suffer from that.
test.each<[string, string, readonly (readonly [who: 0 | 1, Edits[number] | 'take' | 'tell'])[]]>([
  [
    'b2',
    'puts cells between columns that he has just brought back',
    [
      [1, edit((ws) => ws.removeCols(2, 3))],
      [1, 'take'],
      [0, 'tell'],
      [1, undo],
      [0, shiftCellsAt('B2:C3', true)],
      [0, 'take'],
      [1, shiftCellsAt('C2:D3', false)],
      [1, edit((ws) => ws.removeCols(3, 3))],
    ],
  ],
  [
    'b2',
    'writes where he has moved cells over which another has copied others',
    [
      [0, moveTo('B2:C3', 'B1:C2', 0, true)],
      [1, moveTo('B1:B2', 'A3:A4', 1)],
      [1, edit((ws) => ws.workbook.aWorksheets[1]!.getRange2('A3')!.setValue('new'))],
    ],
  ],
  [
    'b1',
    'writes into a new row that another takes back',
    [
      [0, addRows(0, 1)],
      [0, 'take'],
      [0, undo],
      [1, 'tell'],
      [1, (member) => type(member, 'B1', '=A3')],
    ],
  ],
  [
    "b's",
    'takes back and brings back what he did before the other added the columns for it',
    [
      [0, write('E6')],
      [0, 'take'],
      [1, 'tell'],
      [0, edit((ws) => ws.getRange2('D6')!.deleteCellsShiftLeft())],
      [0, undo],
      [0, undo],
      [0, ({ history }) => history.Redo()],
      [1, addCols(0, 2)],
      [1, 'take'],
      [1, write('A1')],
    ],
  ],
  [
    'b1',
    'writes where he had moved it away, though another was faster',
    [
      [0, moveTo('A1:B2', 'E7:F8')],
      [1, moveTo('B1:C1', 'N14:O14')],
      [1, write('B1')],
    ],
  ],
  [
    'a1',
    'moves a block of which another has sorted the lines apart',
    [
      [0, addRows(0, 1)],
      [0, sort(0, false)],
      [1, shiftCellsAt('C2', true)],
      [1, write('G9')],
      [1, moveTo('B2:B3', 'A2:A3')],
    ],
  ],
  [
    'c3',
    'removes rows from which another has moved cells',
    [
      [1, shiftCellsAt('A2:B3', false)],
      [0, shiftCellsAt('A2:B2', true)],
      [1, edit((ws) => ws.removeRows(3, 4))],
    ],
  ],
  [
    'a3',
    'takes back what he wrote where another has moved a block since',
    [
      [1, write('D4')],
      [1, 'take'],
      [0, 'tell'],
      [0, moveTo('A3:B4', 'D4:E5')],
      [0, 'take'],
      [1, 'tell'],
      [1, undo],
    ],
  ],
  [
    'pasted',
    'writes where he has moved one of its cells',
    [
      [0, addRows(3, 2)],
      [0, edit(pasteInto('D6:E6', 'E6'))],
      [1, moveTo('E4', 'A4')],
      [1, write('A4')],
    ],
  ],
  [
    'pasted',
    'takes back what he wrote in one of its cells',
    [
      [1, write('B4')],
      [1, 'take'],
      [0, 'tell'],
      [1, undo],
      [0, edit(pasteInto('B3:B4', 'B4'))],
    ],
  ],
  [
    'pasted',
    'removes cells beside some of its lines',
    [
      [0, edit((ws) => ws.getRange2('A1:B1')!.deleteCellsShiftLeft())],
      [1, edit(pasteInto('D1:E2', 'D1'))],
    ],
  ],
  [
    'b1',
    'pastes where he had written before, and another has moved it',
    [
      [1, write('B3')],
      [1, edit(pasteInto('B3:B4', 'B3'))],
      [0, moveTo('B1:C1', 'B3:C3')],
    ],
  ],
  [
    'c3',
    'has removed rows, undone that and redone it, and another has moved cells there',
    [
      [0, moveTo('C3', 'C9')],
      [1, edit((ws) => ws.removeRows(8, 9))],
      [1, undo],
      [1, ({ history }) => history.Redo()],
    ],
  ],
  [
    'b5',
    'joins it with empty cells, of which another has removed the first',
    [
      [0, edit((ws) => ws.getRange2('A3:C3')!.deleteCellsShiftUp())],
      [1, edit((ws) => ws.getRange2('B3:B6')!.merge())],
    ],
  ],
  [
    'b5',
    'writes in its cell, which he had joined for a moment with one where another writes',
    [
      [1, edit((ws) => ws.getRange2('A5:B6')!.merge())],
      [1, edit((ws) => ws.getRange2('A5:B6')!.unmerge())],
      [1, write('B5')],
      [0, write('B6')],
    ],
  ],
  [
    '=A7',
    'writes there behind a column whose cells he could not move away',
    [
      [0, edit((ws) => ws.getRange2('D3:D4')!.merge())],
      [0, (member) => type(member, 'D2', '=A7')],
      [0, edit((ws) => ws._getCell(0, 4, (cell) => cell.setFormula('A8', false, ws.getRange2('E1:F1')!.bbox)))],
      [1, moveTo('B1:C1', 'D1:E1')],
      [1, edit((ws) => ws.removeCols(1, 1))],
      [1, write('C2')],
    ],
  ],
  [
    'mailto:b',
    'removes a row with a cell that he has linked, and another has moved cells there',
    [
      [0, moveTo('C3', 'C9')],
      [1, (member) => member.link('C9', 'mailto:b')],
      [1, edit((ws) => ws.removeRows(8, 8))],
    ],
  ],
  [
    'a1 -> mailto:b',
    'links it below a new row, while another removes its row, and then others for a moment, and takes that back',
    [
      [0, edit((ws) => ws.removeRows(0, 0))],
      [0, edit((ws) => ws.removeRows(0, 1))],
      [1, edit((ws) => ws.insertRowsBefore(0, 1))],
      [1, (member) => member.link('A2', 'mailto:b')],
      [0, undo],
      [0, 'take'],
      [0, undo],
      [1, 'take'],
      [1, 'take'],
    ],
  ],
  [
    '=A3',
    'names a cell that another had covered for a moment',
    [
      [0, moveTo('E3:E4', 'A3:A4')],
      [0, 'take'],
      [0, undo],
      [0, 'take'],
      [1, (member) => type(member, 'F9', '=A3')],
    ],
  ],
  [
    'a3',
    'moves a block to cells that another takes to another sheet',
    [
      [1, moveTo('A4', 'C2')],
      [0, moveTo('C1:D2', 'A2:B3', 1)],
    ],
  ],
  [
    'a2',
    'takes back the block that had covered it, into which another has added columns',
    [
      [0, moveTo('A3:B3', 'A2:B2')],
      [0, 'take'],
      [0, undo],
      [1, addCols(1, 2)],
    ],
  ],
  [
    'pasted',
    'writes where another has pasted, and that one removes and brings back the column',
    [
      [1, (member) => type(member, 'B3', '=A2')],
      [0, edit(pasteInto('A2:B3', 'B3'))],
      [0, edit((ws) => ws.removeCols(1, 1))],
      [0, 'take'],
      [1, 'tell'],
      [0, undo],
    ],
  ],
  [
    "a's",
    'has removed and brought back the columns to which another moves what he writes, and writes over that',
    [
      [0, write('B1')],
      [0, moveTo('A1:B1', 'A2:B2', 1)],
      [1, (member) => member.edit((ws) => ws.removeCols(0, 1), 1)],
      [1, undo],
      [1, write('B1')],
      [0, 'take'],
      [0, (member) => member.edit((ws) => ws.insertColsBefore(1, 1), 1)],
    ],
  ],
])('%s is still there when somebody %s', async (text, _what, steps) => {
  const members = [await join('a', small), await join('b', small)] as const;
  const session = new Session();
  // The words take and tell are names of methods of the session, called here with the member of
  // that step; anything else is an edit.
  for (const [who, step] of steps)
    if (typeof step === 'string') session[step](members[who]);
    else step(members[who]);
  session.settle(members);
  const { length } = members[0].text.split('\n').filter((line) => line.endsWith(` ${text}`));
  // Finding the text once would not be enough: both members must also hold the same workbook.
  expect([length, members[1].binary === members[0].binary]).toEqual([1, true]);
});

test('a link to a cell is there once when the columns go that had come before both, and another has written since', async () => {
  const [a, b] = [await join('a', small), await join('b', small)];
  const session = new Session();
  a.link('D6', '#First!B1');
  // Moves the link to E6 and its target to C1. When the column goes again, both must be back at D6
  // and B1, and the text that b wrote without knowing of it must not double the link.
  addCols(0, 1)(a);
  session.take(a);
  write('B6')(b);
  undo(a);
  session.settle([a, b]);
  for (const { workbook } of [a, b])
    expect(
      workbook.aWorksheets[0]!.hyperlinkManager.getAll().map(({ bbox, data }) => [bbox.getName(), data.place]),
    ).toEqual([['D6', 'First!B1']]);
});

test('a formula names the same cells when another moves its place to another sheet while it is written', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // The formula is typed into F1 while b moves that cell to F4 of the other sheet. There A1 alone
  // would mean another cell, so the formula gets the name of the first sheet in front.
  type(a, 'F1', '=A1*2');
  b.edit((ws) =>
    ws._moveRange(ws.getRange2('E1:F4')!.bbox, ws.getRange2('E4:F7')!.bbox, false, ws.workbook.aWorksheets[1]),
  );
  session.take(b);
  session.settle([a, b]);
  const texts = [a, b].map(({ workbook }) => workbook.aWorksheets[1]!.getRange2('F4')!.getValueForEdit());
  expect(texts).toEqual(['=First!A1*2', '=First!A1*2']);
});

test('no line is lost when somebody takes rows back that two have sorted among others since', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const sort = (isUp: boolean) => (ws: Worksheet) =>
    ws._doSort(ws.getRange3(0, 0, 7, 2), isUp ? c_oKweSortOptions.Ascending : c_oKweSortOptions.Descending, 0);
  // Reads 14 rows of column A and drops the empty ones, which leaves the eight numbers wherever
  // sorts and new rows have put them.
  const numbers = ({ workbook }: SheetMember): string[] =>
    Array.from({ length: 14 }, (_, row) => workbook.aWorksheets[0]!.getCell3(row, 0).getValue()).filter(Boolean);
  const first = numbers(a).sort();
  for (const change of [insertRow(2), sort(true)]) b.edit(change);
  a.edit(insertRow(0));
  b.edit(insertRow(6));
  session.take(b);
  // Now a has b's first steps and sorts twice on top of them, after which b hears of that in turn.
  // The undos below then take back rows that have been sorted among others twice.
  session.tell(a);
  for (const isUp of [true, false]) a.edit(sort(isUp));
  session.take(a);
  session.tell(b);
  // Member a undoes his last sort, and b his second row, his sort and his first row.
  for (const member of [a, b, b, b]) member.history.Undo();
  session.settle([a, b]);
  expect([numbers(a).sort(), numbers(b)]).toEqual([first, numbers(a)]);
});

// Between a's step and his undo, b has taken away what the undo would need. The undo then changes
// nothing, and a is told so instead of being left to wonder.
test.each<[string, (ws: Worksheet) => unknown, (ws: Worksheet) => unknown]>([
  ['removed its row', (ws) => ws.getRange2('F3')!.setValue('mine'), (ws) => ws.removeRows(2, 2)],
  ['written there', (ws) => ws.getRange2('F3')!.setValue('mine'), (ws) => ws.getRange2('F3')!.setValue('theirs')],
  ['moved some of the sorted ones', (ws) => sortBy(ws, 0), (ws) => ws.getRange2('B3')!.deleteCellsShiftUp()],
])(
  'who takes back what he did to cells hears that nothing happens, for another has %s since',
  async (_what, one, other) => {
    const [a, b] = [await join('a'), await join('b')];
    const session = new Session();
    a.edit(one);
    session.settle([a, b]);
    b.edit(other);
    session.settle([a, b]);
    const before = a.binary;
    a.history.Undo();
    expect([a.binary === before, a.told]).toEqual([true, ['nothing left by b']]);
  },
);

// Joining A1:A3 empties A2 and A3, and the undo would bring their texts back. The step of b is
// taken before that undo, so one text cannot return, and it is a who hears of it.
test.each<[string, (ws: Worksheet) => unknown]>([
  ['writes into one of them', (ws) => ws.getRange2('A2')!.setValue('new')],
  ['removes the row of one', (ws) => ws.removeRows(1, 1)],
])('who parts joined cells hears that not all their texts are back, for another %s', async (_what, other) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => ws.getRange2('A1:A3')!.merge());
  session.settle([a, b]);
  a.history.Undo();
  b.edit(other);
  session.take(b);
  session.settle([a, b]);
  expect([a.told, b.told, a.binary === b.binary]).toEqual([['b'], [], true]);
});

test('a look that two give a cell at once stays until both have taken it back', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // Both set the same property at once. It is not a conflict, but counts as given by two, so the
  // first undo leaves it in place.
  for (const member of [a, b]) member.edit((ws) => ws.getRange2('A1')!.setBold(true));
  session.settle([a, b]);
  const seen = [a, b].map(({ history }) => {
    history.Undo();
    session.settle([a, b]);
    return [a, b].map(({ workbook }) => workbook.aWorksheets[0]!.getRange2('A1')!.getFont().b === true);
  });
  // The rows are the two undos, the columns what each member sees after it.
  expect(seen).toEqual([
    [true, true],
    [false, false],
  ]);
});

// The numbers are the order in which the two undo. The italics that the third member sets on top
// must neither keep the bold alive nor go with it.
test.each([
  [0, 1],
  [1, 0],
])(
  'of a look that two gave a cell at once nothing stays after both, whatever a third makes of it: %i, %i',
  async (...order) => {
    const members = [await join('a'), await join('b'), await join('c')] as const;
    const session = new Session();
    for (const member of members.slice(0, 2)) member.edit((ws) => ws.getRange2('A1')!.setBold(true));
    session.settle(members);
    members[2].edit((ws) => ws.getRange2('A1')!.setItalic(true));
    session.settle(members);
    for (const who of order) {
      members[who]!.history.Undo();
      session.settle(members);
    }
    const fonts = members.map(({ workbook }) => workbook.aWorksheets[0]!.getRange2('A1')!.getFont());
    expect(fonts.map(({ b, i }) => [b === true, i === true])).toEqual(Array(3).fill([false, true]));
  },
);

test('a value that replaces a text of several fonts stays when another makes the old one bold at that moment', async () => {
  // A1 holds two pieces with fonts of their own, the second of them bold already. A format for the
  // whole cell therefore has to change the text itself and not just the cell.
  const file = makeBinary({ A2: 'plain' }, ['First'], (ws) => {
    const strong = Object.assign(new Font(), { b: true });
    ws.getRange2('A1')!.setValue2([new CMultiTextElem('old '), new CMultiTextElem('text', strong)]);
  });
  const [a, b] = [await join('a', file), await join('b', file)];
  const session = new Session();
  type(a, 'A1', 'new');
  b.edit((ws) => ws.getRange2('A1:A2')!.setBold(true));
  session.take(a);
  session.settle([a, b]);
  expect([read(a, 'A1'), read(b, 'A1'), a.binary === b.binary]).toEqual(['new', 'new', true]);
  // The undo takes back a format that was applied to the old text. It must not bring that text
  // back over the new value.
  b.history.Undo();
  session.settle([a, b]);
  expect([read(b, 'A1'), a.binary === b.binary]).toEqual(['new', true]);
});

/**
 * Gives those of the four rows below the header that are not hidden.
 */
const shownRows = (member: SheetMember): number[] => {
  const [ws] = member.workbook.aWorksheets;
  return [1, 2, 3, 4].filter((row) => !ws!.getRowHidden(row));
};
// The rows are x P, y P, x Q and y Q. Filtering the second column by P leaves rows 1 and 2, and
// with x in the first column as well only row 1. Once a takes his filter back, x alone leaves 1
// and 3. If the filtered column is removed, its filter goes too and all rows show.
test.each<[string, (member: SheetMember) => void, both: number[], undone: number[]]>([
  ['filters by another column', (member) => member.filter(0, 'x'), [1], [1, 3]],
  ['puts a column before it', (member) => member.edit((ws) => ws.insertColsBefore(0, 1)), [1, 2], [1, 2, 3, 4]],
  ['removes its column', (member) => member.edit((ws) => ws.removeCols(1, 1)), [1, 2, 3, 4], [1, 2, 3, 4]],
])('a filter shows its rows though another %s at once', async (_what, change, both, undone) => {
  const rows = ['x P', 'y P', 'x Q', 'y Q'].map((row) => row.split(' '));
  const filled = Object.fromEntries(
    [['Name', 'Town'], ...rows].flatMap(([name, town], row) => [
      [`A${row + 1}`, name!],
      [`B${row + 1}`, town!],
    ]),
  );
  const binary = makeBinary(filled, ['First'], (ws) =>
    setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 1, 4) })),
  );
  // The outcome must not depend on whose step the session hears first.
  for (const isFirst of [true, false]) {
    const [a, b] = [await join('a', binary), await join('b', binary)];
    const session = new Session();
    a.filter(1, 'P');
    change(b);
    session.take(isFirst ? a : b);
    session.settle([a, b]);
    expect([shownRows(a), shownRows(b), a.told, b.told]).toEqual([both, both, [], []]);
    a.history.Undo();
    session.settle([a, b]);
    expect([shownRows(a), a.binary === b.binary]).toEqual([undone, true]);
  }
});

/** Whoever is first, a new table says in its headers what its columns are called, and what others write there stays. */
test.each<[string, (ws: Worksheet) => unknown, readonly string[]]>([
  ['puts a column into it', (ws) => ws.insertColsBefore(1, 1), ['Name', 'Age']],
  ['writes a header', (ws) => ws.getRange2('G1')!.setValue('New'), ['Name', 'New', 'Age']],
  ['writes a formula into a header', (ws) => ws.getRange2('G1')!.setValue('=F1&"s"'), ['Name', 'Names', 'Age']],
])('cells are a table though another %s at that moment', async (_what, change, expected) => {
  // The header above the middle column is empty, so the table has to give that column a name, and
  // this is the cell that the other member reaches for.
  const binary = makeBinary({ F1: 'Name', H1: 'Age', F2: 'x', G2: 'y', H2: 'z', F3: 'u' }, ['First']);
  for (const isFirst of [true, false]) {
    const [a, b] = [await join('a', binary), await join('b', binary)];
    const session = new Session();
    // The table covers F1:H3, with the first row as headers.
    a.edit((ws) => addTable(ws, new Range(5, 0, 7, 2), true, 'TableStyleMedium2'));
    b.edit(change);
    session.take(isFirst ? a : b);
    session.settle([a, b]);
    const [ws] = b.workbook.aWorksheets;
    const [{ Ref, TableColumns }] = ws!.TableParts as [TablePart];
    const headers = TableColumns.map((_column, at) => ws!.getCell3(Ref!.r1, Ref!.c1 + at).getValue());
    // What the cells of the header show and what the columns are called must agree, wherever the
    // table now lies. A formula typed there counts by its result: F1 with an s added gives Names.
    expect(headers).toEqual(TableColumns.map(({ Name }) => Name));
    expect(headers).toEqual(expect.arrayContaining(expected.slice()));
    expect([a.text, a.told, b.told]).toEqual([b.text, [], []]);
  }
});

test('the names of a new table stay above its rows though another sorts these at that moment', async () => {
  const [a, b] = [await join('a', small), await join('b', small)];
  const session = new Session();
  a.edit((ws) => addTable(ws, new Range(0, 0, 1, 3), true, 'TableStyleMedium2'));
  // Sorts rows 1 to 6 downwards, which would carry the headers a1 and b1 into the rows of the
  // table. So b's sort gives way.
  sort(0, false)(b);
  session.take(a);
  session.settle([a, b]);
  expect([read(b, 'A1'), read(b, 'B1'), b.told, a.binary === b.binary]).toEqual(['a1', 'b1', ['a'], true]);
});

test('who filters a table, makes it larger or gives it another look keeps that, whatever others do of these', async () => {
  const table = makeBinary({ A1: 'name', A2: 'x', A3: 'y', A4: 'x' }, ['First'], (ws) =>
    addTable(ws, new Range(0, 0, 1, 3), true, 'TableStyleMedium2'),
  );
  const work: Record<string, (member: SheetMember) => void> = {
    filter: (member) => member.filter(0, 'x'),
    row: (member) => member.edit(member.rareEdits(() => 0)['grow']!),
    // The edit asks a function for its random choices. One that gives 0 takes the first choice; 1
    // % count takes the second where there is one, which here is the style TableStyleLight2.
    look: (member) => member.edit(member.rareEdits((count) => 1 % count)['tableLook']!),
  };
  const stateOf = ({ workbook }: SheetMember): string[] => {
    const [ws] = workbook.aWorksheets;
    const [{ Ref, AutoFilter: filter, TableStyleInfo: look }] = ws!.TableParts as [TablePart];
    // Names what has been done to the table: it has a filter, it reaches below its first four
    // rows, or it has the new style.
    const is = { filter: !!filter?.FilterColumns?.length, row: Ref!.r2 > 3, look: look?.Name === 'TableStyleLight2' };
    // Row 3 holds y, so it must be hidden exactly when the filter for x is there.
    expect(ws!.getRowHidden(2)).toBe(is.filter);
    return Object.entries(is).flatMap(([name, isDone]) => (isDone ? name : []));
  };
  // Goes through the pairs of different changes in either order, each once at the same moment and
  // once after an exchange. The undo of the first must leave the second as it is.
  for (const first of Object.keys(work))
    for (const second of Object.keys(work).filter((name) => name !== first))
      for (const isAtOnce of [true, false]) {
        const [a, b] = [await join('a', table), await join('b', table)];
        const session = new Session();
        work[first]!(a);
        if (!isAtOnce) session.settle([a, b]);
        work[second]!(b);
        session.take(a);
        session.settle([a, b]);
        for (const member of [a, b]) expect(stateOf(member).sort()).toEqual([first, second].sort());
        a.history.Undo();
        session.settle([a, b]);
        for (const member of [a, b]) expect(stateOf(member)).toEqual([second]);
      }
});

test('a table that somebody calls otherwise has its old name again when he takes that back, and what others made of it', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(a.others['a table']!);
  a.edit(a.others['another name for a table']!);
  session.settle([a, b]);
  // Member b filters the table under its new name. When the name is taken back, his filter must
  // stay with the table.
  b.filter(0, cells.A2!);
  session.settle([a, b]);
  a.history.Undo();
  session.settle([a, b]);
  for (const { workbook } of [a, b]) {
    const [table] = workbook.aWorksheets[0]!.TableParts;
    expect([table?.DisplayName, table?.AutoFilter?.FilterColumns?.length]).toEqual(['Table1', 1]);
  }
});

test('a table has the rows that two add to it at once, and keeps those of one when the other takes his back', async () => {
  const table = makeBinary({ A1: 'name', B1: 'twice', A2: '1', B2: '=A2*2', A3: '2', B3: '=A3*2' }, ['First'], (ws) =>
    addTable(ws, new Range(0, 0, 1, 2), true, 'TableStyleMedium2'),
  );
  const [a, b] = [await join('a', table), await join('b', table)];
  const session = new Session();
  const size = ({ workbook }: SheetMember): string => workbook.aWorksheets[0]!.TableParts[0]!.Ref!.getName();
  // Member a adds one row and b adds two to a table of three. The result is five rows and not six,
  // since the first new row is the same for both.
  for (const member of [a, b, b]) member.edit(member.rareEdits(() => 0)['grow']!);
  session.take(a);
  session.settle([a, b]);
  expect([size(a), size(b)]).toEqual(['A1:B5', 'A1:B5']);
  // The formula of the column has been carried into the new rows, too.
  expect(read(a, 'B5')).toBe('=A5*2');
  a.history.Undo();
  session.settle([a, b]);
  // Member b still wants both rows, so a's undo does not make the table smaller.
  expect([size(a), size(b)]).toEqual(['A1:B5', 'A1:B5']);
});

const tableAt =
  (place: string, hasHeader = true) =>
  (ws: Worksheet): void =>
    void addTable(ws, ws.getRange2(place)!.bbox, hasHeader, 'TableStyleMedium2');
/**
 * Gives one formula to all cells of the place: it is set in the first cell, with the whole box as
 * its range.
 */
const fillWith =
  (place: string, formula: string) =>
  (ws: Worksheet): void => {
    const { bbox } = ws.getRange2(place)!;
    ws._getCell(bbox.r1, bbox.c1, (cell) => cell.setFormula(formula, false, bbox));
  };
const mergeAt = (place: string) => (ws: Worksheet) => ws.getRange2(place)!.merge();
/**
 * Extends the table at A12:C16 down to row 21. The merges and the second table of the cases below
 * lie in rows 18 to 20, thus in its way.
 */
const growTable = (ws: Worksheet): void => resizeTable(ws, ws.TableParts[0]!, new Range(0, 11, 2, 20));

// Tables, joined cells and formulas for several cells exclude each other on the same cells. The
// second step gives way completely, so the listing of both is that of a.
test.each<[string, first: (ws: Worksheet) => unknown, second: (ws: Worksheet) => unknown]>([
  ['two tables', tableAt('A1:C8', false), tableAt('A1:C8', false)],
  ['merged cells and a table', mergeAt('F2:F3'), tableAt('F3:G5')],
  ['a table and merged cells', tableAt('F3:G5'), mergeAt('F5:F6')],
  ['a table and one formula for several cells', tableAt('F3:G5'), fillWith('F2:F4', 'A1:A3*2')],
  ['one formula for several cells and a table', fillWith('F2:F4', 'A1:A3*2'), tableAt('F3:G5')],
  ['merged cells and one formula for several cells', mergeAt('F3:G3'), fillWith('F2:F4', 'A1:A3*2')],
  ['merged cells and more rows of a table', mergeAt('B18:B19'), growTable],
  ['more rows of a table and merged cells', growTable, mergeAt('B18:B19')],
  ['another table and more rows of a table', tableAt('A18:B20'), growTable],
])('of two who make %s of the same cells at once, the first has them', async (_what, make, other) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(tableAt('A12:C16'));
  session.settle([a, b]);
  a.edit(make);
  const first = a.text;
  b.edit(other);
  session.take(a);
  session.settle([a, b]);
  expect([a.text, b.text, b.told]).toEqual([first, first, ['a']]);
  // What gave way here cannot be had again, neither with useOwn nor by redo, as the place is still
  // taken.
  expect([b.useOwn, b.shared.Can_Redo()]).toEqual([null, false]);
});

test('a formula for several cells stays away from a table that has come there while these were removed', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => ws.removeRows(6, 6));
  session.take(a);
  // For b, row 7 still exists when he fills it, but the session has already taken its removal, so
  // the formula has no cells for now.
  b.edit(fillWith('F7:G7', 'A1*2'));
  session.tell(b);
  // With the row gone, the table covers F5:G9. The undo puts the row back in its middle, which
  // makes it F5:G10, and the formula that belonged to that row must not return into it.
  b.edit(tableAt('F5:G9'));
  a.history.Undo();
  session.settle([a, b]);
  for (const { workbook } of [a, b]) {
    const [ws] = workbook.aWorksheets;
    expect([ws!.TableParts.map(({ Ref }) => Ref?.getName()), ws!.getArrayFormulas()]).toEqual([['F5:G10'], []]);
  }
});

test('a formula goes on naming cells that another has removed and brought back while it was typed', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => ws.removeRows(2, 2));
  session.take(a);
  session.tell(a);
  // The removal and its return are both in the record before b's formula, which was typed with
  // neither known. It must pass through both and still name A3.
  a.history.Undo();
  session.take(a);
  type(b, 'F1', '=A3*2');
  session.settle([a, b]);
  expect([read(a, 'F1'), read(b, 'F1')]).toEqual(['=A3*2', '=A3*2']);
});

test('a formula that comes while another removes its cells names them again once these are back', async () => {
  const members = [await join('a'), await join('b'), await join('c')] as const;
  const [a, b, c] = members;
  const session = new Session();
  b.edit((ws) => ws.removeRows(1, 1));
  // Removes a second row, so that the undos below come in two steps, and the first of them does
  // not yet bring A2 back.
  b.edit((ws) => ws.removeRows(8, 8));
  type(a, 'F5', '=A2*3');
  type(a, 'F6', '=A2*4');
  session.take(b);
  session.settle(members);
  // Row 2 is gone, so F5 has moved up to F4 and the cell that it named does not exist.
  expect(read(c, 'F4')).toBe('=#REF!*3');
  // Writes over a's second formula, which now stands in F5, and then puts a row on top. All places
  // move down by one from here on.
  type(c, 'F5', 'mine');
  c.edit((ws) => ws.insertRowsBefore(0, 1));
  session.settle(members);
  b.history.Undo();
  session.settle(members);
  b.history.Undo();
  session.settle(members);
  const late = await join('d');
  session.tell(late);
  // F5 went up, down and down again, so it is now F6 and names A3, the old A2. The late member has
  // to find this from the record alone.
  for (const one of [...members, late]) expect([read(one, 'F6'), read(one, 'F7')], one.name).toEqual(['=A3*3', 'mine']);
  a.history.Undo();
  a.history.Undo();
  session.settle(members);
  // Undoing the second formula has nothing to take back, since c has written over it; his text
  // stays.
  expect([read(c, 'F6'), read(c, 'F7')]).toEqual(['', 'mine']);
});

// The formula reaches the cell in three ways: typed, typed after a shift of cells elsewhere, and
// pasted with a draft. Each must remember the cell that it named, even where it shows an error for
// the moment.
test.each<[string, (member: SheetMember) => void]>([
  ['typed', (member) => type(member, 'F1', '=A3*2')],
  [
    'typed by somebody who had just inserted cells',
    (member) => {
      member.edit((ws) => ws.getRange2('H5')!.addCellsShiftRight());
      type(member, 'F1', '=A3*2');
    },
  ],
  [
    'pasted',
    (member) =>
      member.edit((ws) => {
        const { bbox } = ws.getRange2('F1:G1')!;
        const draft = ws.beginDraft(bbox);
        draft.getCell3(0, 5).setValue('=A3*2');
        ws.takeDraft(draft, bbox, true);
      }),
  ],
])('a formula that was %s names removed cells again, whoever learns when that they are back', async (_how, write) => {
  const members = [await join('a'), await join('b'), await join('c')] as const;
  const [a, b, c] = members;
  const session = new Session();
  a.edit((ws) => ws.removeRows(2, 2));
  session.take(a);
  write(b);
  session.tell(b);
  expect(read(b, 'F1')).toBe('=#REF!*2');
  // Member a hears of the formula before he undoes his removal; in the second round below he
  // undoes it without knowing.
  session.tell(a);
  a.history.Undo();
  session.take(a);
  session.settle(members);
  expect(members.map((one) => read(one, 'F1'))).toEqual(['=A3*2', '=A3*2', '=A3*2']);

  a.edit((ws) => ws.removeRows(2, 2));
  session.take(a);
  write(b);
  a.history.Undo();
  // Moves A3 up to A2 once the row is back, so the formula has to follow its cell through both
  // steps.
  a.edit((ws) => ws.getRange2('A2')!.deleteCellsShiftUp());
  // A third member removes a row further down and takes that back. Neither may disturb the formula
  // in the first row.
  c.edit((ws) => ws.removeRows(6, 6));
  session.settle(members);
  expect(members.map((one) => read(one, 'F1'))).toEqual(['=A2*2', '=A2*2', '=A2*2']);
  c.history.Undo();
  session.settle(members);
  expect(members.map((one) => read(one, 'F1'))).toEqual(['=A2*2', '=A2*2', '=A2*2']);
});

test('a sheet that was removed and brought back keeps its cells when somebody takes back what he did before', async () => {
  const members = [await join('a'), await join('b'), await join('c')] as const;
  const [a, b, c] = members;
  const session = new Session();
  type(a, 'E8', 'new');
  session.settle(members);
  b.edit(({ workbook }) => workbook.removeWorksheet(0));
  session.settle(members);
  // With the first sheet gone, index 0 is the sheet Other. The text must land there and not in A1
  // of the sheet that returns later.
  type(c, 'A1', 'on the other sheet');
  session.settle(members);
  b.history.Undo();
  type(b, 'A9', 'last');
  session.settle(members);
  // This step was made before the sheet was removed. Its undo has to find the cell on the sheet
  // that was brought back, and to leave A9, which was written since.
  a.history.Undo();
  session.settle(members);
  for (const one of members)
    expect([read(one, 'A1'), read(one, 'E8'), read(one, 'A9')], one.name).toEqual([cells.A1, '', 'last']);
});

// Each entry has what a removes and later brings back, what b does meanwhile, and what must stand
// in some cells at the end. In the first, row 3 returns into a sheet with a new column B: B3 is
// empty, the old B3 and C3 are in C3 and D3, and the sum has moved to E1.
test.each<[string, (ws: Worksheet) => unknown, (ws: Worksheet) => unknown, Record<string, string>]>([
  [
    'a row, though a column was inserted',
    (ws) => wholeRow(ws, 2).deleteCellsShiftUp(),
    (ws) => ws.insertColsBefore(1, 1),
    { A3: cells.A3!, B3: '', C3: cells.B3!, D3: cells.C3!, E1: '=SUM(A1:A6)' },
  ],
  [
    'a row, though a column was removed',
    (ws) => wholeRow(ws, 2).deleteCellsShiftUp(),
    (ws) => wholeColumn(ws, 1).deleteCellsShiftLeft(),
    { A3: cells.A3!, B3: cells.C3!, C3: '=A2*2' },
  ],
  [
    'a column, though a row was inserted',
    (ws) => wholeColumn(ws, 1).deleteCellsShiftLeft(),
    (ws) => ws.insertRowsBefore(2, 1),
    { B2: cells.B2!, B3: '', B4: cells.B3!, D4: '=A2*2' },
  ],
  [
    'a row, though cells below it were removed',
    (ws) => wholeRow(ws, 2).deleteCellsShiftUp(),
    (ws) => ws.getRange2('B4:C5')!.deleteCellsShiftLeft(),
    { A3: cells.A3!, B3: cells.B3!, C3: cells.C3!, D3: '=A2*2', B4: '', C4: 'text' },
  ],
  [
    'a column, though another was inserted there',
    (ws) => wholeColumn(ws, 0).deleteCellsShiftLeft(),
    (ws) => ws.insertColsBefore(0, 1),
    { A1: '', B1: cells.A1!, E1: '=SUM(B1:B6)' },
  ],
  [
    'the last row of a sum, though a cell was formatted',
    (ws) => wholeRow(ws, 5).deleteCellsShiftUp(),
    (ws) => ws.getRange2('B1')!.setBold(true),
    { A6: cells.A6!, D1: '=SUM(A1:A6)' },
  ],
  [
    'what a copy has covered, though a cell of that was formatted',
    (ws) => ws._moveRange(ws.getRange2('A1:C1')!.bbox, ws.getRange2('A5:C5')!.bbox, true, ws),
    (ws) => ws.getRange2('B5')!.setBold(true),
    { A5: cells.A5!, B5: cells.B5!, C5: cells.C5! },
  ],
])('an undo brings back %s', async (_what, remove, change, wanted) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(remove);
  b.edit(change);
  session.take(a);
  session.settle([a, b]);
  a.history.Undo();
  session.settle([a, b]);
  expect(Object.fromEntries(Object.keys(wanted).map((name) => [name, read(b, name)]))).toEqual(wanted);
  expect(a.binary === b.binary).toBe(true);
});

// In the first case the column goes from a table that b then extends by a row, with the removal
// known to him. In the second the whole table goes while b widens it to D. After the undo the
// table must have three columns again.
test.each<[string, (ws: Worksheet) => unknown, (ws: Worksheet) => unknown]>([
  [
    'a column of a table that has another row',
    (ws) => ws.getRange2('B1:B8')!.deleteCellsShiftLeft(),
    (ws) => resizeTable(ws, ws.TableParts[0]!, new Range(0, 0, 1, 8)),
  ],
  [
    'a table that was made larger at the same moment',
    (ws) => ws.getRange2('A1:C8')!.deleteCellsShiftUp(),
    (ws) => resizeTable(ws, ws.TableParts[0]!, new Range(0, 0, 3, 7)),
  ],
])('an undo brings back %s', async (what, remove, change) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => addTable(ws, new Range(0, 0, 2, 7), true, 'TableStyleMedium2'));
  session.settle([a, b]);
  const values = ['A8', 'B8', 'C8'].map((name) => read(a, name));
  a.edit(remove);
  // This holds for the first case, whose name contains the word; there b has to know of the
  // removal before he resizes the smaller table.
  if (what.includes('row')) session.settle([a, b]);
  b.edit(change);
  session.take(a);
  session.settle([a, b]);
  a.history.Undo();
  session.settle([a, b]);
  expect(['A8', 'B8', 'C8'].map((name) => read(b, name))).toEqual(values);
  expect(b.workbook.aWorksheets[0]!.TableParts.map(({ TableColumns }) => TableColumns.length)).toEqual([3]);
  expect(a.binary === b.binary).toBe(true);
});

// The undo may clear the italics that it set in A1 and A2, but the bold that b gave A1 at the same
// time is not part of that step.
test('an undo takes back the look that a step gave a cell, and leaves what others gave it besides', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => ws.getRange2('A1:A2')!.setItalic(true));
  b.edit((ws) => ws.getRange2('A1')!.setBold(true));
  session.settle([a, b]);
  a.history.Undo();
  session.settle([a, b]);
  const fontOf = (name: string): unknown => {
    const { b: isBold, i: isItalic } = b.workbook.aWorksheets[0]!.getRange2(name)!.getFont();
    return [isBold === true, isItalic === true];
  };
  expect(['A1', 'A2'].map(fontOf)).toEqual([
    [true, false],
    [false, false],
  ]);
  expect(a.binary === b.binary).toBe(true);
});

test('an undo takes a sheet away, or back to its place, whatever other sheets have come', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const names = (): string[] => b.workbook.aWorksheets.map((ws) => ws.getName());
  a.edit(({ workbook }) => void workbook.createWorksheet(null, 'Own'));
  // Puts the first sheet behind the other two, which gives Other, Own, First.
  a.edit(({ workbook }) => workbook.replaceWorksheet(0, 2));
  session.settle([a, b]);
  b.edit(({ workbook }) => void workbook.createWorksheet(null, 'Theirs'));
  session.settle([a, b]);
  const before = names();
  a.history.Undo();
  session.settle([a, b]);
  const between = names();
  a.history.Undo();
  session.settle([a, b]);
  // The first undo puts First back to the front, and the second removes Own. The sheet of b stays
  // last in both.
  expect([before, between, names()]).toEqual([
    ['Other', 'Own', 'First', 'Theirs'],
    ['First', 'Other', 'Own', 'Theirs'],
    ['First', 'Other', 'Theirs'],
  ]);
});

test('rows that are hidden together stay so, without one that somebody inserts among them', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const hidden = ({ workbook }: SheetMember): number[] =>
    [0, 1, 2, 3, 4, 5, 6].filter((row) => workbook.aWorksheets[0]!.getRowHidden(row));
  a.edit((ws) => ws.insertRowsBefore(3, 1));
  // Hides the rows with the indexes 2 to 4. The row that a inserts at 3 pushes two of them to 4
  // and 5, and it must stay visible itself.
  b.edit((ws) => ws.setRowHidden(true, 2, 4));
  session.take(a);
  session.settle([a, b]);
  expect([hidden(a), hidden(b)]).toEqual([
    [2, 4, 5],
    [2, 4, 5],
  ]);
  b.history.Undo();
  session.settle([a, b]);
  expect([hidden(a), hidden(b)]).toEqual([[], []]);
});

test('a number format that came from somebody else has its number in a file', () => {
  const format = Object.assign(new CellXfs(), { num: new Num({ f: '0.000' }) });
  const memory = new CMemory();
  const numbers: (string | null)[] = [];
  // The format is turned into bytes and back, as it is on its way to another member, and then
  // written. The callback is asked for the number of each format code, so the code 0.000 must
  // reach it.
  writeDxf({ memory, params: new DocSaveParams() }, dxfOf(bytesOfDxf(format)), ({ f }) => {
    numbers.push(f);
    return 164;
  });
  expect(numbers).toEqual(['0.000']);
});

test('two who add a sheet of the same name each mean their own', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  for (const member of [a, b]) {
    member.edit(({ workbook }) => void workbook.createWorksheet(null, 'Sheet1'));
    type(member, member === a ? 'F1' : 'F2', '=Sheet1!A1');
    // The new sheet is the third for either of them, so each writes his name into his own.
    member.edit((ws) => ws.getCell3(0, 0).setValue(member.name), 2);
  }
  session.take(a);
  session.settle([a, b]);
  for (const member of [a, b]) {
    // The sheet of a comes first and keeps its name, whereas that of b becomes Sheet2. The formula
    // of b follows this, though he typed Sheet1.
    expect(member.workbook.aWorksheets.map((ws) => ws.getName())).toEqual(['First', 'Other', 'Sheet2', 'Sheet1']);
    expect([read(member, 'F1'), read(member, 'F2')]).toEqual(['=Sheet1!A1', '=Sheet2!A1']);
    // The listing shows the value between the cell and the formula: F1 reads a and F2 reads b,
    // each from the sheet of its own writer.
    expect(member.text).toMatch(/^F1 a =.*\nF2 b =/m);
  }
});

test('an undo takes back the own step and nothing of what others made of its place', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const column = (member: SheetMember): string[] => [1, 2, 3, 4, 5].map((row) => read(member, `A${row}`));
  a.comment(2, 1, 'Why?');
  a.comment(6, 1, 'Because.');
  a.edit((ws) => void ws.getRange2('B3:C3')!.merge());
  const [before, comments] = [column(a), a.comments];
  // Removes rows 2 and 3, and with them a comment and the joined cells, while the second comment
  // moves up.
  a.edit((ws) => ws.removeRows(1, 2));
  session.settle([a, b]);
  type(b, 'F2', '=A2');
  type(b, 'B1', 'theirs');
  session.settle([a, b]);
  a.history.Undo();
  session.settle([a, b]);
  for (const member of [a, b]) {
    expect(column(member)).toEqual(before);
    expect(member.comments).toEqual(comments);
    expect(member.text).toContain('merged B3:C3');
    // The two rows are back, so what b typed into F2 stands in F4 and names A4. His text in B1
    // lies above them and did not move.
    expect([read(member, 'F4'), read(member, 'B1'), read(member, 'D3')]).toEqual(['=A4', 'theirs', '=A2*2']);
  }
  // Somebody writes into the row that is taken back.
  a.edit((ws) => ws.insertRowsBefore(1, 1));
  type(a, 'A2', 'mine');
  session.settle([a, b]);
  type(b, 'B2', 'yours');
  session.settle([a, b]);
  // The first undo takes back the text, the second would take back the row. Since b has written
  // into it, his text must remain where it is.
  a.history.Undo();
  a.history.Undo();
  session.settle([a, b]);
  for (const member of [a, b]) expect([read(member, 'A2'), read(member, 'B2')]).toEqual(['', 'yours']);
});

// The first step removes or reorders what the second relies on. Both undo in turn and then both
// redo, and each time both members must have the listing from before or from after, without a
// remainder.
test.each<[string, (ws: Worksheet) => unknown, (ws: Worksheet, member: SheetMember) => unknown]>([
  ['inserted cells', (ws) => ws.getRange2('B3')!.addCellsShiftBottom(), (ws) => ws.removeRows(2, 2)],
  [
    'sorted rows',
    (ws) => ws._doSort(ws.getRange3(0, 0, 7, 2), c_oKweSortOptions.Descending, 0),
    (ws) => ws.getRange2('B3')!.deleteCellsShiftLeft(),
  ],
  [
    'a sheet of which another is told what to print',
    ({ workbook }) => workbook.removeWorksheet(0),
    (ws, { others }) => others['a printed area']!(ws),
  ],
])('when all have taken back what they did, everything is as it was: %s', async (_name, one, other) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const before = a.text;
  a.edit(one);
  b.edit((ws) => other(ws, b));
  session.settle([a, b]);
  const both = a.text;
  for (const [change, text] of [
    ['Undo', before],
    ['Redo', both],
  ] as const) {
    for (const { history } of [a, b]) {
      history[change]();
      session.settle([a, b]);
    }
    expect([a.text, b.text], change).toEqual([text, text]);
  }
});

test('a total of what a filter shows is the same for everybody', async () => {
  // SUBTOTAL with 9 sums the rows that a filter leaves visible. Of 1, 2 and 4 the filter for 2
  // leaves one, so the total must be 2 for the other member as well, who has to calculate it again
  // after the filter arrives.
  const list = makeBinary({ A1: 'name', A2: '1', A3: '2', A4: '4', C1: '=SUBTOTAL(9,A2:A4)' }, ['First'], (ws) =>
    addTable(ws, new Range(0, 0, 0, 3), true, 'TableStyleMedium2'),
  );
  const [a, b] = [await join('a', list), await join('b', list)];
  const session = new Session();
  a.filter(0, '2');
  session.settle([a, b]);
  for (const { workbook } of [a, b]) expect(workbook.aWorksheets[0]!.getRange2('C1')!.getValue()).toBe('2');
});

test('a width that somebody gives all columns, and takes back, is that of each for everybody', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // His own record of the column says nothing else than that of all others.
  b.workbook.aWorksheets[0]!._getCol(1);
  // Sets the width of the whole range of columns at once, the second one included, for which b has
  // a record of his own.
  a.edit((ws) => ws.setColWidth(30, 0, 16_383));
  for (let step = 0; step < 2; step++) {
    session.settle([a, b]);
    expect(a.binary === b.binary).toBe(true);
    a.history.Undo();
  }
});

test('who hides all rows hides them for everybody, and shows them again', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const [sheet] = b.workbook.aWorksheets;
  // Gives b a record for row 20, so the command must reach rows with a record as well as those
  // without one, such as 3 and 30.
  sheet!._getRow(20, () => {});
  a.edit((ws) => ws.setRowHidden(true, 0, 1_048_575));
  session.settle([a, b]);
  expect([3, 20, 30].map((row) => sheet!.getRowHidden(row))).toEqual([true, true, true]);
  a.history.Undo();
  session.settle([a, b]);
  expect([3, 20, 30].map((row) => sheet!.getRowHidden(row))).toEqual([false, false, false]);
});

// The flag decides whose step and whose undo come first. Either way the new text follows the moved
// cell to F6, and afterwards both A2 and the text that the move had covered are back.
test.each([false, true])(
  'a cell that one moves and another changes is as before once both take that back: %s',
  async (isLast) => {
    const [a, b] = [await join('a'), await join('b')];
    const session = new Session();
    type(a, 'F6', 'there');
    session.settle([a, b]);
    const start = a.text;
    a.edit((ws) => ws._moveRange(ws.getRange2('A2')!.bbox, ws.getRange2('F6')!.bbox, false, ws));
    type(b, 'A2', 'new');
    session.settle(isLast ? [b, a] : [a, b]);
    expect([read(a, 'A2'), read(b, 'F6')]).toEqual(['', 'new']);
    for (const { history } of isLast ? [b, a] : [a, b]) {
      history.Undo();
      session.settle([a, b]);
    }
    for (const member of [a, b]) expect(member.text).toBe(start);
  },
);

test('whatever somebody changes, the others have, and so they do when it is taken back', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const differing: string[] = [];
  const compare = (what: string): void => {
    session.settle([a, b]);
    if (a.binary !== b.binary) differing.push(what);
  };
  for (const [what, change] of Object.entries(a.others)) {
    const before = a.binary;
    a.edit(change);
    // A change that leaves the binary as it was would pass all comparisons, so it is recorded as a
    // failure of its own.
    if (a.binary === before) differing.push(`no ${what}`);
    compare(what);
    a.history.Undo();
    compare(`without ${what}`);
    // The change is made again and stays, so each of the following ones meets a workbook with
    // everything before it.
    a.history.Redo();
    compare(`again ${what}`);
  }
  expect(differing).toEqual([]);
});

const look = (ws: Worksheet, style: string): void => changeTable(ws, ws.TableParts[0]!, { style });
// The flag says whether the two changes exclude each other. Where they do, the second falls away
// and b is told; where they concern different cells, headers or properties, both hold and nobody
// hears anything.
test.each<[string, boolean, (ws: Worksheet, isFirst: boolean) => unknown]>([
  ['the value of a cell', true, (ws, isFirst) => ws.getCell3(1, 5).setValue(isFirst ? 'one' : 'two')],
  ['the name of a sheet', true, (ws, isFirst) => ws.setName(isFirst ? 'One' : 'Two')],
  ['a table', true, (ws, isFirst) => look(ws, isFirst ? 'TableStyleLight1' : 'TableStyleLight2')],
  ['joined cells', true, (ws, isFirst) => ws.getRange2(isFirst ? 'F2:G3' : 'G3:H4')!.merge()],
  [
    'values of cells that another removes',
    true,
    (ws, isFirst) => (isFirst ? ws.getCell3(1, 5).setValue('one') : ws.removeRows(1, 1)),
  ],
  ['cells side by side', false, (ws, isFirst) => ws.getCell3(1, isFirst ? 5 : 6).setValue('word')],
  ['headers of one table', false, (ws, isFirst) => ws.getCell3(11, isFirst ? 0 : 1).setValue(isFirst ? 'One' : 'Two')],
  ['formats of a cell', false, (ws, isFirst) => ws.getCell3(1, 5)[isFirst ? 'setBold' : 'setItalic'](true)],
])('of two who change %s at once, the first has it: %s', async (_what, isTaken, change) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // Puts a table on A12:C16 for the cases that need one, before the members part.
  a.edit((ws) => addTable(ws, new Range(0, 11, 2, 15), true, 'TableStyleMedium2'));
  session.settle([a, b]);
  a.edit((ws) => change(ws, true));
  const first = a.text;
  const look = a.binary;
  b.edit((ws) => change(ws, false));
  session.take(a);
  session.settle([a, b]);
  expect(a.binary === b.binary).toBe(true);
  // Looks and values are both checked: the listing and the binary must equal those after a's step
  // exactly when b's has given way.
  expect(b.text === first && a.binary === look).toBe(isTaken);
  expect([a.told, b.told]).toEqual([[], isTaken ? ['a'] : []]);
  if (!isTaken) return;
  // What has given way can be had again.
  b.history.Redo();
  expect(b.binary === look).toBe(false);
});

/** What a sheet has for its cells: changed in one row, by the first or by the second who does so. */
const rule = (ws: Worksheet, place: Range, formula: string): void =>
  addRule(ws, [place], ruleOfRequest(ws.workbook, { kind: 'formula', formula, fill: 1, font: null }, 'A1'));
const list = (formula1: string) => Object.assign(new CDataValidation(), { type: 4, formula1 });
/**
 * Covers F1:F21, and thus both of the places that the test below changes, F3 and F5.
 */
const whole = new Range(5, 0, 5, 20);
const saidOf = ({ workbook }: SheetMember): string => {
  const [ws] = workbook.aWorksheets;
  const links = ws!.hyperlinkManager.getAll().map(({ bbox, data }) => `${bbox.getName()} ${data.Hyperlink}`);
  // Writes down everything that the sheet keeps beside its cells, byte by byte, and its links.
  // Sorting makes the result independent of their order.
  return [...keptOf(ws!).map(({ item, bytes }) => `${item} ${bytes.join()}`), ...links].sort().join('\n');
};
/** A cell has one of these, or several; or both want the same. */
test.each<
  [
    string,
    'one' | 'many' | 'alike',
    (ws: Worksheet, place: Range, isFirst: boolean) => unknown,
    ((ws: Worksheet) => void)?,
  ]
>([
  ['what may stand in', 'one', (ws, place, isFirst) => setValidation(ws, [place], list(isFirst ? '$A$1' : '$B$1'))],
  [
    'what may stand in some of',
    'one',
    (ws, place, isFirst) => setValidation(ws, [place], list(isFirst ? '$A$1' : '$B$1')),
    (ws) => setValidation(ws, [whole], list('$C1')),
  ],
  ['rules for the look of', 'many', (ws, place, isFirst) => rule(ws, place, isFirst ? '=B2>1' : '=B2>2')],
  [
    'such a rule for some of',
    'alike',
    (ws, place) => clearRules(ws, [place]),
    (ws) => {
      // Two rules on the whole range mean that clearing some cells must cut both, and the undo
      // must restore both.
      rule(ws, whole, '=B2>1');
      rule(ws, whole, '=B2>2');
    },
  ],
  [
    'links of',
    'one',
    (ws, { r1, c1 }, isFirst) => {
      // Takes the link that the preparation created as a pattern and changes a copy, so the two
      // members differ in the address alone.
      const link = ws.hyperlinkManager.getAll()[0]!.data.clone();
      link.Hyperlink = isFirst ? 'https://example.com/' : 'https://example.org/';
      ws.getCell3(r1, c1).setHyperlink(link, true);
    },
    (ws) => ws.getRange2('H1')!.setValue('https://example.net'),
  ],
  [
    'small charts in',
    'one',
    (ws, place, isFirst) => {
      const group = new sparklineGroup();
      // The source of the chart is two cells of the row for the first member and three for the
      // second, so the two groups differ.
      group.setSparklinesFromRange({ ws, range: new Range(0, place.r1, isFirst ? 1 : 2, place.r1) }, place);
      setSparklineGroups(ws, [...sparklineGroupsOf(ws), group]);
    },
  ],
  ['the ends of pages before', 'alike', (ws, { r1 }) => ws.changeRowColBreaks(r1, r1, null, false)],
])('two who change %s cells at once both have it, but for the same ones', async (_what, kind, change, before) => {
  for (const isSame of [false, true]) {
    const [a, b] = [await join('a'), await join('b')];
    const session = new Session();
    if (before) a.edit(before);
    session.settle([a, b]);
    // The first place is F3. The second is the same cell or F5, depending on the round.
    const [first, second] = [new Range(5, 2, 5, 2), new Range(5, isSame ? 2 : 4, 5, isSame ? 2 : 4)];
    a.edit((ws) => change(ws, first, true));
    const ofFirst = saidOf(a);
    b.edit((ws) => change(ws, second, false));
    session.take(a);
    session.settle([a, b]);
    // A step is lost only where both want the same cell and a cell can have but one of these
    // things.
    const isTaken = isSame && kind === 'one';
    // In the same cell, b ends with exactly what a made, either because his own gave way or
    // because both did the same. With several allowed he has both.
    expect([a.told, b.told, saidOf(b) === ofFirst]).toEqual([[], isTaken ? ['a'] : [], isSame && kind !== 'many']);
    expect(a.binary === b.binary).toBe(true);
    if (!isTaken) b.history.Undo();
    // Whether b's change gave way or was undone, what remains is that of a.
    expect(saidOf(b)).toBe(ofFirst);
  }
});

test('rules that somebody adds to one cell after each other stay when another adds one elsewhere', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => rule(ws, new Range(0, 1, 0, 1), '=B2>1'));
  // Two rules are added by b in separate steps. They must not be taken for one another when they
  // are put behind the rule of a.
  for (const formula of ['=B2>2', '=B2>3']) b.edit((ws) => rule(ws, new Range(0, 3, 0, 3), formula));
  session.take(a);
  session.settle([a, b]);
  // Each rule is one kept item of this kind, so the count of three shows that none was lost or
  // doubled.
  const rules = keptOf(b.workbook.aWorksheets[0]!).filter(({ item }) => item === SheetItem.ConditionalFormatting);
  expect([rules.length, a.binary === b.binary, b.told]).toEqual([3, true, []]);
});

test('two who add a pivot table at once, each on a sheet of his own, have both', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const fill = (ws: Worksheet): void => {
    for (let cell = 0; cell < 24; cell++) ws.getCell3(Math.floor(cell / 3), cell % 3).setValue(String(cell));
  };
  a.edit(fill, 1);
  session.settle([a, b]);
  // The index of the member is also that of the sheet, so a works on the first sheet and b on the
  // second.
  for (const [sheet, member] of [a, b].entries()) member.edit(member.others['a pivot table']!, sheet);
  session.take(a);
  session.settle([a, b]);
  // Asks each table for the source of its data, so a table that was given the other's data would
  // show.
  const data = b.workbook.aWorksheets.flatMap(pivotsOf).map((pivot) => cacheOf(b.workbook, pivot)!.source.sheet);
  expect([data, a.binary === b.binary, b.told]).toEqual([['First', 'Other'], true, []]);
});

test('two who add pivot tables or slicers to one sheet at once have both', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => {
    for (let cell = 0; cell < 24; cell++) ws.getCell3(Math.floor(cell / 3), cell % 3).setValue(String(cell));
  });
  a.edit(a.others['a table']!);
  a.edit(a.others['a pivot table']!);
  session.settle([a, b]);
  // Both act without knowing of the other, and a is heard first.
  const doBoth = (first: string, second: string): void => {
    a.edit(a.others[first]!);
    b.edit(b.others[second]!);
    session.take(a);
    session.settle([a, b]);
  };
  doBoth('a pivot table beside it', 'a third pivot table');
  doBoth('a slicer', 'another slicer');
  const sheet = b.workbook.aWorksheets[0]!;
  expect(
    pivotsOf(sheet)
      .map(({ table }) => table.name)
      .sort(),
  ).toEqual(['PivotTable1', 'PivotTable2', 'PivotTable4']);
  expect(slicersOf(sheet)).toHaveLength(2);
  expect([a.binary === b.binary, b.told]).toEqual([true, []]);
  // Of one thing, the first change holds.
  doBoth('columns of a slicer', 'the title of a slicer');
  // The second change concerns the title and not the columns, yet it belongs to the same slicer,
  // so b gives way and is told.
  expect([slicersOf(sheet)[0]!.columnCount, a.binary === b.binary, b.told]).toEqual([2, true, ['a']]);
});

test.each([0, 1])(
  'a pivot table that is arranged while somebody else renews its data shows these: %i',
  async (first) => {
    const [a, b] = [await join('a'), await join('b')];
    const session = new Session();
    a.edit(a.others['a pivot table']!);
    a.edit(a.others['a pivot table beside it']!);
    session.settle([a, b]);
    // Rearranges the first table and shares that, so the renewal by b meets a table that is no
    // longer as it was created.
    a.changePivots(0);
    session.settle([a, b]);
    type(b, 'B2', '1000');
    // Without a number this renews the tables, so they must take in the 1000 that b has just
    // typed.
    b.changePivots();
    a.changePivots(1);
    session.take([a, b][first]!);
    session.settle([a, b]);
    // Reads the last cell in the range of the table, where its overall total stands.
    const total = (member: SheetMember, at: number): string => {
      const ws = member.workbook.aWorksheets[0]!;
      const { r2, c2 } = pivotsOf(ws)[at]!.table.range!;
      return ws.getCell3(r2, c2).getValue();
    };
    // Both tables draw on the same data, so each of a's totals must equal the renewed one of b,
    // whichever step came first.
    expect([total(a, 0), total(a, 1)]).toEqual([total(b, 0), total(b, 0)]);
    expect(Number(total(a, 0))).toBeGreaterThan(1000);
    expect([a.binary === b.binary, a.told, b.told]).toEqual([true, [], []]);
  },
);

test('a pivot table whose arrangement was taken back is left to who arranges it then', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  b.edit(b.others['a pivot table']!);
  session.settle([a, b]);
  a.changePivots(0);
  // The arrangement is undone before the exchange. It must not count as a change that comes after
  // b's and overrides it.
  a.history.Undo();
  type(b, 'B2', '1000');
  b.changePivots(0);
  session.take(b);
  const wanted = b.binary;
  session.settle([a, b]);
  // The result is exactly what b had, and a has nothing more to undo and is told nothing.
  expect([a.binary === wanted, b.binary === wanted, a.told]).toEqual([true, true, []]);
  expect(a.shared.Can_Undo()).toBe(false);
});

test('a sheet whose array formula has but one cell in the file is copied alike by all', async () => {
  const file = makeBinary({ A1: '1', A2: '2', A3: '3' }, ['First'], (ws) => {
    // Sets a formula for C1:C3 and then removes the second and third cell, so that the file holds
    // just the first one, as the name of the test says.
    ws._getCell(0, 2, (cell) => cell.setFormula('A1:A3*2', false, new Range(2, 0, 2, 2)));
    for (const row of [1, 2]) ws._removeCell(row, 2);
  });
  const [a, b] = [await join('a', file), await join('b', file)];
  const session = new Session();
  a.edit((ws) => ws._moveRange(ws.getRange2('C1:C3')!.bbox, ws.getRange2('E1:E3')!.bbox, false, ws));
  b.edit(({ workbook }) => void workbook.copyWorksheet(0));
  session.settle([a, b]);
  expect(a.text).toBe(b.text);
});

test('all cells of a new array formula have it, for everybody and whenever others change something', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(fillWith('H12:H14', 'A1:A3*2'));
  session.tell(a);
  type(b, 'F1', 'beside');
  // H13 belongs to the formula of a, so this text gives way, while that in F1 beside it stays.
  type(b, 'H13', 'within');
  session.settle([a, b]);
  const filled = ['H12', 'H13', 'H14'];
  for (const member of [a, b]) {
    expect(filled.map((name) => read(member, name))).toEqual(Array(3).fill('=A1:A3*2'));
    // A1:A3 holds 3, 6 and 4, so twice that is 6, 12 and 8.
    expect(filled.map((name) => member.workbook.aWorksheets[0]!.getRange2(name)!.getValue())).toEqual(['6', '12', '8']);
  }
  expect(b.told).toEqual(['a']);
  a.history.Undo();
  session.settle([a, b]);
  // After the undo, no cell in rows 10 to 19 of column H may have anything left in the listing.
  for (const member of [a, b]) expect(member.text).not.toMatch(/^H1\d \S/m);
});

test('what somebody had done when his page went is made again where it belongs, as his own', async () => {
  const [a, b, again] = [await join('a'), await join('b'), await join('c')];
  const session = new Session();
  type(a, 'F2', 'taken back');
  session.settle([a, b]);
  a.history.Undo();
  type(a, 'F4', '=A4');
  const rule = { kind: 'formula', formula: '=B2>1', fill: 1, font: null } as const;
  a.edit((ws) => addRule(ws, [new Range(0, 0, 2, 2)], ruleOfRequest(ws.workbook, rule, 'A1')));
  // Sends the changes without the session taking them, as if the page had gone before an answer
  // came. The text in F2 was typed and undone before and must not come back with them.
  a.shared.Send_Changes(true);
  const [left] = a.sent;
  if (left?.type !== 'saveChanges') throw new Error('nothing was sent');
  session.tell(again);
  // The new member first gets what the session has, and then receives the changes of a as his own.
  // They are put in order with the row that b inserts afterwards.
  again.shared.receive({ type: 'ownChanges', member: 'a', changes: left.changes });
  b.edit((ws) => ws.insertRowsBefore(0, 1));
  session.settle([b, again]);
  // The formula has moved down with the new row and names A5.
  expect([read(b, 'F3'), read(b, 'F5')]).toEqual(['', '=A5']);
  expect(again.binary === b.binary).toBe(true);
  // The two undos belong to the rule and the formula, which again can take back although he did
  // not make them himself.
  again.history.Undo();
  again.history.Undo();
  session.settle([b, again]);
  expect([read(b, 'F5'), again.binary === b.binary]).toEqual(['', true]);
});

// Column F starts with one, two and three. In the first case, a's move takes two from F2 to G3,
// and b's removal of column A brings it to F3. In the second, a moves F1 away in two steps that
// end in G1, so b's formula =F1 must read =G1, although he removed the row in which the first step
// had put it.
test.each<[what: string, first: Edits, second: Edits, place: string, expected: string]>([
  [
    'in a block into which he removes a column',
    [moveTo('F2:G3', 'G3:H4')],
    [edit((ws) => ws.removeCols(0, 0)), edit((ws) => ws.removeCols(6, 6)), write('F3')],
    'F3',
    'two',
  ],
  [
    'that went on from where he removes a row',
    [moveTo('F1:F2', 'F6:F7'), moveTo('F6', 'G1')],
    [addRows(1, 1), edit((ws) => ws.removeRows(6, 6)), (b) => type(b, 'H1', '=F1')],
    'H1',
    '=G1',
  ],
  [
    'in his new row, above which others come in part',
    [edit((ws) => ws.getRange2('F3:F4')!.addCellsShiftBottom())],
    [addRows(3, 2), write('F4')],
    'F4',
    "b's",
  ],
  [
    'over which he had put others, and took them back',
    [edit((ws) => ws.removeRows(1, 2))],
    [moveTo('G7:G8', 'F1:F2'), undo, (b) => type(b, 'H4', '=F1')],
    'H2',
    '=F1',
  ],
  [
    'below a row that he removed twice, where something was written',
    [write('F2')],
    [edit((ws) => ws.removeRows(1, 1)), undo, ({ history }) => history.Redo(), write('F2')],
    'F3',
    "b's",
  ],
])('a cell is followed to where two have put it: one %s', async (_what, first, second, place, expected) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  for (const [row, text] of ['one', 'two', 'three'].entries()) type(a, `F${row + 1}`, text);
  session.settle([a, b]);
  for (const step of first) step(a);
  for (const step of second) step(b);
  session.take(a);
  session.settle([a, b]);
  expect([read(a, place), a.binary === b.binary]).toEqual([expected, true]);
});

test('columns that somebody had brought back when his page went are there for everybody, and go again', async () => {
  const [a, b, again] = [await join('a'), await join('b'), await join('c')];
  const session = new Session();
  const { binary } = a;
  a.edit((ws) => ws.removeCols(1, 2));
  session.take(a);
  a.history.Undo();
  // The undo by a had not reached the session when his page went. The new member takes over what a
  // left, so the columns are back for both.
  session.leave(a)(again);
  session.settle([b, again]);
  expect([b.binary === binary, again.binary === binary]).toEqual([true, true]);
  again.history.Redo();
  session.settle([b, again]);
  // The redo is taken over as well: without columns B and C, the sum from D1 stands in B1.
  expect([read(b, 'B1'), again.binary === b.binary]).toEqual(['=SUM(A1:A6)', true]);
});

test('who saves later holds what he has changed, wherever that goes, and leaves alone what he has not seen', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // From here on, b keeps his changes until he saves, and the others learn only which cells he
  // holds.
  b.shared.isFast = false;
  type(b, 'F2', 'held');
  session.answer([a, b]);
  type(a, 'F2', 'too late');
  // The new row moves the held cell from F2 to F3, and the hold must move with it. Typing there
  // and removing that row are both refused, whereas F4 is free, which makes three refusals.
  a.edit((ws) => ws.insertRowsBefore(0, 1));
  type(a, 'F3', 'too late');
  a.edit((ws) => ws.removeRows(2, 2));
  type(a, 'F4', 'free');
  expect([read(a, 'F2'), read(a, 'F3'), read(a, 'F4'), a.told]).toEqual(['', '', 'free', Array(3).fill('locked b')]);
  session.take(a);
  const { changes, releaseLocks = [] } = session.entries[0]!;
  // Hands the changes of a to b, who has not taken them into his workbook yet. The cell that a
  // wrote, F4 for him, is still F3 for b, as he does not have the new row.
  b.shared.receive({ type: 'saveChanges', member: 'a', index: 1, time: 0, changes, releaseLocks });
  type(b, 'F3', 'unseen');
  // His own new row moves that cell to F4. It is refused there, too, while F5 is free.
  b.edit((ws) => ws.insertRowsBefore(2, 1));
  type(b, 'F4', 'unseen');
  type(b, 'F5', 'mine');
  expect([read(b, 'F3'), read(b, 'F4'), read(b, 'F5'), b.told]).toEqual(['', '', 'mine', Array(2).fill('locked a')]);
});

test('a drawing is held by its name, wherever it goes; a new one is in nobody’s way', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const change = (member: SheetMember, what: string): void => member.edit(member.rareEdits(() => 0)[what]!);
  // The shape is known to both before b begins to hold things, so it is the drawing that they can
  // get in each other's way with.
  change(a, 'shape');
  session.settle([a, b]);
  b.shared.isFast = false;
  change(b, 'chart');
  change(b, 'moveDrawing');
  session.answer([a, b]);
  a.edit((ws) => ws.insertRowsBefore(0, 2));
  change(a, 'chart');
  // Just the moved shape is held, under a name made of its number and its sheet. The chart that b
  // has added is missing here, because nobody else can know it.
  expect([...a.shared.heldByOthers()]).toEqual([['b', [`drawing 1 ${a.workbook.aWorksheets[0]!.getId()}`]]]);
  expect(a.told).toEqual([]);
  // The rows inserted above have moved the shape, but it is still refused by its name.
  change(a, 'moveDrawing');
  expect(a.told).toEqual(['locked b']);
});

test('values that formulas put beside themselves are cells of nobody', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // The same formula is typed twice, so the undo goes back to the first of the two and must still
  // leave it in G2.
  const steps: [string, () => void][] = [
    ['fills', () => type(a, 'G2', '=A1:A3*2')],
    ['typed again', () => type(a, 'G2', '=A1:A3*2')],
    ['back', () => void a.history.Undo()],
    ['again', () => void a.history.Redo()],
    ['removed', () => a.edit((ws) => ws.getRange2('G2:G3')!.cleanAll())],
  ];
  const seen = steps.map(([what, step]) => {
    step();
    session.settle([a, b]);
    return [what, a.text === b.text, read(b, 'G2')];
  });
  const formula = '=A1:A3*2';
  expect(seen).toEqual([
    ['fills', true, formula],
    ['typed again', true, formula],
    ['back', true, formula],
    ['again', true, formula],
    ['removed', true, ''],
  ]);
  // The values beside the formula are results, so once it is removed no line for G3 or G4 may be
  // left behind.
  expect(a.text).not.toMatch(/^G[34]/m);
});

test('what two people say of one cell at the same time is one comment', async () => {
  const members = [await join('a'), await join('b')] as const;
  const session = new Session();
  // Both write to the same cell in each round. In the first, neither knows of the other's comment;
  // in the second, both add to the thread that has come of it.
  for (const text of ['Why?', 'Because.']) {
    for (const member of members) member.comment(2, 1, `${text} ${member.name}`);
    session.settle(members);
  }
  const [a, b] = members;
  // Sorts the texts of each thread, as the order of simultaneous comments is not what is tested.
  // One inner list with four texts means one thread.
  const said = commentsOf(a.workbook.aWorksheets[0]!).map(({ thread }) =>
    [thread!, ...thread!.replies].map(({ text }) => text).sort(),
  );
  expect(said).toEqual([['Because. a', 'Because. b', 'Why? a', 'Why? b']]);
  expect(a.binary === b.binary).toBe(true);
});

test.each([0, 1])(
  'what somebody says of cells goes where another moves them at that moment: sheet %s',
  async (sheet) => {
    const [a, b] = [await join('a', small), await join('b', small)];
    const session = new Session();
    // Moves A3:B4 to D4:E5, on the same sheet or on the other one, which is one row down and three
    // columns to the right.
    moveTo('A3:B4', 'D4:E5', sheet)(a);
    b.comment(2, 0, 'Why?');
    b.link('A4', 'mailto:b');
    b.edit((ws) => ws.getRange2('A3:B3')!.merge());
    b.edit((ws) =>
      setValidation(ws, [new Range(0, 2, 0, 3)], Object.assign(new CDataValidation(), { prompt: 'One of them' })),
    );
    session.take(a);
    session.settle([a, b]);
    const ws = a.workbook.aWorksheets[sheet]!;
    // What b attached has moved along: the comment from A3 to D4, the validation from A3:A4 to
    // D4:D5, the link from A4 to D5 and the joined cells from A3:B3 to D4:E4.
    expect(commentsOf(ws).map(({ row, col, thread }) => [row, col, thread?.text])).toEqual([[3, 3, 'Why?']]);
    expect(validationsOf(ws).flatMap(({ ranges }) => ranges.map((range) => range.getName()))).toEqual(['D4:D5']);
    const held = [ws.hyperlinkManager, ws.mergeManager].flatMap((one) =>
      one.getAll().map(({ bbox }) => bbox.getName()),
    );
    expect(held).toEqual(['D5', 'D4:E4']);
    expect([a.binary === b.binary, b.told]).toEqual([true, []]);
  },
);

// Each of the steps would destroy the cell D4 of the second sheet, to which a is moving the
// comment at that moment.
test.each<[string, Edits[number]]>([
  ['removes the row', edit(({ workbook }) => workbook.aWorksheets[1]!.removeRows(3, 3))],
  ['removes the sheet', removeSheet],
  ['moves something else to the cell', moveTo('A1', 'D4', 1)],
])('who %s to which another has moved his comment at that moment hears that it stays', async (_what, take) => {
  for (const isKnown of [false, true]) {
    const [a, b] = [await join('a', small), await join('b', small)];
    const session = new Session();
    b.comment(6, 0, 'Why?');
    // In the second round a knows the comment when he moves its cell; in the first he moves a cell
    // that is empty for him. The result must be the same.
    if (isKnown) session.settle([a, b]);
    moveTo('A7', 'D4', 1)(a);
    take(b);
    session.take(a);
    session.settle([a, b]);
    const said = a.workbook.aWorksheets.flatMap(commentsOf).map(({ row, col, thread }) => [row, col, thread?.text]);
    expect([said, a.binary === b.binary, a.told, b.told]).toEqual([[[3, 3, 'Why?']], true, [], ['a']]);
  }
});

test('a chart shows its cells though another moves them and calls their sheet otherwise at that moment', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // The three new columns move the data from A and B on to D and E, and the sheet gets another
  // name, while the chart of b still names the old places.
  a.edit((ws) => ws.insertColsBefore(0, 3));
  a.edit((ws) => ws.setName('New'));
  b.edit(b.rareEdits(() => 0)['chart']!);
  session.take(a);
  session.settle([a, b]);
  for (const { workbook } of [a, b]) {
    const chart = workbook.aWorksheets[0]!.Drawings[0]!.graphicObject as CChartSpace;
    expect(chart.getAllSeries()[0]!.getNumbers()!.getFormula()).toMatch(/^'?New'?!\$[DE]\$/);
  }
});

test('of two who change one drawing at the same moment, the first has it', () => {
  const drawing = (value: number): KeptItem => ({ item: SheetItem.Drawings, bytes: Uint8Array.of(value) });
  const [first, changed, later, other] = [1, 2, 3, 4].map(drawing) as [KeptItem, KeptItem, KeptItem, KeptItem];
  // The arguments are the items before a step, those after it, and those that are there now. If
  // the same item has changed meanwhile, the present one stays; if another has, both changes hold;
  // and an added item goes behind what is there.
  expect(keptAfter([first, other], [later, other], [changed, other])).toEqual([changed, other]);
  expect(keptAfter([first, other], [later, other], [first, changed])).toEqual([later, changed]);
  expect(keptAfter([first], [first, later], [changed])).toEqual([changed, later]);
  // A changed item counts as removed if nothing stands in its place any more. In the first list
  // another version does, in the second there is nothing.
  const areRemoved = [[changed, other], [other]].map((now) => isRemoved([first, other], [later, other], now));
  expect(areRemoved).toEqual([false, true]);
});

/** Hands over what somebody has done, as that of a person with these rights. */
function hand(from: SheetMember, to: readonly SheetMember[], rights: SessionRights): void {
  from.shared.Send_Changes();
  // Empties the list of what was sent, so that the next handing over does not repeat it. Messages
  // of other kinds are dropped.
  for (const message of from.sent.splice(0)) {
    if (message.type !== 'saveChanges') continue;
    // The next free number, counted from the first receiver; sender and receivers all get the same
    // one.
    const place = { index: to[0]!.shared.index + 1, time: 0 };
    from.shared.receive({ type: 'unSaveLock', ...place });
    // The rights travel with the message, so the receivers judge the changes by what the sender is
    // allowed to do and not by what he claims to have done.
    for (const { shared } of to) shared.receive({ ...message, ...place, member: from.name, rights });
  }
  for (const { shared } of [from, ...to]) shared.Apply_Changes();
}

/**
 * Tells each member anew who takes part, with other rights for the one named.
 */
function setRights(members: readonly SheetMember[], name: string, rights: SessionRights): void {
  for (const { shared } of members) {
    const participants = shared.participants.map((one) => (one.member === name ? { ...one, rights } : one));
    shared.receive({ type: 'participants', participants });
  }
}

test('of who may only comment, others take whole steps of comments and nothing else', async () => {
  const [a, b, c] = [await join('a'), await join('b'), await join('c')];
  a.comment(2, 1, 'Why?');
  type(a, 'E1', 'before');
  hand(a, [b, c], 'edit');
  const before = b.binary;
  // Takes back his own text before the attempts begin. This undo is no comment either, so b must
  // refuse it as well.
  a.history.Undo();
  const shapes = [1, 2].map((value) => ({ item: SheetItem.Drawings, bytes: Uint8Array.of(value) }));
  // Steps that are more than comments. The first mixes a valid comment with a new value in one
  // step, and so must be refused as a whole, comment included.
  const forged: ((ws: Worksheet) => unknown)[] = [
    (ws) => {
      addComment(ws, 4, 1, 'Ann', 'Beside a value');
      ws.getRange2('A1')!.setValue('changed');
    },
    (ws) => ws.insertRowsBefore(1, 1),
    (ws) => changeBelongings(ws, () => void (ws.kept = [...keptOf(ws), ...shapes])),
    // One after the other lies above it.
    (ws) => changeBelongings(ws, () => void (ws.kept = keptOf(ws).toReversed())),
    ...Object.values(a.others),
  ];
  for (const change of forged) {
    a.edit(change);
    hand(a, [b], 'comment');
    // Nothing may have changed for b after any of them, and the failing step is named by its
    // source text.
    expect(b.binary === before, String(change)).toBe(true);
  }
  c.comment(5, 1, 'Because.');
  // An undo and a redo of a comment are themselves changes of comments and have to pass.
  c.history.Undo();
  c.history.Redo();
  hand(c, [b], 'comment');
  expect(b.comments).toEqual(['2 1 Why?', '5 1 Because.']);
});

test('whatever others do meanwhile, comments of who may do no more are there', async () => {
  const random = randomOf(2);
  const members = [await join('a'), await join('b'), await join('c')] as const;
  const [a, b, c] = members;
  const session = new Session();
  session.commenting.add('c');
  setRights(members, 'c', 'comment');
  workTogether(session, members, random, 150, (member) => {
    if (member !== c) member.doAny(random);
    else if (random(4)) c.comment(random(8), random(4), `Why ${random(99)}?`);
    else c.history.Undo();
  });
  // Guards against a run in which no comments were left and the comparisons below would say
  // nothing.
  expect(c.comments.length).toBeGreaterThan(3);
  for (const other of [a, b]) {
    expect(other.comments).toEqual(c.comments);
    expect(other.binary === c.binary, other.name).toBe(true);
  }
});

test('who loses the right to edit keeps his comments, and what others have', async () => {
  const members = [await join('a'), await join('b')] as const;
  const [a, b] = members;
  const session = new Session();
  type(a, 'A1', 'with the right');
  session.settle(members);
  // The text in A2 and the comment are not shared yet when the right is lost, whereas A1 is known
  // to both.
  type(a, 'A2', 'too late');
  a.comment(2, 1, 'Why?');
  setRights(members, 'a', 'comment');
  // Here the unshared edit is taken back and a is told. The comment stays, as he may still make
  // comments.
  a.shared.tick();
  type(a, 'A3', 'refused');
  a.history.Undo();
  a.history.Undo();
  // The two undos could take back the comment but not the text in A1, which he would need the
  // right to edit for.
  expect([read(a, 'A1'), read(a, 'A2'), read(a, 'A3'), a.comments]).toEqual(['with the right', cells.A2, cells.A3, []]);
  expect(a.told).toEqual(['forbidden', 'forbidden']);
  // The comment can be made again and reaches b with the lesser right, after which both workbooks
  // are equal.
  a.history.Redo();
  hand(a, [b], 'comment');
  expect([a.comments, b.comments]).toEqual([['2 1 Why?'], ['2 1 Why?']]);
  expect(a.binary === b.binary).toBe(true);
});

test('what nobody can read stops nobody', async () => {
  const b = await join('b');
  const before = b.binary;
  const place = { member: 'a', time: 0, releaseLocks: [] };
  // An empty change, one of equal bytes and a short one. Receiving and applying them must neither
  // throw nor alter the workbook.
  const garbage = [
    new Uint8Array(),
    new Uint8Array(40).fill(7),
    Uint8Array.of(9, 0, 0, 0, 4, 0, 0, 0, 255, 255, 255, 255),
  ];
  b.shared.receive({ type: 'saveChanges', ...place, index: 1, changes: garbage });
  b.shared.Apply_Changes();
  expect(b.binary === before).toBe(true);
});
