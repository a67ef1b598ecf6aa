/*
 * Cuts a text at its font runs into pieces, each with the look that the book's styles give its
 * font, and puts the reading aid after them. A text without runs stays one plain element.
 */
import { writeEscapes } from '../xlsx/strings.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Book } from './Book.ts';
import type { RichText } from './Cursor.ts';

const letters = (part: string): XmlElement =>
  xml('t', { 'xml:space': /^\s|\s$/.test(part) ? 'preserve' : undefined }, writeEscapes(part));

const scripts = ['halfwidthKatakana', undefined, 'Hiragana', 'noConversion'];
const alignments = ['noControl', undefined, 'center', 'distributed'];

/** A text of cells or notes: pieces with fonts of their own, and how it is read aloud. */
export function textElement(name: 'si' | 'text', { text, runs, reading }: RichText, book: Book): XmlElement {
  // What comes before the first run gets font -1 and so no look of its own. Where a run begins at
  // 0, this piece is empty and is left out below.
  const starts = [{ start: 0, font: -1 }, ...runs];
  const pieces = starts.flatMap(({ start, font }, index) => {
    const part = text.slice(start, starts[index + 1]?.start);
    const own = font < 0 ? undefined : book.styles.font(font);
    const look = own && xml('rPr', {}, book.styles.fontParts(own, 'rFont'));
    return part ? xml('r', {}, look, letters(part)) : [];
  });
  const aloud = reading && [
    ...reading.pieces.map(({ from, to, words }) => xml('rPh', { sb: from, eb: to }, letters(words))),
    xml('phoneticPr', { fontId: 0, type: scripts[reading.script], alignment: alignments[reading.alignment] }),
  ];
  return xml(name, {}, runs.length ? pieces : letters(text), aloud);
}
