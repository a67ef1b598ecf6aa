import { historyitem_Worksheet_ChangeMerge } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import type { Belongings } from '../belongings/followers.ts';
import type { HistoryPoint, SpreadsheetHistory, SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import { isTold } from '../history/SpreadsheetHistory.ts';
import {
  type UndoRedoData_CellSimpleData,
  type UndoRedoData_FromTo,
  UndoRedoData_SheetRemove,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import { applyFilter, filtersOf } from '../tables/filterRows.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { fateOfBelongings } from './belongingsChanges.ts';
import { asReturn, ChangedPlaces, countTexts, isCellGone } from './ChangedPlaces.ts';
import type { ChangeMaker } from './ChangeMaker.ts';
import {
  type Change,
  changesOf,
  isBelongings,
  isBlock,
  isBroken,
  isOfValue,
  linkIn,
  removesNames,
  valuesIn,
} from './changes.ts';
import { hasFiltered } from './filterChanges.ts';
import { cutsArray, hidesText, isPlaceTaken } from './joinedCells.ts';
import type { MadeSteps } from './MadeSteps.ts';
import { Moves, nameGivenBy } from './Moves.ts';
import { behindRowsOf, growsTables } from './mergeTables.ts';
import { NewHeaders } from './newHeaders.ts';
import { backOf, isMover } from './placeAfter.ts';
import { hasDrawingsAnew, withDrawingsAnew } from './reverseStep.ts';
import { hasMoved, movesOf, type SharedStep, standingOf, takesAway } from './SharedStep.ts';
import type { StepsBack } from './StepsBack.ts';
import type { LostChange, LostMeaning } from './stepHeads.ts';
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

interface Gone extends LostChange {
  readonly known: number;
  readonly step: SharedStep;
}

const textsIn = (made: readonly SpreadsheetHistoryItem[]): number =>
  countTexts(made.flatMap((item) => (item.IsAsBefore ? [] : changesOf(item))));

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

  /** Makes an own step on top of others', which were made behind the first `known` ones. What has lost its place is left out. */
  makeAgain(
    point: HistoryPoint,
    parts: readonly StepPart[],
    moves: Moves,
    rival: string,
    known = this.made.shared.length,
  ): void {
    const step = this.made.stepOf(point);
    this.isPlaceTaken = false;
    moves.takeStep(step, () => {
      if (step.of) {
        const { Items } = point;
        point.Items = this.back.takeBack(step.of, this.made.until(step), null);
        const isGone = this.back.isSeen(Items) && !this.back.isSeen(point.Items);
        // Texts that had come back may have no place any more, or others have written there.
        const isCut = this.back.removerOf(point.Items) !== null && this.back.removerOf(Items) === null;
        if (isGone || isCut || textsIn(point.Items) < textsIn(Items.filter((item) => !item.Follows)))
          this.losses.overrule(rival);
        const changes = parts.flatMap((part) => ('Redo' in part ? [] : part));
        moves.takeReversal(step.of, movesOf(step.of), changes, movesOf(step));
      } else {
        const gone = this.makeStepAgain(point, parts, moves, rival, known);
        if (this.made.standing.includes(point)) this.gone.push(...gone.map((one) => ({ ...one, known, step })));
      }
    });
    if (!this.isPlaceTaken) return;
    // What the step has done for its table, or the like, goes with that.
    this.history.Replay(point.Items, true);
    point.Items = [];
    moves.giveWay(step);
    this.losses.giveUp(point, rival);
  }
  /** Others have a table, merged cells or an array formula where the step that is made makes another of these. */
  private isPlaceTaken = false;
  /** Answers what has lost its place. */
  private makeStepAgain(
    point: HistoryPoint,
    parts: readonly StepPart[],
    moves: Moves,
    rival: string,
    known: number,
  ): readonly LostChange[] {
    const step = this.made.stepOf(point);
    let isWanted = false;
    const { history } = this;
    const headers = new NewHeaders();
    const behindRows = behindRowsOf(this.workbook);
    const isJoining = parts.some(
      (part) => !('Redo' in part) && part.some((one) => one.nActionType === historyitem_Worksheet_ChangeMerge),
    );
    const gone: LostChange[] = [];
    // A table that went on with new entries stays as it was, and these beside it.
    let isTableLeft = false;
    point.Items = history.RecordApart(() => {
      makeParts(parts, (change, drawings) => {
        if ((isTableLeft && !isMover(change)) || headers.has(change)) return;
        const moved = moves.take(change);
        // With their sheet, drawings are gone, and what was changed of them.
        if (isBelongings(change) && !moved.length) drawings.leaveOut();
        if (moves.isCovering(change, moved)) this.losses.noteInTheWay(point, rival);
        if (isCellGone(change, moved)) {
          this.losses.giveUp(point, rival, true);
          // The text of joined cells stands in the first one alone: without that, it would be lost.
          if (isJoining) this.losses.noteInTheWay(point, rival);
        }
        isWanted ||= !isMover(change) && !removesNames(change);
        step.lost = [...step.lost, ...moves.lost];
        let isMade = false;
        for (const now of moved) {
          const fate = fateOfBelongings(this.workbook, now);
          if (fate) this.losses.giveUp(point, rival, fate === 'removed');
          // Of several drawings that were changed together, others have one: the rest are what the sheet keeps of them.
          const isAnew = fate !== null || hasDrawingsAnew(this.workbook, now);
          if (isAnew) drawings.leaveOut();
          const wanted = isAnew ? withDrawingsAnew(this.workbook, now) : behindRows(now);
          const isTaken = isPlaceTaken(this.workbook, now, this.made.shared.slice(known));
          isTableLeft =
            isTaken &&
            isBelongings(now) &&
            growsTables(now.oData as UndoRedoData_FromTo<Belongings>) &&
            textsIn(history.LastItems) > 0;
          if (isTableLeft) {
            this.losses.giveUp(point, rival);
            return;
          }
          this.isPlaceTaken ||= isTaken;
          if (isBelongings(now)) drawings.make();
          const isPartMade = this.maker.choose(wanted, null, true);
          // Of a block that others have parted, no text is left out.
          if (!isPartMade && moved.length > 1 && countTexts([now]) > 0) this.losses.noteInTheWay(point, rival);
          isMade ||= isPartMade;
          moves.noteName(now, nameGivenBy(now));
          if (moves.noteTableNames(now)) this.losses.giveUp(point, rival);
        }
        gone.push(...moves.gone);
        if (isMade) {
          moves.noteWritten(change, moved);
          return;
        }
        const isLeft = moves.areLeft(change, true);
        moves.leaveOut(change);
        // Others stand in its way, have the cells in another order, or have removed what the person had written.
        const isForSorted = change.oData instanceof UndoRedoData_SortCells;
        const isInTheWay = moved.length > 0 || isForSorted || isLeft;
        if (isInTheWay || isOfValue(change)) this.losses.giveUp(point, rival, !isInTheWay);
      });
      const made = this.made.until(step);
      step.lost = step.lost.filter((lost) => !this.nameAgain(lost, made));
      if (!history.LastItems.length) return;
      this.isPlaceTaken ||= cutsArray(this.workbook, history.LastItems);
      if (hidesText(this.workbook, history.LastItems)) this.losses.noteInTheWay(point, rival);
      const isFilter = hasFiltered(history.LastItems);
      // Headers are texts: of a formula that somebody has put there, what it shows.
      if (this.workbook.aWorksheets.some((sheet) => sheet.hasFormulasAsHeaders())) this.maker.calculate();
      this.maker.followOthers(() => {
        for (const sheet of this.workbook.aWorksheets) {
          sheet.followHeaders();
          // What this person shows again, others may have filtered out.
          if (isFilter) for (const placed of filtersOf(sheet)) applyFilter(sheet, placed);
        }
      });
    });
    // What it was for is gone.
    if (isWanted && !point.Items.some(isTold)) this.losses.giveUp(point, rival, true);
    return gone;
  }
  /** What own steps have lost with cells or sheets that others removed at that moment, and how many steps they knew. */
  private gone: Gone[] = [];
  /** Whether its cells are there again. What the person has taken back himself stays away. */
  private isBack({ of, step }: Gone): boolean {
    const found = this.returnOf(of);
    if (!found) return false;
    // Where others know what the step was, they have made it again themselves, unless that had no place.
    const former = step.former.find((one) => one.of === of);
    const isKnown = former && (former.teller ?? step).point.Items.some(isTold);
    if (isKnown && this.back.isLedBack(this.made.shared[found.last]!)) return false;
    const last = this.made.until().findLast(({ first }) => first === step.first);
    return !last?.of || last.isRedo;
  }
  get hasReturned(): boolean {
    return this.gone.some((one) => this.isBack(one));
  }
  /** Makes again what was lost with cells that are there again by now, unless others have gone on from there. */
  makeReturned(): SpreadsheetHistoryItem[] {
    const made = this.made.until();
    const back = this.gone.filter((one) => this.isBack(one));
    this.gone = this.gone.filter((one) => !back.includes(one));
    const inserted: Change[] = [];
    return this.history.RecordApart(() => {
      for (const lost of back) {
        const since = new ChangedPlaces(this.workbook);
        const later = made.slice(lost.known);
        const standing = new Set(standingOf(later));
        for (const step of later) for (const item of step.point.Items) since.pass(item, standing.has(step));
        const back = this.placeAgain(lost, made, inserted);
        // Of a block, others may have replaced some cells.
        for (const now of back.flatMap((one) => (isBlock(one) && since.hasValueOf(one) ? valuesIn(one) : one))) {
          const isTaken = !isBelongings(now) && isPlaceTaken(this.workbook, now, later);
          const left = isTaken ? null : since.leaveOf(now);
          const isMade = left !== null && this.maker.choose(withDrawingsAnew(this.workbook, left), null, true);
          if (isMade && isMover(left)) inserted.push(left);
        }
      }
    });
  }

  /** Where a step is, and the one that has taken it back; null while it stands. */
  private returnOf(id: string): { readonly removal: number; readonly last: number } | null {
    const { shared } = this.made;
    const removal = shared.findIndex((step) => step.id === id);
    const last = shared.findLastIndex(({ first }) => first.id === id);
    const back = shared[last];
    if (removal < 0 || last === removal || back!.isRedo || !hasMoved(back!)) return null;
    // Who takes back new cells brings nothing back.
    return movesOf(shared[removal]!).some(takesAway) ? { removal, last } : null;
  }
  /** What a change has lost its place to was taken back: where it is made by now, on top of what else is made again. */
  private placeAgain(
    { of, change }: LostChange,
    made: readonly SharedStep[],
    before: readonly Change[] = [],
  ): Change[] {
    const found = this.returnOf(of);
    if (!found) return [];
    const { removal, last } = found;
    const moves = new Moves(this.workbook);
    const anew = this.back.madeWithout(made[removal]!, made[last]!);
    moves.noteMade((anew ?? standingOf(made.slice(removal + 1, last))).flatMap(movesOf));
    // A sheet that comes back has its cells where they were.
    for (const one of anew ? [] : movesOf(made[removal]!).toReversed())
      if (!(one.oData instanceof UndoRedoData_SheetRemove)) moves.take(asReturn(backOf(one)));
    moves.noteMade([...standingOf(made.slice(last + 1)).flatMap(movesOf), ...before]);
    return moves.take(change);
  }
  /** A formula or a link means the cells again that somebody had removed, and has brought back. Answers whether it does. */
  private nameAgain(lost: LostMeaning, made: readonly SharedStep[]): boolean {
    const [now] = this.placeAgain(lost, made);
    if (!now || isBroken(now)) return false;
    if (linkIn(now)) return this.maker.choose(now, null, true);
    const { nRow, nCol } = now.oData as UndoRedoData_CellSimpleData;
    const cell = this.workbook.getWorksheetById(now.nSheetId!)?.getCell3(nRow, nCol);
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
