import type { LogicDocument } from '../document/documentServices.ts';
import type { NoteNumbers } from '../notes/countNotes.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { SequenceItem } from './instructions/CFieldInstructionSEQ.ts';
import type { CFieldInstructionSTYLEREF } from './instructions/CFieldInstructionSTYLEREF.ts';

/** What fields look for in the whole text: gathered once for many of them. */
export class FieldSources {
  /** What counts captions, by the kind of these. */
  readonly sequences = new Map<string, readonly SequenceItem[]>();
  private readonly titles = new Map<string, readonly Paragraph[]>();
  private noteNumbers: NoteNumbers | null = null;
  private places: ReadonlyMap<Paragraph, number> | null = null;

  constructor(private readonly document: LogicDocument | null) {}

  /** The numbers of the notes as the text is now. */
  get notes(): NoteNumbers {
    this.noteNumbers ??= this.document?.countNotes?.() ?? new Map();
    return this.noteNumbers;
  }

  /** Where a paragraph stands among all; undefined for those of headers, footers and the like. */
  placeOf(paragraph: Paragraph): number | undefined {
    this.places ??= new Map(this.document?.GetAllParagraphs?.({ All: true }).map((one, index) => [one, index]));
    return this.places.get(paragraph);
  }

  /** The paragraphs that a field asks for, in the order of the text. */
  titlesFor(field: CFieldInstructionSTYLEREF): readonly Paragraph[] {
    let titles = this.titles.get(field.target);
    if (!titles) {
      titles = field.findMeant(this.document?.GetAllParagraphs?.({ All: true }) ?? []);
      this.titles.set(field.target, titles);
    }
    return titles;
  }
}
