/*
 * Draws a text input or textarea with an error badge, and keeps the committed value apart from the
 * text being typed. Typing only announces 'changing'; the browser's change event commits the text,
 * unless a listener of 'changed:before' cancels it. Validation can run at either moment and
 * reports through the badge, its tooltip and the ARIA attributes. A value or disabled state set
 * before rendering is kept on the field and applied once the elements exist.
 */
import { resolveElement } from '../../core/dom.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { Tooltip } from '../../core/Tooltip.ts';
import { texts } from '../../util/Locale.ts';
import { getId, setHintAttributes } from '../BaseView.ts';
import { consume, Keys } from '../keys.ts';
import type { ChangeMarks } from './ComboBox.ts';
import { Field, type FieldOptions } from './Field.ts';

const fieldTexts = texts('Common.UI.InputField', { txtEmpty: 'This field is required' });

/**
 * Called with the field as this. Any answer but true counts as an error, either one message or a
 * list of them.
 */
export type Validation = (this: InputField, value: string) => true | string | string[];

export interface InputFieldOptions extends FieldOptions {
  id?: string;
  cls?: string;
  style?: string;
  type?: string;
  /** So many lines are seen of a text that has some. */
  rows?: number;
  name?: string;
  placeHolder?: string;
  ariaLabel?: string;
  spellcheck?: boolean;
  maxLength?: number;
  template?: (field: InputField) => Markup;
  value?: string;
  /** Answers true for a value that is valid, else what is wrong with it. */
  validation?: Validation;
  allowBlank?: boolean;
  blankError?: string;
  /** Validates each value once it is committed. */
  validateOnBlur?: boolean;
  /** Validates the text while it is typed. */
  validateOnChange?: boolean;
  /** Typing takes a shown error away. */
  hideErrorOnInput?: boolean;
  /** What each typed character must match. */
  maskExp?: RegExp;
  editable?: boolean;
  tabindex?: number;
}

/** Errors inside a dialog stand above it. */
const aboveWindow = 10;

/**
 * A window with a z-index of 1000 gives 1010; outside a window the answer is undefined and no
 * level is asked for.
 */
export function windowLevel(inner: Element): number | undefined {
  const level = inner.closest('.kwe-window');
  return level ? Number.parseInt(getComputedStyle(level).zIndex, 10) + aboveWindow : undefined;
}

export class InputField extends Field<InputFieldOptions> {
  readonly id: string;
  value: string;
  /**
   * Unset until render has run, which is why setValue checks rendered and focus uses optional
   * access.
   */
  _input!: HTMLInputElement;

  constructor(options: InputFieldOptions = {}) {
    super(options);
    this.id = options.id ?? getId();
    this.value = options.value ?? '';
    // A derived class renders from its own constructor instead: its fields are set only after this
    // one returns, and the markup may need them.
    if (new.target === InputField) this.renderIntoOptions();
  }

  get txtEmpty(): string {
    return fieldTexts.txtEmpty;
  }

  /** Renders at once when the options say where. The constructor of each derived class ends with this. */
  protected renderIntoOptions(): void {
    if (this.options.el) this.render();
  }

  /** What stands beside the input, in the field's frame. */
  protected extraMarkup(): Markup | null {
    return null;
  }

  /**
   * A template replaces all of this, so it must bring an input or textarea and an element with the
   * class input-error, which render and badge look up. Whether a textarea is used is settled here,
   * by the rows option or by the value at the time of drawing.
   */
  protected markup(): Markup {
    const { options, id } = this;
    if (options.template) return options.template(this);
    const { cls = '', style = '', type = 'text', name, placeHolder = '', maxLength, tabindex = 0 } = options;
    // A single line would drop the breaks of a text that has some.
    const { rows = this.value.includes('\n') ? 2 : undefined } = options;
    // Compared with undefined so that a limit of 0 is written too.
    const limit = maxLength !== undefined && html` maxlength="${maxLength}"`;
    const label = options.ariaLabel && html` aria-label="${options.ariaLabel}"`;
    const readonly = options.editable === false && html` readonly`;
    const named = name && html` name="${name}"`;
    const shared = html`id="${id}" class="form-control" autocomplete="off" spellcheck="${String(Boolean(options.spellcheck))}" placeholder="${placeHolder}" tabindex="${tabindex}"${limit}${label}${readonly}${named}`;
    return html`<div class="input-field ${cls}" style="${style}">
      ${rows ? html`<textarea rows="${rows}" ${shared}></textarea>` : html`<input type="${type}" ${shared}>`}
      ${this.extraMarkup()}<span class="input-error" role="img"></span>
    </div>`;
  }

  render(parentEl?: HTMLElement | string): this {
    const parent = resolveElement(parentEl);
    if (parent) this.setElement(parent);
    // A further call may set another element, but neither draws again nor adds the listeners
    // twice.
    if (this.rendered) return this;
    this.cmpEl = element(this.markup());
    this.el.replaceChildren(this.cmpEl);
    this._input = this.cmpEl.querySelector<HTMLInputElement>('input, textarea')!;
    // Must be set before setValue and setDisabled are called below, as both leave the elements
    // alone until then.
    this.rendered = true;
    const { _input } = this;
    setHintAttributes(_input, this.options);
    _input.addEventListener('keypress', (event) => this.onKeyPress(event));
    _input.addEventListener('input', (event) => this.onInput(event));
    _input.addEventListener('change', (event) => this._doChange(event));
    this.badge.addEventListener('click', () => Tooltip.of(this.badge)?.showUntilPress());
    this.setValue(this.value);
    if (this.disabled) this.setDisabled(true);
    return this;
  }

  /**
   * The value stays as it was while typing, so the text is validated straight from the input.
   */
  protected onInput(event: Event): void {
    this.trigger('changing', this, this._input.value, event);
    if (this.options.validateOnChange) this.validate(this._input.value);
  }

  /**
   * A listener of 'keypress:before' can prevent the key, which also skips the mask and
   * 'keypress:after'. Otherwise, with a mask of /[0-9]/, "7" passes and "a" is consumed; Enter and
   * keys pressed with Ctrl are not checked.
   */
  onKeyPress(event: KeyboardEvent): void {
    this.trigger('keypress:before', this, event);
    if (event.defaultPrevented) return;
    const { maskExp } = this.options;
    const isFree = event.ctrlKey || event.keyCode === Keys.RETURN;
    if (maskExp?.source && !isFree && !matches(maskExp, event.key)) consume(event);
    this.trigger('keypress:after', this, event);
  }

  _doChange(event: Event, extra: ChangeMarks = {}): void {
    if (extra.synthetic) return;
    const text = this._input.value;
    const old = this.value;
    const change = new Event('change', { cancelable: true });
    this.trigger('changed:before', this, text, old, change);
    // A cancelled change keeps the old value, while the input goes on showing the typed text.
    if (change.defaultPrevented) return;
    // Set before validating, because checkValidate reads the value from the field.
    this.value = text;
    if (this.options.validateOnBlur) this.checkValidate();
    this.trigger('changed:after', this, text, old, event);
  }

  /** True, or the list of what is wrong with the value. */
  checkValidate(): true | string[] {
    return this.validate(this.value);
  }

  /**
   * A blank value is an error unless allowBlank is set, and the validation function is asked about
   * it as well. If both complain with the same message, it is listed once: "Required" together
   * with "Required" and "Too short" gives two messages.
   */
  private validate(value: string): true | string[] {
    const { allowBlank, blankError = this.txtEmpty, validation } = this.options;
    const errors = !allowBlank && value === '' ? [blankError] : [];
    const answer = validation?.call(this, value) ?? true;
    if (answer !== true) errors.push(...[answer].flat().filter((error) => !errors.includes(error)));
    if (errors.length === 0) {
      this.cmpEl.classList.remove('error');
      this._input.removeAttribute('aria-invalid');
      return true;
    }
    // While an error is already showing, only its text is replaced. Validating on each letter
    // would otherwise create a new tooltip every time.
    const tip = this.cmpEl.classList.contains('error') && Tooltip.of(this.badge);
    if (tip) {
      tip.setTitle(errors.join('\n'));
      this.badge.setAttribute('aria-label', errors.join('\n'));
    } else this.showError(errors);
    return errors;
  }

  private get badge(): HTMLElement {
    return this.cmpEl.querySelector<HTMLElement>('.input-error')!;
  }

  /** Shows messages as an error or a warning; without messages, neither stays. */
  showError(errors?: readonly string[] | null, isWarning = false): void {
    const { cmpEl, badge } = this;
    if (!errors?.length) {
      cmpEl.classList.remove('error', 'warning');
      this._input.removeAttribute('aria-invalid');
      return;
    }
    // A warning leaves the value acceptable, so it does not mark the input as invalid for screen
    // readers.
    if (!isWarning) this._input.setAttribute('aria-invalid', 'true');
    cmpEl.classList.add(isWarning ? 'warning' : 'error');
    const title = errors.join('\n');
    badge.setAttribute('aria-label', title);
    // aria-describedby refers to the badge by id; one that it already has is kept.
    badge.id ||= getId();
    this._input.setAttribute('aria-describedby', badge.id);
    new Tooltip(badge, { title, placement: 'cursor', zIndex: windowLevel(badge), delay: 0 });
    // Removes itself after the first input, since showError adds it again with the next error.
    if (this.options.hideErrorOnInput) this._input.addEventListener('input', () => this.showError(), { once: true });
  }

  /**
   * Null and undefined become an empty text, while 0 becomes "0". Setting a value this way neither
   * validates it nor triggers the change events.
   */
  setValue(value: string | number | null | undefined): void {
    this.value = String(value ?? '');
    if (this.rendered) this._input.value = this.value;
  }

  /** What a panel shows anew doesn't take the place of what somebody is typing. */
  showValue(value: string | null | undefined): void {
    // Having the focus is not enough: an input whose text still equals the value is updated.
    const isTyping = document.activeElement === this._input && this._input.value !== this.value;
    if (!isTyping) this.setValue(value);
  }

  getValue(): string {
    return this.value;
  }

  focus(): void {
    this._input?.focus({ preventScroll: true });
  }

  protected showDisabled(): void {
    this._input.disabled = this.disabled;
  }
}

/** A mask that remembers where it stopped would judge every second character wrongly. */
export function matches(mask: RegExp, text: string): boolean {
  // With the g or y flag, test goes on from lastIndex: after /\d/g has matched "1" it stands at 1,
  // and "2" would be searched from there and fail.
  mask.lastIndex = 0;
  return mask.test(text);
}
