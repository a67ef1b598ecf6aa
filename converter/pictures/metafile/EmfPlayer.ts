import type { CMatrix } from '#pravik/common/graphics/CMatrix.ts';
import { matrixOf } from '../../drawing/matrix.ts';
import type { BitmapSource } from './bitmaps.ts';
import type { GdiContext, GdiObject } from './GdiContext.ts';
import { stockObject, turnedColor } from './gdiObjects.ts';

/** Plays the records of an enhanced metafile. */
export class EmfPlayer {
  private readonly objects = new Map<number, GdiObject>();
  /** The record in hand: where its data begin and where it ends. */
  at = 0;
  end = 0;

  constructor(
    readonly view: DataView,
    readonly bytes: Uint8Array,
    readonly context: GdiContext,
  ) {}

  int(offset: number): number {
    return this.view.getInt32(this.at + offset, true);
  }

  short(offset: number): number {
    return this.view.getInt16(this.at + offset, true);
  }

  float(offset: number): number {
    return this.view.getFloat32(this.at + offset, true);
  }

  color(offset: number): number {
    return turnedColor(this.int(offset));
  }

  matrix(offset: number): CMatrix {
    const [a, b, c, d, e, f] = [0, 4, 8, 12, 16, 20].map((step) => this.float(offset + step));
    return matrixOf(a!, b!, c!, d!, e!, f!);
  }

  /** A list of points, of 16 or 32 bits each number. A count beyond the record is cut. */
  points(offset: number, count: number, isShort: boolean): { x: number; y: number }[] {
    const size = isShort ? 4 : 8;
    const most = Math.max(0, Math.floor((this.end - this.at - offset) / size));
    return Array.from({ length: Math.min(count, most) }, (_, i) => {
      const at = offset + i * size;
      return isShort ? { x: this.short(at), y: this.short(at + 2) } : { x: this.int(at), y: this.int(at + 4) };
    });
  }

  setObject(index: number, object: GdiObject): void {
    this.objects.set(index, object);
  }

  /** The object that a field names: one that the metafile made, or one that every device has. */
  object(offset: number): GdiObject | undefined {
    const index = this.int(offset) >>> 0;
    return index >= 0x80000000 ? stockObject(index & 0xff) : this.objects.get(index);
  }

  deleteObject(): void {
    this.objects.delete(this.int(0));
  }

  /** The bitmap that a record holds, by the offsets and sizes of its header and its pixels. */
  bitmap(headerField: number): BitmapSource | undefined {
    const [headerOffset, headerSize, pixelOffset, pixelSize] = [0, 4, 8, 12].map((step) =>
      this.int(headerField + step),
    );
    if (!headerSize || !pixelSize) return undefined;
    // Offsets count from the record's first byte.
    const record = this.at - 8;
    return { bytes: this.bytes, headerAt: record + headerOffset!, pixelsAt: record + pixelOffset! };
  }
}
