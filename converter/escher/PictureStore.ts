import { unzlibSync } from 'fflate';
import { canUnpackTo } from '#pravik/common/base/zip/unpackEntry.ts';
import { DrawingRecord } from './codes.ts';
import { LittleReader } from './LittleReader.ts';
import { type OfficeRecord, readRecord, readRecords } from './OfficeRecord.ts';

const emuPerInch = 914_400;
const identitySize = 16;

/** Kinds of pictures with the instance that says that they carry one identity; the next odd one carries two. */
const singleIdentity: ReadonlyMap<number, readonly number[]> = new Map([
  [DrawingRecord.metafile, [0x3d4]],
  [DrawingRecord.windowsMetafile, [0x216]],
  [DrawingRecord.macPicture, [0x542]],
  [DrawingRecord.jpeg, [0x46a, 0x6e2]],
  [DrawingRecord.otherJpeg, [0x46a, 0x6e2]],
  [DrawingRecord.png, [0x6e0]],
  [DrawingRecord.bitmap, [0x7a8]],
  [DrawingRecord.tiff, [0x6e4]],
]);

/** Metafiles of the older kind need a head that tells their size. */
function withHead(data: Uint8Array, bounds: readonly number[], width: number): Uint8Array {
  if (data[0] === 0xd7 && data[1] === 0xcd) return data;
  const [left = 0, top = 0, right = 0, bottom = 0] = bounds;
  const perInch = Math.round(((right - left) * emuPerInch) / (width || emuPerInch));
  const fits = bounds.every((value) => value >= -32_768 && value < 32_768) && perInch > 0 && perInch < 65_536;
  if (!fits || right <= left || bottom <= top) return data;
  const result = new Uint8Array(data.length + 22);
  const view = new DataView(result.buffer);
  view.setUint32(0, 0x9ac6cdd7, true);
  for (const [index, value] of bounds.entries()) view.setInt16(6 + index * 2, value, true);
  view.setUint16(14, perInch, true);
  let sum = 0;
  for (let at = 0; at < 20; at += 2) sum ^= view.getUint16(at, true);
  view.setUint16(20, sum, true);
  result.set(data, 22);
  return result;
}

/** A bitmap without its file head gets one. */
export function withBitmapHead(data: Uint8Array): Uint8Array {
  if (data[0] === 0x42 && data[1] === 0x4d) return data;
  const reader = new LittleReader(data);
  const headSize = reader.u32();
  const isOld = headSize === 12;
  const depth = reader.skip(isOld ? 6 : 10).u16();
  const compression = isOld ? 0 : reader.u32();
  const used = isOld ? 0 : reader.skip(12).u32();
  const colors = used || (depth <= 8 ? 2 ** depth : 0);
  const masks = headSize === 40 && compression === 3 ? 12 : 0;
  const result = new Uint8Array(data.length + 14);
  const view = new DataView(result.buffer);
  view.setUint16(0, 0x4d42, true);
  view.setUint32(2, result.length, true);
  view.setUint32(10, 14 + headSize + masks + colors * (isOld ? 3 : 4), true);
  result.set(data, 14);
  return result;
}

/** The picture file that a picture record holds. */
export function pictureOf(record: OfficeRecord): Uint8Array | undefined {
  const single = singleIdentity.get(record.type);
  if (!single) return undefined;
  const start = single.includes(record.instance) ? identitySize : identitySize * 2;
  const isMetafile = record.type <= DrawingRecord.macPicture;
  if (!isMetafile) {
    const data = record.data.subarray(start + 1);
    return record.type === DrawingRecord.bitmap ? withBitmapHead(data) : data;
  }
  const reader = new LittleReader(record.data, start);
  const size = reader.u32();
  const bounds = [reader.i32(), reader.i32(), reader.i32(), reader.i32()];
  const width = reader.i32();
  const isPacked = reader.skip(8).u8() === 0;
  let data = record.data.subarray(start + 34);
  if (isPacked) {
    if (!canUnpackTo(size, data)) return undefined;
    try {
      data = unzlibSync(data, { out: new Uint8Array(size) });
    } catch {
      return undefined;
    }
  }
  return record.type === DrawingRecord.windowsMetafile ? withHead(data, bounds, width) : data;
}

/** The pictures that the drawings of a document share. */
export class PictureStore {
  private readonly entries: readonly OfficeRecord[];
  private readonly delayed: Uint8Array | undefined;
  private readonly known = new Map<number, Uint8Array | undefined>();

  /** Large pictures lie in a stream of their own, or behind the text: `delayed`. */
  constructor(allDrawings: OfficeRecord | undefined, delayed?: Uint8Array) {
    this.entries = allDrawings?.child(DrawingRecord.pictureStore)?.children ?? [];
    this.delayed = delayed;
  }

  /** The picture with a number, counted from one. The same number gives the same bytes. */
  get(number: number): Uint8Array | undefined {
    if (!this.known.has(number)) this.known.set(number, this.read(this.entries[number - 1]));
    return this.known.get(number);
  }

  private read(entry: OfficeRecord | undefined): Uint8Array | undefined {
    if (!entry) return undefined;
    if (entry.type !== DrawingRecord.storedPicture) return pictureOf(entry);
    const reader = entry.reader().skip(28);
    const place = reader.u32();
    const nameSize = reader.skip(1).u8();
    const within = readRecords(entry.data.subarray(36 + nameSize))[0];
    const record = within ?? (this.delayed && readRecord(this.delayed, place));
    return record && pictureOf(record);
  }
}
