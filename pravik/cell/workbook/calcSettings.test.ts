import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { makeWorkbook, reopen } from '../testing/workbooks.ts';
import { c_oKweCalcMode, setCalcMode } from './CCalcPr.ts';
import { kwe_CCalcSettings } from './kwe_CCalcSettings.ts';

it('keeps how formulas are calculated, takes it back, and writes it into the file', () => {
  const { workbook, history } = makeWorkbook();
  const settings = new kwe_CCalcSettings();
  expect(settings.kwe_isEqual(workbook.calcPr)).toBe(true);
  settings.kwe_setIterativeCalc(true);
  settings.kwe_setMaxIterations(20);
  expect(settings.kwe_isEqual(workbook.calcPr)).toBe(false);
  history.Create_NewPoint();
  workbook.calcPr.updateCalcProperties(settings, workbook);
  setCalcMode(workbook, c_oKweCalcMode.manual!);
  const { calcPr } = reopen(workbook);
  expect(settings.kwe_isEqual(calcPr)).toBe(true);
  expect([calcPr.isManual, calcPr.getIterateCount(), calcPr.getCalcId()]).toEqual([true, 20, null]);
  history.Undo();
  expect(workbook.calcPr).toMatchObject({ iterate: null, iterateCount: null, iterateDelta: null, calcMode: null });
  history.Redo();
  expect(workbook.calcPr).toMatchObject({ iterate: true, iterateCount: 20, iterateDelta: 0.001, calcMode: 0 });
  // What is the same already makes no step.
  history.Create_NewPoint();
  settings.kwe_setMaxChange(0.5);
  workbook.calcPr.updateCalcProperties(settings, workbook);
  expect(history.LastItems).toHaveLength(1);
});

it('takes no more iterations from a file than there may be', () => {
  const { workbook } = makeWorkbook();
  workbook.calcPr.setIterateCount(50_000);
  const settings = new kwe_CCalcSettings();
  settings.kwe_initSettings(workbook);
  expect([settings.kwe_getMaxIterations(), settings.kwe_getIterativeCalc()]).toEqual([32_767, false]);
});
