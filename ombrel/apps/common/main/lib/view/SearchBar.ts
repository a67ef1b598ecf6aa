/*
 * Turns typing, keys and buttons into search events that carry the text of the field, and shows
 * the count that is reported back through `updateResultsNumber`; it does no searching itself. The
 * constructor renders the window first, because the field and the buttons are put into elements of
 * its template. `show` then places the bar, resets the buttons and may fire a first search. The
 * place depends on the header, the toolbar and the right menu, so it is worked out again at each
 * "layout:changed".
 */
import { Button, type ButtonOptions } from '../component/Button.ts';
import { isRTL } from '../component/direction.ts';
import { InputField } from '../component/fields/InputField.ts';
import { consume, Keys } from '../component/keys.ts';
import { Window, type WindowOptions } from '../component/Window.ts';
import { isVisible } from '../core/dom.ts';
import { html } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Common } from '../core/namespaces.ts';
import { getBoundingClientRect, innerWidth } from '../util/geometry.ts';
import { searchTexts as t } from './searchTexts.ts';

declare module '../core/namespaces.ts' {
  interface CommonUI {
    SearchBar: typeof SearchBar;
  }
}

export interface SearchBarOptions extends WindowOptions {
  /** There are buttons that open the search panel. */
  showOpenPanel?: boolean;
  iconType?: string;
  editMode?: string;
}

const longestText = 255;
const sideGap = 32;
const topGap = 2;

/** The size of a part of the page; 0 while it does not show. */
function sizeOf(selector: string, side: 'width' | 'height'): number {
  const part = document.querySelector(selector);
  return part && isVisible(part) ? getBoundingClientRect(part)[side] : 0;
}

/** A phone has its toolbar below the document. */
const toolbarHeight = (): number => (document.querySelector('.editor-frame.phone') ? 0 : sizeOf('#toolbar', 'height'));

/** Finds text without a panel: "search:input", "search:next", "search:back" and "search:panel" go to the search controller. */
export class SearchBar extends Window {
  /**
   * Only narrows the type: `declare` creates no field, which could otherwise overwrite what the
   * base constructor has stored.
   */
  declare options: SearchBarOptions & Window['options'];
  readonly field: InputField;
  readonly mode: string | undefined;
  readonly #buttons: Record<'back' | 'next', Button>;

  constructor(options: SearchBarOptions = {}) {
    const { showOpenPanel = true, width = 346 } = options;
    super({
      alias: 'SearchBar',
      cls: 'search-bar covers-document',
      modal: false,
      header: false,
      animate: false,
      automove: false,
      enableKeyEvents: false,
      ...options,
      width,
      tpl: html`<div class="search-bar-box" role="search">
        <div class="search-input-group"><div class="search-bar-field"></div><span class="search-counter" aria-live="polite">0/0</span></div>
        <div class="search-bar-tools"></div>
      </div>`,
    });
    this.mode = options.editMode;
    this.render();
    this.field = new InputField({
      el: this.getChild('.search-bar-field'),
      placeHolder: t.textFind,
      ariaLabel: t.textFind,
      maxLength: longestText,
    });
    const { _input: input } = this.field;
    input.autocomplete = 'off';
    input.enterKeyHint = 'search';
    input.addEventListener('input', () => this.fireEvent('search:input', [input.value]));
    input.addEventListener('keydown', (event) => this.onFieldKey(event));
    const tools = this.getChild('.search-bar-tools');
    const button = (iconCls: string, hint: string, run: () => void, more: ButtonOptions = {}): Button => {
      const made = new Button({ cls: 'btn-toolbar', iconCls, hint, parentEl: tools, ...more });
      made.on('click', run);
      return made;
    };
    // The text is read at the press, not when the button is made.
    const go = (direction: 'back' | 'next') => () => this.fireEvent(`search:${direction}`, [input.value]);
    this.#buttons = {
      back: button('btn-arrow-up', t.tipPreviousResult, go('back')),
      next: button('btn-arrow-down', t.tipNextResult, go('next')),
    };
    if (showOpenPanel) {
      // The bar hides before the panel is asked for, and the text goes along, so the search can
      // continue there.
      const open = (mode: string) => () => {
        this.hide();
        this.fireEvent('search:panel', [mode, input.value]);
      };
      if (options.editMode === 'redact') button('btn-eye-off', t.tipOpenRedact, open('redact'));
      else button('btn-replace', t.tipOpenReplace, open('replace'));
    }
    button('btn-close', t.textClose, () => this.hide());
    NotificationCenter.on('layout:changed', this.onLayoutChanged, this);
  }

  private onFieldKey(event: KeyboardEvent): void {
    if (event.keyCode === Keys.ESC) this.hide();
    else if (event.keyCode === Keys.RETURN)
      this.fireEvent(event.shiftKey ? 'search:back' : 'search:next', [this.field._input.value]);
    else return;
    // Only Escape and Enter get here; other keys stay with the field.
    consume(event);
  }

  private get place(): { left: number; top: number } {
    const right = sizeOf('#right-menu', 'width');
    // In a window 1200 wide, with a right menu of 40 and a bar of 346, `left` is 1200 - 40 - 346 -
    // 32 = 782. From right to left the menu's width is counted from the left edge instead: 40 + 32
    // = 72.
    const left = isRTL()
      ? right + sideGap
      : innerWidth() - right - getBoundingClientRect(this.$window!).width - sideGap;
    return { left, top: sizeOf('#header', 'height') + toolbarHeight() + topGap };
  }

  /** It has a place of its own, where other windows go back to the middle. */
  override _onResizeWindow(): void {
    this.onLayoutChanged();
  }

  /** Opens the bar below the toolbar, and searches for a text at once. */
  override show(text?: string | number): this {
    // Must come first: `onLayoutChanged` does nothing while the bar is hidden, and the place needs
    // its measured width.
    super.show();
    this.onLayoutChanged();
    // Done before the search is fired, so that a count reported at once is not undone by this
    // reset.
    this.disableNavButtons();
    const value = typeof text === 'string' ? text : '';
    this.field.setValue(value);
    // An empty text starts no search, except in a spreadsheet, where the event goes out with
    // `true` as a second argument. A number passed as `text` counts as empty.
    if (value) this.fireEvent('search:input', [value]);
    else if (document.body.dataset['editorType'] === 'spreadsheet') this.fireEvent('search:input', ['', true]);
    this.focus();
    return this;
  }

  onLayoutChanged(): void {
    if (!this.$window || !this.isVisible()) return;
    const { left, top } = this.place;
    this.$window.style.left = `${left}px`;
    this.$window.style.top = `${top}px`;
  }

  focus(): void {
    // Without `preventScroll` the browser might scroll the page to bring the field into view.
    this.field._input.focus({ preventScroll: true });
    // The old text is selected, so typing replaces it.
    this.field._input.select();
  }

  /** The current result, from 0 on, and how many there are; null where nobody knows until the next search. */
  updateResultsNumber(current?: number, total?: number | null): void {
    // `current` counts from 0 and people from 1: 2 of 7 shows as "3/7". A total of 0 or undefined
    // gives "0/0", and null leaves the counter empty.
    const text = total ? `${(current ?? 0) + 1}/${total}` : total === null ? '' : '0/0';
    this.getChild('.search-counter')!.textContent = text;
    this.disableNavButtons(current, total);
  }

  disableNavButtons(_current?: number, total?: number | null): void {
    // Both buttons are disabled at a total of 0 or undefined. Null means an unknown count, not an
    // absence of results, so they stay usable and the next press can search.
    for (const button of Object.values(this.#buttons)) button.setDisabled(!total && total !== null);
  }
}

Common.UI.SearchBar = SearchBar;
