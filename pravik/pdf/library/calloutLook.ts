import { appendObjects } from './appendObjects.ts';
import { partsOfObject, readEntries, readItems, referenceIn, writeEntries } from './objectTexts.ts';
import type { Pdfium, Pointer } from './pdfium.ts';
import type { PdfRect } from './types.ts';
import { readWritten } from './writtenFile.ts';

// Where the line of a text is dragged, the library draws all of the note anew, with its own fonts and without the letters that
// it can't write. So only the line is taken from that, and the text stays as it was: the look of the note becomes a new one
// that shows the old one through the frame of the text.

/** What the library calls the content that it puts into a look. */
const inner = 'EPDFWRAP';

/** The look of a note as the only page of a file. Null where it has none. */
export function lookOf(pdfium: Pdfium, note: Pointer): Uint8Array | null {
  const { api } = pdfium;
  const document = api.EPDFAnnot_HasAppearanceStream(note, 0) ? api.EPDFAnnot_ExportAppearanceAsDocument(note) : 0;
  if (!document) return null;
  try {
    return pdfium.fileOf(document);
  } finally {
    api.FPDF_CloseDocument(document);
  }
}

const form = [
  ['Type', '/XObject'],
  ['Subtype', '/Form'],
] as const;

const stream = (entries: ReadonlyMap<string, string>, content: string): string =>
  `${writeEntries(new Map([...entries, ['Length', String(content.length)]]))}\nstream\n${content}\nendstream`;

const areaOf = ([left, top, right, bottom]: PdfRect): string => `${left} ${bottom} ${right - left} ${top - bottom} re`;

/**
 * A file whose page shows a line, and what another file shows at a place, as far as that lies in a frame. All of it stands in a
 * form: the library uses the content of the page twice, one within the other, and gives the outer one nothing but that form.
 */
function withLine(
  look: Uint8Array,
  line: string,
  opacity: number,
  place: PdfRect,
  frame: PdfRect,
  own: PdfRect,
): Uint8Array | null {
  const { objects, size } = readWritten(look);
  const [number, page] = [...objects].find(([, object]) => /\/Type\s*\/Page\b/.test(object)) ?? [];
  if (!number || !page) return null;
  const entries = readEntries(page);
  const content = objects.get(referenceIn(entries.get('Contents')) ?? 0);
  const box = entries.get('MediaBox') ?? '[]';
  const [left = 0, bottom = 0, right = 0, top = 0] = readItems(box).map(Number);
  if (!content || right <= left || top <= bottom) return null;
  const [x, y] = [(place[2] - place[0]) / (right - left), (place[1] - place[3]) / (top - bottom)];
  const text = new Map([
    ...readEntries(content),
    ...form,
    ['BBox', box],
    ['Matrix', `[${x} 0 0 ${y} ${place[0] - x * left} ${place[3] - y * bottom}]`],
    ['Resources', entries.get('Resources') ?? '<<>>'],
  ]);
  const [, held] = partsOfObject(content);
  const area = areaOf(frame);
  const ownBox = `[${own[0]} ${own[3]} ${own[2]} ${own[1]}]`;
  const all = new Map([
    ...form,
    ['BBox', ownBox],
    // The line names its opacity so.
    ['Resources', `<</XObject <</Text ${size} 0 R>>/ExtGState <</GS <</CA ${opacity}/ca ${opacity}>>>>>>`],
  ]);
  entries.set('MediaBox', ownBox);
  entries.set('Resources', `<</XObject <</${inner} ${size + 1} 0 R>>>>`);
  entries.set('Contents', `${size + 2} 0 R`);
  return appendObjects(
    look,
    new Map([
      [number, writeEntries(entries)],
      [size, `${writeEntries(text).slice(0, -2)}${held}`],
      [size + 1, stream(all, `q ${areaOf(own)} ${area} W* n\n${line}\nQ\nq ${area} W n /Text Do Q`)],
      [size + 2, stream(new Map(), `/${inner} Do`)],
    ]),
    new Map([['Size', String(size + 3)]]),
  );
}

/** From 0, unseen, to 1. */
const opacityOf = (pdfium: Pdfium, note: Pointer): number =>
  pdfium.using((memory) => {
    const alpha = memory.integers([255]);
    return pdfium.api.EPDFAnnot_GetOpacity(note, alpha) ? pdfium.heap.HEAP32[alpha / 4]! / 255 : 1;
  });

/** Gives a note that the library has drawn anew its old text back. Rectangles are the page's own: left, top, right, bottom. */
export function keepText(
  pdfium: Pdfium,
  note: Pointer,
  look: Uint8Array,
  place: PdfRect,
  [left, top, right, bottom]: PdfRect,
  border: number,
): void {
  const { api } = pdfium;
  const drawn = pdfium.textOf((buffer, size) => api.FPDFAnnot_GetAP(note, 0, buffer, size));
  // The box of the text comes behind the line.
  const [line] = drawn.split(/^.* re\b/m);
  const own = pdfium.rectOf((buffer) => api.FPDFAnnot_GetRect(note, buffer));
  if (!line || !own) return;
  const half = border / 2;
  const frame = [left - half, top + half, right + half, bottom - half] as const;
  const bytes = withLine(look, line, opacityOf(pdfium, note), place, frame, own);
  if (!bytes) return;
  const data = pdfium.copyIn(bytes);
  const document = api.FPDF_LoadMemDocument(data, bytes.length, '');
  if (document) {
    api.EPDFAnnot_SetAppearanceFromPage(note, document, 0);
    api.FPDF_CloseDocument(document);
  }
  pdfium.free(data);
}
