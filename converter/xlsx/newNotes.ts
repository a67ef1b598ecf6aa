import { Types } from '#pravik/common/xml/package/partTypes.ts';
import type { TargetLinks } from '../binary/state.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import { CommentIds, spreadComments } from './comments.ts';
import { addLegacyDrawing, type NoteCell } from './legacyDrawing.ts';

export interface Note extends NoteCell {
  author: string;
}

/** Gives a new sheet its notes; the element leads to their boxes. */
export function addNotes(links: TargetLinks, notes: readonly Note[]): XmlElement | undefined {
  if (notes.length === 0) return undefined;
  const list = notes.map(({ row, column, author, text }) =>
    xml('comment', { row, col: column }, xml('datas', {}, xml('data', { text, userName: author }))),
  );
  const { notes: part, cells } = spreadComments(xml('comments', {}, list), new CommentIds());
  links.add(Types.worksheetComments, () => part);
  return xml('legacyDrawing', { 'r:id': addLegacyDrawing(links, '', cells, []) });
}
