/*
 * Checks how two diverging copies of one small workbook are brought together. Each case writes two
 * files, one untouched and one with the others' edit, and keeps a workbook open with the own edit.
 * After readSource has loaded both files, takeOthersCells carries their difference into the open
 * workbook. The own edit has to be in the history by then, because that is where the merge learns
 * how cells have moved here.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import '../../../common/index.ts';
import '../../index.ts';
import { c_oKweSortOptions } from '../../../common/base/codes/sorting.ts';
import { BinaryFileWriter } from '../../binary/BinaryFileWriter.ts';
import { startCalculation } from '../../calculation/Calculation.ts';
import { setFormulaEngine } from '../../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { makeWorkbook } from '../../testing/workbooks.ts';
import { readSource } from './readSource.ts';
import { takeOthersCells } from './takeOthersCells.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

type Edit = (ws: Worksheet) => unknown;
const type =
  (...cells: [name: string, text: string][]): Edit =>
  (ws) => {
    for (const [name, text] of cells) ws.getRange2(name)!.setValue(text);
  };
const all =
  (...edits: Edit[]): Edit =>
  (ws) => {
    for (const edit of edits) edit(ws);
  };

/**
 * The loop below fills sheet rows 2 to 5: Ann gets 20 in B2, Dan 50 in B5. The two formulas reveal
 * whether references follow moved rows.
 */
const cells: Record<string, string> = { B1: 'Old', C1: 'New', B6: '=SUM(B2:B5)', C6: '=C2+C5' };
for (const [place, name] of ['Ann', 'Ben', 'Cleo', 'Dan'].entries()) {
  const row = place + 2;
  Object.assign(cells, { [`A${row}`]: name, [`B${row}`]: String(row * 10), [`C${row}`]: '5' });
}

function edited(edit: Edit): ReturnType<typeof makeWorkbook> {
  const made = makeWorkbook(cells);
  made.history.Create_NewPoint();
  made.history.StartTransaction();
  edit(made.ws);
  made.history.EndTransaction();
  return made;
}
const rowsOf = (ws: Worksheet): string[] => {
  const rows: string[][] = [];
  ws._forEachCell((cell) => {
    const text = cell.isFormula() ? `=${cell.getFormula()}` : cell.getValue();
    if (text) (rows[cell.nRow] ??= [])[cell.nCol] = text;
  });
  // Array.from also visits the holes of unset rows and cells, so these become empty text. Nothing
  // follows the last filled cell: 'Amy,25' has no third part.
  return Array.from(rows, (row) => Array.from(row ?? [], (text) => text ?? '').join());
};

const sum = (last: number): string => `,=SUM(B2:B${last}),=C2+C${last}`;
/**
 * Rows count from 0, so 2 is sheet row 3, between Ann and Ben. Edits listed after it use the moved
 * addresses.
 */
const insertRow = (ws: Worksheet): unknown => ws.insertRowsBefore(2, 1);
/**
 * The second number is the last row to go, not a count: only Ben's row is removed.
 */
const removeBen = (ws: Worksheet): unknown => ws.removeRows(2, 2);
const head = ',Old,New';

// The same address can mean different cells: once the others have inserted a row, their B5 is
// Cleo's 40, while the own B5 is still Dan's 50, so both edits survive. Where both have written in
// one cell, the own value stays and the others' is told in brackets, as in 'Sheet1!B3 (31)'.
test.each<[what: string, others: Edit, own: Edit, rows: string[], kept: string[]]>([
  [
    'both write',
    type(['B2', '21'], ['B3', '31']),
    type(['C2', '6'], ['B3', '32']),
    [head, 'Ann,21,6', 'Ben,32,5', 'Cleo,40,5', 'Dan,50,5', sum(5)],
    ['Sheet1!B3 (31)'],
  ],
  [
    'others add a row',
    all(insertRow, type(['A3', 'Amy'], ['B3', '25'], ['B5', '41'])),
    type(['B5', '51']),
    [head, 'Ann,20,5', 'Amy,25', 'Ben,30,5', 'Cleo,41,5', 'Dan,51,5', sum(6)],
    [],
  ],
  [
    'here a row is added',
    type(['B5', '51'], ['C6', '=C3+C5']),
    all(insertRow, type(['A3', 'Amy'])),
    [head, 'Ann,20,5', 'Amy', 'Ben,30,5', 'Cleo,40,5', 'Dan,51,5', ',=SUM(B2:B6),=C4+C6'],
    [],
  ],
  [
    'others remove a row and add a column',
    all(removeBen, (ws) => ws.insertColsBefore(1, 1), type(['B1', 'First'], ['B2', '1'])),
    type(['B4', '41'], ['C5', '7']),
    [',First,Old,New', 'Ann,1,20,5', 'Cleo,,41,5', 'Dan,,50,7', ',,=SUM(C2:C4),=D2+D4'],
    [],
  ],
  [
    'a row is removed that the other has written in',
    removeBen,
    type(['B3', '33'], ['B5', '51']),
    [head, 'Ann,20,5', 'Ben,33,5', 'Cleo,40,5', 'Dan,51,5', sum(5)],
    ['Sheet1!B3'],
  ],
  [
    'the same the other way round',
    type(['B3', '33'], ['B5', '51']),
    removeBen,
    [head, 'Ann,20,5', 'Cleo,40,5', 'Dan,51,5', sum(4)],
    ['Sheet1!B3 (33)'],
  ],
  [
    'both add rows',
    all(insertRow, type(['A3', 'Amy'], ['B3', '25'])),
    all((ws) => ws.insertRowsBefore(4, 1), type(['A5', 'Cora'], ['B5', '45'])),
    [head, 'Ann,20,5', 'Amy,25', 'Ben,30,5', 'Cleo,40,5', 'Cora,45', 'Dan,50,5', sum(7)],
    [],
  ],
  [
    'here rows are sorted',
    all(insertRow, type(['A3', 'Amy'], ['B3', '25'], ['B5', '41'])),
    (ws) => ws._doSort(ws.getRange2('A2:C5')!, c_oKweSortOptions.Descending, 1),
    [head, 'Dan,50,5', 'Amy,25', 'Cleo,41,5', 'Ben,30,5', 'Ann,20,5', sum(6)],
    [],
  ],
])('%s in their copies of a workbook', (_what, others, own, rows, kept) => {
  // The first edit does nothing, which gives the state that both sides started from.
  const [before, now] = [() => undefined, others].map((edit) =>
    new BinaryFileWriter(edited(edit).workbook).Write().slice(),
  );
  const { workbook, ws, history } = edited(own);
  const copies = [before, now].map((binary) => readSource(workbook, binary!)!);
  history.Create_NewPoint();
  history.StartTransaction();
  const told = takeOthersCells(workbook, copies[0]!, copies[1]!);
  history.EndTransaction();
  expect({ rows: rowsOf(ws), told }).toEqual({ rows, told: kept });
});
