import { gc_nMaxRow0 } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { type MovedCells, RemovedParts } from '../belongings/cellChange.ts';
import { sheetHistory } from '../history/SpreadsheetHistory.ts';
import { c_oRangeType, rangeTypeOf } from '../sheet/ranges/rangeType.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import type { AutoFilter } from './AutoFilter.ts';
import { filterColumn, filtersOf, hidingIn, isInUse, type PlacedFilter, setFilter, showAllRows } from './filterRows.ts';

// A filter hides whole rows. Where its cells go elsewhere without these, other rows have to be hidden then.

interface HiddenRows {
  readonly first: number;
  last: number;
  /** How far they go; null for those that are removed. */
  readonly step: number | null;
}

/** The hidden rows of a range in runs that go as far as each other. Those without an answer are not meant. */
function hiddenRows(
  ws: Worksheet,
  { r1, r2 }: Range,
  stepOf: (row: number) => number | null | undefined,
): HiddenRows[] {
  const runs: HiddenRows[] = [];
  for (let row = r1; row <= Math.min(r2, ws.nRowsCount - 1); row++) {
    const step = ws.getRowHidden(row) ? stepOf(row) : undefined;
    const run = runs.at(-1);
    if (step === undefined) continue;
    if (run?.last === row - 1 && run.step === step) run.last = row;
    else runs.push({ first: row, last: row, step });
  }
  return runs;
}

const show = (ws: Worksheet, runs: readonly HiddenRows[]): void => {
  for (const { first, last } of runs) ws.setRowHidden(false, first, last);
};
const hideAgain = (ws: Worksheet, runs: readonly HiddenRows[]): void => {
  for (const { first, last, step } of runs) if (step !== null) ws.setRowHidden(true, first + step, last + step);
};

/** Which cells are where is the same for everybody. */
const leaveView = (ws: Worksheet): void => {
  if (ws.getActiveNamedSheetViewId()) ws.setActiveNamedSheetView(null);
};

/** Inserts cells, or removes some that lie below each other. What a filter hides below them stays hidden where it comes to. */
export function shiftFiltered(ws: Worksheet, parts: readonly Range[], isInsert: boolean): void {
  const [top] = parts;
  if (!top) return;
  const isBeheaded = ({ table, header }: PlacedFilter): boolean =>
    !table && !isInsert && parts.some((part) => part.containsRange(header));
  const lost = filtersOf(ws).find(isBeheaded);
  if (lost) {
    // Without the buttons, nobody could show its other rows again.
    leaveView(ws);
    showAllRows(ws, lost);
    setFilter(ws, null, null);
  }
  const { r1, c1, c2 } = top;
  const isBlock = rangeTypeOf(top) === c_oRangeType.Range;
  const below = isBlock ? hidingIn(ws, new Range(c1, r1, c2, gc_nMaxRow0)) : [];
  const moved = below.flatMap(({ rows }) => (c1 <= rows.c1 && rows.c2 <= c2 ? rows : []));
  let step = isInsert ? top.getHeight() : 0;
  let place = 0;
  const stepOf = (row: number): number | null | undefined => {
    for (; !isInsert && place < parts.length && parts[place]!.r2 < row; place++) step -= parts[place]!.getHeight();
    if (!moved.some((rows) => rows.containsRow(row))) return undefined;
    return !isInsert && parts[place]?.containsRow(row) ? null : step;
  };
  const { dependencyFormulas } = ws.workbook;
  dependencyFormulas.lockRecal();
  if (moved.length > 0) leaveView(ws);
  const last = Math.max(-1, ...moved.map(({ r2 }) => r2));
  const hidden = hiddenRows(ws, new Range(c1, r1, c2, last), stepOf);
  show(ws, hidden);
  const shift = (): void => {
    for (const part of parts.toReversed()) {
      const area = ws.getRange3(part.r1, c1, part.r2, c2);
      isInsert ? area.addCellsShiftBottom() : area.deleteCellsShiftUp();
    }
  };
  // Of joined cells that lose some, the first one may go elsewhere before.
  const isTearing = parts.some((part) => ws.mergeManager.get(part).outer.length > 0);
  if (isInsert || isTearing || parts.length === 1 || sheetHistory().CollaborativeEditing) shift();
  else dependencyFormulas.removeParts(new RemovedParts(ws, parts), shift);
  hideAgain(ws, hidden);
  dependencyFormulas.unlockRecal();
  ws.workbook.sortDependency();
}

/** Removes cells; others come from their right. Filters of columns that go hide nothing any more. */
export function removeColumns(ws: Worksheet, parts: readonly Range[]): void {
  const lostOf = ({ Ref, FilterColumns }: AutoFilter): number[] =>
    (FilterColumns ?? []).flatMap(({ ColId, filter }) => {
      const col = Ref!.c1 + (ColId ?? 0);
      const isLost = parts.some((part) => part.containsRange(new Range(col, Ref!.r1, col, Ref!.r2)));
      return filter && isLost ? (ColId ?? 0) : [];
    });
  if ([ws, ...ws.TableParts].some(({ AutoFilter: own }) => own?.Ref && lostOf(own).length > 0)) leaveView(ws);
  for (const [place, { filter }] of filtersOf(ws).entries())
    for (const colId of lostOf(filter)) filterColumn(ws, filtersOf(ws)[place]!, colId, null);
  for (const { r1, c1, r2, c2 } of parts) ws.getRange3(r1, c1, r2, c2).deleteCellsShiftLeft();
}

/** Hidden rows and columns are so where they are moved to: whole ones, and the rows of a filter that goes along. */
export function moveHidden({ sheet, target, from, to, offset }: MovedCells): void {
  const type = rangeTypeOf(from);
  const isAll = type === c_oRangeType.All;
  const rowsIn = (ws: Worksheet, block: Range): Range[] => {
    if (isAll || type === c_oRangeType.Row) return [block];
    const inside = filtersOf(ws).filter(({ table, filter }) => block.containsRange((table ?? filter).Ref!));
    return inside.flatMap(({ filter, rows }) => (isInUse(filter) ? rows : []));
  };
  const own = sheet.AutoFilter?.Ref;
  // A sheet has one filter beside its tables: another one takes its place.
  const replaced = own && from.containsRange(own) && target !== sheet ? target.AutoFilter?.Ref : null;
  const going = rowsIn(sheet, from);
  const covered = [...rowsIn(target, to), ...(replaced ? [replaced] : [])];
  if (going.length + covered.length > 0) for (const ws of [sheet, target]) leaveView(ws);
  const hidden = going.flatMap((rows) => hiddenRows(sheet, rows, () => offset.row));
  show(sheet, hidden);
  for (const rows of covered)
    show(
      target,
      hiddenRows(target, rows, () => null),
    );
  hideAgain(target, hidden);
  if (!isAll && type !== c_oRangeType.Col) return;
  const hiddenCols = (ws: Worksheet, { c1, c2 }: Range): number[] =>
    Array.from({ length: Math.min(c2 + 1, ws.aCols.length) - c1 }, (_, place) => c1 + place).filter((col) =>
      ws.getColHidden(col),
    );
  const cols = hiddenCols(sheet, from);
  for (const col of cols) sheet.setColHidden(false, col, col);
  for (const col of hiddenCols(target, to)) target.setColHidden(false, col, col);
  for (const col of cols) target.setColHidden(true, col + offset.col, col + offset.col);
}
