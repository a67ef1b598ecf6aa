import type { NumPr } from '../properties/NumPr.ts';
import type { CNum } from './CNum.ts';
import type { CNumbering } from './CNumbering.ts';

const levels = 9;

/** The counters of one list definition, from which several lists may count on. */
interface Counters {
  values: (number | undefined)[];
  started: Set<string>;
}

/** Counts the paragraphs of lists in the order of the document. */
export class ListValues {
  private readonly counters = new Map<string, Counters>();

  constructor(private readonly numbering: CNumbering) {}

  /** Counts a paragraph; gives the numbers of its level and of those above. */
  next(numPr: NumPr): number[] | null {
    const num = numPr.NumId ? this.numbering.GetNum(numPr.NumId) : null;
    const level = numPr.Lvl ?? 0;
    if (!num?.GetLvl(level)) return null;
    const key = num.AbstractNumId ?? num.Id;
    let own = this.counters.get(key);
    if (!own) {
      own = { values: [], started: new Set() };
      this.counters.set(key, own);
    }
    const { values, started } = own;
    if (!started.has(num.Id)) {
      started.add(num.Id);
      // A list that begins anew does so where its first paragraph stands.
      for (let index = 0; index < levels; index++) if (num.GetStartOverride(index) >= 0) values[index] = undefined;
    }
    const first = (index: number): number => firstNumber(num, index);
    values[level] = values[level] === undefined ? first(level) : values[level] + 1;
    for (let index = 0; index < level; index++) values[index] ??= first(index);
    for (let index = level + 1; index < levels; index++) {
      const restart = num.GetLvl(index)?.Restart ?? -1;
      if (restart === -1 || (restart > 0 && level < restart)) values[index] = undefined;
    }
    return values.slice(0, level + 1) as number[];
  }
}

function firstNumber(num: CNum, level: number): number {
  const override = num.GetStartOverride(level);
  return override >= 0 ? override : (num.GetLvl(level)?.Start ?? 1);
}
