import type { CConditionalFormattingRule } from './CConditionalFormattingRule.ts';

/** Milliseconds for one formula, and for all while a sheet is drawn: somebody waits for it. */
const longestFormula = 300;
const longestDrawing = 2000;
/** Milliseconds after which those that said nothing are asked once more: a page that opens is slow itself. */
const calm = 1000;

/** Formulas of rules are worked out for each cell that is shown. Those that take too long again and again say nothing. */
export class RuleTime {
  private spent = 0;
  private isDrawing = false;
  /** Something was left out of this drawing that may come with another one. */
  private isPartial = false;
  private hasChance = true;
  private readonly slow = new Set<CConditionalFormattingRule>();
  private readonly endless = new WeakSet<CConditionalFormattingRule>();

  constructor(private readonly drawAgain: () => void) {}

  run<Value>(rule: CConditionalFormattingRule, workOut: () => Value): Value | null {
    if (this.endless.has(rule)) return null;
    if (!this.isDrawing) {
      this.isDrawing = true;
      // Timers come when the drawing is done.
      setTimeout(() => this.end());
    }
    if (this.spent > longestDrawing || this.slow.has(rule)) {
      this.isPartial = true;
      return null;
    }
    const start = performance.now();
    const value = workOut();
    const time = performance.now() - start;
    this.spent += time;
    if (time > longestFormula) {
      this.isPartial = true;
      (this.hasChance ? this.slow : this.endless).add(rule);
    }
    return value;
  }

  private end(): void {
    const { isPartial, hasChance } = this;
    Object.assign(this, { spent: 0, isDrawing: false, isPartial: false, hasChance: !isPartial });
    this.slow.clear();
    if (isPartial && hasChance) setTimeout(this.drawAgain, calm);
  }
}
