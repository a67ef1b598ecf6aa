import { MenuItem, type MenuItemOptions } from '../component/menus/MenuItem.ts';
import { Common } from '../core/namespaces.ts';
import { getSuitableIcons } from '../util/icons.ts';

declare module '../core/namespaces.ts' {
  interface CommonUI {
    MenuItemCustom: typeof MenuItemCustom;
  }
}

export interface MenuItemCustomOptions extends MenuItemOptions {
  /** The plug-in that the item belongs to. */
  guid?: string;
  /** What stands before the icon addresses. */
  baseUrl?: string;
  /** The plug-in's description of its icon. */
  iconsSet?: string | readonly unknown[];
}

/** A menu entry of a plug-in: its menu reports it apart from the editor's own. */
export class MenuItemCustom extends MenuItem {
  constructor(options: MenuItemCustomOptions = {}) {
    const icon = getSuitableIcons(options.iconsSet)?.normal;
    super({ ...options, ...(icon && { iconImg: (options.baseUrl ?? '') + icon }) });
    this.isCustomItem = true;
    if (options.el) this.render();
  }
}

Common.UI.MenuItemCustom = MenuItemCustom;
