import {
  c_oKweVAlign,
  EUnderline,
  rightToLeftOrder,
  stackedLetters,
} from '../../../common/base/codes/cellFormatting.ts';
import {
  align_Center,
  align_CenterContinuous,
  align_Justify,
  align_Left,
  align_Right,
  vertalign_SubScript,
  vertalign_SuperScript,
} from '../../../common/base/codes/textFormatting.ts';
import { g_oTextMeasurer } from '../../../common/base/globals.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import { CMatrix, global_MatrixTransformer } from '../../../common/graphics/CMatrix.ts';
import { gc_nMaxDigCount, gc_nMaxDigCountView } from '../../../common/numbers/constants.ts';
import { resolveLevels, visualOrder } from '../../../common/text/bidiLevels.ts';
import { getFirstStrongDirection } from '../../../common/text/getFirstStrongDirection.ts';
import { DIRECTION_FLAG, getType } from '../../../common/text/KweBidi.ts';
import { partsOfWord } from '../../../common/text/partsOfLine.ts';
import { isSquare } from '../../../common/text/scripts.ts';
import type { Cell } from '../../sheet/cells/Cell.ts';
import type { ShownText } from '../../sheet/cells/cellValues.ts';
import { type Align, isDistributed, isRepeated, turnOf } from '../../styles/Align.ts';
import { g_oDefaultFormat } from '../../styles/defaultFormat.ts';
import { Font } from '../../styles/Font.ts';
import type { Box } from '../SheetMetrics.ts';
import { type FontTexts, isRightToLeftText, type ShapedText, textsIn } from './ShapedText.ts';

// The text in a cell. Lengths are millimetres.

/** The room between a text and the edge of its cell. */
export const padding = 0.55;
export const indentStep = 2.4;
const scriptSize = 0.66;
/** Nobody sees whether so little is cut off. */
const hairline = 0.15;

/**
 * How many places "General" takes where there is room: in more of them, a sum of prices shows the traces of binary fractions.
 * Long whole numbers, which may be those of accounts, keep all of theirs.
 */
export const widestNumber = ({ number }: Cell): number =>
  Math.abs(number ?? 0) < 10 ** gc_nMaxDigCountView ? gc_nMaxDigCountView : gc_nMaxDigCount;

/** What the letters of a run have in common. */
interface Face {
  readonly texts: FontTexts;
  readonly font: Font;
  readonly size: number;
  readonly rise: number;
  /** Of the line that they stand in. */
  readonly ascent: number;
  readonly descent: number;
}

interface Piece {
  readonly text: string;
  readonly shaped: ShapedText;
  readonly face: Face;
  /** A blank as wide as its text, or a text that is repeated in all the room which the others leave. */
  readonly use?: 'blank' | 'fill' | undefined;
}

interface Line {
  pieces: Piece[];
  width: number;
  /** The width of the blanks at its end. */
  trailing: number;
  /** Its paragraph goes on in the next line. */
  goesOn: boolean;
  ascent: number;
  descent: number;
}

const metrics = new Map<string, { ascent: number; descent: number }>();

function metricsOf(name: string, style: number, size: number): { ascent: number; descent: number } {
  const key = `${name}/${style}/${size}`;
  let found = metrics.get(key);
  if (found) return found;
  g_oTextMeasurer.SetFontInternal(name, size, style);
  found = { ascent: g_oTextMeasurer.GetAscender(), descent: -g_oTextMeasurer.GetDescender() };
  metrics.set(key, found);
  return found;
}

const newLine = (): Line => ({ pieces: [], width: 0, trailing: 0, goesOn: false, ascent: 0, descent: 0 });

function faceOf(font: Font, scale: number): Face {
  // Of table styles, some say no more than that a text is bold.
  const usual = g_oDefaultFormat.Font;
  const name = font.getName() ?? usual.getName() ?? Font.defaultName;
  const style = (font.getBold() ? 1 : 0) + (font.getItalic() ? 2 : 0);
  const full = (font.getSize() ?? usual.getSize() ?? Font.defaultSize) * scale;
  const { ascent, descent } = metricsOf(name, style, full);
  const size = font.isSuperOrSubscript() ? full * scriptSize : full;
  const va = font.getVerticalAlign();
  const rise = va === vertalign_SuperScript ? ascent * 0.35 : va === vertalign_SubScript ? -descent * 0.5 : 0;
  return { texts: textsIn(name, style, size), font, size, rise, ascent, descent };
}

function add(line: Line, text: string, face: Face, use?: Piece['use']): void {
  line.ascent = Math.max(line.ascent, face.ascent);
  line.descent = Math.max(line.descent, face.descent);
  if (!text) return;
  const shaped = face.texts.get(text);
  line.pieces.push({ text, shaped, face, use });
  if (use !== 'fill') line.width += shaped.width;
}

/** The text in lines. With a width, they break between words, and within a word that is wider. */
function toLines(runs: readonly ShownText[], width: number | null, isStacked: boolean, scale: number): Line[] {
  const lines = [newLine()];
  const last = (): Line => lines[lines.length - 1]!;
  for (const { text, format } of runs) {
    const face = faceOf(format, scale);
    if (format.getSkip() || format.getRepeat()) {
      if (!isStacked) add(last(), text, face, format.getRepeat() ? 'fill' : 'blank');
      continue;
    }
    for (const [index, paragraph] of text.split(/\r?\n/).entries()) {
      if (index > 0) lines.push(newLine());
      if (isStacked) {
        for (const letter of paragraph) {
          if (last().pieces.length) lines.push(newLine());
          add(last(), letter, face);
        }
      } else if (width === null) add(last(), paragraph, face);
      else for (const word of paragraph.match(/\s+|[^\s]+\s*/g) ?? ['']) addParts(lines, word, face, width);
    }
  }
  return lines;
}

/** Fills lines with as much of a word as they take, where it has places to break. */
function addParts(lines: Line[], word: string, face: Face, width: number): void {
  let fitting = '';
  for (const part of partsOfWord(word)) {
    const probe = newLine();
    if (fitting) add(probe, (fitting + part).trimEnd(), face);
    if (lines[lines.length - 1]!.width + probe.width > width) {
      addWord(lines, fitting, face, width);
      fitting = '';
    }
    fitting += part;
  }
  addWord(lines, fitting, face, width);
}

/** What belongs to the letter before it. */
const isLetterGoingOn = /^[\s\p{M}\u200d]/u;

/** No line begins with half of a letter, or with a mark that belongs to one. */
const isWithinSign = (text: string, at: number): boolean =>
  /^(?:\p{M}|\u200d|[\udc00-\udfff])/u.test(text.slice(at, at + 2));

function addWord(lines: Line[], word: string, face: Face, width: number): void {
  const last = lines[lines.length - 1]!;
  const probe = newLine();
  add(probe, word.trimEnd(), face);
  if (last.pieces.length && last.width + probe.width > width) {
    last.goesOn = true;
    lines.push(newLine());
    addWord(lines, word, face, width);
    return;
  }
  if (probe.width <= width || word.length < 2) {
    const before = last.width;
    add(last, word, face);
    last.trailing = last.width - before - probe.width;
    return;
  }
  // A word wider than the cell breaks where it has to.
  let length = Math.max(1, Math.floor((word.length * width) / probe.width));
  for (; length > 1; length--) {
    const part = newLine();
    add(part, word.slice(0, length), face);
    if (part.width <= width) break;
  }
  while (length > 1 && isWithinSign(word, length)) length--;
  add(last, word.slice(0, length), face);
  lines.push(newLine());
  addWord(lines, word.slice(length), face, width);
}

/** Whether a cell is read from the right: as it says itself, else as its first letter is. */
function isReadFromRight(runs: readonly ShownText[], align: Align | null): boolean {
  if (align?.readingOrder) return align.readingOrder === rightToLeftOrder;
  if (!runs.some(({ text }) => isRightToLeftText(text))) return false;
  const directions = runs.map(({ text }) => getFirstStrongDirection(text));
  return directions.find((direction) => direction !== DIRECTION_FLAG.None) === DIRECTION_FLAG.RTL;
}

/** Puts the pieces of a line in the order in which they are seen from left to right. */
function orderLine(line: Line, isFromRight: boolean): void {
  const letters = line.pieces.flatMap((piece) => Array.from(piece.text, (letter) => ({ piece, letter })));
  const codes = letters.map(({ letter }) => letter.codePointAt(0)!);
  const levels = resolveLevels(codes.map(getType), codes, isFromRight);
  const parts: { piece: Piece; text: string; level: number }[] = [];
  for (const [index, { piece, letter }] of letters.entries()) {
    const level = levels[index]!;
    const last = parts.at(-1);
    if (last?.piece === piece && last.level === level) last.text += letter;
    else parts.push({ piece, text: letter, level });
  }
  line.pieces = visualOrder(Uint8Array.from(parts, ({ level }) => level)).map((index) => {
    const { piece, text, level } = parts[index]!;
    return { ...piece, text, shaped: piece.face.texts.get(text, level % 2 === 1) };
  });
  line.width = line.pieces.reduce((sum, { shaped, use }) => sum + (use === 'fill' ? 0 : shaped.width), 0);
}

/** Parts the text of a piece where room may come in between: letters written in squares stand by themselves. */
function spread(piece: Piece): Piece[] {
  const texts: string[] = [];
  let wasSquare = true;
  for (const letter of piece.text) {
    const square = isSquare(letter.codePointAt(0)!);
    if ((square || wasSquare) && !isLetterGoingOn.test(letter)) texts.push(letter);
    else texts.push((texts.pop() ?? '') + letter);
    wasSquare = square;
  }
  if (texts.length < 2) return [piece];
  return texts.map((text) => ({ ...piece, text, shaped: piece.face.texts.get(text) }));
}

const fillsLines = (align: Align | null): boolean =>
  (align?.hor === align_Justify && !isRepeated(align)) || isDistributed(align);
const isWrapping = (align: Align | null): boolean => (align?.wrap === true && !isRepeated(align)) || fillsLines(align);

/** What a cell shows of its text: without wrapping, all of its lines stand in one. */
export const joinLines = (runs: readonly ShownText[], align: Align | null): readonly ShownText[] =>
  isWrapping(align) || !runs.some(({ text }) => text.includes('\n'))
    ? runs
    : runs.map((run) => ({ ...run, text: run.text.replace(/ ?\r?\n/g, ' ') }));

/** The text of a cell, ready to be placed. */
export class CellText {
  readonly lines: readonly Line[];
  readonly width: number;
  readonly height: number;
  readonly isFromRight: boolean;

  constructor(
    runs: readonly ShownText[],
    private readonly align: Align | null,
    private readonly isNumber: boolean,
    roomWidth: number,
  ) {
    const isStacked = align?.angle === stackedLetters;
    const isWrapped = isWrapping(align);
    const room = Math.max(1, roomWidth - this.margins);
    // Half of a number would be read as another one.
    const isBroken = isWrapped && !isNumber && !this.angle;
    const lay = (scale: number): readonly Line[] => toLines(runs, isBroken ? room : null, isStacked, scale);
    const widest = (lines: readonly Line[]): number => lines.reduce((most, { width }) => Math.max(most, width), 0);
    let lines = lay(1);
    if (align?.shrink && !isWrapped && widest(lines) > room) lines = lay(room / widest(lines));
    this.isFromRight = isReadFromRight(runs, align);
    const isMixed = this.isFromRight || runs.some(({ text }) => isRightToLeftText(text));
    if (isMixed) for (const line of lines) orderLine(line, this.isFromRight);
    if (fillsLines(align)) for (const line of lines) line.pieces = line.pieces.flatMap(spread);
    this.lines = lines;
    this.width = widest(lines);
    this.height = lines.reduce((sum, { ascent, descent }) => sum + ascent + descent, 0);
  }

  get indent(): number {
    return (this.align?.indent ?? 0) * indentStep;
  }

  /** What a line leaves free beside it. Text that fills its cell is indented on both sides. */
  private get margins(): number {
    return 2 * padding + (isDistributed(this.align) ? 2 : 1) * this.indent;
  }

  /** The turn of the text in degrees, against the clock. */
  private get angle(): number {
    const angle = turnOf(this.align);
    return angle === stackedLetters ? 0 : angle;
  }

  /** The room that the text takes as it is turned. */
  get turnedSize(): { width: number; height: number } {
    const { width, height } = this;
    const radians = (this.angle * Math.PI) / 180;
    const [sin, cos] = [Math.abs(Math.sin(radians)), Math.abs(Math.cos(radians))];
    return { width: width * cos + height * sin, height: width * sin + height * cos };
  }

  /** Whether the text may go on over empty cells beside its own. */
  get canOverflow(): boolean {
    const isCut = this.isNumber || this.align?.wrap || this.align?.shrink || isRepeated(this.align);
    return !isCut && this.angle === 0;
  }

  /** Where the text stands across its cell: an `align_…`. */
  get side(): number {
    return this.align?.hor ?? this.usualSide;
  }

  /** Where it stands when nobody has said it. */
  usualSide: number = align_Left;

  private left(box: Box, width: number): number {
    const { side } = this;
    if (side === align_Center || side === align_CenterContinuous) return box.x + (box.w - width) / 2;
    if (side === align_Right) {
      const left = box.x + box.w - padding - this.indent - width;
      // A number that just fits has no room beside it.
      return this.isNumber && width <= box.w ? Math.max(box.x, left) : left;
    }
    return box.x + padding + this.indent;
  }

  private top(box: Box, height: number): number {
    const align = this.align?.ver ?? c_oKweVAlign.Bottom;
    if (align === c_oKweVAlign.Center) return box.y + (box.h - height) / 2;
    if (align !== c_oKweVAlign.Bottom) return box.y;
    const top = box.y + box.h - height;
    // Text that is too high shows its beginning: the first line, or the lower end where it runs upwards.
    return this.angle > 0 ? top : Math.max(box.y, top);
  }

  /** Whether nothing of the text in its box leaves the room that it is seen in. */
  isWithin(box: Box, room: Box): boolean {
    if (this.angle || this.height > box.h + hairline) return false;
    const [left, right] = this.spanIn(box);
    return left >= room.x - hairline && right <= room.x + room.w + hairline;
  }

  /** From where to where the text goes across its cell and beyond. */
  spanIn(box: Box): [left: number, right: number] {
    const left = this.left(box, this.width);
    return [left, left + this.width];
  }

  /** What is added between the words of a line so that it fills its cell. */
  private gapIn({ goesOn, pieces, trailing, width }: Line, box: Box): number {
    const isSpread = isDistributed(this.align) || (this.align?.hor === align_Justify && goesOn);
    const rest = box.w - this.margins - (width - trailing);
    return isSpread && pieces.length > 1 ? Math.max(0, rest / (pieces.length - 1)) : 0;
  }

  draw(graphics: CGraphicsBase, box: Box): void {
    if (this.angle) {
      this.drawTurned(graphics, box);
      return;
    }
    let y = this.top(box, this.height);
    for (const line of this.lines) {
      const rest = box.w - 2 * padding - this.indent - line.width;
      const fills = rest > 0 ? line.pieces.filter(({ use }) => use === 'fill').length : 0;
      const left = fills ? box.x + padding + this.indent : this.left(box, line.width);
      const copies = isRepeated(this.align) && line.width > 0 ? Math.max(1, Math.floor(rest / line.width + 1)) : 1;
      const [baseline, gap] = [y + line.ascent, this.gapIn(line, box)];
      for (let copy = 0; copy < copies; copy++)
        drawLine(graphics, line, left + copy * line.width, baseline, gap, fills && rest / fills);
      y += line.ascent + line.descent;
    }
  }

  private drawTurned(graphics: CGraphicsBase, box: Box): void {
    const { width, height } = this.turnedSize;
    const x = this.left(box, width) + width / 2;
    const y = this.top(box, height) + height / 2;
    const matrix = new CMatrix();
    global_MatrixTransformer.RotateRadAppend(matrix, (this.angle * Math.PI) / 180);
    global_MatrixTransformer.TranslateAppend(matrix, x, y);
    const outer = graphics.m_oTransform.CreateDublicate();
    global_MatrixTransformer.MultiplyAppend(matrix, outer);
    graphics.SaveGrState();
    // The one around holds the place on the paper already.
    graphics.grStateSaveBaseTransform();
    graphics.transform3(matrix);
    graphics.grStateRestoreBaseTransform();
    let top = -this.height / 2;
    for (const line of this.lines) {
      drawLine(graphics, line, -line.width / 2, top + line.ascent);
      top += line.ascent + line.descent;
    }
    graphics.RestoreGrState();
  }
}

const lineWidth = 0.2;

function drawLine(graphics: CGraphicsBase, line: Line, start: number, baseline: number, gap = 0, rest = 0): void {
  let x = start;
  for (const { text, shaped, face, use } of line.pieces) {
    const { font, rise, size } = face;
    const rgb = font.getColor()?.rgb ?? 0;
    const [r, g, b] = [(rgb >> 16) & 255, (rgb >> 8) & 255, rgb & 255];
    graphics.b_color1(r, g, b, 255);
    if (use) {
      const isSeen = use === 'fill' && text.trim() !== '' && shaped.width > 0;
      const count = isSeen ? Math.floor(rest / shaped.width) : 0;
      for (let place = 0; place < count; place++) shaped.draw(graphics, x + place * shaped.width, baseline - rise);
      x += use === 'fill' ? rest : shaped.width;
      continue;
    }
    shaped.draw(graphics, x, baseline - rise);
    const rule = (y: number): void => {
      graphics.p_color(r, g, b, 255);
      graphics.drawHorLine(0, y, x, x + shaped.width, lineWidth);
    };
    const underline = font.getUnderline();
    const mm = (size * 25.4) / 72;
    if (underline !== EUnderline.underlineNone) rule(baseline + 0.1 * mm);
    if (underline === EUnderline.underlineDouble || underline === EUnderline.underlineDoubleAccounting)
      rule(baseline + 0.2 * mm);
    if (font.getStrikeout()) rule(baseline - 0.28 * mm);
    x += shaped.width + gap;
  }
}

/** No cell should hold more letters: of one that does, the first are shown. */
const mostLetters = 32_767;

function firstLetters(runs: readonly ShownText[]): readonly ShownText[] {
  let left = mostLetters;
  return runs.flatMap((run) => {
    const text = run.text.slice(0, left);
    left -= text.length;
    return text || !run.text ? { ...run, text } : [];
  });
}

/** Lays out what a cell shows. */
export function layCellText(
  runs: readonly ShownText[],
  align: Align | null,
  isNumber: boolean,
  roomWidth: number,
): CellText {
  const isLong = runs.reduce((sum, { text: { length } }) => sum + length, 0) > mostLetters;
  const text = new CellText(isLong ? firstLetters(runs) : runs, align, isNumber, roomWidth);
  text.usualSide = isNumber || text.isFromRight ? align_Right : align_Left;
  return text;
}
