/*
 * Shows the fields of a pivot table as tick boxes and its four areas as lists of buttons, and
 * turns ticks, drags and menu choices into new settings. `#list` draws all of it from
 * `_originalProps`. Drags by mouse and by finger both end in `#drop`, which finds the place, and
 * then in `#move`, which rebuilds copies of the lists and sends them through `#change`. Sorting,
 * filters and grouping go from the menu straight to the api or to a dialog. Fields are known by
 * their index in `fields`, with -2 for the values as a group.
 */
import type { PivotSettings } from '#pravik/cell/pivots/layout/arrangePivot.ts';
import { InputField } from '../../../../../common/main/lib/component/fields/InputField.ts';
import { Menu } from '../../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem, MenuItemOptions } from '../../../../../common/main/lib/component/menus/MenuItem.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { strings } from '../../../../../common/main/lib/util/strings.ts';
import { PanelBase } from '../../../../../common/main/lib/view/settings/PanelBase.ts';
import type { Api } from '../../engine.ts';
import { orderByTouch } from './orderByTouch.ts';
import { pivotFilter, showGroupDialog, showPivotCondition, showTopDialog, showValueDialog } from './pivotDialogs.ts';
import { reasons, pivotTexts as t } from './pivotTexts.ts';

/** Stands among the fields of an axis for the values. */
const dataPlace = -2;
/**
 * These names are also keys of `PivotSettings` and the `data-area` of the sections, so a name read
 * from the page can be used to look up its list.
 */
const areas = ['filters', 'columns', 'rows', 'values'] as const;
type Area = (typeof areas)[number];
const titles = (): Readonly<Record<Area, string>> => ({
  filters: t.textFilters,
  columns: t.textColumns,
  rows: t.textRows,
  values: t.textValues,
});

/** Numbers and hours are summed up, unless a person wants something else. */
const isSummed = (field: PivotSettings['fields'][number] | undefined): boolean =>
  field?.kind === 'numbers' || field?.kind === 'times';

/** An entry of an area: its place there, and the field that it is for. */
interface Entry {
  /**
   * An entry is only good for the settings it was read from, as `at` shifts once the list changes.
   */
  readonly area: Area;
  readonly at: number;
  readonly field: number;
}

/** The fields of a pivot table, and the four places that they can have in it. */
export class PivotPanel extends PanelBase<Api, PivotSettings> {
  #search!: InputField;
  /**
   * What a mouse drags at the moment: an entry of an area, or the bare index of a field from the
   * list. Field 0 is a valid index, so tests must compare with null.
   */
  #dragged: Entry | number | null = null;
  #menu: Menu | null = null;
  /**
   * The markup last written into each element, which lets `#write` skip equal text. Whoever fills
   * one of these elements by other means makes this record wrong.
   */
  readonly #shown = new Map<Element, string>();

  constructor() {
    super('PivotPanel', t.textPivot);
  }

  /**
   * Only the frame: `#list` fills the fields and entries later. `data-area` is what `#areaAt`
   * looks for.
   */
  protected form(): Markup {
    return html`<div class="pivot-note" hidden></div>
      <div class="pivot-search"></div><div class="pivot-fields"></div>
      <div class="pivot-areas">${areas.map((area) => html`<section data-area="${area}"><h3>${titles()[area]}</h3><div class="pivot-entries"></div></section>`)}</div>`;
  }

  protected createDelayedControls(): void {
    this.#search = new InputField({ el: this.place('pivot-search'), placeHolder: t.textFind, ariaLabel: t.textFind });
    this.#search._input.addEventListener('input', () => this.#list());
    // Listens on the container, because `#write` replaces the boxes inside it and their own
    // listeners would go with them.
    this.place('pivot-fields').addEventListener('change', ({ target }) => {
      const { dataset, checked } = target as HTMLInputElement;
      this.#tick(Number(dataset['field']), checked);
    });
    const place = this.place('pivot-areas');
    place.addEventListener('click', (event) => {
      const button = (event.target as HTMLElement).closest<HTMLElement>('button[data-at]');
      const entry = button && this.#entryOf(button);
      if (!entry) return;
      // The press would close the menu again.
      event.preventDefault();
      event.stopPropagation();
      this.#showMenu(button, entry);
    });
    // The whole form takes part in the start of a drag, since fields come from the list above the
    // areas. Dropping is handled on the areas alone.
    const form = this.place('settings-form');
    form.addEventListener('dragstart', ({ target, dataTransfer }) => {
      this.#dragged = this.#draggedAs(target as HTMLElement);
      // Some browsers drag nothing without data.
      dataTransfer?.setData('text/plain', (target as HTMLElement).textContent ?? '');
    });
    form.addEventListener('dragend', () => {
      this.#dragged = null;
    });
    place.addEventListener('dragover', (event) => {
      // A browser permits a drop only where `dragover` is cancelled. Things dragged in from
      // outside leave `#dragged` null and are refused.
      if (this.#dragged !== null && this.#areaAt(event.target)) event.preventDefault();
    });
    place.addEventListener('drop', (event) => {
      if (this.#dragged !== null && this.#drop(this.#dragged, event.target as Element, event.clientY))
        event.preventDefault();
    });
    // Touch needs its own test for locked controls, as a finger isn't held back by the `disabled`
    // of a button in the way a press is. The element is turned into an entry when the finger
    // lifts, by the settings of that moment.
    orderByTouch(form, 'button[data-at], label[data-field]', (element, target, y) => {
      const dragged = this._state.DisabledControls ? null : this.#draggedAs(element);
      if (dragged !== null && target) this.#drop(dragged, target, y);
    });
  }

  /**
   * Finds the area and place under the pointer and hands them to `#move`. Returns false outside
   * the areas. Over an area but not over an entry, the place is null, which means the end.
   */
  #drop(what: Entry | number, target: Element, y: number): boolean {
    const area = this.#areaAt(target);
    const entry = target.closest<HTMLElement>('[data-at]');
    if (!area) return false;
    const at = Number(entry?.dataset['at']);
    // An entry takes the place of another one of its area. What comes from elsewhere goes above or below that.
    const isBehind = (): boolean => {
      // Entry 0 dropped on entry 2 gives the place 3; `#move` takes the entry out first and lowers
      // that to 2, where the target stood. Entry 2 dropped on entry 0 gives 0.
      if (typeof what === 'object' && what.area === area) return at > what.at;
      const { top, height } = entry!.getBoundingClientRect();
      return y > top + height / 2;
    };
    this.#move(what, area, entry && (isBehind() ? at + 1 : at));
    return true;
  }

  /** An entry of an area, or a field of the list. */
  #draggedAs(element: HTMLElement): Entry | number | null {
    // Asks for an entry first. A label in the list lies in no section, so it falls through to its
    // `data-field`.
    const { field } = element.dataset;
    return this.#entryOf(element) ?? (field === undefined ? null : Number(field));
  }

  #areaAt(target: EventTarget | null): Area | null {
    return ((target as HTMLElement).closest<HTMLElement>('section')?.dataset['area'] as Area | undefined) ?? null;
  }
  #entryOf(element: HTMLElement): Entry | null {
    const [area, { at }] = [this.#areaAt(element), element.dataset];
    if (!area || at === undefined || !this._originalProps) return null;
    // Values are objects that carry their field, while the other three areas hold bare indexes.
    const own = this._originalProps[area][Number(at)]!;
    return { area, at: Number(at), field: typeof own === 'number' ? own : own.field };
  }

  /**
   * A table that can't be rearranged has a reason in `fixedBy`: the note then takes the place of
   * search, fields and areas. For a calculated item the formulas follow, one to a line.
   */
  protected showProps({ fixedBy, formulas }: PivotSettings): void {
    const note = this.place('pivot-note');
    note.hidden = fixedBy === null;
    const shown = fixedBy === 'calculatedItem' ? formulas : [];
    note.textContent = fixedBy && [`${t.textFixed} ${reasons()[fixedBy]}`, ...shown].join('\n');
    for (const name of ['pivot-search', 'pivot-fields', 'pivot-areas']) this.place(name).hidden = fixedBy !== null;
    this.#list();
    this.fireEvent('updatescroller');
  }

  /**
   * Draws the fields that match the search, and the entries of all areas. Runs after new settings
   * and after each letter typed in the search, so it has to leave the settings alone.
   */
  #list(): void {
    const props = this._originalProps;
    if (!props) return;
    const { fields, filters, columns, rows, values } = props;
    const isLocked = this._state.DisabledControls;
    const used = new Set([...filters, ...columns, ...rows, ...values.map(({ field }) => field)]);
    const wanted = this.#search._input.value.trim().toLowerCase();
    // Misses become null and are dropped only afterwards, so `field` remains the index in the full
    // list. Filtering first would put wrong numbers into `data-field`.
    const lines = fields.map(({ name }, field) =>
      name.toLowerCase().includes(wanted)
        ? html`<label draggable="true" data-field="${field}"><input type="checkbox" data-field="${field}"${used.has(field) && html` checked`}${isLocked && html` disabled`}> <span>${name}</span></label>`
        : null,
    );
    this.#write(this.place('pivot-fields'), html`${lines.filter((line) => line !== null)}`);
    // A tick that came to nothing is taken back.
    for (const box of this.place('pivot-fields').querySelectorAll('input'))
      box.checked = used.has(Number(box.dataset['field']));
    for (const section of this.el.querySelectorAll<HTMLElement>('.pivot-areas section')) {
      const area = section.dataset['area'] as Area;
      const names =
        area === 'values'
          ? values.map(({ name }) => name)
          : props[area].map((field) => (field === dataPlace ? t.textValues : (fields[field]?.name ?? '')));
      const buttons = names.map(
        (name, at) =>
          html`<button type="button" draggable="true" data-at="${at}"${isLocked && html` disabled`} aria-label="${strings.format(t.textMenu, name)}"><span>${name}</span><i class="caret"></i></button>`,
      );
      this.#write(
        section.querySelector('.pivot-entries')!,
        html`${buttons.length ? buttons : html`<small>${t.textEmpty}</small>`}`,
      );
    }
  }

  /** What is shown already stays: a finger may be on it. */
  #write(place: Element, { text }: Markup): void {
    // Equal markup isn't written again, so the elements keep their state, ticks made by a person
    // included. That is why `#list` sets `checked` by hand as well.
    if (this.#shown.get(place) === text) return;
    this.#shown.set(place, text);
    place.innerHTML = text;
  }

  #change(settings: Partial<PivotSettings>): void {
    this.api?.kwe_changePivotTable(settings);
    this.complete();
  }

  /** Numbers are summed up, all else stands in rows. */
  #tick(field: number, isOn: boolean): void {
    const props = this._originalProps;
    if (!props) return;
    if (isOn) this.#move(field, isSummed(props.fields[field]) ? 'values' : 'rows', null);
    else {
      // Clearing a tick takes the field out of all four areas. Values may hold it several times,
      // and all of those go.
      const without = (list: readonly number[]): number[] => list.filter((one) => one !== field);
      const { filters, columns, rows, values } = props;
      this.#change({
        filters: without(filters),
        columns: without(columns),
        rows: without(rows),
        values: values.filter((one) => one.field !== field),
      });
    }
  }

  /** Puts a field, or an entry that there is, before another one of an area or at its end. */
  #move(what: Entry | number, area: Area, before: number | null): void {
    // Works on copies of the four lists: take the entry out, correct the place, put it in, send
    // all. `before` counts in the list as it was, so each removal in front of it within the same
    // area lowers it by one.
    const props = this._originalProps;
    if (!props) return;
    const field = typeof what === 'number' ? what : what.field;
    const from = typeof what === 'number' ? null : what;
    // The entry that stands for the values makes sense on an axis only, so it is refused
    // elsewhere.
    if (field === dataPlace && (area === 'filters' || area === 'values')) return;
    const lists = {
      filters: [...props.filters],
      columns: [...props.columns],
      rows: [...props.rows],
      values: [...props.values],
    };
    let at = before ?? lists[area].length;
    // Kept whole, so that a value moved within its area retains its name, way and format. Read
    // before the splice below, which would shift it.
    const moved = from?.area === 'values' ? lists.values[from.at] : undefined;
    if (from) {
      lists[from.area].splice(from.at, 1);
      if (from.area === area && from.at < at) at--;
    }
    if (area === 'values')
      lists.values.splice(
        at,
        0,
        moved ?? { field, name: '', way: isSummed(props.fields[field]) ? 'sum' : 'count', shownAs: 'normal' },
      );
    else {
      // Outside the values, a field has one place.
      for (const name of ['filters', 'columns', 'rows'] as const) {
        // With rows 4, 7, 2, ticking or dragging field 4 from the list to place 2 finds it at 0:
        // it is removed, the place drops to 1, and the rows become 7, 4, 2. An entry that came
        // from one of these areas is gone already and isn't found.
        const known = lists[name].indexOf(field);
        if (known < 0) continue;
        lists[name].splice(known, 1);
        if (name === area && known < at) at--;
      }
      lists[area].splice(at, 0, field);
    }
    this.#change(lists);
  }

  #showMenu(button: HTMLElement, entry: Entry): void {
    const { api, _originalProps: props } = this;
    if (!api || !props) return;
    const { area, at, field } = entry;
    const item = (caption: string, run: () => void): MenuItemOptions => ({ caption, value: run });
    // The values as a group can move between rows and columns, the same limit that `#move` keeps.
    const others = areas.filter((one) => one !== area && (field !== dataPlace || one === 'rows' || one === 'columns'));
    const moves = others.map((one) => item(`${t.textMoveTo}: ${titles()[one]}`, () => this.#move(entry, one, null)));
    const items: MenuItemOptions[] = [...moves];
    if (at > 0) items.push(item(t.textUp, () => this.#move(entry, area, at - 1)));
    // Two further, not one: from 0 the place is 2, and `#move` lowers it to 1 after taking the
    // entry out. With `at + 1` the entry would land where it was.
    if (at < props[area].length - 1) items.push(item(t.textDown, () => this.#move(entry, area, at + 2)));
    if (area === 'values') items.push(item(t.textSettings, () => showValueDialog(api, props, at)));
    else if (field !== dataPlace) {
      // Gives a function for the menu. `value` is the place of the value to sort by, and null
      // sorts without one.
      const sort =
        (order: 'ascending' | 'descending', value: number | null = null) =>
        (): void =>
          api.kwe_sortPivotField(field, order, value);
      if (area !== 'filters') {
        items.push({ caption: '--' }, item(t.textSortUp, sort('ascending')), item(t.textSortDown, sort('descending')));
        for (const [place, { name }] of props.values.entries())
          items.push(
            item(strings.format(t.textSortByMore, name), sort('descending', place)),
            item(strings.format(t.textSortByLess, name), sort('ascending', place)),
          );
      }
      items.push(
        { caption: '--' },
        item(t.textFilter, () => pivotFilter(api, field).show()),
      );
      if (area !== 'filters') items.push(item(t.textCondition, () => showPivotCondition(api, props, field)));
      if (area !== 'filters' && props.values.length > 0)
        items.push(item(t.textTop, () => showTopDialog(api, props, field)));
      if (props.fields[field]!.kind !== 'texts')
        items.push(item(t.textGroup, () => showGroupDialog(api, props, field)));
      // Grouping by nothing is how groups are taken off, so this is offered only where there are
      // some.
      if (api.kwe_getPivotGroups(field).length > 0)
        items.push(item(t.textUngroup, () => api.kwe_groupPivotField(field, { by: [] })));
    }
    if (field !== dataPlace)
      items.push(
        { caption: '--' },
        item(t.textRemove, () => this.#remove(entry)),
      );
    // One menu at a time: the former one is discarded before its field is overwritten.
    this.#menu?.discard();
    this.#menu = new Menu({ items });
    // Each choice carries its own function as its value, so one listener serves all of them.
    this.#menu.on('item:click', (_menu: Menu, { value }: MenuItem) => (value as () => void)());
    const { left, bottom, top } = button.getBoundingClientRect();
    // Shown below the button first, since its height can be measured only once it is laid out.
    this.#menu.showAt(left, bottom);
    const { offsetHeight } = this.#menu.menuRoot;
    // If it runs past the window it opens upwards: with the button from 700 to 724, a menu of 300
    // and a window of 800, it moves to 400. It stays at least 8 pixels from the top.
    if (bottom + offsetHeight > innerHeight)
      this.#menu.showAt(left, Math.max(8, Math.min(top, innerHeight) - offsetHeight));
  }

  /**
   * Removes by place and not by field, so another value made from the same field stays.
   */
  #remove({ area, at }: Entry): void {
    const props = this._originalProps;
    if (props) this.#change({ [area]: props[area].filter((_, place) => place !== at) });
  }
}
