import type { FontFiles } from '#pravik/common/graphics/print/UsedFonts.ts';
import type { PrintStream } from './state.ts';

/** The document has changed while its pages were recorded: they begin anew. */
export class PagesChanged extends Error {}

/** Milliseconds in which an editor has recorded another part. */
export const printStreamMs = 120_000;

export const timedOut = (): Error => new Error('timed out waiting for pdf.bin');

/** Milliseconds that an editor waits at most for the PDF to begin, which takes the page some short answers. */
const beginMs = 100;

/** The pages of a long document, which are written while others are recorded. */
export class ComingPages {
  /** Whether somebody still makes something of them. */
  isWanted = true;
  /** The fonts that all of them need, and those that they do without, once the last one has come. */
  fonts: FontFiles | null = null;
  lostFonts: readonly string[] = [];
  private readonly parts: PrintStream[] = [];
  /** The first part starts the work. */
  private hasGiven = true;
  private hasChanged = false;
  private end: Error | null | undefined;
  private wake = (): void => undefined;
  private begin!: () => void;
  /** Resolves when the first part is being written; if that has to wait for something, soon. */
  readonly begun = new Promise<void>((resolve) => {
    this.begin = resolve;
    setTimeout(resolve, beginMs);
  });

  add(part: PrintStream): void {
    this.fonts = part.fonts;
    this.parts.push(part);
    this.wake();
  }

  startAnew(): void {
    this.parts.length = 0;
    this.hasChanged = this.hasGiven;
    this.wake();
  }

  /** Null says that all have come. */
  finish(error: Error | null): void {
    if (this.end === undefined) this.end = error;
    this.begin();
    this.wake();
  }

  /** Nobody makes anything of them any more: who records them need not go on. */
  stop(): void {
    this.isWanted = false;
    this.parts.length = 0;
    this.finish(null);
  }

  /** The next part; null after the last. Where it throws `PagesChanged`, the following one is the first again. */
  async next(): Promise<PrintStream | null> {
    this.begin();
    const timer = setTimeout(() => this.finish(timedOut()), printStreamMs);
    while (this.parts.length === 0 && !this.hasChanged && this.end === undefined) {
      await new Promise<void>((resolve) => {
        this.wake = resolve;
      });
    }
    clearTimeout(timer);
    if (this.end) throw this.end;
    const { hasChanged } = this;
    this.hasChanged = false;
    this.hasGiven = !hasChanged;
    if (hasChanged) throw new PagesChanged();
    return this.parts.shift() ?? null;
  }
}
