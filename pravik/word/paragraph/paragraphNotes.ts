/*
 * Moves the start of a selection past the number that begins a note, and hands the footnote and
 * endnote references in a paragraph's runs to an engine that gathers them. The engine's flags
 * decide which kinds of note it gets and when the walk ends.
 */
import { para_EndnoteReference, para_FootnoteReference } from '../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { ParaFieldChar } from '../fields/ParaFieldChar.ts';
import type { CDocumentFootnotesRangeEngine } from '../notes/CDocumentFootnotesRangeEngine.ts';
import type { CFootEndnote } from '../notes/CFootEndnote.ts';
import { type CRunFootnoteReference, isOwnNumber } from '../run/elements/noteReferences.ts';
import type { Paragraph } from './Paragraph.ts';

export const paragraphNotes = methodsOf<Paragraph>()({
  /** A note whose text goes keeps the number that it begins with, and the blank behind that, unless the number alone is selected. */
  leaveOwnNumber(): void {
    const parts = this.getSelectedParts();
    const [first] = parts;
    if (!first || !isOwnNumber(first.run.Content[first.from]!)) return;
    const places = parts.flatMap(({ run, from, to }) =>
      run.Content.slice(from, to).map((element, index) => ({ element, run, at: from + index })),
    );
    const [, behind] = places;
    if (!behind || behind.element.IsParaEnd()) return;
    // With number, blank and "abc" selected, the start moves to the "a", which may be in another
    // run; with number and blank alone, it goes just behind the blank.
    const next = behind.element.IsSpace() ? (places[2] ?? { ...behind, at: behind.at + 1 }) : behind;
    const start = this.Get_PosByElement(next.run)!;
    start.Add(next.at);
    this.selectRange(start, this.getSelectedRange()[1]);
  },

  /** Offers the notes that the paragraph refers to. */
  GetFootnotesList(engine: CDocumentFootnotesRangeEngine): void {
    engine.m_oCurParagraph = this;
    this.CheckRunContent((run) => {
      for (const element of run.elementsBesideText()) {
        // Field characters are passed whichever notes are asked for, in sequence with the
        // references around them.
        if (element.IsFieldChar()) engine.passFieldChar(element as ParaFieldChar);
        const isAsked =
          (element.Type === para_FootnoteReference && engine.m_bFootnotes) ||
          (element.Type === para_EndnoteReference && engine.m_bEndnotes);
        if (!isAsked) continue;
        const reference = element as CRunFootnoteReference;
        engine.Add(reference.GetFootnote() as CFootEndnote | null, reference, run);
      }
      // Read once per run: references left in the current run are still offered after the flag is
      // set.
      return engine.m_bForceStop;
    });
  },
});
