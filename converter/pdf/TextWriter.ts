import type { ByteSink } from './ByteSink.ts';
import { pdfText } from './PdfFile.ts';
import type { PdfFont } from './PdfFont.ts';

/** How far, in thousandths of the font size, a glyph may lie from its place before its place is written. */
const tolerance = 3;
/** Steps along the line that stay within one text: back over a letter or two, on over a column. */
const furthestBack = -2000;
const furthestOn = 30_000;
/** Where a glyph still belongs to the one before it. */
const furthestPart = 3000;

/** The glyph that was written last, and where it can be taken back to. */
interface LastGlyph {
  font: PdfFont | null;
  size: number;
  x: number;
  y: number;
  code: number;
  text: number | string;
  start: number;
  end: number;
  /** Where the text was before it, and whether it went on in the same way. */
  lineX: number;
  lineY: number;
  advance: number;
  isNewStyle: boolean;
  wasInArray: boolean;
  wasInString: boolean;
}

/** Writes glyphs. Those that follow each other on a line become one text, with the steps between them. */
export class TextWriter {
  /** A text object is open: only its own operators and those of the graphics state may follow. */
  isOpen = false;
  private isInArray = false;
  private isInString = false;
  private font: PdfFont | null = null;
  private size = 0;
  private a = 0;
  private b = 0;
  private c = 0;
  private d = 0;
  private x = 0;
  private y = 0;
  /** How far the text has come since (x, y), in thousandths of the font size. */
  private advance = 0;

  /** Glyphs that stand for one text together are being written. */
  private isInSpan = false;
  private readonly last: LastGlyph = {
    font: null,
    size: 0,
    x: 0,
    y: 0,
    code: 0,
    text: '',
    start: 0,
    end: -1,
    lineX: 0,
    lineY: 0,
    advance: 0,
    isNewStyle: true,
    wasInArray: false,
    wasInString: false,
  };

  constructor(private readonly out: ByteSink) {}

  private endString(): void {
    if (this.isInString) this.out.byte(41);
    this.isInString = false;
  }

  /** Ends the list of glyphs, so that other operators can follow. */
  endArray(): void {
    this.endString();
    if (this.isInArray) this.out.text(']TJ\n');
    this.isInArray = false;
  }

  end(): void {
    if (!this.isOpen) return;
    this.endSpan();
    this.endArray();
    this.out.text('ET\n');
    this.isOpen = false;
    this.font = null;
  }

  private endSpan(): void {
    if (!this.isInSpan) return;
    this.endArray();
    this.out.text('EMC\n');
    this.isInSpan = false;
  }

  /** Takes back the last glyph. */
  private takeBack(): void {
    const { last } = this;
    this.out.truncate(last.start);
    this.isInArray = last.wasInArray;
    this.isInString = last.wasInString;
    this.x = last.lineX;
    this.y = last.lineY;
    this.advance = last.advance;
    // What the glyph had set went with it.
    if (last.isNewStyle) this.font = null;
  }

  /**
   * A glyph without a text belongs to the one before it: both stand for that one's text. Readers that meet them apart see
   * gaps within words, and lines that end at the dots of a letter: the font gets a glyph that is both. It answers false
   * where that cannot be.
   */
  private joinGlyph(font: PdfFont, size: number, x: number, y: number, code: number): boolean {
    const { last, a, b, c, d } = this;
    if (this.isInSpan || last.text === '' || last.end !== this.out.length) return false;
    if (font !== last.font || size !== last.size) return false;
    const scale = 1000 / (size * (a * d - b * c));
    const dx = x - last.x;
    const dy = y - last.y;
    const on = (dx * d - dy * c) * scale;
    const up = (dy * a - dx * b) * scale;
    if (!(Math.abs(on) < furthestPart && Math.abs(up) < furthestPart)) return false;
    const joined = font.join(last.code, code, on, up);
    const first = font.firstOf(joined);
    if (!first) return false;
    this.takeBack();
    const unit = size / 1000;
    this.write(
      font,
      size,
      a,
      b,
      c,
      d,
      last.x - (first.x * a + first.y * c) * unit,
      last.y - (first.x * b + first.y * d) * unit,
      joined,
    );
    last.code = joined;
    last.end = this.out.length;
    return true;
  }

  /** Where no font can join them, a span tells readers that the last glyph and the next one are one text. */
  private joinLast(): void {
    const { last, out } = this;
    if (this.isInSpan || last.text === '' || last.end !== out.length || !last.font) return;
    this.takeBack();
    this.endArray();
    const text = typeof last.text === 'number' ? String.fromCodePoint(last.text) : last.text;
    out.text(`/Span<</ActualText${pdfText(text)}>>BDC\n`);
    this.isInSpan = true;
    const { font, size, x, y, code } = last;
    this.font = null;
    this.write(font, size, this.a, this.b, this.c, this.d, x, y, code);
  }

  private begin(font: PdfFont, size: number, a: number, b: number, c: number, d: number, x: number, y: number): void {
    this.endArray();
    const { out } = this;
    if (font !== this.font || size !== this.size) out.text(`/${font.name} `).number(size).text('Tf\n');
    this.font = font;
    this.size = size;
    this.a = a;
    this.b = b;
    this.c = c;
    this.d = d;
    this.x = x;
    this.y = y;
    this.advance = 0;
    out.number(a, 5).number(b, 5).number(c, 5).number(d, 5).number(x).number(y).text('Tm\n');
  }

  /**
   * One glyph by its code, with its origin at (x, y) and the text's directions (a, b) and (c, d). Everything is in the
   * units of the content. `text` is what the glyph stands for.
   */
  glyph(
    font: PdfFont,
    size: number,
    a: number,
    b: number,
    c: number,
    d: number,
    x: number,
    y: number,
    code: number,
    text: number | string,
  ): void {
    if (text !== '') this.endSpan();
    else if (this.isSameWay(a, b, c, d) && this.joinGlyph(font, size, x, y, code)) return;
    else this.joinLast();
    const { last, out } = this;
    if (!this.isOpen) {
      out.text('BT\n');
      this.isOpen = true;
      this.font = null;
    }
    last.start = out.length;
    last.wasInArray = this.isInArray;
    last.wasInString = this.isInString;
    last.lineX = this.x;
    last.lineY = this.y;
    last.advance = this.advance;
    last.isNewStyle = font !== this.font || size !== this.size || !this.isSameWay(a, b, c, d);
    this.write(font, size, a, b, c, d, x, y, code);
    last.font = font;
    last.size = size;
    last.x = x;
    last.y = y;
    last.code = code;
    last.text = text;
    last.end = out.length;
  }

  private isSameWay(a: number, b: number, c: number, d: number): boolean {
    return a === this.a && b === this.b && c === this.c && d === this.d;
  }

  private write(
    font: PdfFont,
    size: number,
    a: number,
    b: number,
    c: number,
    d: number,
    x: number,
    y: number,
    code: number,
  ): void {
    const isSame = font === this.font && size === this.size && this.isSameWay(a, b, c, d);
    let gap = Number.NaN;
    if (isSame) {
      const dx = x - this.x;
      const dy = y - this.y;
      const scale = 1000 / (size * (a * d - b * c));
      if (Math.abs((dy * a - dx * b) * scale) < tolerance) gap = (dx * d - dy * c) * scale - this.advance;
    }
    if (!(gap > furthestBack && gap < furthestOn)) {
      this.begin(font, size, a, b, c, d, x, y);
      gap = 0;
    }
    const { out } = this;
    if (!this.isInArray) {
      out.byte(91);
      this.isInArray = true;
    }
    if (Math.abs(gap) > tolerance) {
      this.endString();
      const step = Math.round(gap);
      out.number(-step, 0);
      this.advance += step;
    }
    if (!this.isInString) {
      out.byte(40);
      this.isInString = true;
    }
    const written = font.written(code);
    this.stringByte(written >> 8);
    this.stringByte(written & 255);
    this.advance += font.widthOf(code);
  }

  private stringByte(byte: number): void {
    // Brackets and backslashes; a carriage return would be read as a line feed.
    if (byte === 40 || byte === 41 || byte === 92) this.out.byte(92).byte(byte);
    else if (byte === 13) this.out.byte(92).byte(114);
    else this.out.byte(byte);
  }
}
