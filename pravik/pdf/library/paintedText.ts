import { zlibSync } from 'fflate';
import { Hex } from '../../common/base/codecs/Hex.ts';
import { surfaceFor } from '../../common/images/repackPicture.ts';
import { getFirstStrongDirection } from '../../common/text/getFirstStrongDirection.ts';
import { DIRECTION_FLAG } from '../../common/text/KweBidi.ts';
import { partsOfWord } from '../../common/text/partsOfLine.ts';
import { signsOf } from '../../common/text/signs.ts';

// The library has no fonts for most scripts, none for emoji, and sets all letters from left to right. What people write with
// them into fields is painted with the fonts of the device, and goes into the look of the field as stencils: one for each
// color, so that all else shows through.

const known = /^[\t\n\r\u0020-\u024f\u0370-\u052f\u1e00-\u1fff€‚„…†‡ˆ‰‹‘’“”•–—˜™›]*$/;

/** Whether the library can write all letters of a text. */
export const canWrite = (text: string): boolean => known.test(text);

export interface FieldLook {
  /** In points, as all lengths. */
  readonly width: number;
  readonly height: number;
  /** Of the letters; nothing where the field leaves it open. */
  readonly size: number;
  /** Left, in the middle, or right. */
  readonly alignment: number;
  readonly hasLines: boolean;
  /** So many boxes for a letter each; none where they follow each other. */
  readonly places?: number;
  /** The lines that are chosen among those that can be. */
  readonly chosen?: ReadonlySet<number>;
  readonly color: readonly [red: number, green: number, blue: number];
}

const font = 'Arimo, Helvetica, Arial, sans-serif';
const dotsPerPoint = 8;
const mostDots = 2 ** 22;
const margin = 2;
const lineHeight = 1.15;
/** The letters where a field leaves their size open, and the part of its height that they take at most. */
const largestLetters = 12;
const letterPart = 0.65;
/** What is chosen in a list looks as the library shows it. */
const [chosenGround, chosenLetters] = ['rgb(0, 51, 113)', 'white'];
/** Colors are told apart by so many steps of each part, from none to all of it. */
const steps = 6;
const stepSize = 255 / (steps - 1);
const half = 128;

type Context = OffscreenCanvasRenderingContext2D;

function toLines(context: Context, text: string, room: number): string[] {
  return text.split(/\r\n|\r|\n/).flatMap((paragraph) => {
    const lines = [''];
    const words = paragraph.match(/\s+|\S+\s*/g) ?? [];
    for (const part of words.flatMap(partsOfWord)) {
      const line = lines[lines.length - 1]!;
      if (line && context.measureText((line + part).trimEnd()).width > room) lines.push(part);
      else lines[lines.length - 1] = line + part;
    }
    return lines;
  });
}

const isRightToLeft = (text: string): boolean => getFirstStrongDirection(text) === DIRECTION_FLAG.RTL;

/** Writes each letter into its box, from the side where the script begins. */
function writeInPlaces(
  context: Context,
  text: string,
  scale: number,
  { width, height, alignment }: FieldLook,
  places: number,
): void {
  const letters = signsOf(text).slice(0, places);
  if (isRightToLeft(text)) letters.reverse();
  const first = Math.floor(((places - letters.length) * alignment) / 2);
  context.textAlign = 'center';
  for (const [index, letter] of letters.entries())
    context.fillText(letter, ((first + index + 0.5) * width * scale) / places, (height * scale) / 2);
}

function write(context: Context, text: string, scale: number, look: FieldLook): void {
  const { width, height, alignment, hasLines, places, chosen, color } = look;
  const room = (width - 2 * margin) * scale;
  let size = (look.size || (hasLines ? largestLetters : Math.min(largestLetters, height * letterPart))) * scale;
  const setSize = (): void => {
    context.font = `${size}px ${font}`;
  };
  setSize();
  const own = `rgb(${color.join()})`;
  context.fillStyle = own;
  context.textBaseline = 'middle';
  if (places) {
    writeInPlaces(context, text, scale, look, places);
    return;
  }
  const lines = chosen ? text.split('\n') : hasLines ? toLines(context, text, room) : [text.replace(/\s+/g, ' ')];
  const widest = Math.max(...lines.map((line) => context.measureText(line.trimEnd()).width));
  if (!look.size && !chosen && widest > room) {
    size *= room / widest;
    setSize();
  }
  context.textAlign = (['left', 'center', 'right'] as const)[alignment] ?? 'left';
  const x = [margin, width / 2, width - margin][alignment] ?? margin;
  const first = hasLines ? margin * scale + (size * lineHeight) / 2 : (height * scale) / 2;
  for (const [index, line] of lines.entries()) {
    const y = first + index * size * lineHeight;
    const isChosen = chosen?.has(index) === true;
    if (isChosen) {
      context.fillStyle = chosenGround;
      context.fillRect(scale, y - (size * lineHeight) / 2, (width - 2) * scale, size * lineHeight);
    }
    context.fillStyle = isChosen ? chosenLetters : own;
    context.direction = isRightToLeft(line) ? 'rtl' : 'ltr';
    context.fillText(line.trimEnd(), x * scale, y);
  }
}

const stepOf = (part: number): number => Math.round(part / stepSize);
const numberOf = (red: number, green: number, blue: number): number =>
  1 + (stepOf(red) * steps + stepOf(green)) * steps + stepOf(blue);

interface Stencil {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Writes a text as what PDF files draw, in a field whose lower left corner is at (0, 0). Null where nothing can be painted. */
export function paintText(text: string, look: FieldLook): string | null {
  const { width: fieldWidth, height: fieldHeight } = look;
  const scale = Math.min(dotsPerPoint, Math.sqrt(mostDots / (fieldWidth * fieldHeight)));
  const [width, height] = [Math.ceil(fieldWidth * scale), Math.ceil(fieldHeight * scale)];
  const context = width > 0 && height > 0 ? surfaceFor(width, height) : null;
  if (!context) return null;
  write(context, text, scale, look);
  const { data } = context.getImageData(0, 0, width, height);
  const dots = new Uint8Array(width * height);
  const stencils = new Map<number, Stencil>();
  for (let at = 0; at < dots.length; at++) {
    if (data[4 * at + 3]! < half) continue;
    const color = numberOf(data[4 * at]!, data[4 * at + 1]!, data[4 * at + 2]!);
    dots[at] = color;
    const [x, y] = [at % width, Math.floor(at / width)];
    const known = stencils.get(color);
    if (!known) stencils.set(color, { left: x, top: y, right: x, bottom: y });
    else {
      known.left = Math.min(known.left, x);
      known.right = Math.max(known.right, x);
      known.bottom = y;
    }
  }
  const own = numberOf(...look.color);
  const drawn = Array.from(stencils, ([color, { left, top, right, bottom }]) => {
    const [w, h] = [right - left + 1, bottom - top + 1];
    const stride = Math.ceil(w / 8);
    // What is 0 is painted.
    const bits = new Uint8Array(stride * h).fill(255);
    for (let y = 0; y < h; y++)
      for (let x = 0; x < w; x++)
        if (dots[(top + y) * width + left + x] === color) bits[y * stride + (x >> 3)]! &= ~(128 >> (x & 7));
    const parts = [(color - 1) / steps ** 2, ((color - 1) / steps) % steps, (color - 1) % steps].map(
      (step) => Math.floor(step) * stepSize,
    );
    const fill = (color === own ? look.color : parts).map((part) => (part / 255).toFixed(3)).join(' ');
    const place = [w / scale, 0, 0, h / scale, left / scale, fieldHeight - (bottom + 1) / scale];
    const mask = `/IM true /W ${w} /H ${h} /BPC 1 /F [/AHx /Fl]`;
    const packed = Hex.encode(zlibSync(bits));
    return `q ${fill} rg ${place.map((length) => length.toFixed(3)).join(' ')} cm BI ${mask} ID ${packed}> EI Q`;
  });
  return drawn.join('\n');
}
