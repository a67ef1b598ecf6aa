/*
 * Builds a dialog that filters a column by its values, its colors or a condition, and sorts by it.
 * The ticked values are kept as a set of the very objects that the content brings. Typing and
 * ticking both run #list, which draws the boxes anew from #found; each box carries a range of
 * places in #found, and #onChange turns that range back into values. This works because #found
 * keeps the order of the values. OK hands #wanted to the engine, while the other buttons close the
 * dialog first and then act at once.
 */
import type { ColumnContent, FilterValue } from '#pravik/cell/tables/filterRows.ts';
import { c_oKweSortOptions as Order } from '#pravik/common/base/codes/sorting.ts';
import { splitSerialDate } from '#pravik/common/numbers/serialDates.ts';
import { SoughtText } from '#pravik/common/text/SoughtText.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import { enterControl } from '../../../../common/main/lib/component/FocusManager.ts';
import { InputField } from '../../../../common/main/lib/component/fields/InputField.ts';
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { html, type Markup } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../engine.ts';
import { showConditionDialog } from './conditionDialog.ts';

const t = texts('SSE.Views.FilterDialog', {
  textTitle: 'Filter',
  textSortUp: 'Sort from A to Z',
  textSortDown: 'Sort from Z to A',
  textCondition: 'Filter by a condition…',
  textClear: 'Show all rows of the column',
  textFillFirst: 'Sort: fill color first',
  textFontFirst: 'Sort: text color first',
  textFills: 'Fill color',
  textFonts: 'Text color',
  textNoColor: 'No color',
  textSearch: 'Find',
  textAll: 'All',
  textBlank: '(Blank)',
});

/** More values make a list that nobody reads: the search finds them. */
const mostItems = 1000;

/** Values that follow each other and are ticked together: a year, a month, or one alone. */
interface Entry {
  readonly caption: string;
  readonly from: number;
  /**
   * Both places count in the list given to entriesOf, and this one is included: a value alone has
   * the same number twice.
   */
  readonly to: number;
  /**
   * Empty for a value alone; #list draws a group that opens where it is not.
   */
  readonly inner: readonly Entry[];
}

/** Days by their months and years; other values each for itself. */
function entriesOf(values: readonly FilterValue[], months: readonly string[]): Entry[] {
  // Calls itself one level deeper for each group: depth 0 makes years, 1 months, 2 the days
  // themselves. Two days of January 2024 and one of March 2024, at places 0 to 2, give the year 0
  // to 2, in it January 0 to 1 and March 2 to 2, and in those the days. A value that is no day
  // stays alone.
  const groups = (from: number, to: number, depth: number): Entry[] => {
    const entries: Entry[] = [];
    // The step is at the end of the body, since a group takes as many places as it has values.
    // With no values, to is -1 and nothing is made.
    for (let start = from; start <= to; ) {
      const { day, text } = values[start]!;
      let end = start;
      if (day === null || depth === 2)
        entries.push({ caption: text || t.textBlank, from: start, to: start, inner: [] });
      else {
        const { year, month } = splitSerialDate(day);
        const isSame = (other: number | null): boolean => {
          const parts = other === null ? null : splitSerialDate(other);
          return parts?.year === year && (depth === 0 || parts.month === month);
        };
        // Takes in neighbors only: days of one year with another value between them become two
        // groups.
        while (end < to && isSame(values[end + 1]!.day)) end++;
        const caption = depth === 0 ? String(year) : months[month]!;
        entries.push({ caption, from: start, to: end, inner: groups(start, end, depth + 1) });
      }
      start = end + 1;
    }
    return entries;
  };
  return groups(0, values.length - 1, 0);
}

/** What the dialog asks for a column of a table, or for a field of a pivot table. */
type FilterEngine = Pick<
  Api,
  'kwe_getMonthNames' | 'kwe_isFiltered' | 'applyColumnFilter' | 'kwe_sortFiltered' | 'kwe_filterByValues'
>;

export interface FilterExtras {
  readonly title: string;
  readonly commands: readonly (readonly [caption: string, icon: string, run: () => void])[];
}

/** Chooses what a filter shows of a column, and sorts by it. */
export class FilterDialog extends Window {
  readonly #values: readonly FilterValue[];
  readonly #chosen: Set<FilterValue>;
  readonly #search: InputField;
  /** Something was ticked, or unticked, among what the search finds. */
  #isTicked = false;

  constructor(
    private readonly api: FilterEngine,
    private readonly row: number,
    private readonly col: number,
    private readonly content: ColumnContent,
    /** Filters by more than values. */
    private readonly tables: Api | null = null,
    /** What else can be done, each with its caption and icon. */
    { title, commands }: FilterExtras = { title: t.textTitle, commands: [] },
  ) {
    const { values } = content;
    super({
      title,
      width: 300,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="filter-dialog"><div class="filter-sort"></div><div class="filter-colors"></div><div class="filter-search"></div><div class="filter-values scroller"></div></div>`,
      // Neither list has a value twice, so the same count with no unshown value among the wanted
      // ones means the same choice. With 3 shown, 2 wanted are a change, and so are 3 of which one
      // was not shown.
      handler: (result) => {
        const wanted = this.#wanted;
        const shown = values.filter(({ isShown }) => isShown);
        // A condition stays one where nobody chooses other values.
        const isChanged = wanted.length !== shown.length || wanted.some(({ isShown }) => !isShown);
        if (result === 'ok' && isChanged) api.kwe_filterByValues(row, col, values, wanted);
      },
    });
    this.#values = values;
    this.#chosen = new Set(values.filter(({ isShown }) => isShown));
    this.render();
    this.#button(t.textSortUp, 'btn-sort-up', () => api.kwe_sortFiltered(row, col, Order.Ascending));
    this.#button(t.textSortDown, 'btn-sort-down', () => api.kwe_sortFiltered(row, col, Order.Descending));
    if (api.kwe_isFiltered(row, col))
      this.#button(t.textClear, 'btn-filter-clear', () => api.applyColumnFilter(row, col, null));
    // A condition needs more of the engine than FilterEngine names, so the button depends on the
    // whole of it being given.
    if (tables) this.#button(t.textCondition, 'btn-filter', () => showConditionDialog(tables, row, col, content.kind));
    for (const [caption, icon, run] of commands) this.#button(caption, icon, run);
    this.#showColors();
    this.#search = new InputField({
      el: this.getChild('.filter-search'),
      placeHolder: t.textSearch,
      ariaLabel: t.textSearch,
    });
    // In a new search nothing is ticked yet, so OK can mean what it finds. Earlier ticks stay in
    // #chosen.
    this.#search._input.addEventListener('input', () => {
      this.#isTicked = false;
      this.#list();
    });
    const list = this.getChild('.filter-values')!;
    list.addEventListener('change', ({ target }) => this.#onChange(target as HTMLInputElement));
    list.addEventListener('keydown', (event) => this.#onListKey(event));
    const onToggle = ({ target }: Event): void => {
      const group = target as HTMLDetailsElement;
      // A closed group may hide the box that Tab stops at, so its head takes over. The focus
      // itself is not moved.
      if (!group.open) this.#stopAt(group.querySelector('input') ?? undefined, false);
    };
    // Toggle events do not bubble, so they are caught on their way down.
    list.addEventListener('toggle', onToggle, true);
    this.#search._input.addEventListener('keydown', (event) => {
      if (event.key !== 'ArrowDown') return;
      event.preventDefault();
      this.#stopAt(this.#boxes[0], true);
    });
    this.#list();
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  /**
   * Closes before it runs, so a dialog that the command opens comes after this one.
   */
  #button(caption: string, iconCls: string, run: () => void): void {
    const parentEl = this.getChild('.filter-sort');
    const button = new Button({ cls: 'btn-toolbar', iconCls, caption, parentEl, canFocused: true });
    button.on('click', () => {
      this.close();
      run();
    });
  }

  /** A press on a color shows the cells that have it, or brings them to the top. */
  #showColors(): void {
    const { api, row, col, content } = this;
    const place = this.getChild('.filter-colors')!;
    // A color needs all six digits: 255 is ff and becomes #0000ff.
    const colorOf = (rgb: number): string => `#${rgb.toString(16).padStart(6, '0')}`;
    // The buttons carry a place in the list and not the color itself, since an entry can also
    // stand for no color.
    const line = (caption: string, colors: ColumnContent['fills'], isFill: boolean, isSort = false): Markup | false =>
      colors.length > 0 &&
      html`<div><span>${caption}</span>${colors.map(
        (color, index) =>
          html`<button type="button" data-fill="${Number(isFill)}" data-sort="${Number(isSort)}" data-index="${index}" style="${color && `background:${colorOf(color.rgb)}`}" aria-label="${color ? colorOf(color.rgb) : t.textNoColor}" title="${color ? '' : t.textNoColor}"></button>`,
      )}</div>`;
    place.innerHTML =
      html`${line(t.textFills, content.fills, true)}${line(t.textFonts, content.fonts, false)}${line(t.textFillFirst, content.fills, true, true)}${line(t.textFontFirst, content.fonts, false, true)}`.text;
    place.addEventListener('click', ({ target }) => {
      const { fill, index, sort } = (target as HTMLElement).dataset;
      if (index === undefined) return;
      const isFill = fill === '1';
      this.close();
      const color = (isFill ? content.fills : content.fonts)[Number(index)]!;
      if (sort === '1') api.kwe_sortFiltered(row, col, isFill ? Order.ByColorFill : Order.ByColorFont, color);
      else this.tables?.kwe_filterByColor(row, col, color, isFill);
    });
  }

  /** The values that the search finds: days also by the month that the list shows them under, alone or with its year. */
  get #found(): readonly FilterValue[] {
    const typed = this.#search._input.value.trim();
    const sought = new SoughtText(typed);
    const months = this.api.kwe_getMonthNames();
    // In some languages names of months end with others, or are numbers: "十一月" is not "一月", nor is "Tháng 12" "Tháng 1".
    const soughtMonth = new SoughtText(` ${typed}${/\d$/.test(typed) ? ' ' : ''}`);
    // The spaces tie the search to the start of a word and, after a digit, to its end: "March 2"
    // is sought as " March 2 ", which does not stand in " March 2024 ", while " Mar" does.
    const isInMonth = (day: number): boolean => {
      const { year, month } = splitSerialDate(day);
      return soughtMonth.isIn(` ${months[month]} ${year} `);
    };
    // Part of a year would find too much: who types "2" means what stands in the cells.
    const hasName = /\p{L}/u.test(typed);
    return this.#values.filter(({ text, day }) => sought.isIn(text) || (hasName && day !== null && isInMonth(day)));
  }

  /** Who searches and ticks nothing means what was found. */
  get #wanted(): readonly FilterValue[] {
    // After a tick the choice in the whole column counts, with ticked values that the search does
    // not find.
    if (!this.#search._input.value.trim() || this.#isTicked) return [...this.#chosen];
    const found = this.#found;
    const ticked = found.filter((value) => this.#chosen.has(value));
    // Of 3 found values with 1 ticked from before, that 1 is wanted; with none ticked, all 3 are.
    return ticked.length ? ticked : found;
  }

  /**
   * Replaces the elements, so it first notes which groups are open and which box has the tab stop
   * and the focus, and gives these back by place.
   */
  #list(): void {
    const found = this.#found;
    // A group is ticked when all its values are. An empty range passes too, so the box for all is
    // ticked when nothing is found.
    const isOn = ({ from, to }: Entry): boolean => found.slice(from, to + 1).every((value) => this.#chosen.has(value));
    const label = (entry: Entry): Markup =>
      html`<label><input type="checkbox" data-from="${entry.from}" data-to="${entry.to}"${isOn(entry) && html` checked`}> <span>${entry.caption}</span></label>`;
    const list = (entries: readonly Entry[]): Markup[] =>
      entries.map((entry) =>
        entry.inner.length > 0
          ? html`<details><summary tabindex="-1">${label(entry)}</summary>${list(entry.inner)}</details>`
          : label(entry),
      );
    const place = this.getChild('.filter-values')!;
    const open = Array.from(place.querySelectorAll('details'), (one) => one.open);
    const known = [...place.querySelectorAll('input')];
    const at = known.findIndex(({ tabIndex }) => tabIndex === 0);
    const isFocused = known[at] === document.activeElement;
    // Reaches beyond mostItems: with 1500 values found, 1000 are listed, but this box stands for
    // places 0 to 1499.
    const all = { caption: t.textAll, from: 0, to: found.length - 1, inner: [] };
    place.innerHTML =
      html`${label(all)}${list(entriesOf(found.slice(0, mostItems), this.api.kwe_getMonthNames()))}`.text;
    // Comes before the focus is given back, since a box in a closed group cannot take it. After a
    // tick the groups are the same; after a new search the states go by place alone.
    for (const [index, one] of place.querySelectorAll('details').entries()) one.open = open[index] ?? false;
    const boxes = place.querySelectorAll('input');
    this.#stopAt(boxes[at] ?? boxes[0], isFocused);
    // A column without any value would have nothing to be filtered by.
    this.getFooterButtons()[0]!.setDisabled(this.#values.length > 0 && this.#wanted.length === 0);
  }

  #onChange({ dataset, checked }: HTMLInputElement): void {
    // Set before #list, which asks #wanted whether OK has anything to do.
    this.#isTicked = true;
    for (const value of this.#found.slice(Number(dataset['from']), Number(dataset['to']) + 1)) {
      if (checked) this.#chosen.add(value);
      else this.#chosen.delete(value);
    }
    this.#list();
  }

  // Tab stops at the list once; arrows go through it, and open and close its groups

  get #boxes(): HTMLInputElement[] {
    const boxes = [...this.getChild('.filter-values')!.querySelectorAll('input')];
    // Leaves out what a closed group hides, but keeps its head, which is in the summary. The head
    // of a month in a closed year goes too, as the year is found further up.
    return boxes.filter((box) => !box.closest('details:not([open]) > :not(summary)'));
  }
  #stopAt(box: HTMLInputElement | undefined, isFocused: boolean): void {
    if (!box) return;
    for (const one of this.getChild('.filter-values')!.querySelectorAll('input')) one.tabIndex = one === box ? 0 : -1;
    if (isFocused) enterControl(box);
  }
  #onListKey(event: KeyboardEvent): void {
    const boxes = this.#boxes;
    const box = event.target as HTMLInputElement;
    const at = boxes.indexOf(box);
    const last = boxes.length - 1;
    const group = box.closest('details');
    const isHead = box.closest('summary') !== null;
    // Up from the first box gives -1, which leads to the search field; Down stays at the last.
    const places: Readonly<Record<string, number | undefined>> = {
      ArrowDown: Math.min(last, at + 1),
      ArrowUp: at - 1,
      Home: 0,
      End: last,
    };
    const next = places[event.key];
    if (next !== undefined) {
      if (next < 0) this.#search._input.focus();
      else this.#stopAt(boxes[next], true);
    } else if (group && event.key === 'ArrowRight') group.open = true;
    else if (group && event.key === 'ArrowLeft') {
      // Left on a head closes its group; on a box inside, it goes to the head, which is the
      // group's first input. So from a day it leads to the month, not to the year.
      if (isHead) group.open = false;
      else this.#stopAt(group.querySelector('input') ?? undefined, true);
    } else return;
    // Keys without a meaning here have returned before this and keep their own effect, such as
    // Space, which ticks.
    event.preventDefault();
  }
}
