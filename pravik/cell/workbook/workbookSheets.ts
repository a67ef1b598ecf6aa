import {
  historyitem_Workbook_SheetAdd,
  historyitem_Workbook_SheetRemove,
} from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { g_nSheetNameMaxLength } from '../base/limits.ts';
import { RemovedSheet } from '../belongings/cellChange.ts';
import { followCells } from '../belongings/followers.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_SheetAdd, UndoRedoData_SheetRemove } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorkbook } from '../history/undoRedoClasses.ts';
import { putNamesBack, setNamesAside } from '../names/definedNames.ts';
import { DraftSheet } from '../sheet/DraftSheet.ts';
import { Worksheet } from '../sheet/Worksheet.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import type { TablePart } from '../tables/TablePart.ts';
import type { Workbook } from './Workbook.ts';

const highestNumber = 9999;
const forbiddenInNames = /[[\]*?:/\\]|^'|'$/;

const lastFileId = 65_534;
/** The number of a sheet in the file. Slicers name the sheets of pivot tables by it: new ones get the same for everybody. */
function fileIdFor({ fileId }: Worksheet, others: readonly Worksheet[]): number {
  const taken = new Set(others.map((one) => one.fileId));
  if (fileId > 0 && !taken.has(fileId)) return fileId;
  let next = Math.max(0, ...taken) + 1;
  if (next > lastFileId) for (next = 1; taken.has(next); ) next++;
  return next;
}

/** What equal formats have in common: workbooks may have thousands, and each that comes is compared with all. */
const looks = new WeakMap<CellXfs, CellXfs>();
function lookOfDxf(dxf: CellXfs): CellXfs {
  const look = looks.get(dxf) ?? g_StyleCache.addXf(dxf.withSameParts());
  looks.set(dxf, look);
  return look;
}

export const workbookSheets = methodsOf<Workbook>()({
  getActive(): number {
    return this.nActive ?? 0;
  },

  getActiveWs(): Worksheet | null {
    return this.getWorksheet(this.getActive());
  },

  setActive(index: number): boolean {
    const ws = this.aWorksheets[index];
    if (!ws) return false;
    // Several selected sheets change together in other programs: who goes to one means it alone.
    if (ws !== this.getActiveWs())
      for (const one of this.aWorksheets) one.getSheetView().tabSelected = one === ws || null;
    this.nActive = index;
    return true;
  },

  getWorksheet(index: number): Worksheet | null {
    return this.aWorksheets[index] ?? null;
  },

  getWorksheetById(id: string): Worksheet | null {
    return this.aWorksheetsById.get(id) ?? null;
  },

  /** Names of sheets differ by more than the size of their letters. */
  getWorksheetByName(name: string): Worksheet | null {
    const wanted = name.toLowerCase();
    return this.aWorksheets.find(({ sName }) => sName.toLowerCase() === wanted) ?? null;
  },

  getWorksheetCount(): number {
    return this.aWorksheets.length;
  },

  getSheetIdByIndex(index: number): string | undefined {
    return this.aWorksheets[index]?.getId();
  },

  forEach(callback: (ws: Worksheet, index: number) => void): void {
    for (const [index, ws] of this.aWorksheets.entries()) callback(ws, index);
  },

  checkValidSheetName(name: string | null | undefined): name is string {
    if (!name || name.length > g_nSheetNameMaxLength || forbiddenInNames.test(name)) return false;
    return this.getWorksheetByName(name) === null;
  },

  getUniqueSheetNameFrom(name: string, bCopy: boolean): string {
    let base = name;
    let suffixOf = (number: number): string => String(number);
    if (bCopy) {
      const isNumbered = /\(\d\)$/.test(name);
      if (isNumbered) base = name.slice(0, name.lastIndexOf('('));
      suffixOf = (number) => (isNumbered ? `(${number})` : ` (${number})`);
    }
    let candidate = '';
    for (let number = 1; number <= highestNumber; number++) {
      const suffix = suffixOf(number);
      if (base.length + suffix.length > g_nSheetNameMaxLength)
        base = base.slice(0, g_nSheetNameMaxLength - suffix.length);
      candidate = base + suffix;
      if (!this.getWorksheetByName(candidate)) break;
    }
    return candidate;
  },

  /** Numbers the sheets anew; the one that was active stays so. */
  _updateWorksheetIndexes(active: Worksheet | null): void {
    for (const [index, ws] of this.aWorksheets.entries()) ws.index = index;
    if (active && this.aWorksheets[active.index] === active) this.nActive = active.index;
  },

  /** Puts a sheet among the others. Answers where. */
  placeWorksheet(insertBefore: number | null, ws: Worksheet): number {
    const active = this.getActiveWs();
    ws.fileId = fileIdFor(ws, this.aWorksheets);
    const count = this.aWorksheets.length;
    const place = insertBefore !== null && insertBefore >= 0 && insertBefore < count ? insertBefore : count;
    this.aWorksheets.splice(place, 0, ws);
    this.aWorksheetsById.set(ws.getId(), ws);
    this._updateWorksheetIndexes(active);
    return place;
  },

  /** A sheet on which cells are made that come to one of this workbook. */
  createDraft(target: Worksheet): DraftSheet {
    return new DraftSheet(target, this.createPart());
  },

  createWorksheet(
    insertBefore: number | null = null,
    name: string | null = null,
    id?: string,
    /** The id of the sheet that it becomes a copy of. */
    copied: string | null = null,
  ): Worksheet {
    const graph = this.dependencyFormulas;
    const history = sheetHistory();
    graph.lockRecal();
    history.Create_NewPoint();
    history.TurnOff();
    const active = this.getActiveWs();
    const ws = new Worksheet(this, this.aWorksheets.length, id);
    if (this.checkValidSheetName(name)) ws.sName = name;
    ws.initPostOpen(this.wsHandlers);
    const place = this.placeWorksheet(insertBefore, ws);
    history.TurnOn();
    const data = new UndoRedoData_SheetAdd(place, ws.getName(), copied, ws.getId());
    history.Add(g_oUndoRedoWorkbook, historyitem_Workbook_SheetAdd, null, null, data);
    if (active) history.SetSheetUndo(active.getId());
    history.SetSheetRedo(ws.getId());
    graph.unlockRecal();
    return ws;
  },

  /** Puts a sheet back that was removed. */
  insertWorksheet(index: number, ws: Worksheet): void {
    this.placeWorksheet(index, ws);
    g_oTableId.Add(ws, ws.getId());
    putNamesBack(ws);
    ws.forEachFormula((_formula, cell) => this.dependencyFormulas.addToBuildDependencyCell(cell));
    this.sortDependency();
  },

  /** The redo of an added sheet: the same sheet where it is known still, else a new one with its name and id. */
  putBackWorksheet(index: number, id: string, name: string): void {
    const known = g_oTableId.Get_ById<Worksheet>(id);
    if (known) {
      this.insertWorksheet(index, known);
      return;
    }
    const ws = this.createWorksheet(index, name, id);
    ws.sName = name;
  },

  removeWorksheet(index: number): Worksheet | null {
    const ws = this.getWorksheet(index);
    if (!ws || this.aWorksheets.length === 1) return null;
    const history = sheetHistory();
    const graph = this.dependencyFormulas;
    const active = this.getActiveWs();
    graph.lockRecal();
    history.Create_NewPoint();
    const prepared = graph.prepareChangeSheet(ws.getId(), { remove: ws.getId() });
    const order = this.aWorksheets.map((one) => one.getName());
    this.takeOutWorksheet(ws.getId());
    history.RecordAsOne(historyitem_Workbook_SheetRemove, () => {
      graph.removeSheet(prepared);
      const data = new UndoRedoData_SheetRemove(index, ws.getId(), ws);
      history.Add(g_oUndoRedoWorkbook, historyitem_Workbook_SheetRemove, null, null, data);
      const tables = ws.TableParts.flatMap(({ DisplayName }) => DisplayName ?? []);
      followCells(this, new RemovedSheet(ws.getName(), order, tables));
    });
    if (active) history.SetSheetUndo(active.getId());
    history.SetSheetRedo(this.getActiveWs()!.getId());
    graph.unlockRecal(true);
    return ws;
  },

  /** Takes a sheet out of the list, as undo and redo do. Where it was the active one, a neighbour that is shown is so now. */
  takeOutWorksheet(id: string): void {
    const ws = this.getWorksheetById(id);
    if (!ws) return;
    const active = this.getActiveWs();
    const index = ws.getIndex();
    this.aWorksheets.splice(index, 1);
    this.aWorksheetsById.delete(id);
    setNamesAside(ws);
    const next = active === ws ? (this.findSheetNoHidden(index) ?? this.aWorksheets.at(-1)) : active;
    this._updateWorksheetIndexes(next ?? null);
  },

  /** Moves a sheet. */
  replaceWorksheet(indexFrom: number, indexTo: number): void {
    const ws = this.getWorksheet(indexFrom);
    if (!ws || !this.getWorksheet(indexTo) || indexFrom === indexTo) return;
    const graph = this.dependencyFormulas;
    const active = this.getActiveWs();
    graph.lockRecal();
    const target = indexFrom < indexTo ? indexTo + 1 : indexTo;
    const prepared = graph.prepareChangeSheet(ws.getId(), { replace: { wF: ws, wFI: indexFrom, wTI: target } });
    this.aWorksheets.splice(indexFrom, 1);
    this.aWorksheets.splice(indexTo, 0, ws);
    this._updateWorksheetIndexes(active);
    const history = sheetHistory();
    history.RecordAsOne(historyitem_Workbook_SheetAdd, () => {
      graph.changeSheet(prepared);
      const id = ws.getId();
      const removed = new UndoRedoData_SheetRemove(indexFrom, id, ws, true);
      history.Add(g_oUndoRedoWorkbook, historyitem_Workbook_SheetRemove, null, null, removed);
      const added = new UndoRedoData_SheetAdd(indexTo, ws.getName(), null, id, null, null, id);
      history.Add(g_oUndoRedoWorkbook, historyitem_Workbook_SheetAdd, null, null, added);
    });
    graph.unlockRecal();
    if (!this.bUndoChanges && !this.bRedoChanges) this.handlers?.trigger('updateCellWatches', true);
  },

  getTableByName(name: string): TablePart | null {
    for (const ws of this.aWorksheets) {
      const table = ws.getTableByName(name);
      if (table) return table;
    }
    return null;
  },

  getTableByNameAndSheet(name: string, sheetId: string): TablePart | null {
    return this.getWorksheetById(sheetId)?.getTableByName(name) ?? null;
  },

  checkCorrectTables(): void {
    for (const ws of this.aWorksheets) ws.checkCorrectTables();
  },

  /**
   * The place of a differential format in the workbook's list, which it joins where none looks like it: what comes again and
   * again from another workbook would make the list longer each time.
   */
  placeOfDxf(dxf: CellXfs): number {
    const own = this.aDxfs.indexOf(dxf);
    if (own >= 0) return own;
    const look = lookOfDxf(dxf);
    const place = this.aDxfs.findIndex((known) => lookOfDxf(known) === look);
    return place < 0 ? this.aDxfs.push(dxf) - 1 : place;
  },

  /** The next sheet that is shown, from a place on; else the last one before it. */
  findSheetNoHidden(index: number): Worksheet | null {
    const isShown = (ws: Worksheet): boolean => !ws.getHidden();
    return this.aWorksheets.slice(index).find(isShown) ?? this.aWorksheets.slice(0, index).findLast(isShown) ?? null;
  },
});
