import type { CComplexField } from './CComplexField.ts';

/** A complex field that is open at some place, and whether the place lies in the field's code or in its result. */
export class CComplexFieldStatePos {
  ComplexField: CComplexField | null;
  private isCode: boolean;

  constructor(complexField: CComplexField | null = null, isFieldCode = true) {
    this.ComplexField = complexField;
    this.isCode = isFieldCode;
  }

  Copy(): CComplexFieldStatePos {
    return new CComplexFieldStatePos(this.ComplexField, this.isCode);
  }

  SetFieldCode(isFieldCode: boolean): void {
    this.isCode = isFieldCode;
  }

  IsFieldCode(): boolean {
    return this.isCode;
  }

  IsEqual(other: CComplexFieldStatePos): boolean {
    return this.ComplexField === other.ComplexField && this.isCode === other.isCode;
  }
}
