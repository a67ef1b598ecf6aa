/*
 * Paints pictures into rectangles of the page and makes repeating fills from them. A picture is
 * looked up by its address unless the caller hands one over, then its crop is worked out in
 * percent and it is copied either on whole pixels or under the canvas transform. For a fill, the
 * picture is first mirrored if needed, then kept as the renderer's texture, whose first tile can
 * be placed anew afterwards.
 */
import { MetaTextureMode } from '../../base/codes/printCommands.ts';
import { g_image_loader } from '../../base/globals.ts';
import { methodsOf } from '../../base/methods.ts';
import { createSurface } from '../../fonts/surfaces.ts';
import type { CropRect } from '../types.ts';
import type { CGraphics } from './CGraphics.ts';

type Drawable = CanvasImageSource & { width?: number | SVGAnimatedLength; height?: number | SVGAnimatedLength };

/**
 * An HTML image is measured by its natural size, not by its layout size. A size that is no number
 * counts as 0, and such an image is not painted.
 */
const sizeOf = (image: Drawable): [width: number, height: number] =>
  image instanceof HTMLImageElement
    ? [image.naturalWidth, image.naturalHeight]
    : [Number(image.width) || 0, Number(image.height) || 0];

/** Pictures on a canvas. */
export const canvasImages = methodsOf<CGraphics>()({
  /** The image of an address, once it is loaded. */
  findImage(source: string): Drawable | null {
    return g_image_loader?.findShown(source)?.ready ?? null;
  },

  drawImage(
    source: string,
    x: number,
    y: number,
    w: number,
    h: number,
    alpha?: number,
    crop?: CropRect | null,
    nativeImage?: unknown,
  ): void {
    const image = (nativeImage as Drawable | undefined) ?? this.findImage(source);
    if (image) this.paintImage(image, x, y, w, h, alpha, crop);
  },

  drawImage2(source: string, x: number, y: number, w: number, h: number): void {
    this.drawImage(source, x, y, w, h);
  },

  /** Paints an image into a rectangle; a crop shows only a part of it, or leaves a margin around it. */
  paintImage(image: Drawable, x: number, y: number, w: number, h: number, alpha = 255, crop?: CropRect | null): void {
    const context = this.m_oContext;
    const [imageW, imageH] = sizeOf(image);
    if (imageW === 0 || imageH === 0) return;
    const { l = 0, t = 0, r = 100, b = 100 } = (crop ?? {}) as { l?: number; t?: number; r?: number; b?: number };
    const spanX = r - l;
    const spanY = b - t;
    // Written as a negation so that NaN is turned away along with empty and reversed crops.
    if (!(spanX > 0 && spanY > 0)) return;
    // What is visible of the image, and where that part lies in the rectangle.
    const [fromX, toX] = [Math.max(0, l), Math.min(100, r)];
    const [fromY, toY] = [Math.max(0, t), Math.min(100, b)];
    // With l = -50, r = 150 and w = 100 the span is 200: the whole image lies 25 from the left
    // edge and is 50 wide.
    const left = x + ((fromX - l) / spanX) * w;
    const top = y + ((fromY - t) / spanY) * h;
    const width = ((toX - fromX) / spanX) * w;
    const height = ((toY - fromY) / spanY) * h;
    const source = [
      (fromX / 100) * imageW,
      (fromY / 100) * imageH,
      ((toX - fromX) / 100) * imageW,
      ((toY - fromY) / 100) * imageH,
    ] as const;

    const { globalAlpha } = context;
    if (alpha !== 255) context.globalAlpha = (globalAlpha * alpha) / 255;
    // Both corners are mapped and cut to whole pixels, so pictures that share an edge meet without
    // a gap. A picture thinner than a pixel still gets one.
    if (this.m_bIntegerGrid && this.m_oTransform.IsIdentity2()) {
      const x0 = this.pixelX(left, top);
      const y0 = this.pixelY(left, top);
      const x1 = this.pixelX(left + width, top + height);
      const y1 = this.pixelY(left + width, top + height);
      context.drawImage(image, ...source, x0, y0, x1 - x0 || 1, y1 - y0 || 1);
    } else {
      // The canvas must carry the full transform here, as a turned picture can't be given by two
      // corners. The grid is switched back on afterwards.
      const isOnGrid = this.m_bIntegerGrid;
      if (isOnGrid) this.SetIntegerGrid(false);
      context.drawImage(image, ...source, left, top, width, height);
      if (isOnGrid) this.SetIntegerGrid(true);
    }
    context.globalAlpha = globalAlpha;
  },

  /** Fills with a picture that repeats, mirrored where the mode says so. `put_TextureTile` places its first tile. */
  put_brushTexture(source: string, mode: number): void {
    const image = this.findImage(source);
    const tile = image && mirroredTile(image, mode);
    const pattern = tile && this.m_oContext.createPattern(tile, 'repeat');
    if (!pattern) return;
    const [width, height] = sizeOf(image);
    // The size is that of the single picture, not of the mirrored tile, and it must be stored
    // before put_TextureTile, which divides by it.
    this.texture = { pattern, width, height };
    this.put_TextureTile!(0, 0, width * this.TextureFillTransformScaleX, height * this.TextureFillTransformScaleY);
    this.m_oContext.fillStyle = pattern;
    // The fill style is now a pattern, so the next b_color1 must set its colour even if it is the
    // same as before.
    this.m_bBrushColorInit = false;
  },

  put_TextureTile(x: number, y: number, w: number, h: number): void {
    const { pattern, width, height } = this.texture!;
    pattern.setTransform(new DOMMatrix([w / width, 0, 0, h / height, x, y]));
  },
});

/** A picture with its mirror images beside it, so that repeating the whole mirrors every second tile. */
function mirroredTile(image: Drawable, mode: number): CanvasImageSource | null {
  const flipX = mode === MetaTextureMode.TileFlipX || mode === MetaTextureMode.TileFlipXY;
  const flipY = mode === MetaTextureMode.TileFlipY || mode === MetaTextureMode.TileFlipXY;
  if (!flipX && !flipY) return image;
  const [width, height] = sizeOf(image);
  const surface = createSurface(flipX ? 2 * width : width, flipY ? 2 * height : height);
  if (!surface) return null;
  for (const x of flipX ? [1, -1] : [1]) {
    for (const y of flipY ? [1, -1] : [1]) {
      // A mirrored copy is moved by twice the width: its left edge falls on 2 * width and its
      // right edge on width, which fills the second half.
      surface.context.setTransform(x, 0, 0, y, x < 0 ? 2 * width : 0, y < 0 ? 2 * height : 0);
      surface.context.drawImage(image, 0, 0);
    }
  }
  return surface.canvas;
}
