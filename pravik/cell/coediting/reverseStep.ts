import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import type { Range } from '../base/Range.ts';
import { type Belongings, movedBelongings } from '../belongings/followers.ts';
import { Follows, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_CellSimpleData,
  type UndoRedoData_CellValueData,
  UndoRedoData_FromTo,
  UndoRedoData_SheetAdd,
  UndoRedoData_ShiftCells,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import type { DefinedName } from '../sheet/formulaServices.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { ChangedPlaces } from './ChangedPlaces.ts';
import { type Change, changesOf, isBelongings, RestoredCells, withData } from './changes.ts';
import { movesOf } from './EntryMoves.ts';
import { areSortedApart, backOf, isMover, Moves, shiftOf } from './Moves.ts';
import type { SharedStep } from './SharedStep.ts';

// A step is taken back although others have gone on since. What it has changed goes back to what it was before, at the place
// where it is now, but for what others have changed again: that is theirs.

const isBroken = (formula: string): boolean => formula.includes('#REF!');

/** What followed from a change follows again when `main` takes that back, but for what the change had destroyed or cut. */
function findLost(main: Change | undefined, workbook: Workbook): (item: SpreadsheetHistoryItem) => boolean {
  // Whoever sorts destroys nothing.
  if (main?.oData instanceof UndoRedoData_SortCells) return () => false;
  const moves = new Moves(workbook);
  if (main) moves.note(main);
  const isOtherText = (sheetId: string | null, before: string | null, after: string | null): boolean =>
    before !== null && after !== null && !isBroken(before) && moves.textOf(after, sheetId) !== before;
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
        const [before, after] = [from, to] as ({ bbox: Range } | null)[];
        return isOtherPlace(SheetId!, before?.bbox, after?.bbox);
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

/** What belonged to cells that were removed, once these are there again: the rest has moved back by then. */
function withMovedBelongings(change: Change, main: Change, workbook: Workbook): Change[] {
  if (!isBelongings(change)) return [change];
  const { oData, nSheetId } = main;
  if (oData instanceof UndoRedoData_SheetAdd) return [change];
  if (!(oData instanceof RestoredCells)) return [];
  const ws = change.nSheetId === nSheetId ? workbook.getWorksheetById(nSheetId!) : null;
  if (!ws) return [change];
  const { from, to } = change.oData as UndoRedoData_FromTo<Belongings>;
  return [withData(change, new UndoRedoData_FromTo(movedBelongings(from, shiftOf(ws, oData)), to))];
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
  for (const item of step.point.Items.toReversed()) {
    if (item.LocalChange) continue;
    if (item.Follows === Follows.Previous) waiting.push(item);
    else if (item.Follows === Follows.Next) {
      if (isLost(item)) reversals.at(-1)?.lost.push(...changesOf(item, true));
    } else {
      const main = changesOf(item, true);
      const [first] = main;
      isLost = findLost(first, workbook);
      const lost = first ? waiting.filter(isLost).flatMap((one) => changesOf(one, true)) : [];
      reversals.push({ main, lost: lost.flatMap((change) => withMovedBelongings(change, first!, workbook)) });
      waiting = [];
    }
  }
  return reversals;
}

/** The last that others have done to the places of cells, where that has put parts of lines elsewhere which the step had parted. */
function sortsSince(reversals: readonly Reversal[], movers: readonly Change[]): Change[] {
  const sorts = movers.slice(movers.findLastIndex(({ oData }) => !(oData instanceof UndoRedoData_SortCells)) + 1);
  const isApart = ({ oData, nSheetId }: Change): boolean =>
    oData instanceof UndoRedoData_ShiftCells &&
    sorts.some((sort) => sort.nSheetId === nSheetId && areSortedApart(oData, sort));
  return reversals.some(({ main }) => main.some(isApart)) ? sorts : [];
}

/** Takes a step back after others. `make` makes each of the changes, and answers whether it could. */
export function reverseStep(
  workbook: Workbook,
  step: SharedStep,
  later: readonly SharedStep[],
  make: (change: Change) => boolean,
): void {
  // What has been made of the same places since stays, whoever has.
  const others = new ChangedPlaces(workbook);
  for (const { point } of later) for (const item of point.Items) others.pass(item, true);
  const reversals = reversalsOf(workbook, step);
  const movers = later.flatMap(movesOf);
  // Lines are made whole in the order in which they were parted, and sorted as a whole then.
  const sorts = sortsSince(reversals, movers);
  for (const sort of sorts.toReversed()) {
    make(backOf(sort));
    others.follow([backOf(sort)]);
  }
  const moves = new Moves(workbook);
  moves.noteMade(movers.slice(0, movers.length - sorts.length));
  const makeNow = (change: Change): boolean => {
    const made = moves.take(change).filter((one) => {
      const left = others.leaveOf(one);
      const isMade = left !== null && make(left);
      if (isMade && isMover(left)) others.follow([left]);
      return isMade;
    });
    // Cells that others use stay, and with them all that they have moved.
    if (!made.length) moves.leaveOut(change);
    return made.length > 0;
  };
  for (const { main, lost } of reversals) {
    let isMade = !main.length;
    for (const change of main) {
      isMade = makeNow(change) || isMade;
      // Where moved cells stay, what was there before has no place.
      if (!isMade && isMover(change)) break;
    }
    if (isMade) lost.forEach(makeNow);
  }
  for (const sort of sorts) make(sort);
}
