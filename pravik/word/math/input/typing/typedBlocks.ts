import { MATH_FRACTION } from '../../../../common/base/codes/equations.ts';
import { methodsOf } from '../../../../common/base/methods.ts';
import { GetTokenType, PositionIsCMathContent, TokenSearch_Everything } from '../autocorrect/positions.ts';
import { isDecimalSign } from '../literals/decimalSign.ts';
import { MathLiterals } from '../literals/MathLiterals.ts';
import { isMathRun } from '../model.ts';
import type { ProceedTokens } from './ProceedTokens.ts';

const { space, operator, lBrackets, horizontal, punct, subSup } = MathLiterals;

/** Signs between operands. */
const between = new Set<number | false>([space.id, operator.id, lBrackets.id, horizontal.id, punct.id, false]);

/** Whether a sign belongs to a number: it stands in one, or says at the beginning of a script that it is below 0. */
const isPartOfOperand = (position: PositionIsCMathContent): boolean =>
  /^[∞!]$/u.test(position.GetText()) ||
  (position.GetText() === '-' && /^[_^]$/u.test(position.DecreasePosition().GetText())) ||
  (isDecimalSign(position.GetText()) &&
    [position.DecreasePosition(), position.IncreasePosition()].every((digit) => /^\d$/u.test(digit.GetText())));

/** A stretch of text: its first character, and its last one or where it ends. */
export interface ContentBlock {
  readonly start: PositionIsCMathContent;
  readonly end: PositionIsCMathContent;
}

/** The blocks of text beside a token. */
export const typedBlocks = methodsOf<ProceedTokens>()({
  GetContentBlockAfter(position: PositionIsCMathContent, isStopAtSpace = false): ContentBlock | undefined {
    const { Content } = this.oCMathContent;
    const start = position.IncreasePosition();
    const bracketEnd = this.IsStepInBracket(start);
    if (bracketEnd) return { start, end: bracketEnd };
    const first = Content[start.GetMathPos()];
    if (!first || (isMathRun(first) && start.GetPosition() >= first.Content.length)) return undefined;
    let end = start;
    for (let item = start.GetMathPos(); item < Content.length; item++) {
      const run = Content[item];
      if (!isMathRun(run)) continue;
      for (let i = item === start.GetMathPos() ? start.GetPosition() : 0; i < run.Content.length; i++) {
        end = PositionIsCMathContent.at(this.oCMathContent, item, i);
        if (isStopAtSpace && end.GetText() === ' ') return { start, end };
        const other = this.IsStepInBracket(end);
        if (other) return { start, end: other };
      }
    }
    return { start: position, end };
  },

  /** The operand that ends right before a position. */
  GetContentBlockBefore(position: PositionIsCMathContent): ContentBlock | undefined {
    const content = this.oCMathContent;
    let [item, character] = position.position;
    let start: PositionIsCMathContent | undefined;
    while (item >= 0) {
      const run = content.Content[item];
      if (!isMathRun(run)) {
        // A fraction was ended by a space, which it took with it. A script has one sign before it.
        if (start && (run.kind === MATH_FRACTION || position.GetType() === subSup.id)) break;
        start = PositionIsCMathContent.at(content, item, 0);
        character = 0;
      }
      if (character === 0) {
        const before = content.Content[--item];
        character = isMathRun(before) ? before.Content.length : 1;
        continue;
      }
      const current = PositionIsCMathContent.at(content, item, character - 1);
      const opening = this.IsStepInBracket(current) || this.IsStepInQuotes(current);
      const type = GetTokenType(current.GetText(), TokenSearch_Everything);
      if (!opening && between.has(type) && !isPartOfOperand(current)) break;
      start = opening && opening.compare(current) < 0 ? opening : current;
      [item, character] = start.position;
    }
    return start && { start, end: position.DecreasePosition() };
  },
});
