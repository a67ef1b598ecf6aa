import { afterAll, beforeAll, expect, test } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { setFormulaEngine } from '../sheet/formulaServices.ts';
import { makeWorkbook } from '../testing.ts';
import { startCalculation } from './Calculation.ts';

beforeAll(startCalculation);
afterAll(() => setFormulaEngine(null));

test.each([
  ['=A1*2', '$5.00'],
  ['=SUM(A1:A1)+B1', '$3.50'],
  ['=DATE(2024,3,1)', '3/1/2024'],
  ['=C1-C2', '2'],
  ['=C1+1', '1/4/2024'],
  ['=IF(B1,B1/4,A1)', '0.25'],
  ['=COUNT(A1:B1)', '2'],
  ['=5%', '5%'],
])('%s shows %s', (formula, shown) => {
  const { ws } = makeWorkbook({ A1: '$2.50', B1: '1', C1: '1/3/2024', C2: '1/1/2024', E5: formula });
  expect(ws.getRange2('E5')!.getValue()).toBe(shown);
});
