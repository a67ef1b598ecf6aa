import { VJUST_BOT, VJUST_TOP } from '../../../../common/base/codes/equations.ts';
import { lazy } from '../../../../common/base/lazy.ts';
import { isFunctionName } from './functionNames.ts';
import { LexerLiterals } from './LexerLiterals.ts';
import { fontIndexOf } from './mathFonts.ts';
import * as words from './words.ts';

const marked = (keys: readonly string[], marker = 1): Record<string, number> =>
  Object.fromEntries(keys.map((key) => [key, marker]));

const present = (symbols: readonly string[]): Record<string, number> => marked(symbols);

/** What no other class claims: every symbol is at least that. In Unicode text it knows the words of all classes. */
class TokenChar extends LexerLiterals {
  constructor() {
    super(0, undefined, true);
  }

  override GetByOneRule(symbols: readonly string[], from = 0): string | undefined {
    return symbols[from];
  }
}

class TokenNumber extends LexerLiterals {
  constructor() {
    super(1, () => ({ Unicode: present([...'0123456789']) }));
  }
}

class TokenOperator extends LexerLiterals {
  constructor() {
    super(2, () => ({
      LaTeX: words.operatorWords(),
      // The number of an equation stands behind a "#".
      Unicode: present([...'+-*=<>−≔∷#', '-∞']),
      IsNeedReturnCorrected_Unicode: true,
    }));
  }
}

class TokenOperand extends LexerLiterals {
  constructor() {
    super(3, () => ({ LaTeX: words.operandWords(), IsNeedReturnCorrected_Unicode: true }));
  }
}

class TokenOpenBrackets extends LexerLiterals {
  constructor() {
    super(4, () => ({
      LaTeX: { ...words.openBracketWords(), '\\left': 1 },
      Unicode: present(['(']),
      LaTeXSpecial: { '\\{': '\\{' },
    }));
  }
}

class TokenCloseBrackets extends LexerLiterals {
  constructor() {
    super(5, () => ({
      LaTeX: { ...words.closeBracketWords(), '\\right': 1 },
      Unicode: present([')', '⟫', '⟧']),
      LaTeXSpecial: { '\\}': '\\}' },
    }));
  }
}

/** Signs that open and close. */
class TokenOpenCloseBrackets extends LexerLiterals {
  constructor() {
    super(6, () => ({
      LaTeX: words.enclosingWords(),
      Unicode: present(['|', '‖']),
      IsNeedReturnCorrected_Unicode: true,
    }));
  }
}

/** Signs between the sections of a bracket. */
class TokenDelimiter extends LexerLiterals {
  constructor() {
    super(7, () => ({ LaTeX: words.delimiterWords(), Unicode: present(['ⓜ']), IsNeedReturnCorrected_Unicode: true }));
  }
}

class TokenHorizontalStretch extends LexerLiterals {
  constructor() {
    super(8, () => ({
      LaTeX: words.stretchWords(),
      Unicode: { '←': '\\gets' },
      UnicodeWords: words.unicodeStretchWords(),
    }));
  }
}

class TokenSpecialBrackets extends LexerLiterals {
  constructor() {
    super(9, () => ({ LaTeX: words.specialBracketWords(), IsNeedReturnCorrected_Unicode: true }));
  }
}

class TokenRadical extends LexerLiterals {
  constructor() {
    super(10, () => ({ LaTeX: words.radicalWords(), IsNeedReturnCorrected_Unicode: true }));
  }
}

class TokenRect extends LexerLiterals {
  constructor() {
    super(11, () => ({ LaTeX: { '\\rect': '▭', '\\boxed': '▭' }, IsNeedReturnCorrected_Unicode: true }));
  }
}

class TokenBox extends LexerLiterals {
  constructor() {
    super(12, () => ({ LaTeX: { '\\box': '□' }, IsNeedReturnCorrected_Unicode: true }));
  }
}

class TokenPhantom extends LexerLiterals {
  constructor() {
    super(27, () => ({ LaTeX: words.phantomWords(), IsNeedReturnCorrected_Unicode: true }));
  }
}

const longestFunctionWord = 12;

/** Names of functions. In LaTeX text a backslash makes a name one; in Unicode text the reader of letters finds them. */
export class TokenFunctionLiteral extends LexerLiterals {
  constructor() {
    super(13);
  }

  IsLaTeXInclude(text: string): boolean {
    return text.startsWith('\\') && isFunctionName(text.slice(1));
  }

  override GetLaTeXToken(symbols: readonly string[], from = 0): string | undefined {
    if (symbols[from] !== '\\') return undefined;
    let word = '\\';
    let name: string | undefined;
    for (let i = from + 1; i < from + longestFunctionWord && /^[A-Za-z]$/u.test(symbols[i] ?? ''); i++) {
      word += symbols[i];
      if (this.IsLaTeXInclude(word)) name = word;
    }
    return name;
  }
}

class TokenDivide extends LexerLiterals {
  constructor() {
    super(14, () => ({
      LaTeX: { ...words.divideWords(), ...marked(words.fractionCommands) },
      Unicode: present(['/', '⁄', '⊘', '∕', '¦', '⒞']),
    }));
  }
}

class TokenNary extends LexerLiterals {
  constructor() {
    super(15, () => ({ LaTeX: words.naryWords(), IsNeedReturnCorrected_Unicode: true }));
  }
}

class TokenSubSup extends LexerLiterals {
  constructor() {
    super(16, () => ({ Unicode: present(['_', '^']), LaTeX: marked(['_', '^']) }));
  }
}

/** What stands between an operator with limits and its operand. */
class TokenOf extends LexerLiterals {
  constructor() {
    super(17, () => ({ LaTeX: { '\\of': '▒' }, IsNeedReturnCorrected_Unicode: true }));
  }
}

/** The end of a matrix row in LaTeX. */
class TokenArrayMatrix extends LexerLiterals {
  constructor() {
    super(18, () => ({ LaTeX: marked(['\\\\', '\\cr']) }));
  }
}

class TokenAccent extends LexerLiterals {
  constructor() {
    super(19, () => ({ LaTeX: words.accentWords(), Unicode: { '\u20e1': '\\overleftrightarrow' } }));
  }
}

/** Environments whose rows are equations aligned with each other. */
export const alignments: readonly string[] = [
  ...['aligned', 'align', 'align*', 'split', 'gathered', 'gather', 'gather*', 'multline', 'multline*'],
  ...['eqnarray', 'eqnarray*'],
];
const otherEnvironments = [...alignments, 'array', 'smallmatrix', 'equation*'];

/** Words and signs that steer the reading; the parsers ask for them by their text. */
class TokenSpecial extends LexerLiterals {
  constructor() {
    super(20, () => ({
      LaTeX: {
        ...words.placementWords(),
        ...marked(['{', '}', '&', "'", "''", '\\limits', '\\nolimits', '\\over', '\\choose', '\\middle', '\\bmod']),
        ...marked(['\\text', '\\textrm', '\\textbf', '\\textit', '\\textsf', '\\texttt', '\\textnormal', '\\mbox']),
        ...marked(words.sizeCommands),
        ...marked(['\\boldsymbol', '\\bm', '\\not', '\\pmod', '\\xrightarrow', '\\xleftarrow']),
        ...marked(['\\operatorname', '\\overset', '\\underset', '\\stackrel']),
        ...marked(['\\displaystyle', '\\textstyle', '\\substack', '\\pmatrix', '\\bmatrix', '\\Bmatrix', '\\vmatrix']),
        ...marked(['\\Vmatrix', '\\array{', '\\endgroup']),
        ...marked(otherEnvironments.flatMap((name) => [`\\begin{${name}}`, `\\end{${name}}`])),
      },
      Unicode: present(['&', '@', '"', '┬', '┴']),
      isClassEqalData: true,
    }));
  }

  /** A longer word that begins like one of these is another one, and no structure with letters behind it. */
  override GetLaTeXToken(symbols: readonly string[], from = 0): string | undefined {
    const word = super.GetLaTeXToken(symbols, from);
    const isCut = word !== undefined && /^\\\w+$/u.test(word) && /^[a-z]$/iu.test(symbols[from + word.length] ?? '');
    return isCut ? undefined : word;
  }
}

const matrixEnvironments = ['cases', 'pmatrix', 'matrix', 'bmatrix', 'Bmatrix', 'vmatrix', 'Vmatrix', 'equation'];

class TokenMatrix extends LexerLiterals {
  /** The signs that open a matrix in Unicode text. */
  readonly data: readonly string[] = ['⒩', '■'];

  constructor() {
    super(21, () => ({
      LaTeX: {
        ...words.matrixWords(),
        ...marked(matrixEnvironments.map((name) => `\\begin{${name}}`)),
        ...marked(
          matrixEnvironments.map((name) => `\\end{${name}}`),
          2,
        ),
      },
      isUseLaTeXBrackets: true,
    }));
  }

  override SearchU(text: string): boolean {
    return text === '⒨' || this.data.includes(text) || super.SearchU(text);
  }

  override GetUnicodeToken(symbols: readonly string[], from = 0): string | undefined {
    const symbol = symbols[from];
    return symbol !== undefined && this.SearchU(symbol) ? symbol : undefined;
  }

  override GetLaTeXToken(symbols: readonly string[], from = 0): string | undefined {
    return super.GetLaTeXToken(symbols, from) ?? this.GetUnicodeToken(symbols, from);
  }
}

/** Signs without a width that say how to read what stands around them. */
class TokenInvisible extends LexerLiterals {
  constructor() {
    super(22, () => ({ LaTeX: words.invisibleWords(), IsNeedReturnCorrected_Unicode: true }));
  }
}

class TokenSpace extends LexerLiterals {
  constructor() {
    super(23, () => ({
      LaTeX: words.spaceWords(),
      Unicode: present(['\u200a\u200a', '\u2004\u200a', ' ', '\t', '\n', '\u2006', '\u200c']),
    }));
  }
}

class TokenPunct extends LexerLiterals {
  constructor() {
    super(24, () => ({ Unicode: present([...'.,;:!?']) }));
  }
}

class TokenOther extends LexerLiterals {
  constructor() {
    super(25, () => ({ LaTeX: words.otherWords(), IsNeedReturnCorrected_Unicode: true }));
  }
}

/** Letters and digits that carry their style in their code. */
class TokenAlphanumeric extends LexerLiterals {
  constructor() {
    super(26);
  }

  override SearchU(text: string): boolean {
    const code = text.codePointAt(0) ?? 0;
    return code >= 0x1d400 && code < 0x1d800 && text.length === 2;
  }

  override GetByOneRule(symbols: readonly string[], from = 0): string | undefined {
    const symbol = symbols[from];
    return symbol !== undefined && this.SearchU(symbol) ? symbol : undefined;
  }
}

const bracketPositions: Readonly<Record<string, number>> = Object.fromEntries([
  ...[...'⏜⏞⏠⎴¯'].map((symbol) => [symbol, VJUST_TOP]),
  ...[...'⏝⏟⏡⎵▁'].map((symbol) => [symbol, VJUST_BOT]),
]);

export class TokenHorizontalBrackets extends LexerLiterals {
  constructor() {
    super(28, () => ({ LaTeX: words.horizontalBracketWords() }));
  }

  /** Whether the bracket, a symbol or its word, stands above its content or below. */
  GetPos(text: string): number | undefined {
    const symbol = this.symbolOf(text) ?? text;
    return Object.hasOwn(bracketPositions, symbol) ? bracketPositions[symbol] : undefined;
  }
}

export class TokenFont extends LexerLiterals {
  constructor() {
    super(31, () => ({ LaTeX: Object.fromEntries(words.fontWords().map((word) => [word, word])) }));
  }

  /** Each command with the index of its letters among the variants of a letter. */
  GetTypes(): Record<string, number> {
    return Object.fromEntries(words.fontWords().map((word) => [word, fontIndexOf(word)]));
  }
}

/**
 * One class for each kind of token. A symbol that several of them hold is written by the word of the first, and their
 * words are replaced while typing in this order.
 */
export const MathLiterals = {
  char: new TokenChar(),
  alphanumeric: new TokenAlphanumeric(),
  number: new TokenNumber(),
  punct: new TokenPunct(),
  horizontal: new TokenHorizontalStretch(),
  operand: new TokenOperand(),
  operator: new TokenOperator(),
  nary: new TokenNary(),
  lBrackets: new TokenOpenBrackets(),
  rBrackets: new TokenCloseBrackets(),
  lrBrackets: new TokenOpenCloseBrackets(),
  delimiter: new TokenDelimiter(),
  space: new TokenSpace(),
  accent: new TokenAccent(),
  hbrack: new TokenHorizontalBrackets(),
  other: new TokenOther(),
  matrix: new TokenMatrix(),
  arrayMatrix: new TokenArrayMatrix(),
  specialBrac: new TokenSpecialBrackets(),
  radical: new TokenRadical(),
  rect: new TokenRect(),
  box: new TokenBox(),
  phantom: new TokenPhantom(),
  func: new TokenFunctionLiteral(),
  divide: new TokenDivide(),
  subSup: new TokenSubSup(),
  of: new TokenOf(),
  special: new TokenSpecial(),
  invisible: new TokenInvisible(),
  font: new TokenFont(),
} as const;

const literals = MathLiterals;

/**
 * The classes as the tokenizer asks them, from the last to the first. The first one answers every symbol. Signs that
 * build something stand behind those that are mere text: "■" opens a matrix before it is a black square.
 */
export const arrTokensCheckerList: readonly LexerLiterals[] = [
  literals.char,
  literals.alphanumeric,
  literals.other,
  literals.operand,
  literals.punct,
  literals.operator,
  literals.number,
  literals.horizontal,
  literals.delimiter,
  literals.space,
  literals.invisible,
  literals.font,
  literals.accent,
  literals.hbrack,
  literals.nary,
  literals.rBrackets,
  literals.lBrackets,
  literals.lrBrackets,
  literals.specialBrac,
  literals.of,
  literals.func,
  literals.rect,
  literals.box,
  literals.phantom,
  literals.radical,
  literals.divide,
  literals.subSup,
  literals.arrayMatrix,
  literals.matrix,
  literals.special,
];

/** Classes whose words build something: as plain text, their symbols are written by other words or as they are. */
const building = new Set<LexerLiterals>([
  literals.radical,
  literals.rect,
  literals.box,
  literals.phantom,
  literals.matrix,
  literals.specialBrac,
  literals.divide,
  literals.special,
  literals.font,
  literals.of,
]);

/** The LaTeX words for symbols. What LaTeX text shows as it stands has none. */
export const getSymbolsToLaTeX = lazy((): Readonly<Record<string, string>> => {
  const result: Record<string, string> = Object.create(null);
  for (const literal of Object.values(literals)) {
    if (building.has(literal)) continue;
    for (const [word, value] of Object.entries(literal.LaTeX)) {
      const isWord = word.startsWith('\\') && word !== value && value !== ' ';
      // "[" reads as itself; a brace would group.
      const isPlain = typeof value === 'string' && /^[^{}#$%&_~\\\u0080-\u{10ffff}]$/u.test(value);
      if (typeof value === 'string' && isWord && !isPlain && !(value in result)) result[value] = word;
    }
  }
  // An ampersand separates cells, also where it stands in an equation.
  delete result['&'];
  // The arrow's own word, which reads back as an arrow that stretches.
  result['←'] = '\\gets';
  return result;
});
