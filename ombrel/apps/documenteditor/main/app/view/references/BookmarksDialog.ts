/*
 * Lists the bookmarks of a document and lets the user add, visit or delete one. The name field
 * serves for adding, and the selected row for the other two; selecting a row also copies its name
 * into the field. Adding and going to a bookmark close the dialog, while deleting reads the list
 * anew and leaves it open.
 */
import { Button } from '../../../../../common/main/lib/component/Button.ts';
import { InputField } from '../../../../../common/main/lib/component/fields/InputField.ts';
import { ListView } from '../../../../../common/main/lib/component/lists/ListView.ts';
import { DataViewStore, type ItemRecord } from '../../../../../common/main/lib/component/stores.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { referencesTexts as t } from './texts.ts';

const longestName = 40;
/**
 * A name starts with a letter and goes on with letters, combining marks, digits or underscores, in
 * any script: 'Part_2' passes, '2nd' and 'my place' don't. The u flag is needed for the \p
 * classes.
 */
const goodName = /^\p{L}[\p{L}\p{M}\p{N}_]*$/u;

/** The bookmarks of the document: names are given to places, and lead to them. */
export class BookmarksDialog extends FieldsDialog {
  readonly #api: TextEditorApi;
  readonly #name: InputField;
  readonly #list: ListView;
  readonly #goTo: Button;
  readonly #delete: Button;

  constructor(api: TextEditorApi) {
    super({
      title: t.textBookmarks,
      contentWidth: 320,
      buttons: ['close'],
      pages: [
        {
          id: 'id-dlg-bookmarks',
          caption: t.textBookmarks,
          content: html`${fieldRow(t.textBookmarkName, 'bookmark-name')}<div class="bookmark-list"></div>
            <div class="bookmark-buttons reference-buttons"></div>`,
        },
      ],
    });
    this.#api = api;
    this.#name = new InputField({
      el: this.place('bookmark-name'),
      ariaLabel: t.textBookmarkName,
      maxLength: longestName,
      allowBlank: false,
      // Gives true or the message to show, which is why #add compares with true: a message would
      // count as true as well.
      validation: (value: string) => goodName.test(value) || t.txtBadName,
    });
    this.#list = new ListView({
      el: this.place('bookmark-list'),
      ariaLabel: t.textBookmarks,
      emptyText: t.textNoBookmarks,
      store: new DataViewStore(),
      itemTemplate: ({ text }) => html`<span>${text}</span>`,
    });
    // The field is only filled here. Going and deleting use the selected row, so editing the name
    // afterwards doesn't change what they act on.
    this.#list.on('item:select', (_list: ListView, _view: unknown, record: ItemRecord) => {
      this.#name.setValue(String(record.get('text')));
      this.#update();
    });
    const button = (caption: string, onClick: () => void): Button => {
      const made = new Button({
        parentEl: this.place('bookmark-buttons'),
        cls: 'btn-text-default',
        caption,
        canFocused: true,
      });
      made.on('click', onClick);
      return made;
    };
    button(t.textAdd, () => this.#add());
    this.#goTo = button(t.textGoTo, () => {
      api.kwe_GoToBookmark(this.#chosen);
      this.close();
    });
    this.#delete = button(t.textDelete, () => {
      api.kwe_RemoveBookmark(this.#chosen);
      this.#fill();
    });
    this.#fill();
  }

  /**
   * An empty string stands for no selection, and #update disables both buttons for it.
   */
  get #chosen(): string {
    return String(this.#list.getSelectedRec()?.get('text') ?? '');
  }

  #add(): void {
    // A bad or empty name leaves the dialog open, with nothing added.
    if (this.#name.checkValidate() !== true) return;
    this.#api.kwe_AddBookmark(String(this.#name.getValue()));
    this.close();
  }

  #fill(): void {
    this.#list.store.reset(this.#api.kwe_getReferenceTargets('bookmark').map(({ text }) => ({ text })));
    // The rows were just replaced, so the buttons must be matched to the selection again.
    this.#update();
  }

  #update(): void {
    const isChosen = this.#list.getSelectedRec() !== null && this.#chosen !== '';
    this.#goTo.setDisabled(!isChosen);
    this.#delete.setDisabled(!isChosen);
  }
}
