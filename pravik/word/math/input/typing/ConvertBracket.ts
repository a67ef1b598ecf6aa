import type { PositionIsCMathContent } from '../autocorrect/positions.ts';
import { GetConvertContent } from '../ConvertTokens.ts';
import { unicodeInput } from '../inputKinds.ts';
import { MathLiterals } from '../literals/MathLiterals.ts';
import type { MathArgument } from '../model.ts';
import type { MatchedBrackets } from './BracketMatcher.ts';
import { CutContentFromEnd } from './cutting.ts';

function convertFrom(start: PositionIsCMathContent, content: MathArgument): void {
  GetConvertContent(unicodeInput, CutContentFromEnd(content, { oDelMark: start, isDelLastSpace: true }), content);
}

/** Converts the first complete pair of brackets and what follows it, or only what stands behind its opening. */
export function ConvertBracket(brackets: MatchedBrackets, content: MathArgument, isOnlyInside = false): boolean {
  const [pair] = brackets.Pairs;
  if (!pair || brackets.NoPair.length) return false;
  const [, opening] = pair;
  const isSpecial = MathLiterals.specialBrac.SearchU(opening.GetText());
  convertFrom(isOnlyInside && !isSpecial ? opening.IncreasePosition() : opening, content);
  return true;
}

/** Converts a bracket with what follows it. */
export function ConvertBracketContent(opening: PositionIsCMathContent, content: MathArgument): void {
  convertFrom(opening, content);
}
