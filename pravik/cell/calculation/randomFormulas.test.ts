/*
 * Puts random edits to a workbook, forty for each of twelve seeds, and checks after every edit
 * that nothing shown differs from a full recalculation. Each step draws a sheet, a cell, a kind of
 * edit and a text, which comes from `formulaFor` or a short list of plain values. `stateOf` then
 * reads all sheets twice, before and after the recalculation. The engine is started once for all
 * seeds and taken out at the end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { randomFrom } from '../../../tests/fuzz/damage.ts';
import '../../common/index.ts';
import '../index.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { dumpSheet, makeWorkbook } from '../testing/workbooks.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { startCalculation } from './Calculation.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

// Formulas of all kinds that read cells to their left, on any sheet: whatever is changed, the cells show what they would if
// everything were worked out anew.

const letters = 'ABCDEFGH';

/** A formula for a column, from those whose cells are hard to tell. */
function formulaFor(col: number, below: (limit: number) => number): string {
  // One time in four the sheet stays unnamed, and the reference means the formula's own sheet.
  const sheet = (): string => ['', 'Sheet1!', 'Sheet2!', 'Sheet3!'][below(4)]!;
  // Needs a column above 0: for column 3 it draws from A, B and C, so a formula never names its
  // own column here.
  const letter = (): string => letters[below(col)]!;
  const row = (): number => 1 + below(8);
  const cell = (): string => `${sheet()}${letter()}${row()}`;
  const column = (): string => {
    const [name, first] = [letter(), row()];
    // Four rows from the first one: a draw of row 8 gives B8:B11, past the eight rows into which
    // texts are typed.
    return `${sheet()}${name}${first}:${name}${first + 3}`;
  };
  // Kept as functions so that only the chosen formula draws random numbers.
  const formulas = [
    () => `${cell()}+${cell()}`,
    () => `IF(${cell()}>3,${cell()},SUM(${column()}))`,
    () => `SUM(Sheet1:Sheet3!${letter()}${row()})`,
    () => `SUMIF(${column()},">2",${cell()})`,
    () => `SUM(A${row()}:INDEX(${letters[col - 1]}1:${letters[col - 1]}8,${row()}))`,
    () => `SUM(OFFSET(${cell()},${below(3)},0,2,1))`,
    () => `N(INDIRECT("Sheet${1 + below(3)}!${letter()}"&${row()}))`,
    () => `SUM(${letter()}:${letter()})`,
    () => `SUM(${letter()}${row()}#)`,
    () => `SEQUENCE(MIN(5,MAX(1,N(${cell()}))))`,
    () => `FILTER(${column()},${column()}>3,0)`,
    () => `SORT(${column()})`,
    () => `${column()}*2`,
    () => `ROW()+ROWS(${column()})`,
    () => `COUNTBLANK(${column()})`,
    () => `@${column()}`,
  ];
  return formulas[below(formulas.length)]!();
}

const stateOf = (workbook: Workbook): string[] =>
  workbook.aWorksheets.flatMap((ws) =>
    dumpSheet(ws)
      .filter((line) => !line.endsWith(' '))
      .map((line) => `${ws.getName()} ${line}`),
  );

test.each([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12])('what is changed step by step is as if it were new (%i)', (seed) => {
  const random = randomFrom(seed);
  const below = (limit: number): number => Math.floor(random() * limit);
  const { workbook, history } = makeWorkbook();
  for (const _ of [2, 3]) workbook.createWorksheet();
  const done: string[] = [];
  for (let step = 0; step < 40; step++) {
    const ws = workbook.getWorksheet(below(workbook.getWorksheetCount()))!;
    const [row, col, kind] = [below(8), below(8), below(16)];
    const whole = ws.getRange3(row, 0, row, 16_383).bbox;
    // The first column has nothing to its left, so it gets plain values only; elsewhere that
    // happens about one time in three.
    const text = col === 0 || below(3) === 0 ? ['1', '5', '9', 'x', '', '3'][below(6)]! : `=${formulaFor(col, below)}`;
    history.Create_NewPoint();
    // Kinds 9 to 15 have no branch and type the text, as does any lower kind whose condition
    // fails.
    if (kind === 0 && !ws.checkShift(whole, false, true)) ws.insertRowsBefore(row, 1);
    else if (kind === 1 && !ws.checkShift(whole, false, false)) ws.removeRows(row, row);
    else if (kind === 2) workbook.replaceWorksheet(below(3), below(3));
    else if (kind === 3 && workbook.getWorksheetCount() < 5) workbook.createWorksheet(below(3));
    else if (kind === 4 && workbook.getWorksheetCount() > 3) workbook.removeWorksheet(below(3));
    else if (kind === 5) history.Undo();
    else if (kind === 6) history.Redo();
    else if (kind === 7 && !ws.checkShift(ws.getCell3(row, col).bbox, false, true))
      ws.getCell3(row, col).addCellsShiftBottom();
    else if (kind === 8 && !ws.checkShift(ws.getCell3(row, col).bbox, true, false))
      ws.getCell3(row, col).deleteCellsShiftLeft();
    else ws.getCell3(row, col).setValue(text);
    done.push(`${kind} ${ws.getName()} ${row} ${col} ${text}`);
    // Has to be read before the recalculation below, or the state would be compared with itself.
    const shown = stateOf(workbook);
    workbook.dependencyFormulas.lockRecal();
    workbook.dependencyFormulas.unlockRecal(true);
    expect(shown, done.slice(-5).join('\n')).toEqual(stateOf(workbook));
  }
});
