import { createQueue } from '../base/queue.ts';

/** One picture after another is unpacked: people bring dozens of photos at once, and a phone has no room for their pixels. */
const inTurn = createQueue();

/** Pixels that a surface has on every phone. */
const surePixels = 2 ** 24;

/** A surface of any size, or null: some browsers paint nothing on a large one, and don't say so. */
export function surfaceFor(width: number, height: number): OffscreenCanvasRenderingContext2D | null {
  if (typeof OffscreenCanvas === 'undefined') return null;
  const context = new OffscreenCanvas(width, height).getContext('2d');
  if (!context || width * height <= surePixels) return context;
  context.fillRect(0, 0, 1, 1);
  try {
    if (context.getImageData(0, 0, 1, 1).data[3] === 0) return null;
  } catch {
    return null;
  }
  context.clearRect(0, 0, 1, 1);
  return context;
}

function paint(picture: ImageBitmap | HTMLImageElement, scale: number): OffscreenCanvas | null {
  const width = Math.max(1, Math.floor(picture.width * scale));
  const height = Math.max(1, Math.floor(picture.height * scale));
  const context = surfaceFor(width, height);
  if (!context) return null;
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, 0, 0, width, height);
  return context.canvas;
}

/**
 * The picture as people see it, as a file of another kind. One that is too large for the device becomes as large as it can
 * be there. Rejects for what the browser cannot read.
 */
export const repackPicture = (picture: Blob, options?: ImageEncodeOptions): Promise<Blob> =>
  inTurn(async () => {
    const bitmap = await createImageBitmap(picture);
    try {
      const canvas = paint(bitmap, 1) ?? paint(bitmap, Math.sqrt(surePixels / (bitmap.width * bitmap.height)));
      if (!canvas) throw new Error('no picture can be painted here');
      return await canvas.convertToBlob(options);
    } finally {
      bitmap.close();
    }
  });

/** So many pixels fill a usual sheet of paper with more than people see in print. */
const photoPixels = 5_000_000;
/** So many bytes are on their way for a while. */
const heavyPhoto = 2 ** 20;
const photoQuality = 0.85;
const printedDots = 220;

/** How many pixels fill a page, its sides in millimetres, so that people see none of them in print. */
export const pixelsForPage = (width: number, height: number): number =>
  Math.max(photoPixels, width * height * (printedDots / 25.4) ** 2);

/** Whether a photo has colors for printing presses, which browsers have no files for. */
async function isForPress(photo: Blob): Promise<boolean> {
  for (let at = 2; at < photo.size; ) {
    const head = new DataView(await photo.slice(at, at + 10).arrayBuffer());
    const kind = head.byteLength === 10 && head.getUint8(0) === 0xff ? head.getUint8(1) : 0;
    if (kind < 0xc0 || kind === 0xda) return false;
    // Frames say how many colors there are; other parts have numbers between theirs.
    const isFrame = kind <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(kind);
    if (isFrame) return head.getUint8(9) === 4;
    at += 2 + head.getUint16(2);
  }
  return false;
}

/** A photo as documents need it: cameras give it many times the pixels, which would travel with each copy. */
export async function lightenPhoto(photo: Blob, pixels = photoPixels): Promise<Blob> {
  if (photo.type !== 'image/jpeg' || photo.size < heavyPhoto || pixels === Number.POSITIVE_INFINITY) return photo;
  if (await isForPress(photo)) return photo;
  return inTurn(async () => {
    // What the browser cannot read is told where it is to be drawn.
    const bitmap = await createImageBitmap(photo).catch(() => null);
    if (!bitmap) return photo;
    const scale = Math.sqrt(pixels / (bitmap.width * bitmap.height));
    const canvas = scale < 1 ? paint(bitmap, scale) : null;
    bitmap.close();
    const light = await canvas?.convertToBlob({ type: photo.type, quality: photoQuality });
    return light && light.size < photo.size ? light : photo;
  });
}

/** Pixels of a painted drawing for each of its own, and how large it is at least. */
const [fineness, leastSide] = [3, 1000];

/** A drawing of lines as a picture of pixels, fine enough for print. */
export async function paintDrawing(url: string): Promise<Blob> {
  const image = new Image();
  image.src = url;
  await image.decode();
  const { width, height } = image;
  const scale = Math.min(
    Math.max(fineness, leastSide / Math.max(width, height)),
    Math.sqrt(surePixels / width / height),
  );
  const canvas = paint(image, scale);
  if (!canvas) throw new Error('no picture can be painted here');
  return await canvas.convertToBlob();
}
