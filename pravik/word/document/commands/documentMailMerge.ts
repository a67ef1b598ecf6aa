import { fieldtype_DATE, fieldtype_FORMULA, fieldtype_REF } from '../../../common/base/codes/fieldTypes.ts';
import {
  historydescription_Document_AddMailMergeField,
  historydescription_Document_PreviewMailMerge,
} from '../../../common/base/codes/historyDescriptions.ts';
import { editor, History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { guessSeparators, otherSign } from '../../../common/textImport/guessSeparators.ts';
import { addressOf, greetingOf, lettersIn } from '../../fields/addressBlock.ts';
import type { CComplexField } from '../../fields/CComplexField.ts';
import { chosenText, isCondition, isMetByRecipient } from '../../fields/conditions.ts';
import { isFieldKept } from '../../fields/documentFields.ts';
import { withSources } from '../../fields/fieldOrder.ts';
import {
  CFieldInstructionADDRESSBLOCK,
  CFieldInstructionGREETINGLINE,
  CFieldInstructionMERGEFIELD,
} from '../../fields/instructions/plainInstructions.ts';
import {
  asksRecipient,
  countsLetters,
  countsRecipients,
  isNextRecipient,
  isNextRecipientIf,
  skipsRecipient,
} from '../../fields/mergeCodes.ts';
import { mergeText, valueAsAsked } from '../../fields/mergeText.ts';
import { dateInLanguage, ordersOfDates } from '../../fields/recipientDates.ts';
import { dropIfBlank } from '../../fields/settleMergeFields.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { HeaderFooterContent } from '../../sections/sectionServices.ts';
import type { CDocument } from '../CDocument.ts';

/** What one recipient has for each field. */
export type Recipient = Readonly<Record<string, string>>;

/** On a sheet of labels, all that follows is for the next recipient, or may be. */
const mayLeadOn = ({ InstructionLine: line }: CComplexField): boolean =>
  isNextRecipient(line) || isNextRecipientIf(line);
/** Letters are of the day on which they are made, however old their template is. */
const tellsToday = (field: CComplexField): boolean => field.CheckType(fieldtype_DATE) && !isFieldKept(field);
/**
 * The fields of a paragraph and its drawings, in their order. A label is a cell: a box that is fixed in its first line before
 * the field that leads on to the label belongs to it all the same.
 */
function fieldsIn(paragraph: Paragraph): CComplexField[] {
  const fields = paragraph.GetAllFields(false);
  const isFirstOfCell = paragraph.GetIndex() === 0 && paragraph.Parent?.IsTableCellContent();
  const first = isFirstOfCell && fields.find((field) => field.BeginChar?.GetParagraph() === paragraph);
  return first && mayLeadOn(first) ? [first, ...fields] : fields;
}
/** The fields of a text, in its order. */
const fieldsOf = (text: Pick<HeaderFooterContent, 'GetAllParagraphs'>): Set<CComplexField> =>
  new Set(text.GetAllParagraphs({ All: true, Shapes: false }, []).flatMap(fieldsIn));

function columnOf(name: string, recipient: Recipient): string | undefined {
  if (Object.hasOwn(recipient, name)) return name;
  const letters = lettersIn(name);
  return Object.keys(recipient).find((one) => lettersIn(one) === letters);
}
/** Who a merge is for, and how it reads their values. */
interface Merge {
  readonly recipients: readonly Recipient[];
  /** The sign before decimals in the letter, and in the columns of the list. */
  readonly decimal: string;
  readonly decimals: CDocument['MailMergeDecimals'];
  readonly dates: CDocument['MailMergeDates'];
}
/** The sign in a thousand and some, or one and a fraction. */
const unclearSign = /(?<=^\D*[1-9]\d{0,2})[.,](?=\d{3}\D*$)/;
/** What a merge field shows; null for all other fields, and where nobody has what it asks for. Labels behind the last one are empty. */
function textOf(field: CComplexField, merge: Merge, place: number): string | null {
  const { recipients, decimal, decimals, dates } = merge;
  const instruction = field.GetInstruction();
  const recipient = recipients[place];
  if (instruction instanceof CFieldInstructionADDRESSBLOCK) return recipient ? addressOf(recipient, instruction) : '';
  if (instruction instanceof CFieldInstructionGREETINGLINE) return recipient ? greetingOf(recipient, instruction) : '';
  if (!(instruction instanceof CFieldInstructionMERGEFIELD)) return null;
  const column = columnOf(instruction.Arguments[0] ?? '', recipients[0]!);
  if (column === undefined) return null;
  const value = recipient?.[column] ?? '';
  const language = field.language();
  const own = decimals.get(column) ?? decimal;
  // A condition compares with what the list says, but reads numbers as the letter has them: "14,100" would be 14.1 in German.
  if (field.isPartOfCode())
    return mergeText(own === decimal ? value : value.replace(unclearSign, otherSign), instruction, decimal, language);
  const order = dates.get(column);
  return mergeText(order ? dateInLanguage(value, order, language) : value, instruction, decimal, language, own);
}

/** What a field says to a recipient, though it may show what another one has. */
function saidTo(field: CComplexField, merge: Merge, place: number): string {
  const own = textOf(field, merge, place);
  return own ?? field.readCondition(chosenText, (inner) => saidTo(inner, merge, place)) ?? field.shownText();
}
/** Whether the condition of a field is met by a recipient. Nobody behind the last one meets any. */
const isMet = (field: CComplexField, merge: Merge, place: number): boolean =>
  place < merge.recipients.length && field.readCondition(isMetByRecipient, (inner) => saidTo(inner, merge, place));
const leadsOn = (field: CComplexField, merge: Merge, place: number): boolean =>
  isNextRecipient(field.InstructionLine) || (isNextRecipientIf(field.InstructionLine) && isMet(field, merge, place));

/** Names with other signs than letters and numbers stand in quotes. */
export const codeOfMergeField = (name: string): string => `MERGEFIELD "${name.replace(/["\\]/g, '\\$&')}"`;

/** A letter for many: fields stand for what each recipient has. */
export const documentMailMerge = methodsOf<CDocument>()({
  SetMailMergeData(fields: readonly string[], recipients: readonly Recipient[]): void {
    this.EndPreview_MailMergeResult();
    this.MailMergeFields = fields;
    this.MailMergeMap = recipients;
    const columns = fields.map((field) => recipients.map((recipient) => recipient[field] ?? ''));
    const orders = ordersOfDates(columns);
    this.MailMergeDates = new Map(fields.map((field, index) => [field, orders[index]!]));
    this.MailMergeDecimals = new Map(
      fields.map((field, index) => [field, guessSeparators([columns[index]!])?.decimal]),
    );
  },

  mergeFor(recipients: readonly Recipient[]): Merge {
    const { MailMergeDecimals: decimals, MailMergeDates: dates } = this;
    return { recipients, decimal: this.GetDecimalSymbol(), decimals, dates };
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
      this.AddFieldWithInstruction(codeOfMergeField(name));
    });
  },

  /** The recipients of each letter: a sheet of labels has several. Who is to get none is in none. */
  groupRecipients(all: readonly Recipient[]): Recipient[][] {
    const fields = [...fieldsOf(this)];
    const skipping = fields.filter(({ InstructionLine: line }) => skipsRecipient(line));
    const leading = fields.filter(mayLeadOn);
    const recipients = all.filter((one) => !skipping.some((field) => isMet(field, this.mergeFor([one]), 0)));
    const merge = this.mergeFor(recipients);
    const groups: Recipient[][] = [];
    for (let start = 0, place = 0; start < recipients.length; start = ++place) {
      for (const field of leading) if (leadsOn(field, merge, place)) place++;
      groups.push(recipients.slice(start, place + 1));
    }
    return groups;
  },

  /**
   * Puts the values of the first recipient into the merge fields of all texts, and those of others where labels lead on. `done`
   * is how many have had theirs.
   */
  Update_MailMergeFields(recipients: readonly Recipient[], done?: number): void {
    const own = new Set<CComplexField>();
    const merge = this.mergeFor(recipients);
    const placeInList = (place: number): number => this.MailMergeMap?.indexOf(recipients[place]!) ?? place;
    const shownBy = (field: CComplexField, place: number): string | null => {
      const { InstructionLine: line } = field;
      if (mayLeadOn(field) || skipsRecipient(line)) return '';
      if (!countsRecipients(line)) return textOf(field, merge, place);
      const before = countsLetters(line) && done !== undefined ? done + place : placeInList(place);
      const number = recipients[place] ? String(before + 1) : '';
      return valueAsAsked(number, field.GetInstruction()!, merge.decimal, field.language());
    };
    for (const text of this.getAllTexts()) {
      let place = 0;
      for (const field of fieldsOf(text)) {
        if (leadsOn(field, merge, place)) place++;
        const shown = shownBy(field, place);
        if (shown === null || !field.HaveValuePart()) continue;
        field.replaceValue([field.valueRun(shown)]);
        own.add(field);
      }
    }
    // What each recipient has decides on the texts that hang on conditions, and on what repeats it or reckons with it.
    for (const [field, sources] of withSources(this.getAllFields())) {
      if (own.has(field) || !field.isInText()) continue;
      const isOwn = isCondition(field.InstructionLine)
        ? field.chosenText() !== null
        : tellsToday(field) ||
          (sources.some((source) => own.has(source)) &&
            (field.CheckType(fieldtype_REF) || field.CheckType(fieldtype_FORMULA)));
      if (isOwn && field.Update(false, false)) own.add(field);
    }
  },

  /** Shows the letter as a recipient gets it. Nobody can change it then, and its file stays as it was. */
  Preview_MailMergeResult(index: number): void {
    const recipients = this.MailMergeMap?.slice(index) ?? [];
    if (!recipients.length) return;
    this.withMergedText(() => {
      this.Update_MailMergeFields(recipients);
      const asking = [...this.getAllFields()].filter(
        (field) => asksRecipient(field.InstructionLine) && !field.isPartOfCode(),
      );
      for (const paragraph of new Set(asking.map((field) => field.BeginChar?.GetParagraph())))
        if (paragraph) dropIfBlank(paragraph);
    });
    editor?.sendEvent('kwe_onPreviewMailMergeResult', index);
  },

  /** Changes the text as long as somebody looks at it. */
  withMergedText(change: () => void): void {
    if (this.MailMergePreview) this.takeMergedBack();
    else {
      this.RemoveSelection();
      this.templateBinary = editor?.kwe_getEditorBinary?.() ?? null;
      History.SaveRedoPoints?.();
      this.MailMergePreview = true;
    }
    this.goOnMerging(change);
  },

  /** Changes what somebody looks at further. */
  goOnMerging(change: () => void): void {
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
    this.mergedSteps++;
  },

  takeMergedBack(): void {
    const count = this.mergedSteps;
    this.mergedSteps = 0;
    if (count) this.changeBack(() => History.UndoUnshared?.(count) ?? null);
  },

  EndPreview_MailMergeResult(): void {
    if (!this.MailMergePreview) return;
    this.takeMergedBack();
    History.PopRedoPoints?.();
    this.MailMergePreview = false;
    this.templateBinary = null;
    this.UpdateUndoRedo();
    editor?.sendEvent('kwe_onPreviewMailMergeResult', -1);
  },
});
