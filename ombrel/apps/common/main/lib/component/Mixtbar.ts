/*
 * Builds the bar with its tabs and panels in memory, then puts it into the page and starts
 * listening when it is rendered. A click on a tab goes through one method that marks the tab,
 * fills its panel if nobody has seen it yet, shows it and moves what doesn't fit behind a More
 * button. The folded state and the "expanded" class decide together whether a panel shows: folding
 * clears the marks on the tabs, but the panel keeps its "active" class, so unfolding can go back
 * to it. Tabs and panels are read from the page at each use and tied to each other by the name in
 * `data-tab`.
 */
import { whenFree } from '#pravik/common/view/whenFree.ts';
import { isVisible, listen, resolveElement } from '../core/dom.ts';
import { element, html, type Markup } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { getBoundingClientRect, getOffset, innerWidth } from '../util/geometry.ts';
import { Locale } from '../util/Locale.ts';
import { BaseView, type ControlOptions } from './BaseView.ts';
import { Button } from './Button.ts';
import { isRTL } from './direction.ts';
import { injectIcons } from './icons/sprite.ts';
import { RibbonOverflow } from './ribbonOverflow.ts';
import { buildUnseen, markUnseen } from './unseenParts.ts';

/**
 * The name must equal the `data-tab` of the panel that belongs to the tab. It also becomes the id
 * of the tab's link, so it has to be unique in the page.
 */
export interface RibbonTab {
  /** The tab's name. */
  action: string;
  caption: string;
  dataHintTitle?: string;
  /** The name under which the interface's customisation may hide the tab. */
  layoutname?: string;
  /** Goes to the end, wherever it is asked to. */
  aux?: boolean;
  extcls?: string;
}

export interface MixtbarOptions extends ControlOptions {
  /** The tabs in order; empty places wait for tabs that are added later. */
  tabs?: readonly (RibbonTab | undefined)[];
  /** The panels: elements of the class "panel" that name their tab in `data-tab`. */
  panels?: Markup;
  cls?: string;
}

/**
 * Milliseconds in which a second click counts as part of a double click.
 */
const doubleClickMs = 500;
/**
 * Pixels that one click on an arrow moves the tabs.
 */
const scrollStep = 160;

/**
 * A More button with the element its groups go into. The parent of that element is the dropdown
 * that is shown, hidden and removed.
 */
interface MoreButton extends Button {
  /** What holds the groups that found no place in the panel. */
  panel: HTMLElement;
  needRepaint?: boolean;
}

/** The ribbon: tabs, and for each a panel of controls. Folded, it shows only its tabs, and a panel on demand. */
export class Mixtbar<O extends MixtbarOptions = MixtbarOptions> extends BaseView<O> {
  /**
   * Undefined entries are reserved places, so an index here can differ from the tab's place among
   * the elements.
   */
  readonly tabs: (RibbonTab | undefined)[];
  /** The bar, which is whole before it has a place in the page. */
  readonly $bar: HTMLElement;
  isFolded = false;
  /**
   * The last tab that was opened and had a panel. A call of `setTab` without a name returns to it.
   */
  lastPanel: string | undefined;
  /**
   * The tab on which a double click folds or unfolds the bar. A double click on another tab does
   * nothing more than its clicks did.
   */
  dblclick_el: string | undefined;
  readonly #strip: HTMLElement;
  /**
   * More buttons by the name of their tab. An entry exists just while the panel has groups that
   * don't fit.
   */
  readonly #more = new Map<string, MoreButton>();
  readonly #overflow = new RibbonOverflow();
  #doubleClickTimer = 0;
  /**
   * True for a moment after a click has opened a tab, so that the second click of the same double
   * click doesn't fold the bar.
   */
  #isJustSet = false;
  rendered = false;

  constructor(options: O = {} as O) {
    super(options);
    injectIcons();
    // A copy, because `addTab` changes the list in place and the caller's array has to stay as it
    // is.
    this.tabs = [...(options.tabs ?? [])];
    const arrow = (side: string): Markup =>
      html`<button type="button" class="scroll ${side}" tabindex="-1" aria-hidden="true"><svg class="icon"><use href="#btn-arrow-${side}"/></svg></button>`;
    this.$bar = element(html`<div class="toolbar hint-section ${options.cls}" data-layout-name="toolbar">
      <div class="tabs">${arrow('left')}<ul role="tablist">${this.tabs.map((tab) => tab && this.tabMarkup(tab))}</ul>${arrow('right')}</div>
      <div class="box-controls"><div class="box-panels">${options.panels}</div></div>
    </div>`);
    this.#strip = this.$bar.querySelector('ul')!;
    // People begin with the first.
    for (const panel of this.$panels.slice(1)) markUnseen(panel);
    NotificationCenter.on('app:ready', () => this.#buildPanels());
  }

  /** Builds the panels that nobody has seen, one at a time while nothing else is to be done. */
  #buildPanels(panels = this.$panels): void {
    // The list is taken once, at the first call, and shrinks by one panel a turn until it is
    // empty. A panel added later isn't in it, but `setTab` builds that one when it is opened.
    const [panel, ...others] = panels;
    if (!panel) return;
    whenFree(() => {
      buildUnseen(panel);
      this.#buildPanels(others);
    });
  }

  /**
   * Read anew from the page, so tabs from `addTab` are included, and hidden ones too.
   */
  get $tabs(): HTMLElement[] {
    return [...this.#strip.querySelectorAll<HTMLElement>(':scope > .ribtab')];
  }

  get $panels(): HTMLElement[] {
    return [...this.#panelsBox.querySelectorAll<HTMLElement>(':scope > .panel')];
  }

  get #panelsBox(): HTMLElement {
    return this.$bar.querySelector<HTMLElement>('.box-panels')!;
  }

  #tabItem(name: string): HTMLElement | undefined {
    return this.$tabs.find((item) => item.querySelector('a')!.dataset['tab'] === name);
  }

  getPanel(name: string): HTMLElement | undefined {
    return this.$panels.find((panel) => panel.dataset['tab'] === name);
  }

  /**
   * A subclass that changes this must keep a link with `data-tab` inside a `.ribtab` item: the
   * lookups by name and the click handlers read it without a check.
   */
  protected tabMarkup({ action, caption, dataHintTitle, layoutname, extcls }: RibbonTab): Markup {
    const title = dataHintTitle && html` data-hint-title="${dataHintTitle}"`;
    const layout = layoutname && html` data-layout-name="${layoutname}"`;
    return html`<li class="ribtab ${extcls}" role="none"${layout}><a role="tab" id="${action}" data-tab="${action}" data-title="${caption}" data-hint="0" data-hint-direction="bottom" data-hint-offset="small"${title} aria-selected="false">${caption}</a></li>`;
  }

  render(parentEl?: HTMLElement | string): this {
    // A second call changes nothing. Otherwise the listeners on the document and the notification
    // centre would be attached twice.
    if (this.rendered) return this;
    const parent = resolveElement(parentEl) ?? this.el;
    this.fireEvent('render:before', [this]);
    parent.append(this.$bar);
    this.setElement(this.$bar);
    this.rendered = true;
    this.afterRender();
    this.fireEvent('render:after', [this]);
    return this;
  }

  afterRender(): void {
    const { $bar } = this;
    const strip = this.#strip;
    for (const side of ['left', 'right'] as const) {
      $bar
        .querySelector(`.scroll.${side}`)!
        .addEventListener('click', () => this.#scrollTabs(side === 'left' ? -1 : 1));
    }
    // The document keeps the focus, and a phone its keyboard, while tabs are changed.
    $bar.querySelector('.tabs')!.addEventListener('mousedown', (event) => {
      // Text fields are left out, as they couldn't take the focus from a press whose default is
      // prevented.
      if (!(event.target as Element).closest('input')) event.preventDefault();
    });
    listen(strip, 'click', '.ribtab', (event: MouseEvent) => this.onTabClick(event));
    listen(strip, 'dblclick', '.ribtab', (_event: MouseEvent, item) => this.#onDoubleClick(item));
    // Not passive, because the handler prevents the page's own scrolling.
    strip.addEventListener('wheel', (event) => this.#onWheel(event), { passive: false });
    strip.addEventListener('scroll', () => this.setScrollButtonsDisabeled(), { passive: true });
    // The class comes back when the closing movement has ended, not when it starts. `expand` takes
    // it away before the panel opens.
    $bar.addEventListener('transitionend', () => {
      if (this.isFolded && !$bar.classList.contains('expanded')) $bar.classList.add('z-clear');
    });
    // The dropdowns of the More buttons are children of the bar, so a press inside one counts as
    // inside and leaves it open.
    document.addEventListener('pointerdown', ({ target }) => {
      if (target instanceof Node && !$bar.contains(target)) this.#leave();
    });
    NotificationCenter.on('toolbar:collapse', () => this.isFolded && this.collapse());
    NotificationCenter.on('tab:visible', (action: string, isShown: boolean) => this.setVisibleTab(action, isShown));
    new ResizeObserver(() => this.onResize()).observe($bar);
    this.onResize();
  }

  /** A press elsewhere closes what lies over the document. */
  #leave(): void {
    this.hideMoreBtns();
    if (this.isFolded) this.collapse();
  }

  onResize(): void {
    const isWide = !this.hasTabInvisible() && this.#strip.scrollWidth <= this.#strip.clientWidth;
    this.$bar.querySelector('.tabs')!.classList.toggle('short', !isWide);
    this.setScrollButtonsDisabeled();
    // An open dropdown was placed for the old width, so it closes before the groups are arranged
    // again.
    this.hideMoreBtns();
    this.processPanelVisible();
  }

  #scrollTabs(direction: 1 | -1): void {
    this.#strip.scrollBy({ left: direction * scrollStep, behavior: 'smooth' });
  }

  #onWheel(event: WheelEvent): void {
    // With all tabs in view the wheel keeps its usual effect on the page.
    if (this.#strip.scrollWidth <= this.#strip.clientWidth) return;
    event.preventDefault();
    // An ordinary wheel turns vertically and moves the tabs sideways. The horizontal movement
    // counts when there is no vertical one.
    this.#strip.scrollLeft += event.deltaY || event.deltaX;
  }

  setScrollButtonsDisabeled(): void {
    const { scrollLeft, scrollWidth, clientWidth } = this.#strip;
    // The farthest scroll position. With 900 pixels of tabs in a strip of 600 it is 300, and a
    // position of 299.5 rounds up to 300, so the right arrow is disabled.
    const most = scrollWidth - clientWidth;
    const [atStart, atEnd] = [Math.abs(Math.floor(scrollLeft)), Math.abs(Math.ceil(scrollLeft))];
    // From right to left the position runs from 0 down to negative numbers, so the start is at the
    // right. One pixel of tolerance covers fractions: -299.5 gives 299 for the end, which is
    // enough for a farthest position of 300.
    const [left, right] = isRTL() ? [atEnd >= most - 1, atStart <= 1] : [atStart <= 0, atEnd >= most];
    this.$bar.querySelector('.scroll.left')!.classList.toggle('disabled', left);
    this.$bar.querySelector('.scroll.right')!.classList.toggle('disabled', right);
  }

  hasTabInvisible(): boolean {
    const shown = this.$tabs.filter(isVisible);
    if (shown.length === 0) return false;
    // Here "first" means leftmost. From right to left that is the last tab in the list.
    const [first, last] = isRTL() ? [shown.at(-1)!, shown[0]!] : [shown[0]!, shown.at(-1)!];
    const { left, width } = getBoundingClientRect(this.#strip);
    const start = Math.round(left);
    const end = Math.round(start + width);
    // Both sides are rounded, so that a fraction of a pixel doesn't count as a tab cut off.
    return Math.round(getBoundingClientRect(first).left) < start || Math.round(getBoundingClientRect(last).right) > end;
  }

  setVisibleTab(action: string, isShown: boolean): void {
    this.#tabItem(action)?.classList.toggle('hidden', !isShown);
    if (this.rendered) this.onResize();
  }

  /** Whether people can go to the tab: it is there, and nobody has hidden it. */
  isTabOffered(name: string): boolean {
    // An unknown tab gives undefined, which isn't false, so it isn't offered.
    return this.#tabItem(name)?.classList.contains('hidden') === false;
  }

  isTabActive(name: string): boolean {
    return Boolean(this.#tabItem(name)?.classList.contains('active'));
  }

  /** Whether the bar takes only the height of its tabs. */
  isCompact(): boolean {
    // Still true while a folded bar shows a panel over the document.
    return this.isFolded;
  }

  setFolded(value: boolean): void {
    this.isFolded = Boolean(value);
    const { classList } = this.$bar;
    if (this.isFolded) {
      classList.add('folded', 'z-clear');
      classList.remove('expanded');
      for (const item of this.$tabs) this.#mark(item, false);
      return;
    }
    classList.remove('folded', 'z-clear', 'expanded');
    // Neither folding nor `collapse` takes "active" from the panel, so it tells which tab was open
    // before.
    const panel = this.$panels.find((item) => item.classList.contains('active'));
    if (panel) {
      this.#mark(this.#tabItem(panel.dataset['tab']!), true);
      this.processPanelVisible();
      return;
    }
    // Reached when no panel has been opened yet: the first visible tab that isn't "x-lone" is
    // taken.
    const first = this.$tabs.find((item) => isVisible(item) && !item.classList.contains('x-lone'));
    if (first) this.setTab(first.querySelector('a')!.dataset['tab']!);
  }

  expand(): void {
    this.$bar.classList.add('expanded');
    this.$bar.classList.remove('z-clear');
  }

  collapse(): void {
    this.$bar.classList.remove('expanded');
    this.hideMoreBtns();
    for (const item of this.$tabs) this.#mark(item, false);
  }

  /**
   * Keeps the look and what screen readers are told in step. A tab that doesn't exist is passed
   * over.
   */
  #mark(item: HTMLElement | undefined, isActive: boolean): void {
    item?.classList.toggle('active', isActive);
    item?.querySelector('a')?.setAttribute('aria-selected', String(isActive));
  }

  #onDoubleClick(item: HTMLElement): void {
    // The two clicks come before this event and `onTabClick` has already set or withheld the name.
    // In an unfolded bar, a double click on the open tab folds it, while one on another tab just
    // opens that tab.
    if (item.querySelector('a')!.dataset['tab'] !== this.dblclick_el) return;
    this.dblclick_el = undefined;
    this.setFolded(!this.isFolded);
    NotificationCenter.trigger('layout:changed', 'toolbar');
  }

  onTabClick(event: MouseEvent): void {
    const item = (event.target as Element).closest<HTMLElement>('.ribtab')!;
    const tab = item.querySelector('a')!.dataset['tab']!;
    // Such a tab opens no panel here; a click on it closes the one that a folded bar shows.
    if (item.classList.contains('x-lone')) {
      if (this.isFolded) this.collapse();
      return;
    }
    // A timer from the click before could otherwise change the name in the middle of a double
    // click.
    window.clearTimeout(this.#doubleClickTimer);
    if (item.classList.contains('active')) {
      if (!this.#isJustSet) this.dblclick_el = tab;
      if (this.isFolded) {
        this.collapse();
        // The name outlives the collapse for a moment, so that the double click that may follow
        // can still unfold the bar. After that it is forgotten.
        this.#doubleClickTimer = window.setTimeout(() => (this.dblclick_el = undefined), doubleClickMs);
      }
      return;
    }
    this.#isJustSet = true;
    setTimeout(() => (this.#isJustSet = false), doubleClickMs);
    this.setTab(tab);
    this.fireEvent('tab:click', [tab]);
    // Folded, the first click opens the panel and the second closes it, and the double click then
    // unfolds the bar, so the name must be there at once. Unfolded, it waits until this double
    // click is over.
    if (this.isFolded) this.dblclick_el = tab;
    else this.#doubleClickTimer = window.setTimeout(() => (this.dblclick_el = tab), doubleClickMs);
  }

  setTab(name?: string): void {
    // Without a name a folded bar closes its panel, and an unfolded one goes back to the last
    // panel.
    if (!name && this.isFolded) {
      this.collapse();
      return;
    }
    const tab = name || this.lastPanel;
    if (!tab) return;
    this.fireEvent('tab:active:before', [tab]);
    for (const item of this.$tabs) this.#mark(item, false);
    for (const panel of this.$panels) panel.classList.remove('active');
    this.hideMoreBtns();
    const panel = this.getPanel(tab);
    if (panel) {
      this.lastPanel = tab;
      // The contents must be there before `processPanelVisible` measures what fits.
      buildUnseen(panel);
      panel.classList.add('active');
      // Comes before the measuring, which skips a panel that isn't visible.
      if (this.isFolded) this.expand();
      this.processPanelVisible();
    } else if (this.isFolded) {
      this.collapse();
    }
    const item = this.#tabItem(tab);
    // Marked after a possible `collapse`, which clears the marks of all tabs. A tab without a
    // panel is marked as well, but `lastPanel` keeps its old value.
    this.#mark(item, true);
    if (this.rendered) item?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
    this.fireEvent('tab:active', [tab]);
    NotificationCenter.trigger('tab:active', [tab]);
  }

  addTab(tab: RibbonTab, panel?: HTMLElement | null, after?: number): void {
    const { tabs } = this;
    // Without a position, the place after the last entry is used. An `aux` tab goes there whatever
    // `after` says.
    let index = after === undefined || tab.aux ? tabs.length - 1 : after;
    if (tab.aux) {
      tabs.push(tab);
    } else if (tabs[index + 1]) {
      // An empty place further on closes up, so that the tabs behind it stay where they are.
      const empty = tabs.findIndex((other, place) => place > index && !other);
      // With [A, B, empty, D] and a tab N after 0, the empty place goes first and N is then put in
      // at 1: [A, N, B, D]. D keeps index 3.
      if (empty >= 0) tabs.splice(empty, 1);
      tabs.splice(index + 1, 0, tab);
    } else {
      tabs[index + 1] = tab;
    }
    // Goes back over empty places to a tab that has an element, after which the new one can stand.
    while (index > 0 && !tabs[index]) index -= 1;
    const before = tabs[index];
    const anchor = before && this.#tabItem(before.action);
    if (!anchor) return;
    const item = element(this.tabMarkup(tab));
    // A new tab stays hidden until `setVisibleTab` shows it.
    item.classList.add('hidden');
    anchor.after(item);
    if (!panel) return;
    const neighbour = this.getPanel(before!.action);
    if (neighbour) neighbour.after(panel);
    else this.#panelsBox.append(panel);
  }

  /** The button of a tab's panel that holds what doesn't fit. */
  setMoreButton(tab: string, panel: HTMLElement): void {
    if (this.#more.has(tab)) return;
    const box = element(
      html`<div class="more-box"><div class="separator long"></div><div class="group"><span class="btn-slot text x-huge slot-btn-more"></span></div></div>`,
    );
    panel.append(box);
    const container = element(
      html`<div class="dropdown-menu more-container" data-tab="${tab}"><div class="inline"></div></div>`,
    );
    // The dropdown belongs to the bar and not to the panel, so its place is reckoned from the bar
    // in `onMoreShow`.
    this.$bar.append(container);
    const button = new Button({
      parentEl: box.querySelector<HTMLElement>('.slot-btn-more'),
      cls: 'btn-toolbar x-huge icon-top dropdown-manual',
      caption: Locale.get('textMoreButton', { name: 'Common.Translation', default: 'More' }),
      iconCls: 'toolbar__icon btn-big-more',
      enableToggle: true,
      dataHint: '1',
      dataHintDirection: 'bottom',
    }) as MoreButton;
    button.panel = container.firstElementChild as HTMLElement;
    button.on('toggle', (_button: Button, state: boolean, event?: Event) => {
      if (state) this.onMoreShow(button, event);
      else container.style.display = 'none';
      NotificationCenter.trigger('more:toggle', button, state);
    });
    this.#more.set(tab, button);
  }

  onMoreShow(button: Button, _event?: Event): void {
    const container = (button as MoreButton).panel.parentElement!;
    const bar = getOffset(this.$bar);
    const place = getOffset(button.cmpEl);
    const { width, height } = getBoundingClientRect(button.cmpEl);
    // Ten pixels below the button. With the bar at 0 and a button 60 high at 40, the top is 110px.
    container.style.top = `${place.top - bar.top + height + 10}px`;
    container.style.left = isRTL() ? '6px' : 'auto';
    // Lines up the right edges: a button at 1200, 50 wide, in a window of 1300 gives 50px.
    container.style.right = isRTL() ? 'auto' : `${innerWidth() - (place.left - bar.left + width)}px`;
    container.style.maxWidth = `${innerWidth()}px`;
    container.style.display = 'block';
  }

  hideMoreBtns(): void {
    // Switching the button off fires its "toggle" event, and the listener from `setMoreButton`
    // hides the dropdown.
    for (const button of this.#more.values()) if (button.pressed) button.toggle(false);
  }

  clearMoreButton(tab: string): void {
    const button = this.#more.get(tab);
    if (!button) return;
    this.getPanel(tab)?.querySelector(':scope > .more-box')?.remove();
    // Groups still in the dropdown would go with it, so callers move them back or make sure that
    // it is empty first.
    button.panel.parentElement!.remove();
    button.remove();
    this.#more.delete(tab);
  }

  moveAllFromMoreButton(tab: string): void {
    const panel = this.getPanel(tab);
    const button = this.#more.get(tab);
    if (!panel || !button) return;
    // Must come before the button is cleared, which removes the dropdown these groups are taken
    // from.
    this.#overflow.restoreAll(panel, button.panel);
    this.clearMoreButton(tab);
  }

  /**
   * Moves the groups of the active panel that don't fit behind its More button, and back when there is room. Under a finger
   * the panel scrolls instead: there everything stays in its place.
   */
  processPanelVisible(panel = this.$panels.find((item) => item.classList.contains('active'))): void {
    const tab = panel?.dataset['tab'];
    if (!panel || !tab || !isVisible(panel) || matchMedia('(pointer: coarse)').matches) return;
    if (!this.#more.has(tab)) {
      // A panel that fits and has no button needs nothing. One that has a button goes on, since
      // its groups may now find room again.
      if (this.#overflow.fits(panel)) return;
      this.setMoreButton(tab, panel);
    }
    const container = this.#more.get(tab)!.panel;
    this.#overflow.arrange(panel, container);
    // All groups are back in the panel, so the button would open an empty dropdown.
    if (container.childElementCount === 0) this.clearMoreButton(tab);
  }
}
