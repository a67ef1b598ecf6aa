/*
 * Writes pictures into the PDF and hands each back as a PdfPicture with a name, a reference and a
 * size in millimetres. JPEG data and packed PNG rows pass through where a PDF can read them; other
 * pixels get PNG row filters first. Alphas become a grey image of their own, written before the
 * picture whose /SMask names it. Where the content is known only later, expectPicture reserves a
 * reference, and putPicture must fill that same reference.
 */
import { filterRows } from '#pravik/common/base/zip/filterRows.ts';
import type { PackedPixels } from '#pravik/common/graphics/print/PackedPixels.ts';
import type { Picture } from '../drawing/Surface.ts';
import type { PartOfPicture } from '../pictures/cropPicture.ts';
import type { JpegFrame } from '../pictures/jpeg.ts';
import type { Pixels } from '../pictures/Pixels.ts';
import { channelsOf, decodePng, type Png } from '../pictures/png.ts';
import type { PdfDocument } from './PdfDocument.ts';
import type { Reference } from './PdfFile.ts';
import { PdfPicture } from './PdfPicture.ts';

interface Size {
  width: number;
  height: number;
  density?: { x: number; y: number } | undefined;
}

/** Pixels per millimetre of a picture that does not say: those of a screen. */
const screenDensity = 96 / 25.4;

const colorSpaces: Record<number, string> = { 1: '/DeviceGray', 3: '/DeviceRGB', 4: '/DeviceCMYK' };

const imageEntries = ({ width, height }: Size, space: string, depth: number): string =>
  `/Type/XObject/Subtype/Image/Width ${width}/Height ${height}/ColorSpace${space}/BitsPerComponent ${depth}/Interpolate true`;

/**
 * A reference that begins with 12 gives the name X12, as parseInt stops at the first character
 * that is no digit. Without a density, 960 pixels are 254 millimetres wide.
 */
function pictureOf({ width, height, density }: Size, reference: Reference): PdfPicture {
  const { x, y } = density ?? { x: screenDensity, y: screenDensity };
  return new PdfPicture(`X${Number.parseInt(reference, 10)}`, reference, width / x, height / y);
}

/** A picture that pages draw before it is there. */
export const expectPicture = (document: PdfDocument): PdfPicture =>
  pictureOf({ width: 1, height: 1 }, document.file.reserve());

/** Puts another picture, or none, into its place: there it covers a part. */
export function putPicture(
  document: PdfDocument,
  { reference }: PdfPicture,
  picture: Picture | undefined,
  { left, top, right, bottom }: PartOfPicture,
): void {
  // Without a PdfPicture both stay undefined; the form is then written empty, so the reference
  // that pages hold still leads to an object.
  const { name, reference: other } = picture instanceof PdfPicture ? picture : {};
  // Parts are measured from the top, but PDF space has its origin at the bottom, hence 1 - bottom:
  // left 0, top 0.25, right 0.5, bottom 0.75 gives a scale of 0.5 by 0.5 and a shift of 0, 0.25.
  // toFixed avoids exponents, which PDF numbers do not have.
  const place = [right - left, 0, 0, bottom - top, left, 1 - bottom].map((value) => value.toFixed(9)).join(' ');
  const resources = name ? `/XObject<</${name} ${other}>>` : '';
  // The box is larger than what is drawn, which it must not cut.
  const entries = `/Type/XObject/Subtype/Form/BBox[-1 -1 2 2]/Resources<<${resources}>>`;
  document.file.rawStream(entries, new TextEncoder().encode(name ? `${place} cm/${name} Do` : ''), reference);
}

/** A JPEG picture: its data stay as they are. */
export function addJpeg(document: PdfDocument, frame: JpegFrame, bytes: Uint8Array): PdfPicture {
  const decode = frame.isInverted ? `/Decode[${'1 0 '.repeat(frame.channels).trim()}]` : '';
  const { profile, channels, depth } = frame;
  const plain = colorSpaces[channels]!;
  const space = profile ? `[/ICCBased ${document.colorProfile(profile, `/N ${channels}/Alternate${plain}`)}]` : plain;
  const entries = `${imageEntries(frame, space, depth)}${decode}/Filter/DCTDecode`;
  return pictureOf(frame, document.file.rawStream(entries, bytes));
}

/**
 * Predictor 15 means that each row starts with a byte for its PNG filter. Columns counts pixels,
 * not bytes: a row of 100 RGB pixels has 300 bytes but /Columns 100.
 */
const rowParameters = (colors: number, depth: number, columns: number): string =>
  `/DecodeParms<</Predictor 15/Colors ${colors}/BitsPerComponent ${depth}/Columns ${columns}>>`;

function addAlphas(document: PdfDocument, size: Size, alphas: Uint8Array): string {
  const entries = `${imageEntries(size, '/DeviceGray', 8)}${rowParameters(1, 8, size.width)}`;
  return `/SMask ${document.file.stream(entries, filterRows(alphas, size.width, 1))}`;
}

export function addPixels(document: PdfDocument, pixels: Pixels): PdfPicture {
  const { width, channels, colors, alphas } = pixels;
  const mask = alphas ? addAlphas(document, pixels, alphas) : '';
  const entries = `${imageEntries(pixels, colorSpaces[channels]!, 8)}${rowParameters(channels, 8, width)}${mask}`;
  return pictureOf(pixels, document.file.stream(entries, filterRows(colors, width * channels, channels)));
}

/** A picture that was painted for the page: its rows are packed already, or plain. */
export function addPainted(
  document: PdfDocument,
  { width, height, colors, alphas, isPlain }: PackedPixels,
): PdfPicture {
  const { file } = document;
  const size = { width, height };
  // Plain rows still need their filters and go to stream; packed ones go to rawStream unchanged,
  // so their entries must name /FlateDecode.
  const add = (space: string, channels: number, rows: Uint8Array, more = ''): Reference => {
    const entries = `${imageEntries(size, space, 8)}${rowParameters(channels, 8, width)}${more}`;
    return isPlain
      ? file.stream(entries, filterRows(rows, width * channels, channels))
      : file.rawStream(`${entries}/Filter/FlateDecode`, rows);
  };
  const mask = add('/DeviceGray', 1, alphas);
  if (typeof colors !== 'number') return pictureOf(size, add('/DeviceRGB', 3, colors, `/SMask ${mask}`));
  // Each pixel is the first colour of a palette of one.
  const space = `[/Indexed/DeviceRGB 0<${colors.toString(16).padStart(6, '0')}>]`;
  // One bit for each pixel, with rows filled up to whole bytes: a width of 10 takes 2. The zeros
  // of a new array are already index 0, and the mask alone gives the shape.
  const pixels = new Uint8Array(Math.ceil(width / 8) * height);
  return pictureOf(size, file.stream(`${imageEntries(size, space, 1)}/SMask ${mask}`, pixels));
}

const hex = (bytes: Uint8Array): string => Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');

/** A PNG picture. A PDF understands its packed rows, unless they are interlaced or hold alphas. */
export function addPng(document: PdfDocument, png: Png): PdfPicture {
  const { width, depth, colorType, palette, transparency, isInterlaced, packed } = png;
  const hasAlphas = colorType === 4 || colorType === 6;
  const isPalette = colorType === 3;
  if (isInterlaced || hasAlphas || (isPalette && palette.length < 3)) return addPixels(document, decodePng(png));
  let space = colorSpaces[channelsOf(png)]!;
  let mask = '';
  if (isPalette) {
    // The highest index comes first, then whole colours only: 770 bytes give 255 and 256 colours,
    // with the last 2 bytes cut off.
    space = `[/Indexed/DeviceRGB ${Math.floor(palette.length / 3) - 1}<${hex(palette.subarray(0, palette.length - (palette.length % 3)))}>]`;
    const clear = transparency ? [...transparency].flatMap((alpha, index) => (alpha < 255 ? [index] : [])) : [];
    // A colour key hides an index completely or not at all, so it serves for a single index with
    // alpha 0: alphas 255, 0 give /Mask[1 1]. Half-clear or several clear indices need a mask of
    // decoded alphas.
    if (clear.length === 1 && transparency![clear[0]!] === 0) mask = `/Mask[${clear[0]} ${clear[0]}]`;
    else if (clear.length > 0) mask = addAlphas(document, png, decodePng(png).alphas!);
  } else if (transparency) {
    const values = Array.from(
      { length: transparency.length >> 1 },
      (_, i) => (transparency[2 * i]! << 8) | transparency[2 * i + 1]!,
    );
    // A key is a range for each channel, here from a value to itself: the bytes 0 255 0 0 0 16
    // become 255, 0, 16 and then /Mask[255 255 0 0 16 16].
    mask = `/Mask[${values.flatMap((value) => [value, value]).join(' ')}]`;
  }
  const entries = `${imageEntries(png, space, depth)}${rowParameters(channelsOf(png), depth, width)}${mask}/Filter/FlateDecode`;
  return pictureOf(png, document.file.rawStream(entries, packed));
}
