/*
 * Runs several agreements against each other in memory, under fake timers, and checks what each
 * person ends up with and how often the list was reread. Their hosts pass signals straight to the
 * others and drop some on purpose. All start at entry 7; then the clock moves second by second and
 * judge drives the rereadings.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Agreement } from './Agreement.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** What people have, and what the list leads to for each of them. */
type Documents = Record<string, { has: string; list?: string }>;

/** Lets people find out for some minutes whether they have the same, on a way that loses every third signal. */
function settle(documents: Documents, list = 'aa'): { has: string[]; rereadings: number } {
  let [rereadings, signals] = [0, 0];
  const all = new Map<string, Agreement>();
  for (const [member, own] of Object.entries(documents)) {
    const ofList = own.list ?? list;
    const agreement: Agreement = new Agreement(member, {
      signal: (text) => {
        // The count is shared by all members, so the third, sixth and ninth signals reach nobody,
        // whoever sends them.
        if (signals++ % 3 === 2) return;
        for (const [other, one] of all) if (other !== member) setTimeout(() => one.take(member, text), 100);
      },
      reread: () => {
        rereadings++;
        // Three seconds lie well within the minute a rereading may last. The index must be the 7
        // of takeOwn, or judge would keep waiting.
        setTimeout(() => agreement.takeReread(7, ofList), 3000);
      },
      endRereading: () => undefined,
      replace: () => {
        own.has = ofList;
        return true;
      },
    });
    all.set(member, agreement);
  }
  for (const [member, { has }] of Object.entries(documents))
    all.get(member)!.takeOwn({ index: 7, text: has, isOfList: false });
  for (let second = 1; second < 600; second++) {
    vi.advanceTimersByTime(1000);
    for (const agreement of all.values()) {
      agreement.judge();
      // Telling again makes up for signals that were lost.
      if (second % 30 === 0) agreement.tellOwn();
    }
  }
  return { has: Object.values(documents).map(({ has }) => has), rereadings };
}

// The number is an upper limit. Where c alone is wrong, its first signal is the one lost; having
// heard a and b, it ranks first with a count of 1 against 2, and rereads at once.
test.each<[string, Documents, string[], most: number]>([
  ['all have the same', { a: { has: 'aa' }, b: { has: 'aa' }, c: { has: 'aa' } }, ['aa', 'aa', 'aa'], 0],
  ['one of two is wrong', { a: { has: 'aa' }, b: { has: 'bb' } }, ['aa', 'aa'], 2],
  ['the other one is', { a: { has: 'bb' }, b: { has: 'aa' } }, ['aa', 'aa'], 2],
  [
    'one of three is wrong: only he looks',
    { a: { has: 'aa' }, b: { has: 'aa' }, c: { has: 'bb' } },
    ['aa', 'aa', 'aa'],
    1,
  ],
  ['most are wrong', { a: { has: 'bb' }, b: { has: 'bb' }, c: { has: 'aa' } }, ['aa', 'aa', 'aa'], 4],
  ['both are wrong', { a: { has: 'bb' }, b: { has: 'cc' } }, ['aa', 'aa'], 2],
  // Something else than their work has them differ: that is nothing to take over.
  ['each device has its own', { a: { has: 'bb', list: 'bb' }, b: { has: 'cc', list: 'cc' } }, ['bb', 'cc'], 2],
  ['each has its own each time', { a: { has: 'bb', list: 'dd' }, b: { has: 'cc', list: 'ee' } }, ['bb', 'cc'], 12],
])('who differs takes over what the list leads to: %s', (_, documents, has, most) => {
  const settled = settle(documents);
  expect(settled.has).toEqual(has);
  expect(settled.rereadings).toBeLessThanOrEqual(most);
});
