import { isNumberAlone, numberIn } from './formulas/tableNumbers.ts';

/** What a condition asks of its surroundings. */
export interface ConditionNames {
  readonly decimal: string;
  /** The text of a bookmark; null where there is none of that name. */
  readonly textOf: (bookmark: string) => string | null;
}

const kind = /^\s*IF(?![\p{L}\p{N}_])/iu;
/** A quoted text, the result of a field within the code, or a plain word. */
const word = /\s*(?:"((?:\\.|[^"\\])*)"|[“„]([^”“]*)[”“]|([\ue000-\uf8ff])|([^\s"“„<>=\ue000-\uf8ff]+))/uy;
const sign = /\s*(<=|>=|<>|=|<|>)/y;
const firstValue = 0xe000;

export const isCondition = (line: string): boolean => kind.test(line);

/** Conditions that choose no text, but decide which recipient a letter goes on with. */
const kindForRecipients = /^\s*(?:NEXT|SKIP)IF(?![\p{L}\p{N}_])/iu;

/** The letter that stands in a code for the result of a field within it. */
export const letterOfValue = (index: number): string => String.fromCharCode(firstValue + index);

function meets(left: string, operator: string, right: string, decimal: string): boolean {
  let order: number;
  if (isNumberAlone(left) && isNumberAlone(right)) order = numberIn(left, decimal)! - numberIn(right, decimal)!;
  else if (operator === '=' || operator === '<>') {
    // Some letters there stand for others.
    const pattern = right
      .replace(/[.+^${}()|[\]\\]/g, '\\$&')
      .replace(/\*/g, '.*')
      .replace(/\?/g, '.');
    order = new RegExp(`^${pattern}$`, 'su').test(left) ? 0 : 1;
  } else order = left < right ? -1 : left > right ? 1 : 0;
  const isLess = order < 0;
  if (operator === '=' || operator === '<>') return (order === 0) === (operator === '=');
  return order === 0 ? operator.length > 1 : isLess === operator.startsWith('<');
}

interface ReadCondition {
  readonly isMet: boolean;
  /** The text behind it, for where it is met, and for where it isn't. */
  readonly texts: readonly [yes: string | null, no: string | null];
}

/** Null for a code that is no condition of a kind, or that nobody understands. */
function readCondition(
  line: string,
  kind: RegExp,
  values: readonly string[],
  names: ConditionNames,
): ReadCondition | null {
  const begin = kind.exec(line);
  if (!begin) return null;
  let at = begin[0].length;
  const next = (pattern: RegExp): RegExpExecArray | null => {
    pattern.lastIndex = at;
    const found = pattern.exec(line);
    if (found) at = pattern.lastIndex;
    return found;
  };
  const filled = (text: string): string =>
    text.replace(/[\ue000-\uf8ff]/g, (letter) => values[letter.charCodeAt(0) - firstValue] ?? '');
  const textOf = (found: RegExpExecArray | null, isSide: boolean): string | null => {
    if (!found) return null;
    const [, quoted, curled, value, plain] = found;
    if (plain !== undefined) return (isSide && !isNumberAlone(plain) ? names.textOf(plain) : null) ?? plain;
    return filled(quoted?.replace(/\\(["\\])/g, '$1') ?? curled ?? value!);
  };
  const left = textOf(next(word), true);
  const operator = next(sign)?.[1];
  const right = textOf(next(word), true);
  if (left === null || !operator || right === null) return null;
  const texts = [textOf(next(word), false), textOf(next(word), false)] as const;
  return { isMet: meets(left, operator, right, names.decimal), texts };
}

/** The text that a condition chooses; null for a code that is none, or that nobody understands. */
export function chosenText(line: string, values: readonly string[], names: ConditionNames): string | null {
  const read = readCondition(line, kind, values, names);
  return read && (read.texts[read.isMet ? 0 : 1] ?? '');
}

/** Whether a condition for recipients is met. */
export const isMetByRecipient = (line: string, values: readonly string[], names: ConditionNames): boolean =>
  readCondition(line, kindForRecipients, values, names)?.isMet === true;
