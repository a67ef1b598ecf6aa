import { expect, test, vi } from 'vitest';
import { keptAfter } from '#pravik/cell/coediting/keptChanges.ts';
import { commentsOf } from '#pravik/cell/comments/CellComment.ts';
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
