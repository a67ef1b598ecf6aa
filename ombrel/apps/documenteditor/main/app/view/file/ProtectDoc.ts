/*
 * Shows whether the file has a password and who signed it, and turns clicks into events; it
 * changes neither itself. setApi ties the page to the engine, whose callbacks redraw one half
 * each, and show redraws both. Both halves read the engine and the stored mode afresh on every
 * redraw, so nothing about the document is cached here. updateSignatures sums the signatures up as
 * a state, which templateSignature turns into markup.
 */
import { BaseView } from '../../../../../common/main/lib/component/BaseView.ts';
import { Button } from '../../../../../common/main/lib/component/Button.ts';
import type { FileMode } from '../../../../../common/main/lib/controller/frameParts.ts';
import type { FrameApi } from '../../../../../common/main/lib/core/engine.ts';
import { element, html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../../common/main/lib/util/Locale.ts';
import { dateToString } from '../../../../../common/main/lib/util/readDate.ts';

const t = texts('DE.Views.FileMenuPanels.ProtectDoc', {
  strProtect: 'Protect the document',
  strEncrypt: 'Password',
  txtNoPassword: 'Whoever has the file can open it.',
  txtHasPassword: 'The file opens with its password alone.',
  btnAdd: 'Encrypt with a password',
  btnChange: 'Change the password',
  btnDelete: 'Remove the password',
  strSignature: 'Signatures',
  txtUnsigned: 'The document is not signed.',
  txtSigned: 'The document is signed. Saving changes removes the signatures.',
  txtSignedInvalid:
    'The document has signatures that are not valid, or could not be checked. Saving changes removes them.',
  txtPdfSigned: 'The document is signed.',
  txtPdfSignedInvalid: 'The document has signatures that are not valid, or could not be checked.',
  txtRequestedSignatures: 'The document asks for signatures.',
  txtNotChecked: 'not checked',
  txtNotValid: 'not valid',
  btnSign: 'Sign the document',
  txtSigner: 'Name not given',
});

interface SignatureState {
  tipText: string;
  hasSigned: boolean;
  hasRequested: boolean;
}

/** The password of the file and its signatures: "protect:password" (whether it is removed) and "protect:signature". */
export class ProtectDoc extends BaseView {
  api: FrameApi | null = null;
  private mode: FileMode = {};
  private readonly buttons: Readonly<Record<'add' | 'change' | 'delete', Button>>;

  private readonly btnSign: Button;

  constructor() {
    super({ alias: 'ProtectDoc' });
    this.setElement(
      element(html`<div class="protect-page"><h2>${t.strProtect}</h2>
        <section class="protect-password"><h3>${t.strEncrypt}</h3><p class="password-state"></p><div class="password-buttons"></div></section>
        <section><h3>${t.strSignature}</h3><div class="signature-state"></div><div class="sign-button"></div></section>
      </div>`),
    );
    // Adding and changing fire the same event with false, so a listener can't tell them apart;
    // only removal sends true.
    const button = (caption: string, isRemoval: boolean): Button => {
      const made = new Button({
        parentEl: this.find('.password-buttons'),
        cls: 'btn-text-default',
        caption,
        canFocused: true,
      });
      made.on('click', () => this.fireEvent('protect:password', [isRemoval]));
      return made;
    };
    this.buttons = {
      add: button(t.btnAdd, false),
      change: button(t.btnChange, false),
      delete: button(t.btnDelete, true),
    };
    this.btnSign = new Button({
      parentEl: this.find('.sign-button'),
      cls: 'btn-text-default',
      caption: t.btnSign,
      canFocused: true,
    });
    this.btnSign.on('click', () => this.fireEvent('protect:signature', ['invisible']));
  }

  setApi(api: FrameApi): void {
    this.api = api;
    api.kwe_registerCallback('kwe_onDocumentPassword', () => this.updatePassword());
    api.kwe_registerCallback('kwe_onUpdateSignatures', () => this.updateSignatures());
  }
  /**
   * Only stores the mode. The buttons follow it at the next show or engine callback, so set it
   * before the page is shown.
   */
  setMode(mode: FileMode): void {
    this.mode = mode;
  }

  override show(): this {
    super.show();
    this.updatePassword();
    this.updateSignatures();
    return this;
  }

  private updatePassword(): void {
    const { api, buttons } = this;
    const hasPassword = api?.kwe_hasPassword() ?? false;
    // Without an engine the negation gives true, so the whole section stays hidden until setApi
    // has run and the page is redrawn.
    this.find('.protect-password')!.hidden = !api?.kwe_canHavePassword();
    this.find('.password-state')!.textContent = hasPassword ? t.txtHasPassword : t.txtNoPassword;
    const isOff = !this.mode.isEdit || Boolean(api?.isViewMode);
    for (const [name, button] of Object.entries(buttons)) {
      // Without a password only "add" passes: true !== false. With one, "add" gives true !== true
      // and hides, while "change" and "delete" give false !== true and show.
      button.setVisible((name === 'add') !== hasPassword);
      button.setDisabled(isOff);
    }
  }

  private templateSignature({ tipText, hasSigned, hasRequested }: SignatureState): Markup {
    const signatures = this.api?.kwe_getSignatures() ?? [];
    const list = signatures.map((signature) => {
      // A validity of 0 yields false, which the filter below drops, leaving the date alone. A
      // negative one adds "not checked", a positive one "not valid".
      const note = [
        dateToString(signature.kwe_getDate(), this.mode.lang),
        signature.kwe_getValid() !== 0 && (signature.kwe_getValid() < 0 ? t.txtNotChecked : t.txtNotValid),
      ];
      return html`<li><b>${signature.kwe_getSigner() || t.txtSigner}</b> ${note.filter(Boolean).join(', ')}</li>`;
    });
    // Splits at the separator that updateSignatures joins with, so the two must stay alike. Each
    // piece becomes a paragraph of its own.
    const lines = hasSigned || hasRequested ? tipText.split('<br><br>') : [t.txtUnsigned];
    return html`<div>${lines.map((line) => html`<p>${line}</p>`)}<ul>${list}</ul></div>`;
  }

  updateSignatures(): void {
    const { api } = this;
    this.btnSign.setVisible(api?.kwe_canSign() ?? false);
    this.btnSign.setDisabled(!this.mode.isEdit || Boolean(api?.isViewMode));
    // An engine that lacks this method counts as one that asks for no signatures.
    const hasRequested = (api?.kwe_getRequestSignatures?.() ?? []).length > 0;
    const signatures = api?.kwe_getSignatures() ?? [];
    // Signatures that could not be checked count here too, as their value is below 0. One such
    // signature among several is enough to change the text for all.
    const hasInvalid = signatures.some((signature) => signature.kwe_getValid() !== 0);
    // What saving does to those of PDF files depends on what is changed.
    const isPdf = api?.isPdfEditor?.() === true;
    const [valid, invalid] = isPdf ? [t.txtPdfSigned, t.txtPdfSignedInvalid] : [t.txtSigned, t.txtSignedInvalid];
    const signed = hasInvalid ? invalid : signatures.length > 0 ? valid : '';
    // The filter drops the empty text of an unsigned document, so a request alone gives one
    // paragraph. A request with two valid signatures gives two: the request, then the signed text.
    const tipText = hasRequested ? [t.txtRequestedSignatures, signed].filter(Boolean).join('<br><br>') : signed;
    const state = { tipText, hasSigned: signatures.length > 0, hasRequested };
    // Replaces the former content whole, so repeated callbacks don't pile up lists.
    this.find('.signature-state')!.replaceChildren(element(this.templateSignature(state)));
  }
}
