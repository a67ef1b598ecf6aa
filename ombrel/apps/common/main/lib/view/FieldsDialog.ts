import { longestLength } from '#pravik/common/base/units.ts';
import type { kwe_CColor } from '#pravik/common/format/interface/kwe_CColor.ts';
import { ButtonColored } from '../component/ButtonColored.ts';
import { CheckBox, type CheckValue } from '../component/fields/CheckBox.ts';
import { ComboBox } from '../component/fields/ComboBox.ts';
import { MetricSpinner, type MetricSpinnerOptions } from '../component/fields/MetricSpinner.ts';
import { html, type Markup } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Metric } from '../util/Metric.ts';
import { type PaletteColor, ThemeColor } from '../util/ThemeColor.ts';
import { type AdvancedSettingsOptions, AdvancedSettingsWindow } from './AdvancedSettingsWindow.ts';
import { themePalette, toPalette } from './settings/colors.ts';

const noColor = 'transparent';

/** One page of a dialog: its name in the list of pages, and its content. */
export interface DialogPage {
  readonly id: string;
  readonly caption: string;
  readonly content: Markup;
}

export interface FieldsDialogOptions extends Omit<AdvancedSettingsOptions, 'items' | 'contentTemplate'> {
  readonly pages: readonly DialogPage[];
}

/** An entry of a list to choose from: its value, and what people read. */
export type Choice<Value> = readonly [value: Value, caption: string];

/** A named place for a control. */
export const fieldRow = (caption: string, name: string): Markup =>
  html`<div class="setting"><span>${caption}</span><span class="${name}"></span></div>`;

/** A dialog whose pages hold fields in named places. Fields are empty where the selected things differ. */
export class FieldsDialog extends AdvancedSettingsWindow {
  /** The fields of lengths. */
  readonly spinners: MetricSpinner[] = [];
  /** By how much their buttons change them, but for points. */
  protected readonly lengthStep: number = 0.1;

  constructor({ pages, ...options }: FieldsDialogOptions) {
    super({
      ...options,
      // A single page needs no list that leads to it.
      items: pages.length > 1 ? pages.map(({ id, caption }) => ({ panelId: id, panelCaption: caption })) : [],
      contentTemplate: html`${pages.map(
        ({ id, content }) =>
          html`<div id="${id}" class="settings-panel ${pages.length === 1 && 'active'}" role="tabpanel">${content}</div>`,
      )}`,
    });
    this.render();
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  place(name: string): HTMLElement {
    return this.getChild(`.${name}`)!;
  }

  /** The unit in which people read lengths, and the steps that suit it. */
  updateMetricUnit(): void {
    const isPoints = Metric.getCurrentMetric() === Metric.c_MetricUnits.pt;
    for (const spinner of this.spinners) {
      spinner.setDefaultUnit(Metric.getCurrentMetricName());
      spinner.setStep(isPoints ? 1 : this.lengthStep);
    }
  }

  /** A field for a length in millimetres, as are the limits. */
  lengthField(
    name: string,
    ariaLabel: string,
    length: number | null | undefined,
    onChange: (length: number) => void,
    limits: Pick<MetricSpinnerOptions, 'minValue' | 'maxValue'> = {},
  ): MetricSpinner {
    const range = { minValue: 0, maxValue: longestLength, ...limits };
    const spinner = new MetricSpinner({ el: this.place(name), defaultUnit: 'mm', ...range, ariaLabel });
    this.spinners.push(spinner);
    this.updateMetricUnit();
    this.showLength(spinner, length);
    spinner.on('change', () => {
      const typed = spinner.getNumberValue();
      if (typed !== null) onChange(Metric.fnRecalcToMM(typed));
    });
    return spinner;
  }

  showLength(spinner: MetricSpinner, length: number | null | undefined): void {
    spinner.setValue(typeof length === 'number' ? Metric.fnRecalcFromMM(length) : '', true);
  }

  numberField(
    name: string,
    value: number | null | undefined,
    onChange: (value: number) => void,
    options: MetricSpinnerOptions,
  ): MetricSpinner {
    const spinner = new MetricSpinner({ el: this.place(name), ...options });
    spinner.setValue(value ?? '', true);
    spinner.on('change', () => {
      const typed = spinner.getNumberValue();
      if (typed !== null) onChange(typed);
    });
    return spinner;
  }

  choiceField<Value extends string | number>(
    name: string,
    ariaLabel: string,
    choices: readonly Choice<Value>[],
    value: Value | null | undefined,
    onChange: (value: Value) => void,
  ): ComboBox {
    const combo = new ComboBox({
      el: this.place(name),
      editable: false,
      search: true,
      ariaLabel,
      data: choices.map(([entry, displayValue]) => ({ value: entry, displayValue })),
    });
    combo.setValue(value, '');
    combo.on('selected', (_combo: ComboBox, record: { value: Value }) => onChange(record.value));
    return combo;
  }

  /** A colour of the document's theme, or any other; with `canBeNone` also none, which is null. */
  colorField(
    name: string,
    ariaLabel: string,
    themeColors: readonly kwe_CColor[],
    color: kwe_CColor | null | undefined,
    onChange: (color: kwe_CColor | null) => void,
    canBeNone = true,
  ): ButtonColored {
    const button = new ButtonColored({
      parentEl: this.place(name),
      cls: 'btn-toolbar btn-color',
      colorLine: 'box',
      menu: true,
      palette: { transparent: canBeNone },
      canFocused: true,
      ariaLabel,
    });
    button.updateColors(themePalette(themeColors));
    button.setColor(color ? toPalette(color) : canBeNone ? noColor : '000000');
    button.on('color:select', (_button: ButtonColored, chosen: PaletteColor) =>
      onChange(chosen === noColor ? null : ThemeColor.getRgbColor(chosen)),
    );
    return button;
  }

  checkField(
    name: string,
    labelText: string,
    value: boolean | null | undefined,
    onChange: (isOn: boolean) => void,
  ): CheckBox {
    const state: CheckValue = value ?? 'indeterminate';
    const box = new CheckBox({ el: this.place(name), labelText, value: state });
    box.on('change', (_box: CheckBox, next: string) => {
      if (next !== 'indeterminate') onChange(next === 'checked');
    });
    return box;
  }
}
