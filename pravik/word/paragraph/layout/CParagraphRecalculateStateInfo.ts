import { CComplexFieldStatePos } from '../../fields/CComplexFieldStatePos.ts';
import type { ParaFieldChar } from '../../fields/ParaFieldChar.ts';
import type { CParagraphEndInfo } from './pageRecords.ts';

/** Every letter of a field looks at all fields around it, and nobody writes so many into each other. */
const mostNestedFields = 64;

/** Finds out what is still open behind a text: comments, complex fields, ranges that may be edited. */
export class CParagraphRecalculateStateInfo {
  Comments: string[] = [];
  ComplexFields: CComplexFieldStatePos[] = [];
  PermRanges: string[] = [];
  private isFast = false;

  Reset(previous?: CParagraphEndInfo | null): void {
    this.Comments = previous ? [...previous.Comments] : [];
    this.PermRanges = previous ? [...previous.PermRanges] : [];
    this.ComplexFields = previous ? previous.ComplexFields.map((field) => field.Copy()) : [];
    this.isFast = false;
  }

  setFast(isFast: boolean): void {
    this.isFast = isFast;
  }

  isFastRecalculation(): boolean {
    return this.isFast;
  }

  AddComment(id: string): void {
    this.Comments.push(id);
  }

  RemoveComment(id: string): void {
    this.Comments = this.Comments.filter((known) => known !== id);
  }

  addPermRange(id: string): void {
    this.PermRanges.push(id);
  }

  removePermRange(id: string): void {
    this.PermRanges = this.PermRanges.filter((known) => known !== id);
  }

  /** Passes a character that knows its field. */
  processFieldChar(char: ParaFieldChar | null): void {
    if (!char?.IsUse()) return;
    const field = char.GetComplexField();
    if (char.IsBegin()) {
      this.ComplexFields.push(new CComplexFieldStatePos(field, true));
      return;
    }
    const index = this.ComplexFields.findIndex(({ ComplexField }) => ComplexField === field);
    if (index < 0) return;
    if (char.IsSeparate()) this.ComplexFields[index]!.SetFieldCode(false);
    else this.ComplexFields.splice(index, 1);
  }

  /** Passes a character and binds it to its field. One that pairs with nothing is out of use. */
  processFieldCharAndCollectComplexField(char: ParaFieldChar): void {
    if (char.IsBegin()) {
      const field = char.GetComplexField();
      const isUsed = field !== null && this.ComplexFields.length < mostNestedFields;
      char.SetUse(isUsed);
      if (!isUsed) return;
      // Where the text before has changed since its layout, that may have been open there: it begins here now.
      const former = this.ComplexFields.findIndex(({ ComplexField }) => ComplexField === field);
      if (former >= 0) this.ComplexFields.length = former;
      field.SetBeginChar(char);
      this.ComplexFields.push(new CComplexFieldStatePos(field, true));
      return;
    }
    const innermost = this.ComplexFields.at(-1);
    char.SetUse(innermost !== undefined);
    if (!innermost) return;
    const field = innermost.ComplexField!;
    if (char.IsSeparate()) {
      field.SetSeparateChar(char);
      innermost.SetFieldCode(false);
      return;
    }
    field.SetEndChar(char);
    field.LogicDocument?.following?.note(field);
    this.ComplexFields.pop();
    const outer = this.ComplexFields.at(-1);
    if (outer?.IsFieldCode()) outer.ComplexField!.SetInstructionCF(field);
  }

  /** Adds a character to the instruction that it stands in. */
  processInstruction(letter: string): void {
    const innermost = this.ComplexFields.at(-1);
    if (innermost?.IsFieldCode()) innermost.ComplexField!.AddInstruction(letter);
  }
}
