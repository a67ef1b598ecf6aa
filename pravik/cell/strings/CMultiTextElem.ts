import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { Font } from '../styles/Font.ts';

/** A piece of a cell's text with a font of its own; without one it has the cell's. */
export class CMultiTextElem {
  text: string | null;
  format: Font | null;

  constructor(text: string | null = null, format: Font | null = null) {
    this.text = text;
    this.format = format;
  }

  clone(): CMultiTextElem {
    return new CMultiTextElem(this.text, this.format?.clone() ?? null);
  }

  isEqual(other: CMultiTextElem): boolean {
    if (this.text !== other.text) return false;
    if (!this.format || !other.format) return !this.format && !other.format;
    return this.format.isEqual(other.format);
  }

  Write_ToBinary2(writer: CMemory): void {
    writer.WriteBool(this.text !== null);
    if (this.text !== null) writer.WriteString2(this.text);
    writer.WriteBool(this.format !== null);
    this.format?.Write_ToBinary2(writer);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    this.text = reader.GetBool() ? reader.GetString2() : null;
    this.format = null;
    if (!reader.GetBool()) return;
    this.format = new Font();
    this.format.Read_FromBinary2(reader);
  }
}

/** What the functions below ask of a piece of text. */
export type TextPiece = Pick<CMultiTextElem, 'text' | 'format'>;

/** The text of all pieces. */
export function getStringFromMultiText(pieces: readonly Pick<CMultiTextElem, 'text'>[] | null | undefined): string {
  let text = '';
  for (const piece of pieces ?? []) text += piece.text ?? '';
  return text;
}

/** The text as it can be copied: room of some width is one blank, what fills the cell is left out. */
export function getStringFromMultiTextSkipToSpace(
  pieces: readonly { text: string | null; format?: { skip: boolean | null; repeat: boolean | null } | null }[] | null,
): string {
  let text = '';
  for (const piece of pieces ?? []) {
    if (!piece.text || piece.format?.repeat) continue;
    text += piece.format?.skip ? ' ' : piece.text;
  }
  return text;
}

export function isEqualMultiText(
  first: readonly CMultiTextElem[] | null | undefined,
  second: readonly CMultiTextElem[] | null | undefined,
): boolean {
  if (!first || !second) return !first && !second;
  return first.length === second.length && first.every((piece, place) => piece.isEqual(second[place]!));
}
