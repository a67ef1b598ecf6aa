/*
 * Links the protection tab and the file menu to the engine's passwords and signatures. Requests
 * from both places end in changePassword or sign. The tab is made on 'app:face', provided that
 * setApi has run and the engine allows passwords; later events update it.
 */
import { Controller } from '../../lib/core/Controller.ts';
import type { FrameApi } from '../../lib/core/engine.ts';
import { NotificationCenter } from '../../lib/core/NotificationCenter.ts';
import { type DocumentProtection, Protection as ProtectionView } from '../../lib/view/Protection.ts';
import { askForSignature } from '../../lib/view/signatures/askForSignature.ts';
import { signDocument } from '../../lib/view/signatures/signDocument.ts';

declare module '../../lib/core/Application.ts' {
  interface ApplicationControllers {
    Protection: Protection;
  }
}

/** Carries out what the protection tab and the file menu ask for. */
export class Protection extends Controller {
  api: FrameApi | null = null;
  /**
   * Null until addTab makes it, and it stays null where documents cannot have a password.
   */
  view: ProtectionView | null = null;

  override onLaunch(): void {
    // The two sources send different arguments: the tab sends words, of which 'delete' removes the
    // password and 'visible' asks for a signature line, while the file menu sends a boolean or
    // nothing.
    this.addListeners({
      'Common.Views.Protection': {
        'protect:password': (_control: object, action: string) => this.changePassword(action === 'delete'),
        'protect:signature': (kind: string) => this.sign(kind === 'visible'),
      },
      ProtectDoc: {
        'protect:password': (isRemoved: boolean) => this.changePassword(isRemoved),
        'protect:signature': () => this.sign(false),
      },
    });
    NotificationCenter.on({
      'app:face': () => {
        this.addTab();
        // Marks the header with the state at this moment; later changes arrive through the
        // callback in setApi.
        if (this.api?.kwe_canHavePassword()) this.markCrypted(this.api.kwe_hasPassword());
      },
      'editing:changed': () => this.view?.SetDisabled(this.api?.isViewMode ?? true),
      'doc:mode-changed': (mode: string) => this.view?.SetDisabled(mode === 'view'),
      'protect:update': (props: DocumentProtection | undefined) => {
        // Without a tab the new properties are dropped, not kept for later.
        if (!this.view) return;
        this.view._state.docProtection = props;
        // Without an engine the view counts as read-only, so its controls are disabled.
        this.view.SetDisabled(this.api?.isViewMode ?? true);
      },
    });
  }

  setApi(api: FrameApi): void {
    this.api = api;
    api.kwe_registerCallback('kwe_onDocumentPassword', (hasPassword: boolean) => {
      this.view?.onDocumentPassword(hasPassword);
      this.markCrypted(hasPassword);
    });
  }

  private markCrypted(isCrypted: boolean): void {
    this.getApplication().getController('Viewport')?.header.setCrypted(isCrypted);
  }

  private addTab(): void {
    const { api } = this;
    // The check for an existing view makes a repeated 'app:face' harmless: the tab is added once.
    if (!api?.kwe_canHavePassword() || this.view) return;
    const hasSignatureLines = api.kwe_canAskForSignatures();
    const isSignatureSupport = api.kwe_canSign();
    const mode = { isPasswordSupport: true, canProtect: true, isSignatureSupport, hasSignatureLines };
    this.view = new ProtectionView({ mode });
    const textProtection = this.getApplication().getController('DocProtection');
    // Handed over before getPanel is called below, so the button is already in place when the
    // panel is fetched.
    if (textProtection) this.view.btnProtectForm = textProtection.button;
    const toolbar = this.getApplication().getController('Toolbar')?.toolbar;
    toolbar?.addTab(ProtectionView.tab, this.view.getPanel());
    // The view starts with the engine's present state, because the callback reports just later
    // changes.
    this.view.onDocumentPassword(api.kwe_hasPassword());
    this.view.SetDisabled(api.isViewMode);
  }

  /** Signs the document, or asks somebody else to: a line shows where. */
  private sign(isAsked: boolean): void {
    const { api } = this;
    if (!api) return;
    if (isAsked) askForSignature(api);
    else void signDocument(api);
  }

  private async changePassword(isRemoved: boolean): Promise<void> {
    await this.api?.kwe_changePassword(isRemoved);
    // Sent once the engine call has resolved, so whoever listens finds the change finished.
    NotificationCenter.trigger('edit:complete', this);
  }
}
