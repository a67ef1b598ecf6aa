import { c_oSerWorksheetsTypes as SheetItem } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { c_oSerWorkbookTypes as BookItem } from '../../common/base/codes/binary/spreadsheetWorkbook.ts';
import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { bDate1904 } from '../../common/base/globals.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { CellValueType } from '../../common/numbers/constants.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { changeBelongings, changeKept } from '../belongings/followers.ts';
import { withItem } from '../belongings/keptLists.ts';
import { type PivotRecord, writePivotCaches, writePivotTables } from '../binary/pivotItems.ts';
import { UndoRedoData_CellValueData } from '../history/UndoRedoData.ts';
import { CCellValue } from '../sheet/cells/CCellValue.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { followItems } from '../slicers/followItems.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type CT_pivotTableDefinition, dataPlace } from './CT_pivotTableDefinition.ts';
import type { CT_PivotCacheDefinition } from './cache/CT_PivotCacheDefinition.ts';
import { CacheDate, type CacheValue } from './cache/cacheValues.ts';
import { c_oKweItemType } from './cache/itemTypes.ts';
import { followRules } from './following/followRules.ts';
import { FormatsManager } from './formats/FormatsManager.ts';
import { NewFormats, ReportFormats, withTime } from './formats/ReportFormats.ts';
import { CT_Error } from './itemRecords.ts';
import type { LaidItem } from './layout/axisItems.ts';
import { layoutPivot, type PivotLayout, plainItems } from './layout/layoutPivot.ts';
import { type ReportCell, type ReportTexts, ReportWords, reportCells, reportTexts } from './layout/reportCells.ts';
import { cachesOf, numberFormat, pivotsOf } from './pivotsOf.ts';
import type { PlacedPivot } from './refreshPivots.ts';

const { No, PivotOverlap, SheetIsFull } = c_oKweError.ID;

export function setPivots(ws: Worksheet, pivots: readonly PivotRecord[]): void {
  changeBelongings(ws, () => {
    ws.kept = withItem(keptOf(ws), SheetItem.PivotTables, writePivotTables(pivots));
  });
}
export function setCaches(workbook: Workbook, caches: readonly CT_PivotCacheDefinition[]): void {
  changeKept(workbook, withItem(keptOf(workbook), BookItem.PivotCaches, writePivotCaches(caches)));
}

/** Days from 1900 to 1904. */
const days1904 = 1462;
/** Two sums of the same numbers may differ in the last digits, by the order in which these were added. */
const isSameNumber = (one: number, other: number): boolean =>
  one === other || Math.abs(one - other) <= 1e-13 * Math.max(Math.abs(one), Math.abs(other));

function cellValueOf(value: CacheValue): CCellValue {
  if (value instanceof CT_Error) return new CCellValue({ type: CellValueType.Error, text: value.name });
  if (value instanceof CacheDate) return new CCellValue({ number: value.serial - (bDate1904 ? days1904 : 0) });
  if (typeof value === 'boolean') return new CCellValue({ type: CellValueType.Bool, number: value ? 1 : 0 });
  if (typeof value === 'string') return new CCellValue({ type: CellValueType.String, text: value });
  return new CCellValue({ number: value });
}

function isShown(cell: Cell, value: CCellValue): boolean {
  if (cell.formulaParsed) return false;
  const { number, text, type } = value;
  if (number === null && text === null) return cell.isNullText();
  if (cell.type !== type) return false;
  if (number !== null) return cell.number !== null && isSameNumber(cell.number, number);
  return cell.number === null && cell.getValueWithoutFormat() === text;
}

function write(ws: Worksheet, row: number, col: number, value: CacheValue, xfs: CellXfs | null): void {
  const next = cellValueOf(value);
  const isEmpty = value === null && xfs === null;
  const put = (cell: Cell): void => {
    if (!isShown(cell, next)) cell.setValueData(new UndoRedoData_CellValueData(null, next));
    // Formats go along with what a report shows, but which cells people may fill in is a matter of the place.
    if (cell.xfs !== xfs) cell.setLook(xfs);
  };
  if (isEmpty) ws._getCellNoEmpty(row, col, (cell) => cell && put(cell));
  else ws._getCell(row, col, put);
}

/** The words that the report has now, which may be in another language. */
function textsOf(ws: Worksheet, table: CT_pivotTableDefinition): ReportTexts {
  const { range, location } = table;
  const usual = reportTexts();
  if (!range) return usual;
  const textAt = (row: number, col: number): string | null =>
    ws
      .getCell3(range.r1 + row, range.c1 + col)
      .ofFirstCell((cell) => (cell.number === null ? cell.getValue() : null)) || null;
  const { firstDataRow, firstDataCol, firstHeaderRow } = location;
  const grand = table.rowItems.findIndex(({ t }) => t === c_oKweItemType.Grand);
  const isOneValue = !table.rowFields.includes(dataPlace);
  // Other forms have the names of fields there.
  const isCompact = ([first]: readonly number[]): boolean =>
    first !== undefined && first !== dataPlace && table.fields[first]!.compact;
  return {
    ...usual,
    rows: (firstDataCol > 0 && isCompact(table.rowFields) && textAt(firstDataRow - 1, 0)) || usual.rows,
    columns: (firstHeaderRow > 0 && isCompact(table.colFields) && textAt(0, firstDataCol)) || usual.columns,
    soleColumn: (firstHeaderRow > 1 && textAt(firstDataRow - 1, firstDataCol)) || usual.soleColumn,
    grand: (grand >= 0 && isOneValue && textAt(firstDataRow + grand, 0)) || usual.grand,
  };
}

/** What a pivot table becomes: it is laid out, and nothing has changed before it is applied. */
export class PivotChange {
  private readonly layout: PivotLayout;
  private readonly cells: (ReportCell | null)[][];
  private readonly texts: ReportTexts;
  private readonly words: ReportWords;
  /** The cells of the report. */
  readonly range: Range;

  constructor(
    readonly ws: Worksheet,
    /** The table as it is until now. */
    readonly old: PivotRecord | null,
    /** A copy, with all that changes. */
    private readonly table: CT_pivotTableDefinition,
    private readonly cache: CT_PivotCacheDefinition,
    /** Where the copy comes from, if the sheet doesn't have the table yet. */
    private readonly draft: PivotRecord | null = old,
  ) {
    this.texts = old ? textsOf(ws, old.table) : reportTexts();
    this.words = new ReportWords(cache, table, this.texts, ws.workbook);
    this.layout = layoutPivot(cache, table, ws);
    const { firstHeaderRow, firstDataRow, firstDataCol, height, width } = this.layout;
    this.cells = reportCells(this.layout, table, this.words, this.texts);
    const start = table.range ?? new Range(0, 0, 0, 0);
    // Fields above the report move it.
    const pages = (record: CT_pivotTableDefinition): number =>
      record.pageFields.length ? record.location.rowPageCount + 1 : 0;
    const top = old ? this.topFor(old, pages(old.table), pages(table)) : start.r1;
    this.range = new Range(start.c1, top, start.c1 + width - 1, top + height - 1);
    Object.assign(table.location, { ref: this.range.getName(), firstHeaderRow, firstDataRow, firstDataCol });
    table.rowItems = plainItems(this.layout.rows);
    table.colItems = plainItems(this.layout.cols);
  }

  /** The first row of the report, with so many rows above it for fields. It moves only where there is no room for these. */
  private topFor(old: PivotRecord, before: number, now: number): number {
    const { r1, c1 } = old.table.range!;
    if (now <= before) return r1;
    const above = new Range(c1, r1 - now, c1 + 1, r1 - before - 1);
    const isFree =
      above.r1 >= 0 && this.ws.checkPivotReportLocationForConfirm([above], { oldRanges: old.ranges }) === No;
    return isFree && this.ws.checkPivotReportLocationForError([above], old) === No ? r1 : r1 - before + now;
  }

  private get oldRanges(): readonly Range[] {
    return this.old?.ranges ?? [];
  }

  /** Why the report can't stand there, as a member of `c_oKweError.ID`. `others` change in the same step. */
  check(others: readonly PivotChange[] = []): number {
    const { ws, range } = this;
    if (range.r2 > gc_nMaxRow0 || range.c2 > gc_nMaxCol0) return SheetIsFull;
    const changing = others.map(({ old }) => old);
    const isTaken = pivotsOf(ws).some(
      (pivot) =>
        pivot !== this.old &&
        !changing.includes(pivot) &&
        pivot.ranges.some((one) => this.ranges.some((own) => own.isIntersect(one))),
    );
    const isCrossing = others.some((other) => other !== this && other.ws === ws && other.range.isIntersect(range));
    if (isTaken || isCrossing) return PivotOverlap;
    return ws.checkPivotReportLocationForError(this.ranges, this.old);
  }
  get ranges(): Range[] {
    return this.table.getReportRanges();
  }

  /** Whether cells would be overwritten that aren't the report's. */
  get isCovering(): boolean {
    return this.ws.checkPivotReportLocationForConfirm(this.ranges, { oldRanges: this.oldRanges }) !== No;
  }

  /**
   * Answers the table where its cells show by now what it would write, but for the words of heads and totals: files of other
   * formats don't say what stands in each row. Otherwise null.
   */
  asShown(): PivotRecord | null {
    const { ws, range, cells, layout, words, table } = this;
    if (!this.old?.table.range?.isEqual(range)) return null;
    const { rows, cols, firstDataRow, firstDataCol } = layout;
    const isTotal = (item: LaidItem | undefined): boolean => item !== undefined && item.t !== c_oKweItemType.Data;
    const isSame = (row: number, col: number): boolean => {
      const own = cells[row]![col];
      const value = own?.value ?? null;
      const isAnyText =
        own?.part === 'corner' ||
        own?.part === 'header' ||
        (own?.part === 'label' && isTotal(rows[row - firstDataRow]));
      const isHead = isAnyText || (own?.part === 'columnLabel' && isTotal(cols[col - firstDataCol]));
      return ws.getCell3(range.r1 + row, range.c1 + col).ofFirstCell((cell) => {
        if (isHead) return cell.type === CellValueType.String;
        return (
          isShown(cell, cellValueOf(value)) ||
          (own?.part !== 'value' && value !== null && cell.getValue() === words.text(value))
        );
      });
    };
    const isAll = cells.every((line, row) =>
      line.every((_cell, col) => row < layout.firstHeaderRow || isSame(row, col)),
    );
    return isAll ? this.draft!.with(table) : null;
  }

  /** Writes the report, as a part of a step. Answers the table as it is kept. */
  apply(): PivotRecord {
    const { ws, table, old, range, cells, layout, cache } = this;
    const { aDxfs } = ws.workbook;
    const known = old ? new ReportFormats(ws, old.table, old.table.range!, new FormatsManager(old.table, aDxfs)) : null;
    const formats = new NewFormats(
      known,
      table,
      cache,
      layout,
      (id) => numberFormat(ws.workbook, id),
      old?.table ?? null,
      new FormatsManager(table, aDxfs),
    );
    const { ranges } = this;
    for (const one of this.oldRanges)
      for (const { r1, c1, r2, c2 } of ranges.reduce(
        (rest, own) => rest.flatMap((part) => own.difference(part)),
        [one],
      ))
        ws.keepOpen([new Range(c1, r1, c2, r2)], () => ws.getRange3(r1, c1, r2, c2).cleanAll());
    for (const { inner } of [ws.mergeManager.get(range)])
      for (const { bbox } of inner) ws.getRange3(bbox.r1, bbox.c1, bbox.r2, bbox.c2).unmerge();
    for (const [row, line] of cells.entries())
      for (const [col, cell] of line.entries())
        write(ws, range.r1 + row, range.c1 + col, cell?.value ?? null, formats.at(row, col, cell));
    this.writePages();
    return this.draft!.with(table);
  }

  /** Whether the pivot table is still what the change was made for. */
  get isCurrent(): boolean {
    const { ws, old } = this;
    return ws.workbook.aWorksheets.includes(ws) && (old === null || pivotsOf(ws).includes(old));
  }

  isOf({ ws, pivot }: PlacedPivot): boolean {
    return ws === this.ws && pivot.table.name === this.table.name;
  }

  /** Rules for parts of the report hold where these are now. */
  followRules(): void {
    followRules(this.ws, this.table);
  }

  private writePages(): void {
    const { ws, table, words, texts, old } = this;
    const before = new Map(old?.table.pageCells.map((one) => [one.field.fld, one]));
    const styleAt = (row: number, col: number): CellXfs | null => {
      let xfs: CellXfs | null = null;
      ws._getCellNoEmpty(row, col, (cell) => {
        xfs = cell?.xfs ?? null;
      });
      return xfs;
    };
    const styles = new Map([...before].map(([fld, { row, col }]) => [fld, [styleAt(row, col), styleAt(row, col + 1)]]));
    const hides = (one: CT_pivotTableDefinition, fld: number): boolean =>
      one.fields[fld]?.items.some(({ h }) => h) ?? false;
    for (const { row, col, field } of table.pageCells) {
      const isAll = field.item === null && !hides(table, field.fld);
      const chosen =
        field.item === null ? (isAll ? texts.all : texts.several) : words.itemCaption(field.fld, field.item);
      const [name, value] = styles.get(field.fld) ?? [null, null];
      const wasAll = before.get(field.fld)?.field.item === null && !hides(old!.table, field.fld);
      write(ws, row, col, words.fieldName(field.fld), name!);
      // "(All)" stays as the file has it, in whatever language.
      const isKept = isAll && wasAll && ws.getCell3(row, col + 1).ofFirstCell((cell) => !cell.isNullText());
      const num = words.timeFormat(chosen, field.fld);
      const look = num ? withTime(value!, chosen, () => num) : value!;
      if (!isKept) write(ws, row, col + 1, chosen, look);
    }
  }
}

/** Why several changes can't be made; each comes with the others. */
export const checkAll = (changes: readonly PivotChange[]): number =>
  changes.map((change) => change.check(changes)).find((error) => error !== No) ?? No;

/** Makes changes of pivot tables with the caches that they are made from, as a part of one step. */
export function applyAll(
  workbook: Workbook,
  changes: readonly PivotChange[],
  caches: readonly CT_PivotCacheDefinition[],
): void {
  const graph = workbook.dependencyFormulas;
  // Formulas ask for values of reports, which have to be whole by then.
  graph.lockRecal();
  try {
    putAll(workbook, changes, caches);
  } finally {
    graph.unlockRecal();
    graph.calcTree();
  }
}

function putAll(workbook: Workbook, changes: readonly PivotChange[], caches: readonly CT_PivotCacheDefinition[]): void {
  const next = new Map<Worksheet, PivotRecord[]>();
  for (const change of changes) {
    const list = next.get(change.ws) ?? [...pivotsOf(change.ws)];
    const record = change.apply();
    const at = change.old ? list.indexOf(change.old) : -1;
    if (at < 0) list.push(record);
    else list[at] = record;
    next.set(change.ws, list);
  }
  for (const [ws, list] of next) setPivots(ws, list);
  for (const change of changes) change.followRules();
  const known = cachesOf(workbook);
  if (caches.some((cache) => !known.some((one) => one.isSame(cache)))) {
    const added = caches.filter(({ id }) => !known.some((one) => one.id === id));
    setCaches(workbook, [...known.map((one) => caches.find(({ id }) => id === one.id) ?? one), ...added]);
  }
  followItems(workbook, (placed) => changes.some((change) => change.isOf(placed)));
}
