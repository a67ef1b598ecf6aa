import { joinBytes } from '#pravik/common/base/joinBytes.ts';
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
  /** What its colours mean; none where they are those of any screen. */
  profile: Uint8Array | undefined;
}

/** The colours that a profile is made for, by how many channels have them. */
const profiledColors: Readonly<Record<number, string>> = { 1: 'GRAY', 3: 'RGB ', 4: 'CMYK' };
const profileMark = 'ICC_PROFILE\0';
const headOfProfile = 128;

/** The whole profile; nothing where a part is lost, or where it is one for other colours. */
function joinProfile(parts: readonly (Uint8Array | undefined)[], channels: number): Uint8Array | undefined {
  const found = parts.filter((part) => part !== undefined);
  const profile = joinBytes(found);
  const text = (at: number): string => String.fromCharCode(...profile.subarray(at, at + 4));
  const isWhole = found.length === parts.length && profile.length > headOfProfile && text(36) === 'acsp';
  return isWhole && text(16) === profiledColors[channels] ? profile : undefined;
}

/** Reads the size and the colours of a JPEG picture, whose data goes into the PDF as it is. */
export function readJpeg(bytes: Uint8Array): JpegFrame {
  const short = (at: number): number => ((bytes[at] ?? 0) << 8) | (bytes[at + 1] ?? 0);
  const isText = (at: number, text: string): boolean =>
    [...text].every((letter, i) => bytes[at + i] === letter.charCodeAt(0));
  let density: JpegFrame['density'];
  let isAdobe = false;
  const profileParts: (Uint8Array | undefined)[] = [];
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
      const profile = joinProfile([...profileParts], channels);
      return { width, height, depth, channels, isInverted: isAdobe && channels === 4, density, profile };
    }
    if (marker === 0xe0 && isText(at + 4, 'JFIF\0') && bytes[at + 11]! > 0) {
      // Dots per inch or per centimetre.
      const unit = bytes[at + 11] === 1 ? 25.4 : 10;
      const [x, y] = [short(at + 12) / unit, short(at + 14) / unit];
      if (x > 0 && y > 0) density = { x, y };
    }
    if (marker === 0xe2 && isText(at + 4, profileMark)) {
      const [number, count] = [bytes[at + 16]!, bytes[at + 17]!];
      profileParts.length = count;
      if (number > 0 && number <= count) profileParts[number - 1] = bytes.subarray(at + 18, at + 2 + short(at + 2));
    }
    if (marker === 0xee && isText(at + 4, 'Adobe')) isAdobe = true;
    at += 2 + short(at + 2);
  }
  throw new PictureError('a damaged JPEG picture');
}

const endOfJpeg = 0xd9;
const startOfScan = 0xda;
const tableOfCodes = 0xc4;
/** No zeros follow each other like that where they stand for something. */
const longestZeros = 64;

const isWithinScan = (next = 0): boolean => next === 0 || (next >= 0xd0 && next <= 0xd7);

/**
 * Whether one of the tables of codes has no zeros for "nothing more here". With all of them doing that, a plain ground
 * is nothing but zeros.
 */
function haveZerosContent(bytes: Uint8Array, start: number, end: number): boolean {
  for (let at = start; at + 17 < end; ) {
    if (bytes[at]! >= 0x10 && (bytes[at + 17]! & 15) > 0) return true;
    at += 17 + bytes.subarray(at + 1, at + 17).reduce((sum, length) => sum + length, 0);
  }
  return false;
}

/** Whether a stretch of data has a hole of zeros, which is what a lost part of a file leaves. */
function hasHole(bytes: Uint8Array, start: number, end: number): boolean {
  for (let at = start + longestZeros; at < end; at += longestZeros) {
    if (bytes[at] !== 0) continue;
    let first = at;
    while (first > at - longestZeros && bytes[first - 1] === 0) first--;
    let last = at;
    while (last < end && last - first < longestZeros && bytes[last] === 0) last++;
    if (last - first >= longestZeros) return true;
  }
  return false;
}

/** Whether bytes of a picture have been lost: its segments follow each other without a gap, and the last is its end. */
export function isDamagedJpeg(bytes: Uint8Array): boolean {
  let areZerosOdd = false;
  for (let at = 2; at + 1 < bytes.length; ) {
    if (bytes[at] !== 0xff) return true;
    const marker = bytes[at + 1]!;
    if (marker === endOfJpeg) return false;
    if (marker === 0xff) {
      at++;
      continue;
    }
    const start = at;
    const end = at + 2 + ((bytes[at + 2] ?? 0) << 8) + (bytes[at + 3] ?? 0);
    if (marker === tableOfCodes) areZerosOdd ||= haveZerosContent(bytes, at + 4, end);
    at = end;
    if (marker !== startOfScan) continue;
    if (end !== start + 8 + 2 * bytes[start + 4]!) return true;
    // In the data of a scan, only zeros and restarts follow this byte.
    for (at = bytes.indexOf(0xff, end); at > 0 && isWithinScan(bytes[at + 1]); ) at = bytes.indexOf(0xff, at + 1);
    // One that brings only some of the frequencies may say nothing for long.
    const isWholeScan = bytes[end - 3] === 0 && bytes[end - 2] === 63;
    if (at < 0 || (isWholeScan && areZerosOdd && hasHole(bytes, end, at))) return true;
  }
  return true;
}
