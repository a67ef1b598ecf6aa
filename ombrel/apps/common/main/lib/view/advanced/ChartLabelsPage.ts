import { c_oKweChartDataLabelsPos as places } from '#pravik/common/base/codes/charts.ts';
import type { ChartDetails } from '#pravik/common/charts/commands/chartDetails.ts';
import { automaticPosition } from '#pravik/common/charts/commands/labelSettings.ts';
import type { CheckBox } from '../../component/fields/CheckBox.ts';
import type { ComboBox } from '../../component/fields/ComboBox.ts';
import { InputField } from '../../component/fields/InputField.ts';
import { html, type Markup } from '../../core/markup.ts';
import { type Choice, type FieldsDialog, fieldRow } from '../FieldsDialog.ts';
import { chartTexts as t } from './chartTexts.ts';

export const chartLabelsRows = (): Markup => html`<div class="setting-columns">
    ${fieldRow(t.textPosition, 'labels-position')}${fieldRow(t.textSeparator, 'labels-separator')}
  </div>
  <div class="setting-checks">
    <div class="labels-series"></div><div class="labels-category"></div><div class="labels-value"></div><div class="labels-share"></div>
  </div>
  <div class="setting-checks chart-table"><div class="table-shown"></div><div class="table-keys"></div></div>`;

const captions: Readonly<Record<number, keyof typeof t>> = {
  [places.bestFit]: 'textBestFit',
  [places.b]: 'textBelow',
  [places.ctr]: 'textCenter',
  [places.inBase]: 'textInnerBase',
  [places.inEnd]: 'textInnerEnd',
  [places.l]: 'textLeft',
  [places.outEnd]: 'textOuterEnd',
  [places.r]: 'textRight',
  [places.t]: 'textAbove',
};

/** What stands at the points of a chart. */
export class ChartLabelsPage {
  readonly chSeriesName: CheckBox;
  readonly chCategoryName: CheckBox;
  readonly chValue: CheckBox;
  readonly txtSeparator: InputField;
  readonly #share: CheckBox;

  constructor(
    dialog: FieldsDialog,
    private readonly chart: ChartDetails,
    private readonly onChange: () => void,
  ) {
    const { labels, labelPositions, hasShares } = chart;
    const choices: Choice<number>[] = [
      [places.none, t.textNone],
      [automaticPosition, t.textAuto],
      ...labelPositions.map((place): Choice<number> => [place, t[captions[place]!]]),
    ];
    const position: ComboBox = dialog.choiceField(
      'labels-position',
      t.textPosition,
      choices,
      labels.position,
      (value) => this.onSelectDataLabels(position, { value }),
    );
    this.txtSeparator = new InputField({ el: dialog.place('labels-separator'), ariaLabel: t.textSeparator });
    this.txtSeparator.setValue(labels.separator);
    this.txtSeparator._input.addEventListener('input', () => {
      labels.separator = this.txtSeparator._input.value;
      onChange();
    });
    const part = (
      name: string,
      caption: string,
      field: 'showSerName' | 'showCatName' | 'showVal' | 'showPercent',
    ): CheckBox =>
      dialog.checkField(name, caption, labels[field], (isShown) => {
        labels[field] = isShown;
        onChange();
      });
    this.chSeriesName = part('labels-series', t.textSeriesName, 'showSerName');
    this.chCategoryName = part('labels-category', t.textCategoryName, 'showCatName');
    this.chValue = part('labels-value', t.textValue, 'showVal');
    this.#share = part('labels-share', t.textShare, 'showPercent');
    dialog.place('labels-share').hidden = !hasShares;
    this.#enable(labels.position !== places.none);
    this.#makeTable(dialog);
  }

  #makeTable(dialog: FieldsDialog): void {
    const { table, canHaveTable } = this.chart;
    dialog.place('chart-table').hidden = !canHaveTable;
    dialog.checkField('table-shown', t.textTable, table.isShown, (isShown) => {
      table.isShown = isShown;
      keys.setDisabled(!isShown);
      this.onChange();
    });
    const keys = dialog.checkField('table-keys', t.textTableKeys, table.hasKeys, (hasKeys) => {
      table.hasKeys = hasKeys;
      this.onChange();
    });
    keys.setDisabled(!table.isShown);
  }

  #enable(isOn: boolean): void {
    for (const field of [this.chSeriesName, this.chCategoryName, this.chValue, this.txtSeparator, this.#share])
      field.setDisabled(!isOn);
  }

  /** Labels that are shown say something. */
  onSelectDataLabels(_combo: ComboBox, { value }: { value: number }): void {
    const { labels } = this.chart;
    const isShown = value !== places.none;
    this.#enable(isShown);
    const isEmpty = [this.chSeriesName, this.chCategoryName, this.chValue, this.#share].every(
      (box) => !box.isChecked(),
    );
    if (isShown && isEmpty) {
      this.chValue.setValue(true, true);
      labels.showVal = true;
    }
    labels.position = value;
    this.onChange();
  }
}
