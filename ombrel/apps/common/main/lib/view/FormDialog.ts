import { ButtonColored } from '../component/ButtonColored.ts';
import { CheckBox } from '../component/fields/CheckBox.ts';
import { ComboBox } from '../component/fields/ComboBox.ts';
import { InputField } from '../component/fields/InputField.ts';
import { InputFieldBtn } from '../component/fields/InputFieldBtn.ts';
import { MetricSpinner } from '../component/fields/MetricSpinner.ts';
import { Window } from '../component/Window.ts';
import { html } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Metric } from '../util/Metric.ts';
import type { PaletteColor, PaletteThemeColor } from '../util/ThemeColor.ts';
import { type CellsEngine, pickCells } from './import/pickCells.ts';

interface Shared<T> {
  readonly label: string;
  /** Where the label depends on other fields. */
  labelFor?(values: T): string;
  /** Fields that other ones make pointless aren't shown. */
  isShown?(values: T): boolean;
}
interface TextField<T> extends Shared<T> {
  readonly value: string;
  readonly inputMode?: 'decimal' | 'url';
  /** Nobody sees what is typed. */
  readonly isSecret?: boolean;
  /** The text can have several lines, of which so many are seen. */
  readonly rows?: number;
  /** The text names cells, or is a formula that names them: people can point at them on the sheet. */
  readonly cells?: { readonly api: CellsEngine; readonly isFormula?: boolean };
  /** True, or what is wrong with the text. */
  check?(text: string): true | string;
}
interface CheckField<T> extends Shared<T> {
  readonly value: boolean;
}
interface ChoiceField<V, T> extends Shared<T> {
  readonly value: V;
  readonly options: readonly (readonly [value: V, caption: string])[];
}
/** In millimetres; people read and type it in their unit. */
interface LengthField<T> extends Shared<T> {
  readonly value: number;
  readonly longest: number;
}
/** 0xrrggbb, or null for none. */
interface ColorField<T> extends Shared<T> {
  readonly value: number | null;
  /** Those of the document's theme, which stand first in the palette. */
  readonly colors: readonly PaletteThemeColor[];
}
type Field<V, T> = [V] extends [boolean]
  ? CheckField<T>
  : TextField<T> | ChoiceField<V, T> | LengthField<T> | ColorField<T>;

/** What a dialog asks for, in its order. */
export type Fields<T> = { readonly [K in keyof T]: Field<T[K], T> };
type AnyField<T> = TextField<T> | CheckField<T> | ChoiceField<unknown, T> | LengthField<T> | ColorField<T>;
type Control = InputField | CheckBox | ComboBox | MetricSpinner | ButtonColored;

const noColor = 'transparent';
const toDigits = (color: number | null): string => color?.toString(16).padStart(6, '0') ?? noColor;
const toColor = (chosen: PaletteColor = noColor): number | null =>
  chosen === noColor ? null : Number.parseInt(typeof chosen === 'string' ? chosen : chosen.color, 16);

/** Asks for some values: texts, choices, ticks and colors. */
export class FormDialog<T extends object> extends Window {
  readonly #fields: [name: keyof T, field: AnyField<T>, control: Control][];
  readonly #first: T;

  /**
   * Who asks for settings that something has already leaves it alone where nothing is changed. Where the answer is a promise,
   * the dialog stays until it is kept. A hint stands below the fields.
   */
  constructor(title: string, fields: Fields<T>, onChosen: (values: T, isChanged: boolean) => unknown, hint = '') {
    const entries = Object.entries(fields) as [string, AnyField<T>][];
    super({
      title,
      width: 340,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields stacked">${entries.map(([name, field]) => {
        const place = html`<span class="field-${name}"></span>`;
        if (typeof field.value === 'boolean') return html`<div class="field-${name}"></div>`;
        // A label would press the button again after each choice from its menu.
        if ('colors' in field) return html`<div class="field-line"><span>${field.label}</span>${place}</div>`;
        return html`<label><span>${field.label}</span>${place}</label>`;
      })}${hint && html`<small>${hint}</small>`}</div>`,
      handler: (result) => {
        if (result !== 'ok') return false;
        // The dialog stays until all is right.
        const shown = this.#fields.filter(([, { isShown }]) => isShown?.(this.values) ?? true);
        if (shown.some(([, , control]) => control instanceof InputField && control.checkValidate() !== true))
          return true;
        const { values } = this;
        const isChanged = this.#fields.some(([name]) => values[name] !== this.#first[name]);
        const work = onChosen(values, isChanged);
        if (work instanceof Promise) void this.#waitFor(work);
        return work instanceof Promise;
      },
    });
    this.render();
    this.#fields = entries.map(([name, field]) => [name as keyof T, field, this.#makeControl(name, field)]);
    this.#first = this.values;
    for (const [, , control] of this.#fields) control.on('change selected', () => this.#arrange());
    this.#arrange();
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  async #waitFor(work: Promise<unknown>): Promise<void> {
    this.setLocked(true);
    document.body.classList.add('busy');
    try {
      await work;
    } finally {
      document.body.classList.remove('busy');
      this.close();
    }
  }

  #makeControl(name: string, field: AnyField<T>): Control {
    const el = this.getChild(`.field-${name}`);
    const { label, value } = field;
    if (typeof value === 'boolean') return new CheckBox({ el, labelText: label, value });
    if ('options' in field) {
      const data = field.options.map(([own, displayValue]) => ({ value: own, displayValue }));
      const combo = new ComboBox({ el, ariaLabel: label, editable: false, search: true, takeFocusOnClose: true, data });
      combo.setValue(value);
      return combo;
    }
    if ('colors' in field) {
      const button = new ButtonColored({
        parentEl: el,
        cls: 'btn-toolbar btn-color',
        colorLine: 'box',
        menu: true,
        palette: { transparent: true },
        canFocused: true,
        ariaLabel: label,
      });
      button.updateColors(field.colors);
      button.setColor(toDigits(field.value));
      return button;
    }
    if ('longest' in field) {
      const range = { minValue: 0, maxValue: field.longest };
      const spinner = new MetricSpinner({ el, ariaLabel: label, defaultUnit: 'mm', ...range });
      spinner.setDefaultUnit(Metric.getCurrentMetricName());
      spinner.setStep(Metric.getCurrentMetric() === Metric.c_MetricUnits.pt ? 1 : 0.1);
      spinner.setValue(Metric.fnRecalcFromMM(field.value), true);
      return spinner;
    }
    const { check, inputMode, isSecret, rows, cells } = field as TextField<T>;
    const input = new (cells ? InputFieldBtn : InputField)({
      el,
      ariaLabel: label,
      value: value as string,
      allowBlank: true,
      type: isSecret ? 'password' : 'text',
      ...(rows && { rows }),
      ...(check && { validation: check }),
    });
    if (cells) input.on('button:click', () => this.#pick(input, cells));
    if (inputMode) input._input.inputMode = inputMode;
    return input;
  }

  /** Waits out of sight while cells are chosen. */
  #pick(input: InputField, { api, isFormula = false }: NonNullable<TextField<T>['cells']>): void {
    const place = [this.getLeft(), this.getTop()] as const;
    this.hide();
    pickCells(api, input._input.value, isFormula, place, (text) => {
      if (text !== null) input.setValue(text);
      this.show();
      this.#arrange();
      // At once: keys that follow go on from there.
      input._input.focus();
    });
  }

  get values(): T {
    const read = (control: Control): unknown =>
      control instanceof CheckBox
        ? control.isChecked()
        : control instanceof InputField
          ? control._input.value
          : control instanceof MetricSpinner
            ? Metric.fnRecalcToMM(control.getNumberValue())
            : control instanceof ButtonColored
              ? toColor(control.color)
              : control.getValue();
    return Object.fromEntries(this.#fields.map(([name, , control]) => [name, read(control)])) as T;
  }

  #arrange(): void {
    const { values } = this;
    for (const [name, { isShown, labelFor }, control] of this.#fields) {
      const slot = this.getChild(`.field-${String(name)}`)!;
      const line = slot.closest<HTMLElement>('label, .field-line');
      (line ?? slot).hidden = !(isShown?.(values) ?? true);
      if (labelFor && control instanceof CheckBox) control.setCaption(labelFor(values));
      else if (line && labelFor) {
        const label = labelFor(values);
        line.firstElementChild!.textContent = label;
        slot.querySelector('[aria-label]')?.setAttribute('aria-label', label);
      }
    }
    // More fields make a higher dialog.
    if (this.isVisible()) this.setPosition();
  }

  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    return [...this.#fields.map(([, , control]) => control), ...this.getFooterButtons()];
  }
}
