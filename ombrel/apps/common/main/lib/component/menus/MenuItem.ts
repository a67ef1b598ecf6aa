/*
 * Draws one row of a menu: a separator, a plain or checkable entry, or an entry that opens another
 * menu beside it. The constructor gathers state, and render, which runs once, builds the row and
 * connects its events; setters called earlier only change what render will read. A click either
 * opens the sub-menu or ends in toggle and a click event. Pointer and focus share one timer for
 * opening and closing the sub-menu, so coming back in time cancels a pending close.
 */
import { listen } from '../../core/dom.ts';
import type { Events } from '../../core/Events.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { type TipPlace, Tooltip, type TooltipOptions } from '../../core/Tooltip.ts';
import { getBoundingClientRect, innerHeight, innerWidth } from '../../util/geometry.ts';
import { BaseView, type ControlOptions, getId, setHintAttributes } from '../BaseView.ts';
import { addDrawing, iconMarkup, setSymbol, symbolOf } from '../icons.ts';
import { ToggleManager } from '../ToggleManager.ts';

/** How long the pointer rests on an item, or is gone from it, before its sub-menu opens or closes. */
const hoverMs = 200;

/** What an item needs of the menu that opens beside it. */
export interface SubMenu extends Events {
  readonly id: string;
  readonly isOver: boolean;
  readonly cmpEl: HTMLElement;
  render(parentEl?: HTMLElement): unknown;
  expand(isByKeyboard?: boolean): void;
  collapse(): void;
  alignPosition(): void;
  /** Forgets the menu for good. */
  discard(): void;
}

export interface MenuItemOptions extends ControlOptions {
  id?: string;
  cls?: string;
  style?: string;
  /** The text; "--" makes a separator. */
  caption?: string | Markup;
  /** A line above the text, which then explains it. */
  header?: string;
  /** The menu that opens beside the item, or what to make one from. */
  menu?: SubMenu | object | false | null;
  checkable?: boolean;
  checked?: boolean;
  /** A click can uncheck the checked item of a toggle group. */
  allowDepress?: boolean;
  toggleGroup?: string;
  disabled?: boolean;
  visible?: boolean;
  value?: unknown;
  template?: (item: MenuItem) => Markup;
  iconCls?: string;
  iconImg?: string;
  hint?: string;
  hintAnchor?: TooltipOptions['placement'];
  /** A click keeps the menu open, and is not reported. */
  stopPropagation?: boolean;
  scaling?: number;
  /** What the maker wants to find again in the item. */
  [custom: string]: unknown;
}

/**
 * A finished menu is told from a mere description by its render function alone, so a description
 * must not carry a field of that name. Null and undefined give false.
 */
const isSubMenu = (menu: unknown): menu is SubMenu => typeof (menu as SubMenu | null)?.render === 'function';

function itemTemplate(item: MenuItem): Markup {
  const { header, iconImg } = item.options;
  const picture = iconImg && html`<img class="menu-item-icon" src="${iconImg}" alt="" />`;
  const caption = html`<span class="menu-item-caption">${item.caption}</span>`;
  return html`<a id="${item.id}" class="menu-item" tabindex="-1">
    ${picture || iconMarkup(item.iconCls, 'menu-item-icon')}
    ${header ? html`<span class="menu-item-lines"><b>${header}</b>${caption}</span>` : caption}
  </a>`;
}

export class MenuItem extends BaseView<MenuItemOptions> {
  static readonly template = itemTemplate;
  /** Makes the menu of an item that only describes it. Menus stand above items: they set this. */
  static makeMenu: (options: object) => SubMenu;

  readonly id: string;
  caption: string | Markup;
  menu: SubMenu | null = null;
  checkable: boolean;
  checked: boolean;
  readonly allowDepress: boolean;
  readonly toggleGroup: string | undefined;
  disabled: boolean;
  visible: boolean;
  value: unknown;
  readonly template: (item: MenuItem) => Markup;
  iconCls: string;
  rendered = false;
  isCustomItem = false;
  #timer = 0;

  constructor(options: MenuItemOptions = {}) {
    super(options);
    if (!options.el) this.setElement(document.createElement('li'));
    this.id = options.id ?? getId();
    this.caption = options.caption ?? '';
    this.checkable = Boolean(options.checkable);
    this.checked = Boolean(options.checked);
    this.allowDepress = Boolean(options.allowDepress);
    this.toggleGroup = options.toggleGroup;
    this.disabled = Boolean(options.disabled);
    this.visible = options.visible ?? true;
    this.value = options.value;
    this.template = options.template ?? MenuItem.template;
    this.iconCls = options.iconCls ?? '';
    // A description is copied one level deep before it goes to makeMenu, which must have been set
    // by then, or the call throws.
    if (options.menu) this.menu = isSubMenu(options.menu) ? options.menu : MenuItem.makeMenu({ ...options.menu });
    ToggleManager.register(this);
    // A subclass has not initialised its own fields while this constructor runs, so only a plain
    // MenuItem renders here; a subclass has to call render itself.
    if (options.el && new.target === MenuItem) this.render();
  }

  /** The list element, under the name that the other controls use for theirs. */
  get cmpEl(): HTMLElement {
    return this.el;
  }

  get isDivider(): boolean {
    return this.caption === '--';
  }

  /** What carries the caption and takes the focus. */
  get link(): HTMLElement | null {
    // Only a direct child counts, because the sub-menu is rendered into the same element and
    // brings links of its own.
    return this.el.querySelector<HTMLElement>(':scope > a');
  }

  render(): this {
    if (this.rendered) return this;
    this.rendered = true;
    const { el, options } = this;
    // Empty parts are dropped because classList.add throws on an empty string, which a leading or
    // double space would produce.
    if (options.cls) el.classList.add(...options.cls.split(/\s+/).filter(Boolean));
    el.style.cssText += options.style ?? '';
    el.classList.toggle('hidden', !this.visible);
    // A separator ends here: it gets no link, no listeners and no sub-menu, and it never reaches
    // the template.
    if (this.isDivider) {
      el.classList.add('divider');
      el.setAttribute('role', 'separator');
      return this;
    }
    el.setAttribute('role', 'none');
    el.setAttribute('ratio', 'ratio');
    el.addEventListener('app:scaling', (event) =>
      this.applyScaling((event as CustomEvent<{ ratio: number }>).detail.ratio),
    );
    // The template has to be in place before the next steps, which look up the link in it. It also
    // replaces all children, so the sub-menu can be attached only afterwards.
    el.replaceChildren(element(this.template(this)));
    if (this.link) setHintAttributes(this.link, options);
    this.showState();
    if (this.menu) this.attachMenu(this.menu);
    listen(el, 'click', undefined, (event: MouseEvent) => this.onItemClick(event));
    el.addEventListener('pointerenter', (event) => this.onHoverItem(event));
    el.addEventListener('pointermove', (event) => this.followPointer(event));
    el.addEventListener('pointerleave', (event) => this.onUnHoverItem(event));
    el.addEventListener('focusout', (event) => this.onBlurItem(event));
    if (options.hint) this.createHint();
    return this;
  }

  /**
   * Brings classes and ARIA attributes in line with the fields, and can be repeated at will. A
   * checkable item is a radio entry when it has a toggle group and a checkbox entry otherwise. A
   * separator has no link and gets no more than the disabled class.
   */
  private showState(): void {
    const { link, el } = this;
    el.classList.toggle('disabled', this.disabled);
    if (!link) return;
    link.classList.toggle('checked', this.checked);
    link.classList.toggle('with-icon', Boolean(this.iconCls || this.options.iconImg));
    link.setAttribute('role', !this.checkable ? 'menuitem' : this.toggleGroup ? 'menuitemradio' : 'menuitemcheckbox');
    if (this.checkable) link.setAttribute('aria-checked', String(this.checked));
    link.setAttribute('aria-disabled', String(this.disabled));
  }

  createHint(): void {
    if (!this.rendered) return;
    this.el.dataset['toggle'] = 'tooltip';
    const { hint = '', hintAnchor } = this.options;
    new Tooltip(this.el, { title: hint, placement: hintAnchor ?? ((tip) => this.besideItem(tip)) });
  }

  /**
   * Puts the tip to the right of the item, or to its left when the right side is too narrow, and
   * lifts it at the foot of the window. With a window 600 high, an item at 580 and a tip 40 high,
   * 620 is too far down, so the top becomes 600 - 40 - 2 = 558.
   */
  private besideItem(tip: HTMLElement): TipPlace {
    const gap = 2;
    const item = getBoundingClientRect(this.el);
    const { width, height } = getBoundingClientRect(tip);
    const top = item.top + height > innerHeight() ? innerHeight() - height - gap : item.top;
    const left = item.right + gap + width > innerWidth() ? item.left - width - gap : item.right + gap;
    return { top, left };
  }

  setCaption(caption: string | Markup): void {
    this.caption = caption;
    const shown = this.el.querySelector('.menu-item-caption');
    if (shown) shown.innerHTML = html`${caption}`.text;
  }

  setIconCls(iconCls: string): void {
    const { link } = this;
    // Only an icon that is already drawn is exchanged. Before rendering, the class is just kept
    // for the template to read.
    if (link && this.iconCls) {
      for (const icon of link.querySelectorAll('i.menu-item-icon')) icon.className = `menu-item-icon ${iconCls}`;
      setSymbol(link, symbolOf(iconCls) ?? 'null');
    }
    this.iconCls = iconCls;
  }

  override setVisible(visible: unknown): void {
    this.visible = Boolean(visible);
    this.el.classList.toggle('hidden', !visible);
  }

  setDisabled(disabled: boolean): void {
    this.disabled = Boolean(disabled);
    if (this.rendered) this.showState();
  }

  isDisabled(): boolean {
    return this.disabled;
  }

  /**
   * Without a state the check is reversed. Items that are not checkable ignore the call, which is
   * why onItemClick can make it for any entry. A silent change still reaches ToggleManager, by a
   * direct call in place of the event.
   */
  toggle(state?: boolean, suppressEvent?: boolean): void {
    if (!this.checkable) return;
    this.checked = state === undefined ? !this.checked : Boolean(state);
    if (this.rendered) this.showState();
    if (suppressEvent) ToggleManager.toggledSilently(this, this.checked);
    else this.trigger('toggle', this, this.checked);
  }

  setChecked(state: boolean, suppressEvent?: boolean): void {
    this.toggle(state, suppressEvent);
  }

  isChecked(): boolean {
    return this.checked;
  }

  /** The answer false ends the click here. */
  onItemClick(event: MouseEvent): boolean {
    const { menu } = this;
    if (event.button || this.disabled) return false;
    if (menu) {
      if (event.target === this.link || event.target === this.el) {
        // A click without a count comes from the keyboard.
        menu.expand(event.detail === 0);
        return false;
      }
      // The click came from deeper inside, such as from an entry of the sub-menu, which lies
      // within this element. The sub-menu closes unless it still counts the pointer as over it.
      if (!menu.isOver) menu.collapse();
      return true;
    }
    // The checked item of a toggle group stays checked when clicked again, unless allowDepress is
    // set; the click is reported either way.
    if (!(this.checked && this.toggleGroup && !this.allowDepress)) this.setChecked(!this.checked);
    this.trigger('click', this, event);
    return true;
  }

  onHoverItem(event: PointerEvent): void {
    if (event.pointerType === 'touch') return;
    // This also cancels a pending close: a pointer that leaves and is back after 120 ms finds the
    // sub-menu still open.
    window.clearTimeout(this.#timer);
    if (this.menu && !this.disabled) this.#timer = window.setTimeout(() => this._doHover(), hoverMs);
  }

  /** One mark for pointer and keys: while the menu has the focus, it follows the pointer; but not a pointer that rests. */
  private followPointer({ movementX, movementY, target }: PointerEvent): void {
    // The link has to contain the target, since moves over the sub-menu bubble up to here as well
    // and must not pull the focus back to this item. Zero movement means that the page moved under
    // a resting pointer.
    const { link, el, disabled } = this;
    if ((!movementX && !movementY) || disabled || !link?.contains(target as Node) || link === document.activeElement)
      return;
    if (el.parentElement?.parentElement?.contains(document.activeElement)) link.focus({ preventScroll: true });
  }

  _doHover(): void {
    this.menu?.expand();
  }

  onUnHoverItem(event?: PointerEvent): void {
    // A finger leaves the item when it lifts: what it opened stays.
    if (event?.pointerType !== 'touch') this._doUnHover(event);
  }

  onBlurItem(event: FocusEvent): void {
    this._doUnHover(event);
  }

  /** The pointer or the focus has left the item. */
  _doUnHover(event?: Event): void {
    const { el, menu } = this;
    const other = (event as FocusEvent | PointerEvent | undefined)?.relatedTarget;
    const isInside = other instanceof Node && el.contains(other);
    // While the item is marked "over", going to something inside it is no leaving. The class
    // focused-submenu excuses one departure and is used up by it.
    if (el.classList.contains('over') && (isInside || el.classList.contains('focused-submenu'))) {
      el.classList.remove('focused-submenu');
      return;
    }
    window.clearTimeout(this.#timer);
    if (!menu || this.disabled) return;
    this.#timer = window.setTimeout(() => {
      // Asked when the time is up and not when it starts, so the pointer has those 200 ms to cross
      // into the sub-menu.
      if (!menu.isOver) menu.collapse();
    }, hoverMs);
    // When the pointer has left but the focus is still inside, the surrounding menu takes the
    // focus, so keys go on working there. That fires focusout and runs this method once more, and
    // the check of the event type stops the second run here.
    if (event?.type === 'focusout' || !el.contains(document.activeElement)) return;
    el.closest<HTMLElement>('[role="menu"]')?.focus({ preventScroll: true });
  }

  /**
   * Anything that is not a finished menu is ignored, null included, so this cannot take a menu
   * away. Before rendering the menu is only stored, and render attaches it.
   */
  setMenu(menu: unknown): void {
    if (!isSubMenu(menu)) return;
    const old = this.menu;
    this.menu = menu;
    if (!this.rendered) return;
    old?.discard();
    this.attachMenu(menu);
  }

  private attachMenu(menu: SubMenu): void {
    this.el.classList.add('dropdown-submenu');
    this.link?.setAttribute('aria-haspopup', 'menu');
    menu.render(this.el);
  }

  applyScaling(ratio: number): void {
    // The ratio is remembered so that a repeated event adds nothing. A change to 1.5 is only
    // noted, while one to 2.5 adds a drawing for the icon.
    if (this.options.scaling === ratio) return;
    this.options.scaling = ratio;
    if (ratio > 2 && this.iconCls && this.link) addDrawing(this.link, this.iconCls, 'menu-item-icon');
  }

  /** Takes the item out of its menu for good. */
  override remove(): void {
    // A timer left running would open or close the menu after it has been discarded below.
    window.clearTimeout(this.#timer);
    ToggleManager.unregister(this);
    this.menu?.discard();
    Tooltip.of(this.el)?.destroy();
    super.remove();
  }
}
