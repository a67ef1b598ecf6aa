import type { Button } from '../component/Button.ts';
import { ButtonCustom, type StateIcons } from '../component/ButtonCustom.ts';
import { Menu } from '../component/menus/Menu.ts';
import type { MenuItem } from '../component/menus/MenuItem.ts';
import { element, html } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';
import { MenuItemCustom } from './MenuItemCustom.ts';

declare module '../core/namespaces.ts' {
  interface CommonUI {
    LayoutManager: typeof LayoutManager;
  }
}

/** Parts of the interface by name: false hides one, a group holds parts whose names begin with its own. */
export interface LayoutConfig {
  [name: string]: boolean | LayoutConfig | null | undefined;
}

/** An entry that a plug-in adds to a menu. */
export interface PluginItem {
  id: string;
  text?: string;
  /** A line parts the item from those before it. */
  separator?: boolean;
  items?: readonly PluginItem[];
  icons?: string | readonly unknown[];
  disabled?: boolean;
}

export interface PluginItems {
  guid: string;
  items: readonly PluginItem[];
  /** The plug-in's own address, where its icons lie. */
  baseUrl?: string;
}

type ItemCallback = (guid: string, id: string) => void;

/** A toolbar with buttons of plug-ins, by plug-in. Their options say the tab and the plug-in; the value is the item's id. */
export interface PluginToolbar {
  customButtonsArr?: Record<string, Button[] | undefined>;
  getPanel?(tab: string): HTMLElement | null | undefined;
}

interface Request {
  action: string;
  data: readonly PluginItems[];
  callback: ItemCallback;
}

let layout: LayoutConfig | undefined;
let actionsStack: Request[] = [];
let processing: 'idle' | 'busy' | 'asked again' = 'idle';
const buttons = new Set<Button>();
const toolbars = new Set<PluginToolbar>();

/** The parts that a configuration names, each with its whole name. */
function* namedParts(config: LayoutConfig | undefined, prefix = ''): Generator<[name: string, isShown: boolean]> {
  for (const [name, value] of Object.entries(config ?? {})) {
    if (typeof value === 'boolean') yield [prefix + name, value];
    else if (value) yield* namedParts(value, `${prefix + name}-`);
  }
}

const guidOf = (item: MenuItem): unknown => item.options['guid'];

function fillMenu({ items, guid, baseUrl = '' }: PluginItems, callback: ItemCallback): Menu {
  const menu = new Menu({ menuAlign: 'tl-tr' });
  menu.on('item:custom-click', (_menu: Menu, item: MenuItem) => callback(String(guidOf(item)), String(item.value)));
  for (const item of makeItems({ items, guid, baseUrl }, callback)) menu.addItem(item);
  if (items.some(({ icons }) => icons)) menu.cmpEl.classList.add('shifted-right');
  return menu;
}

const makeItems = ({ items, guid, baseUrl = '' }: PluginItems, callback: ItemCallback): MenuItemCustom[] =>
  items.flatMap(({ id, text, separator, items: subItems, icons, disabled }) => [
    ...(separator ? [new MenuItemCustom({ caption: '--', guid })] : []),
    ...(text
      ? [
          new MenuItemCustom({
            caption: text,
            value: id,
            guid,
            baseUrl,
            menu: subItems?.length ? fillMenu({ items: subItems, guid, baseUrl }, callback) : false,
            ...(icons && { iconsSet: icons }),
            ...(disabled !== undefined && { disabled }),
          }),
        ]
      : []),
  ]);

function removeItems(menu: Menu, guid: string): void {
  for (const item of menu.customItems.filter((other) => guidOf(other) === guid)) menu.removeItem(item);
}

/** Menus whose plug-in items report to somebody already. */
const heard = new WeakSet<Menu>();

function updateMenu(menu: Menu, data: readonly PluginItems[], callback: ItemCallback): void {
  for (const added of data) {
    removeItems(menu, added.guid);
    for (const item of makeItems(added, callback)) menu.addItem(item);
  }
  if (heard.has(menu)) return;
  heard.add(menu);
  menu.on('item:custom-click', (_menu: Menu, item: MenuItem) => callback(String(guidOf(item)), String(item.value)));
}

/** Plug-ins have a group of their own at the end of a tab. */
function slotOfPlugins(panel: HTMLElement): HTMLElement {
  if (!panel.querySelector('.of-plugins')) {
    const group = html`<div class="group of-plugins"><div class="elset"></div></div>`;
    panel.append(element(html`<div class="separator long"></div>`), element(group));
  }
  const slot = element(html`<span class="btn-slot text x-huge"></span>`);
  panel.querySelector('.of-plugins > .elset')!.append(slot);
  return slot;
}

function removeControl(button: Button): void {
  const slot = button.cmpEl?.closest('.btn-slot');
  const group = slot?.closest('.of-plugins');
  button.remove();
  slot?.remove();
  if (!group || group.querySelector('.btn-slot')) return;
  group.previousElementSibling?.remove();
  group.remove();
}

/** What of the interface is shown, and what plug-ins add to it. */
export const LayoutManager = {
  /** New tabs of plug-ins go behind this one. */
  lastTabIdx: 7,

  init(config: LayoutConfig | undefined): void {
    layout = config;
  },

  /** Hides the parts that the configuration switches off, in the page or in an element that was made later. */
  applyCustomization(config = layout, el: ParentNode = document): void {
    for (const [name, isShown] of namedParts(config)) {
      if (isShown) continue;
      const selector = `[data-layout-name="${CSS.escape(name)}"]`;
      for (const part of el.querySelectorAll<HTMLElement>(selector)) part.classList.add('hidden');
    }
  },

  isElementVisible(value: string): boolean {
    return ![...namedParts(layout)].some(([name, isShown]) => name === value && !isShown);
  },

  /** Makes buttons known, so that plug-ins can add items to their menus by the buttons' actions. */
  registerButtons(added: Iterable<Button>): void {
    for (const button of added) buttons.add(button);
    this.tryToProcessActions();
  },

  /** The actions of the buttons whose menus take items of plug-ins. */
  get menuNames(): string[] {
    return [...buttons].filter(({ menu }) => menu).map(({ action }) => action);
  },

  registerToolbar(toolbar: PluginToolbar): void {
    toolbars.add(toolbar);
  },

  addCustomMenuItems(action: string, data: readonly PluginItems[] | null | undefined, callback: ItemCallback): void {
    if (!data) return;
    const named = [...buttons].filter((button) => button.action === action);
    if (named.length === 0) actionsStack.push({ action, data, callback });
    for (const button of named) {
      if (button.menu instanceof Menu) updateMenu(button.menu, data, callback);
      else button.once('menu:created', () => button.menu instanceof Menu && updateMenu(button.menu, data, callback));
    }
  },

  /** Gives an open menu what plug-ins add to it now, in the place of what they added before. */
  updateMenu(menu: Menu, data: readonly PluginItems[], callback: ItemCallback): void {
    for (const item of [...menu.customItems]) menu.removeItem(item);
    updateMenu(menu, data, callback);
  },

  /** Tries the requests again whose buttons did not exist. */
  tryToProcessActions(): void {
    if (processing !== 'idle') {
      processing = 'asked again';
      return;
    }
    do {
      processing = 'busy';
      const requests = actionsStack;
      actionsStack = [];
      for (const { action, data, callback } of requests) this.addCustomMenuItems(action, data, callback);
    } while ((processing as string) === 'asked again');
    processing = 'idle';
  },

  clearCustomMenuItems(guid: string): void {
    const isOther = (entry: PluginItems): boolean => entry.guid !== guid;
    actionsStack = actionsStack.map((request) => ({ ...request, data: request.data.filter(isOther) }));
    for (const { menu } of buttons) if (menu instanceof Menu) removeItems(menu, guid);
  },

  /**
   * Gives a tab the buttons that a plug-in lists for it, in the place of those that it had there. `iconOf` makes a class of
   * an item's icons.
   */
  addCustomControls(
    toolbar: PluginToolbar,
    tab: string,
    { guid, items, baseUrl = '' }: PluginItems,
    iconsOf: (item: PluginItem) => StateIcons | undefined,
    callback: ItemCallback,
  ): void {
    const panel = toolbar.getPanel?.(tab);
    for (const button of findRemovedControls(toolbar, tab, guid, items)) removeControl(button);
    if (!panel) return;
    for (const item of items) {
      const { id, text: caption = '', disabled = false, items: below } = item;
      const old = findAndRemoveCustomControl(toolbar, tab, guid, id);
      if (old) removeControl(old);
      if (!caption) continue;
      const menu = below?.length ? fillMenu({ items: below, guid, baseUrl }, callback) : false;
      const options = { caption, hint: caption, value: id, disabled, menu, tabid: tab, guid };
      const button = new ButtonCustom({
        ...options,
        cls: 'btn-toolbar x-huge icon-top',
        iconCls: 'toolbar__icon btn-plugins',
        getIcons: () => iconsOf(item),
      });
      button.render(slotOfPlugins(panel));
      if (!menu) button.on('click', () => callback(guid, id));
      toolbar.customButtonsArr ??= {};
      (toolbar.customButtonsArr[guid] ??= []).push(button);
    }
  },

  clearCustomControls(guid: string): void {
    for (const toolbar of toolbars) for (const button of findRemovedControls(toolbar, '', guid)) removeControl(button);
  },
};

/** Takes one button of a plug-in out of a toolbar's list. */
export function findAndRemoveCustomControl(
  { customButtonsArr }: PluginToolbar,
  action: string,
  guid: string,
  id: string,
): Button | undefined {
  const list = customButtonsArr?.[guid] ?? [];
  const index = list.findIndex(
    ({ options, value }) => options['tabid'] === action && options['guid'] === guid && value === id,
  );
  return index < 0 ? undefined : list.splice(index, 1)[0];
}

/** Takes out the buttons that a plug-in no longer lists for a tab; without a list, all of them on every tab. */
export function findRemovedControls(
  toolbar: PluginToolbar,
  action: string,
  guid: string,
  items?: readonly Pick<PluginItem, 'id'>[],
): Button[] {
  const list = toolbar.customButtonsArr?.[guid];
  if (!list) return [];
  if (!items?.length) {
    delete toolbar.customButtonsArr![guid];
    return list;
  }
  const isGone = (button: Button): boolean =>
    button.options['tabid'] === action && !items.some(({ id }) => id === button.value);
  const removed = list.filter(isGone);
  toolbar.customButtonsArr![guid] = list.filter((button) => !isGone(button));
  return removed;
}

Common.UI.LayoutManager = LayoutManager;
