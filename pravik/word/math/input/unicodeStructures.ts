import { MATH_DELIMITER, VJUST_BOT, VJUST_TOP } from '../../../common/base/codes/equations.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CUnicodeParser } from './CUnicodeParser.ts';
import { MathLiterals } from './literals/MathLiterals.ts';
import { relationSigns } from './literals/relations.ts';
import type { Token } from './Tokenizer.ts';
import {
  append,
  type BracketNode,
  type Content,
  evenRows,
  GetContentOfLiteral,
  type GroupCharacterNode,
  given,
  isEmptyPlace,
  isNode,
  type MathNode,
  type MatrixNode,
  Struc,
  type Style,
  type TextNode,
} from './tree.ts';
import { isBracket } from './unicodeTokens.ts';

const { subSup, hbrack, nary, of, delimiter, box, rect, phantom, radical, matrix, lBrackets, specialBrac } =
  MathLiterals;

/** What an operator runs over ends at a relation, and where a cell does. */
const isEndOfOperand = ({ data, isText }: Token): boolean =>
  data !== undefined && (relationSigns.has(data) || (!isText && (data === '&' || data === '@')));

/** Whether a bracket that was written as text has that sign between its sections, whatever it means elsewhere. */
const isWrittenSeparator = (token: Token): boolean =>
  token.style.metaData.written?.element?.kind === MATH_DELIMITER && !isBracket(token) && token.class !== specialBrac.id;

/** Structures that begin with a sign of their own. */
export const unicodeStructures = methodsOf<CUnicodeParser>()({
  /** A bracket that closes. One that holds both scripts and no base writes them before what follows: "(_1^2)x". */
  GetExpBracketLiteral(): MathNode {
    const bracket = this.GetBracketLiteral();
    const { left, value } = bracket;
    const isPreScript = left === '(' && isNode(value) && value.type === Struc.sub_sub && isEmptyPlace(value.value);
    if (!isPreScript || value.up === undefined || value.down === undefined) return bracket;
    if (this.oLookahead.data === ' ') this.EatToken(this.oLookahead.class);
    const read = this.IsOperandLiteral() ? this.withoutHidden(this.GetFactorLiteral()!) : {};
    // Empty parentheses keep the place of a base that is still missing.
    const isMissing = isNode(read) && read.type === Struc.bracket_block && isEmptyPlace(read.value);
    const base = isMissing ? {} : read;
    this.EatOneSpace();
    return { type: Struc.pre_script, up: value.up, down: value.down, value: base, ...given({ style: value.style }) };
  },

  GetBracketLiteral(): BracketNode {
    const { data, style } = this.oLookahead;
    const closing = this.tokens[this.partners[this.at]!]!;
    const [sections, counter, middle, separator] = this.inGroup([], () => this.GetContentOfBracket());
    const value = counter === 1 ? (sections[0] ?? {}) : sections;
    const styles = { startStyle: style, endStyle: closing.style, middle };
    return {
      type: Struc.bracket_block,
      left: data!,
      right: closing.data!,
      value,
      counter,
      ...given({ separator }),
      style: styles,
    };
  },

  isSeparator(): boolean {
    return (
      this.is(delimiter) || isWrittenSeparator(this.oLookahead) || (this.isBreak(this.oLookahead) && !this.isGroup())
    );
  },

  /** The sections of a bracket with how many they are, the styles of what separates them, and that sign. */
  GetContentOfBracket(): [sections: Content[], counter: number, styles: Style[], separator: string | undefined] {
    const breaks = [...this.strBreakSymbol, '∣', '│', 'ⓜ'];
    const styles: Style[] = [];
    let separator: string | undefined;
    const sections: Content[] = [];
    const { strBreakSymbol } = this;
    this.strBreakSymbol = breaks;
    let section: Content[] = [];
    while (this.oLookahead.data !== undefined) {
      append(section, this.GetExpLiteral(isWrittenSeparator));
      if (!this.isSeparator()) {
        if (this.oLookahead.data !== undefined) section.push(this.GetCharLiteral());
        continue;
      }
      const { data, style } = this.EatToken(delimiter.id);
      separator ??= data;
      styles.push(style);
      sections.push(GetContentOfLiteral(section));
      section = [];
    }
    sections.push(GetContentOfLiteral(section));
    this.strBreakSymbol = strBreakSymbol;
    return [sections, sections.length, styles, separator];
  },

  /** A bracket between "├" and "┤", each followed by its look or by nothing. */
  EatCloseOrOpenBracket(): BracketNode {
    const { at } = this;
    const close = this.partners[at]! >= 0 ? this.partners[at]! : this.end;
    this.partners[at] = close;
    // The sign and the look of the bracket are one piece, unless somebody has formatted them apart.
    const { style: signStyle } = this.oLookahead;
    const startStyle = signStyle.metaData.written?.element ? signStyle : this.peek(1).style;
    let left = '.';
    const [value, counter, middle, separator] = this.inGroup(['|', '‖'], () => {
      if (isBracket(this.oLookahead)) left = this.EatToken(lBrackets.id).data!;
      return this.GetContentOfBracket();
    });
    let endStyle = this.tokens[close]?.style ?? startStyle;
    let right = '.';
    // Without its closing sign the bracket goes on to the end.
    if (close >= this.end) this.at = this.end;
    else if (isBracket(this.oLookahead)) {
      const token = this.EatToken(specialBrac.id);
      endStyle = token.style;
      right = token.data!;
    }
    const styles = { startStyle, endStyle, middle };
    const node = { type: Struc.bracket_block, left, right, value, counter, ...given({ separator }), style: styles };
    this.shown.add(node);
    return node;
  },

  /** An operator with its limits and what it runs over. */
  GetOpNaryLiteral(): MathNode {
    const { data, style } = this.EatToken(nary.id);
    const limits = this.GetLimitsOfNary();
    let thirdStyle: Style | undefined;
    if (this.is(of)) thirdStyle = this.EatToken(of.id).style;
    else if (this.oLookahead.data === ' ' && !this.isApart && this.isOperandAt(1)) this.EatToken(undefined);
    // One more parts what was built from what was typed.
    if (this.oLookahead.data === ' ' && this.isOperandAt(1)) this.EatToken(undefined);
    this.isApart = false;
    const isGrouped = this.isGroup() && (this.oLookahead.data === '〖' || (thirdStyle && this.oLookahead.data === '('));
    const operand = isGrouped
      ? this.nested(() => this.GetExpBracketLiteral())
      : this.nested(() => GetContentOfLiteral(this.GetExpLiteral(isEndOfOperand)));
    this.EatOneSpace();
    const third = this.withoutParentheses(operand);
    return { type: Struc.nary, value: data!, ...limits, third, ...given({ thirdStyle }), style };
  },

  GetLimitsOfNary(): { up?: Content; down?: Content; isLimits?: boolean } {
    if (this.isBelowOrAbove(this.oLookahead)) {
      const parts: { up?: Content; down?: Content } = {};
      while (this.isBelowOrAbove(this.oLookahead) && this.isOperandAt(1)) {
        const { data } = this.EatToken('┬');
        parts[data === '┬' ? 'down' : 'up'] = this.scriptContent();
        this.isApart = false;
      }
      return { ...parts, isLimits: true };
    }
    if (!this.isScriptSign() && !this.isSpecialScript(this.oLookahead)) return {};
    const { up, down } = this.GetExpSubSupLiteral({});
    this.EatOneSpace();
    return given({ up, down });
  },

  /** A bracket over or under what follows it, with a part beyond the bracket. */
  GetHBracketLiteral(): MathNode {
    const token = this.EatToken(hbrack.id);
    const node: GroupCharacterNode = {
      type: Struc.group_character,
      hBrack: token,
      isBelow: hbrack.GetPos(token.data!),
      style: token.style,
    };
    if (this.isBelowOrAbove(this.oLookahead) && this.isOperandAt(1)) {
      node.isBelow = this.EatToken('┬').data === '┬' ? VJUST_TOP : VJUST_BOT;
    }
    if (this.IsOperandLiteral()) node.value = this.GetCustomOperand();
    while (this.isScriptSign()) {
      const part = this.EatToken(subSup.id).data === '_' ? 'down' : 'up';
      if (part in node) break;
      node[part] = this.GetSoOperandLiteral(true);
    }
    const isLine = '¯▁'.includes(token.data!);
    if (!isLine && !this.isApart && !node.up && !node.down && this.isGroup()) node.down = this.GetCustomOperand();
    this.EatOneSpace();
    return node;
  },

  /** An operand that keeps its scripts out: they belong to what it stands in. */
  GetCustomOperand(): Content {
    return this.nested(() => this.withoutParentheses(this.GetEntityLiteral()));
  },

  /** A bracket written behind its base, with the part beyond it. */
  GetSpecialHBracket(value: Content): MathNode {
    const token = this.EatToken(hbrack.id);
    const isBelow = hbrack.GetPos(token.data!);
    const part = this.GetCustomOperand();
    const parts = isBelow === VJUST_BOT ? { down: part } : { up: part };
    return { type: Struc.group_character, hBrack: token, value: this.withoutParentheses(value), ...parts, isBelow };
  },

  /** A root: its sign tells the degree, or "√(n&x)" does. */
  GetRootLiteral(): MathNode {
    const { data, style } = this.EatToken(radical.id);
    const node = this.GetContentOfAnyTypeRadical(this.degreeOfRoot(data!, style), style);
    this.EatOneSpace();
    return node;
  },

  GetContentOfAnyTypeRadical(index: Content | undefined, style: Style): MathNode {
    const isBracket = this.isGroup() && '(〖'.includes(this.oLookahead.data!);
    if (!isBracket) {
      const { isInRoot } = this;
      this.isInRoot = true;
      const value = this.IsOperandLiteral() ? this.nested(() => this.operandContent()) : undefined;
      this.isInRoot = isInRoot;
      return { type: Struc.radical, ...given({ index, value }), style };
    }
    const parts = this.inGroup(['&'], () => {
      const list: Content[] = [];
      do list.push(this.restOfPlace('&'));
      while (this.oLookahead.data !== undefined && this.EatToken('&'));
      return list;
    });
    const [first, ...rest] = parts;
    if (!rest.length) return { type: Struc.radical, ...given({ index, value: first }), style };
    return { type: Struc.radical, index: index ?? first!, value: GetContentOfLiteral(rest.flat()), style };
  },

  /** Everything up to one of the signs that end the place; what builds nothing is text. */
  restOfPlace(...ends: string[]): Content {
    const list: Content[] = [];
    while (this.oLookahead.data !== undefined) {
      append(list, this.GetExpLiteral());
      if (this.oLookahead.data === undefined || ends.includes(this.oLookahead.data)) break;
      list.push(this.GetCharLiteral());
    }
    return GetContentOfLiteral(list);
  },

  GetBoxLiteral(): MathNode {
    const { style } = this.EatToken(box.id);
    return this.enclosed(Struc.box, style);
  },

  GetRectLiteral(): MathNode {
    const { style } = this.EatToken(rect.id);
    return this.enclosed(Struc.rect, style);
  },

  GetPhantomLiteral(): MathNode {
    const { data, style } = this.EatToken(phantom.id);
    return { type: Struc.phantom, sign: data!, value: this.enclosedContent(), style };
  },

  enclosed(type: typeof Struc.box | typeof Struc.rect, style: Style): MathNode {
    return { type, value: this.enclosedContent(), style };
  },

  enclosedContent(): Content {
    let value: Content = {};
    if (this.isGroup()) value = this.GetCustomOperand();
    else if (this.IsOperandLiteral()) value = this.nested(() => this.operandContent());
    this.EatOneSpace();
    return value;
  },

  /** A matrix, or an array of equations: its sign is text unless a bracket follows that closes. */
  GetMatrixLiteral(): MatrixNode | BracketNode | TextNode {
    const sign = this.EatToken(matrix.id);
    if (this.oLookahead.data !== '(' || !this.isGroup()) return this.textNode(sign.data!, sign.style);
    const node: MatrixNode = {
      type: sign.data === '█' ? Struc.array : Struc.matrix,
      value: [],
      style: { head: sign.style, cols: {}, rows: {} },
    };
    node.value = this.inGroup(['&', '@'], () => this.GetRowsLiteral(node.style.cols, node.style.rows));
    const brackets = { '⒨': '()', '⒩': '‖‖' }[sign.data!];
    if (!brackets) return node;
    return { type: Struc.bracket_block, left: brackets[0]!, right: brackets[1]!, value: node, counter: 1 };
  },

  GetRowsLiteral(columnStyles: Record<number, Style>, rowStyles: Record<number, Record<number, Style>>): Content[][] {
    const rows: Content[][] = [];
    for (;;) {
      const cellStyles: Record<number, Style> = {};
      rowStyles[rows.length] = cellStyles;
      rows.push(this.GetRowLiteral(cellStyles));
      if (this.oLookahead.data !== '@') break;
      columnStyles[rows.length - 1] = this.EatToken('@').style;
    }
    return evenRows(rows) as Content[][];
  },

  /** A row has one cell more than separators. */
  GetRowLiteral(cellStyles: Record<number, Style>): Content[] {
    const cells = [this.restOfPlace('&', '@')];
    while (this.oLookahead.data === '&') {
      cellStyles[cells.length - 1] = this.EatToken('&').style;
      cells.push(this.restOfPlace('&', '@'));
    }
    return cells;
  },
});
