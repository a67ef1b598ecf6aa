import { fieldtype_SEQ } from '../../common/base/codes/fieldTypes.ts';
import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { equationAround, partsBetween, placeOfItem } from '../annotations/textPlaces.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import { CFieldInstructionParser } from '../fields/CFieldInstructionParser.ts';
import { placeOfChar } from '../fields/fieldUpdate.ts';
import type { CFieldInstructionSEQ } from '../fields/instructions/CFieldInstructionSEQ.ts';
import { type CFieldInstructionTOC, ownList } from '../fields/instructions/CFieldInstructionTOC.ts';
import type { ParaMath } from '../math/ParaMath.ts';
import { endOfJoined, isInRowToGo, withJoined } from '../paragraph/joinedParagraphs.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { RunPart } from '../paragraph/paragraphEditing.ts';
import type { OutlineEntry } from '../paragraph/paragraphFields.ts';
import type { ParaRun } from '../run/ParaRun.ts';

/** What a table of contents lists. */
export interface TableEntry {
  readonly paragraph: Paragraph;
  /** 0 for the topmost. */
  readonly level: number;
  /** The text of the entry. */
  readonly parts: readonly EntryPart[];
  /** A field in the paragraph names the entry, which has no number then. */
  readonly isNamed?: boolean;
  readonly isWithoutPage?: boolean;
}

export interface EntryPart {
  readonly text: string;
  /** The text is that of an equation, which is listed as it stands. */
  readonly equation?: ParaMath;
  readonly textPr?: CTextPr;
  /** Bold in a paragraph that is not. */
  readonly isBold?: boolean;
}

const lastHeading = 9;
const isBoldWord = (run: ParaRun): boolean =>
  run.Get_CompiledPr(false).Bold === true && !run.GetParagraph()?.Get_CompiledPr2(false).TextPr.Bold;
/** What is hidden, or removed while changes are tracked, is not listed. */
export function textsOf(parts: readonly RunPart[]): EntryPart[] {
  const equations = new Set<ParaMath>();
  return parts.flatMap((part): EntryPart[] => {
    const { run, from, to } = part;
    if (run.GetReviewType() === reviewtype_Remove || run.Get_CompiledPr(false).Vanish) return [];
    const equation = equationAround(part);
    if (!equation) return [{ text: run.textOfPart(from, to), textPr: run.Pr, isBold: isBoldWord(run) }];
    if (equations.has(equation)) return [];
    equations.add(equation);
    return [{ text: equation.GetSelectedText(true) ?? '', equation }];
  });
}
const partsOf = (paragraph: Paragraph): EntryPart[] =>
  textsOf(withJoined(paragraph).flatMap((one) => one.partsBetween(one.Get_StartPos(), one.Get_EndPos(false))));

/** The fields that begin in the text of a paragraph itself: those in its text boxes are of the paragraphs there. */
const ownFields = (paragraph: Paragraph): CComplexField[] =>
  paragraph.GetAllFields(false).filter(({ BeginChar }) => BeginChar!.GetParagraph() === paragraph);

/** The number that a caption has. */
export function numberOf(paragraph: Paragraph, label: string): CComplexField | undefined {
  const isMeant = (field: CComplexField): boolean =>
    !field.isMarkedRemoved() &&
    field.CheckType(fieldtype_SEQ) &&
    (field.GetInstruction() as CFieldInstructionSEQ).Id?.toLowerCase() === label.toLowerCase();
  return ownFields(paragraph).find(isMeant);
}

function captions(document: CDocument, label: string, isWithNumber: boolean): TableEntry[] {
  return document.GetAllParagraphs({ All: true, OnlyMainDocument: true }).flatMap((paragraph) => {
    const number = numberOf(paragraph, label);
    const behind = number && placeOfChar(number.EndChar, true);
    if (!behind) return [];
    const all = partsOf(paragraph);
    const parts = isWithNumber ? all : textsOf(paragraph.partsBetween(behind.path, paragraph.Get_EndPos(false)));
    return all.length ? [{ paragraph, level: 0, parts }] : [];
  });
}

/** What a field asks for, in the order of the text. */
export function tableEntries(document: CDocument, instruction: CFieldInstructionTOC): TableEntry[] {
  const all = entriesOfAll(document, instruction);
  if (instruction.Bookmark === undefined) return all;
  const [start, end] = (document.BookmarksManager.GetBookmarkByName(instruction.Bookmark) ?? []).map(placeOfItem);
  const between = start && end ? partsBetween(start, end) : [];
  // A mark around whole paragraphs ends where the next one begins.
  const filled = between.filter(({ parts }) => parts.some(({ from, to }) => to > from));
  const marked = new Set(filled.map(({ paragraph }) => paragraph));
  return all.filter(({ paragraph }) => marked.has(paragraph));
}

/** The entry that a field names, if it belongs to the table. */
function namedEntry(field: CComplexField, instruction: CFieldInstructionTOC): TableEntry[] {
  const asked = instruction.namedEntries();
  const line = field.GetInstructionLine();
  if (!asked || field.isMarkedRemoved() || !/^\s*TC\b/i.test(line)) return [];
  const { words, switches } = new CFieldInstructionParser().readWords(line);
  const wordOf = (name: string): string | undefined => switches.find(([letter]) => letter === name)?.[1];
  const level = Number.parseInt(wordOf('l') ?? '', 10) || 1;
  const isOfList = (wordOf('f') ?? ownList).toLowerCase() === asked.list.toLowerCase();
  if (!isOfList || level < asked.levels[0] || level > asked.levels[1]) return [];
  // Text processors put their own quotes around words, too.
  const text = words.join(' ').replace(/^[“„«]|[”“»]$/g, '');
  const isWithoutPage = switches.some(([letter]) => letter === 'n');
  return [
    { paragraph: field.BeginChar!.GetParagraph()!, level: level - 1, parts: [{ text }], isNamed: true, isWithoutPage },
  ];
}

function entriesOfAll(document: CDocument, instruction: CFieldInstructionTOC): TableEntry[] {
  const others = instruction.hasNamedEntriesOnly() ? [] : headingsOrCaptions(document, instruction);
  if (!instruction.namedEntries()) return others;
  const paragraphs = document.GetAllParagraphs({ All: true, OnlyMainDocument: true });
  const places = new Map(paragraphs.map((paragraph, index) => [paragraph, index]));
  const named = paragraphs.flatMap((paragraph) =>
    ownFields(paragraph).flatMap((field) => namedEntry(field, instruction)),
  );
  const placeOf = ({ paragraph }: TableEntry): number => places.get(paragraph) ?? 0;
  return [...others, ...named].sort((one, other) => placeOf(one) - placeOf(other));
}

function headingsOrCaptions(document: CDocument, instruction: CFieldInstructionTOC): TableEntry[] {
  const { Caption, CaptionOnlyText, HeadingS, HeadingE, Styles, UseOutlineLevels } = instruction;
  const label = Caption ?? CaptionOnlyText;
  if (label) return captions(document, label, Caption !== undefined);
  const hasHeadings = HeadingS >= 0 || UseOutlineLevels || Styles.length === 0;
  const { Styles: styles } = document;
  const found: OutlineEntry[] = [];
  document.GetOutlineParagraphs(found, {
    // An empty line can be the end of others that are joined to it.
    SkipEmptyParagraphs: false,
    OutlineStart: hasHeadings ? Math.max(1, HeadingS) : -1,
    OutlineEnd: hasHeadings ? (HeadingE > 0 ? HeadingE : lastHeading) : -1,
    Styles: Styles.map((style) => ({
      ...style,
      Name: styles?.GetName(styles.findNamedInCode(style.Name) ?? '') ?? '',
    })),
  });
  return found
    .filter(({ Paragraph: paragraph }) => endOfJoined(paragraph) === paragraph && !isInRowToGo(paragraph))
    .map(({ Paragraph: paragraph, Lvl: level }) => ({ paragraph, level, parts: partsOf(paragraph) }))
    .filter(({ parts }) => parts.some(({ text }) => text.trim()));
}
