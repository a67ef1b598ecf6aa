import type { CTextMeasurer } from '../../../common/fonts/CTextMeasurer.ts';
import { type Box, beside, type CodeLetter, letterBox } from './boxes.ts';
import { EquationCode } from './equationCode.ts';

// Some fields store no result: what they show is made from their code each time.

const equation = /^\s*EQ\s+(?:\\\*\s*(?:"[^"]*"|\S+)\s+)*/i;
const button = /^\s*(?:MACRO|GOTO)BUTTON\s+\S+\s/i;

export const isDrawnCode = (line: string): boolean => equation.test(line) || button.test(line);

/** What a code shows, and the letters of it that can be searched for. */
export interface DrawnCode extends Box {
  readonly shown: readonly (number | undefined)[];
}

/** Draws what a code shows; its letters have formatting of their own. */
export function drawCode(letters: readonly CodeLetter[], measurer: CTextMeasurer): DrawnCode {
  const line = letters.map(({ code }) => (code > 0xffff ? '\ufffd' : String.fromCharCode(code))).join('');
  const start = (equation.exec(line) ?? button.exec(line))?.[0].length ?? 0;
  const rest = letters.slice(start, line.trimEnd().length);
  if (equation.test(line)) {
    const reader = new EquationCode(rest, measurer);
    return { ...reader.read(), shown: reader.shown };
  }
  return { ...beside(rest.map((letter) => letterBox(letter, measurer))), shown: rest.map(({ code }) => code) };
}

/** The letters of a drawing as plain text. */
export const textOfDrawing = (shown: DrawnCode['shown']): string =>
  shown.map((code) => (code === undefined ? ' ' : String.fromCodePoint(code))).join('');
