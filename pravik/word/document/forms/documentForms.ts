import {
  historydescription_Document_AddContentControl,
  historydescription_Document_AddFormTextField,
  historydescription_Document_ChangeContentControl,
  historydescription_Document_ConvertFormFixedType,
  historydescription_Document_Docxf_To_Docx,
  historydescription_Document_MarkForms,
  historydescription_Document_SetContentControlTextPlaceholder,
  historydescription_Document_StretchFormToCell,
} from '../../../common/base/codes/historyDescriptions.ts';
import {
  changestype_ContentControl_Add,
  changestype_ContentControl_Properties,
  changestype_Paragraph_Properties,
} from '../../../common/base/codes/lockChecks.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { getParaDrawing } from '../../../common/format/shape/getParaDrawing.ts';
import { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import type { TextStepCode } from '../../../common/history/textSteps.ts';
import type { CShape } from '../../../common/shapes/objects/CShape.ts';
import type { CDocumentContent } from '../../content/CDocumentContent.ts';
import type { CBlockLevelSdt } from '../../controls/CBlockLevelSdt.ts';
import type { CInlineLevelSdt } from '../../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../../controls/ContentControl.ts';
import { FFData, FFTextInput } from '../../fields/FFData.ts';
import { makeField } from '../../fields/newField.ts';
import type { CSdtComplexFormPr, CSdtFormPr, CSdtTextFormPr } from '../../forms/formRecords.ts';
import { type FormKind, makeForm } from '../../forms/makeForm.ts';
import type { CDocument } from '../CDocument.ts';
import { markControls, markForms } from './formHighlights.ts';

/** Forms of which nobody has said how they are marked. */
const usualMark = new CDocumentColor(223, 226, 255);
const emptyPrompt = '\u00a0'.repeat(4);

/** Making forms: what others are to fill in, how that looks, and the way back to a plain document. */
export const documentForms = methodsOf<CDocument>()({
  /** Makes a form of what is selected, or an empty one at the cursor. */
  addForm(kind: FormKind): CInlineLevelSdt | null {
    if (!this.takesControls()) return null;
    let made: CInlineLevelSdt | null = null;
    const add = (): void => {
      this.leaveBoxWithLabel();
      made = makeForm(this.getTargetContent(), kind, this.FormsManager);
      // Whoever makes it goes on writing behind it; what has parts of its own gets them next.
      this.RemoveSelection();
      if (made?.IsComplexForm()) made.MoveCursorToContentControl(false);
      else made?.MoveCursorOutsideElement(false);
    };
    this.edit(historydescription_Document_AddContentControl, add, undefined, {
      changeType: changestype_ContentControl_Add,
    });
    return made;
  },

  /** Beside a box and its label there is no place for another form: it comes behind them. */
  leaveBoxWithLabel(): void {
    const labelled = this.getControlsAtCursor().find((one) => one.IsLabeledCheckBox()) as CInlineLevelSdt | undefined;
    if (!labelled) return;
    const isBefore = !this.IsSelectionUse() && labelled.Cursor_Is_Start();
    this.RemoveSelection();
    labelled.MoveCursorOutsideElement(isBefore);
  },

  /** Where forms are made, nobody types into them: at the edge of one, what is typed comes beside it. */
  leaveClosedForm(): void {
    if (this.IsSelectionUse() || this.IsFillingFormMode()) return;
    const control = this.getCurrentControl();
    const form = control?.isClosedForm() ? control.GetMainForm() : null;
    if (!form || form.IsFixedForm()) return;
    const isAtEnd = form.Cursor_Is_End();
    if (isAtEnd || form.Cursor_Is_Start()) form.MoveCursorOutsideElement(!isAtEnd);
  },

  /** What is typed on the box of a form becomes its label: nothing else is to be typed then. */
  private_CheckForbiddenPlaceOnTextAdd(value: string | number | readonly number[]): boolean {
    const box = this.IsFillingFormMode() ? null : this.getCurrentControl();
    if (!box?.IsCheckBox() || !box.IsForm() || box.GetMainForm() !== box) return true;
    const label = typeof value === 'string' ? value : String.fromCodePoint(...([value].flat() as number[]));
    if (!this.setCheckBoxLabel(box.Id, label)) return true;
    this.RemoveSelection();
    box.MoveCursorToContentControl(false);
    this.afterMove(true);
    return false;
  },

  /** Other boxes have text beside them only: the cursor goes there before something is typed. */
  leaveCheckBox(): void {
    const control = this.IsFillingFormMode() ? null : this.getCurrentControl();
    if (!control?.IsCheckBox() || 'members' in control) return;
    const box = control as CInlineLevelSdt | CBlockLevelSdt;
    const isAtStart = 'Cursor_Is_Start' in box ? box.Cursor_Is_Start() : box.IsCursorAtBegin();
    this.RemoveSelection();
    box.MoveCursorOutsideForm(isAtStart && !box.IsForm());
  },

  /** In the frame of a form there is no place for a text beside it. */
  enterFixedForm(): void {
    const paragraph = this.GetCurrentParagraph(true);
    const content = paragraph?.Parent;
    const owner = (content?.GetParent?.() ?? null) as Partial<CShape> | null;
    if (!owner?.isForm?.() || (content as CDocumentContent).IsCursorInSpecialForm()) return;
    const at = paragraph!.Content.findIndex((item) => item.IsForm());
    const isBefore = paragraph!.CurPos.ContentPos < at;
    (paragraph!.Content[at] as CInlineLevelSdt | undefined)?.MoveCursorToContentControl(isBefore);
  },

  /** A press beside such a form is none on it, though no other text may be nearer: the cursor stands at its edge. */
  leaveFormBeside(x: number, y: number, page: number): void {
    const control = this.IsFillingFormMode() ? null : this.getCurrentControl();
    const form = control?.isClosedForm() ? control.GetMainForm() : null;
    if (!form || form.IsFixedForm() || this.findControlAt(x, y, page)) return;
    this.MoveCursorToContentControl(form.Id, this.toTarget(x, y)[0] < form.GetBoundingRect().X);
  },

  /** What is selected lies in such a form: nothing takes its place. */
  isOverClosedForm(): boolean {
    return this.IsSelectionUse() && !this.IsFillingFormMode() && this.getCurrentControl()?.isClosedForm() === true;
  },

  /** The form whose frame is selected. */
  getSelectedForm(): ContentControl | null {
    const [selected, ...others] = this.drawingsController?.hasDrawings() ? this.drawingsController.selectedObjects : [];
    const frame = selected && others.length === 0 ? getParaDrawing(selected) : null;
    return frame?.IsForm() ? frame.GetInnerForm() : null;
  },

  /** The control with the cursor, or the form that is selected; without one the form that ends right before it. */
  getNearestControl(): ContentControl | null {
    const selected = this.getSelectedForm();
    if (selected) return selected;
    const control = this.getCurrentControl();
    const paragraph = this.GetCurrentParagraph(true);
    if (control?.IsForm() || !paragraph || this.IsSelectionUse()) return control;
    const run = paragraph.getCurrentRun();
    const before = run?.State.ContentPos === 0 ? run.Parent?.Content[run.GetPosInParent() - 1] : undefined;
    return before?.IsForm() ? (before as CInlineLevelSdt) : control;
  },

  /** A form for a text: what is selected is its first text. The caller's command goes on. */
  AddContentControlTextForm(settings?: CSdtTextFormPr | null): CInlineLevelSdt | null {
    const form = makeForm(this.getTargetContent(), settings?.IsComb() ? 'comb' : 'text', this.FormsManager);
    if (!form || !settings) return form;
    const own = settings.Copy();
    own.SetComb(own.IsComb());
    form.SetTextFormPr(own);
    const { CombPlaceholderSymbol: sign } = own;
    if (own.IsComb() && sign) form.SetPlaceholderText(String.fromCodePoint(sign));
    return form;
  },

  /** A form that holds others. The caller's command goes on. */
  AddComplexForm(complex?: CSdtComplexFormPr | null, given?: CSdtFormPr | null): CInlineLevelSdt | null {
    const form = makeForm(this.getTargetContent(), 'complex', this.FormsManager);
    if (!form) return null;
    if (complex) form.SetComplexFormPr(complex);
    if (given) {
      const own = given.Copy();
      own.SetKey(given.GetKey() ?? form.GetFormKey());
      form.SetFormPr(own);
    }
    if (given?.GetFixed()) form.ConvertFormToFixed();
    return form;
  },

  /** A field of the kind that older programs fill in. */
  AddFormTextField(name: string, text = ''): void {
    this.edit(historydescription_Document_AddFormTextField, () => {
      const paragraph = this.GetCurrentParagraph(true);
      if (!paragraph?.bFromDocument) return;
      const data = new FFData();
      data.name = name;
      data.enabled = true;
      data.textInput = Object.assign(new FFTextInput(), { default: text });
      const { run, field } = makeField(paragraph, ' FORMTEXT ', this.GetDirectTextPr() ?? undefined, data);
      // An empty field has five wide spaces, so that it is seen.
      run.AddText(text || '\u2002'.repeat(5), run.Content.indexOf(field.GetEndChar()!));
      paragraph.Add(run);
      this.UpdateInterface();
    });
  },

  IsInFormField(isWithComplex = false, isOfCurrentUser = false): boolean {
    const control = this.getCurrentControl();
    if (control?.IsContentControlEquation()) return false;
    const isCounted = control && !control.IsBlockLevel() && (isWithComplex || !control.IsComplexForm());
    if (isCounted && isOfCurrentUser) return control.CheckVelformUserMaster();
    return Boolean(isCounted || control?.IsBlockLevel()) || this.isInOldForm();
  },

  // Single controls, by their ids

  ClearContentControl(id: string): ContentControl | null {
    const control = this.getControl(id);
    if (!control) return null;
    this.RemoveSelection();
    control.ClearContentControlExt();
    control.MoveCursorToContentControl(true);
    return control;
  },
  SelectContentControl(id: string): void {
    const control = this.getControl(id);
    if (control) this.selectControl(control);
  },
  MoveCursorToContentControl(id: string, isBegin = true): void {
    const control = this.getControl(id);
    if (!control) return;
    this.RemoveSelection();
    control.MoveCursorToContentControl(isBegin);
    this.UpdateSelection();
    this.UpdateInterface();
  },
  SetContentControlText(text: string, control: ContentControl | null): void {
    if (text) this.setControlText(control, text);
  },
  SetContentControlTextPlaceholder(text: string, control: ContentControl | null): void {
    if (!control) return;
    const change = (): void => {
      control.SetPlaceholderText(text || emptyPrompt);
    };
    this.edit(historydescription_Document_SetContentControlTextPlaceholder, change, undefined, {
      changeType: changestype_ContentControl_Properties,
      elements: [control],
    });
  },

  /** The text beside a check box; none takes it away. */
  setCheckBoxLabel(id: string, label: string): boolean {
    const control = this.getControl(id);
    const main = control?.GetMainForm();
    const form = main?.IsLabeledCheckBox() ? main : (control as CInlineLevelSdt | null);
    if (!form?.IsForm() || !(form.IsCheckBox() || form.IsLabeledCheckBox())) return false;
    return this.editForm(form, historydescription_Document_ChangeContentControl, () => form.SetCheckBoxLabel(label));
  },

  editForm(form: CInlineLevelSdt, description: TextStepCode, change: () => void): boolean {
    return this.edit(description, change, undefined, {
      changeType: changestype_Paragraph_Properties,
      elements: form.Paragraph ? [form.Paragraph] : [],
    });
  },

  // Forms of a fixed size

  getMainFormById(id: string): CInlineLevelSdt | null {
    return this.getControl(id)?.GetMainForm() ?? null;
  },

  /** Gives a form a frame of its own in the text, or takes it out of that. */
  ConvertFormFixedType(id: string, isFixed: boolean): boolean {
    const form = this.getMainFormById(id);
    if (!form || form.IsFixedForm() === isFixed) return false;
    const isInShape = form.Paragraph?.Parent?.IsDrawingShape() === true;
    if (isFixed && isInShape) return false;
    return this.editForm(form, historydescription_Document_ConvertFormFixedType, () => {
      this.RemoveSelection();
      if (isFixed) form.ConvertFormToFixed()?.SelectAsDrawing();
      else {
        form.ConvertFormToInline();
        form.SelectContentControl();
      }
    });
  },

  /** The frame of a form covers the cell that it stands in. */
  StretchFormToCell(id: string): boolean {
    const form = this.getMainFormById(id);
    if (!form || form.isContentLocked()) return false;
    let isDone = false;
    const stretch = (): void => {
      isDone = form.StretchFormToCell() === true;
    };
    return this.editForm(form, historydescription_Document_StretchFormToCell, stretch) && isDone;
  },

  /** Empties all forms, unless their locks forbid that, as one step to undo. */
  clearForms(): boolean {
    const forms = this.FormsManager.GetAllForms().filter((form) => form.IsMainForm() && !form.isContentLocked());
    return this.emptyFields(
      forms,
      this.getNamedFormFields().map(([, field]) => field),
    );
  },

  /** What others would fill in becomes a part of the document that anybody edits. */
  DocxfToDocx(isUseHistory = true): void {
    const change = (): void => {
      for (const form of this.FormsManager.GetAllForms()) this.makePlain(form);
    };
    if (!isUseHistory) change();
    else this.edit(historydescription_Document_Docxf_To_Docx, change);
  },

  makePlain(form: CInlineLevelSdt): void {
    if (form.IsComplexForm()) form.SetComplexFormPr(undefined);
    const frame = form.getFrameDrawing();
    if (frame?.Get_ParentParagraph()?.Parent?.IsDrawingShape()) form.ConvertFormToInline();
    else frame?.SetForm(false);
    const box = form.GetCheckBoxPr()?.Copy();
    if (box?.GroupKey !== undefined) {
      box.GroupKey = undefined;
      form.SetCheckBoxPr(box);
    }
    form.SetPictureFormPr(undefined);
    form.SetTextFormPr(undefined);
    form.SetFormPr(undefined);
  },

  // How what is there to be filled in is marked

  GetSdtGlobalShowHighlight(): boolean {
    return this.Settings.SdtSettings.ShowHighlight;
  },
  GetSdtGlobalColor(): CDocumentColor {
    return this.Settings.SdtSettings.Color!;
  },
  SetSdtGlobalShowHighlight(isShown: boolean): void {
    markControls(this, (settings) => Object.assign(settings, { ShowHighlight: isShown }));
  },
  SetSdtGlobalColor(r: number, g: number, b: number): void {
    markControls(this, (settings) => Object.assign(settings, { Color: new CDocumentColor(r, g, b) }));
  },
  GetSpecialFormsHighlight(): CDocumentColor | null {
    const color = this.Settings.SpecialFormsSettings.Highlight ?? usualMark;
    return color.IsAuto() ? null : color;
  },
  /** Without a colour, forms are not marked. */
  SetSpecialFormsHighlight(r?: number, g = 0, b = 0): void {
    markForms(this, r === undefined ? new CDocumentColor(0, 0, 0, true) : new CDocumentColor(r, g, b));
  },

  /** The colours of forms and of plain controls, as one step to undo; null marks none. */
  setHighlights(forms: CDocumentColor | null, controls: CDocumentColor | null): boolean {
    return this.edit(historydescription_Document_MarkForms, () => {
      this.SetSpecialFormsHighlight(...(forms ? ([forms.r, forms.g, forms.b] as const) : []));
      if (controls) this.SetSdtGlobalColor(controls.r, controls.g, controls.b);
      this.SetSdtGlobalShowHighlight(controls !== null);
    });
  },
});
