import { loadPart } from '../../../lib/component/loadPart.ts';
import { Menu } from '../../../lib/component/menus/Menu.ts';

/** A menu that is filled whenever it opens, by code that comes with the first time. */
export function lateMenu(cls: string, load: () => Promise<(menu: Menu) => void>): Menu {
  const menu = new Menu({ cls, maxHeight: 480 });
  menu.on('show:before', async () => {
    const fill = await loadPart(load);
    if (!fill) return;
    menu.removeAll();
    fill(menu);
    menu.alignPosition();
    menu.updateScroller();
  });
  return menu;
}
