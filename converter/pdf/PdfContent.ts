import { CMatrix, global_MatrixTransformer } from '#pravik/common/graphics/CMatrix.ts';
import { layText } from '../drawing/layText.ts';
import { matrixOf, product } from '../drawing/matrix.ts';
import { Path, PathStep } from '../drawing/Path.ts';
import {
  type BlendMode,
  type Clip,
  type GradientPaint,
  type HatchPaint,
  LineCap,
  LineJoin,
  type Paint,
  type Pen,
  type Picture,
  type PicturePaint,
  type Surface,
  type TextFont,
} from '../drawing/Surface.ts';
import type { FontFace } from '../fonts/FontFace.ts';
import type { FoundFont } from '../fonts/FontLibrary.ts';
import type { Pixels } from '../pictures/Pixels.ts';
import type { ByteSink } from './ByteSink.ts';
import { shadingOf } from './gradients.ts';
import { addPixels } from './images.ts';
import type { PdfDocument } from './PdfDocument.ts';
import { pdfText, type Reference } from './PdfFile.ts';
import type { PdfFont } from './PdfFont.ts';
import { PdfPicture } from './PdfPicture.ts';
import { TextWriter } from './TextWriter.ts';

type ResourceKind = 'Font' | 'XObject' | 'ExtGState' | 'Pattern';

/** A clip as the page writes it. */
class PdfClip implements Clip {
  readonly depth: number;

  constructor(
    readonly outer: PdfClip | null,
    readonly operators: string,
  ) {
    this.depth = outer ? outer.depth + 1 : 0;
  }
}

/** The graphics state that the operators written so far have set. */
interface Written {
  fill: number | string;
  stroke: number | string;
  alpha: number;
  width: number;
  cap: number;
  join: number;
  miterLimit: number;
  dash: string;
  renderMode: number;
}

/** A drawing takes over the state in which it is used, so that it has to set whatever it relies on. */
const unknown: Written = {
  fill: -1,
  stroke: -1,
  alpha: -1,
  width: -1,
  cap: -1,
  join: -1,
  miterLimit: -1,
  dash: '?',
  renderMode: -1,
};

const latin1 = new TextDecoder('latin1');
/** How much a slanted font leans, and how thick the outline is that makes a font bold, in parts of its size. */
const slant = 0.21;
const boldOutline = 0.03;

/** The one colour by which text stands for a paint. */
function soleColor(paint: Paint): { color: number; alpha: number } {
  if (paint.kind === 'solid') return paint;
  if (paint.kind === 'hatch') return paint.first;
  return (paint.kind === 'picture' ? undefined : paint.stops[0]) ?? { color: 0, alpha: 1 };
}

const isFiniteMatrix = ({ sx, shy, shx, sy, tx, ty }: CMatrix): boolean =>
  Number.isFinite(sx + shy + shx + sy + tx + ty);

/** Glyphs as their fonts have them. */
const plain = { width: 1, height: 1 };
/** From this share of the font size on, readers may take the room between letters for the end of a word. */
const wordGap = 0.05;

/**
 * The drawing of a page, of a picture or of a pattern's cell. It writes only what changes the state, and the clips in
 * force by as few operators as it can.
 */
export class PdfContent implements Surface {
  private readonly out: ByteSink;
  private readonly text: TextWriter;
  private readonly resources = new Map<ResourceKind, Map<string, Reference>>();
  private written: Written = { ...unknown };
  /** The clips that are written, outermost first, each with the state from before it. */
  private readonly writtenClips: { clip: PdfClip; before: Written }[] = [];
  private lastClips: PdfClip | null = null;
  clips: PdfClip | null = null;
  /** The clips around what is being described, outermost first. */
  private readonly described: (PdfClip | null)[] = [];

  private lastFont: PdfFont | null = null;

  private current = new CMatrix();
  /** From the current coordinates to those of the content. */
  private full: CMatrix;

  constructor(
    readonly document: PdfDocument,
    /** From the units of the surface to those of the content. */
    private readonly base: CMatrix,
    /** The content's own box: width and height. */
    readonly width: number,
    readonly height: number,
  ) {
    this.full = base;
    this.out = document.takeSink();
    this.text = new TextWriter(this.out);
  }

  get transform(): CMatrix {
    return this.current;
  }

  set transform(matrix: CMatrix) {
    this.current = isFiniteMatrix(matrix) ? matrix : new CMatrix();
    this.full = product(this.current, this.base);
  }

  // Resources

  private use(kind: ResourceKind, name: string, reference: Reference): string {
    let names = this.resources.get(kind);
    if (!names) {
      names = new Map();
      this.resources.set(kind, names);
    }
    names.set(name, reference);
    return name;
  }

  /** The resource dictionary; contents of their own have one each, so that a page can be taken out alone. */
  get resourceDictionary(): string {
    const kinds = [...this.resources].map(
      ([kind, names]) => `/${kind}<<${[...names].map(([name, reference]) => `/${name} ${reference}`).join('')}>>`,
    );
    return `<<${kinds.join('')}>>`;
  }

  /** Closes what is open and gives the operators. */
  finish(): Uint8Array {
    while (this.described.length) this.endDescription();
    this.syncClips(null);
    this.text.end();
    return this.out.view();
  }

  /** Once it is written, others may write where it did. */
  free(): void {
    this.document.giveSink(this.out);
  }

  // Clips

  clip(path: Path, isEvenOdd = false): void {
    const { scratch } = this.document;
    scratch.clear();
    this.writePath(scratch, path, this.full);
    // An empty path lets nothing through.
    if (path.isEmpty) scratch.text('0 0 0 0 re ');
    scratch.text(isEvenOdd ? 'W* n\n' : 'W n\n');
    this.clips = new PdfClip(this.clips, latin1.decode(scratch.view()));
  }

  /** Brings the clips that are written to those in force. */
  private syncClips(wanted: PdfClip | null): void {
    if (wanted === this.lastClips) return;
    this.lastClips = wanted;
    const chain: PdfClip[] = [];
    for (let clip = wanted; clip; clip = clip.outer) chain[clip.depth] = clip;
    const { writtenClips, out } = this;
    let same = 0;
    while (same < chain.length && same < writtenClips.length) {
      if (chain[same]!.operators !== writtenClips[same]!.clip.operators) break;
      same++;
    }
    if (same === chain.length && same === writtenClips.length) return;
    this.text.end();
    while (writtenClips.length > same) {
      this.written = writtenClips.pop()!.before;
      out.text('Q\n');
    }
    for (const clip of chain.slice(same)) {
      writtenClips.push({ clip, before: { ...this.written } });
      out.text('q ').text(clip.operators);
    }
  }

  // Descriptions

  /** What is drawn from here on is read aloud with these words. */
  startDescription(words: string): void {
    this.syncClips(this.clips);
    this.text.end();
    this.described.push(this.clips);
    this.out.text(`/Span<</Alt${pdfText(words)}>>BDC\n`);
  }

  endDescription(): void {
    const clips = this.described.pop();
    if (clips === undefined) return;
    this.syncClips(clips);
    this.text.end();
    this.out.text('EMC\n');
  }

  // State

  private setAlpha(alpha: number): void {
    if (this.written.alpha === alpha) return;
    this.text.endArray();
    const { name, reference } = this.document.graphicsState(alpha);
    this.out.text(`/${this.use('ExtGState', name, reference)} gs\n`);
    this.written.alpha = alpha;
  }

  private writeColor(color: number): void {
    this.out
      .number(((color >> 16) & 255) / 255)
      .number(((color >> 8) & 255) / 255)
      .number((color & 255) / 255);
  }

  private setFillColor(color: number): void {
    if (this.written.fill === color) return;
    this.text.endArray();
    this.writeColor(color);
    this.out.text('rg\n');
    this.written.fill = color;
  }

  private setStrokeColor(color: number): void {
    if (this.written.stroke === color) return;
    this.text.endArray();
    this.writeColor(color);
    this.out.text('RG\n');
    this.written.stroke = color;
  }

  private setWidth(width: number): void {
    if (this.written.width === width) return;
    this.text.endArray();
    this.out.number(width, 4).text('w\n');
    this.written.width = width;
  }

  /** The pen but for its colour, its lengths multiplied. */
  private setPen(pen: Pen, scale: number): void {
    const { written, out } = this;
    const { cap = LineCap.Flat, join = LineJoin.Miter, miterLimit = 10 } = pen;
    this.setWidth(pen.width * scale);
    if (written.cap !== cap) out.number(cap, 0).text('J\n');
    if (written.join !== join) out.number(join, 0).text('j\n');
    if (written.miterLimit !== miterLimit) out.number(Math.max(1, miterLimit)).text('M\n');
    const lengths = (pen.dash ?? []).map((length) => Math.max(0, length * scale));
    const isDashed = lengths.some((length) => length > 0.001);
    const dash = isDashed
      ? `[${lengths.map((length) => Number(length.toFixed(4))).join(' ')}]${Number(((pen.dashStart ?? 0) * scale).toFixed(4))} d\n`
      : '';
    if (written.dash !== dash) out.text(dash || '[]0 d\n');
    Object.assign(written, { cap, join, miterLimit, dash });
  }

  /** Runs what writes a state of its own, which is gone after it. */
  private isolated(draw: () => void): void {
    const before = { ...this.written };
    this.out.text('q\n');
    draw();
    this.out.text('Q\n');
    this.written = before;
  }

  // Paths

  private writePath(out: ByteSink, path: Path, matrix: CMatrix, decimals = 3): void {
    const { steps, points } = path;
    const { sx, shy, shx, sy, tx, ty } = matrix;
    const isUpright = shy === 0 && shx === 0;
    if (path.isRectangle && isUpright) {
      const [x, y, right, bottom] = [points[0]!, points[1]!, points[4]!, points[5]!];
      out.number(x * sx + tx, decimals).number(y * sy + ty, decimals);
      out.number((right - x) * sx, decimals).number((bottom - y) * sy, decimals);
      out.text('re ');
      return;
    }
    let at = 0;
    const point = (): void => {
      const x = points[at++]!;
      const y = points[at++]!;
      out.number(x * sx + y * shx + tx, decimals).number(x * shy + y * sy + ty, decimals);
    };
    for (const step of steps) {
      if (step === PathStep.Close) out.text('h ');
      else if (step === PathStep.Curve) {
        point();
        point();
        point();
        out.text('c ');
      } else {
        point();
        out.text(step === PathStep.Move ? 'm ' : 'l ');
      }
    }
  }

  fill(path: Path, paint: Paint, isEvenOdd = false): void {
    if (path.isEmpty) return;
    const end = isEvenOdd ? 'f*\n' : 'f\n';
    if (paint.kind === 'picture' && !paint.isTiled) {
      const { clips } = this;
      this.clip(path, isEvenOdd);
      this.drawPicture(paint.picture, paint.x, paint.y, paint.w, paint.h, paint.alpha);
      this.clips = clips;
      return;
    }
    this.syncClips(this.clips);
    this.text.end();
    const draw = (): void => {
      this.writePath(this.out, path, this.full);
      this.out.text(end);
    };
    if (paint.kind === 'solid') {
      if (paint.alpha <= 0) return;
      this.setAlpha(paint.alpha);
      this.setFillColor(paint.color);
      draw();
    } else this.withPattern(paint, path, 0, 'fill', draw);
  }

  stroke(path: Path, pen: Pen): void {
    if (path.isEmpty) return;
    this.syncClips(this.clips);
    this.text.end();
    const { sx, shy, shx, sy } = this.full;
    const along = Math.hypot(sx, shy);
    const across = Math.hypot(shx, sy);
    const size = Math.max(along, across);
    // A pen is round wherever the transform keeps shapes; elsewhere the page is transformed with it.
    const keepsShapes = Math.abs(along - across) <= size * 1e-4 && Math.abs(sx * shx + shy * sy) <= size * size * 1e-4;
    const draw = (): void => {
      if (keepsShapes || pen.width === 0 || along * across === 0) {
        this.setPen(pen, size);
        this.writePath(this.out, path, this.full);
        this.out.text('S\n');
        return;
      }
      this.isolated(() => {
        this.writeMatrix(this.full);
        this.setPen(pen, 1);
        this.writePath(this.out, path, new CMatrix(), 5);
        this.out.text('S\n');
      });
    };
    const { paint } = pen;
    if (paint.kind === 'solid') {
      if (paint.alpha <= 0) return;
      this.setAlpha(paint.alpha);
      this.setStrokeColor(paint.color);
      draw();
    } else this.withPattern(paint, path, pen.width, 'stroke', draw);
  }

  private writeMatrix({ sx, shy, shx, sy, tx, ty }: CMatrix): void {
    const { out } = this;
    out.number(sx, 6).number(shy, 6).number(shx, 6).number(sy, 6).number(tx).number(ty).text('cm\n');
  }

  // Patterns

  private withPattern(
    paint: Exclude<Paint, { kind: 'solid' }>,
    path: Path,
    margin: number,
    use: 'fill' | 'stroke',
    draw: () => void,
  ): void {
    const [left, top, right, bottom] = path.bounds();
    const corners = [left - margin, right + margin].flatMap((x) =>
      [top - margin, bottom + margin].map((y) => ({ x, y })),
    );
    const setPattern = (reference: Reference): void => {
      const name = this.use('Pattern', `P${Number.parseInt(reference, 10)}`, reference);
      if (this.written[use] === name) return;
      this.out.text(use === 'fill' ? `/Pattern cs /${name} scn\n` : `/Pattern CS /${name} SCN\n`);
      this.written[use] = name;
    };
    if (paint.kind === 'picture' || paint.kind === 'hatch') {
      const reference = paint.kind === 'picture' ? this.tilePattern(paint) : this.hatchPattern(paint);
      this.setAlpha(1);
      setPattern(reference);
      draw();
      return;
    }
    const { colors, alphas, alpha, matrix } = this.gradientOf(paint, corners);
    const pattern = (shading: string): Reference =>
      this.document.shared(`<</Type/Pattern/PatternType 2/Shading${shading}/Matrix${pdfMatrix(matrix)}>>`);
    if (alpha <= 0) return;
    if (!alphas) {
      this.setAlpha(alpha);
      setPattern(pattern(colors));
      draw();
      return;
    }
    const mask = new PdfContent(this.document, new CMatrix(), this.width, this.height);
    mask.fillWithPattern(pattern(alphas));
    const { name, reference } = this.document.softMask(mask);
    this.isolated(() => {
      this.setAlpha(1);
      this.out.text(`/${this.use('ExtGState', name, reference)} gs\n`);
      setPattern(pattern(colors));
      draw();
    });
  }

  /** Covers the content's whole box. */
  private fillWithPattern(reference: Reference): void {
    const name = this.use('Pattern', `P${Number.parseInt(reference, 10)}`, reference);
    this.out.text(`/Pattern cs /${name} scn 0 0 `).number(this.width).number(this.height).text('re f\n');
  }

  private gradientOf(paint: GradientPaint, corners: readonly { x: number; y: number }[]) {
    const matrix = paint.transform ? product(paint.transform, this.full) : this.full;
    const inverse = paint.transform && global_MatrixTransformer.Invert(paint.transform);
    const own = inverse
      ? corners.map(({ x, y }) => ({ x: inverse.TransformPointX(x, y), y: inverse.TransformPointY(x, y) }))
      : corners;
    return { ...shadingOf(paint, own), matrix };
  }

  /** A pattern whose cell is drawn in the current coordinates, from (x, y) on. */
  private cellPattern(
    x: number,
    y: number,
    w: number,
    h: number,
    draw: (cell: PdfContent) => void,
    transform = this.full,
  ): Reference {
    const cell = new PdfContent(this.document, new CMatrix(), w, h);
    draw(cell);
    const content = cell.finish();
    const matrix = product(matrixOf(1, 0, 0, 1, x, y), transform);
    const box = `[0 0 ${Number(w.toFixed(5))} ${Number(h.toFixed(5))}]`;
    return this.document.patternStream(
      `/Type/Pattern/PatternType 1/PaintType 1/TilingType 1/BBox${box}/XStep ${w.toFixed(5)}/YStep ${h.toFixed(5)}` +
        `/Matrix${pdfMatrix(matrix)}/Resources${cell.resourceDictionary}`,
      content,
    );
  }

  private tilePattern({ picture, x, y, w, h, mirrorX, mirrorY, alpha, transform }: PicturePaint): Reference {
    const [columns, rows] = [mirrorX ? 2 : 1, mirrorY ? 2 : 1];
    const draw = (cell: PdfContent): void => {
      for (let column = 0; column < columns; column++) {
        for (let row = 0; row < rows; row++) {
          cell.transform = matrixOf(column ? -1 : 1, 0, 0, row ? -1 : 1, column ? 2 * w : 0, row ? 2 * h : 0);
          cell.drawPicture(picture, 0, 0, w, h, alpha);
        }
      }
    };
    const full = transform ? product(transform, this.full) : this.full;
    return this.cellPattern(x, y, w * columns, h * rows, draw, full);
  }

  private hatchPattern({ mask, pixel, first, second }: HatchPaint): Reference {
    const side = Math.round(Math.sqrt(mask.length));
    const size = side * pixel;
    const stencil = this.document.stencil(mask, side);
    return this.cellPattern(0, 0, size, size, (cell) => {
      cell.fill(new Path().rectangle(0, 0, size, size), second);
      if (first.alpha <= 0) return;
      cell.setAlpha(first.alpha);
      cell.setFillColor(first.color);
      cell.drawObject(stencil.name, stencil.reference, matrixOf(size, 0, 0, -size, 0, size));
    });
  }

  // Pictures and groups

  private drawObject(name: string, reference: Reference, place: CMatrix): void {
    this.use('XObject', name, reference);
    this.isolated(() => {
      this.writeMatrix(product(place, this.full));
      this.out.text(`/${name} Do\n`);
    });
  }

  pictureOfPixels(pixels: Pixels): Picture {
    return addPixels(this.document, pixels);
  }

  pictureOfFile(bytes: Uint8Array): Picture | undefined {
    return this.document.loadPicture(bytes);
  }

  pictureOfDrawing(width: number, height: number, draw: (surface: Surface) => void): Picture {
    // A tiny drawing is written larger, so that its numbers stay fine enough.
    const scale = (72 / 25.4) * Math.max(1, 200 / Math.max(width, height));
    const [w, h] = [width * scale, height * scale];
    const content = new PdfContent(this.document, matrixOf(scale, 0, 0, -scale, 0, h), w, h);
    draw(content);
    const { name, reference } = this.document.form(content, false, '', true);
    return new PdfPicture(name, reference, width, height, true);
  }

  drawPicture(
    picture: Picture,
    x: number,
    y: number,
    w: number,
    h: number,
    alpha: number,
    blend: BlendMode = 'Normal',
  ): void {
    if (!(picture instanceof PdfPicture) || alpha <= 0 || !Number.isFinite(x + y + w + h) || w * h === 0) return;
    if (picture.isDrawing && alpha < 1) {
      // A drawing sets alphas of its own.
      this.group(alpha, (surface) => surface.drawPicture(picture, x, y, w, h, 1, blend));
      return;
    }
    this.syncClips(this.clips);
    this.text.end();
    this.setAlpha(alpha);
    // Pictures are drawn in a unit square whose y axis points up.
    const place = matrixOf(w, 0, 0, -h, x, y + h);
    if (blend === 'Normal') {
      this.drawObject(picture.name, picture.reference, place);
      return;
    }
    const { name, reference } = this.document.blendMode(blend);
    this.isolated(() => {
      this.out.text(`/${this.use('ExtGState', name, reference)} gs\n`);
      this.drawObject(picture.name, picture.reference, place);
    });
  }

  group(alpha: number, draw: (surface: Surface) => void): void {
    if (alpha <= 0) return;
    if (alpha >= 1) {
      draw(this);
      return;
    }
    const content = new PdfContent(this.document, this.base, this.width, this.height);
    content.transform = this.transform;
    draw(content);
    const { name, reference } = this.document.form(content, true);
    this.syncClips(this.clips);
    this.text.end();
    this.setAlpha(alpha);
    this.out.text(`/${this.use('XObject', name, reference)} Do\n`);
  }

  // Text

  private fontOf(face: FontFace): PdfFont {
    if (this.lastFont?.face !== face) {
      this.lastFont = this.document.font(face);
      this.use('Font', this.lastFont.name, this.lastFont.reference);
    }
    return this.lastFont;
  }

  /**
   * Draws one glyph with its origin at (x, y). `size` is that of the em square in the current coordinates; `text` is what
   * the glyph stands for, a character's number where it is one.
   */
  drawGlyph(
    { face, isBoldMissing, isItalicMissing }: FoundFont,
    size: number,
    glyph: number,
    text: number | string,
    x: number,
    y: number,
    color: number,
    alpha: number,
    stretch = plain,
    letterSpacing = 0,
  ): void {
    const { sx, shy, shx, sy, tx, ty } = this.full;
    // A font's y axis points up: its upright direction is the transform's y axis turned round.
    const scale = Math.sqrt(Math.abs(sx * sy - shx * shy));
    const written = size * scale;
    const px = x * sx + y * shx + tx;
    const py = x * shy + y * sy + ty;
    if (!(written > 0) || !Number.isFinite(px + py)) return;
    this.syncClips(this.clips);
    // Text that nobody sees can still be found and copied.
    const isHidden = alpha <= 0;
    if (!isHidden) this.setAlpha(alpha);
    if (!isHidden) this.setFillColor(color);
    if (isBoldMissing && !isHidden) {
      this.setStrokeColor(color);
      this.setWidth(written * boldOutline);
    }
    const renderMode = isHidden ? 3 : isBoldMissing ? 2 : 0;
    if (this.written.renderMode !== renderMode) {
      this.text.endArray();
      this.out.number(renderMode, 0).text('Tr\n');
      this.written.renderMode = renderMode;
    }
    const a = (sx / scale) * stretch.width;
    const b = (shy / scale) * stretch.width;
    const c = (-shx / scale) * stretch.height;
    const d = (-sy / scale) * stretch.height;
    const font = this.fontOf(face);
    const own = typeof text === 'number' ? font.codeOf(glyph, text) : font.codeOfText(glyph, text);
    const room = letterSpacing / (size * stretch.width);
    const code = room > wordGap && text !== '' ? font.spaced(own, 1000 * room) : own;
    if (isItalicMissing) this.text.glyph(font, written, a, b, c + slant * a, d + slant * b, px, py, code, text);
    else this.text.glyph(font, written, a, b, c, d, px, py, code, text);
  }

  drawText(text: string, x: number, y: number, font: TextFont, paint: Paint, advances?: readonly number[]): number {
    const { color, alpha } = soleColor(paint);
    return layText(this.document.fonts, text, font, advances, (found, glyph, own, at, rise, room = 0) => {
      // What lies further away than a letter is wide is another word.
      const spacing = room < font.size ? room : 0;
      this.drawGlyph(found, font.size, glyph, own, x + at, y - rise, color, alpha, plain, spacing);
    });
  }

  metricsOf(font: TextFont): { ascent: number; descent: number } {
    const face = this.document.fonts.find(font.name, font)?.face;
    if (!face) return { ascent: 0.8, descent: 0.2 };
    return { ascent: face.ascent / face.unitsPerEm, descent: -face.descent / face.unitsPerEm };
  }

  measureText(text: string, font: TextFont): number {
    return layText(this.document.fonts, text, font);
  }
}

function pdfMatrix({ sx, shy, shx, sy, tx, ty }: CMatrix): string {
  return `[${[sx, shy, shx, sy, tx, ty].map((value) => Number(value.toFixed(6))).join(' ')}]`;
}
