import { g_oIdCounter } from '../../base/globals.ts';
import type { Participant, SessionMessage } from './sessionMessages.ts';

export type ForeignChanges = Extract<SessionMessage, { type: 'saveChanges' }>;

/** An editor's part in a session, whatever it edits: what has come, what everybody has, and what nobody else has yet. */
export abstract class SessionPart<Step> {
  participants: Participant[] = [];
  member = '';
  /** The last entry of the session's list that the document has. */
  index = 0;
  /** So many steps of the history have been accepted. */
  protected accepted = 0;
  /** Up to which step the messages go that nobody has answered yet: one, unless the page was left in the middle of it. */
  private readonly underWay: number[] = [];
  protected readonly waiting: SessionMessage[] = [];
  /** Somebody has replaced what the person did at the same moment. */
  protected overruling: string | null = null;

  protected abstract readonly history: { readonly Points: readonly Step[]; readonly Index: number };
  /** Nobody is in the middle of something. */
  protected abstract get canExchange(): boolean;
  /** Makes changes of others. */
  protected abstract takeForeign(changes: readonly ForeignChanges[]): void;
  /** What is under way has to go once more. */
  protected onRefused(): void {}
  /** Everybody has these steps from now on. */
  protected abstract onShared(steps: readonly Step[]): void;
  protected abstract tellOverruled(member: string): void;

  receive(message: SessionMessage): void {
    if (message.type === 'session') {
      this.member = message.member;
      this.index = message.index;
      this.participants = message.participants;
      g_oIdCounter.Set_UserId(message.member);
    } else if (message.type === 'participants') this.participants = message.participants;
    else this.waiting.push(message);
  }

  protected get sent(): number {
    return this.underWay.at(-1) ?? this.accepted;
  }
  protected canSend(isLeaving: boolean): boolean {
    return (isLeaving || !this.underWay.length) && !this.waiting.length && this.canExchange;
  }
  /** Steps that no message has yet. */
  protected get news(): Step[] {
    return this.history.Points.slice(this.sent, this.history.Index + 1);
  }
  /** All steps were sent, if there was anything in them for others. */
  protected onSent(hasChanges: boolean): void {
    if (hasChanges) this.underWay.push(this.history.Index + 1);
    else if (!this.underWay.length) this.onAccepted(this.index, this.history.Index + 1);
  }

  /** Steps that nobody else has yet. */
  protected get unsent(): Step[] {
    return this.history.Points.slice(this.accepted, this.history.Index + 1);
  }
  get hasUnsent(): boolean {
    return this.unsent.length > 0;
  }
  Have_OtherChanges(): boolean {
    return this.waiting.length > 0;
  }

  /** Makes what has come, as soon as that disturbs nobody. */
  Apply_Changes(): void {
    if (!this.waiting.length || !this.canExchange) return;
    let foreign: ForeignChanges[] = [];
    const takeForeign = (): void => {
      const taken = foreign;
      foreign = [];
      if (!taken.length) return;
      // What is under way was made without these: everybody leaves it out, and it goes once more.
      this.underWay.length = 0;
      this.onRefused();
      this.takeForeign(taken);
    };
    for (const message of this.waiting.splice(0)) {
      if (message.type === 'saveChanges') {
        foreign.push(message);
        continue;
      }
      takeForeign();
      if (message.type === 'unSaveLock') this.onAccepted(message.index, this.underWay.shift() ?? this.accepted);
    }
    takeForeign();
    if (this.overruling !== null) this.tellOverruled(this.overruling);
    this.overruling = null;
  }

  private onAccepted(index: number, end: number): void {
    this.onShared(this.history.Points.slice(this.accepted, end));
    this.accepted = end;
    this.index = index;
  }
}
