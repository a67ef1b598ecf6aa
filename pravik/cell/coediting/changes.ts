import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { CellBase } from '../base/CellBase.ts';
import type { Range } from '../base/Range.ts';
import { Belongings } from '../belongings/followers.ts';
import { type SpreadsheetHistoryItem, sheetHistory } from '../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_CellData,
  UndoRedoData_CellSimpleData,
  UndoRedoData_CellValueData,
  UndoRedoData_ClrScheme,
  UndoRedoData_FromTo,
  UndoRedoData_GrownRows,
  UndoRedoData_IndexSimpleProp,
  UndoRedoData_Rows,
  UndoRedoData_SheetAdd,
  UndoRedoData_SheetRemove,
  UndoRedoData_ShiftCells,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import { UndoRedoItemSerializable } from '../history/UndoRedoItemSerializable.ts';
import { g_oUndoRedoCell, g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import type { Hyperlink } from '../sheet/links/Hyperlink.ts';
import type { StoredBlocks } from '../sheet/worksheetMove.ts';
import type { Crossing } from '../sheet/worksheetShift.ts';

// A change in the form in which it is made: by its values, wherever and however often. What it was made from at first, as
// texts before it or cells that it moved, is found anew each time.

export type Change = UndoRedoItemSerializable;

/** A block of cells goes to another place, or a copy of it does. */
export interface MoveForm {
  from: Range;
  offset: CellBase;
  target: string;
  isCopy: boolean;
}
/** A block has just these cells. */
export interface BlockForm {
  bbox: Range;
  cells: UndoRedoData_CellSimpleData<UndoRedoData_CellData>[];
}
/** A name stands for something else, because that has moved. */
export interface NameForm {
  name: string;
  scope: string | null;
  Ref: string;
}
/** A link of some cells. */
export interface LinkForm {
  bbox: Range;
  data: Hyperlink;
}
/** Cells that were removed come back, with what stood in them. */
export class RestoredCells extends UndoRedoData_ShiftCells {
  /** What has become of their formulas since, each by its row and column among them. */
  readonly texts: ((text: string, row: number, col: number) => string)[] = [];
  readonly crossings: Crossing[] = [];
  constructor(bbox: Range, isHorizontal: boolean, kept: object | null) {
    super(bbox, isHorizontal, true, kept);
  }
}

/** What a change does that says itself how it is taken back. */
export abstract class Reversible {
  abstract get back(): Reversible;
}

/** Whether a change of the names only takes some away. */
export function removesNames({ nActionType, oData }: Change): boolean {
  if (nActionType !== items.historyitem_Workbook_DefinedNamesChange) return false;
  const { from, to } = oData as UndoRedoData_FromTo<{ names: readonly object[] }>;
  return to!.names.length < from!.names.length;
}

export const isBelongings = ({ nActionType }: Change): boolean =>
  nActionType === items.historyitem_Worksheet_ChangeBelongings;

export const withData = (change: Change, oData: object, nSheetId = change.nSheetId): Change =>
  new UndoRedoItemSerializable(change.oClass, change.nActionType, nSheetId, oData);

const values: ReadonlySet<number> = new Set([
  items.historyitem_Cell_ChangeValue,
  items.historyitem_Cell_ChangeArrayValueFormat,
]);
/** What of a cell a change is about. */
export type ChangedPart = 'all' | 'value' | 'format';
export const partOfCell = ({ oClass, nActionType }: Change): ChangedPart =>
  oClass !== g_oUndoRedoCell ? 'all' : values.has(nActionType) ? 'value' : 'format';
export const isOfValue = (change: Change): boolean =>
  change.oData instanceof UndoRedoData_CellSimpleData && partOfCell(change) === 'value';
export const isOfLook = (change: Change): boolean =>
  change.oData instanceof UndoRedoData_CellSimpleData && partOfCell(change) === 'format';

/** Whether a change puts cells in the place of all that a range had. */
export const isBlock = ({ nActionType, oData }: Change): boolean =>
  nActionType === items.historyitem_Worksheet_MoveCells && 'bbox' in oData!;

/** The values that a change gives to cells, each as a change of its own. */
export function valuesIn(change: Change): Change[] {
  const { oData, nSheetId } = change;
  if (oData instanceof UndoRedoData_CellSimpleData && oData.oNewVal instanceof UndoRedoData_CellValueData)
    return [change];
  const cells = isBlock(change) ? (oData as BlockForm).cells : [oData];
  return cells.flatMap((cell) => {
    // Cells that come back are whole.
    if (!(cell instanceof UndoRedoData_CellSimpleData && cell.oNewVal instanceof UndoRedoData_CellData)) return [];
    return valueChange(cell.nRow, cell.nCol, cell.oNewVal, nSheetId);
  });
}
function valueChange(row: number, col: number, { value }: UndoRedoData_CellData, sheetId: string | null): Change {
  const data = new UndoRedoData_CellSimpleData(row, col, null, value);
  return new UndoRedoItemSerializable(g_oUndoRedoCell, items.historyitem_Cell_ChangeValue, sheetId, data);
}
/** The link that a change gives to cells. */
export const linkIn = ({ nActionType, oData }: Change): LinkForm | null =>
  nActionType === items.historyitem_Worksheet_ChangeHyperlink
    ? (oData as UndoRedoData_FromTo<LinkForm | null>).to
    : null;

export const hasText = ({ formula, value }: UndoRedoData_CellValueData): boolean =>
  formula !== null || (value !== null && (value.number !== null || !!(value.text ?? value.multiText)));
/** The formula that a change of a value gives a cell. */
export const formulaOf = ({ oData }: Change): string | null =>
  (oData as UndoRedoData_CellSimpleData<UndoRedoData_CellValueData>).oNewVal.formula;
/** Whether a change gives cells formulas that name others which are gone. */
export const isBroken = (change: Change): boolean =>
  valuesIn(change).some((one) => formulaOf(one)?.includes('#REF!') === true);

/** The cells that a block had. Those that have come since go. */
function cellsOf(now: StoredBlocks, wanted: StoredBlocks): Change[] {
  return wanted.blocks.flatMap((block, place) => {
    const sheetId = block.ws.getId();
    const cells = new Map<string, UndoRedoData_CellSimpleData<UndoRedoData_CellData | null>>();
    now.blocks[place]?.forEach(({ nRow, nCol }) => {
      cells.set(`${nRow} ${nCol}`, new UndoRedoData_CellSimpleData<null>(nRow, nCol, null, null));
    });
    for (const cell of cellsIn(block)) cells.set(`${cell.nRow} ${cell.nCol}`, cell);
    return Array.from(
      cells.values(),
      (cell) =>
        new UndoRedoItemSerializable(g_oUndoRedoWorksheet, items.historyitem_Worksheet_RemoveCell, sheetId, cell),
    );
  });
}
function cellsIn(block: StoredBlocks['blocks'][number]): UndoRedoData_CellSimpleData<UndoRedoData_CellData>[] {
  const cells: UndoRedoData_CellSimpleData<UndoRedoData_CellData>[] = [];
  block.forEach((cell) => {
    const data = new UndoRedoData_CellData(cell.getValueData(), cell.xfs);
    cells.push(new UndoRedoData_CellSimpleData<UndoRedoData_CellData>(cell.nRow, cell.nCol, null!, data));
  });
  return cells;
}

/** The formulas in some cells before a block was moved, or after that. */
export const formulasIn = ({ blocks }: StoredBlocks, sheetId: string, range: Range): Change[] =>
  blocks
    .filter(({ ws }) => ws.getId() === sheetId)
    .flatMap(cellsIn)
    .flatMap(({ nRow, nCol, oNewVal }) =>
      oNewVal.value.formula !== null && range.contains(nCol, nRow) ? valueChange(nRow, nCol, oNewVal, sheetId) : [],
    );

/** Where a block goes. */
export function targetOf({ from, offset }: MoveForm): Range {
  const to = from.clone();
  to.setOffset(offset);
  return to;
}

/** The change that takes moved cells back. */
export function movedBack(change: Change, form: MoveForm): Change {
  const { offset, target, isCopy } = form;
  const back = new CellBase(-offset.row, -offset.col);
  const data: MoveForm = { from: targetOf(form), offset: back, target: change.nSheetId!, isCopy };
  return withData(change, data, target);
}

function ofBlocks(change: Change, before: StoredBlocks, after: StoredBlocks, isBack: boolean): Change[] {
  const { change: moved } = after;
  if (moved) {
    const { from, offset, target, isCopy, sheet } = moved;
    const form: MoveForm = { from, offset, target: target.getId(), isCopy };
    const made = withData(change, form, sheet.getId());
    if (!isBack) return [made];
    if (!isCopy) {
      const back = movedBack(made, form);
      const to = (back.oData as MoveForm).from;
      // What was there comes back, once what was put there is gone.
      const former = cellsOf(after, before).filter(({ nSheetId, oData }) => {
        const { nRow, nCol } = oData as UndoRedoData_CellSimpleData<unknown>;
        const isHome = nSheetId === made.nSheetId && from.contains(nCol, nRow);
        return nSheetId === form.target && to.contains(nCol, nRow) && !isHome;
      });
      return [back, ...former];
    }
  }
  if (isBack) return cellsOf(after, before);
  return after.blocks.map((block) =>
    withData(change, { bbox: block.bbox, cells: cellsIn(block) } satisfies BlockForm, block.ws.getId()),
  );
}

function ofSheets(change: Change, isBack: boolean): Change[] {
  const { oData } = change;
  if (oData instanceof UndoRedoData_SheetRemove) {
    const { index, sheetId, sheet, isMove } = oData;
    // A sheet that is moved has a change of its own for that.
    if (!isBack) return isMove ? [] : [change];
    // Everybody still has a sheet that was removed.
    return [
      withData(change, new UndoRedoData_SheetAdd(index, '', null, sheetId, null, sheet, isMove ? sheetId : null)),
    ];
  }
  const { insertBefore, sheetid, movedSheetId } = oData as UndoRedoData_SheetAdd;
  if (!isBack) return [change];
  return movedSheetId === null ? [withData(change, new UndoRedoData_SheetRemove(insertBefore, sheetid, null))] : [];
}

/** What makes an item of the history again, or takes it back: nothing where others find that by themselves. */
export function changesOf(item: SpreadsheetHistoryItem, isBack = false): Change[] {
  const { Class, Type, Data } = item;
  if (!Class) return [];
  const isUndo = isBack !== item.IsReversed;
  const change = sheetHistory().Item_ToSerializable(item);
  const chosen = <T>(from: T, to: T): T => (isUndo ? from : to);
  switch (Type) {
    case items.historyitem_Worksheet_MakeCell:
      return isUndo ? [] : [change];
    case items.historyitem_Worksheet_MoveCells: {
      const { from, to } = Data as UndoRedoData_FromTo<StoredBlocks>;
      return ofBlocks(change, from, to, isUndo);
    }
    case items.historyitem_Workbook_DefinedNamesChangeUndo: {
      const { from, to } = Data as UndoRedoData_FromTo<{
        name: { Name: string; LocalSheetId: string | null };
        Ref: string;
      }>;
      const { name, Ref } = chosen(from, to);
      return [withData(change, { name: name.Name, scope: name.LocalSheetId, Ref } satisfies NameForm)];
    }
    case items.historyitem_Workbook_SheetAdd:
    case items.historyitem_Workbook_SheetRemove:
      return ofSheets(change, isUndo);
  }
  if (Data instanceof UndoRedoData_CellSimpleData)
    return [
      withData(change, new UndoRedoData_CellSimpleData(Data.nRow, Data.nCol, null, chosen(Data.oOldVal, Data.oNewVal))),
    ];
  if (Data instanceof UndoRedoData_IndexSimpleProp) {
    const { index, bRow, oOldVal, oNewVal } = Data;
    const value = chosen(oOldVal, oNewVal);
    const length = Data instanceof UndoRedoData_Rows ? Data.last - index + 1 : 1;
    return Array.from({ length }, (_, place) =>
      withData(change, new UndoRedoData_IndexSimpleProp(index + place, bRow, null, value)),
    );
  }
  if (Data instanceof UndoRedoData_ShiftCells) {
    const { bbox, isHorizontal, isInsert, kept } = Data;
    if (isUndo && !isInsert) return [withData(change, new RestoredCells(bbox, isHorizontal, kept))];
    return [withData(change, new UndoRedoData_ShiftCells(bbox, isHorizontal, isInsert !== isUndo))];
  }
  if (Data instanceof UndoRedoData_SortCells) {
    const { bbox, from, to, isByRow, keys } = Data;
    return [withData(change, isUndo ? new UndoRedoData_SortCells(bbox, to, from, isByRow, keys) : Data)];
  }
  if (Data instanceof UndoRedoData_GrownRows) return [withData(change, isUndo ? Data.back : Data)];
  if (Data instanceof Reversible) return [withData(change, isUndo ? Data.back : Data)];
  if (Data instanceof UndoRedoData_ClrScheme)
    return [withData(change, new UndoRedoData_ClrScheme(null, chosen(Data.oldVal, Data.newVal)))];
  if (Data instanceof UndoRedoData_FromTo) {
    const [from, to] = [Data.from, Data.to].map((one) => (one instanceof Belongings ? one.asMade : one));
    return [withData(change, isUndo ? new UndoRedoData_FromTo(to, from) : new UndoRedoData_FromTo(from, to))];
  }
  return [change];
}
