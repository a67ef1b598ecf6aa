/*
 * Shows a list from which one item is chosen by click or by Enter, with a filter above it once the
 * list is long. Rows are made in batches, so the data and the page are kept apart: found holds the
 * items that pass the filter, made counts how many of them have rows, and at is the marked index.
 * Searching replaces found and starts the rows anew, while scrolling and marking make further rows
 * as they need them.
 */
import { Keys } from '../../component/keys.ts';
import { element, html } from '../../core/markup.ts';
import { actionRow } from './actionRow.ts';
import { controlTexts as t } from './texts.ts';

export interface ChoiceItem {
  readonly text: string;
  readonly value: string;
}

export interface ItemChoiceOptions {
  items: readonly ChoiceItem[];
  /** The text that the control shows now. */
  current: string;
  /** There is something that can be taken away. */
  isFilled: boolean;
  onChoose(item: ChoiceItem | null): void;
  /** The person would rather type. */
  onType?: (() => void) | undefined;
}

/** From so many items on, a list can be filtered. */
const longList = 20;
/** So many rows are made at once: more come when somebody scrolls there. */
const rowsAtOnce = 100;

/** The items of a list, of which one is chosen. */
export class ItemChoice {
  readonly el = element(html`<div class="choice-items"></div>`);
  private readonly rows = element(html`<div class="choice-rows" role="listbox" tabindex="0"></div>`);
  /**
   * A pattern for the rows: a shallow clone brings its class and role, and makeRows adds index and
   * text.
   */
  private readonly row = element(html`<div class="choice-row" role="option"></div>`);
  private readonly filter: HTMLInputElement | null = null;
  /**
   * The data-index of a row counts in this list, not in options.items, so the rows must be made
   * anew whenever it is replaced.
   */
  private found: readonly ChoiceItem[];
  private made = 0;
  /** The item that Enter chooses. */
  private at: number;

  constructor(private readonly options: ItemChoiceOptions) {
    const { items, current, isFilled, onChoose, onType } = options;
    this.found = items;
    // This is -1 if the current text is no item, and then nothing is marked. Of several items with
    // the same text, the first is taken.
    this.at = items.findIndex(({ text }) => text === current);
    if (items.length >= longList) {
      this.filter = element(
        html`<input type="search" class="form-control" placeholder="${t.textFilter}" aria-label="${t.textFilter}" data-focus autocomplete="off">`,
      ) as HTMLInputElement;
      this.filter.addEventListener('input', () => this.search(this.filter!.value));
      this.el.append(this.filter);
    }
    this.el.append(
      this.rows,
      actionRow([isFilled && [t.textClear, () => onChoose(null)], onType !== undefined && [t.textType, onType]]),
    );
    this.el.addEventListener('keydown', (event) => this.onKey(event));
    // Whoever comes here by keys sees what Enter would choose.
    this.rows.addEventListener('focus', () => this.at < 0 && this.found.length && this.mark(0));
    // The next batch comes when less than one view is left below. With a view of 200 pixels and
    // rows of 2000, that is from a scrollTop above 1600.
    this.rows.addEventListener('scroll', () => {
      const { scrollTop, clientHeight, scrollHeight } = this.rows;
      if (scrollTop + 2 * clientHeight > scrollHeight) this.makeRows();
    });
    // The text input keeps the focus, and what was selected its place.
    this.rows.addEventListener('mousedown', (event) => event.preventDefault());
    this.rows.addEventListener('click', ({ target }) => {
      const row = (target as Element).closest<HTMLElement>('[data-index]');
      if (row) onChoose(this.found[Number(row.dataset['index'])]!);
    });
    this.makeRows();
    // Marking scrolls to the row, which works only in the page. The delay lets the code that made
    // this object put el there first.
    queueMicrotask(() => this.mark(this.at));
  }

  /**
   * Without an argument it makes one more batch. With 250 items and 100 rows made, mark(249) asks
   * for 250 and the loop goes on to 200, then 250. It stops at the end of found.
   */
  private makeRows(until = this.made + 1): void {
    while (this.made < Math.min(until, this.found.length)) {
      const next = this.found.slice(this.made, this.made + rowsAtOnce);
      const rows = next.map(({ text }, index) => {
        const row = this.row.cloneNode() as HTMLElement;
        row.dataset['index'] = String(this.made + index);
        row.textContent = text || '\u00a0';
        return row;
      });
      this.rows.append(...rows);
      this.made += next.length;
    }
  }

  private search(text: string): void {
    const wanted = text.trim().toLocaleLowerCase();
    this.found = this.options.items.filter((item) => item.text.toLocaleLowerCase().includes(wanted));
    // Count and rows go back together; otherwise new rows would start with a wrong index.
    this.made = 0;
    this.rows.replaceChildren();
    if (this.found.length) this.makeRows();
    else this.rows.append(element(html`<div class="choice-none">${t.textNoItems}</div>`));
    this.mark(this.found.length ? 0 : -1);
  }

  /**
   * A negative index only takes the mark away. For others the row may not exist yet, so it is made
   * before it is looked up.
   */
  private mark(index: number): void {
    this.rows.querySelector('[aria-selected]')?.removeAttribute('aria-selected');
    this.at = index;
    if (index < 0) return;
    this.makeRows(index + 1);
    const row = this.rows.querySelector(`[data-index="${index}"]`);
    row?.setAttribute('aria-selected', 'true');
    row?.scrollIntoView({ block: 'nearest' });
  }

  private onKey(event: KeyboardEvent): void {
    const { keyCode } = event;
    const last = this.found.length - 1;
    // Up and down go round at the ends, pages stop there: with 30 items, page down from 25 gives
    // 29. From -1, down gives the first item and up the last. In an empty list last is -1 and no
    // step is taken, so the key goes on to others.
    const steps: Readonly<Record<number, number>> = {
      [Keys.UP]: this.at <= 0 ? last : this.at - 1,
      [Keys.DOWN]: this.at >= last ? 0 : this.at + 1,
      [Keys.PAGEUP]: Math.max(0, this.at - 10),
      [Keys.PAGEDOWN]: Math.min(last, this.at + 10),
    };
    const next = steps[keyCode];
    if (next !== undefined && last >= 0) this.mark(next);
    else if (keyCode === Keys.RETURN && this.found[this.at]) this.options.onChoose(this.found[this.at]!);
    else return;
    event.preventDefault();
    event.stopPropagation();
  }
}
