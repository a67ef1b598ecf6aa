import type { Paragraph } from '../paragraph/Paragraph.ts';
import { FieldInstructionREF } from './instructions/referenceInstructions.ts';

/** The numbers that lines have in their lists. */
export type Numbers = ReadonlyMap<Paragraph, readonly number[]>;

/** The lines that have another number in their list, have come into one, or are in none any more. */
export const renumbered = (before: Numbers, now: Numbers): Paragraph[] =>
  [...new Set([...before.keys(), ...now.keys()])].filter((line) => before.get(line)?.join() !== now.get(line)?.join());

/**
 * Such as in "claim 3", "clause 2.1(a)" or "第3条"; with what follows where that may name another text: "section 3 of the Companies
 * Act". The last sign before "第" tells that of a law: "民法第3条", "《公司法》第3条".
 */
const numberWithWord =
  /(?<!\p{L})(\p{L}{3,})\s(\d+(?:\.\d+)*)(?!\p{L})(?=([^.,;:]{0,40}\p{Lu})?)|(?<![法律令例則则程款》」）)])第\s?([\d０-９]+)\s?(\p{L})/gu;

/** The numbers that references in a line tell of others, without the letters behind them. */
const numbersTold = (line: Paragraph): string[] =>
  line
    .GetAllFields()
    .filter((field) => field.GetInstruction() instanceof FieldInstructionREF && field.isNumber())
    .map((field) => /\d+(?:\.\d+)*/.exec(field.GetFieldValueText().normalize('NFKC'))?.[0] ?? '');

/**
 * A number that somebody has typed, with the word before it, where that meant a line of a list that has another number now. Which
 * words mean lines of a list, its own references tell: they stand behind the same ones.
 */
export function findTypedNumber(before: Numbers, now: Numbers): string | undefined {
  const moved = renumbered(before, now).filter((line) => before.has(line));
  if (!moved.length) return undefined;
  const former = new Set(moved.map((line) => before.get(line)!.join('.')));
  const lists = new Set(moved.map((line) => line.GetNumPr()?.NumId));
  const lines = [...now.keys()].filter((line) => lists.has(line.GetNumPr()?.NumId));
  const told = new Map(lines.map((line) => [line, numbersTold(line)]));
  if (![...told.values()].some(({ length }) => length)) return undefined;
  const words = new Set<string>();
  const typed: { text: string; word: string; number: string }[] = [];
  for (const [line, numbers] of told)
    for (const [text, wordBefore, figures, otherText, wideFigures = '', wordBehind] of line
      .GetText({ Numbering: false })
      .matchAll(numberWithWord)) {
      const found = { text, word: wordBefore ?? wordBehind!, number: figures ?? wideFigures.normalize('NFKC') };
      const at = numbers.indexOf(found.number);
      if (at >= 0) {
        words.add(found.word);
        numbers.splice(at, 1);
      } else if (!otherText) typed.push(found);
    }
  return typed.find(({ word, number }) => words.has(word) && former.has(number))?.text;
}
