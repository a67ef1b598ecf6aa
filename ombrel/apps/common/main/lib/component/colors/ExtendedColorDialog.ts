/*
 * Keeps one colour in step across a picker, three number fields, a hex field and a swatch, beside
 * a second swatch for the colour it started from. The part that the person changes reports to its
 * own handler, which writes the colour to the others and, through showNew, to where getColor reads
 * it. Writing to the picker raises no event, and the spinners' handlers stay quiet while
 * stopevents is set, so a change doesn't run in circles. A setColor before render only stores the
 * colour, which is shown once the parts exist. The result goes out from close.
 */
import { html } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';
import { strings } from '../../util/strings.ts';
import type { FocusStop } from '../FocusManager.ts';
import { MaskedField } from '../fields/MaskedField.ts';
import { MetricSpinner } from '../fields/MetricSpinner.ts';
import { Window } from '../Window.ts';
import { hexToRgb, type Rgb, rgbToHex } from './colors.ts';
import { HSBColorPicker } from './HSBColorPicker.ts';

const dialogTexts = texts('Common.UI.ExtendedColorDialog', {
  textNew: 'New',
  textCurrent: 'Current',
  addButtonText: 'Add',
  cancelButtonText: 'Cancel',
});

const accepted = '1';
const cancelled = '0';

/**
 * Brings a channel into 0 to 255: 300 becomes 255, and null or NaN becomes 0.
 */
const clamp = (value: number | null): number => Math.max(0, Math.min(value || 0, 255));

/** Mixes a colour that the palettes don't offer: "onmodalresult" ("1" when it was added, "0" when not). */
export class ExtendedColorDialog extends Window {
  /**
   * Splits a colour into its three channels, with or without "#": 12AB34 gives 12, AB and 34.
   */
  readonly hexRe = /\s*#?([0-9a-fA-F][0-9a-fA-F]?)([0-9a-fA-F][0-9a-fA-F]?)([0-9a-fA-F][0-9a-fA-F]?)\s*/;
  colorsPicker!: HSBColorPicker;
  spinR!: MetricSpinner;
  spinG!: MetricSpinner;
  spinB!: MetricSpinner;
  textColor!: MaskedField;
  colorNew!: HTMLElement;
  colorSaved!: HTMLElement;
  /** The dialog sets its own fields, which must not answer. */
  stopevents = false;
  color: string | undefined;
  rendered = false;
  #newColor = 'ff0000';
  #result = cancelled;

  constructor() {
    const field = (name: string, content: string): ReturnType<typeof html> =>
      html`<label class="color-row"><span>${content}</span><span class="${name}"></span></label>`;
    super({
      cls: 'extended-color-dlg modal-dlg',
      header: false,
      buttons: [
        { value: accepted, caption: dialogTexts.addButtonText },
        { value: cancelled, caption: dialogTexts.cancelButtonText },
      ],
      primary: accepted,
      width: 356,
      tpl: html`<div class="color-box">
        <div class="colors-picker"></div>
        <div class="color-values">
          <span>${dialogTexts.textNew}</span>
          <div class="color-new"></div><div class="color-saved"></div>
          <span>${dialogTexts.textCurrent}</span>
          ${field('spin-r', 'R')}${field('spin-g', 'G')}${field('spin-b', 'B')}
          <label class="color-row"><span>#</span><input type="text" class="color-text" autocomplete="off" spellcheck="false" /></label>
        </div>
      </div>`,
    });
  }

  override render(): this {
    if (this.rendered) return this;
    super.render();
    const part = (selector: string): HTMLElement => this.getChild(selector)!;
    this.colorNew = part('.color-new');
    this.colorSaved = part('.color-saved');
    this.colorsPicker = new HSBColorPicker({ el: part('.colors-picker') });
    this.colorsPicker.on('changecolor', (picker: HSBColorPicker, color: string) => this.onChangeColor(picker, color));
    [this.spinR, this.spinG, this.spinB] = ['r', 'g', 'b'].map((name, index) => {
      const options = { defaultUnit: '', allowDecimal: false, maxValue: 255, maskExp: /[0-9]/ };
      const spinner = new MetricSpinner({ el: part(`.spin-${name}`), ariaLabel: name.toUpperCase(), ...options });
      spinner.on('changing', (field: MetricSpinner, value: string, event?: Event) =>
        this.onChangingRGB(index + 1, field, value, event),
      );
      // Nonsense leaves the number as it was, which the colour has left while it was typed.
      spinner.on('change inputerror', () => this.showColor(undefined, true));
      return spinner;
    }) as [MetricSpinner, MetricSpinner, MetricSpinner];
    this.textColor = new MaskedField({
      el: part('.color-text') as HTMLInputElement,
      maskExp: /[a-fA-F0-9]/,
      maxLength: 6,
    });
    this.textColor.on('change', (field: MaskedField, text: string) => this.onChangeMaskedField(field, text));
    // A short text is replaced by the full six digits of the colour it stood for, so FF ends as
    // 0000FF.
    this.textColor.on('changed', (field: MaskedField) => field.setValue(this.getColor().toUpperCase()));
    // Has to be set before setColor, which otherwise only stores the colour and returns.
    this.rendered = true;
    this.setColor(this.color ?? 'ff0000');
    return this;
  }

  private get spinners(): readonly MetricSpinner[] {
    return [this.spinR, this.spinG, this.spinB];
  }

  override getFocusedComponents(): FocusStop[] {
    return [
      ...this.colorsPicker.findAll('[tabindex]'),
      ...this.spinners,
      this.textColor.input,
      ...this.getFooterButtons(),
    ];
  }

  /** Shows a colour in the fields, without their answer. */
  private setFields(color: string): void {
    // The colour must hold hex digits, or exec gives null and this line throws. 12AB34 fills the
    // spinners with 18, 171 and 52.
    const [, ...channels] = this.hexRe.exec(color)!;
    this.stopevents = true;
    for (const [index, spinner] of this.spinners.entries()) spinner.setValue(Number.parseInt(channels[index]!, 16));
    this.textColor.setValue(channels.join('').toUpperCase());
    this.stopevents = false;
  }

  private showNew(color: string): void {
    this.#newColor = color;
    this.colorNew.style.background = `#${color}`;
  }

  /** The colour to start from: six hex digits, or "transparent". */
  setColor(color: string): void {
    if (!this.rendered) {
      this.color = color;
      return;
    }
    // "transparent" holds no six hex digits, so mixing starts from red while the saved swatch
    // shows the transparency.
    const working = /#?([a-fA-F0-9]{6})/.exec(color)?.[1] ?? 'ff0000';
    this.colorsPicker.setColor(`#${working}`);
    const isTransparent = color === 'transparent';
    this.colorSaved.classList.toggle('color-transparent', isTransparent);
    this.colorSaved.style.background = isTransparent ? '' : `#${color.replace('#', '')}`;
    this.showNew(working);
    this.setFields(working);
  }

  getColor(): string {
    return this.#newColor;
  }

  /**
   * The picker is the source here and isn't set again, which would round its colour on the way
   * through hex.
   */
  onChangeColor(_picker: HSBColorPicker, color: string): void {
    this.showNew(color.replace('#', ''));
    this.setFields(color);
  }

  private getChannels(): Rgb {
    return [clamp(this.spinR.getNumberValue()), clamp(this.spinG.getNumberValue()), clamp(this.spinB.getNumberValue())];
  }

  /** Shows a colour in the picker and the swatch. */
  private follow(rgb: Rgb): string {
    // Sets no field: the callers decide which of them may be overwritten. The picker's setColor
    // raises no "changecolor", so nothing comes back from it.
    const color = rgbToHex(rgb);
    this.colorsPicker.setColor(`#${color}`);
    this.showNew(color);
    return color;
  }

  /**
   * The typed channel comes from the event, the other two from their spinners. With 18, 171 and 52
   * in the fields and 300 typed for green, the channels become 18, 255 and 52, and the hex field
   * shows 12FF34.
   */
  onChangingRGB(type: number, spinner: MetricSpinner, newValue: string, _event?: Event): void {
    if (this.stopevents) return;
    const typed = strings.parseFloat(newValue);
    const channels = [...this.getChannels()] as [number, number, number];
    channels[type - 1] = clamp(Math.trunc(Number.isNaN(typed) ? strings.parseFloat(spinner.getRawValue()) : typed));
    this.textColor.setValue(this.follow(channels).toUpperCase());
  }

  /**
   * With "hex" the text field is left alone, since the person is typing in it; validate writes the
   * clamped numbers back into the spinners.
   */
  showColor(exclude?: 'hex', validate = false): void {
    if (this.stopevents) return;
    const channels = this.getChannels();
    if (validate) for (const [index, spinner] of this.spinners.entries()) spinner.setValue(channels[index], true);
    const color = this.follow(channels);
    if (exclude !== 'hex') this.textColor.setValue(color.toUpperCase());
  }

  /** A short text counts from the right, as a number does. */
  onChangeMaskedField(_field: MaskedField, newValue: string): void {
    // A text that isn't made of at most six hex digits counts as empty, which is black. FF is
    // padded to 0000FF and gives 0, 0 and 255.
    const digits = /^[a-fA-F0-9]{0,6}$/.test(newValue) ? newValue : '';
    const channels = hexToRgb(digits.padStart(6, '0'));
    this.stopevents = true;
    for (const [index, spinner] of this.spinners.entries()) spinner.setValue(channels[index]);
    this.stopevents = false;
    // Comes after stopevents is lowered, for showColor returns at once while it is set.
    if (this.rendered) this.showColor('hex');
  }

  override onBtnClick(result: string): void {
    this.#result = result;
    this.close();
  }

  /** Every other way to end the dialog cancels it. */
  override close(suppressevent?: unknown): void {
    if (!this.$window) return;
    super.close(suppressevent);
    this.trigger('onmodalresult', this.#result);
  }
}
