import { c_oKweError } from '../../common/base/codes/editorNotices.ts';
import { historydescription_Document_Paste } from '../../common/base/codes/historyDescriptions.ts';
import { CollaborativeEditing, editor, History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { RecalcData } from '../../common/history/layout/RecalcData.ts';
import type { DrawingSelectionState } from '../../common/interaction/controller/controllerSelection.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import { drawingOfText } from '../../common/shapes/objects/text/drawingTexts.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CDocument } from './CDocument.ts';

/** Where the cursor is, and which drawings are selected. */
export interface SelectionState {
  readonly Type: number;
  readonly CurPage: number;
  readonly Target: CDocumentContentBase;
  readonly Drawings: readonly DrawingSelectionState[];
}

export interface ActionOptions {
  /** Bits of `ACTION_FLAGS`. */
  flags?: number;
  /** Whether a command that has changed nothing leaves nothing to undo; it does unless this is false. */
  isCheckEmpty?: boolean;
}

/**
 * Every command is an action: one step to undo, one layout, one update of the screen. Commands within it join in.
 */
export const documentActions = methodsOf<CDocument>()({
  StartAction(description: number, state?: unknown, flags?: number | null, additional?: unknown): void {
    const { Action } = this;
    editor?.sendEvent('kwe_onUserActionStart');
    if (!Action.Start) this.following.ask();
    if (!Action.Start && description !== historydescription_Document_Paste) this.gap = null;
    const hasPoint = !Action.Start && History.Create_NewPoint(description, state ?? undefined);
    if (Action.Start) Action.Depth++;
    else {
      this.PauseRecalculate();
      Action.begin(description, hasPoint, flags);
    }
    editor?.getMacroRecorder?.()?.addStepData(description, additional);
  },

  /** Runs a command. When it fails, the document is as it was before, and the next command works. */
  runAction(
    description: number,
    change: () => void,
    data?: unknown,
    { flags, isCheckEmpty }: ActionOptions = {},
  ): void {
    this.StartAction(description, null, flags, data);
    try {
      change();
    } catch (error) {
      this.Action.CancelAction = true;
      this.FinalizeAction();
      this.reportFailure();
      throw error;
    }
    this.FinalizeAction(isCheckEmpty);
  },

  /** Once for a command with all commands within it. */
  reportFailure(): void {
    const { ID, Level } = c_oKweError;
    if (!this.Action.Start) editor?.sendEvent('kwe_onError', ID.Unknown, Level.NoCritical);
  },

  IsActionStarted(): boolean {
    return this.Action.Start;
  },

  /** Ends the command. One that has changed nothing leaves nothing to undo, unless its caller wants the step. */
  FinalizeAction(isCheckEmptyAction = true): void {
    const { Action } = this;
    if (!Action.Start) return;
    if (Action.Depth > 0) {
      Action.Depth--;
      return;
    }
    try {
      if (!Action.CancelAction) this.private_CheckAdditionalOnFinalize();
      const isShared = Action.PointsCount > 0 && !Action.CancelAction && !this.isPreview();
      if (isShared && CollaborativeEditing?.isStepRefused?.(Action.PointsCount)) Action.CancelAction = true;
      // Fields that follow are in nobody's way, whoever changes them with what he writes.
      if (!Action.CancelAction) this.followChanges(History.GetLastChanges?.(Action.PointsCount) ?? []);
    } catch (error) {
      Action.CancelAction = true;
      this.FinalizeAction();
      this.reportFailure();
      throw error;
    }
    const isCancelled = Action.CancelAction;
    const isEmpty = isCancelled || (Action.PointsCount > 0 && History.Is_LastPointEmpty());
    try {
      if (isCancelled) this.cancelPoints();
      else if (isEmpty && isCheckEmptyAction) History.Remove_LastPoint?.(Action.PointsCount);
    } finally {
      Action.Start = false;
      Action.CancelAction = false;
    }
    if (Action.Recalculate && !isEmpty) this.Recalculate();
    else this.ResumeRecalculate();
    const { Start, End } = Action.Redraw;
    if (Start !== undefined && End !== undefined) this.private_Redraw(Start, End);
    if (!isEmpty) {
      this.isColumnOpen = true;
      this.tellChanged();
      this.tellFilled();
      // There is something to undo now, whether or not the command has asked for that.
      Action.UpdateUndoRedo = true;
    }
    this.doUpdates();
    editor?.sendEvent('kwe_onUserActionEnd', Action.Description);
    this.followTextForm();
  },

  /** Steps that must follow from what the command has changed. They may ask for more. */
  private_CheckAdditionalOnFinalize(): void {
    const { Additional } = this.Action;
    for (const [name, settle] of Additional) {
      Additional.delete(name);
      settle();
    }
    const edited = this.targetContent && drawingOfText(this.targetContent);
    if (edited instanceof CShape) edited.followDrawnSize();
    this.boundData.followChanges(History.GetLastChanges?.(this.Action.PointsCount) ?? []);
    this.private_FinalizeCheckTrackMove();
    if (this.Action.PointsCount > 0 && !History.Is_LastPointEmpty()) this.CheckSectionBreakInLastParagraph();
  },

  /** Behind a section there is text, if only an empty paragraph: the last section is the document's own. */
  CheckSectionBreakInLastParagraph(): void {
    const last = this.Content.at(-1);
    if (last?.IsParagraph() && (last as Paragraph).Get_SectionPr())
      this.Internal_Content_Add(this.Content.length, this.createParagraph());
  },

  /** What the command has changed must not stand. Where even that fails, all that is left is laid out anew. */
  cancelPoints(): void {
    if (this.Action.PointsCount === 0) return;
    // It is a step of its own, even where it goes on with what was typed before.
    History.SetLastPointTemporary();
    let changes: readonly CChangesBase[] | null = null;
    try {
      changes = History.Undo?.() ?? [];
    } finally {
      History.ClearRedo?.();
      this.tellChangedComments();
      if (changes) this.RecalculateByChanges(changes);
      else this.RecalcInfo.Set_NeedRecalculateFromStart(true);
    }
  },

  /** Does what was asked for on the way. */
  doUpdates(): void {
    const { Action } = this;
    Action.UpdateStates = true;
    if (Action.UpdateInterface) this.private_UpdateInterface();
    if (Action.UpdateSelection) this.private_UpdateSelection();
    if (Action.UpdateRulers) this.private_UpdateRulers();
    if (Action.UpdateTracks && !Action.UpdateSelection) this.private_UpdateDocumentTracks();
    if (Action.UpdateUndoRedo) this.private_UpdateUndoRedo();
    if (Action.UpdateSelection && Action.ScrollToTarget) this.UpdateCursorOnRecalculate();
    Object.assign(Action, {
      UpdateInterface: false,
      UpdateSelection: false,
      UpdateRulers: false,
      UpdateUndoRedo: false,
      UpdateTracks: false,
      UpdatePlaceholders: false,
      ScrollToTarget: true,
      UpdateStates: false,
    });
  },

  // Painting

  Redraw(start?: number, end?: number): void {
    if (this.Action.Start) this.Action.addPages(start, end);
    else this.private_Redraw(start ?? -1, end ?? -1);
  },

  private_Redraw(start: number, end: number): void {
    const { DrawingDocument: view } = this;
    if (!view) return;
    if (start === -1 || end === -1) {
      view.ClearCachePages();
      view.FirePaint();
      return;
    }
    const last = Math.min(end, view.m_lCountCalculatePages - 1);
    for (let page = Math.max(0, start); page <= last; page++) view.OnRepaintPage(page);
  },

  /** The document is another one than it was saved as; but for the time in which it is only looked at as it would be. */
  tellChanged(): void {
    if (!this.isPreview()) editor?.onDocumentChanged?.();
  },

  // Undo and redo

  Document_Undo(options?: { All?: boolean; Count?: number }): void {
    if (this.isOnlyShown()) return;
    this.changeBack(() => (History.Can_Undo?.() ? (History.Undo?.(options) ?? null) : null));
  },

  Document_Redo(): void {
    if (this.isOnlyShown()) return;
    this.changeBack(() => (History.Can_Redo?.() ? (History.Redo?.() ?? null) : null));
  },

  changeBack(run: () => readonly CChangesBase[] | null): void {
    const { Action } = this;
    if (Action.Start) return;
    this.following.ask();
    editor?.sendEvent('kwe_onBeforeUndoRedo');
    this.PauseRecalculate();
    Action.UndoRedo = true;
    let changes: readonly CChangesBase[] | null;
    try {
      // What it takes to make the text whole again is no suggestion.
      changes = this.withoutTracking(run);
    } catch (error) {
      Action.UndoRedo = false;
      this.RecalculateFromStart();
      this.reportFailure();
      throw error;
    }
    Action.UndoRedo = false;
    // The look of a list that was taken back is not the one to go on with.
    this.NumberingApplicator.ResetLast();
    this.tellChangedComments();
    this.FormsManager.forgetKeys();
    if (changes) {
      this.isColumnOpen = true;
      this.boundData.followChangesBack(changes);
      this.following.ask(changes);
      this.RecalculateByChanges(changes);
      this.tellChanged();
      this.tellFilled();
    } else this.ResumeRecalculate();
    Object.assign(Action, { UpdateInterface: true, UpdateSelection: true, UpdateRulers: true, UpdateUndoRedo: true });
    this.doUpdates();
    editor?.sendEvent('kwe_onUndoRedo');
  },

  /** Lays out what given changes concern. */
  RecalculateByChanges(changes: readonly CChangesBase[]): void {
    if (this.layChanges(changes)) {
      this.ResumeRecalculate();
      return;
    }
    this.forgetLists(changes);
    const data: RecalcData | undefined = History.Get_RecalcData?.(null, changes);
    if (data) this.RecalculateWithParams(data, false, -1, changes);
  },

  /** The selection with all that leads to it, innermost first. */
  GetSelectionState(): object[] {
    const inner = this.onTarget('GetSelectionState');
    const Drawings = this.getGraphicController(this.CurPage)?.getSelectionState() ?? [];
    return [...inner, { Type: this.CurPos.Type, CurPage: this.CurPage, Target: this.getTargetContent(), Drawings }];
  },

  SetSelectionState(states: readonly object[]): void {
    this.RemoveSelection();
    this.getGraphicController(this.CurPage)?.resetSelectionState();
    const own = states.at(-1) as SelectionState | undefined;
    if (!own) return;
    this.enterContent(own.Target, own.Type);
    this.CurPage = own.CurPage;
    this.onTarget('SetSelectionState', states, states.length - 2);
    this.getGraphicController(own.CurPage)?.setSelectionState(own.Drawings);
  },
});
