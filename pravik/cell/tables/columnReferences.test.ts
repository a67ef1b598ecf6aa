/*
 * Compares whole formula texts before and after table columns are shifted sideways or dropped.
 */
import { expect, test } from 'vitest';
import { dropColumns, shiftColumns } from './columnReferences.ts';

/**
 * The brackets in the second name force an escaping ' and an extra pair around it.
 */
const columns = ['a', 'b [x]', 'c'];

// Places wrap around: c by 1 gives a, a by -1 gives c, and 3 is a full round.
test.each([
  ['SUM(T[a])', 1, "SUM(T[[b '[x']]])"],
  ['T[@c]+U[c]', 1, 'T[@a]+U[c]'],
  ['T[[#This Row],[a]]', -1, 'T[[#This Row],[c]]'],
  ['T[[a]:[c]]&"T[a]"', 1, 'T[[a]:[c]]&"T[a]"'],
  ['T[[#All],[a]:[c]]', 3, 'T[[#All],[a]:[c]]'],
  ['T[#Headers]+T', 1, 'T[#Headers]+T'],
])('%s drawn %i columns sideways is %s', (formula, by, expected) => {
  expect(shiftColumns(formula, by, (table) => (table === 'T' ? columns : null))).toBe(expected);
});

// A range shrinks to what is left, so b:c becomes c.
test('what names a column that is gone is no cell any more', () => {
  const formula = "SUM(T[a],T[[#All],[b '[x']]],T[[b '[x']]:[c]],T[c],T[[#All],[a]:[c]],T[[a]:[b '[x']]],U[a],T)";
  expect(dropColumns(formula, 't', columns, new Set(['a', 'b [x]']))).toBe(
    'SUM(#REF!,#REF!,T[c],T[c],T[[#All],[c]],#REF!,U[a],T)',
  );
});
