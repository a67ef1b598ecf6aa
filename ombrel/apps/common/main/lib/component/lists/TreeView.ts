/*
 * Draws a flat, ordered list of records as a tree that opens and closes. The hierarchy exists only
 * in the order and the level of the records, so a row must directly follow its parent or its
 * parent's other descendants. Caret clicks and side arrows lead to switchRow, which stores
 * isExpanded, lets the store set isVisible on the rows below and reports the change; expandAll and
 * collapseAll take the same path without the report. The drawing reads these attributes back from
 * each record.
 */
import { html, type Markup, raw } from '../../core/markup.ts';
import { Tooltip } from '../../core/Tooltip.ts';
import { isRTL } from '../direction.ts';
import { consume, Keys } from '../keys.ts';
import { DataViewStore, type ItemAttributes, type ItemRecord } from '../stores.ts';
import { DataViewControl, type DataViewItem, type DataViewOptions } from './DataView.ts';

const levelWidth = 16;
const expanderWidth = 24;
/** The most characters of a name that fit a top-level row; each level takes two. */
const nameLimit = 37;

const levelOf = (record: ItemRecord): number => Number(record.get('level') ?? 0);

/** The rows of a tree in order: each knows its level, and the rows below it that are deeper are its own. */
export class TreeViewStore extends DataViewStore {
  /**
   * Takes the rows after the record up to the first that is not deeper. With levels 0, 1, 2, 1, 0
   * the first row owns the next three, and the second row only the third.
   */
  private descendants(record: ItemRecord): ItemRecord[] {
    const below = this.models.slice(this.indexOf(record) + 1);
    const end = below.findIndex((other) => levelOf(other) <= levelOf(record));
    return end < 0 ? below : below.slice(0, end);
  }

  /** Shows a row's children. Those of a closed child stay hidden. */
  expandSubItems(record: ItemRecord): void {
    // The level of the closed row being passed over; deeper rows are skipped until one at that
    // level or above it comes. Below an opened row of level 0, the levels 1 (closed), 2, 1 show
    // the first and the last.
    let closedLevel = Number.POSITIVE_INFINITY;
    for (const child of this.descendants(record)) {
      const level = levelOf(child);
      if (level > closedLevel) continue;
      closedLevel = child.get('hasSubItems') && !child.get('isExpanded') ? level : Number.POSITIVE_INFINITY;
      child.set('isVisible', true);
    }
  }

  /**
   * Hides all depths but leaves isExpanded alone, so expandSubItems can later bring back the inner
   * rows as they were.
   */
  collapseSubItems(record: ItemRecord): void {
    for (const child of this.descendants(record)) child.set('isVisible', false);
  }
}

export interface TreeViewOptions extends DataViewOptions {
  store?: TreeViewStore;
  /** What a record without a name of its own shows. */
  emptyItemText?: string;
}

/** A list whose rows can have rows of their own. */
export class TreeView extends DataViewControl<TreeViewOptions> {
  /**
   * Only narrows the type. A real field would be initialized after the base constructor and could
   * wipe the store set there.
   */
  declare store: TreeViewStore;

  constructor(options: TreeViewOptions = {}) {
    // The store comes last so that a missing one becomes a TreeViewStore, whose methods
    // setExpanded calls.
    super({ keyMoveDirection: 'vertical', ...options, store: options.store ?? new TreeViewStore() });
    if (options.el && new.target === TreeView) this.render();
  }

  private rowContent(attributes: ItemAttributes): Markup {
    const { name, level = 0, hasSubItems, isExpanded, isNotHeader, isEmptyItem } = attributes;
    const indent = Number(level) * levelWidth;
    const caret =
      Boolean(hasSubItems) &&
      html`<div class="tree-caret img-commonctrl ${!isExpanded && 'up'}" style="margin-inline-start: ${indent}px"></div>`;
    // The placeholder goes in through raw, so emptyItemText has to be finished markup. A row
    // marked isNotHeader shows its name even if it is empty.
    if (isEmptyItem && !isNotHeader)
      return html`${caret}<div class="name empty">${raw(this.options.emptyItemText ?? '')}</div>`;
    return html`${caret}<div class="name ${isNotHeader && 'not-header'}">${name}</div>`;
  }

  protected override makeItem(record: ItemRecord): DataViewItem {
    const view = super.makeItem(record);
    view.el.classList.add('tree-item');
    this.renderContent(view);
    this.updateTip(view);
    return view;
  }

  protected override renderContent({ el, model }: DataViewItem): void {
    // A record without isVisible counts as shown, and one without a level as top-level.
    const { level = 0, isVisible = true, hasSubItems, isExpanded } = model.attributes;
    el.innerHTML = (this.options.itemTemplate?.(model.attributes) ?? this.rowContent(model.attributes)).text;
    el.classList.toggle('hidden', !isVisible);
    el.style.paddingInlineStart = `${Number(level) * levelWidth + expanderWidth}px`;
    // ARIA counts levels from 1, the records from 0.
    el.setAttribute('aria-level', String(Number(level) + 1));
    if (hasSubItems) el.setAttribute('aria-expanded', String(Boolean(isExpanded)));
  }

  override onResetItems(): void {
    super.onResetItems();
    this.innerEl.setAttribute('role', 'tree');
    for (const { el } of this.dataViewItems) el.setAttribute('role', 'treeitem');
  }

  override onClickItem(view: DataViewItem, record: ItemRecord, event: MouseEvent | KeyboardEvent): void {
    if (!(event.target as Element).matches('.tree-caret, .btn-tree-caret')) {
      super.onClickItem(view, record, event);
      return;
    }
    // A press on the caret does not reach the base class's click handling; it only opens or closes
    // the row.
    if (this.disabled) return;
    Tooltip.of(view.el)?.hide();
    this.switchRow(record);
  }

  /** The arrows to the sides open and close a row; from there they lead to the first row below it, and to the one above. */
  override onKeyDown(event: KeyboardEvent): void {
    const index = this.getSelectedIndex();
    const isOpening = event.keyCode === (isRTL() ? Keys.LEFT : Keys.RIGHT);
    const isClosing = event.keyCode === (isRTL() ? Keys.RIGHT : Keys.LEFT);
    if (this.disabled || index < 0 || !(isOpening || isClosing)) {
      super.onKeyDown(event);
      return;
    }
    // Consumed even when nothing follows, as with the opening arrow on a row without children.
    consume(event);
    const record = this.store.at(index)!;
    const isExpanded = Boolean(record.get('hasSubItems') && record.get('isExpanded'));
    const isSwitched = isOpening ? record.get('hasSubItems') && !isExpanded : isExpanded;
    const isAbove = (other: ItemRecord, place: number): boolean => place < index && levelOf(other) < levelOf(record);
    // The closing arrow looks back for the nearest row of a lower level: with levels 0, 1, 1, 2 it
    // leads from the last row to the third, and from the third past the second to the first.
    const next = isOpening ? (isExpanded ? index + 1 : -1) : this.store.models.findLastIndex(isAbove);
    if (isSwitched) this.switchRow(record);
    else if (next >= 0) this.moveTo(next);
  }

  private switchRow(record: ItemRecord): void {
    const isExpanded = !record.get('isExpanded');
    this.setExpanded(record, isExpanded);
    this.scroller?.update();
    // Tells the record, its new state and the one before.
    this.trigger('item:expand', record, isExpanded, !isExpanded);
  }

  private setExpanded(record: ItemRecord, isExpanded: boolean): void {
    record.set('isExpanded', isExpanded);
    if (isExpanded) this.store.expandSubItems(record);
    else this.store.collapseSubItems(record);
    // Other rows are on the screen now, so the next arrow key must read the grid again.
    this._layoutParams = undefined;
  }

  private setAllExpanded(isExpanded: boolean): void {
    // The order of the rows does not matter here: a parent opened before its child shows the
    // child, which then shows its own rows; opened after it, the parent shows both.
    for (const record of this.store.where({ hasSubItems: true })) this.setExpanded(record, isExpanded);
    this.scroller?.update();
  }

  expandAll(): void {
    this.setAllExpanded(true);
  }

  collapseAll(): void {
    this.setAllExpanded(false);
  }

  /** A name that is too long for its row is its own tip. */
  updateTip({ el, model }: DataViewItem): void {
    if (!model.get('getTipFromName')) return;
    const name = String(model.get('name') ?? '');
    // At level 0 a name of 36 characters stays within 37 and gets no tip; at level 1 the limit is
    // 35 and the name becomes the tip. Set silently, so the change sends no event, and a tooltip
    // that exists is updated by hand.
    model.set('tip', name.length > nameLimit - 2 * levelOf(model) ? name : '', { silent: true });
    Tooltip.of(el)?.setTitle(model.get('tip') ?? '');
  }
}
