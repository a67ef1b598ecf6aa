/*
 * Checks the calculation settings of a workbook in three ways: as recorded changes that can be
 * undone and survive saving, as limits on what is read from a file, and as rounding of values to
 * their number formats. The last test needs startCalculation before its workbook is made, since
 * its cells hold formulas.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { copyBlock } from '../clipboard/CopiedBlock.ts';
import { pasteBlock, pastedParts } from '../clipboard/pasteBlock.ts';
import { setFormulaEngine } from '../sheet/cells/formulaServices.ts';
import { makeWorkbook, reopen } from '../testing/workbooks.ts';
import { c_oKweCalcMode, setCalcMode } from './CCalcPr.ts';
import { kwe_CCalcSettings } from './kwe_CCalcSettings.ts';

it('keeps how formulas are calculated, takes it back, and writes it into the file', () => {
  const { workbook, history } = makeWorkbook();
  const settings = new kwe_CCalcSettings();
  // Settings nobody has touched equal a workbook whose properties are all still null.
  expect(settings.kwe_isEqual(workbook.calcPr)).toBe(true);
  settings.kwe_setIterativeCalc(true);
  settings.kwe_setMaxIterations(20);
  expect(settings.kwe_isEqual(workbook.calcPr)).toBe(false);
  // One point takes in the settings and the mode, so a single Undo sets all four properties back
  // to null.
  history.Create_NewPoint();
  workbook.calcPr.updateCalcProperties(settings, workbook);
  setCalcMode(workbook, c_oKweCalcMode.manual!);
  const { calcPr } = reopen(workbook);
  expect(settings.kwe_isEqual(calcPr)).toBe(true);
  expect([calcPr.isManual, calcPr.getIterateCount(), calcPr.getCalcId()]).toEqual([true, 20, null]);
  history.Undo();
  expect(workbook.calcPr).toMatchObject({ iterate: null, iterateCount: null, iterateDelta: null, calcMode: null });
  history.Redo();
  // The delta was never set here: 0.001 comes from the settings object, and replacing null with it
  // counts as a change.
  expect(workbook.calcPr).toMatchObject({ iterate: true, iterateCount: 20, iterateDelta: 0.001, calcMode: 0 });
  // What is the same already makes no step.
  history.Create_NewPoint();
  settings.kwe_setMaxChange(0.5);
  workbook.calcPr.updateCalcProperties(settings, workbook);
  // Only the delta differs, 0.5 after 0.001; the two equal values return from the recording before
  // anything is added.
  expect(history.LastItems).toHaveLength(1);
});

it('takes no more iterations from a file than there may be', () => {
  const { workbook } = makeWorkbook();
  // The setter writes the field as it is, so the limit shows only when the settings read it;
  // iterate, still null, reads as false.
  workbook.calcPr.setIterateCount(50_000);
  const settings = new kwe_CCalcSettings();
  settings.kwe_initSettings(workbook);
  expect([settings.kwe_getMaxIterations(), settings.kwe_getIterativeCalc()]).toEqual([32_767, false]);
});

it('counts with numbers as people see them, where the workbook says so', () => {
  startCalculation();
  const { workbook, ws, history } = makeWorkbook();
  workbook.calcPr.setFullPrecision(false);
  const numbers = (): (number | null)[] =>
    [0, 1, 2, 3].map((row) => ws.getCell3(row, 0).ofFirstCell((cell) => cell.getNumberValue()));
  ws.getRange2('A1:A3')!.setNumFormat('0.00');
  ws.getRange2('A1')!.setValue('1.004');
  ws.getRange2('A2')!.setValue('=A1/3');
  ws.getRange2('A3')!.setValue('=A2*3');
  ws.getRange2('A4')!.setValue('=A2/3');
  // Each result is rounded before the next formula reads it: 1.004 counts as 1, a third of it as
  // 0.33, three times that is 0.99, and 0.33/3 gives 0.11.
  const before = [1, 0.33, 0.99, 0.11];
  expect(numbers()).toEqual(before);
  ws.getRange2('A2')!.setNumFormat('0.0');
  expect(numbers()).toEqual([1, 0.3, 0.9, 0.1]);
  history.Undo();
  expect(numbers()).toEqual(before);
  ws.getRange2('A1')!.setValue('2.56');
  // The format changes the stored number, 2.56 to 3, so Undo has to bring back the number too.
  ws.getRange2('A1')!.setNumFormat('0');
  expect(numbers()[0]).toBe(3);
  history.Undo();
  expect(numbers()[0]).toBe(2.56);
  ws.getRange2('B1')!.setValue('7.129');
  const block = copyBlock(ws, new Range(1, 0, 1, 0));
  // Only the value is pasted, so 7.129 from the unformatted B1 is rounded by the format that A1
  // has, 0.00.
  pasteBlock(block, ws, new Range(0, 0, 0, 0), pastedParts.values);
  expect(numbers()[0]).toBe(7.13);
  setFormulaEngine(null);
});
