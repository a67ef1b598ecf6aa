import { fieldtype_FORMULA, fieldtype_PAGEREF } from '../../common/base/codes/fieldTypes.ts';
import {
  historydescription_Document_AddAddinField,
  historydescription_Document_AddComplexField,
  historydescription_Document_AddCrossRef,
  historydescription_Document_AddDateTimeField,
  historydescription_Document_AddTableFormula,
  historydescription_Document_ChangeTableFormula,
  historydescription_Document_EditComplexFieldInstruction,
  historydescription_Document_RemoveComplexFieldWrapper,
} from '../../common/base/codes/historyDescriptions.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { type CultureInfo, toFieldPicture } from '../../common/numbers/index.ts';
import type { CDocument } from '../document/CDocument.ts';
import { CAddTextSettings } from '../document/commands/CAddTextSettings.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import { codeOfPicture, cultureWith } from '../fields/formulas/numberPicture.ts';
import { TableNumbers } from '../fields/formulas/tableNumbers.ts';
import { c_oKweDocumentRefenceToType, getRefInstruction } from '../fields/instructions/referenceInstructions.ts';
import { makeField } from '../fields/newField.ts';
import { signOfRecipient } from '../fields/signOfRecipient.ts';
import type { CFootEndnote } from '../notes/CFootEndnote.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';

const To = c_oKweDocumentRefenceToType;
const usualLanguage = 1033;

/** What an add-in keeps in a field, and what is seen of it. */
export interface AddinFieldData {
  readonly FieldId?: string | null;
  readonly Value: string;
  readonly Content?: string;
}
const emptyContent = '    ';

/** A date and time as the interface describes it. */
export interface DateTimeSettings {
  get_Lang(): number | null | undefined;
  /** Whether it is always the present one. */
  get_Update(): boolean;
  get_Format(): string;
  /** What to write where it stays as it is. */
  get_String(): string;
}

/** How a formula at the cursor writes its numbers. */
const cultureOfNumbers = (document: CDocument): CultureInfo =>
  cultureWith(document.GetDecimalSymbol(), document.GetCalculatedTextPr()?.Lang.Val);

/** Fields that people put into the text: any code, dates, references, and formulas of tables. */
export const documentFieldCommands = methodsOf<CDocument>()({
  /** Puts a field at the cursor, within the step in hand, and the cursor behind it. */
  AddFieldWithInstruction(line: string, textPr?: CTextPr): CComplexField | null {
    if (!line.trim()) return null;
    if (this.IsSelectionUse()) this.onTarget('Remove', 1, false, true, true);
    const paragraph = this.GetCurrentParagraph(true);
    if (!paragraph) return null;
    const { run, field } = makeField(paragraph, line, textPr ?? this.GetDirectTextPr() ?? undefined);
    paragraph.addItemAtCursor(run);
    this.updateNewCode(field);
    field.MoveCursorOutsideElement();
    if (paragraph.bFromDocument) return field;
    // The texts of charts and diagrams have no fields: what it says stays.
    field.RemoveFieldWrap();
    return null;
  },

  /** Pages can be counted, and have their numbers, once the text is laid out to its end. */
  updateNewCode(field: CComplexField): void {
    const isAboutPages = field.countsPages() || field.CheckType(fieldtype_PAGEREF);
    if (isAboutPages && this.FullRecalc.Continue) this.RecalculateAllAtOnce();
    field.Update(false, false);
    // People see where something of the recipients will stand.
    const sign = signOfRecipient(field);
    if (sign !== null) field.replaceValue([field.valueRun(sign)]);
  },

  AddComplexField(instruction: string): CComplexField | null {
    if (!instruction.trim()) return null;
    let added: CComplexField | null = null;
    this.edit(historydescription_Document_AddComplexField, () => {
      added = this.AddFieldWithInstruction(instruction);
      if (!added || !instruction.includes('{')) return;
      added.ChangeInstruction(instruction);
      this.updateNewCode(added);
      added.MoveCursorOutsideElement();
    });
    return added;
  },

  /** A field in which an add-in keeps its data, at the cursor or in the place of the selected text. */
  AddAddinField(data: AddinFieldData): void {
    if (!data.Value) return;
    this.edit(historydescription_Document_AddAddinField, () => {
      const field = this.AddFieldWithInstruction(` ADDIN ${data.Value} `);
      field?.replaceValue([field.valueRun(data.Content || emptyContent)]);
      field?.MoveCursorOutsideElement();
    });
  },

  getAddinFields(): AddinFieldData[] {
    return this.getAllFields().flatMap((field) => {
      const [, Value] = /^\s*ADDIN\s(.*?)\s*$/is.exec(field.GetInstructionLine()) ?? [];
      return Value ? [{ FieldId: field.GetFieldId(), Value, Content: field.GetFieldValueText() }] : [];
    });
  },

  /** Whether there is such a field. */
  SelectAddinField(id: string): boolean {
    const field = this.getAllFields().find((one) => one.GetFieldId() === id);
    if (!field?.IsValid()) return false;
    field.SelectField();
    this.afterMove(true);
    return true;
  },

  /** The innermost field at the cursor, or the last one of the selection. */
  GetCurrentComplexField(): CComplexField | null {
    if (!this.IsSelectionUse()) return this.GetSelectedElementsInfo().GetComplexFields().at(-1) ?? null;
    const fields: CComplexField[] = [];
    for (const paragraph of this.getSelectedParagraphs()) paragraph.GetAllFields(true, fields);
    return fields.at(-1) ?? null;
  },

  /** False where nothing has changed. */
  EditComplexFieldInstruction(field: CComplexField, instruction: string): boolean {
    if (!field.IsValid() || field.codeInBraces() === instruction) return false;
    const elements = [...field.GetRelatedParagraphs(), ...this.elementsOfField(field)];
    const change = (): void => {
      field.ChangeInstruction(instruction);
      this.updateNewCode(field);
    };
    return this.edit(historydescription_Document_EditComplexFieldInstruction, change, undefined, { elements });
  },

  /** What a field shows becomes text. */
  RemoveComplexFieldWrapper(given?: CComplexField | null): void {
    const field = given ?? this.GetCurrentComplexField();
    if (!field) return;
    const elements = [...field.GetRelatedParagraphs(), ...this.elementsOfField(field)];
    const remove = (): void => field.RemoveFieldWrap();
    this.edit(historydescription_Document_RemoveComplexFieldWrapper, remove, undefined, { elements });
  },

  /** Shows the code of the field at the cursor, or of all fields of the selection, or what they say again. */
  ToggleFieldCodes(): void {
    const fields = this.IsSelectionUse()
      ? this.getSelectedParagraphs().flatMap((paragraph) => paragraph.GetAllFields(true))
      : [this.GetCurrentComplexField()];
    const toggle = (): void => {
      for (const field of new Set(fields)) field?.ToggleFieldCodes();
    };
    // Several stay selected: the same command leads back.
    if (fields.length > 1) this.keepingDocumentState(toggle);
    else toggle();
    this.areCodesShown = true;
    this.UpdateSelection();
    this.UpdateInterface();
  },

  /** What is typed into a code that is shown belongs to it. */
  typeIntoCode(value: string | number | readonly number[]): boolean {
    const paragraph = this.areCodesShown && !this.IsSelectionUse() ? this.GetCurrentParagraph(true) : null;
    const place = paragraph?.GetCurrentComplexFields().at(-1);
    const run = place?.IsFieldCode() ? paragraph!.getCurrentRun() : null;
    if (!run) return false;
    place!.ComplexField!.isRewritten = true;
    const letters = typeof value === 'string' ? value : String.fromCodePoint(...[value].flat());
    run.AddInstrText(letters, run.State.ContentPos);
    return true;
  },

  AddDateTime(settings: DateTimeSettings): void {
    const Lang = { Val: settings.get_Lang() ?? usualLanguage };
    if (!settings.get_Update()) {
      const options = new CAddTextSettings();
      const textPr = new CTextPr();
      textPr.Lang.Set_FromObject(Lang);
      options.SetTextPr(textPr);
      options.MoveCursorOutside(true);
      this.AddTextWithPr(settings.get_String(), options);
      return;
    }
    const textPr = this.GetDirectTextPr()?.Copy();
    textPr?.Lang.Set_FromObject(Lang);
    this.edit(historydescription_Document_AddDateTimeField, () => {
      this.AddFieldWithInstruction(`TIME \\@ "${settings.get_Format()}"`, textPr);
    });
  },

  /** A formula at the cursor, in a cell of a table. Where there is one already, it becomes this one. */
  AddTableCellFormula(formula: string): void {
    if (!formula.startsWith('=')) return;
    const known = this.GetTableCellFormula();
    if (known) {
      this.edit(historydescription_Document_ChangeTableFormula, () => {
        known.ChangeInstruction(formula);
        known.Update(false, false);
        known.MoveCursorOutsideElement();
      });
      return;
    }
    this.edit(historydescription_Document_AddTableFormula, () => {
      // Whole cells keep what is in them.
      if (this.getCurrentTable()?.IsCellSelection()) this.RemoveSelection();
      this.AddFieldWithInstruction(formula);
    });
  },
  /** The formula at the cursor, or the one that a cell most likely wants; null outside of tables. */
  getSuggestedFormula(): string | null {
    const known = this.GetTableCellFormula();
    if (known) return known.codeInBraces().trim();
    const content = this.GetCurrentParagraph(true)?.Parent ?? null;
    const numbers = new TableNumbers(content, this.GetDecimalSymbol());
    if (!numbers.table) return null;
    const side = (['ABOVE', 'LEFT'] as const).find((one) => numbers.besides(one).length > 0);
    return side ? `=SUM(${side})` : '=';
  },
  /** The picture that a common format code is in this document's formulas, and the code of such a picture. */
  getNumberPicture(code: string): string {
    return toFieldPicture(code, cultureOfNumbers(this));
  },
  getPictureCode(picture: string): string {
    return codeOfPicture(picture, cultureOfNumbers(this));
  },
  GetTableCellFormula(): CComplexField | null {
    const fields = this.GetSelectedElementsInfo().GetComplexFields();
    // The settings of an older form have others, which no dialog changes.
    const isFormula = (field: CComplexField): boolean =>
      field.CheckType(fieldtype_FORMULA) && field.calculationOfForm() === null;
    const known = fields.findLast(isFormula);
    if (known) return known;
    // Who clicks beside a total means it: another number right there would be read with it as one.
    const paragraph = this.GetCurrentParagraph(true);
    const text = paragraph?.GetText({ Numbering: false }).trim();
    const isAll = (field: CComplexField): boolean => isFormula(field) && field.shownText().trim() === text;
    return paragraph?.GetAllFields().find(isAll) ?? null;
  },

  // References. Their kinds are those of `c_oKweDocumentRefenceToType`.

  AddRefToParagraph(
    paragraph: Paragraph,
    kind: number,
    isHyperlink = false,
    isAboveBelow = false,
    separator?: string,
  ): void {
    const name = (): string | null => paragraph.AddBookmarkForRef();
    this.addReference(name, (bookmark) => getRefInstruction(bookmark, kind, isHyperlink, isAboveBelow, separator));
  },

  AddRefToBookmark(
    bookmark: string,
    kind: number,
    isHyperlink = false,
    isAboveBelow = false,
    separator?: string,
  ): void {
    const write = (name: string): string | null => getRefInstruction(name, kind, isHyperlink, isAboveBelow, separator);
    this.addReference(() => bookmark, write);
  },

  /** Refers to the number of a note. The paragraph is one of the note's own. */
  AddNoteRefToParagraph(paragraph: Paragraph, kind: number, isHyperlink = false, isAboveBelow = false): void {
    const note = paragraph.Parent?.GetTopDocumentContent?.() as CFootEndnote | null | undefined;
    const reference = note && 'GetRef' in note ? note.GetRef() : null;
    const own = reference?.GetRun()?.Paragraph;
    if (!own) return;
    const isInHeader = (one: Paragraph | null): boolean => one?.Parent?.IsHdrFtr?.() ?? false;
    if (kind === To.AboveBelow && isInHeader(own) !== isInHeader(this.GetCurrentParagraph(true))) return;
    const position = isAboveBelow && kind !== To.AboveBelow ? ' \\p' : '';
    const suffix = `${isHyperlink ? ' \\h' : ''}${position}`;
    const codes: Readonly<Record<number, (name: string) => string>> = {
      [To.NoteNumber]: (name) => ` NOTEREF ${name}${suffix}`,
      [To.PageNum]: (name) => ` PAGEREF ${name}${suffix}`,
      [To.NoteNumberFormatted]: (name) => ` NOTEREF ${name} \\f ${suffix}`,
      [To.AboveBelow]: (name) => ` NOTEREF ${name} \\p ${suffix}`,
    };
    const write = codes[kind];
    if (write)
      this.addReference(
        () => (kind === To.PageNum ? paragraph.AddBookmarkForRef() : own.AddBookmarkForNoteRef(reference!)),
        write,
      );
  },

  /** Refers to a caption, by the label that it is numbered with. */
  AddRefToCaption(label: string, paragraph: Paragraph, kind: number, isHyperlink = false, isAboveBelow = false): void {
    const isBoth = kind === To.Text && paragraph.GetAllDrawingObjects().some((drawing) => drawing.IsInline());
    if (kind !== To.OnlyLabelAndNumber && kind !== To.OnlyCaptionText && !isBoth) {
      this.AddRefToParagraph(paragraph, kind, isHyperlink, isAboveBelow);
      return;
    }
    this.addReference(
      () => paragraph.AddBookmarkForCaption(label, kind !== To.OnlyCaptionText, kind !== To.OnlyLabelAndNumber),
      (name) => getRefInstruction(name, kind, isHyperlink, isAboveBelow),
    );
  },

  addReference(bookmark: () => string | null, write: (name: string) => string | null): void {
    this.edit(historydescription_Document_AddCrossRef, () => {
      // The mark may be put into the paragraph with the cursor, which stays in its place.
      const state = this.SaveDocumentState();
      const name = bookmark();
      this.LoadDocumentState(state);
      const line = name && write(name);
      const field = line ? this.AddFieldWithInstruction(line) : null;
      if (!field) return;
      // A page has its number only once all before it is laid out.
      this.RecalculateAllAtOnce();
      field.Update(false, false);
    });
  },
});
