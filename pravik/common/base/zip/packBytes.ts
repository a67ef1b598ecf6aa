import { Deflate, type DeflateOptions, deflateSync, Zlib, zlibSync } from 'fflate';
import { joinBytes } from '../joinBytes.ts';
import { signOfLongWork } from '../signOfLife.ts';

// Photos without losses take many seconds to pack on a phone.

/** So many bytes are packed between two signs of life. */
const sliceSize = 2 ** 22;

function packInSlices(packer: Deflate | Zlib, bytes: Uint8Array): Uint8Array {
  const parts: Uint8Array[] = [];
  packer.ondata = (part) => parts.push(part);
  for (let at = 0; at < bytes.length; at += sliceSize) {
    signOfLongWork();
    packer.push(bytes.subarray(at, at + sliceSize), at + sliceSize >= bytes.length);
  }
  return joinBytes(parts);
}

/** Packs as archives do. */
export const packBytes = (bytes: Uint8Array, options: DeflateOptions = {}): Uint8Array =>
  bytes.length > sliceSize ? packInSlices(new Deflate(options), bytes) : deflateSync(bytes, options);

/** Packs as PDF and PNG files do. */
export const packWithChecksum = (bytes: Uint8Array, options: DeflateOptions): Uint8Array =>
  bytes.length > sliceSize ? packInSlices(new Zlib(options), bytes) : zlibSync(bytes, options);

/** Shorter ones are packed before the browser has begun. */
const leastForBrowser = 2 ** 14;

/** Packs as PDF and PNG files do, by what the browser has for that: longer bytes in half the time. They must stay as they are. */
export async function packByBrowser(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  const { readable, writable } = new CompressionStream('deflate');
  const writer = writable.getWriter();
  const written = writer.write(bytes).then(() => writer.close());
  const parts: Uint8Array[] = [];
  const reader = readable.getReader();
  for (let part = await reader.read(); !part.done; part = await reader.read()) parts.push(part.value);
  await written;
  return joinBytes(parts);
}

export const isLongForPacking = (bytes: Uint8Array): boolean => bytes.length >= leastForBrowser;
