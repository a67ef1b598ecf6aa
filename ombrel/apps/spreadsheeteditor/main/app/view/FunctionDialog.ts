/*
 * Leads through two steps in one window: a list in which a function is searched for, then fields
 * for its arguments. #list and #mark keep #chosen in step with the search, and #goOn moves on to
 * #ask or writes the formula. Typing and selecting cells both end in #read, which collects #args
 * from the fields, adds a field where there is room for one more, and has the values worked out.
 * As #ask writes the fields anew, they are found again by their place and not by their element.
 */
import type { FunctionPlace } from '#pravik/cell/view/CellEditor.ts';
import { argumentsUpTo, type FunctionHelp } from '#pravik/cell/view/formulaHelp/functionHelp.ts';
import { ComboBox } from '../../../../common/main/lib/component/fields/ComboBox.ts';
import { InputField } from '../../../../common/main/lib/component/fields/InputField.ts';
import { Window } from '../../../../common/main/lib/component/Window.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { NotificationCenter } from '../../../../common/main/lib/core/NotificationCenter.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import type { Api } from '../engine.ts';

const t = texts('SSE.Views.FunctionDialog', {
  textTitle: 'Insert function',
  textSearch: 'Search for a function',
  textGroup: 'Group',
  textAll: 'All functions',
  textNone: 'No function has this in its name or its description.',
  textArgument: 'Type a value, or select cells in the sheet.',
  textResult: 'Result',
  textBack: 'Other function',
  math: 'Mathematics',
  statistics: 'Statistics',
  money: 'Money',
  text: 'Text',
  dates: 'Date and time',
  lookup: 'Lookup and ranges',
  logic: 'Logic',
  information: 'Information',
  engineering: 'Engineering',
  databases: 'Databases',
  custom: 'Of this workbook',
});

/**
 * Each name is also a key of the texts above and is compared with the group of a function, so all
 * three have to agree.
 */
const groups = [
  ...(['math', 'statistics', 'money', 'text', 'dates', 'lookup', 'logic', 'information', 'engineering'] as const),
  ...(['databases', 'custom'] as const),
] as const;

const isTouch = (): boolean => matchMedia('(pointer: coarse)').matches;

/** Finds a function for a formula, and asks for its arguments. Cells that are selected meanwhile become one. */
export class FunctionDialog extends Window {
  readonly #search: InputField;
  readonly #group: ComboBox;
  #chosen: FunctionHelp | null = null;
  /**
   * #read cuts empty ones at the end and keeps those between others.
   */
  #args: string[] = [];
  /** The field that gets the cells which are selected. */
  #field: HTMLInputElement | null = null;
  /**
   * The selection as last seen, so that a callback without a new one changes nothing.
   */
  #selected: string;
  #isDone = false;
  /**
   * Kept in a field so that the same function is registered and unregistered.
   */
  readonly #onSelection = (): void => this.#takeSelection();

  constructor(
    private readonly api: Api,
    private readonly place: FunctionPlace,
    private readonly functions: readonly FunctionHelp[],
  ) {
    // Not modal, since cells have to be selected in the sheet while the window is open.
    super({
      title: t.textTitle,
      width: 360,
      modal: false,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="function-dialog">
        <div class="function-search"><span class="search-slot"></span><span class="group-slot"></span></div>
        <div class="function-list scroller" role="listbox" tabindex="0" aria-label="${t.textTitle}"></div>
        <div class="function-arguments" hidden></div>
      </div>`,
      handler: (result) => result === 'ok' && this.#goOn(),
    });
    this.render();
    this.#search = new InputField({
      el: this.getChild('.search-slot'),
      ariaLabel: t.textSearch,
      placeHolder: t.textSearch,
    });
    const data = [
      { value: '', displayValue: t.textAll },
      ...groups
        .filter((value) => functions.some(({ group }) => group === value))
        .map((value) => ({ value, displayValue: t[value] })),
    ];
    const el = this.getChild('.group-slot');
    this.#group = new ComboBox({ el, ariaLabel: t.textGroup, editable: false, takeFocusOnClose: true, data });
    this.#group.setValue('');
    this.#search._input.addEventListener('input', () => this.#list());
    this.#search._input.addEventListener('keydown', (event) => this.#onListKey(event));
    this.#group.on('selected', () => this.#list());
    const list = this.getChild('.function-list')!;
    list.addEventListener('keydown', (event) => this.#onListKey(event));
    list.addEventListener('click', ({ target }) => {
      const name = (target as Element).closest<HTMLElement>('[data-name]')?.dataset.name;
      // A click beside the lines finds no name and takes the choice away.
      this.#mark(this.functions.find((one) => one.name === name) ?? null);
    });
    // The clicks before it have already chosen the function. This does not come through the
    // handler of the buttons, so it closes the window itself when #goOn is done.
    list.addEventListener('dblclick', () => {
      if (!this.#goOn()) this.close();
    });
    this.getChild('.function-arguments')!.addEventListener('input', ({ target }) => {
      this.#field = target as HTMLInputElement;
      this.#read();
    });
    this.getChild('.function-arguments')!.addEventListener('focusin', ({ target }) => {
      // The button for going back is no field, so the last field is kept when it gets the focus.
      if (target instanceof HTMLInputElement) this.#field = target;
    });
    this.getChild('.function-arguments')!.addEventListener('click', ({ target }) => {
      if ((target as Element).closest('.function-back')) this.#showList();
    });
    // Taken before the callback is registered, so what is selected at the start does not count as
    // new.
    this.#selected = this.#selection;
    api.kwe_registerCallback('kwe_onSelectionChanged', this.#onSelection);
    this.on('close', () => {
      api.kwe_unregisterCallback('kwe_onSelectionChanged', this.#onSelection);
      if (!this.#isDone) api.kwe_leaveFunction(place);
      NotificationCenter.trigger('edit:complete', this);
    });
    // Has to come before a written function is marked, since it marks the first of the list.
    this.#list();
    const written = functions.find(({ name }) => name === place.call?.name);
    // A call that is already in the formula goes straight to its arguments, filled in.
    if (written) {
      this.#args = [...place.call!.args];
      this.#mark(written);
      this.#ask();
    }
  }

  override show(x?: number, y?: number): this {
    super.show(x, y);
    // On a phone the keyboard would hide half of the list.
    if (!isTouch()) {
      if (this.#isAsking) this.#focus(0);
      else this.#search._input.focus({ preventScroll: true });
    }
    return this;
  }

  // The functions

  get #found(): readonly FunctionHelp[] {
    const wanted = this.#search._input.value.trim().toLowerCase();
    const group = this.#group.getValue();
    const inGroup = this.functions.filter((one) => !group || one.group === group);
    // Names that begin with the text come first: "sum" puts SUMIF before DSUM, which has it
    // further inside. With nothing typed, every name passes here and the others are empty.
    const byName = inGroup.filter(({ name }) => name.toLowerCase().startsWith(wanted));
    const others = inGroup.filter(
      (one) => !byName.includes(one) && `${one.name} ${one.text}`.toLowerCase().includes(wanted),
    );
    return [...byName, ...others];
  }

  #list(): void {
    const lines = this.#found.map(
      ({ name, text }) => html`<div role="option" data-name="${name}"><b>${name}</b><small>${text}</small></div>`,
    );
    const list = this.getChild('.function-list')!;
    list.innerHTML = html`${lines.length ? lines : html`<p>${t.textNone}</p>`}`.text;
    list.scrollTop = 0;
    this.#mark(this.#found[0] ?? null);
  }

  #mark(chosen: FunctionHelp | null): void {
    this.#chosen = chosen;
    for (const item of this.getChild('.function-list')!.querySelectorAll<HTMLElement>('[data-name]')) {
      const isChosen = item.dataset.name === chosen?.name;
      item.setAttribute('aria-selected', String(isChosen));
      if (isChosen) item.scrollIntoView({ block: 'nearest' });
    }
  }

  #onListKey(event: KeyboardEvent): void {
    // Gives 1 for Down, -1 for Up and 0 for other keys, which keep their effect in the search
    // field.
    const step = Number(event.key === 'ArrowDown') - Number(event.key === 'ArrowUp');
    if (!step) return;
    event.preventDefault();
    const found = this.#found;
    // Beyond either end there is no entry, and the choice stays. With nothing chosen the place is
    // -1, so Down takes the first.
    const next = found[found.findIndex(({ name }) => name === this.#chosen?.name) + step];
    if (next) this.#mark(next);
  }

  /**
   * Forgets the arguments but not the function, which stays marked in the list.
   */
  #showList(): void {
    this.#args = [];
    this.#field = null;
    this.#show(false);
  }

  #show(isAsking: boolean): void {
    this.getChild('.function-search')!.hidden = isAsking;
    this.getChild('.function-list')!.hidden = isAsking;
    this.getChild('.function-arguments')!.hidden = !isAsking;
    // The constructor can come here through #ask before the window is shown.
    if (this.isVisible()) this._setVisible();
  }

  // Its arguments

  get #isAsking(): boolean {
    return !this.getChild('.function-arguments')!.hidden;
  }

  #ask(): void {
    const chosen = this.#chosen!;
    const names = argumentsUpTo(chosen, this.#args.length).filter((name) => name !== '…');
    const fields = names.map((name, index) => {
      // A name such as [width] is shown without its brackets and gets the class for optional ones.
      const isOptional = name.startsWith('[');
      return html`<label><span class="${isOptional ? 'optional' : ''}">${name.replaceAll(/[[\]]/g, '')}</span>
        <input class="form-control" autocomplete="off" autocapitalize="off" spellcheck="false" data-place="${index}" value="${this.#args[index] ?? ''}">
        <output></output></label>`;
    });
    const signature = `${chosen.name}(${chosen.args.join(', ')})`;
    this.getChild('.function-arguments')!.innerHTML = html`<div><b>${signature}</b><br>${chosen.text}</div>
      <div class="function-fields scroller">${fields}</div>
      <small>${t.textArgument}</small>
      <div class="function-result">${t.textResult}: <b></b></div>
      <button type="button" class="function-back">‹ ${t.textBack}</button>`.text;
    this.#show(true);
    this.#showValues();
  }

  get #inputs(): HTMLInputElement[] {
    return [...this.getChild('.function-arguments')!.querySelectorAll('input')];
  }

  #read(): void {
    this.#args = this.#inputs.map(({ value }) => value);
    // Stops at the first value from the end: 1, empty, 3, empty becomes 1, empty, 3, so that 3
    // keeps its place.
    while (this.#args.at(-1) === '') this.#args.pop();
    const place = this.#field?.dataset.place;
    // The last of the arguments that can be repeated has got a value: there is room for one more.
    const more = argumentsUpTo(this.#chosen!, this.#args.length).filter((name) => name !== '…');
    // Fields are added here but not taken away: one that is cleared stays.
    if (more.length > this.#inputs.length) {
      this.#ask();
      // #ask has replaced the field in which somebody types, so the new one at its place gets the
      // focus.
      this.#focus(Number(place));
    } else this.#showValues();
  }

  #focus(place: number): void {
    const field = this.#inputs[place];
    if (!field) return;
    this.#field = field;
    field.focus({ preventScroll: true });
    field.setSelectionRange(field.value.length, field.value.length);
  }

  get #call(): string {
    return this.api.kwe_writeFunction(this.#chosen!.name, this.#args, this.place);
  }

  #showValues(): void {
    const { api, place } = this;
    for (const input of this.#inputs) {
      const value = input.value.trim() ? api.kwe_workOut(api.kwe_writeArgument(input.value, place), place) : '';
      // Relies on the markup of #ask, where the output follows its input directly.
      input.nextElementSibling!.textContent = value && `= ${value}`;
    }
    this.getChild('.function-result b')!.textContent = api.kwe_workOut(this.#call, place);
  }

  // Cells that are selected

  get #selection(): string {
    return this.api.kwe_nameSelection(this.place);
  }

  #takeSelection(): void {
    const selected = this.#selection;
    if (selected === this.#selected) return;
    // Noted even when no field takes it, so cells selected while the list is shown do not fill a
    // field later.
    this.#selected = selected;
    const field = this.#field;
    if (!field || !this.#isAsking) return;
    // Replaces all that the field had. A value set by code fires no input event, so #read is
    // called here.
    field.value = selected;
    this.#read();
    // #read may have replaced the field, but the old element still tells its place.
    this.#focus(Number(field.dataset.place));
  }

  /** Answers whether the dialog stays. */
  #goOn(): boolean {
    if (!this.#chosen) return true;
    // From the list, OK first asks for the arguments; a function without any is written at once.
    if (!this.#isAsking && this.#chosen.args.length > 0) {
      this.#ask();
      if (!isTouch()) this.#focus(0);
      return true;
    }
    // Set before the window closes, as the close listener reads it to know whether the function
    // was left.
    this.#isDone = true;
    this.api.kwe_insertFunction(this.#call, this.place);
    return false;
  }
}
