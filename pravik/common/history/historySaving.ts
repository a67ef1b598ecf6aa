import { g_oTableId } from '../base/globals.ts';
import { methodsOf } from '../base/methods.ts';
import type { CHistory } from './CHistory.ts';
import { CChangesTableIdDescription } from './changes/CChangesTableId.ts';

/** The length of a change of so many bytes as text: the count in decimal, ";" and base64. */
const textSize = (bytes: number): number => String(bytes).length + 1 + 4 * Math.ceil(bytes / 3);

/** The current point when the making of a file began. */
export interface HandedPlace {
  Index: number;
}

/** In place of the index of a point that was cut off: no undo or redo leads there. */
const unreachable = -2;

export const historySaving = methodsOf<CHistory>()({
  Is_UserSaveMode(): boolean {
    return this.UserSaveMode;
  },

  /** The document is saved as it is at a point; by the user himself, or on its own. */
  Set_SavedIndex(index: number, isUserSave = false): void {
    this.SavedIndex = index;
    if (isUserSave) this.UserSavedIndex = index;
    this.ForceSave = false;
  },

  /** The points that can be redone are about to be dropped: what was saved among them is never reached again. */
  private_CutSavedPlaces(): void {
    // What was set aside comes back.
    if (this.StoredData.length) return;
    const { Index } = this;
    const isCut = (index: number | null): boolean => index !== null && index > Index;
    if (isCut(this.UserSavedIndex)) this.UserSavedIndex = unreachable;
    for (const place of this.HandedPlaces) if (isCut(place.Index)) place.Index = unreachable;
    if (!isCut(this.SavedIndex)) return;
    this.Set_SavedIndex(Index);
    this.ForceSave = true;
  },

  /** The current point. For every redo list that is set aside, one point is there only for a time, and does not count. */
  private_OwnIndex(): number {
    return this.Index - this.StoredData.length;
  },

  /**
   * Brackets the making of a file that somebody is to keep. People type on meanwhile: what is kept in the end is the
   * document as it was at the start, and of several files the one that was begun last.
   */
  StartHandingOver(): HandedPlace {
    this.CheckUnionLastPoints();
    const place = { Index: this.private_OwnIndex() };
    this.HandedPlaces.push(place);
    return place;
  },

  EndHandingOver(place: object, isKept: boolean): void {
    const at = this.HandedPlaces.indexOf(place as HandedPlace);
    if (at < 0) return;
    if (isKept) this.Set_SavedIndex(this.HandedPlaces[at]!.Index, true);
    this.HandedPlaces.splice(isKept ? 0 : at, isKept ? at + 1 : 1);
  },

  /** How many redos (or undos, where negative) lead to what was saved last; null where nothing leads there any more. */
  GetStepsToSaved(): number | null {
    this.CheckUnionLastPoints();
    const saved = (this.UserSaveMode ? this.UserSavedIndex : this.SavedIndex) ?? -1;
    return saved === unreachable || this.ForceSave ? null : saved - this.private_OwnIndex();
  },

  Have_Changes(isIgnoreUserSave = false): boolean {
    if (!this.Document) return false;
    const saved = this.UserSaveMode && !isIgnoreUserSave ? this.UserSavedIndex : this.SavedIndex;
    const index = this.private_OwnIndex();
    if (index === -1 && saved === null && !this.ForceSave) return false;
    return this.ForceSave || index !== saved;
  },

  CanRemoveLastPoint(count = 1): boolean {
    const left = this.Points.length - count;
    const saved = this.UserSaveMode ? this.UserSavedIndex : this.SavedIndex;
    return left >= 0 && (saved ?? -1) < left && this.HandedPlaces.every(({ Index }) => Index < left);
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
