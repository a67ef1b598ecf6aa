import { g_fontManager } from '../../common/base/globals.ts';
import type { PageBand, PagePart } from '../../common/graphics/CGraphicsBase.ts';
import { CGraphics } from '../../common/graphics/canvas/CGraphics.ts';
import { darkModeCorrectColor2 } from '../../common/graphics/darkMode.ts';
import { EffectTime } from '../../common/shapes/effects/effectBudget.ts';
import type { ScreenPage } from './PageMap.ts';
import type { PageParts } from './PageParts.ts';

interface Picture {
  readonly canvas: HTMLCanvasElement;
  /** Another one each time it is painted. */
  readonly number: number;
  isStale: boolean;
  /** All that is stale. Without one, it is the whole page. */
  band: PageBand | null;
}

/** Around what has changed, as letters stand out from their lines, in millimetres. */
const bandMargin = 3;
/** The share of a page beyond which it is no dearer to paint all of it. */
const largestBand = 0.6;

/** Browsers refuse larger canvases, and phones have little memory: beyond this many pixels a page is drawn coarser. */
export const mostPixels = 12_000_000;
const fewestPictures = 8;
/** What is painted in passing has no more dots than this for a pixel of the view. */
const coarseRatio = 1;

const white = darkModeCorrectColor2(255, 255, 255);
/** Of pages with nothing on them. */
export const paperColor = (isDark: boolean): string => (isDark ? `rgb(${white.R},${white.G},${white.B})` : '#ffffff');

/** Paints a page, or a part of it, so that it fills the canvas. */
export function paintPage(
  canvas: HTMLCanvasElement,
  size: { readonly Width: number; readonly Height: number },
  draw: (graphics: CGraphics) => void,
  isDark = false,
  part: PagePart | null = null,
): void {
  const { width, height } = canvas;
  const context = canvas.getContext('2d')!;
  const graphics = new CGraphics();
  graphics.init(context, part?.width ?? width, part?.height ?? height, size.Width, size.Height);
  graphics.part = part;
  graphics.m_oCoordTransform.tx = -(part?.x ?? 0);
  graphics.m_oCoordTransform.ty = -(part?.y ?? 0);
  graphics.m_oFontManager = g_fontManager;
  context.setTransform(1, 0, 0, 1, 0, 0);
  context.fillStyle = paperColor(isDark);
  context.fillRect(0, 0, width, height);
  // A renderer is switched once, and for its life.
  if (isDark) graphics._darkMode3();
  graphics.forgetStyles();
  graphics.transform(1, 0, 0, 1, 0, 0);
  draw(graphics);
}

/** The pages as they were painted last. Scrolling shows them without painting anything anew. */
export class PagePictures {
  private readonly pictures = new Map<number, Picture>();
  private most = fewestPictures;
  private mostTogether = 3 * mostPixels;
  private readonly draft = document.createElement('canvas');
  private painted = 0;
  /** The browser has made room for it already. */
  private readyCanvas: HTMLCanvasElement | null = null;
  /** Light text on dark paper. */
  isDark = false;
  /** Null where large pages stay coarser than the screen. */
  parts: PageParts | null = null;

  constructor(private readonly draw: (index: number, graphics: CGraphics) => void) {}

  clear(): void {
    this.parts?.clear();
    for (const index of [...this.pictures.keys()]) this.forget(index);
  }

  paintPart(canvas: HTMLCanvasElement, index: number, page: ScreenPage, part: PagePart): void {
    paintPage(canvas, page, (graphics) => this.draw(index, graphics), this.isDark, part);
  }

  /** What was painted of a page is of no use: people see it anew also while it moves by itself. */
  forget(index: number): void {
    const canvas = this.pictures.get(index)?.canvas;
    // Some browsers count its dots until they clean up, and refuse new canvases meanwhile.
    if (canvas) canvas.width = canvas.height = 0;
    this.pictures.delete(index);
  }

  /** These pages are seen: they need a picture each, and those beside them, too. */
  keep(visible: readonly number[]): void {
    this.most = Math.max(fewestPictures, visible.length + 4);
    this.mostTogether = (visible.length + 2) * mostPixels;
    for (const index of visible) {
      const picture = this.pictures.get(index);
      if (!picture) continue;
      this.pictures.delete(index);
      this.pictures.set(index, picture);
    }
  }

  /** Phones have a few hundred megabytes for all canvases of a page: there, eight large pages are too many. */
  private makeRoom(index: number, width: number, height: number): void {
    // Rounded sizes may be a few dots larger.
    let together = Math.min(mostPixels, width * height);
    for (const [other, { canvas }] of [...this.pictures].reverse()) {
      if (other === index) continue;
      together += Math.min(mostPixels, canvas.width * canvas.height);
      if (together > this.mostTogether) this.forget(other);
    }
  }

  /** Pages from here on have changed; until they are painted anew, their old pictures stand for them. */
  invalidate(first: number, last = Number.POSITIVE_INFINITY, band: PageBand | null = null): void {
    this.parts?.invalidate(first, last);
    for (const [index, picture] of this.pictures) {
      if (index < first || index > last) continue;
      const { isStale, band: known } = picture;
      if (!band) picture.band = null;
      else if (!isStale) picture.band = { top: band.top - bandMargin, bottom: band.bottom + bandMargin };
      else if (known)
        picture.band = {
          top: Math.min(known.top, band.top - bandMargin),
          bottom: Math.max(known.bottom, band.bottom + bandMargin),
        };
      picture.isStale = true;
    }
  }

  /** The picture of a page, if there is one, and whether it shows the page as it is. */
  get(index: number): { canvas: HTMLCanvasElement; number: number; isFresh: boolean } | null {
    const picture = this.pictures.get(index);
    return picture ? { canvas: picture.canvas, number: picture.number, isFresh: !picture.isStale } : null;
  }

  /** Paints a page; a coarse picture stands for it until there is time for a better one. */
  paint(index: number, page: ScreenPage, ratio: number, isCoarse = false): void {
    const wanted = isCoarse ? Math.min(ratio, coarseRatio) : ratio;
    const scale = Math.min(wanted, Math.sqrt(mostPixels / Math.max(1, page.width * page.height)));
    const width = Math.max(1, Math.round(page.width * scale));
    const height = Math.max(1, Math.round(page.height * scale));
    const known = this.pictures.get(index);
    const isSameSize = known?.canvas.width === width && known.canvas.height === height;
    const part = known?.isStale && isSameSize && !isCoarse ? known.band : null;
    const band = part && part.bottom - part.top < page.Height * largestBand ? part : null;
    this.makeRoom(index, width, height);
    const canvas = known?.canvas ?? this.freeCanvas() ?? document.createElement('canvas');
    if (canvas.width !== width) canvas.width = width;
    if (canvas.height !== height) canvas.height = height;
    const time = new EffectTime();
    const draw = (graphics: CGraphics): void => {
      graphics.effectTime = time;
      graphics.band = band;
      this.draw(index, graphics);
    };
    if (band) this.paintBand(canvas, page, band, draw);
    else paintPage(canvas, page, draw, this.isDark);
    // What was seen or painted last stands last.
    this.pictures.delete(index);
    this.pictures.set(index, { canvas, number: ++this.painted, isStale: isCoarse || time.isLate, band: null });
  }

  /** Paints what reaches into a part of a page on another canvas, and takes that part from there. */
  private paintBand(
    canvas: HTMLCanvasElement,
    page: ScreenPage,
    band: PageBand,
    draw: (graphics: CGraphics) => void,
  ): void {
    const { width, height } = canvas;
    const first = Math.max(0, Math.floor((band.top * height) / page.Height));
    const count = Math.min(height, Math.ceil((band.bottom * height) / page.Height)) - first;
    if (count <= 0) return;
    const { draft } = this;
    if (draft.width !== width) draft.width = width;
    if (draft.height !== height) draft.height = height;
    paintPage(draft, page, draw, this.isDark);
    const context = canvas.getContext('2d')!;
    context.setTransform(1, 0, 0, 1, 0, 0);
    context.drawImage(draft, 0, first, width, count, 0, first, width, count);
  }

  /** Paints a page that nobody sees. Its canvas is for the first page that somebody does. */
  rehearse(page: ScreenPage, ratio: number): void {
    this.paint(0, page, ratio);
    this.readyCanvas = this.pictures.get(0)!.canvas;
    this.pictures.delete(0);
  }

  /** Takes the canvas of the page that nobody has seen for longest. */
  private freeCanvas(): HTMLCanvasElement | null {
    const { readyCanvas } = this;
    this.readyCanvas = null;
    if (readyCanvas || this.pictures.size < this.most) return readyCanvas;
    const [index, { canvas }] = this.pictures.entries().next().value!;
    this.pictures.delete(index);
    return canvas;
  }
}
