import type { EditorMessage, SessionMessage, SessionRights } from '#pravik/common/history/coediting/sessionMessages.ts';

/** Somebody who has a document open, whatever it is. */
interface Person {
  readonly name: string;
  readonly sent: EditorMessage[];
  readonly shared: {
    receive(message: SessionMessage): void;
    Apply_Changes(): void;
    Send_Changes(isLeaving?: boolean): void;
  };
}

/** The list of accepted changes, which reach everybody late. */
export class Session {
  readonly entries: { member: string; rights?: SessionRights; changes: Uint8Array[]; releaseLocks?: string[] }[] = [];
  /** Who may only comment. */
  readonly commenting = new Set<string>();
  private readonly told = new Map<Person, number>();
  private readonly locks = new Map<string, string>();

  /** Tells all at once who holds what somebody has asked for, or has given back. */
  answer(members: readonly Person[]): void {
    for (const { name, sent } of members)
      for (const message of sent.splice(0)) {
        if (message.type === 'getLock') {
          const locks = message.block.map(({ guid }) => {
            if (!this.locks.has(guid)) this.locks.set(guid, name);
            return [guid, { member: this.locks.get(guid)!, time: 0, block: { guid } }] as const;
          });
          for (const { shared } of members) shared.receive({ type: 'getLock', locks: Object.fromEntries(locks) });
        } else if ('releaseLocks' in message) {
          for (const guid of message.releaseLocks) this.locks.delete(guid);
          for (const { shared } of members) shared.receive({ type: 'releaseLock', locks: message.releaseLocks });
        }
      }
  }

  tell(member: Person, end = this.entries.length): void {
    for (let at = this.told.get(member) ?? 0; at < end; at++) {
      const { member: author, rights = 'edit', changes, releaseLocks = [] } = this.entries[at]!;
      const place = { index: at + 1, time: 0, rights };
      if (author === member.name) member.shared.receive({ type: 'unSaveLock', ...place });
      else member.shared.receive({ type: 'saveChanges', ...place, member: author, changes, releaseLocks });
    }
    this.told.set(member, end);
    member.shared.Apply_Changes();
  }

  /** Changes that were made without knowing the last entry of somebody else are refused. */
  take(member: Person): void {
    member.shared.Send_Changes();
    const rights = this.commenting.has(member.name) ? 'comment' : 'edit';
    let refused = 0;
    for (const message of member.sent.splice(0)) {
      if (message.type !== 'saveChanges') continue;
      const { base, changes, releaseLocks } = message;
      if (this.entries.slice(base).every((entry) => entry.member === member.name))
        this.entries.push({ member: member.name, rights, changes, releaseLocks });
      else refused++;
    }
    if (refused) this.tell(member);
    for (; refused; refused--) member.shared.receive({ type: 'changesRefused' });
  }

  /**
   * Somebody's page goes, and is opened anew by what this answers: that gets what nobody has of his work where it belongs.
   */
  leave(member: Person): (again: Person) => void {
    member.shared.Apply_Changes();
    member.shared.Send_Changes(true);
    const sent = member.sent.splice(0).flatMap((message) => (message.type === 'saveChanges' ? [message] : []));
    const base = sent.at(-1)?.base ?? 0;
    const ofOthers = this.entries.findLastIndex(({ member: author }) => author !== member.name) + 1;
    const left = sent.flatMap((one) => (one.base === base || one.base >= ofOthers ? one.changes : []));
    const next = this.entries.findIndex(({ member: author }, at) => at >= base && author !== member.name);
    return (again) => {
      this.tell(again, left.length && next >= 0 ? next : undefined);
      if (left.length) again.shared.receive({ type: 'ownChanges', member: member.name, changes: left });
      this.tell(again);
    };
  }

  /** Everybody gets everything. */
  settle(members: readonly Person[]): void {
    for (let round = 0; round < 9; round++)
      for (const member of members) {
        this.tell(member);
        this.take(member);
      }
  }
}

/** Whole numbers below a count, the same for the same seed. */
export function randomOf(first: number): (count: number) => number {
  let seed = first * 7919;
  return (count) => {
    seed = (seed * 48271) % 2147483647;
    return seed % count;
  };
}

/** Lets people work at the same time, and hear of each other late. */
export function workTogether<Member extends Person>(
  session: Session,
  members: readonly Member[],
  random: (count: number) => number,
  steps: number,
  work: (member: Member) => void,
): void {
  for (let step = 0; step < steps; step++) {
    const member = members[random(members.length)]!;
    const kind = random(16);
    if (kind < 11) work(member);
    else if (kind < 13) session.tell(member);
    else session.take(member);
    // The page is hidden for a moment.
    if (kind === 10) member.shared.Send_Changes(true);
  }
  session.settle(members);
}
