/*
 * Adds cross-references to a paragraph: to numbered paragraphs, headings, bookmarks, notes and
 * captions. Each kind has a table from the words of scripts to reference codes, and kindOf turns
 * it into an argument check. A method first makes sure that the target is of its kind, then
 * referFrom places the cursor, runs the document's command and judges by the number of fields
 * whether a reference was added. The person's selection is borrowed meanwhile.
 */
import { argument, flag, text, wrapped } from '../../common/builder/arguments.ts';
import { logError } from '../../common/builder/run.ts';
import { methodFor } from '../../common/builder/wrapper.ts';
import type { CDocument } from '../document/CDocument.ts';
import { getRefInstruction, c_oKweDocumentRefenceToType as To } from '../fields/instructions/referenceInstructions.ts';
import type { CFootEndnote } from '../notes/CFootEndnote.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { ApiParagraph, private_GetLogicDocument } from './frame.ts';
import { borrowSelection, giveSelectionBack } from './personsSelection.ts';

// What a paragraph can refer to, and by what words scripts say how.

type Kinds = Readonly<Record<string, number>>;

/**
 * The keys are what scripts may write, and kindOf also lists them as the description of the
 * argument, so renaming one breaks scripts.
 */
const numbered: Kinds = {
  text: To.Text,
  pageNum: To.PageNum,
  paraNum: To.ParaNum,
  noCtxParaNum: To.ParaNumNoContext,
  fullCtxParaNum: To.ParaNumFullContex,
  aboveBelow: To.AboveBelow,
};
/**
 * The same codes as for numbered paragraphs, with other words for the three that give a number.
 */
const headings: Kinds = {
  text: To.Text,
  pageNum: To.PageNum,
  headingNum: To.ParaNum,
  noCtxHeadingNum: To.ParaNumNoContext,
  fullCtxHeadingNum: To.ParaNumFullContex,
  aboveBelow: To.AboveBelow,
};
/**
 * For 'footnote' the words for the number are footnoteNum and formFootnoteNum.
 */
const notes = (kind: string): Kinds => ({
  [`${kind}Num`]: To.NoteNumber,
  pageNum: To.PageNum,
  aboveBelow: To.AboveBelow,
  [`form${kind[0]!.toUpperCase()}${kind.slice(1)}Num`]: To.NoteNumberFormatted,
});
const captions: Kinds = {
  entireCaption: To.Text,
  labelNumber: To.OnlyLabelAndNumber,
  captionText: To.OnlyCaptionText,
  pageNum: To.PageNum,
  aboveBelow: To.AboveBelow,
};

/**
 * A separator counts only for a number in full context; for other kinds it is dropped.
 */
const separatorOf = (kind: number, separator: string): string => (kind === To.ParaNumFullContex ? separator : '');
/**
 * Object.hasOwn keeps inherited names such as 'toString' from passing as a kind.
 */
const kindOf = (kinds: Kinds) =>
  argument(
    Object.keys(kinds)
      .map((word) => `'${word}'`)
      .join(' | '),
    (word) => (typeof word === 'string' && Object.hasOwn(kinds, word) ? kinds[word] : undefined),
  );

/**
 * Runs a command with the cursor behind the paragraph's text, or where the person has it in the paragraph; false where it
 * was refused, or had nothing to refer to.
 */
function referFrom(paragraph: Paragraph, command: (document: CDocument) => void, isAtCursor = false): boolean {
  const document = private_GetLogicDocument();
  if (!paragraph.IsUseInDocument()) return false;
  // An earlier command may have moved the cursor, so the person's own is put back before asking
  // which paragraph it is in.
  if (isAtCursor) giveSelectionBack(document);
  const isHere = isAtCursor && document.GetCurrentParagraph(true) === paragraph;
  // Borrowed again after being given back, and before the selection is removed, so that the person
  // gets it back when the script ends.
  borrowSelection(document);
  document.RemoveSelection();
  if (!isHere) paragraph.MoveCursorToEndPos(false);
  paragraph.Document_SetThisElementCurrent(false);
  // Success is read from the paragraph and not from the command: no more fields than before means
  // that nothing was added.
  const before = paragraph.GetAllFields().length;
  command(document);
  return paragraph.GetAllFields().length > before;
}

/**
 * A note is named by its first paragraph; a later paragraph of the same note isn't accepted.
 */
const isFirstOfNote = (list: readonly CFootEndnote[], target: Paragraph): boolean =>
  list.some((note) => note.GetFirstParagraph() === target);

const paragraph = methodFor<ApiParagraph>();
const target = wrapped([ApiParagraph]);
const refused = { refused: false };

const noteReference = (kind: 'footnote' | 'endnote') =>
  paragraph(
    [kindOf(notes(kind)), target, flag(true), flag(false)],
    ({ Paragraph: own }, how, { Paragraph: other }, isLink, isAboveBelow) => {
      const document = private_GetLogicDocument();
      const list = kind === 'footnote' ? document.GetFootnotesList() : document.GetEndnotesList();
      if (!isFirstOfNote(list, other)) return false;
      // "Above" or "below" isn't added to a reference that says just that by itself.
      return referFrom(own, () =>
        document.AddNoteRefToParagraph(other, how, isLink, isAboveBelow && how !== To.AboveBelow),
      );
    },
    refused,
  );

/**
 * The word for above or below is added neither to itself nor to the text of the target.
 */
const hasPosition = (kind: number, isAsked: boolean): boolean => isAsked && kind !== To.AboveBelow && kind !== To.Text;

export const references = {
  AddNumberedCrossRef: paragraph(
    [kindOf(numbered), target, flag(true), flag(false), text('')],
    ({ Paragraph: own }, kind, { Paragraph: other }, isLink, isAboveBelow, separator) => {
      // Checked before referFrom, so a refused target leaves cursor and selection as they were.
      if (!private_GetLogicDocument().GetAllNumberedParagraphs().includes(other)) return false;
      const position = hasPosition(kind, isAboveBelow);
      return referFrom(own, (document) =>
        document.AddRefToParagraph(other, kind, isLink, position, separatorOf(kind, separator)),
      );
    },
    refused,
  ),
  AddHeadingCrossRef: paragraph(
    [kindOf(headings), target, flag(true), flag(false)],
    ({ Paragraph: own }, kind, { Paragraph: other }, isLink, isAboveBelow) => {
      const level = other.GetOutlineLvl();
      // Outline levels 0 to 8 count as headings; a paragraph without a level is refused.
      if (!other.IsUseInDocument() || level === undefined || level > 8) return false;
      const position = hasPosition(kind, isAboveBelow);
      return referFrom(own, (document) => document.AddRefToParagraph(other, kind, isLink, position));
    },
    refused,
  ),
  AddBookmarkCrossRef: paragraph(
    [kindOf(numbered), text(), flag(true), flag(false), text('')],
    ({ Paragraph: own }, kind, name, isLink, isAboveBelow, separator) => {
      const { BookmarksManager: manager } = private_GetLogicDocument();
      const isKnown = manager.HaveBookmark(name) && !manager.IsHiddenBookmark(name);
      const position = hasPosition(kind, isAboveBelow);
      const line = getRefInstruction(name, kind, isLink, position, separatorOf(kind, separator));
      // Hidden bookmarks and those for internal use are refused like unknown ones, as is a kind
      // for which no instruction comes out.
      if (!isKnown || !line || manager.IsInternalUseBookmark(name)) return false;
      // The only reference that may go in at the person's cursor, if that is in this paragraph;
      // the others go behind its text.
      return referFrom(own, (document) => void document.AddFieldWithInstruction(line), true);
    },
    refused,
  ),
  AddFootnoteCrossRef: noteReference('footnote'),
  AddEndnoteCrossRef: noteReference('endnote'),
  AddCaptionCrossRef: paragraph(
    [
      argument('string', (label) => (typeof label === 'string' && label ? label : undefined)),
      kindOf(captions),
      target,
      flag(true),
      flag(false),
    ],
    ({ Paragraph: own }, label, kind, { Paragraph: other }, isLink, isAboveBelow) => {
      // Only paragraphs with a caption of this very label count, so a target captioned with
      // another label is refused.
      const captioned = private_GetLogicDocument().getReferenceTargets('caption', label);
      if (!captioned.some((one) => one.paragraph === other)) return false;
      if (kind === To.OnlyCaptionText && !other.CanAddRefAfterSEQ(label)) {
        logError('The request reference is empty.');
        return false;
      }
      // Narrower than hasPosition: for captions the position goes with the page number alone.
      const position = isAboveBelow && kind === To.PageNum;
      return referFrom(own, (document) => document.AddRefToCaption(label, other, kind, isLink, position));
    },
    refused,
  ),
};
