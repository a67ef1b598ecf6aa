/*
 * Inserts the date or time in one of the forms that the editor offers for a language. Changing the
 * language refills the list and selects its first form. On confirmation the chosen form goes to
 * the editor with the language and the choice of whether it is kept up to date.
 */
import { ListView } from '../../../../../common/main/lib/component/lists/ListView.ts';
import { DataViewStore } from '../../../../../common/main/lib/component/stores.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { LanguageInfo } from '../../../../../common/main/lib/util/LanguageInfo.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { referencesTexts as t } from './texts.ts';

/** The date or the time, in the forms of a language: as it is now, or always the present one. */
export class DateTimeDialog extends FieldsDialog {
  readonly #api: TextEditorApi;
  readonly #list: ListView;
  #language: number;
  #isUpdated = false;

  constructor(api: TextEditorApi) {
    super({
      title: t.textDateTitle,
      contentWidth: 320,
      pages: [
        {
          id: 'id-dlg-date-time',
          caption: t.textDateTitle,
          content: html`${fieldRow(t.textLanguage, 'date-language')}<div class="reference-targets date-forms"></div>
            <div class="date-update"></div>`,
        },
      ],
      handler: (result) => {
        if (result === 'ok') this.#insert();
      },
    });
    this.#api = api;
    const known = LanguageInfo.getTextLanguages().map(
      ({ value, displayValue }): Choice<number> => [value, displayValue],
    );
    const ofText = api.get_TextProps()?.get_TextPr().get_Lang();
    // The language of the text is taken only if the field can show it; otherwise the locale of the
    // editor is used. The check also covers missing text properties, since undefined matches no
    // code.
    this.#language = known.some(([code]) => code === ofText) ? ofText! : api.kwe_getLocale();
    this.choiceField('date-language', t.textLanguage, known, this.#language, (language: number) => {
      this.#language = language;
      this.#fill();
    });
    this.#list = new ListView({
      el: this.place('date-forms'),
      ariaLabel: t.textForm,
      store: new DataViewStore(),
      itemTemplate: ({ text }) => html`<span>${text}</span>`,
    });
    this.checkField('date-update', t.strUpdate, false, (isOn) => {
      this.#isUpdated = isOn;
    });
    // Comes after the list is made, because #fill writes to its store and selects in it.
    this.#fill();
  }

  #fill(): void {
    this.#list.store.reset(this.#api.kwe_getDateTimeForms(this.#language));
    // Preselects a form, so the dialog can be confirmed at once; #insert does nothing without a
    // selected row.
    this.#list.selectByIndex(0);
  }

  #insert(): void {
    const form = this.#list.getSelectedRec();
    if (!form) return;
    // The form brings both its format and its finished text, so the text handed over is the one
    // that stood in the list.
    this.#api.kwe_AddDateTime({
      get_Lang: () => this.#language,
      get_Update: () => this.#isUpdated,
      get_Format: () => String(form.get('format')),
      get_String: () => String(form.get('text')),
    });
  }
}
