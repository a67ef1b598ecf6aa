/*
 * Holds the character formatting of a paragraph's mark and turns each edit of it into a change
 * that can be undone. Setters compare the new value with the current one in Value and pass a
 * change class from ParaTextPrChanges.ts to AddAndExecuteChange; that class, not the setter,
 * writes to Value. A field that is undefined is unset, and GetCompiledPr then fills it from the
 * paragraph, or from defaults when there is none. The object registers itself by its Id on
 * creation and can be written and read whole.
 */
import { historyitem_type_TextPr } from '../../base/codes/objectTypes.ts';
import { para_TextPr } from '../../base/codes/paraItems.ts';
import { g_oIdCounter, g_oTableId } from '../../base/globals.ts';
import { registerObjectClass } from '../../base/ids/objectClasses.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import type { CUniColor } from '../../format/colors/CUniColor.ts';
import type { CUniFill } from '../../format/fills/CUniFill.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import { AddAndExecuteChange } from '../../history/AddAndExecuteChange.ts';
import type { Maybe, PropertyChangeClass } from '../../history/changes/CChangesBaseProperty.ts';
import type { CDocumentColor } from '../CDocumentColor.ts';
import type { CLang } from './CLang.ts';
import type { CRFonts } from './CRFonts.ts';
import { CRunElementBase } from './CRunElementBase.ts';
import { CTextPr, type HighLight } from './CTextPr.ts';
import { type FontReference, fontNamed } from './FontReference.ts';
import * as changes from './ParaTextPrChanges.ts';

/** The paragraph whose mark this formats. */
export interface MarkedParagraph {
  /**
   * Optional: for a parent without it, GetCompiledPr starts from defaults and does no scaling.
   */
  Get_CompiledPr2?(isCopy: boolean): { TextPr: CTextPr };
  getLayoutFontSizeCoefficient(): number;
  Refresh_RecalcData2(page?: number): void;
}

/**
 * Formatting of characters as an item of a paragraph. Each paragraph has one for its mark. A fresh one, added to the
 * document, applies its formatting to the selected text.
 */
export class ParaTextPr extends CRunElementBase {
  Id = g_oIdCounter.Get_NewId();
  Value = new CTextPr();
  /**
   * Starts as the very object in Value, so it must be initialised after it.
   */
  CalcValue = this.Value;
  Parent: MarkedParagraph | null = null;
  readonly Width = 0;
  readonly Height = 0;
  readonly WidthVisible = 0;

  /**
   * The values go straight into Value and not through the history, so they can't be undone one by
   * one. Registration comes last, when Id and Value are in place.
   */
  constructor(values?: object | null) {
    super();
    if (values) this.Value.Set_FromObject(values);
    g_oTableId.Add(this, this.Id);
  }

  get Type(): number {
    return para_TextPr;
  }

  Get_Id(): string {
    return this.Id;
  }

  GetId(): string {
    return this.Id;
  }

  /**
   * The copy gets an Id and a table entry of its own, and no Parent.
   */
  Copy(): ParaTextPr {
    return new ParaTextPr(this.Value);
  }

  Draw(): void {}

  /** The formatting in which the mark is shown. */
  GetCompiledPr(): CTextPr {
    // If the parent or its method is absent, the whole chain gives undefined and an empty record
    // is used. The parent is asked for its record with false for isCopy, so the copy is made here;
    // without it the scaling below would shrink the paragraph's own sizes on each call.
    const compiled = this.Parent?.Get_CompiledPr2?.(false).TextPr.Copy() ?? new CTextPr();
    if (this.Parent?.Get_CompiledPr2) {
      // Only inherited sizes are scaled: 12 with a coefficient of 0.5 becomes 6. An unset size is
      // skipped, as multiplying undefined would give NaN.
      const scale = this.Parent.getLayoutFontSizeCoefficient();
      if (compiled.FontSize !== undefined) compiled.FontSize *= scale;
      if (compiled.FontSizeCS !== undefined) compiled.FontSizeCS *= scale;
    } else compiled.InitDefault();
    // Comes after the scaling, so the mark's own values win and its own font size stays unscaled.
    compiled.Merge(this.Value);
    return compiled;
  }

  /** The formatting of the paragraph mark has changed. */
  Refresh_RecalcData(): void {
    this.Parent?.Refresh_RecalcData2(0);
  }

  /**
   * The comparison is by identity. Equal primitives record nothing, but an equal colour, fill or
   * font in a new object is still recorded as a change. Null and undefined differ too, which
   * SetHighlightColor relies on.
   */
  private set<Value>(Change: PropertyChangeClass<ParaTextPr, Value>, old: Maybe<Value>, value: Maybe<Value>): void {
    if (old !== value) AddAndExecuteChange(new Change(this, old, value));
  }

  /** Takes other formatting as a whole. */
  Set_Value(value: CTextPr): void {
    // The change puts a copy of the value into the mark, so later edits of the mark do not reach
    // the object passed in.
    this.set(changes.CChangesParaTextPrValue, this.Value, value);
  }

  /** Lays formatting over that of the mark. */
  Apply_TextPr(textPr: CTextPr): void {
    // Worked out on a copy because the current record is the old value of the change. Applied in
    // place, old and new would be the same object, and set would record nothing.
    const value = this.Value.Copy(true);
    value.Apply(textPr);
    this.Set_Value(value);
  }

  /** Takes away the formatting of the mark's own, down to its languages and its shading. */
  Clear_Style(): void {
    // Each call without an argument passes undefined, which unsets the field. Each is a change of
    // its own, and fields already unset record none, so undoing the whole needs them in one
    // history point.
    this.SetBold();
    this.SetBoldCS();
    this.SetItalic();
    this.SetItalicCS();
    this.SetStrikeout();
    this.SetUnderline();
    this.SetFontSize();
    this.SetFontSizeCS();
    this.Set_Color();
    this.Set_Unifill();
    this.Set_VertAlign();
    this.Set_HighLight();
    this.SetHighlightColor();
    this.Set_RStyle();
    this.Set_Spacing();
    this.Set_DStrikeout();
    this.Set_Caps();
    this.Set_SmallCaps();
    this.Set_Position();
    this.SetRFontsAscii();
    this.SetRFontsHAnsi();
    this.SetRFontsCS();
    this.SetRFontsEastAsia();
    this.SetRFontsHint();
    this.Set_TextFill();
    this.Set_TextOutline();
  }

  /** One font for the mark. East Asian text keeps the font that it inherits. */
  ApplyFontFamily(name: string): void {
    // Every slot gets a reference of its own, with index -1. As set compares objects by identity,
    // applying the same name again is recorded again.
    this.SetRFontsAscii(fontNamed(name));
    this.SetRFontsAsciiTheme();
    this.SetRFontsHAnsi(fontNamed(name));
    this.SetRFontsHAnsiTheme();
    this.SetRFontsCS(fontNamed(name));
    this.SetRFontsCSTheme();
    this.SetRFontsEastAsia();
    this.SetRFontsEastAsiaTheme();
  }

  /**
   * False is a value of its own that overrides inherited bold; undefined unsets the field so that
   * the paragraph's value shows. The other boolean setters work alike.
   */
  SetBold(value?: boolean): void {
    this.set(changes.CChangesParaTextPrBold, this.Value.Bold, value);
  }

  SetBoldCS(value?: boolean): void {
    this.set(changes.CChangesParaTextPrBoldCS, this.Value.BoldCS, value);
  }

  SetItalic(value?: boolean): void {
    this.set(changes.CChangesParaTextPrItalic, this.Value.Italic, value);
  }

  SetItalicCS(value?: boolean): void {
    this.set(changes.CChangesParaTextPrItalicCS, this.Value.ItalicCS, value);
  }

  SetStrikeout(value?: boolean): void {
    this.set(changes.CChangesParaTextPrStrikeout, this.Value.Strikeout, value);
  }

  SetUnderline(value?: boolean): void {
    this.set(changes.CChangesParaTextPrUnderline, this.Value.Underline, value);
  }

  /**
   * GetCompiledPr does not scale this size, only the one inherited.
   */
  SetFontSize(value?: number): void {
    this.set(changes.CChangesParaTextPrFontSize, this.Value.FontSize, value);
  }

  SetFontSizeCS(value?: number): void {
    this.set(changes.CChangesParaTextPrFontSizeCS, this.Value.FontSizeCS, value);
  }

  Set_Color(value?: CDocumentColor): void {
    this.set(changes.CChangesParaTextPrColor, this.Value.Color, value);
  }

  Set_Unifill(value?: CUniFill): void {
    this.set(changes.CChangesParaTextPrUnifill, this.Value.Unifill, value);
  }

  Set_VertAlign(value?: number): void {
    this.set(changes.CChangesParaTextPrVertAlign, this.Value.VertAlign, value);
  }

  /**
   * highlight_None is a set value, meaning no highlight; undefined leaves the field unset.
   */
  Set_HighLight(value?: HighLight): void {
    this.set(changes.CChangesParaTextPrHighLight, this.Value.HighLight, value);
  }

  /** Null stands for no highlight, whatever is inherited. */
  SetHighlightColor(value?: CUniColor | null): void {
    this.set(changes.CChangesParaTextPrHighlightColor, this.Value.HighlightColor, value);
  }

  Set_RStyle(value?: string): void {
    this.set(changes.CChangesParaTextPrRStyle, this.Value.RStyle, value);
  }

  Set_Spacing(value?: number): void {
    this.set(changes.CChangesParaTextPrSpacing, this.Value.Spacing, value);
  }

  Set_DStrikeout(value?: boolean): void {
    this.set(changes.CChangesParaTextPrDStrikeout, this.Value.DStrikeout, value);
  }

  Set_Caps(value?: boolean): void {
    this.set(changes.CChangesParaTextPrCaps, this.Value.Caps, value);
  }

  Set_SmallCaps(value?: boolean): void {
    this.set(changes.CChangesParaTextPrSmallCaps, this.Value.SmallCaps, value);
  }

  Set_Position(value?: number): void {
    this.set(changes.CChangesParaTextPrPosition, this.Value.Position, value);
  }

  Set_TextFill(value?: CUniFill): void {
    this.set(changes.CChangesParaTextPrTextFill, this.Value.TextFill, value);
  }

  Set_TextOutline(value?: CLn): void {
    this.set(changes.CChangesParaTextPrTextOutline, this.Value.TextOutline, value);
  }

  /**
   * Leaving out the value gives the mark an empty record, not undefined. The setters for single
   * fonts below read through Value.RFonts without a check and depend on that.
   */
  Set_RFonts(value?: CRFonts): void {
    this.set(changes.CChangesParaTextPrRFonts, this.Value.RFonts, value);
  }

  /**
   * Reads the old font from the record that is in the mark now, so it is right after a Set_RFonts
   * or Set_Value as well.
   */
  SetRFontsAscii(value?: FontReference): void {
    this.set(changes.CChangesParaTextPrRFontsAscii, this.Value.RFonts.Ascii, value);
  }

  SetRFontsHAnsi(value?: FontReference): void {
    this.set(changes.CChangesParaTextPrRFontsHAnsi, this.Value.RFonts.HAnsi, value);
  }

  SetRFontsCS(value?: FontReference): void {
    this.set(changes.CChangesParaTextPrRFontsCS, this.Value.RFonts.CS, value);
  }

  SetRFontsEastAsia(value?: FontReference): void {
    this.set(changes.CChangesParaTextPrRFontsEastAsia, this.Value.RFonts.EastAsia, value);
  }

  SetRFontsHint(value?: number): void {
    this.set(changes.CChangesParaTextPrRFontsHint, this.Value.RFonts.Hint, value);
  }

  SetRFontsAsciiTheme(value?: string): void {
    this.set(changes.CChangesParaTextPrRFontsAsciiTheme, this.Value.RFonts.AsciiTheme, value);
  }

  SetRFontsHAnsiTheme(value?: string): void {
    this.set(changes.CChangesParaTextPrRFontsHAnsiTheme, this.Value.RFonts.HAnsiTheme, value);
  }

  SetRFontsCSTheme(value?: string): void {
    this.set(changes.CChangesParaTextPrRFontsCSTheme, this.Value.RFonts.CSTheme, value);
  }

  SetRFontsEastAsiaTheme(value?: string): void {
    this.set(changes.CChangesParaTextPrRFontsEastAsiaTheme, this.Value.RFonts.EastAsiaTheme, value);
  }

  /**
   * As with Set_RFonts, no value means an empty record, which the three setters below need.
   */
  Set_Lang(value?: CLang): void {
    this.set(changes.CChangesParaTextPrLang, this.Value.Lang, value);
  }

  Set_Lang_Val(value?: number): void {
    this.set(changes.CChangesParaTextPrLangVal, this.Value.Lang.Val, value);
  }

  Set_Lang_EastAsia(value?: number): void {
    this.set(changes.CChangesParaTextPrLangEastAsia, this.Value.Lang.EastAsia, value);
  }

  Set_Lang_Bidi(value?: number): void {
    this.set(changes.CChangesParaTextPrLangBidi, this.Value.Lang.Bidi, value);
  }

  /** The whole object, for co-authors. */
  Write_ToBinary2(writer: CMemory): void {
    writer.WriteLong(historyitem_type_TextPr);
    writer.WriteString2(this.Id);
    this.Value.Write_ToBinary(writer);
  }

  /**
   * Begins with the Id, so the type that Write_ToBinary2 puts first must have been read already.
   * The sender's Id replaces the one drawn at construction, and a fresh record keeps earlier
   * formatting from mixing with what is read.
   */
  Read_FromBinary2(reader: FT_Stream2): void {
    this.Id = reader.GetString2();
    this.Value = new CTextPr();
    this.Value.Read_FromBinary(reader);
  }
}
// Runs when the module is loaded. The type is the one that Write_ToBinary2 writes first; the empty
// object made here is to be filled by Read_FromBinary2.
registerObjectClass(historyitem_type_TextPr, () => new ParaTextPr());
