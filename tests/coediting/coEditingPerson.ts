import { resetIds, setEditor, setHistory } from '#pravik/common/base/globals.ts';
import { CHistory } from '#pravik/common/history/CHistory.ts';
import { CCollaborativeEditing } from '#pravik/common/history/coediting/CollaborativeEditing.ts';
import type { EditorMessage, SessionRights } from '#pravik/common/history/coediting/sessionMessages.ts';
import type { CDocument } from '#pravik/word/document/CDocument.ts';

const rights = 'edit' as const;
const participants = ['a', 'b', 'c'].map((member) => ({ member, user: { id: member, name: member }, rights }));
const session = { type: 'session', participants, index: 0, hasChat: false, hasVersions: false } as const;

/** One of several people who have a document open. Each needs an engine of their own: import this anew for each. */
export abstract class Person<Model extends CDocument = CDocument> {
  readonly history: CHistory;
  readonly shared: CCollaborativeEditing;
  readonly sent: EditorMessage[] = [];
  /** What the interface has heard. */
  readonly told: string[] = [];
  /** What it has offered last with one of these. */
  offer: (() => void) | null = null;

  constructor(
    readonly name: string,
    readonly document: Model,
    read: (document: Model) => void,
    isPresentationEditor = false,
  ) {
    this.history = new CHistory(document);
    const sendEvent = (name: string, ...given: unknown[]): void => {
      this.told.push(name);
      const last = given.at(-1);
      if (typeof last === 'function') this.offer = () => last();
    };
    setEditor({ isPresentationEditor, WordControl: { m_oLogicDocument: document }, sendEvent } as never);
    read(document);
    document.RecalculateAllAtOnce(true);
    setHistory(this.history);
    this.shared = new CCollaborativeEditing(this.history, document, (message) => this.sent.push(message));
    this.shared.receive({ ...session, member: name });
  }

  learnRights(own: SessionRights): void {
    const all = participants.map((one) => (one.member === this.name ? { ...one, rights: own } : one));
    this.shared.receive({ type: 'participants', participants: all });
  }

  abstract get binary(): string;
  /** By which people's editors know that they have the same. */
  abstract get fingerprint(): string;
}

/** What an engine makes first of all has the same ids with everybody. */
export function made<Model>(Class: new () => Model): Model {
  setEditor(null);
  setHistory(null);
  resetIds();
  return new Class();
}

export const store = { has: () => false, write: () => undefined };
