/** Gives the format that a protected cell keeps when its content goes; null where it keeps none. */
export type LockedFormatOf = (xfIndex: number) => number | null;

/** Most columns of a wide sheet have few cells. */
const firstCount = 4;
const leastCount = 32;
const growth = 1.5;
const formatMask = 0xff_ffff;
const initFlag = 1 << 24;

let writes = 0;
/** The number of the last change of any store: later ones have higher numbers. */
export const lastWrite = (): number => writes;

/** Records of one size by their index, held in one buffer from the first index in use to the last. */
export class SheetMemory {
  dataBuffer: ArrayBuffer | null = null;
  dataUint8: Uint8Array = noBytes;
  dataFloat: Float64Array = noFloats;
  dataInt32: Int32Array = noIntegers;
  indexA = -1;
  indexB = -1;
  /** The number of the last change. */
  written = ++writes;
  readonly structSize: number;
  readonly maxIndex: number;

  constructor(structSize: number, maxIndex: number) {
    this.structSize = (structSize + 7) & ~7;
    this.maxIndex = maxIndex;
    if (this.structSize !== structSize)
      console.warn(
        `SheetMemory: structSize must be a multiple of 8. Adjusted from ${structSize} to ${this.structSize}`,
      );
  }

  getAllocatedCount(): number {
    return this.dataBuffer ? Math.floor(this.dataBuffer.byteLength / this.structSize) : 0;
  }

  /** Makes the index one that has a record. */
  checkIndex(index: number): void {
    const { maxIndex, structSize } = this;
    const wanted = Math.min(index, maxIndex);
    if (!this.dataBuffer) {
      this.indexA = wanted;
      this.indexB = wanted;
      this.setBuffer(new ArrayBuffer(Math.min(firstCount, maxIndex - wanted + 1) * structSize));
    } else if (wanted > this.indexB) {
      const allocated = this.getAllocatedCount();
      if (wanted > this.indexA + allocated - 1) {
        const needed = Math.max(leastCount, Math.trunc(growth * allocated), wanted - this.indexA + 1);
        this.grow(Math.min(needed, maxIndex - this.indexA + 1), 0);
      }
      this.indexB = wanted;
    } else if (wanted < this.indexA) {
      const first = Math.max(0, wanted);
      const added = this.indexA - first;
      this.indexA = first;
      this.grow(this.getAllocatedCount() + added, added);
    }
  }

  private setBuffer(buffer: ArrayBuffer): void {
    this.dataBuffer = buffer;
    this.dataUint8 = new Uint8Array(buffer);
    this.dataFloat = new Float64Array(buffer);
    this.dataInt32 = new Int32Array(buffer);
  }

  /** Makes room for that many records, the old ones behind as many empty ones. */
  private grow(count: number, before: number): void {
    const old = this.dataUint8;
    this.setBuffer(new ArrayBuffer(count * this.structSize));
    this.dataUint8.set(old, before * this.structSize);
  }

  private drop(): void {
    this.dataBuffer = null;
    this.dataUint8 = noBytes;
    this.dataFloat = noFloats;
    this.dataInt32 = noIntegers;
    this.indexA = -1;
    this.indexB = -1;
  }

  hasIndex(index: number): boolean {
    return this.indexA <= index && index <= this.indexB;
  }

  getMinIndex(): number {
    return this.indexA;
  }

  getMaxIndex(): number {
    return this.indexB;
  }

  getInt32(index: number, offset: number): number {
    return this.dataInt32[((index - this.indexA) * this.structSize + offset) >> 2]!;
  }

  setInt32(index: number, offset: number, value: number): void {
    this.written = ++writes;
    this.dataInt32[((index - this.indexA) * this.structSize + offset) >> 2] = value;
  }

  getFloat64(index: number, offset: number): number {
    return this.dataFloat[((index - this.indexA) * this.structSize + offset) >> 3]!;
  }

  setFloat64(index: number, offset: number, value: number): void {
    this.written = ++writes;
    this.dataFloat[((index - this.indexA) * this.structSize + offset) >> 3] = value;
  }

  clone(): SheetMemory {
    const copy = new SheetMemory(this.structSize, this.maxIndex);
    if (this.dataBuffer) copy.setBuffer(this.dataBuffer.slice(0));
    copy.indexA = this.indexA;
    copy.indexB = this.indexB;
    return copy;
  }

  /** Some of the records, at the same places. */
  part(first: number, count: number): SheetMemory {
    const copy = new SheetMemory(this.structSize, this.maxIndex);
    copy.copyRange(this, first, first, count);
    return copy;
  }

  /** Takes records out; the later ones move down. */
  deleteRange(start: number, deleteCount: number): void {
    this.written = ++writes;
    const { indexA, indexB, structSize, dataUint8 } = this;
    const last = start + deleteCount - 1;
    if (start > indexB || deleteCount <= 0) return;
    if (last < indexA) {
      this.indexA -= deleteCount;
      this.indexB -= deleteCount;
    } else if (start <= indexA && last >= indexB) this.drop();
    else if (start <= indexA) {
      dataUint8.copyWithin(0, (last + 1 - indexA) * structSize);
      dataUint8.fill(0, (indexB - last) * structSize);
      this.indexA = start;
      this.indexB -= deleteCount;
    } else if (last >= indexB) {
      dataUint8.fill(0, (start - indexA) * structSize);
      this.indexB = start - 1;
    } else {
      dataUint8.copyWithin((start - indexA) * structSize, (last + 1 - indexA) * structSize);
      dataUint8.fill(0, (indexB - indexA + 1 - deleteCount) * structSize);
      this.indexB -= deleteCount;
    }
  }

  /** Opens a gap of empty records; the later ones move up. */
  insertRange(start: number, insertCount: number): void {
    this.written = ++writes;
    if (start > this.indexB || insertCount <= 0) return;
    if (start <= this.indexA) {
      this.indexA += insertCount;
      this.indexB += insertCount;
      return;
    }
    this.checkIndex(this.indexB + insertCount);
    const { indexA, indexB, structSize, dataUint8 } = this;
    const end = (indexB + 1 - indexA) * structSize;
    const from = (start - indexA) * structSize;
    const to = Math.min(from + insertCount * structSize, end);
    dataUint8.copyWithin(to, from, Math.max(end - insertCount * structSize, from));
    dataUint8.fill(0, from, to);
  }

  /**
   * Copies records of a store, which may be this one. The whole target is emptied first. What an insertion has moved past the end
   * stays behind: only its undo asks for that.
   */
  copyRange(source: SheetMemory, startFrom: number, startTo: number, count: number): void {
    this.written = ++writes;
    const first = Math.max(startFrom, source.indexA);
    const { structSize, maxIndex } = this;
    const last = Math.min(startFrom + count - 1, source.indexB, maxIndex - startTo + startFrom);
    const bytes =
      source.dataBuffer && first <= last
        ? source.dataUint8.slice((first - source.indexA) * structSize, (last + 1 - source.indexA) * structSize)
        : null;
    this.clear(startTo, startTo + count);
    if (!bytes) return;
    const target = startTo + first - startFrom;
    this.checkIndex(target);
    this.checkIndex(target + last - first);
    this.dataUint8.set(bytes, (target - this.indexA) * structSize);
  }

  /** Gives some records the content of others, which a store had before. */
  copyRecords(source: SheetMemory, from: readonly number[], to: readonly number[]): void {
    this.written = ++writes;
    const words = this.structSize >> 2;
    let [first, last] = [Number.POSITIVE_INFINITY, -1];
    for (const [place, index] of to.entries())
      if (source.hasIndex(from[place]!)) {
        first = Math.min(first, index);
        last = Math.max(last, index);
      }
    if (last >= 0) {
      this.checkIndex(first);
      this.checkIndex(last);
    }
    for (const [place, index] of to.entries()) {
      if (!this.hasIndex(index)) continue;
      const known = from[place]!;
      const hasRecord = source.hasIndex(known);
      const start = (index - this.indexA) * words;
      const old = (known - source.indexA) * words;
      for (let word = 0; word < words; word++)
        this.dataInt32[start + word] = hasRecord ? source.dataInt32[old + word]! : 0;
    }
  }

  /** Gives that many records the content of one. */
  setAreaByRow(from: number, to: number, toCount: number): void {
    this.written = ++writes;
    if (!this.hasIndex(from)) return;
    const { structSize } = this;
    const at = (from - this.indexA) * structSize;
    const record = this.dataUint8.slice(at, at + structSize);
    this.checkIndex(to + toCount - 1);
    const end = Math.min(to + toCount - 1, this.indexB);
    for (let index = to; index <= end; index++) this.dataUint8.set(record, (index - this.indexA) * structSize);
  }

  clear(start: number, end: number): void {
    this.written = ++writes;
    const first = Math.max(start, this.indexA);
    const last = Math.min(end, this.indexB + 1);
    if (this.dataBuffer && first < last)
      this.dataUint8.fill(0, (first - this.indexA) * this.structSize, (last - this.indexA) * this.structSize);
  }

  /** Empties records of cells, but for formats that say whether a cell may be edited. */
  clearExceptLocked(start: number, end: number, getLockedOnlyXfIndex?: LockedFormatOf): void {
    const first = Math.max(start, this.indexA);
    const last = Math.min(end, this.indexB + 1);
    for (let index = first; index < last; index++) {
      const xfIndex = this.getInt32(index, 0) & formatMask;
      this.clear(index, index + 1);
      const kept = xfIndex > 0 && getLockedOnlyXfIndex ? getLockedOnlyXfIndex(xfIndex) : null;
      if (kept !== null) this.setInt32(index, 0, kept | initFlag);
    }
  }
}

const noBytes = new Uint8Array(0);
const noFloats = new Float64Array(0);
const noIntegers = new Int32Array(0);
