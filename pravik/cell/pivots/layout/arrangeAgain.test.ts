/*
 * Checks that arrangedAgain merges two changes to the same starting layout: what one user wants is
 * applied to what others have made of it, without undoing their part.
 */
import { expect, test } from 'vitest';
import { arrangedAgain } from './arrangeAgain.ts';
import type { PivotSettings, PivotValue } from './arrangePivot.ts';

const sum = (field: number): PivotValue => ({ field, name: `Sum of ${field}`, way: 'sum', shownAs: 'normal' });
type Areas = Pick<PivotSettings, 'rows' | 'columns' | 'filters' | 'values'>;
const seen: Areas = { rows: [0, 1], columns: [2], filters: [], values: [sum(3)] };

// In the second case both sides start from value 3; others add 5, the user adds 4, and the result
// holds 3, 5 and 4.
test.each<[string, now: Partial<Areas>, wanted: Partial<Areas>, made: Partial<Areas>]>([
  ['nothing', {}, { rows: [1, 0] }, { rows: [1, 0], columns: [2], filters: [] }],
  ['another value', { values: [sum(3), sum(5)] }, { values: [sum(3), sum(4)] }, { values: [sum(3), sum(5), sum(4)] }],
  ['a value less', { values: [] }, { values: [sum(3), sum(4)] }, { values: [sum(4)] }],
  ['another row', { rows: [0, 1, 6] }, { rows: [1] }, { rows: [1, 6], columns: [2], filters: [] }],
  ['the same field elsewhere', { rows: [0, 1, 4] }, { filters: [4] }, { rows: [0, 1], columns: [2], filters: [4] }],
])('who arranges a pivot table keeps what others have made of it meanwhile: %s', (_what, others, wanted, made) => {
  const [before, now] = [seen, { ...seen, ...others }] as unknown as PivotSettings[];
  // Areas that a case leaves out of its expected result are not compared.
  expect(arrangedAgain(wanted, before!, now!)).toEqual(expect.objectContaining(made));
});
