import { encodeXml } from '../../common/xml/entities.ts';
import { shownInFile } from '../fields/formatFunctions.ts';
import { keepText, lookOf } from './calloutLook.ts';
import { readStrokes, writeStrokes } from './figurePoints.ts';
import { PageFrame } from './PageFrame.ts';
import { canWrite, type FieldLook, paintText } from './paintedText.ts';
import type { Pdfium, Pointer } from './pdfium.ts';
import { inReadingOrder, mayBeDisordered, type ReadText } from './readingOrder.ts';
import { needsSystemFont, withPlainSigns } from './systemFont.ts';
import type {
  FieldKind,
  FieldScripts,
  FieldState,
  FigureKind,
  NoteState,
  PdfAnswer,
  PdfField,
  PdfLink,
  PdfNewRemark,
  PdfPage,
  PdfPart,
  PdfRect,
  PdfRemark,
  PdfShapeNote,
  PdfTrouble,
} from './types.ts';
import { type InfoKey, infoKeys, tellRemark } from './types.ts';

/** What the library says of a file that it can't open. */
const passwordError = 4;

/** The kinds of annotations that are known here, by the library's numbers. */
export const noteKinds = {
  ...{ text: 1, link: 2, freeText: 3, circle: 6, polygon: 7, highlight: 9, stamp: 13 },
  ...{ popup: 16, widget: 20, watermark: 23 },
} as const;

const figureKinds: Readonly<Record<number, FigureKind | undefined>> = {
  ...{ 3: 'freeText', 4: 'line', 5: 'square', 6: 'circle', 7: 'polygon', 8: 'polyline', 15: 'ink' },
};

/** Places that the library has rounded. */
const isNear = (one: number, other: number): boolean => Math.abs(one - other) < 0.01;
/** The rectangle of the figure itself, or of the text. */
const insideOf = ({ rect, difference }: NoteState): PdfRect => [
  rect[0] + difference[0],
  rect[1] + difference[1],
  rect[2] - difference[2],
  rect[3] - difference[3],
];
/** Whether all of a figure lies as far from where it was. */
function isMoved(before: NoteState, now: NoteState): boolean {
  const places = ({ rect, vertices }: NoteState): number[] => [...rect, ...vertices];
  const [old, own] = [places(before), places(now)];
  return (
    old.length === own.length &&
    own.every((place, at) => isNear(place - old[at]!, own[at % 2]! - old[at % 2]!)) &&
    now.difference.every((side, at) => isNear(side, before.difference[at]!))
  );
}

const fieldKinds: Readonly<Record<number, FieldKind | undefined>> = {
  1: 'button',
  2: 'check',
  3: 'radio',
  4: 'combo',
  5: 'list',
  6: 'text',
  7: 'signature',
};

/** Among the flags of fields: nobody writes there; it has several lines, or hides what it holds; each letter has a place. */
const readOnly = 1;
const multiline = 1 << 12;
const password = 1 << 13;
const comb = 1 << 24;

/** What the library says of boxes that are not ticked. A button may stand for this word, too. */
const off = 'Off';

const scriptEvents = { keystroke: 12, format: 13, validate: 14, calculate: 15 } as const;

/** What the library calls a form that is there only once. */
const plainForm = 1;

/** Annotations that show what they say, or say nothing of their own. */
const plainKinds: readonly number[] = [noteKinds.link, noteKinds.freeText, noteKinds.popup, noteKinds.widget];

export const noteFlags = { hidden: 2, printed: 4, keepsSize: 8, staysUpright: 16, printedOnly: 32 } as const;
const answerFlags = noteFlags.hidden | noteFlags.printed | noteFlags.keepsSize | noteFlags.staysUpright;
/** A time as files have it. */
const timeOf = (time: string): string => `D:${time.replace(/\D/g, '').slice(0, 14)}Z`;
const plainLooks = (text: string): string =>
  `<?xml version="1.0"?><body xmlns="http://www.w3.org/1999/xhtml"><p>${encodeXml(text).replaceAll('\n', '<br/>')}</p></body>`;

/** Yellow, under which words can be read. */
const markColor = [255, 225, 60] as const;
const multiply = 1;

/** Annotations are painted, too, and colours come in the order of canvases. */
const renderFlags = 0x01 | 0x10;
const paper = 0xffffffff;
const bytesPerPixel = 4;
const formatWithAlpha = 4;

export class PdfRefusal extends Error {
  constructor(readonly trouble: PdfTrouble) {
    super(trouble);
  }
}

/** An open file in the library's memory. */
export class PdfFile {
  readonly document: Pointer;
  readonly form: Pointer;
  private readonly data: Pointer;
  private readonly info: Pointer;
  /** Pages that are at work: reading one takes longer than most of what is asked of it. */
  private readonly pages = new Map<number, Pointer>();
  /** The notes that are to go, by page and place. */
  private readonly hiddenNotes = new Set<string>();
  /** The numbers of boxes and groups that are not ticked any more, where the library leaves in the file what was chosen. */
  readonly unticked = new Set<number>();
  /** What the owner of an encrypted file lets others do with it; null for the owner, and for other files. */
  readonly rights: number | null;

  constructor(
    readonly pdfium: Pdfium,
    bytes: Uint8Array,
    password = '',
  ) {
    const { api } = pdfium;
    this.data = pdfium.copyIn(bytes);
    this.document = api.FPDF_LoadMemDocument(this.data, bytes.length, password);
    if (!this.document) {
      const error = api.FPDF_GetLastError();
      pdfium.free(this.data);
      throw new PdfRefusal(error === passwordError ? 'password' : 'damaged');
    }
    const isLimited = api.EPDF_IsEncrypted(this.document) && !api.EPDF_IsOwnerUnlocked(this.document);
    this.rights = isLimited ? api.FPDF_GetDocUserPermissions(this.document) : null;
    // Many files open without a password: what is written of them is read here, too.
    api.EPDF_RemoveEncryption(this.document);
    this.info = api.PDFiumExt_OpenFormFillInfo();
    this.form = api.PDFiumExt_InitFormFillEnvironment(this.document, this.info);
    if (this.pageCount > 0) return;
    this.close();
    throw new PdfRefusal('damaged');
  }

  get pageCount(): number {
    return this.pdfium.api.FPDF_GetPageCount(this.document);
  }

  /** The number of the object that a page is. */
  numberOfPage(index: number): number {
    return this.pdfium.api.EPDFDoc_GetPageObjectNumberByIndex(this.document, index);
  }

  close(): void {
    const { api } = this.pdfium;
    this.closePages();
    api.PDFiumExt_ExitFormFillEnvironment(this.form);
    api.PDFiumExt_CloseFormFillInfo(this.info);
    api.FPDF_CloseDocument(this.document);
    this.pdfium.free(this.data);
  }

  /** To be called before pages come, go or move: they are known by their places. */
  closePages(): void {
    for (const index of [...this.pages.keys()]) this.closePage(index);
  }
  closePage(index: number): void {
    const page = this.pages.get(index);
    if (!page) return;
    const { api } = this.pdfium;
    this.pages.delete(index);
    api.FORM_OnBeforeClosePage(page, this.form);
    api.FPDF_ClosePage(page);
  }

  /** A damaged page has none. */
  page(index: number): Pointer | null {
    const { api } = this.pdfium;
    const known = this.pages.get(index);
    if (known) return known;
    const page = api.FPDF_LoadPage(this.document, index);
    if (!page) return null;
    const before = this.looksOn(page);
    api.FORM_OnAfterLoadPage(page, this.form);
    this.pages.set(index, page);
    const [oldest] = this.pages.keys();
    if (this.pages.size > 8) this.closePage(oldest!);
    if (before.size) this.paintNewLooks(index, page, before);
    return page;
  }

  /** How the fields of a page look, by their places. */
  private looksOn(page: Pointer): Map<number, string> {
    const { pdfium } = this;
    const { api } = pdfium;
    const looks = new Map<number, string>();
    const count = this.hasForm ? api.FPDFPage_GetAnnotCount(page) : 0;
    for (let place = 0; place < count; place++) {
      const note = api.FPDFPage_GetAnnot(page, place);
      if (!note) continue;
      if (api.FPDFAnnot_GetSubtype(note) === noteKinds.widget)
        looks.set(
          place,
          pdfium.textOf((buffer, size) => api.FPDFAnnot_GetAP(note, 0, buffer, size)),
        );
      api.FPDFPage_CloseAnnot(note);
    }
    return looks;
  }

  /**
   * Programs that fill in many forms leave the look of their fields to whoever opens them. The library has just made it, without
   * their formats and the letters that it can't write.
   */
  private paintNewLooks(index: number, page: Pointer, before: ReadonlyMap<number, string>): void {
    const looks = this.looksOn(page);
    const isNew = (place: number): boolean => looks.get(place) !== before.get(place);
    if (![...looks.keys()].some(isNew)) return;
    const fields = new Map(this.getNotes(index).fields.map((field) => [field.index, field]));
    this.eachNote(index, (note, place) => {
      const field = isNew(place) && fields.get(place);
      if (!field) return;
      const { kind, value, alignment, flags, scripts } = field;
      const shown = kind === 'text' && !(flags & comb) ? shownInFile(scripts, value) : value;
      if (!this.paintShown(index, note, kind, shown, alignment, flags) && shown !== value) {
        this.putValue(note, shown);
        this.pdfium.api.FPDFAnnot_SetAP(note, 0, 0);
        this.pdfium.api.EPDFAnnot_GenerateFormFieldAP(note);
        this.putValue(note, value);
      }
    });
  }

  frame(index: number): PageFrame | null {
    const page = this.page(index);
    return page ? new PageFrame(this.pdfium, page) : null;
  }

  // What is seen

  getSizes(): PdfPage[] {
    const { pdfium } = this;
    return pdfium.using((memory) => {
      const size = memory.take(8);
      return Array.from({ length: this.pageCount }, (_, index) => {
        const isThere = pdfium.api.FPDF_GetPageSizeByIndexF(this.document, index, size);
        const [width = 0, height = 0] = pdfium.heap.HEAPF32.subarray(size / 4, size / 4 + 2);
        // A page that can't be read is an empty one.
        return isThere && width > 0 && height > 0 ? { width, height } : { width: 595, height: 842 };
      });
    });
  }

  /** The pixels of a page, each as red, green, blue and alpha. */
  render(
    index: number,
    width: number,
    height: number,
    { x, y, columns, rows }: PdfPart = { x: 0, y: 0, columns: width, rows: height },
  ): Uint8ClampedArray<ArrayBuffer> | null {
    const page = this.page(index);
    if (!page) return null;
    const { pdfium } = this;
    const { api } = pdfium;
    const stride = columns * bytesPerPixel;
    return pdfium.using((memory) => {
      const buffer = memory.take(stride * rows);
      const bitmap = api.FPDFBitmap_CreateEx(columns, rows, formatWithAlpha, buffer, stride);
      api.FPDFBitmap_FillRect(bitmap, 0, 0, columns, rows, paper);
      api.FPDF_RenderPageBitmap(bitmap, page, -x, -y, width, height, 0, renderFlags);
      api.FPDF_FFLDraw(this.form, bitmap, page, -x, -y, width, height, 0, renderFlags);
      api.FPDFBitmap_Destroy(bitmap);
      return new Uint8ClampedArray(pdfium.copyOut(buffer, stride * rows).buffer);
    });
  }

  // Text

  private readText<Result>(index: number, read: (text: Pointer) => Result): Result | null {
    const page = this.page(index);
    if (!page) return null;
    const { api } = this.pdfium;
    const text = api.FPDFText_LoadPage(page);
    if (!text) return null;
    try {
      return read(text);
    } finally {
      api.FPDFText_ClosePage(text);
    }
  }

  /** The text as the library has it. */
  private ownText(text: Pointer): string {
    const { pdfium } = this;
    const count = pdfium.api.FPDFText_CountChars(text);
    if (count <= 0) return '';
    return pdfium.textOf((buffer, size) =>
      size === 0 ? 2 * count + 2 : 2 * pdfium.api.FPDFText_GetText(text, 0, count, buffer),
    );
  }

  /** Left, top, right and bottom of each letter of it; all 0 for one that has no place. */
  private ownPlaces(text: Pointer, frame: PageFrame): Float32Array<ArrayBuffer> {
    const { pdfium } = this;
    const { api } = pdfium;
    return pdfium.using((memory) => {
      const count = Math.max(0, api.FPDFText_CountChars(text));
      const places = new Float32Array(4 * count);
      const box = memory.take(16);
      for (let letter = 0; letter < count; letter++) {
        const at = api.FPDFText_GetTextIndexFromCharIndex(text, letter);
        if (at < 0 || at >= count || !api.FPDFText_GetLooseCharBox(text, letter, box)) continue;
        const [left, top, right, bottom] = pdfium.heap.HEAPF32.subarray(box / 4, box / 4 + 4);
        places.set(frame.seenRect(left!, top!, right!, bottom!), 4 * at);
      }
      return places;
    });
  }

  private ordered(text: Pointer, frame: PageFrame): ReadText {
    const own = this.ownText(text);
    return mayBeDisordered(own) ? inReadingOrder(own, this.ownPlaces(text, frame)) : { text: own, order: null };
  }

  getText(index: number): string {
    const frame = this.frame(index);
    return (frame && this.readText(index, (text) => this.ordered(text, frame).text)) ?? '';
  }

  /** The places of letters, one for each line that they stand on. */
  getTextRects(index: number, start: number, count: number): PdfRect[] {
    const { pdfium } = this;
    const frame = this.frame(index);
    if (!frame) return [];
    const rectsOf = (text: Pointer, from: number, to: number): PdfRect[] =>
      pdfium.using((memory) => {
        const places = memory.take(32);
        // Letters that stand for nothing are not in the text.
        const first = pdfium.api.FPDFText_GetCharIndexFromTextIndex(text, from);
        const last = pdfium.api.FPDFText_GetCharIndexFromTextIndex(text, to);
        const length = pdfium.api.FPDFText_CountRects(text, first, last - first + 1);
        return Array.from({ length: Math.max(0, length) }, (_, rect) => {
          pdfium.api.FPDFText_GetRect(text, rect, places, places + 8, places + 16, places + 24);
          const [left, top, right, bottom] = pdfium.heap.HEAPF64.subarray(places / 8, places / 8 + 4);
          return frame.seenRect(left!, top!, right!, bottom!);
        });
      });
    const read = (text: Pointer): PdfRect[] => {
      const { order } = this.ordered(text, frame);
      if (!order) return rectsOf(text, start, start + count - 1);
      const letters = order
        .slice(start, start + count)
        .filter((letter) => letter >= 0)
        .sort((one, other) => one - other);
      // The library's own blanks are not in the order.
      const areBeside = (letter = -9, next = -9): boolean =>
        next === letter + 1 || (next === letter + 2 && !order.includes(letter + 1));
      const starts = letters.filter((letter, at) => !areBeside(letters[at - 1], letter));
      const ends = letters.filter((letter, at) => !areBeside(letter, letters[at + 1]));
      return starts.flatMap((first, part) => rectsOf(text, first, ends[part]!));
    };
    return this.readText(index, read) ?? [];
  }

  /** Left, top, right and bottom of each letter of the text; all 0 for one that has no place. */
  getLetterPlaces(index: number): Float32Array<ArrayBuffer> {
    const frame = this.frame(index);
    const read = (text: Pointer): Float32Array<ArrayBuffer> => {
      const own = this.ownPlaces(text, frame!);
      const { order } = inReadingOrder(this.ownText(text), own);
      if (!order) return own;
      const places = new Float32Array(4 * order.length);
      for (const [at, letter] of order.entries())
        if (letter >= 0) places.set(own.subarray(4 * letter, 4 * letter + 4), 4 * at);
      return places;
    };
    return (frame && this.readText(index, read)) ?? new Float32Array();
  }

  // Annotations

  /** Runs through the annotations of a page. */
  eachNote(index: number, run: (note: Pointer, place: number, kind: number) => void): void {
    const page = this.page(index);
    if (!page) return;
    const { api } = this.pdfium;
    const count = api.FPDFPage_GetAnnotCount(page);
    for (let place = 0; place < count; place++) {
      const note = api.FPDFPage_GetAnnot(page, place);
      if (!note) continue;
      run(note, place, api.FPDFAnnot_GetSubtype(note));
      api.FPDFPage_CloseAnnot(note);
    }
  }
  /** The number of the object that has what a field says, by its place on a page; 0 where there is none. */
  fieldNumber(page: number, index: number): number {
    let number = 0;
    this.eachNote(page, (note, place) => {
      if (place === index) number = this.pdfium.api.EPDFAnnot_GetFormFieldObjectNumber(this.form, note);
    });
    return number;
  }

  rectOfNote(note: Pointer, frame: PageFrame): PdfRect {
    const { api } = this.pdfium;
    const rect = this.pdfium.rectOf((buffer) => api.FPDFAnnot_GetRect(note, buffer)) ?? [0, 0, 0, 0];
    return frame.seenRect(...rect);
  }

  /** The place of another annotation that this one names; −1 without one. */
  placeOfLinked(index: number, note: Pointer, key: string): number {
    const { api } = this.pdfium;
    const linked = api.FPDFAnnot_GetLinkedAnnot(note, key);
    if (!linked) return -1;
    const place = api.FPDFPage_GetAnnotIndex(this.page(index)!, linked);
    api.FPDFPage_CloseAnnot(linked);
    return place;
  }

  /** The places of the words that an annotation marks; its own where it marks none. */
  markedRects(note: Pointer, frame: PageFrame): PdfRect[] {
    const { pdfium } = this;
    const { api } = pdfium;
    return pdfium.using((memory) => {
      const corners = memory.take(32);
      const count = api.FPDFAnnot_HasAttachmentPoints(note) ? api.FPDFAnnot_CountAttachmentPoints(note) : 0;
      const rects = Array.from({ length: count }, (_, at) => {
        api.FPDFAnnot_GetAttachmentPoints(note, at, corners);
        const places = pdfium.heap.HEAPF32.subarray(corners / 4, corners / 4 + 8);
        const [xs, ys] = [places.filter((_x, side) => side % 2 === 0), places.filter((_y, side) => side % 2 === 1)];
        return frame.seenRect(Math.min(...xs), Math.min(...ys), Math.max(...xs), Math.max(...ys));
      });
      return rects.length > 0 ? rects : [this.rectOfNote(note, frame)];
    });
  }

  private numberOf(note: Pointer, key: string): number {
    const { pdfium } = this;
    return pdfium.using((memory) => {
      const place = memory.take(4);
      const isThere = pdfium.api.FPDFAnnot_GetNumberValue(note, key, place);
      return isThere ? pdfium.heap.HEAPF32[place / 4]! : 0;
    });
  }

  /** What can be chosen in a field. */
  private optionsOf(note: Pointer): string[] {
    const { pdfium, form } = this;
    const { api } = pdfium;
    return Array.from({ length: Math.max(0, api.FPDFAnnot_GetOptionCount(form, note)) }, (_, option) =>
      pdfium.textOf((buffer, size) => api.FPDFAnnot_GetOptionLabel(form, note, option, buffer, size)),
    );
  }

  private readField(note: Pointer, page: number, index: number, frame: PageFrame): PdfField | null {
    const { pdfium, form } = this;
    const { api } = pdfium;
    const kind = fieldKinds[api.FPDFAnnot_GetFormFieldType(form, note)];
    if (!kind) return null;
    const scripts: { -readonly [Event in keyof FieldScripts]: string } = {};
    for (const [event, code] of Object.entries(scriptEvents)) {
      const script = pdfium.textOf((buffer, size) =>
        api.FPDFAnnot_GetFormAdditionalActionJavaScript(form, note, code, buffer, size),
      );
      if (script) scripts[event as keyof FieldScripts] = script;
    }
    const options = this.optionsOf(note);
    // Files may have codes for what people choose: they read and give the words.
    const chosen = options.filter((_, option) => api.FPDFAnnot_IsOptionSelected(form, note, option)).join('\n');
    const value = chosen || pdfium.textOf((buffer, size) => api.FPDFAnnot_GetFormFieldValue(form, note, buffer, size));
    const fontSize = this.fontSizeOf(note);
    const name = pdfium.textOf((buffer, size) => api.FPDFAnnot_GetFormFieldName(form, note, buffer, size));
    const label = pdfium.textOf((buffer, size) => api.FPDFAnnot_GetFormFieldAlternateName(form, note, buffer, size));
    return {
      page,
      index,
      kind,
      scripts,
      fontSize,
      name,
      label: label || name,
      value,
      flags: api.FPDFAnnot_GetFormFieldFlags(form, note),
      rect: this.rectOfNote(note, frame),
      options,
      exportValue:
        kind === 'check' || kind === 'radio'
          ? pdfium.textOf((buffer, size) => api.FPDFAnnot_GetFormFieldExportValue(form, note, buffer, size))
          : '',
      alignment: this.numberOf(note, 'Q'),
      maxLength: this.numberOf(note, 'MaxLen'),
      isHidden: (api.FPDFAnnot_GetFlags(note) & (noteFlags.hidden | noteFlags.printedOnly)) !== 0,
    };
  }

  private readShapeNote(
    note: Pointer,
    page: number,
    index: number,
    kind: PdfShapeNote['kind'],
    frame: PageFrame,
  ): PdfShapeNote {
    const { pdfium } = this;
    const { api } = pdfium;
    const strokes = readStrokes(pdfium, note, kind);
    const points = strokes.flat();
    const vertices = Array.from({ length: points.length / 2 }, (_, at) =>
      frame.toSeen(points[2 * at]!, points[2 * at + 1]!),
    );
    return pdfium.using((memory) => {
      const places = memory.take(16);
      const read = (): number[] => [...pdfium.heap.HEAPF32.subarray(places / 4, places / 4 + 4)];
      const hasDifference = api.EPDFAnnot_GetRectangleDifferences(note, places, places + 4, places + 8, places + 12);
      // Files begin below, as with all rectangles.
      const [left = 0, bottom = 0, right = 0, top = 0] = hasDifference ? read() : [];
      const borderWidth = api.FPDFAnnot_GetBorder(note, places, places + 4, places + 8) ? read()[2]! : 1;
      return {
        page,
        index,
        kind,
        rect: this.rectOfNote(note, frame),
        difference: frame.seenSides([left, top, right, bottom]),
        borderWidth,
        vertices: vertices.flat(),
        strokes: strokes.map(({ length }) => length),
      };
    });
  }

  /** The fields and figures of a page. */
  getNotes(page: number): { fields: PdfField[]; notes: PdfShapeNote[] } {
    const fields: PdfField[] = [];
    const notes: PdfShapeNote[] = [];
    const frame = this.frame(page);
    if (!frame) return { fields, notes };
    const chosenOff = new Set<string>();
    this.eachNote(page, (note, index, kind) => {
      const field = kind === noteKinds.widget ? this.readField(note, page, index, frame) : null;
      if (field) fields.push(field);
      if (field?.exportValue === off && this.pdfium.api.FPDFAnnot_IsChecked(this.form, note)) chosenOff.add(field.name);
      const figure = figureKinds[kind];
      if (figure) notes.push(this.readShapeNote(note, page, index, figure, frame));
    });
    const isUnticked = ({ kind, name, value }: PdfField): boolean =>
      (kind === 'check' || kind === 'radio') && value === off && !chosenOff.has(name);
    return { fields: fields.map((field) => (isUnticked(field) ? { ...field, value: '' } : field)), notes };
  }

  getInfo(): Record<InfoKey, string> {
    const { api } = this.pdfium;
    const read = (key: InfoKey): string =>
      this.pdfium.textOf((buffer, size) => api.FPDF_GetMetaText(this.document, key, buffer, size));
    return Object.fromEntries(infoKeys.map((key) => [key, read(key)])) as Record<InfoKey, string>;
  }
  setInfo(key: string, text: string): void {
    this.pdfium.using((memory) => this.pdfium.api.EPDF_SetMetaText(this.document, key, memory.text(text)));
  }

  get hasForm(): boolean {
    return this.pdfium.api.FPDF_GetFormType(this.document) !== 0;
  }

  /** Its form is there a second time, in XML. */
  get hasSecondForm(): boolean {
    return this.pdfium.api.FPDF_GetFormType(this.document) > plainForm;
  }

  /** Chooses what a value names, a line for each. False where it is none of what can be chosen. */
  private choose(page: number, note: Pointer, value: string): boolean {
    const { pdfium, form } = this;
    const { api } = pdfium;
    const lines = value ? value.split('\n') : [];
    const options = this.optionsOf(note);
    const shown = this.page(page);
    if (!shown || !lines.every((line) => options.includes(line)) || !api.FORM_SetFocusedAnnot(form, note)) return false;
    for (const [index, option] of options.entries())
      api.FORM_SetIndexSelected(form, shown, index, lines.includes(option));
    api.FORM_ForceToKillFocus(form);
    return true;
  }

  /** Writes into an empty field as people do: its look then has letters of all the fonts that there are. */
  private typeInto(page: number, note: Pointer, text: string): void {
    const { pdfium, form } = this;
    const { api } = pdfium;
    const shown = this.page(page);
    if (!shown || !api.FORM_SetFocusedAnnot(form, note)) return;
    pdfium.using((memory) => api.FORM_ReplaceSelection(form, shown, memory.text(text)));
    api.FORM_ForceToKillFocus(form);
  }

  private fontSizeOf(note: Pointer): number {
    const { pdfium, form } = this;
    return pdfium.using((memory) => {
      const place = memory.take(4);
      return pdfium.api.FPDFAnnot_GetFontSize(form, note, place) ? pdfium.heap.HEAPF32[place / 4]! : 0;
    });
  }

  /** Gives a field a look with letters that the library can't write, within the ground and border that it has. */
  private paintInto(
    page: number,
    note: Pointer,
    text: string,
    own: Pick<FieldLook, 'alignment' | 'hasLines' | 'places' | 'chosen'>,
  ): boolean {
    const { pdfium, form } = this;
    const { api } = pdfium;
    const frame = this.frame(page);
    if (!frame) return false;
    const [left, top, right, bottom] = this.rectOfNote(note, frame);
    const color = pdfium.using((memory) => {
      const place = memory.take(12);
      const isThere = api.FPDFAnnot_GetFontColor(form, note, place, place + 4, place + 8);
      const [red = 0, green = 0, blue = 0] = isThere ? pdfium.heap.HEAP32.subarray(place / 4, place / 4 + 3) : [];
      return [red, green, blue] as const;
    });
    const [width, height] = [right - left, bottom - top];
    const painted = paintText(text, { width, height, size: this.fontSizeOf(note), color, ...own });
    if (painted === null) return false;
    const known = pdfium.textOf((buffer, size) => api.FPDFAnnot_GetAP(note, 0, buffer, size));
    const ground = known.replace(/\/Tx\s+BMC[\s\S]*?EMC/, '');
    const matrix = [...frame.matrix, 'cm 1 0 0 1', left, frame.height - bottom, 'cm'].join(' ');
    const look = `q ${matrix}\nq ${ground} Q\n/Tx BMC\n${painted}\nEMC Q`;
    return pdfium.using((memory) => api.FPDFAnnot_SetAP(note, 0, memory.text(look)));
  }

  /** Shows all that can be chosen in a list, from the line on that it was moved to, and what is. */
  private paintList(page: number, note: Pointer, alignment: number): void {
    const { pdfium, form } = this;
    const options = this.optionsOf(note);
    if (options.every(canWrite)) return;
    const isChosen = options.map((_, option) => pdfium.api.FPDFAnnot_IsOptionSelected(form, note, option));
    const first = Math.min(this.numberOf(note, 'TI'), Math.max(0, isChosen.indexOf(true)));
    const chosen = new Set(isChosen.flatMap((is, option) => (is ? [option - first] : [])));
    const shown = options.slice(first).join('\n');
    this.paintInto(page, note, shown, { alignment, hasLines: true, chosen });
  }

  /** Shows what a field says, where the library can't. Answers whether that was so. */
  private paintShown(
    page: number,
    note: Pointer,
    kind: FieldKind | undefined,
    shown: string,
    alignment: number,
    flags: number,
  ): boolean {
    if (kind === 'list') this.paintList(page, note, alignment);
    const isText = kind === 'text' && !(flags & password);
    if ((!isText && kind !== 'combo') || canWrite(shown)) return false;
    const isComb = isText && (flags & comb) !== 0;
    const places = isComb ? this.numberOf(note, 'MaxLen') : 0;
    return this.paintInto(page, note, shown, { alignment, hasLines: isText && (flags & multiline) !== 0, places });
  }

  putValue(note: Pointer, value: string): void {
    const { pdfium, form, unticked } = this;
    const { api } = pdfium;
    pdfium.using((memory) => void api.EPDFAnnot_SetFormFieldValue(form, note, memory.text(value)));
    const kind = fieldKinds[api.FPDFAnnot_GetFormFieldType(form, note)];
    // Some files have several fields of one name, of which the library writes into the first alone.
    const isField = kind === 'text' && api.FPDFAnnot_HasKey(note, 'T');
    if (isField && this.stringOf(note, 'V') !== value) this.writeTexts(note, { V: value });
    if ((kind !== 'check' && kind !== 'radio') || api.FPDFAnnot_GetOptionCount(form, note) <= 0) return;
    const number = api.EPDFAnnot_GetFormFieldObjectNumber(form, note);
    if (value) unticked.delete(number);
    else unticked.add(number);
  }

  /** Changes a field, and shows its value with its format. */
  setField(page: number, index: number, { value, shown, alignment, flags }: FieldState): void {
    const { pdfium, form } = this;
    const { api } = pdfium;
    const atField = (run: (note: Pointer) => void): void =>
      this.eachNote(page, (note, place, kind) => {
        if (place === index && kind === noteKinds.widget) run(note);
      });
    const write = (note: Pointer, text: string): void => this.putValue(note, text);
    /** People see the value with its format; the file has it as it is. */
    const writeValue = (note: Pointer): void => {
      if (shown !== value) write(note, value);
    };
    let isComb = false;
    let hasLook = true;
    atField((note) => {
      const kind = fieldKinds[api.FPDFAnnot_GetFormFieldType(form, note)];
      if (api.FPDFAnnot_GetFormFieldFlags(form, note) !== flags) api.FPDFAnnot_SetFormFieldFlags(form, note, flags);
      const isOffered = kind === 'list' || (kind === 'combo' && value !== '' && shown === value);
      const isChosen = isOffered && this.choose(page, note, value);
      if (!isChosen) write(note, shown);
      // Boxes have a look for each state.
      if (kind === 'check' || kind === 'radio') return;
      if (this.numberOf(note, 'Q') !== alignment) api.EPDFAnnot_SetNumberValue(note, 'Q', alignment);
      isComb = kind === 'text' && (flags & comb) !== 0;
      // What goes from a field stays in the file: it must show nothing of what people wrote.
      const isTyped = kind === 'text' && !isComb && !(flags & readOnly) && needsSystemFont(shown);
      if (isComb || isTyped) write(note, '');
      // The file may have a code for what was chosen: people see the words.
      if (isChosen && kind === 'combo') write(note, shown);
      // Where the form lacks the font that the field asks for, it would keep the look that it had.
      if (!isComb) api.FPDFAnnot_SetAP(note, 0, 0);
      api.EPDFAnnot_GenerateFormFieldAP(note);
      hasLook = api.EPDFAnnot_HasAppearanceStream(note, 0);
      const isPainted = !isComb && this.paintShown(page, note, kind, shown, alignment, flags);
      if (isTyped) {
        if (!isPainted) this.typeInto(page, note, withPlainSigns(shown));
        write(note, value);
      } else if (isChosen && kind === 'combo') this.choose(page, note, value);
      else if (!isComb) writeValue(note);
      else if (api.FPDFAnnot_SetAP(note, 0, 0) && canWrite(shown)) write(note, shown);
    });
    // An open page goes on with the look that it had.
    this.closePage(page);
    // Then the page gives it one that it is opened with.
    if (!hasLook) this.page(page);
    // The lines between letters are drawn where a page is opened whose field has no look, and only there.
    if (isComb)
      atField((note) => {
        this.paintShown(page, note, 'text', shown, alignment, flags);
        write(note, value);
      });
  }

  /** Gives a figure another outline. */
  setNote(page: number, index: number, { rect, difference, vertices }: NoteState): void {
    const { pdfium } = this;
    const { api } = pdfium;
    const frame = this.frame(page);
    if (!frame) return;
    this.eachNote(page, (note, place, number) => {
      const kind = figureKinds[number];
      if (place !== index || !kind) return;
      const before = this.readShapeNote(note, page, index, kind, frame);
      const look = kind === 'freeText' ? lookOf(pdfium, note) : null;
      pdfium.using((memory) => {
        api.FPDFAnnot_SetRect(note, memory.floats(...frame.ownRect(rect)));
        const [left, top, right, bottom] = frame.ownSides(difference);
        if (difference.some(Boolean) || before.difference.some(Boolean))
          api.EPDFAnnot_SetRectangleDifferences(note, left, bottom, right, top);
      });
      const points = Array.from({ length: vertices.length / 2 }, (_, at) =>
        frame.toOwn(vertices[2 * at]!, vertices[2 * at + 1]!),
      ).flat();
      // Polygons can get more corners.
      const lengths = kind === 'polygon' ? [points.length] : before.strokes;
      writeStrokes(
        pdfium,
        note,
        kind,
        lengths.map((length) => points.splice(0, length)),
      );
      // What only lies elsewhere keeps its look: the library knows fewer of them than there are.
      const state = { rect, difference, vertices };
      if (isMoved(before, state)) return;
      api.EPDFAnnot_GenerateAppearance(note);
      const [box, oldBox] = [insideOf(state), insideOf(before)];
      if (look && box.every((side, at) => isNear(side, oldBox[at]!)))
        keepText(pdfium, note, look, frame.ownRect(before.rect), frame.ownRect(box), before.borderWidth);
    });
    this.closePage(page);
  }

  /** An annotation that is to go is not seen from now on, until somebody takes that back. */
  hideNote(page: number, index: number, isHidden: boolean): void {
    const { api } = this.pdfium;
    const key = `${page} ${index}`;
    this.eachNote(page, (note, place) => {
      const flags = api.FPDFAnnot_GetFlags(note);
      // Some are never seen.
      if (place !== index || (isHidden ? flags & noteFlags.hidden : !this.hiddenNotes.has(key))) return;
      api.FPDFAnnot_SetFlags(note, flags ^ noteFlags.hidden);
      if (isHidden) this.hiddenNotes.add(key);
      else this.hiddenNotes.delete(key);
    });
    this.closePage(page);
  }

  /** Writes what an annotation says. */
  setRemark(page: number, index: number, text: string): void {
    this.eachNote(page, (note, place) => {
      if (place !== index) return;
      this.writeTexts(note, { Contents: text, M: timeOf(new Date().toISOString()) });
      // Many programs show the text with its looks, where there is one.
      if (this.pdfium.api.FPDFAnnot_HasKey(note, 'RC')) this.writeTexts(note, { RC: plainLooks(text) });
    });
    this.closePage(page);
  }
  /** Adds what somebody says to an annotation. Programs show that beside it, and nothing of it on the page. */
  answerRemark(page: number, index: number, { text, author, time }: PdfAnswer): void {
    const { pdfium } = this;
    const { api } = pdfium;
    const shown = this.page(page);
    const answered = shown && api.FPDFPage_GetAnnot(shown, index);
    if (!answered) throw new Error('an answer could not be added');
    const note = api.EPDFPage_CreateAnnot(shown, noteKinds.text);
    const rect = pdfium.rectOf((buffer) => api.FPDFAnnot_GetRect(answered, buffer)) ?? [0, 0, 0, 0];
    pdfium.using((memory) => api.FPDFAnnot_SetRect(note, memory.floats(...rect)));
    this.writeTexts(note, { Contents: text, T: author, M: timeOf(time) });
    api.FPDFAnnot_SetFlags(note, answerFlags);
    api.EPDFAnnot_SetLinkedAnnot(note, 'IRT', answered);
    api.FPDFPage_CloseAnnot(note);
    api.FPDFPage_CloseAnnot(answered);
    this.closePage(page);
  }
  private writeTexts(note: Pointer, texts: Readonly<Record<string, string>>): void {
    const { pdfium } = this;
    for (const [key, text] of Object.entries(texts))
      pdfium.using((memory) => pdfium.api.FPDFAnnot_SetStringValue(note, key, memory.text(text)));
  }

  /** Marks words as a pen does, and says something about them. */
  addRemark(page: number, { rects, text, author, time }: PdfNewRemark): void {
    const { pdfium } = this;
    const { api } = pdfium;
    const shown = this.page(page);
    const frame = this.frame(page);
    const note = shown && frame && api.EPDFPage_CreateAnnot(shown, noteKinds.highlight);
    if (!note) throw new Error('a remark could not be added');
    pdfium.using((memory) => {
      const own = rects.map((rect) => frame.ownRect(rect));
      for (const [left, top, right, bottom] of own)
        api.FPDFAnnot_AppendAttachmentPoints(note, memory.floats(left, top, right, top, left, bottom, right, bottom));
      const edge = (side: 0 | 1 | 2 | 3): number[] => own.map((rect) => rect[side]);
      const bounds = [Math.min(...edge(0)), Math.max(...edge(1)), Math.max(...edge(2)), Math.min(...edge(3))];
      api.FPDFAnnot_SetRect(note, memory.floats(...bounds));
      api.EPDFAnnot_SetColor(note, 0, ...markColor);
      this.writeTexts(note, { Contents: text, T: author, M: timeOf(time) });
      api.FPDFAnnot_SetFlags(note, noteFlags.printed);
      api.EPDFAnnot_GenerateAppearanceWithBlend(note, multiply);
    });
    api.FPDFPage_CloseAnnot(note);
    this.closePage(page);
  }

  stringOf(note: Pointer, key: string): string {
    const { pdfium } = this;
    return pdfium.textOf((buffer, size) => pdfium.api.FPDFAnnot_GetStringValue(note, key, buffer, size));
  }

  getRemarks(index: number): PdfRemark[] {
    const remarks: PdfRemark[] = [];
    const frame = this.frame(index);
    if (!frame) return remarks;
    this.eachNote(index, (note, place, kind) => {
      const text = plainKinds.includes(kind) ? '' : this.stringOf(note, 'Contents').trim();
      const answered = this.placeOfLinked(index, note, 'IRT');
      // Answers have nothing to show on the page.
      const isHidden = answered < 0 && this.pdfium.api.FPDFAnnot_GetFlags(note) & noteFlags.hidden;
      // Marked words can speak for themselves.
      if ((!text && kind !== noteKinds.highlight) || isHidden) return;
      const author = this.stringOf(note, 'T').trim();
      const rects = this.markedRects(note, frame);
      remarks.push({ rects, place, answered, author, text, said: tellRemark(author, text) });
    });
    return remarks;
  }

  /** Where places of a page lead. */
  getLinks(index: number): PdfLink[] {
    const links: PdfLink[] = [];
    const frame = this.frame(index);
    if (!frame) return links;
    const { api } = this.pdfium;
    this.eachNote(index, (note, _place, kind) => {
      const link = kind === noteKinds.link ? api.FPDFAnnot_GetLink(note) : 0;
      if (!link || api.FPDFAnnot_GetFlags(note) & noteFlags.hidden) return;
      const target = this.targetOf(link);
      if (target !== null)
        links.push({ rect: this.rectOfNote(note, frame), target, tip: this.stringOf(note, 'Contents') });
    });
    return links;
  }

  private targetOf(link: Pointer): string | number | null {
    const { api } = this.pdfium;
    const action = api.FPDFLink_GetAction(link);
    const place =
      api.FPDFLink_GetDest(this.document, link) || (action && api.FPDFAction_GetDest(this.document, action));
    if (place) {
      const page = api.FPDFDest_GetDestPageIndex(this.document, place);
      return page >= 0 ? page : null;
    }
    if (!action) return null;
    return this.pdfium.using((memory) => {
      const size = api.FPDFAction_GetURIPath(this.document, action, 0, 0);
      if (size <= 1) return null;
      const buffer = memory.take(size);
      api.FPDFAction_GetURIPath(this.document, action, buffer, size);
      return new TextDecoder().decode(this.pdfium.copyOut(buffer, size - 1));
    });
  }

  /** Lets a place of a page lead somewhere. */
  addLink(index: number, { rect, target, tip }: PdfLink): void {
    const { pdfium, document } = this;
    const { api } = pdfium;
    const to = typeof target === 'number' ? this.page(target) : null;
    const place = to ? api.EPDFDest_CreateXYZ(to, false, 0, false, 0, false, 0) : 0;
    const action =
      typeof target === 'string'
        ? api.EPDFAction_CreateURI(document, target)
        : api.EPDFAction_CreateGoTo(document, place);
    // That page may have taken the place of this one.
    const [page, frame] = [this.page(index), this.frame(index)];
    const note = page && frame && action ? api.EPDFPage_CreateAnnot(page, noteKinds.link) : 0;
    if (!note || !frame) return;
    const [left, top, right, bottom] = frame.ownRect(rect);
    pdfium.using((memory) => {
      api.FPDFAnnot_SetRect(note, memory.floats(left, top, right, bottom));
      if (tip) api.FPDFAnnot_SetStringValue(note, 'Contents', memory.text(tip));
    });
    api.FPDFAnnot_SetBorder(note, 0, 0, 0);
    api.EPDFAnnot_SetAction(note, action);
    api.FPDFPage_CloseAnnot(note);
  }

  // Writing

  write(): Uint8Array<ArrayBuffer> {
    return this.pdfium.fileOf(this.document);
  }
}
