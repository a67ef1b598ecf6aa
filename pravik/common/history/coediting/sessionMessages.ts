// What the editor and the viewer page tell each other while several people have the document open. The page knows the
// session's list of entries, the editor knows the document.

/** Somebody who has the document open. One person may be there twice, on a phone and on a desktop. */
export interface Participant {
  /** The connection. */
  member: string;
  user: { id: string; name: string; picture?: string };
  rights: SessionRights;
  /** Of the colour that nobody else has. */
  hue?: number | undefined;
}

export type SessionRights = 'edit' | 'comment' | 'view';

/** Bytes of a picture or a film: no session carries longer ones. */
export const longestPicture = 60 * 1024 * 1024;

/** Something that one person at a time may change: an object by its id, or what an editor names in a form of its own. */
export interface LockBlock {
  guid: string;
  /** More for the editor alone, such as the cells of a sheet. */
  [detail: string]: unknown;
}

/** From the editor to the page. */
export type EditorMessage =
  /**
   * Changes for everybody, made on top of the entry `base`. They take the given locks off when they are accepted. The next
   * ones follow when the answer has come ("unSaveLock" or "changesRefused"). `own` counts the "ownChanges" that came before:
   * what is sent without the last of them is sent again.
   */
  | { type: 'saveChanges'; base: number; own: number; changes: Uint8Array[]; releaseLocks: string[] }
  /** The answer is "getLock", for each block. */
  | { type: 'getLock'; base: number; block: LockBlock[] }
  | { type: 'unLockDocument'; releaseLocks: string[] }
  /** A picture that changes to come name by `name`, which is made from its bytes. */
  | { type: 'picture'; name: string; bytes: Uint8Array }
  | { type: 'cursor'; cursor: string }
  | { type: 'message'; message: string }
  /** What the document is like with the changes up to the entry `index`: the same text means the same document. */
  | { type: 'fingerprint'; index: number; text: string }
  /** The rights and names of all are wanted anew, as after a lost connection. */
  | { type: 'getParticipants' };

/** From the page to the editor, in the order of the list. */
export type SessionMessage =
  /** First of all. What the session's file holds already is not told again: `index` is its last entry. */
  | {
      type: 'session';
      member: string;
      /** What the ids of new things begin with, where another editor has made some under the name of the member. */
      series?: string;
      participants: Participant[];
      index: number;
      hasChat: boolean;
      hasVersions: boolean;
      /** What the host wants plug-ins to show its servers. */
      token?: string;
    }
  | { type: 'participants'; participants: Participant[] }
  /** Accepted changes of somebody else, with the rights that he had then: without any he may edit. */
  | {
      type: 'saveChanges';
      index: number;
      member: string;
      rights?: SessionRights;
      time: number;
      changes: Uint8Array[];
      releaseLocks: string[];
    }
  /** What the person had done when an earlier page went, and nobody has: it belongs here, and goes to others once more. */
  | { type: 'ownChanges'; member: string; changes: Uint8Array[] }
  /** The own changes under way are accepted as the entry `index`, as far as the person had a right to them then. */
  | { type: 'unSaveLock'; index: number; time: number; rights?: SessionRights }
  /** Others were faster; their changes have been told. The own ones have to be put on top of them and sent again. */
  | { type: 'changesRefused' }
  /** Who holds what was asked for: the own member where it was granted. */
  | { type: 'getLock'; locks: Record<string, { member: string; time: number; block: LockBlock }> }
  | { type: 'releaseLock'; locks: string[] }
  | { type: 'picture'; name: string; bytes: Uint8Array }
  | { type: 'cursor'; member: string; cursor: string }
  /** Somebody's host has a file with the list up to this entry. */
  | { type: 'kept'; index: number }
  | { type: 'message'; member: string; time: number; message: string }
  | { type: 'connection'; isLost: boolean };
