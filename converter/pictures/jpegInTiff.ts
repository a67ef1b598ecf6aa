import { joinBytes } from '#pravik/common/base/joinBytes.ts';
import { PictureError } from './Pixels.ts';
import { Compression, Photometric, Tag, TiffDirectory } from './TiffDirectory.ts';

const jpegMarker = { start: 0xd8, end: 0xd9, frame: 0xc0, scan: 0xda, restart: 0xd0, interval: 0xdd, adobe: 0xee };

interface JpegStrip {
  /** What stands before the scan, without the start of the file. */
  head: Uint8Array;
  scan: Uint8Array;
  /** Where the frame stands in the head. */
  frame: number;
}

function splitJpeg(bytes: Uint8Array): JpegStrip {
  let frame = -1;
  for (let at = 2; at + 4 < bytes.length; at += 2 + ((bytes[at + 2]! << 8) | bytes[at + 3]!)) {
    const marker = bytes[at + 1]!;
    if (bytes[at] !== 0xff) break;
    if (marker >= jpegMarker.frame && marker <= jpegMarker.frame + 2) frame = at - 2;
    if (marker !== jpegMarker.scan || frame < 0) continue;
    const end = bytes.at(-1) === jpegMarker.end && bytes.at(-2) === 0xff ? bytes.length - 2 : bytes.length;
    return { head: bytes.subarray(2, at), scan: bytes.subarray(at, end), frame };
  }
  throw new PictureError('a damaged TIFF picture');
}

/**
 * The JPEG picture that a file holds instead of pixels; nothing where it holds none. Its strips become one picture with
 * a restart between them.
 */
export function jpegInTiff(bytes: Uint8Array): Uint8Array<ArrayBuffer> | undefined {
  const entries = new TiffDirectory(bytes);
  if (entries.one(Tag.Compression, 0) !== Compression.Jpeg) return undefined;
  const { data, height, columns } = entries.blocks();
  const [width, fullHeight] = [entries.one(Tag.Width, 0), entries.one(Tag.Height, 0)];
  const isRgb = entries.one(Tag.Photometric, Photometric.YCbCr) === Photometric.Rgb;
  if (columns > 1 || entries.one(Tag.Planes, 1) === 2 || (isRgb && entries.one(Tag.Channels, 3) > 3)) {
    throw new PictureError('a TIFF picture of an unknown kind');
  }
  const strips = data.map(splitJpeg);
  const { head, frame } = strips[0]!;
  const ownHead = head.slice();
  ownHead.set([fullHeight >> 8, fullHeight & 255], frame + 5);
  // The first colour has the most samples: it tells how many pixels are stored together.
  const [sizeX, sizeY] = head[frame + 9]! > 1 ? [8 * (head[frame + 11]! >> 4), 8 * (head[frame + 11]! & 15)] : [8, 8];
  const interval = Math.ceil(width / sizeX) * Math.ceil(height / sizeY);
  if (strips.length > 1 && (interval > 0xffff || height % sizeY > 0)) {
    throw new PictureError('a TIFF picture of an unknown kind');
  }
  const tables = entries.data(Tag.JpegTables);
  const adobe = [0xff, jpegMarker.adobe, 0, 14, ...new TextEncoder().encode('Adobe'), 0, 100, 0, 0, 0, 0, 0];
  const parts: ArrayLike<number>[] = [
    [0xff, jpegMarker.start],
    isRgb ? adobe : [],
    tables && tables.length > 4 ? tables.subarray(2, -2) : [],
    ownHead,
    strips.length > 1 ? [0xff, jpegMarker.interval, 0, 4, interval >> 8, interval & 255] : [],
  ];
  strips.forEach(({ scan }, index) => {
    const scanHead = 2 + ((scan[2]! << 8) | scan[3]!);
    if (index > 0) parts.push([0xff, jpegMarker.restart + ((index - 1) & 7)]);
    parts.push(index > 0 ? scan.subarray(scanHead) : scan);
  });
  parts.push([0xff, jpegMarker.end]);
  return joinBytes(parts);
}
