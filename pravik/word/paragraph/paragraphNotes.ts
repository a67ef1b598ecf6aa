import { para_EndnoteReference, para_FootnoteReference } from '../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CDocumentFootnotesRangeEngine } from '../notes/CDocumentFootnotesRangeEngine.ts';
import type { CFootEndnote } from '../notes/CFootEndnote.ts';
import type { CRunFootnoteReference } from '../run/elements/noteReferences.ts';
import type { Paragraph } from './Paragraph.ts';

export const paragraphNotes = methodsOf<Paragraph>()({
  /** Offers the notes that the paragraph refers to. */
  GetFootnotesList(engine: CDocumentFootnotesRangeEngine): void {
    engine.m_oCurParagraph = this;
    this.CheckRunContent((run) => {
      for (const element of run.elementsBesideText()) {
        const isAsked =
          (element.Type === para_FootnoteReference && engine.m_bFootnotes) ||
          (element.Type === para_EndnoteReference && engine.m_bEndnotes);
        if (!isAsked) continue;
        const reference = element as CRunFootnoteReference;
        engine.Add(reference.GetFootnote() as CFootEndnote | null, reference, run);
      }
      return engine.m_bForceStop;
    });
  },
});
