import { methodsOf } from '../../../common/base/methods.ts';
import type { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CMathBase } from '../elements/CMathBase.ts';
import type { CMathContent, MathItem } from './CMathContent.ts';

/** The formatting of what an argument holds. */
export const mathContentFormatting = methodsOf<CMathContent>()({
  /** The element whose argument this is; none for the outermost one. */
  ownerElement(): CMathBase | null {
    return this.bRoot ? null : (this.ParentElement as CMathBase | null);
  },

  selectedMathItems(): MathItem[] {
    const [first, last] = this.selectedRange(true);
    return this.Selection.Use ? this.Content.slice(first, last + 1) : [];
  },

  GetCtrPrp(): CTextPr {
    return this.CtrPrp.Copy();
  },

  /** What is set on the selection, or on the item with the cursor, and on the element around it. */
  GetDirectTextPr(): CTextPr | null {
    let found: CTextPr | null = null;
    const items = this.Selection.Use ? this.selectedMathItems() : this.Content.slice(this.CurPos, this.CurPos + 1);
    for (const item of this.IsPlaceholder() ? [] : items) {
      const own = item.IsRun() ? item.Pr : item.Get_CtrPrp(false);
      if (found) found.Compare(own);
      else found = own.Copy();
    }
    const owner = this.ownerElement();
    if (!owner) return found;
    const around = owner.Get_CtrPrp();
    return found ? around.Compare(found) : around;
  },

  Get_CompiledTextPr(isCopy = true): CTextPr | null {
    return this.compileTextPr(isCopy, false);
  },

  /** The formatting of the selection, of the item with the cursor, or of all. */
  compileTextPr(isCopy: boolean, isAll: boolean): CTextPr | null {
    const owner = this.ownerElement();
    if (owner && this.IsPlaceholder()) return owner.Get_CompiledCtrPrp_2();
    if (!this.Selection.Use && !isAll) return this.Content[this.CurPos]?.Get_CompiledTextPr(isCopy) ?? null;
    let found: CTextPr | null = null;
    for (const item of isAll ? this.Content : this.selectedMathItems()) {
      if (!isAll && item.IsRun() && item.IsSelectionEmpty(true)) continue;
      const own = item.Get_CompiledTextPr(!found);
      if (!own) continue;
      if (found) found.Compare(own);
      else found = own;
    }
    return found;
  },

  IsNormalTextInRuns(): boolean {
    return this.Selection.Use && this.selectedMathItems().every((item) => item.IsRun() && item.IsNormalText());
  },

  /** Formats the selection, the item with the cursor, or all. A part of a run gets a run of its own. */
  Apply_TextPr(textPr?: CTextPr, isIncrease?: boolean, isAll = false): void {
    if (!isAll && this.Selection.Use) this.SplitSelectedContent();
    const items = isAll ? this.Content : this.Selection.Use ? this.selectedMathItems() : [];
    for (const item of items) {
      if (item.IsRun()) item.Apply_TextPr(textPr, isIncrease);
      else item.Apply_TextPr(textPr, isIncrease, true);
    }
  },

  /** Files don't know of the empty runs beside an element: they look as its signs do. */
  formatBeside(element: MathItem, textPr: CTextPr): void {
    const at = this.Content.indexOf(element);
    const isLast = at === this.Content.length - 2;
    for (const item of at < 0 ? [] : [this.Content[at - 1], isLast ? this.Content[at + 1] : undefined])
      if (item?.IsRun() && item.Content.length === 0) item.Apply_TextPr(textPr);
  },

  Set_Color(color?: CDocumentColor): void {
    for (const item of this.Content) item.Set_Color(color);
  },

  SetFontSize(points?: number): void {
    for (const item of this.Content) item.SetFontSize(points);
  },
});
