import { fieldtype_FORMULA, fieldtype_REF } from '../../../common/base/codes/fieldTypes.ts';
import {
  historydescription_Document_AddMailMergeField,
  historydescription_Document_PreviewMailMerge,
} from '../../../common/base/codes/historyDescriptions.ts';
import { editor, History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CComplexField } from '../../fields/CComplexField.ts';
import { isCondition } from '../../fields/conditions.ts';
import { withSources } from '../../fields/fieldOrder.ts';
import { CFieldInstructionMERGEFIELD } from '../../fields/instructions/plainInstructions.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CDocument } from '../CDocument.ts';

/** What one recipient has for each field. */
export type Recipient = Readonly<Record<string, string>>;

const nameOf = (field: CComplexField): string | null => {
  const instruction = field.GetInstruction();
  return instruction instanceof CFieldInstructionMERGEFIELD ? (instruction.Arguments[0] ?? null) : null;
};
/** The merge fields of some paragraphs, each with its name. */
export const mergeFieldsOf = (paragraphs: readonly Paragraph[]): [field: CComplexField, name: string][] =>
  [...new Set(paragraphs.flatMap((paragraph) => paragraph.GetAllFields(false)))].flatMap((field) => {
    const name = nameOf(field);
    return name === null ? [] : [[field, name]];
  });
/** Names with other signs than letters and numbers stand in quotes. */
export const codeOfMergeField = (name: string): string => `MERGEFIELD "${name.replace(/["\\]/g, '\\$&')}"`;

/** A letter for many: fields stand for what each recipient has. */
export const documentMailMerge = methodsOf<CDocument>()({
  SetMailMergeData(fields: readonly string[], recipients: readonly Recipient[]): void {
    this.EndPreview_MailMergeResult();
    this.MailMergeFields = fields;
    this.MailMergeMap = recipients;
  },

  /** A table with the names of the fields in its first row. */
  Get_MailMergeReceptionsList(): string[][] {
    const [first] = this.MailMergeMap ?? [];
    if (!first) return [[...(this.MailMergeFields ?? [])]];
    const names = Object.keys(first);
    return [names, ...this.MailMergeMap!.map((recipient) => names.map((name) => recipient[name] || ''))];
  },

  Add_MailMergeField(name: string): void {
    this.edit(historydescription_Document_AddMailMergeField, () => {
      const field = this.AddFieldWithInstruction(codeOfMergeField(name));
      field?.replaceValue([field.valueRun(`«${name}»`)]);
      field?.MoveCursorOutsideElement();
    });
  },

  /** Puts the values of a recipient into the merge fields of all texts. */
  Update_MailMergeFields(recipient: Recipient): void {
    const own = new Set<CComplexField>();
    for (const [field, name] of mergeFieldsOf(this.getParagraphsOfAllTexts({ All: true }))) {
      if (!Object.hasOwn(recipient, name) || !field.HaveValuePart()) continue;
      field.replaceValue([field.valueRun(recipient[name]!)]);
      own.add(field);
    }
    // What each recipient has decides on the texts that hang on conditions, and on what repeats it or reckons with it.
    for (const [field, sources] of withSources(this.getAllFields())) {
      if (own.has(field) || !field.isInText()) continue;
      const isOwn = isCondition(field.InstructionLine)
        ? field.chosenText() !== null
        : sources.some((source) => own.has(source)) &&
          (field.CheckType(fieldtype_REF) || field.CheckType(fieldtype_FORMULA));
      if (isOwn && field.Update(false, false)) own.add(field);
    }
  },

  /** Shows the letter as a recipient gets it. Nobody can change it then, and its file stays as it was. */
  Preview_MailMergeResult(index: number): void {
    const recipient = this.MailMergeMap?.[index];
    if (!recipient) return;
    this.withMergedText(() => this.Update_MailMergeFields(recipient));
    editor?.sendEvent('kwe_onPreviewMailMergeResult', index);
  },

  /** Changes the text as long as somebody looks at it. */
  withMergedText(change: () => void): void {
    if (this.MailMergePreview) this.changeBack(() => History.Undo?.() ?? null);
    else {
      this.RemoveSelection();
      this.templateBinary = editor?.kwe_getEditorBinary?.() ?? null;
      History.SaveRedoPoints?.();
      this.MailMergePreview = true;
    }
    this.withoutTracking(() =>
      this.runAction(
        historydescription_Document_PreviewMailMerge,
        () => {
          change();
          this.Recalculate();
        },
        undefined,
        { isCheckEmpty: false },
      ),
    );
  },

  EndPreview_MailMergeResult(): void {
    if (!this.MailMergePreview) return;
    this.changeBack(() => History.Undo?.() ?? null);
    History.PopRedoPoints?.();
    this.MailMergePreview = false;
    this.templateBinary = null;
    this.UpdateUndoRedo();
    editor?.sendEvent('kwe_onPreviewMailMergeResult', -1);
  },
});
