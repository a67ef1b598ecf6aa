import { c_oKweDisplayModeInReview as modes } from '../../common/base/codes/textFormatting.ts';
import { editor, History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocument } from './CDocument.ts';

/** How tracked changes are shown: marked in the text, or the document as it would be with all of them or with none. */
export interface ReviewView {
  mode: number;
  /** The document as it was before: whoever asks for its file meanwhile gets that. */
  binary: Uint8Array | null;
}

export const reviewViews = methodsOf<CDocument>()({
  IsViewModeInReview(): boolean {
    const { mode } = this.ViewModeInReview;
    return mode === modes.Final || mode === modes.Original;
  },

  SetDisplayModeInReview(mode: number, isSendEvent = false): void {
    if (mode === this.ViewModeInReview.mode) return;
    if (isSendEvent) editor?.sendEvent('kwe_onChangeDisplayModeInReview', mode);
    if (mode === modes.Final || mode === modes.Original) this.BeginViewModeInReview(mode);
    else this.EndViewModeInReview(mode);
    this.UpdateInterface();
    this.UpdateUndoRedo();
  },

  BeginViewModeInReview(mode: number = modes.Final): void {
    editor?.getMacroRecorder?.()?.stop();
    if (this.IsViewModeInReview()) this.EndViewModeInReview();
    this.ViewModeInReview = { mode, binary: editor?.kwe_getEditorBinary?.() ?? null };
    History.SaveRedoPoints?.();
    if (mode === modes.Final) this.AcceptAllRevisionChanges(true, false);
    else this.RejectAllRevisionChanges(true, false);
  },

  /** Takes back what the view has settled. */
  EndViewModeInReview(mode: number = modes.Edit): void {
    if (this.IsViewModeInReview()) {
      this.changeBack(() => History.UndoUnshared?.() ?? null);
      History.PopRedoPoints?.();
    }
    this.ViewModeInReview = { mode, binary: null };
  },
});
