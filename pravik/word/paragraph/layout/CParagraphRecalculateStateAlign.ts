import type { CInlineLevelSdt } from '../../controls/CInlineLevelSdt.ts';
import type { ParaDrawing } from '../../drawing/ParaDrawing.ts';
import { ParagraphComplexFieldStack } from '../../fields/ParagraphComplexFieldStack.ts';
import type { ParaMath } from '../../math/ParaMath.ts';
import type { Paragraph } from '../Paragraph.ts';
import type { CParagraphRecalculateStateWrap } from './CParagraphRecalculateStateWrap.ts';

/** Gives the content of a finished range its places. */
export class CParagraphRecalculateStateAlign {
  readonly wrapState: CParagraphRecalculateStateWrap;
  X = 0;
  Y = 0;
  XEnd = 0;
  /** What each letter and each space gets beyond its own width. */
  JustifyWord = 0;
  JustifySpace = 0;
  /** The share of its width that punctuation gives for more letters to fit. */
  TakenShare = 0;
  SpacesCounter = 0;
  SquaresCounter = 0;
  LettersCounter = 0;
  /** Letters and spaces still to pass without it. */
  SpacesSkip = 0;
  LettersSkip = 0;
  /** The width of the last element that has one: drawings are placed from there. */
  LastW = 0;
  /** The controls that have text in the range. */
  controls: CInlineLevelSdt[] = [];
  /** The equations that have a part in the range. */
  equations: ParaMath[] = [];
  /** The drawings in its text, with the places that they have got. */
  drawings: (readonly [drawing: ParaDrawing, x: number])[] = [];
  Paragraph: Paragraph | null = null;
  RecalcResult = 0;
  /** The line's top and bottom on the page. */
  Y0 = 0;
  Y1 = 0;
  CurPage = 0;
  PageX = 0;
  PageY = 0;
  RecalcFast = false;
  RecalcFast2 = false;
  ComplexFields = new ParagraphComplexFieldStack();

  constructor(wrapState: CParagraphRecalculateStateWrap) {
    this.wrapState = wrapState;
  }

  pass(width: number): void {
    this.X += width;
    if (width > 0) this.LastW = width;
  }
}
