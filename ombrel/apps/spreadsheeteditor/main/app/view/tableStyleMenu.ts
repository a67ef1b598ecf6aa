/*
 * Makes a menu with a gallery of table styles, each drawn as a row of its colors. The gallery is
 * built at the first opening, while its width, its styles and the selected one are looked after at
 * each opening. A click hands the name of the style to the caller, which decides what to do with
 * it.
 */
import { DataViewControl } from '../../../../common/main/lib/component/lists/DataView.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import { DataViewStore, type ItemRecord } from '../../../../common/main/lib/component/stores.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import type { Api } from '../engine.ts';

/** Pixels: a preview, what stands around each, and the bar to scroll them. */
const itemWidth = 52;
/**
 * With the width of an item this makes 60 pixels for each column.
 */
const itemGap = 8;
const scrollBar = 17;
const mostColumns = 7;
const fewestColumns = 2;

/** How wide a gallery of styles is: as many columns as the window has room for. */
function galleryWidth(): number {
  // A window 400 pixels wide has room for floor(383 / 60) = 6 columns, which gives 6 * 60 + 17 =
  // 377. The width never goes below two columns (137) or above seven (437), even if the window is
  // narrower than that.
  const room = Math.floor((innerWidth - scrollBar) / (itemWidth + itemGap));
  return Math.max(fewestColumns, Math.min(mostColumns, room)) * (itemWidth + itemGap) + scrollBar;
}

/** The styles of tables, or of pivot tables, by their colors. */
export function makeTableStyleMenu(getApi: () => Api | null, onChosen: (name: string) => void, isPivot = false): Menu {
  const menu = new Menu({ items: [{ template: () => html`<div class="menu-picker table-style-picker"></div>` }] });
  const store = new DataViewStore();
  let gallery: DataViewControl | null = null;
  // Registered before the handler below, which needs the element and the gallery that are made
  // here.
  menu.once('show:before', () => {
    menu.makeItems();
    gallery = new DataViewControl({
      el: menu.menuRoot.querySelector<HTMLElement>('.menu-picker')!,
      parentMenu: menu,
      store,
      showLast: false,
      // A color that is null is painted white.
      itemTemplate: ({ colors }) =>
        html`${(colors as readonly (string | null)[]).map((color) => html`<i style="background:${color ?? '#ffffff'}"></i>`)}`,
    });
    gallery.on('item:click', (_view: unknown, _item: unknown, record: ItemRecord) =>
      onChosen(String(record.get('value'))),
    );
  });
  // Runs at each opening, as the window may have been resized and another table may be active
  // since the last one.
  menu.on('show:before', () => {
    menu.menuRoot.querySelector<HTMLElement>('.menu-picker')!.style.width = `${galleryWidth()}px`;
    const api = getApi();
    const styles = api?.kwe_getTableStyles(isPivot) ?? [];
    if (styles.length !== store.length)
      store.reset(styles.map(({ name, colors }) => ({ value: name, tip: name, colors })));
    const own = (isPivot ? api?.kwe_getPivotTable() : api?.kwe_getTable())?.style;
    gallery?.selectRecord(store.findWhere({ value: own }), true);
  });
  return menu;
}
