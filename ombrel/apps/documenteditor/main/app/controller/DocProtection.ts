/*
 * Keeps a toolbar button and the lock of the ribbon in step with the protection that the engine
 * reports. A press on the button leads, through a dialog where one is needed, to a call that
 * protects or unprotects the document. The new state comes back through the callbacks registered
 * in setApi, which run update, so the engine holds the state and the controller keeps no copy of
 * it.
 */
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { ProtectionKind, ProtectionState } from '#pravik/word/api/review/documentProtectionApi.ts';
import type { RangePermProp } from '#pravik/word/interface/RangePermProp.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import { Controller } from '../../../../common/main/lib/core/Controller.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { lockControls } from '../../../../common/main/lib/util/lockControls.ts';
import { askPassword } from '../../../../common/main/lib/view/askPassword.ts';
import { FormDialog } from '../../../../common/main/lib/view/FormDialog.ts';

declare module '../../../../common/main/lib/core/Application.ts' {
  interface ApplicationControllers {
    DocProtection: DocProtection;
  }
}

const t = texts('DE.Controllers.DocProtection', {
  capProtect: 'Protect text',
  tipProtect: 'Choose what others may do with the text',
  tipUnprotect: 'Let everybody edit the text again',
  textAllowed: 'Others may only',
  forms: 'fill in forms',
  comments: 'write comments',
  trackedChanges: 'suggest changes',
  readOnly: 'read',
  textPassword: 'Password (nobody can recover it)',
  textRepeat: 'The password again',
  textTyped: 'Password',
  textUnlock: 'The text is protected',
  errorRepeat: 'The passwords differ',
  errorPassword: 'The password is wrong.',
});

/**
 * Gives the order of the choices in the dialog. Each kind is also a key of the texts above, so a
 * new one needs a text of the same name.
 */
const kinds: readonly ProtectionKind[] = ['forms', 'comments', 'trackedChanges', 'readOnly'];

interface NewProtection {
  readonly kind: ProtectionKind;
  readonly password: string;
  readonly repeated: string;
}

/** Protects the text of the document, and tells the rest of the interface what that leaves. */
export class DocProtection extends Controller {
  /**
   * Null until setApi has run; until then the getters report no protection.
   */
  api: kwe_docs_api | null = null;
  readonly button = new Button({
    cls: 'btn-toolbar x-huge icon-top',
    iconCls: 'toolbar__icon btn-restrict-editing',
    caption: t.capProtect,
    enableToggle: true,
    dataHint: '1',
    dataHintDirection: 'bottom',
    dataHintOffset: 'small',
  });

  setApi(api: kwe_docs_api): void {
    this.api = api;
    api.kwe_registerCallback('kwe_onChangeDocumentProtection', () => this.update());
    api.kwe_registerCallback('kwe_onDocumentContentReady', () => this.update());
    // Sets the same lock as update, so the later event decides: editText true opens the ribbon
    // even if update had closed it for a read-only text.
    api.kwe_registerCallback('kwe_onRangePermProp', ({ editText }: RangePermProp) => this.lockRibbon(!editText));
    this.button.on('click', () => this.toggle());
  }

  /** What the protection of the document leaves people to do. */
  getDocProps(): ProtectionState | null {
    return this.api?.kwe_getDocumentProtection() ?? null;
  }

  /** Others have left nothing open. */
  isAllClosed(): boolean {
    // The assertion holds because isReadOnly can only be true if api answered. A read-only text
    // with places left to fill in gives false.
    return this.getDocProps()?.isReadOnly === true && !this.api!.kwe_hasFillingPlaces();
  }

  private get isProtected(): boolean {
    return this.getDocProps()?.isProtected === true;
  }

  private update(): void {
    const props = this.getDocProps();
    this.button.toggle(this.isProtected, true);
    this.button.updateHint(this.isProtected ? t.tipUnprotect : t.tipProtect);
    // Who may only comment, or suggest changes, has no say in it.
    this.button.setDisabled(this.api?.isCommenting || this.api?.isReviewOnly || false);
    // Without props all three are false and the ribbon opens. A protection that sets none of them,
    // though isProtected is true, leaves it open too.
    const { isReadOnly = false, isFormsOnly = false, isCommentsOnly = false } = props ?? {};
    this.lockRibbon(isReadOnly || isFormsOnly || isCommentsOnly);
    // Has to follow lockRibbon, since it lifts the same lock again from cut and paste alone.
    if (isFormsOnly) this.leaveClipboard();
    NotificationCenter.trigger('protect:update', props);
  }

  private lockRibbon(isLocked: boolean): void {
    this.getApplication().getController('Toolbar')?.toolbar.lockToolbar('docLockView', isLocked);
  }

  /** What stands in a form is cut and pasted as anywhere. */
  private leaveClipboard(): void {
    const { cut, paste } = this.getApplication().getController('Toolbar')!.toolbar.buttons;
    lockControls('docLockView', false, { array: [cut, paste] });
  }

  /**
   * The press has already flipped the button, so it is first put back to the state the engine
   * reports; update changes it later.
   */
  private toggle(): void {
    // The engine tells when it is done.
    this.button.toggle(this.isProtected, true);
    if (!this.isProtected) this.askForProtection();
    else if (this.getDocProps()!.hasPassword) this.askForPassword();
    else void this.unprotect();
  }

  /**
   * Gives false if there is no api or no answer. Filling is left only after success, so a wrong
   * password changes nothing there.
   */
  private async unprotect(password?: string): Promise<boolean> {
    const isDone = (await this.api?.kwe_unprotectDocument(password)) ?? false;
    if (isDone) this.getApplication().getController('Filling')?.leave();
    return isDone;
  }

  private askForProtection(): void {
    const password = { label: t.textPassword, value: '', isSecret: true };
    const repeated = {
      label: t.textRepeat,
      value: '',
      isSecret: true,
      // Reads dialog when called, so it must not run before the constructor below has returned.
      // Two empty fields are equal and pass.
      check: (text: string): true | string => text === dialog.values.password || t.errorRepeat,
    };
    // The type is written out because check refers to dialog inside its own initializer, which
    // leaves nothing to infer it from.
    const dialog: FormDialog<NewProtection> = new FormDialog<NewProtection>(
      t.capProtect,
      {
        kind: { label: t.textAllowed, value: 'forms', options: kinds.map((kind) => [kind, t[kind]] as const) },
        password,
        repeated,
      },
      ({ kind, password: typed }) => void this.api?.kwe_protectDocument(kind, typed),
    );
    dialog.show();
  }

  private askForPassword(): void {
    const asked = { title: t.textUnlock, label: t.textTyped, wrong: t.errorPassword };
    // The outcome of unprotect goes back to askPassword, which also holds the text for a wrong
    // password.
    askPassword(asked, (typed) => this.unprotect(typed));
  }
}
