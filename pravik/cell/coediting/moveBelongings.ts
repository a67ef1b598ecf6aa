import {
  historyitem_Worksheet_MoveCells,
  historyitem_Worksheet_Rename,
} from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { isSameKept } from '../../common/base/records/keptItems.ts';
import {
  type CellChange,
  GrownRows,
  MovedCells,
  RemovedSheet,
  RenamedSheet,
  ShiftedCells,
  SortedLines,
} from '../belongings/cellChange.ts';
import { Belongings, movedBelongings, takenBelongings } from '../belongings/followers.ts';
import {
  UndoRedoData_FromTo,
  UndoRedoData_GrownRows,
  UndoRedoData_SheetRemove,
  UndoRedoData_ShiftCells,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type Change, type MoveForm, withData } from './changes.ts';
import { withOwnComments } from './keptChanges.ts';
import { MadeBefore, offsetOf } from './placeAfter.ts';

// What somebody says of cells, draws or makes a table goes where others have moved its cells meanwhile.

type Both = UndoRedoData_FromTo<Belongings>;

export const shiftOf = (ws: Worksheet, shift: UndoRedoData_ShiftCells): ShiftedCells =>
  new ShiftedCells(ws, shift.bbox, offsetOf(shift));

/** The sheets of a workbook by their ids, each with the name that it had when something was changed: formulas say that. */
export function sheetsNamed(workbook: Workbook, names: ReadonlyMap<string, string>): ReadonlyMap<string, Worksheet> {
  return new Map(
    workbook.aWorksheets.map((ws) => {
      const [id, sName] = [ws.getId(), names.get(ws.getId()) ?? ws.getName()];
      return [id, sName === ws.getName() ? ws : (Object.assign(Object.create(ws), { sName }) as Worksheet)];
    }),
  );
}

/** How what belongs to a sheet's cells follows a change: of this sheet, or of another one that formulas name. */
function cellChangeOf(
  change: Change,
  names: ReadonlyMap<string, string>,
  sheets: ReadonlyMap<string, Worksheet>,
  sheet: Worksheet,
): CellChange | SortedLines | null {
  const { nActionType, nSheetId, oData: data } = change;
  const nameOf = (id: string | null): string => names.get(id ?? '') ?? '';
  if (data instanceof UndoRedoData_SheetRemove) return new RemovedSheet(nameOf(data.sheetId), [nameOf(data.sheetId)]);
  if (nActionType === historyitem_Worksheet_Rename)
    return new RenamedSheet(nameOf(nSheetId), (data as UndoRedoData_FromTo<string>).to);
  const ws = sheets.get(nSheetId!);
  if (!ws) return null;
  if (data instanceof UndoRedoData_ShiftCells) return shiftOf(ws, data);
  if (data instanceof UndoRedoData_GrownRows) return GrownRows.of(ws, data);
  if (data instanceof UndoRedoData_SortCells)
    return ws === sheet ? new SortedLines(data.bbox, data.from, data.to, data.isByRow) : null;
  if (nActionType !== historyitem_Worksheet_MoveCells) return null;
  const { from, offset, target, isCopy } = data as MoveForm;
  const other = sheets.get(target);
  return isCopy || !other ? null : new MovedCells(ws, from, offset, other, false);
}

/** What belonged to moved cells before and after a change. What the change has left is the same in both again. */
function movedTogether({ from, to }: Both, move: (one: Belongings) => Belongings): Both {
  const [before, after] = [move(from), move(to)];
  const left = new Set(from.tables.filter((table) => to.tables.includes(table)).map(({ DisplayName }) => DisplayName));
  const known = new Set(from.tables.map(({ DisplayName }) => DisplayName));
  const tables = after.tables.flatMap((table) => {
    const moved = before.tables.find((one) => one.DisplayName === table.DisplayName);
    // One that is gone doesn't come back because it had been changed.
    if (!moved && known.has(table.DisplayName)) return [];
    return moved && left.has(table.DisplayName) ? moved : table;
  });
  const same: Partial<Belongings> = {
    tables: from.tables === to.tables ? before.tables : tables,
    ...(from.filter === to.filter && { filter: before.filter }),
    ...(from.metadata === to.metadata && { metadata: before.metadata }),
    ...(from.views === to.views && { views: before.views }),
    ...(isSameKept(before.kept, after.kept) && { kept: before.kept }),
  };
  const joined: Belongings = Object.assign(Object.create(Belongings.prototype), after, same);
  return new UndoRedoData_FromTo(before, joined);
}

function withChangedComments(change: Change): Change {
  const { from, to } = change.oData as Both;
  const [before, after] = [from.kept ?? [], to.kept ?? []];
  if (before === after) return change;
  return withData(
    change,
    new UndoRedoData_FromTo(from.withKept(withOwnComments(before, after)), to.withKept(withOwnComments(after, before))),
  );
}

function isSameBoth([one, ...others]: readonly Change[], { nSheetId, oData }: Change): boolean {
  if (!one || others.length || one.nSheetId !== nSheetId) return false;
  const [now, was] = [one.oData, oData] as [Both, Both];
  return (['from', 'to'] as const).every(
    (key) => now[key].isSameButKept(was[key]) && isSameKept(now[key].kept, was[key].kept),
  );
}

/** A change of what belongs to a sheet's cells, as it is made after another change. `names` are those of the other's sheets, by their ids. */
export function moveBelongings(
  change: Change,
  by: Change,
  names: ReadonlyMap<string, string>,
  workbook: Workbook,
): Change[] {
  const sheets = sheetsNamed(workbook, names);
  const ws = sheets.get(change.nSheetId!);
  if (!ws) return [change];
  if (by.oData instanceof MadeBefore) {
    const { parts, way } = by.oData;
    const follow = (changes: readonly Change[], steps: readonly Change[]): Change[] =>
      steps.reduce((all, step) => all.flatMap((one) => moveBelongings(one, step, names, workbook)), [...changes]);
    const followWay = (one: Change): Change[] | null => {
      const before = follow([one], way.back);
      return isSameBoth(follow(before, way.again), one) ? follow(before, way.now) : null;
    };
    // What belongs to cells that weren't there before all can't go that way.
    return followWay(change) ?? followWay(withChangedComments(change)) ?? follow([change], parts);
  }
  const cells = cellChangeOf(by, names, sheets, ws);
  if (!cells) return [change];
  const data = change.oData as Both;
  const moved = withData(
    change,
    movedTogether(data, (one) => movedBelongings(one, ws, cells)),
  );
  if (!(cells instanceof MovedCells) || cells.sheet !== ws || cells.target === ws) return [moved];
  const [before, after] = [data.from, data.to].map((one) => takenBelongings(one, cells)) as [Belongings, Belongings];
  const taken = new UndoRedoData_FromTo(before, before.withKept(after.kept ?? []));
  return isSameKept(before.kept, after.kept) ? [moved] : [moved, withData(change, taken, cells.target.getId())];
}
