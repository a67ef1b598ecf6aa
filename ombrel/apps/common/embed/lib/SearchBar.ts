/*
 * Shows a small search window and turns typing, keys and buttons into events; it does not search
 * by itself. `find` sends the text and direction to whoever listens, who reports the results back
 * through `updateResultsNumber` and `disableNavButtons`. The window is made at the first `show`,
 * and those two methods need it to exist.
 */
import { isOfInputMethod } from '#pravik/common/view/input/keyboardElements.ts';
import { Button } from '../../main/lib/component/Button.ts';
import { Events } from '../../main/lib/core/Events.ts';
import { element, html } from '../../main/lib/core/markup.ts';
import { texts } from '../../main/lib/util/Locale.ts';

const t = texts('common.view.SearchBar', {
  textFind: 'Find',
  tipPreviousResult: 'Previous result',
  tipNextResult: 'Next result',
  tipClose: 'Close',
});

/** The viewer's search: tells "search:find" (text, isForward) and "search:close". */
export class SearchBar extends Events {
  private window: HTMLElement | null = null;
  private readonly buttons: Record<string, Button> = {};

  create(parent: HTMLElement = document.body): HTMLElement {
    this.window = element(html`<div id="dlg-search" class="kwe-window search-window" role="search" hidden>
      <div class="body">
        <input id="search-bar-text" class="form-control" type="text" autocomplete="off" placeholder="${t.textFind}" />
        <span id="search-bar-results" role="status">0/0</span>
      </div>
    </div>`);
    parent.append(this.window);
    const body = this.window.querySelector<HTMLElement>('.body')!;
    const make = (name: string, iconCls: string, hint: string, run: () => void): void => {
      const button = new Button({ id: `search-bar-${name}`, cls: 'btn-toolbar', iconCls, hint, canFocused: true });
      this.buttons[name] = button.render(body);
      button.on('click', run);
    };
    make('back', 'btn-arrow-up', t.tipPreviousResult, () => this.find(false));
    make('next', 'btn-arrow-down', t.tipNextResult, () => this.find(true));
    make('close', 'btn-close', t.tipClose, () => this.hide());
    this.input.addEventListener('input', () => this.find(true));
    this.input.addEventListener('keydown', (event) => {
      // Keys typed here must not reach the shortcuts that listen further up the page.
      event.stopPropagation();
      // An Enter that confirms a word in an input method is not a request to search.
      if (isOfInputMethod(event)) return;
      // Enter goes forward, Shift+Enter back.
      if (event.key === 'Enter') this.find(!event.shiftKey);
      else if (event.key === 'Escape') this.hide();
    });
    this.disableNavButtons(0, 0);
    return this.window;
  }

  private get input(): HTMLInputElement {
    return this.window!.querySelector('input')!;
  }

  /**
   * With an empty box nobody will report results, so the counter and buttons are reset here. The
   * event still goes out, as it lets the listener end its search.
   */
  private find(isForward: boolean): void {
    const { value } = this.input;
    if (!value) {
      this.updateResultsNumber(0, 0);
      this.disableNavButtons(0, 0);
    }
    this.trigger('search:find', value, isForward);
  }

  show(): void {
    if (!this.window) this.create();
    this.window!.hidden = false;
    this.input.focus();
    this.input.select();
  }

  hide(): void {
    // A window that is not open tells nothing, so "search:close" comes once for each closing.
    if (!this.window || this.window.hidden) return;
    this.window.hidden = true;
    this.trigger('search:close');
  }

  disableNavButtons(_resultNumber: number, allResults: number): void {
    const disabled = !this.input.value || allResults === 0;
    this.buttons['back']?.setDisabled(disabled);
    this.buttons['next']?.setDisabled(disabled);
  }

  /** `current` counts from 0. */
  updateResultsNumber(current: number, all: number): void {
    // `current` 0 of 5 results shows as "1/5". Results that arrive after the box was emptied show
    // as "0/0".
    const text = all > 0 && this.input.value ? `${current + 1}/${all}` : '0/0';
    this.window!.querySelector('#search-bar-results')!.textContent = text;
  }
}
