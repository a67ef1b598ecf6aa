/*
 * Duplicates the note behind each reference among the given elements, adds the duplicate to the
 * footnotes or endnotes of the target document, and ties it to the reference.
 */
import { para_EndnoteReference } from '../../common/base/codes/paraItems.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CopyOptions } from '../run/copyOptions.ts';
import { type CRunFootnoteReference, noteOf } from '../run/elements/noteReferences.ts';

/** Each reference to a note refers to one of its own from now on. */
export function copyNotesOf(
  elements: readonly CRunElementBase[],
  document: CDocument,
  options: CopyOptions = { CopyReviewPr: true },
): void {
  for (const element of elements) {
    const source = noteOf(element);
    if (!source) continue;
    const isEndnote = element.Type === para_EndnoteReference;
    const note = source.Copy(isEndnote ? document.Endnotes : document.Footnotes, options);
    if (isEndnote) document.Endnotes.AddEndnote(note);
    else document.Footnotes.AddFootnote(note);
    const reference = element as CRunFootnoteReference;
    // The link runs both ways. Until both sides are set, the reference still leads to the source
    // note, and edits there would show in two places.
    note.SetRef(reference);
    reference.Footnote = note;
  }
}
