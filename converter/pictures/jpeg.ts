import { PictureError } from './Pixels.ts';

export const isJpeg = (bytes: Uint8Array): boolean => bytes[0] === 0xff && bytes[1] === 0xd8 && bytes[2] === 0xff;

export interface JpegFrame {
  width: number;
  height: number;
  /** Bits of a sample. */
  depth: number;
  channels: number;
  /** A program that wrote four colours turned them round. */
  isInverted: boolean;
  /** Pixels per millimetre, where the picture says so. */
  density: { x: number; y: number } | undefined;
}

/** Reads the size and the colours of a JPEG picture, whose data goes into the PDF as it is. */
export function readJpeg(bytes: Uint8Array): JpegFrame {
  const short = (at: number): number => ((bytes[at] ?? 0) << 8) | (bytes[at + 1] ?? 0);
  const isText = (at: number, text: string): boolean =>
    [...text].every((letter, i) => bytes[at + i] === letter.charCodeAt(0));
  let density: JpegFrame['density'];
  let isAdobe = false;
  for (let at = 2; at + 4 < bytes.length; ) {
    if (bytes[at] !== 0xff) {
      at++;
      continue;
    }
    const marker = bytes[at + 1]!;
    if (marker === 0xff || marker === 0 || (marker >= 0xd0 && marker <= 0xd8)) {
      at += marker === 0xff ? 1 : 2;
      continue;
    }
    if (marker === 0xda || marker === 0xd9) break;
    const isFrame = marker >= 0xc0 && marker <= 0xcf && marker !== 0xc4 && marker !== 0xc8 && marker !== 0xcc;
    if (isFrame) {
      const [depth, height, width, channels] = [bytes[at + 4]!, short(at + 5), short(at + 7), bytes[at + 9]!];
      if (!width || !height || ![1, 3, 4].includes(channels)) break;
      return { width, height, depth, channels, isInverted: isAdobe && channels === 4, density };
    }
    if (marker === 0xe0 && isText(at + 4, 'JFIF\0') && bytes[at + 11]! > 0) {
      // Dots per inch or per centimetre.
      const unit = bytes[at + 11] === 1 ? 25.4 : 10;
      const [x, y] = [short(at + 12) / unit, short(at + 14) / unit];
      if (x > 0 && y > 0) density = { x, y };
    }
    if (marker === 0xee && isText(at + 4, 'Adobe')) isAdobe = true;
    at += 2 + short(at + 2);
  }
  throw new PictureError('a damaged JPEG picture');
}
