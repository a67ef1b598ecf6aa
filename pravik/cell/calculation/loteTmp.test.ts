/*
 * Enters formulas one by one into F7 and prints each beside the text that the cell then shows.
 * Nothing is asserted, so a wrong result is seen only in the output.
 */
import { afterAll, beforeAll, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { setFormulaEngine } from '../sheet/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { makeWorkbook } from '../testing.ts';
import { startCalculation } from './Calculation.ts';
beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));
/**
 * Keeps the text of the last cell visited, so the name should mean a single cell.
 */
const shown = (ws: Worksheet, name: string): string => {
  let value = '';
  ws.getRange2(name)!._foreach((cell) => { value = cell.getValueWithoutFormat(); });
  return value;
};
test('x', () => {
  // A4 has no entry: formulas that name it meet an empty cell.
  const data = { A1: '1', A2: '2', A3: '3', B1: 'ab', B2: 'abc', B3: 'x', C1: '10', C2: '20', C3: '30', A9: '=1/0' };
  for (const f of ['+"abc"','-"abc"','50%','SUM({50,100}%)','{1,2}&{1,2,3}','SUM(LEN({1,2}&{1,2,3}))','SUM(LEN({1,2,3}&{1;2}))','SUM(A1:B2 B2:C3)','SUM(A1:B2 C3)','A1:A2 A2:B2','SUM(A1:C1:C3)','SUM((1/0):A1)','SUM(A1:(1/0))','(1+1) A1','1/0&"a"','"a"&1/0','MATCH(3,{1,2,2,4})','MATCH(2,{1,2,2,4})','MATCH(0,{1,2,2,4})','MATCH("B",{"a","b","c"})','MATCH(3,{1,"2",TRUE,4})','MATCH(TRUE,{1,"2",TRUE,4})','LOOKUP("é",{"e","é","f"})','""+0','" 5 "*1','"1/2/2024"*1','"12 %"*1','"a"<1','TRUE>"z"','A1<"a"','ISERROR(#N/A)','#n/a','ERROR.TYPE(#NULL!)','Sheet1!A1:A3 Sheet1!A2','ISREF(A1:B2 A2)','"abc"=B2','A4=""','A4=0','A4=FALSE','-A4','A4&"x"','2A1','3(2)','(2)(3)','A1(2)','{1,"a";TRUE,2}','COLUMNS({1,2}&{1,2,3})','TEXTJOIN(",",TRUE,{1,2}&{1,2,3})']) {
    // A new workbook for each formula keeps one entry from affecting the next.
    const ws = makeWorkbook(data).aWorksheets[0]!;
    let r='';
    // An exception becomes the printed result, and the formulas behind it still run.
    try { ws.getRange2('F7')!._foreach((cell) => cell.setValue(`=${f}`)); r = shown(ws,'F7'); } catch (e) { r = 'THROW ' + e; }
    console.log(f.padEnd(36), r);
  }
});
