import { ExitCode } from '#converter/module.ts';
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import type { PageTaker } from '#pravik/common/base/viewerPage.ts';
import type { FontFiles, PictureText } from '#pravik/common/graphics/print/UsedFonts.ts';
import { bytesOf, readFile } from './bytes.ts';
import { ComingPages, PagesChanged, printStreamMs, timedOut } from './ComingPages.ts';
import { converterTurn, kvt, onConverterLost, pdfTurn } from './converter.ts';
import {
  ensureNamedFonts,
  getMissedFonts,
  getWithheldFonts,
  hasAllFonts,
  loadMathFonts,
  math,
  syncLocalFonts,
} from './converterFonts.ts';
import { listLosses } from './damage.ts';
import { giveToPerson } from './delivery.ts';
import { editorApi, editorWindow } from './editor-frame.ts';
import { errorText, FilesLost, FontsNotLoaded, isCancelled, noPdfOffline } from './errors.ts';
import { withoutExtension } from './file-kind.ts';
import { emit, hasHost } from './host.ts';
import type { ConvertRequest } from './kvt/kvt.ts';
import type { ConvertResult, Readable } from './kvt/protocol.ts';
import { renewFiles } from './lostFiles.ts';
import { closeNote, showNote, waitingFor } from './notes.ts';
import { asPng, isForBrowsers } from './pictures.ts';
import { isQuiet, untilQuiet } from './quiet.ts';
import { log, type OpenDocument, open, type PrintStream, state } from './state.ts';

export interface PdfResult {
  bytes: Uint8Array<ArrayBuffer>;
  /** The size of the print stream that the PDF was made from. */
  pdfBinBytes: number;
  kvtMs: number;
  mathPictures: number;
  /** What it shows otherwise than the document, a plain sentence for each. */
  losses: readonly string[];
}

/** What a PDF is made from beside the print stream. */
export type PdfSource = Pick<OpenDocument, 'editorBin' | 'media' | 'mathPictures' | 'local'>;

const makingText = 'The PDF is being made…';

/** Pictures that are drawn have texts of their own. */
const drawnPictures = ({ media }: PdfSource): Map<string, Blob> =>
  new Map([...media].filter(([name]) => /\.(?:emf|wmf|svg)$/i.test(name)));

/** What drawn pictures write in other fonts than those of formulas. */
async function textsOfPictures(source: PdfSource): Promise<readonly PictureText[]> {
  const media = drawnPictures(source);
  if (hasAllFonts() || !media.size) return [];
  try {
    if (source === open.doc) await renewFiles();
    await loadMathFonts();
    const { files } = await mediaFor({ ...source, media });
    return (await kvt.drawnTexts(files.map(([, file]) => file))).filter(({ fonts }) => !math.has(fonts[0]!));
  } catch (error) {
    // Offline, the text has its fonts all the same.
    log(`the fonts of pictures are not known: ${errorText(error)}`);
    return [];
  }
}

/** Adds the fonts in which pictures write to those that a print stream names; null where it may be any. */
function withFontsOf(texts: readonly PictureText[], named: FontFiles | null): FontFiles | null {
  if (!named || !texts.length) return named;
  const found = editorApi()?.kwe_getFontFiles?.(texts);
  return found ? new Map([...named, ...found]) : null;
}

/** The media of a document as the converter knows them: the fonts of formulas by its names, pictures of its kinds. */
async function mediaFor({ media }: PdfSource): Promise<{ files: [string, Readable][]; mathPictures: number }> {
  let mathPictures = 0;
  const files: [string, Readable][] = [];
  // All at once: each answer takes its time, however short it is.
  const areForBrowsers = await Promise.all(Array.from(media.values(), isForBrowsers));
  for (const [index, [name, file]] of [...media].entries()) {
    const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
    const rename = extension === 'wmf' ? math.wmf : extension === 'emf' ? math.emf : undefined;
    const renamed = rename?.call(math, await readFile(file));
    if (renamed) mathPictures++;
    // One after the other: unpacked photos are large.
    files.push([`media/${name}`, renamed ?? (areForBrowsers[index] ? await asPng(file) : file)]);
  }
  return { files, mathPictures };
}

/** Gives the converter the pages as they come. Answers how many bytes these were. */
async function sendPages(pages: ComingPages, port: MessagePort): Promise<number> {
  let size = 0;
  try {
    for (let part = await pages.next(); part; part = await pages.next()) {
      await ensureNamedFonts(part.fonts);
      size += part.bytes.length;
      port.postMessage(part.bytes, [part.bytes.buffer]);
    }
    port.postMessage(true);
    return size;
  } catch (error) {
    port.postMessage(false);
    throw error;
  }
}

/** Converts a print stream whose end is still to come. */
async function convertPages(
  request: ConvertRequest,
  pages: ComingPages,
): Promise<{ result: ConvertResult; moreBytes: number }> {
  const { port1, port2 } = new MessageChannel();
  const sending = sendPages(pages, port1);
  // A conversion that fails is what is told.
  sending.catch(() => undefined);
  try {
    const result = await kvt.convert({ ...request, more: port2 });
    // One that has failed by itself does not wait for the rest.
    const moreBytes = await (result.exitCode === ExitCode.success ? sending : Promise.race([sending, 0]));
    return { result, moreBytes };
  } finally {
    port1.close();
  }
}

const conversionFailed = ({ exitCode, log: lines }: ConvertResult): Error =>
  new Error(`kvt pdf exit=${exitCode} ${JSON.stringify(lines)}`);

const lossesOf = (lostFonts: readonly string[], withheld: readonly string[]): string[] => [
  ...Array.from(new Set(lostFonts), (name) => `the font ${name} did not come: its text is in another one`),
  ...withheld.map((name) => `the font ${name} may not be put into a PDF: its text is in another one`),
];

/** Hands the converter a print stream with the document that it was made from. */
async function writePages(
  { bytes, more }: PrintStream,
  source: PdfSource,
  signal?: AbortSignal,
): Promise<{ result: ConvertResult; moreBytes: number }> {
  await syncLocalFonts(source);
  const { files, mathPictures } = await mediaFor(source);
  source.mathPictures = mathPictures;
  const request: ConvertRequest = {
    name: 'output.bin',
    data: source.editorBin,
    to: 'output.pdf',
    formatTo: FORMAT.pdf,
    files: new Map([['pdf.bin', bytes], ...files]),
    transfer: [bytes.buffer],
    signal,
  };
  return more ? convertPages(request, more) : { result: await kvt.convert(request), moreBytes: 0 };
}

async function convertStream(
  stream: PrintStream,
  source: PdfSource,
  signal: AbortSignal | undefined,
  texts: Promise<readonly PictureText[]>,
): Promise<PdfResult> {
  const { fonts, lostFonts = [], more } = stream;
  const pdfBinBytes = stream.bytes.length;
  if (source === open.doc) await renewFiles();
  // The first load takes its time; others may convert meanwhile.
  const named = withFontsOf(await texts, fonts);
  await ensureNamedFonts(named);
  return pdfTurn(async () => {
    await ensureNamedFonts(named);
    const { result, moreBytes } = await writePages(stream, source, signal);
    if (result.exitCode !== ExitCode.success || !result.output) throw conversionFailed(result);
    const all = more?.fonts ?? named;
    return {
      bytes: result.output,
      pdfBinBytes: pdfBinBytes + moreBytes,
      kvtMs: result.convertMs,
      mathPictures: source.mathPictures,
      losses: lossesOf(
        [...(more?.lostFonts ?? lostFonts), ...getMissedFonts(all)],
        getWithheldFonts(all, source.local),
      ),
    };
  });
}

/**
 * Turns a print stream, with the document that it was made from, into a PDF. The stream's buffer is used up. The texts of the
 * document's pictures can be on their way already.
 */
export async function buildPdf(
  stream: PrintStream,
  source: PdfSource,
  signal?: AbortSignal,
  texts = textsOfPictures(source),
): Promise<PdfResult> {
  const { more } = stream;
  if (!more) return convertStream(stream, source, signal, texts);
  const end = (): void => more.finish(signal!.reason as Error);
  signal?.addEventListener('abort', end);
  try {
    for (let first: PrintStream | null = stream; first; first = await more.next()) {
      try {
        return await convertStream({ ...first, more }, source, signal, texts);
      } catch (error) {
        if (!(error instanceof PagesChanged)) throw error;
        // New pages may have other pictures.
        texts = textsOfPictures(source);
      }
    }
    throw noStream();
  } finally {
    signal?.removeEventListener('abort', end);
    more.stop();
  }
}

/**
 * Asks the engine to lay out and record every page; the record comes back through `printPdf`. The engine stops when the
 * signal ends the export.
 */
async function recordPages(doc: OpenDocument, signal: AbortSignal): Promise<PrintStream> {
  const api = editorApi();
  const frame = editorWindow();
  signal.throwIfAborted();
  if (!api?.kwe_DownloadAs || !frame || state.phase !== 'ready') throw new Error('no document is open');
  const { Kwe } = frame;
  let waiter: typeof open.pdfWaiter = null;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const end = (): void => waiter?.reject(signal.reason as Error);
  signal.addEventListener('abort', end);
  try {
    return await new Promise((resolve, reject) => {
      waiter = { resolve, reject, signal };
      open.pdfWaiter = waiter;
      timer = setTimeout(() => reject(timedOut()), printStreamMs);
      const options = new Kwe.kwe_CDownloadOptions(Kwe.c_oKweFileType.PDF);
      if (doc.docType === 'cell') {
        const print = new Kwe.kwe_CAdjustPrint();
        print.kwe_setPrintType(Kwe.c_oKwePrintType.EntireWorkbook);
        options.kwe_setAdvancedOptions(print);
      }
      options.signal = signal;
      api.kwe_DownloadAs?.(options);
    });
  } finally {
    clearTimeout(timer);
    signal.removeEventListener('abort', end);
    if (open.pdfWaiter === waiter) open.pdfWaiter = null;
  }
}

/** The export that a host waits for. */
let exporting: AbortController | null = null;

/** Makes a PDF of the open document. It ends with the document, with the next export, and when the person cancels it. */
export async function exportPdf(isPart = false): Promise<PdfResult> {
  const { doc } = open;
  if (!doc || !editorApi() || state.phase !== 'ready') throw new Error('no document is open');
  exporting?.abort(new Error('superseded'));
  const own = new AbortController();
  exporting = own;
  const { signal: work } = open.work;
  const end = (): void => own.abort(work.reason);
  work.addEventListener('abort', end);
  try {
    return await waitingFor(makingText, (signal) => makePdf(doc, signal, isPart), own.signal);
  } catch (error) {
    throw isCancelled(error) ? new Error('cancelled') : error;
  } finally {
    work.removeEventListener('abort', end);
    if (exporting === own) exporting = null;
  }
}

async function makePdf(doc: OpenDocument, signal: AbortSignal, isPart: boolean): Promise<PdfResult> {
  const started = performance.now();
  if (doc.makeFile) {
    const isChanged = isPart || doc.isOutdated || (editorApi()?.isDocumentModified?.() ?? true);
    const bytes = isChanged ? await doc.makeFile() : await readFile(doc.content);
    return { bytes, pdfBinBytes: 0, kvtMs: 0, mathPictures: 0, losses: [] };
  }
  void kvt.expectPdf();
  // The converter reads them while the pages are recorded.
  const texts = textsOfPictures(doc);
  const pdfBin = await recordPages(doc, signal);
  const pdfBinMs = Math.round(performance.now() - started);
  state.timings['pdfBinMs'] = pdfBinMs;
  const result = await buildPdf(pdfBin, doc, signal, texts);
  tellLosses(result);
  const total = Math.round(performance.now() - started);
  state.timings['pdfTotalMs'] = total;
  log(
    `PDF: pdf.bin ${result.pdfBinBytes} B (pravik ${pdfBinMs} ms) -> ${result.bytes.length} B ` +
      `(kvt ${result.kvtMs} ms), total ${total} ms`,
  );
  return result;
}

function tellLosses({ losses }: PdfResult): void {
  if (losses.length > 0) showNote('pdf', `The PDF differs from the document: ${listLosses(losses)}.`);
  else closeNote('pdf');
}

/** Gives an open PDF file, as it is now, to who prints it. */
export async function printFile(isPart: boolean): Promise<void> {
  const { doc } = open;
  if (!doc) return;
  try {
    await handPdf((await exportPdf(isPart)).bytes, doc);
  } catch (error) {
    tellFailure(error, doc);
  }
}

async function deliverPdf(pdfBin: PrintStream, doc: OpenDocument): Promise<void> {
  const { signal } = open.work;
  const result = await waitingFor(makingText, (ending) => buildPdf(pdfBin, doc, ending), signal);
  tellLosses(result);
  await handPdf(result.bytes, doc);
}

function tellFailure(error: unknown, doc: OpenDocument): void {
  if (isCancelled(error)) return;
  log(`PDF failed: ${errorText(error)}`);
  const text = navigator.onLine ? 'No PDF could be made of the document.' : noPdfOffline;
  const isTold = error instanceof FilesLost || error instanceof FontsNotLoaded;
  if (open.doc === doc) showNote('pdf', isTold ? error.message : text);
}

async function handPdf(bytes: Uint8Array<ArrayBuffer>, doc: OpenDocument): Promise<void> {
  const name = `${withoutExtension(doc.name)}.pdf`;
  if (hasHost()) emit('pdf', { name, data: bytes.buffer }, [bytes.buffer]);
  else await giveToPerson(bytes, name);
}

/**
 * Takes pages, or why there are none: for the export that waits for them, or for a person who printed. Answers false where
 * nobody wants them.
 */
function takeStream(stream: PrintStream | Error, signal: AbortSignal | null | undefined): boolean {
  const { doc, pdfWaiter: waiter } = open;
  // A person may print some of the pages while a host waits for all.
  if (waiter && (signal === undefined || signal === waiter.signal)) {
    if (stream instanceof Error) waiter.reject(stream);
    else waiter.resolve(stream);
    return true;
  }
  if (!doc || signal) return false;
  const delivery = stream instanceof Error ? Promise.reject(stream) : deliverPdf(stream, doc);
  delivery.catch((error: unknown) => tellFailure(error, doc));
  return true;
}

/** Takes a print stream as a whole. */
export function printPdf(
  container: { data?: unknown; fonts?: FontFiles | null; signal?: AbortSignal | null } | null,
  callback: (result: null) => void,
): void {
  try {
    callback(null);
  } catch {
    // It only ends the editor's "saving" notice.
  }
  const data = container?.data;
  if (!ArrayBuffer.isView(data)) {
    log(`printPdf: unexpected data type ${Object.prototype.toString.call(data)}`);
    takeStream(noStream(), container?.signal);
    return;
  }
  const lostFonts = findLostFonts();
  takeStream({ bytes: bytesOf(data)!.slice(), fonts: container?.fonts ?? null, lostFonts }, container?.signal);
}

/** The fonts that the pages do without which have just been recorded. */
const findLostFonts = (): string[] => editorApi()?.kwe_getLostFonts?.() ?? [];

const noStream = (): Error => new Error('unexpected pdf.bin type');

/** Takes a print stream in parts: the PDF is begun with the first. */
export function printPages(signal: AbortSignal | null): PageTaker {
  const more = new ComingPages();
  let hasBegun = false;
  return {
    get isWanted() {
      return more.isWanted;
    },
    add(data, fonts) {
      const part = { bytes: bytesOf(data)!.slice(), fonts };
      if (hasBegun) more.add(part);
      else if (!takeStream({ ...part, more }, signal)) more.stop();
      hasBegun = true;
      return more.begun;
    },
    startAnew: () => more.startAnew(),
    end(isComplete) {
      more.lostFonts = findLostFonts();
      more.finish(isComplete ? null : noStream());
    },
  };
}

/** As many as there are when editors for all kinds of documents start: after them, the converter is compiled. */
const mostRehearsals = 6;
let rehearsals = 0;
onConverterLost(() => {
  rehearsals = 0;
});

/** Has the converter make a PDF that nobody gets: the first real one takes it half the time. */
export function rehearsePdf(data: Uint8Array, fonts: FontFiles | null): void {
  // A font that did not come now would be missing in a real one.
  const hasFonts = fonts !== null && ![...fonts.values()].includes(null);
  if (!hasFonts || rehearsals++ >= mostRehearsals) return;
  const bytes = data.slice();
  const run = async (): Promise<void> => {
    await untilQuiet();
    // What comes from the network keeps nobody waiting who converts.
    await kvt.expectPdf();
    await ensureNamedFonts(fonts);
    let isDone = false;
    while (!isDone) {
      await untilQuiet();
      isDone = await converterTurn(async () => {
        // Others had their turn before, and somebody may wait by now.
        if (!isQuiet()) return false;
        const source = { editorBin: new Uint8Array(), media: new Map(), mathPictures: 0, local: open.doc?.local };
        await writePages({ bytes, fonts }, source);
        return true;
      });
    }
  };
  run().catch((error: unknown) => {
    // The one in its place would fail, too.
    rehearsals = mostRehearsals;
    log(`the converter could not be tried out: ${errorText(error)}`);
  });
}
