import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { SharedLocks } from '../../common/history/coediting/SharedLocks.ts';
import type { SessionMessage } from '../../common/history/coediting/sessionMessages.ts';
import { gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import type { Belongings } from '../belongings/followers.ts';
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
import { choicesOf } from './ChangedPlaces.ts';
import { type BlockForm, type Change, changesOf, isBelongings, type MoveForm } from './changes.ts';
import { entriesChanged } from './keptChanges.ts';

// What a step concerns, as names that all others understand: cells of a sheet by their place, all else by what it is called.
// Who moves cells holds all behind them, so that the places of what others hold stay what they are until everybody has seen it.

/** More areas than that count as one that has them all. */
const mostAreas = 60;

export interface HeldCells {
  readonly sheetId: string;
  readonly range: Range;
}

const nameOfCells = (sheetId: string, { c1, r1, c2, r2 }: Range): string => `cells ${c1} ${r1} ${c2} ${r2} ${sheetId}`;
/** The cells that a name stands for; null for other things. */
export function cellsNamed(name: string): HeldCells | null {
  const [, c1, r1, c2, r2, sheetId] = /^cells (\d{1,5}) (\d{1,7}) (\d{1,5}) (\d{1,7}) (.+)$/s.exec(name) ?? [];
  return sheetId === undefined ? null : { sheetId, range: new Range(Number(c1), Number(r1), Number(c2), Number(r2)) };
}
/** The sheet and the drawing, or the like, that a name stands for. */
export function entryNamed(name: string): { entry: string; sheetId: string } | null {
  const [, entry, sheetId] = /^entry (\S+ \S+ \S+) (.+)$/s.exec(name) ?? [];
  return entry === undefined ? null : { entry, sheetId: sheetId! };
}

const wholeSheet = new Range(0, 0, gc_nMaxCol0, gc_nMaxRow0);

/** Cells from a change that are more than one. */
function blocksOf({ oClass, nActionType, nSheetId, oData }: Change): HeldCells[] {
  const on = (range: Range, sheetId = nSheetId ?? ''): HeldCells => ({ sheetId, range });
  if (oData instanceof UndoRedoData_SheetRemove) return [on(wholeSheet, oData.sheetId)];
  if (oData instanceof UndoRedoData_SortCells) return [on(oData.bbox)];
  if (oData instanceof UndoRedoData_ShiftCells) {
    const { c1, r1, c2, r2 } = oData.bbox;
    return [on(oData.isHorizontal ? new Range(c1, r1, gc_nMaxCol0, r2) : new Range(c1, r1, c2, gc_nMaxRow0))];
  }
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
  const { from, offset, target, isCopy } = oData as MoveForm;
  const to = from.clone();
  to.setOffset(offset);
  return isCopy ? [on(to, target)] : [on(from), on(to, target)];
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

/** The names of all that others must not hold while these changes are made. */
export function heldByItems(changed: readonly SpreadsheetHistoryItem[]): Set<string> {
  const held = new Set<string>();
  const cells = new Map<string, Map<number, Set<number>>>();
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
      for (const { sheetId, range } of blocksOf(change)) held.add(nameOfCells(sheetId, range));
      choices.push(...choicesOf(change));
      if (!isBelongings(change)) continue;
      const { from, to } = oData as UndoRedoData_FromTo<Belongings>;
      for (const entry of entriesChanged(from.kept ?? [], to.kept ?? [])) held.add(`entry ${entry} ${nSheetId}`);
    }
  }
  for (const [sheetId, sheet] of cells) for (const area of areasOf(sheet)) held.add(nameOfCells(sheetId, area));
  // What follows from a value, as a table that grows, is in nobody's way.
  if (!hasCells) for (const choice of choices) held.add(choice);
  return held;
}

function meets(one: string, other: string): boolean {
  if (one === other) return true;
  const first = cellsNamed(one);
  const second = first && cellsNamed(other);
  return second !== null && first!.sheetId === second.sheetId && first!.range.isIntersect(second.range);
}

type Answer = Extract<SessionMessage, { type: 'getLock' | 'releaseLock' }>;

/** Who holds which cells and things. Of two who ask for cells in common, the first in the list has his. */
export class CellLocks extends SharedLocks {
  /** What others have changed and the workbook here doesn't have yet. */
  private readonly unseen = new Map<string, string>();

  override findOther(names: Iterable<string>): string | null {
    for (const name of names)
      for (const known of [this.holders, this.unseen])
        for (const [id, member] of known) if (member !== this.member && meets(name, id)) return member;
    return null;
  }

  override take(answer: Answer): void {
    if (answer.type === 'releaseLock') {
      super.take(answer);
      return;
    }
    const locks = { ...answer.locks };
    for (const [id, { member }] of Object.entries(locks)) {
      const before = [...this.holders].find(([other, holder]) => holder !== member && meets(id, other));
      const changed = member === this.member && [...this.unseen].find(([other]) => meets(id, other));
      const rival = before ?? changed;
      if (!rival) continue;
      if (before) delete locks[id];
      if (member !== this.member || !this.own.delete(id)) continue;
      this.refused.set(id, rival[1]);
      this.tell({ type: 'unLockDocument', releaseLocks: [id] });
    }
    super.take({ ...answer, locks });
  }

  /** Others have changed something, which may be what this person is at work on. */
  noteUnseen(names: readonly string[], member: string): void {
    for (const name of names) {
      this.unseen.set(name, member);
      for (const own of this.own)
        if (meets(own, name)) {
          this.refused.set(own, member);
          this.own.delete(own);
          this.tell({ type: 'unLockDocument', releaseLocks: [own] });
        }
    }
  }
  noteSeen(): void {
    this.unseen.clear();
  }

  isRefused(names: Iterable<string>): boolean {
    return [...names].some((name) => [...this.refused.keys()].some((id) => meets(name, id)));
  }
}
