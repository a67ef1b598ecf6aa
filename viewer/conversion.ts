import { ExitCode } from '#converter/module.ts';
import {
  type DocumentType,
  documentTypeOf,
  FORMAT,
  formatOfExtension,
  isMacroFile,
} from '#pravik/common/base/codes/fileFormats.ts';
import { loadPatiently } from '#pravik/common/base/connection.ts';
import { bytesOf, ownBytes, readFile } from './bytes.ts';
import { fileTurn } from './converter.ts';
import { editorApi, isModified } from './editor-frame.ts';
import { isNotLoaded } from './errors.ts';
import { extensionOf, isEncrypted, kindOfFile, openableExtensions } from './file-kind.ts';
import { ConverterLost, type ConvertRequest, type Kvt } from './kvt/kvt.ts';
import type { ConvertResult } from './kvt/protocol.ts';
import { isAnyLost, renewFiles } from './lostFiles.ts';
import { waitingFor } from './notes.ts';
import { openToAll } from './passwords/passwords.ts';
import { lastEntryOf } from './session/index.ts';
import { dropSignatures } from './signing/signatures.ts';
import { log, open, whileOpen } from './state.ts';
import { fileKey, onFileKept } from './unsavedWork.ts';
import { unwrapFile } from './wrappedFile.ts';

const usualExtension: Readonly<Record<DocumentType, string>> = { word: 'docx', cell: 'xlsx', slide: 'pptx' };
/** What an editor gives for its document. */
export const editorBinaries: Readonly<Record<DocumentType, string>> = { word: 'docy', cell: 'xlsy', slide: 'ppty' };

/** The extension of the file that a document is saved as: one with macros of other programs has its own. */
export function savedExtension(docType: DocumentType, name: string, hasMacros = false): string {
  const usual = usualExtension[docType];
  return hasMacros || isMacroFile(name) ? usual.replace(/x$/, 'm') : usual;
}

export const ofOldProgram = 'This file was written by a very old program. This version cannot open such files.';

/** Why a file could not be opened, in words for the person. */
export function conversionFailure(exitCode: number, ext: string, lines: readonly string[]): Error {
  log(`open: kvt exit=${exitCode} ${JSON.stringify(lines)}`);
  const texts: Record<number, string> = {
    [ExitCode.unknownFormat]: `This version cannot open .${ext} files.`,
    [ExitCode.damagedInput]: 'The file is damaged and cannot be opened.',
    [ExitCode.encryptedInput]: 'The file is protected by a password.',
    [ExitCode.oldInput]: ofOldProgram,
  };
  return new Error(texts[exitCode] ?? 'The file could not be opened.');
}

/** Hosts know the codes. Where nobody writes what was asked for, they read what there is. */
function failureForHost(exitCode: number, name: string): Error {
  const from = extensionOf(name);
  const isReadable = [...openableExtensions, ...Object.values(editorBinaries)].some((one) => one === from);
  const docType = isReadable ? documentTypeOf(formatOfExtension(from) ?? 0) : undefined;
  const advice = docType
    ? `this document can be had as .${usualExtension[docType]}, and as a PDF from exportPdf`
    : `${from ? `.${from} files` : 'files of this kind'} cannot be read`;
  return new Error(`kvt exit=${exitCode}${exitCode === ExitCode.unknownFormat ? `: ${advice}` : ''}`);
}

interface ConvertInput
  extends Pick<ConvertRequest, 'name' | 'data' | 'files' | 'prepare' | 'restore' | 'password' | 'text'> {
  /** The file, where nothing has to be converted. */
  made?: Promise<Uint8Array<ArrayBuffer>>;
  /** The last entry of the session's list that the open document holds. */
  entry?: number | null;
  /** Tells the editor whether the document's own file holds all of it now. */
  settle?: (isKept: boolean, file?: string) => void;
}

/** For files that nobody has repaired yet. */
const unprepared: ConvertRequest['prepare'] = { fonts: false, hasUserFonts: false };

export const picturesOf = ({ media }: { readonly media: ReadonlyMap<string, Blob> }): Map<string, Blob> =>
  new Map([...media].map(([path, picture]) => [`media/${path}`, picture]));

/** Whether the document is no longer what its file says. What was handed over before may hold changes, too. */
const isChangedSinceOpened = (): boolean => Boolean(open.doc?.isOutdated) || isModified();

/** A document that closes while its file is made: nobody can ask for that again. */
export interface ClosingDocument {
  /** Ends once nobody is to have the file from here. */
  readonly signal: AbortSignal;
  /** Gets what the editor gives for the document, before that is closed. */
  take(binary: Uint8Array | Promise<Uint8Array>): void;
  /** What makes the file has not come yet. It is made when there is a connection again. */
  onLost(): void;
}

/** The open document as it is now. One that nobody has changed is its own file. */
function openDocument(to: string, closing?: ClosingDocument): ConvertInput {
  const { doc } = open;
  if (!doc) throw new Error('no document is open');
  const { ext, content } = doc;
  const restore = { hasAliases: doc.hasAliases };
  const isOwnFormat = extensionOf(to) === doc.savedAs;
  // Only the document's own format can hold a password.
  const password = isOwnFormat ? doc.password : undefined;
  const api = editorApi();
  const place = api?.kwe_startHandingOver?.();
  const settle = (isDelivered: boolean, file = doc.file): void => {
    // Another format may hold less than the document.
    const isKept = isDelivered && isOwnFormat;
    if (isKept) {
      doc.keptPassword = password;
      doc.isUnsaved = false;
    }
    if (isKept && isChanged && open.doc === doc) dropSignatures(doc.madeSignatures);
    // The document may be closed by now, and its editor gone.
    if (place && open.doc === doc) api?.kwe_endHandingOver?.(place, isKept);
    if (isKept) doc.isOutdated ||= isChanged;
    if (isKept) onFileKept(doc, file);
  };
  const isChanged = isChangedSinceOpened();
  if (doc.makeFile) {
    if (!isOwnFormat) throw new Error(`a .${doc.savedAs} file cannot become another one`);
    const made = isChanged ? doc.makeFile() : readFile(content);
    if (isChanged) closing?.take(made);
    return { name: doc.name, data: content, made, settle };
  }
  // Macros are left out only where the file is made anew.
  const isStripped = isMacroFile(doc.savedAs) && extensionOf(to) === usualExtension[doc.docType];
  // Programs that show a file without working anything out would show nothing.
  const hasNewResults = extensionOf(to) !== ext && api?.kwe_hasNewResults?.() === true;
  if (!isChanged && !isStripped && !hasNewResults) {
    // Signed files stay as they came.
    const prepare = doc.signatures.length > 0 && !isOwnFormat ? unprepared : undefined;
    return { name: `input.${ext}`, data: content, restore, password, text: doc.text, prepare, settle };
  }
  const binary = bytesOf(api?.kwe_getEditorBinary?.());
  if (!binary) throw new Error('the changed document cannot be read from the editor');
  closing?.take(binary);
  const files = picturesOf(doc);
  const entry = lastEntryOf(api?.kwe_getSharedEntry?.());
  return {
    name: `input.${editorBinaries[doc.docType]}`,
    data: binary,
    files,
    restore,
    password,
    settle,
    entry,
  };
}

/** A plain conversion of another file than the open document. */
async function otherFile({ name, data, hasPictures }: Record<string, unknown>): Promise<ConvertInput> {
  const given = bytesOf(data);
  if (!given || typeof name !== 'string') throw new Error('to convert another file, convert needs its name and data');
  const whole = unwrapFile(ownBytes(given));
  const bytes = (isEncrypted(whole) && (await openToAll(name, whole))) || whole;
  // Files are often named wrongly. One that opens becomes another one, too.
  const input = `input.${kindOfFile(bytes, name)}`;
  if (isEncrypted(bytes)) throw failureForHost(ExitCode.encryptedInput, input);
  return {
    name: input,
    data: bytes,
    prepare: unprepared,
    restore: { hasAliases: false },
    // What was made of the open document shows its pictures.
    ...(hasPictures === true && open.doc && { files: picturesOf(open.doc) }),
  };
}

/** Converts; in a new worker once more where the first one broke off. */
export async function convertSafely(converter: Kvt, request: ConvertRequest): Promise<ConvertResult> {
  try {
    return await converter.convert(request);
  } catch (error) {
    if (!(error instanceof ConverterLost)) throw error;
    return converter.convert(request);
  }
}

export interface Conversion {
  /** The file holds the session's list up to this entry, and nothing else. */
  entry?: number;
  bytes: Uint8Array<ArrayBuffer>;
  /** A sentence for each fault of the file that was converted. */
  losses: readonly string[];
  convertMs: number;
  totalMs: number;
}

/** Makes a file, if need be when there is a connection again. */
async function makePatiently(
  make: () => Promise<ConvertResult>,
  { signal, onLost }: ClosingDocument,
): Promise<ConvertResult> {
  let made: ConvertResult | undefined;
  const load = async (): Promise<void> => {
    signal.throwIfAborted();
    made = await make();
  };
  await loadPatiently(load, isNotLoaded, onLost, signal);
  return made!;
}

/**
 * Converts without layout: the given file, or the open document. Whoever asked has the file once `deliver` has ended
 * well. With a text for it, a person who has to wait long is told what goes on, and can end it.
 */
export async function convert<T>(
  params: Record<string, unknown>,
  deliver: (result: Conversion) => T | Promise<T>,
  waitingText?: string,
  closing?: ClosingDocument,
  isAgain = false,
): Promise<T> {
  const started = performance.now();
  const { signal: opened } = open.work;
  const { to } = params;
  if (typeof to !== 'string' || extensionOf(to) === '')
    throw new Error('convert needs "to", a file name whose extension names the format');
  const format = formatOfExtension(extensionOf(to));
  const isOwnPdf = params['data'] === undefined && open.doc?.makeFile !== undefined;
  if (format === FORMAT.pdf && !isOwnPdf)
    throw new Error('PDF needs the layout engine: open the document and call exportPdf');
  // A document that is about to vanish is taken as it is: the next step would find it gone.
  const api = params['data'] === undefined && isChangedSinceOpened() ? editorApi() : null;
  const finished = Promise.all([api?.kwe_finishCalculation?.(), api?.kwe_finishSharing?.()]);
  if (params['isVanishing'] !== true) {
    await whileOpen(finished);
    if (params['data'] === undefined || params['hasPictures'] === true) await renewFiles();
  }
  const isOpenOne = params['data'] === undefined && params['name'] === undefined;
  // Another document may be open by now, which must not get into this one's file.
  if (isOpenOne) opened.throwIfAborted();
  const known = isOpenOne ? open.doc?.losses : undefined;
  const { settle, made, entry, ...input } = isOpenOne ? openDocument(to, closing) : await otherFile(params);
  // Who keeps the document does not have what went elsewhere.
  const isKept = params['isCopy'] !== true;
  let isMade = false;
  try {
    if (made) {
      const bytes = await (waitingText ? waitingFor(waitingText, () => made) : made);
      const file = fileKey(bytes);
      const answer = await deliver({
        bytes,
        losses: known ?? [],
        convertMs: 0,
        totalMs: Math.round(performance.now() - started),
      });
      settle?.(isKept, file);
      return answer;
    }
    // Whatever the host calls its file, it can't meet one that the converter reads.
    const output = `output.${extensionOf(to)}`;
    const run = (signal?: AbortSignal): Promise<ConvertResult> =>
      fileTurn((converter) => convertSafely(converter, { ...input, to: output, signal }));
    const make = (): Promise<ConvertResult> => (waitingText ? waitingFor(waitingText, run) : run());
    const {
      exitCode,
      output: bytes,
      convertMs,
      losses: missing,
    } = await (closing ? makePatiently(make, closing) : make());
    if (exitCode !== ExitCode.success || !bytes) throw failureForHost(exitCode, input.name);
    isMade = true;
    // Whoever gets the bytes may take them away.
    const file = settle && fileKey(bytes);
    const totalMs = Math.round(performance.now() - started);
    log(`convert -> ${to}: ${bytes.length} B, ${totalMs} ms (kvt ${convertMs} ms)`);
    const losses = known ?? missing;
    const answer = await deliver({ bytes, losses, convertMs, totalMs, ...(typeof entry === 'number' && { entry }) });
    settle?.(isKept, file);
    return answer;
  } catch (error) {
    settle?.(false);
    // Phones can take the files while they are read.
    const files = isMade || isAgain || params['isVanishing'] === true ? [] : [...(input.files?.values() ?? [])];
    const isLost = await isAnyLost(files.filter((file) => file instanceof Blob));
    if (isLost && !(isOpenOne && opened.aborted)) return convert(params, deliver, waitingText, undefined, true);
    throw error;
  }
}
