import { type SurfaceContext, surfacesAge } from './surfaces.ts';

/** Rasters are painted on surfaces of a few sizes. */
const surfaceSizes = [8, 12, 16, 20, 24, 32, 40, 48, 64, 96, 128];
const surfaces = new Map<number, OffscreenCanvasRenderingContext2D | null>();
let age = surfacesAge;

function createContext(width: number, height: number): OffscreenCanvasRenderingContext2D | null {
  if (typeof OffscreenCanvas === 'undefined') return null;
  // It lies in plain memory: a graphics processor takes far longer to give so few pixels back than to be given them.
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
  // Filling a rectangle changes the colour of what is there and leaves its coverage alone.
  if (context) context.globalCompositeOperation = 'source-atop';
  return context;
}

/** An empty surface that a raster fits on. */
function surfaceFor(width: number, height: number): OffscreenCanvasRenderingContext2D | null {
  const size = surfaceSizes.find((side) => side >= width && side >= height);
  if (!size) return createContext(width, height);
  if (age !== surfacesAge) surfaces.clear();
  age = surfacesAge;
  if (!surfaces.has(size)) surfaces.set(size, createContext(size, size));
  return surfaces.get(size)!;
}

const platform = typeof navigator === 'undefined' ? '' : `${navigator.platform} ${navigator.userAgent}`;
const isApple = /Mac|iPhone|iPad|iPod/.test(platform);
const isMozillaLinux = /Linux/.test(platform) && /Firefox/.test(platform);

/**
 * The pixels of a glyph in one colour. Each has a picture of its own: a surface that several glyphs share would be copied by the
 * browser for every one that is put on it after another one was drawn from it, as happens all the time on a first page.
 */
export class CGlyphData {
  R = -1;
  G = -1;
  B = -1;
  private picture: ImageBitmap | null = null;
  private age = surfacesAge;

  /** Takes how much of each pixel the glyph covers, 0 to 255. */
  constructor(
    readonly coverage: Uint8Array,
    private readonly width: number,
    private readonly height: number,
  ) {}

  destroy(): void {
    this.picture?.close();
    this.picture = null;
  }

  /** Makes sure that the pixels have a colour, and that no device has taken them away. */
  checkColor(r: number, g: number, b: number): void {
    if (this.R === r && this.G === g && this.B === b && this.age === surfacesAge) return;
    Object.assign(this, { R: r, G: g, B: b, age: surfacesAge });
    this.destroy();
    const { coverage, width, height } = this;
    const context = surfaceFor(width, height);
    if (!context) return;
    const image = new ImageData(width, height);
    const { data } = image;
    for (let i = 0; i < coverage.length; i++) {
      data[4 * i + 3] = coverage[i]!;
      if (!isApple) continue;
      data[4 * i] = r;
      data[4 * i + 1] = g;
      data[4 * i + 2] = b;
    }
    context.putImageData(image, 0, 0);
    if (!isApple && (r || g || b)) {
      const isWhite = r === 255 && g === 255 && b === 255;
      // Pure white is drawn wrongly there.
      context.fillStyle = `rgb(${r},${g},${isWhite && isMozillaLinux ? 254 : b})`;
      context.fillRect(0, 0, width, height);
    }
    this.picture = context.canvas.transferToImageBitmap();
  }

  /** Copies a part of the raster. */
  copyTo(context: SurfaceContext, sx: number, sy: number, w: number, h: number, x: number, y: number): void {
    if (this.picture) context.drawImage(this.picture, sx, sy, w, h, x, y, w, h);
  }
}

/** The raster of a glyph: its offsets from the pen, y upwards, and its size in pixels. */
export class CGlyphBitmap {
  readonly oGlyphData: CGlyphData;

  constructor(
    readonly nX: number,
    readonly nY: number,
    readonly nWidth: number,
    readonly nHeight: number,
    coverage: Uint8Array,
  ) {
    this.oGlyphData = new CGlyphData(coverage, nWidth, nHeight);
  }

  draw(context: SurfaceContext, x: number, y: number): void {
    this.oGlyphData.copyTo(context, 0, 0, this.nWidth, this.nHeight, x, y);
  }

  /** Copies a part that begins `cx` columns from the left. */
  drawCrop(context: SurfaceContext, x: number, y: number, w: number, h: number, cx: number): void {
    this.oGlyphData.copyTo(context, cx, 0, w, h, x, y);
  }

  /** Copies what lies inside a rectangle. */
  drawCropInRect(
    context: SurfaceContext,
    x: number,
    y: number,
    clip: { l: number; t: number; r: number; b: number },
  ): void {
    const left = Math.max(0, clip.l - x);
    const top = Math.max(0, clip.t - y);
    const width = this.nWidth - left - Math.max(0, x + this.nWidth - clip.r);
    const height = this.nHeight - top - Math.max(0, y + this.nHeight - clip.b);
    if (width > 0 && height > 0) this.oGlyphData.copyTo(context, left, top, width, height, x + left, y + top);
  }
}
