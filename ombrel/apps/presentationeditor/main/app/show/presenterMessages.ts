// What the editor and the presenter's page say to each other. They have one origin.
import type { NotesLine } from '#pravik/slide/show/notesLines.ts';
import type { ShowCommand } from './showCommands.ts';

/** What the page shows. Without a picture, the show is over. */
export interface PresenterState {
  current: ImageBitmap | null;
  /** The audience does not see the slide. */
  isCovered: boolean;
  notes: readonly NotesLine[];
  number: number;
  count: number;
}

/** What comes with the next step, which is told once there is time to paint it. */
export interface NextPicture {
  next: ImageBitmap | null;
}

/** A press on the slide, by its shares of the width and the height. */
export interface SlidePress {
  x: number;
  y: number;
}
export type PresenterMessage = 'ready' | ShowCommand | SlidePress;

/** A page from a local file has no origin that could be named. */
export const ownOrigin = (): string => (location.origin === 'null' ? '*' : location.origin);
