import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { g_oTableId } from '../../common/base/globals.ts';
import type { KeptItems } from '../../common/base/records/keptItems.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import type { Belongings } from '../belongings/followers.ts';
import { numbersOfChanged } from '../drawings/sheetDrawings.ts';
import { isTold, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_CellSimpleData,
  type UndoRedoData_FromTo,
  UndoRedoData_IndexSimpleProp,
  UndoRedoData_SheetRemove,
  UndoRedoData_ShiftCells,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import { g_oUndoRedoCol, g_oUndoRedoRow } from '../history/undoRedoClasses.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { cellsChosen, choicesOf } from './ChangedPlaces.ts';
import { ruledCells } from './cellRules.ts';
import { type BlockForm, type Change, changesOf, isBelongings, type MoveForm, targetOf } from './changes.ts';
import { entriesChanged } from './keptChanges.ts';
import { isMover, type Place, placeBefore } from './placeAfter.ts';
import { movesOf, type SharedStep } from './SharedStep.ts';

// What a step concerns, as names that all others understand: cells of a sheet by their place, all else by what it is called.
// Places are those after an entry of the session's list: from there, everybody finds them again among cells that have moved.

/** More areas than that count as one that has them all. */
const mostAreas = 60;

/** Cells by the place that they have after an entry of the list. */
export interface HeldCells extends Place {
  readonly entry: number;
}

export const nameOfCells = ({ sheetId, range: { c1, r1, c2, r2 } }: Place, entry: number): string =>
  `cells ${entry} ${c1} ${r1} ${c2} ${r2} ${sheetId}`;
/** The cells that a name stands for; null for other things. */
export function cellsNamed(name: string): HeldCells | null {
  const [, entry, c1, r1, c2, r2, sheetId] =
    /^cells (\d{1,15}) (\d{1,5}) (\d{1,7}) (\d{1,5}) (\d{1,7}) (.+)$/s.exec(name) ?? [];
  if (sheetId === undefined) return null;
  return { entry: Number(entry), sheetId, range: new Range(Number(c1), Number(r1), Number(c2), Number(r2)) };
}
/** The drawing that a name stands for, by its number in the file. */
export function drawingNamed(name: string): { number: number; sheetId: string } | null {
  const [, number, sheetId] = /^drawing (\d{1,15}) (.+)$/s.exec(name) ?? [];
  return sheetId === undefined ? null : { number: Number(number), sheetId };
}

const wholeSheet = new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0);

/** Cells from a change that are more than one. */
function blocksOf({ oClass, nActionType, nSheetId, oData }: Change): Place[] {
  const on = (range: Range, sheetId = nSheetId ?? ''): Place => ({ sheetId, range });
  if (oData instanceof UndoRedoData_SheetRemove) return [on(wholeSheet, oData.sheetId)];
  if (oData instanceof UndoRedoData_SortCells) return [on(oData.bbox)];
  // New cells are in nobody's way: others go where theirs are.
  if (oData instanceof UndoRedoData_ShiftCells) return oData.isInsert ? [] : [on(oData.bbox)];
  if (oData instanceof UndoRedoData_IndexSimpleProp) {
    const { index } = oData;
    if (oClass === g_oUndoRedoRow) return [on(new Range(0, index, gc_nMaxCol0, index))];
    return oClass === g_oUndoRedoCol && index >= 0 ? [on(new Range(index, 0, index, gc_nMaxRow0))] : [];
  }
  if (nActionType === items.historyitem_Worksheet_ChangeMerge) {
    const { from, to } = oData as UndoRedoData_FromTo<Range | null>;
    return [from, to].flatMap((range) => (range ? [on(range)] : []));
  }
  if (nActionType !== items.historyitem_Worksheet_MoveCells) return [];
  if ('bbox' in oData!) return [on((oData as BlockForm).bbox)];
  const form = oData as MoveForm;
  const to = on(targetOf(form), form.target);
  return form.isCopy ? [to] : [on(form.from), to];
}

/** Single cells as few areas: runs of rows, and columns with the same runs. */
function areasOf(cells: ReadonlyMap<number, ReadonlySet<number>>): Range[] {
  const areas: Range[] = [];
  for (const [col, rows] of [...cells].sort(([a], [b]) => a - b)) {
    let run: Range | null = null;
    for (const row of [...rows].sort((a, b) => a - b)) {
      if (run && run.r2 === row - 1) run.r2 = row;
      else areas.push((run = new Range(col, row, col, row)));
    }
  }
  const whole = (): Range[] => [areas.reduce((all, one) => all.union(one))];
  if (areas.length > mostAreas * mostAreas) return whole();
  const joined: Range[] = [];
  for (const area of areas) {
    const beside = joined.find(({ c2, r1, r2 }) => c2 === area.c1 - 1 && r1 === area.r1 && r2 === area.r2);
    if (beside) beside.c2 = area.c2;
    else joined.push(area);
  }
  return joined.length > mostAreas ? whole() : joined;
}

interface ChangedDrawings {
  /** The names of those that there were before. */
  readonly changed: readonly string[];
  readonly made: readonly string[];
}
const drawingsOf = new WeakMap<object, ChangedDrawings>();
function changedDrawings({ nSheetId, oData }: Change): ChangedDrawings {
  let drawings = drawingsOf.get(oData!);
  if (drawings) return drawings;
  const { from, to } = oData as UndoRedoData_FromTo<Belongings>;
  const ws = g_oTableId.Get_ById<Worksheet>(nSheetId!);
  const names = (some?: KeptItems, others?: KeptItems): string[] =>
    ws ? numbersOfChanged(ws, some ?? [], others ?? []).map((number) => `drawing ${number} ${nSheetId}`) : [];
  const changed = names(from.kept, to.kept);
  drawings = { changed, made: names(to.kept, from.kept).filter((name) => !changed.includes(name)) };
  drawingsOf.set(oData!, drawings);
  return drawings;
}

/** Where a step was made: after an entry of the list, and behind changes that nobody else has. */
export interface Ground {
  readonly entry: number;
  readonly moves: readonly Change[];
  /** The names of drawings that nobody else has. */
  readonly made: readonly string[];
}
type Passed = Pick<Ground, 'moves' | 'made'> & { readonly count: number };
/** What steps move and make, found once: the last one may still grow. */
const passedBy = new WeakMap<readonly SpreadsheetHistoryItem[], Passed>();
function passedIn(step: SharedStep): Passed {
  const { Items } = step.point;
  const known = passedBy.get(Items);
  if (known?.count === Items.length) return known;
  const made = Items.flatMap((item) =>
    item.Type === items.historyitem_Worksheet_ChangeBelongings && isTold(item)
      ? changesOf(item).flatMap((change) => changedDrawings(change).made)
      : [],
  );
  const passed = { moves: movesOf(step), made, count: Items.length };
  passedBy.set(Items, passed);
  return passed;
}
export function groundOf(entry: number, steps: readonly SharedStep[] = []): Ground {
  const passed = steps.map(passedIn);
  return { entry, moves: passed.flatMap(({ moves }) => moves), made: passed.flatMap(({ made }) => made) };
}

/** The names of all that others must not hold while these changes are made. */
export function heldByItems(changed: readonly SpreadsheetHistoryItem[], { entry, moves, made }: Ground): Set<string> {
  const held = new Set<string>();
  const own = new Set(made);
  const passed = [...moves];
  /** What nobody else has yet is held by nobody. */
  const hold = (place: Place): void => {
    const known = placeBefore(place, passed);
    if (known) held.add(nameOfCells(known, entry));
  };
  let cells = new Map<string, Map<number, Set<number>>>();
  const holdCells = (): void => {
    for (const [sheetId, sheet] of cells) for (const range of areasOf(sheet)) hold({ sheetId, range });
    cells = new Map();
  };
  let hasCells = false;
  const choices: string[] = [];
  for (const item of changed) {
    if (!isTold(item)) continue;
    for (const change of changesOf(item)) {
      const { oData, nSheetId, nActionType } = change;
      if (oData instanceof UndoRedoData_CellSimpleData) {
        if (nActionType === items.historyitem_Worksheet_MakeCell) continue;
        hasCells = true;
        const sheet = cells.get(nSheetId!) ?? new Map<number, Set<number>>();
        cells.set(nSheetId!, sheet.set(oData.nCol, (sheet.get(oData.nCol) ?? new Set<number>()).add(oData.nRow)));
        continue;
      }
      for (const place of blocksOf(change)) hold(place);
      for (const place of cellsChosen(change)) hold(place);
      choices.push(...choicesOf(change));
      if (isBelongings(change)) {
        const { from, to } = oData as UndoRedoData_FromTo<Belongings>;
        const [before, after] = [from.kept ?? [], to.kept ?? []];
        for (const range of ruledCells(before, after)) hold({ sheetId: nSheetId!, range });
        for (const entry of entriesChanged(before, after)) held.add(`entry ${entry} ${nSheetId}`);
        const drawings = changedDrawings(change);
        for (const name of drawings.changed) if (!own.has(name)) held.add(name);
        for (const name of drawings.made) own.add(name);
      }
      if (!isMover(change)) continue;
      holdCells();
      passed.push(change);
    }
  }
  holdCells();
  // What follows from a value, as a table that grows, is in nobody's way.
  // One person at a time holds a name.
  if (!hasCells) for (const choice of choices) held.add(choice.replace(/^uses /, ''));
  return held;
}
