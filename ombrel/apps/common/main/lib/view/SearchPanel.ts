/*
 * Builds a search form with a results area, and turns clicks, typing and keys into `search:*`
 * events for others to act on. `render` must come first: it creates the markup, the controls and
 * the scrollers, and then `bind` attaches the listeners. After that `setSearchMode` picks the
 * sections to show, while `updateResultsNumber` turns a position or a state into the status line
 * and, outside spreadsheets, switches the replace and redact buttons. Notices are added to that
 * same status line, so the next update wipes them.
 */
import type { PlaceBesideText } from '#pravik/word/search/besideText.ts';
import { BaseView } from '../component/BaseView.ts';
import { Button, type ButtonOptions } from '../component/Button.ts';
import { CheckBox } from '../component/fields/CheckBox.ts';
import { InputField } from '../component/fields/InputField.ts';
import { consume, Keys } from '../component/keys.ts';
import { listen } from '../core/dom.ts';
import { element, html, raw } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';
import { Scroller } from '../core/Scroller.ts';
import type { ViewOptions } from '../core/View.ts';
import { strings } from '../util/strings.ts';
import { searchTexts as t } from './searchTexts.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    SearchPanel: typeof SearchPanel;
  }
}

/** More results than this are only counted. */
export const mostResults = 300;

const longestText = 255;
/** The list's bar moves aside once the outer one has come. */
const railMs = 100;

/** What stands in place of the current result: a state of the search. */
export type SearchState = 'no-results' | 'stop' | 'content-changed' | 'replace-all' | 'replace';
/**
 * `satisfies` makes the compiler demand a name for every place, and `as const` keeps the names
 * literal so that they can index the texts.
 */
const besideNames = {
  equations: 'textBesideEquations',
  comments: 'textBesideComments',
  links: 'textBesideLinks',
  codes: 'textBesideCodes',
  descriptions: 'textBesideDescriptions',
  authors: 'textBesideAuthors',
  properties: 'textBesideProperties',
  sheets: 'textBesideSheets',
  names: 'textBesideNames',
  otherSheets: 'textBesideOtherSheets',
  otherCells: 'textBesideOtherCells',
  headers: 'textBesideHeaders',
  drawings: 'textBesideDrawings',
} as const satisfies Record<PlaceBesideText, string>;
/**
 * Either one total, or the list of numbers that fills the message of the 'replace' state.
 */
type Count = number | readonly number[];

/** The form of the left panel that finds text, lists the results and replaces them. */
export class SearchPanel extends BaseView {
  /**
   * Empty at first, so that the first call of `setSearchMode` with a real mode is not skipped as
   * unchanged.
   */
  mode = '';
  /** The person may change the document. */
  isEdited = true;
  /**
   * These fields are assigned in `render`, not in the constructor, and are undefined until then.
   */
  inputText!: InputField;
  inputReplace!: InputField;
  chMatchCase!: CheckBox;
  chMatchWord!: CheckBox;
  /**
   * Stays null outside spreadsheets, hence the optional calls in `bind`.
   */
  private chMatchCell: CheckBox | null = null;
  /** Whoever replaces means the sheet that is seen, unless they say otherwise. */
  private chAllSheets: CheckBox | null = null;
  $resultsNumber!: HTMLElement;
  $resultsContainer!: HTMLElement;
  resultsScroller!: Scroller;
  scroller!: Scroller;
  btnBack!: Button;
  btnNext!: Button;
  /**
   * The order matters: `bind` takes the first one as the button for a single replacement.
   */
  #replaceButtons: Button[] = [];
  /**
   * Two belong to the redact mode and the third to plain finding in a PDF; all are enabled and
   * disabled together.
   */
  #redactButtons: Button[] = [];

  constructor(options: ViewOptions = {}) {
    super({ alias: 'SearchPanel', ...options });
  }

  private get isSpreadsheet(): boolean {
    return document.body.dataset['editorType'] === 'spreadsheet';
  }
  private get isEditedPdf(): boolean {
    return this.isEdited && document.body.dataset['editorType'] === 'pdf';
  }

  render(parent: HTMLElement): this {
    this.setElement(
      element(html`<div class="search-panel" role="search">
        <div class="panel-header"><h2 class="search-title">${t.textFind}</h2><span class="search-close"></span></div>
        <div class="search-form">
          <div class="search-field"></div>
          <div class="replace-field edit-setting"></div>
          <div class="search-options"><div class="search-case"></div><div class="search-word"></div><div class="search-cell"></div><div class="search-sheets edit-setting"></div></div>
          <div class="search-buttons">
            <span class="edit-setting search-replace"></span><span class="redact-setting search-redact" hidden></span>
            <span class="redact-no-replace-btn" hidden></span><span class="search-steps"></span>
          </div>
          <div class="search-count" role="status">${t.textNoSearchResults}</div>
        </div>
        <div class="search-results" role="list" hidden></div>
      </div>`),
    );
    parent.append(this.el);
    const field = (selector: string, label: string): InputField => {
      const made = new InputField({
        el: this.find(selector),
        placeHolder: label,
        ariaLabel: label,
        maxLength: longestText,
      });
      made._input.autocomplete = 'off';
      return made;
    };
    this.inputText = field('.search-field', t.textFind);
    this.inputReplace = field('.replace-field', t.textReplaceWith);
    this.chMatchCase = new CheckBox({ el: this.find('.search-case'), labelText: t.textMatchCase });
    this.chMatchWord = new CheckBox({ el: this.find('.search-word'), labelText: t.textWholeWords });
    if (this.isSpreadsheet) {
      this.chMatchCell = new CheckBox({ el: this.find('.search-cell'), labelText: t.textWholeCells });
      this.chAllSheets = new CheckBox({ el: this.find('.search-sheets'), labelText: t.textAllSheets });
    }
    // The order from here on matters: `bind` needs the fields, the buttons and the status line to
    // exist already.
    this.makeButtons();
    this.$resultsNumber = this.find('.search-count')!;
    this.$resultsContainer = this.find('.search-results')!;
    this.scroller = new Scroller({ el: this.el, minScrollbarLength: 40 });
    this.resultsScroller = new Scroller({ el: this.$resultsContainer, minScrollbarLength: 40 });
    this.bind();
    return this;
  }

  private makeButtons(): void {
    const make = (slot: string, event: string, options: ButtonOptions): Button => {
      const button = new Button({ parentEl: this.find(slot), canFocused: true, ...options });
      // The texts are read at the click, not when the button is made, so the event carries what is
      // typed at that moment.
      button.on('click', () => this.fireEvent(event, this.texts));
      return button;
    };
    // These start disabled, since nothing has been found yet; `updateResultsNumber` or the disable
    // methods switch them on.
    const text = (slot: string, event: string, caption: string): Button =>
      make(slot, event, { cls: 'dlg-btn', caption, disabled: true });
    this.#replaceButtons = [
      text('.search-replace', 'search:replace', t.textReplace),
      text('.search-replace', 'search:replaceall', t.textReplaceAll),
    ];
    this.#redactButtons = [
      text('.search-redact', 'search:redact', t.textMark),
      text('.search-redact', 'search:redactall', t.textMarkAll),
      text('.redact-no-replace-btn', 'search:redactall', t.textMarkAll),
    ];
    const step = (event: string, iconCls: string, hint: string): Button =>
      make('.search-steps', event, { cls: 'btn-toolbar', iconCls, hint, disabled: true });
    this.btnBack = step('search:back', 'btn-arrow-up', t.tipPreviousResult);
    this.btnNext = step('search:next', 'btn-arrow-down', t.tipNextResult);
    // Closing only fires an event; the panel does not hide itself.
    make('.search-close', 'search:hide', { cls: 'btn-toolbar', iconCls: 'btn-close', hint: t.textClose });
  }

  /** What is typed: the sought text and its replacement. */
  private get texts(): [string, string] {
    return [this.inputText._input.value, this.inputReplace._input.value];
  }

  private bind(): void {
    const { _input: input } = this.inputText;
    // Tells an on-screen keyboard how to label its Enter key.
    input.enterKeyHint = 'search';
    input.addEventListener('input', () => this.fireEvent('search:input', [input.value]));
    input.addEventListener('keydown', (event) => {
      if (event.keyCode !== Keys.RETURN) return;
      consume(event);
      // Enter goes to the next result and Shift+Enter to the previous one. The event is fired even
      // while the step buttons are disabled.
      this.fireEvent(event.shiftKey ? 'search:back' : 'search:next', this.texts);
    });
    this.inputReplace._input.addEventListener('keydown', (event) => {
      // Enter does here what the first replace button does, so it is ignored while that button is
      // disabled, and the key is then not consumed.
      if (event.keyCode !== Keys.RETURN || this.#replaceButtons[0]!.isDisabled()) return;
      consume(event);
      this.fireEvent('search:replace', this.texts);
    });
    // Listening on the root catches Escape as it bubbles up from any control in the panel.
    this.el.addEventListener('keydown', (event) => {
      if (event.keyCode !== Keys.ESC) return;
      consume(event);
      this.fireEvent('search:hide');
    });
    // Makes a change handler for one option. The checkbox reports a string, so 'checked' becomes
    // true and any other value false.
    const option = (name: string) => (_field: CheckBox, value: string) =>
      this.fireEvent('search:options', [name, value === 'checked']);
    this.chMatchCase.on('change', option('case-sensitive'));
    this.chMatchWord.on('change', option('match-word'));
    this.chMatchCell?.on('change', option('match-cell'));
    this.chAllSheets?.on('change', option('all-sheets'));
    // The link is created anew with each 'content-changed' message, so the click is caught on the
    // line that stays. The second argument is `true` here, where the other `search:next` events
    // carry the replacement text.
    listen(this.$resultsNumber, 'click', '.search-again', () => this.fireEvent('search:next', [input.value, true]));
  }

  focus(): void {
    const { _input: input } = this.inputText;
    input.focus({ preventScroll: true });
    input.select();
  }

  setFindText(text: string): void {
    this.inputText.setValue(text);
  }

  setSearchMode(mode: string): void {
    // Visibility is worked out only when the mode changes, so `isEdited` has to be set before the
    // call. Any mode other than 'no-replace' and 'redact' counts as replacing.
    if (mode === this.mode) return;
    this.mode = mode;
    const isFind = mode === 'no-replace';
    const isRedact = mode === 'redact';
    const show = (cls: string, isShown: boolean): void => {
      for (const part of this.findAll(`.${cls}`)) part.hidden = !isShown;
    };
    show('edit-setting', !isFind && !isRedact);
    show('redact-setting', isRedact && this.isEditedPdf);
    // Finding without replacing still offers marking all in a PDF that may be changed; the
    // 'redact' mode shows the pair of buttons instead.
    show('redact-no-replace-btn', isFind && this.isEditedPdf);
    const title = isFind ? t.textFind : isRedact ? t.textFindAndRedact : t.textFindAndReplace;
    this.find('.search-title')!.textContent = title;
  }

  updateScrollers(): void {
    this.scroller.update({ alwaysVisibleY: true });
    this.resultsScroller.update({ alwaysVisibleY: true });
    // The panel is measured only after the delay. Content higher than the visible part means that
    // the outer bar is shown, and the list then gets the class that moves its own bar.
    setTimeout(() => {
      const isOuterShown = this.el.scrollHeight > this.el.clientHeight;
      this.$resultsContainer.classList.toggle('set-left', isOuterShown);
    }, railMs);
  }

  updateResultsContainerHeight(): void {
    this.resultsScroller.update();
  }

  updateResultsNumber(current: number | SearchState, count?: Count): void {
    // A list of numbers counts as 0 here, so it never brings up the notice about too many results.
    const total = typeof count === 'number' ? count : 0;
    // True for a position and for 'no-results' and 'stop'. With a total of 301 the notice appears
    // and with 300 it is removed; the three other states leave it as it is.
    const isCount = current !== 'content-changed' && current !== 'replace-all' && current !== 'replace';
    if (isCount && total > mostResults) this.showToManyResults();
    else if (isCount) this.find('.many-results')?.remove();
    const line = this.$resultsNumber;
    if (current === 'content-changed') {
      const link = strings.format(t.textSearchAgain, '<button type="button" class="link search-again">', '</button>');
      // This state needs markup because the line holds a button; `raw` keeps the button from being
      // shown as plain text.
      line.innerHTML = html`${t.textContentChanged} ${raw(link)}`.text;
    } else line.textContent = this.countText(current, count);
    this.updateResultsContainerHeight();
    // Spreadsheets leave before the buttons are touched, so there they have to be switched through
    // the disable methods.
    if (this.isSpreadsheet) return;
    // A missing count or 0 disables the buttons. A list is truthy, so it enables them.
    this.disableReplaceButtons(!count);
    this.disableRedactButtons(!count);
  }

  /**
   * A numeric `current` counts from zero: 0 with a count of 7 is shown as 1 of 7.
   */
  private countText(current: number | Exclude<SearchState, 'content-changed'>, count: Count = 0): string {
    if (current === 'no-results') return t.textNoSearchResults;
    if (current === 'stop') return t.textSearchHasStopped;
    if (current === 'replace-all') return strings.format(t.textItemsSuccessfullyReplaced, count);
    // The state 'replace' has to come with a list, since a single number cannot be spread.
    if (current === 'replace') return strings.format(t.textPartOfItemsNotReplaced, ...(count as readonly number[]));
    return count ? strings.format(t.textSearchResults, current + 1, count) : t.textNoMatches;
  }

  /** People who get the document can read there what the search goes past. */
  showBesideText(places: readonly PlaceBesideText[]): void {
    const names = places.map((place) => t[besideNames[place]]).join(', ');
    // An empty list of places joins to an empty string and adds no notice.
    if (names) this.#addNotice(strings.format(t.textStillBesideText, names));
  }

  /** The search has gone on from a place that could not be replaced. */
  showRefusal(): void {
    this.#addNotice(strings.format(t.textPartOfItemsNotReplaced, 0, 1, 1));
  }

  #addNotice(text: string): void {
    // Appended behind the count, so it must be called after `updateResultsNumber`, which
    // overwrites the whole line.
    this.$resultsNumber.append(element(html`<p>${text}</p>`));
  }

  showToManyResults(): void {
    // Replaces whatever the list held, so no single results stay beside the notice.
    this.$resultsContainer.replaceChildren(element(html`<p class="many-results">${t.textTooManyResults}</p>`));
    this.$resultsContainer.hidden = false;
  }

  /**
   * Only the total matters: without one, or with 0, both step buttons are disabled.
   */
  disableNavButtons(_current?: number | SearchState, total?: number): void {
    for (const button of [this.btnBack, this.btnNext]) button.setDisabled(!total);
  }
  disableReplaceButtons(disable: boolean): void {
    for (const button of this.#replaceButtons) button.setDisabled(disable);
  }
  disableRedactButtons(disable: boolean): void {
    for (const button of this.#redactButtons) button.setDisabled(disable);
  }
}

Common.Views.SearchPanel = SearchPanel;
