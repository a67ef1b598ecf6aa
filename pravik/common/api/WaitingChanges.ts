/**
 * Changes that wait for what they show: their fonts and pictures. Who goes on before those have come (the next edit, undo,
 * a request for the file) gets the changes at once, in their order.
 */
export class WaitingChanges {
  /** With each, whether it is meant for the place where the person is. */
  private readonly changes = new Map<() => void, boolean>();
  private isRunning = false;

  constructor(private readonly onLateArrival: () => void) {}

  /** `load` calls back once all is there, which may be at once. */
  add(change: () => void, load: (onArrival: () => void) => void, isOfPlace = true): void {
    this.changes.set(change, isOfPlace);
    load(() => {
      if (!this.changes.has(change)) this.onLateArrival();
      else if (this.isRunning) {
        // A part of the change that runs.
        this.changes.delete(change);
        change();
      } else this.run(change);
    });
  }

  /** Runs all, or those up to the given one. What they do themselves does not count as going on. */
  run(last?: () => void): void {
    if (this.isRunning) return;
    this.isRunning = true;
    try {
      for (const change of this.changes.keys()) {
        this.changes.delete(change);
        change();
        if (change === last) break;
      }
    } finally {
      this.isRunning = false;
    }
  }

  /** The person goes elsewhere, where nothing must come that was meant for the place before. */
  leavePlace(): void {
    const last = [...this.changes].findLast(([, isOfPlace]) => isOfPlace);
    if (last) this.run(last[0]);
  }

  /** Somebody no longer wants a change. */
  drop(change: () => void): void {
    this.changes.delete(change);
  }

  /** The document that they belong to is closed. */
  clear(): void {
    this.changes.clear();
  }
}
