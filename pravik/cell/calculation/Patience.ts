import { Unsupported } from './values.ts';

/** Milliseconds for one formula, and for all that follow from one change. Few sheets need a second. */
const longestFormula = 4000;
const longestRun = 12_000;
/** What a formula may take of the page's time where somebody else can go on with it, for the first of them and for later ones. */
const firstTrial = 250;
const shortestTrial = 30;
/** So many steps are taken between two looks at the clock. */
const stepsAtOnce = 2000;

/** A formula that was given up: a few letters can ask for more than any computer works out. */
export class Endless extends Unsupported {}

/** How long somebody who changes a sheet, or opens it, waits for all of its formulas. */
export class Patience {
  private readonly end: number;
  private trial = firstTrial;

  constructor(
    /** Somebody who asks for the results waits for them all. */
    isAsked = false,
    /** Long formulas are worked out beside the page. */
    readonly hasHelp = false,
  ) {
    this.end = isAsked || hasHelp ? Number.POSITIVE_INFINITY : performance.now() + longestRun;
  }

  get isOver(): boolean {
    return performance.now() > this.end;
  }

  get longestFormula(): number {
    return this.hasHelp ? this.trial : longestFormula;
  }

  /** A formula has taken too long. Where there is one, there may be thousands. */
  lose(): void {
    this.trial = Math.max(shortestTrial, this.trial / 2);
  }
}

/** Counts what one formula does, and gives it up where that finds no end. */
export class Steps {
  private count = 0;
  private end = 0;

  constructor(private readonly longest = longestFormula) {}

  take(count: number): void {
    this.count += count;
    if (this.count < stepsAtOnce) return;
    this.count = 0;
    const now = performance.now();
    this.end ||= now + this.longest;
    if (now > this.end) throw new Endless('');
  }
}
