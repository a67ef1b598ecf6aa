/*
 * Offers the styles of tables as buttons made of their colors and passes the name of the pressed
 * one to onChosen. The styles are read from the api once, when the dialog is made.
 */
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.TableStyleDialog', { textTitle: 'Table style' });

/** Shows the styles of tables by their colors. */
export class TableStyleDialog extends Window {
  /**
   * With isPivot set, the api is asked for the styles of pivot tables. Closing without a choice
   * doesn't call onChosen.
   */
  constructor(api: Api, onChosen: (name: string) => void, isPivot = false) {
    // Read before super, because the template given to it already needs the styles; this can't be
    // used yet, but api is a plain parameter. A color that is missing is drawn as white.
    const styles = api.kwe_getTableStyles(isPivot);
    super({
      title: t.textTitle,
      width: 350,
      buttons: ['cancel'],
      tpl: html`<div class="table-styles scroller">${styles.map(
        ({ name, colors }) =>
          html`<button type="button" data-name="${name}" title="${name}" aria-label="${name}">${colors.map((color) => html`<i style="background:${color ?? '#ffffff'}"></i>`)}</button>`,
      )}</div>`,
    });
    this.render();
    this.getChild('.table-styles')!.addEventListener('click', ({ target }) => {
      // A press mostly lands on a colored strip inside a button, so the name is looked for on the
      // button around it. Between the buttons there is none, and the press is ignored.
      const name = (target as HTMLElement).closest('button')?.dataset['name'];
      if (name === undefined) return;
      // The dialog is closed before the choice is passed on, so whatever onChosen opens doesn't
      // meet it.
      this.close();
      onChosen(name);
    });
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }
}
