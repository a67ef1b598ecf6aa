/*
 * Keeps one of three states and shows it in a native input. Clicks and calls from outside both end
 * in setValue, which stores the state, shows it and reports a real change. The state exists before
 * the input does, so a value can be set before render and appears with it.
 */
import { resolveElement } from '../../core/dom.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { getId, setHintAttributes } from '../BaseView.ts';
import { Field, type FieldOptions } from './Field.ts';

export type CheckState = 'checked' | 'unchecked' | 'indeterminate';
export type CheckValue = CheckState | boolean;

export interface CheckBoxOptions extends FieldOptions {
  labelText?: string | Markup;
  value?: CheckValue;
  ariaLabel?: string;
  tabindex?: number;
}

const stateOf = (value: CheckValue): CheckState =>
  typeof value === 'string' ? value : value ? 'checked' : 'unchecked';

/** A box to tick: "change" (field, new value, old value). */
export class CheckBox extends Field<CheckBoxOptions> {
  readonly id = getId();
  $chk!: HTMLInputElement;
  #value: CheckState;

  constructor(options: CheckBoxOptions = {}) {
    super(options);
    this.#value = stateOf(options.value ?? false);
    // A subclass must render by itself: here its own fields are not yet set.
    if (options.el && new.target === CheckBox) this.render();
  }

  render(parentEl?: HTMLElement | string): this {
    const parent = resolveElement(parentEl);
    if (parent) this.setElement(parent);
    if (this.rendered) return this;
    const { labelText, ariaLabel, tabindex = 0 } = this.options;
    this.cmpEl = element(
      html`<label class="checkbox"><input type="checkbox" id="${this.id}" tabindex="${tabindex}"><span>${labelText}</span></label>`,
    );
    this.el.replaceChildren(this.cmpEl);
    this.$chk = this.cmpEl.querySelector('input')!;
    // Must be true before showValue below, which otherwise does nothing.
    this.rendered = true;
    setHintAttributes(this.$chk, this.options);
    if (ariaLabel) this.$chk.setAttribute('aria-label', ariaLabel);
    // The browser clears the indeterminate mark on a click, so a user's click ends in checked or
    // unchecked.
    this.$chk.addEventListener('change', () => this.setValue(this.$chk.checked));
    this.showValue();
    if (this.disabled) this.setDisabled(true);
    return this;
  }

  private showValue(): void {
    if (!this.rendered) return;
    this.$chk.checked = this.#value === 'checked';
    // HTML has no attribute for this state; it can be set from script alone.
    this.$chk.indeterminate = this.#value === 'indeterminate';
  }

  setValue(value: CheckValue, suppressEvent = false): void {
    const old = this.#value;
    this.#value = stateOf(value);
    this.showValue();
    // Setting the same state again is silent: true on a checked box sends nothing.
    if (!suppressEvent && this.#value !== old) this.trigger('change', this, this.#value, old);
  }

  getValue(): CheckState {
    return this.#value;
  }

  isChecked(): boolean {
    return this.#value === 'checked';
  }

  setCaption(text: string): void {
    this.options.labelText = text;
    if (this.rendered) this.cmpEl.querySelector('span')!.textContent = text;
  }

  focus(): void {
    this.$chk?.focus({ preventScroll: true });
  }

  protected showDisabled(): void {
    this.$chk.disabled = this.disabled;
  }
}
