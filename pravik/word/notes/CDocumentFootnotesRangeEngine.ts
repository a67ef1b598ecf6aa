import { CComplexFieldStatePos } from '../fields/CComplexFieldStatePos.ts';
import type { ParaFieldChar } from '../fields/ParaFieldChar.ts';
import { hides } from '../fields/ParagraphComplexFieldStack.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CRunFootnoteReference } from '../run/elements/noteReferences.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import type { CFootEndnote } from './CFootEndnote.ts';

/** Collects the notes from one to another, both included, while paragraphs offer it all of them in their order. */
export class CDocumentFootnotesRangeEngine {
  m_oFirstFootnote: CFootEndnote | null = null;
  m_oLastFootnote: CFootEndnote | null = null;
  m_bFootnotes = true;
  m_bEndnotes = true;
  m_arrFootnotes: CFootEndnote[] = [];
  m_bForceStop = false;
  /** Where the references stand is collected as well. */
  readonly m_bExtendedInfo: boolean;
  m_arrParagraphs: Paragraph[] = [];
  m_oCurParagraph: Paragraph | null = null;
  m_arrRuns: ParaRun[] = [];
  m_arrRefs: CRunFootnoteReference[] = [];
  /** Notes whose references stand where a field hides them. */
  readonly hiddenNotes = new Set<CFootEndnote>();
  /** The fields around the place that the walk has come to. The layout may not have been there yet. */
  private readonly fields: CComplexFieldStatePos[] = [];

  constructor(isExtended?: boolean) {
    this.m_bExtendedInfo = isExtended === true;
  }

  Init(first: CFootEndnote | null, last: CFootEndnote | null, isFootnotes: boolean, isEndnotes: boolean): void {
    this.m_oFirstFootnote = first;
    this.m_oLastFootnote = last;
    this.m_bFootnotes = isFootnotes;
    this.m_bEndnotes = isEndnotes;
  }

  passFieldChar(char: ParaFieldChar): void {
    if (char.IsBegin()) this.fields.push(new CComplexFieldStatePos(char.GetComplexField(), true));
    else if (char.IsSeparate()) this.fields.at(-1)?.SetFieldCode(false);
    else this.fields.pop();
  }

  Add(note: CFootEndnote | null, reference: CRunFootnoteReference, run: ParaRun): void {
    const { m_arrFootnotes: notes, m_oFirstFootnote: first, m_oLastFootnote: last } = this;
    if (!note || this.m_bForceStop) return;
    if (notes.length === 0 && first && note !== first) {
      // The end comes before the start: there is nothing between them.
      if (note === last) this.m_bForceStop = true;
      return;
    }
    if (notes.length > 0 && last && notes.at(-1) === last) return;
    notes.push(note);
    if (this.fields.some(hides)) this.hiddenNotes.add(note);
    if (!this.m_bExtendedInfo) return;
    this.m_arrRuns.push(run);
    this.m_arrRefs.push(reference);
    const paragraph = this.m_oCurParagraph;
    if (paragraph && this.m_arrParagraphs.at(-1) !== paragraph) this.m_arrParagraphs.push(paragraph);
  }

  GetRange(): CFootEndnote[] {
    return this.m_arrFootnotes;
  }
  GetParagraphs(): Paragraph[] {
    return this.m_arrParagraphs;
  }
  GetRuns(): ParaRun[] {
    return this.m_arrRuns;
  }
  GetRefs(): CRunFootnoteReference[] {
    return this.m_arrRefs;
  }
}
