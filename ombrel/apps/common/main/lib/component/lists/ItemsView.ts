import { holdsKeyboard, isVisible } from '../../core/dom.ts';
import { Scroller } from '../../core/Scroller.ts';
import { getOffset } from '../../util/geometry.ts';
import { BaseView, type ControlOptions } from '../BaseView.ts';
import { isRTL } from '../direction.ts';
import type { DropdownKeyEvent } from '../dropdownKeys.ts';
import { consume, Keys } from '../keys.ts';
import type { Menu } from '../menus/Menu.ts';
import type { MenuBase } from '../menus/MenuBase.ts';
import { MenuManager } from '../menus/MenuManager.ts';
import type { DataViewStore, ItemRecord } from '../stores.ts';
import { buildGrid, type GridPlace, type ItemGrid, moveInGrid } from './itemGrid.ts';

export interface ItemsViewOptions extends ControlOptions {
  store?: DataViewStore;
  style?: string;
  cls?: string;
  /** The view manages the selection. */
  handleSelect?: boolean;
  enableKeyEvents?: boolean;
  /** The menu that holds the view. */
  parentMenu?: MenuBase;
  /** The menu that gets the focus back when a key leads out of the view, and the place of the view's item there. */
  outerMenu?: { menu: Menu; index: number };
  tabindex?: number;
  allowScrollbar?: boolean;
  minScrollbarLength?: number;
  scrollAlwaysVisible?: boolean;
  tipZIndex?: number;
  /** In a menu: the height in pixels up to which the view grows. */
  restoreHeight?: number;
  /** The arrow keys that move the selection; all four without it. */
  keyMoveDirection?: 'vertical' | 'horizontal' | 'both';
  ariaLabel?: string;
}

export interface ItemEntry extends Partial<GridPlace> {
  readonly el: HTMLElement;
}

const arrows: Readonly<Record<string, readonly number[]>> = {
  vertical: [Keys.UP, Keys.DOWN],
  horizontal: [Keys.LEFT, Keys.RIGHT],
  both: [Keys.UP, Keys.DOWN, Keys.LEFT, Keys.RIGHT],
};

/** What all galleries and lists share: keys that move over the items as they are seen, and scrolling to an item. */
export abstract class ItemsView<O extends ItemsViewOptions, I extends ItemEntry> extends BaseView<O> {
  abstract store: DataViewStore;
  /** In the order of the store. */
  dataViewItems: I[] = [];
  _layoutParams: ItemGrid | undefined;
  scroller: Scroller | null = null;
  disabled = false;
  tabindex: number;
  readonly moveKeys: readonly number[];
  protected pressedShift = false;
  protected pressedCtrl = false;

  constructor(options: O) {
    super(options);
    this.tabindex = this.options.tabindex ?? 0;
    this.moveKeys = arrows[this.options.keyMoveDirection ?? 'both']!;
  }

  /** What holds the items, scrolls and takes the focus. */
  get innerEl(): HTMLElement {
    return this.el.classList.contains('inner') ? this.el : (this.el.querySelector<HTMLElement>('.inner') ?? this.el);
  }

  /** The element under the name that the other controls use. */
  get cmpEl(): HTMLElement {
    return this.innerEl;
  }

  abstract selectRecord(record: ItemRecord | undefined, suspendEvents?: boolean): ItemRecord | undefined;
  /** Reports the chosen item as a click does. */
  protected abstract activate(index: number, event: Event): void;
  protected abstract getSelectedIndex(): number;

  protected makeScroller(): void {
    const { minScrollbarLength = 40, scrollAlwaysVisible } = this.options;
    this.scroller?.destroy();
    this.scroller = new Scroller({
      el: this.innerEl,
      minScrollbarLength,
      alwaysVisibleY: Boolean(scrollAlwaysVisible),
    });
  }

  /** Keeps the view in step with the menu that holds it. */
  protected followMenu(): void {
    const { parentMenu, outerMenu } = this.options;
    if (!parentMenu) return;
    this.listenTo(parentMenu, 'show:after', () => {
      this.onAfterShowMenu();
      this.alignPosition();
      this.showLastSelected();
      // Where the view is the whole menu, its keys work at once.
      if (!outerMenu && this.options.enableKeyEvents !== false && !holdsKeyboard())
        this.innerEl.focus({ preventScroll: true });
    });
  }

  onAfterShowMenu(): void {
    this._layoutParams = undefined;
  }

  attachKeyEvents(): void {
    const { enableKeyEvents, handleSelect } = this.options;
    if (enableKeyEvents === false || handleSelect === false) return;
    const { innerEl } = this;
    innerEl.classList.add('canfocused');
    innerEl.tabIndex = this.disabled ? -1 : this.tabindex;
    innerEl.addEventListener('keydown', (event) => this.onKeyDown(event));
  }

  onKeyDown(event: KeyboardEvent): void {
    const { keyCode } = event;
    if (this.disabled) return;
    const selected = this.getSelectedIndex();
    if (keyCode === Keys.RETURN || keyCode === Keys.SPACE) {
      if (selected < 0) return;
      // In a dialog, Enter confirms what is selected.
      const isConfirming = keyCode === Keys.RETURN && this.innerEl.closest('.kwe-window') !== null;
      if (this.options.parentMenu || !isConfirming) consume(event);
      this.activate(selected, event);
      if (this.options.parentMenu) MenuManager.hideAll();
      return;
    }
    if (!this.moveKeys.includes(keyCode)) return;
    consume(event);
    if (!this._layoutParams) this.fillIndexesArray();
    const next = this._layoutParams && moveInGrid(this._layoutParams, selected, keyCode, isRTL());
    if (next === undefined) {
      const { outerMenu } = this.options;
      if (outerMenu && (keyCode === Keys.UP || keyCode === Keys.DOWN)) {
        this.selectRecord(undefined, true);
        outerMenu.menu.focusOuter(event, outerMenu.index);
      }
      return;
    }
    this.pressedShift = event.shiftKey;
    this.moveTo(next);
    this.pressedShift = false;
  }

  protected moveTo(index: number): void {
    const record = this.selectRecord(this.store.at(index));
    this.scrollToRecord(record);
  }

  /** The keyboard enters the view from an item of its menu. */
  focusInner(event: DropdownKeyEvent | KeyboardEvent): void {
    this.focus(event.keyCode === Keys.UP ? 'last' : 'first');
  }

  focus(index?: 'first' | 'last' | number): void {
    this.innerEl.focus({ preventScroll: true });
    let target = index === 'first' ? 0 : index;
    if (target === 'last') {
      if (!this._layoutParams) this.fillIndexesArray();
      target = this._layoutParams?.itemsIndexes.at(-1)?.find((item) => item !== undefined);
    }
    const record =
      typeof target === 'number' ? this.selectByIndex(target, true) : this.store.at(this.getSelectedIndex());
    this.scrollToRecord(record);
  }

  selectByIndex(index: number, suspendEvents?: boolean): ItemRecord | undefined {
    return index >= 0 ? this.selectRecord(this.store.at(index), suspendEvents) : undefined;
  }

  /** Reads the grid that the keys move in from the screen. */
  fillIndexesArray(): void {
    const shown = this.dataViewItems.map(({ el }) => (isVisible(el) ? el : null));
    const first = shown.find(Boolean);
    if (!first) return;
    const { marginLeft, marginRight } = getComputedStyle(first);
    const pitch = first.getBoundingClientRect().width + Number.parseFloat(marginLeft) + Number.parseFloat(marginRight);
    const x = getOffset(this.el).left;
    const y = getOffset(first).top;
    const cells = shown.map((item) => {
      if (!item) return null;
      const { left, top } = getOffset(item);
      return { left: left - x, top: top - y };
    });
    this._layoutParams = buildGrid(cells, pitch, 0.01);
    this._layoutParams.places.forEach((place, index) => void Object.assign(this.dataViewItems[index]!, place));
  }

  protected elementOf(record: ItemRecord): HTMLElement | null {
    const entry = this.dataViewItems[this.store.indexOf(record)];
    return entry?.el ?? this.innerEl.querySelector<HTMLElement>(`#${CSS.escape(record.get('id'))}`);
  }

  /** How much of an item must be seen at the bottom for the view to stay where it is. */
  protected get seenShare(): number {
    return 0.9;
  }

  scrollToRecord(record: ItemRecord | undefined | null, force = false, offsetTop = 0): void {
    const item = record && this.elementOf(record);
    if (!item) return;
    const { innerEl } = this;
    const first = this.dataViewItems[0]?.el;
    const border = first ? first.clientTop : 0;
    const top = getOffset(innerEl).top + offsetTop + border;
    const y = getOffset(item).top;
    const isSeen = y >= top && y + this.seenShare * item.offsetHeight <= top + innerEl.clientHeight;
    if (isSeen && !force) return;
    const offset = innerEl.scrollTop + y - top;
    if (this.scroller) this.scroller.scrollTop(offset);
    else innerEl.scrollTop = offset;
  }

  showLastSelected(): void {
    this.scrollToRecord(this.store.at(Math.max(this.getSelectedIndex(), 0)));
  }

  /** In a menu: takes the height that the window leaves, so that the view scrolls and not the menu. */
  alignPosition(): void {
    const { parentMenu, restoreHeight } = this.options;
    if (!parentMenu?.rendered || !parentMenu.isVisible()) return;
    const { innerEl } = this;
    const list = parentMenu.menuRoot;
    innerEl.style.maxHeight = restoreHeight ? `${restoreHeight}px` : '';
    parentMenu.alignPosition();
    const beyond = list.scrollHeight - list.clientHeight;
    if (beyond > 0) {
      innerEl.style.maxHeight = `${Math.max(innerEl.offsetHeight - beyond, 0)}px`;
      parentMenu.alignPosition();
    }
    this.scroller?.update();
  }

  isDisabled(): boolean {
    return this.disabled;
  }

  setDisabled(disabled: boolean): void {
    this.disabled = Boolean(disabled);
    const { innerEl } = this;
    innerEl.classList.toggle('disabled', this.disabled);
    innerEl.setAttribute('aria-disabled', String(this.disabled));
    if (innerEl.hasAttribute('tabindex')) innerEl.tabIndex = this.disabled ? -1 : this.tabindex;
  }
}
