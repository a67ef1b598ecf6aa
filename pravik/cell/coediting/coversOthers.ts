import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import {
  UndoRedoData_CellSimpleData,
  type UndoRedoData_FromTo,
  UndoRedoData_SheetRemove,
  UndoRedoData_ShiftCells,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { commentedCells, sparklineCells } from './cellRules.ts';
import { type BlockForm, type Change, type MoveForm, partOfCell, targetOf, valuesIn } from './changes.ts';
import { joinedCells } from './joinedCells.ts';
import {
  backOf,
  hasCopied,
  isLeftBy,
  isOfWholeLines,
  MadeBefore,
  type Place,
  partsBehind,
  placeAfter,
} from './placeAfter.ts';

/** The cells of which a change replaces or hides something, and what that is. */
interface Taken extends Place {
  readonly kind: 'text' | 'link' | 'all';
}
function takenBy(change: Change): Taken | null {
  const { nActionType, nSheetId, oData } = change;
  const sheetId = nSheetId ?? '';
  if (oData instanceof UndoRedoData_CellSimpleData) {
    if (nActionType === items.historyitem_Worksheet_MakeCell || partOfCell(change) === 'format') return null;
    const { nRow, nCol } = oData;
    const [array] = joinedCells(change);
    return { sheetId, range: array ?? new Range(nCol, nRow, nCol, nRow), kind: 'text' };
  }
  if (oData instanceof UndoRedoData_ShiftCells)
    return oData.isInsert ? null : { sheetId, range: oData.bbox, kind: 'all' };
  if (oData instanceof UndoRedoData_SheetRemove)
    return { sheetId: oData.sheetId, range: new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0), kind: 'all' };
  switch (nActionType) {
    case items.historyitem_Worksheet_ChangeMerge: {
      const range = (oData as UndoRedoData_FromTo<Range | null>).to;
      return range && { sheetId, range, kind: 'text' };
    }
    case items.historyitem_Worksheet_ChangeHyperlink: {
      const link = (oData as UndoRedoData_FromTo<{ readonly bbox: Range } | null>).to;
      return link && { sheetId, range: link.bbox, kind: 'link' };
    }
    case items.historyitem_Worksheet_MoveCells:
      return 'bbox' in oData!
        ? { sheetId, range: (oData as BlockForm).bbox, kind: 'text' }
        : { ...movedTo(oData as MoveForm), kind: 'all' };
  }
  return null;
}
const movedTo = (form: MoveForm): Place => ({ sheetId: form.target, range: targetOf(form) });

const linksOf = ({ hyperlinkManager }: Worksheet): Range[] => hyperlinkManager.getAll().map(({ bbox }) => bbox);
/** The cells that have, besides a text, what somebody has made for them. That goes with them, and new texts leave it there. */
const cellsWith = (ws: Worksheet, kind: Taken['kind']): Range[] => {
  if (kind === 'text') return [];
  return kind === 'link'
    ? linksOf(ws)
    : [...linksOf(ws), ...commentedCells([], keptOf(ws)), ...sparklineCells([], keptOf(ws))];
};

/** What somebody has written: where that was for him, and where it is behind what others have done. */
export interface Written {
  readonly kind: Taken['kind'];
  readonly was: Place;
  readonly is: Place;
}
/** What a change has written that is made behind others. */
export function writtenBy(change: Change, others: readonly Change[]): Written[] {
  const isWriting = valuesIn(change).length > 0 || change.nActionType === items.historyitem_Worksheet_ChangeHyperlink;
  const taken = isWriting && takenBy(change);
  if (!taken) return [];
  return partsBehind(taken, others).flatMap(({ was, is }) =>
    is ? { kind: taken.kind, was: { ...taken, range: was }, is } : [],
  );
}

/**
 * Where a cell was before some changes; null for one that is new, has come as a copy, or was under a block. So is one of which
 * somebody had a copy that isn't made: for him, its text was there.
 */
function originOf(cell: Place, changes: readonly Change[]): Place | null {
  return changes.reduceRight<Place | null>((now, change) => {
    if (!now || hasCopied(change, now) || isLeftBy([change], now)) return null;
    const before = placeAfter(now, backOf(change));
    return before && change.oData instanceof MadeBefore && change.oData.lacksCopyOf(before) ? null : before;
  }, cell);
}

/** Whether a change may put some cells elsewhere than others of their lines. */
export const isParting = ({ oData }: Change): boolean =>
  oData instanceof UndoRedoData_ShiftCells
    ? !isOfWholeLines(oData)
    : oData instanceof MadeBefore || oData instanceof UndoRedoData_SortCells || 'offset' in oData!;

/**
 * Whether somebody's change, as it is made behind others, replaces texts, comments or the like that he had elsewhere, or didn't
 * know: these have come to its place since. What comes back to lines that he has removed counts with `isReturnedLeft`.
 */
export function coversOthers(
  workbook: Workbook,
  change: Change,
  now: readonly Change[],
  since: readonly Change[],
  written: readonly Written[],
  isReturnedLeft = false,
): boolean {
  const wanted = since.some(isParting) ? takenBy(change) : null;
  if (!wanted) return false;
  const texts = now.flatMap(valuesIn).map(({ nSheetId, oData }) => {
    const { nRow, nCol } = oData as UndoRedoData_CellSimpleData;
    return `${nSheetId} ${nRow} ${nCol}`;
  });
  if (new Set(texts).size < texts.length) return true;
  // What comes back to a line that was removed since goes with that. All else would hide it.
  const { oData: data } = change;
  const isRemoving = data instanceof UndoRedoData_ShiftCells || data instanceof UndoRedoData_SheetRemove;
  const isNewLeft =
    isReturnedLeft || !isRemoving || !since.some(({ oData }) => oData instanceof MadeBefore && oData.isReversal);
  return now.some((one) => {
    const taken = takenBy(one);
    const ws = taken && workbook.getWorksheetById(taken.sheetId);
    if (!ws) return false;
    const { sheetId, range, kind } = taken;
    const isForeign = (row: number, col: number, known = written): boolean => {
      const cell = { sheetId, range: new Range(col, row, col, row) };
      const own = ownPlaceOf(cell, known) ?? originOf(cell, since);
      return own ? own.sheetId !== wanted.sheetId || !wanted.range.containsRange(own.range) : isNewLeft;
    };
    let isCovered = cellsWith(ws, kind).some((own) => range.containsRange(own) && isForeign(own.r1, own.c1));
    if (kind === 'link') return isCovered;
    // Who has linked a cell has written no text there.
    const ownTexts = written.filter((one) => one.kind === 'text');
    // Joined cells show the text of their first one, whoever has put it there.
    const isShown = (row: number, col: number): boolean =>
      one.nActionType === items.historyitem_Worksheet_ChangeMerge && row === range.r1 && col === range.c1;
    ws.getRange3(range.r1, range.c1, range.r2, range.c2)._foreachNoEmpty((cell, row, col) => {
      isCovered ||= cell.hasContent() && !isShown(row, col) && isForeign(row, col, ownTexts);
    });
    return isCovered;
  });
}

/** Where a cell was for who has written into it. */
function ownPlaceOf({ sheetId, range }: Place, written: readonly Written[]): Place | null {
  const found = written.findLast(({ is }) => is.sheetId === sheetId && is.range.containsRange(range));
  if (!found) return null;
  const { was, is } = found;
  const own = range.clone();
  own.setOffset(new CellBase(was.range.r1 - is.range.r1, was.range.c1 - is.range.c1));
  return { sheetId: was.sheetId, range: own };
}
