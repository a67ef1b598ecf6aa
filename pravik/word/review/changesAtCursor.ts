/*
 * Keeps the list of tracked changes that the interface shows beside the text, and fills it in
 * passes. A pass begins by setting the former list aside, takes in the changes reported to it one
 * by one, and ends by comparing the two lists, so that the editor is told of them again only when
 * something differs. When just the place is different, the editor gets new coordinates instead.
 * The lists, the current change and the flag of the last pass live on the manager, so a pass must
 * run from begin to end before the next one starts.
 */
import { editor } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { EditorApi } from '../../common/base/services.ts';
import type { ViewPoint } from '../../common/view/touch/types.ts';
import { isSamePlace } from '../sections/CompareDocumentPositions.ts';
import type { CRevisionsChange } from './CRevisionsChange.ts';
import type { CTrackRevisionsManager } from './CTrackRevisionsManager.ts';

/** Moves are put together anew with each pass. */
const isSame = (one: CRevisionsChange, other: CRevisionsChange | undefined): boolean =>
  one === other || (one.IsComplexChange() && one.GetSimpleChanges()[0] === other?.GetSimpleChanges()[0]);

/** The changes that the cursor or the selection touches, as the interface shows them beside the text. */
export const changesAtCursor = methodsOf<CTrackRevisionsManager>()({
  /** The selection is still that of the current change. */
  isCurrentSelected(): boolean {
    return this.CurChange !== null && isSamePlace(this.currentPlace, this.LogicDocument.getSelectedPlaces());
  },

  /** Begins a pass. Until all changes are gathered there is none. */
  BeginCollectChanges(isSaveCurrentChange: boolean): void {
    if (!this.IsAllChecked()) return;
    // The former array is kept as it is and a new one takes its place. Emptying it would leave
    // EndCollectChanges nothing to compare with.
    this.PrevSelectedChanges = this.SelectedChanges;
    this.SelectedChanges = [];
    if (!isSaveCurrentChange) this.ClearCurrentChange();
    const { CurChange: current, LogicDocument: document } = this;
    if (!current?.GetElement()) return;
    const bounds = document.GetSelectionBounds();
    const bound = bounds && (bounds.Direction > 0 ? bounds.Start : bounds.End);
    if (!bound) return;
    current.SetInternalPos(document.Get_PageLimits(bound.Page).XLimit, bound.Y, bound.Page);
    // Being in the list from the start, the current change is passed over by AddSelectedChange
    // when it is reported again.
    this.SelectedChanges.push(current);
  },

  AddSelectedChange(change: CRevisionsChange): void {
    // Both marks of a move lead to the same whole, which isSame knows by its first simple change,
    // so a move is listed once.
    const whole = change.IsMove() ? this.CollectMoveChange(change) : change;
    if (this.SelectedChanges.some((one) => isSame(whole, one))) return;
    // A whole that was just put together takes the place of the mark through which it was reached.
    if (whole !== change)
      whole.SetInternalPos(change.GetInternalPosX(), change.GetInternalPosY(), change.GetInternalPosPageNum());
    this.SelectedChanges.push(whole);
  },

  /** Ends the pass: the interface hears of it only where something is different. */
  EndCollectChanges(): void {
    if (!this.IsAllChecked()) return;
    const { CurChange: current, PrevSelectedChanges: before } = this;
    // A current change stands alone, whatever else the pass has found.
    if (current) this.SelectedChanges = [current];
    const { SelectedChanges: changes } = this;
    const isShown = current !== null || !this.LogicDocument.IsTextSelectionUse();
    const isOther =
      changes.length !== before.length ||
      isShown !== this.PrevShowChanges ||
      changes.some((change, index) => !isSame(change, before[index]));
    this.PrevShowChanges = isShown;
    if (!isOther) {
      if (changes.some((change, index) => isMoved(change, before[index]))) this.UpdateSelectedChangesPosition(editor);
      return;
    }
    editor?.sync_BeginCatchRevisionsChanges?.();
    // The point is missing only for an empty list, and then the loop that reads it does not run.
    const point = changes.length ? this.placeOfSelectedChanges() : null;
    for (const change of changes) {
      change.put_XY(point!.X, point!.Y);
      editor?.sync_AddRevisionsChange?.(change);
    }
    editor?.sync_EndCatchRevisionsChanges?.(isShown);
  },

  GetSelectedChanges(): readonly CRevisionsChange[] {
    return this.SelectedChanges;
  },
  /** Another document is shown. */
  InitSelectedChanges(): void {
    this.SelectedChanges = [];
    this.PrevSelectedChanges = [];
    this.PrevShowChanges = true;
    editor?.sync_BeginCatchRevisionsChanges?.();
    editor?.sync_EndCatchRevisionsChanges?.(true);
  },

  /** The text has moved in the window. */
  UpdateSelectedChangesPosition(api: EditorApi | null): void {
    if (!this.SelectedChanges.length) return;
    const { X, Y } = this.placeOfSelectedChanges();
    for (const change of this.SelectedChanges) change.put_XY(X, Y);
    api?.sync_UpdateRevisionsChangesPosition?.(X, Y);
  },

  placeOfSelectedChanges(): ViewPoint {
    const [first] = this.SelectedChanges;
    const element = first?.GetElement();
    const view = this.LogicDocument.DrawingDocument;
    if (!first || !element || !view) return { X: 0, Y: 0 };
    const [x, y] = [first.GetInternalPosX(), first.GetInternalPosY()];
    // Only the height goes through the transform of the surrounding text; x is passed on as it was
    // set.
    const transform = element.Parent?.Get_ParentTextTransform?.();
    return view.ConvertCoordsToCursorWR(
      x,
      transform ? transform.TransformPointY(x, y) : y,
      first.GetInternalPosPageNum(),
    );
  },
});

/** A move that was put together anew stands where the one before stood, or does not. */
const isMoved = (change: CRevisionsChange, before?: CRevisionsChange): boolean =>
  change === before
    ? change.IsPositionChanged()
    : change.GetInternalPosY() !== before?.GetInternalPosY() ||
      change.GetInternalPosPageNum() !== before.GetInternalPosPageNum();
