import { ExitCode } from '#converter/module.ts';
import type { DocEditorConfig } from '#ombrel/apps/api/documents/config.ts';
import {
  type DocumentType,
  documentTypeOf,
  editorFormats,
  formatOfExtension,
} from '#pravik/common/base/codes/fileFormats.ts';
import { whenIdle } from '#pravik/common/view/frames.ts';
import { converterTurn, kvt } from './converter.ts';
import { editServer, tellModified } from './edit-server.ts';
import { editorStages } from './editor-frame.ts';
import { errorText } from './errors.ts';
import { kindOfFile, openableExtensions } from './file-kind.ts';
import { prepareLocalFonts, type UserFont } from './fonts/local-fonts.ts';
import { repairPackage, scanDocument } from './kvt/prepare-package.ts';
import { chooseFile, hideNotice, showFailure, showProgress, showStart } from './notice.ts';
import { StageEditor } from './StageEditor.ts';
import { embedded, log, type OpenDocument, open, type Phase, state } from './state.ts';

export interface FileToOpen {
  name: string;
  data: Uint8Array;
  /** Font files of the person's own computer. */
  fonts?: readonly UserFont[];
  /** The name of the person, under which changes are tracked. */
  user?: string;
}

const pictureTypes: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  bmp: 'image/bmp',
  svg: 'image/svg+xml',
  webp: 'image/webp',
};

const pictureUrl = ([name, bytes]: [string, Uint8Array<ArrayBuffer>]): [string, string] => {
  const type = pictureTypes[name.slice(name.lastIndexOf('.') + 1).toLowerCase()] ?? 'application/octet-stream';
  return [name, URL.createObjectURL(new Blob([bytes], { type }))];
};

/** The editor in the stage that has no document yet. */
let waitingEditor: StageEditor | null = null;

/** Ends the editor in the stage, whether or not it has a document. */
function clearStage(): void {
  (open.editor ?? waitingEditor?.editor)?.destroyEditor();
  open.editor = null;
  waitingEditor = null;
}

/** Ends what belongs to the open document, and with it every request that waits for it. */
export function disposeDoc(): void {
  const { readyWaiter, pdfWaiter, editor, doc } = open;
  open.readyWaiter = null;
  open.pdfWaiter = null;
  open.closing?.resolve(true);
  readyWaiter?.reject(new Error('superseded'));
  pdfWaiter?.reject(new Error('superseded'));
  if (editor) clearStage();
  const urls = doc ? [doc.binUrl, ...doc.mediaUrls.values(), ...(doc.local?.urls ?? [])] : [];
  for (const url of urls) URL.revokeObjectURL(url);
  open.doc = null;
  state.phase = 'none';
}

/** Leaves no document open, and nothing of the last one to see. */
export function closeDocument(): void {
  disposeDoc();
  state.error = null;
  if (embedded) hideNotice();
  else showStart();
  prepareEditor();
}

/** Closes the document, unless the person wants to stay with work that nobody has yet. Answers whether it was closed. */
export function requestClose(): Promise<boolean> {
  if (open.closing) return open.closing.answer;
  if (!open.editor || state.phase !== 'ready') {
    closeDocument();
    return Promise.resolve(true);
  }
  let resolve: (isClosed: boolean) => void = () => undefined;
  const answer = new Promise<boolean>((settle) => {
    resolve = (isClosed) => {
      open.closing = null;
      settle(isClosed);
    };
  });
  open.closing = { answer, resolve };
  open.editor.requestClose();
  return answer;
}

function conversionFailure(exitCode: number, ext: string, lines: readonly string[]): Error {
  log(`open: kvt exit=${exitCode} ${JSON.stringify(lines)}`);
  const texts: Record<number, string> = {
    [ExitCode.unknownFormat]: `This version cannot open .${ext} files.`,
    [ExitCode.damagedInput]: 'The file is damaged and cannot be opened.',
    [ExitCode.encryptedInput]: 'The file is protected by a password.',
  };
  return new Error(texts[exitCode] ?? `The file could not be opened (kvt exit=${exitCode}).`);
}

/** The work that leads from a file to a document with its editor binary. `check` throws once nobody waits for it. */
async function readDocument({ name, data, fonts }: FileToOpen, check: (phase: Phase) => void): Promise<OpenDocument> {
  check('repairing');
  // The page shows what it does before it is busy.
  await new Promise((resolve) => setTimeout(resolve));
  check('repairing');
  const ext = kindOfFile(data, name);
  const docType = documentTypeOf(formatOfExtension(ext) ?? 0);
  if (!docType || !(openableExtensions as readonly string[]).includes(ext)) {
    throw new Error(ext ? `This version cannot open .${ext} files.` : 'This file is no office document.');
  }
  // It starts beside the conversion.
  startEditor(docType);
  const started = performance.now();
  const { bytes, hasAliases } = repairPackage(data);
  const local = fonts?.length ? prepareLocalFonts(fonts, await scanDocument(bytes)) : undefined;
  state.timings['repairMs'] = Math.round(performance.now() - started);

  const {
    exitCode,
    convertMs,
    output,
    media,
    log: lines,
  } = await converterTurn(() => {
    check('converting');
    return kvt.convert({ name: `input.${ext}`, data: bytes, to: 'editor.bin', formatTo: editorFormats[docType] });
  });
  check('loading');
  state.timings['convertMs'] = convertMs;
  state.timings['convertedAt'] = Math.round(performance.now() - openingStarted);
  if (exitCode !== ExitCode.success || !output) throw conversionFailure(exitCode, ext, lines);
  return {
    name,
    ext,
    docType,
    bytes,
    hasAliases,
    editorBin: output,
    binUrl: URL.createObjectURL(new Blob([output])),
    media,
    mediaUrls: new Map([...media].map(pictureUrl)),
    mathPictures: 0,
    ...(local && { local }),
  };
}

/** What is done with what an editor says of its document. */
function editorEvents(): DocEditorConfig['events'] {
  const answerServer = editServer();
  return {
    onDocumentServerMessage: ({ data }) => answerServer(data),
    onDocumentStateChange: ({ data }) => tellModified(data === true),
    onRequestClose: () => closeDocument(),
    onCloseRefused: () => open.closing?.resolve(false),
    onRequestOpenFile: () => chooseFile(),
  };
}

/** The editor for a document that is on its way: the one that waits, or a new one in its place. */
function startEditor(docType: DocumentType): void {
  if (waitingEditor?.docType === docType && !waitingEditor.hasFailed) return;
  clearStage();
  waitingEditor = new StageEditor(docType, editorEvents());
}

function giveToEditor(doc: OpenDocument, user?: string): Promise<void> {
  const stageEditor = waitingEditor!;
  waitingEditor = null;
  open.editor = stageEditor.editor;
  return stageEditor.open(doc, user);
}

let isPreparing = false;

/** Starts a text editor while nobody waits for anything, so that the next document finds it running. */
export function prepareEditor(): void {
  if (isPreparing) return;
  isPreparing = true;
  whenIdle(() => {
    isPreparing = false;
    if (state.phase !== 'none' || waitingEditor) return;
    startEditor('word');
  });
}

let openingStarted = 0;

/** Adds to the timings when the editor passed each stage of the opening; the last page may come long after the first. */
export function noteStages(): void {
  for (const [stage, ms] of editorStages(openingStarted)) state.timings[`${stage}At`] = ms;
}

/** Opens a file in place of the open document. Host, picker and drop all come through here. */
export function openFile(file: FileToOpen): Promise<void> {
  disposeDoc();
  Object.assign(state, { error: null, modified: false });
  const started = performance.now();
  openingStarted = started;
  for (const name of Object.keys(state.timings)) if (name.endsWith('At')) delete state.timings[name];
  return new Promise((resolve, reject) => {
    const waiter = { resolve, reject };
    open.readyWaiter = waiter;
    const check = (phase: Phase): void => {
      if (open.readyWaiter !== waiter) throw new Error('superseded');
      state.phase = phase;
      showProgress(file.name, phase);
    };
    const run = async (): Promise<void> => {
      open.doc = await readDocument(file, check);
      await giveToEditor(open.doc, file.user);
      check('ready');
      open.readyWaiter = null;
      state.timings['openMs'] = Math.round(performance.now() - started);
      log(`opened ${file.data.length} B in ${state.timings['openMs']} ms`);
      hideNotice();
      resolve();
    };
    run().catch((error: unknown) => {
      // An opening that another one replaced has had its answer.
      if (open.readyWaiter !== waiter) return;
      open.readyWaiter = null;
      disposeDoc();
      clearStage();
      Object.assign(state, { phase: 'failed', error: errorText(error) });
      log(`not opened: ${errorText(error)}`);
      showFailure(file.name, errorText(error));
      reject(error);
    });
  });
}
