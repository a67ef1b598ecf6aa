/*
 * Puts something behind a text input: a button, a button that reveals a password, or a fixed text.
 * The base field leaves a place for it through extraMarkup. InputFieldBtn puts an empty span there
 * and fills it with a Button once the base has rendered. Subclasses vary the button through
 * buttonOptions and its action through onButtonClick, and clicks go on to listeners as
 * button:click.
 */
import { html, type Markup } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';
import { Button, type ButtonOptions } from '../Button.ts';
import { InputField, type InputFieldOptions } from './InputField.ts';

export interface InputFieldBtnOptions extends InputFieldOptions {
  iconCls?: string;
  btnHint?: string;
}

const fieldTexts = texts('Common.UI.InputFieldBtn', { textSelectRange: 'Select the cells' });

/** A field with a button at its end: "button:click" (field, event). */
export class InputFieldBtn extends InputField {
  declare options: InputFieldBtnOptions;
  _button!: Button;

  constructor(options: InputFieldBtnOptions = {}) {
    super(options);
    // new.target is the class that was called with new, so a subclass puts off rendering to its
    // own constructor, when its own fields exist.
    if (new.target === InputFieldBtn) this.renderIntoOptions();
  }

  protected override extraMarkup(): Markup {
    return html`<span class="input-btn"></span>`;
  }

  protected buttonOptions(): ButtonOptions {
    const { iconCls = 'btn-select-range', btnHint: hint = fieldTexts.textSelectRange } = this.options;
    // Tab goes on to the next field: who uses keys types the cells.
    return { iconCls, hint, canFocused: iconCls !== 'btn-select-range' };
  }

  override render(parentEl?: HTMLElement | string): this {
    // A second render must not put another button into the span.
    if (this.rendered) return super.render(parentEl);
    super.render(parentEl);
    // The spread lets buttonOptions replace cls and canFocused, but not parentEl, which comes
    // after it.
    this._button = new Button({
      cls: 'btn-toolbar',
      canFocused: true,
      ...this.buttonOptions(),
      parentEl: this.cmpEl.querySelector<HTMLElement>('.input-btn'),
    });
    this._button.on('click', (_button: Button, event: Event) => this.onButtonClick(event));
    this._button.setDisabled(this.disabled);
    return this;
  }

  protected onButtonClick(event: Event): void {
    this.trigger('button:click', this, event);
  }

  override setDisabled(disabled: boolean): void {
    super.setDisabled(disabled);
    // Before render there is no button yet; render passes the state on when it has made one.
    this._button?.setDisabled(this.disabled);
  }
}

const passwordTexts = texts('Common.UI.InputFieldBtnPassword', {
  textHintShowPwd: 'Show password',
  textHintHidePwd: 'Hide password',
});

/** A password whose text the button shows and hides. */
export class InputFieldBtnPassword extends InputFieldBtn {
  constructor(options: InputFieldBtnOptions = {}) {
    // The type stands after the spread, so a caller's own type can't replace it.
    super({ ...options, type: 'password' });
    if (new.target === InputFieldBtnPassword) this.renderIntoOptions();
  }

  protected override buttonOptions(): ButtonOptions {
    return { iconCls: 'btn-eye', hint: passwordTexts.textHintShowPwd };
  }

  protected override onButtonClick(event: Event): void {
    // Tells what this click leads to: the input still hides its text here, so the text is shown
    // afterwards, and the icon and hint then offer to hide it.
    const isShown = this._input.type === 'password';
    this._input.type = isShown ? 'text' : 'password';
    this._button.changeIcon(
      isShown ? { curr: 'btn-eye', next: 'btn-eye-off' } : { curr: 'btn-eye-off', next: 'btn-eye' },
    );
    this._button.updateHint(isShown ? passwordTexts.textHintHidePwd : passwordTexts.textHintShowPwd);
    super.onButtonClick(event);
  }
}

export interface InputFieldFixedOptions extends InputFieldOptions {
  /** A text that stands after the input and can't be changed: a file's extension. */
  fixedValue?: string;
  /** Its width in pixels. */
  fixedWidth?: number;
}

export class InputFieldFixed extends InputField {
  declare options: InputFieldFixedOptions;

  constructor(options: InputFieldFixedOptions = {}) {
    super(options);
    if (new.target === InputFieldFixed) this.renderIntoOptions();
  }

  protected override extraMarkup(): Markup {
    const { fixedValue = '', fixedWidth } = this.options;
    // Without a width, or with 0, the style stays empty.
    const style = fixedWidth ? `width: ${fixedWidth}px` : '';
    return html`<span class="input-fixed" style="${style}">${fixedValue}</span>`;
  }
}
