import { historydescription_Document_FillForms } from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { refusedForms } from '../../common/base/refusedForms.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import type { EditorKeyEvent } from '../../common/view/input/types.ts';
import { CPresentation } from '../../slide/model/CPresentation.ts';
import type { FormData, GivenFormValue } from '../../word/forms/formsData.ts';
import { type CBaseField, fieldFlags } from '../fields/CBaseField.ts';
import { isBox } from '../view/FieldEditor.ts';
import type { PdfSource } from '../view/PdfPictures.ts';
import type { CPDFDoc } from './CPDFDoc.ts';

const { prototype: base } = CPresentation;
const tabKey = 9;

const typeNames = { text: 'text', check: 'checkBox', radio: 'radio', combo: 'comboBox', list: 'dropDownList' } as const;

/** How hosts know the kind of a field: as that of a form in a text. Only some lists take what they don't offer. */
function typeOf({ kind, record }: CBaseField): (typeof typeNames)[keyof typeof typeNames] | null {
  if (kind === 'combo' && !(record!.flags & fieldFlags.editable)) return typeNames.list;
  return kind in typeNames ? typeNames[kind as keyof typeof typeNames] : null;
}

/** Filling a form in, from one field to the next, and by what a host knows. */
export const pdfFilling = methodsOf<CPDFDoc>()({
  /** Those that people fill in, in the order of the pages. */
  getFillingFields(): CBaseField[] {
    return this.getShownFields().filter((field) => this.canFill(field));
  },
  getShownFields(): CBaseField[] {
    return this.pdfPages.flatMap((_, index) => this.shownFieldsOfPage(index));
  },

  /** Where keys and the buttons of a phone stop: one of several radio buttons stands for all. */
  getFillingStops(): CBaseField[] {
    return this.getShownFields().filter((field) => {
      if (!this.canFill(field)) return this.isButton(field);
      if (field.kind !== 'radio') return true;
      const group = this.radioButtonsWith(field);
      return field === (group.find(({ record, value }) => value === record!.exportValue) ?? group[0]);
    });
  },
  radioButtonsWith(field: CBaseField): CBaseField[] {
    return this.GetAllWidgets(field.GetFullName()).filter((other) => this.canFill(other) && !other.record!.isHidden);
  },

  goToField(field: CBaseField): void {
    const page = this.pdfPages.findIndex((_, index) => this.fieldsOfPage(index).includes(field));
    if (page < 0) return;
    const [left, top, , bottom] = field.record!.rect.map((value) => value * g_dKoef_pt_to_mm);
    this.turnToPage(page);
    this.DrawingDocument?.m_oWordControl.showPlace(left!, top!, bottom! - top!, page);
    this.fieldEditor.open(field, page);
  },

  hasFillingPlaces(): boolean {
    return this.getFillingFields().length > 0;
  },
  MoveToFillingForm(isNext = true): boolean {
    const fields = this.getFillingStops();
    const { lastField } = this;
    if (!fields.length || !this.fieldEditor.close(true)) return false;
    const at = lastField ? fields.indexOf(lastField) : -1;
    const next = at < 0 ? (isNext ? 0 : -1) : at + (isNext ? 1 : -1);
    this.goToField(fields.at(next % fields.length)!);
    return true;
  },

  /** The tab key begins with the fields, unless it leads from drawing to drawing or belongs to a text. */
  OnKeyDown(event: EditorKeyEvent): boolean {
    const { keyCode, ctrlKey, altKey, shiftKey } = event;
    const isFree = !this.targetContent && !this.getGraphicController(this.CurPage)?.hasDrawings();
    if (keyCode === tabKey && !ctrlKey && !altKey && isFree && this.MoveToFillingForm(!shiftKey)) return true;
    return base.OnKeyDown.call(this, event);
  },

  isInWrittenField(): boolean {
    return this.fieldEditor.isWriting;
  },

  clearFilling(): void {
    this.fieldEditor.close(false);
    this.runAction(historydescription_Document_FillForms, () => {
      const names = new Set(this.getFillingFields().map((field) => field.GetFullName()));
      for (const field of this.fields) if (names.has(field.GetFullName())) field.SetValue('');
      this.calculateFields();
      this.UpdateUndoRedo();
    });
  },

  /** The first field that has to be filled in and is empty. */
  getMissingField(): CBaseField | null {
    const isMissing = (field: CBaseField): boolean =>
      (field.record!.flags & fieldFlags.required) !== 0 && field.value === '';
    return this.getFillingFields().find(isMissing) ?? null;
  },

  getFormsData(): FormData[] {
    const keyOf = (source: PdfSource | null): string => `${source?.file}:${source?.index}`;
    const pages = new Set(this.pdfPages.map(({ source }) => keyOf(source)));
    const shown = this.fields.filter(({ source }) => pages.has(keyOf(source)));
    const names = [...new Set(shown.map((field) => field.GetFullName()))];
    return names.flatMap((key) => {
      const widgets = this.GetAllWidgets(key);
      const [field] = widgets;
      const type = field ? typeOf(field) : null;
      if (!field || !type) return [];
      const value = field.kind === 'check' ? field.value !== '' : field.value;
      const choices = field.kind === 'radio' ? widgets.map(({ record }) => record!.exportValue) : field.record!.options;
      const options = choices.map((label) => ({ value: label, label }));
      const isMultiple = field.kind === 'list' && (field.record!.flags & fieldFlags.multiSelect) !== 0;
      const more = { ...(options.length && { options }), ...(isMultiple && { isMultiple }) };
      return [{ key, tag: '', value, type, role: undefined, roleColor: undefined, ...more }];
    });
  },

  /** Fills in fields by their names, as one step to undo. Answers whether it could, and fails where one refuses its value. */
  setFormsData(entries: readonly GivenFormValue[]): boolean {
    if (this.isReadOnly) return false;
    const refused: string[] = [];
    this.runAction(historydescription_Document_FillForms, () => {
      for (const { key, value } of entries) {
        const widgets = this.GetAllWidgets(String(key));
        const [field] = widgets;
        if (!field || (typeof value !== 'string' && typeof value !== 'boolean')) continue;
        const given = isBox(field) && typeof value === 'boolean' ? (value ? field.record!.exportValue : '') : value;
        const entered = this.readGiven(field, String(given));
        if (entered === null) refused.push(String(key));
        else for (const widget of widgets) widget.SetValue(entered);
      }
      this.calculateFields();
      this.UpdateUndoRedo();
    });
    if (refused.length > 0) throw refusedForms(refused);
    return true;
  },
});
