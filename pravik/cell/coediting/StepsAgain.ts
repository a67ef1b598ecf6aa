import type { HistoryPoint, SpreadsheetHistory, SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import { isTold } from '../history/SpreadsheetHistory.ts';
import { type UndoRedoData_CellSimpleData, UndoRedoData_SortCells } from '../history/UndoRedoData.ts';
import { applyFilter, filtersOf } from '../tables/filterRows.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { fateOfBelongings, isTablePlaceTaken } from './belongingsChanges.ts';
import { isCellGone } from './ChangedPlaces.ts';
import type { ChangeMaker } from './ChangeMaker.ts';
import { isBelongings, isBroken, isOfValue, removesNames } from './changes.ts';
import { hasFiltered } from './filterChanges.ts';
import type { MadeSteps } from './MadeSteps.ts';
import { Moves, nameGivenBy } from './Moves.ts';
import { NewHeaders } from './newHeaders.ts';
import { backOf, isMover } from './placeAfter.ts';
import { movesOf, standingOf } from './SharedStep.ts';
import type { StepsBack } from './StepsBack.ts';
import type { LostFormula } from './stepHeads.ts';
import { makeParts, type StepPart } from './stepParts.ts';

/** Who hears what others' changes have made of own steps. */
export interface Losses {
  /** Something of a step can't be made again: others have changed that, or removed it. */
  giveUp(point: HistoryPoint, rival: string, isRemoved?: boolean): void;
  /** It stands in the way of what others were first to make. */
  noteInTheWay(point: HistoryPoint, rival: string): void;
  /** What the person had taken back, or brought back, stays as it is. */
  overrule(rival: string): void;
}

/** Makes own steps again on top of what others have done meanwhile. */
export class StepsAgain {
  constructor(
    private readonly history: SpreadsheetHistory,
    private readonly workbook: Workbook,
    private readonly made: MadeSteps,
    private readonly maker: ChangeMaker,
    private readonly back: StepsBack,
    private readonly losses: Losses,
  ) {}

  /** Makes an own step on top of others'. What has lost its place is left out. */
  makeAgain(point: HistoryPoint, parts: readonly StepPart[], moves: Moves, rival: string): void {
    const step = this.made.stepOf(point);
    moves.takeStep(step, () => {
      if (step.of) {
        const wasSeen = this.back.isSeen(point.Items);
        point.Items = this.back.takeBack(step.of, this.made.until(step), null);
        if (wasSeen && !this.back.isSeen(point.Items)) this.losses.overrule(rival);
        const changes = parts.flatMap((part) => ('Redo' in part ? [] : part));
        moves.takeReversal(step.of, movesOf(step.of), changes, movesOf(step));
      } else this.makeStepAgain(point, parts, moves, rival);
    });
  }
  /** What was written into headers of tables because of what others did there. */
  readonly following = new WeakSet<SpreadsheetHistoryItem>();
  private makeStepAgain(point: HistoryPoint, parts: readonly StepPart[], moves: Moves, rival: string): void {
    const step = this.made.stepOf(point);
    let isWanted = false;
    const { history } = this;
    const headers = new NewHeaders();
    point.Items = history.RecordApart(() => {
      makeParts(parts, (change, drawings) => {
        if (headers.has(change)) return;
        const moved = moves.take(change);
        if (moves.isCovering(change, moved)) this.losses.noteInTheWay(point, rival);
        if (isCellGone(change, moved)) this.losses.giveUp(point, rival, true);
        isWanted ||= !isMover(change) && !removesNames(change);
        step.lost = [...step.lost, ...moves.lost];
        let isMade = false;
        for (const now of moved) {
          const fate = fateOfBelongings(this.workbook, now);
          if (fate) {
            this.losses.giveUp(point, rival, fate === 'removed');
            drawings.leaveOut();
          }
          // What the step has done for its table goes with that.
          if (isTablePlaceTaken(this.workbook, now)) this.losses.noteInTheWay(point, rival);
          if (isBelongings(now)) drawings.make();
          isMade = this.maker.choose(now, null, true) || isMade;
          moves.noteName(now, nameGivenBy(now));
        }
        if (isMade) {
          moves.noteWritten(change, moved);
          return;
        }
        const isLeft = moves.areLeft(change);
        moves.leaveOut(change);
        // Others stand in its way, have the cells in another order, or have removed what the person had written.
        const isForSorted = change.oData instanceof UndoRedoData_SortCells;
        const isInTheWay = moved.length > 0 || isForSorted || isLeft;
        if (isInTheWay || isOfValue(change)) this.losses.giveUp(point, rival, !isInTheWay);
      });
      step.lost = step.lost.filter((lost) => !this.nameAgain(lost));
      const { length } = history.LastItems;
      if (!length) return;
      const isFilter = hasFiltered(history.LastItems);
      // Headers are texts: of a formula that somebody has put there, what it shows.
      if (this.workbook.aWorksheets.some((sheet) => sheet.hasFormulasAsHeaders())) this.maker.calculate();
      for (const sheet of this.workbook.aWorksheets) {
        sheet.followHeaders();
        // What this person shows again, others may have filtered out.
        if (isFilter) for (const placed of filtersOf(sheet)) applyFilter(sheet, placed);
      }
      for (const item of history.LastItems.slice(length)) this.following.add(item);
    });
    // What it was for is gone.
    if (isWanted && !point.Items.some(isTold)) this.losses.giveUp(point, rival, true);
  }
  /** A formula names the cells again that somebody had removed, and has brought back. Answers whether it does. */
  private nameAgain({ of, change }: LostFormula): boolean {
    const { workbook } = this;
    const { shared } = this.made;
    const removal = shared.findIndex(({ id }) => id === of);
    const last = shared.findLastIndex(({ first }) => first.id === of);
    const back = shared[last];
    if (removal < 0 || last === removal || back!.isRedo || !movesOf(back!).length) return false;
    const moves = new Moves(workbook);
    moves.noteMade(standingOf(shared.slice(removal + 1, last)).flatMap(movesOf));
    for (const one of movesOf(shared[removal]!).toReversed()) moves.take(backOf(one));
    moves.noteMade(standingOf(shared.slice(last + 1)).flatMap(movesOf));
    const [now] = moves.take(change);
    if (!now || isBroken(now)) return false;
    const { nRow, nCol } = now.oData as UndoRedoData_CellSimpleData;
    const cell = workbook.getWorksheetById(now.nSheetId!)?.getCell3(nRow, nCol);
    const text = cell?.ofFirstCell((one) => (one.isFormula() ? one.getFormula() : null));
    return text?.includes('#REF!') === true && this.maker.choose(now, null, true);
  }

  /** Later steps were made on top of one that is gone: they find their places without it. */
  passBy(parts: readonly StepPart[], moves: Moves): void {
    const items = this.history.RecordApart(() => {
      for (const part of parts)
        if (!('Redo' in part))
          for (const change of part) {
            const made = moves.take(change).filter((now) => this.maker.make(now, null, true));
            if (!made.length) moves.leaveOut(change);
          }
    });
    this.maker.replay(items, true, moves);
  }
}
