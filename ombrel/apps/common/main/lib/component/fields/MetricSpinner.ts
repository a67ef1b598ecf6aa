/*
 * Holds a number with its unit as committed text, and lets people type it or step it with arrow
 * keys and buttons. Typed text stays in the input until Return, a change event or a step takes it
 * through setValue, which reads, converts, limits and formats it. Holding a key or a button runs a
 * timer that steps silently, with "changing" for each step and one "change" at the end. The flag
 * _fromKeyDown links these paths: it says that the input may hold text that isn't committed yet.
 */
import { resolveElement, selectOnFirstPress } from '../../core/dom.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { strings } from '../../util/strings.ts';
import { setHintAttributes } from '../BaseView.ts';
import { consume, Keys } from '../keys.ts';
import { Field, type FieldOptions } from './Field.ts';
import { matches } from './InputField.ts';
import { convertUnit, round, unitOf } from './spinnerUnits.ts';

export interface MetricSpinnerOptions extends FieldOptions {
  step?: number;
  minValue?: number;
  maxValue?: number;
  /** The unit that follows the number; it may be empty. */
  defaultUnit?: string;
  /** Where steps start from when the field is empty or automatic. */
  defaultValue?: number;
  allowDecimal?: boolean;
  /** How many decimals are kept. */
  decimals?: number;
  allowAuto?: boolean;
  autoText?: string;
  /** The arrow keys repeat while they are held. */
  hold?: boolean;
  /** What each typed character must match. */
  maskExp?: RegExp;
  tabindex?: number;
  ariaLabel?: string;
  value?: string | number;
  cls?: string;
  width?: number;
  speed?: number;
}

/** Whole numbers have no decimals: three digits behind a sign are thousands, but for those of 0.125. */
const wholeThousands = /(?<=^\s*[-+]?[1-9]\d{0,2})[.,](?=\d{3}(?!\d|[.,]\d))/;

export type SpinnerValue = string | number | null | undefined;

const defaults = {
  step: 1,
  minValue: 0,
  maxValue: 100,
  defaultUnit: 'px',
  defaultValue: 0,
  allowDecimal: true,
  decimals: 3,
  allowAuto: false,
  autoText: 'Auto',
  hold: true,
  speed: 300,
} satisfies MetricSpinnerOptions;

const spinnerTemplate = (): Markup => html`<div class="spinner">
  <input type="text" class="form-control" role="spinbutton" autocomplete="off" spellcheck="false">
  <div class="spinner-buttons" aria-hidden="true">
    <button type="button" class="spinner-up" tabindex="-1"><i class="caret"></i></button>
    <button type="button" class="spinner-down" tabindex="-1"><i class="caret"></i></button>
  </div>
</div>`;

/** A number with a unit, and buttons that step it. Text in another known unit is converted. */
export class MetricSpinner extends Field<MetricSpinnerOptions> {
  static override readonly options: object = defaults;
  /**
   * The keys of the defaults are required here, as the defaults fill them in; "declare" creates no
   * field that would overwrite the options set by the base constructor.
   */
  declare options: MetricSpinnerOptions & Required<Pick<MetricSpinnerOptions, keyof typeof defaults>>;

  /** The committed text. */
  value = '';
  /**
   * The text before the latest setValue, handed to "change" listeners as the old value.
   */
  lastValue = '';
  /**
   * The last number that was committed. It takes the place of text that can't be read, and it
   * survives when the field becomes empty or automatic.
   */
  oldValue = 0;
  readOnly = false;
  $input!: HTMLInputElement;
  /**
   * Set by typing and pasting, cleared by a commit or a step. While it is set, a step starts from
   * the input's text instead of the committed value.
   */
  _fromKeyDown = false;
  /**
   * The state of the repeat: count grows with each round and shortens the delay, and a timeout of
   * 0 means that nothing is repeating.
   */
  readonly switches = { count: 1, speed: 300, timeout: 0, fromKeyDown: false };
  /**
   * The committed text before the first step of a repeat, so that the whole repeat can be reported
   * as one change.
   */
  #beforeSpin = '';

  constructor(options: MetricSpinnerOptions = {}) {
    super(options);
    this.switches.speed = this.options.speed;
    if (options.el && new.target === MetricSpinner) this.render();
  }

  render(parentEl?: HTMLElement | string): this {
    const parent = resolveElement(parentEl);
    if (parent) this.setElement(parent);
    if (this.rendered) return this;
    const { options } = this;
    this.cmpEl = element(spinnerTemplate());
    this.cmpEl.classList.add(...(options.cls ?? '').split(/\s+/).filter(Boolean));
    if (options.width) this.cmpEl.style.width = `${options.width}px`;
    this.el.replaceChildren(this.cmpEl);
    this.$input = this.cmpEl.querySelector('input')!;
    this.rendered = true;
    setHintAttributes(this.$input, options);
    if (options.tabindex !== undefined) this.$input.tabIndex = options.tabindex;
    this.showLimits();
    if (options.ariaLabel) this.$input.setAttribute('aria-label', options.ariaLabel);
    this.bindElement();
    // Silent, because the first value is no change to report.
    this.setValue(options.value, true);
    if (this.disabled) this.setDisabled(true);
    return this;
  }

  private showLimits(): void {
    this.$input.setAttribute('aria-valuemin', String(this.options.minValue));
    this.$input.setAttribute('aria-valuemax', String(this.options.maxValue));
    // Some phones have no minus sign among their figures.
    this.$input.inputMode = this.options.minValue < 0 ? 'text' : 'decimal';
  }

  private bindElement(): void {
    const { $input } = this;
    selectOnFirstPress($input);
    $input.addEventListener('keydown', (event) => this.onKeyDown(event));
    $input.addEventListener('keypress', (event) => this.onKeyPress(event));
    // Only a repeat begun by a key ends here; one begun on a button goes on until the pointer is
    // released.
    $input.addEventListener('keyup', () => this.switches.fromKeyDown && this._stopSpin());
    $input.addEventListener('input', (event) => {
      // Pasting with the mouse sends no keydown, so the flag is set here as well.
      this._fromKeyDown = true;
      this.trigger('changing', this, $input.value, event);
    });
    $input.addEventListener('change', () => this.onEnterValue());
    for (const isUp of [true, false]) {
      const button = this.cmpEl.querySelector<HTMLElement>(isUp ? '.spinner-up' : '.spinner-down')!;
      button.addEventListener('pointerdown', (event) => {
        // The field keeps the focus; typed text is the start of the step.
        event.preventDefault();
        if (event.button || this.disabled) return;
        // The release then reaches the button even when the pointer has left it, and the repeat
        // can't run on.
        button.setPointerCapture(event.pointerId);
        this._startSpin(isUp);
      });
      for (const end of ['pointerup', 'pointercancel']) button.addEventListener(end, () => this._stopSpin());
    }
  }

  getValue(): string {
    return this.value;
  }

  getRawValue(): string {
    return this.rendered ? this.$input.value : String(this.options.value ?? '');
  }

  setRawValue(text: string): void {
    if (this.rendered) this.$input.value = text;
  }

  checkAutoText(text: SpinnerValue): boolean {
    const { allowAuto, autoText } = this.options;
    // The automatic text counts regardless of case and outer spaces, but just where the options
    // allow it.
    return allowAuto && typeof text === 'string' && text.trim().toLowerCase() === autoText.toLowerCase();
  }

  /** The committed number: -1 for the automatic value, null for none. */
  getNumberValue(): number | null {
    if (this.checkAutoText(this.value)) return -1;
    const value = strings.parseFloat(this.value);
    return Number.isNaN(value) ? null : value;
  }

  /** Commits a value given as a number or a text, with a unit or without. */
  setValue(value: SpinnerValue, suspendchange = false): void {
    // What a panel shows anew doesn't take the place of what somebody is typing.
    const isTyping = suspendchange && this.isTyping();
    // A commit ends the typing, unless a silent update leaves the typed text in place; then a
    // later step must still start from that text.
    this._fromKeyDown = isTyping;
    this.lastValue = this.value;
    let isWrong = false;
    const isEmpty = value === undefined || value === null || value === '';
    // An empty field stands for several numbers: none of them is the old one that takes the place of nonsense.
    const isNonsense = !this.value && !this.checkAutoText(value) && Number.isNaN(strings.parseFloat(value ?? ''));
    if (isEmpty || isNonsense) {
      this.value = '';
    } else if (
      this.options.allowAuto &&
      (Math.abs(strings.parseFloat(value) + 1) < 0.0001 || this.checkAutoText(value))
    ) {
      this.value = this.options.autoText;
    } else {
      const { minValue, maxValue } = this.options;
      let result = this.read(value);
      isWrong = Number.isNaN(result);
      if (isWrong) result = this.oldValue;
      // With limits of 0 and 100, "150" is committed as "100 px" and reported as an input error.
      // The same report follows when unreadable text was replaced by oldValue.
      const inside = Math.max(minValue, Math.min(result, maxValue));
      isWrong ||= inside !== result;
      this.value = this.format(inside);
      this.oldValue = inside;
    }
    // Listeners run before the input is rewritten. If one of them sets another value, showValue
    // shows that one, since it reads this.value.
    if (!suspendchange) {
      if (this.value !== this.lastValue) this.trigger('change', this, this.value, this.lastValue);
      if (isWrong) this.trigger('inputerror', this, this.value);
    }
    if (!isTyping) this.showValue();
  }

  /** The number in the field's own unit. */
  private read(value: string | number): number {
    const { defaultUnit, allowDecimal } = this.options;
    // Text without a known unit counts as being in the field's own unit.
    const unit = (typeof value === 'string' && unitOf(value)) || defaultUnit;
    // 1.5 cm may be a whole number of points.
    if (unit !== defaultUnit) {
      const number = this._recalcUnits(strings.parseFloat(value), unit);
      return allowDecimal ? number : this._add(number, 0);
    }
    // In a field for whole numbers the text "1,250" becomes 1250, while "0.125" keeps its point
    // and is rounded. A value of type number is left alone, so 1.125 doesn't turn into 1125.
    const digits = allowDecimal || typeof value === 'number' ? value : value.replace(wholeThousands, '');
    return this._add(strings.parseFloat(digits), 0);
  }

  private isTyping(): boolean {
    // The flag alone isn't enough, as keys that change no text set it too; the input must have the
    // focus and differ from the committed text.
    return this._fromKeyDown && this.$input === document.activeElement && this.$input.value !== this.value;
  }

  private format(value: number): string {
    // An empty unit would leave a space at the end.
    return `${value} ${this.options.defaultUnit}`.trim();
  }

  private showValue(): void {
    if (!this.rendered) {
      // Before rendering, the options carry the value, and render commits it from there.
      this.options.value = this.value;
      return;
    }
    const { $input } = this;
    // Read before the new text is assigned, because assigning can drop the selection.
    const isSelected = $input === document.activeElement && $input.selectionEnd! - $input.selectionStart! > 0;
    $input.value = this.value;
    // Whoever is about to type over the old text types over this one.
    if (isSelected) $input.select();
    $input.setAttribute('aria-valuetext', this.value);
    $input.setAttribute('aria-valuenow', String(this.getNumberValue() ?? ''));
  }

  _recalcUnits(value: number, fromUnit: string): number {
    return convertUnit(value, fromUnit, this.options.defaultUnit);
  }

  _add(first: number, second: number, decimals = this.options.allowDecimal ? this.options.decimals : 0): number {
    // Rounding removes the noise of binary fractions: with three decimals, 0.1 + 0.2 gives 0.3 and
    // not 0.30000000000000004.
    return round(first + second, decimals);
  }

  setDefaultUnit(unit: string): void {
    const { defaultUnit: old, minValue, maxValue } = this.options;
    if (unit === old) return;
    // The number is read before the limits move, and the new unit is set before any conversion,
    // because _recalcUnits converts into the current defaultUnit. The limits come before the
    // value, since setValue holds it within them. An empty or automatic field keeps its state. The
    // step and defaultValue keep their numbers.
    const value = this.getNumberValue();
    const isAuto = this.checkAutoText(this.value);
    this.options.defaultUnit = unit;
    this.setMinValue(this._recalcUnits(minValue, old));
    this.setMaxValue(this._recalcUnits(maxValue, old));
    this.setValue(value === null || isAuto ? value : this._recalcUnits(value, old), true);
  }

  /**
   * The committed value isn't checked again here; a new limit takes effect at the next setValue.
   */
  setMinValue(value: number): void {
    this.options.minValue = value;
    if (this.rendered) this.showLimits();
  }

  setMaxValue(value: number): void {
    this.options.maxValue = value;
    if (this.rendered) this.showLimits();
  }

  setStep(step: number): void {
    this.options.step = step;
  }

  /** Commits the typed text. */
  onEnterValue(): void {
    const text = this.$input.value;
    // After Return has committed, the input shows the committed text, so a change event that
    // follows finds nothing new. A typed "5" is committed as "5 px", without a "change" if that
    // was the value before.
    if (text !== this.value) this.setValue(text);
  }

  onKeyDown(event: KeyboardEvent): void {
    if (this.disabled) return;
    const { keyCode } = event;
    const isArrow = keyCode === Keys.UP || keyCode === Keys.DOWN;
    if (this.options.hold && isArrow) {
      consume(event);
      // macOS sends no keyup for a key held together with Command, so a repeat might not end. One
      // step is made instead.
      if (event.metaKey) {
        this._step(keyCode === Keys.UP);
      } else if (!this.switches.timeout) {
        this.switches.fromKeyDown = true;
        this._startSpin(keyCode === Keys.UP);
      }
      return;
    }
    if (keyCode === Keys.RETURN) {
      const typed = this.$input.value;
      if (this.options.defaultUnit && typed !== this.value) {
        this.onEnterValue();
        this.trigger('inputleave', this);
        // Return goes no further when the commit altered the text, as when "5" became "5 px". A
        // text typed just as it is committed lets it pass.
        if (this.value !== typed) consume(event);
        return;
      }
      this.onEnterValue();
    } else {
      this._fromKeyDown = true;
    }
    // Escape puts the committed text back and drops what was typed.
    if (keyCode === Keys.ESC) this.setRawValue(this.value);
    if (keyCode === Keys.ESC || keyCode === Keys.RETURN) this.trigger('inputleave', this);
  }

  onKeyPress(event: KeyboardEvent): void {
    if (this.disabled) return;
    const { maskExp } = this.options;
    // Without its sign, 12.5 would become 125: a whole number is rounded instead.
    const isFree = event.ctrlKey || event.keyCode === Keys.RETURN || event.key === '.' || event.key === ',';
    if (maskExp && !isFree && !matches(maskExp, event.key)) consume(event);
  }

  _step(isUp: boolean, suppress = false): void {
    if (isUp) this._increase(suppress);
    else this._decrease(suppress);
  }

  /** The number that the user sees or has typed; the fallback when the field is empty, or that for the automatic value. */
  private startOfStep(fallback: number, automatic: number): number {
    if (this._fromKeyDown) {
      // Cleared on reading, so that the next step of a repeat starts from the value this one
      // commits.
      this._fromKeyDown = false;
      const typed = this.read(this.getRawValue());
      return Number.isNaN(typed) ? this.oldValue : typed;
    }
    if (!this.value) return fallback;
    if (this.checkAutoText(this.value)) return automatic;
    return this.getNumberValue() ?? this.oldValue;
  }

  _increase(suspend = false): void {
    if (this.readOnly) return;
    const { defaultValue, step } = this.options;
    // One step below the default, so that the first step up lands on it: with a default of 10 and
    // a step of 2, 8 + 2 gives 10.
    const below = defaultValue - step;
    this.setValue(this.format(this._add(this.startOfStep(below, below), step)), suspend);
  }

  _decrease(suspend = false): void {
    if (this.readOnly) return;
    const { defaultValue, step, minValue, allowAuto, autoText } = this.options;
    // Kept before startOfStep clears the flag.
    const isTyped = this._fromKeyDown;
    const next = this._add(this.startOfStep(defaultValue, minValue), -step);
    // A step below the minimum leads to the automatic value: from "0 px" with a minimum of 0, 0 -
    // 1 is too low and the field turns to autoText. Typed text and an empty field don't go this
    // way.
    if (allowAuto && !isTyped && this.value && next < minValue) this.setValue(autoText, true);
    else this.setValue(this.format(next), suspend);
  }

  /** Steps at once, and then faster and faster until it is stopped. */
  _startSpin(isUp: boolean): void {
    // Asked again in each round, as a listener to "changing" may have disabled the field.
    if (this.disabled) return;
    const { switches } = this;
    const { count } = switches;
    if (count === 1) {
      this.#beforeSpin = this.value;
      this.spin(isUp);
    }
    // With a speed of 300 the first wait is 300 ms, the second 200 ms, the third to seventh 120
    // ms, and later ones 50 ms.
    const divisor = count === 1 ? 1 : count < 3 ? 1.5 : count < 8 ? 2.5 : 6;
    switches.timeout = window.setTimeout(() => {
      this.spin(isUp);
      this._startSpin(isUp);
    }, switches.speed / divisor);
    switches.count += 1;
  }

  private spin(isUp: boolean): void {
    // Suppresses "change", which _stopSpin sends once for the whole repeat.
    this._step(isUp, true);
    this.trigger('changing', this, this.value);
  }

  /** Ends the repeat. All its steps are one change. */
  _stopSpin(): void {
    const { switches } = this;
    // Calls also come when nothing is repeating; going on would compare the value with an outdated
    // #beforeSpin and report a false change.
    if (!switches.timeout) return;
    window.clearTimeout(switches.timeout);
    Object.assign(switches, { count: 1, timeout: 0, fromKeyDown: false });
    if (this.value !== this.#beforeSpin) this.trigger('change', this, this.value, this.#beforeSpin);
  }

  focus(): void {
    this.$input?.focus({ preventScroll: true });
  }

  protected showDisabled(): void {
    // Stops first, so that a repeat cut short still reports its change.
    this._stopSpin();
    for (const part of this.cmpEl.querySelectorAll<HTMLInputElement | HTMLButtonElement>('input, button')) {
      part.disabled = this.disabled;
    }
  }
}
