import { holdsKeyboard, isFocusLeft, listen, notify, resolveElement } from '../../core/dom.ts';
import { closeDropdown, openDropdown } from '../../core/dropdown.ts';
import { element, html } from '../../core/markup.ts';
import { Scroller } from '../../core/Scroller.ts';
import { getPosition } from '../../util/geometry.ts';
import { BaseView, type ControlOptions, getId } from '../BaseView.ts';
import { isRTL } from '../direction.ts';
import { checkFocusedItem, type DropdownKeyEvent, prepareDropdowns } from '../dropdownKeys.ts';
import { TypeAhead } from '../fields/TypeAhead.ts';
import { isLetterKey, Keys } from '../keys.ts';
import { keepBeside, standList } from '../lists/standList.ts';
import { type MenuAlign, mirrorAlign } from '../placement.ts';
import { MenuManager } from './MenuManager.ts';

/** The border and the padding of a list: a sub-menu's first item stands in line with the item that opens it. */
const listEdge = 6;

export interface MenuBaseOptions extends ControlOptions {
  id?: string;
  cls?: string;
  style?: string;
  menuAlign?: MenuAlign;
  menuAlignEl?: HTMLElement | null;
  scrollAlwaysVisible?: boolean;
  /** Letters choose the items that begin with them. */
  search?: boolean;
  maxHeight?: number;
  /** The height that a shortened list grows back to when there is room again. */
  restoreHeight?: number | boolean;
  /** The focus goes from the last item to the first. */
  cyclic?: boolean;
  scrollToCheckedItem?: boolean;
  focusToCheckedItem?: boolean;
}

/** Closes the sub-menus of items: each tells its own listeners. */
function collapseAll(items: Iterable<Element>): void {
  for (const item of [...items].reverse()) notify(item, 'dropdown:collapse', undefined, false);
}

const defaults: MenuBaseOptions = {
  cyclic: true,
  scrollToCheckedItem: true,
};

/** What all menus share: their list, its place, its keys, and how it opens under a button, at a point or beside an item. */
export abstract class MenuBase<O extends MenuBaseOptions = MenuBaseOptions> extends BaseView<O> {
  static override readonly options: object = defaults;

  readonly id: string;
  rendered = false;
  protected areItemsMade = false;
  offset: [number, number] = [0, 0];
  menuAlign: MenuAlign;
  menuAlignEl: HTMLElement | null;
  scrollAlwaysVisible: boolean;
  /** The list, which is also the menu's own element. */
  menuRoot!: HTMLElement;
  scroller: Scroller | null = null;
  isOver = false;
  fromKeyDown = false;
  protected readonly _search = new TypeAhead();
  #stopFollowing: (() => void) | undefined;
  /** What had the keys before the menu opened at a point. */
  #keyHolder: HTMLElement | null = null;

  constructor(options: O = {} as O) {
    super(options);
    const { menuAlign = 'tl-bl', restoreHeight, maxHeight } = this.options;
    this.id = options.id ?? getId();
    this.menuAlign = isRTL() ? mirrorAlign(menuAlign) : menuAlign;
    this.menuAlignEl = options.menuAlignEl ?? null;
    this.scrollAlwaysVisible = Boolean(options.scrollAlwaysVisible);
    if (restoreHeight) {
      this.options.restoreHeight = typeof restoreHeight === 'number' ? restoreHeight : (maxHeight ?? 100_000);
      this.options.maxHeight = maxHeight ?? this.options.restoreHeight;
    }
    MenuManager.register(this);
  }

  get cmpEl(): HTMLElement {
    return this.menuRoot;
  }

  get isSubMenu(): boolean {
    return this.el.classList.contains('dropdown-submenu');
  }

  protected abstract renderItems(): void;
  /** The links of the items in order, and the texts by which letters find them. */
  protected abstract getLinks(): (HTMLElement | null)[];
  protected abstract getSearchTexts(index: number): readonly (string | undefined)[];

  render(parentEl?: HTMLElement | string): this {
    const parent = resolveElement(parentEl);
    if (parent) this.setElement(parent);
    if (this.rendered) return this;
    prepareDropdowns();
    if (this.isSubMenu && !this.options.menuAlign) {
      this.menuAlign = isRTL() ? mirrorAlign('tl-tr') : 'tl-tr';
      this.offset = [0, -listEdge];
    }
    const { cls = '', style = '', cyclic } = this.options;
    const classes = `dropdown-menu ${cyclic ? '' : 'no-cyclic'} ${cls}`;
    this.menuRoot = element(
      html`<ul id="${this.id}" class="${classes}" role="menu" tabindex="-1" style="${style}"></ul>`,
    );
    this.el.append(this.menuRoot);
    this.rendered = true;
    this.bindElement();
    return this;
  }

  /** Makes the items' elements. It happens when the menu first opens: a page has many menus that nobody opens. */
  makeItems(): void {
    if (this.areItemsMade) return;
    this.areItemsMade = true;
    this.renderItems();
  }

  private bindElement(): void {
    const { el, menuRoot } = this;
    // Dropdowns inside the menu tell their own parents, and their notices rise past this one.
    const own = (name: string, handler: (event: CustomEvent) => void): void =>
      el.addEventListener(name, (event) => event.target === el && handler(event as CustomEvent));
    own('dropdown:show', (event) => {
      this.makeItems();
      this.trigger('show:before', this, event);
    });
    own('dropdown:shown', (event) => this.onAfterShowMenu(event));
    own('dropdown:hide', (event) => this.trigger('hide:before', this, event));
    own('dropdown:hidden', (event) => this.onAfterHideMenu(event));
    own('dropdown:collapse', () => this.collapse());
    el.addEventListener('dropdown:keydown', (event) => this.onBeforeKeydownMenu(event as unknown as DropdownKeyEvent));
    el.addEventListener('dropdown:afterkeydown', (event) =>
      this.onAfterKeydownMenu(event as unknown as DropdownKeyEvent),
    );
    menuRoot.addEventListener('pointerenter', () => (this.isOver = true));
    menuRoot.addEventListener('pointerleave', () => (this.isOver = false));
    listen(menuRoot, 'click', undefined, (event) => this.trigger('menu:click', this, event));
  }

  override isVisible(): boolean {
    return this.rendered && this.el.matches('.open, .over');
  }

  /** Opens the menu under its button, in the element that holds it, or beside its item. */
  override show(): this {
    this.render();
    if (this.isSubMenu) this.expand();
    else openDropdown(this.getToggle());
    return this;
  }

  override hide(): this {
    if (!this.rendered) return this;
    if (this.isSubMenu) this.collapse();
    else closeDropdown(this.el);
    return this;
  }

  /** Opens the menu at a point of the page. */
  showAt(left: number, top: number): this {
    if (!this.el.isConnected) document.body.append(this.el);
    this.hide();
    const { activeElement } = document;
    if (activeElement instanceof HTMLElement && !this.el.contains(activeElement)) this.#keyHolder = activeElement;
    this.el.classList.add('menu-point');
    this.el.style.left = `${left}px`;
    this.el.style.top = `${top}px`;
    this.show();
    if (!holdsKeyboard()) this.menuRoot.focus({ preventScroll: true });
    return this;
  }

  /** Every dropdown has a toggle; a menu without a button gets one that nobody sees. */
  private getToggle(): HTMLElement {
    const own = this.el.querySelector<HTMLElement>(':scope > [data-toggle="dropdown"]');
    if (own) return own;
    const toggle = element(html`<span class="dropdown-toggle" data-toggle="dropdown" hidden></span>`);
    this.el.prepend(toggle);
    return toggle;
  }

  /** Opens as a sub-menu. */
  expand(isByKeyboard = false): void {
    const { el } = this;
    if (!el.classList.contains('over')) {
      collapseAll(el.parentElement?.querySelectorAll(':scope > .over') ?? []);
      this.makeItems();
      this.trigger('show:before', this);
      el.classList.add('over');
      el.querySelector(':scope > a')?.setAttribute('aria-expanded', 'true');
      this.onAfterShowMenu(new CustomEvent('dropdown:shown'));
    }
    if (!isByKeyboard) return;
    el.classList.add('focused-submenu');
    this.getFocusableLinks()[0]?.focus();
  }

  /** Closes as a sub-menu. */
  collapse(): void {
    if (!this.el.classList.contains('over')) return;
    this.el.classList.remove('over', 'focused-submenu');
    this.el.querySelector(':scope > a')?.setAttribute('aria-expanded', 'false');
    this.onAfterHideMenu(new CustomEvent('dropdown:hidden'));
  }

  discard(): void {
    MenuManager.unregister(this);
    this._search.reset();
    this.menuRoot?.remove();
  }

  setOffset(x: number, y?: number): void {
    this.offset = [x, y ?? this.offset[1]];
  }

  alignPosition(align = this.menuAlign, offset: readonly [number, number] = this.offset): void {
    standList(this.menuRoot, this.menuAlignEl ?? this.el, { align, offset, maxHeight: this.options.maxHeight });
  }

  updateScroller(): void {
    this.scroller?.update({ alwaysVisibleY: this.scrollAlwaysVisible });
  }

  /** A menu is known by the button that has opened it, and so is a choice of pictures in it. */
  private takeName(): void {
    const toggle = this.el.querySelector(':scope > [data-toggle="dropdown"]');
    const name = toggle?.getAttribute('aria-label') || toggle?.textContent.trim();
    if (!name) return;
    for (const list of [this.menuRoot, ...this.menuRoot.querySelectorAll('[role="listbox"]')])
      if (!list.hasAttribute('aria-label')) list.setAttribute('aria-label', name);
  }

  onAfterShowMenu(event: Event): void {
    this.takeName();
    this.scroller ??= new Scroller({ el: this.menuRoot, alwaysVisibleY: this.scrollAlwaysVisible });
    this.alignPosition();
    this.#stopFollowing?.();
    this.#stopFollowing = keepBeside(this.el, () => this.alignPosition());
    this.trigger('show:after', this, event);
    this.updateScroller();
    this.showCheckedItem();
    this._search.reset();
  }

  protected showCheckedItem(): void {
    const { menuRoot: list, options } = this;
    const checked = list.querySelector<HTMLElement>(':scope > li .checked');
    if (!checked) return;
    const height = checked.offsetHeight;
    const top = getPosition(checked.closest('li')!).top - list.scrollTop;
    if (options.scrollToCheckedItem && (top < 0 || top + height > list.clientHeight)) {
      // In the middle, with whole items above it.
      const middle = list.scrollTop + top + (height - list.clientHeight) / 2;
      list.scrollTop = Math.floor(middle / height) * height;
    }
    if (options.focusToCheckedItem && !holdsKeyboard()) setTimeout(() => checked.focus({ preventScroll: true }), 1);
  }

  onAfterHideMenu(event: Event): void {
    this.#stopFollowing?.();
    this.isOver = false;
    collapseAll(this.menuRoot.querySelectorAll('.over'));
    this.menuRoot.querySelector('a.focus')?.classList.remove('focus');
    const detail = (event as CustomEvent<{ isFromInputControl?: boolean } | null>).detail;
    this.trigger('hide:after', this, event, Boolean(detail?.isFromInputControl));
    // Whatever the menu was closed for may have taken the keys.
    if (isFocusLeft(this.el)) this.#keyHolder?.focus({ preventScroll: true });
    this.#keyHolder = null;
  }

  protected getFocusableLinks(): HTMLElement[] {
    return this.getLinks().filter((link): link is HTMLElement => Boolean(link?.closest('li:not(.disabled, .hidden)')));
  }

  /** Keys that open and close sub-menus, before the widget moves the focus. */
  onBeforeKeydownMenu(event: DropdownKeyEvent): void {
    if (event.defaultPrevented || !this.isSubMenu) return;
    const back = isRTL() ? Keys.RIGHT : Keys.LEFT;
    if (event.keyCode !== back && event.keyCode !== Keys.ESC) return;
    event.preventDefault();
    this.collapse();
    this.el.querySelector<HTMLElement>(':scope > a')?.focus();
  }

  onAfterKeydownMenu(event: DropdownKeyEvent): void {
    if (event.keyCode === Keys.RETURN) this.chooseFocused(event);
    else if (event.keyCode === Keys.UP || event.keyCode === Keys.DOWN) this.fromKeyDown = true;
    else if (this.options.search && isLetterKey(event)) this.selectCandidate(event.key);
  }

  private chooseFocused({ origin }: DropdownKeyEvent): void {
    // A list that leaves the focus in a text marks its item by a class.
    const item = origin.closest<HTMLElement>('li') ?? this.menuRoot.querySelector('li:has(> a.focus)');
    if (!item || !this.menuRoot.contains(item)) return;
    // The keyboard's click: it has no count, by which sub-menus know that the focus should go there.
    (item.querySelector<HTMLElement>(':scope > a') ?? item).click();
    if (!item.classList.contains('dropdown-submenu')) MenuManager.hideAll();
  }

  /** Moves the focus to the item that a typed letter chooses. */
  selectCandidate(letter: string): void {
    const links = this.getLinks();
    const index = this._search.type(
      letter,
      links.length,
      () => links.indexOf(document.activeElement as HTMLElement),
      (item) => this.getSearchTexts(item),
    );
    const link = links[index];
    if (!link) return;
    checkFocusedItem(this.menuRoot, link.closest('li')!);
    link.focus({ preventScroll: true });
  }
}
