import type { ParaFieldChar } from './ParaFieldChar.ts';

/**
 * A field that is written into the text: a begin character, the instruction, a middle, the result and an end, which may
 * lie in different paragraphs. Layout binds the characters to their field.
 */
export class CComplexField {
  BeginChar: ParaFieldChar | null = null;
  SeparateChar: ParaFieldChar | null = null;
  EndChar: ParaFieldChar | null = null;
  InstructionLine = '';
  /** Fields inside the instruction. */
  InstructionCF: CComplexField[] = [];

  SetBeginChar(char: ParaFieldChar): void {
    char.SetComplexField(this);
    this.BeginChar = char;
    this.SeparateChar = null;
    this.EndChar = null;
    this.InstructionLine = '';
    this.InstructionCF = [];
  }

  SetSeparateChar(char: ParaFieldChar): void {
    char.SetComplexField(this);
    this.SeparateChar = char;
    this.EndChar = null;
  }

  SetEndChar(char: ParaFieldChar): void {
    char.SetComplexField(this);
    this.EndChar = char;
  }

  GetBeginChar(): ParaFieldChar | null {
    return this.BeginChar;
  }
  GetSeparateChar(): ParaFieldChar | null {
    return this.SeparateChar;
  }
  GetEndChar(): ParaFieldChar | null {
    return this.EndChar;
  }

  /** A character of the field has been replaced by another, in the same role. */
  ReplaceChar(char: ParaFieldChar): void {
    char.SetComplexField(this);
    if (char.IsBegin()) this.BeginChar = char;
    else if (char.IsSeparate()) this.SeparateChar = char;
    else this.EndChar = char;
  }

  SetInstructionCF(field: CComplexField): void {
    this.InstructionCF.push(field);
  }

  SetInstructionLine(text: string): void {
    this.InstructionLine = text;
  }

  AddInstruction(letter: string): void {
    this.InstructionLine += letter;
  }

  GetInstructionLine(): string {
    return this.InstructionLine;
  }

  IsValid(): boolean {
    return this.BeginChar !== null && this.EndChar !== null;
  }

  HaveValuePart(): boolean {
    return this.IsValid() && this.SeparateChar !== null;
  }

  IsUse(): boolean {
    return this.BeginChar?.IsUse() ?? false;
  }

  IsShowFieldCode(): boolean {
    return this.BeginChar?.IsShowFieldCode() ?? false;
  }
}
