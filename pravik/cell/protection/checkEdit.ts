import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/spreadsheetSheet.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import type { Range } from '../base/Range.ts';
import type { SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import type {
  UndoRedoData_FromTo,
  UndoRedoData_IndexSimpleProp,
  UndoRedoData_ShiftCells,
} from '../history/UndoRedoData.ts';
import { pivotsIn } from '../pivots/pivotsOf.ts';
import type { RowHeightProp } from '../sheet/Row.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { Permission } from './CSheetProtection.ts';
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
const moving: readonly number[] = [items.historyitem_Worksheet_ShiftCells, items.historyitem_Worksheet_SortCells];

/** Whether people may change all cells of a range. */
export function isRangeOpen(ws: Worksheet, { r1, c1, r2, c2 }: Range): boolean {
  for (let row = r1; row <= Math.min(r2, ws.nRowsCount - 1); row++)
    for (let col = c1; col <= Math.min(c2, ws.nColsCount - 1); col++) if (!isCellOpen(ws, row, col)) return false;
  return true;
}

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

class SheetCheck {
  private readonly values = new Set<string>();
  private readonly types: ReadonlySet<number>;
  /** The cells of pivot tables that change, before and after, where people may change these. */
  private readonly reports: readonly Range[];

  constructor(
    private readonly ws: Worksheet,
    private readonly changes: readonly SpreadsheetHistoryItem[],
  ) {
    this.types = new Set(changes.map(({ Type }) => Type));
    this.reports = ws.sheetProtection!.allows('pivotTables') ? changes.flatMap(reportsIn) : [];
    for (const { Type, Range: range } of changes)
      if (valueChanges.includes(Type) && range) this.values.add(range.getName());
  }

  isAllowed(): boolean {
    return this.changes.every((change) => this.allows(change));
  }

  private allows({ Class, Type, Range: range, Data }: SpreadsheetHistoryItem): boolean {
    const protection = this.ws.sheetProtection!;
    if (Class === null) return protection.allows('objects');
    const isSorting = this.types.has(items.historyitem_Worksheet_SortCells);
    if (range && this.reports.some((report) => report.containsRange(range))) return true;
    if (valueChanges.includes(Type)) return isSorting || range === null || isRangeOpen(this.ws, range);
    const kind = kindOf(Type);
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
            ...(protection.allows('pivotTables') ? [SheetItem.PivotTables] : []),
          ]) &&
          (isSameViews(Data as BelongingsChange) || protection.allows('autoFilter'))
        );
      case items.historyitem_Worksheet_ChangeMerge:
      case items.historyitem_Worksheet_MoveCells:
        return moving.some((one) => this.types.has(one));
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
function isOthersAffair(ws: Worksheet, { Type, Range: range, Data }: SpreadsheetHistoryItem): boolean {
  if (Type === items.historyitem_Worksheet_ShiftCells) {
    const { bbox, isInsert } = Data as UndoRedoData_ShiftCells;
    return !isInsert && ws.isIntersectionOtherUserProtectedRanges(bbox);
  }
  const isOfCells = [Kind.Cell, Kind.RowOrColumn].includes(kindOf(Type) as 3 | 4) || cellChanges.includes(Type);
  return isOfCells && range !== null && ws.isIntersectionOtherUserProtectedRanges(range);
}

/** Whether a step changes what is protected: a member of `c_oKweError.ID`. */
export function checkEdit(workbook: Workbook, changes: readonly SpreadsheetHistoryItem[]): number {
  if (workbook.workbookProtection?.lockStructure && changes.some(({ Type }) => structural.includes(Type)))
    return ProtectedWorkbook;
  for (const ws of workbook.aWorksheets) {
    if (userProtectedRangesOf(ws).length > 0)
      for (const change of changes)
        if (change.SheetId === ws.getId() && isOthersAffair(ws, change)) return UserProtectedRange;
    if (!ws.getSheetProtection()) continue;
    const own = changes.filter(
      ({ SheetId, Class }) => SheetId === ws.getId() || (Class === null && ws === workbook.getActiveWs()),
    );
    if (own.length > 0 && !new SheetCheck(ws, own).isAllowed()) return ProtectedSheet;
  }
  return No;
}
