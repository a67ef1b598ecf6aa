/*
 * Draws one radio input with its label and keeps the last known choice in a flag of its own. A
 * choice by the user or through setValue goes to onChoice, which sends "radio:changed" to the
 * inputs of that name in the document. Each box that hears it compares its input with its flag and
 * triggers "change" only where they differ. Until the box is rendered, setValue touches the flag
 * alone, and render copies it to the input.
 */
import { notify, resolveElement } from '../../core/dom.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { getId, setHintAttributes } from '../BaseView.ts';
import { Field, type FieldOptions } from './Field.ts';

export interface RadioBoxOptions extends FieldOptions {
  labelText?: string | Markup;
  /** The boxes of one name exclude each other. */
  name?: string;
  /** What the option stands for. */
  value?: unknown;
  checked?: boolean;
  ariaLabel?: string;
}

/** One of several options: "change" (field, selected), also for the one that loses the choice. */
export class RadioBox extends Field<RadioBoxOptions> {
  readonly id = getId();
  $radio!: HTMLInputElement;
  #checked: boolean;

  constructor(options: RadioBoxOptions = {}) {
    super(options);
    this.#checked = Boolean(options.checked);
    // Fields of a subclass get their values only after this constructor returns, so a subclass is
    // not rendered from here.
    if (options.el && new.target === RadioBox) this.render();
  }

  render(parentEl?: HTMLElement | string): this {
    const parent = resolveElement(parentEl);
    if (parent) this.setElement(parent);
    if (this.rendered) return this;
    const { labelText, name = this.id, ariaLabel } = this.options;
    this.cmpEl = element(
      html`<label class="radiobox"><input type="radio" id="${this.id}" name="${name}"><span>${labelText}</span></label>`,
    );
    this.el.replaceChildren(this.cmpEl);
    this.$radio = this.cmpEl.querySelector('input')!;
    this.rendered = true;
    setHintAttributes(this.$radio, this.options);
    if (ariaLabel) this.$radio.setAttribute('aria-label', ariaLabel);
    this.$radio.checked = this.#checked;
    this.$radio.addEventListener('change', () => this.onChoice(false));
    this.$radio.addEventListener('radio:changed', (event) => this.readState((event as CustomEvent<boolean>).detail));
    if (this.disabled) this.setDisabled(true);
    return this;
  }

  /** The browser tells only the option that was chosen; the others of its name hear it from here. */
  private onChoice(suppressEvent: boolean): void {
    for (const box of document.querySelectorAll<HTMLInputElement>('input[type="radio"]')) {
      if (box.name === this.$radio.name) notify(box, 'radio:changed', suppressEvent, false);
    }
  }

  private readState(suppressEvent: boolean): void {
    const { checked } = this.$radio;
    // With A chosen and B clicked, A goes from true to false and B from false to true; both
    // report, while a third box of the name stays silent.
    if (checked === this.#checked) return;
    this.#checked = checked;
    if (!suppressEvent) this.trigger('change', this, checked);
  }

  setValue(checked: boolean, suppressEvent = false): void {
    if (!this.rendered) {
      this.#checked = Boolean(checked);
      return;
    }
    this.$radio.checked = Boolean(checked);
    // Setting `checked` from a script raises no "change" event in the browser, so the boxes of the
    // name are told here.
    this.onChoice(suppressEvent);
  }

  getValue(): boolean {
    return this.#checked;
  }

  focus(): void {
    this.$radio?.focus({ preventScroll: true });
  }

  protected showDisabled(): void {
    this.$radio.disabled = this.disabled;
  }
}
