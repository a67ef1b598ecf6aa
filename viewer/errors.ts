/** The text of a failure: its message when it has one, else the failure itself as text. */
export function errorText(error: unknown): string {
  const message = typeof error === 'object' && error !== null && 'message' in error ? error.message : undefined;
  return typeof message === 'string' && message !== '' ? message : String(error);
}

/** What a person's own "no" is told as: there is nothing to say about it. */
export const cancelled = (): Error => new Error('');
export const isCancelled = (error: unknown): boolean => error instanceof Error && error.message === '';
