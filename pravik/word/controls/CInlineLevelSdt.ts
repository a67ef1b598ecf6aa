/*
 * Implements the content control that stands within a paragraph and holds paragraph items itself.
 * Much of what it does comes from groups of methods that are joined to the class at the end; the
 * class keeps the state for them, above all the settings in `Pr`, and overrides what a container
 * of paragraph items would do differently. A control is a form as long as `Pr` has a FormPr, and
 * since copied settings lose that, Copy and GetSelectedContent decide on their own whether to put
 * it back. Forms are registered once they have both their settings and a paragraph.
 */
import {
  historyitem_InlineLevelSdt_AddItem,
  historyitem_InlineLevelSdt_RemoveItem,
} from '../../common/base/codes/historyItems.ts';
import { historyitem_type_InlineLevelSdt } from '../../common/base/codes/objectTypes.ts';
import { break_Line, para_InlineLevelSdt } from '../../common/base/codes/paraItems.ts';
import { History } from '../../common/base/globals.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { addMethods, type MethodsBeyond } from '../../common/base/methods.ts';
import type { OutlinePath } from '../../common/graphics/CPolygon.ts';
import { registerChange } from '../../common/history/changes/CChangesBase.ts';
import type { LogicDocument } from '../document/documentServices.ts';
import { fixedForms } from '../forms/fixedForms.ts';
import { CChangesSdtPrFormPr, registerForm } from '../forms/formChanges.ts';
import { formDrawing } from '../forms/formDrawing.ts';
import { formKinds } from '../forms/formKinds.ts';
import { formParts } from '../forms/formParts.ts';
import { formPlaces } from '../forms/formPlaces.ts';
import { formValues } from '../forms/formValues.ts';
import { formLabels } from '../forms/labels.ts';
import { pictureForms } from '../forms/pictureForms.ts';
import type { CParagraphContentBase } from '../paragraph/items/CParagraphContentBase.ts';
import { CParagraphContentWithParagraphLikeContent } from '../paragraph/items/CParagraphContentWithParagraphLikeContent.ts';
import { type ContainerChangeClass, ContainerContentChange } from '../paragraph/items/containerChanges.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import { CRunBreak } from '../run/elements/CRunBreak.ts';
import type { CSelectedContent } from '../transfer/CSelectedContent.ts';
import type { ContentControl } from './ContentControl.ts';
import { CSdtBase } from './CSdtBase.ts';
import { CSdtPr } from './CSdtPr.ts';
import { inlineSdtContent } from './inlineSdtContent.ts';
import { inlineSdtPlaces, type RangeBounds } from './inlineSdtPlaces.ts';
import { sdtKinds } from './sdtKinds.ts';
import { sdtSettings } from './sdtSettings.ts';
import { storedValues } from './storedValues.ts';

/**
 * Both classes behave as their base does. They are separate so that adding and removing can each
 * be registered under a history code of its own, and contentChange picks between them.
 */
class CChangesInlineLevelSdtAddItem extends ContainerContentChange {}
class CChangesInlineLevelSdtRemoveItem extends ContainerContentChange {}
registerChange(historyitem_InlineLevelSdt_AddItem, CChangesInlineLevelSdtAddItem);
registerChange(historyitem_InlineLevelSdt_RemoveItem, CChangesInlineLevelSdtRemoveItem);

/**
 * The interface below takes its types from this list and addMethods the methods themselves, so a
 * new group needs to be entered only here.
 */
const groups = [
  sdtSettings,
  sdtKinds,
  formKinds,
  formParts,
  formPlaces,
  formValues,
  pictureForms,
  formLabels,
  formDrawing,
  fixedForms,
  storedValues,
  CSdtBase,
  inlineSdtContent,
  inlineSdtPlaces,
] as const;

export interface CInlineLevelSdt extends MethodsBeyond<CParagraphContentWithParagraphLikeContent, typeof groups> {}

/** A content control within a paragraph. */
export class CInlineLevelSdt extends CParagraphContentWithParagraphLikeContent implements ContentControl {
  readonly Type = para_InlineLevelSdt;
  Pr = new CSdtPr();
  /** Where each range of a line lies that the control has text in. */
  readonly Bounds = new Map<number, RangeBounds>();
  BoundsPaths: OutlinePath[] | null = null;
  BoundsPathsStartPage = -1;
  BoundsShift = -1;
  SkipSpecialLock = 0;
  SkipFillFormLock = 0;
  Current = false;
  /** What it was before a comparison found that the other text lacks it. */
  leaving: Pick<CSdtPr, 'Temporary' | 'Lock'> | null = null;
  /**
   * editWhole counts this up before a change and down after it, also when the change throws. With
   * one edit inside another it goes 1, 2, 1, 0, and endTemporary does nothing before the 0.
   */
  runningEdits = 0;

  constructor() {
    super();
    this.register();
  }

  IsBlockLevel(): boolean {
    return false;
  }
  /**
   * Null as long as the control stands in no paragraph, which is why callers here go on with `?.`.
   */
  GetLogicDocument(): LogicDocument | null {
    return this.Paragraph?.LogicDocument ?? null;
  }

  override contentChange(isAdd: boolean): ContainerChangeClass {
    return isAdd ? CChangesInlineLevelSdtAddItem : CChangesInlineLevelSdtRemoveItem;
  }

  override IsForm(): boolean {
    return this.Pr.FormPr !== undefined;
  }
  override SetParagraph(paragraph: Paragraph | null): void {
    super.SetParagraph(paragraph);
    // A form that is built before it has a paragraph is registered here, when it gets one.
    if (paragraph && this.IsForm()) registerForm(this);
  }

  override RemoveFromContent(position: number, count: number, isUpdatePositions?: boolean): void {
    // Without this the document would be told of a change although nothing was removed.
    if (count <= 0) return;
    super.RemoveFromContent(position, count, isUpdatePositions);
    // The document hears of it after the removal, so it finds the content as it is now. The call
    // is made for controls that are no forms as well.
    this.GetLogicDocument()?.OnChangeForm?.(this);
  }

  /** A part of the control has the same settings, but it is another one. */
  createLike(): CInlineLevelSdt {
    const control = new CInlineLevelSdt();
    // The settings come without the id, which belongs to one control, and without FormPr.
    control.Pr = this.Pr.copyWithContent();
    return control;
  }

  override Copy(isSelected = false, options?: CopyOptions): CInlineLevelSdt {
    // The check is off only while the content is being copied. The two calls belong together, and
    // a return between them would leave it off.
    History.skipFormFillingLockCheck(true);
    const copy = super.Copy(isSelected, options) as CInlineLevelSdt;
    History.skipFormFillingLockCheck(false);
    // The name has to be set before the end of this method, where an empty copy is filled with its
    // placeholder.
    copy.SetPlaceholder(this.private_CopyPlaceholder());
    const form = this.Pr.FormPr?.Copy();
    // The copied settings lack FormPr, so the history notes a change from undefined to the new
    // record, and the next line makes it.
    if (form) History.Add(new CChangesSdtPrFormPr(copy, undefined, form));
    copy.Pr.FormPr = form;
    // When the copy got its paragraph it was no form yet, so SetParagraph could not register it. A
    // copy still without a paragraph is left to SetParagraph.
    if (copy.Paragraph && copy.IsForm()) registerForm(copy);
    if (copy.Paragraph && copy.IsEmpty()) copy.private_ReplaceContentWithPlaceHolder(false);
    return copy;
  }

  /** Whoever selects what is in a form takes the text; with the text around it, the form goes along. */
  override GetSelectedContent(selected: CSelectedContent): CParagraphContentBase | null {
    const copy = super.GetSelectedContent(selected) as CInlineLevelSdt | null;
    // A part of a text that is bound to data would become all of it again.
    if (copy && !this.IsForm() && !this.IsSelectedAll()) {
      // If only one item was selected, it goes along alone and the control stays behind. With two
      // or more the control is kept around them but loses its binding.
      if (copy.Content.length === 1) return copy.Content[0]!;
      copy.Pr.DataBinding = undefined;
    }
    if (!copy || !this.IsForm()) return copy;
    // Where forms are made, all of one is the form.
    const isForm = this.isClosedForm() && this.IsSelectedAll();
    // Unless all of a closed form is selected, a selection that this control surrounds yields just
    // the first item of the copy. In the other cases the copy becomes a form again below.
    if (!isForm && this.Paragraph?.itemsAroundSelection().includes(this)) return copy.Content[0]!;
    copy.Pr.FormPr = this.Pr.FormPr!.Copy();
    return copy;
  }

  /** A control stays one: it has lines of its own, or none. */
  override handleNewLine(): boolean {
    // Where the control may not have lines no break is added, but the answer is still true.
    if (this.hasLines()) this.Paragraph?.Add(new CRunBreak(break_Line));
    return true;
  }

  /** An empty control stays: it shows its placeholder. */
  override isDroppedWhenEmpty(): boolean {
    return false;
  }
  override IsSolid(): boolean {
    return !this.CanBeEdited();
  }

  Write_ToBinary2(writer: CMemory): void {
    // Read_FromBinary2 starts with the id, so the type must have been read before it is called.
    // The order of the rest has to be the same in both methods.
    writer.WriteLong(historyitem_type_InlineLevelSdt);
    writer.WriteString2(this.Id);
    this.Pr.Write_ToBinary(writer);
    writer.WriteLong(this.Content.length);
    // The items are written by id alone, not with their content.
    for (const item of this.Content) writer.WriteString2(item.Id);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    Object.assign(this, { Id: reader.GetString2() });
    // Fresh settings keep values from before out of what is read.
    this.Pr = new CSdtPr();
    this.Pr.Read_FromBinary(reader);
    this.readItems(reader);
  }
}
addMethods(CInlineLevelSdt, groups);
registerObjectClass(historyitem_type_InlineLevelSdt, () => new CInlineLevelSdt());
