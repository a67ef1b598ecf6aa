import { ClassRuns } from './classRuns.ts';
import { isEastAsian } from './scripts.ts';
import { lineBreakRuns } from './unicodeData.ts';

// Where a line of text may end between two characters that no space parts. The classes and most rules are those of
// UAX #14; hyphens, slashes and dashes follow what office programs do, so that documents keep their lines.

/** Letters of the classes, as the table of runs spells them. */
const Class = {
  Letter: 0,
  BreakAfter: 1,
  Close: 2,
  Dictionary: 3,
  Exclamation: 4,
  Glue: 6,
  Hyphen: 7,
  Ideograph: 8,
  BreakBefore: 9,
  Dash: 10,
  Object: 11,
  Mark: 12,
  Number: 13,
  Open: 14,
  Prefix: 15,
  Quote: 16,
  Postfix: 17,
  NonStarter: 18,
  Infix: 19,
  Inseparable: 20,
  Joiner: 22,
  Space: 23,
  Slash: 24,
  ZeroWidthSpace: 25,
} as const;

let classes: ClassRuns | undefined;
const classOf = (codePoint: number): number => (classes ??= new ClassRuns(lineBreakRuns)).get(codePoint);

const bits = (...list: number[]): number => list.reduce((all, one) => all | (1 << one), 0);
const has = (set: number, one: number): boolean => (set & (1 << one)) !== 0;

/** No line begins with them. */
const neverFirst = bits(
  Class.Close,
  Class.Exclamation,
  Class.Infix,
  Class.Slash,
  Class.Joiner,
  Class.Mark,
  Class.NonStarter,
  Class.BreakAfter,
  Class.Hyphen,
  Class.Dash,
  Class.Glue,
  Class.Inseparable,
  Class.Space,
  Class.ZeroWidthSpace,
);
/** No line ends with them. */
const neverLast = bits(Class.Open, Class.Joiner, Class.Glue, Class.BreakBefore);
/** A line may end after them whatever follows, unless that cannot begin a line. */
const endsWord = bits(Class.BreakAfter, Class.Hyphen, Class.Dash, Class.ZeroWidthSpace, Class.Object);
const wide = bits(Class.Ideograph, Class.NonStarter, Class.Inseparable);

/** Whether a line may end after one character and the next begin with the other. */
export function canBreakBetween(before: number, after: number): boolean {
  const first = classOf(before);
  const second = classOf(after);
  if (has(neverFirst, second) || has(neverLast, first)) return false;
  if (has(endsWord, first)) return true;
  const isWide = has(wide, first) || has(wide, second);
  if (first === Class.Quote || second === Class.Quote) {
    // Quotation marks of east-Asian text open and close like brackets; others stay with their word.
    return isWide && isEastAsian(before) && isEastAsian(after);
  }
  if (first === Class.Close || first === Class.Exclamation || first === Class.Infix)
    return isEastAsian(before) || second === Class.Ideograph;
  if (second === Class.Open) return isWide;
  if (first === Class.Prefix || second === Class.Postfix) return false;
  return isWide;
}

/** How text is broken into lines where it keeps to other rules than the usual ones. */
export interface BreakRules {
  /** Words of alphabets may end a line behind any letter. */
  readonly isInWords: boolean;
  /** Punctuation of East Asian text may begin and end lines. */
  readonly isFree: boolean;
}

const written = bits(Class.Letter, Class.Number);
/** What belongs to the character before it whatever the rules say. */
const bound = bits(Class.Glue, Class.Joiner, Class.Mark, Class.Space, Class.ZeroWidthSpace);
const isJoined = /[\p{Script=Arabic}\p{Script=Syriac}\p{Script=Mongolian}\p{Script=Nko}]/u;

/** Whether other rules let a line end where the usual ones do not. */
export function canBreakUnder({ isInWords, isFree }: BreakRules, before: number, after: number): boolean {
  const [first, second] = [classOf(before), classOf(after)];
  if (isInWords && has(written, first) && has(written, second)) return !isJoined.test(String.fromCodePoint(after));
  return isFree && (isEastAsian(before) || isEastAsian(after)) && !has(bound, first) && !has(bound, second);
}

/** Nobody sees it but at the end of a line that divides its word. */
export const softHyphen = 0xad;

/** Whether a word can end after a character: the text behind it is measured and shaped anew. */
export function isWordEnd(codePoint: number): boolean {
  const kind = classOf(codePoint);
  return has(endsWord | wide, kind) || (kind === Class.Close && isEastAsian(codePoint));
}

/** No script that is written without spaces has a letter before this one, which is the first of Thai. */
export const firstUnspaced = 0x0e01;
/** Scripts written without spaces, whose words only a dictionary knows. */
export const needsDictionary = (codePoint: number): boolean =>
  codePoint >= firstUnspaced && classOf(codePoint) === Class.Dictionary;
