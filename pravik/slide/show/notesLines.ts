import type { ParaMath } from '../../word/math/ParaMath.ts';
import { CParagraphGetText } from '../../word/paragraph/textRecords.ts';
import { bodyOf } from '../model/presentationNotes.ts';
import type { Slide } from '../model/Slide.ts';

/** A piece of the notes that looks the same throughout. */
export interface NotesPart {
  readonly text: string;
  readonly isBold: boolean;
  readonly isItalic: boolean;
  readonly isUnderlined: boolean;
}

/** A paragraph of the notes, as a presenter reads it. */
export interface NotesLine {
  /** The bullet or the number before it. */
  readonly label: string;
  readonly level: number;
  readonly parts: readonly NotesPart[];
}

/** What the notes of a slide say; nothing for empty ones. */
export function notesLinesOf({ notes }: Slide): NotesLine[] {
  const shape = bodyOf(notes);
  const text = shape?.getDocContent();
  if (!shape || !text?.GetText().trim()) return [];
  // Numbers are counted as the text is laid out.
  shape.recalculate();
  return text.GetAllParagraphs({ All: true }).map((paragraph) => {
    const parts: NotesPart[] = [];
    let last: ParaMath | null = null;
    paragraph.CheckRunContent((run) => {
      const equation = run.ParaMath;
      if (equation && equation === last) return false;
      last = equation;
      const collector = new CParagraphGetText({ ParaSeparator: '', NewLineSeparator: '\n', TabSymbol: '\t' });
      // Letters alone would make another formula of it.
      if (equation) collector.Text = equation.GetSelectedText(true);
      else run.Get_Text(collector);
      const { Bold, Italic, Underline } = run.Get_CompiledPr(false);
      const look = { isBold: Bold === true, isItalic: Italic === true, isUnderlined: Underline === true };
      if (collector.Text) parts.push({ text: collector.Text, ...look });
      return false;
    });
    const label = paragraph.Get_PresentationNumbering()?.m_sString ?? '';
    return { label: parts.length ? label : '', level: paragraph.PresentationPr.Level, parts };
  });
}
