/*
 * Joins a text field to a list of entries from a store and keeps the two in step. A choice in the
 * list arrives through itemClicked, typed text through onInputChanged; both set _selectedItem and
 * lastValue, the text that Esc brings back. The list is filled by buildItems just before it opens
 * and again after the store has changed. Mouse openings come as events of the dropdown, while keys
 * use openMenu and run onAfterShowMenu themselves. Render must come before setValue or
 * selectRecord, which do nothing until then.
 */
import { isFocusLeft, listen, resolveElement, selectOnFirstPress, takesFocusBack } from '../../core/dom.ts';
import { closeDropdown } from '../../core/dropdown.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { Scroller, type ScrollerOptions } from '../../core/Scroller.ts';
import { Tooltip } from '../../core/Tooltip.ts';
import { getPosition } from '../../util/geometry.ts';
import { getId, setHintAttributes } from '../BaseView.ts';
import { type DropdownKeyEvent, prepareDropdowns } from '../dropdownKeys.ts';
import { consume, isLetterKey, Keys } from '../keys.ts';
import { keepBeside, standList } from '../lists/standList.ts';
import { DataViewStore, type ItemAttributes, type ItemRecord } from '../stores.ts';
import { Field, type FieldOptions } from './Field.ts';
import { TypeAhead } from './TypeAhead.ts';

export interface ComboBoxOptions extends FieldOptions {
  id?: string;
  cls?: string;
  style?: string;
  menuCls?: string;
  menuStyle?: string;
  hint?: string;
  placeHolder?: string;
  ariaLabel?: string;
  template?: (combo: ComboBox) => Markup;
  /** Makes all list items at once. */
  itemsTemplate?: (records: readonly ItemRecord[]) => Markup;
  itemTemplate?: (record: ItemRecord) => Markup;
  /** The field takes typed text. */
  editable?: boolean;
  store?: DataViewStore;
  data?: readonly Partial<ItemAttributes>[];
  displayField?: string;
  valueField?: string;
  /** Letters choose the entries that begin with them. */
  search?: boolean;
  searchFields?: readonly string[];
  scrollAlwaysVisible?: boolean;
  /** Without a chosen entry the focus goes to the first one. */
  focusWhenNoSelection?: boolean;
  /** The most pixels that the list grows back to when there is room again. */
  restoreMenuHeight?: boolean | number;
  menuAlignEl?: HTMLElement | null;
  takeFocusOnClose?: boolean;
  scroller?: Partial<ScrollerOptions>;
  tabindex?: number;
}

/** What the caller of a handler says about a change of the field. */
export interface ChangeMarks {
  /** The control itself has set the text. */
  synthetic?: boolean;
  /** The same text counts again. */
  reapply?: boolean;
  /** A key has ended the typing. */
  onkeydown?: boolean;
}

/**
 * A template from the options has to keep the parts that the class looks up: an input, a
 * .dropdown-menu and a .dropdown-toggle.
 */
function comboTemplate({ id, options, editable }: ComboBox): Markup {
  const { cls = '', style = '', menuCls = '', menuStyle = '', placeHolder = '', tabindex = 0 } = options;
  const readonly = editable ? '' : html` readonly`;
  return html`<div id="${id}" class="input-group combobox ${!editable && 'not-editable'} ${cls}" style="${style}">
    <input type="text" class="form-control" role="combobox" aria-haspopup="menu" aria-expanded="false" autocomplete="off" spellcheck="false" placeholder="${placeHolder}" tabindex="${tabindex}"${readonly}>
    <button type="button" class="btn dropdown-toggle" data-toggle="dropdown" tabindex="-1" aria-hidden="true"><i class="caret"></i></button>
    <ul class="dropdown-menu ${menuCls}" style="${menuStyle}" role="menu" tabindex="-1"></ul>
  </div>`;
}

/** A field with a list of entries to choose from; `editable` ones take other text too. */
export class ComboBox extends Field<ComboBoxOptions> {
  readonly id: string;
  readonly editable: boolean;
  store: DataViewStore;
  readonly displayField: string;
  readonly valueField: string;
  _input!: HTMLInputElement;
  /**
   * Undefined when no entry is chosen, as after typing a text that no entry shows.
   */
  _selectedItem: ItemRecord | undefined;
  /** The text that was committed last. */
  lastValue: string | null = null;
  /**
   * True from a press in the list until an entry is clicked or the list has closed.
   */
  _isMouseDownMenu = false;
  scroller: Scroller | null = null;
  protected list!: HTMLElement;
  /**
   * Set when an arrow key takes the focus from the field to the list. The browser then reports the
   * half-typed text as a change, which must not be committed.
   */
  protected _skipInputChange = false;
  protected readonly _search = new TypeAhead();
  /** The list is built when it first opens: a page holds many that nobody opens. */
  #areItemsMissing = true;
  #stopFollowing: (() => void) | undefined;

  constructor(options: ComboBoxOptions = {}) {
    super(options);
    this.id = options.id ?? getId();
    this.editable = options.editable ?? true;
    this.displayField = options.displayField ?? 'displayValue';
    this.valueField = options.valueField ?? 'value';
    this.store = options.store ?? new DataViewStore();
    // With both options given, the data are added to the given store, which other controls may
    // share.
    if (options.data) this.store.add(options.data);
    // A subclass has to call render itself, after its own fields are set.
    if (options.el && new.target === ComboBox) this.render();
  }

  render(parentEl?: HTMLElement | string): this {
    const parent = resolveElement(parentEl);
    if (parent) this.setElement(parent);
    if (this.rendered) return this;
    prepareDropdowns();
    const { options } = this;
    this.cmpEl = element((options.template ?? comboTemplate)(this));
    this.el.replaceChildren(this.cmpEl);
    this._input = this.cmpEl.querySelector('input')!;
    this.list = this.cmpEl.querySelector('.dropdown-menu')!;
    this.rendered = true;
    this.#areItemsMissing = true;
    setHintAttributes(this._input, options);
    const label = options.ariaLabel || options.hint;
    if (label) this._input.setAttribute('aria-label', label);
    if (options.hint) new Tooltip(this.cmpEl, { title: options.hint });
    this.bindElement();
    this.stopListening(this.store);
    this.listenTo(this.store, 'add remove reset sort', () => this.onResetItems());
    if (this.disabled) this.setDisabled(true);
    return this;
  }

  private bindElement(): void {
    const { cmpEl, _input, list } = this;
    cmpEl.addEventListener('dropdown:show', (event) => this.onBeforeShowMenu(event));
    cmpEl.addEventListener('dropdown:shown', (event) => this.onAfterShowMenu(event));
    cmpEl.addEventListener('dropdown:hidden', (event) =>
      this.onAfterHideMenu(
        event,
        Boolean((event as CustomEvent<{ isFromInputControl?: boolean }>).detail?.isFromInputControl),
      ),
    );
    cmpEl.addEventListener('dropdown:afterkeydown', (event) => {
      // Preventing the event tells onDropDownKeyDown that the key is answered, and it then
      // consumes the page's own event.
      if (this.onAfterKeydownMenu(event as unknown as DropdownKeyEvent) === false) event.preventDefault();
    });
    _input.addEventListener('keydown', (event) => this.onInputKeyDown(event));
    _input.addEventListener('change', (event) => this.onInputChanged(event));
    if (this.editable) selectOnFirstPress(_input);
    else
      _input.addEventListener('click', (event) => {
        // A read-only field opens its list from the text as well, by passing the click on to the
        // toggle.
        if (this.disabled) return;
        event.stopPropagation();
        this.getToggle().click();
      });
    list.addEventListener('pointerdown', () => (this._isMouseDownMenu = true));
    // A press on an entry leaves the focus in the field: its half-typed text must not count.
    listen(list, 'mousedown', 'li', (event: MouseEvent) => event.preventDefault());
    listen(list, 'click', 'li', (event: MouseEvent) => this.itemClicked(event));
  }

  protected getToggle(): HTMLElement {
    return this.cmpEl.querySelector<HTMLElement>('.dropdown-toggle')!;
  }

  getDisplayValue(record: ItemRecord): string {
    return String(record.get(this.displayField) ?? '');
  }

  private itemMarkup(record: ItemRecord): Markup {
    const { itemTemplate } = this.options;
    // A custom item must be an li whose id is the record's, because itemOf and itemClicked find
    // each other's side by it. It also needs a link inside, which takes the focus.
    if (itemTemplate) return itemTemplate(record);
    return html`<li id="${record.get('id')}" data-value="${record.get('value')}"><a tabindex="-1" role="menuitemcheckbox" aria-checked="false">${this.getDisplayValue(record)}</a></li>`;
  }

  /** The entries have changed. */
  onResetItems(): void {
    this.#areItemsMissing = true;
    // A closed list waits until it opens next; an open one is rebuilt at once.
    if (this.rendered && this.isMenuOpen()) this.buildItems();
  }

  protected buildItems(): void {
    // Cheap to call before every opening: the work is done once for each change of the entries.
    if (!this.#areItemsMissing) return;
    this.#areItemsMissing = false;
    const { itemsTemplate } = this.options;
    const { models } = this.store;
    const markup = itemsTemplate ? itemsTemplate(models) : html`${models.map((record) => this.itemMarkup(record))}`;
    this.list.innerHTML = markup.text;
    this.scroller?.destroy();
    this.scroller = this.makeScroller();
    // The new items carry no mark yet, so the chosen one is marked again.
    this.markSelected();
  }

  protected makeScroller(): Scroller {
    return new Scroller({
      minScrollbarLength: 40,
      alwaysVisibleY: Boolean(this.options.scrollAlwaysVisible),
      ...this.options.scroller,
      el: this.list,
    });
  }

  protected itemOf(record: ItemRecord): HTMLElement | null {
    // Escaped because an id may begin with a digit or hold signs that mean something in a
    // selector.
    return this.list.querySelector(`#${CSS.escape(record.get('id'))}`);
  }

  /** Marks the chosen entry's item, and no other. */
  protected markSelected(): void {
    for (const item of this.list.querySelectorAll('.selected')) {
      item.classList.remove('selected');
      item.firstElementChild?.setAttribute('aria-checked', 'false');
    }
    const item = this._selectedItem && this.itemOf(this._selectedItem);
    item?.classList.add('selected');
    item?.firstElementChild?.setAttribute('aria-checked', 'true');
  }

  isMenuOpen(): boolean {
    return this.cmpEl.classList.contains('open');
  }

  /** Without a delay the list opens at once: the next key is for it already. */
  openMenu(delay = 0, callback?: () => void): void {
    // With no entries nothing opens and the callback is not called.
    if (this.store.length === 0) return;
    this.buildItems();
    const open = (): void => {
      // Sets just the class, so the work that follows an opening is left to the callback; callers
      // here pass onAfterShowMenu.
      this.cmpEl.classList.add('open');
      callback?.();
    };
    if (delay) setTimeout(open, delay);
    else open();
  }

  closeMenu(): void {
    closeDropdown(this.cmpEl);
  }

  onBeforeShowMenu(event: Event): void {
    if (this.store.length === 0) event.preventDefault();
    else this.buildItems();
  }

  /** The list has opened; without an event, a key has opened it. */
  onAfterShowMenu(event?: Event): void {
    // Comes first, because the measures below depend on the size that the list gets here.
    this.alignMenuPosition();
    const { list } = this;
    const selected = list.querySelector<HTMLElement>('.selected');
    if (selected) {
      const height = selected.offsetHeight;
      // The item's top as seen in the visible part: negative when it is scrolled out above.
      const top = getPosition(selected).top - list.scrollTop;
      if (top < 0 || top + height > list.clientHeight) {
        // Brings the entry to the middle, rounded down to whole rows so that the first visible one
        // is not cut. With rows of 20 in a list of 200 and an entry at 400: 400 + (20 - 200) / 2 =
        // 310, which becomes 300, and the entry stands 100 below the top.
        const middle = list.scrollTop + top + (height - list.clientHeight) / 2;
        list.scrollTop = Math.floor(middle / height) * height;
      }
      this.focusItem(selected);
    } else if (this.options.focusWhenNoSelection !== false) {
      this.focusItem(list.querySelector('li'));
    }
    this.scroller?.update();
    this._input.setAttribute('aria-expanded', 'true');
    // Listeners can tell a key from the mouse by fromKeyDown, which is true when no event was
    // passed.
    this.trigger('show:after', this, event, { fromKeyDown: !event });
    this._search.reset();
  }

  protected focusItem(item: Element | null | undefined): void {
    item?.querySelector<HTMLElement>('a')?.focus({ preventScroll: true });
  }

  alignMenuPosition(): void {
    // Begins following once per opening. The callback runs this method again, and without the
    // check each run would add another follower. onAfterHideMenu ends it.
    this.#stopFollowing ??= keepBeside(this.cmpEl, () => this.alignMenuPosition(), this.list);
    const { restoreMenuHeight, menuAlignEl } = this.options;
    this.list.style.minWidth = `${this.cmpEl.offsetWidth}px`;
    standList(this.list, this.cmpEl, {
      maxHeight: typeof restoreMenuHeight === 'number' ? restoreMenuHeight : undefined,
      bounds: menuAlignEl,
    });
  }

  onAfterHideMenu(event?: Event, isFromInputControl = false): void {
    this.#stopFollowing?.();
    this.#stopFollowing = undefined;
    this.getToggle().blur();
    this._isMouseDownMenu = false;
    this._input.setAttribute('aria-expanded', 'false');
    this.trigger('hide:after', this, event, isFromInputControl);
    NotificationCenter.trigger('menu:hide', this, isFromInputControl);
    // An explicit takeFocusOnClose, even false, goes before what takesFocusBack finds.
    const { takeFocusOnClose = takesFocusBack(this.cmpEl, this.editable) } = this.options;
    if (!takeFocusOnClose || !isFocusLeft(this.cmpEl)) return;
    const { selectionStart, selectionEnd } = this._input;
    // In a read-only field a mere cursor goes to the start; a real selection is left alone.
    if (!this.editable && selectionStart === selectionEnd) this._input.setSelectionRange(0, 0);
    this.focus();
  }

  /** False when the key has been answered here. */
  onAfterKeydownMenu(event: DropdownKeyEvent): boolean {
    const { keyCode } = event;
    // Read before the click below, which may close the list: the answer depends on how things
    // stood when the key came.
    const isOpen = this.isMenuOpen();
    if (keyCode === Keys.DOWN && !this.editable && !isOpen) {
      this.openMenu(0, () => this.onAfterShowMenu());
      return false;
    }
    if (keyCode === Keys.RETURN && (this.editable || isOpen)) {
      // The focused link gets the click, which reaches itemClicked through its li. With an open
      // list the key counts as answered; with a closed one it goes on.
      event.origin.click();
      return !isOpen;
    }
    if (keyCode === Keys.ESC) {
      // Drops what was typed since the last commit.
      this._input.value = this.lastValue ?? '';
      this.closeMenu();
      return false;
    }
    if (this.options.search && isLetterKey(event)) this.selectCandidate(event.key);
    if (this.options.focusWhenNoSelection === false && (keyCode === Keys.UP || keyCode === Keys.DOWN)) {
      if (this.list.contains(document.activeElement)) return true;
      const items = this.list.querySelectorAll('li');
      // The first arrow enters the list from its near end: down at the first entry, up at the
      // last. Once the focus is inside, this step is skipped.
      this.focusItem(keyCode === Keys.DOWN ? items[0] : items[items.length - 1]);
    }
    return true;
  }

  /** Moves the focus to the entry that a typed letter chooses. */
  selectCandidate(letter: string): void {
    const items = [...this.list.querySelectorAll<HTMLElement>('li')];
    const { searchFields = [this.displayField] } = this.options;
    // Gives a place in the store that is used for the items too, so the list must show the records
    // in the store's order. A place of -1 finds no item, and the focus stays.
    const index = this._search.type(
      letter,
      this.store.length,
      () => items.findIndex((item) => item.contains(document.activeElement)),
      (place) => searchFields.map((field) => String(this.store.at(place)!.get(field) ?? '')),
    );
    const item = items[index];
    if (!item) return;
    const { list } = this;
    const top = getPosition(item).top - list.scrollTop;
    if (top < 0 || top + item.offsetHeight > list.clientHeight) {
      // Unlike the opening, this makes the found entry the first visible row.
      list.scrollTop = Math.floor((list.scrollTop + top) / item.offsetHeight) * item.offsetHeight;
    }
    this.focusItem(item);
  }

  onInputKeyDown(event: KeyboardEvent): void {
    const { keyCode } = event;
    if (keyCode === Keys.ESC) {
      // With a closed list Esc is not consumed and can still reach whatever surrounds the field.
      if (this.isMenuOpen()) consume(event);
      this._input.value = this.lastValue ?? '';
      this.closeMenu();
    } else if (keyCode === Keys.UP || keyCode === Keys.DOWN) {
      consume(event);
      this._skipInputChange = true;
      if (!this.isMenuOpen()) this.openMenu(0, () => this.onAfterShowMenu());
      // Needed when the list was open already, or when focusWhenNoSelection is false and opening
      // it moved no focus.
      if (!this.list.contains(document.activeElement))
        this.focusItem(this.list.querySelector('.selected') ?? this.list.firstElementChild);
    } else if (keyCode === Keys.RETURN && this._input.value === this.lastValue) {
      // The browser reports no change for an unchanged text, so Enter commits it again from here.
      this.onInputChanged(event, { reapply: true });
    } else {
      // Any other key means that typing goes on, so the next change counts again.
      this._skipInputChange = false;
      if (!this.editable && this.options.search && isLetterKey(event))
        this.openMenu(0, () => {
          // This order matters: onAfterShowMenu resets the search and focuses the chosen entry, so
          // a letter handled earlier would lose its effect.
          this.onAfterShowMenu();
          this.selectCandidate(event.key);
        });
    }
  }

  /** The typed text counts from now on. */
  onInputChanged(event: Event, extra: ChangeMarks = {}): void {
    if (extra.synthetic) return;
    if (this._skipInputChange) {
      this._skipInputChange = false;
      return;
    }
    const text = this._input.value;
    if (text !== this.lastValue || extra.reapply) {
      // Text without a matching entry is reported in the shape of a record: typing 12 gives {
      // value: '12' } with the default valueField.
      const typed: Partial<ItemAttributes> = { [this.valueField]: text };
      // Enter raises the change from a key event: its own default must not count as a listener's answer.
      const change = new Event('change', { cancelable: true });
      this.trigger('changed:before', this, typed, change);
      // A listener that prevents the change leaves lastValue as it was, so Esc can still bring the
      // old text back.
      if (change.defaultPrevented) return;
      // The field is read anew, since a listener of changed:before may have corrected the text.
      this._selectedItem = this.store.findWhere({ [this.displayField]: this._input.value });
      if (this._selectedItem) this.markSelected();
      this.trigger('changed:after', this, this._selectedItem?.toJSON() ?? typed, event);
      // Listeners may have put another text there, or the old one.
      if (this._input.value === text) this.lastValue = text;
    } else if (extra.onkeydown) {
      // A key ended the typing but the text is the committed one, so there is a notice instead of
      // a change.
      this.trigger('combo:blur', this, event);
    }
  }

  itemClicked(event: MouseEvent): void {
    const id = (event.target as Element).closest('li')?.id;
    const record = id ? this.store.get(id) : undefined;
    this._isMouseDownMenu = false;
    if (!record) return;
    this._selectedItem = record;
    // Also sets lastValue, so the chosen text does not count as typed when the field is left.
    this.setRawValue(this.getDisplayValue(record));
    this.markSelected();
    // Sent for clicks, and for Enter, which clicks; setValue and selectRecord change the choice
    // without it.
    this.trigger('selected', this, record.toJSON(), event);
    event.preventDefault();
  }

  setRawValue(text: string): void {
    // Before rendering the text is kept here alone, and getRawValue reads it from here.
    this.lastValue = text;
    if (this.rendered) this._input.value = text;
  }

  getRawValue(): string {
    return this.rendered ? this._input.value : (this.lastValue ?? '');
  }

  /** Chooses the entry with a value; without one the field shows the fallback, or the value itself. */
  setValue(value: unknown, defValue?: string): void {
    if (!this.rendered) return;
    this._selectedItem = this.store.findWhere({ [this.valueField]: value });
    this.markSelected();
    // For a value of 5 without an entry the field shows the fallback if there is one, else "5";
    // null and undefined show an empty text.
    this.setRawValue(this._selectedItem ? this.getDisplayValue(this._selectedItem) : (defValue ?? String(value ?? '')));
  }

  /** The chosen entry's value; of an editable field without one, the text. */
  getValue(): unknown {
    if (this._selectedItem) return this._selectedItem.get(this.valueField);
    // A read-only field has no value of its own, so null means that nothing is chosen.
    return this.editable ? this.getRawValue() : null;
  }

  getSelectedRecord(): ItemRecord | null {
    return this._selectedItem ?? null;
  }

  selectRecord(record: ItemRecord | null | undefined): void {
    if (!this.rendered || !record) return;
    this._selectedItem = record;
    this.markSelected();
    this.setRawValue(this.getDisplayValue(record));
  }

  setDefaultSelection(): void {
    const text = this.rendered && this._input.value;
    if (!text) return;
    // Goes by the text in the field, for example to find the entry again after setData has dropped
    // the choice.
    this._selectedItem = this.store.findWhere({ [this.displayField]: text });
    if (this._selectedItem) this.markSelected();
  }

  /** Replaces the entries. */
  setData(records: readonly Partial<ItemAttributes>[]): void {
    // Cleared before the reset, because an open list is rebuilt on it and would look for the old
    // choice. The text in the field stays.
    this._selectedItem = undefined;
    this.store.reset(records);
  }

  focus(): void {
    this._input?.focus({ preventScroll: true });
  }

  protected showDisabled(): void {
    this._input.disabled = this.disabled;
    this.getToggle().toggleAttribute('disabled', this.disabled);
    // A list left open could still be used to change a disabled field.
    if (this.disabled) this.closeMenu();
  }
}
