import type { CMatrix } from '#pravik/common/graphics/CMatrix.ts';
import { matrixOf } from '../../drawing/matrix.ts';
import type { Surface } from '../../drawing/Surface.ts';
import { PictureError } from '../Pixels.ts';
import { EmfPlayer } from './EmfPlayer.ts';
import { EmfPlusPlayer, isEmfPlusComment } from './EmfPlusPlayer.ts';
import { emfRecords } from './emfRecords.ts';
import { GdiContext } from './GdiContext.ts';

export const isEmf = (bytes: Uint8Array): boolean =>
  bytes.length >= 88 &&
  bytes[0] === 1 &&
  bytes[40] === 0x20 &&
  bytes[41] === 0x45 &&
  bytes[42] === 0x4d &&
  bytes[43] === 0x46;

export interface EmfHeader {
  /** Millimetres. */
  width: number;
  height: number;
  /** From device units to millimetres of the picture. */
  device: CMatrix;
  density: { x: number; y: number };
}

export function readEmfHeader(bytes: Uint8Array): EmfHeader {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const int = (at: number): number => view.getInt32(at, true);
  const pixels = { x: int(72) || 1, y: int(76) || 1 };
  const size = { x: int(80) || 1, y: int(84) || 1 };
  const density = { x: Math.abs(pixels.x / size.x), y: Math.abs(pixels.y / size.y) };
  // The frame is given in hundredths of a millimetre; some writers leave it empty and give the bounds alone.
  let [left, top, right, bottom] = [24, 28, 32, 36].map((at) => int(at) / 100) as [number, number, number, number];
  if (right <= left || bottom <= top) {
    [left, top] = [int(8) / density.x, int(12) / density.y];
    [right, bottom] = [(int(16) + 1) / density.x, (int(20) + 1) / density.y];
  }
  const [width, height] = [right - left, bottom - top];
  if (!(width > 0 && height > 0)) throw new PictureError('a metafile without a size');
  const device = matrixOf(1 / density.x, 0, 0, 1 / density.y, -left, -top);
  return { width, height, device, density };
}

const endOfFile = 14;
const comment = 70;

/** Draws an enhanced metafile on a surface of its size in millimetres. */
export function playEmf(bytes: Uint8Array, { device, density }: EmfHeader, surface: Surface): void {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const player = new EmfPlayer(view, bytes, new GdiContext(surface, device, density));
  player.context.updateTransform();
  const plus = new EmfPlusPlayer(surface, device);
  for (let at = 0; at + 8 <= bytes.length; ) {
    const type = view.getUint32(at, true);
    const size = view.getUint32(at + 4, true);
    // A record of no length, or one that runs past the end, is where a damaged file ends.
    if (size < 8 || at + size > bytes.length || type === endOfFile) break;
    player.at = at + 8;
    player.end = at + size;
    if (type === comment && isEmfPlusComment(view, at + 8, at + size) && !plus.isDual) {
      plus.play(bytes.subarray(at + 16, at + size));
      player.context.resume();
    }
    // Where newer records draw, the older ones keep still unless they are called; a dual file says all in both.
    const isDrawn = !plus.hasHeader || plus.isDual || plus.isPaused;
    try {
      if (isDrawn) emfRecords[type]?.(player);
    } catch (error) {
      // One short record spoils no others.
      if (!(error instanceof RangeError)) throw error;
    }
    at += size;
  }
}
