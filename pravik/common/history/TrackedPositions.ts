import type { CChangesBase } from './changes/CChangesBase.ts';
import type { CChangesContentBase } from './changes/CChangesContentBase.ts';

/** A step on the way from a topmost container down to a place. The last one may stand between two items. */
export interface TrackedStep {
  readonly Class: object;
  readonly Position: number;
  /** What stood there is gone. */
  readonly Deleted?: boolean;
}
export type TrackedPosition = TrackedStep[];

/** What lay behind the cut of a run, by its distance from the cut. */
interface CutPlace {
  readonly position: TrackedPosition;
  readonly offset: number;
}

/** Places that somebody returns to later: they follow what is added before them and removed, also by undo and redo. */
export class TrackedPositions {
  private readonly positions = new Set<TrackedPosition>();
  private cut: CutPlace[] = [];

  Add(position: TrackedPosition): void {
    this.positions.add(position);
  }
  Remove(position: TrackedPosition): void {
    this.positions.delete(position);
  }
  get isUsed(): boolean {
    return this.positions.size > 0;
  }

  /** Items are added to a container, or removed from it. */
  follow(change: CChangesBase): void {
    if (!this.isUsed || !change.IsContentChange()) return;
    const { Class, Add, Pos, Items, UseArray, PosArray } = change as unknown as CChangesContentBase<object, object>;
    const count = UseArray ? 1 : Items.length;
    for (const position of UseArray ? PosArray : [Pos])
      if (Add) this.OnAdd(Class, position, count);
      else this.OnRemove(Class, position, count);
  }

  private isOfOthers = false;
  /**
   * What others add at a place goes behind it: else the words of two who type there would be torn. What a person adds
   * goes before the place.
   */
  whileOthersAdd<Result>(run: () => Result): Result {
    this.isOfOthers = true;
    try {
      return run();
    } finally {
      this.isOfOthers = false;
    }
  }

  OnAdd(container: object, at: number, count = 1): void {
    this.move(container, (step, isLast) => {
      const isBehind = step.Position > at || (step.Position === at && !(isLast && this.isOfOthers));
      return isBehind ? { ...step, Position: step.Position + count } : step;
    });
  }

  OnRemove(container: object, at: number, count = 1): void {
    this.move(container, (step, isLast) => {
      if (step.Position >= at + count) return { ...step, Position: step.Position - count };
      if (step.Position < at) return step;
      return isLast ? { ...step, Position: at } : { ...step, Position: at, Deleted: true };
    });
  }

  private move(container: object, next: (step: TrackedStep, isLast: boolean) => TrackedStep): void {
    for (const position of this.positions) {
      const at = position.findIndex(({ Class }) => Class === container);
      if (at >= 0) position[at] = next(position[at]!, at === position.length - 1);
    }
  }

  // A run is cut in two: what lies behind the cut goes along into the new one

  OnStart_SplitRun(run: object, cut: number, isWithCut = false): void {
    if (!this.isUsed) return;
    this.cut = [];
    for (const position of this.positions) {
      const last = position.at(-1);
      if (last?.Class !== run || last.Position < cut || (last.Position === cut && !isWithCut)) continue;
      position.pop();
      this.cut.push({ position, offset: last.Position - cut });
    }
  }
  OnEnd_SplitRun(run: object, start = 0): void {
    for (const { position, offset } of this.cut) position.push({ Class: run, Position: start + offset });
    this.cut = [];
  }
}
