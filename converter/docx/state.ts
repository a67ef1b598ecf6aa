import type { Decoder, Encoder } from '../binary/state.ts';
import type { LinkedTexts } from '../drawingml/LinkedTexts.ts';
import type { XmlElement } from '../xml/XmlElement.ts';

/** What reading a text document needs beyond a drawing's. */
export interface DocumentEncoder extends Encoder {
  /** Whether left and right pages have headers of their own: every section says so. */
  readonly evenAndOddHeaders: boolean;
  /** Kinds of shapes of older programs by their ids: one that stands in a drawing serves all behind it. */
  readonly shapeTypes: Map<string, XmlElement>;
  /** Those of shapes of older programs. */
  readonly linkedTexts: LinkedTexts;
  /** Puts a section's header or footer into the list of all, and gives its place there. */
  registerHeader(reference: XmlElement, isHeader: boolean): number | undefined;
  /** The letters of a text, as many as the editor has room for. */
  shorten(letters: string): string;
  /** Writes the text of a file that the part takes in whole; false where nobody can read that. */
  writeInserted(relation: string): boolean;
}

export interface DocumentDecoder extends Decoder {
  evenAndOddHeaders: boolean;
  /** Whether the text that is being read was removed by a tracked change. */
  isInDeletion: boolean;
  /** Notes who made a tracked change, or leaves it out where the file wants that. */
  sign(change: XmlElement): void;
  /** Writes the formatted text of a control, which stands there in the binary, into the data that it shows. */
  bringUpToDate?(binding: XmlElement, start: number, length: number): void;
  /** The reference to a header or footer by its place in the list of all. */
  referToHeader(place: number, isHeader: boolean): XmlElement | undefined;
}
