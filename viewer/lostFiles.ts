import { heldBytes, holdBytes, readFile } from './bytes.ts';
import { editorApi } from './editor-frame.ts';
import { errorText, FilesLost } from './errors.ts';
import { closeNote, showNote } from './notes.ts';
import { pictureUrl } from './pictures.ts';
import { log, type OpenDocument, open } from './state.ts';
import { isKeepable, storedPictures, storePictures } from './unsavedWork.ts';

// Phones end the process that holds the files of pages, mostly while an app is out of sight. The page itself goes on, but
// can read none of its files any more, and their addresses lead nowhere.

/**
 * So many bytes of a document stay in the page. Photos count twice, as part of its file and by themselves, so that these are
 * files of 32 MB: more than mails carry. Phones have no room for much more beside an editor.
 */
const mostHeld = 64 * 2 ** 20;

/** A photo that is shown as it is stored shares all but one byte with it, and is soon made anew. */
const isPhotoOf = (standIn: Blob, picture: Blob | undefined): boolean =>
  standIn.size === picture?.size && standIn.type === picture.type;

function filesOf({ content, original, media, mediaUrls, standIns }: OpenDocument): Set<Blob> {
  const shown = [...media].flatMap(([name, picture]) => {
    const standIn = standIns?.get(mediaUrls.get(name) ?? '');
    return standIn && !isPhotoOf(standIn, picture) ? standIn : [];
  });
  return new Set([content, ...(original ? [original] : []), ...media.values(), ...shown]);
}

/** Has the bytes of a file stay in the page. */
export async function holdFile(file: Blob): Promise<void> {
  if (heldBytes(file)) return;
  try {
    holdBytes(file, await readFile(file));
  } catch (error) {
    log(`a file of the document is not held: ${errorText(error)}`);
  }
}

/** Has the files of a document outlive what holds them: in the page, or on the device where they are too large for that. */
export async function holdFiles(doc: OpenDocument, opened: Blob): Promise<void> {
  const files = filesOf(doc).add(opened);
  const size = Array.from(files).reduce((sum, file) => sum + file.size, 0);
  if (size > mostHeld && isKeepable(doc) && (await storePictures(doc))) return;
  for (const file of files) await holdFile(file);
}

const isLost = (file: Blob): Promise<boolean> =>
  readFile(file.slice(0, 1)).then(
    () => false,
    () => true,
  );

/** The file, or where it can't be read any more, another one of the same bytes; nothing where nobody has them. */
async function living(file: Blob): Promise<Blob | undefined> {
  if (!(await isLost(file))) return file;
  const bytes = heldBytes(file);
  return bytes && holdBytes(new Blob([bytes], { type: file.type }), bytes);
}

/** Gives the pictures new addresses, and has the editor use them. */
async function renewAddresses(doc: OpenDocument): Promise<void> {
  const former = doc.mediaUrls;
  const standIns = new Map<string, Blob>();
  const urls = new Map<string, string>();
  for (const [name, picture] of doc.media) {
    const standIn = doc.standIns?.get(former.get(name) ?? '');
    const shown = standIn && (await living(standIn));
    const url = shown ? URL.createObjectURL(shown) : await pictureUrl(picture);
    if (shown) standIns.set(url, shown);
    urls.set(name, url);
  }
  Object.assign(doc, { mediaUrls: urls, standIns });
  for (const url of former.values()) URL.revokeObjectURL(url);
  if (open.doc === doc) editorApi()?.kwe_renewPictures?.();
}

/** Whether a phone has taken one of these files. To ask for each by itself takes a page half a millisecond. */
export async function isAnyLost(files: Iterable<Blob>): Promise<boolean> {
  const all = [...files];
  const filled = all.filter(({ size }) => size > 0);
  // Browsers fail to read what is lost, or leave it out.
  const isOneLost = await readFile(new Blob(filled.map((file) => file.slice(0, 1)))).then(
    ({ length }) => length !== filled.length,
    () => true,
  );
  if (isOneLost) return true;
  // Some say of a lost file that it is empty.
  for (const file of all) if (file.size === 0 && (await isLost(file))) return true;
  return false;
}

async function renew(doc: OpenDocument): Promise<void> {
  if (!(await isAnyLost([doc.content, ...(doc.original ? [doc.original] : []), ...doc.media.values()]))) {
    doc.lacksFiles = false;
    return;
  }
  const content = await living(doc.content);
  if (content) doc.content = content;
  // The editor has all that the file says.
  else doc.isOutdated = true;
  if (doc.original) doc.original = (await living(doc.original)) ?? doc.original;
  let stored: ReadonlyMap<string, Blob> | undefined;
  let isAnyNew = false;
  let isAnyGone = false;
  for (const [name, picture] of doc.media) {
    let found = await living(picture);
    if (!found) {
      stored ??= await storedPictures(doc);
      found = stored.get(name);
    }
    if (found) doc.media.set(name, found);
    else isAnyGone = true;
    isAnyNew ||= found !== undefined && found !== picture;
  }
  doc.lacksFiles = isAnyGone;
  if (isAnyNew && !isAnyGone) await renewAddresses(doc);
}

let renewing: Promise<void> | null = null;

/** Has the files of the open document readable again; fails, with what the person can do, where that cannot be. */
export async function renewFiles(): Promise<void> {
  const { doc } = open;
  if (!doc) return;
  // They may be taken once more meanwhile.
  renewing ??= renew(doc)
    .catch(() => renew(doc))
    .catch((error: unknown) => {
      log(`the files of the document cannot be read: ${errorText(error)}`);
      doc.lacksFiles = true;
    })
    .finally(() => {
      renewing = null;
    });
  await renewing;
  if (doc.lacksFiles) throw new FilesLost();
  closeNote(lostNote);
}

const lostNote = 'lost-files';

/** Looks after the files of the document whenever somebody sees it again. */
export function renewFilesWhenSeen(): void {
  document.addEventListener('visibilitychange', () => {
    if (!document.hidden) renewFiles().catch((error: unknown) => showNote(lostNote, errorText(error)));
  });
}
