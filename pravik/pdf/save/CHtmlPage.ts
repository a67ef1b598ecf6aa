/*
 * Turns the document's page list into a stream of binary commands, and maps points of the window
 * to pages. Saving works on one ordered list of pages, either all of them or the chosen ones, and
 * writes into one memory from front to back. Edits to pages of other files go first, then the
 * steps that remove, move and add pages, then changed document information, and last the edits of
 * single pages. Those last edits name a page by its place in the finished list, so they rely on
 * the steps before them.
 */
import { PdfCommandType } from '../../common/base/codes/pdfChanges.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import type { DrawingObjectsController } from '../../common/interaction/DrawingObjectsController.ts';
import { formFieldsOn, hasDrawings } from '../drawings/formFields.ts';
import type { CPDFDoc } from '../model/CPDFDoc.ts';
import { type CPDFPage, ownFile } from '../model/CPDFPage.ts';
import { generateOperations, type PageOperation } from './generateOperations.ts';
import { pageOrigins } from './pageOrigins.ts';
import { writePageRedactsInfo } from './writePageRedactsInfo.ts';

/** The pages of a PDF file, as they are shown and as they are saved. */
export class CHtmlPage {
  constructor(readonly document: CPDFDoc) {}

  /** What has the drawings of the current page. */
  get DrawingObjects(): DrawingObjectsController | null {
    return this.document.getGraphicController(this.document.CurPage);
  }

  /** The page under a point of the window, with the place there in millimetres; null beside the pages. */
  getPageByCoords2(x: number, y: number): { x: number; y: number; index: number } | null {
    // Places outside the page's width and height are refused, while the edges themselves still
    // count as on it.
    const place = this.document.DrawingDocument?.ConvertCoordsFromCursor2(x, y);
    const page = place && this.document.pdfPages[place.Page];
    const isOnPage = page && place.X >= 0 && place.Y >= 0 && place.X <= page.width && place.Y <= page.height;
    return isOnPage ? { x: place.X, y: place.Y, index: place.Page } : null;
  }

  /** Of a print, the places of the pages that are wanted. */
  chosenPages: readonly number[] | null = null;
  /**
   * Keeps the order of the chosen places and drops those without a page: of three pages, [2, 0, 9]
   * gives the third and the first. An empty list gives no pages, whereas null gives all.
   */
  get savedPages(): readonly CPDFPage[] {
    const { pdfPages: pages } = this.document;
    return this.chosenPages?.flatMap((index) => pages[index] ?? []) ?? pages;
  }

  /** Writes all that was changed, for who makes the new file of the opened one. */
  Save(): Uint8Array {
    const { document } = this;
    const pages = this.savedPages;
    const memory = new CMemory();
    // Several pages may show the same source, so the key merges them and its edits are written
    // once. Added pages without a source share one key and are skipped below.
    const sources = new Map(pages.map(({ source }) => [`${source?.file}:${source?.index}`, source]));
    for (const source of sources.values()) {
      const filled = source && source.file !== ownFile ? document.filledOn(source) : [];
      const isChanged =
        source && source.file !== ownFile && (filled.length > 0 || document.changedRemarksOf(source).length > 0);
      if (!source || !isChanged) continue;
      memory.WriteByte(PdfCommandType.editSource);
      memory.WriteLong(source.file - 1);
      memory.WriteLong(source.index);
      for (const item of filled) item.write(memory);
      document.writeChangedRemarks(memory, source);
    }
    for (const operation of generateOperations(document.pageCountOfFile, pages)) this.writeOperation(memory, operation);
    for (const [key, text] of document.getChangedInfo()) {
      memory.WriteByte(PdfCommandType.setInfo);
      memory.WriteString(key);
      memory.WriteString(text);
    }
    // The index counts within the saved pages, so in a print of chosen pages it differs from the
    // place in the document.
    for (const [index, page] of pages.entries()) {
      const { appliedRedactsData: redacts } = document;
      const { source } = page;
      const filled = source?.file === ownFile ? document.filledOn(source) : [];
      const hasRedacts = redacts.some(({ pageId }) => pageId === page.GetId());
      const isDrawnOn = hasDrawings(page);
      const hasNewFields = formFieldsOn(page).length > 0;
      const hasChanged = source?.file === ownFile && document.changedRemarksOf(source).length > 0;
      const hasRemarks = document.addedRemarksOf(page).length > 0;
      // One kind of change is enough for a record; an untouched page gets none.
      if (!filled.length && !hasRedacts && !isDrawnOn && !hasNewFields && !hasChanged && !hasRemarks) continue;
      memory.WriteByte(PdfCommandType.editPage);
      memory.WriteLong(index);
      for (const item of filled) item.write(memory);
      if (hasChanged) document.writeChangedRemarks(memory, source);
      if (hasRedacts) writePageRedactsInfo(memory, page, redacts);
      document.writeAddedRemarks(memory, page);
      if (isDrawnOn) {
        memory.WriteByte(PdfCommandType.addDrawings);
        memory.WriteLong(index);
      }
      document.writeNewFields(memory, page);
    }
    return memory.GetData();
  }

  /**
   * Adding a page takes more than its place: an empty one is followed by its size, a copy from the
   * opened file by its index, and one from another file by file number and index. The place also
   * finds the page in the saved list, so both must come from the same list.
   */
  private writeOperation(memory: CMemory, [command, ...places]: PageOperation): void {
    memory.WriteByte(command);
    for (const place of places) memory.WriteLong(place);
    if (command !== PdfCommandType.addPage) return;
    const { source, width, height } = this.savedPages[places[0]!]!;
    memory.WriteByte(!source ? pageOrigins.empty : source.file === ownFile ? pageOrigins.own : pageOrigins.other);
    if (!source) {
      memory.WriteDouble(width);
      memory.WriteDouble(height);
      return;
    }
    if (source.file !== ownFile) memory.WriteLong(source.file - 1);
    memory.WriteLong(source.index);
  }
}
