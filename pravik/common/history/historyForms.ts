import { methodsOf } from '../base/methods.ts';
import type { CHistory } from './CHistory.ts';
import type { CHistoryPoint, FormLockMark } from './CHistoryPoint.ts';
import type { CChangesBase, ChangeLockData } from './changes/CChangesBase.ts';

export const historyForms = methodsOf<CHistory>()({
  /** The last points filled a form. */
  SetAdditionalFormFilling(form: object, pointsCount: number): void {
    for (let i = Math.max(this.Index - pointsCount + 1, 0); i <= this.Index; i++) {
      this.Points[i]!.Additional.FormFilling = form;
    }
  },

  GetLastPointFormFilling(): object | null {
    return this.Points[this.Index]?.Additional.FormFilling ?? null;
  },

  private_IsFormFillingPoint(point: CHistoryPoint, form: object): boolean {
    return point.Additional.FormFilling === form;
  },

  /** The user has left the form: what filled it is from now on undone like anything else. */
  ClearFormFillingInfo(): void {
    for (const point of this.Points) delete point.Additional.FormFilling;
  },

  /** Takes back everything that was last typed into a form. */
  UndoFormFilling(form?: object | null): CChangesBase[] {
    if (!form || !this.Can_Undo()) return [];
    const shared = this.private_Sharing();
    if (shared) {
      const before = this.Points.findLastIndex(
        (point, at) => at <= this.Index && !this.private_IsFormFillingPoint(point, form),
      );
      return this.private_ReverseSteps(shared, false, this.Index - before);
    }
    return this.private_WhileUndoing(() => {
      this.private_LeaveSelection();
      const changes: CChangesBase[] = [];
      let state: unknown = null;
      while (this.Can_Undo() && this.private_IsFormFillingPoint(this.Points[this.Index]!, form)) {
        state = this.private_UndoCurrentPoint(changes);
      }
      this.private_RestoreState(state);
      this.hidePasteOptions(true);
      return changes;
    });
  },

  skipFormFillingLockCheck(isSkip: boolean): void {
    const point = this.Points[this.Index];
    if (!point) return;
    const mark: FormLockMark = [point.Items.length, isSkip ? -1 : 1];
    (point.Additional.FormFillingLockCheck ??= []).push(mark);
  },

  /** Asks the changes of the last points whether co-authors hold what they changed; the co-editing manager is told. */
  checkLock(count?: number): void {
    if (!count || count - 1 > this.Index) return;
    // How deep the walk is in changes that filling a form brings along: they count from 0 down.
    let formCheck = 1;
    const lockData: ChangeLockData = {
      document: this.Document,
      locked: false,
      isFillingForm: () => this.Document?.IsFillingFormMode?.() ?? false,
      isSkipFormCheck: () => formCheck <= 0,
      lock: () => {
        if (lockData.isFillingForm() && lockData.isSkipFormCheck()) return;
        this.CollaborativeEditing?.Add_CheckLock(true);
        lockData.locked = true;
      },
      isLocked: () => lockData.locked,
    };
    for (let i = this.Index; i > this.Index - count; i--) {
      const { Items, Additional } = this.Points[i]!;
      const marks = Additional.FormFillingLockCheck ?? [];
      let passed = 0;
      formCheck = 1;
      for (const [itemIndex, { Data }] of Items.entries()) {
        while (passed < marks.length && marks[passed]![0] <= itemIndex) formCheck += marks[passed++]![1];
        Data?.CheckLock(lockData);
        if (lockData.locked) return;
      }
    }
  },
});
