/*
 * Runs Session objects against a simulated host under fake timers, and checks what each one tells
 * its editor, what gets into the shared list and what is kept on the device. An editor's message
 * goes in through `hear`, the session hands bytes to the host's `post`, `append` puts them in the
 * list, and `deliver` brings them back to the sessions later. A test steers loss, repetition and
 * delay through the number function it gives to Host, and nothing is delivered until it advances
 * the clock. The last test leaves the host out and writes left work straight into a stubbed store.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { EditorMessage, SessionMessage } from '#pravik/common/history/coediting/sessionMessages.ts';
import { writeEntry } from './entries.ts';
import { keepLeftWork, type LeftWork } from './leftWork.ts';
import { type ListEntry, Session } from './Session.ts';

// Vitest lifts this call above the imports, so the modules under test load with a state that has
// only a silent `log`.
vi.mock('../state.ts', () => ({ log: () => {} }));

// Fake timers replace `Date` as well as `setTimeout`; the test of the slow way reckons with both.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A host that loses, repeats and delays what it carries; `random` tells when. */
class Host {
  /**
   * The one order that counts: an entry's index is its place here plus one, so `slice(from - 1)`
   * starts with the entry of index `from`.
   */
  readonly list: ListEntry[] = [];
  /**
   * Sessions stay here after `end`, so one that has ended still has entries delivered to it.
   */
  readonly sessions = new Map<string, Session>();
  /** What devices keep of members who have left. */
  readonly kept = new Map<string, LeftWork>();
  /** What they offer, as it has no place in the list. */
  readonly offered: LeftWork[] = [];
  /** What an editor has not told yet. */
  readonly unsaid: EditorMessage[] = [];
  /** Who may go to work. */
  readonly admitted = new Set<string>();
  /**
   * Each decision draws a new number. A constant 0.5 loses nothing, repeats nothing and delivers
   * after 450 ms; a constant 0.1 drops every post and every delivery, while `askForEntries` still
   * works.
   */
  constructor(private readonly random: () => number) {}

  /**
   * An entry is in the list at once, even when its delivery to some sessions is lost. Only
   * sessions that have joined by then are served; whoever comes later must ask for what was
   * before.
   */
  append(entry: Omit<ListEntry, 'index'>): void {
    const whole = { index: this.list.length + 1, ...entry };
    this.list.push(whole);
    for (const session of this.sessions.values())
      if (this.random() > 0.2) setTimeout(() => session.deliver([whole]), this.random() * 900);
  }

  /**
   * Makes a session whose callbacks all lead back to this host. `told` collects what its editor
   * would hear, in order, and `left` is work that an earlier page has kept on the device.
   */
  join(member: string, told: SessionMessage[], left: readonly LeftWork[] = [], file = 'same'): Session {
    const user = { id: member, name: member };
    const offer = { member, user, rights: 'edit' as const, hasChat: true, hasVersions: false };
    const session = new Session(
      offer,
      file,
      {
        // Two separate draws: a post can be lost, arrive once, arrive twice, or arrive only by the
        // second. Repeats keep member and number but get an index of their own, so the session has
        // to recognise them by the number.
        post: (number, bytes) => {
          if (this.random() > 0.2) this.append({ member, number, bytes });
          if (this.random() > 0.8) this.append({ member, number, bytes });
        },
        // Goes round the random loss, so asking is the dependable way to fill gaps. The timer
        // keeps the answer from arriving inside the call that asks.
        askForEntries: (from) => void setTimeout(() => session.deliver(this.list.slice(from - 1))),
        signal: () => {},
        // `splice(0)` empties the store before the session hears any of it, so a second call does
        // not tell the same messages again.
        shareAll: () => {
          for (const message of this.unsaid.splice(0)) session.hear(message);
        },
        // Filed under the member of the work, not of this session: one that took over left work of
        // `a` can replace what is kept for `a`. A later call replaces the whole record.
        keep: (work) => void this.kept.set(work.member, work),
        offerLeft: (work) => void this.offered.push(work),
        offerOwn: (work) => void this.offered.push(work),
        admit: () => void this.admitted.add(member),
        reread: () => {},
        endRereading: () => {},
        replace: () => false,
      },
      (message) => told.push(message),
      (version) => told.push({ type: 'message', member, time: 0, message: `begun with ${version}` }),
    );
    // Has to come before `append`, or the session would not be served the entry of its own
    // joining. That delivery sits in a timer, so `start` has run before it arrives.
    this.sessions.set(member, session);
    this.append({ joined: member, user, rights: 'edit' });
    session.start(left);
    return session;
  }
}

// The numbers come from a multiplicative generator, so every seed replays the same losses. The
// state must not be 0, as it would stay 0. For seed 1 the first draw is 48271 / 2147483647, about
// 0.00002, which counts as lost.
test.each([1, 2, 3])('all get every message once and in one order, whatever the way does to them: %s', (seed) => {
  let state = seed;
  const host = new Host(() => (state = (state * 48271) % 2147483647) / 2147483647);
  const told = new Map<string, SessionMessage[]>(['a', 'b', 'c'].map((member) => [member, []]));
  const sessions = [...told].map(([member, messages]) => host.join(member, messages));
  const sent = Array.from({ length: 30 }, (_, i) => `${i}`);
  for (const [i, message] of sent.entries()) {
    // The members take turns: `a` sends 0, 3, 6 and so on, `b` 1, 4, 7, `c` 2, 5, 8.
    sessions[i % 3]!.hear({ type: 'message', message });
    vi.advanceTimersByTime(100);
  }
  // Two minutes without new messages, so that whatever was lost can be sent or asked for again.
  vi.advanceTimersByTime(120_000);
  const heard = [...told.values()].map((all) => all.flatMap((one) => (one.type === 'message' ? [one.message] : [])));
  expect(heard[1]).toEqual(heard[0]);
  expect(heard[2]).toEqual(heard[0]);
  // The common order may differ from the order of sending, so it is sorted first, as numbers,
  // since text would put 10 before 2. Equality then shows that no message is missing or doubled.
  expect([...heard[0]!].sort((a, b) => Number(a) - Number(b))).toEqual(sent);
  expect(host.admitted).toEqual(new Set(told.keys()));
  for (const session of sessions) session.end();
});

test.each([
  ['a slow way', false],
  ['a way that has lost some of it', true],
])('a photo goes over %s without being sent over and over', (_name, isCut) => {
  const host = new Host(() => 0.5);
  const told: SessionMessage[] = [];
  // Bound before `append` is replaced below. The `post` of a session looks up `this.append` at
  // each call, so it goes through the replacement.
  const post = host.append.bind(host);
  let sent = 0;
  let free = 0;
  let count = 0;
  // Fifty kilobytes a second, one message after the other.
  host.append = (entry) => {
    if (!entry.bytes) return post(entry);
    // Counted before the loss, so a message that does not arrive still adds to what was sent.
    sent += entry.bytes.length;
    // The time at which the way is free again: a message starts when the one before is through.
    // 4,000,000 bytes / 50 per millisecond take 80,000 ms, so the whole photo needs 80 of the 90
    // seconds below.
    free = Math.max(free, Date.now()) + entry.bytes.length / 50;
    // The third entry with bytes is lost, yet it has taken its time on the way. `count` moves only
    // in the cut case.
    if (isCut && ++count === 3) return;
    setTimeout(() => post(entry), free - Date.now());
  };
  const a = host.join('a', told);
  vi.advanceTimersByTime(3000);
  const bytes = new Uint8Array(4_000_000);
  a.hear({ type: 'picture', name: 'a.jpg', bytes });
  a.hear({ type: 'message', message: 'Here it is' });
  vi.advanceTimersByTime(isCut ? 200_000 : 90_000);
  expect(told).toContainEqual(expect.objectContaining({ type: 'message', message: 'Here it is' }));
  // Without a loss at most a tenth may go over again, 400,000 bytes; with one, there is room for
  // the whole photo a second time and a tenth more.
  expect(sent / bytes.length).toBeLessThan(isCut ? 2.1 : 1.1);
  a.end();
});

test('a session that began with another version names it, and gets nothing from this one', () => {
  const host = new Host(() => 0.5);
  const told: SessionMessage[] = [];
  host.append({ joined: 'old', user: { id: 'old', name: 'old' }, rights: 'edit' });
  const [start] = writeEntry({ kind: 'start', form: 1, file: 'same', version: 'v1' });
  host.append({ member: 'old', number: 1, bytes: start! });
  // Both entries above were in the list before this session was, so it learns of them only by
  // asking.
  const a = host.join('a', told);
  // The list is still on its way.
  a.hear({ type: 'saveChanges', base: 0, own: 0, releaseLocks: [], changes: [new Uint8Array([1])] });
  vi.advanceTimersByTime(10_000);
  expect(told).toContainEqual(expect.objectContaining({ message: 'begun with v1' }));
  // The entry of joining carries `joined` and not `member`, so it does not count here; anything
  // the session had posted would.
  expect(host.list.filter(({ member }) => member === 'a')).toEqual([]);
  expect(host.admitted).toEqual(new Set());
});

test('where somebody is gets told once his words are there, and never what a later place has overtaken', () => {
  const host = new Host(() => 0.5);
  const told: SessionMessage[] = [];
  const a = host.join('a', told);
  host.append({ joined: 'b', user: { id: 'b', name: 'b' }, rights: 'edit' });
  vi.advanceTimersByTime(3000);
  const places = (): string[] => told.flatMap((one) => (one.type === 'cursor' ? [one.cursor] : []));
  // The index that the next entry will get. A signal begins with the index that its sender's place
  // refers to.
  const next = host.list.length + 1;
  a.takeSignal('b', `${next} behind new words`);
  // This one refers to an entry that is already there and could be shown at once, but the signal
  // before it has a higher index, so it must be dropped for good and not merely wait.
  a.takeSignal('b', `${next - 1} before them`);
  expect(places()).toEqual([]);
  // An entry without bytes is enough: what counts is that its index has been reached.
  host.append({ member: 'b', number: 1, bytes: new Uint8Array() });
  vi.advanceTimersByTime(1000);
  expect(places()).toEqual(['behind new words']);
  a.end();
});

test('who was later has his changes refused, and asks for a lock in vain', () => {
  const host = new Host(() => 0.5);
  const [toldA, toldB]: SessionMessage[][] = [[], []];
  const [a, b] = [host.join('a', toldA!), host.join('b', toldB!)];
  vi.advanceTimersByTime(3000);
  const block = [{ guid: 'table' }];
  const changes = [new Uint8Array([1, 2])];
  // Everything up to the next advance of the clock happens before any delivery, so neither member
  // knows of the other's entries and both build on base 0. What decides is the order in the list,
  // where `a` comes first.
  a.hear({ type: 'getLock', base: 0, block });
  // Who leaves the page sends all at once.
  for (let count = 0; count < 2; count++) a.hear({ type: 'saveChanges', base: 0, own: 0, changes, releaseLocks: [] });
  b.hear({ type: 'getLock', base: 0, block });
  b.hear({ type: 'saveChanges', base: 0, own: 0, changes, releaseLocks: [] });
  vi.advanceTimersByTime(3000);
  const kinds = (told: SessionMessage[]): string[] => told.map(({ type }) => type);
  expect(kinds(toldA!).filter((type) => type === 'unSaveLock')).toHaveLength(2);
  expect(kinds(toldB!)).toContain('changesRefused');
  // These are the two changes of `a`; his own refused one must not come to him as a change.
  expect(kinds(toldB!).filter((type) => type === 'saveChanges')).toHaveLength(2);
  const answer = toldB!.findLast((one) => one.type === 'getLock');
  // Gives false where no answer came at all, so the check fails then too.
  expect(answer?.type === 'getLock' && answer.locks['table']?.member).toBe('a');
  for (const session of [a, b]) session.end();
});

// Each row holds one argument, the list of delays, hence the extra brackets. A delay counts both
// ways: from session to editor and from editor to session.
test.each([[[0, 300]], [[0, 0, 1500]]])('a slow phone gets its changes in, though others never stop: %s', (delays) => {
  const host = new Host(() => 0.5);
  const members = delays.map((delay, place) => {
    const told: SessionMessage[] = [];
    return { session: host.join('abc'[place]!, told), told, delay, known: 0, isUnderWay: false };
  });
  vi.advanceTimersByTime(3000);
  const isAnswer = ({ type }: SessionMessage): boolean => type === 'unSaveLock' || type === 'changesRefused';
  for (let time = 0; time < 60_000; time += 100) {
    for (const one of members) {
      const { session, told, delay } = one;
      // What the editor will have seen by the time the timer runs is fixed now. With a delay of
      // 1500 ms, a change reaches the session 3000 ms after this moment, with a base that is as
      // old.
      const { length } = told;
      setTimeout(() => {
        if (told.slice(one.known, length).some(isAnswer)) one.isUnderWay = false;
        one.known = length;
        // As an editor does, each member has one save under way and waits for its answer, accepted
        // or refused, before the next.
        if (one.isUnderWay) return;
        one.isUnderWay = true;
        // The index of the last message seen that has one; 0 where there was none yet.
        const base = told.slice(0, length).reduce((last, message) => ('index' in message ? message.index : last), 0);
        const changes = [new Uint8Array([1])];
        setTimeout(() => session.hear({ type: 'saveChanges', base, own: 0, changes, releaseLocks: [] }), delay);
      }, delay);
    }
    vi.advanceTimersByTime(100);
  }
  const accepted = members.map(({ told }) => told.filter(({ type }) => type === 'unSaveLock').length);
  // The minimum is taken over all members, so the slowest too must have had at least four saves
  // accepted.
  expect(Math.min(...accepted)).toBeGreaterThan(3);
  for (const { session } of members) session.end();
});

test('who may only read changes nothing for others, who may only comment holds nothing, and what no editor sends is nothing', () => {
  const host = new Host(() => 0.5);
  const told: SessionMessage[] = [];
  const changes = { kind: 'changes' as const, base: 0, releaseLocks: [], blobs: [new Uint8Array([1])] };
  const user = { id: 'eve', name: 'Eve' };
  let number = 0;
  const post = (member: string, bytes: Uint8Array<ArrayBuffer>): void =>
    host.append({ member, number: ++number, bytes });
  for (const rights of ['view', 'comment', 'edit'] as const) {
    // Numbers count per member, so each of the three begins with 1 again.
    number = 0;
    host.append({ joined: rights, user, rights });
    const [whole] = writeEntry(changes);
    const locks = writeEntry({ kind: 'locks', base: 0, blocks: [{ guid: 'table' }] })[0]!;
    if (rights !== 'edit') {
      post(rights, writeEntry({ kind: 'start', form: 99, file: 'another' })[0]!);
      post(rights, whole!);
      post(rights, locks);
      post(rights, writeEntry({ kind: 'picture', name: 'a.png', blobs: [new Uint8Array(1)] })[0]!);
    } else {
      // Three broken forms from somebody who may edit: a valid entry followed by zeros up to
      // 2,097,152 bytes, three zero bytes, and a valid entry without its last byte.
      const huge = new Uint8Array(2 ** 21);
      huge.set(whole!);
      for (const bytes of [huge, new Uint8Array(3), whole!.slice(0, -1)]) post(rights, bytes);
    }
  }
  const session = host.join('a', told);
  vi.advanceTimersByTime(3000);
  // The callback for another version tells with this type as well, so a start entry from somebody
  // without the right to edit must not have led to it either.
  expect(told.map(({ type }) => type)).not.toContain('message');
  expect(told.filter(({ type }) => !['session', 'participants'].includes(type))).toEqual([]);
  session.end();
});

test('people who are there have colours that differ, the same for who comes late', () => {
  const host = new Host(() => 0.5);
  const told: SessionMessage[][] = [[], []];
  const join = (member: string): void =>
    void host.append({ joined: member, user: { id: member, name: member }, rights: 'edit' });
  const first = host.join('a', told[0]!);
  for (let person = 0; person < 30; person++) {
    join(`p${person}`);
    // From the sixth person on, each arrival is followed by the leaving of whoever came five
    // before. In the end p25 to p29 are there, with `a` and `late`: seven.
    if (person >= 5) host.append({ left: `p${person - 5}` });
  }
  vi.advanceTimersByTime(5000);
  const late = host.join('late', told[1]!);
  vi.advanceTimersByTime(5000);
  const hues = told.map((messages) => {
    const last = messages.filter((message) => message.type === 'participants').at(-1)!;
    return last.participants.map(({ member, hue }) => [member, hue!] as const).sort();
  });
  expect(hues[0]).toHaveLength(7);
  expect(hues[1]).toEqual(hues[0]);
  const sorted = hues[0]!.map(([, hue]) => hue).sort((one, other) => one - other);
  // Hues lie on a circle, so the last is compared with the first plus 360. Hues 10 and 200 would
  // give gaps of 190 and 170.
  const gaps = sorted.map((hue, index) => (sorted[index + 1] ?? sorted[0]! + 360) - hue);
  expect(Math.min(...gaps)).toBeGreaterThanOrEqual(20);
  for (const session of [first, late]) session.end();
});

test('who has missed the last message gets it without another one', () => {
  let isLost = false;
  const host = new Host(() => (isLost ? 0.1 : 0.5));
  const told: SessionMessage[] = [];
  const a = host.join('a', told);
  vi.advanceTimersByTime(3000);
  // From here on the entries still get into the list, but no delivery is made, so the session must
  // ask by itself, without a gap in the indexes to prompt it.
  isLost = true;
  const user = { id: 'b', name: 'b' };
  host.append({ joined: 'b', user, rights: 'edit' });
  host.append({ member: 'b', number: 1, bytes: writeEntry({ kind: 'message', text: 'Here' })[0]! });
  vi.advanceTimersByTime(40_000);
  expect(told).toContainEqual(expect.objectContaining({ type: 'message', message: 'Here' }));
  a.end();
});

test('what had not left with a page that went stays on the device, and comes back at its place in the list', () => {
  let isCut = false;
  const host = new Host(() => (isCut ? 0.1 : 0.5));
  const [toldA, toldB, toldC]: SessionMessage[][] = [[], [], []];
  const [a, b] = [host.join('a', toldA!), host.join('b', toldB!)];
  vi.advanceTimersByTime(3000);
  const change = (session: Session, base: number, value: number): void =>
    session.hear({ type: 'saveChanges', base, own: 0, changes: [Uint8Array.of(value)], releaseLocks: [] });
  change(a, 0, 1);
  isCut = true;
  change(a, 0, 2);
  a.hear({ type: 'message', message: 'Bye' });
  a.leave();
  a.end();
  const left = host.kept.get('a')!;
  // Three and not two: the clock has not moved since the first change, so `a` has not had it back
  // and cannot know that it arrived.
  expect(left.entries).toHaveLength(3);
  isCut = false;
  vi.advanceTimersByTime(3000);
  change(b, host.list.length, 3);
  const c = host.join('c', toldC!, [left]);
  vi.advanceTimersByTime(3000);
  // Takes the type and the first byte of each change, so the three values 1, 2 and 3 tell them
  // apart.
  const changes = toldC!.flatMap((one) =>
    'changes' in one ? [[one.type, ...one.changes.map(([value]) => value)]] : [],
  );
  expect(changes).toEqual([
    ['saveChanges', 1],
    ['ownChanges', 2],
    ['saveChanges', 3],
  ]);
  expect(toldB!.filter(({ type }) => type === 'message')).toHaveLength(1);
  // The editor had not heard of it yet, and will send this on top of it.
  const { length } = host.list;
  change(c, length, 4);
  // The change is held back, as its base does not yet include the work that was brought back.
  expect(host.list).toHaveLength(length);
  c.leave();
  expect([host.kept.get('a'), host.kept.get('c')!.entries]).toEqual([left, []]);
  // Nothing is made a second time when the person comes once more.
  c.hear({ type: 'saveChanges', base: length, own: 1, changes: [Uint8Array.of(2)], releaseLocks: [] });
  // The editor's copy of change 2, sent with `own` 1, settles what was kept for `a`, so a further
  // visit finds nothing to bring back.
  expect(host.kept.get('a')!.entries).toEqual([]);
  for (const session of [b, c]) session.end();
});

test('all that a page leaves stays on the device, though some was done before an answer came and some after it', () => {
  let isCut = false;
  const host = new Host(() => (isCut ? 0.1 : 0.5));
  const told: SessionMessage[] = [];
  const a = host.join('a', told);
  vi.advanceTimersByTime(3000);
  const change = (base: number, value: number): void =>
    a.hear({ type: 'saveChanges', base, own: 0, changes: [Uint8Array.of(value)], releaseLocks: [] });
  change(0, 1);
  vi.advanceTimersByTime(3000);
  isCut = true;
  change(0, 2);
  // The base is the index from the answer to the first change, while the change before it still
  // has base 0. Both must be kept, and the first, which came back, must not.
  change(told.flatMap((one) => (one.type === 'unSaveLock' ? one.index : []))[0]!, 3);
  a.leave();
  a.end();
  expect(host.kept.get('a')!.entries.flatMap(({ entry }) => ('blobs' in entry ? [...entry.blobs[0]!] : []))).toEqual([
    2, 3,
  ]);
});

test('without a connection all is on the device while the page is still seen, until others have it', () => {
  let isCut = false;
  const host = new Host(() => (isCut ? 0.1 : 0.5));
  const a = host.join('a', []);
  vi.advanceTimersByTime(3000);
  const { deliver } = a;
  // A constant 0.1 does not stop the answers to `askForEntries`, so deliveries are shut off here
  // too. The host looks up `deliver` at each call and so finds this one.
  a.deliver = (entries) => isCut || deliver.call(a, entries);
  const kept = (): unknown[] =>
    (host.kept.get('a')?.entries ?? []).map(({ entry }) => (entry.kind === 'message' ? entry.text : entry.kind));
  isCut = true;
  a.hear({ type: 'message', message: 'In a tunnel' });
  vi.advanceTimersByTime(8000);
  expect(kept()).toEqual(['In a tunnel']);
  host.unsaid.push({ type: 'message', message: 'Still there' });
  // Nobody but the session calls `shareAll`, so the second message gets to the device only if the
  // session goes on asking the editor while it waits.
  vi.advanceTimersByTime(4000);
  expect(kept()).toEqual(['In a tunnel', 'Still there']);
  expect(host.kept.get('a')!.hasWaited).toBe(true);
  // Who looks at something else for a moment has not told others by that.
  a.leave();
  a.stay();
  expect(kept()).toHaveLength(2);
  isCut = false;
  vi.advanceTimersByTime(8000);
  expect(kept()).toEqual([]);
  a.end();
});

test.each([
  ['on top of another list that began with the same file', 7, {}],
  ['in another list that had no changes yet', 0, { hasJoined: true }],
  ['on top of another list, without a connection', 7, { hasWaited: true }],
  ['in another file, without a connection', 0, { hasWaited: true, isForeign: true }],
])('what was done %s has no place in this one, and nobody waits for it', (_where, base, about) => {
  const host = new Host(() => 0.5);
  const b = host.join('b', []);
  vi.advanceTimersByTime(3000);
  // Others have gone further in this list than the other one was.
  for (let count = 0; count < 8; count++) {
    // Each change builds on the last one, so that none is refused and the list grows past index 7.
    // A base of 7 then exists here too, and the number alone does not show that it means another
    // list.
    b.hear({ type: 'saveChanges', base: b.lastChanges, own: 0, changes: [Uint8Array.of(3)], releaseLocks: [] });
    vi.advanceTimersByTime(1000);
  }
  b.end();
  const told: SessionMessage[] = [];
  const change = { kind: 'changes' as const, base, releaseLocks: [], blobs: [Uint8Array.of(1)] };
  const left = { member: 'a', entries: [{ number: 9, entry: change }], ...about };
  const a = host.join('a-2', told, [left]);
  vi.advanceTimersByTime(3000);
  const { length } = host.list;
  a.hear({ type: 'saveChanges', base: 0, own: 0, changes: [Uint8Array.of(2)], releaseLocks: [] });
  // Checked before the clock moves: the new change goes out at once and does not wait for the old
  // work.
  expect(host.list).toHaveLength(length + 1);
  vi.advanceTimersByTime(60_000);
  expect(told.some(({ type }) => type === 'ownChanges')).toBe(false);
  // It stays on the device for its own list, or until the person has decided.
  expect([host.offered, host.kept.get('a')]).toEqual(['hasWaited' in about ? [left] : [], undefined]);
  a.end();
});

test('what somebody did offline before he lost the right to it is offered to him, as others leave it out', () => {
  let isCut = false;
  const host = new Host(() => (isCut ? 0.1 : 0.5));
  const told: SessionMessage[] = [];
  const a = host.join('a', told);
  vi.advanceTimersByTime(3000);
  isCut = true;
  a.hear({ type: 'saveChanges', base: 0, own: 0, changes: [Uint8Array.of(1)], releaseLocks: [] });
  a.hear({ type: 'message', message: 'Bye' });
  vi.advanceTimersByTime(6000);
  expect(host.offered).toEqual([]);
  isCut = false;
  // A second entry of joining for the same member carries the new rights.
  host.append({ joined: 'a', user: { id: 'a', name: 'a' }, rights: 'comment' });
  vi.advanceTimersByTime(6000);
  // Only the change is offered; the message is not among it.
  expect(host.offered.map(({ entries }) => entries.map(({ entry }) => entry.kind))).toEqual([['changes']]);
  expect(told).toContainEqual(expect.objectContaining({ type: 'unSaveLock', rights: 'comment' }));
  a.end();
});

test('what is on its way when somebody loses the right to it is offered to him, with what the editor still held', () => {
  const host = new Host(() => 0.5);
  const a = host.join('a', []);
  vi.advanceTimersByTime(3000);
  const change: EditorMessage = { type: 'saveChanges', base: 0, own: 0, changes: [Uint8Array.of(1)], releaseLocks: [] };
  // In the list at once, but with `a` only after 450 ms. The change below is therefore sent in the
  // belief that he may edit, and stands in the list behind the loss of the right.
  host.append({ joined: 'a', user: { id: 'a', name: 'a' }, rights: 'view' });
  a.hear(change);
  host.unsaid.push(change);
  vi.advanceTimersByTime(3000);
  // One offer with both changes, the one sent and the one the editor had not told.
  expect(host.offered.map(({ entries }) => entries.map(({ entry }) => entry.kind))).toEqual([['changes', 'changes']]);
  a.end();
});

test('what had left all the same is not made twice, and until that is known, what is new waits', () => {
  const host = new Host(() => 0.5);
  const told: SessionMessage[] = [];
  const a = host.join('a', []);
  vi.advanceTimersByTime(3000);
  const changes = [Uint8Array.of(1)];
  a.hear({ type: 'saveChanges', base: 0, own: 0, changes, releaseLocks: [] });
  a.leave();
  a.end();
  const left = host.kept.get('a')!;
  // Takes the change out again, as if it were still on its way. It is the last entry, since
  // nothing else was posted after it.
  const { member, number, bytes } = host.list.pop() as Required<ListEntry>;
  const c = host.join('c', told, [left]);
  vi.advanceTimersByTime(1000);
  c.hear({ type: 'saveChanges', base: 0, own: 0, changes, releaseLocks: [] });
  const { length } = host.list;
  vi.advanceTimersByTime(3000);
  expect(host.list).toHaveLength(length);
  // The same member and number under a new index: the late arrival by which `c` learns that the
  // left change needs no second sending.
  host.append({ member, number, bytes });
  vi.advanceTimersByTime(3000);
  expect(told.map(({ type }) => type)).not.toContain('ownChanges');
  // One entry more is the late arrival itself; beyond that, the change that `c` had held back has
  // gone out.
  expect(host.list.length).toBeGreaterThan(length + 1);
  c.end();
});

// In the first case the store takes any length, so the limit on 4 MiB must come from
// `keepLeftWork`; in the second the store itself throws for text over 1,024 characters, and the
// words have to be tried without the picture.
test.each([
  ['there are too many', 2 ** 22, Number.POSITIVE_INFINITY],
  ['others have taken the room', 2 ** 10, 2 ** 10],
])('words are kept where pictures are not, as %s', (_name, size, room) => {
  const kept = new Map<string, string>();
  const setItem = (name: string, text: string): void => {
    if (text.length > room) throw new DOMException('full', 'QuotaExceededError');
    kept.set(name, text);
  };
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.stubGlobal('window', { localStorage: { setItem } });
  const picture = { kind: 'picture' as const, name: 'a.png', blobs: [new Uint8Array(size)] };
  const words = { kind: 'message' as const, text: 'Bye' };
  const entries = [picture, words].map((entry, at) => ({ number: at + 1, entry }));
  // Not awaited, and the stubs go right after it: the store must be written before the call
  // returns, as a page that is closing may not get to run anything later.
  void keepLeftWork({ user: 'ann', name: 'plan.docx', file: 'same', form: 1 }, { member: 'a', entries });
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  const [text = ''] = kept.values();
  expect([text.includes('Bye'), text.includes('a.png')]).toEqual([true, false]);
});
