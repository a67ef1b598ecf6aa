/*
 * Shows the records of a store as a gallery and reports the one that is chosen. Rendering writes
 * the frame and then the markup of all items as one string; onAfterShowMenu later pairs the
 * elements with the records, at once for a filled view on its own, and at the menu's show for one
 * inside a menu. A click finds its record through the index that both share, so dataViewItems and
 * the store must keep the same order. A reset drops the pairs before it writes new markup, and a
 * subclass that writes markup of its own has to do the same.
 */
import { listen, resolveElement } from '../../core/dom.ts';
import { html, type Markup } from '../../core/markup.ts';
import { Tooltip } from '../../core/Tooltip.ts';
import { DataViewStore, type ItemAttributes, type ItemRecord } from '../stores.ts';
import { type ItemEntry, ItemsView, type ItemsViewOptions } from './ItemsView.ts';

export interface DataViewSimpleOptions extends ItemsViewOptions {
  /** The view's frame; its element of the class "inner" gets the items. */
  template?: (view: { style: string; cls: string }) => Markup;
  /** An item's content. */
  itemTemplate?: (attributes: ItemAttributes) => Markup;
  itemTabindex?: number;
}

const viewTemplate = ({ style, cls }: { style: string; cls: string }): Markup =>
  html`<div class="dataview inner ${cls}" style="${style}"></div>`;

/** A gallery for long palettes: its items are written in one go, and nothing more is made until it is seen. */
export class DataViewSimple<O extends DataViewSimpleOptions = DataViewSimpleOptions> extends ItemsView<O, ItemEntry> {
  static override readonly options: object = { handleSelect: true };

  store: DataViewStore;
  rendered = false;
  readonly itemTabindex: number;
  /**
   * True from the first show after a reset until dropEntries; a menu that is shown again then
   * makes no second set of tips.
   */
  protected areEntriesBuilt = false;

  constructor(options: O = {} as O) {
    super(options);
    this.store = options.store ?? new DataViewStore();
    // With the default tabindex of 0 the items are tab stops themselves. A view with tabindex 1
    // gives them -1, which takes them out of the tab order but still lets focusSelected reach
    // them.
    this.itemTabindex = options.itemTabindex ?? (this.tabindex > 0 ? -1 : 0);
    // A subclass renders from its own constructor: DataViewShape sets its groups only after this
    // one returns, and its onResetItems reads them.
    if (options.el && new.target === DataViewSimple) this.render();
  }

  protected get template(): NonNullable<DataViewSimpleOptions['template']> {
    return this.options.template ?? viewTemplate;
  }

  render(parentEl?: HTMLElement | string): this {
    const parent = resolveElement(parentEl);
    if (parent) this.setElement(parent);
    if (this.rendered) return this;
    const { style = '', cls = '', ariaLabel } = this.options;
    this.el.innerHTML = this.template({ style, cls }).text;
    this.rendered = true;
    this.innerEl.setAttribute('role', 'list');
    if (ariaLabel) this.innerEl.setAttribute('aria-label', ariaLabel);
    listen(this.innerEl, 'click', '.item', (event: MouseEvent) => this.onClickItem(event));
    this.followMenu();
    // Binds to the store held at this moment; one assigned to the field later is not listened to.
    this.listenTo(this.store, 'reset', () => this.onResetItems());
    this.onResetItems();
    this.attachKeyEvents();
    return this;
  }

  protected itemMarkup(record: ItemRecord, index: number): Markup {
    const { id, tip, selected, dataHint, dataHintDirection, dataHintOffset } = record.attributes;
    const hint =
      Boolean(dataHint) &&
      html` data-hint="${dataHint}" data-hint-direction="${dataHintDirection}" data-hint-offset="${dataHintOffset}"`;
    const carrier = Boolean(tip) && html` data-toggle="tooltip"`;
    const content = this.options.itemTemplate?.(record.attributes);
    return html`<div id="${id}" class="item ${selected && 'selected'}" role="listitem" tabindex="${this.itemTabindex}" data-index="${index}"${carrier}${hint}>${content}</div>`;
  }

  protected dropEntries(): void {
    // Tips are looked up by the elements in the entries, so they must go before the list is
    // emptied.
    for (const { el } of this.dataViewItems) Tooltip.of(el)?.destroy();
    this.dataViewItems = [];
    this.areEntriesBuilt = false;
    this._layoutParams = undefined;
  }

  onResetItems(): void {
    this.dropEntries();
    if (!this.rendered) return;
    this.innerEl.innerHTML = html`${this.store.models.map((record, index) => this.itemMarkup(record, index))}`.text;
    this.makeScroller();
    // Inside a menu the entries wait for the next show. An empty store has nothing to pair, so the
    // flag stays false.
    if (!this.options.parentMenu && this.store.length > 0) this.onAfterShowMenu();
  }

  /** The view is seen: its items get their entries and tips. */
  override onAfterShowMenu(): void {
    super.onAfterShowMenu();
    if (this.areEntriesBuilt) return;
    this.areEntriesBuilt = true;
    const { tipZIndex } = this.options;
    // The query returns document order, which is the order the markup was written in: entry 3
    // belongs to record 3 of the store.
    this.dataViewItems = [...this.el.querySelectorAll<HTMLElement>('.item')].map((el) => ({ el }));
    for (const [index, { el }] of this.dataViewItems.entries()) {
      const title = this.store.at(index)?.get('tip');
      if (!title) continue;
      new Tooltip(el, { title, placement: 'cursor', ...(tipZIndex !== undefined && { zIndex: tipZIndex }) });
      el.setAttribute('aria-label', title);
    }
  }

  protected indexOfItem(item: HTMLElement): number {
    return this.dataViewItems.findIndex(({ el }) => el === item);
  }

  onClickItem(event: MouseEvent): void {
    if (this.disabled) return;
    window._event = event;
    const index = this.indexOfItem((event.target as Element).closest<HTMLElement>('.item')!);
    // Before the entries are built no element matches and the index is -1; such a click is
    // dropped.
    if (index < 0 || !this.store.at(index)) return;
    this.selectRecord(this.store.at(index), this.isSuspendEvents);
    Tooltip.of(this.dataViewItems[index]!.el)?.hide();
    this.activate(index, event);
  }

  /**
   * The index must have both a record and an entry: onClickItem checks this, and onKeyDown comes
   * here only with a selected item.
   */
  protected activate(index: number, event: Event): void {
    const record = this.store.at(index)!;
    if (!this.isSuspendEvents) this.trigger('item:click', this, this.dataViewItems[index]!.el, record, event);
  }

  protected override moveTo(index: number): void {
    super.moveTo(index);
    this.focusSelected();
  }

  /**
   * The base class focuses the container, selects and scrolls; the selected item then takes the
   * focus over. With nothing selected the index is -1, no entry is found and the container keeps
   * it.
   */
  override focus(index?: 'first' | 'last' | number): void {
    super.focus(index);
    this.focusSelected();
  }

  /** Screen readers say the name of what has the focus. */
  private focusSelected(): void {
    this.dataViewItems[this.getSelectedIndex()]?.el.focus({ preventScroll: true });
  }

  protected getSelectedIndex(): number {
    return this.store.models.findIndex((record) => record.get('selected'));
  }

  getSelectedRec(): ItemRecord | undefined {
    return this.store.at(this.getSelectedIndex());
  }

  deselectAll(): void {
    for (const record of this.store.where({ selected: true })) record.set('selected', false);
    // Asks the document and not the entries, because itemMarkup can write the class before any
    // entry exists.
    for (const item of this.el.querySelectorAll('.item.selected')) item.classList.remove('selected');
  }

  /**
   * Clears the old selection before it marks the record, in the store and on the element. An
   * undefined record only clears, as when an arrow key leaves for the outer menu. Without
   * handleSelect the result is undefined, so moveTo has nothing to scroll to.
   */
  selectRecord(record: ItemRecord | undefined, suspendEvents = false): ItemRecord | undefined {
    if (!this.options.handleSelect) return undefined;
    if (suspendEvents) this.suspendEvents();
    this.deselectAll();
    if (record) {
      record.set('selected', true);
      this.dataViewItems[this.store.indexOf(record)]?.el.classList.add('selected');
    }
    if (suspendEvents) this.resumeEvents();
    return record;
  }

  /** All of an item must be seen. */
  protected override get seenShare(): number {
    return 1;
  }
}
