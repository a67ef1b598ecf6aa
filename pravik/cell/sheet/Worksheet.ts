import { g_oIdCounter, g_oTableId } from '../../common/base/globals.ts';
import type { kwe_CHandlersList } from '../../common/base/kwe_CHandlersList.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import { translateManager } from '../../common/base/translateManager.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import type { PivotRecord } from '../binary/pivotItems.ts';
import type { DrawingBase } from '../drawings/DrawingBase.ts';
import { drawingsOf } from '../drawings/sheetDrawings.ts';
import { SheetMemory } from '../memory/SheetMemory.ts';
import { pivotsOf } from '../pivots/pivotsOf.ts';
import { worksheetPivots } from '../pivots/worksheetPivots.ts';
import type { CSheetProtection } from '../protection/CSheetProtection.ts';
import type { AutoFilter } from '../tables/AutoFilter.ts';
import type { CT_NamedSheetView } from '../tables/NamedSheetView.ts';
import { SheetMergedStyles } from '../tables/SheetMergedStyles.ts';
import type { TablePart } from '../tables/TablePart.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { cellRecordSize, lastRowIn } from './cells/cellRecord.ts';
import type { Col } from './lines/Col.ts';
import { HiddenManager } from './lines/HiddenManager.ts';
import { Row, rowRecordSize } from './lines/Row.ts';
import { Hyperlink } from './links/Hyperlink.ts';
import { RangeDataManager } from './ranges/RangeDataManager.ts';
import { worksheetSort } from './ranges/rangeSort.ts';
import { SelectionRange } from './ranges/SelectionRange.ts';
import { kwe_CSheetPr, kwe_CSheetViewSettings } from './SheetViewSettings.ts';
import { worksheetCells } from './worksheetCells.ts';
import { worksheetFormulas } from './worksheetFormulas.ts';
import { worksheetLimits } from './worksheetLimits.ts';
import { worksheetMove } from './worksheetMove.ts';
import { worksheetNamedViews } from './worksheetNamedViews.ts';
import { worksheetPages } from './worksheetPages.ts';
import { recordHyperlinkChange, recordMergeChange, worksheetProperties } from './worksheetProperties.ts';
import { worksheetSearch } from './worksheetSearch.ts';
import { worksheetShift } from './worksheetShift.ts';
import { worksheetSizes } from './worksheetSizes.ts';
import { worksheetTables } from './worksheetTables.ts';
import { worksheetUserRanges } from './worksheetUserRanges.ts';

/** What rows and columns look like that say nothing of it. */
export class SheetFormatPr {
  nBaseColWidth: number | null = null;
  dDefaultColWidth: number | null = null;
  nOutlineLevelCol = 0;
  oAllRow: Row | null = null;
  kept: KeptItems | undefined;
}

/** Counted from 1 on; 0 where the cell has none. */
export interface CellMetadata {
  cm: number;
  vm: number;
}

const groups = [
  worksheetCells,
  worksheetProperties,
  worksheetFormulas,
  worksheetTables,
  worksheetLimits,
  worksheetShift,
  worksheetMove,
  worksheetSort,
  worksheetSearch,
  worksheetSizes,
  worksheetPages,
  worksheetNamedViews,
  worksheetUserRanges,
  worksheetPivots,
] as const;

export interface Worksheet extends MethodsIn<typeof groups> {}

/** A sheet of a workbook. Its cells are records in one store for each column, its rows records in another. */
export class Worksheet {
  readonly workbook: Workbook;
  readonly Id: string;
  /** The place among the workbook's sheets. */
  index: number;
  sName: string;
  /** The number that the file has for the sheet, which other parts of the file name; 0 before it has its place. */
  fileId = 0;
  bHidden: boolean | null = false;
  /** The sheet is one chart, and has no cells. */
  isChart = false;
  /** What the file has the sheet for, if not for cells: a member of `OlderSheetKind`. Here it is a sheet as others are. */
  olderKind: number | null = null;
  /** Only macros show the sheet again. This counts while it is hidden. */
  isVeryHidden = false;
  handlers: kwe_CHandlersList | null = null;

  readonly cellsByCol: (SheetMemory | undefined)[] = [];
  /** One more than the last row that has cells; the others count the rows and columns that anything is said of. */
  cellsByColRowsCount = 0;
  nRowsCount = 0;
  nColsCount = 0;
  readonly aCols: (Col | undefined)[] = [];
  /** Stands for all columns without a record. */
  oAllCol: Col | null = null;
  readonly rowsData = new SheetMemory(rowRecordSize, gc_nMaxRow0);
  oSheetFormatPr = new SheetFormatPr();
  /** Rows or columns have lost formats, which an undo brings back: cells that have come since would stay without. */
  hadLineFormats = false;
  readonly hiddenManager = new HiddenManager(this);

  readonly mergeManager = new RangeDataManager<null>(
    () => null,
    (before, after) => recordMergeChange(this, before, after),
    (bbox, isTorn) => !isTorn && !bbox.isOneCell(),
  );
  readonly hyperlinkManager = new RangeDataManager<Hyperlink>(
    () => new Hyperlink(),
    (before, after) => recordHyperlinkChange(this, before, after),
  );

  TableParts: TablePart[] = [];
  AutoFilter: AutoFilter | null = null;
  readonly sheetMergedStyles = new SheetMergedStyles(this);

  sheetViews: kwe_CSheetViewSettings[] = [];
  /** How other windows show the sheet, as the file has it. */
  furtherViews: Uint8Array[] = [];
  sheetPr: kwe_CSheetPr | null = null;
  selectionRange = new SelectionRange(this);
  /** The cells are protected against changes, but for those whose format allows them. */
  sheetProtection: CSheetProtection | null = null;
  /** Views with filters of their own, and the id of the one that is shown. */
  aNamedSheetViews: readonly CT_NamedSheetView[] = [];
  activeNamedSheetView: string | null = null;
  /** The filters by which that view has hidden rows last. */
  shownColumnFilters: CT_NamedSheetView['columnFilters'] | null = null;
  /** Tells the rows that a filter of the named view that is shown decides on; null where there is no such view. */
  viewFilter: ((row: number) => boolean) | null = null;
  /** Operations leave out rows that are hidden. */
  bExcludeHiddenRows = false;
  /** Places among the workbook's metadata for the few cells whose value is more than it shows. */
  cellMetadata: Map<number, CellMetadata> | null = null;
  /** What the file says besides: rules, validations, comments, drawings and more. */
  kept?: KeptItems | undefined;

  constructor(workbook: Workbook, index: number, id: string = g_oIdCounter.Get_NewId()) {
    this.workbook = workbook;
    this.index = index;
    this.Id = id;
    this.sName = workbook.getUniqueSheetNameFrom(translateManager.getValue('Sheet'), false);
    g_oTableId.Add(this, id);
  }

  /** Pictures, shapes and charts, the lowest first. */
  get Drawings(): readonly DrawingBase[] {
    return drawingsOf(this);
  }

  get pivotTables(): readonly PivotRecord[] {
    return pivotsOf(this);
  }

  getId(): string {
    return this.Id;
  }

  Get_Id(): string {
    return this.Id;
  }

  getIndex(): number {
    return this.index;
  }

  getName(): string {
    return this.sName;
  }

  getHidden(): boolean {
    return this.bHidden === true;
  }

  getSelection(): SelectionRange {
    return this.selectionRange;
  }

  getSheetView(): kwe_CSheetViewSettings {
    if (this.sheetViews.length === 0) this.sheetViews.push(new kwe_CSheetViewSettings());
    return this.sheetViews[0]!;
  }

  getSheetPr(): kwe_CSheetPr {
    this.sheetPr ??= new kwe_CSheetPr();
    return this.sheetPr;
  }

  /** The store of a column's cells, made when the first one comes. */
  getColData(col: number): SheetMemory {
    let store = this.cellsByCol[col];
    if (!store) {
      store = new SheetMemory(cellRecordSize, gc_nMaxRow0);
      // No gaps in the list: those make it slow.
      while (this.cellsByCol.length < col) this.cellsByCol.push(undefined);
      this.cellsByCol[col] = store;
    }
    return store;
  }

  getColDataNoEmpty(col: number): SheetMemory | undefined {
    return this.cellsByCol[col];
  }

  getColDataLength(): number {
    return this.cellsByCol.length;
  }

  getRowsCount(): number {
    return this.nRowsCount;
  }

  getColsCount(): number {
    return this.nColsCount;
  }

  setColsCount(count: number): void {
    this.nColsCount = Math.min(Math.max(this.nColsCount, count), gc_nMaxCol0 + 1);
  }

  setRowsCount(count: number): void {
    this.nRowsCount = Math.min(Math.max(this.nRowsCount, count), gc_nMaxRow0 + 1);
  }

  /** The cells from the first to the last with something in them; null on an empty sheet. */
  getMinimalRange(): Range | null {
    let range: Range | null = null;
    for (const [col, store] of this.cellsByCol.entries()) {
      const last = store ? lastRowIn(store, true) : -1;
      if (!store || last < 0) continue;
      range ??= new Range(col, store.getMinIndex(), col, last);
      range.union3(col, store.getMinIndex()).union3(col, last);
    }
    return range;
  }

  /** Makes a sheet that was read, or is new, ready to work with. */
  initPostOpen(handlers: kwe_CHandlersList | null): void {
    this.handlers = handlers;
    this.getSheetView();
    this.hiddenManager.initPostOpen();
  }

  getAllRow(): Row {
    this.oSheetFormatPr.oAllRow ??= new Row(this);
    return this.oSheetFormatPr.oAllRow;
  }
}
addMethods(Worksheet, groups);
