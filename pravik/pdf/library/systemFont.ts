import { readAsset } from '../../common/base/readAsset.ts';
import type { Pdfium, Pointer } from './pdfium.ts';

// The fonts within the library have the letters of western Europe only. This one it finds as if the device had it: for what
// people write into fields, and for files that name fonts without bringing them along.

const name = 'Arimo';
/** Vietnamese, Greek, Turkish, Hebrew, Baltic, Cyrillic and central European, as the library numbers them. */
const charsets = [161, 162, 163, 177, 186, 204, 238];
const ownLetters = /[\u0100-\u024f\u0370-\u052f\u0590-\u05ff\u1e00-\u1fff]/;
const western = /[ŒœŠšŸŽžƒ]/g;

/** Whether a text has letters that only this font has. */
export const needsSystemFont = (text: string): boolean => ownLetters.test(text.replace(western, ''));

/** Where letters of this font are, the library takes these signs from a Chinese one, and has no look for some. */
const plainSigns: Readonly<Record<string, string>> = {
  '„': ',,',
  '“': '"',
  '”': '"',
  '‚': ',',
  '‘': "'",
  '’': "'",
  '–': '-',
  '…': '...',
};
export const withPlainSigns = (text: string): string => text.replace(/[„“”‚‘’–…]/g, (sign) => plainSigns[sign]!);

export const readSystemFont = (): Promise<Uint8Array> =>
  readAsset(new URL('../../../generated/fontpack/Arimo-Regular.ttf', import.meta.url));

/** Where the tables of a font are, by their tags. */
function tablesOf(font: Uint8Array): Map<number, Uint8Array> {
  const view = new DataView(font.buffer, font.byteOffset, font.byteLength);
  const tables = Array.from({ length: view.getUint16(4) }, (_, index): [number, Uint8Array] => {
    const entry = 12 + 16 * index;
    const start = view.getUint32(entry + 8);
    return [view.getUint32(entry), font.subarray(start, start + view.getUint32(entry + 12))];
  });
  return new Map([[0, font], ...tables]);
}

export function offerSystemFont(pdfium: Pdfium, font: Uint8Array): void {
  const { addFunction, wasmExports, UTF8ToString } = pdfium.api.pdfium;
  const tables = tablesOf(font);
  const letters = new TextEncoder().encode(`${name}\0`);
  /** The library asks with a place that is large enough, or only for the size. */
  const give = (bytes: Uint8Array, place: Pointer, size: number): number => {
    if (place && size >= bytes.length) pdfium.heap.HEAPU8.set(bytes, place);
    return bytes.length;
  };
  // Each needs a function of its own, since one has only one signature.
  const answers = [
    addFunction(() => {}, 'vi'),
    addFunction(() => {}, 'vii'),
    // The font for a weight, a slant, a charset, a pitch and a face.
    addFunction(
      (_info: Pointer, _weight: number, _isItalic: number, charset: number, _pitch: number, face: Pointer) =>
        Number(charsets.includes(charset) || UTF8ToString(face) === name),
      'iiiiiiii',
    ),
    addFunction(() => 0, 'iii'),
    addFunction(
      (_info: Pointer, _font: number, table: number, place: Pointer, size: number) =>
        give(tables.get(table >>> 0) ?? new Uint8Array(), place, size),
      'iiiiii',
    ),
    addFunction((_info: Pointer, _font: number, place: Pointer, size: number) => give(letters, place, size), 'iiiii'),
    addFunction(() => 0, 'iii'),
    addFunction(() => {}, 'vii'),
  ];
  // The library keeps it for as long as it runs.
  const info = wasmExports.malloc(4 * (1 + answers.length));
  pdfium.heap.HEAP32.set([1, ...answers], info / 4);
  pdfium.api.FPDF_SetSystemFontInfo(info);
}
