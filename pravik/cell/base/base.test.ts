/*
 * Checks how references are read, written, moved by an offset and adjusted when rows come or go.
 * The cases with inserted rows pass through the range cache and `getName` too, so they also depend
 * on reading and writing.
 */
import { expect, it } from 'vitest';
import { CellBase } from './CellBase.ts';
import { g_oRangeCache } from './rangeCache.ts';
import { isShifted, shiftReferences } from './shiftReferences.ts';

it.each([
  ['A1+$B2*C$3', 'B3+$B4*D$3'],
  ['SUM(A1:B2,A:A,3:3)', 'SUM(B3:C4,B:B,5:5)'],
  ['LOG10(A1)&"A1"&Sheet1!A1&\'A1 b\'!A1', 'LOG10(B3)&"A1"&Sheet1!B3&\'A1 b\'!B3'],
  ['Table1[A1]+name1.A1+XFD1', 'Table1[A1]+name1.A1+#REF!'],
  ['SUM(A1:INDEX(B:B,2))+Größe12+Jan:Feb!A1', 'SUM(B3:INDEX(C:C,2))+Größe12+Jan:Feb!B3'],
  ['SUM(Data!A1:Data!$B2)', 'SUM(Data!B3:Data!$B4)'],
])('moves the cells of %s', (text, expected) => {
  // Two rows down and one column right: A1 becomes B3, $B2 keeps its column, and XFD1 would pass
  // the last column, hence #REF!.
  expect(shiftReferences(text, 2, 1)).toBe(expected);
  expect([shiftReferences(text, 2, 0), text].map((other) => isShifted(text, other, 2))).toEqual([true, false]);
});

it.each(['A1', '$A$1:B2', 'C:$D', '$3:4', 'XFD1048576'])('reads and writes %s', (text) => {
  expect(g_oRangeCache.getKweRange(text)!.getName()).toBe(text);
});

// A0 would be row -1 counted from 0; XFE1 and A1048577 lie one past the last column and row.
it.each(['A0', 'XFE1', 'A', '1', 'A1048577', 'A1:B', 'name', ''])('has no cells for "%s"', (text) => {
  expect(g_oRangeCache.getKweRange(text)).toBeNull();
});

/** Rows 5 and 6 are inserted or removed. */
it.each([
  ['A1:A3', 'A1:A3', 'A1:A3'],
  ['A8:A9', 'A10:A11', 'A6:A7'],
  ['A3:A8', 'A3:A10', 'A3:A6'],
  ['A5:A8', 'A7:A10', 'A5:A6'],
  ['A3:A5', 'A3:A7', 'A3:A4'],
  ['A5:A6', 'A7:A8', 'gone'],
  ['$A:B', '$A:B', '$A:B'],
])('%s follows inserted and removed rows', (text, afterInsert, afterRemoval) => {
  const rows = g_oRangeCache.getKweRange('5:6')!;
  const follow = (count: number): string => {
    // `forShift` changes the range itself, so each count starts from a newly read one. Removing
    // rows 5 and 6 ends A3:A5 at row 4, the last before the gap.
    const range = g_oRangeCache.getKweRange(text)!;
    return range.forShift(rows, new CellBase(count, 0)) ? range.getName() : 'gone';
  };
  expect([follow(2), follow(-2)]).toEqual([afterInsert, afterRemoval]);
});
