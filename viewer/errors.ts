/** The text of a failure: its message when it has one, else the failure itself as text. */
export function errorText(error: unknown): string {
  const message = typeof error === 'object' && error !== null && 'message' in error ? error.message : undefined;
  return typeof message === 'string' && message !== '' ? message : String(error);
}

/** What a person's own "no" is told as: there is nothing to say about it. */
export const cancelled = (): Error => new Error('');
export const isCancelled = (error: unknown): boolean => error instanceof Error && error.message === '';

export const notLoadedText = 'The editor could not be loaded.';
const offlineText = 'You are offline, and the editor is not on this device yet. Please try again with a connection.';

/** What a person is told where a part of the pages does not come. */
export const notLoaded = (cause?: unknown): Error =>
  new Error(navigator.onLine ? notLoadedText : offlineText, { cause });

/** Whether a part of the pages did not come. Errors of the converter have nothing but their text. */
export const isNotLoaded = (error: unknown): boolean =>
  [notLoadedText, offlineText, converterNotLoadedText].includes(errorText(error));

export const converterNotLoadedText = 'The converter could not be loaded.';

/** Loads a part of the viewer that not everybody needs. */
export const loadPart = <Part>(load: () => Promise<Part>): Promise<Part> =>
  load().catch((error: unknown) => {
    throw notLoaded(error);
  });

/** The files of the open document can't be read any more, and nobody has their bytes. */
export class FilesLost extends Error {
  constructor() {
    super(
      'This device has closed the pictures of this document while you were away. Please open it again: what you have changed is kept on this device and will be offered to you.',
    );
  }
}

export const noPdfOffline =
  'You are offline, and what makes a PDF is not on this device yet. Please try again with a connection.';

/** The fonts of a PDF did not come. */
export class FontsNotLoaded extends Error {
  constructor(cause: unknown) {
    super(noPdfOffline, { cause });
  }
}
