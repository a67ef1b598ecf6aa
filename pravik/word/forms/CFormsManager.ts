import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { UserMaster } from './FormDocument.ts';
import { FormKeys } from './FormKeys.ts';
import { tieToRole } from './formChanges.ts';
import { formCopies } from './formCopies.ts';
import { formSteps } from './formSteps.ts';
import { formsData } from './formsData.ts';

const groups = [formSteps, formCopies, formsData] as const;

export interface CFormsManager extends MethodsIn<typeof groups> {}

/** Knows the forms of a document by their keys, and keeps those of one key alike. */
export class CFormsManager {
  /** All that have been forms of the document, in the order in which they came: a deleted one may return. */
  private readonly forms = new Set<CInlineLevelSdt>();
  /** By form key, or by the key of their group; made when somebody asks. */
  private byKey: Map<string, CInlineLevelSdt[]> | null = null;

  /** What the running command has changed: what forms hold, and their settings. */
  readonly changed = new Set<CInlineLevelSdt>();
  readonly changedSettings = new Set<CInlineLevelSdt>();
  /** Changes go to other forms: they are not noted again. */
  isCopying = false;
  private readonly keys = new FormKeys(() => this.GetAllForms());

  constructor(readonly LogicDocument: CDocument) {}

  Register(form: ContentControl): void {
    // What comes from elsewhere names its role.
    tieToRole(form, form.Pr.FormPr!);
    this.forms.add(form as CInlineLevelSdt);
    this.byKey = null;
    // A chosen button that comes into its group is the one that is chosen there.
    if (this.LogicDocument.Action.Start && form.IsRadioButton() && form.IsCheckBoxChecked())
      this.noteChange(form as CInlineLevelSdt);
  }
  Unregister(form: ContentControl): void {
    this.forms.delete(form as CInlineLevelSdt);
    this.byKey = null;
  }

  forgetKeys(): void {
    this.byKey = null;
  }
  GetKeyGenerator(): FormKeys {
    return this.keys;
  }

  /** A form that stands in the document. */
  IsValidForm(form: ContentControl | null | undefined): boolean {
    return form?.IsForm() === true && form.IsInDocument();
  }

  /** In reading order; those outside the main text come last. */
  GetAllForms(): CInlineLevelSdt[] {
    if (this.forms.size === 0) return [];
    const found = new Set<CInlineLevelSdt>();
    for (const control of this.LogicDocument.GetAllContentControls())
      if (control.IsForm() && !control.IsBlockLevel()) found.add(control as CInlineLevelSdt);
    for (const form of this.forms) if (!found.has(form) && form.IsInDocument()) found.add(form);
    return [...found];
  }

  /** The same in any order, which takes no walk through the text. */
  getFormsInDocument(): CInlineLevelSdt[] {
    return [...this.forms].filter((form) => form.IsInDocument());
  }

  /** Whether anything is checked by a regular expression. */
  hasPatterns(): boolean {
    return this.getFormsInDocument().some((form) => form.GetTextFormPr()?.GetFormat().GetRegExp());
  }

  private formsOfKey(key: string): CInlineLevelSdt[] {
    if (!this.byKey) {
      this.byKey = new Map();
      for (const form of this.forms) {
        const own = form.GetValueKey();
        // A check box with a label is the box within.
        if (!own || form.IsLabeledCheckBox()) continue;
        const list = this.byKey.get(own);
        if (list) list.push(form);
        else this.byKey.set(own, [form]);
      }
    }
    return (this.byKey.get(key) ?? []).filter((form) => form.IsInDocument());
  }

  /** The forms of a key, or those of one kind among them. */
  GetAllFormsByKey(key: string, type?: number | null): CInlineLevelSdt[] {
    return this.formsOfKey(key).filter(
      (form) => !form.IsRadioButton() && (type === undefined || form.GetSpecificType() === type),
    );
  }
  GetRadioButtons(groupKey: string | undefined): CInlineLevelSdt[] {
    return groupKey ? this.formsOfKey(groupKey).filter((form) => form.IsRadioButton()) : [];
  }

  /** Whoever fills the form in; null for everybody. */
  GetUserMasterByForm(form: ContentControl): UserMaster | null {
    return (form.GetMainForm() ?? form).GetFormPr()?.GetFieldMaster()?.getFirstUser() ?? null;
  }
}
addMethods(CFormsManager, groups);
