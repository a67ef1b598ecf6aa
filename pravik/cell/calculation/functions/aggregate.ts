import type { Worksheet } from '../../sheet/Worksheet.ts';
import { isFilteredOut } from '../../tables/filterRows.ts';
import type { Evaluator } from '../Evaluator.ts';
import { functionOf } from '../functionTable.ts';
import { errors, FormulaError, Reference, type Scalar, toNumber, Unsupported, type Value } from '../values.ts';
import { refuseLost } from './shared.ts';

/** What SUBTOTAL and AGGREGATE work out, by the number that the formula gives. */
const names = [
  'AVERAGE',
  'COUNT',
  'COUNTA',
  'MAX',
  'MIN',
  'PRODUCT',
  'STDEV.S',
  'STDEV.P',
  'SUM',
  'VAR.S',
  'VAR.P',
  'MEDIAN',
  'MODE.SNGL',
  'LARGE',
  'SMALL',
  'PERCENTILE.INC',
  'QUARTILE.INC',
  'PERCENTILE.EXC',
  'QUARTILE.EXC',
];
/** The totals that need nothing but their cells. */
export const totalNames: readonly string[] = names.slice(0, 11);
/** From here on, the function has a second argument of its own. */
const firstWithArgument = 14;
/** What is left out, by the number that the formula gives. */
const skips = (option: number): { nested: boolean; hidden: boolean; errors: boolean } => ({
  nested: option <= 3,
  hidden: option === 1 || option === 3 || option === 5 || option === 7,
  errors: option === 2 || option === 3 || option === 6 || option === 7,
});

/** Whether the formula of a cell works a total out, and be it within something else: such totals are not counted twice. */
export function hasTotal(ws: Worksheet, row: number, col: number): boolean {
  let hasOne = false;
  ws._getCellNoEmpty(row, col, (cell) => {
    const formula = cell?.isFormula() ? cell.getFormula() : '';
    hasOne = /\b(?:SUBTOTAL|AGGREGATE)\(/i.test(formula.replace(/"[^"]*"/g, ''));
  });
  return hasOne;
}

/** Works one of many functions out, without hidden rows, errors or other totals. */
export function aggregate(evaluator: Evaluator, ...given: (Value | undefined)[]): Value {
  const [code, option] = given.slice(0, 2).map((value) => Math.trunc(toNumber(evaluator.scalar(value)))) as [
    number,
    number,
  ];
  const name = names[code - 1];
  if (!name || option < 0 || option > 7) return errors.value;
  const skip = skips(option);
  const clean = (value: Value | undefined): Value | undefined => {
    const isCells = value instanceof Reference;
    const kept: Scalar[] = [];
    for (const [index, row] of evaluator.matrix(value).entries()) {
      if (isCells) {
        const at = value.range.r1 + index;
        if (skip.hidden ? value.ws.getRowHidden(at) : isFilteredOut(value.ws, at)) continue;
      }
      for (const [col, cell] of row.entries()) {
        if (skip.errors && cell instanceof FormulaError) continue;
        const isTotal = isCells && skip.nested && hasTotal(value.ws, value.range.r1 + index, value.range.c1 + col);
        if (!isTotal && !(isCells && cell === null)) kept.push(cell);
      }
    }
    return [kept];
  };
  const entry = functionOf(name);
  if (!entry || !('values' in entry)) throw new Unsupported(name);
  if (code < firstWithArgument) {
    refuseLost(...given.slice(2));
    return entry.values(evaluator, given.slice(2).map(clean));
  }
  return given.length === 4 ? entry.values(evaluator, [clean(given[2]), given[3]]) : errors.value;
}
