import { LIMIT_LOW, LIMIT_UP } from '../../../common/base/codes/equations.ts';
import { addMethods, type MethodsIn } from '../../../common/base/methods.ts';
import { EquationParser } from './EquationParser.ts';
import { GetFractionType } from './fractionTypes.ts';
import { isDecimalSign } from './literals/decimalSign.ts';
import { isFunctionName, isLimitFunction } from './literals/functionNames.ts';
import { MathLiterals } from './literals/MathLiterals.ts';
import type { Token, TokenClass } from './Tokenizer.ts';
import { isJoined } from './text/grouping.ts';
import type { MathTextAndStyles } from './text/MathTextAndStyles.ts';
import {
  append,
  type BracketNode,
  type Content,
  type EquationTree,
  type FractionNode,
  GetContentOfLiteral,
  given,
  isNode,
  type MathNode,
  Struc,
  type Style,
  type TextNode,
} from './tree.ts';
import { unicodeScripts } from './unicodeScripts.ts';
import { unicodeStructures } from './unicodeStructures.ts';
import { matchBrackets, readUnicodeTokens } from './unicodeTokens.ts';

const literals = MathLiterals;

/** Signs of which runs join into one text. */
const runClasses = new Set<TokenClass | undefined>([
  literals.char.id,
  literals.alphanumeric.id,
  literals.operand.id,
  literals.other.id,
  literals.number.id,
  literals.func.id,
]);

const firstOf = ({ style }: TextNode): Style | undefined => (Array.isArray(style) ? style[0] : style);
const isQuoted = (node: TextNode): boolean => firstOf(node)?.metaData.getIsText() ?? false;
const isWritten = (node: TextNode): boolean => firstOf(node)?.metaData.written?.isLetters ?? false;

/** Structures that begin with a sign of their own: a space before them is text. */
const closedAtStart = new Set<number>([
  Struc.bracket_block,
  Struc.radical,
  Struc.nary,
  Struc.box,
  Struc.rect,
  Struc.phantom,
  Struc.matrix,
  Struc.array,
  Struc.char,
  Struc.other,
]);

const primes = new Set<string | undefined>(["'", '′', '″', '‴', '⁗']);

const groups = [unicodeScripts, unicodeStructures] as const;

export interface CUnicodeParser extends MethodsIn<typeof groups> {}

/**
 * Reads equations in the Unicode linear format: "a/b", "x_1^2", "√(x+1)", "∑_(i=1)^n▒〖…〗", "■(a&b@c&d)". It reads on from
 * left to right and never goes back: which brackets close is known before it starts. Text that completes no structure
 * stays text.
 *
 * An operand is what stands together without a space or an operator ("2ab" in "2ab/c"). It loses its parentheses where
 * they only group it. One space behind a structure ends it and isn't text; one before a structure that takes what stands
 * before it keeps the two apart and isn't text either.
 */
export class CUnicodeParser extends EquationParser {
  /** A space ended the structure that was read last, and with it every operand around it. */
  isApart = false;
  /** The sign of the script that is being read: the other one belongs to its base. */
  scriptSign: string | undefined;
  /** A script or a limit is being read: what applies a function belongs to its base. */
  isInScript = false;
  /** What stands under a root without brackets is being read: another root stands beside it. */
  isInRoot = false;
  /** The script is that of a function's name: a bracket behind it is the argument. */
  isNameScript = false;
  /** Brackets whose look was asked for: they are no mere grouping. */
  readonly shown = new WeakSet<BracketNode>();

  Parse(text: string | MathTextAndStyles): EquationTree {
    this.tokens = readUnicodeTokens(text);
    this.partners = matchBrackets(this.tokens);
    this.at = 0;
    this.end = this.tokens.length;
    const body: Content[] = [];
    while (this.oLookahead.data !== undefined) {
      append(body, this.GetExpLiteral());
      if (this.oLookahead.data !== undefined) body.push(this.GetCharLiteral());
    }
    return { type: 'UnicodeEquation', body };
  }

  override inGroup<Result>(breakSymbols: readonly string[], read: () => Result): Result {
    const { scriptSign, isInScript, isInRoot, isNameScript } = this;
    this.scriptSign = undefined;
    this.isInScript = false;
    this.isInRoot = false;
    this.isNameScript = false;
    const result = super.inGroup(breakSymbols, read);
    this.scriptSign = scriptSign;
    this.isInScript = isInScript;
    this.isInRoot = isInRoot;
    this.isNameScript = isNameScript;
    this.isApart = false;
    return result;
  }

  IsExpLiteral(): boolean {
    const { data } = this.oLookahead;
    return data !== undefined && (!this.isBreak(this.oLookahead) || this.isGroup());
  }

  /** Everything up to the end of the group or to a separator. */
  GetExpLiteral(isEndingExpression?: (token: Token) => boolean): Content[] {
    const list: Content[] = [];
    while (this.IsExpLiteral() && !isEndingExpression?.(this.oLookahead)) {
      this.isApart = false;
      if (!this.IsOperandLiteral() && !this.isFractionSign()) {
        list.push(this.GetCharLiteral());
        continue;
      }
      const operand = this.GetFractionLiteral();
      const items = Array.isArray(operand) ? operand : [operand];
      if (items.length) this.dropSpaceBefore(items[0]!, list);
      append(list, items);
    }
    this.isApart = false;
    return list;
  }

  private dropSpaceBefore(item: Content, list: Content[]): void {
    const isSpace = (content: Content | undefined): boolean =>
      isNode(content) && content.type === Struc.char && content.value === ' ';
    if (!isNode(item) || closedAtStart.has(item.type) || !isSpace(list.at(-1))) return;
    let i = list.length - 2;
    while (isSpace(list[i])) i--;
    const before = list[i];
    if (!isNode(before) || (before.type !== Struc.char && before.type !== Struc.other)) return;
    const last = before.value.at(-1) ?? '';
    if (isJoined(last) || last === '"' || isQuoted(before)) list.pop();
  }

  isFractionSign(): boolean {
    return this.is(literals.divide) && !this.oLookahead.style.metaData.getIsEscapedSlash();
  }

  IsOperandLiteral(): boolean {
    const { class: kind, data } = this.oLookahead;
    if (data === undefined || !this.IsExpLiteral()) return false;
    if (runClasses.has(kind)) return true;
    switch (kind) {
      case literals.lBrackets.id:
      case literals.lrBrackets.id:
        return this.isGroup();
      case literals.specialBrac.id:
        return data === '├';
      case literals.nary.id:
      case literals.hbrack.id:
      case literals.radical.id:
      case literals.rect.id:
      case literals.box.id:
      case literals.phantom.id:
      case literals.matrix.id:
      case literals.accent.id:
        return true;
      case literals.horizontal.id:
        return this.isBelowOrAbove(this.peek(1));
      // Among the operators, it is a number.
      case literals.operator.id:
        return data === '∞';
      case literals.space.id:
        return data === '\u00a0' && this.peek(1).class === literals.accent.id;
      case literals.subSup.id:
        return this.isScriptSign() && this.isOperandAt(1);
      // A function whose name is still missing.
      case literals.invisible.id:
        return this.isApplication() && !this.isInScript && this.isOperandAt(1);
      default:
        return data === '"' && !this.oLookahead.isText;
    }
  }

  /** Whether something that a script can hold stands further on. */
  isOperandAt(distance: number): boolean {
    this.at += distance;
    const isOperand = !this.is(literals.subSup) && this.IsOperandLiteral();
    this.at -= distance;
    return isOperand;
  }

  isBelowOrAbove({ data, isText }: Token): boolean {
    return !isText && (data === '┬' || data === '┴');
  }

  /** What stands together, up to a space or an operator. */
  GetOperandLiteral(): Content[] {
    const list: Content[] = [];
    // Only letters and numbers go on in a script, and none behind its parentheses: "f_n(x)", "e^(-x)dx".
    const isEndOfScript = (): boolean =>
      !(runClasses.has(this.oLookahead.class) || this.oLookahead.data === '∞') ||
      (this.scriptSign === '_' && this.IsPrimeLiteral()) ||
      (list.length === 1 && this.withoutParentheses(list[0]!) !== list[0]);
    // An arrow stands between operands, also where it carries text; "1/n∑" is no fraction of a sum.
    const isEnd = (): boolean =>
      this.is(literals.horizontal) ||
      this.is(literals.nary) ||
      (this.isInRoot && this.is(literals.radical)) ||
      (this.isNameScript && this.isGroup()) ||
      (this.isInScript && isEndOfScript());
    while (!this.isApart && this.IsOperandLiteral() && !(list.length && isEnd())) {
      const before = this.at;
      const factor = this.GetFactorLiteral();
      if (factor !== undefined) list.push(factor);
      if (this.at === before) list.push(this.GetCharLiteral());
      while (!this.isApart && this.oLookahead.data === '!') list.push(this.GetCharLiteral());
    }
    return list;
  }

  /** An operand in a place of its own, where parentheses around it only group it. */
  operandContent(): Content {
    return this.withoutParentheses(GetContentOfLiteral(this.GetOperandLiteral()));
  }

  /** What stands behind a minus: parentheses around several things are more than a grouping. */
  negatedContent(): Content {
    const operand = GetContentOfLiteral(this.GetOperandLiteral());
    const inner = this.withoutParentheses(operand);
    return isNode(inner) ? inner : this.withoutHidden(operand);
  }

  /** What a script or a limit holds. */
  scriptContent(isNegative = false): Content {
    const { isInScript } = this;
    this.isInScript = true;
    const content = this.nested(() => (isNegative ? this.negatedContent() : this.operandContent()));
    this.isInScript = isInScript;
    return content;
  }

  withoutParentheses(content: Content): Content {
    if (!isNode(content) || content.type !== Struc.bracket_block || this.shown.has(content)) return content;
    const isGrouping = content.counter === 1 && '(〖'.includes(content.left) && ')〗'.includes(content.right);
    return isGrouping ? content.value : content;
  }

  /** One space ends a structure. */
  EatOneSpace(): void {
    if (this.isApart || this.oLookahead.data !== ' ') return;
    this.EatToken(literals.space.id);
    this.isApart = true;
  }

  /** An operand, or the fraction that it begins. A chain of signs groups to the right. */
  GetFractionLiteral(numerator?: Content): Content {
    const operand = numerator ?? this.GetOperandLiteral();
    if (!this.is(literals.divide)) return operand;
    const { data, style } = this.EatToken(literals.divide.id);
    if (style.metaData.getIsEscapedSlash()) return [operand, this.textNode(data!, style)].flat();
    const isLinear = this.oLookahead.style.metaData.getIsLinearFraction();
    const fraction: FractionNode = {
      type: Struc.frac,
      up: this.withoutParentheses(Array.isArray(operand) ? GetContentOfLiteral(operand) : operand),
      down: {},
      fracType: GetFractionType(isLinear ? '∕' : data!)!,
      style,
    };
    this.isApart = false;
    if (this.IsOperandLiteral() || this.isFractionSign()) {
      const denominator = this.nested(() => this.GetFractionLiteral());
      const content = Array.isArray(denominator) ? GetContentOfLiteral(denominator) : denominator;
      fraction.down = this.withoutParentheses(content);
    }
    this.EatOneSpace();
    if (data !== '⒞') return fraction;
    return { type: Struc.bracket_block, left: '(', right: ')', value: fraction, counter: 1 };
  }

  GetFactorLiteral(): Content | undefined {
    return this.nested(() => this.GetScripts(this.GetEntityLiteral()));
  }

  override GetCharLiteral(): TextNode {
    const isPunctuation = this.is(literals.punct) && !this.oLookahead.isText;
    const node = super.GetCharLiteral();
    return isPunctuation ? this.textNode(node.value) : node;
  }

  GetEntityLiteral(): Content {
    const { class: kind } = this.oLookahead;
    // Primes without a letter stand beside each other: those of "f^(′′)" are no scripts of the first one.
    if (this.IsPrimeLiteral()) return this.GetPrimeLiteral();
    if (runClasses.has(kind)) return this.GetNameOfFunction() ?? this.GetAnOtherLiteral();
    switch (kind) {
      case literals.lBrackets.id:
      case literals.lrBrackets.id:
        return this.GetExpBracketLiteral();
      case literals.specialBrac.id:
        return this.EatCloseOrOpenBracket();
      case literals.nary.id:
        return this.GetOpNaryLiteral();
      case literals.matrix.id:
        return this.GetMatrixLiteral();
      case literals.accent.id:
        return this.GetDiacriticsLiteral();
      case literals.subSup.id:
      case literals.invisible.id:
        return {};
    }
    if (kind === '"') return this.GetTextLiteral();
    return this.GetFunctionLiteral() ?? this.GetCharLiteral();
  }

  /** A sign with the operand that it takes. */
  GetFunctionLiteral(): MathNode | undefined {
    switch (this.oLookahead.class) {
      case literals.radical.id:
        return this.GetRootLiteral();
      case literals.box.id:
        return this.GetBoxLiteral();
      case literals.rect.id:
        return this.GetRectLiteral();
      case literals.phantom.id:
        return this.GetPhantomLiteral();
      case literals.hbrack.id:
        return this.GetHBracketLiteral();
      default:
        return undefined;
    }
  }

  /** A mark without a base. */
  private GetDiacriticsLiteral(): MathNode {
    const { data, style } = this.EatToken(literals.accent.id);
    return { type: Struc.accent, value: data!, style };
  }

  /** Whether the token takes what stands before it. */
  isPostfix(token: Token): boolean {
    const { class: kind, data, isText } = token;
    if (isText) return false;
    return (
      kind === literals.subSup.id ||
      kind === literals.accent.id ||
      this.isBelowOrAbove(token) ||
      this.isSpecialScript(token) ||
      primes.has(data)
    );
  }

  IsPrimeLiteral(): boolean {
    return primes.has(this.oLookahead.data) && !this.oLookahead.isText;
  }

  /**
   * A run of letters, digits or signs. A script's base is one letter or one number: the last letter before a sign that
   * takes it begins a run of its own.
   */
  GetAnOtherLiteral(): TextNode {
    if (this.is(literals.number)) return this.GetNumberLiteral();
    const kind = this.oLookahead.class;
    const from = this.at;
    const type = kind === literals.other.id ? Struc.other : Struc.char;
    const node = this.ReadTokensWhileEnd(kind, type);
    if (this.at - from > 1 && this.isPostfix(this.oLookahead)) {
      this.at--;
      node.value = node.value.slice(0, -this.oLookahead.data!.length);
      (node.style as Style[]).pop();
    }
    return node;
  }

  private GetNumberLiteral(): TextNode {
    const number = this.ReadTokensWhileEnd(literals.number.id, Struc.char);
    while (isDecimalSign(this.oLookahead.data) && this.peek(1).class === literals.number.id) {
      const sign = this.EatToken(literals.punct.id);
      const digits = this.ReadTokensWhileEnd(literals.number.id, Struc.char);
      number.value += sign.data! + digits.value;
      append(number.style, [sign.style]);
      append(number.style, digits.style);
    }
    return number;
  }

  /** Joins tokens of one kind and one formatting. */
  ReadTokensWhileEnd(kind: TokenClass | undefined, type: TextNode['type']): TextNode & { style: Style[] } {
    const values: string[] = [];
    const style: Style[] = [];
    while (this.oLookahead.class === kind && this.IsExpLiteral()) {
      const { oLookahead } = this;
      if (values.length && !style.at(-1)!.IsStyleEqual(oLookahead.style)) break;
      if (values.length && (this.IsPrimeLiteral() || this.isSpecialScript(oLookahead))) break;
      this.EatToken(kind);
      values.push(oLookahead.data!);
      style.push(oLookahead.style);
    }
    return { type, value: values.join(''), style };
  }

  /** Text in double quotes stays as it is. Without its closing quote it goes on to the end. */
  GetTextLiteral(): TextNode {
    const quote = this.EatToken('"');
    const values: string[] = [];
    const style: Style[] = [];
    while (this.oLookahead.data !== undefined && this.oLookahead.class !== '"') {
      const token = this.EatToken(this.oLookahead.class);
      token.style.becomeText();
      values.push(token.data!);
      style.push(token.style);
    }
    if (this.oLookahead.class === '"') this.EatToken('"');
    else if (!values.length) return this.textNode('"', quote.style);
    return this.textNode(values.join(''), style);
  }

  /** A run of letters that is a function's name, with what it carries and its argument. */
  GetNameOfFunction(): MathNode | undefined {
    const isWord = this.is(literals.func);
    let name = isWord ? this.oLookahead.data! : '';
    let length = isWord ? 1 : 0;
    while (!isWord && this.peek(length).class === literals.char.id && name.length < 12) {
      name += this.peek(length).data;
      length++;
    }
    const isInWord = !isWord && !this.isApart && this.tokens[this.at - 1]?.class === literals.char.id;
    if (isInWord || !isFunctionName(name)) return undefined;
    const isText = this.oLookahead.isText === true;
    const style: Style[] = [];
    for (let i = 0; i < length; i++) style.push(this.EatToken(literals.func.id).style);
    const node = this.textNode(name, style);
    const { data } = this.oLookahead;
    // Letters are a name only where a sign applies them.
    if (isText && !this.isApplication() && !this.isPostfix(this.oLookahead)) return node;
    const isApplied = this.isApplication() || this.isPostfix(this.oLookahead) || this.isGroup();
    return isApplied || (data === ' ' && this.isOperandAt(1)) ? this.GetFunction(node) : node;
  }

  private GetFunction(name: TextNode): MathNode {
    const style = (name.style as Style[])[0]!;
    const isLimit = isLimitFunction(name.value);
    const carried = this.isPostfix(this.oLookahead) ? this.GetScripts(name, true) : name;
    const isText = isWritten(name);
    const sign = this.oLookahead;
    const isApplied = this.isApplication();
    if (isText && !isApplied) return carried as MathNode;
    const third = this.functionArgument();
    if (isText) return { type: Struc.func, value: carried, ...given({ third }), style: sign.style };
    if (isLimit && isNode(carried) && (carried.type === Struc.sub_sub || carried.type === Struc.limit)) {
      const isScripts = carried.type === Struc.sub_sub;
      const isUp = !isScripts && carried.isBelow === LIMIT_UP;
      const down = isScripts ? carried.down : isUp ? undefined : carried.value;
      const up = isScripts ? carried.up : isUp ? carried.value : undefined;
      const base = isScripts ? carried.value : carried.base;
      if (base === name) {
        const isBelow = down === undefined ? LIMIT_UP : LIMIT_LOW;
        return { type: Struc.func_lim, value: name, ...given({ up, down, third }), isBelow, style };
      }
    }
    return { type: Struc.func, value: carried, ...given({ third }), style: isApplied ? sign.style : style };
  }

  /** Whether the sign stands here that applies a function. */
  isApplication(): boolean {
    return this.oLookahead.data === '\u2061' && !this.oLookahead.isText;
  }

  /** What a function is applied to: behind its sign, a space or at once. */
  functionArgument(): Content | undefined {
    const isApplied = this.isApplication();
    if (isApplied) this.EatToken(literals.invisible.id);
    else if (this.oLookahead.data === ' ' && !this.isApart && this.isOperandAt(1)) this.EatToken(literals.space.id);
    this.isApart = false;
    if (!this.IsOperandLiteral()) {
      if (isApplied) this.EatOneSpace();
      return undefined;
    }
    const isBracket = this.isGroup();
    const argument = isBracket ? this.GetFactorLiteral()! : GetContentOfLiteral(this.GetOperandLiteral());
    this.EatOneSpace();
    // Parentheses are part of how an argument looks; only the brackets that are never seen go.
    const isHidden = isNode(argument) && argument.type === Struc.bracket_block && argument.left === '〖';
    return isHidden ? this.withoutParentheses(argument) : argument;
  }
}

addMethods(CUnicodeParser, groups);
