/*
 * Checks that cells hidden from the current user stay hidden when reached through formulas,
 * sparklines and slicer items. The first test adds such sources as a user who may see the cells
 * and as one who may not, and reads the answer of `checkEdit`. The second changes what standing
 * formulas depend on, so it also asks the function that `watchHidden` gives out. Both put a change
 * in a history point of its own, judge its items and undo it, so cases don't build on one another.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { c_oSerUserProtectedRangeType as Access } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { changeNames } from '../names/definedNames.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { itemsOfColumn } from '../slicers/columnItems.ts';
import { setSparklineGroups } from '../sparklines/sheetSparklines.ts';
import { sparklineGroup } from '../sparklines/sparklineGroup.ts';
import { fillColumn, growTable, growthAt } from '../tables/growTable.ts';
import { addTable } from '../tables/tableCommands.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { checkEdit } from './checkEdit.ts';
import { watchHidden } from './hiddenSources.ts';
import { CUserProtectedRange, CUserProtectedRangeUserInfo } from './userProtectedRanges.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

it('keeps hidden values from formulas, small charts and slicers of those who may not see them', () => {
  const data = { A1: 'Name', A2: 'Ann', B1: 'Pay', B2: '7', C1: 'More', D1: '=SUM(B1:B9)', D2: '=SUM(B2:B2)' };
  const { ws, workbook, history } = makeWorkbook(data);
  let name = 'Ann';
  // The name is looked up when asked for, so assigning `name` later turns Ann's workbook into
  // Bob's. The id is the same for both, which leaves the name to tell them apart.
  Object.assign(workbook, { oApi: { DocInfo: { get_UserId: () => 'same', get_UserName: () => name } } });
  const ann = Object.assign(new CUserProtectedRangeUserInfo(), { name: 'Ann', type: Access.edit });
  const pay = ws.getRange2('B2:B3')!.bbox.clone();
  const range = Object.assign(new CUserProtectedRange(), { type: Access.notView, sqref: [pay], users: [ann] });
  const table = addTable(ws, ws.getRange2('A1:C2')!.bbox.clone(), true, '');
  ws.getRange2('C2')!.setValue('=[@Pay]*2');
  fillColumn(ws, table, 1, 2);
  const valuesOfPay = (): string[] => itemsOfColumn(ws, table, 1).map(({ text }) => text);
  expect(valuesOfPay()).toEqual(['7']);
  ws.editUserProtectedRanges(null, range, true);
  // The new point comes first so that `LastItems` holds this change alone and `Undo` takes back
  // nothing else.
  const isRefused = (change: () => void): boolean => {
    history.Create_NewPoint();
    change();
    const error = checkEdit(workbook, history.LastItems);
    history.Undo();
    return error === c_oKweError.ID.UserProtectedRange;
  };
  const type = (cell: string, text: string) => () => ws.getRange2(cell)!.setValue(text);
  const chart = (data: string) => () => {
    const group = new sparklineGroup().default();
    const source = { ws, range: ws.getRange2(data)!.bbox };
    group.setSparklinesFromRange(source, ws.getRange2('E5')!.bbox);
    setSparklineGroups(ws, [group]);
  };
  // Ann may see B2, so this sparkline is one that others have made, like D1 and D2. It stays for
  // Bob's cases, whose renames and inserted rows have to carry it along without a refusal.
  chart('B1:B2')();
  expect([type('E1', '=B2+1'), chart('B2:B2')].map(isRefused)).toEqual([false, false]);
  name = 'Bob';
  expect(valuesOfPay()).toEqual(['']);
  // What counts is the cells a formula reaches, not its text: `OFFSET(A2,0,1)` is B2. Moving D1
  // keeps its formula and brings nothing new, but copying it to D2 shifts B1:B9 to B2:B10, a new
  // formula that reads B2.
  const cases: [change: () => void, isRefused: boolean][] = [
    [type('E1', '=B2+1'), true],
    [type('E1', '=SUM(A:C)'), true],
    [type('E1', '=INDIRECT("B"&2)'), true],
    [type('E1', '=OFFSET(A2,0,1)'), true],
    [type('E1', '=SUM(A1:A9)+D1'), false],
    [chart('B2:B2'), true],
    [chart('A1:A2'), false],
    // What others have made of hidden cells stays where it is, goes where these go, and takes in new rows.
    [() => growTable(ws, growthAt(ws, 2, 0)!), false],
    [() => ws.setName('Wages'), false],
    [() => ws.changeColumnNames(table, ['Person', 'Sum', 'Twice']), false],
    [() => ws.insertRowsBefore(0, 1), false],
    [() => ws._moveRange(ws.getRange2('D1')!.bbox, ws.getRange2('G1')!.bbox), false],
    [() => ws._moveRange(ws.getRange2('D1')!.bbox, ws.getRange2('D2')!.bbox, true), true],
  ];
  expect(cases.map(([change]) => isRefused(change))).toEqual(cases.map(([, expected]) => expected));
});

it('keeps formulas that were allowed from being led to hidden values', () => {
  // E1 and E2 hold addresses as text. E3 passes on E2, so typing into E2 changes what H1 reads
  // without touching H1.
  const data = { B1: '5', B2: '7', B3: '8', C1: '1', C2: '2', E1: 'B2', E2: 'C1', E3: '=E2' };
  const { ws, workbook, history } = makeWorkbook(data);
  const name = (Ref: string) => ({ Name: 'Rate', Ref, LocalSheetId: null, Hidden: null });
  changeNames(workbook, [name('Sheet1!$C$1')]);
  const type = (cell: string, text: string) => () => ws.getRange2(cell)!.setValue(text);
  // At the start G1 and G2 reach B2:B3, while the formulas in H reach visible cells: with 2 in C2,
  // `OFFSET(A1,0,C2)` is C1.
  const formulas = {
    // Ann's own, made of hidden cells: a total, and one that somebody chooses a cell for.
    G1: '=SUM(OFFSET(B1,1,0,2))',
    G2: '=INDIRECT(E1)',
    H1: '=INDIRECT(E3)',
    H2: '=Rate*2',
    H3: '=OFFSET(A1,0,C2)',
    H4: '=INDIRECT("C2")',
  };
  for (const [cell, text] of Object.entries(formulas)) type(cell, text)();
  const pay = ws.getRange2('B2:B3')!.bbox.clone();
  ws.editUserProtectedRanges(
    null,
    Object.assign(new CUserProtectedRange(), { type: Access.notView, sqref: [pay] }),
    true,
  );
  Object.assign(workbook, { oApi: { DocInfo: { get_UserId: () => 'bob', get_UserName: () => 'Bob' } } });
  const isRefused = (change: () => void): boolean => {
    history.Create_NewPoint();
    // Has to run before the change, since it marks the formulas that read hidden cells already.
    // One that reads them afterwards without a mark has been led there.
    const leadsToHidden = watchHidden(workbook)!;
    change();
    const isLed = checkEdit(workbook, history.LastItems) !== c_oKweError.ID.No || leadsToHidden(history.LastItems);
    history.Undo();
    return isLed;
  };
  // With 1 in C2, H3 reads B1, just above the hidden cells. A new first column shifts those to
  // C2:C3, under the fixed text "C2" of H4. Pointing E1 at B3 passes, as G2 read a hidden cell
  // before.
  const cases: [change: () => void, isRefused: boolean][] = [
    [type('E2', 'C2'), false],
    [type('E2', 'B2'), true],
    [type('C2', '1'), false],
    [() => ws.insertRowsBefore(0, 1), false],
    [() => changeNames(workbook, [name('Sheet1!$C$2')]), false],
    [() => changeNames(workbook, [name('Sheet1!$B$2')]), true],
    [() => ws.insertColsBefore(0, 1), true],
    [type('E1', 'B3'), false],
    [() => ws._moveRange(ws.getRange2('G1:G2')!.bbox, ws.getRange2('K1:K2')!.bbox), false],
  ];
  expect(cases.map(([change]) => isRefused(change))).toEqual(cases.map(([, expected]) => expected));
});
