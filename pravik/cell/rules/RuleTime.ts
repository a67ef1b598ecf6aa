import type { CConditionalFormattingRule } from './CConditionalFormattingRule.ts';

/** Milliseconds for one formula, and for all while a sheet is drawn: somebody waits for it. */
const longestFormula = 300;
const longestDrawing = 2000;

/** Formulas of rules are worked out for each cell that is shown. Those that take too long say nothing. */
export class RuleTime {
  private spent = 0;
  private isDrawing = false;
  private readonly slow = new WeakSet<CConditionalFormattingRule>();

  run<Value>(rule: CConditionalFormattingRule, workOut: () => Value): Value | null {
    if (this.spent > longestDrawing || this.slow.has(rule)) return null;
    if (!this.isDrawing) {
      this.isDrawing = true;
      // Timers come when the drawing is done.
      setTimeout(() => Object.assign(this, { spent: 0, isDrawing: false }));
    }
    const start = performance.now();
    const value = workOut();
    const time = performance.now() - start;
    this.spent += time;
    if (time > longestFormula) this.slow.add(rule);
    return value;
  }
}
