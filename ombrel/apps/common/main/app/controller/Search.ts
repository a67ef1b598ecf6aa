import { IsPunctuation } from '#pravik/common/base/IsPunctuation.ts';
import { CSearchSettings } from '#pravik/common/search/CSearchSettings.ts';
import { withoutOfferedSpace } from '#pravik/common/view/input/keyboardElements.ts';
import type { PlaceBesideText } from '#pravik/word/search/besideText.ts';
import { consume, Keys } from '../../lib/component/keys.ts';
import { info } from '../../lib/component/messageBoxes.ts';
import { Controller } from '../../lib/core/Controller.ts';
import { listen } from '../../lib/core/dom.ts';
import type { FrameApi } from '../../lib/core/engine.ts';
import { element, html } from '../../lib/core/markup.ts';
import { NotificationCenter } from '../../lib/core/NotificationCenter.ts';
import { texts } from '../../lib/util/Locale.ts';
import { mostResults, type SearchPanel } from '../../lib/view/SearchPanel.ts';

declare module '../../lib/core/Application.ts' {
  interface ApplicationControllers {
    Search: Search;
  }
}

const t = texts('DE.Controllers.Search', {
  textNoTextFound: 'The text was not found. Please change what you look for.',
});

/** What the search asks of every editor's engine. */
export interface SearchedApi extends FrameApi {
  /** What a search begins with; the content of a cell is no hint. */
  kwe_GetSelectedText?(): string;
  /** Goes to the next place of a text, or to the one before; answers whether there is one. */
  kwe_findText(settings: CSearchSettings, isForward: boolean): boolean;
  kwe_endFindText(): void;
  kwe_SelectSearchElement(id: string): void;
  /** Tells all places with the text around them. */
  kwe_StartTextAroundSearch(): void;
  /** Marks all places; a sheet selects the current one alone. */
  kwe_selectSearchingResults?(isShown: boolean): void;
  kwe_replaceText(settings: CSearchSettings, text: string, isAll: boolean): boolean;
  /** Where the text stands beside what is searched: sheets say nothing of that. */
  kwe_findBesideText?(settings: CSearchSettings): readonly PlaceBesideText[];
  /** Marks the current result, or all of them, to be blacked out. */
  kwe_markFoundText?(isAll: boolean): void;
}

/** A search begins when the typing has rested for so long. */
const typingMs = 400;
const tickMs = 10;
/** The room above a result that the list has scrolled to. */
const listGap = 12;

interface ResultItem {
  /** The engine's name for the result. */
  id: string;
  el: HTMLElement;
  selected: boolean;
}

/** A result and the text around it: what stands before, the result itself, what stands behind. */
type FoundText = readonly [id: string, texts: readonly string[]];

const isSpace = (letter: string): boolean => letter.trim() === '';

/** Finds and replaces text: for the panel, and for the bar below the toolbar. */
export class Search extends Controller {
  api: SearchedApi | null = null;
  panel: SearchPanel | null = null;
  searchText = '';
  newSearchText = '';
  matchCase = false;
  matchWord = false;
  matchCell = false;
  allSheets = false;
  isContentChanged = false;
  currentResult = 0;
  resultsNumber = 0;
  isStartedAddingResults = false;
  isHighlightedResults = false;
  resultItems: ResultItem[] = [];
  #typingTimer: ReturnType<typeof setInterval> | undefined;
  #lastInput = 0;
  /** The last place that was to be replaced has stayed as it was. */
  #isRefused = false;

  override onLaunch(): void {
    const step = (direction: 'next' | 'back') => (text: string) => this.onSearchNext(direction, text);
    const common = {
      'search:input': (text: string) => this.onInputSearchChange(text),
      'search:next': step('next'),
      'search:back': step('back'),
    };
    const full = {
      ...common,
      'search:replace': (text: string, replacement: string) => this.onReplace(text, replacement, false),
      'search:replaceall': (text: string, replacement: string) => this.onReplace(text, replacement, true),
      'search:redact': (text: string) => this.onRedact(text, false),
      'search:redactall': (text: string) => this.onRedact(text, true),
      'search:options': (name: string, isOn: boolean) => this.onOption(name, isOn),
    };
    this.addListeners({ SearchBar: common, SearchPanel: full, SearchDialog: full });
    NotificationCenter.on('search:updateresults', (current?: number, total?: number | null) =>
      this.getApplication().getController('Viewport')?.searchBar?.updateResultsNumber(current, total),
    );
  }

  setApi(api: SearchedApi): this {
    this.api = api;
    const events = {
      kwe_onSetSearchCurrent: this.onUpdateSearchCurrent,
      kwe_onStartTextAroundSearch: this.onStartTextAroundSearch,
      kwe_onEndTextAroundSearch: this.onEndTextAroundSearch,
      kwe_onGetTextAroundSearchPack: this.onApiGetTextAroundSearch,
      kwe_onRemoveTextAroundSearch: this.onApiRemoveTextAroundSearch,
      kwe_onSearchEnd: this.onApiSearchEnd,
      kwe_onReplaceAll: this.onApiTextReplaced,
      kwe_onReplaceRefused: () => {
        this.#isRefused = true;
      },
    };
    for (const [name, handler] of Object.entries(events)) api.kwe_registerCallback(name, handler.bind(this) as never);
    return this;
  }

  setPanel(panel: SearchPanel): void {
    this.panel = panel;
    const { $resultsContainer: list } = panel;
    listen(list, 'click', '.item', (_event: Event, target) => {
      this.onResultClick(target);
      // What is selected there can be written anew at once. Keys go on through the list.
      NotificationCenter.trigger('edit:complete', panel);
    });
    listen(list, 'keydown', '.item', (event: KeyboardEvent, target) => {
      if (event.keyCode !== Keys.RETURN && event.keyCode !== Keys.SPACE) return;
      consume(event);
      this.onResultClick(target);
    });
  }

  getResultsNumber(): [current: number, total: number | null] {
    return [this.currentResult, this.isContentChanged ? null : this.resultsNumber];
  }
  getSearchText(): string {
    return this.searchText;
  }
  /** What a search begins with: what is selected, or what was sought last. No text that is found goes over several lines. */
  getFirstText(): string {
    const selected = this.api?.kwe_GetSelectedText?.().trim() ?? '';
    return selected && !/[\r\n]/.test(selected) ? selected : this.searchText;
  }
  focusPanel(): void {
    this.panel?.focus();
  }

  // Typing

  /** A text with blanks or punctuation is no single word: the option for whole words has no sense then. */
  checkPunctuation(text: string): void {
    const check = this.panel?.chMatchWord;
    if (!text) return;
    const letters = withoutOfferedSpace(text).split('');
    const isSingleWord = !letters.some((letter) => IsPunctuation(letter.charCodeAt(0)) || isSpace(letter));
    if (!isSingleWord) {
      if (this.matchWord) check?.setValue(false, true);
      this.matchWord = false;
    }
    check?.setDisabled(!isSingleWord);
  }

  onInputSearchChange(text: string): void {
    if (!text && !this.newSearchText) return;
    this.newSearchText = text;
    if (text && text === this.searchText) {
      // Who has taken the last letter back at once, or comes back to the search, keeps what was found before.
      this.#stopTyping();
      this.onSelectSearchingResults(true);
      return;
    }
    this.#lastInput = Date.now();
    this.#typingTimer ??= setInterval(() => this.#onTick(), tickMs);
  }

  #onTick(): void {
    if (Date.now() - this.#lastInput < typingMs) return;
    this.#takeTyped();
    if (this.searchText) {
      this.onQuerySearch();
      return;
    }
    this.#stopTyping();
    this.api?.kwe_endFindText();
    this.panel?.updateResultsNumber('no-results');
    this.#clearResults();
  }

  #takeTyped(): void {
    this.checkPunctuation(this.newSearchText);
    this.searchText = this.newSearchText;
  }

  #stopTyping(): void {
    clearInterval(this.#typingTimer);
    this.#typingTimer = undefined;
  }

  /** Nothing is found: there is nothing to go to, to replace or to list. */
  #clearResults(): void {
    this.currentResult = 0;
    this.resultsNumber = 0;
    this.hideResults();
    this.panel?.disableReplaceButtons(true);
    this.panel?.disableNavButtons();
    NotificationCenter.trigger('search:updateresults');
  }

  private onOption(name: string, isOn: boolean): void {
    if (name === 'match-word') this.matchWord = isOn;
    else if (name === 'match-cell') this.matchCell = isOn;
    else if (name === 'all-sheets') this.allSheets = isOn;
    else this.matchCase = isOn;
    // Whoever has just typed a text means that one.
    if (this.#typingTimer) this.#takeTyped();
    if (this.searchText) this.onQuerySearch();
  }

  // Searching

  private get settings(): CSearchSettings {
    const settings = new CSearchSettings();
    settings.put_MatchCase(this.matchCase);
    settings.put_WholeWords(this.matchWord);
    settings.WholeCells = this.matchCell;
    settings.IsForReplace = this.panel?.isVisible() === true && this.panel.mode !== 'no-replace';
    settings.takeTyped(this.searchText);
    settings.IsOneSheet = settings.IsForReplace && !this.allSheets;
    return settings;
  }

  /** Answers whether there is a result. */
  onQuerySearch(direction?: 'back' | 'next', noUpdate = false): boolean {
    const isUpdating = !noUpdate || this.isContentChanged;
    this.isContentChanged = false;
    this.#stopTyping();
    if (isUpdating) this.hideResults();
    if (this.api?.kwe_findText(this.settings, direction !== 'back')) {
      this.isHighlightedResults = true;
      const { panel } = this;
      const hasRoom = panel?.isVisible() && !panel.$resultsContainer.querySelector('.many-results');
      if (isUpdating && hasRoom) this.api.kwe_StartTextAroundSearch();
      panel?.disableReplaceButtons(false);
      return true;
    }
    this.resultItems = [];
    this.panel?.updateResultsNumber(0, 0);
    this.#clearResults();
    this.#tellBesideText();
    return false;
  }

  /** Searches for a text anew, from what is selected on, and lists its results. */
  startSearch(text: string): void {
    this.api?.kwe_endFindText();
    this.checkPunctuation(text);
    this.newSearchText = text;
    this.searchText = text;
    this.onQuerySearch();
  }

  /** Goes on to another result, or searches at once for a text that is new. */
  onSearchNext(direction: 'back' | 'next', text: string): void {
    if (text && text !== this.searchText) this.startSearch(text);
    else if (text) this.onQuerySearch(direction, true);
  }

  onUpdateSearchCurrent(current: number, total: number): void {
    if (current === -1) return;
    this.currentResult = current;
    this.resultsNumber = total;
    this.panel?.updateResultsNumber(current, total);
    this.panel?.disableNavButtons(current, total);
    if (this.panel && this.resultItems.length) {
      for (const item of this.resultItems) item.selected = false;
      const item = this.resultItems[current];
      if (item) {
        item.selected = true;
        for (const { el, selected } of this.resultItems) el.classList.toggle('selected', selected);
        this.scrollToSelectedResult(current);
      }
    }
    NotificationCenter.trigger('search:updateresults', current, total);
  }

  // The list of results

  onStartTextAroundSearch(): void {
    this.hideResults();
    this.isStartedAddingResults = true;
  }
  onEndTextAroundSearch(): void {
    this.isStartedAddingResults = false;
    this.panel?.updateScrollers();
  }

  /** In a long document, the results come in several packs. */
  onApiGetTextAroundSearch(pack: readonly FoundText[]): void {
    const { panel } = this;
    const { length: known } = this.resultItems;
    if (!panel || !this.isStartedAddingResults || !pack.length || known + pack.length > mostResults) return;
    const added = pack.map(([id, pieces], index) => {
      const selected = known + index === this.currentResult;
      const content = pieces.map((piece, place) => (place === 1 ? html`<b>${piece}</b>` : html`${piece}`));
      const el = element(html`<div class="item ${selected && 'selected'}" role="listitem" tabindex="0"></div>`);
      el.innerHTML = html`${content}`.text.trim();
      return { id, el, selected };
    });
    this.resultItems.push(...added);
    panel.$resultsContainer.append(...added.map(({ el }) => el));
    panel.$resultsContainer.hidden = false;
    panel.updateResultsContainerHeight();
    this.scrollToSelectedResult();
  }

  private onResultClick(target: HTMLElement): void {
    const item = this.resultItems.find(({ el }) => el === target);
    if (!item) return;
    if (this.isContentChanged) this.onQuerySearch();
    else {
      this.api?.kwe_SelectSearchElement(item.id);
      this.getApplication().getController('LeftMenu')?.leftMenu.uncoverDocument();
    }
  }

  scrollToSelectedResult(index = this.resultItems.findIndex(({ selected }) => selected)): void {
    const item = this.resultItems[index];
    const list = this.panel?.$resultsContainer;
    if (!item || !list) return;
    const top = item.el.getBoundingClientRect().top - list.getBoundingClientRect().top;
    const { offsetHeight: height } = item.el;
    const { offsetHeight: room, scrollTop } = list;
    if (top < 0 || (scrollTop === 0 && top > room)) list.scrollTop = scrollTop + top - listGap;
    else if (top + height > room) list.scrollTop = scrollTop + height;
  }

  hideResults(): void {
    this.resultItems = [];
    const list = this.panel?.$resultsContainer;
    if (!list) return;
    list.replaceChildren();
    list.hidden = true;
  }

  onApiRemoveTextAroundSearch(): void {
    this.hideResults();
  }

  /** The text has changed: the results that are listed may be gone. Others may go on typing: replacing searches anew. */
  onApiSearchEnd(): void {
    if (!this.searchText) return;
    this.isContentChanged = true;
    this.panel?.updateResultsNumber('content-changed', this.resultsNumber);
    NotificationCenter.trigger('search:updateresults', ...this.getResultsNumber());
  }

  onSelectSearchingResults(on: boolean): void {
    if (on === this.isHighlightedResults) return;
    const application = this.getApplication();
    const isSearching =
      application.getController('LeftMenu')?.isSearchPanelVisible() ||
      application.getController('Viewport')?.isSearchBarVisible();
    if (!on && isSearching) return;
    this.api?.kwe_selectSearchingResults?.(on);
    this.isHighlightedResults = on;
  }

  // Replacing

  private onReplace(text: string, replacement: string, isAll: boolean): void {
    if (!text || !this.api) return;
    this.#stopTyping();
    this.searchText = text;
    this.newSearchText = text;
    const { settings } = this;
    const isWord = /[\p{L}\p{M}\p{N}]$/u.test(settings.Text);
    this.#isRefused = false;
    this.api.kwe_replaceText(settings, isWord ? withoutOfferedSpace(replacement) : replacement, isAll);
    if (!isAll) this.onQuerySearch();
    if (this.#isRefused) this.panel?.showRefusal();
  }

  private onRedact(text: string, isAll: boolean): void {
    if (text !== this.searchText) this.startSearch(text);
    this.api?.kwe_markFoundText?.(isAll);
  }

  onApiTextReplaced(found: number, replaced: number): void {
    if (!found) {
      info({ msg: t.textNoTextFound });
      return;
    }
    this.hideResults();
    const left = found - replaced;
    if (left > 0) this.panel?.updateResultsNumber('replace', [replaced, found, left]);
    else this.panel?.updateResultsNumber('replace-all', replaced);
    this.#tellBesideText();
  }

  /** Whoever takes out a name hears where it stays, also where the text has none of it. */
  #tellBesideText(): void {
    const { settings } = this;
    if (settings.IsForReplace) this.panel?.showBesideText(this.api?.kwe_findBesideText?.(settings) ?? []);
  }
}
