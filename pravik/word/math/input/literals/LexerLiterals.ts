import { functionNames, limitFunctions } from './functionNames.ts';
import { WordIndex } from './WordIndex.ts';

/** Every word that stands for a symbol, and the functions' names: Unicode text knows them too. */
export const UnicodeWordList: Record<string, unknown> = Object.create(null);

const allWords = new WordIndex();

/** A marker stands in place of a symbol for words that have none. */
export type LaTeXValue = string | number;

export interface LiteralTables {
  readonly LaTeX?: Readonly<Record<string, LaTeXValue>>;
  readonly Unicode?: Readonly<Record<string, number | string>>;
  readonly UnicodeWords?: Readonly<Record<string, string>>;
  readonly LaTeXSpecial?: Readonly<Record<string, string>>;
  readonly isUseLaTeXBrackets?: boolean;
  readonly IsNeedReturnCorrected_Unicode?: boolean;
  readonly isClassEqalData?: boolean;
}

const table = <Value>(entries: Readonly<Record<string, Value>> | undefined): Record<string, Value> =>
  Object.assign(Object.create(null), entries);

interface Vocabulary extends Omit<LiteralTables, 'LaTeX' | 'Unicode' | 'UnicodeWords'> {
  readonly LaTeX: Record<string, LaTeXValue>;
  readonly Unicode: Record<string, unknown>;
  readonly UnicodeWords: Record<string, unknown> | undefined;
  readonly latexIndex: WordIndex;
  readonly unicodeIndex: WordIndex;
  readonly unicodeWordIndex: WordIndex | undefined;
}

/** All kinds, in the order in which their words come to the list of all words. */
const kinds: LexerLiterals[] = [];

/** The words and symbols of one kind of token. Those of all kinds are read when somebody first asks for some. */
export class LexerLiterals {
  private known: Vocabulary | undefined;

  constructor(
    readonly id: number,
    private readonly tables: () => LiteralTables = () => ({}),
    private readonly isWithAllWords = false,
  ) {
    kinds.push(this);
  }

  private get vocabulary(): Vocabulary {
    if (!this.known) {
      for (const kind of kinds) {
        kind.known = kind.readTables();
        kind.Init();
      }
      addFunctionWords(functionNames);
    }
    return this.known!;
  }

  private readTables(): Vocabulary {
    const { isWithAllWords } = this;
    const tables = this.tables();
    const UnicodeWords = isWithAllWords ? UnicodeWordList : tables.UnicodeWords && table(tables.UnicodeWords);
    return {
      ...tables,
      LaTeX: table(tables.LaTeX),
      Unicode: isWithAllWords ? UnicodeWordList : table(tables.Unicode),
      UnicodeWords,
      latexIndex: new WordIndex(),
      unicodeIndex: new WordIndex(),
      unicodeWordIndex: isWithAllWords ? allWords : UnicodeWords && new WordIndex(Object.keys(UnicodeWords)),
    };
  }

  get LaTeX(): Record<string, LaTeXValue> {
    return this.vocabulary.LaTeX;
  }
  get Unicode(): Record<string, unknown> {
    return this.vocabulary.Unicode;
  }
  get UnicodeWords(): Record<string, unknown> | undefined {
    return this.vocabulary.UnicodeWords;
  }
  get LaTeXSpecial(): Readonly<Record<string, string>> | undefined {
    return this.vocabulary.LaTeXSpecial;
  }
  /** Words of the class may hold a pair of braces: the names of environments. */
  get isUseLaTeXBrackets(): boolean {
    return this.vocabulary.isUseLaTeXBrackets ?? false;
  }
  /** In LaTeX text the token's data is the symbol, not the word. */
  get IsNeedReturnCorrected_Unicode(): boolean {
    return this.vocabulary.IsNeedReturnCorrected_Unicode ?? false;
  }
  /** The token's class is its text. */
  get isClassEqalData(): boolean {
    return this.vocabulary.isClassEqalData ?? false;
  }

  /** Completes the maps: each symbol learns its first word, and the list of all words learns this class's. */
  Init(isSymbolsToLaTeX = false): boolean {
    const { latexIndex, unicodeIndex } = this.vocabulary;
    const words = Object.keys(this.LaTeX);
    for (const word of words) {
      const value = this.LaTeX[word];
      if (typeof value !== 'string') continue;
      this.SetUnicodeFromLaTeX(value, word);
      if (this.Unicode !== UnicodeWordList) addToWordList(word);
      if (isSymbolsToLaTeX) this.private_AddToLaTeX(value);
    }
    for (const word of words) {
      latexIndex.add(word);
      // Unicode text has no use for a command such as "\left", but it isn't "\le" with letters behind it either.
      if (typeof this.LaTeX[word] !== 'string' && /^\\[A-Za-z]+$/u.test(word)) allWords.add(word);
    }
    if (this.Unicode !== UnicodeWordList) for (const symbol of Object.keys(this.Unicode)) unicodeIndex.add(symbol);
    return words.length > 0;
  }

  private SetUnicodeFromLaTeX(symbol: string, word: string): void {
    if (!(symbol in this.Unicode)) this.Unicode[symbol] = word;
  }

  private private_AddToLaTeX(symbol: string): void {
    if (!(symbol in this.LaTeX)) this.LaTeX[symbol] = symbol;
  }

  /** Whether the text is one of the class's symbols. */
  SearchU(text: string): boolean {
    return text in this.Unicode;
  }

  /** The symbol that a LaTeX word stands for. */
  symbolOf(word: string): string | undefined {
    const value = this.LaTeX[word];
    return typeof value === 'string' ? value : undefined;
  }

  /** Whether a word of several symbols may begin with that one. */
  beginsWord(symbol: string): boolean {
    const { latexIndex, unicodeIndex, unicodeWordIndex } = this.vocabulary;
    return [latexIndex, unicodeIndex, unicodeWordIndex].some((index) => index?.beginsWord(symbol));
  }

  /** A rule of the class's own, for both formats. */
  GetByOneRule?(symbols: readonly string[], from: number): string | undefined;

  /** The class's word or symbol at that place of the text. */
  GetToken(isLaTeX: boolean, symbols: readonly string[], from = 0): string | undefined {
    const word = isLaTeX ? undefined : this.private_GetUnicodeWord(symbols, from);
    if (word !== undefined) return word;
    if (this.GetByOneRule) return this.GetByOneRule(symbols, from);
    if (!isLaTeX) return this.GetUnicodeToken(symbols, from);
    return this.private_GetSpecialLaTeXWord(symbols, from) ?? this.GetLaTeXToken(symbols, from);
  }

  GetUnicodeToken(symbols: readonly string[], from = 0): string | undefined {
    return this.vocabulary.unicodeIndex.longest(symbols, from);
  }

  GetLaTeXToken(symbols: readonly string[], from = 0): string | undefined {
    return this.private_GetLaTeXWord(symbols, from);
  }

  /** The longest of the class's words, or a symbol that stands for itself. */
  protected private_GetLaTeXWord(symbols: readonly string[], from: number): string | undefined {
    const word = this.vocabulary.latexIndex.longest(symbols, from);
    if (word !== undefined) return word;
    const symbol = symbols[from];
    return symbol !== undefined && this.Unicode !== UnicodeWordList && symbol in this.Unicode ? symbol : undefined;
  }

  /** The longest wins: a short word ("\o") must not cut a long one ("\omega"). */
  protected private_GetUnicodeWord(symbols: readonly string[], from: number): string | undefined {
    return this.vocabulary.unicodeWordIndex?.longest(symbols, from);
  }

  protected private_GetSpecialLaTeXWord(symbols: readonly string[], from: number): string | undefined {
    const { LaTeXSpecial } = this;
    if (!LaTeXSpecial || symbols[from] !== '\\') return undefined;
    const word = `\\${symbols[from + 1] ?? ''}`;
    return word in LaTeXSpecial ? word : undefined;
  }
}

function addToWordList(word: string): void {
  if (word in UnicodeWordList) return;
  UnicodeWordList[word] = 1;
  // Symbols and escapes are keys of LaTeX text alone.
  if (/^\\[A-Za-z]/u.test(word)) allWords.add(word);
}

/** A function's name behind a backslash is a word as well. */
function addFunctionWords(names: readonly string[]): void {
  for (const name of [...names, ...limitFunctions]) allWords.add(`\\${name}`);
}
