import { noteFlags, noteKinds, type PdfFile } from './PdfFile.ts';
import { objectKinds } from './pageObjects.ts';
import type { Pointer } from './pdfium.ts';
import type { FieldKind, PdfPageNotes, PdfSaid } from './types.ts';

// What a page says beside its own text: in fields, stamps and text boxes, and in the titles of links.

/** A look of its own may have words in these. */
const drawnKinds: readonly number[] = [noteKinds.widget, noteKinds.freeText, noteKinds.stamp, noteKinds.watermark];
/** Nobody can read what is written there. */
const password = 1 << 13;

/** The states of boxes have names that nobody sees. */
const boxes: readonly FieldKind[] = ['check', 'radio', 'button'];

const withoutBlanks = (text: string): string => text.replace(/\s+/g, '');

/** The words that are drawn where an annotation is. */
function readLook({ pdfium }: PdfFile, note: Pointer): string {
  const { api } = pdfium;
  const document = api.EPDFAnnot_HasAppearanceStream(note, 0) ? api.EPDFAnnot_ExportAppearanceAsDocument(note) : 0;
  if (!document) return '';
  const page = api.FPDF_LoadPage(document, 0);
  const text = page ? api.FPDFText_LoadPage(page) : 0;
  const count = text ? api.FPDFText_CountChars(text) : 0;
  const read =
    count > 0
      ? pdfium.textOf((buffer, size) => (size === 0 ? 2 * count + 2 : 2 * api.FPDFText_GetText(text, 0, count, buffer)))
      : '';
  if (text) api.FPDFText_ClosePage(text);
  if (page) api.FPDF_ClosePage(page);
  api.FPDF_CloseDocument(document);
  return read;
}

/** Whether there is a picture among what is drawn. */
function hasPicture(file: PdfFile, holder: Pointer, isForm = false): boolean {
  const { api } = file.pdfium;
  const count = isForm ? api.FPDFFormObj_CountObjects(holder) : api.FPDFPage_CountObjects(holder);
  return Array.from({ length: count }, (_, index) =>
    isForm ? api.FPDFFormObj_GetObject(holder, index) : api.FPDFPage_GetObject(holder, index),
  ).some((object) => {
    const kind = api.FPDFPageObj_GetType(object);
    return kind === objectKinds.image || (kind === objectKinds.form && hasPicture(file, object, true));
  });
}

export function readPageNotes(file: PdfFile, index: number): PdfPageNotes {
  const [page, frame] = [file.page(index), file.frame(index)];
  const said: PdfSaid[] = [];
  if (!page || !frame) return { said, hasPictures: false };
  const fields = new Map(file.getNotes(index).fields.map((field) => [field.index, field]));
  file.eachNote(index, (note, place, kind) => {
    if (file.pdfium.api.FPDFAnnot_GetFlags(note) & noteFlags.hidden) return;
    const field = fields.get(place);
    if (field && field.flags & password && field.kind === 'text') return;
    const isWritten = field && !boxes.includes(field.kind);
    const texts = isWritten ? [...new Set([field.value, ...field.options])] : [];
    if (kind === noteKinds.link || kind === noteKinds.freeText) texts.push(file.stringOf(note, 'Contents'));
    const look = drawnKinds.includes(kind) ? readLook(file, note) : '';
    // Its lines may end elsewhere.
    if (!withoutBlanks(texts.join('')).includes(withoutBlanks(look))) texts.push(look);
    const text = texts.filter((one) => one.trim()).join('\n');
    if (text) said.push({ text, place, rect: file.rectOfNote(note, frame), isDrawn: kind !== noteKinds.link });
  });
  return { said, hasPictures: hasPicture(file, page) };
}
