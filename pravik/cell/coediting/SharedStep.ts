import { historyitem_Workbook_SheetAdd } from '../../common/base/codes/spreadsheetHistoryItems.ts';
import { isTold, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import { UndoRedoData_ShiftCells } from '../history/UndoRedoData.ts';
import { type Change, changesOf, isBlock } from './changes.ts';
import type { FormerStep } from './formerSteps.ts';
import { isMover, isMoverItem } from './placeAfter.ts';
import type { LostMeaning } from './stepHeads.ts';

/** A step of somebody who has the workbook open. Everybody knows it with all that it has changed here. */
export class SharedStep {
  /** Of an own step, the entry of the list behind which everybody has it. */
  entry = 0;
  /** Its formulas and links that meant cells which others had just removed. */
  lost: readonly LostMeaning[] = [];
  /** What it was before steps that its author didn't know, where others can't find that. */
  former: readonly FormerStep[] = [];
  /** What was done at first, and has been taken back and brought back since. */
  readonly first: SharedStep;

  constructor(
    public author: string,
    public number: number,
    /** Own steps are those of the history. */
    public point: { readonly Items: SpreadsheetHistoryItem[] },
    /** The step that this one takes back, or brings back. */
    readonly of: SharedStep | null = null,
    readonly isRedo = false,
  ) {
    this.first = of?.first ?? this;
  }

  get id(): string {
    return `${this.author}:${this.number}`;
  }
}

export const movesOf = ({ point }: SharedStep): Change[] =>
  point.Items.filter(isMoverItem).flatMap((item) => changesOf(item).filter(isMover));

export const takesAway = ({ oData }: Change): boolean => !(oData instanceof UndoRedoData_ShiftCells && oData.isInsert);

/** The formulas of one step whose cells another one had removed, as they were before that. */
export const lostBy = ({ first }: SharedStep, { lost }: SharedStep): Change[] =>
  lost.flatMap(({ of, change }) => (of === first.id ? change : []));

/** Of a step that has lost its places, others never heard. */
export const isKnown = ({ first }: SharedStep): boolean => first.point.Items.some(isTold);

/** A sheet that was removed comes back with all its cells. What was pasted has moved none. */
export const hasMoved = ({ point }: SharedStep): boolean =>
  point.Items.some((item) =>
    isMoverItem(item) ? !changesOf(item).some(isBlock) : isTold(item) && item.Type === historyitem_Workbook_SheetAdd,
  );
/** Cells that others use may have stayed where they were. */
const isTakenBack = (step: SharedStep, back: SharedStep): boolean => !hasMoved(step) || hasMoved(back);

/** Steps that were taken back since have changed nothing. Of some that have lost their places, others never heard. */
export function standingOf(steps: readonly SharedStep[]): SharedStep[] {
  const left = new Set(steps.filter(({ point }) => point.Items.some(isTold)));
  const last = new Map<SharedStep, SharedStep>();
  for (const step of left) {
    const before = last.get(step.first);
    if (before && isTakenBack(before, step)) {
      left.delete(before);
      left.delete(step);
      last.delete(step.first);
    } else last.set(step.first, step);
  }
  return [...left];
}
