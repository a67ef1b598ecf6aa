/** Functions and blocks nested deeper than this are no honest style; the limit keeps recursive walks safe. */
export const maxDepth = 100;

export interface Token {
  kind: 'ident' | 'func' | 'num' | 'string' | 'url' | 'hash' | 'delim' | 'block';
  /**
   * The text with its escapes decoded: a name, a string's content, an address. A function has its name in lower case,
   * a number is as written with its unit, a block is its opening bracket.
   */
  value: string;
  /** What a function or a block holds. */
  args: readonly Token[];
  /** White space stands before it. */
  spaced: boolean;
}

/** Text of whatever a caller hands in; what cannot be turned into text is empty. */
export function textOf(value: unknown): string {
  try {
    return String(value);
  } catch {
    return '';
  }
}

/** True when the test holds for a token or for one inside it, at any depth. */
export function someToken(tokens: readonly Token[], test: (token: Token) => boolean): boolean {
  return tokens.some((token) => test(token) || someToken(token.args, test));
}

export function splitAtCommas(tokens: readonly Token[]): Token[][] {
  const parts: Token[][] = [[]];
  for (const token of tokens) {
    if (token.kind === 'delim' && token.value === ',') parts.push([]);
    else parts[parts.length - 1]!.push(token);
  }
  return parts;
}

const nothing: readonly Token[] = [];
const closers: Record<string, string> = { '(': ')', '[': ']', '{': '}' };

/**
 * The tokens of a text after CSS Syntax Module Level 3, or null where the text has an error. A browser mends many of
 * them (it closes what is open at the end), but only where it sees the text alone: in a style sheet, an open string or
 * bracket swallows what follows.
 */
export function tokenize(text: string): Token[] | null {
  const scanner = new Scanner(text);
  const top: Token[] = [];
  const outer: { list: Token[]; closer: string }[] = [];
  let list = top;
  let closer = '';
  for (;;) {
    const spaced = scanner.skipGap();
    if (scanner.atEnd) return closer ? null : top;
    const read = scanner.next();
    if (!read) return null;
    const { kind, value } = read;
    if (kind === 'delim' && (value === ')' || value === ']' || value === '}')) {
      if (value !== closer) return null;
      ({ list, closer } = outer.pop()!);
    } else if (kind === 'func' || kind === 'block') {
      if (outer.length === maxDepth) return null;
      const args: Token[] = [];
      list.push({ kind, value, args, spaced });
      outer.push({ list, closer });
      list = args;
      closer = kind === 'func' ? ')' : closers[value]!;
    } else {
      list.push({ kind, value, args: nothing, spaced });
    }
  }
}

type Read = Pick<Token, 'kind' | 'value'> | null;

const newline = 10;
const space = 32;
const plus = 43;
const minus = 45;
const point = 46;
const backslash = 92;

// At the end of the text a character code is NaN, for which every test below is false.
const isDigit = (c: number) => c >= 48 && c <= 57;
const isHexDigit = (c: number) => isDigit(c) || ((c | 32) >= 97 && (c | 32) <= 102);
const isNameStart = (c: number) => ((c | 32) >= 97 && (c | 32) <= 122) || c === 95 || c >= 128;
const isNamePart = (c: number) => isNameStart(c) || isDigit(c) || c === minus;
const isBlank = (c: number) => c === space || c === newline || c === 9;
const isUnprintable = (c: number) => c <= 8 || c === 11 || (c >= 14 && c <= 31) || c === 127;

/** Reads one token after another by position, so that long texts cost no recursion and no copies. */
class Scanner {
  private readonly text: string;
  private pos = 0;

  constructor(text: string) {
    this.text = text.replace(/\r\n?|\f/g, '\n').replace(/\0/g, '\ufffd');
  }

  get atEnd(): boolean {
    return this.pos >= this.text.length;
  }

  /** Skips white space and comments, and says whether there was white space. A comment without end is left standing. */
  skipGap(): boolean {
    let spaced = this.skipBlanks();
    while (this.startsComment()) {
      const end = this.text.indexOf('*/', this.pos + 2);
      if (end < 0) break;
      this.pos = end + 2;
      spaced = this.skipBlanks() || spaced;
    }
    return spaced;
  }

  next(): Read {
    const c = this.code();
    const char = this.text[this.pos]!;
    if (this.startsComment()) return null;
    if (char === '"' || char === "'") return this.string(c);
    if (this.startsNumber()) return this.number();
    if (this.startsName(0)) return this.nameOrFunction();
    if (c === backslash) return null;
    this.pos++;
    if (char === '#' && (isNamePart(this.code()) || this.startsEscape(0))) return { kind: 'hash', value: this.name() };
    return { kind: char in closers ? 'block' : 'delim', value: char };
  }

  private code(ahead = 0): number {
    return this.text.charCodeAt(this.pos + ahead);
  }

  private skipBlanks(): boolean {
    const from = this.pos;
    while (isBlank(this.code())) this.pos++;
    return this.pos > from;
  }

  private skipDigits(): void {
    while (isDigit(this.code())) this.pos++;
  }

  private startsComment(): boolean {
    return this.text[this.pos] === '/' && this.text[this.pos + 1] === '*';
  }

  private startsEscape(ahead: number): boolean {
    const next = this.code(ahead + 1);
    return this.code(ahead) === backslash && next !== newline && !Number.isNaN(next);
  }

  private startsName(ahead: number): boolean {
    const c = this.code(ahead);
    if (c !== minus) return isNameStart(c) || this.startsEscape(ahead);
    const next = this.code(ahead + 1);
    return isNameStart(next) || next === minus || this.startsEscape(ahead + 1);
  }

  private isSign(ahead: number): boolean {
    const c = this.code(ahead);
    return c === plus || c === minus;
  }

  private startsNumber(): boolean {
    const signed = this.isSign(0) ? 1 : 0;
    return isDigit(this.code(signed)) || (this.code(signed) === point && isDigit(this.code(signed + 1)));
  }

  private string(quote: number): Read {
    this.pos++;
    let value = '';
    let from = this.pos;
    for (;;) {
      const c = this.code();
      if (Number.isNaN(c) || c === newline) return null;
      if (c === quote) {
        value += this.text.slice(from, this.pos++);
        return { kind: 'string', value };
      }
      if (c === backslash) {
        value += this.text.slice(from, this.pos);
        if (this.startsEscape(0)) value += this.escape();
        else this.pos += 2;
        from = this.pos;
      } else {
        this.pos++;
      }
    }
  }

  private number(): Read {
    const from = this.pos;
    if (this.isSign(0)) this.pos++;
    this.skipDigits();
    if (this.code() === point && isDigit(this.code(1))) {
      this.pos++;
      this.skipDigits();
    }
    const exponent = this.isSign(1) ? 2 : 1;
    if ((this.code() | 32) === 101 && isDigit(this.code(exponent))) {
      this.pos += exponent;
      this.skipDigits();
    }
    const digits = this.text.slice(from, this.pos);
    if (this.startsName(0)) return { kind: 'num', value: digits + this.name() };
    if (this.text[this.pos] === '%') this.pos++;
    return { kind: 'num', value: this.text.slice(from, this.pos) };
  }

  private nameOrFunction(): Read {
    const name = this.name();
    if (this.text[this.pos] !== '(') return { kind: 'ident', value: name };
    this.pos++;
    const value = name.toLowerCase();
    return value === 'url' ? this.url() : { kind: 'func', value };
  }

  private name(): string {
    let name = '';
    let from = this.pos;
    for (;;) {
      if (isNamePart(this.code())) {
        this.pos++;
      } else if (this.startsEscape(0)) {
        name += this.text.slice(from, this.pos) + this.escape();
        from = this.pos;
      } else {
        return name + this.text.slice(from, this.pos);
      }
    }
  }

  /** An address with or without quotes, up to its closing parenthesis. */
  private url(): Read {
    this.skipBlanks();
    const first = this.text[this.pos];
    const value = first === '"' || first === "'" ? this.string(this.code())?.value : this.bareAddress();
    this.skipBlanks();
    if (value === undefined || this.text[this.pos] !== ')') return null;
    this.pos++;
    return { kind: 'url', value };
  }

  private bareAddress(): string | undefined {
    let value = '';
    let from = this.pos;
    for (;;) {
      const c = this.code();
      const char = this.text[this.pos];
      if (char === undefined || char === ')' || isBlank(c)) return value + this.text.slice(from, this.pos);
      if (char === '"' || char === "'" || char === '(' || isUnprintable(c)) return undefined;
      if (c === backslash) {
        if (!this.startsEscape(0)) return undefined;
        value += this.text.slice(from, this.pos) + this.escape();
        from = this.pos;
      } else {
        this.pos++;
      }
    }
  }

  private escape(): string {
    this.pos++;
    const from = this.pos;
    while (this.pos < from + 6 && isHexDigit(this.code())) this.pos++;
    if (this.pos === from) {
      const char = String.fromCodePoint(this.text.codePointAt(from)!);
      this.pos += char.length;
      return char;
    }
    const code = Number.parseInt(this.text.slice(from, this.pos), 16);
    if (isBlank(this.code())) this.pos++;
    const isCharacter = code > 0 && code <= 0x10ffff && !(code >= 0xd800 && code <= 0xdfff);
    return String.fromCodePoint(isCharacter ? code : 0xfffd);
  }
}
