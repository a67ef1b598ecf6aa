/*
 * Turns LaTeX commands into nodes of the equation tree, as a set of methods that run on the parser
 * itself. A method looks at oLookahead, eats the command with EatToken and then reads contents
 * through GetArgument or GetExpressionLiteral. All reads take from one stream of tokens, so their
 * order decides what becomes an index, a limit or an operand. Font commands also set
 * intMathFontType and isMathRm on the parser while their argument is read, and some methods change
 * a token or its style before it goes into a node.
 */
import { LIMIT_LOW, LIMIT_UP, VJUST_BOT, VJUST_TOP } from '../../../common/base/codes/equations.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CLaTeXParser } from './CLaTeXParser.ts';
import { GetFractionType } from './fractionTypes.ts';
import { isLimitFunction } from './literals/functionNames.ts';
import { MathLiterals } from './literals/MathLiterals.ts';
import { fontIndexOf } from './literals/mathFonts.ts';
import { relationSigns } from './literals/relations.ts';
import {
  type BracketNode,
  type Content,
  GetContentOfLiteral,
  given,
  isNode,
  type MathNode,
  Struc,
  type Style,
  type TextNode,
} from './tree.ts';

const { accent, hbrack, horizontal, radical, nary, func, divide, subSup, space, char } = MathLiterals;
const { lBrackets, lrBrackets, operand, number, of } = MathLiterals;

/**
 * An expression inside a bracket stops at these, so that GetContentOfBracket can start the next
 * section.
 */
const separators = ['\\middle', '∣', 'ⓜ'];
/**
 * Font commands that switch isMathRm on while their argument is read; other fonts switch it off.
 */
const upright = new Set(['\\mathrm', '\\rm', '\\oldstyle']);
const textCommands = new Set(
  ['text', 'textrm', 'textbf', 'textit', 'textsf', 'texttt', 'textnormal', 'mbox'].map((name) => `\\${name}`),
);
/**
 * Combining overlines, compared with and stored as the symbol of an accent token.
 */
const doubleBar = '\u033f';
const bar = '\u0305';
/**
 * An operator such as a sum ends its operand before one of these.
 */
const relations = [...relationSigns, '\\rightarrow', '\\Rightarrow', '\\Leftrightarrow'];

/** Commands with their arguments. */
export const latexCommands = methodsOf<CLaTeXParser>()({
  /** A bracket that closes, plain or between "\left" and "\right". */
  GetExpBracket(): BracketNode {
    const isMarked = this.oLookahead.data === '\\left';
    // Looked up while the parser still stands on the opening token, because inGroup moves on.
    const close = this.partners[this.at]!;
    let { data: left, style: startStyle } = this.oLookahead;
    const middle: Style[] = [];
    const [sections, separator] = this.inGroup([], () => {
      // The sign behind "\left" is the first token inside the group and must be taken before the
      // sections are read.
      if (isMarked) [left, startStyle] = this.GetBracketSign();
      return this.GetContentOfBracket(middle);
    });
    let { data: right, style: endStyle } = this.tokens[close]!;
    // The sign behind "\right" lies outside the group, so it is read after inGroup; a plain
    // bracket uses its closing token itself.
    if (isMarked) [right, endStyle] = this.GetBracketSign();
    const counter = sections.length;
    // "(\binom{n}{k})" gives back the inner bracket, so one pair of parentheses remains instead of
    // two.
    const binomial = counter === 1 && left === '(' && right === ')' ? this.asBinomial(sections[0]!) : undefined;
    if (binomial) return binomial;
    const style = { startStyle, endStyle, middle };
    // One section is stored directly and several as a list; counter tells readers which form value
    // has.
    const value = counter === 1 ? sections[0]! : sections;
    const type = Struc.bracket_block;
    return { type, left: left!, right: right!, value, counter, ...given({ separator }), style };
  },

  /** A binomial that stands in parentheses already has no others. */
  asBinomial(content: Content): BracketNode | undefined {
    // Expects the form that fractionOf builds: a list with the fraction first. A bracket whose
    // value is a single node doesn't match.
    if (!isNode(content) || content.type !== Struc.bracket_block || !Array.isArray(content.value)) return undefined;
    if (content.counter > 1) return undefined;
    const [fraction] = content.value;
    return isNode(fraction) && fraction.type === Struc.frac ? content : undefined;
  },

  /** The sign behind "\left", "\right" or "\middle": any may stand there, and a dot is none. */
  GetBracketSign(): [string, Style] {
    this.SkipFreeSpace();
    const { data, style } = this.oLookahead;
    // At the end nothing is eaten and the dot stands in, which GetBracketCode maps to −1.
    if (data === undefined) return ['.', style];
    // Eating by the token's own class accepts a sign of whatever class.
    this.EatToken(this.oLookahead.class);
    return [data, style];
  },

  // Reads the sections between separators and adds one style for each separator. For "a ∣ b" the
  // first read stops at "∣", the loop eats it and reads b: two sections, one style.
  GetContentOfBracket(middleStyles: Style[]): [Content[], separator: string | undefined] {
    const sections = [this.GetExpressionLiteral(separators)];
    let separator: string | undefined;
    while (this.oLookahead.data !== undefined) {
      const { data, style } = this.EatToken(this.oLookahead.class);
      // Behind "\middle" the sign is a token of its own; the other separators are the sign
      // themselves.
      const sign = data === '\\middle' ? this.GetBracketSign()[0] : data!;
      // The first separator counts for the whole bracket; later ones add just a section and a
      // style.
      separator ??= this.symbolOfToken(lBrackets.id, sign);
      middleStyles.push(style);
      sections.push(this.GetExpressionLiteral(separators));
    }
    return [sections, separator];
  },

  GetFractionLiteral(): MathNode {
    const { data, style } = this.EatToken(divide.id);
    const up = this.GetArgument();
    // The numerator is already read here, so this second read takes the denominator.
    return this.fractionOf(data!, up, this.GetArgument(), style);
  },

  /** A binomial stands in parentheses. */
  fractionOf(command: string, up: Content, down: Content, style: Style): MathNode {
    // A command missing from the table becomes an ordinary fraction with a bar.
    const fracType = GetFractionType(command) ?? GetFractionType('\\frac')!;
    const fraction: MathNode = { type: Struc.frac, up, down, fracType, style };
    // "¦" has no bar either, but it isn't matched here and so gets no parentheses.
    if (!/^(?:\\[dt]?binom|⒞)$/u.test(command)) return fraction;
    const styles = { startStyle: style, endStyle: style, middle: style };
    return { type: Struc.bracket_block, left: '(', right: ')', value: [fraction], counter: 1, style: styles };
  },

  GetSqrtLiteral(): MathNode {
    const { data, style } = this.EatToken(radical.id);
    // Some degree may come from the command itself; an index in square brackets replaces it.
    let index: Content | undefined = this.degreeOfRoot(data!, style);
    this.SkipFreeSpace();
    // In "\sqrt[3]{x}" the 3 is read here, before GetArgument takes x. A "[" that forms no group
    // is left to GetArgument.
    if (this.oLookahead.data === '[' && this.isGroup()) index = this.inGroup([], () => this.GetExpressionLiteral());
    return { type: Struc.radical, value: this.GetArgument(), ...given({ index }), style };
  },

  /** An operator with its limits. It runs over a group in braces or over everything up to a relation. */
  GetNaryLiteral(): MathNode {
    const { data, style } = this.EatToken(nary.id);
    let isLimits = false;
    this.SkipFreeSpace();
    while (this.oLookahead.data === '\\limits' || this.oLookahead.data === '\\nolimits') {
      // Both commands are eaten as "\limits", so the returned data has to tell them apart. The
      // last of several wins.
      isLimits = this.EatToken('\\limits').data === '\\limits';
      this.SkipFreeSpace();
    }
    const { up, down } = this.isScript() ? this.GetScripts({}) : {};
    this.SkipFreeSpace();
    // A sign between the limits and the operand is optional; its style is kept apart from that of
    // the operator.
    const thirdStyle = this.is(of) ? this.EatToken(of.id).style : undefined;
    const isGroup = this.oLookahead.data === '{' && this.isGroup();
    const ends = [...this.strBreakSymbol, ...relations];
    // Without braces, "\sum a \rightarrow b" takes a as the operand and leaves the arrow and b to
    // the caller.
    const third = isGroup ? this.GetArgument() : this.nested(() => this.GetExpressionLiteral(ends));
    const limits = given({ up, down, isLimits: isLimits || undefined });
    return { type: Struc.nary, value: data!, ...limits, third, ...given({ thirdStyle }), style };
  },

  GetFuncLiteral(): MathNode {
    const { data, style, head } = this.EatToken(func.id);
    // Cuts the backslash, so "\sin" becomes the name "sin".
    return this.GetFunctionOf(this.textNode(data!.slice(1), style), head ?? style);
  },

  /** A function's name with what it carries and its argument. Without an argument it is upright text. */
  GetFunctionOf(name: TextNode, style: Style, isOfLimits = isLimitFunction(name.value)): MathNode {
    this.SkipFreeSpace();
    if (/^\\(?:no)?limits$/u.test(this.oLookahead.data ?? '')) this.EatToken('\\limits');
    const parts: { up?: Content; down?: Content } = {};
    // Each side takes one argument; when a side is repeated, the later one replaces the earlier.
    while (this.isBelowAbove()) {
      const isBelow = this.isBelow(this.EatToken('\\below').data!);
      parts[isBelow ? 'down' : 'up'] = this.GetArgument();
      this.SkipFreeSpace();
    }
    const isLimit = 'up' in parts || 'down' in parts;
    const scripts = !isLimit && this.isScript() ? this.GetScripts(name) : undefined;
    const third = this.GetFunctionArgument();
    if (isLimit) return { type: Struc.func_lim, value: name, ...parts, ...given({ third }), style };
    // For a function of limits the scripts move into the node itself, as in "\lim_{n}". For
    // others, as in "\sin^2 x", the name with its scripts becomes the value of the function.
    if (scripts && isOfLimits) {
      const { up, down } = scripts;
      return { type: Struc.func_lim, value: name, ...given({ up, down, third }), style };
    }
    if (third !== undefined) return { type: Struc.func, value: scripts ?? name, third, style };
    style.metaData.setIsMathRm(true);
    return scripts ?? name;
  },

  /** A group, a bracket, or what stands together: "2x", "f(x)". */
  GetFunctionArgument(): Content | undefined {
    this.SkipFreeSpace();
    const { class: kind, data } = this.oLookahead;
    const isBracket = kind === lBrackets.id || kind === lrBrackets.id;
    // Undefined means that nothing but blanks was passed over, and GetFunctionOf then returns the
    // bare name.
    if (!this.isArgument() || (isBracket && !this.isGroup()) || !this.isFunctionArgument()) return undefined;
    if (data === '{' && this.isGroup()) return this.GetArgument();
    const list: Content[] = [];
    // An argument that starts with a bracket ends with it: "\sin(x)y" leaves y outside.
    let isOpen = !isBracket;
    do {
      const element = this.GetWrapperElementLiteral();
      if (Array.isArray(element)) list.push(GetContentOfLiteral(element));
      else if (element !== undefined) list.push(element);
      const next = this.oLookahead.class;
      const isSymbol = next === char.id || next === operand.id || next === number.id;
      // Once closed, the argument stays closed. A symbol, operand, number or bracket group carries
      // it on; a token of another class, such as a blank, ends it.
      isOpen &&= this.isArgument() && (isSymbol || (next === lBrackets.id && this.isGroup()));
    } while (isOpen);
    return GetContentOfLiteral(list);
  },

  /** Signs between operands are no arguments. */
  isFunctionArgument(): boolean {
    const { operator, punct, delimiter, arrayMatrix, horizontal: arrow } = MathLiterals;
    const { class: kind, data } = this.oLookahead;
    const isSign = [operator.id, punct.id, delimiter.id, arrayMatrix.id, arrow.id, space.id].includes(kind as number);
    // Infinity is let through whatever its class, since it can be an operand. "/" and "\middle"
    // are refused whatever theirs, as they divide what surrounds them.
    return (!isSign || data === '\\infty') && data !== '/' && data !== '\\middle';
  },

  GetAccentLiteral(): MathNode {
    const token = this.EatToken(accent.id);
    token.value = accent.symbolOf(token.data!)!;
    const base = this.GetArgument();
    // Not every node keeps a token as its value, hence the check for an object before its symbol
    // is compared.
    const isBarred = isNode(base) && base.type === Struc.accent && typeof base.value === 'object';
    if (isBarred && token.value === bar && (base.value as typeof token).value === bar) {
      // A double bar is written as a bar over a bar.
      token.value = doubleBar;
      // Takes the base of the inner accent, so that one double bar replaces two nested accents.
      return { type: Struc.accent, ...given({ base: base.base }), value: token, style: token.style };
    }
    return { type: Struc.accent, base, value: token, style: token.style };
  },

  GetHBracketLiteral(): MathNode {
    const token = this.EatToken(hbrack.id);
    // The symbol must replace the command first, because GetPos is asked with it below.
    token.data = hbrack.symbolOf(token.data!) ?? token.data!;
    const value = this.GetArgument();
    const parts: { up?: Content; down?: Content } = {};
    this.SkipFreeSpace();
    while (this.isScript()) {
      const part = this.oLookahead.data === '_' ? 'down' : 'up';
      // A second script on the same side stays unread: in "_a_b" the loop takes a and leaves "_b"
      // to the caller.
      if (part in parts) break;
      this.EatToken(subSup.id);
      parts[part] = this.GetArgument();
    }
    const isBelow = hbrack.GetPos(token.data);
    return { type: Struc.group_character, value, hBrack: token, ...parts, isBelow, style: token.style };
  },

  GetHorizontalArrowLiteral(): MathNode {
    const token = this.EatToken(horizontal.id);
    token.data = horizontal.symbolOf(token.data!) ?? token.data!;
    // An arrow without a text above or below is a plain sign.
    if (!this.isBelowAbove()) return this.textNode(token.data, token.style);
    // These codes place the arrow, not the text: with the text below, the arrow is at the top.
    const isBelow = this.isBelow(this.EatToken('\\below').data!) ? VJUST_TOP : VJUST_BOT;
    return { type: Struc.group_character, value: this.GetArgument(), hBrack: token, isBelow, style: token.style };
  },

  isBelowAbove(): boolean {
    // Tokens marked as text are passed over, so these signs can stand literally in a text.
    return !this.oLookahead.isText && /^(?:\\below|\\above|[┬┴])$/u.test(this.oLookahead.data ?? '');
  },

  isBelow(data: string): boolean {
    // Anything else counts as above; callers check with isBelowAbove first.
    return data === '\\below' || data === '┬';
  },

  // The caller has already read the base; this adds what stands behind the command, with limit
  // codes instead of the arrow's codes.
  GetBelowAboveLiteral(base: Content): MathNode {
    const { data, style } = this.EatToken('\\below');
    const isBelow = this.isBelow(data!);
    const value = this.GetArgument();
    return { type: Struc.limit, base, value, isBelow: isBelow ? LIMIT_LOW : LIMIT_UP, style };
  },

  /** A command for a font, for its argument or the next symbol. */
  GetMathFontLiteral(): Content {
    const { data } = this.EatToken(this.oLookahead.class);
    // Kept so that an outer font resumes after an inner one: in "\mathbf{a\mathrm{b}c}" c is bold
    // again. The inner font replaces the outer while b is read.
    const { intMathFontType, isMathRm } = this;
    this.isMathRm = upright.has(data!);
    this.intMathFontType = fontIndexOf(data === '\\boldsymbol' || data === '\\bm' ? '\\mathbfit' : data!);
    const content = this.GetArgument();
    this.intMathFontType = intMathFontType;
    this.isMathRm = isMathRm;
    return content;
  },

  GetEnclosedLiteral(type: typeof Struc.box | typeof Struc.rect): MathNode {
    const { style } = this.EatToken(this.oLookahead.class);
    return { type, value: this.GetArgument(), style };
  },

  /** Commands that are known by their names alone. */
  GetCommandLiteral(): Content | undefined {
    // Nothing is eaten before a name is recognised, so undefined leaves the parser where it was.
    const { class: kind, data, style } = this.oLookahead;
    const isText = textCommands.has(data!);
    if (isText || data === '\\operatorname') {
      this.EatToken(kind);
      // With a star, scripts stand below and above the name.
      const isLimit = !isText && this.oLookahead.data === '*';
      if (isLimit) this.EatToken(this.oLookahead.class);
      const text = this.GetTextLiteral(isText);
      const look = { '\\textbf': { Bold: true }, '\\textit': { Italic: true } }[data!];
      // The style may be missing, single or a list with one for each character; all three become a
      // list here.
      for (const one of look ? [text.style ?? []].flat() : [])
        one.style = Object.assign(one.style ?? new CTextPr(), look);
      // For "\operatorname" the star decides about limits, not the table of function names.
      return isText ? text : this.GetFunctionOf(text, style, isLimit);
    }
    if (data === '\\boldsymbol' || data === '\\bm') return this.GetMathFontLiteral();
    if (data === '\\not') return this.GetNegatedLiteral();
    if (data === '\\pmod') return this.GetModuloLiteral();
    if (data === '\\xrightarrow' || data === '\\xleftarrow') return this.GetLabelledArrow();
    if (data !== '\\overset' && data !== '\\underset' && data !== '\\stackrel') return undefined;
    this.EatToken(kind);
    // The script comes first and the base second: "\overset{a}{b}" puts a above b.
    const value = this.GetArgument();
    const base = this.GetArgument();
    return { type: Struc.limit, base, value, isBelow: data === '\\underset' ? LIMIT_LOW : LIMIT_UP, style };
  },

  /** A sign with a stroke through it: one of its own where there is one. */
  GetNegatedLiteral(): TextNode {
    const { style } = this.EatToken(this.oLookahead.class);
    this.SkipFreeSpace();
    // With nothing to strike through, the command stays as text.
    if (!this.isArgument()) return this.textNode('\\not', style);
    const sign = this.GetCharLiteral();
    // The combining stroke is joined to the sign where Unicode has one character for both: "="
    // becomes "≠". Otherwise the two characters stay side by side.
    return { ...sign, value: `${sign.value}\u0338`.normalize('NFC') };
  },

  /** "(mod n)", apart from what stands before it. */
  GetModuloLiteral(): Content {
    const { style } = this.EatToken(this.oLookahead.class);
    const name = this.textNode('mod', style);
    style.metaData.setIsMathRm(true);
    // An argument may be a list itself, so it is flattened into the row behind the name and a
    // narrow space.
    const value = [name, this.textNode('\u2005'), this.GetArgument()].flat();
    const styles = { startStyle: style, endStyle: style, middle: style };
    const bracket: MathNode = { type: Struc.bracket_block, left: '(', right: ')', value, counter: 1, style: styles };
    return [this.textNode('\u2003'), bracket];
  },

  /** An arrow with a text above it, and one below it that stands in square brackets. */
  GetLabelledArrow(): MathNode {
    const token = this.EatToken(this.oLookahead.class);
    token.data = token.data === '\\xleftarrow' ? '←' : '→';
    const { style } = token;
    this.SkipFreeSpace();
    let below: Content | undefined;
    // In "\xrightarrow[b]{a}" b is read first as the text below; a follows as the text above.
    if (this.oLookahead.data === '[' && this.isGroup()) below = this.inGroup([], () => this.GetExpressionLiteral());
    const value = this.GetArgument();
    const arrow: MathNode = { type: Struc.group_character, value, hBrack: token, isBelow: VJUST_BOT, style };
    // The lower text wraps the finished arrow in a limit, since the arrow's node holds one text.
    return below === undefined ? arrow : { type: Struc.limit, base: arrow, value: below, isBelow: LIMIT_LOW, style };
  },

  /** What stands in braces as it is, blanks included. */
  GetTextLiteral(isText: boolean): TextNode {
    this.SkipFreeSpace();
    if (this.oLookahead.data !== '{' || !this.isGroup()) {
      // Without braces a single character is taken, or an empty text at the end of the tokens.
      return this.oLookahead.data === undefined ? this.textNode('') : this.GetCharLiteral();
    }
    return this.inGroup([], () => {
      const values: string[] = [];
      const styles: Style[] = [];
      while (this.oLookahead.data !== undefined) {
        const { value, style } = this.GetCharLiteral();
        const { metaData } = style as Style;
        // Text commands turn the style into that of text. An operator's name stays mathematical
        // and is set upright, unless its style was written as letters.
        if (isText) (style as Style).becomeText();
        else if (!metaData.written?.isLetters) metaData.setIsMathRm(true);
        values.push(value);
        styles.push(style as Style);
      }
      // Values and styles were collected in step, so each piece keeps its own style in the joined
      // text.
      return this.textNode(values.join(''), styles);
    });
  },
});
