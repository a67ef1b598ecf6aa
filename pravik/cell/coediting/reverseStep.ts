import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { type Belongings, movedBelongings } from '../belongings/followers.ts';
import { Follows, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_CellSimpleData,
  type UndoRedoData_CellValueData,
  UndoRedoData_FromTo,
  UndoRedoData_SheetAdd,
  UndoRedoData_ShiftCells,
} from '../history/UndoRedoData.ts';
import type { DefinedName } from '../sheet/formulaServices.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { ChangedPlaces } from './ChangedPlaces.ts';
import { type Change, changesOf, isBelongings, RestoredCells, withData } from './changes.ts';
import { isMoverItem, Moves, shiftOf } from './Moves.ts';
import type { SharedStep } from './SharedStep.ts';

// A step is taken back although others have gone on since. What it has changed goes back to what it was before, at the place
// where it is now, but for what others have changed again: that is theirs.

const isBroken = (formula: string | null | undefined): boolean => formula?.includes('#REF!') === true;

/** What followed from a change follows again when that is taken back, but for what the change had destroyed. */
function isLost({ Type, Data }: SpreadsheetHistoryItem): boolean {
  if (Type === items.historyitem_Cell_ChangeValue && Data instanceof UndoRedoData_CellSimpleData) {
    const { oOldVal, oNewVal } = Data as UndoRedoData_CellSimpleData<UndoRedoData_CellValueData>;
    return isBroken(oNewVal.formula) && !isBroken(oOldVal.formula);
  }
  const { from, to } = Data as UndoRedoData_FromTo;
  switch (Type) {
    case items.historyitem_Worksheet_ChangeMerge:
    case items.historyitem_Worksheet_ChangeHyperlink:
      return from !== null && to === null;
    case items.historyitem_Workbook_DefinedNamesChangeUndo:
      return isBroken((to as DefinedName).Ref) && !isBroken((from as DefinedName).Ref);
  }
  return Type === items.historyitem_Worksheet_ChangeBelongings;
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

/** The changes that take a step back, in their order. What was destroyed comes back when its cells are there again. */
function backOf(workbook: Workbook, step: SharedStep): Change[] {
  const changes: Change[] = [];
  let waiting: Change[] = [];
  for (const item of step.point.Items.toReversed()) {
    if (item.LocalChange) continue;
    const back = item.Follows === Follows.Nothing || isLost(item) ? changesOf(item, true) : [];
    if (item.Follows === Follows.Previous) waiting.push(...back);
    else {
      const [main] = back;
      changes.push(...back);
      if (item.Follows !== Follows.Nothing) continue;
      if (main) changes.push(...waiting.flatMap((change) => withMovedBelongings(change, main, workbook)));
      waiting = [];
    }
  }
  return changes;
}

/** Takes a step back after others. `make` makes each of the changes. */
export function reverseStep(
  workbook: Workbook,
  step: SharedStep,
  later: readonly SharedStep[],
  make: (change: Change) => void,
): void {
  // What has been made of the same places since stays, whoever has.
  const others = new ChangedPlaces(workbook);
  for (const { point } of later) for (const item of point.Items) others.pass(item, true);
  const moves = new Moves(workbook);
  for (const { point } of later)
    for (const item of point.Items) if (isMoverItem(item)) for (const change of changesOf(item)) moves.note(change);
  for (const change of backOf(workbook, step)) {
    const now = moves.take(change).filter((one) => !others.has(one));
    for (const one of now) make(one);
    // Cells that others use stay, and with them all that they have moved.
    const { oData } = change;
    if (!now.length && oData instanceof UndoRedoData_ShiftCells && !oData.isInsert)
      moves.leaveOut(withData(change, new UndoRedoData_ShiftCells(oData.bbox, oData.isHorizontal, true)));
  }
}
