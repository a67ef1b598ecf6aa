import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/spreadsheetSheet.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type Change, isBelongings } from './changes.ts';
import type { KeptPatch } from './keptChanges.ts';

/** Comments, and the boxes in which older programs show them. */
const ofComments: readonly number[] = [T.Comments, T.LegacyDrawing];

/** Whether a change does no more than who may only comment. It is about the workbook as it is now. */
export function isOfComments(workbook: Workbook, change: Change): boolean {
  const ws = isBelongings(change) ? workbook.getWorksheetById(change.nSheetId!) : null;
  const { kept: patch, ...others } = change.oData as { kept?: KeptPatch };
  if (!ws || !patch || Object.keys(others).length) return false;
  const kept = keptOf(ws);
  const staying = new Set(patch.filter((entry) => typeof entry === 'number'));
  const isAllowed = (item: number | undefined): boolean => item !== undefined && ofComments.includes(item);
  return (
    kept.every(({ item }, place) => staying.has(place) || isAllowed(item)) &&
    patch.every(
      (entry) => typeof entry === 'number' || isAllowed('like' in entry ? kept[entry.like]?.item : entry.item),
    )
  );
}
