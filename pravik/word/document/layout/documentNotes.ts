import { c_oKweFootnotePos } from '../../../common/base/codes/binary/documentProperties.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CDocumentFootnotesRangeEngine } from '../../notes/CDocumentFootnotesRangeEngine.ts';
import type { CFootEndnote } from '../../notes/CFootEndnote.ts';
import { countNotes, type NoteNumbers } from '../../notes/countNotes.ts';
import type { SectPr } from '../../sections/SectPr.ts';
import type { CDocument } from '../CDocument.ts';

/** The notes of the document, in the order of its text and in their places on the pages. */
export const documentNotes = methodsOf<CDocument>()({
  /** The footnotes from one to another. The whole list is kept until the text changes. */
  GetFootnotesList(first: CFootEndnote | null = null, last: CFootEndnote | null = null): readonly CFootEndnote[] {
    if (first || last) return this.collectNotes(first, last, false);
    this.AllFootnotesList ??= this.collectNotes(null, null, false);
    return this.AllFootnotesList;
  },

  GetEndnotesList(first: CFootEndnote | null = null, last: CFootEndnote | null = null): readonly CFootEndnote[] {
    if (first || last) return this.collectNotes(first, last, true);
    this.AllEndnotesList ??= this.collectNotes(null, null, true);
    return this.AllEndnotesList;
  },

  collectNotes(first: CFootEndnote | null, last: CFootEndnote | null, isEndnotes: boolean): readonly CFootEndnote[] {
    if (!(isEndnotes ? this.Endnotes : this.Footnotes).hasNotes()) return [];
    const engine = new CDocumentFootnotesRangeEngine();
    engine.Init(first, last, !isEndnotes, isEndnotes);
    for (const paragraph of this.GetAllParagraphs({ All: true, OnlyMainDocument: true, Shapes: false }))
      paragraph.GetFootnotesList(engine);
    const notes = engine.GetRange();
    for (const note of notes) note.isInHiddenField = engine.hiddenNotes.has(note);
    return notes;
  },

  countNotes(): NoteNumbers {
    const [footnotes, endnotes] = [
      countNotes(this.GetFootnotesList(), false),
      countNotes(this.GetEndnotesList(), true),
    ];
    return new Map([...footnotes, ...endnotes]);
  },

  ClearListsCache(): void {
    this.AllFootnotesList = null;
    this.AllEndnotesList = null;
  },

  /** The page is complete: its footnotes go to its bottom, or below the text of their columns. */
  placeFootnotes(page: number): void {
    const record = this.Pages[page];
    if (!record) return;
    const count = this.Footnotes.Pages[page]?.Columns.length ?? 0;
    for (let column = 0; column < count; column++) {
      const bottoms = record.Sections.map(({ Columns, Y }) => Columns[column]?.Bounds.Bottom || Y);
      this.private_RecalculateShiftFootnotes(page, column, Math.max(record.Y, ...bottoms), record.GetFirstSectPr()!);
    }
  },

  private_RecalculateShiftFootnotes(page: number, column: number, dy: number, sectPr: SectPr): void {
    const position = sectPr.GetFootnotePos();
    const isBelowText =
      position === c_oKweFootnotePos.BeneathText ||
      position === c_oKweFootnotePos.DocEnd ||
      position === c_oKweFootnotePos.SectEnd;
    const bottom = this.GetPageContentFrame(page).YLimit;
    this.Footnotes.Shift(page, column, 0, isBelowText ? dy : bottom - this.Footnotes.GetHeight(page, column));
  },
});
