/*
 * Asks for the name, kind and value of a document property and hands them to a handler. The fields
 * for text, date and yes or no share one row, and showKind shows the one that fits the kind. When
 * the constructor has filled the fields it notes how they look; as long as kind and value still
 * look the same, the type and value that were given go back untouched, with details that the
 * fields can't show. On OK the fields are checked first, and the type and value are worked out
 * from them after that.
 */
import { c_oVariantTypes, type VariantType } from '#pravik/common/base/codes/binary/variantTypes.ts';
import { g_oDefaultCultureInfo, g_oFormatParser } from '#pravik/common/numbers/index.ts';
import type { VariantValue } from '#pravik/common/properties/CVariant.ts';
import { ComboBox } from '../component/fields/ComboBox.ts';
import { InputField } from '../component/fields/InputField.ts';
import { InputFieldBtnCalendar } from '../component/fields/InputFieldBtnCalendar.ts';
import { Window } from '../component/Window.ts';
import { html } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Common } from '../core/namespaces.ts';
import { texts } from '../util/Locale.ts';
import { dateToString } from '../util/readDate.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    DocumentPropertyDialog: typeof DocumentPropertyDialog;
  }
}

const t = texts('Common.Views.DocumentPropertyDialog', {
  txtTitle: 'New property',
  txtPropertyTitleLabel: 'Name',
  txtPropertyTypeLabel: 'Kind',
  txtPropertyValueLabel: 'Value',
  txtPropertyTypeText: 'Text',
  txtPropertyTypeNumber: 'Number',
  txtPropertyTypeDate: 'Date',
  txtPropertyTypeBoolean: 'Yes or no',
  txtPropertyBooleanTrue: 'Yes',
  txtPropertyBooleanFalse: 'No',
  errorNumber: 'This is no number',
  errorDate: 'Choose a date',
});

const { vtLpwstr, vtI4, vtR8, vtBool, vtFiletime } = c_oVariantTypes;
type Kind = 'text' | 'number' | 'boolean' | 'date';
/**
 * Both number types show as one kind; typeAndValue chooses between them again by the number
 * itself. A type that isn't listed has no kind.
 */
const kinds: Readonly<Record<number, Kind | undefined>> = {
  [vtLpwstr]: 'text',
  [vtI4]: 'number',
  [vtR8]: 'number',
  [vtBool]: 'boolean',
  [vtFiletime]: 'date',
};
/**
 * 2147483647, the largest number that typeAndValue gives the type vtI4.
 */
const largestWhole = 0x7fff_ffff;
/** At noon the date is the same in nearly all time zones. */
const noon = 12;

export interface PropertyRecord {
  name?: string | undefined;
  type?: number | undefined;
  /** There is none to show for types that the dialog doesn't know. */
  value?: VariantValue | null | undefined;
}
/**
 * The two travel together, and are spread as the last arguments of the handler.
 */
type TypeAndValue = [type: VariantType, value: PropertyRecord['value']];

export interface DocumentPropertyOptions {
  title?: string;
  defaultValue?: PropertyRecord;
  lang?: string | undefined;
  /** True, or why a name cannot be taken. */
  nameValidator?(name: string): true | string;
  /**
   * Called for other results than "ok" too, with the fields as they stand and unchecked, so the
   * handler has to look at the result first.
   */
  handler?(result: string, name: string, ...value: TypeAndValue): void;
}

/** A number as people of the region write it: "1,000" is a thousand for some, and one for others. */
function numberOf(text: string): number {
  // The parser follows the region. What it reads as a date or time isn't taken as a number, and
  // goes to Number() like text that it can't read.
  const typed = g_oFormatParser.parse(text);
  if (typed && !typed.bDateTime) return typed.value;
  // Number() makes 0 of blanks, so these are turned into NaN by hand; otherwise an empty field
  // would pass as a zero.
  return text.trim() ? Number(text) : Number.NaN;
}
/**
 * The counterpart of numberOf: 1.5 becomes "1,5" where the comma is the decimal separator, so that
 * the field can be read back by the same rules.
 */
export const textOfProperty = (value: string | number): string =>
  typeof value === 'number' ? String(value).replace('.', g_oDefaultCultureInfo.NumberDecimalSeparator) : value;

/** Adds or changes a property that the document's author has named. */
export class DocumentPropertyDialog extends Window {
  private readonly lang: string | undefined;
  private readonly inputName: InputField;
  private readonly cmbKind: ComboBox;
  private readonly inputText: InputField;
  private readonly inputDate: InputFieldBtnCalendar;
  private readonly cmbBoolean: ComboBox;
  /** What the property was, and how that showed. */
  private readonly given: PropertyRecord;
  /**
   * Compared with the getter shown to find out whether kind or value was touched.
   */
  private readonly shownAtFirst: string;

  constructor({ title = t.txtTitle, defaultValue = {}, lang, nameValidator, handler }: DocumentPropertyOptions = {}) {
    // A row can have several slots: the value has three, of which showKind leaves one visible.
    const row = (label: string, ...slots: string[]) =>
      html`<label><span>${label}</span>${slots.map((name) => html`<span class="property-${name}"></span>`)}</label>`;
    super({
      title,
      width: 320,
      buttons: ['ok', 'cancel'],
      primary: 'ok',
      tpl: html`<div class="dialog-fields stacked">${[
        row(t.txtPropertyTitleLabel, 'name'),
        row(t.txtPropertyTypeLabel, 'kind'),
        row(t.txtPropertyValueLabel, 'text', 'date', 'boolean'),
      ]}</div>`,
      // Returning true keeps the window open, and false lets it close.
      handler: (result) => {
        // The dialog stays until all is right.
        if (result === 'ok' && !this.isValid()) return true;
        handler?.(result, this.inputName._input.value.trim(), ...this.typeAndValue);
        return false;
      },
    });
    // The fields below are put into elements of the window, so it has to be rendered before they
    // are made.
    this.render();
    this.lang = lang;
    // A property without a type starts as text. The type in the record itself stays undefined, by
    // which isValueKept knows a new property.
    const { name = '', type = vtLpwstr, value } = defaultValue;
    this.inputName = new InputField({
      el: this.getChild('.property-name'),
      value: name,
      maxLength: 255,
      ariaLabel: t.txtPropertyTitleLabel,
      // The name is checked without the blanks around it, just as the handler gets it. Without a
      // validator every name passes.
      validation: (typed) => nameValidator?.(typed.trim()) ?? true,
    });
    const combo = (slot: string, ariaLabel: string, entries: readonly (readonly [unknown, string])[]): ComboBox =>
      new ComboBox({
        el: this.getChild(`.property-${slot}`),
        ariaLabel,
        editable: false,
        takeFocusOnClose: true,
        data: entries.map(([own, displayValue]) => ({ value: own, displayValue })),
      });
    this.cmbKind = combo('kind', t.txtPropertyTypeLabel, [
      ['text', t.txtPropertyTypeText],
      ['number', t.txtPropertyTypeNumber],
      ['date', t.txtPropertyTypeDate],
      ['boolean', t.txtPropertyTypeBoolean],
    ]);
    this.cmbKind.setValue(kinds[type]);
    this.cmbKind.on('selected', () => this.showKind());
    // Dates and booleans have fields of their own, so the text field stays empty for them.
    const isText = typeof value === 'string' || typeof value === 'number';
    this.inputText = new InputField({
      el: this.getChild('.property-text'),
      value: isText ? textOfProperty(value) : '',
      ariaLabel: t.txtPropertyValueLabel,
      // The kind is read at the time of the check, so the same text can be right as text and wrong
      // as a number after another kind is chosen.
      validation: (typed) => this.kind !== 'number' || Number.isFinite(numberOf(typed)) || t.errorNumber,
    });
    this.inputDate = new InputFieldBtnCalendar({
      el: this.getChild('.property-date'),
      ariaLabel: t.txtPropertyValueLabel,
      editable: false,
      blankError: t.errorDate,
    });
    this.inputDate.on('date:click', (_field: unknown, date: Date) => this.inputDate.setValue(this.dateToString(date)));
    // The field needs both: typeAndValue reads the date, while the comparison in shown reads the
    // text.
    if (value instanceof Date) {
      this.inputDate.dateValue = value;
      this.inputDate.setValue(this.dateToString(value));
    }
    this.cmbBoolean = combo('boolean', t.txtPropertyValueLabel, [
      [true, t.txtPropertyBooleanTrue],
      [false, t.txtPropertyBooleanFalse],
    ]);
    // Whatever isn't false shows as yes, so a new property starts with yes.
    this.cmbBoolean.setValue(value !== false);
    this.given = defaultValue;
    // This has to come after all fields are filled. Taken earlier, it would differ from an
    // untouched dialog, and the given value would be replaced by what the fields say.
    this.shownAtFirst = this.shown;
    this.showKind();
    this.on('close', () => NotificationCenter.trigger('edit:complete', this));
  }

  dateToString(value: Date | null | undefined): string {
    return dateToString(value, this.lang, true);
  }

  private get kind(): Kind | undefined {
    return this.cmbKind.getValue() as Kind | undefined;
  }

  /** A property that is there is opened to get another value. */
  override show(x?: number, y?: number): this {
    super.show(x, y);
    // The focus moves on only if the name has it after the window is shown. For a property that
    // has a name, the value is then selected, so that typing replaces it.
    if (this.given.name && document.activeElement === this.inputName._input) {
      const value = this.getChild<HTMLInputElement>(`.property-${this.valueSlot} input`);
      value?.focus();
      value?.select();
    }
    return this;
  }

  private get valueSlot(): string {
    // Numbers are typed into the text field, and a type without a kind uses it as well.
    const { kind = 'text' } = this;
    return kind === 'number' ? 'text' : kind;
  }

  private showKind(): void {
    const { kind, valueSlot } = this;
    // Just one of the three slots stays visible. The hidden fields keep what they hold, so
    // choosing a kind and going back loses nothing.
    for (const name of ['text', 'date', 'boolean']) this.getChild(`.property-${name}`)!.hidden = name !== valueSlot;
    this.inputText._input.inputMode = kind === 'number' ? 'decimal' : 'text';
    this.inputText.showError();
  }

  /** The kind and value as they stand in the fields. */
  private get shown(): string {
    const { kind, inputText, inputDate, cmbBoolean } = this;
    // Hidden fields count too. Whoever changes the kind and then sets it back is at the same
    // string again, and the value counts as untouched.
    return JSON.stringify([kind, inputText._input.value, inputDate._input.value, cmbBoolean.getValue()]);
  }

  /** Only the name is to be another. */
  private get isValueKept(): boolean {
    // Without a given type there is nothing to keep, so a new property is read from the fields
    // even if nobody touched them.
    return this.given.type !== undefined && this.shown === this.shownAtFirst;
  }

  private isValid(): boolean {
    const { inputName, inputText, inputDate, kind } = this;
    // What is typed counts before the field is left.
    for (const field of [inputName, inputText]) field.setValue(field._input.value);
    const value = kind === 'date' ? inputDate : inputText;
    // Worked out before the line below, so that the name is checked even when the value is wrong,
    // and both can show their errors at once.
    const isNamed = inputName.checkValidate() === true;
    // A yes or no can't be wrong. An untouched value passes unchecked, which lets a property be
    // renamed even if its type has no field here.
    return (kind === 'boolean' || this.isValueKept || value.checkValidate() === true) && isNamed;
  }

  private get typeAndValue(): TypeAndValue {
    // A date has its time, and a number its type, of which nothing shows here.
    if (this.isValueKept) return [this.given.type as VariantType, this.given.value];
    const text = this.inputText._input.value;
    if (this.kind === 'boolean') return [vtBool, this.cmbBoolean.getValue() === true];
    if (this.kind === 'date') {
      // The date is copied, because setHours changes it in place and would alter the one that the
      // field holds. Without a chosen date it is today.
      const date = new Date(this.inputDate.dateValue ?? Date.now());
      date.setHours(noon, 0, 0, 0);
      return [vtFiletime, date];
    }
    if (this.kind !== 'number') return [vtLpwstr, text];
    const number = numberOf(text);
    // 5 becomes vtI4, while 2.5 and 3000000000 become vtR8: the first of them isn't whole, the
    // second is above the limit. As the limit holds for the absolute value, -2147483648 is vtR8
    // too.
    return [Number.isInteger(number) && Math.abs(number) <= largestWhole ? vtI4 : vtR8, number];
  }

  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    const { inputName, cmbKind, inputText, inputDate, cmbBoolean } = this;
    // The fields that are hidden for the current kind are listed as well.
    return [inputName, cmbKind, inputText, inputDate, cmbBoolean, ...this.getFooterButtons()];
  }
}
Common.Views.DocumentPropertyDialog = DocumentPropertyDialog;
