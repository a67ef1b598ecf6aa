import { g_oIdCounter } from '../../base/globals.ts';
import type { Participant, SessionMessage } from './sessionMessages.ts';

export type ForeignChanges = Extract<SessionMessage, { type: 'saveChanges' }>;

/** An editor's part in a session, whatever it edits: what has come, what everybody has, and what nobody else has yet. */
export abstract class SessionPart<Step> {
  participants: Participant[] = [];
  member = '';
  /** The last entry of the session's list that the document has. */
  index = 0;
  /** So many steps of the history have been accepted, and so many were sent. */
  protected accepted = 0;
  protected sent = 0;
  protected readonly waiting: SessionMessage[] = [];
  /** Somebody has replaced what the person did at the same moment. */
  protected overruling: string | null = null;

  protected abstract readonly history: { readonly Points: readonly Step[]; readonly Index: number };
  /** Nobody is in the middle of something. */
  protected abstract get canExchange(): boolean;
  /** Makes changes of others. */
  protected abstract takeForeign(changes: readonly ForeignChanges[]): void;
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
      if (taken.length) this.takeForeign(taken);
    };
    for (const message of this.waiting.splice(0)) {
      if (message.type === 'saveChanges') {
        foreign.push(message);
        continue;
      }
      takeForeign();
      if (message.type === 'unSaveLock') this.onAccepted(message.index);
      else if (message.type === 'changesRefused') this.sent = this.accepted;
    }
    takeForeign();
    if (this.overruling !== null) this.tellOverruled(this.overruling);
    this.overruling = null;
  }

  protected onAccepted(index: number): void {
    this.onShared(this.history.Points.slice(this.accepted, this.sent));
    this.accepted = this.sent;
    this.index = index;
  }
}
