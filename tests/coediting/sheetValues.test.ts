/*
 * Checks what a workbook holds after two or more people have edited it at once. Members join from
 * one file and edit their own copies, and a Session then carries the changes between them: take
 * fetches what a member has done, tell lets one hear what was fetched, and settle exchanges the
 * rest among those listed. Whoever is taken first, or stands first in that list, has the say where
 * changes clash, so the order of these calls is part of each case. Rows and columns given as
 * numbers count from 0; Range takes the column first, getRange3 the row.
 */
import { expect, test } from 'vitest';
import { Range } from '#pravik/cell/base/Range.ts';
import { writeDxf } from '#pravik/cell/binary/StyleTable.ts';
import { bytesOfDxf, dxfOf } from '#pravik/cell/coediting/travelValues.ts';
import { promoteFromTo } from '#pravik/cell/fill/rangeFill.ts';
import { CMultiTextElem } from '#pravik/cell/strings/CMultiTextElem.ts';
import { CellXfs } from '#pravik/cell/styles/CellXfs.ts';
import { Font } from '#pravik/cell/styles/Font.ts';
import { Num } from '#pravik/cell/styles/Num.ts';
import { addTable } from '#pravik/cell/tables/tableCommands.ts';
import { c_oKweSortOptions } from '#pravik/common/base/codes/sorting.ts';
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { DocSaveParams } from '#pravik/word/binary/DocSaveParams.ts';
import { Session } from './coEditingSession.ts';
import {
  addCols,
  addRows,
  type Edits,
  fillWith,
  join,
  pasteInto,
  read,
  removeOneRow,
  small,
  tableAt,
  type,
  undo,
  write,
} from './sharedSheets.ts';
import { makeBinary, moveCells, type SheetMember } from './sheetEditingMember.ts';

test('the entries are known that nobody else has yet, but not those that fill many cells at once', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  type(a, 'F1', 'known');
  session.settle([a, b]);
  type(a, 'F2', 'new');
  type(a, 'F3', '=A1*2');
  // This is one entry for the four cells F4:G5, and such an entry is left out of the unsent words,
  // so the text below has just those of F2 and F3.
  a.edit((ws) => ws.getRange2('F4:G5')!.setValue('many'));
  expect(a.shared.getUnsentWords()).toBe('new =A1*2');
  session.settle([a, b]);
  expect(a.shared.getUnsentWords()).toBe('');
});

test('formulas mean the same cells, whatever others move and rename at the same time', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  type(b, 'F5', '=A4&Other!B2&First!C8');
  type(b, 'F8', 'beside');
  type(b, 'C1', '=A1*3');
  // Two rows go in above row 3, so b's F5 and F8 end up in F7 and F10, A4 becomes A6 and C8
  // becomes C10. The sort below then swaps rows 1 and 2, which takes the formula of C1 to C2 and
  // lets it name A2.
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
  // Typing and then clearing C1 gives b two steps, so his single Undo below returns the cell to
  // =A1*4. It has to find C1 after a's sort has moved the rows and been taken back.
  type(b, 'C1', '');
  a.edit((ws) => ws._doSort(ws.getRange3(0, 0, 1, 2), c_oKweSortOptions.Ascending, 0));
  session.settle([a, b]);
  a.history.Undo();
  b.history.Undo();
  session.settle([a, b]);
  for (const member of [a, b]) expect(['C1', 'C2'].map((name) => read(member, name))).toEqual(['=A1*4', '=A2*3']);
});

test('a link to a cell is there once when the columns go that had come before both, and another has written since', async () => {
  const [a, b] = [await join('a', small), await join('b', small)];
  const session = new Session();
  a.link('D6', '#First!B1');
  // On a's side the new first column moves the link from D6 to E6 and its target from B1 to C1.
  // The undo below comes after take, so the insertion and its reversal travel as separate steps.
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
  type(a, 'F1', '=A1*2');
  // The block goes three rows down and onto the second sheet, so a's F1 ends up in F4 there. A
  // bare A1 would mean a cell of the new sheet, so the text must become First!A1.
  b.edit((ws) =>
    ws._moveRange(ws.getRange2('E1:F4')!.bbox, ws.getRange2('E4:F7')!.bbox, false, ws.workbook.aWorksheets[1]),
  );
  session.take(b);
  session.settle([a, b]);
  const texts = [a, b].map(({ workbook }) => workbook.aWorksheets[1]!.getRange2('F4')!.getValueForEdit());
  expect(texts).toEqual(['=First!A1*2', '=First!A1*2']);
});

test('a value that replaces a text of several fonts stays when another makes the old one bold at that moment', async () => {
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
  // Undoing the bold must take back the look alone. Restoring the old pieces of text with their
  // fonts would bring 'old text' back over a's value.
  b.history.Undo();
  session.settle([a, b]);
  expect([read(b, 'A1'), a.binary === b.binary]).toEqual(['new', true]);
});

test('a formula for several cells gives way where another has just sorted other texts into these', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  for (const [place, text] of Object.entries({ F10: 'x', F11: 'y', F12: 'z' })) type(a, place, text);
  session.settle([a, b]);
  a.edit((ws) => ws._doSort(ws.getRange2('F10:G12')!, c_oKweSortOptions.Descending, 5));
  b.edit(fillWith('F11:G12', 'A1'));
  session.take(a);
  session.settle([a, b]);
  expect([...['F10', 'F11', 'F12'].map((place) => read(b, place)), ...b.told]).toEqual(['z', 'y', 'x', 'a']);
});

test('a formula for several cells is whole when what was pasted over it gives way, though one was written into since', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(fillWith('F10:F11', 'A1'));
  session.settle([a, b]);
  type(a, 'E10', 'new');
  // The paste covers E10, where a was first, and it gives way as a whole. With it goes 'later',
  // typed on top of it in F11; were that kept, the array formula over F10:F11 would have a foreign
  // value in one of its two cells.
  b.edit(pasteInto('E10:F11'));
  type(b, 'F11', 'later');
  session.take(a);
  session.settle([a, b]);
  expect(['E10', 'F10', 'F11'].map((name) => read(b, name))).toEqual(['new', '=A1', '=A1']);
  expect([a.binary === b.binary, b.told]).toEqual([true, ['a']]);
});

// Each row lists pairs of who acts and what happens: a function edits for that member, while
// 'take' and 'tell' are called on the session for him. In all three rows the removal is the last
// edit of member 0, which the single Undo further down relies on.
test.each<[string, readonly (readonly [who: 0 | 1, Edits[number] | 'take' | 'tell'])[], link: string]>([
  [
    'that was there, though others have moved it since',
    [
      [0, (one) => one.link('F1', '#First!A3')],
      [0, 'take'],
      [1, 'tell'],
      [0, removeOneRow],
      [1, addRows(0, 1)],
    ],
    'F2 First!A4',
  ],
  [
    'that comes at the same moment',
    [
      [0, removeOneRow],
      [0, 'take'],
      [1, (one) => one.link('F1', '#First!A3')],
    ],
    'F1 First!A3',
  ],
  [
    'unless it leads elsewhere by then',
    [
      [0, (one) => one.link('F1', '#First!A3')],
      [0, removeOneRow],
      [0, 'take'],
      [1, 'tell'],
      [1, (one) => one.link('F1', '#First!A1')],
    ],
    'F1 First!A1',
  ],
])('a link to a removed row leads there again once that is back: one %s', async (_what, steps, link) => {
  const members = [await join('a'), await join('b')] as const;
  const session = new Session();
  for (const [who, step] of steps)
    if (typeof step === 'string') session[step](members[who]);
    else step(members[who]);
  session.settle(members);
  // The link has to lead to the returned row where that stands by now. In the first case b has put
  // a row on top, so F1 has become F2 and A3 has become A4; in the last one b's new target must
  // survive.
  members[0].history.Undo();
  session.settle(members);
  for (const { workbook } of members)
    expect(
      workbook.aWorksheets[0]!.hyperlinkManager.getAll().map(({ bbox, data }) => `${bbox.getName()} ${data.place}`),
    ).toEqual([link]);
});

test('a formula for several cells stays away from a table that has come there while these were removed', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => ws.removeRows(6, 6));
  session.take(a);
  b.edit(fillWith('F7:G7', 'A1*2'));
  session.tell(b);
  b.edit(tableAt('F5:G9'));
  // The row returns inside the table, which grows from F5:G9 to F5:G10. An array formula over
  // several cells cannot stand in a table, so b's formula does not come back with its row.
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
  b.edit((ws) => ws.removeRows(8, 8));
  type(a, 'F5', '=A2*3');
  type(a, 'F6', '=A2*4');
  session.take(b);
  session.settle(members);
  expect(read(c, 'F4')).toBe('=#REF!*3');
  type(c, 'F5', 'mine');
  // The new row on top moves everything down by one, so when the removed row 2 returns it is row
  // 3. That is why the formula is looked for in F6 later on and names A3.
  c.edit((ws) => ws.insertRowsBefore(0, 1));
  session.settle(members);
  b.history.Undo();
  session.settle(members);
  b.history.Undo();
  session.settle(members);
  const late = await join('d');
  session.tell(late);
  for (const one of [...members, late]) expect([read(one, 'F6'), read(one, 'F7')], one.name).toEqual(['=A3*3', 'mine']);
  // The first Undo takes back a's second formula, which c has written over, so 'mine' stays. The
  // second one empties the cell of his first formula, which is F6 by now.
  a.history.Undo();
  a.history.Undo();
  session.settle(members);
  expect([read(c, 'F6'), read(c, 'F7')]).toEqual(['', 'mine']);
});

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
  // In this round a hears of the formula while the row is gone, so his own Undo has to mend it.
  // The others hear of the return later, from the session.
  session.tell(a);
  a.history.Undo();
  session.take(a);
  session.settle(members);
  expect(members.map((one) => read(one, 'F1'))).toEqual(['=A3*2', '=A3*2', '=A3*2']);

  // In this round the row is back before a hears of the formula. Its A3 is carried over the
  // removal and the return, and then over the deletion of A2, which pulls A3 up; hence =A2*2.
  a.edit((ws) => ws.removeRows(2, 2));
  session.take(a);
  write(b);
  a.history.Undo();
  a.edit((ws) => ws.getRange2('A2')!.deleteCellsShiftUp());
  c.edit((ws) => ws.removeRows(6, 6));
  session.settle(members);
  expect(members.map((one) => read(one, 'F1'))).toEqual(['=A2*2', '=A2*2', '=A2*2']);
  c.history.Undo();
  session.settle(members);
  expect(members.map((one) => read(one, 'F1'))).toEqual(['=A2*2', '=A2*2', '=A2*2']);
});

test('a number format that came from somebody else has its number in a file', () => {
  const format = Object.assign(new CellXfs(), { num: new Num({ f: '0.000' }) });
  const memory = new CMemory();
  const numbers: (string | null)[] = [];
  writeDxf({ memory, params: new DocSaveParams() }, dxfOf(bytesOfDxf(format)), ({ f }) => {
    numbers.push(f);
    return 164;
  });
  expect(numbers).toEqual(['0.000']);
});

test('a total of what a filter shows is the same for everybody', async () => {
  // SUBTOTAL with 9 adds up the rows that a filter leaves visible. Without the filter C1 would
  // show 1 + 2 + 4 = 7; with it the total is 2, also for b, who has not filtered anything himself.
  const list = makeBinary({ A1: 'name', A2: '1', A3: '2', A4: '4', C1: '=SUBTOTAL(9,A2:A4)' }, ['First'], (ws) =>
    addTable(ws, new Range(0, 0, 0, 3), true, 'TableStyleMedium2'),
  );
  const [a, b] = [await join('a', list), await join('b', list)];
  const session = new Session();
  a.filter(0, '2');
  session.settle([a, b]);
  for (const { workbook } of [a, b]) expect(workbook.aWorksheets[0]!.getRange2('C1')!.getValue()).toBe('2');
});

test('a sheet whose array formula has but one cell in the file is copied alike by all', async () => {
  const file = makeBinary({ A1: '1', A2: '2', A3: '3' }, ['First'], (ws) => {
    // The formula is set on C1 for C1:C3, and then C2 and C3 are removed, so in the file the first
    // cell alone tells of the range. The move and the copy both have to go by that range.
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
  type(b, 'H13', 'within');
  session.settle([a, b]);
  const filled = ['H12', 'H13', 'H14'];
  for (const member of [a, b]) {
    expect(filled.map((name) => read(member, name))).toEqual(Array(3).fill('=A1:A3*2'));
    // A1:A3 hold 3, 6 and 4, and the cells of the array match them by position and not by row
    // number: H12 shows the double of A1, H13 that of A2, H14 that of A3.
    expect(filled.map((name) => member.workbook.aWorksheets[0]!.getRange2(name)!.getValue())).toEqual(['6', '12', '8']);
  }
  expect(b.told).toEqual(['a']);
  a.history.Undo();
  session.settle([a, b]);
  for (const member of [a, b]) expect(member.text).not.toMatch(/^H1\d \S/m);
});

test('values that formulas put beside themselves are cells of nobody', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // Each step builds on the one before. The Undo takes back the second typing, so the formula of
  // the first one is still there, and the last step clears G2 together with one of the cells it
  // fills.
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
  expect(a.text).not.toMatch(/^G[34]/m);
});

test('a sheet is left to see when two hide one of the last two each', async () => {
  const people = [await join('a', small), await join('b', small)] as const;
  // Here a hides the first sheet and b the second, and each still sees one in his own copy.
  // Together they would leave none, so the change that comes second gives way.
  for (const [index, member] of people.entries())
    member.edit(({ workbook }) => workbook.getWorksheet(index)!.setHidden(true));
  new Session().settle(people);
  for (const { workbook } of people)
    expect(workbook.aWorksheets.map((sheet) => sheet.getHidden())).toEqual([true, false]);
});

test('who was first to write into a cell has it, though he removes and brings back the sheet before the other hears of it', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  type(a, 'A4', 'first');
  a.edit(({ workbook }) => workbook.removeWorksheet(0));
  session.take(a);
  a.history.Undo();
  type(b, 'A4', 'second');
  session.take(a);
  session.settle([a, b]);
  expect([read(a, 'A4'), read(b, 'A4'), b.told.length]).toEqual(['first', 'first', 1]);
});

test('who was first to paste into cells has them, though another has moved one of them there and back', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(pasteInto('F10:F12'));
  b.edit((ws) => moveCells(ws, ws.getRange2('F10')!.bbox, ws, 10, 5, false));
  b.history.Undo();
  type(b, 'F11', 'new');
  session.take(a);
  session.settle([a, b]);
  expect([read(a, 'F11'), read(b, 'F11'), b.told]).toEqual(['pasted', 'pasted', ['a']]);
});

test('who fills cells over his own link leaves the one alone that another was first to have there', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.link('B3', 'mailto:a');
  b.link('B3', 'mailto:b');
  // B1:B2 are filled into B3:B4, over b's own link in B3. Once that link has given way to a's, the
  // fill must not remove a's link in its stead.
  b.edit((ws) => promoteFromTo(new Range(1, 0, 1, 1), ws, new Range(1, 2, 1, 3), ws));
  session.take(a);
  session.settle([a, b]);
  for (const { workbook } of [a, b])
    expect(workbook.aWorksheets[0]!.hyperlinkManager.getAll().map(({ data }) => data.Hyperlink)).toEqual(['mailto:a']);
});
