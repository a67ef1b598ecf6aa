import { ProtectionEdit } from '../../../common/base/codes/binary/documentBinary.ts';
import { c_oKweAsyncAction, c_oKweAsyncActionType, c_oKweError } from '../../../common/base/codes/editorNotices.ts';
import { historydescription_Document_SetProtection } from '../../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { AddAndExecuteChange } from '../../../common/history/AddAndExecuteChange.ts';
import { CChangesDocumentProtection, DocumentProtection } from '../../document/DocumentProtection.ts';
import { arePatternsReady, waitForPatterns } from '../../forms/patterns.ts';
import type { RangePermProp } from '../../interface/RangePermProp.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** What a protection leaves people to do. */
export interface ProtectionState {
  readonly isReadOnly: boolean;
  readonly isReviewOnly: boolean;
  readonly isFormsOnly: boolean;
  readonly isCommentsOnly: boolean;
  /** The document itself says so, to everybody: whoever fills in or comments leaves the rest alone without that, too. */
  readonly isProtected: boolean;
  /** Whoever ends it needs one. */
  readonly hasPassword: boolean;
}

export type ProtectionKind = Exclude<keyof typeof ProtectionEdit, 'none'>;

/** Protects the text of a document, and ends that. */
export const documentProtectionApi = methodsOf<kwe_docs_api>()({
  kwe_getDocumentProtection(): ProtectionState {
    const protection = this.logicDocument?.Settings.DocumentProtection;
    const allowed = this.logicDocument?.getRestriction() ?? ProtectionEdit.none;
    return {
      isReadOnly: allowed === ProtectionEdit.readOnly,
      isReviewOnly: allowed === ProtectionEdit.trackedChanges,
      isFormsOnly: allowed === ProtectionEdit.forms,
      isCommentsOnly: allowed === ProtectionEdit.comments,
      isProtected: Boolean(protection?.allowed),
      hasPassword: Boolean(protection?.allowed && protection.hasPassword),
    };
  },

  /** Leaves people this much to do, until somebody ends it with the password; without one anybody can. */
  async kwe_protectDocument(kind: ProtectionKind, password = ''): Promise<void> {
    const protection = DocumentProtection.make(ProtectionEdit[kind], password);
    await this.waitForChange(protection.then((made) => this.setProtection(made)));
  },

  /** False, and the document stays protected, for another password. */
  async kwe_unprotectDocument(password = ''): Promise<boolean> {
    const protection = this.logicDocument?.Settings.DocumentProtection;
    if (!protection || !(await protection.isPassword(password))) return false;
    this.setProtection(null);
    return true;
  },

  setProtection(next: DocumentProtection | null): void {
    const { logicDocument: document } = this;
    if (!document || this.isViewMode || this.isReviewOnly) return;
    document.runAction(historydescription_Document_SetProtection, () => {
      AddAndExecuteChange(new CChangesDocumentProtection(document, document.Settings.DocumentProtection, next));
      document.UpdateInterface();
      document.UpdateUndoRedo();
    });
  },

  /** Leaves this person nothing but comments, whatever the document allows. */
  kwe_setCommentingMode(isOn: boolean): void {
    this.isCommenting = isOn;
    if (isOn) this.kwe_setDrawingTool(null);
    this.updateSpelling();
    if (this.logicDocument) this.logicDocument.isCommenting = isOn;
    this.kwe_OnProtectionUpdate();
  },

  // Filling in

  /** Whoever fills in changes nothing but forms, even where more is allowed. */
  kwe_setFillingMode(isOn: boolean): void {
    // The document draws itself anew where that changes anything.
    this.logicDocument?.setFilling(isOn);
    this.sendEvent('kwe_onChangeDocumentProtection', this.kwe_getDocumentProtection());
  },
  /** Whether anything is there to be filled in. */
  kwe_hasFillingPlaces(): boolean {
    return this.logicDocument?.hasFillingPlaces() ?? false;
  },
  /** To the next place that is there to be filled in, or to the one before. */
  kwe_MoveToFillingForm(isNext: boolean): boolean {
    return this.logicDocument?.MoveToFillingForm(isNext) ?? false;
  },
  /** Whether letters go into the field with the cursor, rather than a choice. */
  kwe_isInWrittenField(): boolean {
    return this.logicDocument?.isInWrittenField() ?? false;
  },
  /** Whether the document could also be edited. */
  kwe_canLeaveFilling(): boolean {
    const { logicDocument: document } = this;
    const allowed = document?.Settings.DocumentProtection?.allowed;
    return document?.isFilling === true && (!allowed || allowed === ProtectionEdit.trackedChanges);
  },
  /** Hands over what was filled in; what is missing comes first. Answers whether it was handed over. */
  async kwe_SendForm(): Promise<boolean> {
    const { logicDocument: document } = this;
    if (!document || this.isViewMode || this.isCheckingForm) return false;
    // What checks the answers may still be on its way.
    if (!arePatternsReady() && document.FormsManager.hasPatterns()) {
      this.isCheckingForm = true;
      this.sync_StartAction(c_oKweAsyncActionType.BlockInteraction, c_oKweAsyncAction.CheckForm);
      const areReady = await waitForPatterns();
      this.sync_EndAction(c_oKweAsyncActionType.BlockInteraction, c_oKweAsyncAction.CheckForm);
      this.isCheckingForm = false;
      if (!areReady) {
        this.sendEvent('kwe_onError', c_oKweError.ID.FormUnchecked, c_oKweError.Level.NoCritical);
        return false;
      }
    }
    this.kwe_finishTyping();
    document.checkLeftForms();
    const missing = document.finishTextForm() ? document.FormsManager.getUnfilledForms() : null;
    document.missingForms = new Set(missing);
    document.Redraw(-1, -1);
    if (missing?.length === 0) {
      this.sendEvent('kwe_onSubmitForm', this.GetAllFormsData());
      return true;
    }
    if (missing) document.goToControl(missing[0]!);
    this.sendEvent('kwe_onFormsMissing', missing?.length ?? 1, missing?.[0]?.hasWrongFormat() ?? true);
    return false;
  },
  kwe_ClearAllSpecialForms(): void {
    const { logicDocument: document } = this;
    if (document?.IsFillingFormMode()) document.clearFilling();
    else document?.clearForms();
  },

  sync_OnAllRequiredFormsFilled(isFilled: boolean): void {
    this.sendEvent('kwe_onAllRequiredFormsFilled', isFilled);
  },
  sync_RangePermPropCallback(properties: RangePermProp): void {
    this.sendEvent('kwe_onRangePermProp', properties);
  },

  /** The protection is another one now, by a command or by an undone one. */
  kwe_OnProtectionUpdate(): void {
    this.sendEvent('kwe_onChangeDocumentProtection', this.kwe_getDocumentProtection());
    this.logicDocument?.Redraw(-1, -1);
  },
});
