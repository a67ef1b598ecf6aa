import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import '../../common/index.ts';
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { kwe_CHandlersList } from '../../common/base/kwe_CHandlersList.ts';
import { pause } from '../../common/view/frames.ts';
import { Range } from '../base/Range.ts';
import '../index.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { foldGroup, outlineGroups } from '../sheet/lines/outline.ts';
import { AutoFilter } from '../tables/AutoFilter.ts';
import { Filters } from '../tables/columnFilters.ts';
import { removeDuplicates } from '../tables/duplicates.ts';
import { filterColumn, filtersOf, isToHide, setFilter } from '../tables/filterRows.ts';
import { makeWorkbook, reopen } from '../testing/workbooks.ts';
import type { Helper } from './beside/Helper.ts';
import { type FormulaTask, fromSent, toSent } from './beside/messages.ts';
import { type Calculation, startCalculation } from './Calculation.ts';

// A clock that goes on by some milliseconds at each look.
let now = 0;
let step = 10;
beforeEach(() => {
  startCalculation();
  step = 10;
  vi.spyOn(performance, 'now').mockImplementation(() => (now += step));
});
afterEach(() => {
  setFormulaEngine(null);
  vi.restoreAllMocks();
});

class TestHelper {
  isThere = true;
  tasks: FormulaTask[] = [];
  get isAtWork(): boolean {
    return this.tasks.length > 0;
  }
  add = (task: Omit<FormulaTask, 'id'>): void => void this.tasks.push({ ...task, id: 0 });
  drop = (_sheet: number, row: number, col: number): void => {
    this.tasks = this.tasks.filter((task) => task.row !== row || task.col !== col);
  };
  giveBack = (): FormulaTask[] => this.tasks.splice(0);
  begin = (): void => undefined;
}

function longSheet(formula = 'A1*2', rows = 100) {
  const { ws, workbook, history } = makeWorkbook({ A1: '1' });
  const formulas = workbook.dependencyFormulas as Calculation;
  const helper = new TestHelper();
  formulas.shareTime(() => helper as unknown as Helper);
  formulas.lockRecal();
  for (let row = 0; row < rows; row++) ws._getCell(row, 1, (cell) => cell.setFormula(row ? `B${row}+1` : formula));
  formulas.unlockRecal(true);
  formulas.finishCalculation();
  const value = (name: string): string => ws.getRange2(name)!.getValue();
  const change = (text: string): void => ws._getCell(0, 0, (cell) => cell.setValue(text));
  return { ws, workbook, history, formulas, helper, value, change };
}
const whenDone = (formulas: Calculation): Promise<void> =>
  vi.waitFor(() => expect(formulas.isCalculating).toBe(false), { timeout: 10_000 });

it('works out many formulas in turns, which changes join and steps back, too', async () => {
  const { formulas, value, change, history } = longSheet();
  history.Create_NewPoint();
  change('5');
  expect([formulas.isCalculating, value('B100')]).toEqual([true, '101']);
  history.Create_NewPoint();
  change('7');
  await whenDone(formulas);
  expect([value('B1'), value('B100')]).toEqual(['14', '113']);
  history.Undo();
  expect(formulas.isCalculating).toBe(true);
  await whenDone(formulas);
  expect([value('A1'), value('B100')]).toEqual(['5', '109']);
});

it('lets a workbook be shown first that has come with its values', async () => {
  const { formulas, value, change } = longSheet();
  let tellShown = (): void => {};
  const isShown = new Promise<void>((resolve) => {
    tellShown = resolve;
  });
  const helper = new TestHelper() as unknown as Helper;
  const calculateAll = (): void => {
    formulas.lockRecal();
    formulas.unlockRecal(true);
  };
  formulas.shareTime(() => helper, isShown);
  const turn = vi.spyOn(formulas.graph, 'all');
  calculateAll();
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect([formulas.isCalculating, turn.mock.calls.length]).toEqual([true, 0]);
  // Who needs results does not wait for that.
  formulas.finishCalculation();
  expect([formulas.isCalculating, turn.mock.calls.length > 0]).toEqual([false, true]);

  calculateAll();
  tellShown();
  await whenDone(formulas);
  formulas.shareTime(() => helper, new Promise(() => undefined));
  // A cell without a value does not, either.
  change('5');
  await whenDone(formulas);
  expect(value('B100')).toBe('109');
});

it.each([
  [100, false],
  [600, true],
])('of %i formulas, those whose results change every day wait for the page: %s', async (rows, areWaiting) => {
  const { ws, formulas } = longSheet('A1*2', rows);
  formulas.shareTime(() => new TestHelper() as unknown as Helper, new Promise(() => undefined));
  formulas.addToChangedCell({ ws, nRow: 0, nCol: 1 }, true);
  formulas.calcTree();
  if (!areWaiting) return whenDone(formulas);
  await new Promise((resolve) => setTimeout(resolve, 100));
  expect(formulas.isCalculating).toBe(true);
});

it('has all results at once for somebody who needs them, and goes on with what was stopped at the next change', () => {
  const { ws, formulas, value, change } = longSheet();
  change('5');
  formulas.finishCalculation();
  expect([formulas.isCalculating, value('B100')]).toEqual([false, '109']);
  change('7');
  formulas.interrupt();
  expect([formulas.isCalculating, value('B100')]).toEqual([false, '109']);
  ws._getCell(0, 5, (cell) => cell.setValue('1'));
  formulas.finishCalculation();
  expect(value('B100')).toBe('113');
});

it('tells when results come late: people may have seen the cells without them', async () => {
  const { workbook, formulas, change } = longSheet();
  await pause();
  const turns: boolean[][] = [];
  workbook.handlers = new kwe_CHandlersList();
  workbook.handlers.add('calculationTurn', (...turn: boolean[]) => void turns.push(turn));
  step = 0;
  change('5');
  step = 10;
  change('7');
  formulas.finishCalculation();
  // Nothing is left of the time that changes may take before the page goes on.
  change('9');
  formulas.finishCalculation();
  expect(turns).toEqual([
    [false, false],
    [true, false],
    [false, true],
    [false, true],
  ]);
});

it('sorts and compares by the results of formulas that are still being worked out', () => {
  const { ws, formulas, value, change } = longSheet();
  for (const [place, text] of Object.entries({ D1: '=B100', D2: '105', E1: '=B100', E2: '101' }))
    ws.getRange2(place)!.setValue(text);
  formulas.finishCalculation();
  change('5');
  expect(removeDuplicates(ws, new Range(4, 0, 4, 1), [0]).removed).toBe(0);
  change('1');
  formulas.finishCalculation();
  change('5');
  ws._doSort(ws.getRange2('D1:D2')!, c_oKweSortOptions.Ascending, 3);
  expect(value('D1')).toBe('105');
});

it('leaves rows out by what formulas give that are still being worked out', () => {
  const { ws, formulas, change } = longSheet();
  for (const [place, text] of Object.entries({ D1: 'Last', D2: '=B100' })) ws.getRange2(place)!.setValue(text);
  formulas.finishCalculation();
  setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(3, 0, 3, 1) }));
  filterColumn(ws, filtersOf(ws)[0]!, 0, Object.assign(new Filters(), { Values: new Set(['101']) }));
  expect(isToHide(ws, 1)).toBe(false);
  change('5');
  expect(isToHide(ws, 1)).toBe(true);
});

it('works out what depends on shown rows once when a group opens, not with each row that a filter leaves out', () => {
  const { ws, formulas, workbook, change } = longSheet();
  for (let row = 1; row <= 20; row++) ws.getCell3(row - 1, 3).setValue(String(row));
  ws.getRange2('E1')!.setValue('=SUBTOTAL(109,D2:D20)');
  setFilter(ws, null, Object.assign(new AutoFilter(), { Ref: new Range(3, 0, 3, 19) }));
  filterColumn(ws, filtersOf(ws)[0]!, 0, Object.assign(new Filters(), { Values: new Set(['2']) }));
  ws.setGroupRow(false, 1, 19);
  const [group] = outlineGroups(ws, true);
  foldGroup(ws, true, group!, true);
  change('5');
  formulas.finishCalculation();
  let turns = 0;
  workbook.handlers = new kwe_CHandlersList();
  workbook.handlers.add('calculationTurn', () => void turns++);
  foldGroup(ws, true, group!, false);
  formulas.finishCalculation();
  expect([ws.getRange2('E1')!.getValue(), turns < 6]).toEqual(['2', true]);
});

it('hands long formulas over, and those that use them follow', async () => {
  const { workbook, formulas, helper, value, change } = longSheet('REDUCE(0,SEQUENCE(9000),LAMBDA(a,b,a+A1))');
  expect(value('B100')).toBe('9099');
  step = 100;
  change('2');
  await vi.waitFor(() => expect(helper.tasks).toHaveLength(1));
  expect([formulas.isCalculating, value('B1')]).toEqual([true, '9000']);
  // Another sheet comes before its own meanwhile.
  workbook.createWorksheet(0, 'First');
  await vi.waitFor(() => expect(helper.tasks).toHaveLength(1));
  const task = helper.tasks.pop()!;
  const copy = reopen(workbook);
  const answer = (copy.dependencyFormulas as Calculation).workOutAlone(
    task.formula,
    { ws: copy.getWorksheet(task.sheet)!, row: task.row, col: task.col },
    task.filling,
  )!;
  formulas.onResult(task, fromSent(structuredClone(toSent(answer))));
  await whenDone(formulas);
  expect([value('B1'), value('B100')]).toEqual(['18000', '18099']);
});

it('works out nothing for cells that were taken back while it looked for what they concern', async () => {
  const { ws, history, formulas } = longSheet();
  const count = 3000;
  // The next turn ends while it is still looking.
  await pause();
  step = 60;
  history.Create_NewPoint();
  ws.getRange2(`D1:D${count}`)!.changeAsOne(() => {
    for (let row = 0; row < count; row++) ws._getCell(row, 3, (cell) => cell.setFormula(`C${row + 1}*2`));
  });
  expect(formulas.isCalculating).toBe(true);
  history.Undo();
  await whenDone(formulas);
  expect(ws.getRange2(`D${count}`)!.getValue()).toBe('');
});
