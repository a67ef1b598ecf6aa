/*
 * Puts a grid for the size of a table into a menu, builds it at the first opening, and hands the
 * chosen columns and rows to the caller.
 */
import { DimensionPicker } from '../../component/DimensionPicker.ts';
import { Menu, type MenuOptions } from '../../component/menus/Menu.ts';
import { html } from '../../core/markup.ts';

/** A menu whose grid chooses the size of a table, with other items below it. */
export function makeTableMenu(
  onChosen: (columns: number, rows: number) => void,
  others: NonNullable<MenuOptions['items']> = [],
): Menu {
  const menu = new Menu({ items: [{ template: () => html`<div class="table-picker"></div>` }, ...others] });
  // `makeItems` has to come first: the picker needs the element from the template. With `once`,
  // later openings use the same picker.
  menu.once('show:before', () => {
    menu.makeItems();
    const el = menu.menuRoot.querySelector<HTMLElement>('.table-picker');
    const picker = new DimensionPicker({ el, outerMenu: { menu, index: 0 } });
    menu.setInnerMenu([{ menu: picker, index: 0 }]);
    picker.on('select', (_picker: DimensionPicker, columns: number, rows: number) => {
      // The menu is closed before the caller acts on the size.
      menu.hide();
      onChosen(columns, rows);
    });
  });
  return menu;
}
