import { para_End, para_FieldChar } from '../../common/base/codes/paraItems.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { CComplexFieldStatePos } from './CComplexFieldStatePos.ts';
import type { LinkTarget } from './LinkTarget.ts';
import type { ParaFieldChar } from './ParaFieldChar.ts';

/** The complex fields open at the start of a line. */
export type ComplexFieldState = readonly CComplexFieldStatePos[];

/** A field shows its result or, on demand, its code. */
export function hides(state: CComplexFieldStatePos): boolean {
  const { ComplexField: field } = state;
  if (!field) return false;
  return state.IsFieldCode() ? !field.IsShowFieldCode() : field.hidesValue();
}

/** The link of the innermost of some fields whose result leads somewhere. */
export function findFieldLink(fields: ComplexFieldState): LinkTarget | null {
  const links = fields.map((state) => (state.IsFieldCode() ? null : state.ComplexField?.GetInstruction()?.getLink()));
  return links.findLast((link) => link) ?? null;
}

const isFieldChar = (element: CRunElementBase): element is ParaFieldChar => element.Type === para_FieldChar;

/** Follows the text of a paragraph and knows which complex fields are open, and so what of them is shown. */
export class ParagraphComplexFieldStack {
  private fields: CComplexFieldStatePos[] = [];
  /** How many of the open fields hide what stands here: their code, or the result of a field that shows its code. */
  private hiding = 0;
  /** What stands here belongs to the field around the cursor. */
  isCurrent = false;
  /** What stands here is there to be filled in. */
  isForm = false;
  private link: LinkTarget | null | undefined = null;

  resetPage(paragraph: Paragraph, page: number): void {
    this.reset(paragraph.GetEndInfoByPage(page - 1)?.ComplexFields ?? []);
  }

  /** Starts with what is open where a range of a line begins. */
  resetRange(paragraph: Paragraph, line: number, range: number): void {
    this.reset(paragraph.Lines[line]?.CF ?? []);
    if (range > 0) paragraph.feedComplexFields(this, line, 0, range);
  }

  /** Goes back to an earlier state; false when nothing has changed since. */
  restore(fields: ComplexFieldState): boolean {
    const isSame =
      fields.length === this.fields.length && fields.every((field, index) => field.IsEqual(this.fields[index]!));
    if (!isSame) this.reset(fields);
    return !isSame;
  }

  private reset(fields: ComplexFieldState): void {
    // Most texts have no fields.
    if (fields.length === 0 && this.fields.length === 0) return;
    this.fields = fields.map((field) => field.Copy());
    this.count();
  }

  private count(): void {
    this.hiding = this.fields.filter(hides).length;
    this.isCurrent = this.fields.some(({ ComplexField }) => ComplexField?.Current === true);
    this.isForm = this.fields.some(({ ComplexField }) => ComplexField?.GetBeginChar()?.GetFFData());
    this.link = undefined;
  }

  /** Where a click on what stands here leads. */
  getLink(): LinkTarget | null {
    if (this.link === undefined) this.link = findFieldLink(this.fields);
    return this.link;
  }

  getState(): ComplexFieldState {
    return this.fields.length ? this.fields.map((field) => field.Copy()) : [];
  }

  isHidden(): boolean {
    return this.hiding > 0;
  }

  /** Moves past an element; false when field display hides it. */
  checkRunElement(element: CRunElementBase): boolean {
    if (isFieldChar(element)) {
      this.processFieldChar(element);
      // A value stands in the place of its own result, which is hidden: nothing else may hide it.
      return !this.hiding || (this.hiding === 1 && element.IsSeparate() && element.IsVisual());
    }
    return !this.hiding || element.Type === para_End;
  }

  private processFieldChar(fieldChar: ParaFieldChar): void {
    if (!fieldChar.IsUse()) return;
    const field = fieldChar.GetComplexField();
    if (fieldChar.IsBegin()) {
      this.fields.push(new CComplexFieldStatePos(field, true));
    } else {
      const index = this.fields.findLastIndex(({ ComplexField }) => ComplexField === field);
      if (index < 0) return;
      if (fieldChar.IsSeparate()) this.fields[index]!.SetFieldCode(false);
      else this.fields.splice(index);
    }
    this.count();
  }
}
