/*
 * Changes one setting of a content control and records the step in the history. The table of
 * changes gives each setting its own record class, which knows how to write the value and how to
 * put it into Pr again. A record that is replayed sets Pr directly and so adds no further record.
 * Plain settings share one factory, while the building block has a class of its own, because its
 * value is a plain object with members that may be missing.
 */
import * as items from '../../common/base/codes/historyItems.ts';
import { History } from '../../common/base/globals.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { bool, byte, long, nested, text } from '../../common/base/records/kinds.ts';
import { type FieldKind, readFields, recordCode, writeFields } from '../../common/base/records/record.ts';
import { CDocumentColorA, documentColor } from '../../common/formatting/CDocumentColor.ts';
import { textPr } from '../../common/formatting/text/CTextPr.ts';
import { registerChange } from '../../common/history/changes/CChangesBase.ts';
import {
  CChangesBaseProperty,
  type Maybe,
  type PropertyChangeClass,
  propertyChange,
} from '../../common/history/changes/CChangesBaseProperty.ts';
import { CSdtComplexFormPr, CSdtPictureFormPr, CSdtTextFormPr } from '../forms/formRecords.ts';
import type { ContentControl } from './ContentControl.ts';
import { CSdtPr } from './CSdtPr.ts';
import {
  CSdtCheckBoxPr,
  CSdtComboBoxPr,
  CSdtDatePickerPr,
  DataBinding,
  type DocPartObj,
  docPartObj,
} from './sdtRecords.ts';

/**
 * One shared instance that is only read. Its members are handed out by reference, so none of them
 * may be altered in place.
 */
const usual = new CSdtPr();

/** What a control falls back to when a setting is taken away. */
const change = <Value>(type: number, name: keyof CSdtPr, kind: FieldKind<Value>): PropertyChangeClass<Owner, Value> =>
  propertyChange(type, kind, ({ Pr }: Owner, value) => {
    // Only null and undefined fall back: false, 0 and an empty text are values of their own and
    // are kept.
    (Pr as unknown as Record<string, unknown>)[name] = value ?? usual[name];
  });

type Owner = Pick<ContentControl, 'Pr' | 'Get_Id'>;

/**
 * Old and new value lie side by side in one flat record. The names must match those in
 * WriteToBinary and ReadFromBinary.
 */
const docParts = recordCode({
  OldCategory: text,
  OldGallery: text,
  OldUnique: bool,
  NewCategory: text,
  NewGallery: text,
  NewUnique: bool,
});
/**
 * Gives a new object with all three members, undefined where nothing was given, so a record shares
 * no object with the control.
 */
const members = (value: Maybe<DocPartObj>): DocPartObj => docPartObj.copy(value ?? {});

/** Both values are always there, though any of their members may be missing. */
export class CChangesSdtPrDocPartObj extends CChangesBaseProperty<Owner, DocPartObj> {
  declare Old: DocPartObj;
  declare New: DocPartObj;
  /**
   * Set only after super() has returned, so the base constructor cannot use it yet.
   */
  protected readonly kind = docPartObj;

  constructor(control: Owner, old?: Maybe<DocPartObj>, next?: Maybe<DocPartObj>, color?: boolean) {
    super(control, members(old), members(next), color);
    // Set again after super(), so that both are full objects even when the arguments were left
    // out.
    this.Old = members(old);
    this.New = members(next);
  }

  protected private_SetValue(value: Maybe<DocPartObj>): void {
    // A copy again: later edits of the control's object leave the record as it was.
    this.Class.Pr.DocPartObj = members(value);
  }

  override WriteToBinary(writer: CMemory): void {
    const { Old, New } = this;
    writeFields(docParts, writer, {
      OldCategory: Old.Category,
      OldGallery: Old.Gallery,
      OldUnique: Old.Unique,
      NewCategory: New.Category,
      NewGallery: New.Gallery,
      NewUnique: New.Unique,
    });
  }

  override ReadFromBinary(reader: FT_Stream2): void {
    // The type string & boolean amounts to never, which lets an entry go into a text or a boolean
    // member without a cast. A field that was not read stays undefined.
    const read: Record<string, string & boolean> = {};
    readFields(docParts, reader, read);
    this.Old = { Category: read['OldCategory'], Gallery: read['OldGallery'], Unique: read['OldUnique'] };
    this.New = { Category: read['NewCategory'], Gallery: read['NewGallery'], Unique: read['NewUnique'] };
  }
}
// Done by hand, since this class does not come from propertyChange, which gets its number as an
// argument.
registerChange(items.historyitem_SdtPr_DocPartObj, CChangesSdtPrDocPartObj);

const colorA = nested(() => CDocumentColorA);
const choices = nested(() => CSdtComboBoxPr);

/** The record of a change for each setting. */
const changes = {
  Alias: change(items.historyitem_SdtPr_Alias, 'Alias', text),
  Id: change(items.historyitem_SdtPr_Id, 'Id', long),
  Tag: change(items.historyitem_SdtPr_Tag, 'Tag', text),
  Label: change(items.historyitem_SdtPr_Label, 'Label', long),
  Lock: change(items.historyitem_SdtPr_Lock, 'Lock', byte),
  DataBinding: change(
    items.historyitem_SdtPr_DataBinding,
    'DataBinding',
    nested(() => DataBinding),
  ),
  DocPartObj: CChangesSdtPrDocPartObj,
  Appearance: change(items.historyitem_SdtPr_Appearance, 'Appearance', byte),
  Color: change(items.historyitem_SdtPr_Color, 'Color', documentColor),
  CheckBox: change(
    items.historyitem_SdtPr_CheckBox,
    'CheckBox',
    nested(() => CSdtCheckBoxPr),
  ),
  Picture: change(items.historyitem_SdtPr_Picture, 'Picture', bool),
  ComboBox: change(items.historyitem_SdtPr_ComboBox, 'ComboBox', choices),
  DropDown: change(items.historyitem_SdtPr_DropDownList, 'DropDown', choices),
  Date: change(
    items.historyitem_SdtPr_DatePicker,
    'Date',
    nested(() => CSdtDatePickerPr),
  ),
  Equation: change(items.historyitem_SdtPr_Equation, 'Equation', bool),
  TextPr: change(items.historyitem_SdtPr_TextPr, 'TextPr', textPr),
  Placeholder: change(items.historyitem_SdtPr_Placeholder, 'Placeholder', text),
  ShowingPlcHdr: change(items.historyitem_SdtPr_ShowingPlcHdr, 'ShowingPlcHdr', bool),
  Text: change(items.historyitem_SdtPr_Text, 'Text', bool),
  Temporary: change(items.historyitem_SdtPr_Temporary, 'Temporary', bool),
  TextForm: change(
    items.historyitem_SdtPr_TextForm,
    'TextForm',
    nested(() => CSdtTextFormPr),
  ),
  PictureFormPr: change(
    items.historyitem_SdtPr_PictureFormPr,
    'PictureFormPr',
    nested(() => CSdtPictureFormPr),
  ),
  ComplexFormPr: change(
    items.historyitem_SdtPr_ComplexFormPr,
    'ComplexFormPr',
    nested(() => CSdtComplexFormPr),
  ),
  BorderColor: change(items.historyitem_SdtPr_BorderColor, 'BorderColor', colorA),
  ShdColor: change(items.historyitem_SdtPr_ShdColor, 'ShdColor', colorA),
};

/**
 * The very class that changeSetting uses for check boxes, so instanceof recognises its records.
 */
export const CChangesSdtPrCheckBox = changes.CheckBox;

export type SdtSetting = keyof typeof changes;

/**
 * Compares by identity, then by the value's own Is_Equal, and takes null and undefined as the
 * same. A plain object without that method, such as a DocPartObj, equals only itself.
 */
const isSame = (one: unknown, other: unknown): boolean =>
  one === other ||
  (one instanceof Object && 'Is_Equal' in one && (one as { Is_Equal(other: unknown): boolean }).Is_Equal(other)) ||
  ((one ?? null) === null && (other ?? null) === null);

/** Gives a control a setting, so that it can be taken back and reaches co-authors. */
export function changeSetting<Name extends SdtSetting>(
  control: ContentControl,
  name: Name,
  value: Maybe<CSdtPr[Name]>,
): void {
  const { Pr } = control;
  const next = (value ?? usual[name]) as CSdtPr[Name];
  // Compares with the fallback, so taking away a setting that already has its usual value leaves
  // no record and no notice. A value edited in place would also end here, being the same object;
  // hence callers such as SetCheckBoxChecked change a copy.
  if (isSame(Pr[name], next)) return;
  const Change = changes[name] as unknown as PropertyChangeClass<Owner, unknown>;
  // Must come before the assignment, while Pr still holds the old value. It records the value as
  // given, so undefined stays undefined and the fallback is applied on replay.
  History.Add(new Change(control, Pr[name], value));
  Pr[name] = next;
  control.OnChangePr();
}
