/*
 * Collects drawing calls as pieces of SVG markup and joins them at the end. Outlines are mapped by
 * the current transform before they are written, while texts, pictures, gradients and patterns
 * keep their own coordinates and carry the transform as a matrix. Clips, gradients and patterns
 * are pushed into the same list as the elements, ahead of those that refer to them, under names
 * from a counter that inner drawings share. The transform and the clip are open fields, and a call
 * uses them as they stand at that moment.
 */
import { encodeBase64 } from '#pravik/common/base/codecs/Base64.ts';
import { CMatrix } from '#pravik/common/graphics/CMatrix.ts';
import { encodeXml } from '#pravik/common/xml/entities.ts';
import { layText } from '../drawing/layText.ts';
import { product } from '../drawing/matrix.ts';
import { type Path, PathStep } from '../drawing/Path.ts';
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
import type { FontLibrary } from '../fonts/FontLibrary.ts';
import { decodeBmp, isBmp } from '../pictures/dib.ts';
import { isGif } from '../pictures/gif.ts';
import { isJpeg } from '../pictures/jpeg.ts';
import type { Pixels } from '../pictures/Pixels.ts';
import { encodePng, isPng } from '../pictures/png.ts';

/**
 * At most three decimals: 12.34567 becomes 12.346, and 2 stays 2.
 */
const number = (value: number): string => String(Math.round(value * 1000) / 1000);
/**
 * The mask drops whatever lies above the 24 bits of the colour, and the padding keeps leading
 * zeros: 0xff gives #0000ff.
 */
const hex = (color: number): string => `#${(color & 0xffffff).toString(16).padStart(6, '0')}`;
const quoted = (text: string): string => encodeXml(text).replaceAll('"', '&quot;');

/**
 * Factors get six decimals, more than lengths do, because coordinates are multiplied by them and a
 * small error would grow.
 */
const matrixText = ({ sx, shy, shx, sy, tx, ty }: CMatrix): string =>
  `matrix(${[sx, shy, shx, sy, tx, ty].map((value) => Number(value.toFixed(6))).join(' ')})`;

/** A picture as the element that shows it over its own size. */
interface SvgPicture extends Picture {
  /**
   * Markup that covers the unit square, from 0 0 to 1 1; whoever shows it stretches it to the size
   * wanted.
   */
  readonly content: string;
}

interface SvgClip extends Clip {
  readonly id: string;
}

/** How many names of definitions were given out in one drawing, its inner drawings included. */
interface Names {
  /**
   * Kept in an object, not passed as a number, so that inner surfaces count on in the same one and
   * no two definitions of a picture get the same name.
   */
  count: number;
}

/**
 * Butt ends and mitred corners are what SVG takes by default, so only other forms have a word
 * here.
 */
const caps: Readonly<Record<number, string>> = { [LineCap.Round]: 'round', [LineCap.Square]: 'square' };
const joins: Readonly<Record<number, string>> = { [LineJoin.Round]: 'round', [LineJoin.Bevel]: 'bevel' };

/** A line that has no width of its own is as thin as screens show well. */
const hairline = 0.1;

/** Writes what is drawn as an SVG picture, in millimetres. */
export class SvgSurface implements Surface {
  transform = new CMatrix();
  clips: Clip | null = null;
  /**
   * Elements in the order of drawing, with definitions among them; what comes later is painted
   * over what came before.
   */
  private readonly parts: string[] = [];

  constructor(
    private readonly fonts: FontLibrary,
    private readonly names: Names = { count: 0 },
  ) {}

  /** The whole picture of a size. */
  finish(width: number, height: number): string {
    const size = `width="${number(width)}mm" height="${number(height)}mm" viewBox="0 0 ${number(width)} ${number(height)}"`;
    return `<svg xmlns="http://www.w3.org/2000/svg" ${size}>${this.parts.join('')}</svg>`;
  }

  private newName(): string {
    return `d${++this.names.count}`;
  }

  /**
   * Puts the clip in force on an element. The attributes must begin with a space, and a transform
   * among them is recognized by its name with the space before it.
   */
  private add(element: string, attributes: string, content = ''): void {
    const clip = this.clips as SvgClip | null;
    const clipped = clip ? ` clip-path="url(#${clip.id})"` : '';
    // A clip lies in the coordinates of the picture, whatever transform the element has.
    if (clipped && attributes.includes(' transform=')) {
      this.parts.push(`<g${clipped}><${element}${attributes}>${content}</${element}></g>`);
    } else this.parts.push(`<${element}${attributes}${clipped}>${content}</${element}>`);
  }

  /**
   * Path data in the coordinates of the picture. Steps and points run side by side: a move or a
   * line takes two numbers, a curve six, closing none, and `at` remembers how many are used up. A
   * move to 1 2 and a line to 3 4 give M1 2L3 4.
   */
  private outline(path: Path): string {
    const { steps, points } = path.mapped(this.transform);
    let text = '';
    let at = 0;
    const take = (count: number): string => {
      const taken = points
        .slice(at, at + count)
        .map(number)
        .join(' ');
      at += count;
      return taken;
    };
    for (const step of steps) {
      if (step === PathStep.Move) text += `M${take(2)}`;
      else if (step === PathStep.Line) text += `L${take(2)}`;
      else if (step === PathStep.Curve) text += `C${take(6)}`;
      else text += 'Z';
    }
    return text;
  }

  /**
   * A new clip is itself clipped by the one before, so naming the innermost applies them all. Its
   * outline is mapped now, and later changes of the transform don't move it. Setting `clips` back
   * to the outer one ends it.
   */
  clip(path: Path, isEvenOdd = false): void {
    const id = this.newName();
    const outer = this.clips as SvgClip | null;
    const within = outer ? ` clip-path="url(#${outer.id})"` : '';
    const rule = isEvenOdd ? ' clip-rule="evenodd"' : '';
    this.parts.push(`<clipPath id="${id}"${within}><path d="${this.outline(path)}"${rule}/></clipPath>`);
    const clip: SvgClip = { outer, id };
    this.clips = clip;
  }

  /** The attributes that paint an area or a line; what they need besides is defined first. */
  private paint(kind: 'fill' | 'stroke', paint: Paint): string {
    switch (paint.kind) {
      case 'solid':
        return ` ${kind}="${hex(paint.color)}"${paint.alpha < 1 ? ` ${kind}-opacity="${number(paint.alpha)}"` : ''}`;
      case 'hatch':
        return ` ${kind}="url(#${this.defineHatch(paint)})"`;
      case 'picture':
        return ` ${kind}="url(#${this.definePicture(paint)})"`;
      // What is left are the gradients, whose kind, linear or radial, also begins the name of
      // their element.
      default:
        return ` ${kind}="url(#${this.defineGradient(paint)})"`;
    }
  }

  /**
   * Paths are written already mapped and have no transform that their paint could follow, so
   * gradients and patterns must carry the surface's transform themselves, joined with their own if
   * they have one.
   */
  private placed(own: CMatrix | undefined): string {
    return matrixText(own ? product(own, this.transform) : this.transform);
  }

  private defineGradient({ kind, stops, from, to, spread, transform }: GradientPaint): string {
    const id = this.newName();
    // A linear gradient runs from one point to the other, a radial one from its focus `from` to
    // the circle around `to`. The numbers aren't rounded, since the transform may still enlarge
    // them.
    const place =
      kind === 'linear'
        ? `x1="${from.x}" y1="${from.y}" x2="${to.x}" y2="${to.y}"`
        : `fx="${from.x}" fy="${from.y}" cx="${to.x}" cy="${to.y}" r="${to.r}"`;
    const list = stops.map(
      ({ position, color, alpha }) =>
        `<stop offset="${number(position)}" stop-color="${hex(color)}" stop-opacity="${number(alpha)}"/>`,
    );
    const rest = `gradientUnits="userSpaceOnUse" gradientTransform="${this.placed(transform)}"`;
    const method = spread ? ` spreadMethod="${spread}"` : '';
    this.parts.push(`<${kind}Gradient id="${id}" ${place} ${rest}${method}>${list.join('')}</${kind}Gradient>`);
    return id;
  }

  private defineHatch({ mask, pixel, first, second }: HatchPaint): string {
    const id = this.newName();
    // The mask is a square stored row by row: 64 entries make a side of 8, and entry 10 is the
    // square in column 2 of row 1.
    const side = Math.round(Math.sqrt(mask.length));
    let squares = '';
    // The first round gathers the squares where the mask is zero, for the first paint, and the
    // second round the others. Each round makes one path, and a fully transparent paint leaves its
    // path out.
    for (const [place, paint] of [first, second].entries()) {
      let path = '';
      for (let i = 0; i < mask.length; i++) {
        if ((mask[i] ? 1 : 0) === place) path += `M${i % side} ${Math.floor(i / side)}h1v1h-1z`;
      }
      if (paint.alpha > 0)
        squares += `<path d="${path}" fill="${hex(paint.color)}" fill-opacity="${number(paint.alpha)}"/>`;
    }
    const size = `width="${side}" height="${side}" patternUnits="userSpaceOnUse"`;
    // In the pattern a square of the mask is one unit wide; this scale gives it the size of
    // `pixel`.
    const scale = new CMatrix();
    scale.SetValues(pixel, 0, 0, pixel, 0, 0);
    this.parts.push(`<pattern id="${id}" ${size} patternTransform="${this.placed(scale)}">${squares}</pattern>`);
    return id;
  }

  /**
   * Mirrored tiles come from a larger cell that holds the picture beside its mirror images, so
   * that plain repetition alternates them. With w 10 and mirrorX alone, the cell is 20 wide: the
   * picture fills 0 to 10 and its mirror image 10 to 20.
   */
  private definePicture({ picture, x, y, w, h, alpha, isTiled, mirrorX, mirrorY, transform }: PicturePaint): string {
    const id = this.newName();
    const one = (mirrorH: boolean, mirrorV: boolean, left: number, top: number): string => {
      // A scale of -1 throws the picture to the other side of the origin, so the shift is larger
      // by its width: with `left` 10 and w 10, x lands on 20 - x.
      const flip = `translate(${number(left + (mirrorH ? w : 0))} ${number(top + (mirrorV ? h : 0))}) scale(${mirrorH ? -1 : 1} ${mirrorV ? -1 : 1})`;
      return `<g transform="${flip}">${showPicture(picture as SvgPicture, 0, 0, w, h, alpha)}</g>`;
    };
    let content = one(false, false, 0, 0);
    if (isTiled && mirrorX) content += one(true, false, w, 0);
    if (isTiled && mirrorY) content += one(false, true, 0, h);
    if (isTiled && mirrorX && mirrorY) content += one(true, true, w, h);
    const [width, height] = [isTiled && mirrorX ? 2 * w : w, isTiled && mirrorY ? 2 * h : h];
    const size = `x="${number(x)}" y="${number(y)}" width="${number(width)}" height="${number(height)}"`;
    const place = `patternUnits="userSpaceOnUse" patternTransform="${this.placed(transform)}"`;
    this.parts.push(`<pattern id="${id}" ${size} ${place}>${content}</pattern>`);
    return id;
  }

  fill(path: Path, paint: Paint, isEvenOdd = false): void {
    const rule = isEvenOdd ? ' fill-rule="evenodd"' : '';
    const painted = this.paint('fill', paint);
    this.add('path', ` d="${this.outline(path)}"${painted}${rule}`);
  }

  stroke(path: Path, pen: Pen): void {
    const { sx, shy, shx, sy } = this.transform;
    // The outline is mapped already, so width and dashes must be scaled here. The factor is the
    // root of the change in area: sx 2 and sy 8 give 4, a mean for uneven transforms. A transform
    // that flattens everything gives 0, which is replaced by 1.
    const scale = Math.sqrt(Math.abs(sx * sy - shx * shy)) || 1;
    const painted = this.paint('stroke', pen.paint);
    let look = ` stroke-width="${number(Math.max(pen.width * scale, hairline))}"`;
    if (pen.dash?.length) look += ` stroke-dasharray="${pen.dash.map((part) => number(part * scale)).join(' ')}"`;
    if (pen.dashStart) look += ` stroke-dashoffset="${number(pen.dashStart * scale)}"`;
    if (pen.cap) look += ` stroke-linecap="${caps[pen.cap]}"`;
    if (pen.join) look += ` stroke-linejoin="${joins[pen.join]}"`;
    // SVG allows no miter limit below 1; without one, its own default applies.
    if (pen.miterLimit) look += ` stroke-miterlimit="${number(Math.max(pen.miterLimit, 1))}"`;
    this.add('path', ` d="${this.outline(path)}" fill="none"${painted}${look}`);
  }

  drawPicture(picture: Picture, x: number, y: number, w: number, h: number, alpha: number, blend?: BlendMode): void {
    const mode = blend && blend !== 'Normal' ? ` style="mix-blend-mode:${blend.toLowerCase()}"` : '';
    this.add(
      'g',
      ` transform="${matrixText(this.transform)}"${mode}`,
      showPicture(picture as SvgPicture, x, y, w, h, alpha),
    );
  }

  pictureOfPixels(pixels: Pixels): Picture {
    // The density counts pixels per millimetre. Where it is missing, 96 to the inch are assumed,
    // so 960 pixels are 254 mm wide.
    const { x, y } = pixels.density ?? { x: 96 / 25.4, y: 96 / 25.4 };
    return this.pictureOfData('image/png', encodePng(pixels), pixels.width / x, pixels.height / y);
  }

  private pictureOfData(type: string, bytes: Uint8Array, width: number, height: number): SvgPicture {
    const address = `data:${type};base64,${encodeBase64(bytes, 0, bytes.length)}`;
    // The image gives up its proportions to fill the unit square; the matrix that shows it brings
    // back the right shape.
    const content = `<image href="${address}" width="1" height="1" preserveAspectRatio="none"/>`;
    return { width, height, content };
  }

  /**
   * A BMP is decoded and written anew as a PNG. PNG, JPEG and GIF files are embedded byte for
   * byte, and as they aren't decoded here, their size is given as 1 by 1. Other files give
   * undefined.
   */
  pictureOfFile(bytes: Uint8Array): Picture | undefined {
    if (isBmp(bytes)) return this.pictureOfPixels(decodeBmp(bytes));
    const type = isPng(bytes) ? 'image/png' : isJpeg(bytes) ? 'image/jpeg' : isGif(bytes) ? 'image/gif' : undefined;
    return type && this.pictureOfData(type, bytes, 1, 1);
  }

  /**
   * The inner surface starts without a transform or a clip, and its result is shrunk to the unit
   * square, so neither width nor height may be zero. It shares the counter of names because its
   * definitions end up in the same SVG.
   */
  pictureOfDrawing(width: number, height: number, draw: (surface: Surface) => void): Picture {
    const inner = new SvgSurface(this.fonts, this.names);
    draw(inner);
    const scale = `scale(${1 / width} ${1 / height})`;
    const picture: SvgPicture = { width, height, content: `<g transform="${scale}">${inner.parts.join('')}</g>` };
    return picture;
  }

  drawText(text: string, x: number, y: number, font: TextFont, paint: Paint, advances?: readonly number[]): number {
    // A laid-out width of zero gives way to the estimate.
    const width = layText(this.fonts, text, font, advances) || this.estimate(text, font, advances);
    const painted = this.paint('fill', paint);
    const places = advances ? placesOf(text, x, advances) : number(x);
    // Another font may stand in for the one that is asked for: the text keeps its width.
    const stretch = advances || text.length < 2 ? '' : ` textLength="${number(width)}" lengthAdjust="spacingAndGlyphs"`;
    const family = ` font-family="${quoted(font.name)}, sans-serif" font-size="${number(font.size)}"`;
    const style = `${font.bold ? ' font-weight="bold"' : ''}${font.italic ? ' font-style="italic"' : ''}`;
    const transform = ` transform="${matrixText(this.transform)}"`;
    const attributes = `${transform} x="${places}" y="${number(y)}"${family}${style}${painted}${stretch} xml:space="preserve"`;
    // Each control character becomes exactly one space, so the text still matches its list of
    // places.
    this.add('text', attributes, encodeXml(text.replace(/\p{Cc}/gu, ' ')));
    return width;
  }

  private estimate(text: string, font: TextFont, advances?: readonly number[]): number {
    // Without given advances, half the font size counts for each letter: 10 letters of size 4 give
    // 20.
    return advances ? advances.reduce((sum, advance) => sum + advance, 0) : text.length * font.size * 0.5;
  }

  measureText(text: string, font: TextFont): number {
    return layText(this.fonts, text, font) || this.estimate(text, font);
  }

  /**
   * Both are fractions of the font size and normally positive. A font counts its descent downwards
   * as negative, hence the sign: -500 of 2000 units gives 0.25. If no font is found, usual
   * proportions stand in.
   */
  metricsOf(font: TextFont): { ascent: number; descent: number } {
    const face = this.fonts.find(font.name, font)?.face;
    if (!face) return { ascent: 0.8, descent: 0.2 };
    return { ascent: face.ascent / face.unitsPerEm, descent: -face.descent / face.unitsPerEm };
  }

  /**
   * The members are drawn on this same surface, between the two tags, so transform and clip carry
   * on and the opacity applies to the group as a whole.
   */
  group(alpha: number, draw: (surface: Surface) => void): void {
    this.parts.push(`<g opacity="${number(alpha)}">`);
    draw(this);
    this.parts.push('</g>');
  }
}

function showPicture({ content }: SvgPicture, x: number, y: number, w: number, h: number, alpha: number): string {
  const opacity = alpha < 1 ? ` opacity="${number(alpha)}"` : '';
  // As the content is one unit wide and high, the size wanted serves directly as the scale.
  return `<g transform="matrix(${number(w)} 0 0 ${number(h)} ${number(x)} ${number(y)})"${opacity}>${content}</g>`;
}

/** Where each character stands; the second half of a pair has no place of its own. */
function placesOf(text: string, x: number, advances: readonly number[]): string {
  const places: string[] = [];
  // Each place is the start plus all advances before it: x 5 with advances 3, 4 and 2 gives 5 8
  // 12. A missing advance counts as zero.
  let at = x;
  for (let i = 0; i < text.length; i++) {
    places.push(number(at));
    at += advances[i] ?? 0;
  }
  return places.join(' ');
}
