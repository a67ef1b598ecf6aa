/*
 * Lets somebody pick a font by typing or clicking, over a store that holds copies of recently
 * applied fonts above the full list. The 'fonts:load' notification fills both the store and
 * _fontsArray, and typed text is matched against the latter, so it finds a font's own record and
 * not its copy. A match is selected at once and its name completed after a short pause; Enter or a
 * change event then goes through onInputChanged, which announces the choice and records it as
 * recent. Recent names live in localStorage and are mirrored in InternalSettings. Entries get
 * their own typeface only when they come near the visible part of the list.
 */
import { localStorage } from '../../core/localStorage.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { getPosition } from '../../util/geometry.ts';
import { InternalSettings } from '../../util/InternalSettings.ts';
import { getId } from '../BaseView.ts';
import type { DropdownKeyEvent } from '../dropdownKeys.ts';
import { familyOf } from '../fontFaces.ts';
import { consume, Keys } from '../keys.ts';
import type { ItemAttributes, ItemRecord } from '../stores.ts';
import { type ChangeMarks, ComboBox, type ComboBoxOptions } from './ComboBox.ts';

/** The kind of the entries that repeat fonts applied lately. */
export const FONT_TYPE_RECENT = 4;

/**
 * The pause after the last typed letter before the name is completed; each further input starts it
 * anew.
 */
const completionMs = 100;

export interface ComboBoxFontsOptions extends ComboBoxOptions {
  /** How many fonts applied lately stand above the others; 0 for none. */
  recent?: number;
}

/** A font of the list that the editor hands over. */
export interface FontRecord {
  readonly attributes: object;
}

/**
 * The id leads from a matched name back to its record in the store.
 */
interface FontName {
  id: string;
  name: string;
}

/** Chooses a font by its name, which is completed while it is typed. Each name is drawn in its own letters. */
export class ComboBoxFonts extends ComboBox {
  declare options: ComboBoxFontsOptions;
  readonly recent: number;
  readonly appPrefix = localStorage.getPrefix();
  inFormControl = false;
  /** The fonts in order, without the recent entries. */
  _fontsArray: FontName[] = [];
  #completion: ReturnType<typeof setTimeout> | undefined;

  constructor(options: ComboBoxFontsOptions = {}) {
    // A caller may replace valueField and restoreMenuHeight, but not displayField, which stands
    // after the spread: matching and completion rely on the shown text being the name.
    super({ valueField: 'name', restoreMenuHeight: 500, ...options, displayField: 'name' });
    // Without a number, five recent fonts are kept; a negative one counts as 0, which turns the
    // recent entries off.
    this.recent = typeof options.recent === 'number' ? Math.max(options.recent, 0) : 5;
    this.options.scroller = { alwaysVisibleY: true, onChange: () => this.updateVisibleFontsTiles() };
    NotificationCenter.on('fonts:load', this.fillFonts, this);
    // A derived class has not set its own fields yet at this point, so only a direct instance
    // renders here.
    if (options.el && new.target === ComboBoxFonts) this.render();
  }

  override render(parentEl?: HTMLElement | string): this {
    // The listeners below must be added just once, so a repeated call goes straight to the base
    // class.
    if (this.rendered) return super.render(parentEl);
    super.render(parentEl);
    this._input.addEventListener('focus', () => (this.inFormControl = true));
    this._input.addEventListener('blur', () => (this.inFormControl = false));
    this._input.addEventListener('input', (event) => this.onTyping(event as InputEvent));
    return this;
  }

  private get recentKey(): string {
    return `${this.appPrefix}-settings-recent-fonts`;
  }

  private get recentItems(): ItemRecord[] {
    return this.store.where({ type: FONT_TYPE_RECENT });
  }

  /**
   * Replaces the whole list. The text shown before is set again at the end, because the reset
   * replaces the records that a selection pointed to.
   */
  fillFonts(fonts: Iterable<FontRecord>): void {
    const text = this.getRawValue();
    const records = [...fonts].map(({ attributes }): Partial<ItemAttributes> => ({ ...attributes }));
    this.store.reset(records);
    // Must be read before the recent copies are added below, or they would be matched as fonts
    // too.
    this._fontsArray = this.store.models.map((record) => ({ id: record.get('id'), name: String(record.get('name')) }));
    if (this.recent > 0) {
      const stored = localStorage.getItem(this.recentKey) ?? '';
      InternalSettings.set(this.recentKey, stored);
      // Names are stored newest first and each one is inserted at the top, so they are added from
      // the oldest: "A;B;C" goes in as C, B, A and reads A, B, C again. A name without a font in
      // the list is passed over, and being silent leaves the stored text as it was.
      for (const name of stored.split(';').reverse()) {
        if (name) this.addItemToRecent(this.store.findWhere({ name }), true);
      }
    }
    if (text) this.setValue(text);
  }

  addItemToRecent(record: ItemRecord | undefined, silent = false): void {
    if (!record || this.recent < 1) return;
    const copies = this.recentItems;
    const same = copies.filter((copy) => copy.get('name') === record.get('name'));
    const kept = copies.filter((copy) => !same.includes(copy));
    // Makes room for one entry. With a limit of 5 and five other names, slice(4) removes the
    // oldest; if the font is already among the five, its old copy goes and the four others stay.
    this.store.remove([...same, ...kept.slice(this.recent - 1)]);
    // The copy needs an id of its own to be told apart from the font in the store; cloneid keeps
    // the id of the record it was made from.
    const copy = {
      ...record.attributes,
      type: FONT_TYPE_RECENT,
      id: getId(),
      cloneid: record.get('id'),
      selected: false,
    };
    this.store.add(copy, { at: 0 });
    if (silent) return;
    const names = this.recentItems.map((entry) => entry.get('name')).join(';');
    localStorage.setItem(this.recentKey, names);
    InternalSettings.set(this.recentKey, names);
  }

  /** Typed letters choose the first font that begins with them; what was deleted is not completed again. */
  private onTyping({ inputType, isComposing }: InputEvent): void {
    const isDeleting = inputType.startsWith('delete');
    clearTimeout(this.#completion);
    // No event is passed on, so onAfterShowMenu neither scrolls to the top nor selects the text,
    // which the next letter would overwrite.
    if (!this.isMenuOpen()) this.openMenu(0, () => this.onAfterShowMenu());
    this.selectTyped(isDeleting);
    // Text that an input method is still composing is matched, but not completed, since writing to
    // the input would disturb it.
    if (!isDeleting && !isComposing) this.#completion = setTimeout(() => this.complete(), completionMs);
  }

  /**
   * Typing "ari" with Arial selected gives "Arial" with the last two letters marked, so the next
   * letter replaces them. Text longer than the name, such as one with a blank at its end, stays as
   * it is.
   */
  private complete(): void {
    const typed = this._input.value.length;
    const name = this._selectedItem && this.getDisplayValue(this._selectedItem);
    if (!name || typed === 0 || typed > name.length) return;
    this._input.value = name;
    this._input.setSelectionRange(typed, this._input.value.length);
  }

  /** Chooses the font of the typed name: the whole name, or its beginning. */
  selectTyped(full: boolean): void {
    const typed = this._input.value.toLowerCase();
    const find = (fits: (name: string) => boolean): FontName | undefined =>
      this._fontsArray.find(({ name }) => fits(name.toLowerCase()));
    // Phones add a blank to a whole word: it doesn't ask for a longer name.
    const whole = find((name) => name === typed.trim());
    // A whole name wins over an earlier font that merely begins with it. Empty text is excluded
    // because each name starts with it.
    const found = whole ?? (full || !typed ? undefined : find((name) => name.startsWith(typed)));
    this._selectedItem = found && this.store.get(found.id);
    this.markSelected();
    const item = this._selectedItem && this.itemOf(this._selectedItem);
    if (item) this.list.scrollTop = getPosition(item).top;
    this.updateVisibleFontsTiles();
  }

  /** The font at the editor's cursor. */
  onApiChangeFontInternal(name: string): void {
    // While the input has the focus, the cursor's font must not overwrite what is being typed.
    if (this.inFormControl || this.getRawValue() === name) return;
    this.setValue(name);
  }

  override onInputKeyDown(event: KeyboardEvent): void {
    const { keyCode } = event;
    if (keyCode === Keys.RETURN) {
      // A completion still waiting would change the input after the choice has been made. With
      // reapply, Enter applies even an unchanged name.
      clearTimeout(this.#completion);
      consume(event);
      this.onInputChanged(event, { reapply: true });
      return;
    }
    super.onInputKeyDown(event);
    if (keyCode === Keys.ESC) clearTimeout(this.#completion);
  }

  override onAfterKeydownMenu(event: DropdownKeyEvent): boolean {
    const { keyCode } = event;
    const isCaretKey =
      keyCode === Keys.BACKSPACE || ((keyCode === Keys.HOME || keyCode === Keys.END) && !event.source.shiftKey);
    // These keys edit the text, not the list: the caret goes to the start for Home, else to the
    // end. Home and End with Shift are left to the base class.
    if (isCaretKey && this.isMenuOpen()) {
      this.focus();
      const place = keyCode === Keys.HOME ? 0 : this._input.value.length;
      this._input.setSelectionRange(place, place);
      return false;
    }
    const answer = super.onAfterKeydownMenu(event);
    this.updateVisibleFontsTiles();
    return answer;
  }

  override onInputChanged(event: Event, extra: ChangeMarks = {}): void {
    if (extra.synthetic) return;
    // Each flag holds back a single change and is cleared with it, so the next one counts again.
    if (this._skipInputChange || this._isMouseDownMenu) {
      this._skipInputChange = false;
      this._isMouseDownMenu = false;
      return;
    }
    const text = this._input.value.trim();
    if (text === this.lastValue && !extra.reapply) {
      if (extra.onkeydown) this.trigger('combo:blur', this, event);
      return;
    }
    const record: Record<string, unknown> = { [this.valueField]: text, name: text };
    const change = new Event('change', { cancelable: true });
    // Listeners can cancel the change here, before the text, the recent fonts or the menu are
    // touched.
    this.trigger('changed:before', this, record, change);
    if (change.defaultPrevented) return;
    const font = this._selectedItem;
    // "ari" with Arial selected is applied as "Arial", even if the completion has not run yet.
    // Text that the selected name doesn't begin with is reported as a new font and not added to
    // the recent ones.
    if (font && this.getDisplayValue(font).toLowerCase().startsWith(text.toLowerCase())) {
      const name = this.getDisplayValue(font);
      record[this.valueField] = name;
      this.setRawValue(name);
      this.trigger('selected', this, font.toJSON(), event);
      this.addItemToRecent(font);
    } else {
      this.setRawValue(text);
      record['isNewFont'] = true;
      this.trigger('selected', this, record, event);
    }
    this.closeMenu();
    this.trigger('changed:after', this, record, event);
  }

  override itemClicked(event: MouseEvent): void {
    super.itemClicked(event);
    if (!this._selectedItem) return;
    this.addItemToRecent(this._selectedItem);
    // The clicked entry may have been a recent one, which a new one has replaced.
    this.setValue(this.getRawValue());
  }

  override onAfterShowMenu(event?: Event): void {
    if (this.recent < 1) {
      super.onAfterShowMenu(event);
      this.updateVisibleFontsTiles();
      return;
    }
    // The list opens on the recent fonts, and the focus stays where the name is typed.
    this.alignMenuPosition();
    if (event) this.list.scrollTop = 0;
    // On a phone, the keyboard would cover the list.
    if (event && !matchMedia('(pointer: coarse)').matches) this._input.select();
    this.scroller?.update();
    this._input.setAttribute('aria-expanded', 'true');
    this.trigger('show:after', this, event, { fromKeyDown: !event });
    this.updateVisibleFontsTiles();
  }

  /** Draws the names that are in view, and those next to them, in their own letters. */
  updateVisibleFontsTiles(): void {
    const { list } = this;
    const first = list.firstElementChild as HTMLElement | null;
    if (!first || !this.isMenuOpen()) return;
    const height = first.offsetHeight || 1;
    // Takes all entries to be as high as the first. With a height of 20, a scroll offset of 100
    // and a visible height of 200, this draws entries 4 to 16, while 5 to 14 are in view.
    const from = Math.max(Math.floor(list.scrollTop / height) - 1, 0);
    const to = Math.min(from + Math.floor(list.clientHeight / height) + 3, list.childElementCount);
    for (let index = from; index < to; index++) {
      const link = list.children[index]!.firstElementChild as HTMLElement;
      if (!link.style.fontFamily) link.style.fontFamily = familyOf(link.textContent ?? '');
    }
  }
}
