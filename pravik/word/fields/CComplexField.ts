import { TextInputType } from '../../common/base/codes/binary/documentBinary.ts';
import { addMethods, type MethodsIn } from '../../common/base/methods.ts';
import type { LogicDocument } from '../document/documentServices.ts';
import { CFieldInstructionParser } from './CFieldInstructionParser.ts';
import { fieldEditing } from './fieldEditing.ts';
import { fieldSelection } from './fieldSelection.ts';
import { fieldUpdate } from './fieldUpdate.ts';
import { fieldValues } from './fieldValues.ts';
import { CFormulaParser } from './formulas/CFormulaParser.ts';
import { asInFormula } from './formulas/tableNumbers.ts';
import type { FieldInstructionBase } from './instructions/FieldInstructionBase.ts';
import type { ParaFieldChar, ParaInstrText } from './ParaFieldChar.ts';

const groups = [fieldValues, fieldUpdate, fieldSelection, fieldEditing] as const;

export interface CComplexField extends MethodsIn<typeof groups> {}

/**
 * A field that is written into the text: a begin character, the instruction, a middle, the result and an end, which may
 * lie in different paragraphs. Layout binds the characters to their field.
 */
export class CComplexField {
  Current = false;
  BeginChar: ParaFieldChar | null = null;
  SeparateChar: ParaFieldChar | null = null;
  EndChar: ParaFieldChar | null = null;
  InstructionLine = '';
  /** The instruction, and the line that it was read from. */
  Instruction: FieldInstructionBase | null = null;
  InstructionLineSrc = '';
  /** Fields inside the instruction. */
  InstructionCF: CComplexField[] = [];
  /** Where in the instruction they stand. */
  private places: number[] = [];
  /** The characters of the instruction that a command has written. */
  InstructionItems: ParaInstrText[] = [];
  StartUpdate = false;
  /** All of it is being removed, from the paragraph where it begins to that where it ends. */
  isLeaving = false;
  /** Its value has been brought up to date since the document was opened. */
  isUpdated = false;
  /** A link whose text is typed anew: all that is typed at its end belongs to it. */
  isRenamed = false;
  /** Somebody has given it another code, of which its value doesn't know yet. */
  isRewritten = false;
  private id: string | null = null;

  get LogicDocument(): LogicDocument | null {
    return this.BeginChar?.GetParagraph()?.LogicDocument ?? null;
  }
  get FieldId(): string | null {
    const fields = this.LogicDocument?.IsDocumentEditor() ? this.LogicDocument.GetFieldsManager?.() : null;
    this.id ??= fields?.GetNewComplexFieldId() ?? null;
    return this.id;
  }
  GetFieldId(): string | null {
    return this.FieldId;
  }

  SetBeginChar(char: ParaFieldChar): void {
    char.SetComplexField(this);
    this.BeginChar = char;
    this.SeparateChar = null;
    this.EndChar = null;
    this.InstructionLine = '';
    this.InstructionCF = [];
    this.places = [];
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
    this.places.push(this.InstructionLine.length);
  }

  forgetInnerFields(): void {
    this.InstructionCF = [];
    this.places = [];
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

  /** The instruction with the values of the fields inside it. */
  private private_CheckNestedComplexFields(): string {
    return this.codeWith((field) => {
      const text = field.shownText();
      const isOfFormula = /^\s*=/.test(this.InstructionLine);
      return isOfFormula ? asInFormula(text, this.LogicDocument?.GetDecimalSymbol?.() ?? '.') : text;
    });
  }

  /** The instruction with something in the place of each field inside it. */
  codeWith(write: (field: CComplexField, index: number) => string): string {
    const { InstructionLine: line, InstructionCF: inner, places } = this;
    if (inner.length === 0) return line;
    const pieces = inner.map((field, index) => line.slice(places[index - 1] ?? 0, places[index]) + write(field, index));
    return pieces.join('') + line.slice(places.at(-1));
  }

  shownText(): string {
    return this.liveValue() ?? this.GetFieldValueText();
  }

  /**
   * A text field of an older form may be worked out from others: its settings say how. Null for all other fields, and where
   * nobody here can read that: people fill it in then.
   */
  calculationOfForm(): string | null {
    const { type, default: formula, format } = this.BeginChar?.ffData?.textInput ?? {};
    if (type !== TextInputType.calculated || !formula || !/^\s*FORMTEXT\b/i.test(this.InstructionLine)) return null;
    const [list, decimal] = [this.LogicDocument?.GetListSeparator?.(), this.LogicDocument?.GetDecimalSymbol?.()];
    const parser = new CFormulaParser(list ?? ',', decimal ?? '.');
    parser.parse(formula.replace(/^\s*=/, ''), this.BeginChar?.GetParagraph()?.Parent ?? null);
    if (parser.error) return null;
    const picture = format ? ` \\# "${format.replaceAll('"', '\\"')}"` : '';
    return `=${formula.replace(/^\s*=/, '')}${picture}`;
  }

  /** The instruction as it is written now. Layout gathers the line anew each time: what has not changed is not read again. */
  GetInstruction(): FieldInstructionBase | null {
    const line = this.calculationOfForm() ?? this.private_CheckNestedComplexFields();
    if (this.Instruction && this.InstructionLineSrc === line) return this.Instruction;
    this.InstructionLineSrc = line;
    this.Instruction = new CFieldInstructionParser().GetInstructionClass(line);
    this.Instruction.SetComplexField(this);
    return this.Instruction;
  }

  CheckType(kind: number): boolean {
    return this.GetInstruction()?.GetType() === kind;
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
addMethods(CComplexField, groups);
