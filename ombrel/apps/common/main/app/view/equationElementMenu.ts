/*
 * Rebuilds the equation part of a context menu for the element at the cursor and sends the chosen
 * change to the engine. The old items are removed first, then those of the element and of the
 * whole equation are inserted at the same index. A click fills a new engine object with one change
 * and passes it on through the caller's run function.
 */
import type { CMathMenuBase } from '#pravik/word/math/menu/CMathMenuBase.ts';
import { Menu } from '../../lib/component/menus/Menu.ts';
import { MenuItem } from '../../lib/component/menus/MenuItem.ts';
import { type EquationApi, equationStateItems } from './equationCommands.ts';
import { type EquationItem, type EquationProps, equationItems, equationMenus } from './equationItems.ts';

/**
 * Puts what can be done with the equation at the cursor, and with its element there, into a menu, in the place of what was
 * there for the last one.
 */
export function addEquationMenu(
  equationMenu: Menu,
  insertIdx: number,
  api: EquationApi,
  run: (command: () => void) => void,
): number {
  clearEquationMenu(equationMenu, insertIdx);
  const element = api.kwe_getMathProps();
  const onChanged = (changed: CMathMenuBase): void => run(() => api.kwe_SetMathProps(changed));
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
  // Adds nothing while the list is empty, so no line stands at the top. Three element items and
  // three for the whole make 3 + 1 + 3 + 1 = 8.
  const divide = (): void => {
    if (items.length) items.push(new MenuItem({ caption: '--', equation: true }));
  };
  divide();
  const ofWhole = equationStateItems(api, run);
  items.push(...ofWhole);
  if (ofWhole.length) divide();
  for (const [index, item] of items.entries()) equationMenu.insertItem(insertIdx + index, item);
  // The count includes the dividing lines, so the caller's own items go on at insertIdx plus this
  // number.
  return items.length;
}

function clearEquationMenu(equationMenu: Menu, insertIdx: number): void {
  // The index stays put because each removal moves the next item into its place. The first item
  // without the equation mark ends the loop, so everything inserted above must carry that mark.
  for (let item = equationMenu.items[insertIdx]; item?.options['equation']; item = equationMenu.items[insertIdx]) {
    item.off('click');
    equationMenu.removeItem(item);
  }
}

function equationCallback({ type, callback, value }: EquationProps, onChanged: (element: CMathMenuBase) => void): void {
  const EquationMenu = equationMenus[type];
  if (!EquationMenu) return;
  const menu = new EquationMenu();
  // The method is found by its name; if the object has none of that name, the unchanged object is
  // still handed on.
  (menu as unknown as Record<string, (value?: unknown) => void>)[callback]?.(value);
  onChanged(menu);
}
