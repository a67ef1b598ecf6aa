/*
 * Shows a list of plain records as menu rows and repeats the most recently chosen ones on top. The
 * array of items and the children of menuRoot run in parallel: a row's position is its index, so
 * both must change together. Recent entries are copies marked isRecent and stand before all
 * others. A click checks the entry, moves a copy into the recent block, stores the values and then
 * reports the choice; resetItems rebuilds the rows and reads the stored values back.
 */
import { listen } from '../../core/dom.ts';
import { localStorage } from '../../core/localStorage.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { getId } from '../BaseView.ts';
import { MenuBase, type MenuBaseOptions } from './MenuBase.ts';

/** A plain entry: what the menu reads, and the caller's own fields. */
export interface SimpleItem {
  id?: string;
  caption: string;
  checked?: boolean;
  checkable?: boolean;
  disabled?: boolean;
  iconCls?: string;
  stopPropagation?: boolean;
  /** A copy in the block of recent entries. */
  isRecent?: boolean;
  [field: string]: unknown;
}

export interface RecentSettings {
  /** Where the settings store keeps the values. */
  key: string;
  /**
   * The most recent rows shown at once; below 1 none is added.
   */
  count: number;
  /** How many leading positions a new choice leaves as they are. */
  offset: number;
  /** The field that tells entries apart. */
  valueField: string;
}

export interface MenuSimpleOptions extends MenuBaseOptions {
  items?: readonly SimpleItem[];
  itemTemplate?: (item: SimpleItem) => Markup;
  searchFields?: readonly string[];
  recent?: RecentSettings;
}

const itemTemplate = ({ id, caption, checkable, checked }: SimpleItem): Markup =>
  html`<a id="${id}" class="menu-item ${checked && 'checked'}" tabindex="-1" role="${checkable ? 'menuitemcheckbox' : 'menuitem'}"${
    checkable && html` aria-checked="${String(Boolean(checked))}"`
  }>${caption}</a>`;

/** A menu for long lists of plain entries, with those chosen last on top. */
export class MenuSimple extends MenuBase<MenuSimpleOptions> {
  items: SimpleItem[] = [];
  recent: RecentSettings | undefined;
  /** The recent values as they were read or written last. */
  recentArr: string[] = [];
  readonly itemTemplate: (item: SimpleItem) => Markup;

  constructor(options: MenuSimpleOptions = {}) {
    super(options);
    this.itemTemplate = options.itemTemplate ?? itemTemplate;
    this.recent = options.recent;
    // The list is copied but its entries are not: resetItems writes missing ids and checks into
    // the caller's own objects.
    this.items = [...(options.items ?? [])];
    if (options.el && new.target === MenuSimple) this.render();
  }

  protected renderItems(): void {
    listen(this.menuRoot, 'click', 'li', (event: MouseEvent) => this.onItemClick(event));
    this.resetItems(this.items);
  }

  private itemMarkup(item: SimpleItem): Markup {
    return html`<li role="none" class="${item.disabled && 'disabled'}">${this.itemTemplate(item)}</li>`;
  }

  /**
   * Recent copies are dropped from the given list, because loadRecent makes them anew. Until the
   * rows are made, only the array changes.
   */
  resetItems(items: readonly SimpleItem[] = []): void {
    this.items = items.filter((item) => !item.isRecent);
    for (const item of this.items) {
      item.id ??= getId();
      item.checked ??= false;
    }
    if (!this.areItemsMade) return;
    this.menuRoot.innerHTML = html`${this.items.map((item) => this.itemMarkup(item))}`.text;
    // The line that sets off the recent block belongs to the first ordinary row, so it is drawn
    // before loadRecent puts rows above it.
    if (this.recent) this.menuRoot.firstElementChild?.classList.add('border-top');
    this.loadRecent();
  }

  /**
   * Changes no rows. With undefined, loadRecent returns before it clears anything, so clearRecent
   * has to take the old ones out.
   */
  setRecent(settings: RecentSettings | undefined): void {
    this.recent = settings;
  }

  private get recentItems(): SimpleItem[] {
    return this.items.filter((item) => item.isRecent);
  }

  private removeAt(index: number): void {
    this.items.splice(index, 1);
    this.menuRoot.children[index]?.remove();
  }

  clearRecent(): void {
    // The getter is read once, and the recent entries come first, so removing index 0 that many
    // times removes just them.
    for (const _ of this.recentItems) this.removeAt(0);
  }

  loadRecent(): void {
    const { recent } = this;
    if (!recent || !this.areItemsMade) return;
    // Looked up before clearing, since the checked entry may itself be a recent copy.
    const checked = this.items.find((item) => item.checked);
    this.clearRecent();
    const stored = localStorage.getItem(recent.key);
    this.recentArr = stored ? stored.split(';') : [];
    // The empty array makes flatMap drop values that no longer have an entry, before the count is
    // applied. With "9;3;5" stored, a count of 2 and no entry 9, the rows are 3 and 5.
    const entryOf = (value: string) => this.items.find((item) => String(item[recent.valueField]) === value) ?? [];
    const known = this.recentArr.flatMap(entryOf).slice(0, recent.count);
    // Each goes in at the top, so the last is added first and the stored order comes out again.
    // Being silent, this writes nothing back.
    for (const item of known.reverse()) this.addItemToRecent(item, true, 0);
    if (!checked) return;
    const same = (item: SimpleItem): boolean => item[recent.valueField] === checked[recent.valueField];
    this.setChecked(this.items.findIndex(same), true, true);
  }

  /**
   * With a count of 3, an offset of 1 and A, B, C on top, choosing D drops C and gives A, D, B.
   * Choosing C moves it and gives A, C, B. Choosing A changes nothing, as it stands before the
   * offset.
   */
  addItemToRecent(item: SimpleItem | undefined, silent = false, index?: number): void {
    const { recent } = this;
    if (!item || !recent || recent.count < 1 || !this.areItemsMade) return;
    const { key, count, offset, valueField } = recent;
    const place = this.recentItems.findIndex((copy) => copy[valueField] === item[valueField]);
    if (place >= 0 && place < offset) return;
    if (place >= 0) this.removeAt(place);
    if (this.recentItems.length >= count) this.removeAt(count - 1);
    // The copy gets its own id because the original row stays in the list.
    const copy: SimpleItem = { ...item, isRecent: true, id: getId(), checked: false };
    const target = Math.min(index ?? offset, this.recentItems.length);
    this.items.splice(target, 0, copy);
    this.menuRoot.insertBefore(element(this.itemMarkup(copy)), this.menuRoot.children[target] ?? null);
    if (silent) return;
    this.recentArr = this.recentItems.map((entry) => String(entry[valueField]));
    localStorage.setItem(key, this.recentArr.join(';'));
  }

  private linkAt(index: number): HTMLElement | null {
    return this.menuRoot.children[index]?.querySelector('a') ?? null;
  }

  protected getLinks(): (HTMLElement | null)[] {
    return this.items.map((_, index) => this.linkAt(index));
  }

  protected getSearchTexts(index: number): string[] {
    const { searchFields = ['caption'] } = this.options;
    return searchFields.map((field) => String(this.items[index]![field] ?? ''));
  }

  /** The answer false ends the click here. */
  onItemClick(event: MouseEvent): boolean {
    const row = (event.target as Element).closest('li')!;
    const index = [...this.menuRoot.children].indexOf(row);
    const item = this.items[index];
    if (event.button || !item || item.disabled) return false;
    // A click only ever checks; an entry that is already checked stays so.
    if (item.checkable && !item.checked) this.setChecked(index, true);
    // When this is a sub-menu, the item that opened it sees the click next and collapses it only
    // if isOver is false.
    this.isOver = false;
    if (item.stopPropagation) {
      this.menuRoot.focus({ preventScroll: true });
      return false;
    }
    this.addItemToRecent(item);
    this.trigger('item:click', this, item, event);
    return true;
  }

  clearAll(): void {
    for (const [index, item] of this.items.entries()) if (item.checked) this.showChecked(index, false);
  }

  private showChecked(index: number, state: boolean): void {
    this.items[index]!.checked = state;
    const link = this.areItemsMade ? this.linkAt(index) : null;
    link?.classList.toggle('checked', state);
    link?.setAttribute('aria-checked', String(state));
  }

  toggle(index: number, state: boolean, suppressEvent = false): void {
    // At most one entry is checked, so the others are cleared first. An index without an entry,
    // such as -1 from a failed search, just clears them and sends no event.
    this.clearAll();
    const item = this.items[index];
    if (!item) return;
    if (item.checkable) this.showChecked(index, Boolean(state));
    if (!suppressEvent) this.trigger('item:toggle', this, item, Boolean(state));
  }

  setChecked(index: number, state: boolean, suppressEvent = false): void {
    this.toggle(index, state, suppressEvent);
  }

  /** The recent entries are what a person looks for first. */
  protected override showCheckedItem(): void {
    if (this.recentArr.length > 0) this.menuRoot.scrollTop = 0;
    else super.showCheckedItem();
  }
}
