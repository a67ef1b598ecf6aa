/*
 * Turns a change in what belongs to a sheet's cells (kept items, tables, filter, views, cell
 * metadata) into a compact patch, and makes such a change on a sheet. The data comes in two forms,
 * told apart by whether it has a `from`: a patch is put in place as it stands, while a from-to
 * pair is merged into what the sheet has by then. Parts are compared by identity, so a part that
 * is the same object on both sides stays out of the patch. A patch names tables by their places in
 * the former list, so it fits only a sheet that still has that list.
 */
import { c_oSerWorksheetsTypes as T } from '../../common/base/codes/binary/spreadsheetSheet.ts';
import { Belongings, changeBelongings } from '../belongings/followers.ts';
import { namedViews } from '../binary/namedViewItems.ts';
import { autoFilter, tableParts } from '../binary/tableItems.ts';
import type { UndoRedoData_FromTo } from '../history/UndoRedoData.ts';
import type { CellMetadata, Worksheet } from '../sheet/Worksheet.ts';
import type { TablePart } from '../tables/TablePart.ts';
import { followTableName } from '../tables/tableCommands.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type Change, isBelongings } from './changes.ts';
import { filterAt } from './filterChanges.ts';
import { isRemoved, isTaken, type KeptPatch, keptAfter, patchKept, patchOfKept } from './keptChanges.ts';
import { mergeRecords } from './mergeLists.ts';
import { leaveTakenNames, mergeTables, namesChanged } from './mergeTables.ts';
import { bytesOfField, readField } from './travelValues.ts';

// What belongs to a sheet's cells, as it differs from what was there before.

const [filterField, tablesField, viewsField] = [
  autoFilter(T.AutoFilter, false),
  tableParts(T.TableParts, false),
  namedViews(T.NamedViews),
];

/** What is left out has stayed as it was. */
interface BelongingsPatch {
  kept?: KeptPatch;
  /** Tables that stay, by their places, and new ones. */
  tables?: readonly (number | Uint8Array)[];
  filter?: Uint8Array;
  views?: Uint8Array;
  /**
   * An empty list says that no cell has metadata any more, and `put` makes null of it; a missing
   * field leaves the metadata alone.
   */
  metadata?: readonly (readonly [cell: number, cm: number, vm: number])[];
}

/** A sheet that has other things belonging to it, and all else in common with the real one. */
const sheetWith = (ws: Worksheet, own: Partial<Worksheet>): Worksheet => Object.assign(Object.create(ws), own);

export function patchOfBelongings(ws: Worksheet, { from, to }: UndoRedoData_FromTo<Belongings>): BelongingsPatch {
  const patch: BelongingsPatch = {};
  if (from.kept !== to.kept) patch.kept = patchOfKept(from.kept ?? [], to.kept ?? []);
  if (from.tables !== to.tables)
    patch.tables = to.tables.map((table) => {
      // With tables [a, b] before and [b, n] after, the patch holds [1, bytes of n]. An altered
      // table must be another object than before, since for the same object only its place is
      // sent.
      const known = from.tables.indexOf(table);
      return known < 0 ? bytesOfField(tablesField, sheetWith(ws, { TableParts: [table] })) : known;
    });
  // The field takes its value from a sheet, and `ws` may hold another one than `to`, so that of
  // `to` is laid over it.
  if (from.filter !== to.filter) patch.filter = bytesOfField(filterField, sheetWith(ws, { AutoFilter: to.filter }));
  if (from.views !== to.views) patch.views = bytesOfField(viewsField, sheetWith(ws, { aNamedSheetViews: to.views }));
  if (from.metadata !== to.metadata)
    patch.metadata = Array.from(to.metadata ?? [], ([cell, { cm, vm }]) => [cell, cm, vm]);
  return patch;
}

const tablesIn = (ws: Worksheet, tables: NonNullable<BelongingsPatch['tables']>): TablePart[] =>
  tables.flatMap((table) => {
    // A place outside the present list gives no table instead of a hole.
    if (typeof table === 'number') return ws.TableParts[table] ?? [];
    // The empty list of its own keeps the reader from reaching the tables of `ws` through the
    // prototype.
    const own = sheetWith(ws, { TableParts: [] });
    readField(tablesField, table, own);
    return own.TableParts;
  });

function put(ws: Worksheet, { kept, tables, filter, views, metadata }: BelongingsPatch): void {
  if (kept) ws.kept = patchKept(ws.kept ?? [], kept);
  // The places are looked up in the list that is there now, so it may be replaced only after all
  // of them are resolved.
  if (tables) ws.TableParts = tablesIn(ws, tables);
  if (filter) {
    // Starts from null, so that bytes without a filter leave none, rather than showing the one of
    // `ws`.
    const own = sheetWith(ws, { AutoFilter: null });
    readField(filterField, filter, own);
    ws.AutoFilter = own.AutoFilter;
  }
  if (views) {
    const own = sheetWith(ws, { aNamedSheetViews: [] });
    readField(viewsField, views, own);
    ws.aNamedSheetViews = own.aNamedSheetViews;
  }
  if (metadata) {
    const cells = new Map<number, CellMetadata>(metadata.map(([cell, cm, vm]) => [cell, { cm, vm }]));
    ws.cellMetadata = cells.size ? cells : null;
  }
}

/** What others have done before to the same drawing, or the like; null where that is nothing. */
export function fateOfBelongings(workbook: Workbook, change: Change): 'changed' | 'removed' | null {
  const ws = change.nSheetId === null ? null : workbook.getWorksheetById(change.nSheetId);
  // A patch has no `from` to compare with, so its fate is null, as is that of a change without a
  // sheet.
  if (!ws || !isBelongings(change) || !('from' in change.oData!)) return null;
  const { from, to } = change.oData as UndoRedoData_FromTo<Belongings>;
  const kept = [from.kept ?? [], to.kept ?? [], ws.kept ?? []] as const;
  if (!isTaken(...kept)) return null;
  return isRemoved(...kept) ? 'removed' : 'changed';
}

function merge(ws: Worksheet, from: Belongings, to: Belongings): void {
  // Nothing has changed in between, so the new state can go in whole and no part needs merging.
  if (from.isSame(new Belongings(ws))) {
    to.putBack(ws);
    return;
  }
  if (from.kept !== to.kept) ws.kept = keptAfter(from.kept ?? [], to.kept ?? [], ws.kept ?? []);
  if (from.tables !== to.tables) ws.TableParts = mergeTables(ws, from, to);
  if (from.filter !== to.filter) ws.AutoFilter = filterAt(from.filter, to.filter, ws.AutoFilter);
  // Metadata is not merged cell by cell: the later change replaces the whole map, with whatever
  // others have put there.
  if (from.metadata !== to.metadata) ws.cellMetadata = to.metadata;
  if (from.views !== to.views)
    ws.aNamedSheetViews = mergeRecords(from.views, to.views, ws.aNamedSheetViews, ({ Id }) => Id ?? '', Object.is);
}

type BelongingsData = UndoRedoData_FromTo<Belongings> | BelongingsPatch;

/** The new names of tables that a change is about to call otherwise, by the former ones. */
export function tablesRenamedBy(workbook: Workbook, change: Change): ReadonlyMap<string, string> {
  const ws = isBelongings(change) && workbook.getWorksheetById(change.nSheetId!);
  if (!ws) return new Map();
  const data = change.oData as BelongingsData;
  if ('from' in data) return namesChanged(data.from.tables, data.to.tables);
  // Must be asked before the change is made: the places in a patch count in the present tables of
  // the sheet.
  return data.tables ? namesChanged(ws.TableParts, tablesIn(ws, data.tables)) : new Map();
}

export function changeBelongingsBy(ws: Worksheet, data: BelongingsData): void {
  // Taken before anything changes, as the renames are found by comparing this list with the one
  // afterwards.
  const { TableParts: before, workbook } = ws;
  changeBelongings(ws, () => {
    if (!('from' in data)) {
      put(ws, data);
      return;
    }
    merge(ws, data.from, data.to);
    leaveTakenNames(ws, before);
  });
  // Goes by the tables that the sheet really ended up with, so names that were altered during the
  // merge are followed too.
  for (const [from, to] of namesChanged(before, ws.TableParts)) followTableName(workbook, from, to);
}
