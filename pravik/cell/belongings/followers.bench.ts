/*
 * Times edits whose cost grows with the sheet: a row inserted above 100,000 cells, a filter on a
 * list of 100,000 rows, and a series filled down a column. The sheets are built while the suites
 * are collected, outside the timed functions. Nothing is put back between runs, so a row inserted
 * in one run is still there in the next.
 */
import { bench, describe } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { Range } from '../base/Range.ts';
import { startCalculation } from '../calculation/Calculation.ts';
import { addComment } from '../comments/CellComment.ts';
import { addRule } from '../rules/editRules.ts';
import { ruleOfRequest } from '../rules/ruleRequest.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { AutoFilter } from '../tables/AutoFilter.ts';
import { Filters } from '../tables/columnFilters.ts';
import { filterColumn, filtersOf, setFilter } from '../tables/filterRows.ts';
import { makeWorkbook } from '../testing/workbooks.ts';

startCalculation();
/**
 * With both times at zero the counts alone decide: one run to warm up, three that are measured.
 */
const options = { iterations: 3, time: 0, warmupIterations: 1, warmupTime: 0 };

function sheet(rows: number, columns: number): Worksheet {
  const { ws } = makeWorkbook();
  for (let row = 0; row < rows; row++)
    for (let col = 0; col < columns; col++)
      ws._getCell(row, col, (cell) => cell.setValue(String((row * 31 + col) % 97)));
  return ws;
}
function withBelongings(ws: Worksheet): Worksheet {
  const rule = { kind: 'compare', operator: 'greaterThan', values: ['5'], fill: 1, font: null } as const;
  for (let row = 0; row < 1000; row++) {
    // Row indexes count from zero and names from one: the second rule lies on row index 9 and is
    // read from A10. The last one, at 999 * 9 = 8991, still fits the 10,000 rows.
    addRule(ws, [new Range(0, row * 9, 3, row * 9)], ruleOfRequest(ws.workbook, rule, `A${row * 9 + 1}`));
    addComment(ws, row * 9, 1, 'Ann', 'Why?');
  }
  return ws;
}

describe('a row above 100,000 cells', () => {
  const plain = sheet(10_000, 10);
  bench('alone', () => void plain.insertRowsBefore(0, 1), options);
  const full = withBelongings(sheet(10_000, 10));
  bench('with 1,000 rules and 1,000 comments', () => void full.insertRowsBefore(0, 1), options);
});

describe('a list of 100,000 rows', () => {
  const list = sheet(100_000, 1);
  setFilter(list, null, Object.assign(new AutoFilter(), { Ref: new Range(0, 0, 0, 99_999) }));
  // Outlives the runs, so that each asks for another value than the run before.
  let next = 0;
  const filterNext = (): void => {
    const filter = new Filters();
    filter.Values.add(String(next++ % 97));
    filterColumn(list, filtersOf(list)[0]!, 0, filter);
  };
  bench('filtered by a value', filterNext, options);
});

describe.each([1000, 100_000])('%i cells', (count) => {
  const ws = sheet(2, 1);
  const fill = (): void => {
    // A1 and A2 hold 0 and 31, from which the series goes on.
    const from = ws.getRange2('A1:A2')!;
    from.promote(false, true, count - 1, from.canPromote(false, true, count - 1));
  };
  bench('filled with a series', fill, options);
});
