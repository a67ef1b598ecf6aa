/*
 * Restricts an input that already stands in the page to the characters of a mask and to a greatest
 * length. Unwanted keys are stopped at keypress, and the input event filters whatever got past
 * that. Listeners get "change" during editing and "changed" when the input loses the focus.
 */
import { resolveElement, selectOnFirstPress } from '../../core/dom.ts';
import { BaseView, type ControlOptions } from '../BaseView.ts';
import { consume, Keys } from '../keys.ts';
import { matches } from './InputField.ts';

export interface MaskedFieldOptions extends ControlOptions {
  el: HTMLInputElement | string;
  maskExp?: RegExp;
  maxLength?: number;
}

/** An input of the page that takes only the characters of its mask. */
export class MaskedField extends BaseView<MaskedFieldOptions> {
  /**
   * The empty expression matches everything, so without a mask only the length is limited.
   */
  static override readonly options = { maskExp: /(?:)/, maxLength: 999 };

  readonly input: HTMLInputElement;

  constructor(options: MaskedFieldOptions) {
    super(options);
    const { maskExp, maxLength } = this.options;
    const input = (this.input = resolveElement(options.el) as HTMLInputElement);
    input.classList.add('user-select', 'form-control');
    selectOnFirstPress(input);
    input.addEventListener('keypress', (event) => {
      if (event.ctrlKey || matches(maskExp!, event.key)) return;
      if (event.keyCode === Keys.RETURN) this.trigger('changed', this, input.value);
      consume(event);
    });
    input.addEventListener('input', () => {
      // What is pasted, and the keys of phones, come past the mask.
      const taken = Array.from(input.value).filter((character) => matches(maskExp!, character));
      const value = taken.slice(0, maxLength).join('');
      // Assigning a value can move the caret, so it is done only when something was taken out.
      if (value !== input.value) input.value = value;
      this.trigger('change', this, value);
    });
    input.addEventListener('blur', () => this.trigger('changed', this, input.value));
  }

  render(): this {
    return this;
  }

  setValue(value: string): void {
    const { maskExp, maxLength } = this.options;
    // A value that is too long is ignored, not cut: with maxLength 3, setting "1234" changes
    // nothing, while typing it leaves "123".
    if (matches(maskExp!, value) && value.length <= maxLength!) this.input.value = value;
  }

  getValue(): string {
    return this.input.value;
  }
}
