/*
 * Times recalculation on sheets of 5,000 and 10,000 rows whose formulas lean on shared ranges,
 * long chains or neighbouring cells. Each group fills its sheets while its benchmarks are being
 * registered, so that only the later change is measured there. The last three benchmarks of a
 * group work on one sheet, and each has to leave it with the same rows for the next.
 */
import { bench, describe } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { makeWorkbook } from '../testing/workbooks.ts';

startCalculation();
const options = { iterations: 3, time: 0, warmupIterations: 1, warmupTime: 0 };

/** A sheet with numbers in its first column, and formulas beside them. Those with "=" fill as many cells as they need. */
function sheet(count: number, ...formulas: ((row: number) => string)[]): Worksheet {
  const { workbook, ws } = makeWorkbook();
  workbook.dependencyFormulas.lockRecal();
  for (let row = 0; row < count; row++) {
    // 7919 shares no factor with the prime 100,003, so the numbers differ in up to 100,003 rows
    // and stand out of order: row 13 gets 102,947 - 100,003 = 2944.
    ws._getCell(row, 0, (cell) => cell.setValue(String((row * 7919) % 100_003)));
    for (const [place, formula] of formulas.entries())
      ws._getCell(row, place + 1, (cell) => {
        const text = formula(row + 1);
        if (text.startsWith('=')) cell.setValue(text);
        else cell.setFormula(text);
      });
  }
  workbook.dependencyFormulas.unlockRecal(true);
  return ws;
}
let next = 0;
/**
 * One counter serves all sheets and only grows, so no run writes the number that already stands
 * there.
 */
const changeFirst = (ws: Worksheet): void => ws._getCell(0, 0, (cell) => cell.setValue(String(++next)));
const changeAll = ({ workbook }: Worksheet): void => {
  workbook.dependencyFormulas.lockRecal();
  workbook.dependencyFormulas.unlockRecal(true);
};

const mixed = [
  (row: number) => `A${row}*2+1`,
  (row: number) => `IF(A${row}>5,"x",A${row})`,
  (row: number) => `SUM(A${row}:A${row + 9})`,
];

describe.each([5000, 10_000])('%i rows', (count) => {
  const totals = sheet(count, (row) => `SUM(A$1:A${row})`);
  bench('running totals after a change of the first number', () => changeFirst(totals), options);
  const searches = sheet(count, (row) => `MATCH(A${row},A$1:A$${count},0)`);
  bench('a search for each number in the unsorted column', () => changeFirst(searches), options);
  const chain = sheet(count * 10, (row) => (row === 1 ? 'A1' : `B${row - 1}+1`));
  bench('a chain of ten times as many cells', () => changeFirst(chain), options);
  const all = sheet(count, ...mixed);
  bench('three formulas a row, all anew', () => changeAll(all), options);
  const comeAndGo = (row: number): void => {
    all.insertRowsBefore(row, 1);
    all.removeRows(row, row);
  };
  // The last formula reads down to row count + 9, so a row at index count + 20 lies below
  // everything that is read.
  bench('a row below them comes and goes', () => comeAndGo(count + 20), options);
  bench('a row in their midst comes and goes', () => comeAndGo(count / 2), options);
});

// It makes a workbook each time, so that it comes last.
const spilling = (): void => void sheet(5000, (row) => `=SEQUENCE(1,3,A${row})`);
bench('5000 new formulas that fill their neighbours', spilling, options);
