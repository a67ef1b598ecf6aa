/*
 * Checks how tables, filters and the formulas around them change together when people edit a
 * sheet. Before each test a new workbook with one table in B2:C4 is put into the shared variables
 * ws and history, and commands mostly run through a helper that makes each of them one step to
 * undo. Entries that may enlarge a table follow a fixed order: ask for the growth, write the cell,
 * then apply the growth. Results are read back as formula text, as values, or as parts of the
 * saved file, and many tests end with undos that must restore what was there.
 */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { ETotalsRowFunction } from '../../common/base/codes/binary/spreadsheetFilters.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { historyitem_Workbook_FollowedFormulas } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { setHistory } from '../../common/base/globals.ts';
import { kwe_CHandlersList } from '../../common/base/kwe_CHandlersList.ts';
import { recordOf } from '../../common/protection/passwordHash.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { addComment, commentsOf } from '../comments/CellComment.ts';
import { SpreadsheetHistory } from '../history/SpreadsheetHistory.ts';
import { protectSheet } from '../protection/changeProtection.ts';
import { checkEdit } from '../protection/checkEdit.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { Hyperlink } from '../sheet/links/Hyperlink.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { RgbColor } from '../styles/colors.ts';
import { Fill } from '../styles/Fill.ts';
import { openXlsx, savedPart } from '../testing/files.ts';
import { dumpSheet, makeWorkbook } from '../testing/workbooks.ts';
import { CDataValidation, setValidation, validationsOf } from '../validation/DataValidation.ts';
import { AutoFilter } from './AutoFilter.ts';
import { Filters } from './columnFilters.ts';
import { removeDuplicates } from './duplicates.ts';
import { filterColumn, filtersOf, setFilter } from './filterRows.ts';
import {
  emptyColumnAt,
  fillColumn,
  fillInsertedRows,
  findColumnFormulas,
  growAround,
  growTable,
  growthAt,
  joinBalances,
  lookLikeLastRow,
  removeFromLists,
} from './growTable.ts';
import { removeColumns, shiftFiltered } from './hiddenLines.ts';
import {
  addTable,
  canNameTable,
  canResizeTable,
  changeTable,
  checkTableChange,
  checkTableSize,
  removeTable,
  resizeTable,
  setColumnFormula,
  setTotal,
} from './tableCommands.ts';

let ws: Worksheet;
let history: SpreadsheetHistory;
const shownIn = (sheet: Worksheet, place: string): string => sheet.getRange2(place)!.getValueForEdit();
const shownAt = (place: string): string => shownIn(ws, place);
const table = () => ws.TableParts[0]!;
/** Runs a command as one step to undo. */
const run = (command: () => void): void => {
  // Without a point of its own a command would join the step before it, and the tests that count
  // their undos would go back too far. The transaction holds together what one command changes in
  // several places.
  history.Create_NewPoint();
  history.StartTransaction();
  command();
  history.EndTransaction();
};

/**
 * Rows count from 0 here, while the names of cells count from 1: removeRow(11) takes away row 12.
 * The range spans the full width of the sheet, so that whole rows go and not just the cells of a
 * list.
 */
const removeRow = (row: number): void => run(() => removeFromLists(ws, [new Range(0, row, gc_nMaxCol0, row)]));

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));
// The table takes B2:C4 with the headers Who and Sum, so its rows are 3 and 4 with the amounts 1
// and 5. B5 holds text right below it, which blocks growth there; tests that need the room clear
// B5 first. Making the table is itself a step that can be undone.
beforeEach(() => {
  const cells = { B2: 'Who', C2: 'Sum', B3: 'me', C3: '1', B4: 'you', C4: '5', B5: 'below', E1: '=C3*2' };
  ({ ws, history } = makeWorkbook(cells));
  run(() => void addTable(ws, new Range(1, 1, 2, 3), true, 'TableStyleMedium2'));
});

it('makes cells a table, with a header of its own where they have none', () => {
  expect([table().DisplayName, table().TableColumns.map(({ Name }) => Name)]).toEqual(['Table1', ['Who', 'Sum']]);
  // Ranges are given as first column, first row, last column, last row, from 0: this is G1:H2. As
  // the cells have no header, one is put above them, and the table ends one row lower, at H3.
  run(() => void addTable(ws, new Range(6, 0, 7, 1), false, 'TableStyleLight1'));
  expect([ws.TableParts[1]!.Ref!.getName(), shownAt('G1'), shownAt('H1')]).toEqual(['G1:H3', 'Column1', 'Column2']);
  expect(ws.TableParts[1]!.DisplayName).toBe('Table2');
  expect(savedPart(ws.workbook, 'xl/tables/table2.xml')).toContain('<tableColumn name="Column1" id="1"/>');
  // No row is behind the last one.
  run(() => expect(addTable(ws, new Range(9, 0, 9, 1_048_575), false, 'TableStyleLight1').Ref!.r2).toBe(1_048_575));
  // Three undos take back the table in column J, the one at G1 and also the one that was made
  // before the test began, so no table is left.
  history.Undo();
  history.Undo();
  history.Undo();
  expect([ws.TableParts, shownAt('G1')]).toEqual([[], '']);
});

// Only G1 has a fill of its own before the table is made. It gets a stated font color of 0, which
// is black, so that the header letters of the table style don't land on a fill they weren't made
// for. H1 has no such fill and gets no font color in its own format.
it('leaves the letters of a header as they are on a fill of their own', () => {
  const fill = new Fill();
  fill.fromColor(new RgbColor(0xddebf7));
  ws.getRange2('G1')!.setFill(fill);
  run(() => void addTable(ws, new Range(6, 0, 7, 1), true, 'TableStyleMedium2'));
  const colors = ['G1', 'H1'].map((place) => ws.getRange2(place)!.getXfs()?.font?.c?.getRgb());
  expect(colors).toEqual([0, undefined]);
});

it('removes rows that say what others say, with their comments and links', () => {
  const names = ['me', 'Me', 'you', 'me', 'us'];
  for (const [at, name] of names.entries()) ws._getCell(at + 10, 0, (cell) => cell.setValue(name));
  // Row 11 holds "Me", which counts as a repeat of "me" because case makes no difference, and row
  // 14 holds "us", which stays. So one comment and one link must go with their row, and the others
  // must move with theirs.
  for (const row of [11, 14]) {
    ws.getCell3(row, 0).setHyperlink(Object.assign(new Hyperlink(), { Hyperlink: `https://${row}` }));
    addComment(ws, row, 0, 'Ann', String(row));
  }
  run(() => expect(removeDuplicates(ws, new Range(0, 10, 0, 14), [0])).toEqual({ removed: 2, left: 3 }));
  expect(names.map((_, at) => shownAt(`A${at + 11}`))).toEqual(['me', 'you', 'us', '', '']);
  const marks = (): unknown[] => [
    commentsOf(ws).map(({ row, thread }) => `${row} ${thread?.text}`),
    ws.hyperlinkManager.getAll().map(({ bbox, data }) => `${bbox.getName()} ${data.Hyperlink}`),
  ];
  // With two rows gone above it, "us" moves from row 14 to row 12, counted from 0, which is A13.
  // Its comment and link still carry the text 14 that they were made with.
  expect(marks()).toEqual([['12 14'], ['A13 https://14']]);
  history.Undo();
  expect(marks()[0]).toEqual(['11 11', '14 14']);
});

// With the format 0.00 both 12.494 and 12.486 look like 12.49, yet both stay. The two 6.4 are
// equal although only the second has that format and looks like 6.40, so one of them goes.
it('tells rows apart by what they hold, not by how it looks', () => {
  for (const [at, price] of ['6.4', '6.4', '12.494', '12.486'].entries())
    ws._getCell(at + 10, 0, (cell) => cell.setValue(price));
  ws.getRange2('A12:A14')!.setNumFormat('0.00');
  run(() => expect(removeDuplicates(ws, new Range(0, 10, 0, 13), [0])).toEqual({ removed: 1, left: 3 }));
  expect([11, 12, 13].map((row) => ws.getRange2(`A${row}`)!.getValueWithoutFormat())).toEqual([
    '6.4',
    '12.494',
    '12.486',
  ]);
});

it('shows totals, which make room for themselves, and takes them away', () => {
  run(() => changeTable(ws, table(), { hasTotals: true }));
  // The text in B5 was in the way of the totals and moves to B6. The sum is 1 + 5 = 6, and the
  // largest amount, checked next, is 5.
  expect([shownAt('B5'), shownAt('C5'), shownAt('B6')]).toEqual(['Total', '=SUBTOTAL(109,Table1[Sum])', 'below']);
  expect(ws.getRange2('C5')!.getValue()).toBe('6');
  run(() => setTotal(ws, table(), 1, ETotalsRowFunction.totalrowfunctionMax));
  expect(ws.getRange2('C5')!.getValue()).toBe('5');
  const saved = (): string => savedPart(ws.workbook, 'xl/tables/table1.xml');
  expect(saved()).toContain('totalsRowFunction="max"');
  // A formula typed into the totals is saved as a custom one with its text, and a typed label
  // replaces the former one. The table takes both from the cells, without a call of setTotal.
  run(() => ws.getRange2('C5')!.setValue('=SUM(Table1[Sum])*2'));
  run(() => ws.getRange2('B5')!.setValue('Twice'));
  expect(saved()).toMatch(
    /totalsRowLabel="Twice".*totalsRowFunction="custom".*<totalsRowFormula>SUM\(Table1\[Sum\]\)\*2</,
  );
  // What is typed beside them is no column.
  expect([growthAt(ws, 4, 3), growthAt(ws, 3, 3)?.range.getName()]).toEqual([null, 'B2:D5']);
  // D5 stands beside the totals and starts no column, while D4 stands beside a data row and gives
  // B2:D5, totals included. Once the totals are hidden, their cells are emptied and the table ends
  // at row 4 again.
  run(() => changeTable(ws, table(), { hasTotals: false }));
  expect([table().Ref!.getName(), shownAt('C5')]).toEqual(['B2:C4', '']);
});

it('has rows that came right above its totals in its filter, also in the file', () => {
  run(() => changeTable(ws, table(), { hasTotals: true }));
  const saved = (): string => savedPart(ws.workbook, 'xl/tables/table1.xml');
  // B5:C5 are the totals, so the new cells push them to row 6 and become data themselves. The
  // filter must reach down to the new row 5 but leave the totals out, since it would otherwise
  // sort or hide them with the data.
  run(() => ws.getRange2('B5:C5')!.addCellsShiftBottom());
  expect(saved()).toContain('<autoFilter ref="B2:C5"/>');
  history.Undo();
  expect(saved()).toContain('<autoFilter ref="B2:C4"/>');
});

it('gets no row where others would be torn apart, and its header takes part in no sort', () => {
  const wanted = { hasTotals: true };
  expect(checkTableChange(ws, table(), wanted)).toBe(c_oKweError.ID.No);
  // This second table is C7:D9. The text in B5 forces the totals to push cells of columns B and C
  // down, which would move C7:C9 but not D7:D9. Once B5 is empty, the totals fit in without moving
  // anything, and the same change is allowed.
  run(() => void addTable(ws, new Range(2, 6, 3, 8), true, 'TableStyleMedium2'));
  expect(checkTableChange(ws, table(), wanted)).toBe(c_oKweError.ID.PartOfTable);
  run(() => ws.getRange2('B5')!.cleanText());
  expect(checkTableChange(ws, table(), wanted)).toBe(c_oKweError.ID.No);
  // A1:C4 includes the header in row 2, which a sort would mix with the data. The other two ranges
  // begin at row 3, and columns beside the table, as A here, do no harm.
  const orders = ['A1:C4', 'A3:C4', 'B3:C4'].map((name) => ws.checkOrder(ws.getRange2(name)!.bbox));
  expect(orders).toEqual([c_oKweError.ID.PartOfTable, c_oKweError.ID.No, c_oKweError.ID.No]);
});

it('grows with what is typed right below it or behind it, where that is free', () => {
  run(() => ws.getRange2('B5')!.cleanText());
  run(() => ws.getRange2('B6')!.cleanText());
  run(() => ws.getRange2('F2')!.setValue('=SUM(C3:C4)'));
  // B6 is one row too far down, as the table ends at row 4, and E5 touches neither its last row
  // nor its last column.
  expect([growthAt(ws, 5, 1), growthAt(ws, 4, 4)]).toEqual([null, null]);
  for (const [row, col, name] of [
    [4, 2, 'B2:C5'],
    [1, 3, 'B2:D5'],
  ] as const) {
    // The growth is worked out while the cell is still free and applied after the entry is
    // written. With 9 in C5 the sum is 1 + 5 + 9 = 15. The 9 in D2 lies in the header row, so it
    // becomes the name of the new column and the sum stays at 15.
    const growth = growthAt(ws, row, col)!;
    run(() => ws.getCell3(row, col).setValue('9'));
    run(() => growTable(ws, growth));
    expect(table().Ref!.getName()).toBe(name);
    // Sums have it at once.
    expect([shownAt('F2'), ws.getRange2('F2')!.getValue()]).toEqual(['=SUM(C3:C5)', '15']);
  }
  expect(table().TableColumns.map(({ Name }) => Name)).toEqual(['Who', 'Sum', '9']);
});

it('gives the row that an entry begins the look of its last one, but the entry keeps its number format', () => {
  run(() => ws.getRange2('B5')!.cleanText());
  run(() => ws.getRange2('B4:C4')!.setBold(true));
  run(() => ws.getRange2('B4:C4')!.setNumFormat('[h]:mm'));
  const growth = growthAt(ws, 4, 1)!;
  run(() => ws.getRange2('B5')!.setValue("'007"));
  // The look is given after the growth, because the new row must belong to the table first. Both
  // cells become bold. B5 keeps General, as text that begins with an apostrophe would otherwise be
  // given a time format; C5, which has no entry, takes [h]:mm from the cell above.
  run(() => {
    growTable(ws, growth);
    lookLikeLastRow(ws, growth);
  });
  const looks = (): unknown[] =>
    [1, 2].map((col) => [ws.getCellFormat(4, col)?.font?.b ?? null, ws.getCell3(4, col).getNumFormatStr()]);
  expect(looks()).toEqual([
    [true, 'General'],
    [true, '[h]:mm'],
  ]);
  // One undo takes back the growth and the look together, so both cells are plain again. The entry
  // was written in a step before that and isn't looked at here.
  history.Undo();
  expect(looks()).toEqual([
    [null, 'General'],
    [null, 'General'],
  ]);
});

// Pasted cells join when they touch the table below or at its right and don't stick out sideways:
// B5:B6 is narrower and joins, B5:D6 is wider than B:C and doesn't, B6:C7 leaves row 5 empty
// between. Cells that overlap the table and go beyond it on one side, such as C3:D4, enlarge it on
// that side.
it.each([
  ['B5:C7', 'B2:C7'],
  ['B5:B6', 'B2:C6'],
  ['D2:D4', 'B2:D4'],
  ['B5:D6', 'B2:C4'],
  ['B6:C7', 'B2:C4'],
  // From its last row, or from its header on.
  ['B4:C6', 'B2:C6'],
  ['B2:C5', 'B2:C5'],
  ['C3:D4', 'B2:D4'],
])('of cells that are pasted into %s, it has %s', (place, expected) => {
  run(() => ws.getRange2('B5')!.cleanText());
  const cells = ws.getRange2(place)!;
  // A change of looks alone enlarges nothing, although it touches the same cells. Only the values
  // that are written next do.
  run(() => growAround(ws, cells.bbox, () => cells.setBold(true)));
  expect(table().Ref!.getName()).toBe('B2:C4');
  run(() => growAround(ws, cells.bbox, () => cells.setValue('9')));
  expect(table().Ref!.getName()).toBe(expected);
});

// What decides is whether a formula would read its own cells once these belong to the table. A
// total in C5 reads C3:C4 by address, by table name or by the defined name All, and stays outside.
// In D3, =SUM(B3:C3) reads only its own row and starts a column, but =SUM(Table1) would include D3
// itself.
it.each([
  ['C5', '=SUM(C3:C4)', 'B2:C4'],
  ['C5', '=ROUND(AVERAGE(Table1[Sum]),1)', 'B2:C4'],
  ['C5', '=SUM(All)', 'B2:C4'],
  ['C5', '=C3*2', 'B2:C4'],
  ['C5', '=F1*2', 'B2:C5'],
  // What the row above has goes on.
  ['C5', '=C4+F5', 'B2:C5'],
  ['D3', '=SUM(B3:C3)', 'B2:D4'],
  ['D3', '=SUM(Table1)', 'B2:C4'],
  // What fills several cells has no room there.
  ['D3', '=SEQUENCE(2)', 'B2:C4'],
  ['C5', '=SEQUENCE(2)', 'B2:C4'],
  // A total beside a label or another one.
  ['B5:C5', '=SUM(B3:B4)', 'B2:C4'],
])('takes into %s no formula that would count itself: %s', (place, formula, expected) => {
  run(() => ws.getRange2('B5')!.cleanText());
  // C4 gets a formula that reads the cell above it, so that the same formula one row lower,
  // =C4+F5, counts as the next one of the column. By contrast =C3*2 in C5 reads the column from
  // elsewhere and isn't taken in.
  run(() => ws.getRange2('C4')!.setValue('=C3+F4'));
  ws.workbook.dependencyFormulas.addDefNameOpen('All', 'Sheet1!$C$3:$C$4', null, null, 0);
  const cells = ws.getRange2(place)!;
  run(() => growAround(ws, cells.bbox, () => cells.setValue(formula)));
  expect(table().Ref!.getName()).toBe(expected);
});

it('column formulas and others name nothing that is gone, and go on reading what a table leaves out', () => {
  const other = ws.workbook.createWorksheet();
  // The second sheet has a table in A1:B3 whose column y reads Table1, and D1 reads it from
  // outside any table. Both the stored column formula and the one in the cell must follow each
  // change below.
  for (const [place, text] of Object.entries({ A1: 'x', B1: 'y', A2: '1' })) other.getRange2(place)!.setValue(text);
  run(() => void addTable(other, new Range(0, 0, 1, 2), true, 'TableStyleMedium2'));
  run(() => setColumnFormula(other, other.TableParts[0]!, 1, 'SUM(Table1[Sum])*[@x]'));
  other.getRange2('D1')!.setValue('=SUM(Table1[Sum])');
  const named = (): unknown[] => [other.TableParts[0]!.TableColumns[1]!.CalculatedColumnFormula, shownIn(other, 'D1')];
  const before = named();
  const lost = ['SUM(#REF!)*[@x]', '=SUM(#REF!)'];
  const cells = (place: string): Range => ws.getRange2(place)!.bbox;
  // Where the cells of Table1 go away, or others are moved over them, its name becomes #REF!. When
  // column C is merely left out of the table, its cells still exist, so the name turns into their
  // address, $C$3:$C$4 on Sheet1. In the last case cells are copied over the table: it stays, but
  // its headers are now empty and the second column becomes Column2.
  for (const [change, expected] of [
    [() => ws.removeCols(2, 2), lost],
    [() => void ws.workbook.removeWorksheet(0), lost],
    // Another table may be called so later.
    [() => void ws._moveRange(cells('H2:I9'), cells('B2:C9')), lost],
    [() => resizeTable(ws, table(), cells('B2:B4')), ['SUM(Sheet1!$C$3:$C$4)*[@x]', '=SUM(Sheet1!$C$3:$C$4)']],
    // Other rows for the same table.
    [
      () => void ws._moveRange(cells('H2:I9'), cells('B2:C9'), true),
      ['SUM(Table1[Column2])*[@x]', '=SUM(Table1[Column2])'],
    ],
  ] as const) {
    run(change);
    // Headers that were overwritten turn into column names only through this call, so it must come
    // before the formulas are compared. One undo still brings back the names as well.
    ws.followHeaders();
    expect(named()).toEqual(expected);
    history.Undo();
    expect(named()).toEqual(before);
  }
});

it('names thousands of columns at once', () => {
  // Columns 1 to 8000 are 8000 columns. Who and Sum keep their names and the other 7998 are
  // numbered, so the last one is Column7998. If each new name were compared with all the others,
  // this would become slow.
  run(() => resizeTable(ws, table(), new Range(1, 1, 8000, 4)));
  const names = table().TableColumns.map(({ Name }) => Name);
  expect([names.length, names.at(-1)]).toEqual([8000, 'Column7998']);
});

it('takes new rows into what named all of a column, and goes on with formulas that each row had before', () => {
  run(() => ws.getRange2('B5')!.cleanText());
  for (const [place, formula] of [
    ['D2', 'Twice'],
    ['D3', '=C3*2'],
    ['D4', '=C4*2'],
    ['F4', '=SUM(C3:C3)'],
    ['F5', '=SUM(C3:C4)'],
    ['F6', '=COUNTA($B$2:$C$4)'],
  ] as const)
    run(() => ws.getRange2(place)!.setValue(formula));
  // The table becomes B2:D4, and column D is full of formulas that it took in from its cells. No
  // column formula is stored for it, so the growth below has to find from the rows that D3 and D4
  // say the same.
  run(() => resizeTable(ws, table(), new Range(1, 1, 3, 3)));
  // Files of other programs don't say that.
  const growth = growthAt(ws, 4, 2)!;
  run(() => ws.getRange2('C5')!.setValue('7'));
  run(() => growTable(ws, growth));
  const shown = (): string[] => ['D5', 'E1', 'F4', 'F5', 'F6'].map(shownAt);
  // D5 goes on with =C5*2. F5 and F6 named all rows of a column and now reach row 5, F6 with its
  // fixed address too. F4 names only the first row and E1 a single cell, so both stay as they are.
  // The new sum is 1 + 5 + 7 = 13.
  expect(shown()).toEqual(['=C5*2', '=C3*2', '=SUM(C3:C3)', '=SUM(C3:C5)', '=COUNTA($B$2:$C$5)']);
  expect(ws.getRange2('F5')!.getValue()).toBe('13');
  history.Undo();
  expect(shown()).toEqual(['', '=C3*2', '=SUM(C3:C3)', '=SUM(C3:C4)', '=COUNTA($B$2:$C$4)']);
});

it('takes rows before its first one into sums and running totals, and goes on where its last row says something else', () => {
  run(() => ws.getRange2('B5')!.cleanText());
  const cells = { D2: 'So far', D3: '=SUM(C$3:C3)', D4: '=SUM(C$3:C4)', E2: 'Part', F4: '=SUM(C3:C4)' };
  for (const [place, text] of Object.entries(cells)) ws.getRange2(place)!.setValue(text);
  for (const place of ['E3', 'E4']) ws.getRange2(place)!.setValue(`=C${place[1]}/SUM(C$3:C$4)`);
  run(() => resizeTable(ws, table(), new Range(1, 1, 4, 3)));
  // The formulas of columns D and E must be known before the row is inserted, for the new row is
  // filled from them.
  run(() => findColumnFormulas(ws, table()));
  run(() => {
    // The new row goes in before the first data row, where an insertion would normally push a
    // range such as C$3:C$4 down without widening it. Here the sums must begin at row 3 again, so
    // that they include the new first row, and the running totals still end at their own row.
    ws.insertRowsBefore(2, 1);
    fillInsertedRows(ws, new Range(0, 2, gc_nMaxCol0, 2));
  });
  expect(['D3', 'D4', 'D5', 'E3', 'E5', 'F5'].map(shownAt)).toEqual([
    ...['=SUM(C$3:C3)', '=SUM(C$3:C4)', '=SUM(C$3:C5)'],
    ...['=C3/SUM(C$3:C$5)', '=C5/SUM(C$3:C$5)', '=SUM(C3:C5)'],
  ]);
  // The last row is spoiled on purpose: D5 holds a number and E5 nothing. New rows must take the
  // formulas that the columns had, not what stands in the row right above them.
  ws.getRange2('D5')!.setValue('7');
  ws.getRange2('E5')!.setValue('');
  ws.getRange2('F3')!.setValue('=SUM(C3:C6)');
  // The last argument is the last row of the growth, from 0, so rows 6 and 7 are both added
  // although only C6 gets an entry. F3 reads one row more than the table had, C3:C6, and is still
  // taken for a sum of the column: it grows to C3:C7.
  const growth = growthAt(ws, 5, 2, 6)!;
  run(() => ws.getRange2('C6')!.setValue('4'));
  run(() => growTable(ws, growth));
  expect(['D6', 'E6', 'F3'].map(shownAt)).toEqual(['=SUM(C$3:C6)', '=C6/SUM(C$3:C$7)', '=SUM(C3:C7)']);
  // A copied row brings its share along, and what adds it to those above.
  run(() =>
    growAround(ws, new Range(1, 7, 4, 7), () => {
      ws.getRange2('C8')!.setValue('3');
      ws.getRange2('D8')!.setValue('=SUM(C$3:C7)+C8');
      ws.getRange2('E8')!.setValue('=C8/SUM(C$3:C$7)');
    }),
  );
  // D8 adds its own amount to the sum of the rows above, so its range must stay at C7; reaching C8
  // would count that amount twice. The shares divide by the sum of the column, so theirs grows to
  // row 8, in E6 as well as in the pasted row.
  const copied = ['=SUM(C$3:C7)+C8', '=C8/SUM(C$3:C$8)'];
  expect(['E6', 'D8', 'E8'].map(shownAt)).toEqual(['=C6/SUM(C$3:C$8)', ...copied]);
});

it('goes on with a balance that begins otherwise, also over rows that come between, and with what cells allow', () => {
  run(() => ws.getRange2('B5')!.cleanText());
  run(() => resizeTable(ws, table(), new Range(1, 1, 3, 4)));
  // The balance begins at D1, two rows above the first data row, while later rows read the row
  // right above them. With 1, 5 and 2 in column C the results are 101, 106 and 108, and the 7 that
  // follows makes 115.
  const cells = { D1: '100', C5: '2', D3: '=D1+C3', D4: '=D3+C4', D5: '=D4+C5' };
  for (const [place, text] of Object.entries(cells)) ws.getRange2(place)!.setValue(text);
  run(() => findColumnFormulas(ws, table()));
  const amounts = Object.assign(new CDataValidation(), { formula1: '0' });
  run(() => setValidation(ws, [new Range(2, 2, 2, 4)], amounts));
  const growth = growthAt(ws, 5, 2)!;
  run(() => ws.getRange2('C6')!.setValue('7'));
  run(() => growTable(ws, growth));
  expect([shownAt('D6'), ws.getRange2('D6')!.getValue()]).toEqual(['=D5+C6', '115']);
  // The rule for what cells allow covered C3:C5, the whole column of the table, and so it covers
  // the new row too.
  expect(validationsOf(ws)[0]!.ranges.map((range) => range.getName())).toEqual(['C3:C6']);
  // A row is put in as the first, the second and the third one in turn. Each time the first row
  // must read D1 and the others the row right above them, so that no amount is skipped: 115 + 1000
  // = 1115. A row that was only pushed down would still read the row before the gap.
  for (const row of [2, 3, 4]) {
    run(() => {
      ws.insertRowsBefore(row, 1);
      fillInsertedRows(ws, new Range(0, row, gc_nMaxCol0, row));
    });
    ws.getCell3(row, 2).setValue('1000');
    const balances = ['D3', 'D4', 'D5', 'D6', 'D7'].map(shownAt);
    expect(balances).toEqual(['=D1+C3', '=D3+C4', '=D4+C5', '=D5+C6', '=D6+C7']);
    expect(ws.getRange2('D7')!.getValue()).toBe('1115');
    // The insertion and the number typed into it are two steps, and both have to go before the
    // next place is tried.
    for (let step = 0; step < 2; step++) history.Undo();
  }
  // Row 4 with its 5 goes first, so D4 is 101 + 2 = 103. Then the 2 goes as well and D4 is 101 + 7
  // = 108. The row that moves up reads the one above the gap instead of becoming #REF!.
  removeRow(3);
  const shown = (): string[] => [...['D3', 'D4', 'D5'].map(shownAt), ws.getRange2('D4')!.getValue()];
  expect(shown()).toEqual(['=D1+C3', '=D3+C4', '=D4+C5', '103']);
  removeRow(3);
  expect(shown()).toEqual(['=D1+C3', '=D3+C4', '', '108']);
});

it('keeps the formulas of its columns where rows come and go', () => {
  run(() => ws.getRange2('B5')!.cleanText());
  run(() => resizeTable(ws, table(), new Range(1, 1, 5, 4)));
  // These are the formulas expected in columns D to F of one row, counted from 1: one reads its
  // own row, one also the row below, and one is a balance that reads the row above. The first data
  // row, 3, begins the balance with its own amount only.
  const formulasOf = (row: number): string[] => [
    ...[`=C${row}*2`, `=C${row}-C${row + 1}`],
    row === 3 ? '=C3' : `=F${row - 1}+C${row}`,
  ];
  const expectRows = (count: number): void => {
    const rows = Array.from({ length: count }, (_, at) => at + 3);
    const shown = rows.map((row) => ['D', 'E', 'F'].map((col) => shownAt(col + row)));
    expect(shown).toEqual(rows.map(formulasOf));
    // Stored column formulas are written as they would stand in the first data row. That is why
    // the balance is kept as F2+C3, which points to the header there, although F3 itself holds
    // =C3.
    const known = table().TableColumns.map(({ CalculatedColumnFormula: formula }) => formula);
    expect(known).toEqual([null, null, 'C3*2', 'C3-C4', 'F2+C3']);
  };
  for (const row of [3, 4, 5])
    for (const [at, text] of formulasOf(row).entries()) ws.getCell3(row - 1, 3 + at).setValue(text);
  run(() => findColumnFormulas(ws, table()));
  for (const row of [2, 3, 4]) {
    const inserted = new Range(0, row, gc_nMaxCol0, row);
    run(() => {
      ws.insertRowsBefore(row, 1);
      fillInsertedRows(ws, inserted);
    });
    expectRows(4);
    // From the second data row on, an inserted row is removed again, which must lead back to the
    // same formulas as before. The first row is undone instead. Either way three rows are left for
    // the next round.
    if (row > 2) removeRow(row);
    else history.Undo();
    expectRows(3);
  }
});

it('lets a balance of a plain list take in rows that are filled one by one, and close over those that go', () => {
  for (const [row, formula] of ['=G10', '=H10+G11', '=H11+G12', '=H12+G13'].entries()) {
    ws.getCell3(9 + row, 6).setValue('1');
    ws.getCell3(9 + row, 7).setValue(formula);
  }
  const balances = (): string[] => ['H10', 'H11', 'H12', 'H13', 'H14'].map(shownAt);
  // Two empty rows come in behind the first one, and the balance of the row below them still reads
  // H10. Each formula that is then typed tells joinBalances where it stands, so that the row below
  // can be linked to it.
  run(() => ws.insertRowsBefore(10, 2));
  for (const [row, formula] of [[10, '=H10+G11'] as const, [11, '=H11+G12'] as const])
    run(() => {
      ws.getCell3(row, 7).setValue(formula);
      joinBalances(ws, [new Range(7, row, 7, row)]);
    });
  // H13 reads H12 now and no longer H10; otherwise the amounts in G11 and G12 would be missing
  // from the rest of the balance. Removing row 12 links the rows around it in the same way.
  expect(balances()).toEqual(['=G10', '=H10+G11', '=H11+G12', '=H12+G13', '=H13+G14']);
  removeRow(11);
  expect(balances()).toEqual(['=G10', '=H10+G11', '=H11+G12', '=H12+G13', '=H13+G14']);
  // A new first row begins it as the former one did.
  run(() => ws.insertRowsBefore(9, 1));
  run(() => {
    ws.getRange2('H10')!.setValue('=G10');
    // The former first row said =G10 and moved to row 11. As the new row now begins the balance,
    // the old beginning has to become =H10+G11, or two balances would stand below each other.
    joinBalances(ws, [new Range(7, 9, 7, 9)]);
  });
  expect(balances()).toEqual(['=G10', '=H10+G11', '=H11+G12', '=H12+G13', '=H13+G14']);
});

it('leaves the closing balance below a list alone when the last row goes', () => {
  const cells = {
    G10: '1',
    G11: '1',
    G12: '1',
    G13: '=SUM(G10:G12)',
    H10: '=H9+G10',
    H11: '=H10+G11',
    H12: '=H11+G12',
  };
  for (const [place, text] of Object.entries({ ...cells, H13: '=H12' })) ws.getRange2(place)!.setValue(text);
  // Row 12 is the last entry, and H13 below it repeats only the balance, without an amount. It
  // isn't a further row of the chain, so it loses its reference and shows #REF!, while the sum in
  // G13 just gets shorter.
  removeRow(11);
  expect(['G12', 'H11', 'H12'].map(shownAt)).toEqual(['=SUM(G10:G11)', '=H10+G11', '=#REF!']);
});

// Places 1 to 3 are the second to fourth row, as the first one is row 10. In each case three rows
// remain that form one unbroken balance; when the fourth goes, there is nothing to link.
it.each([1, 2, 3])('closes a balance of four rows over its row %i', (place) => {
  const cells = { H10: '=G10', H11: '=H10+G11', H12: '=H11+G12', H13: '=H12+G13' };
  for (const [at, text] of Object.entries(cells)) ws.getRange2(at)!.setValue(text);
  removeRow(9 + place);
  expect(['H10', 'H11', 'H12'].map(shownAt)).toEqual(['=G10', '=H10+G11', '=H11+G12']);
});

it('goes on with the task before one that was removed, not with what the first task of a group follows', () => {
  const cells = { H10: '5', H11: '=SUM(H12:H15)', H12: '=H10+1', H13: '=H12+1', H14: '=H13+1', H15: '=H14+1' };
  for (const [place, text] of Object.entries(cells)) ws.getRange2(place)!.setValue(text);
  // Row 13 goes, and the task after it read H13. It must now follow H12, the task right before,
  // and not H10, which the first task of the group follows. The second removal repeats this with
  // the chain already shortened.
  removeRow(12);
  expect(['H12', 'H13', 'H14'].map(shownAt)).toEqual(['=H10+1', '=H12+1', '=H13+1']);
  removeRow(12);
  expect(['H12', 'H13'].map(shownAt)).toEqual(['=H10+1', '=H12+1']);
});

it('lets no task begin after the end of its own group when the first one was removed', () => {
  const cells = { G11: '=MAX(G12:G15)', H12: '=G10+1', H13: '=G12+1', H14: '=G13+1', H15: '=G14+1' };
  for (const [place, text] of Object.entries(cells)) ws.getRange2(place)!.setValue(text);
  // The first task of the group goes. Above it stands G11, the latest end of the tasks in this
  // very group; reading that would make the next task depend on itself. So the lost reference
  // stays #REF!, and only the rows further down are moved up.
  removeRow(11);
  expect(['G11', 'H12', 'H13'].map(shownAt)).toEqual(['=MAX(G12:G14)', '=#REF!+1', '=G12+1']);
});

// H10 holds a year as a heading, and the balance begins below it. When its first row goes, the
// next one must not add 2025. An opening of =G11 can be repeated for the new first row, but a
// typed 500 can't be known again, so that reference becomes #REF!.
it.each([
  ['500', '=#REF!+G11'],
  ['=G11', '=G11'],
])('adds no year above it to a balance that began with %s', (opening, first) => {
  const cells = { H10: '2025', H11: opening, H12: '=H11+G12', H13: '=H12+G13', H14: '=H13+G14' };
  for (const [place, text] of Object.entries(cells)) ws.getRange2(place)!.setValue(text);
  removeRow(10);
  expect(['H11', 'H12'].map(shownAt)).toEqual([first, '=H11+G12']);
});

/**
 * A balance without its first row: each test adds the H10 it wants, so that the same chain can
 * begin with a number, an amount or another group.
 */
const balance = { H11: '=H10+G11', H12: '=H11+G12', H13: '=H12+G13' };
const years = { F10: '2024', F11: '2025', F12: '2026', F13: '2027', G10: '1', G11: '2', G12: '3', G13: '4' };
const numbers = { H11: '=H10+1', H12: '=H11+1', H13: '=H12+1' };
const last = { H11: '=G10', H12: '=G11', H13: '=G12' };
/**
 * Each row opens with the closing value of the row above and closes with that less its payment, so
 * the chain runs through two columns and not one.
 */
const loan = { H11: '=I10', H12: '=I11', H13: '=I12', I10: '9', I11: '=H11-G11', I12: '=H12-G12', I13: '=H13-G13' };
const plan = { H10: '5', H11: '=G10+1', H12: '=G11+1', H13: '=G12+1' };
/**
 * Each row compares with the row below it, so here the loss of the last row, not of the first,
 * leaves a reference without a cell.
 */
const next = { H10: '=G11-G10', H11: '=G12-G11', H12: '=G13-G12', G13: '4' };
// The number is the row that goes, counted from 1, then come a cell to look at and its expected
// formula. A reference moves on to the next row only where the rows form a chain. Typed beginnings
// matter: with 70 in both G10 and H10 the balance starts again as =G10, with 500 and no such
// amount it becomes #REF!. A list numbered from 1 starts at =1, but one from 101 doesn't, as its
// numbers may name something.
it.each<[string, Record<string, string>, number, string, string]>([
  ['numbers the places of a list anew', { H10: '1', ...numbers }, 10, 'H10', '=1'],
  ['gives no invoices other numbers', { H10: '101', ...numbers }, 10, 'H10', '=#REF!+1'],
  ['begins no balance behind another group', { H8: '9', H10: '=H8+G10', ...balance }, 10, 'H10', '=#REF!+G10'],
  [
    'begins a balance whose newest entry is above',
    { H10: '=H11+G10', H11: '=H12+G11', H12: '=G12' },
    12,
    'H11',
    '=G11',
  ],
  ['begins a balance as before, also below a number', { H7: '9', H10: '=G10', ...balance }, 10, 'H10', '=G10'],
  ['begins the balance of each group', { H9: '=H8+G9', H10: '=G10', ...balance }, 10, 'H10', '=G10'],
  ['repeats no heading', { H9: 'Price', H10: '5', H11: '=H10', H12: '=H11', H13: '=H12' }, 10, 'H10', '=#REF!'],
  ['begins no balance without the amount that it had from before', { H10: '500', ...balance }, 10, 'H10', '=#REF!+G10'],
  ['begins a balance anew whose first entry was typed', { G10: '70', H10: '70', ...balance }, 10, 'H10', '=G10'],
  ['compares no year with the one before the last', { ...years, H12: '=G12/G11' }, 11, 'H11', '=G11/#REF!'],
  ['gives no year the number of another', { ...years, G12: '=G11+1' }, 11, 'G11', '=#REF!+1'],
  ['lets a balance go on over the years', { ...years, H10: '=G10', ...balance }, 11, 'H11', '=H10+G11'],
  ['lets a loan go on over the years', { ...years, ...loan }, 11, 'H11', '=I10'],
  ['shows no amount of another year as that of the last', { ...years, ...last }, 11, 'H11', '=#REF!'],
  [
    'divides by no other cell than all rows',
    { H10: '=G10/G$11', H11: '=G11/G$11', H12: '=G12/G$11' },
    11,
    'H11',
    '=G11/#REF!',
  ],
  ['lets no task begin after a free cell', plan, 10, 'H10', '=#REF!+1'],
  ['compares no last reading with a free cell', next, 13, 'H12', '=#REF!-G12'],
  ['compares no last amount with the total', { ...next, G14: '=SUM(G10:G13)' }, 13, 'H12', '=#REF!-G12'],
])('%s when a row was removed', (_, cells, row, place, expected) => {
  for (const [at, text] of Object.entries(cells)) ws.getRange2(at)!.setValue(text);
  removeRow(row - 1);
  expect(shownAt(place)).toBe(expected);
});

// H10 is a number shown as a date, and the rows below add days to it. Beginning with =G10 would
// turn a count of days into a date by itself, so the lost start stays visible as #REF!.
it('begins no days with their number alone when the first one was removed', () => {
  for (const [at, text] of Object.entries({ H10: '46000', ...balance })) ws.getRange2(at)!.setValue(text);
  ws.getRange2('H10:H13')!.setNumFormat('dd.mm.yyyy');
  removeRow(9);
  expect(shownAt('H10')).toBe('=#REF!+G10');
});

it('takes the first formula of a column for all of its rows, and for those that come', () => {
  run(() => ws.getRange2('B5')!.cleanText());
  // The growth is asked for while D4 is empty, as in the other tests, and used only after the
  // first try was undone.
  const beside = growthAt(ws, 3, 3)!;
  run(() => ws.getRange2('D4')!.setValue('=[@Sum]'));
  expect(shownAt('D4')).toBe('=Table1[@Sum]');
  history.Undo();
  // Here the table grows before the formula is typed, so that D4 is already part of it. C3 lies in
  // a column with content and gives no table to fill, while D4 lies in the new empty column and
  // gives Table1.
  run(() => growTable(ws, beside));
  expect([emptyColumnAt(ws, 2, 2, null), emptyColumnAt(ws, 3, 3, null)?.DisplayName]).toEqual([null, 'Table1']);
  const filled = emptyColumnAt(ws, 3, 3, beside)!;
  run(() => ws.getRange2('D4')!.setValue('=[@Sum]*C4'));
  // The formula was typed in D4, and the other row gets it with its plain address moved: D3 reads
  // C3, so 1 * 1 = 1. A row added later gets it too, 3 * 3 = 9 in D5.
  run(() => fillColumn(ws, filled, 3, 3));
  expect([shownAt('D3'), ws.getRange2('D3')!.getValue()]).toEqual(['=Table1[@Sum]*C3', '1']);
  const growth = growthAt(ws, 4, 2)!;
  run(() => ws.getRange2('C5')!.setValue('3'));
  run(() => growTable(ws, growth));
  expect(ws.getRange2('D5')!.getValue()).toBe('9');
  run(() => {
    ws.insertRowsBefore(3, 1);
    fillInsertedRows(ws, new Range(0, 3, 16_383, 3));
  });
  // A row inserted before row 4 gets the formula but no amount, so C4 is empty and D4 is filled.
  // The last row is now row 6, and its formula has moved along with it.
  expect(['C4', 'D4', 'D6'].map(shownAt)).toEqual(['', '=Table1[@Sum]*C4', '=Table1[@Sum]*C6']);
});

it('changes the name, the header and the size; formulas follow, and an undo puts all back', () => {
  ws.getRange2('E2')!.setValue('=SUM(Table1[Sum])');
  // Lines that have only the name of a cell and no content are left out, because a cell that was
  // emptied may remain in the listing without any difference to what people see.
  const filled = (): string[] => dumpSheet(ws).filter((line) => !/^[A-Z]+\d+ $/.test(line));
  const before = filled();
  // A table may keep its own name. A1 would read as a cell, and a space isn't allowed in a name.
  expect(['Table1', 'A1', 'a b', 'Sales'].map((name) => canNameTable(ws, table(), name))).toEqual([
    true,
    false,
    false,
    true,
  ]);
  expect(checkTableChange(ws, table(), { name: 'A1' })).toBe(c_oKweError.ID.InvalidName);
  run(() => changeTable(ws, table(), { name: 'Sales', style: null, hasRowStripes: false }));
  expect([shownAt('E2'), table().TableStyleInfo?.Name]).toEqual(['=SUM(Sales[Sum])', null]);
  // The header leaves the table, which now begins at row 3, and its cell is emptied. The column
  // still knows its name, so Who comes back when the header is shown again.
  run(() => changeTable(ws, table(), { hasHeader: false }));
  expect([table().Ref!.getName(), shownAt('B2')]).toEqual(['B3:C4', '']);
  run(() => changeTable(ws, table(), { hasHeader: true }));
  expect([table().Ref!.getName(), shownAt('B2')]).toEqual(['B2:C4', 'Who']);
  const wider = new Range(1, 1, 3, 4);
  // A new size must keep the row of the header: B2:D5 does, B3:D5 begins one row lower and is
  // refused.
  expect([canResizeTable(ws, table(), wider), canResizeTable(ws, table(), new Range(1, 2, 3, 4))]).toEqual([
    true,
    false,
  ]);
  run(() => resizeTable(ws, table(), wider));
  expect([table().TableColumns.map(({ Name }) => Name), shownAt('D2')]).toEqual([['Who', 'Sum', 'Column1'], 'Column1']);
  // The new name, the header hidden and shown, and the new size are four steps. The formula in E2
  // was typed before the first listing, so it stays.
  for (let step = 0; step < 4; step++) history.Undo();
  expect([filled(), table().Ref!.getName()]).toEqual([before, 'B2:C4']);
});

// The formulas cover a single value, rows that fill several cells, a comparison, an error and an
// array over K1:K2. Renaming rewrites their text, and their results, the error included, must stay
// as they were.
it('leaves formulas their results when it gets another name', () => {
  const formulas = {
    G1: '=INDEX(Table1[Who],2)',
    G2: '=Table1[Who]',
    H1: '=Table1[Sum]>2',
    I1: '=SUM(Table1[#All])/0',
  };
  for (const [place, formula] of Object.entries(formulas)) ws.getRange2(place)!.setValue(formula);
  const array = ws.getRange2('K1:K2')!;
  array.changeAsOne(() => array.ofFirstCell((cell) => cell.setFormula('Table1[Who]', false, array.bbox)));
  const values = (): string[] => dumpSheet(ws).flatMap((line) => line.match(/^[G-K]\d \S*/) ?? []);
  const before = values();
  expect(before).toContain('K2 you');
  run(() => changeTable(ws, table(), { name: 'Guests' }));
  expect(values()).toEqual(before);
});

it('remembers formulas of columns that name what is elsewhere or called otherwise by now', () => {
  const { workbook } = ws;
  const other = workbook.createWorksheet(null, 'Rates');
  const formula = (name: string): string | null =>
    workbook.getTableByName(name)!.TableColumns[1]!.CalculatedColumnFormula;
  // The formula is set on the column alone and in no cell, so nothing but the table itself can
  // carry it along. It names its own table and a cell of another sheet, which both change below.
  table().TableColumns[1]!.CalculatedColumnFormula = 'Table1[[#This Row],[Who]]*Rates!$A$5';
  run(() => other.getRange2('A2')!.addCellsShiftBottom());
  run(() => other.setName('Other rates'));
  run(() => changeTable(ws, table(), { name: 'Sales' }));
  // Cells pushed down in column A turn $A$5 into $A$6, the new sheet name needs quotes for its
  // space, and the table is called Sales. A copy of the sheet gets a table called Sales1, whose
  // formula names itself and still the same other sheet.
  const last = "Sales[[#This Row],[Who]]*'Other rates'!$A$6";
  expect(formula('Sales')).toBe(last);
  run(() => void workbook.copyWorksheet(0));
  expect(formula('Sales1')).toBe(last.replace('Sales', 'Sales1'));
  for (let step = 0; step < 4; step++) history.Undo();
  expect(formula('Table1')).toBe('Table1[[#This Row],[Who]]*Rates!$A$5');
});

it('makes a table plain cells, which formulas name then', () => {
  ws.getRange2('E2')!.setValue('=SUM(Table1[Sum])+ROWS(Table1)');
  ws.getRange2('E3')!.setValue('=Table1[[#This Row],[Sum]]');
  run(() => removeTable(ws, table()));
  // Names of the table turn into fixed addresses of its data rows, without the header: C3:C4 for
  // the column and B3:C4 for the whole. The reference to the formula's own row becomes plain =C3,
  // since it has to stay relative.
  expect([shownAt('E2'), shownAt('E3'), ws.TableParts]).toEqual(['=SUM($C$3:$C$4)+ROWS($B$3:$C$4)', '=C3', []]);
  // The look of the table style is written into the cells, so B2 still has a fill although there
  // is no style any more.
  expect(ws.getRange2('B2')!.ofFirstCell(({ xfs }) => xfs?.fill?.bg() ?? null)).not.toBeNull();
  // Other programs need a name and a size.
  const [, fonts = ''] = /<fonts[^>]*>(.*)<\/fonts>/.exec(savedPart(ws.workbook, 'xl/styles.xml'))!;
  for (const font of fonts.match(/<font>.*?<\/font>/g)!) expect(font).toMatch(/<sz .*<name /);
  history.Undo();
  expect([shownAt('E3'), table().DisplayName]).toEqual(['=Table1[@Sum]', 'Table1']);
});

it('leaves filtered rows out of totals at once', () => {
  run(() => changeTable(ws, table(), { hasTotals: true }));
  const filter = new Filters();
  filter.Values.add('5');
  // The filter leaves out row 3 with its 1. The total uses function 109, which skips hidden rows,
  // so it has to be worked out anew when rows are hidden, though no amount changed. It becomes 5,
  // and 6 again after the undo.
  run(() => filterColumn(ws, filtersOf(ws)[0]!, 1, filter));
  expect(ws.getRange2('C5')!.getValue()).toBe('5');
  history.Undo();
  expect(ws.getRange2('C5')!.getValue()).toBe('6');
});

it('filters the rows anew when some that are there twice have gone', () => {
  for (const [place, text] of Object.entries({ B5: 'me', B6: 'you', B7: 'he' })) ws.getRange2(place)!.setValue(text);
  run(() => growTable(ws, { table: table(), range: new Range(1, 1, 2, 6) }));
  run(() => filterColumn(ws, filtersOf(ws)[0]!, 0, Object.assign(new Filters(), { Values: new Set(['me', 'you']) })));
  // Rows count from 0: row 6 holds "he", the one value that the filter doesn't let through.
  expect(hiddenRows()).toEqual([6]);
  run(() => void removeDuplicates(ws, new Range(1, 2, 2, 6), [0]));
  expect(['B3', 'B4', 'B5', 'B6'].map(shownAt)).toEqual(['me', 'you', 'he', '']);
  // Two repeats go and "he" moves up to row 4, so that row must be hidden now. Rows 5 and 6 are
  // empty and don't match the filter either. Without filtering anew, "he" would show while the
  // filter says otherwise.
  expect(hiddenRows()).toEqual([4, 5, 6]);
});

it('removes no rows that a filter hides, and none for their sake', () => {
  for (const [place, text] of Object.entries({ B3: 'a', B4: 'b', B5: 'a', B6: 'b', B7: 'b' }))
    ws.getRange2(place)!.setValue(text);
  for (const row of [3, 4, 5, 6, 7]) ws.getRange2(`C${row}`)!.setValue('1');
  run(() => growTable(ws, { table: table(), range: new Range(1, 1, 2, 6) }));
  run(() => filterColumn(ws, filtersOf(ws)[0]!, 0, Object.assign(new Filters(), { Values: new Set(['b']) })));
  // Column C holds 1 in each row, so by it all five rows are alike. The filter shows only the
  // three with "b": the first stays and two go. The hidden rows with "a" are neither removed nor
  // taken as a reason to remove a visible one.
  run(() => expect(removeDuplicates(ws, new Range(1, 2, 2, 6), [1])).toEqual({ removed: 2, left: 1 }));
  expect(['B3', 'B4', 'B5', 'B6'].map(shownAt)).toEqual(['a', 'b', 'a', '']);
});

/**
 * Looks at rows 1 to 7 only, counted from 0, which covers the tables and filters used here. It
 * takes the sheet of the running test unless another is given.
 */
function hiddenRows(sheet = ws): number[] {
  return [1, 2, 3, 4, 5, 6, 7].filter((row) => sheet.getRowHidden(row));
}

it('leaves no row hidden without the filter that hides it, and no other one instead', () => {
  const filter = Object.assign(new Filters(), { Values: new Set(['you']) });
  run(() => filterColumn(ws, filtersOf(ws)[0]!, 0, filter));
  expect(hiddenRows()).toEqual([2]);
  // Cells come in at B3:C3 and push "me" down to row 4, so row 3, from 0, has to be hidden in
  // place of row 2. Hidden lines belong to the sheet and not to the cells, so nothing would move
  // them by itself.
  run(() => shiftFiltered(ws, [new Range(1, 2, 2, 2)], true));
  expect([hiddenRows(), shownAt('B4')]).toEqual([[3], 'me']);
  run(() => shiftFiltered(ws, [new Range(1, 2, 2, 2)], false));
  expect([hiddenRows(), shownAt('B3')]).toEqual([[2], 'me']);
  // Each of these takes away what the filter needs: its header, the filtered column by a smaller
  // size, the cells of the table, or the whole column B. A row that stayed hidden then could not
  // be shown through any filter. Each undo has to hide it again.
  const steps = [
    () => changeTable(ws, table(), { hasHeader: false }),
    () => resizeTable(ws, table(), new Range(2, 1, 2, 3)),
    () => shiftFiltered(ws, [table().Ref!], false),
    () => removeColumns(ws, [new Range(1, 0, 1, gc_nMaxRow0)]),
  ];
  for (const step of steps) {
    run(step);
    expect(hiddenRows()).toEqual([]);
    history.Undo();
    expect(hiddenRows()).toEqual([2]);
  }
});

it('lets formulas follow many removed rows in one go', () => {
  const formulas = { H8: '=SUM(G8:G17)', H10: '=G13-G10', H17: '=G9+G17+G$11' };
  for (const [place, text] of Object.entries(formulas)) ws.getRange2(place)!.setValue(text);
  const shown = (): string[] => ['H8', 'H9', 'H10', 'H13', 'H17'].map(shownAt);
  const before = shown();
  // Rows 9, 11, 12 and 14 go, counted from 1. They are handed over together with their places
  // before anything has moved.
  const rows = [8, 10, 13].map((row) => new Range(0, row, gc_nMaxCol0, row === 10 ? 11 : row));
  run(() => shiftFiltered(ws, rows, false));
  // Four rows are gone above row 17, so G17 becomes G13 and the sum ends there. The formula of H10
  // moves to H9, and its G13, with three rows gone above, becomes G10. G9 and G$11 were themselves
  // removed and become #REF!.
  expect(shown()).toEqual(['=SUM(G8:G13)', '=G10-G9', '', '=#REF!+G13+#REF!', '']);
  // One item in the history covers the formulas for the whole removal, rather than one for each
  // range of rows.
  expect(history.LastItems.filter(({ Type }) => Type === historyitem_Workbook_FollowedFormulas)).toHaveLength(1);
  history.Undo();
  expect(shown()).toEqual(before);
});

it('hides the same rows of a filter where its cells have gone to', () => {
  run(() => changeTable(ws, table(), { hasFilter: false }));
  for (const [row, text] of ['Kind', 'a', 'b', 'a', 'b', 'a'].entries()) ws.getCell3(row + 1, 5).setValue(text);
  const filter = Object.assign(new Filters(), { Values: new Set(['a']) });
  run(() => setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(5, 1, 5, 6) })));
  run(() => filterColumn(ws, filtersOf(ws)[0]!, 0, filter));
  // The list is F2:F7 with its header in row 2. The filter lets "a" through, so rows 3 and 5, from
  // 0, with "b" are hidden.
  expect(hiddenRows()).toEqual([3, 5]);
  run(() => shiftFiltered(ws, [new Range(5, 2, 5, 2), new Range(5, 4, 5, 4)], false));
  // Two visible rows go, and both rows with "b" move up to 2 and 3, where they stay hidden. The
  // "a" behind them is now in F5 and visible.
  expect([hiddenRows(), shownAt('F3'), shownAt('F5')]).toEqual([[2, 3], 'b', 'a']);
  history.Undo();
  run(() => shiftFiltered(ws, [new Range(5, 1, 5, 2)], false));
  // The range includes the header this time. A filter can't be without one, so it goes as a whole
  // and the rows it had hidden are shown.
  expect([hiddenRows(), ws.AutoFilter]).toEqual([[], null]);
  history.Undo();
  const other = ws.workbook.createWorksheet();
  run(() => void ws._moveRange(new Range(5, 1, 5, 6), new Range(0, 0, 0, 5), false, other));
  // Moved to A1:A6 of another sheet, the cells stand one row higher, so rows 2 and 4 are hidden
  // there and none in the old place. The filter goes along with them.
  expect([hiddenRows(), hiddenRows(other), other.AutoFilter?.Ref?.getName()]).toEqual([[], [2, 4], 'A1:A6']);
  run(() => {
    other.setColHidden(true, 1, 1);
    other._moveRange(new Range(0, 2, gc_nMaxCol0, 2), new Range(0, 7, gc_nMaxCol0, 7), false);
    other._moveRange(new Range(1, 0, 1, gc_nMaxRow0), new Range(3, 0, 3, gc_nMaxRow0), false);
  });
  // Whole rows and columns carry being hidden with them: row 2 becomes row 7, and column 1 becomes
  // column 3. Moving them isn't the same as moving cells, where the filter decides what is hidden.
  expect([hiddenRows(other), [1, 2, 3].map((col) => other.getColHidden(col))]).toEqual([
    [4, 7],
    [false, false, true],
  ]);
  history.Undo();
  history.Undo();
  expect([hiddenRows(), hiddenRows(other)]).toEqual([[3, 5], []]);
});

it('goes on with columns of formulas where it is made larger, and has nothing where there is no total', () => {
  ws.getRange2('C4')!.setValue('=1+1');
  // The formula stands in C4, and fillColumn gives it to the other row as well, so the 1 in C3 is
  // replaced. The rows added next get it too.
  run(() => fillColumn(ws, table(), 3, 2));
  run(() => growTable(ws, { table: table(), range: new Range(1, 1, 2, 5) }));
  expect(['C3', 'C5', 'C6'].map(shownAt)).toEqual(['=1+1', '=1+1', '=1+1']);
  run(() => changeTable(ws, table(), { hasTotals: true }));
  run(() => setTotal(ws, table(), 1, ETotalsRowFunction.totalrowfunctionNone));
  ws.getRange2('E2')!.setValue('=COUNTA(C7)');
  expect(shownAt('B7')).toBe('Total');
  // COUNTA also counts cells that hold an empty text. Its 0 shows that the total was really
  // removed and not replaced by an empty string.
  expect(ws.getRange2('E2')!.getValue()).toBe('0');
});

it('lets formulas elsewhere hear of cells that were sorted', () => {
  ws.getRange2('F1')!.setValue('=C3*10');
  const { rows } = filtersOf(ws)[0]!;
  // getRange3 takes the row before the column, unlike Range. The sort by column C brings the 5 up
  // to C3, and F1, which stands outside the sorted cells, has to be worked out again: 5 * 10 = 50.
  run(() => void ws._doSort(ws.getRange3(rows.r1, rows.c1, rows.r2, rows.c2), c_oKweSortOptions.Descending, 2));
  expect([ws.getRange2('C3')!.getValue(), ws.getRange2('F1')!.getValue()]).toEqual(['5', '50']);
});

it('gives formulas its rows by name, for as long as there are such rows', () => {
  const formulas = { G1: '=ROWS(Table1[[#Headers],[#Data]])', G2: '=Table1[[#Totals],[Sum]]', G9: '=Table1[@Sum]' };
  run(() => {
    for (const [place, text] of Object.entries(formulas)) ws.getRange2(place)!.setValue(text);
  });
  const values = () => Object.keys(formulas).map((place) => ws.getRange2(place)!.getValue());
  // The header and two data rows make 3. There is no row of totals to name, hence #REF!. G9 lies
  // below the table, so "this row" has no meaning there and gives #VALUE!.
  expect(values()).toEqual(['3', '#REF!', '#VALUE!']);
  run(() => changeTable(ws, table(), { hasTotals: true }));
  expect(values()).toEqual(['3', '6', '#VALUE!']);
  run(() => changeTable(ws, table(), { hasTotals: false }));
  expect(values()).toEqual(['3', '#REF!', '#VALUE!']);
  // B2:C3 leaves the header and one data row, so ROWS falls to 2. The formula text doesn't change,
  // only the size behind the name.
  run(() => resizeTable(ws, table(), new Range(1, 1, 2, 2)));
  expect(values()[0]).toBe('2');
  history.Undo();
  expect(values()[0]).toBe('3');
});

it('has formulas of arrays in their place again when a sort is taken back', () => {
  // The array formula fills the single cell G3 and gives 1 * 2 = 2. An array formula also knows
  // the range it fills, which has to move with it.
  run(() => ws._getCell(2, 6, (cell) => cell.setFormula('SUM(C3:C3*2)', false, new Range(6, 2, 6, 2))));
  run(() => void ws._doSort(ws.getRange2('B3:G4')!, c_oKweSortOptions.Descending, 2));
  expect(ws.getRange2('G4')!.getValue()).toBe('2');
  history.Undo();
  expect(ws.getRange2('G3')!.getValue()).toBe('2');
  // After the undo the range must say G3 again. Had it stayed at G4, the file would put the array
  // in the wrong cell although the value looks right.
  expect(savedPart(ws.workbook)).toContain('<f t="array" ref="G3">');
});

it.each([
  ['differences to the row before', ['', '=G11-G10', '=G12-G11', '=G13-G12'], ['30', '20', '10', '']],
  ['differences to the row behind', ['=G11-G10', '=G12-G11', '=G13-G12', '0'], ['30', '20', '10', '0']],
  ['a balance', ['=G10', '=H10+G11', '=H11+G12', '=H12+G13'], ['300', '190', '110', '50']],
  ['numbers', ['1', '=H10+1', '=H11+1', '=H12+1'], ['4', '3', '2', '1']],
])(
  'keeps %s with their rows when these are sorted by them, and begins as before once these come back',
  (_, own, sorted) => {
    const shown = (read: (place: string) => string): string[] => ['H10', 'H11', 'H12', 'H13'].map(read);
    const value = (place: string): string => ws.getRange2(place)!.getValue();
    // Column F keeps the order the rows came in, so that a later sort by it can bring them back.
    // Column G holds 50, 60, 80 and 110, from which column H is made.
    for (const [place, text] of own.entries()) {
      ws._getCell(9 + place, 5, (cell) => cell.setValue(String(place)));
      ws._getCell(9 + place, 6, (cell) => cell.setValue(['50', '60', '80', '110'][place]!));
      ws._getCell(9 + place, 7, (cell) => cell.setValue(text));
    }
    const before = shown(shownAt);
    const range = ws.getRange2('F10:H13')!;
    // The formulas in H read neighboring rows, so after the sort they would give other results
    // than those they were sorted by. The expected values are the old ones in descending order:
    // the balance 50, 110, 190, 300 comes out as 300, 190, 110, 50.
    run(() => void ws._doSort(range, c_oKweSortOptions.Descending, 7));
    expect(shown(value)).toEqual(sorted);
    // Sorting by column F restores the first order, and then the formulas have to be the same text
    // as at the start, not merely give equal values.
    run(() => void ws._doSort(range, c_oKweSortOptions.Ascending, 5));
    expect(shown(shownAt)).toEqual(before);
    history.Undo();
    expect(shown(value)).toEqual(sorted);
    history.Undo();
    expect(shown(shownAt)).toEqual(before);
  },
);

it.each([
  ['costs of differences to the row before', ['', '=G11-G10', '=G12-G11', '=G13-G12'], '=H10*2', '60,40,20,0'],
  ['sums of rows with differences', ['', '=G11-G10', '=G12-G11', '=G13-G12'], '=SUM(G10:H10)', '90,80,30,10'],
  ['interest on the balance before', ['=G10', '=H10+G11', '=H11+G12', '=H12+G13'], '=H9*0.1', '8,3,1,0'],
])('keeps %s with their rows when these are sorted by them', (_, own, made, sorted) => {
  for (const [place, text] of own.entries()) {
    ws._getCell(9 + place, 6, (cell) => cell.setValue(['10', '20', '50', '70'][place]!));
    ws._getCell(9 + place, 7, (cell) => cell.setValue(text));
    // The formula is written for row 10 and moved down by the place of its row, so each row reads
    // its own cells.
    ws._getCell(9 + place, 8, (cell) => cell.setValue(shiftReferences(made, place, 0)));
  }
  run(() => void ws._doSort(ws.getRange2('G10:I13')!, c_oKweSortOptions.Descending, 8));
  expect(['I10', 'I11', 'I12', 'I13'].map((place) => ws.getRange2(place)!.getValue()).join()).toBe(sorted);
});

it('sorts its first row, too, where that has no difference to one before', () => {
  const rows = [
    ['z', '10', ''],
    ['b', '30', '=G11-G10'],
    ['a', '35', '=G12-G11'],
    ['a', '80', '=G13-G12'],
  ];
  for (const [row, texts] of rows.entries())
    for (const [col, text] of texts.entries()) ws._getCell(9 + row, 5 + col, (cell) => cell.setValue(text));
  // Rows are sorted by name and then by difference. The first row has no difference and could look
  // like a header, but it must move like the others: "z" goes to the end with its empty cell. The
  // two "a" have 35 - 30 = 5 and 80 - 35 = 45, so 5 comes first.
  const levels = [5, 7].map((index) => ({ index, type: c_oKweSortOptions.Ascending }));
  run(() => void ws._doSort(ws.getRange2('F10:H13')!, c_oKweSortOptions.Ascending, 0, null, false, false, levels));
  expect(
    ['F10', 'F11', 'F12', 'F13', 'H10', 'H11', 'H12', 'H13'].map((place) => ws.getRange2(place)!.getValue()),
  ).toEqual(['a', 'a', 'b', 'z', '5', '45', '20', '']);
});

it('shows totals and what is made of its columns as these look, and counts as numbers', () => {
  for (const [place, text] of Object.entries({ C3: '1/5/2024', C4: '1/3/2024' })) ws.getRange2(place)!.setValue(text);
  run(() => changeTable(ws, table(), { hasTotals: true }));
  const totals = ['Max', 'Count', 'Min'].map((kind) => {
    run(() => setTotal(ws, table(), 1, ETotalsRowFunction[`totalrowfunction${kind}` as 'totalrowfunctionMax']));
    return ws.getRange2('C5')!.getValue();
  });
  // The largest and the smallest amount are dates and look like the column. A count of dates is no
  // date, so it shows as a plain 2.
  expect(totals).toEqual(['1/5/2024', '2', '1/3/2024']);
  run(() => ws.getRange2('F1')!.setValue('=MAX(Table1[Sum])+1'));
  expect(ws.getRange2('F1')!.getValue()).toBe('1/6/2024');
});

it('keeps what people have put among its totals, whatever size it gets, and when they come back', () => {
  run(() => changeTable(ws, table(), { hasTotals: true }));
  // A label, a changed sum and a formula outside that reads the total. The sum is (1 + 5) * 2 =
  // 12, and E5 has to find it wherever the totals move.
  for (const [place, text] of Object.entries({ B5: 'All', C5: '=SUM(C3:C4)*2', E5: '=C5' }))
    run(() => ws.getRange2(place)!.setValue(text));
  const totals = (): string[] => {
    const { r2 } = table().Ref!;
    return [shownAt(`B${r2 + 1}`), shownAt(`C${r2 + 1}`), shownAt('E5'), ws.getRange2('E5')!.getValue()];
  };
  const growth = growthAt(ws, 1, 3)!;
  run(() => ws.getRange2('D2')!.setValue('New'));
  run(() => growTable(ws, growth));
  expect([table().Ref!.getName(), ...totals()]).toEqual(['B2:D5', 'All', '=SUM(C3:C4)*2', '=C5', '12']);
  // Hiding the totals empties their cells, yet what was typed there comes back when they are
  // shown, and E5 reads C5 again instead of #REF!.
  for (const isShown of [false, true]) run(() => changeTable(ws, table(), { hasTotals: isShown }));
  expect(totals()).toEqual(['All', '=SUM(C3:C4)*2', '=C5', '12']);
  // The range names the header and data rows up to row 7, and the totals come below it in row 8.
  // The sum takes in the new empty rows, so it reaches C7 and stays 12.
  run(() => growTable(ws, { table: table(), range: new Range(1, 1, 3, 6) }));
  expect([table().Ref!.getName(), ...totals()]).toEqual(['B2:D8', 'All', '=SUM(C3:C7)*2', '=C8', '12']);
  // Rows that are left out stand below them.
  run(() => resizeTable(ws, table(), new Range(1, 1, 3, 2)));
  expect([table().Ref!.getName(), ...totals()]).toEqual(['B2:D4', 'All', '=SUM(C3)*2', '=C4', '2']);
  expect([shownAt('B5'), shownAt('C5')]).toEqual(['you', '5']);
  history.Undo();
  expect(totals()).toEqual(['All', '=SUM(C3:C7)*2', '=C8', '12']);
});

it('lets nothing that read its rows count its totals, too, where these come to stand among them', async () => {
  const sheet = ws.workbook.createWorksheet();
  run(() => changeTable(ws, table(), { hasTotals: true }));
  run(() => ws.getRange2('G1')!.setValue('=SUM(C3:C4)'));
  // What reads more than the table goes on reading what stands beside it.
  run(() => ws.getRange2('G2')!.setValue('=ROWS(C3:E4)+SUM(1,A3:$E$4)'));
  run(() => sheet.getRange2('A1')!.setValue('=MAX(Sheet1!B2:C4)'));
  history.Create_NewPoint();
  // The other sheet is locked, yet its formula has to follow the table. That is no edit by people,
  // so the check of the changes inside the step must not refuse them.
  protectSheet(sheet, await recordOf(''), new Set());
  run(() => {
    resizeTable(ws, table(), new Range(1, 1, 2, 2));
    expect(checkEdit(ws.workbook, history.LastItems)).toBe(c_oKweError.ID.No);
  });
  expect([shownAt('C4'), shownAt('C5')]).toEqual(['=SUBTOTAL(109,Table1[Sum])', '5']);
  // The total now stands in row 4, where the second data row was. SUM takes several ranges, so
  // A3:$E$4 is split into three that go round B4:C4. ROWS takes just one range and would break if
  // it were split, so C3:E4 stays whole.
  expect([shownAt('G1'), shownAt('G2'), shownIn(sheet, 'A1')]).toEqual([
    '=SUM(C3)',
    '=ROWS(C3:E4)+SUM(1,A3:$A$4,B3:$C$3,D3:$E$4)',
    '=MAX(Sheet1!B2:C3)',
  ]);
  history.Undo();
  expect([shownAt('G1'), shownIn(sheet, 'A1')]).toEqual(['=SUM(C3:C4)', '=MAX(Sheet1!B2:C4)']);
});

// Ranges that are compared row by row, as in SUMIF and SUMPRODUCT, must keep equal lengths, so all
// of them are cut. In a plain SUM only the one that runs into the totals is. =SUM(A4:C4) lies in
// that row entirely and can't be cut, so G1 is reported. A whole column counted the totals before,
// too, and is not.
it.each([
  ['=SUMIF(A3:A4,"x",C3:C4)', '=SUMIF(A3,"x",C3)', []],
  ['=SUMPRODUCT((A3:A4="x")*C3:C4)/SUM(A3:A4)', '=SUMPRODUCT((A3="x")*C3)/SUM(A3)', []],
  ['=SUM(A3:A4,C3:C4)', '=SUM(A3:A4,C3)', []],
  ['=SUM(A4:C4)', '=SUM(A4:C4)', ['G1']],
  ['=SUM(C:C)', '=SUM(C:C)', []],
])('without some of its rows, people hear of what counts its totals now: %s', (formula, ended, told) => {
  const heard: string[] = [];
  ws.workbook.handlers = new kwe_CHandlersList();
  // The handlers are put in before the resize, since what is reported there can't be asked for
  // later.
  ws.workbook.handlers.add('formulaGrown', ({ range }: { range: Range }) => void heard.push(range.getName()));
  run(() => changeTable(ws, table(), { hasTotals: true }));
  run(() => ws.getRange2('G1')!.setValue(formula));
  run(() => resizeTable(ws, table(), new Range(1, 1, 2, 2)));
  expect([shownAt('G1'), heard]).toEqual([ended, told]);
  history.Undo();
  expect(shownAt('G1')).toBe(formula);
});

it.each([
  ['B2:C3', 'PartOfTable'],
  ['B2:C6', 'No'],
  ['B2:C7', 'PartOfTable'],
  ['C2:C8', 'PartOfTable'],
] as const)('its totals tear no wider table below it when it is to be %s', (cells, answer) => {
  run(() => changeTable(ws, table(), { hasTotals: true }));
  const check = (): number => checkTableSize(ws, table(), ws.getRange2(cells)!.bbox);
  // With no table below, each of these sizes is allowed, so the second answer is due to the wider
  // table B8:E9 alone. B2:C6 puts the totals in row 7, right above it; B2:C7 would put them in row
  // 8, into its header.
  expect(check()).toBe(c_oKweError.ID.No);
  run(() => void addTable(ws, new Range(1, 7, 4, 8), true, 'TableStyleMedium2'));
  expect(check()).toBe(c_oKweError.ID[answer]);
});

it('names the columns that it gets without a header', () => {
  run(() => changeTable(ws, table(), { hasHeader: false }));
  // Without a header the table begins at row 3. The new column has no cell that could show its
  // name, but formulas and the file still need one, so it is called Column1.
  run(() => resizeTable(ws, table(), new Range(1, 2, 3, 3)));
  expect(table().TableColumns.map(({ Name }) => Name)).toEqual(['Who', 'Sum', 'Column1']);
});

it('counts numbers in its totals, also when it gets another size', () => {
  run(() => changeTable(ws, table(), { hasTotals: true, altText: 'People' }));
  run(() => setTotal(ws, table(), 1, ETotalsRowFunction.totalrowfunctionCountNums));
  // The range ends at row 5, where the totals stand already. The column keeps function 102, which
  // counts numbers, and the text that describes the table is kept as well.
  run(() => resizeTable(ws, table(), new Range(1, 1, 3, 4)));
  expect([shownAt('C5'), shownAt('C6')]).toContain('=SUBTOTAL(102,Table1[Sum])');
  expect(savedPart(ws.workbook, 'xl/tables/table1.xml')).toContain('totalsRowFunction="countNums"');
  expect(table().altText).toBe('People');
  const { r1, c1, r2, c2 } = table().Ref!;
  // The table gets one more column but is given its own last row again, which is that of the
  // totals. It must not gain a further row from that.
  run(() => resizeTable(ws, table(), new Range(c1, r1, c2 + 1, r2)));
  expect(table().Ref!.r2).toBe(r2);
});

it('formulas of a table that name its columns alone follow them, also in new rows', () => {
  const formula = '[a]*2';
  const workbook = openXlsx({
    sheet: `<sheetData><row r="1"><c r="A1" t="str"><v>a</v></c><c r="B1" t="str"><v>b</v></c></row><row r="2"><c r="A2"><v>1</v></c><c r="B2"><f>${formula}</f><v>2</v></c></row><row r="3"><c r="A3"><f>SUBTOTAL(109,[a])</f><v>1</v></c></row></sheetData><tableParts><tablePart r:id="t"/></tableParts>`,
    sheetLinks: [['t', 'table', '../tables/table1.xml']],
    parts: {
      'xl/tables/table1.xml': `<table id="1" name="T" displayName="T" ref="A1:B3" totalsRowCount="1"><tableColumns count="2"><tableColumn id="1" name="a" totalsRowFunction="sum"/><tableColumn id="2" name="b"><calculatedColumnFormula>${formula}</calculatedColumnFormula></tableColumn></tableColumns></table>`,
    },
  });
  const ws = workbook.getWorksheet(0)!;
  setHistory(new SpreadsheetHistory(workbook));
  // A2 is changed so that the results show the formulas were worked out and not just read from the
  // file. The row inserted before the totals gets the column formula, though it names the column
  // without its table.
  ws.getRange2('A2')!.setValue('5');
  ws.insertRowsBefore(2, 1);
  fillInsertedRows(ws, new Range(0, 2, gc_nMaxCol0, 2));
  ws.getRange2('A3')!.setValue('7');
  // The first two lines are the headers. A column named without a row gives each formula the cell
  // of its own row, 5 * 2 and 7 * 2, while the total sums the whole column: 5 + 7 = 12.
  expect(dumpSheet(ws).slice(2)).toEqual([
    'A2 5',
    'B2 10 =T[a]*2',
    'A3 7',
    'B3 14 =T[a]*2',
    'A4 12 =SUBTOTAL(109,T[a])',
  ]);
});

it.each([
  ['Gain ($)', 'T[Gain ($)]'],
  ['Gain ($)', 'T[[Gain ($)]]'],
  ['Gain ', 'T[[Gain ]]'],
])('a total of the column "%s" stays a sum where its formula names it %s', (name, reference) => {
  const workbook = openXlsx({
    sheet: `<sheetData><row r="1"><c r="A1" t="str"><v>${name}</v></c></row><row r="2"><c r="A2"><v>1</v></c></row><row r="3"><c r="A3"><f>SUBTOTAL(109,${reference})</f><v>1</v></c></row></sheetData><tableParts><tablePart r:id="t"/></tableParts>`,
    sheetLinks: [['t', 'table', '../tables/table1.xml']],
    parts: {
      'xl/tables/table1.xml': `<table id="1" name="T" displayName="T" ref="A1:A3" totalsRowCount="1"><tableColumns count="1"><tableColumn id="1" name="${name}" totalsRowFunction="sum"/></tableColumns></table>`,
    },
  });
  // Names with brackets, a currency sign or a space at the end may be written in one or two pairs
  // of square brackets. If the total weren't recognized as the sum of its own column, it would be
  // saved as a custom formula instead.
  expect(savedPart(workbook, 'xl/tables/table1.xml')).toContain('totalsRowFunction="sum"');
});
