import { MetricSpinner } from '../../../../common/main/lib/component/fields/MetricSpinner.ts';
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

const t = texts('DE.Views.SplitCellsDialog', {
  textTitle: 'Split cell',
  textColumns: 'Columns',
  textRows: 'Rows',
});

const mostParts = 64;

/** Asks into how many columns and rows a cell is to be split. */
export class SplitCellsDialog extends Window {
  readonly #fields: MetricSpinner[];

  constructor(onChosen: (columns: number, rows: number) => void) {
    super({
      title: t.textTitle,
      width: 260,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields">
        <label><span>${t.textColumns}</span><span class="columns"></span></label>
        <label><span>${t.textRows}</span><span class="rows"></span></label>
      </div>`,
      handler: (result) => {
        const [columns, rows] = this.#fields.map((field) => field.getNumberValue() ?? 1);
        if (result === 'ok') onChosen(columns!, rows!);
      },
    });
    this.render();
    this.#fields = [['.columns', 2, t.textColumns] as const, ['.rows', 1, t.textRows] as const].map(
      ([slot, value, ariaLabel]) =>
        new MetricSpinner({
          el: this.getChild(slot),
          defaultUnit: '',
          allowDecimal: false,
          minValue: 1,
          maxValue: mostParts,
          width: 90,
          value,
          ariaLabel,
        }),
    );
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    return [...this.#fields, ...this.getFooterButtons()];
  }
}
