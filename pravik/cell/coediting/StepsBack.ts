import { stepsSince, type WayStep, wayBack } from '../../common/history/coediting/wayBack.ts';
import {
  Follows,
  isTold,
  type SpreadsheetHistory,
  type SpreadsheetHistoryItem,
} from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_GrownRows } from '../history/UndoRedoData.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { fateOfBelongings } from './belongingsChanges.ts';
import { isCellGone } from './ChangedPlaces.ts';
import type { ChangeMaker } from './ChangeMaker.ts';
import { type Change, changesOf, isBelongings, isBroken, isOfValue, type MoveForm } from './changes.ts';
import type { DrawingChanges } from './DrawingChanges.ts';
import { isOfFilter } from './filterChanges.ts';
import { FormerRows } from './formerSteps.ts';
import { hidesText, joinsCells, partsJoined } from './joinedCells.ts';
import { isLook, isSame, isSeen } from './looks.ts';
import { isOfCells, Moves, nameGivenBy } from './Moves.ts';
import { behindRowsOf } from './mergeTables.ts';
import { backOf, isBlockMove, isMover, MadeBefore, type MadeSince, madeBefore } from './placeAfter.ts';
import {
  areLinesMixed,
  areLinesParted,
  isMadeAnew,
  isNextGone,
  reverseStep,
  wereCellsElsewhere,
} from './reverseStep.ts';
import { isKnown, movesOf, SharedStep, standingOf, takesAway } from './SharedStep.ts';
import { g_oStepHeads } from './stepHeads.ts';
import { makeParts, partsOf } from './stepParts.ts';

/** So many steps are made anew at most when one goes from under them: nobody waits for more. */
const longestWay = 500;

/** Sheets that come and go, and cells that go from one to another, take more with them than their places. */
const isWithinSheet = (item: SpreadsheetHistoryItem): boolean =>
  !isTold(item) ||
  changesOf(item).every(({ nSheetId, oData }) => {
    const { target = nSheetId } = oData as Partial<MoveForm>;
    return oData instanceof MadeBefore || (nSheetId !== null && target === nSheetId);
  });

/**
 * Notes where cells are behind a way. What steps had added that were taken back on it and made again, on top of something else,
 * is the same as before.
 */
function noteWay(steps: readonly WayStep<SharedStep>[], items: readonly SpreadsheetHistoryItem[], moves: Moves): void {
  const parts = items.flatMap((item) => (isTold(item) ? changesOf(item) : []));
  const back = steps.flatMap(({ step, isBack }) => (isBack ? step : [])).toReversed();
  const again = steps.flatMap(({ step, isBack }) => (isBack ? [] : step));
  const since: MadeSince[] = [];
  const leave = (some: readonly SharedStep[]): void => {
    for (const one of some) since.push({ was: movesOf(one), is: [], of: one.first });
  };
  for (const step of again) {
    const at = back.findIndex(({ first }) => first === step.first);
    leave(back.splice(0, Math.max(0, at)));
    const [before] = at < 0 ? [] : back.splice(0, 1);
    since.push({ was: before ? movesOf(before) : [], is: movesOf(step), of: null });
  }
  leave(back);
  const movers = parts.filter(isMover);
  const isMadeBefore = movers.every(isOfCells) && since.some(({ was, is }) => was.length > 0 && is.length > 0);
  if (isMadeBefore) moves.note(madeBefore([], true, since, movers));
  // What belongs to cells may have other names.
  for (const change of parts)
    if (isMover(change) ? !isMadeBefore : isBelongings(change) || change.oData instanceof UndoRedoData_GrownRows)
      moves.note(change);
}

/** Takes steps back, or brings them back, though others may have gone on since. */
export class StepsBack {
  constructor(
    private readonly history: SpreadsheetHistory,
    private readonly workbook: Workbook,
    private readonly maker: ChangeMaker,
  ) {}

  private readonly ways = new WeakMap<readonly SpreadsheetHistoryItem[], SharedStep>();
  /** What was made anew when a step was taken out from under it. */
  private readonly again = new WeakMap<readonly SpreadsheetHistoryItem[], readonly SharedStep[]>();
  private readonly startOf = ({ point }: SharedStep): SharedStep | undefined => this.ways.get(point.Items);
  private readonly againOf = ({ point }: SharedStep): readonly SharedStep[] => this.again.get(point.Items) ?? [];
  /** Where taking a step back has left all as if nobody had made it: what has been made anew from there. */
  madeWithout(step: SharedStep, back: SharedStep): readonly SharedStep[] | null {
    return this.startOf(back) === step ? this.againOf(back) : null;
  }

  /** Whether taking a step back has led to a moment when it didn't stand. */
  isLedBack(back: SharedStep): boolean {
    return this.startOf(back) !== undefined;
  }

  /** Answers what it takes to take back a step that others may have gone on from. */
  takeBack(step: SharedStep, made: readonly SharedStep[], moves: Moves | null): SpreadsheetHistoryItem[] {
    const way = wayBack(made.filter(isKnown), step, this.startOf, this.againOf);
    if (way) {
      const items = way.steps.flatMap(({ step: { point, first }, isBack }) => {
        const replayed = this.maker.replay(point.Items, isBack, null);
        return first === step.first ? replayed : replayed.map((item) => ({ ...item, IsAsBefore: true }));
      });
      if (moves) noteWay(way.steps, items, moves);
      this.ways.set(items, way.start);
      return items;
    }
    const since = made.slice(made.indexOf(step) + 1);
    const later = standingOf(since);
    // No single change puts cells where they belong then.
    const isParted = areLinesParted(step, later);
    const isFormer = later.some(({ former }) => former.some(({ of }) => of === step.id));
    const isMixed = isFormer || areLinesMixed(step, later) || wereCellsElsewhere(since, later);
    const isNeeded = isParted || isMixed;
    const anew = isNeeded || isNextGone(step, later) ? this.takeOut(step, made, moves, isNeeded) : null;
    if (isParted || anew) return anew ?? [];
    let isWhole: boolean | null = true;
    const gone = { isCut: false };
    const items = this.history.RecordApart(() => {
      isWhole = reverseStep(
        this.workbook,
        step,
        later,
        (change, isFollowing = false) => {
          const { length } = this.history.LastItems;
          const isMade = this.maker.choose(change, moves, true);
          // What comes back to others' formulas is no choice of who takes the step back.
          if (isFollowing) for (const item of this.history.LastItems.slice(length)) item.Follows ||= Follows.Previous;
          return isMade;
        },
        this.history,
        () => {
          gone.isCut = true;
        },
      );
    });
    const remover = gone.isCut ? later.findLast((one) => movesOf(one).some(takesAway)) : null;
    if (remover) this.cut.set(items, remover.author);
    if (isWhole === null) {
      this.maker.replay(items, true, moves);
      return [];
    }
    // Looks that others have given since came on top of this one: once they go, it mustn't come back.
    const { Items } = step.first.point;
    const isOfLooks = isOfFilter(Items) || Items.every((item) => !isTold(item) || isLook(item));
    // A block that can't go back, or has come since, still covers what was there before.
    const isBlockLeft = !items.length && [step, ...later].flatMap(movesOf).some(isBlockMove);
    const isSameLeft = later.some(({ point }) => point.Items.some(isSame));
    // Cells that others have joined since come apart where the step has shifted only some of them.
    const isParting = items.some(partsJoined) && later.some(({ point }) => point.Items.some(joinsCells));
    if (!isParting && (isWhole || !(isOfLooks || isSameLeft || isBlockLeft))) return items;
    this.history.Replay(items, true);
    const better = this.takeOut(step, made, moves);
    if (!better) this.history.Replay(items, false);
    else if ((isOfLooks || isSameLeft) && !items.some(isSeen)) this.unseen.add(better);
    return better ?? items;
  }
  /** Steps after which everything looks as before, though others are on top of something else now. */
  private readonly unseen = new WeakSet<readonly SpreadsheetHistoryItem[]>();
  /** Steps that couldn't bring everything back, and who has removed the cells of the rest. */
  private readonly cut = new WeakMap<readonly SpreadsheetHistoryItem[], string>();
  removerOf(items: readonly SpreadsheetHistoryItem[]): string | null {
    return this.cut.get(items) ?? null;
  }
  isSeen(items: readonly SpreadsheetHistoryItem[]): boolean {
    return !this.unseen.has(items) && items.some(isSeen);
  }
  /**
   * Takes a step back as if it had never been made, or puts it where it was: all that came since goes, too, and is made anew on
   * that. Where something of it has no place then, nothing happens, and the answer is null; so it is on demand where others would
   * remove cells again that have only now come between theirs.
   */
  private takeOut(
    reversed: SharedStep,
    made: readonly SharedStep[],
    moves: Moves | null,
    mayCut = true,
  ): SpreadsheetHistoryItem[] | null {
    const { workbook, history } = this;
    const start = this.startOf(reversed) ?? null;
    const found = stepsSince(made.filter(isKnown), reversed, start, this.startOf, this.againOf);
    const step = found?.step ?? start;
    if (!found || found.since.length > longestWay || !step?.point.Items.every(isWithinSheet)) return null;
    const { since } = found;
    const standing = new Set(standingOf(since));
    // What was made without a step can't be made again without another one.
    if ([...standing].some(isMadeAnew)) return null;
    const parts = since.map(({ point }) => partsOf(point.Items));
    const movers = movesOf(step);
    const without = new Moves(workbook);
    // Rows among thousands of formulas make more items than one call can be given.
    const items = [
      ...since.toReversed().flatMap(({ point }) => this.maker.replay(point.Items, true, null)),
      ...this.maker.replay(step.point.Items, found.step !== null, null),
    ];
    without.takeOut(found.step ? movers.toReversed().map(backOf) : movers);
    let isWhole = true;
    let isCut = false;
    let remover: string | null = null;
    const anew: Change[] = [];
    let behindRows = behindRowsOf(workbook);
    const make = (change: Change, drawings: DrawingChanges): void => {
      let isMade = false;
      const moved = without.take(change);
      // Nobody meant to cover or remove what comes to this place only now.
      isWhole &&= !without.isCovering(change, moved);
      isCut ||= without.isTakingReturned(change, moved);
      for (const now of moved) {
        if (fateOfBelongings(workbook, now)) continue;
        if (isBelongings(now)) drawings.make();
        if (isMover(now)) anew.push(now);
        isMade = this.maker.choose(behindRows(now), null, true) || isMade;
        without.noteName(now, nameGivenBy(now));
        without.noteTableNames(now);
      }
      if (isMade) without.noteWritten(change, moved);
      isWhole &&= isMade || !(isOfValue(change) || isMover(change) || isBelongings(change));
      isWhole &&= !isCellGone(change, moved);
    };
    const makeFormer = (now: Change): boolean => {
      if (isMover(now)) anew.push(now);
      return this.maker.choose(now, null, true);
    };
    const again = found.step ? [] : [step];
    const rows = new FormerRows(workbook, found.step ? step.id : '', since);
    const ids = new Set([step, ...since].map(({ id }) => id));
    // Where everything was before each step, and is now: formulas may name again what one of these had removed.
    const hasLost = since.some(({ lost }) => lost.length > 0);
    const grounds = new Map([[step.first.id, { moves: new Moves(workbook), made: 0 }]]);
    const areGone = new Set([...(found.step ? [step] : []), ...since].map(({ first }) => first.id));
    for (const { first } of standing) areGone.delete(first.id);
    for (const [place, one] of since.entries()) {
      if (hasLost) grounds.set(one.first.id, { moves: without.copy(), made: anew.length });
      if (standing.has(one)) {
        const lost = one.lost.flatMap(({ of, change }) =>
          (grounds.get(of)?.moves.copy().take(change) ?? [change]).map((now) => ({ of, change: now })),
        );
        const { length } = anew;
        behindRows = behindRowsOf(workbook);
        let isFormer: boolean | null = null;
        const Items = history.RecordApart(() => {
          isFormer = rows.make(one, makeFormer);
          if (isFormer === null) makeParts(parts[place]!, make);
          isWhole &&= isFormer !== false;
          if (isCut) remover ??= one.author;
          // What the step was before others had taken anything from it says all: that comes last.
          for (const { of, change } of isFormer === null ? lost.toReversed() : []) {
            const ground = areGone.has(of) && grounds.get(of);
            if (!ground) continue;
            const behind = new Moves(workbook);
            behind.noteMade(anew.slice(ground.made));
            for (const now of behind.take(change)) if (!isBroken(now)) this.maker.choose(now, null, true);
          }
        });
        // Cells that a step had joined may have texts of their own without the one that is taken out.
        isWhole &&= !hidesText(workbook, Items);
        const made = new SharedStep(one.author, one.number, { Items }, one.first);
        if (isFormer !== null) without.replace(movesOf(one), anew.slice(length));
        rows.note(one.author, anew.slice(length));
        again.push(Object.assign(made, { lost, former: one.former.filter(({ of }) => !ids.has(of)) }));
        for (const item of Items) items.push(item);
      } else {
        rows.leaveOut(one);
        for (const change of movesOf(one)) without.leaveOutWith(change, one.first);
      }
    }
    if (!isWhole || (isCut && !mayCut)) {
      history.Replay(items, true);
      return null;
    }
    // For others, all of that is one change to the places of cells, from which the rest follows.
    const whole = history.RecordApart(() => {
      for (const change of without.takenOut) {
        moves?.note(change);
        history.Add(g_oStepHeads, change.nActionType, change.nSheetId, null, change.oData!);
      }
    });
    for (const item of items) whole.push(item.Follows ? item : { ...item, Follows: Follows.Next });
    if (remover !== null) this.cut.set(whole, remover);
    this.ways.set(whole, step);
    this.again.set(whole, again);
    return whole;
  }
}
