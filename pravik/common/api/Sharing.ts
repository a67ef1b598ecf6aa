import type { EditorMessage, Participant, SessionMessage } from '../history/coediting/sessionMessages.ts';

/** What an editor does for a document that several people have open. */
export interface SharedChanges {
  receive(message: SessionMessage): void;
  /** Makes what has come and sends what is new, unless somebody is in the middle of something. */
  tick(): void;
  readonly participants: readonly Participant[];
}

export type MakeShared = (tell: (message: EditorMessage) => void) => SharedChanges;

/** Milliseconds between two looks at what has come and what is to be sent. */
const tickMs = 100;

/** The open document's part in a session. Messages that come before its editor is ready wait. */
export class Sharing {
  private changes: SharedChanges | null = null;
  private readonly early: SessionMessage[] = [];
  private timer: ReturnType<typeof setInterval> | null = null;

  constructor(
    load: () => Promise<MakeShared | null>,
    private readonly tell: (message: EditorMessage) => void,
    private readonly sendEvent: (name: string, ...args: unknown[]) => void,
  ) {
    void load().then((make) => make && this.start(make));
  }

  private start(make: MakeShared): void {
    if (this.isEnded) return;
    this.changes = make(this.tell);
    for (const message of this.early.splice(0)) this.receive(message);
    this.timer = setInterval(() => this.changes?.tick(), tickMs);
  }

  receive(message: SessionMessage): void {
    if (!this.changes) {
      this.early.push(message);
      return;
    }
    this.changes.receive(message);
    switch (message.type) {
      case 'session':
      case 'participants':
        this.sendEvent('kwe_onAuthParticipantsChanged', this.changes.participants);
        this.sendEvent('kwe_onParticipantsChanged', this.changes.participants);
        break;
      case 'message':
        this.sendEvent('kwe_onCoAuthoringChatReceiveMessage', [message]);
        break;
      case 'connection':
        this.sendEvent(message.isLost ? 'kwe_onCoAuthoringDisconnect' : 'kwe_onCoAuthoringConnect');
    }
  }

  private isEnded = false;
  end(): void {
    this.isEnded = true;
    if (this.timer) clearInterval(this.timer);
  }
}
