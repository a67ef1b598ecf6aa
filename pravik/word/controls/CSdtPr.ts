import { c_oKweSdtAppearance } from '../../common/base/codes/binary/documentControls.ts';
import { bool, byte, given, long, nested, text } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { wordRecord } from '../../common/base/records/wordRecord.ts';
import { CDocumentColorA, documentColor } from '../../common/formatting/CDocumentColor.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { ValueRecord } from '../../common/formatting/ValueRecord.ts';
import { CSdtComplexFormPr, CSdtFormPr, CSdtPictureFormPr, CSdtTextFormPr } from '../forms/formRecords.ts';
import {
  CSdtCheckBoxPr,
  CSdtComboBoxPr,
  CSdtDatePickerPr,
  DataBinding,
  type DocPartObj,
  docPartObj,
} from './sdtRecords.ts';

/** Says what the control holds: settings that are copied alone start without it. */
const heldPart: FieldKind<DocPartObj> = { ...docPartObj, copy: () => ({}) };

/** A copy of the settings is that of a plain control: whoever copies a form makes the copy one, too. */
const formPr: FieldKind<CSdtFormPr | undefined> = { ...nested(() => CSdtFormPr), copy: () => undefined };

const colorA = nested(() => CDocumentColorA);

/** The settings of a content control. */
export class CSdtPr extends wordRecord(
  {
    /** The title. */
    Alias: text,
    Id: long,
    Tag: text,
    Label: long,
    Lock: byte,
    DataBinding: nested(() => DataBinding),
    DocPartObj: given(heldPart, (): DocPartObj => ({})),
    Appearance: given(byte, () => c_oKweSdtAppearance.Frame as number),
    Color: documentColor,
    CheckBox: nested(() => CSdtCheckBoxPr),
    Picture: given(bool, () => false),
    ComboBox: nested(() => CSdtComboBoxPr),
    DropDown: nested(() => CSdtComboBoxPr),
    Date: nested(() => CSdtDatePickerPr),
    Equation: given(bool, () => false),
    /** The formatting of what is typed into the empty control. */
    TextPr: given(
      nested(() => CTextPr),
      () => new CTextPr(),
    ),
    /** The building block that is shown while the control is empty, by its name. */
    Placeholder: text,
    ShowingPlcHdr: given(bool, () => false),
    /** Plain text alone; with the next one it may have several lines. */
    Text: given(bool, () => false),
    MultiLine: given(bool, () => false),
    /** The control goes when its content is edited. */
    Temporary: given(bool, () => false),
    /** The control is a form. */
    FormPr: formPr,
    TextForm: nested(() => CSdtTextFormPr),
    PictureFormPr: nested(() => CSdtPictureFormPr),
    ComplexFormPr: nested(() => CSdtComplexFormPr),
    BorderColor: colorA,
    ShdColor: colorA,
    RepeatingSection: given(bool, () => false),
    RepeatingSectionItem: given(bool, () => false),
  },
  ValueRecord,
) {
  /** The settings for a copy of the control with what it holds. An id is that of one control. */
  copyWithContent(): this {
    return Object.assign(this.Copy(), { Id: undefined, DocPartObj: docPartObj.copy(this.DocPartObj) });
  }
}
