/*
 * Lets people pick a character from a font's table, from the row of lately used symbols or from a
 * page of special characters, and hands the choice to the caller's handler. On the table page,
 * clicks, keys, the code field and the two combo boxes change symbolState or the marked cell, and
 * updateView then shows sample, code and range from that. symbolState is shared by the openings
 * within a page, so the last symbol is still there the next time. Elements can be looked up only
 * after render, and the grid is measured only once the dialog is shown.
 */
import type { EditorApiBase } from '#pravik/common/api/EditorApiBase.ts';
import { ComboBox } from '../../component/fields/ComboBox.ts';
import { InputField } from '../../component/fields/InputField.ts';
import { Keys } from '../../component/keys.ts';
import { Window } from '../../component/Window.ts';
import { listen } from '../../core/dom.ts';
import { localStorage } from '../../core/localStorage.ts';
import { html } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { Common } from '../../core/namespaces.ts';
import { InternalSettings } from '../../util/InternalSettings.ts';
import { Locale, texts } from '../../util/Locale.ts';
import { fixedCharCodeAt } from './codePoints.ts';
import { loadTranslation } from './loadTranslation.ts';
import { charactersOf, getRangeBySymbol, getSupportedRangesByFont, oRangeNames } from './ranges.ts';
import { createCell, isFinger, SymbolGrid } from './SymbolGrid.ts';
import { specialCharacters } from './specialCharacters.ts';
import { symbolState } from './symbolState.ts';

declare module '../../core/namespaces.ts' {
  interface CommonViews {
    SymbolTableDialog: typeof SymbolTableDialog;
  }
}

const t = texts('Common.Views.SymbolTableDialog', {
  textTitle: 'Symbol',
  textSymbols: 'Symbols',
  textSpecial: 'Special characters',
  textFont: 'Font',
  textRange: 'Range',
  textRecent: 'Used lately',
  textCode: 'Unicode value',
  textInsert: 'Insert',
  textClose: 'Close',
});

/** What the handler is told of a chosen character. Special ones come in the font of the text. */
export interface ChosenSymbol {
  symbol?: string;
  code?: number;
  font?: string | undefined;
  /**
   * False for a symbol taken from the recent row: it is still stored as the latest, but the row on
   * screen is not drawn again.
   */
  updateRecents?: boolean;
  special?: boolean;
}

export interface SymbolTableOptions {
  api: Pick<EditorApiBase, 'pluginMethod_GetFontList'>;
  /** The font to begin with, most often that of the text. */
  font?: string | undefined;
  /** There is a page of special characters, too. */
  special?: boolean;
  /** The dialog stays when a symbol has been put in: people often want several. */
  type?: number;
  /**
   * Runs for results other than 'ok' too, then with empty settings, so the result has to be looked
   * at first.
   */
  handler(dialog: SymbolTableDialog, result: string, settings: ChosenSymbol): void;
}

/** Milliseconds between the two presses of a double click. */
const doubleClick = 300;
const specialKey = (): string => `${localStorage.getPrefix()}symbol-table-special`;
const sizeKey = (): string => `${localStorage.getPrefix()}settings-size-symbol-table`;
const usualSize = [456, 502] as const;
const smallestSize = [330, 330] as const;

/**
 * Both numbers must be positive. A missing entry is read as [] and gives NaN, so 456 by 502 is
 * used, and so it is for [600,0]. Broken JSON, or a stored null that can't be taken apart, ends in
 * the catch with the same size.
 */
function storedSize(): readonly [number, number] {
  try {
    const [width, height] = JSON.parse(localStorage.getItem(sizeKey()) ?? '[]') as unknown[];
    return Number(width) > 0 && Number(height) > 0 ? [Number(width), Number(height)] : usualSize;
  } catch {
    return usualSize;
  }
}

/** Lets people choose any character of any font. */
export class SymbolTableDialog extends Window {
  readonly #symbols: SymbolTableOptions;
  readonly #grid: SymbolGrid;
  readonly #recent: HTMLElement;
  readonly #special: HTMLElement;
  readonly #cmbFonts: ComboBox;
  readonly #cmbRange: ComboBox;
  readonly #inputCode: InputField;
  /** The cell that was pressed last, and when. */
  #lastCell = { id: '', time: 0 };
  /**
   * While this is true the choice is a cell of the recent row, and nCurrentSymbol keeps the symbol
   * of the table.
   */
  #isRecentFocused = false;
  /**
   * Decides which page answers 'ok' and which one gets the focus; close stores it for the next
   * opening.
   */
  #isSpecialShown = false;

  constructor(options: SymbolTableOptions) {
    const { special, api, font = '' } = options;
    const tab = (name: string, caption: string) =>
      html`<button type="button" class="symbol-tab" role="tab" data-tab="${name}">${caption}</button>`;
    super({
      title: t.textTitle,
      cls: 'symbol-table-dlg',
      // A choice for another dialog stands above that one.
      modal: options.type === undefined,
      resizable: true,
      minwidth: smallestSize[0],
      minheight: smallestSize[1],
      buttons: [
        { value: 'ok', caption: t.textInsert, primary: true },
        { value: 'cancel', caption: t.textClose },
      ],
      tpl: html`<div class="symbol-table">
        ${special && html`<div class="symbol-tabs" role="tablist">${tab('symbols', t.textSymbols)}${tab('special', t.textSpecial)}</div>`}
        <div class="symbol-fields"><label>${t.textFont}<span class="symbol-font"></span></label><label>${t.textRange}<span class="symbol-range"></span></label></div>
        <div class="symbol-room"><div class="symbol-grid" role="listbox" tabindex="0" aria-label="${t.textSymbols}"></div></div>
        <div class="symbol-recent-box">${t.textRecent}<div class="symbol-recent" role="listbox" tabindex="0" aria-label="${t.textRecent}"></div></div>
        <div class="symbol-chosen"><span class="symbol-sample" dir="ltr" aria-live="polite"></span><label>${t.textCode}<span class="symbol-code"></span></label></div>
        <div class="symbol-special" role="listbox" tabindex="0" aria-label="${t.textSpecial}"></div>
      </div>`,
      // `this` can't be used before super returns, so the arrow puts off reading it until a result
      // comes in.
      handler: (result) => this._handleInput(result),
    });
    this.#symbols = options;
    this.render();
    // Has to come before the font box is filled: its entries and its chosen value are both read
    // from symbolState.
    symbolState.initFonts(api.pluginMethod_GetFontList(), font);
    const find = (selector: string): HTMLElement => this.getChild(selector)!;
    this.#grid = new SymbolGrid(find('.symbol-grid'), (code) => this.setCurrent(code));
    this.#recent = find('.symbol-recent');
    this.#special = find('.symbol-special');
    const combo = (slot: string, ariaLabel: string): ComboBox =>
      new ComboBox({
        el: find(slot),
        ariaLabel,
        editable: false,
        search: true,
        takeFocusOnClose: true,
        menuStyle: 'max-height: 280px; min-width: 100%;',
      });
    this.#cmbFonts = combo('.symbol-font', t.textFont);
    // Each value is the font's position in the sorted list, so it can be compared with
    // nCurrentFont and onFont can store it as it is.
    this.#cmbFonts.store.reset(symbolState.fonts.map(({ displayValue, value }) => ({ displayValue, value })));
    this.#cmbFonts.setValue(symbolState.nCurrentFont);
    this.#cmbFonts.on('selected', (_combo: ComboBox, { value }: { value: number }) => this.onFont(value));
    this.#cmbRange = combo('.symbol-range', t.textRange);
    this.#cmbRange.on('selected', (_combo: ComboBox, { value }: { value: number }) => this.onRange(value));
    // Eight places are enough for U+10FFFF, the longest form that typedCode reads.
    this.#inputCode = new InputField({ el: find('.symbol-code'), ariaLabel: t.textCode, maxLength: 8 });
    this.#inputCode._input.addEventListener('input', () => this.onCode());
    // The listeners sit on the containers because updateRecents replaces the cells of the recent
    // row, and listeners on the cells would be lost with them.
    for (const place of [this.#grid.el, this.#recent]) {
      listen(place, 'click', '.cell', (event: Event) => this.cellClickHandler(event));
      place.addEventListener('keypress', (event) => this.onKeyPress(event));
    }
    this.#recent.addEventListener('keydown', (event) => this.onRecentKey(event));
    listen(this.#special, 'click', '.special', (_event: Event, row: HTMLElement) => this.onSpecial(row));
    this.#special.addEventListener('keydown', (event) => this.onSpecialKey(event));
    for (const button of this.$window!.querySelectorAll<HTMLElement>('.symbol-tab'))
      button.addEventListener('click', () => this.ShowHideElem(button.dataset['tab'] === 'special'));
    this.on('resizing', () => this.applyInnerSize());
    this.on('resize', (args: readonly [unknown, string]) => this.onWindowResize(args));
    const language = Locale.getCurrentLanguage();
    // The names arrive later and are written into oRangeNames in place, so the range box is filled
    // once more. The dialog may have lost its window by then, hence the check.
    if (language !== Locale.getDefaultLanguage())
      void loadTranslation(language, () => this.$window && this.updateRangeSelector());
  }

  override show(x?: number, y?: number): this {
    const [width, height] = storedSize();
    // A size stored on a larger screen is cut down to the page: 900 wide becomes 600 in a window
    // of 600.
    this.setWidth(Math.min(width, window.innerWidth));
    this.options.height = Math.min(height, window.innerHeight);
    super.show(x, y);
    this.fillSpecial();
    // Comes after super.show because the table page measures its room. A remembered special page
    // counts only where this dialog has one, and takeKeys below relies on the page set here.
    this.ShowHideElem(Boolean(this.#symbols.special) && InternalSettings.get<boolean>(specialKey()) === true);
    this.takeKeys();
    return this;
  }

  /** Keys choose a symbol at once; on a phone the text keeps its keyboard. */
  takeKeys(): void {
    if (!isFinger) (this.#isSpecialShown ? this.#special : this.#grid.el).focus({ preventScroll: true });
  }

  override close(suppressevent?: unknown): void {
    // A dialog without the special page leaves the setting alone; otherwise it would overwrite the
    // remembered page with false.
    if (this.#symbols.special) InternalSettings.set(specialKey(), this.#isSpecialShown);
    // Asked before super.close, which ends the showing. A close of a dialog that is not visible
    // thus reports no finished edit.
    const wasShown = this.isVisible();
    super.close(suppressevent);
    if (wasShown) NotificationCenter.trigger('edit:complete', this);
  }

  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    const tabs = [...this.$window!.querySelectorAll<HTMLElement>('.symbol-tab')];
    const { el } = this.#grid;
    const fields = [this.#cmbFonts, this.#cmbRange, el, this.#recent, this.#inputCode, this.#special];
    return [...tabs, ...fields, ...this.getFooterButtons()];
  }

  // Size

  private applyInnerSize(): void {
    const room = this.getChild('.symbol-room')!;
    // The grid must not keep its room as high as it is itself.
    this.#grid.el.style.height = '0';
    this.#grid.resize(room.clientWidth - 2, room.clientHeight);
    // The row has as many cells as the grid has columns, so it is drawn after the grid has its new
    // size.
    this.updateRecents();
  }

  private onWindowResize([, step]: readonly [unknown, string]): void {
    // Only the end of a drag is stored; the steps before it merely lay the dialog out through
    // 'resizing'.
    if (step !== 'end') return;
    const size = JSON.stringify(this.getSize());
    localStorage.setItem(sizeKey(), size);
    InternalSettings.set(sizeKey(), size);
  }

  override _onResizeWindow(): void {
    super._onResizeWindow();
    this.applyInnerSize();
  }

  // Pages

  /** Shows the special characters, or the table. */
  private ShowHideElem(isSpecial: boolean): void {
    this.#isSpecialShown = isSpecial;
    // A code that the font lacks may have locked the Insert button, and that must not carry over
    // to the other page.
    this.allowInsertion(true);
    this.getChild('.symbol-table')!.classList.toggle('on-special', isSpecial);
    // The comparison serves both tabs: with the table shown, the symbols tab gives false === false
    // and so "true", the special tab true === false and so "false".
    for (const tab of this.$window!.querySelectorAll<HTMLElement>('.symbol-tab'))
      tab.setAttribute('aria-selected', String((tab.dataset['tab'] === 'special') === isSpecial));
    if (isSpecial) return;
    this.applyInnerSize();
    this.updateView(true);
  }

  private fillSpecial(): void {
    const rows = specialCharacters().map(
      ([code, name]) =>
        html`<div class="special noselect" role="option" data-code="${code}"><span dir="ltr">${String.fromCodePoint(code)}</span>${name}</div>`,
    );
    this.#special.innerHTML = html`${rows}`.text;
    this.selectSpecial(this.#special.firstElementChild);
  }

  private selectSpecial(row: Element | null): void {
    // Null means there is nowhere to go, as with Up on the first row; the old row then stays
    // selected.
    if (!row) return;
    this.#special.querySelector('.selected')?.classList.remove('selected');
    row.classList.add('selected');
    row.scrollIntoView({ block: 'nearest' });
  }

  private onSpecial(row: HTMLElement): void {
    this.selectSpecial(row);
    if (this.isSecondClick(`s${row.dataset['code']}`)) this.onPrimary();
  }

  private onSpecialKey(event: KeyboardEvent): void {
    const chosen = this.#special.querySelector('.selected');
    const next = event.keyCode === Keys.DOWN ? chosen?.nextElementSibling : null;
    const before = event.keyCode === Keys.UP ? chosen?.previousElementSibling : null;
    if (event.keyCode === Keys.DOWN || event.keyCode === Keys.UP) event.preventDefault();
    // One of the two is null for either arrow, and both are for other keys, so those change
    // nothing.
    this.selectSpecial(next ?? before ?? null);
  }

  private getSpecialSymbol(): ChosenSymbol {
    // Relies on the first row being selected by fillSpecial. Without a selected row the code would
    // be NaN, on which String.fromCodePoint throws.
    const code = Number(this.#special.querySelector<HTMLElement>('.selected')?.dataset['code']);
    return { symbol: String.fromCodePoint(code), code, special: true };
  }

  // The table

  private onFont(index: number): void {
    symbolState.nCurrentFont = index;
    const { font } = symbolState;
    const characters = font && charactersOf(font.face);
    // The symbol stays where the font has it. One that the font before lacked may be why another was chosen.
    const wanted = characters && [this.typedCode, symbolState.nCurrentSymbol, characters.getCodeByLinearIndex(0)];
    // The first candidate that the font has wins. With 20AC typed and A as the current symbol, a
    // font with both gives 20AC, one with only A gives A, and one with neither its own first
    // character. After a choice from the recent row the field holds that symbol's code, so that
    // one is tried first.
    const found = wanted?.find((code) => characters!.getLinearIndexByCode(code) >= 0);
    if (found !== undefined) symbolState.nCurrentSymbol = found;
    this.#isRecentFocused = false;
    this.updateView(true);
  }

  private onRange(name: number): void {
    const { font } = symbolState;
    const range = font && getSupportedRangesByFont(font.face).find(({ Name }) => Name === name);
    if (!range) return;
    // The list holds only ranges of which the font has something, so firstWithin finds a code here
    // and not -1.
    symbolState.nCurrentSymbol = charactersOf(font.face).firstWithin(range.Start, range.End);
    this.#isRecentFocused = false;
    this.updateView(true);
  }

  /** The code that stands in its field, or that of a character there; -1 for neither. */
  private get typedCode(): number {
    const typed = this.#inputCode._input.value.trim().replace(/^(?:u\+|0x)/i, '');
    // Two to six hexadecimal digits are a code: 41 means 0x41, the letter A. A single 4 is too
    // short for that and stands for the digit itself, 0x34.
    if (/^[\da-f]{2,6}$/i.test(typed)) return Number.parseInt(typed, 16);
    // Array.from counts code points, so an emoji made of two UTF-16 units is still one sign. Half
    // of such a pair, the low one, is refused.
    const isSign = typed !== '' && fixedCharCodeAt(typed) !== false && Array.from(typed).length === 1;
    return isSign ? typed.codePointAt(0)! : -1;
  }

  private onCode(): void {
    const code = this.typedCode;
    const { font } = symbolState;
    if (font && charactersOf(font.face).getLinearIndexByCode(code) >= 0) {
      // The field stays as it was typed. Rewriting 41 as 0041 would disturb someone who is about
      // to type 41A.
      this.setCurrent(code, false);
      return;
    }
    // The font has nothing of that code: no other symbol goes in for it.
    this.getChild('.symbol-sample')!.textContent = '';
    this.allowInsertion(false);
  }

  private allowInsertion(isAllowed: boolean): void {
    // The first footer button is Insert, by the order in which the constructor lists them.
    this.getFooterButtons()[0]?.setDisabled(!isAllowed);
  }

  private setCurrent(code: number, isCodeShown = true): void {
    symbolState.nCurrentSymbol = code;
    this.#isRecentFocused = false;
    this.#grid.reveal();
    this.updateView(false, isCodeShown);
  }

  /** Shows what is chosen, and draws the table anew where that is asked for. */
  private updateView(isTableNew: boolean, isCodeShown = true): void {
    if (isTableNew) this.#grid.setTable();
    this.#grid.mark(!this.#isRecentFocused);
    // Only one cell of the two lists may look chosen, so the mark in the recent row goes when the
    // table has the choice.
    if (!this.#isRecentFocused) this.#recent.querySelector('.cell-selected')?.classList.remove('cell-selected');
    const { symbol = '', code = 0, font } = this.getPasteSymbol();
    this.allowInsertion(true);
    const sample = this.getChild('.symbol-sample')!;
    sample.textContent = symbol;
    sample.style.fontFamily = font ? symbolState.familyOf(font) : '';
    // At least four digits are shown: 0x41 becomes 0041, while 0x1F600 keeps its five.
    if (isCodeShown) this.#inputCode.setValue(code.toString(16).toUpperCase().padStart(4, '0'));
    this.updateRangeSelector();
  }

  private updateRangeSelector(): void {
    const { font, nCurrentSymbol } = symbolState;
    // A recent symbol may belong to another font, so the current font's ranges don't apply: the
    // empty list leaves the range box empty and disabled.
    const ranges = font && !this.#isRecentFocused ? getSupportedRangesByFont(font.face) : [];
    // The search halves the list and needs it sorted; filtering the Unicode blocks has kept their
    // order.
    const range = getRangeBySymbol(ranges, nCurrentSymbol);
    const data = range ? ranges.map(({ Name: value }) => ({ value, displayValue: oRangeNames[value] })) : [];
    this.#cmbRange.store.reset(data);
    this.#cmbRange.setValue(range?.Name ?? '');
    this.#cmbRange.setDisabled(!range);
  }

  private updateRecents(): void {
    const { columns } = this.#grid;
    const { aRecents } = symbolState;
    const box = this.getChild('.symbol-recent-box')!;
    const hasNone = aRecents.length === 0;
    // applyInnerSize calls this method again. By then the box already has the right state, so the
    // second pass draws the cells and the calls end.
    if (box.hidden !== hasNone) {
      // The grid takes the room of an empty list.
      box.hidden = hasNone;
      this.applyInnerSize();
      return;
    }
    this.#recent.style.gridTemplateColumns = `repeat(${columns}, 1fr)`;
    // One line only: with 12 columns, 5 symbols leave seven cells without one, and of 36 symbols
    // the first 12 are shown.
    const cells = Array.from({ length: columns }, (_, place) => {
      const { symbol, font = '' } = aRecents[place] ?? {};
      return createCell(symbol, font);
    });
    this.#recent.innerHTML = html`${cells}`.text;
  }

  private isSecondClick(id: string): boolean {
    const now = performance.now();
    const isSecond = this.#lastCell.id === id && now - this.#lastCell.time < doubleClick;
    // After a double click the time goes back to 0, so a quick third click counts as a first one
    // and does not insert again.
    this.#lastCell = { id, time: isSecond ? 0 : now };
    return isSecond;
  }

  private cellClickHandler({ target }: Event): void {
    const cell = (target as Element).closest<HTMLElement>('.cell');
    // Cells without an id can't be chosen.
    if (!cell?.id) return;
    if (this.isSecondClick(cell.id)) this.onPrimary();
    else this.selectCell(cell);
  }

  private selectCell(cell: HTMLElement): void {
    this.#isRecentFocused = this.#recent.contains(cell);
    // Set for cells of the table only, so that a look at the recent row does not move the table's
    // own symbol.
    if (!this.#isRecentFocused) symbolState.nCurrentSymbol = Number(cell.dataset['code']);
    this.#recent.querySelector('.cell-selected')?.classList.remove('cell-selected');
    cell.classList.add('cell-selected');
    this.updateView(false);
  }

  private onRecentKey(event: KeyboardEvent): void {
    const chosen = this.#recent.querySelector('.cell-selected');
    const isRight = event.keyCode === Keys.RIGHT;
    if (!isRight && event.keyCode !== Keys.LEFT) return;
    event.preventDefault();
    // Right starts at the first cell when none is chosen or the last one is; Left stops at the
    // beginning. A cell without an id is not entered.
    const next = isRight
      ? (chosen?.nextElementSibling ?? this.#recent.firstElementChild)
      : chosen?.previousElementSibling;
    if (next instanceof HTMLElement && next.id) this.selectCell(next);
  }

  /** A typed character is looked up. */
  private onKeyPress(event: KeyboardEvent): void {
    // Enter is named by a word, and its first letter would otherwise be looked up as E.
    const code = event.key === 'Enter' ? -1 : (event.key.codePointAt(0) ?? -1);
    const { font } = symbolState;
    if (code <= 0x1f || event.ctrlKey || event.metaKey) return;
    // Taken from the browser even if the font lacks the character, so that a space, for one, does
    // not scroll.
    event.preventDefault();
    if (font && charactersOf(font.face).getLinearIndexByCode(code) >= 0) this.setCurrent(code);
  }

  /** The character to put in: that of the marked cell, in the font that it is shown in. */
  private getPasteSymbol(): ChosenSymbol {
    const recent = this.#isRecentFocused ? this.#recent.querySelector<HTMLElement>('.cell-selected') : null;
    const code = recent ? Number(recent.dataset['code']) : symbolState.nCurrentSymbol;
    const font = recent ? recent.dataset['font'] || undefined : symbolState.font?.displayValue;
    return { symbol: String.fromCodePoint(code), code, font, updateRecents: !recent };
  }

  /** Answers whether the dialog stays. */
  private _handleInput(result: string): boolean {
    const { handler, type } = this.#symbols;
    const isOk = result === 'ok';
    const settings = isOk ? (this.#isSpecialShown ? this.getSpecialSymbol() : this.getPasteSymbol()) : {};
    handler(this, result, settings);
    if (isOk && settings.code !== undefined && !settings.special) {
      symbolState.checkRecent(settings.code, settings.font);
      // Drawing the row anew would drop its mark and move the cells under the pointer, so a choice
      // made there leaves it as it is.
      if (settings.updateRecents) this.updateRecents();
    }
    // With type 1, 'ok' keeps the dialog open for more symbols. Without a type, or with another
    // result, the answer is false.
    return isOk && Boolean(type);
  }
}

Common.Views.SymbolTableDialog = SymbolTableDialog;
