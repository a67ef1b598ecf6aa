/** The engine's way to make one step to undo of many values. */
export interface PreviewHistory {
  setStartPointHistory(): void;
  setEndPointHistory(): void;
}

const intervalMs = 100;

/**
 * What is dragged in a panel changes the drawing as it moves, though not at each step of the pointer. The whole drag is one
 * step to undo.
 */
export class DragPreview {
  #waiting: (() => void) | null = null;
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isOpen = false;

  constructor(private readonly history: () => PreviewHistory | null) {}

  get isOpen(): boolean {
    return this.#isOpen;
  }

  /** The value of the moment. The first one opens the preview. */
  move(apply: () => void): void {
    if (!this.#isOpen) {
      this.#isOpen = true;
      this.history()?.setStartPointHistory();
    }
    this.#waiting = apply;
    if (this.#timer === undefined) this.#run();
  }

  #run(): void {
    const apply = this.#waiting;
    this.#waiting = null;
    this.#timer = apply ? setTimeout(() => this.#run(), intervalMs) : undefined;
    apply?.();
  }

  /** The drag is over: its last value holds. False when there was none. */
  end(): boolean {
    if (!this.#isOpen) return false;
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#waiting?.();
    this.#waiting = null;
    this.#isOpen = false;
    this.history()?.setEndPointHistory();
    return true;
  }
}
