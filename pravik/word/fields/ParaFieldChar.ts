import { fldchartype_Begin, fldchartype_End, fldchartype_Separate } from '../../common/base/codes/documentBinary.ts';
import { para_FieldChar, para_InstrText } from '../../common/base/codes/paraItems.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import type { CGraphicsBase } from '../../common/graphics/CGraphicsBase.ts';
import { TYPE } from '../../common/text/KweBidi.ts';
import { CRunElementBase } from '../run/elements/CRunElementBase.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CComplexField } from './CComplexField.ts';

export { fldchartype_Begin, fldchartype_End, fldchartype_Separate };

/** The begin, the middle or the end of a field that is written into the text itself. */
export class ParaFieldChar extends CRunElementBase {
  CharType: number;
  /** Layout has found the character's field. */
  private isUsed = true;
  private complexField: CComplexField | null;
  private run: ParaRun | null = null;
  private showsCode = false;
  /** Data of programs, carried along. */
  fldData: string | null = null;
  /** Where it was laid out. */
  X = 0;
  Y = 0;
  PageAbs = 0;

  constructor(charType = fldchartype_Begin, complexField: CComplexField | null = null) {
    super();
    this.CharType = charType;
    this.complexField = complexField ?? (charType === fldchartype_Begin ? new CComplexField() : null);
    if (charType === fldchartype_Begin) this.complexField?.SetBeginChar(this);
  }

  get Type(): number {
    return para_FieldChar;
  }

  override IsFieldChar(): boolean {
    return true;
  }
  IsBegin(): boolean {
    return this.CharType === fldchartype_Begin;
  }
  IsSeparate(): boolean {
    return this.CharType === fldchartype_Separate;
  }
  IsEnd(): boolean {
    return this.CharType === fldchartype_End;
  }
  IsUse(): boolean {
    return this.isUsed;
  }
  SetUse(isUsed: boolean): void {
    this.isUsed = isUsed;
  }
  /** It draws something itself. */
  IsVisual(): boolean {
    return false;
  }

  GetComplexField(): CComplexField | null {
    return this.complexField;
  }
  SetComplexField(field: CComplexField | null): void {
    this.complexField = field;
  }

  override SetParent(run: ParaRun | null): void {
    this.run = run;
  }
  SetRun(run: ParaRun | null): void {
    this.run = run;
  }
  override GetRun(): ParaRun | null {
    return this.run;
  }

  IsShowFieldCode(): boolean {
    return this.showsCode;
  }
  SetShowFieldCode(isOn: boolean): void {
    this.showsCode = isOn;
  }

  override getBidiType(): number {
    return TYPE.BN;
  }

  override Draw(_x: number, _y: number, _graphics: CGraphicsBase): void {}

  override Copy(): ParaFieldChar {
    const copy = new ParaFieldChar(this.CharType);
    copy.fldData = this.fldData;
    return copy;
  }

  override Write_ToBinary(writer: CMemory): void {
    super.Write_ToBinary(writer);
    writer.WriteLong(this.CharType);
    writer.WriteBool(this.fldData !== null);
    if (this.fldData !== null) writer.WriteString2(this.fldData);
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    this.CharType = reader.GetLong();
    this.fldData = reader.GetBool() ? reader.GetString2() : null;
    if (!this.IsBegin()) this.complexField = null;
  }
}

/** A character of a field's instruction. */
export class ParaInstrText extends CRunElementBase {
  Value: number;

  constructor(codePoint = 0x20) {
    super();
    this.Value = codePoint;
  }

  get Type(): number {
    return para_InstrText;
  }

  override GetCodePoint(): number {
    return this.Value;
  }

  override Draw(): void {}

  override Copy(): ParaInstrText {
    return new ParaInstrText(this.Value);
  }

  override Write_ToBinary(writer: CMemory): void {
    super.Write_ToBinary(writer);
    writer.WriteLong(this.Value);
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    this.Value = reader.GetLong();
  }
}
