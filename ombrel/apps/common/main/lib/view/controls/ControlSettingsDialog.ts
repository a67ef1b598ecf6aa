/*
 * Lets people change the settings of a content control, with fields that depend on its kind. Check
 * boxes and lists write into `settings` as soon as they change, while text fields are read when
 * the dialog ends with "ok". The whole record is then applied through the API in one go. A
 * subclass can add pages through `formPages` and read them in `readForm`.
 */
import { c_oKweSdtLockType as Lock } from '#pravik/common/base/codes/binary/documentControls.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { CContentControlPr } from '#pravik/word/controls/CContentControlPr.ts';
import type { CSdtComboBoxPr, CSdtDatePickerPr } from '#pravik/word/controls/sdtRecords.ts';
import { html, type Markup } from '../../core/markup.ts';
import { LanguageInfo } from '../../util/LanguageInfo.ts';
import { type Choice, type DialogPage, FieldsDialog, fieldRow } from '../FieldsDialog.ts';
import { controlTexts as t } from './texts.ts';

/**
 * The name becomes a class of the input, by which `textOf` finds the field again.
 */
export const textRow = (caption: string, name: string, value: string): Markup =>
  html`<label class="setting"><span>${caption}</span><input type="text" class="form-control ${name}" value="${value}" spellcheck="false"></label>`;

/** What is locked: the control, so that it stays, and what it holds. */
const locks: readonly (readonly [lock: number, isKept: boolean, isFixed: boolean])[] = [
  [Lock.Unlocked, false, false],
  [Lock.SdtLocked, true, false],
  [Lock.ContentLocked, false, true],
  [Lock.SdtContentLocked, true, true],
];

/** An item for each line. One whose text is left as it was stays what it is. */
function writeItems(choices: CSdtComboBoxPr, lines: string): void {
  // A copy is needed because `Clear` empties the list. With items A, B and C, the lines "C, A,
  // New" give C and A with their old values, then New with its text as its value, and B is gone.
  const before = [...choices.ListItems];
  choices.Clear();
  for (const text of lines.split('\n').map((line) => line.trim())) {
    // Compares by the caption that the dialog showed, trimmed like the lines. A found item is
    // taken out of the copy, so a second equal line gets the next item of that name, or a new one.
    const known = before.findIndex((item) => (item.DisplayText || item.Value).trim() === text);
    if (known >= 0) choices.ListItems.push(...before.splice(known, 1));
    else if (text) choices.AddItem(text, text);
  }
}

/** What a content control is called, what it asks for, what can be chosen, and what is locked. */
export class ControlSettingsDialog extends FieldsDialog {
  /** A form has a page of its own before. */
  constructor(api: kwe_docs_api, settings: CContentControlPr, formPages: readonly DialogPage[] = []) {
    // The two kinds of list are edited alike. A control that is neither has no `choices`, and gets
    // no field for items.
    const choices = settings.ComboBoxPr ?? settings.DropDownPr;
    const { DateTimePr: date } = settings;
    const hasPrompt = !settings.CheckBoxPr && !settings.CC?.IsPicture();
    // Undefined without a list but an empty string for an empty one, so an empty list still gets
    // its field.
    const items = choices?.ListItems.map(({ DisplayText, Value }) => DisplayText || Value).join('\n');
    super({
      title: t.textSettings,
      contentWidth: 340,
      pages: [
        ...formPages,
        {
          id: 'id-dlg-control',
          caption: t.textGeneral,
          content: html`${textRow(t.textTitle, 'control-title', settings.Alias ?? '')}
            ${textRow(t.textTag, 'control-tag', settings.Tag ?? '')}
            ${hasPrompt && textRow(t.textPrompt, 'control-prompt', settings.PlaceholderText ?? '')}
            ${
              items !== undefined &&
              html`<label class="setting"><span>${t.textItems}</span><textarea class="control-items" rows="6">${items}</textarea></label>`
            }
            ${date && html`${fieldRow(t.textLanguage, 'control-language')}${fieldRow(t.textFormat, 'control-format')}`}
            <div class="control-kept"></div><div class="control-fixed"></div><div class="control-temporary"></div>`,
        },
      ],
      handler: (result) => {
        if (result !== 'ok' || settings.InternalId === undefined) return;
        settings.Alias = this.textOf('control-title');
        settings.Tag = this.textOf('control-tag');
        if (hasPrompt) settings.PlaceholderText = this.textOf('control-prompt');
        // Items are written again just when their text was changed.
        if (choices && this.textOf('control-items') !== items) writeItems(choices, this.textOf('control-items'));
        // Comes before applying, so that what a subclass reads goes along in the same call.
        this.readForm();
        api.kwe_applyControlPr(settings.InternalId, settings);
      },
    });
    // A lock that is not in the table shows as unlocked, but `settings.Lock` keeps its value until
    // one of the two boxes is used.
    let [, isKept, isFixed] = locks.find(([lock]) => lock === settings.Lock) ?? locks[0]!;
    const lock = (): void => {
      // The four rows cover each pairing of the two boxes, so a row is found. Ticking "fixed" on a
      // control that is already kept gives `SdtContentLocked`.
      settings.Lock = locks.find(([, kept, fixed]) => kept === isKept && fixed === isFixed)![0];
    };
    this.checkField('control-kept', t.textKept, isKept, (isOn) => {
      isKept = isOn;
      lock();
    });
    this.checkField('control-fixed', t.textFixed, isFixed, (isOn) => {
      isFixed = isOn;
      lock();
    });
    this.checkField('control-temporary', t.textTemporary, settings.Temporary, (isOn) => {
      settings.Temporary = isOn;
    });
    // The rows for these fields are in the page just when there is a date.
    if (date) this.#addDateFields(api, date);
  }

  /** Takes over what the page of a form holds. */
  protected readForm(): void {}

  /**
   * The field must be on the page, which is why the handler asks for `hasPrompt` and `choices`
   * first.
   */
  protected textOf(name: string): string {
    return (this.place(name) as HTMLInputElement | HTMLTextAreaElement).value;
  }

  #addDateFields(api: kwe_docs_api, date: CSdtDatePickerPr): void {
    const languages = LanguageInfo.getRegionalData().map(
      ({ value, displayValue }): Choice<number> => [value, displayValue],
    );
    // Captions are samples: today's date written in each format. The samples are made on a copy,
    // because both the date and the format are set on it along the way.
    const formats = (): Choice<string>[] => {
      const known = api.kwe_getDateTimeForms(date.LangId).map(({ format }) => format);
      const today = date.Copy();
      today.SetFullDate(new Date());
      // The present format comes first, even if the language does not list it, and the set drops
      // its double. With "b" in use and "a", "b" known, the choices are "b", "a".
      return [...new Set([date.DateFormat, ...known])].map((format) => {
        today.DateFormat = format;
        return [format, today.toString()];
      });
    };
    const list = this.choiceField('control-format', t.textFormat, formats(), date.DateFormat, (format) => {
      date.DateFormat = format;
    });
    // Another language changes how the samples read and which formats are offered, so the list is
    // filled anew. The chosen format stays, and is selected again after the new data is in.
    this.choiceField('control-language', t.textLanguage, languages, date.LangId, (language) => {
      date.LangId = language;
      list.setData(formats().map(([value, displayValue]) => ({ value, displayValue })));
      list.setValue(date.DateFormat, '');
    });
  }
}
