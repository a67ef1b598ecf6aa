import { setHistory } from '../../common/base/globals.ts';
import { CHistory } from '../../common/history/CHistory.ts';
import '../index.ts';
import { changePdf } from '../library/changePdf.ts';
import { PdfFile } from '../library/PdfFile.ts';
import type { PdfLibrary } from '../library/PdfWorker.ts';
import { Pdfium } from '../library/pdfium.ts';
import { type PdfMethod, pdfMethods } from '../library/pdfMethods.ts';
import { CPDFDoc } from '../model/CPDFDoc.ts';

// PDF files as the editor opens them, for tests: the library works in the same thread.

export const library: PdfLibrary = {
  ask: (method: PdfMethod, parameters: readonly unknown[]) =>
    (pdfMethods[method] as (...given: readonly unknown[]) => Promise<never>)(...parameters),
  end() {},
};

/** Opens a file with its fields. */
export async function openPdf(bytes: Uint8Array): Promise<CPDFDoc> {
  const document = new CPDFDoc();
  setHistory(new CHistory(document));
  await document.open(bytes.slice(), library);
  await document.loadFields();
  document.updatePages();
  return document;
}

const loading = Pdfium.load();

/** The file that people get of the opened one. */
export const savePdf = async (
  document: CPDFDoc,
  opened: Uint8Array,
  drawings?: Uint8Array | null,
): Promise<Uint8Array> =>
  changePdf(await loading, opened, document.Viewer.Save(), { drawings, sources: document.otherFiles });

export const readPdf = async (bytes: Uint8Array): Promise<PdfFile> => new PdfFile(await loading, bytes);
