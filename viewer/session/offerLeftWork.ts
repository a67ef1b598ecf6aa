import { ExitCode } from '#converter/module.ts';
import { convertSafely, editorBinaries, picturesOf } from '../conversion.ts';
import { fileTurn } from '../converter.ts';
import { giveToPerson } from '../delivery.ts';
import { editorApi, editorWindow } from '../editor-frame.ts';
import { isCancelled } from '../errors.ts';
import { closeNote, giveKeysTo, showNote } from '../notes.ts';
import { savedFile } from '../saving.ts';
import { type OpenDocument, open } from '../state.ts';
import { readWork } from '../unsavedWork.ts';
import type { LeftWork } from './leftWork.ts';
import type { Seal } from './Seal.ts';

/** Letters by which a person knows his own words. */
const mostShown = 80;

const shorten = (words: string): string =>
  words.length > mostShown ? `${words.slice(0, mostShown).trimEnd()}…` : words.trim();
/** What he has said to others beside the document, which is no text for it. */
const saidIn = ({ entries }: LeftWork): string[] =>
  entries.flatMap(({ entry }) => (entry.kind === 'message' ? entry.text : []));

/** Gives the person a file of the document as he had it. */
async function giveCopy(doc: OpenDocument, id: string, seal: Seal | null): Promise<void> {
  const work = await readWork(id, seal);
  if (!work) throw new Error('the document is on this device no more');
  const { exitCode, output } = await fileTurn((converter) =>
    convertSafely(converter, {
      name: `input.${editorBinaries[doc.docType]}`,
      data: work.binary,
      files: picturesOf({ media: work.pictures }),
      to: `output.${doc.savedAs}`,
      restore: { hasAliases: true },
      password: doc.password,
    }),
  );
  if (exitCode !== ExitCode.success || !output) throw new Error(`kvt exit=${exitCode}`);
  await giveToPerson(output, savedFile(doc).name);
}

/**
 * Others have not got what the person did while he had no connection, and never will. He can have its words written where he is,
 * and all of it as a file of its own. It stays on the device until he has decided.
 */
export async function offerLeftWork(
  work: LeftWork,
  seal: Seal | null,
  mayWrite: boolean,
  forgetWork: () => void,
): Promise<void> {
  const {
    doc,
    work: { signal },
  } = open;
  const { copy, words = '' } = work;
  const hasCopy = copy !== undefined && (await readWork(copy, seal)) !== null;
  if (!doc || signal.aborted) return;
  const shown = [shorten(words), ...saidIn(work)].filter(Boolean).join(' ');
  const text = shown
    ? `Others did not get what you wrote last here: “${shown}”`
    : 'Others did not get what you did last here.';
  const note = `left ${work.member}`;
  const end = (): void => {
    closeNote(note);
    forgetWork();
  };
  const write = {
    action: 'Write my words here',
    async run() {
      editorApi()?.kwe_writeAgain?.(words);
      giveKeysTo(editorWindow());
      goOn(write);
    },
  };
  const save = {
    action: 'Download a copy',
    async run() {
      try {
        await giveCopy(doc, copy!, seal);
      } catch (error) {
        if (isCancelled(error)) return;
        showNote('no-copy', 'No copy could be made of the document.');
        throw error;
      }
      goOn(save);
    },
  };
  let left = [...(mayWrite && words ? [write] : []), ...(hasCopy ? [save] : [])];
  const show = (): void => {
    const [first, other] = left;
    showNote(note, text, { ...first, other, closing: first ? 'Discard' : 'Close', onClose: end });
  };
  const goOn = (done: object): void => {
    left = left.filter((one) => one !== done);
    if (left.length) show();
    else end();
  };
  show();
}
