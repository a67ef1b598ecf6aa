import { Blanks } from './Blanks.ts';
import { OdfElement } from './OdfElement.ts';

/** A comment whose text has no formatting, as sheets and slides have it. */
export interface PlainComment {
  author: string;
  text: string;
}

/** The text of a paragraph, with its line breaks. */
export function lettersOf(node: OdfElement, blanks = new Blanks()): string {
  const letters = node.content.map((part) => {
    if (!(part instanceof OdfElement)) return blanks.take(part);
    if (part.name === 'text:line-break') return '\n';
    if (part.name !== 'text:s' && part.name !== 'text:tab') return lettersOf(part, blanks);
    blanks.interrupt();
    return part.name === 'text:tab' ? '\t' : ' '.repeat(part.count('text:c', 1, 1000));
  });
  return letters.join('');
}

export const plainComment = (node: OdfElement): PlainComment => ({
  author: node.child('dc:creator')?.text ?? '',
  // Paragraphs may stand in lists.
  text: Array.from(node.descendants('text:p'), (paragraph) => lettersOf(paragraph)).join('\n'),
});

export const initialsIn = (node: OdfElement): string | undefined =>
  node.child('meta:creator-initials')?.text ?? node.child('loext:sender-initials')?.text;

/** When a comment was written, by the clock of its author; files may add parts of seconds. */
export const timeIn = (node: OdfElement): string | undefined => node.child('dc:date')?.text.slice(0, 19) || undefined;

/** The mark that a person gave a note in place of its number. */
export const ownMark = (note: OdfElement): string | undefined =>
  note.child('text:note-citation')?.get('text:label') || undefined;
