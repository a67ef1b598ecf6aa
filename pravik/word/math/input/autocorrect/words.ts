import { isMathRun, type MathArgument, type MathElement, type MathItem, type MathRun } from '../model.ts';
import { textClasses } from '../Tokenizer.ts';
import { CMathContentIterator } from '../text/contentText.ts';
import { ConvertWord, g_AutoCorrectMathsList, replacementOfPair } from './lists.ts';
import {
  GetTokenType,
  IsFunctionNameToken,
  longestFunctionName,
  type PlacedCharacter,
  PositionIsCMathContent,
  TokenSearch_Everything,
} from './positions.ts';

const symbolAt = (run: MathRun, index: number): string => String.fromCodePoint(run.Content[index]?.value ?? 0);
const symbolCount = (text: string): number => [...text].length;

/** Replaces a pair of signs at the end of an argument. */
export function CorrectSpecial(content: MathArgument, previous: string, next: string): boolean | undefined {
  const pair = previous + next;
  const replacement = replacementOfPair(pair);
  if (replacement === undefined) return undefined;
  const last = content.Content.at(-1);
  if (!isMathRun(last) || !last.Content.length) return false;
  const count = Math.min(symbolCount(pair), last.Content.length);
  const start = last.Content.length - count;
  last.RemoveFromContent(start, count, true);
  last.AddText(replacement, start);
  return true;
}

/** Replaces the two signs before the cursor, wherever that stands. Words begin with a backslash and are no signs. */
export function CorrectSpecialWordOnCursor(content: MathArgument, _isLaTeX = false): boolean | undefined {
  const iterator = new CMathContentIterator(content);
  const next = iterator.Next(true);
  const { run: nextRun, place: nextPlace } = iterator;
  const previous = iterator.Next(true);
  if (next === false || previous === false || next === '\\' || previous === '\\') return undefined;
  const replacement = replacementOfPair(previous + next);
  if (replacement === undefined) return undefined;
  const [item, at] = iterator.place;
  const run = iterator.run!;
  if (run === nextRun && item === content.Content.length - 1 && at + 2 === run.Content.length) {
    CorrectSpecial(content, previous, next);
    content.MoveCursorToEndPos();
    return true;
  }
  nextRun!.RemoveFromContent(nextPlace[1], 1, true);
  run.RemoveFromContent(at, 1, true);
  run.AddText(replacement, at);
  content.CurPos = item;
  run.State.ContentPos = at + symbolCount(replacement);
  return true;
}

type Corrected = MathArgument | MathItem;

const partsOf = (item: Corrected): readonly Corrected[] => (item as MathArgument | MathElement).Content;

/** Replaces every pair of signs where it stands. */
export function CorrectAllSpecialWords(item: Corrected, isLaTeX = false): boolean {
  if (!isMathRun(item)) {
    return partsOf(item).reduce((isAny, part) => CorrectAllSpecialWords(part, isLaTeX) || isAny, false);
  }
  let isReplaced = false;
  for (let i = item.Content.length - 1; i > 0; i--) {
    const replacement = replacementOfPair(symbolAt(item, i - 1) + symbolAt(item, i));
    if (replacement === undefined) continue;
    item.RemoveFromContent(i - 1, 2, true);
    item.AddText(replacement, i - 1);
    isReplaced = true;
    i--;
  }
  return isReplaced;
}

/** Replaces every word that begins with a backslash and is listed. */
export function CorrectAllWords(item: Corrected, isLaTeX = false): boolean {
  if (!isMathRun(item)) {
    return partsOf(item).reduce((isAny, part) => CorrectAllWords(part, isLaTeX) || isAny, false);
  }
  let isReplaced = false;
  for (let i = 0; i < item.Content.length; i++) {
    if (symbolAt(item, i) !== '\\') continue;
    let word = '\\';
    while (/^[A-Za-z]$/u.test(symbolAt(item, i + word.length))) word += symbolAt(item, i + word.length);
    const replacement = word.length > 1 ? ConvertWord(word, isLaTeX) : undefined;
    if (replacement === undefined) continue;
    item.RemoveFromContent(i, word.length, true);
    item.AddText(replacement, i);
    isReplaced = true;
  }
  return isReplaced;
}

/** The class of signs after which a word is complete: every one that is no letter. */
export const IsConvertWord = (type: number | false): boolean =>
  type !== false && type !== GetTokenType('a', TokenSearch_Everything);

/** Whether a sign was typed that no word goes on with, such as a prime or the backslash of the next one. */
export const isWordOver = (content: MathArgument): boolean =>
  /^[^\p{L}\p{N}]$/u.test(new CMathContentIterator(content).Next(true) || '');

/**
 * Replaces the word before the cursor. With the flag, the sign that was typed behind the word stays; a space that only
 * ended it goes. With the last flag, words for signs that build something are left as they are.
 */
export function CorrectWordOnCursor(
  content: MathArgument,
  isLaTeX: boolean,
  isSignKept: boolean,
  isTextAlone = false,
): boolean {
  const at = Math.min(content.CurPos, content.Content.length - 1);
  const run = content.Content[at];
  if (!isMathRun(run)) return false;
  const end = Math.min(run.State.ContentPos, run.Content.length) - 1;
  let start = end;
  while (start > 0 && /^[A-Za-z0-9]$/u.test(symbolAt(run, start - 1))) start--;
  start--;
  if (start < 0 || symbolAt(run, start) !== '\\') return false;
  let word = '';
  for (let i = start; i < end; i++) word += symbolAt(run, i);
  const replacement = ConvertWord(word, isLaTeX);
  if (replacement === undefined || replacement === word) return false;
  const type = GetTokenType(replacement, TokenSearch_Everything);
  if (isTextAlone && (type === false || !textClasses.has(type))) return true;
  run.RemoveFromContent(start, word.length + (isSignKept ? 0 : 1), true);
  run.AddText(replacement, start);
  run.State.ContentPos = start + symbolCount(replacement) + (isSignKept ? 1 : 0);
  return true;
}

/** Removes characters from the end, and gives the item where the count ran out. The flag spares the last one. */
export function RemoveCountFormMathContent(
  content: MathArgument,
  count: number,
  isSkipLast = false,
): MathItem | undefined {
  let left = count;
  let isSparing = isSkipLast;
  let item: MathItem | undefined;
  for (let i = content.Content.length - 1; i >= 0 && left > 0; i--) {
    item = content.Content[i];
    if (!isMathRun(item)) continue;
    for (let k = item.Content.length - 1; k >= 0 && left > 0; k--) {
      if (isSparing) {
        isSparing = false;
        continue;
      }
      item.RemoveFromContent(k, 1, true);
      left--;
    }
  }
  return item;
}

/** The start of a function's name that ends at the cursor and doesn't go on before it. */
export function CheckFunctionOnCursor(content: MathArgument): PositionIsCMathContent | undefined {
  const names = g_AutoCorrectMathsList.AutoCorrectMathFuncs;
  const longest = longestFunctionName();
  const iterator = new CMathContentIterator(content);
  let word = '';
  let found: PositionIsCMathContent | undefined;
  for (let symbol = iterator.Next(true); symbol !== false; symbol = iterator.Next(true)) {
    if (symbol === '_' || symbol === '^') continue;
    // A word that is too long already stays so until a space ends it.
    if (word.length <= longest + 1 || symbol === ' ') word = symbol + word;
    if (names.includes(word.trim())) {
      const before = iterator.NextCopy();
      if (before === false || GetTokenType(before, TokenSearch_Everything) !== 0) {
        found = PositionIsCMathContent.at(content, ...iterator.place);
      }
    } else if (symbol === ' ') {
      word = '';
    }
  }
  return found;
}

/** The first character of a function's name that the argument ends with. */
export function IsLastFunc(content: MathArgument): PlacedCharacter | false | undefined {
  const characters: PlacedCharacter[] = [];
  for (let item = content.Content.length - 1; item >= 0; item--) {
    const run = content.Content[item];
    if (!isMathRun(run)) continue;
    for (let i = run.Content.length - 1; i >= 0; i--) {
      const symbol = symbolAt(run, i);
      characters.unshift([symbol, item, i]);
      if (characters.length > longestFunctionName()) return undefined;
      const name = IsFunctionNameToken(characters, content);
      if (name && name[1].length === characters.length) return characters[0];
      if (!name && GetTokenType(symbol, TokenSearch_Everything) !== 0) return false;
    }
  }
  return undefined;
}
