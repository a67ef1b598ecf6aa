import type { CHistory } from '../CHistory.ts';
import type { CHistoryPoint } from '../CHistoryPoint.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { type CoHistory, SharedStep } from './CoHistory.ts';
import { changesIn } from './historySteps.ts';

/** A step that took another one back, or brought it back. */
interface Reversed {
  readonly of: CHistoryPoint;
  readonly isRedo: boolean;
}

/** What the session knows of who works here. */
export interface OwnWork {
  member(): string;
  /** Steps that nobody else has yet. */
  unsent(): readonly CHistoryPoint[];
  isAllowed(changes: readonly CChangesBase[]): boolean;
}

/** The steps of who works here: what others hear of them, and which of them take back others. */
export class OwnSteps {
  readonly reversals = new WeakMap<CHistoryPoint, Reversed>();

  constructor(
    private readonly history: CHistory,
    private readonly CoHistory: CoHistory,
    private readonly work: OwnWork,
  ) {}

  private readonly shared = new WeakMap<CHistoryPoint, SharedStep>();
  stepOf(point: CHistoryPoint): SharedStep {
    let step = this.shared.get(point);
    if (!step) {
      const reversal = this.reversals.get(point);
      step = new SharedStep(this.work.member(), reversal ? this.stepOf(reversal.of) : null);
      this.shared.set(point, step);
    }
    return step;
  }
  /** The own steps of which others hear. */
  toldOf(points: readonly CHistoryPoint[], changesOf = changesIn): SharedStep[] {
    return points
      .map((point) => Object.assign(this.stepOf(point), { changes: changesOf(point) }))
      .filter(({ isTold }) => isTold);
  }
  /** What has been made: by all, and then by who works here, up to a step. */
  madeUntil(end?: CHistoryPoint, changesOf = changesIn): SharedStep[] {
    const unsent = this.work.unsent();
    const own = end ? unsent.slice(0, unsent.indexOf(end)) : unsent;
    return [...this.CoHistory.steps, ...this.toldOf(own, changesOf)];
  }

  /** Own steps that were put on top of others', each with something that is the same for all that were moved at once. */
  private readonly moves = new WeakMap<SharedStep, object>();
  move(points: readonly CHistoryPoint[]): void {
    const move = {};
    for (const point of points) this.moves.set(this.stepOf(point), move);
  }
  /** Whether what was selected before a step is another text now. */
  isMoved(point: CHistoryPoint): boolean {
    return this.moves.has(this.stepOf(point));
  }
  /** Whether all was whole between two steps. Those that are moved at once are only made so behind the last one. */
  isWholeBetween(step: SharedStep | undefined, next: SharedStep): boolean {
    const move = step && this.moves.get(step);
    return !move || move !== this.moves.get(next);
  }

  /** Changes that made steps whole: they are not what the person wanted. */
  readonly mending = new WeakSet<CChangesBase>();

  /** Steps with nothing but such changes. */
  readonly mendingSteps = new WeakSet<CHistoryPoint>();

  /** Steps that stand, and that nobody else has yet. Some were taken back before, and made again. */
  get standing(): CHistoryPoint[] {
    const { reversals } = this;
    const unsent = this.work.unsent();
    const reversed = new Set(unsent.map((step) => reversals.get(step)?.of));
    return unsent.filter((step) => reversals.get(step)?.isRedo !== false && !reversed.has(step));
  }
  /** What the person did, also where he has taken it back and made it again since. */
  kindOf(step: CHistoryPoint): number {
    return this.firstOf(step).Description;
  }

  /** Own steps that concerned what others have put elsewhere before: made again, they would have it there twice. */
  private readonly inVain = new WeakSet<CHistoryPoint>();
  leaveForGood(step: CHistoryPoint): void {
    this.inVain.add(this.firstOf(step));
  }
  isInVain(step: CHistoryPoint): boolean {
    return this.inVain.has(this.firstOf(step));
  }

  /** The own step that would be taken back next, or brought back. */
  findNext(isRedo: boolean): CHistoryPoint | null {
    const { Points, Index } = this.history;
    const settled = new Set<CHistoryPoint>();
    for (let at = Index; at >= 0; at--) {
      const point = Points[at]!;
      const reversal = this.reversals.get(point);
      // Of a step that others have undone, nothing was left to take back.
      if (settled.has(point) || !(reversal || point.Items.length)) continue;
      if (isRedo && this.mendingSteps.has(point)) continue;
      if (reversal && (reversal.isRedo === isRedo || this.isInVain(point))) settled.add(reversal.of);
      else return (!isRedo || reversal) && this.work.isAllowed(changesIn(point)) ? point : null;
    }
    return null;
  }

  /** Steps that go on with the one before them, as the letters of a word do. */
  private readonly goingOn = new WeakSet<object>();
  goOn(step: object): void {
    this.goingOn.add(step);
  }
  /** Whether a step, or the one that it took back or brought back, goes on with the one before it. */
  isGoingOn(step: CHistoryPoint | null): boolean {
    return step !== null && this.goingOn.has(this.firstOf(step));
  }
  private firstOf(step: CHistoryPoint): CHistoryPoint {
    let first = step;
    for (let reversal = this.reversals.get(first); reversal; reversal = this.reversals.get(first)) first = reversal.of;
    return first;
  }
}
