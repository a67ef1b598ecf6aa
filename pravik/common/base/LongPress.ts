interface Timed {
  readonly timeStamp?: number;
}

/** When something happened, in milliseconds: a busy page hears of it late. */
export const timeOf = ({ timeStamp }: Timed): number => timeStamp || performance.now();

/**
 * Runs something once a finger has rested for so many milliseconds. The events' own times count: a page that is busy hears
 * of the finger's next move, or of its end, before its timer is up.
 */
export class LongPress {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private run: (() => void) | null = null;
  private due = 0;

  constructor(private readonly time: number) {}

  begin(event: Timed, run: () => void): void {
    this.end();
    this.run = run;
    this.due = timeOf(event) + this.time;
    this.timer = setTimeout(() => this.finish(), this.time);
  }

  /** Comes before the answer to a move or to the end of the finger. */
  catchUp(event: Timed): void {
    if (timeOf(event) >= this.due) this.finish();
  }

  end(): void {
    clearTimeout(this.timer);
    this.run = null;
  }

  private finish(): void {
    const { run } = this;
    this.end();
    run?.();
  }
}
