/*
 * Checks three steps in the life of custom functions: reading their descriptions from script
 * comments, turning what a script returns into a cell value, and storing the list in a workbook.
 * The last one goes through a saved and reopened workbook as well as through undo.
 */
import { expect, it } from 'vitest';
import '../../common/index.ts';
import '../index.ts';
import { FormulaError, type Value } from '../calculation/values.ts';
import { makeWorkbook, reopen } from '../testing/workbooks.ts';
import { toResult } from './CCustomFunctionEngine.ts';
import { describeFunctions } from './describeFunctions.ts';
import { fileFunctions, readFunctions, setFileFunctions } from './fileFunctions.ts';

it('reads what functions say of themselves', () => {
  const script = `(function(){
    /** Not for formulas. */
    function helper(a) {}
    /**
     * Adds a share.
     * @customfunction
     * @localname {de} Anteil
     * @param {number} amount The amount.
     * @param {number} [share=0.5] The share.
     * @param rest
     * @returns {number[][]} The sum.
     */
    async function addShare(amount, share, rest) {}
  })();`;
  expect([...describeFunctions(script)]).toEqual([
    [
      'ADDSHARE',
      {
        text: 'Adds a share.',
        params: [
          { name: 'amount', type: 'number', isOptional: false },
          { name: 'share', type: 'number', isOptional: true, defaultValue: 0.5 },
          { name: 'rest', type: '', isOptional: false },
        ],
        returns: 'number[][]',
        localNames: new Map([['de', 'ANTEIL']]),
      },
    ],
  ]);
});

/**
 * Errors are compared by their text, other values as they are.
 */
const shown = (value: Value): unknown => (value instanceof FormulaError ? value.text : value);

// A flat list becomes one row, and an error text inside a list becomes the whole result.
it.each([
  [[1, 2, 3], '', [[1, 2, 3]]],
  [[[1], ['2', 3]], 'number[][]', [[1], [2, 3]]],
  [[1, null], '', '#VALUE!'],
  [{}, '', '#VALUE!'],
  [[1, '#N/A'], '', '#N/A'],
  [Number.NaN, 'number', '#NUM!'],
  [[], '', '#VALUE!'],
  [5, 'string', '5'],
])('takes %j of a script as %s', (value, type, expected) => {
  expect(shown(toResult(value, type))).toEqual(expected);
});

it('keeps functions with the workbook, beside its macros', () => {
  const { workbook, history } = makeWorkbook();
  const list = { macrosArray: [{ name: 'a', value: '1' }] };
  expect(readFunctions(JSON.stringify(list))).toEqual(list);
  expect(readFunctions('no list')).toBeNull();
  // The write joins the open step, so one must be open for Undo to take it back.
  history.Create_NewPoint();
  setFileFunctions(workbook, list);
  expect(fileFunctions(reopen(workbook))).toEqual(list);
  history.Undo();
  // With no scripts kept, the list is null, not empty.
  expect(fileFunctions(workbook)).toBeNull();
});
