import { InputField, type InputFieldOptions } from '../component/fields/InputField.ts';
import { Window } from '../component/Window.ts';
import { html } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    TextInputDialog: typeof TextInputDialog;
  }
}

export interface TextInputDialogOptions {
  title?: string;
  label?: string;
  value?: string;
  width?: number;
  height?: number;
  inputConfig?: Pick<InputFieldOptions, 'allowBlank' | 'validation' | 'maxLength'>;
  /** A text that stands behind the field and can't be changed, and how many pixels it takes. */
  inputFixedConfig?: { fixedValue: string; fixedWidth: number };
  handler(result: string, value: string): void;
}

/** Asks for one line of text. */
export class TextInputDialog extends Window {
  readonly #field: InputField;

  constructor(options: TextInputDialogOptions) {
    const { title, label = '', value = '', width = 330, height, inputFixedConfig, inputConfig, handler } = options;
    const fixed =
      inputFixedConfig &&
      html`<span class="fixed-text" style="width: ${inputFixedConfig.fixedWidth}px">${inputFixedConfig.fixedValue}</span>`;
    super({
      cls: 'text-input-dlg',
      header: title !== undefined,
      ...(title !== undefined && { title }),
      width,
      ...(height !== undefined && { minheight: height }),
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields stacked">${label && html`<span>${label}</span>`}<div class="text-input-row"><div class="text-input"></div>${fixed}</div></div>`,
      handler: (result) => {
        if (result === 'ok' && this.#field.checkValidate() !== true) {
          this.#field._input.focus();
          return true;
        }
        handler(result, this.#field._input.value);
        return false;
      },
    });
    this.render();
    this.#field = new InputField({
      el: this.getChild('.text-input'),
      value,
      ariaLabel: label || title,
      ...inputConfig,
    });
  }

  override show(x?: number, y?: number): this {
    super.show(x, y);
    this.#field._input.select();
    return this;
  }

  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    return [this.#field, ...this.getFooterButtons()];
  }
}

Common.Views.TextInputDialog = TextInputDialog;
