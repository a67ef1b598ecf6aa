import { addMethods, type MethodsIn } from '../../../../common/base/methods.ts';
import { b_DoAutoCorrectMathSymbols } from '../autocorrect/lists.ts';
import {
  GetInfo,
  GetTokenType,
  type PositionIsCMathContent,
  TokenSearch_All,
  TokenSearch_Everything,
} from '../autocorrect/positions.ts';
import { CorrectSpecialWordOnCursor, CorrectWordOnCursor, IsConvertWord, isWordOver } from '../autocorrect/words.ts';
import { MathLiterals } from '../literals/MathLiterals.ts';
import { isMathRun, type MathArgument, type MathRun } from '../model.ts';
import { MathText } from '../text/MathText.ts';
import { BracketMatcher, type MatchedBrackets } from './BracketMatcher.ts';
import { typedBlocks } from './typedBlocks.ts';
import { typedConversions } from './typedConversions.ts';
import { typingDriver } from './typingDriver.ts';

const literals = MathLiterals;

const otherIds = new Set<number>([
  ...[literals.operator.id, literals.space.id, literals.nary.id, literals.accent.id, literals.box.id],
  ...[literals.divide.id, literals.func.id, literals.matrix.id, literals.radical.id, literals.rect.id],
  ...[literals.special.id, literals.subSup.id, literals.of.id, literals.specialBrac.id, literals.hbrack.id],
  ...[literals.invisible.id, literals.phantom.id],
]);

const bracketIds = new Set<number>([literals.lBrackets.id, literals.rBrackets.id, literals.lrBrackets.id]);

/** Classes that `GetLast` passes over. */
const passedIds = new Set<number>([...bracketIds, literals.space.id, literals.operator.id, literals.subSup.id]);

interface TypedTokens {
  /** From the last in the text to the first. */
  all: PositionIsCMathContent[];
  byClass: Map<number, PositionIsCMathContent[]>;
  brackets: MatchedBrackets;
}

const groups = [typedBlocks, typedConversions, typingDriver] as const;

export interface ProceedTokens extends MethodsIn<typeof groups> {}

/** One look at an argument right after a character was typed: what stands before the cursor, and what to build of it. */
export class ProceedTokens {
  readonly oCMathContent: MathArgument;
  Tokens!: TypedTokens;
  Brackets!: BracketMatcher;
  /** The class of the character that was typed. */
  oAbsoluteLastId: number | false = false;

  constructor(content: MathArgument) {
    this.oCMathContent = content;
    this.Init();
  }

  private Reset(): void {
    this.Brackets = new BracketMatcher();
    this.Tokens = { all: [], byClass: new Map(), brackets: this.Brackets.GetContent() };
  }

  Init(): void {
    this.Reset();
    const positions = GetInfo(this.oCMathContent, TokenSearch_All);
    for (let i = positions.length - 1; i >= 0; i--) {
      const current = positions[i]!;
      const before = positions[i - 1];
      const type = current.GetType() as number;
      const isBracket = this.IsBracketsId(type);
      // A special sign right before a bracket says which way that one opens.
      const isMarked = isBracket && before?.GetType() === literals.specialBrac.id && this.areAdjacent(before, current);
      if (this.IsOtherId(type)) this.AddContent(current, type);
      if (!isBracket) continue;
      const hint = isMarked ? (before!.GetText() === '├' ? 'open' : 'close') : undefined;
      this.Brackets.Check(isMarked ? before! : current, hint, type);
      this.AddContent(current, type);
      if (!isMarked) continue;
      this.AddContent(before!, literals.specialBrac.id);
      i--;
    }
    this.Tokens.brackets = this.Brackets.GetContent();
    this.oAbsoluteLastId = this.GetAbsoluteLast();
  }

  private areAdjacent(one: PositionIsCMathContent, two: PositionIsCMathContent): boolean {
    return one.GetMathPos() !== two.GetMathPos() || one.GetPosition() + 1 === two.GetPosition();
  }

  private AddContent(position: PositionIsCMathContent, type: number): void {
    this.Tokens.all.push(position);
    const list = this.Tokens.byClass.get(type);
    if (list) list.push(position);
    else this.Tokens.byClass.set(type, [position]);
  }

  IsOtherId(type: number): boolean {
    return otherIds.has(type);
  }

  IsBracketsId(type: number): boolean {
    return bracketIds.has(type);
  }

  /** The last token that asks for something to be built. What stands in closed brackets belongs to them. */
  GetLast(): PositionIsCMathContent | false {
    const { all } = this.Tokens;
    let script: PositionIsCMathContent | undefined;
    for (let i = 0; i < all.length; i++) {
      const token = all[i]!;
      const other = this.IsStepInBracket(token) || this.IsStepInQuotes(token);
      if (other) {
        while (i + 1 < all.length && all[i]!.compare(other) > 0) i++;
        continue;
      }
      const type = token.GetType() as number;
      if (type === literals.subSup.id) script ??= token;
      if (!passedIds.has(type) && !this.IsInSomeBracket(token)) return token;
    }
    return script ?? false;
  }

  /** The run with the character before the cursor, and how many stand before the cursor in it. */
  private runBeforeCursor(): [run: MathRun, count: number] | false {
    const { Content, CurPos } = this.oCMathContent;
    for (let i = Math.min(CurPos, Content.length - 1); i >= 0; i--) {
      const item = Content[i];
      if (!isMathRun(item)) return false;
      const count = i === CurPos ? Math.min(item.State.ContentPos, item.Content.length) : item.Content.length;
      if (count > 0) return [item, count];
    }
    return false;
  }

  private typeAt(run: MathRun, index: number): number | false {
    return GetTokenType(String.fromCodePoint(run.Content[index]!.value ?? 0), TokenSearch_Everything);
  }

  GetAbsoluteLast(): number | false {
    const found = this.runBeforeCursor();
    return found && this.typeAt(found[0], found[1] - 1);
  }

  GetAbsolutLastObject(): MathText | false {
    const run = this.oCMathContent.Content.at(-1);
    if (!isMathRun(run) || !run.Content.length) return false;
    return new MathText(String.fromCodePoint(run.Content.at(-1)!.value ?? 0), run);
  }

  GetAbsolutePreLast(): number | false {
    const found = this.runBeforeCursor();
    return found && found[1] > 1 && this.typeAt(found[0], found[1] - 2);
  }

  /** The other end of the bracket that the position begins or ends. */
  IsStepInBracket(position: PositionIsCMathContent, isOnlyStart = false): PositionIsCMathContent | false {
    for (const [closing, opening] of this.Tokens.brackets.Pairs) {
      if (!isOnlyStart && opening.IsEqualPosition(position)) return closing;
      if (closing.IsEqualPosition(position)) return opening;
    }
    return false;
  }

  /** The other one of the quotes that the position is one of. Those of a text that is still open don't count. */
  IsStepInQuotes(position: PositionIsCMathContent): PositionIsCMathContent | false {
    const { quotes } = this;
    const at = quotes.findIndex((quote) => quote.IsEqualPosition(position));
    return at >= 0 && quotes.length % 2 === 0 && quotes[at % 2 === 0 ? at + 1 : at - 1]!;
  }

  /** From the last to the first. */
  get quotes(): PositionIsCMathContent[] {
    return this.Tokens.byClass.get(literals.special.id)?.filter((token) => token.GetText() === '"') ?? [];
  }

  IsInSomeBracket(position: PositionIsCMathContent): boolean {
    return this.Tokens.brackets.Pairs.some(([closing, opening]) => position.IsBetween(opening, closing));
  }

  /**
   * Replaces the word or the pair of signs before the cursor. Within several open brackets, a word that builds something
   * waits until they are read as a whole.
   */
  CorrectWord(): boolean {
    if (!b_DoAutoCorrectMathSymbols) return false;
    const type = this.GetAbsoluteLast();
    if (CorrectSpecialWordOnCursor(this.oCMathContent, false)) return true;
    const isComplete = IsConvertWord(type) || isWordOver(this.oCMathContent);
    const isWaiting = this.Tokens.brackets.NoPair.length > 1;
    return isComplete && CorrectWordOnCursor(this.oCMathContent, false, type !== literals.space.id, isWaiting);
  }

  /** Tokens that take their operand after them. */
  IsPCFunction(position: PositionIsCMathContent): boolean {
    const { box, nary, radical, rect, func, hbrack, phantom } = literals;
    const ids = [box, nary, radical, rect, func, hbrack, phantom].map(({ id }) => id);
    return ids.includes(position.GetType() as number);
  }
}

addMethods(ProceedTokens, groups);
