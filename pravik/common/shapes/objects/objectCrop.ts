import { methodsOf } from '../../base/methods.ts';
import { KweFormat } from '../../base/namespaces.ts';
import type { CBlipFill } from '../../format/fills/CBlipFill.ts';
import { CSrcRect } from '../../format/fills/CSrcRect.ts';
import { CUniFill } from '../../format/fills/CUniFill.ts';
import { type CMatrix, global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import { CSlideBoundsChecker } from '../../graphics/CSlideBoundsChecker.ts';
import { ExecuteNoHistory } from '../../history/ExecuteNoHistory.ts';
import { getNaturalSize } from '../../images/getNaturalSize.ts';
import { CreateGeometry } from '../geometry/presets.ts';
import type { CGraphicObjectBase } from './CGraphicObjectBase.ts';
import type { CImageShape } from './CImageShape.ts';

export interface Edges {
  min_x: number;
  min_y: number;
  max_x: number;
  max_y: number;
}

/** The part of a picture that shows through bounds, when the whole lies as the crop object does. */
export function CalculateSrcRect(
  parentCropTransform: CMatrix,
  { min_x, min_y, max_x, max_y }: Edges,
  oInvertTransformCrop: CMatrix,
  cropExtX: number,
  cropExtY: number,
): CSrcRect {
  const [first, second] = [
    [min_x, min_y],
    [max_x, max_y],
  ].map(([x = 0, y = 0]) => {
    const pageX = parentCropTransform.TransformPointX(x, y);
    const pageY = parentCropTransform.TransformPointY(x, y);
    return [
      (100 * oInvertTransformCrop.TransformPointX(pageX, pageY)) / cropExtX,
      (100 * oInvertTransformCrop.TransformPointY(pageX, pageY)) / cropExtY,
    ] as const;
  }) as [readonly [number, number], readonly [number, number]];
  return new CSrcRect(
    Math.min(first[0], second[0]),
    Math.min(first[1], second[1]),
    Math.max(first[0], second[0]),
    Math.max(first[1], second[1]),
  );
}

/** The part of a picture that a frame shows: all of it with room beside it, or as much as covers the frame. */
export function fittedRect(frameW: number, frameH: number, imageW: number, imageH: number, isFill: boolean): CSrcRect {
  const h = (imageH * frameW) / imageW;
  if (isFill ? h >= frameH : h <= frameH) {
    const t = (-100 * (frameH - h)) / 2 / h;
    return new CSrcRect(0, t, 100, 100 - t);
  }
  const w = (imageW * frameH) / imageH;
  const l = (-100 * (frameW - w)) / 2 / w;
  return new CSrcRect(l, 0, 100 - l, 100);
}

/** The part of a picture that a frame shows, whichever rectangle the picture fills. */
function shownPart({ srcRect, stretch }: CBlipFill): CSrcRect {
  const { l = 0, t = 0, r = 100, b = 100 } = srcRect ?? {};
  if (!stretch?.fillRect) return new CSrcRect(l, t, r, b);
  const { l: left = 0, t: top = 0, r: right = 100, b: bottom = 100 } = stretch.fillRect;
  const [kx, ky] = [(r - l) / (right - left), (b - t) / (bottom - top)];
  return new CSrcRect(l - left * kx, t - top * ky, r + (100 - right) * kx, b + (100 - bottom) * ky);
}

/** What rounding may add to a direction. */
const leastStretch = 0.01;

/**
 * Shows as much of a picture as covers a frame, or all of it with room beside it, unless it shows a part already that isn't
 * distorted there.
 */
export function coverFrame(fill: CBlipFill, frameW: number, frameH: number, isFill = true): void {
  const size = getNaturalSize(fill.RasterImageId ?? '');
  if (!size || !(frameW > 0 && frameH > 0)) return;
  const { l = 0, t = 0, r = 100, b = 100 } = fill.srcRect ?? {};
  const stretch = ((r - l) * size.Width * frameH) / ((b - t) * size.Height * frameW);
  if (!(Math.abs(stretch - 1) < leastStretch))
    fill.srcRect = fittedRect(frameW, frameH, size.Width, size.Height, isFill);
}

/** A picture, or a drawing with a picture as its fill, shows a part of it. */
export const objectCrop = methodsOf<CGraphicObjectBase>()({
  /** Takes over a changed picture fill. */
  putBlipFill(fill: CBlipFill): void {
    if ('blipFill' in this) {
      (this as unknown as CImageShape).setBlipFill(fill);
      return;
    }
    const brush = this.brush?.createDuplicate() ?? new CUniFill();
    brush.fill = fill;
    this.brush = brush;
    this.spPr?.setFill(brush);
  },

  /** Prepares the picture for a crop: neither repeated nor stretched, and with a part that it shows. */
  checkSrcRect(): void {
    const fill = this.getBlipFill();
    if (!fill || (fill.srcRect && !fill.tile && !fill.stretch)) return;
    const copy = fill.createDuplicate();
    copy.tile = undefined;
    copy.srcRect = shownPart(fill);
    copy.stretch = undefined;
    this.putBlipFill(copy);
  },

  setSrcRect(part: CSrcRect): void {
    const fill = this.getBlipFill();
    if (!fill || (fill.srcRect ? fill.srcRect.isEqual(part) : part.isFullRect())) return;
    const copy = fill.createDuplicate();
    copy.srcRect = part;
    this.putBlipFill(copy);
  },

  /** The part of the picture that a frame of this size shows: all of it, or as much as covers the frame. */
  fittedPart(frameW: number, frameH: number, isFill: boolean): CSrcRect | null {
    const id = this.getBlipFill()?.RasterImageId;
    const size = id ? getNaturalSize(id) : null;
    return size && frameW > 0 && frameH > 0 ? fittedRect(frameW, frameH, size.Width, size.Height, isFill) : null;
  },

  /** The box of the outline in the frame of the drawing. */
  outlineEdges(): Edges {
    const checker = new CSlideBoundsChecker();
    this.check_bounds(checker);
    return checker.Bounds;
  },

  /** Makes the whole picture appear behind the part that is shown; false where there is no picture. */
  createCropObject(): boolean {
    const fill = this.getBlipFill();
    if (!fill) return false;
    if (this.cropObject) return true;
    const { l = 0, t = 0, r = 100, b = 100 } = shownPart(fill);
    const { min_x, min_y, max_x, max_y } = this.outlineEdges();
    const extX = (100 * (max_x - min_x)) / (r - l);
    const extY = (100 * (max_y - min_y)) / (b - t);
    if (!(extX > 0 && extY > 0 && Number.isFinite(extX + extY))) return false;
    const whole = ExecuteNoHistory(() => this.wholePicture(fill, extX, extY), this, []);
    // The middle of the whole picture, where the turn of the drawing leaves it.
    const x = min_x - (extX * l) / 100 + extX / 2;
    const y = min_y - (extY * t) / 100 + extY / 2;
    whole.posX = this.transform.TransformPointX(x, y) - extX / 2;
    whole.posY = this.transform.TransformPointY(x, y) - extY / 2;
    whole.recalculate();
    this.cropObject = whole;
    return true;
  },

  /** A picture of that size, turned as the drawing is. */
  wholePicture(fill: CBlipFill, extX: number, extY: number): CImageShape {
    const whole = new KweFormat.CImageShape();
    const copy = fill.createDuplicate();
    Object.assign(copy, { srcRect: undefined, stretch: undefined, tile: undefined });
    whole.setBlipFill(copy);
    whole.setTransformParams(0, 0, extX, extY, this.getFullRotate(), this.getFullFlipH(), this.getFullFlipV());
    whole.spPr!.setGeometry(CreateGeometry('rect'));
    return whole;
  },

  clearCropObject(): void {
    this.cropObject = null;
  },

  /** The crop has ended: the part of the picture stays that shows through the frame, wherever the drag has left that. */
  calculateSrcRect(transform?: CMatrix, bounds?: Edges): void {
    const { cropObject } = this;
    if (!cropObject) return;
    const { transform: whole, extX, extY } = cropObject;
    const inverse = global_MatrixTransformer.Invert(whole);
    const part = CalculateSrcRect(transform ?? this.transform, bounds ?? this.outlineEdges(), inverse, extX, extY);
    this.checkSrcRect();
    this.setSrcRect(new CSrcRect(...[part.l, part.t, part.r, part.b].map(asFilesKeep)));
    this.clearCropObject();
  },
});

/** Files count in thousandths of a per cent. */
const asFilesKeep = (value: number | undefined): number => Math.round((value ?? 0) * 1000) / 1000 + 0;
