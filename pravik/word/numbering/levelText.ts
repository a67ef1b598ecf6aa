import { numbering_lvltext_Num, numbering_lvltext_Text } from '../../common/base/codes/numberingFormats.ts';
import { IsCheckSymbols } from '../../common/base/globals.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { FontPickerByCharacter } from '../../common/fonts/selection/FontPickerByCharacter.ts';

/** A character of a list label that stands there as it is. */
export class CNumberingLvlTextString {
  readonly Type = numbering_lvltext_Text;
  Value: string;

  constructor(Value = '') {
    this.Value = Value;
    if (IsCheckSymbols) FontPickerByCharacter.getFontsByString(Value);
  }

  IsText(): boolean {
    return true;
  }

  GetValue(): string {
    return this.Value;
  }

  Copy(): CNumberingLvlTextString {
    return new CNumberingLvlTextString(this.Value);
  }

  WriteToBinary(writer: CMemory): void {
    writer.WriteLong(this.Type);
    writer.WriteString2(this.Value);
  }
}

/** The place in a list label where the number of a level stands. */
export class CNumberingLvlTextNum {
  readonly Type = numbering_lvltext_Num;
  Value: number;

  constructor(Value = 0) {
    this.Value = Value;
  }

  IsText(): boolean {
    return false;
  }

  GetValue(): number {
    return this.Value;
  }

  Copy(): CNumberingLvlTextNum {
    return new CNumberingLvlTextNum(this.Value);
  }

  WriteToBinary(writer: CMemory): void {
    writer.WriteLong(this.Type);
    writer.WriteLong(this.Value);
  }
}

export type LvlTextElement = CNumberingLvlTextString | CNumberingLvlTextNum;

/** Reads what an element wrote; null for a kind that nobody knows. */
export function readLvlTextElement(reader: FT_Stream2): LvlTextElement | null {
  const type = reader.GetLong();
  if (type === numbering_lvltext_Text) return new CNumberingLvlTextString(reader.GetString2());
  return type === numbering_lvltext_Num ? new CNumberingLvlTextNum(reader.GetLong()) : null;
}

/** One element for each character. */
export const literals = (text: string): CNumberingLvlTextString[] =>
  Array.from(text, (character) => new CNumberingLvlTextString(character));

const placeholder = /%([1-9])/g;

/** Reads a label as files write it: `%1.%2` names levels by their number, up to the label's own. */
export function parseLvlText(level: number, text: string): LvlTextElement[] {
  const elements: LvlTextElement[] = [];
  let from = 0;
  for (const { 0: found, 1: digit, index } of text.matchAll(placeholder)) {
    if (Number(digit) > level + 1) continue;
    elements.push(...literals(text.slice(from, index)), new CNumberingLvlTextNum(Number(digit) - 1));
    from = index + found.length;
  }
  return [...elements, ...literals(text.slice(from))];
}

export const isEqualLvlText = (first: readonly LvlTextElement[], second: readonly LvlTextElement[]): boolean =>
  first.length === second.length &&
  first.every(({ Type, Value }, i) => Type === second[i]!.Type && Value === second[i]!.Value);
