/*
 * Holds the pattern and colours of a shading and works out the one colour that they come to.
 * Values arrive through Set_FromObject or Read_FromBinary, and Check_PresentationPr can replace
 * the line fill with one of the theme. The colour getters all end in GetSimpleColor, where
 * mixColors weighs the lines against the ground by the share in the coverage table. A Nil pattern
 * cuts comparing, writing and colouring short, whatever colours the record still holds.
 */
import { c_oKweShd, type ShadingKind } from '../base/codes/textFormatting.ts';
import type { CMemory } from '../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../base/memory/FT_Stream2.ts';
import { bare, choice, given, nested } from '../base/records/kinds.ts';
import { type FieldKind, readOptionalFields, writeOptionalFields } from '../base/records/record.ts';
import { wordRecord } from '../base/records/wordRecord.ts';
import type { ClrMap } from '../format/colors/ClrMap.ts';
import { type CUniFill, uniFill } from '../format/fills/CUniFill.ts';
import type { CTheme } from '../format/theme/CTheme.ts';
import { type StyleRef, styleRef } from '../format/theme/StyleRef.ts';
import { CDocumentColor, documentColor } from './CDocumentColor.ts';
import { computeFillColor, type ThemeOwner } from './themeColors.ts';
import { ValueRecord } from './ValueRecord.ts';

/** How much of the area each pattern covers with the colour of its lines; the others cover none. */
const coverage: Readonly<Partial<Record<number, number>>> = {
  [c_oKweShd.Solid]: 1,
  [c_oKweShd.DiagCross]: 0.75,
  [c_oKweShd.DiagStripe]: 0.5,
  [c_oKweShd.HorzCross]: 0.75,
  [c_oKweShd.HorzStripe]: 0.5,
  [c_oKweShd.ReverseDiagStripe]: 0.5,
  [c_oKweShd.VertStripe]: 0.5,
  [c_oKweShd.ThinDiagCross]: 0.45,
  [c_oKweShd.ThinDiagStripe]: 0.25,
  [c_oKweShd.ThinHorzCross]: 0.45,
  [c_oKweShd.ThinHorzStripe]: 0.25,
  [c_oKweShd.ThinReverseDiagStripe]: 0.25,
  [c_oKweShd.ThinVertStripe]: 0.25,
  [c_oKweShd.Pct5]: 0.05,
  [c_oKweShd.Pct10]: 0.1,
  [c_oKweShd.Pct12]: 0.125,
  [c_oKweShd.Pct15]: 0.15,
  [c_oKweShd.Pct20]: 0.2,
  [c_oKweShd.Pct25]: 0.25,
  [c_oKweShd.Pct30]: 0.3,
  [c_oKweShd.Pct35]: 0.35,
  [c_oKweShd.Pct37]: 0.375,
  [c_oKweShd.Pct40]: 0.4,
  [c_oKweShd.Pct45]: 0.45,
  [c_oKweShd.Pct50]: 0.5,
  [c_oKweShd.Pct55]: 0.55,
  [c_oKweShd.Pct60]: 0.6,
  [c_oKweShd.Pct62]: 0.625,
  [c_oKweShd.Pct65]: 0.65,
  [c_oKweShd.Pct70]: 0.7,
  [c_oKweShd.Pct75]: 0.75,
  [c_oKweShd.Pct80]: 0.8,
  [c_oKweShd.Pct85]: 0.85,
  [c_oKweShd.Pct87]: 0.875,
  [c_oKweShd.Pct90]: 0.9,
  [c_oKweShd.Pct95]: 0.95,
};

interface PlainColor {
  r: number;
  g: number;
  b: number;
  Auto?: boolean | undefined;
}

/** The values that a shading can be given. */
export interface PlainShd {
  Value: number;
  Color?: PlainColor | null | undefined;
  ThemeColor?: CUniFill | null | undefined;
  Unifill?: CUniFill | null | undefined;
  FillRef?: StyleRef | null | undefined;
  Fill?: PlainColor | null | undefined;
  ThemeFill?: CUniFill | null | undefined;
}

/**
 * An `Auto` that is missing counts as false, so plain r, g and b values give a fixed colour.
 */
const colorOf = ({ r, g, b, Auto }: PlainColor): CDocumentColor => new CDocumentColor(r, g, b, Auto === true);

/** A fresh shading has a colour, but one may lose it. */
const startingColor: FieldKind<CDocumentColor> = given(documentColor, () => new CDocumentColor());

/**
 * The shading behind characters, a paragraph, a table or a cell: a pattern in one colour on a ground of another. Where
 * there is a theme form of a colour, it decides. A shading without a ground is all of its one colour.
 */
export class CDocumentShd extends wordRecord(
  {
    Value: given(bare(choice<ShadingKind>()), () => c_oKweShd.Nil as ShadingKind),
    Color: startingColor,
    Unifill: uniFill,
    FillRef: styleRef,
    Fill: documentColor,
    ThemeFill: uniFill,
  },
  ValueRecord,
) {
  override Copy(): this {
    const copy = super.Copy();
    // A shading that lost its colour, as Set_FromObject can make it, gets a black one in its copy;
    // the original stays without.
    copy.Color ??= new CDocumentColor();
    return copy;
  }

  /** What shades nothing is all the same. */
  override Is_Equal(other: this | null | undefined): boolean {
    return this.IsNil() && other?.IsNil() ? true : super.Is_Equal(other);
  }

  /**
   * Sets the pattern in every case, but colours only where `plain` has them: one that is missing
   * keeps its earlier value. Without an argument just the pattern changes, to Nil.
   */
  override Set_FromObject(plain?: PlainShd | null): void {
    this.Value = (plain?.Value ?? c_oKweShd.Nil) as ShadingKind;
    if (!plain) return;
    const { Color, FillRef, Fill, ThemeFill } = plain;
    if (this.IsNil()) {
      // A colour that comes with Nil isn't taken over; it makes the shading lose the one it had.
      if (Color) this.Color = undefined;
      return;
    }
    // ThemeColor wins where both names are given.
    const theme = plain.ThemeColor ?? plain.Unifill;
    if (Color) this.Color = colorOf(Color);
    if (theme) this.Unifill = theme.createDuplicate();
    if (FillRef) this.FillRef = FillRef.createDuplicate();
    if (Fill) this.Fill = colorOf(Fill);
    if (ThemeFill) this.ThemeFill = ThemeFill.createDuplicate();
  }

  override Write_ToBinary(writer: CMemory): void {
    // Nil is one byte with no fields behind it. Read_FromBinary stops after that byte as well, so
    // the two must change together.
    if (this.IsNil()) writer.WriteByte(c_oKweShd.Nil);
    else writeOptionalFields(this.code, writer, this);
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    const start = reader.cur;
    // The pattern is read ahead to tell the short form from the full one. This works only while
    // Value is the first thing that the full form writes, with nothing in front of it.
    this.Value = reader.GetByte() as ShadingKind;
    if (this.IsNil()) {
      this.Color = new CDocumentColor();
      return;
    }
    // The full form includes the pattern, so reading starts again from its first byte.
    reader.Seek2(start);
    readOptionalFields(this.code, reader, this);
  }

  IsNil(): boolean {
    return this.Value === c_oKweShd.Nil;
  }

  /** The colour that the shading comes to, patterns mixed; none where it lets through what lies behind it. */
  GetSimpleColor(theme?: CTheme | null, colorMap?: ClrMap | null): CDocumentColor | undefined {
    const color = this.IsNil() ? undefined : this.mixColors(theme, colorMap);
    // Only a colour that was passed on unmixed can still be automatic here, as mixing makes fixed
    // ones.
    return color?.IsAuto() ? undefined : color;
  }

  private mixColors(theme?: CTheme | null, colorMap?: ClrMap | null): CDocumentColor | undefined {
    const colorFrom = (fill?: CUniFill | null, color?: CDocumentColor): CDocumentColor | undefined => {
      if (!fill?.fill) return color;
      // An invisible theme fill gives no colour at all; the plain colour beside it isn't used
      // instead.
      return fill.isVisible() ? computeFillColor(fill, theme, colorMap) : undefined;
    };
    const ground = colorFrom(this.ThemeFill, this.Fill);
    const share = coverage[this.Value] ?? 0;
    // Without coverage the lines don't matter, so their fill isn't even computed.
    if (share === 0 && ground) return ground;
    const lines = colorFrom(this.Unifill, this.Color);
    // With no coverage there is no ground at this point, and the line colour takes the whole area.
    // With coverage but no line colour, the ground is left, which may be missing too.
    if (share === 0 || !lines) return lines ?? ground;
    const front = lines.Auto ? { r: 0, g: 0, b: 0 } : lines;
    // Automatic lines count as black, and an automatic or missing ground as white. Pct25 with both
    // automatic gives 0 * 0.25 + 255 * 0.75 = 191.25, so each channel becomes 191.
    const back = !ground || ground.Auto ? { r: 255, g: 255, b: 255 } : ground;
    const mix = (first: number, second: number): number => Math.round(first * share + second * (1 - share));
    return new CDocumentColor(mix(front.r, back.r), mix(front.g, back.g), mix(front.b, back.b));
  }

  /** How opaque the shading is, from 0 to 255. */
  GetAlpha(theme?: CTheme | null, colorMap?: ClrMap | null): number {
    // A theme ground comes first. A plain ground is opaque and hides the line fill from this
    // choice, which counts only where there is no ground of either form.
    const fill = this.ThemeFill ?? (this.Fill ? undefined : this.Unifill);
    if (!fill) return 255;
    fill.check(theme, colorMap);
    return fill.getRGBAColor().A;
  }

  Get_Color(owner: ThemeOwner): CDocumentColor | undefined {
    return this.GetSimpleColor(owner.Get_Theme(), owner.Get_ColorMap());
  }

  Get_Color2(theme?: CTheme | null, colorMap?: ClrMap | null): CDocumentColor | undefined {
    return this.GetSimpleColor(theme, colorMap);
  }

  /** Takes the fill of the theme that the shading refers to. */
  Check_PresentationPr(theme: CTheme): void {
    // Replaces the fill of the lines, not the ground, so it colours the whole area only where
    // there is no ground. FillRef stays, and a later call with another theme replaces the fill
    // again.
    if (this.FillRef) this.Unifill = theme.getFillStyle(this.FillRef.idx ?? 0, this.FillRef.Color);
  }
}

export const documentShd: FieldKind<CDocumentShd> = nested(() => CDocumentShd);
