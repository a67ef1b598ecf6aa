/** The text of a failure: its message when it has one, else the failure itself as text. */
export function errorText(error: unknown): string {
  const message = typeof error === 'object' && error !== null && 'message' in error ? error.message : undefined;
  return typeof message === 'string' && message !== '' ? message : String(error);
}

/** What a person's own "no" is told as: there is nothing to say about it. */
export const cancelled = (): Error => new Error('');
export const isCancelled = (error: unknown): boolean => error instanceof Error && error.message === '';

/** What a person is told where a part of the pages does not come. */
export const notLoaded = (cause?: unknown): Error =>
  new Error(
    navigator.onLine
      ? 'The editor could not be loaded.'
      : 'You are offline, and the editor is not on this device yet. Please try again with a connection.',
    { cause },
  );

/** Loads a part of the viewer that not everybody needs. */
export const loadPart = <Part>(load: () => Promise<Part>): Promise<Part> =>
  load().catch((error: unknown) => {
    throw notLoaded(error);
  });

export const noPdfOffline =
  'You are offline, and what makes a PDF is not on this device yet. Please try again with a connection.';
