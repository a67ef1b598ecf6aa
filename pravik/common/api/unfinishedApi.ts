import { c_oKweError } from '../base/codes/editorNotices.ts';
import { History } from '../base/globals.ts';
import { methodsOf } from '../base/methods.ts';
import type { EditorApiBase } from './EditorApiBase.ts';

/** A workbook that somebody edits over the document. */
export interface NestedWork {
  /** The person is still at it. */
  isOpen: boolean;
  /** Makes of what its editor says a change of the document; null where there is none. */
  prepare(edited: unknown): Promise<(() => void) | null>;
  /** What came of the work so far, when its editor was asked last. */
  change: (() => void) | null;
  /** The person is done with it, and the document has what came of it. */
  readonly end: Promise<unknown>;
}

/** What people are in the middle of: comments that they have not sent, and a workbook over the document. */
export const unfinishedApi = methodsOf<EditorApiBase>()({
  /**
   * Waits for what comes of a workbook over the document: one step to undo, at the place where the person is now. `change`
   * answers false where nobody may change the document any more.
   */
  async editNested<Edited, Ready>(
    editing: Promise<Edited | null>,
    prepare: (edited: Edited) => Promise<Ready | null>,
    change: (ready: NonNullable<Ready>) => unknown,
  ): Promise<void> {
    const coming = editing.then((edited) => {
      work.isOpen = false;
      return edited === null ? null : prepare(edited);
    });
    const end = this.waitingChanges.after<Ready | null>(coming, (ready) => {
      if (change(ready) === false)
        this.sendEvent('kwe_onError', c_oKweError.ID.EditProtectedRange, c_oKweError.Level.NoCritical);
    });
    const work: NestedWork = {
      isOpen: true,
      async prepare(edited) {
        const ready = await prepare(edited as Edited);
        return ready && (() => change(ready));
      },
      change: null,
      end,
    };
    // Who presses twice has one workbook open: nothing comes of the second time.
    if (!this.nestedWork?.isOpen) this.nestedWork = work;
    try {
      await end;
    } finally {
      if (this.nestedWork === work) this.nestedWork = null;
    }
  },
  /** Ends when the document has what came of the workbook over it. */
  async kwe_finishNested(): Promise<void> {
    await this.nestedWork?.end;
  },
  /** The page may go while somebody edits a workbook over the document: this is what its editor says of it now. */
  async kwe_noteNested(edited: unknown): Promise<void> {
    const { nestedWork: work } = this;
    if (work) work.change = await work.prepare(edited);
  },

  /** What would take into the document what somebody has not finished. */
  unfinished(): (() => void)[] {
    const changes: (() => void)[] = [];
    this.sendEvent('kwe_onUnfinished', changes);
    const { change } = this.nestedWork ?? {};
    return change ? [...changes, change] : changes;
  },
  /** Whether there is something that nobody would find again if the page ended now. */
  kwe_hasUnsaved(): boolean {
    return this.isDocumentModified() || this.unfinished().length > 0;
  },
  /** The document as if all were finished that somebody is in the middle of. It stays as it is, and nobody hears of it. */
  kwe_getWholeBinary(): Uint8Array {
    this.kwe_finishTyping();
    const changes = this.unfinished();
    if (!changes.length) return this.kwe_getEditorBinary();
    this.preview.end();
    this.isTrying = true;
    History.SaveRedoPoints?.();
    History.startGroupPoints?.();
    const endTrial = History.Positions?.startTrial();
    try {
      try {
        for (const change of changes) change();
        return this.kwe_getEditorBinary();
      } finally {
        const takenBack = History.cancelGroupPoints?.() ?? [];
        endTrial?.();
        this.layOutChanges(takenBack);
      }
    } finally {
      History.PopRedoPoints?.();
      this.isTrying = false;
    }
  },
});
