import { isAllowedDeclaration } from './isAllowedDeclaration.ts';
import { isSupportedSelector } from './isSupportedSelector.ts';
import { maxDepth, textOf } from './tokens.ts';

/** Judges the condition of a feature query (`@supports`) as the sandbox sees it: true only when well formed and met. */
export function evalSupportsCondition(condition: unknown): boolean {
  const text = textOf(condition);
  const closings = matchParentheses(text);
  if (!closings) return false;
  const reader = new ConditionReader(text, closings);
  return reader.condition() === true && reader.atEnd();
}

/**
 * The place of the closing parenthesis for each opening one outside quotes. Null when one stays open, and when they
 * nest deeper than any honest condition, which the reader's recursion could not bear.
 */
function matchParentheses(text: string): Map<number, number> | null {
  const closings = new Map<number, number>();
  const open: number[] = [];
  let quote = '';
  for (let i = 0; i < text.length; i++) {
    const char = text[i]!;
    if (quote) {
      if (char === '\\') i++;
      else if (char === quote) quote = '';
    } else if (char === '"' || char === "'") {
      quote = char;
    } else if (char === '(') {
      if (open.push(i) > maxDepth) return null;
    } else if (char === ')' && open.length > 0) {
      closings.set(open.pop()!, i);
    }
  }
  return open.length > 0 ? null : closings;
}

/** Reads from left to right; a method answers null when the text is malformed. */
class ConditionReader {
  private readonly text: string;
  private readonly closings: ReadonlyMap<number, number>;
  private pos = 0;

  constructor(text: string, closings: ReadonlyMap<number, number>) {
    this.text = text;
    this.closings = closings;
  }

  atEnd(): boolean {
    this.skipBlanks();
    return this.pos === this.text.length;
  }

  condition(): boolean | null {
    if (this.take(/not(?![\w-])/iy)) {
      const feature = this.feature();
      return feature === null ? null : !feature;
    }
    let value = this.feature();
    while (value !== null) {
      const word = this.take(/(?:and|or)(?![\w-])/iy);
      if (!word) return value;
      const next = this.feature();
      if (next === null) return null;
      value = word.toLowerCase() === 'and' ? value && next : value || next;
    }
    return null;
  }

  private feature(): boolean | null {
    if (this.take(/selector(?=\()/iy)) return isSupportedSelector(this.body());
    if (this.take(/[a-z-]{1,100}(?=\()/iy)) {
      this.body();
      return false;
    }
    if (this.text[this.pos] !== '(') return null;
    const start = this.pos++;
    const nested = this.condition();
    this.skipBlanks();
    if (nested !== null && this.pos === this.closings.get(start)) {
      this.pos++;
      return nested;
    }
    this.pos = start;
    return isDeclarationAllowed(this.body());
  }

  /** The text between the parentheses that open here. */
  private body(): string {
    const start = this.pos + 1;
    const end = this.closings.get(this.pos)!;
    this.pos = end + 1;
    return this.text.slice(start, end);
  }

  private skipBlanks(): void {
    while (this.pos < this.text.length && this.text.charCodeAt(this.pos) <= 32) this.pos++;
  }

  /** What the sticky pattern matches here, after any blanks. */
  private take(pattern: RegExp): string | null {
    this.skipBlanks();
    pattern.lastIndex = this.pos;
    const found = pattern.exec(this.text)?.[0] ?? null;
    this.pos += found?.length ?? 0;
    return found;
  }
}

function isDeclarationAllowed(body: string): boolean {
  const colon = body.indexOf(':');
  const name = body.slice(0, Math.max(colon, 0)).trim();
  return /^-{0,2}[a-z_][\w-]*$/i.test(name) && isAllowedDeclaration(name, body.slice(colon + 1));
}
