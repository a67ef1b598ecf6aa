import { styletype_Character } from '../../common/base/codes/binary/documentProperties.ts';
import { fonthint_CS, highlight_None } from '../../common/base/codes/textFormatting.ts';
import { History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { isSameKept, type KeptItems } from '../../common/base/records/keptItems.ts';
import type { CUniColor } from '../../common/format/colors/CUniColor.ts';
import { CompareUnifillBool, CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CLn } from '../../common/format/lines/CLn.ts';
import type { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { CDocumentShd, type PlainShd } from '../../common/formatting/CDocumentShd.ts';
import type { CLang } from '../../common/formatting/text/CLang.ts';
import type { CRFonts } from '../../common/formatting/text/CRFonts.ts';
import type { CTextPr, HighLight } from '../../common/formatting/text/CTextPr.ts';
import type { FontReference } from '../../common/formatting/text/FontReference.ts';
import type { CChangesBase } from '../../common/history/changes/CChangesBase.ts';
import { mathFontName } from '../math/layout/mathFont.ts';
import { keptLooksOf, withKeptLooks } from './keptLooks.ts';
import type { ParaRun } from './ParaRun.ts';
import * as changes from './runChanges.ts';
import { g_textPrCache } from './TextPrCache.ts';

type Maybe<T> = T | null | undefined;
type Change<Value> = new (run: ParaRun, old: Maybe<Value>, value: Maybe<Value>, color: boolean) => CChangesBase;

/** An empty id or key says nothing. */
const given = (name: Maybe<string>): string | undefined => name || undefined;

export const runFormatting = methodsOf<ParaRun>()({
  // Compiled formatting

  /** The formatting with everything set. With `isCopy` false the shared record comes, which nobody may change. */
  Get_CompiledPr(isCopy = true): CTextPr {
    const { RecalcInfo } = this;
    if (this.Pr.RStyle && this.IsStyleHyperlink()) {
      // The fields around it are known once the layout has reached the paragraph.
      const layout = this.Paragraph?.LogicDocument?.GetRecalcId() ?? -1;
      const isSettled = this.Paragraph?.EndInfo.CheckRecalcId(layout) === true;
      RecalcInfo.TextPr ||= !isSettled || RecalcInfo.TextPrLayout !== layout;
      RecalcInfo.TextPrLayout = isSettled ? layout : -1;
    }
    if (RecalcInfo.TextPr) {
      g_textPrCache.remove(this.CompiledPr);
      RecalcInfo.TextPr = this.Paragraph ? !this.Paragraph.IsParaPrCompiled() : false;
      this.CompiledPr = g_textPrCache.add(this.Internal_Compile_Pr());
    }
    return isCopy ? this.CompiledPr.Copy() : this.CompiledPr;
  },

  getCompiledPr(): CTextPr {
    return this.Get_CompiledPr(false);
  },

  Get_CompiledTextPr(isCopy?: boolean): CTextPr {
    return this.Get_CompiledPr(isCopy);
  },

  /** What the paragraph gives, the character style over it, the run's own formatting over both. */
  Internal_Compile_Pr(): CTextPr {
    const paragraph = this.Paragraph;
    if (!paragraph) {
      const alone = this.Pr.Copy();
      return alone;
    }
    const compiled = paragraph.Get_CompiledPr2(false).TextPr.Copy();
    if (this.IsMathRun()) compiled.RFonts.SetAll(mathFontName);
    const { RStyle } = this.Pr;
    const styles = paragraph.Get_Styles();
    const isPlainLink = this.IsStyleHyperlink() && this.IsInHyperlinkInTOC();
    if (RStyle && styles && !isPlainLink)
      compiled.MergeStyle(styles.Get_Pr(RStyle, styletype_Character).TextPr, styles.Default?.TextPr);
    compiled.Merge(this.Pr);
    compiled.RStyle = RStyle;
    if (this.Pr.Color && !this.Pr.Unifill) compiled.Unifill = undefined;
    const theme = paragraph.Get_Theme();
    if (theme) compiled.ReplaceThemeFonts(theme.themeElements.fontScheme);
    compiled.CheckFontScale();
    const scale = paragraph.getLayoutFontSizeCoefficient();
    if (scale !== 1) {
      compiled.FontSize! *= scale;
      compiled.FontSizeCS! *= scale;
    }
    compiled.FontFamily = compiled.RFonts.Ascii;
    return compiled;
  },

  Recalc_CompiledPr(isRemeasured: boolean): void {
    this.RecalcInfo.TextPr = true;
    this.RecalcInfo.Slots = -1;
    if (isRemeasured) this.RecalcInfo.Measure = true;
    this.Paragraph?.OnRunFormattingChange();
  },

  Recalc_RunsCompiledPr(): void {
    this.Recalc_CompiledPr(true);
  },

  RecalcMeasure(): void {
    this.RecalcInfo.Measure = true;
  },

  // Setters. Each records the change, makes the compiled formatting stale and lets a tracked change keep its author.

  /** What follows every change of the run's formatting, made here, undone or received. */
  afterFormattingChange(isRemeasured: boolean): void {
    this.Recalc_CompiledPr(isRemeasured);
    this.private_UpdateTrackRevisionOnChangeTextPr(false);
  },

  private_IsCollPrChangeMine(): boolean {
    return this.CollPrChangeMine;
  },

  setCollPrChangeColor(color: { r: number; g: number; b: number }): void {
    this.CollPrChangeColor = new CDocumentColor(color.r, color.g, color.b);
  },

  applyPr<Value>(Record: Change<Value>, old: Maybe<Value>, value: Maybe<Value>, isUpdatingInfo = true): void {
    const change = new Record(this, old, value, this.private_IsCollPrChangeMine());
    History.Add(change);
    change.Redo();
    this.private_UpdateTrackRevisionOnChangeTextPr(isUpdatingInfo);
  },

  /** Formatting as a whole brings its tracked change along, and who made that. */
  SetPr(textPr: CTextPr): void {
    this.applyPr<CTextPr>(changes.CChangesRunTextPr, this.Pr, textPr, false);
  },
  Set_Pr(textPr: CTextPr): void {
    this.SetPr(textPr);
  },

  SetBold(value?: boolean): void {
    if (this.Pr.Bold !== value) this.applyPr(changes.CChangesRunBold, this.Pr.Bold, value);
  },
  SetBoldCS(value?: boolean): void {
    if (this.Pr.BoldCS !== value) this.applyPr(changes.CChangesRunBoldCS, this.Pr.BoldCS, value);
  },
  SetItalic(value?: boolean): void {
    if (this.Pr.Italic !== value) this.applyPr(changes.CChangesRunItalic, this.Pr.Italic, value);
  },
  SetItalicCS(value?: boolean): void {
    if (this.Pr.ItalicCS !== value) this.applyPr(changes.CChangesRunItalicCS, this.Pr.ItalicCS, value);
  },
  SetStrikeout(value?: boolean): void {
    if (this.Pr.Strikeout !== value) this.applyPr(changes.CChangesRunStrikeout, this.Pr.Strikeout, value);
  },
  Set_DStrikeout(value?: boolean): void {
    if (this.Pr.DStrikeout !== value) this.applyPr(changes.CChangesRunDStrikeout, this.Pr.DStrikeout, value);
  },
  SetUnderline(value?: boolean): void {
    if (this.Pr.Underline !== value) this.applyPr(changes.CChangesRunUnderline, this.Pr.Underline, value);
  },
  SetUnderlineKind(value?: number | null): void {
    const kind = value ?? undefined;
    if (this.Pr.UnderlineKind !== kind) this.applyPr(changes.CChangesRunUnderlineKind, this.Pr.UnderlineKind, kind);
  },
  /** The border around the text. */
  SetBdr(value?: CDocumentBorder | null): void {
    const { Bdr } = this.Pr;
    if (value ? !Bdr?.Is_Equal(value) : Bdr) this.applyPr(changes.CChangesRunBdr, Bdr, value ?? undefined);
  },
  SetFontSize(value?: number): void {
    if (this.Pr.FontSize !== value) this.applyPr(changes.CChangesRunFontSize, this.Pr.FontSize, value);
  },
  SetFontSizeCS(value?: number): void {
    if (this.Pr.FontSizeCS !== value) this.applyPr(changes.CChangesRunFontSizeCS, this.Pr.FontSizeCS, value);
  },
  SetVertAlign(value?: number): void {
    if (this.Pr.VertAlign !== value) this.applyPr(changes.CChangesRunVertAlign, this.Pr.VertAlign, value);
  },
  Set_VertAlign(value?: number): void {
    this.SetVertAlign(value);
  },
  Set_Spacing(value?: number): void {
    if (this.Pr.Spacing !== value) this.applyPr(changes.CChangesRunSpacing, this.Pr.Spacing, value);
  },
  Set_Caps(value?: boolean): void {
    if (this.Pr.Caps !== value) this.applyPr(changes.CChangesRunCaps, this.Pr.Caps, value);
  },
  Set_SmallCaps(value?: boolean): void {
    if (this.Pr.SmallCaps !== value) this.applyPr(changes.CChangesRunSmallCaps, this.Pr.SmallCaps, value);
  },
  Set_Position(value?: number): void {
    if (this.Pr.Position !== value) this.applyPr(changes.CChangesRunPosition, this.Pr.Position, value);
  },
  SetCS(value?: boolean): void {
    if (this.Pr.CS !== value) this.applyPr(changes.CChangesRunCS, this.Pr.CS, value);
  },
  SetRTL(value?: boolean): void {
    if (this.Pr.RTL !== value) this.applyPr(changes.CChangesRunRTL, this.Pr.RTL, value);
  },
  SetVanish(value?: boolean): void {
    if (this.Pr.Vanish !== value) this.applyPr(changes.CChangesRunVanish, this.Pr.Vanish, value);
  },
  SetLigatures(value?: number): void {
    if (this.Pr.Ligatures !== value) this.applyPr(changes.CChangesRunLigatures, this.Pr.Ligatures, value);
  },

  Set_Color(value?: CDocumentColor): void {
    const { Color } = this.Pr;
    const isChanged =
      value === undefined ? Color !== undefined : value instanceof CDocumentColor && !value.Compare(Color);
    if (isChanged) this.applyPr(changes.CChangesRunColor, Color, value);
  },

  Set_Unifill(value?: CUniFill, isForced = false): void {
    const { Unifill } = this.Pr;
    if (isForced || isOtherFill(Unifill, value)) this.applyPr(changes.CChangesRunUnifill, Unifill, value);
  },

  Set_TextFill(value?: CUniFill, isForced = false): void {
    const { TextFill } = this.Pr;
    if (isForced || isOtherFill(TextFill, value)) this.applyPr(changes.CChangesRunTextFill, TextFill, value);
  },

  Set_TextOutline(value?: CLn): void {
    const { TextOutline } = this.Pr;
    const isChanged =
      value === undefined ? TextOutline !== undefined : value instanceof CLn && !TextOutline?.IsIdentical(value);
    if (isChanged) this.applyPr(changes.CChangesRunTextOutline, TextOutline, value);
  },

  Set_HighLight(value?: HighLight): void {
    const { HighLight } = this.Pr;
    const isColor = value instanceof CDocumentColor;
    const isChanged = isColor
      ? !HighLight || HighLight === highlight_None || !value.Compare(HighLight)
      : (value === undefined || value === highlight_None) && value !== HighLight;
    if (isChanged) this.applyPr(changes.CChangesRunHighLight, HighLight, value);
  },

  SetHighlightColor(value?: CUniColor | null): void {
    const { HighlightColor } = this.Pr;
    if (value === HighlightColor || (value && HighlightColor?.IsIdentical(value))) return;
    this.applyPr(changes.CChangesRunHighlightColor, HighlightColor, value);
  },

  SetRStyle(id?: string | null): void {
    const value = given(id);
    if (this.Pr.RStyle !== value) this.applyPr(changes.CChangesRunRStyle, this.Pr.RStyle, value);
  },
  Set_RStyle(id?: string | null): void {
    this.SetRStyle(id);
  },
  GetRStyle(): string | undefined {
    return this.Pr.RStyle;
  },

  Set_Shd(value?: PlainShd | CDocumentShd): void {
    const { Shd } = this.Pr;
    if (!Shd && !value) return;
    let stored: CDocumentShd | undefined;
    if (value) {
      stored = new CDocumentShd();
      stored.Set_FromObject(value);
      if (Shd?.Compare(stored)) return;
    }
    this.applyPr(changes.CChangesRunShd, Shd, stored);
  },

  Set_RFonts(value?: CRFonts): void {
    this.applyPr(changes.CChangesRunRFonts, this.Pr.RFonts, value);
  },

  /** Sets the slots that are given, and clears those that are null; without fonts all slots are cleared. */
  Set_RFonts2(fonts?: Partial<CRFonts> | null): void {
    if (!fonts) {
      if (!this.Pr.RFonts.Is_Empty()) this.Set_RFonts(undefined);
      return;
    }
    const { Ascii, HAnsi, CS, EastAsia, Hint, AsciiTheme, HAnsiTheme, CSTheme, EastAsiaTheme } = fonts;
    const slots = [
      [Ascii, AsciiTheme, this.SetRFontsAscii, this.SetRFontsAsciiTheme],
      [HAnsi, HAnsiTheme, this.SetRFontsHAnsi, this.SetRFontsHAnsiTheme],
      [CS, CSTheme, this.SetRFontsCS, this.SetRFontsCSTheme],
      [EastAsia, EastAsiaTheme, this.SetRFontsEastAsia, this.SetRFontsEastAsiaTheme],
    ] as const;
    for (const [font, theme, setFont, setTheme] of slots) {
      if (theme) {
        setTheme.call(this, theme);
        setFont.call(this, undefined);
      } else if (font !== undefined) {
        setFont.call(this, font);
        setTheme.call(this, undefined);
      }
    }
    if (Hint !== undefined) this.SetRFontsHint(Hint);
  },

  SetRFontsAscii(value?: FontReference | null): void {
    setFont(this, changes.CChangesRunRFontsAscii, this.Pr.RFonts.Ascii, value);
  },
  SetRFontsHAnsi(value?: FontReference | null): void {
    setFont(this, changes.CChangesRunRFontsHAnsi, this.Pr.RFonts.HAnsi, value);
  },
  SetRFontsCS(value?: FontReference | null): void {
    setFont(this, changes.CChangesRunRFontsCS, this.Pr.RFonts.CS, value);
  },
  SetRFontsEastAsia(value?: FontReference | null): void {
    setFont(this, changes.CChangesRunRFontsEastAsia, this.Pr.RFonts.EastAsia, value);
  },
  SetRFontsHint(value?: number | null): void {
    setFont(this, changes.CChangesRunRFontsHint, this.Pr.RFonts.Hint, value);
  },
  SetRFontsAsciiTheme(key?: string | null): void {
    setFont(this, changes.CChangesRunRFontsAsciiTheme, this.Pr.RFonts.AsciiTheme, given(key));
  },
  SetRFontsHAnsiTheme(key?: string | null): void {
    setFont(this, changes.CChangesRunRFontsHAnsiTheme, this.Pr.RFonts.HAnsiTheme, given(key));
  },
  SetRFontsCSTheme(key?: string | null): void {
    setFont(this, changes.CChangesRunRFontsCSTheme, this.Pr.RFonts.CSTheme, given(key));
  },
  SetRFontsEastAsiaTheme(key?: string | null): void {
    setFont(this, changes.CChangesRunRFontsEastAsiaTheme, this.Pr.RFonts.EastAsiaTheme, given(key));
  },

  /** Sets the languages that are given; without any, all are cleared. */
  Set_Lang(value?: Partial<CLang> | null): void {
    const { Lang } = this.Pr;
    if (!value) {
      if (!Lang.Is_Empty()) this.applyPr<CLang>(changes.CChangesRunLang, Lang, undefined);
      return;
    }
    const parts = [
      [changes.CChangesRunLangVal, Lang.Val, value.Val],
      [changes.CChangesRunLangBidi, Lang.Bidi, value.Bidi],
      [changes.CChangesRunLangEastAsia, Lang.EastAsia, value.EastAsia],
    ] as const;
    for (const [Record, old, next] of parts)
      if (next !== undefined && (next ?? undefined) !== old) this.applyPr<number>(Record, old, next ?? undefined);
  },

  /**
   * Other programs read that no double line goes through text as that none does at all: beside a single one, it is said only
   * where a style has a double one.
   */
  applyDoubleStrikeout(value?: boolean): void {
    const isSingle = value === false && this.Pr.Strikeout === true;
    this.Set_DStrikeout(isSingle ? undefined : value);
    if (isSingle && this.Get_CompiledPr(false).DStrikeout) this.Set_DStrikeout(false);
  },

  /** Sets everything that a record has set; what is null there goes. */
  Apply_Pr(given: Partial<CTextPr>): void {
    const has = (name: keyof CTextPr): boolean => given[name] !== undefined;
    const textPr = withoutNulls(given);
    if (has('Bold')) this.SetBold(textPr.Bold);
    if (has('BoldCS')) this.SetBoldCS(textPr.BoldCS);
    if (has('Italic')) this.SetItalic(textPr.Italic);
    if (has('ItalicCS')) this.SetItalicCS(textPr.ItalicCS);
    if (has('Strikeout')) this.SetStrikeout(textPr.Strikeout);
    if (has('DStrikeout')) this.applyDoubleStrikeout(textPr.DStrikeout);
    if (has('Underline')) {
      this.SetUnderline(textPr.Underline);
      this.SetUnderlineKind(textPr.UnderlineKind);
    }
    if (has('Bdr')) this.SetBdr(textPr.Bdr);
    if (has('FontSize')) this.SetFontSize(textPr.FontSize);
    if (has('FontSizeCS')) this.SetFontSizeCS(textPr.FontSizeCS);
    if (has('Unifill') || has('Color')) {
      this.Set_Unifill(textPr.Unifill);
      this.Set_Color(textPr.Unifill ? undefined : textPr.Color);
    }
    // A fill of the letters covers their colour: one that is chosen now takes its place.
    if (has('TextFill') || has('Unifill') || has('Color')) this.Set_TextFill(textPr.TextFill);
    if (has('TextOutline')) this.Set_TextOutline(textPr.TextOutline);
    if (has('VertAlign')) this.SetVertAlign(textPr.VertAlign);
    if (has('HighLight')) this.Set_HighLight(textPr.HighLight);
    if (has('HighlightColor')) this.SetHighlightColor(given.HighlightColor);
    if (has('RStyle')) this.SetRStyle(textPr.RStyle);
    if (has('Spacing')) this.Set_Spacing(textPr.Spacing);
    if (has('Caps')) this.Set_Caps(textPr.Caps);
    if (has('SmallCaps')) this.Set_SmallCaps(textPr.SmallCaps);
    if (has('Position')) this.Set_Position(textPr.Position);
    if (textPr.RFonts) this.Set_RFonts2(textPr.RFonts);
    if (textPr.Lang && !textPr.Lang.Is_Empty()) this.Set_Lang(textPr.Lang);
    if (has('Shd')) this.Set_Shd(textPr.Shd);
    if (has('CS')) this.SetCS(textPr.CS);
    if (has('RTL')) this.SetRTL(textPr.RTL);
    if (has('Vanish')) this.SetVanish(textPr.Vanish);
    if (has('Ligatures')) this.SetLigatures(textPr.Ligatures);
  },

  /** Gives the letters these looks, of those that have no fields, in the place of all that they have. */
  setKeptLooks(looks: KeptItems): void {
    if (isSameKept(keptLooksOf(this.Pr), looks)) return;
    const textPr = this.Pr.Copy(true);
    textPr.kept = withKeptLooks(textPr, looks);
    this.SetPr(textPr);
  },

  Clear_TextFormatting(_defaultHyperlink?: string | null, isClearHighlight = false): void {
    this.setKeptLooks([]);
    this.SetBold(undefined);
    this.SetBoldCS(undefined);
    this.SetItalic(undefined);
    this.SetItalicCS(undefined);
    this.SetStrikeout(undefined);
    this.SetUnderline(undefined);
    this.SetUnderlineKind(undefined);
    this.SetBdr(undefined);
    this.SetFontSize(undefined);
    this.SetFontSizeCS(undefined);
    this.Set_Color(undefined);
    this.Set_Unifill(undefined);
    this.SetVertAlign(undefined);
    this.Set_Spacing(undefined);
    this.Set_DStrikeout(undefined);
    this.Set_Caps(undefined);
    this.Set_SmallCaps(undefined);
    this.Set_Position(undefined);
    if (this.IsMathRun()) this.Set_RFont_ForMathRun();
    else if (!this.needsItsFont()) this.Set_RFonts2(undefined);
    this.SetRStyle(undefined);
    this.Set_Shd(undefined);
    this.Set_TextFill(undefined);
    this.Set_TextOutline(undefined);
    if (isClearHighlight) {
      this.Set_HighLight(undefined);
      this.SetHighlightColor(undefined);
    }
    this.Recalc_CompiledPr(true);
  },

  /**
   * Takes the formatting over between the fields of complex scripts and the others. Text that runs from right to left says
   * so: other programs put its blanks, points and numbers where they belong by that.
   */
  ApplyComplexScript(isComplex: boolean, isRtl = false): void {
    const { Pr } = this;
    const wasComplex = Pr.CS || Pr.RTL;
    this.SetRTL(isRtl || undefined);
    if (isComplex && !Pr.CS) {
      this.SetCS(true);
      this.SetRFontsHint(fonthint_CS);
      if (Pr.BoldCS === undefined) this.SetBoldCS(Pr.Bold);
      if (Pr.ItalicCS === undefined) this.SetItalicCS(Pr.Italic);
      if (Pr.FontSizeCS === undefined) this.SetFontSizeCS(Pr.FontSize);
    } else if (!isComplex && wasComplex) {
      this.SetCS(undefined);
      this.SetRFontsHint(undefined);
      if (Pr.Bold === undefined) this.SetBold(Pr.BoldCS);
      if (Pr.Italic === undefined) this.SetItalic(Pr.ItalicCS);
      if (Pr.FontSize === undefined) this.SetFontSize(Pr.FontSizeCS);
    }
  },
});

const withoutNulls = (textPr: Partial<CTextPr>): Partial<CTextPr> =>
  Object.fromEntries(Object.entries(textPr).map(([name, value]) => [name, value ?? undefined]));

function isOtherFill(current: CUniFill | undefined, value: CUniFill | undefined): boolean {
  if (value === undefined) return current !== undefined;
  return value instanceof CUniFill && !(current && CompareUnifillBool(current, value));
}

function setFont<Value>(run: ParaRun, Record: Change<Value>, old: Maybe<Value>, value: Maybe<Value>): void {
  const next = value ?? undefined;
  if (next !== old) run.applyPr(Record, old, next);
}
