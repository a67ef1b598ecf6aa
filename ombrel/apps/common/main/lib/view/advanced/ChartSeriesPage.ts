import type { ChartDetails } from '#pravik/common/charts/commands/chartDetails.ts';
import { type SeriesDetails, seriesKinds } from '#pravik/common/charts/commands/seriesDetails.ts';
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
import type { CheckBox } from '../../component/CheckBox.ts';
import type { ComboBox } from '../../component/ComboBox.ts';
import type { MetricSpinner } from '../../component/MetricSpinner.ts';
import { html, type Markup } from '../../core/markup.ts';
import { chartData } from '../../util/chartData.ts';
import { type Choice, type FieldsDialog, fieldRow } from '../FieldsDialog.ts';
import { chartTexts as t } from './chartTexts.ts';

export const chartSeriesRows = (): Markup => html`<div class="setting-columns">
    ${fieldRow(t.textOneSeries, 'series-one')}
    <div class="series-kind-row">${fieldRow(t.textKind, 'series-kind')}</div>
  </div>
  <div class="setting-checks"><div class="series-shown"></div><div class="series-secondary"></div></div>
  <div class="series-statistics">
    <div class="setting-columns">
      ${fieldRow(t.textTrendline, 'series-trendline')}${fieldRow(t.textForward, 'series-forward')}
    </div>
    <div class="setting-checks"><div class="series-equation"></div></div>
    <div class="setting-columns">
      ${fieldRow(t.textErrorBars, 'series-errors')}${fieldRow(t.textErrorAmount, 'series-amount')}
    </div>
  </div>`;

const none = -1;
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
/** What bars reach where nobody has said more: a tenth is plainly seen. */
const usualAmounts: Readonly<Record<number, number>> = { [ERR_VAL_TYPE_PERCENTAGE]: 10 };

/** The series of a chart, one at a time. */
export class ChartSeriesPage {
  #series: SeriesDetails;
  readonly #kind: ComboBox;
  readonly #shown: CheckBox;
  readonly #secondary: CheckBox;
  readonly #trendline: ComboBox;
  readonly #equation: CheckBox;
  readonly #forward: MetricSpinner;
  readonly #errors: ComboBox;
  readonly #amount: MetricSpinner;

  constructor(
    private readonly dialog: FieldsDialog,
    private readonly chart: ChartDetails,
    private readonly onChange: () => void,
  ) {
    const all = chart.series;
    this.#series = all[0]!;
    const names = all.map(({ name }, index): Choice<number> => [index, name]);
    dialog.choiceField('series-one', t.textOneSeries, names, 0, (index) => {
      this.#series = all[index]!;
      this.#show();
    });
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
    const limits = { minValue: 0, maxValue: 1e6, step: 1, defaultUnit: '' };
    this.#forward = dialog.numberField('series-forward', 0, (forward) => this.#change({ forward }), {
      ...limits,
      ariaLabel: t.textForward,
    });
    this.#errors = dialog.choiceField('series-errors', t.textErrorBars, errorBars, null, (type) =>
      this.#change({
        errorBars: type === none ? null : type,
        errorAmount: this.#series.errorAmount || (usualAmounts[type] ?? 1),
      }),
    );
    this.#amount = dialog.numberField('series-amount', 0, (errorAmount) => this.#change({ errorAmount }), {
      ...limits,
      ariaLabel: t.textErrorAmount,
    });
    this.#show();
  }

  #change(values: Partial<SeriesDetails>): void {
    Object.assign(this.#series, values);
    this.#show();
    this.onChange();
  }

  #show(): void {
    const { dialog, chart } = this;
    const { kind, isShown, isSecondary, hasStatistics, trendline, hasEquation, forward } = this.#series;
    const { errorBars: errors, errorAmount } = this.#series;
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
    this.#forward.setValue(forward, true);
    this.#forward.setDisabled(!canRunOn);
    const ofCells: readonly Choice<number>[] = [[ERR_VAL_TYPE_CUST, t.textFromCells]];
    const offered = errors === ERR_VAL_TYPE_CUST ? [...errorBars, ...ofCells] : errorBars;
    this.#errors.setData(offered.map(([value, displayValue]) => ({ value, displayValue })));
    this.#errors.setValue(errors ?? none);
    this.#amount.setValue(errorAmount, true);
    this.#amount.setDisabled(errors === null || errors === ERR_VAL_TYPE_CUST || errors === ERR_VAL_TYPE_STD_ERR);
  }
}
