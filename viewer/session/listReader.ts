import type { SessionMessage } from '#pravik/common/history/coediting/sessionMessages.ts';
import { Session, type SessionHost } from './Session.ts';

const nothing = (): void => undefined;

/** Makes of a session's list what an editor needs that only reads it, and of which nobody in the session knows. */
export const listReader = (
  file: string,
  tell: (message: SessionMessage) => void,
  onForeign: () => void = nothing,
  askForEntries: SessionHost['askForEntries'] = nothing,
): Session =>
  new Session(
    { member: '', user: { id: '', name: '' }, rights: 'view', hasChat: false, hasVersions: false },
    file,
    {
      post: nothing,
      askForEntries,
      signal: nothing,
      shareAll: nothing,
      keep: nothing,
      offerLeft: nothing,
      offerOwn: nothing,
      admit: nothing,
      reread: nothing,
      endRereading: nothing,
      replace: () => false,
    },
    tell,
    onForeign,
  );
