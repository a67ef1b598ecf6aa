import type { Steps } from '../../common/base/steps.ts';
import { pause } from '../../common/view/frames.ts';

/** Milliseconds that a change takes at most for its formulas before the page goes on, and those of each further turn. */
const firstTurn = 100;
const nextTurn = 30;

/** Work that goes on in turns, between which the page answers. Where nobody waits for a page, it is done at once. */
export class Turns {
  /** Whether there is a page that is to answer meanwhile. */
  isShared = false;
  private work: Steps | null = null;
  private end = Number.POSITIVE_INFINITY;
  /** What is left for all changes that are made before the page goes on. */
  private room = firstTurn;
  /** What the page does before the next turn comes. */
  private coming: Promise<void> | null = null;
  /** What the next turn waits for: something is more urgent. Who needs the results has them at once all the same. */
  private held: Promise<void> | null = null;

  /** `take` runs one turn: what has to be done before and after it belongs to others. */
  constructor(private readonly take: () => void) {}

  get isDue(): boolean {
    return this.end !== Number.POSITIVE_INFINITY && performance.now() > this.end;
  }
  get isAtWork(): boolean {
    return this.work !== null;
  }

  hold(until: Promise<void> | null): void {
    this.held = until;
    this.coming = null;
    if (this.work) this.comeAgain();
  }

  start(work: Steps): void {
    this.work = work;
    if (!this.isShared) this.finish();
    else {
      if (this.room > 0 && !this.held) this.takeTurn(this.room);
      this.comeAgain();
    }
  }

  private step(): void {
    if (this.work?.next().done) this.work = null;
  }

  /** One step more for who is about to leave: it ends as soon as it can. */
  stepShortly(): void {
    const before = this.end;
    this.end = Number.NEGATIVE_INFINITY;
    try {
      this.step();
    } finally {
      this.end = before;
    }
  }

  /** Does what is left, now. */
  finish(): void {
    if (this.work) this.takeTurn(Number.POSITIVE_INFINITY);
  }

  leave(): void {
    this.work?.return();
    this.work = null;
  }

  /** Works until the turn is over, one step at least; for who takes it. */
  run(): void {
    try {
      do this.step();
      while (this.work && !this.isDue);
    } catch (error) {
      this.work = null;
      throw error;
    }
  }

  private takeTurn(time: number): void {
    const start = performance.now();
    const before = this.end;
    this.end = start + time;
    try {
      this.take();
    } finally {
      this.end = before;
      this.room -= performance.now() - start;
    }
  }

  private comeAgain(): void {
    if (this.coming) return;
    const coming = this.held ?? pause();
    this.coming = coming;
    void coming.then(() => {
      if (this.coming !== coming) return;
      this.coming = null;
      this.held = null;
      this.room = firstTurn;
      if (!this.work) return;
      this.takeTurn(nextTurn);
      if (this.work) this.comeAgain();
    });
  }
}
