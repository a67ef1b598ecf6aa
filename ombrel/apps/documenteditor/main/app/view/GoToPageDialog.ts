/*
 * Asks for a page number in a small window and hands it to a callback once OK is chosen. The
 * constructor draws the window itself, because the number field is built inside the drawn markup.
 * Closing by whichever button announces 'edit:complete'.
 */
import { MetricSpinner } from '../../../../common/main/lib/component/fields/MetricSpinner.ts';
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

const t = texts('DE.Views.GoToPageDialog', { textTitle: 'Go to page' });

/** Asks for the number of a page, from 1 on. */
export class GoToPageDialog extends Window {
  readonly #field: MetricSpinner;

  constructor(current: number, count: number, onChosen: (page: number) => void) {
    super({
      title: t.textTitle,
      width: 260,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-row"><div class="page-field"></div><span>/ ${count}</span></div>`,
      handler: (result) => {
        // An empty field hands on the page that was current, so the callback gets a number in that
        // case too.
        if (result === 'ok') onChosen(this.#field.getNumberValue() ?? current);
      },
    });
    // Must come before the field is made: getChild looks for '.page-field' in the drawn window.
    this.render();
    this.#field = new MetricSpinner({
      el: this.getChild('.page-field'),
      defaultUnit: '',
      allowDecimal: false,
      minValue: 1,
      maxValue: count,
      value: current,
      ariaLabel: t.textTitle,
    });
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  /** People type the number at once, also on a phone. */
  override show(x?: number, y?: number): this {
    super.show(x, y);
    // With the old number selected, the first digit typed replaces it.
    this.#field.$input.select();
    return this;
  }

  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    return [this.#field, ...this.getFooterButtons()];
  }
}
