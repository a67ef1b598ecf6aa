import type { Steps } from '../../common/base/steps.ts';
import { pause } from '../../common/view/frames.ts';
import { Turns } from '../calculation/Turns.ts';

/** Who waits for long work: one of the two is called, once. */
export interface WorkEnds {
  onEnd(): void;
  onStop(): void;
}

/** Work on many cells, done in turns between which the page answers. People see how far it is, and can stop it. */
export class LongWork {
  private readonly turns = new Turns(() => this.takeTurn());
  private steps: Steps | null = null;
  private ends: WorkEnds | null = null;
  private taken = 0;
  private expected = 1;

  /** `tell` hears which part is done, and null when there is nothing to do any more. */
  constructor(private readonly tell: (part: number | null) => void) {
    this.turns.isShared = true;
  }

  /** Begins once `isReady` says so. `expected` is about how many steps there are. */
  async start(steps: Steps, expected: number, ends: WorkEnds, isReady: () => boolean = () => true): Promise<void> {
    this.stop();
    this.steps = steps;
    this.ends = ends;
    this.taken = 0;
    this.expected = expected;
    this.tell(0);
    while (!isReady()) {
      await pause();
      if (this.steps !== steps) return;
    }
    this.turns.start(this.follow(steps));
  }

  private *follow(steps: Steps): Steps {
    try {
      for (; !steps.next().done; this.taken++) yield;
    } catch (error) {
      const { ends } = this;
      this.forget();
      ends?.onStop();
      throw error;
    }
    this.steps = null;
  }

  private takeTurn(): void {
    this.turns.run();
    if (this.steps) {
      this.tell(Math.min(1, this.taken / this.expected));
      return;
    }
    const { ends } = this;
    this.ends = null;
    if (!ends) return;
    this.tell(null);
    ends.onEnd();
  }

  /** Goes on now, until something is there or all is done. */
  finish(isThere: () => boolean = () => false): void {
    const { steps } = this;
    if (!steps || isThere()) return;
    while (!isThere() && !steps.next().done) this.taken++;
    if (isThere()) return;
    const { ends } = this;
    this.leave();
    ends?.onEnd();
  }

  get isAtWork(): boolean {
    return this.steps !== null;
  }

  /** Answers whether there was something to stop. */
  stop(): boolean {
    const { ends } = this;
    if (!this.steps) return false;
    this.leave();
    ends?.onStop();
    return true;
  }

  private leave(): void {
    this.turns.leave();
    this.forget();
  }
  private forget(): void {
    this.steps = null;
    this.ends = null;
    this.tell(null);
  }
}
