/*
 * Asks for a new name of a sheet and passes it on only when it is valid. The caller decides
 * through isFree what is valid and gets the trimmed name through onChosen; the dialog itself
 * changes no sheet. The field is made after render, as its element comes from the template, while
 * the handler given to super reads the field only when a button is pressed.
 */
import { InputField } from '../../../../common/main/lib/component/fields/InputField.ts';
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

const t = texts('SSE.Views.RenameSheetDialog', {
  textTitle: 'Rename sheet',
  errorName: 'A sheet needs a name of its own, of up to 31 characters and without : \\ / ? * [ ]',
});

/**
 * Limits what can be typed into the field, and errorName tells the user the same number, so the
 * two have to change together.
 */
const longestName = 31;

/** Asks for the name of a sheet. */
export class RenameSheetDialog extends Window {
  readonly #field: InputField;

  constructor(name: string, isFree: (name: string) => boolean, onChosen: (name: string) => void) {
    super({
      title: t.textTitle,
      width: 300,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields stacked"><span class="sheet-name"></span></div>`,
      handler: (result) => {
        // Cancelling leaves without a call of onChosen.
        if (result !== 'ok') return false;
        // The dialog stays until the name is right.
        if (this.#field.checkValidate() !== true) return true;
        // The check saw the trimmed text, so the same has to go out; otherwise " Sales " would be
        // checked as "Sales" and passed on with its spaces.
        onChosen(this.#field._input.value.trim());
        return false;
      },
    });
    this.render();
    this.#field = new InputField({
      el: this.getChild('.sheet-name'),
      ariaLabel: t.textTitle,
      maxLength: longestName,
      allowBlank: false,
      blankError: t.errorName,
      // Gives true or the text of the error, which is why the handler compares the result with
      // true and doesn't just test whether it is truthy.
      validation: (value: string) => isFree(value.trim()) || t.errorName,
    });
    this.#field.setValue(name);
    this.#field._input.autocomplete = 'off';
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  /**
   * The field comes first, then the buttons of the footer.
   */
  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    return [this.#field, ...this.getFooterButtons()];
  }
}
