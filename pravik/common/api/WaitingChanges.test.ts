/*
 * Checks in which order and at which place waiting changes are made. The first tests drive the
 * queue without an editor and hold the arrival callbacks themselves, so that each one decides
 * when, or whether, something is there. The later ones give it a small editor that knows only a
 * current line, and compare its log with the line that a change was asked for.
 */
import { expect, test } from 'vitest';
import { type HeldPlace, type PlacedEditor, WaitingChanges } from './WaitingChanges.ts';

test('changes come in their order, at the latest when somebody goes on', () => {
  const done: string[] = [];
  const arrivals: (() => void)[] = [];
  const waiting = new WaitingChanges(() => done.push('late'));
  const add = (name: string): void =>
    waiting.add(
      () => {
        // As every edit does.
        waiting.run();
        // The nested run stops at the number of the change that is running. Without that limit
        // "one" would make "two" and "three" before its own name is noted.
        done.push(name);
      },
      (onArrival) => arrivals.push(onArrival),
    );
  for (const name of ['one', 'two', 'three']) add(name);
  arrivals[1]!();
  expect(done).toEqual(['one', 'two']);
  waiting.run();
  expect(done).toEqual(['one', 'two', 'three']);
  arrivals[0]!();
  expect(done).toEqual(['one', 'two', 'three', 'late']);
});

test('what a change goes on with belongs to it', () => {
  const done: string[] = [];
  const waiting = new WaitingChanges(() => done.push('late'));
  const now = (onArrival: () => void): void => onArrival();
  // The inner change has number 1 and the running one 0, so a pass through the queue would stop
  // before it. It is made directly as it arrives.
  const change = (): void => waiting.add(() => done.push('end'), now);
  waiting.add(change, now);
  expect(done).toEqual(['end']);
});

test('who goes elsewhere leaves behind what was meant for the place', () => {
  const done: string[] = [];
  const waiting = new WaitingChanges(() => undefined);
  const never = (): void => undefined;
  waiting.add(() => done.push('here'), never);
  waiting.add(() => done.push('anywhere'), never, 'held');
  // Neither has arrived, yet "here" is made: leaving forces what has no held place, and "anywhere"
  // goes on waiting.
  waiting.leavePlace();
  expect(done).toEqual(['here']);
});

test('a document differs from its file by the changes that wait', () => {
  const waiting = new WaitingChanges(() => undefined);
  const never = (): void => undefined;
  const before = waiting.hasChanges;
  waiting.add(never, never, 'none');
  const withCopy = waiting.hasChanges;
  waiting.add(never, never);
  const withChange = waiting.hasChanges;
  waiting.run();
  expect([before, withCopy, withChange, waiting.hasChanges]).toEqual([false, false, true, false]);
});

/** Someone who goes from line to line, where lines can go. */
class Walker implements PlacedEditor {
  line = 'A';
  isBusyNow = false;
  readonly gone = new Set<string>();
  readonly log: string[] = [];
  readonly waiting = new WaitingChanges(() => undefined, this);

  holdPlace(): HeldPlace {
    const { line } = this;
    return {
      change: (make) => {
        if (this.gone.has(line)) return false;
        const now = this.line;
        // The line is switched only while the change is made, so what it logs or holds in turn
        // belongs to the old line.
        this.line = line;
        make();
        this.line = now;
        return true;
      },
      drop: () => undefined,
    };
  }
  isBusy(): boolean {
    return this.isBusyNow;
  }
  tellPlaceGone(): void {
    this.log.push('gone');
  }
  waitForChange<T>(change: Promise<T>): Promise<T> {
    return change;
  }
  /** Asks for something that comes when the answer is called. */
  ask(name: string): () => Promise<boolean> {
    let arrive = (_name: string): void => {};
    const coming = new Promise<string>((resolve) => (arrive = resolve));
    // The place is held before the first wait, so the line counts that is current at this call,
    // not the one at arrival.
    const made = this.waiting.after(coming, (arrived) => this.log.push(`${arrived} ${this.line}`));
    return () => {
      arrive(name);
      return made;
    };
  }
}

test('what comes late stands where it was asked for, and what it goes on with, too', async () => {
  const walker = new Walker();
  const first = walker.ask('picture');
  let onFont = (): void => {};
  const coming = Promise.resolve('chart');
  const made = walker.waiting.after(coming, () =>
    walker.waiting.add(
      () => walker.log.push(`chart ${walker.line}`),
      (onArrival) => (onFont = onArrival),
    ),
  );
  // Both changes have held A by now. The chart's inner one is added while the line is A again, and
  // holds that too.
  walker.line = 'F';
  expect([await first(), await made]).toEqual([true, true]);
  onFont();
  expect([walker.log, walker.line]).toEqual([['picture A', 'chart A'], 'F']);
});

test('nothing comes to a place that is gone, nor what was taken back, and nobody is disturbed', async () => {
  const walker = new Walker();
  const [lost, edited, last] = [walker.ask('lost'), walker.ask('edited'), walker.ask('last')];
  expect(walker.waiting.takeBack()).toBe(true);
  expect(await last()).toBe(false);
  // From then on undo is for that edit.
  walker.waiting.noteChange();
  expect(walker.waiting.takeBack()).toBe(false);
  walker.isBusyNow = true;
  const made = edited();
  // Long enough for the answer to reach the queue, which finds the walker busy and tries again
  // after 50 milliseconds.
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(walker.log).toEqual([]);
  walker.isBusyNow = false;
  expect(await made).toBe(true);
  walker.gone.add('A');
  expect(await lost()).toBe(false);
  expect(walker.log).toEqual(['edited A', 'gone']);
});

test('others leave everything where it is until what is made for a place is there', () => {
  const walker = new Walker();
  const { waiting } = walker;
  const arrivals: (() => void)[] = [];
  const load = (onArrival: () => void): void => void arrivals.push(onArrival);
  waiting.add(() => walker.log.push('picture'), load, 'held');
  expect([waiting.needsRest, waiting.isEmpty]).toEqual([false, false]);
  waiting.add(() => walker.log.push('cells'), load, 'fixed');
  walker.isBusyNow = true;
  arrivals[1]!();
  expect([waiting.needsRest, ...walker.log]).toEqual([true]);
  walker.isBusyNow = false;
  // A run asks neither for arrivals nor whether somebody is busy: the picture, which never
  // arrived, comes first because it was added first.
  waiting.run();
  expect([waiting.needsRest, waiting.isEmpty, ...walker.log]).toEqual([false, true, 'picture', 'cells']);
});
