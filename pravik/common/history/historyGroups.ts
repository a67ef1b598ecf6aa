import { historydescription_GroupPoints } from '../base/codes/historyDescriptions.ts';
import { methodsOf } from '../base/methods.ts';
import type { CHistory } from './CHistory.ts';
import type { CChangesBase } from './changes/CChangesBase.ts';

// A long action, such as the drag of a slider, records several points. In the end they become one, or are taken back.

export const historyGroups = methodsOf<CHistory>()({
  /** The next point is the first of a group. */
  startGroupPoints(): void {
    this.IsGroupStarting = true;
    this.GroupStart = null;
  },

  /** The first point of the open group; −1 where there is none. */
  _getLongPointIndex(): number {
    const index = this.GroupStart ? this.Points.lastIndexOf(this.GroupStart) : -1;
    return index <= this.Index ? index : -1;
  },

  private_CloseGroup(): number {
    const first = this._getLongPointIndex();
    this.IsGroupStarting = false;
    this.GroupStart = null;
    return first;
  },

  /** Takes back the open group. The changes are laid out with the next request. */
  cancelGroupPoints(): CChangesBase[] {
    if (this.UndoRedoInProgress) return [];
    const first = this.private_CloseGroup();
    if (first < 0) return [];
    const changes: CChangesBase[] = [];
    this.private_WhileUndoing(() => {
      let state: unknown = null;
      while (this.Index >= first) state = this.private_UndoCurrentPoint(changes);
      this.private_RestoreState(state);
      this.hidePasteOptions(true);
      this.ClearRedo();
    });
    this.GroupChanges.push(...changes);
    return changes;
  },

  /** Makes one point of the open group. */
  endGroupPoints(): void {
    this.ClearRedo();
    if (this.UndoRedoInProgress) return;
    const group = this.private_CloseGroup();
    if (group < 0) return;
    // What was saved meanwhile has gone to co-authors under its own points.
    const saved = this.SavedIndex ?? -1;
    const first = saved < this.Index ? Math.max(group, saved + 1) : group;
    this.Points[first]!.Description = historydescription_GroupPoints;
    this.private_JoinPoints(first);
  },
});
