// What can be asked of the library. It runs in a worker, so that the page stays free for the person.
import { needsPicture } from './blackOut.ts';
import { buttonActions } from './buttonActions.ts';
import { type ChangedParts, changePdf } from './changePdf.ts';
import { mendLetterTables } from './letterTables.ts';
import { optionCodes } from './optionCodes.ts';
import { PdfFile, PdfRefusal } from './PdfFile.ts';
import { readPageNotes } from './pageNotes.ts';
import { Pdfium } from './pdfium.ts';
import { rebuildPdf } from './rebuildPdf.ts';
import { readSignatures } from './signedPart.ts';
import type {
  ButtonAction,
  FieldState,
  NoteState,
  OpenedPdf,
  PdfPageNotes,
  PdfPart,
  PdfRect,
  PdfSignature,
  UnlockedPdf,
} from './types.ts';

let library: Promise<Pdfium> | null = null;
/** The opened file, and those that pages were taken from, by their numbers. */
const files = new Map<number, PdfFile>();

const fileOf = (number: number): PdfFile => {
  const file = files.get(number);
  if (!file) throw new Error('no such file is open');
  return file;
};

/** What the page can ask for. */
export const pdfMethods = {
  async open(number: number, bytes: Uint8Array): Promise<OpenedPdf> {
    library ??= Pdfium.load();
    const file = new PdfFile(await library, mendLetterTables(bytes));
    files.set(number, file);
    return { pages: file.getSizes(), hasForm: file.hasForm, info: file.getInfo() };
  },
  async render(
    number: number,
    page: number,
    width: number,
    height: number,
    part?: PdfPart,
  ): Promise<ImageBitmap | null> {
    const pixels = fileOf(number).render(page, width, height, part);
    return pixels && createImageBitmap(new ImageData(pixels, part?.columns ?? width, part?.rows ?? height));
  },
  async notes(number: number, page: number): Promise<ReturnType<PdfFile['getNotes']>> {
    return fileOf(number).getNotes(page);
  },
  async text(number: number, page: number): Promise<string> {
    return fileOf(number).getText(page);
  },
  async pageNotes(number: number, page: number): Promise<PdfPageNotes> {
    return readPageNotes(fileOf(number), page);
  },
  async needsPicture(number: number, page: number, areas: readonly PdfRect[]): Promise<boolean> {
    return needsPicture(fileOf(number), page, areas);
  },
  async textRects(
    number: number,
    page: number,
    places: readonly (readonly [start: number, count: number])[],
  ): Promise<PdfRect[][]> {
    return places.map(([start, count]) => fileOf(number).getTextRects(page, start, count));
  },
  async letterPlaces(number: number, page: number): Promise<Float32Array<ArrayBuffer>> {
    return fileOf(number).getLetterPlaces(page);
  },
  async links(number: number, page: number): Promise<ReturnType<PdfFile['getLinks']>> {
    return fileOf(number).getLinks(page);
  },
  async buttonActions(number: number, page: number, index: number): Promise<ButtonAction[]> {
    return buttonActions(fileOf(number), page, index);
  },
  async optionCodes(number: number, places: Parameters<typeof optionCodes>[1]): Promise<string[][]> {
    return optionCodes(fileOf(number), places);
  },
  async remarks(number: number, page: number): Promise<ReturnType<PdfFile['getRemarks']>> {
    return fileOf(number).getRemarks(page);
  },
  /** Changes a field or a figure, as the page is painted from now on. */
  async setField(number: number, page: number, index: number, state: FieldState): Promise<void> {
    fileOf(number).setField(page, index, state);
  },
  async setNote(number: number, page: number, index: number, state: NoteState): Promise<void> {
    fileOf(number).setNote(page, index, state);
  },
  async hideNote(number: number, page: number, index: number, isHidden: boolean): Promise<void> {
    fileOf(number).hideNote(page, index, isHidden);
  },
  /** Makes a file whose end is missing one that opens, with the pages that came; null where there are none. */
  async rebuild(bytes: Uint8Array): Promise<Uint8Array<ArrayBuffer> | null> {
    return rebuildPdf(bytes);
  },
  /** Takes the lock from an encrypted file; null where the password is wrong. */
  async unlock(bytes: Uint8Array, password: string): Promise<UnlockedPdf | null> {
    library ??= Pdfium.load();
    let file: PdfFile;
    try {
      file = new PdfFile(await library, bytes, password);
    } catch (error) {
      if (error instanceof PdfRefusal && error.trouble === 'password') return null;
      throw error;
    }
    try {
      return { bytes: file.write(), rights: file.rights };
    } finally {
      file.close();
    }
  },
  async signatures(bytes: Uint8Array, password: string): Promise<PdfSignature[]> {
    library ??= Pdfium.load();
    const file = new PdfFile(await library, bytes, password);
    try {
      return readSignatures(file);
    } finally {
      file.close();
    }
  },
  /** Makes the file that people get: the opened one with its changes. */
  async change(bytes: Uint8Array, changes: Uint8Array, parts: ChangedParts): Promise<Uint8Array<ArrayBuffer>> {
    library ??= Pdfium.load();
    return changePdf(await library, bytes, changes, parts);
  },
};

export type PdfMethods = typeof pdfMethods;
export type PdfMethod = keyof PdfMethods;
