import {
  historyitem_Workbook_ChangeKept,
  historyitem_Worksheet_ChangeBelongings,
} from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { isSameKept, type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import { gc_nMaxCol } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { withShownValues } from '../binary/drawingItems.ts';
import { namesUnknown } from '../calculation/namesUnknown.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorkbook, g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import { haveSameValues } from '../metadata/copiedValue.ts';
import { pivotsIn, pivotsOf } from '../pivots/pivotsOf.ts';
import type { Hyperlink } from '../sheet/links/Hyperlink.ts';
import type { RangeDataElement } from '../sheet/ranges/RangeDataManager.ts';
import type { CellMetadata, Worksheet } from '../sheet/Worksheet.ts';
import type { AutoFilter } from '../tables/AutoFilter.ts';
import { renameTables, replaceTables } from '../tables/columnReferences.ts';
import { copyTable } from '../tables/copyTable.ts';
import type { CT_NamedSheetView } from '../tables/NamedSheetView.ts';
import type { TablePart } from '../tables/TablePart.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type CellChange, MovedCells, ShiftedCells, type SortedLines } from './cellChange.ts';
import { withOwnNumbers } from './drawnNumbers.ts';
import { joinCopiedRules, joinKept } from './joinKept.ts';
import { followKept, followWorkbook, leaveKept, sortKept, takeKept, withoutLostRules } from './keptPlaces.ts';
import { carryRuleFormats } from './ruleFormats.ts';
import { carryTableFormats } from './tableFormats.ts';

// Much belongs to cells and goes where they go: merged ranges, links, tables, filters, and all that is kept of a sheet. Whoever
// moves cells or renames sheets says so here. What follows is recorded: undo and redo put it back without asking again.

/** What belongs to a sheet's cells and is replaced as a whole when it changes. */
export class Belongings {
  readonly tables: TablePart[];
  readonly filter: AutoFilter | null;
  readonly metadata: Map<number, CellMetadata> | null;
  readonly kept: KeptItems | undefined;
  readonly views: readonly CT_NamedSheetView[];
  /** With the tables as they were when the change was made: their columns and filters change in their place. */
  private made: Belongings | null = null;

  constructor({ TableParts, AutoFilter, cellMetadata, kept, aNamedSheetViews }: Worksheet) {
    this.views = aNamedSheetViews;
    this.tables = TableParts;
    this.filter = AutoFilter;
    this.metadata = cellMetadata;
    this.kept = kept;
  }

  /** Others hear of the change later, and others may have changed the same when it is taken back. */
  keepForOthers({ tables: others }: Belongings): void {
    if (others === this.tables) return;
    const tables = this.tables.map((one) => (others.includes(one) ? one : one.clone()));
    this.made = Object.assign(Object.create(Belongings.prototype) as Belongings, this, { tables });
  }
  get asMade(): Belongings {
    return this.made ?? this;
  }

  /** The same, but for what is known in bytes alone. */
  withKept(kept: KeptItems): Belongings {
    return Object.assign(Object.create(Belongings.prototype) as Belongings, this, { kept });
  }

  isSame(other: Belongings): boolean {
    return this.kept === other.kept && this.isSameButKept(other);
  }
  /** Whether all is the same that isn't known in bytes alone. */
  isSameButKept({ tables, filter, metadata, views }: Belongings): boolean {
    return views === this.views && tables === this.tables && filter === this.filter && metadata === this.metadata;
  }

  putBack(ws: Worksheet): void {
    const before = ws.TableParts;
    ws.TableParts = this.tables;
    tellOfTables(ws, before);
    ws.AutoFilter = this.filter;
    ws.cellMetadata = this.metadata;
    ws.kept = this.kept;
    ws.aNamedSheetViews = this.views;
  }
}

g_oUndoRedoWorksheet.register(
  historyitem_Worksheet_ChangeBelongings,
  (ws, { from, to }: UndoRedoData_FromTo<Belongings>, isUndo) => (isUndo ? from : to).putBack(ws),
);

/** Stays here: co-authors follow by themselves. */
export class KeptState {
  constructor(readonly items: KeptItems) {}
}

g_oUndoRedoWorkbook.register(
  historyitem_Workbook_ChangeKept,
  (workbook, { from, to }: UndoRedoData_FromTo<KeptState>, isUndo) => {
    workbook.kept = (isUndo ? from : to).items;
  },
);

/** Changes what a workbook keeps of its file, so that an undo puts it back. */
export function changeKept(workbook: Workbook, items: KeptItems): void {
  const data = new UndoRedoData_FromTo(new KeptState(keptOf(workbook)), new KeptState(items));
  workbook.kept = items;
  sheetHistory().Add(g_oUndoRedoWorkbook, historyitem_Workbook_ChangeKept, null, null, data);
}

/** Formulas that name tables or their parts hear when these come, go or reach over other cells. */
function tellOfTables({ TableParts, workbook }: Worksheet, before: readonly TablePart[]): void {
  const cellsOf = (tables: readonly TablePart[]): string =>
    tables.map((table) => `${table.Ref?.getName()} ${table.isHeaderRow()} ${table.isTotalsRow()}`).join();
  if (TableParts !== before && cellsOf(TableParts) !== cellsOf(before)) workbook.dependencyFormulas.onNamesChanged();
}

/** Formulas that had no room beside a pivot table look again when it goes or changes. */
function tellOfPivots(ws: Worksheet, before: Belongings): void {
  const pivots = pivotsIn(keptOf(before));
  if (pivots === pivotsOf(ws)) return;
  for (const range of pivots.flatMap(({ ranges }) => ranges)) ws.workbook.dependencyFormulas.foldSpills(ws, range);
}

/** Changes what belongs to a sheet's cells, so that an undo puts it back. */
export function changeBelongings(ws: Worksheet, change: () => void): void {
  const before = new Belongings(ws);
  change();
  tellOfTables(ws, before.tables);
  tellOfPivots(ws, before);
  const after = new Belongings(ws);
  if (after.isSame(before)) return;
  if (sheetHistory().CollaborativeEditing) {
    // Others may have made the same change: each has a step of his own to take back.
    before.keepForOthers(after);
    after.keepForOthers(before);
  } else if (isSameKept(after.kept, before.kept) && after.isSameButKept(before)) return;
  ws.addHistory(historyitem_Worksheet_ChangeBelongings, before, after);
}

type Move = (range: Range) => boolean;

function movedMetadata(metadata: Worksheet['cellMetadata'], move: Move): Worksheet['cellMetadata'] {
  if (!metadata) return metadata;
  let isSame = true;
  const moved = new Map<number, CellMetadata>();
  for (const [place, values] of metadata) {
    const [row, col] = [Math.floor(place / gc_nMaxCol), place % gc_nMaxCol];
    const cell = new Range(col, row, col, row);
    const isLeft = move(cell);
    const next = cell.r1 * gc_nMaxCol + cell.c1;
    isSame &&= isLeft && next === place;
    if (isLeft) moved.set(next, values);
  }
  return isSame ? metadata : moved;
}

/** A table where its cells are now: the same one where they stayed, null where they are gone. */
function movedTable(table: TablePart, { bbox, offset }: ShiftedCells, move: Move): TablePart | null {
  const { Ref } = table;
  if (!Ref || !bbox.isIntersectForShift(Ref, offset)) return table;
  const moved = table.clone();
  if (!move(moved.Ref!)) return null;
  if (moved.Ref!.isEqual(Ref)) return table;
  const place = moved.Ref;
  moved.Ref = Ref;
  moved.SortState = null;
  if (offset.col < 0) moved.deleteTableColumns(bbox);
  else if (offset.col > 0 && bbox.c1 > Ref.c1) moved.addTableColumns(bbox);
  else if (offset.row < 0 && bbox.containsRow(Ref.r2)) moved.TotalsRowCount = null;
  moved.Ref = place;
  moved.AutoFilter = table.AutoFilter?.movedBy(move) ?? null;
  // A row right above the totals is behind the filter's last one, but within the table.
  moved.placeFilter();
  moved.SortState = table.SortState?.movedBy(move) ?? null;
  return moved;
}

/** Tables remember the formulas of their columns: these change as those in cells do. */
export function followTables(ws: Worksheet, change: Pick<CellChange, 'formula' | 'formulaOfRows'>): void {
  const own = ws.getName();
  const tables = ws.TableParts.map((table) => {
    const rows = table.getRangeWithoutHeaderFooter();
    const follow = (text: string): string => change.formula(text, own);
    return table.withFormulas(follow, (text) => (rows && change.formulaOfRows?.(text, own, rows)) ?? follow(text));
  });
  if (tables.some((table, place) => table !== ws.TableParts[place])) ws.TableParts = tables;
}

function shiftBelongings(ws: Worksheet, change: ShiftedCells): void {
  const { bbox, offset, isInsert } = change;
  const isHorizontal = offset.col !== 0;
  ws.mergeManager.shift(bbox, isInsert, isHorizontal);
  ws.hyperlinkManager.shift(bbox, isInsert, isHorizontal);
  moveBelongings(ws, change);
}

/** What belongs to a sheet's cells after a change of these, or of what their formulas name. */
export function movedBelongings(
  belongings: Belongings,
  sheet: Worksheet,
  change: CellChange | SortedLines,
): Belongings {
  const { kept = [] } = belongings;
  const follow = (): KeptItems => {
    if (!('formula' in change)) return sortKept(kept, sheet, change);
    if (!(change instanceof MovedCells)) return followKept(kept, sheet, change);
    const left = leaveKept(kept, sheet, change);
    return sheet === change.sheet && sheet === change.target ? joinKept(left, takeKept(kept, change), true) : left;
  };
  // A sheet that has all in common with the real one, but for what belongs to it.
  const ws = Object.create(sheet) as Worksheet;
  belongings.putBack(ws);
  if (change instanceof ShiftedCells && change.sheet === sheet) moveBelongings(ws, change);
  if ('formula' in change) followTables(ws, change);
  const next = follow();
  if (next !== kept) ws.kept = next;
  const moved = new Belongings(ws);
  return moved.isSame(belongings) ? belongings : moved;
}
/** What of it goes to another sheet with a block of cells. */
export const takenBelongings = (belongings: Belongings, change: MovedCells): Belongings =>
  belongings.withKept(takeKept(belongings.kept ?? [], change));

function moveBelongings(ws: Worksheet, change: ShiftedCells): void {
  const { bbox, offset } = change;
  const move: Move = (range) => change.move(range);
  const tables = ws.TableParts.flatMap((table) => movedTable(table, change, move) ?? []);
  const isSame =
    tables.length === ws.TableParts.length && tables.every((table, place) => table === ws.TableParts[place]);
  if (!isSame) ws.TableParts = tables;
  const filter = ws.AutoFilter?.Ref;
  if (filter && bbox.isIntersectForShift(filter, offset)) ws.AutoFilter = ws.AutoFilter!.movedBy(move);
  ws.cellMetadata = movedMetadata(ws.cellMetadata, move);
  if (ws.aNamedSheetViews.length) ws.aNamedSheetViews = ws.aNamedSheetViews.map((view) => view.movedBy(move));
}

/** Puts others in the place of links; one that is among them itself stays. */
function replaceLinks(
  { hyperlinkManager }: Worksheet,
  change: (link: RangeDataElement<Hyperlink>) => readonly RangeDataElement<Hyperlink>[],
): void {
  const changed = hyperlinkManager.getAll().flatMap((link) => {
    const next = change(link);
    return next.includes(link) ? [] : { link, next };
  });
  for (const { link } of changed) hyperlinkManager.removeElement(link);
  for (const { next } of changed) for (const { bbox, data } of next) hyperlinkManager.add(bbox, data);
}

/** Lets all that names cells follow a change of these. */
export function followCells(workbook: Workbook, change: CellChange): void {
  if (workbook.bUndoChanges || workbook.bRedoChanges) return;
  const own = keptOf(workbook);
  const next = followWorkbook(own, change);
  if (next !== own) changeKept(workbook, next);
  sheetHistory().ByItself(() => {
    for (const ws of workbook.aWorksheets) {
      changeBelongings(ws, () => {
        if (change instanceof ShiftedCells && change.sheet === ws) shiftBelongings(ws, change);
        followTables(ws, change);
        const kept = followKept(keptOf(ws), ws, change);
        if (kept !== keptOf(ws)) ws.kept = kept;
      });
      moveLocations(ws, change);
      if (change instanceof ShiftedCells && change.sheet === ws) ws.followFrozen(change);
    }
  });
}

/** Links to cells of the workbook lead to where these are. */
function moveLocations(ws: Worksheet, change: CellChange): void {
  for (const link of ws.hyperlinkManager.getAll()) {
    const data = link.data.withPlace((place) => change.formula(place, ws.getName()));
    if (data !== link.data) ws.hyperlinkManager.replace(link, { bbox: link.bbox, data });
  }
}

/** Lets what lies in one row (or column) of a sorted range go with it. Of links that reach over several, each part does. */
export function followSort(ws: Worksheet, lines: SortedLines): void {
  replaceLinks(ws, (link) => {
    const parts = lines.partsOf(link.bbox);
    return parts.includes(link.bbox) ? [link] : parts.map((bbox) => ({ bbox, data: link.data }));
  });
  changeBelongings(ws, () => {
    ws.cellMetadata = movedMetadata(ws.cellMetadata, (range) => lines.move(range));
    const kept = sortKept(keptOf(ws), ws, lines);
    if (kept !== keptOf(ws)) ws.kept = kept;
  });
}

/** Lets all that belongs to a block of cells go with it, and what names its cells follow. What it covers goes. */
export function followMove(change: MovedCells): void {
  const { sheet, target, offset, isCopy, going } = change;
  const own = keptOf(sheet);
  const { workbook } = target;
  const isLost = (formula: string): boolean => !workbook.isPassing && namesUnknown(formula, workbook, change.tables);
  const taken = change.isToOtherWorkbook
    ? withoutLostRules(carryRuleFormats(takeKept(withShownValues(own), change), sheet.workbook, workbook), isLost)
    : takeKept(own, change);
  if (!isCopy && !change.isToOtherWorkbook) {
    const own = keptOf(sheet.workbook);
    const next = followWorkbook(own, change);
    if (next !== own) changeKept(sheet.workbook, next);
  }
  const { tables } = change;
  const placed: TablePart[] = [];
  const covered: string[] = [];
  const metadata = movedMetadata(sheet.cellMetadata, (cell) => going.move(cell));
  const filter = sheet.AutoFilter?.Ref && change.from.containsRange(sheet.AutoFilter.Ref) ? sheet.AutoFilter : null;
  const move: Move = (range) => {
    range.setOffset(offset);
    return true;
  };
  // Who copies other rows over all that a table has gives it these.
  const isRefilled = ({ c1, r1, c2 }: Range): boolean =>
    isCopy && tables.length === 0 && change.to.r1 === r1 && change.to.c1 === c1 && change.to.c2 === c2;
  for (const ws of change.isToOtherWorkbook ? [target] : sheet.workbook.aWorksheets) {
    changeBelongings(ws, () => {
      if (!isCopy && !change.isToOtherWorkbook) followTables(ws, change);
      const kept = leaveKept(keptOf(ws), ws, change);
      const added = isCopy || sheet !== target ? (): KeptItems => withOwnNumbers(taken, kept) : () => taken;
      const joined = ws === target ? joinKept(kept, added(), !isCopy) : kept;
      const all = isCopy ? joinCopiedRules(joined, keptOf(ws)) : joined;
      if (all !== keptOf(ws)) ws.kept = all;
      if (ws !== sheet && ws !== target) return;
      const staying = change.staying(ws);
      ws.cellMetadata = movedMetadata(ws.cellMetadata, (cell) => staying.move(cell));
      if (ws === target && metadata?.size && haveSameValues(sheet.workbook, workbook))
        ws.cellMetadata = new Map([...(ws.cellMetadata ?? []), ...metadata]);
      const left = ws.TableParts.filter(({ Ref }) => !Ref || staying.move(Ref) || (ws === target && isRefilled(Ref)));
      for (const table of ws.TableParts)
        if (table.DisplayName && !left.includes(table)) covered.push(table.DisplayName);
      if (left.length < ws.TableParts.length) ws.TableParts = left;
      if (filter && ws === sheet && !isCopy) ws.AutoFilter = null;
      if (ws !== target) return;
      if (filter && !isCopy) ws.AutoFilter = filter.movedBy(move);
      for (const table of tables) placed.push(placedTable(table, change, move, placed));
      if (tables.length) ws.TableParts = [...ws.TableParts, ...placed];
    });
    if (!isCopy) moveLocations(ws, change);
  }
  const lost = covered.filter((name) => !workbook.getTableByName(name));
  if (lost.length) loseTables(workbook, lost);
  if (isCopy) nameCopies(change, tables, placed);
  for (const { Ref } of target.TableParts) if (Ref?.isIntersect(change.to)) target.mergeManager.remove(Ref, true);
}

/** Formulas name nothing that is gone: another table may be called so one day. */
function loseTables(workbook: Workbook, names: readonly string[]): void {
  const formula = (text: string): string =>
    names.reduce((left, name) => replaceTables(left, name, () => '#REF!'), text);
  workbook.dependencyFormulas.rewriteFormulas(formula);
  for (const ws of workbook.aWorksheets) changeBelongings(ws, () => followTables(ws, { formula }));
}

/** Formulas that are copied with their table are about the copy. */
function nameCopies({ target, to }: MovedCells, tables: readonly TablePart[], copies: readonly TablePart[]): void {
  const names = new Map(
    tables.flatMap(({ DisplayName: from }, place) => {
      const name = copies[place]?.DisplayName;
      return from && name && name !== from ? [[from.toLowerCase(), name]] : [];
    }),
  );
  if (names.size > 0)
    target.forEachFormula((_formula, cell) => cell.changeFormula((text) => renameTables(text, names)), to);
}

function placedTable(
  table: TablePart,
  { sheet, target, isCopy, isToOtherWorkbook }: MovedCells,
  move: Move,
  others: readonly TablePart[],
): TablePart {
  const placed = isCopy ? copyTable(table, target.workbook, others) : table.clone();
  if (isToOtherWorkbook) carryTableFormats(placed, sheet.workbook, target.workbook);
  move(placed.Ref!);
  placed.AutoFilter = placed.AutoFilter?.movedBy(move) ?? null;
  placed.SortState = placed.SortState?.movedBy(move) ?? null;
  return placed;
}
