/*
 * Answers what a host asks of the page: the entries of the table read the parameters of a request,
 * do the work or hand it on, and give back a result, for some with buffers to transfer. What a
 * host sends has no known type, so small readers turn fonts, media, switches and bytes into known
 * shapes and throw where something does not fit. Opening and closing share one queue, in which
 * edits under way come into the document first; then its work is kept and the document changes.
 * The report on the shared state serves as the reply to both.
 */
import { createQueue } from '#pravik/common/base/queue.ts';
import { bytesOf, ownBytes } from './bytes.ts';
import { convert } from './conversion.ts';
import { closeDocument, givenFile, noteStages, openFile, renameDocument, requestClose } from './documents.ts';
import { editorApi } from './editor-frame.ts';
import { errorText, loadPart } from './errors.ts';
import { prepareLocalFonts, type UserFont } from './fonts/local-fonts.ts';
import { type Methods, switchOf } from './host.ts';
import { showNote } from './notes.ts';
import { buildPdf, exportPdf, type PdfResult } from './pdf.ts';
import { setPeople } from './people.ts';
import { mediaFile } from './pictures.ts';
import { hostPlugins, tellPlugin } from './plugins.ts';
import { setRecipients } from './recipients.ts';
import { openingModes } from './StageEditor.ts';
import { confirmSave, keepWork, saveDocument } from './saving.ts';
import { deliver, sessionOffer, takeSignal } from './session/index.ts';
import { leaveOtherVersion } from './session/otherVersion.ts';
import { log, open, state, whileOpen } from './state.ts';
import { formValues, setFormValues } from './submitting.ts';
import { setVisibleHeight } from './visibleHeight.ts';
import { takeLinkedFile } from './workbooks/linkedFiles.ts';

/** The state report that a host gets. */
export function describe(): object {
  noteStages();
  const { phase, error, timings, kvt: converter } = state;
  const { doc } = open;
  const local = doc?.local;
  const api = editorApi();
  // Null stands for a count that nobody knows: there is no editor, it has no such function, or it
  // threw. The report has to come in each of these cases, as a host may ask for it while a
  // document is still loading.
  let pages: number | null = null;
  try {
    pages = api?.kwe_getPageCount?.() ?? null;
  } catch {
    // An editor that is still loading cannot count yet.
  }
  // The timings are copied, so that the report stays as it was when the state moves on. Fonts and
  // their embeddability are matched by position: with families A, B, C and embeddable true, false,
  // true, notInPdf holds B alone.
  return {
    phase,
    error,
    timings: { ...timings },
    kvt: converter,
    document: doc && {
      name: doc.name,
      docType: doc.docType,
      media: doc.media.size,
      mathPictures: doc.mathPictures,
    },
    localFonts: local
      ? {
          families: local.families.map(({ name }) => name),
          installed: local.installed ?? [],
          notInPdf: local.families.filter((_, index) => !local.embeddable[index]).map(({ name }) => name),
          skipped: local.skipped,
        }
      : null,
    editor: { api: api !== null, downloadAs: typeof api?.kwe_DownloadAs === 'function', pages },
  };
}

function userFonts(value: unknown): UserFont[] {
  // Only a missing value means no fonts. Null is no list and is refused below.
  if (value === undefined) return [];
  const refuse = (): Error => new Error('fonts needs a list of files with a family and data');
  if (!Array.isArray(value)) throw refuse();
  return value.map((font: { family?: unknown; style?: unknown; data?: unknown } | null) => {
    const data = bytesOf(font?.data);
    if (typeof font?.family !== 'string' || !data) throw refuse();
    // A style that is no text is left out without a word, while a wrong family or missing data
    // refuses the whole list.
    return { family: font.family, data, ...(typeof font.style === 'string' && { style: font.style }) };
  });
}

function mediaFiles(value: unknown): Map<string, Blob> {
  // Takes a Map or a plain object of names and bytes; null or undefined gives an empty Map.
  const entries = value instanceof Map ? [...value] : Object.entries(value ?? {});
  return new Map(
    entries.map(([name, data]): [string, Blob] => {
      const bytes = bytesOf(data);
      if (!bytes) throw new Error(`media needs the bytes of ${name}`);
      return [String(name), mediaFile(String(name), ownBytes(bytes))];
    }),
  );
}

/**
 * Names the whole buffer beneath the bytes, so that it can be moved to the host and not copied.
 * Once it has been moved, the bytes here are empty: nothing may use the result after the reply.
 */
const pdfReply = (result: PdfResult): { result: PdfResult; transfer: ArrayBuffer[] } => ({
  result,
  transfer: [result.bytes.buffer],
});

/**
 * One list serves twice: the type below is made from it, and switchesOf() looks names up in it. A
 * name that is added here is known to both.
 */
const switches = [
  'createNew',
  'keepCopies',
  'canSubmit',
  'linkedFiles',
  'opensDocuments',
  'macros',
  'canShare',
  'canRename',
  'canClose',
  'showsVersions',
  'knowsPeople',
] as const;

type Switches = Partial<Record<(typeof switches)[number], boolean>>;

/** What a host turns on or off for a document. A newer host may name what this version does not know yet. */
function switchesOf(given: Record<string, unknown>): Switches {
  const chosen: Switches = {};
  for (const [name, value] of Object.entries(given)) {
    const known = switches.find((one) => one === name);
    const isOn = known && switchOf(known, value);
    // An unknown name is only reported and the document still opens. Where switchOf() gives
    // undefined, the name stays out of the result, so that saying nothing differs from saying
    // false.
    if (!known) console.warn(`open knows no option "${name}"`);
    else if (isOn !== undefined) chosen[known] = isOn;
  }
  return chosen;
}

/** Takes the bytes of a file out of a host's request, which stays in memory until it is answered. */
function takeFile(request: Record<string, unknown>): ReturnType<typeof givenFile> | null {
  const bytes = bytesOf(request['data']);
  delete request['data'];
  return bytes ? givenFile(ownBytes(bytes)) : null;
}

/** Milliseconds for which a host waits at most for what is on its way into the document. */
const longestComing = 5000;

/** What somebody edits over the document, or has just put into it, belongs to it before that is closed. */
async function finishWork(): Promise<void> {
  const api = editorApi();
  try {
    if (open.nested?.finish()) await api?.kwe_finishNested?.();
    const coming = Promise.all([api?.kwe_finishNested?.(), api?.finishChanges?.()]);
    // The limit covers both calls together. When it passes, the changes are not called off, only
    // no longer waited for, and a failure that comes later is swallowed by the race. A failure
    // before that is logged below and not thrown, so that closing goes on.
    await Promise.race([coming, new Promise((resolve) => setTimeout(resolve, longestComing))]);
  } catch (error) {
    log(`the document closes without the last change: ${errorText(error)}`);
  }
}
/** Documents open and close in the order in which the host asks for that. */
const closingTurn = createQueue();

/** What a host can ask for. */
export const methods: Methods = {
  describe: async () => ({ result: describe() }),
  open: async (request) => {
    // Has to come before the request is taken apart: otherwise "data" would be left among the
    // given options, and switchesOf() would warn of it.
    const sent = takeFile(request);
    const { name, fonts, user, mode, reason, plugins, session, ...given } = request;
    if (typeof name !== 'string' || name === '' || !sent)
      throw new Error('open needs a name, and the bytes of a file as data');
    if (typeof (reason ?? '') !== 'string') throw new Error('reason needs to be a text');
    // Who is told why a document can only be read must not be able to change it.
    const wantedMode = mode === undefined && reason ? 'view' : mode;
    const offers = {
      ...switchesOf(given),
      mode: openingModes.find((one) => one === wantedMode),
      plugins: hostPlugins(plugins),
      reason: typeof reason === 'string' ? reason : undefined,
      session: sessionOffer(session),
    };
    if (typeof (user ?? '') !== 'string') throw new Error('user needs to be a name');
    if (wantedMode !== undefined && !offers.mode) throw new Error(`open knows no mode "${String(mode)}"`);
    const own = typeof user === 'string' && { user };
    const file = { name, ...sent, fonts: userFonts(fonts), offers, ...own, request };
    // The checks of name, reason, mode, user and fonts stand above, so that a request which they
    // refuse leaves the open document as it is.
    await closingTurn(finishWork);
    void leaveOtherVersion();
    void keepWork();
    // Whoever asked for the document has the keys in it, unless he goes on elsewhere while it opens.
    if (!matchMedia('(pointer: coarse)').matches) window.focus();
    await openFile(file);
    // Here "open" is the imported state and not this method, since the key of an object makes no
    // variable. Losses are an empty list when there are none to tell of.
    return { result: { ...describe(), losses: open.doc?.losses ?? [] } };
  },
  close: async () => {
    await closingTurn(finishWork);
    // Keeping begins while the document is still open, and is awaited only after it has closed and
    // the report is made.
    const kept = Promise.all([keepWork(), leaveOtherVersion()]);
    closeDocument();
    const result = describe();
    // The host may take the frame away next.
    await kept;
    return { result };
  },
  // What lies over the document closes first.
  requestClose: async () => ({ result: { closed: !open.nested?.finish() && (await requestClose()) } }),
  rename: async ({ name, error }) => {
    if (typeof name !== 'string' || name === '') throw new Error('rename needs a name');
    renameDocument(name);
    // The name is set first, then the note tells why. A later error takes the place of an earlier
    // note, as both are called "rename".
    if (typeof error === 'string' && error) showNote('rename', error);
    return { result: null };
  },
  save: async () => ({ result: await saveDocument() }),
  confirmSave: async (params) => {
    confirmSave(params);
    return { result: null };
  },
  runScript: async ({ script }) => {
    const api = open.doc && state.phase === 'ready' ? editorApi() : null;
    if (typeof script !== 'string') throw new Error('runScript needs a script');
    if (!api?.runScript) throw new Error('no document that scripts can work on is open');
    const { value, error, line, output } = await whileOpen(api.runScript(script));
    if (error !== undefined) throw new Error(line ? `${error} (line ${line})` : error);
    return { result: { value, output } };
  },
  plugin: async ({ message }) => {
    await whileOpen(tellPlugin(message));
    return { result: null };
  },
  formValues: async () => ({ result: formValues() }),
  setFormValues: async ({ values }) => ({ result: await whileOpen(setFormValues(values)) }),
  setRecipients: async ({ rows }) => ({ result: { recipients: setRecipients(rows) } }),
  setVisibleHeight: async ({ height }) => {
    setVisibleHeight(height);
    return { result: null };
  },
  linkedFile: async ({ request, name, data, error }) => {
    takeLinkedFile(request, name, bytesOf(data), error);
    return { result: null };
  },
  deliver: async ({ entries }) => {
    deliver(entries);
    return { result: null };
  },
  signal: async ({ member, bytes }) => {
    takeSignal(member, bytes);
    return { result: null };
  },
  setPeople: async ({ people }) => {
    setPeople(people);
    return { result: null };
  },
  setVersions: async ({ versions }) => {
    (await loadPart(() => import('./versions.ts'))).setVersions(versions);
    return { result: null };
  },
  setVersion: async (answer) => {
    await (await loadPart(() => import('./versions.ts'))).setVersion(answer);
    return { result: null };
  },
  exportPdf: async () => pdfReply(await exportPdf()),
  /** Makes a PDF of pages that somebody else recorded: their print stream, with its media and fonts. */
  buildPdf: async ({ stream, media, fonts }) => {
    const bytes = bytesOf(stream);
    if (!bytes) throw new Error('buildPdf needs a print stream');
    const local = prepareLocalFonts(userFonts(fonts), {});
    // No document stands behind a recorded stream, so its binary is empty and it counts no math
    // pictures. The host's fonts come in through "local".
    const source = { editorBin: new Uint8Array(), media: mediaFiles(media), mathPictures: 0, local };
    return pdfReply(await buildPdf({ bytes: ownBytes(bytes), fonts: null }, source));
  },
  convert: (params) => convert(params, (result) => ({ result, transfer: [result.bytes.buffer] })),
};
