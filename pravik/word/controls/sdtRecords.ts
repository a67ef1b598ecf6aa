import { c_oKweCalendarType } from '../../common/base/codes/binary/documentControls.ts';
import { bool, byte, given, list, long, nested, text } from '../../common/base/records/kinds.ts';
import { type FieldKind, readFields, recordCode, writeFields } from '../../common/base/records/record.ts';
import { wordRecord } from '../../common/base/records/wordRecord.ts';
import { ValueRecord } from '../../common/formatting/ValueRecord.ts';
import { englishUS } from '../fields/dateText.ts';
import { CTextFormFormat } from '../forms/CTextFormFormat.ts';
import { type DateLook, readDate, writeDate } from './controlDates.ts';

// What makes a content control one of a kind: a check box, a list, a date, or one that shows a part of custom data.

/** A box that is checked or not. Boxes with a group key are radio buttons. */
export class CSdtCheckBoxPr extends wordRecord(
  {
    Checked: given(bool, () => false),
    CheckedSymbol: given(long, () => 0x2612),
    UncheckedSymbol: given(long, () => 0x2610),
    CheckedFont: given(text, () => 'Segoe UI Symbol'),
    UncheckedFont: given(text, () => 'Segoe UI Symbol'),
    GroupKey: text,
  },
  ValueRecord,
) {
  GetChecked(): boolean {
    return this.Checked;
  }
  GetGroupKey(): string | undefined {
    return this.GroupKey;
  }
  /** What the box shows now. */
  getSymbol(): { code: number; font: string } {
    return this.Checked
      ? { code: this.CheckedSymbol, font: this.CheckedFont }
      : { code: this.UncheckedSymbol, font: this.UncheckedFont };
  }
}

export class CSdtListItem extends wordRecord(
  { DisplayText: given(text, () => ''), Value: given(text, () => '') },
  ValueRecord,
) {}

/** The choices of a combo box or of a drop-down list. */
export class CSdtComboBoxPr extends wordRecord(
  {
    ListItems: given(list(nested(() => CSdtListItem)), () => []),
    LastValue: text,
    /** What may be typed instead of an item. */
    Format: nested(() => CTextFormFormat),
  },
  ValueRecord,
) {
  GetFormat(): CTextFormFormat | undefined {
    return this.Format;
  }
  GetItemsCount(): number {
    return this.ListItems.length;
  }
  GetItemDisplayText(index: number): string {
    return this.textOf(this.ListItems[index]);
  }
  GetItemValue(index: number): string {
    return this.ListItems[index]?.Value ?? '';
  }
  /** An item without a text shows its value. */
  private textOf(item: CSdtListItem | undefined): string {
    return item ? item.DisplayText || item.Value : '';
  }
  /** Null for a value that no item has. */
  GetTextByValue(value: string): string | null {
    const item = this.ListItems.find((one) => one.Value === value);
    return item ? this.textOf(item) : null;
  }
  GetValueByText(display: string): string | null {
    return this.FindByText(display)?.Value ?? null;
  }
  FindByText(display: string): CSdtListItem | null {
    return this.ListItems.find((item) => this.textOf(item) === display) ?? null;
  }
  AddItem(display: string, value: string): boolean {
    if (this.ListItems.some((item) => item.Value === value)) return false;
    const item = new CSdtListItem();
    item.DisplayText = display;
    item.Value = value;
    this.ListItems.push(item);
    return true;
  }
  Clear(): void {
    this.ListItems = [];
  }
}

const usualFormat = 'dd.MM.yyyy';
/** Years of more than four digits have no place in the file. */
const isStored = (date: Date): boolean => date.getUTCFullYear() > 0 && date.getUTCFullYear() < 10_000;

export class CSdtDatePickerPr extends wordRecord(
  {
    /** The chosen day, in the form of XML; without one the text stands for itself. */
    FullDate: text,
    LangId: given(long, () => englishUS),
    DateFormat: given(text, () => usualFormat),
    Calendar: given(byte, () => c_oKweCalendarType.gregorian as number),
    /** How the day stands in the data that the control shows: a number of `DateStorage`. */
    StoreMappedDataAs: byte,
  },
  ValueRecord,
) {
  /** The time is that of the place where somebody wrote it, whatever zone the file names. */
  GetFullDate(): Date | null {
    const [, day, time = '00:00:00'] = /^(\d{4}-\d\d-\d\d)(?:T(\d\d:\d\d:\d\d))?/.exec(this.FullDate ?? '') ?? [];
    const date = new Date(`${day}T${time}Z`);
    return isStored(date) ? date : null;
  }
  SetFullDate(date: Date | string | null | undefined): void {
    if (date instanceof Date) this.FullDate = isStored(date) ? `${date.toISOString().slice(0, 19)}Z` : undefined;
    else this.FullDate = date ?? undefined;
  }
  getLook(): DateLook {
    return { format: this.DateFormat || usualFormat, language: this.LangId, calendar: this.Calendar };
  }
  /** The day that a text means, and the time, if it is written as the control would write it. */
  readDay(written: string): Date | null {
    return readDate(written, this.getLook());
  }
  /** The day as the control shows it. */
  override toString(): string {
    const date = this.GetFullDate();
    if (!date) return '';
    const look = this.getLook();
    // Some files have a format that says nothing.
    return writeDate(date, look) || writeDate(date, { ...look, format: usualFormat });
  }
  ToString(): string {
    return this.toString();
  }
}

/** Ties a control to a place in the custom data of the document. */
export class DataBinding extends wordRecord(
  {
    prefixMappings: text,
    storeItemID: text,
    xpath: text,
    storeItemCheckSum: text,
    /** Formatted text stands in the data as a document of its own, which only files hold. */
    isFormatted: bool,
    isDataOlder: bool,
  },
  ValueRecord,
) {
  copy(): this {
    return this.Copy();
  }

  static fromObject(plain: object): DataBinding {
    const binding = new DataBinding();
    binding.Set_FromObject(plain);
    return binding;
  }
}

/** The gallery whose building block the control holds, such as a table of contents. */
export interface DocPartObj {
  Gallery?: string | undefined;
  Category?: string | undefined;
  Unique?: boolean | undefined;
}

const docPart = recordCode({ Category: text, Gallery: text, Unique: bool });

export const docPartObj: FieldKind<DocPartObj> = {
  copy: ({ Category, Gallery, Unique }) => ({ Category, Gallery, Unique }),
  isEqual: docPart.isEqual,
  write: (writer, value) => writeFields(docPart, writer, value),
  read(reader) {
    const value: DocPartObj = {};
    readFields(docPart, reader, value);
    return value;
  },
};
