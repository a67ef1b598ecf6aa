import { functionNames, limitFunctions } from './literals/functionNames.ts';
import { arrTokensCheckerList, MathLiterals } from './literals/MathLiterals.ts';
import { fontIndexes, getMathFontChars } from './literals/mathFonts.ts';
import { type Token, Tokenizer } from './Tokenizer.ts';
import type { MathTextAndStyles } from './text/MathTextAndStyles.ts';

const { lBrackets, rBrackets, lrBrackets, specialBrac, operator, divide, subSup, font, func, space } = MathLiterals;

type WordToken = Pick<Token, 'class' | 'data'>;

function readWordTokens(): Map<string, WordToken> {
  const tokens = new Map<string, WordToken>();
  for (const literal of arrTokensCheckerList) {
    for (const [word, value] of Object.entries(literal.LaTeX)) {
      if (typeof value !== 'string') continue;
      tokens.set(word, { class: literal.isClassEqalData ? value : literal.id, data: value });
    }
  }
  for (const name of [...functionNames, ...limitFunctions]) {
    if (!tokens.has(`\\${name}`)) tokens.set(`\\${name}`, { class: func.id, data: name });
  }
  return tokens;
}

let wordTokens: Map<string, WordToken> | undefined;
/** What a backslash word of Unicode text is read as: the token of its symbol. */
const tokenOfWord = (word: string): WordToken | undefined => {
  wordTokens ??= readWordTokens();
  return wordTokens.get(word);
};

/** The tokens of a Unicode text, with words in place as their symbols. */
export function readUnicodeTokens(text: string | MathTextAndStyles): Token[] {
  const tokenizer = new Tokenizer(false);
  tokenizer.Init(text);
  const tokens: Token[] = [];
  let isWordBefore = false;
  while (tokenizer.IsHasMoreTokens()) {
    const token = tokenizer.GetNextToken();
    const { data } = token;
    // The space behind "\alpha" only ends the word.
    const isEnd = isWordBefore && !token.isText && data === ' ';
    isWordBefore = false;
    if (isEnd) continue;
    if (!token.isText && data!.length > 1 && data!.startsWith('\\')) {
      Object.assign(token, tokenOfWord(data!));
      isWordBefore = token.data !== data;
    }
    const command = tokens.at(-1);
    const styled = command?.class === font.id && getMathFontChars()[data!]?.[fontIndexes.get(command.data!) ?? -1];
    if (styled) tokens.pop();
    if (styled) token.data = styled;
    tokens.push(token);
  }
  return tokens;
}

export const isBracket = (token: Token | undefined): boolean =>
  token?.class === lBrackets.id || token?.class === rBrackets.id || token?.class === lrBrackets.id;

interface OpenBracket {
  readonly at: number;
  readonly text: string;
}

/** The brackets that are open between two special ones. */
interface Level {
  readonly at: number;
  readonly open: OpenBracket[];
  /** How many of them are no lines. */
  count: number;
}

/** Whether a line opens here: behind a sign that wants something after it. */
function isOpening(tokens: readonly Token[], at: number): boolean {
  let i = at - 1;
  while (tokens[i]?.class === space.id) i--;
  const before = tokens[i];
  return !before || [operator.id, divide.id, subSup.id, lBrackets.id, '&', '@'].includes(before.class!);
}

/**
 * Finds for each opening bracket where it closes, in one walk: the parser then knows from the start what is a structure
 * and what is text, and never reads anything twice. −1 stands for anything that doesn't open a bracket.
 */
export function matchBrackets(tokens: readonly Token[]): Int32Array {
  const partners = new Int32Array(tokens.length).fill(-1);
  const levels: Level[] = [{ at: -1, open: [], count: 0 }];
  const closeBracket = (level: Level, at: number): void => {
    if (level.count === 0) return;
    let open = level.open.pop()!;
    while (tokens[open.at]!.class !== lBrackets.id) open = level.open.pop()!;
    level.count--;
    partners[open.at] = at;
  };
  for (let i = 0; i < tokens.length; i++) {
    const token = tokens[i]!;
    const text = token.data!;
    const level = levels.at(-1)!;
    if (token.isText) continue;
    if (text === '"') {
      i = endOfQuote(tokens, i);
    } else if (token.class === specialBrac.id) {
      const isOpen = text === '├';
      if (isOpen) levels.push({ at: i, open: [], count: 0 });
      else if (levels.length > 1) partners[levels.pop()!.at] = i;
      else {
        // Without its opening sign it closes a bracket whose other side isn't seen.
        closeBracket(level, i);
        continue;
      }
      // The bracket behind the sign is its look.
      if (isBracket(tokens[i + 1])) i++;
    } else if (token.class === lBrackets.id) {
      level.open.push({ at: i, text });
      level.count++;
    } else if (token.class === rBrackets.id) {
      closeBracket(level, i);
    } else if (token.class === lrBrackets.id) {
      const open = level.open.at(-1);
      if (open?.text === text && open.at < i - 1 && !isOpening(tokens, i)) partners[level.open.pop()!.at] = i;
      else level.open.push({ at: i, text });
    }
  }
  return partners;
}

/** Where a quoted text ends: at its closing quote or with the text. */
export function endOfQuote(tokens: readonly Token[], at: number): number {
  let i = at + 1;
  while (i < tokens.length && tokens[i]!.class !== '"') i++;
  return i;
}
