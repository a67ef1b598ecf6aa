import type { CChangesBase } from './changes/CChangesBase.ts';
import type { CChangesContentBase } from './changes/CChangesContentBase.ts';
import { holdersOf, isHeld, isLine, runsIn } from './coediting/containers.ts';
import { latestIn } from './coediting/returnedLetters.ts';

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

/** Letters on one side of a place, with the runs that they are in: the nearest run first. */
type LettersBeside = readonly (readonly [run: object, letters: readonly object[]])[];

/** All letters of the line that a run is in, before and behind a place in that run. */
function lettersAround(run: Run, place: number): Record<'before' | 'behind', LettersBeside> {
  const line = [...holdersOf(run)].find(isLine);
  // Who is beside an equation doesn't go into it.
  const isOpen = (one: object): boolean => one === run || !(one as { IsMathRun?(): boolean }).IsMathRun?.();
  const runs = [...runsIn(line ?? run)].filter(([one]) => isOpen(one));
  const at = runs.findIndex(([one]) => one === run);
  const letters = runs[at]?.[1] ?? [];
  return {
    before: [[run, letters.slice(0, place)], ...runs.slice(0, Math.max(0, at)).reverse()],
    behind: [[run, letters.slice(place)], ...runs.slice(at + 1)],
  };
}

type HeldLetter = readonly [letter: object, run: object];
function* nearestFirst(beside: LettersBeside, isBefore: boolean): Generator<HeldLetter> {
  for (const [run, letters] of beside)
    for (let at = 0; at < letters.length; at++) yield [letters[isBefore ? letters.length - 1 - at : at]!, run];
}
const nearest = (beside: LettersBeside, isBefore: boolean): HeldLetter | undefined =>
  nearestFirst(beside, isBefore).next().value ?? undefined;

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
    this.beforeTrial?.set(position, [...position]);
  }
  Remove(position: TrackedPosition): void {
    this.positions.delete(position);
  }
  get isUsed(): boolean {
    return this.positions.size > 0 && !this.isFollowed;
  }

  private beforeTrial: Map<TrackedPosition, TrackedPosition> | null = null;
  /** Until the answer is called, all that is done is taken back: places are then where they are now, new ones where they began. */
  startTrial(): () => void {
    const before = new Map(Array.from(this.positions.keys(), (position) => [position, [...position]]));
    this.beforeTrial = before;
    return () => {
      this.beforeTrial = null;
      for (const [position, steps] of before) position.splice(0, position.length, ...steps);
    };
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
      return isRun(Class) ? { position, Class, place: Position, side, ...lettersAround(Class, Position) } : [];
    });
    return (changes) => {
      if (!held.length) return;
      /** To where letters have come. */
      const homes = new Map<object, object>();
      for (const change of changes)
        if (change.IsContentChange() && change.IsAdd())
          for (const item of (change as unknown as CChangesContentBase<object, object>).Items)
            homes.set(item, change.Class);
      const latest = latestIn(changes);
      const find = (one: HeldLetter | undefined, distance: number): TrackedStep | null => {
        if (!one) return null;
        const letter = latest.get(one[0]) ?? one[0];
        const Class = homes.get(letter) ?? one[1];
        const at = isRun(Class) ? Class.Content.indexOf(letter) : -1;
        return at < 0 || ![...holdersOf(Class)].every(isHeld) ? null : { Class, Position: at + distance };
      };
      const findNearest = (beside: LettersBeside, isBefore: boolean): TrackedStep | null => {
        for (const one of nearestFirst(beside, isBefore)) {
          const found = find(one, isBefore ? 1 : 0);
          if (found) return found;
        }
        return null;
      };
      for (const { position, Class, place, side, before, behind } of held) {
        const next = nearest(behind, false);
        const isThere = isHeld(Class);
        // What others add at the beginning of a run goes behind the place, too.
        const isFirst = place === 0 && isThere && (next?.[1] !== Class || (homes.get(next[0]) ?? Class) === Class);
        const now =
          (side === 'start' && find(next, 0)) ||
          (place > 0 && find(nearest(before, true), 1)) ||
          (isFirst && { Class, Position: 0 }) ||
          find(next, 0) ||
          // Others may have taken away the letters on both sides, or all of a run.
          findNearest(before, true) ||
          findNearest(behind, false);
        if (now) position.splice(-1, 1, now);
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
