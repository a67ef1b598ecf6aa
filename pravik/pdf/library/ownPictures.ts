import { surfaceFor } from '../../common/images/repackPicture.ts';
import type { PdfFile } from './PdfFile.ts';
import { boundsOf, combine, matrixOf, mostPixels, objectKinds, overlap, unchanged } from './pageObjects.ts';
import type { Pointer } from './pdfium.ts';
import type { PdfRect } from './types.ts';

// Pictures whose dots are about to be blackened.

/** How many pictures of a page get a copy each. */
const mostCopies = 16;
const photoFilters: ReadonlySet<string> = new Set(['DCTDecode', 'JPXDecode']);
const photoQuality = 0.9;
/** Bytes for a dot, by the library's formats. */
const dotSizes: Readonly<Record<number, number>> = { 1: 1, 2: 3, 3: 4, 4: 4 };

/** A picture whose dots have changed, and that the file is to have packed again. */
export interface ChangedPicture {
  readonly width: number;
  readonly height: number;
  readonly isPhoto: boolean;
}

/** Those that can be packed at once, and the others: they can be seen through, stand in forms, or are no photographs. */
interface OwnPictures {
  readonly photos: readonly Pointer[];
  readonly others: readonly ChangedPicture[];
}

/** The pictures under an area that an object is, or holds. */
function picturesOf(file: PdfFile, object: Pointer, areas: readonly PdfRect[], matrix = unchanged): Pointer[] {
  const { api } = file.pdfium;
  const kind = api.FPDFPageObj_GetType(object);
  if (kind === objectKinds.image) {
    const bounds = boundsOf(file, object, matrix);
    return areas.some((area) => overlap(area, bounds)) ? [object] : [];
  }
  if (kind !== objectKinds.form) return [];
  const inner = combine(matrixOf(file, object), matrix);
  return Array.from({ length: api.FPDFFormObj_CountObjects(object) }, (_, index) =>
    picturesOf(file, api.FPDFFormObj_GetObject(object, index), areas, inner),
  ).flat();
}

const isPhoto = ({ pdfium }: PdfFile, picture: Pointer): boolean =>
  Array.from({ length: pdfium.api.FPDFImageObj_GetImageFilterCount(picture) }, (_, index) =>
    pdfium.using((memory) => {
      const name = memory.take(32);
      const size = pdfium.api.FPDFImageObj_GetImageFilter(picture, index, name, 32);
      return String.fromCharCode(...pdfium.heap.HEAPU8.subarray(name, name + size - 1));
    }),
  ).some((filter) => photoFilters.has(filter));

/**
 * Writes the dots of a picture as they are seen: the library takes dots out of plain pictures alone. Answers how many there are
 * of them, and whether none can be seen through.
 */
function becomePlain(
  file: PdfFile,
  page: Pointer,
  picture: Pointer,
): { width: number; height: number; isOpaque: boolean } {
  const { pdfium, document } = file;
  const { api } = pdfium;
  const place = matrixOf(file, picture);
  const [width = 0, height = 0] = pdfium.using((memory) => {
    const size = memory.take(8);
    api.FPDFImageObj_GetImagePixelSize(picture, size, size + 4);
    return [...pdfium.heap.HEAP32.subarray(size / 4, size / 4 + 2)];
  });
  const scale = Math.min(1, Math.sqrt(mostPixels / (width * height)));
  api.FPDFImageObj_SetMatrix(picture, Math.ceil(width * scale), 0, 0, Math.ceil(height * scale), 0, 0);
  const bitmap = api.FPDFImageObj_GetRenderedBitmap(document, page, picture);
  let isOpaque = true;
  const made = { width: 0, height: 0 };
  if (bitmap) {
    made.width = api.FPDFBitmap_GetWidth(bitmap);
    made.height = api.FPDFBitmap_GetHeight(bitmap);
    const size = api.FPDFBitmap_GetStride(bitmap) * api.FPDFBitmap_GetHeight(bitmap);
    const start = api.FPDFBitmap_GetBuffer(bitmap);
    const dots = pdfium.heap.HEAPU8.subarray(start, start + size);
    for (let alpha = 3; isOpaque && alpha < size; alpha += 4) isOpaque = dots[alpha] === 255;
    api.FPDFImageObj_SetBitmap(0, 0, picture, bitmap);
    api.FPDFBitmap_Destroy(bitmap);
  }
  api.FPDFImageObj_SetMatrix(picture, ...place);
  return { ...made, isOpaque };
}

/** Packs dots as photographs are, from what fills them in with red, green, blue and alpha. Null where nothing can do that. */
export async function toPhoto(
  width: number,
  height: number,
  fill: (dots: Uint8ClampedArray) => void,
): Promise<Uint8Array | null> {
  const context = surfaceFor(width, height);
  if (!context) return null;
  const image = new ImageData(width, height);
  fill(image.data);
  context.putImageData(image, 0, 0);
  const packed = await context.canvas.convertToBlob({ type: 'image/jpeg', quality: photoQuality });
  return packed.type === 'image/jpeg' ? new Uint8Array(await packed.arrayBuffer()) : null;
}

/** Packs a picture as photographs are: with each dot on its own they would be many times as large. */
export async function packPhoto({ pdfium }: PdfFile, picture: Pointer): Promise<void> {
  const { api } = pdfium;
  const bitmap = api.FPDFImageObj_GetBitmap(picture);
  if (!bitmap) return;
  const [width, height] = [api.FPDFBitmap_GetWidth(bitmap), api.FPDFBitmap_GetHeight(bitmap)];
  const size = dotSizes[api.FPDFBitmap_GetFormat(bitmap)] ?? 4;
  const stride = api.FPDFBitmap_GetStride(bitmap);
  const start = api.FPDFBitmap_GetBuffer(bitmap);
  const dots = pdfium.heap.HEAPU8.subarray(start, start + stride * height);
  const bytes = await toPhoto(width, height, (data) => {
    for (let y = 0, to = 0; y < height; y++)
      for (let x = 0, from = y * stride; x < width; x++, from += size, to += 4) {
        data[to] = dots[from + (size > 1 ? 2 : 0)]!;
        data[to + 1] = dots[from + (size > 1 ? 1 : 0)]!;
        data[to + 2] = dots[from]!;
        data[to + 3] = 255;
      }
  });
  api.FPDFBitmap_Destroy(bitmap);
  if (!bytes) return;
  const data = pdfium.copyIn(bytes);
  api.EPDFImageObj_SetJpeg(0, 0, picture, data, bytes.length);
  pdfium.free(data);
}

/**
 * Gives the page pictures of its own where an area lies: the dots of those that are seen elsewhere too would be gone there.
 * A form made of the page comes with copies of all that the page shows. Null where it could not be done.
 */
export function ownPictures(
  file: PdfFile,
  index: number,
  page: Pointer,
  areas: readonly PdfRect[],
): OwnPictures | null {
  const { api } = file.pdfium;
  const objects = Array.from({ length: api.FPDFPage_CountObjects(page) }, (_, at) => api.FPDFPage_GetObject(page, at));
  const places = objects.flatMap((object, at) => (picturesOf(file, object, areas).length ? [at] : []));
  const photos: Pointer[] = [];
  const others: ChangedPicture[] = [];
  while (places.length) {
    const made = api.FPDF_NewXObjectFromPage(file.document, file.document, index);
    if (!made) return null;
    const form = api.FPDF_NewFormObjectFromXObject(made);
    const copies = Array.from({ length: api.FPDFFormObj_CountObjects(form) }, (_, at) =>
      api.FPDFFormObj_GetObject(form, at),
    );
    const isSame =
      copies.length === objects.length &&
      places.every((at) => api.FPDFPageObj_GetType(copies[at]!) === api.FPDFPageObj_GetType(objects[at]!));
    // A page may show one picture at many places. Where it has very many, they share a copy.
    for (const at of isSame ? places.splice(0, places.length > mostCopies ? places.length : 1) : []) {
      const [object, copy] = [objects[at]!, copies[at]!];
      api.FPDFFormObj_RemoveObject(form, copy);
      if (api.FPDFPage_RemoveObject(page, object)) api.FPDFPageObj_Destroy(object);
      api.FPDFPage_InsertObjectAtIndex(page, copy, at);
      for (const picture of picturesOf(file, copy, areas)) {
        const isPacked = isPhoto(file, picture);
        const { width, height, isOpaque } = becomePlain(file, page, picture);
        if (isOpaque && isPacked && picture === copy) photos.push(picture);
        else others.push({ width, height, isPhoto: isPacked });
      }
    }
    api.FPDFPageObj_Destroy(form);
    api.FPDF_CloseXObject(made);
    if (!isSame) return null;
  }
  return { photos, others };
}
