import { ownPictures, packPhoto } from './ownPictures.ts';
import type { PageFrame } from './PageFrame.ts';
import { noteKinds, type PdfFile } from './PdfFile.ts';
import {
  boundsOf,
  combine,
  type Matrix,
  matrixOf,
  mostPixels,
  objectKinds,
  overlap,
  unchanged,
} from './pageObjects.ts';
import type { Pointer } from './pdfium.ts';
import type { PdfRect } from './types.ts';

// What is blacked out is gone from the file: letters, the dots of pictures, annotations, and what the document says of them
// elsewhere. Where something readable could stay under the black, the page becomes a picture of itself.

export interface BlackArea {
  readonly rect: PdfRect;
  readonly color: readonly [red: number, green: number, blue: number];
}

const segmentKinds = { line: 0, curve: 1 } as const;
/** What frames with round corners, and arrows, have at most. */
const mostCurves = 8;
const mostSlanted = 12;
/** Points by which an upright or level line may lean. */
const straight = 0.5;
const fillWinding = 2;
/** Dots for a point where a page becomes a picture. */
const pictureScale = 200 / 72;

const holds = (outer: PdfRect, inner: PdfRect): boolean =>
  outer[0] <= inner[0] && inner[2] <= outer[2] && outer[3] <= inner[3] && inner[1] <= outer[1];

/** Whether a path could be something that people read: letters or a signature, and no lines and frames. */
function isFigure({ pdfium }: PdfFile, path: Pointer): boolean {
  const { api } = pdfium;
  return pdfium.using((memory) => {
    const place = memory.take(8);
    let [curves, slanted, lastX, lastY] = [0, 0, 0, 0];
    const count = api.FPDFPath_CountSegments(path);
    for (let index = 0; index < count; index++) {
      const segment = api.FPDFPath_GetPathSegment(path, index);
      const kind = api.FPDFPathSegment_GetType(segment);
      api.FPDFPathSegment_GetPoint(segment, place, place + 4);
      const [x = 0, y = 0] = pdfium.heap.HEAPF32.subarray(place / 4, place / 4 + 2);
      if (kind === segmentKinds.curve) curves++;
      else if (kind === segmentKinds.line && Math.abs(x - lastX) > straight && Math.abs(y - lastY) > straight)
        slanted++;
      [lastX, lastY] = [x, y];
    }
    // A curve has three points.
    return curves > 3 * mostCurves || slanted > mostSlanted;
  });
}

/** Takes drawn figures out of an area. Answers whether one reaches beyond it, which can't be taken out in part. */
function removeFigures(file: PdfFile, page: Pointer, areas: readonly PdfRect[]): boolean {
  const { api } = file.pdfium;
  let isLeft = false;
  const visit = (holder: Pointer, isForm: boolean, matrix: Matrix): void => {
    const count = isForm ? api.FPDFFormObj_CountObjects(holder) : api.FPDFPage_CountObjects(holder);
    for (let index = count - 1; index >= 0; index--) {
      const object = isForm ? api.FPDFFormObj_GetObject(holder, index) : api.FPDFPage_GetObject(holder, index);
      const kind = api.FPDFPageObj_GetType(object);
      if (kind === objectKinds.form) visit(object, true, combine(matrixOf(file, object), matrix));
      if (kind !== objectKinds.path) continue;
      const bounds = boundsOf(file, object, matrix);
      const under = areas.filter((area) => overlap(area, bounds));
      if (!under.length) continue;
      if (!isForm && under.some((area) => holds(area, bounds))) {
        if (api.FPDFPage_RemoveObject(holder, object)) api.FPDFPageObj_Destroy(object);
      } else isLeft ||= isFigure(file, object);
    }
  };
  visit(page, false, unchanged);
  return isLeft;
}

/** Marks may hold the text of what they surround. */
function removeSpokenTexts({ pdfium }: PdfFile, page: Pointer): void {
  const { api } = pdfium;
  for (let index = api.FPDFPage_CountObjects(page) - 1; index >= 0; index--) {
    const object = api.FPDFPage_GetObject(page, index);
    for (let place = api.FPDFPageObj_CountMarks(object) - 1; place >= 0; place--) {
      const mark = api.FPDFPageObj_GetMark(object, place);
      for (const key of ['ActualText', 'Alt', 'E']) api.FPDFPageObjMark_RemoveParam(object, mark, key);
    }
  }
}

/** Takes annotations away, with the windows that show their texts and with the answers to them. */
export function removeNotes(file: PdfFile, index: number, places: Iterable<number>): void {
  const removed = new Set(places);
  for (let before = -1; before < removed.size; ) {
    before = removed.size;
    file.eachNote(index, (note, place) => {
      const links = removed.has(place) ? [] : ['IRT', 'Parent'];
      if (links.some((key) => removed.has(file.placeOfLinked(index, note, key)))) removed.add(place);
      const popup = removed.has(place) ? file.placeOfLinked(index, note, 'Popup') : -1;
      if (popup >= 0) removed.add(popup);
    });
  }
  const page = file.page(index)!;
  for (const place of [...removed].sort((one, other) => other - one)) file.pdfium.api.FPDFPage_RemoveAnnot(page, place);
}

function removeNotesIn(file: PdfFile, index: number, frame: PageFrame, areas: readonly PdfRect[]): void {
  const covered: number[] = [];
  file.eachNote(index, (note, place, kind) => {
    const own = file.markedRects(note, frame).map((rect) => frame.ownRect(rect));
    if (!own.some((rect) => areas.some((area) => overlap(area, rect)))) return;
    covered.push(place);
    if (kind === noteKinds.widget) emptyField(file, note);
  });
  removeNotes(file, index, covered);
}

/** The form of the document keeps a field whose page or place is gone. */
export function emptyField(file: PdfFile, note: Pointer): void {
  const { pdfium } = file;
  const { api } = pdfium;
  file.putValue(note, '');
  pdfium.using((memory) => {
    const nothing = memory.text('');
    for (const key of ['DV', 'RV'])
      if (api.FPDFAnnot_HasKey(note, key)) api.FPDFAnnot_SetStringValue(note, key, nothing);
    api.EPDFAnnot_GenerateFormFieldAP(note);
  });
}

function readArea({ pdfium }: PdfFile, page: Pointer, [left, top, right, bottom]: PdfRect): string {
  const { api } = pdfium;
  const text = api.FPDFText_LoadPage(page);
  if (!text) return '';
  const read = pdfium.textOf((buffer, size) => {
    const count = api.FPDFText_GetBoundedText(text, left, top, right, bottom, buffer, size / 2);
    return 2 * count + 2;
  });
  api.FPDFText_ClosePage(text);
  return read.replaceAll('\0', '');
}

/** What people read in areas, line by line. */
function phrasesIn(file: PdfFile, index: number, areas: readonly BlackArea[]): string[] {
  const text = file.getText(index);
  const places = file.getLetterPlaces(index);
  return areas.flatMap(({ rect: [left, top, right, bottom] }) => {
    let read = '';
    let isIn = false;
    for (let at = 0; at < text.length; at++) {
      const [x0 = 0, y0 = 0, x1 = 0, y1 = 0] = places.subarray(4 * at, 4 * at + 4);
      const [x, y] = [(x0 + x1) / 2, (y0 + y1) / 2];
      // Blanks that stand for gaps have no place.
      if (x1 > x0) isIn = x > left && x < right && y > top && y < bottom;
      read += isIn ? text[at] : '\n';
    }
    return read.split(/[\r\n\0]+/);
  });
}

function addBox(
  { pdfium: { api } }: PdfFile,
  page: Pointer,
  [left, top, right, bottom]: PdfRect,
  color: BlackArea['color'],
): void {
  const box = api.FPDFPageObj_CreateNewRect(left, bottom, right - left, top - bottom);
  api.FPDFPageObj_SetFillColor(box, ...color, 255);
  api.FPDFPath_SetDrawMode(box, fillWinding, false);
  api.FPDFPage_InsertObject(page, box);
}

/** Puts a picture of the page in the place of all that is drawn on it. */
async function becomePicture(file: PdfFile, index: number, frame: PageFrame, hasPhoto: boolean): Promise<void> {
  const { pdfium } = file;
  const { api } = pdfium;
  const { width, height } = frame;
  const scale = Math.min(pictureScale, Math.sqrt(mostPixels / (width * height)));
  const [columns, rows] = [Math.max(1, Math.round(width * scale)), Math.max(1, Math.round(height * scale))];
  const page = file.page(index)!;
  const bitmap = api.FPDFBitmap_Create(columns, rows, 0);
  api.FPDFBitmap_FillRect(bitmap, 0, 0, columns, rows, 0xffffffff);
  // Annotations stay what they are.
  api.FPDF_RenderPageBitmap(bitmap, page, 0, 0, columns, rows, 0, 0);
  for (let place = api.FPDFPage_CountObjects(page) - 1; place >= 0; place--) {
    const object = api.FPDFPage_GetObject(page, place);
    if (api.FPDFPage_RemoveObject(page, object)) api.FPDFPageObj_Destroy(object);
  }
  const picture = api.FPDFPageObj_NewImageObj(file.document);
  api.FPDFImageObj_SetBitmap(0, 0, picture, bitmap);
  const [a, b, c, d, e, f] = frame.matrix;
  api.FPDFImageObj_SetMatrix(picture, a * width, b * width, c * height, d * height, e, f);
  api.FPDFBitmap_Destroy(bitmap);
  api.FPDFPage_InsertObject(page, picture);
  if (hasPhoto) await packPhoto(file, picture);
  api.FPDFPage_GenerateContent(page);
}

/** Blacks out areas of a page. Answers the texts that stood there. */
export async function blackOut(file: PdfFile, index: number, areas: readonly BlackArea[]): Promise<string[]> {
  // All of the page is read anew.
  file.closePages();
  const frame = file.frame(index);
  const page = file.page(index);
  if (!frame || !page) throw new Error('a page cannot be read');
  const { pdfium } = file;
  const { api } = pdfium;
  const own = areas.map(({ rect }) => frame.ownRect(rect));
  const phrases = phrasesIn(file, index, areas);
  removeNotesIn(file, index, frame, own);
  const photos = ownPictures(file, index, page, own);
  let isLeft = !photos;
  if (!isLeft) {
    isLeft = removeFigures(file, page, own);
    const corners = own.flatMap(([left, top, right, bottom]) => [left, top, right, top, left, bottom, right, bottom]);
    pdfium.using((memory) => api.EPDFText_RedactInQuads(page, memory.floats(...corners), own.length, true, true));
    const kept = new Set(
      Array.from({ length: api.FPDFPage_CountObjects(page) }, (_, at) => api.FPDFPage_GetObject(page, at)),
    );
    for (const photo of photos ?? []) if (kept.has(photo)) await packPhoto(file, photo);
  }
  removeSpokenTexts(file, page);
  for (const [place, rect] of own.entries()) addBox(file, page, rect, areas[place]!.color);
  if (!api.FPDFPage_GenerateContent(page)) throw new Error('a page cannot be written');
  isLeft ||= own.some((rect) => readArea(file, page, rect).trim() !== '');
  if (isLeft) await becomePicture(file, index, frame, !photos || photos.length > 0);
  return phrases.map((phrase) => phrase.trim()).filter((phrase) => phrase.length > 2);
}
