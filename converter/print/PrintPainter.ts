/*
 * Carries out the commands of a print stream as drawing operations on PDF pages. Most commands set
 * the pen, brush, font or path; the drawing ones combine these into paints and glyphs for the
 * current content. A page opens with ctPageStart, ctPageWidth and ctPageHeight, in that order, and
 * is written by the next ctPageStart or by endPage, so the last one needs endPage from outside.
 * Links, fields and headings are collected over all pages, and writeLinks, widgets and outline
 * turn them into PDF terms afterwards. Places in the stream are in millimetres, with y growing
 * downwards.
 */
import { c_oKweLineCap, LineJoinType } from '#pravik/common/base/codes/drawing.ts';
import {
  MetaBrushType,
  MetaTextureMode,
  type PrintDocumentInfo,
  type PrintField,
  type PrintGradientStop,
  type PrintHeading,
} from '#pravik/common/base/codes/printCommands.ts';
import { type PrintHandlers, PrintStreamError } from '#pravik/common/graphics/print/commandStream.ts';
import type { PackedPixels } from '#pravik/common/graphics/print/PackedPixels.ts';
import { softHyphen } from '#pravik/common/text/lineBreaks.ts';
import { fontFor, layText } from '../drawing/layText.ts';
import { matrixOf } from '../drawing/matrix.ts';
import { Path } from '../drawing/Path.ts';
import {
  type Clip,
  type GradientPaint,
  type HatchPaint,
  LineCap,
  LineJoin,
  type Paint,
  type Pen,
  type Picture,
  type SolidPaint,
} from '../drawing/Surface.ts';
import type { FoundFont } from '../fonts/FontLibrary.ts';
import type { Widget } from '../pdf/fields.ts';
import { addPainted } from '../pdf/images.ts';
import { PdfContent } from '../pdf/PdfContent.ts';
import type { PdfDocument } from '../pdf/PdfDocument.ts';
import { pdfText, type Reference } from '../pdf/PdfFile.ts';
import type { PartOfPicture } from '../pictures/cropPicture.ts';
import type { PictureStore } from '../pictures/PictureStore.ts';

/**
 * A point is 1/72 of an inch and an inch is 25.4 mm, so this is about 2.835: a page 210 mm wide
 * becomes 595.28 points.
 */
export const pointsPerMm = 72 / 25.4;
/** The side of a hatch's pixel: that of a screen of 96 pixels per inch. */
const hatchPixel = 25.4 / 96;
/** More than any page takes. */
const mostPixels = 1 << 27;

/** A place in the document: page from 0, millimetres. */
interface Destination {
  page: number;
  x: number;
  y: number;
}

/** A rectangle that can be clicked, in the page's points. */
interface Link {
  /**
   * Reserved when the link is met, so that the page can list it; writeLinks writes the object
   * behind it later.
   */
  reference: Reference;
  box: string;
  target: string | Destination;
  tooltip: string;
}

/** A field, with a drawing that shows what it holds; a box has another one for when it is pressed. */
interface DrawnField {
  readonly field: PrintField;
  readonly reference: Reference;
  readonly box: string;
  readonly content: PdfContent;
  readonly otherContent: PdfContent | undefined;
}

const joins: Record<number, number> = {
  [LineJoinType.Empty]: LineJoin.Miter,
  [LineJoinType.Miter]: LineJoin.Miter,
  [LineJoinType.Round]: LineJoin.Round,
  [LineJoinType.Bevel]: LineJoin.Bevel,
};
const caps: Record<number, number> = {
  [c_oKweLineCap.flat]: LineCap.Flat,
  [c_oKweLineCap.rnd]: LineCap.Round,
  [c_oKweLineCap.sq]: LineCap.Square,
};

/** Colours travel with red in the lowest byte and are drawn with red in the highest. */
const turned = (color: number): number => ((color & 255) << 16) | (color & 0xff00) | ((color >> 16) & 255);

/**
 * Matches at the start of an address, after blanks and in either case. ctHyperlink makes no link
 * for these; other addresses, relative ones included, get one.
 */
const unsafeScheme = /^\s*(javascript|vbscript|data):/i;

/**
 * A new object for each call, because colours and alphas are changed in place: the pen and the two
 * brush colours must not share one.
 */
const solid = (): SolidPaint => ({ kind: 'solid', color: 0, alpha: 1 });

type PathReceiver = 'path' | 'clip';

/** What a page's commands have set; each page starts anew. */
class PageState {
  /**
   * Until the stream sets a size, lines are one hatch pixel wide, about 0.26 mm.
   */
  readonly pen: Pen & { paint: SolidPaint } = { paint: solid(), width: hatchPixel };
  penAlpha = 1;
  brushType: number = MetaBrushType.Solid;
  readonly first = solid();
  readonly second = solid();
  /**
   * Kept apart from first.alpha, which brush overwrites with the product of this and the global
   * alpha.
   */
  firstAlpha = 1;
  texture: Picture | undefined;
  textureMode: number = MetaTextureMode.Stretch;
  bounds: readonly [number, number, number, number] | null = null;
  tile: readonly [number, number, number, number] | null = null;
  gradient: GradientPaint | null = null;
  hatch: Uint8Array | null = null;
  /**
   * This and textAlpha are stored as they arrive; the alphas of pen, brush and images are divided
   * by 255 first.
   */
  globalAlpha = 1;
  textAlpha = 1;
  imageAlpha = 1;
  fontName = '';
  /**
   * In points; it is divided by pointsPerMm where text is drawn.
   */
  fontSize = 10;
  fontStyle = 0;
  fontStretch = { width: 1, height: 1 };
  letterSpacing = 0;
  /**
   * A null entry is a saved state without a clip, which ctClipRestore has to tell from an empty
   * stack.
   */
  savedClips: (Clip | null)[] = [];
}

/** The converter was given no fonts, and the pages have text. */
export class NoFontError extends Error {}

/** Draws the pages of a print stream into a PDF. */
export class PrintPainter implements PrintHandlers {
  pageCount = 0;
  info: PrintDocumentInfo = {};
  private headings: readonly PrintHeading[] = [];
  /**
   * In points, by page number, with the open page included. A link needs the height of its target
   * page to turn y round.
   */
  private readonly heights: number[] = [];
  private readonly links: Link[] = [];
  private readonly fields: DrawnField[] = [];
  /**
   * Numbered in order of arrival over the whole document, so a later page can draw one that came
   * earlier.
   */
  private readonly pixels: Picture[] = [];
  /** What is seen of the next picture, where it is cropped. */
  private seenPart: PartOfPicture | null = null;
  /** Links and fields. */
  private pageLinks: Reference[] = [];
  /** The field that is being drawn, and the page behind it. */
  private inField: { field: DrawnField; page: PdfContent } | undefined;

  /**
   * While a field is being drawn this is the content of the field, and inField holds the real
   * page.
   */
  private page: PdfContent | undefined;
  private width = 0;
  private state = new PageState();
  private readonly path = new Path();
  private receiver: PathReceiver = 'path';
  private readonly clipPath = new Path();

  private font: FoundFont | undefined;
  /** The font is the one that the stream names: glyph numbers mean something in it. */
  private isFontExact = false;
  /**
   * Says whether the font found last still fits. A new name, a new style or a new page clears it.
   */
  private isFontKnown = false;

  constructor(
    private readonly document: PdfDocument,
    private readonly pictures: Pick<PictureStore, 'get' | 'getPart'>,
  ) {}

  private get content(): PdfContent {
    // Reached before the first page and also between ctPageStart and ctPageHeight, as the content
    // is made only when the height is known.
    if (!this.page) throw new PrintStreamError('something is drawn outside of every page');
    return this.page;
  }

  // Document and pages

  ctPageStart(): void {
    this.endPage();
    // Makes ctPageHeight refuse a page that brings no width, instead of giving it the one before.
    this.width = 0;
  }

  ctPageWidth(width: number): void {
    this.width = width;
  }

  ctPageHeight(height: number): void {
    const [w, h] = [this.width * pointsPerMm, height * pointsPerMm];
    // Written as a negation so that NaN is refused too: every comparison with it is false.
    if (!(w > 0 && h > 0 && w < 1e6 && h < 1e6)) throw new PrintStreamError(`a page of ${this.width} by ${height} mm`);
    // Scales millimetres to points and turns y round, since PDF counts from the bottom. On a page
    // of 297 mm, 841.89 points high, the place 10, 20 lands at 28.35, 785.20.
    this.page = new PdfContent(this.document, matrixOf(pointsPerMm, 0, 0, -pointsPerMm, 0, h), w, h);
    this.heights.push(h);
    this.state = new PageState();
    this.path.clear();
    // The new state has an empty font name, so the font found for the last page no longer applies.
    this.isFontKnown = false;
  }

  /** Writes the page that is open. */
  endPage(): void {
    if (!this.page) return;
    this.document.addPage(this.pageCount, this.page, this.pageLinks);
    this.pageCount++;
    this.page = undefined;
    // A new list, so that the one handed to addPage is not touched by the links of the next page.
    this.pageLinks = [];
  }

  ctDocInfo(info: PrintDocumentInfo): void {
    this.info = info;
  }

  ctHeadings(headings: readonly PrintHeading[]): void {
    this.headings = headings;
  }

  /** A place as PDF names it; nothing for one on a page that there is not. */
  private place({ page, x, y }: Destination): { page: Reference; x: number; y: number } | undefined {
    const height = this.heights[page];
    if (height === undefined) return undefined;
    // The height is that of the target page, which can differ from the page on which the link
    // stands.
    return { page: this.document.pageReference(page), x: x * pointsPerMm, y: height - y * pointsPerMm };
  }

  get outline() {
    // Headings on a page that does not exist are dropped. Levels are held between 0 and 20, so 25
    // becomes 20 and -1 becomes 0.
    return this.headings.flatMap((heading) => {
      const place = this.place(heading);
      const level = Math.min(20, Math.max(0, heading.lvl));
      return place ? [{ ...place, level, title: heading.desc }] : [];
    });
  }

  /** Writes the links, once all pages that they can lead to are known. */
  writeLinks(): void {
    for (const { reference, box, target, tooltip } of this.links) {
      let action = '';
      if (typeof target === 'string') action = `/A<</S/URI/URI${uriText(target)}>>`;
      else {
        const place = this.place(target);
        // Without a place the annotation is still written, only with no destination, because its
        // reference already stands in the list of a page.
        if (place) action = `/Dest[${place.page}/XYZ ${place.x.toFixed(2)} ${place.y.toFixed(2)} null]`;
      }
      const contents = tooltip ? `/Contents${pdfText(tooltip)}` : '';
      this.document.file.object(
        `<</Type/Annot/Subtype/Link/Rect[${box}]/Border[0 0 0]/F 4${action}${contents}>>`,
        reference,
      );
    }
  }

  /** A rectangle as the page's points name it; nothing where it has no place. */
  private boxOf(x: number, y: number, w: number, h: number): string | undefined {
    const { transform, height } = this.content;
    // All four corners are needed, as a rotation can put any of them outermost. The minima and
    // maxima below also put a negative width or height right.
    const corners = [x, x + w].flatMap((cx) => [y, y + h].map((cy) => [cx, cy] as const));
    const xs = corners.map(([cx, cy]) => transform.TransformPointX(cx, cy) * pointsPerMm);
    const ys = corners.map(([cx, cy]) => height - transform.TransformPointY(cx, cy) * pointsPerMm);
    const box = [Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys)];
    return box.every(Number.isFinite) ? box.map((value) => value.toFixed(2)).join(' ') : undefined;
  }

  private addLink(x: number, y: number, w: number, h: number, target: string | Destination, tooltip: string): void {
    const box = this.boxOf(x, y, w, h);
    // Leaving before the reservation means that no reference is given out for which no object
    // would follow.
    if (!box) return;
    const reference = this.document.file.reserve();
    this.pageLinks.push(reference);
    this.links.push({ reference, box, target, tooltip });
  }

  ctHyperlink(x: number, y: number, w: number, h: number, url: string, tooltip: string): void {
    if (url && !unsafeScheme.test(url)) this.addLink(x, y, w, h, url, tooltip);
  }

  ctPageLink(x: number, y: number, w: number, h: number, page: number, toX: number, toY: number): void {
    // The target may be a page that is still to come, so its number is stored and looked up by
    // writeLinks.
    this.addLink(x, y, w, h, { page, x: toX, y: toY }, '');
  }

  ctField(field: PrintField, x: number, y: number, w: number, h: number): void {
    const { width, height } = this.content;
    // A field is drawn on content with the size and the matrix of the whole page, so its commands
    // keep their places; widgets cuts the box out.
    const draw = (): PdfContent =>
      new PdfContent(this.document, matrixOf(pointsPerMm, 0, 0, -pointsPerMm, 0, height), width, height);
    const reference = this.document.file.reserve();
    this.pageLinks.push(reference);
    // A field without a usable box still gets an entry, since ctFieldContent finds fields by their
    // position in the list.
    const box = this.boxOf(x, y, w, h) ?? '0 0 0 0';
    const otherContent = field.otherSign === undefined ? undefined : draw();
    this.fields.push({ field, reference, box, content: draw(), otherContent });
  }

  ctFieldContent(number: number): void {
    const field = this.fields[number];
    // Fields cannot be nested: a second start before ctFieldContentEnd fails just as an unknown
    // number does.
    if (!field || this.inField) throw new PrintStreamError('something is drawn into no field');
    this.inField = { field, page: this.content };
    // From here on the ordinary drawing commands reach the field through content and need not know
    // of it.
    this.page = field.content;
    this.page.transform = this.inField.page.transform;
  }

  ctFieldContentEnd(): void {
    if (!this.inField) return;
    const { page } = this.inField;
    // The transform carries over both ways, so one that was set inside the field is still in force
    // on the page.
    page.transform = this.content.transform;
    this.page = page;
    this.inField = undefined;
  }

  /** The fields of all pages, as they are drawn. */
  get widgets(): Widget[] {
    return this.fields.map(({ field, reference, box, content, otherContent }) => ({
      ...{ field, reference, box },
      look: this.document.cutOut(content, box),
      otherLook: otherContent && this.document.cutOut(otherContent, box),
    }));
  }

  /** Brackets say what belongs together; a picture of the page does not show it. */
  ctBeginCommand(_type: number): void {}
  ctEndCommand(_type: number): void {}

  ctDescription(words: string): void {
    this.content.startDescription(words);
  }

  ctDescriptionEnd(): void {
    this.content.endDescription();
  }

  // Pen

  ctPenColor(color: number): void {
    this.state.pen.paint.color = turned(color);
  }

  ctPenAlpha(alpha: number): void {
    this.state.penAlpha = alpha / 255;
  }

  ctPenSize(size: number): void {
    // Negative sizes become 0. So does NaN, which Math.max passes on and the second step replaces.
    this.state.pen.width = Math.max(0, size) || 0;
  }

  ctPenDashStyle(dash: readonly number[] | null): void {
    this.state.pen.dash = dash;
  }

  ctPenLineJoin(join: number): void {
    this.state.pen.join = joins[join] ?? LineJoin.Miter;
  }

  ctPenLineCap(cap: number): void {
    this.state.pen.cap = caps[cap] ?? LineCap.Flat;
  }

  // Brush

  ctBrushType(type: number): void {
    this.state.brushType = type;
  }

  ctBrushColor1(color: number): void {
    this.state.first.color = turned(color);
  }

  ctBrushAlpha1(alpha: number): void {
    this.state.firstAlpha = alpha / 255;
  }

  ctBrushColor2(color: number): void {
    this.state.second.color = turned(color);
  }

  ctBrushAlpha2(alpha: number): void {
    // Can go straight into the paint, unlike that of the first colour, because brush multiplies a
    // copy of this one.
    this.state.second.alpha = alpha / 255;
  }

  ctBrushTexturePath(path: string): void {
    this.state.texture = this.pictures.get(path);
    // A tile belongs to the picture that it was given for, so ctBrushTile has to come after this
    // command.
    this.state.tile = null;
  }

  ctBrushTextureMode(mode: number): void {
    this.state.textureMode = mode;
  }

  ctBrushBounds(x: number, y: number, w: number, h: number): void {
    this.state.bounds = [x, y, w, h];
  }

  ctBrushBoundsEnd(): void {
    this.state.bounds = null;
  }

  ctBrushTile(x: number, y: number, w: number, h: number): void {
    this.state.tile = [x, y, w, h];
  }

  private setGradient(kind: GradientPaint['kind'], stops: readonly PrintGradientStop[], ends: number[]): void {
    const [x0, y0, r0, x1, y1, r1] = ends as [number, number, number, number, number, number];
    // When one of the ends is not finite, the gradient that was set before stays.
    if (!ends.every(Number.isFinite)) return;
    this.state.gradient = {
      kind,
      stops: stops.map(({ position, r, g, b, a }) => ({ position, color: (r << 16) | (g << 8) | b, alpha: a / 255 })),
      from: { x: x0, y: y0, r: r0 },
      to: { x: x1, y: y1, r: r1 },
    };
  }

  ctBrushLinearGradient(stops: readonly PrintGradientStop[], x0: number, y0: number, x1: number, y1: number): void {
    this.setGradient('linear', stops, [x0, y0, 0, x1, y1, 0]);
  }

  ctBrushRadialGradient(
    stops: readonly PrintGradientStop[],
    x0: number,
    y0: number,
    r0: number,
    x1: number,
    y1: number,
    r1: number,
  ): void {
    this.setGradient('radial', stops, [x0, y0, r0, x1, y1, r1]);
  }

  ctBrushHatch(mask: Uint8Array): void {
    this.state.hatch = mask;
  }

  /** The brush as it fills a path now; nothing where its picture is missing. */
  private brush(path: Path): Paint | undefined {
    const { state } = this;
    const { globalAlpha: alpha, first } = state;
    if (state.brushType === MetaBrushType.Texture) return this.textureBrush(path);
    // A gradient brush without a gradient falls through to the first colour, as a hatch brush
    // without a mask does below.
    if (state.brushType === MetaBrushType.Gradient && state.gradient) {
      const { gradient } = state;
      if (alpha === 1) return gradient;
      // Scaled in a copy: if the stops were multiplied in place under a global alpha of 0.5, a
      // stop of 1 would be 0.5 at the first fill and 0.25 at the second.
      return { ...gradient, stops: gradient.stops.map((stop) => ({ ...stop, alpha: stop.alpha * alpha })) };
    }
    // Changed in place, but worked out from firstAlpha each time, so that repeated fills do not
    // add up.
    first.alpha = state.firstAlpha * alpha;
    if (state.brushType !== MetaBrushType.Hatch || !state.hatch) return first;
    const second = { ...state.second, alpha: state.second.alpha * alpha };
    return { kind: 'hatch', mask: state.hatch, pixel: hatchPixel, first, second } satisfies HatchPaint;
  }

  private textureBrush(path: Path): Paint | undefined {
    const { texture, textureMode: mode, bounds, tile, globalAlpha } = this.state;
    if (!texture) return undefined;
    const isTiled = mode !== MetaTextureMode.Stretch;
    const [left, top, right, bottom] = path.bounds();
    const [x, y, w, h] = bounds ?? [left, top, right - left, bottom - top];
    // A stretched picture covers the whole rectangle. A tiled one starts at its corner with the
    // picture's own width and height, unless ctBrushTile has given another place and size.
    const place = isTiled ? (tile ?? [x, y, texture.width, texture.height]) : [x, y, w, h];
    // Refuses NaN as well as empty sizes; the fill is then left out.
    if (!(place[2]! > 0 && place[3]! > 0)) return undefined;
    return {
      kind: 'picture',
      picture: texture,
      x: place[0]!,
      y: place[1]!,
      w: place[2]!,
      h: place[3]!,
      isTiled,
      mirrorX: mode === MetaTextureMode.TileFlipX || mode === MetaTextureMode.TileFlipXY,
      mirrorY: mode === MetaTextureMode.TileFlipY || mode === MetaTextureMode.TileFlipXY,
      alpha: globalAlpha,
    };
  }

  // State

  ctSetTransform(sx: number, shy: number, shx: number, sy: number, tx: number, ty: number): void {
    this.content.transform = matrixOf(sx, shy, shx, sy, tx, ty);
  }

  ctGlobalAlpha(alpha: number): void {
    this.state.globalAlpha = alpha;
  }

  ctTextAlpha(alpha: number): void {
    this.state.textAlpha = alpha;
  }

  ctClipStart(): void {
    this.receiver = 'clip';
    // The clip is built in a path of its own, so the path to be drawn outlives it.
    this.clipPath.clear();
  }

  ctClipEnd(): void {
    this.receiver = 'path';
    this.content.clip(this.clipPath);
  }

  ctClipReset(): void {
    this.content.clips = null;
  }

  ctClipPath(): void {
    this.content.clip(this.path);
  }

  ctClipSave(): void {
    this.state.savedClips.push(this.content.clips);
  }

  ctClipRestore(): void {
    const clips = this.state.savedClips.pop();
    // With undefined nothing had been saved, and the clips stay as they are; null is a saved
    // absence of clips and has to be put back.
    if (clips !== undefined) this.content.clips = clips as PdfContent['clips'];
  }

  // Paths

  private get target(): Path {
    return this.receiver === 'clip' ? this.clipPath : this.path;
  }

  ctPathCommandStart(): void {
    this.target.clear();
  }

  ctPathCommandMoveTo(x: number, y: number): void {
    this.target.moveTo(x, y);
  }

  ctPathCommandLineTo(x: number, y: number): void {
    this.target.lineTo(x, y);
  }

  ctPathCommandCurveTo(x1: number, y1: number, x2: number, y2: number, x3: number, y3: number): void {
    this.target.curveTo(x1, y1, x2, y2, x3, y3);
  }

  ctPathCommandClose(): void {
    this.target.close();
  }

  ctPathCommandEnd(): void {
    // A clip path has to survive this command, because ctClipEnd uses it only afterwards.
    if (this.receiver === 'path') this.path.clear();
  }

  ctStrokePath(): void {
    const { pen, penAlpha, globalAlpha } = this.state;
    // Worked out at the stroke, so it does not matter in which order the two alphas were set.
    pen.paint.alpha = penAlpha * globalAlpha;
    this.content.stroke(this.path, pen);
  }

  ctFillPath(): void {
    const paint = this.brush(this.path);
    if (paint) this.content.fill(this.path, paint);
  }

  ctFillRect(x: number, y: number, w: number, h: number): void {
    // A separate path, so that one which the stream is still building is left alone.
    const path = new Path().rectangle(x, y, w, h);
    const paint = this.brush(path);
    if (paint) this.content.fill(path, paint);
  }

  // Images

  ctImageAlpha(alpha: number): void {
    this.state.imageAlpha = alpha / 255;
  }

  ctDrawImageFromFile(path: string, x: number, y: number, w: number, h: number): void {
    const { seenPart } = this;
    // A crop holds for one picture only, so it is cleared even when that picture is not found.
    this.seenPart = null;
    const picture = seenPart ? this.pictures.getPart(path, seenPart) : this.pictures.get(path);
    if (picture) this.drawPicture(picture, x, y, w, h);
  }

  ctImagePart(left: number, top: number, right: number, bottom: number): void {
    this.seenPart = { left, top, right, bottom };
  }

  private drawPicture(picture: Picture, x: number, y: number, w: number, h: number): void {
    const { imageAlpha, globalAlpha } = this.state;
    this.content.drawPicture(picture, x, y, w, h, imageAlpha * globalAlpha);
  }

  private addPixels(
    width: number,
    height: number,
    color: number,
    rows: Pick<PackedPixels, 'alphas' | 'isPlain'>,
    colors: Uint8Array,
  ): void {
    // The limit is 134,217,728 pixels: 11,585 by 11,585 pass, 11,586 by 11,586 do not.
    const isSized = width > 0 && height > 0 && width * height <= mostPixels;
    if (!isSized) throw new PrintStreamError(`a picture of ${width} by ${height} pixels`);
    // There has to be one alpha for each pixel and, unless a color of 0 or more serves them all,
    // three colour bytes: 2 by 2 pixels need 4 and 12. Only plain pixels are held to this.
    const isWhole = rows.alphas.length === width * height && (color >= 0 || colors.length === 3 * width * height);
    if (rows.isPlain && !isWhole) throw new PrintStreamError('a picture lacks some of its pixels');
    this.pixels.push(addPainted(this.document, { width, height, colors: color < 0 ? colors : color, ...rows }));
  }

  ctPixels(width: number, height: number, color: number, colors: Uint8Array, alphas: Uint8Array): void {
    this.addPixels(width, height, color, { alphas, isPlain: false }, colors);
  }

  ctPlainPixels(width: number, height: number, color: number, colors: Uint8Array, alphas: Uint8Array): void {
    this.addPixels(width, height, color, { alphas, isPlain: true }, colors);
  }

  ctDrawPixels(number: number, x: number, y: number, w: number, h: number): void {
    const picture = this.pixels[number];
    if (!picture) throw new PrintStreamError('a picture is drawn that is not there');
    this.drawPicture(picture, x, y, w, h);
  }

  // Text

  ctFontName(name: string): void {
    this.state.fontName = name;
    // The search waits until text is drawn, so setting name and style one after the other costs
    // one search, not two.
    this.isFontKnown = false;
  }

  ctFontSize(size: number): void {
    this.state.fontSize = size;
  }

  ctFontStretch(width: number, height: number): void {
    this.state.fontStretch = { width, height };
  }

  ctLetterSpacing(spacing: number): void {
    this.state.letterSpacing = spacing;
  }

  ctFontStyle(style: number): void {
    this.state.fontStyle = style;
    this.isFontKnown = false;
  }

  private get style() {
    const { fontStyle } = this.state;
    // The value 1 is bold and 2 is italic, so 3 is both.
    return { bold: (fontStyle & 1) !== 0, italic: (fontStyle & 2) !== 0 };
  }

  private currentFont(): FoundFont {
    if (!this.isFontKnown) {
      const { fonts } = this.document;
      const { fontName } = this.state;
      const exact = fonts.findExact(fontName, this.style);
      // When only this second search finds a font, isFontExact is false and ctDrawGlyph goes by
      // the characters, not by the glyph numbers of the stream.
      this.font = exact ?? fonts.find(fontName, this.style);
      this.isFontExact = exact !== undefined;
      this.isFontKnown = true;
    }
    // Stands outside the search, so that each attempt to draw fails and not just the first.
    if (!this.font) throw new NoFontError('there is no font to draw text with');
    return this.font;
  }

  private drawGlyph(font: FoundFont, glyph: number, text: number | string, x: number, y: number): void {
    const { first, firstAlpha, globalAlpha, textAlpha, fontSize, fontStretch, letterSpacing } = this.state;
    // From points to millimetres, since the matrix of the page scales back: 10 becomes 3.53.
    const size = fontSize / pointsPerMm;
    const alpha = firstAlpha * globalAlpha * textAlpha;
    this.content.drawGlyph(font, size, glyph, text, x, y, first.color, alpha, fontStretch, letterSpacing);
    const { field, otherContent } = this.inField?.field ?? {};
    if (!otherContent) return;
    const sign = field!.otherSign!;
    const other = fontFor(this.document.fonts, font, this.style, sign);
    // The widths of both glyphs give the scale below: 600 against 800 draws the other sign at
    // 0.75, and a narrower one stays at 1. Where the division gives 0 or NaN, 1 is taken.
    const otherGlyph = other.face.glyphOf(sign);
    // The box is as wide as the sign that stands there now.
    const scale = Math.min(1, font.face.widthOf(glyph) / other.face.widthOf(otherGlyph) || 1);
    // The other drawing is not the current content, so the transforms of the stream do not reach
    // it by themselves.
    otherContent.transform = this.content.transform;
    otherContent.drawGlyph(other, size * scale, otherGlyph, sign, x, y, first.color, alpha, fontStretch);
  }

  ctDrawText(code: number, x: number, y: number): void {
    const font = fontFor(this.document.fonts, this.currentFont(), this.style, code);
    this.drawGlyph(font, font.face.glyphOf(code), code, x, y);
  }

  ctDrawGlyph(glyph: number, codes: readonly number[], x: number, y: number): void {
    const font = this.currentFont();
    // Where a word could have been parted, nothing is seen: with a sign there, readers would not find the word.
    if (codes.length === 1 && codes[0] === softHyphen && glyph === font.face.glyphOf(space)) return;
    // A glyph number counts only in the very font that the stream names and within its range; 0 is
    // left out as well. In other cases the codes are laid out as text.
    if (this.isFontExact && glyph > 0 && glyph < font.face.glyphCount) {
      this.drawGlyph(font, glyph, codes.length === 1 && isCodePoint(codes[0]!) ? codes[0]! : textOf(codes), x, y);
    } else if (codes.length > 0) this.ctDrawString(textOf(codes), x, y);
  }

  ctDrawString(text: string, x: number, y: number): void {
    const { fontName: name, fontSize, fontStretch } = this.state;
    // Called for its check alone: when no font is found, it throws NoFontError before anything is
    // laid out.
    this.currentFont();
    // The callback draws glyph by glyph. The distance along the line is stretched like the
    // letters, and the rise is subtracted because y grows downwards.
    layText(
      this.document.fonts,
      text,
      { ...this.style, name, size: fontSize / pointsPerMm },
      undefined,
      (font, glyph, own, at, rise) => this.drawGlyph(font, glyph, own, x + at * fontStretch.width, y - rise),
    );
  }
}

const space = 0x20;
/**
 * String.fromCodePoint throws a RangeError for numbers outside this range, so textOf drops them
 * first.
 */
const isCodePoint = (code: number): boolean => code >= 0 && code <= 0x10ffff;
const textOf = (codes: readonly number[]): string => String.fromCodePoint(...codes.filter(isCodePoint));

/** An address in ASCII alone, as PDF wants it. */
function uriText(url: string): string {
  // The u flag keeps a surrogate pair together as one letter. Percent signs are inside the range
  // and stay, so escapes that are already there are not escaped twice. A blank becomes %20 and é
  // becomes %C3%A9.
  const ascii = url.replace(/[^\x21-\x7e]/gu, (letter) => {
    try {
      return encodeURIComponent(letter);
    } catch {
      // encodeURIComponent throws on half a surrogate pair; this is the replacement character
      // U+FFFD in UTF-8.
      return '%EF%BF%BD';
    }
  });
  // Parentheses enclose a PDF string and a backslash escapes within it, so each of them gets a
  // backslash: a(b) becomes (a\(b\)).
  return `(${ascii.replace(/[\\()]/g, '\\$&')})`;
}
