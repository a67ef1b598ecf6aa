import type { Paragraph } from '../paragraph/Paragraph.ts';
import { FieldInstructionREF } from './instructions/referenceInstructions.ts';

/** The numbers that lines have in their lists. */
export type Numbers = ReadonlyMap<Paragraph, readonly number[]>;

/** The lines that have another number in their list, have come into one, or are in none any more. */
export const renumbered = (before: Numbers, now: Numbers): Paragraph[] =>
  [...new Set([...before.keys(), ...now.keys()])].filter((line) => before.get(line)?.join() !== now.get(line)?.join());

/** Such as in "claim 3" or "clause 2.1(a)"; with what follows where that may name another text: "section 3 of the Companies Act". */
const numberBehindWord = /(?<!\p{L})(\p{L}{3,})\s(\d+(?:\.\d+)*)(?!\p{L})(?=([^.,;:]{0,40}\p{Lu})?)/gu;

/** The numbers that references in a line tell of others, without the letters behind them. */
const numbersTold = (line: Paragraph): string[] =>
  line
    .GetAllFields()
    .filter((field) => field.GetInstruction() instanceof FieldInstructionREF && field.isNumber())
    .map((field) => /\d+(?:\.\d+)*/.exec(field.GetFieldValueText())?.[0] ?? '');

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
  const typed: RegExpExecArray[] = [];
  for (const [line, numbers] of told)
    for (const found of line.GetText({ Numbering: false }).matchAll(numberBehindWord)) {
      const at = numbers.indexOf(found[2]!);
      if (at >= 0) {
        words.add(found[1]!);
        numbers.splice(at, 1);
      } else if (!found[3]) typed.push(found);
    }
  return typed.find(([, word, number]) => words.has(word!) && former.has(number!))?.[0];
}
