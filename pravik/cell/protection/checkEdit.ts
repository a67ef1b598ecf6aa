import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import type { Range } from '../base/Range.ts';
import { type AnchorRecord, readAnchor, recordIn } from '../binary/drawingItems.ts';
import { drawingsOfChanges, drawingWith } from '../drawings/changedDrawings.ts';
import type { DrawingBase } from '../drawings/DrawingBase.ts';
import { cellsOf, Follows, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import type {
  UndoRedoData_CellSimpleData,
  UndoRedoData_CellValueData,
  UndoRedoData_FromTo,
  UndoRedoData_IndexSimpleProp,
  UndoRedoData_ShiftCells,
} from '../history/UndoRedoData.ts';
import { pivotsIn } from '../pivots/pivotsOf.ts';
import type { RowHeightProp } from '../sheet/lines/Row.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { Permission } from './CSheetProtection.ts';
import { blocksBefore, FormerFormats } from './FormerFormats.ts';
import { bringsHidden } from './hiddenSources.ts';
import { isCellOpen } from './protectedRanges.ts';
import { userProtectedRangesOf } from './userProtectedRanges.ts';

const { No, ProtectedSheet, ProtectedWorkbook, UserProtectedRange } = c_oKweError.ID;

// Whoever changes something records it: what protected sheets and workbooks forbid is seen there, whatever the command was.

/** The classes of changes, by the first byte of their numbers. */
const Kind = { Sheet: 2, Cell: 3, RowOrColumn: 4 } as const;
const kindOf = (type: number): number => type >> 8;

const valueChanges: readonly number[] = [
  items.historyitem_Cell_ChangeValue,
  items.historyitem_Cell_ChangeArrayValueFormat,
  items.historyitem_Worksheet_RemoveCell,
];
/** What changes the list of sheets. */
const structural: readonly number[] = [
  items.historyitem_Workbook_SheetAdd,
  items.historyitem_Workbook_SheetRemove,
  items.historyitem_Worksheet_Rename,
  items.historyitem_Worksheet_Hide,
];
const tracks: Readonly<Record<number, Permission>> = {
  [items.historyitem_Worksheet_ColProp]: 'formatColumns',
  [items.historyitem_Worksheet_GroupCol]: 'formatColumns',
  [items.historyitem_Worksheet_CollapsedCol]: 'formatColumns',
  [items.historyitem_Worksheet_GroupRow]: 'formatRows',
  [items.historyitem_Worksheet_CollapsedRow]: 'formatRows',
};
/** What these do to the things that belong to cells is a part of them. */
const shifting: readonly number[] = [items.historyitem_Worksheet_ShiftCells, items.historyitem_Worksheet_SortCells];
const moving: readonly number[] = [...shifting, items.historyitem_Worksheet_MoveCells];

/** Whether people may change all cells of a range; with the formats that these had, if they may have got others since. */
export function isRangeOpen(
  ws: Worksheet,
  { r1, c1, r2, c2 }: Range,
  formatAt = (row: number, col: number): CellXfs | null => ws.getCellFormat(row, col),
): boolean {
  for (let row = r1; row <= Math.min(r2, ws.nRowsCount - 1); row++)
    for (let col = c1; col <= Math.min(c2, ws.nColsCount - 1); col++)
      if (!isCellOpen(ws, row, col, formatAt(row, col))) return false;
  return true;
}
/** Whether a format lets people change a cell, or see its formula, which another one keeps from them. */
const isOpening = (from: CellXfs | null | undefined, to: CellXfs | null | undefined): boolean =>
  (from?.getLocked() !== false && to?.getLocked() === false) || (from?.getHidden() === true && !to?.getHidden());

/** What sheets keep that changes nothing of their cells: how they are printed, what is watched, what their controls show. */
const harmless: readonly number[] = [
  SheetItem.PageMargins,
  SheetItem.PageSetup,
  SheetItem.PrintOptions,
  SheetItem.HeaderFooter,
  SheetItem.LegacyDrawingHF,
  SheetItem.RowBreaks,
  SheetItem.ColBreaks,
  SheetItem.CellWatches,
  SheetItem.Controls,
];
interface Belongings {
  readonly tables: unknown;
  readonly filter: unknown;
  readonly kept: KeptItems | undefined;
  readonly views: unknown;
}
type BelongingsChange = UndoRedoData_FromTo<Belongings>;

const isSameViews = ({ from, to }: BelongingsChange): boolean => from.views === to.views;

function isAroundCells({ from, to }: BelongingsChange, open: readonly number[]): boolean {
  const ignored = [...harmless, ...open];
  const others = ({ kept = [] }: Belongings): KeptItems => kept.filter(({ item }) => !ignored.includes(item));
  const [before, after] = [others(from), others(to)];
  const isSame = before.length === after.length && before.every((record, place) => record === after[place]);
  return isSame && from.tables === to.tables && from.filter === to.filter;
}

/** The cells of a sheet's pivot tables before and after a change of these. */
function reportsIn({ Type, Data }: SpreadsheetHistoryItem): Range[] {
  if (Type !== items.historyitem_Worksheet_ChangeBelongings) return [];
  const { from, to } = Data as BelongingsChange;
  const [before, after] = [pivotsIn(from.kept ?? []), pivotsIn(to.kept ?? [])];
  return before === after ? [] : [...before, ...after].flatMap(({ ranges }) => ranges);
}

/** Some drawings may be changed although their sheet is protected. */
const isOpen = (clientData: AnchorRecord['clientData'] | undefined): boolean => clientData?.fLocksWithSheet === false;

const isOfOpenDrawings = (change: CChangesBase): boolean => {
  const drawings = [...drawingsOfChanges([change])];
  return drawings.length > 0 && drawings.every((one) => isOpen((one.drawingBase as DrawingBase | null)?.clientData));
};

function areChangedDrawingsOpen({ from, to }: BelongingsChange): boolean {
  const [before, after] = [from, to].map(({ kept = [] }) =>
    kept.flatMap(({ item, bytes }) => (item === SheetItem.Drawings ? bytes : [])),
  ) as [Uint8Array[], Uint8Array[]];
  const changed = [...before.filter((one) => !after.includes(one)), ...after.filter((one) => !before.includes(one))];
  return changed.length > 0 && changed.every((list) => isOpen(readAnchor(recordIn(list)).clientData));
}

/** Whether a step only writes into texts that are open in locked drawings, whose size follows what is written. */
function isOfOpenTexts(changes: readonly SpreadsheetHistoryItem[]): boolean {
  const written = new Set<CGraphicObjectBase>();
  const drawn = changes.filter(({ Class }) => Class === null);
  return (
    drawn.length > 0 &&
    drawn.every(({ Data }) => {
      const { drawing, isInText = false } = drawingWith((Data as CChangesBase).Class) ?? {};
      if (!drawing || !isInText) return drawing !== undefined && written.has(drawing);
      if (drawing.fLocksText === false) written.add(drawing);
      return drawing.fLocksText === false;
    })
  );
}

class SheetCheck {
  private readonly values = new Set<string>();
  private readonly types: ReadonlySet<number>;
  /** The cells of pivot tables that change, before and after, where people may change these. */
  private readonly reports: readonly Range[];
  private readonly former: FormerFormats;
  private readonly areTextsOpen: boolean;

  constructor(
    private readonly ws: Worksheet,
    private readonly changes: readonly SpreadsheetHistoryItem[],
  ) {
    this.types = new Set(changes.map(({ Type }) => Type));
    this.reports = ws.sheetProtection!.allows('pivotTables') ? changes.flatMap(reportsIn) : [];
    this.former = new FormerFormats(ws, changes);
    this.areTextsOpen = isOfOpenTexts(changes);
    for (const change of changes) {
      const range = valueChanges.includes(change.Type) ? cellsOf(change) : null;
      if (range) this.values.add(range.getName());
    }
  }

  isAllowed(): boolean {
    return this.changes.every((change) => this.allows(change));
  }

  private wasOpen(range: Range): boolean {
    return isRangeOpen(this.ws, range, (row, col) => this.former.at(row, col));
  }

  /** Whether a change of formats ends what protects a cell, or a row or column. */
  private opens(kind: number, Data: object): boolean {
    const { ws } = this;
    if (kind === Kind.Cell) {
      const { nRow, nCol } = Data as UndoRedoData_CellSimpleData;
      return isOpening(this.former.at(nRow, nCol), ws.getCellFormat(nRow, nCol));
    }
    const { index, bRow, oldStyle, oOldVal } = Data as UndoRedoData_IndexSimpleProp<CellXfs | null>;
    let now: CellXfs | null | undefined = bRow ? null : ws._getColNoEmpty(index)?.xfs;
    if (bRow)
      ws._getRowNoEmpty(index, (row) => {
        now = row?.xfs;
      });
    return isOpening(oldStyle === undefined ? oOldVal : oldStyle, now);
  }

  private allows(change: SpreadsheetHistoryItem): boolean {
    const { Class, Type, Data } = change;
    const range = cellsOf(change);
    const protection = this.ws.sheetProtection!;
    if (Class === null)
      return protection.allows('objects') || this.areTextsOpen || isOfOpenDrawings(Data as CChangesBase);
    const isSorting = this.types.has(items.historyitem_Worksheet_SortCells);
    if (range && this.reports.some((report) => report.containsRange(range))) return true;
    if (valueChanges.includes(Type)) return isSorting || range === null || this.wasOpen(range);
    const kind = kindOf(Type);
    if ((kind === Kind.Cell || kind === Kind.RowOrColumn) && !isSorting && this.opens(kind, Data)) return false;
    // An entry may bring a format with it.
    if (kind === Kind.Cell)
      return isSorting || protection.allows('formatCells') || this.values.has(range?.getName() ?? '');
    if (kind === Kind.RowOrColumn) return protection.allows('formatCells');
    if (kind !== Kind.Sheet) return true;
    const track = tracks[Type];
    // Columns are made as wide as a report needs.
    if (track)
      return protection.allows(track) || (Type === items.historyitem_Worksheet_ColProp && this.reports.length > 0);
    const isFiltering = this.types.has(items.historyitem_Worksheet_ChangeFilter);
    switch (Type) {
      case items.historyitem_Worksheet_RowProp: {
        const { oOldVal: from, oNewVal: to } = Data as UndoRedoData_IndexSimpleProp<RowHeightProp>;
        // Rows follow the height of what they hold.
        const isByHand = from.hd !== to.hd || to.CustomHeight;
        return !isByHand || isFiltering || protection.allows('formatRows');
      }
      case items.historyitem_Worksheet_ChangeFilter:
        return protection.allows('autoFilter');
      case items.historyitem_Worksheet_ChangeHyperlink:
        return protection.allows('insertHyperlinks') || this.values.size > 0;
      case items.historyitem_Worksheet_SortCells:
        return protection.allows('sort') && range !== null && isRangeOpen(this.ws, range);
      case items.historyitem_Worksheet_ShiftCells:
        return this.allowsShift(Data as UndoRedoData_ShiftCells);
      case items.historyitem_Worksheet_ChangeBelongings:
        if (moving.some((one) => this.types.has(one)) || isFiltering) return true;
        return (
          isAroundCells(Data as BelongingsChange, [
            ...(protection.allows('objects') ? [SheetItem.Drawings, SheetItem.Slicers, SheetItem.TimelinesList] : []),
            ...(this.areTextsOpen || areChangedDrawingsOpen(Data as BelongingsChange) ? [SheetItem.Drawings] : []),
            ...(protection.allows('pivotTables') ? [SheetItem.PivotTables] : []),
          ]) &&
          (isSameViews(Data as BelongingsChange) || protection.allows('autoFilter'))
        );
      case items.historyitem_Worksheet_ChangeMerge:
        return moving.some((one) => this.types.has(one));
      case items.historyitem_Worksheet_MoveCells:
        return (
          shifting.some((one) => this.types.has(one)) ||
          blocksBefore(this.ws, change).every(({ bbox }) => this.wasOpen(bbox))
        );
      default:
        return true;
    }
  }

  private allowsShift({ bbox, isHorizontal, isInsert }: UndoRedoData_ShiftCells): boolean {
    const protection = this.ws.sheetProtection!;
    const { c1, r1, c2, r2 } = bbox;
    // Only whole rows and columns come and go.
    if (isHorizontal ? r1 > 0 || r2 < gc_nMaxRow0 : c1 > 0 || c2 < gc_nMaxCol0) return false;
    if (isHorizontal) return protection.allows(isInsert ? 'insertColumns' : 'deleteColumns');
    return protection.allows(isInsert ? 'insertRows' : 'deleteRows');
  }
}

/** What changes cells as such, besides their own changes. */
const cellChanges: readonly number[] = [
  items.historyitem_Worksheet_RemoveCell,
  items.historyitem_Worksheet_SortCells,
  items.historyitem_Worksheet_ChangeMerge,
  items.historyitem_Worksheet_ChangeHyperlink,
];

/** Whether a change is about cells that are there for others. */
function isOthersAffair(ws: Worksheet, change: SpreadsheetHistoryItem): boolean {
  const { Type, Data } = change;
  if (blocksBefore(ws, change).some(({ bbox }) => ws.isIntersectionOtherUserProtectedRanges(bbox))) return true;
  if (Type === items.historyitem_Worksheet_ShiftCells) {
    const { bbox, isInsert } = Data as UndoRedoData_ShiftCells;
    return !isInsert && ws.isIntersectionOtherUserProtectedRanges(bbox);
  }
  const isOfCells = [Kind.Cell, Kind.RowOrColumn].includes(kindOf(Type) as 3 | 4) || cellChanges.includes(Type);
  const range = isOfCells ? cellsOf(change) : null;
  return range !== null && ws.isIntersectionOtherUserProtectedRanges(range);
}

/** Whether a formula only goes on naming cells that have moved. One that loses some is changed. */
function isFollowingFormula({ Type, Follows: follows, Data }: SpreadsheetHistoryItem): boolean {
  if (Type !== items.historyitem_Cell_ChangeValue || follows === Follows.Nothing) return false;
  const { oOldVal, oNewVal } = Data as UndoRedoData_CellSimpleData<UndoRedoData_CellValueData | null>;
  return Boolean(oOldVal?.formula && oNewVal?.formula && !oNewVal.formula.includes('#REF!'));
}

/** What a step does to a sheet, but for what only follows from changes elsewhere, such as a new name in its rules. */
function changesOf(ws: Worksheet, changes: readonly SpreadsheetHistoryItem[]): SpreadsheetHistoryItem[] {
  const isOwn = (change: SpreadsheetHistoryItem): boolean =>
    change.SheetId === ws.getId() ||
    (change.Class === null && ws === ws.workbook.getActiveWs()) ||
    blocksBefore(ws, change).length > 0;
  const own: SpreadsheetHistoryItem[] = [];
  let waiting: SpreadsheetHistoryItem[] = [];
  let isMainOwn = true;
  const moves = changes.filter(({ Type }) => Type === items.historyitem_Worksheet_MoveCells);
  const isMovedElsewhere = moves.length > 0 && !moves.some(isOwn);
  for (const change of changes) {
    // Where nothing was moved, what goes on by itself only names other cells.
    if (isMovedElsewhere ? change.IsByItself : moves.length > 0 && isFollowingFormula(change)) continue;
    if (change.Follows === Follows.Nothing) {
      // A new name of the sheet changes no cell, though formulas there name it.
      isMainOwn = isOwn(change) && change.Type !== items.historyitem_Worksheet_Rename;
      if (isMainOwn) own.push(...waiting, change);
      waiting = [];
    } else if (!isOwn(change)) continue;
    else if (change.Follows === Follows.Next) waiting.push(change);
    else if (isMainOwn) own.push(change);
  }
  return own;
}

/** Whether a step changes what is protected: a member of `c_oKweError.ID`. */
export function checkEdit(workbook: Workbook, changes: readonly SpreadsheetHistoryItem[]): number {
  if (workbook.getWorkbookProtection() && changes.some(({ Type }) => structural.includes(Type)))
    return ProtectedWorkbook;
  for (const ws of workbook.aWorksheets) {
    const hasPeople = userProtectedRangesOf(ws).length > 0;
    if (!hasPeople && !ws.getSheetProtection()) continue;
    const own = changesOf(ws, changes);
    if (hasPeople && own.some((change) => isOthersAffair(ws, change))) return UserProtectedRange;
    if (!ws.getSheetProtection()) continue;
    if (own.length > 0 && !new SheetCheck(ws, own).isAllowed()) return ProtectedSheet;
  }
  return bringsHidden(workbook, changes) ? UserProtectedRange : No;
}
