import { isTold, type SpreadsheetHistory, type SpreadsheetHistoryItem } from '../history/SpreadsheetHistory.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { type Change, changesOf } from './changes.ts';
import { partJoined } from './joinedCells.ts';
import { givenAgain } from './looks.ts';
import type { Moves } from './Moves.ts';
import { isPossible, makeChange } from './makeChange.ts';
import { isOfComments } from './onlyComments.ts';

/** Makes the changes of steps on the workbook as it is, and records what comes of them. */
export class ChangeMaker {
  constructor(
    private readonly history: SpreadsheetHistory,
    private readonly workbook: Workbook,
  ) {}

  /** For what needs results while everything else waits for the last change. */
  calculate(): void {
    const { dependencyFormulas: graph } = this.workbook;
    graph.unlockRecal();
    graph.finishCalculation();
    graph.lockRecal();
  }

  /** Recalculates and shows once, whatever `change` does. */
  together(change: () => void): void {
    const { workbook, history } = this;
    const { dependencyFormulas: graph } = workbook;
    const active = workbook.getActiveWs()?.getId() ?? null;
    graph.lockRecal();
    workbook.bCollaborativeChanges = true;
    try {
      change();
    } finally {
      workbook.bCollaborativeChanges = false;
      // Everybody looks at a sheet of their own.
      const sheet = active === null ? null : workbook.getWorksheetById(active);
      if (sheet && !sheet.getHidden()) workbook.setActive(sheet.getIndex());
      graph.followSpillFormats();
      graph.unlockRecal();
      workbook.sortDependency();
      history.ClearRedo();
    }
  }

  /** Answers null where somebody has done more than to comment, and may not: then no part of it stands. */
  makeAll(changes: readonly Change[], moves: Moves, isCommenting: boolean): SpreadsheetHistoryItem[] | null {
    let isAllowed = true;
    const items = this.history.RecordApart(() => {
      for (const change of changes) {
        isAllowed &&= !isCommenting || this.isSoundComment(change);
        if (isAllowed) this.choose(change, moves);
      }
    });
    if (isAllowed) return items;
    this.history.Replay(items, true);
    return null;
  }
  private isSoundComment(change: Change): boolean {
    try {
      return isOfComments(this.workbook, change);
    } catch (error) {
      console.error('A comment could not be read', error);
      return false;
    }
  }

  /** What was changed because of what others did there: headers of tables, and cells that were joined. */
  readonly following = new WeakSet<SpreadsheetHistoryItem>();
  followOthers(follow: () => void): void {
    const { length } = this.history.LastItems;
    follow();
    for (const item of this.history.LastItems.slice(length)) this.following.add(item);
  }

  /** What can't be made here can't be made anywhere. Answers false for a moved change that others stand in the way of. */
  make(change: Change, moves: Moves | null, isMoved = false): boolean {
    try {
      if (isMoved && !isPossible(this.workbook, change)) return false;
      moves?.note(change);
      if (isMoved) this.followOthers(() => partJoined(this.workbook, change));
      makeChange(this.workbook, change, isMoved);
    } catch (error) {
      console.error('A change could not be made', error);
    }
    return true;
  }

  /** Makes what somebody has chosen. What is there by then is his choice, too: it stays when others take theirs back. */
  choose(change: Change, moves: Moves | null, isMoved = false): boolean {
    const { history } = this;
    const { length } = history.LastItems;
    const isMade = this.make(change, moves, isMoved);
    const same = isMade && history.LastItems.length === length ? givenAgain(change) : null;
    if (same) history.Add(change.oClass!, change.nActionType, change.nSheetId, null, same);
    return isMade;
  }

  /** Takes changes back, or makes them again, just as they were. Answers what does the same. */
  replay(items: readonly SpreadsheetHistoryItem[], isBack: boolean, moves: Moves | null): SpreadsheetHistoryItem[] {
    const Items = isBack ? items.toReversed().map((item) => ({ ...item, IsReversed: !item.IsReversed })) : [...items];
    this.history.Replay(Items, false);
    if (moves) for (const item of Items) if (isTold(item)) for (const change of changesOf(item)) moves.note(change);
    return Items;
  }
}
