import { g_oTableId } from '../base/globals.ts';
import { methodsOf } from '../base/methods.ts';
import type { CHistory } from './CHistory.ts';
import { CChangesTableIdDescription } from './changes/CChangesTableId.ts';

/** The length of a change of so many bytes as text: the count in decimal, ";" and base64. */
const textSize = (bytes: number): number => String(bytes).length + 1 + 4 * Math.ceil(bytes / 3);

export const historySaving = methodsOf<CHistory>()({
  Is_UserSaveMode(): boolean {
    return this.UserSaveMode;
  },

  /** The document is saved as it is at a point; by the user himself, or on its own. */
  Set_SavedIndex(index: number, isUserSave = false): void {
    this.SavedIndex = index;
    if (isUserSave || (this.UserSavedIndex !== null && this.UserSavedIndex > index)) this.UserSavedIndex = index;
    this.ForceSave = false;
  },

  Have_Changes(isIgnoreUserSave = false): boolean {
    if (!this.Document || this.Document.IsViewModeInReview?.()) return false;
    const saved = this.UserSaveMode && !isIgnoreUserSave ? this.UserSavedIndex : this.SavedIndex;
    if (this.Index === -1 && saved === null && !this.ForceSave) return false;
    return this.ForceSave || this.Index !== saved;
  },

  CanRemoveLastPoint(count = 1): boolean {
    const left = this.Points.length - count;
    const saved = this.UserSaveMode ? this.UserSavedIndex : this.SavedIndex;
    return left >= 0 && (saved === null || saved < left);
  },

  /** How long the user has worked, in milliseconds: around each point a span of time, counted once where they overlap. */
  Get_EditingTime(span: number): number {
    let total = 0;
    let end = Number.NEGATIVE_INFINITY;
    for (const { Time } of this.Points) {
      total += Time - Math.max(Time - span, end);
      end = Time;
    }
    return total;
  },

  /** The number of characters in which the unsaved changes travel. */
  GetLocalChangesSize(): number {
    const tableIdSize = 4 + 2 * g_oTableId.GetId().length;
    const descriptionSize = textSize(tableIdSize + 4 + new CChangesTableIdDescription(g_oTableId).GetBinarySize());
    let size = 0;
    for (let i = (this.SavedIndex ?? -1) + 1; i <= this.Index; i++) {
      const { Items } = this.Points[i]!;
      if (!Items[0]?.Data?.IsDescriptionChange()) size += descriptionSize;
      for (const { Binary } of Items) size += textSize(Binary.Len);
    }
    return size;
  },
});
