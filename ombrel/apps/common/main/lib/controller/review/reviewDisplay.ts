/*
 * Switches a reviewed document between four display modes and decides when editing and reviewing
 * are held back. A choice from the menu or from storage goes to the engine, while a mode reported
 * by the engine goes to the view; both paths end in the same state and the same notice to the
 * frame. Separately, disabling and document protection lock the review controls by named causes
 * and together decide whether `canReview` holds. Both halves keep their memory in `_state`, and
 * several methods compare with the old value there before it is replaced.
 */
import { c_oKweDisplayModeInReview as modes } from '#pravik/common/base/codes/textFormatting.ts';
import { methodsOf } from '#pravik/common/base/methods.ts';
import type { MenuItem } from '../../component/menus/MenuItem.ts';
import { localStorage } from '../../core/localStorage.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { InternalSettings } from '../../util/InternalSettings.ts';
import { lockControls } from '../../util/lockControls.ts';
import type { DisplayName } from '../../view/review/ReviewChanges.ts';
import type { DocumentProtection } from '../comments/types.ts';
import type { ReviewChanges } from './ReviewChanges.ts';

/**
 * Read in both directions, from name to mode and back, so each mode may stand here only once.
 */
const modeNames: Readonly<Record<DisplayName, number>> = {
  markup: modes.Edit,
  simple: modes.Simple,
  final: modes.Final,
  original: modes.Original,
};
/**
 * `Object.hasOwn` turns away inherited names: "toString" is no display name.
 */
const isDisplayName = (name: unknown): name is DisplayName =>
  typeof name === 'string' && Object.hasOwn(modeNames, name);
const isPreview = (mode: number): boolean => mode === modes.Final || mode === modes.Original;

/** What of the frame rests while the document is shown as it would be. */
const disabledParts = (isDisabled: boolean) => ({
  viewMode: false,
  reviewMode: true,
  fillFormMode: false,
  viewDocMode: false,
  allowMerge: false,
  allowSignature: false,
  allowProtect: false,
  rightMenu: { clear: isDisabled, disable: true },
  statusBar: true,
  leftMenu: { disable: false, previewMode: true },
  fileMenu: { protect: true, info: true },
  navigation: { disable: false, previewMode: true },
  comments: { disable: false, previewMode: true },
  chat: false,
  review: true,
  viewport: false,
  documentHolder: { clear: false, disable: true },
  toolbar: true,
  plugins: true,
  protect: true,
  header: { docmode: true, search: false, startfill: false },
  shortcuts: false,
});

/** How the document is shown, and what keeps people from changing it. */
export const reviewDisplay = methodsOf<ReviewChanges>()({
  turnDisplayMode(name: string): void {
    // An unknown name falls back to markup.
    const mode = modeNames[isDisplayName(name) ? name : 'markup'];
    if (this.api) {
      this._state.displayMode = mode;
      this.api.kwe_SetDisplayModeInReview(mode);
    }
    // Must come before `previewMode` is set: `disableEditing` compares with the old value and
    // would otherwise stay silent.
    this.disableEditing(isPreview(mode));
    this._state.previewMode = isPreview(mode);
  },

  onReviewViewClick(_menu: unknown, { value }: MenuItem): void {
    const name = String(value);
    this.turnDisplayMode(name);
    const { isEdit, isRestrictedEdit } = this.appConfig;
    // Readers get any choice back next time. Editors have only markup and simple stored, so a
    // stored "final" never opens their document with editing disabled.
    if (!isEdit && !isRestrictedEdit) localStorage.setItem(`${this.appPrefix}review-mode`, name);
    else if (name === 'markup' || name === 'simple') {
      localStorage.setItem(`${this.appPrefix}review-mode-editor`, name);
      InternalSettings.set(`${this.appPrefix}review-mode-editor`, name);
    }
    this.complete();
  },

  // The engine already has this mode, so it isn't sent back; only the state and the view follow.
  onChangeDisplayModeInReview(mode: number): void {
    this.disableEditing(isPreview(mode));
    this._state.displayMode = mode;
    const name = Object.entries(modeNames).find(([, value]) => value === mode)?.[0];
    this.view?.turnDisplayMode(isDisplayName(name) ? name : 'markup');
    this._state.previewMode = isPreview(mode);
  },

  /** Whoever only reads finds the document as last time. */
  restoreDisplayMode(): void {
    const { isEdit, isRestrictedEdit } = this.appConfig;
    const key = isEdit || isRestrictedEdit ? 'review-mode-editor' : 'review-mode';
    const name = localStorage.getItem(this.appPrefix + key);
    // Storage may hold nothing or an unknown name; then, as with markup, the display stays as it
    // is.
    if (!isDisplayName(name) || name === 'markup') return;
    this.turnDisplayMode(name);
    this.view?.turnDisplayMode(name);
  },

  disableEditing(isDisabled: boolean): void {
    if (isDisabled === this._state.previewMode) return;
    NotificationCenter.trigger('editing:disable', isDisabled, disabledParts(isDisabled), 'review');
  },

  // From outside

  lockToolbar(cause: string, isLocked: boolean, options: Parameters<typeof lockControls>[2] = {}): void {
    lockControls(cause, isLocked, options, this.view?.getButtons() ?? []);
  },
  private_lockDialog(cause: string, isLocked: boolean): void {
    const { dlgChanges } = this;
    if (dlgChanges) this.lockToolbar(cause, isLocked, { array: [dlgChanges.btnAccept, dlgChanges.btnReject] });
  },

  SetDisabled(isDisabled: boolean, isReviewMode = false, isFillingForms = false): void {
    this.dlgChanges?.close();
    // Review mode wins over filling forms. Whoever enables again must pass the same flags: after
    // `SetDisabled(true, true)`, a bare `SetDisabled(false)` names "viewMode" and not
    // "previewReviewMode".
    const cause = isReviewMode ? 'previewReviewMode' : isFillingForms ? 'viewFormMode' : 'viewMode';
    this.lockToolbar(cause, isDisabled);
    if (cause !== 'viewMode') this.private_lockDialog(cause, isDisabled);
    this.setPreviewMode(isDisabled);
  },
  setPreviewMode(isDisabled: boolean): void {
    this._state.disableEditing = isDisabled;
    this.updatePreviewMode();
  },

  /** Who may not review sees the changes without buttons. */
  updatePreviewMode(): void {
    const { disableEditing, docProtection } = this._state;
    const { isReadOnly, isFormsOnly, isCommentsOnly } = docProtection;
    // Any one reason is enough, so ending one while another lasts changes nothing. Review-only
    // protection isn't among them.
    const viewmode = disableEditing || isReadOnly || isFormsOnly || isCommentsOnly;
    if (viewmode === this.viewmode) return;
    this.viewmode = viewmode;
    // Saved only on the way in, after the check for a change. A second save while viewing would
    // keep the false set below, and reviewing would not come back.
    if (viewmode) this.prevcanReview = this.appConfig.canReview;
    this.appConfig.canReview = viewmode ? false : this.prevcanReview;
    for (const item of this.popoverChanges) item.set('hint', !this.appConfig.canReview);
  },

  onChangeProtectDocument(props?: DocumentProtection): void {
    if (!props) return;
    this._state.docProtection = props;
    // Causes that don't hold are passed on too, as false, so that protection that has ended lets
    // go of its locks.
    const causes = {
      docLockView: props.isReadOnly,
      docLockRead: props.isReadOnly,
      docLockForms: props.isFormsOnly,
      docLockReview: props.isReviewOnly,
      docLockComments: props.isCommentsOnly,
    };
    for (const [cause, isLocked] of Object.entries(causes)) {
      this.lockToolbar(cause, isLocked);
      this.private_lockDialog(cause, isLocked);
    }
    // The former value matters when protection ends: with true before and false now, tracking is
    // still told false.
    if (!this.appConfig.isReviewOnly && (props.isReviewOnly || this._state.prevReviewProtected)) {
      this.api?.kwe_SetLocalTrackRevisions(props.isReviewOnly);
      this.onApiShowChange();
    }
    this._state.prevReviewProtected = props.isReviewOnly;
    this.updatePreviewMode();
  },
});
