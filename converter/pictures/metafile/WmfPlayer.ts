import type { BitmapSource } from './bitmaps.ts';
import type { GdiContext, GdiObject } from './GdiContext.ts';
import { turnedColor } from './gdiObjects.ts';

/** The encodings of text by character set; the Western one for all others. */
const encodings: Readonly<Record<number, string>> = {
  77: 'macintosh',
  128: 'shift_jis',
  129: 'euc-kr',
  134: 'gbk',
  136: 'big5',
  161: 'windows-1253',
  162: 'windows-1254',
  163: 'windows-1258',
  177: 'windows-1255',
  178: 'windows-1256',
  186: 'windows-1257',
  204: 'windows-1251',
  222: 'windows-874',
  238: 'windows-1250',
};

const symbolCharset = 2;

/** The record in hand of a metafile of the older kind, and the objects that it has made. */
export class WmfPlayer {
  /** Each new object takes the first free place. */
  private readonly objects: (GdiObject | undefined)[] = [];
  at = 0;
  end = 0;

  constructor(
    readonly view: DataView,
    readonly bytes: Uint8Array,
    readonly context: GdiContext,
  ) {}

  /** A field by its number, each a 16-bit word. */
  word(index: number): number {
    return this.view.getInt16(this.at + 2 * index, true);
  }

  long(index: number): number {
    return this.view.getInt32(this.at + 2 * index, true);
  }

  color(index: number): number {
    return turnedColor(this.long(index));
  }

  /** Points lie with x before y; all other pairs the other way round. */
  points(index: number, count: number): { x: number; y: number }[] {
    const most = Math.max(0, (this.end - this.at - 2 * index) >> 2);
    return Array.from({ length: Math.min(count, most) }, (_, i) => ({
      x: this.word(index + 2 * i),
      y: this.word(index + 2 * i + 1),
    }));
  }

  add(object: GdiObject): void {
    const free = this.objects.indexOf(undefined);
    if (free < 0) this.objects.push(object);
    else this.objects[free] = object;
  }

  select(): void {
    this.context.select(this.objects[this.word(0)]);
  }

  delete(): void {
    const index = this.word(0);
    if (index >= 0 && index < this.objects.length) this.objects[index] = undefined;
  }

  /** Text in the character set of the current font. */
  text(at: number, length: number): string {
    const bytes = this.bytes.subarray(at, Math.min(this.end, at + Math.max(0, length)));
    const { charset, name } = this.context.state.font;
    // Symbol fonts know their characters by their bytes.
    if (charset === symbolCharset || /^symbol$/i.test(name)) return String.fromCharCode(...bytes);
    return new TextDecoder(encodings[charset] ?? 'windows-1252').decode(bytes);
  }

  /** The bitmap behind the given fields; nothing where the record ends there. */
  bitmap(index: number): BitmapSource | undefined {
    const headerAt = this.at + 2 * index;
    return headerAt + 12 <= this.end ? { bytes: this.bytes.subarray(0, this.end), headerAt } : undefined;
  }
}
