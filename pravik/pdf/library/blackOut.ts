import { joinWords } from '../view/PdfSelection.ts';
import { type ChangedPicture, ownPictures, packPhoto } from './ownPictures.ts';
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
import { hasReadablePatterns } from './unseenThings.ts';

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
/** So many short parts of a figure in an area can be read by nobody. */
const mostDetails = 6;
/** Points by which an upright or level line may lean. */
const straight = 0.5;
/** Letters of a watermark are so many times as large as an area. */
const large = 4;
const fillWinding = 2;
/** Dots for a point where a page becomes a picture. */
const pictureScale = 200 / 72;

const holds = (outer: PdfRect, inner: PdfRect): boolean =>
  outer[0] <= inner[0] && inner[2] <= outer[2] && outer[3] <= inner[3] && inner[1] <= outer[1];

const sideOf = ([left, top, right, bottom]: PdfRect): number => Math.min(right - left, top - bottom);

/**
 * Whether a path could be something that people read in areas: letters or a signature, and no lines and frames. Of large
 * letters, as a watermark has them, only long strokes run through an area.
 */
function isFigure({ pdfium }: PdfFile, path: Pointer, [a, b, c, d, e, f]: Matrix, areas: readonly PdfRect[]): boolean {
  const { api } = pdfium;
  return pdfium.using((memory) => {
    const place = memory.take(8);
    let [curves, slanted, details, lastX, lastY] = [0, 0, 0, 0, 0];
    /** The line that is drawn, and its short parts in areas. */
    let line: PdfRect = [0, 0, 0, 0];
    let parts = 0;
    const endLine = (): void => {
      if (areas.some((area) => sideOf(line) < large * sideOf(area))) details += parts;
      parts = 0;
    };
    const count = api.FPDFPath_CountSegments(path);
    for (let index = 0; index < count; index++) {
      const segment = api.FPDFPath_GetPathSegment(path, index);
      const kind = api.FPDFPathSegment_GetType(segment);
      api.FPDFPathSegment_GetPoint(segment, place, place + 4);
      const [own = 0, up = 0] = pdfium.heap.HEAPF32.subarray(place / 4, place / 4 + 2);
      const [x, y] = [a * own + c * up + e, b * own + d * up + f];
      const bounds: PdfRect = [Math.min(x, lastX), Math.max(y, lastY), Math.max(x, lastX), Math.min(y, lastY)];
      const isSlanted = Math.abs(x - lastX) > straight && Math.abs(y - lastY) > straight;
      const length = Math.hypot(x - lastX, y - lastY);
      if (kind === segmentKinds.curve) curves++;
      else if (kind === segmentKinds.line && isSlanted) slanted++;
      const isStart = kind !== segmentKinds.curve && kind !== segmentKinds.line;
      if (isStart) endLine();
      const [left, top, right, bottom] = isStart ? [x, y, x, y] : line;
      line = [Math.min(left, x), Math.max(top, y), Math.max(right, x), Math.min(bottom, y)];
      const isPart = kind === segmentKinds.curve || (kind === segmentKinds.line && isSlanted);
      if (isPart && areas.some((area) => length < sideOf(area) && overlap(area, bounds))) parts++;
      [lastX, lastY] = [x, y];
    }
    // A curve has three points.
    endLine();
    return details > mostDetails && (curves > 3 * mostCurves || slanted > mostSlanted);
  });
}

/** What the library says of all patterns, and of one gray. */
const patternColor = 0xbf;

/** Whether a figure may be filled with a pattern. */
const mayHavePattern = ({ pdfium }: PdfFile, path: Pointer): boolean =>
  pdfium.using((memory) => {
    const color = memory.take(16);
    const isKnown = pdfium.api.FPDFPageObj_GetFillColor(path, color, color + 4, color + 8, color + 12);
    return isKnown && pdfium.heap.HEAP32.subarray(color / 4, color / 4 + 3).every((part) => part === patternColor);
  });

/** Takes drawn figures out of an area. Answers whether one reaches beyond it, which can't be taken out in part. */
function removeFigures(file: PdfFile, page: Pointer, areas: readonly PdfRect[]): boolean {
  const { api } = file.pdfium;
  let isLeft = false;
  let hasPatterns: boolean | null = null;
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
      } else {
        isLeft ||= isFigure(file, object, combine(matrixOf(file, object), matrix), under);
        if (!isLeft && mayHavePattern(file, object)) isLeft = hasPatterns ??= hasReadablePatterns(file);
      }
    }
  };
  visit(page, false, unchanged);
  return isLeft;
}

/** How high the letters of a text are on the page. */
function letterHeight(file: PdfFile, text: Pointer, matrix: Matrix): number {
  const { pdfium } = file;
  const [, , c, d] = combine(matrixOf(file, text), matrix);
  return pdfium.using((memory) => {
    const size = memory.take(4);
    const isKnown = pdfium.api.FPDFTextObj_GetFontSize(text, size);
    return isKnown ? pdfium.heap.HEAPF32[size / 4]! * Math.hypot(c, d) : 0;
  });
}

/** Whether there is something in areas that an object shows, and all of that are letters of a watermark. */
function isWatermark(file: PdfFile, object: Pointer, areas: readonly PdfRect[], matrix = unchanged): boolean {
  const { api } = file.pdfium;
  const bounds = boundsOf(file, object, matrix);
  const under = areas.filter((area) => overlap(area, bounds));
  const kind = api.FPDFPageObj_GetType(object);
  if (kind === objectKinds.text) {
    const height = letterHeight(file, object, matrix);
    return under.length > 0 && under.every((area) => height >= large * sideOf(area));
  }
  if (kind !== objectKinds.form || !under.length) return false;
  const inner = combine(matrixOf(file, object), matrix);
  const held = Array.from({ length: api.FPDFFormObj_CountObjects(object) }, (_, at) =>
    api.FPDFFormObj_GetObject(object, at),
  ).filter((one) => areas.some((area) => overlap(area, boundsOf(file, one, inner))));
  return held.length > 0 && held.every((one) => isWatermark(file, one, areas, inner));
}

/** Marks may hold the text of what they surround. */
function removeSpokenTexts(file: PdfFile, holder: Pointer, isForm = false): void {
  const { api } = file.pdfium;
  const count = isForm ? api.FPDFFormObj_CountObjects(holder) : api.FPDFPage_CountObjects(holder);
  for (let index = 0; index < count; index++) {
    const object = isForm ? api.FPDFFormObj_GetObject(holder, index) : api.FPDFPage_GetObject(holder, index);
    if (api.FPDFPageObj_GetType(object) === objectKinds.form) removeSpokenTexts(file, object, true);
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

/** Takes away what lies in areas, and answers what it said. */
function removeNotesIn(
  file: PdfFile,
  index: number,
  frame: PageFrame,
  areas: readonly PdfRect[],
  cleared: ReadonlyMap<number, string>,
): string[] {
  const covered: number[] = [];
  const said: string[] = [];
  file.eachNote(index, (note, place, kind) => {
    const own = file.markedRects(note, frame).map((rect) => frame.ownRect(rect));
    if (!own.some((rect) => areas.some((area) => overlap(area, rect)))) return;
    covered.push(place);
    said.push(cleared.get(place) ?? file.stringOf(note, kind === noteKinds.widget ? 'V' : 'Contents'));
    if (kind === noteKinds.widget) emptyField(file, note);
  });
  removeNotes(file, index, covered);
  return said;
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
    return joinWords(read).split(/[\r\n\0]+/);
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

/** Takes out what a page shows in areas. Answers the pictures that were changed for that, and whether something is left. */
async function takeOut(
  file: PdfFile,
  index: number,
  page: Pointer,
  areas: readonly PdfRect[],
): Promise<{ hasPhotos: boolean; pictures: readonly ChangedPicture[]; isLeft: boolean }> {
  const pictures = ownPictures(file, index, page, areas);
  if (!pictures) return { hasPhotos: true, pictures: [], isLeft: true };
  const { photos, others } = pictures;
  const isLeft = takeOutTexts(file, page, areas);
  const { api } = file.pdfium;
  const kept = new Set(
    Array.from({ length: api.FPDFPage_CountObjects(page) }, (_, at) => api.FPDFPage_GetObject(page, at)),
  );
  for (const photo of photos) if (kept.has(photo)) await packPhoto(file, photo);
  return { hasPhotos: photos.length > 0, pictures: others, isLeft };
}

/** Takes out texts, figures and the dots of pictures. Answers whether something that can be read is left. */
function takeOutTexts(file: PdfFile, page: Pointer, areas: readonly PdfRect[]): boolean {
  const { pdfium } = file;
  const { api } = pdfium;
  const isFigureLeft = removeFigures(file, page, areas);
  // A small box would take whole letters out of a watermark: that lies aside meanwhile.
  const aside = Array.from({ length: api.FPDFPage_CountObjects(page) }, (_, at) => ({
    at,
    object: api.FPDFPage_GetObject(page, at),
  })).filter(({ object }) => isWatermark(file, object, areas));
  for (const { object } of aside) api.FPDFPage_RemoveObject(page, object);
  const corners = areas.flatMap(([left, top, right, bottom]) => [left, top, right, top, left, bottom, right, bottom]);
  pdfium.using((memory) => api.EPDFText_RedactInQuads(page, memory.floats(...corners), areas.length, true, true));
  const isLeft = isFigureLeft || areas.some((rect) => readArea(file, page, rect).trim() !== '');
  for (const { at, object } of aside)
    api.FPDFPage_InsertObjectAtIndex(page, object, Math.min(at, api.FPDFPage_CountObjects(page)));
  return isLeft;
}

/** Whether a page becomes a picture where areas of it are blacked out: that is tried on a copy. */
export function needsPicture(file: PdfFile, index: number, areas: readonly PdfRect[]): boolean {
  const { pdfium, document, pageCount: last } = file;
  const { api } = pdfium;
  // Where there is no text, none is lost.
  if (!file.getText(index).trim()) return false;
  file.closePages();
  const isCopied = pdfium.using((memory) =>
    api.FPDF_ImportPagesByIndex(document, document, memory.integers([index]), 1, last),
  );
  if (!isCopied) return false;
  try {
    const [page, frame] = [file.page(last), file.frame(last)];
    if (!page || !frame) return false;
    // Pictures don't matter for that, and would be copied.
    for (let at = api.FPDFPage_CountObjects(page) - 1; at >= 0; at--) {
      const object = api.FPDFPage_GetObject(page, at);
      const isPicture = api.FPDFPageObj_GetType(object) === objectKinds.image;
      if (isPicture && api.FPDFPage_RemoveObject(page, object)) api.FPDFPageObj_Destroy(object);
    }
    const own = areas.map((rect) => frame.ownRect(rect));
    return takeOutTexts(file, page, own);
  } finally {
    file.closePages();
    api.FPDFPage_Delete(document, last);
  }
}

/**
 * Blacks out areas of a page. Answers the texts that stood there, also those of fields that were cleared meanwhile, and the
 * pictures that are larger now than they need to be.
 */
export async function blackOut(
  file: PdfFile,
  index: number,
  areas: readonly BlackArea[],
  cleared: ReadonlyMap<number, string> = new Map(),
): Promise<{ phrases: string[]; pictures: readonly ChangedPicture[] }> {
  // All of the page is read anew.
  file.closePages();
  const frame = file.frame(index);
  const page = file.page(index);
  if (!frame || !page) throw new Error('a page cannot be read');
  const { pdfium } = file;
  const { api } = pdfium;
  const own = areas.map(({ rect }) => frame.ownRect(rect));
  const phrases = phrasesIn(file, index, areas);
  phrases.push(...removeNotesIn(file, index, frame, own, cleared));
  removeSpokenTexts(file, page);
  const { hasPhotos, pictures, isLeft } = await takeOut(file, index, page, own);
  for (const [place, rect] of own.entries()) addBox(file, page, rect, areas[place]!.color);
  if (!api.FPDFPage_GenerateContent(page)) throw new Error('a page cannot be written');
  if (isLeft) await becomePicture(file, index, frame, hasPhotos);
  return { phrases: phrases.filter((phrase) => phrase.trim()), pictures };
}
