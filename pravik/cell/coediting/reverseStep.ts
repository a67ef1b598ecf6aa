import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { Range } from '../base/Range.ts';
import { type Belongings, movedBelongings } from '../belongings/followers.ts';
import { areOutdated, drawingsOf } from '../drawings/sheetDrawings.ts';
import {
  Follows,
  isTold,
  type SpreadsheetHistory,
  type SpreadsheetHistoryItem,
} from '../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_CellSimpleData,
  type UndoRedoData_CellValueData,
  UndoRedoData_FromTo,
  UndoRedoData_GrownRows,
  UndoRedoData_SheetAdd,
  UndoRedoData_ShiftCells,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import type { DefinedName } from '../sheet/cells/formulaServices.ts';
import type { Hyperlink } from '../sheet/links/Hyperlink.ts';
import type { StoredBlocks } from '../sheet/worksheetMove.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { ChangedPlaces, isCellGone } from './ChangedPlaces.ts';
import {
  type Change,
  changesOf,
  formulasIn,
  isBelongings,
  isBroken,
  type MoveForm,
  RestoredCells,
  targetOf,
  withData,
} from './changes.ts';
import { isPlaceTaken, joinedCells } from './joinedCells.ts';
import { Moves } from './Moves.ts';
import { shiftOf } from './moveBelongings.ts';
import { areSortedApart } from './moveChange.ts';
import {
  isBlockMove,
  isMover,
  isMoverItem,
  isOfWholeLines,
  MadeBefore,
  movedBy,
  placeAfter,
  placeBehind,
} from './placeAfter.ts';
import { lostBy, movesOf, type SharedStep } from './SharedStep.ts';

// A step is taken back although others have gone on since. What it has changed goes back to what it was before, at the place
// where it is now, but for what others have changed again: that is theirs.

/** What followed from a change follows again when `main` takes that back, but for what the change had destroyed or cut. */
function findLost(main: Change | undefined, workbook: Workbook): (item: SpreadsheetHistoryItem) => boolean {
  // Whoever sorts destroys nothing. But formulas name cells beside theirs then, and some of these may be elsewhere by now.
  if (main?.oData instanceof UndoRedoData_SortCells)
    return (item) => isFormula(item) && item.Data.oOldVal.formula !== item.Data.oNewVal.formula;
  // Nobody can tell from a formula whether it has taken in the rows of a list. Where they come back, it does so again.
  if (main?.oData instanceof UndoRedoData_GrownRows) return () => (main.oData as UndoRedoData_GrownRows).isBack;
  const moves = new Moves(workbook);
  if (main) moves.note(main);
  const isOtherText = (sheetId: string | null, before: string | null, after: string | null): boolean =>
    before !== null && after !== null && !before.includes('#REF!') && moves.textOf(after, sheetId) !== before;
  const isOtherPlace = (sheetId: string, before: Range | undefined, after: Range | undefined): boolean => {
    const place = before && after && moves.placeOf(sheetId, after);
    return before !== undefined && !place?.range.isEqual(before);
  };
  return ({ Type, Data, SheetId }) => {
    if (Type === items.historyitem_Cell_ChangeValue && Data instanceof UndoRedoData_CellSimpleData) {
      const { oOldVal, oNewVal } = Data as UndoRedoData_CellSimpleData<UndoRedoData_CellValueData>;
      return isOtherText(SheetId, oOldVal.formula, oNewVal.formula);
    }
    const { from, to } = Data as UndoRedoData_FromTo;
    switch (Type) {
      case items.historyitem_Worksheet_ChangeMerge: {
        const [before, after] = [from, to] as (Range | null)[];
        return isOtherPlace(SheetId!, before ?? undefined, after ?? undefined);
      }
      case items.historyitem_Worksheet_ChangeHyperlink: {
        const [before, after] = [from, to] as ({ bbox: Range; data: Hyperlink } | null)[];
        // One that leads elsewhere in the same cell leads back by itself, unless what it led to was gone.
        return before && after?.bbox.isEqual(before.bbox)
          ? isOtherText(SheetId, before.data.place, after.data.place)
          : isOtherPlace(SheetId!, before?.bbox, after?.bbox);
      }
      case items.historyitem_Workbook_DefinedNamesChangeUndo:
        return isOtherText(null, (from as DefinedName).Ref, (to as DefinedName).Ref);
      // Where a sheet was that is elsewhere now.
      case items.historyitem_Workbook_SheetRemove:
        return true;
    }
    return Type === items.historyitem_Worksheet_ChangeBelongings;
  };
}

/** A formula goes back with its line, and says there what it said before. */
function sortedBack(change: Change, sorting: Change, workbook: Workbook): Change[] {
  const moves = new Moves(workbook);
  moves.note(sorting);
  const { oNewVal } = change.oData as UndoRedoData_CellSimpleData<unknown>;
  return moves.take(change).map((now) => {
    const { nRow, nCol } = now.oData as UndoRedoData_CellSimpleData<unknown>;
    return withData(now, new UndoRedoData_CellSimpleData<unknown>(nRow, nCol, null, oNewVal));
  });
}

/** What belonged to cells that were removed, once these are there again: the rest has moved back by then. */
function withMovedBelongings(change: Change, main: Change, workbook: Workbook): Change[] {
  if (!isBelongings(change)) return [change];
  const { oData, nSheetId } = main;
  if (oData instanceof UndoRedoData_SheetAdd || oData instanceof UndoRedoData_GrownRows) return [change];
  if (!(oData instanceof RestoredCells)) return [];
  const ws = change.nSheetId === nSheetId ? workbook.getWorksheetById(nSheetId!) : null;
  if (!ws) return [change];
  const { from, to } = change.oData as UndoRedoData_FromTo<Belongings>;
  return [withData(change, new UndoRedoData_FromTo(movedBelongings(from, ws, shiftOf(ws, oData)), to))];
}

/**
 * Drawings come back as the sheet kept them. Their objects have gone on since, and what is taken back here is no change of
 * these: they are read anew.
 */
export function withDrawingsAnew(workbook: Workbook, change: Change): Change {
  if (!isBelongings(change)) return change;
  const { from, to } = change.oData as UndoRedoData_FromTo<Belongings>;
  const sheet = workbook.getWorksheetById(change.nSheetId!);
  if (!sheet || from.kept === to.kept || !to.kept) return change;
  // An object that has just gone on, or back, is not taken for one that comes again.
  drawingsOf(sheet);
  const there = new Set(keptOf(sheet).map(({ bytes }) => bytes));
  const kept = to.kept.map((one) =>
    one.item === SheetItem.Drawings && !there.has(one.bytes) ? { ...one, bytes: one.bytes.slice() } : one,
  );
  return withData(change, new UndoRedoData_FromTo(from, to.withKept(kept)));
}

/** Whether a change goes on with drawings that are others by now, or have followed their cells: they are read anew. */
export function hasDrawingsAnew(workbook: Workbook, change: Change): boolean {
  const sheet = isBelongings(change) ? workbook.getWorksheetById(change.nSheetId!) : null;
  if (!sheet || !('from' in change.oData!)) return false;
  const { from, to } = change.oData as UndoRedoData_FromTo<Belongings>;
  return areOutdated(sheet, from.kept ?? [], to.kept ?? []);
}

/** Formulas of a block that goes back name what it had covered: these cells they don't find by themselves. */
function coveredNames({ Data, IsReversed }: SpreadsheetHistoryItem, back: Change, workbook: Workbook): Change[] {
  if (!isBlockMove(back) || (back.oData as MoveForm).isCopy) return [];
  const { from, to } = Data as UndoRedoData_FromTo<StoredBlocks>;
  const [before, after] = IsReversed ? [to, from] : [from, to];
  const form = back.oData as MoveForm;
  const moves = new Moves(workbook);
  moves.note(back);
  const textOf = ({ oData }: Change): string => {
    const { nRow, nCol, oNewVal } = oData as UndoRedoData_CellSimpleData<UndoRedoData_CellValueData>;
    return `${nRow} ${nCol} ${oNewVal.formula}`;
  };
  const returned = new Set(
    formulasIn(after, back.nSheetId!, form.from)
      .flatMap((change) => moves.take(change))
      .map(textOf),
  );
  return formulasIn(before, form.target, targetOf(form)).filter(
    (change) => !isBroken(change) && !returned.has(textOf(change)),
  );
}

/** What takes an item back, and then brings back what that had destroyed. */
interface Reversal {
  readonly main: readonly Change[];
  readonly lost: Change[];
}

/** All that takes a step back, in its order. What was destroyed comes back when its cells are there again. */
function reversalsOf(workbook: Workbook, step: SharedStep): Reversal[] {
  const reversals: Reversal[] = [];
  let waiting: SpreadsheetHistoryItem[] = [];
  let isLost = findLost(undefined, workbook);
  const { Items } = step.point;
  // A step may have led to an earlier moment. Of that, only what is its own goes, unless its places are those of moved cells.
  const isAmongMoved = Items.some((item) => item.IsAsBefore && isMoverItem(item));
  for (const item of Items.toReversed()) {
    if (item.LocalChange || (item.IsAsBefore && !isAmongMoved)) continue;
    if (item.Follows === Follows.Previous) waiting.push(item);
    else if (item.Follows === Follows.Next) {
      if (isLost(item)) reversals.at(-1)?.lost.push(...changesOf(item, true));
    } else {
      const main = changesOf(item, true).map((change) => withDrawingsAnew(workbook, change));
      const [first] = main;
      isLost = findLost(first, workbook);
      const lost = first ? waiting.filter(isLost).flatMap((one) => changesOf(one, true)) : [];
      const moveBack = first?.oData instanceof UndoRedoData_SortCells ? sortedBack : withMovedBelongings;
      const returned = lost.flatMap((change) => moveBack(change, first!, workbook));
      reversals.push({ main, lost: [...returned, ...(first ? coveredNames(item, first, workbook) : [])] });
      waiting = [];
    }
  }
  return reversals;
}

/** Whether some of the cells that one change moves went with others since, and the rest did not. */
function areParted(one: UndoRedoData_ShiftCells, sheetId: string | null, since: readonly Change[]): boolean {
  let shift = one;
  return since.some((change) => {
    const { oData, nSheetId } = change;
    if (nSheetId !== sheetId && !(oData instanceof MadeBefore)) return false;
    if (oData instanceof UndoRedoData_SortCells) return areSortedApart(shift, change);
    const isAcross = oData instanceof UndoRedoData_ShiftCells && oData.isHorizontal !== shift.isHorizontal;
    if (oData instanceof UndoRedoData_ShiftCells && !(isAcross && [shift, oData].some(isOfWholeLines))) {
      const [own, other] = [movedBy(shift), movedBy(oData)];
      const isWithin = own.containsRange(other) || other.containsRange(own);
      if (isWithin ? !own.isEqual(other) && shift.bbox.isIntersect(oData.bbox) : own.isIntersect(other)) return true;
    }
    const next = placeAfter({ sheetId: sheetId!, range: shift.bbox }, change);
    if (next?.sheetId === sheetId) shift = new UndoRedoData_ShiftCells(next!.range, shift.isHorizontal, shift.isInsert);
    return false;
  });
}

/** Whether all since another step was made anew without that, or with it again. */
export const isMadeAnew = (step: SharedStep): boolean => movesOf(step).some(({ oData }) => oData instanceof MadeBefore);

/** Whether others have moved cells of a line together that a step had parted, or the other way round. */
export function areLinesParted(step: SharedStep, later: readonly SharedStep[]): boolean {
  const own = movesOf(step);
  const since = later.flatMap(movesOf);
  const isShift = ({ oData, nSheetId }: Change): boolean =>
    oData instanceof UndoRedoData_ShiftCells && nSheetId === own[0]!.nSheetId;
  if (isMadeAnew(step)) return true;
  return (
    since.length > 0 &&
    own.every(isShift) &&
    own.some(({ oData, nSheetId }) => areParted(oData as UndoRedoData_ShiftCells, nSheetId, since))
  );
}

/**
 * Whether others have put new cells beside some that a step had put among others, or new lines among its cells: no single change
 * takes these back from there.
 */
export function areLinesMixed(step: SharedStep, later: readonly SharedStep[]): boolean {
  const added = later.flatMap(movesOf);
  return movesOf(step).some((own) => {
    const { oData, nSheetId } = own;
    const { target = nSheetId } = oData as Partial<MoveForm>;
    const beside = added.flatMap((one) =>
      [nSheetId, target].includes(one.nSheetId) && one.oData instanceof UndoRedoData_ShiftCells && one.oData.isInsert
        ? one.oData
        : [],
    );
    if (!(oData instanceof UndoRedoData_ShiftCells))
      return beside.length > 0 && (isBlockMove(own) || oData instanceof UndoRedoData_SortCells);
    return (
      !isOfWholeLines(oData) &&
      beside.some((lines) => isOfWholeLines(lines) && lines.isHorizontal !== oData.isHorizontal)
    );
  });
}

/**
 * Whether others have removed what was right beside cells that a step had removed. Where these come back, they may be the first or
 * the last ones of what formulas, charts and rules name, which don't take in such cells by themselves.
 */
export function isNextGone(step: SharedStep, later: readonly SharedStep[]): boolean {
  const since = later.flatMap(movesOf);
  return movesOf(step).some(({ oData, nSheetId }) => {
    if (!(oData instanceof UndoRedoData_ShiftCells) || oData.isInsert) return false;
    const { isHorizontal, bbox } = oData;
    const { r1, c1, r2, c2 } = bbox;
    const lineAt = (offset: number): Range =>
      isHorizontal ? new Range(c1 + offset, r1, c1 + offset, r2) : new Range(c1, r1 + offset, c2, r1 + offset);
    const beside = [lineAt(0), ...((isHorizontal ? c1 : r1) > 0 ? [lineAt(-1)] : [])];
    return beside.some((range) => !placeBehind({ sheetId: nSheetId!, range }, since));
  });
}

/** Whether others have done something while cells were elsewhere that are back by now. */
export function wereCellsElsewhere(since: readonly SharedStep[], later: readonly SharedStep[]): boolean {
  const isBack = (one: SharedStep): boolean => !later.includes(one) && movesOf(one).length > 0;
  return later.length > 0 && since.some((one) => isBack(one) || isMadeAnew(one));
}

/** Whether another step has gone on with a list that this one has made longer, or shorter. */
const areSameGrown = (one: SharedStep, other: SharedStep): boolean => {
  const [own, others] = [one, other].map(({ point }) =>
    point.Items.flatMap(({ SheetId, Data }) =>
      Data instanceof UndoRedoData_GrownRows ? { SheetId, rows: Data.after } : [],
    ),
  );
  return own!.some((a) => others!.some((b) => a.SheetId === b.SheetId && a.rows.isIntersect(b.rows)));
};

const isUndo = ({ of, isRedo }: SharedStep): boolean => of !== null && !isRedo;

type ValueItem = SpreadsheetHistoryItem & {
  readonly Data: UndoRedoData_CellSimpleData<UndoRedoData_CellValueData>;
};
/** Whether a formula says something else since. */
const isFormula = (item: SpreadsheetHistoryItem): item is ValueItem =>
  item.Type === items.historyitem_Cell_ChangeValue &&
  item.Data instanceof UndoRedoData_CellSimpleData &&
  (item as ValueItem).Data.oOldVal?.formula != null &&
  (item as ValueItem).Data.oNewVal?.formula != null;
const nameOf = (sheetId: string | null, { nRow, nCol }: Pick<UndoRedoData_CellSimpleData, 'nRow' | 'nCol'>): string =>
  `${sheetId} ${nRow} ${nCol}`;

/** The formulas that went along with what a step has moved. */
function followersOf(step: SharedStep, moves: Moves): (item: ValueItem) => boolean {
  let cells: ReadonlySet<string> | null = null;
  const behind = moves.copy();
  const find = (): ReadonlySet<string> =>
    new Set(
      step.point.Items.filter(isFormula).flatMap((item) =>
        behind
          .take(changesOf(item)[0]!)
          .map(({ nSheetId, oData }) => nameOf(nSheetId, oData as UndoRedoData_CellSimpleData<unknown>)),
      ),
    );
  return (item) => (cells ??= find()).has(nameOf(item.SheetId, item.Data));
}
const isWithinBlock = ({ oData, nSheetId }: Change, { SheetId, Data: { nRow, nCol } }: ValueItem): boolean => {
  const form = oData as MoveForm;
  return (
    (SheetId === nSheetId && form.from.contains(nCol, nRow)) ||
    (SheetId === form.target && targetOf(form).contains(nCol, nRow))
  );
};

/**
 * Takes a step back after others. `make` makes each of the changes, and answers whether it could. Answers whether all of them
 * were made, as others have changed nothing of that since; null where they have taken the place of what comes again. `noteGone`
 * hears of texts for which there are no cells any more.
 */
export function reverseStep(
  workbook: Workbook,
  step: SharedStep,
  later: readonly SharedStep[],
  make: (change: Change, isFollowing?: boolean) => boolean,
  history: Pick<SpreadsheetHistory, 'LastItems'>,
  noteGone: () => void,
): boolean | null {
  let isWhole = true;
  let isTaken = false;
  // What has been made of the same places since stays, whoever has.
  const others = new ChangedPlaces(workbook);
  // Who makes a step again that has had to give way takes the place of what others have taken back meanwhile.
  for (const one of later) for (const item of one.point.Items) others.pass(item, !(isUndo(step) && isUndo(one)));
  const reversals = reversalsOf(workbook, step);
  const moves = new Moves(workbook);
  const moved: Change[] = [];
  moves.noteMade(later.flatMap(({ point }) => point.Items.filter(isTold).flatMap((item) => changesOf(item))));
  const isFollower = followersOf(step, moves);
  // Formulas go on with rows that come back, or others' new ones: they name all of them.
  const hasGrown = [...(isUndo(step) ? [step] : []), ...later].some((one) => areSameGrown(step, one));
  /** A block goes back from cells that formulas had named before it came: these don't go along with it. */
  const keepNames = (block: Change, followed: readonly SpreadsheetHistoryItem[]): void => {
    for (const item of followed) {
      if (!isFormula(item) || isFollower(item)) continue;
      const [back] = changesOf(item, true);
      if (!isWithinBlock(block, item) && others.leaveOf(back!)) make(back!, true);
    }
  };
  const makeNow = (change: Change, onGone?: () => void, isFollowing = false): boolean => {
    const now = moves.take(change);
    if (isCellGone(change, now)) onGone?.();
    const made = now.filter((one) => {
      // A block that somebody has put there covers what the step had changed.
      const isOnOthers = isPlaceTaken(workbook, one, later);
      // Nor does anything go that others have moved there since.
      const isCovering = moves.isCovering(change, [one]);
      // Of what belongs to cells, tables are left out alone.
      const left = isCovering || (isOnOthers && !isBelongings(one)) ? null : others.leaveOf(one);
      isWhole &&= left !== null;
      isTaken ||= isUndo(step) && (isOnOthers || (left === null && joinedCells(one).length > 0));
      const { length } = history.LastItems;
      const isMade = left !== null && make(left, isFollowing);
      moves.noteTableNames(one);
      if (isMade && isBlockMove(left)) keepNames(left, history.LastItems.slice(length));
      if (isMade && isMover(left)) {
        others.follow([left]);
        moved.push(left);
      }
      return isMade;
    });
    // Cells that others use or have parted stay, and with them all that they have moved.
    if (!made.length) {
      isWhole &&= !moves.areLeft(change);
      moves.leaveOut(change);
    }
    return made.length > 0;
  };
  for (const { main, lost } of reversals) {
    let isMade = !main.length;
    for (const change of main) {
      isMade = makeNow(change, noteGone) || isMade;
      // Where moved cells stay, what was there before has no place.
      if (!isMade && isMover(change)) break;
    }
    const isOfGrowth = main[0]?.oData instanceof UndoRedoData_GrownRows;
    if (isMade && !(isOfGrowth && hasGrown)) for (const change of lost) makeNow(change, undefined, isOfGrowth);
  }
  // Others' formulas name the cells again that were gone when these came, unless somebody has written something else there.
  for (const [at, one] of hasGrown ? [] : later.entries())
    for (const change of lostBy(step, one)) {
      const since = new ChangedPlaces(workbook);
      for (const { point } of later.slice(at + 1)) for (const item of point.Items) since.pass(item, true);
      since.follow(moved);
      for (const now of moves.take(change)) if (!isBroken(now) && since.leaveOf(now)) make(now, true);
    }
  return isTaken ? null : isWhole;
}
