/*
 * Turns footnotes, endnotes and the marks that refer to them into JSON and back, as methods of the
 * writer and the reader. The first reference to a note carries the whole note, later ones just its
 * id, and `writtenNotes` remembers what has gone out. On reading, `FootEndNoteMap` leads from the
 * id in the text to the new note, so the mark with the note must be read before those that merely
 * name it.
 */
import {
  para_EndnoteRef,
  para_EndnoteReference,
  para_FootnoteRef,
  para_FootnoteReference,
} from '../../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CFootEndnote } from '../../../word/notes/CFootEndnote.ts';
import {
  CRunEndnoteRef,
  CRunEndnoteReference,
  CRunFootnoteRef,
  CRunFootnoteReference,
} from '../../../word/run/elements/noteReferences.ts';
import { flag, type JsonObject, number, objectOf, text } from '../base/node.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';

/** What refers to notes, and the number that a note begins with. */
const marks: Readonly<
  Record<string, readonly [number, new (note: CFootEndnote | null, mark?: string) => CRunFootnoteReference]>
> = {
  footnoteRef: [para_FootnoteReference, CRunFootnoteReference],
  footnoteNum: [para_FootnoteRef, CRunFootnoteRef],
  endnoteRef: [para_EndnoteReference, CRunEndnoteReference],
  endnoteNum: [para_EndnoteRef, CRunEndnoteRef],
};

export const noteWriting = methodsOf<WriterToJSON>()({
  SerFootEndnote(note: CFootEndnote): JsonObject {
    // The owner tells the kind: a note that isn't owned by the document's footnotes is written as
    // an endnote.
    const isFootnote = note.Parent === this.document?.Footnotes;
    return {
      content: this.SerContent(note.Content),
      customMarkFollow: note.CurtomMarkFollows,
      hint: note.Hint,
      id: note.GetId(),
      number: note.Number,
      columnsCount: 1,
      type: isFootnote ? 'footnote' : 'endnote',
    };
  },

  /** A note travels with the first mark that refers to it. */
  SerParaFootEndNoteRef(mark: CRunFootnoteReference): JsonObject {
    const { Footnote: note, CustomMark, NumFormat, Number: value, Type } = mark;
    // Finds the word for the mark's code; a code outside the table gives undefined, and then no
    // note goes along.
    const type = Object.keys(marks).find((name) => marks[name]![0] === Type);
    const isNew = note !== null && mark.IsReference() && type?.endsWith('Ref') && !this.writtenNotes.has(note);
    // Entered before the note is written, so that a mark inside it that refers to the same note
    // doesn't start writing it again.
    if (isNew) this.writtenNotes.add(note);
    return {
      ...(isNew && { note: this.SerFootEndnote(note) }),
      ...(CustomMark !== undefined && { customMark: CustomMark }),
      footnote: note?.GetId(),
      numFormat: NumFormat,
      number: value,
      type,
    };
  },
});

export const noteReading = methodsOf<ReaderFromJSON>()({
  ParaFootEndNoteFromJSON(json: unknown): CFootEndnote {
    const given = objectOf(json);
    const { Footnotes, Endnotes } = this.document;
    // Any type but 'footnote' makes an endnote.
    const note = given['type'] === 'footnote' ? Footnotes.CreateFootnote() : Endnotes.CreateEndnote();
    const id = text.read(given['id'], this);
    // Entered before the content is read, because the number a note begins with is a mark inside
    // that content and looks the note up here.
    if (id !== undefined) this.FootEndNoteMap.set(id, note);
    this.fillContainer(note, given['content']);
    note.CurtomMarkFollows = flag.read(given['customMarkFollow'], this) ?? false;
    note.Hint = text.read(given['hint'], this) ?? '';
    return note;
  },

  /** Null for a mark of no known kind. One whose note was never read refers to none. */
  ParaFootEndNoteRefFromJSON(json: unknown): CRunFootnoteReference | null {
    const given = objectOf(json);
    const type = String(given['type']);
    // With hasOwn, a type such as 'toString' isn't mistaken for a kind of mark.
    if (!Object.hasOwn(marks, type)) return null;
    // Comes before the look-up below, which finds the note by the id entered here.
    if (given['note']) this.ParaFootEndNoteFromJSON(given['note']);
    const mark = new marks[type]![1](
      this.FootEndNoteMap.get(String(given['footnote'])) ?? null,
      text.read(given['customMark'], this),
    );
    mark.NumFormat = number.read(given['numFormat'], this) ?? mark.NumFormat;
    return mark;
  },
});
