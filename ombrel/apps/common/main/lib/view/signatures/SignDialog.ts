/*
 * Shows a dialog that picks a certificate and signs the document with it. Certificates arrive
 * through engine callbacks, first the default one and later those that people select, and each
 * answer decides whether the button for signing can be used. For a visible signature the dialog
 * also asks for a name and a font and keeps a preview of them up to date. On "ok" the dialog stays
 * open and locked until the engine has answered, and closes only if that succeeded.
 */
import type { CertificateInfo } from '#pravik/common/base/viewerPage.ts';
import { CSignatureDrawer } from '#pravik/common/shapes/create/CSignatureDrawer.ts';
import { Button } from '../../component/Button.ts';
import { ComboBox } from '../../component/fields/ComboBox.ts';
import { ComboBoxFonts } from '../../component/fields/ComboBoxFonts.ts';
import { InputField } from '../../component/fields/InputField.ts';
import { Window } from '../../component/Window.ts';
import type { FrameApi } from '../../core/engine.ts';
import { localStorage } from '../../core/localStorage.ts';
import { element, html } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { Common } from '../../core/namespaces.ts';
import { texts } from '../../util/Locale.ts';
import { strings } from '../../util/strings.ts';

/**
 * Makes the assignment at the end of the module known to the type of `Common.Views`.
 */
declare module '../../core/namespaces.ts' {
  interface CommonViews {
    SignDialog: typeof SignDialog;
  }
}

const t = texts('Common.Views.SignDialog', {
  textTitle: 'Sign the document',
  textPurpose: 'Why you sign',
  textName: 'Your name on the line',
  textFont: 'Font',
  textSize: 'Font size',
  textBold: 'Bold',
  textItalic: 'Italic',
  textCertificate: 'Certificate',
  textValid: 'Valid from %1 to %2',
  textSelect: 'Choose your certificate…',
  textChange: 'Choose another…',
  textHint: 'The document is saved and signed as it is now. Whoever opens it sees whether it has changed since.',
  textSign: 'Sign',
});

/**
 * Both events bring the same kind of answer, so one handler serves them, and they are registered
 * and removed together.
 */
const events = ['on_signature_defaultcertificate_ret', 'on_signature_selectsertificate_ret'] as const;
const sizes = [8, 9, 10, 11, 12, 14, 16, 18, 20, 24, 28, 36, 48];
/**
 * Takes "12", "12,5", "+.5" and "12."; refuses "-3", "1e2" and an empty text.
 */
const decimal = /^\+?(\d+[.,]?\d*|[.,]\d+)$/;
const previewId = 'signature-preview-img';

/** Signs the document with a certificate: "visible" on the line that is selected, where the person's name will stand. */
export class SignDialog extends Window {
  readonly #api: FrameApi;
  readonly #purpose: InputField;
  readonly #change: Button;
  /**
   * Stays null for an invisible signature, as does `signObject`; `#sign` then sends the purpose
   * alone.
   */
  #name: InputField | null = null;
  certificateId = '';
  /**
   * The controls for the font change this object in place, and `#draw` reads it anew each time.
   */
  font = { name: 'Times New Roman', size: 24, bold: false, italic: true };
  signObject: CSignatureDrawer | null = null;

  constructor(api: FrameApi, signType: 'visible' | 'invisible' = 'invisible') {
    const isVisible = signType === 'visible';
    // Uses the parameter, since `this` may not be touched before `super` has run.
    const instructions = isVisible && api.kwe_getSignatureLine()?.instructions;
    super({
      title: t.textTitle,
      cls: 'sign-dialog',
      width: 360,
      buttons: [{ value: 'ok', caption: t.textSign, primary: true }, 'cancel'],
      tpl: html`<div class="dialog-fields stacked">
        ${instructions && html`<p>${instructions}</p>`}
        ${
          isVisible &&
          html`<label><span>${t.textName}</span><span class="sign-name"></span></label>
        <div class="sign-font"><span class="font-name"></span><span class="font-size"></span><span class="font-look"></span></div>
        <div id="${previewId}"></div>`
        }
        <label><span>${t.textPurpose}</span><span class="sign-purpose"></span></label>
        <section class="sign-certificate" aria-label="${t.textCertificate}"><div class="certificate" aria-live="polite"></div><span class="sign-change"></span></section>
        <small>${t.textHint}</small>
      </div>`,
      handler: (result) => {
        if (result !== 'ok') return false;
        // Signing goes on after the handler has returned; `#sign` itself closes the dialog when it
        // is done.
        void this.#sign();
        return true;
      },
    });
    this.#api = api;
    // The fields below look up their places in the rendered template, so this must come before
    // them.
    this.render();
    this.#purpose = new InputField({ el: this.#place('sign-purpose'), ariaLabel: t.textPurpose, allowBlank: true });
    this.#change = new Button({
      cls: 'btn-text-default',
      caption: t.textSelect,
      canFocused: true,
      parentEl: this.#place('sign-change'),
    });
    this.#change.on('click', () => api.kwe_SelectCertificate());
    if (isVisible) this.#askForName();
    // Comes last because an answer about the certificate uses `#change`, which must exist by then.
    this.afterRender();
  }

  #place(name: string): HTMLElement {
    return this.getChild(`.${name}`)!;
  }

  #askForName(): void {
    const { font } = this;
    // Without a selected line, or without a signer on it, the name begins empty.
    const { signer = '' } = this.#api.kwe_getSignatureLine() ?? {};
    this.#name = new InputField({ el: this.#place('sign-name'), ariaLabel: t.textName, allowBlank: true });
    this.#name.setValue(signer);
    this.#name._input.addEventListener('input', () => this.#draw());
    const fonts = new ComboBoxFonts({ el: this.#place('font-name'), ariaLabel: t.textFont, recent: 0 });
    fonts.fillFonts(this.#api.kwe_getFontNames().map((name) => ({ attributes: { name } })));
    fonts.setValue(font.name);
    fonts.on('selected', (_combo: ComboBox, { name }: { name: string }) => {
      font.name = name;
      this.#draw();
    });
    const data = sizes.map((value) => ({ value, displayValue: String(value) }));
    const size = new ComboBox({ el: this.#place('font-size'), ariaLabel: t.textSize, data });
    size.setValue(font.size);
    size.on('changed:before', (combo: ComboBox, record: { value: unknown }, event: Event) =>
      this.onFontSizeChanged(true, combo, record, event),
    );
    const onSize = (combo: ComboBox, record: { value: unknown }, event: Event): void =>
      this.onFontSizeChanged(false, combo, record, event);
    // A size picked from the list and one typed by hand take the same path.
    size.on({ selected: onSize, 'changed:after': onSize });
    const looks = [
      ['bold', t.textBold, 'btn-bold'],
      ['italic', t.textItalic, 'btn-italic'],
    ] as const;
    for (const [look, hint, icon] of looks) {
      const button = new Button({
        ...{ cls: 'btn-toolbar', iconCls: `toolbar__icon ${icon}`, hint, ariaLabel: hint },
        ...{ enableToggle: true, pressed: font[look], canFocused: true, parentEl: this.#place('font-look') },
      });
      button.on('click', () => {
        font[look] = button.pressed;
        this.#draw();
      });
    }
    // The drawer gets the id of the preview element, which the template contains for visible
    // signatures only.
    this.signObject = new CSignatureDrawer(previewId, this.#api);
    this.#draw();
  }

  #draw(): void {
    const { name, size, italic, bold } = this.font;
    void this.signObject?.setText(this.#name!._input.value, name, size, italic, bold);
  }

  /** Before a typed size counts, and once it does. */
  onFontSizeChanged(isBefore: boolean, combo: ComboBox, { value }: { value: unknown }, event: Event): void {
    const { font } = this;
    if (isBefore) {
      // A text that is no number is replaced by the last good size, and the event is stopped so
      // that it does not count.
      if (decimal.test(String(value).trim())) return;
      combo.setRawValue(String(font.size));
      event.preventDefault();
      return;
    }
    // The upper limit depends on the prefix of the storage keys; without a filter it is 300.
    const most = localStorage.getKeysFilter()?.startsWith('sse-') ? 409 : 300;
    const typed = strings.parseFloat(String(value));
    // Keeps the size between 1 and the limit, in steps of a half that mostly go up: 12.3 gives
    // floor(25.4) / 2 = 12.5, and 12.7 gives floor(26.2) / 2 = 13, while 12.05 gives floor(24.9) /
    // 2 = 12.
    font.size = typed > most ? most : typed < 1 ? 1 : Math.floor((typed + 0.4) * 2) / 2;
    combo.setRawValue(String(font.size));
    this.#draw();
  }

  afterRender(): void {
    for (const event of events) this.#api.kwe_registerCallback(event, this.onCertificateChanged);
    this.#api.kwe_GetDefaultCertificate();
  }

  override close(suppressevent?: unknown): void {
    // Removal needs the very function that was registered; `onCertificateChanged` is an arrow
    // function in a field, so it is the same one both times.
    for (const event of events) this.#api.kwe_unregisterCallback(event, this.onCertificateChanged);
    super.close(suppressevent);
    this.signObject?.destroy();
    NotificationCenter.trigger('edit:complete', this);
  }

  /** Shows a certificate; none has an id that is empty, or below 0. */
  onCertificateChanged = ({ id, name, date }: CertificateInfo): void => {
    this.certificateId = id;
    // "" and "-1" mean none, "0" is a certificate. An id that is no number gives NaN, which is not
    // below 0, and so counts as chosen.
    const isChosen = typeof id === 'string' && id !== '' && !(Number(id) < 0);
    // "1 May - 2 June" gives the two ends; a date that is no string leaves both empty.
    const [from = '', to = ''] = typeof date === 'string' ? date.split(' - ') : [];
    const box = this.#place('certificate');
    // Functions as replacements keep a "$" in the dates from being read as a pattern.
    const dates = t.textValid.replace('%1', () => from).replace('%2', () => to);
    box.replaceChildren(element(html`<p><b>${name}</b><br>${dates}</p>`));
    box.hidden = !isChosen;
    this.#change.setCaption(isChosen ? t.textChange : t.textSelect);
    // The first footer button is the one for signing, so the order of `buttons` in the constructor
    // matters here.
    this.getFooterButtons()[0]!.setDisabled(!isChosen);
  };

  async #sign(): Promise<void> {
    const purpose = this.#purpose._input.value;
    const name = this.#name?._input.value.trim();
    // Locked while the engine works; the `finally` unlocks it after a failure too, so that people
    // can try again.
    this.setLocked(true);
    try {
      // A name of nothing but spaces counts as none, and no picture is made for it.
      const picture = name ? await this.signObject!.toPicture() : undefined;
      // Name and picture go together or not at all: spreading an empty or missing value adds no
      // keys.
      const words = { purpose, ...(name && picture && { name, picture }) };
      if (await this.#api.kwe_Sign(this.certificateId, words)) this.close();
    } finally {
      this.setLocked(false);
    }
  }
}

Common.Views.SignDialog = SignDialog;
