// What the editor and the presenter's page say to each other. They have one origin.

/** What the page shows. Without a picture, the show is over. */
export interface PresenterState {
  current: ImageBitmap | null;
  next: ImageBitmap | null;
  notes: string;
  number: number;
  count: number;
}

export const presenterCommands = ['ready', 'next', 'previous', 'first', 'last', 'end'] as const;
export type PresenterCommand = (typeof presenterCommands)[number];

/** A page from a local file has no origin that could be named. */
export const ownOrigin = (): string => (location.origin === 'null' ? '*' : location.origin);
