import type { Steps } from '../base/steps.ts';
import { whenIdle } from '../view/frames.ts';

/** Milliseconds without news after which a document is compared with those of others. */
const quietMs = 1500;
/** Milliseconds that the making of a fingerprint takes at once. The page may have something to do any moment. */
const turnMs = 4;

/** Tells after each quiet moment what a shared document is like. Who types meanwhile has the page for himself. */
export class FingerprintTeller {
  private told = 0;
  private seen: number | null = null;
  private seenAt = 0;
  private isMaking = false;

  constructor(
    /** The last entry of the session's list that the document has; null while it has something else, too. */
    private readonly entry: () => number | null,
    /** Begins to make a fingerprint; null where the document is not to be compared now. */
    private readonly begin: () => Steps<string> | null,
    private readonly tell: (index: number, text: string) => void,
  ) {}

  /** Called again and again. */
  follow(): void {
    const entry = this.entry();
    if (entry !== this.seen) {
      this.seen = entry;
      this.seenAt = Date.now();
    }
    if (!entry || entry === this.told || this.isMaking || Date.now() - this.seenAt < quietMs) return;
    this.isMaking = true;
    const onFault = (error: unknown): void => {
      // Nobody tries that again and again.
      this.told = entry;
      console.error('The document could not be compared with those of others', error);
    };
    void this.make(entry)
      .catch(onFault)
      .finally(() => {
        this.isMaking = false;
      });
  }

  private async make(entry: number): Promise<void> {
    const steps = this.begin();
    while (steps) {
      await new Promise<void>((resolve) => whenIdle(resolve));
      if (this.entry() !== entry) return;
      const end = performance.now() + turnMs;
      let step = steps.next();
      while (!step.done && performance.now() < end) step = steps.next();
      if (!step.done) continue;
      this.told = entry;
      this.tell(entry, step.value);
      return;
    }
  }
}
