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
