/*
 * Takes the bytes of a file through the converter into an editor model, lets the caller change
 * that model, and turns it back into bytes. The roads for documents, presentations and workbooks
 * share one order: new picture store, ids reset, model, history, reading, edit, writing. Ids and
 * history are set through global functions, so one road has to end before another begins. Pictures
 * stay in memory for a single call, where writing finds by name what reading has stored.
 */
import { binaryToDocx, docxToBinary } from '#converter/docx/index.ts';
import type { MediaStore } from '#converter/package/SourcePackage.ts';
import { binaryToPptx, pptxToBinary } from '#converter/pptx/index.ts';
import { binaryToXlsx, xlsxToBinary } from '#converter/xlsx/index.ts';
import { BinaryFileReader as SpreadsheetReader } from '#pravik/cell/binary/BinaryFileReader.ts';
import { BinaryFileWriter as SpreadsheetWriter } from '#pravik/cell/binary/BinaryFileWriter.ts';
import { startCalculation } from '#pravik/cell/calculation/Calculation.ts';
import { SpreadsheetHistory } from '#pravik/cell/history/SpreadsheetHistory.ts';
import { Workbook } from '#pravik/cell/workbook/Workbook.ts';
import { resetIds, setHistory } from '#pravik/common/base/globals.ts';
import { CHistory } from '#pravik/common/history/CHistory.ts';
import { PresentationReader } from '#pravik/slide/binary/PresentationReader.ts';
import { PresentationWriter } from '#pravik/slide/binary/PresentationWriter.ts';
import { CPresentation } from '#pravik/slide/model/CPresentation.ts';
import { BinaryFileReader } from '#pravik/word/binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '#pravik/word/binary/BinaryFileWriter.ts';
import { CDocument } from '#pravik/word/document/CDocument.ts';
import '#pravik/common/index.ts';
import '#pravik/cell/index.ts';
import '#pravik/slide/index.ts';
import '#pravik/word/index.ts';

/**
 * Also given to the converter on the way back, so `lose` hears only of what reading could not
 * take.
 */
const nothing = (): void => undefined;

/** Where the converter puts the pictures of one file, and finds them again. */
class Pictures implements MediaStore {
  private readonly files = new Map<string, Uint8Array>();
  /**
   * Arrow fields keep their `this`, which lets a road hand over `pictures.find` on its own.
   */
  has = (name: string): boolean => this.files.has(name);
  /**
   * A second picture of the same name replaces the first.
   */
  write = (name: string, bytes: Uint8Array): void => void this.files.set(name, bytes);
  find = (name: string): Uint8Array | undefined => this.files.get(name);
}

/** Opens a file as the editor does, changes it, and gives what is saved. What the converter cannot read, it tells. */
export type Road<Model> = (
  file: Uint8Array,
  edit: (model: Model) => void,
  lose?: (sentence: string) => void,
) => Uint8Array;

export const throughDocument: Road<CDocument> = (file, edit, lose = nothing) => {
  const pictures = new Pictures();
  resetIds();
  const document = new CDocument();
  // The history needs the document, and is set before reading so that nothing is read under the
  // history of an earlier road.
  setHistory(new CHistory(document));
  new BinaryFileReader(document).Read(docxToBinary(file, pictures, lose));
  document.RecalculateAllAtOnce(true);
  // The edit finds the cursor at the start, wherever reading and layout have left it.
  document.MoveCursorToStartOfDocument();
  edit(document);
  return binaryToDocx(new BinaryFileWriter(document).GetResult(), pictures.find, nothing);
};

export const throughPresentation: Road<CPresentation> = (file, edit, lose = nothing) => {
  const pictures = new Pictures();
  resetIds();
  const presentation = new CPresentation();
  setHistory(new CHistory(presentation));
  new PresentationReader(presentation).Read(pptxToBinary(file, pictures, lose));
  presentation.RecalculateFromStart();
  edit(presentation);
  // No recalculation is asked for after the edit: the presentation is written as the edit leaves
  // it.
  return binaryToPptx(new PresentationWriter(presentation).write(), pictures.find, nothing);
};

export const throughWorkbook: Road<Workbook> = (file, edit, lose = nothing) => {
  const pictures = new Pictures();
  resetIds();
  startCalculation();
  const workbook = new Workbook();
  setHistory(new SpreadsheetHistory(workbook));
  // Reading answers whether it worked; without this check an unread workbook would be edited and
  // saved.
  if (!new SpreadsheetReader().Read(xlsxToBinary(file, pictures, lose), workbook)) throw new Error('no workbook');
  // Unlike the other roads, this one asks for calculation only after the edit, which therefore
  // meets the workbook as it was read.
  edit(workbook);
  // Values that a formula has put beside it come again with the calculation.
  workbook.dependencyFormulas.calcTree();
  workbook.dependencyFormulas.finishCalculation();
  return binaryToXlsx(new SpreadsheetWriter(workbook).Write(), pictures.find, nothing);
};
