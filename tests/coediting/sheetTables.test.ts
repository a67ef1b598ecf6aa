/*
 * Checks that people who change one workbook at the same time end up with the same workbook, above
 * all where tables, filters, rules, merged cells and pivot tables are concerned. A test lets
 * members join from equal contents, has them edit their own copies, and then exchanges the edits
 * through a Session. Calling take for a member before settle puts his edits ahead of those of the
 * others, which decides who keeps a thing that both want. After that the tests compare what the
 * members have, mostly as a.binary === b.binary, and look in told for the names of those to whom
 * somebody's work gave way. Many go on with an undo, which takes back the member's own step and
 * has to leave alone what others did meanwhile.
 */
import { expect, test } from 'vitest';
import { Range } from '#pravik/cell/base/Range.ts';
import { isRules, rangesOf } from '#pravik/cell/belongings/ruleRecords.ts';
import { cacheOf, pivotsOf } from '#pravik/cell/pivots/pivotsOf.ts';
import { addRule, clearRules } from '#pravik/cell/rules/editRules.ts';
import { ruleOfRequest } from '#pravik/cell/rules/ruleRequest.ts';
import { ruleNewEntries } from '#pravik/cell/rules/rulesOfNewLines.ts';
import type { Worksheet } from '#pravik/cell/sheet/Worksheet.ts';
import { filteredPivots } from '#pravik/cell/slicers/pivotLinks.ts';
import { filterCachesOf, slicersOf } from '#pravik/cell/slicers/slicersOf.ts';
import { setSparklineGroups, sparklineGroupsOf } from '#pravik/cell/sparklines/sheetSparklines.ts';
import { sparklineGroup } from '#pravik/cell/sparklines/sparklineGroup.ts';
import { AutoFilter } from '#pravik/cell/tables/AutoFilter.ts';
import { setFilter } from '#pravik/cell/tables/filterRows.ts';
import { growAround } from '#pravik/cell/tables/growTable.ts';
import type { TablePart } from '#pravik/cell/tables/TablePart.ts';
import { addTable, changeTable, resizeTable } from '#pravik/cell/tables/tableCommands.ts';
import { CDataValidation, setValidation } from '#pravik/cell/validation/DataValidation.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '#pravik/common/base/codes/binary/spreadsheetSheet.ts';
import { keptOf } from '#pravik/common/base/records/keptItems.ts';
import { Session } from './coEditingSession.ts';
import { cells, fillWith, join, pasteInto, read, small, sort, tableAt, type, wholeRow } from './sharedSheets.ts';
import { makeBinary, type SheetMember } from './sheetEditingMember.ts';

// Both edits touch row 2, in the middle of the cells A1:A3 that are joined: one writes a text
// there, the other takes the whole row out.
test.each<[string, (ws: Worksheet) => unknown]>([
  ['writes into one of them', (ws) => ws.getRange2('A2')!.setValue('new')],
  ['removes the row of one', (ws) => ws.removeRows(1, 1)],
])('who parts joined cells hears that not all their texts are back, for another %s', async (_what, other) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => ws.getRange2('A1:A3')!.merge());
  session.settle([a, b]);
  // The undo stays with a for now. By the time it goes out, b has changed the same cells and has
  // been taken first, so a cannot get back all that he had and is told of b.
  a.history.Undo();
  b.edit(other);
  session.take(b);
  session.settle([a, b]);
  expect([a.told, b.told, a.binary === b.binary]).toEqual([['b'], [], true]);
});

/**
 * Rows count from 0 here, so these are the four rows below the header.
 */
const shownRows = (member: SheetMember): number[] => {
  const [ws] = member.workbook.aWorksheets;
  return [1, 2, 3, 4].filter((row) => !ws!.getRowHidden(row));
};
// The rows are 1 = x P, 2 = y P, 3 = x Q and 4 = y Q. Filtering the town by P leaves 1 and 2, and
// filtering the name by x as well leaves 1. Once a takes the P back, x alone leaves 1 and 3.
// Without its column the filter is gone, and all four are seen both times.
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
  // The outcome must not depend on whose edit comes first, so the expected rows are the same for
  // both orders.
  for (const isFirst of [true, false]) {
    const [a, b] = [await join('a', binary), await join('b', binary)];
    const session = new Session();
    a.filter(1, 'P');
    change(b);
    session.take(isFirst ? a : b);
    session.settle([a, b]);
    expect([shownRows(a), shownRows(b), a.told, b.told]).toEqual([both, both, [], []]);
    // Only the filter of a goes. What b did stays, so the rows expected now are those that the
    // edit of b gives by itself.
    a.history.Undo();
    session.settle([a, b]);
    expect([shownRows(a), a.binary === b.binary]).toEqual([undone, true]);
  }
});

// The list has three columns and the one in the middle gets the filter. Taking out the column
// before it or the one after it, and bringing that back, has to leave the filter on the middle
// one.
test.each([false, true])(
  'a column that comes back to a list takes nobody its filter, in a table: %s',
  async (isTable) => {
    const filled = { A1: 'Name', B1: 'Town', C1: 'Nr', A2: 'x', B2: 'P', C2: '1', A3: 'y', B3: 'Q', C3: '2' };
    const binary = makeBinary(filled, ['First'], (ws) => {
      if (isTable) tableAt('A1:C3')(ws);
      else setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 2, 2) }));
    });
    for (const col of [0, 2]) {
      const [a, b] = [await join('a', binary), await join('b', binary)];
      const session = new Session();
      a.edit((ws) => ws.removeCols(col, col));
      session.settle([a, b]);
      // Without column 0 the town has moved to position 0; without column 2 it is still at 1.
      // After the undo it has to be at 1 in both cases.
      b.filter(col ? 1 : 0, 'P');
      session.settle([a, b]);
      a.history.Undo();
      session.settle([a, b]);
      const [ws] = a.workbook.aWorksheets;
      // A table has a filter of its own, while that of a plain list belongs to the sheet. Both
      // have it under the same name, so one line reads either.
      const { AutoFilter: filter } = isTable ? ws!.TableParts[0]! : ws!;
      const columns = filter?.FilterColumns?.map(({ ColId, Filters }) => [ColId, ...Filters!.Values]);
      expect([columns, a.binary === b.binary]).toEqual([[[1, 'P']], true]);
    }
  },
);

// These words are more than titles: the test looks for "takes back", for "before" at the start and
// for "first" at the end to decide what happens. Whoever words a case differently changes what it
// does.
test.each([
  'before another writes a formula',
  'while another writes a formula, and is first',
  'while another writes a formula, and is second',
  'before another takes back that he has replaced one',
])('formulas name a table that somebody renames %s', async (when) => {
  const binary = makeBinary({ A1: 'Item', B1: 'Count', A2: 'x', B2: '3' }, ['First']);
  const [a, b] = [await join('a', binary), await join('b', binary)];
  const session = new Session();
  a.edit(tableAt('A1:B2'));
  type(a, 'D1', '=SUM(Table1[Count])');
  type(a, 'D2', '=SUM(Table1[Count])*2');
  session.settle([a, b]);
  const isBack = when.includes('takes back');
  type(b, 'D2', 'replaced');
  session.settle([a, b]);
  a.changeTable(0, { name: 'Sales' });
  // In these cases b knows the new name when he goes on, and writes Sales himself. In the others
  // he still writes Table1, and the exchange has to turn that into Sales.
  if (when.startsWith('before')) session.settle([a, b]);
  // What comes back here is a formula from the time when the table was called Table1. It must not
  // bring the old name along.
  if (isBack) b.history.Undo();
  else type(b, 'D2', when.startsWith('before') ? '=SUM(Sales[Count])*2' : '=SUM(Table1[Count])*2');
  session.take(when.endsWith('first') ? a : b);
  const formulasNow = (): string[] => [a, b].flatMap((member) => ['D1', 'D2'].map((name) => read(member, name)));
  // Two formulas for each of the two members, who must all show the same name.
  const formulas = (table: string): string[] => {
    const own = [`=SUM(${table}[Count])`, `=SUM(${table}[Count])*2`];
    return [...own, ...own];
  };
  session.settle([a, b]);
  expect(formulasNow()).toEqual(formulas('Sales'));
  // The last step of a is the new name, so the formulas name Table1 again, also the one that b
  // wrote with Sales.
  a.history.Undo();
  session.settle([a, b]);
  expect([formulasNow(), a.binary === b.binary]).toEqual([formulas('Table1'), true]);
});

// The total is typed into B5, right below the rows 2 to 4, while the table gets longer. It has to
// move to B9 and reach from B2 to B8, and the formula in H1 that points to B5 has to point to B9.
test.each([true, false])(
  'a total that somebody types goes along when another adds rows at once: %s',
  async (isFirst) => {
    const [a, b] = [await join('a', small), await join('b', small)];
    const session = new Session();
    a.edit(tableAt('A1:B4'));
    a.changeTable(0, { hasTotals: true });
    session.settle([a, b]);
    a.growTable(0, 3);
    type(b, 'B5', '=MAX(B2:B4)');
    type(b, 'H1', '=B5');
    session.take(isFirst ? a : b);
    session.settle([a, b]);
    expect([read(a, 'B9'), read(a, 'H1'), a.binary === b.binary]).toEqual(['=MAX(B2:B8)', '=B9', true]);
  },
);

// The table goes from two columns to three, and b changes its look after that. The undo of a must
// give back the old width, and his redo the new one, with the range of the filter as wide as the
// table each time.
test('the filter of a table goes on to its end, whoever has made that and another look', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(tableAt('A1:B4'));
  session.settle([a, b]);
  a.edit((ws) => resizeTable(ws, ws.TableParts[0]!, new Range(0, 0, 2, 3)));
  session.settle([a, b]);
  b.changeTable(0, { style: 'TableStyleLight9' });
  session.settle([a, b]);
  // The step of a is taken back although that of b is the later one.
  a.history.Undo();
  // The last column of the table and that of its filter; they have to be equal, or the filter
  // would not cover the table.
  const ends = (): unknown[] => {
    const [{ Ref, AutoFilter: filter }] = a.workbook.aWorksheets[0]!.TableParts as [TablePart];
    return [Ref?.c2, filter?.Ref?.c2];
  };
  const undone = ends();
  a.history.Redo();
  expect([undone, ends()]).toEqual([
    [1, 1],
    [2, 2],
  ]);
});

// The formula of b uses the name that he has just given the column himself. As a is first, that
// name gives way, and the formula has to follow the column and not the word.
test('a formula goes on with a column to which another has given a name first', async () => {
  const members = [await join('a'), await join('b')] as const;
  const [a, b] = members;
  const session = new Session();
  a.edit(tableAt('A1:B4'));
  session.settle(members);
  type(a, 'B1', 'Number');
  type(b, 'B1', 'Amount');
  type(b, 'D2', '=SUM(Table1[Amount])');
  session.take(a);
  session.settle(members);
  expect([read(a, 'B1'), read(a, 'D2'), a.binary === b.binary]).toEqual(['Number', '=SUM(Table1[Number])', true]);
});

const countOf = (table: string): string => `=SUM(${table}[Count])`;
// The names are those of the two tables in their order. The formulas tell which table D1 and D2
// name at the end. D1 is written before the tables get other names and means the second one, so
// its entry is always the final name of that table.
test.each<[string, names: string[], formulas: string[], (a: SheetMember, b: SheetMember, settle: () => void) => void]>([
  [
    'whose new name somebody takes back before others hear of it',
    ['Table1', 'Table2'],
    ['Table2', 'Table2'],
    (a, b) => {
      // The new name comes and goes before anything is exchanged, so b never hears of it and his
      // formula has to keep Table2.
      a.changeTable(1, { name: 'Sales' });
      a.history.Undo();
      type(b, 'D2', countOf('Table2'));
    },
  ],
  [
    'whose new name another has given first',
    ['Sales', 'Table2'],
    ['Table2', 'Table2'],
    (a, b) => {
      // Both want Sales, but for different tables. The first table gets it, the second stays
      // Table2, and the formula by which b meant the second one has to say Table2 as well.
      a.changeTable(0, { name: 'Sales' });
      b.changeTable(1, { name: 'Sales' });
      type(b, 'D2', countOf('Sales'));
    },
  ],
  [
    'whose new name another has given it, too, before he chose a better one',
    ['Sales', 'Table2'],
    ['Table2', 'Sales'],
    (a, b) => {
      // The same table gets the name from both, but a goes on to Income. It is called Sales in the
      // end, and the formula of b must still name it, not lose it on the way.
      for (const name of ['Sales', 'Income']) a.changeTable(0, { name });
      b.changeTable(0, { name: 'Sales' });
      type(b, 'D2', countOf('Sales'));
    },
  ],
  [
    'whose new name another table had for a moment',
    ['Sales', 'Income'],
    ['Income', 'Sales'],
    (a, b) => {
      // The second table is called Sales only for a moment and then Income, so b can have Sales
      // for the first one. D2 must name the first table, not the one that had the name in passing.
      for (const name of ['Sales', 'Income']) a.changeTable(1, { name });
      b.changeTable(0, { name: 'Sales' });
      type(b, 'D2', countOf('Sales'));
    },
  ],
  [
    'whose former name another has given since',
    ['Table2', 'Sales'],
    ['Sales', 'Table2'],
    (a, b, settle) => {
      // Once the others know that the second table is called Sales, Table2 is free and b gives it
      // to the first. When a takes his step back, the old name is in use, so the second table
      // stays Sales and D2 goes on meaning the first.
      a.changeTable(1, { name: 'Sales' });
      settle();
      b.changeTable(0, { name: 'Table2' });
      type(b, 'D2', countOf('Table2'));
      settle();
      a.history.Undo();
    },
  ],
])('formulas go on with a table %s', async (_what, names, formulas, work) => {
  // Both tables have a column called Count, so the name of the table is all that tells the
  // formulas apart.
  const binary = makeBinary({ A1: 'Item', B1: 'Count', B2: '3', A4: 'Item', B4: 'Count', B5: '4' }, ['First']);
  const members = [await join('a', binary), await join('b', binary)] as const;
  const [a, b] = members;
  const session = new Session();
  // The order of the places matters: the upper table becomes Table1 and the lower one Table2, on
  // which the cases rely.
  for (const place of ['A1:B2', 'A4:B5']) a.edit(tableAt(place));
  type(a, 'D1', countOf('Table2'));
  session.settle(members);
  // A case gets the means to settle, as one of them needs an exchange between its steps.
  work(a, b, () => session.settle(members));
  session.take(a);
  session.settle(members);
  expect(a.workbook.aWorksheets[0]!.TableParts.map(({ DisplayName }) => DisplayName)).toEqual(names);
  expect([read(a, 'D1'), read(a, 'D2'), a.binary === b.binary]).toEqual([...formulas.map(countOf), true]);
});

// One changes the name, the other the style. These do not exclude each other, so both have to hold
// whichever of the two members is taken first.
test.each([0, 1])(
  'a table has the name and the look that two give it at once, also where %s is faster',
  async (faster) => {
    const members = [await join('a'), await join('b')] as const;
    const [a, b] = members;
    const session = new Session();
    a.edit(tableAt('A1:B4'));
    session.settle(members);
    a.changeTable(0, { name: 'Sales' });
    b.changeTable(0, { style: 'TableStyleLight9' });
    session.take(members[faster]!);
    session.settle(members);
    const [{ DisplayName, TableStyleInfo }] = b.workbook.aWorksheets[0]!.TableParts as [TablePart];
    expect([DisplayName, TableStyleInfo?.Name, a.binary === b.binary]).toEqual(['Sales', 'TableStyleLight9', true]);
  },
);

// The last entry holds the columns that are filtered in the end, or undefined if the filter is
// gone altogether.
test.each<[string, (member: SheetMember) => void, columns: number[] | undefined]>([
  ['has taken the filter away', (member) => member.edit((ws) => setFilter(ws, null, null)), undefined],
  ['filters by another column', (member) => member.filter(0, 'x'), [0, 1]],
])('rows that somebody puts back into a list change no filter: another %s', async (_what, change, columns) => {
  const filled = { A1: 'Name', B1: 'Town', A2: 'x', B2: 'P', A3: 'y', B3: 'P', A4: 'x', B4: 'Q', A5: 'x', B5: 'P' };
  const binary = makeBinary(filled, ['First'], (ws) =>
    setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 1, 4) })),
  );
  for (const isAtOnce of [false, true]) {
    const [a, b] = [await join('a', binary), await join('b', binary)];
    const session = new Session();
    a.filter(1, 'P');
    // Removes the first row of the list, x and P, which the filter shows. The list ends at row 4
    // until the undo brings the row back.
    a.edit((ws) => ws.removeRows(1, 1));
    session.settle([a, b]);
    change(b);
    // Either b's change goes out while a has not settled yet, or both know of it before a takes
    // his step back. The result has to be the same.
    if (isAtOnce) session.take(b);
    else session.settle([a, b]);
    a.history.Undo();
    session.settle([a, b]);
    const filter = a.workbook.aWorksheets[0]!.AutoFilter;
    expect(filter?.FilterColumns?.map(({ ColId }) => ColId)).toEqual(columns);
    // Without a filter there is no range either, so both sides are undefined then. Otherwise the
    // range must reach down to row 5 again.
    expect([filter?.Ref?.getName(), a.binary === b.binary]).toEqual([columns && 'A1:B5', true]);
  }
});

/** Whoever is first, a new table says in its headers what its columns are called, and what others write there stays. */
test.each<[string, (ws: Worksheet) => unknown, readonly string[]]>([
  ['puts a column into it', (ws) => ws.insertColsBefore(1, 1), ['Name', 'Age']],
  ['writes a header', (ws) => ws.getRange2('G1')!.setValue('New'), ['Name', 'New', 'Age']],
  ['writes a formula into a header', (ws) => ws.getRange2('G1')!.setValue('=F1&"s"'), ['Name', 'Names', 'Age']],
])('cells are a table though another %s at that moment', async (_what, change, expected) => {
  // G1 is left empty on purpose: the new table covers F1:H3 and has to find a name for its middle
  // column, just when b does something there.
  const binary = makeBinary({ F1: 'Name', H1: 'Age', F2: 'x', G2: 'y', H2: 'z', F3: 'u' }, ['First']);
  for (const isFirst of [true, false]) {
    const [a, b] = [await join('a', binary), await join('b', binary)];
    const session = new Session();
    a.edit((ws) => addTable(ws, new Range(5, 0, 7, 2), true, 'TableStyleMedium2'));
    b.edit(change);
    session.take(isFirst ? a : b);
    session.settle([a, b]);
    const [ws] = b.workbook.aWorksheets;
    const [{ Ref, TableColumns }] = ws!.TableParts as [TablePart];
    const headers = TableColumns.map((_column, at) => ws!.getCell3(Ref!.r1, Ref!.c1 + at).getValue());
    // The cells of the first row and the names of the columns must agree one by one, or the sheet
    // would show other names than formulas use.
    expect(headers).toEqual(TableColumns.map(({ Name }) => Name));
    // Only the texts that are certain are asked for, since the names that the table makes up may
    // stand among them. The copy is there because the expected list is readonly.
    expect(headers).toEqual(expect.arrayContaining(expected.slice()));
    expect([a.text, a.told, b.told]).toEqual([b.text, [], []]);
  }
});

// b writes the old name in both forms, for the whole column and for the cell in the same row,
// while a changes it. The third member does neither and only has to arrive at the same formulas.
test.each([true, false])(
  'a new formula names the same column of a table though another gives that a new name at once: %s',
  async (isFirst) => {
    const binary = makeBinary({ A1: 'Name', B1: 'Width', A2: 'x', B2: '4', A3: 'y', B3: '5' }, ['First'], (ws) =>
      tableAt('A1:B3')(ws),
    );
    const [a, b, c] = [await join('a', binary), await join('b', binary), await join('c', binary)];
    const session = new Session();
    type(a, 'B1', 'Breadth');
    type(b, 'D1', '=SUM(Table1[Width])');
    type(b, 'D2', '=Table1[@Width]*2');
    session.take(isFirst ? a : b);
    session.settle([a, b, c]);
    for (const member of [a, b, c])
      expect([read(member, 'D1'), read(member, 'D2')]).toEqual(['=SUM(Table1[Breadth])', '=Table1[@Breadth]*2']);
    // Only the name goes back. The formulas of b stay and have to follow it to Width, with nothing
    // for b to do.
    a.history.Undo();
    session.settle([a, b, c]);
    for (const member of [a, b, c])
      expect([read(member, 'D1'), read(member, 'D2')]).toEqual(['=SUM(Table1[Width])', '=Table1[@Width]*2']);
  },
);

test.each<[string, (b: SheetMember) => void, columns: string[]]>([
  ['has taken a formula away that names it, and brings that back', (b) => type(b, 'F1', ''), ['Name', 'Breadth']],
  ['puts one before it', (b) => b.edit((ws) => ws.insertColsBefore(1, 1)), ['Name', 'Column1', 'Breadth']],
])(
  'formulas name a column that somebody renames, and names back, though another %s',
  async (_what, change, columns) => {
    const filled = { A1: 'Name', B1: 'Width', A2: 'x', B2: '4', F1: '=SUM(Table1[Width])' };
    const binary = makeBinary(filled, ['First'], (ws) => tableAt('A1:B2')(ws));
    const [a, b] = [await join('a', binary), await join('b', binary)];
    const session = new Session();
    // The number of expected columns tells the cases apart: two means that b takes the formula
    // away and brings it back, three that he puts a column in. Another case with two columns would
    // be run like the former.
    const isBack = columns.length === 2;
    const told = (): unknown[] => {
      const [ws] = a.workbook.aWorksheets;
      // A column before the second one moves the formula from F1 to G1, so the place to read
      // depends on the case as well.
      return [
        ws!.TableParts[0]!.TableColumns.map(({ Name }) => Name),
        read(a, isBack ? 'F1' : 'G1'),
        a.binary === b.binary,
      ];
    };
    // The formula has to be gone before the column gets its new name, for only then does the later
    // undo bring back one that still says Width.
    if (isBack) change(b);
    session.settle([a, b]);
    type(a, 'B1', 'Breadth');
    if (!isBack) change(b);
    session.take(a);
    session.settle([a, b]);
    if (isBack) b.history.Undo();
    session.settle([a, b]);
    expect(told()).toEqual([columns, '=SUM(Table1[Breadth])', true]);
    a.history.Undo();
    session.settle([a, b]);
    // The renamed column is the last one in both cases, so only that entry goes back to its old
    // name.
    expect(told()).toEqual([columns.with(-1, 'Width'), '=SUM(Table1[Width])', true]);
  },
);

// If the sort of b went through as well, it could move the texts of the first row, which are the
// names of the columns by then. It gives way instead: b is told of a, and a1 and b1 stay on top.
test('the names of a new table stay above its rows though another sorts these at that moment', async () => {
  const [a, b] = [await join('a', small), await join('b', small)];
  const session = new Session();
  a.edit((ws) => addTable(ws, new Range(0, 0, 1, 3), true, 'TableStyleMedium2'));
  sort(0, false)(b);
  session.take(a);
  session.settle([a, b]);
  expect([read(b, 'A1'), read(b, 'B1'), b.told, a.binary === b.binary]).toEqual(['a1', 'b1', ['a'], true]);
});

// Runs each ordered pair of the three kinds of work, once with both at the same time and once with
// the second after the first. Both effects have to be there, and after the undo of a only that of
// b.
test('who filters a table, makes it larger or gives it another look keeps that, whatever others do of these', async () => {
  const table = makeBinary({ A1: 'name', A2: 'x', A3: 'y', A4: 'x' }, ['First'], (ws) =>
    addTable(ws, new Range(0, 0, 1, 3), true, 'TableStyleMedium2'),
  );
  const work: Record<string, (member: SheetMember) => void> = {
    filter: (member) => member.filter(0, 'x'),
    row: (member) => member.edit(member.rareEdits(() => 0)['grow']!),
    // With 0 for each draw this would change the stripes. 1 % count gives 1 instead, which picks
    // the style and makes it TableStyleLight2, the one that stateOf looks for.
    look: (member) => member.edit(member.rareEdits((count) => 1 % count)['tableLook']!),
  };
  const stateOf = ({ workbook }: SheetMember): string[] => {
    const [ws] = workbook.aWorksheets;
    const [{ Ref, AutoFilter: filter, TableStyleInfo: look }] = ws!.TableParts as [TablePart];
    // The names are those of the work above, so the result can be compared with the pair directly.
    // The table begins as A1:A4, whose last row is 3, so anything beyond means that it has grown.
    const is = { filter: !!filter?.FilterColumns?.length, row: Ref!.r2 > 3, look: look?.Name === 'TableStyleLight2' };
    // Row 2 holds the y, which a filter by x hides. This makes sure that the sheet really follows
    // the filter, and shows the row again without it.
    expect(ws!.getRowHidden(2)).toBe(is.filter);
    return Object.entries(is).flatMap(([name, isDone]) => (isDone ? name : []));
  };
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

// The filter of b is made while the table has its new name. Taking that name back must neither
// lose the filter nor keep the name.
test('a table that somebody calls otherwise has its old name again when he takes that back, and what others made of it', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(a.others['a table']!);
  a.edit(a.others['another name for a table']!);
  session.settle([a, b]);
  b.filter(0, cells.A2!);
  session.settle([a, b]);
  a.history.Undo();
  session.settle([a, b]);
  for (const { workbook } of [a, b]) {
    const [table] = workbook.aWorksheets[0]!.TableParts;
    expect([table?.DisplayName, table?.AutoFilter?.FilterColumns?.length]).toEqual(['Table1', 1]);
  }
});

// Both start at A1:B3. a adds one row and b adds two, and the table ends at row 5 and not at row
// 6, as the first row of each lies in the same place.
test('a table has the rows that two add to it at once, and keeps those of one when the other takes his back', async () => {
  const table = makeBinary({ A1: 'name', B1: 'twice', A2: '1', B2: '=A2*2', A3: '2', B3: '=A3*2' }, ['First'], (ws) =>
    addTable(ws, new Range(0, 0, 1, 2), true, 'TableStyleMedium2'),
  );
  const [a, b] = [await join('a', table), await join('b', table)];
  const session = new Session();
  const size = ({ workbook }: SheetMember): string => {
    const [{ Ref, AutoFilter }] = workbook.aWorksheets[0]!.TableParts as [TablePart];
    // Checked along with each size: the filter must cover the same cells as the table.
    expect(AutoFilter!.Ref!.getName()).toBe(Ref!.getName());
    return Ref!.getName();
  };
  for (const member of [a, b, b]) member.edit(member.rareEdits(() => 0)['grow']!);
  session.take(a);
  session.settle([a, b]);
  expect([size(a), size(b)]).toEqual(['A1:B5', 'A1:B5']);
  // The second column is one of formulas, and the new row has to go on with it for its own row.
  expect(read(a, 'B5')).toBe('=A5*2');
  a.history.Undo();
  session.settle([a, b]);
  // The two rows of b reach to row 5 by themselves, so nothing gets shorter when a takes his back.
  expect([size(a), size(b)]).toEqual(['A1:B5', 'A1:B5']);
  // With all the steps of b gone too, the table is back at the three rows it began with.
  while (b.history.Can_Undo()) b.history.Undo();
  session.settle([a, b]);
  expect([size(a), size(b)]).toEqual(['A1:B3', 'A1:B3']);
});

// The second entry is the cell whose formula the test reads. In the last case nothing is typed:
// the total in D3 is cleared beforehand and the undo brings it back.
test.each<[string, place: string, (member: SheetMember) => void]>([
  ['enters a total', 'D2', (member) => type(member, 'D2', '=SUM(A2:A5)')],
  ['changes the one that is there', 'D1', (member) => type(member, 'D1', '=-SUM(A2:A5)')],
  ['brings one back', 'D3', ({ history }) => history.Undo()],
])('who %s while another adds a row to the table, or removes one, adds up all rows', async (_what, place, sum) => {
  const total = '=SUM(A2:A5)';
  const table = makeBinary(
    { A1: 'Hours', A2: '1', A3: '2', A4: '3', A5: '4', D1: total, D3: total },
    ['First'],
    tableAt('A1:A5'),
  );
  // Only the range counts here, so the pattern takes it out of the sum whether that has a minus
  // before it or not.
  const rows = (member: SheetMember): string => /A\d:A\d/.exec(read(member, place))![0];
  // The table is A1:A5. With one row more the total has to reach to A6, and without the last row
  // to A4.
  for (const [all, other] of [
    ['A2:A6', (b: SheetMember) => b.edit(b.rareEdits(() => 0)['grow']!)],
    ['A2:A4', (b: SheetMember) => b.edit((ws) => ws.removeRows(4, 4))],
  ] as const)
    for (const isFirst of [true, false]) {
      const [a, b] = [await join('a', table), await join('b', table)];
      const session = new Session();
      const settle = (): string[] => {
        session.settle([a, b]);
        expect(a.binary === b.binary).toBe(true);
        return [rows(a), rows(b)];
      };
      // This is done and settled in every case, but only the last one needs it: the history of a
      // then ends with a total that can come back while b changes the rows.
      type(a, 'D3', '');
      session.settle([a, b]);
      sum(a);
      other(b);
      session.take(isFirst ? a : b);
      expect([settle(), a.told, b.told]).toEqual([[all, all], [], []]);
      // The total belongs to a and has to stay when b takes his row back or removes it again; only
      // its range may follow.
      b.history.Undo();
      expect(settle()).toEqual(['A2:A5', 'A2:A5']);
      b.history.Redo();
      expect(settle()).toEqual([all, all]);
    }
});

// The table ends at row 3. b adds the rows 4 and 5 and a adds a row 4 of his own, which he takes
// back. The total has to reach over both rows of b without stopping where that of a was.
test('a total adds up the new rows of a table though one between them has given way', async () => {
  const table = makeBinary({ A1: 'Hours', A2: '1', A3: '2', D1: '=SUM(A2:A3)' }, ['First'], tableAt('A1:A3'));
  const [a, b] = [await join('a', table), await join('b', table)];
  const session = new Session();
  for (const member of [b, a, b]) member.edit(member.rareEdits(() => 0)['grow']!);
  a.history.Undo();
  session.settle([a, b]);
  expect([read(a, 'A5'), read(a, 'D1'), read(b, 'D1')]).toEqual(['7', '=SUM(A2:A5)', '=SUM(A2:A5)']);
});

/** A table in which each row has its share of all, and what has come together up to it. */
const shares = makeBinary(
  {
    ...{ A1: 'Hours', B1: 'Share', C1: 'Balance', F1: '=SUM(A2:A5)' },
    ...Object.fromEntries(
      [2, 3, 4, 5].flatMap((row) => [
        [`A${row}`, String(row)],
        [`B${row}`, `=A${row}/SUM(A$2:A$5)`],
        [`C${row}`, `=SUM(A$2:A${row})`],
      ]),
    ),
  },
  ['First'],
  tableAt('A1:C5'),
);
/**
 * Puts a 7 below the first column and lets the table take in that row, as drawing 0 has no other
 * effect on this edit.
 */
const addRow = (member: SheetMember): void => member.edit(member.rareEdits(() => 0)['grow']!);

// The cases are the first, an inner and the last row below the header. The outer ones matter most,
// as the range of a sum begins or ends there and could shrink for good. One row goes, one is added
// and one comes back, so the sums end at row 6 and not at row 5.
test.each([2, 3, 5])('all rows count once row %s comes back to a table that has got another one since', async (row) => {
  const [a, b] = [await join('a', shares), await join('b', shares)];
  const session = new Session();
  // The rows of the titles count from 1, as in formulas, but removeRows counts from 0.
  a.edit((ws) => ws.removeRows(row - 1, row - 1));
  session.settle([a, b]);
  addRow(b);
  session.settle([a, b]);
  a.history.Undo();
  session.settle([a, b]);
  const share = `=A${row}/SUM(A$2:A$6)`;
  for (const member of [a, b]) expect([read(member, 'F1'), read(member, `B${row}`)]).toEqual(['=SUM(A2:A6)', share]);
});

// The table ends at row 5. The row of b comes and goes, while a adds a row 6, removes it, has it
// back and adds a row 7. So the sum has to end at row 7, where the last 7 stands.
test('a total adds up the new rows of a table though one before them was taken back, and others came and went', async () => {
  const [a, b] = [await join('a', shares), await join('b', shares)];
  const session = new Session();
  addRow(b);
  // The new row goes out before b takes it back, so the two steps do not simply cancel each other
  // on his side.
  session.take(b);
  b.history.Undo();
  addRow(a);
  a.edit((ws) => ws.removeRows(5, 5));
  a.history.Undo();
  addRow(a);
  session.settle([a, b]);
  for (const member of [a, b]) expect([read(member, 'A7'), read(member, 'F1')]).toEqual(['7', '=SUM(A2:A7)']);
});

const mergeAt = (place: string) => (ws: Worksheet) => ws.getRange2(place)!.merge();
/**
 * Makes A12:C16 reach down to row 21. It takes the first table of the sheet, so the one in A12:C16
 * has to be there before.
 */
const growTable = (ws: Worksheet): void => resizeTable(ws, ws.TableParts[0]!, new Range(0, 11, 2, 20));

// The places of each pair share at least one cell, such as F3 for F2:F3 and F3:G5, or B18 and B19
// for the longer table. That is what makes it impossible to have both.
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
  // Kept before b does anything, so the comparison at the end shows that nothing of his edit is
  // left on either side.
  const first = a.text;
  b.edit(other);
  session.take(a);
  session.settle([a, b]);
  expect([a.text, b.text, b.told]).toEqual([first, first, ['a']]);
  // Here nothing is held back for b to use after all, neither as his own version nor as a step to
  // redo.
  expect([b.useOwn, b.shared.Can_Redo()]).toEqual([null, false]);
});

// The last entry lists what is left: first the ranges of array formulas and merged cells, then the
// texts. In the third case the merge gives way although it was first, as it would hide the text in
// G11. In the fourth the text is in F10, which stays visible, so both hold.
test.each<[what: string, first: (ws: Worksheet) => unknown, other: (ws: Worksheet) => unknown, lines: string]>([
  [
    'a row of the cells of one formula is removed',
    (ws) => ws.removeRows(10, 10),
    fillWith('F10:G11', 'A1'),
    'F10:G10 F11=below',
  ],
  [
    'others come below one formula',
    (ws) => ws.getRange2('G11')!.deleteCellsShiftUp(),
    fillWith('F10:G11', 'A1'),
    'F12=below',
  ],
  [
    'cells are merged where one gets a text',
    mergeAt('F10:G11'),
    (ws) => ws.getRange2('G11')!.setValue('new'),
    'G11=new F12=below',
  ],
  [
    'cells are merged and get a text in the first one',
    mergeAt('F10:G11'),
    (ws) => ws.getRange2('F10')!.setValue('new'),
    'F10:G11 F10=new F12=below',
  ],
])('no text comes to lie under others unseen when %s', async (_what, first, other, expected) => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  // Stands right below the four cells in question. When row 11 is removed it moves up to F11, so
  // the formula over F10:G11 has to end at row 10 or it would cover the text.
  type(a, 'F12', 'below');
  type(a, 'G12', '');
  session.settle([a, b]);
  a.edit(first);
  b.edit(other);
  session.take(a);
  session.settle([a, b]);
  const [ws] = b.workbook.aWorksheets;
  const joined = [
    ...ws!.getArrayFormulas().map(({ ref }) => ref),
    ...ws!.mergeManager.getAll().map(({ bbox }) => bbox),
  ];
  const texts = ['F10', 'G11', 'F11', 'F12'].flatMap((name) => {
    const text = read(b, name);
    // Cells under an array formula read as that formula, which the list of ranges already shows,
    // so only plain texts are added.
    return text && !text.startsWith('=') ? `${name}=${text}` : [];
  });
  expect([[...joined.map((range) => range.getName()), ...texts].join(' '), a.binary === b.binary]).toEqual([
    expected,
    true,
  ]);
});

// F10 belongs to the formula of a by then, and the cell that was F11 has moved down to F13 with
// the two new rows. b gets none of his paste, not half of it: F13 is empty, he is told of a, and
// his own version is kept for him.
test('who pastes cells of which some have no place any more hears of it, and can have all of them', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(fillWith('F10:G10', 'A1'));
  a.edit((ws) => ws.insertRowsBefore(10, 2));
  b.edit(pasteInto('F10:F11'));
  session.take(a);
  session.settle([a, b]);
  expect([read(b, 'F10'), read(b, 'F13'), b.told, b.useOwn !== null]).toEqual(['=A1', '', ['a'], true]);
});

// Merging hides the texts of F11 and G11. b then removes cells in that place twice, and a, who has
// not heard of it, takes the merge back. The texts that are left have to be seen, each in one
// cell.
test('texts that come back from under merged cells are seen, though another has removed some of these', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  for (const place of ['F10', 'F11', 'G11']) type(a, place, place);
  session.settle([a, b]);
  a.edit(mergeAt('F10:G11'));
  session.take(a);
  for (const cells of ['E10:F11', 'F10:F11']) {
    b.edit((ws) => ws.getRange2(cells)!.deleteCellsShiftLeft());
    // Only b settles here, so a still has the merged cells as he made them when he undoes.
    session.settle([b]);
  }
  session.take(b);
  a.history.Undo();
  session.settle([a, b]);
  const [ws] = b.workbook.aWorksheets;
  const shown = ['F10', 'F11', 'G10', 'G11'].map((place) => read(b, place));
  // No merged cells remain, and the text of G11 has moved left into F11.
  expect([ws!.mergeManager.getCount(), shown]).toEqual([0, ['F10', 'G11', '', '']]);
});

// The paste in A17 makes the table of b grow to row 17, but the cells that a merges there are in
// its way. The table goes back to row 16, while the pasted text is not in the way of anything and
// stays.
test('a table stays as it was where another merges cells in the way, and what was pasted below it stays, too', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit(tableAt('A12:C16'));
  session.settle([a, b]);
  a.edit(mergeAt('B17:C17'));
  b.edit((ws) => growAround(ws, ws.getRange2('A17')!.bbox, () => pasteInto('A17')(ws)));
  // Makes sure that the table has grown for b at first; otherwise its old size at the end would
  // prove nothing.
  expect(b.workbook.aWorksheets[0]!.TableParts[0]!.Ref!.getName()).toBe('A12:C17');
  session.take(a);
  session.settle([a, b]);
  for (const one of [a, b])
    expect([read(one, 'A17'), one.workbook.aWorksheets[0]!.TableParts[0]!.Ref!.getName()]).toEqual([
      'pasted',
      'A12:C16',
    ]);
});

const look = (ws: Worksheet, style: string): void => changeTable(ws, ws.TableParts[0]!, { style });

// The second entry says whether the edit of b gives way. It is false where both can hold, as with
// bold and italic on one cell or two different headers of a table. The joined cells F2:G3 and
// G3:H4 meet in G3 only, which is enough.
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
  // Text and binary of a before b comes into play. If the edit of b gives way, both have to be
  // just as they were here.
  const first = a.text;
  const look = a.binary;
  b.edit((ws) => change(ws, false));
  session.take(a);
  session.settle([a, b]);
  expect(a.binary === b.binary).toBe(true);
  // Compared with isTaken, so this also fails if an edit that could have been kept has left
  // nothing behind.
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
const whole = new Range(5, 0, 5, 20);
/**
 * Writes out the kept records of the sheet with their bytes, and its links, as one text. The lines
 * are sorted so that only the contents count, not the order in which they came.
 */
const saidOf = ({ workbook }: SheetMember): string => {
  const [ws] = workbook.aWorksheets;
  const links = ws!.hyperlinkManager.getAll().map(({ bbox, data }) => `${bbox.getName()} ${data.Hyperlink}`);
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
      rule(ws, whole, '=B2>1');
      rule(ws, whole, '=B2>2');
    },
  ],
  [
    'links of',
    'one',
    (ws, { r1, c1 }, isFirst) => {
      // A new link is made from a copy of the one that the preparation puts into H1, so that one
      // is not changed itself.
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
      // The first takes its values from two columns and the second from three, so it can be seen
      // whose chart is in the cell.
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
    // Always F3 for a, and for b either F3 as well or F5, so that the cells meet in one round and
    // lie apart in the other.
    const [first, second] = [new Range(5, 2, 5, 2), new Range(5, isSame ? 2 : 4, 5, isSame ? 2 : 4)];
    a.edit((ws) => change(ws, first, true));
    const ofFirst = saidOf(a);
    b.edit((ws) => change(ws, second, false));
    session.take(a);
    session.settle([a, b]);
    const isTaken = isSame && kind === 'one';
    // b gives way only in the same cell and where it can have just one. What b has equals the
    // state of a alone in that case, and also where both wanted the same. Several rules in one
    // cell, or two cells, leave more than that.
    expect([a.told, b.told, saidOf(b) === ofFirst]).toEqual([[], isTaken ? ['a'] : [], isSame && kind !== 'many']);
    expect(a.binary === b.binary).toBe(true);
    // Without anything that gave way, the undo of b removes only his share. Even where both wanted
    // the same, what a did has to remain.
    if (!isTaken) b.history.Undo();
    expect(saidOf(b)).toBe(ofFirst);
  }
});

// The table refers to its style by name, so the style has to travel along with the table. The fill
// of the header row is looked up in both workbooks to see that it did.
test('the style that a table of another workbook brings along is the same for all, and in their files', async () => {
  const [a, b] = [await join('a', small), await join('b', small)];
  const session = new Session();
  a.edit((ws) => {
    const { TableStyles } = ws.workbook;
    const name = TableStyles.adopt({ ...TableStyles.getStyle('TableStyleMedium9')!, name: 'Own' });
    addTable(ws, ws.getRange2('A1:B4')!.bbox, true, name);
  });
  session.settle([a, b]);
  const [own, theirs] = [a, b].map(({ workbook }) => workbook.TableStyles.getStyle('Own')!.headerRow!.dxf.fill!.bg()!);
  expect([theirs!.rgb, a.binary === b.binary]).toEqual([own!.rgb, true]);
});

// Both call their style Own, though the looks differ. So the styles are found through the name
// that each table has in the end, and not by the word Own.
test('tables that two bring along at once both keep their styles, though these have one name', async () => {
  const [a, b] = [await join('a', small), await join('b', small)];
  const session = new Session();
  const paste = (member: SheetMember, place: string, look: string): void =>
    member.edit((ws) => {
      const { TableStyles } = ws.workbook;
      const name = TableStyles.adopt({ ...TableStyles.getStyle(look)!, name: 'Own' });
      addTable(ws, ws.getRange2(place)!.bbox, true, name);
    });
  const looks = ({ workbook }: SheetMember): Record<string, number> =>
    Object.fromEntries(
      workbook.aWorksheets[0]!.TableParts.map(({ Ref, TableStyleInfo: look }) => {
        return [Ref!.getName(), workbook.TableStyles.getStyle(look!.Name!)!.headerRow!.dxf.fill!.bg()!.rgb];
      }),
    );
  paste(a, 'A1:B4', 'TableStyleMedium9');
  paste(b, 'E1:F4', 'TableStyleMedium10');
  // Read before the exchange, when each has only his own table and its color cannot have been
  // mixed up yet.
  const wanted = { ...looks(a), ...looks(b) };
  // Two equal colors would let the test pass even if one style had replaced the other.
  expect(new Set(Object.values(wanted)).size).toBe(2);
  session.take(a);
  // The exchange is done once as it is, once after b takes his table back and once after he brings
  // it again, which must end with the same looks.
  for (const change of [() => {}, () => b.history.Undo(), () => b.history.Redo()]) {
    change();
    session.settle([a, b]);
  }
  expect([looks(a), looks(b), a.binary === b.binary]).toEqual([wanted, wanted, true]);
});

// Both insert a row right below A1:B4, so two rows follow. Each scale has to take in A5 and A6, or
// B5 and B6, once, and the two must not be mixed up though only their places tell them apart.
test('the rows that two insert below a list are once under the scale of each column, though these look alike', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => {
    const scale = { kind: 'scale', colors: [1, 255], fill: null, font: null } as const;
    for (const col of [1, 0]) addRule(ws, [new Range(col, 0, col, 3)], ruleOfRequest(ws.workbook, scale, 'A1'));
  });
  session.settle([a, b]);
  for (const member of [a, b]) member.edit((ws) => wholeRow(ws, 4).addCellsShiftBottom());
  session.settle([a, b]);
  for (const { workbook } of [a, b]) {
    const scales = keptOf(workbook.aWorksheets[0]!).flatMap((one) => (isRules(one) ? [rangesOf(one.bytes)] : []));
    expect(scales.map((ranges) => ranges.map((range) => range.getName()).join())).toEqual(['A1:A5,A6', 'B1:B5,B6']);
  }
});

// The rule covers F1:G4. One types into F5 and the other into G5, and both let it grow to their
// cell. It has to end up with both cells, as one rule and not as two.
test('what two type right below a list at once is under its rule', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => {
    for (const name of ['F1:F4', 'G1:G4']) ws.getRange2(name)!.setValue('5');
    rule(ws, new Range(5, 0, 6, 3), '=F1>9');
  });
  session.settle([a, b]);
  for (const [place, member] of [a, b].entries())
    member.edit((ws) => {
      ws.getCell3(4, 5 + place).setValue('10');
      ruleNewEntries(ws, new Range(5 + place, 4, 5 + place, 4));
    });
  session.take(a);
  session.settle([a, b]);
  for (const { workbook } of [a, b]) {
    const [own] = keptOf(workbook.aWorksheets[0]!).filter(isRules);
    expect(rangesOf(own!.bytes).map((range) => range.getName())).toEqual(['F1:G4', 'F5', 'G5']);
  }
  expect([a.binary === b.binary, a.told, b.told]).toEqual([true, [], []]);
});

// b adds two rules to A4 before anything is exchanged, and a has one for A2 that comes first. All
// three must be there, so the second rule of b may not replace his first.
test('rules that somebody adds to one cell after each other stay when another adds one elsewhere', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => rule(ws, new Range(0, 1, 0, 1), '=B2>1'));
  for (const formula of ['=B2>2', '=B2>3']) b.edit((ws) => rule(ws, new Range(0, 3, 0, 3), formula));
  session.take(a);
  session.settle([a, b]);
  const rules = keptOf(b.workbook.aWorksheets[0]!).filter(({ item }) => item === SheetItem.ConditionalFormatting);
  expect([rules.length, a.binary === b.binary, b.told]).toEqual([3, true, []]);
});

test('two who add a pivot table at once, each on a sheet of his own, have both', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  const fill = (ws: Worksheet): void => {
    // Fills A1:C8 row by row with the numbers from 0 to 23: cell 7 goes to row 2 and column 1,
    // which is B3.
    for (let cell = 0; cell < 24; cell++) ws.getCell3(Math.floor(cell / 3), cell % 3).setValue(String(cell));
  };
  a.edit(fill, 1);
  session.settle([a, b]);
  // The position of the member is that of the sheet, too: a works on the first and b on the
  // second.
  for (const [sheet, member] of [a, b].entries()) member.edit(member.others['a pivot table']!, sheet);
  session.take(a);
  session.settle([a, b]);
  // Each pivot table must still find its own data, so the sheet named by its cache is checked and
  // not just the number of tables.
  const data = b.workbook.aWorksheets.flatMap(pivotsOf).map((pivot) => cacheOf(b.workbook, pivot)!.source.sheet);
  expect([data, a.binary === b.binary, b.told]).toEqual([['First', 'Other'], true, []]);
});

test('a slicer filters its pivot table again once that is back with its sheet, though another has added one meanwhile', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  a.edit((ws) => {
    for (let cell = 0; cell < 24; cell++) ws.getCell3(Math.floor(cell / 3), cell % 3).setValue(String(cell));
  }, 1);
  a.edit(a.others['a pivot table']!, 1);
  a.edit(a.others['a slicer of a pivot table']!, 1);
  // The sheet goes together with the pivot table and its slicer. Another sheet is added before it
  // returns, and the slicer must find its pivot table on the sheet called Other and not on the new
  // one.
  a.edit(({ workbook }) => workbook.removeWorksheet(1));
  session.settle([a, b]);
  b.edit(({ workbook }) => workbook.createWorksheet());
  session.settle([a, b]);
  a.history.Undo();
  session.settle([a, b]);
  for (const { workbook } of [a, b])
    expect(filteredPivots(workbook, filterCachesOf(workbook)[0]!).map(({ ws }) => ws.getName())).toEqual(['Other']);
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
  // a is taken first each time, so in the last call, where both change the same slicer, it is the
  // number of columns that holds and the title that gives way.
  const doBoth = (first: string, second: string): void => {
    a.edit(a.others[first]!);
    b.edit(b.others[second]!);
    session.take(a);
    session.settle([a, b]);
  };
  doBoth('a pivot table beside it', 'a third pivot table');
  doBoth('a slicer', 'another slicer');
  const sheet = b.workbook.aWorksheets[0]!;
  // The names are sorted, as it does not matter here in which order the pivot tables lie on the
  // sheet.
  expect(
    pivotsOf(sheet)
      .map(({ table }) => table.name)
      .sort(),
  ).toEqual(['PivotTable1', 'PivotTable2', 'PivotTable4']);
  expect(slicersOf(sheet)).toHaveLength(2);
  expect([a.binary === b.binary, b.told]).toEqual([true, []]);
  // Of one thing, the first change holds.
  doBoth('columns of a slicer', 'the title of a slicer');
  expect([slicersOf(sheet)[0]!.columnCount, a.binary === b.binary, b.told]).toEqual([2, true, ['a']]);
});

// a arranges the second pivot table while b puts 1000 into the data and renews what was made of
// it. Whoever is first, the arrangement must not bring the old numbers back.
test.each([0, 1])(
  'a pivot table that is arranged while somebody else renews its data shows these: %i',
  async (first) => {
    const [a, b] = [await join('a'), await join('b')];
    const session = new Session();
    a.edit(a.others['a pivot table']!);
    a.edit(a.others['a pivot table beside it']!);
    session.settle([a, b]);
    a.changePivots(0);
    session.settle([a, b]);
    type(b, 'B2', '1000');
    b.changePivots();
    a.changePivots(1);
    session.take([a, b][first]!);
    session.settle([a, b]);
    const total = (member: SheetMember, at: number): string => {
      const ws = member.workbook.aWorksheets[0]!;
      // The cell at the lower right end of a pivot table, where its sum of all stands.
      const { r2, c2 } = pivotsOf(ws)[at]!.table.range!;
      return ws.getCell3(r2, c2).getValue();
    };
    // Both tables of a are compared with the first one of b, so this also says that the two agree
    // with each other.
    expect([total(a, 0), total(a, 1)]).toEqual([total(b, 0), total(b, 0)]);
    // The new value alone is 1000, so a larger sum shows that it has arrived and that the members
    // do not merely agree on old numbers.
    expect(Number(total(a, 0))).toBeGreaterThan(1000);
    expect([a.binary === b.binary, a.told, b.told]).toEqual([true, [], []]);
  },
);

// a arranges the pivot table and takes that back, so nothing of his is left to stand against b.
// The workbook that b has when he is taken has to be the one of both, and a has nothing to be told
// of or to undo.
test('a pivot table whose arrangement was taken back is left to who arranges it then', async () => {
  const [a, b] = [await join('a'), await join('b')];
  const session = new Session();
  b.edit(b.others['a pivot table']!);
  session.settle([a, b]);
  a.changePivots(0);
  a.history.Undo();
  type(b, 'B2', '1000');
  b.changePivots(0);
  session.take(b);
  const wanted = b.binary;
  session.settle([a, b]);
  expect([a.binary === wanted, b.binary === wanted, a.told]).toEqual([true, true, []]);
  expect(a.shared.Can_Undo()).toBe(false);
});

// Each filters a column of his own by a color, and both add a format to the workbook for it at the
// same time. A filter finds its color by the position in that list, so the position has to be
// right after the exchange.
test.each([true, false])(
  'two who filter by color at once each see the rows of their own, in a table: %s',
  async (isTable) => {
    const binary = makeBinary({ A1: 'Name', B1: 'Town', A2: 'x', B2: 'P' }, ['First'], (ws) => {
      if (isTable) tableAt('A1:B2')(ws);
      else setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 1, 1) }));
    });
    const members = [await join('a', binary), await join('b', binary)] as const;
    const [a, b] = members;
    const session = new Session();
    const colors = [0xff0000, 0x00ff00];
    for (const [col, member] of members.entries()) member.filterByColor(0, col, colors[col]!);
    session.take(a);
    session.settle(members);
    for (const { workbook } of members) {
      const [ws] = workbook.aWorksheets;
      const { AutoFilter: filter } = isTable ? ws!.TableParts[0]! : ws!;
      // Goes from the filter through DxfId to the color itself, as the numbers alone would not
      // show whether they point to the right format.
      const found = filter?.FilterColumns?.map(({ ColorFilter: own }) => workbook.aDxfs[own!.DxfId!]?.fill?.bg()?.rgb);
      expect(found).toEqual(colors);
    }
    expect(a.binary).toBe(b.binary);
  },
);

// One takes the header away while the other adds a row, and both move where the totals are. The
// last row of the table must still be that of the totals, whoever is first.
test.each([0, 1])(
  'totals stay in a table that two make larger and leave without a header, also where %s is faster',
  async (faster) => {
    const members = [await join('a', small), await join('b', small)] as const;
    const [a, b] = members;
    const session = new Session();
    a.edit(tableAt('A1:B4'));
    a.changeTable(0, { hasTotals: true });
    session.settle(members);
    a.changeTable(0, { hasHeader: false });
    b.growTable(0, 1);
    session.take(members[faster]!);
    session.settle(members);
    const [{ Ref, TotalsRowCount }] = a.workbook.aWorksheets[0]!.TableParts as [TablePart];
    // Ref counts rows from 0 and the names of cells from 1, so r2 + 1 is the last row of the
    // table.
    expect([read(a, `A${Ref!.r2 + 1}`), TotalsRowCount, a.binary === b.binary]).toEqual(['Total', 1, true]);
  },
);
