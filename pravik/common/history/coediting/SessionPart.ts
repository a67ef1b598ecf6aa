import { g_oIdCounter } from '../../base/globals.ts';
import type { Participant, SessionMessage, SessionRights } from './sessionMessages.ts';

export type ForeignChanges = Extract<SessionMessage, { type: 'saveChanges' }>;
/** What changes the document, or what of it everybody has. */
type DocumentNews = Extract<SessionMessage, { type: 'saveChanges' | 'ownChanges' | 'unSaveLock' }>;

/** Who has sent all of these; nobody is named where several have. */
export const senderOf = (changes: readonly ForeignChanges[]): string => {
  const [first, ...others] = new Set(changes.map(({ member }) => member));
  return first !== undefined && !others.length ? first : '';
};

/** Files number drawings with 31 bits: each person has a part of the numbers. */
const numbersOfPerson = 2 ** 18;
const personsWithNumbers = 2 ** 13 - 1;

/** An editor's part in a session, whatever it edits: what has come, what everybody has, and what nobody else has yet. */
export abstract class SessionPart<Step> {
  participants: Participant[] = [];
  member = '';
  /** What the ids of new things begin with. */
  private series = '';
  /** The last entry of the session's list that the document has. */
  index = 0;
  /** So many steps of the history have been accepted. */
  protected accepted = 0;
  /** Up to which step the messages go that nobody has answered yet: one, unless the page was left in the middle of it. */
  private readonly underWay: number[] = [];
  protected readonly waiting: DocumentNews[] = [];
  /** Somebody has replaced what the person did at the same moment. */
  protected overruling: string | null = null;
  /** What had to give way to that. */
  protected overruled: Step[] = [];

  /** So many times, something came that the person had done before the page was opened. */
  protected ownTaken = 0;

  protected abstract readonly history: { readonly Points: readonly Step[]; readonly Index: number };
  /** Nobody is in the middle of something. */
  protected abstract get canExchange(): boolean;
  /** Makes changes of others. */
  protected abstract takeForeign(changes: readonly ForeignChanges[]): void;
  /** Makes what the person had done when an earlier page went, before all that he has done here. */
  protected abstract takeOwn(changes: Uint8Array[], formerMember: string): void;
  /** What is under way has to go once more. */
  protected onRefused(): void {}
  /** Everybody has these steps from now on. */
  protected abstract onShared(steps: readonly Step[]): void;
  /** `useOwn` puts what had to give way in the place of what the other one has made; null where nothing can come back. */
  protected abstract tellOverruled(member: string, useOwn: (() => void) | null, overruled: readonly Step[]): void;
  /** What has taken back a step that had to give way, unless it is there again. */
  protected abstract reversalOf(step: Step): Step | null;
  /** Makes steps again that these have taken back. */
  protected abstract bringBack(reversals: readonly Step[]): void;
  /** Nothing is left of what the person takes back, or brings back: one of the others has gone on from there, or several. */
  protected abstract tellNothingLeft(member: string | null): void;
  /** The same, of all steps that were made: it is due to those that came later or, without any, to others of that moment. */
  protected tellNothingSince<Made extends { readonly author: string }>(step: Made, made: readonly Made[]): void {
    const othersOf = (steps: readonly Made[]): Set<string> =>
      new Set(steps.flatMap(({ author }) => (author === this.member ? [] : author)));
    const later = othersOf(made.slice(made.indexOf(step) + 1));
    const others = later.size ? later : othersOf(made);
    if (others.size) this.tellNothingLeft(others.size === 1 ? [...others][0]! : null);
  }
  /**
   * Takes back what the person has done too late to have had the right to it: others leave it out. Behind the step `end` he
   * may have had another right again.
   */
  protected abstract settleRights(rights: SessionRights, end?: number): void;
  /** Whether others leave out a whole message with such steps: what the person may do of it goes once more. */
  protected isLeftOut(_steps: readonly Step[], _rights: SessionRights): boolean {
    return false;
  }

  receive(message: SessionMessage): void {
    if (message.type === 'session') {
      this.member = message.member;
      this.series = message.series ?? message.member;
      this.index = message.index;
      this.participants = message.participants;
      g_oIdCounter.Set_UserId(this.series);
    } else if (message.type === 'participants') this.participants = message.participants;
    else if (message.type === 'saveChanges' || message.type === 'ownChanges' || message.type === 'unSaveLock')
      this.waiting.push(message);
  }

  get ownTurn(): { place: number; count: number } {
    const members = this.participants.map(({ member }) => member).sort();
    return { place: Math.max(0, members.indexOf(this.member)), count: Math.max(1, members.length) };
  }

  private drawings = 0;
  nextDrawingNumber(): number {
    const hash = Array.from(this.series).reduce(
      (sum, sign) => (sum * 31 + sign.codePointAt(0)!) % personsWithNumbers,
      0,
    );
    return (hash + 1) * numbersOfPerson + ++this.drawings;
  }

  /** What the person may do to the document. Who only reads sends nothing: he changes no more than what he sees. */
  protected get ownRights(): SessionRights {
    const own = this.participants.find(({ member }) => member === this.member);
    return own?.rights === 'comment' ? 'comment' : 'edit';
  }

  protected get sent(): number {
    return this.underWay.at(-1) ?? this.accepted;
  }
  protected canSend(isLeaving: boolean): boolean {
    const isInTurn = !this.underWay.length || (isLeaving && this.news.length > 0);
    return isInTurn && !this.waiting.length && this.canExchange;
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
    return this.unsentSince();
  }
  /** The same of the last messages alone, and of what no message has yet. */
  protected unsentSince(messages = Number.POSITIVE_INFINITY): Step[] {
    const { underWay, accepted, history } = this;
    return history.Points.slice(underWay[underWay.length - messages - 1] ?? accepted, history.Index + 1);
  }
  get hasUnsent(): boolean {
    return this.unsent.length > 0;
  }
  get isUnderWay(): boolean {
    return this.underWay.length > 0;
  }
  Have_OtherChanges(): boolean {
    return this.waiting.length > 0;
  }

  /** Makes what has come, as soon as that disturbs nobody. */
  Apply_Changes(): void {
    if (!this.waiting.length || !this.canExchange) return;
    let foreign: ForeignChanges[] = [];
    // What is under way was made without others' changes: everybody leaves it out, and it goes once more.
    const giveUpSent = (): void => {
      this.underWay.length = 0;
      this.onRefused();
    };
    const takeForeign = (): void => {
      const taken = foreign;
      foreign = [];
      if (!taken.length) return;
      giveUpSent();
      this.takeForeign(taken);
    };
    for (const message of this.waiting.splice(0)) {
      if (message.type === 'saveChanges') {
        foreign.push(message);
        continue;
      }
      takeForeign();
      if (message.type === 'ownChanges') {
        giveUpSent();
        this.ownTaken++;
        this.takeOwn(message.changes, message.member);
        continue;
      }
      const { index, rights = 'edit' } = message;
      const end = this.underWay.shift() ?? this.accepted;
      const isLeftOut = this.isLeftOut(this.history.Points.slice(this.accepted, end), rights);
      if (isLeftOut) {
        this.index = index;
        this.onRefused();
      }
      if (rights !== 'edit') this.settleRights(rights, end);
      if (!isLeftOut) this.onAccepted(index, end);
    }
    takeForeign();
    const { overruling, overruled } = this;
    this.overruling = null;
    this.overruled = [];
    if (overruling === null) return;
    this.tellOverruled(overruling, overruled.length ? () => this.useOwn(overruled) : null, overruled);
  }
  /** Puts steps that had to give way in the place of what others have made. */
  protected useOwn(overruled: readonly Step[]): void {
    this.bringBack(overruled.flatMap((step) => this.reversalOf(step) ?? []));
  }

  private onAccepted(index: number, end: number): void {
    this.onShared(this.history.Points.slice(this.accepted, end));
    this.accepted = end;
    this.index = index;
  }
}
