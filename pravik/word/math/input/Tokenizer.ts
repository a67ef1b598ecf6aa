import type { LexerLiterals } from './literals/LexerLiterals.ts';
import { arrTokensCheckerList, MathLiterals } from './literals/MathLiterals.ts';
import { isBetween, isJoined } from './text/grouping.ts';
import { MathText } from './text/MathText.ts';
import { MathTextAdditionalData } from './text/MathTextAdditionalData.ts';
import { MathTextAndStyles } from './text/MathTextAndStyles.ts';

/** The kind of a token: the number of its literal class, or its own text. */
export type TokenClass = number | string;

/** A piece of equation text; without class and data at the end of the text. */
export interface Token {
  class: TokenClass | undefined;
  data: string | undefined;
  style: MathTextAdditionalData;
  /** The combining mark of an accent word. */
  value?: string;
  /** Letters that build nothing, whatever they look like. */
  isText?: boolean;
  /** The formatting of the sign with which a word begins, where that is a sign of an element. */
  head?: MathTextAdditionalData;
}

/**
 * The classes of symbols that are tokens whatever follows them, Unicode and LaTeX: most of a text. The others are asked
 * of all classes each time.
 */
const plainSymbols = [new Map<string, LexerLiterals | null>(), new Map<string, LexerLiterals | null>()] as const;

const isPlain = (symbol: string): boolean =>
  symbol !== '\\' && !arrTokensCheckerList.some((literal) => literal.beginsWord(symbol));

const { char, alphanumeric, other, operand, punct, operator, number, space } = MathLiterals;

/** Classes of which nothing is built by themselves. */
export const textClasses: ReadonlySet<TokenClass | undefined> = new Set(
  [char, alphanumeric, other, operand, punct, operator, number, space].map(({ id }) => id),
);

const symbolClasses = new Map<string, TokenClass>();

/** The class of a symbol that stands by itself in Unicode text. */
function classOf(symbol: string): TokenClass {
  let found = symbolClasses.get(symbol);
  if (found === undefined) {
    const literal = arrTokensCheckerList.findLast((one) => one.GetToken(false, [symbol]) !== undefined) ?? char;
    found = literal.isClassEqalData ? symbol : literal.id;
    symbolClasses.set(symbol, found);
  }
  return found;
}

/** What a person reads in the place of a word. */
function symbolOf({ class: kind, data }: Token): string {
  const word = data!;
  if (/^\\[{}]$/u.test(word)) return word[1]!;
  return arrTokensCheckerList.find(({ id }) => id === kind)?.symbolOf(word) ?? word;
}

/** Whether a piece of text is letters alone: it was so in the equation that it comes from, or it is marked as such. */
const isLetters = (style: MathTextAdditionalData | undefined): boolean =>
  style !== undefined && (style.metaData.written?.isLetters || style.mathPrp?.nor || style.mathPrp?.lit || false);

/** Cuts equation text, Unicode or LaTeX, into tokens. */
export class Tokenizer {
  _string: readonly string[] = [];
  _styles: (MathTextAdditionalData | undefined)[] = [];
  _cursor = 0;
  readonly isLaTeX: boolean;
  private LaTeXVariant: { tokenValue: string; autoCorrectRule: LexerLiterals } | undefined;

  constructor(isLaTeX = false) {
    this.isLaTeX = isLaTeX;
  }

  Init(text: string | MathTextAndStyles): void {
    this._cursor = 0;
    this._styles = [];
    if (typeof text === 'string') {
      this._string = this.GetSymbols(text);
      return;
    }
    const symbols: string[] = [];
    this.load(text, symbols);
    this._string = symbols;
  }

  private load(layer: MathTextAndStyles, symbols: string[]): void {
    for (const item of layer.arr) {
      if (item instanceof MathTextAndStyles) {
        this.load(item, symbols);
        continue;
      }
      const style = item instanceof MathText ? item.additionalMathData : undefined;
      for (const symbol of item instanceof MathText ? item.text : item) {
        if (style) this._styles[symbols.length] = style;
        symbols.push(symbol);
      }
    }
  }

  /** The symbols of a text: whole code points. */
  GetSymbols(text: string): string[] {
    return [...text];
  }

  GetStringLength(text: string): number {
    let length = 0;
    for (const _ of text) length++;
    return length;
  }

  IsHasMoreTokens(): boolean {
    return this._cursor < this._string.length;
  }

  /** The formatting of the symbol before that position: a record of its own, so that a mark on it touches no other. */
  GetStyle(position: number): MathTextAdditionalData {
    return this._styles[position - 1]?.Copy() ?? new MathTextAdditionalData();
  }

  GetNextToken(isPeek = false): Token {
    const from = this._cursor;
    if (!this.IsHasMoreTokens()) return { class: undefined, data: undefined, style: this.GetStyle(from) };
    if (!isLetters(this._styles[from])) return this.readToken(isPeek);
    // Words are read in LaTeX alone, where letters have names.
    const token = this.isLaTeX ? this.readToken(isPeek) : this.takeSymbol(isPeek);
    token.isText = true;
    if (this.isLaTeX && from + 1 === this._cursor && token.class === other.id) token.data = this._string[from]!;
    if (textClasses.has(token.class)) return token;
    token.data = symbolOf(token);
    token.class = this.isLaTeX || (isJoined(token.data) && !isBetween(token.data)) ? char.id : operator.id;
    return token;
  }

  private takeSymbol(isPeek: boolean): Token {
    const symbol = this._string[this._cursor]!;
    const style = this.GetStyle(this._cursor + 1);
    if (!isPeek) this._cursor++;
    return { class: classOf(symbol), data: symbol, style };
  }

  private readToken(isPeek: boolean): Token {
    const from = this._cursor;
    if (this._string[from] === '\\' && this._string[from + 1] === '/') {
      const style = this.GetStyle(from + 2);
      style.metaData.setIsEscapedSlash(true);
      if (!isPeek) this._cursor += 2;
      return { class: MathLiterals.divide.id, data: '/', style };
    }
    const symbol = this._string[from]!;
    const known = plainSymbols[this.isLaTeX ? 1 : 0].get(symbol);
    if (known) return this.take(known, symbol, isPeek);
    for (let i = arrTokensCheckerList.length - 1; i >= 0; i--) {
      const token = this.MatchToken(arrTokensCheckerList[i]!, this._string, isPeek, i);
      if (token) return token;
    }
    throw new Error('The first literal class answers every symbol');
  }

  /** One class's answer: in Unicode text the first one wins, in LaTeX text the longest of all. */
  private MatchToken(
    literal: LexerLiterals,
    symbols: readonly string[],
    isPeek: boolean,
    index: number,
  ): Token | undefined {
    const text = literal.GetToken(this.isLaTeX, symbols, this._cursor);
    if (!this.isLaTeX) return text === undefined ? undefined : this.take(literal, text, isPeek);
    if (text && text.length > (this.LaTeXVariant?.tokenValue.length ?? 0)) {
      this.LaTeXVariant = { tokenValue: text, autoCorrectRule: literal };
    }
    if (index > 0 || !this.LaTeXVariant) return undefined;
    const { tokenValue, autoCorrectRule } = this.LaTeXVariant;
    this.LaTeXVariant = undefined;
    return this.take(autoCorrectRule, tokenValue, isPeek);
  }

  private take(literal: LexerLiterals, text: string, isPeek: boolean): Token {
    const end = this._cursor + this.GetStringLength(text);
    const known = plainSymbols[this.isLaTeX ? 1 : 0];
    if (text === this._string[end - 1] && !known.has(text)) known.set(text, isPlain(text) ? literal : null);
    const isSymbol = this.isLaTeX && literal.IsNeedReturnCorrected_Unicode;
    const head = this._styles[this._cursor];
    if (!isPeek) this._cursor = end;
    const token: Token = {
      class: literal.isClassEqalData ? text : literal.id,
      data: (isSymbol && literal.symbolOf(text)) || text,
      style: this.GetStyle(end),
    };
    if (head?.metaData.written?.element && head !== this._styles[end - 1]) token.head = head.Copy();
    return token;
  }
}
