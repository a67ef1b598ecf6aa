import { methodsOf } from '../../../../common/base/methods.ts';
import { ConvertWord, g_AutoCorrectMathsList } from '../autocorrect/lists.ts';
import { cursorOf, PositionIsCMathContent } from '../autocorrect/positions.ts';
import { CheckFunctionOnCursor } from '../autocorrect/words.ts';
import { GetConvertContent } from '../ConvertTokens.ts';
import { unicodeInput } from '../inputKinds.ts';
import { isDecimalSign } from '../literals/decimalSign.ts';
import { MathLiterals } from '../literals/MathLiterals.ts';
import { relationSigns } from '../literals/relations.ts';
import { MathText } from '../text/MathText.ts';
import { CutContentFromEnd } from './cutting.ts';
import type { ProceedTokens } from './ProceedTokens.ts';

const { space, operator, horizontal, punct, divide, subSup, lBrackets, rBrackets, lrBrackets } = MathLiterals;
const { special, of, nary, accent, matrix, invisible, specialBrac, radical } = MathLiterals;

const isPrime = (position: PositionIsCMathContent): boolean => /^['′″‴⁗]$/u.test(position.GetText());

/** Whether a decimal sign stands right behind a digit. */
export const isBehindNumber = (sign: PositionIsCMathContent): boolean =>
  isDecimalSign(sign.GetText()) && /^\d$/u.test(sign.DecreasePosition().GetText());

/** The order in which the rules are tried after each character. */
export const typingDriver = methodsOf<ProceedTokens>()({
  /** Replaces and builds what the character that was just typed completes. */
  Proceed(): boolean {
    const isSpace = this.oAbsoluteLastId === space.id;
    const isReplaced = this.CorrectWord();
    if (isReplaced) this.Init();
    // A space that ended a word has gone: the sign in its place does what it does when it is typed.
    if (isReplaced && this.oAbsoluteLastId === space.id) return true;
    return this.convertTyped(isSpace && !isReplaced) || isReplaced;
  },

  /** Behind a number, a decimal sign waits for the next character, unless that is known to be no digit. */
  convertTyped(isSpace: boolean, isNumberOver = false): boolean {
    const typed = cursorOf(this.oCMathContent).DecreasePosition();
    if (this.isInQuotes()) return false;
    const opening = this.Brackets.GetLastPiarStartPos();
    if (this.oAbsoluteLastId === divide.id) {
      // Parentheses, and brackets that nobody sees, only hold a numerator together; others are part of it.
      return (
        !/^[(〖]$/u.test(opening?.GetText() ?? '') && this.isBracketBefore(typed) && this.ProceedBeforeDivide(typed)
      );
    }
    if (this.oAbsoluteLastId === rBrackets.id) {
      const isWaiting = opening?.GetText() === '├' || /^[_^]$/u.test(opening?.IncreasePosition().GetText() ?? '');
      return !isWaiting && this.isBracketBefore(typed.IncreasePosition()) && this.isBuilt();
    }
    const isTrigger =
      isSpace ||
      (this.oAbsoluteLastId === operator.id && typed.GetText() !== '∞') ||
      this.oAbsoluteLastId === horizontal.id ||
      (this.oAbsoluteLastId === punct.id &&
        /^[,;]$/u.test(typed.GetText()) &&
        (isNumberOver || !isBehindNumber(typed)));
    if (!isTrigger) return false;
    const preLast = this.GetAbsolutePreLast();
    const last = typed.DecreasePosition();
    if (last.GetText() === '"') return this.closeQuotes();
    const isScript = /^[_^]$/u.test(last.DecreasePosition().GetText());
    // A sign that still waits for its operand. A space says that there is none, as in "Na^+".
    const isWaiting =
      !(isSpace && isScript) &&
      [subSup.id, divide.id, special.id, of.id, operator.id, matrix.id].includes(preLast as number);
    if (isWaiting && last.GetText() !== '∞' && !isPrime(last)) return false;
    if (isSpace && this.isPreScriptBefore(typed) && this.IsPreScript(preLast)) {
      this.ConvertPreScript();
      this.SetCursorByConvertedData(this.oCMathContent);
      return true;
    }
    return (isSpace && this.convertFunctionName()) || this.convertLast(typed);
  },

  /** What stands in open quotes is text. */
  isInQuotes(): boolean {
    return this.quotes.length % 2 === 1;
  },

  /** What stood in quotes is ordinary text from now on. */
  closeQuotes(): boolean {
    const [, opening] = this.quotes;
    if (!opening) return false;
    const before = opening.DecreasePosition();
    if (this.isWaiting(before)) return this.BIFunctionProcessing(before);
    this.convertFrom(opening);
    this.oCMathContent.closeText();
    return true;
  },

  /** Whether a bracket closes right before a position. */
  isBracketBefore(position: PositionIsCMathContent): boolean {
    const closing = this.Brackets.lastPair?.[0];
    if (!closing) return false;
    // The look of a special bracket stands behind its sign.
    const isSpecial = specialBrac.SearchU(closing.GetText());
    const last = isSpecial ? closing.IncreasePosition() : closing;
    return last.IncreasePosition().IsEqualPosition(position);
  },

  isPreScriptBefore(position: PositionIsCMathContent): boolean {
    const pair = this.Brackets.lastPair;
    return !!pair && pair[1].IncreasePosition().GetText() === '_' && !this.isBracketBefore(position);
  },

  /** Builds what stands in the bracket that was just closed. */
  isBuilt(): boolean {
    const isConverted = this.ConvertByOperator();
    if (isConverted) this.SetCursorByConvertedData(this.oCMathContent);
    return isConverted;
  },

  /** A space behind a function's name asks for its argument. */
  convertFunctionName(): boolean {
    const content = this.oCMathContent;
    const start = CheckFunctionOnCursor(content);
    const before = start?.DecreasePosition().GetText();
    if (!start || before === '_' || before === '^' || before === '\\') return false;
    const text = CutContentFromEnd(content, { oDelMark: start, isDelLastSpace: true });
    text.AddText(new MathText('\u2061', text.GetFirstStyle()));
    GetConvertContent(unicodeInput, text, content);
    this.SetCursorByConvertedData(content);
    return true;
  },

  /** Builds from the last sign that asks for it, unless it stands before a bracket that is still open. */
  convertLast(typed: PositionIsCMathContent): boolean {
    const open = this.Tokens.brackets.NoPair;
    const isOutside = (token: PositionIsCMathContent): boolean => open.some((bracket) => bracket.compare(token) > 0);
    let token = this.GetLast();
    // "√(x^2 ": the root waits for its bracket, the script in it doesn't.
    if (token && isOutside(token))
      token = this.Tokens.byClass.get(subSup.id)?.find((one) => !isOutside(one) && !this.IsInSomeBracket(one)) ?? false;
    if (!token) return this.convertBracketBefore(typed);
    const type = token.GetType();
    const isLimit = type === special.id && /^[┬┴]$/u.test(token.GetText());
    if (type === specialBrac.id) return this.StartCloseBracket() || this.closeUnseen(token);
    if (type === of.id) {
      // What an operator runs over goes on behind a plus, unless a bracket holds it.
      const isBracket = /^[(〖]$/u.test(token.IncreasePosition().GetText());
      if (!isBracket && this.oAbsoluteLastId === operator.id && !relationSigns.has(typed.GetText())) return false;
      const operators = this.Tokens.byClass.get(nary.id) ?? [];
      const start = operators.find((candidate) => candidate.compare(token) < 0);
      if (start) this.convertFrom(start);
      return start !== undefined;
    }
    if (this.IsPCFunction(token)) {
      const before = token.DecreasePosition();
      // "1/√2": what was built is what the sign before it waits for.
      if (type !== nary.id && this.isWaiting(before)) return this.BIFunctionProcessing(before);
      this.convertFrom(this.startOfUnbuilt(token) ?? token);
      return true;
    }
    if (type === matrix.id) {
      this.convertFrom(token);
      return true;
    }
    if (type === accent.id) {
      this.PRFunctionProcessing(token);
      return true;
    }
    if (isLimit || type === divide.id || type === subSup.id || type === invisible.id) {
      if (type === subSup.id && this.isBehindWord(token)) return false;
      // A slash between spaces is text.
      return token.IncreasePosition().GetText() !== ' ' && this.BIFunctionProcessing(token);
    }
    return this.convertBracketBefore(typed);
  },

  /** Whether limits belong to a word such as "\sum ", which is read with all that the open brackets hold. */
  isBehindWord(script: PositionIsCMathContent): boolean {
    let text = '';
    for (let at = script; at.GetText() && !text.startsWith('\\'); at = at.DecreasePosition())
      text = at.GetText() + text;
    return /^\\\p{L}+ [_^]\S*$/u.test(text);
  },

  /** Whether a sign takes what stands behind it. */
  isWaiting(position: PositionIsCMathContent): boolean {
    return [subSup.id, divide.id].includes(position.GetType() as number);
  },

  /** Where "x^2" begins in "x^2√3", "√2" in "√2√3" or "(a/b)" in "(a/b)√3": no space has built it yet. */
  startOfUnbuilt(token: PositionIsCMathContent): PositionIsCMathContent | undefined {
    const start = this.GetContentBlockBefore(token)?.start;
    const isSignBetween = (sign: PositionIsCMathContent): boolean =>
      (this.isWaiting(sign) || sign.GetType() === radical.id) && sign.compare(token) < 0 && sign.compare(start!) >= 0;
    return start && this.Tokens.all.some(isSignBetween) ? start : this.firstUnbuiltOf(token);
  },

  /** "{…┤" has no right side. */
  closeUnseen(closing: PositionIsCMathContent): boolean {
    const openings = this.Tokens.brackets.NoPair.filter((bracket) => bracket.compare(closing) < 0);
    const [opening] = openings.sort((one, two) => two.compare(one));
    if (closing.GetText() !== '┤' || !opening) return false;
    this.convertFrom(opening);
    return true;
  },

  /** Builds what stands together before the cursor: "(a/b)c", "sin(x)cos(x)", "f'g". */
  convertBracketBefore(typed: PositionIsCMathContent): boolean {
    const first = this.firstUnbuiltOf(typed);
    if (first) {
      this.convertFrom(first);
      return true;
    }
    const type = typed.DecreasePosition().GetType();
    const isClosing = type === rBrackets.id || type === lrBrackets.id;
    if (!isClosing || !this.isBracketBefore(typed)) return false;
    const start = this.startOfApplied(this.Brackets.GetLastPiarStartPos()!);
    if (start) this.convertFrom(start);
    else if (!this.ConvertBracketContent()) return false;
    else this.SetCursorByConvertedData(this.oCMathContent);
    return true;
  },

  /** The first bracket, primed letter or text of the operand before a position. Scripts before their base are none. */
  firstUnbuiltOf(position: PositionIsCMathContent): PositionIsCMathContent | undefined {
    const start = this.GetContentBlockBefore(position)?.start;
    if (!start) return undefined;
    const brackets = this.Tokens.brackets.Pairs.map(([, opening]) => opening)
      .filter((opening) => opening.GetType() === lBrackets.id || this.isLineAround(opening, start))
      .filter((opening) => !this.IsInSomeBracket(opening));
    const [opening] = [...brackets, ...this.quotes.filter((_quote, at) => at % 2 === 1)]
      .filter((one) => one.compare(start) >= 0 && one.compare(position) < 0)
      .sort((one, two) => one.compare(two));
    const isBuildable = opening && !/^[_^]$/u.test(opening.IncreasePosition().GetText());
    const first = isBuildable ? (this.startOfApplied(opening) ?? opening) : undefined;
    return this.firstPrimedLetter(start, first ?? position) ?? first;
  },

  /** Lines are brackets where an operand begins with one: "|x|y". Two in a row may be the beginning of "||x||". */
  isLineAround(opening: PositionIsCMathContent, start: PositionIsCMathContent): boolean {
    return opening.IsEqualPosition(start) && opening.IncreasePosition().GetText() !== opening.GetText();
  },

  firstPrimedLetter(start: PositionIsCMathContent, end: PositionIsCMathContent): PositionIsCMathContent | undefined {
    for (let item = start.GetMathPos(); item <= end.GetMathPos(); item++) {
      const from = item === start.GetMathPos() ? start.GetPosition() : 0;
      let at = PositionIsCMathContent.at(this.oCMathContent, item, from);
      for (; at.GetText() && at.compare(end) < 0; at = at.IncreasePosition())
        if (/^\p{L}$/u.test(at.GetText()) && isPrime(at.IncreasePosition())) return at;
    }
    return undefined;
  },

  /** Where a function's name or a word for a sign begins that stands right before a bracket. */
  startOfApplied(opening: PositionIsCMathContent): PositionIsCMathContent | undefined {
    let start = opening;
    let text = '';
    for (let at = opening.DecreasePosition(); /^[\p{L}\\]$/u.test(at.GetText()); at = at.DecreasePosition()) {
      text = at.GetText() + text;
      start = at;
    }
    if (g_AutoCorrectMathsList.AutoCorrectMathFuncs.includes(text)) return start;
    // Within several open brackets, words that build something are still as they were typed.
    const word = /\\\p{L}+$/u.exec(text)?.[0];
    return word && ConvertWord(word, false) !== undefined ? opening.moved(-word.length) : undefined;
  },
});
