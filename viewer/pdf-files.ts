// PDF files open without a conversion: the editor gets them as they are, and says what was changed.
import { type PdfLibrary, PdfWorker } from '#pravik/pdf/library/PdfWorker.ts';
import { findWord, wordOf } from '#pravik/pdf/library/readBytes.ts';
import type { UnlockedPdf } from '#pravik/pdf/library/types.ts';
import { bytesOf, holdBytes, ownBytes, readFile } from './bytes.ts';
import { editorApi } from './editor-frame.ts';
import { cancelled } from './errors.ts';
import { askPassword } from './passwords/passwordDialog.ts';
import { buildPdf } from './pdf.ts';
import { readPdfSignatures } from './signing/pdfSignatures.ts';
import type { OpenDocument } from './state.ts';
import { fileKey } from './unsavedWork.ts';

/** Runs with the library, which holds a lot of memory while it does. */
async function withLibrary<Result>(run: (library: PdfLibrary) => Promise<Result>): Promise<Result> {
  const library = new PdfWorker();
  try {
    return await run(library);
  } finally {
    library.end();
  }
}

const lock = wordOf('/Encrypt');
const end = wordOf('startxref');
const object = wordOf(' obj');
const signature = wordOf('/ByteRange');
const has = (bytes: Uint8Array, word: Uint8Array): boolean => findWord(word, bytes) >= 0;

/** Whether a file breaks off before it says where its last objects are. */
function isBrokenOff(bytes: Uint8Array): boolean {
  let at = bytes.lastIndexOf(end[0]!);
  while (at > 0 && findWord(end, bytes.subarray(at, at + end.length)) < 0) at = bytes.lastIndexOf(end[0]!, at - 1);
  return at <= 0 || has(bytes.subarray(at), object);
}

interface Unlocked {
  readonly bytes: Uint8Array;
  readonly password: string | undefined;
  readonly rights: number | null;
}

/** The passwords of an encrypted file: that with which everybody opens it, and that of its owner. */
export interface OwnersPasswords {
  readonly password: string | undefined;
  readonly owner: string;
}

/** Opens an encrypted file: many need no password, since they only forbid something. One may have been `typed` before. */
function unlock(
  name: string,
  file: Uint8Array,
  signal: AbortSignal,
  known?: OwnersPasswords,
  typed?: string,
): Promise<Unlocked> {
  return withLibrary(async (library) => {
    if (known) return { ...(await library.ask('unlock', [file, known.owner]))!, password: known.password };
    const open = await library.ask('unlock', [file, '']);
    if (open) return { ...open, password: undefined };
    const again = typed === undefined ? null : await library.ask('unlock', [file, typed]);
    if (again) return { ...again, password: typed };
    signal.throwIfAborted();
    const found: UnlockedPdf[] = [];
    const password = await askPassword({
      title: name,
      text: 'This file opens with its password.',
      action: 'Open',
      signal,
      async check(typed) {
        const unlocked = await library.ask('unlock', [file, typed]);
        if (unlocked) found.push(unlocked);
        return unlocked ? null : 'The password is wrong.';
      },
    });
    const [unlocked] = found;
    if (password === null || !unlocked) throw cancelled();
    return { ...unlocked, password };
  });
}

/** The rights to change a file, and to fill in its fields. */
const changing = 1 << 3;
const filling = (1 << 5) | (1 << 8);

/** What people can do with a file whose owner forbids something. */
const allowedMode = (rights: number | null): OpenDocument['onlyFor'] =>
  rights === null || rights & changing ? undefined : rights & filling ? 'fill' : 'view';

/** Whether this is the owner's password, who lets others do little. */
export const isOwnersPassword = (file: Uint8Array, typed: string): Promise<boolean> =>
  withLibrary(async (library) => (await library.ask('unlock', [file, typed]))?.rights === null);

/** The opened file with its changes. What the editor has to say is taken at once: it may be gone by the next step. */
async function makeFile(
  doc: OpenDocument,
  file: Uint8Array,
  rights: number | null,
  opening: string | null,
  isTypingLeft: boolean,
): Promise<Uint8Array<ArrayBuffer>> {
  const api = editorApi();
  const changes = bytesOf(api?.kwe_getEditorBinary?.(isTypingLeft));
  const parts = api?.kwe_getPdfParts?.();
  if (!changes || !parts) throw new Error('the changed document cannot be read from the editor');
  const { password } = doc;
  const stream = changes.slice();
  const sources = parts.sources.map((source) => ownBytes(bytesOf(source)!));
  const drawn = parts.drawings && { bytes: bytesOf(parts.drawings.data)!.slice(), fonts: parts.drawings.fonts };
  const drawings = drawn && (await buildPdf(drawn, doc)).bytes;
  const { keepsSigned = false } = doc;
  // Until somebody gives it another password, it opens with those that it had.
  const locked = opening === null ? null : { file: await readFile(doc.content), password: opening };
  return withLibrary(async (library) => {
    const parts = { drawings, sources, password, rights, locked, keepsSigned };
    const made = await library.ask('change', [file, stream, parts]);
    if (doc.signatures.length > 0) doc.madeSignatures = await readPdfSignatures(library, made, password);
    return made;
  });
}

export async function readPdf(
  name: string,
  file: Uint8Array,
  signal: AbortSignal,
  known?: OwnersPasswords,
  typed?: string,
): Promise<OpenDocument> {
  // A file says that it is encrypted near one of its ends.
  const isLocked = has(file, lock);
  const rebuilt =
    !isLocked && isBrokenOff(file) ? await withLibrary((library) => library.ask('rebuild', [file])) : null;
  const { bytes, password, rights } = isLocked
    ? await unlock(name, file, signal, known, typed)
    : { bytes: rebuilt ?? file, password: undefined, rights: null };
  const signatures = has(file, signature)
    ? await withLibrary((library) => readPdfSignatures(library, rebuilt ?? file, password))
    : [];
  /** Any of its passwords tells how it was encrypted. */
  const opening = known?.owner ?? password ?? '';
  const own = ownBytes(file);
  const content = holdBytes(new Blob([own]), own);
  const doc: OpenDocument = {
    name,
    ext: 'pdf',
    file: fileKey(file),
    docType: 'word',
    savedAs: 'pdf',
    content,
    hasAliases: false,
    losses: rebuilt ? ['the end of the file is missing or damaged'] : [],
    ...(rebuilt && { original: content }),
    signatures,
    keepsSigned: !rebuilt && signatures.some(({ state }) => state !== 'invalid'),
    password,
    keptPassword: password,
    editorBin: new Uint8Array(),
    binUrl: URL.createObjectURL(bytes === file ? content : new Blob([ownBytes(bytes)])),
    media: new Map(),
    mediaUrls: new Map(),
    mathPictures: 0,
    onlyFor: allowedMode(rights),
    hasOwner: rights !== null,
    makeFile: (isTypingLeft = false) =>
      makeFile(doc, bytes, rights, isLocked && doc.password === password ? opening : null, isTypingLeft),
  };
  return doc;
}
