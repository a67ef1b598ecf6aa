import type { CHistoryPoint } from '../CHistoryPoint.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { CChangesTableIdDescription, type ToldHome } from '../changes/CChangesTableId.ts';
import { changesIn } from './historySteps.ts';

/** A change that everybody has, in the order in which all have made it. */
export interface SharedChange {
  readonly change: CChangesBase;
  readonly isOwn: boolean;
  /** Who has made it, of the others. */
  readonly member?: string;
  /** The own step that it belongs to. */
  readonly step?: CHistoryPoint;
}

/** A step that changes something, or takes another one back. */
export class SharedStep {
  changes: readonly CChangesBase[] = [];
  /** What was done at first, and has been taken back and brought back since. */
  readonly first: SharedStep;
  /** Where it leads back to an earlier moment: the first step since. */
  start: SharedStep | null = null;
  /** What its author tells of where its letters were written. */
  homes: readonly ToldHome[] = [];

  constructor(
    readonly author: string,
    /** The step that it takes back, or brings back. */
    readonly of: SharedStep | null,
  ) {
    this.first = of?.first ?? this;
  }

  /** Of a step that has come to nothing on top of others', nobody else hears. */
  get isTold(): boolean {
    return this.changes.length > 0 || this.of?.isTold === true;
  }
}

/** What everybody who has the document open has changed since they share it. */
export class CoHistory {
  readonly changes: SharedChange[] = [];
  readonly steps: SharedStep[] = [];
  /** How many changes there were when an own step had joined them. */
  private readonly ends = new WeakMap<CHistoryPoint, number>();

  addForeign(change: CChangesBase, member: string): void {
    this.changes.push({ change, isOwn: false, member });
    if (change instanceof CChangesTableIdDescription) this.beginForeign(change, member);
    else this.foreign.push(change);
  }
  private foreign: CChangesBase[] = [];
  private beginForeign({ DeletedIndex, StartPoint, Homes }: CChangesTableIdDescription, member: string): void {
    const before = (distance: number | null): SharedStep | null =>
      this.steps[this.steps.length - (distance || 0)] ?? null;
    const of = before(DeletedIndex);
    // Nobody takes back what others did.
    const step = new SharedStep(member, of?.author === member ? of : null);
    if (step.of) step.start = before(StartPoint);
    step.homes = Homes;
    this.foreign = [];
    step.changes = this.foreign;
    this.steps.push(step);
  }

  /** An own step has been accepted. */
  addOwn(point: CHistoryPoint, step: SharedStep | undefined): void {
    for (const one of sharedBy(point)) this.changes.push(one);
    this.ends.set(point, this.changes.length);
    if (step) this.steps.push(step);
  }

  /** How many changes there were when an own step was made that others' had to go under. */
  private readonly starts = new WeakMap<CHistoryPoint, number>();
  /** Others' changes are about to go under own steps. */
  goUnder(points: readonly CHistoryPoint[]): void {
    for (const point of points) if (!this.starts.has(point)) this.starts.set(point, this.changes.length);
  }

  /**
   * All changes from some time before an own step on; the `unsent` ones nobody else has yet. Those that went under the step are
   * among them, however many there are: they may have put elsewhere what it has taken.
   */
  around(point: CHistoryPoint, unsent: readonly SharedChange[]): SharedChange[] {
    const end = this.ends.get(point) ?? this.changes.length;
    const start = Math.min(this.starts.get(point) ?? end, end - point.Items.length);
    return [...this.changes.slice(Math.max(0, start - before)), ...unsent];
  }
}

/** An own step, or what has become of it. */
export const sharedBy = (step: CHistoryPoint, changes = changesIn(step)): SharedChange[] =>
  changes.map((change) => ({ change, isOwn: true, step }));

/** What was deleted this many changes before a step may still come back next to what the step has deleted. */
const before = 1000;
