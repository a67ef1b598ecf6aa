import { gunzipSync } from 'fflate';
import { canUnpackTo } from '#pravik/common/base/zip/unpackEntry.ts';
import { CMatrix } from '#pravik/common/graphics/CMatrix.ts';
import type { Picture, Surface } from '../drawing/Surface.ts';
import { addJpeg, addPixels, addPng } from '../pdf/images.ts';
import { PdfContent } from '../pdf/PdfContent.ts';
import type { PdfDocument } from '../pdf/PdfDocument.ts';
import { decodeBmp, isBmp } from './dib.ts';
import { decodeGif, isGif } from './gif.ts';
import { isJpeg, readJpeg } from './jpeg.ts';
import { jpegInTiff } from './jpegInTiff.ts';
import { isEmf, playEmf, readEmfHeader } from './metafile/emf.ts';
import { isWmf, playWmf, readWmfHeader } from './metafile/wmf.ts';
import { isOfDamage, PictureError } from './Pixels.ts';
import { isPict, shownPict } from './pict.ts';
import { isPng, readPng } from './png.ts';
import { isSvg, playSvg, readSvgHeader } from './svg/SvgPlayer.ts';
import { decodeTiff, isTiff } from './tiff.ts';

/** The most that a packed picture may grow to. */
const mostBytes = 1 << 28;

/** The bytes of a picture that may be packed as a whole, as EMZ, WMZ and SVGZ files are. */
function unpacked(bytes: Uint8Array): Uint8Array {
  if (bytes[0] !== 0x1f || bytes[1] !== 0x8b || bytes.length < 18) return bytes;
  const size = new DataView(bytes.buffer, bytes.byteOffset).getUint32(bytes.length - 4, true);
  if (size > mostBytes || !canUnpackTo(size, bytes)) throw new PictureError('a damaged packed picture');
  try {
    return gunzipSync(bytes, { out: new Uint8Array(size) });
  } catch {
    throw new PictureError('a damaged packed picture');
  }
}

/** A picture that is made of lines and texts instead of pixels. */
interface Drawing {
  /** Millimetres. */
  readonly width: number;
  readonly height: number;
  draw(surface: Surface): void;
}

function drawingOf(bytes: Uint8Array): Drawing | undefined {
  if (isEmf(bytes)) {
    const header = readEmfHeader(bytes);
    return { ...header, draw: (surface) => playEmf(bytes, header, surface) };
  }
  if (isWmf(bytes)) {
    const header = readWmfHeader(bytes);
    return { ...header, draw: (surface) => playWmf(bytes, header, surface) };
  }
  if (isSvg(bytes)) {
    const header = readSvgHeader(bytes);
    return { ...header, draw: (surface) => playSvg(header, surface) };
  }
  return undefined;
}

/** Draws what a file draws with lines and texts. Of other pictures, and from where it is damaged, nothing comes. */
export function playDrawing(file: Uint8Array, surface: Surface): void {
  try {
    drawingOf(unpacked(file))?.draw(surface);
  } catch (error) {
    if (!isOfDamage(error)) throw error;
  }
}

/** Makes a picture of any format that office documents hold. What it is, its bytes tell, not its name. */
export function loadPicture(
  document: PdfDocument,
  file: Uint8Array,
  fail: (reason: string) => void,
): Picture | undefined {
  // Drawings are made on a surface of their own, which no page shows.
  const surface = new PdfContent(document, new CMatrix(), 1, 1);
  try {
    const plain = unpacked(file);
    const bytes = (isPict(plain) && shownPict(plain)) || plain;
    if (isPng(bytes)) return addPng(document, readPng(bytes));
    if (isJpeg(bytes)) return addJpeg(document, readJpeg(bytes), bytes);
    if (isGif(bytes)) return addPixels(document, decodeGif(bytes));
    if (isBmp(bytes)) return addPixels(document, decodeBmp(bytes));
    if (isTiff(bytes)) {
      const jpeg = jpegInTiff(bytes);
      return jpeg ? addJpeg(document, readJpeg(jpeg), jpeg) : addPixels(document, decodeTiff(bytes));
    }
    const drawing = drawingOf(bytes);
    if (drawing) return surface.pictureOfDrawing(drawing.width, drawing.height, (own) => drawing.draw(own));
    throw new PictureError('its format is not known');
  } catch (error) {
    if (!isOfDamage(error)) throw error;
    fail(error instanceof PictureError ? error.message : 'it is damaged');
    return undefined;
  }
}
