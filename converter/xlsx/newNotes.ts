/*
 * Writes the texts of a new sheet's notes into one part and their boxes, with the shapes of
 * objects, into another. The texts go first, since the boxes are made from the cells that this
 * step gives back.
 */
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { CommentIds, spreadComments } from './comments.ts';
import { addLegacyDrawing, type NoteCell } from './legacyDrawing.ts';

export interface Note extends NoteCell {
  author: string;
  /** The text with its fonts. */
  formatted?: XmlElement | undefined;
}

/** Gives a new sheet its notes; the element leads to their boxes, and to the shapes of objects. */
export function addNotes(
  links: TargetLinks,
  notes: readonly Note[],
  shapes: readonly XmlElement[] = [],
): XmlElement | undefined {
  // Without notes no part for texts is added, but shapes alone still get their drawing.
  const cells = notes.length > 0 ? addNoteTexts(links, notes) : [];
  const id = addLegacyDrawing(links, '', cells, shapes);
  return id === undefined ? undefined : xml('legacyDrawing', { 'r:id': id });
}

function addNoteTexts(links: TargetLinks, notes: readonly Note[]): readonly NoteCell[] {
  const list = notes.map(({ row, column, author, text, formatted }) =>
    xml('comment', { row, col: column }, xml('datas', {}, xml('data', { text, userName: author }, formatted))),
  );
  const { notes: part, cells } = spreadComments(xml('comments', {}, list), new CommentIds());
  links.add(Types.worksheetComments, () => part);
  // Of two notes at one cell, the later decides how the box looks.
  const boxes = new Map(notes.map((note) => [`${note.row} ${note.column}`, note]));
  return cells.map((cell) => {
    // A missing anchor or fill stays undefined, so that makeNote puts the box beside its cell in
    // the usual colour.
    const { isShown = false, anchor, fill } = boxes.get(`${cell.row} ${cell.column}`) ?? {};
    return { ...cell, isShown, anchor, fill };
  });
}
