import { readDataUrl } from './dataUrl.ts';
import { isBmp } from './dib.ts';
import { isGif } from './gif.ts';
import { isJpeg, readJpeg } from './jpeg.ts';
import { isPng } from './png.ts';
import { allNodes, readSvg, type SvgNode } from './svg/SvgNode.ts';
import { isTiff, sizeOfTiff } from './tiff.ts';

// A browser unpacks what it shows, whatever it takes. Few bytes can hold a picture that no device has the memory for, or
// one that draws the same thing billions of times.

/** The most pixels of one picture, and of all that are much larger than their files. */
const mostPixels = 150_000_000;
const mostSwollen = 300_000_000;
/** Photographs and screenshots have fewer pixels for each byte, and small pictures do no harm. */
const usualPixelsOfByte = 50;
const harmless = 4_000_000;
/** Elements that a drawing may show, each as often as others use it. */
const mostElements = 200_000;

interface Size {
  width: number;
  height: number;
}

const noSize: Size = { width: 0, height: 0 };

/** What a file of pixels says of its size; nothing for one that says it otherwise, or is damaged. */
function sizeOf(bytes: Uint8Array): Size | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  try {
    if (isPng(bytes)) return { width: view.getUint32(16), height: view.getUint32(20) };
    if (isGif(bytes)) return { width: view.getUint16(6, true), height: view.getUint16(8, true) };
    if (isBmp(bytes)) return { width: Math.abs(view.getInt32(18, true)), height: Math.abs(view.getInt32(22, true)) };
    if (isJpeg(bytes)) return readJpeg(bytes);
    if (isTiff(bytes)) return sizeOfTiff(bytes);
  } catch {
    // A browser does not show it either.
  }
  return undefined;
}

const linkOf = ({ attributes }: SvgNode): string => attributes['href'] ?? attributes['xlink:href'] ?? '';

/** How many elements a drawing shows. Those that use each other multiply. */
function countShown(root: SvgNode): number {
  const named = new Map<string, SvgNode>();
  for (const node of allNodes(root)) if (node.attributes['id']) named.set(node.attributes['id'], node);
  const counts = new Map<SvgNode, number>();
  const count = (node: SvgNode): number => {
    const known = counts.get(node);
    if (known !== undefined) return known;
    // One that uses itself is shown nowhere.
    counts.set(node, 0);
    let sum = 1;
    for (const child of node.children) if (typeof child !== 'string') sum += count(child);
    const used = node.name === 'use' ? named.get(linkOf(node).slice(1)) : undefined;
    if (used) sum += count(used);
    counts.set(node, sum);
    return sum;
  };
  return count(root);
}

/** A plain frame in the place of a picture. */
function frameFor({ width, height }: Size): Uint8Array<ArrayBuffer> {
  const scale = 400 / Math.max(width, height, 1);
  const [w, h] = [Math.max(1, width * scale), Math.max(1, height * scale)].map(Math.round) as [number, number];
  const text = `<text x="50%" y="50%" font-family="sans-serif" font-size="${Math.min(20, w / 14)}" fill="#5d6678" text-anchor="middle" dominant-baseline="middle">picture too large to show</text>`;
  const frame = `<rect width="100%" height="100%" fill="#f3f4f7" stroke="#9aa3b5"/>`;
  return new TextEncoder().encode(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${w}" height="${h}">${frame}${text}</svg>`,
  );
}

/** Finds the pictures of a document that no page should show, and gives each an SVG file to stand in for it. */
export function findHeavyPictures(media: ReadonlyMap<string, Uint8Array>): Map<string, Uint8Array<ArrayBuffer>> {
  let swollen = 0;
  const isHeavy = ({ width, height }: Size, bytes: number): boolean => {
    const pixels = width * height;
    if (pixels > mostPixels) return true;
    if (pixels > harmless && pixels > bytes * usualPixelsOfByte) swollen += pixels;
    return swollen > mostSwollen;
  };
  const isHeavyDrawing = (bytes: Uint8Array): boolean => {
    try {
      const root = readSvg(new TextDecoder().decode(bytes));
      if (!root) return false;
      const inner = [...allNodes(root)].filter(({ name }) => name === 'image').map((node) => readDataUrl(linkOf(node)));
      return countShown(root) > mostElements || inner.some((one) => one && isHeavy(sizeOf(one) ?? noSize, one.length));
    } catch {
      // Its elements use each other deeper than anybody can follow.
      return true;
    }
  };
  const found = new Map<string, Uint8Array<ArrayBuffer>>();
  for (const [name, bytes] of media) {
    const size = sizeOf(bytes);
    if (size ? isHeavy(size, bytes.length) : /\.svg$/i.test(name) && isHeavyDrawing(bytes))
      found.set(name, frameFor(size ?? { width: 4, height: 3 }));
  }
  return found;
}
