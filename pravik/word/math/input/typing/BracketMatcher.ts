import type { PositionIsCMathContent } from '../autocorrect/positions.ts';
import { MathLiterals } from '../literals/MathLiterals.ts';

const { lBrackets, rBrackets } = MathLiterals;

/** A bracket that closes and the one that it closes, in this order. */
export type BracketPair = readonly [closing: PositionIsCMathContent, opening: PositionIsCMathContent];

export interface MatchedBrackets {
  readonly Pairs: readonly BracketPair[];
  readonly NoPair: readonly PositionIsCMathContent[];
}

interface Closing {
  readonly position: PositionIsCMathContent;
  /** The text of a line, which only the same line opens. */
  readonly line: string | undefined;
}

/** Matches brackets that it is given from the last to the first. */
export class BracketMatcher {
  readonly BracketsPair: BracketPair[] = [];
  private readonly closings: Closing[] = [];
  private readonly openings: PositionIsCMathContent[] = [];

  Check(position: PositionIsCMathContent, hint: 'open' | 'close' | undefined, type = position.GetType()): void {
    const isLine = !hint && type !== lBrackets.id && type !== rBrackets.id;
    const line = isLine ? position.GetText() : undefined;
    const last = this.closings.at(-1);
    if (isLine ? last?.line === line : hint === 'open' || (!hint && type === lBrackets.id)) {
      while (!isLine && this.closings.at(-1)?.line) this.openings.push(this.closings.pop()!.position);
      const closing = this.closings.pop();
      if (closing) this.BracketsPair.push([closing.position, position]);
      else this.openings.push(position);
    } else {
      this.closings.push({ position, line });
    }
  }

  GetContent(): MatchedBrackets {
    return { Pairs: this.BracketsPair, NoPair: [...this.openings, ...this.closings.map(({ position }) => position)] };
  }

  /** The pair that closes last in the text. */
  get lastPair(): BracketPair | undefined {
    return this.BracketsPair.reduce<BracketPair | undefined>(
      (last, pair) => (last && last[0].compare(pair[0]) > 0 ? last : pair),
      undefined,
    );
  }

  GetLastPiarStartPos(): PositionIsCMathContent | undefined {
    return this.lastPair?.[1];
  }
}
