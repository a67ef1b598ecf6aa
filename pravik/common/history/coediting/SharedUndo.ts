import { historydescription_Collaborative_Reversal } from '../../base/codes/historyDescriptions.ts';
import type { CHistory } from '../CHistory.ts';
import type { CHistoryPoint } from '../CHistoryPoint.ts';
import type { CChangesBase } from '../changes/CChangesBase.ts';
import { CChangesBaseProperty } from '../changes/CChangesBaseProperty.ts';
import { CChangesTableIdAdd } from '../changes/CChangesTableId.ts';
import { ExecuteNoHistory } from '../ExecuteNoHistory.ts';
import { commentsChanged, haveAdded } from './answeredComments.ts';
import type { ContentChange } from './CContentChanges.ts';
import { type CoHistory, type SharedChange, type SharedStep, sharedBy } from './CoHistory.ts';
import { asCut, formerHoldersIn } from './containers.ts';
import { changesIn, itemOf, madeIn, stepWith } from './historySteps.ts';
import { LetterLooks } from './LetterLooks.ts';
import { holdWritten, type TextMove } from './MergedText.ts';
import type { OwnSteps, OwnWork } from './OwnSteps.ts';
import { areOfComments } from './onlyComments.ts';
import { Reversal, wholeIn } from './Reversal.ts';
import type { WayBack } from './rebase.ts';
import type { SharedDocument } from './SharedDocument.ts';
import { withoutCuts } from './SharedLocks.ts';
import { isOther } from './soundChanges.ts';
import { wayBack } from './wayBack.ts';

/** Among so many steps the moment is sought to which an undo may lead back. */
const longestWay = 1000;

/**
 * What has made new things in a step, with their look, where later steps go on with these: somebody may have written in a run
 * that was parted to make the step whole.
 */
function newNeededBy(later: readonly CChangesBase[], changes: readonly CChangesBase[]): ReadonlySet<CChangesBase> {
  const fresh = madeIn(changes);
  const isNeeded =
    fresh.size > 0 &&
    later.some((change) => {
      const { Items = [] } = change as Partial<ContentChange>;
      return fresh.has(change.GetClass() as object) || Items.some((item) => fresh.has(item));
    });
  const isOfNew = (change: CChangesBase): boolean =>
    change instanceof CChangesTableIdAdd || (fresh.has(change.Class) && !change.IsContentChange() && !asCut(change));
  return new Set(isNeeded ? changes.filter(isOfNew) : []);
}

/** The steps that were taken back, beside one, with what has taken them back. */
function takenBackIn(made: readonly SharedStep[], { first }: SharedStep): readonly SharedStep[] {
  const steps = made.slice(-longestWay);
  const standing = new Set([first]);
  for (const one of steps) if (one.first !== first && !standing.delete(one.first)) standing.add(one.first);
  return steps.filter((one) => !standing.has(one.first));
}

interface UndoHost extends OwnWork {
  /** Makes whole what the last step has touched. Answers what that took. */
  mend(
    changes: readonly CChangesBase[],
    formerHolders: ReadonlySet<object>,
    mendLetters: () => void,
    findWrong: (made: readonly CChangesBase[]) => Iterable<TextMove>,
  ): readonly CChangesBase[];
  /** Nothing is left of a step, for others have gone on from there. */
  tellNothingSince(step: SharedStep, made: readonly SharedStep[]): void;
}

/** Undo. Others may have gone on since: a step is taken back by a new one, which everybody gets. */
export class SharedUndo {
  constructor(
    private readonly history: CHistory,
    private readonly document: SharedDocument,
    private readonly CoHistory: CoHistory,
    private readonly steps: OwnSteps,
    private readonly host: UndoHost,
  ) {}

  /** Takes back the last own step, or brings back the last that was taken back. Answers the changes. */
  reverse(isRedo: boolean): CChangesBase[] | null {
    this.history.CheckUnionLastPoints();
    const changes: CChangesBase[] = [];
    const made = this.steps.madeUntil();
    const first = this.steps.findNext(isRedo);
    for (let step = first; step; ) {
      changes.push(...this.reverseStep(step, isRedo));
      const next = this.steps.findNext(isRedo);
      if (changes.length && !this.steps.isGoingOn(isRedo ? next : step)) return changes;
      step = next;
    }
    if (changes.length) return changes;
    if (first) this.host.tellNothingSince(this.steps.stepOf(first), made);
    return null;
  }

  /** Makes steps again that these have taken back. Answers the changes. */
  bringBack(reversals: readonly CHistoryPoint[]): CChangesBase[] {
    const made = this.steps.madeUntil();
    const changes = reversals.flatMap((step) => this.reverseStep(step, true));
    if (reversals.length && !changes.length) this.host.tellNothingSince(this.steps.stepOf(reversals[0]!), made);
    return changes;
  }

  /** For steps that were taken back, the letters that had their looks. */
  private readonly looked = new WeakMap<CHistoryPoint, LetterLooks>();

  reverseStep(point: CHistoryPoint, isRedo: boolean): CChangesBase[] {
    const { history } = this;
    const { Points } = history;
    history.WriteNewObjects();
    const all = this.CoHistory.around(
      point,
      this.host.unsent().flatMap((one) => sharedBy(one)),
    );
    const step = stepWith([], history.Document?.GetSelectionState());
    step.Description = historydescription_Collaborative_Reversal;
    const own = all.findLastIndex((one) => one.step === point);
    const isAlone = !this.steps.isMoved(point) && all.slice(own + 1).every(({ isOwn }) => isOwn);
    const state = isAlone ? null : history.Document?.SaveDocumentState?.();
    if (isAlone) history.Document?.RemoveSelection(true);
    this.steps.reversals.set(step, { of: point, isRedo });
    const made = this.steps.madeUntil();
    const run = <Made>(takeBack: () => Made): Made =>
      history.private_WhileUndoing(() => ExecuteNoHistory(takeBack, null, [], true));
    const formerHolders = new Set<object>();
    const changed = this.wholeStep(point);
    const isReversal = ({ step: one }: SharedChange): boolean => one !== undefined && this.steps.reversals.has(one);
    const since = all.slice(own + 1).flatMap((one) => (isReversal(one) ? [] : one.change));
    const isMending = (change: CChangesBase): boolean => this.steps.mending.has(change);
    const looked = isRedo ? this.looked.get(point) : new LetterLooks();
    // A run that was cut off from another one only began with the look of that.
    if (!isRedo) for (const change of withoutCuts(changed)) looked!.note(change);
    if (looked) this.looked.set(step, looked);
    const findWrong = holdWritten(changed, isMending, since, all, (line) => this.document.holds(line));
    const others = all.slice(own + 1).flatMap(({ change, isOwn }) => (isOwn ? [] : change));
    const mended = changed.filter(isMending);
    const isApart = this.steps.isMoved(point) || mended.length > 0 || others.length > 0;
    const nameCells = isApart ? this.document.holdFormulasWithout(changed, mended, others) : null;
    const ledBack = run(() => this.leadBack(step, made, formerHolders));
    // A comment that others have answered stays.
    const isAnswered =
      !isRedo &&
      areOfComments(changed, this.document.IsDocumentEditor()) &&
      haveAdded(changed, commentsChanged(others));
    const reversal = ledBack
      ? null
      : new Reversal(
          isAnswered ? [] : changed,
          all,
          isRedo,
          takenBackIn(made, this.steps.stepOf(point)),
          this.steps.mending,
        );
    const changes = ledBack ?? run(() => reversal!.make());
    step.Items = changes.map((change) => itemOf(history, change));
    Points.push(step);
    history.Index = Points.length - 1;
    // The step may have held what made others' changes whole. A moment when all was so stays as it was.
    const { start } = this.steps.stepOf(step);
    if (!start || !this.steps.isWholeBetween(made[made.indexOf(start) - 1], start)) {
      const giveLooksBack = (): void => {
        if (reversal?.looks.size) this.document.giveLooksBack(changes, reversal.looks);
        if (isRedo && reversal) looked?.giveAgain();
      };
      for (const holder of reversal?.formerHolders ?? []) formerHolders.add(holder);
      changes.push(...this.host.mend(changes, formerHolders, giveLooksBack, findWrong));
    }
    if (nameCells) changes.push(...this.host.mend([], formerHolders, nameCells, () => []));
    if (state) history.Document?.LoadDocumentState?.(state);
    else history.private_RestoreState(point.State);
    return changes;
  }

  /** What was made of drawings while a step stood, so that all was whole with it, and has gone with it since. */
  private readonly mendedInVain = new WeakSet<CChangesBase>();
  /** What a step has changed, and what later ones have made of the same drawings to keep them whole with it. */
  private wholeStep(point: CHistoryPoint): CChangesBase[] {
    const changed = changesIn(point).filter((change) => !this.mendedInVain.has(change));
    const unsent = this.host.unsent();
    const later = unsent.includes(point) ? unsent.slice(unsent.indexOf(point) + 1) : [];
    const touched = new Set(changed.map((change) => change.GetClass()));
    const mended = later
      .flatMap(changesIn)
      .filter((change) => change instanceof CChangesBaseProperty && touched.has(change.GetClass()))
      .filter(
        (change) => isOther(change.Class as object) && this.steps.mending.has(change) && !this.mendedInVain.has(change),
      );
    for (const change of mended) this.mendedInVain.add(change);
    return [...changed, ...mended];
  }

  /**
   * Takes back what a step does by leading to the moment when all was as it has to be then. Answers what that took; null
   * where there was no such moment.
   */
  private leadBack(
    point: CHistoryPoint,
    made: readonly SharedStep[],
    formerHolders: Set<object>,
  ): CChangesBase[] | null {
    const step = this.steps.stepOf(point);
    const way = wayBack(made.slice(-longestWay), step.of!, ({ start }) => start);
    if (!way?.steps.every(({ step: { changes } }) => this.host.isAllowed(changes))) return null;
    step.start = way.start;
    return way.steps.flatMap(({ step: { changes }, isBack }) => {
      const whole = wholeIn(changes);
      return (isBack ? changes.toReversed() : changes).flatMap((change) => {
        if (change instanceof CChangesBaseProperty && whole.has(change.Class)) return [];
        const back = change.CreateReverseChange();
        const made = isBack ? back : back && change.Copy();
        if (!made) return [];
        for (const holder of formerHoldersIn(made)) formerHolders.add(holder);
        made.Redo();
        return made;
      });
    });
  }

  /** Where own steps that nobody has yet have led back to the moment before others of them. */
  waysBackIn(steps: readonly CHistoryPoint[]): WayBack[] {
    const starts = new Map<SharedStep, number>();
    let count = 0;
    return steps.flatMap((point) => {
      const step = this.steps.stepOf(point);
      const first = count;
      starts.set(step, first);
      count += changesIn(point).length;
      const start = step.start && starts.get(step.start);
      return typeof start === 'number' && count > first ? { start, first, end: count } : [];
    });
  }

  /**
   * Others have made something before these steps. One that takes back another one leads to the earlier moment when all was as it
   * has to be then. Where there was none, it does the same with what has become of the other one.
   */
  remake(
    steps: readonly CHistoryPoint[],
    /** Nobody else has touched the same: then it rather stays as it is, with all that has made it whole. */
    isApart: boolean,
    formerHolders: Set<object>,
    /** Gets what others have brought back meanwhile, and the steps would take away. */
    staying: Set<object>,
  ): (index: number, made: CChangesBase[][]) => number {
    const starts = new Map<CHistoryPoint, number>();
    const isKept = new Set(isApart ? steps.map((step) => this.steps.stepOf(step)) : []);
    let count = 0;
    for (const step of steps) {
      const own = this.steps.stepOf(step);
      // It doesn't lead to a moment before that any more.
      if (own.start && !isKept.has(own.start)) own.start = null;
      starts.set(step, count);
      count += changesIn(step).length;
    }
    const now = (step: CHistoryPoint, made: CChangesBase[][]): CChangesBase[] => {
      const start = starts.get(step);
      return start === undefined ? changesIn(step) : made.slice(start, start + changesIn(step).length).flat();
    };
    return (index, made) => {
      const step = steps.find(
        (one) => starts.get(one) === index && this.steps.reversals.has(one) && changesIn(one).length > 0,
      );
      if (!step) return 0;
      const { length } = changesIn(step);
      const earlier = this.steps.madeUntil(step, (one) => now(one, made));
      let changes = this.leadBack(step, earlier, formerHolders);
      if (!changes && isApart) return 0;
      if (!changes) {
        const { of, isRedo } = this.steps.reversals.get(step)!;
        const before = steps.slice(0, steps.indexOf(step)).flatMap((one) => sharedBy(one, now(one, made)));
        const reversal = new Reversal(
          now(of, made),
          this.CoHistory.around(of, before),
          isRedo,
          takenBackIn(earlier, this.steps.stepOf(of)),
          this.steps.mending,
        );
        changes = reversal.make();
        for (const holder of reversal.formerHolders) formerHolders.add(holder);
        for (const item of reversal.staying) staying.add(item);
      }
      const stays = newNeededBy(steps.slice(steps.indexOf(step) + 1).flatMap(changesIn), changesIn(step));
      for (const change of stays) change.Redo();
      const rest = changesIn(step).map((change) => (stays.has(change) ? [change] : []));
      rest[0]!.unshift(...changes);
      made.push(...rest);
      return length;
    };
  }
}
