import { c_oKweConfirm, c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { c_oKweSortOptions } from '../../common/base/codes/sorting.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import { CellBase } from '../base/CellBase.ts';
import { cellsAtOnce, gc_nMaxCol0, gc_nMaxRow0 } from '../base/limits.ts';
import { c_oKweSelectionType, Range, without } from '../base/Range.ts';
import { ShiftedCells } from '../belongings/cellChange.ts';
import { type CountedCells, countedCells, isMiscounted, mayCount } from '../calculation/countedCells.ts';
import { formulasDisordered } from '../calculation/nearestLookups.ts';
import { cellsIn } from '../calculation/results.ts';
import { isAnyInSpans, usesName } from '../calculation/rewriteFormula.ts';
import { formulasStrayed } from '../calculation/strayedFormulas.ts';
import type { Reading } from '../dependencies/nodes.ts';
import { isRangeOpen } from '../protection/checkEdit.ts';
import { c_oRangeType, rangeTypeOf } from '../sheet/ranges/rangeType.ts';
import type { SortLevel } from '../sheet/ranges/sortCells.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { CorrectKweColor } from '../styles/colors.ts';
import { filtersOf, partsShown } from '../tables/filterRows.ts';
import { fillInsertedRows, findFormulasAround, removeFromLists } from '../tables/growTable.ts';
import { removeColumns, shiftFiltered } from '../tables/hiddenLines.ts';
import { recordSort } from '../tables/recordSort.ts';
import { isAnyFilled, regionAround } from '../view/dataEdges.ts';
import { isAny } from '../view/listCells.ts';
import { fromNames, headingRows, withoutTitle } from '../view/listHeadings.ts';
import { cellsInTotal, groupsIn, listAround, takeInEntries, withoutTotals } from '../view/listTotals.ts';
import { sizeSelectedTracks, trackSizeOf } from '../view/trackSizes.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type CycleCell, placeKey } from './formulasApi.ts';
import type { kwe_spreadsheet_api } from './kwe_spreadsheet_api.ts';

/** Whole rows, whole columns, or the selected cells alone: the others move down (or up), or to the side. */
export type CellsKind = 'rows' | 'columns' | 'vertical' | 'horizontal';

/** Of whole rows and columns, the part where the sheet has something. */
export const usedOf = (sheet: Worksheet, range: Range): Range =>
  (sheet.getRange3(range.r1, range.c1, range.r2, range.c2).getMinimalCellsRange()?.bbox ?? range).clone();

/** The formulas that ask for cells that are gone, be it by a name. Those of one sheet may be left out. */
function formulasWithoutCells(workbook: Workbook, seen: Worksheet | null): CycleCell[] {
  const { aWorksheets, dependencyFormulas } = workbook;
  const found: CycleCell[] = [];
  const isLost = (text: string): boolean => text.includes('#REF!');
  const names = new Set(
    dependencyFormulas.defNames.flatMap(({ Name, Ref }) => (isLost(Ref) ? Name.toLowerCase() : [])),
  );
  for (const ws of aWorksheets.filter((one) => one !== seen)) {
    // A sheet may have another name for itself that is called so.
    const isLostName = (name: string, sheet: string | null): boolean =>
      names.has(name) &&
      isLost(dependencyFormulas.nameOf(name, sheet === null ? ws : workbook.getWorksheetByName(sheet)) ?? '');
    ws.forEachFormula((formula, { nRow, nCol }) => {
      const text = formula.getFormula();
      if (isLost(text) || (names.size > 0 && usesName(text, isLostName)))
        found.push({ ws, range: new Range(nCol, nRow, nCol, nRow) });
    });
  }
  return found;
}

/** A list is as wide as the buttons of its filter say, even where a column has nothing. */
function withFilter(sheet: Worksheet, { c1, r1, c2, r2 }: Range, row: number, col: number): Range {
  const filter = filtersOf(sheet).find(({ header, rows }) => header.contains(col, row) || rows.contains(col, row));
  return new Range(Math.min(c1, filter?.header.c1 ?? c1), r1, Math.max(c2, filter?.header.c2 ?? c2), r2);
}

/** Whether cells beside rows have something for all of these, such as a rate or a total: it has its place. */
function isForAll(sheet: Worksheet, rows: Range, beside: Range): boolean {
  if (isAny(sheet, beside, (cell) => (cellsInTotal(cell)?.r2 ?? -1) > cell.nRow)) return true;
  /** The first row that reads some of these cells. Who reads whole columns doesn't mind their order. */
  const readers = new Map<string, number>();
  const isShared = (range: Range, row: number): boolean => {
    if (!range.isIntersect(beside) || (range.r1 <= rows.r1 && range.r2 >= rows.r2)) return false;
    const name = range.getName();
    if (!readers.has(name)) readers.set(name, row);
    return readers.get(name) !== row;
  };
  return sheet.workbook.dependencyFormulas
    .readersOf([{ ws: sheet, range: beside }])
    .some(
      ({ ws, row, col, readings }) =>
        ws === sheet && rows.contains(col, row) && readings.some((one) => one.ws === sheet && isShared(one.range, row)),
    );
}

/** Whether one formula has filled all that stands beside rows: it reads these in whatever order they are. */
const isFilledByOne = (sheet: Worksheet, beside: Range): boolean =>
  sheet
    .getArrayFormulas(true)
    .some(
      ({ ref }) =>
        beside.contains(ref.c1, ref.r1) &&
        ref.getHeight() > 1 &&
        !isAny(sheet, beside, (cell) => cell.hasContent() && !ref.contains(cell.nCol, cell.nRow)),
    );

/**
 * Rows of a filter with the columns that are filled right beside them: sorted without these, rows would be torn apart. A table
 * has all that belongs to it, and what nobody may change stays.
 */
export function withColumnsBeside(sheet: Worksheet, rows: Range): Range {
  const { c1, r1, c2, r2 } = rows;
  const isFilled = (col: number): boolean => {
    if (!isAnyFilled(sheet, r1, col, r2, col)) return false;
    const all = rows.union(new Range(col, r1, col, r2));
    return !sheet.inPivotTable(all) && !sheet.TableParts.some(({ Ref }) => Ref?.isIntersect(all));
  };
  let [first, last] = [c1, c2];
  while (isFilled(first - 1)) first--;
  while (isFilled(last + 1)) last++;
  const goesAlong = (beside: Range): boolean =>
    (!sheet.getSheetProtection() || isRangeOpen(sheet, beside)) &&
    !isForAll(sheet, rows, beside) &&
    !isFilledByOne(sheet, beside);
  if (first < c1 && !goesAlong(new Range(first, r1, c1 - 1, r2))) first = c1;
  if (last > c2 && !goesAlong(new Range(c2 + 1, r1, last, r2))) last = c2;
  return new Range(first, r1, last, r2);
}

/** What hangs together with cells of a range: it goes on behind free rows, up to the totals of the first list that has some. */
function listsIn(sheet: Worksheet, range: Range): Range | null {
  let lists: Range | null = null;
  let next = range.r1;
  while (next <= range.r2) {
    let [row, col] = [-1, -1];
    sheet.getRange3(next, range.c1, range.r2, range.c2)._foreachNoEmpty((cell) => {
      if (!cell.hasContent()) return undefined;
      [row, col] = [cell.nRow, cell.nCol];
      return true;
    });
    if (row < 0) break;
    const region = withFilter(sheet, regionAround(sheet, row, col), row, col);
    const all: Range = lists ? lists.union(region) : fromNames(sheet, withoutTitle(sheet, region));
    lists = withoutTotals(sheet, all);
    if (lists.r2 < all.r2) break;
    next = region.r2 + 1;
  }
  return lists;
}

/**
 * What a sort of the selected cells takes: one cell stands for all that hang together with it, one column for its rows; several
 * do so if the columns beside them go along. Of a table or a list it takes all but the totals.
 */
export function rangeToSort(sheet: Worksheet, range: Range, isWithOthers = range.c1 === range.c2): Range {
  const { row, col } = sheet.selectionRange.activeCell;
  const table = sheet.TableParts.find(({ Ref }) => Ref?.contains(col, row));
  const cells = table?.getRangeWithoutHeaderFooter();
  if (cells) return new Range(cells.c1, table!.Ref!.r1, cells.c2, cells.r2);
  const isOneCell = range.isOneCell() || sheet.mergeManager.getByCell(row, col)?.bbox.isEqual(range);
  if (isOneCell) return withFilter(sheet, listAround(sheet, row, col), row, col);
  const lists = listsIn(sheet, range);
  const used = usedOf(sheet, range);
  if (!lists || lists.r2 < range.r1) return used;
  const { c1, c2 } = isWithOthers ? lists.union(used) : used;
  return new Range(c1, Math.max(range.r1, lists.r1), c2, Math.min(range.r2, lists.r2));
}

/** Sorts the rows of a list, in each group with a total of its own by themselves. Answers whether nothing stood in the way. */
export function sortGroups(
  sheet: Worksheet,
  rows: Range,
  levels: readonly SortLevel[],
  isCaseSensitive = false,
): boolean {
  const sorted = groupsIn(sheet, rows).map((group) => {
    const { r1, c1, r2, c2 } = group;
    takeInEntries(sheet, group);
    const range = sheet.getRange3(r1, c1, r2, c2);
    return sheet._doSort(range, c_oKweSortOptions.Ascending, 0, null, false, false, levels, isCaseSensitive);
  });
  return !sorted.includes(null);
}

/** Cells that are inserted or removed, and whether the others move to the side. */
export interface CellShift {
  readonly cells: Range;
  readonly isHorizontal: boolean;
}

const { FormulaOfSeveral, No, PartOfTable, ProtectedSheet } = c_oKweError.ID;

/** The formulas that went with removed cells, though some that they had filled are still there. */
function fillingFormulasIn(ws: Worksheet, filled: readonly Range[], removed: readonly CellShift[]): CycleCell[] {
  const holes = removed.map(({ cells }) => cells);
  return filled.flatMap((range) => {
    const { r1, c1 } = range;
    const isLost = holes.some((cells) => cells.contains(c1, r1)) && without([range], holes).length > 0;
    return isLost ? { ws, range: new Range(c1, r1, c1, r1) } : [];
  });
}

/**
 * What is to be shifted for the selected ranges, each cell once; whole rows and columns leave no choice of where others move.
 * What lies further on comes first: so none moves those that are still to come.
 */
function shiftsOf(sheet: Worksheet, kind: CellsKind, isInsert: boolean): CellShift[] {
  const shifts: CellShift[] = [];
  for (const selected of sheet.selectionRange.ranges) {
    const range = selected.clone();
    if (kind === 'rows') [range.c1, range.c2] = [0, gc_nMaxCol0];
    else if (kind === 'columns') [range.r1, range.r2] = [0, gc_nMaxRow0];
    // Of a whole sheet, the rows that have something go: there are no others that could take their place.
    if (!isInsert && range.getType() === c_oKweSelectionType.RangeMax) range.r2 = Math.max(sheet.getRowsCount() - 1, 0);
    const type = rangeTypeOf(range);
    const isHorizontal = type === c_oRangeType.Col || (type === c_oRangeType.Range && kind === 'horizontal');
    let parts = [range];
    for (const known of shifts)
      if (known.isHorizontal === isHorizontal) parts = parts.flatMap((part) => known.cells.difference(part));
    shifts.push(...parts.map((cells) => ({ cells, isHorizontal })));
  }
  const [across, down] = [true, false].map((side) => shifts.filter(({ isHorizontal }) => isHorizontal === side));
  return [
    ...down!.sort((one, other) => other.cells.r1 - one.cells.r1),
    ...across!.sort((one, other) => other.cells.c1 - one.cells.c1),
  ];
}

/** Why cells cannot be shifted so; `No` where they can. */
function refusalOfAll(sheet: Worksheet, shifts: readonly CellShift[], isInsert: boolean): number {
  const refusalOf = ({ cells, isHorizontal }: CellShift): number => {
    const isLocked = !isInsert && sheet.getSheetProtection() && !isRangeOpen(sheet, cells);
    return isLocked ? ProtectedSheet : sheet.checkShiftByHand(cells, isHorizontal, isInsert);
  };
  return shifts.map(refusalOf).find((id) => id !== No) ?? No;
}

/** Answers what has been inserted or removed, in this order. */
function shiftCells(sheet: Worksheet, shift: CellShift, isInsert: boolean): CellShift[] {
  const { cells, isHorizontal } = shift;
  if (!isHorizontal) findFormulasAround(sheet, cells);
  if (isInsert && isHorizontal) {
    sheet.getRange3(cells.r1, cells.c1, cells.r2, cells.c2).addCellsShiftRight();
  } else if (isInsert) {
    shiftFiltered(sheet, [cells], true);
    fillInsertedRows(sheet, cells);
  } else {
    // What a filter hides stays, but for columns, which go as a whole.
    const parts = rangeTypeOf(cells) === c_oRangeType.Col ? [cells] : partsShown(sheet, cells);
    if (isHorizontal) removeColumns(sheet, parts);
    else removeFromLists(sheet, parts);
    return parts.toReversed().map((part) => ({ cells: part, isHorizontal }));
  }
  return [shift];
}

/** Where cells go when others are inserted or removed. */
const changesOf = (sheet: Worksheet, shifts: readonly CellShift[], isInsert: boolean): ShiftedCells[] =>
  shifts.map(({ cells, isHorizontal }) => {
    const sign = isInsert ? 1 : -1;
    const [rows, cols] = isHorizontal ? [0, cells.getWidth()] : [cells.getHeight(), 0];
    return new ShiftedCells(sheet, cells, new CellBase(sign * rows, sign * cols));
  });

/**
 * The formulas that go on reading the same place on several sheets, though cells that have something left it on one of them, or
 * came there.
 */
function formulasTornBy(sheet: Worksheet, shifts: readonly CellShift[], isInsert: boolean): CycleCell[] {
  const { aWorksheets } = sheet.workbook;
  if (aWorksheets.length === 1) return [];
  const order = aWorksheets.map((ws) => ws.getName());
  const changes = changesOf(sheet, shifts, isInsert);
  const isTorn = (range: Range): boolean => {
    const moved = range.clone();
    const isLeft = changes.every((change) => change.move(moved));
    const others = isLeft ? [...range.difference(moved), ...moved.difference(range)] : [range];
    return others.some(({ r1, c1, r2, c2 }) => isAnyFilled(sheet, r1, c1, r2, c2));
  };
  const torn: CycleCell[] = [];
  for (const ws of aWorksheets)
    ws.forEachFormula(({ Formula }, cell) => {
      // Few formulas name several sheets. Cells that share one have it from their own place.
      if (!/:[^!]*!/.test(Formula) || !isAnyInSpans(cell.getFormula(), sheet.getName(), order, isTorn)) return;
      torn.push({ ws, range: new Range(cell.nCol, cell.nRow, cell.nCol, cell.nRow) });
    });
  return torn;
}

/** The formulas that find a column or a row by its number, and another one gets this number when cells are inserted or removed. */
function formulasMiscounting(sheet: Worksheet, shifts: readonly CellShift[], isInsert: boolean): CycleCell[] {
  const sides = [...new Set(shifts.map(({ isHorizontal }) => isHorizontal))];
  const isConcerned = (counted: CountedCells): boolean =>
    counted.ws === sheet &&
    shifts.some((shift) => shift.isHorizontal === counted.isHorizontal && isMiscounted(counted, shift.cells, isInsert));
  const found: CycleCell[] = [];
  for (const ws of sides.length ? sheet.workbook.aWorksheets : [])
    ws.forEachFormula(({ Formula }, cell) => {
      if (!sides.some((side) => mayCount(Formula, side))) return;
      if (!countedCells(cell.getFormula(), ws).some(isConcerned)) return;
      found.push({ ws, range: new Range(cell.nCol, cell.nRow, cell.nCol, cell.nRow) });
    });
  return found;
}

/** Rows, columns and sheets. */
export const sheetsApi = methodsOf<kwe_spreadsheet_api>()({
  /** Changes the sheet at the selected range, as one step to undo. */
  changeSheet(change: (sheet: Worksheet, range: Range) => void): void {
    const { sheet } = this.view;
    if (this.canEdit() && sheet) this.view.edit(() => change(sheet, this.view.selectedRange.clone()));
  },

  kwe_insertCells(kind: CellsKind): void {
    this.shiftSelected(kind, true);
  },
  kwe_deleteCells(kind: CellsKind): void {
    this.removeCells(() => this.shiftSelected(kind, false), this.view.sheet);
  },
  /** Takes cells away. Formulas elsewhere than on the sheet that is seen may lose them, where nobody notices: people hear of it. */
  removeCells(remove: () => void, seen: Worksheet | null): void {
    const failing = (): CycleCell[] => (this.workbook ? formulasWithoutCells(this.workbook, seen) : []);
    const before = new Set(failing().map(placeKey));
    remove();
    const lost = failing().filter((one) => !before.has(placeKey(one)));
    if (lost.length) this.warnOfFormulas(c_oKweError.ID.FrmlSheetGone, lost);
  },
  /** Whether cells can be inserted at the selected ones, or these removed. */
  kwe_canShiftCells(kind: CellsKind, isInsert: boolean): boolean {
    const { sheet } = this.view;
    return sheet !== null && refusalOfAll(sheet, shiftsOf(sheet, kind, isInsert), isInsert) === No;
  },
  /** Inserts cells at the selected ones, or removes these. */
  shiftSelected(kind: CellsKind, isInsert: boolean): void {
    const { sheet } = this.view;
    if (!sheet || !this.canEdit()) return;
    // What is still on its way into cells counts: of a whole sheet, only the rows go that have something.
    this.waitingChanges.run();
    const shifts = shiftsOf(sheet, kind, isInsert);
    if (!this.view.allows(refusalOfAll(sheet, shifts, isInsert))) return;
    // What went before may leave no room, or nothing but the header of a table.
    const isPossible = (shift: CellShift): boolean => refusalOfAll(sheet, [shift], isInsert) === No;
    let done: CellShift[] = [];
    const filled = isInsert ? [] : sheet.getArrayFormulas(true).map(({ ref }) => ref.clone());
    this.changeCounted(sheet, shifts, isInsert, () => {
      this.view.edit(() => {
        done = shifts.flatMap((shift) => (isPossible(shift) ? shiftCells(sheet, shift, isInsert) : []));
      });
      return done;
    });
    const torn = formulasTornBy(sheet, done, isInsert);
    if (torn.length) this.warnOfFormulas(c_oKweError.ID.FrmlSpanTorn, torn);
    const gone = fillingFormulasIn(sheet, filled, done);
    if (gone.length) this.warnOfFormulas(c_oKweError.ID.FrmlFillingGone, gone);
  },
  /**
   * Inserts or removes cells by a change that answers where it did so. Formulas that count columns or rows may find others then: people
   * hear of it.
   */
  changeCounted(
    sheet: Worksheet,
    shifts: readonly CellShift[],
    isInsert: boolean,
    change: () => readonly CellShift[],
  ): void {
    const miscounting = formulasMiscounting(sheet, shifts, isInsert);
    const done = changesOf(sheet, change(), isInsert);
    const isLeft = ({ ws, range }: CycleCell): boolean => ws !== sheet || done.every((one) => one.move(range));
    const left = done.length ? miscounting.filter(isLeft) : [];
    if (left.length) this.warnOfFormulas(c_oKweError.ID.FrmlMiscounting, left);
  },

  /** The height of the active cell's row in points, or the width of its column in digits. */
  kwe_getTrackSize(isRows: boolean): number {
    const { metrics, activeCell } = this.view;
    return metrics ? trackSizeOf(metrics, isRows, isRows ? activeCell.r1 : activeCell.c1) : 0;
  },
  /** Gives the rows or columns of the selected cells such a size; without one, that of what they hold. */
  kwe_setTrackSize(isRows: boolean, size: number | null): void {
    const { metrics } = this.view;
    if (metrics) this.changeSheet(() => sizeSelectedTracks(metrics, isRows, size));
  },

  kwe_hideTracks(isRows: boolean): void {
    this.changeSheet((sheet) => {
      for (const { r1, c1, r2, c2 } of sheet.selectionRange.ranges)
        if (isRows) sheet.setRowHidden(true, r1, r2);
        else sheet.setColHidden(true, c1, c2);
    });
  },
  /** Shows hidden rows or columns among the selected ones, right beside them, and those that were selected when they were hidden. */
  kwe_showTracks(isRows: boolean): void {
    this.changeSheet((sheet) => {
      const isHidden = (index: number): boolean => (isRows ? sheet.getRowHidden(index) : sheet.getColHidden(index));
      const tracksOf = ({ r1, c1, r2, c2 }: Range): [number, number] => (isRows ? [r1, r2] : [c1, c2]);
      const isAllHidden = (range: Range): boolean => {
        let [index, last] = tracksOf(range);
        while (index <= last && isHidden(index)) index++;
        return index > last;
      };
      const { ranges, hidden } = sheet.selectionRange;
      for (const range of [...ranges, ...hidden.filter(isAllHidden)]) {
        let [first, last] = tracksOf(range);
        while (first > 0 && isHidden(first - 1)) first--;
        while (last < (isRows ? gc_nMaxRow0 : gc_nMaxCol0) && isHidden(last + 1)) last++;
        if (isRows) sheet.setRowHidden(false, first, last);
        else sheet.setColHidden(false, first, last);
      }
    });
  },

  /** Sorts by the column of the active cell. `onMerged` hears of merged cells that stand in the way. */
  kwe_sort(isDescending: boolean, onMerged: () => void = () => {}): void {
    if (this.activePivot()) {
      this.sortActivePivot(isDescending ? 'descending' : 'ascending');
      return;
    }
    const { sheet, selectedRange } = this.view;
    if (!sheet || !this.canEdit()) return;
    this.askForOthers(
      (isWithOthers) => rangeToSort(sheet, selectedRange, isWithOthers),
      (isWithOthers) => this.sortSelected(isDescending, isWithOthers, onMerged),
    );
  },
  /**
   * Asks whether the columns beside several selected ones go along, if that makes another area: without them, rows are torn
   * apart. "kwe_onConfirmAction" gets a callback for the answer.
   */
  askForOthers(areaOf: (isWithOthers: boolean) => Range, action: (isWithOthers?: boolean) => void): void {
    const { selectedRange } = this.view;
    this.settleCells();
    if (selectedRange.c1 === selectedRange.c2 || areaOf(false).isEqual(areaOf(true))) action();
    else this.sendEvent('kwe_onConfirmAction', c_oKweConfirm.ConfirmSortOthers, action);
  },
  sortSelected(isDescending: boolean, isWithOthers: boolean | undefined, onMerged: () => void): void {
    const { sheet: shown, selectedRange } = this.view;
    if (!shown || !this.canEdit()) return;
    let isSorted = true;
    const sort = (sheet: Worksheet, selected: Range): void => {
      const area = rangeToSort(sheet, selected, isWithOthers);
      // The columns beside tell, too, where names are.
      area.r1 += headingRows(sheet, rangeToSort(sheet, selected, true));
      if (sheet.hasTableEdge(area) && !this.view.allows(PartOfTable)) return;
      if (sheet.hasFormulaOfLines(area, false) && !this.view.allows(FormulaOfSeveral)) return;
      const order = isDescending ? c_oKweSortOptions.Descending : c_oKweSortOptions.Ascending;
      const { col } = sheet.selectionRange.activeCell;
      isSorted = sortGroups(sheet, area, [{ index: col, type: order }]);
      if (isSorted) recordSort(sheet, area, [{ index: col, type: order }], false);
    };
    this.changeOrder(rangeToSort(shown, selectedRange, isWithOthers), sort, () => {
      if (!isSorted) onMerged();
    });
  },
  /** Sorts cells. Many take a while: a sign says so first. People hear of formulas that need the former order. */
  changeOrder(cells: Range, sort: (sheet: Worksheet, selected: Range) => void, onDone: () => void = () => {}): void {
    this.changeAfterSign(cellsIn(cells) > cellsAtOnce, () => {
      const change = (): void =>
        this.changeSheet((sheet, selected) => {
          sort(sheet, selected);
          this.view.fitRows(cells);
        });
      const { sheet } = this.view;
      if (sheet) {
        let disordered: Reading[] = [];
        const strayed = formulasStrayed(sheet, cells, () => {
          disordered = formulasDisordered(sheet, cells, change);
        });
        if (disordered.length) this.warnOfFormulas(c_oKweError.ID.FrmlDisordered, disordered);
        if (strayed.length) this.warnOfFormulas(c_oKweError.ID.FrmlStrayed, strayed);
      }
      onDone();
    });
  },

  // Sheets

  /** Changes the list of sheets. */
  changeSheets(change: () => void): void {
    if (!this.canEdit() || !this.workbook) return;
    this.edit(change);
    this.view.sheetsChanged();
  },

  kwe_addWorksheet(index: number | null = null): void {
    this.changeSheets(() => {
      const sheet = this.workbook!.createWorksheet(index);
      this.workbook!.setActive(sheet.getIndex());
    });
  },
  /** Puts a copy of a sheet before another one, by default right behind itself, and shows it. */
  kwe_copyWorksheet(index: number, before: number = index + 1): void {
    if (!this.takeTyped()) return;
    this.changeSheets(() => {
      const sheet = this.workbook!.copyWorksheet(index, before);
      if (sheet) this.workbook!.setActive(sheet.getIndex());
    });
  },
  /** Null for no colour. */
  kwe_setTabColor(index: number, color: kwe_CColor | null): void {
    this.changeSheets(() => this.workbook!.getWorksheet(index)?.setTabColor(CorrectKweColor(color)));
  },
  kwe_getWorksheetName(index: number): string {
    return this.workbook?.getWorksheet(index)?.getName() ?? '';
  },
  /** Whether a sheet may have this name: it must be free, short, and without signs that formulas need. */
  kwe_canNameWorksheet(index: number, name: string): boolean {
    const own = this.kwe_getWorksheetName(index);
    return name.toLowerCase() === own.toLowerCase() || this.workbook?.checkValidSheetName(name) === true;
  },
  kwe_renameWorksheet(index: number, name: string): void {
    if (name === this.kwe_getWorksheetName(index) || !this.kwe_canNameWorksheet(index, name)) return;
    this.changeSheets(() => this.workbook!.getWorksheet(index)?.setName(name));
  },
  /** Sheets that are hidden, by their places. Those that other programs show by a macro alone are among them. */
  kwe_getHiddenWorksheets(): { index: number; name: string }[] {
    const sheets = this.workbook?.aWorksheets ?? [];
    return sheets
      .filter((sheet) => sheet.getHidden())
      .map((sheet) => ({ index: sheet.getIndex(), name: sheet.getName() }));
  },
  /** A workbook shows at least one sheet. */
  kwe_canHideWorksheet(): boolean {
    return (this.workbook?.aWorksheets ?? []).filter((sheet) => !sheet.getHidden()).length > 1;
  },
  kwe_deleteWorksheet(index: number): void {
    const { workbook } = this;
    if (!workbook?.aWorksheets.some((sheet, place) => place !== index && !sheet.getHidden())) return;
    this.removeCells(() => this.changeSheets(() => void workbook.removeWorksheet(index)), null);
  },
  kwe_moveWorksheet(index: number, target: number): void {
    if (this.workbook?.getWorksheet(target)) this.changeSheets(() => this.workbook!.replaceWorksheet(index, target));
  },
  kwe_setWorksheetHidden(index: number, isHidden: boolean): void {
    if (!isHidden || this.kwe_canHideWorksheet())
      this.changeSheets(() => this.workbook!.getWorksheet(index)?.setHidden(isHidden));
  },
});
