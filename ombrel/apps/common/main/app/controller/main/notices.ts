/*
 * Turns events of the host and the engine into messages, and puts the editor into the matching
 * state: reading only, commenting only, or waiting for a newer version. The methods are mixed into
 * Main and work on its fields, above all `_state`, so each handler changes the mode first and
 * tells the person afterwards. Other parts of the program learn of it through NotificationCenter,
 * the host through Gateway. Questions of the engine are answered through the callback that comes
 * with them.
 */
import { c_oKweAsyncActionType, c_oKweConfirm } from '#pravik/common/base/codes/editorNotices.ts';
import { methodsOf } from '#pravik/common/base/methods.ts';
import { UserInfoParser } from '#pravik/common/base/UserInfoParser.ts';
import { warning } from '../../../lib/component/messageBoxes.ts';
import { quietNotice } from '../../../lib/component/quietNotice.ts';
import { TooltipManager } from '../../../lib/component/TooltipManager.ts';
import { Gateway } from '../../../lib/core/Gateway.ts';
import { localStorage } from '../../../lib/core/localStorage.ts';
import { NotificationCenter } from '../../../lib/core/NotificationCenter.ts';
import { InternalSettings } from '../../../lib/util/InternalSettings.ts';
import { cutExtension } from '../../../lib/view/header/docCaption.ts';
import type { Main } from '../Main.ts';
import { mainTexts as t } from './texts.ts';

/** The long action under which a document is opened. */
export const LoadingDocument = -256;

/**
 * The name is kept under this key in two places, localStorage and InternalSettings, and a change
 * of the name has to reach both.
 */
export const guestKey = 'guest-username';
const tipWidth = 600;

/** A person who edits the document, as the server reports a change of the name. */
export interface UserChange {
  kwe_getIdOriginal(): string;
  kwe_getUserName(): string;
}

/** "Name (group)" without the group; empty where there is none. */
export function bareGuestName(name: string): string {
  // The last brackets count, and the character before them goes as the space: "Ann (Guest)" has
  // `start` 4 and gives "Ann". A name that begins with its only bracket gives an empty text.
  const [start, end] = [name.lastIndexOf('('), name.lastIndexOf(')')];
  return start > 0 && start < end ? name.slice(0, start - 1) : '';
}

/** What the host and the engine tell the person. */
export const mainNotices = methodsOf<Main>()({
  // Only an explicit `enabled: false` takes the rights away; a call without data, or without that
  // field, does nothing.
  onProcessRightsChange(data?: { enabled?: boolean; message?: string }): void {
    if (data?.enabled !== false) return;
    const { _state: state } = this;
    // Read before the flag is set: a second refusal disconnects again, but shows no second tip
    // while the first one stands.
    const isShown = state.lostEditingRights;
    state.lostEditingRights = true;
    this.mayOnlyRead = true;
    this.applyDocMode('view', true);
    this.api?.kwe_coAuthoringDisconnect();
    NotificationCenter.trigger('collaboration:sharingdeny');
    NotificationCenter.trigger('api:disconnect');
    if (isShown) return;
    TooltipManager.showTip({
      step: 'changeRights',
      text: data.message || t.warnProcessRightsChange,
      target: '#toolbar',
      maxwidth: tipWidth,
      showButton: false,
      automove: true,
      noHighlight: true,
      noArrow: true,
      multiple: true,
      // Without this reset, a later refusal would never show its tip again.
      callback: () => {
        state.lostEditingRights = false;
      },
    });
  },

  /** Others let the person do nothing but read, or let him do more again. */
  letOnlyRead(isOnlyRead: boolean): void {
    // The Viewport controller has to exist by now, as its absence is not handled here.
    const { header, boxSdk } = this.getApplication().getController('Viewport')!;
    this.mayOnlyRead = isOnlyRead;
    this.applyDocMode(isOnlyRead ? 'view' : 'edit', true);
    header.lockHeaderBtns('mode', isOnlyRead, 'reading');
    if (isOnlyRead) quietNotice(t.warnProcessRightsChange, boxSdk);
  },

  /** The same for comments and nothing else. */
  letOnlyComment(isCommentsOnly: boolean): void {
    // A repeated call with the same value ends here, so the tab does not jump and nobody is
    // notified twice.
    if (isCommentsOnly === this._state.isCommenting) return;
    this._state.isCommenting = isCommentsOnly;
    this.limitEngine();
    const application = this.getApplication();
    application.getController('Viewport')!.header.showCommenting(isCommentsOnly);
    const { toolbar } = application.getController('Toolbar')!;
    // There is what is left to do.
    if (isCommentsOnly && !toolbar.isFolded) toolbar.setTab('review');
    // Texts can be protected, too, and tell what is left of both.
    if (application.getController('DocProtection')) return;
    toolbar.lockToolbar('docLockView', isCommentsOnly);
    // Listeners get all four flags, so the three that do not apply are sent as false.
    const others = { isReadOnly: false, isReviewOnly: false, isFormsOnly: false };
    NotificationCenter.trigger('protect:update', { ...others, isCommentsOnly });
  },

  // Stops work on an outdated file: loading ends, a tip appears and editing is switched off. The
  // host is asked for the new version only when the tip calls back.
  onUpdateVersion(callback?: (this: Main) => void): void {
    const { canUpdateVersion } = this.editorConfig;
    if (canUpdateVersion)
      console.log(
        "Obsolete: The 'onOutdatedVersion' event is deprecated. Please use 'onRequestRefreshFile' event and 'refreshFile' method instead.",
      );
    this.needToUpdateVersion = true;
    this.onLongActionEnd(c_oKweAsyncActionType.BlockInteraction, LoadingDocument);
    TooltipManager.showTip({
      step: 'updateVersionReload',
      text: t.errorUpdateVersion,
      header: t.titleUpdateVersion,
      target: '#toolbar',
      maxwidth: 'none',
      closable: false,
      automove: true,
      noHighlight: true,
      noArrow: true,
      callback: () =>
        setTimeout(() => {
          // Deferred by a timer, so this runs after editing is disabled and the disconnection is
          // announced below, however early the tip calls back.
          Gateway.updateVersion();
          callback?.call(this);
          // Blocks the page again under the same action that was ended above, but only where the
          // host can refresh the file.
          if (canUpdateVersion) this.onLongActionBegin(c_oKweAsyncActionType.BlockInteraction, LoadingDocument);
        }),
    });
    this.disableEditing(true, 'not-loaded');
    NotificationCenter.trigger('api:disconnect');
  },

  // Takes over a new name only for the current person, and only for a guest who may be renamed;
  // changes of other people's names end at the first check.
  onUserConnection(change?: UserChange): void {
    const { user, canRenameAnonymous } = this.appOptions;
    if (!change || !user.guest || !canRenameAnonymous || change.kwe_getIdOriginal() !== user.id) return;
    const name = change.kwe_getUserName();
    if (!name || name === UserInfoParser.getCurrentName()) return;
    this._renameDialog?.close();
    UserInfoParser.setCurrentName(name);
    this.getApplication().getController('Viewport')?.header.setUserName(UserInfoParser.getParsedName(name));
    const bare = bareGuestName(name);
    // An entry in localStorage is updated but never created here, while InternalSettings gets the
    // bare name in either case.
    if (localStorage.getItem(guestKey) !== null) localStorage.setItem(guestKey, bare);
    InternalSettings.set(guestKey, bare);
  },

  // The order matters: updateWindowTitle reads the caption back from the header, so that is set
  // first. It is forced because the modified state is the same as before, and the file menu gets
  // `document` after its title has changed.
  onMeta(meta: { title: string }): void {
    const application = this.getApplication();
    application.getController('Viewport')?.header.setDocumentCaption(meta.title);
    this.updateWindowTitle(true);
    this.document.title = meta.title;
    application.getController('LeftMenu')?.leftMenu.getMenu('file')?.loadDocument({ doc: this.document });
    Gateway.metaChange(meta);
    if (this.appOptions.wopi) Gateway.requestRename(cutExtension(meta.title));
  },

  // Answers two kinds of questions. With any other id nothing is shown and `apiCallback` is not
  // called.
  onConfirmAction(id: number, apiCallback?: (answer: boolean) => void, _data?: unknown): void {
    if (id === c_oKweConfirm.ConfirmEditSigned)
      warning({
        title: t.notcriticalErrorTitle,
        msg: t.confirmEditSigned,
        buttons: ['yes', 'no'],
        // Whatever is not "yes" counts as a refusal.
        callback: (result) => {
          apiCallback?.(result === 'yes');
          this.onEditComplete();
        },
      });
    if (id !== c_oKweConfirm.ConfirmMaxChangesSize) return;
    warning({
      title: t.notcriticalErrorTitle,
      msg: t.confirmMaxChangesSize,
      maxwidth: tipWidth,
      buttons: [
        { value: 'ok', caption: t.textUndo, primary: true },
        { value: 'cancel', caption: t.textContinue },
      ],
      // Here `true` means undo: the button with the value "ok" has the caption "Undo", and any
      // other result keeps the changes.
      callback: (result) => {
        apiCallback?.(result === 'ok');
        this.onEditComplete();
      },
    });
  },
});
