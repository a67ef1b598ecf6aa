import { styletype_Character, styletype_Paragraph } from '../../common/base/codes/binary/documentProperties.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { keptBeyond, keptOf } from '../../common/base/records/keptItems.ts';
import { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import { CParaTabs } from '../../common/formatting/paragraph/CParaTabs.ts';
import type { CTextFormattingPasteData } from '../../common/formatting/text/CTextFormattingPasteData.ts';
import { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import { keptLooksOf } from '../run/keptLooks.ts';
import { kwe_CStyle } from '../styles/kwe_CStyle.ts';
import type { Paragraph } from './Paragraph.ts';
import { CChangesParagraphPStyle, CChangesParagraphTabs } from './paragraphChanges.ts';

/** The style of the paragraph, and formatting that is taken from one text to another. */
export const paragraphStyles = methodsOf<Paragraph>()({
  SetPStyle(id?: string | null): void {
    const next = id || undefined;
    if (next !== this.Pr.PStyle) this.changePr(CChangesParagraphPStyle, this.Pr.PStyle, next);
  },

  Style_Get(): string | undefined {
    return this.Pr.PStyle;
  },

  GetParagraphStyle(): string {
    return this.Pr.PStyle ?? '';
  },

  SetParagraphStyleById(id?: string | null): void {
    this.Style_Add(id ?? undefined, false);
  },

  Style_Remove(): void {
    this.SetPStyle(null);
    this.Recalc_CompiledPr();
    this.Recalc_RunsCompiledPr();
  },

  /** What follows a heading is text: a style can name the one that comes behind it. */
  applyNextStyle(next: Paragraph): void {
    const styles = this.bFromDocument ? this.Get_Styles() : null;
    const following = this.Pr.PStyle && styles?.Get?.(this.Pr.PStyle)?.GetNext();
    if (following && following !== this.Pr.PStyle) next.Style_Add(following, false);
  },

  /** Applies a style. Unless they are to be kept, the paragraph's own properties go; a list paragraph always keeps them. */
  Style_Add(id?: string | null, isKeepingPr = false): void {
    const styles = this.bFromDocument ? this.Get_Styles() : null;
    if (this.Pr.PStyle) this.Style_Remove();
    if (id === null || id === '' || (id === undefined && isKeepingPr)) return;
    if (id !== undefined && id !== styles?.GetDefaultParagraph()) this.SetPStyle(id);
    if (isKeepingPr) return;
    if (this.Get_FramePr()) {
      this.Set_FramePr(null, true);
      this.Clear_TextFormatting();
    }
    if (id !== undefined && id === styles?.Get_Default_ParaList?.()) return;
    this.RemoveNumPr();
    this.clearProperties(null, null);
  },

  /** Drops the properties that styles give too. Tabs and shading can stay as empty ones, which hide those of the style. */
  clearProperties(shd: CDocumentShd | null, tabs: CParaTabs | null): void {
    this.Set_ContextualSpacing(undefined);
    this.Set_Ind({}, true);
    this.Set_Align(undefined);
    this.Set_KeepLines(undefined);
    this.Set_KeepNext(undefined);
    this.Set_PageBreakBefore(undefined);
    this.Set_Spacing({}, true);
    this.Set_Shd(shd, true);
    this.Set_WidowControl(undefined);
    if (tabs || this.Pr.Tabs) this.Set_Tabs(tabs);
    this.Set_Borders(null);
  },

  Clear_Formatting(): void {
    if (this.bFromDocument && this.Parent) {
      const style = this.getStyleOfPlace();
      if (style) this.Style_Add(style, true);
      else this.Style_Remove();
      this.RemoveNumPr();
    }
    this.clearProperties(new CDocumentShd(), new CParaTabs());
    if (!this.bFromDocument) this.Set_Bullet(undefined);
    this.Recalc_CompiledPr();
  },

  /** Headers, footers and notes have a style for their text. */
  getStyleOfPlace(): string | null {
    const styles = this.Get_Styles();
    const { Parent } = this;
    if (!styles || !Parent || Parent.IsDrawingShape()) return null;
    const hdrFtr = Parent.getHdrFtrType?.();
    if (hdrFtr) return (hdrFtr === 'header' ? styles.Get_Default_Header?.() : styles.Get_Default_Footer?.()) ?? null;
    if (!Parent.IsFootnote?.()) return null;
    return (Parent.IsEndnote?.() ? styles.GetDefaultEndnoteText?.() : styles.GetDefaultFootnoteText?.()) ?? null;
  },

  ClearParagraphFormatting(isClearParaPr = true, isClearTextPr = true): void {
    const isPart = this.Selection.Use && !this.IsSelectedAll() && this.Parent?.IsSelectedSingleElement?.() !== false;
    if (isClearParaPr && !isPart) this.Clear_Formatting();
    if (!isClearTextPr) return;
    const textPr = formattingOnly();
    textPr.Lang = new CTextPr().Lang;
    textPr.HighLight = undefined;
    textPr.HighlightColor = undefined;
    const isApplied = this.ApplyToAll;
    // A paragraph that loses its look without a selection does so with all of its text, not with the word at the cursor alone.
    if (isClearParaPr && !this.Selection.Use) this.ApplyToAll = true;
    this.keepLinkStyle(() => this.Apply_TextPr(textPr));
    this.ApplyToAll = isApplied;
  },

  /** Takes the formatting that was picked up from other text. */
  PasteFormatting(data?: CTextFormattingPasteData | null): void {
    if (data?.TextPr) this.Apply_TextPr(formattingOnly(this.withoutGivenLook(data.TextPr)));
    const paraPr = data?.ParaPr;
    if (!paraPr) return;
    this.Set_ContextualSpacing(paraPr.ContextualSpacing);
    this.Set_Ind(paraPr.Ind, true);
    this.Set_Align(paraPr.Jc);
    this.Set_KeepLines(paraPr.KeepLines);
    this.Set_KeepNext(paraPr.KeepNext);
    this.Set_PageBreakBefore(paraPr.PageBreakBefore);
    this.Set_Spacing(paraPr.Spacing, true);
    this.Set_Shd(paraPr.Shd, true);
    this.Set_WidowControl(paraPr.WidowControl);
    // The stops of the style come with that.
    if (paraPr.Tabs || this.Pr.Tabs) this.changePr(CChangesParagraphTabs, this.Pr.Tabs, paraPr.Tabs?.Copy());
    if (!this.bFromDocument) {
      this.Set_Bullet(paraPr.Bullet);
      return;
    }
    if (paraPr.NumPr) this.SetNumPr(paraPr.NumPr.NumId, paraPr.NumPr.Lvl);
    else this.RemoveNumPr();
    if (paraPr.PStyle) this.Style_Add(paraPr.PStyle, true);
    else this.Style_Remove();
    this.Set_Borders(paraPr.Brd);
  },

  /** What text of a drawing looks like anyway goes on following its place. */
  withoutGivenLook(look: CTextPr): CTextPr {
    if (this.bFromDocument) return look;
    const own = look.Copy();
    const given = this.Get_CompiledPr2(false).TextPr;
    own.DropGiven(given);
    own.kept = keptBeyond(keptOf(own), keptOf(given));
    return own;
  },

  /**
   * A new style that looks as this paragraph does, with one for its text alone. That a text is written from right to left
   * is no look of it: other text in the style may not be.
   */
  GetStyleFromFormatting(direct?: CTextPr | null): kwe_CStyle {
    const styles = this.Get_Styles();
    const textPr = (direct ?? this.GetDirectTextPr())?.Copy() ?? new CTextPr();
    Object.assign(textPr, { HighLight: undefined, RTL: undefined, CS: undefined });
    const create = (type: number, baseId: string | null | undefined): kwe_CStyle => {
      const style = new kwe_CStyle();
      style.put_Type(type);
      const base = baseId ? styles?.Get?.(baseId) : null;
      if (base) {
        style.put_BasedOn(base.GetName() ?? '');
        const next = styles?.Get?.(base.GetNext() ?? null);
        if (next) style.put_Next(next.GetName() ?? '');
      }
      style.fill_TextPr(textPr);
      return style;
    };
    const own = this.Pr.PStyle && styles?.Get?.(this.Pr.PStyle) ? this.Pr.PStyle : null;
    const paragraphStyle = create(styletype_Paragraph, own ?? styles?.GetDefaultParagraph());
    if (!own) paragraphStyle.put_Next('');
    const paraPr = this.Pr.Copy();
    paraPr.PStyle = undefined;
    paragraphStyle.fill_ParaPr(paraPr);
    const characterStyle = create(styletype_Character, textPr.RStyle);
    paragraphStyle.put_Link(characterStyle);
    characterStyle.put_Link(paragraphStyle);
    return paragraphStyle;
  },
});

/** Formatting that takes the place of all other. What a script is written like is none: letters from right to left stay so. */
function formattingOnly(look: object = {}): CTextPr {
  const textPr = new CTextPr();
  textPr.Set_FromObject(look, true);
  return Object.assign(textPr, { RTL: undefined, CS: undefined, kept: keptLooksOf(look) });
}
