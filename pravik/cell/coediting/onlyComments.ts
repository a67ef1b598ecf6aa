import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { historyitem_Worksheet_ChangeBelongings } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { isSameKept, type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import type { Belongings } from '../belongings/followers.ts';
import type { SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import type { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type Change, isBelongings } from './changes.ts';
import { type KeptPatch, patchKept } from './keptChanges.ts';

// Who may only comment changes one record of a sheet: the one with its comments.

const restOf = (kept: KeptItems): KeptItems => kept.filter(({ item }) => item !== SheetItem.Comments);

/** Whether all but the comments is what it was, and where it was. */
function isRestSame(before: KeptItems, after: KeptItems): boolean {
  const rest = restOf(after);
  return isSameKept(restOf(before), rest) && after.length - rest.length <= 1;
}

/** Whether a change that has come does no more. It is about the workbook as it is now. */
export function isOfComments(workbook: Workbook, change: Change): boolean {
  const ws = isBelongings(change) ? workbook.getWorksheetById(change.nSheetId!) : null;
  const { kept: patch, ...others } = change.oData as { kept?: KeptPatch };
  if (!ws || !Array.isArray(patch) || Object.keys(others).length) return false;
  const kept = keptOf(ws);
  return isRestSame(kept, patchKept(kept, patch));
}

/** The same for a step that was made here. */
export const isStepOfComments = (items: readonly SpreadsheetHistoryItem[]): boolean =>
  items.every(({ Class, Type, Data }) => {
    if (!Class || Type !== historyitem_Worksheet_ChangeBelongings) return false;
    const { from, to } = Data as UndoRedoData_FromTo<Belongings>;
    return from.isSameButKept(to) && isRestSame(from.kept ?? [], to.kept ?? []);
  });
