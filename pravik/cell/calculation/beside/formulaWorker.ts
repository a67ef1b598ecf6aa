// Works out formulas that take long, beside the page. It reads the whole workbook, so that a formula finds what it asks for.
import '../../../common/index.ts';
import '../../index.ts';
import { resetIds, setHistory } from '../../../common/base/globals.ts';
import { lifeSign } from '../../../common/base/signOfLife.ts';
import { setCurrentCultureInfo } from '../../../common/numbers/culture.ts';
import { BinaryFileReader } from '../../binary/BinaryFileReader.ts';
import { SpreadsheetHistory } from '../../history/SpreadsheetHistory.ts';
import { Workbook } from '../../workbook/Workbook.ts';
import { type Calculation, startCalculation } from '../Calculation.ts';
import { type FormulaAnswer, type FormulaTasks, toSent } from './messages.ts';

startCalculation();

addEventListener('message', ({ data }: MessageEvent<FormulaTasks>) => {
  setCurrentCultureInfo(...data.culture);
  resetIds();
  const workbook = new Workbook();
  setHistory(new SpreadsheetHistory(workbook));
  const formulas = workbook.dependencyFormulas as Calculation;
  // The values are there, but for those that are asked for.
  formulas.lockRecal();
  new BinaryFileReader().Read(data.workbook, workbook);
  for (const { id, sheet, row, col, formula, filling } of data.tasks) {
    const ws = workbook.getWorksheet(sheet);
    const values = ws ? formulas.workOutAlone(formula, { ws, row, col }, filling) : null;
    postMessage({ id, values: values && toSent(values) } satisfies FormulaAnswer);
  }
});
postMessage(lifeSign);
