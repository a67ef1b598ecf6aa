/*
 * Keeps the formatting of an element's own signs in CtrPrp and derives from it the compiled
 * formatting used for drawing. The compiled form is built on first use and cached until a
 * formatting change or a new layout drops it. The setters compare first and then send a change
 * object through apply, so that equal values leave no trace in the history. Methods that also
 * concern the arguments pass the request down through Content.
 */
import { styletype_Character } from '../../../common/base/codes/binary/documentProperties.ts';
import { highlight_None } from '../../../common/base/codes/textFormatting.ts';
import { History } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { CompareUnifillBool, CUniFill } from '../../../common/format/fills/CUniFill.ts';
import { CLn } from '../../../common/format/lines/CLn.ts';
import { CDocumentColor } from '../../../common/formatting/CDocumentColor.ts';
import { CTextPr, type HighLight } from '../../../common/formatting/text/CTextPr.ts';
import { fontNamed } from '../../../common/formatting/text/FontReference.ts';
import type { CChangesBase } from '../../../common/history/changes/CChangesBase.ts';
import type { CMathContent } from '../content/CMathContent.ts';
import { mathFontName } from '../layout/mathFont.ts';
import type { CMathBase } from './CMathBase.ts';
import * as changes from './elementChanges.ts';

type Maybe<T> = T | null | undefined;

/** The formatting of an element's own signs. That of its arguments is theirs. */
export const mathBaseFormatting = methodsOf<CMathBase>()({
  // With false the caller gets the live object. It is for reading only, since edits to it would
  // bypass both the history and the dropping of the cached form.
  Get_CtrPrp(isCopy = true): CTextPr {
    return isCopy ? this.CtrPrp.Copy() : this.CtrPrp;
  },

  GetCtrPrp(): CTextPr {
    return this.CtrPrp.Copy();
  },

  // Callers share the cached object; whoever wants to alter it takes the copy from
  // Get_CompiledCtrPrp_2.
  Get_CompiledCtrPrp(): CTextPr {
    this.CompiledCtrPrp ??= this.compileCtrPrp();
    return this.CompiledCtrPrp;
  },

  Get_CompiledCtrPrp_2(): CTextPr {
    return this.Get_CompiledCtrPrp().Copy();
  },

  compileCtrPrp(): CTextPr {
    const compiled = new CTextPr();
    const paragraph = this.Paragraph;
    // Without a paragraph there are no styles to draw on, so the defaults are returned as they
    // are, without the mathematical font.
    if (!paragraph) {
      compiled.InitDefault();
      return compiled;
    }
    compiled.Merge(paragraph.Get_CompiledPr2(false).TextPr);
    const { RStyle } = this.CtrPrp;
    const styles = paragraph.Get_Styles();
    if (RStyle && styles) compiled.Merge(styles.Get_Pr(RStyle, styletype_Character).TextPr);
    // Merged from the general to the particular: paragraph, character style, own formatting. Font
    // and size are set last, so that nothing merged before can replace the mathematical font or
    // the size found by the layout.
    compiled.Merge(this.CtrPrp);
    compiled.RFonts.SetAll(mathFontName);
    compiled.FontFamily = fontNamed(mathFontName, -1);
    compiled.FontSize = this.fontSize;
    return compiled;
  },

  /** The font of the element's signs. */
  Get_TxtPrControlLetter(): CTextPr {
    const textPr = new CTextPr();
    textPr.FontFamily = fontNamed(mathFontName, -1);
    textPr.FontSize = this.fontSize;
    return textPr;
  },

  /** What the arguments' formatting has in common. */
  Get_CompiledTextPr(): CTextPr | null {
    // The first argument in use that yields formatting becomes the starting point, and the others
    // are compared into it. The result is null if none yields any.
    let common: CTextPr | null = null;
    for (const argument of this.Content) {
      if (!this.Is_ContentUse(argument)) continue;
      const own = argument.compileTextPr(true, true);
      if (!own) continue;
      if (common) common.Compare(own);
      else common = own;
    }
    return common;
  },

  afterFormattingChange(): void {
    this.RecalcInfo.bCtrPrp = true;
    // Without this the next drawing would still use the formatting compiled before the change.
    this.CompiledCtrPrp = null;
    this.Paragraph?.OnRunFormattingChange();
  },

  // The change is carried out by its own Redo, so doing and redoing run the same code. The old
  // value must already be in the change when it gets here.
  apply(change: CChangesBase<CMathBase>): void {
    History.Add(change as unknown as CChangesBase);
    change.Redo();
  },

  setCtrPrp(textPr: CTextPr): void {
    this.apply(new changes.CChangesMathBaseCtrPrp(this, this.CtrPrp, textPr));
  },

  Set_Unifill(value?: Maybe<CUniFill>): void {
    const { Unifill } = this.CtrPrp;
    if (isOtherFill(Unifill, value)) this.apply(new changes.CChangesMathBaseUnifill(this, Unifill, value ?? undefined));
  },

  Set_TextFill(value?: Maybe<CUniFill>): void {
    const { TextFill } = this.CtrPrp;
    if (isOtherFill(TextFill, value))
      this.apply(new changes.CChangesMathBaseTextFill(this, TextFill, value ?? undefined));
  },

  Set_TextOutline(value?: Maybe<CLn>): void {
    const { TextOutline } = this.CtrPrp;
    // An outline is compared by content, a missing value clears one that is set, and any other
    // value that is not a CLn is ignored.
    const isChanged = value instanceof CLn ? !TextOutline?.IsIdentical(value) : !value && TextOutline !== undefined;
    if (isChanged) this.apply(new changes.CChangesMathBaseTextOutline(this, TextOutline, value ?? undefined));
  },

  Set_HighLight(value?: Maybe<HighLight>): void {
    const { HighLight } = this.CtrPrp;
    const next = value ?? undefined;
    // Colours are compared by value, but only against another colour. The rest is compared by
    // identity, so going from highlight_None to undefined counts as a change.
    const isChanged =
      next instanceof CDocumentColor
        ? !HighLight || HighLight === highlight_None || !next.Compare(HighLight)
        : next !== HighLight;
    if (isChanged) this.apply(new changes.CChangesMathBaseHighLight(this, HighLight, next));
  },

  // Merges into a copy, so that the old formatting is still intact for the change object. The
  // parent is told even if the element's own formatting stays the same, because what lies beside
  // it may differ.
  formatOwnSigns(textPr: CTextPr): void {
    const next = this.CtrPrp.Copy();
    next.Merge(textPr);
    if (!next.IsEqual(this.CtrPrp)) this.setCtrPrp(next);
    (this.Parent as unknown as CMathContent | null)?.formatBeside(this, textPr);
  },

  formatSigns(textPr: CTextPr): void {
    this.formatOwnSigns(textPr);
    // Goes down through the nested elements, as each item of an argument formats its own signs in
    // turn.
    for (const argument of this.Content) for (const item of argument.Content) item.formatSigns(textPr);
  },

  /** Formats the signs as the text around them, or makes them larger or smaller with it. */
  Apply_TextPr(textPr?: CTextPr, isIncrease?: boolean, isAll = true): void {
    // The step up or down goes to the arguments only. The signs take their size from fontSize,
    // which PreRecalc works out anew.
    if (textPr && isAll) this.formatOwnSigns(textPr);
    for (const argument of this.Content) argument.Apply_TextPr(textPr, isIncrease, isAll);
  },

  Set_Color(color?: CDocumentColor): void {
    const next = this.CtrPrp.Copy();
    next.Color = color;
    // Fill and colour are replaced in one change, so no earlier fill stays beside the new colour
    // and undoing brings both back.
    next.Unifill = undefined;
    if (!next.IsEqual(this.CtrPrp)) this.setCtrPrp(next);
  },

  SetFontSize(points?: number): void {
    for (const argument of this.Content) argument.SetFontSize(points);
  },

  Create_FontMap(fonts: object): void {
    for (const argument of this.Content) argument.Create_FontMap(fonts);
  },
});

function isOtherFill(current: CUniFill | undefined, value: Maybe<CUniFill>): boolean {
  // A missing value is a change only if there is a fill to clear. A value that is not a CUniFill
  // is never one.
  if (!value) return current !== undefined;
  return value instanceof CUniFill && !(current && CompareUnifillBool(current, value));
}
