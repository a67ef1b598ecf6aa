/*
 * Reaches the same parts in two ways: the text is shifted and then parsed, or parsed and then
 * moved. Both trees must agree.
 */
import { expect, test } from 'vitest';
import { shiftReferences } from '../base/shiftReferences.ts';
import { movedFormula } from './movedFormula.ts';
import { parseFormula } from './parse.ts';

/** The parts without what is written with a "$". */
const partsOf = (node: unknown): string => JSON.stringify(node, (key, value) => (key === 'fixed' ? undefined : value));

test.each([
  'A1+$B2*C$3-$D$4&"A1"',
  'SUM(B5:A1,$B5:A$1,$A$1:C3)%',
  'COUNTIF($A:C,A1)+SUM($2:5)+SUM(3:$1)',
  "-'My A1'!B2+Sheet1!$C3:Sheet1!D$4+Jan:Mar!A1",
  'SUM((A1,B2:C3))+SUM(A1:B9 B1:B3)+LOG10(A1)',
  'LAMBDA(x,x+A1)(B2)+SUM(A1:INDEX(B:B,3))+{1,2;3,4}',
  'List[[#This Row],[A1]]=XFD1048576',
])('%s means the same cells for another cell as its moved text', (text) => {
  // The last two wrap around the sheet: three rows up and two columns left, A1 becomes XFC1048574.
  for (const [rows, cols] of [
    [2, 1],
    [0, 3],
    [-3, -2],
    [1_048_575, 16_383],
  ] as const) {
    const expected = parseFormula(shiftReferences(text, rows, cols, true));
    // Two nulls would also compare as equal, so a text that can't be read has to fail here.
    expect(expected).not.toBeNull();
    expect(partsOf(movedFormula(text, rows, cols))).toBe(partsOf(expected));
  }
});
