/*
 * Moves, inserts and deletes cells under a handful of formulas, then undoes and redoes it all, and
 * after each step compares who reads which cell. One listing comes from the graph as the step left
 * it, the other from the same graph after its names are declared changed and it is calculated
 * again. Both have to be equal.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { makeWorkbook } from '../testing/workbooks.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

/** Who reads each cell of the first rows and columns. */
function readers(ws: Worksheet): string[] {
  const graph = ws.workbook.dependencyFormulas;
  // Ten columns by twenty rows, row after row: 23 is column 3 of row 2, which is D3.
  return Array.from({ length: 200 }, (_, at) => {
    const range = new Range(at % 10, Math.floor(at / 10), at % 10, Math.floor(at / 10));
    const found = graph.readersOf([{ ws, range }]).map(({ row, col, readings }) => {
      const cells = readings.map((one) => one.range.getName());
      return `${new Range(col, row, col, row).getName()}(${cells.join()})`;
    });
    // Sorted, because only the set of readers counts, not the order in which they are found.
    return `${range.getName()}: ${found.sort().join(' ')}`;
  });
}

test('who reads what is known after cells have come, gone and come back', () => {
  const { workbook, ws, history } = makeWorkbook();
  const { dependencyFormulas: graph } = workbook;
  graph.addDefNameOpen('prices', `${ws.getName()}!$A$5:$A$8`, null, null, 0);
  for (let row = 0; row < 40; row++) ws._getCell(row, 0, (cell) => cell.setValue(String(row)));
  // Most formulas stay where they are, so that the others are followed one by one.
  for (let row = 0; row < 60; row++) ws._getCell(row, 8, (cell) => cell.setFormula('$A$1+1'));
  const texts = [
    'SUM(A1:A6)',
    'A5*2',
    'SUM(prices)',
    'ROW(A6)',
    'SUM(A1:INDEX(A1:A9,6))',
    'SUM(OFFSET(A6,0,0,2,1))',
    'C2&"!"',
  ];
  // Four to a column: the fifth text goes to D1, the seventh to D3, where it reads the formula in
  // C2.
  for (const [at, text] of texts.entries())
    ws._getCell(at % 4, 2 + Math.floor(at / 4), (cell) => cell.setFormula(text));
  graph.calcTree();
  const rows = (first: number, last: number) => ws.getRange3(first, 0, last, 5);
  const steps: (() => unknown)[] = [
    () => rows(5, 6).addCellsShiftBottom(),
    () => rows(4, 5).deleteCellsShiftUp(),
    () => rows(7, 7).deleteCellsShiftUp(),
    () => ws.getRange3(0, 1, 9, 1).addCellsShiftRight(),
    () => ws.insertRowsBefore(30, 2),
    () => ws.removeRows(3, 5),
  ];
  const check = (name: string): void => {
    // This has to be listed before the two calls below, or both sides would show the same later
    // state.
    const found = readers(ws);
    graph.onNamesChanged();
    graph.calcTree();
    expect(found, name).toEqual(readers(ws));
  };
  for (const [at, step] of steps.entries()) {
    // Each step gets a point of its own, so that one Undo takes back one step.
    history.Create_NewPoint();
    step();
    check(`step ${at}`);
  }
  // Undo runs backwards: "undo 0" takes back the last step, whose removed rows held ROW(A6).
  for (const at of steps.keys()) {
    history.Undo();
    check(`undo ${at}`);
  }
  for (const at of steps.keys()) {
    history.Redo();
    check(`redo ${at}`);
  }
});
