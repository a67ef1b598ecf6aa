import type { Events } from '../../core/Events.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';

interface ManagedMenu extends Events {
  readonly id: string;
  hide(): unknown;
  isVisible(): boolean;
}

const menus = new Map<string, ManagedMenu>();
const open = new Set<ManagedMenu>();

const added = (menu: ManagedMenu): unknown => open.add(menu);
const removed = (menu: ManagedMenu): unknown => open.delete(menu);

/** Knows every menu of the page, and which of them are open. */
export const MenuManager = {
  register(menu: ManagedMenu): void {
    menus.set(menu.id, menu);
    menu.on({ 'show:after': added, 'hide:after': removed });
  },

  unregister(menu: ManagedMenu): void {
    menus.delete(menu.id);
    open.delete(menu);
    menu.off('show:after hide:after');
  },

  /** Whether somebody chooses from a menu. */
  isOpen(): boolean {
    return [...open].some((menu) => menu.isVisible());
  },

  /** Closes all open menus; true when there was one. */
  hideAll(): boolean {
    NotificationCenter.trigger('menumanager:hideall');
    const shown = [...open];
    for (const menu of shown) menu.hide();
    return shown.length > 0;
  },
};
