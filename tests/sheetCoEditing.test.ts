import { expect, test, vi } from 'vitest';
import { Range } from '#pravik/cell/base/Range.ts';
import { keptAfter } from '#pravik/cell/coediting/keptChanges.ts';
import { commentsOf } from '#pravik/cell/comments/CellComment.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { addTable, changeTable } from '#pravik/cell/tables/tableCommands.ts';
import { c_oKweSortOptions } from '#pravik/common/base/codes/sorting.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '#pravik/common/base/codes/spreadsheetSheet.ts';
import type { KeptItem } from '#pravik/common/base/records/keptItems.ts';
import { randomOf, Session, workTogether } from './coEditingSession.ts';
import type { SheetMember } from './sheetEditingMember.ts';

// The first engine takes long to load.
vi.setConfig({ testTimeout: 120_000 });
// Files say when they were saved.
vi.useFakeTimers({ toFake: ['Date'], now: 0 });

const { makeBinary } = await import('./sheetEditingMember.ts');
const cells: Record<string, string> = { D1: '=SUM(A1:A6)', D2: '=Other!A1&A3', D3: '=A2*2', E4: 'text' };
for (let row = 1; row <= 8; row++) for (const col of 'ABC') cells[col + row] = String(((row * 7) % 5) + row);
const start = makeBinary(cells, ['First', 'Other']);

/** Somebody with an engine of their own. */
async function join(name: string): Promise<SheetMember> {
  vi.resetModules();
  const { SheetMember } = await import('./sheetEditingMember.ts');
  return new SheetMember(name, start);
}

test.each([1, 2, 3])('three who work in one workbook end with the same: %s', async (first) => {
  const random = randomOf(first);
  const members = [await join('a'), await join('b'), await join('c')];
  const session = new Session();
  workTogether(session, members, random, 150, (member) => member.doAny(random));
  const late = await join('d');
  session.tell(late);
  const [one] = members;
  for (const other of [...members, late]) {
    expect(other.text, other.name).toBe(one!.text);
    expect(other.binary === one!.binary, other.name).toBe(true);
  }
});

/** What a cell of the first sheet has: a formula, or a value. */
const read = ({ workbook }: SheetMember, name: string): string =>
  workbook.aWorksheets[0]!.getRange2(name)!.getValueForEdit();
const type = (member: SheetMember, name: string, text: string): void =>
  member.edit((ws) => ws.getRange2(name)!.setValue(text));

test('formulas mean the same cells, whatever others move and rename at the same time', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  type(b, 'F5', '=A4&Other!B2&First!C8');
  type(b, 'F8', 'beside');
  a.edit((ws) => ws.insertRowsBefore(2, 2));
  a.edit((ws) => ws.setName('New'));
  a.edit((ws) => ws._doSort(ws.getRange3(0, 0, 1, 2), c_oKweSortOptions.Descending, 0));
  a.edit((ws) => ws.setName('Old'), 1);
  session.take(a);
  session.settle([a, b]);
  for (const member of [a, b])
    expect([read(member, 'F7'), read(member, 'F10')]).toEqual(['=A6&Old!B2&New!C10', 'beside']);
});

test('two who add a sheet of the same name each mean their own', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  for (const member of [a, b]) {
    member.edit(({ workbook }) => void workbook.createWorksheet(null, 'Sheet1'));
    type(member, member === a ? 'F1' : 'F2', '=Sheet1!A1');
    member.edit((ws) => ws.getCell3(0, 0).setValue(member.name), 2);
  }
  session.take(a);
  session.settle([a, b]);
  for (const member of [a, b]) {
    expect(member.workbook.aWorksheets.map((ws) => ws.getName())).toEqual(['First', 'Other', 'Sheet2', 'Sheet1']);
    expect([read(member, 'F1'), read(member, 'F2')]).toEqual(['=Sheet1!A1', '=Sheet2!A1']);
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
    expect([read(member, 'F4'), read(member, 'B1'), read(member, 'D3')]).toEqual(['=A4', 'theirs', '=A2*2']);
  }
  // Somebody writes into the row that is taken back.
  a.edit((ws) => ws.insertRowsBefore(1, 1));
  type(a, 'A2', 'mine');
  session.settle([a, b]);
  type(b, 'B2', 'yours');
  session.settle([a, b]);
  a.history.Undo();
  a.history.Undo();
  session.settle([a, b]);
  for (const member of [a, b]) expect([read(member, 'A2'), read(member, 'B2')]).toEqual(['', 'yours']);
});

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
    if (a.binary === before) differing.push(`no ${what}`);
    compare(what);
    a.history.Undo();
    compare(`without ${what}`);
    a.history.Redo();
    compare(`again ${what}`);
  }
  expect(differing).toEqual([]);
});

const look = (ws: Worksheet, style: string): void => changeTable(ws, ws.TableParts[0]!, { style });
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
  a.edit((ws) => addTable(ws, new Range(0, 11, 2, 15), true, 'TableStyleMedium2'));
  session.settle([a, b]);
  a.edit((ws) => change(ws, true));
  const first = a.text;
  const look = a.binary;
  b.edit((ws) => change(ws, false));
  session.take(a);
  session.settle([a, b]);
  expect(a.binary === b.binary).toBe(true);
  expect(b.text === first && a.binary === look).toBe(isTaken);
  expect([a.told, b.told]).toEqual([[], isTaken ? ['a'] : []]);
  if (!isTaken) return;
  // What has given way can be had again.
  b.history.Redo();
  expect(b.binary === look).toBe(false);
});

test('who saves later holds what he has changed until then, and leaves alone what he has not seen', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  b.shared.isFast = false;
  type(b, 'F2', 'held');
  session.answer([a, b]);
  type(a, 'F2', 'too late');
  a.edit((ws) => ws.insertRowsBefore(0, 1));
  type(a, 'F3', 'free');
  expect([read(a, 'F2'), a.told]).toEqual(['', ['locked b', 'locked b']]);
  session.take(a);
  const { changes, releaseLocks = [] } = session.entries[0]!;
  b.shared.receive({ type: 'saveChanges', member: 'a', index: 1, time: 0, changes, releaseLocks });
  type(b, 'F3', 'unseen');
  expect([read(b, 'F3'), b.told]).toEqual(['', ['locked a']]);
});

test('values that formulas put beside themselves are cells of nobody', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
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

test('what two people say of one cell at the same time is one comment', async () => {
  const members = [await join('a'), await join('b')] as const;
  const session = new Session();
  for (const text of ['Why?', 'Because.']) {
    for (const member of members) member.comment(2, 1, `${text} ${member.name}`);
    session.settle(members);
  }
  const [a, b] = members;
  const said = commentsOf(a.workbook.aWorksheets[0]!).map(({ thread }) =>
    [thread!, ...thread!.replies].map(({ text }) => text).sort(),
  );
  expect(said).toEqual([['Because. a', 'Because. b', 'Why? a', 'Why? b']]);
  expect(a.binary === b.binary).toBe(true);
});

test('of two who change one drawing at the same moment, the first has it', () => {
  const drawing = (value: number): KeptItem => ({ item: SheetItem.Drawings, bytes: Uint8Array.of(value) });
  const [first, changed, later, other] = [1, 2, 3, 4].map(drawing) as [KeptItem, KeptItem, KeptItem, KeptItem];
  expect(keptAfter([first, other], [later, other], [changed, other])).toEqual([changed, other]);
  expect(keptAfter([first, other], [later, other], [first, changed])).toEqual([later, changed]);
  expect(keptAfter([first], [first, later], [changed])).toEqual([changed, later]);
});

test('who may only comment changes nothing else', async () => {
  const [a, b] = [await join('a'), await join('b')];
  type(a, 'A1', 'changed');
  a.comment(2, 1, 'Why?');
  a.shared.Send_Changes();
  const [entry] = a.sent;
  if (entry?.type !== 'saveChanges') throw new Error('nothing was sent');
  const place = { member: 'a', index: 1, time: 0, releaseLocks: [] };
  b.shared.receive({ type: 'saveChanges', ...place, rights: 'comment', changes: entry.changes });
  b.shared.Apply_Changes();
  expect([read(b, 'A1'), b.comments]).toEqual([cells.A1, ['2 1 Why?']]);
});

test('what nobody can read stops nobody', async () => {
  const b = await join('b');
  const before = b.binary;
  const place = { member: 'a', time: 0, releaseLocks: [] };
  const garbage = [
    new Uint8Array(),
    new Uint8Array(40).fill(7),
    Uint8Array.of(9, 0, 0, 0, 4, 0, 0, 0, 255, 255, 255, 255),
  ];
  b.shared.receive({ type: 'saveChanges', ...place, index: 1, changes: garbage });
  b.shared.Apply_Changes();
  expect(b.binary === before).toBe(true);
});
