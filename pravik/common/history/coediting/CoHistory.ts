import type { CHistoryPoint } from '../CHistoryPoint.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import type { ContentChange } from './CContentChanges.ts';
import { type MovedRow, Rebase } from './rebase.ts';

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
  /** What had to follow so that the document was whole once a step had been taken back. */
  readonly mended = new WeakSet<CChangesBase>();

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

/** What one own step has changed, or others without a step of the own between. */
interface SharedStep {
  readonly step: CHistoryPoint | undefined;
  readonly changes: SharedChange[];
  /** How many of them, at the end, only made the document whole. */
  mended: number;
}
type TakenBack = (step: CHistoryPoint) => CHistoryPoint | undefined;

function stepsOf(changes: readonly SharedChange[], mended: WeakSet<CChangesBase>): SharedStep[] {
  const steps: SharedStep[] = [];
  for (const one of changes) {
    if (!steps.length || steps.at(-1)!.step !== one.step) steps.push({ step: one.step, changes: [], mended: 0 });
    const last = steps.at(-1)!;
    last.changes.push(one);
    if (mended.has(one.change)) last.mended++;
  }
  return steps;
}

const countOf = (changes: readonly SharedChange[]): number =>
  changes.reduce(
    (sum, { change }) =>
      sum + (change.IsContentChange() ? (change as unknown as ContentChange).ConvertToSimpleActions().length : 0),
    0,
  );

const withoutMended = ({ changes, mended }: SharedStep): SharedChange[] => changes.slice(0, changes.length - mended);

/** Own steps with those that have reversed them: both together have changed nothing. */
function findDetours(steps: readonly SharedStep[], takenBack: TakenBack): Map<SharedStep, SharedStep> {
  const detours = new Map<SharedStep, SharedStep>();
  const standing: SharedStep[] = [];
  for (const one of steps) {
    if (!one.step) continue;
    // Mostly the last one, but who has to give way loses an earlier step.
    const taken = takenBack(one.step);
    const at = standing.findLastIndex(({ step }) => step === taken);
    // What others have made of its place may have kept a part of the step from being reversed.
    if (at >= 0 && countOf(standing[at]!.changes) === countOf(withoutMended(one)))
      detours.set(standing.splice(at, 1)[0]!, one);
    else standing.push(one);
  }
  return detours;
}

const reversed = (changes: readonly CChangesBase[]): CChangesBase[] =>
  changes.toReversed().flatMap((change) => (change.CreateReverseChange() as CChangesBase | null | undefined) ?? []);

/** The changes that take a step back, as they were to be made straight after it. */
export const reverseOf = ({ Items }: CHistoryPoint): CChangesBase[] =>
  reversed(Items.flatMap(({ Data }) => Data ?? []));

/**
 * Takes a step back although others have gone on since: what has lost its place stays out. Answers what it has made.
 * `takenBack` tells which step another one has reversed.
 */
export function makeReverse(
  point: CHistoryPoint,
  since: readonly SharedChange[],
  takenBack: TakenBack,
  mended: WeakSet<CChangesBase>,
): { changes: CChangesBase[] } & Pick<Rebase, 'formerHolders' | 'looks'> {
  const reverse = new Rebase(reverseOf(point), true);
  const steps = stepsOf(since, mended);
  const detours = findDetours(steps, takenBack);
  const open = new Map<SharedStep, MovedRow>();
  for (const step of steps) {
    const changes = step.changes.map(({ change }) => change);
    const end = detours.get(step);
    if (end) {
      open.set(end, reverse.beginDetour(reversed(changes)));
      continue;
    }
    const detour = open.get(step);
    const back = detour ? changes.length - step.mended : 0;
    if (detour) reverse.endDetour(detour, changes.slice(0, back));
    for (const { change, isOwn } of step.changes.slice(back)) reverse.pass(change, isOwn);
  }
  return { changes: reverse.make().flat(), formerHolders: reverse.formerHolders, looks: reverse.looks };
}
