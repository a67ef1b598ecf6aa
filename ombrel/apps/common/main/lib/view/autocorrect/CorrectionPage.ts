/*
 * Shows a CorrectionList with input fields above it and buttons below, and turns clicks into calls
 * of put, toggle and reset. The same fields serve for searching and for editing: typing selects an
 * entry that matches exactly, and selecting an entry fills the fields. The buttons follow from
 * three things, namely the selected entry, the typed word and the typed replacement, and
 * updateControls works them out anew after each step. After a change, the list is filled again
 * from the CorrectionList, which stays the only source of the entries.
 */
import { Button } from '../../component/Button.ts';
import type { FocusStop } from '../../component/FocusManager.ts';
import { InputField } from '../../component/fields/InputField.ts';
import { ListView } from '../../component/lists/ListView.ts';
import { warning } from '../../component/messageBoxes.ts';
import { DataViewStore, type ItemRecord } from '../../component/stores.ts';
import { html } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';
import type { Correction, CorrectionList } from './CorrectionList.ts';

const t = texts('Common.Views.AutoCorrectDialog.Page', {
  textAdd: 'Add',
  textReplace: 'Replace',
  textReset: 'As it was',
  textDelete: 'Delete',
  textRestore: 'Restore',
  textResetAll: 'Restore all',
  textReplaceWhat: 'Replace',
  textBy: 'With',
  textWord: 'Word',
});

/**
 * Without wordOf the text is used as typed, without refusal any word that is not empty can be
 * added, and without resetQuestion all is restored at once.
 */
export interface CorrectionPageOptions {
  el: HTMLElement;
  ariaLabel: string;
  /** Entries are pairs: a text, and what replaces it. */
  hasPairs?: boolean;
  /** What is looked for and added when a text is typed. */
  wordOf?(typed: string): string;
  /** Null for a word that can be added, or why it can't. */
  refusal?(word: string): string | null;
  /** Asked before all is restored. */
  resetQuestion?: string;
  onChange?(): void;
}

/** A list of corrections: it is searched while somebody types, and changed by the buttons under it. */
export class CorrectionPage {
  readonly input: InputField;
  /**
   * Null for a list of plain words; the methods below use that to tell the two kinds of list
   * apart.
   */
  readonly inputBy: InputField | null;
  readonly list: ListView;
  private readonly btnReset: Button;
  private readonly btnEdit: Button;
  private readonly btnDelete: Button;
  /**
   * Null until show is called; until then the page is empty and its actions change nothing.
   */
  private corrections: CorrectionList | null = null;

  constructor(private readonly options: CorrectionPageOptions) {
    const { el, ariaLabel, hasPairs } = options;
    el.classList.add('correction-page');
    el.innerHTML = html`<div class="correction-fields ${hasPairs && 'pairs'}"><span class="text"></span>${
      hasPairs && html`<span class="by"></span>`
    }</div><div class="correction-list"></div><div class="correction-buttons"></div>`.text;
    const find = (selector: string): HTMLElement => el.querySelector<HTMLElement>(selector)!;
    const field = (slot: string, label: string): InputField =>
      new InputField({ el: find(slot), ariaLabel: label, placeHolder: label, allowBlank: true, maxLength: 31 });
    this.input = field('.text', hasPairs ? t.textReplaceWhat : t.textWord);
    this.inputBy = hasPairs ? field('.by', t.textBy) : null;
    // The input event of the element comes with each keystroke, so search and buttons keep up with
    // the typing.
    this.input._input.addEventListener('input', () => this.onTyped());
    this.inputBy?._input.addEventListener('input', () => this.updateControls());
    this.list = new ListView({
      el: find('.correction-list'),
      ariaLabel,
      store: new DataViewStore(),
      itemTemplate: ({ text, by, isDisabled }) =>
        html`<span class="correction ${isDisabled && 'disabled-entry'}"><span>${text}</span>${
          hasPairs && html`<span>${by}</span>`
        }</span>`,
    });
    this.list.on('item:select', (_list: ListView, _view: unknown, record: ItemRecord) => this.onSelected(record));
    const button = (caption: string, onClick: () => void): Button => {
      const made = new Button({
        parentEl: find('.correction-buttons'),
        cls: 'btn-text-default',
        caption,
        canFocused: true,
      });
      made.on('click', onClick);
      return made;
    };
    this.btnReset = button(t.textResetAll, () => this.resetAll());
    this.btnEdit = button(t.textAdd, () => this.edit());
    this.btnDelete = button(t.textDelete, () => this.toggle());
  }

  get stops(): FocusStop[] {
    const { input, inputBy, list, btnReset, btnEdit, btnDelete } = this;
    return [input, ...(inputBy ? [inputBy] : []), list, btnReset, btnEdit, btnDelete];
  }

  /** Shows another list. */
  show(corrections: CorrectionList): void {
    this.corrections = corrections;
    this.input.setValue('');
    this.inputBy?.setValue('');
    this.fill();
  }

  /**
   * Replaces all records and drops the selection, so callers that want an entry selected have to
   * select it afterwards.
   */
  private fill(): void {
    const entries = this.corrections?.entries ?? [];
    this.list.store.reset(entries.map((entry) => ({ ...entry })));
    this.select(undefined);
  }

  private find(test: (text: string) => boolean): ItemRecord | undefined {
    return this.list.store.find((record) => test(String(record.get('text'))));
  }

  /**
   * A text that is not in the list, like undefined, just clears the selection. The buttons are
   * updated in either case.
   */
  private select(text: string | undefined): void {
    const record = text === undefined ? undefined : this.find((known) => known === text);
    this.list.deselectAll(true);
    if (record) {
      this.list.selectRecord(record, true);
      this.reveal(record);
    }
    this.updateControls();
  }

  /**
   * Matches record and element by position, so the items must be drawn in the order of the store.
   * With 'nearest', nothing moves if the item is already in view.
   */
  private reveal(record: ItemRecord): void {
    const index = this.list.store.indexOf(record as never);
    this.options.el.querySelectorAll('.correction-list .item')[index]?.scrollIntoView({ block: 'nearest' });
  }

  /**
   * Looks the entry up in the CorrectionList by its text, so its replacement and state are current
   * and not those of the record. Without a selection, no entry matches.
   */
  private get selected(): Correction | undefined {
    const text = this.list.getSelectedRec()?.get('text');
    return this.corrections?.entries.find((entry) => entry.text === text);
  }

  private get word(): string {
    const typed = this.input._input.value;
    return this.options.wordOf?.(typed) ?? typed;
  }

  /** The first entry that begins like this comes into view; only the same one is selected. */
  private onTyped(): void {
    const { word } = this;
    // The case of letters counts here, though the list is sorted without it. An exact match stands
    // before longer texts with the same start, "al" before "alpha", so looking at the first hit is
    // enough.
    const found = word ? this.find((text) => text.startsWith(word)) : undefined;
    this.select(found?.get('text') === word ? word : undefined);
    if (found) this.reveal(found);
  }

  /**
   * Afterwards the replacement field equals that of the entry, so a changed default at once offers
   * to go back to what it was.
   */
  private onSelected(record: ItemRecord): void {
    this.input.setValue(String(record.get('text')));
    this.inputBy?.setValue(String(record.get('by')));
    this.updateControls();
  }

  private updateControls(): void {
    const { selected: entry, word, inputBy } = this;
    const by = inputBy?._input.value ?? '';
    // True only for a default that was given another replacement; an entry of the person's own has
    // no default to differ from.
    const isChanged = entry?.defaultBy !== undefined && entry.defaultBy !== entry.by;
    this.btnDelete.setCaption(entry?.isDisabled ? t.textRestore : t.textDelete);
    this.btnDelete.setDisabled(!entry);
    const isComplete = word !== '' && (!inputBy || by !== '');
    // A known word in a list without pairs offers nothing to edit, nor does a disabled entry,
    // which has to be restored first. A changed default counts as news even if its replacement is
    // left as it is, because the button then resets it.
    const hasNews = !entry || (inputBy !== null && !entry.isDisabled && (by !== entry.by || isChanged));
    // Take a default "b" that was changed to "c": with "c" in the field the button resets, with
    // "d" it replaces.
    this.btnEdit.setCaption(
      !entry || !inputBy ? t.textAdd : isChanged && by === entry.by ? t.textReset : t.textReplace,
    );
    this.btnEdit.setDisabled(!isComplete || !hasNews);
  }

  private edit(): void {
    const { selected: entry, word, corrections, inputBy } = this;
    // Only new words are checked; one that is in the list already may get another replacement
    // without it.
    const refusal = entry ? null : (this.options.refusal?.(word) ?? null);
    if (refusal) {
      warning({ msg: refusal, maxwidth: 500 });
      return;
    }
    const typed = inputBy?._input.value ?? '';
    // Mirrors the caption of the button: for a default "b" changed to "c", a typed "c" puts "b"
    // back, while a typed "d" is put as it is.
    const isReset = entry?.defaultBy !== undefined && entry.by === typed;
    const by = isReset ? entry.defaultBy! : typed;
    corrections?.put(word, by);
    // The field has to show the new replacement before changed runs, since the buttons are worked
    // out from it.
    inputBy?.setValue(by);
    this.changed(word);
  }

  private toggle(): void {
    const { selected: entry, corrections } = this;
    if (!entry) return;
    corrections?.toggle(entry);
    // A default stays in the list and stays selected, so the same button now undoes the step. An
    // entry of the person's own is gone, but its text is still in the fields and can be added
    // again.
    this.changed(entry.defaultBy === undefined ? undefined : entry.text);
  }

  private resetAll(): void {
    // The fields are emptied before changed runs, so that the buttons don't go by the old text.
    const reset = (): void => {
      this.corrections?.reset();
      this.input.setValue('');
      this.inputBy?.setValue('');
      this.changed();
    };
    const { resetQuestion } = this.options;
    if (!resetQuestion) {
      reset();
      return;
    }
    warning({
      msg: resetQuestion,
      maxwidth: 500,
      buttons: ['yes', 'no'],
      primary: 'yes',
      // Any answer but yes leaves the list as it is.
      callback: (result) => result === 'yes' && reset(),
    });
  }

  /**
   * Filling replaces the items, so the scroll position is noted before and set again after it. The
   * selection comes last, because it may scroll a little further to bring its entry into view.
   */
  private changed(selected?: string): void {
    this.options.onChange?.();
    const { scrollTop } = this.scrolled;
    this.fill();
    this.scrolled.scrollTop = scrollTop;
    this.select(selected);
  }

  /**
   * The part that scrolls is the inner element if the list has one, or else the list itself. It is
   * looked up at each use.
   */
  private get scrolled(): Element {
    const { el } = this.list;
    return el.querySelector('.inner') ?? el;
  }
}
