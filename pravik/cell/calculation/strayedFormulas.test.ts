/*
 * Checks which formulas on a second sheet are reported when rows of a list change places under
 * them. The formulas in column B of that sheet read the hours in column C of the list, and only
 * what stands beside them in column A differs between the cases.
 */
import { expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { editDefinesNames } from '../names/definedNames.ts';
import { kwe_CDefName } from '../names/kwe_CDefName.ts';
import { makeWorkbook } from '../testing/workbooks.ts';
import { startCalculation } from './Calculation.ts';
import { formulasStrayed } from './strayedFormulas.ts';

test.each([
  ['stand beside the name of another row now', ['Gruber', 'Bauer', 'Wagner'], ['B1', 'B2']],
  ['have names that come along', ['=Sheet1!A1', '=Sheet1!A2', '=Sheet1!A3'], []],
  ['stand beside no names of the list', ['First', 'Second', 'Third'], []],
])('tells which formulas of other sheets %s', (_name, names, expected) => {
  startCalculation();
  const list = {
    A1: 'Gruber',
    B1: 'Nurse',
    C1: '5',
    A2: 'Bauer',
    B2: 'Nurse',
    C2: '7',
    A3: 'Wagner',
    B3: 'Nurse',
    C3: '9',
  };
  const { ws, workbook } = makeWorkbook(list);
  const next = workbook.createWorksheet(null, 'Next');
  editDefinesNames(workbook, null, new kwe_CDefName(`${ws.getName()}_Hours`, `${ws.getName()}!$C$1:$C$3`));
  for (const [row, name] of names.entries()) {
    next.getCell3(row, 0).setValue(name);
    // Row 1 reads C1, which is Gruber's 5 at first and Bauer's 7 after the swap.
    next.getCell3(row, 1).setValue(`=${ws.getName()}!C${row + 1}`);
  }
  // It reads the whole list.
  next.getCell3(0, 2).setValue(`=SUM(${ws.getName()}_Hours)`);
  const { bbox } = ws.getRange2('A1:C3')!;
  // Swaps the first two rows as sorting would; column B is alike in both. Wagner's row stays, so
  // B3 is not expected.
  const found = formulasStrayed(ws, bbox, () => {
    for (const [cell, value] of Object.entries({ A1: 'Bauer', C1: '7', A2: 'Gruber', C2: '5' }))
      ws.getRange2(cell)!.setValue(value);
  });
  expect(found.map(({ range }) => range.getName()).sort()).toEqual(expected);
});
