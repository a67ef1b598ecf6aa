/*
 * Lists the watched cells with their values and formulas in a window that leaves the sheet usable,
 * and redraws that list when the engine reports a selection change. The engine holds the watches:
 * each drawing and each click asks for them anew, and the buttons carry just an index into that
 * array. One click listener on the container serves the buttons, because a drawing replaces them.
 * Closing the window takes its callback off the engine again.
 */
import { FocusManager } from '../../../../common/main/lib/component/FocusManager.ts';
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.WatchWindow', {
  textTitle: 'Watched cells',
  textNone: 'Select cells, and choose “Watch cells”.',
  textRemove: 'Watch it no longer',
  textRemoveAll: 'Watch none of them any longer',
});

/** Shows the values of watched cells while people work on. */
export class WatchWindow extends Window {
  /**
   * An arrow function in a field, so that registering and unregistering pass the same function
   * object, with this bound to the window.
   */
  private readonly onChange = (): void => this.#list();

  constructor(private readonly api: Api) {
    super({
      title: t.textTitle,
      width: 340,
      modal: false,
      buttons: null,
      tpl: html`<div class="sheet-rules scroller"></div>`,
    });
    this.render();
    this.getChild('.sheet-rules')!.addEventListener('click', ({ target }) => {
      const { place, action } = (target as HTMLElement).dataset;
      const watches = api.kwe_getWatches();
      // The button that removes all has no place: Number(undefined) is NaN and finds no watch. Its
      // action must therefore be tested before the return for a missing watch, which catches
      // clicks beside the buttons.
      const watch = watches[Number(place)];
      if (action === 'removeall') api.kwe_removeWatches(watches);
      else if (!watch) return;
      else if (action === 'remove') api.kwe_removeWatches([watch]);
      else api.kwe_showWatch(watch);
      NotificationCenter.trigger('edit:complete', this);
    });
    // The view tells of its selection after each change, too.
    api.kwe_registerCallback('kwe_onSelectionChanged', this.onChange);
    this.on('close', () => {
      api.kwe_unregisterCallback('kwe_onSelectionChanged', this.onChange);
      NotificationCenter.trigger('edit:complete', this);
    });
    this.#list();
  }

  /** Who came by keys goes on with them here, everybody else in the cells. */
  override show(x?: number, y?: number): this {
    // Read before the window opens, as opening it may move the focus away from the button that was
    // used.
    const { activeElement } = document;
    const isByKeys = activeElement instanceof HTMLButtonElement && activeElement.matches(':focus-visible');
    super.show(x, y);
    // After a command, the cells have the focus.
    if (isByKeys) setTimeout(() => FocusManager.focusFirst(this, this.$window!));
    return this;
  }

  #list(): void {
    const watches = this.api.kwe_getWatches();
    const canEdit = this.api.canEdit();
    const lines = watches.map(
      ({ place, value, formula }, index) => html`<div>
        <span><button type="button" class="watch-place" data-place="${index}">${place}</button> <b>${value}</b><br><small>${formula}</small></span>
        ${canEdit && html`<button type="button" data-place="${index}" data-action="remove" title="${t.textRemove}" aria-label="${t.textRemove}">✕</button>`}
      </div>`,
    );
    const list = this.getChild('.sheet-rules');
    const all = html`<div><button type="button" class="watch-place" data-action="removeall">${t.textRemoveAll}</button></div>`;
    if (list)
      list.innerHTML =
        html`${lines.length ? lines : html`<p>${t.textNone}</p>`}${canEdit && lines.length > 1 && all}`.text;
  }
}
