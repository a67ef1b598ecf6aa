/*
 * Translates PICT drawing commands into records of an enhanced metafile. run takes the commands
 * one by one in the order of the stream: some only store state, such as pen, colours, patterns,
 * fonts and the last form, and others draw with what is stored by then. Coordinates stay in the
 * picture's own units until place or underPen turns them into whole metafile units. finish comes
 * last and gives the bytes, or nothing if nothing visible was drawn.
 */
import { EmfRecord, EmfWriter, fontLook, ints, textBlock, unitsOfPoint } from './metafile/EmfWriter.ts';

type Point = readonly [x: number, y: number];
interface Corners {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** What a command does with a form. */
const Verb = { frame: 0, paint: 1, erase: 2, fill: 4 } as const;

/**
 * Used for font numbers that the picture has not named itself with command 0x2c; a number found in
 * neither place becomes Arial.
 */
const fonts: Readonly<Record<number, string>> = {
  2: 'Times New Roman',
  4: 'Courier New',
  20: 'Times New Roman',
  22: 'Courier New',
  23: 'Symbol',
};
/** The eight colours of the first screens. */
const oldColors: Readonly<Record<number, number>> = {
  30: 0xffffff,
  69: 0xffff00,
  137: 0xff00ff,
  205: 0xff0000,
  273: 0x00ffff,
  341: 0x00ff00,
  409: 0x0000ff,
};

/**
 * Selected so that outlines get no filling and filled forms no outline.
 */
const nullPen = [ints(5, 0, 0, 0)];
const nullBrush = [ints(1, 0, 0)];
/** Metafiles have blue first. */
const reversed = (color: number): number => ((color & 255) << 16) | (color & 0xff00) | (color >> 16);

/** What such a picture draws with lines, forms and texts, as a metafile. */
export class PictDrawing {
  private readonly target = new EmfWriter();
  private isEmpty = true;
  private penSize: Point = [1, 1];
  /**
   * Both colours are kept as 0xRRGGBB and are reversed only when they are written.
   */
  private front = 0;
  private back = 0xffffff;
  /** How much of a pattern is drawn in the front colour. */
  private penShare = 1;
  private fillShare = 1;
  /**
   * Where the last line ended: commands 0x21 and 0x23 go on from here.
   */
  private pen: Point = [0, 0];
  /**
   * The start of the last text, not its end: the offsets of the next one count from it.
   */
  private textAt: Point = [0, 0];
  private font = 0;
  private face = 0;
  private size = 12;
  private readonly fontNames = new Map<number, string>();
  private readonly letters = new TextDecoder('macintosh');
  private rounding: Point = [0, 0];
  /**
   * Rectangles, rounded ones, ellipses and arcs share this box, so a command for the form before
   * can reuse one that another kind has set.
   */
  private box: Corners = { left: 0, top: 0, right: 0, bottom: 0 };
  private points: readonly Point[] = [];

  constructor(
    private readonly left: number,
    private readonly top: number,
  ) {
    this.target.add(EmfRecord.backgroundMode, ints(1));
    this.target.add(EmfRecord.textAlign, ints(24));
  }

  /** Takes a command with what follows it. Those that draw nothing here are passed over. */
  run(command: number, view: DataView): void {
    const word = (at: number): number => view.getInt16(at);
    // The stream has y before x, with the high byte first: the words 10, 20 give the point [20,
    // 10].
    const point = (at: number): Point => [word(at + 2), word(at)];
    const step = (at: number): Point => [this.pen[0] + view.getInt8(at), this.pen[1] + view.getInt8(at + 1)];
    // Counts the set bits of an 8 by 8 pattern. byte &= byte - 1 clears the lowest set bit, so the
    // inner loop runs once for each; a chequered pattern has 32 and gives 0.5.
    const share = (): number => {
      let bits = 0;
      for (let at = 0; at < 8; at++) for (let byte = view.getUint8(at); byte; byte &= byte - 1) bits++;
      return bits / 64;
    };
    // Each channel is a 16-bit word of which the high byte is kept: ffff 8000 0000 becomes
    // 0xff8000.
    const color = (): number => ((view.getUint8(0) << 16) | (view.getUint8(2) << 8) | view.getUint8(4)) >>> 0;
    if (command === 0x03) this.font = word(0);
    else if (command === 0x04) this.face = view.getUint8(0);
    else if (command === 0x07) this.penSize = point(0);
    else if (command === 0x09) this.penShare = share();
    else if (command === 0x0a) this.fillShare = share();
    else if (command === 0x0b) this.rounding = point(0);
    else if (command === 0x0d) this.size = word(0) || 12;
    else if (command === 0x0e) this.front = oldColors[view.getUint32(0)] ?? 0;
    else if (command === 0x0f) this.back = oldColors[view.getUint32(0)] ?? 0;
    else if (command === 0x1a) this.front = color();
    else if (command === 0x1b) this.back = color();
    else if (command === 0x20) this.line(point(0), point(4));
    else if (command === 0x21) this.line(this.pen, point(0));
    else if (command === 0x22) {
      // The pen must move first, because step counts from it: with the pen at 10, 10 the bytes 5
      // and -3 lead to 15, 7.
      this.pen = point(0);
      this.line(this.pen, step(4));
    } else if (command === 0x23) this.line(this.pen, step(0));
    else if (command >= 0x28 && command <= 0x2b) this.text(command, view);
    else if (command === 0x2c) {
      const name = new Uint8Array(view.buffer, view.byteOffset + 5, view.getUint8(4));
      this.fontNames.set(word(2), this.letters.decode(name));
    } else if (command >= 0x30 && command <= 0x7f) this.form(command, view);
  }

  /** The picture; nothing where no line, form or text was drawn. */
  finish(width: number, height: number): Uint8Array | undefined {
    // Written as a negation so that NaN is turned away too.
    if (this.isEmpty || !(width > 0 && height > 0)) return undefined;
    return this.target.finish(Math.round(width * unitsOfPoint), Math.round(height * unitsOfPoint));
  }

  private place([x, y]: Point): [number, number] {
    return [Math.round((x - this.left) * unitsOfPoint), Math.round((y - this.top) * unitsOfPoint)];
  }

  /** Patterns of two colours are as dark as they look. */
  private mixed(share: number): number {
    // Mixes one channel and puts it back in its place: a quarter of black on white gives 255 *
    // 0.75, rounded to 191.
    const part = (shift: number): number =>
      Math.round(((this.front >> shift) & 255) * share + ((this.back >> shift) & 255) * (1 - share)) << shift;
    return reversed(part(16) | part(8) | part(0));
  }

  private takePen(): void {
    const width = Math.round(Math.max(...this.penSize) * unitsOfPoint);
    this.target.select(EmfRecord.pen, ints(0, width, 0, this.mixed(this.penShare)));
    this.target.select(EmfRecord.brush, ...nullBrush);
  }

  /** The pen hangs from its upper left corner. */
  private underPen([x, y]: Point): [number, number] {
    // Metafile lines run through the middle of their stroke, so points move by half the pen: with
    // a pen of 4 by 4, a line at 10 runs at 12 and covers 10 to 14.
    return this.place([x + this.penSize[0] / 2, y + this.penSize[1] / 2]);
  }

  private line(from: Point, to: Point): void {
    // The pen moves even where it has no size and draws nothing, since the next line may begin
    // here.
    this.pen = to;
    if (!this.penSize[0] && !this.penSize[1]) return;
    this.takePen();
    this.target.add(EmfRecord.polyline, ints(0, 0, -1, -1, 2, ...this.underPen(from), ...this.underPen(to)));
    this.isEmpty = false;
  }

  private text(command: number, view: DataView): void {
    const [x, y] = this.textAt;
    // Where the length byte stands: behind a whole point (4 bytes), one offset (1) or two (2). The
    // letters follow it.
    const offset = [4, 1, 1, 2][command - 0x28]!;
    if (command === 0x28) this.textAt = [view.getInt16(2), view.getInt16(0)];
    else if (command === 0x29) this.textAt = [x + view.getUint8(0), y];
    else if (command === 0x2a) this.textAt = [x, y + view.getUint8(0)];
    else this.textAt = [x + view.getUint8(0), y + view.getUint8(1)];
    const text = this.letters.decode(new Uint8Array(view.buffer, view.byteOffset + offset + 1, view.getUint8(offset)));
    // Blank text is left out only after textAt has moved, or the texts behind it would shift.
    if (!text.trim()) return;
    const name = this.fontNames.get(this.font) ?? fonts[this.font] ?? 'Arial';
    this.target.select(EmfRecord.font, fontLook(name, this.size * unitsOfPoint, this.face));
    this.target.add(EmfRecord.textColor, ints(reversed(this.front)));
    this.target.add(EmfRecord.text, ...textBlock(text, ...this.place(this.textAt)));
    this.isEmpty = false;
  }

  /** Commands go by forms: each has its verbs, and from the eighth on the same ones for the form before. */
  private form(command: number, view: DataView): void {
    // Command 0x49, for example, is kind 4 with verb 1 and the bit for the same form: it paints
    // the last box with rounded corners.
    const kind = command >> 4;
    const verb = command & 7;
    const isSame = (command & 8) !== 0;
    if (kind === 7 && !isSame) {
      // The size counts itself and the polygon's box, 10 bytes in all, then 4 for each point: a
      // size of 26 means 4 points. Smaller sizes give none.
      const count = Math.max(0, (view.getUint16(0) - 10) >> 2);
      this.points = Array.from({ length: count }, (_, at) => [view.getInt16(12 + 4 * at), view.getInt16(10 + 4 * at)]);
    } else if (!isSame) {
      const [top, left, bottom, right] = [0, 2, 4, 6].map((at) => view.getInt16(at)) as [
        number,
        number,
        number,
        number,
      ];
      this.box = { left, top, right, bottom };
    }
    // Other verbs draw nothing, but their form is stored by now for commands that repeat it.
    if (verb !== Verb.frame && verb !== Verb.paint && verb !== Verb.erase && verb !== Verb.fill) return;
    if (verb === Verb.frame) this.takePen();
    else {
      const share = verb === Verb.erase ? 0 : verb === Verb.paint ? this.penShare : this.fillShare;
      this.target.select(EmfRecord.pen, ...nullPen);
      this.target.select(EmfRecord.brush, ints(0, this.mixed(share), 0));
    }
    // Erasing alone does not make a picture.
    if (verb !== Verb.erase) this.isEmpty = false;
    const at = (point: Point): [number, number] => (verb === Verb.frame ? this.underPen(point) : this.place(point));
    if (kind === 7) {
      const places = this.points.flatMap(at);
      // The outline of a form ends where its points do.
      const type = verb === Verb.frame ? EmfRecord.polyline : EmfRecord.polygon;
      this.target.add(type, ints(0, 0, -1, -1, this.points.length, ...places));
      return;
    }
    const { left, top, right, bottom } = this.box;
    // Outlines lie within their boxes.
    const [wide, high] = verb === Verb.frame ? this.penSize : [0, 0];
    // With a pen of 2, the outline of a box from 0 to 10 runs from 1 to 9, so its stroke covers
    // exactly 0 to 10.
    const box = [...at([left, top]), ...at([right - wide, bottom - high])];
    // Kind 7 has returned above, so what is left after 3, 4 and 5 is an arc. Its angles follow the
    // box at bytes 8 and 10, or stand at 0 and 2 where the box is not repeated.
    if (kind === 3) this.target.add(EmfRecord.rectangle, ints(...box));
    else if (kind === 4) {
      const corner = this.rounding.map((length) => Math.round(length * unitsOfPoint));
      this.target.add(EmfRecord.roundRectangle, ints(...box, ...corner));
    } else if (kind === 5) this.target.add(EmfRecord.ellipse, ints(...box));
    else this.arc(verb === Verb.frame, box, view.getInt16(isSame ? 0 : 8), view.getInt16(isSame ? 2 : 10));
  }

  /** Angles begin at the top and go clockwise; those of metafiles go the other way. */
  private arc(isLine: boolean, box: readonly number[], start: number, sweep: number): void {
    const [left, top, right, bottom] = box as [number, number, number, number];
    // A point on the ellipse, by its angle from the top: in a box from 0 to 100, 90 degrees give
    // 100, 50.
    const ray = (angle: number): number[] => {
      const turn = (angle * Math.PI) / 180;
      const [x, y] = [(left + right) / 2, (top + bottom) / 2];
      return [x + (Math.sin(turn) * (right - left)) / 2, y - (Math.cos(turn) * (bottom - top)) / 2].map(Math.round);
    };
    // Swapping the ends turns the direction round: start 0 with sweep 90 is drawn from 90 back to
    // 0. A negative sweep runs that way already.
    const [first, last] = sweep < 0 ? [start, start + sweep] : [start + sweep, start];
    this.target.add(isLine ? EmfRecord.arc : EmfRecord.pie, ints(...box, ...ray(first), ...ray(last)));
  }
}
