import type { CChangesBase } from './changes/CChangesBase.ts';
import type { CChangesContentBase } from './changes/CChangesContentBase.ts';
import { contentOf, holderOf, isHeld } from './coediting/containers.ts';
import { returnedIn } from './coediting/returnedLetters.ts';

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

interface Run {
  readonly Content: readonly object[];
}
const isRun = (container: object | undefined): container is Run =>
  (container as { IsRun?(): boolean } | undefined)?.IsRun?.() === true;

/** The run that ends with letters before another one in its line. */
function runBefore(run: object): Run | undefined {
  const line = contentOf(holderOf(run) ?? run);
  return line
    .slice(0, Math.max(0, line.indexOf(run)))
    .filter(isRun)
    .findLast(({ Content }) => Content.length > 0);
}

/**
 * What is added exactly at a place goes before it where something selected begins there, and behind it where something is to
 * be put there later. Else it depends on who adds it.
 */
export type PlaceSide = 'start' | 'held' | 'usual';

/** Places that somebody returns to later: they follow what is added before them and removed, also by undo and redo. */
export class TrackedPositions {
  private readonly positions = new Map<TrackedPosition, PlaceSide>();
  private cut: CutPlace[] = [];

  Add(position: TrackedPosition, side: PlaceSide = 'usual'): void {
    this.positions.set(position, side);
  }
  Remove(position: TrackedPosition): void {
    this.positions.delete(position);
  }
  get isUsed(): boolean {
    return this.positions.size > 0 && !this.isFollowed;
  }

  private isFollowed = false;
  /** Makes a change that they have followed already. */
  makeFollowed(change: CChangesBase): void {
    this.isFollowed = true;
    try {
      change.Redo();
    } finally {
      this.isFollowed = false;
    }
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
    this.move(container, (step, isLast, side) => {
      const isBefore = isLast && (side === 'held' || (side === 'usual' && this.isOfOthers));
      const isBehind = step.Position > at || (step.Position === at && !isBefore);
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

  private move(container: object, next: (step: TrackedStep, isLast: boolean, side: PlaceSide) => TrackedStep): void {
    for (const [position, side] of this.positions) {
      const at = position.findIndex(({ Class }) => Class === container);
      if (at >= 0) position[at] = next(position[at]!, at === position.length - 1, side);
    }
  }

  /**
   * Before own steps are taken back for a moment, to be made again on top of others'. With the changes of all that, places
   * are then next to the letters that they are next to now, wherever these stand.
   */
  holdLetters(): (changes: readonly CChangesBase[]) => void {
    const held = [...this.positions].flatMap(([position, side]) => {
      const { Class, Position = 0 } = position.at(-1) ?? {};
      if (!isRun(Class)) return [];
      const [before, behind] = [Class.Content[Position - 1], Class.Content[Position]];
      const upper = before ? undefined : runBefore(Class);
      return [{ position, Class, before, behind, isStart: side === 'start', upper, last: upper?.Content.at(-1) }];
    });
    return (changes) => {
      if (!held.length) return;
      const homes = new Map<object | undefined, object>(
        held.flatMap(({ Class, before, behind, upper = Class, last }) => [
          [last, upper],
          [before, Class],
          [behind, Class],
        ]),
      );
      const returned = [...returnedIn(changes)];
      const returning = new Set(returned.map(([, now]) => now));
      for (const change of changes) {
        if (!change.IsContentChange() || !change.IsAdd()) continue;
        for (const item of (change as unknown as CChangesContentBase<object, object>).Items)
          if (homes.has(item) || returning.has(item)) homes.set(item, change.Class);
      }
      const find = (held: object | undefined, distance: number): TrackedStep | null => {
        let letter = held;
        for (const [former, now] of returned) if (former === letter) letter = now;
        const Class = letter && homes.get(letter);
        const at = isRun(Class) ? Class.Content.indexOf(letter!) : -1;
        return at < 0 ? null : { Class: Class!, Position: at + distance };
      };
      for (const { position, Class, before, behind, isStart, last } of held) {
        const isElsewhere = position.at(-1)?.Class !== Class;
        // What others add at the beginning of a run goes behind the place, too.
        const isFirst = !before && isHeld(Class) && (!behind || homes.get(behind) === Class);
        const place =
          (isStart && find(behind, 0)) ||
          find(before, 1) ||
          (isFirst && { Class, Position: 0 }) ||
          ((isElsewhere || homes.get(behind) === Class) && find(behind, 0)) ||
          // Others may have taken away all of a run, as the end of a line, or the last letter of one that ends here.
          (!isHeld(Class) && find(last, 1)) ||
          (isElsewhere && !behind && isHeld(Class) && { Class, Position: Class.Content.length });
        if (place) position.splice(-1, 1, place);
      }
    };
  }

  // A run is cut in two: what lies behind the cut goes along into the new one

  OnStart_SplitRun(run: object, cut: number, isWithCut = false): void {
    if (!this.isUsed) return;
    this.cut = [];
    for (const position of this.positions.keys()) {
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
