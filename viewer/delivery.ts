import { cancelled, errorText } from './errors.ts';
import { closeNote, showNote } from './notes.ts';
import { log } from './state.ts';

const types: Readonly<Record<string, string>> = {
  pdf: 'application/pdf',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  docm: 'application/vnd.ms-word.document.macroEnabled.12',
  xlsm: 'application/vnd.ms-excel.sheet.macroEnabled.12',
  pptm: 'application/vnd.ms-powerpoint.presentation.macroEnabled.12',
};

let offers = 0;
/** How to take back the files that wait for a tap, by the documents that they were made of. */
const waiting = new WeakMap<object, () => void>();

/** Takes back a file that waits for a tap: its document may have changed. False where none does. */
export function takeBackOffer(source: object): boolean {
  const refuse = waiting.get(source);
  refuse?.();
  return refuse !== undefined;
}

function download(file: File): void {
  const url = URL.createObjectURL(file);
  const link = document.createElement('a');
  link.href = url;
  link.download = file.name;
  document.body.append(link);
  link.click();
  link.remove();
  // The browser reads the bytes after this task.
  setTimeout(() => URL.revokeObjectURL(url), 60_000);
}

/** Answers whether the file was given away; the browser may want a tap for that. */
async function share(data: ShareData): Promise<boolean> {
  try {
    await navigator.share(data);
    return true;
  } catch (error) {
    if (error instanceof DOMException && error.name === 'AbortError') throw cancelled();
    log(`not shared: ${errorText(error)}`);
    return false;
  }
}

/**
 * Gives a file to the person: on touch screens to the app of their choice, else as a download.
 * @param source what the file was made of, where a newer file of it takes its place
 */
export async function giveToPerson(
  bytes: Uint8Array<ArrayBuffer> | Blob,
  name: string,
  source?: object,
): Promise<void> {
  const file = new File([bytes], name, { type: types[name.slice(name.lastIndexOf('.') + 1)] ?? '' });
  const data = { files: [file] };
  if (!matchMedia('(pointer: coarse)').matches || !navigator.canShare?.(data)) {
    download(file);
    return;
  }
  if (await share(data)) return;
  // Browsers forget a tap after a few seconds, and the file may have taken longer. Not every app has downloads.
  const note = `share ${++offers}`;
  try {
    await new Promise<void>((resolve, reject) => {
      const refuse = (): void => reject(cancelled());
      if (source) waiting.set(source, refuse);
      showNote(note, `${name} is ready.`, {
        action: 'Share',
        outlivesDocument: true,
        async run() {
          if (!(await share(data))) download(file);
          resolve();
        },
        onClose: refuse,
      });
    });
  } finally {
    closeNote(note);
    if (source) waiting.delete(source);
  }
}
