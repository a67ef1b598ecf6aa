import type { CConditionalFormattingRule } from './CConditionalFormattingRule.ts';

/** Milliseconds for one formula, and for all between two pauses: somebody waits for the sheet to be drawn. */
const longestFormula = 300;
const longestDrawing = 2000;
const pause = 100;

/** Formulas of rules are worked out for each cell that is shown. Those that take too long say nothing. */
export class RuleTime {
  private spent = 0;
  private end = 0;
  private readonly slow = new WeakSet<CConditionalFormattingRule>();

  run<Value>(rule: CConditionalFormattingRule, workOut: () => Value): Value | null {
    const start = performance.now();
    if (start - this.end > pause) this.spent = 0;
    if (this.spent > longestDrawing || this.slow.has(rule)) return null;
    const value = workOut();
    this.end = performance.now();
    this.spent += this.end - start;
    if (this.end - start > longestFormula) this.slow.add(rule);
    return value;
  }
}
