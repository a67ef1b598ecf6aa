/*
 * Asks for up to 64 sort keys with an order for each, and hands them to kwe_sortBy when the user
 * confirms. The choices depend on each other in one direction: the checkboxes for the header and
 * the direction decide the names of the keys, and a key decides which orders it offers, as colors
 * are taken from its column. So #fillKeys leads to #fillKey and that to #fillOrders, and a change
 * has to start at the right step. The constructor makes the checkboxes before the levels, which
 * read them, and shows the last sort when the levels are there.
 */
import type { SortArea } from '#pravik/cell/api/sortingApi.ts';
import { c_oKweSortOptions } from '#pravik/common/base/codes/sorting.ts';
import { FocusManager } from '../../../../common/main/lib/component/FocusManager.ts';
import { CheckBox } from '../../../../common/main/lib/component/fields/CheckBox.ts';
import { ComboBox } from '../../../../common/main/lib/component/fields/ComboBox.ts';
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { element, html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.SortDialog', {
  textTitle: 'Sort',
  textBy: 'Sort by',
  textThen: 'Then by',
  textNone: '(nothing)',
  textUp: 'A to Z',
  textDown: 'Z to A',
  textFill: 'Fill color {0} first',
  textFont: 'Text color {0} first',
  textHeader: 'The first row names the columns',
  textByRow: 'Sort columns from left to right',
  textCase: 'Tell capital letters apart',
});

type Colors = ReturnType<Api['kwe_getSortColors']>;
type Color = Colors['fills'][number];
/**
 * One entry in the list of orders. The color is null for the two orders by value.
 */
interface Order {
  readonly type: c_oKweSortOptions;
  readonly color: Color;
  readonly caption: string;
}

/** So many keys are offered at first, and so many a workbook can have. */
const [usualLevels, mostLevels] = [3, 64];
/**
 * Keys are indexes from 0 on, so the empty choice needs a number outside of them.
 */
const nothing = -1;

/**
 * One line of the dialog. The value of the order box is an index into orders, so both must be
 * filled together, as #fillOrders does.
 */
interface Level {
  readonly key: ComboBox;
  readonly order: ComboBox;
  orders: readonly Order[];
}

/** Asks by which columns cells are sorted, and how. */
export class SortDialog extends Window {
  readonly #checks: Record<'header' | 'byRow' | 'case', CheckBox>;
  readonly #levels: Level[] = [];

  constructor(
    private readonly api: Api,
    private readonly area: SortArea,
  ) {
    super({
      title: t.textTitle,
      width: 400,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields sort-dialog">
        <div class="sort-header"></div><div class="sort-by-row"></div><div class="sort-case"></div>
      </div>`,
      handler: (result) => {
        if (result === 'ok') this.#sort();
      },
    });
    this.render();
    const check = (slot: string, labelText: string, value: boolean): CheckBox =>
      new CheckBox({ el: this.getChild(slot), labelText, value });
    this.#checks = {
      header: check('.sort-header', t.textHeader, area.hasHeader),
      byRow: check('.sort-by-row', t.textByRow, false),
      case: check('.sort-case', t.textCase, false),
    };
    // These two decide what the keys are called and what they are, so the lists are filled again.
    // Telling capitals apart changes neither.
    for (const name of ['header', 'byRow'] as const) this.#checks[name].on('change', () => this.#fillKeys());
    // Cut off at the limit, so that #showLastSort finds a level for each of the keys.
    const last = this.api.kwe_getLastSort(area).slice(0, mostLevels);
    // One more level than was used last, but at least 3 and at most 64: no last sort gives 3
    // levels, 5 keys give 6, and 64 keys give 64.
    while (this.#levels.length < Math.max(usualLevels, Math.min(last.length + 1, mostLevels))) this.#addLevel();
    this.#showLastSort(last);
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  /** There is always room for another key. */
  #addLevel(): void {
    // The index of the new level is its length before the push. The handler below keeps it, which
    // holds because levels are only added at the end.
    const place = this.#levels.length;
    const row = element(
      html`<div class="sort-level"><span>${place ? t.textThen : t.textBy}</span><span class="sort-key"></span><span class="sort-order"></span></div>`,
    );
    // Each row goes right before the checkbox for the header, so the rows stand in their order
    // above the checkboxes.
    this.getChild('.sort-header')!.before(row);
    const combo = (slot: string, ariaLabel: string): ComboBox =>
      new ComboBox({
        el: row.querySelector<HTMLElement>(slot),
        editable: false,
        search: true,
        takeFocusOnClose: true,
        ariaLabel,
      });
    const key = combo('.sort-key', place ? t.textThen : t.textBy);
    const order = combo('.sort-order', t.textTitle);
    // The level has to be in the array before #fillKey runs below, since that looks it up by its
    // place.
    this.#levels.push({ key, order, orders: [] });
    // Keys lead through the levels before they come to the rest.
    FocusManager.insert(this, [key, order], 2 * place);
    // Another column has other colors, so the orders come first. Then a key chosen in the last
    // level adds one: with 3 levels, place 2 makes a fourth. At place 63 there are 64 already, and
    // none is added.
    key.on('selected', () => {
      this.#fillOrders(place);
      const isLast = place === this.#levels.length - 1 && place + 1 < mostLevels;
      if (isLast && key.getValue() !== nothing) this.#addLevel();
    });
    this.#fillKey(place, this.#names());
  }

  #names(): string[] {
    const { header, byRow } = this.#checks;
    return this.api.kwe_getSortNames(this.area, header.isChecked(), byRow.isChecked());
  }

  #fillKeys(): void {
    const names = this.#names();
    for (const place of this.#levels.keys()) this.#fillKey(place, names);
  }

  /**
   * Fills the list of keys and keeps the choice if its index still exists. With 3 names an earlier
   * 4 is gone and the default takes its place, while -1 for nothing stays, as it is below any
   * length.
   */
  #fillKey(place: number, names: readonly string[]): void {
    const { key } = this.#levels[place]!;
    // Keys count from the first column of the area: when the area starts at column 2 and the
    // active cell is in column 4, the key is 2.
    const active = this.api.view.activeCell.c1 - this.area.range.c1;
    const before = key.getValue() as number | null;
    const data = names.map((displayValue, value) => ({ value, displayValue }));
    // The first level lacks the empty choice, so there is always at least one key to sort by.
    key.setData(place ? [{ value: nothing, displayValue: t.textNone }, ...data] : data);
    // Later levels start empty. The first one starts with the column of the active cell, or with 0
    // when that lies left of the area or when the keys are rows.
    const first = place ? nothing : this.#checks.byRow.isChecked() ? 0 : Math.max(0, active);
    key.setValue(before !== null && before < names.length ? before : first);
    this.#fillOrders(place);
  }

  /** Who sorts again begins with what was chosen last. */
  #showLastSort(last: ReturnType<Api['kwe_getLastSort']>): void {
    for (const [place, { index, type, color }] of last.entries()) {
      const level = this.#levels[place]!;
      level.key.setValue(index);
      // The orders belong to the key, so they are filled after the key is set and before one of
      // them is looked for.
      this.#fillOrders(place);
      // Without a color both sides are undefined and only the type counts. A color that the column
      // no longer has gives -1, which becomes 0, the ascending order.
      const known = level.orders.findIndex((one) => one.type === type && one.color?.rgb === color?.rgb);
      level.order.setValue(Math.max(0, known));
    }
  }

  #fillOrders(place: number): void {
    const level = this.#levels[place]!;
    const { key, order } = level;
    const index = key.getValue() as number;
    const { Ascending, Descending, ByColorFill, ByColorFont } = c_oKweSortOptions;
    // Colors are offered only for a column, so neither an empty level nor sorting by row asks the
    // api for them.
    const hasColors = index >= 0 && !this.#checks.byRow.isChecked();
    const colors: Colors = hasColors ? this.api.kwe_getSortColors(this.area, index) : { fills: [], fonts: [] };
    // Leaves out missing colors and writes the others as six hexadecimal digits: an rgb of 255 is
    // "ff", padded to "#0000ff".
    const first = (list: readonly Color[], type: c_oKweSortOptions, caption: string): Order[] =>
      list.flatMap((color) =>
        color ? { type, color, caption: strings.format(caption, `#${color.rgb.toString(16).padStart(6, '0')}`) } : [],
      );
    level.orders = [
      { type: Ascending, color: null, caption: t.textUp },
      { type: Descending, color: null, caption: t.textDown },
      ...first(colors.fills, ByColorFill, t.textFill),
      ...first(colors.fonts, ByColorFont, t.textFont),
    ];
    // Only 0 and 1 mean the same for each key, ascending and descending. From 2 on the index
    // stands for a color of the former list, so it falls back to 0.
    const before = order.getValue() as number | null;
    order.setData(level.orders.map(({ caption }, value) => ({ value, displayValue: caption })));
    order.setValue(before !== null && before < 2 ? before : 0);
    order.setDisabled(index === nothing);
  }

  #sort(): void {
    // Empty levels drop out and the rest move together: a first and a third key with nothing
    // between them become two levels. Their order is that of the rows, the first being the main
    // key.
    const levels = this.#levels.flatMap(({ key, order, orders }) => {
      const index = key.getValue() as number;
      const { type, color } = orders[order.getValue() as number]!;
      return index === nothing ? [] : { index, type, color };
    });
    // The word case is reserved in the language and can't be the name of a variable, hence exact.
    const { header, byRow, case: exact } = this.#checks;
    this.api.kwe_sortBy(this.area, {
      hasHeader: header.isChecked(),
      isByRow: byRow.isChecked(),
      isCaseSensitive: exact.isChecked(),
      levels,
    });
  }

  /**
   * The same sequence as on the screen. #addLevel relies on it when it inserts two controls at
   * twice the place of the level.
   */
  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    const levels = this.#levels.flatMap(({ key, order }) => [key, order]);
    return [...levels, ...Object.values(this.#checks), ...this.getFooterButtons()];
  }
}

/**
 * The dialog opens only when the api calls back with an area to sort.
 */
export function showSortDialog(api: Api): void {
  api.kwe_withSortArea((area) => new SortDialog(api, area).show());
}
