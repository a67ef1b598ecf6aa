import { EFontScheme, EUnderline } from '../../base/codes/cellFormatting.ts';
import { fontslot_ASCII, fontslot_CS, fontslot_EastAsia, fontslot_HAnsi } from '../../base/codes/fontSlots.ts';
import { LigaturesType } from '../../base/codes/ligatures.ts';
import { highlight_None, vertalign_Baseline } from '../../base/codes/textFormatting.ts';
import { KweFormat } from '../../base/namespaces.ts';
import { bool, choice, double, given, nested, nullable, removable, text } from '../../base/records/kinds.ts';
import { areFieldsUnset, type FieldKind, recordCode } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { vaKSize } from '../../base/scriptText.ts';
import { CTextFontInfo } from '../../fonts/CTextFontInfo.ts';
import type { LettersOfTheirOwn } from '../../fonts/types.ts';
import { type CUniColor, uniColor } from '../../format/colors/CUniColor.ts';
import { type CUniFill, uniFill } from '../../format/fills/CUniFill.ts';
import { CreateSolidFillRGBA, CreateUniFillByUniColor } from '../../format/fills/createFill.ts';
import { ln } from '../../format/lines/CLn.ts';
import type { CTheme } from '../../format/theme/CTheme.ts';
import { fntStyleInd_major, fntStyleInd_minor, fontRef } from '../../format/theme/StyleRef.ts';
import { styleOf } from '../../graphics/slotFont.ts';
import type { ThemeFonts } from '../../graphics/types.ts';
import { documentBorder } from '../CDocumentBorder.ts';
import { CDocumentColor, documentColor } from '../CDocumentColor.ts';
import { type CDocumentShd, documentShd } from '../CDocumentShd.ts';
import { isEqualFieldByField } from '../isEqualFieldByField.ts';
import { length } from '../length.ts';
import { private_GetWordLogicDocument } from '../openDocument.ts';
import { TrackedRecord } from '../TrackedRecord.ts';
import { CLang, lang } from './CLang.ts';
import { CRFonts, fontSlots, rFonts } from './CRFonts.ts';
import { CTextMetrics } from './CTextMetrics.ts';
import { fontNamed, fontReference } from './FontReference.ts';
import { FontSize_IncreaseDecreaseValue } from './fontSizeSteps.ts';

export type HighLight = CDocumentColor | typeof highlight_None;

/** What stands for no highlight is a value of its own: it takes away an inherited one. */
export const highlight: FieldKind<HighLight> = {
  copy: (value) => (value === highlight_None ? value : value.Copy()),
  isEqual: (first, second) => first !== highlight_None && second !== highlight_None && first.Is_Equal(second),
  write(writer, value) {
    writer.WriteBool(value !== highlight_None);
    if (value !== highlight_None) value.Write_ToBinary(writer);
  },
  read: (reader, owner) => (reader.GetBool() ? documentColor.read(reader, owner) : highlight_None),
  fromObject: (plain) => (plain === highlight_None ? highlight_None : documentColor.fromObject!(plain)),
};

/** The common part of two drawing records is none unless they are equal. */
const whole = <T>(kind: FieldKind<T>): FieldKind<T> => removable({ ...kind, common: undefined });

const flag = removable(bool);
const size = removable(double);

const formatting = {
  Bold: flag,
  Italic: flag,
  Strikeout: flag,
  Underline: flag,
  /** The kind of line under the text, of `UnderlineKind`, where it isn't a single one. */
  UnderlineKind: removable(choice<number>()),
  /** The one font of a text, as the interface shows it. */
  FontFamily: removable(fontReference),
  FontSize: size,
  Color: removable(documentColor),
  VertAlign: removable(choice<number>()),
  HighLight: removable(highlight),
  /** The id of the character style. */
  RStyle: removable(text),
  /** What is added to the width of every character. */
  Spacing: removable(length),
  DStrikeout: flag,
  Caps: flag,
  SmallCaps: flag,
  /** How far the text is raised. */
  Position: removable(length),
  RFonts: given(rFonts, () => new CRFonts()),
  BoldCS: flag,
  ItalicCS: flag,
  FontSizeCS: size,
  CS: flag,
  RTL: flag,
  Lang: given(lang, () => new CLang()),
  /** The colour as a drawing fill, for colours of the theme. It decides over `Color`. */
  Unifill: whole(uniFill),
  FontRef: removable(fontRef),
  Shd: removable(documentShd),
  Vanish: flag,
  Ligatures: removable(choice<LigaturesType>()),
  TextOutline: whole(ln),
  TextFill: whole(uniFill),
  /** The highlight of text in drawings. Null takes it away. */
  HighlightColor: nullable({ ...uniColor, common: undefined } as FieldKind<CUniColor>),
};

/** What shrinking a text to its shape does to the sizes: no formatting of its own. */
const scaling = { FontScale: size, FontSizeOrig: size, FontSizeCSOrig: size };

/** The border around the text. */
const frame = { Bdr: removable(documentBorder) };

const formattingCode = recordCode({ ...formatting, ...frame });

/** A cell font of a spreadsheet. */
interface CellFont {
  getScheme(): number;
  getName(): string;
  getSize(): number;
  getBold(): boolean;
  getItalic(): boolean;
  getUnderline(): number;
  getColor(): { getR(): number; getG(): number; getB(): number };
}

interface InterfaceColor {
  Auto?: boolean;
  auto?: boolean;
}

interface ColorConversion {
  CorrectUniColor(color: InterfaceColor, current: CUniColor | null, mode: number): CUniColor;
}

/** What `Set_FromObject` of another record and of the interface carry until they are applied. */
interface InterfaceValues {
  KweFill?: object | null | undefined;
  KweUnifill?: object | null | undefined;
  KweLine?: object | null | undefined;
}

export interface UsedFont {
  Name: string;
  Style: number;
  Size: number;
  /** Nothing but letters of these scripts is written in it. */
  only?: LettersOfTheirOwn;
}
const ownLetters: Readonly<Record<number, LettersOfTheirOwn>> = {
  [fontslot_CS]: 'complex',
  [fontslot_EastAsia]: 'eastAsian',
};

/** The names under which lists of fonts know the fonts of a theme. */
const themeFontNames: Readonly<Record<string, string>> = {
  majorAscii: '+mj-lt',
  majorHAnsi: '+mj-lt',
  majorEastAsia: '+mj-ea',
  majorBidi: '+mj-cs',
  minorAscii: '+mn-lt',
  minorHAnsi: '+mn-lt',
  minorEastAsia: '+mn-ea',
  minorBidi: '+mn-cs',
};

const convertedToCurrent = 1;

/** What emphasizes text: an emphasis within emphasized text takes it away. */
const emphases = ['Bold', 'BoldCS', 'Italic', 'ItalicCS', 'Caps', 'SmallCaps', 'Strikeout', 'Vanish'] as const;

/**
 * The formatting of characters: of a run, a style, a paragraph mark or a list label. What is unset is inherited. The
 * fields that end in CS are those of complex scripts.
 */
export class CTextPr
  extends wordRecord({ ...formatting, ...scaling, ...frame }, TrackedRecord)
  implements InterfaceValues
{
  declare KweFill?: object | null | undefined;
  declare KweUnifill?: object | null | undefined;
  declare KweLine?: object | null | undefined;

  Clear(): void {
    this.code.start(this);
    this.RemovePrChange();
    this.KweFill = undefined;
    this.KweUnifill = undefined;
    this.KweLine = undefined;
  }

  InitDefault(_compatibilityMode?: number): void {
    this.Clear();
    this.Bold = false;
    this.Italic = false;
    this.Underline = false;
    this.Strikeout = false;
    this.FontFamily = fontNamed('Times New Roman');
    this.FontSize = 10;
    this.Color = new CDocumentColor(0, 0, 0, true);
    this.VertAlign = vertalign_Baseline;
    this.HighLight = highlight_None;
    this.Spacing = 0;
    this.DStrikeout = false;
    this.SmallCaps = false;
    this.Caps = false;
    this.Position = 0;
    this.RFonts.InitDefault();
    this.BoldCS = false;
    this.ItalicCS = false;
    this.FontSizeCS = 10;
    this.CS = false;
    this.RTL = false;
    this.Lang.InitDefault();
    this.Vanish = false;
    this.Ligatures = LigaturesType.None;
  }

  /** A plain colour takes the place of an inherited colour of the theme, and a plain line that of an inherited one. */
  override Merge(other: this | null | undefined): void {
    super.Merge(other);
    if (other?.Underline && typeof other.UnderlineKind !== 'number') this.UnderlineKind = undefined;
    if (other?.Color && !other.Unifill) this.Unifill = undefined;
  }

  /** What would take another kind of line, or a colour of the theme, from there keeps its own. */
  override DropGiven(given: this): void {
    const { Underline, UnderlineKind, Color, Unifill } = this;
    super.DropGiven(given);
    if (UnderlineKind !== given.UnderlineKind) Object.assign(this, { Underline, UnderlineKind });
    if (Color && !Unifill && given.Unifill) this.Color = Color;
  }

  /**
   * Puts a style over what a style of another kind gives: that of a paragraph over a table's, that of characters over a
   * paragraph's. What both turn on is off again, but where all text of the document has it.
   */
  MergeStyle(style: CTextPr | null | undefined, defaults?: CTextPr | null): void {
    const isTwice = (name: (typeof emphases)[number]): boolean =>
      style?.[name] === true && this[name] === true && defaults?.[name] !== true;
    const twice = emphases.filter(isTwice);
    this.Merge(style as this | null | undefined);
    for (const name of twice) this[name] = false;
  }

  /** `Merge` for direct formatting, from which null takes fonts away too. */
  Apply(other: this): void {
    this.Merge(other);
    this.RFonts.Apply(other.RFonts);
  }

  override Set_FromObject(plain?: object | null, isAbsentNull = false): void {
    super.Set_FromObject(plain, isAbsentNull);
    const { KweFill, KweUnifill, KweLine } = (plain ?? {}) as InterfaceValues;
    if (KweFill) this.KweFill = KweFill;
    if (KweUnifill) this.KweUnifill = KweUnifill;
    if (KweLine) this.KweLine = KweLine;
  }

  override Is_Empty(): boolean {
    return areFieldsUnset(formattingCode, this, (value) => (value as CRFonts | CLang).Is_Empty());
  }

  IsEmpty(): boolean {
    return this.Is_Empty();
  }

  Check_NeedRecalc(): boolean {
    return true;
  }

  /** Whether the second record has all values of the first one. */
  isEqual(first?: object | null, second?: object | null): boolean {
    return isEqualFieldByField(first, second);
  }

  /** The formatting that a text takes along between a diagram's data and its shapes. */
  createDuplicateForSmartArt(options?: { custT?: boolean }): CTextPr {
    const copy = this.Copy();
    if (!options?.custT) copy.FontSize = undefined;
    copy.RStyle = undefined;
    copy.Position = undefined;
    copy.BoldCS = undefined;
    copy.ItalicCS = undefined;
    copy.FontSizeCS = undefined;
    copy.CS = undefined;
    copy.RTL = undefined;
    copy.FontSizeOrig = undefined;
    copy.FontSizeCSOrig = undefined;
    return copy;
  }

  /** Every reference to a theme font gives way to the font's name. */
  ReplaceThemeFonts(scheme?: ThemeFonts | null): void {
    if (!scheme || !this.RFonts) return;
    for (const [slot, theme] of fontSlots) {
      const key = this.RFonts[theme];
      const font = this.RFonts[slot];
      if (key) {
        this.RFonts[slot] = fontNamed(scheme.checkFont(key));
        this.RFonts[theme] = undefined;
      } else if (font) {
        font.Name = scheme.checkFont(font.Name);
        font.Index = -1;
      }
    }
    if (this.FontFamily) this.FontFamily = fontNamed(scheme.checkFont(this.FontFamily.Name));
  }

  /** Shrinks the sizes to whole points. */
  CheckFontScale(): void {
    const { FontScale } = this;
    if (FontScale === undefined || FontScale === null) return;
    const scaled = (value: number | undefined): number | undefined =>
      value === undefined ? undefined : Math.max(1, Math.floor(value * FontScale + 0.5));
    this.FontSizeOrig = this.FontSize;
    this.FontSizeCSOrig = this.FontSizeCS;
    this.FontSize = scaled(this.FontSize);
    this.FontSizeCS = scaled(this.FontSizeCS);
  }

  /** Adds every face and size that the text uses. */
  Document_CreateFontMap(fonts: Record<string, UsedFont>, scheme: ThemeFonts): void {
    for (const [slot, , number] of fontSlots) {
      const font = this.RFonts[slot];
      if (!font) continue;
      const only = ownLetters[number];
      const isComplex = only === 'complex';
      const Name = scheme.checkFont(font.Name);
      const Style = isComplex
        ? styleOf(this.BoldCS === true, this.ItalicCS === true)
        : styleOf(this.Bold === true, this.Italic === true);
      const Size = (isComplex ? this.FontSizeCS : this.FontSize)!;
      fonts[`${Name}_${Style}_${Size}${only ? `_${only}` : ''}`] ??= { Name, Style, Size, ...(only && { only }) };
    }
  }

  /** Texts of one style in which this is the same have the same fonts, in the same sizes. */
  getFontsKey(): string {
    const { RStyle, Bold, Italic, BoldCS, ItalicCS, FontSize, FontSizeCS, RFonts } = this;
    const look: unknown[] = [RStyle, Bold, Italic, BoldCS, ItalicCS, FontSize, FontSizeCS];
    for (const [slot, theme] of fontSlots) look.push(RFonts[slot]?.Name, RFonts[theme]);
    return look.join();
  }

  /** Adds the names of the fonts; those of the theme's fonts as the references that stand for them. */
  Document_Get_AllFontNames(names: Record<string, unknown>): void {
    for (const [slot, theme] of fontSlots) {
      const key = this.RFonts[theme];
      const name = key ? themeFontNames[key] : this.RFonts[slot]?.Name;
      if (name) names[name] = true;
    }
  }

  /** Takes a colour of the interface. */
  SetKweColor(color?: InterfaceColor | null): void {
    this.Color = undefined;
    this.Unifill = undefined;
    if (!color) return;
    if (color.Auto || color.auto) {
      this.Color = new CDocumentColor(0, 0, 0, true);
      return;
    }
    const { CorrectUniColor } = KweFormat as unknown as ColorConversion;
    this.Unifill = CreateUniFillByUniColor(CorrectUniColor(color, null, convertedToCurrent));
    const document = private_GetWordLogicDocument();
    if (document) this.Unifill.check(document.GetTheme(), document.GetColorMap());
  }

  FillFromExcelFont(font?: CellFont | null): void {
    if (!font) return;
    const scheme = font.getScheme();
    if (scheme === EFontScheme.fontschemeMajor) this.RFonts.SetFontStyle(fntStyleInd_major);
    else if (scheme === EFontScheme.fontschemeMinor) this.RFonts.SetFontStyle(fntStyleInd_minor);
    else if (scheme === EFontScheme.fontschemeNone) this.RFonts.SetAll(font.getName());
    this.FontSize = font.getSize();
    this.Bold = font.getBold();
    this.Italic = font.getItalic();
    this.Underline = font.getUnderline() !== EUnderline.underlineNone;
    const color = font.getColor();
    this.Unifill = CreateSolidFillRGBA(color.getR(), color.getG(), color.getB(), 255);
  }

  GetFontFamily(slot?: number): string | undefined {
    const { RFonts } = this;
    const font =
      slot === fontslot_CS
        ? RFonts?.CS
        : slot === fontslot_HAnsi
          ? RFonts?.HAnsi
          : slot === fontslot_EastAsia
            ? RFonts?.EastAsia
            : undefined;
    return (font ?? RFonts?.Ascii)?.Name;
  }

  /** The font of a slot. Compiled formatting has one in each. */
  GetFontInfo(slot: number): CTextFontInfo {
    const { RFonts } = this;
    if (slot === fontslot_CS)
      return new CTextFontInfo(RFonts.CS?.Name, styleOf(this.BoldCS === true, this.ItalicCS === true), this.FontSizeCS);
    const font = slot === fontslot_EastAsia ? RFonts.EastAsia : slot === fontslot_HAnsi ? RFonts.HAnsi : RFonts.Ascii;
    return new CTextFontInfo(font?.Name, styleOf(this.Bold === true, this.Italic === true), this.FontSize);
  }

  /** The line that the given slots need, joined as bits. */
  GetTextMetrics(slots: number, theme?: CTheme | null): CTextMetrics {
    const metrics = new CTextMetrics();
    let textPr: CTextPr = this;
    if (theme && this.RFonts.HaveThemeFonts()) {
      textPr = this.Copy();
      textPr.ReplaceThemeFonts(theme.themeElements.fontScheme);
    }
    const { Ascii, CS, HAnsi, EastAsia } = textPr.RFonts;
    if (slots & fontslot_ASCII && Ascii) metrics.UpdateByFontInfo(textPr.GetFontInfo(fontslot_ASCII));
    if (slots & fontslot_CS && CS) metrics.UpdateByFontInfo(textPr.GetFontInfo(fontslot_CS));
    if (slots & fontslot_HAnsi && HAnsi) metrics.UpdateByFontInfo(textPr.GetFontInfo(fontslot_HAnsi));
    if (slots & fontslot_EastAsia && EastAsia) metrics.UpdateByFontInfo(textPr.GetFontInfo(fontslot_EastAsia));
    return metrics;
  }

  /** A short text for logs. */
  GetDescription(): string {
    const flags = [
      ['Bold', this.Bold],
      ['Italic', this.Italic],
      ['Strikeout', this.Strikeout],
      ['Double Strikeout', this.DStrikeout],
    ] as const;
    const parts = flags.map(([name, value]) => (value === undefined ? '' : `${value ? '' : 'No '}${name}; `));
    const fontSize = this.FontSize === undefined ? '' : `${this.FontSize}FontSize; `;
    return `Text formatting: ${parts.join('')}${fontSize}`;
  }

  /** Takes the fonts and the colour of the theme that a style of drawings refers to. */
  Check_PresentationPr(theme: CTheme): void {
    const { idx, Color } = this.FontRef ?? {};
    if (idx === fntStyleInd_major || idx === fntStyleInd_minor) this.RFonts.SetFontStyle(idx);
    if (!Color || this.Unifill) return;
    this.Unifill = CreateUniFillByUniColor(Color.createDuplicate());
    this.Unifill.check(theme);
  }

  /** The size of superscript and subscript as a share of the font size. */
  getFontCoef(): number {
    return this.VertAlign === undefined || this.VertAlign === vertalign_Baseline ? 1 : vaKSize;
  }

  GetIncDecFontSize(isIncrease: boolean): number | undefined {
    return this.FontSize === undefined ? undefined : FontSize_IncreaseDecreaseValue(isIncrease, this.FontSize);
  }

  GetIncDecFontSizeCS(isIncrease: boolean): number | undefined {
    return this.FontSizeCS === undefined ? undefined : FontSize_IncreaseDecreaseValue(isIncrease, this.FontSizeCS);
  }

  Copy_HighLight(): HighLight | undefined {
    return this.HighLight === undefined ? undefined : highlight.copy(this.HighLight);
  }

  GetColor(): CDocumentColor | undefined {
    return this.Color;
  }

  GetShd(): CDocumentShd | undefined {
    return this.Shd;
  }

  GetSpacing(): number | undefined {
    return this.Spacing;
  }

  SetBold(isBold: boolean | undefined): void {
    this.Bold = isBold;
  }

  SetItalic(isItalic: boolean | undefined): void {
    this.Italic = isItalic;
  }

  SetUnderline(isUnderlined: boolean | undefined): void {
    this.Underline = isUnderlined;
  }

  SetCaps(isCaps: boolean | undefined): void {
    this.Caps = isCaps;
  }

  SetFontSize(points: number | undefined): void {
    this.FontSize = points;
  }

  /** One font for all characters. */
  SetFontFamily(name: string): void {
    this.RFonts.SetAll(name);
  }

  SetLang(languageId: number | undefined): void {
    this.Lang.Val = languageId;
  }

  SetUnifill(fill: CUniFill | undefined): void {
    this.Unifill = fill;
  }
}

export const textPr: FieldKind<CTextPr> = nested<CTextPr>(() => CTextPr);
