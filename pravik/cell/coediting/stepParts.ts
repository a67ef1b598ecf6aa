import { historyitem_Cell_ChangeValue } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { isTold, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_CellSimpleData, type UndoRedoData_CellValueData } from '../history/UndoRedoData.ts';
import { type Change, changesOf } from './changes.ts';
import { DrawingChanges } from './DrawingChanges.ts';

/** A part of a step that is made anew: what is told, or a change of drawings that others see in what the sheet keeps of these. */
export type StepPart = readonly Change[] | CChangesBase;

/** A formula names cells again that came back. That follows from their return, but can't be found anew from it. */
function isNamedAgain({ Type, Data, IsReversed }: SpreadsheetHistoryItem): boolean {
  if (Type !== historyitem_Cell_ChangeValue || !(Data instanceof UndoRedoData_CellSimpleData)) return false;
  const { oOldVal, oNewVal } = Data as UndoRedoData_CellSimpleData<UndoRedoData_CellValueData | null>;
  const [isGone, isThere] = [oOldVal, oNewVal].map((value) => value?.formula?.includes('#REF!'));
  return IsReversed ? isThere === true && isGone === false : isGone === true && isThere === false;
}

export const partsOf = (items: readonly SpreadsheetHistoryItem[]): StepPart[] =>
  items.flatMap((item): StepPart[] => {
    if (!item.Class) return [item.Data as CChangesBase];
    return isTold(item) || isNamedAgain(item) ? [changesOf(item)] : [];
  });

export function makeParts(parts: readonly StepPart[], make: (change: Change, drawings: DrawingChanges) => void): void {
  const drawings = new DrawingChanges();
  for (const part of parts)
    if ('Redo' in part) drawings.add(part);
    else for (const change of part) make(change, drawings);
  drawings.make();
}
