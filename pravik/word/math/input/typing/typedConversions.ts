import {
  DEGREE_PreSubSup,
  MATH_DEGREESubSup,
  MATH_FUNCTION,
  MATH_NARY,
} from '../../../../common/base/codes/equations.ts';
import { methodsOf } from '../../../../common/base/methods.ts';
import { ExecuteNoHistory } from '../../../../common/history/ExecuteNoHistory.ts';
import { cursorOf, type PositionIsCMathContent } from '../autocorrect/positions.ts';
import { GetConvertContent } from '../ConvertTokens.ts';
import { unicodeInput } from '../inputKinds.ts';
import { MathLiterals } from '../literals/MathLiterals.ts';
import { equationClasses, isMathRun, type MathArgument, type MathItem } from '../model.ts';
import { ConvertBracketContent } from './ConvertBracket.ts';
import { AddDataFromFlatMathTextAndStyles, CutContentFromEnd, type CutOptions, GetFirstPosition } from './cutting.ts';
import type { ProceedTokens } from './ProceedTokens.ts';

const { specialBrac, rBrackets, char, space, divide } = MathLiterals;

/** Cuts text out of an argument, reads it and puts what it builds in its place. */
function convert(content: MathArgument, options: CutOptions): void {
  GetConvertContent(unicodeInput, CutContentFromEnd(content, options), content);
}

/** What stands right before the cursor, empty runs aside. */
function itemBeforeCursor({ Content, CurPos }: MathArgument): MathItem | undefined {
  const last = Math.min(CurPos, Content.length - 1);
  for (let i = last; i >= 0; i--) {
    const item = Content[i]!;
    if (!isMathRun(item) || (i === last ? item.State.ContentPos : item.Content.length) > 0) return item;
  }
  return undefined;
}

/** Whether scripts stand before their base. */
const isBefore = ({ Pr }: { readonly Pr?: object }): boolean =>
  Pr !== undefined && 'type' in Pr && Pr.type === DEGREE_PreSubSup;

/** Gives an argument the cursor of another with the same items. */
function takeCursor(target: MathArgument, source: MathArgument): void {
  target.CurPos = Math.max(0, Math.min(source.CurPos, target.Content.length - 1));
  const run = target.Content[target.CurPos];
  const own = source.Content[source.CurPos];
  if (isMathRun(run) && isMathRun(own)) run.State.ContentPos = Math.min(own.State.ContentPos, run.Content.length);
}

/** What is converted when, of the text before the cursor. */
export const typedConversions = methodsOf<ProceedTokens>()({
  /** Does the work on the argument when a try on a copy, without history, shows that it would build something. */
  convertIfDifferent(work: (content: MathArgument) => void, isTextCheck = false): boolean {
    const content = this.oCMathContent;
    const isDifferent = ExecuteNoHistory(
      () => {
        const copy = new equationClasses.MathContent();
        content.CopyTo(copy, false);
        takeCursor(copy, content);
        work(copy);
        return !this.CompareMathContent(copy, isTextCheck);
      },
      this,
      [],
    );
    if (isDifferent) work(content);
    return isDifferent;
  },

  /** Whether the converted copy is the same as the argument. */
  CompareMathContent(copy: MathArgument, isTextCheck = false): boolean {
    copy.Correct_Content(true);
    const { Content } = this.oCMathContent;
    for (let i = Content.length; i >= 0; i--) {
      const other = copy.Content[i];
      if (!other) continue;
      const own = Content[i];
      if (!own) {
        if (!isMathRun(other)) return false;
        continue;
      }
      if (own.Type !== other.Type || own.kind !== other.kind) return false;
      const text = (item: typeof own): string => item.GetTextOfElement(false).GetText();
      if (isTextCheck && text(own) !== text(other)) return false;
    }
    return true;
  },

  ConvertByOperator(): boolean {
    const opening = this.Brackets.GetLastPiarStartPos();
    const start = opening ? opening.IncreasePosition() : GetFirstPosition(this.oCMathContent);
    const last = cursorOf(this.oCMathContent).DecreasePosition();
    if (last.GetType() !== rBrackets.id)
      return this.convertIfDifferent((content) => convert(content, { oDelMark: start }));
    // The bracket that was typed ends what stands in it, and no operand takes it along.
    return this.convertIfDifferent((content) => {
      const bracket = CutContentFromEnd(content, { oDelMark: last });
      convert(content, { oDelMark: start });
      AddDataFromFlatMathTextAndStyles(content, bracket.Flat());
    });
  },

  /** Converts what stands before a fraction sign; the sign and what follows it stay text. */
  ProceedBeforeDivide(position: PositionIsCMathContent | false | undefined): boolean {
    if (!position) return false;
    const start = this.Brackets.GetLastPiarStartPos() ?? this.GetContentBlockBefore(position)?.start;
    if (!start) return false;
    const source = this.oCMathContent;
    return this.convertIfDifferent((content) => {
      takeCursor(content, source);
      const sign = CutContentFromEnd(content, { oDelMark: position });
      convert(content, { oDelMark: start, oEndDelMark: position });
      AddDataFromFlatMathTextAndStyles(content, sign.Flat());
    }, true);
  },

  /** Converts the last bracket, unless it holds scripts that stand before their base. */
  ConvertBracketContent(): boolean | undefined {
    const opening = this.Brackets.GetLastPiarStartPos();
    if (!opening) return undefined;
    const first = opening.IncreasePosition().GetText();
    if (first === '_' || first === '^') return false;
    ConvertBracketContent(opening, this.oCMathContent);
    return true;
  },

  /** Converts a bracket between "├" and "┤". */
  StartCloseBracket(): boolean {
    const [last, before] = this.Tokens.byClass.get(specialBrac.id) ?? [];
    if (last?.GetText() !== '┤' || before?.GetText() !== '├') return false;
    convert(this.oCMathContent, { oDelMark: before, isDelLastSpace: true });
    return true;
  },

  /** Whether the text from the last bracket on is both scripts with the base behind them. */
  IsPreScript(preLast: number | false): boolean {
    const opening = this.Brackets.GetLastPiarStartPos();
    if (!opening || this.oAbsoluteLastId !== space.id || (preLast !== rBrackets.id && preLast !== char.id))
      return false;
    const text = CutContentFromEnd(this.oCMathContent, { oDelMark: opening, isCopy: true, isDelLastSpace: true });
    const written = text.GetText();
    return written.includes('_') && written.includes('^');
  },

  ConvertPreScript(): void {
    const opening = this.Brackets.GetLastPiarStartPos();
    if (opening) convert(this.oCMathContent, { oDelMark: opening, isWrapFirstContent: true, isDelLastSpace: true });
  },

  /** Converts from a position to the cursor; the space that was typed last goes. */
  convertFrom(start: PositionIsCMathContent, options?: Partial<CutOptions>): void {
    convert(this.oCMathContent, { oDelMark: start, isDelLastSpace: true, ...options });
    this.SetCursorByConvertedData(this.oCMathContent);
  },

  /** Converts a token with the block before it. */
  PRFunctionProcessing(token: PositionIsCMathContent): void {
    const block = this.GetContentBlockBefore(token);
    if (block) this.convertFrom(block.start, { isWrapFirstContent: true });
    else this.convertFrom(token);
  },

  /** Converts a sign with operands on both sides. */
  BIFunctionProcessing(token: PositionIsCMathContent): boolean {
    const block = this.GetContentBlockBefore(token);
    if (!block) {
      this.convertFrom(token);
      return true;
    }
    const signs = block.start.GetText() + token.GetText();
    if (signs === '_^' || signs === '^_') return this.ProceedPreScript(token, block.start);
    const oEndDelMark = block.end.IncreasePositionToCurPos(this.oCMathContent);
    const isDelStartSpace = token.GetType() === divide.id;
    this.convertFrom(block.start, { oEndDelMark, isWrapFirstContent: true, isDelStartSpace });
    return true;
  },

  /** Scripts before their base: "_1^2 X". */
  ProceedPreScript(token: PositionIsCMathContent, start: PositionIsCMathContent): boolean {
    const next = token.IncreasePosition();
    let last = this.IsStepInBracket(next) || next;
    while (/^\d\d$/u.test(last.GetText() + last.IncreasePosition().GetText())) last = last.IncreasePosition();
    if (last.GetText() === ' ') return false;
    const separator = last.IncreasePosition();
    const base = separator.IncreasePosition().GetText();
    if (separator.GetText() !== ' ' || base === '' || base === ' ') return false;
    const isConverted = this.convertIfDifferent((content) =>
      convert(content, { oDelMark: start, isDelLastSpace: true }),
    );
    if (isConverted) this.SetCursorByConvertedData(this.oCMathContent);
    return isConverted;
  },

  /** Places the cursor behind what was built, or selects the operand that is still to be typed. */
  SetCursorByConvertedData(content: MathArgument): void {
    const element = itemBeforeCursor(content);
    const isPreScript = element?.kind === MATH_DEGREESubSup && isBefore(element);
    const operand =
      element && !isMathRun(element)
        ? element.kind === MATH_FUNCTION
          ? element.getArgument?.()
          : element.kind === MATH_NARY || isPreScript
            ? element.getBase?.()
            : undefined
        : undefined;
    content.Correct_Content(true);
    if (operand?.IsPlaceholder()) {
      operand.selectInOwner();
      operand.SelectAll(1);
    } else {
      content.Correct_ContentPos(1);
    }
  },
});
