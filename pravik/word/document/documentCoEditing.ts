import { editor, History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CDocument } from './CDocument.ts';

/** What other people change in the open document at the same time. */
export const documentCoEditing = methodsOf<CDocument>()({
  /** Whether nobody is in the middle of something that a change from outside would disturb. */
  canTakeChanges(): boolean {
    return !this.Action.Start && !this.pointerMode;
  },

  /** Makes changes of others. The person sees the same text at the same place, with the cursor and the selection in it. */
  takeChanges(run: () => readonly CChangesBase[]): void {
    const { Action } = this;
    const state = this.SaveDocumentState();
    this.storeViewPosition();
    this.PauseRecalculate();
    Action.UndoRedo = true;
    let changes: readonly CChangesBase[];
    try {
      changes = run();
    } finally {
      Action.UndoRedo = false;
    }
    this.FormsManager.forgetKeys();
    this.tellChangedComments();
    this.boundData.followChangesBack(changes);
    if (changes.length) this.RecalculateByChanges(changes);
    else this.ResumeRecalculate();
    this.LoadDocumentState(state);
    History.Reset_RecalcIndex?.();
    Object.assign(Action, { UpdateInterface: true, UpdateRulers: true, UpdateUndoRedo: true });
    this.doUpdates();
    editor?.sendEvent('kwe_onCoAuthoringChanges');
  },

  mendStructure(changes: readonly CChangesBase[]): void {
    const touched = new Set(changes.flatMap((change) => (change.IsContentChange() ? [change.Class as object] : [])));
    for (const object of touched) {
      const paragraph = (object as Partial<ParaRun>).Paragraph ?? object;
      if ((paragraph as Partial<Paragraph>).IsParagraph?.()) mendParagraph(paragraph as Paragraph);
    }
    if (this.Content.at(-1)?.IsParagraph()) return;
    this.Internal_Content_Add(this.Content.length, this.createParagraph());
  },
});

/** A paragraph has one mark, at its end, and what has gone to another one is not in it any more. */
function mendParagraph(paragraph: Paragraph): void {
  const { Content } = paragraph;
  for (let at = Content.length - 1; at >= 0; at--) {
    const item = Content[at]!;
    if (item.GetParent?.() !== paragraph || Content.indexOf(item) !== at) paragraph.RemoveFromContent(at, 1);
    else if (item.IsRun()) {
      const run = item as ParaRun;
      const isLast = at === Content.length - 1;
      for (let place = run.Content.length - (isLast ? 2 : 1); place >= 0; place--)
        if (run.Content[place]!.IsParaEnd()) run.Remove_FromContent(place, 1, true);
    }
  }
  paragraph.CheckParaEnd();
}
