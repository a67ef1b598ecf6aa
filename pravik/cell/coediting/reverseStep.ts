import * as items from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { Range } from '../base/Range.ts';
import { type Belongings, movedBelongings } from '../belongings/followers.ts';
import { Follows, isTold, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import {
  UndoRedoData_CellSimpleData,
  type UndoRedoData_CellValueData,
  UndoRedoData_FromTo,
  UndoRedoData_IndexSimpleProp,
  UndoRedoData_SheetAdd,
  UndoRedoData_ShiftCells,
} from '../history/UndoRedoData.ts';
import { g_oUndoRedoCell } from '../history/undoRedoClasses.ts';
import type { DefinedName } from '../sheet/formulaServices.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type BlockForm, type Change, changesOf, isBelongings, RestoredCells, withData } from './changes.ts';
import { isMoverItem, Moves, shiftOf } from './Moves.ts';
import type { SharedStep } from './SharedStep.ts';

// A step is taken back although others have gone on since. What it has changed goes back to what it was before, at the place
// where it is now, but for what others have changed again: that is theirs.

const values: ReadonlySet<number> = new Set([
  items.historyitem_Cell_ChangeValue,
  items.historyitem_Cell_ChangeArrayValueFormat,
]);
/** What of a cell a change is about. */
const all = 'all';
const kindOf = ({ oClass, nActionType }: Change): string =>
  oClass !== g_oUndoRedoCell ? all : values.has(nActionType) ? 'value' : 'format';
const subjectOf = ({ nActionType, nSheetId, oData }: Change): string =>
  `${nSheetId} ${nActionType} ${oData instanceof UndoRedoData_IndexSimpleProp ? oData.index : ''}`;

const isMerged = (change: Change): boolean =>
  isBelongings(change) ||
  change.nActionType === items.historyitem_Worksheet_ChangeMerge ||
  change.nActionType === items.historyitem_Worksheet_ChangeHyperlink ||
  change.nActionType === items.historyitem_Workbook_DefinedNamesChange ||
  change.nActionType === items.historyitem_Workbook_ChangeKept;

interface ChangedPlace {
  readonly sheetId: string;
  readonly range: Range;
  readonly kind: string;
}
const keyOf = (sheetId: string | null, row: number, col: number): string => `${sheetId} ${row} ${col}`;

/** What others have changed since, where it is now. */
class ForeignChanges {
  private places: ChangedPlace[] = [];
  private readonly others = new Set<string>();
  /** What has changed of single cells; the rest of the places are blocks. */
  private readonly cells = new Map<string, Set<string>>();
  private readonly blocks: readonly ChangedPlace[];

  constructor(
    private readonly workbook: Workbook,
    steps: readonly SharedStep[],
    author: string,
  ) {
    for (const step of steps)
      for (const item of step.point.Items) {
        if (isMoverItem(item)) this.follow(changesOf(item));
        if (step.author !== author && isTold(item)) for (const change of changesOf(item)) this.add(change);
      }
    this.blocks = this.places.filter(({ range }) => !range.isOneCell());
    for (const { sheetId, range, kind } of this.places) {
      const key = keyOf(sheetId, range.r1, range.c1);
      this.cells.set(key, (this.cells.get(key) ?? new Set()).add(kind));
    }
  }

  private follow(changes: readonly Change[]): void {
    const moves = new Moves(this.workbook);
    for (const change of changes) moves.note(change);
    this.places = this.places.flatMap((place) => {
      const now = moves.placeOf(place.sheetId, place.range);
      return now ? { ...now, kind: place.kind } : [];
    });
  }

  private add(change: Change): void {
    const { oData, nSheetId, nActionType } = change;
    const sheetId = nSheetId ?? '';
    // A new cell comes with what is put into it.
    if (nActionType === items.historyitem_Worksheet_MakeCell) return;
    if (oData instanceof UndoRedoData_CellSimpleData) {
      const { nRow, nCol } = oData;
      this.places.push({ sheetId, range: new Range(nCol, nRow, nCol, nRow), kind: kindOf(change) });
    } else if (nActionType === items.historyitem_Worksheet_MoveCells && 'bbox' in oData!)
      this.places.push({ sheetId, range: (oData as BlockForm).bbox, kind: all });
    else if (!isMerged(change)) this.others.add(subjectOf(change));
  }

  has(change: Change): boolean {
    const { oData, nSheetId } = change;
    if (oData instanceof UndoRedoData_ShiftCells)
      return (
        !oData.isInsert && this.places.some((one) => one.sheetId === nSheetId && one.range.isIntersect(oData.bbox))
      );
    if (!(oData instanceof UndoRedoData_CellSimpleData)) return !isMerged(change) && this.others.has(subjectOf(change));
    const { nRow, nCol } = oData;
    const kind = kindOf(change);
    const changed = this.cells.get(keyOf(nSheetId, nRow, nCol));
    if (changed && (kind === all || changed.has(kind) || changed.has(all))) return true;
    return this.blocks.some((one) => one.sheetId === nSheetId && one.range.contains(nCol, nRow));
  }
}

const isBroken = (formula: string | null | undefined): boolean => formula?.includes('#REF!') === true;

/** What followed from a change follows again when that is taken back, but for what the change had destroyed. */
function isLost({ Type, Data }: SpreadsheetHistoryItem): boolean {
  if (Type === items.historyitem_Cell_ChangeValue && Data instanceof UndoRedoData_CellSimpleData) {
    const { oOldVal, oNewVal } = Data as UndoRedoData_CellSimpleData<UndoRedoData_CellValueData>;
    return isBroken(oNewVal.formula) && !isBroken(oOldVal.formula);
  }
  const { from, to } = Data as UndoRedoData_FromTo;
  switch (Type) {
    case items.historyitem_Worksheet_ChangeMerge:
    case items.historyitem_Worksheet_ChangeHyperlink:
      return from !== null && to === null;
    case items.historyitem_Workbook_DefinedNamesChangeUndo:
      return isBroken((to as DefinedName).Ref) && !isBroken((from as DefinedName).Ref);
  }
  return Type === items.historyitem_Worksheet_ChangeBelongings;
}

/** What belonged to cells that were removed, once these are there again: the rest has moved back by then. */
function withMovedBelongings(change: Change, main: Change, workbook: Workbook): Change[] {
  if (!isBelongings(change)) return [change];
  const { oData, nSheetId } = main;
  if (oData instanceof UndoRedoData_SheetAdd) return [change];
  if (!(oData instanceof RestoredCells)) return [];
  const ws = change.nSheetId === nSheetId ? workbook.getWorksheetById(nSheetId!) : null;
  if (!ws) return [change];
  const { from, to } = change.oData as UndoRedoData_FromTo<Belongings>;
  return [withData(change, new UndoRedoData_FromTo(movedBelongings(from, shiftOf(ws, oData)), to))];
}

/** The changes that take a step back, in their order. What was destroyed comes back when its cells are there again. */
function backOf(workbook: Workbook, step: SharedStep): Change[] {
  const changes: Change[] = [];
  let waiting: Change[] = [];
  for (const item of step.point.Items.toReversed()) {
    if (item.LocalChange) continue;
    const back = item.Follows === Follows.Nothing || isLost(item) ? changesOf(item, true) : [];
    if (item.Follows === Follows.Previous) waiting.push(...back);
    else {
      const [main] = back;
      changes.push(...back);
      if (item.Follows !== Follows.Nothing) continue;
      if (main) changes.push(...waiting.flatMap((change) => withMovedBelongings(change, main, workbook)));
      waiting = [];
    }
  }
  return changes;
}

/** Takes a step back after others. `make` makes each of the changes. */
export function reverseStep(
  workbook: Workbook,
  step: SharedStep,
  later: readonly SharedStep[],
  make: (change: Change) => void,
): void {
  const others = new ForeignChanges(workbook, later, step.author);
  const moves = new Moves(workbook);
  for (const { point } of later)
    for (const item of point.Items) if (isMoverItem(item)) for (const change of changesOf(item)) moves.note(change);
  for (const change of backOf(workbook, step)) {
    const now = moves.take(change).filter((one) => !others.has(one));
    for (const one of now) make(one);
    // Cells that others use stay, and with them all that they have moved.
    const { oData } = change;
    if (!now.length && oData instanceof UndoRedoData_ShiftCells && !oData.isInsert)
      moves.leaveOut(withData(change, new UndoRedoData_ShiftCells(oData.bbox, oData.isHorizontal, true)));
  }
}
