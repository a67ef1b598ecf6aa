import { fieldtype_SEQ } from '../../common/base/codes/fieldTypes.ts';
import { partsBetween, placeOfItem } from '../annotations/textPlaces.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import { placeOfChar } from '../fields/fieldUpdate.ts';
import type { CFieldInstructionSEQ } from '../fields/instructions/CFieldInstructionSEQ.ts';
import type { CFieldInstructionTOC } from '../fields/instructions/CFieldInstructionTOC.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { RunPart } from '../paragraph/paragraphEditing.ts';
import type { OutlineEntry } from '../paragraph/paragraphFields.ts';

/** What a table of contents lists. */
export interface TableEntry {
  readonly paragraph: Paragraph;
  /** 0 for the topmost. */
  readonly level: number;
  /** The text of the entry. */
  readonly parts: readonly RunPart[];
}

const lastHeading = 9;
const partsOf = (paragraph: Paragraph): RunPart[] =>
  paragraph.partsBetween(paragraph.Get_StartPos(), paragraph.Get_EndPos(false));

/** The number that a caption has. */
export function numberOf(paragraph: Paragraph, label: string): CComplexField | undefined {
  const isMeant = (field: CComplexField): boolean =>
    field.CheckType(fieldtype_SEQ) &&
    (field.GetInstruction() as CFieldInstructionSEQ).Id?.toLowerCase() === label.toLowerCase();
  return paragraph.GetAllFields(false).find(isMeant);
}

function captions(document: CDocument, label: string, isWithNumber: boolean): TableEntry[] {
  return document.GetAllParagraphs({ All: true, OnlyMainDocument: true }).flatMap((paragraph) => {
    const number = numberOf(paragraph, label);
    const behind = number && placeOfChar(number.EndChar, true);
    if (!behind) return [];
    const parts = isWithNumber ? partsOf(paragraph) : paragraph.partsBetween(behind.path, paragraph.Get_EndPos(false));
    return [{ paragraph, level: 0, parts }];
  });
}

/** What a field asks for, in the order of the text. */
export function tableEntries(document: CDocument, instruction: CFieldInstructionTOC): TableEntry[] {
  const all = entriesOfAll(document, instruction);
  if (instruction.Bookmark === undefined) return all;
  const [start, end] = (document.BookmarksManager.GetBookmarkByName(instruction.Bookmark) ?? []).map(placeOfItem);
  const marked = new Set(start && end ? partsBetween(start, end).map(({ paragraph }) => paragraph) : []);
  return all.filter(({ paragraph }) => marked.has(paragraph));
}

function entriesOfAll(document: CDocument, instruction: CFieldInstructionTOC): TableEntry[] {
  const { Caption, CaptionOnlyText, HeadingS, HeadingE, Styles, UseOutlineLevels } = instruction;
  const label = Caption ?? CaptionOnlyText;
  if (label) return captions(document, label, Caption !== undefined);
  const hasHeadings = HeadingS >= 0 || UseOutlineLevels || Styles.length === 0;
  const found: OutlineEntry[] = [];
  document.GetOutlineParagraphs(found, {
    OutlineStart: hasHeadings ? Math.max(1, HeadingS) : -1,
    OutlineEnd: hasHeadings ? (HeadingE > 0 ? HeadingE : lastHeading) : -1,
    Styles,
  });
  return found
    .map(({ Paragraph: paragraph, Lvl: level }) => ({ paragraph, level, parts: partsOf(paragraph) }))
    .filter(({ parts }) => parts.some(({ run, from, to }) => run.textOfPart(from, to).trim()));
}
