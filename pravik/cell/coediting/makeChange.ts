import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import type { ClrScheme } from '../../common/format/theme/ClrScheme.ts';
import type { FontScheme } from '../../common/format/theme/FontScheme.ts';
import { CellBase } from '../base/CellBase.ts';
import { g_nAllColIndex } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { shiftReferences } from '../base/shiftReferences.ts';
import { GrownRows } from '../belongings/cellChange.ts';
import { changeKept, type KeptState } from '../belongings/followers.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import {
  type UndoRedoData_CellData,
  type UndoRedoData_CellSimpleData,
  type UndoRedoData_ClrScheme,
  UndoRedoData_FromTo,
  type UndoRedoData_GrownRows,
  type UndoRedoData_IndexSimpleProp,
  UndoRedoData_SheetAdd,
  UndoRedoData_SheetRemove,
  UndoRedoData_ShiftCells,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorkbook, g_oUndoRedoWorksheet } from '../history/undoRedoClasses.ts';
import { changeNames } from '../names/definedNames.ts';
import { setCaches } from '../pivots/changePivots.ts';
import { cachesOf, pivotsOf } from '../pivots/pivotsOf.ts';
import type { DefinedName } from '../sheet/cells/formulaServices.ts';
import type { Row, RowHeight } from '../sheet/lines/Row.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { StoredBlock, StoredBlocks } from '../sheet/worksheetMove.ts';
import { placeBeforeAll } from '../sheet/worksheetShift.ts';
import { relinked } from '../slicers/pivotLinks.ts';
import { filterCachesOf, setFilterCaches } from '../slicers/slicersOf.ts';
import { type FilterChange, setFilter } from '../tables/filterRows.ts';
import { followGrowth } from '../tables/growTable.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { changeBelongingsBy } from './belongingsChanges.ts';
import {
  type BlockForm,
  type Change,
  type LinkForm,
  type MoveForm,
  type NameForm,
  RestoredCells,
  targetOf,
} from './changes.ts';
import { filterAfter } from './filterChanges.ts';
import { type KeptPatch, keptOfBookAfter, patchKept } from './keptChanges.ts';
import { mergeNames } from './mergeLists.ts';

// Makes a change on the workbook as it is. All that follows from it is found and recorded here, too, so that everybody who
// makes the same changes on the same workbook ends with the same one.

/** Every kind of change has data of its own, which is checked before the change is made. */
type Data = never;
type OnSheet = (ws: Worksheet, data: Data, isMoved: boolean) => void;
type OnWorkbook = (workbook: Workbook, data: Data) => void;

const setOnSheet =
  (type: number, get: (ws: Worksheet) => unknown, set: (ws: Worksheet, value: Data) => void): OnSheet =>
  (ws, { to }: UndoRedoData_FromTo) => {
    ws.addHistory(type, get(ws), to);
    set(ws, to as Data);
  };
const setOnWorkbook =
  (type: number, get: (workbook: Workbook) => unknown): OnWorkbook =>
  (workbook, { to }: UndoRedoData_FromTo) => {
    const data = new UndoRedoData_FromTo(get(workbook), to);
    const history = sheetHistory();
    history.Add(g_oUndoRedoWorkbook, type, null, null, data);
    history.TurnOff();
    g_oUndoRedoWorkbook.Redo(type, data, null, workbook);
    history.TurnOn();
  };

/** Only some people may have a record of a row or column that is like all others: it goes with them. */
function changeProperties(ws: Worksheet, isRow: boolean, { index, oNewVal }: UndoRedoData_IndexSimpleProp): void {
  if (!isRow) {
    const first = ws._getCol(index);
    const former = first.getWidthProp();
    const like = index === g_nAllColIndex ? ws.aCols.filter((col) => col?.getWidthProp().isEqual(former)) : [];
    for (const col of [first, ...like]) {
      if (!col) continue;
      const before = { ...col.getWidthProp() };
      col.setWidthProp(oNewVal as ReturnType<typeof col.getWidthProp>);
      col.addHistory(items.historyitem_Worksheet_ColProp, before, { ...col.getWidthProp() }, g_oUndoRedoWorksheet);
    }
    return;
  }
  const change = (row: Row, next: RowHeight): void => {
    const before = { ...row.getHeightProp() };
    row.setHeightProp(next);
    row.addHistory(items.historyitem_Worksheet_RowProp, before, { ...row.getHeightProp() }, g_oUndoRedoWorksheet);
    // Totals of what is shown are others then.
    if (before.hd !== row.getHeightProp().hd) ws.workbook.dependencyFormulas.onRowsShown();
  };
  const next = oNewVal as RowHeight;
  ws._getRow(index, (row) => change(row, next));
  // A row that only some people have a record of becomes what it would be if that were made now.
  if (index < 0)
    ws.getWholeRange()._foreachRowNoEmpty((row) => {
      const own = row.getHeightProp();
      if (own.h === null && next.h !== null) change(row, next);
      else if (own.hd !== next.hd) change(row, { ...own, hd: next.hd });
    });
}

/** No two sheets have the same name, though two people may give it at the same time. */
function freeName(workbook: Workbook, name: string, own: Worksheet | null = null): string {
  const other = workbook.getWorksheetByName(name);
  if (!other || other === own) return name;
  const isCopy = /\(\d\)$/.test(name);
  return workbook.getUniqueSheetNameFrom(isCopy ? name : name.replace(/\d+$/, '') || name, isCopy);
}

/** A sheet that comes back may have another number in the file, by which slicers know its pivot tables: a new one has its own. */
function linkAgain(sheet: Worksheet): void {
  const { workbook } = sheet;
  const caches = filterCachesOf(workbook).map((cache) => {
    const next = relinked(workbook, cache, ({ ws }) => ws === sheet);
    return next?.pivotTables.length === cache.pivotTables.length ? next : cache;
  });
  setFilterCaches(workbook, caches);
}

function addSheet(workbook: Workbook, data: UndoRedoData_SheetAdd): void {
  const { insertBefore, name, sheetidfrom, sheetid, sheet, movedSheetId } = data;
  const known = workbook.getWorksheetById(sheetid);
  const place = Math.min(insertBefore, workbook.getWorksheetCount());
  if (movedSheetId !== null) {
    if (known) workbook.replaceWorksheet(known.getIndex(), Math.min(place, workbook.getWorksheetCount() - 1));
    return;
  }
  if (known) return;
  if (sheet) {
    const removed = sheet as Worksheet;
    const { sName, fileId } = removed;
    removed.sName = freeName(workbook, sName);
    workbook.insertWorksheet(place, removed);
    // Where this is made anew, it is the same sheet that comes back, and no new one.
    const added = new UndoRedoData_SheetAdd(place, removed.sName, null, sheetid, null, removed);
    sheetHistory().RecordAsOne(items.historyitem_Workbook_SheetAdd, () => {
      sheetHistory().Add(g_oUndoRedoWorkbook, items.historyitem_Workbook_SheetAdd, null, null, added);
      // Where it goes again, it has its own name.
      if (removed.sName !== sName) removed.addHistory(items.historyitem_Worksheet_Rename, sName, removed.sName);
    });
    if (removed.fileId !== fileId) linkAgain(removed);
    return;
  }
  // It was there before others were told of it: it is made anew from what there is now.
  const before = g_oTableId.Get_ById<Worksheet>(sheetid);
  g_oTableId.Delete(sheetid);
  const graph = workbook.dependencyFormulas;
  graph.setNames(graph.defNames.filter(({ LocalSheetId }) => LocalSheetId !== sheetid));
  const ws = workbook.createWorksheet(place, freeName(workbook, name), sheetid, sheetidfrom);
  const source = sheetidfrom === null ? null : workbook.getWorksheetById(sheetidfrom);
  const history = sheetHistory();
  history.TurnOff();
  if (source) {
    workbook.fillCopy(source, ws);
    graph.onNamesChanged();
  }
  history.TurnOn();
  if (before) ws.selectionRange = before.selectionRange.clone(ws);
}

const changeSheets: OnWorkbook = (workbook, data: UndoRedoData_SheetAdd | UndoRedoData_SheetRemove) => {
  if (!(data instanceof UndoRedoData_SheetRemove)) return addSheet(workbook, data);
  const ws = workbook.getWorksheetById(data.sheetId);
  if (ws) workbook.removeWorksheet(ws.getIndex());
};

/** Puts cells into a block, which has no others then. */
function fillBlock(ws: Worksheet, { bbox, cells }: BlockForm): void {
  const history = sheetHistory();
  const { r1, c1, r2, c2 } = bbox;
  ws.workbook.dependencyFormulas.foldSpills(ws, bbox);
  const before = new StoredBlocks([new StoredBlock(ws, bbox)]);
  history.TurnOff();
  ws.sheetMergedStyles.version++;
  for (let col = c1; col <= c2; col++) ws.getColDataNoEmpty(col)?.clear(r1, r2 + 1);
  for (const { nRow, nCol, oNewVal } of cells)
    ws._getCell(nRow, nCol, (cell) => {
      cell.setStyle(oNewVal.style);
      if (oNewVal.value.formula === null) cell.setValueData(oNewVal.value);
    });
  // An array formula takes all of its cells.
  for (const { nRow, nCol, oNewVal } of cells)
    if (oNewVal.value.formula !== null) ws._getCell(nRow, nCol, (cell) => cell.setValueData(oNewVal.value));
  history.TurnOn();
  ws.addHistory(items.historyitem_Worksheet_MoveCells, before, new StoredBlocks([new StoredBlock(ws, bbox)]));
  ws.workbook.dependencyFormulas.onCellsMoved();
}

/** A copy has what formulas show in the cells beside them, too: that has to be there, as it was for whoever made the copy. */
function showResults({ dependencyFormulas: graph }: Workbook): void {
  graph.unlockRecal();
  graph.finishCalculation();
  graph.lockRecal();
}

function moveBlock(ws: Worksheet, form: MoveForm): void {
  const { from, target, isCopy } = form;
  const wsTo = ws.workbook.getWorksheetById(target);
  if (isCopy) showResults(ws.workbook);
  if (wsTo) ws._moveRange(from, targetOf(form), isCopy, wsTo);
}

/** Where removed cells come back: those of a table in all rows or columns that it has by now. Null where they can't. */
function placeOfRestored(ws: Worksheet, { bbox, isHorizontal }: RestoredCells): Range | null {
  const { r1, c1, r2, c2 } = bbox;
  const places = ws.TableParts.flatMap(({ Ref }) => {
    if (isHorizontal) return Ref?.r1 === r1 ? new Range(c1, r1, c2, Ref.r2) : [];
    return Ref?.c1 === c1 ? new Range(c1, r1, Ref.c2, r2) : [];
  });
  return [bbox, ...places].find((place) => !ws.checkShift(place, isHorizontal, true)) ?? null;
}

/** Puts removed cells back, though others have gone on since. */
function restoreCells(ws: Worksheet, data: RestoredCells): void {
  const { isHorizontal, crossings, texts } = data;
  const bbox = placeOfRestored(ws, data) ?? data.bbox;
  const kept = ws.keptAfter(data.kept, crossings, isHorizontal);
  ws.shiftCells(bbox, isHorizontal, true, kept);
  const before = new StoredBlocks([new StoredBlock(ws, bbox)]);
  const history = sheetHistory();
  history.TurnOff();
  ws.restoreCells(kept, bbox);
  ws.forFormulasIn(bbox, (formula, cell) => {
    const place = isHorizontal ? cell.nRow - bbox.r1 : cell.nCol - bbox.c1;
    const step = placeBeforeAll(crossings, place) - place;
    const [rows, cols] = isHorizontal ? [step, 0] : [0, step];
    const now = cell.getFormula();
    // One that is shared counts from the cell where it was first.
    const own = step && formula.getShared() ? shiftReferences(now, rows, cols) : now;
    const text = texts.reduce((before, change) => change(before, cell.nRow - bbox.r1, cell.nCol - bbox.c1), own);
    const ref = formula.getArrayFormulaRef()?.clone() ?? null;
    if (text === now && (!ref || !step)) return;
    if (ref?.isOneCell() === false) ref.setOffset(new CellBase(-rows, -cols));
    cell.setFormula(text, false, ref, { ca: formula.ca, cm: formula.getCm() });
  });
  history.TurnOn();
  ws.addHistory(items.historyitem_Worksheet_MoveCells, before, new StoredBlocks([new StoredBlock(ws, bbox)]));
}

interface NamesState {
  names: readonly DefinedName[];
}

const onSheet: Readonly<Record<number, OnSheet>> = {
  [items.historyitem_Worksheet_Rename]: (ws, { to }: UndoRedoData_FromTo<string>) =>
    ws.setName(freeName(ws.workbook, to, ws)),
  [items.historyitem_Worksheet_SetTopLeftCell]: (ws, { to }) => ws.setTopLeftCell(to, true),
  [items.historyitem_Worksheet_SetSheetViewType]: (ws, { to }) => void ws.setSheetViewType(to),
  [items.historyitem_Worksheet_SetRightToLeft]: (ws, { to }) => ws.setRightToLeft(to),
  [items.historyitem_Worksheet_ColProp]: (ws, data) => changeProperties(ws, false, data),
  [items.historyitem_Worksheet_RowProp]: (ws, data) => changeProperties(ws, true, data),
  [items.historyitem_Worksheet_GroupCol]: (ws, { index, oNewVal }) => ws._getCol(index).setOutlineLevel(oNewVal),
  [items.historyitem_Worksheet_GroupRow]: (ws, { index, oNewVal }) =>
    ws._getRow(index, (row) => row.setOutlineLevel(oNewVal)),
  [items.historyitem_Worksheet_CollapsedCol]: (ws, { index, oNewVal }) => ws.setCollapsedCol(oNewVal, index),
  [items.historyitem_Worksheet_CollapsedRow]: (ws, { index, oNewVal }) => ws.setCollapsedRow(oNewVal, index),
  [items.historyitem_Worksheet_RemoveCell]: (
    ws,
    { nRow, nCol, oNewVal }: UndoRedoData_CellSimpleData<UndoRedoData_CellData | null>,
  ) => {
    ws._removeCell(nRow, nCol);
    if (oNewVal)
      ws._getCell(nRow, nCol, (cell) => {
        cell.setStyle(oNewVal.style);
        cell.setValueData(oNewVal.value);
      });
  },
  [items.historyitem_Worksheet_RenameTableColumns]: (
    ws,
    { from, to: [name, names] }: UndoRedoData_FromTo<[string, string[]]> | { from: null; to: [string, string[]] },
    isMoved,
  ) => {
    const table = ws.getTableByName(name);
    if (!table) return;
    // A new table travels as it was when it was sent, maybe with these names.
    if (from && !isMoved)
      for (const [place, column] of table.TableColumns.entries()) column.setTableColumnName(from[1][place] ?? '');
    // Others may have put columns among them.
    const renamed = new Map(from?.[1].map((name, place) => [name, names[place]]));
    const now = table.TableColumns.map(({ Name }) => renamed.get(Name ?? '') ?? Name ?? '');
    ws.changeColumnNames(table, isMoved ? table.namesByHeaders(now) : names);
  },
  [items.historyitem_Worksheet_SetFitToPage]: (ws, { to }) => ws.setFitToPage(to === true),
  [items.historyitem_Worksheet_SortCells]: (ws, { bbox, from, to, isByRow, keys }: UndoRedoData_SortCells) =>
    ws.getRange3(bbox.r1, bbox.c1, bbox.r2, bbox.c2).orderCells(bbox, from, to, isByRow, keys),
  [items.historyitem_Worksheet_ShiftCells]: (ws, data: UndoRedoData_ShiftCells) =>
    data instanceof RestoredCells ? restoreCells(ws, data) : ws.shiftCells(data.bbox, data.isHorizontal, data.isInsert),
  [items.historyitem_Worksheet_MoveCells]: (ws, data: MoveForm | BlockForm) =>
    'offset' in data ? moveBlock(ws, data) : fillBlock(ws, data),
  [items.historyitem_Worksheet_ChangeMerge]: (ws, { from, to }: UndoRedoData_FromTo<Range | null>, isMoved) => {
    const known = from && ws.mergeManager.get(from).inner.find(({ bbox }) => bbox.isEqual(from));
    if (known) ws.mergeManager.removeElement(known);
    if (!to) return;
    // Others may have joined some of the cells, too.
    if (isMoved) ws.mergeManager.remove(to, true);
    if (!isMoved || !to.isOneCell()) ws.mergeManager.add(to.clone());
  },
  [items.historyitem_Worksheet_ChangeHyperlink]: (ws, { from, to }: UndoRedoData_FromTo<LinkForm | null>, isMoved) => {
    const known = from && ws.hyperlinkManager.get(from.bbox).inner.find(({ bbox }) => bbox.isEqual(from.bbox));
    // By now it may be a link of somebody else.
    if (known && (!isMoved || known.data.isEqual(from.data))) ws.hyperlinkManager.removeElement(known);
    if (to && isMoved) ws.hyperlinkManager.remove(to.bbox);
    if (to) ws.hyperlinkManager.add(to.bbox.clone(), to.data);
  },
  [items.historyitem_Worksheet_ChangeFilter]: (
    ws,
    { from, to }: UndoRedoData_FromTo<FilterChange> | { from: null; to: FilterChange },
    isMoved,
  ) => {
    const table = to.table === null ? null : ws.getTableByName(to.table);
    if (to.table !== null && !table) return;
    // A new table travels as it was when it was sent, maybe with this filter.
    if (from && !isMoved) (table ?? ws).AutoFilter = from.filter;
    // Others may have moved what it filters, or have filtered by another column.
    const filter = isMoved ? filterAfter(from?.filter ?? null, to.filter, (table ?? ws).AutoFilter) : to.filter;
    setFilter(ws, table, filter);
  },
  [items.historyitem_Worksheet_ChangeProtection]: setOnSheet(
    items.historyitem_Worksheet_ChangeProtection,
    (ws) => ws.sheetProtection,
    (ws, value) => {
      ws.sheetProtection = value;
    },
  ),
  [items.historyitem_Worksheet_ChangeBelongings]: changeBelongingsBy,
  [items.historyitem_Worksheet_GrowRows]: (ws, data: UndoRedoData_GrownRows) => {
    if (!data.isBack) followGrowth(ws, GrownRows.of(ws, data));
    else sheetHistory().Add(g_oUndoRedoWorksheet, items.historyitem_Worksheet_GrowRows, ws.getId(), data.after, data);
  },
};

const calcPr = (name: keyof Workbook['calcPr']) => (workbook: Workbook) => workbook.calcPr[name];
const simple: readonly (readonly [number, (workbook: Workbook) => unknown])[] = [
  [items.historyitem_Workbook_ShowVerticalScroll, ({ showVerticalScroll }) => showVerticalScroll],
  [items.historyitem_Workbook_ShowHorizontalScroll, ({ showHorizontalScroll }) => showHorizontalScroll],
  [items.historyitem_Workbook_Date1904, ({ workbookPr }) => workbookPr.Date1904 ?? false],
  [items.historyitem_Workbook_UpdateLinks, ({ workbookPr }) => workbookPr.UpdateLinks],
  [items.historyitem_Workbook_ChangeProtection, ({ workbookProtection }) => workbookProtection],
  [items.historyitem_Workbook_CalcPr_iterate, calcPr('iterate')],
  [items.historyitem_Workbook_CalcPr_iterateCount, calcPr('iterateCount')],
  [items.historyitem_Workbook_CalcPr_iterateDelta, calcPr('iterateDelta')],
  [items.historyitem_Workbook_CalcPr_calcMode, calcPr('calcMode')],
  [items.historyitem_Workbook_CalcPr_refMode, calcPr('refMode')],
  [items.historyitem_Workbook_Metadata, ({ metadata }) => ({ metadata })],
  [items.historyitem_Workbook_ChangeExternalReference, ({ externalReferences: links }) => ({ links })],
];
const onWorkbook: Readonly<Record<number, OnWorkbook>> = {
  ...Object.fromEntries(simple.map(([type, get]) => [type, setOnWorkbook(type, get)])),
  [items.historyitem_Workbook_SheetAdd]: changeSheets,
  [items.historyitem_Workbook_SheetRemove]: changeSheets,
  [items.historyitem_Workbook_ChangeColorScheme]: (workbook, { newVal }: UndoRedoData_ClrScheme<ClrScheme>) =>
    void workbook.applyColorScheme(newVal),
  [items.historyitem_Workbook_ChangeFontScheme]: (workbook, { to }: UndoRedoData_FromTo<FontScheme>) =>
    workbook.applyFontScheme(to),
  [items.historyitem_Workbook_DefinedNamesChange]: (
    workbook,
    { from, to }: { from: NamesState | null; to: NamesState },
  ) => {
    const { defNames } = workbook.dependencyFormulas;
    const names = from ? mergeNames(from.names, to.names, defNames) : to.names;
    // Others may have left nothing of it.
    const isSame = names.length === defNames.length && names.every((one, at) => one === defNames[at]);
    if (!isSame) changeNames(workbook, names);
  },
  [items.historyitem_Workbook_DefinedNamesChangeUndo]: (workbook, { name, scope, Ref }: NameForm) => {
    const { defNames } = workbook.dependencyFormulas;
    const changed = defNames.map((one) =>
      one.Name === name && one.LocalSheetId === scope && one.Ref !== Ref ? { ...one, Ref } : one,
    );
    changeNames(workbook, changed);
  },
  [items.historyitem_Workbook_ChangeKept]: (workbook, data: UndoRedoData_FromTo<KeptState> | { kept: KeptPatch }) => {
    const now = keptOf(workbook);
    if ('kept' in data) {
      changeKept(workbook, patchKept(now, data.kept));
      return;
    }
    const caches = cachesOf(workbook);
    changeKept(workbook, keptOfBookAfter(data.from.items, data.to.items, now));
    // Others may have made another pivot table of what nobody needed any more.
    const used = new Set(workbook.aWorksheets.flatMap(pivotsOf).map(({ cacheId }) => cacheId));
    const left = cachesOf(workbook);
    const missing = caches.filter(({ id }) => used.has(id) && !left.some((one) => one.id === id));
    if (missing.length) setCaches(workbook, [...left, ...missing]);
  },
};

const cutsArray = (ws: Worksheet, range: Range): boolean =>
  ws.getArrayFormulas().some(({ ref }) => range.isIntersect(ref) && !range.containsRange(ref));

/** Whether names of a table's columns are among some cells: these stay above its rows. */
const hasHeaders = (ws: Worksheet, cells: Range): boolean =>
  ws.TableParts.some((table) => table.isHeaderRow() && table.Ref?.isIntersect(cells) && cells.r1 <= table.Ref.r1);

/** Whether a change can be made that was moved: others may have put something in its way. */
export function isPossible(workbook: Workbook, { nActionType, nSheetId, oData }: Change): boolean {
  // Somebody may have removed or hidden all others.
  const isOtherShown = (id: string | null): boolean =>
    workbook.aWorksheets.some((one) => one.getId() !== id && !one.getHidden());
  if (oData instanceof UndoRedoData_SheetRemove) return isOtherShown(oData.sheetId);
  if (nActionType === items.historyitem_Worksheet_Hide && (oData as UndoRedoData_FromTo).to)
    return isOtherShown(nSheetId);
  const ws = nSheetId === null ? null : workbook.getWorksheetById(nSheetId);
  if (!ws) return true;
  if (oData instanceof RestoredCells) return placeOfRestored(ws, oData) !== null;
  if (oData instanceof UndoRedoData_ShiftCells) return !ws.checkShift(oData.bbox, oData.isHorizontal, oData.isInsert);
  if (oData instanceof UndoRedoData_SortCells) return ws.hasSingleCells(oData.bbox) && !hasHeaders(ws, oData.bbox);
  if (nActionType !== items.historyitem_Worksheet_MoveCells) return true;
  if ('bbox' in oData!) return !cutsArray(ws, (oData as BlockForm).bbox);
  const form = oData as MoveForm;
  const other = workbook.getWorksheetById(form.target);
  return (form.isCopy || !cutsArray(ws, form.from)) && !other?.checkBlock(ws, form.from, targetOf(form), form.isCopy);
}

/**
 * Makes a change as somebody would who works here now. One that has lost its sheet comes to nothing. Those that are moved, and
 * not made for this workbook, leave others' things beside them.
 */
export function makeChange(
  workbook: Workbook,
  { oClass, nActionType, nSheetId, oData }: Change,
  isMoved = false,
): void {
  if (!oClass || !oData) return;
  const ofWorkbook = onWorkbook[nActionType];
  const ofSheet = onSheet[nActionType];
  const ws = nSheetId === null ? null : workbook.getWorksheetById(nSheetId);
  if (ofWorkbook) ofWorkbook(workbook, oData as Data);
  else if (ofSheet) {
    if (ws) ofSheet(ws, oData as Data, isMoved);
  } else oClass.Redo(nActionType, oData, nSheetId, workbook);
}
