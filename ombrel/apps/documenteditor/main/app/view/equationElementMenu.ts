/*
 * Keeps a run of flagged items in a menu that describes the equation element at hand. Each call
 * removes the old run, builds a new one from equationItems and inserts it at the same index. A
 * click makes a fresh engine object, records the one change on it and hands it to onChanged.
 */
import type { CMathMenuBase } from '#pravik/word/math/menu/CMathMenuBase.ts';
import { Menu } from '../../../../common/main/lib/component/Menu.ts';
import { MenuItem } from '../../../../common/main/lib/component/MenuItem.ts';
import { type EquationItem, type EquationProps, equationItems, equationMenus } from './equationItems.ts';

/** Puts what can be changed of an equation's element into a menu, in the place of what was there for the last one. */
export function addEquationMenu(
  equationMenu: Menu,
  insertIdx: number,
  element: CMathMenuBase | null | undefined,
  onChanged: (element: CMathMenuBase) => void,
): number {
  clearEquationMenu(equationMenu, insertIdx);
  const makeItem = (options: EquationItem): MenuItem => {
    const item = new MenuItem({ ...options, equation: true });
    item.on('click', () => equationCallback(options.equationProps, onChanged));
    return item;
  };
  const items = (element ? equationItems(element) : []).map((entry) => {
    if (!('items' in entry)) return makeItem(entry);
    const menu = new Menu({ menuAlign: 'tl-tr', items: entry.items.map(makeItem) });
    return new MenuItem({ caption: entry.caption, equation: true, menu });
  });
  // The separator carries the flag too, so the next clearing takes it away, and it counts in the
  // result: three entries return 4.
  if (items.length) items.push(new MenuItem({ caption: '--', equation: true }));
  for (const [index, item] of items.entries()) equationMenu.insertItem(insertIdx + index, item);
  return items.length;
}

function clearEquationMenu(equationMenu: Menu, insertIdx: number): void {
  // Removing an item moves the next one to insertIdx, so the same index is read again until an
  // item without the flag, or the end, is reached.
  for (let item = equationMenu.items[insertIdx]; item?.options['equation']; item = equationMenu.items[insertIdx]) {
    item.off('click');
    equationMenu.removeItem(item);
  }
}

function equationCallback({ type, callback, value }: EquationProps, onChanged: (element: CMathMenuBase) => void): void {
  const EquationMenu = equationMenus[type];
  if (!EquationMenu) return;
  // The new object carries only this change, not the state of the element that the menu was built
  // from.
  const menu = new EquationMenu();
  (menu as unknown as Record<string, (value?: unknown) => void>)[callback]?.(value);
  onChanged(menu);
}
