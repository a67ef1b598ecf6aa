import { errorText } from './errors.ts';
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

/** What a person's own "no" is told as: there is nothing to say about it. */
export const cancelled = (): Error => new Error('');
export const isCancelled = (error: unknown): boolean => error instanceof Error && error.message === '';

/** Gives a file to the person: on touch screens to the app of their choice, else as a download. */
export async function giveToPerson(bytes: Uint8Array<ArrayBuffer>, name: string): Promise<void> {
  const file = new File([bytes], name, { type: types[name.slice(name.lastIndexOf('.') + 1)] ?? '' });
  const data = { files: [file] };
  if (!matchMedia('(pointer: coarse)').matches || !navigator.canShare?.(data)) {
    download(file);
    return;
  }
  try {
    await navigator.share(data);
  } catch (error) {
    if (error instanceof DOMException && error.name === 'AbortError') throw cancelled();
    // Some browsers forget the tap while the file is made.
    log(`not shared: ${errorText(error)}`);
    download(file);
  }
}
