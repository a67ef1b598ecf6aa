import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';

export interface CellPlace {
  readonly ws: Worksheet;
  readonly row: number;
  readonly col: number;
}
export interface GoalSeekResult {
  readonly value: number;
  /** What the formula gives then. */
  readonly reached: number;
  readonly isFound: boolean;
}

const mostSteps = 300;
const sliceMs = 30;

/**
 * Looks for a root of a function, from a value on: asks for the function's value at places, and answers the best one. Where it
 * knows places on both sides of the root, it stays between them.
 */
export function* findRoot(start: number, precision: number): Generator<number, number, number> {
  let low: { x: number; y: number } | undefined;
  let high: typeof low;
  let best = { x: start, y: yield start };
  let last = best;
  let previous = last;
  let hasPole = false;
  let reach = Math.abs(start) * 0.01 || 0.01;
  for (let step = 0; step < mostSteps && !(Math.abs(best.y) <= precision); step++) {
    let x = last.x - (last.y * (last.x - previous.x)) / (last.y - previous.y);
    if (low && high) {
      // Every third step halves the room: the others may come nearer on one side alone.
      const isInside = x > Math.min(low.x, high.x) && x < Math.max(low.x, high.x);
      if (!isInside || step % 3 === 2) x = (low.x + high.x) / 2;
      if (x === low.x || x === high.x) break;
    } else if (!Number.isFinite(x) || (step % 4 === 3 && !hasPole)) {
      reach *= 2;
      x = start + (step % 2 ? reach : -reach);
    }
    const next = { x, y: yield x };
    if (!Number.isFinite(next.y)) {
      previous = last = best;
      continue;
    }
    // Between places on both sides of a root nothing is further away: there the function jumps.
    if (low && high && Math.abs(next.y) > Math.max(-low.y, high.y)) hasPole = true;
    if (hasPole) low = high = undefined;
    else if (next.y < 0 && (!low || Math.abs(next.y) < Math.abs(low.y) || high)) low = next;
    else if (next.y > 0 && (!high || next.y < high.y || low)) high = next;
    if (!(Math.abs(best.y) <= Math.abs(next.y))) best = next;
    [previous, last] = hasPole && next !== best ? [next, best] : [last, next];
  }
  return best.x;
}

/** Looks for the value of a cell with which a formula gives what is wanted. The cells stay as they are. */
export class CGoalSeek {
  private readonly search: Generator<number, number, number>;
  private wanted: IteratorResult<number, number>;
  /** How large the numbers are that the formula gives: near enough for volts is far off for the charge of an electron. */
  private readonly size: number;

  constructor(
    private readonly formula: CellPlace,
    private readonly expected: number,
    private readonly changing: CellPlace,
  ) {
    const numberIn = ({ ws, row, col }: CellPlace): number =>
      ws.getRange3(row, col, row, col).ofFirstCell((cell) => cell.number ?? 0);
    this.size = Math.abs(expected) || Math.abs(numberIn(formula)) || 1;
    this.search = findRoot(numberIn(changing), this.precision);
    this.wanted = this.search.next();
  }

  private get precision(): number {
    return this.size * 1e-10;
  }

  /** Searches for a moment; true when the search has finished. */
  calculate(): boolean {
    const end = performance.now() + sliceMs;
    this.withTrials((valueFor) => {
      while (!this.wanted.done && performance.now() < end)
        this.wanted = this.search.next(valueFor(this.wanted.value) - this.expected);
    });
    return this.wanted.done === true;
  }

  get result(): GoalSeekResult {
    const { value } = this.wanted;
    const errorOf = (reached: number): number => Math.abs(reached - this.expected);
    return this.withTrials((valueFor) => {
      const reached = valueFor(value);
      // The search ends near the value; people expect 3, not 2.9999999998.
      const short = Number(value.toPrecision(8));
      const reachedByShort = valueFor(short);
      const isShortRight = errorOf(reachedByShort) <= Math.max(this.precision, errorOf(reached));
      const best = isShortRight ? { value: short, reached: reachedByShort } : { value, reached };
      return { ...best, isFound: errorOf(best.reached) <= this.size * 1e-6 };
    });
  }

  /** Lets an action ask what the formula gives for values of the cell, and puts that back. */
  private withTrials<Answer>(action: (valueFor: (value: number) => number) => Answer): Answer {
    const { changing, formula } = this;
    const { ws, row, col } = changing;
    const history = sheetHistory();
    const before = ws.getRange3(row, col, row, col).ofFirstCell((cell) => cell.getValueData());
    history.TurnOff();
    try {
      return action((value) => {
        ws._getCell(row, col, (cell) => cell.putValue(value));
        ws.workbook.dependencyFormulas.finishCalculation();
        const { ws: sheet, row: r, col: c } = formula;
        return sheet.getRange3(r, c, r, c).ofFirstCell((cell) => cell.number ?? Number.NaN);
      });
    } finally {
      ws._getCell(row, col, (cell) => cell.setValueData(before));
      history.TurnOn();
    }
  }
}
