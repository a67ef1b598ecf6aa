/*
 * Carries the settings of a content control to whoever edits them and back again. `of` takes a
 * snapshot of a control, in which the nested records are copies, so that changes to them wait
 * until SetToContentControl hands the object to a control's setters. There undefined mostly means
 * that the control keeps what it has. FillFromObject writes plain values from scripts into the
 * same fields, and GetEventObject reduces them to what an event tells, asking the live control in
 * `CC` about forms. The methods for form settings are joined to the class at the end.
 */
import { c_oKweSdtAppearance, c_oKweSdtLevelType } from '../../common/base/codes/binary/documentControls.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import { CDocumentColor, CDocumentColorA } from '../../common/formatting/CDocumentColor.ts';
import type { CSdtComplexFormPr, CSdtFormPr, CSdtPictureFormPr, CSdtTextFormPr } from '../forms/formRecords.ts';
import { type FormSize, formSettings } from '../forms/formSettings.ts';
import type { CInlineLevelSdt } from './CInlineLevelSdt.ts';
import type { ContentControl } from './ContentControl.ts';
import { changePages, describePages } from './endedSection.ts';
import { type CSdtCheckBoxPr, type CSdtComboBoxPr, type CSdtDatePickerPr, DataBinding } from './sdtRecords.ts';

/** What content-control events say of a control. */
export interface ControlEvent {
  Tag: string | undefined;
  Id: number | undefined;
  Lock: number | undefined;
  InternalId: string | undefined;
  Alias: string | undefined;
  Appearance: number;
  Color?: { R: number; G: number; B: number };
  /** Of forms only. */
  FormKey?: string | undefined;
  RadioGroup?: string | undefined;
  FormValue?: string | boolean | undefined;
}

/** Settings as scripts give them. */
export interface PlainControl {
  Id?: number;
  Tag?: string;
  Alias?: string;
  Lock?: number;
  InternalId?: string;
  Appearance?: number;
  Color?: { R: number; G: number; B: number };
  PlaceholderText?: string;
  ShdColor?: { r: number; g: number; b: number; a: number };
  BorderColor?: { r: number; g: number; b: number; a: number };
  DataBinding?: object;
}

/**
 * FillFromObject assigns these as they come. Colours and the data binding are missing here because
 * they must be turned into objects of their own classes first.
 */
const plainNames = ['Id', 'Tag', 'Alias', 'Lock', 'InternalId', 'Appearance', 'PlaceholderText'] as const;

/**
 * One list serves both the types of the interface below and the call of addMethods at the end, so
 * that the two cannot drift apart.
 */
const groups = [formSettings] as const;

export interface CContentControlPr extends MethodsIn<typeof groups> {}

/** The settings of a content control as the interface gets them, changes them and hands them back. */
export class CContentControlPr {
  /**
   * Only `of` sets it here. Without it GetEventObject leaves out the values of forms.
   */
  CC: ContentControl | null = null;
  Id: number | undefined = undefined;
  /**
   * Undefined says nothing of the tag, while an empty string is handed to the control as null.
   * Alias follows the same rule.
   */
  Tag: string | undefined = undefined;
  Alias: string | undefined = undefined;
  Lock: number | undefined = undefined;
  InternalId: string | undefined = undefined;
  CCType: number;
  Temporary: boolean | undefined = undefined;
  DataBinding: DataBinding | undefined = undefined;
  /** How the section begins behind which ends in the control, and the pages of that; lengths in millimetres. */
  SectionBreak: number | undefined = undefined;
  PageSizeW: number | undefined = undefined;
  PageSizeH: number | undefined = undefined;
  Orient: number | undefined = undefined;
  MarginT: number | undefined = undefined;
  MarginL: number | undefined = undefined;
  MarginR: number | undefined = undefined;
  MarginB: number | undefined = undefined;
  /**
   * Unlike the fields around it this one starts with a value, so SetToContentControl passes on
   * Frame where nobody has chosen anything else.
   */
  Appearance: number = c_oKweSdtAppearance.Frame;
  Color: CDocumentColor | undefined = undefined;
  CheckBoxPr: CSdtCheckBoxPr | undefined = undefined;
  ComboBoxPr: CSdtComboBoxPr | undefined = undefined;
  DropDownPr: CSdtComboBoxPr | undefined = undefined;
  DateTimePr: CSdtDatePickerPr | undefined = undefined;
  TextFormPr: CSdtTextFormPr | undefined = undefined;
  PictureFormPr: CSdtPictureFormPr | undefined = undefined;
  ComplexFormPr: CSdtComplexFormPr | undefined = undefined;
  PlaceholderText: string | undefined = undefined;
  /** With these the control is a form. */
  FormPr: CSdtFormPr | undefined = undefined;
  /** The text beside a check box; an empty one takes it away. */
  CheckBoxLabel: string | undefined = undefined;
  /** What sets the size of the form. */
  FormSize: FormSize | undefined = undefined;
  BorderColor: CDocumentColorA | undefined = undefined;
  ShdColor: CDocumentColorA | undefined = undefined;

  constructor(level: number = c_oKweSdtLevelType.Inline) {
    this.CCType = level;
  }

  static of(control: ContentControl): CContentControlPr {
    const result = new CContentControlPr(control.IsBlockLevel() ? c_oKweSdtLevelType.Block : c_oKweSdtLevelType.Inline);
    const { Pr } = control;
    result.CC = control;
    // Two ids are in play: this one belongs to the object in the program, the next one is a
    // setting and may be undefined.
    result.InternalId = control.Id;
    result.Id = Pr.Id;
    result.Tag = Pr.Tag;
    result.Alias = Pr.Alias;
    result.Lock = Pr.Lock;
    result.Temporary = Pr.Temporary;
    // The nested records are copied here and below, as somebody who edits the snapshot would
    // otherwise change the control behind the back of its setters.
    result.DataBinding = Pr.DataBinding?.Copy();
    result.Appearance = Pr.Appearance;
    result.Color = Pr.Color?.Copy();
    result.BorderColor = Pr.BorderColor?.Copy();
    result.ShdColor = Pr.ShdColor?.Copy();
    result.CheckBoxPr = Pr.CheckBox?.Copy();
    result.ComboBoxPr = Pr.ComboBox?.Copy();
    result.DropDownPr = Pr.DropDown?.Copy();
    result.DateTimePr = Pr.Date?.Copy();
    result.FormPr = Pr.FormPr?.Copy();
    result.TextFormPr = Pr.TextForm?.Copy();
    result.PictureFormPr = Pr.PictureFormPr?.Copy();
    result.ComplexFormPr = Pr.ComplexFormPr?.Copy();
    // This is the text of the prompt, not the name of its building block. SetToContentControl
    // compares it with the text of the control to see whether anything has changed.
    result.PlaceholderText = control.GetPlaceholderText();
    describePages(result, control);
    return result;
  }

  /** Gives a control what is set here. */
  SetToContentControl(control: ContentControl): void {
    // Undefined skips the setter, '' becomes SetTag(null), and 'a' becomes SetTag('a').
    if (this.Tag !== undefined) control.SetTag(this.Tag || null);
    if (this.Id !== undefined) control.SetContentControlId(this.Id);
    if (this.Lock !== undefined) control.SetContentControlLock(this.Lock);
    if (this.Alias !== undefined) control.SetAlias(this.Alias || null);
    if (this.Temporary !== undefined) control.SetContentControlTemporary(this.Temporary);
    // The control gets a copy, so the same settings can be handed to several controls without
    // these sharing one binding.
    if (this.DataBinding) control.setDataBinding(this.DataBinding.Copy());
    // The appearance and the three colours are passed on without a test. A colour that is
    // undefined here reaches the setter as undefined, so a caller who wants to keep one must have
    // it in this object.
    control.SetAppearance(this.Appearance);
    control.SetColor(this.Color?.Copy());
    control.setBorderColor(this.BorderColor?.Copy());
    control.setShdColor(this.ShdColor?.Copy());
    changePages(this, control);
    // The key is read before the settings of the check box and the form are applied, so
    // applyFormPr learns which group the control was in until then.
    const group = control.GetRadioButtonGroupKey();
    // The sign of a box that stays what it is keeps its look, and a day the way in which somebody has written it.
    if (this.CheckBoxPr && !control.GetCheckBoxPr()?.IsEqual(this.CheckBoxPr)) control.ApplyCheckBoxPr(this.CheckBoxPr);
    if (this.ComboBoxPr) control.SetComboBoxPr(this.ComboBoxPr);
    if (this.DropDownPr) control.SetDropDownListPr(this.DropDownPr);
    if (this.DateTimePr && !control.GetDatePickerPr()?.IsEqual(this.DateTimePr))
      control.ApplyDatePickerPr(this.DateTimePr);
    if (this.TextFormPr) control.SetTextFormPr(this.TextFormPr);
    if (this.PictureFormPr) control.SetPictureFormPr(this.PictureFormPr);
    if (this.ComplexFormPr) control.SetComplexFormPr(this.ComplexFormPr);
    if (this.FormPr) this.applyFormPr(control, group);
    // A prompt without letters, such as a picture, stays as well.
    if (this.PlaceholderText !== undefined && this.PlaceholderText !== control.GetPlaceholderText())
      control.SetPlaceholderText(this.PlaceholderText);
    // This comes last, when the form settings and the placeholder are in place. The test for the
    // block level is what makes the cast hold.
    if (control.IsForm() && !control.IsBlockLevel()) this.shapeForm(control as CInlineLevelSdt);
  }

  /**
   * The general values come from the fields of this object, those of forms from the control as it
   * is now. After a change that has not been handed back the two can differ in age.
   */
  GetEventObject(): ControlEvent {
    const { Tag, Id, Lock, InternalId, Alias, Appearance, Color } = this;
    const event: ControlEvent = { Tag, Id, Lock, InternalId, Alias, Appearance };
    if (this.CC?.IsForm()) {
      event.FormKey = this.CC.GetFormKey();
      // For other forms the property is missing altogether, rather than being there with an empty
      // value.
      if (this.CC.IsRadioButton()) event.RadioGroup = this.CC.GetRadioButtonGroupKey();
      event.FormValue = this.CC.GetFormValue();
    }
    if (Color) event.Color = { R: Color.r, G: Color.g, B: Color.b };
    return event;
  }

  /** Takes what the object has; what it leaves out stays. */
  FillFromObject(plain: PlainControl): void {
    // Only undefined counts as left out. With { Tag: '', Lock: 0 } both values are taken, which a
    // plain test for truth would lose.
    for (const name of plainNames) if (plain[name] !== undefined) Object.assign(this, { [name]: plain[name] });
    // A colour is replaced as a whole, so all of its parts have to be given.
    if (plain.Color) this.Color = new CDocumentColor(plain.Color.R, plain.Color.G, plain.Color.B);
    if (plain.ShdColor) this.ShdColor = CDocumentColorA.fromObjectRgba(plain.ShdColor);
    if (plain.BorderColor) this.BorderColor = CDocumentColorA.fromObjectRgba(plain.BorderColor);
    if (plain.DataBinding) this.DataBinding = DataBinding.fromObject(plain.DataBinding);
  }
}
addMethods(CContentControlPr, groups);
