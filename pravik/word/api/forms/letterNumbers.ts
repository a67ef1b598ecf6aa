import {
  c_oKweEndnotePos,
  section_footnote_RestartContinuous,
  section_footnote_RestartEachSect,
} from '../../../common/base/codes/binary/documentProperties.ts';
import { fieldtype_NUMPAGES, fieldtype_SECTIONPAGES } from '../../../common/base/codes/fieldTypes.ts';
import type { CDocument } from '../../document/CDocument.ts';
import type { CComplexField } from '../../fields/CComplexField.ts';
import { isFieldKept } from '../../fields/documentFields.ts';
import { withSources } from '../../fields/fieldOrder.ts';
import { CFieldInstructionSEQ } from '../../fields/instructions/CFieldInstructionSEQ.ts';
import { CFieldInstructionTOC } from '../../fields/instructions/CFieldInstructionTOC.ts';
import { CFieldInstructionNOTEREF } from '../../fields/instructions/referenceInstructions.ts';
import type { SectPr } from '../../sections/SectPr.ts';

/** What says how many pages a letter has. */
export const isPageCount = (field: CComplexField): boolean =>
  field.CheckType(fieldtype_NUMPAGES) || field.CheckType(fieldtype_SECTIONPAGES);

/**
 * "Page 1 of 2" counts the pages of a letter, not those of all. A letter of one section counts on by itself; one of several
 * gets the number that it has now. Gives what writes that.
 */
export function countInLetters(document: CDocument, isOneSection: boolean): () => void {
  const counts = document.getAllFields().filter((field) => field.CheckType(fieldtype_NUMPAGES));
  if (isOneSection)
    for (const field of counts)
      field.ChangeInstruction(field.GetInstructionLine().replace(/NUMPAGES/i, 'SECTIONPAGES'));
  return () => {
    if (!counts.length) return;
    document.RecalculateAllAtOnce(true);
    // Not every program counts the pages of a section: those show what is stored.
    for (const field of counts) field.Update(false, false);
  };
}

/** Notes are numbered anew in each letter, and stand in it. */
export function keepNotesInLetters(document: CDocument, sections: readonly SectPr[]): void {
  const [first] = sections;
  if (first!.GetFootnoteNumRestart() === section_footnote_RestartContinuous)
    first!.SetFootnoteNumRestart(section_footnote_RestartEachSect);
  if (!document.Endnotes.getList().length) return;
  document.placeEndnotes(c_oKweEndnotePos.SectEnd);
  if (sections.length === 1) first!.SetEndnoteNumRestart(section_footnote_RestartEachSect);
}

/** The captions that tables of a document list, with their numbers. */
const listedCaptions = (document: CDocument): string[] =>
  document.getAllFields().flatMap((field) => {
    const instruction = field.GetInstruction();
    return (instruction instanceof CFieldInstructionTOC && instruction.Caption) || [];
  });

/**
 * Sequences go on from letter to letter, as they would once somebody brings the fields of that document up to date, and what
 * repeats their numbers, or reckons with them, does so, too. A letter that lists its figures keeps their numbers. Endnotes go on
 * where letters have several sections. Gives what writes that.
 */
export function numberLetters(document: CDocument): () => void {
  const listed = listedCaptions(document);
  const isGoingOn = (field: CComplexField): boolean => {
    const instruction = field.GetInstruction();
    if (instruction instanceof CFieldInstructionNOTEREF) return !field.hasNoteOfPage();
    const isInText = field.GetBeginChar()?.GetParagraph()?.GetTopDocumentContent() === document;
    return instruction instanceof CFieldInstructionSEQ && isInText && !listed.some((id) => instruction.CheckId(id));
  };
  if (!document.getAllFields().some(isGoingOn)) return () => undefined;
  return () => {
    // The letters have not been laid out yet.
    document.ClearListsCache();
    for (const paragraph of document.getParagraphsOfAllTexts({ All: true })) paragraph.readFields();
    const numbered = new Set<CComplexField>();
    document.withFieldSources(() => {
      for (const [field, sources] of withSources(document.getAllFields())) {
        if (!isGoingOn(field) && !sources.some((source) => numbered.has(source))) continue;
        numbered.add(field);
        if (!isFieldKept(field)) field.Update(false, false);
      }
    });
  };
}
