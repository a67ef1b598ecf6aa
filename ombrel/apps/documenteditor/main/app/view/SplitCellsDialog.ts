/*
 * Shows a small window with two whole-number fields and, on OK, passes their values to the
 * engine's SplitCell. The engine supplies the upper limit for columns when the window is built,
 * while the limit for rows is fixed here. Closing the window in whatever way announces the end of
 * the edit.
 */
import { MetricSpinner } from '../../../../common/main/lib/component/fields/MetricSpinner.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { PlacedWindow } from '../../../../common/main/lib/view/PlacedWindow.ts';
import type { TextEditorApi } from '../engine.ts';

const t = texts('DE.Views.SplitCellsDialog', {
  textTitle: 'Split cell',
  textColumns: 'Columns',
  textRows: 'Rows',
});

const mostRows = 64;

/** Asks into how many columns and rows a cell is to be split. */
export class SplitCellsDialog extends PlacedWindow {
  /**
   * Columns first, then rows: the handler takes the values apart by this order.
   */
  readonly #fields: MetricSpinner[];

  constructor(api: Pick<TextEditorApi, 'SplitCell' | 'kwe_getMostSplitColumns'>) {
    super({
      title: t.textTitle,
      width: 260,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields">
        <label><span>${t.textColumns}</span><span class="columns"></span></label>
        <label><span>${t.textRows}</span><span class="rows"></span></label>
      </div>`,
      // Runs for cancel too, so the result is checked before splitting. A field without a number
      // counts as 1.
      handler: (result) => {
        const [columns, rows] = this.#fields.map((field) => field.getNumberValue() ?? 1);
        if (result === 'ok') api.SplitCell(columns!, rows!);
      },
    });
    // The slots must exist before getChild can find them for the spinners.
    this.render();
    const mostColumns = api.kwe_getMostSplitColumns();
    // Two columns are suggested unless fewer fit: a limit of 5 starts at 2, a limit of 1 starts at
    // 1.
    const fields = [
      ['.columns', Math.min(2, mostColumns), mostColumns, t.textColumns],
      ['.rows', 1, mostRows, t.textRows],
    ] as const;
    this.#fields = fields.map(
      ([slot, value, maxValue, ariaLabel]) =>
        new MetricSpinner({
          el: this.getChild(slot),
          defaultUnit: '',
          allowDecimal: false,
          minValue: 1,
          maxValue,
          width: 90,
          value,
          ariaLabel,
        }),
    );
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  override getFocusedComponents(): ReturnType<PlacedWindow['getFocusedComponents']> {
    return [...this.#fields, ...this.getFooterButtons()];
  }
}
