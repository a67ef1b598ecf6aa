/*
 * Checks that undo and redo by one member of a jointly edited workbook touch that member's own
 * step and leave the others' work standing. Members join with workbooks of their own, edit them,
 * and exchange changes through a Session. Where settle stands is what makes a case: edits before a
 * common settle are made without knowing of each other, edits after it with that knowledge. An
 * Undo or Redo then runs on one member, another settle spreads it, and the outcome is compared as
 * cell texts, as the text or binary of the whole workbook, or as the messages collected in told.
 */
import { expect, test } from 'vitest';
import { Range } from '#pravik/cell/base/Range.ts';
import { SerializeHistory } from '#pravik/cell/coediting/serializeHistory.ts';
import { headOf, StepHead } from '#pravik/cell/coediting/stepHeads.ts';
import { promoteFromTo } from '#pravik/cell/fill/rangeFill.ts';
import { addRule } from '#pravik/cell/rules/editRules.ts';
import { ruleOfRequest } from '#pravik/cell/rules/ruleRequest.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { addTable, resizeTable } from '#pravik/cell/tables/tableCommands.ts';
import { CDataValidation, setValidation, validationAt } from '#pravik/cell/validation/DataValidation.ts';
import { c_oKweSortOptions } from '#pravik/common/base/codes/sorting.ts';
import { Session } from './coEditingSession.ts';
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
  small,
  sort,
  sortBy,
  tableAt,
  type,
  undo,
  wholeRow,
  write,
} from './sharedSheets.ts';
import { makeBinary, moveCells, type SheetMember } from './sheetEditingMember.ts';

// The first list belongs to a, the second to b, and both run before anything is exchanged. In the
// first case b inserts cells and takes that back at once, so his later steps stand on a history
// that already holds an undone one.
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
  // Taken before any edit. Both members joined with the same content, so this one value serves as
  // the reference for a and for b.
  const before = a.binary;
  for (const change of first) change(a);
  for (const change of second) change(b);
  session.settle([a, b]);
  // Each round takes back at most one step per member, and the two undos of a round are made
  // without knowing of each other. The lists differ in length, so Can_Undo is asked again inside
  // the loop: whoever has nothing left is passed over while the other goes on.
  while ([a, b].some(({ history }) => history.Can_Undo())) {
    for (const { history } of [a, b]) if (history.Can_Undo()) history.Undo();
    session.settle([a, b]);
  }
  // The text is held against a member who has just joined and edited nothing, the binaries against
  // the state kept at the start. So a trace that the text would not show still fails the test.
  expect([a.text, a.binary === before, b.binary === before]).toEqual([(await join('c', small)).text, true, true]);
});

// Row and column numbers count from 0 while addresses count from 1: removeRows(2, 2) takes out row
// 3, the one in which F3 stands. In each case the second edit comes after the first is settled, so
// b acts on what a has done.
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
    // Taken after b's edit has reached a. The undo must leave exactly this state, and no settle
    // follows it, so the message in told has to come from what a already knows.
    const before = a.binary;
    a.history.Undo();
    expect([a.binary === before, a.told]).toEqual([true, ['nothing left by b']]);
  },
);

// The number is the sheet that b writes in. A created or copied sheet lands at index 1, while the
// new row is put before index 1 of sheet 0, which makes it row 2, where the A2 written later lies.
test.each<[string, (ws: Worksheet) => unknown, sheet: number]>([
  ['a new sheet', ({ workbook }) => workbook.createWorksheet(1), 1],
  ['a copy of a sheet', ({ workbook }) => workbook.copyWorksheet(0, 1), 1],
  ['a new row', (ws) => ws.insertRowsBefore(1, 1), 0],
])('who writes in %s hears when another takes that back before he has seen the words', async (_what, add, sheet) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(add);
  session.settle([a, b]);
  // No settle between this undo and b's writing: at b the sheet or row is still there, so he can
  // write in it, and learns of its removal afterwards. With a settle here, aWorksheets[1] could be
  // gone before he writes.
  a.history.Undo();
  b.edit(({ workbook }) => workbook.aWorksheets[sheet]!.getRange2('A2')!.setValue('mine'));
  session.settle([a, b]);
  // All agree, the text is nowhere, and the one who lost it is told by whom. The loss must not be
  // silent.
  expect([a.text === b.text, b.text.includes('mine'), b.told]).toEqual([true, false, ['removed by a']]);
});

// Traces one column through the whole test: h b d f c a g e sorts to a to h, so h stands in row 8
// when b removes index 7. Taking the sort back then gives b d f c a g e, the first order with h
// left out and no gap in its place.
test('who takes back a sort has the lines as they stood before, without one that another has removed since', async () => {
  const people = [await join('a'), await join('b')] as const;
  const [a, b] = people;
  const session = new Session();
  const column = (member: SheetMember): string[] => [1, 2, 3, 4, 5, 6, 7].map((row) => read(member, `A${row}`));
  for (const [at, text] of [...'hbdfcage'].entries()) type(a, `A${at + 1}`, text);
  a.edit((ws) => sortBy(ws, 0));
  session.settle(people);
  b.edit((ws) => ws.removeRows(7, 7));
  session.settle(people);
  a.history.Undo();
  session.settle(people);
  for (const one of people) expect([column(one), one.told]).toEqual([[...'bdfcage'], []]);
  // The sort has to work again on the seven lines that are left, and gives a to g without bringing
  // h back.
  a.history.Redo();
  session.settle(people);
  for (const one of people) expect(column(one)).toEqual([...'abcdefg']);
  // Both undos are made before the next settle. The line h returns at b while a restores the old
  // order, and h must still end up in row 1, where it stood before the sort and not where it was
  // when removed.
  b.history.Undo();
  a.history.Undo();
  session.settle(people);
  for (const one of people) expect([...column(one), read(one, 'A8')]).toEqual([...'hbdfcage']);
});

test('two who bring back steps in cells of their own at once are in nobody’s way', async () => {
  const people = [await join('a'), await join('b')] as const;
  const [a, b] = people;
  const session = new Session();
  // Every entry is settled before the next, so all know of all four. The steps of a are A4, B4 and
  // C4 in this order, that of b is B8.
  for (const [member, place] of [
    [b, 'B8'],
    [a, 'A4'],
    [a, 'B4'],
    [a, 'C4'],
  ] as const) {
    type(member, place, 'new');
    session.settle(people);
  }
  // Takes back B8, then C4, then B4. The text in A4 stays, as a undoes two of his three steps.
  for (const member of [b, a, a]) {
    member.history.Undo();
    session.settle(people);
  }
  // The three redos run with no settle between them, so a brings back B4 and C4 while b brings
  // back B8, neither knowing of the other. Separate cells are no conflict, hence the empty told of
  // both.
  for (const member of [a, a, b]) member.history.Redo();
  session.settle(people);
  for (const one of people)
    expect([...['B4', 'C4', 'B8'].map((place) => read(one, place)), one.told]).toEqual(['new', 'new', 'new', []]);
});

test('who brings back his own step brings back nothing that another has taken back meanwhile', async () => {
  const people = [await join('a'), await join('b')] as const;
  const [a, b] = people;
  const session = new Session();
  for (const [member, place, text] of [
    [b, 'B3', 'one'],
    [b, 'B3', 'two'],
    [a, 'A1', 'new'],
  ] as const) {
    type(member, place, text);
    session.settle(people);
  }
  // This undo is not settled before b takes back his own two steps, so steps of both members are
  // being undone in the same stretch.
  a.history.Undo();
  for (let count = 0; count < 2; count++) {
    b.history.Undo();
    session.take(b);
  }
  session.settle(people);
  // The redo of a may bring back A1 and nothing else. B3 was written twice by b and undone twice,
  // so it must show its first content, neither 'one' nor 'two'.
  a.history.Redo();
  session.settle(people);
  for (const one of people) expect([read(one, 'A1'), read(one, 'B3'), one.told]).toEqual(['new', cells.B3, []]);
});

// The number says who takes back first: with 1 it is b, and 1 - first then picks a. The outcome
// must not depend on that order.
test.each([0, 1])('what two write into a cell at once stays until both have taken it back: %s', async (first) => {
  const people = [await join('a'), await join('b')] as const;
  const session = new Session();
  for (const member of people) type(member, 'A1', 'same');
  session.settle(people);
  // Equal texts in the same cell are no conflict, so nobody gets a message.
  expect(people.flatMap(({ told }) => told)).toEqual([]);
  // Each entry is what both members read after one more undo. After the first, the text still
  // stands, because the other's equal step supports it; after the second, the cell has its first
  // content again.
  const left = [people[first]!, people[1 - first]!].map((member) => {
    undo(member);
    session.settle(people);
    return people.map((one) => read(one, 'A1'));
  });
  expect(left).toEqual([
    ['same', 'same'],
    [cells.A1, cells.A1],
  ]);
});

test('a look that two give a cell at once stays until both have taken it back', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  for (const member of [a, b]) member.edit((ws) => ws.getRange2('A1')!.setBold(true));
  session.settle([a, b]);
  // The same rule as for texts, here for a property of the font: the first undo leaves A1 bold for
  // both members, the second clears it for both.
  const seen = [a, b].map(({ history }) => {
    history.Undo();
    session.settle([a, b]);
    // Comparing with true turns whatever else stands for "not bold" into false, so the expectation
    // need not know how an unset value looks.
    return [a, b].map(({ workbook }) => workbook.aWorksheets[0]!.getRange2('A1')!.getFont().b === true);
  });
  expect(seen).toEqual([
    [true, true],
    [false, false],
  ]);
});

// Each pair is the order in which a and b undo; the rest parameter collects it into one list.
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
    // By now c has the cell in bold and adds italic on top. His step must not carry the bold along
    // as his own, or it would outlive the undos of the two who set it.
    members[2].edit((ws) => ws.getRange2('A1')!.setItalic(true));
    session.settle(members);
    for (const who of order) {
      members[who]!.history.Undo();
      session.settle(members);
    }
    const fonts = members.map(({ workbook }) => workbook.aWorksheets[0]!.getRange2('A1')!.getFont());
    // All three members must end with italic alone. Three equal entries are compared, so a member
    // who has missed a change is found too.
    expect(fonts.map(({ b, i }) => [b === true, i === true])).toEqual(Array(3).fill([false, true]));
  },
);

// The content of E8 is older than the removal of its sheet, and its undo comes after the sheet's
// return. It has to find its cell in the sheet that was brought back.
test('a sheet that was removed and brought back keeps its cells when somebody takes back what he did before', async () => {
  const members = [await join('a'), await join('b'), await join('c')] as const;
  const [a, b, c] = members;
  const session = new Session();
  type(a, 'E8', 'new');
  session.settle(members);
  b.edit(({ workbook }) => workbook.removeWorksheet(0));
  session.settle(members);
  // With the first sheet gone, this A1 lies on the sheet that remains. The last check reads the
  // original A1 of the returned sheet, so this text must not have moved over to it.
  type(c, 'A1', 'on the other sheet');
  session.settle(members);
  b.history.Undo();
  // Written right after the sheet is back and before the others hear of that, so the return and
  // the new text travel together. A9 must survive the undo by a, which concerns E8 alone.
  type(b, 'A9', 'last');
  session.settle(members);
  a.history.Undo();
  session.settle(members);
  for (const one of members)
    expect([read(one, 'A1'), read(one, 'E8'), read(one, 'A9')], one.name).toEqual([cells.A1, '', 'last']);
});

/**
 * Rows 0 to 1,048,575 are the full height of a sheet, so shifting cells left here closes up the
 * column from top to bottom.
 */
const wholeColumn = (ws: Worksheet, col: number) => ws.getRange3(0, col, 1_048_575, col);

// The first edit is a's and is undone, the second is b's and stays; the record gives what b must
// read in the end. In the first case row 3 returns after a column came in before B: A3 stays, B3
// is empty, the old B3 is in C3 and the old C3 in D3. The sum moves from D1 to E1 and keeps naming
// A1:A6, since column A has not moved.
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
  // Taking a first puts his removal into the session ahead of b's change, though b made his
  // without knowing of it.
  session.take(a);
  session.settle([a, b]);
  a.history.Undo();
  session.settle([a, b]);
  // The wanted record decides which cells are read, so a case lists just those that say something.
  // They are read from b, who did not undo; the comparison of binaries below extends the result to
  // a.
  expect(Object.fromEntries(Object.keys(wanted).map((name) => [name, read(b, name)]))).toEqual(wanted);
  expect(a.binary === b.binary).toBe(true);
});

// Range takes first column, first row, last column, last row, counted from 0. The table starts as
// A1:C8; b makes it A1:B9 once column B is gone in the first case, and A1:D8 in the second while a
// removes the whole of it.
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
  // The wording of the case title steers the test. The first title contains 'row', so b learns of
  // the removal before he resizes; the second does not, so both act at once. Rewording a title can
  // change what is tested.
  if (what.includes('row')) session.settle([a, b]);
  b.edit(change);
  session.take(a);
  session.settle([a, b]);
  a.history.Undo();
  session.settle([a, b]);
  expect(['A8', 'B8', 'C8'].map((name) => read(b, name))).toEqual(values);
  // The single entry also says that exactly one table exists. It has three columns in both cases:
  // B comes back to the table that had two, and the fourth column that b added meanwhile does not
  // remain.
  expect(b.workbook.aWorksheets[0]!.TableParts.map(({ TableColumns }) => TableColumns.length)).toEqual([3]);
  expect(a.binary === b.binary).toBe(true);
});

test('what has followed others follows them again when its step is brought back', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // Keeps F1 equal to A1 as long as F1 holds something. An empty F1 is left alone, so an undo of
  // its text can stay undone, and equal values are not written again, so following causes no
  // further step by itself.
  b.follow = () => {
    const [from, to] = ['A1', 'F1'].map((name) => b.workbook.aWorksheets[0]!.getRange2(name)!);
    if (to!.getValue() && to!.getValue() !== from!.getValue()) to!.setValue(from!.getValue());
  };
  type(b, 'F1', 'there');
  type(a, 'A1', 'elsewhere');
  session.take(a);
  session.tell(b);
  const seen = [read(b, 'F1')];
  // The undo empties F1. The redo brings back b's step, whose own text was 'there', yet
  // 'elsewhere' is expected: following has to act again after a redo, not just when changes of
  // others arrive.
  for (const step of ['Undo', 'Redo'] as const) {
    b.history[step]();
    seen.push(read(b, 'F1'));
  }
  expect(seen).toEqual(['elsewhere', '', 'elsewhere']);
});

test('an undo takes back the look that a step gave a cell, and leaves what others gave it besides', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // The ranges overlap on purpose of the case: A1 gets italic from a and bold from b, A2 gets
  // italic alone. After the undo A1 must still be bold, and A2 must have neither.
  a.edit((ws) => ws.getRange2('A1:A2')!.setItalic(true));
  b.edit((ws) => ws.getRange2('A1')!.setBold(true));
  session.settle([a, b]);
  a.history.Undo();
  session.settle([a, b]);
  const fontOf = (name: string): unknown => {
    // The new names are needed. A constant called b declared here would shadow the member b, and
    // reading b.workbook in the same statement would throw, as the constant has no value yet.
    const { b: isBold, i: isItalic } = b.workbook.aWorksheets[0]!.getRange2(name)!.getFont();
    return [isBold === true, isItalic === true];
  };
  expect(['A1', 'A2'].map(fontOf)).toEqual([
    [true, false],
    [false, false],
  ]);
  expect(a.binary === b.binary).toBe(true);
});

test('cells that were filled and then pasted over get back what they had, though another writes elsewhere', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // Two steps of a go over the same place: the fill writes B3:B4, and the paste then starts at B3.
  // The paste has covered filled values and not the original ones, so both steps have to be
  // undone, the later first, before the old contents show.
  a.edit((ws) => promoteFromTo(ws.getRange2('B1:B2')!.bbox, ws, ws.getRange2('B3:B4')!.bbox, ws));
  a.edit(pasteInto('B3'));
  type(b, 'F8', 'mine');
  session.settle([a, b]);
  for (const one of [a, a]) undo(one);
  session.settle([a, b]);
  for (const member of [a, b])
    expect(['B3', 'B4', 'F8'].map((name) => read(member, name))).toEqual([cells.B3, cells.B4, 'mine']);
});

test('an undo takes a sheet away, or back to its place, whatever other sheets have come', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const names = (): string[] => b.workbook.aWorksheets.map((ws) => ws.getName());
  // The sheets begin as First, Other. Own is added at the end, then First goes from index 0 behind
  // the others, which gives Other, Own, First.
  a.edit(({ workbook }) => void workbook.createWorksheet(null, 'Own'));
  a.edit(({ workbook }) => workbook.replaceWorksheet(0, 2));
  session.settle([a, b]);
  b.edit(({ workbook }) => void workbook.createWorksheet(null, 'Theirs'));
  session.settle([a, b]);
  const before = names();
  // Takes back the move. Theirs has come since and keeps its place at the end, while First returns
  // to the front. The next undo removes Own, and the other three keep their order.
  a.history.Undo();
  session.settle([a, b]);
  const between = names();
  a.history.Undo();
  session.settle([a, b]);
  expect([before, between, names()]).toEqual([
    ['Other', 'Own', 'First', 'Theirs'],
    ['First', 'Other', 'Own', 'Theirs'],
    ['First', 'Other', 'Theirs'],
  ]);
});

const right = (place: string): Edits[number] => edit((ws) => ws.getRange2(place)!.addCellsShiftRight());
const down = (place: string): Edits[number] => edit((ws) => ws.getRange2(place)!.addCellsShiftBottom());
const merge = (place: string): Edits[number] => edit((ws) => void ws.getRange2(place)!.merge());
const bold = (place: string): Edits[number] => edit((ws) => ws.getRange2(place)!.setBold(true));
const textIn =
  (place: string, text = 'new'): Edits[number] =>
  (member) =>
    type(member, place, text);
/**
 * Runs several edits on the same member in the order given, so that one table entry can stand for
 * a sequence. The undoing loop of the test below asks Can_Undo instead of counting, and so copes
 * with entries of different length.
 */
const both =
  (...edits: Edits): Edits[number] =>
  (member) => {
    for (const one of edits) one(member);
  };
/** Cells that are there without having anything say nothing. */
const filledIn = ({ text }: SheetMember): string[] => text.split('\n').filter((line) => !line.endsWith(' '));
// The first edit is a's and is taken back; the list after it is done by b. In 'rows, the last
// ones', a removes rows 3 and 4 while b inserts cells at A2:B4, so two of his three lines have
// gone at a. When the rows return they must carry b's new cells, as if they had been there all
// along.
test.each<[string, Edits[number], Edits]>([
  ['rows, the first ones', edit((ws) => ws.removeRows(0, 2)), [right('A2:B5')]],
  ['rows, the last ones', edit((ws) => ws.removeRows(2, 3)), [right('A2:B4')]],
  ['rows, one between others', edit((ws) => ws.removeRows(2, 2)), [right('A2:B4')]],
  ['rows, all of them and what he has written there', edit((ws) => ws.removeRows(0, 2)), [right('A2'), textIn('B2')]],
  ['rows, twice', edit((ws) => ws.removeRows(0, 2)), [right('A2:A5'), right('A3:A4')]],
  ['rows right above new ones', edit((ws) => ws.removeRows(1, 2)), [addRows(3, 1), textIn('A4')]],
  ['a row, and new cells above it and below', edit((ws) => ws.removeRows(0, 0)), [down('A3'), down('A1:A2')]],
  [
    'a row, and new ones above it and cells below',
    edit((ws) => ws.removeRows(0, 0)),
    [down('A3:A4'), addRows(0, 1), textIn('B1')],
  ],
  ['rows across new columns', edit((ws) => ws.removeRows(0, 2)), [addCols(1, 2)]],
  ['a column', edit((ws) => ws.removeCols(1, 1)), [down('B1:C1')]],
  ['columns, and a new one between them', edit((ws) => ws.removeCols(1, 3)), [addCols(2, 2)]],
  ['rows, and joined cells that begin there', edit((ws) => ws.removeRows(2, 3)), [merge('E4:F6')]],
  ['an empty block put where the other writes', moveTo('C6:C7', 'C1:C2'), [textIn('C1')]],
  ['a block put where the other writes', moveTo('B4:C5', 'A2:B3'), [textIn('B2')]],
  ['a block put where the other chooses a look', moveTo('B3:C4', 'A2:B3'), [bold('B2')]],
  ['a block from cells that the other has joined', moveTo('B3:B4', 'B2:B3'), [merge('B3:C5')]],
  ['a block put beside new cells', moveTo('A3:B4', 'B2:C3'), [down('A2:B3')]],
  ['a block put below new cells', moveTo('A1', 'A2'), [down('A1')]],
  ['lines sorted, with new cells above one', sort(0, false), [down('A3:D3')]],
  ['lines sorted, with new cells before several', sort(1, true), [right('A2:D5')]],
  ['lines sorted, with new columns and cells before them', sort(0, false), [addCols(0, 2), right('B2:C4')]],
  ['lines sorted, and cells joined beside them', both(merge('E3:F3'), sort(0, false)), [textIn('C7', '=B2')]],
  [
    'a column, and lines sorted then, with new cells across it',
    both(
      edit((ws) => ws.removeCols(1, 1)),
      sort(1, true),
    ),
    [down('B1:C1')],
  ],
  ['new cells across new columns', down('A1:B1'), [addCols(1, 2), textIn('B5')]],
  [
    'a block that stays partly where it was, and others are filled',
    moveTo('B3:D5', 'A3:C5'),
    [edit((ws) => promoteFromTo(ws.getRange2('B2:C3')!.bbox, ws, ws.getRange2('B4:C5')!.bbox, ws))],
  ],
  [
    'columns that a formula in new cells names',
    edit((ws) => ws.removeCols(1, 2)),
    [down('A2:A3'), textIn('A3', '=B2')],
  ],
  [
    'a block put where a formula in a new column names a cell',
    moveTo('B5:D7', 'A3:C5'),
    [addCols(3, 1), textIn('D5', '=C4')],
  ],
  [
    'a block put where a formula names a cell, and its rows then',
    both(
      moveTo('A2:A3', 'B2:B3'),
      edit((ws) => ws.removeRows(1, 3)),
    ),
    [textIn('B1', '=B3')],
  ],
  [
    'new cells and columns, while the other puts a block elsewhere, and sorts',
    both(addCols(0, 1), down('E4:F4')),
    [moveTo('D4:E4', 'B2:C2'), sort(2, true)],
  ],
  [
    'a row in which the other writes, before he adds one below',
    edit((ws) => ws.removeRows(2, 2)),
    [textIn('B3'), addRows(3, 1)],
  ],
])(
  'who takes back what he did to cells leaves all as another has made it who knew nothing of that: %s',
  async (_what, own, others) => {
    // The third member gets the same edits as b but takes no part in the session. He shows what
    // the sheet looks like if a had done nothing at all.
    const [a, b, alone] = [await join('a', small), await join('b', small), await join('c', small)];
    const session = new Session();
    own(a);
    // Each edit is applied to b and to alone before the next one, so the two stay in step and
    // start from equal sheets every time.
    for (const change of others) for (const member of [b, alone]) change(member);
    session.settle([a, b]);
    while (a.history.Can_Undo()) undo(a);
    session.settle([a, b]);
    // The texts are compared without lines for cells that hold nothing, as an undo may leave such
    // cells behind where alone has none.
    for (const member of [a, b]) expect(filledIn(member)).toEqual(filledIn(alone));
  },
);

test('new cells in a row that another removes come and go with it, and with the next step of who has put them there', async () => {
  const [a, b] = [await join('a', small), await join('b', small)];
  const session = new Session();
  const before = filledIn(a);
  // All three edits of b touch row 2, which a removes before hearing of them.
  for (const step of [right('A2:B2'), textIn('A2'), down('A1:B2')]) step(b);
  const after = filledIn(b);
  a.edit((ws) => ws.removeRows(1, 1));
  session.settle([a, b]);
  // Runs the steps one after another and settles after each, then makes sure that a and b are
  // equal. That is why the lines of a can be returned for both.
  const seenAfter = (...steps: readonly (() => unknown)[]): string[] => {
    for (const step of steps) {
      step();
      session.settle([a, b]);
    }
    expect(a.binary === b.binary).toBe(true);
    return filledIn(a);
  };
  // The four expectations build on each other and cannot be reordered: a brings the row back, b
  // takes his cells away, b brings them again, and at last a repeats the removal and undoes it
  // once more.
  expect(seenAfter(() => undo(a))).toEqual(after);
  expect(seenAfter(() => undo(b))).toEqual(before);
  expect(seenAfter(() => b.history.Redo())).toEqual(after);
  expect(
    seenAfter(
      () => a.history.Redo(),
      () => undo(a),
    ),
  ).toEqual(after);
});

// Here the first edit belongs to b, who takes it back, and the second to a, who moves texts into
// what b has made. Index 7 is column H, so the block put at H1:I2 begins in the new column.
test.each<[string, Edits[number], Edits[number]]>([
  ['a new column', addCols(7, 1), moveTo('A2:B3', 'H1:I2')],
  ['new cells', right('H1'), moveTo('A2:B3', 'H1:I2')],
  ['a new sheet', edit(({ workbook }) => workbook.createWorksheet(null)), moveTo('A2:B3', 'H1:I2', 2)],
  ['cells that were empty after a copy', moveTo('C2:C3', 'H2:H3', 0, true), moveTo('A2:B2', 'G2:H2')],
])('what somebody has moved there stays when another takes back %s', async (_what, own, other) => {
  // Each case runs twice: once b has heard of the move before he undoes, once he undoes without
  // knowing that his new cells are in use.
  for (const isKnown of [true, false]) {
    const [a, b] = [await join('a', small), await join('b', small)];
    const session = new Session();
    own(b);
    session.settle([a, b]);
    other(a);
    if (isKnown) session.settle([a, b]);
    undo(b);
    session.settle([a, b]);
    // The words are looked for anywhere in the text of the workbook. What counts is that they
    // survive, not in which cell they end up.
    for (const { text } of [a, b]) for (const word of ['a2', 'b2', 'a3']) expect(text).toContain(word);
  }
});

const cutLeft = (place: string): Edits[number] => edit((ws) => ws.getRange2(place)!.deleteCellsShiftLeft());
// First comes a's edit, which takes away the cells around A3, then b's, which moves things nearby
// so that places no longer match. XFD is the last column of a sheet, so cutting A8:XFD8 left
// removes all of row 8 by way of its cells.
test.each<[string, Edits[number], Edits[number]]>([
  [
    'cells went on another sheet',
    cutLeft('A3:B3'),
    (member) => member.edit((ws) => ws.getRange2('A2:B2')!.deleteCellsShiftLeft(), 1),
  ],
  ['cells went below', cutLeft('A3:B3'), cutLeft('A6:B6')],
  [
    'a row went below, and a column came across',
    edit((ws) => ws.removeRows(2, 2)),
    both(cutLeft('A8:XFD8'), addCols(0, 1)),
  ],
  ['a row went across', edit((ws) => ws.removeCols(0, 0)), edit((ws) => ws.removeRows(0, 0))],
  ['a row came above', cutLeft('A3:B3'), addRows(0, 1)],
  ['as many cells came below, and a row above', cutLeft('A3:B3'), both(right('A6:B6'), addRows(0, 1))],
])(
  'a text in cells that come back, go and come back stays though somebody clears them who knew of none, and %s',
  async (_what, own, other) => {
    const [a, b, c] = [await join('a', small), await join('b', small), await join('c', small)];
    const session = new Session();
    type(a, 'A3', 'mine');
    own(a);
    session.settle([a, b]);
    other(b);
    // The cells come back, go and come back. Settling on both sides of each step makes b know
    // every stage, and his entry in F9 puts a step of another member between the stages.
    for (const step of [undo, ({ history }: SheetMember) => history.Redo(), undo]) {
      session.settle([a, b]);
      step(a);
      session.settle([a, b]);
      type(b, 'F9', 'other');
    }
    session.settle([a, b]);
    // This member has heard of nothing so far. He clears the content that A3 had at the start, and
    // must not clear 'mine', which was written there without his knowledge.
    c.edit((ws) => ws.getRange2('A3')!.cleanText());
    session.settle([a, b, c]);
    expect([a, b, c].map(({ text }) => text.includes('mine'))).toEqual([true, true, true]);
  },
);

test('names stay that somebody has made without knowing of others, once one of these takes his step back', async () => {
  const [a, b, c] = [await join('a', small), await join('b', small), await join('c', small)];
  const session = new Session();
  a.edit((ws) => ws.removeRows(0, 0));
  b.edit((ws) => ws.removeCols(3, 3));
  c.edit((ws) => ws.getRange2('A1:A2')!.cleanText());
  c.edit(c.others['a name']!);
  // The first line of the text holds the names. It is kept while c knows neither of the removed
  // row nor of the removed column, and is what everybody must show in the end.
  const [name] = c.text.split('\n');
  session.settle([a, b, c]);
  // Only the row comes back, while the column removed by b stays away. The line with the names is
  // expected unchanged all the same.
  undo(a);
  session.settle([a, b, c]);
  for (const member of [a, b, c]) expect(member.text.split('\n')[0]).toBe(name);
});

test('who has taken back the cells that he inserted gets none when another brings back rows that were beside them', async () => {
  const [a, b] = [await join('a', small), await join('b', small)];
  const session = new Session();
  const before = filledIn(a);
  a.edit((ws) => ws.removeRows(0, 2));
  right('A2:B5')(b);
  // The order matters: b takes back his inserted cells while rows 1 to 3 are missing, and a
  // returns the rows afterwards. Cells A2:B3 of the insertion lay beside those rows and must not
  // come back with them.
  for (const member of [b, a]) {
    session.settle([a, b]);
    undo(member);
  }
  session.settle([a, b]);
  for (const member of [a, b]) expect(filledIn(member)).toEqual(before);
});

// Row 3 is already gone when b acts, so his indexes mean the closed-up sheet. Moving A2:A4 to
// F12:F14 takes along what used to be A2, A4 and A5. When row 3 returns, these stand in F13, F14
// and F15, and so =A4 becomes =F14 and the sum names F$13:F$15.
test.each<[string, Edits[number], formulas: string[]]>([
  ['put a row right below what they name', addRows(3, 1), ['=A4', '=SUM(A$2:A$6)']],
  ['removed what they name', edit((ws) => ws.removeRows(2, 2)), ['=#REF!', '=SUM(A$2:A$4)']],
  ['added a row to the table', (member) => member.edit(member.rareEdits(() => 0)['grow']!), ['=A4', '=SUM(A$2:A$6)']],
  ['moved what they name', moveTo('A2:A4', 'F12:F14'), ['=F14', '=SUM(F$13:F$15)']],
])('formulas that come back with their row mean the same cells, though another has %s', async (_what, change, now) => {
  // Both formulas stand in row 3, the row that is removed. They are away while b changes what they
  // name, so they have to catch up on their return. The dollar signs fix the rows for copying and
  // do not keep them from following moved cells.
  const filled = { A1: 'Hours', A2: '1', A3: '2', A4: '3', A5: '4', C3: '=A4', D3: '=SUM(A$2:A$5)' };
  const binary = makeBinary(filled, ['First'], tableAt('A1:A5'));
  const [a, b] = [await join('a', binary), await join('b', binary)];
  const session = new Session();
  a.edit((ws) => ws.removeRows(2, 2));
  session.settle([a, b]);
  change(b);
  session.settle([a, b]);
  a.history.Undo();
  session.settle([a, b]);
  for (const member of [a, b]) expect([read(member, 'C3'), read(member, 'D3')]).toEqual(now);
});

// Gives the row that a removes, the row that b removes, and where a's row ends up, counted from 0.
// In the first case row 3 returns at index 1, as the row above has gone, and must become the new
// beginning of the sum; in the second it becomes its end.
test.each([
  [2, 1, 1],
  [4, 3, 3],
])('a total and a rule take in row %s again though another has removed the next one', async (own, other, at) => {
  const filled = { A2: '1', A3: '2', A4: '3', A5: '4', D1: '=SUM(A2:A5)' };
  const binary = makeBinary(filled, ['First'], (ws) =>
    setValidation(ws, [new Range(0, 1, 0, 4)], Object.assign(new CDataValidation(), { prompt: 'Hours' })),
  );
  // The row of b lies above that of a in both cases, so its index names the same row whether b
  // knows of a's removal or not.
  for (const isKnown of [true, false]) {
    const [a, b] = [await join('a', binary), await join('b', binary)];
    const session = new Session();
    a.edit((ws) => ws.removeRows(own, own));
    if (isKnown) session.settle([a, b]);
    b.edit((ws) => ws.removeRows(other, other));
    session.settle([a, b]);
    a.history.Undo();
    session.settle([a, b]);
    for (const member of [a, b]) {
      // The prompt shows whether the rule covers the returned row. Without a rule there the result
      // is undefined, and the comparison fails instead of throwing.
      const ruled = validationAt(member.workbook.aWorksheets[0]!, at, 0)?.prompt;
      expect([read(member, 'D1'), ruled]).toEqual(['=SUM(A2:A4)', 'Hours']);
    }
  }
});

test('two rows that were deleted together come back, though another has deleted those around one of them', async () => {
  const binary = makeBinary({ A2: '1', A3: '2', A4: '3', A5: '4', A6: '5', D1: '=SUM(A2:A6)' }, ['First']);
  const [a, b] = [await join('a', binary), await join('b', binary)];
  const session = new Session();
  a.edit((ws) => {
    // The later row goes first, so index 1 still means the same row at the second removal. Both
    // lie in one edit and are expected back with one undo.
    for (const row of [3, 1]) ws.removeRows(row, row);
  });
  session.settle([a, b]);
  // At this moment A2 and A3 hold 2 and 4, the neighbours of the removed 3. With 5 left over, the
  // undo has to put 1 and 3 before it, and the sum shrinks from five rows to three.
  b.edit((ws) => ws.removeRows(1, 2));
  session.settle([a, b]);
  a.history.Undo();
  session.settle([a, b]);
  for (const member of [a, b])
    expect(['A2', 'A3', 'A4', 'D1'].map((cell) => read(member, cell))).toEqual(['1', '3', '5', '=SUM(A2:A4)']);
});

test('texts stay in the new cells beside their rows, though another removes rows at that moment', async () => {
  const [a, b] = [await join('a', small), await join('b', small)];
  const session = new Session();
  a.edit((ws) => ws.removeRows(0, 2));
  right('A2:A5')(b);
  type(b, 'A5', 'beside b5');
  session.settle([a, b]);
  // Three rows above have gone, so row 5 is now row 2. The inserted cell with its text stands in
  // A2, and what was in B5 has moved one cell to the right, to C2.
  for (const member of [a, b]) expect([read(member, 'A2'), read(member, 'C2')]).toEqual(['beside b5', 'b5']);
});

test.each([true, false])(
  'who moves a block back hears that another has removed some of the cells it had covered: %s',
  async (isKnown) => {
    const [a, b] = [await join('a', small), await join('b', small)];
    const session = new Session();
    moveTo('C4:D5', 'A1:B2')(a);
    session.settle([a, b]);
    // Takes out A2 and B2, which a's block had covered, along with the line below. What stood in
    // A4 moves up to A2, which is why 'a4' is read there later.
    b.edit((ws) => ws.getRange2('A2:C3')!.deleteCellsShiftUp());
    // The message depends on this step. If a knows of the removal when he undoes, he is told
    // 'removed by b'; if he hears of it after the undo, the message is 'b'. The cells come out the
    // same either way.
    if (isKnown) session.settle([b, a]);
    undo(a);
    session.settle([b, a]);
    expect([read(a, 'A1'), read(a, 'A2'), b.text, a.told]).toEqual([
      'a1',
      'a4',
      a.text,
      [isKnown ? 'removed by b' : 'b'],
    ]);
    // With those cells, their texts are there again.
    undo(b);
    session.settle([a, b]);
    for (const member of [a, b]) expect(member.text).toBe((await join('c', small)).text);
  },
);

test('cells that another has joined stay so when somebody takes back the cells that he had inserted beside them', async () => {
  const [a, b, alone] = [await join('a', small), await join('b', small), await join('c', small)];
  const session = new Session();
  right('B3:E5')(a);
  // The joined block A2:B3 reaches into B3, where the inserted cells of a begin, and is made
  // without knowing of them. The third member joins the same cells but stays outside the session,
  // and so gives the wanted result.
  for (const member of [b, alone]) member.edit((ws) => void ws.getRange2('A2:B3')!.merge());
  session.settle([a, b]);
  undo(a);
  session.settle([a, b]);
  for (const member of [a, b]) expect(filledIn(member)).toEqual(filledIn(alone));
});

// In the first case B4 is put onto A1, so two cells that formulas name separately fall into one
// place. After the undo C2 must name A1 and C3 must name B4 again. With two rows inserted before
// index 1, the same formulas are expected in C4 and C5, the latter as =B6.
test.each<[string, Edits[number], Edits[number], Record<string, string>]>([
  ['a cell comes off one that a formula names', moveTo('B4:B4', 'A1:A1'), write('A8'), { C2: '=A1', C3: '=B4' }],
  [
    'a cell comes off one that a new formula names',
    moveTo('B4:B4', 'A1:A1'),
    (one) => type(one, 'B1', '=A1'),
    { B1: '=A1', C2: '=A1', C3: '=B4' },
  ],
  ['a block goes back whose formula names what it had covered', moveTo('C1:C2', 'A1:A2'), write('A8'), { C2: '=A1' }],
  ['lines are sorted back', sort(0, false), addRows(1, 2), { C4: '=A1', C5: '=B6' }],
  [
    'lines are sorted back with a new formula',
    sort(0, false),
    (one) => type(one, 'B1', '=B4'),
    { B1: '=B4', C2: '=A1' },
  ],
  ['lines are sorted back, and one names a cell above', sort(0, false), (one) => type(one, 'D4', '=E3'), { D4: '=E3' }],
  ['lines are sorted back beside new cells', sort(0, false), addCols(4, 1), { C2: '=A1', C3: '=B4' }],
  [
    'new cells go from beside lines that another has sorted before he wrote there',
    right('E5:E6'),
    both(sort(0, false), textIn('B2', '=E3')),
    { B2: '=E3' },
  ],
])(
  'formulas name what they named before a step that is taken back after others: %s',
  async (_what, own, other, formulas) => {
    const binary = makeBinary({ A1: 'a1', A2: 'a2', C2: '=A1', A3: 'a3', C3: '=B4', A4: 'a4', B4: 'b4' }, ['First']);
    const [a, b] = [await join('a', binary), await join('b', binary)];
    const session = new Session();
    own(a);
    other(b);
    session.settle([a, b]);
    undo(a);
    session.settle([a, b]);
    // Just the cells listed in the case are read, under their final addresses, so formulas that
    // have moved are looked for where they should be in the end.
    for (const member of [a, b])
      expect(Object.fromEntries(Object.keys(formulas).map((cell) => [cell, read(member, cell)]))).toEqual(formulas);
  },
);

test('an undo takes back the own step and nothing of what others made of its place', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const column = (member: SheetMember): string[] => [1, 2, 3, 4, 5].map((row) => read(member, `A${row}`));
  a.comment(2, 1, 'Why?');
  a.comment(6, 1, 'Because.');
  a.edit((ws) => void ws.getRange2('B3:C3')!.merge());
  // Kept before the rows go. The removal takes out rows 2 and 3 together with the joined cells
  // B3:C3, and all of it has to return.
  const [before, comments] = [column(a), a.comments];
  a.edit((ws) => ws.removeRows(1, 2));
  session.settle([a, b]);
  // Row 2 at b is what was row 4 before the removal. When the two rows return, this formula is
  // expected in F4, and as =A4.
  type(b, 'F2', '=A2');
  type(b, 'B1', 'theirs');
  session.settle([a, b]);
  a.history.Undo();
  session.settle([a, b]);
  for (const member of [a, b]) {
    expect(column(member)).toEqual(before);
    expect(member.comments).toEqual(comments);
    expect(member.text).toContain('merged B3:C3');
    expect([read(member, 'F4'), read(member, 'B1'), read(member, 'D3')]).toEqual(['=A4', 'theirs', '=A2*2']);
  }
  // Somebody writes into the row that is taken back.
  a.edit((ws) => ws.insertRowsBefore(1, 1));
  type(a, 'A2', 'mine');
  session.settle([a, b]);
  type(b, 'B2', 'yours');
  session.settle([a, b]);
  // The first undo takes back 'mine', the second the inserted row. Since b has written into that
  // row by now, it has to stay for his text: A2 is empty and B2 still reads 'yours'.
  a.history.Undo();
  a.history.Undo();
  session.settle([a, b]);
  for (const member of [a, b]) expect([read(member, 'A2'), read(member, 'B2')]).toEqual(['', 'yours']);
});

// The second edit also receives the member who makes it, because the printed area is set by an
// edit found in that member's own collection.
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
  // The state with both edits in force, which the redos must reach again. The name hides the
  // helper both within this test.
  const both = a.text;
  for (const [change, text] of [
    ['Undo', before],
    ['Redo', both],
  ] as const) {
    // The order is a, then b, for undoing as well as for redoing, with a settle after each. So the
    // first step is undone while the other still stands on it, not in strict reverse order.
    for (const { history } of [a, b]) {
      history[change]();
      session.settle([a, b]);
    }
    expect([a.text, b.text], change).toEqual([text, text]);
  }
});

// The flag swaps the order in which the two are settled and in which they undo, so either may come
// first.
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
    // The text written into A2 goes along with the moved cell: it ends up in F6 and A2 is empty,
    // whichever step was settled first.
    expect([read(a, 'A2'), read(b, 'F6')]).toEqual(['', 'new']);
    for (const { history } of isLast ? [b, a] : [a, b]) {
      history.Undo();
      session.settle([a, b]);
    }
    // The start includes 'there' in F6, which the move had covered. It must be back along with the
    // old content of A2.
    for (const member of [a, b]) expect(member.text).toBe(start);
  },
);

test('a total lets an entry go that one puts behind it, for all, and has it again when that is taken back', async () => {
  const [a, b] = [await join('a', small), await join('b', small)];
  const session = new Session();
  for (const [place, text] of Object.entries({ F1: '1', F2: '2', F3: '=SUM(F1:F2)' })) type(a, place, text);
  session.settle([a, b]);
  // F6 lies beyond the total in F3, so the sum cannot stretch to it without taking itself in. It
  // lets F2 go and becomes =SUM(F1).
  a.edit((ws) => ws._moveRange(ws.getRange2('F2')!.bbox, ws.getRange2('F6')!.bbox, false, ws));
  // Somebody else writes it at the same time.
  type(b, 'F4', '=MAX(F1:F2)');
  session.settle([a, b]);
  for (const member of [a, b])
    expect(['F3', 'F4'].map((place) => read(member, place))).toEqual(['=SUM(F1)', '=MAX(F1)']);
  // The formula of b was written without knowing of the move and lost the entry when settled. It
  // must regain it here, although it was no part of the step that is undone.
  a.history.Undo();
  session.settle([a, b]);
  for (const member of [a, b])
    expect(['F3', 'F4'].map((place) => read(member, place))).toEqual(['=SUM(F1:F2)', '=MAX(F1:F2)']);
});

test('whatever somebody changes, the others have, and so they do when it is taken back', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // Differences are gathered by name and compared once at the end, so one run tells all edits that
  // fail and at which stage.
  const differing: string[] = [];
  const compare = (what: string): void => {
    session.settle([a, b]);
    if (a.binary !== b.binary) differing.push(what);
  };
  // Each edit is left redone, so the next one works on a workbook that holds all the former ones.
  // The order of the entries is therefore part of the test.
  for (const [what, change] of Object.entries(a.others)) {
    const before = a.binary;
    a.edit(change);
    // An edit without effect would pass the comparisons below without proving anything, so it
    // counts as a failure too.
    if (a.binary === before) differing.push(`no ${what}`);
    compare(what);
    a.history.Undo();
    compare(`without ${what}`);
    a.history.Redo();
    compare(`again ${what}`);
  }
  expect(differing).toEqual([]);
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
  a.shared.Send_Changes(true);
  const [left] = a.sent;
  // Makes sure that a message was sent, and tells the type checker that left has changes.
  if (left?.type !== 'saveChanges') throw new Error('nothing was sent');
  // The new page first hears what the session already knows, the text in F2 among it. The changes
  // of a go on from there and take that text back, so they come second.
  session.tell(again);
  again.shared.receive({ type: 'ownChanges', member: 'a', changes: left.changes });
  b.edit((ws) => ws.insertRowsBefore(0, 1));
  session.settle([b, again]);
  // Row 1 was inserted by b, so F2 is now F3 and F4 is F5. F3 has to be empty, as its text had
  // been undone, and the formula has followed its cell to =A5.
  expect([read(b, 'F3'), read(b, 'F5')]).toEqual(['', '=A5']);
  expect(again.binary === b.binary).toBe(true);
  // The steps received as ownChanges are in the history of the new page. The two undos take back
  // the rule and then the formula.
  again.history.Undo();
  again.history.Undo();
  session.settle([b, again]);
  expect([read(b, 'F5'), again.binary === b.binary]).toEqual(['', true]);
});

test('columns that somebody had brought back when his page went are there for everybody, and go again', async () => {
  const [a, b, again] = [await join('a'), await join('b'), await join('c')];
  const session = new Session();
  const { binary } = a;
  a.edit((ws) => ws.removeCols(1, 2));
  session.take(a);
  // The session has the removal but not yet this undo when a leaves. The new page has to pass it
  // on, or the columns would be missing for b.
  a.history.Undo();
  session.leave(a)(again);
  session.settle([b, again]);
  expect([b.binary === binary, again.binary === binary]).toEqual([true, true]);
  // The undone removal can still be repeated on the new page. Columns B and C go, and the sum from
  // D1 stands in B1.
  again.history.Redo();
  session.settle([b, again]);
  expect([read(b, 'B1'), again.binary === b.binary]).toEqual(['=SUM(A1:A6)', true]);
});

test('who opens the workbook again has the same as all, though he had taken something back that others never saw', async () => {
  const [a, b, again] = [await join('a'), await join('b'), await join('c')];
  const session = new Session();
  b.edit((ws) => ws.getRange2('F11')!.deleteCellsShiftUp());
  session.take(b);
  a.edit(tableAt('F10:G13', false));
  b.history.Undo();
  session.take(a);
  // Row 20 and column 0 are A21. The move is undone at once, and the text typed next goes into the
  // very cell where the block had just been, all after the session last took something from a.
  a.edit((ws) => moveCells(ws, ws.getRange2('F10:F11')!.bbox, ws, 20, 0, false));
  a.history.Undo();
  type(a, 'A21', 'new');
  session.leave(a)(again);
  session.settle([again, b]);
  expect(again.binary === b.binary).toBe(true);
});

test('what nobody can read stops nobody', async () => {
  const b = await join('b');
  const before = b.binary;
  const place = { member: 'a', time: 0, releaseLocks: [] };
  // Covers an empty change, bytes without sense, and serialized step heads that carry nothing but
  // an id. They go in as one message, so each has to be passed over without stopping the rest.
  const garbage = [
    new Uint8Array(),
    new Uint8Array(40).fill(7),
    Uint8Array.of(9, 0, 0, 0, 4, 0, 0, 0, 255, 255, 255, 255),
    ...SerializeHistory([StepHead.Former, StepHead.Lists].map((type) => headOf(type, { id: 1 }))),
  ];
  b.shared.receive({ type: 'saveChanges', ...place, index: 1, changes: garbage });
  // Nothing may be thrown here or on receipt, as that would fail the test, and the workbook must
  // come out byte for byte the same.
  b.shared.Apply_Changes();
  expect(b.binary === before).toBe(true);
});
