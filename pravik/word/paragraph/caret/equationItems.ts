import type { ParaRun } from '../../run/ParaRun.ts';
import type { CParagraphContentBase } from '../items/CParagraphContentBase.ts';
import type { CParagraphSearchPos } from '../search/CParagraphSearchPos.ts';
import type { ParagraphPositionCalculator } from './ParagraphPositionCalculator.ts';
import type { ParagraphSearchPositionXY } from './ParagraphSearchPositionXY.ts';

// What the caret and a click ask of equations, which lay their parts out in two dimensions.

export interface LineBounds {
  X: number;
  Y: number;
  W: number;
  H: number;
}

/** The content of an equation, or of a part of it. Its runs ask it where they stand. */
export interface EquationContent {
  GetWidth(line: number, range: number): number;
  recalculateCursorPosition(calculator: ParagraphPositionCalculator, isCurrent: boolean): void;
  getParagraphContentPosByXY(search: ParagraphSearchPositionXY): void;
  Get_LineBound(line: number, range: number): LineBounds | null;
  /** Where the equation lies on a line of the page. */
  GetLinePosition(line: number, range: number): { x: number; y: number };
  /** Where a letter of a run lies in the equation. */
  GetLocationOfLetter(run: ParaRun, position: number): { x: number; y: number };
  /** How far an equation of a single line reaches, from its own baseline. */
  getCaretSpan(): { top: number; height: number } | null;
}

/** The outermost content of an equation. */
export interface EquationRoot extends EquationContent {
  /** Where Home and End lead within the equation; false where they lead out of it. */
  findLineEdge(line: number, range: number, search: CParagraphSearchPos, depth: number, isEnd: boolean): boolean;
}

/** An equation in a paragraph. */
export interface EquationItem extends CParagraphContentBase {
  readonly Root: EquationRoot;
  /** Whether it stands in a line of text. */
  Is_Inline(): boolean;
  /** A point in the part above (-1) or below (1) the one with the cursor. */
  findPartBeside(direction: number, x: number, line: number, range: number): { x: number; y: number } | null;
}

/** A part of an equation that holds several contents, such as a fraction. */
export interface EquationPart {
  readonly Content: readonly EquationContent[];
  readonly bOneLine: boolean;
  getRangePos(line: number, range: number): [start: number, end: number];
}

/** The equation content that a run stands in. */
export function equationOf(run: ParaRun): EquationContent | null {
  const parent = run.Parent as object | null;
  return parent && 'GetLocationOfLetter' in parent ? (parent as unknown as EquationContent) : null;
}
