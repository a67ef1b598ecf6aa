/*
 * Holds a value as text, a number or a list of text pieces, together with its type, and can
 * compare it, show it and store it. Nothing here keeps the three forms exclusive, so the display
 * method settles which one counts. The two binary methods mirror each other: a field added to one
 * needs the same place in the other.
 */
import type { CMemory } from '../../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import { CellValueType, gc_nMaxDigCount } from '../../../common/numbers/constants.ts';
import { oNumFormatCache } from '../../../common/numbers/formatCache.ts';
import { CMultiTextElem, getStringFromMultiTextSkipToSpace, isEqualMultiText } from '../../strings/CMultiTextElem.ts';
import type { Num } from '../../styles/Num.ts';
import { cBoolLocal } from './errorTexts.ts';

/** A cell's value by itself. */
export class CCellValue {
  text: string | null;
  number: number | null;
  multiText: readonly CMultiTextElem[] | null;
  type: CellValueType;

  constructor(values?: Partial<Pick<CCellValue, 'text' | 'number' | 'multiText' | 'type'>> | null) {
    // Only null and undefined fall back here, so an empty text and the number 0 stay values.
    this.text = values?.text ?? null;
    this.number = values?.number ?? null;
    this.multiText = values?.multiText ?? null;
    this.type = values?.type ?? CellValueType.Number;
  }

  isEqual(other: CCellValue | null | undefined): boolean {
    return (
      !!other &&
      this.text === other.text &&
      this.number === other.number &&
      this.type === other.type &&
      isEqualMultiText(this.multiText, other.multiText)
    );
  }

  /** The value as plain text, formatted. */
  getTextValue(num?: Num | null): string {
    // Comes before the number format, which a boolean ignores: 1 gives the word for true, any
    // other number the one for false.
    if (this.number !== null && this.type === CellValueType.Bool)
      return this.number === 1 ? cBoolLocal.t : cBoolLocal.f;
    // Text wins over a number; the pieces count only where both are null.
    const value = this.text ?? this.number;
    if (value === null) return getStringFromMultiTextSkipToSpace(this.multiText);
    const format = oNumFormatCache.get(num?.getFormat() ?? 'General');
    return getStringFromMultiTextSkipToSpace(format.format(value, this.type, gc_nMaxDigCount, false));
  }

  Write_ToBinary2(writer: CMemory): void {
    // A flag goes before each optional field, so null stays distinct from empty text or 0. The
    // number 0.5 alone becomes false, true, 0.5, false, then the type.
    writer.WriteBool(this.text !== null);
    if (this.text !== null) writer.WriteString2(this.text);
    writer.WriteBool(this.number !== null);
    if (this.number !== null) writer.WriteDouble2(this.number);
    writer.WriteBool(this.multiText !== null);
    if (this.multiText) {
      writer.WriteLong(this.multiText.length);
      for (const piece of this.multiText) piece.Write_ToBinary2(writer);
    }
    writer.WriteLong(this.type);
  }

  Read_FromBinary2(reader: FT_Stream2): void {
    this.text = reader.GetBool() ? reader.GetString2() : null;
    this.number = reader.GetBool() ? reader.GetDoubleLE() : null;
    this.multiText = null;
    if (reader.GetBool()) {
      const pieces: CMultiTextElem[] = [];
      // Also stops where the data ends, so a count of 5 with two pieces left doesn't run on.
      for (let count = reader.GetLong(); count > 0 && reader.cur < reader.size; count--) {
        const piece = new CMultiTextElem();
        piece.Read_FromBinary2(reader);
        pieces.push(piece);
      }
      this.multiText = pieces;
    }
    this.type = reader.GetLong() as CellValueType;
  }
}
