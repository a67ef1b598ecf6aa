import { c_oKweGridLinesSettings as lines, c_oKweValAxUnits as units } from '#pravik/common/base/codes/charts.ts';
import type { AxisDetails, ChartDetails } from '#pravik/common/charts/commands/chartDetails.ts';
import { Button } from '../../component/Button.ts';
import { InputField } from '../../component/fields/InputField.ts';
import { loadDialog } from '../../component/loadPart.ts';
import type { FrameApi } from '../../core/engine.ts';
import { html, type Markup } from '../../core/markup.ts';
import { type Choice, type FieldsDialog, fieldRow } from '../FieldsDialog.ts';
import { chartTexts as t } from './chartTexts.ts';

/** What the axes are called: a chart can have two in each direction. */
export function axisCaptions(axes: readonly AxisDetails[]): string[] {
  return axes.map(({ isHorizontal }, index) => {
    const isSecond = axes.slice(0, index).some((other) => other.isHorizontal === isHorizontal);
    if (isHorizontal) return isSecond ? t.textSecondHorizontalAxis : t.textHorizontalAxis;
    return isSecond ? t.textSecondVerticalAxis : t.textVerticalAxis;
  });
}

export const chartAxisRows = (
  { canReverse, hasNumbers }: AxisDetails,
  index: number,
): Markup => html`<div class="setting-checks">
    <div class="axis-${index}-shown"></div>
    ${canReverse && html`<div class="axis-${index}-reversed"></div>`}${hasNumbers && html`<div class="axis-${index}-logarithmic"></div>`}
  </div>
  <div class="setting-columns">
    ${fieldRow(t.textAxisTitle, `axis-${index}-title`)}${fieldRow(t.textGridlines, `axis-${index}-lines`)}
    ${
      hasNumbers &&
      html`${fieldRow(t.textMin, `axis-${index}-min`)}${fieldRow(t.textMax, `axis-${index}-max`)}
      ${fieldRow(t.textMajorUnit, `axis-${index}-majorUnit`)}${fieldRow(t.textUnits, `axis-${index}-units`)}`
    }
  </div>
  <div class="setting-checks"><div class="axis-${index}-format"></div></div>`;

const unitChoices: readonly Choice<number>[] = [
  [units.none, t.textNone],
  [units.HUNDREDS, t.textHundreds],
  [units.THOUSANDS, t.textThousands],
  [units.TEN_THOUSANDS, '10 000'],
  [units.HUNDRED_THOUSANDS, '100 000'],
  [units.MILLIONS, t.textMillions],
  [units.TEN_MILLIONS, '10 000 000'],
  [units.HUNDRED_MILLIONS, '100 000 000'],
  [units.BILLIONS, t.textBillions],
  [units.TRILLIONS, t.textTrillions],
];

const lineChoices: readonly Choice<number>[] = [
  [lines.none, t.textNone],
  [lines.major, t.textMajorLines],
  [lines.minor, t.textMinorLines],
  [lines.majorMinor, t.textAllLines],
];

type AxisNumber = 'min' | 'max' | 'majorUnit';

/** An axis of a chart. */
export class ChartAxisPage {
  /** The dialog for the format of the numbers is open, and nobody has confirmed it. */
  _isEditFormat = false;
  readonly currentAxisProps: readonly AxisDetails[];
  readonly #numbers: InputField[] = [];
  #isTyped = false;

  constructor(
    private readonly dialog: FieldsDialog,
    private readonly api: FrameApi,
    private readonly chartSettings: ChartDetails,
    index: number,
    private readonly onChange: () => void,
  ) {
    this.currentAxisProps = chartSettings.axes;
    const axis = chartSettings.axes[index]!;
    const name = (part: string): string => `axis-${index}-${part}`;
    dialog.checkField(name('shown'), t.textShown, axis.isShown, (isShown) => {
      axis.isShown = isShown;
      onChange();
    });
    dialog.choiceField(name('lines'), t.textGridlines, lineChoices, axis.gridlines, (chosen) => {
      axis.gridlines = chosen;
      onChange();
    });
    if (axis.canReverse)
      dialog.checkField(name('reversed'), t.textReversed, axis.isReversed, (isReversed) => {
        axis.isReversed = isReversed;
        onChange();
      });
    const title = new InputField({ el: dialog.place(name('title')), ariaLabel: t.textAxisTitle, value: axis.title });
    title._input.addEventListener('input', () => {
      axis.title = title._input.value.trim();
      onChange();
    });
    if (!axis.hasNumbers) return;
    dialog.checkField(name('logarithmic'), t.textLogarithmic, axis.isLogarithmic, (isLogarithmic) => {
      axis.isLogarithmic = isLogarithmic;
      onChange();
    });
    dialog.choiceField(name('units'), t.textUnits, unitChoices, axis.units, (chosen) => {
      axis.units = chosen;
      onChange();
    });
    for (const [part, caption] of [
      ['min', t.textMin],
      ['max', t.textMax],
      ['majorUnit', t.textMajorUnit],
    ] as const)
      this.#makeNumber(name(part), caption, axis, part);
    const format = new Button({
      parentEl: dialog.place(name('format')),
      cls: 'dlg-btn',
      caption: t.textNumberFormat,
      canFocused: true,
    });
    format.on('click', () => void this.openFormat(index, format));
  }

  /** Nothing leaves a number to the axis. */
  #numberIn(text: string): number | null {
    return text.trim() ? (this.api.kwe_readNumber(text) ?? Number.NaN) : null;
  }

  #makeNumber(place: string, ariaLabel: string, axis: AxisDetails, part: AxisNumber): void {
    const field = new InputField({
      el: this.dialog.place(place),
      ariaLabel,
      placeHolder: t.textAuto,
      allowBlank: true,
      validation: (text) => {
        if (Number.isNaN(this.#numberIn(text))) return t.errorNumber;
        const { min, max, majorUnit } = axis;
        if (part === 'majorUnit') return majorUnit === null || majorUnit > 0 || t.errorStep;
        return min === null || max === null || min < max || t.errorLimits;
      },
    });
    field._input.inputMode = 'decimal';
    field.setValue(axis[part] === null ? '' : this.api.kwe_writeNumber(axis[part]));
    field._input.addEventListener('input', () => {
      axis[part] = this.#numberIn(field._input.value);
      this.#isTyped = true;
      this.onChange();
    });
    field.on('changed:after', () => this.isComplete());
    this.#numbers.push(field);
  }

  /** Whether all numbers that were typed can be taken. The others say why not. */
  isComplete(): boolean {
    return !this.#isTyped || this.#numbers.filter((field) => field.checkValidate() !== true).length === 0;
  }

  /** Asks how the numbers of an axis are to look: an edit of its own, which is closed once, whatever becomes of it. */
  async openFormat(index: number, button: Button): Promise<void> {
    const module = await loadDialog(() => import('../FormatSettingsDialog.ts'));
    const axis = this.currentAxisProps[index];
    if (!module || !axis || !this.dialog.isVisible()) return;
    const format = axis.getNumFmt();
    const dialog = new module.FormatSettingsDialog({
      api: this.api,
      linked: true,
      props: {
        format: format.getFormatCode(),
        formatInfo: format.getFormatCellsInfo(),
        chartFormat: format,
      },
      handler: (_result, settings) => {
        if (!settings) return;
        format.putSourceLinked(settings.linked);
        format.putFormatCode(settings.format);
        this.chartSettings.endEditData();
        this._isEditFormat = false;
        this.onChange();
      },
    });
    dialog.on('close', () => {
      if (this._isEditFormat) this.chartSettings.cancelEditData();
      this._isEditFormat = false;
      button.btnEl.focus();
    });
    this._isEditFormat = true;
    this.chartSettings.startEditData();
    dialog.show();
  }
}
