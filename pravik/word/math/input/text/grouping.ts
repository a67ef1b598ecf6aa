import * as kinds from '../../../../common/base/codes/equations.ts';
import { MathLiterals } from '../literals/MathLiterals.ts';

// Which brackets and spaces an equation's text needs so that it reads back as it was.

const oneSymbolOrNumber = /^(?:[\p{L}\p{So}\p{Sc}∞]|\p{N}+|\p{L}\p{M})$/u;
const run = /^[\p{L}\p{N}\u2102-\u2138∞]+$/u;

/** Whether the whole text is one bracket. */
export function isOneBracket(text: string, open = '(', close = ')'): boolean {
  if (!text.startsWith(open) || !text.endsWith(close)) return false;
  let depth = 0;
  for (let i = 0; i < text.length; i++) {
    if (text[i] === open) depth++;
    else if (text[i] === close && --depth === 0) return i === text.length - 1;
  }
  return false;
}

/** Whether a text is one symbol or one number: an operand wherever it stands. */
export const isOneSymbol = (text: string): boolean => oneSymbolOrNumber.test(text);

/**
 * The brackets around an argument of Unicode text. An operand loses its parentheses when it is read, a base keeps them:
 * what isn't in parentheses itself is grouped there by brackets that are never seen.
 */
export function unicodeBrackets(
  text: string,
  isOperand: boolean,
  isName: (text: string) => boolean,
): readonly [string, string] | null {
  if (isOneSymbol(text)) return null;
  if (isOperand) return run.test(text) ? null : ['(', ')'];
  return text === '' || isName(text) || isOneBracket(text) || isOneBracket(text, '├', '┤') ? null : ['〖', '〗'];
}

/** Whether the text is one pair of "\left" and "\right" with all that is in it. */
function isOneLeftRight(text: string): boolean {
  if (!text.startsWith('\\left')) return false;
  let depth = 0;
  for (const { 0: word, index } of text.matchAll(/\\(?:left|right)(?![A-Za-z])/gu)) {
    depth += word === '\\left' ? 1 : -1;
    if (depth === 0) return /^(?:\\?.|\\[A-Za-z]+)$/su.test(text.slice(index + word.length));
  }
  return false;
}

/** One symbol, one command, one group or one bracket stands in LaTeX without braces. */
export const isOneLaTeXToken = (text: string): boolean =>
  /^(?:[^\\{}\s^_&]|\\[A-Za-z]+)$/u.test(text) || isOneBracket(text, '{', '}') || isOneLeftRight(text);

/** Elements that begin with a sign of their own, so that nothing before them can join them. */
const closedAtStart = new Set<number | undefined>([
  kinds.MATH_DELIMITER,
  kinds.MATH_RADICAL,
  kinds.MATH_NARY,
  kinds.MATH_BOX,
  kinds.MATH_BORDER_BOX,
  kinds.MATH_MATRIX,
  kinds.MATH_EQ_ARRAY,
]);

/** Elements whose text ends where their own bracket closes. */
const closedAtEnd = new Set<number | undefined>([
  kinds.MATH_DELIMITER,
  kinds.MATH_ACCENT,
  kinds.MATH_MATRIX,
  kinds.MATH_EQ_ARRAY,
]);

/**
 * Whether the text of an element would take in the closed one before it. A space there would be read as text: such an element
 * is grouped.
 */
export const takesBefore = (before: number | undefined, kind: number | undefined, text: string): boolean =>
  closedAtEnd.has(before) && (kind === kinds.MATH_FRACTION || MathLiterals.hbrack.SearchU(text[0] ?? ''));

/** Whether the digits of an element would be read as the end of a number whose sign stands before it: "1,2/3". */
export const endsNumber = (before: string, text: string): boolean => /(?:^|\d)[.,]$/u.test(before) && /^\d/u.test(text);

const joined = /[\p{L}\p{N}\p{M}\p{So})}\]〗┤√∛∜∂∇∞′″!]/u;

/** Whether a symbol is part of an operand rather than between two. */
export const isJoined = (symbol: string): boolean => joined.test(symbol);

/** Whether an element needs a space before it, which is not read as text. */
export function needsSpaceBefore(before: string, kind: number | undefined, text: string): boolean {
  if (closedAtStart.has(kind) || !before) return false;
  const last = before.trimEnd().at(-1) ?? '';
  if (!isJoined(last) && last !== '"') return false;
  if (before.endsWith(' ')) return true;
  if (kind !== kinds.MATH_DEGREE && kind !== kinds.MATH_DEGREESubSup && kind !== kinds.MATH_ACCENT) return true;
  // A script's base is one letter, one number or one bracket: only numbers run together.
  return /\p{N}$/u.test(last) && /^\p{N}/u.test(text);
}

const { operator, horizontal, punct, rBrackets, delimiter } = MathLiterals;

/** Whether a sign stands between operands, so that it ends the one before it. */
export const isBetween = (sign: string): boolean =>
  sign !== '∞' &&
  ('&@'.includes(sign) || [operator, horizontal, punct, rBrackets, delimiter].some((literal) => literal.SearchU(sign)));

/** Whether what follows an element needs a space before it. A factorial belongs to what it follows. */
export function needsSpaceAfter(kind: number | undefined, text: string): boolean {
  const [first] = text;
  const isApart = first !== undefined && (/^(?:[ !]|[.,]\d)/u.test(text) || !isBetween(first));
  return isApart && !closedAtEnd.has(kind);
}
