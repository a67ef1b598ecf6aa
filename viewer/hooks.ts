import { persist } from '#pravik/common/base/connection.ts';
import type { ChartData, EditedChartData } from '#pravik/common/charts/commands/chartData.ts';
import { readAtOnce } from '#pravik/common/images/readAtOnce.ts';
import type { Dictionaries } from '#pravik/common/language/Dictionaries.ts';
import type { EditedWorkbook } from '#pravik/common/shapes/objects/embeddedWorkbook.ts';
import { ownBytes } from './bytes.ts';
import { convert } from './conversion.ts';
import { clearKeptCopy, findCopy, keepCopy } from './copies.ts';
import { giveToPerson } from './delivery.ts';
import { isPhone } from './device.ts';
import { dictionaries } from './dictionaries.ts';
import { editorApi, editorWindow } from './editor-frame.ts';
import { errorText, isCancelled, loadPart } from './errors.ts';
import { type FontListPage, installLocalFonts } from './fonts/install-local-fonts.ts';
import { loadPackFont } from './fonts/packFonts.ts';
import { emit } from './host.ts';
import type { FileSignature } from './kvt/signatures.ts';
import { holdFile } from './lostFiles.ts';
import { closeNote, showNote } from './notes.ts';
import { hideNotice } from './notice.ts';
import { readTextDocument, readWorkbook } from './otherDocuments.ts';
import { inOwnWords } from './ownWords.ts';
import { changePassword, hasNewPassword, hasPassword } from './passwords/passwords.ts';
import { printFile, printPages, printPdf, rehearsePdf } from './pdf.ts';
import { mediaFile } from './pictures.ts';
import { isInHurry, untilQuiet } from './quiet.ts';
import { makeCopy, type SavedFile, saveDocument } from './saving.ts';
import { onPasswordChanged, ownMember, tellSession } from './session/index.ts';
import { takeTypedOn } from './session/typedOn.ts';
import { canSign, certificateInUse, chooseCertificate, signDocument } from './signing/certificates.ts';
import { signaturesOfFile } from './signing/signatures.ts';
import { log, open, state } from './state.ts';
import { followPassword } from './unsavedWork.ts';

/** What the editor frame finds on `APP` of its parent window. */
export interface ViewerHooks {
  printPdf: typeof printPdf;
  printPages: typeof printPages;
  rehearsePdf?: typeof rehearsePdf;
  printFile: typeof printFile;
  localFonts(frame: FontListPage): void;
  getDocument(url: string): Uint8Array | undefined;
  getFontFile(url: string): Uint8Array | undefined;
  loadPackFont: typeof loadPackFont;
  uncover(): void;
  tellOpened(editor: object): void;
  isInHurry: typeof isInHurry;
  untilQuiet: typeof untilQuiet;
  readonly dictionaries?: Dictionaries;
  getImageURL(source: string, callback: (url: string) => void): void;
  addPicture(name: string, file: Blob): void;
  getMediaFile: typeof getMediaFile;
  offerLinkedPictures(load: () => Promise<boolean>): void;
  awaitFonts: typeof awaitFonts;
  saveDocument(isCopy?: boolean): Promise<SavedFile>;
  makeCopy: typeof makeCopy;
  giveFile(name: string, bytes: Uint8Array): Promise<void>;
  giveDocument(name: string, binary: Uint8Array): Promise<void>;
  readTextDocument: typeof readTextDocument;
  readWorkbook: typeof readWorkbook;
  editChartData: typeof editChartData;
  editEmbeddedWorkbook: typeof editEmbeddedWorkbook;
  hasPassword(): boolean;
  isFileNewer(): boolean;
  changePassword(isRemoved: boolean): Promise<boolean>;
  signaturesOfFile(): readonly FileSignature[];
  canSign: typeof canSign;
  certificateInUse: typeof certificateInUse;
  chooseCertificate: typeof chooseCertificate;
  signDocument: typeof signDocument;
  tellOthers(frame: object, message: unknown): boolean;
  takeTypedOn: typeof takeTypedOn;
  keepCopy: typeof keepCopy;
  findCopy: typeof findCopy;
  urlArgs: string;
}

declare global {
  interface Window {
    APP: ViewerHooks;
  }
}

/** Adds the user's fonts to the font list of the document's editor. Others ask, too: those that wait for the next one. */
function localFonts(frame: FontListPage): void {
  const local = open.doc?.local;
  // The page asks when it loads its list, and once more when its document is known.
  if (!local || local.families.length === 0 || frame.g_fonts_selection_bin === local.list) return;
  if ((frame as object) !== editorWindow()) return;
  try {
    // A frame that loads again asks again.
    for (const url of local.files?.keys() ?? []) URL.revokeObjectURL(url);
    Object.assign(local, installLocalFonts(frame, local));
    log(`fonts of this computer in the editor: ${local.installed?.join(', ') || 'none (all in the pack)'}`);
  } catch (error) {
    log(`local fonts not installed in the editor: ${errorText(error)}`);
  }
}

/** The address of a picture of the open document; the empty text for any other picture. */
function getImageURL(source: string, callback: (url: string) => void): void {
  const name = /(?:^|\/)media\/([^?#]+)$/.exec(source)?.[1];
  callback((name && open.doc?.mediaUrls.get(name)) || '');
}

/** Takes a picture that came into the document in the editor: it is saved and printed with the others. */
function addPicture(name: string, file: Blob): void {
  // That of the editor's page would end with it.
  const picture = mediaFile(name, file);
  open.doc?.media.set(name, picture);
  // Nobody else has it yet.
  void holdFile(picture);
}

/** Who copies must have all at once. */
function getMediaFile(name: string, most: number): Uint8Array | undefined {
  const file = open.doc?.media.get(name);
  if (!file || file.size > most) return undefined;
  const url = URL.createObjectURL(file);
  try {
    return readAtOnce(url)?.bytes;
  } finally {
    URL.revokeObjectURL(url);
  }
}

const missingLettersText =
  'Some letters of this document are missing: their font is not on this device yet. They come as soon as the connection allows.';

/** Asks whether pictures may come from other servers, which learn from it that somebody reads the document. */
function offerLinkedPictures(load: () => Promise<boolean>): void {
  const show = (text: string): void =>
    showNote(note, text, {
      action: 'Load pictures',
      async run() {
        if (await load()) closeNote(note);
        else show('Some linked pictures could not be loaded.');
      },
    });
  const note = 'linked-pictures';
  show('This document links to pictures on other servers. Loading them tells these servers that you read it.');
}

/** The opening that waits for fonts. */
let awaitsFonts: AbortSignal | null = null;

/** Has fonts come as soon as they can be had, and says so where letters are missing until then. */
async function awaitFonts(areLettersMissing: boolean, load: () => Promise<boolean>): Promise<void> {
  const { signal } = open.work;
  const note = 'fonts';
  if (areLettersMissing) showNote(note, missingLettersText);
  if (signal === awaitsFonts) return;
  awaitsFonts = signal;
  await persist(load, signal);
  if (signal !== awaitsFonts) return;
  awaitsFonts = null;
  closeNote(note);
}

/** Gives the person a file that the document holds. */
async function giveFile(name: string, bytes: Uint8Array): Promise<void> {
  try {
    await giveToPerson(ownBytes(bytes), name);
  } catch (error) {
    if (!isCancelled(error)) throw error;
  }
}

/** Gives a text document that was made of the open one to the host, if it keeps copies, or else to the person. */
async function giveDocument(name: string, data: Uint8Array): Promise<void> {
  const request = { name: 'merged.docy', data, to: 'output.docx', hasPictures: true };
  const isKept = open.doc?.hasKeeper === true;
  const give = ({ bytes }: { bytes: Uint8Array<ArrayBuffer> }): void | Promise<void> =>
    isKept ? emit('copy', { name, bytes }, [bytes.buffer]) : giveToPerson(bytes, name);
  try {
    await convert(request, give, 'The file is being made…');
  } catch (error) {
    if (!isCancelled(error)) throw error;
  }
}

/** Loads what a workbook within the document is edited with; null, and the person is told, where it does not come. */
async function loadNested<Part>(load: () => Promise<Part>): Promise<Part | null> {
  try {
    return await loadPart(load);
  } catch (error) {
    showNote('nested', errorText(error));
    return null;
  }
}

/** Edits such a workbook. What is typed from now on, be it still loading, is not meant for the document around it. */
async function editNested<Part, Edited>(
  load: () => Promise<Part>,
  edit: (part: Part) => Promise<Edited | null>,
): Promise<Edited | null> {
  const { editor } = open;
  const frame = editor?.editor.frame;
  if (!frame || frame.inert) return null;
  editor.hold(true);
  try {
    const part = await loadNested(load);
    return part && (await edit(part));
  } finally {
    editor.hold(false);
    // The keys go back to the document. A phone's keyboard is not to come up for that: a drawing is selected there.
    frame.focus();
    editorApi()?.kwe_enableKeyEvents?.(true, !matchMedia('(pointer: coarse)').matches);
  }
}
const editChartData = (data: ChartData, dataNow: () => ChartData | null): Promise<EditedChartData | null> =>
  editNested(
    () => import('./workbooks/chartData.ts'),
    (part) => part.editChartData(data, dataNow),
  );
const editEmbeddedWorkbook = (
  workbook: Uint8Array,
  workbookNow: () => Promise<Uint8Array | null>,
): Promise<EditedWorkbook | null> =>
  editNested(
    () => import('./workbooks/embeddedWorkbook.ts'),
    (part) => part.editEmbeddedWorkbook(workbook, workbookNow),
  );

export function installHooks(): void {
  // Every build has addresses of its own, so that the editor's modules need nothing appended to theirs.
  window.APP = {
    printPdf,
    printPages,
    ...(!isPhone && { rehearsePdf }),
    printFile,
    localFonts,
    getDocument: (url) => (open.doc?.binUrl === url && open.doc.editorBin.length ? open.doc.editorBin : undefined),
    getFontFile: (url) => open.doc?.local?.files?.get(url),
    loadPackFont,
    uncover: () => {
      // Others open documents unseen, too.
      if (state.phase === 'loading') hideNotice();
    },
    tellOpened: (editor) => {
      // In a session, what the editor has sent by then comes first.
      if (editor === editorWindow() && !ownMember().member) open.editor?.onOpened();
    },
    isInHurry,
    untilQuiet,
    ...(dictionaries && { dictionaries }),
    getImageURL,
    addPicture,
    getMediaFile,
    offerLinkedPictures,
    awaitFonts,
    // While somebody edits a workbook within the document, that is what they save.
    saveDocument: async (isCopy = false) =>
      open.nested?.finish() ??
      open.opening
        .then(() => saveDocument(isCopy))
        .catch((error: unknown) => {
          throw isCancelled(error) ? error : new Error(inOwnWords(errorText(error)), { cause: error });
        }),
    makeCopy,
    giveFile,
    giveDocument,
    readTextDocument,
    readWorkbook,
    editChartData,
    editEmbeddedWorkbook,
    hasPassword,
    isFileNewer: () => hasNewPassword() || open.doc?.isUnsaved === true,
    changePassword: async (isRemoved) => {
      const isOther = await changePassword(isRemoved);
      if (isOther) {
        clearKeptCopy();
        onPasswordChanged();
        if (ownMember().member === undefined) void followPassword();
      }
      return isOther;
    },
    signaturesOfFile,
    canSign,
    certificateInUse,
    chooseCertificate,
    signDocument,
    tellOthers: (frame, message) => frame === editorWindow() && tellSession(message),
    takeTypedOn,
    keepCopy,
    findCopy,
    urlArgs: '',
  };
}
