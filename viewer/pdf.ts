import { ExitCode } from '#converter/module.ts';
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import type { FontFiles } from '#pravik/common/graphics/print/UsedFonts.ts';
import { bytesOf, megabytes, readFile } from './bytes.ts';
import { converterTurn, kvt, onConverterLost } from './converter.ts';
import { giveToPerson } from './delivery.ts';
import { editorApi, editorWindow } from './editor-frame.ts';
import { errorText, FilesLost, isCancelled, noPdfOffline } from './errors.ts';
import { withoutExtension } from './file-kind.ts';
import { fontSlots } from './fonts/local-fonts.ts';
import { MathFonts } from './fonts/math-compat.ts';
import { emit, hasHost } from './host.ts';
import { type FontsResult, LOCAL_FONT_PREFIX as LOCAL_PREFIX, type Readable } from './kvt/protocol.ts';
import { renewFiles } from './lostFiles.ts';
import { showNote, waitingFor } from './notes.ts';
import { forConverter } from './pictures.ts';
import { log, type OpenDocument, open, type PrintStream, ROOT, state, type Waiter } from './state.ts';

export interface PdfResult {
  bytes: Uint8Array<ArrayBuffer>;
  /** The size of the print stream that the PDF was made from. */
  pdfBinBytes: number;
  kvtMs: number;
  mathPictures: number;
}

/** What a PDF is made from beside the print stream. */
export type PdfSource = Pick<OpenDocument, 'editorBin' | 'media' | 'mathPictures' | 'local'>;

const printStreamMs = 120_000;
const makingText = 'The PDF is being made…';
const manifestUrl = new URL('fonts/fonts-manifest.json', ROOT);

const math = new MathFonts(new URL('math-fonts/', ROOT).href);
let fontsLoaded: Promise<void> | null = null;
/** The user's fonts that the converter holds; null when nobody knows. */
let kvtLocalSig: string | null = '';

onConverterLost(() => {
  fontsLoaded = null;
  kvtLocalSig = '';
});

interface FontManifest {
  base: string;
  files: string[];
}

async function readManifest(): Promise<FontManifest> {
  const fail = (reason: string): Error => new Error(`the fonts could not be loaded: fonts-manifest.json ${reason}`);
  const response = await fetch(manifestUrl).catch(() => {
    throw fail('cannot be reached');
  });
  if (!response.ok) throw fail(response.status === 404 ? 'is missing' : `gives HTTP ${response.status}`);
  const manifest = (await response.json().catch(() => null)) as Partial<FontManifest> | null;
  if (typeof manifest?.base !== 'string' || !Array.isArray(manifest.files)) throw fail('is no font manifest');
  return manifest as FontManifest;
}

async function loadMathFonts(): Promise<FontsResult> {
  if (!math.ttfFiles.length) await math.load();
  return kvt.loadFonts(math.base, math.ttfFiles);
}

async function loadAllFonts(): Promise<void> {
  const started = performance.now();
  const { base, files } = await readManifest();
  const pack = await kvt.loadFonts(new URL(base, ROOT).href, files);
  const loads = [pack, await loadMathFonts()];
  const count = loads.reduce((sum, load) => sum + load.loaded, 0);
  const bytes = loads.reduce((sum, load) => sum + load.bytes, 0);
  state.timings['fontsMs'] = Math.round(performance.now() - started);
  log(`${count} fonts (${megabytes(bytes)} MB) loaded into kvt: ${state.timings['fontsMs']} ms`);
}

/** Brings the fonts of the pack into the converter, once for all PDFs; a failed load is tried again at the next. */
function ensureFonts(): Promise<void> {
  if (!fontsLoaded) {
    const load = loadAllFonts();
    fontsLoaded = load;
    load.catch(() => {
      if (fontsLoaded === load) fontsLoaded = null;
    });
  }
  return fontsLoaded;
}

/** Pictures that are drawn have texts of their own. */
const drawnPicture = /\.(?:emf|wmf|svg)$/i;

/** Adds the fonts in which pictures write to those that a print stream names; null where it may be any. */
async function withFontsOfPictures(named: FontFiles | null, source: PdfSource): Promise<FontFiles | null> {
  const media = new Map([...source.media].filter(([name]) => drawnPicture.test(name)));
  if (!named || fontsLoaded || !media.size) return named;
  try {
    await loadMathFonts();
    const { files } = await mediaFor({ ...source, media });
    const texts = (await kvt.drawnTexts(files.map(([, file]) => file))).filter(({ fonts }) => !math.has(fonts[0]!));
    const found = editorApi()?.kwe_getFontFiles?.(texts);
    return found ? new Map([...named, ...found]) : null;
  } catch (error) {
    // Offline, the text has its fonts all the same.
    log(`the fonts of pictures are not known: ${errorText(error)}`);
    return named;
  }
}

/** Brings the fonts that a print stream names into the converter, or all where nobody knows which it needs. */
async function ensureNamedFonts(named: FontFiles | null): Promise<void> {
  if (!named || fontsLoaded) {
    try {
      await ensureFonts();
      return;
    } catch (error) {
      // Offline, or after an update of the server, there may be no pack: the text has its fonts all the same.
      if (!named) throw error;
    }
  }
  // Drawings without letters need none.
  if (!named.size) return;
  const started = performance.now();
  // The person's own fonts have addresses, and come with the document.
  const wanted = [...named.keys()].filter((name) => !name.includes(':'));
  const load = (held?: FontFiles): Promise<FontsResult> => kvt.loadFonts(new URL('.', manifestUrl).href, wanted, held);
  // Without a network, the editor's own do: the person sees the pages in them.
  const { loaded } = await load().catch(() => load(named));
  if (loaded > 0) state.timings['fontsMs'] = Math.round(performance.now() - started);
}

/** Hands the converter the user's fonts that may go into this PDF, when it holds others. */
async function syncLocalFonts({ local }: PdfSource): Promise<void> {
  const files = new Map<string, Uint8Array>();
  local?.families.forEach(({ name, styles }, index) => {
    if (!local.embeddable[index]) return;
    for (const slot of fontSlots) {
      const bytes = styles.get(slot);
      if (bytes) files.set(`${LOCAL_PREFIX}${index}-${slot}=${encodeURIComponent(name)}.ttf`, bytes);
    }
  });
  const signature = [...files].map(([name, bytes]) => `${name}:${bytes.length}`).join('|');
  if (signature === kvtLocalSig) return;
  // Until the converter has said yes, it may hold any part of them.
  kvtLocalSig = null;
  await kvt.setLocalFonts(new Map([...files].map(([name, bytes]) => [name, bytes.slice()])));
  kvtLocalSig = signature;
}

/** The media of a document as the converter knows them: the fonts of formulas by its names, pictures of its kinds. */
async function mediaFor({ media }: PdfSource): Promise<{ files: [string, Readable][]; mathPictures: number }> {
  let mathPictures = 0;
  const files: [string, Readable][] = [];
  for (const [name, file] of media) {
    const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
    const rename = extension === 'wmf' ? math.wmf : extension === 'emf' ? math.emf : undefined;
    const renamed = rename?.call(math, await readFile(file));
    if (renamed) mathPictures++;
    // One after the other: unpacked photos are large.
    files.push([`media/${name}`, renamed ?? (await forConverter(file))]);
  }
  return { files, mathPictures };
}

/** Turns a print stream, with the document that it was made from, into a PDF. The stream's buffer is used up. */
export async function buildPdf(
  { bytes: pdfBin, fonts }: PrintStream,
  source: PdfSource,
  signal?: AbortSignal,
): Promise<PdfResult> {
  const pdfBinBytes = pdfBin.length;
  if (source === open.doc) await renewFiles();
  // The first load takes its time; others may convert meanwhile.
  const named = await withFontsOfPictures(fonts, source);
  await ensureNamedFonts(named);
  return converterTurn(async () => {
    await ensureNamedFonts(named);
    await syncLocalFonts(source);
    const { files, mathPictures } = await mediaFor(source);
    source.mathPictures = mathPictures;
    const {
      exitCode,
      output,
      convertMs,
      log: lines,
    } = await kvt.convert({
      name: 'output.bin',
      data: source.editorBin,
      to: 'output.pdf',
      formatTo: FORMAT.pdf,
      files: new Map([['pdf.bin', pdfBin], ...files]),
      transfer: [pdfBin.buffer],
      signal,
    });
    if (exitCode !== ExitCode.success || !output) throw new Error(`kvt pdf exit=${exitCode} ${JSON.stringify(lines)}`);
    return { bytes: output, pdfBinBytes, kvtMs: convertMs, mathPictures };
  });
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
  let waiter: Waiter<PrintStream> | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const end = (): void => waiter?.reject(signal.reason as Error);
  signal.addEventListener('abort', end);
  try {
    return await new Promise((resolve, reject) => {
      waiter = { resolve, reject };
      open.pdfWaiter = waiter;
      timer = setTimeout(() => reject(new Error('timed out waiting for pdf.bin')), printStreamMs);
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
    return { bytes, pdfBinBytes: 0, kvtMs: 0, mathPictures: 0 };
  }
  const pdfBin = await recordPages(doc, signal);
  const pdfBinMs = Math.round(performance.now() - started);
  state.timings['pdfBinMs'] = pdfBinMs;
  const result = await buildPdf(pdfBin, doc, signal);
  const total = Math.round(performance.now() - started);
  state.timings['pdfTotalMs'] = total;
  log(
    `PDF: pdf.bin ${result.pdfBinBytes} B (pravik ${pdfBinMs} ms) -> ${result.bytes.length} B ` +
      `(kvt ${result.kvtMs} ms), total ${total} ms`,
  );
  return result;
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
  const { bytes } = await waitingFor(makingText, (ending) => buildPdf(pdfBin, doc, ending), signal);
  await handPdf(bytes, doc);
}

function tellFailure(error: unknown, doc: OpenDocument): void {
  if (isCancelled(error)) return;
  log(`PDF failed: ${errorText(error)}`);
  const text = navigator.onLine ? 'No PDF could be made of the document.' : noPdfOffline;
  if (open.doc === doc) showNote('pdf', error instanceof FilesLost ? error.message : text);
}

async function handPdf(bytes: Uint8Array<ArrayBuffer>, doc: OpenDocument): Promise<void> {
  const name = `${withoutExtension(doc.name)}.pdf`;
  if (hasHost()) emit('pdf', { name, data: bytes.buffer }, [bytes.buffer]);
  else await giveToPerson(bytes, name);
}

/** Takes the print stream that the engine has rendered: for the export that waits for it, or for a person who printed. */
export function printPdf(
  container: { data?: unknown; fonts?: FontFiles | null } | null,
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
    open.pdfWaiter?.reject(new Error('unexpected pdf.bin type'));
    return;
  }
  const stream = { bytes: bytesOf(data)!.slice(), fonts: container?.fonts ?? null };
  if (open.pdfWaiter) open.pdfWaiter.resolve(stream);
  else if (open.doc) {
    const { doc } = open;
    deliverPdf(stream, doc).catch((error: unknown) => tellFailure(error, doc));
  }
}
