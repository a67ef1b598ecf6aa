import type { CHistoryPoint } from '../CHistoryPoint.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { Rebase } from './rebase.ts';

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
    for (const { Data } of point.Items) {
      if (Data) this.changes.push({ change: Data, isOwn: true, step: point });
    }
    this.ends.set(point, this.changes.length);
  }

  /** What has been made since an own step, which may still be nobody's but ours; `unsent` are the own steps behind it. */
  since(point: CHistoryPoint, unsent: readonly CHistoryPoint[]): SharedChange[] {
    const end = this.ends.get(point);
    const own = unsent.flatMap((step) =>
      step.Items.flatMap(({ Data }) => (Data ? [{ change: Data, isOwn: true, step }] : [])),
    );
    return end === undefined ? own : [...this.changes.slice(end), ...own];
  }
}

/**
 * Leaves out own steps together with those that took them back: between them nothing has happened at their places, and
 * what is gone and back again has not moved. `takenBack` tells which step another one has reversed.
 */
export function withoutDetours(
  changes: readonly SharedChange[],
  takenBack: (step: CHistoryPoint) => CHistoryPoint | undefined,
): SharedChange[] {
  const left: { step: CHistoryPoint | undefined; changes: SharedChange[] }[] = [];
  for (const change of changes) {
    const last = left.at(-1);
    if (last && last.step === change.step) last.changes.push(change);
    else left.push({ step: change.step, changes: [change] });
  }
  for (let at = 0; at < left.length; at++) {
    const { step, changes: back } = left[at]!;
    const reversed = step && takenBack(step);
    const start = reversed ? left.findLastIndex((one, index) => index < at && one.step === reversed) : -1;
    if (start < 0) continue;
    const places = new Set([...left[start]!.changes, ...back].map(({ change }) => change.Class as object));
    const between = left.slice(start + 1, at);
    if (between.some((one) => one.changes.some(({ change }) => places.has(change.Class)))) continue;
    left.splice(at, 1);
    left.splice(start, 1);
    at -= 2;
  }
  return left.flatMap((one) => one.changes);
}

/** The changes that take a step back, as they were to be made straight after it. */
export const reverseOf = ({ Items }: CHistoryPoint): CChangesBase[] =>
  Items.toReversed().flatMap(({ Data }) => (Data?.CreateReverseChange() as CChangesBase | null | undefined) ?? []);

/** Takes a step back although others have gone on since: what has lost its place stays out. Answers what it has made. */
export function makeReverse(
  point: CHistoryPoint,
  since: readonly SharedChange[],
): { changes: CChangesBase[]; formerHolders: Set<object> } {
  const reverse = new Rebase(reverseOf(point), true);
  for (const { change, isOwn } of since) reverse.pass(change, isOwn);
  return { changes: reverse.make().flat(), formerHolders: reverse.formerHolders };
}
