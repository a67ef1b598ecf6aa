import { ExitCode } from '#converter/module.ts';
import { documentTypeOf, editorFormats, formatOfExtension } from '#pravik/common/base/codes/fileFormats.ts';
import { converterTurn, kvt } from './converter.ts';
import { editServer, tellModified } from './edit-server.ts';
import { editorStages } from './editor-frame.ts';
import { errorText } from './errors.ts';
import { kindOfFile, openableExtensions } from './file-kind.ts';
import { prepareLocalFonts, type UserFont } from './fonts/local-fonts.ts';
import { targetOrigin } from './host.ts';
import { repairPackage, scanDocument } from './kvt/prepare-package.ts';
import { chooseFile, hideNotice, showFailure, showProgress, showStart } from './notice.ts';
import { embedded, log, type OpenDocument, open, type Phase, state, USER_ID } from './state.ts';

export interface FileToOpen {
  name: string;
  data: Uint8Array;
  /** Font files of the person's own computer. */
  fonts?: readonly UserFont[];
  /** The name of the person, under which changes are tracked. */
  user?: string;
}

/** How long an editor may take until it speaks. Laying out a long document comes after that and has no limit. */
const editorStartMs = 60_000;
/** The same without a network, once its page is there: what else it needs is on this device or cannot come. */
const offlineStartMs = 8000;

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

/** Ends what belongs to the open document, and with it every request that waits for it. */
export function disposeDoc(): void {
  const { readyWaiter, pdfWaiter, editor, doc } = open;
  open.readyWaiter = null;
  open.pdfWaiter = null;
  open.closing?.resolve(true);
  readyWaiter?.reject(new Error('superseded'));
  pdfWaiter?.reject(new Error('superseded'));
  try {
    editor?.destroyEditor();
  } catch {
    // An editor that had not begun yet has nothing to end.
  }
  open.editor = null;
  const urls = doc ? [doc.binUrl, ...doc.mediaUrls.values(), ...(doc.local?.urls ?? [])] : [];
  for (const url of urls) URL.revokeObjectURL(url);
  open.doc = null;
  const placeholder = document.createElement('div');
  placeholder.id = 'placeholder';
  document.getElementById('stage')?.replaceChildren(placeholder);
  state.phase = 'none';
}

/** Leaves no document open, and nothing of the last one to see. */
export function closeDocument(): void {
  disposeDoc();
  state.error = null;
  if (embedded) hideNotice();
  else showStart();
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
  const ext = kindOfFile(data, name);
  const docType = documentTypeOf(formatOfExtension(ext) ?? 0);
  if (!docType || !(openableExtensions as readonly string[]).includes(ext)) {
    throw new Error(ext ? `This version cannot open .${ext} files.` : 'This file is no office document.');
  }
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

const notLoaded = (): Error =>
  new Error(
    navigator.onLine
      ? 'The editor could not be loaded.'
      : 'You are offline, and the editor is not on this device yet. Please try again with a connection.',
  );

/** Whether a frame shows a page of its own rather than what a browser or a server says of one that is missing. */
function isPageThere(frame: HTMLIFrameElement): boolean {
  // The browser's own page belongs to nobody.
  if (!frame.contentDocument) return false;
  const [page] = frame.contentWindow?.performance.getEntriesByType('navigation') ?? [];
  const status = (page as PerformanceNavigationTiming | undefined)?.responseStatus ?? 0;
  return status < 400;
}

/** Puts the editor of a document into the stage; resolves once the document is on the screen. */
function startEditor(doc: OpenDocument, user = ''): Promise<void> {
  return new Promise((resolve, reject) => {
    const giveUp = (): void => reject(notLoaded());
    let timer = setTimeout(giveUp, editorStartMs);
    let isRunning = false;
    const answerServer = editServer();
    open.editor = new window.VeriZIR.DocEditor('placeholder', {
      documentType: doc.docType,
      title: doc.name,
      parentOrigin: targetOrigin(),
      document: {
        url: doc.binUrl,
        title: doc.name,
        fileType: doc.ext,
        key: crypto.getRandomValues(new Uint32Array(4)).join('-'),
        permissions: { edit: true, download: true, print: true },
      },
      editorConfig: {
        mode: 'edit',
        lang: navigator.language,
        user: { id: USER_ID, name: user },
        canCoAuthoring: false,
        // A host opens and closes documents itself.
        canRequestClose: !embedded,
      },
      events: {
        onAppReady: () => {
          isRunning = true;
          clearTimeout(timer);
        },
        onDocumentReady: () => resolve(),
        onDocumentServerMessage: ({ data }) => answerServer(data),
        onDocumentStateChange: ({ data }) => tellModified(data === true),
        onRequestClose: () => closeDocument(),
        onCloseRefused: () => open.closing?.resolve(false),
        onRequestOpenFile: () => chooseFile(),
        onError: ({ data }) => {
          const text = (data as { errorDescription?: unknown } | null)?.errorDescription;
          reject(new Error(typeof text === 'string' && text ? text : 'The document could not be opened.'));
        },
      },
    });
    const frame = document.querySelector<HTMLIFrameElement>('#stage iframe');
    frame?.addEventListener('load', () => {
      if (!isPageThere(frame)) giveUp();
      else if (!isRunning && !navigator.onLine) {
        clearTimeout(timer);
        timer = setTimeout(giveUp, offlineStartMs);
      }
    });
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
      await startEditor(open.doc, file.user);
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
      Object.assign(state, { phase: 'failed', error: errorText(error) });
      log(`not opened: ${errorText(error)}`);
      showFailure(file.name, errorText(error));
      reject(error);
    });
  });
}
