import { historyitem_Workbook_DefinedNamesChangeUndo } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol } from '../base/limits.ts';
import type { Range } from '../base/Range.ts';
import { everywhere, MovedCells, type MovedParts, RemovedSheet } from '../belongings/cellChange.ts';
import { moveOfNames } from '../belongings/passedTotal.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import { g_oUndoRedoWorkbook } from '../history/undoRedoClasses.ts';
import type { Cell } from '../sheet/cells/Cell.ts';
import { type DefinedName, type RewriteFormula, StoredNames } from '../sheet/cells/formulaServices.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { renameColumns } from '../tables/columnReferences.ts';
import { tellGrown } from '../tables/tellGrown.ts';
import { FollowedFormulas } from './FollowedFormulas.ts';
import { changeReferences, isSameSheet, moveSheet, renameSheet } from './rewriteFormula.ts';

/** What happens to a sheet, and how the sheets were before. */
interface SheetChange {
  readonly rename?: { readonly from: string; readonly to: string };
  /** From which place it goes before which other. */
  readonly replace?: { readonly wFI: number; readonly wTI: number };
  readonly name: string | undefined;
  readonly order: readonly string[];
  readonly tables: readonly string[];
}

/** Hands over each cell of a sheet that has a formula, or of some places there, which may have cells in common. */
function forEachFormulaIn(ws: Worksheet, places: readonly Reading[] | null, action: (cell: Cell) => void): void {
  if (!places) {
    ws.forEachFormula((_formula, cell) => action(cell));
    return;
  }
  const seen = new Set<number>();
  for (const place of places)
    if (place.ws === ws)
      ws.forEachFormula((_formula, cell) => {
        const key = cell.nRow * gc_nMaxCol + cell.nCol;
        if (seen.has(key)) return;
        seen.add(key);
        action(cell);
      }, place.range);
}

/** Whether a formula of one sheet names some cells of another one, or ranges with them. */
function namesAny(text: string, own: string, sheet: string, cells: readonly CellBase[]): boolean {
  let isFound = false;
  changeReferences(text, own, own, (range, name) => {
    isFound ||= isSameSheet(name, sheet) && cells.some((cell) => range.contains2(cell));
    return undefined;
  });
  return isFound;
}

/** The texts of formulas and names follow the cells, sheets and tables that they name. */
export abstract class FollowingFormulas extends StoredNames {
  /** Parts that move now. The first one lets formulas follow them all. */
  private moving: { readonly parts: MovedParts; isFollowed: boolean } | null = null;

  /** Formulas name other cells than before: all of them are worked out. */
  protected abstract renew(): void;

  override move(sheetId: string, bbox: Range, offset: CellBase, sheetIdTo: string): void {
    const [sheet, target] = [sheetId, sheetIdTo].map((id) => this.workbook.getWorksheetById(id));
    if (!sheet || !target) return;
    const { moving } = this;
    if (moving?.isFollowed) return;
    if (moving) moving.isFollowed = true;
    const alone = new MovedCells(sheet, bbox, offset, target, false);
    const moved = moving?.parts ?? alone;
    const ofNames = moving?.parts ?? moveOfNames(alone);
    // What a sheet prints and filters are cells of its own.
    const isBound = ({ Name, LocalSheetId }: DefinedName): boolean =>
      sheet !== target && LocalSheetId === sheetId && /^_xlnm\./i.test(Name);
    const name = sheet.getName();
    const totals = ofNames instanceof MovedCells && ofNames.passedTotal ? [ofNames.passedTotal] : [];
    const others: { readonly own: string; readonly cell: CellBase; readonly before: string; readonly now: string }[] =
      [];
    const follow = (before: string, own: string, row: number, col: number): string => {
      if (own === '') return ofNames.formula(before, own, everywhere);
      const cell = new CellBase(row, col);
      const now = moved.formula(before, own, undefined, cell);
      if (now === before || !before.includes(':')) return now;
      if (own === name && now !== moved.formula(before, own)) totals.push(cell);
      else others.push({ own, cell, before, now });
      return now;
    };
    this.rewriteFormulas(follow, isBound);
    if (totals.length === 0) return;
    // What goes behind a total has left that. Others that still reach it count the total, too: people hear of them.
    for (const { own, cell, before, now } of others) {
      const ws = this.workbook.getWorksheetByName(own);
      if (ws && !namesAny(before, own, name, totals) && namesAny(now, own, name, totals))
        tellGrown(ws, cell.row, cell.col, true);
    }
  }

  override moveParts(parts: MovedParts, move: () => void): void {
    this.moving = { parts, isFollowed: false };
    try {
      move();
    } finally {
      this.moving = null;
    }
  }

  override prepareChangeSheet(sheetId: string, change: object): unknown {
    const ws = this.workbook.getWorksheetById(sheetId);
    const tables = ws?.TableParts.flatMap(({ DisplayName }) => DisplayName ?? []) ?? [];
    const order = this.workbook.aWorksheets.map((one) => one.getName());
    return { ...change, name: ws?.getName(), order, tables } satisfies SheetChange;
  }

  override changeSheet(prepared: unknown): void {
    const { rename, replace, order } = prepared as SheetChange;
    if (rename) this.rewriteFormulas((text) => renameSheet(text, rename.from, rename.to));
    if (replace) this.rewriteFormulas((text) => moveSheet(text, order, replace.wFI, replace.wTI));
    this.renew();
  }

  override renameColumns(table: string, names: ReadonlyMap<string, string>): void {
    this.rewriteFormulas((text) => renameColumns(text, table, names));
  }

  override removeSheet(prepared: unknown): void {
    const { name, order, tables } = prepared as SheetChange;
    const removed = name === undefined ? null : new RemovedSheet(name, order, tables);
    if (removed) this.rewriteFormulas((text) => removed.formula(text));
    this.renew();
  }

  /** Changes the texts of all formulas, and of all names but some. An undo has them in steps of their own. */
  override rewriteFormulas(
    change: RewriteFormula,
    isBound: (name: DefinedName) => boolean = () => false,
    places: readonly Reading[] | null = null,
  ): void {
    if (!this.isFollowing) this.renew();
    if (this.workbook.bUndoChanges || this.workbook.bRedoChanges) return;
    for (const name of this.defNames) {
      if (isBound(name)) continue;
      const from = name.Ref;
      name.Ref = change(from, '', 0, 0);
      if (name.Ref === from) continue;
      const data = new UndoRedoData_FromTo({ name, Ref: from }, { name, Ref: name.Ref });
      const item = historyitem_Workbook_DefinedNamesChangeUndo;
      sheetHistory().Add(g_oUndoRedoWorkbook, item, null, null, data);
    }
    sheetHistory().ByItself(() => {
      // What others take back, they look up cell by cell.
      const isTogether = sheetHistory().CollaborativeEditing !== null;
      for (const ws of this.workbook.aWorksheets) {
        const followed = new FollowedFormulas(ws);
        forEachFormulaIn(ws, places, (cell) => {
          const text = cell.getFormula();
          const next = change(text, ws.getName(), cell.nRow, cell.nCol);
          if (next === text) return;
          if (!this.isFollowing || isTogether || !followed.take(cell, next)) cell.changeFormula(() => next);
          else if (!places) this.addToBuildDependencyCell(cell);
        });
        followed.record();
      }
    });
  }
}
