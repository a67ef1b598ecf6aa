import { FixedBound } from './Range.ts';

// Workbooks have hundreds of thousands of formulas, and most of their references are such as "B7" or "$B$7". These are read
// letter by letter, without an object for each.

/** The cell that was read last. */
export const scanned = { row: 0, col: 0, fixed: 0 };

const dollar = 0x24;
const mostLetters = 3;
const mostDigits = 7;

/** Reads a cell in capital letters at a place of a text. Answers where it ends; 0: there is none. */
export function scanCell(text: string, start: number): number {
  let at = start;
  scanned.fixed = 0;
  let code = text.charCodeAt(at);
  if (code === dollar) {
    scanned.fixed = FixedBound.c1 | FixedBound.c2;
    code = text.charCodeAt(++at);
  }
  const letters = at;
  let col = 0;
  while (code >= 0x41 && code <= 0x5a) {
    col = col * 26 + code - 0x40;
    code = text.charCodeAt(++at);
  }
  if (at === letters || at - letters > mostLetters) return 0;
  if (code === dollar) {
    scanned.fixed |= FixedBound.r1 | FixedBound.r2;
    code = text.charCodeAt(++at);
  }
  const digits = at;
  let row = 0;
  if (code === 0x30) return 0;
  while (code >= 0x30 && code <= 0x39) {
    row = row * 10 + code - 0x30;
    code = text.charCodeAt(++at);
  }
  if (at === digits || at - digits > mostDigits) return 0;
  scanned.col = col - 1;
  scanned.row = row - 1;
  return at;
}
