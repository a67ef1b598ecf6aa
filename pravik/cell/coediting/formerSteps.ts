import { historyitem_Worksheet_ChangeMerge } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { Range } from '../base/Range.ts';
import {
  UndoRedoData_CellSimpleData,
  type UndoRedoData_FromTo,
  UndoRedoData_ShiftCells,
  UndoRedoData_SortCells,
} from '../history/UndoRedoData.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type BlockForm, type Change, formulaOf, isBelongings, isBlock, valuesIn } from './changes.ts';
import { Moves } from './Moves.ts';
import { backOf, isMover } from './placeAfter.ts';
import { isKnown, movesOf, type SharedStep, standingOf } from './SharedStep.ts';
import type { StepPart } from './stepParts.ts';

// Somebody writes where another is just putting a block, or inserts cells among some that go. Behind that his step stands where
// nobody sees any more whether he knew of it, or between which cells it was. So he tells what it was before.

/** A step as it was for its author right before one of somebody else that he didn't know. */
export interface FormerStep {
  /** That other one. */
  readonly of: string;
  readonly changes: readonly Change[];
  /** Others hear of an own step with this one, which may be another: it may have lost its places. */
  readonly teller?: SharedStep;
}

const sizeOf = (ranges: readonly Range[]): number =>
  ranges.reduce((size, range) => size + range.getWidth() * range.getHeight(), 0);

const placeOf = (change: Change): Range | null => {
  const { oData } = change;
  if (oData instanceof UndoRedoData_CellSimpleData) return new Range(oData.nCol, oData.nRow, oData.nCol, oData.nRow);
  if (oData instanceof UndoRedoData_ShiftCells) return oData.bbox;
  if (change.nActionType === historyitem_Worksheet_ChangeMerge) return (oData as UndoRedoData_FromTo<Range | null>).to;
  return isBlock(change) ? (oData as BlockForm).bbox : null;
};

/**
 * Each change passes what others have moved once for each of their steps, and is told as often. Of long work, they find what they
 * can without that.
 */
const mostWork = 10_000;
const sizeIn = (change: Change): number => {
  const { oData } = change;
  if (oData instanceof UndoRedoData_SortCells) return oData.from.length;
  return isBlock(change) ? (oData as BlockForm).cells.length : 1;
};

/** Whether formulas name other cells than before once those are back that others have removed or moved. */
function areOtherFormulas(change: Change, again: readonly Change[]): boolean {
  const before = new Set(valuesIn(change).map(formulaOf));
  return again.flatMap(valuesIn).some((one) => !before.has(formulaOf(one)));
}

/** An own step, as it was before one of others, and whether it has places behind that. */
interface FormerOwn {
  readonly step: SharedStep;
  readonly changes: readonly Change[];
  readonly isLeft: boolean;
}

/**
 * The steps that others get, each with those of which they hear only by it: what has lost its places comes with the next one, or
 * else with the last, once cells were moved that are gone. These would be missing there.
 */
function toldWith(steps: readonly FormerOwn[]): Map<FormerOwn, FormerOwn[]> {
  const told = new Map<FormerOwn, FormerOwn[]>();
  let untold: FormerOwn[] = [];
  for (const one of steps)
    if (one.isLeft) {
      told.set(one, [...untold, one]);
      untold = [];
    } else if (untold.length || one.changes.some(isMover)) untold.push(one);
  [...told.values()].at(-1)?.push(...untold);
  return told;
}

/** Notes of own steps, which are about to be made on top of others', what nobody could find from these. */
export function noteFormer(
  workbook: Workbook,
  own: readonly { readonly step: SharedStep; readonly parts: readonly StepPart[] }[],
  foreign: readonly SharedStep[],
): void {
  const rows = own.map(({ parts }) => parts.flatMap((part) => ('Redo' in part ? [] : part)));
  const isPlain = own.every(({ step, parts }) => !step.of && parts.every((part) => !('Redo' in part)));
  if (!own.length || !isPlain || rows.flat().some(isBelongings)) return;
  const isMoving = rows.flat().some(isMover);
  const others = standingOf(foreign);
  const size = rows.flat().reduce((sum, change) => sum + sizeIn(change), 0);
  if (size * others.flatMap(movesOf).length ** 2 > mostWork) return;
  const before = new Moves(workbook);
  for (const other of others) {
    const movers = movesOf(other);
    if (!movers.length) continue;
    if (other.of) {
      before.noteMade(movers);
      continue;
    }
    const row = before.copy();
    const [there, back] = [new Moves(workbook), new Moves(workbook)];
    there.noteMade(movers);
    back.noteMade(movers.toReversed().map(backOf));
    const former = rows.map((changes) => changes.flatMap((change) => row.take(change)));
    let isNeeded = false;
    const steps = former.map((changes, at): FormerOwn => {
      const moved = changes.map((change) => {
        const now = there.take(change);
        return { change, now, again: now.flatMap((one) => back.take(one)) };
      });
      const isLeft = moved.some(({ now }) => now.length > 0);
      const isFound = moved.every(({ change, again }) => {
        // What a formula in new cells has named nobody finds without these.
        if (isMoving && areOtherFormulas(change, again)) return false;
        const place = placeOf(change);
        const parts = again.flatMap((one) => placeOf(one) ?? []);
        // Others may have parted a block, and would bring it together again.
        return !place || (parts.every((part) => place.containsRange(part)) && sizeOf(parts) === sizeOf([place]));
      });
      isNeeded ||= isLeft && !isFound;
      return { step: own[at]!.step, changes, isLeft };
    });
    const told = toldWith(steps);
    const isMoverLeft = [...told.keys()].some(({ changes }) => changes.some(isMover));
    isNeeded ||= isMoverLeft && [...told.values()].some(({ length }) => length > 1);
    for (const [{ step: teller }, all] of isNeeded ? told : []) {
      const one: FormerStep = { of: other.id, changes: all.flatMap(({ changes }) => changes), teller };
      for (const { step } of all) step.former = [...step.former, one];
    }
    before.noteMade(movers);
  }
}

/** Once own steps are made again: where others have gone than was foreseen, everybody finds what he can without that. */
export function dropWrongFormer(own: readonly SharedStep[]): void {
  const isWrong = (step: SharedStep, { teller }: FormerStep): boolean =>
    teller !== undefined && (teller === step) !== isKnown(step);
  const wrong = new Set(own.flatMap((step) => step.former.filter((one) => isWrong(step, one)).map(({ of }) => of)));
  if (wrong.size) for (const step of own) step.former = step.former.filter(({ of }) => !wrong.has(of));
}

/** Makes former steps again without the one before which they were so. */
export class FormerRows {
  private readonly rows = new Map<string, Moves>();

  constructor(
    workbook: Workbook,
    private readonly of: string,
    steps: readonly SharedStep[],
  ) {
    for (const step of steps) if (this.formerOf(step)) this.rows.set(step.author, new Moves(workbook));
  }
  private formerOf({ former }: SharedStep): readonly Change[] | undefined {
    return former.find(({ of }) => of === this.of)?.changes;
  }
  /** Makes a step from what it was. Answers whether all of it has its place; null where what it is now says enough. */
  make(step: SharedStep, make: (now: Change) => boolean): boolean | null {
    const row = this.rows.get(step.author);
    const changes = this.formerOf(step);
    if (!row || !changes) return null;
    return changes.every((change) => {
      const moved = row.take(change);
      if (row.isCovering(change, moved) || !moved.every(make)) return false;
      row.noteWritten(change, moved);
      return true;
    });
  }
  /** A step was taken back since: those behind it in its row were made on top of it all the same. */
  leaveOut(step: SharedStep): void {
    const row = this.rows.get(step.author);
    for (const change of row ? (this.formerOf(step) ?? []) : []) {
      row!.take(change);
      if (isMover(change)) row!.leaveOut(change);
    }
  }
  /** Somebody's changes were made, which the others didn't know. */
  note(author: string, made: readonly Change[]): void {
    for (const [member, row] of this.rows) if (member !== author) row.noteMade(made.filter(isMover));
  }
}
