import type { CHistoryPoint } from '../CHistoryPoint.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';

/** A change that everybody has, in the order in which all have made it. */
export interface SharedChange {
  readonly change: CChangesBase;
  readonly isOwn: boolean;
  /** Who has made it, of the others. */
  readonly member?: string;
  /** The own step that it belongs to. */
  readonly step?: CHistoryPoint;
}

/** What everybody who has the document open has changed since they share it. */
export class CoHistory {
  readonly changes: SharedChange[] = [];
  /** How many changes there were when an own step had joined them. */
  private readonly ends = new WeakMap<CHistoryPoint, number>();

  addForeign(change: CChangesBase, member: string): void {
    this.changes.push({ change, isOwn: false, member });
  }

  /** An own step has been accepted. */
  addOwn(point: CHistoryPoint): void {
    for (const one of sharedBy(point)) this.changes.push(one);
    this.ends.set(point, this.changes.length);
  }

  /** All changes from some time before an own step on; the `unsent` ones nobody else has yet. */
  around(point: CHistoryPoint, unsent: readonly SharedChange[]): SharedChange[] {
    const end = this.ends.get(point) ?? this.changes.length;
    return [...this.changes.slice(Math.max(0, end - point.Items.length - before)), ...unsent];
  }
}

const changesIn = ({ Items }: CHistoryPoint): CChangesBase[] => Items.flatMap(({ Data }) => Data ?? []);

/** An own step, or what has become of it. */
export const sharedBy = (step: CHistoryPoint, changes = changesIn(step)): SharedChange[] =>
  changes.map((change) => ({ change, isOwn: true, step }));

/** What was deleted this many changes before a step may still come back next to what the step has deleted. */
const before = 1000;
