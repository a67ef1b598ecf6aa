import type { NumPr } from '../../common/formatting/paragraph/NumPr.ts';
import type { CNum } from './CNum.ts';
import type { CNumbering } from './CNumbering.ts';

const levels = 9;

/** The counters of one list definition, from which several lists may count on. */
interface Counters {
  values: (number | undefined)[];
  started: Set<string>;
  /** The level of the last paragraph. */
  level: number;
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
      own = { values: [], started: new Set(), level: -1 };
      this.counters.set(key, own);
    }
    const { values, started } = own;
    if (!started.has(num.Id)) {
      started.add(num.Id);
      // A list that begins anew does so where its first paragraph stands.
      for (let index = 0; index < levels; index++) if (num.GetStartOverride(index) >= 0) values[index] = undefined;
    }
    for (let index = 0; index < level; index++) {
      const value = values[index];
      // A level that is left out counts as one paragraph.
      if (value === undefined) values[index] = Math.max(1, firstNumber(num, index));
      else if (own.level >= 0 && index > own.level) values[index] = value + 1;
    }
    const value = values[level];
    values[level] = value === undefined ? firstNumber(num, level) : value + 1;
    own.level = level;
    for (let index = level + 1; index < levels; index++) {
      const restart = num.GetLvl(index)?.Restart ?? -1;
      if (restart === -1 || (restart > 0 && level < restart)) values[index] = undefined;
    }
    return values.slice(0, level + 1) as number[];
  }
}

/** The number of the first paragraph of a level. */
export function firstNumber(num: CNum, level: number): number {
  const override = num.GetStartOverride(level);
  return override >= 0 ? override : (num.GetLvl(level)?.Start ?? 1);
}
