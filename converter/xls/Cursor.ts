import type { LetterDecoder } from '#pravik/common/base/codecs/firstPages.ts';

/** How a file keeps its letters: older ones in a code page, newer ones in Unicode. */
export interface TextForm {
  isOld: boolean;
  /** The first program told the look of a cell in the cell itself. */
  isOldest?: boolean;
  /** The first programs had one sheet in a file. */
  isEarly?: boolean;
  decoder: LetterDecoder;
}

export interface TextRun {
  start: number;
  font: number;
}

/** How a text is read aloud: letters for each of its parts. */
export interface Reading {
  readonly script: number;
  readonly alignment: number;
  readonly pieces: readonly { readonly from: number; readonly to: number; readonly words: string }[];
}

/** A text, and the fonts that begin within it. */
export interface RichText {
  text: string;
  runs: readonly TextRun[];
  reading?: Reading | undefined;
}

const utf16 = new TextDecoder('utf-16le');
const Letters = { wide: 1, hasPhonetics: 4, hasRuns: 8 } as const;

/** Reads the body of a record. Reading past its end is a `RangeError`. */
export class Cursor {
  pos = 0;
  readonly bytes: Uint8Array;
  readonly form: TextForm;
  /** Where the records begin that continue this one. */
  readonly breaks: readonly number[];
  private readonly view: DataView;
  private nextBreak = 0;

  constructor(bytes: Uint8Array, form: TextForm, breaks: readonly number[] = []) {
    this.bytes = bytes;
    this.form = form;
    this.breaks = breaks;
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  /** Another cursor in the same record. */
  at(pos: number): Cursor {
    const other = new Cursor(this.bytes, this.form, this.breaks);
    other.pos = pos;
    return other;
  }

  get left(): number {
    return this.bytes.length - this.pos;
  }

  byte(): number {
    return this.view.getUint8(this.pos++);
  }

  short(): number {
    this.pos += 2;
    return this.view.getUint16(this.pos - 2, true);
  }

  signedShort(): number {
    return (this.short() << 16) >> 16;
  }

  long(): number {
    this.pos += 4;
    return this.view.getUint32(this.pos - 4, true);
  }

  double(): number {
    this.pos += 8;
    return this.view.getFloat64(this.pos - 8, true);
  }

  skip(count: number): void {
    this.pos += count;
  }

  take(count: number): Uint8Array {
    if (count > this.left) throw new RangeError('the record is too short');
    this.pos += count;
    return this.bytes.subarray(this.pos - count, this.pos);
  }

  /** A text behind its length, which takes one byte or two. */
  text(lengthBytes: 1 | 2 = 2): string {
    return this.letters(lengthBytes === 1 ? this.byte() : this.short()).text;
  }

  /** A text of a known length, with its fonts. */
  letters(count: number): RichText {
    if (this.form.isOld) return { text: this.form.decoder.decode(this.take(count)), runs: [] };
    // Some programs end a record with the length of an empty one.
    if (count === 0 && this.left === 0) return { text: '', runs: [] };
    const flags = this.byte();
    const runCount = flags & Letters.hasRuns ? this.short() : 0;
    const phonetics = flags & Letters.hasPhonetics ? this.long() : 0;
    const text = this.characters(count, (flags & Letters.wide) !== 0);
    const runs: TextRun[] = [];
    for (let i = 0; i < runCount; i++) runs.push({ start: this.short(), font: this.short() });
    const reading = phonetics > 0 ? readReading(this.at(this.pos)) : undefined;
    this.skip(phonetics);
    return { text, runs, reading };
  }

  /** Letters without a head. Where the record is continued, a byte tells anew how wide they are. */
  characters(count: number, isWide: boolean): string {
    const { breaks, bytes, view } = this;
    let wide = isWide;
    let text = '';
    for (let missing = count; missing > 0; ) {
      while (this.nextBreak < breaks.length && breaks[this.nextBreak]! < this.pos) this.nextBreak++;
      if (breaks[this.nextBreak] === this.pos) {
        wide = (this.byte() & Letters.wide) !== 0;
        this.nextBreak++;
      }
      const end = breaks[this.nextBreak] ?? bytes.length;
      const amount = Math.min(missing, Math.floor((end - this.pos) / (wide ? 2 : 1)));
      if (amount <= 0) throw new RangeError('a text is too short');
      for (let i = 0; i < amount; i++) {
        text += String.fromCharCode(wide ? view.getUint16(this.pos + i * 2, true) : bytes[this.pos + i]!);
      }
      this.pos += wide ? amount * 2 : amount;
      missing -= amount;
    }
    return text;
  }
}

function readReading(body: Cursor): Reading | undefined {
  if (body.left < 14 || body.short() !== 1) return undefined;
  body.skip(4);
  const flags = body.short();
  const count = body.short();
  body.skip(2);
  const length = body.short();
  if (count === 0 || body.left < length * 2 + count * 6) return undefined;
  const words = utf16.decode(body.take(length * 2));
  const starts = Array.from({ length: count }, () => ({ at: body.short(), from: body.short(), count: body.short() }));
  const pieces = starts.map(({ at, from, count: letters }, index) => ({
    ...{ from, to: from + letters },
    words: words.slice(at, starts[index + 1]?.at),
  }));
  return { script: flags & 3, alignment: (flags >> 2) & 3, pieces };
}
