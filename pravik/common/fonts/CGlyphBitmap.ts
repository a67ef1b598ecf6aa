import { createSurface, type Surface, type SurfaceContext, surfacesAge } from './surfaces.ts';

/** A surface of the glyph atlas, cut into square cells of one size. */
interface AtlasChunk {
  CanvasCtx: SurfaceContext;
  CanvasImage: Surface;
}

interface AtlasLine {
  Height: number;
  Y: number;
}

/** The cell of a glyph in the atlas. */
export interface AtlasCell {
  Chunk: AtlasChunk;
  Line: AtlasLine;
  Index: number;
}

/**
 * Rows and columns of a surface. It is small enough to copy in no time: a surface that has been drawn from is copied by
 * the browser before the next glyph is put on it, and a first page puts and draws a hundred of them in turns.
 */
const cellsAcross = 4;
/** Cells come in a few sizes, so that surfaces fill up. */
const cellSizes = [8, 12, 16, 20, 24, 32, 40, 48, 64, 96, 128];

/** Many small rasters on fewer surfaces: making one for each takes longer than drawing it. */
class GlyphAtlas {
  private readonly free = new Map<number, AtlasCell[]>(cellSizes.map((size) => [size, []]));
  readonly age = surfacesAge;

  /** A cell for a raster; null for one that is too large, which gets a surface of its own. */
  take(width: number, height: number): AtlasCell | null {
    const size = cellSizes.find((cell) => cell >= width && cell >= height);
    if (!size) return null;
    const free = this.free.get(size)!;
    if (free.length === 0) free.push(...newCells(size));
    return free.pop() ?? null;
  }

  give(cell: AtlasCell): void {
    this.free.get(cell.Line.Height)!.push(cell);
  }
}

/** The cells of a new surface, the first one last; none where there are no surfaces. */
function newCells(size: number): AtlasCell[] {
  const surface = createSurface(cellsAcross * size, cellsAcross * size);
  if (!surface) return [];
  colourOnly(surface.context);
  const Chunk = { CanvasCtx: surface.context, CanvasImage: surface.canvas };
  const cells: AtlasCell[] = [];
  for (let row = cellsAcross - 1; row >= 0; row--) {
    const Line = { Height: size, Y: row * size };
    for (let Index = cellsAcross - 1; Index >= 0; Index--) cells.push({ Chunk, Line, Index });
  }
  return cells;
}

let atlas = new GlyphAtlas();

/** From here on, filling a rectangle changes the colour of what is there and leaves its coverage alone. */
function colourOnly(context: SurfaceContext): void {
  context.globalCompositeOperation = 'source-atop';
}

const platform = typeof navigator === 'undefined' ? '' : `${navigator.platform} ${navigator.userAgent}`;
const isApple = /Mac|iPhone|iPad|iPod/.test(platform);
const isMozillaLinux = /Linux/.test(platform) && /Firefox/.test(platform);

/** The pixels of a glyph in one colour. */
export class CGlyphData {
  m_oCanvas: Surface | null = null;
  m_oContext: SurfaceContext | null = null;
  RasterData: AtlasCell | null = null;
  R = -1;
  G = -1;
  B = -1;
  /** A coloured copy for the next drawing only. */
  TempImage: Surface | null = null;
  private readonly age = surfacesAge;

  /** Whether the device has taken the pixels away. */
  get isLost(): boolean {
    return this.age !== surfacesAge;
  }

  /** Takes the pixels, RGBA with the coverage as alpha. */
  init(pixels: Uint8ClampedArray<ArrayBuffer>, width: number, height: number): void {
    if (atlas.age !== surfacesAge) atlas = new GlyphAtlas();
    this.RasterData = atlas.take(width, height);
    if (!this.RasterData) {
      const surface = createSurface(width, height);
      this.m_oCanvas = surface?.canvas ?? null;
      this.m_oContext = surface?.context ?? null;
      if (surface) colourOnly(surface.context);
    }
    const [context, x, y] = this.place();
    context?.putImageData(new ImageData(pixels, width, height), x, y);
    this.R = pixels[0]!;
    this.G = pixels[1]!;
    this.B = pixels[2]!;
  }

  /** Frees the cell for another glyph. */
  destroy(): void {
    if (this.RasterData && this.age === atlas.age) atlas.give(this.RasterData);
    this.RasterData = null;
    this.m_oCanvas = null;
    this.m_oContext = null;
  }

  private place(): [context: SurfaceContext | null, x: number, y: number] {
    const cell = this.RasterData;
    return cell ? [cell.Chunk.CanvasCtx, cell.Line.Height * cell.Index, cell.Line.Y] : [this.m_oContext, 0, 0];
  }

  private isColor(r: number, g: number, b: number): boolean {
    if (this.R === r && this.G === g && this.B === b) return true;
    this.R = r;
    this.G = g;
    this.B = b;
    return false;
  }

  private fill(r: number, g: number, b: number, width: number, height: number): void {
    const [context, x, y] = this.place();
    if (!context) return;
    context.fillStyle = `rgb(${r},${g},${b})`;
    context.fillRect(x, y, width, height);
  }

  checkColorAppleDevices(r: number, g: number, b: number, width: number, height: number): void {
    if (this.isColor(r, g, b)) return;
    const [context, x, y] = this.place();
    const copy = createSurface(width, height);
    if (!context || !copy) return;
    const image = context.getImageData(x, y, width, height);
    for (let i = 0; i < image.data.length; i += 4) {
      image.data[i] = r;
      image.data[i + 1] = g;
      image.data[i + 2] = b;
    }
    copy.context.putImageData(image, 0, 0);
    this.TempImage = copy.canvas;
    // The copy serves one drawing: the next one needs a copy again, unless the pixels themselves have the colour.
    context.putImageData(image, x, y);
  }

  checkColorMozillaLinux(r: number, g: number, b: number, width: number, height: number): void {
    if (this.isColor(r, g, b)) return;
    // Pure white is drawn wrongly there.
    this.fill(r, g, r === 255 && g === 255 && b === 255 ? 254 : b, width, height);
  }

  checkColorNormal(r: number, g: number, b: number, width: number, height: number): void {
    if (!this.isColor(r, g, b)) this.fill(r, g, b, width, height);
  }

  /** Makes sure that the pixels have a colour. */
  checkColor(r: number, g: number, b: number, width: number, height: number): void {
    if (isApple) this.checkColorAppleDevices(r, g, b, width, height);
    else if (isMozillaLinux) this.checkColorMozillaLinux(r, g, b, width, height);
    else this.checkColorNormal(r, g, b, width, height);
  }

  /** The coverage of each pixel, 0 to 255. */
  getCoverage(width: number, height: number): Uint8Array {
    const [context, x, y] = this.place();
    const data = context?.getImageData(x, y, width, height).data;
    return Uint8Array.from({ length: width * height }, (_, index) => data?.[4 * index + 3] ?? 0);
  }

  /** Copies a part of the raster. */
  copyTo(context: SurfaceContext, sx: number, sy: number, w: number, h: number, x: number, y: number): void {
    if (this.TempImage) {
      context.drawImage(this.TempImage, sx, sy, w, h, x, y, w, h);
      this.TempImage = null;
      return;
    }
    const cell = this.RasterData;
    const source = cell ? cell.Chunk.CanvasImage : this.m_oCanvas;
    const [, left, top] = this.place();
    if (source) context.drawImage(source, left + sx, top + sy, w, h, x, y, w, h);
  }
}

/** The raster of a glyph: its offsets from the pen, y upwards, and its size in pixels. */
export class CGlyphBitmap {
  nX = 0;
  nY = 0;
  nWidth = 0;
  nHeight = 0;
  oGlyphData = new CGlyphData();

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
