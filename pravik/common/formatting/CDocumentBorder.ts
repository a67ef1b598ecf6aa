import { border_None, border_Single } from '../base/codes/borders.ts';
import { choice, double, given, long, nested } from '../base/records/kinds.ts';
import type { FieldKind } from '../base/records/record.ts';
import { wordRecord } from '../base/records/wordRecord.ts';
import { g_dKoef_mm_to_pt, g_dKoef_pt_to_mm } from '../base/units.ts';
import type { ClrMap } from '../format/colors/ClrMap.ts';
import { uniFill } from '../format/fills/CUniFill.ts';
import type { CTheme } from '../format/theme/CTheme.ts';
import { styleRef } from '../format/theme/StyleRef.ts';
import { strokesOf } from './borderStrokes.ts';
import { CDocumentColor, documentColor } from './CDocumentColor.ts';
import { computeFillColor, type ThemeOwner } from './themeColors.ts';
import { ValueRecord } from './ValueRecord.ts';

export type BorderKind = typeof border_None | typeof border_Single;

const defaultWidth = g_dKoef_pt_to_mm / 2;
/** A space beyond 31 points starts again at 0, as its five bits in older files had it. */
const spaceLimit = 32;
const rounding = 1e-6;

const startingColor: FieldKind<CDocumentColor> = given(documentColor, () => new CDocumentColor());
const startingWidth: FieldKind<number> = given(double, () => defaultWidth);

/** A line around a paragraph, a table or a cell. */
export class CDocumentBorder extends wordRecord(
  {
    Color: startingColor,
    Unifill: uniFill,
    /** A line style of the theme, in tables of slides. */
    LineRef: styleRef,
    /** The distance from what is inside. */
    Space: given(double, () => 0),
    Size: startingWidth,
    Value: given(choice<BorderKind>(), () => border_None as BorderKind),
    /** The place of the kind of line in `borderKinds`, where it isn't a single one. */
    Kind: long,
  },
  ValueRecord,
) {
  /** Borders that draw nothing are all the same. */
  override Is_Equal(other: this | null | undefined): boolean {
    return this.IsNone() && other?.IsNone() ? true : super.Is_Equal(other);
  }

  IsNone(): boolean {
    return this.Value === border_None;
  }

  /** The width that the border takes. */
  GetWidth(): number {
    return this.IsNone() ? 0 : strokesOf(this.Kind, this.Size ?? 0).reduce((sum, width) => sum + width, 0);
  }

  Get_Color2(theme?: CTheme | null, colorMap?: ClrMap | null): CDocumentColor {
    return this.Unifill?.fill ? computeFillColor(this.Unifill, theme, colorMap) : (this.Color ?? new CDocumentColor());
  }

  Get_Color(owner: ThemeOwner): CDocumentColor {
    return this.Get_Color2(owner.Get_Theme(), owner.Get_ColorMap());
  }

  setSpaceInPoint(points: number): void {
    this.Space = points * g_dKoef_pt_to_mm;
  }

  getSpaceInPoint(): number {
    return Math.round(this.Space * g_dKoef_mm_to_pt);
  }

  setSizeIn8Point(eighths: number): void {
    this.Size = (eighths * g_dKoef_pt_to_mm) / 8;
  }

  getSizeIn8Point(): number {
    return Math.round((this.Size ?? 0) * g_dKoef_mm_to_pt * 8);
  }

  /** Takes the kind of line of a file: "none" is 0, and "nil" below it. */
  setValue(code: number): void {
    this.Value = code > 0 ? border_Single : border_None;
    this.Kind = code > border_Single ? code : undefined;
  }

  CheckSpace(): void {
    const points = this.Space * g_dKoef_mm_to_pt;
    const rounds = Math.floor(points / spaceLimit + rounding);
    if (rounds !== 0) this.Space = Math.max(0, points - rounds * spaceLimit) * g_dKoef_pt_to_mm;
  }

  /** Takes the line of the theme that the border refers to. */
  Check_PresentationPr(theme: CTheme): void {
    if (this.LineRef) theme.getLnStyle(this.LineRef.idx ?? 0, this.LineRef.Color)?.fillDocumentBorder(this);
  }
}

export const documentBorder: FieldKind<CDocumentBorder> = nested(() => CDocumentBorder);
