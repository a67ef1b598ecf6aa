import type { Token, TokenClass } from './Tokenizer.ts';
import { MathTextAdditionalData } from './text/MathTextAdditionalData.ts';
import { Struc, type Style, type TextNode } from './tree.ts';

/** Structures in structures: beyond that depth text stays text. No equation that a person reads comes near. */
const deepest = 100;

/**
 * What both parsers share: they walk once over the tokens of a text, from left to right, and know from the start which
 * brackets close. So nothing is ever read twice, and whatever builds nothing is text.
 */
export class EquationParser {
  tokens: Token[] = [];
  /** Where the bracket at each place closes; −1 for everything else. */
  partners: Int32Array = new Int32Array(0);
  at = 0;
  /** Where the group that is being read ends. */
  end = 0;
  /** Texts at which the reading of an expression stops. */
  strBreakSymbol: readonly string[] = [];
  private depth = 0;
  private readonly endToken: Token = { class: undefined, data: undefined, style: new MathTextAdditionalData() };

  /** The current token; one without data at the end of the group. */
  get oLookahead(): Token {
    return this.at < this.end ? this.tokens[this.at]! : this.endToken;
  }

  peek(distance: number): Token {
    return this.at + distance < this.end ? this.tokens[this.at + distance]! : this.endToken;
  }

  /** Takes the current token; the caller names the kind that it has just tested. */
  EatToken(_kind: TokenClass | undefined): Token {
    const token = this.oLookahead;
    this.at++;
    return token;
  }

  /** Whether a token ends the place that is being read. */
  isBreak({ data, isText }: Token, signs: readonly string[] = this.strBreakSymbol): boolean {
    return data !== undefined && !isText && signs.includes(data);
  }

  is(literal: { readonly id: number }): boolean {
    return this.oLookahead.class === literal.id;
  }

  /** Whether a bracket stands here that closes. */
  isGroup(): boolean {
    return this.at < this.end && this.partners[this.at]! >= 0;
  }

  /** Reads what stands in the bracket at hand, and passes both its ends. */
  inGroup<Result>(breakSymbols: readonly string[], read: () => Result): Result {
    const { end, strBreakSymbol } = this;
    const close = this.partners[this.at]!;
    this.at++;
    this.end = close;
    this.strBreakSymbol = breakSymbols;
    const result = read();
    this.at = close + 1;
    this.end = end;
    this.strBreakSymbol = strBreakSymbol;
    return result;
  }

  /** Goes one structure deeper; where that is too deep, the next token is text. */
  nested<Result>(read: () => Result): Result | TextNode {
    if (this.depth >= deepest) return this.GetCharLiteral();
    this.depth++;
    const result = read();
    this.depth--;
    return result;
  }

  textNode(value: string, style?: Style | Style[], type: TextNode['type'] = Struc.char): TextNode {
    return style ? { type, value, style } : { type, value };
  }

  /** The degree that a root's sign tells by itself. */
  degreeOfRoot(sign: string, style: Style): TextNode | undefined {
    const degree = { '∛': '3', '∜': '4' }[sign];
    return degree ? this.textNode(degree, style) : undefined;
  }

  /** The current token as text. */
  GetCharLiteral(): TextNode {
    const { data, style } = this.EatToken(this.oLookahead.class);
    return this.textNode(data!, style);
  }
}
