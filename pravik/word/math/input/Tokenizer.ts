import type { LexerLiterals } from './literals/LexerLiterals.ts';
import { arrTokensCheckerList, MathLiterals } from './literals/MathLiterals.ts';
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
}

/**
 * The classes of symbols that are tokens whatever follows them, Unicode and LaTeX: most of a text. The others are asked
 * of all classes each time.
 */
const plainSymbols = [new Map<string, LexerLiterals | null>(), new Map<string, LexerLiterals | null>()] as const;

const isPlain = (symbol: string): boolean =>
  symbol !== '\\' && !arrTokensCheckerList.some((literal) => literal.beginsWord(symbol));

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
    if (!isPeek) this._cursor = end;
    return {
      class: literal.isClassEqalData ? text : literal.id,
      data: (isSymbol && literal.symbolOf(text)) || text,
      style: this.GetStyle(end),
    };
  }
}
