import { holdsKeyboard } from '../../core/dom.ts';
import { isRTL } from '../direction.ts';
import type { DropdownKeyEvent } from '../dropdownKeys.ts';
import { Keys } from '../keys.ts';
import { MenuBase, type MenuBaseOptions } from './MenuBase.ts';
import { MenuItem, type MenuItemOptions } from './MenuItem.ts';
import { MenuManager } from './MenuManager.ts';

/** A control that takes the place of an item: a gallery in a menu. */
export interface InnerControl {
  focusInner?(event: DropdownKeyEvent | KeyboardEvent): void;
}

export interface InnerMenu {
  menu: InnerControl;
  /** The place of the item in the list. */
  index: number;
}

export interface MenuOptions extends MenuBaseOptions {
  items?: readonly (MenuItem | MenuItemOptions)[];
  itemTemplate?: MenuItemOptions['template'];
  innerMenus?: readonly InnerMenu[];
}

export class Menu extends MenuBase<MenuOptions> {
  static readonly Manager = MenuManager;

  /** The menu's own items. What plug-ins add stands below them, and no code that counts or fills the items meets it. */
  items: MenuItem[] = [];
  readonly customItems: MenuItem[] = [];
  innerMenus: readonly InnerMenu[];
  readonly itemTemplate: NonNullable<MenuItemOptions['template']>;

  constructor(options: MenuOptions = {}) {
    super(options);
    this.itemTemplate = options.itemTemplate ?? MenuItem.template;
    for (const item of options.items ?? []) this.addItem(item);
    this.innerMenus = options.innerMenus ?? [];
    if (options.el && new.target === Menu) this.render();
  }

  private makeItem(item: MenuItem | MenuItemOptions): MenuItem {
    const made = item instanceof MenuItem ? item : new MenuItem({ template: this.itemTemplate, ...item });
    made.on({ click: this.onItemClick, toggle: this.onItemToggle });
    return made;
  }

  protected renderItems(): void {
    for (const item of this.allItems) this.renderItem(item);
  }

  private renderItem(item: MenuItem, before: Element | null = null): void {
    item.render();
    this.menuRoot.insertBefore(item.el, before);
  }

  private get allItems(): readonly MenuItem[] {
    return this.customItems.length > 0 ? [...this.items, ...this.customItems] : this.items;
  }

  addItem(item: MenuItem | MenuItemOptions): void {
    this.insertItem(-1, item);
  }

  insertItem(index: number, item: MenuItem | MenuItemOptions): void {
    const made = this.makeItem(item);
    const list = made.isCustomItem ? this.customItems : this.items;
    const isLast = index < 0 || index >= list.length;
    const next = isLast ? (made.isCustomItem ? undefined : this.customItems[0]) : list[index];
    list.splice(isLast ? list.length : index, 0, made);
    if (this.areItemsMade) this.renderItem(made, next?.el ?? null);
  }

  removeItem(item: MenuItem): void {
    const list = item.isCustomItem ? this.customItems : this.items;
    const index = list.indexOf(item);
    if (index < 0) return;
    list.splice(index, 1);
    item.remove();
  }

  /** Takes away the menu's own items. */
  removeAll(): void {
    for (const item of this.items.splice(0)) item.remove();
  }

  /** The items in order: those that are shown, or all. */
  getItems(isAll = false): MenuItem[] {
    return this.allItems.filter((item) => isAll || item.visible);
  }

  /** Unchecks every item. */
  clearAll(suppressEvent?: boolean): void {
    for (const item of this.items) if (item.checked) item.setChecked(false, suppressEvent);
  }

  setInnerMenu(innerMenus: readonly InnerMenu[]): void {
    this.innerMenus = innerMenus;
  }

  protected getLinks(): (HTMLElement | null)[] {
    return this.allItems.map((item) => item.link);
  }

  protected getSearchTexts(index: number): string[] {
    return [String(this.allItems[index]!.caption)];
  }

  readonly onItemToggle = (item: MenuItem, state: boolean): void => this.trigger('item:toggle', this, item, state);

  readonly onItemClick = (item: MenuItem, event: MouseEvent): void => {
    if (!item.menu) this.isOver = false;
    if (!item.options.stopPropagation) {
      this.trigger(item.isCustomItem ? 'item:custom-click' : 'item:click', this, item, event);
      return;
    }
    event.stopPropagation();
    // The menu stays open, and its keys with it.
    const active = document.activeElement;
    if (!holdsKeyboard() && (!active || !this.menuRoot.contains(active))) this.menuRoot.focus({ preventScroll: true });
  };

  override onBeforeKeydownMenu(event: DropdownKeyEvent): void {
    super.onBeforeKeydownMenu(event);
    if (!event.defaultPrevented) this.onBeforeKeyDown(this, event);
  }

  /** Keys that lead into a sub-menu or an inner control. */
  onBeforeKeyDown(_menu: this, event: DropdownKeyEvent): void {
    const { keyCode } = event;
    if (keyCode === (isRTL() ? Keys.LEFT : Keys.RIGHT)) {
      const item = this.allItems.find(({ link }) => link && link === document.activeElement);
      if (!item?.menu || item.disabled) return;
      event.preventDefault();
      item.menu.expand(true);
    } else if (keyCode === Keys.UP || keyCode === Keys.DOWN) {
      const inner = this.findInnerMenu(keyCode) as InnerControl | undefined;
      if (!inner?.focusInner) return;
      event.preventDefault();
      inner.focusInner(event);
    }
  }

  override onAfterKeydownMenu(event: DropdownKeyEvent): void {
    this.trigger('keydown:before', this, event);
    if (!event.defaultPrevented) super.onAfterKeydownMenu(event);
  }

  /** The places among all items of those that can have the focus. */
  private getFocusable(): number[] {
    const items = this.allItems;
    return [...items.keys()].filter((index) => {
      const item = items[index]!;
      return item.visible && !item.isDivider && !item.disabled;
    });
  }

  /**
   * The inner control that is next in a direction, from the item at an index or from the one with the focus. Where an
   * ordinary item is next, the answer is empty, or with `findOuter` that item.
   */
  findInnerMenu(direction: number, index?: number, findOuter = false): InnerControl | MenuItem | undefined {
    const places = this.getFocusable();
    if (this.innerMenus.length === 0 || places.length === 0) return undefined;
    const items = this.allItems;
    const from = index ?? items.findIndex(({ link }) => link && link === document.activeElement);
    let now = places.indexOf(from);
    for (const _ of places) {
      if (direction === Keys.UP) now = now <= 0 ? places.length - 1 : now - 1;
      else now = (now + 1) % places.length;
      const place = places[now]!;
      const inner = this.innerMenus.find((entry) => entry.index === place);
      if (inner) return inner.menu;
      const item = items[place]!;
      if (item.link) return findOuter ? item : undefined;
    }
    return undefined;
  }

  /** Takes the focus back from the inner control at an index. */
  focusOuter(event: DropdownKeyEvent | KeyboardEvent, index: number): void {
    const next = this.findInnerMenu(event.keyCode, index, true);
    if (next instanceof MenuItem) {
      next.link?.focus();
    } else if (next?.focusInner) {
      next.focusInner(event);
    } else {
      const links = this.getFocusableLinks();
      const isUp = event.keyCode === Keys.UP;
      const place = isUp ? (index < 0 ? links.length - 1 : index) : index + 1 >= links.length ? 0 : index + 1;
      links[place]?.focus();
    }
  }
}

MenuItem.makeMenu = (options) => new Menu(options);
