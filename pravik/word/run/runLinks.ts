import { fieldtype_HYPERLINK, fieldtype_TOC } from '../../common/base/codes/fieldTypes.ts';
import { para_Hyperlink } from '../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { ParaFieldChar } from '../fields/ParaFieldChar.ts';
import type { ParaRun } from './ParaRun.ts';

export const runLinks = methodsOf<ParaRun>()({
  IsStyleHyperlink(): boolean {
    const { RStyle } = this.Pr;
    if (!RStyle || !this.Paragraph?.bFromDocument) return false;
    return this.Paragraph.Get_Styles()?.GetDefaultHyperlink() === RStyle;
  },

  IsInHyperlink(): boolean {
    const place = this.Paragraph?.Get_PosByElement(this);
    return place ? this.Paragraph!.Get_ClassesByPos(place).some(({ Type }) => Type === para_Hyperlink) : false;
  },

  /** A link that is written as a field ends in a run that looks like it. */
  isCursorBehindLink(): boolean {
    const last = this.State.ContentPos === this.Content.length ? this.Content.at(-1) : undefined;
    const field = last?.IsFieldChar() ? (last as ParaFieldChar).GetComplexField() : null;
    return field?.EndChar === last && field?.CheckType(fieldtype_HYPERLINK) === true;
  },

  /** A table of contents leads to its places, but looks like other text. */
  IsInHyperlinkInTOC(): boolean {
    const place = this.Paragraph?.bFromDocument ? this.Paragraph.Get_PosByElement(this) : null;
    if (!place) return false;
    const types = this.Paragraph!.GetComplexFieldsByPos(place).map(
      ({ ComplexField }) => ComplexField?.GetInstruction()?.Type,
    );
    return types.includes(fieldtype_TOC) && (types.includes(fieldtype_HYPERLINK) || this.IsInHyperlink());
  },
});
