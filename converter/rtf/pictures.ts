import { inlinePicture } from '../docx/newPicture.ts';
import { naturalSize } from '../pictures/naturalSize.ts';
import { encodePng } from '../pictures/png.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Formatting } from './state.ts';

/** A bitmap as a file of its own, which begins with a head. */
export function bitmapFile(bitmap: Uint8Array): Uint8Array {
  if (bitmap.length < 40) return bitmap;
  const view = new DataView(bitmap.buffer, bitmap.byteOffset, bitmap.byteLength);
  const size = view.getUint32(0, true);
  const depth = view.getUint16(14, true);
  const colors = view.getUint32(32, true) || (depth <= 8 ? 2 ** depth : 0);
  const masks = view.getUint32(16, true) === 3 && size === 40 ? 12 : 0;
  const file = new Uint8Array(14 + bitmap.length);
  const head = new DataView(file.buffer);
  head.setUint16(0, 0x4d42, true);
  head.setUint32(2, file.length, true);
  head.setUint32(10, 14 + size + masks + colors * 4, true);
  file.set(bitmap, 14);
  return file;
}

/** The pixels of an old screen, as a file; nothing for those whose colours only that screen knew. */
export function screenBitmapFile(bytes: Uint8Array, look: Formatting): Uint8Array {
  const { picw: width = 0, pich: height = 0, wbmbitspixel: bits = 1, wbmplanes: planes = 1 } = look;
  const depth = bits * planes;
  const rowSize = look['wbmwidthbytes'] || Math.ceil((width * depth) / 16) * 2;
  const isKnown = planes === 1 && (depth === 1 || depth >= 24);
  if (!isKnown || !(width > 0 && height > 0) || rowSize * height > bytes.length) return new Uint8Array();
  const colors = new Uint8Array(width * height * 3);
  for (let y = 0, to = 0; y < height; y++)
    for (let x = 0; x < width; x++)
      for (const channel of [2, 1, 0]) {
        const at = y * rowSize + (depth === 1 ? x >> 3 : (x * depth) / 8 + channel);
        colors[to++] = depth > 1 ? bytes[at]! : ((bytes[at]! >> (7 - (x & 7))) & 1) * 255;
      }
  return encodePng({ width, height, channels: 3, colors });
}

/** What is cut off a picture, by words that give it in twips of the whole one. */
function cropElement(look: Formatting, width: number, height: number): XmlElement | undefined {
  const part = (word: string, whole: number): number | undefined =>
    look[word] && whole > 0 ? Math.round((look[word] / whole) * 100_000) : undefined;
  const sides = {
    l: part('piccropl', width),
    t: part('piccropt', height),
    r: part('piccropr', width),
    b: part('piccropb', height),
  };
  return Object.values(sides).some(Boolean) ? xml('a:srcRect', sides) : undefined;
}

/** A picture in the size that the words of its group give, or in its own; nothing for one without any. */
export function pictureInLine(
  source: readonly [attribute: string, id: string],
  nextNumber: () => number,
  { look, description }: { readonly look: Formatting; readonly description?: string | undefined },
  bytes: Uint8Array,
): XmlElement | undefined {
  const natural = naturalSize(bytes);
  const whole = (goal: string, own: string, side: 'width' | 'height'): number =>
    look[goal] || (look[own] ?? 0) * (look['wmetafile'] ? 0.567 : 15) || (natural?.[side] ?? 0) * 20;
  const size = (length: number, scale: string, ...cut: readonly string[]): number =>
    (cut.reduce((rest, word) => rest - (look[word] ?? 0), length) * (look[scale] ?? 100)) / 100;
  const [wide, high] = [whole('picwgoal', 'picw', 'width'), whole('pichgoal', 'pich', 'height')];
  const width = size(wide, 'picscalex', 'piccropl', 'piccropr');
  const height = size(high, 'picscaley', 'piccropt', 'piccropb');
  return width > 0 && height > 0
    ? inlinePicture(source, nextNumber(), width, height, cropElement(look, wide, high), description)
    : undefined;
}
