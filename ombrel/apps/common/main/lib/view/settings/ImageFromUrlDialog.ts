/*
 * Shows a small window with one address field and reports the outcome to the caller's `handler`.
 * `readPictureAddress` serves twice: as the field's check, which holds the window open on "ok",
 * and as the source of the address that is handed over.
 */
import { InputField } from '../../component/fields/InputField.ts';
import { html } from '../../core/markup.ts';
import { Common } from '../../core/namespaces.ts';
import { texts } from '../../util/Locale.ts';
import { PlacedWindow } from '../PlacedWindow.ts';
import { readPictureAddress } from './readPictureAddress.ts';

declare module '../../core/namespaces.ts' {
  interface CommonViews {
    ImageFromUrlDialog: typeof ImageFromUrlDialog;
  }
}

const t = texts('Common.Views.ImageFromUrlDialog', {
  textTitle: 'Picture from an address',
  textUrl: 'Address of the picture',
  txtNotUrl: 'This is no address on the web.',
});

export interface AddressOptions {
  /** What the address leads to, where it is no picture. */
  title?: string;
  label?: string;
  /**
   * Called for "ok" and for other results alike, so `result` has to be looked at first: after a
   * cancel, `address` may be empty or hold what was typed.
   */
  handler(result: string, address: string): void;
}

/** Asks for the address of a picture or of another file. `handler` gets "ok" with the address, or another result. */
export class ImageFromUrlDialog extends PlacedWindow {
  readonly #field: InputField;

  /**
   * The order matters: `super` takes the template, `render` comes next, and then `.address` is
   * looked up for the field. The button handler may use `#field` because it runs later.
   */
  constructor({ handler, title = t.textTitle, label = t.textUrl }: AddressOptions) {
    super({
      title,
      width: 340,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields stacked"><label><span>${label}</span><span class="address"></span></label></div>`,
      handler: (result) => {
        // The dialog stays until the address is right.
        if (result === 'ok' && this.#field.checkValidate() !== true) return true;
        handler(result, readPictureAddress(this.#field._input.value) ?? '');
        return false;
      },
    });
    this.render();
    this.#field = new InputField({
      el: this.getChild('.address'),
      ariaLabel: label,
      allowBlank: false,
      blankError: t.txtNotUrl,
      // Answers true or the message to show, hence the strict comparison with true in the handler.
      validation: (value: string) => readPictureAddress(value) !== null || t.txtNotUrl,
    });
    Object.assign(this.#field._input, { inputMode: 'url', autocomplete: 'off' });
  }

  override getFocusedComponents(): ReturnType<PlacedWindow['getFocusedComponents']> {
    return [this.#field, ...this.getFooterButtons()];
  }
}

Common.Views.ImageFromUrlDialog = ImageFromUrlDialog;
