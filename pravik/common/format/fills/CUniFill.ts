import { c_oKweFill, patternNames } from '../../base/codes/drawing.ts';
import { KweWord } from '../../base/namespaces.ts';
import { double, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { isRealNumber } from '../base/comparison.ts';
import { formatRecord } from '../base/formatRecord.ts';
import type { CColorMod } from '../colors/CColorModifiers.ts';
import type { ClrMap } from '../colors/ClrMap.ts';
import { CreateUniColorRGB, type CUniColor } from '../colors/CUniColor.ts';
import { type ColorContext, CRGBColor, CSchemeColor } from '../colors/colorKinds.ts';
import { FormatRGBAColor } from '../colors/FormatRGBAColor.ts';
import { CAlphaModFix } from '../effects/effects.ts';
import type { CTheme } from '../theme/CTheme.ts';
import { CBlipFill } from './CBlipFill.ts';
import { type CPattFill, CSolidFill, colorsOf, fillKind } from './fillKinds.ts';

const hundredPercent = 100_000;
const opacityOf = (alpha: number): number => (255 * alpha) / hundredPercent;

/** The pattern that is nearly all foreground: seen from afar, text stands on its foreground colour. */
const pct90 = patternNames.indexOf('pct90');

/** The colours of text documents, whose class lies above. */
interface TextColor {
  r: number;
  g: number;
  b: number;
  Auto: boolean;
}

interface TextColors {
  CDocumentColor: new (r: number, g: number, b: number, isAuto: boolean) => TextColor;
}

/** A fill of any kind: of a shape, a line, a text, a table cell, a background. */
export class CUniFill extends formatRecord({
  /** The opacity of the whole fill, 0 to 255; unset is opaque. */
  transparent: double,
  fill: fillKind,
}) {
  /** The kind of fill, a `c_oKweFill` number. */
  get type(): number {
    return this.fill?.type ?? c_oKweFill.FILL_TYPE_NONE;
  }

  private get colors(): CUniColor[] {
    return colorsOf(this.fill).filter((color) => color !== undefined && color !== null);
  }

  /** Computes every colour of the fill; the arguments are those of a colour. */
  calculate(...context: ColorContext): void {
    for (const color of this.colors) color.Calculate(...context);
  }

  /** Computes every colour against a theme and a colour map; true when one changed. */
  check(theme?: CTheme | null, colorMap?: ClrMap | null): boolean {
    // Texts ask for every run that they draw, and nearly all of their fills are solid.
    if (this.fill instanceof CSolidFill) return this.fill.color?.check(theme, colorMap) ?? false;
    let isChanged = false;
    for (const color of this.colors) isChanged = color.check(theme, colorMap) || isChanged;
    return isChanged;
  }

  /** One colour that stands for the fill. */
  getRGBAColor(): FormatRGBAColor {
    const { fill } = this;
    switch (fill?.type) {
      case c_oKweFill.FILL_TYPE_SOLID:
        return fill.color?.RGBA ?? new FormatRGBAColor();
      case c_oKweFill.FILL_TYPE_PATT:
        return fill.fgClr?.RGBA ?? new FormatRGBAColor();
      case c_oKweFill.FILL_TYPE_GRAD: {
        const mean = (channel: 'R' | 'G' | 'B'): number =>
          Math.trunc(
            fill.colors.reduce((sum, stop) => sum + (stop.color?.RGBA[channel] ?? 0), 0) / (fill.colors.length || 1),
          );
        return new FormatRGBAColor(mean('R'), mean('G'), mean('B'));
      }
      default:
        return new FormatRGBAColor();
    }
  }

  /** The colour from which an animation of the fill's colour starts. */
  getStartAnimRGBA(): FormatRGBAColor {
    const { fill } = this;
    const color =
      fill?.type === c_oKweFill.FILL_TYPE_SOLID
        ? fill.color
        : fill?.type === c_oKweFill.FILL_TYPE_GRAD
          ? fill.colors[0]?.color
          : fill?.type === c_oKweFill.FILL_TYPE_PATT
            ? fill.fgClr
            : undefined;
    return color?.RGBA ?? new FormatRGBAColor(255, 255, 255);
  }

  /** The colour on which a text stands: automatic text turns white on a dark one. */
  Get_TextBackGroundColor(): TextColor | undefined {
    const { fill } = this;
    const color =
      fill?.type === c_oKweFill.FILL_TYPE_SOLID
        ? fill.color
        : fill?.type === c_oKweFill.FILL_TYPE_PATT
          ? fill.ftype === pct90
            ? fill.fgClr
            : fill.bgClr
          : undefined;
    if (!color) return undefined;
    const { R, G, B } = color.RGBA;
    return new (KweWord as unknown as TextColors).CDocumentColor(R, G, B, false);
  }

  addColorMod(mod: CColorMod): void {
    for (const color of this.colors) color.addColorMod(mod);
  }

  /** Puts a colour in the place of the placeholder colour. */
  checkPhColor(color: CUniColor | null | undefined, withModifiers = true): void {
    for (const own of this.colors) own.checkPhColor(color, withModifiers);
  }

  /** Takes the opacity that all colours, or picture effects, carry into that of the whole fill. */
  checkTransparent(): void {
    const { fill } = this;
    switch (fill?.type) {
      case c_oKweFill.FILL_TYPE_BLIP:
        for (const effect of fill.Effects) {
          if (effect instanceof CAlphaModFix && isRealNumber(effect.amt)) this.transparent = opacityOf(effect.amt);
        }
        break;
      case c_oKweFill.FILL_TYPE_SOLID:
      case c_oKweFill.FILL_TYPE_GRAD:
      case c_oKweFill.FILL_TYPE_PATT: {
        const [first, ...others] = colorsOf(fill);
        const alpha = first?.getModValue('alpha');
        if (alpha === undefined || others.some((color) => color?.getModValue('alpha') !== alpha)) return;
        this.transparent = opacityOf(alpha);
        // Else it would count twice.
        for (const color of this.colors) color.removeMods('alpha');
      }
    }
  }

  override merge(other: CUniFill | null | undefined): void {
    super.merge(other as this);
    if (other?.fill?.type !== c_oKweFill.FILL_TYPE_PATT) return;
    const pattern = this.fill as CPattFill;
    pattern.fgClr ??= CreateUniColorRGB(0, 0, 0);
    pattern.bgClr ??= CreateUniColorRGB(255, 255, 255);
  }

  /** The common part of two fills: each kind of fill says what it has in common with another of its kind. */
  override compare(other: CUniFill | null | undefined): this | undefined {
    if (!other) return undefined;
    const common = new CUniFill();
    if (isRealNumber(this.transparent) && this.transparent === other.transparent) common.transparent = this.transparent;
    if (this.fill && this.type === other.type) common.fill = fillKind.common!(this.fill, other.fill!);
    return common as this;
  }

  /** A copy that keeps the computed colours and no longer asks a theme. */
  saveSourceFormatting(): CUniFill {
    const copy = this.createDuplicate();
    const { fill } = copy;
    switch (fill?.type) {
      case c_oKweFill.FILL_TYPE_SOLID:
        fill.color = fill.color?.saveSourceFormatting();
        break;
      case c_oKweFill.FILL_TYPE_GRAD:
        for (const stop of fill.colors) stop.color = stop.color?.saveSourceFormatting();
        break;
      case c_oKweFill.FILL_TYPE_PATT:
        fill.fgClr = fill.fgClr?.saveSourceFormatting();
        fill.bgClr = fill.bgClr?.saveSourceFormatting();
    }
    return copy;
  }

  /** Whether a colour carries the tint or the shade of a text document. */
  checkWordMods(): boolean {
    return this.colors.some((color) => color.checkWordMods());
  }

  convertToPPTXMods(): void {
    for (const color of this.colors) color.convertToPPTXMods();
  }

  canConvertPPTXModsToWord(): boolean {
    return this.colors.every((color) => color.canConvertPPTXModsToWord());
  }

  convertToWordMods(): void {
    for (const color of this.colors) color.convertToWordMods();
  }

  isNoFill(): boolean {
    return this.type === c_oKweFill.FILL_TYPE_NOFILL;
  }

  /** Whether the fill paints anything. */
  isVisible(): boolean {
    return this.fill !== undefined && this.fill !== null && !this.isNoFill() && this.transparent !== 0;
  }

  isSolidFillRGB(): boolean {
    return this.fill instanceof CSolidFill && this.fill.color?.color instanceof CRGBColor;
  }

  isSolidFillScheme(): boolean {
    return this.fill instanceof CSolidFill && this.fill.color?.color instanceof CSchemeColor;
  }

  /** Gives a pattern fill another pattern. */
  checkPatternType(type: number): void {
    if (this.fill?.type === c_oKweFill.FILL_TYPE_PATT) this.fill.ftype = type;
  }

  /** The id of the picture that the fill shows. */
  checkRasterImageId(): string | null {
    return (this.fill instanceof CBlipFill && this.fill.RasterImageId) || null;
  }

  /** Gives the picture its new id; false where the map has none for it. */
  renameRasterImage(ids: Readonly<Record<string, string>>): boolean {
    const id = this.checkRasterImageId();
    if (!id || !Object.hasOwn(ids, id)) return false;
    (this.fill as CBlipFill).RasterImageId = ids[id];
    return true;
  }

  /** A copy with the picture's new id; null where the map has none for it. */
  reassignImageUrl(ids: Readonly<Record<string, string>>): CUniFill | null {
    const copy = this.createDuplicate();
    return copy.renameRasterImage(ids) ? copy : null;
  }
}

export const uniFill: FieldKind<CUniFill> = {
  ...nested<CUniFill>(() => CUniFill),
  common: (first, second) => first.compare(second),
};

/** The common part of two fills; null where there are not two. */
export const CompareUniFill = (first?: CUniFill | null, second?: CUniFill | null): CUniFill | null =>
  first?.compare(second) ?? null;

/** Whether two fills are equal, or both absent. */
export const CompareUnifillBool = (first?: CUniFill | null, second?: CUniFill | null): boolean =>
  first ? first.IsIdentical(second) : !second;
