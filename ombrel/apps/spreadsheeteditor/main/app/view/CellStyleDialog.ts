/*
 * Offers the cell styles as buttons, drawn with their own look, and sets the one that is pressed
 * on the cells. However the dialog is closed, edit:complete is triggered.
 */
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../engine.ts';
import { cellStyleCaption } from './cellStyleNames.ts';

const t = texts('SSE.Views.CellStyleDialog', { textTitle: 'Cell style' });

/** Shows the styles of cells, each as it looks. */
export class CellStyleDialog extends Window {
  constructor(api: Api) {
    super({
      title: t.textTitle,
      width: 450,
      buttons: ['cancel'],
      tpl: html`<div class="cell-styles scroller">${api
        .kwe_getCellStyles()
        .map(
          ({ name, look, sample }) =>
            html`<button type="button" data-name="${name}" style="${look}">${cellStyleCaption(name)}${sample && html` <small>${sample}</small>`}</button>`,
        )}</div>`,
    });
    this.render();
    // One listener serves all buttons. A press may hit the small sample inside a button, so
    // closest looks for the button around it; a press between buttons finds none and does nothing.
    // The name comes from data-name, since the caption may differ from it.
    this.getChild('.cell-styles')!.addEventListener('click', ({ target }) => {
      const name = (target as HTMLElement).closest('button')?.dataset['name'];
      if (name === undefined) return;
      this.close();
      api.kwe_setCellStyle(name);
    });
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }
}
