import { emuPerMM } from '../../base/units.ts';
import { CFontManager } from '../../fonts/CFontManager.ts';
import { surfacesAge } from '../../fonts/surfaces.ts';
import type { CUniColor } from '../../format/colors/CUniColor.ts';
import type { RGBA } from '../../format/colors/FormatRGBAColor.ts';
import type { CEffectLst } from '../../format/effects/CEffectLst.ts';
import type { CReflection } from '../../format/effects/effects.ts';
import type { CLn } from '../../format/lines/CLn.ts';
import type { CGraphicsBase } from '../../graphics/CGraphicsBase.ts';
import { CMatrix, global_MatrixTransformer } from '../../graphics/CMatrix.ts';
import { CGraphics } from '../../graphics/canvas/CGraphics.ts';
import { type PackedPixels, type PixelPicture, packPixels } from '../../graphics/print/PackedPixels.ts';
import { blurChannel } from './boxBlur.ts';
import { forgetPixels, type KeptPixels, keepPixels, pixelsFor } from './effectBudget.ts';
import { type LitFrame, thrownShadow, thrownTransform } from './thrownTransform.ts';

const hundredPercent = 100_000;
const degree = Math.PI / 180 / 60_000;
const mm = (length: number | undefined): number => (length ?? 0) / emuPerMM;
/** Millimetres. Farther than this a blur only takes memory: nothing of it is seen. */
const furthestBlur = 150;
const blurOf = (length: number | undefined): number => Math.min(mm(length), furthestBlur);

/** Sharp pictures have this many pixels to a millimetre; blurred ones need only some for each step of the blur. */
const finest = 8;
const coarsest = 3;
const pixelsPerBlur = 4;
/** Millimetres from which on a pixel for each is enough. */
const wideBlur = 20;

let fonts: CFontManager | null = null;

export type Paint = (graphics: CGraphicsBase) => void;

/** What has effects: a drawing, or letters. */
export interface LitSource extends LitFrame {
  readonly pen?: CLn | null;
  getGeometryBounds(transform: CMatrix): { l: number; t: number; r: number; b: number };
  getColorContext(): Parameters<CUniColor['Calculate']>;
}

/** The parts of a drawing that effects tell apart. */
export interface DrawingParts {
  /** Fill and line, or the picture. */
  readonly body: Paint;
  readonly text?: Paint;
}

/** Its pixels are read at once: they need not go to the graphics card and back. */
const readableContext = (width: number, height: number): CanvasRenderingContext2D | null =>
  Object.assign(document.createElement('canvas'), { width, height }).getContext('2d', { willReadFrequently: true });

/** The surface on which drawings are painted for their silhouettes: the browser takes longer to make one than to empty it. */
let spare: CanvasRenderingContext2D | null = null;
let spareAge = surfacesAge;
/** It grows with what is painted on it, up to so many pixels. */
const mostSparePixels = 4_000_000;

/** A surface of at least this size, which may still show what was painted last. */
function takeSurface(width: number, height: number): CanvasRenderingContext2D | null {
  const known = spareAge === surfacesAge ? spare : null;
  // Whoever is painted on it may hold others with silhouettes of their own.
  spare = null;
  if (!known) return readableContext(width, height);
  const { canvas } = known;
  if (canvas.width >= width && canvas.height >= height) return known;
  const [broader, higher] = [Math.max(width, canvas.width), Math.max(height, canvas.height)];
  return broader * higher > mostSparePixels ? readableContext(width, height) : readableContext(broader, higher);
}

function giveSurface(context: CanvasRenderingContext2D): void {
  spare = context;
  spareAge = surfacesAge;
}

/** A picture in the frame of a drawing. */
class FramePicture implements PixelPicture {
  /** Where it is once a screen has shown it: a PDF takes the pixels as they are. */
  private canvas: HTMLCanvasElement | null = null;
  readonly pixels: number;
  private data: ImageData | null;

  constructor(
    data: ImageData,
    /** That of all pixels, where they differ in their alphas alone. */
    private readonly color: number | null,
    private readonly x: number,
    private readonly y: number,
    private readonly w: number,
    private readonly h: number,
  ) {
    this.data = data;
    this.pixels = data.width * data.height;
  }

  /** Gives its memory back at once. */
  free(): void {
    this.data = null;
    if (this.canvas) this.canvas.width = 0;
    this.canvas = null;
  }

  pack(isPlain: boolean): PackedPixels {
    const { canvas } = this;
    const data = this.data ?? canvas!.getContext('2d')!.getImageData(0, 0, canvas!.width, canvas!.height);
    return packPixels(data, this.color, isPlain);
  }

  /** Null where the browser has no room for it. */
  private onCanvas(): HTMLCanvasElement | null {
    if (this.canvas || !this.data) return this.canvas;
    const context = readableContext(this.data.width, this.data.height);
    if (!context) return null;
    context.putImageData(this.data, 0, 0);
    this.data = null;
    this.canvas = context.canvas;
    return this.canvas;
  }

  draw(graphics: CGraphicsBase, transform: CMatrix): void {
    const { x, y, w, h } = this;
    const picture = graphics.isPdf() ? (this.data ?? this.canvas) : this.onCanvas();
    // What was painted since may have taken its memory.
    if (!picture) return;
    graphics.SaveGrState();
    graphics.SetIntegerGrid(false);
    graphics.transform3(transform);
    if (graphics.isPdf()) graphics.drawPixels(this, x, y, w, h);
    else graphics.drawImage('', x, y, w, h, undefined, undefined, picture);
    graphics.RestoreGrState();
  }
}

/** A drawing painted on a surface of its own, in its frame with some room around it. */
class Silhouette {
  private constructor(
    readonly data: ImageData,
    private readonly scale: number,
    private readonly room: { x: number; y: number; w: number; h: number },
    /** A page with nothing else on it would show it no finer. */
    readonly isFinest: boolean,
  ) {}

  /** Null where the page has no pixels left for it. */
  static of(page: CGraphicsBase, source: LitSource, paint: Paint, margin: number, blur: number): Silhouette | null {
    const mostPixels = pixelsFor(page.effectPixels);
    if (typeof document === 'undefined' || mostPixels === 0) return null;
    const bounds = source.getGeometryBounds(new CMatrix());
    const around = margin + (source.pen?.isVisible() ? source.pen.getWidthMM() : 0) + 0.5;
    const [x, y] = [Math.min(bounds.l, 0) - around, Math.min(bounds.t, 0) - around];
    const [w, h] = [Math.max(bounds.r, source.extX) + around - x, Math.max(bounds.b, source.extY) + around - y];
    const least = blur > wideBlur ? 1 : coarsest;
    const needed = blur > 0 ? Math.min(finest, Math.max(least, pixelsPerBlur / blur)) : finest;
    const scale = Math.min(needed, Math.sqrt(mostPixels / (w * h)));
    const isFinest = scale >= Math.min(needed, Math.sqrt(pixelsFor(0) / (w * h)));
    const [width, height] = [Math.ceil(w * scale), Math.ceil(h * scale)];
    if (!(width > 0 && height > 0 && Number.isFinite(w * h))) return null;
    const context = takeSurface(width, height);
    if (!context) return null;
    const graphics = new CGraphics();
    graphics.init(context, width, height, width / scale, height / scale);
    // Nobody looks beyond that.
    context.clearRect(0, 0, width, height);
    // The page that is being painted keeps the fonts that it has set up.
    fonts ??= new CFontManager();
    graphics.m_oFontManager = fonts;
    graphics.CheckUseFonts2 = () => {};
    // All is painted for the page: from there it goes back into the frame.
    const base = global_MatrixTransformer.Invert(source.transform);
    global_MatrixTransformer.TranslateAppend(base, -x, -y);
    graphics.m_oBaseTransform = base;
    // What has effects may hold more of them.
    graphics.effectPixels = page.effectPixels + width * height;
    graphics.effectTime = page.effectTime;
    paint(graphics);
    page.effectPixels = graphics.effectPixels;
    try {
      const data = context.getImageData(0, 0, width, height);
      giveSurface(context);
      return new Silhouette(data, scale, { x, y, w: width / scale, h: height / scale }, isFinest);
    } catch {
      // The pixels of a picture from another origin are not given out: its drawing has no such effects.
      return null;
    }
  }

  /** How much of each pixel is covered, from 0 to 1. */
  alpha(): Float32Array {
    const { data } = this.data;
    const values = new Float32Array(data.length / 4);
    for (let i = 0; i < values.length; i++) values[i] = data[4 * i + 3]! / 255;
    return values;
  }

  blur(values: Float32Array, radius: number): Float32Array {
    return blurChannel(values, this.data.width, this.data.height, radius * this.scale);
  }

  /** The values moved by a distance in millimetres. */
  move(values: Float32Array, dx: number, dy: number): Float32Array {
    const { width, height } = this.data;
    const [left, top] = [Math.round(dx * this.scale), Math.round(dy * this.scale)];
    const moved = new Float32Array(values.length);
    for (let y = Math.max(0, top); y < Math.min(height, height + top); y++)
      for (let x = Math.max(0, left); x < Math.min(width, width + left); x++)
        moved[y * width + x] = values[(y - top) * width + x - left]!;
    return moved;
  }

  /** The height of a row of pixels in the frame, in millimetres. */
  heightOf(row: number): number {
    return this.room.y + row / this.scale;
  }

  /** The picture whose cover is given; all of one colour when there is one. */
  toPicture(alpha: Float32Array, color?: CUniColor): FramePicture {
    const { data } = this.data;
    const { R = 0, G = 0, B = 0, A = 255 } = color?.RGBA ?? {};
    for (let i = 0; i < alpha.length; i++) {
      if (color) {
        data[4 * i] = R;
        data[4 * i + 1] = G;
        data[4 * i + 2] = B;
      }
      data[4 * i + 3] = Math.round(A * Math.min(1, Math.max(0, alpha[i]!)));
    }
    const { x, y, w, h } = this.room;
    return new FramePicture(this.data, color ? (R << 16) | (G << 8) | B : null, x, y, w, h);
  }
}

/** The colours of the effects, as they are where the drawing stands now. */
export function colorsOf(source: LitSource, effects: CEffectLst): RGBA[] {
  return [thrownShadow(effects), effects.glow, effects.innerShdw].flatMap((effect) => {
    effect?.color?.Calculate(...source.getColorContext());
    return effect?.color?.RGBA ?? [];
  });
}

/** Where a reflection shows how much: it fades from one height to another. */
function fade({ stA, endA, stPos, endPos }: CReflection, height: number): (fromFoot: number) => number {
  const part = (value: number | undefined, otherwise: number): number => (value ?? otherwise) / hundredPercent;
  const [from, to] = [part(stA, hundredPercent), part(endA, 0)];
  const [start, end] = [part(stPos, 0) * height, part(endPos, hundredPercent) * height];
  return (fromFoot) => {
    if (fromFoot >= end) return fromFoot > end ? 0 : to;
    return from + (to - from) * Math.max(0, (fromFoot - start) / (end - start));
  };
}

/** What the effects of a drawing add to it, as pictures that are kept until the drawing changes. */
export class EffectPictures implements KeptPixels {
  readonly shadow: FramePicture | null = null;
  readonly glow: FramePicture | null = null;
  readonly innerShadow: FramePicture | null = null;
  readonly reflection: FramePicture | null = null;
  /** The drawing itself with soft edges. */
  readonly softened: FramePicture | null = null;
  readonly pixels: number;
  private readonly age = surfacesAge;
  private isTakenBack = false;
  /** Its pixels are gone: it has to be made anew. */
  get isFreed(): boolean {
    return this.isTakenBack || this.age !== surfacesAge;
  }
  /** They are as fine as they can be: other drawings that look the same may show them, too. */
  isFinest = true;
  /** How many drawings show them. */
  owners = 1;
  onFreed: (() => void) | null = null;

  constructor(
    /** On which the drawing is about to be painted. */
    page: CGraphicsBase,
    source: LitSource,
    private readonly effects: CEffectLst,
    { body, text }: DrawingParts,
    /** What throws shadows: without a fill the letters do too. */
    outline: Paint,
  ) {
    const { glow, innerShdw, softEdge, reflection } = effects;
    const silhouette = (paint: Paint, margin: number, blurred: number): Silhouette | null => {
      const shape = Silhouette.of(page, source, paint, margin, blurred);
      this.isFinest &&= shape?.isFinest === true;
      return shape;
    };
    const shadow = thrownShadow(effects);
    colorsOf(source, effects);
    if (shadow?.color) {
      const blur = blurOf(shadow.blurRad);
      const shape = silhouette(outline, blur, blur);
      this.shadow = shape?.toPicture(shape.blur(shape.alpha(), blur), shadow.color) ?? null;
    }
    if (glow?.color && glow.rad) {
      const radius = blurOf(glow.rad);
      const shape = silhouette(outline, radius, radius);
      if (shape) {
        const near = shape.blur(shape.alpha(), radius);
        // The edge itself glows in full.
        for (let i = 0; i < near.length; i++) near[i]! *= 2;
        this.glow = shape.toPicture(near, glow.color);
      }
    }
    if (innerShdw?.color) {
      const blur = blurOf(innerShdw.blurRad);
      const distance = mm(innerShdw.dist);
      const angle = (innerShdw.dir ?? 0) * degree;
      const shape = silhouette(body, blur, blur);
      if (shape) {
        const own = shape.alpha();
        const light = shape.blur(shape.move(own, distance * Math.cos(angle), distance * Math.sin(angle)), blur);
        for (let i = 0; i < own.length; i++) own[i]! *= 1 - light[i]!;
        this.innerShadow = shape.toPicture(own, innerShdw.color);
      }
    }
    if (softEdge?.rad) {
      const radius = blurOf(softEdge.rad);
      const shape = silhouette(body, 0, 0);
      if (shape) {
        const own = shape.alpha();
        const inner = shape.blur(own, radius);
        for (let i = 0; i < own.length; i++) own[i]! *= Math.max(0, 2 * inner[i]! - 1);
        this.softened = shape.toPicture(own);
      }
    }
    if (reflection) {
      const all: Paint = (graphics) => {
        body(graphics);
        text?.(graphics);
      };
      const blur = blurOf(reflection.blurRad);
      const shape = silhouette(all, blur, blur);
      if (shape) {
        const own = shape.blur(shape.alpha(), blur);
        const { width, height } = shape.data;
        const shown = fade(reflection, source.extY);
        for (let row = 0; row < height; row++) {
          const part = shown(source.extY - shape.heightOf(row));
          for (let i = row * width; i < (row + 1) * width; i++) own[i]! *= part;
        }
        this.reflection = shape.toPicture(own);
      }
    }
    this.pixels = this.pictures.reduce((sum, picture) => sum + picture.pixels, 0);
    // It shows others, and the time was up for theirs.
    this.isTakenBack = page.effectTime?.isLate === true;
    keepPixels(this);
  }

  private get pictures(): FramePicture[] {
    const { shadow, glow, innerShadow, reflection, softened } = this;
    return [shadow, glow, innerShadow, reflection, softened].filter((picture) => picture !== null);
  }

  free(): void {
    this.isTakenBack = true;
    this.onFreed?.();
    for (const picture of this.pictures) picture.free();
  }

  /** Paints the drawing between what lies behind it and what lies over it. */
  draw(graphics: CGraphicsBase, source: LitSource, { body, text }: DrawingParts): void {
    const { transform } = source;
    const { reflection } = this.effects;
    const shadow = thrownShadow(this.effects);
    if (reflection) this.reflection?.draw(graphics, thrownTransform(reflection, source));
    if (shadow) this.shadow?.draw(graphics, thrownTransform(shadow, source));
    this.glow?.draw(graphics, transform);
    if (this.softened) this.softened.draw(graphics, transform);
    else body(graphics);
    this.innerShadow?.draw(graphics, transform);
    text?.(graphics);
  }
}

/** The pictures of something with effects, and all that its look hung on when they were made. */
export interface Lighting {
  readonly look: readonly unknown[];
  readonly pictures: EffectPictures;
}

/** Pictures by the look of what they were made for: that of the same shape on another slide is the same. */
const shared = new Map<string, EffectPictures>();

/** A drawing shows its pictures no more. */
export function leaveLighting({ pictures }: Lighting): void {
  pictures.owners--;
  if (pictures.owners <= 0) forgetPixels(pictures);
}

/** The known pictures while the look is the same, else new ones; null where this painting has no time left for them. */
export function lightingFor(
  page: CGraphicsBase,
  known: Lighting | null | undefined,
  look: readonly unknown[],
  make: () => EffectPictures,
  /** Says all that the pictures hang on; drawings that say the same share theirs. */
  describe?: () => string,
): Lighting | null {
  const isSame = known?.look.length === look.length && look.every((part, index) => part === known.look[index]);
  if (isSame && !known.pictures.isFreed) {
    page.effectPixels += known.pictures.pixels;
    return known;
  }
  if (known) leaveLighting(known);
  const description = describe?.();
  const others = description === undefined ? undefined : shared.get(description);
  if (others && !others.isFreed) {
    others.owners++;
    page.effectPixels += others.pixels;
    return { look, pictures: others };
  }
  const pictures = page.effectTime ? page.effectTime.take(make) : make();
  if (!pictures) return null;
  if (description !== undefined && pictures.isFinest && !pictures.isFreed) {
    shared.set(description, pictures);
    pictures.onFreed = () => {
      if (shared.get(description) === pictures) shared.delete(description);
    };
  }
  return { look, pictures };
}
