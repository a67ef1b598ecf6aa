import { c_oKweError } from '#pravik/common/base/codes/editorNotices.ts';
import type { ChartDetails } from '#pravik/common/charts/commands/chartDetails.ts';
import {
  leastDegree,
  mostPower,
  type SeriesDetails,
  type SeriesTexts,
  seriesKinds,
} from '#pravik/common/charts/commands/seriesDetails.ts';
import {
  ERR_VAL_TYPE_CUST,
  ERR_VAL_TYPE_FIXED_VAL,
  ERR_VAL_TYPE_PERCENTAGE,
  ERR_VAL_TYPE_STD_DEV,
  ERR_VAL_TYPE_STD_ERR,
  TRENDLINE_TYPE_EXP,
  TRENDLINE_TYPE_LINEAR,
  TRENDLINE_TYPE_LOG,
  TRENDLINE_TYPE_MOVING_AVG,
  TRENDLINE_TYPE_POLY,
  TRENDLINE_TYPE_POWER,
} from '#pravik/common/charts/model/constants.ts';
import { Button } from '../../component/Button.ts';
import type { CheckBox } from '../../component/fields/CheckBox.ts';
import type { ComboBox } from '../../component/fields/ComboBox.ts';
import { InputFieldBtn } from '../../component/fields/InputFieldBtn.ts';
import type { MetricSpinner } from '../../component/fields/MetricSpinner.ts';
import type { FrameApi } from '../../core/engine.ts';
import { html, type Markup } from '../../core/markup.ts';
import { chartData } from '../../util/chartData.ts';
import { seriesTextRefusal } from '../../util/chartRefusals.ts';
import { type Choice, type FieldsDialog, fieldRow } from '../FieldsDialog.ts';
import { cellsEngineOf, pickCells } from '../import/pickCells.ts';
import { chartTexts as t } from './chartTexts.ts';

export const chartSeriesRows = (): Markup => html`<div class="setting-columns">
    ${fieldRow(t.textOneSeries, 'series-one')}
    <div class="series-kind-row">${fieldRow(t.textKind, 'series-kind')}</div>
  </div>
  <div class="series-commands"></div>
  <div class="series-texts">
    ${fieldRow(t.textSeriesTitle, 'series-name')}${fieldRow(t.textSeriesCells, 'series-values')}
    ${fieldRow(t.textCategories, 'series-categories')}
  </div>
  <div class="setting-checks in-columns"><div class="series-shown"></div><div class="series-secondary"></div></div>
  <div class="series-statistics">
    <div class="setting-columns">
      ${fieldRow(t.textTrendline, 'series-trendline')}
      <div class="series-forward-row">${fieldRow(t.textForward, 'series-forward')}</div>
      <div class="series-power-row">${fieldRow(t.textPowers, 'series-power')}</div>
      <div class="series-period-row">${fieldRow(t.textPeriod, 'series-period')}</div>
    </div>
    <div class="setting-checks in-columns"><div class="series-equation"></div><div class="series-fit"></div></div>
    <div class="setting-columns">
      ${fieldRow(t.textErrorBars, 'series-errors')}
      <div class="series-amount-row">${fieldRow(t.textErrorAmount, 'series-amount')}</div>
      <div class="series-reach-row">${fieldRow(t.textErrorCells, 'series-reach')}</div>
    </div>
  </div>`;

const none = -1;
const mostPoints = 255;
const trendlines: readonly Choice<number>[] = [
  [none, t.textNone],
  [TRENDLINE_TYPE_LINEAR, t.textLinear],
  [TRENDLINE_TYPE_EXP, t.textExponential],
  [TRENDLINE_TYPE_LOG, t.textLogarithm],
  [TRENDLINE_TYPE_POLY, t.textPolynomial],
  [TRENDLINE_TYPE_POWER, t.textPower],
  [TRENDLINE_TYPE_MOVING_AVG, t.textMovingAverage],
];
const errorBars: readonly Choice<number>[] = [
  [none, t.textNone],
  [ERR_VAL_TYPE_FIXED_VAL, t.textFixedValue],
  [ERR_VAL_TYPE_PERCENTAGE, t.textPercentage],
  [ERR_VAL_TYPE_STD_DEV, t.textDeviation],
  [ERR_VAL_TYPE_STD_ERR, t.textStandardError],
];
/** What bars reach where nobody has said more: a tenth is plainly seen. Ten hundredths are no ten deviations. */
const usualAmounts: Readonly<Record<number, number>> = { [ERR_VAL_TYPE_PERCENTAGE]: 10 };

/** The series of a chart, one at a time. */
export class ChartSeriesPage {
  #series: SeriesDetails;
  readonly #list: ComboBox;
  readonly #commands: Readonly<Record<'add' | 'remove' | 'up' | 'down', Button>>;
  readonly #texts: Readonly<Record<keyof SeriesTexts, InputFieldBtn>>;
  readonly #kind: ComboBox;
  readonly #shown: CheckBox;
  readonly #secondary: CheckBox;
  readonly #trendline: ComboBox;
  readonly #equation: CheckBox;
  readonly #fit: CheckBox;
  readonly #forward: MetricSpinner;
  readonly #power: MetricSpinner;
  readonly #period: MetricSpinner;
  readonly #errors: ComboBox;
  readonly #amount: MetricSpinner;

  constructor(
    private readonly dialog: FieldsDialog,
    private readonly api: FrameApi,
    private readonly chart: ChartDetails,
    private readonly onChange: () => void,
  ) {
    this.#series = chart.series[0]!;
    this.#list = dialog.choiceField('series-one', t.textOneSeries, [], 0, (index) => {
      this.#series = chart.series[index]!;
      this.#show();
    });
    const command = (caption: string, run: () => void): Button => {
      const button = new Button({
        parentEl: dialog.place('series-commands'),
        cls: 'dlg-btn',
        caption,
        canFocused: true,
      });
      button.on('click', () => {
        run();
        this.#show();
        this.onChange();
      });
      return button;
    };
    this.#commands = {
      add: command(t.textAddSeries, () => {
        this.#series = chart.addSeries();
      }),
      remove: command(t.textRemoveSeries, () => {
        const at = this.#at;
        chart.series.splice(at, 1);
        this.#series = chart.series[Math.min(chart.series.length - 1, at)]!;
      }),
      up: command(t.textMoveUp, () => this.#move(-1)),
      down: command(t.textMoveDown, () => this.#move(1)),
    };
    this.#texts = {
      name: this.#textField('series-name', t.textSeriesTitle, 'name'),
      values: this.#textField('series-values', t.textSeriesCells, 'values'),
      categories: this.#textField('series-categories', t.textCategories, 'categories'),
      errors: this.#textField('series-reach', t.textErrorCells, 'errors'),
    };
    const kinds = chartData
      .getChartData()
      .filter(({ type }) => seriesKinds.includes(type))
      .map(({ type, tip }): Choice<number> => [type, tip]);
    this.#kind = dialog.choiceField('series-kind', t.textKind, kinds, null, (kind) => this.#change({ kind }));
    this.#shown = dialog.checkField('series-shown', t.textSeriesShown, true, (isShown) => this.#change({ isShown }));
    this.#secondary = dialog.checkField('series-secondary', t.textSecondary, false, (isSecondary) =>
      this.#change({ isSecondary }),
    );
    this.#trendline = dialog.choiceField('series-trendline', t.textTrendline, trendlines, null, (type) =>
      this.#change({ trendline: type === none ? null : type }),
    );
    this.#equation = dialog.checkField('series-equation', t.textEquation, false, (hasEquation) =>
      this.#change({ hasEquation }),
    );
    this.#fit = dialog.checkField('series-fit', t.textRSquared, false, (hasRSquared) => this.#change({ hasRSquared }));
    // Measured values may be of any size.
    const limits = { minValue: 0, maxValue: Number.MAX_VALUE, decimals: 20, step: 1, defaultUnit: '' };
    this.#forward = dialog.numberField('series-forward', 0, (forward) => this.#change({ forward }), {
      ...limits,
      ariaLabel: t.textForward,
    });
    const degree = (name: string, ariaLabel: string, maxValue: number): MetricSpinner =>
      dialog.numberField(name, leastDegree, (chosen) => this.#change({ degree: chosen }), {
        ...{ minValue: leastDegree, maxValue, step: 1, allowDecimal: false, defaultUnit: '' },
        ariaLabel,
      });
    this.#power = degree('series-power', t.textPowers, mostPower);
    this.#period = degree('series-period', t.textPeriod, mostPoints);
    this.#errors = dialog.choiceField('series-errors', t.textErrorBars, errorBars, null, (type) =>
      this.#change({
        errorBars: type === none ? null : type,
        errorAmount: type === this.#series.errorBars ? this.#series.errorAmount : (usualAmounts[type] ?? 1),
      }),
    );
    this.#amount = dialog.numberField('series-amount', 0, (errorAmount) => this.#change({ errorAmount }), {
      ...limits,
      ariaLabel: t.textErrorAmount,
    });
    this.#show();
  }

  get #at(): number {
    return this.chart.series.indexOf(this.#series);
  }

  #move(by: number): void {
    const { series } = this.chart;
    const at = this.#at;
    series.splice(at, 1);
    series.splice(at + by, 0, this.#series);
  }

  /** A field for cells, or for what stands in their place. What can't be read isn't taken. */
  #textField(place: string, ariaLabel: string, name: keyof SeriesTexts): InputFieldBtn {
    const { api, chart, dialog } = this;
    const isNeeded = name === 'values' || name === 'errors';
    const field = new InputFieldBtn({
      el: dialog.place(place),
      ariaLabel,
      allowBlank: true,
      validateOnBlur: true,
      validation: (text) => {
        const error = text.trim() || isNeeded ? chart.checkText(name, text) : c_oKweError.ID.No;
        return error === c_oKweError.ID.No || seriesTextRefusal(error);
      },
    });
    const take = (): void => {
      const text = field._input.value.trim();
      if (field.checkValidate() !== true || !this.#series.texts) return;
      if (name === 'categories') chart.setCategories(this.#series, text);
      else this.#series.texts = { ...this.#series.texts, [name]: text };
      if (name === 'name') this.#series.name = chart.nameOf(text);
      this.#show();
      this.onChange();
    };
    field.on('changed:after', take);
    field.on('button:click', () => {
      const cells = cellsEngineOf(api);
      if (!cells) return;
      const position = [dialog.getLeft(), dialog.getTop()] as const;
      dialog.hide();
      pickCells(cells, field._input.value, true, position, (text) => {
        dialog.show();
        if (text === null) return;
        field.setValue(text);
        take();
      });
    });
    return field;
  }

  /** Whether all that was written can be taken. Shows the series that lacks something. */
  isComplete(): boolean {
    const { texts } = this.#series;
    const isRefused = (name: keyof SeriesTexts): boolean => {
      const field = this.#texts[name];
      return field._input.value.trim() !== (texts?.[name] ?? '') && field.checkValidate() !== true;
    };
    if (texts && (['name', 'values', 'categories', 'errors'] as const).some(isRefused)) return false;
    const lacksReach = (one: SeriesDetails): boolean =>
      one.errorBars === ERR_VAL_TYPE_CUST && one.texts !== null && !one.texts.errors;
    const empty = this.chart.series.find((one) => (one.idx < 0 && !one.texts?.values) || lacksReach(one));
    if (!empty) return true;
    this.#series = empty;
    this.#show();
    this.#texts[lacksReach(empty) ? 'errors' : 'values'].checkValidate();
    return false;
  }

  #change(values: Partial<SeriesDetails>): void {
    Object.assign(this.#series, values);
    this.#show();
    this.onChange();
  }

  #show(): void {
    const { dialog, chart } = this;
    const { kind, isShown, isSecondary, hasStatistics, trendline, forward, degree } = this.#series;
    const { hasEquation, hasRSquared, errorBars: errors, errorAmount, texts } = this.#series;
    const { series } = chart;
    this.#list.setData(series.map(({ name }, index) => ({ value: index, displayValue: name || t.textNewSeries })));
    this.#list.setValue(this.#at);
    const { add, remove, up, down } = this.#commands;
    for (const one of [add, remove]) one.setVisible(chart.canAddSeries);
    remove.setDisabled(series.length < 2);
    up.setDisabled(this.#at === 0);
    down.setDisabled(this.#at === series.length - 1);
    dialog.place('series-commands').hidden = series.length < 2 && !chart.canAddSeries;
    dialog.place('series-texts').hidden = !texts;
    for (const name of ['name', 'values', 'categories', 'errors'] as const)
      this.#texts[name].setValue(texts?.[name] ?? '');
    dialog.place('series-kind-row').hidden = kind === null;
    dialog.place('series-secondary').hidden = kind === null;
    dialog.place('series-statistics').hidden = !hasStatistics;
    this.#kind.setValue(kind, '');
    this.#shown.setValue(isShown, true);
    // Somebody must be there to be seen.
    this.#shown.setDisabled(isShown && chart.series.filter((one) => one.isShown).length < 2);
    this.#secondary.setValue(isSecondary, true);
    this.#secondary.setDisabled(!isSecondary && chart.series.filter((one) => !one.isSecondary).length < 2);
    this.#trendline.setValue(trendline ?? none);
    const canRunOn = trendline !== null && trendline !== TRENDLINE_TYPE_MOVING_AVG;
    this.#equation.setValue(hasEquation, true);
    this.#equation.setDisabled(!canRunOn);
    this.#fit.setValue(hasRSquared, true);
    this.#fit.setDisabled(!canRunOn);
    this.#forward.setValue(forward, true);
    this.#forward.setDisabled(!canRunOn);
    this.#power.setValue(Math.min(mostPower, degree), true);
    this.#period.setValue(degree, true);
    const isAverage = trendline === TRENDLINE_TYPE_MOVING_AVG;
    dialog.place('series-forward-row').hidden = isAverage;
    dialog.place('series-period-row').hidden = !isAverage;
    dialog.place('series-power-row').hidden = trendline !== TRENDLINE_TYPE_POLY;
    const ofCells: readonly Choice<number>[] = [[ERR_VAL_TYPE_CUST, t.textFromCells]];
    const isCustom = errors === ERR_VAL_TYPE_CUST;
    const offered = isCustom || texts ? [...errorBars, ...ofCells] : errorBars;
    this.#errors.setData(offered.map(([value, displayValue]) => ({ value, displayValue })));
    this.#errors.setValue(errors ?? none);
    this.#amount.setValue(errorAmount, true);
    this.#amount.setDisabled(errors === null || isCustom || errors === ERR_VAL_TYPE_STD_ERR);
    dialog.place('series-amount-row').hidden = isCustom && texts !== null;
    dialog.place('series-reach-row').hidden = !isCustom || texts === null;
  }
}
