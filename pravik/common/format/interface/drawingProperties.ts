import { interfaceRecord } from '../../base/records/interfaceRecord.ts';
import { longestLength } from '../../base/units.ts';
import { getNaturalSize } from '../../images/getNaturalSize.ts';
import type { DrawingKind } from '../../interaction/commands/drawingTraits.ts';
import type { kwe_CShapeProperty } from './shapeProperties.ts';

// What the interface shows and sets of the selected drawings. Lengths are millimetres. What is null is not set, or
// differs between them.

/** Where a floating drawing stands along one axis: at an offset, in per cent, or aligned. */
class ImagePosition extends interfaceRecord({
  /** What the place is counted from: a `c_oKweRelativeFromH` or a `c_oKweRelativeFromV`. */
  RelativeFrom: null as number | null,
  UseAlign: null as boolean | null,
  /** A `c_oKweXAlign` or a `c_oKweYAlign`. */
  Align: null as number | null,
  Value: null as number | null,
  Percent: null as boolean | null,
}) {}
export class CImagePositionH extends ImagePosition {}
export class CImagePositionV extends ImagePosition {}

/** The distances between a drawing and the text around it, or between a shape and the text in it. */
export class kwe_CPaddings extends interfaceRecord({
  Left: null as number | null,
  Top: null as number | null,
  Right: null as number | null,
  Bottom: null as number | null,
}) {}

/** A point of a slide or a sheet. */
export class CPosition extends interfaceRecord({
  X: null as number | null,
  Y: null as number | null,
}) {}

/** The size of a picture as it was made. */
export class kwe_CImageSize {
  constructor(
    readonly Width: number,
    readonly Height: number,
    /** False where nobody knows it. */
    readonly IsCorrect = true,
  ) {}

  get_ImageWidth(): number {
    return this.Width;
  }
  get_ImageHeight(): number {
    return this.Height;
  }
}

/** Tells how far the present place of a drawing in a text lies from a part of the page. */
export interface AnchorPlace {
  Calculate_X_Value(relativeFrom: number): number;
  Calculate_Y_Value(relativeFrom: number): number;
}

/** Settings that one kind of drawing has: they know themselves how to apply. */
export interface DrawingDetails {
  applyTo(drawing: object): void;
}

export class kwe_CImgProperty extends interfaceRecord({
  Width: null as number | null,
  Height: null as number | null,
  /** Clockwise, in radians. */
  Rot: null as number | null,
  FlipH: null as boolean | null,
  FlipV: null as boolean | null,
  lockAspect: null as boolean | null,

  /** The upper left corner on a slide or a sheet. In texts, the two rules below place a drawing. */
  Position: null as CPosition | null,
  /** On sheets, what happens to a drawing with its cells: a `c_oKweCellAnchorType`. */
  CellAnchor: null as number | null,
  /** A `c_oKweWrapStyle2`; null outside of texts. */
  WrappingStyle: null as number | null,
  Paddings: null as kwe_CPaddings | null,
  PositionH: null as CImagePositionH | null,
  PositionV: null as CImagePositionV | null,
  AllowOverlap: null as boolean | null,
  /** Sizes in per cent of a part of the page. */
  SizeRelH: null as { RelativeFrom: number; Percent: number } | null,
  SizeRelV: null as { RelativeFrom: number; Percent: number } | null,

  Name: null as string | null,
  /** The alternative text: what screen readers say in the drawing's place, and its heading. */
  Description: null as string | null,
  Title: null as string | null,

  /** The picture, by its name in the document or by its address. */
  ImageUrl: null as string | null,
  /** The share of the picture's width and height that is seen. */
  cropWidthCoefficient: 1,
  cropHeightCoefficient: 1,
  /** Whether the picture is being cropped. */
  IsCropping: null as boolean | null,

  ShapeProperties: null as kwe_CShapeProperty | null,
  /** The looks above are those of this kind of drawings alone; null for all. */
  LookOf: null as DrawingKind | null,
  ChartProperties: null as DrawingDetails | null,
}) {
  /** Of the one selected drawing in a text. */
  anchor: AnchorPlace | null = null;

  /** The offset that leaves the drawing where it is. */
  get_Value_X(relativeFrom: number): number {
    return this.anchor?.Calculate_X_Value(relativeFrom) ?? 0;
  }
  get_Value_Y(relativeFrom: number): number {
    return this.anchor?.Calculate_Y_Value(relativeFrom) ?? 0;
  }

  /** The natural size of the whole picture; null where nobody knows it. */
  kwe_getOriginSize(_api?: object | null): kwe_CImageSize | null {
    const size = this.ImageUrl ? getNaturalSize(this.ImageUrl) : null;
    return size && new kwe_CImageSize(size.Width, size.Height);
  }

  /** That of the part that is seen. Photos are larger than anything that stands in a text. */
  kwe_getCropOriginSize(api?: object | null): kwe_CImageSize | null {
    const size = this.kwe_getOriginSize(api);
    if (!size) return null;
    const [width, height] = [size.Width * this.cropWidthCoefficient, size.Height * this.cropHeightCoefficient];
    const scale = this.WrappingStyle === null ? 1 : Math.min(1, longestLength / Math.max(width, height));
    return new kwe_CImageSize(width * scale, height * scale);
  }
}
