/*
 * Gathers the texts of a payload, namely its blocks, headers and notes, and finds or settles the
 * tracked changes in them. The lists build on each other, from the bare blocks to those with
 * headers and notes, and are made anew at each call. acceptAll changes the payload itself, so
 * lists made before it are out of date afterwards.
 */
import { reviewtype_Common } from '../../common/base/codes/textFormatting.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import type { CDocumentContent } from '../../word/content/CDocumentContent.ts';
import { drawingsOf, noteReferencesOf, paragraphsOf, runsOf, tablesOf } from '../../word/content/walk.ts';
import type { BlockElement } from '../../word/document/documentServices.ts';
import type { CHeaderFooter } from '../../word/headers-footers/CHeaderFooter.ts';
import type { CFootEndnote } from '../../word/notes/CFootEndnote.ts';
import { noteOf } from '../../word/run/elements/noteReferences.ts';
import type { SectPr } from '../../word/sections/SectPr.ts';
import type { DocumentPayload } from './documentPayload.ts';
import { passingDocument } from './slides/documentOnSlide.ts';

// The texts of another document, and what is tracked in them.

export const blocksOf = ({ Elements }: DocumentPayload): BlockElement[] => Elements.map(({ Element }) => Element);

/**
 * Sections that end within the blocks come in their order, and the payload's own section is last.
 * The list is therefore never empty.
 */
export const sectionsOf = (payload: DocumentPayload): SectPr[] => [
  ...blocksOf(payload).flatMap((block) => block.GetAllSectPrParagraphs().map((end) => end.Get_SectionPr()!)),
  payload.section,
];

const headersOf = (payload: DocumentPayload): CDocumentContent[] => {
  const shown = sectionsOf(payload).flatMap((section) => section.GetAllHdrFtrs() as CHeaderFooter[]);
  // Sections can share a header; the set lets it count once, so that its changes are not accepted
  // twice.
  return [...new Set(shown)].map(({ Content }) => Content);
};
/**
 * Notes are looked up by the references in the blocks. A reference whose note is not found adds
 * nothing.
 */
const notesOf = (payload: DocumentPayload): CFootEndnote[] =>
  noteReferencesOf(blocksOf(payload)).flatMap((element) => noteOf(element) ?? []);

export const blocksIn = (texts: readonly CDocumentContent[]): BlockElement[] =>
  texts.flatMap(({ Content }) => Content as BlockElement[]);

export const withHeaders = (payload: DocumentPayload): BlockElement[] => [
  ...blocksOf(payload),
  ...blocksIn(headersOf(payload)),
];
export const allBlocksOf = (payload: DocumentPayload): BlockElement[] => [
  ...withHeaders(payload),
  ...blocksIn(notesOf(payload)),
];

/**
 * One mark anywhere is enough. Rows are asked apart from their table, as a row can be added or
 * removed while the table's formatting is unchanged.
 */
export function isMarked(payload: DocumentPayload): boolean {
  const blocks = allBlocksOf(payload);
  return (
    runsOf(blocks).some((run) => run.GetReviewType() !== reviewtype_Common || run.HavePrChange()) ||
    paragraphsOf(blocks).some((paragraph) => paragraph.HavePrChange()) ||
    tablesOf(blocks).some(
      (table) => table.findFormattingChange() || table.Content.some((row) => row.GetReviewType() !== reviewtype_Common),
    ) ||
    sectionsOf(payload).some(({ PrChange }) => PrChange)
  );
}

/** What the other text is with all of its changes accepted. */
export function acceptAll(payload: DocumentPayload): void {
  const accept = (): void => {
    const document = passingDocument();
    // Accepting can remove whole blocks, so they need a document around them that can lose them.
    document.TakeContent(blocksOf(payload));
    for (const drawing of drawingsOf(allBlocksOf(payload)))
      for (const text of drawing.GetAllDocContents()) text.AcceptRevisionChanges(undefined, true);
    // The list is complete before the first text is settled, so headers and notes are still found
    // through the untouched blocks. The document with these blocks comes last.
    for (const text of [...headersOf(payload), ...notesOf(payload), document])
      text.AcceptRevisionChanges(undefined, true);
    // No paragraph in the blocks carries this section, so it is settled by itself.
    payload.section.settleChange(true);
    // Elements whose block has gone from the document go too: of three with the second removed,
    // the first and third stay.
    payload.Elements = payload.Elements.filter(({ Element }) => document.Content.includes(Element as never));
  };
  ExecuteNoHistory(accept, null, []);
}
