/*
 * Lets the user tick columns in a list and hands the places of the ticked ones to the engine, for
 * slicers or for timelines. The two exported functions read the source from the engine, stop when
 * editing isn't allowed, and show a warning when there is no table or no column of dates. The
 * dialog keeps the ticks in a set of its own, because the lines of the list are built anew
 * whenever the search text changes.
 */
import { InputField } from '../../../../../common/main/lib/component/fields/InputField.ts';
import { warning } from '../../../../../common/main/lib/component/messageBoxes.ts';
import { Window } from '../../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../../common/main/lib/core/NotificationCenter.ts';
import type { Api } from '../../engine.ts';
import { slicerTexts as t } from './slicerTexts.ts';

/** So many columns are seen at a glance. */
const fewColumns = 8;

/** Asks for which columns slicers or timelines are wanted. */
class SlicerDialog extends Window {
  /**
   * Places in `columns`, not names, so two columns of the same name stay apart, and a tick
   * outlives the search that hides its line.
   */
  readonly #chosen = new Set<number>();
  readonly #search: InputField | null;

  constructor(
    title: string,
    private readonly columns: readonly string[],
    onChosen: (places: readonly number[]) => void,
  ) {
    super({
      title,
      width: 300,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields stacked"><div class="slicer-search"></div><div class="pivot-fields"></div></div>`,
      handler: (result) => {
        // The set keeps the order of ticking, so the places are sorted as numbers: ticks on 10 and
        // then 2 give [2, 10], where a plain sort would compare them as text and give [10, 2].
        if (result === 'ok') onChosen([...this.#chosen].sort((one, other) => one - other));
      },
    });
    this.render();
    const place = this.getChild('.slicer-search')!;
    place.hidden = columns.length <= fewColumns;
    this.#search = place.hidden ? null : new InputField({ el: place, placeHolder: t.textFind, ariaLabel: t.textFind });
    this.#search?._input.addEventListener('input', () => this.#list());
    // One listener on the container is enough, as change events bubble; listeners on the
    // checkboxes would be lost each time #list replaces them.
    this.getChild('.pivot-fields')!.addEventListener('change', ({ target }) => {
      const { checked, value } = target as HTMLInputElement;
      if (checked) this.#chosen.add(Number(value));
      else this.#chosen.delete(Number(value));
    });
    // Whoever has nothing to choose from has chosen.
    if (columns.length === 1) this.#chosen.add(0);
    this.#list();
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  /**
   * Maps first and filters afterwards, so that each value stays the place among all columns. With
   * Region, Date and Product, a search for "pro" leaves one line, and its value is still 2.
   */
  #list(): void {
    const wanted = this.#search?._input.value.trim().toLowerCase() ?? '';
    const lines = this.columns.map((name, place) =>
      name.toLowerCase().includes(wanted)
        ? html`<label><input type="checkbox" value="${place}"${this.#chosen.has(place) && html` checked`}> <span>${name}</span></label>`
        : null,
    );
    this.getChild('.pivot-fields')!.innerHTML = html`${lines.filter((line) => line !== null)}`.text;
  }
}

export function showSlicerDialog(api: Api): void {
  const source = api.kwe_getSlicerSource();
  if (!api.canEdit()) return;
  if (source) new SlicerDialog(t.textNewSlicers, source.columns, (places) => api.kwe_addSlicers(places)).show();
  else warning({ msg: t.errorNoTable });
}

export function showTimelineDialog(api: Api): void {
  // The places chosen here count within `dates`, not within all columns of the source.
  const dates = api.kwe_getSlicerSource()?.dates ?? [];
  if (!api.canEdit()) return;
  if (dates.length > 0) new SlicerDialog(t.textNewTimelines, dates, (places) => api.kwe_addTimelines(places)).show();
  else warning({ msg: t.errorNoDates });
}
