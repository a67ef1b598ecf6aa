/*
 * Runs the commands of a spreadsheet editor on small workbooks in memory and checks what they
 * leave in the cells, the merged areas, the filters and the undo history. A test typically fills a
 * sheet, gives it to apiOf, which hangs stubs for the screen onto the real prototype of the api,
 * calls a command and reads the sheet again. Refusals and warnings are caught by replacing a
 * callback such as allows or warnOfFormulas with one that collects. The culture and the formula
 * engine are state shared between tests, so tests that set them put them back with
 * setCurrentCultureInfo(1033) or setFormulaEngine(null).
 */
import { expect, it, onTestFinished } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import '../../common/index.ts';
import { WaitingChanges } from '../../common/api/WaitingChanges.ts';
import '../index.ts';
import { c_oKweFillType, c_oKweSeriesType } from '../../common/base/codes/cellFilling.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { c_oKweFormatPainterState } from '../../common/base/codes/formatPainter.ts';
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { align_Left, align_Right } from '../../common/base/codes/textFormatting.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { setCurrentCultureInfo } from '../../common/numbers/culture.ts';
import { kwe_CTextOptions } from '../../common/textImport/kwe_CTextOptions.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { readConditionalFormats } from '../binary/ruleItems.ts';
import type { Helper } from '../calculation/beside/Helper.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { copyBlock } from '../clipboard/CopiedBlock.ts';
import { pastedParts } from '../clipboard/pasteBlock.ts';
import { type SpreadsheetHistory, sheetHistory } from '../history/SpreadsheetHistory.ts';
import { headerPicturesOf } from '../pages/CLegacyDrawingHF.ts';
import { CSheetProtection } from '../protection/CSheetProtection.ts';
import { CProtectedRange, protectedRangesOf, withProtectedRanges } from '../protection/protectedRanges.ts';
import { addRule } from '../rules/editRules.ts';
import { ruleOfRequest } from '../rules/ruleRequest.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { CellXfs } from '../styles/CellXfs.ts';
import { AutoFilter } from '../tables/AutoFilter.ts';
import { Filters } from '../tables/columnFilters.ts';
import { contentOfColumn, filterColumn, filterOfValues, filtersOf, setFilter } from '../tables/filterRows.ts';
import { addTable } from '../tables/tableCommands.ts';
import { dumpSheet, makeList, makeWorkbook, reopen } from '../testing/workbooks.ts';
import { regionAround } from '../view/dataEdges.ts';
import { headingRows } from '../view/listHeadings.ts';
import { c_oKweFindLookIn, c_oKweSearchBy, kwe_CFindOptions } from '../workbook/findOptions.ts';
import { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';
import { SheetBrush } from './SheetBrush.ts';
import { type CellsKind, rangeToSort, sortGroups } from './sheetsApi.ts';

const { ZerosGone, FrmlThousands } = c_oKweError.ID;

it('reads numbers and dates as the person writes them', () => {
  // The locale is set through the prototype because it belongs to no single editor: it changes the
  // culture for whatever runs in this process.
  kwe_spreadsheet_api.prototype.kwe_setLocale('de');
  const { ws } = makeWorkbook({ A1: '31,4159', A2: '31.12.2024' });
  // A date is stored as a count of days. 1 January 2024 is 45,292, and the last day of that leap
  // year comes 365 days later, at 45,657. The other cell shows that the comma was read as the
  // decimal sign.
  expect([0, 1].map((row) => ws.getRange3(row, 0, row, 0).ofFirstCell((cell) => cell.getNumberValue()))).toEqual([
    31.4159, 45_657,
  ]);
  // Without this, the tests that follow would go on reading a comma as the decimal sign and days
  // before months.
  setCurrentCultureInfo(1033);
});

/**
 * Several tests share this list. Column C and row 5 are free, so the list A1:B4 has an edge on
 * both sides, and D9 lies apart from it to show that far cells are not drawn in.
 */
const cells = { A1: 'Name', B1: 'Kind', A2: 'fig', B2: 'x', A3: 'pear', B3: 'y', A4: 'kiwi', B4: 'x', D9: 'far' };

it('takes of whole columns the rows that have something', () => {
  const { ws } = makeWorkbook(cells);
  // Both columns are selected down to the last row of the sheet, but the area ends with row 4. D9
  // does not stretch it to row 9, as it lies outside the selected columns.
  expect(rangeToSort(ws, new Range(0, 0, 1, gc_nMaxRow0)).getName()).toBe('A1:B4');
});

/**
 * The gap leaves row 5 free and goes on in rows 6 and 7, with C6 filling a third column. The total
 * stands in row 9 behind another free row, and its formula counts rows 2 to 7, which marks it as
 * no entry of the list.
 */
const [gap, total] = [
  { A6: 'fig', B6: 'x', C6: '2', A7: 'kiwi' },
  { A9: 'Total', B9: '=COUNTA(B2:B7)' },
];
// One selected column grows by its neighbours, so A alone becomes A1:C7 because of C6. Two
// selected columns stay as they are unless the third argument asks for the others too. Rows behind
// the free row 5 belong to the area, but the total in row 9 does not, even where the whole column
// is selected.
it.each<[string, Record<string, string>, boolean | undefined, string]>([
  ['A1:A1048576', gap, undefined, 'A1:C7'],
  ['A2:A6', gap, undefined, 'A2:C6'],
  ['A1:A1048576', { ...gap, ...total }, undefined, 'A1:C7'],
  ['A1:B7', gap, undefined, 'A1:B7'],
  ['A1:B7', gap, true, 'A1:C7'],
])('sorts what is selected, also behind free rows: %s', (selected, more, isWithOthers, expected) => {
  const { ws } = makeWorkbook({ ...cells, ...more });
  startCalculation();
  expect(rangeToSort(ws, ws.getRange2(selected)!.bbox, isWithOthers).getName()).toBe(expected);
  setFormulaEngine(null);
});

/**
 * The amounts fall as the letters do, from f with 6 down to a with 1 once the next constant adds
 * its rows. Sorting by name upwards therefore turns the entries round, and a row that stays in its
 * place is easy to see in the result.
 */
const sixRows = { A1: 'Name', B1: 'Net', A2: 'f', B2: '6', A3: 'e', B3: '5', A4: 'd', B4: '4', A5: 'c', B5: '3' };
const amounts = { ...sixRows, A6: 'b', B6: '2', A7: 'a', B7: '1' };

// The last item of each case is column A after sorting upwards by name. Rows that sum up, open or
// head a group keep their places, and entries are sorted between them. An opening is known by the
// formulas that run on from it (C3 adds to C2). A typed total is known by its value: 6+5+4+3+2+1
// is 21. Sums whose details lie further below the list are ordinary entries, so b and a do change
// places there.
it.each<[string, Record<string, string>, string]>([
  ['a total above', { ...amounts, A2: 'All', B2: '=SUM(B3:B7)' }, 'Name,All,a,b,c,d,e'],
  ['an opening', { ...amounts, B2: '', C2: '9', C3: '=C2+B3', C4: '=C3+B4', C5: '=C4+B5' }, 'Name,f,a,b,c,d,e'],
  ['a total as a number', { ...amounts, C2: 'x', C7: 'y', A8: 'All', B8: '21' }, 'Name,a,b,c,d,e,f,All'],
  [
    'totals of groups',
    { ...amounts, A4: 'Sum', B4: '=SUM(B2:B3)', A7: 'Sum', B7: '=SUM(B5:B6)' },
    'Name,e,f,Sum,b,c,Sum',
  ],
  [
    'a total that names the amounts alone',
    { ...amounts, B3: '', A4: 'Sum', B4: '=SUM(B2:B2)', A7: 'Sum', B7: '=SUM(B5:B6)' },
    'Name,e,f,Sum,b,c,Sum',
  ],
  [
    'nothing of what has its details further below',
    {
      A1: 'Name',
      B1: 'Net',
      A2: 'b',
      B2: '=SUM(B6:B7)',
      A3: 'a',
      B3: '=SUM(B7:B8)',
      B6: '1',
      B7: '2',
      A8: 'x',
      B8: '3',
    },
    'Name,a,b,,,,,x',
  ],
  [
    'names of columns before the second group',
    { ...amounts, A4: 'Sum', B4: '=SUM(B2:B3)', A5: 'Costs', B5: 'Net', A8: 'Sum', B8: '=SUM(B6:B7)' },
    'Name,e,f,Sum,Costs,a,b,Sum',
  ],
  [
    'titles of groups',
    {
      ...amounts,
      A2: 'Tools',
      B2: '',
      A5: 'Sum',
      B5: '=SUM(B3:B4)',
      A6: 'Nails',
      B6: '',
      A8: 'Sum',
      B8: '=SUM(B7:B7)',
    },
    'Name,Tools,d,e,Sum,Nails,a,Sum',
  ],
])('sorts the entries of a list, and leaves where it is: %s', (_what, entries, expected) => {
  startCalculation();
  const { ws } = makeWorkbook(entries);
  // The start is the single cell A5, from which the area grows to the list around it. This also
  // has to work where A5 is itself a total, a title or a repeated heading.
  const area = rangeToSort(ws, new Range(0, 4, 0, 4));
  // sortGroups moves every row it is given that is no fixed one, so the headings have to be cut
  // off first. Otherwise "Name" would be sorted in between the letters.
  area.r1 += headingRows(ws, area);
  sortGroups(ws, area, [{ index: 0, type: c_oKweSortOptions.Ascending }]);
  // Rows without a name count too and give an empty text, which is where the run of commas in one
  // of the expected results comes from.
  const names = Array.from({ length: ws.getRowsCount() }, (_, row) => ws.getCell3(row, 0).getValue());
  expect(names.join()).toBe(expected);
  setFormulaEngine(null);
});

// In the first case the order becomes Ann 3, Ben 2, Cid without a number. Ann then stands in B2,
// above the summed B3:B5, and an unchanged formula would give 2 instead of 5. In the second case
// Cid's 1 moves down to B4, below the summed B2:B3, which would leave 4.
it.each([
  ['Cid,,fish;Ben,2,meat;Ann,3,fish;;Sum,=SUM(B3:B5)', 'B6'],
  ['Cid,1,fish;Ben,4,meat;Ann,,fish;Sum,=SUM(B2:B3)', 'B5'],
])('sorts entries without a number into what a total adds: %s', (entries, place) => {
  startCalculation();
  const ws = makeList(`Name,Persons,Menu;${entries}`);
  ws.getRange2('B2:B6')!.setNumFormat('0.00');
  const formula = ws.getRange2(place)!.getValueForEdit();
  // The moved rows and the widened formula have to be one step, so that the single undo below
  // brings back the very text that the formula had before.
  sheetHistory().StartTransaction();
  sortGroups(ws, new Range(0, 1, 2, 3), [{ index: 0, type: c_oKweSortOptions.Ascending }]);
  sheetHistory().EndTransaction();
  expect(ws.getRange2(place)!.getValue()).toBe('5.00');
  sheetHistory().Undo();
  expect(ws.getRange2(place)!.getValueForEdit()).toBe(formula);
  setFormulaEngine(null);
});

it('sorts all columns of a filter, also those behind an empty one', () => {
  const { ws } = makeWorkbook({ ...cells, D1: 'Price', D2: '3', D4: '1' });
  // Column C is empty, so from A1 alone the area would end at column B. The filter reaches from A
  // to D, and its range decides, so that its rows are not torn.
  ws.AutoFilter = Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 3, 3) });
  expect(rangeToSort(ws, new Range(0, 0, 0, 0)).getName()).toBe('A1:D4');
});

// The selected ranges overlap in A2. For rows they come down to rows 1 to 3: deleting leaves row
// 4, and inserting puts two free rows above row 1 and one above row 3, not the six that the four
// ranges add up to. Deleting cells upwards takes A1 to A3 and C1 and C3, so a4 rises to the top
// beside b1 and c2.
it.each<[CellsKind, boolean, string]>([
  ['rows', false, 'a4 b4 c4'],
  ['rows', true, ',,a1 b1 c1,a2 b2 c2,,a3 b3 c3,a4 b4 c4'],
  ['columns', false, 'b1,b2,b3,b4'],
  ['vertical', false, 'a4 b1 c2,b2 c4,b3,b4'],
  ['horizontal', false, 'b1,b2 c2,b3,a4 b4 c4'],
])('shifts %s for all selected ranges, each cell once (inserted: %s)', (kind, isInsert, expected) => {
  // Each cell holds its own address in small letters, so the result tells where every cell has
  // come from.
  const names = ['A', 'B', 'C'].flatMap((col) => [1, 2, 3, 4].map((row) => `${col}${row}`));
  const { ws } = makeWorkbook(Object.fromEntries(names.map((name) => [name, name.toLowerCase()])));
  ws.selectionRange.ranges = ['A1:A2', 'C3', 'A2:A3', 'C1'].map((name) => ws.getRange2(name)!.bbox.clone());
  const view = { sheet: ws, allows: (error: number) => error === 0, edit: (action: () => void) => action() };
  const waitingChanges = new WaitingChanges(() => {});
  const own = { view, canEdit: () => true, waitingChanges };
  // The object gets the prototype without running the constructor. The commands are thus the real
  // ones, and what they reach through the instance is just what is assigned here.
  const api = Object.assign(Object.create(kwe_spreadsheet_api.prototype), own);
  (api as kwe_spreadsheet_api).shiftSelected(kind, isInsert);
  // An empty text is turned into an empty array, which flatMap drops. A row is thus read as its
  // filled cells from left to right, without telling in which column they stand.
  const rows = Array.from({ length: ws.getRowsCount() }, (_, row) =>
    [0, 1, 2].flatMap((col) => ws.getCell3(row, col).getValue() || []).join(' '),
  );
  // Rows that were emptied at the end may still be counted, so trailing commas are cut off.
  // Leading ones stay, as they are the inserted rows.
  expect(rows.join().replace(/,+$/, '')).toBe(expected);
});

it('tells which cells of a table can be deleted or inserted', () => {
  const { ws } = makeWorkbook({ A1: 'Who', B1: 'Sum', A2: 'me', B2: '1', A3: 'you', B3: '5' });
  addTable(ws, new Range(0, 0, 1, 2), true, 'TableStyleMedium2');
  // The one selected cell is A2, inside the table. Shifting single cells there would tear the rows
  // or columns of the table apart, so whole rows and columns are what remains possible, for both
  // deleting and inserting.
  ws.selectionRange.ranges = [new Range(0, 1, 0, 1)];
  const api = Object.assign(Object.create(kwe_spreadsheet_api.prototype), { view: { sheet: ws } });
  const possible = (isInsert: boolean): CellsKind[] =>
    (['rows', 'columns', 'vertical', 'horizontal'] as const).filter((kind) => api.kwe_canShiftCells(kind, isInsert));
  expect([possible(false), possible(true)]).toEqual([
    ['rows', 'columns'],
    ['rows', 'columns'],
  ]);
});

/** An editor without a screen. */
function apiOf(ws: Worksheet, history: SpreadsheetHistory): kwe_spreadsheet_api {
  // Each edit is one point of the history, so a single Undo takes a whole command back. The result
  // tells whether the index of the history has moved, which lets a command know if there is
  // something to take back at all.
  const edit = (action: () => void): boolean => {
    const before = history.Index;
    history.Create_NewPoint();
    history.StartTransaction();
    action();
    history.EndTransaction();
    return history.Index !== before;
  };
  const fillButton = {
    isShown: false,
    show(isShown: boolean) {
      this.isShown = isShown;
    },
  };
  // The selected range is read once, when apiOf is called. A test that replaces the selection
  // afterwards, or needs another one than the last, has to set view.selectedRange itself.
  const view = {
    sheet: ws,
    selectedRange: ws.selectionRange.ranges.at(-1),
    // Code 0 stands for no error and passes. Any other code refuses the command without a trace,
    // so tests that care about refusals put a collecting function here.
    allows: (error: number) => error === 0,
    edit,
    fitColumns() {},
    fitRows() {},
    select() {},
    fillButton,
    objectRender: { isActive: false },
    // No pane means that no cell counts as being in sight. The test about replaced cells out of
    // sight supplies a pane of its own.
    panes: () => [],
  };
  const corrections = { switches: { newRows: true } };
  const [canEdit, takeTyped] = [() => true, () => true];
  const waitingChanges = new WaitingChanges(() => {});
  const own = { view, corrections, canEdit, takeTyped, waitingChanges, Undo: () => history.Undo() };
  // Own properties hide those of the prototype. That is how Undo, canEdit and takeTyped are
  // replaced here while the commands that call them stay real.
  return Object.assign(Object.create(kwe_spreadsheet_api.prototype), own);
}

it('goes on with what was still on its way into the cells', () => {
  const { ws, history } = makeWorkbook({ A1: '1' });
  const api = apiOf(ws, history);
  // Stands for an entry still being typed: the 7 reaches A1 only when the command asks for it. If
  // fillCells read its source before asking, A3 would get the old 1.
  api.takeTyped = () => {
    ws.getRange2('A1')!.setValue('7');
    return true;
  };
  api.fillCells(new Range(0, 0, 0, 0), { isVertical: true, index: 3 }, false);
  expect(ws.getRange2('A3')!.getValue()).toBe('7');
});

// Rows count as new if they lie below everything the sheet held before. B4 makes row 4 an old one,
// though A4 is empty, so of A2:B5 only row 5 is new, and of A2:B4 none is.
it.each([
  ['A2:B5', 'A5:B5'],
  ['A5:B6', 'A5:B6'],
  ['A2:B4', undefined],
])('knows which rows are new where %s are filled', (filled, expected) => {
  const { ws, history } = makeWorkbook({ A1: '1', A2: '2', A3: '3', B4: '4' });
  const api = apiOf(ws, history);
  // The action does nothing, so what filledCells holds comes from the given range and the earlier
  // content of the sheet alone.
  api.changeEntries(ws, [ws.getRange2(filled)!.bbox], () => {});
  expect(api.filledCells?.range.getName()).toBe(expected);
});

// A selection down to the end of the sheet is cut at the last row with content, which may be in
// any column: D3 makes it three rows. A selection with an end of its own, such as A2:B4, is joined
// in full though its cells are empty.
it.each([
  ['A:B', { A1: 'x', D3: 'y' }, 'A1:B1 A2:B2 A3:B3'],
  ['A2:B1048576', { A1: 'x', D3: 'y' }, 'A2:B2 A3:B3'],
  ['A2:B4', { A1: 'x' }, 'A2:B2 A3:B3 A4:B4'],
  // Nothing tells how many rows are meant.
  ['A:B', {}, ''],
  ['A2:B1048576', { A1: 'x' }, ''],
])('joins the cells of each row in %s as far as there are some', (selected, filled, expected) => {
  const { ws, history } = makeWorkbook(filled);
  // Other programs write cells with a format alone down to the end.
  ws.getRange2('C1048576')!.setNumFormat('0.00');
  ws.selectionRange.ranges = [ws.getRange2(selected)!.bbox.clone()];
  apiOf(ws, history).kwe_mergeCells({ isAcross: true });
  const joined = (): string =>
    ws.mergeManager
      .getAll()
      .map(({ bbox }) => bbox.getName())
      .join(' ');
  expect(joined()).toBe(expected);
  // All joined rows are a single step of the history, as one Undo separates them again. Where
  // nothing was joined, there is no step of the command to take back.
  if (expected) history.Undo();
  expect(joined()).toBe('');
});

it('deletes of a whole sheet also what was still on its way into it', () => {
  const { ws, history } = makeWorkbook({ A1: '1' });
  ws.selectionRange.ranges = [new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0)];
  const api = apiOf(ws, history);
  // The first function writes A9 later. The command has to let that happen before it deletes,
  // since a 7 that arrived afterwards would stand in a sheet that was meant to be empty.
  api.waitingChanges.add(
    () => ws.getRange2('A9')!.setValue('7'),
    () => {},
  );
  api.kwe_deleteCells('rows');
  expect(ws.getRange2('A1:A9')!.hasContent()).toBe(false);
});

// The merged area is C5:D6. Deleting C3 alone would lift column C and leave D, so it is refused,
// whereas C3:D3 or the whole row moves both columns up by one. Column E touches nothing of it. To
// the side the same holds for rows: B5 would push row 5 without row 6, but B5:B6 moves the area to
// D5:E6. Null marks a refusal.
it.each<[string, CellsKind, boolean, string | null]>([
  ['C3', 'vertical', false, null],
  ['D3', 'vertical', true, null],
  ['C3:D3', 'vertical', false, 'C4:D5'],
  ['C3', 'rows', false, 'C4:D5'],
  ['E3', 'vertical', false, 'C5:D6'],
  ['B5', 'horizontal', true, null],
  ['B5:B6', 'horizontal', true, 'D5:E6'],
])('tears no merged cells apart: %s, %s, inserted: %s', (selected, kind, isInsert, expected) => {
  const { ws, history } = makeWorkbook({ C5: 'x', E9: 'y' });
  ws.getRange2('C5:D6')!.merge();
  ws.selectionRange.ranges = [ws.getRange2(selected)!.bbox.clone()];
  const api = apiOf(ws, history);
  const refused: number[] = [];
  // push returns the new length, which is at least 1, so its negation is false. The expression
  // thus notes the code and refuses in one go.
  Object.assign(api.view, { allows: (error: number) => error === 0 || !refused.push(error) });
  if (isInsert) api.kwe_insertCells(kind);
  else api.kwe_deleteCells(kind);
  expect(refused).toEqual(expected ? [] : [c_oKweError.ID.PastInMergeAreaError]);
  expect(ws.mergeManager.getAll().map(({ bbox }) => bbox.getName())).toEqual([expected ?? 'C5:D6']);
});

// The whole of row 3 is selected, and it runs through the middle of A2:A4. One copied cell can
// fill the row beside the heading, and B3 gets the x. Two copied cells form a block that begins in
// A3, inside the merged area, so this paste is refused and B3 keeps its old text.
it.each([
  ['A9', [], 'x'],
  ['A9:B9', [c_oKweError.ID.PastInMergeAreaError], 'old'],
])('pastes %s into a whole row beside a merged heading, unless that would be torn', (copied, expected, text) => {
  const { ws, history } = makeWorkbook({ A2: 'group', B3: 'old', A9: 'x', B9: 'y' });
  ws.getRange2('A2:A4')!.merge();
  const api = apiOf(ws, history);
  const refused: number[] = [];
  const allows = (error: number): boolean => error === 0 || !refused.push(error);
  const selectedRange = ws.getRange2('3:3')!.bbox;
  Object.assign(api.view, { selectedRange, allows, objectRender: { keepSizes() {} }, fitCells() {} });
  // Pasting has two stages: the first call works out what goes where, and put writes it. There may
  // be nothing to put, hence the optional call.
  api.pasteOfBlock(copyBlock(ws, ws.getRange2(copied)!.bbox), pastedParts.everything)?.put();
  expect(refused).toEqual(expected);
  expect(['A2', 'A3', 'B3'].map((name) => ws.getRange2(name)!.getValue())).toEqual(['group', '', text]);
  expect(ws.mergeManager.getAll().map(({ bbox }) => bbox.getName())).toEqual(['A2:A4']);
});

it('pastes a text as its column goes on, and days alike on both sides of filtered rows', () => {
  // The apostrophes keep the zips as texts, one of them with a leading zero. A number pasted below
  // them has to become a text as well, or the column would hold two kinds of values.
  const { ws, history } = makeWorkbook({ A1: 'Zip', A2: "'01067", A3: "'10115", D1: 'Day', D2: 'a', D3: 'b', D4: 'a' });
  setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(3, 0, 3, 3) }));
  // The column is counted from the first one of the filter, so 0 is column D here. With "a"
  // chosen, row 3 is hidden.
  filterColumn(ws, filtersOf(ws)[0]!, 0, Object.assign(new Filters(), { Values: ['a'] }));
  const api = apiOf(ws, history);
  const paste = (place: string, text: string): void => {
    const [selectedRange, objectRender] = [ws.getRange2(place)!.bbox, { keepSizes() {} }];
    Object.assign(api.view, { selectedRange, objectRender, fitCells() {} });
    api.pasteOfText(text)!.put();
  };
  paste('A4', '20095');
  expect(ws.getRange2('A4')!.getValueForEdit()).toBe("'20095");
  // Two lines go into the two visible rows, E2 and E4, and E3 stays empty. The second date can
  // only have its day first, as there is no month 25, so the first one is read the same way: 1/2
  // is the first of February, shown as 2/1/2026.
  paste('E2', '1/2/2026\n25/2/2026');
  expect(['E2', 'E3', 'E4'].map((place) => ws.getRange2(place)!.getValue())).toEqual(['2/1/2026', '', '2/25/2026']);
});

// Each case pastes a harmless text and then a telling one, and exactly one notice is expected. In
// "2001.10" the last zero is lost once it becomes the number 2001.1, whereas 1.5 loses nothing. In
// the second culture 1,125 is a number within a formula, but 1.125 is not, so that cell stays a
// text.
it.each([
  ['code that has lost its last zero', 1033, ZerosGone, ['1998.12.3\n1.5\n1', '1998.12.3\n2001.10\n1'], '2001.1'],
  ['formula that is a text for the points in it', 1031, FrmlThousands, ['1\n=2*1,125', '1\n=2*1.125'], '=2*1.125'],
])('tells people of a pasted %s', (_what, region, error, texts, left) => {
  startCalculation();
  setCurrentCultureInfo(region);
  // Runs even if an expectation fails, so a broken case cannot leave its culture to the next one.
  onTestFinished(() => void setCurrentCultureInfo(1033));
  const { ws, history } = makeWorkbook({});
  const refused: number[] = [];
  // This callback only tells people something: the paste is carried out all the same, as the value
  // read from A2 shows.
  const api = Object.assign(apiOf(ws, history), { onRefusal: (error: number) => void refused.push(error) });
  const selectedRange = ws.getRange2('A1')!.bbox;
  Object.assign(api.view, { selectedRange, objectRender: { keepSizes() {} }, fitCells() {} });
  for (const text of texts) api.pasteOfText(text)!.put();
  expect([refused, ws.getRange2('A2')!.getValue()]).toEqual([[error], left]);
});

// The rule covers A1:B4. Numbers pasted directly below continue the list, and the range grows to
// B6. Each column is judged for itself, so beside the word in A5 only B5 is taken in. A free row 5
// ends the list, and what is pasted in row 6 gets no rule.
it.each([
  ['measures go on under the rule of their list', 'A5', '7\t8\n9\t1', 'A1:B6'],
  ['words are no measures', 'A5', 'x\t8', 'A1:B4,B5'],
  ['cells further below are on their own', 'A6', '7\t8', 'A1:B4'],
])('colors what is pasted below a list: %s', (_name, place, text, expected) => {
  startCalculation();
  const { ws, history } = makeWorkbook({ A1: '1', B1: '1', A2: '2', B2: '2', A3: '3', B3: '3', A4: '4', B4: '4' });
  const rule = { kind: 'formula', formula: '=A1>5', fill: 1, font: null } as const;
  addRule(ws, [ws.getRange2('A1:B4')!.bbox], ruleOfRequest(ws.workbook, rule, 'A1'));
  const api = apiOf(ws, history);
  const selectedRange = ws.getRange2(place)!.bbox;
  Object.assign(api.view, { selectedRange, objectRender: { keepSizes() {} }, fitCells() {} });
  api.pasteOfText(text)!.put();
  const ranges = readConditionalFormats(ws).flatMap((one) => one.ranges.map((range) => range.getName()));
  expect(ranges.join()).toBe(expected);
});

// A warning is due for filled cells that get replaced where the person cannot see them. E2 lies to
// the right of the pane, and B2 lies within it but in a hidden column. If a filled cell such as C2
// is in sight, the person already sees that something is replaced, and if the whole target is
// selected, it was chosen. In both cases nothing is told.
it.each([
  ['free in sight', {}, 'A1', ['E2']],
  ['free but for a hidden column', { B2: 'old' }, 'A1', ['B2', 'E2']],
  ['filled in sight, too', { C2: 'old' }, 'A1', []],
  ['selected', {}, 'A1:F2', []],
])('tells people what a paste replaces out of sight where its place is %s', (_what, more, selected, expected) => {
  startCalculation();
  const { ws, history } = makeWorkbook({ E2: '=1+1', F2: '3', ...more });
  ws.setColHidden(true, 1, 1);
  const told: string[] = [];
  const warnOfFormulas = (_error: number, cells: readonly { range: Range }[]): void =>
    void told.push(...cells.map(({ range }) => range.getName()));
  const api = Object.assign(apiOf(ws, history), { warnOfFormulas });
  const selectedRange = ws.getRange2(selected)!.bbox;
  // The visible part ends with column C, so of the six pasted columns D to F are out of sight.
  const panes = (): object[] => [{ cells: ws.getRange2('A1:C9')!.bbox }];
  Object.assign(api.view, { selectedRange, panes, objectRender: { keepSizes() {} }, fitCells() {} });
  // The last value equals the 3 that F2 already holds. F2 is out of sight as well, but nothing is
  // lost there, which is why it is missing from every expected list.
  api.pasteOfText('1\t2\t3\t4\t5\t6\n1\t2\t3\t4\t5\t3')!.put();
  expect(told).toEqual(expected);
});

it('keeps what is left of a replaced text as a text where it may be a name, but not in a cell of days', async () => {
  // Rows get the height of their texts.
  await useFontPack();
  const { ws, history } = makeWorkbook({ A1: 'No. 12/1', A2: 'No. 007', A3: 'No. 12/1' });
  ws.getRange2('A3')!.setNumFormat('m/d/yyyy');
  const api = apiOf(ws, history);
  Object.assign(api, { workbook: ws.workbook, sendEvent() {} });
  api.kwe_replaceText({ Text: 'No. ' }, '', true);
  const typeOf = (place: string): number => ws.getRange2(place)!.ofFirstCell((cell) => cell.getType());
  // What remains is "12/1", "007" and "12/1". Typed by hand, the first would turn into a day and
  // the second would lose its zeros, so both stay texts. A3 has a date format, which says that a
  // day is meant there, and it becomes a number.
  expect(['A1', 'A2', 'A3'].map(typeOf)).toEqual([CellValueType.String, CellValueType.String, CellValueType.Number]);
});

it('puts a word of another program into joined cells, which stay joined', () => {
  const { ws, history } = makeWorkbook({ B1: 'old' });
  ws.getRange2('B1:D1')!.merge();
  const api = apiOf(ws, history);
  const objectRender = { keepSizes() {}, replaceDrawings() {} };
  Object.assign(api.view, { selectedRange: ws.getRange2('B1:D1')!.bbox, objectRender, fitCells() {} });
  // These positions count from the corner of what is pasted, not from A1: the word at 0, 0 arrives
  // in B1. It is one cell wide while its place is three, which must not split the joined cells.
  const place = { row: 0, col: 0, rows: 1, cols: 1 };
  const word = { ...place, text: 'new', value: null, xfs: new CellXfs(), pieces: null, link: null, pictures: [] };
  api.pasteOfHtml([word], true, {})!.put();
  expect(ws.getRange2('B1')!.getValue()).toBe('new');
  expect(ws.mergeManager.getAll().map(({ bbox }) => bbox.getName())).toEqual(['B1:D1']);
});

// The expected values are rows 1, 2, 5 and 10,000 of column C. A single cell or the bold column B
// gives its look to all of them. Column A is bold in its first row alone, so just row 1 of C
// becomes bold. With the filter, row 2 is hidden and keeps its look, while rows below the filtered
// list are painted.
it.each([
  ['A1', 'C:D', false, [true, true, true, true]],
  ['A1', 'A:XFD', false, [true, true, true, true]],
  ['A1', 'C:D', true, [true, false, true, true]],
  // Each row of a column that has four is there once.
  ['A:A', 'C:C', false, [true, false, false, false]],
  ['B:B', 'C:C', false, [true, true, true, true]],
])('paints the look of %s over %s, but for rows that a filter hides: %s', (from, to, isFiltered, expected) => {
  const { ws, history } = makeWorkbook({ A1: 'Name', A2: 'y', A4: 'x' });
  if (isFiltered) {
    setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 0, 3) }));
    filterColumn(ws, filtersOf(ws)[0]!, 0, Object.assign(new Filters(), { Values: ['x'] }));
  }
  for (const bold of ['A1', 'B:B']) ws.getRange2(bold)!.setBold(true);
  const api = apiOf(ws, history);
  Object.assign(api, { sendEvent() {}, kwe_registerCallback() {} });
  const select = (name: string): void => {
    const range = name === 'A:XFD' ? new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0) : ws.getRange2(name)!.bbox.clone();
    ws.selectionRange.ranges = [range];
    const objectRender = { keepSizes() {}, controller: { getFormatPainterData: () => null } };
    Object.assign(api.view, { selectedRange: range, objectRender, fitCells() {} });
  };
  const brush = new SheetBrush(api);
  select(from);
  // The look is taken from what is selected at this moment. The other selection must therefore
  // come afterwards, and paintCells last.
  brush.setPainter(c_oKweFormatPainterState.kOn);
  select(to);
  brush.paintCells();
  // Row 10,000 is far below the data, so it proves that the look reaches the whole column and not
  // just the filled rows.
  const isBold = (): boolean[] => [0, 1, 4, 9999].map((row) => ws.getCellFormat(row, 2)?.font?.b === true);
  expect(isBold()).toEqual(expected);
  // The look of a whole sheet is also one step: after one Undo none of the four rows is bold any
  // more.
  history.Undo();
  expect(isBold()).toEqual([false, false, false, false]);
});

it('moves no part of filtered rows, and copies a total of them as its value', () => {
  startCalculation();
  const { ws, history } = makeWorkbook({
    A1: 'k',
    A2: 'a',
    A3: 'b',
    A4: 'a',
    B2: '1',
    B3: '2',
    B4: '4',
    B5: '=SUM(B2:B4)',
  });
  setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 1, 3) }));
  filterColumn(ws, filtersOf(ws)[0]!, 0, Object.assign(new Filters(), { Values: ['a'] }));
  const api = apiOf(ws, history);
  const refused: number[] = [];
  const allows = (error: number): boolean => error === 0 || !refused.push(error);
  Object.assign(api.view, { allows, fitCells() {}, objectRender: { keepSizes() {} } });
  // The source is A2:B5, whose row 3 the filter hides, and the target is A6:B9 directly below.
  const [from, to] = [new Range(0, 1, 1, 4), new Range(0, 5, 1, 8)];
  const cells = (): string[] => dumpSheet(ws).filter((line) => /^B\d/.test(line));
  const before = cells();
  api.moveCells({ sheet: ws, range: from }, to, false);
  expect([refused, cells()]).toEqual([[c_oKweError.ID.MovedAmongHidden], before]);
  // The last argument makes it a copy, which is allowed where moving was not. Only rows 2, 4 and 5
  // are taken and put without gaps into rows 6 to 8. The total arrives as 7, the sum with the
  // hidden 2, because a copied formula would refer to other cells.
  api.moveCells({ sheet: ws, range: from }, to, true);
  expect(cells()).toEqual([...before, 'B6 1', 'B7 4', 'B8 7']);
  history.Undo();
  expect(cells()).toEqual(before);
  // The total may still be on its way.
  const { dependencyFormulas } = ws.workbook;
  // A helper that is not there yet, and a promise that never settles: a calculation handed over to
  // them stays open, so the total can be caught while it is still on its way.
  const helper = { isThere: false, begin: () => undefined, giveBack: () => [] } as unknown as Helper;
  dependencyFormulas.shareTime(() => helper, new Promise(() => undefined));
  // B3 changes from 2 to 9, so the total has to become 1 + 9 + 4 = 14. Unlocking below starts the
  // calculation that then stays open.
  ws._getCell(2, 1, (cell) => cell.setValueNumberInternal(9));
  dependencyFormulas.lockRecal();
  dependencyFormulas.unlockRecal(true);
  expect(dependencyFormulas.isCalculating).toBe(true);
  api.moveCells({ sheet: ws, range: from }, to, true);
  // The copy must wait for the total or finish it. Taking the value as it stood would put the old
  // 7 into B8.
  expect(cells().slice(-3)).toEqual(['B6 1', 'B7 4', 'B8 14']);
  setFormulaEngine(null);
});

it('names the formulas of other sheets that deleted cells were for', () => {
  startCalculation();
  const { ws, workbook, history } = makeWorkbook({ A1: '1', B1: '=A1' });
  workbook.createWorksheet().getRange2('C3')!.setValue(`=${ws.getName()}!A1`);
  const warned: string[] = [];
  const warnOfFormulas: kwe_spreadsheet_api['warnOfFormulas'] = (_error, cells) =>
    void warned.push(...cells.map(({ range }) => range.getName()));
  const api = Object.assign(apiOf(ws, history), { workbook, warnOfFormulas });
  // B1 on the same sheet reads the deleted cell as well, but is not named: its loss is in front of
  // the person. The warning is for the formula in C3 of the other sheet, where nobody is looking.
  api.removeCells(() => ws.removeCols(0, 0), ws);
  setFormulaEngine(null);
  expect(warned).toEqual(['C3']);
});

it.each([
  ['A1', ['C1', 'C2']],
  ['A3', ['C2']],
  // Nothing leaves what is read, though that goes on below.
  ['A5', []],
])('names the formulas over several sheets when rows come to one of these at %s', (place, expected) => {
  startCalculation();
  const { ws, workbook, history } = makeWorkbook({ A2: '1', A3: '2', A4: '3' });
  workbook.createWorksheet(null, 'Last').getRange2('A2')!.setValue('5');
  const all = workbook.createWorksheet(null, 'All');
  // These sums run over a span of sheets, of which only one gets the new row. A row at 1 moves the
  // first sheet's A2 out of C1 and its A4 out of C2. A row at 3 pushes just A4 out, to A5. C3
  // reads the whole column and C5 goes down to row 9, so they lose nothing, and C4 reads another
  // sheet altogether.
  for (const [cell, text] of Object.entries({ C1: 'A2', C2: 'A2:A4', C3: 'A:A', C5: 'A2:A9' }))
    all.getRange2(cell)!.setValue(`=SUM(${ws.getName()}:Last!${text})`);
  all.getRange2('C4')!.setValue('=Last!A2');
  const warned: string[] = [];
  const warnOfFormulas: kwe_spreadsheet_api['warnOfFormulas'] = (_error, cells) =>
    void warned.push(...cells.map(({ range }) => range.getName()));
  const api = Object.assign(apiOf(ws, history), { workbook, warnOfFormulas });
  ws.selectionRange.assign2(ws.getRange2(place)!.bbox);
  api.shiftSelected('rows', true);
  setFormulaEngine(null);
  expect(warned).toEqual(expected);
  // The reference stays as it was, since one address has to serve all sheets of the span and the
  // others have not moved. That is why a warning is needed at all.
  expect(all.getCell3(0, 2).ofFirstCell((cell) => cell.getFormula())).toBe(`SUM(${ws.getName()}:Last!A2)`);
});

it.each([
  ['columns', 'B1', true, ['F2', 'F3', 'F4', 'F5']],
  ['columns', 'C1', true, ['F3', 'F5']],
  ['columns', 'B1', false, ['F2', 'F3', 'F4', 'F5']],
  ['columns', 'C1', false, ['F3', 'F5']],
  // The first column moves with what is counted from it, and nobody counts as far as the last one.
  ['columns', 'A1', true, []],
  ['columns', 'D1', true, []],
  ['columns', 'D1 B1', false, ['F2', 'F3', 'F4', 'F5']],
  // Without the first one, all are counted from the next; without any, there is an error.
  ['columns', 'A1', false, ['F2', 'F3', 'F4', 'F5']],
  ['columns', 'A1:D1', false, []],
  ['rows', 'A2', true, ['F6']],
  ['rows', 'A3', true, []],
] as const)('names the formulas that count %s when some at %s come (%s) or go', (kind, places, isInsert, expected) => {
  startCalculation();
  const { ws, workbook, history } = makeWorkbook({ A1: '007', B1: 'Ann', C1: 'IT', D1: '12', A2: '2' });
  const other = workbook.createWorksheet(null, 'Other');
  const list = `${ws.getName()}!$A:$D`;
  // The 2 and 3 in these lookups are counts of columns that do not follow when one is inserted in
  // between. F1 is never at risk, as MATCH finds its column by name. F6 counts rows instead, and
  // F7 reads columns of its own sheet, which do not change. F5 has two counts but must be named
  // once.
  const formulas = {
    F1: `VLOOKUP("007",${list},MATCH("IT",${ws.getName()}!1:1,0),0)`,
    F2: `VLOOKUP("007",${list},2,0)`,
    F3: `IF(1,"x"&VLOOKUP("007",${list},3,0))`,
    F4: `INDEX(${list},1,2)`,
    F5: `VLOOKUP("007",${list},2,0)&VLOOKUP("007",${list},3,0)`,
    F6: `HLOOKUP("Ann",${ws.getName()}!A1:D9,2,0)`,
    F7: 'VLOOKUP("007",A:D,2,0)',
  };
  for (const [cell, text] of Object.entries(formulas)) other.getRange2(cell)!.setValue(`=${text}`);
  const warned: string[] = [];
  const warnOfFormulas: kwe_spreadsheet_api['warnOfFormulas'] = (_error, cells) =>
    void warned.push(...cells.map(({ range }) => range.getName()));
  const api = Object.assign(apiOf(ws, history), { workbook, warnOfFormulas });
  // One case selects D1 and B1 in this order. The result has to be that of deleting B, whichever
  // range comes first.
  const ranges = places.split(' ').map((place) => ws.getRange2(place)!.bbox);
  ws.selectionRange.ranges = ranges;
  api.shiftSelected(kind, isInsert);
  setFormulaEngine(null);
  expect(warned).toEqual(expected);
});

it.each([
  ['A2', ['B2']],
  ['A3', []],
  ['A2:A4', []],
  ['A2 A3:A4', []],
])('names the formulas that leave other cells empty when rows are deleted at %s', (place, expected) => {
  startCalculation();
  // The one formula in B2 fills B2 to B4. Deleting row 2 takes it away and leaves the other cells
  // without their values, so it is named. Deleting row 3 keeps the formula, and deleting rows 2 to
  // 4, in one range or two, leaves no cell behind that would miss it.
  const { ws, workbook, history } = makeWorkbook({ A2: '1', A3: '2', A4: '3', B2: '=A2:A4*2' });
  const warned: string[] = [];
  const warnOfFormulas: kwe_spreadsheet_api['warnOfFormulas'] = (_error, cells) =>
    void warned.push(...cells.map(({ range }) => range.getName()));
  const api = Object.assign(apiOf(ws, history), { workbook, warnOfFormulas });
  ws.selectionRange.ranges = place.split(' ').map((one) => ws.getRange2(one)!.bbox.clone());
  api.kwe_deleteCells('rows');
  setFormulaEngine(null);
  expect(warned).toEqual(expected);
});

it('names the formulas that a deleted sheet leaves without cells, be it by a name', () => {
  startCalculation();
  const { ws, workbook, history } = makeWorkbook({ A1: '=1+1' });
  const { dependencyFormulas } = workbook;
  // This name holds for the whole workbook and points to the sheet that will be deleted. Further
  // down the sheet of the month gets a name with the same letters of its own, which must not be
  // mixed up with it.
  dependencyFormulas.addDefNameOpen('Rate', `${workbook.createWorksheet().getName()}!$A$1`, null, null, 0);
  ws.getRange2('A2')!.setValue('=IFERROR(rate*2,0)');
  const month = workbook.createWorksheet();
  dependencyFormulas.addDefNameOpen('Rate', `${month.getName()}!$A$1`, month.getIndex(), null, 0);
  month.getRange2('B1')!.setValue('=rate*2');
  ws.getRange2('A3')!.setValue(`=${month.getName()}!rate*2`);
  const warned: string[] = [];
  const own = { workbook, changeSheets: (change: () => void) => change() };
  const warnOfFormulas: kwe_spreadsheet_api['warnOfFormulas'] = (_error, cells) =>
    void warned.push(...cells.map(({ range }) => range.getName()));
  Object.assign(apiOf(ws, history), own, { warnOfFormulas }).kwe_deleteWorksheet(1);
  setFormulaEngine(null);
  // A2 reads the name of the workbook, written in small letters, and its IFERROR would hide the
  // loss behind a 0. B1 of the month and A3 both mean the month's own name, whose sheet remains.
  expect(warned).toEqual(['A2']);
});

it('fills in another way, and takes nothing else back where the first one has changed nothing', () => {
  const { ws, history } = makeWorkbook({ C1: '1', C2: '2' });
  const api = apiOf(ws, history);
  // This makes a step of its own in the history, which a wrong Undo further down would take away.
  api.view.edit(() => ws.getRange2('A1')!.setValue('typed'));
  // Column B is empty, so filling it changes nothing, and asking for another way must not undo the
  // typed text instead. In column C the first fill does change something: it is taken back, and
  // copying gives 1 and 2 in its place.
  for (const col of [1, 2]) {
    api.fillCells(new Range(col, 0, col, 1), { isVertical: true, index: 3 }, false);
    api.kwe_fillOtherwise(c_oKweFillType.copyCells);
  }
  expect(['A1', 'C3', 'C4'].map((name) => ws.getRange2(name)!.getValue())).toEqual(['typed', '1', '2']);
});

// Filling up copies the empty last cells over the others, and then the total has nothing new to
// count and keeps its range. The series goes on from the last number of each range with a step of
// 1: 3 leads to 4 and 5 to 6 and 7. The other kind continues the pattern, so 1 and 3 lead to 5,
// while a lone 5 is repeated.
it.each<[string, (api: kwe_spreadsheet_api) => void, string]>([
  ['down', (api) => api.kwe_fill('down'), 'A1 1, A2 1, A3 1, C1 5, C2 5, C3 5, C4 =SUM(C1:C3)'],
  ['up', (api) => api.kwe_fill('up'), 'A1 , A2 , A3 , C1 , C2 , C3 , C4 =SUM(C1:C1)'],
  [
    'a series',
    (api) => api.kwe_fillSeries(api.kwe_getSeriesSettings()),
    'A1 1, A2 3, A3 4, C1 5, C2 6, C3 7, C4 =SUM(C1:C3)',
  ],
  [
    'what goes on',
    (api) => api.kwe_fillSeries(Object.assign(api.kwe_getSeriesSettings(), { type: c_oKweSeriesType.autoFill })),
    'A1 1, A2 3, A3 5, C1 5, C2 5, C3 5, C4 =SUM(C1:C3)',
  ],
])('fills each selected range, and its total counts that: %s', (_name, fill, expected) => {
  startCalculation();
  const { ws, history } = makeWorkbook({ A1: '1', A2: '3', C1: '5', C4: '=SUM(C1:C1)' });
  ws.selectionRange.ranges = ['A1:A3', 'C1:C3'].map((name) => ws.getRange2(name)!.bbox.clone());
  ws.selectionRange.activeCellId = 1;
  const api = apiOf(ws, history);
  const shown = (): string =>
    ['A1', 'A2', 'A3', 'C1', 'C2', 'C3', 'C4']
      .map((name) => `${name} ${ws.getRange2(name)!.getValueForEdit()}`)
      .join(', ');
  fill(api);
  expect(shown()).toBe(expected);
  // All ranges and the widened total are one step, so one Undo restores the formula together with
  // the cells.
  history.Undo();
  expect(shown()).toBe('A1 1, A2 3, A3 , C1 5, C2 , C3 , C4 =SUM(C1:C1)');
  setFormulaEngine(null);
});

it('keeps the pictures that headers show, and takes them out of the file with their place', () => {
  const { ws, history } = makeWorkbook({ A1: 'x' });
  const api = apiOf(ws, history);
  Object.assign(api.view, { change: api.view.edit, editor: { close: () => true } });
  const picture = { src: 'a.png', width: 9, height: 9 };
  const kept = (): string[] => headerPicturesOf(ws).drawings.map(({ id }) => id);
  // The mark &G is where a header shows its picture. The left part has one and so does the centre
  // of the first footer, but the right part has just an x, so the picture given for it is not
  // kept.
  api.kwe_setPageOptions({ oddHeader: '&L&G&Rx', firstFooter: '&C&G' }, { LH: picture, RH: picture, CFFIRST: picture });
  expect(kept()).toEqual(['LH', 'CFFIRST']);
  // Two ampersands are a written "&", and the G behind them is a plain letter. The left part thus
  // has no place for a picture any more, and LH goes while the footer is untouched.
  api.kwe_setPageOptions({ oddHeader: '&L&&G' });
  expect(kept()).toEqual(['CFFIRST']);
  history.Undo();
  expect(kept()).toEqual(['LH', 'CFFIRST']);
});

it('gives up the own size of a paper for one that somebody chooses', () => {
  const { ws, history } = makeWorkbook({ A1: 'x' });
  const api = apiOf(ws, history);
  Object.assign(api.view, { change: api.view.edit, editor: { close: () => true } });
  api.kwe_setPageOptions({ paperWidth: 62, paperHeight: 100 });
  const { paperSize } = api.kwe_getPageOptions();
  // Even choosing the very size that was just read counts as a choice, and the own width and
  // height have to give way to it.
  api.kwe_setPageOptions({ paperSize });
  expect(api.kwe_getPageOptions().paperWidth).toBe(null);
});

it('offers no step between cells that somebody may not see', () => {
  const { ws, history } = makeWorkbook({ A1: '100', A2: '250' });
  ws.selectionRange.ranges = [new Range(0, 0, 0, 1)];
  const api = apiOf(ws, history);
  Object.assign(api.view, { selectedRange: ws.selectionRange.ranges[0] });
  // With 100 and 250 the offered step is 150. Where the cells may not be read it is 1, as a step
  // taken from them would give away the difference of hidden values.
  const steps = [c_oKweError.ID.No, c_oKweError.ID.UserProtectedRange].map((error) => {
    ws.checkSources = () => error;
    return api.kwe_getSeriesSettings().stepValue;
  });
  expect(steps).toEqual([150, 1]);
});

it('fills along the rows that a filter shows, whatever the others hold', () => {
  const kinds = { A1: 'kind', A2: 'a', A3: 'b', A4: 'a', A5: 'a', A6: 'b', A7: 'a' };
  const { ws, history } = makeWorkbook({ ...kinds, B2: '5', B3: 'x', B7: 'end' });
  setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 0, 6) }));
  filterColumn(ws, filtersOf(ws)[0]!, 0, Object.assign(new Filters(), { Values: ['a'] }));
  // Starts at B2 and goes through the visible rows 4 and 5 up to the filled B7. The x in the
  // hidden row 3 neither stops the fill nor is replaced, and the hidden B6 stays empty.
  apiOf(ws, history).fillAlong(new Range(1, 1, 1, 1));
  const column = ['B2', 'B3', 'B4', 'B5', 'B6', 'B7'].map((place) => ws.getRange2(place)!.getValue());
  expect(column).toEqual(['5', 'x', '5', '5', '', 'end']);
});

// The expected values are C2 to C6. A formula is filled down to the last entry and spares the row
// of the total. It replaces formulas that stand in its way, as they follow from an older one, but
// it stops at the total and at the typed 7, below which nothing is filled either. A plain number
// replaces no other number.
it.each<[name: string, cells: Record<string, string>, filled: string[]]>([
  ['up to the totals of its list', { C2: '=B2*2' }, ['=B2*2', '=B3*2', '=B4*2', '=B5*2', '']],
  [
    'over the formulas that follow a corrected one, and not over their total',
    { C2: '=B2*3', C3: '=B3*2', C4: '=B4*2', C5: '=B5*2', C6: '=SUM(C2:C5)' },
    ['=B2*3', '=B3*3', '=B4*3', '=B5*3', '=SUM(C2:C5)'],
  ],
  ['over nothing that somebody has typed', { C2: '=B2*2', C3: '=B3', C4: '7' }, ['=B2*2', '=B3*2', '7', '', '']],
  ['with a number over no other one', { C2: '5', C3: '6' }, ['5', '6', '', '', '']],
])('fills along %s', (_name, cells, filled) => {
  startCalculation();
  onTestFinished(() => setFormulaEngine(null));
  const list = { A1: 'Item', B1: 'Price', C1: 'Sum', A2: 'a', A3: 'b', A4: 'c', A5: 'd', A6: 'Total' };
  const { ws, history } = makeWorkbook({ ...list, B2: '1', B3: '2', B4: '3', B5: '4', B6: '=SUM(B2:B5)', ...cells });
  apiOf(ws, history).fillAlong(new Range(2, 1, 2, 1));
  expect([2, 3, 4, 5, 6].map((row) => ws.getRange2(`C${row}`)!.getValueForEdit())).toEqual(filled);
});

it('splits the texts of the rows that a filter shows, and leaves the others with what is beside them', () => {
  const names = { A1: 'Name', A2: 'Ann Berg', A3: 'Ole Dahl', A4: 'Tim Ober', A5: 'Eva Falk', C3: 'x' };
  const { ws, history } = makeWorkbook({ ...names, B1: 'Class', B2: 'a', B3: 'b', B4: 'a', B5: 'b' });
  setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 1, 4) }));
  filterColumn(ws, filtersOf(ws)[0]!, 1, Object.assign(new Filters(), { Values: ['a'] }));
  const api = apiOf(ws, history);
  Object.assign(api, { kwe_finishTyping() {} });
  Object.assign(api.view, { selectedRange: new Range(0, 1, 0, 4), fitCells() {}, select() {} });
  // The steps depend on each other: this one takes the texts of the selected column and returns
  // where they begin, the next one splits them, and the result is then handed on to be checked and
  // written.
  const place = api.kwe_takeTextColumn();
  const rows = api.kwe_getColumns(null, new kwe_CTextOptions({ delimiters: ' ' }));
  // Rows 2 and 4 are visible, so two texts are split. The place is free although C3 holds an x,
  // because that row is hidden and nothing will be written there.
  expect([place, rows.length, api.kwe_checkColumns(rows, 'C2')]).toEqual(['A2', 2, 'free']);
  api.kwe_TextToColumns(rows, 'C2');
  const textsOf = (row: number): string[] => ['A', 'C', 'D'].map((column) => ws.getRange2(column + row)!.getValue());
  expect([2, 3, 4, 5].map(textsOf)).toEqual([
    ['Ann Berg', 'Ann', 'Berg'],
    ['Ole Dahl', 'x', ''],
    ['Tim Ober', 'Tim', 'Ober'],
    ['Eva Falk', '', ''],
  ]);
});

it('splits typed digits that an apostrophe keeps texts, and leaves that of names and years', () => {
  const { ws, history } = makeWorkbook({ A1: "x;'0042;'s-Gravenhage;'98" });
  // The cell begins with an x so that the apostrophes stand inside its text. In front of 0042 the
  // sign is a mark that keeps digits a text, and it goes. In the name and in the short form of a
  // year it belongs to the text and stays.
  const api = apiOf(ws, history);
  Object.assign(api, { kwe_finishTyping() {} });
  Object.assign(api.view, { selectedRange: new Range(0, 0, 0, 0) });
  api.kwe_takeTextColumn();
  const rows = api.kwe_getColumns(null, new kwe_CTextOptions({ delimiters: ';' }));
  expect(rows).toMatchObject([['x', '0042', "'s-Gravenhage", "'98"].map((text) => ({ value: { text } }))]);
});

// The 7 in B3 is a text at first, so the total is 5000. Written back to column B it becomes a
// number, and the total, still a formula, gives 5,007.00. Written to column C, the total arrives
// as its value of 5000 without a formula.
it.each([
  ['B1', '=SUM(B2:B3)', '5,007.00'],
  ['C1', '5000', '5000'],
])('makes numbers of the texts of a column from %s on, where the total below them goes on', (place, formula, value) => {
  startCalculation();
  const { ws, history } = makeWorkbook({ B1: 'Net', B2: '5000', B3: "'7", B4: '=SUM(B2:B3)' });
  // The comma of a thousand parts no texts.
  ws.getRange2('B4')!.setNumFormat('#,##0.00');
  const api = apiOf(ws, history);
  Object.assign(api, { kwe_finishTyping() {} });
  Object.assign(api.view, { selectedRange: new Range(1, 0, 1, gc_nMaxRow0), fitCells() {}, select() {} });
  api.kwe_takeTextColumn();
  api.kwe_TextToColumns(api.kwe_getColumns(null, new kwe_CTextOptions({ delimiters: ',' }), place), place);
  const total = ws.getRange2(place.replace('1', '4'))!;
  // The value is read next, so an open calculation must be brought to its end first.
  ws.workbook.dependencyFormulas.finishCalculation();
  setFormulaEngine(null);
  expect([total.getValueForEdit(), total.getValue()]).toEqual([formula, value]);
});

it('closes the open cells at the active one alone, whatever others are called', () => {
  const { ws, history } = makeWorkbook({ A1: 'x' });
  const open = (place: string): CProtectedRange =>
    Object.assign(new CProtectedRange(), { name: 'Input', sqref: [ws.getRange2(place)!.bbox] });
  // Both ranges have the same name on purpose. Only the place of the active cell C2 tells which
  // one is meant, so removing by name would close A1:A3 too.
  ws.kept = withProtectedRanges(keptOf(ws), [open('A1:A3'), open('C1:C3')]);
  const api = apiOf(ws, history);
  const activeCell = ws.getRange2('C2')!.bbox;
  Object.assign(api.view, { activeCell, selectedRange: activeCell });
  api.kwe_removeOpenRanges(api.kwe_getOpenRanges());
  expect(protectedRangesOf(ws).map(({ sqref }) => sqref[0]!.getName())).toEqual(['A1:A3']);
});

it('fills on below a table, which takes that in', () => {
  const { ws, history } = makeWorkbook({ A1: 'Sum', A2: '1' });
  addTable(ws, new Range(0, 0, 0, 1), true, 'TableStyleMedium2');
  ws.selectionRange.ranges = [new Range(0, 1, 0, 4)];
  apiOf(ws, history).kwe_fill('down');
  // Filling A2:A5 writes directly below the table, which grows from two rows to five with its
  // heading.
  expect(ws.TableParts[0]!.Ref!.getName()).toBe('A1:A5');
});

it('gives the totals of a table room, which are longer than what they sum up', () => {
  const { ws, history } = makeWorkbook({ A1: 'Who', B1: 'Sum', A2: 'me', B2: '900000', A3: 'you', B3: '900000' });
  addTable(ws, new Range(0, 0, 1, 2), true, 'TableStyleMedium2');
  const fitted: string[] = [];
  const api = apiOf(ws, history);
  const fitColumns = (cells: Range): void => void fitted.push(cells.getName());
  const activeCell = new Range(0, 0, 0, 0);
  Object.assign(api.view, { activeCell, selectedRange: activeCell, fitColumns });
  api.kwe_changeTable({ hasTotals: true });
  api.kwe_setTableTotal('totalrowfunctionCount');
  // Both entries have six digits, but their sum, 1,800,000, has seven. The row of the totals is
  // therefore measured once when it appears and again when its function changes.
  expect(fitted).toEqual(['A4:B4', 'A4:B4']);
});

it('hides the rows that filters leave out, takes that back, and keeps it in the file', () => {
  const { workbook, ws, history } = makeWorkbook(cells);
  const hidden = (sheet = ws): boolean[] => [0, 1, 2, 3, 4].map((row) => sheet.getRowHidden(row));
  const filter = Object.assign(new AutoFilter(), { Ref: regionAround(ws, 0, 0) });
  history.Create_NewPoint();
  setFilter(ws, null, filter);
  // A second point separates the choices from the filter itself, so the Undo at the end shows the
  // rows again but leaves the filter in place.
  history.Create_NewPoint();
  history.StartTransaction();
  for (const [colId, texts] of [
    [1, ['x']],
    [0, ['fig', 'pear']],
  ] as const) {
    // An empty filter takes the place of the current one here, so the values are not narrowed by
    // the other column. Otherwise "pear" could not be chosen any more, since its row has a y and
    // was hidden by the first choice.
    const { values } = contentOfColumn(ws, { ...filtersOf(ws)[0]!, filter: new AutoFilter() }, colId);
    const shown = values.filter(({ text }) => (texts as readonly string[]).includes(text));
    filterColumn(ws, filtersOf(ws)[0]!, colId, filterOfValues(values, shown));
  }
  history.EndTransaction();
  // Row 3 has the chosen name but a y, and row 4 has an x but the name kiwi. Only row 2 meets both
  // conditions.
  expect(hidden()).toEqual([false, false, true, true, false]);
  // The other column decides what there is to choose from.
  expect(contentOfColumn(ws, filtersOf(ws)[0]!, 0).values).toEqual([
    { text: 'fig', day: null, isShown: true },
    { text: 'kiwi', day: null, isShown: false },
  ]);
  const copy = reopen(workbook).getWorksheet(0)!;
  expect(hidden(copy)).toEqual(hidden());
  // Column 1 was filtered before column 0, yet they come back from the file in the order of the
  // columns.
  expect(copy.AutoFilter?.FilterColumns?.map(({ ColId }) => ColId)).toEqual([0, 1]);
  history.Undo();
  expect([hidden(), ws.AutoFilter]).toEqual([[false, false, false, false, false], filter]);
});

it('seeks in several cells that somebody has selected, but a text that is only elsewhere is found', () => {
  const { ws, workbook } = makeWorkbook({ A1: 'fig', A2: 'pear', B9: 'kiwi', C9: 'fig' });
  const selected = ws.getRange2('A1:B3')!.bbox;
  ws.selectionRange.assign2(selected);
  const view = { sheet: ws, activeCell: new Range(0, 0, 0, 0) };
  const api: kwe_spreadsheet_api = Object.assign(Object.create(kwe_spreadsheet_api.prototype), { view, workbook });
  const placesOf = (findWhat: string, isReplacing: boolean): string =>
    api
      .findCells(
        Object.assign(new kwe_CFindOptions(), {
          findWhat,
          lookIn: isReplacing ? c_oKweFindLookIn.Formulas : c_oKweFindLookIn.Value,
        }),
      )
      .map(({ row, col }) => new Range(col, row, col, row).getName())
      .join(' ');
  const found = (): string[] => [placesOf('fig', false), placesOf('kiwi', false), placesOf('kiwi', true)];
  // "fig" is found in the selection, so C9 is left out. "kiwi" is not there at all, and the search
  // goes on outside. For replacing, it does not: nothing outside the selection may be changed.
  expect(found()).toEqual(['A1', 'B9', '']);
  // Who replaces it hears that others have it, or has it replaced everywhere.
  const besideOf = (Text: string): readonly string[] => api.kwe_findBesideText({ Text, IsOneSheet: true });
  expect([besideOf('kiwi'), besideOf('fig'), besideOf('pear')]).toEqual([['otherCells'], ['otherCells'], []]);
  const everywhere = { findWhat: 'kiwi', lookIn: c_oKweFindLookIn.Formulas, scanOnOnlySheet: c_oKweSearchBy.Workbook };
  expect(api.findCells(Object.assign(new kwe_CFindOptions(), everywhere)).map(({ row }) => row)).toEqual([8]);
  // What the file has selected is nobody's choice.
  ws.selectionRange.isOfFile = true;
  // Now the search covers the sheet and C9 is found too. Replacing still finds no kiwi outside.
  expect(found()).toEqual(['A1 C9', 'B9', '']);
});

it('turns, shrinks and indents the text of cells', () => {
  const { ws, history } = makeWorkbook({ A1: 'one', B1: 'two' });
  const cells = ws.getRange2('A1:B1')!.bbox;
  ws.getRange2('B1')!.setAlignHorizontal(align_Right);
  ws.selectionRange.ranges = [cells.clone()];
  const view = { sheet: ws, objectRender: { isActive: false }, edit: (act: () => void) => act(), fitCells: () => {} };
  const api: kwe_spreadsheet_api = Object.assign(Object.create(kwe_spreadsheet_api.prototype), {
    view,
    canEdit: () => true,
  });
  const look = (sheet = ws): unknown[] =>
    [0, 1].map((col) => {
      // Values that are not set count as 0, so a cell without a format can be compared like the
      // others.
      const { hor, indent, angle, shrink, readingOrder } = sheet.getCell3(0, col).getXfs()?.align ?? {};
      return [hor, indent, angle, shrink, readingOrder].map((value) => value ?? 0);
    });
  // Two steps in and one out leave an indent of 1. A cell without an alignment becomes a left one,
  // as the indent needs a side to start from, while B1 keeps its right one.
  for (const isMore of [true, true, false]) api.kwe_stepIndent(isMore);
  // Angles below zero are stored as 90 plus their size, so -45 becomes 135.
  api.kwe_setTextAngle(-45);
  api.kwe_setShrink(true);
  api.kwe_setFromRight(true);
  const turned = [
    [align_Left, 1, 135, true, 2],
    [align_Right, 1, 135, true, 2],
  ];
  expect(look()).toEqual(turned);
  // The first step leads from 1 to 0 and the second has nowhere to go, as an indent does not get
  // below 0. One Undo then gives the 1 back.
  for (const isMore of [false, false]) api.kwe_stepIndent(isMore);
  expect(look()[0]).toEqual([align_Left, 0, 135, true, 2]);
  history.Undo();
  expect(look()).toEqual(turned);
  expect(look(reopen(ws.workbook).aWorksheets[0])).toEqual(turned);
});

it.each([
  // All are texts: only the person knows.
  ['Name,Town;Cid,Rome;Ann,Oslo', true, 'Name,Ann,Cid'],
  ['Name,Age;Cid,7;Ann,8', false, 'Ann,Cid,Name'],
])('leaves the first row where it is as somebody has answered: %s', (rows, isNamed, expected) => {
  const ws = makeList(rows);
  const api = apiOf(ws, sheetHistory());
  const levels = [{ index: 0, type: c_oKweSortOptions.Ascending }];
  // The guess is made the opposite of the answer on purpose, so the result shows that the answer
  // given in the request decides.
  const area = { range: new Range(0, 0, 1, 2), hasHeader: !isNamed };
  Object.assign(api.view, { selectedRange: area.range });
  api.kwe_sortBy(area, { hasHeader: isNamed, isByRow: false, isCaseSensitive: false, levels });
  expect([0, 1, 2].map((row) => ws.getCell3(row, 0).getValue()).join()).toBe(expected);
});

it('names the formulas that looked for the nearest value of a list, which is sorted in another way', () => {
  startCalculation();
  // The lookups without a last argument, or with 1, need sizes that rise, and E7 needs sizes that
  // fall. E3 looks for the exact value, E4 for the last number, which exists in any order, and E5
  // reads another list, so sorting does them no harm.
  const { ws, workbook, history } = makeWorkbook({
    ...{ A1: 'Size', B1: 'Name', A2: '100', B2: 'c', A3: '200', B3: 'a', A4: '300', B4: 'b', D1: '250' },
    // Exact, for the last number, and over another list.
    ...{ E1: '=VLOOKUP(D1,A2:B4,2)', E2: '=MATCH(D1,A:A)', E3: '=VLOOKUP(D1,A2:B4,2,0)', E4: '=MATCH(9E9,A:A)' },
    ...{ E5: '=LOOKUP(D1,D1:D2)', E6: '=INDEX(B2:B4,MATCH(D1,A2:A4,1))', E7: '=MATCH(D1,A2:A4,-1)' },
  });
  const warned: string[] = [];
  const warnOfFormulas: kwe_spreadsheet_api['warnOfFormulas'] = (_error, cells) =>
    void warned.push(cells.map(({ range }) => range.getName()).join(' '));
  const api = Object.assign(apiOf(ws, history), { workbook, warnOfFormulas });
  const area = { range: new Range(0, 0, 1, 3), hasHeader: true };
  Object.assign(api.view, { selectedRange: area.range });
  const sort = (index: number, type: c_oKweSortOptions): void =>
    api.kwe_sortBy(area, { hasHeader: true, isByRow: false, isCaseSensitive: false, levels: [{ index, type }] });
  const { Ascending, Descending } = c_oKweSortOptions;
  // The sizes already rise, so the first call breaks nothing. Sorting by name breaks E1, E2 and
  // E6, which worked until then. Falling sizes suit E7 and harm none that was still right, and the
  // last call breaks E7 again. Hence two warnings from four calls.
  sort(0, Ascending);
  sort(1, Ascending);
  sort(0, Descending);
  sort(0, Ascending);
  setFormulaEngine(null);
  expect(warned).toEqual(['E1 E2 E6', 'E7']);
});

it('sorts what stands right beside a filter with its rows', () => {
  const ws = makeList('Name,Age,;Cid,7,c;Ann,8,a;Bob,9,b');
  ws.AutoFilter = Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 1, 3) });
  const api = apiOf(ws, sheetHistory());
  Object.assign(api.view, { selectedRange: new Range(0, 0, 0, 0) });
  // The filter ends with column B, and column C has no heading, but its notes stand right beside
  // the rows. If they stayed behind, each would belong to another person.
  api.kwe_sortFiltered(0, 0, c_oKweSortOptions.Ascending);
  const notes = (): string => [1, 2, 3].map((row) => ws.getCell3(row, 2).getValue()).join('');
  expect(notes()).toBe('abc');
  const area = api.kwe_getSortArea()!;
  api.kwe_sortBy(area, {
    hasHeader: true,
    isByRow: false,
    isCaseSensitive: false,
    levels: [{ index: 1, type: c_oKweSortOptions.Descending }],
  });
  // By age downwards the order is Bob 9, Ann 8, Cid 7, and the notes follow as b, a, c.
  expect(notes()).toBe('bac');
  // The filter shows by which of its columns that was.
  expect(api.kwe_getLastSort(area)).toMatchObject([{ index: 1, type: c_oKweSortOptions.Descending }]);
});

it('sorts rows that were added right below a filter with its own, which has them from then on', () => {
  const ws = makeList('Name,Age;Cid,7;Bob,9;Ann,8');
  ws.AutoFilter = Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 1, 2) });
  const api = apiOf(ws, sheetHistory());
  Object.assign(api.view, { selectedRange: new Range(0, 0, 0, 0) });
  const levels = [{ index: 0, type: c_oKweSortOptions.Ascending }];
  const area = api.kwe_getSortArea()!;
  api.kwe_sortBy(area, { hasHeader: true, isByRow: false, isCaseSensitive: false, levels });
  expect([1, 2, 3].map((row) => ws.getCell3(row, 0).getValue())).toEqual(['Ann', 'Bob', 'Cid']);
  // The filter covered rows 1 to 3, and Ann was typed below it in row 4. She is sorted to the top,
  // and the filter now reaches to row 4. Left as it was, it would miss whoever was moved there.
  expect([ws.AutoFilter.Ref!.getName(), api.kwe_getLastSort(area)]).toMatchObject(['A1:B4', levels]);
});

// The number at the end is the last column of the filter. The rate is read through the fixed
// address $D$2 and the total sums the whole list, so neither belongs to one row. Moving them would
// change what the formulas read or mean.
it.each([
  ['a rate', 'Name,Net,Tax,Rate;Cid,7,=B2*$D$2,0.5;Ann,8,=B3*$D$2,', 2],
  ['a total', 'Name,Net,,;Cid,7,Total,=SUM(B2:B3);Ann,8,,', 1],
  ['what is locked', 'Name,Net,Code;Cid,7,x;Ann,8,y', 1],
])('leaves beside a filter what is no part of its rows: %s', (what, rows, last) => {
  startCalculation();
  const ws = makeList(rows);
  ws.AutoFilter = Object.assign(new AutoFilter(), { Ref: new Range(0, 0, last, 2) });
  if (what === 'what is locked') {
    // Cells are locked unless told otherwise, so in the protected sheet column C may not be
    // changed while A and B may. The sort goes ahead with its own columns instead of being
    // refused.
    ws.getRange2('A1:B3')!.setLocked(false);
    ws.sheetProtection = Object.assign(new CSheetProtection(), { sheet: true });
  }
  const beside = (): string[] => [1, 2].map((row) => ws.getCell3(row, last + 1).getValue());
  const before = beside();
  const api = apiOf(ws, sheetHistory());
  Object.assign(api.view, { selectedRange: new Range(0, 0, 0, 0) });
  api.kwe_sortFiltered(0, 0, c_oKweSortOptions.Ascending);
  expect([ws.getCell3(1, 0).getValue(), ...beside()]).toEqual(['Ann', ...before]);
  setFormulaEngine(null);
});

it('knows by the columns beside whether selected ones have names', () => {
  const ws = makeList('Name,Town,Age;Cid,Rome,7;Ann,Oslo,8');
  const api = apiOf(ws, sheetHistory());
  Object.assign(api.view, { selectedRange: new Range(0, 0, 1, 2) });
  ws.selectionRange.ranges = [api.view.selectedRange];
  // Name and Town are texts from top to bottom and tell nothing about headings. The column Age
  // beside them does, with a word above numbers, though it is not selected and stays out of the
  // range.
  expect(api.kwe_getSortArea(false)).toEqual({ range: new Range(0, 0, 1, 2), hasHeader: true });
  api.sortSelected(false, false, () => {});
  expect([0, 1, 2].map((row) => ws.getCell3(row, 0).getValue()).join()).toBe('Name,Ann,Cid');
});

it('sorts no rows that one formula fills together, makes no table of them, and says so', () => {
  startCalculation();
  const ws = makeList('Name,Net,Share;Cid,7,;Ann,8,');
  ws.getRange2('C2')!.setValue('=B2:B3/10');
  const api = apiOf(ws, sheetHistory());
  const refused: number[] = [];
  const allows = (error: number): boolean => error === 0 || !refused.push(error);
  const shares = (): string => ['A2', 'C2', 'C3'].map((name) => ws.getRange2(name)!.getValue()).join(' ');
  expect(shares()).toBe('Cid 0.7 0.8');
  Object.assign(api.view, { allows, selectedRange: new Range(0, 0, 0, 0) });
  const levels = [{ index: 0, type: c_oKweSortOptions.Ascending }];
  const request = { hasHeader: true, isByRow: false, isCaseSensitive: false, levels };
  // The one formula in C2 also fills C3, so these two rows cannot change places separately.
  // Sorting the area, sorting the selection, making a table and sorting the filter are each
  // refused once, and the cells stay as they were.
  api.kwe_sortBy(api.kwe_getSortArea()!, request);
  api.sortSelected(false, false, () => {});
  api.kwe_addTable(api.kwe_getSortArea()!, true);
  ws.AutoFilter = Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 2, 2) });
  api.kwe_sortFiltered(0, 0, c_oKweSortOptions.Ascending);
  const { FormulaOfSeveral } = c_oKweError.ID;
  expect([refused, shares()]).toEqual([Array.from({ length: 4 }, () => FormulaOfSeveral), 'Cid 0.7 0.8']);
  // The others can go without it: it reads their new order.
  const { range } = api.kwe_getSortArea()!;
  // Ending the range with column B leaves the formula out. It stays in C2 and divides whatever now
  // stands in B2 and B3, so Ann in the first row gets her 0.8.
  api.kwe_sortBy({ range: new Range(range.c1, range.r1, 1, range.r2), hasHeader: true }, request);
  expect([refused.length, shares()]).toEqual([4, 'Ann 0.8 0.7']);
  ws.AutoFilter = Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 1, 2) });
  api.kwe_sortFiltered(0, 0, c_oKweSortOptions.Descending);
  expect([refused.length, shares()]).toEqual([4, 'Cid 0.7 0.8']);
  setFormulaEngine(null);
});

// The second Cid in row 3 is the one to go. With the formula in C2 that row holds only one of its
// values, and four names remain. With the formula in C3 it would be deleted along with the row, so
// the command is refused and all five stay.
it.each([
  ['C2', 4],
  // It would go with its row.
  ['C3', 5],
])('removes rows that are there twice unless a formula of several begins among them: %s', (place, left) => {
  startCalculation();
  const ws = makeList('Name,Net,Share;Cid,7;Cid,7;Ann,8;Dan,9');
  ws.getRange2(place)!.setValue('=B2:B3/10');
  const api = apiOf(ws, sheetHistory());
  const refused: number[] = [];
  const allows = (error: number): boolean => error === 0 || !refused.push(error);
  Object.assign(api.view, { allows, selectedRange: new Range(0, 0, 2, 4) });
  api.kwe_removeDuplicates({ range: new Range(0, 0, 2, 4), hasHeader: true }, true, [0]);
  const names = Array.from({ length: 5 }, (_, row) => ws.getCell3(row, 0).getValue()).filter(Boolean);
  expect([names.length, refused]).toEqual([left, left === 5 ? [c_oKweError.ID.FormulaOfSeveral] : []]);
  setFormulaEngine(null);
});

// The expected text is B1 to B6 joined by spaces, after a move of three rows down. SEQUENCE in B1
// fills the cells to B3. Taken as a whole it moves, but B2:B3 alone is only a part of its result
// and is refused. With A2:B3 the typed x can move, so there is no refusal, and the filled cells
// stay.
it.each([
  ['B2:B3', '1 2 3   ', true],
  ['B1:B3', '   1 2 3', false],
  // What stands there besides goes alone.
  ['A2:B3', '1 2 3   ', false],
])('moves %s, or says that a formula elsewhere has filled these cells', (place, expected, isRefused) => {
  startCalculation();
  const { ws, history } = makeWorkbook({ A2: 'x', B1: '=SEQUENCE(3)' });
  const api = apiOf(ws, history);
  const refused: number[] = [];
  const allows = (error: number): boolean => error === 0 || !refused.push(error);
  const movedFrame = { cut: null, showCut() {} };
  Object.assign(api.view, { allows, movedFrame, fitCells() {}, reveal() {}, objectRender: { keepSizes() {} } });
  const from = ws.getRange2(place)!.bbox;
  const to = from.clone();
  to.setOffset(new CellBase(3, 0));
  api.moveCells({ sheet: ws, range: from }, to, false);
  const values = Array.from({ length: 6 }, (_, row) => ws.getCell3(row, 1).getValue());
  expect([values.join(' '), refused]).toEqual([expected, isRefused ? [c_oKweError.ID.PartOfArray] : []]);
  setFormulaEngine(null);
});

it('tells of other sheets that still have what was replaced in this one', () => {
  const { workbook, ws } = makeWorkbook({ A1: 'City' });
  const places = (text: string, isOneSheet: boolean): readonly string[] => {
    const view = { sheet: ws, activeCell: ws.selectionRange.ranges[0] };
    const api = Object.assign(Object.create(kwe_spreadsheet_api.prototype) as kwe_spreadsheet_api, { workbook, view });
    return api.kwe_findBesideText({ Text: text, IsOneSheet: isOneSheet });
  };
  workbook.createWorksheet(null, 'Other').getRange2('A1')!.setValue('Rovers');
  // "Rovers" is on the other sheet, which a search of this one leaves out, so that is worth
  // telling. "City" is on this sheet alone, and with all sheets searched there is no other place
  // left to speak of.
  expect([places('Rovers', true), places('City', true), places('Rovers', false)]).toEqual([['otherSheets'], [], []]);
});

it('leaves the cells of a protected sheet open that people may fill in, also when these are cleared or replaced', () => {
  const { ws, history } = makeWorkbook({ A1: '1' });
  const range = ws.getRange2('A1')!;
  range.setLocked(false);
  ws.sheetProtection = Object.assign(new CSheetProtection(), { sheet: true });
  const api = apiOf(ws, history);
  const objectRender = { keepSizes() {}, replaceDrawings() {} };
  Object.assign(api.view, { selectedRange: range.bbox, objectRender, fitCells() {} });
  ws.selectionRange.ranges = [range.bbox];
  const place = { row: 0, col: 0, rows: 1, cols: 1 };
  // The pasted cell brings a format of its own, and clearing everything below removes formats too.
  // Either could take the open state away, and with the sheet protected nobody could fill in A1
  // again.
  const cell = { ...place, text: '7', value: 7, xfs: new CellXfs(), pieces: null, link: null, pictures: [] };
  const state = (): unknown[] => [range.getValue(), ws.getCellFormat(0, 0)?.getLocked()];
  api.pasteOfHtml([cell], true, {})!.put();
  expect(state()).toEqual(['7', false]);
  api.kwe_clearCells('all');
  expect(state()).toEqual(['', false]);
});
