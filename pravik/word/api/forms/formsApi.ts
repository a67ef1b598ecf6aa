import { fromBase64 } from '../../../common/base/codecs/plainBase64.ts';
import {
  historydescription_Document_ChangeFormRoles,
  historydescription_Document_FillForms,
} from '../../../common/base/codes/historyDescriptions.ts';
import { changestype_ContentControl_Properties } from '../../../common/base/codes/lockChecks.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { refusedForms } from '../../../common/base/refusedForms.ts';
import type { kwe_CColor } from '../../../common/format/interface/kwe_CColor.ts';
import type { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import type { CContentControlPr } from '../../controls/CContentControlPr.ts';
import type { CComplexField } from '../../fields/CComplexField.ts';
import type { FormRole, PlainRole } from '../../forms/FormDocument.ts';
import type { FormData, GivenFormValue } from '../../forms/formsData.ts';
import type { FormKind } from '../../forms/makeForm.ts';
import { borderOf, shadeOf } from '../../interface/formattingState.ts';
import { kwe_CTextBorder } from '../../interface/paragraphRecords.ts';
import { borderFrom } from '../formatting/paragraphFormattingApi.ts';
import type { kwe_docs_api } from '../kwe_docs_api.ts';

/** A picture as text: nothing but that is taken from outside, and no address is ever fetched. */
const pictureData = /^data:(image\/[\w+.-]+);base64,([\w+/=\s]+)$/;

function pictureOf(value: unknown): Blob | null {
  const [, type, letters] = (typeof value === 'string' && pictureData.exec(value)) || [];
  const bytes = letters && fromBase64(letters);
  return bytes ? new Blob([bytes], { type }) : null;
}

export interface Highlights {
  readonly forms: CDocumentColor | null;
  readonly controls: CDocumentColor | null;
}

/** The forms of the document by their keys, for the page around the editor and for scripts. */
export const formsApi = methodsOf<kwe_docs_api>()({
  /** What all forms hold: an entry for each key, in reading order; behind them those of older documents, by their names. */
  GetAllFormsData(): FormData[] {
    const document = this.logicDocument;
    return document ? [...document.GetFormsManager().GetAllFormsData(), ...document.describeFormFields()] : [];
  },

  /** Fills in forms by their keys, as one step to undo; fails where one does not take its value. Others are passed over. */
  async SetAllFormsData(entries: readonly GivenFormValue[]): Promise<boolean> {
    if (!Array.isArray(entries)) return false;
    const own = await Promise.all(
      entries.map(async (entry: GivenFormValue | null) => {
        const file = pictureOf(entry?.value);
        const picture = file && (await this.takePicture(file));
        if (file && !picture) throw new Error(`The picture for "${entry?.key}" can't be read.`);
        return picture ? { ...entry, value: picture.name } : entry;
      }),
    );
    const document = this.logicDocument;
    if (!document) return false;
    const forms = document.GetFormsManager();
    const refused: string[] = [];
    const fill = (): void => {
      refused.push(...forms.SetAllFormsData(own), ...document.fillFormFields(own));
    };
    const isFilled = document.edit(historydescription_Document_FillForms, fill, undefined, {
      changeType: changestype_ContentControl_Properties,
      elements: [...forms.GetAllForms(), ...document.elementsOfFormFields()],
    });
    if (refused.length > 0) throw refusedForms(refused);
    return isFilled;
  },

  SetFormValue(key: string, value: GivenFormValue['value']): Promise<boolean> {
    return this.SetAllFormsData([{ key, value }]);
  },

  /** Chooses an item of the list in a form of an older document. */
  kwe_chooseFieldItem(field: CComplexField, index: number): boolean {
    return this.logicDocument?.chooseFieldItem(field, index) ?? false;
  },

  // Making forms

  /** Makes a form of what is selected, or an empty one at the cursor. Answers its id. */
  kwe_addForm(kind: FormKind): string | null {
    return this.logicDocument?.addForm(kind)?.Id ?? null;
  },
  kwe_isFormSelected(): boolean {
    return !this.isViewMode && this.logicDocument?.getSelectedForm() != null;
  },
  /** The settings of the control at the cursor, or with an id. */
  kwe_getFormSettings(id?: string): CContentControlPr | null {
    const { logicDocument: document } = this;
    const control = id === undefined ? document?.getNearestControl() : document?.getControl(id);
    return (control?.GetInnerCheckBox() ?? control)?.GetContentControlPr() ?? null;
  },
  /** The colour behind a form, and that of the line around it or around its cells; null for what it hasn't got. */
  kwe_getFormColors({ FormPr, TextFormPr }: CContentControlPr): { ground: kwe_CColor | null; line: kwe_CColor | null } {
    const border = (TextFormPr?.IsComb() && TextFormPr.CombBorder) || FormPr?.Border;
    const document = this.logicDocument!;
    const line = border?.IsNone() ? null : borderOf(border, document)?.Color;
    return { ground: shadeOf(FormPr?.Shd, document) ?? null, line: line ?? null };
  },
  /** Gives the settings of a form a line of a colour, or takes it away. */
  kwe_setFormLine({ FormPr, TextFormPr }: CContentControlPr, Color: kwe_CColor | null): void {
    const old = borderOf(FormPr?.Border, this.logicDocument!);
    const border = Color ? borderFrom(new kwe_CTextBorder({ ...old, Value: 1, Color })) : undefined;
    if (FormPr) FormPr.Border = border;
    // Without lines of their own, cells have that of the form.
    if (TextFormPr) TextFormPr.CombBorder = undefined;
  },
  /** A field of the kind that older programs fill in. */
  kwe_AddFormTextField(name: string, text?: string): void {
    this.logicDocument?.AddFormTextField(name, text);
  },
  /** Gives a form a frame that stays as large as it is, or lets it be as long as its text. */
  kwe_ConvertFormFixedType(id: string, isFixed: boolean): boolean {
    return this.logicDocument?.ConvertFormFixedType(id, isFixed) ?? false;
  },
  kwe_StretchFormToCell(id: string): boolean {
    return this.logicDocument?.StretchFormToCell(id) ?? false;
  },
  /** Turns all forms into plain controls. */
  kwe_DocxfToDocx(): void {
    this.logicDocument?.DocxfToDocx();
  },

  /** How forms and plain controls are marked on the screen; null marks none. */
  kwe_getHighlights(): Highlights {
    const { logicDocument: document } = this;
    const isMarked = document?.GetSdtGlobalShowHighlight();
    return {
      forms: document?.GetSpecialFormsHighlight()?.Copy() ?? null,
      controls: isMarked ? document!.GetSdtGlobalColor().Copy() : null,
    };
  },
  kwe_setHighlights({ forms, controls }: Highlights): boolean {
    return this.logicDocument?.setHighlights(forms, controls) ?? false;
  },

  /** Who fills in the forms, as plain values: they can be changed and handed back. */
  kwe_getFormRoles(): FormRole[] {
    return this.logicDocument?.GetVelformDocument().describeRoles() ?? [];
  },
  kwe_setFormRoles(roles: readonly PlainRole[]): boolean {
    const document = this.logicDocument;
    const change = (): void => document?.GetVelformDocument().setRoles(roles);
    return document?.edit(historydescription_Document_ChangeFormRoles, change) ?? false;
  },
  kwe_getCurrentFormRole(): string | null {
    return this.logicDocument?.GetVelformDocument().getCurrentRole() ?? null;
  },
  /** Whose forms are being filled in; null for those of everybody. */
  kwe_setCurrentFormRole(name: string | null): void {
    const document = this.logicDocument;
    document?.GetVelformDocument().setCurrentRole(name);
    document?.Redraw(-1, -1);
  },
});
