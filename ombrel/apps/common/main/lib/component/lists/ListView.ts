/*
 * Lays records out as rows under an optional line of headers, and adds typing to the ways of
 * choosing a row. Rows may stand in another order than their records, so elements are found by
 * their model, and an index is turned into a store index before it goes to moveTo. Moves by key
 * set a flag that scrollToRecord reads to pick the smallest scroll; other calls use the base
 * class's scrolling.
 */
import { element, html } from '../../core/markup.ts';
import { getPosition } from '../../util/geometry.ts';
import { TypeAhead } from '../fields/TypeAhead.ts';
import type { ItemRecord } from '../stores.ts';
import { DataViewControl, type DataViewItem, type DataViewOptions } from './DataView.ts';

export interface ListHeader {
  name?: string;
  /** In pixels. */
  width: number;
  /** Makes the cell one that sorts: "header:click" (view, index) tells of a press. */
  sortType?: string;
}

export interface ListViewOptions extends DataViewOptions {
  /** New rows go to the end, wherever their record stands in the store. */
  simpleAddMode?: boolean;
  headers?: ListHeader[];
}

/** A list of rows in one column, under an optional line of headers. */
export class ListView extends DataViewControl<ListViewOptions> {
  headers: ListHeader[];
  headerEl: HTMLElement | null = null;
  /** Set while a key moves the selection: the list then scrolls as little as it can. */
  _fromKeyDown = false;
  private readonly search = new TypeAhead();

  constructor(options: ListViewOptions = {}) {
    // The direction stands before the caller's options and can be replaced by them; the class
    // stands after, so "listview" stays and the caller's classes are added to it.
    super({ keyMoveDirection: 'vertical', ...options, cls: `listview ${options.cls ?? ''}` });
    this.headers = options.headers ?? [];
    // Rendering waits for the end of this constructor, since headers and headerEl get their values
    // only after the base constructor returns.
    if (options.el && new.target === ListView) this.render();
  }

  get headerHeight(): number {
    return this.headerEl?.offsetHeight ?? 0;
  }

  override onResetItems(): void {
    super.onResetItems();
    this.headerEl = null;
    if (this.headers.length === 0) return;
    const cells = this.headers.map(
      ({ name, width, sortType }) =>
        html`<div class="table-header-item" style="width: ${width}px"${sortType && html` sort-type="${sortType}"`}>${
          sortType ? html`<label>${name}</label>` : name
        }</div>`,
    );
    this.headerEl = element(html`<div class="listview-header">${cells}</div>`);
    this.headerEl.addEventListener('click', ({ target }) => {
      const cell = (target as Element).closest('.table-header-item[sort-type]');
      // Counts all cells, also those that do not sort, so the index fits headers: if only the
      // third of three sorts, a press reports 2.
      if (cell) this.trigger('header:click', this, [...this.headerEl!.children].indexOf(cell));
    });
    // Placed beside the scrolling element and not in it, so the headers stay put while the rows
    // scroll.
    this.innerEl.before(this.headerEl);
  }

  protected override placeItem(view: DataViewItem, index: number): void {
    if (this.options.simpleAddMode) this.innerEl.append(view.el);
    else super.placeItem(view, index);
  }

  /**
   * Drops the index in simpleAddMode, so the base class is not told a place that the appended row
   * does not take.
   */
  override onAddItem(record: ItemRecord, store: this['store'], options: { index?: number }): void {
    super.onAddItem(record, store, this.options.simpleAddMode ? {} : options);
  }

  /** Rows can stand in another order than their records. */
  protected override elementOf(record: ItemRecord): HTMLElement | null {
    return this.dataViewItems.find(({ model }) => model === record)?.el ?? null;
  }

  /** What is typed leads to the row that begins with it. */
  override onKeyDown(event: KeyboardEvent): void {
    const { key, ctrlKey, metaKey, altKey } = event;
    // Exactly one character that is not a space counts as typing. Names such as "ArrowDown" are
    // longer and go to the base class, as do Space and shortcuts; Shift is let through for
    // capitals.
    if (this.disabled || !/^\S$/u.test(key) || ctrlKey || metaKey || altKey) {
      super.onKeyDown(event);
      return;
    }
    const rows = this.dataViewItems;
    const selected = (): number => rows.findIndex(({ model }) => model.get('selected'));
    const row =
      rows[this.search.type(event.key, rows.length, selected, (index) => [rows[index]!.el.textContent.trim()])];
    // The search answers with a place among the rows, but moveTo expects one in the store.
    if (row) this.moveTo(this.store.indexOf(row.model));
  }

  protected override moveTo(index: number): void {
    this._fromKeyDown = true;
    super.moveTo(index);
    this._fromKeyDown = false;
  }

  override scrollToRecord(record: ItemRecord | undefined | null, force = false): void {
    if (!this._fromKeyDown) {
      super.scrollToRecord(record, force);
      return;
    }
    const row = record && this.elementOf(record);
    if (!row) return;
    const { innerEl } = this;
    const scrolled = innerEl.scrollTop;
    const top = getPosition(row).top - scrolled;
    const first = this.dataViewItems[0] ? getPosition(this.dataViewItems[0].el).top : 0;
    let offset = scrolled;
    // A row above the view goes to its top, measured from the first row: with the first at 4, a
    // row at 60 and the list scrolled to 100, top is -40 and the new offset 56.
    if (force || top < 0) offset = scrolled + top - first;
    else if (top + row.offsetHeight > innerEl.clientHeight)
      offset = scrolled + top + row.offsetHeight - innerEl.clientHeight;
    if (offset === scrolled) return;
    if (this.scroller) this.scroller.scrollTop(offset);
    else innerEl.scrollTop = offset;
  }

  setHeaderWidth(index: number, width: number, innerLabel = false): void {
    const header = this.headers[index];
    const cell = this.headerEl?.querySelectorAll<HTMLElement>('.table-header-item')[index];
    if (!header || !cell) return;
    const label = innerLabel && cell.hasAttribute('sort-type') ? cell.querySelector('label') : null;
    // Kept in the header as well, because the next reset writes the cells from there. The object
    // is the one the caller passed in the options.
    header.width = width;
    (label ?? cell).style.width = `${width}px`;
  }
}
