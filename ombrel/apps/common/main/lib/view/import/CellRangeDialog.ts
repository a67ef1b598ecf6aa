/*
 * Shows a small window whose field follows the selection on the sheet until it closes. After
 * show(), the caller passes the engine, the first range and the type to setSettings(), which
 * starts listening to the selection and to keys on the whole page; close() ends both. OK reaches
 * the caller's handler only if the engine accepts the range, and the caller then fetches the text
 * with getSettings().
 */
import { InputField } from '../../component/fields/InputField.ts';
import { consume } from '../../component/keys.ts';
import { Window } from '../../component/Window.ts';
import { html } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';

const t = texts('SSE.Views.CellRangeDialog', {
  textTitle: 'Choose cells',
  textHint: 'Select them on the sheet',
  errorRange: 'These are no cells',
});

/** What the dialogs for cells ask of the engine. */
export interface CellsApi {
  kwe_registerCallback(name: string, handler: () => void): void;
  kwe_unregisterCallback(name: string, handler: () => void): void;
  kwe_checkDataRange(type: number, text: string): number;
  /** The selected cells as formulas name them. */
  kwe_getSelectedName(): string;
}

export interface CellRangeSettings {
  api: CellsApi;
  range: string;
  /** A `c_oKweSelectionDialogType`. */
  type: number;
}

/** Takes the cells that are selected on the sheet while it is open. */
export class CellRangeDialog extends Window {
  private readonly input: InputField;
  private settings: CellRangeSettings | null = null;
  /**
   * An arrow function kept in a field, so that setSettings() and close() hand the engine the same
   * function.
   */
  private readonly follow = (): void => this.input.setValue(this.settings?.api.kwe_getSelectedName() ?? '');
  /** Keys go on choosing cells on the sheet. There, Enter takes them too, and who types means the dialog's text. */
  private readonly onKey = (event: KeyboardEvent): void => {
    const { key, ctrlKey, metaKey, altKey } = event;
    // Keys pressed within the dialog are left to its own controls.
    if (this.$window?.contains(event.target as Node)) return;
    if (key === 'Enter') {
      consume(event);
      // Names of special keys, such as "ArrowLeft", are longer than one character and stay with
      // the sheet. For a plain letter the field gets the focus during keydown, so the letter
      // itself lands in it.
      this.onPrimary();
    } else if (key.length === 1 && !ctrlKey && !metaKey && !altKey) this.input._input.focus();
  };

  constructor({ handler }: { handler(dialog: CellRangeDialog, result: string): void }) {
    super({
      title: t.textTitle,
      width: 280,
      modal: false,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields stacked"><label><span>${t.textHint}</span><span class="cell-range"></span></label></div>`,
      handler: (result) => {
        // Returns before the caller's handler is called, so the caller never hears "ok" for cells
        // that failed the check.
        if (result === 'ok' && this.input.checkValidate() !== true) return true;
        handler(this, result);
        return false;
      },
    });
    this.render();
    this.input = new InputField({
      el: this.getChild('.cell-range'),
      ariaLabel: t.textHint,
      validation: (text) =>
        !this.settings || this.settings.api.kwe_checkDataRange(this.settings.type, text) === 0 || t.errorRange,
    });
  }

  setSettings(settings: CellRangeSettings): void {
    // Set first, because the check of the field and follow() both read it.
    this.settings = settings;
    this.input.setValue(settings.range);
    settings.api.kwe_registerCallback('kwe_onSelectionChanged', this.follow);
    document.addEventListener('keydown', this.onKey, true);
  }

  getSettings(): string {
    return this.input._input.value;
  }

  override close(suppressevent?: unknown): void {
    this.settings?.api.kwe_unregisterCallback('kwe_onSelectionChanged', this.follow);
    // The last argument has to match the one in setSettings(): a capturing listener is not removed
    // without it.
    document.removeEventListener('keydown', this.onKey, true);
    super.close(suppressevent);
  }
}
