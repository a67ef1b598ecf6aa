import { createPoint, type HistoryPoint } from '../history/SpreadsheetHistory.ts';
import { SharedStep } from './SharedStep.ts';

/** All steps that the workbook has: those that everybody has, and behind them the own ones that nobody else has yet. */
export class MadeSteps {
  /** In the order in which all have made them. */
  readonly shared: SharedStep[] = [];
  private readonly byId = new Map<string, SharedStep>();
  private readonly own = new WeakMap<HistoryPoint, SharedStep>();
  private ownCount = 0;

  constructor(
    private readonly member: () => string,
    private readonly unsent: () => readonly HistoryPoint[],
  ) {}

  find(id: string): SharedStep | undefined {
    return this.byId.get(id);
  }
  share(step: SharedStep): void {
    this.shared.push(step);
    this.byId.set(step.id, step);
  }
  /** Takes the steps from a place on away again. */
  removeFrom(place: number): SharedStep[] {
    const removed = this.shared.splice(place);
    for (const { id } of removed) this.byId.delete(id);
    return removed;
  }

  /** Own steps get numbers behind those that are known. */
  noteNumber(id: number): void {
    this.ownCount = Math.max(this.ownCount, id);
  }
  addOwn(point: HistoryPoint, of: SharedStep | null = null, isRedo = false): SharedStep {
    const step = new SharedStep(this.member(), ++this.ownCount, point, of, isRedo);
    this.own.set(point, step);
    return step;
  }
  stepOf(point: HistoryPoint): SharedStep {
    return this.own.get(point) ?? this.addOwn(point);
  }
  knownOf(point: HistoryPoint): SharedStep | undefined {
    return this.own.get(point);
  }
  /** What the person had done under an earlier name: others don't have it yet. What is known of these steps stays so. */
  takeOver(steps: readonly SharedStep[]): HistoryPoint[] {
    return steps.map((step) => {
      const point = createPoint(0, step.point.Items);
      this.own.set(point, Object.assign(step, { author: this.member(), number: ++this.ownCount, point }));
      return point;
    });
  }

  /** What has been made: by all, and then by who works here, up to a step. */
  until(end?: SharedStep): SharedStep[] {
    const own = this.unsent().map((one) => this.stepOf(one));
    return [...this.shared, ...(end ? own.slice(0, own.indexOf(end)) : own)];
  }

  /** Own steps that stand, and that nobody else has yet. */
  get standing(): HistoryPoint[] {
    const unsent = this.unsent();
    const last = new Map(unsent.map((point) => [this.stepOf(point).first, point]));
    return unsent.filter((point) => {
      const { first, of, isRedo } = this.stepOf(point);
      return last.get(first) === point && (!of || isRedo);
    });
  }
}
