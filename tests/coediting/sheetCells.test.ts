/*
 * Checks that members who change cells, rows, columns and sheets at the same time end with the
 * same workbook, and that whoever has to give way is told. The tests let members edit apart, hand
 * their changes to a Session and then compare text, binary or fingerprint. The order of calls
 * matters: the member whom the session takes first comes first, and a later change that cannot
 * stand beside his gives way. What a member hears gathers in told, as the name of the other or as
 * "removed by" and that name. Many tests go on to undo, since taking back must work on top of what
 * others have done meanwhile.
 */
import { expect, test } from 'vitest';
import { Range } from '#pravik/cell/base/Range.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { c_oKweSortOptions } from '#pravik/common/base/codes/sorting.ts';
import { randomOf, Session, workTogether } from './coEditingSession.ts';
import {
  addCols,
  addRows,
  cells,
  type Edits,
  edit,
  join,
  moveTo,
  pasteInto,
  read,
  removeOneRow,
  removeSheet,
  small,
  sort,
  sortBy,
  type,
  undo,
  wholeRow,
  write,
} from './sharedSheets.ts';
import type { SheetMember } from './sheetEditingMember.ts';

// The number seeds the random edits, so a failing run can be repeated with the same steps.
test.each([1, 2, 3])('three who work in one workbook end with the same: %s', async (first) => {
  const random = randomOf(first);
  const members = [await join('a'), await join('b'), await join('c')];
  const session = new Session();
  workTogether(session, members, random, 150, (member) => member.doAny(random));
  // This one joins from the starting workbook after the 150 steps and hears of everything at once.
  // He must come to the same state as those who heard of it bit by bit.
  const late = await join('d');
  session.tell(late);
  const [one] = members;
  for (const other of [...members, late]) {
    expect(other.text, other.name).toBe(one!.text);
    // Comparing first and expecting true keeps a failure short, for a mismatch would otherwise
    // print whole binaries. The text is compared before, as its difference can be read.
    expect(other.binary === one!.binary, other.name).toBe(true);
  }
});

// Both insert at index 2, which is row 3, and both write into A3 without knowing of the other.
// Neither text may land in the other's row or replace it.
test('two who insert a row at one place each write into their own', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  for (const member of [a, b]) {
    member.edit((ws) => ws.insertRowsBefore(2, 1));
    type(member, 'A3', member.name);
  }
  // Taking a first settles whose row stands above: A3 is then a's, A4 is b's, and the old A3 with
  // its 4 has gone down to A5.
  session.take(a);
  session.settle([a, b]);
  const column = (): string[] => ['A3', 'A4', 'A5'].map((name) => read(b, name));
  expect(column()).toEqual(['a', 'b', cells.A3]);
  // Two steps are taken back, the text and the inserted row. Only a's row goes, so b's moves up to
  // A3, followed by the old values 4 and 7.
  for (let step = 0; step < 2; step++) a.history.Undo();
  session.settle([a, b]);
  expect(column()).toEqual(['b', cells.A3, cells.A4]);
});

test('an empty cell without a format that is pasted into a bold column is plain for everybody, until that is taken back', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // Settles first, then says whether both fingerprints agree and whether b sees F3 as bold. Row 2
  // and column 5 count from zero.
  const seen = (): unknown[] => {
    session.settle([a, b]);
    return [a.fingerprint === b.fingerprint, b.workbook.aWorksheets[0]!.getCellFormat(2, 5)?.font?.getBold() ?? false];
  };
  // The rows 0 to 1,048,575 are the whole column F, so F3 is bold through its column and not by a
  // format of its own.
  a.edit((ws) => ws.getRange3(0, 5, 1_048_575, 5).setBold(true));
  const before = [...seen(), a.fingerprint];
  // Nothing is written into the draft, so what is pasted is an empty cell without a format. It has
  // to override the bold of the column, and b has to learn of that although the cell has no
  // content.
  a.edit((ws) => {
    const { bbox } = ws.getRange2('F3')!;
    ws.takeDraft(ws.beginDraft(bbox), bbox, true);
  });
  // The last entry is false because the plain cell must count in the fingerprint. Were it left out
  // there, members could differ unnoticed.
  const pasted = [...seen(), a.fingerprint === before[2]];
  undo(a);
  // After the undo the fingerprint has to be the very one from before the paste, so no trace of
  // the plain cell may stay behind.
  expect([before.slice(0, 2), pasted, [...seen(), a.fingerprint]]).toEqual([
    [true, true],
    [true, false, false],
    before,
  ]);
});

/**
 * Looks the edit up in the member's own list when the step runs, so each member changes the
 * workbook with an edit from his own engine.
 */
const change =
  (name: string) =>
  (member: SheetMember): void =>
    member.edit(member.others[name]!);

// In each case a removes something and b, who has not heard of it, changes the same thing. The
// last three remove it on both sides: both wanted the same, so nobody loses anything and b is told
// nothing. Where an edit has 1 as its last argument, it works on the second sheet, the one that
// removeSheet takes away.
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
  // The name has to exist for both before they part, or the cases that remove or change it would
  // have nothing to work on.
  change('a name')(a);
  session.settle([a, b]);
  first(a);
  second(b);
  // With a taken first, his removal stands and b is the one who hears of it. The other way round,
  // b's change would come before the removal.
  session.take(a);
  session.settle([a, b]);
  expect([a.binary === b.binary, a.told, b.told]).toEqual([true, [], isTold ? ['removed by a'] : []]);
});

test('what somebody loses with cells that another removes comes back with these, and he can take it back', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // Kept to the end, where undoing everything has to lead back to exactly this binary.
  const before = a.binary;
  removeOneRow(a);
  removeSheet(a);
  // This row on top moves everything at b down by one, so his B4 is the old B3, in the row that a
  // has removed. The edits that follow aim at that row, at a block across it and at the removed
  // sheet.
  b.edit((ws) => ws.insertRowsBefore(0, 1));
  type(b, 'B4', 'new');
  type(b, 'C4', 'replaced');
  b.edit(pasteInto('E3:F5'));
  b.edit(b.rareEdits(() => 0)['chart']!, 1);
  // Written and taken back at once. When the row returns, A4 has to hold its old 4 and not this
  // text.
  type(b, 'A4', 'taken back');
  b.history.Undo();
  session.take(a);
  session.settle([a, b]);
  // The old row 3 is gone and b's new row is on top, so the old row 4 is in row 4 again: B4 holds
  // 7. Only one sheet is left.
  expect([read(a, 'B4'), a.workbook.aWorksheets.length]).toEqual([cells.B4, 1]);
  // The first undo brings back the sheet, the second the row. Before anybody hears of the row, a
  // writes into C4, so his newer text meets b's "replaced" as that comes back.
  for (let step = 0; step < 2; step++) {
    a.history.Undo();
    if (step) type(a, 'C4', 'newer');
    session.settle([a, b]);
  }
  // The returned row has the old 4 in A4, b's text in B4 and the newer one in C4. B5 holds 7, the
  // old B4, pushed down again.
  expect(['A4', 'B4', 'C4', 'B5'].map((name) => read(b, name))).toEqual([cells.A3, 'new', 'newer', cells.B4]);
  // The paste covered E3:F5 at b, so E2 above it stays empty while cells in all three of its rows
  // are filled, also in the row that had been gone.
  expect(['E2', 'E3', 'E4', 'F4', 'F5'].map((name) => read(b, name))).toEqual(['', ...Array(4).fill('pasted')]);
  // The chart that b put on the removed sheet has come back with the sheet.
  expect(a.workbook.aWorksheets[1]!.Drawings.length).toBe(1);
  expect(a.binary === b.binary).toBe(true);
  // Here b takes back all of his while a's edits still stand, and only then a does. What came back
  // for b must therefore be among his own steps, or something of it would stay in the final
  // binary.
  for (const member of [b, a]) {
    while (member.history.Can_Undo()) member.history.Undo();
    session.settle([a, b]);
  }
  expect([a.binary === before, b.binary === before]).toEqual([true, true]);
});

// Both write into A1 and A2, and b gives way in both. The flag says whether a takes back one of
// his steps before b asks for his own.
test.each([false, true])(
  'who has had to give way can put his own there, also once the other is gone: %s',
  async (isGone) => {
    const [a, b] = [await join('a'), await join('b')];
    const session = new Session();
    for (const member of [a, b])
      for (const place of ['A1', 'A2']) member.edit((ws) => ws.getRange2(place)!.setValue(member.name));
    session.settle([a, b]);
    // Two cells are lost, yet b hears of a just once.
    expect([read(b, 'A1'), b.told]).toEqual(['a', ['a']]);
    // One undo takes back only the last step, so a's text leaves A2 and stays in A1. Then b's own
    // has to go over a's text in one cell and into a freed one in the other.
    if (isGone) a.history.Undo();
    session.settle([a, b]);
    b.useOwn!();
    session.settle([a, b]);
    for (const member of [a, b]) expect(['A1', 'A2'].map((place) => read(member, place))).toEqual(['b', 'b']);
    // Putting his own there brings b no second message.
    expect(b.told).toEqual(['a']);
  },
);

test('who wants to put his own there hears that another has gone on since', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  for (const member of [a, b]) type(member, 'A1', member.name);
  session.settle([a, b]);
  // This comes after b has given way and before he asks for his own, so what he would replace is
  // no longer what he gave way to.
  type(a, 'A1', 'newer');
  session.settle([a, b]);
  b.useOwn!();
  session.settle([a, b]);
  // The newer text stays for both, and b hears that nothing is left to replace instead of
  // overwriting a text he did not mean.
  expect([read(a, 'A1'), read(b, 'A1'), b.told]).toEqual(['newer', 'newer', ['a', 'nothing left by a']]);
});

// The flag says whether b's sorting has to give way. A removed or inserted row can be fitted into
// his order, but another order or a merged cell cannot, so there he hears of a.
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
  // Reads A1:A8 as numbers. An empty cell becomes 0 and is dropped, since a removed or inserted
  // row can leave one among the eight.
  const column = Array.from({ length: 8 }, (_, row) => Number(read(b, `A${row + 1}`))).filter((value) => value > 0);
  // The order is checked only where b's sorting stands. Elsewhere the equal binaries and the
  // message to b are the whole test.
  if (!isTaken) expect(column).toEqual(column.toSorted((one, other) => one - other));
});

// After either change, the row that b meant is no longer one row in its old place: sorting puts
// another there, and shifting A2:B3 down leaves column C where it was. Removing by position would
// take cells that b never chose.
test.each<[string, (ws: Worksheet) => unknown]>([
  ['sorts', (ws) => sortBy(ws, 0)],
  ['moves in part', (ws) => ws.getRange2('A2:B3')!.addCellsShiftBottom()],
])('who removes a row that another %s takes nothing else away, and hears of it', async (_what, change) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(change);
  // Taken before b's removal arrives. As that gives way entirely, both have to end with just this
  // text.
  const first = a.text;
  b.edit((ws) => ws.removeRows(4, 4));
  session.take(a);
  session.settle([a, b]);
  expect([a.text, b.text, b.told]).toEqual([first, first, ['a']]);
});

test('who sorts by differences to the row before keeps them for everybody, also where another adds a column', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // L holds what each row has more than the one before: 10, 30 and 20 in L2 to L4, with L1 empty.
  const entries = { K1: '10', K2: '20', K3: '50', K4: '70', L2: '=K2-K1', L3: '=K3-K2', L4: '=K4-K3' };
  for (const [place, text] of Object.entries(entries)) type(a, place, text);
  session.settle([a, b]);
  // Column 11 is L, so the rows are ordered by their differences, 30, 20, 10 and the empty one,
  // and K reads 50, 70, 20, 10.
  a.edit((ws) => ws._doSort(ws.getRange2('K1:L4')!, c_oKweSortOptions.Descending, 11));
  b.edit((ws) => ws.insertColsBefore(0, 1));
  session.take(b);
  // These places are one column further right than the entries, because b's new column in front
  // moves K to L and L to M.
  const formulas = (one: SheetMember): string[] => ['L1', 'M1', 'M2', 'M3', 'M4'].map((place) => read(one, place));
  session.settle([a, b]);
  // Each formula still names the two rows it was made for. The one from the third row, K3-K2, is
  // now in row 1, and the second row has come to row 3, so it reads L1-L3.
  expect([a, b].map(formulas)).toEqual(Array(2).fill(['50', '=L1-L3', '=L2-L1', '=L3-L4', '']));
  a.history.Undo();
  session.settle([a, b]);
  // Undoing the sort brings back the old order of the rows, but b's column stays, so the formulas
  // are the first ones with L in place of K.
  expect([a, b].map(formulas)).toEqual(Array(2).fill(['10', '', '=L2-L1', '=L3-L2', '=L4-L3']));
});

test('who sorts rows and removes one while another removes one, too, takes no third one away', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // The rows themselves are sorted as texts, so two lists are equal when the same rows are there,
  // in whatever order.
  const rowsOf = (one: SheetMember): string[] =>
    Array.from({ length: 8 }, (_, row) => ['A', 'B', 'C'].map((col) => read(one, col + (row + 1))).join()).sort();
  a.edit((ws) => ws.removeRows(2, 2));
  const left = rowsOf(a);
  b.edit((ws) => ws._doSort(ws.getRange3(0, 0, 7, 2), c_oKweSortOptions.Descending, 0));
  // In descending order b has 11, 9, 8, 7, 6 and so on, so index 4 is the row with 6. In a's order
  // another row stands at that index, and removing it there would lose a row that nobody chose.
  b.edit((ws) => ws.removeRows(4, 4));
  session.take(a);
  session.settle([a, b]);
  // Both of b's steps give way, the sort and the removal that relies on it, so just the row with 4
  // is gone. He hears of it once.
  expect([rowsOf(a), rowsOf(b), b.told]).toEqual([left, left, ['a']]);
});

test('what is typed while another inserts a column stays in the new cell that it was typed into', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => ws.insertColsBefore(1, 1));
  // Two cells are pushed to the right, so A2 and B2 are new and empty at b, and the old A2 with
  // its 6 is in C2. Meanwhile a's column cuts between A and B.
  b.edit((ws) => ws.getRange2('A2:B2')!.addCellsShiftRight());
  type(b, 'B2', 'new');
  session.take(a);
  session.settle([a, b]);
  // The text is in B2 and the old A2 directly beside it in C2, as b had them before he heard of
  // the column.
  expect([a.text === b.text, read(b, 'B2'), read(b, 'C2')]).toEqual([true, 'new', cells.A2]);
});

test('who moves cells among which another inserts a row hears that they stay where they were', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => ws.insertRowsBefore(4, 1));
  const first = a.text;
  // Range takes the column before the row, so this moves A3:B6 to G10:H13. The row that a inserts
  // at index 4 falls inside the block, which no longer has the shape that b moved, so his move
  // gives way as a whole.
  b.edit((ws) => ws._moveRange(new Range(0, 2, 1, 5), new Range(6, 9, 7, 12), false, ws));
  session.take(a);
  session.settle([a, b]);
  expect([a.text, b.text, b.told]).toEqual([first, first, ['a']]);
});

// The flag says whether a knows of the removed cell when he sorts. If he does, both changes stand,
// and the undo has to find the cells where the sort has put them.
test.each([false, true])(
  'rows that somebody sorts stay whole when another takes back the removal of a single cell: %s',
  async (isSeen) => {
    const [a, b] = [await join('a'), await join('b')];
    const session = new Session();
    // Joins the three cells of each line into one text, so a cell that has slipped into another
    // line changes that text.
    const rows = ({ workbook }: SheetMember): string[] =>
      Array.from({ length: 8 }, (_, row) =>
        [0, 1, 2].map((col) => workbook.aWorksheets[0]!.getCell3(row, col).getValue()).join(' '),
      );
    a.edit((ws) => {
      // The first digit stands for the row and the second for the column: row 0 has 9, 91 and 92,
      // row 7 has 2, 21 and 22. Column A falls from 9 to 2, so an ascending sort turns the lines
      // around.
      for (let cell = 0; cell < 24; cell++)
        ws.getCell3(Math.floor(cell / 3), cell % 3).setValue(`${9 - Math.floor(cell / 3)}${cell % 3 || ''}`);
    });
    session.settle([a, b]);
    const sorted = rows(a).sort();
    // Everything below B4 moves up by one in column B only, so from row 4 on the lines are mixed
    // until b takes this back.
    b.edit((ws) => ws.getRange2('B4')!.deleteCellsShiftUp());
    if (isSeen) session.settle([a, b]);
    a.edit((ws) => sortBy(ws, 0));
    session.take(b);
    session.settle([a, b]);
    b.history.Undo();
    session.settle([a, b]);
    // What was sorted without knowing of the removal has given way.
    expect([rows(b).sort(), a.told]).toEqual([sorted, isSeen ? [] : ['b']]);
    // The texts were sorted for the check before; here the lines must also stand in the same order
    // for both.
    expect([rows(a), a.binary === b.binary]).toEqual([rows(b), true]);
  },
);

/**
 * The number is an index into the members: 0 is a, 1 is b.
 */
type SharedEdit = readonly [who: 0 | 1, change: ((ws: Worksheet) => unknown) | 'undo'];
/**
 * Removes one cell and lets those below move up in its column only, so the lines from there on are
 * broken until it is put back.
 */
const cutCell = (row: number, col: number) => (ws: Worksheet) => ws.getRange3(row, col, row, col).deleteCellsShiftUp();
const removeRow = (row: number) => (ws: Worksheet) => ws.removeRows(row, row);
const insertRow = (row: number) => (ws: Worksheet) => ws.insertRowsBefore(row, 1);
/**
 * Column 5 is F, beside the three columns that are checked, so this touches a line without
 * changing what is compared in it.
 */
const writeAt = (row: number) => (ws: Worksheet) => ws.getCell3(row, 5).setValue('5');

// In each case b breaks lines with a single cell and undoes all he did, while a does one thing in
// between. Once b's steps are undone, only a's change is left, and it has to apply to whole lines.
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
  // Runs the same steps twice: first with a and b unaware of each other until the end, then with
  // everybody up to date after each step.
  for (const isSeen of [false, true]) {
    const members = [await join('a'), await join('b')] as const;
    const session = new Session();
    members[0].edit((ws) => {
      // Each cell gets the letter of its column and the number of its row, so row 4 has a4, b4 and
      // c4.
      for (let cell = 0; cell < 24; cell++)
        ws.getCell3(Math.floor(cell / 3), cell % 3).setValue(`${'abc'[cell % 3]}${Math.floor(cell / 3)}`);
    });
    session.settle(members);
    const before = members[0].text;
    for (const [who, change] of steps) {
      if (change === 'undo') members[who].history.Undo();
      else members[who].edit(change);
      // Without settling, only b's changes go to the session at once. What a did waits until the
      // end, so it comes after b's, undos included.
      if (isSeen) session.settle(members);
      else session.take(members[1]);
    }
    session.settle(members);
    // Cuts off the letter, so a whole line has one number three times. Nine rows are read, the
    // eight filled ones and one that may have been inserted.
    const lines = Array.from({ length: 9 }, (_, row) =>
      [0, 1, 2].map((col) => members[0].workbook.aWorksheets[0]!.getCell3(row, col).getValue().slice(1)),
    );
    // A set with more than one entry is a line with cells from different rows. An empty line has
    // three empty texts and passes.
    expect(lines.filter((line) => new Set(line).size > 1)).toEqual([]);
    expect(members[0].binary === members[1].binary).toBe(true);
    // One who was too late has had to give way, and has nothing left to take back.
    if (members[0].told.length) continue;
    // Once a takes back his one change too, nothing is left of any step, so the text has to be
    // that from the start.
    members[0].history.Undo();
    session.settle(members);
    expect(members.map(({ text }) => text)).toEqual([before, before]);
  }
});

// The steps of a come first, then those of b, and the last text is what must be left. In each case
// b's step meets a's at one cell. When a moves G2:H3 down by a row, for instance, what b wrote in
// G3 would come to G4, where he has written as well; his text in G4 must be there once.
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
  // As a is taken first, b is the one who hears of it.
  session.take(a);
  session.settle([a, b]);
  // Counts the lines of the text that end with the wanted content. One means that it is neither
  // lost nor doubled, wherever it is.
  const count = (member: SheetMember): number =>
    member.text.split('\n').filter((line) => line.endsWith(` ${text}`)).length;
  expect([count(a), count(b), b.told]).toEqual([1, 1, ['a']]);
});

/**
 * Cells move on by the size of the block: C2:D3 pushes by two, either to the right or down.
 */
const shiftCellsAt = (place: string, isRight: boolean): Edits[number] =>
  edit((ws) => (isRight ? ws.getRange2(place)!.addCellsShiftRight() : ws.getRange2(place)!.addCellsShiftBottom()));

// Each case names a text, says what somebody does, and lists steps in order. The words take and
// tell decide who knows what by then. In the case with a new row that is taken back, a's row on
// top is taken and he undoes it afterwards; b is told of the row alone and writes a formula into
// its B1. The old b1 is in B2 for him by then, and has to be there once when the row goes.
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
    'a2',
    'removes its row where he has copied others over it, which a new row has parted',
    [
      [0, addRows(1, 1)],
      [1, moveTo('B1:D1', 'A1:C1')],
      [1, moveTo('A2:B3', 'A1:B2', 0, true)],
      [1, edit((ws) => ws.removeRows(1, 1))],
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
  // The small workbook has a different text in each filled cell, so counting one text follows one
  // cell.
  const members = [await join('a', small), await join('b', small)] as const;
  const session = new Session();
  // A word is a call to the session with that member; anything else is an edit of the member
  // himself, which the session does not learn of until a later take or the settling.
  for (const [who, step] of steps)
    if (typeof step === 'string') session[step](members[who]);
    else step(members[who]);
  // Brings in whatever the steps have left untaken or untold, so the cases may end with members
  // far apart.
  session.settle(members);
  const { length } = members[0].text.split('\n').filter((line) => line.endsWith(` ${text}`));
  // The text is counted at a only, which is enough because both binaries have to be equal.
  expect([length, members[1].binary === members[0].binary]).toEqual([1, true]);
});

test('no line is lost when somebody takes rows back that two have sorted among others since', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // Hides the sort that other tests could import. This one covers A1:C8, and as it is a plain
  // change to a worksheet, the steps here pass it to edit.
  const sort = (isUp: boolean) => (ws: Worksheet) =>
    ws._doSort(ws.getRange3(0, 0, 7, 2), isUp ? c_oKweSortOptions.Ascending : c_oKweSortOptions.Descending, 0);
  // Fourteen rows are enough for the eight filled ones and the three that are inserted. Empty
  // cells are left out, so only the values and their order count.
  const numbers = ({ workbook }: SheetMember): string[] =>
    Array.from({ length: 14 }, (_, row) => workbook.aWorksheets[0]!.getCell3(row, 0).getValue()).filter(Boolean);
  const first = numbers(a).sort();
  // With the new row there are nine, but the sort covers eight, so the last filled row stays where
  // it is. Later sorts, after more rows have come, leave out others.
  for (const change of [insertRow(2), sort(true)]) b.edit(change);
  a.edit(insertRow(0));
  b.edit(insertRow(6));
  session.take(b);
  // Now a has b's two rows and his sort, together with the row of his own, and sorts all that
  // twice. So the rows that b will take back have been moved by both.
  session.tell(a);
  for (const isUp of [true, false]) a.edit(sort(isUp));
  session.take(a);
  session.tell(b);
  // This undoes a's descending sort and all three steps of b. What remains is a's own new row and
  // his ascending sort.
  for (const member of [a, b, b, b]) member.history.Undo();
  session.settle([a, b]);
  // The values are the same as at the start, each once, and both members have them in the same
  // order.
  expect([numbers(a).sort(), numbers(b)]).toEqual([first, numbers(a)]);
});

test('rows that are hidden together stay so, without one that somebody inserts among them', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const hidden = ({ workbook }: SheetMember): number[] =>
    [0, 1, 2, 3, 4, 5, 6].filter((row) => workbook.aWorksheets[0]!.getRowHidden(row));
  a.edit((ws) => ws.insertRowsBefore(3, 1));
  // Without knowing of a's new row, b hides rows 2 to 4. Counted with that row, these are 2, 4 and
  // 5, and the new row 3 has to stay visible, as b never chose it.
  b.edit((ws) => ws.setRowHidden(true, 2, 4));
  session.take(a);
  session.settle([a, b]);
  expect([hidden(a), hidden(b)]).toEqual([
    [2, 4, 5],
    [2, 4, 5],
  ]);
  // The undo has to show the rows where they are now, so row 5 is shown again although b hid it as
  // row 4.
  b.history.Undo();
  session.settle([a, b]);
  expect([hidden(a), hidden(b)]).toEqual([[], []]);
});

// The sheet, a formula that names it and a value in it are made on both sides under one name. When
// they meet, one sheet needs another name, and the formula that meant it has to follow.
test('two who add a sheet of the same name each mean their own', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  for (const member of [a, b]) {
    member.edit(({ workbook }) => void workbook.createWorksheet(null, 'Sheet1'));
    type(member, member === a ? 'F1' : 'F2', '=Sheet1!A1');
    // Index 2 is the new sheet, the third one for each of them until they settle. Its A1 gets the
    // name of whoever made it, so the value of a formula shows whose sheet it reads.
    member.edit((ws) => ws.getCell3(0, 0).setValue(member.name), 2);
  }
  session.take(a);
  session.settle([a, b]);
  for (const member of [a, b]) {
    // The sheet of a keeps its name, for he was taken first, and b's becomes Sheet2. It stands
    // before a's.
    expect(member.workbook.aWorksheets.map((ws) => ws.getName())).toEqual(['First', 'Other', 'Sheet2', 'Sheet1']);
    // Slicers name the sheets of pivot tables so.
    expect(member.workbook.aWorksheets.map(({ fileId }) => fileId)).toEqual([1, 2, 4, 3]);
    // What b typed as Sheet1!A1 now reads Sheet2!A1, while a's formula is unchanged.
    expect([read(member, 'F1'), read(member, 'F2')]).toEqual(['=Sheet1!A1', '=Sheet2!A1']);
    // The values have to fit as well: F1 shows a and F2 shows b. The names alone could be right
    // while a formula still read the other's cell.
    expect(member.text).toMatch(/^F1 a =.*\nF2 b =/m);
  }
});

test('a width that somebody gives all columns, and takes back, is that of each for everybody', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // His own record of the column says nothing else than that of all others.
  b.workbook.aWorksheets[0]!._getCol(1);
  // Columns 0 to 16,383 are all of them, column 1 included, for which b has a record of his own.
  a.edit((ws) => ws.setColWidth(30, 0, 16_383));
  // The first round compares with the new width, the second after it has been taken back.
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
  // Row 20 is looked up at b beforehand, though it has no values. It is checked later along with
  // row 3, which is among the filled rows, and row 30, which is neither filled nor looked up.
  sheet!._getRow(20, () => {});
  a.edit((ws) => ws.setRowHidden(true, 0, 1_048_575));
  session.settle([a, b]);
  expect([3, 20, 30].map((row) => sheet!.getRowHidden(row))).toEqual([true, true, true]);
  a.history.Undo();
  session.settle([a, b]);
  expect([3, 20, 30].map((row) => sheet!.getRowHidden(row))).toEqual([false, false, false]);
});

// In each case a's steps and b's lead to one cell by different ways. In the first, a moves "two"
// from F2 to G3, while b removes column A and so has G3 as F3, then removes the old H and writes
// into F3. After both, F3 holds "two", because a came first. In the second, "one" goes over F6 to
// G1, so b's =F1 has to become =G1.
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
  // Puts one, two and three into F1 to F3, and both have them before they part.
  for (const [row, text] of ['one', 'two', 'three'].entries()) type(a, `F${row + 1}`, text);
  session.settle([a, b]);
  for (const step of first) step(a);
  for (const step of second) step(b);
  session.take(a);
  session.settle([a, b]);
  // Read at a, who has to find b's steps in his own workbook. Equal binaries cover b.
  expect([read(a, place), a.binary === b.binary]).toEqual([expected, true]);
});

test('all rows get a height while another groups some: everybody has the same', async () => {
  const [a, b] = [await join('a'), await join('b')];
  a.edit((ws) => ws.setGroupRow(false, 12, 14));
  b.edit((ws) => ws.setRowHeight(33, 0, 1_048_575));
  // Here b comes first, so the height for all rows is there before the grouping of rows 12 to 14
  // meets it. The grouped rows must keep that height, and the height must not undo the grouping.
  new Session().settle([b, a]);
  expect(a.binary === b.binary).toBe(true);
  expect(a.fingerprint).toBe(b.fingerprint);
});

// No session takes part. Both add the same name themselves, a with the last two arguments left out
// and b with null for them, and this difference may not show in the fingerprint.
test('a name means the same to everybody, whether or not it has travelled', async () => {
  const [a, b] = [await join('a'), await join('b')];
  a.workbook.dependencyFormulas.addDefNameOpen('Price', "'First'!$A$1", null, null, 0);
  b.workbook.dependencyFormulas.addDefNameOpen('Price', "'First'!$A$1", null, null, 0, null, null!);
  expect(a.fingerprint).toBe(b.fingerprint);
});

// The text of b in A1 comes before a's, so a's step for A1 has to be done once more when he hears
// of it. By then he has written in F6.
test('people hear of it when a step that is done once more takes away what they have written since', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  type(b, 'A1', 'first');
  session.take(b);
  type(a, 'A1', 'second');
  // Replaces how a's last step, the one for A1, is done again: it now clears F1:F9. This makes
  // sure that the repeated step takes away what was written after it.
  a.history.Points.at(-1)!.again = () => {
    a.edit((ws) => ws.getRange2('F1:F9')!.setValue(''));
    return true;
  };
  type(a, 'F6', 'word');
  session.tell(a);
  // The word in F6 is gone, and a is told with the name of b, whose change made the step run
  // again.
  expect([read(a, 'F6'), a.told]).toEqual(['', ['removed by b']]);
});
