import type { FilterValue } from '#pravik/cell/tables/filterRows.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import { InputField } from '../../../../common/main/lib/component/InputField.ts';
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';

const t = texts('SSE.Views.FilterDialog', {
  textTitle: 'Filter',
  textSortUp: 'Sort from A to Z',
  textSortDown: 'Sort from Z to A',
  textSearch: 'Find',
  textAll: 'All',
  textBlank: '(Blank)',
});

/** More values make a list that nobody reads: the search finds them. */
const mostItems = 1000;

export interface FilterActions {
  /** Null for all values. */
  filter(texts: readonly string[] | null): void;
  sort(isDescending: boolean): void;
}

/** Chooses the values of a column that a filter shows, and sorts by it. */
export class FilterDialog extends Window {
  readonly #values: readonly FilterValue[];
  readonly #chosen: Set<string>;
  readonly #search: InputField;

  constructor(values: readonly FilterValue[], actions: FilterActions) {
    super({
      title: t.textTitle,
      width: 300,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="filter-dialog"><div class="filter-sort"></div><div class="filter-search"></div><div class="filter-values scroller"></div></div>`,
      handler: (result) => {
        if (result === 'ok') actions.filter(this.#chosen.size === values.length ? null : [...this.#chosen]);
      },
    });
    this.#values = values;
    this.#chosen = new Set(values.filter(({ isShown }) => isShown).map(({ text }) => text));
    this.render();
    for (const [caption, iconCls, isDescending] of [
      [t.textSortUp, 'btn-sort-up', false],
      [t.textSortDown, 'btn-sort-down', true],
    ] as const) {
      const parentEl = this.getChild('.filter-sort');
      const button = new Button({ cls: 'btn-toolbar', iconCls, caption, parentEl, canFocused: true });
      button.on('click', () => {
        this.close();
        actions.sort(isDescending);
      });
    }
    this.#search = new InputField({
      el: this.getChild('.filter-search'),
      placeHolder: t.textSearch,
      ariaLabel: t.textSearch,
    });
    this.#search._input.addEventListener('input', () => this.#list());
    this.getChild('.filter-values')!.addEventListener('change', ({ target }) =>
      this.#onChange(target as HTMLInputElement),
    );
    this.#list();
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  /** The values that the search finds. */
  get #found(): readonly FilterValue[] {
    const wanted = this.#search._input.value.trim().toLowerCase();
    return this.#values.filter(({ text }) => text.toLowerCase().includes(wanted));
  }

  #list(): void {
    const found = this.#found;
    const item = (text: string, index: number, isOn: boolean) =>
      html`<label><input type="checkbox" data-index="${index}"${isOn && html` checked`}> <span>${text}</span></label>`;
    const items = found
      .slice(0, mostItems)
      .map(({ text }, index) => item(text || t.textBlank, index, this.#chosen.has(text)));
    const isAll = found.every(({ text }) => this.#chosen.has(text));
    this.getChild('.filter-values')!.innerHTML = html`${item(t.textAll, -1, isAll)}${items}`.text;
  }

  #onChange({ dataset, checked }: HTMLInputElement): void {
    const index = Number(dataset['index']);
    const found = this.#found;
    for (const { text } of index < 0 ? found : found.slice(index, index + 1)) {
      if (checked) this.#chosen.add(text);
      else this.#chosen.delete(text);
    }
    this.#list();
  }

  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    const buttons = this.getFooterButtons();
    // On a phone the first one would bring up the keyboard.
    return matchMedia('(pointer: coarse)').matches ? [...buttons, this.#search] : [this.#search, ...buttons];
  }
}
