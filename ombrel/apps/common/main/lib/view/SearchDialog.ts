/*
 * Shows a small non-modal window for finding and replacing text, and reports what the person does
 * as `search:*` events instead of searching itself. The constructor renders the template, puts
 * fields and buttons into its slots and ends in `setMode`, which decides what is shown and how
 * high the window is. Buttons and the Enter key meet in `onBtnClick`, so the events fired there
 * carry both typed texts. Results come back through `updateResultsNumber`, and `openWith` shows
 * the window with a text already filled in.
 */
import { Button, type ButtonOptions } from '../component/Button.ts';
import { InputField } from '../component/fields/InputField.ts';
import { consume, Keys } from '../component/keys.ts';
import { Menu } from '../component/menus/Menu.ts';
import type { MenuItem } from '../component/menus/MenuItem.ts';
import { Window, type WindowOptions } from '../component/Window.ts';
import { html } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';
import { texts } from '../util/Locale.ts';
import { strings } from '../util/strings.ts';
import { searchTexts } from './searchTexts.ts';

declare module '../core/namespaces.ts' {
  interface CommonUI {
    SearchDialog: typeof SearchDialog;
  }
}

const t = texts('Common.UI.SearchDialog', {
  textTitle: 'Find and replace',
  textTitle2: 'Find',
  textSearchStart: 'Type the text to find',
  textReplaceDef: 'Type what replaces it',
  textOptions: 'Options',
  textMatchCase: 'Match case',
  textWholeWords: 'Whole words only',
  textHighlight: 'Highlight results',
  txtBtnReplace: 'Replace',
  txtBtnReplaceAll: 'Replace all',
  txtBtnHideReplace: 'Hide replacing',
});

export interface SearchDialogOptions extends WindowOptions {
  /** Whether each option is on at first; without any the dialog has no options. */
  matchcase?: boolean;
  matchword?: boolean;
  markresult?: boolean;
  /** Two places to look in; only the first can be replaced in. */
  lookIn?: Menu;
}

/**
 * 'no-replace' only finds and has no link to replacing, 'search' hides the replacement row but
 * keeps the link that opens it, and 'replace' shows both.
 */
export type SearchDialogMode = 'no-replace' | 'search' | 'replace';

const longestText = 255;
const heights: Readonly<Record<SearchDialogMode, number>> = { 'no-replace': 170, search: 200, replace: 230 };
/** Fingers have higher fields and buttons. Whoever asks makes the browser style the page: not while that is being loaded. */
const stretch = (): number => (matchMedia('(pointer: coarse)').matches ? 1.2 : 1);

/** Finds and replaces where there is no panel for it. It fires what the panel does. */
export class SearchDialog extends Window {
  /**
   * `declare` only narrows the type. A real field here could be initialised after `super()` and
   * wipe the options stored by the base class.
   */
  declare options: SearchDialogOptions & Window['options'];
  mode: SearchDialogMode = 'replace';
  readonly txtSearch: InputField;
  readonly txtReplace: InputField;
  readonly btnOptions: Button;
  readonly #buttons: Record<'replaceshow' | 'replace' | 'replaceall' | 'back' | 'next', Button>;

  constructor(options: SearchDialogOptions = {}) {
    // The caller's options come after the defaults and may override them, but `tpl` comes last,
    // because the code below depends on its slots.
    super({
      alias: 'SearchDialog',
      title: t.textTitle,
      cls: 'search-dialog',
      modal: false,
      toolclose: 'hide',
      width: 400,
      ...options,
      tpl: html`<div class="search-dialog-box" role="search">
        <div class="search-row"><span class="search-options-btn"></span><span class="search-text"></span></div>
        <div class="search-row replace-row"><span class="replace-text"></span></div>
        <div class="search-row link-row"></div>
        <div class="separator horizontal"></div>
        <div class="search-dialog-footer"><span class="search-dialog-count" role="status"></span></div>
      </div>`,
    });
    // The slots must exist before the lookups with `getChild` below.
    this.render();
    const field = (slot: string, label: string): InputField => {
      const made = new InputField({
        el: this.getChild(slot),
        placeHolder: label,
        ariaLabel: label,
        maxLength: longestText,
      });
      made._input.autocomplete = 'off';
      made._input.addEventListener('keydown', (event) => this.onKeyPress(event));
      return made;
    };
    this.txtSearch = field('.search-text', t.textSearchStart);
    this.txtReplace = field('.replace-text', t.textReplaceDef);
    const { _input: input } = this.txtSearch;
    input.addEventListener('input', () => this.fireEvent('search:input', [input.value]));
    // The button is made even when there are no options; `setMode` hides it then.
    this.btnOptions = new Button({
      parentEl: this.getChild('.search-options-btn'),
      cls: 'btn-toolbar',
      iconCls: 'btn-settings',
      hint: t.textOptions,
      menu: this.makeOptions(),
    });
    // The result name serves twice: as the `result` attribute of the element and as the argument
    // of `onBtnClick`.
    const button = (parent: string, result: string, more: ButtonOptions): Button => {
      const made = new Button({ parentEl: this.getChild(parent), canFocused: true, ...more });
      made.btnEl.setAttribute('result', result);
      made.on('click', () => this.onBtnClick(result));
      return made;
    };
    const footer = '.search-dialog-footer';
    this.#buttons = {
      replaceshow: button('.link-row', 'replaceshow', { cls: 'btn-text-link', caption: t.txtBtnReplace }),
      replace: button(footer, 'replace', { cls: 'dlg-btn', caption: t.txtBtnReplace }),
      replaceall: button(footer, 'replaceall', { cls: 'dlg-btn replace-all', caption: t.txtBtnReplaceAll }),
      back: button(footer, 'back', {
        cls: 'btn-toolbar',
        iconCls: 'btn-arrow-up',
        hint: searchTexts.tipPreviousResult,
      }),
      next: button(footer, 'next', { cls: 'btn-toolbar', iconCls: 'btn-arrow-down', hint: searchTexts.tipNextResult }),
    };
    this.setMode('replace');
  }

  /**
   * An option given as false still counts, since only undefined means absent: `{ matchcase: false
   * }` yields true. `lookIn` is not counted.
   */
  private get hasOptions(): boolean {
    const { matchcase, matchword, markresult } = this.options;
    return [matchcase, matchword, markresult].some((one) => one !== undefined);
  }

  private makeOptions(): Menu {
    const { matchcase, matchword, markresult, lookIn } = this.options;
    const entries = [
      [matchcase, t.textMatchCase, 'case-sensitive'],
      [matchword, t.textWholeWords, 'match-word'],
      [markresult, t.textHighlight, 'highlight'],
    ] as const;
    // Options left undefined get no item. With matchcase true, matchword undefined and markresult
    // false there are two items, the first of them checked.
    const items = entries.flatMap(([checked, caption, value]) =>
      checked === undefined ? [] : [{ caption, value, checkable: true, checked }],
    );
    const menu = new Menu({ items: [...items, ...(lookIn?.items ?? [])] });
    menu.on('item:click', (_menu: Menu, { value, checked }: MenuItem) =>
      this.fireEvent('search:options', [value, checked]),
    );
    return menu;
  }

  /**
   * 'replaceshow' is dealt with here and fires nothing; it toggles between 'search' and 'replace'.
   * Other results become events, so 'back' fires `search:back` with the sought text and the
   * replacement.
   */
  override onBtnClick(result: string): void {
    if (result === 'replaceshow') this.setMode(this.mode === 'replace' ? 'search' : 'replace');
    else this.fireEvent(`search:${result}`, [this.txtSearch._input.value, this.txtReplace._input.value]);
  }

  onKeyPress(event: KeyboardEvent): void {
    if (this.isLocked()) return;
    if (event.keyCode === Keys.RETURN) {
      // Enter steps on from the search field; from the other field it replaces, and only in
      // 'replace' mode.
      if (event.target === this.txtSearch._input) this.onBtnClick('next');
      else if (this.mode === 'replace') this.onBtnClick('replace');
    } else if (event.keyCode === Keys.ESC) {
      // Escape does not hide the window while a load mask is on the page, but the key is consumed
      // all the same.
      if (!document.querySelector('.kwe-loadmask')) this.hide();
    } else return;
    // Only Enter and Escape get this far; other keys must stay untouched so that typing works.
    consume(event);
  }

  setMode(mode: string): void {
    // Any string other than the two named ones falls back to 'replace'.
    this.mode = mode === 'no-replace' || mode === 'search' ? mode : 'replace';
    const isReplacing = this.mode === 'replace';
    const canReplace = this.mode !== 'no-replace';
    this.setTitle(canReplace ? t.textTitle : t.textTitle2);
    this.getChild('.replace-row')!.hidden = !isReplacing;
    this.getChild('.link-row')!.hidden = !canReplace;
    const { replaceshow, replace, replaceall } = this.#buttons;
    replaceshow.setCaption(isReplacing ? t.txtBtnHideReplace : t.txtBtnReplace);
    for (const button of [replace, replaceall]) button.setVisible(isReplacing);
    // Replacing works only in the first place, so that one is checked and the second disabled.
    // Leaving 'replace' enables the second again but does not change what is checked.
    const [first, second] = this.options.lookIn?.items ?? [];
    if (isReplacing) first?.setChecked(true);
    second?.setDisabled(isReplacing);
    const isClear = !canReplace && !this.hasOptions;
    this.txtSearch.cmpEl.classList.toggle('clear', isClear);
    this.btnOptions.setVisible(this.hasOptions && !isClear);
    // With a coarse pointer 'replace' gets 230 × 1.2 = 276, otherwise 230. The option is kept
    // equal to the height that is set.
    const height = heights[this.mode] * stretch();
    this.options.height = height;
    this.setHeight(height);
  }

  /**
   * `current` counts from zero, so 4 with a total of 12 is shown as 5 of 12. A total of 0 gives
   * the text for no matches, while null or an empty search field clears the line.
   */
  updateResultsNumber(current = 0, total: number | null = 0): void {
    const text = total ? strings.format(searchTexts.textSearchResults, current + 1, total) : searchTexts.textNoMatches;
    this.getChild('.search-dialog-count')!.textContent = this.txtSearch._input.value && total !== null ? text : '';
  }

  /** Opens the dialog with a text to find, and takes the keys. */
  openWith(mode: string, text: string): void {
    this.setMode(mode);
    this.show();
    this.txtSearch.setValue(text);
    // Setting a field's value from code raises no native input event, so the search is announced
    // by hand. An empty text announces nothing.
    if (text) this.fireEvent('search:input', [text]);
    // Focus comes after `show`, as a hidden field cannot take it. Selecting the text lets typing
    // overwrite it.
    this.txtSearch._input.focus({ preventScroll: true });
    this.txtSearch._input.select();
  }
}

Common.UI.SearchDialog = SearchDialog;
