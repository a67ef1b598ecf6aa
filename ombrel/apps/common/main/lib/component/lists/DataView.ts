/*
 * Keeps a list of elements in step with the records of a store. render subscribes to the store and
 * builds the view through onResetItems; later additions, removals and changes touch single items,
 * and a reset or sort builds the view anew. Selection lives in the "selected" attribute of the
 * records: a click sets it through selectRecord, the store reports the change, and onChangeItem
 * updates the element. dataViewItems must keep the order of the store, because changed records are
 * found by their index. While events are suspended, elements still follow their records, but
 * several of the view's own events are held back.
 */
import { listen } from '../../core/dom.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { Tooltip } from '../../core/Tooltip.ts';
import type { DataViewGroupModel, DataViewGroupStore, GroupAttributes, ItemAttributes, ItemRecord } from '../stores.ts';
import { DataViewStore } from '../stores.ts';
import { type ItemEntry, ItemsView, type ItemsViewOptions } from './ItemsView.ts';

/** What screens read as the event of the moment. */
declare global {
  interface Window {
    _event?: Event;
  }
}

/**
 * How long a click with delaySelect leaves the selection empty before the record is selected and
 * reported.
 */
const lateSelectMs = 300;

export interface DataViewOptions extends ItemsViewOptions {
  groups?: DataViewGroupStore;
  /** The view's frame; its element of the class "inner" gets the items. */
  template?: (view: { groups: GroupAttributes[] | null; style: string; cls: string }) => Markup;
  /** An item's content. */
  itemTemplate?: (attributes: ItemAttributes) => Markup;
  emptyText?: string;
  /** Ctrl and Shift extend the selection. */
  multiSelect?: boolean;
  /** A click selects. Galleries of commands only report it. */
  showLast?: boolean;
  /** A click clears the selection at once, and selects a moment later. */
  delaySelect?: boolean;
}

/** One shown record. */
export interface DataViewItem extends ItemEntry {
  readonly model: ItemRecord;
}

const viewTemplate: NonNullable<DataViewOptions['template']> = ({ style, cls, groups }) =>
  html`<div class="dataview inner ${cls} ${groups && 'grouped'}" style="${style}"></div>`;

/**
 * Without a template an item shows its value, or its id if the value is null or undefined.
 */
const defaultItem = (attributes: ItemAttributes): Markup => html`${attributes['value'] ?? attributes.id}`;

/**
 * Shows the records of a store as a gallery or a list, in groups or without. The interface knows it as `DataView`; the
 * browser has a class of that name.
 */
export class DataViewControl<O extends DataViewOptions = DataViewOptions> extends ItemsView<O, DataViewItem> {
  static override readonly options: object = { handleSelect: true, showLast: true, allowScrollbar: true };

  store: DataViewStore;
  /**
   * Undefined for a view without groups; the items then stand directly in the inner element.
   */
  groups: DataViewGroupStore | undefined;
  /** Where a selection of several records begins. */
  currentSelectedRec: ItemRecord | null = null;
  /**
   * The record of the latest selectRecord call. Among several selected ones it is where
   * getSelectedIndex starts from, as long as it is still selected.
   */
  extremeSeletedRec: ItemRecord | null = null;
  /**
   * A record for showLastSelected to select again, once. A click or a rebuilt view drops it.
   */
  lastSelectedRec: ItemRecord | null = null;

  constructor(options: O = {} as O) {
    super(options);
    this.store = options.store ?? new DataViewStore();
    this.groups = options.groups;
    if (options.el && new.target === DataViewControl) this.render();
  }

  /**
   * To be called once for a view, since each call subscribes to the store again.
   */
  render(parentEl?: HTMLElement): this {
    if (parentEl) this.setElement(parentEl);
    this.listenTo(this.store, 'reset sort', () => this.onResetItems());
    this.listenTo(this.store, 'add', (record: ItemRecord, store: DataViewStore, options: { index: number }) =>
      this.onAddItem(record, store, options),
    );
    this.listenTo(this.store, 'remove', (record: ItemRecord) => {
      // Searched by record rather than by index, because a removed record has no place in the
      // store to go by.
      const view = this.dataViewItems.find((item) => item.model === record);
      if (view) this.onRemoveItem(view, record);
    });
    this.listenTo(this.store, 'change', (record: ItemRecord) => {
      const view = this.dataViewItems[this.store.indexOf(record)];
      if (view) this.onChangeItem(view, record);
    });
    if (this.groups) this.listenTo(this.groups, 'add', (group: DataViewGroupModel) => this.onAddGroup(group));
    this.followMenu();
    this.onResetItems();
    return this;
  }

  /**
   * Builds the whole view anew. The order matters: tips end before their elements go, groups come
   * before the items that are placed in them, and listeners are bound to the inner element that
   * the template has just made.
   */
  onResetItems(): void {
    this.trigger('reset:before', this);
    for (const { el } of this.dataViewItems) Tooltip.of(el)?.destroy();
    const { style = '', cls = '', template = viewTemplate, ariaLabel } = this.options;
    const groups = this.groups?.toJSON() ?? null;
    // Read before the markup is replaced: removing the focused element moves the focus away from
    // the view.
    const hadFocus = this.el.contains(document.activeElement);
    this.el.innerHTML = template({ groups, style, cls }).text;
    this.scroller?.destroy();
    this.scroller = null;
    this.dataViewItems = [];
    for (const group of this.groups ?? []) this.onAddGroup(group);
    const { innerEl } = this;
    innerEl.setAttribute('role', 'listbox');
    if (this.options.multiSelect) innerEl.setAttribute('aria-multiselectable', 'true');
    if (ariaLabel) innerEl.setAttribute('aria-label', ariaLabel);
    // Without an index each record goes to the end, so the elements follow the order of the store.
    for (const record of this.store) this.onAddItem(record, this.store, {});
    this.showEmptyText();
    this.bindItems();
    if (this.options.allowScrollbar) this.makeScroller();
    this.attachKeyEvents();
    if (this.disabled) this.setDisabled(true);
    if (hadFocus) this.innerEl.focus({ preventScroll: true });
    this.lastSelectedRec = null;
    // Measurements of the old elements no longer hold; the same is done wherever items come, go or
    // may move.
    this._layoutParams = undefined;
  }

  private bindItems(): void {
    const { innerEl } = this;
    const on = (
      type: 'click' | 'dblclick' | 'contextmenu',
      answer: (view: DataViewItem, event: MouseEvent) => void,
    ): void => {
      // One listener on the inner element serves items added later too, so single items need no
      // binding.
      listen(innerEl, type, '.item', (event, item) => {
        const view = this.dataViewItems.find(({ el }) => el === item);
        if (view) answer(view, event as MouseEvent);
      });
    };
    on('click', (view, event) => this.onClickItem(view, view.model, event));
    on('dblclick', (view, event) => this.onDblClickItem(view, view.model, event));
    on('contextmenu', (view, event) => this.onContextMenuItem(view, view.model, event));
    // A tip is made when the pointer first comes: large galleries have none until then.
    listen(innerEl, 'pointerover', '.item', (_event: PointerEvent, item) => {
      if (Tooltip.of(item)) return;
      const view = this.dataViewItems.find(({ el }) => el === item);
      if (view?.model.get('tip')) this.onInitItemTip(view, view.model);
    });
  }

  private showEmptyText(): void {
    const { emptyText } = this.options;
    const { innerEl } = this;
    // Does nothing if the text is there already, so it can be called after each removal.
    if (this.store.length > 0 || !emptyText || innerEl.querySelector(':scope > .empty-text')) return;
    innerEl.append(element(html`<table class="empty-text"><tbody><tr><td>${emptyText}</td></tr></tbody></table>`));
  }

  protected removeEmptyText(): void {
    this.innerEl.querySelector(':scope > .empty-text')?.remove();
  }

  onAddGroup(group: DataViewGroupModel): void {
    const { id, headername, caption, inline } = group.attributes;
    const markup = html`<div>${Boolean(headername) && html`<div class="header-name">${headername}</div>`}
      <div class="grouped-data ${inline && 'inline'} ${caption && 'margin'}" id="${id}">
        ${Boolean(caption) && html`<div class="group-description">${caption}</div>`}
        <div class="group-items-container"></div>
      </div></div>`;
    // The outer div only carries the parts: its children, the optional header and the block, move
    // into the view together.
    const nodes = [...element(markup).children];
    const blocks = [...this.innerEl.querySelectorAll(':scope > .grouped-data')];
    const place = this.groups!.indexOf(group);
    // A group at place 2 goes after block 1. The first group of an empty view is simply appended.
    if (place > 0 && blocks[place - 1]) blocks[place - 1]!.after(...nodes);
    else if (blocks[0]) blocks[0].before(...nodes);
    else this.innerEl.append(...nodes);
  }

  /** A record's element, before it has its place. */
  protected makeItem(record: ItemRecord): DataViewItem {
    const { itemTemplate = defaultItem } = this.options;
    const { id, selected, disabled } = record.attributes;
    const classes = `item ${selected ? 'selected' : ''} ${disabled ? 'disabled' : ''}`;
    // The element bears the record's id, which aria-activedescendant later points to. Two views in
    // one page therefore can't show records of equal ids.
    const el = element(
      html`<div id="${id}" class="${classes}" role="option" aria-selected="${Boolean(selected)}">${itemTemplate(record.attributes)}</div>`,
    );
    this.labelItem(el, record);
    return { el, model: record };
  }

  private labelItem(el: HTMLElement, record: ItemRecord): void {
    const tip = record.get('tip');
    if (tip) el.setAttribute('aria-label', tip);
  }

  /** Puts an element among the others of its container. */
  protected placeItem({ el, model }: DataViewItem, index: number): void {
    const group =
      this.groups && this.innerEl.querySelector(`#${CSS.escape(String(model.get('group')))} .group-items-container`);
    const container = group || this.innerEl;
    // The index counts across groups, so the item at that index may stand in another container.
    // The next one in the same container is the neighbour to go before; if there is none, the
    // element goes last.
    const next = this.dataViewItems.slice(index).find((item) => item.el.parentElement === container);
    container.insertBefore(el, next?.el ?? null);
  }

  onAddItem(
    record: ItemRecord,
    _store: DataViewStore,
    { index = this.dataViewItems.length }: { index?: number },
  ): void {
    const view = this.makeItem(record);
    if (this.dataViewItems.length === 0) this.removeEmptyText();
    // Has to come before the splice: placeItem expects the old item at this index, which the new
    // one is to precede.
    this.placeItem(view, index);
    this.dataViewItems.splice(index, 0, view);
    this._layoutParams = undefined;
    if (!this.isSuspendEvents) this.trigger('item:add', this, view, record);
  }

  onRemoveItem(view: DataViewItem, record: ItemRecord): void {
    Tooltip.of(view.el)?.destroy();
    view.el.remove();
    this.dataViewItems = this.dataViewItems.filter((item) => item !== view);
    this.showEmptyText();
    if (!this.isSuspendEvents) this.trigger('item:remove', this, view, record);
    this._layoutParams = undefined;
  }

  onChangeItem(view: DataViewItem, record: ItemRecord): void {
    // Holds just the attributes of the latest change, which decide how much of the element is
    // redone.
    const changed = record.changedAttributes();
    const { selected, disabled } = record.attributes;
    view.el.classList.toggle('selected', Boolean(selected));
    view.el.classList.toggle('disabled', Boolean(disabled));
    view.el.setAttribute('aria-selected', String(Boolean(selected)));
    if ('tip' in changed) {
      this.labelItem(view.el, record);
      Tooltip.of(view.el)?.setTitle(record.get('tip') ?? '');
    }
    // A mere change of selection or availability keeps the content, so pictures and other nodes in
    // it aren't made again.
    if (Object.keys(changed).some((name) => name !== 'selected' && name !== 'disabled')) this.renderContent(view);
    // True only when a record becomes selected; losing the selection reports no "item:select".
    if (changed.selected) this.onSelectItem(view, record);
  }

  protected renderContent({ el, model }: DataViewItem): void {
    el.innerHTML = (this.options.itemTemplate ?? defaultItem)(model.attributes).text;
  }

  onInitItemTip({ el }: DataViewItem, record: ItemRecord): void {
    // The options of tipLevel come last and add a zIndex only if one was given.
    new Tooltip(el, { title: record.get('tip')!, placement: 'cursor', ...this.tipLevel() });
  }

  protected tipLevel(): { zIndex?: number } {
    const { tipZIndex } = this.options;
    return tipZIndex === undefined ? {} : { zIndex: tipZIndex };
  }

  /**
   * Selects and reports a pressed item. Disabled views and disabled records ignore the press.
   */
  onClickItem(view: DataViewItem, record: ItemRecord, event: MouseEvent | KeyboardEvent): void {
    if (this.disabled || record.get('disabled')) return;
    window._event = event;
    const { multiSelect, showLast, delaySelect } = this.options;
    // Both flags hold only for this click: selectRecord reads them, and they are cleared right
    // after. Ctrl wins when Shift is held too, and without multiSelect neither counts.
    this.pressedCtrl = Boolean(multiSelect) && (event.ctrlKey || event.metaKey);
    this.pressedShift = Boolean(multiSelect) && !this.pressedCtrl && event.shiftKey;
    if (showLast && delaySelect) {
      // The selection is cleared now, and the timer does the rest. It sets the attribute directly,
      // as nothing else is selected by then that selectRecord would have to clear.
      this.deselectAll();
      setTimeout(() => {
        record.set('selected', true);
        this.trigger('item:click', this, view, record, event);
      }, lateSelectMs);
    } else if (showLast) {
      this.selectRecord(record);
    }
    this.pressedCtrl = this.pressedShift = false;
    this.lastSelectedRec = null;
    Tooltip.of(view.el)?.hide();
    // With delaySelect the report comes from the timer instead, after the record is selected.
    if (!this.isSuspendEvents && !delaySelect) this.trigger('item:click', this, view, record, event);
  }

  onDblClickItem(view: DataViewItem, record: ItemRecord, event: MouseEvent): void {
    if (!this.disabled) this.trigger('item:dblclick', this, view, record, event);
  }

  onContextMenuItem(view: DataViewItem, record: ItemRecord, event: MouseEvent): void {
    if (!this.disabled) this.trigger('item:contextmenu', this, view, record, event);
  }

  onSelectItem(view: DataViewItem, record: ItemRecord): void {
    this.innerEl.setAttribute('aria-activedescendant', view.el.id);
    if (!this.isSuspendEvents) this.trigger('item:select', this, view, record);
  }

  /**
   * Reports a click for the item at an index without going through onClickItem, so it doesn't
   * select. An index outside the list does nothing.
   */
  protected activate(index: number, event: KeyboardEvent): void {
    const view = this.dataViewItems[index];
    if (view) this.trigger('item:click', this, view, view.model, event);
  }

  protected getSelectedIndex(): number {
    // Several records may be selected; the one handled last goes before the first in the store.
    const current = this.extremeSeletedRec;
    if (current?.get('selected')) return this.store.indexOf(current);
    return this.store.models.findIndex((record) => record.get('selected'));
  }

  getSelectedRec(): ItemRecord | undefined {
    return this.store.find((record) => Boolean(record.get('selected')));
  }

  /** The selected records of a view that lets several be. */
  getSelectedRecs(): ItemRecord[] {
    return this.store.where({ selected: true });
  }

  /**
   * With suspendEvents the view stays silent towards its listeners while its elements still lose
   * their mark.
   */
  deselectAll(suspendEvents = false): void {
    if (suspendEvents) this.suspendEvents();
    for (const record of this.getSelectedRecs()) record.set('selected', false);
    if (suspendEvents) this.resumeEvents();
  }

  /**
   * Selects a record alone, or extends the selection while a click holds Ctrl or Shift. Undefined
   * clears the selection. A view without handleSelect leaves everything as it is and answers
   * undefined.
   */
  selectRecord(record: ItemRecord | undefined, suspendEvents = false): ItemRecord | undefined {
    if (!this.options.handleSelect) return undefined;
    if (suspendEvents) this.suspendEvents();
    this.extremeSeletedRec = record ?? null;
    const anchor = this.currentSelectedRec;
    // Without an earlier record to extend from, a click with Ctrl or Shift selects like a plain
    // one.
    const isExtending = this.options.multiSelect && (this.pressedCtrl || this.pressedShift) && anchor;
    if (!isExtending || (this.pressedShift && record === anchor)) {
      // The others are cleared first, so a listener to "item:select" finds this record alone
      // selected.
      for (const other of this.getSelectedRecs()) if (other !== record) other.set('selected', false);
      if (record) {
        record.set('selected', true);
        this.currentSelectedRec = record;
      }
    } else if (record && this.pressedCtrl) {
      // Ctrl toggles one record and makes it the start of the next range, even when it has just
      // been deselected.
      record.set('selected', !record.get('selected'));
      this.currentSelectedRec = record;
    } else if (record) {
      // Sorted, because a range may run upwards. From anchor 5 to record 2 it covers 2 to 5 and
      // deselects the rest. The anchor stays at 5, so Shift on record 7 then gives 5 to 7.
      const [first, last] = [this.store.indexOf(anchor), this.store.indexOf(record)].sort((a, b) => a - b);
      this.store.each((other, index) => other.set('selected', index >= first! && index <= last!));
    }
    if (suspendEvents) this.resumeEvents();
    return record;
  }

  override showLastSelected(): void {
    if (this.lastSelectedRec) {
      this.selectRecord(this.lastSelectedRec, true);
      this.scrollToRecord(this.lastSelectedRec);
      this.lastSelectedRec = null;
    } else {
      // With several selected, the last in the order of the store is brought into view, whichever
      // was clicked last.
      this.scrollToRecord(this.options.multiSelect ? this.getSelectedRecs().at(-1) : this.getSelectedRec());
    }
  }

  /** The view has another size: its items may lie in other rows. */
  onResize(): void {
    this._layoutParams = undefined;
    this.scroller?.update();
  }
}
