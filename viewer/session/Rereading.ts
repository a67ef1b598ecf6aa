import { packBytes, unpackBytes } from '#pravik/common/history/coediting/plainMessages.ts';
import type { EditorMessage, SessionMessage } from '#pravik/common/history/coediting/sessionMessages.ts';
import type { StageEditor } from '../StageEditor.ts';
import { listReader } from './listReader.ts';
import type { ListEntry, Session, SessionOffer } from './Session.ts';

/** An editor out of sight, and when it has its document. */
export interface EditorBehind {
  readonly editor: StageEditor;
  readonly opened: Promise<void>;
}

/**
 * The document of a session as its list alone has made it, in an editor out of sight. That can take the place of the shown
 * one: it knows everything under the name that the person has.
 */
export class Rereading {
  readonly editor: StageEditor;
  private readonly session: Session;
  private hasStarted = false;
  private isOver = false;

  constructor(
    open: (hear: (message: unknown) => void) => EditorBehind,
    file: string,
    private readonly offer: SessionOffer,
    /** What new things are named by that are made in this editor: the shown one has made others. */
    private readonly series: string,
    askForEntries: (from: number) => void,
    onFingerprint: (index: number, text: string) => void,
  ) {
    const { editor, opened } = open((message) => {
      const said = unpackBytes(message) as EditorMessage;
      if (said.type === 'fingerprint') onFingerprint(said.index, said.text);
    });
    this.editor = editor;
    const tell = (message: SessionMessage): void => editor.editor.sendMessageToQV(packBytes(this.forMember(message)));
    this.session = listReader(file, tell, undefined, askForEntries);
    // Whoever asked for it hears nothing then, and gives it up.
    const start = (): void => {
      if (this.isOver) return;
      this.hasStarted = true;
      this.session.start();
    };
    opened.then(start, () => undefined);
  }

  /** The last entry with changes that its editor gets. */
  get lastChanges(): number {
    return this.session.lastChanges;
  }

  /** Who reads the list is nobody in it: the editor hears of itself what the person's editor would. */
  private forMember(message: SessionMessage): SessionMessage {
    if (message.type !== 'session' && message.type !== 'participants') return message;
    const participants = message.participants.filter(({ member }) => member);
    if (message.type === 'participants') return { ...message, participants };
    const { member, hasChat, hasVersions, token } = this.offer;
    const { series } = this;
    return { ...message, member, participants, series, hasChat, hasVersions, ...(token !== undefined && { token }) };
  }

  deliver(entries: readonly ListEntry[]): void {
    if (this.hasStarted) this.session.deliver(entries);
  }

  /** From now on the editor hears the person's own session. */
  handOver(): StageEditor {
    this.isOver = true;
    this.session.end();
    return this.editor;
  }
  end(): void {
    this.handOver().remove();
  }
}
